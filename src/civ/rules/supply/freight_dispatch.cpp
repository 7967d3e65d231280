// The day of freight: loads move and arrive, then every request is served from the stocks to spare.
#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>
#include <unordered_map>

#include "civ/rules/civ.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "store/text.h"

namespace Supply {

static std::string materialName(int material) { return lower(Materials::KEY_NAMES[size_t(material)]); }

// ---- loads on their way

static void arrive(Civ& civ, const Load& load) {
  civ.addMat(load.to, load.material, load.amount);
  civ.supplyDelivered += load.amount;
  Req* req = byId(civ, load.requestId);
  if (!req || (req->amount -= load.amount) > 0.5) return;
  const int purpose = req->purpose;
  civ.supplyReqs.erase(civ.supplyReqs.begin() + (req - civ.supplyReqs.data()));
  if (purpose > BUILD) return;
  civ.tell(civ.systemName(load.to) + ": " + materialName(load.material) +
           (purpose == BUILD   ? " for a build"
            : purpose == ORDER ? " you ordered"
                               : "") +
           " delivered");
}

static void moveLoads(Civ& civ, double days) {
  std::vector<Load> arrived;
  for (Load& l : civ.supplyLoads) {
    l.daysLeft -= days;
    if (!l.eventDone && l.eventKind && l.daysLeft <= l.eventAt) happen(civ, l);
    if (l.daysLeft <= 0 && l.amount > 1e-9) arrived.push_back(l);
  }
  std::erase_if(civ.supplyLoads, [](const Load& l) { return l.daysLeft <= 0 || l.amount <= 1e-9; });
  for (const Load& l : arrived) arrive(civ, l);
}

// ---- stock levels ask anew each day

static void keepRequests(Civ& civ) {
  std::erase_if(civ.supplyReqs, [](const Req& r) { return r.purpose == STOCK_LEVEL; });
  for (const auto& [system, levels] : civ.supplyKeep) {
    for (size_t m = 0; m < levels.size(); ++m) {
      const double short_ = levels[m] - civ.matStockOf(system, int(m));
      if (Req* req =
              request(civ, system, int(m), STOCK_LEVEL, -1, true, short_ > 0.5 ? std::ceil(short_) : 0))
        req->target = levels[m];
    }
  }
}

void setKeep(Civ& civ, int system, int material, double level) {
  if (level <= 0 && !civ.supplyKeep.contains(system)) return;
  auto& levels = civ.supplyKeep[system];
  levels[size_t(material)] = std::max(0.0, level);
  if (levels == Civ::Mats{}) civ.supplyKeep.erase(system);
  keepRequests(civ);
}

// ---- what a load is

static int loadHull(const Civ& civ) {
  int best = Hull::IRON;
  for (const Design& d : civ.designs)
    if (d.kind == Vessel::FREIGHTER && Hull::has(civ, d.hull) &&
        Hull::CARGO[size_t(d.hull)] > Hull::CARGO[size_t(best)])
      best = d.hull;
  return best;
}

double hold(const Civ& civ) { return Hull::CARGO[size_t(loadHull(civ))] * 40; }

double loadMass(const Civ& civ, double amount) {
  return Hull::MASS[size_t(loadHull(civ))] * 0.5 * amount / hold(civ);
}

// ---- serving requests

// Each load takes a whole place on the lines, so dry worlds that are only topped up would strand those with
// nothing left.
constexpr double FILL_UP = 0.1, TOP_UP = 0.25;

double leastMissing(const Civ& civ, int system, int material) {
  if (material == Civ::WATER && Strand::outpostIn(civ, system)) return 0;  // the last drop wins it back
  return material == Civ::WATER && Strand::of(civ, system) ? TOP_UP : FILL_UP;
}

namespace {

class Dispatch {
 public:
  explicit Dispatch(Civ& civ) : civ(civ), edges(lines(civ)), kept(civ.supplyKeep) {
    for (const Edge& e : edges) free.push_back(e.lines);
    for (const Load& l : civ.supplyLoads) coming[l.requestId].add(l);
    for (const Req& r : civ.supplyReqs) {
      double& least = kept[r.system][size_t(r.material)];
      least = std::max(least, r.target > 0 ? r.target : INFINITE);
    }
    for (const auto& [system, stock] : civ.matStock)
      for (size_t m = 0; m < stock.size(); ++m)
        if (spare(system, int(m)) >= 1) stocked[m].push_back(system);
  }
  void serve(Req& req);

