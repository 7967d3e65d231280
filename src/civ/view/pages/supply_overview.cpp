// The Supply page's overview: every system with its stock and needs, every order, every construction site.
#include <algorithm>
#include <set>

#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/supply_pages.h"
#include "world/catalogue/materials.h"

// The same as the runs of 100 ids that onUi() gives to systems, orders and sites; a row beyond
// them would have an id that its command doesn't own.
static constexpr size_t MOST_ROWS = 100;

// Home first, then the others by index.
static std::vector<int> suppliedSystems(const Civ& civ) {
  // A system often has both a colony and stock, or several colonies. The set keeps it once and
  // puts the indices in order.
  std::set<int> others;
  for (const Colony& c : civ.colonies) others.insert(c.sys);
  for (const auto& [sys, stock] : civ.matStock) others.insert(sys);
  // Taken out here because it is put in front below, whether or not it has a colony or stock.
  others.erase(civ.homeSys);
  std::vector<int> systems{civ.homeSys};
  systems.insert(systems.end(), others.begin(), others.end());
  return systems;
}

void SupplyPages::overview() {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;

  pages.heading("Stockpiles");
  LedgerRow classes(view, 0, 40);
  // Three buttons with two gaps of 6 fill the row: at a width of 312 each is 100 wide, and they
  // begin at 0, 106 and 212.
  const float width = (classes.width() - 12) / 3;
  for (int i = 0; i < 3; ++i) {
    // Relies on the three resources following one another in Civ. The id carries the resource,
    // which openMaterials() takes as it is.
    const int of = Civ::STRUCTURALS + i;
    const float left = float(i) * (width + 6);
    classes.button(Cmd::OPEN_MATERIALS + of, {Civ::resNames(civ.species)[size_t(of)]}, left, 2, left + width,
                   38);
  }
  std::set<int> connected;
  // Both ends of a line count as connected. Gathered once, so that the rows needn't walk the lines
  // again.
  for (const Supply::Edge& e : Supply::lines(civ)) connected.insert({e.a, e.b});
  listed.clear();
  // systemRow() adds to listed, so its size is both the limit and the next row's place. Home comes
  // first and is never cut off.
  for (int sys : suppliedSystems(civ))
    if (listed.size() < MOST_ROWS) systemRow(sys, connected.contains(sys));

  pages.heading("Orders");
  ordered.clear();
  for (const Supply::Req& req : civ.supplyReqs)
    if (ordered.size() < MOST_ROWS) orderRow(req);
  if (ordered.empty())
    pages.text(
        "No orders. Builds that are short order what they need; a system's page orders more or keeps a stock "
        "level.",
        Tone::IDLE, false, 11);

  // Without sites even the heading is left out, so anything added below this would vanish with it.
  if (civ.sites.empty()) return;
  pages.heading("Construction sites");
  for (size_t site = 0; site < std::min(civ.sites.size(), MOST_ROWS); ++site) siteRow(site);
}

void SupplyPages::systemRow(int sys, bool connected) {
  const Civ& civ = view.civ();
  const bool stranded = Strand::stranded(civ, sys);
  LedgerRow row(view, stranded ? Color::withAlpha(Tone::BAD, 0x33) : Tone::CARD, 46);
  // The id is the size before the push, which is the place the system then gets. Both happen
  // before the check for visibility, so that rows scrolled away still count and openListed() finds
  // the right system.
  row.tap(Cmd::SUPPLY_SYSTEM + int(listed.size()));
  listed.push_back(sys);
  if (!row.visible()) return;

  // Both sums run over all materials together: 30 iron and 12 water read as 42 in stock.
  double stock = 0, coming = 0;
  if (const auto at = civ.matStock.find(sys); at != civ.matStock.end())
    for (double amount : at->second) stock += amount;
  for (const Supply::Load& l : civ.supplyLoads)
    if (l.to == sys) coming += l.amount;
  const int orders = int(std::ranges::count(civ.supplyReqs, sys, &Supply::Req::system));
  const int sites = int(std::ranges::count(civ.sites, sys, &Sites::Site::system));

  std::string text = Civ::fmt(stock) + " in stock";
  if (coming > 0.5) text += " · " + Civ::fmt(coming) + " coming";
  if (orders) text += " · " + count(orders, "order");
  if (sites) text += " · " + count(sites, "site");
  // Only the first obstacle is named: without a spaceport, a missing line isn't mentioned. Home is
  // never said to lack a line.
  if (!Supply::hub(civ, sys)) {
    text += " · no spaceport";
  } else if (!connected && sys != civ.homeSys) {
    text += " · no line reaches it";
  }
  row.title(civ.systemName(sys) + (sys == civ.homeSys ? "  (home)" : "") + (stranded ? " · STRANDED" : ""),
            14, 19, 12.5f, row.width() - 40, stranded ? Tone::BAD : Tone::WHITE);
  row.text(text, 14, 36, 10.5f, row.width() - 40);
  row.arrow();
}

static Argb statusColor(const Supply::Status& status) {
  switch (status.kind) {
    case Supply::Status::WAITING: return Tone::PLAIN;
    case Supply::Status::ON_ITS_WAY: return Tone::GOOD;
    default: return Tone::ATTENTION;
  }
}

void SupplyPages::orderRow(const Supply::Req& req) {
  LedgerRow row(view, Tone::CARD, 44);
  row.tap(Cmd::SUPPLY_ORDER + int(ordered.size()));
  // Keeps the order's system, not the order, because a tap opens that system's page. Two orders
  // for one system simply give two equal entries.
  ordered.push_back(req.system);
  if (!row.visible()) return;
  row.title(Civ::fmt(req.amount) + " " + lower(Materials::KEY_NAMES[size_t(req.material)]) + " to " +
                view.civ().systemName(req.system) + " · " + std::string(Supply::P_NAME[size_t(req.purpose)]),
            14, 19, 12, row.width() - 40);
  row.text(req.status.text.empty() ? "Waiting for the next day's dispatch" : req.status.text, 14, 36, 10.5f,
           row.width() - 40, statusColor(req.status));
  row.arrow();
}

void SupplyPages::siteRow(size_t index) {
  const Civ& civ = view.civ();
  const Sites::Site& site = civ.sites[index];
  // Stalling is asked only of sites that aren't ready, so the two never hold at once and the
  // colors and words below can test them in turn.
  const bool ready = site.ready(), stalled = !ready && Sites::stalled(civ, site);
  LedgerRow row(view,
                ready     ? 0x2235D07F
                : stalled ? Color::withAlpha(Tone::ATTENTION, 0x22)
                          : Tone::CARD,
                44);
  // The place in civ.sites itself, which openSite() reads directly; no list of the frame is
  // needed.
  row.tap(Cmd::SUPPLY_SITE + int(index));
  if (!row.visible()) return;
  row.title(Sites::status(civ, site), 14, 19, 12, row.width() - 40, ready ? Tone::GOOD : Tone::WHITE);
  row.text(civ.systemName(site.system) + (ready     ? " · ready to launch"
                                          : stalled ? " · stalled: nothing here or coming to build with"
                                                    : ""),
           14, 36, 10.5f, row.width() - 40, stalled ? Tone::ATTENTION : Tone::PLAIN);
  row.arrow();
}
