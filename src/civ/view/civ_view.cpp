/*
 * Joins a civilization's rules to the game on show: it owns the parts that draw, steer and tell,
 * and hands events from the simulation to the part concerned. tick moves time on and frame
 * refreshes what is seen; both begin with prepare, which ties the view to a new game before any
 * part reads it. pendingDays holds time that has passed on show but not yet in the rules, so the
 * present is civ().day plus pendingDays. Only a session that decides rolls events and runs the
 * rules; a guest just adds the days to its clock.
 */
#include "civ/view/civ_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/days.h"
#include "civ/rules/exploration/sight.h"
#include "civ/rules/rivals/rivals.h"
#include "civ/view/events/arsenal.h"
#include "civ/view/events/catastrophes.h"
#include "civ/view/events/news.h"
#include "civ/view/events/star_events.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/figures/nebula.h"
#include "civ/view/figures/ship_art.h"
#include "civ/view/flight/drops.h"
#include "civ/view/flight/flight.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hud/cards.h"
#include "civ/view/hud/hud.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/aim_screen.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/launch/launch_executor.h"
#include "civ/view/live_worlds.h"
#include "civ/view/map/civ_map.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/merchants.h"
#include "civ/view/pages/pages.h"
#include "civ/view/picker/picker.h"
#include "civ/view/system/system_art.h"
#include "civ/view/traffic/traffic.h"
#include "ui/sfx.h"
#include "world/day.h"

CivView::CivView(SimView& sim)
    : sim(sim),
      flight(std::make_unique<Flight>(*this)),
      aim(std::make_unique<Aim>(*this)),
      autopilot(std::make_unique<Autopilot>(*this)),
      queued(std::make_unique<LaunchExecutor>(*this)),
      drops(std::make_unique<Drops>(*this)),
      art(std::make_unique<SystemArt>(*this)),
      craftArt(std::make_unique<CraftArt>(sim)),
      shipArt(std::make_unique<ShipArt>(sim)),
      nebulae(std::make_unique<NebulaArt>(sim)),
      map(std::make_unique<CivMap>(*this)),
      cards(std::make_unique<Cards>(sim)),
      hud(std::make_unique<CivHud>(*this)),
      hub(std::make_unique<Hub>(*this)),
      pages(std::make_unique<Pages>(*this)),
      diplomacy(std::make_unique<DiplomacyPages>(*this)),
      picker(std::make_unique<Picker>(*this)),
      help(std::make_unique<HelpCards>(*this)),
      news(std::make_unique<News>(*this)),
      starEvents(std::make_unique<StarEvents>(*this)),
      catastrophes(std::make_unique<Catastrophes>(*this)),
      arsenal(std::make_unique<Arsenal>(*this)),
      merchants(std::make_unique<Merchants>(*this)),
      traffic(std::make_unique<Traffic>(*this)) {}

// Defaulted here, where the headers of the parts are included: unique_ptr needs the complete type
// to destroy what it holds.
CivView::~CivView() = default;

// ---- the game on show

int CivView::shownSystem() const { return sim.game.here() ? sim.game.currentSystem->index : -1; }

// Null without a galaxy or for a number outside it, such as the -1 of shownSystem.
Galaxy::StarSys* CivView::sysAt(int sys) const {
  const auto& galaxy = sim.game.galaxy;
  return galaxy && sys >= 0 && sys < int(galaxy->systems.size()) ? &galaxy->systems[size_t(sys)] : nullptr;
}

BodyPtr CivView::find(std::string_view name) const {
  if (name.empty()) return nullptr;
  // The mouth of the wormhole is asked first, and craft are passed over, so one that shares a
  // world's name is never returned.
  if (const BodyPtr& mouth = sim.worm.body; mouth && mouth->name == name) return mouth;
  const auto& bodies = sim.scene.bodies;
  const auto at =
      std::ranges::find_if(bodies, [name](const BodyPtr& b) { return b->natural() && b->name == name; });
  return at == bodies.end() ? nullptr : *at;
}

void CivView::say(std::string_view text) {
  std::string reworded;
  sim.toast(std::string(Civ::say(civ().species, text, reworded)));
}

// Plays the sound that suits the outcome, then says its text. Refusals and plain successes make no
// sound of their own here.
void CivView::show(const Outcome& outcome) {
  switch (outcome.kind) {
    case Outcome::REFUSED:
    case Outcome::DONE: break;
    case Outcome::BUILT: Sfx::play(Sfx::BUILD); break;
    case Outcome::LANDED: Sfx::play(Sfx::BUILD, 0.8f); break;
    case Outcome::LAUNCHED: Sfx::play(Sfx::LAUNCH); break;
    case Outcome::DEPARTED: Sfx::play(Sfx::JUMP); break;
    case Outcome::DROPPED: Sfx::play(Sfx::DROP); break;
  }
  if (!outcome.text.empty()) say(outcome.text);
}

