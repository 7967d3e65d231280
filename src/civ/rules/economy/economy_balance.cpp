/*
 * Closes the books of a step. The last flows, from loose harvesters, the gate and rivals, join
 * civ.prod and civ.cons; settle() then turns these rates into changes of stock, and measureFood()
 * judges from the result how well people are fed. Any flow added after settle() would miss the
 * stocks, and measureFood() has to see them before it lifts negative ones to zero.
 */
#include <algorithm>

#include "civ/rules/economy/economy_day.h"
#include "world/catalogue/tags.h"

// Harvesters bring helium-3 everywhere; their fuel counts with a colony's where there is one.
void EconomyDay::harvestGiants() {
  if (civ.inDebt) return;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->kind != Civ::GAS_HARVESTER || !c->placed || c->dormantDays > 0) continue;
    // Materials go straight into the stockpile, so this line multiplies by days itself, while the
    // prod lines below leave that to settle().
    civ.addMat(c->sys, Civ::HELIUM_3, civ.he3Factor(c->sys, c->world) * days);
    if (civ.colony(c->sys, c->world) || !linked.contains(c->sys)) continue;
    const bool glass = Tag::effect(civ.tagOf(c->sys, c->world)) == Tag::GLASS;
    civ.prod[Civ::VOLATILES] += 2.5 * volatiles;
    civ.prod[Civ::EXOTICS] += 0.1 * exotics * (glass ? 3 : 1);
  }
}

// What it builds in is paid with the day's balance.
void EconomyDay::feedGate() {
  const auto gates = std::ranges::count_if(
      civ.craft, [](const Civ::CraftPtr& c) { return c->kind == Civ::ASCENSION_GATE && c->placed; });
  if (gates == 0 || civ.gateDone) return;
  const double left = civ.gateNeed() - civ.gateProgress;
  // The scarcest input sets the pace. With 100 exotics, 300 structurals, one gate, one day and 200
  // left, min(100, 60, 5, 200) feeds 5 exotics along with 25 structurals.
  const double fed = std::max(
      0.0, std::min({civ.res[Civ::EXOTICS], civ.res[Civ::STRUCTURALS] / 5, 5 * double(gates) * days, left}));
  civ.gateProgress += fed;
  // fed is an amount for the whole step, so it is divided by days here and settle() multiplies it
  // back.
  civ.cons[Civ::EXOTICS] += fed / days;
  civ.cons[Civ::STRUCTURALS] += 5 * fed / days;
  if (fed < left - 1e-6) return;
  civ.gateDone = true;
  civ.goalFlags[Civ::GOAL_GATE] = true;
  civ.tell(Message::DONE, "The Ascension Gate is complete!");
}

void EconomyDay::tradeWithRivals() {
  for (const Rival& r : civ.rivals) {
    civ.prod[Civ::CREDITS] += civ.incomeFrom(r);
    if (r.leaseSys >= 0 && !r.eliminated) civ.cons[Civ::CREDITS] += r.leaseRent / 30;
  }
}

void EconomyDay::settle() {
  // Science from the rigs is added after this factor and so escapes it.
  civ.prod[Civ::SCIENCE] *= Civ::SCIENCE_KEPT;
  const Output rigs = civ.hzYield();
  for (size_t r = 0; r < rigs.size(); ++r) {
    civ.prod[r] += rigs[r];
    civ.rate[r] = civ.prod[r] - civ.cons[r];
    civ.res[r] += civ.rate[r] * days;
  }
  for (Colony& c : civ.colonies) {
    if (!c.connected) continue;
    for (size_t r = Civ::FOOD; r < c.stock.size(); ++r) {
      // At most 20 of a resource leave a colony per day: a stock of 50 gives up 40 in a two-day
      // step and keeps 10.
      const double moved = std::min(c.stock[r], 20 * days);
      c.stock[r] -= moved;
      civ.res[r] += moved;
    }
  }
}

void EconomyDay::measureFood() {
  const double made = civ.prod[Civ::FOOD], eaten = civ.cons[Civ::FOOD];
  double fed = 1;
  // A shortfall counts only once the stock is used up: 8 made against 10 eaten then gives 0.8.
  if (eaten > 1e-9 && civ.res[Civ::FOOD] <= 0) fed = std::clamp(made / eaten, 0.0, 1.0);
  if (partsNeeded > 1e-9 && civ.res[Civ::STRUCTURALS] <= 0) {
    // Other users of structurals are served first. With 10 made, 6 used elsewhere and 8 needed for
    // parts, robots get 4 of 8, or 0.5.
    const double others = civ.cons[Civ::STRUCTURALS] - partsNeeded;
    fed = std::min(fed, std::clamp((civ.prod[Civ::STRUCTURALS] - others) / partsNeeded, 0.0, 1.0));
  }
  // Closes a quarter of the gap a day; the cap at 1 stops a long step from overshooting.
  civ.fed += (fed - civ.fed) * std::min(1.0, 0.25 * days);
  if (eaten > 1e-9) {
    foodDays = std::max(0.0, civ.res[Civ::FOOD]) / eaten;
    // A margin of 5% counts as full surplus, so 102 made for 100 eaten gives 0.4.
    surplus = std::clamp((made / eaten - 1) / 0.05, 0.0, 1.0);
  }
  for (size_t r = Civ::FOOD; r < civ.res.size(); ++r) civ.res[r] = std::max(0.0, civ.res[r]);
}
