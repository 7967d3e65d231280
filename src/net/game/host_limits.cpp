#include "net/game/host_limits.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "civ/rules/doctrine.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/launches/launches.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/routes.h"
#include "civ/rules/supply/freight_line.h"
#include "civ/rules/supply/sites.h"
#include "store/text.h"

namespace {

constexpr double MOST_STOCK = 1e12;  // more than a civilization can earn
constexpr double DAYS_IN_DEBT = 30;  // that it may take to earn what players owe

using Fields = std::vector<std::string_view>;

double numberAt(const Fields& fields, size_t at) {
  double value = 0;
  if (at < fields.size()) readDouble(fields[at], value);
  return value;
}

// Of a line that names a world in the fields from there on.
template <typename World>
World* worldIn(std::vector<World>& worlds, const Fields& fields, size_t at) {
  const int sys = truncInt(numberAt(fields, at));
  const auto found =
      std::ranges::find_if(worlds, [&](const World& w) { return w.sys == sys && w.world == fields[at + 1]; });
  return found == worlds.end() ? nullptr : &*found;
}

// What the sender paid for and doesn't get.
void payBack(Diff& diff, const Civ::Cost& cost, double times = 1) {
  for (size_t r = 0; r < cost.size(); ++r) diff.res[r] += times * cost[r];
}

}  // namespace

// A colony comes and goes with its world alone, and the home stays. Nobody closes freight lines: they go with
// the last colony of a system. Only worlds are surveyed.
HostLimits::HostLimits(Civ& civ, Diff& diff, const Civ::Output& seen)
    : civ(civ),
      diff(diff),
      rivals(civ.rivals),
      pirates(civ.pirates),
      ships(civ.warFleet),
      power(civ.fleetPower) {
  for (size_t r = 0; r < least.size(); ++r) {
    const double earned = std::max(0.0, DAYS_IN_DEBT * civ.prod[r]);
    least[r] = std::min(civ.res[r], -std::clamp(seen[r], 0.0, earned));
  }
  const auto colonyOf = [](const Diff::Change& change) {
    return change.text.starts_with("col\t") ? splitText(change.text, "\t", 4) : Fields();
  };
  std::set<const Colony*> lost;
  std::erase_if(diff.removed, [&](const Diff::Change& gone) {
    const Fields line = colonyOf(gone);
    const Colony* c = line.size() < 3 ? nullptr : worldIn(civ.colonies, line, 1);
    if (!c) return false;
    if (civ.isHome(*c) || !civ.worlds || civ.worlds->exists(c->sys, c->world)) return true;
    lost.insert(c);
    return false;
  });
  std::set<int> left;  // systems
  for (const Colony* c : lost) left.insert(c->sys);
  for (const Colony& c : civ.colonies)
    if (!lost.contains(&c)) left.erase(c.sys);
  std::erase_if(diff.removed, [&](const Diff::Change& gone) {
    if (!gone.text.starts_with("freight\t")) return false;
    const Fields line = splitText(gone.text, "\t");
    return !left.contains(truncInt(numberAt(line, 1))) && !left.contains(truncInt(numberAt(line, 2)));
  });
  std::erase_if(diff.lines, [&](const Diff::Change& change) {
    const Fields line = colonyOf(change);
    if (line.size() < 3 || worldIn(civ.colonies, line, 1)) return false;
    const int sys = truncInt(numberAt(line, 1));
    const bool reached = civ.has(Tech::JUMP_DRIVE) || Havoc::playerIn(civ, sys);
    return !reached || (civ.worlds && !civ.worlds->exists(sys, line[2]));
  });
  std::erase_if(diff.lines, [&](const Diff::Change& change) {
    if (!change.text.starts_with("surv\t")) return false;
    const std::string_view key = splitText(change.text, "\t")[1];
    const Fields world = splitText(key, ":", 2);
    const int sys = truncInt(numberAt(world, 0));
    return world.size() < 2 || key != Civ::key(sys, world[1]) ||
           (civ.worlds && !civ.worlds->exists(sys, world[1]));
  });
  keepWorks();
  keepFreight();
}

