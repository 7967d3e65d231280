// The root view: it owns the scene on show, the open game and the state of every screen, advances them once a
// frame and draws. Its areas are plain records; the operations of an area stand in a .cpp of their own, and
// only those that other files call are declared here.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sandbox/game.h"
#include "sandbox/layers.h"
#include "sandbox/scene.h"
#include "sandbox/view_state.h"
#include "ui/host.h"
#include "ui/input_layer.h"
#include "ui/ui_kit.h"
#include "world/body_renderer.h"

class AmbientMusic;
class Controls;
class TextPrompt;

class SimView : public UiKit, private SceneHooks, private ScaleGestureDetector::Listener {
 public:
  enum Screen { NONE, TITLE, CREATE, SAVES, OPTIONS, GUIDE };
  enum FrameKind { SYSTEM_FRAME, SCREEN_FRAME, MAP_FRAME };

  explicit SimView(Context& context);
  ~SimView() override;

  // ---- called by the shell
  void onDraw(Canvas& canvas) override;
  bool onTouchEvent(const MotionEvent& event) override;

  // ---- what it owns
  Scene scene;
  Game game;
  Camera camera;
  Touch touch;
  Tools tools;
  Options options;
  Backdrop backdrop;
  BodyRenderer renderer;
  BodyPtr selected;
  std::string sceneName;
  int presetIndex = -1;      // classic scene shown
  bool sceneEdited = false;  // the player changed the shown system
  int screen = NONE;
  bool galaxyOpen = false;
  bool menuOpen = false, pauseOpen = false, helpOpen = false;
  bool paused = false;
  int speedIndex = 6;
  int frameCount = 0, playFrames = 0;
  int64_t playClockMs = 0;  // runs only while not paused
  int frameKind = SYSTEM_FRAME;

  std::shared_ptr<TextPrompt> prompt;
  std::unique_ptr<Controls> controls;
  std::unique_ptr<AmbientMusic> music;

  // ---- what stands above it; never null
  Host* host;
  InputLayer* input;
  CivLayer* civView;
  Session* session;
  BenchLayer* bench;

  // ---- frame and time
  bool civActive() const override { return game.civActive(); }
  std::span<const double> speeds() const;
  double speed() const;
  void applyVolumes();

  // ---- scenes
  void loadPreset(int index);

  // ---- tools
  void setMode(int tool);
  static int categoryOf(int tool);
  BodyPtr bodyAt(float x, float y) const;
  BodyPtr starNear(float x, float y) const;
  void cancelAim();
  bool isAiming() const;
  bool placing() const { return tools.tool >= 2 && tools.tool <= 4; }

  // ---- drawing that other screens use
  float screenRadius(const Body& body) const;
  BodyPtr lightSource(const Body& body) const;  // of the latest frame
  void drawBackground(Canvas& canvas, Argb color = 0xFF03040B);
  void drawVignette(Canvas& canvas);
  // A unit radial shader at this place and size: skipped off screen, a rectangle where it covers the screen.
  void discLayer(Canvas& canvas, const Shader& unitDisc, float x, float y, float r);
  bool labelRoom(std::string_view text, float x, float y, float size);  // takes the room when there is some
  std::vector<RectF> placedLabels;

  static const std::array<double, 11> SPEEDS;
  static const std::array<double, 7> CIV_SPEEDS;
  static const std::array<std::string_view, 3> QUALITY_NAMES;
  static const std::array<std::string_view, 13> MODE_NAMES, MODE_DESC, MODE_HINTS;
  static const std::array<int, 13> MODE_ICONS;
  static const std::array<std::string_view, 5> PRESETS, CATEGORY_NAMES;
  static const std::array<std::vector<int>, 5> CATEGORIES;
  static const std::array<Argb, 5> CATEGORY_COLORS;

  void toast(std::string text) override { UiKit::toast(std::move(text)); }

 protected:
  void onSizeChanged(int w, int h) override;
  bool clockStopped() const override { return paused; }
  int currentTool() const override { return tools.tool; }

 private:
  int tickSimulation();
  void advance();

  void onScaleBegin(const ScaleGestureDetector& detector) override;
  void onScale(const ScaleGestureDetector& detector) override;
  void bodyGone(const Body& gone, const BodyPtr& heir) override;
  void bodyStruck(const Body& body) override;

  ScaleGestureDetector scaleDetector;
  float lastFocusX = 0, lastFocusY = 0;
};
