/*
 * Decides what a starless world does to a system it skims or enters, applies that to the
 * civilization and words the news. Both cases run alike: a roll picks the outcome, strike changes
 * resources, seasons or people, and tell describes it from the same outcome and the losses. The
 * rolls draw from dice seeded by the rogue's name and the system, but they also look at who lives
 * there, so the same seed can end differently once colonies change.
 */
#include "civ/rules/events/rogue_world.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/words.h"
#include "world/galaxy/scene_scale.h"

namespace {

// Keeps the dice for skimming past apart from those for arriving, so one result doesn't settle the
// other.
enum Salt : int { PASS = 1, ARRIVAL = 2 };

Random diceOf(std::string_view rogue, int sys, Salt salt) {
  const int64_t name = utf16Hash(rogue);
  return Random(int64_t(sys) * 7919 ^ int64_t(salt) ^ name * 1000003);
}

// Where people live, first the player's; without any, every world.
std::vector<std::string> targetsIn(const Civ& civ, int sys) {
  std::vector<std::string> worlds;
  // Takes colonies of both kinds. A world already listed is skipped, so one shared by you and a
  // rival is no likelier to be hit.
  const auto add = [&](const auto& colony) {
    if (colony.sys == sys && std::ranges::find(worlds, colony.world) == worlds.end())
      worlds.push_back(colony.world);
  };
  std::ranges::for_each(civ.colonies, add);
  std::ranges::for_each(civ.rivalColonies, add);
  if (worlds.empty())
    for (const Galaxy::Planet& p : civ.galaxy->systems[size_t(sys)].planets) worlds.push_back(p.name);
  return worlds;
}

// Both strike and tell build the season from the pass through here, so the bulletin's numbers
// match the effect without being stored.
SysMod seasonOf(const Civ& civ, const RoguePass& p) {
  std::string name = p.rogue;
  std::erase(name, '%');
  const std::string line = "Rogue world " + name + " skims past " + civ.systemName(p.sys);
  return p.comets ? SysMod{p.sys, Civ::STRUCTURALS, 1.25, 40, line + " · comets rain in, rich in ice and ore"}
                  : SysMod{p.sys, Civ::FOOD, 0.85, 30, line + " · comet dust dims the skies"};
}

}  // namespace

// ---- past a system

std::optional<RoguePass> rollRoguePass(const Civ& civ, std::string_view rogue, int sys) {
  Random dice = diceOf(rogue, sys, PASS);
  // The draw comes first, so the later nextBoolean is the second draw whatever the other tests
  // say. inGalaxy has to precede the look at who is present.
  if (dice.nextDouble() >= 0.35 || !civ.inGalaxy(sys) || !Havoc::present(civ, sys)) return {};
  return RoguePass{sys, std::string(rogue), dice.nextBoolean()};
}

RoguePass::Losses strike(Civ& civ, const RoguePass& pass) {
  const SysMod season = seasonOf(civ, pass);
  // Matches system and resource only. A star mood that already changes food there also blocks a
  // dust season, and strike then reports nothing.
  const auto same = [&season](const SysMod& m) { return m.sys == season.sys && m.res == season.res; };
  if (std::ranges::any_of(civ.sysMods, same)) return {};
  civ.sysMods.push_back(season);
  return {true};
}

Bulletin tell(const Civ& civ, const RoguePass& pass, const RoguePass::Losses& losses) {
  if (!losses.happened) return {};
  const SysMod season = seasonOf(civ, pass);
  return {pass.sys, "",
          season.text + " (" + (season.factor > 1 ? "+" : "−") + whole(100 * std::fabs(season.factor - 1)) +
              "% " + std::string(Civ::RES_NAMES[size_t(season.res)]) + " for " + whole(season.days) +
              " days)"};
}

// ---- into a system