std::string CivView::richSystem() {
  const auto& known = map->card.facts.knownRich();
  const Galaxy::StarSys* sys = known.empty() ? nullptr : sysAt(known.front().sys);
  return sys ? sys->name : std::string();
}

// Empty unless the home system is on show, and find then gives null for it.
std::string_view CivView::homeWorld() const {
  return sim.game.civ && shownSystem() == civ().homeSys ? std::string_view(civ().homeWorld)
                                                        : std::string_view();
}

// ---- days

void CivView::prepare() {
  Civ& c = civ();
  // The exchange stores the new serial as it compares, so the reset runs once for each game,
  // whichever of the callers comes first.
  if (std::exchange(worldsOf, sim.game.serial) != sim.game.serial) {
    worlds = std::make_shared<LiveWorlds>(*this, sim.game.galaxy);
    // The rules hold the live worlds only weakly; this view keeps them alive.
    c.worlds->live = worlds;
    // Days left over from the last game mustn't pass in this one.
    pendingDays = 0;
    // In a game whose gate is already done, the ascension page counts as seen and doesn't open
    // again.
    ascensionSeen = c.gateDone;
    pages->open = Pages::NONE;
    picker->close();
    drops->pods.clear();
    autopilot->forgetGame();
  }
  // Outside the block above, since a session may begin or end during a game.
  c.solo = !sim.session->live();
}

void CivView::systemsStored() {
  // Before the first prepare there are no worlds to renew.
  if (worlds) worlds->renew();
}

// A guest's days are another player's: it sees what they bring, and throws no dice of its own.
bool CivView::decides() const { return sim.session->decides(); }

double CivView::sinceMidnight() const {
  const double now = civ().day + pendingDays;
  return now - std::floor(now);
}

// Moves the game on by one step. Midnights are rolled first, then lost craft are removed and
// queued launches and merchants get their turn, and the rules catch up last.
void CivView::tick(double frameStep) {
  const double days = frameStep / World::DAY;
  prepare();
  lookAround(days);
  if (decides() && !civ().rivalsPlaced) Rivals::place(civ(), sim.session->homes());

  const double before = std::floor(civ().day + pendingDays);
  pendingDays += days;
  // Counts the whole days crossed, including time still pending. From day 4.99, a step of 0.02
  // reaches 5.01, which makes one midnight; a long step can cross several.
  const int midnights = int(std::floor(civ().day + pendingDays) - before);
  if (decides()) rollDays(midnights);
  removeLost();
  if (decides()) {
    queued->tick();
    merchants->tick(days);
  } else {
    // A guest rolls nothing, but its catastrophes still hear of each midnight.
    for (int i = 0; i < midnights; ++i) catastrophes->guestDay();
    sim.session->addLocalDays(days);
  }

  // The rules run in small batches, and never fall behind a midnight that was rolled.
  constexpr double BATCH = 0.02;
  // The exchange empties pendingDays before the rules run, so that nothing they call counts those
  // days twice.
  if (pendingDays > BATCH || midnights > 0) runRules(std::exchange(pendingDays, 0));
}

// Guests look too. However many days a step brings, they lead to one look, and the count starts
// again from 0.
void CivView::lookAround(double days) {
  if ((daysSinceLook += days) < 1) return;
  daysSinceLook = 0;
  Sight::renew(civ(), shownSystem());
}

// One full round for each midnight. runRules comes later in the tick, so civ().day doesn't hold
// these days yet.
void CivView::rollDays(int midnights) {
  for (; midnights > 0; --midnights) {
    starEvents->day();
    catastrophes->day();
    Days::midnight(civ());
  }
}

void CivView::removeLost() {
  // The list is emptied as it is taken, so each loss is handled once. A craft without a body on
  // show has nothing to mark.
  for (const Civ::CraftPtr& lost : std::exchange(civ().lostCraft, {}))
    if (const BodyPtr body = lost->live.lock()) body->alive = false;
}

void CivView::runRules(double days) {
  if (decides())
    Days::pass(civ(), days);
  else
    civ().day += days;  // until the next state of the one who decides
  flight->arriveLive();
}

// Colonies measure their room by their world's surface; a home world has one of its own.
static void measureColonies(CivView& view) {
  Civ& civ = view.civ();
  for (Colony& c : civ.colonies) {
    // Mass comes first, because the zones are worked out with it. Both are filled in only where
    // missing, so this costs little in later frames.
    if (c.mass <= 0) c.mass = civ.worlds->mass(c.sys, c.world);
    if (!c.zones) c.zones = civ.worlds->zones(c.sys, c.world, c.type, c.mass);
  }
  const BodyPtr home = view.find(view.homeWorld());
  const int style = Worlds::HOME_STYLE[size_t(std::clamp(civ.species, 0, 2))];
  // The look is thrown away only when the style really changes; otherwise it would have to be made
  // again in each frame.
  if (!home || home->homeStyle == style) return;
  home->homeStyle = style;
  home->look.reset();
}

