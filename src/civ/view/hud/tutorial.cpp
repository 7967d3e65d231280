// What each step asks for, in words, and when it has been done.
#include "civ/view/hud/tutorial.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/fleet/launch_queue.h"
#include "civ/rules/research/goals.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/flight/drops.h"
#include "civ/view/flight/flight.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/pages/pages.h"
#include "platform/platform.h"
#include "ui/sfx.h"

namespace {

// Milliseconds of the uptime clock: suggestAssist() offers help once more than 30 s have gone by
// since frame() first saw the launch aim open.
constexpr int64_t PATIENCE = 30000;  // of aiming freely, before help is offered

// Plain ints, so they compare with the civilization's field without a cast. This code moves it one
// way, from SHOWN to DISMISSED, when the player closes the card or the shortage ends.
enum Shortage : int { NEVER, SHOWN, DISMISSED };  // Civ::shortageSeen

}  // namespace

// ---- steps

bool Tutorial::shortageShown() const { return view.civ().shortageSeen == SHOWN; }

// A shortage takes the card over without touching tutorialStep, so the tutorial goes on where it
// stood: at step 4 a famine gives 99, and once that card is dismissed 4 again. Card and outlines
// go by this value, while advance() works on the stored one.
int Tutorial::step() const { return shortageShown() ? int(SHORTAGE) : view.civ().tutorialStep; }

// Kept per game: a new serial number replaces the record and takes the launch counter as it stands
// for a baseline. frame() writes aimingSince through the reference, which works from const code
// because the record is mutable.
Tutorial::FirstLaunch& Tutorial::firstLaunch() const {
  if (first.game != view.sim.game.serial) first = {view.sim.game.serial, view.aim->launches, 0};
  return first;
}

// Some steps end when a thing is begun, others when it is finished: Orbital Age counts as soon as
// it holds a research slot, but Transfer Autopilot has to be known. SHORTAGE, 0 and OVER are never
// done here.
bool Tutorial::done(int step) const {
  const Civ& civ = view.civ();
  switch (step) {
    case STATION: return civ.goalFlags[Civ::GOAL_STATION];
    case ORBITAL_AGE: return civ.age() > 0 || civ.slotOf(Tech::ORBITAL_AGE) >= 0;
    case MINING_RIG: return civ.goalFlags[Civ::GOAL_MINING_RIG];
    case FARM: return HomeGoal::farmLevel(civ) >= HomeGoal::FARM_LEVEL;
    case HOME_SYSTEM: return civ.goalFlags[Civ::GOAL_HOME_SYSTEM];
    case AUTOPILOT: return civ.has(Tech::TRANSFER_AUTOPILOT);
    case FLY_ITSELF:  // an autopilot that only waits would be ended by the next step's page
      return view.autopilot->launched || !LaunchQueue::pending(civ).empty();
    case NEXT_GOALS: return view.pages->open == Pages::GOALS;
    default: return false;
  }
}

// Takes at most one step a call, so steps that were already done are ticked off one a frame, each
// with its own message. A step of 0 means not begun and becomes the first one; NEXT_GOALS leaves
// through finish(), so the number is not raised past it.
void Tutorial::advance() {
  Civ& civ = view.civ();
  int& step = civ.tutorialStep;
  if (step == 0) step = STATION;
  if (!done(step)) return;
  if (step == NEXT_GOALS) return finish();
  view.say("Tutorial step " + std::to_string(step) + " done");
  Sfx::play(Sfx::ORBIT);
  ++step;
}

// It ends for all who play this civilization, so they all hear of it.
void Tutorial::finish() {
  // A negative step makes frame() return early and keeps card and outlines away, unless a shortage
  // is shown. advance() begins anew only from 0, so the tutorial stays over.
  view.civ().tutorialStep = OVER;
  view.civ().tell("Tutorial complete! Goals (the flag, top right) always shows what to aim for next");
}

// True tells the caller that the tap belonged to this card. TUTORIAL_DONE is taken even if the
// step has changed since the button was drawn; the test of the step keeps the closing message from
// being told twice.
bool Tutorial::onUi(int id) {
  Civ& civ = view.civ();
  if (id == Cmd::TUTORIAL_DONE) {
    if (civ.tutorialStep == NEXT_GOALS) finish();
    return true;
  }
  if (id != Cmd::TUTORIAL_CLOSE) return false;
  if (shortageShown()) {
    civ.shortageSeen = DISMISSED;
  } else {
    civ.tutorialStep = OVER;
    civ.tell("Tutorial skipped. The Goals list shows what to do next");
  }
  return true;
}

