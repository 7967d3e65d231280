// The benchmark that players run from the options. It plays six scenes of one fixed galaxy, each with a
// scripted camera, and measures the frames that reach the display; then it leaves a report and, where a web
// service is set, shares the figures. The galaxy is never saved.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "bench/results.h"
#include "bench/upload.h"
#include "civ/view/civ_view.h"
#include "platform/shown_frames.h"
#include "sandbox/menus/options_page.h"

class Benchmark : public BenchmarkLayer {
 public:
  static constexpr int64_t SEED = 31676;

  explicit Benchmark(CivView& view);
  ~Benchmark() override;

  // ---- of the options
  std::string note() const override;
  void start() override;
  bool inSight() const override;

  void frame(std::span<const ShownFrame> shown);  // once a frame, before the view's
  void cancel();

  // ---- for its screens
  bool running() const { return scene.has_value(); }
  std::string title() const;   // of the scene
  std::string status() const;  // how far it is
  const BenchmarkRun& latest() const { return run; }
  const std::optional<std::string>& report() const { return savedPath; }  // nothing when that failed
  std::string sharing() const { return upload ? upload->status() : ""; }

 private:
  enum Scene : size_t { HOME, HOME_FAST, GALAXY, FLEET, TECH, MENU };

  void begin(std::shared_ptr<Galaxy> galaxy);
  void beginScene(size_t next);
  void showAtlas();
  void play();
  void measure(const ShownFrame& frame);
  void endScene();
  void finish();
  double seconds(int64_t at) const { return double(at - sceneStart) / 1e9; }

  CivView& view;
  std::optional<size_t> scene;  // while one plays
  int64_t sceneStart = 0, lastShown = 0;
  double homeZoom = 1;
  std::vector<FrameTimes> frames;  // of the scene, after its warm-up
  std::vector<Civ::CraftPtr> fleet;

  BenchmarkRun run;
  std::optional<std::string> savedPath;
  std::optional<BenchmarkUpload> upload;
};
