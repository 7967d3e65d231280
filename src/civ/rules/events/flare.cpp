/*
 * Decides which stars flare in a day, and carries a flare out. Rolling only reads the game and
 * yields records; strike() turns one record into losses and changes the craft. It settles reach
 * and shield first, since darken() needs both, and feeds the collectors last, so that only those
 * still with power gain.
 */
#include "civ/rules/events/flare.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "civ/rules/civ.h"

std::optional<Flare> rollFlare(const Galaxy::StarSys& sys, Random& dice) {
  constexpr std::array<double, 9> A_DAY{0.022, 0.014, 0.011, 0.018, 0.016,
                                        0.006, 0.025, 0,     0};  // by star kind
  constexpr double GREAT_SHARE = 0.03;
  const double chance = size_t(sys.kind) < A_DAY.size() ? A_DAY[size_t(sys.kind)] : 0;
  const double roll = dice.nextDouble();
  if (roll >= chance) return {};
  // The same roll decides both, so 3 in 100 flares are great: at a chance of 0.022, those below
  // 0.00066.
  const bool great = roll < GREAT_SHARE * chance;
  const double extra = dice.nextDouble();
  return Flare{sys.index, great, great ? 2.2 + 0.6 * extra : 0.6 + extra};
}

std::vector<Flare> rollFlares(const Civ& civ, const std::set<int>& watched, bool hosts, Random& dice) {
  std::set<int> systems;
  if (hosts) systems = watched;
  // A watched system is left out here even when this player doesn't host: its flare is rolled by
  // the host, and a second roll would double it.
  for (const Civ::CraftPtr& c : civ.craft)
    if (c->placed && !Civ::flareProof(c->kind) && !watched.contains(c->sys)) systems.insert(c->sys);
  std::vector<Flare> flares;
  for (const int sys : systems) {
    if (!civ.inGalaxy(sys)) continue;
    if (const auto flare = rollFlare(civ.galaxy->systems[size_t(sys)], dice)) flares.push_back(*flare);
  }
  return flares;
}

static void darken(Civ& civ, const Flare& flare, Flare::Losses& losses) {
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys != flare.sys || Civ::flareProof(c->kind)) continue;
    losses.adrift |= !c->placed;
    if (!c->placed || losses.enclosed) continue;
    const double distance = civ.worlds->starDistance(*c);
    if (distance >= losses.reach) continue;
    // With strength 1 that is 17 days at the star, sinking towards 6.8 at the edge of the reach,
    // before flareDays().
    const double days = civ.flareDays((5 + 12 * flare.strength) * (1 - 0.6 * distance / losses.reach));
    c->dormantDays = std::max(c->dormantDays, days);
    losses.darkDays = std::max(losses.darkDays, days);
    ++losses.struck;
  }
}

static void feedCollectors(Civ& civ, const Flare& flare, Flare::Losses& losses) {
  const double days = std::ceil(8 + 10 * flare.strength), factor = 1 + 0.45 * std::min(flare.strength, 2.5);
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys != flare.sys || c->kind != Civ::DYSON_COLLECTOR || !c->placed || c->dormantDays > 0) continue;
    // A running boost keeps the better factor; one that has run out takes the new one, even if
    // lower.
    if (c->boostDays <= 0 || factor > c->boostFactor) c->boostFactor = factor;
    c->boostDays = std::max(c->boostDays, days);
    losses.boostDays = days;
    losses.boostFactor = factor;
  }
}

Flare::Losses strike(Civ& civ, const Flare& flare) {
  Flare::Losses losses;
  if (!civ.inGalaxy(flare.sys)) return losses;
  const Galaxy::StarSys& sys = civ.galaxy->systems[size_t(flare.sys)];
  const double span = sys.kind == Star::BINARY ? 2.5 : 1.8;
  // With a total mass of 20000 and strength 1 this is 270, or 375 for a binary.
  losses.reach = std::max(60.0, std::pow(sys.totalMass() / 20000, 0.9) * 150 * span * flare.strength);
  losses.enclosed = civ.shielded(flare.sys);
  darken(civ, flare, losses);
  feedCollectors(civ, flare, losses);
  return losses;
}
