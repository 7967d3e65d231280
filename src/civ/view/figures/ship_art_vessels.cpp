#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/view/figures/ship_art.h"
#include "sandbox/sim_view.h"
#include "world/catalogue/materials.h"

namespace {

// The most plentiful volatile of a world; 0 when it has none.
Argb volatileOf(const Civ& civ, int sys, const std::string& world) {
  const int type = civ.worlds->type(sys, world);
  if (type < 0) return 0;
  const Worlds::World w = civ.worlds->world(sys, world, type);
  if (!w.comp) return 0;
  const Materials::Comp& comp = *w.comp;
  size_t most = comp.size();
  for (size_t i = 0; i < comp.size(); ++i) {
    if (Materials::classOf(comp.names[i]) != Materials::VOLATILES) continue;
    if (most == comp.size() || comp.shares[i] > comp.shares[most]) most = i;
  }
  return most < comp.size() ? Materials::mapColor(comp.names[most], comp.colors[most]) : 0;
}

// What a tanker brings from a system: as harvesters there have it.
Argb tankerTint(const Civ& civ, int sys) {
  if (civ.inGalaxy(sys) && civ.worlds) {
    for (const auto& craft : civ.craft) {
      if (craft->kind != Civ::GAS_HARVESTER || craft->sys != sys || !craft->placed || craft->world.empty())
        continue;
      if (const Argb color = volatileOf(civ, sys, craft->world)) return color;
    }
  }
  return Materials::mapColor("Hydrogen", 0xFFFFD9A0);
}

// The largest load on the route, whichever way it goes.
Argb freightTint(const Civ& civ, const Vessel& vessel) {
  const Supply::Load* largest = nullptr;
  for (const Supply::Load& load : civ.supplyLoads) {
    const bool here = (load.from == vessel.home && load.to == vessel.target) ||
                      (load.from == vessel.target && load.to == vessel.home);
    if (here && (!largest || load.amount > largest->amount)) largest = &load;
  }
  const bool known = largest && size_t(largest->material) < Materials::KEY_MAP_COLORS.size();
  return known ? Materials::KEY_MAP_COLORS[size_t(largest->material)] : 0xFFFFE34A;
}

}  // namespace

void ShipArt::drawVessel(Canvas& canvas, const Vessel& vessel, const ShipPlace& place, double seconds) {
  ShipLook look;
  look.role = vessel.kind;
  look.hull = vessel.hull;
  look.weapon = vessel.weapon;
  look.drive = vessel.drive == Drive::AUTOMATIC ? vessel.driveUsed : vessel.drive;
  look.load = loaded(vessel) ? 1 : 0;
  look.cargo = cargoTint(vessel);
  draw(canvas, look, place, seconds);
}

bool ShipArt::loaded(const Vessel& vessel) {
  if (vessel.damaged || vessel.kind == Vessel::ESCORT) return false;
  return vessel.kind == Vessel::FREIGHTER || vessel.state == Vessel::HOMEBOUND;
}

Argb ShipArt::cargoTint(const Vessel& vessel) const {
  const Civ& civ = *sim.game.civ;
  switch (vessel.kind) {
    case Vessel::ESCORT: return cargoColor(Vessel::ESCORT);
    case Vessel::MINER: return Materials::KEY_MAP_COLORS[Materials::IRON];
    case Vessel::TANKER: return tankerTint(civ, vessel.target);
    default: return freightTint(civ, vessel);
  }
}

Argb ShipArt::cargoColor(int vesselKind) {
  switch (vesselKind) {
    case Vessel::TANKER: return Civ::RES_COLORS[Civ::VOLATILES];
    case Vessel::MINER: return Civ::RES_COLORS[Civ::STRUCTURALS];
    case Vessel::ESCORT: return 0xFFFF8A80;
    default: return Civ::RES_COLORS[Civ::CREDITS];
  }
}

float ShipArt::scaleAt(double worldX, double worldY) const {
  const Body* nearest = nullptr;
  double least = 0;
  for (const BodyPtr& b : sim.scene.bodies) {
    if (!b->alive || !b->isWorld()) continue;
    const double dx = b->x - worldX, dy = b->y - worldY, distance = dx * dx + dy * dy;
    if (!nearest || distance < least) nearest = b.get(), least = distance;
  }
  const float radius = nearest ? sim.screenRadius(*nearest) / sim.density : 7;
  return std::clamp(radius * 0.32f / 30, 0.18f, 0.75f);
}

float ShipArt::scaleOnScreen(float x, float y) const {
  return scaleAt(sim.camera.sxToWorld(x), sim.camera.syToWorld(y));
}

float ShipArt::hostileScale(float x, float y) const { return std::max(0.3f, scaleOnScreen(x, y)); }