 private:
  static constexpr double INFINITE = std::numeric_limits<double>::infinity();

  struct Coming {  // for one request
    double amount = 0, soonest = 1e9;

    void add(const Load& l) {
      amount += l.amount;
      soonest = std::min(soonest, l.daysLeft);
    }
    Status status() const { return {Status::ON_ITS_WAY, "On its way · " + Supply::days(soonest)}; }
  };

  double spare(int system, int material) const {
    const auto at = kept.find(system);
    const double least = at == kept.end() ? 0 : at->second[size_t(material)];
    return std::max(0.0, civ.matStockOf(system, material) - least);
  }

  // Takes a place on every line of the way, or none.
  bool book(const Paths& paths, int source) {
    std::vector<size_t> way;
    for (int system = source, e; (e = paths.at(system).edge) >= 0;) {
      if (free[size_t(e)] < 1) return false;
      way.push_back(size_t(e));
      system = edges[size_t(e)].a == system ? edges[size_t(e)].b : edges[size_t(e)].a;
    }
    for (size_t e : way) --free[e];
    return true;
  }

  void send(const Req& req, int source, int hops, int drive, double amount) {
    civ.matStock[source][size_t(req.material)] -= amount;
    const double mass = loadMass(civ, amount);
    Drive::burn(civ, drive, source, Drive::fuel(civ, drive, {hops, 1}, mass));
    Load l;
    l.id = ++civ.loadSeq;
    l.from = source;
    l.to = req.system;
    l.material = req.material;
    l.hops = hops;
    l.drive = drive;
    l.amount = amount;
    l.daysLeft = l.tripDays = Drive::days(civ, drive, {hops, 1});
    l.requestId = req.id();
    roll(civ, l);
    coming[l.requestId].add(l);
    routeLog(civ, source, req.system).sent += amount;
    civ.supplyLoads.push_back(std::move(l));
  }

  Status supply(const Req& req, const Paths& paths, double& want, double extra, double least);

