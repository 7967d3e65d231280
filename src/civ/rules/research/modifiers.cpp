// What researched technologies and the doctrine make of the rules' numbers.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/tech_factors.h"
#include "civ/rules/words.h"

// Rebuilds the totals only when the number of researched techs has changed, so reading a modifier
// is cheap. The number stands for the whole set: exchanging one tech for another would go
// unnoticed. While steady is set, the totals stay as they are.
void Civ::refreshMods() const {
  if (steady) return;
  const int count = int(std::count(researched.begin(), researched.end(), true));
  if (count == modifiers.count) return;
  modifiers.count = count;
  modifiers.sums.fill(0);
  modifiers.products.fill(1);
  for (const Tech& t : TECHS) {
    if (t.effect == FX_NONE || !has(t.id)) continue;
    // Both totals are kept, as bonuses add up and reductions multiply. Two techs of 0.1 and 0.2
    // give a sum of 0.3, and leave 0.9 × 0.8 = 0.72.
    modifiers.sums[size_t(t.effect)] += t.effectValue;
    modifiers.products[size_t(t.effect)] *= 1 - t.effectValue;
  }
}

double Civ::mod(Bonus kind) const {
  refreshMods();
  return modifiers.sums[size_t(kind)];
}

// The share that is left after all reductions of this kind; 1 without any.
double Civ::keep(Bonus kind) const {
  refreshMods();
  return modifiers.products[size_t(kind)];
}

double Civ::upkeepFactor() const {
  const double factor = keep(FX_UPKEEP) * (has(Tech::AUTOMATION) ? 0.7 : 1);
  // The floor holds for the techs alone; the doctrine is applied after it and can still go lower.
  return std::max(0.1, factor) * Doctrine::upkeep(*this);
}

double Civ::outMul(int resource) const {
  double factor = Doctrine::out(*this, resource);
  if (has(Tech::OVERCLOCKING) && resource != FOOD && resource != EXOTICS) factor *= 1.12;
  if (has(Tech::TERRACE_FARMING) && resource == FOOD) factor *= 1.2;
  if (has(Tech::CONTINENTAL_GRID) && resource == CREDITS) factor *= 1.15;
  return factor;
}

double Civ::sciMulNow() const {
  return (has(Tech::QUANTUM_COMPUTING) ? 1.5 : 1) * mul(FX_SCIENCE) * outMul(SCIENCE);
}

double Civ::crMulNow() const {
  return (has(Tech::INTERPLANETARY_COMMERCE) ? 1.15 : 1) * mul(FX_CREDITS) * outMul(CREDITS);
}

// ---- craft

double Civ::craftDv(int kind) const {
  // Drives add up: with Ion Drives and the Fusion Torch it is 2 + 3 + 4 = 9 before bonuses, and 13
  // for a colony starship.
  double dv = 2 + mod(FX_CRAFT_DV);
  if (has(Tech::ION_DRIVES)) dv += 3;
  if (has(Tech::FUSION_TORCH)) dv += 4;
  if (has(Tech::LIVING_SHIPS)) dv += 2;
  return kind == COLONY_STARSHIP ? dv + 4 : dv;
}

// Here only the best launcher counts, unlike the drives in craftDv, so the order of the tests
// matters.
double Civ::launchDv() const {
  const double best = has(Tech::ANTIMATTER_CATAPULT)       ? 20
                      : has(Tech::FUSION_TORCH)            ? 13
                      : has(Tech::NUCLEAR_THERMAL_ROCKETS) ? 8
                                                           : 5;
  return best + mod(FX_LAUNCH_DV);
}

double Civ::launchFuel(int kind, bool surface, double speed) const {
  // At speed 5 with a mass of 1 and no reductions this is 40; a Space Elevator makes it 20 from
  // the surface. Rounding waits until all factors are in.
  double fuel = speed * 8 * KIND_MASS[size_t(kind)] * std::max(0.1, keep(FX_LAUNCH_VOLATILES));
  fuel *= TechFactors::boosters(*this);
  if (surface && has(Tech::SPACE_ELEVATOR)) fuel *= 0.5;
  return std::ceil(fuel);
}

int Civ::jumpRange() const { return has(Tech::ANTIMATTER_CATAPULT) ? 2 : 1; }
int Civ::sensorRange() const { return has(Tech::DEEP_SPACE_TELESCOPE) ? 2 : 1; }
double Civ::starshipDaysPerJump() const { return has(Tech::FUSION_TORCH) ? 14 : 28; }

std::string Civ::noPower(const CraftRec& c) {
  if (c.dormantDays <= 0) return {};
  // Rounded up, so that a craft with part of a day to go isn't announced as back in 0 days.
  return c.name + " has no power after a solar flare · back in " + wholeDays(std::ceil(c.dormantDays));
}

// Each call uses up a number, and all kinds share the sequence. Call it only for a craft that is
// really made, as Starships::send does after paying.
std::string Civ::newCraftName(int kind) {
  return std::string(CRAFT_PREFIX[size_t(kind)]) + " " + std::to_string(++craftSeq) + craftTag;
}

int Civ::craftCount(int kind) const {
  return int(
      std::count_if(craft.begin(), craft.end(), [kind](const CraftPtr& c) { return c->kind == kind; }));
}
