/*
 * Decides whether a payload may go to a world, charges for it when it leaves and applies its
 * effect when it comes down. The two halves are separate calls: drop checks and pays, and land
 * later changes the colony or creates it. drop doesn't reserve the world, so its state may differ
 * by the time land runs. That is why land raises levels instead of setting them, and gives a
 * second telescope base its price back.
 */
#include "civ/rules/launches/payloads.h"

#include <algorithm>
#include <string_view>

#include "civ/rules/civ.h"
#include "civ/rules/supply/strand.h"

namespace {

std::string nameOf(int payload) { return std::string(Civ::PAYLOAD_NAMES[size_t(payload)]); }

// What the system lacks can come from home, for a first settlement and its port.
std::string missingMats(Civ& civ, int sys, int payload) {
  if (!civ.portFromHome(sys, payload)) return civ.needMats(sys, civ.dropMats(sys, payload));
  // A stranded system is told what it lacks itself, and home isn't brought into it.
  if (Strand::stranded(civ, sys)) return civ.missingMats(sys, civ.dropMats(sys, payload));
  // The shortage is looked up for the home system, so the text says "in this system" about home.
  // The loop below rewords that for a player who is looking at the target system.
  std::string text = civ.missingMats(civ.homeSys, civ.dropSplit(sys, payload).home);
  constexpr std::string_view HERE = "in this system";
  // Each pass removes one occurrence and searches on from the same place. The replacement doesn't
  // contain the phrase, so the loop ends.
  for (size_t at = 0; (at = text.find(HERE, at)) != text.npos;) text.replace(at, HERE.size(), "at home");
  return text + " · " + (payload == Civ::SETTLEMENT_POD ? "a colonizing package" : "a first spaceport") +
         " takes what this system lacks from your home stockpile";
}

// land sets the telescope flag before it calls this, so the new base is already on its colony when
// the arrays are looked up.
std::string arrayNote(const Civ& civ, int sys) {
  const auto arrays = civ.observatories();
  const auto at = arrays.find(sys);
  if (at == arrays.end()) return " · add one on another planet's moon to form an array";
  return " · the array spans " + std::to_string(at->second) + " planets and can see across the galaxy";
}

// The second of two that flew at the same time.
Outcome refund(Civ& civ, const Payloads::Ground& on, int payload) {
  // Goes back through pay with the sign turned: a cost of 50 is paid as -50.
  Civ::Cost back = civ.payloadCost(payload);
  for (double& amount : back) amount = -amount;
  civ.pay(back);
  const Civ::Mats mats = civ.payloadMats(payload);
  // The materials go to the stock of the system where the payload came down.
  for (size_t m = 0; m < mats.size(); ++m) civ.addMat(on.sys, int(m), mats[m]);
  return refused(nameOf(payload) + " refunded: " + on.world + " already has one");
}

}  // namespace

// The first reason found wins: stars, then natives who don't share, then the rules of the payload
// itself.
std::string Payloads::block(const Civ& civ, const Ground& to, int payload) {
  if (to.star) return "Can't land on a star";
  if (const RCol* natives = civ.rivalAt(to.sys, to.world); natives && !civ.mayShare(*natives)) {
    const Rival* r = civ.rival(natives->rival);
    return "The " + (r ? r->name : std::string("natives")) + " live here";
  }
  const Colony* colony = civ.colony(to.sys, to.world);
  // Small bodies don't count as solid here, whatever their type.
  const bool solid = Civ::solid(to.type) && !to.small;
  switch (payload) {
    case Civ::TELESCOPE_BASE:
      if (!to.moon || !solid) return "Moons only";
      return colony && colony->telescope ? "Already has one" : "";
    case Civ::SETTLEMENT_POD:
      // Only settled colonies refuse. An outpost with just a mine or a telescope has a record too,
      // but isn't active and can still take settlers.
      if (colony && colony->active) return "Already settled";
      if (std::string why = civ.settleBlock(to.sys, to.world); !why.empty()) return why;
      if (civ.canSettle(to.type) || Civ::habitable(to.type)) return {};
      // A solid world only waits for a technology, so the text names it. A gas world can't be
      // settled at all.
      return Civ::solid(to.type)
                 ? "Needs " + std::string(Civ::techName(civ.species, Civ::TECHS[Tech::HABITAT_DOMES]))
                 : "Can't settle a gas world";
    case Civ::SPACEPORT:
      if (!colony) return "Needs a colony first";
      return colony->spaceport ? "Already has a spaceport" : "";
    default:
      if (!solid) return "Gas worlds need a Gas Harvester";
      return colony && colony->mineLevel > 0 ? "Already mined" : "";
  }
}

// All refusals come before the first payment, so a refused drop costs nothing.
Outcome Payloads::drop(Civ& civ, const Ground& to, int payload) {
  if (std::string why = block(civ, to, payload); !why.empty()) return refused(why);
  const Civ::Cost cost = civ.dropCost(to.sys, payload);
  if (!civ.afford(cost)) return refused(civ.missing(cost));
  if (!civ.affordDrop(to.sys, payload)) return refused(missingMats(civ, to.sys, payload));
  // Worked out before either stockpile is touched, so that both payments follow the same division.
  const Civ::Split mats = civ.dropSplit(to.sys, payload);
  civ.pay(cost);
  civ.payMats(to.sys, mats.there);
  civ.payMats(civ.homeSys, mats.home);
  return {Outcome::DROPPED, nameOf(payload) + (civ.colonyPackage(to.sys, payload) ? " and spaceport" : "") +
                                " dropping to " + to.world};
}

// Doesn't ask block again: the payload is already paid for and on its way. withPort matters only
// to a settlement pod.
Outcome Payloads::land(Civ& civ, const Ground& on, int payload, bool withPort) {
  Colony* colony = civ.colony(on.sys, on.world);
  // A new record has no telescope, so the refund below can't leave an empty colony behind.
  if (!colony) {
    colony = &civ.colonies.emplace_back();
    colony->sys = on.sys;
    colony->world = on.world;
    colony->type = on.type;
    colony->moon = on.moon;
    colony->sysName = civ.systemName(on.sys);
  }
  std::string text;
  switch (payload) {
    case Civ::MINING_RIG:
      // A rig never lowers a mine: level 0 becomes 1, level 3 stays 3. Population and farms below
      // follow the same rule.
      colony->mineLevel = std::max(colony->mineLevel, 1);
      text = "Mining colony established on " + on.world;
      break;
    case Civ::SETTLEMENT_POD:
      colony->active = true;
      colony->pop = std::max(colony->pop, civ.settlers());
      if (on.type == World::BIO) colony->farmLevel = std::max(colony->farmLevel, 1);
      // Or-ed in, so that settlers who come without a port don't close one that is already there.
      colony->spaceport |= withPort;
      text = "Settlers landed on " + on.world + "!" +
             (withPort ? " Their spaceport is open: supply lines can reach " + colony->sysName : "");
      break;
    case Civ::SPACEPORT:
      colony->spaceport = true;
      text = "Spaceport operational on " + on.world + " · launches possible from here";
      break;
    case Civ::TELESCOPE_BASE:
      if (colony->telescope) return refund(civ, on, payload);
      colony->telescope = true;
      text = "Telescope base operational on " + on.world + arrayNote(civ, on.sys);
      break;
    default: break;
  }
  // Comes last because the goals read the colony's new levels and flags. A refund returns earlier
  // and skips both calls.
  civ.doneKeys.insert(Civ::key(on.sys, on.world));
  civ.checkGoals();
  return {Outcome::LANDED, std::move(text)};
}