// New craft and ships need their technology, and operations, which nobody can give up, the studies that they
// grow from. A recon ship comes home to the fleet: one goes out to a rival, and the next after a pause.
void HostLimits::keepWorks() {
  for (Diff::Change& change : diff.lines) {  // flares alone change what a collector earns
    constexpr size_t BOOST = 19;
    if (!change.text.starts_with("craft\t")) continue;
    const Fields line = splitText(change.text, "\t", BOOST + 1);
    if (line.size() > BOOST) change.text.resize(size_t(line[BOOST].data() - change.text.data()) - 1);
  }
  std::erase_if(diff.lines, [&](const Diff::Change& change) {
    const Fields line = splitText(change.text, "\t");
    const auto kindAt = [&line](size_t at) { return size_t(truncInt(numberAt(line, at))); };
    if (line[0] == "craft")
      return change.before.value_or("").empty() && kindAt(2) < Civ::KIND_TECH.size() &&
             !Launches::known(civ, int(kindAt(2)));
    if (line[0] == "ship") return !civ.has(Tech::JUMP_DRIVE) && !civ.has(Tech::STAR_BASE);
    if (line[0] == "wop")
      return kindAt(3) >= Civ::OP_STUDIES.size() ||
             !civ.opReady(truncInt(numberAt(line, 1)), line[2], int(kindAt(3)));
    return line[0] == "rmis" && (civ.reconCooldowns.contains(std::string(line[1])) ||
                                 std::ranges::none_of(civ.rivals, [&](const Rival& r) {
                                   return !r.eliminated && line[1] == Recon::botKey(r.id);
                                 }));
  });
}

// Lines are opened to ports that aren't linked yet. Who opens one a moment after somebody else gets the
// payment back.
void HostLimits::keepFreight() {
  const auto opens = [](const Diff::Change& change) { return change.text.starts_with("freight\t"); };
  if (std::ranges::none_of(diff.lines, opens)) return;
  std::set<int> linked = civ.linkedSystems();
  std::erase_if(diff.lines, [&](const Diff::Change& change) {
    if (!opens(change)) return false;
    const Fields line = splitText(change.text, "\t");
    const int from = truncInt(numberAt(line, 1)), to = truncInt(numberAt(line, 2));
    const auto inReach = [](double jumps) { return jumps >= 0 && jumps <= FreightLine::REACH; };
    if (from == to || !linked.contains(from) || !civ.hasPort(to) || !inReach(numberAt(line, 3))) return true;
    if (linked.insert(to).second) return !inReach(Routes::jumps(civ, from, to));
    payBack(diff, FreightLine::COST);
    return true;
  });
}

void HostLimits::keep(const KeyedLines& before) {
  keepFleet();
  civ.doctrineCooldown = std::clamp(civ.doctrineCooldown, 0.0, Doctrine::REFORM_PAUSE);
  for (size_t slot = 0; slot < civ.slotTech.size(); ++slot) {
    if (const int tech = civ.slotTech[slot]; tech >= 0)
      civ.slotLeft[slot] = std::min(civ.slotLeft[slot], civ.myResearchDays(Civ::TECHS[size_t(tech)]));
  }
  bool moving = false;
  for (Rival& rival : civ.rivals) {
    const auto was = std::ranges::find(rivals, rival.id, &Rival::id);
    if (was == rivals.end()) continue;
    keepPeace(rival, *was);
    moving |= keepDeals(rival, *was);
  }
  // Those who backed a war that is over ask for their favours.
  for (const Rival& was : rivals)
    if (const Rival* now = civ.rival(was.id); now && was.atWar && !now->atWar) War::favours(civ, *now);
  civ.reputation = std::clamp(civ.reputation, 0.0, 100.0);
  bool leaving = moving;
  for (const Diff::Change& change : diff.lines) {
    const std::string_view here = before.text(KeyedLines::keyOf(change.text));
    if (change.text.starts_with("rcol\t")) keepOthers(change, here, moving);
    if (change.text.starts_with("col\t")) keepPeople(change, here, leaving);
    if (change.text.starts_with("site\t")) keepSite(change, here);
  }
}

// A new ship changes the fleet's mean power, and a fleet can wear down a pirate base or end it. Upkeep of
// ever more ships would ruin a people: what is beyond any real fleet is paid back.
void HostLimits::keepFleet() {
  constexpr double LARGEST_FLEET = 100, PEOPLE_FOR_A_SHIP = 20;  // and one more for so many millions
  const Design weakest{"", Design::WARSHIP, Hull::IRON, Weapon::NONE},
      usual{"", Design::WARSHIP, Hull::IRON, Weapon::RAILGUN},
      strongest{"", Design::WARSHIP, Hull::RARE_METAL, Weapon::MISSILES};
  const double most = std::max(ships, LARGEST_FLEET + civ.totalPop() / PEOPLE_FOR_A_SHIP);
  if (civ.warFleet > most) payBack(diff, War::cost(civ, usual), std::exchange(civ.warFleet, most) - most);
  double weaker = power;
  if (const double whole = std::floor(ships); civ.warFleet > ships)
    weaker = (whole * power + (civ.warFleet - whole) * weakest.power()) / civ.warFleet;
  // The others may have been replaced in the same moment.
  civ.fleetPower = std::clamp(civ.fleetPower, weaker, std::max(power, strongest.power()));
  const Pirates::Base told = std::exchange(civ.pirates, pirates);
  if (!pirates.there() || ships < 1) return;
  if (!told.there()) {
    civ.pirates = told;
  } else {
    civ.pirates.health = std::clamp(told.health, 0.0, pirates.health);
    civ.pirates.regroupDays = std::clamp(told.regroupDays, 0.0, 30.0);
  }
}

