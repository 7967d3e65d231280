/*
 * Carries out what befalls stars, worlds and visiting bodies against the Civ state and shows the
 * result. An event runs through strike(), which applies it and returns the losses, then tell(),
 * which words them as a bulletin, then announce(), which passes that on as a message or as news.
 * day() rolls events when this game owns the galaxy, while replay() feeds payloads of other
 * players into the same happen() overloads. Between days, substep() pushes moons that have engines
 * and frame() follows stars that meet or end. opened() resets the names and forecasts remembered
 * here, so nothing carries over into another game.
 */
#include "civ/view/events/catastrophes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <type_traits>

#include "civ/rules/civ.h"
#include "civ/rules/events/payloads.h"
#include "civ/rules/events/stars_meet.h"
#include "civ/view/civ_view.h"
#include "civ/view/events/news.h"
#include "civ/view/events/star_events.h"
#include "civ/view/flight/flight.h"
#include "civ/view/map/civ_map.h"
#include "sandbox/saves/body_line.h"
#include "sandbox/scene/names.h"
#include "sandbox/scene/system_scene.h"
#include "world/day.h"

Catastrophes::Catastrophes(CivView& view) : view(view), plunge(view.sim) {}

Civ& Catastrophes::civ() const { return view.civ(); }

// Draws from the scene's generator until no body here answers to the name. Visitors are found
// again by name, as in sight() and forecast(), so a duplicate would lead those to the wrong body.
std::string Catastrophes::newName() const {
  std::string name;
  do name = newBodyName(view.sim.scene.rng);
  while (view.find(name));
  return name;
}

// A bulletin that isn't news ends as a plain message in the Civ's list and is neither shared nor
// put on a card. The grade is used as an index into GRADES, so it has to stay within 0 to 2 and in
// that order.
void Catastrophes::announce(const Bulletin& b) {
  if (!b.heard()) return;
  constexpr std::array<Message::Kind, 3> GRADES{Message::PLAIN, Message::WARNING, Message::CRISIS};
  if (!b.news()) return civ().tell(GRADES[size_t(b.grade)], b.text);
  // In a versus game it speaks of this player's people alone.
  if (!view.sim.session->vsMode()) view.sim.session->shared(Payload::text(b));
  if (b.glow) view.map->events.glow(b.sys, *b.glow);
  view.news->publish(
      {.headline = b.headline, .text = b.text, .grade = GRADES[size_t(b.grade)], .system = b.sys});
}

// ---- days

void Catastrophes::day() {
  // From here on passed() reports worlds again. Those seen between opened() and this first day
  // were only noted.
  justOpened = false;
  Civ& c = civ();
  const int shown = view.shownSystem();
  const SessionPtr& session = view.sim.session;
  const bool host = session->ownsGalaxy();
  // Events already counting down come due before new ones are rolled. The flag is true for a game
  // that doesn't own the galaxy, just as in guestDay().
  for (const GreatEvent& event : countDown(c, !host)) befall(event);
  if (host) {
    for (const GreatEvent& event : rollGreatEvents(c, c.dice.greatEvents, session->homes())) befall(event);
  } else {
    drawNearer(c);
    studyHeldAnomalies(c, 1);
  }
  for (const Visit& visit : rollVisits(c, shown, view.sim.game.orbitRate, c.dice.visitors)) come(visit);
  for (const Strike& impact : landSlugs(c, shown, c.dice.visitors)) happen(impact);
  watchSlugs(c, shown, view.sim.scene.bodies);
}

// Only the countdown itself is wanted here: the events it returns are dropped and don't reach
// befall().
void Catastrophes::guestDay() { countDown(civ(), true); }

// ---- events

// Versus players get the event itself: what it means for them, their own copies say.
void Catastrophes::befall(const GreatEvent& event) {
  const SessionPtr session = view.sim.session;
  std::visit(
      [&]<class Record>(const Record& record) {
        // Declared outside the branch so that the scope lasts until happen() has returned. The
        // event is shared before the scope opens, the same order as in happen(Supernova).
        std::optional<EventScope> told;
        // Records that a payload can hold are sent whole. The other branch compiles for
        // PocketFound alone, so a new kind of great event without a payload stops the build here.
        if constexpr (std::is_constructible_v<Payload::Event, Record>) {
          if (session->vsMode()) {
            session->shared(Payload::text(record));
            told.emplace(session);
          }
        } else {
          static_assert(std::is_same_v<Record, PocketFound>);  // goes out as a message of its own
        }
        happen(record);
      },
      event);
}

