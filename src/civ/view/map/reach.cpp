/*
 * Works out which stars the civilization can see and where its starships can fly. Sight has two
 * measures: jumps counted along lanes from colonies and craft, and straight-line telescope range
 * scaled by the mean lane length; a refresh merges both into the lasting civ.seen set. For travel,
 * a departure system is picked by route length, and sending a ship checks everything before it
 * takes payment.
 */
#include "civ/view/map/reach.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "ui/sfx.h"

namespace {

// A large number rather than -1, so that an unreachable system fails a "within range" test without
// a special case. This holds while ranges stay below 99.
constexpr int NO_WAY = 99;
constexpr double CONE = CivView::TAU / 30;  // half-angle that a focused array sees
constexpr double WIDE = 3.4, DEEP = 7.5;    // lanes that it reaches

// In radians, from -pi to pi. Two stars at one point give 0, which is no real direction, so
// scopeSees tests for zero distance separately.
double bearing(const Galaxy::StarSys& from, const Galaxy::StarSys& to) {
  return std::atan2(double(to.y - from.y), double(to.x - from.x));
}

}  // namespace

std::vector<int> Reach::distances() const {
  const Civ& civ = view.civ();
  std::vector<int> sources;
  for (const Colony& c : civ.colonies)
    if (civ.inGalaxy(c.sys)) sources.push_back(c.sys);
  for (const Civ::CraftPtr& c : civ.craft)
    if (civ.inGalaxy(c->sys)) sources.push_back(c->sys);
  // Wormholes don't help to see farther.
  std::vector<int> far =
      view.galaxy().hops(sources, NO_WAY, {}, std::vector<uint8_t>(view.galaxy().systems.size(), 1));
  // Left at -1, systems without a path would pass the "<= range" tests and count as seen.
  std::ranges::replace(far, -1, NO_WAY);
  return far;
}

// Mean of the galaxy's lanes, measured anew when their number changes.
double Reach::laneLength() const {
  const Galaxy& galaxy = view.galaxy();
  // The game's serial is part of the key because another game can have the same number of lanes
  // with other lengths.
  if (measured == std::pair(view.sim.game.serial, galaxy.laneCount())) return meanLane;
  measured = {view.sim.game.serial, galaxy.laneCount()};
  meanLane = 0;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i)
    meanLane +=
        Galaxy::distance(galaxy.systems[size_t(galaxy.laneA[i])], galaxy.systems[size_t(galaxy.laneB[i])]);
  // Without lanes, 60 stands in for the mean: it avoids a division by zero and keeps telescope
  // ranges above zero.
  return meanLane = galaxy.laneCount() ? meanLane / galaxy.laneCount() : 60;
}

// Level 2 is the base and each level adds or takes a quarter. With a mean lane of 60, level 2
// reaches 60 * 3.4 = 204 and level 1 reaches 153.
double Reach::scopeWide(int level) const { return (1 + (level - 2) * 0.25) * laneLength() * WIDE; }
double Reach::scopeDeep(int level) const { return (1 + (level - 2) * 0.25) * laneLength() * DEEP; }

bool Reach::scopeSees(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  for (const auto& [site, level] : civ.observatories()) {
    const Galaxy::StarSys* from = view.sysAt(site);
    if (!from) continue;
    const double distance = Galaxy::distance(*from, sys), clear = civ.scopeViewSys(site);
    if (!civ.scopeAimed) {
      if (distance <= clear * scopeWide(level)) return true;
      continue;
    }
    // The remainder wraps the difference to half a turn either way, so the cone works across the
    // seam at pi. A bearing of 3.1 against an aim of -3.1 differs by 6.2, which wraps to about
    // -0.08 and is inside the cone.
    const double off = std::remainder(bearing(*from, sys) - civ.scopeAngle, CivView::TAU);
    if (distance < 1e-6 || (distance <= clear * scopeDeep(level) && std::fabs(off) <= CONE)) return true;
  }
  return false;
}

// Answers for this moment only and doesn't read civ.seen. Each call may search the whole galaxy
// for distances, so a loop over systems should take them once, as refresh does.
bool Reach::sees(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  if (sys.hazardKind >= 0 && civ.hzCharted.contains(sys.index)) return true;
  return distances()[size_t(sys.index)] <= civ.sensorRange() || scopeSees(sys);
}

void Reach::refresh() {
  Civ& civ = view.civ();
  if (!civ.fog) return;
  const std::vector<int> far = distances();
  const int range = civ.sensorRange();
  for (const Galaxy::StarSys& sys : view.galaxy().systems) {
    // Stars are only added here, so one seen before stays seen after its sensors are gone, and its
    // telescope test is skipped.
    if (civ.seen.contains(sys.index)) continue;
    if (sys.charted || far[size_t(sys.index)] <= range || scopeSees(sys)) civ.seen.insert(sys.index);
  }
  if (const int shown = view.shownSystem(); shown >= 0) civ.seen.insert(shown);
}