void Tutorial::frame() {
  Civ& civ = view.civ();
  // While a shortage is shown the steps stand still, because this branch returns before advance().
  // Goal flags raised meanwhile still count afterwards, as done() reads the state and not events.
  if (shortageShown()) {
    if (civ.shortage) return;
    civ.shortageSeen = DISMISSED;
    return view.say("Keep farms ahead of your population and the famine won't come back");
  }
  if (civ.colonies.empty()) civ.tutorialStep = OVER;  // nobody is left to be taught
  if (civ.tutorialStep < 0) return;
  advance();
  // Asked in each running frame, whether aiming or not, so that the launch baseline isn't first
  // taken in the middle of an attempt. The time is noted once a game: leaving the aim and coming
  // back doesn't restart the 30 s.
  FirstLaunch& start = firstLaunch();
  if (civ.tutorialStep == STATION && view.aim->mode == Aim::LAUNCH && !start.aimingSince)
    start.aimingSince = kx_time_uptime_ms();

  // The research map is large: it opens on what is to be researched.
  const bool onMap = view.pages->open == Pages::RESEARCH && view.pages->atlasShown;
  // Acts on the frame in which the map appears, not while it stays open; otherwise the player
  // could select nothing else during this step.
  if (onMap && !wasOnMap && civ.tutorialStep == AUTOPILOT) {
    view.pages->atlas.selected = Tech::TRANSFER_AUTOPILOT;
    view.pages->atlas.showSelected();
  }
  wasOnMap = onMap;
}

// Fills the three counts that station(), wantedPayload() and dropText() rely on. They come from
// the scene, so while another system is shown, or home isn't found, the last counts stand instead
// of being overwritten by zeros.
void Tutorial::countHomeMoons() {
  Civ& civ = view.civ();
  const BodyPtr home = view.shownSystem() == civ.homeSys ? view.find(civ.homeWorld) : nullptr;
  if (!home || view.flight->hillOf(*home) <= 0) return;
  int moons = 0, used = 0, scopes = 0;
  for (const BodyPtr& b : view.sim.scene.bodies) {
    if (!b->natural() || !b->moon || b->isStar || view.flight->hostOf(*b) != home) continue;
    const Colony* colony = civ.colony(civ.homeSys, b->name);
    ++moons;
    // Each test adds 0 or 1, and a moon without a colony adds 0 to both. Two moons, one mined and
    // one with an active telescope colony, give moons 2, used 2, scopes 1.
    used += colony && (colony->active || colony->mineLevel > 0);
    scopes += colony && colony->telescope;
  }
  const bool changed = moons != civ.homeMoons || used != civ.homeMoonsUsed || scopes != civ.homeMoonScopes;
  civ.homeMoons = moons;
  civ.homeMoonsUsed = used;
  civ.homeMoonScopes = scopes;
  if (changed && view.sim.session->decides()) civ.checkGoals();  // no day may follow: time can stand still
}

// ---- words

bool Tutorial::suggestAssist() const {
  // Help is offered in the first step alone and while aiming is free. Either a second launch by
  // hand in this game brings it (baseline 5, counter 7: 2 > 1) or the time spent, where 0 means
  // that aiming hasn't begun.
  if (view.civ().tutorialStep != STATION || !Aim::free) return false;
  const FirstLaunch& start = firstLaunch();
  return view.aim->launches - start.before > 1 ||
         (start.aimingSince && kx_time_uptime_ms() - start.aimingSince > PATIENCE);
}

// Of the steps that drop something from the station: a rig first, then a telescope for the home's moons.
int Tutorial::wantedPayload() const {
  // The telescope waits until some moon is in use. With 2 moons and none used, a rig is wanted;
  // with 1 used and no telescope, a telescope; once a telescope stands, a rig again. A home
  // without moons gets rigs throughout.
  const Civ& civ = view.civ();
  const bool telescope = civ.tutorialStep == HOME_SYSTEM && civ.homeMoons > 0 && civ.homeMoonScopes == 0 &&
                         civ.homeMoonsUsed > 0;
  return telescope ? Civ::TELESCOPE_BASE : Civ::MINING_RIG;
}

bool Tutorial::covered() const { return view.pages->open == Pages::NONE && view.sim.selected; }

