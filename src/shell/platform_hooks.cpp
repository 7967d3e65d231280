/*
 * Finds changes by polling: each check compares the game's present state with the members that
 * hold what was last seen, updates these and calls the services only for a difference that
 * matters. Serial numbers tell whether the remembered values belong to the game now open. check()
 * doesn't touch the timer, so it can also run between ticks.
 */
#include "shell/platform_hooks.h"

#include <algorithm>
#include <string>
#include <utility>

#include "net/link/join_codes.h"
#include "net/link/relay_line.h"
#include "net/link/session.h"
#include "platform/platform.h"
#include "world/catalogue/guide.h"

void PlatformHooks::tick() {
  const int64_t now = kx_time_uptime_ms();
  if (now < nextCheckMs) return;
  nextCheckMs = now + 1000;
  check();
}

void PlatformHooks::check() {
  checkCiv();
  checkGuide();
  checkSession();
}

// A civilization that is opened reports again what it has reached, but not where it has settled.
void PlatformHooks::checkCiv() {
  constexpr size_t FINAL_GOAL = 9;
  constexpr double GROWN = 1.05;
  if (!view.game.civ) {
    civGame = 0;
    return;
  }
  const Civ& civ = *view.game.civ;
  const int systems = civ.colonySystems();
  if (civGame != view.game.serial) {
    civGame = view.game.serial;
    goals = {};
    population = 0;
    colonySystems = systems;
  }
  for (size_t i = 0; i < goals.size(); ++i) {
    // The exchange runs only for a goal that is reached and marks it, so each is reported once per
    // opened game.
    if (!civ.goalFlags[i] || std::exchange(goals[i], true)) continue;
    services.unlockAchievement("goal_" + std::to_string(i));
    if (i == FINAL_GOAL) services.reportFinalGoal();
  }
  // After a report of 100 people the next one needs more than 105.
  if (const double people = civ.totalPop(); people >= 1 && people > GROWN * population) {
    population = people;
    services.reportPopulation(people);
  }
  if (systems > std::exchange(colonySystems, systems)) services.reportColonySystems(systems);
}

void PlatformHooks::checkGuide() {
  const int count = int(view.game.guide->entries.size());
  const int64_t before = std::exchange(guideGame, view.game.serial);
  // The exchange stands before && so that the count is stored for a newly opened game too;
  // otherwise the next check would report its old entries.
  if (count > std::exchange(discoveries, count) && before == guideGame) services.reportDiscoveries(count);
}

void PlatformHooks::checkSession() {
  const auto& net = Net::cur;
  if (!net || net->closed || !view.session->live()) {
    if (std::exchange(presence, {})) services.sessionEnded();
    return;
  }
  PlatformServices::Presence now;
  now.code = net->roomCode.value_or("");
  if (now.code.empty() && !net->hosting && JoinCodes::isRelayCode(net->code)) now.code = net->code;
  if (!now.code.empty()) now.relay = Net::relayAddr;
  // A guest implies a host, so it shows at least 2 even when fewer are counted.
  now.players = std::max(std::min(net->players(), net->maxPlayers), net->hosting ? 1 : 2);
  const SharedPreferences& options = view.store().getSharedPreferences(SaveSlots::STORE);
  now.openJoin = net->hosting && options.getBoolean("coop.openJoin", false);
  if (presence == now) return;
  if (!presence) services.sessionStarted();
  presence = now;
  services.sessionChanged(now);
}
