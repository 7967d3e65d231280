// A guest of a versus game: its host keeps the galaxy, the clock and the treaties, and knows each
// civilization as its own player's copy tells it.
#include "civ/rules/save/civ_name.h"
#include "net/game/coop_guest.h"
#include "net/game/shared_games.h"
#include "net/game/versus/diplomacy.h"
#include "store/text.h"
#include "world/galaxy/home_system.h"
#include "world/galaxy/players_homes.h"

void CoopGuest::beginningWanted(const std::string& galaxy) {
  if (load || started) return;
  if (SharedGames::askBeginning)
    SharedGames::askBeginning(view, galaxy);
  else
    net->send("VS_SETUP", std::to_string(net->species) + "\t\t0");
}

void CoopGuest::clock(const std::string& body) {
  const auto fields = splitText(body, "\t");
  int32_t speed;
  double rate;
  if (!plays() || fields.size() < 4 || !readInt(fields[0], speed) || !readDouble(fields[3], rate)) return;
  if (setTime(speed, fields[1] == "1")) pace.timeChanged();
  sim.game.orbitRate = OrbitRate::checked(rate);
  if (fields.size() > 4) players = parseViews(fields[4]);
}

// ---- homes of the others

void CoopGuest::homesTold(const std::string& body) {
  playersHomes = body;
  if (plays()) makeHomes(sim.game);
}

void CoopGuest::makeHomes(Game& game) {
  for (const auto& [sys, species, world] : readHomes(playersHomes, *game.galaxy)) {
    if (!homesMade.insert(sys).second) continue;
    Galaxy::StarSys& system = game.galaxy->systems[size_t(sys)];
    ensureHome(system, world, species);
    system.storedBodies.clear();  // this player may have been there before anybody lived there
    system.summaryPlanets.clear();
    system.summaryStar.clear();
  }
}

// ---- what its player wants

// The host decides by what this civilization has now.
void CoopGuest::ask(const VsRequest& request, int seat) {
  if (plays()) sendChanges(false);
  tell(request.kind, std::to_string(seat));
}

bool CoopGuest::rename(std::string_view civilization) {
  if (!plays() || !vsMode()) return false;
  tell("CIV_RENAME", CivName::safe(civilization));
  return true;
}

void CoopGuest::renamed(const std::string& body) {
  constexpr std::string_view DONE = "OK\t";
  if (!body.starts_with(DONE)) return sim.toast(body);
  const std::string name = CivName::safe(body.substr(DONE.size()));
  if (plays() && sim.game.civ && !name.empty()) sim.game.civ->civName = name;
  sim.toast("Civilization renamed");
}

// A dedicated server's operator gives resources away.
void CoopGuest::granted(const std::string& body) {
  constexpr int64_t MOST_AT_ONCE = 1'000'000;
  constexpr double MOST_STOCK = 1e16;
  const auto fields = splitText(body, "\t");
  int32_t resource;
  int64_t amount;
  if (!net->dedicatedHost || !vsMode() || !plays() || !sim.game.civ || fields.size() != 2 ||
      !readInt(fields[0], resource) || !readLong(fields[1], amount) || amount < 1 || amount > MOST_AT_ONCE)
    return;
  auto& stocks = sim.game.civ->res;
  if (resource >= 0 && resource < int(stocks.size()) &&
      stocks[size_t(resource)] + double(amount) <= MOST_STOCK)
    stocks[size_t(resource)] += double(amount);
}
