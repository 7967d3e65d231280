// A root view over a home folder of its own, played through its commands.
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <string>
#include <utility>

#include "platform/graphics/renderer.h"
#include "sandbox/sim_view.h"
#include "store/preferences.h"
#include "ui/command_ids.h"

class GameTest : public testing::Test {
 protected:
  // One run of the program; the store outlives it.
  struct Run {
    explicit Run(const std::filesystem::path& home)
        : context(home, std::make_unique<CredentialStore>()), view(context) {
      view.consoleSetSize(1280, 720);
    }
    void steps(int count = 1) {
      for (int i = 0; i < count; ++i) {
        kx_gfx_begin_frame(view.width, view.height);
        Canvas canvas;
        view.frame();
        std::as_const(view).draw(canvas);
        kx_gfx_end_frame();
      }
    }
    void newGalaxy(int stars = 120) {  // a creative one
      view.command(Cmd::NEW_GALAXY);
      NewGalaxy& settings = view.newGalaxy;
      settings.name = "Test";
      settings.type = 0;
      settings.seed = 7;
      settings.stars = stars;
      settings.creative = settings.stale = true;
      view.command(Cmd::CREATE_GALAXY);
    }
    void travel(Galaxy::StarSys& sys) {
      view.openGalaxy();
      view.map.selected = &sys;
      view.command(Cmd::MAP_TRAVEL);
    }
    SharedPreferences& store() { return context.getSharedPreferences(SaveSlots::STORE); }

    FileContext context;
    SimView view;
  };

  const std::filesystem::path home =
      std::filesystem::path(testing::TempDir()) /
      ("vantrel-" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()) + "." +
       std::to_string(getpid()));

  // Around the members of derived fixtures, since a run writes there until its end.
  GameTest() { std::filesystem::remove_all(home); }
  ~GameTest() override { std::filesystem::remove_all(home); }
};