// The nova goes out as an event, not as its losses: a game that receives it comes through replay()
// to this same overload and works out the losses of its own Civ.
void Catastrophes::happen(const Supernova& nova) {
  view.sim.session->shared(Payload::text(nova));
  const EventScope scope(view.sim.session);
  const Supernova::Losses losses = strike(civ(), nova);
  announce(tell(civ(), nova, losses));
}

// If strike() reveals nothing, there is no message to the session, no news and no change to
// routes. Otherwise the map's route is marked stale, since it was worked out without the pocket.
void Catastrophes::happen(const PocketFound& found) {
  const PocketFound::Losses losses = strike(civ(), found);
  if (!losses.revealed) return;
  view.sim.session->pocket(found.id);
  view.sim.map.routeStale = true;
  const EventScope scope(view.sim.session);
  announce(tell(civ(), found, losses));
}

void Catastrophes::happen(const Strike& impact) {
  // From this share of losses on, the alarm is forced. A share of 0.15 sounds it even in the rest
  // after an earlier alarm, while 0.05 leaves that to the rules of News::alarm().
  constexpr double GRAVE = 0.12;
  const Strike::Losses losses = strike(civ(), impact);
  announce(tell(civ(), impact, losses));
  if (losses.colony && impact.sys == view.shownSystem()) view.news->alarm(losses.share >= GRAVE);
}

// When the crash costs lives or goods by its share, a strike of kind WORLD is rolled from it and
// carried out first, so its bulletin comes before that of the crash.
void Catastrophes::happen(const WorldCrash& crash) {
  const WorldCrash::Losses losses = strike(civ(), crash);
  if (losses.share > 0)
    happen(rollStrike(crash.sys, crash.heavy, crash.light, Strike::WORLD, losses.share, civ().dice.visitors));
  announce(tell(civ(), crash, losses));
}

void Catastrophes::happen(const Bombardment& shot) {
  enter(shot.slug);
  const Bombardment::Losses losses = strike(civ(), shot);
  announce(tell(civ(), shot, losses));
}

// A star that won't explode sends a superflare, which each receiver shows only if it looks at that
// system. One that will explode is made known to versus players by a bulletin before this game's
// own strike(); in other modes only announce() shares it.
void Catastrophes::happen(const Destabilised& star) {
  if (!star.explodes) {
    view.sim.session->shared(Payload::text(Payload::Superflare{star.sys}));
    if (star.sys == view.shownSystem()) flare();
  } else if (view.sim.session->vsMode()) {
    view.sim.session->shared(Payload::text(
        Bulletin{star.sys, "GALAXY NEWS · A STAR MADE TO DIE",
                 "Somebody has torn at the core of " + civ().systemName(star.sys) +
                     ". It will collapse into a supernova in about 120 days, taking every world in the "
                     "system with it."}));
  }
  const Destabilised::Losses losses = strike(civ(), star);
  announce(tell(civ(), star, losses));
}

void Catastrophes::flare() {
  Scene& scene = view.sim.scene;
  // The anchor of a scene can be missing or be something other than a star, and then there is no
  // flare.
  if (const BodyPtr star = scene.anchorBody(); star && star->isStar) scene.nova(star);
}

// The visitor for std::visit in replay(). The overloads for named types win over the one for const
// auto&, which takes each remaining payload and needs a sys member and a happen() that fits it.
struct Catastrophes::Replay {
  Catastrophes& here;
  int shown;
  void operator()(const Payload::Flare& f) const {
    if (here.civ().inGalaxy(f.sys)) here.view.starEvents->happen(Flare{f.sys, f.great, f.strength});
  }
  void operator()(const Supernova& nova) const { here.happen(nova); }
  void operator()(const Bulletin& news) const { here.announce(news); }
  void operator()(const Visitor& visitor) const {
    // A visitor to a system that isn't shown has no scene to fly in. The test of the name keeps a
    // payload that comes twice from adding a second body.
    if (visitor.sys != shown || here.view.find(visitor.name)) return;
    here.enter(visitor);
    if (here.view.sim.session->vsMode()) here.sight(visitor);
  }
  void operator()(const Payload::Superflare& star) const {
    if (star.sys == shown) here.flare();
  }
  void operator()(const Payload::Drop&) const {}
  void operator()(const auto& great) const {
    if (here.civ().inGalaxy(great.sys)) here.happen(great);
  }
};