bool Tutorial::launchesHere() const {
  const Colony* colony = covered() ? view.civ().colony(view.shownSystem(), view.sim.selected->name) : nullptr;
  return colony && colony->spaceport;
}

std::string Tutorial::tap(std::string_view control) const {
  return (covered() ? "Close this panel, then tap " : "Tap ") + std::string(control);
}

// Picks its words by the tests with which wantsLaunch() picks the control, so a change to one has
// to be made to the other.
std::string Tutorial::launchText(std::string_view purpose) const {
  return (launchesHere() ? "Tap Launch from here" : tap("Launch")) + std::string(purpose);
}

std::string Tutorial::aimText() const {
  const std::string& home = view.civ().homeWorld;
  const Prediction& ahead = view.aim->prediction;
  // An arrival elsewhere also turns the path green, so the colour alone would send a beginner to
  // another body. ahead.body is read in this case alone, when the prediction ends at one.
  const bool leavesHome =  // green, too
      !ahead.path.empty() && ahead.end == Prediction::ARRIVES && ahead.marked;
  return (view.sim.controls.device == Controls::PAD
              ? "Push the left stick where you want to go, and confirm when the path turns GREEN "
              : "Press on " + home +
                    " (or anywhere), drag back to aim, and let go when the path turns GREEN ") +
         "(a stable orbit). " +
         (leavesHome ? "This path leads to " + ahead.body->name + ": less power keeps it around " + home + "."
                     : "It lifts off from the side of " + home + " where your aim runs along the surface.") +
         (suggestAssist() ? " Finding it hard? Tap Free aim to switch on Aim Assist: rough aims lock onto an "
                            "orbit for you."
                          : "");
}

// Empty at the top speed and where the session won't let the player change time. The index counts
// from 0: of 4 speeds, index 3 is the fastest, as 3 + 1 >= 4.
std::string_view Tutorial::fasterHint() const {
  const SimView& sim = view.sim;
  const bool fastest = size_t(sim.speedIndex) + 1 >= sim.speeds().size();
  return !fastest && sim.session->mayChangeTime() ? " · Faster speeds up time" : "";
}

// Without income there is no day to name.
std::string Tutorial::waiting(const std::string& what, double days) const {
  // Catches what the callers' divisions yield: 60 missing at a rate of 0 is infinite, at a falling
  // -2 it is -30. Other waits are rounded up, so 2.1 days are shown as 3.
  if (!std::isfinite(days) || days < 0) return what;
  return what + " · " + fmtDays(std::ceil(days)) + " left" + std::string(fasterHint());
}

// Empty means that neither time nor science holds the research back. With a cost of 100, 40 in
// hand and 5 a day, the wait is 60 / 5 = 12 days.
std::string Tutorial::researchWait(int id) const {
  const Civ& civ = view.civ();
  const Tech& tech = Civ::TECHS[size_t(id)];
  if (const int slot = civ.slotOf(id); slot >= 0)
    return waiting("Being researched", civ.slotLeft[size_t(slot)] / civ.researchSpeed());
  const double missing = civ.techSci(tech) - civ.res[Civ::SCIENCE], rate = civ.rate[Civ::SCIENCE];
  if (missing <= 0) return {};
  const std::string cost =
      std::string(tech.name) + " costs " + Civ::fmt(civ.techSci(tech)) + " science: your people gather it";
  return waiting(cost, missing / rate);
}

// Of resources alone: key materials are ordered by asking for what needs them.
std::string Tutorial::priceWait(std::string_view what, const Civ::Cost& cost) const {
  const Civ& civ = view.civ();
  const std::string missing = civ.missing(cost);
  if (missing.empty()) return {};
  // The resources come in side by side, so the slowest decides: 30 short at 10 a day is 3 days, 20
  // short at 4 a day is 5, and the wait is 5. One that is short and has no income makes the wait
  // infinite, and the text then points to the market.
  double days = 0;
  for (size_t r = 0; r < cost.size(); ++r)
    if (cost[r] > civ.res[r])
      days = std::max(days, civ.rate[r] > 0 ? (cost[r] - civ.res[r]) / civ.rate[r] : INFINITY);
  const std::string price = std::string(what) + ": " + lower(missing);
  return std::isfinite(days) ? waiting(price, days) : price + " · get it at the market in Supply";
}

