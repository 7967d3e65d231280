#include "civ/view/flight/drops.h"

#include <algorithm>
#include <utility>

#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "civ/view/pages/pages.h"
#include "store/text.h"
#include "ui/sfx.h"

namespace {

constexpr float FLIGHT_FRAMES = 55;
constexpr Argb GREEN = 0xFF8BE38B, AMBER = 0xFFFFC857;

bool solid(const Body& b) { return Civ::solid(b.type) && !b.small; }

// For the others in a shared game, who see it fall.
std::string lineOf(const Pod& p) {
  const auto name = [](std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return c == '\t' || c == '\n'; }, ' ');
    return text;
  };
  return "pod\t" + std::to_string(p.sys) + '\t' + name(p.source->name) + '\t' + name(p.target->name) + '\t' +
         std::to_string(p.payload) + '\t' + numberText(p.startX) + '\t' + numberText(p.startY);
}

}  // namespace

// The world that the craft orbits, and its moons.
std::vector<BodyPtr> Drops::targets(const Body& craft) const {
  const Orbit* orbit = view.flight->orbitOf(craft);
  if (!orbit || !orbit->host || orbit->host->isStar) return {};
  std::vector<BodyPtr> all{orbit->host};
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (b->alive && !b->craftKind && !b->isStar && b != orbit->host && view.flight->hostOf(*b) == orbit->host)
      all.push_back(b);
  return all;
}

std::string Drops::block(const Body& to, int payload) const {
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  if (to.isStar) return "Can't land on a star";
  if (const RCol* natives = civ.rivalAt(sys, to.name)) {
    const Rival* r = civ.rival(natives->rival);
    return "The " + (r ? r->name : std::string("natives")) + " live here";
  }
  const Colony* colony = civ.colony(sys, to.name);
  switch (payload) {
    case Civ::TELESCOPE_BASE:
      if (!to.moon || !solid(to)) return "Moons only";
      return colony && colony->telescope ? "Already has one" : "";
    case Civ::SETTLEMENT_POD:
      if (colony && colony->active) return "Already settled";
      if (std::string why = civ.settleBlock(sys, to.name); !why.empty()) return why;
      if (civ.canSettle(to.type) || Civ::habitable(to.type)) return {};
      return Civ::solid(to.type) ? "Needs Habitat Domes" : "Can't settle a gas world";
    case Civ::SPACEPORT:
      if (!colony) return "Needs a colony first";
      return colony->spaceport ? "Already has a spaceport" : "";
    default:
      if (!solid(to)) return "Gas worlds need a Gas Harvester";
      return colony && colony->mineLevel > 0 ? "Already mined" : "";
  }
}

// What the shown system lacks can come from home, for a first settlement and its port.
std::string Drops::missingMats(int sys, int payload) const {
  Civ& civ = view.civ();
  const bool first = payload == Civ::SETTLEMENT_POD || payload == Civ::SPACEPORT;
  if (!first || !civ.portFromHome(sys, payload)) return civ.needMats(sys, civ.dropMats(sys, payload));
  if (Strand::stranded(civ, sys)) return civ.missingMats(sys, civ.dropMats(sys, payload));
  std::string text = civ.missingMats(civ.homeSys, civ.dropSplit(sys, payload).home);
  constexpr std::string_view HERE = "in this system";
  for (size_t at = 0; (at = text.find(HERE, at)) != text.npos;) text.replace(at, HERE.size(), "at home");
  return text + " · " + (payload == Civ::SETTLEMENT_POD ? "a colonizing package" : "a first spaceport") +
         " takes what this system lacks from your home stockpile";
}