// A payload that can't be read is ignored. The replay runs inside News::forAll(), so messages it
// adds are cut off again unless this session decides; cards it publishes stay.
void Catastrophes::replay(std::string_view payload) {
  const auto event = Payload::read(payload);
  if (!event) return;
  const int shown = view.shownSystem();
  const EventScope scope(view.sim.session);
  view.news->forAll([&] { std::visit(Replay{*this, shown}, *event); });
}

// ---- visitors

void Catastrophes::enter(const Visitor& visitor) {
  SimView& sim = view.sim;
  const BodyPtr star = sim.scene.anchorBody();
  // The visitor's body is made relative to the star, so without an anchor nothing is added. The
  // body goes into the shown scene without a look at visitor.sys, which is why replay() and come()
  // compare the systems first.
  if (!star) return;
  sim.scene.bodies.push_back(visitor.body(*star, Body::planetColor(World::COMET, sim.scene.rng)));
  sim.sceneEdited = true;
  sim.session->markSysDirty();
}

// Each versus player hears of it for themselves.
void Catastrophes::sight(const Visitor& visitor) {
  const BodyPtr body = view.find(visitor.name);
  if (!body) return;
  // The arrival is put together from the course the body is really on, not from a roll. The
  // reference points at the field ahead, which the next forecast() may overwrite.
  const Forecast& way = forecast(*body);
  const bool ours = way.hits && civ().colony(visitor.sys, way.world);
  announce(tell(civ(), Arrival{visitor, way.world, way.hits ? Visit::HIT : Visit::WIDE, way.days, ours}));
  if (ours) view.news->alarm();
}

// Takes one of two ways. In a system that isn't shown, settleVisit() decides the whole visit by
// dice at once; in the shown one a real body enters and its flight decides, through touched().
void Catastrophes::come(const Visit& visit) {
  Random& dice = civ().dice.visitors;
  if (visit.sys != view.shownSystem()) {
    const Settled settled = settleVisit(civ(), visit, newName(), dice);
    if (const auto* impact = std::get_if<Strike>(&settled)) happen(*impact);
    if (const auto* passage = std::get_if<Passage>(&settled)) happen(*passage);
    return;
  }
  // Versus players see the bodies of whoever has the lowest seat there.
  const Session& session = *view.sim.session;
  // With seats 1 and 3 both at this system, seat 3 finds 1 < 3 and returns, so only seat 1 rolls
  // the arrival and shares the visitor.
  const auto leads = [&](const Session::Place& other) {
    return other.system == visit.sys && other.seat < session.seat();
  };
  if (std::ranges::any_of(session.places(), leads)) return;
  const Sky* here = sky();
  const auto arrival = here ? rollArrival(*here, visit, newName(), dice) : std::nullopt;
  if (!arrival) return;
  enter(arrival->visitor);
  view.sim.session->shared(Payload::text(arrival->visitor));
  announce(tell(civ(), *arrival));
  if (arrival->alarming) view.news->alarm();
}

// Called on contact with another body. Setting visitorKind to 0 turns the visitor into an ordinary
// body; a session that doesn't decide does this at once and leaves the losses to
// session->struck().
void Catastrophes::touched(Body& visitor, const Body& other) {
  const SessionPtr& session = view.sim.session;
  if (!endsVisit(visitor, other)) return;
  // Another versus player's slug does nothing to people that player knows nothing of.
  const bool ours = std::ranges::find(civ().slugs, visitor.name, &Slug::name) != civ().slugs.end();
  if (visitor.visitorKind == Strike::SLUG && !ours) {
    visitor.visitorKind = 0;
    return;
  }
  if (session->decides()) {
    meet(view.shownSystem(), visitor, other, view.sim.scene.anchorBody().get());
  } else {
    session->struck(visitor, other);
    visitor.visitorKind = 0;
  }
  session->markSysDirty();
}

void Catastrophes::meet(int sys, Body& visitor, const Body& other, const Body* star) {
  if (const auto impact = touch(civ(), sys, visitor, other, star, civ().dice.visitors)) happen(*impact);
}

