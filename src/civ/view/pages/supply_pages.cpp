/*
 * Turns the buttons of the supply pages into actions. onUi() finds the run of ids that a button
 * belongs to and calls that run's handler with the place inside it. Handlers for listed rows look
 * the place up in the lists that the drawing code filled in the latest frame, while others take it
 * as a resource or material. They either set resource, material or system, which decide what is
 * drawn next, or pass the request to the supply rules. lineText() stands apart and only composes a
 * help text.
 */
#include "civ/view/pages/supply_pages.h"

#include "civ/rules/supply/freight_line.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/supply/supply_orders.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/pages.h"
#include "civ/view/pages/row_commands.h"
#include "civ/view/picker/picker.h"

void SupplyPages::openSystem(int sys) {
  system = sys;
  view.pages->show(Pages::SYSTEM_SUPPLY);
}

// The ids of a system's page are tried first, and only while that page is open. The || stops at
// the first table that takes the id, so one press runs one handler at most.
bool SupplyPages::onUi(int id) {
  // Sites are cancelled on a system's page, where their ids belong to no material's systems.
  static constexpr RowCommand<SupplyPages> OF_SYSTEM[] = {{Cmd::SITE_CANCEL, 50, &SupplyPages::cancelSite}};
  // Each count has to cover the rows that are drawn: 200 goes with MOST_TAPPED, 100 with
  // MOST_ROWS. With a first id of MATERIAL_SYSTEM, MATERIAL_SYSTEM + 7 calls openHolder(7).
  static constexpr RowCommand<SupplyPages> COMMANDS[] = {
      {Cmd::OPEN_MATERIALS, 6, &SupplyPages::openMaterials},
      {Cmd::MATERIAL, 6, &SupplyPages::openMaterial},
      {Cmd::MATERIALS_BACK, 1, &SupplyPages::closeMaterial},
      {Cmd::MATERIAL_SYSTEM, 200, &SupplyPages::openHolder},
      {Cmd::RUSH_WATER, 1, &SupplyPages::rushWater},
      {Cmd::KEEP_LEVEL, 6, &SupplyPages::keepLevel},
      {Cmd::ORDER_MATERIAL, 6, &SupplyPages::order},
      {Cmd::ORDER_RAISE, 100, &SupplyPages::raiseNeed},
      {Cmd::ORDER_CANCEL, 100, &SupplyPages::cancelNeed},
      {Cmd::LOAD_RUSH, 100, &SupplyPages::rushLoad},
      {Cmd::SUPPLY_SYSTEM, 100, &SupplyPages::openListed},
      {Cmd::SUPPLY_ORDER, 100, &SupplyPages::openOrdered},
      {Cmd::SUPPLY_SITE, 100, &SupplyPages::openSite},
  };
  return (view.pages->open == Pages::SYSTEM_SUPPLY && obey(*this, OF_SYSTEM, id)) ||
         obey(*this, COMMANDS, id);
}

// ---- to other pages

void SupplyPages::openMaterials(size_t of) {
  resource = int(of);
  // Starts with the list of materials, even if one material's systems were showing before.
  material = -1;
  view.pages->show(Pages::MATERIALS);
}

void SupplyPages::openMaterial(size_t key) {
  material = int(key);
  // The page stays the same and only its content changes, so going back to the top is enough.
  view.pages->scroll = 0;
}

void SupplyPages::closeMaterial(size_t) {
  material = -1;
  view.pages->scroll = 0;
}

void SupplyPages::openHolder(size_t row) {
  // The run of ids can be longer than the list, so a place beyond its end does nothing.
  if (row < holders.size()) openSystem(holders[row]);
}

void SupplyPages::openListed(size_t row) {
  if (row < listed.size()) openSystem(listed[row]);
}

void SupplyPages::openOrdered(size_t row) {
  if (row < ordered.size()) openSystem(ordered[row]);
}

void SupplyPages::openSite(size_t site) {
  if (site < view.civ().sites.size()) openSystem(view.civ().sites[site].system);
}

// ---- on a system's page

void SupplyPages::keepLevel(size_t key) {
  if (system >= 0) view.picker->openKeep(system, int(key));
}

void SupplyPages::order(size_t key) {
  if (system < 0) return;
  view.show(SupplyOrders::order(view.civ(), system, int(key), SupplyOrders::ONE_ORDER));
}

void SupplyPages::raiseNeed(size_t row) {
  if (row >= needs.size()) return;
  // The list holds ids and the order is looked up anew, as it may be gone since the frame was
  // drawn; then nothing happens.
  if (const Supply::Req* req = Supply::byId(view.civ(), needs[row])) Supply::raise(view.civ(), *req);
}

void SupplyPages::cancelNeed(size_t row) {
  if (row >= needs.size()) return;
  if (const Supply::Req* req = Supply::byId(view.civ(), needs[row])) Supply::cancel(view.civ(), *req);
}

void SupplyPages::rushLoad(size_t row) {
  // A place beyond the list and a load that no longer exists both end as null, and get the same
  // answer.
  Supply::Load* load = row < loads.size() ? Supply::loadById(view.civ(), loads[row]) : nullptr;
  if (!load) return view.say("That load has already arrived");
  view.show(SupplyOrders::rush(view.civ(), *load));
}

void SupplyPages::rushWater(size_t) {
  // Picks the soonest water at the moment of the press rather than the load the row was drawn
  // with.
  Supply::Load* load = Supply::soonest(view.civ(), system, Civ::WATER);
  if (!load) return view.say("No water is on its way there yet");
  view.show(SupplyOrders::rush(view.civ(), *load, "the water"));
}

void SupplyPages::cancelSite(size_t row) {
  // The same call that systemSupply() makes its cards from, so a row means the same place in both.
  // The cancelling itself goes by the site's id.
  const auto sites = Sites::in(view.civ(), system);
  if (row < sites.size()) view.show(Sites::cancel(view.civ(), sites[row]->id));
}

// ---- help of the Supply page's buttons

std::string SupplyPages::lineText(int sys) const {
  const Civ& civ = view.civ();
  // Upkeep is half a credit for each jump, times the factor: 2 jumps at a factor of 1 cost 1
  // credit a day. Beyond the reach no upkeep is given, only the reason.
  const int nearest = Supply::nearestPort(civ, sys).jumps;
  const std::string reach = nearest > FreightLine::REACH
                                ? "No linked spaceport within 3 jumps yet."
                                : "Runs " + count(nearest, "jump") + ": upkeep " +
                                      Civ::fmt(0.5 * nearest * civ.upkeepFactor()) + " cr a day, and " +
                                      civ.systemName(sys) + "'s goods join your network.";
  const double credits = civ.res[Civ::CREDITS];
  const Civ::Cost& cost = FreightLine::COST;
  // The balance after the arrow is a plain subtraction and isn't held at zero: 30 credits less a
  // cost of 50 gives -20.
  return "Costs " + Civ::fmt(cost[Civ::CREDITS]) + " cr, " + Civ::fmt(cost[Civ::STRUCTURALS]) +
         " structurals, " + Civ::fmt(cost[Civ::VOLATILES]) + " volatiles. " + reach + " Credits " +
         Civ::fmt(credits) + " → " + Civ::fmt(credits - cost[Civ::CREDITS]) + ".";
}