Vec2d RogueArrival::captureVelocity(const Civ& civ, Vec2d place) const {
  constexpr double SLOWER = 0.95;
  const Galaxy::StarSys& s = civ.galaxy->systems[size_t(sys)];
  const Vec2d from = (place - Vec2d{s.restX(), s.restY()}) * SCENE_UNITS;
  // At least 1, so a rogue right at the centre doesn't cause a division by zero.
  const double distance = std::max(1.0, std::hypot(from.x, from.y));
  // The speed of a circular orbit, sqrt(mass / distance), less 5 percent. That gives a closed
  // ellipse with the starting place as its farthest point. It is worked out in scene units and
  // divided back into galaxy units.
  const double speed = std::sqrt(s.totalMass() / distance) * SLOWER / SCENE_UNITS;
  return from.normal() * ((counterClockwise ? speed : -speed) / distance);
}

RogueArrival rollRogueArrival(const Civ& civ, std::string_view rogue, int sys) {
  RogueArrival a;
  a.sys = sys;
  a.rogue = rogue;
  Random dice = diceOf(rogue, sys, ARRIVAL);
  // One draw settles the fate: 35 percent captured, 25 torn through, 10 a strike, and the
  // remaining 30 just pass in. A strike without a galaxy system or a world to hit also stays
  // PASSES_IN.
  const double draw = dice.nextDouble();
  if (draw < 0.35) {
    a.fate = RogueArrival::CAPTURED;
    a.counterClockwise = dice.nextBoolean();
  } else if (draw < 0.6) {
    a.fate = RogueArrival::TEARS_THROUGH;
  } else if (draw < 0.7 && civ.inGalaxy(sys)) {
    const std::vector<std::string> worlds = targetsIn(civ, sys);
    if (worlds.empty()) return a;
    a.fate = RogueArrival::STRIKES;
    a.world = worlds[size_t(dice.nextInt(int(worlds.size())))];
  }
  return a;
}

RogueArrival::Losses strike(Civ& civ, const RogueArrival& a) {
  RogueArrival::Losses losses;
  // Where nobody is present nothing is changed, though the fate itself stands; tell makes the same
  // test and stays silent.
  if (!Havoc::present(civ, a.sys)) return losses;
  if (a.fate == RogueArrival::CAPTURED) {
    losses.science = 30;
    civ.res[Civ::SCIENCE] += losses.science;
  } else if (a.fate == RogueArrival::TEARS_THROUGH) {
    Havoc::thinPlayer(civ, a.sys, 0.95);
    Havoc::thinOthers(civ, a.sys, 0.95);
    Havoc::darken(civ, a.sys, 10);
  } else if (a.fate == RogueArrival::STRIKES) {
    constexpr double KEPT = 0.55;
    // Your colony and those of rivals on the struck world are thinned alike, but only yours is
    // noted for the bulletin.
    if (Colony* c = civ.colony(a.sys, a.world)) {
      Havoc::thin(c->pop, KEPT);
      losses.colony = true;
    }
    for (RCol& c : civ.rivalColonies)
      if (c.sys == a.sys && c.world == a.world) Havoc::thin(c.pop, KEPT);
  }
  return losses;
}

Bulletin tell(const Civ& civ, const RogueArrival& a, const RogueArrival::Losses& l) {
  if (!Havoc::present(civ, a.sys)) return {};
  const std::string system = civ.systemName(a.sys);
  switch (a.fate) {
    case RogueArrival::CAPTURED:
      return {a.sys, "ROGUE WORLD CAPTURED",
              system + " has captured the rogue world " + a.rogue +
                  " into a wide orbit. A new world to explore, and your scientists are thrilled (+" +
                  whole(l.science) + " Science)."};
    case RogueArrival::TEARS_THROUGH:
      return {a.sys, "",
              "Rogue world " + a.rogue + " tears through " + system + " · orbits shaken, signals scrambled"};
    case RogueArrival::STRIKES:
      return {a.sys, "ROGUE WORLD IMPACT",
              "The rogue world " + a.rogue + " has smashed into " + a.world + " in the " + system +
                  " system." + (l.colony ? " Your colony there has lost almost half its people." : "")};
    default: return {};
  }
}
