// The runs of vessels: out, back, and why they wait.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/routes.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"
#include "world/bodies/body.h"

// The hull scales the mass of the kind, while the weapon adds its own mass unscaled. With a kind
// mass of 10, a hull factor of 0.8 and a weapon of 3, that gives 11. The climb and the run are
// both fuelled by this figure.
double Vessel::mass() const {
  return Logistics::V_MASS[size_t(kind)] * Hull::MASS[size_t(hull)] + Weapon::MASS[size_t(weapon)];
}

// Hull and weapon multiply each other, so a hull of 1.2 with a weapon of 0.5 carries 0.6 of the
// normal load.
double Vessel::cargoFactor() const { return Hull::CARGO[size_t(hull)] * Weapon::CARGO[size_t(weapon)]; }

namespace Logistics {

namespace {

// Ore as it is unloaded, and as it is told while under way.
struct Ore {
  int material;
  double share;
};
// Shares are units per unit of refined ore, not fractions of a whole. Both unload and inTransit
// read this table, so the forecast and the delivery stay in step.
constexpr std::array<Ore, 4> ORE{
    {{Civ::IRON, 6}, {Civ::TITANIUM, 2}, {Civ::SILICATES, 2}, {Civ::RARE_METALS, 0.3}}};

// Worked out when asked for, so the effect in force at unloading counts, not the one when the belt
// was mined. The floor keeps at least 0.3 of the cargo.
double refined(const Civ& civ, const Vessel& v) { return v.cargo * std::max(0.3, civ.mul(FX_STRUCTURALS)); }

// Looks the home body up by name among planets and their moons. When it finds none it falls back
// to 4, which climbFuel multiplies by 0.25 to get exactly 1.
double worldMass(const Civ& civ, const Vessel& v) {
  if (!civ.inGalaxy(v.home)) return 4;
  for (const Galaxy::Planet& p : civ.galaxy->systems[size_t(v.home)].planets) {
    if (p.name == v.homeBody) return p.mass;
    for (const Galaxy::Moon& m : p.moons)
      if (m.name == v.homeBody) return m.mass;
  }
  return 4;
}

int harvestersIn(const Civ& civ, int system) {
  return int(std::count_if(civ.craft.begin(), civ.craft.end(), [system](const Civ::CraftPtr& c) {
    return c->kind == Civ::GAS_HARVESTER && c->sys == system && c->placed && c->dormantDays <= 0;
  }));
}

// One day's pass over the vessels, built afresh for each day. Berths, linked systems and the ships
// ready on each route are read once at the start; run then moves each vessel at most one state on:
// docked, outbound, mining for miners, homebound, docked. Only away is kept up as ships leave,
// land or are lost, so a berth freed early in the list can serve a vessel later in it.
class FleetDay {
 public:
  FleetDay(Civ& civ, double days)
      : civ(civ), days(days), cap(capacity(civ)), away(inFlight(civ)), linked(civ.linkedSystems()) {
    // Counts all ready ships on a route, not just those set to convoy. The count isn't lowered as
    // ships leave, so with three ready the second and third still read 3 after the first has gone.
    for (const Vessel& v : civ.vessels)
      if (!v.away() && v.refitDays <= 0 && v.target >= 0 && dockAt(civ, v.home, v.homeBody))
        ++ready[{v.home, v.target}];
  }

  // Whether the vessel is lost.
  bool run(Vessel& v) {
    // Without its dock a docked vessel stays put, but one under way flies on and finishes its run.
    if (!dockAt(civ, v.home, v.homeBody)) {
      v.hold = "Its dockyard is gone";
      if (!v.away()) return false;
    }
    if (!v.away()) {
      wait(v);
      return false;
    }
    // Days left over when a leg ends are not carried into the next one, as each state sets its own
    // timer.
    v.timer -= days;
    if (v.timer > 0) return false;
    if (v.state == Vessel::MINING) {
      turnHome(v);
      return false;
    }
    // Read before struck, which gets the vessel by a mutable reference and may change it.
    const bool outbound = v.state == Vessel::OUTBOUND;
    if (struck(civ, v)) {
      --away;
      return true;
    }
    outbound ? load(v) : unload(v);
    return false;
  }