// Players begin wars and end them; how they go is for the days to decide.
void HostLimits::keepPeace(Rival& r, const Rival& was) const {
  r.warStrength = was.warStrength;
  r.tradeFreeze = std::clamp(r.tradeFreeze, 0.0, std::max(was.tradeFreeze, 400.0));
  if (r.atWar && !was.atWar) {
    if (War::declareBlock(civ, was).empty()) return War::start(civ, r, true);
    r.atWar = false;
  }
  r.playerStarted = was.playerStarted;
  r.defending = was.defending;
  r.siege = r.atWar ? was.siege : 0;
  r.frontSys = r.atWar ? was.frontSys : -1;
  r.frontWorld = r.atWar ? was.frontWorld : "";
}

bool HostLimits::keepDeals(Rival& r, const Rival& was) const {
  constexpr double HIGHEST_RENT = 1000, LONGEST_PAUSE = 365;
  for (double* opinion : {&r.mood, &r.trust}) *opinion = std::clamp(*opinion, -100.0, 100.0);
  for (double* rent : {&r.leaseRent, &r.rentIncome}) *rent = std::clamp(*rent, 0.0, HIGHEST_RENT);
  for (double* pause : {&r.giftCooldown, &r.emigrationCooldown}) *pause = std::min(*pause, LONGEST_PAUSE);
  if (r.proposalKind != Diplomacy::NO_OFFER) {  // only they propose
    r.proposalKind = was.proposalKind;
    r.proposalSys = was.proposalSys;
    r.proposalWorld = was.proposalWorld;
    r.proposalValue = was.proposalValue;
    r.proposalDays = was.proposalDays;
    r.proposals = was.proposals;
  }
  return was.emigrationCooldown <= 0 && r.emigrationCooldown > 0;
}

// They leave a world as emigrants alone: a tenth of one world's people, when some have begun to move.
void HostLimits::keepPeople(const Diff::Change& change, std::string_view here, bool& moving) {
  constexpr size_t PEOPLE = 5;
  Colony* c = worldIn(civ.colonies, splitText(change.text, "\t", 4), 1);
  if (!c) return;
  if (here.empty()) {
    c->mineLevel = std::min(c->mineLevel, civ.maxMine(*c));
    c->farmLevel = std::min(c->farmLevel, civ.maxFarm(*c));
  }
  const double had = numberAt(splitText(here, "\t"), PEOPLE);
  const double stay = c->pop < had && std::exchange(moving, false) ? 0.9 * had : had;
  c->pop = std::clamp(c->pop, stay, std::max({had, c->cap, civ.settlers()}));
}

// Other peoples settle by themselves, but for those who were let in.
void HostLimits::keepOthers(const Diff::Change& change, std::string_view here, bool moving) {
  constexpr size_t PEOPLE = 7;
  constexpr double FIRST_TENANTS = 15;
  RCol* c = worldIn(civ.rivalColonies, splitText(change.text, "\t", 5), 2);
  if (!c) return;
  if (!here.empty()) {
    const double had = numberAt(splitText(here, "\t"), PEOPLE);
    c->pop = moving ? std::clamp(c->pop, 0.7 * had, std::max(had, c->cap)) : had;
  } else if (const Rival* r = civ.rival(c->rival); r && r->rentSys == c->sys && r->rentWorld == c->world) {
    c->pop = std::min(c->pop, FIRST_TENANTS);
  } else {
    civ.rivalColonies.erase(civ.rivalColonies.begin() + (c - civ.rivalColonies.data()));
  }
}

// It needs what its kind does, or did when it was opened.
void HostLimits::keepSite(const Diff::Change& change, std::string_view here) {
  constexpr size_t SYSTEM = 2, KIND = 3, NEED = 4;
  const Fields told = splitText(change.text, "\t"), was = splitText(here, "\t");
  const bool same = told.size() > NEED && was.size() > NEED && told[NEED] == was[NEED];
  for (Sites::Site& s : civ.sites) {
    if (s.system != numberAt(told, SYSTEM) || s.kind != numberAt(told, KIND)) continue;
    if (!same) s.need = civ.kindMats(s.kind);
    for (size_t m = 0; m < s.need.size(); ++m) s.have[m] = std::max(0.0, std::min(s.have[m], s.need[m]));
  }
}

// Players spend what they see. Together they may leave debts, but no larger ones.
void HostLimits::keepStocks() {
  for (size_t r = 0; r < least.size(); ++r) civ.res[r] = std::clamp(civ.res[r], least[r], MOST_STOCK);
}
