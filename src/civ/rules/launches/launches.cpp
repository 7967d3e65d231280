/*
 * Launches craft and handles what is done with them later: refuelling, scrapping, wormhole tolls
 * and science for flights by hand. Refusals come back as an Outcome with the reason, before
 * anything is paid or changed. A launch draws on three stores, the civ's resources, the system's
 * materials and, for some kinds, a finished construction site. The new record is shared between
 * civ.craft and the caller.
 */
#include "civ/rules/launches/launches.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"

namespace {

constexpr double STAR_BASE_CREW = 8;
constexpr double ORBITAL_SHARE = 0.35;  // of the fuel's delta-v, from a station
constexpr double FUEL_PER_DV = 6;

}  // namespace

// A negative tech means the kind needs no research.
bool Launches::known(const Civ& civ, int kind) {
  const int tech = Civ::KIND_TECH[size_t(kind)];
  return tech < 0 || civ.has(tech);
}

// The order of the tests decides which reason is told: a stranded system blocks even a finished
// site, and a site under way reports its progress before the player is asked to open one.
std::string Launches::siteBlock(Civ& civ, int sys, int kind) {
  if (Strand::stranded(civ, sys))
    return "Stranded: out of fuel · nothing launches or is built here until water arrives";
  if (Sites::ready(civ, sys, kind)) return {};
  if (const Sites::Site* site = Sites::at(civ, sys, kind)) return Sites::status(civ, *site);
  return std::string(Civ::KIND_NAMES[size_t(kind)]) +
         "s are built at a construction site first · tap Build site";
}

double Launches::fuel(const Civ& civ, int kind, bool surface, double dv) {
  // A start that takes a delta-v of 10 counts in full from a world, but as 3.5 from a station.
  return civ.launchFuel(kind, surface, surface ? dv : ORBITAL_SHARE * dv);
}

Launches::Launched Launches::launch(Civ& civ, const Order& o) {
  // The tech can be used as an index here because known fails only when it is not negative.
  if (!known(civ, o.kind))
    return {refused("Research " + std::string(Civ::TECHS[size_t(Civ::KIND_TECH[size_t(o.kind)])].name) +
                    " first")};
  const Civ::Cost cost = civ.kindCost(o.kind);
  const double fuel = Launches::fuel(civ, o.kind, o.surface, o.dv);
  if (!civ.afford(cost, fuel)) return {refused(civ.missing(cost, fuel))};
  if (o.kind == Civ::ASCENSION_GATE)
    if (std::string why = civ.gateBlock(o.sys); !why.empty()) return {refused(std::move(why))};

  if (Sites::isSiteKind(o.kind)) {
    if (std::string why = siteBlock(civ, o.sys, o.kind); !why.empty()) return {refused(std::move(why))};
    // An empty siteBlock means a ready site exists, so the pointer can be followed. The id is
    // copied first, as the erase below would leave the pointer dangling.
    const int used = Sites::ready(civ, o.sys, o.kind)->id;
    std::erase_if(civ.sites, [used](const Sites::Site& s) { return s.id == used; });
    Sites::order(civ);
  } else {
    // Only kinds without a site pay materials here; for the others the finished site is used up
    // instead.
    const Civ::Mats mats = civ.kindMats(o.kind);
    if (!civ.affordMats(o.sys, mats)) return {refused(civ.needMats(o.sys, mats))};
    civ.payMats(o.sys, mats);
  }
  // Paid last, after the final point where the launch can be refused.
  civ.pay(cost, fuel);

  const auto craft = std::make_shared<CraftRec>();
  craft->sys = o.sys;
  craft->kind = o.kind;
  craft->name = civ.newCraftName(o.kind);
  // The craft starts with its kind's full delta-v; what the start took is paid as fuel instead.
  craft->dv = civ.craftDv(o.kind);
  if (o.kind == Civ::STAR_BASE) craft->crew = STAR_BASE_CREW;
  craft->destName = o.destination;
  civ.craft.push_back(craft);
  return {
      {Outcome::LAUNCHED, craft->name + " launched from " + o.site + " · " + Civ::fmt(fuel) + " fuel burned"},
      craft};
}

