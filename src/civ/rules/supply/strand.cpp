/*
 * Steps the fuel supply of dry systems through each day. A system starts on tanks, then burns
 * water from its stock, while requests are raised to refill it. When the stock can't cover a day's
 * burn the system is stranded, then restless, and at last its colonies move to civ.brokenAway;
 * enough water delivered there brings them back. The state lives in one record per system in
 * civ.strands, and comparisons such as >= STRANDED depend on the order of the states.
 */
#include "civ/rules/supply/strand.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "civ/rules/civ.h"
#include "civ/rules/lost_world.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"

namespace Strand {

namespace {

constexpr double NEW_TANKS = 240, REJOINED_TANKS = 120;  // days
// The gap keeps a stock that hovers around 60 days from setting off the warning again and again.
constexpr double WARNED_AT = 60, CLEARED_AT = 72;        // days of fuel
constexpr double UNREST_AFTER = 120, GONE_AFTER = 240;   // days stranded
constexpr double YEAR = 365;                             // between two rescues that pay
constexpr double WINS_BACK = 50;                         // water

// The cast is allowed because civ comes in non-const. The result is null if the system has no
// record.
S* record(Civ& civ, int system) { return const_cast<S*>(of(civ, system)); }

// Keeps a request for water at this stock level.
void want(Civ& civ, int system, int purpose, double level) {
  const double short_ = level - water(civ, system);
  // A shortage of half a unit or less raises no request and leaves any existing one as it is.
  if (short_ <= 0.5) return;
  Supply::Req* req = Supply::find(civ, system, Civ::WATER, purpose);
  if (!req) req = Supply::request(civ, system, Civ::WATER, purpose, -1, true, std::ceil(short_));
  // Raises the target but doesn't lower it, so a smaller wish can't cut a larger one.
  if (req) req->target = std::max(req->target, level);
}

void drop(Civ& civ, int system, int purpose) {
  std::erase_if(civ.supplyReqs, [=](const Supply::Req& r) {
    // Requests tied to a particular source are left alone.
    return r.system == system && r.material == Civ::WATER && r.purpose == purpose && r.source < 0;
  });
}

// Unless enough comes in time, as it does all year to worlds at the end of a long line.
void warn(Civ& civ, S& s, double days) {
  double coming = 0;
  for (const Supply::Load& l : civ.supplyLoads)
    if (l.to == s.system && l.material == Civ::WATER && l.daysLeft <= days) coming += l.amount;
  // Stays quiet if deliveries due before the fuel runs out fill the gap up to 60 days. With 40
  // days left and a burn of 0.25, 5 units are enough. The state is then unchanged, so the question
  // is asked again at the next step.
  if (coming >= (WARNED_AT - days) * burn(civ, s.system)) return;
  s.state = S::LOW;
  civ.tell(
      name(civ, s.system) + ": fuel for " + wholeDays(days) +
      " left · a dry world lives on water deliveries · " +
      (Supply::reachable(civ, s.system) ? "more is on order" : "no line reaches it: open a freight line"));
}

void useTanks(Civ& civ, S& s, double use, double days) {
  // Tanks are counted in days, so a higher burn doesn't empty them faster. New tanks hold 240, so
  // ordering starts about halfway through.
  s.tankDays -= days;
  if (s.tankDays < RESERVE) want(civ, s.system, Supply::FUEL, use * RESERVE);
  // Tanks and stock add up: 50 days in the tanks and 5 water at 0.25 a day make 70, too much for a
  // warning.
  const double left = std::max(0.0, s.tankDays) + (use > 0 ? water(civ, s.system) / use : 0);
  if (s.state == S::SUPPLIED && left < WARNED_AT) warn(civ, s, left);
}

// Whether the player hears of this stranding and gains by its end: once a year, or hunger would pay.
bool newsworthy(const Civ& civ, const S& s) { return civ.day - s.strandedDays - s.rescuedDay >= YEAR; }

void supplied(Civ& civ, S& s, double left) {
  if (s.state == S::SUPPLIED && left < WARNED_AT) return warn(civ, s, left);
  if (s.state == S::LOW && left >= CLEARED_AT) s.state = S::SUPPLIED;
  if (s.state < S::STRANDED) return;
  // Today less the days stranded is the day it began, so the answer is the same at the end as at
  // the start. Hence strandedDays is cleared only after this.
  if (newsworthy(civ, s)) {
    s.rescuedDay = civ.day;
    civ.res[Civ::SCIENCE] += 40;
    civ.unrest = std::max(0.0, civ.unrest - 0.05);
    civ.tell(name(civ, s.system) + " is rescued: fuel reaches it again · its people cheer, unrest eases · +" +
             Civ::fmt(40) + " science from what the crisis taught your engineers");
  }
  drop(civ, s.system, Supply::EMERGENCY);
  // A small delivery ends the stranding but leaves the system low: 10 water at 0.25 a day is 40
  // days.
  s.state = left < WARNED_AT ? S::LOW : S::SUPPLIED;
  s.strandedDays = 0;
}

// Whether the world breaks away.
bool ration(Civ& civ, S& s, double use, double days) {
  if (s.state < S::STRANDED) {
    s.state = S::STRANDED;
    s.strandedDays = 0;
    if (newsworthy(civ, s))
      civ.tell(name(civ, s.system) +
               " is stranded: out of fuel · nothing launches there and its people ration · a rescue request "
               "has gone out · it breaks away in 240 days if no water arrives");
  }
  want(civ, s.system, Supply::EMERGENCY, use * 60);
  s.strandedDays += days;
  // Taken before the state can change below, so the faster loss starts with the next step. In
  // steps of one day, 120 days at 0.2% leave about 79% of the people.
  const double rate = s.state == S::UNREST ? -0.005 : -0.002;
  for (Colony& c : civ.colonies)
    if (c.sys == s.system) c.pop *= std::max(0.0, 1 + rate * days);
  if (s.state == S::STRANDED && s.strandedDays >= UNREST_AFTER) {
    // Changing the state here makes the unrest and its message come once per stranding.
    s.state = S::UNREST;
    civ.unrest = std::min(1.0, civ.unrest + 0.05);
    civ.tell(name(civ, s.system) + ": rationing turns to unrest · it breaks away in " +
             wholeDays(GONE_AFTER - s.strandedDays) + " unless water arrives");
  }
  return s.strandedDays >= GONE_AFTER;
}

// Returns true when the world breaks away, and leaves that to the caller, since breaking away
// erases the record that s refers to.
bool live(Civ& civ, S& s, double use, double days) {
  if (s.tankDays > 0) {
    useTanks(civ, s, use, days);
    return false;
  }
  const double needed = use * days, drawn = std::min(water(civ, s.system), needed);
  // Skipped when nothing is drawn, as indexing the map would create an entry for a system without
  // one.
  if (drawn > 0) civ.matStock[s.system][Civ::WATER] -= drawn;
  const double left = daysLeft(civ, s.system);
  if (left < 90) want(civ, s.system, Supply::FUEL, use * RESERVE);
  // Whatever is there is burnt first, but a day covered only in part still counts as stranded. The
  // small tolerance absorbs rounding.
  if (drawn < needed - 1e-9) return ration(civ, s, use, days);
  supplied(civ, s, left);
  return false;
}

void join(Colony& c, const Colony& other) {
  // Levels, mass and pollution take the higher value, while people, reserves and stock add up.
  c.mass = std::max(c.mass, other.mass);
  c.pop += other.pop;
  c.reserve += other.reserve;
  c.active |= other.active;
  c.spaceport |= other.spaceport;
  c.telescope |= other.telescope;
  c.mineLevel = std::max(c.mineLevel, other.mineLevel);
  c.farmLevel = std::max(c.farmLevel, other.farmLevel);
  c.pollution = std::max(c.pollution, other.pollution);
  for (size_t r = 0; r < c.stock.size(); ++r) c.stock[r] += other.stock[r];
}

// A world that broke away may have been settled anew.
void moveColonies(std::vector<Colony>& from, std::vector<Colony>& to, int system) {
  for (const Colony& c : from) {
    if (c.sys != system) continue;
    const auto there = std::ranges::find_if(
        to, [&c](const Colony& other) { return other.sys == c.sys && other.world == c.world; });
    if (there == to.end())
      to.push_back(c);
    else
      join(*there, c);
  }
  // Erased after the loop, which is still walking through the list.
  std::erase_if(from, [system](const Colony& c) { return c.sys == system; });
}

void breakAway(Civ& civ, int system) {
  const std::string world = name(civ, system);
  // Has to come first, because the next loop reads the moved colonies from brokenAway.
  moveColonies(civ.colonies, civ.brokenAway, system);
  for (const Colony& c : civ.brokenAway)
    if (c.sys == system) loseWorld(civ, system, c.world);
  std::erase_if(civ.strands, [system](const S& s) { return s.system == system; });
  drop(civ, system, Supply::EMERGENCY);
  drop(civ, system, Supply::FUEL);
  civ.tell(world + " has broken away: it's an independent outpost now · deliver " + Civ::fmt(WINS_BACK) +
           " water there and it will rejoin you");
}

void reclaim(Civ& civ) {
  // A set, so that a system with several lost colonies pays the 50 water once. Collecting first
  // also keeps the list unchanged while it is being read.
  std::set<int> won;
  for (const Colony& c : civ.brokenAway)
    if (water(civ, c.sys) >= WINS_BACK) won.insert(c.sys);
  for (int system : won) {
    civ.matStock[system][Civ::WATER] -= WINS_BACK;
    moveColonies(civ.brokenAway, civ.colonies, system);
    if (!of(civ, system)) civ.strands.push_back({system, S::SUPPLIED, 0, REJOINED_TANKS});
    civ.tell(name(civ, system) + " rejoins you: the water you sent won it back");
  }
}

}  // namespace

const S* of(const Civ& civ, int system) {
  for (const S& s : civ.strands)
    if (s.system == system) return &s;
  return nullptr;
}

bool stranded(const Civ& civ, int system) {
  const S* s = of(civ, system);
  return s && s->state >= S::STRANDED;
}

bool outpostIn(const Civ& civ, int system) {
  return std::any_of(civ.brokenAway.begin(), civ.brokenAway.end(),
                     [system](const Colony& c) { return c.sys == system; });
}

bool dependent(const Civ& civ, int system) {
  bool port = false;
  for (const Colony& c : civ.colonies) {
    if (c.sys != system) continue;
    // One colony with water frees the whole system from deliveries.
    if (c.hasWater) return false;
    port = port || c.spaceport;
  }
  return port && system != civ.homeSys;
}

// A port and five placed craft burn 0.5 a day, so a reserve of 120 days is 60 water.
double burn(const Civ& civ, int system) {
  double use = 0;
  for (const Colony& c : civ.colonies)
    if (c.sys == system && c.spaceport) use += 0.25;
  for (const Civ::CraftPtr& c : civ.craft)
    if (c->sys == system && c->placed) use += 0.05;
  return use;
}

double water(const Civ& civ, int system) { return civ.matStockOf(system, Civ::WATER); }

double daysLeft(const Civ& civ, int system) {
  const double use = burn(civ, system);
  return use > 0 ? water(civ, system) / use : std::numeric_limits<double>::infinity();
}

std::string name(const Civ& civ, int system) {
  // Searches the lost colonies too, so a world keeps its name after it breaks away.
  for (const auto* list : {&civ.colonies, &civ.brokenAway})
    for (const Colony& c : *list)
      if (c.sys == system && !c.sysName.empty()) return c.sysName;
  return civ.systemName(system);
}

void day(Civ& civ, double days) {
  // Collected up front because breaking away changes civ.colonies during the later loop.
  std::set<int> dry;
  for (const Colony& c : civ.colonies)
    if (c.spaceport && dependent(civ, c.sys)) dry.insert(c.sys);
  for (const S& s : civ.strands)
    if (!dry.contains(s.system)) drop(civ, s.system, Supply::EMERGENCY);
  std::erase_if(civ.strands, [&dry](const S& s) { return !dry.contains(s.system); });

  for (int system : dry) {
    if (!of(civ, system)) civ.strands.push_back({system, S::SUPPLIED, 0, NEW_TANKS});
    // The record is looked up after the push above, which may have moved the others.
    if (live(civ, *record(civ, system), burn(civ, system), days)) breakAway(civ, system);
  }
  reclaim(civ);
}

std::string line(const Civ& civ, int system) {
  // Asked first, since breaking away removed the record that the rest depends on.
  if (outpostIn(civ, system))
    return "Independent outpost · it broke away · deliver " + Civ::fmt(WINS_BACK) +
           " water to win it back (" + Civ::fmt(water(civ, system)) + " there)";
  const S* s = of(civ, system);
  if (!s) return {};
  if (s->state >= S::STRANDED)
    return "Stranded: out of fuel · " + std::string(s->state == S::UNREST ? "unrest" : "rationing") +
           " · breaks away in " + wholeDays(std::max(0.0, GONE_AFTER - s->strandedDays));
  const auto made = civ.matRate.find(system);  // by mines that bring up what is burnt
  if (made != civ.matRate.end() && made->second[Civ::WATER] >= burn(civ, system)) return {};
  if (s->tankDays > 0)
    return "Dry world · on its starting tanks for " + count(int(Civ::halfUp(s->tankDays)), "more day") +
           ", then lives on water deliveries";
  const double left = daysLeft(civ, system);
  return "Dry world · fuel for " + (std::isinf(left) ? "ever" : wholeDays(left)) +
         " · lives on water deliveries";
}

}  // namespace Strand