 private:
  void turnHome(Vessel& v) const {
    v.state = Vessel::HOMEBOUND;
    // Damage delays only this leg: a 10-day leg takes 13 days. legDays stays 10, and pay is
    // reckoned from it.
    v.timer = v.legDays + (v.damaged ? 3 : 0);
  }

  void load(Vessel& v) {
    delivered(civ, v);
    if (v.kind == Vessel::MINER) {
      const bool there = civ.inGalaxy(v.target);
      // The cargo is set when mining starts, so inTransit counts it from then on.
      v.cargo = there ? Galaxy::beltRich(civ.galaxy->systems[size_t(v.target)]) * 6 * v.cargoFactor() : 0;
      v.state = Vessel::MINING;
      v.timer = 6;
      return;
    }
    if (v.kind == Vessel::TANKER) {
      // Harvesters in a linked system give the tanker nothing to fetch.
      const int offNet = linked.contains(v.target) ? 0 : harvestersIn(civ, v.target);
      // What the harvesters yield over both legs, up to the hold's size. Two harvesters and a
      // 10-day leg give 2 * 2.5 * 10 * 2 = 100, under the 160 of a vessel with factor 1.
      v.cargo = std::min(160 * v.cargoFactor(), offNet * 2.5 * v.legDays * 2);
    }
    turnHome(v);
  }

  void unload(Vessel& v) {
    if (v.kind == Vessel::MINER) {
      const double ore = refined(civ, v);
      civ.res[Civ::STRUCTURALS] += 8 * ore;
      civ.fleetOre += 8 * ore;
      for (const Ore& o : ORE) {
        civ.addMat(v.home, o.material, o.share * ore);
        civ.fleetMined[size_t(o.material)] += o.share * ore;
      }
    } else if (v.kind == Vessel::FREIGHTER) {
      // A 10-day leg to another system earns 40 at factor 1, a run inside the home system half of
      // that, and damage halves it again. This must come before damaged is cleared below.
      const double earned =
          v.legDays * 4 * (v.target == v.home ? 0.5 : 1) * (v.damaged ? 0.5 : 1) * v.cargoFactor();
      civ.res[Civ::CREDITS] += earned;
      civ.fleetCredits += earned;
    } else {
      // Escorts come through here as well as tankers, but load puts no cargo in them.
      civ.res[Civ::VOLATILES] += v.cargo;
      civ.fleetFuelHauled += v.cargo;
    }
    v.cargo = 0;
    ++v.runs;
    v.state = Vessel::DOCKED;
    // The new target must be taken before rerouted is reset, or the choice made under way would be
    // lost.
    v.target = v.route();
    v.rerouted = Vessel::SAME;
    v.timer = 0;
    v.group = 0;
    v.damaged = false;
    --away;
  }

  void wait(Vessel& v) {
    if (v.refitDays > 0) {
      // The day that ends a refit only clears the hold text; the vessel can leave on the next day
      // at the earliest.
      v.refitDays = std::max(0.0, v.refitDays - days);
      v.hold = v.refitDays > 0 ? "Refitting · " + Supply::days(v.refitDays) + " left" : "";
    } else if (v.target < 0) {
      v.hold.clear();
    } else {
      v.hold = leave(v);
    }
  }

  // Why it can't, or empty once it is on its way.
  std::string leave(Vessel& v) {
    const int jumps = v.target == v.home ? 0 : Routes::jumps(civ, v.home, v.target);
    if (jumps < 0) return "Every route is closed";
    // A convoy ship goes if enough ships were ready this morning, or if there is a group it can
    // still join.
    if (const int ships = ready[{v.home, v.target}]; v.convoy && ships < CONVOY && !forming(civ, v))
      return "Holding for a convoy · " + std::to_string(ships) + " of " + std::to_string(CONVOY) +
             " ships ready";
    // A run within the home system has zero jumps, so the trip's second value is 1 there and 0
    // elsewhere.
    return depart(v, {jumps, jumps ? 0.0 : 1.0});
  }

