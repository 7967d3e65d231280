/*
 * Runs construction sites from opening to completion. A site records what it needs and what it
 * has; each day material moves from the system's stock into it, until it counts as ready. Opening,
 * cancelling and the daily step all end by recomputing the supply requests from the sites as they
 * then stand, so requests follow the sites and aren't adjusted piecemeal.
 */
#include "civ/rules/supply/sites.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"

namespace Sites {

// Nobody orders less than half a unit, so a site doesn't wait for that.
bool Site::ready() const {
  for (size_t m = 0; m < need.size(); ++m)
    if (have[m] < need[m] - 0.5) return false;
  return true;
}

// A surplus of one material can't make up for another: needs of 40 and 10 with 40 and 0 in place
// give 0.8. A site that needs nothing counts as complete.
double Site::frac() const {
  double done = 0, all = 0;
  for (size_t m = 0; m < need.size(); ++m) {
    done += std::min(have[m], need[m]);
    all += need[m];
  }
  return all > 0 ? done / all : 1;
}

bool isSiteKind(int kind) {
  return kind == Civ::RING_HABITAT || kind == Civ::DYSON_COLLECTOR || kind == Civ::ASCENSION_GATE ||
         kind == Civ::STAR_BASE;
}

// On a tie the earlier site wins. The pointer leads into civ.sites, so it doesn't outlast adding
// or erasing a site.
Site* at(Civ& civ, int system, int kind) {
  Site* best = nullptr;
  for (Site& s : civ.sites)
    if (s.system == system && s.kind == kind && (!best || s.frac() > best->frac())) best = &s;
  return best;
}

const Site* ready(const Civ& civ, int system, int kind) {
  for (const Site& s : civ.sites)
    if (s.system == system && s.kind == kind && s.ready()) return &s;
  return nullptr;
}

std::vector<const Site*> in(const Civ& civ, int system) {
  std::vector<const Site*> found;
  for (const Site& s : civ.sites)
    if (s.system == system) found.push_back(&s);
  return found;
}

// A dry world keeps fuel for four weeks.
static double reserve(const Civ& civ, int system, size_t material) {
  // One spaceport burns 0.25 a day, so 7 units are held back from building. Other materials, and
  // systems without a strand record, hold back nothing.
  return material == Civ::WATER && Strand::of(civ, system) ? 28 * Strand::burn(civ, system) : 0;
}

static std::string nameOf(int kind) { return std::string(Civ::KIND_NAMES[size_t(kind)]); }

Outcome start(Civ& civ, int system, int kind) {
  if (!isSiteKind(kind)) return refused({});
  if (Strand::stranded(civ, system))
    return refused("Stranded: out of fuel · nothing is built here until water arrives");
  if (kind == Civ::ASCENSION_GATE)
    if (std::string why = civ.gateBlock(system); !why.empty()) return refused(std::move(why));
  // A second site of the same kind in a system is refused, with the first one's progress as the
  // reason.
  if (const Site* there = at(civ, system, kind)) return refused(status(civ, *there));

  const Civ::Mats need = civ.kindMats(kind);
  civ.sites.push_back({++civ.siteSeq, system, kind, need, {}, civ.day});
  order(civ);
  return {Outcome::DONE, nameOf(kind) + " site opened at " + civ.systemName(system) + " · it orders " +
                             Civ::matsText(need) +
                             (civ.affordMats(system, need) ? "" : " · " + Supply::reachNote(civ, system))};
}

Outcome cancel(Civ& civ, int id) {
  const auto found =
      std::find_if(civ.sites.begin(), civ.sites.end(), [id](const Site& s) { return s.id == id; });
  if (found == civ.sites.end()) return refused({});
  // Copied because the erase destroys the original, and its material and names are still needed
  // below.
  const Site site = *found;
  civ.sites.erase(found);
  double back = 0;
  for (size_t m = 0; m < site.have.size(); ++m) {
    civ.addMat(site.system, int(m), site.have[m]);
    back += site.have[m];
  }
  order(civ);
  return {Outcome::DONE, nameOf(site.kind) + " site at " + civ.systemName(site.system) + " cancelled" +
                             (back >= 1 ? " · " + Civ::matsText(site.have) + " back in stock" : "")};
}

// Sums the shortages by system and material, so several sites share one request. Stranded systems
// are left out, which makes their site requests unneeded as well.
void order(Civ& civ) {
  std::map<std::pair<int, int>, double> missing;  // by system and material
  for (const Site& s : civ.sites) {
    if (Strand::stranded(civ, s.system)) continue;
    for (size_t m = 0; m < s.need.size(); ++m)
      if (const double short_ = s.need[m] - s.have[m]; short_ > 0.5) missing[{s.system, int(m)}] += short_;
  }
  const auto unneeded = [&missing](const Supply::Req& r) {
    return r.source < 0 && r.siteManaged && !missing.contains({r.system, r.material});
  };
  // Requests that also carry an amount of their own outlive the sites: they fall back to that
  // amount and stop being site-managed. This has to come before the erase, which would otherwise
  // remove them.
  for (Supply::Req& r : civ.supplyReqs) {
    if (!unneeded(r) || r.own <= 0) continue;
    r.target = std::exchange(r.own, 0);
    r.siteManaged = false;
  }
  std::erase_if(civ.supplyReqs, unneeded);
  for (auto [at, total] : missing) {
    const auto [system, material] = at;
    // With 30 water missing, 7 in reserve and 10 in stock, the target is 37 and the amount asked
    // for 27.
    total += reserve(civ, system, size_t(material));
    const double stock = civ.matStockOf(system, material);
    Supply::Req* req = Supply::find(civ, system, material, Supply::BUILD);
    if (Supply::Req* raised = Supply::find(civ, system, material, Supply::ORDER);
        raised && raised->siteManaged)
      req = raised;
    if (req) {
      // A managed request is rebuilt as the sites' total plus its own part, so repeated calls
      // don't pile up. One taken over for the first time keeps its target if that is higher.
      total = req->siteManaged ? total + req->own : std::max(total, req->target);
      req->amount = total - stock;
    } else if (!(req = Supply::request(civ, system, material, Supply::BUILD, -1, true,
                                       std::ceil(total - stock)))) {
      continue;
    }
    req->target = total;
    req->siteManaged = true;
  }
}

std::string status(const Civ& civ, const Site& s) {
  if (s.ready()) return nameOf(s.kind) + " ready · launch it from this system";
  const std::string built = nameOf(s.kind) + " " + whole(100 * s.frac()) + "%";
  if (Strand::stranded(civ, s.system)) return built + " · stalled: the system is stranded";

  int waits = -1;
  double worst = 0, missing = 0;
  for (size_t m = 0; m < s.need.size(); ++m) {
    const double short_ =
        s.need[m] - s.have[m] + reserve(civ, s.system, m) - civ.matStockOf(s.system, int(m));
    // Compares shares, not amounts: 8 short of 10 outranks 50 short of 100, so the material named
    // is the one furthest behind.
    const double share = short_ / std::max(1.0, s.need[m]);
    if (short_ <= 0.5 || share <= worst) continue;
    waits = int(m);
    worst = share;
    missing = short_;
  }
  if (waits < 0) return built + " · building";
  const double coming = Supply::incoming(civ, s.system, waits);
  return built + " · waiting for " + Civ::fmt(std::ceil(missing)) + " " +
         lower(Materials::KEY_NAMES[size_t(waits)]) +
         (coming > 0.5 ? " (" + Civ::fmt(coming) + " on its way)" : "");
}

bool stalled(const Civ& civ, const Site& s) {
  if (Strand::stranded(civ, s.system)) return true;
  const auto stock = civ.matStock.find(s.system);
  // With no stock entry for the system, the site isn't reported as stalled.
  if (stock == civ.matStock.end()) return false;
  for (size_t m = 0; m < s.need.size(); ++m)
    if (s.need[m] - s.have[m] > 1e-6 && (stock->second[m] > reserve(civ, s.system, m) + 1e-6 ||
                                         Supply::incoming(civ, s.system, int(m)) > 0.5))
      return false;
  return true;
}

void day(Civ& civ, double days) {
  for (Site& s : civ.sites) {
    const auto stock = civ.matStock.find(s.system);
    if (s.have == s.need || Strand::stranded(civ, s.system) || stock == civ.matStock.end()) continue;
    // At full supply a gate takes 60 days and the rest 20, a hub working half as fast again. A
    // need of 100 takes 5 a day, or 7.5 at a hub.
    const double share = days / (s.kind == Civ::ASCENSION_GATE ? 60 : 20) * (civ.hub(s.system) ? 1.5 : 1);
    for (size_t m = 0; m < s.need.size(); ++m) {
      const double left = s.need[m] - s.have[m];
      if (left <= 1e-9) continue;
      const double usable = stock->second[m] - reserve(civ, s.system, m);
      // At least one unit goes in per call, so small needs don't crawl, but not more than is left
      // to add or than the stock holds above the reserve. If the stock is below the reserve,
      // usable is negative and the outer max makes it zero. Sites in one system draw in list
      // order, so earlier ones are served first.
      const double used = std::max(0.0, std::min({std::max(1.0, share * s.need[m]), left, usable}));
      stock->second[m] -= used;
      s.have[m] += used;
    }
    if (!s.ready()) continue;
    // Fills the last half units so that have equals need exactly. The test at the top of the loop
    // relies on this to skip finished sites, and so the message comes once.
    s.have = s.need;
    civ.tell(nameOf(s.kind) + " finished at " + civ.systemName(s.system) + " · ready to launch from there");
  }
  order(civ);
}

}  // namespace Sites