// Empty means that the step can be done now. text(), wants(), wantedBody() and onThisPage() all
// ask this, so a reason returned here replaces the instruction and takes the outline off the thing
// itself.
std::string Tutorial::waitFor(int step) const {
  const Civ& civ = view.civ();
  const auto launch = [&](int kind) { return priceWait(Civ::KIND_NAMES[size_t(kind)], civ.kindCost(kind)); };
  switch (step) {
    case STATION: return launch(Civ::ORBITAL_STATION);
    case ORBITAL_AGE: return researchWait(Tech::ORBITAL_AGE);
    case MINING_RIG:
    case HOME_SYSTEM: {
      // Comes before any price: otherwise the cost of the next pod would hide dropText()'s message
      // that one is on its way down.
      if (dropping()) return {};
      const Civ::CraftPtr from = station();
      if (!from) return launch(Civ::ORBITAL_STATION);
      if (const std::string dark = Civ::noPower(*from); !dark.empty())
        return dark + std::string(fasterHint());
      const int payload = wantedPayload();
      return priceWait(Civ::PAYLOAD_NAMES[size_t(payload)], civ.dropCost(civ.homeSys, payload));
    }
    case FARM: return priceWait("Farm", Civ::farmCost(HomeGoal::farmLevel(civ)));
    case AUTOPILOT: return researchWait(Tech::TRANSFER_AUTOPILOT);
    case FLY_ITSELF:  // what is put off is paid for when it leaves
      return view.autopilot->active() ? std::string() : launch(view.aim->kind);
    default: return {};
  }
}

Civ::CraftPtr Tutorial::station() const {
  const Civ& civ = view.civ();
  const auto& all = civ.craft;
  // The first match will do. With home moons it has to circle the homeworld, whose moons are the
  // targets; a home without any accepts a station around another world of the system.
  const auto at = std::ranges::find_if(all, [&civ](const Civ::CraftPtr& c) {
    return c->kind == Civ::ORBITAL_STATION && c->placed && c->sys == civ.homeSys &&
           (c->world == civ.homeWorld || civ.homeMoons == 0);
  });
  return at == all.end() ? nullptr : *at;
}

Civ::CraftPtr Tutorial::underway() const {
  const auto& all = view.civ().craft;
  const auto at = std::ranges::find_if(all, [](const Civ::CraftPtr& c) {
    return c->kind == Civ::ORBITAL_STATION && !c->placed && !c->live.expired();
  });
  return at == all.end() ? nullptr : *at;
}

bool Tutorial::dropping() const {
  return std::ranges::any_of(view.drops->pods, [](const Pod& pod) { return !pod.remote; });
}

bool Tutorial::longWait() const {
  return view.autopilot->daysToWindow() > 100 && view.sim.session->takesOrders();
}

std::string Tutorial::flightText() const {
  if (!view.autopilot->active()) return "Pick a planet with the DESTINATION arrows, then tap Auto-launch.";
  const double days = view.autopilot->daysToWindow();
  if (days <= 0) return "The autopilot looks for a way and launches by itself.";
  return "The way to " + view.autopilot->target()->name + " opens within " + fmtDays(days) +
         ": the autopilot launches as soon as it does, unless you open a page" +
         (longWait() ? ". To go on meanwhile, open the launch schedule and add this flight to the queue"
                     : std::string(fasterHint()));
}

bool Tutorial::astray(int step) const {
  // These steps speak of controls and pages, which don't depend on the system in view. For the
  // rest hidden matters, which drawCard() sets before it asks for the text.
  const bool anywhere = step == ORBITAL_AGE || step == AUTOPILOT || step == NEXT_GOALS || step == SHORTAGE;
  if (anywhere || view.pages->open != Pages::NONE) return false;
  return view.shownSystem() != view.civ().homeSys || hidden;
}

// Or a tap there would take another body. Asked before the card lies among the controls: its own edge counts
// as it was. What has been lost has to come out a little farther, because the card's height changes with what
// it says.
bool Tutorial::lostToView(const Body& body) const {
  SimView& sim = view.sim;
  const float x = sim.camera.wx(body.x), y = sim.camera.wy(body.y);
  if (!RectF(0, 0, float(sim.width), float(sim.height)).contains(x, y)) return true;
  if (view.aim->mode != Aim::OFF) return false;  // the pull may begin anywhere
  // Another body on top, a control or the card would take the tap. cardBottom is that of the last
  // card drawn. At density 2 and a card ending at 300, a body is lost below y = 300 and back only
  // from 300 + 80 = 380, which keeps the card from flickering between two heights.
  return sim.bodyAt(x, y).get() != &body || sim.hitUi(x, y) ||
         y < cardBottom + (hidden ? 40 * sim.density : 0);
}

