/*
 * Feeds the people of each active colony, lets them starve or grow, and then moves unrest, debt
 * and prices. feed() chooses between starve() and grow(); starve() records the shortage and the
 * worst hunger, from which moods() derives unrest. It builds on what came before in the step: the
 * net output of each colony and the supply figures from measureFood().
 */
#include <algorithm>

#include "civ/rules/doctrine.h"
#include "civ/rules/economy/economy_day.h"
#include "civ/rules/rivals/war.h"
#include "world/galaxy/wilds.h"

void EconomyDay::runPeople() {
  // The old state is kept so that only the start or end of a shortage is announced.
  const bool before = civ.shortage;
  civ.shortage = false;
  for (Colony& c : civ.colonies) {
    if (!c.active) continue;
    c.hungry = feed(c);
    if (c.hungry)
      starve(c);
    else
      grow(c);
    c.reserve = std::max(0.0, c.reserve - 0.004 * c.reserve * days);
    // Up to 2% over the cap is tolerated. Beyond that, 5% of the excess goes each day: 120 people
    // under a cap of 100 lose 1.
    if (c.pop > 1.02 * c.cap) c.pop -= std::min(1.0, 0.05 * days) * (c.pop - c.cap);
    c.pop = std::max(1.0, c.pop);
  }
  civ.crowdTick(days);
  civ.polTick(days);

  if (civ.shortage == before) return;
  if (!civ.shortage) {
    civ.tell(civ.robotic() ? "The blackout is over · power reaches every unit again and dormant units wake up"
                           : "The famine is over · food reaches everyone again and the unrest settles");
    return;
  }
  if (!civ.shortageSeen) civ.shortageSeen = 1;
  civ.tell(Message::WARNING,
           civ.lacksRepairs() ? "Blackout! Structurals are short: units power down and the rest work less "
                                "until structurals recover"
           : civ.robotic()
               ? "Blackout! Energy is short: units power down and the rest work less until power recovers"
               : "Famine! Your people are starving and restless: everyone but the farmers works less "
                 "until food recovers");
}

// The tiny floor keeps divisions by the result from failing when nobody eats.
static double appetite(const Civ& civ, const Colony& c) {
  return std::max(1e-6, civ.foodPerPop() * c.pop / 100);
}

// A colony without a connection lives on what it has put by. Once hungry, it takes a while to trust its
// meals.
bool EconomyDay::feed(Colony& c) const {
  if (c.connected) {
    c.fedLevel = civ.fed;
  } else {
    const double net = c.out[Civ::FOOD];
    // With the stock empty, a net of -2 against an appetite of 10 gives a level of 0.8.
    const double level = c.stock[Civ::FOOD] > 0 || net >= 0 ? 1 : std::max(0.0, 1 + net / appetite(civ, c));
    c.fedLevel += (level - c.fedLevel) * std::min(1.0, 0.25 * days);
  }
  // Two limits stop a colony from flickering between states: hunger starts below 0.97 and ends
  // only at 0.995.
  return c.fedLevel < (c.hungry ? 0.995 : 0.97);
}

void EconomyDay::starve(Colony& c) {
  const bool spared = civ.robotic() && civ.hub(c.sys);
  // A fed level of 0.5 costs 4% of the people a day.
  const double lost = spared ? 0 : std::min(1.0, (1 - c.fedLevel) * 0.08 * days) * c.pop;
  c.pop -= lost;
  if (civ.robotic()) c.reserve += lost;  // units power down, they don't die
  c.foodLimited = false;
  // Hunger in a colony without a connection stays local, though it still counts in leastFed.
  if (c.connected) civ.shortage = true;
  leastFed = std::min(leastFed, c.fedLevel);
}

void EconomyDay::grow(Colony& c) {
  const double net = c.out[Civ::FOOD];
  // Days until the stock is gone at the present loss: 30 in stock and a net of -2 give about 15.
  // The added 0.01 keeps the divisor above zero.
  const double stored = c.connected ? foodDays
                        : net >= 0  ? 99
                                    : c.stock[Civ::FOOD] / std::max(1e-6, 0.01 - net);
  const double spare = c.connected ? surplus : std::clamp(net / (appetite(civ, c) * 0.05), 0.0, 1.0);
  // Food for 15 days counts as a full larder. Growth follows the weaker of stock and surplus.
  const double larder = std::clamp(stored / 15, 0.0, 1.0), fed = std::min(larder, spare);
  c.foodLimited = fed < 0.35 && c.pop < 0.97 * c.cap;

  const double cap = std::max(c.cap, 1.0), full = c.pop / cap;
  double rate = fed * 0.015 * growth * Wilds::grow(civ.wildKind(c.sys));
  if (civ.pocketKind(c.sys) == GARDEN) rate *= 1.25;
  if (c.pop < c.cap / 3) rate *= Doctrine::youngGrow(civ);
  // Growth slows as the colony fills and turns negative above the cap. At a rate of 0.01, 50
  // people under a cap of 100 gain 0.25 a day.
  c.pop += rate * c.pop * (1 - full) * days;

  if (full > 0.9 && civ.crowdOn())
    civ.crowdStrain += 0.004 * growth * c.pop * std::min(1.0, (full - 0.9) / 0.1) * larder * days;
  if (c.reserve > 0) {
    const double pace = fed * (0.5 + 0.06 * c.reserve) * (civ.hub(c.sys) ? 2 : 1) * days;
    // Waking is held to half the free room and to the pace, which rises with the reserve: 50
    // units, well fed and without a hub, allow 3.5 a day.
    const double moved = std::min({c.reserve, 0.5 * std::max(0.0, c.cap - c.pop), pace});
    c.reserve -= moved;
    c.pop += moved;
  }
}

void EconomyDay::moods() {
  // Hunger starts at 0.3 and climbs fast: a worst level of 0.9 gives 0.6.
  const double hunger = civ.shortage ? std::min(1.0, 0.3 + 3 * (1 - leastFed)) : 0;
  const double other = std::max({civ.crowdUnrest(), War::unrest(civ), civ.polUnrest()});
  const double target = std::max(hunger, other);
  const double speed = civ.shortage ? 0.2 : target > civ.unrest && other > hunger ? 0.05 : 0.08;
  civ.unrest += (target - civ.unrest) * std::min(1.0, speed * days);
  // Easing only creeps towards zero, so a tiny remainder is cut off.
  if (target < 0.005 && civ.unrest < 0.005) civ.unrest = 0;

  const bool debt = civ.res[Civ::CREDITS] < 0;
  if (debt && !civ.inDebt) civ.tell("Treasury empty! Mines and stations idle until credits recover");
  // Set at the end, so output stops from the next step on.
  civ.inDebt = debt;

  // Prices drift back to their base by 2% of the gap a day.
  for (size_t r = Civ::FOOD; r <= Civ::EXOTICS; ++r)
    civ.price[r] += (Civ::BASE_PRICE[r] - civ.price[r]) * std::min(1.0, 0.02 * days);
}
