/*
 * Triggers events of a running civilization by name, to try them out. causeEvent() looks the name
 * up in a table of plain functions, settles on a star system and calls the function with the view
 * and that system. Some functions hand an event to the view's catastrophes or star events, others
 * write straight into the civilization or the simulation. A few build on each other: settle can
 * found the colony that raider-convoy and raider-lone sail from, and raid then uses the raider
 * that those left behind.
 */
#include "drive_events.h"

#include <map>

#include "civ/rules/rivals/pirates.h"
#include "civ/rules/rivals/war.h"
#include "civ/view/civ_view.h"
#include "civ/view/events/catastrophes.h"
#include "civ/view/events/star_events.h"
#include "civ/view/hud/tutorial.h"
#include "sandbox/saves/body_line.h"
#include "world/day.h"
#include "world/vec2.h"

namespace {

using Cause = void (*)(CivView& view, int system);

// Kind and course are template arguments, so that each pairing is a plain function that fits Cause
// and can stand in the table.
template <int KIND, int COURSE>
void visit(CivView& view, int system) {
  view.catastrophes->come({system, KIND, COURSE});
}

template <class Event>
void great(CivView& view, int system) {
  Event event;
  event.sys = system;
  view.catastrophes->befall(event);
}

// Its nearest neighbour flies towards the system, or has all but arrived.
template <int OUTCOME>
void flung(CivView& view, int system) {
  const auto near = view.galaxy().neighbours(system);
  if (!near.empty()) view.catastrophes->befall(StarFlung{near.front(), system, OUTCOME});
}

// All is known and paid for, so that whatever needs a late civilization can be tried.
void late(CivView& view, int) {
  Civ& civ = view.civ();
  civ.researched.fill(true);
  civ.res.fill(1e6);
  civ.tutorialStep = Tutorial::OVER;
}

// Gives a planet that neither the player nor a rival holds, or null if the star was absorbed or
// its planets are all taken. It points into the galaxy's own list, so callers copy what they need.
const Galaxy::Planet* freeWorld(const CivView& view, int system) {
  const Civ& civ = view.civ();
  if (view.galaxy().systems[size_t(system)].absorbed) return nullptr;
  for (const Galaxy::Planet& world : view.galaxy().systems[size_t(system)].planets)
    if (!civ.colony(system, world.name) && !civ.rivalAt(system, world.name)) return &world;
  return nullptr;
}

// The player's own people on the first free planet there.
void settle(CivView& view, int system) {
  const Galaxy::Planet* const world = freeWorld(view, system);
  if (!world) return;
  Colony colony;
  colony.sys = system;
  colony.world = world->name;
  colony.type = world->type;
  colony.mass = world->mass;
  colony.active = true;
  colony.pop = 500;
  view.civ().colonies.push_back(colony);
}

// A people on the first free planet there, at war with the player and under siege.
void enemy(CivView& view, int system) {
  Civ& civ = view.civ();
  Rival* const rival = civ.rivals.empty() ? nullptr : &civ.rivals.front();
  const Galaxy::Planet* const world = freeWorld(view, system);
  // Checked before the first change, so a missing rival or planet leaves the civilization as it
  // was.
  if (!rival || !world) return;
  RCol colony;
  colony.rival = rival->id;
  colony.sys = system;
  colony.world = world->name;
  colony.type = world->type;
  colony.mass = world->mass;
  colony.pop = colony.cap = 1000;
  civ.rivalColonies.push_back(colony);
  rival->met = true;
  War::start(civ, *rival, true);
  // Set after War::start(), so that this front stands whatever start() chose.
  rival->frontSys = system;
  rival->frontWorld = world->name;
  rival->defending = false;
  rival->siege = 0.4;
}

// A raider falls upon a freighter that flies from there to the nearest star, with escorts or alone.
template <int ESCORTS>
void raid(CivView& view, int system) {
  Civ& civ = view.civ();
  const auto near = view.galaxy().neighbours(system);
  const Colony* port = nullptr;
  for (const Colony& c : civ.colonies)
    if (c.sys == system && c.active) port = &c;
  if (near.empty() || !port) return;
  // Names and raider id share this number, by which attack() finds the freighter again. With
  // clashSeq 0 and three escorts the ships are Trial 1000 and Guard 1001 to 1003, and the raider
  // has id 1000.
  const int group = 1000 + civ.clashSeq;
  for (int i = 0; i <= ESCORTS; ++i) {
    Vessel v;
    v.name = (i ? "Guard " : "Trial ") + std::to_string(group + i);
    v.kind = i ? Vessel::ESCORT : Vessel::FREIGHTER;
    v.weapon = i ? 1 + i % 3 : 0;
    v.home = system;
    v.homeBody = port->world;
    v.target = near.front();
    v.state = Vessel::OUTBOUND;
    v.legDays = 30;
    v.timer = 26;
    v.group = ESCORTS ? group : 0;
    civ.vessels.push_back(v);
  }
  Pirates::Raider raider;
  raider.id = group;
  raider.at = system;
  raider.state = Pirates::Raider::LYING_IN_WAIT;
  raider.waitDays = 20;
  civ.raiders.push_back(raider);
}

// Lets the latest raider strike the freighter made with it. Returning at once also keeps the loop
// from going on over the vessels after raidShip() has worked on the civilization.
void attack(CivView& view, int system) {
  Civ& civ = view.civ();
  if (civ.raiders.empty()) return;
  for (Vessel& v : civ.vessels)
    if (v.name == "Trial " + std::to_string(civ.raiders.back().id))
      return void(Pirates::raidShip(civ, civ.raiders.back().id, v, system));
}

// A world without a star comes in from nearby; what it does there is up to its name.
void rogue(CivView& view, int system) {
  constexpr double AWAY = 9, DAYS = 10;  // galaxy units
  // Numbers the names and turns the direction of approach, so that rogues in one run come from
  // different sides.
  static int count = 0;
  const Galaxy::StarSys& star = view.galaxy().systems[size_t(system)];
  Body world("Rogue " + std::to_string(++count), 0xFF8899AA, false, 0, 0, 0, 0, 1);
  Traveller t;
  t.describe(world);
  t.line = bodyLine(world);
  const auto way = Vec2d::polar(count);
  // Covers 9 units in 10 days. The velocity points against the offset, so the star's place is
  // reached after those 10 days.
  const double speed = AWAY / (DAYS * World::DAY * view.sim.game.orbitRate);
  t.x = star.x + AWAY * way.x, t.y = star.y + AWAY * way.y;
  t.vx = -speed * way.x, t.vy = -speed * way.y;
  view.sim.game.travellers.push_back(t);
}

// Cuts the countdown of pending novae and collisions at this system to one day: 40 becomes 1,
// while 0.5 stays, so nothing is put off.
void hasten(CivView& view, int system) {
  for (auto& [sys, days] : view.civ().novae)
    if (sys == system && days > 1) days = 1;
  for (Civ::Encounter& e : view.civ().collisions)
    if ((e.sys == system || e.other == system) && e.daysLeft > 1) e.daysLeft = 1;
}

const std::map<std::string_view, Cause> EVENTS{
    {"comet-hit", visit<Strike::COMET, Visit::HIT>},
    {"comet-near", visit<Strike::COMET, Visit::CLOSE>},
    {"comet-wide", visit<Strike::COMET, Visit::WIDE>},
    {"object-hit", visit<Strike::INTERSTELLAR, Visit::HIT>},
    {"object-wide", visit<Strike::INTERSTELLAR, Visit::WIDE>},
    {"flare",
     [](CivView& view, int system) {
       view.starEvents->befall(Flare{system, false, 1.5});
     }},
    {"storm",
     [](CivView& view, int system) {
       view.starEvents->befall(Flare{system, true, 2});
     }},
    {"giant", great<DyingGiant>},
    {"supernova", great<Supernova>},
    {"starquake", great<Starquake>},
    {"kilonova", great<Kilonova>},
    {"swallowed", great<StarSwallowed>},
    {"merge", flung<StarsMeet::MERGE>},
    {"capture", flung<StarsMeet::CAPTURE>},
    {"near-miss", flung<StarsMeet::NEAR_MISS>},
    {"hasten", hasten},
    {"rogue", rogue},
    {"contact",
     [](CivView& view, int) {
       for (Rival& rival : view.civ().rivals) rival.met = true;
     }},
    {"muster",
     [](CivView& view, int) {
       view.civ().warFleet += 3;
       // Sets rather than adds, so after late this lowers each amount from 1e6 to 5000.
       view.civ().res.fill(5000);
     }},
    {"late", late},
    {"enemy", enemy},
    {"settle", settle},
    {"raider-convoy", raid<3>},
    {"raider-lone", raid<0>},
    {"raid", attack},
    {"pocket",
     [](CivView& view, int) { view.catastrophes->happen(PocketFound{view.galaxy().rimPockets()}); }},
};

}  // namespace

// Each name brings its own leading blank, so the result can follow a label directly.
std::string eventNames() {
  std::string names;
  for (const auto& [name, unused] : EVENTS) names += " " + std::string(name);
  return names;
}

bool causeEvent(SimView& sim, std::string_view name, int system) {
  auto* const view = dynamic_cast<CivView*>(sim.civView);
  const auto event = EVENTS.find(name);
  if (!view || !sim.civActive() || event == EVENTS.end()) return false;
  const int where = system < 0 ? view->shownSystem() : system;
  // The functions index the galaxy's systems unchecked, so an unknown number must stop here.
  if (!view->civ().inGalaxy(where)) return false;
  event->second(*view, where);
  // Means that the function ran, not that it changed something: settle without a free planet also
  // ends here.
  return true;
}