void Drops::start(const BodyPtr& craft, const BodyPtr& to, int payload) {
  Civ& civ = view.civ();
  const int sys = view.shownSystem();
  if (const std::string why = block(*to, payload); !why.empty()) return view.say(why);
  const Civ::Cost cost = civ.dropCost(sys, payload);
  if (!civ.afford(cost)) return view.say(civ.missing(cost));
  if (!civ.affordDrop(sys, payload)) return view.say(missingMats(sys, payload));
  civ.pay(cost);
  const Civ::Split mats = civ.dropSplit(sys, payload);
  civ.payMats(sys, mats.there);
  if (civ.portFromHome(sys, payload)) civ.payMats(civ.homeSys, mats.home);

  Pod pod;
  pod.source = craft;
  pod.target = to;
  pod.payload = payload;
  pod.sys = sys;
  pod.sysName = civ.systemName(sys);
  pod.withPort = civ.colonyPackage(sys, payload);
  pod.startX = craft->x;
  pod.startY = craft->y;
  pods.push_back(pod);
  view.sim.session->podDropped(lineOf(pod));
  Sfx::play(Sfx::DROP);
  view.pages->open = Pages::NONE;
  view.say(std::string(Civ::PAYLOAD_NAMES[size_t(payload)]) + (pod.withPort ? " and spaceport" : "") +
           " dropping to " + to->name);
}

void Drops::frame() {
  for (Pod& p : pods) p.t += 1 / FLIGHT_FRAMES;
  std::vector<Pod> landed;
  std::erase_if(pods, [&landed](const Pod& p) {
    if (p.target->alive && p.t < 1) return false;
    if (p.target->alive) landed.push_back(p);
    return true;
  });
  for (const Pod& p : landed) land(p);
}

void Drops::landAll() {
  for (const Pod& p : std::exchange(pods, {})) land(p);
}

void Drops::land(const Pod& pod) {
  Civ& civ = view.civ();
  const Body& world = *pod.target;
  const bool watched = pod.sys == view.shownSystem();
  if (watched) Sfx::play(Sfx::BUILD, 0.8f);
  Colony* colony = civ.colony(pod.sys, world.name);
  if (!colony) {
    colony = &civ.colonies.emplace_back();
    colony->sys = pod.sys;
    colony->world = world.name;
    colony->type = world.type;
    colony->moon = world.moon;
    colony->sysName = pod.sysName;
  }
  switch (pod.payload) {
    case Civ::MINING_RIG:
      colony->mineLevel = std::max(colony->mineLevel, 1);
      view.say("Mining colony established on " + world.name);
      break;
    case Civ::SETTLEMENT_POD:
      colony->active = true;
      colony->pop = std::max(colony->pop, civ.settlers());
      if (world.type == World::BIO) colony->farmLevel = std::max(colony->farmLevel, 1);
      colony->spaceport |= pod.withPort;
      view.say("Settlers landed on " + world.name + "!" +
               (pod.withPort ? " Their spaceport is open: supply lines can reach " + pod.sysName : ""));
      break;
    case Civ::SPACEPORT:
      colony->spaceport = true;
      view.say("Spaceport operational on " + world.name + " · launches possible from here");
      break;
    case Civ::TELESCOPE_BASE:
      if (colony->telescope) return refund(pod);
      colony->telescope = true;
      view.say("Telescope base operational on " + world.name + arrayNote(pod.sys));
      break;
    default: break;
  }
  civ.doneKeys.insert(Civ::key(pod.sys, world.name));
  if (watched)
    view.sim.scene.addFx(pod.payload == Civ::SETTLEMENT_POD ? GREEN : AMBER, false, world.x, world.y,
                         2.5 * world.radius + 0.3, 0.7f);
  civ.checkGoals();
  view.sim.session->stateChanged();
}

std::string Drops::arrayNote(int sys) const {
  const auto arrays = view.civ().observatories();
  const auto at = arrays.find(sys);
  if (at == arrays.end()) return " · add one on another planet's moon to form an array";
  return " · the array spans " + std::to_string(at->second) + " planets and can see across the galaxy";
}

// The second of two that flew at the same time.
void Drops::refund(const Pod& pod) {
  Civ& civ = view.civ();
  Civ::Cost back = civ.payloadCost(pod.payload);
  for (double& amount : back) amount = -amount;
  civ.pay(back);
  const Civ::Mats mats = civ.payloadMats(pod.payload);
  for (size_t m = 0; m < mats.size(); ++m) civ.addMat(pod.sys, int(m), mats[m]);
  view.say(std::string(Civ::PAYLOAD_NAMES[size_t(pod.payload)]) + " refunded: it already has one on " +
           pod.target->name);
}