  Civ& civ;
  const std::vector<Edge> edges;
  std::vector<int> free;                                  // loads that a line still takes today
  std::map<int, Civ::Mats> kept;                          // what a system needs itself it doesn't give away
  std::array<std::vector<int>, Materials::KEYS> stocked;  // systems that had something to spare this morning
  std::map<int, Paths> known;
  std::unordered_map<std::string, Coming> coming;
};

// Sends what there is, and as much extra on top; a source with less than the least load waits for more. The
// reason why more is missing.
Status Dispatch::supply(const Req& req, const Paths& paths, double& want, double extra, double least) {
  // Whoever can't fill a load comes last: it takes a whole place on the lines all the same.
  const double most = hold(civ), load = std::min(want, most);
  std::vector<std::tuple<bool, int, int>> sources;  // by that, by distance, then by system
  for (int system : stocked[size_t(req.material)])
    if (const auto way = paths.find(system);
        way != paths.end() && system != req.system && (req.source < 0 || system == req.source))
      sources.emplace_back(spare(system, req.material) < load, way->second.distance, system);
  std::ranges::sort(sources);

  bool noFuel = false, gathers = false;
  for (const auto& [little, distance, source] : sources) {
    double there = spare(source, req.material);
    while (want + extra > 0.5 && there >= 1) {
      if (there < std::min(want, least)) {
        gathers = true;
        kept[source][size_t(req.material)] = INFINITE;  // whoever lacks less doesn't take it first
        break;
      }
      double amount = std::min({want + extra, there, most});
      const Drive::Trip trip{distance, 1};
      const double mass = loadMass(civ, amount);
      const int drive = Drive::pick(civ, Drive::AUTOMATIC, source, trip, mass, {req.material, amount});
      if (drive < 0) {
        noFuel = true;
        break;
      }
      if (Drive::FUEL_KEY[size_t(drive)] == req.material)  // it flies on the same stock
        amount = std::min(amount,
                          there - Drive::fromTanks(civ, drive, source, Drive::fuel(civ, drive, trip, mass)));
      if (amount <= 0) break;
      if (!book(paths, source)) return {Status::WAITING, "Waiting: the lines are full today"};
      send(req, source, distance, drive, amount);
      want -= amount;
      there = spare(source, req.material);
    }
  }
  if (noFuel)
    return {Status::NO_FUEL,
            "No fuel to fly it: the systems with spare stock have no water or volatiles for the trip"};
  if (gathers)
    return {Status::WAITING, "Waiting: a load leaves once one system can spare " + Civ::fmt(least)};
  return {Status::NONE_SPARE, req.source >= 0
                                  ? "None spare there"
                                  : "No spare " + materialName(req.material) + " anywhere your lines reach"};
}

void Dispatch::serve(Req& req) {
  const Coming& sent = coming[req.id()];
  double want = req.amount - sent.amount;
  if (want <= 0.5) {
    req.status = sent.status();
    return;
  }
  const double missing = req.purpose == FUEL          ? TOP_UP
                         : req.purpose == STOCK_LEVEL ? leastMissing(civ, req.system, req.material)
                                                      : 0;
  if (want < missing * req.target) {
    req.status = sent.amount > 0
                     ? sent.status()
                     : Status{Status::WAITING, std::string("Well supplied: a load leaves once a ") +
                                                   (missing == FILL_UP ? "tenth" : "quarter") + " is used"};
    return;
  }
  if (!hub(civ, req.system)) {
    req.status = {Status::NO_LINE, "No line can reach it: it needs a spaceport"};
    return;
  }
  const auto [at, isNew] = known.try_emplace(req.system);
  if (isNew) at->second = paths(edges, req.system);
  if (at->second.size() < 2) {
    req.status = {Status::NO_LINE, "No line reaches it: open a freight line"};
    return;
  }
  // A dry world drinks of what it waits for.
  const bool drinks =
      req.purpose <= BUILD && req.target > 0 && req.material == Civ::WATER && Strand::of(civ, req.system);
  // What is scarce gathers first, or each unit would leave alone.
  const double least = missing == FILL_UP ? std::min(want, 10.0) : 0;
  req.status =
      supply(req, at->second, want, drinks ? Strand::RESERVE * Strand::burn(civ, req.system) : 0, least);
  if (sent.amount <= 0) return;
  req.status = sent.status();
  if (want > 0.5) req.status.text += " · " + Civ::fmt(want) + " more to find";
}

}  // namespace

void day(Civ& civ, double days) {
  const Civ::Steady steady(civ);
  moveLoads(civ, days);
  keepRequests(civ);
  for (Req& r : civ.supplyReqs)
    if (r.target > 0) r.amount = r.target - civ.matStockOf(r.system, r.material);
  std::erase_if(civ.supplyReqs, [](const Req& r) { return r.target > 0 && r.amount <= 0.5; });
  if (civ.supplyReqs.empty()) return;

  std::vector<Req*> turns;
  for (Req& r : civ.supplyReqs) turns.push_back(&r);
  // Of the stock levels, whoever lacks the most of its own comes first: one that is used daily would take
  // every place on its lines.
  std::ranges::stable_sort(turns, {}, [](const Req* r) {
    return std::tuple(r->purpose, r->raisedDay, r->purpose == STOCK_LEVEL ? -r->amount / r->target : 0);
  });
  Dispatch dispatch(civ);
  for (Req* r : turns) dispatch.serve(*r);
}

}  // namespace Supply
