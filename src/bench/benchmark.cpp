/*
 * Drives a run as a small state machine whose state is scene: set while one plays, empty
 * otherwise. start() loads the galaxy and begin() opens it as a world, then beginScene() sets up
 * each scene in turn. After that frame() does the work: it hands the frames shown to measure() and
 * lets play() pose the scene by the time since sceneStart. A frame past END closes the scene, and
 * the last scene, or cancel(), leads to finish(), which saves the report and shows the results.
 */
#include "bench/benchmark.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "bench/report.h"
#include "bench/run_screens.h"
#include "bench/stress_fleet.h"
#include "civ/view/pages/pages.h"
#include "platform/platform.h"
#include "sandbox/menus/world_load.h"
#include "sandbox/saves/founding.h"

namespace {

// The 12 seconds between them fill the 48 quarters of SceneResult; change them together.
constexpr double WARM_UP = 2.5, END = 14.5;  // seconds of a scene
constexpr int FASTEST = int(SimView::CIV_SPEEDS.size()) - 1;

std::shared_ptr<Galaxy> buildGalaxy() {
  // The report states the seed and the number of stars as fixed text, so a change here needs one
  // there.
  constexpr int SPIRAL = 0, STARS = 2000, LIFE_PERCENT = 33, LANES_AND_HAZARD = 481, VERSION = 16;
  return std::make_shared<Galaxy>("Benchmark", Benchmark::SEED, SPIRAL, STARS, LIFE_PERCENT, LANES_AND_HAZARD,
                                  VERSION);
}

std::string webService(const SimView& sim) {
  return sim.store().getSharedPreferences(SaveSlots::STORE).getString("webService", "");
}

}  // namespace

// The options reach the benchmark through this one static pointer, which the destructor clears, so
// only one may exist at a time.
Benchmark::Benchmark(CivView& view) : view(view) { OptionsPage::benchmark = this; }
Benchmark::~Benchmark() { OptionsPage::benchmark = nullptr; }

std::string Benchmark::note() const {
  const std::string service = webService(view.sim);
  return "Takes 90 seconds · " + (service.empty()
                                      ? "the results stay on this machine"
                                      : "sends anonymous specs and results to " + serviceHost(service));
}

bool Benchmark::inSight() const { return running() || view.sim.screens.find<BenchmarkResults>(); }

// ---- a run

void Benchmark::start() {
  view.sim.screens
      .open<WorldLoad>(view.sim, "Benchmark", "2000 stars", false,
                       [this](auto galaxy) { begin(std::move(galaxy)); })
      .build(buildGalaxy);
}

void Benchmark::begin(std::shared_ptr<Galaxy> galaxy) {
  SimView& sim = view.sim;
  Game game = foundGame(std::move(galaxy), TERRESTRIAL);
  game.civ->fog = false;
  game.civ->tutorialStep = -1;
  game.joinedWorld = true;  // so nothing saves it
  sim.endSession();
  // On failure scene is still empty, so no run begins.
  if (!sim.openWorld(std::move(game))) return;
  // The zoom of the fresh world is the base from which play() moves in and out.
  homeZoom = sim.camera.zoom;
  upload.reset();
  savedPath.reset();
  // All scenes start empty, so the run counts as cancelled until the last one has ended.
  run = {.width = sim.width, .height = sim.height, .device = kx_device_info(), .endedMs = 0, .scenes = {}};
  beginScene(HOME);
}

void Benchmark::beginScene(size_t next) {
  SimView& sim = view.sim;
  scene = next;
  // Taken before the set-up, so that the cost of changing scenes falls into the warm-up.
  sceneStart = kx_time_uptime_ns();
  frames.clear();
  removeFleet(view, fleet);
  view.pages->open = Pages::NONE;
  sim.screens.closeAll();
  sim.selected = nullptr;
  sim.camera.follow = true;
  sim.camera.lastFollowed = view.find(view.civ().homeWorld);
  switch (next) {
    case GALAXY: sim.openGalaxy(); break;
    case FLEET: fleet = launchStressFleet(view); break;
    case TECH: showAtlas(); break;
    case MENU: sim.openTitleMenu(); break;
    // Both home scenes need no more than the reset above; play() tells them apart by speed.
    default: break;
  }
  play();
}

// With the first three ages known.
void Benchmark::showAtlas() {
  Civ& civ = view.civ();
  for (const Tech& tech : Civ::TECHS) {
    if (tech.tier <= 2 && (tech.species == EVERY_SPECIES || tech.species == civ.species))
      civ.researched[size_t(tech.id)] = true;
  }
  view.pages->atlas.reset();
  view.pages->show(Pages::RESEARCH);
}