  std::string depart(Vessel& v, Drive::Trip trip) {
    // The berth is checked before fill, because fill takes the fuel and nothing after it may
    // refuse.
    if (away >= cap)
      return "Waiting for a berth: your dockyards can keep " + std::to_string(cap) + " ships in flight";
    Fuel fuel;
    if (std::string why = fill(v, trip, fuel); !why.empty()) return why;
    civ.fleetFuelBurned += fuel.amount;
    v.driveUsed = fuel.drive;
    v.state = Vessel::OUTBOUND;
    v.timer = v.legDays = Drive::days(civ, fuel.drive, trip);
    v.damaged = false;
    join(civ, v);
    ++away;
    return {};
  }

  struct Fuel {
    int drive = Drive::CHEMICAL;
    double amount = 0;
  };

  // Takes what the climb and the run need, or tells what is missing.
  std::string fill(const Vessel& v, Drive::Trip trip, Fuel& fuel) {
    // The climb is taken first, so the drive is picked and the run burned from what remains. If no
    // drive will do, the climb's volatiles are put back before the reason is returned.
    const double climb = climbFuel(civ, v);
    if (climb > civ.res[Civ::VOLATILES])
      return "Waiting for fuel: the climb to orbit needs " + Civ::fmt(climb) + " volatiles";
    const double mass = 2 * v.mass();  // there and back
    civ.res[Civ::VOLATILES] -= climb;
    const int drive = Drive::pick(civ, v.drive, v.home, trip, mass);
    if (drive < 0) {
      civ.res[Civ::VOLATILES] += climb;
      return orderFuel(v, trip, mass, climb);
    }
    // Fuel for both legs is burned at departure, so the way home can't fail for want of it.
    const double run = std::ceil(Drive::fuel(civ, drive, trip, mass));
    Drive::burn(civ, drive, v.home, run);
    fuel = {drive, climb + run};
    return {};
  }

  std::string orderFuel(const Vessel& v, Drive::Trip trip, double mass, double climb) {
    // A negative drive setting is reckoned as drive 0.
    const int drive = std::max(0, v.drive);
    const double need = std::ceil(Drive::fuel(civ, drive, trip, mass));
    const std::string why = Drive::why(civ, drive, v.home, need);
    // Orders twice the need, so a run of 7 asks for 14. A drive the player lacks gets no order.
    if (Drive::has(civ, drive))
      Supply::request(civ, v.home, Drive::FUEL_KEY[size_t(drive)], Supply::FUEL, -1, true,
                      std::ceil(2 * need));
    return why.empty() ? "Waiting for fuel: the run needs " + Civ::fmt(climb + need) : why;
  }

  static constexpr int CONVOY = 3;  // ships