void CivView::frame() {
  prepare();
  // Before anything that calls find, which looks at the mouth first.
  sim.updateWormBody();
  measureColonies(*this);
  flight->frame();
  drops->frame();
  catastrophes->frame();
  news->frame();
  hub->frame();
  traffic->frame();
  map->events.frame();
  map->marks.frame();
  map->territories.frame();
  // Opens the page once, when the gate is done. The flag is touched only after that, so it can't
  // be used up early.
  if (civ().gateDone && !std::exchange(ascensionSeen, true)) pages->show(Pages::ASCENSION);
  // Selecting something else, or nothing, takes back a scrapping that was waiting to be confirmed.
  if (!sim.selected || !scrapping.armed(sim.selected->name)) scrapping.disarm();
  aim->frame();
  autopilot->frame();
  if (!sim.mapOpen()) help->frame();
  // Aiming needs its own screen. Any page is closed first, and the screen opens only if it isn't
  // there yet.
  if (aim->mode != Aim::OFF && !sim.screens.find<AimScreen>()) {
    pages->open = Pages::NONE;
    sim.screens.open<AimScreen>(*this);
  }
  hud->frame();
}

void CivView::substep(double h) {
  flight->substep();
  catastrophes->substep(h);
}

void CivView::opened() {
  hub->clear();
  if (sim.game.civ) catastrophes->opened();
}

void CivView::systemLoaded() {
  // Systems can load before there is a civilization or a galaxy, and then none of the parts has
  // anything to do.
  if (!sim.game.civ || !sim.game.galaxy) return;
  prepare();
  worlds->renew();
  sim.updateWormBody();  // craft may stay beside the mouth
  // Aims and queued launches belong to the system that was left, so they are dropped, and pods
  // still falling are landed before flight takes up the new one.
  aim->cancel();
  queued->reset();
  drops->landAll();
  flight->systemLoaded();
  traffic->merchants.systemLoaded();
  catastrophes->systemLoaded();
}

// ---- craft

void CivView::syncCrafts() {
  drops->landAll();  // in the game that has paid for them
  flight->syncCrafts();
}
std::vector<BodyPtr> CivView::settled(std::vector<BodyPtr> bodies) const {
  return catastrophes->settled(std::move(bodies));
}
bool CivView::steers(const Body& body) const { return flight->railed(body); }
void CivView::craftLost(Body& body, std::string_view reason) { flight->lost(body, reason); }
void CivView::craftGone(const Body& body) { flight->gone(body); }
bool CivView::hasCraftIn(int sys) const {
  return std::ranges::any_of(civ().craft, [sys](const Civ::CraftPtr& c) { return c->sys == sys; });
}

// ---- what happens to systems and their bodies

bool CivView::inEncounter(int sys) const { return sim.game.civ && catastrophes->meets(sys); }
bool CivView::travellerArrives(Traveller& traveller, Galaxy::StarSys& sys) {
  return catastrophes->arrived(traveller, sys.index);
}
void CivView::travellerPasses(const Traveller& traveller, Galaxy::StarSys& sys) {
  catastrophes->passed(traveller, sys.index);
}
void CivView::visitorImpact(Body& visitor, Body& into) { catastrophes->touched(visitor, into); }
void CivView::worldsCollide(Body& heavy, Body& light, double speed) {
  // Collisions also happen in games where no civilization is active; those are left alone here.
  if (sim.civActive()) catastrophes->collided(heavy, light, speed);
}
void CivView::replay(std::string_view payload) {
  if (sim.game.civ) catastrophes->replay(payload);
}

// ---- drawing

bool CivView::drawNebulaTint(Canvas& canvas) { return nebulae->drawSky(canvas); }
void CivView::drawNebulaLocal(Canvas& canvas) { nebulae->drawCloud(canvas); }

void CivView::drawBehindBodies(Canvas& canvas) { art->drawBehindBodies(canvas); }
void CivView::reserveLabels() { art->reserveLabels(); }

void CivView::drawWorld(Canvas& canvas) {
  art->drawWorld(canvas);
  // Drawn after the system's art, so that the aim lies on top.
  aim->draw(canvas);
}

void CivView::layOut(Sheet& sheet) {
  hud->layOut(sheet);
  hub->chat.layOut(sheet);
}

bool CivView::alarm() const { return news->alarmed(); }
