// The base and its raiders, day by day.
#include "civ/rules/rivals/pirates.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"

namespace Pirates {

// cardLine indexes this by a raider's state, so the order has to follow the enum's.
const std::array<std::string_view, 3> STATE{"heading out", "lying in wait", "heading home"};

namespace {

constexpr double FIRST_DAY = 120, HOP_DAYS = 8;

// By lanes alone; raiders' prey is told by how near its lanes run.
std::vector<int> laneJumps(const Galaxy& galaxy, const std::vector<int>& sources) {
  // Breadth-first from all sources at once: queue grows while i walks it, so a system is first
  // reached by the fewest jumps. It stays at -1 if no lane leads there. On a line A, B, C,
  // starting at A gives 0, 1, 2.
  std::vector<int> jumps(galaxy.systems.size(), -1), queue;
  for (int s : sources) {
    if (s < 0 || s >= int(jumps.size()) || jumps[size_t(s)] == 0) continue;
    jumps[size_t(s)] = 0;
    queue.push_back(s);
  }
  for (size_t i = 0; i < queue.size(); ++i) {
    for (int next : galaxy.neighbours(queue[i])) {
      if (jumps[size_t(next)] >= 0) continue;
      jumps[size_t(next)] = jumps[size_t(queue[i])] + 1;
      queue.push_back(next);
    }
  }
  return jumps;
}

// Some way off, quiet, and best beside a belt to hide in.
void place(Civ& civ) {
  if (civ.homeSys < 0) return;
  const std::vector<int> colonies = Chokes::yourWorlds(civ);
  const auto fromHome = laneJumps(*civ.galaxy, {civ.homeSys}),
             fromColonies = laneJumps(*civ.galaxy, colonies);
  int best = -1;
  double bestScore = -1;
  for (const Galaxy::StarSys& s : civ.galaxy->systems) {
    const int away = fromHome[size_t(s.index)];
    // Three to eight jumps from home and at least three from the nearest colony. An unreached
    // system holds -1 and so fails as too near.
    if (away < 3 || away > 8 || fromColonies[size_t(s.index)] < 3) continue;
    if (civ.hasColonyIn(s.index) || civ.rivalIn(s.index) || s.hazardKind >= 0) continue;
    // A belt is worth one point, luck up to one, and each jump away from the ideal 5 costs 0.2. A
    // belt 8 jumps out with a roll of 0.5 scores 1.9 and beats a plain system at 5 with 0.8, which
    // has 1.8.
    const double score =
        (Galaxy::beltRich(s) > 0 ? 2 : 1) + civ.dice.fleet.nextDouble() - 0.2 * std::abs(away - 5);
    if (score <= bestScore) continue;
    best = s.index;
    bestScore = score;
  }
  if (best < 0) return;
  civ.pirates.system = best;
  civ.pirates.health = 1;
  civ.pirates.raidTimer = 15;
  civ.tell(
      "Pirates have set up a base at " + civ.systemName(best) + ", " +
      std::to_string(fromHome[size_t(best)]) +
      " jumps from home · their raiders will prey on your cargo · escorts and defence platforms fight them, "
      "and warships can storm the base");
}

// Systems within reach that the player's cargo passes, once for each route: the busiest are the likeliest.
std::vector<int> traffic(const Civ& civ) {
  const auto away = laneJumps(*civ.galaxy, {civ.pirates.system});
  std::vector<int> systems;
  const auto add = [&](int from, int to) {
    for (int s : path(civ, from, to))
      if (civ.inGalaxy(s) && away[size_t(s)] >= 0 && away[size_t(s)] <= 7 && !civ.hasColonyIn(s))
        systems.push_back(s);
  };
  for (const Supply::Edge& e : Supply::lines(civ)) add(e.a, e.b);
  for (const Vessel& v : civ.vessels)
    if (v.target >= 0 && v.kind != Vessel::ESCORT) add(v.home, v.target);
  return systems;
}

// Raiders know every lane and wormhole.
bool step(const Civ& civ, Raider& r, int to) {
  // False means the raider is there already or has no way on, and move treats both as arrival.
  // Otherwise one jump is begun: route[0] is where it stands, so route[1] comes next.
  if (r.at == to) return false;
  const auto route = civ.galaxy->route(r.at, to);
  if (route.size() < 2) return false;
  r.next = route[1];
  r.hopDays = HOP_DAYS;
  return true;
}

void sendRaider(Civ& civ) {
  // Reset before the checks, so a try that fails for too many raiders or no prey also waits 30
  // days for the next.
  civ.pirates.raidTimer = 30;
  // Room for 2 raiders at first, 3 from day 500 and 4 from day 1000 on.
  if (double(civ.raiders.size()) >= std::floor(std::min(4.0, 2 + civ.day / 500))) return;
  const std::vector<int> prey = traffic(civ);
  if (prey.empty()) return;
  Raider r;
  r.id = ++civ.pirates.raiderSeq;
  r.at = civ.pirates.system;
  r.target = prey[size_t(civ.dice.fleet.nextInt(int(prey.size())))];
  step(civ, r, r.target);
  civ.raiders.push_back(r);
}

// Defence platforms fire at what enters their system. Whether the raider is gone.
bool shotAt(Civ& civ, Raider& r) {
  // One platform destroys with a chance of 3 / 5, two with 6 / 8. A raider that survives gives up
  // its target. It isn't erased here, since day is still looping over civ.raiders; returning true
  // has it removed afterwards.
  const int system = r.position(), guns = platforms(civ, system);
  if (!guns) return false;
  const bool destroyed = civ.dice.fleet.nextDouble() < 3.0 * guns / (3.0 * guns + 2);
  if (destroyed) {
    sunk(civ, "Defence platforms at " + civ.systemName(system));
  } else {
    r.target = -1;
    r.state = Raider::HEADING_HOME;
  }
  Clash::add(civ, system, Clash::BY_PIRATES, destroyed ? Clash::DESTROYED : Clash::TURNED_BACK, nullptr,
             Clash::platformsOnly(civ, system, false))
      .raider = r.id;
  return destroyed;
}

// Whether the raider is gone.
bool move(Civ& civ, Raider& r, double days) {
  if (r.next >= 0) {
    const int before = r.position();
    r.hopDays -= days;
    // A raider's position changes halfway through a jump, with 4 of the 8 days left, so platforms
    // fire then and not on arrival. Comparing with before gives them one shot for each system
    // entered.
    if (r.position() != before && shotAt(civ, r)) return true;
    if (r.hopDays > 0) return false;
    r.at = r.next;
    r.next = -1;
  }
  if (r.state == Raider::HEADING_OUT) {
    if (!step(civ, r, r.target)) {
      r.state = Raider::LYING_IN_WAIT;
      r.waitDays = 30 + 30 * civ.dice.fleet.nextDouble();
    }
    return false;
  }
  if (r.state == Raider::LYING_IN_WAIT) {
    r.waitDays -= days;
    if (r.waitDays > 0 && r.loot < FULL_LOOT) return false;
    r.state = Raider::HEADING_HOME;
  }
  // step fails once the raider is back at the base: its loot joins the hoard, which raises the
  // bounty, and true has day erase it.
  if (step(civ, r, civ.pirates.system)) return false;
  civ.pirates.hoard += r.loot;
  return true;
}

size_t placeOn(const std::vector<int>& route, double left, double all) {
  // Turns days left into an index on the route. Four systems with 5 of 10 days left give 0.5 * 4 =
  // 2, the third system; with 0 left, the 4 is cut to 3. An empty route would make size() - 1
  // wrap, but path puts the start in front.
  const double done = all <= 0 ? 1 : std::clamp((all - left) / all, 0.0, 1.0);
  return std::min(route.size() - 1, size_t(done * double(route.size())));
}

// Cargo meets a raider in a system that it entered in the past day.
void meet(Civ& civ, double days) {
  // Ids, not pointers: a fight may erase raiders while this list is being walked.
  const auto raidersIn = [&civ](int system) {
    std::vector<int> ids;
    for (const Raider* r : in(civ, system)) ids.push_back(r->id);
    return ids;
  };
  for (Supply::Load& l : civ.supplyLoads) {
    const auto route = path(civ, l.from, l.to);
    const size_t last = placeOn(route, l.daysLeft, l.tripDays);
    // Begins after yesterday's place, so each system is tested once, as it is entered. With four
    // systems and a 10-day trip, going from 8 days left to 7 leads from index 0 to 1, and just
    // route[1] is checked.
    for (size_t i = placeOn(route, l.daysLeft + days, l.tripDays) + 1; i <= last; ++i)
      for (int raider : raidersIn(route[i]))
        if (l.amount > 1e-9) raidLoad(civ, raider, l, route[i]);
  }

  std::set<std::string> seized;
  for (Vessel& v : civ.vessels) {
    const bool home = v.state == Vessel::HOMEBOUND;
    if (v.kind == Vessel::ESCORT || v.target < 0 || (!home && v.state != Vessel::OUTBOUND)) continue;
    const auto route = home ? path(civ, v.target, v.home) : path(civ, v.home, v.target);
    // A ship that turned round today starts at index 0, so that the far end counts as entered; the
    // + 1 would skip it.
    const bool turned = home && v.timer + days > v.legDays;  // its way home began today
    const size_t last = placeOn(route, v.timer, v.legDays);
    for (size_t i = turned ? 0 : placeOn(route, v.timer + days, v.legDays) + 1; i <= last; ++i)
      for (int raider : raidersIn(route[i]))
        if (!seized.contains(v.name) && raidShip(civ, raider, v, route[i])) seized.insert(v.name);
  }
  std::erase_if(civ.vessels, [&seized](const Vessel& v) { return seized.contains(v.name); });
}

}  // namespace

int Raider::position() const { return next >= 0 && hopDays <= HOP_DAYS / 2 ? next : at; }

std::vector<const Raider*> in(const Civ& civ, int system) {
  std::vector<const Raider*> found;
  for (const Raider& r : civ.raiders)
    if (r.position() == system) found.push_back(&r);
  return found;
}

int platforms(const Civ& civ, int system) {
  return int(std::count_if(civ.craft.begin(), civ.craft.end(), [system](const Civ::CraftPtr& c) {
    return c->kind == Civ::DEFENCE_PLATFORM && c->placed && c->sys == system;
  }));
}

std::vector<int> path(const Civ& civ, int from, int to) {
  std::vector<int> route = Supply::hops(civ, from, to);
  route.insert(route.begin(), from);
  return route;
}

// Cargo must have moved before this runs, because meet takes daysLeft + days as yesterday's place.
// Raiders move before meet, so cargo faces them where they are now, without those shot or back
// home.
void day(Civ& civ, double days) {
  Base& base = civ.pirates;
  if (!civ.galaxy) return;
  if (!base.there()) {
    if (base.cooldown > 0) base.cooldown -= days;
    if (civ.day < FIRST_DAY || base.cooldown > 0) return;
    place(civ);
    if (!base.there()) return;
  }
  if (base.regroupDays > 0) base.regroupDays -= days;
  base.health = std::min(1.0, base.health + 0.01 * days);
  base.raidTimer -= days;
  if (base.raidTimer <= 0) sendRaider(civ);
  std::vector<int> gone;
  for (Raider& r : civ.raiders)
    if (move(civ, r, days)) gone.push_back(r.id);
  std::erase_if(civ.raiders,
                [&gone](const Raider& r) { return std::find(gone.begin(), gone.end(), r.id) != gone.end(); });
  meet(civ, days);
}

// ---- storming the base

double baseDef(const Civ& civ) { return (civ.day / 1000 + 1) * 8 * std::max(civ.pirates.health, 0.2); }

double bounty(const Base& base) { return base.hoard + 600; }

std::string assaultBlock(const Civ& civ) {
  if (!civ.pirates.there()) return "There is no pirate base";
  if (civ.warFleet < 1) return "You need warships to storm the base";
  return civ.pirates.regroupDays > 0 ? "Your fleet is regrouping · " + Supply::days(civ.pirates.regroupDays)
                                     : "";
}

Outcome assault(Civ& civ) {
  if (std::string why = assaultBlock(civ); !why.empty()) return refused(std::move(why));
  Base& base = civ.pirates;
  const double fleet = War::yourStrength(civ), ships = civ.warFleet;
  const double defence = baseDef(civ) + double(in(civ, base.system).size());
  const std::string place = civ.systemName(base.system);
  const auto losses = [](double lost) { return count(int(Civ::halfUp(lost)), "warship") + " lost"; };
  base.regroupDays = 30;

  std::string text;
  // Luck scales the fleet by 0.8 to 1.2. With 20 against 18 it needs more than 0.9, which three
  // rolls in four give.
  if (fleet * (0.8 + 0.4 * civ.dice.fleet.nextDouble()) > defence) {
    // Ten ships with a strength of 20 against 18 lose 18 * 0.4 * 10 / 20 = 3.6, rounded to 4. The
    // bounty is read now because endBase empties the hoard.
    const double lost = std::min(ships, Civ::halfUp(defence * 0.4 * ships / fleet)), paid = bounty(base);
    civ.warFleet -= lost;
    civ.res[Civ::CREDITS] += paid;
    endBase(civ);
    ++base.stormed;
    text = "Your fleet stormed the pirate base at " + place + " · " + Civ::fmt(paid) +
           " credits in bounty and plunder" + (lost > 0 ? " · " + losses(lost) : "") +
           " · their raiders scatter";
  } else {
    const double lost =
        std::min(ships, std::max(1.0, Civ::halfUp(defence * 0.5 * ships / (fleet + defence))));
    civ.warFleet -= lost;
    // A fleet of 9 against 18 takes 0.25 off the base's health, which day mends by 0.01 a day.
    base.health = std::max(0.0, base.health - 0.5 * fleet / defence);
    text = "The pirate base at " + place + " beat off your fleet · " + losses(lost) +
           " · its defences are damaged: strike again before they're repaired";
  }
  civ.tell(text);
  return {Outcome::DONE, text};
}

// day runs the cooldown down before place may pick a new spot. Raiders vanish with whatever they
// carry, and pointers got from in become stale.
void endBase(Civ& civ) {
  constexpr double REBUILD_DAYS = 400;
  civ.pirates.system = -1;
  civ.pirates.hoard = 0;
  civ.pirates.cooldown = REBUILD_DAYS;
  civ.raiders.clear();
}

std::string cardLine(const Civ& civ, int system) {
  if (civ.pirates.there() && system == civ.pirates.system) {
    const auto out = std::count_if(civ.raiders.begin(), civ.raiders.end(),
                                   [system](const Raider& r) { return r.position() != system; });
    return "Pirate base · defence " + whole(baseDef(civ)) + " (your fleet " + whole(War::yourStrength(civ)) +
           ") · " + count(int(out), "raider") + " out";
  }
  const auto here = in(civ, system);
  if (here.empty()) return {};
  return (here.size() == 1 ? "A pirate raider" : std::to_string(here.size()) + " pirate raiders") +
         " here, " + std::string(STATE[size_t(here[0]->state)]) + " · cargo passing through will be raided";
}

}  // namespace Pirates