  Civ& civ;
  const double days;
  const int cap;
  int away;
  const std::set<int> linked;
  std::map<std::pair<int, int>, int> ready;  // ships on each route, this morning
};

}  // namespace

// An orbital dock needs no climb. Otherwise a vessel of mass 2 on a world of mass 4, with no
// launch effect, pays 2 * 8 * 1 = 16, rounded up to whole units.
double climbFuel(const Civ& civ, const Vessel& v) {
  const Dock* dock = dockAt(civ, v.home, v.homeBody);
  if (dock && dock->orbital) return 0;
  return std::ceil(v.mass() * 8 * Body::cbrt(0.25 * std::max(0.05, worldMass(civ, v))) *
                   std::max(0.3, civ.keep(FX_LAUNCH_VOLATILES)));
}

// Docks must be pruned before FleetDay is built, since it counts ready ships by their docks.
// Vessels are served in list order, so earlier ones get first call on berths and fuel.
void day(Civ& civ, double days) {
  supplyDay(civ);
  Supply::day(civ, days);
  Pirates::day(civ, days);
  Strand::day(civ, days);
  Sites::day(civ, days);
  // Worlds are lost to others, and in Strand::day to thirst.
  std::erase_if(civ.docks, [&civ](const Dock& d) { return !civ.colony(d.system, d.body); });

  FleetDay fleet(civ, days);
  std::set<std::string> lost;  // removed at the end: groups count them until then
  for (Vessel& v : civ.vessels)
    if (fleet.run(v)) lost.insert(v.name);
  // Matches by name, so vessel names must be unique.
  std::erase_if(civ.vessels, [&lost](const Vessel& v) { return lost.contains(v.name); });
}

// The materials miners now carry, at today's refining rate. The structurals that unload also pays
// are left out.
Civ::Mats inTransit(const Civ& civ) {
  Civ::Mats sum{};
  for (const Vessel& v : civ.vessels) {
    if (v.kind != Vessel::MINER || v.cargo <= 0) continue;
    for (const Ore& o : ORE) sum[size_t(o.material)] += o.share * refined(civ, v);
  }
  return sum;
}

// The set gives each system once, in rising order.
std::vector<int> destinations(const Civ& civ, const Vessel& v) {
  std::set<int> systems;
  switch (v.kind) {
    case Vessel::MINER: {
      if (!civ.galaxy) break;
      for (const Galaxy::StarSys& s : civ.galaxy->systems) {
        if (s.absorbed || Galaxy::beltRich(s) <= 0) continue;
        const bool known = s.charted || civ.hasColonyIn(s.index);
        // The home system is 0 jumps away even if uncharted; an unknown one gets −1 and drops out
        // below.
        const int jumps = s.index == v.home ? 0 : known ? Routes::jumps(civ, v.home, s.index) : -1;
        if (jumps >= 0 && jumps <= 3) systems.insert(s.index);
      }
      break;
    }
    case Vessel::ESCORT:
      // Escorts are offered only where other vessels from the same system are bound.
      for (const Vessel& other : civ.vessels)
        if (other.kind != Vessel::ESCORT && other.home == v.home && other.target >= 0)
          systems.insert(other.target);
      break;
    default:
      for (const Colony& c : civ.colonies) systems.insert(c.sys);
      for (const Civ::CraftPtr& c : civ.craft)
        if (c->kind == Civ::GAS_HARVESTER && c->placed) systems.insert(c->sys);
  }
  return {systems.begin(), systems.end()};
}

std::string status(const Civ& civ, const Vessel& v) {
  const std::string place =
      civ.inGalaxy(v.target) ? civ.systemName(v.target) : "system " + std::to_string(v.target);
  if (!v.away()) {
    if (v.target < 0)
      return v.kind == Vessel::MINER ? "Docked · tap the route to pick a belt" : "Docked · no route";
    return v.hold.empty() ? "Ready to leave for " + place : v.hold;
  }
  std::string group;
  // The size includes the vessel itself, so 2 means one other.
  const int size = groupSize(civ, v), escorts = groupEscorts(civ, v);
  if (size > 1) {
    group = size == 2 ? " · flying with 1 other" : " · convoy of " + std::to_string(size);
    if (escorts) group += " (" + count(escorts, "escort") + ")";
  }
  if (v.damaged) group += " · damaged";
  // A last part of a day, or an overdue leg, still reads as one day.
  group += " · " + wholeDays(std::max(1.0, v.timer));
  if (v.state == Vessel::OUTBOUND) return "Flying to " + place + group;
  if (v.state == Vessel::MINING) return "Mining the belt at " + place + group;
  if (v.kind == Vessel::MINER)
    return "Coming home with ore" + (v.cargo > 0 ? " (" + Civ::fmt(2 * v.cargo) + " titanium)" : "") + group;
  return "Coming home" + (v.cargo > 0 ? " with " + Civ::fmt(v.cargo) + " fuel" : "") + group;
}

}  // namespace Logistics
