// The fields of every saved record, in order. Peers exchange these lines, too, so the order never changes;
// what is missing at a line's end keeps its default. l is a SaveLine or a LoadLine.
#pragma once

#include "civ/rules/civ.h"
#include "civ/rules/save/save_line.h"
#include "civ/rules/supply/supply.h"

namespace Saved {

// Both are the highest valid index, not the size, because index() takes its upper bound as
// inclusive: a table of 12 names gives 11. Saving ignores the bounds; loading throws Damaged for a
// value outside them.
constexpr int KINDS = int(Civ::KIND_NAMES.size()) - 1, TYPES = int(Civ::TYPE_DEP.size()) - 1;

// The first nine fields must be there, or loading throws Damaged; optional() only changes how
// missing fields are taken and writes nothing.
inline constexpr auto colony = [](auto& l, auto& c) {
  l(c.sys)(c.world).index(c.type, 0, TYPES)(c.moon)(c.pop)(c.active)(c.mineLevel)(c.spaceport)(c.sysName);
  l.optional();
  // Each amount is a field of its own, unlike zones, which share one field between commas. A
  // longer stock would therefore shift farmLevel and all that follows it in lines already written.
  for (auto& amount : c.stock) l(amount);
  l(c.farmLevel)(c.telescope)(c.mass).list(c.zones)(c.reserve)(c.pollution)(c.fedLevel)(c.hungry);
};

inline constexpr auto craft = [](auto& l, auto& c) {
  l(c.sys).index(c.kind, 1, KINDS)(c.name)(c.world)(c.placed);
  // place() reads a NaN back as NaN. A plain number such as dv would keep its default there
  // instead.
  l.place(c.x).place(c.y).place(c.vx).place(c.vy)(c.dv)(c.extraValue);
  l.optional()(c.ref)(c.dormantDays)(c.crew)(c.inbound)(c.launchBody)(c.launchParent)(c.destName);
  l(c.boostDays)(c.boostFactor);
};

inline constexpr auto starship = [](auto& l, auto& s) {
  l(s.from)(s.to)(s.daysLeft)(s.daysTotal)(s.name)(s.toName);
  // A missing kind is still checked: index() tests the value already in the record, so that
  // default must itself lie between 1 and KINDS.
  l.optional().index(s.kind, 1, KINDS)(s.crew)(s.hazard)(s.hzMode);
};

inline constexpr auto freight = [](auto& l, auto& f) { l(f.fromSys)(f.toSys)(f.jumps); };

inline constexpr auto operation = [](auto& l, auto& o) { l(o.sys)(o.world)(o.kind)(o.level)(o.repairDays); };

inline constexpr auto modifier = [](auto& l, auto& m) {
  l(m.sys).index(m.res, 0, Civ::SCIENCE)(m.factor)(m.days).optional()(m.text);
};

inline constexpr auto rig = [](auto& l, auto& r) { l(r.name)(r.sys)(r.kind)(r.age).optional()(r.mag); };

// The decimals matter only when writing; loading reads an ordinary number and ignores them.
inline constexpr auto slug = [](auto& l, auto& s) {
  l(s.sys).fixed(s.hitChance, 4).fixed(s.arriveDay, 3)(s.target)(s.name);
};

inline constexpr auto tug = [](auto& l, auto& t) {
  l(t.sys)
      .index(t.mode, 0, 2)
      .fixed(t.burnLeft, 3)
      .fixed(t.burnDays, 3)(t.running)(t.body)
      .optional()(t.host);
};

inline constexpr auto encounter = [](auto& l, auto& e) {
  l(e.sys)(e.other)(e.daysLeft)(e.length).optional()(e.outcome);
};

inline constexpr auto trader = [](auto& l, auto& t) {
  l(t.ship)(t.captain)(t.at)(t.from)(t.to)(t.travelLeft)(t.travelDays)(t.stayLeft);
  // The names share one field, split at '|', so a '|' within a name is saved as a space. A list
  // shorter than its array leaves the remaining entries as they were.
  l.list(t.cargoOrigin).list(t.cargoRes).names(t.cargoName);
  // Here -1 is valid as well as every index up to SCIENCE.
  l.index(t.bargain, -1, Civ::SCIENCE).index(t.wanted, -1, Civ::SCIENCE).list(t.stock).list(t.room);
  l(t.state)(t.dockWorld).optional()(t.pitch)(t.seed);
};

inline constexpr auto rival = [](auto& l, auto& r) {
  l(r.id)(r.name)(r.polity)(r.species)(r.color)(r.capitalSys)(r.capitalWorld)(r.techLevel)(r.mood)(r.met);
  l(r.expandDays)(r.eliminated);
  // Exactly 20 fields follow before optional(), and proposals is the 21st. With 19 left, none of
  // them is read and all keep their defaults; when saving, group() is true, so everything is
  // written. A field added among them changes this number.
  if (!l.group(20)) return;
  l(r.trust)(r.trade)(r.cohabit)(r.leaseSys)(r.leaseWorld)(r.leaseRent)(r.rentSys)(r.rentWorld)(r.rentIncome);
  l(r.chartsShared)(r.institute)(r.giftCooldown)(r.emigrationCooldown)(r.borderCount);
  l.index(r.proposalKind, 0, 8)(r.proposalSys)(r.proposalWorld)(r.proposalValue)(r.proposalDays);
  l(r.nextProposalDays).optional()(r.proposals);
};

inline constexpr auto rivalWar = [](auto& l, auto& r) {
  l(r.atWar)(r.playerStarted)(r.defending)(r.frontSys)(r.frontWorld)(r.siege)(r.warStrength)(r.weariness);
  l(r.truceDays)(r.warDays);
  // The nine run from warCause to aid; lentShips may be missing even when they are there.
  if (!l.group(9)) return;
  l.index(r.warCause, 0, 6)(r.warGoal)(r.warTaken)(r.brokeTreatyDays)(r.attackedDays)(r.claims);
  l.index(r.stance, -2, 2)(r.tradeFreeze)(r.aid).optional()(r.lentShips);
};

inline constexpr auto rivalBlockade = [](auto& l, auto& r) {
  l.fixed(r.blockadeGrievance, 3).optional()(r.blockadeNoted);
  // optional() already tolerates missing fields, but would let half of these load. The group takes
  // all four or none.
  if (l.group(4)) l(r.passage).fixed(r.passageDays, 3).fixed(r.passageGrant, 3).fixed(r.blockadeDays, 3);
};

inline constexpr auto rivalColony = [](auto& l, auto& c) {
  l(c.rival)(c.sys)(c.world).index(c.type, 0, TYPES)(c.moon)(c.mass)(c.pop)(c.cap);
  if (l.group(3)) l(c.unsuppliedDays)(c.supplyDays)(c.cycleDays);
};

// Eleven fields are required, up to mass. Then hull and weapon come as a pair, and drive may still
// be missing after them.
inline constexpr auto rivalShip = [](auto& l, auto& s) {
  l(s.id)(s.rival).index(s.kind, 0, 2)(s.at)(s.next)(s.hopDays)(s.to)(s.world).index(s.type, 0,
                                                                                     TYPES)(s.moon);
  l(s.mass);
  if (l.group(2))
    l.index(s.hull, -1, 3).index(s.weapon, -1, 3).optional().index(s.drive, -1, Drive::KICK_AND_ION);
};

// With optional() first, a line holding nothing but its key loads as a dock of defaults.
inline constexpr auto dock = [](auto& l, auto& d) { l.optional()(d.system)(d.body)(d.orbital)(d.level); };

inline constexpr auto vessel = [](auto& l, auto& v) {
  l.optional()(v.name).index(v.kind, 0, 3)(v.home)(v.homeBody)(v.target).index(v.state, 0,
                                                                               3)(v.timer)(v.legDays);
  l(v.cargo)(v.runs);
  // group() counts what is left on the whole line, not which fields they are. The groups must
  // therefore stay in this order, with anything new after rerouted.
  if (l.group(3)) l(v.convoy)(v.group)(v.damaged);
  if (l.group(2)) l.index(v.drive, Drive::AUTOMATIC, Drive::KICK_AND_ION)(v.driveUsed)(v.hull);
  if (l.group(2)) l(v.weapon)(v.refitDays);
  l(v.rerouted);
};

inline constexpr auto design = [](auto& l, auto& d) { l(d.name)(d.kind)(d.hull)(d.weapon)(d.drive); };

inline constexpr auto frontDelivery = [](auto& l, auto& d) { l.optional()(d.day)(d.group)(d.system); };

inline constexpr auto load = [](auto& l, auto& s) {
  l.optional()(s.id)(s.from)(s.to).index(s.material, 0,
                                         Civ::HELIUM_3)(s.hops)(s.amount)(s.daysLeft)(s.tripDays);
  // Dispatch adds up the loads under way by requestId, so this link keeps goods from being sent
  // twice: a request for 100 with 60 on its way still wants 40.
  l(s.requestId)(s.rushed);
  // The event loads whole or not at all. moveLoads sets it off while eventDone is false, so a kind
  // read without its eventDone could strike again.
  if (l.group(5))
    l.index(s.eventKind, Supply::Load::NONE,
            Supply::Load::PIRATES)(s.eventAt)(s.eventSize)(s.eventSystem)(s.eventDone);
  // The range starts at 0 because Dispatch sends a load only on a drive already picked, and gives
  // up when the pick is negative.
  l.index(s.drive, 0, Drive::KICK_AND_ION);
};

// Status isn't saved: Dispatch::serve sets it anew for each request it handles. A negative source
// lets any system supply it.
inline constexpr auto request = [](auto& l, auto& r) {
  l(r.system)
      .index(r.material, 0, Civ::HELIUM_3)
      .index(r.purpose, 0, Supply::STOCK_LEVEL)(r.source)(r.amount);
  // When target is above 0, the day works out amount again as target less the stock, so the saved
  // amount lasts only until then.
  l(r.raisedDay)(r.target)(r.siteManaged)(r.own);
};

inline constexpr auto raider = [](auto& l, auto& r) {
  l(r.id)(r.at)(r.next)(r.hopDays)(r.target).index(r.state, 0, 2)(r.waitDays)(r.loot);
};

inline constexpr auto pirateBase = [](auto& l, auto& b) {
  l(b.system)(b.health)(b.raidTimer)(b.cooldown)(b.raiderSeq)(b.hoard)(b.raidersSunk)(b.regroupDays)(
      b.stormed);
};

inline constexpr auto strand = [](auto& l, auto& s) {
  l(s.system).index(s.state, 0, 3)(s.strandedDays)(s.tankDays).optional()(s.rescuedDay);
};

inline constexpr auto site = [](auto& l, auto& s) {
  l(s.id)(s.system).index(s.kind, 1, KINDS).list(s.need).list(s.have)(s.openedDay);
};

inline constexpr auto launchPlan = [](auto& l, auto& p) {
  l(p.id)(p.system)(p.site)(p.kind)(p.target)(p.created)(p.day)(p.status).optional()(p.reason);
};

inline constexpr auto reconMission = [](auto& l, auto& m) {
  l(m.key)(m.target)(m.startDay)(m.length)(m.daysLeft)(m.shipStrength)(m.state)(m.color)(m.homeSys)(
      m.chartDay);
  l(m.charts);
};

// holdings comes separately and as auto&&, so that a writer may pass a temporary text, while a
// reader must pass a string that can be filled.
inline constexpr auto reconIntel = [](auto& l, auto& i, auto&& holdings) {
  l(i.key)(i.name)(i.color)(i.homeSys)(i.takenDay)(i.expiresDay)(i.partial)(holdings);
};

// ---- lines of the civilization itself

inline constexpr auto home = [](auto& l, auto& c) {
  l(c.homeSys)(c.homeWorld)(c.day)(c.gateDone)(c.craftSeq)(c.gateProgress);
};
inline constexpr auto arms = [](auto& l, auto& c) {
  l.fixed(c.infamy, 3).fixed(c.armsCooldown, 3)(c.atrocities);
};
inline constexpr auto hunger = [](auto& l, auto& c) {
  l.fixed(c.fed, 4).fixed(c.unrest, 4)(c.shortage)(c.shortageSeen);
};
inline constexpr auto war = [](auto& l, auto& c) {
  l.fixed(c.warFleet, 4)
      .fixed(c.warWeariness, 4)(c.worldsTaken)(c.worldsLost)
      .optional()
      .fixed(c.fleetPower, 4);
};
inline constexpr auto crowd = [](auto& l, auto& c) {
  l.fixed(c.crowdStrain, 4)(c.overcrowded).fixed(c.resettled, 3).optional()(c.moveNoticed);
};
inline constexpr auto scope = [](auto& l, auto& c) { l(c.scopeAimed)(c.scopeAngle); };
inline constexpr auto flights = [](auto& l, auto& c) { l(c.flyDay)(c.flyUsed)(c.flyTotal); };
// Dispatch::send numbers each new load with ++loadSeq. Were the counter lost, new loads could take
// the ids of those still under way.
inline constexpr auto supplyTotals = [](auto& l, auto& c) {
  l.optional()(c.loadSeq)(c.supplyDelivered)(c.supplyLost);
};

}  // namespace Saved
