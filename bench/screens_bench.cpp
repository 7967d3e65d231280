// What a frame of the whole game costs at 1920 × 1080, from its rules to the last pixel: a civilization among
// 2000 stars, with one screen after another in front.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <filesystem>
#include <memory>

#include "civ/view/commands.h"
#include "platform/graphics/gl_headless.h"
#include "platform/host.h"
#include "shell/console_main.h"
#include "ui/command_ids.h"

namespace {

constexpr int WIDTH = 1920, HEIGHT = 1080;

class Display : public GameHost {
 public:
  bool next() override { return true; }
  void finished(FrameListPtr frame) override {
    renderer.replay(*frame, WIDTH, HEIGHT, true);
    glFinish();
  }

 private:
  HeadlessGl gl{WIDTH, HEIGHT};
  Renderer renderer;
};

// One for all screens: it takes seconds to found.
struct Player {
  Player() {
    hostHomeDir(std::filesystem::temp_directory_path() / "vantrel-bench");
    hostUse(display, {WIDTH, HEIGHT});
    console = std::make_unique<ConsoleMain>(std::make_unique<CredentialStore>());
    SimView& view = console->view;
    view.command(Cmd::NEW_GALAXY);
    view.newGalaxy.seed = 7;
    view.newGalaxy.stars = 2000;
    view.newGalaxy.stale = true;
    view.command(Cmd::CREATE_GALAXY);
    frames(30);
    view.selected = nullptr;
  }
  void frames(int count) {
    while (count-- > 0) console->frame();
  }

  Display display;
  std::unique_ptr<ConsoleMain> console;
};

void screen(benchmark::State& state, int command) {
  static Player& player = *new Player;  // the program's end needn't save
  SimView& view = player.console->view;
  if (command) view.command(command);
  player.frames(120);  // until what is painted bit by bit is there
  for (auto _ : state) player.frames(1);
  if (command) view.onBack();
}

void screenSystem(benchmark::State& state) { screen(state, 0); }
void screenMap(benchmark::State& state) { screen(state, Cmd::GALAXY); }
void screenAtlas(benchmark::State& state) { screen(state, Cmd::OPEN_RESEARCH); }
void screenEmpire(benchmark::State& state) { screen(state, Cmd::OPEN_EMPIRE); }
void screenSupply(benchmark::State& state) { screen(state, Cmd::OPEN_SUPPLY); }

BENCHMARK(screenSystem)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(screenMap)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(screenAtlas)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(screenEmpire)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(screenSupply)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
