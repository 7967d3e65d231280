// Vessels that fly together, what strikes them, and what they bring to the front.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/routes.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"

namespace Logistics {

// Both tables are indexed by supplyLevel, from 0 to 2.
const std::array<std::string_view, 3> SUPPLY_NAME{"thin", "steady", "overflowing"};
const std::array<double, 3> SUPPLY_MUL{1, 1.2, 1.35};

// ---- groups. A vessel without one is a group of its own.

template <typename Visit>
static void eachOf(const Civ& civ, const Vessel& v, Visit visit) {
  // A lone vessel is visited even when docked, but in a group just those away are, so a docked
  // vessel that still has a group number isn't counted, not even for itself.
  if (!v.group) return visit(v);
  for (const Vessel& other : civ.vessels)
    if (other.group == v.group && other.away()) visit(other);
}

int groupSize(const Civ& civ, const Vessel& v) {
  int size = 0;
  eachOf(civ, v, [&size](const Vessel&) { ++size; });
  return size;
}

int groupEscorts(const Civ& civ, const Vessel& v) {
  int escorts = 0;
  eachOf(civ, v, [&escorts](const Vessel& other) { escorts += other.kind == Vessel::ESCORT; });
  return escorts;
}

Guns groupGuns(const Civ& civ, const Vessel& v) {
  // The factors multiply, so two armed ships at 0.9 would give 0.81; 1 leaves the risk as it is.
  Guns guns{1, 1};
  eachOf(civ, v, [&](const Vessel& other) {
    if (!Weapon::armed(civ, other.weapon)) return;
    guns.belt *= Weapon::BELT[size_t(other.weapon)];
    guns.raid *= Weapon::RAID[size_t(other.weapon)];
  });
  return guns;
}

// legDays less timer is the time already flown: a ship with 8 of 10 days left has flown 2 and can
// still be joined, one with 7 left can't. The first match in the list wins.
const Vessel* forming(const Civ& civ, const Vessel& v) {
  for (const Vessel& other : civ.vessels)
    if (&other != &v && other.state == Vessel::OUTBOUND && other.home == v.home && other.target == v.target &&
        other.legDays - other.timer <= 2)
      return &other;
  return nullptr;
}

// All arrive with the slowest.
void join(Civ& civ, Vessel& v) {
  Vessel* other = const_cast<Vessel*>(forming(civ, v));
  v.group = 0;
  if (!other) return;
  // Group numbers come from the counter that also numbers vessels, so the next vessel built skips
  // a number.
  if (!other->group) other->group = ++civ.vesselSeq;
  v.group = other->group;
  double timer = 0, leg = 0;
  // v itself takes part only once it is OUTBOUND, so its state, timer and legDays must be set
  // before join is called.
  const auto outbound = [&v](const Vessel& o) { return o.group == v.group && o.state == Vessel::OUTBOUND; };
  for (const Vessel& o : civ.vessels) {
    if (!outbound(o)) continue;
    timer = std::max(timer, o.timer);
    leg = std::max(leg, o.legDays);
  }
  // A second pass, as the slowest is known only after the first. When a ship with 10 of 10 days
  // left joins one with 8 of 10, both get 10 of 10, and forming then takes company for two more
  // days.
  for (Vessel& o : civ.vessels) {
    if (!outbound(o)) continue;
    o.timer = timer;
    o.legDays = leg;
  }
}

// ---- what a route passes

struct Exposure {
  // Counts of systems on the way, not of rocks or ships; each one adds to the risk in struck.
  int belts = 0, enemies = 0;
};

static std::vector<int> passed(const Civ& civ, int from, int to) {
  if (!civ.galaxy) return {};
  if (from == to) return {from};
  std::vector<int> route = Routes::route(civ, from, to);
  // The first system of the route is dropped, so the start adds no risk unless the vessel stays in
  // its own system, where that one system is the whole way.
  if (!route.empty()) route.erase(route.begin());
  return route;
}

static Exposure exposure(const Civ& civ, const Vessel& v) {
  Exposure e;
  for (int system : passed(civ, v.home, v.target)) {
    if (!civ.inGalaxy(system)) continue;
    e.belts += Galaxy::beltRich(civ.galaxy->systems[size_t(system)]) > 0;
    e.enemies += Supply::enemyIn(civ, system);
  }
  return e;
}

static double groupFactor(int size, int escorts, double escort, double gun) {
  // Three ships or more halve the risk and each escort multiplies it again, but a tenth is always
  // left. Against raids, 4 ships with 2 escorts and no guns get 0.5 * 0.36 = 0.18; with 4 escorts,
  // 0.065 is raised to 0.1.
  return std::max(0.1, (size > 2 ? 0.5 : 1) * std::pow(escort, escorts) * gun);
}

// The chance of not being lost to raiders over two legs. Rocks are left out because they damage a
// vessel without destroying it. Group and escorts are given by the caller, so a convoy can be
// weighed before it exists, and only v's own gun counts. A lone unarmed ship of toughness 1
// passing one enemy system gets 0.85 * 0.85 = 0.7225.
double safeRun(const Civ& civ, const Vessel& v, int group, int escorts) {
  const double gun = Weapon::armed(civ, v.weapon) ? Weapon::RAID[size_t(v.weapon)] : 1;
  const double raid = groupFactor(group, escorts, 0.6, gun) * (1 - std::pow(0.85, exposure(civ, v).enemies));
  const double leg = 1 - raid / Hull::TOUGH[size_t(v.hull)];
  return leg * leg;
}

// ---- strikes

static int raidedAt(const Civ& civ, const Vessel& v) {
  if (!civ.galaxy || v.target < 0) return v.target;
  // The home is looked at first, though passed leaves it out on longer routes; after it comes the
  // first enemy system on the way.
  if (Supply::enemyIn(civ, v.home)) return v.home;
  for (int system : passed(civ, v.home, v.target))
    if (Supply::enemyIn(civ, system)) return system;
  return v.target;
}

static int struckAt(const Civ& civ, const Vessel& v) {
  const auto belt = [&civ](int sys) {
    return civ.inGalaxy(sys) && Galaxy::beltRich(civ.galaxy->systems[size_t(sys)]) > 0;
  };
  // The home is named only when it has a belt and the target has none. A belt met midway is shown
  // at the target.
  return !belt(v.target) && belt(v.home) ? v.home : v.target;
}

static void loseToRaid(Civ& civ, const Vessel& v, const std::string& run) {
  const Rival* enemy = Routes::atWar(civ);
  const int system = raidedAt(civ, v);
  // Guns are gathered while the vessel is still in civ.vessels with its group. It isn't removed
  // here: struck returns true to tell the caller that it is lost.
  Clash& clash = Clash::add(civ, system, Clash::BY_ENEMY, Clash::LOST, &v, Clash::gunsOf(civ, v, system));
  if (enemy) clash.color = enemy->color;
  civ.tell(v.name + " was lost to " + (enemy ? enemy->name : "enemy") + " raiders on the " + run + " run" +
           (groupSize(civ, v) < 3 ? " · ships in convoys, with escorts, are far safer" : ""));
  ++civ.vesselsLost;
}

static void hitRock(Civ& civ, Vessel& v, const std::string& run) {
  Clash::add(civ, struckAt(civ, v), Clash::BY_ROCK, Clash::STRUCK, &v, Clash::gunsOf(civ, v, -1));
  v.damaged = true;
  // Only a vessel that isn't outbound loses its hold; an outbound one keeps its cargo and is just
  // marked damaged.
  if (v.state != Vessel::OUTBOUND) v.cargo = 0;
  civ.tell(v.name + " was struck by a rock in a belt on the " + run + " run · " +
           (v.state == Vessel::OUTBOUND ? "it limps on and will be 3 days late home" : "its hold is lost"));
  ++civ.beltStrikes;
}

// True means lost to raiders; a rock hit still returns false. Each enemy system is a 15% risk and
// each belt 4%, so two enemy systems give 1 - 0.85 * 0.85 = 0.2775 before group, guns and hull
// lower it.
bool struck(Civ& civ, Vessel& v) {
  const Exposure e = exposure(civ, v);
  const int size = groupSize(civ, v), escorts = groupEscorts(civ, v);
  const Guns guns = groupGuns(civ, v);
  const double tough = Hull::TOUGH[size_t(v.hull)];
  const double belt = (1 - std::pow(0.96, e.belts)) * groupFactor(size, escorts, 0.8, guns.belt) / tough;
  const double raid = (1 - std::pow(0.85, e.enemies)) * groupFactor(size, escorts, 0.6, guns.raid) / tough;

  // A salvo is spent whenever raiders could come, before the dice decide whether they do. Only v's
  // own missiles are paid for here.
  if (v.weapon == Weapon::MISSILES && raid > 0 && Weapon::armed(civ, v.weapon)) {
    civ.res[Civ::STRUCTURALS] -= Weapon::SALVO;
    civ.res[Civ::VOLATILES] -= Weapon::SALVO;
  }
  const std::string run = civ.inGalaxy(v.target) ? civ.systemName(v.target) : "its route";
  // The dice are drawn only when there is a risk, and a lost vessel skips the rock roll. Changing
  // this order changes every later draw from civ.dice.fleet.
  if (raid > 0 && civ.dice.fleet.nextDouble() < raid) {
    loseToRaid(civ, v, run);
    return true;
  }
  if (v.kind != Vessel::ESCORT && belt > 0 && civ.dice.fleet.nextDouble() < belt) hitRock(civ, v, run);
  return false;
}

// ---- the front. Three or more ships that get there count as one delivery.

constexpr double REMEMBERED = 60;  // days

void delivered(Civ& civ, const Vessel& v) {
  if (v.kind == Vessel::MINER || !v.group || civ.frontSupplySys < 0 || v.target != civ.frontSupplySys ||
      groupSize(civ, v) <= 2)
    return;
  // Every ship of a convoy may report its arrival, but its group number lets the first one count
  // for all.
  for (const FrontDelivery& d : civ.frontDeliveries)
    if (d.group == v.group) return;
  // The level is taken before and after the delivery, so the player is told only when it changes.
  const int before = supplyLevel(civ);
  civ.frontDeliveries.push_back({civ.day, v.group, v.target});
  const int level = supplyLevel(civ);
  if (level != before)
    civ.tell("Supply to the front is " + std::string(SUPPLY_NAME[size_t(level)]) + " · your side fights " +
             whole((SUPPLY_MUL[size_t(level)] - 1) * 100) + "% harder in the siege");
}

static int supplyTarget(const Civ& civ) {
  const Rival* enemy = Routes::atWar(civ);
  if (!enemy || enemy->frontSys < 0) return -1;
  // A defending enemy is supplied against at the front itself; otherwise goods go to the active
  // colony nearest to it.
  if (enemy->defending) return enemy->frontSys;
  if (!civ.inGalaxy(enemy->frontSys)) return -1;

  const std::vector<int> away = civ.galaxy->hops(std::array{enemy->frontSys}, 9999);
  int best = -1;
  for (const Colony& c : civ.colonies) {
    if (!c.active || !civ.inGalaxy(c.sys) || away[size_t(c.sys)] < 0) continue;
    // Pairs compare hops first and then the system number, so a tie is settled the same way each
    // day: 2 hops to system 7 beats 2 hops to system 9.
    if (best < 0 || std::pair(away[size_t(c.sys)], c.sys) < std::pair(away[size_t(best)], best)) best = c.sys;
  }
  return best;
}

void supplyDay(Civ& civ) {
  // Deliveries to a former front stay until they are too old, so they count again if the front
  // moves back in time.
  std::erase_if(civ.frontDeliveries, [&civ](const FrontDelivery& d) { return civ.day - d.day > REMEMBERED; });
  const int front = supplyTarget(civ);
  if (front != civ.frontSupplySys && civ.frontSupplySys >= 0 && civ.inGalaxy(front))
    civ.tell("The front moves: convoys now supply it through " + civ.systemName(front));
  civ.frontSupplySys = front;
}

static int recent(const Civ& civ) {
  return int(
      std::count_if(civ.frontDeliveries.begin(), civ.frontDeliveries.end(), [&civ](const FrontDelivery& d) {
        return d.system == civ.frontSupplySys && civ.day - d.day <= REMEMBERED;
      }));
}

int supplyLevel(const Civ& civ) {
  if (civ.frontSupplySys < 0 || !Routes::atWar(civ)) return 0;
  const bool lately = std::any_of(
      civ.frontDeliveries.begin(), civ.frontDeliveries.end(),
      [&civ](const FrontDelivery& d) { return d.system == civ.frontSupplySys && civ.day - d.day <= 30; });
  const int convoys = recent(civ);
  // Steady takes 2 to 4 convoys in 60 days and overflowing 5 or more, but one of them must be from
  // the last 30 days: five convoys with the latest 31 days ago are still thin.
  return !lately || convoys < 2 ? 0 : convoys < 5 ? 1 : 2;
}

double supplyMul(const Civ& civ, const Rival& rival) {
  // Compared by address, so rival must be the civ's own object and not a copy.
  return &rival == Routes::atWar(civ) ? SUPPLY_MUL[size_t(supplyLevel(civ))] : 1;
}

std::string supplyText(const Civ& civ) {
  if (civ.frontSupplySys < 0) return {};
  const auto level = size_t(supplyLevel(civ));
  return "Supply " + std::string(SUPPLY_NAME[level]) + " · " + count(recent(civ), "convoy") + " to " +
         (civ.inGalaxy(civ.frontSupplySys) ? civ.systemName(civ.frontSupplySys) : "the front") +
         " in 60 days" +
         (level ? " · +" + whole((SUPPLY_MUL[level] - 1) * 100) + "% at the front"
                : " · send convoys of 3 or more ships there");
}

}  // namespace Logistics
