/*
 * Reads a slot's stored text about other players' homes and collects their systems in a set, so a
 * shared system appears once; without a galaxy the set is empty.
 */
#include "sandbox/saves/players_away.h"

#include "sandbox/sim_view.h"
#include "world/galaxy/players_homes.h"

std::string homesText(const SharedPreferences& prefs, int slot) {
  return prefs.getString(SaveSlots::versusKey(slot) + PlayersHome::KEY);
}

std::set<int> homesAway(SimView& sim) {
  std::set<int> systems;
  if (!sim.game.galaxy) return systems;
  const std::string text = homesText(sim.store().getSharedPreferences(SaveSlots::STORE), sim.game.slotId);
  for (const PlayersHome& home : readHomes(text, *sim.game.galaxy)) systems.insert(home.system);
  return systems;
}
