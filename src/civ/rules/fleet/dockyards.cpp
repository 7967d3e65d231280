// Building dockyards, vessels and refits.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "store/text.h"

namespace Logistics {

// Indexed by level, so level 0 holds nothing. The tables below are indexed by the kind of vessel
// and have no entry for warships.
const std::array<int, 6> DOCK_CAP{0, 2, 4, 7, 11, 16};
const std::array<std::string_view, 4> V_NAME{"Freighter", "Tanker", "Miner", "Escort"};
const std::array<Civ::Cost, 4> V_COST{
    {{60, 0, 90, 20, 0}, {70, 0, 110, 30, 0}, {80, 0, 100, 25, 0}, {90, 0, 120, 30, 0}}};
const std::array<Civ::Mats, 4> V_MATS{
    {{30, 0, 5, 0, 0, 0}, {35, 5, 0, 0, 5, 0}, {40, 5, 5, 0, 0, 0}, {50, 15, 0, 0, 0, 0}}};
const std::array<double, 4> V_MASS{1, 1.3, 1.2, 1.1};

// ---- dockyards

const Dock* dockAt(const Civ& civ, int system, std::string_view world) {
  for (const Dock& d : civ.docks)
    if (d.system == system && d.body == world) return &d;
  return nullptr;
}

Dock* dockAt(Civ& civ, int system, std::string_view world) {
  // as_const picks the version above; without it this one would call itself forever. The cast back
  // is fine because civ came in as changeable.
  return const_cast<Dock*>(dockAt(std::as_const(civ), system, world));
}

int capacity(const Civ& civ) {
  int sum = 0;
  // The clamp keeps a level outside 0 to 5 from reading past the table.
  for (const Dock& d : civ.docks) sum += DOCK_CAP[size_t(std::clamp(d.level, 0, 5))];
  return sum;
}

int inFlight(const Civ& civ) {
  return int(std::count_if(civ.vessels.begin(), civ.vessels.end(), [](const Vessel& v) { return v.away(); }));
}

std::string dockBlock(const Civ& civ, const Colony* colony, bool orbital) {
  if (!civ.has(Tech::JUMP_DRIVE)) return "Dockyards need the Jump Drive";
  if (!colony || !colony->spaceport) return "A dockyard needs a spaceport on this world";
  if (const Dock* dock = dockAt(civ, colony->sys, colony->world)) {
    if (dock->level >= 5) return "This dockyard is at its highest level";
    // A dockyard keeps its type for life: once one stands here, the caller's wish for orbital or
    // ground is ignored, and raising an orbital one still needs the station.
    orbital = dock->orbital;
  }
  if (!orbital) return {};
  if (!civ.has(Tech::ORBITAL_SHIPYARD)) return "Orbital dockyards need the Orbital Shipyard";
  return civ.stationOver(*colony) ? "" : "An orbital dockyard needs a station in orbit";
}

Civ::Cost dockCost(int level, bool orbital) {
  // Level 1 costs the plain price and each level 1.8 times the last: a ground dockyard at level 3
  // has 80 * 3.24 = 259.2 before rounding.
  const double grown = std::pow(1.8, level - 1);
  return {Civ::halfUp((orbital ? 140 : 80) * grown), 0, Civ::halfUp((orbital ? 200 : 120) * grown), 0, 0};
}

static Civ::Mats dockMats(int level, bool orbital) {
  const double grown = std::pow(1.6, level - 1);
  Civ::Mats mats{};
  mats[Civ::IRON] = Civ::halfUp((orbital ? 40 : 50) * grown);
  // An orbital dockyard takes titanium where one on the ground takes silicates, and from level 4
  // rare metals as well.
  mats[orbital ? Civ::TITANIUM : Civ::SILICATES] = Civ::halfUp((orbital ? 20 : 10) * grown);
  if (orbital && level >= 4) mats[Civ::RARE_METALS] = Civ::halfUp(5 * grown);
  return mats;
}

// Takes the price, or tells what is missing and orders the materials.
static std::string buy(Civ& civ, int system, const Price& price) {
  // Both checks come before either payment, so a refusal takes nothing. The price is checked
  // first, so no materials are ordered for something the player can't pay for.
  if (!civ.afford(price.cost)) return civ.missing(price.cost);
  if (!civ.affordMats(system, price.mats)) return civ.needMats(system, price.mats);
  civ.pay(price.cost);
  civ.payMats(system, price.mats);
  return {};
}

std::string buildDock(Civ& civ, const Colony* colony, bool orbital) {
  // An empty answer also means that colony isn't null, which the lines below rely on.
  if (std::string why = dockBlock(civ, colony, orbital); !why.empty()) return why;
  Dock* dock = dockAt(civ, colony->sys, colony->world);
  const int level = dock ? dock->level + 1 : 1;
  // The price must follow the type that stands here, not the one asked for.
  if (dock) orbital = dock->orbital;
  if (std::string why = buy(civ, colony->sys, {dockCost(level, orbital), dockMats(level, orbital)});
      !why.empty())
    return why;
  if (dock)
    dock->level = level;
  else
    civ.docks.push_back({colony->sys, colony->world, orbital, level});
  return {};
}

// ---- vessels

std::string shipBlock(const Civ& civ, int kind) {
  if (!civ.has(Tech::JUMP_DRIVE)) return "Ships need the Jump Drive";
  if (kind == Vessel::ESCORT && !civ.has(Tech::WARSHIPS)) return "Escorts need Warships";
  if (kind == Vessel::MINER && !civ.has(Tech::ASTEROID_TRACKING)) return "Miners need Asteroid Tracking";
  return civ.docks.empty() ? "Build a dockyard first" : "";
}

std::string buildDesign(Civ& civ, const Dock& dock, const Design* design) {
  if (!design) return "Pick a design";
  const Design d = *design;
  // Must stay ahead of the lookups below: V_NAME has four entries, and a warship's kind is 4.
  if (d.kind == Design::WARSHIP) return "Warships are built in the War room (Diplomacy)";
  if (std::string why = shipBlock(civ, d.kind); !why.empty()) return why;
  if (std::string why = Design::partsBlock(civ, d.kind, d.hull, d.weapon, d.drive); !why.empty()) return why;
  const Price price{Design::cost(d.kind, d.weapon), Design::mats(civ, d.kind, d.hull, d.weapon)};
  // The last step that can refuse; the vessel is made only after it is paid for.
  if (std::string why = buy(civ, dock.system, price); !why.empty()) return why;

  // Adding can move the other vessels in memory, so a reference to one of them must not be kept
  // across this call.
  Vessel& v = civ.vessels.emplace_back();
  v.name = std::string(V_NAME[size_t(d.kind)]) + " " + std::to_string(++civ.vesselSeq) + civ.craftTag;
  v.kind = d.kind;
  v.home = dock.system;
  v.homeBody = dock.body;
  v.hull = d.hull;
  v.weapon = d.weapon;
  v.drive = d.drive;
  return {};
}

// ---- refits

std::string refitBlock(const Civ& civ, const Vessel& v, int hull, int weapon) {
  if (v.away()) return v.name + " is out on a run: a refit needs it docked";
  if (v.refitDays > 0) return v.name + " is already being refitted";
  // Asking for the same parts is refused, so a refit always changes the hull, the weapon or both.
  if (v.hull == hull && v.weapon == weapon) return v.name + " already has these parts";
  if (!Hull::has(civ, hull))
    return std::string(Hull::NAME[size_t(hull)]) + " needs " + std::string(Hull::need(hull));
  return Weapon::has(civ, weapon) ? "" : "Weapons need Warships";
}

// A new part costs its price less half of the old one's.
Price refitCost(const Civ& civ, const Vessel& v, int hull, int weapon) {
  Price price;
  const auto add = [](auto& sum, const auto& fresh, const auto& old) {
    // Each entry is held at zero on its own, so there is no refund: new 40 for old 30 costs 25,
    // while new 10 for old 30 costs nothing.
    for (size_t i = 0; i < sum.size(); ++i) sum[i] += std::max(0.0, fresh[i] - 0.5 * old[i]);
  };
  if (hull != v.hull) {
    add(price.mats, Hull::mats(civ, v.kind, hull), Hull::mats(civ, v.kind, v.hull));
    // Changing the hull also costs a quarter of the credits that this kind of vessel is built for.
    price.cost[Civ::CREDITS] += Civ::halfUp(V_COST[size_t(v.kind)][Civ::CREDITS] / 4);
  }
  if (weapon != v.weapon) {
    add(price.cost, Weapon::COST[size_t(weapon)], Weapon::COST[size_t(v.weapon)]);
    add(price.mats, Weapon::MATS[size_t(weapon)], Weapon::MATS[size_t(v.weapon)]);
  }
  return price;
}

std::string refit(Civ& civ, Vessel& v, int hull, int weapon) {
  if (std::string why = refitBlock(civ, v, hull, weapon); !why.empty()) return why;
  // The cost is worked out from the parts still fitted, so it must come before they are replaced.
  if (std::string why = buy(civ, v.home, refitCost(civ, v, hull, weapon)); !why.empty()) return why;
  v.hull = hull;
  v.weapon = weapon;
  // While these days run, refitBlock turns down another refit.
  v.refitDays = 4;
  v.hold.clear();
  return {};
}

std::string refitDesignBlock(const Civ& civ, const Vessel& v, const Design* d) {
  if (!d) return "Pick a design";
  if (d->kind != v.kind)
    return "A " + lower(Design::kindName(d->kind)) + " design can't refit a " + lower(V_NAME[size_t(v.kind)]);
  if (d->drive != Drive::AUTOMATIC && !Drive::has(civ, d->drive))
    return std::string(Drive::NAME[size_t(d->drive)]) + " needs " + std::string(Drive::need(d->drive));
  // Only a new hull or weapon goes through refitBlock. A change of drive alone costs nothing,
  // takes no days and can be made while the vessel is out.
  if (d->hull != v.hull || d->weapon != v.weapon) return refitBlock(civ, v, d->hull, d->weapon);
  return d->drive != v.drive ? "" : v.name + " is already built to " + d->name;
}

std::string refitDesign(Civ& civ, Vessel& v, const Design* design) {
  if (std::string why = refitDesignBlock(civ, v, design); !why.empty()) return why;
  const Design d = *design;
  // refit refuses when the parts already match, so it is skipped for a change of drive alone. The
  // drive is set last, once the refit has been paid for.
  if (d.hull != v.hull || d.weapon != v.weapon)
    if (std::string why = refit(civ, v, d.hull, d.weapon); !why.empty()) return why;
  v.drive = d.drive;
  return {};
}

}  // namespace Logistics
