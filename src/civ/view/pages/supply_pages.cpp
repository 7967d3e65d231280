#include "civ/view/pages/supply_pages.h"

#include <algorithm>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/pages.h"
#include "civ/view/pages/row_commands.h"
#include "civ/view/picker/picker.h"
#include "world/catalogue/materials.h"

namespace {

constexpr double ORDERED = 50;  // by one tap

std::string nameOf(int material) { return lower(Materials::KEY_NAMES[size_t(material)]); }

}  // namespace

void SupplyPages::openSystem(int sys) {
  system = sys;
  view.pages->show(Pages::SYSTEM_SUPPLY);
}

bool SupplyPages::onUi(int id) {
  // Sites are cancelled on a system's page, where their ids belong to no material's systems.
  static constexpr RowCommand<SupplyPages> OF_SYSTEM[] = {{Cmd::SITE_CANCEL, 50, &SupplyPages::cancelSite}};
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
  material = -1;
  view.pages->show(Pages::MATERIALS);
}

void SupplyPages::openMaterial(size_t key) {
  material = int(key);
  view.pages->scroll = 0;
}

void SupplyPages::closeMaterial(size_t) {
  material = -1;
  view.pages->scroll = 0;
}

void SupplyPages::openHolder(size_t row) {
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
  Civ& civ = view.civ();
  Supply::request(civ, system, int(key), Supply::ORDER, -1, false, ORDERED);
  view.say("Ordered " + Civ::fmt(ORDERED) + " " + nameOf(int(key)) + " to " + civ.systemName(system) + " · " +
           Supply::reachNote(civ, system));
}

void SupplyPages::raiseNeed(size_t row) {
  if (row >= needs.size()) return;
  if (const Supply::Req* req = Supply::byId(view.civ(), needs[row])) Supply::raise(view.civ(), *req);
}

void SupplyPages::cancelNeed(size_t row) {
  if (row >= needs.size()) return;
  if (const Supply::Req* req = Supply::byId(view.civ(), needs[row])) Supply::cancel(view.civ(), *req);
}

void SupplyPages::rushLoad(size_t row) {
  Supply::Load* load = row < loads.size() ? Supply::loadById(view.civ(), loads[row]) : nullptr;
  if (!load) return view.say("That load has already arrived");
  const std::string why = Supply::rush(view.civ(), *load);
  view.say(why.empty() ? "Rushed: it arrives in " + Supply::days(load->daysLeft) : why);
}

void SupplyPages::rushWater(size_t) {
  Supply::Load* load = Supply::soonest(view.civ(), system, Civ::WATER);
  if (!load) return view.say("No water is on its way there yet");
  const std::string why = Supply::rush(view.civ(), *load);
  view.say(why.empty() ? "Rushed: the water arrives in " + Supply::days(load->daysLeft) : why);
}

void SupplyPages::cancelSite(size_t row) {
  const auto sites = Sites::in(view.civ(), system);
  if (row < sites.size()) view.say(Sites::cancel(view.civ(), sites[row]->id));
}

// ---- help of the Supply page's buttons

std::string SupplyPages::tradeText(int of, int button) const {
  const Civ& civ = view.civ();
  const bool buys = button >= 2;
  const double amount = button % 2 ? 50 : 10, price = buys ? civ.buyPrice(of) : civ.sellPrice(of);
  const double paid = buys ? -amount * price : amount * price, moved = buys ? amount : -amount;
  const double credits = civ.res[Civ::CREDITS], stock = civ.res[size_t(of)];
  const std::string name = lower(Civ::resNames(civ.species)[size_t(of)]);
  return (buys ? "Buys " : "Sells ") + Civ::fmt(amount) + " " + name + " at " + Civ::fixed(price, 2) +
         " cr each: " + (buys ? "−" : "+") + Civ::fmt(amount * price) + " cr. Credits " + Civ::fmt(credits) +
         " → " + Civ::fmt(credits + paid) + ", " + name + " " + Civ::fmt(stock) + " → " +
         Civ::fmt(stock + moved) +
         (buys ? ". Each purchase raises the price a little; it drifts back over time."
               : ". Each sale lowers the price a little; it drifts back over time.");
}

std::string SupplyPages::lineText(int sys) const {
  constexpr int LONGEST = 3;
  const Civ& civ = view.civ();
  const int nearest = Supply::nearestPort(civ, sys).jumps;
  const std::string reach = nearest > LONGEST
                                ? "No linked spaceport within 3 jumps yet."
                                : "Runs " + count(nearest, "jump") + ": upkeep " + Civ::fmt(0.5 * nearest) +
                                      " cr a day, and " + civ.systemName(sys) + "'s goods join your network.";
  const double credits = civ.res[Civ::CREDITS];
  return "Costs 60 cr, 80 structurals, 60 volatiles. " + reach + " Credits " + Civ::fmt(credits) + " → " +
         Civ::fmt(credits - 60) + ".";
}