// All observatories share one angle, taken from the one nearest to the target; the others turn the
// same way and may miss it. An observatory at the target itself has no bearing to it and is passed
// over. On false the old angle stays.
bool Reach::aimScope(const Galaxy::StarSys& target) {
  Civ& civ = view.civ();
  const Galaxy::StarSys* nearest = nullptr;
  for (const auto& [site, level] : civ.observatories()) {
    const Galaxy::StarSys* from = view.sysAt(site);
    if (!from || from == &target) continue;
    if (!nearest || Galaxy::distance(*from, target) < Galaxy::distance(*nearest, target)) nearest = from;
  }
  if (!nearest) return false;
  civ.scopeAngle = bearing(*nearest, target);
  return true;
}

std::vector<int> Reach::route(int from, int to) const { return War::route(view.civ(), from, to); }

std::string Reach::closedWhy(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  for (const RCol& c : civ.rivalColonies) {
    const Rival* r = c.sys == sys.index ? civ.rival(c.rival) : nullptr;
    if (r && !r->eliminated && (r->atWar || r->tradeFreeze > 0))
      return "The " + r->name + " closed this system to your ships (" + (r->atWar ? "war" : "embargo") + ")";
  }
  const Rival* holder = Chokes::rivalHolder(civ, sys.index);
  if (!holder || Chokes::theirs(civ, *holder, sys.index) != Chokes::CLOSED) return {};
  const Chokes::Choke* choke = Chokes::of(view.galaxy())->at(sys.index);
  if (!choke || !choke->gate) return {};
  return "The " + holder->name + " closed the gate at " + sys.name + " to you";
}

// ---- colony starships

int Reach::starshipSource(const Galaxy::StarSys& to) const {
  const Civ& civ = view.civ();
  const std::set<int> linked = civ.linkedSystems();
  // Starting at the jump range makes it the limit. With a range of 3, a first source 3 jumps away
  // is taken through the equality test, and after that only 2 jumps or fewer replace it.
  int source = -1, least = civ.jumpRange();
  const auto offer = [&](int sys) {
    if (sys == to.index || sys == source) return;
    const auto way = route(sys, to.index);
    // A route lists both of its ends, so three systems make two jumps.
    const int jumps = way.empty() ? NO_WAY : int(way.size()) - 1;
    if (jumps < least || (jumps == least && source < 0)) source = sys, least = jumps;
  };
  // Colonies are offered before bases, so a spaceport wins a tie.
  for (const Colony& c : civ.colonies)
    if (c.spaceport && linked.contains(c.sys)) offer(c.sys);
  for (const Civ::CraftPtr& c : civ.craft)
    if (Civ::baseActive(*c)) offer(c->sys);
  return source;
}

void Reach::sendStarship(const Galaxy::StarSys& to) {
  constexpr int SHIP = Civ::COLONY_STARSHIP;
  Civ& civ = view.civ();
  if (!civ.has(Tech::JUMP_DRIVE)) return view.say("Research the Jump Drive first");
  const int from = starshipSource(to);
  if (from < 0) {
    const std::string closed = closedWhy(to);
    return view.say(!closed.empty() ? closed
                                    : "Too far (or the way is closed): needs a linked spaceport within " +
                                          count(civ.jumpRange(), "jump"));
  }
  const Civ::Cost cost = civ.kindCost(SHIP);
  const Civ::Mats mats = civ.kindMats(SHIP);
  if (!civ.afford(cost)) return view.say(civ.missing(cost));
  if (!civ.affordMats(from, mats)) return view.say(civ.needMats(from, mats));
  const std::vector<int> way = route(from, to.index);
  const double toll = Chokes::routeToll(civ, way);
  // The toll must fit in what the ship's price leaves over. With 100 credits and a price of 80, a
  // toll of 30 is refused.
  if (toll > 0 && toll > civ.res[Civ::CREDITS] - cost[Civ::CREDITS])
    return view.say("The wormhole toll on this route is " + whole(toll) + " credits: not enough credits");
  civ.pay(cost);
  civ.payMats(from, mats);
  civ.res[Civ::CREDITS] -= toll;

  Starship ship;
  ship.from = from;
  ship.to = to.index;
  ship.daysLeft = ship.daysTotal = civ.starshipDaysPerJump() * double(std::max<size_t>(1, way.size() - 1));
  ship.name = civ.newCraftName(SHIP);
  ship.toName = to.name;
  view.say(ship.name + " departed for " + to.name + " · arrives in " + whole(ship.daysTotal) + " days" +
           (view.galaxy().viaWorm(way) ? " · through a wormhole" : "") +
           (toll > 0 ? " · toll " + whole(toll) + " cr" : ""));
  // The message above reads the ship's name and days, so the move has to come after it.
  civ.starships.push_back(std::move(ship));
  Sfx::play(Sfx::JUMP);
}
