/*
 * Carries out the player's orders and answers with an Outcome whose text is shown as the result.
 * Orders to a ship change the Vessel itself, while the choices for new ships are kept in the Civ.
 * Checks come before the first change, so a refused order leaves things as they were. Route, drive
 * and convoy orders also clear the ship's hold, since what was noted under the old orders may no
 * longer apply.
 */
#include "civ/rules/fleet/ship_orders.h"

#include "civ/rules/civ.h"
#include "civ/rules/fleet/ship_run.h"
#include "civ/rules/fleet/vessels.h"
#include "store/text.h"

std::string ShipOrders::driveInWords(int drive) {
  return (drive < 0 ? "auto" : lower(Drive::NAME[size_t(drive)])) + " drive";
}

// ---- of a ship

Outcome ShipOrders::route(const Civ& civ, Vessel& v, int system) {
  // A negative system means staying docked and needs no route. For a ship that is away, the new
  // system goes into rerouted, so the target of the run in progress stands.
  if (system >= 0 && ShipRun::jumpsTo(civ, v, system) < 0)
    return refused("No open route to " + civ.systemName(system));
  (v.away() ? v.rerouted : v.target) = system;
  v.hold.clear();
  return {Outcome::DONE,
          v.name + (system < 0 ? " will stay docked when it gets home"
                               : " → " + civ.systemName(system) + (v.away() ? " on its next run" : ""))};
}

Outcome ShipOrders::useDrive(const Civ& civ, Vessel& v, int drive) {
  // Automatic is negative and needs no technology; the drive is then picked by what is in stock.
  if (drive >= 0 && !Drive::has(civ, drive)) return refused("Needs " + std::string(Drive::need(drive)));
  v.drive = drive;
  v.hold.clear();
  return {Outcome::DONE,
          v.name + ": " + driveInWords(drive) +
              (drive < 0 ? " · flies on the fastest drive whose fuel is stocked at its dockyard" : "")};
}

Outcome ShipOrders::holdForConvoy(Vessel& v, bool hold) {
  v.convoy = hold;
  v.hold.clear();
  return {Outcome::DONE,
          v.name + (hold ? " will wait at the dock until 3 ships on its route are ready, then leave with them"
                         : " leaves on its own again")};
}

// 40% of the structurals in the price of its kind: 100 give back 40. Hull materials and weapons
// don't count.
double ShipOrders::scrapValue(const Vessel& v) {
  return 0.4 * Logistics::V_COST[size_t(v.kind)][Civ::STRUCTURALS];
}

Outcome ShipOrders::scrap(Civ& civ, const Vessel& vessel) {
  if (vessel.away()) return refused("Only a docked ship can be scrapped");
  // Name and value are taken first, because the vessel may be an element of the very list that is
  // erased from below.
  const std::string name = vessel.name;
  const double value = scrapValue(vessel);
  // Found by name, so names must be unique among the vessels.
  std::erase_if(civ.vessels, [&name](const Vessel& v) { return v.name == name; });
  civ.res[Civ::STRUCTURALS] += value;
  return {Outcome::DONE, name + " scrapped · " + Civ::fmt(value) + " structurals recovered"};
}

// ---- of new ships

Outcome ShipOrders::useHull(Civ& civ, int hull) {
  if (!Hull::has(civ, hull))
    return refused(std::string(Hull::NAME[size_t(hull)]) + " needs " + std::string(Hull::need(hull)));
  civ.vHull = hull;
  return {Outcome::DONE, "New ships: " + Hull::blurb(hull) + " · a freighter needs " +
                             Civ::matsText(Hull::mats(civ, Vessel::FREIGHTER, hull))};
}

Outcome ShipOrders::useWeapon(Civ& civ, int weapon) {
  if (!Weapon::has(civ, weapon)) return refused("Weapons need Warships");
  civ.vWeapon = weapon;
  const auto w = size_t(weapon);
  return {Outcome::DONE,
          "New ships: " + Weapon::blurb(weapon) +
              (weapon == Weapon::NONE
                   ? ""
                   : " · costs " + Civ::fullCostText(Weapon::COST[w], Weapon::MATS[w]) + " more a ship")};
}

Outcome ShipOrders::renameDesign(Civ& civ, std::string_view from, std::string_view to) {
  const std::string before(from);  // it may be the design's own
  Design* design = Design::find(civ, before);
  // An empty Outcome, not a refusal, when there is no such design.
  if (!design) return {};
  const std::string name = Design::cleanName(to);
  if (name.empty()) return refused("Give the design a name");
  // Finding the design itself is no clash, so it may be given its own name again.
  if (const Design* other = Design::find(civ, name); other && other != design)
    return refused("You already have a design called " + name);
  design->name = name;
  return {Outcome::DONE, name == before ? before + " kept its name" : before + " is now " + name};
}

Outcome ShipOrders::removeDesign(Civ& civ, std::string_view name) {
  // Copied because the name may belong to the design that is about to go, and it is needed for the
  // message.
  const std::string gone(name);
  if (!std::erase_if(civ.designs, [&gone](const Design& d) { return d.name == gone; })) return {};
  return {Outcome::DONE, gone + " removed · ships built to it keep their parts"};
}
