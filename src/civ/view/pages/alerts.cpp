/*
 * Gathers what needs the player from the state of the civilization, shows it as rows and leads a
 * tap to the page that deals with it. Small collectors each append their own kind of alert, and
 * list runs them in a fixed order. draw stores that list in shown, and a tapped row is looked up
 * there, so taps refer to what the latest drawn page displayed. Calling list alone leaves shown
 * untouched.
 */
#include "civ/view/pages/alerts.h"

#include <algorithm>
#include <set>
#include <utility>

#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/row_commands.h"
#include "civ/view/pages/supply_pages.h"
#include "world/catalogue/materials.h"

namespace {

// Caps the rows drawn and also the range of commands that onUi accepts for them, so the two must
// stay equal.
constexpr size_t MOST_ROWS = 100;
constexpr bool URGENT = true, WARNING = false;

void shortages(const Civ& civ, std::vector<Alert>& alerts) {
  if (civ.inDebt)
    alerts.push_back(
        {Alert::TO_MARKET, URGENT, "Treasury empty",
         "Mines, labs and harvesters stop until credits are positive. Sell goods at the market."});
  // This can stand beside the debt alert. The missing good is named by lacksRepairs first, then
  // robotic, so a robotic people short of repairs reads structurals, not power.
  if (civ.shortage)
    alerts.push_back({Alert::TO_MARKET, URGENT, civ.robotic() ? "Blackout" : "Famine",
                      "Your worlds get " + whole(100 * civ.fed) + "% of the " +
                          (civ.lacksRepairs() ? "structurals"
                           : civ.robotic()    ? "power"
                                              : "food") +
                          " they need. Buy some at the market, and build more for good."});
}

std::string frontOf(const Rival& r) {
  // A negative frontSys means there is no front, and the world and siege are left out. siege is a
  // fraction: 0.4 is shown as 40%.
  if (r.frontSys < 0) return "No front yet";
  return (r.defending ? "Defending " : "Attacking ") + r.frontWorld + " · siege " + whole(100 * r.siege) +
         "%";
}

void wars(const Civ& civ, std::vector<Alert>& alerts) {
  for (const Rival& r : civ.rivals)
    if (r.atWar && !r.eliminated)
      alerts.push_back({Alert::TO_RIVAL, URGENT, "At war with the " + r.name, frontOf(r), r.id});
}

void strandedWorlds(const Civ& civ, std::vector<Alert>& alerts) {
  // The comparison relies on the order of the states: those after STRANDED raise the alert too.
  for (const Strand::S& s : civ.strands)
    if (s.state >= Strand::S::STRANDED)
      alerts.push_back({Alert::TO_SYSTEM, URGENT, civ.systemName(s.system) + " is stranded",
                        Strand::line(civ, s.system), s.system});
}

void stuckShips(const Civ& civ, std::vector<Alert>& alerts) {
  // A ship is found again by its name, which goes in vessel; the home in place isn't used when the
  // alert is opened.
  for (const Vessel& v : civ.vessels)
    if (v.stuck())
      alerts.push_back({Alert::TO_SHIP, WARNING, v.name + " can't leave", v.hold, v.home, v.name});
}

// Orders of one system that fail for the same reason make one alert.
void failedOrders(const Civ& civ, std::vector<Alert>& alerts) {
  // The keys view the reason texts without owning them, so the set must not outlive the orders.
  std::set<std::pair<int, std::string_view>> told;
  for (const Supply::Req& req : civ.supplyReqs) {
    if (!req.status.blocked()) continue;
    // emplace reports false for a pair already told. Two orders of system 4 blocked for one reason
    // give one alert, with the amount and material of the first.
    if (!told.emplace(req.system, req.status.text).second) continue;
    alerts.push_back({Alert::TO_SYSTEM, WARNING,
                      "Order for " + civ.systemName(req.system) + " can't be filled",
                      Civ::fmt(req.amount) + " " + lower(Materials::KEY_NAMES[size_t(req.material)]) + " · " +
                          req.status.text,
                      req.system});
  }
}

void stalledSites(const Civ& civ, std::vector<Alert>& alerts) {
  for (const Sites::Site& site : civ.sites)
    if (!site.ready() && Sites::stalled(civ, site))
      alerts.push_back({Alert::TO_SYSTEM, WARNING, "Site stalled in " + civ.systemName(site.system),
                        Sites::status(civ, site) + " · nothing here or on its way to build with",
                        site.system});
}

void proposals(const Civ& civ, std::vector<Alert>& alerts) {
  for (const Rival& r : civ.rivals)
    if (r.met && !r.eliminated && r.proposalKind != Diplomacy::NO_OFFER)
      alerts.push_back(
          {Alert::TO_RIVAL, WARNING,
           "The " + r.name + " propose: " + std::string(Diplomacy::OFFER_NAMES[size_t(r.proposalKind)]),
           "Answer in Diplomacy before it lapses", r.id});
}

}  // namespace

std::vector<Alert> Alerts::list() const {
  std::vector<Alert> alerts;
  // Without a civilization there is nothing to collect from, so this must come before view.civ().
  if (!view.sim.game.civ) return alerts;
  // Whatever is urgent comes first.
  for (auto* collect : {shortages, wars, strandedWorlds, stuckShips, failedOrders, stalledSites, proposals})
    collect(view.civ(), alerts);
  return alerts;
}

void Alerts::draw() {
  shown = list();
  if (shown.empty())
    view.pages->text(
        "Nothing needs you right now. Worlds are supplied, ships are flying and orders are on their way.",
        0xAAFFFFFF, false, 12);
  for (size_t i = 0; i < std::min(shown.size(), MOST_ROWS); ++i) {
    const Alert& alert = shown[i];
    LedgerRow row(
        view, alert.urgent ? Color::withAlpha(Tone::BAD, 0x33) : Color::withAlpha(Tone::ATTENTION, 0x22), 58);
    // The row's index travels in the command: row 3 sends ALERT + 3, which openAlert reads as
    // shown[3].
    row.tap(Cmd::ALERT + int(i));
    row.dot(alert.urgent ? Tone::BAD : Tone::ATTENTION, 14, 20);
    row.title(alert.title, 28, 24, 13, row.width() - 60);
    row.text(alert.detail, 28, 43, 10.5f, row.width() - 60, 0xBBFFFFFF);
    row.arrow();
  }
}

bool Alerts::onUi(int id) {
  static constexpr RowCommand<Alerts> COMMANDS[] = {{Cmd::OPEN_ALERTS, 1, &Alerts::openList},
                                                    {Cmd::ALERT, int(MOST_ROWS), &Alerts::openAlert}};
  return obey(*this, COMMANDS, id);
}

void Alerts::openList(size_t) { view.pages->show(Pages::ALERTS); }

void Alerts::openAlert(size_t row) {
  // shown is replaced whenever the page is drawn and may have become shorter than the tapped row.
  if (row >= shown.size()) return;
  // A copy, so that the strings handed on don't depend on shown staying as it is.
  const Alert alert = shown[row];
  switch (alert.leads) {
    case Alert::TO_SYSTEM: return view.pages->supply->openSystem(alert.place);
    case Alert::TO_SHIP: return view.pages->ledgers->showShip(alert.vessel);
    case Alert::TO_RIVAL: return view.diplomacy->open(alert.place);
    case Alert::TO_MARKET: return view.pages->show(Pages::SUPPLY);
  }
}