// A slug known to this Civ isn't carried out here: its arrival is only brought forward for
// landSlugs() to handle. On day 125 an arriveDay of 140 becomes 125, while 120 stays. Another kind
// of visitor goes through meet(), and the last case is a crash at the relative speed of the two
// bodies.
void Catastrophes::struck(int sys, Body& by, const Body& world, const Body* star) {
  const auto slug = std::ranges::find(civ().slugs, by.name, &Slug::name);
  if (slug != civ().slugs.end())
    slug->arriveDay = std::min(slug->arriveDay, civ().day);
  else if (by.visitorKind && by.visitorKind != Strike::SLUG)
    meet(sys, by, world, star);
  else if (const auto crash = crashOf(sys, world, by, std::hypot(by.vx - world.vx, by.vy - world.vy)))
    happen(*crash);
}

const Sky* Catastrophes::sky() {
  const Galaxy::StarSys* sys = view.sysAt(view.shownSystem());
  return sys ? live.look(civ(), *sys, view.sim.scene) : nullptr;
}

// Keeps the answer for one visitor, by name and frame: worked out at frame 100, it is reused up to
// frame 114 and renewed at 115. Asking for two visitors in turn works it out anew each time.
const Catastrophes::Forecast& Catastrophes::forecast(const Body& visitor) {
  constexpr int RENEW_FRAMES = 15;
  const int frame = view.sim.frameCount;
  if (aheadOf == visitor.name && frame - aheadFrame < RENEW_FRAMES) return ahead;
  aheadOf = visitor.name;
  aheadFrame = frame;
  ahead = {};
  const BodyPtr star = view.sim.scene.anchorBody();
  const Sky* here = sky();
  // sky() is null when the scene has no anchor star, so the star can be used unchecked after this
  // line.
  if (!here) return ahead;
  const NearPass pass = NearPass::ahead(
      *here, {visitor.x - star->x, visitor.y - star->y, visitor.vx - star->vx, visitor.vy - star->vy},
      visitor.radius);
  // Dividing by the length of a day times the orbit rate turns scene time into days, so twice the
  // orbit rate gives half the days. If no world is passed, the forecast stays empty.
  if (pass.world) ahead = {pass.world->name, pass.hits(), pass.time / (World::DAY * view.sim.game.orbitRate)};
  return ahead;
}

// ---- worlds that are moved

MoonAt Catastrophes::moonAt(const Body& moon, std::string_view name) {
  MoonAt at;
  at.moon = moon.name;
  at.mass = moon.mass;
  // An empty planet is how callers learn that this is no moon; the name and mass are filled in
  // even then.
  if (!moon.isWorld() || moon.visitorKind) return at;
  // A tug names its host, so its moon is measured against that same planet and not against
  // whatever hostOf() finds now.
  const BodyPtr planet = name.empty() ? view.flight->hostOf(moon) : view.find(name);
  if (!planet || planet->isStar) return at;
  at.planet = planet->name;
  at.planetMass = planet->mass;
  at.planetRadius = planet->radius;
  at.hill = view.flight->hillOf(*planet);
  at.state = {moon.x - planet->x, moon.y - planet->y, moon.vx - planet->vx, moon.vy - planet->vy};
  return at;
}

void Catastrophes::substep(double time) {
  const int shown = view.shownSystem();
  // Returning true removes the tug. Tugs in other systems are kept untouched, and one whose moon
  // is gone ends without a message.
  std::erase_if(civ().tugs, [&](Tug& tug) {
    if (tug.sys != shown) return false;
    const BodyPtr moon = view.find(tug.body);
    if (!moon) return true;
    const MoonAt at = moonAt(*moon, tug.host);
    // The planet is tested first because moonAt() leaves the hill and the state unset without one.
    if (at.planet.empty() || at.state.distance() > at.hill) {
      civ().tell(Tugs::lostPlanet(tug));
      return true;
    }
    // Distances come from fixEngines() and are cleared by opened(), so a tug in a newly opened
    // game has none and passes 0.
    const auto start = startDistance.find(tug.body);
    const Tugs::Push push = Tugs::push(tug, at, time, start == startDistance.end() ? 0 : start->second);
    moon->vx += push.vx;
    moon->vy += push.vy;
    if (!push.told.empty()) civ().tell(push.told);
    return push.ended;
  });
}

