/*
 * Tells for each word that a line can begin with how it is merged, what guests may do to it, what
 * its fields hold, and which function carries its members from one Civ to another. LineKind::of
 * finds the row by the word. The functions take from a fresh Civ and leave it spent, while values
 * that no save holds are brought over from the old one. Kinds whose members belong together share
 * one function.
 */
#include "net/game/line_kinds.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "civ/rules/civ.h"

namespace {

// Moves the members one after the other. Running it again with the same from would bring over only
// what the first move left there.
template <auto... members>
void all(Civ& to, Civ& from) {
  ((to.*members = std::move(from.*members)), ...);
}

// Makes a tuple of references, not of copies. It compares by value, but is good only while the
// record it came from is alive and unchanged.
template <auto... members>
constexpr auto by = [](const auto& record) { return std::tie(record.*members...); };

// Records that stay where they are in memory, with the values that no save holds.
template <auto list, auto key, auto... unsaved>
void records(Civ& to, Civ& from) {
  // Here old is what the civilization holds now, and fresh what was read from the merged lines.
  auto &old = to.*list, &fresh = from.*list;
  // The keys refer to fields inside the old records. So the unsaved values must be copied into
  // fresh before old is resized or overwritten; afterwards this map must not be used.
  std::map<decltype(key(old[0])), decltype(&old[0])> known;
  for (auto& record : old) known.emplace(key(record), &record);
  // A record without an old one of the same key keeps the values it was read with. If several old
  // ones share a key, the first counts.
  for (auto& record : fresh)
    if (const auto same = known.find(key(record)); same != known.end())
      ((record.*unsaved = same->second->*unsaved), ...);
  // Records are assigned into the existing places by position, not by key. If the first of three
  // is removed, the first place then holds what was the second.
  old.resize(fresh.size());
  std::ranges::move(fresh, old.begin());
}

// The first list names a colony by its system and world; the members after it aren't saved, and
// would be lost at each merge if they were left out here. A new unsaved member of Colony belongs
// in this list.
constexpr auto colonies =
    records<&Civ::colonies, by<&Colony::sys, &Colony::world>, &Colony::connected, &Colony::foodLimited,
            &Colony::hasWater, &Colony::waterChecked, &Colony::out, &Colony::cap, &Colony::rivalPop>;
// A new order may free a ship from what holds it.
constexpr auto vessels =
    records<&Civ::vessels, by<&Vessel::name, &Vessel::target, &Vessel::drive, &Vessel::convoy>,
            &Vessel::hold>;
// The source is part of the key, so a request that turns to another source starts without the old
// status.
constexpr auto requests =
    records<&Civ::supplyReqs,
            by<&Supply::Req::system, &Supply::Req::material, &Supply::Req::purpose, &Supply::Req::source>,
            &Supply::Req::status>;
// With jumps in the key, a line whose number of jumps changes doesn't keep its old cut.
constexpr auto freight =
    records<&Civ::freight, by<&Freight::fromSys, &Freight::toSys, &Freight::jumps>, &Freight::cut>;
constexpr auto operations = records<&Civ::worldOps, by<&WorldOp::sys, &WorldOp::kind, &WorldOp::world>,
                                    &WorldOp::out, &WorldOp::running, &WorldOp::status>;
// Shared by "rival", "rwar", "rmega" and "rblock", which all tell of parts of the same Rival
// records.
constexpr auto rivals =
    records<&Civ::rivals, by<&Rival::id>, &Rival::swarmCount, &Rival::swarmCounted, &Rival::cutByPlayer>;
// There is nothing unsaved to carry over; what this gains over a plain move is that the traders
// keep their places in memory.
constexpr auto traders = records<&Civ::traders, by<&Trader::ship>>;

// Views keep weak links to craft.
void craft(Civ& to, Civ& from) {
  // Holds the old pointers until the end, so an old craft is still there when its fresh record is
  // looked at.
  std::map<std::string, Civ::CraftPtr> known;
  for (const Civ::CraftPtr& c : to.craft) known.emplace(c->name, c);
  for (Civ::CraftPtr& c : from.craft) {
    const auto same = known.find(c->name);
    // A craft with a new name stays the object that came with from.
    if (same == known.end()) continue;
    CraftRec &fresh = *c, &old = *same->second;
    // These must be saved into fresh first, since the assignment below overwrites the whole old
    // record.
    fresh.live = old.live;
    fresh.refusedAt = old.refusedAt;
    fresh.viaWormhole = old.viaWormhole;
    fresh.wormCooldown = old.wormCooldown;
    fresh.courseCheckFrame = old.courseCheckFrame;
    old = std::move(fresh);
    // The list now points to the old object with the new contents, so weak links to it still work.
    // Craft that from no longer names are let go when the list is replaced.
    c = same->second;
    known.erase(same);  // a second one of that name is another craft
  }
  to.craft = std::move(from.craft);
}

void home(Civ& to, Civ& from) {
  all<&Civ::homeSys, &Civ::homeWorld, &Civ::day, &Civ::gateProgress>(to, from);
  // Once done, the gate stays done, whatever from says.
  to.gateDone |= from.gateDone;
  // The counter only rises: with 12 here and 9 in from it stays 12, so numbers that were already
  // given out aren't used again.
  to.craftSeq = std::max(to.craftSeq, from.craftSeq);
}

void technologies(Civ& to, Civ& from) {
  all<&Civ::researched>(to, from);
  // Must follow the move, so that it works with the new technologies.
  to.refreshMods();
}

constexpr auto plans = all<&Civ::launchSeq, &Civ::launchPlans>;
constexpr auto charts = all<&Civ::fog, &Civ::seen>;

using enum LineKind::Merge;
using enum LineKind::Guests;

// The first letter of a pattern is for the field after the word: in "col", S stands for the system
// and K for the world. The stocks in "res" give guests NOTHING because their changes come as
// differences that applyAtHost adds. If a guest spends 20 while the host's stock grows from 50 to
// 60, 40 remain, and neither change is lost.
constexpr LineKind KINDS[]{
    {"home", HOST, NOTHING, "s", home},
    {"species", HOST, NOTHING, "", all<&Civ::species>},
    {"civname", FIELDS, CHANGE, "*", all<&Civ::civName>},
    {"res", AMOUNTS, NOTHING, "", all<&Civ::res>},
    {"price", FIELDS, CHANGE, "xxxxxx", all<&Civ::price>},
    {"tech", ENTRIES, CHANGE, "", technologies},
    {"slots", SLOTS, CHANGE, "", all<&Civ::slotTech, &Civ::slotLeft>},
    {"doctrine", FIELDS, CHANGE, "", all<&Civ::doctrineCooldown, &Civ::doctrine>},
    {"arms", HOST, NOTHING, "+.+", all<&Civ::infamy, &Civ::armsCooldown, &Civ::atrocities>},
    {"gate", VALUES, ALL, "Sp", all<&Civ::gatePolicy>},
    {"anom", HOST, NOTHING, "S.", all<&Civ::anomalyDays>},
    {"toll", HOST, NOTHING, "", all<&Civ::tollIncome, &Civ::tollCost, &Civ::cutOffCount, &Civ::cutOff>},
    {"slug", HOST, NOTHING, "SKKKK", all<&Civ::slugs>},
    {"tug", FIELDS, CHANGE | REMOVE, "Sh.hhKh", all<&Civ::tugs>},
    {"tut", FIELDS, CHANGE, "", all<&Civ::tutorialStep>},
    {"hunger", FIELDS, CHANGE, "hhh.", all<&Civ::fed, &Civ::unrest, &Civ::shortage, &Civ::shortageSeen>},
    {"war", FIELDS, CHANGE, "+hhh.",
     all<&Civ::warFleet, &Civ::warWeariness, &Civ::worldsTaken, &Civ::worldsLost, &Civ::fleetPower>},
    {"crowd", HOST, NOTHING, "",
     all<&Civ::crowdStrain, &Civ::overcrowded, &Civ::resettled, &Civ::moveNoticed>},
    {"goals", ENTRIES, CHANGE, "", all<&Civ::goalFlags>},
    {"col", FIELDS, ALL, "SKhh+1l1hhhhhhhl1hhhhhh", colonies},
    {"ocol", HOST, NOTHING, "SK..+.+..+++++++.hhhh", all<&Civ::brokenAway>},
    {"craft", FIELDS, ALL, "g.Nffffff+.fh+ffffhh", craft},
    {"launchseq", HOST, NOTHING, "", plans},
    {"launchplan", FIELDS, ALL, "hSKhKK", plans},
    {"ship", FIELDS, ADD, "ss..N", all<&Civ::starships>},
    {"dock", FIELDS, ADD | CHANGE, "SKh5", all<&Civ::docks>},
    {"vessel", FIELDS, ALL, "N.s.s", vessels},
    {"vseq", FIELDS, CHANGE, "^", all<&Civ::vesselSeq>},
    {"vhull", FIELDS, CHANGE, "", all<&Civ::vHull>},
    {"vweap", FIELDS, CHANGE, "", all<&Civ::vWeapon>},
    {"design", FIELDS, ALL, "N.", all<&Civ::designs>},
    {"supply", HOST, NOTHING, "KKK", all<&Civ::frontDeliveries>},
    {"req", VALUES, ALL, "Ks..s+", requests},
    {"load", FIELDS, CHANGE, "Kss...+...e..s", all<&Civ::supplyLoads>},
    {"rlog", HOST, NOTHING, "K.", all<&Civ::routeLog>},
    {"keep", VALUES, ALL, "S.", all<&Civ::supplyKeep>},
    {"lseq", FIELDS, CHANGE, "^", all<&Civ::loadSeq, &Civ::supplyDelivered, &Civ::supplyLost>},
    {"pbase", FIELDS, CHANGE, "s+..^++.+", all<&Civ::pirates>},
    {"raider", FIELDS, REMOVE, "Kss.s", all<&Civ::raiders>},
    {"strand", HOST, NOTHING, "S.", all<&Civ::strands>},
    {"site", FIELDS, ALL, "hSK.+", all<&Civ::sites>},
    {"siteseq", FIELDS, CHANGE, "^", all<&Civ::siteSeq>},
    {"freight", FIELDS, ALL, "SSK", freight},
    {"scope", OWN, NOTHING, "", all<&Civ::scopeAimed, &Civ::scopeAngle>},
    {"flown", VALUES, ADD | CHANGE, "K^", all<&Civ::flown>},
    {"flyday", FLIGHTS, CHANGE, "", all<&Civ::flyDay, &Civ::flyUsed, &Civ::flyTotal>},
    {"hzc", HOST, NOTHING, "S", all<&Civ::hzCharted>},
    {"hzrig", HOST, NOTHING, "Ks", all<&Civ::hzRigs>},
    {"hzroll", HOST, NOTHING, "*", all<&Civ::hzRoll>},
    {"wop", FIELDS, ADD | CHANGE, "SKK3h", operations},
    {"study", HOST, NOTHING, "K.", all<&Civ::studies>},
    {"smod", HOST, NOTHING, "SKKKK", all<&Civ::sysMods>},
    {"nova", HOST, NOTHING, "S.", all<&Civ::novae>},
    {"collide", HOST, NOTHING, "Ss", all<&Civ::collisions>},
    {"trader", FIELDS, CHANGE, "K.sss........++...*", traders},
    {"merchant", HOST, NOTHING, "", all<&Civ::lastMerchantDay>},
    {"rivals", HOST, NOTHING, "", all<&Civ::rivalsPlaced>},
    {"rep", FIELDS, CHANGE, "+", all<&Civ::reputation>},
    {"rival", FIELDS, CHANGE, "Khhh*Hhh+1hh+..s..s....^^h.s", rivals},
    {"rwar", VALUES, ADD | CHANGE, "K...s", rivals},
    {"rcol", FIELDS, ADD | CHANGE, "hSKhhh+hhhh", all<&Civ::rivalColonies>},
    {"rshipseq", HOST, NOTHING, "^", all<&Civ::rivalShipSeq>},
    {"rship", HOST, NOTHING, "K..ss.s", all<&Civ::rivalShips>},
    {"rmega", HOST, NOTHING, "K.", rivals},
    {"rblock", VALUES, ALL, "K.", rivals},
    {"rmis", FIELDS, ADD, "K......*s", all<&Civ::reconMissions>},
    {"rintel", HOST, NOTHING, "K.*s", all<&Civ::reconIntel>},
    {"rcool", HOST, NOTHING, "K.", all<&Civ::reconCooldowns>},
    {"mstock", AMOUNTS, NOTHING, "S", all<&Civ::matStock>},
    {"mdelta", AMOUNTS, NOTHING, "S", nullptr},  // between players only: what changed of an "mstock"
    {"mined", HOST, NOTHING, "K.", all<&Civ::mined>},
    {"surv", FIELDS, ADD, "K", all<&Civ::doneKeys>},
    {"visit", ENTRIES, ADD | CHANGE, "s", all<&Civ::visited>},
    {"fog", HOST, NOTHING, "", charts},
    {"seen", ENTRIES, ADD | CHANGE, "s", charts},
};

// Stands for a word without a row, so that looking one up doesn't fail. Like "mdelta" it has no
// function, so whoever calls that must check for null first.
constexpr LineKind UNKNOWN{"", HOST, NOTHING, "", nullptr};

}  // namespace

// The result refers to static data and stays valid for the whole run. That lets KeyedLines::Line
// keep a pointer to it, and checkLines count lines by that pointer.
const LineKind& LineKind::of(std::string_view line) {
  // Built at the first call and only read afterwards. Its keys are views of the words in the
  // table, so they need no copies.
  static const auto BY_WORD = [] {
    std::unordered_map<std::string_view, const LineKind*> map;
    for (const LineKind& kind : KINDS) map[kind.word] = &kind;
    return map;
  }();
  // A line without a tab is taken whole as the word, because find then gives npos and substr goes
  // to the end.
  const auto at = BY_WORD.find(line.substr(0, line.find('\t')));
  return at == BY_WORD.end() ? UNKNOWN : *at->second;
}
