// Mines, farms, and seams that give out.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"

// The home world and its moons, which bear its name.
bool Civ::inexhaustible(int sys, std::string_view world) const {
  // The space after the name keeps out worlds that merely begin alike: with a home world called
  // Terra, "Terra II" counts and "Terranova" doesn't.
  return sys == homeSys && !homeWorld.empty() && (world == homeWorld || world.starts_with(homeWorld + " "));
}

int Civ::maxMine() const { return 3 + has(Tech::AUTOMATION) + int(mod(FX_MINE_LEVELS)); }

int Civ::maxMine(const Colony& c) const {
  // The cap only takes away: 3, +1 for automation and +1 from effects make 5 elsewhere and 3 here.
  return inexhaustible(c.sys, c.world) ? std::min(3, maxMine()) : maxMine();
}

Civ::Cost Civ::mineUpgradeCost(int level) { return {40.0 * level, 0, 45.0 * level, 0, 0}; }

bool Civ::canFarm(const Colony& c) const {
  return c.active && (c.type == World::BIO || has(Tech::HYDROPONICS));
}

int Civ::maxFarm(const Colony& c) const {
  const int land = c.type == World::BIO ? 3 + has(Tech::CROP_GENETICS) : 2;
  return land + has(Tech::VERTICAL_FARMS) + int(mod(FX_FARM_LEVELS));
}

// The + 1 gives level 0 a price, 30 and 25, where mineUpgradeCost would ask nothing.
Civ::Cost Civ::farmCost(int level) { return {30.0 * (level + 1), 0, 25.0 * (level + 1), 0, 0}; }

// Away from living soil a farm is a closed building.
Civ::Mats Civ::farmMats(const Colony& c, int level) const {
  if (robotic() || c.type == World::BIO) return {};
  return {0, 0, 8.0 * (level + 1), 0, 6.0 * (level + 1), 0};
}

double Civ::energyRich(const Worlds::Deposits& d) const { return 0.7 + 0.4 * std::min(d.seams[1], 2.0); }

// Pollution cuts the open farms of living soil alone, and closed farms gain nothing from crop
// genetics. With no techs and FX_FOOD at 1, fertility 1 and pollution 0.5 give 2.5 × 0.8 = 2.
double Civ::farmYield(const Colony& c, const Worlds::Deposits& d) const {
  const double base = (has(Tech::HYDROPONICS) ? 1.25 : 1) * mul(FX_FOOD);
  const double genetics = has(Tech::CROP_GENETICS) ? 1.3 : 1;
  if (robotic()) return std::max(energyRich(d), 0.6) * 2.6 * base * genetics;
  if (c.type == World::BIO)
    return std::max(d.fertility, 0.6) * 2.5 * base * genetics * (1 - 0.4 * c.pollution);
  return 1.2 * base * (has(Tech::HABITAT_DOMES) ? 1.2 : 1);
}

double Civ::farmUpkeep(const Colony& c) const {
  const bool building = !robotic() && c.type != World::BIO;
  return (has(Tech::VERTICAL_FARMS) ? 0.15 : 0.3) * upkeepFactor() * (building ? 1.5 : 1);
}

std::string_view Civ::farmNameOf(const Colony& c) const {
  return robotic() ? "Power plant" : c.type == World::BIO ? "Farm" : "Hydroponic farm";
}

double Civ::foodPerPop() const {
  return (has(Tech::SYNTHETIC_FOOD) ? 0.7 : 1) * (has(Tech::OVERCLOCKING) ? 1.1 : 1);
}

// Whichever runs out first: what the market brings fills a stock, and the shortage goes on.
bool Civ::lacksRepairs() const {
  // A stock that isn't falling lasts for ever, so the strict < says no when neither falls. 30
  // structurals at -3 last 10 and 50 food at -10 last 5: food runs out first, and the answer is
  // no.
  const auto lasts = [this](size_t r) { return rate[r] < 0 ? res[r] / -rate[r] : INFINITY; };
  return robotic() && lasts(STRUCTURALS) < lasts(FOOD);
}

// ---- seams. The last hundredth of one can't be dug.

static constexpr double WORKED_OUT = 0.01;

// The share of a seam still to be dug, from 1 down to 0. A world without an entry in mined counts
// as whole, even where a reserve is empty; once it has one, an empty reserve gives 0. With 995 of
// 1000 dug, 0.005 is left and reads as 0.
double Civ::leftOf(int sys, std::string_view world, const Seams& reserves, size_t seam) const {
  const auto at = mined.find(key(sys, world));
  if (at == mined.end()) return 1;
  const double left = reserves[seam] <= 1e-9 ? 0 : 1 - at->second[seam] / reserves[seam];
  return left <= WORKED_OUT ? 0 : left;
}

void Civ::digOut(const Colony& c, const Seams& reserves, int rich, const Seams& dug) {
  static constexpr std::array<std::string_view, 3> SEAMS{"structurals", "volatiles", "exotics"};
  const std::string world = key(c.sys, c.world);
  Seams& out = mined[world];
  for (size_t i = 0; i < SEAMS.size(); ++i) {
    if (dug[i] <= 0 || reserves[i] <= 1e-9) continue;
    const double before = 1 - out[i] / reserves[i];
    out[i] = std::min(reserves[i], out[i] + dug[i]);
    const double after = 1 - out[i] / reserves[i];
    const std::string seam(SEAMS[i]), mark = world + ":" + std::to_string(i);

    // Each message needs its threshold to be crossed in this call, and its key in doneKeys keeps
    // it from being told twice. The key is inserted last, so that a call without a crossing
    // doesn't use it up. A fall from 0.3 straight to 0 tells of the end alone.
    if (before > WORKED_OUT && after <= WORKED_OUT && doneKeys.insert("seamout:" + mark).second) {
      // Any rich bit keeps the structurals going, exotics need RICH_RARE_METALS, and volatiles
      // have no deep veins.
      const bool deepVeins = rich && (i == 0 || (i == 2 && (rich & Materials::RICH_RARE_METALS)));
      tell(deepVeins ? "The " + seam + " seams of " + c.world +
                           " are worked out down to its deep veins · yields hold at a fifth"
                     : c.world + " has no " + seam + " left to mine");
    } else if (before > 0.25 && after <= 0.25 && doneKeys.insert("seamlow:" + mark).second) {
      tell("The " + seam + " seams of " + c.world + " are three-quarters worked out · yields are falling");
    }
  }
}

double Civ::he3Factor(int sys, std::string_view world) const {
  if (sys == homeSys || !inGalaxy(sys)) return 0;
  for (const Galaxy::Planet& p : galaxy->systems[size_t(sys)].planets)
    if (p.name == world) return p.type == World::GAS_GIANT ? 1 : p.type == World::ICE_GIANT ? 0.4 : 0;
  return 0;
}