// Whatever happens in the galaxy, each run shows the same.
void Benchmark::play() {
  SimView& sim = view.sim;
  // A scene's own screen may have opened above the banner, and closeAll() may have removed it.
  if (!dynamic_cast<BenchmarkBanner*>(&sim.screens.top())) sim.screens.raise<BenchmarkBanner>(sim, *this);
  sim.paused = false;
  sim.speedIndex = scene == HOME_FAST ? FASTEST : CIV_SPEED;
  sim.toasts.clear();

  const double t = seconds(kx_time_uptime_ns());
  if (scene == TECH) return view.pages->atlas.fly(float(t));
  if (scene == GALAXY) {  // from all of it to the home system, eight times closer
    // Eases in and out from second 1 to 13.5. Halfway, at 7.25, way is 0.5 and the zoom 2^1.5,
    // about 2.8 times that of the whole galaxy.
    const double u = std::clamp((t - 1) / 12.5, 0.0, 1.0), way = u * u * (3 - 2 * u);
    sim.map.selected = nullptr;
    sim.map.zoom = sim.wholeGalaxyZoom() * std::exp2(3 * way);
    sim.centreMapOn(*sim.game.currentSystem);
    // The pan was just set to centre home; scaling it by way slides the view there from the middle
    // of the map.
    sim.map.panX *= way;
    sim.map.panY *= way;
    return;
  }
  constexpr double ROUND = 8, FARTHEST = 0.12;  // seconds, and of the zoom
  // The exponent swings from 0 to 1 and back: the zoom is homeZoom at 0 s, 0.12 of it at 4 s and
  // homeZoom again at 8 s.
  sim.camera.zoom = homeZoom * std::pow(FARTHEST, 0.5 - 0.5 * std::cos(CivView::TAU * t / ROUND));
}

void Benchmark::frame(std::span<const ShownFrame> shown) {
  // Measured before play(), since a frame here may end the scene and play() must then pose the
  // next.
  for (const ShownFrame& frame : shown) measure(frame);
  if (running()) play();
  // Polled outside a run too, because the upload only starts when the run is over.
  if (!upload || !upload->poll()) return;
  if (!upload->page().empty() && kx_has_browser() && view.sim.screens.find<OptionsPage>())
    view.sim.host->openUrl(upload->page());
}

void Benchmark::measure(const ShownFrame& frame) {
  // lastShown moves on even for frames that aren't counted, so the first counted interval is a
  // true one.
  const int64_t interval = frame.at - std::exchange(lastShown, frame.at);
  const double t = seconds(frame.at);
  // Also drops frames left in the batch after a scene has ended: they are early on the new scene's
  // clock.
  if (!running() || t < WARM_UP || interval <= 0) return;
  frames.push_back({interval, frame.work});
  // Comes after the push, so summarize() gets at least one frame.
  if (t >= END) endScene();
}

void Benchmark::endScene() {
  run.scenes[*scene] = summarize(frames);
  if (const size_t next = *scene + 1; next < BENCHMARK_SCENES.size())
    beginScene(next);
  else
    finish();
}

void Benchmark::cancel() {
  if (running()) finish();
}

// Back to the options, from which it was started.
void Benchmark::finish() {
  SimView& sim = view.sim;
  // From here running() is false, so nothing below is taken for part of a scene.
  scene.reset();
  fleet.clear();
  // Set before saveReport(), which takes the date and the file's name from it.
  run.endedMs = kx_time_now_ms();
  savedPath = saveReport(run);
  // A cancelled run still leaves a report but isn't shared.
  if (!run.cancelled()) upload.emplace(webService(sim), run);
  view.pages->open = Pages::NONE;
  sim.openWorld({});
  sim.openTitleMenu();
  sim.screens.open<OptionsPage>(sim);
  sim.screens.open<BenchmarkResults>(sim, *this);
}

// ---- what the banner says

std::string Benchmark::title() const {
  return fmt::format("Benchmark {}/{}: {}", *scene + 1, BENCHMARK_SCENES.size(),
                     BENCHMARK_SCENES[*scene].title);
}

std::string Benchmark::status() const {
  const double t = seconds(kx_time_uptime_ns());
  // The last frame may come late, hence the floor at zero.
  return t < WARM_UP ? "warming up" : fmt::format("{:.0f} s left", std::max(END - t, 0.0));
}
