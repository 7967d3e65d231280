/*
 * Holds the figures for hulls, weapons and drives, and the rules for who may use them and what
 * they cost. The tables are indexed by the enums in the header, so their order must match. For a
 * flight, pick goes through the drives with has, fuel and fuelled, and burn then takes the fuel
 * from the same source that fuelled counted on. When a drive can't fly, why puts the reason into
 * words.
 */
#include "civ/rules/fleet/ship_parts.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/words.h"

namespace Hull {

const std::array<std::string_view, 4> NAME{"Iron frame", "Titanium hull", "Composite hull",
                                           "Rare-metal hull"};
const std::array<std::string_view, 4> SHORT{"Iron", "Titanium", "Composite", "Rare-metal"};
const std::array<double, 4> CARGO{1, 1.4, 1.6, 1.3};
const std::array<double, 4> TOUGH{1, 1.4, 1.2, 2};
const std::array<double, 4> MASS{1, 0.9, 0.7, 1.15};
// The -1 stands for no technology. Both has and need deal with the iron frame before they would
// look it up.
static constexpr std::array<int, 4> TECH{-1, Tech::ZERO_G_FOUNDRIES, Tech::MOLECULAR_ASSEMBLERS,
                                         Tech::ARC_FURNACES};

bool has(const Civ& civ, int hull) {
  return hull == IRON || (hull > IRON && hull <= RARE_METAL && civ.has(TECH[size_t(hull)]));
}

std::string_view need(int hull) {
  return hull > IRON && hull <= RARE_METAL ? Civ::TECHS[size_t(TECH[size_t(hull)])].name : std::string_view();
}

// A better hull takes another material in place of most of the iron.
Civ::Mats mats(const Civ& civ, int kind, int hull) {
  // Share of the iron that stays, the material that comes in, and how much of it per unit of the
  // original iron.
  struct Swap {
    double iron;
    int material;
    double more;
  };
  static constexpr std::array<Swap, 4> SWAPS{{{1, Civ::IRON, 0},
                                              {0.4, Civ::TITANIUM, 0.5},
                                              {0.3, Civ::SILICATES, 0.8},
                                              {0.5, Civ::RARE_METALS, 0.25}}};
  Civ::Mats bill = Logistics::V_MATS[size_t(kind)];
  const Swap& swap = SWAPS[size_t(hull)];
  // Kept aside because the next line overwrites it, and the swap is reckoned from the full amount.
  // A bill of 10 iron becomes 4 iron and 5 titanium with a titanium hull.
  const double iron = bill[Civ::IRON];
  bill[Civ::IRON] = iron * swap.iron;
  bill[size_t(swap.material)] += std::ceil(iron * swap.more);
  // Savings stop at half the bill. Rounding up comes last, so a small amount never drops to
  // nothing: 4 iron at 0.8 is 3.2, billed as 4.
  for (double& m : bill) m = std::ceil(m * std::max(0.5, civ.keep(FX_BUILD_STRUCTURALS)));
  return bill;
}

std::string blurb(int hull) {
  const auto h = size_t(hull);
  // Drops trailing zeros, then a bare point: 1.40 reads 1.4 and 2.00 reads 2.
  const auto factor = [](std::string_view what, double value) {
    std::string text = Civ::fixed(value, 2);
    while (text.back() == '0') text.pop_back();
    if (text.back() == '.') text.pop_back();
    return " · " + std::string(what) + " ×" + text;
  };
  return std::string(NAME[h]) + factor("cargo", CARGO[h]) + factor("toughness", TOUGH[h]) +
         factor("mass", MASS[h]);
}

}  // namespace Hull