// Bodies for which crashOf() finds no crash have no further effect here. The session is given the
// lighter body first, as the one that hits, just as touched() gives it the visitor.
void Catastrophes::collided(const Body& heavy, const Body& light, double speed) {
  const SessionPtr& session = view.sim.session;
  const auto crash = crashOf(view.shownSystem(), heavy, light, speed);
  if (!crash) return;
  if (session->decides())
    happen(*crash);
  else
    session->struck(light, heavy);
  session->markSysDirty();
}

// ---- worlds between the stars

void Catastrophes::passed(const Traveller& t, int sys) {
  const bool world = !t.blackHole && !t.small && !t.star && !t.name.empty();
  // The pair is stored before justOpened is looked at. A world seen passing right after a game is
  // opened is thus remembered, and isn't reported as new on a later day.
  if (!world || !passes.emplace(t.name, sys).second || justOpened) return;
  const auto pass = rollRoguePass(civ(), t.name, sys);
  if (!pass) return;
  happen(*pass);
  if (sys == view.shownSystem()) view.news->alarm();
}

bool Catastrophes::arrived(Traveller& t, int sys) {
  if (view.sim.session->homes().contains(sys)) return false;  // of versus players, who are spared
  if (t.blackHole || t.small || t.star || t.name.empty()) return true;
  // One that is thrown out and falls back in does no more harm.
  if (!arrivals.emplace(t.name, sys).second) return true;
  const RogueArrival arrival = rollRogueArrival(civ(), t.name, sys);
  // The velocity is set on the traveller itself, because the caller goes on with it once true is
  // returned.
  if (arrival.fate == RogueArrival::CAPTURED) {
    const Vec2d v = arrival.captureVelocity(civ(), {t.x, t.y});
    t.vx = v.x;
    t.vy = v.y;
  }
  happen(arrival);
  if (arrival.fate != RogueArrival::STRIKES) return true;
  // Only a strike in the shown system has a body to draw at. The size has a floor of 120: a world
  // of radius 3 would give 90 and gets 120, one of radius 6 gets 180.
  if (const BodyPtr world = sys == view.shownSystem() ? view.find(arrival.world) : nullptr)
    view.sim.scene.addShock(0xFFFFB070, false, world->x, world->y, std::max(120.0, 30 * world->radius), 0);
  return false;
}

// ---- stars that move and end

void Catastrophes::opened() {
  fates = {};
  plunge.forget();
  passes.clear();
  justOpened = true;
  arrivals.clear();
  startDistance.clear();
  // Without this, a visitor of the same name in the next game could be given the old forecast.
  aheadOf.clear();
  // The changes returned are dropped on purpose: this call brings the fresh StarFates up to the
  // present, so followStars() gets only what comes later.
  fates.follow(civ(), view.sim.game.orbitRate);
}

// The order counts: resumeSlugs() and prune() both work on the scene's bodies, and sky() has to
// see the list they leave. A sky that isn't null also means that the anchor star exists.
void Catastrophes::systemLoaded() {
  plunge.forget();
  resumeSlugs(civ(), view.shownSystem(), view.sim.scene.bodies);
  view.sim.scene.prune();
  if (!view.sim.session->decides() || civ().slugs.empty()) return;
  if (const Sky* here = sky())
    hastenSlugs(civ(), *here, *view.sim.scene.anchorBody(), view.sim.game.orbitRate, view.sim.scene.bodies);
}

// followStars() may begin a plunge, which then gets its first step in the same frame.
void Catastrophes::frame() {
  followStars();
  plunge.frame();
}

// Either partner of an encounter counts, while the plunge counts only for the system it is shown
// in.
bool Catastrophes::meets(int sys) const {
  if (plunge.underWay() && sys == view.shownSystem()) return true;
  return std::ranges::any_of(civ().collisions, [sys](const Civ::Encounter& e) {
    return (e.sys == sys || e.other == sys) && StarsMeet::underWay(e);
  });
}

