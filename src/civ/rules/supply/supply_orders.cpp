/*
 * Turns the player's wishes into changes of the supply requests, and tells the outcome in words.
 * The rules themselves lie in Supply; here their results become an Outcome, either done or
 * refused, with the text to show.
 */
#include "civ/rules/supply/supply_orders.h"

#include "civ/rules/civ.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"
#include "world/catalogue/materials.h"

static std::string nameOf(int material) { return std::string(Materials::KEY_NAMES[size_t(material)]); }

Outcome SupplyOrders::order(Civ& civ, int system, int material, double amount) {
  Supply::Req* req = Supply::request(civ, system, material, Supply::ORDER, -1, false, amount);
  // An order may have been merged with a request that has a target. request has already added to
  // the amount, so the target and own have to grow with it: target 100 and amount 40, with 50
  // ordered, become 150 and 90.
  if (req && req->target > 0) {
    req->target += amount;
    req->own += amount;
  }
  return {Outcome::DONE, "Ordered " + Civ::fmt(amount) + " " + lower(nameOf(material)) + " to " +
                             civ.systemName(system) + " · " + Supply::reachNote(civ, system)};
}

Outcome SupplyOrders::keep(Civ& civ, int system, int material, double level) {
  // Only setting a level needs a hub. One below 1 clears it, and that works anywhere.
  if (level >= 1 && !Supply::hub(civ, system)) return refused("No spaceport here: no line can bring it");
  Supply::setKeep(civ, system, material, level);
  return {Outcome::DONE,
          nameOf(material) + " at " + civ.systemName(system) +
              (level < 1 ? ": no stock level"
                         : ": keeps " + Civ::fmt(level) + " · " + Supply::reachNote(civ, system))};
}

Outcome SupplyOrders::rush(Civ& civ, Supply::Load& load, std::string_view called) {
  if (std::string why = Supply::rush(civ, load); !why.empty()) return refused(std::move(why));
  return {Outcome::DONE, "Rushed: " + std::string(called) + " arrives in " + Supply::days(load.daysLeft)};
}