namespace Weapon {

const std::array<std::string_view, 4> NAME{"No weapon", "Point defence", "Railgun", "Missiles"};
const std::array<std::string_view, 4> SHORT{"Unarmed", "Point def.", "Railgun", "Missiles"};
const std::array<double, 4> RAID{1, 0.85, 0.6, 0.5};
const std::array<double, 4> BELT{1, 0.6, 1, 1};
// Added to the ship's mass, unlike the hull's, which is a factor; so no weapon is 0 here and not
// 1.
const std::array<double, 4> MASS{0, 0.1, 0.3, 0.15};
const std::array<double, 4> CARGO{1, 0.9, 0.75, 0.85};
const std::array<double, 4> FIGHT{1, 1.2, 2, 2.5};
const std::array<Civ::Cost, 4> COST{{{}, {20, 0, 15, 0, 0}, {25, 0, 30, 0, 0}, {35, 0, 20, 10, 0}}};
const std::array<Civ::Mats, 4> MATS{{{}, {5, 0, 5, 0, 0, 0}, {20, 5, 0, 0, 0, 0}, {5, 5, 5, 0, 0, 0}}};

bool has(const Civ& civ, int weapon) {
  return weapon == NONE || (weapon > NONE && weapon <= MISSILES && civ.has(Tech::WARSHIPS));
}

// Only missiles draw on stock, and they need a full salvo of both resources.
bool armed(const Civ& civ, int weapon) {
  return weapon != MISSILES || (civ.res[Civ::STRUCTURALS] >= SALVO && civ.res[Civ::VOLATILES] >= SALVO);
}

std::string blurb(int weapon) {
  // These repeat the numbers of RAID, BELT, CARGO, MASS and SALVO by hand, so a change there has
  // to be made here too.
  static constexpr std::array<std::string_view, 4> EFFECTS{
      " · full cargo", " · belt strikes ×0.6 and raids ×0.85 for its group · cargo ×0.9 · mass +0.1",
      " · raids ×0.6 for its group · cargo ×0.75 · mass +0.3",
      " · raids ×0.5 for its group · a salvo of 4 structurals and 4 volatiles per leg in enemy space · cargo "
      "×0.85 · mass +0.15"};
  return std::string(NAME[size_t(weapon)]) + std::string(EFFECTS[size_t(weapon)]);
}

}  // namespace Weapon

