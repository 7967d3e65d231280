/*
 * Founds a civilization in a seeded galaxy and plays it by a fixed, greedy plan. live runs play on
 * the first of every five days and then oneDay, which steps the rules and moves the messages into
 * news. Within play the order decides who gets the stock first: research, the station, colony
 * upgrades and settling come before docks, ships and treaties.
 */
#include "civ/rules/campaign.h"

#include "civ/rules/days.h"
#include "civ/rules/economy/colony_works.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/launches/payloads.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/supply/freight_line.h"
#include "world/galaxy/home_system.h"
#include "world/random.h"

Campaign::Campaign(int species, int stars, int64_t seed)
    : galaxy(std::make_shared<Galaxy>("Test", seed, 0, stars, 33, Galaxy::lanesArg(1, 30))) {
  Random random(seed);
  Galaxy::StarSys& sys = *galaxy->randomHabitable(random);
  const Galaxy::Planet* home = ensureHome(sys, {}, species);
  civ = Civ::found(galaxy, sys.index, sys.name, home->name, home->type, species);
  civ->tutorialStep = -1;
  civ->homeMoons = int(home->moons.size());
}

// Charges nothing and checks nothing. The reference stays good when civ->craft grows, because the
// record lives behind a shared pointer.
CraftRec& Campaign::place(int kind, int sys, const std::string& world) {
  auto c = std::make_shared<CraftRec>();
  c->sys = sys;
  c->kind = kind;
  c->name = civ->newCraftName(kind);
  c->world = world;
  c->placed = true;
  if (kind == Civ::STAR_BASE) c->crew = 20;
  civ->craft.push_back(c);
  return *c;
}

void Campaign::settle(const Galaxy::StarSys& sys) {
  const auto add = [&](const auto& body, bool moon) {
    const bool home = sys.index == civ->homeSys;
    const Colony* settled = civ->colony(sys.index, body.name);
    // A body that is already a colony comes back only while it has no mine, and then gets a rig. A
    // new one needs an empty answer from settleBlock.
    if (settled ? settled->mineLevel > 0 : !civ->settleBlock(sys.index, body.name).empty()) return;
    const int payload = !settled && civ->canSettle(body.type) ? Civ::SETTLEMENT_POD : Civ::MINING_RIG;
    const Payloads::Ground ground{sys.index, body.name, body.type, moon};
    // Keeps a reserve: a drop of 60 credits needs 180 in stock. The test comes first, so drop
    // isn't even tried without it.
    if (civ->res[Civ::CREDITS] < 3 * civ->dropCost(sys.index, payload)[Civ::CREDITS] ||
        !Payloads::drop(*civ, ground, payload).done())
      return;
    Payloads::land(*civ, ground, payload, !home);
    if (settled) return;
    if (home && moon) civ->homeMoonsUsed = civ->homeMoonScopes = 1;
    if (!home) FreightLine::open(*civ, sys.index);
  };
  for (const Galaxy::Planet& p : sys.planets) {
    add(p, false);
    for (const Galaxy::Moon& m : p.moons) add(m, true);
  }
}

void Campaign::play() {
  for (int id : civ->recommendBuffs(2, Tech::ASCENSION_GATE)) civ->research(Civ::TECHS[size_t(id)]);
  // A negative step isn't a tech id, so it must be skipped before the lookup.
  for (int id : Civ::PATH)
    if (const int step = civ->stepToward(id); step >= 0) civ->research(Civ::TECHS[size_t(step)]);
  for (const Tech& t : Civ::TECHS)
    if (civ->res[Civ::SCIENCE] > 3 * civ->techSci(t)) civ->research(t);
  if (!civ->craftCount(Civ::ORBITAL_STATION)) place(Civ::ORBITAL_STATION, civ->homeSys, civ->homeWorld);

  for (const Colony& c : civ->colonies) {
    ColonyWorks::upgradeFarm(*civ, c.sys, c.world);
    ColonyWorks::upgradeMine(*civ, c.sys, c.world);
  }
  settle(galaxy->systems[size_t(civ->homeSys)]);
  if (civ->has(Tech::JUMP_DRIVE))
    for (const Galaxy::StarSys& s : galaxy->systems)
      if (s.hazardKind < 0 && civ->plainJumps(civ->homeSys, s.index) <= 3) settle(s);

  // An empty text means the dock was built, and docks.back() is then the new one. The design
  // follows the fleet size: with 5 vessels it is 5 % 4 = 1.
  for (const Colony& c : civ->colonies)
    if (Logistics::buildDock(*civ, &c, false).empty() && civ->vessels.size() < 12)
      Logistics::buildDesign(*civ, civ->docks.back(), Design::firstOf(*civ, int(civ->vessels.size() % 4)));
  for (Vessel& v : civ->vessels)
    if (const auto to = Logistics::destinations(*civ, v); v.target < 0 && !to.empty()) v.target = to.back();
  if (civ->res[Civ::CREDITS] > 5000) War::buildShip(*civ, Design::firstOf(*civ, Design::WARSHIP));
  for (Rival& r : civ->rivals) {
    if (!r.met) continue;
    Diplomacy::accept(*civ, r);
    Diplomacy::signTrade(*civ, r);
  }
}

void Campaign::oneDay() {
  if (!civ->rivalsPlaced) Rivals::place(*civ);
  Days::midnight(*civ);
  Days::pass(*civ, 1);
  for (const Message& message : civ->messages) news.push_back(message.text);
  civ->messages.clear();
}

void Campaign::live(int days) {
  for (int d = 0; d < days; ++d) {
    // The count starts anew with each call: live(12) plays on days 0, 5 and 10, and live(1) plays
    // once.
    if (d % 5 == 0) play();
    oneDay();
  }
}