Outcome Launches::openSite(Civ& civ, int sys, int kind) {
  // The home system is exempt from the need for a hub.
  if (!Supply::hub(civ, sys) && sys != civ.homeSys)
    return refused("A construction site needs a spaceport in this system");
  return Sites::start(civ, sys, kind);
}

Outcome Launches::refuel(Civ& civ, CraftRec& craft) {
  if (!civ.linkedSystems().contains(craft.sys) || !civ.hasPort(craft.sys))
    return refused("Refuelling needs a spaceport in a linked system");
  // Only the gap to full tanks is paid for. A gap of 2.5 costs 6 * 2.5 = 15 fuel, and fractions
  // round up, so even the smallest refill costs 1.
  const double missing = civ.craftDv(craft.kind) - craft.dv;
  if (missing < 0.01) return refused("Tanks are full");
  const double fuel = std::ceil(FUEL_PER_DV * missing);
  if (civ.res[Civ::VOLATILES] < fuel) return refused("Need " + Civ::fmt(fuel) + " fuel");
  civ.res[Civ::VOLATILES] -= fuel;
  craft.dv += missing;
  return {Outcome::DONE, "Refuelled " + craft.name + " · " + Civ::fmt(fuel) + " fuel"};
}

Outcome Launches::scrap(Civ& civ, const std::shared_ptr<CraftRec>& craft) {
  // Compares pointers, not contents. If the craft is no longer listed, nothing is erased and the
  // refusal carries no text.
  if (!std::erase(civ.craft, craft)) return refused({});
  return {Outcome::DONE, craft->name + " was decommissioned"};
}

Outcome Launches::payWormhole(Civ& civ, const CraftRec& craft, int to) {
  // Both mouths charge, so tolls of 30 and 20 cost 50. A closed wormhole is reported ahead of a
  // lack of credits, and having exactly the toll is enough.
  const double toll = Chokes::mouthToll(civ, craft.sys) + Chokes::mouthToll(civ, to);
  std::string why = Chokes::wormBlock(civ, craft.sys, to);
  if (why.empty() && toll > civ.res[Civ::CREDITS])
    why = "The wormhole toll is " + whole(toll) + " credits: not enough credits";
  if (!why.empty()) return refused(craft.name + " was turned back: " + why);
  // A free passage succeeds without a message.
  if (toll <= 0) return {Outcome::DONE};
  civ.res[Civ::CREDITS] -= toll;
  return {Outcome::DONE, craft.name + " paid a toll of " + whole(toll) + " credits at the wormhole port"};
}

double Launches::handReward(const Civ& civ, int sys, std::string_view world, bool clean) {
  const bool homeMoon = sys == civ.homeSys && civ.worlds->parentOf(sys, world) == civ.homeWorld;
  // The reward is cut to the room left, so it can shrink to nothing; flownByHand then refuses.
  return std::min(civ.flyReward(sys, world, homeMoon, clean), civ.flyRoom());
}

Outcome Launches::flownByHand(Civ& civ, const CraftRec& craft, std::string_view world, bool clean) {
  // A craft with an autopilot destination, or one that is inbound, earns nothing, and the refusal
  // is silent.
  if (!craft.destName.empty() || craft.inbound) return refused({});
  // Worked out before the flight is recorded below, so this flight can't lower its own reward.
  const double reward = handReward(civ, craft.sys, world, clean);
  if (reward <= 0) return refused({});
  const double today = std::floor(civ.day);
  // The first paid flight of a new day restarts the daily sum; flyTotal runs on. Day 12.7 counts
  // as 12, so flights on the same day share one sum.
  if (civ.flyDay != today) civ.flyUsed = 0;
  civ.flyDay = today;
  civ.flyUsed += reward;
  civ.flyTotal += reward;
  civ.res[Civ::SCIENCE] += reward;
  civ.flown[Civ::key(craft.sys, world)] = civ.day;
  civ.visited.insert(craft.sys);
  return {Outcome::DONE, "Flown by hand to " + std::string(world) + ": +" + Civ::fixed(reward, 0) +
                             " science" + (clean ? " · a clean arrival" : "")};
}