// When a fate has changed, the star positions are renewed as a whole and the route goes stale. In
// other frames only the stars of running encounters have their new places copied.
void Catastrophes::followStars() {
  Game& game = view.sim.game;
  const std::vector<StarFate> changed = fates.follow(civ(), game.orbitRate);
  if (!changed.empty()) {
    view.news->forAll([&] {
      for (const StarFate& fate : changed) show(fate);
    });
    if (view.sim.session->ownsGalaxy()) view.sim.session->stateChanged();  // guests learn of it by that
    game.stars.renew(*game.galaxy);
    view.sim.map.routeStale = true;
    return;
  }
  for (const Civ::Encounter& e : civ().collisions) {
    // The index is checked against the copied positions too, which may be fewer than the systems.
    if (!civ().inGalaxy(e.sys) || size_t(e.sys) >= game.stars.x.size()) continue;
    game.stars.x[size_t(e.sys)] = game.galaxy->systems[size_t(e.sys)].x;
    game.stars.y[size_t(e.sys)] = game.galaxy->systems[size_t(e.sys)].y;
  }
}

// Each copy of a shared game works these out by itself.
void Catastrophes::show(const StarFate& fate) {
  const EventScope scope(view.sim.session);
  Galaxy::StarSys& sys = *view.sysAt(fate.sys);
  if (fate.kind == StarFate::EXPLODED)
    showExplosion(sys);
  else if (fate.kind != StarFate::CAME_TO_REST)
    showMeeting(fate, sys, *view.sysAt(fate.host));
  const Bulletin news = tell(civ(), fate);
  announce(news);
  // announce() lights only the system of the bulletin, so the second star of a fly-by is lit here.
  // The glow is read without a test, so tell() has to set one for this kind of fate.
  if (fate.kind == StarFate::SWEPT_PAST) view.map->events.glow(fate.host, *news.glow);
}

void Catastrophes::showExplosion(Galaxy::StarSys& sys) {
  SimView& sim = view.sim;
  // Comes before the return so that a system nobody looks at also loses its kept state. For the
  // shown one it has to precede loadSystem(), which would otherwise find the old state.
  sim.forgetSystem(sys);
  if (view.shownSystem() != sys.index) return;
  // The blast reaches at least 600: a system of radius 450 gets 600, one of 900 gets 900.
  sim.loadSystem(sys, false);
  // The blast passes worlds that are dead already, and moves none of them.
  if (const BodyPtr star = sim.scene.anchorBody())
    sim.scene.supernovaBlast(star, false, std::max(600.0, sysRadius(sys)), 0);
}

void Catastrophes::showMeeting(const StarFate& fate, Galaxy::StarSys& sys, Galaxy::StarSys& host) {
  SimView& sim = view.sim;
  const int shown = view.shownSystem();
  // In a fly-by both systems live on, so each is shown from its own side with the two stars
  // swapped. Otherwise sys goes into host: its rogue worlds set out, and a selection or a player
  // there moves on to host.
  if (fate.kind == StarFate::SWEPT_PAST) {
    if (shown == sys.index) plunge.begin(fate, sys, host);
    if (shown == host.index) plunge.begin(fate, host, sys);
    return;
  }
  setOut(fate);
  if (sim.map.selected == &sys) sim.map.selected = &host;
  // The shown host isn't forgotten, since the plunge plays in its live scene.
  if (shown == host.index)
    plunge.begin(fate, host, sys);
  else
    sim.forgetSystem(host);
  sim.forgetSystem(sys);
  if (shown == sys.index) sim.enterSystem(host);
}

// Turns the worlds that were thrown out into travellers. The Body is only a model from which
// describe() and bodyLine() take their data. At Traveller::MOST the remaining worlds are left out.
void Catastrophes::setOut(const StarFate& fate) {
  auto& travellers = view.sim.game.travellers;
  const int64_t seed = view.sysAt(fate.sys)->seed;
  for (const StarFate::Rogue& rogue : fate.rogues) {
    if (travellers.size() >= Traveller::MOST) return;
    const Galaxy::Planet& world = rogue.world;
    Body body(world.name, world.color, false, 0, 0, 0, 0, world.mass);
    body.setType(world.type);
    body.ringed = world.rings;
    body.seed = Body::worldSeed(seed, world.name);
    body.updateRadius();
    Traveller t;
    t.describe(body);
    t.x = rogue.x, t.y = rogue.y, t.vx = rogue.vx, t.vy = rogue.vy;
    t.line = bodyLine(body);
    travellers.push_back(std::move(t));
    // They start out at these two stars, so both are marked as passed and reached; otherwise
    // passed() and arrived() would roll harm for them there.
    for (const int from : {fate.sys, fate.host}) {
      passes.emplace(world.name, from);
      arrivals.emplace(world.name, from);
    }
  }
}