void Tutorial::keepInView() {
  const BodyPtr body = wantedBody(), home = view.sim.selected;
  if (!body || !body->craftKind || !home) return;
  const Orbit* const orbit = view.flight->orbitOf(*body);
  // In orbit around the selected body the farthest point counts, so the station stays in view all
  // the way round; otherwise its distance now.
  const double reach =
      orbit && orbit->host == home ? orbit->apo : std::hypot(body->x - home->x, body->y - home->y);
  // Zooms out, never in, since the present zoom is the upper limit. With a shorter side of 1000, a
  // reach of 900 gives 180 / 900 = 0.2: a zoom of 0.5 drops to 0.2, one of 0.1 stays.
  view.sim.camera.zoom =
      std::clamp(std::min(view.sim.width, view.sim.height) * 0.18 / reach, 0.02, view.sim.camera.zoom);
}

// The cases run in the order in which the player meets them: no station, a pod falling, the drop
// page open, the station selected, and last the station still to be tapped. Each one relies on
// those before it having returned.
std::string Tutorial::dropText() const {
  const Civ& civ = view.civ();
  const Civ::CraftPtr from = station();
  if (!from) {
    return view.aim->mode == Aim::LAUNCH ? aimText()
                                         : launchText(" to put a station in orbit around " + civ.homeWorld +
                                                      ": the next step needs one.");
  }
  const std::string payload(Civ::PAYLOAD_NAMES[size_t(wantedPayload())]), &home = civ.homeWorld;
  if (dropping()) return "It is on its way down.";
  std::string where = "one of " + home + "'s moons";
  if (wantedPayload() == Civ::TELESCOPE_BASE) {
    where = civ.homeMoons < 2 ? home + "'s moon (it can share it with the mine)"
                              : where + " (a clean one sees best)";
  } else if (civ.homeMoons == 0) {
    where =
        civ.tutorialStep == HOME_SYSTEM ? "another world in your home system" : home + " or a nearby world";
  }
  if (view.pages->open == Pages::DROP) return "Pick " + payload + " for " + where + ".";
  if (view.sim.selected == from->live.lock()) return "Tap Drop.";
  return "Tap your station (circled) to drop a " + payload + " on " + where + ".";
}

std::string Tutorial::onThisPage() const {
  // onPage() accepts every page during a shortage, but the instructions for buying fit Supply
  // alone, hence the extra test.
  if (step() < STATION || !onPage() || !waitFor(step()).empty() ||
      (shortageShown() && view.pages->open != Pages::SUPPLY))
    return {};
  std::string reworded;
  return std::string(Civ::say(view.civ().species, text(step()), reworded));
}

