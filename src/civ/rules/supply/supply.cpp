/*
 * Keeps the standing requests and the loads under way, and works out which systems freight can
 * join, how far apart they are and what may happen between them. A request is known by its system,
 * material, purpose and source, and loads refer to it by the text that Req::id makes of these
 * four. lines merges connections into edges, and paths measures distances along them. risk puts
 * numbers on a journey, and danger turns some of them into words. Changes go straight into the Civ
 * passed in: its requests, loads, fuel stock and route log.
 */
#include "civ/rules/supply/supply.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"

namespace Supply {

// Indexed by Purpose, so the order here has to follow that enum.
const std::array<std::string_view, 6> P_NAME{"",     "Emergency",  "Your order", "For a build",
                                             "Fuel", "Stock level"};
const std::array<double, 7> KEEP_STEPS{0, 25, 50, 100, 200, 500, 1000};

std::string Req::id() const {
  return std::to_string(system) + ":" + std::to_string(material) + ":" + std::to_string(purpose) + ":" +
         std::to_string(source);
}

// ---- requests

Req* find(Civ& civ, int system, int material, int purpose, int source) {
  for (Req& r : civ.supplyReqs)
    if (r.system == system && r.material == material && r.purpose == purpose && r.source == source) return &r;
  return nullptr;
}

// Undoes Req::id: "3:1:2:-1" is system 3, material 1, purpose 2, source -1. Null when there aren't
// exactly four whole numbers, or when no such request stands any more.
Req* byId(Civ& civ, std::string_view id) {
  const auto parts = splitText(id, ":");
  std::array<int, 4> key{};
  if (parts.size() != key.size()) return nullptr;
  for (size_t i = 0; i < key.size(); ++i)
    if (!readInt(parts[i], key[i])) return nullptr;
  return find(civ, key[0], key[1], key[2], key[3]);
}

Load* loadById(Civ& civ, int id) {
  for (Load& l : civ.supplyLoads)
    if (l.id == id) return &l;
  return nullptr;
}

// Of two loads that arrive together, the earlier in the list wins.
Load* soonest(Civ& civ, int system, int material) {
  Load* first = nullptr;
  for (Load& l : civ.supplyLoads)
    if (l.to == system && l.material == material && (!first || l.daysLeft < first->daysLeft)) first = &l;
  return first;
}

// Adds to the request with the same four keys, or raises a new one. With 30 standing and 50 asked,
// takeMax leaves 50 and a plain call leaves 80. Amounts up to 0.5 are ignored and give null, so
// callers have to check.
Req* request(Civ& civ, int system, int material, int purpose, int source, bool takeMax, double amount) {
  if (amount <= 0.5) return nullptr;
  Req* req = find(civ, system, material, purpose, source);
  if (!req) {
    req = &civ.supplyReqs.emplace_back();
    req->system = system;
    req->material = material;
    req->purpose = purpose;
    req->source = source;
    // Set only here, so a request that grows later keeps its first day.
    req->raisedDay = civ.day;
  }
  req->amount = takeMax ? std::max(req->amount, amount) : req->amount + amount;
  return req;
}

static void remove(Civ& civ, const std::string& id) {
  std::erase_if(civ.supplyReqs, [&id](const Req& r) { return r.id() == id; });
}

bool canRaise(const Req& r) { return r.purpose == BUILD || r.purpose == FUEL; }

// Moves a request to the next smaller purpose, merging it with one that already stands there: FUEL
// becomes BUILD, and BUILD becomes ORDER, where canRaise stops it.
void raise(Civ& civ, const Req& req) {
  if (!canRaise(req)) return;
  // The copy matters: req may lie in the very list that remove erases from.
  const Req old = req;
  remove(civ, old.id());
  // Looked up before request below, which would mix the old amount into it.
  const Req* standing = find(civ, old.system, old.material, old.purpose - 1, old.source);
  // Counts only the parts that had no target. Raising one with target 100 and amount 60 onto a
  // plain order of 50 gives ordered 50, so the merged request has amount 110, target 150, and own
  // grown by 50.
  const double ordered =
      (standing && standing->target <= 0 ? standing->amount : 0) + (old.target <= 0 ? old.amount : 0);
  Req* higher = request(civ, old.system, old.material, old.purpose - 1, old.source, false, old.amount);
  if (!higher) return;
  higher->raisedDay = std::min(higher->raisedDay, old.raisedDay);
  if (const double level = std::max(higher->target, old.target); level > 0) {
    higher->target = level + ordered;  // plain amounts come on top
    higher->own += old.own + ordered;
  }
  higher->siteManaged |= old.siteManaged;
  // Loads under way still name the removed request, so they are pointed at the one that took its
  // place.
  for (Load& l : civ.supplyLoads)
    if (l.requestId == old.id()) l.requestId = higher->id();
}

void cancel(Civ& civ, const Req& req) {
  // Copied for the same reason as in raise: the original may be erased by the next line.
  const Req old = req;
  remove(civ, old.id());
  // The level itself is cleared too, not just the request that came from it.
  if (old.purpose == STOCK_LEVEL) setKeep(civ, old.system, old.material, 0);
}

double keepOf(const Civ& civ, int system, int material) {
  const auto at = civ.supplyKeep.find(system);
  return at == civ.supplyKeep.end() ? 0 : at->second[size_t(material)];
}

double incoming(const Civ& civ, int system, int material) {
  double sum = 0;
  for (const Load& l : civ.supplyLoads)
    if (l.to == system && l.material == material) sum += l.amount;
  return sum;
}

double nextArrival(const Civ& civ, int system) {
  double soonest = 0;
  for (const Load& l : civ.supplyLoads)
    if (l.to == system && (soonest == 0 || l.daysLeft < soonest)) soonest = l.daysLeft;
  return soonest;
}

// Rounds halves up and never says less than a day: 2.5 gives "about 3 days", 0.3 gives "about 1
// day".
std::string days(double days) { return "about " + count(std::max(1, int(Civ::halfUp(days))), "day"); }

// Up to 40 units the size costs nothing extra; beyond that the price grows with the amount. Two
// hops with 60 units cost 16 × 1.5 = 24.
double rushFuel(const Load& l) { return std::ceil((l.hops * 6 + 4) * std::max(1.0, l.amount / 40)); }

// Nothing is paid or changed until both refusals are passed. A load can be rushed once, which
// halves the days it has left.
std::string rush(Civ& civ, Load& load) {
  if (load.rushed) return "Already rushed";
  const double fuel = rushFuel(load);
  if (civ.res[Civ::VOLATILES] < fuel) return "Rushing it needs " + Civ::fmt(fuel) + " fuel";
  civ.res[Civ::VOLATILES] -= fuel;
  load.daysLeft /= 2;
  load.rushed = true;
  return {};
}

// ---- lines

bool hub(const Civ& civ, int system) {
  // Spaceports of colonies that have broken away count as well, so lines can still end there.
  return system == civ.homeSys || civ.hasPort(system) ||
         std::any_of(civ.brokenAway.begin(), civ.brokenAway.end(),
                     [system](const Colony& c) { return c.sys == system && c.spaceport; });
}

std::vector<Edge> lines(const Civ& civ) {
  std::map<std::pair<int, int>, Edge> edges;
  const auto add = [&edges](int a, int b, int jumps) {
    jumps = std::max(1, jumps);
    // The ordered pair as key makes a–b and b–a the same edge.
    const auto [at, isNew] = edges.try_emplace(std::minmax(a, b), Edge{a, b, jumps, 1});
    if (isNew) return;
    at->second.jumps = std::min(at->second.jumps, jumps);
    ++at->second.lines;
  };
  for (const Freight& f : civ.freight)
    if (!f.cut && hub(civ, f.fromSys) && hub(civ, f.toSys)) add(f.fromSys, f.toSys, f.jumps);
  for (const Vessel& v : civ.vessels) {
    if (v.kind != Vessel::FREIGHTER || v.target < 0 || v.target == v.home || !hub(civ, v.target)) continue;
    // A freighter at home with something in its hold isn't counted as a connection.
    if (!v.away() && !v.hold.empty()) continue;
    if (const int jumps = Routes::jumps(civ, v.home, v.target); jumps > 0) add(v.home, v.target, jumps);
  }
  for (const Civ::Link& l : civ.baseLinks()) add(l.a, l.b, l.jumps);

  std::vector<Edge> list;
  for (const auto& [ends, edge] : edges) list.push_back(edge);
  return list;
}

// Dijkstra's search from start. Each system found gets its distance in jumps and the index of the
// edge that last led to it, so a route can be walked back until the start's -1. The indices hold
// only for this same edge list, and a system that is absent can't be reached.
Paths paths(const std::vector<Edge>& edges, int start) {
  Paths found{{start, {0, -1}}};
  std::set<std::pair<int, int>> open{{0, start}};  // by distance, then by system
  while (!open.empty()) {
    const auto [distance, system] = *open.begin();
    open.erase(open.begin());
    for (size_t e = 0; e < edges.size(); ++e) {
      const Edge& edge = edges[e];
      if (edge.a != system && edge.b != system) continue;
      const int other = edge.a == system ? edge.b : edge.a, further = distance + edge.jumps;
      const auto at = found.find(other);
      // An equal distance doesn't replace the first one found, so ties go to the way discovered
      // earlier.
      if (other < 0 || (at != found.end() && at->second.distance <= further)) continue;
      // The open set is sorted by distance, so the old entry has to go while its old distance is
      // still known. With a–b 5, a–c 1 and c–b 2, b waits at 5 first and is then put back at 3.
      if (at != found.end()) open.erase({at->second.distance, other});
      found[other] = {further, int(e)};
      open.insert({further, other});
    }
  }
  return found;
}

bool reachable(const Civ& civ, int system) {
  if (!hub(civ, system)) return false;
  const auto edges = lines(civ);
  return std::any_of(edges.begin(), edges.end(),
                     [system](const Edge& e) { return e.a == system || e.b == system; });
}

std::string reachNote(const Civ& civ, int system) {
  if (!hub(civ, system)) return "but no line can reach this system until it has a spaceport";
  return reachable(civ, system) ? "it leaves with the next day's dispatch"
                                : "but no line reaches this system yet: open a freight line";
}

Port nearestPort(const Civ& civ, int to) {
  Port best{-1, 99};
  for (int from : civ.linkedSystems()) {
    // Narrower than hub: ports of colonies that broke away don't count here.
    if (from != civ.homeSys && !civ.hasPort(from)) continue;
    if (const int jumps = Routes::jumps(civ, from, to); jumps >= 0 && jumps < best.jumps)
      best = {from, jumps};
  }
  return best;
}

// ---- routes

std::vector<int> hops(const Civ& civ, int from, int to) {
  std::vector<int> route = Routes::route(civ, from, to);
  // No route, or one that ends where it begins, still gives the end, so callers always have a
  // system to look at.
  if (route.size() < 2) return {to};
  route.erase(route.begin());
  return route;
}

bool enemyIn(const Civ& civ, int system) {
  const Rival* enemy = Routes::atWar(civ);
  return enemy && std::any_of(civ.rivalColonies.begin(), civ.rivalColonies.end(),
                              [&](const RCol& c) { return c.rival == enemy->id && c.sys == system; });
}

bool escorted(const Civ& civ, int a, int b) {
  return std::any_of(civ.vessels.begin(), civ.vessels.end(), [a, b](const Vessel& v) {
    return v.kind == Vessel::ESCORT && v.target >= 0 &&
           ((v.home == a && v.target == b) || (v.home == b && v.target == a));
  });
}

// Chances for one journey, each system on the way adding its own. The start isn't among the hops,
// so a belt or enemy there adds nothing.
Risk risk(const Civ& civ, int from, int to) {
  Risk r{0, 0, 0, civ.has(Tech::FUSION_TORCH) ? 0.01 : 0.02, 0.015, -1, -1};
  int belts = 0, enemies = 0;
  const std::vector<int> way = hops(civ, from, to);
  for (int system : way) {
    // The increment comes last in the condition, so it counts only belts, and the first of them is
    // the one remembered.
    if (civ.inGalaxy(system) && Galaxy::beltRich(civ.galaxy->systems[size_t(system)]) > 0 && !belts++)
      r.belt = system;
    if (enemyIn(civ, system) && !enemies++) r.enemy = system;
  }
  // The chance of at least one raid. Two enemy systems give 1 - 0.88² = 0.2256, which an escort
  // lowers to about 0.135.
  r.raid = 1 - std::pow(0.88, enemies);
  if (escorted(civ, from, to)) r.raid *= 0.6;
  if (Pirates::platforms(civ, from) || Pirates::platforms(civ, to)) r.raid *= 0.7;
  if (civ.has(Tech::PLANETARY_SHIELDS)) r.raid *= 0.7;
  r.rock = (1 - std::pow(0.97, belts)) * (civ.has(Tech::OBSTACLE_AVOIDANCE) ? 0.5 : 1);
  r.storm = (1 - std::pow(0.97, double(way.size()))) * (civ.has(Tech::RADIATION_HARDENING) ? 0.5 : 1) *
            (civ.has(Tech::SPACE_WEATHER_MONITORS) ? 0.5 : 1);
  return r;
}

Danger danger(const Civ& civ, int from, int to) {
  const Risk r = risk(civ, from, to);
  // Only rocks and raids set the level. One belt gives 0.03, moderate; with OBSTACLE_AVOIDANCE it
  // is 0.015, low. One enemy system without protection gives 0.12, high.
  const double any = 1 - (1 - r.rock) * (1 - r.raid);
  Danger::Level level = any < 0.02 ? Danger::LOW : any < 0.06 ? Danger::MODERATE : Danger::HIGH;

  int enemies = 0, pirates = -1;
  const auto look = [&](int system) {
    if (pirates < 0 && !Pirates::in(civ, system).empty()) pirates = system;
  };
  for (int system : hops(civ, from, to)) {
    enemies += enemyIn(civ, system);
    look(system);
  }
  // The start is looked at last, so pirates further on are named before those at the start.
  look(from);
  if (pirates >= 0) level = Danger::HIGH;
  static constexpr std::array<std::string_view, 3> WORDS{"Risk: low", "Risk: moderate", "Risk: high"};
  std::string text(WORDS[size_t(level)]);
  if (pirates >= 0) text += " · pirates at " + civ.systemName(pirates);
  if (r.belt >= 0) text += " · crosses the belt at " + civ.systemName(r.belt);
  if (enemies) text += " · " + count(enemies, "enemy system");
  return {level, std::move(text)};
}

RouteLog& routeLog(Civ& civ, int a, int b) {
  const auto [at, isNew] = civ.routeLog.try_emplace(std::minmax(a, b));
  // Both directions share one log, which starts afresh once it is more than 30 days old.
  if (isNew || civ.day - at->second.since > 30) at->second = {civ.day, 0, 0};
  return at->second;
}

std::string runName(const Civ& civ, const Load& l) {
  return civ.systemName(l.from) + "–" + civ.systemName(l.to) + " run";
}

}  // namespace Supply
