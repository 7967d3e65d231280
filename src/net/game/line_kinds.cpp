#include "net/game/line_kinds.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "civ/rules/civ.h"

namespace {

template <auto... members>
void all(Civ& to, Civ& from) {
  ((to.*members = std::move(from.*members)), ...);
}

template <auto... members>
constexpr auto by = [](const auto& record) { return std::tie(record.*members...); };

// Records that stay where they are in memory, with the values that no save holds.
template <auto list, auto key, auto... unsaved>
void records(Civ& to, Civ& from) {
  auto &old = to.*list, &fresh = from.*list;
  std::map<decltype(key(old[0])), decltype(&old[0])> known;
  for (auto& record : old) known.emplace(key(record), &record);
  for (auto& record : fresh)
    if (const auto same = known.find(key(record)); same != known.end())
      ((record.*unsaved = same->second->*unsaved), ...);
  old.resize(fresh.size());
  std::ranges::move(fresh, old.begin());
}

constexpr auto colonies =
    records<&Civ::colonies, by<&Colony::sys, &Colony::world>, &Colony::fedLevel, &Colony::connected,
            &Colony::hungry, &Colony::foodLimited, &Colony::hasWater, &Colony::waterChecked, &Colony::out,
            &Colony::cap, &Colony::rivalPop>;
constexpr auto vessels = records<&Civ::vessels, by<&Vessel::name>, &Vessel::hold>;
constexpr auto requests =
    records<&Civ::supplyReqs,
            by<&Supply::Req::system, &Supply::Req::material, &Supply::Req::purpose, &Supply::Req::source>,
            &Supply::Req::status>;
constexpr auto freight =
    records<&Civ::freight, by<&Freight::fromSys, &Freight::toSys, &Freight::jumps>, &Freight::cut>;
constexpr auto operations = records<&Civ::worldOps, by<&WorldOp::sys, &WorldOp::kind, &WorldOp::world>,
                                    &WorldOp::out, &WorldOp::running, &WorldOp::status>;
constexpr auto rivals =
    records<&Civ::rivals, by<&Rival::id>, &Rival::swarmCount, &Rival::swarmCounted, &Rival::cutByPlayer>;
constexpr auto traders = records<&Civ::traders, by<&Trader::ship>>;

// Views keep weak links to craft.
void craft(Civ& to, Civ& from) {
  std::map<std::string, Civ::CraftPtr> known;
  for (const Civ::CraftPtr& c : to.craft) known.emplace(c->name, c);
  for (Civ::CraftPtr& c : from.craft) {
    const auto same = known.find(c->name);
    if (same == known.end()) continue;
    CraftRec &fresh = *c, &old = *same->second;
    fresh.live = old.live;
    fresh.boostDays = old.boostDays;
    fresh.boostFactor = old.boostFactor;
    fresh.refusedAt = old.refusedAt;
    fresh.viaWormhole = old.viaWormhole;
    fresh.wormCooldown = old.wormCooldown;
    fresh.courseCheckFrame = old.courseCheckFrame;
    old = std::move(fresh);
    c = same->second;
    known.erase(same);  // a second one of that name is another craft
  }
  to.craft = std::move(from.craft);
}

void home(Civ& to, Civ& from) {
  all<&Civ::homeSys, &Civ::homeWorld, &Civ::day, &Civ::gateProgress>(to, from);
  to.gateDone |= from.gateDone;
  to.craftSeq = std::max(to.craftSeq, from.craftSeq);
}

void technologies(Civ& to, Civ& from) {
  all<&Civ::researched>(to, from);
  to.refreshMods();
}

constexpr auto plans = all<&Civ::launchSeq, &Civ::launchPlans>;
constexpr auto charts = all<&Civ::fog, &Civ::seen>;

using enum LineKind::Merge;

constexpr LineKind KINDS[]{
    {"home", HOST, "s", home},
    {"species", HOST, "", all<&Civ::species>},
    {"civname", FIELDS, "*", all<&Civ::civName>},
    {"res", AMOUNTS, "", all<&Civ::res>},
    {"price", FIELDS, "xxxxxx", all<&Civ::price>},
    {"tech", ENTRIES, "", technologies},
    {"slots", SLOTS, "", all<&Civ::slotTech, &Civ::slotLeft>},
    {"doctrine", FIELDS, "", all<&Civ::doctrineCooldown, &Civ::doctrine>},
    {"arms", FIELDS, "+.+", all<&Civ::infamy, &Civ::armsCooldown, &Civ::atrocities>},
    {"gate", VALUES, "Sp", all<&Civ::gatePolicy>},
    {"anom", VALUES, "S.", all<&Civ::anomalyDays>},
    {"toll", HOST, "", all<&Civ::tollIncome, &Civ::tollCost, &Civ::cutOffCount, &Civ::cutOff>},
    {"slug", FIELDS, "SKKKK", all<&Civ::slugs>},
    {"tug", FIELDS, "S....K.", all<&Civ::tugs>},
    {"tut", FIELDS, "", all<&Civ::tutorialStep>},
    {"hunger", FIELDS, "", all<&Civ::fed, &Civ::unrest, &Civ::shortage, &Civ::shortageSeen>},
    {"war", HOST, "",
     all<&Civ::warFleet, &Civ::warWeariness, &Civ::worldsTaken, &Civ::worldsLost, &Civ::fleetPower>},
    {"crowd", HOST, "", all<&Civ::crowdStrain, &Civ::overcrowded, &Civ::resettled, &Civ::moveNoticed>},
    {"goals", ENTRIES, "", all<&Civ::goalFlags>},
    {"col", FIELDS, "SK..+.+..+++++++.hhhh", colonies},
    {"ocol", FIELDS, "SK..+.+..+++++++.hhhh", all<&Civ::brokenAway>},
    {"craft", FIELDS, "g.Nffffff+.fh+ffff", craft},
    {"launchseq", HOST, "", plans},
    {"launchplan", HOST, "Ks", plans},
    {"ship", FIELDS, "ss..N", all<&Civ::starships>},
    {"dock", FIELDS, "SK.5", all<&Civ::docks>},
    {"vessel", FIELDS, "N.s.s", vessels},
    {"vseq", FIELDS, "^", all<&Civ::vesselSeq>},
    {"vhull", FIELDS, "", all<&Civ::vHull>},
    {"vweap", FIELDS, "", all<&Civ::vWeapon>},
    {"design", FIELDS, "N.", all<&Civ::designs>},
    {"supply", HOST, "KKK", all<&Civ::frontDeliveries>},
    {"req", VALUES, "Ks..s+", requests},
    {"load", FIELDS, "Kss...+...e..s", all<&Civ::supplyLoads>},
    {"rlog", VALUES, "K.", all<&Civ::routeLog>},
    {"keep", VALUES, "S.", all<&Civ::supplyKeep>},
    {"lseq", FIELDS, "^", all<&Civ::loadSeq, &Civ::supplyDelivered, &Civ::supplyLost>},
    {"pbase", FIELDS, "s+..^++.+", all<&Civ::pirates>},
    {"raider", FIELDS, "Kss.s", all<&Civ::raiders>},
    {"strand", FIELDS, "S.", all<&Civ::strands>},
    {"site", FIELDS, "hSK.+", all<&Civ::sites>},
    {"siteseq", FIELDS, "^", all<&Civ::siteSeq>},
    {"freight", FIELDS, "SSK", freight},
    {"scope", OWN, "", all<&Civ::scopeAimed, &Civ::scopeAngle>},
    {"flown", VALUES, "K^", all<&Civ::flown>},
    {"flyday", FLIGHTS, "", all<&Civ::flyDay, &Civ::flyUsed, &Civ::flyTotal>},
    {"hzc", HOST, "S", all<&Civ::hzCharted>},
    {"hzrig", HOST, "Ks", all<&Civ::hzRigs>},
    {"hzroll", HOST, "*", all<&Civ::hzRoll>},
    {"wop", FIELDS, "SKK3", operations},
    {"study", VALUES, "K.", all<&Civ::studies>},
    {"smod", FIELDS, "SKKKK", all<&Civ::sysMods>},
    {"nova", FIELDS, "S.", all<&Civ::novae>},
    {"collide", FIELDS, "Ss", all<&Civ::collisions>},
    {"trader", FIELDS, "K.sss........++...*", traders},
    {"rivals", HOST, "", all<&Civ::rivalsPlaced>},
    {"rep", FIELDS, "+", all<&Civ::reputation>},
    {"rival", FIELDS, "K...*s..+...+..s..s........s", rivals},
    {"rwar", VALUES, "K...s", rivals},
    {"rcol", FIELDS, ".SK...+", all<&Civ::rivalColonies>},
    {"rshipseq", FIELDS, "^", all<&Civ::rivalShipSeq>},
    {"rship", FIELDS, "K..ss.s", all<&Civ::rivalShips>},
    {"rmega", VALUES, "K.", rivals},
    {"rblock", VALUES, "K.", rivals},
    {"rmis", FIELDS, "K......*s", all<&Civ::reconMissions>},
    {"rintel", FIELDS, "K.*s", all<&Civ::reconIntel>},
    {"rcool", VALUES, "K.", all<&Civ::reconCooldowns>},
    {"mstock", AMOUNTS, "S", all<&Civ::matStock>},
    {"mdelta", AMOUNTS, "S", nullptr},  // between players only: what changed of an "mstock"
    {"mined", VALUES, "K.", all<&Civ::mined>},
    {"surv", FIELDS, "K", all<&Civ::doneKeys>},
    {"visit", ENTRIES, "s", all<&Civ::visited>},
    {"fog", HOST, "", charts},
    {"seen", ENTRIES, "s", charts},
};

constexpr LineKind UNKNOWN{"", HOST, "", nullptr};

}  // namespace

const LineKind& LineKind::of(std::string_view line) {
  static const auto BY_WORD = [] {
    std::unordered_map<std::string_view, const LineKind*> map;
    for (const LineKind& kind : KINDS) map[kind.word] = &kind;
    return map;
  }();
  const auto at = BY_WORD.find(line.substr(0, line.find('\t')));
  return at == BY_WORD.end() ? UNKNOWN : *at->second;
}