namespace Drive {

const std::array<std::string_view, 6> NAME{"Chemical", "Ion",        "Nuclear thermal",
                                           "Fusion",   "Antimatter", "Chemical kick + ion"};
const std::array<std::string_view, 6> SHORT{"Chemical", "Ion",        "Nuclear",
                                            "Fusion",   "Antimatter", "Kick + ion"};
const std::array<int, 6> FUEL_KEY{Civ::WATER,    Civ::WATER,    Civ::WATER,
                                  Civ::HELIUM_3, Civ::HELIUM_3, Civ::WATER};

namespace {

// Out and in differ for the last drive alone: it leaves on chemical thrust and arrives on the ion
// drive's.
constexpr std::array<double, 6> THRUST_OUT{1, 0.12, 0.6, 1, 2, 1};
constexpr std::array<double, 6> THRUST_IN{1, 0.12, 0.6, 1, 2, 0.12};
constexpr std::array<double, 6> EFFICIENCY{1, 3, 1.6, 3, 5, 3};
constexpr std::array<double, 6> RATE{1, 0.1, 0.5, 0.25, 0.05, 0.45};  // of fuel
constexpr std::array<int, 6> TECH{-1,
                                  Tech::ION_DRIVES,
                                  Tech::NUCLEAR_THERMAL_ROCKETS,
                                  Tech::FUSION_TORCH,
                                  Tech::ANTIMATTER_CATAPULT,
                                  Tech::ION_DRIVES};

// Levels known of a family of three.
int ranks(const Civ& civ, int first) { return civ.has(first) + civ.has(first + 1) + civ.has(first + 2); }

// Half a day each to leave and to arrive at thrust 1, plus the cruise at 13 days a jump. Two jumps
// take a chemical drive 0.5 + 0.5 + 26 = 27 days, and an ion drive about 4.2 + 4.2 + 8.7 = 17.
// Inside a system the distance takes the place of the jumps.
double tripDays(int drive, Trip trip, double out, double efficiency, double in) {
  const auto d = size_t(drive);
  const double cruise = trip.hops >= 1 ? 13.0 * trip.hops : std::max(trip.distance, 0.05);
  return 0.5 / (THRUST_OUT[d] * out) + 0.5 / (THRUST_IN[d] * in) + cruise / (EFFICIENCY[d] * efficiency);
}

bool inStock(const Civ& civ, int drive, int system, double amount, Reserve reserve) {
  const int key = FUEL_KEY[size_t(drive)];
  // The reserve counts only if the cargo is the same material as the fuel.
  return amount <= civ.matStockOf(system, key) - (reserve.material == key ? reserve.amount : 0);
}

}  // namespace

bool has(const Civ& civ, int drive) {
  return drive == CHEMICAL || (drive > CHEMICAL && drive <= KICK_AND_ION && civ.has(TECH[size_t(drive)]));
}

std::string_view need(int drive) {
  return drive > CHEMICAL && drive <= KICK_AND_ION ? Civ::TECHS[size_t(TECH[size_t(drive)])].name
                                                   : std::string_view();
}

// The bare drive, without what the civilization's technologies add.
double days(int drive, Trip trip) { return tripDays(drive, trip, 1, 1, 1); }

double days(const Civ& civ, int drive, Trip trip) {
  // 5% for each of six levels, so at most 1.3.
  const double thrust = 1 + 0.05 * (ranks(civ, Tech::ENGINE_CLUSTERS_I) + ranks(civ, Tech::TURBOPUMPS_I));
  const double grids = 1 + 0.1 * ranks(civ, Tech::ION_GRIDS_I) + (civ.has(Tech::PLASMA_THRUSTERS) ? 0.1 : 0);
  const bool ion = drive == ION || drive == KICK_AND_ION;
  // Better engines help a kick on the way out only, since it arrives on ion thrust. Nuclear,
  // fusion and antimatter drives gain nothing here.
  return tripDays(drive, trip, drive == CHEMICAL || drive == KICK_AND_ION ? thrust : 1, ion ? grids : 1,
                  drive == CHEMICAL ? thrust : 1);
}

// Not rounded; callers round up. Two jumps on a chemical drive at mass 1 take 2 × 1 × 1 × 6 = 12
// before savings, and all six tank and depot levels bring that to 9.12. The launch effect can't go
// below 0.3.
double fuel(const Civ& civ, int drive, Trip trip, double mass) {
  const double way = trip.hops >= 1 ? trip.hops : std::max(trip.distance, 0.05) * 0.5;
  const int savings = ranks(civ, Tech::CRYOGENIC_TANKS_I) + ranks(civ, Tech::PROPELLANT_DEPOTS_I);
  return way * RATE[size_t(drive)] * mass * 6 * std::max(0.3, civ.keep(FX_LAUNCH_VOLATILES)) *
         (1 - 0.04 * savings);
}

// Beamed power takes the place of an ion drive's fuel.
double fromTanks(const Civ& civ, int drive, int system, double amount) {
  if ((drive != ION && drive != KICK_AND_ION) || !civ.hub(system)) return amount;
  // The chemical kick still needs its fuel, and only the ion share falls away: of 9 units, 9 ×
  // 0.35 / 0.45 = 7 remain.
  return drive == ION ? 0 : amount * (RATE[KICK_AND_ION] - RATE[ION]) / RATE[KICK_AND_ION];
}

// Chemical drives can fly on plain volatiles, too.
bool fuelled(const Civ& civ, int drive, int system, double amount, Reserve reserve) {
  // One source has to cover the whole need; water and volatiles are not mixed.
  const double need = fromTanks(civ, drive, system, amount);
  return need <= 0 || inStock(civ, drive, system, need, reserve) ||
         (drive == CHEMICAL && need <= civ.res[Civ::VOLATILES]);
}

// Makes the same choice as fuelled, so it needs the same amount and reserve, and a check with
// fuelled beforehand: volatiles are taken without a floor at 0.
void burn(Civ& civ, int drive, int system, double amount, Reserve reserve) {
  const double need = fromTanks(civ, drive, system, amount);
  if (need <= 0) return;
  double& tanks = civ.matStock[system][size_t(FUEL_KEY[size_t(drive)])];
  if (drive != CHEMICAL || inStock(civ, drive, system, need, reserve))
    tanks = std::max(0.0, tanks - need);
  else
    civ.res[Civ::VOLATILES] -= need;
}

int pick(const Civ& civ, int wanted, int system, Trip trip, double mass, Reserve reserve) {
  const auto flies = [&](int drive) {
    return has(civ, drive) && fuelled(civ, drive, system, std::ceil(fuel(civ, drive, trip, mass)), reserve);
  };
  // A drive asked for by name is never replaced by another; -1 means that it can't leave.
  if (wanted >= 0) return flies(wanted) ? wanted : -1;
  int best = -1;
  // The margin keeps rounding noise from deciding a tie, which goes to the drive listed first.
  for (int drive = CHEMICAL; drive <= KICK_AND_ION; ++drive)
    if (flies(drive) && (best < 0 || days(civ, drive, trip) < days(civ, best, trip) - 1e-9)) best = drive;
  return best;
}

std::string why(const Civ& civ, int drive, int system, double amount) {
  if (!has(civ, drive)) return "Needs " + std::string(need(drive));
  if (fuelled(civ, drive, system, amount)) return {};
  const int key = FUEL_KEY[size_t(drive)];
  std::string text = "No " + lower(Materials::KEY_NAMES[size_t(key)]) + " here · needs " + Civ::fmt(amount);
  // The large number is just a start for the minimum, and it is never shown: without a load on its
  // way, coming stays 0.
  double coming = 0, soonest = 1e9;
  for (const Supply::Load& l : civ.supplyLoads) {
    if (l.to != system || l.material != key) continue;
    coming += l.amount;
    soonest = std::min(soonest, l.daysLeft);
  }
  // The amount is that of all loads together, but the day is that of the first. Days round up, to
  // 1 at least: 0.3 reads as 1 and 2.2 as 3.
  if (coming > 0)
    text += " · " + Civ::fmt(coming) + " arriving in " + wholeDays(std::max(1.0, std::ceil(soonest)));
  return text;
}

}  // namespace Drive
