// Watches the game for what a platform's services want to hear of: once a second it compares what the player
// has reached with what it has reported.
#pragma once

#include <cstdint>
#include <optional>

#include "civ/rules/civ.h"
#include "sandbox/sim_view.h"
#include "shell/platform_services.h"

class PlatformHooks {
 public:
  explicit PlatformHooks(const SimView& view, PlatformServices& services = PlatformServices::NONE)
      : view(view), services(services) {}

  void tick();   // once a frame
  void check();  // all of it, now

 private:
  void checkCiv();
  void checkGuide();
  void checkSession();

  const SimView& view;
  PlatformServices& services;
  int64_t nextCheckMs = 0;

  // ---- what was last seen, of the games with these serial numbers
  int64_t civGame = 0, guideGame = 0;
  decltype(Civ::goalFlags) goals{};
  double population = 0;
  int colonySystems = 0, discoveries = 0;
  std::optional<PlatformServices::Presence> presence;
};