std::string Tutorial::text(int step) const {
  const Civ& civ = view.civ();
  const std::string& home = civ.homeWorld;
  const int page = view.pages->open;
  const bool aiming = view.aim->mode == Aim::LAUNCH;
  // The order matters: a reason to wait beats everything, then comes the way back to the view, and
  // then the step. A player who can't pay yet isn't sent home for nothing.
  if (std::string wait = waitFor(step); !wait.empty()) return wait;
  if (astray(step)) {
    const BodyPtr body = wantedBody();
    return tap("Home") + (body && body->craftKind ? " to see your station." : " to return to " + home + ".");
  }
  switch (step) {
    case STATION:
      if (aiming) return aimText();
      if (view.aim->launches == firstLaunch().before)
        return launchText(" to get ready to put a station in orbit.");
      if (const Civ::CraftPtr away = underway())
        return away->name + " is still flying. " + launchText(" to try again around " + home + ".");
      return launchText(" to try again.");
    case ORBITAL_AGE:
      if (page != Pages::RESEARCH) return tap("Research") + ".";
      return std::string("Start the Orbital Age: tap the ") +
             (view.pages->atlasShown ? "centre of the map, then Start research." : "glowing button.");
    case MINING_RIG:
    case HOME_SYSTEM: return dropText();
    case FARM:
      return view.sim.selected && view.sim.selected->name == home
                 ? "Tap the Farm upgrade until it reaches level " + std::to_string(HomeGoal::FARM_LEVEL) + "."
                 : "Tap " + home + " (circled) to open your homeworld.";
    case AUTOPILOT:
      if (page != Pages::RESEARCH) return tap("Research") + ".";
      return view.pages->atlasShown ? "Tap Transfer Autopilot, then Start research."
                                    : "Research Transfer Autopilot: tap the glowing button.";
    case FLY_ITSELF: return aiming ? flightText() : launchText(".");
    case NEXT_GOALS:
      return "You're set up. To win: settle other planets, research the Jump Drive, spread to 4 star "
             "systems and build the Ascension Gate. Tap Goals to see your next target.";
    case SHORTAGE:
      // Asked before robotic(), or units short of structurals would be told to buy energy. why()
      // keeps the same order, so both halves of the card speak of one shortage.
      if (civ.lacksRepairs()) {
        return page == Pages::SUPPLY
                   ? "The market, at the top of Supply, swaps resources for credits. Buy structurals "
                     "there to repair your units now. Short of credits? Sell spare fuel first. Prices climb "
                     "as you buy and drift back over time."
                   : "Your units are short of structurals. They power down to save them, and the rest grow "
                     "restless: everyone except the mine and plant crews produces up to 45% less until the "
                     "blackout ends. Tap Supply to buy structurals at the market.";
      }
      if (civ.robotic()) {
        return page == Pages::SUPPLY
                   ? "The market, at the top of Supply, swaps resources for credits. Buy energy there to "
                     "power your units now (and structurals if repairs have run dry). Short of credits? "
                     "Sell spare fuel first. Prices climb as you buy and drift back over time."
                   : "Your units are short of energy. They power down to save it, and the rest grow "
                     "restless: everyone except the plant crews produces up to 45% less until the "
                     "blackout ends. Tap Supply to buy energy at the market.";
      }
      return page == Pages::SUPPLY
                 ? "The market, at the top of Supply, swaps resources for credits. Buy food there to feed "
                   "your people now. Short of credits? Sell spare structurals or volatiles first. Prices "
                   "climb as you buy and drift back over time."
                 : "Your people are starving. Hungry people grow restless: everyone except the farmers "
                   "produces up to 45% less until the famine ends. Tap Supply to buy food at the market.";
    default: return {};
  }
}

// drawCard() shows these words without passing them through Civ::say(), so what differs between
// species is spelled out here. An empty result, as for NEXT_GOALS, makes the card leave the
// reasons out.
std::string Tutorial::why(int step) const {
  const Civ& civ = view.civ();
  const bool robots = civ.robotic();
  switch (step) {
    case STATION:
      return "Your goal: grow one planet into a civilisation across the stars. Stations are the first "
             "step: they drop your mines, settlers and spaceports. " +
             std::string(
                 civ.aquatic() ? "Your people are aquatic: they live in the seas, so ocean worlds "
                                 "(and the hidden seas under ice) hold the most of them."
                 : robots ? "Your people are robots: they live on bare rock, need no air or domes, and run "
                            "on energy and structurals instead of food."
                          : "Your people live on land: continents and living worlds hold the most of them.");
    case ORBITAL_AGE:
      return "Space ages unlock new technology. Each age opens the next stage of your civilisation.";
    case MINING_RIG:
      return "Structurals (iron, nickel, titanium) build every craft and upgrade. Rocky worlds and moons "
             "are rich in them; volatiles (hydrogen, water, ices) are the propellant, from ice worlds and "
             "giants.";
    case FARM:
      return robots ? "Energy limits how many units you can run, and units drive your science and credits."
                    : "Food limits your population, and population drives your science and credits.";
    case HOME_SYSTEM: return "A finished home system pays for everything that comes next.";
    case AUTOPILOT: return "The autopilot does the orbit maths, so reaching other planets is easy.";
    case FLY_ITSELF: return "Other planets are how you grow past one world.";
    case SHORTAGE:
      if (civ.lacksRepairs())
        return "Blackouts come with a growing machine civilisation: units are built until structurals run "
               "short, then they power down until the supply evens out. Dormant units wake when repairs go "
               "on. Mines (tap a world) are the lasting fix.";
      return robots ? "Blackouts come with a growing machine civilisation: units are built until energy runs "
                      "short, then they power down until the supply evens out. Dormant units wake when power "
                      "returns. Power plants (tap a world) are the lasting fix; keep some metal for repairs "
                      "too."
                    : "Famine is part of a growing civilisation: people multiply until food runs short, then "
                      "the population shrinks until the food evens out. Farms (tap a world) are the lasting "
                      "fix.";
    default: return {};
  }
}
