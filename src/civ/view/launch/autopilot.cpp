/*
 * Plots launches to a chosen world and keeps craft with a destination on course. A request is
 * checked, then searched for a few trials each frame; a hit launches at once, a failure turns into
 * a wait for the next transfer window, with early tries in between. The search and the wait are
 * held in plan and waiting, and stop clears both. Course corrections run apart from this: watch
 * picks a craft whose predicted path misses, and later frames try burns for it, one craft at a
 * time.
 */
#include "civ/view/launch/autopilot.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "civ/rules/launches/launches.h"
#include "civ/rules/supply/sites.h"
#include "civ/view/civ_view.h"
#include "civ/view/flight/flight.h"
#include "world/day.h"

namespace {

// Bounds the work of each frame. A launch search and a course correction may run in the same
// frame, each with this allowance.
constexpr int TRIALS_A_FRAME = 3;
// Shares of a craft's delta-v that braking takes at best. Real arrivals are less exact, but other worlds on
// the way may help.
constexpr double EASY = 0.75, TOO_MUCH = 1.5;
// Added to a craft's dv when giving up, to tell whether Ion Drives would bring the destination
// within reach.
constexpr double ION_DRIVE_DV = 3;
constexpr int SPACECRAFT = 0;  // branch of research

constexpr double DEGREE = CivView::TAU / 360;

// Burns tried to mend a course: every delta-v in all directions, the smallest first.
constexpr std::array<double, 11> CORRECTIONS{0.01, 0.02, 0.04, 0.07, 0.11, 0.16,
                                             0.23, 0.32, 0.45, 0.62, 0.85};
// These are steps of 15 degrees, a number correct repeats, so the two must change together. With
// 11 strengths that makes 264 trials, or 88 frames at three a frame.
constexpr int DIRECTIONS = 24;

}  // namespace

// Months are 30 days: 1.4 gives "1 day", 45 gives "45 days" and 75 gives "2.5 months".
std::string fmtDays(double days) {
  if (days < 1.5) return "1 day";
  if (days < 60) return Civ::fixed(days, 0) + " days";
  return Civ::fixed(days / 30, 1) + " months";
}

bool Autopilot::available() const { return view.civ().has(Tech::TRANSFER_AUTOPILOT); }

// Worlds by their distance from the star, each followed by its moons.
std::vector<BodyPtr> Autopilot::destinations() const {
  SimView& sim = view.sim;
  const BodyPtr site = view.aim->site(), anchor = sim.scene.anchorBody();
  const std::string origin = site ? Aim::launchOrigin(*site) : std::string();
  struct Entry {
    double key;
    BodyPtr body;
  };
  std::vector<Entry> all;
  const auto add = [&](const BodyPtr& b) {
    // Without an anchor all keys are equal, and the stable sort keeps the order of the scene.
    if (!anchor) return all.push_back({0, b});
    BodyPtr host = view.flight->hostOf(*b);
    if (!host || host->isStar) host = b;
    double key = std::hypot(host->x - anchor->x, host->y - anchor->y);
    // A moon sorts by its planet's distance plus a sliver: a planet at 50 with a moon 3 away gives
    // 50 and 50.004. The added 1 puts the moon after its planet even at no distance.
    if (host != b) key += (std::hypot(b->x - host->x, b->y - host->y) + 1) * 0.001;
    all.push_back({key, b});
  };
  // Planets capture what is flown by hand before it comes to their moons.
  const auto behindPlanet = [&](const BodyPtr& b) {
    const auto orbits = orbitsOf(site, b);
    return orbits && orbits->to != b.get();
  };
  for (const BodyPtr& b : sim.scene.bodies) {
    const bool holdsCraft = view.flight->captureRing(*b) > 0;
    const bool rushes = b->visitorKind || b->type == World::COMET;  // too fast to stay with
    if (b->natural() && !b->isStar && !rushes && !b->fallInto && b->name != origin && holdsCraft &&
        (available() || !behindPlanet(b)))
      add(b);
  }
  // The wormhole's body is brought up to date before it is read. It joins the list without passing
  // the filter above.
  sim.updateWormBody();
  if (sim.worm.body) add(sim.worm.body);
  std::ranges::stable_sort(all, {}, &Entry::key);
  std::vector<BodyPtr> bodies;
  for (Entry& e : all) bodies.push_back(std::move(e.body));
  return bodies;
}

void Autopilot::cycleDestination(int step) {
  const auto all = destinations();
  if (all.empty()) return view.sim.toast("No other worlds in this system");
  BodyPtr& now = view.aim->destination;
  const auto at = std::ranges::find(all, now);
  // With no current choice, stepping forward starts from -1 and lands on the first world, stepping
  // back starts from 0 and lands on the last. Of four worlds: (-1 + 1 + 4) % 4 = 0 and (0 - 1 + 4)
  // % 4 = 3. Adding count keeps the remainder from going negative.
  const int count = int(all.size()), from = at != all.end() ? int(at - all.begin()) : step > 0 ? -1 : 0;
  now = all[size_t((from + step + count) % count)];
  stop();
}

// ---- plotting a launch

void Autopilot::forgetGame() {
  stop();
  launched = false;
  correction = {};
  // Holds names of craft already reported, so a leftover name would silence the message for a
  // craft of the same name in the next game.
  hopeless.clear();
}

void Autopilot::stop(std::string_view message) {
  if (active() && !message.empty()) view.sim.toast(std::string(message));
  plan.reset();
  waiting = {};
}

// Kinds that orbit stars are accepted for the wormhole alone. Other kinds pass even without a
// destination, which is why start tests for that separately afterwards.
bool Autopilot::takes(int kind, const BodyPtr& to) const {
  return !Flight::orbitsStars(kind) || (to && to == view.sim.worm.body);
}

// For a craft with 4 dv, braking of 3 is a share of 0.75 and still SURE, 5 is 1.25 and DOUBTFUL,
// and 6.5 is about 1.6 and HOPELESS.
Autopilot::Reach Autopilot::reach(const BodyPtr& to) const {
  const double share = leastBraking(view.aim->site(), to) / view.civ().craftDv(view.aim->kind);
  return share > TOO_MUCH ? HOPELESS : share > EASY ? DOUBTFUL : SURE;
}

void Autopilot::start() {
  Civ& civ = view.civ();
  const BodyPtr site = view.aim->site(), to = view.aim->destination;
  const int kind = view.aim->kind, sys = view.shownSystem();
  if (!site) return view.sim.toast("No launch site here");
  if (!takes(kind, to))
    return view.say(std::string(Civ::KIND_NAMES[size_t(kind)]) + " needs a solar orbit · launch it by hand");
  if (!to) return view.sim.toast("Pick a destination first");
  if (const auto cost = civ.kindCost(kind); !civ.afford(cost)) return view.say(civ.missing(cost));
  if (Sites::isSiteKind(kind)) {
    if (const std::string why = Launches::siteBlock(civ, sys, kind); !why.empty()) return view.say(why);
  } else if (const auto mats = civ.kindMats(kind); !civ.affordMats(sys, mats)) {
    return view.say(civ.needMats(sys, mats));
  }
  if (reach(to) == HOPELESS) return giveUp(site, to, "");
  // Reset here and not in search, since frame starts further searches for the same request and
  // their failures have to add up.
  fails = 0;
  search(site, to, kind);
  view.sim.toast("Autopilot plotting a course to " + to->name + "...");
}

// A full search ends any wait. frame relies on that: a plan running while waiting.on is set is an
// early try, whose failure doesn't count.
void Autopilot::search(const BodyPtr& site, const BodyPtr& to, int kind) {
  const auto window = nextWindow(site, to);
  inWindow = window && window->open();
  waiting = {};
  plan.emplace(view, site, to, kind);
}

void Autopilot::frame() {
  // Comes before the check for an active plan, since craft under way need mending even when no
  // launch is being plotted.
  if (correction.craft) correct();
  if (!active()) return;
  const BodyPtr site = plan ? plan->site : waiting.site, to = target();
  const int kind = plan ? plan->kind : waiting.kind;
  const Aim& aim = *view.aim;
  const Civ::CraftPtr station = site->craft.lock();
  const bool dark = station && !Civ::noPower(*station).empty();  // no site until it has power again
  if (!site->alive || !to->alive || (aim.site() != site && !dark) || aim.kind != kind ||
      aim.mode != Aim::LAUNCH)
    return stop("Autopilot cancelled");
  // The plan or wait is kept as it is and goes on when the station has power again.
  if (dark) return;
  if (!plan) {
    if (!asleep()) return search(site, to, kind);
    // The window is when the way is cheapest; one that will do may open long before.
    if (view.sim.frameCount < waiting.look) return;
    // Early tries begin at least 120 frames apart. The wait stays in place beside the plan, so a
    // failed try just falls back to sleeping.
    waiting.look = view.sim.frameCount + 120;
    plan.emplace(view, site, to, kind, true);
  }
  switch (plan->frame(TRIALS_A_FRAME)) {
    case LaunchSearch::SEARCHING: break;
    case LaunchSearch::FOUND: launch(); break;
    case LaunchSearch::NONE: waiting.on ? plan.reset() : fail(); break;
  }
}

void Autopilot::launch() {
  // Moved out first because stop resets the plan, while the site, the start and the destination's
  // name are still needed below.
  const LaunchSearch found = std::move(*plan);
  stop();
  const std::string& to = found.destination->name;
  const Civ::CraftPtr craft = view.aim->launchWith(*found.site, found.start(), found.kind, to);
  if (!craft) return;
  launched = true;
  craft->courseCheckFrame = view.sim.frameCount + 60;
  view.say("Autopilot: " + craft->name + " en route to " + to);
}

void Autopilot::giveUp(const BodyPtr& site, const BodyPtr& to, std::string_view when) const {
  const Civ& civ = view.civ();
  // For a craft with 4 dv the limit rises from 1.5 * 4 = 6 to 1.5 * 7 = 10.5.
  const double withIonDrives = TOO_MUCH * (civ.craftDv(view.aim->kind) + ION_DRIVE_DV);
  const bool helps =
      reach(to) == HOPELESS && !civ.has(Tech::ION_DRIVES) && leastBraking(site, to) <= withIonDrives;
  const bool more = std::ranges::any_of(Civ::TECHS, [&civ](const Tech& tech) {
    return tech.branch == SPACECRAFT && civ.forMe(tech) && !civ.has(tech.id);
  });
  view.say(to->name + " is out of reach from " + site->name + std::string(when) + " · " +
           (helps  ? "research Ion Drives or "
            : more ? "research stronger rockets or "
                   : "") +
           "launch from a closer site");
}

void Autopilot::fail() {
  // Copied before the plan they come from is reset.
  const BodyPtr site = plan->site, to = plan->destination;
  waiting = {true, site, to, plan->kind};
  const auto window = nextWindow(site, to);
  plan.reset();
  const double now = view.sim.scene.time;
  // A search may outlast the window in which it began.
  const bool failed = !window || window->open() || inWindow;
  // Failures count if the window was open at the start or the end of the search, or can't be
  // worked out at all. The third one gives up; a search wholly outside the window costs nothing.
  if (failed && ++fails == 3) {
    waiting = {};
    return giveUp(site, to, window ? " even at its transfer window" : "");
  }
  if (window && !window->open()) {
    waiting.window = now + window->days * World::DAY;
    waiting.until = now + window->nextLook() * World::DAY;
    return view.say("No transfer window to " + to->name + " right now · next window in " +
                    fmtDays(calendarDays(window->days)) +
                    " · the autopilot launches then, or sooner if a way opens");
  }
  // No time to wait for is known here, so until stays 0 and asleep goes by frames instead.
  waiting.frame = view.sim.frameCount + 240;
  view.say("No transfer window to " + to->name + " right now · the autopilot keeps watching");
}

// Looks at the window again on the way to it, since worlds don't keep to their orbits exactly.
bool Autopilot::asleep() {
  const double now = view.sim.scene.time;
  if (waiting.until <= 0) return view.sim.frameCount < waiting.frame;
  if (now < waiting.until) return true;
  const auto window = nextWindow(waiting.site, waiting.destination);
  if (!window) return false;
  // How near the best moment is near enough, in days: 2 for a period of 400, and no less than 0.05
  // for short ones.
  const double fine = std::max(0.05, 0.005 * window->period);
  // Twin stars and heavy moons make the estimate jump: a window that was due and now seems far is tried.
  const bool due = waiting.window - now < window->margin() * World::DAY;
  // In an open window it sleeps on if the best moment is still clearly ahead; more than half a
  // period away is not worth waiting for. With a closed window it sleeps on unless the moment
  // expected earlier is due.
  const bool ahead = window->open() ? window->days > fine && window->days < window->period / 2 : !due;
  if (!ahead) return false;
  waiting.window = now + window->days * World::DAY;
  waiting.until = window->open() ? waiting.window : now + window->nextLook() * World::DAY;
  return true;
}

// Worlds move slower than the calendar.
double Autopilot::calendarDays(double days) const {
  // At an orbit rate of 0.5, 10 days of the worlds' motion are 20 on the calendar.
  return view.sim.civActive() ? days / view.sim.game.orbitRate : days;
}

double Autopilot::daysToWindow() const {
  if (!waiting.on || waiting.until <= 0) return 0;
  return calendarDays(std::max(0.0, (waiting.window - view.sim.scene.time) / World::DAY));
}

std::string Autopilot::label(bool compact) const {
  if (!active()) return "Auto-launch";
  // An active autopilot that isn't waiting has to have a plan, so it is read without a test.
  if (!waiting.on) return "Plotting " + std::to_string(plan->progress()) + "%";
  if (waiting.until <= 0) return compact ? "Waiting" : "Waiting for window";
  return (compact ? "Window " : "Window in ") + fmtDays(daysToWindow());
}

// ---- craft under way

double Autopilot::scoreOf(const CraftRec& craft, const Body& body, const BodyPtr& to, double angle,
                          double dv) {
  // Tries a burn on a copy of the craft's state, leaving the body alone. The dv the burn would use
  // is taken off, so the prediction reckons with what is left. A negative score is what the
  // callers take as being on course. Each call overwrites the shared trial.
  Course course;
  course.craft = &body;
  course.kind = craft.kind;
  course.origin = craft.launchBody;
  course.state = FlightState::of(body);
  course.state.vx += dv * std::cos(angle);
  course.state.vy += dv * std::sin(angle);
  course.dv = std::max(0.0, craft.dv - dv);
  course.destination = to;
  course.destinationOnly = true;
  view.aim->predict(course, trial);
  return LaunchSearch::score(trial, to);
}

void Autopilot::watch(const Civ::CraftPtr& craft, const Body& body, bool arrived) {
  CraftRec& c = *craft;
  const BodyPtr to = view.find(c.destName);
  // A destination that can't be found any more ends the autopilot's care for this craft.
  if (!to) return c.destName.clear();
  if (arrived) {
    view.say(c.world == c.destName ? "Autopilot: " + c.name + " parked in a steady orbit around " + c.destName
                                   : "Autopilot disengaged: " + c.name + " settled around " + c.world);
    c.destName.clear();
    if (correction.craft == craft) correction = {};
    return;
  }
  const int frame = view.sim.frameCount;
  // One correction runs at a time; other craft are looked at again once it is done.
  if (correction.craft || frame < c.courseCheckFrame || !view.sim.session->flies(c.sys)) return;
  const auto within = [&](const Body& b, double share) {
    return std::hypot(b.x - body.x, b.y - body.y) < share * view.flight->hillOf(b);
  };
  const BodyPtr origin = view.find(c.launchBody);
  // A target that circles the origin is exempt, since such a craft may stay near the origin for
  // the whole trip.
  if (origin && view.flight->hostOf(*to) != origin && within(*origin, 0.6)) {  // it is still leaving
    c.courseCheckFrame = frame + 20;
    return;
  }
  if (within(*to, Flight::CAPTURE * 1.3)) return;  // about to be captured
  if (scoreOf(c, body, to, 0, 0) < 0)
    c.courseCheckFrame = frame + 150;
  else
    correction = {craft, 0};
}

// Counts through all directions of one strength before the next: trial 50 is level 2 with 0.04 dv
// at 30 degrees. The position is kept between frames, but each trial starts from the craft's
// present state, so a burn that works is made in the same call and still fits.
void Autopilot::correct() {
  const Civ::CraftPtr craft = correction.craft;
  CraftRec& c = *craft;
  const BodyPtr body = c.live.lock(), to = view.find(c.destName);
  if (!body || !body->alive || !to || !view.sim.session->flies(c.sys) ||
      std::ranges::find(view.civ().craft, craft) == view.civ().craft.end()) {
    correction = {};
    return;
  }
  for (int i = 0; i < TRIALS_A_FRAME; ++i, ++correction.next) {
    const size_t level = size_t(correction.next / DIRECTIONS);
    // Keeps at least 15% of the dv back: with 0.3 left the limit is 0.255, so 0.23 is still tried
    // and 0.32 ends the search.
    if (level >= CORRECTIONS.size() || CORRECTIONS[level] > 0.85 * c.dv) {
      // insert reports whether the name is new, so the message comes once per craft while the
      // attempts repeat every 300 frames or later.
      if (hopeless.insert(c.name).second)
        view.say("Autopilot: " + c.name + " can't correct onto " + to->name + " yet · will keep trying");
      c.courseCheckFrame = view.sim.frameCount + 300;
      correction = {};
      return;
    }
    const double angle = correction.next % DIRECTIONS * 15 * DEGREE, dv = CORRECTIONS[level];
    if (scoreOf(c, *body, to, angle, dv) >= 0) continue;
    view.flight->unrail(*body);
    body->vx += dv * std::cos(angle);
    body->vy += dv * std::sin(angle);
    c.dv -= dv;
    view.sim.scene.addFx(0xFF66C8FF, false, body->x, body->y, 0.3, 0.3f, body);
    view.say("Autopilot: " + c.name + " course correction " + Civ::fixed(dv, 2) + " dv · " +
             Civ::fixed(c.dv, 2) + " left");
    // Gives the new course 200 frames before watch judges it again.
    c.courseCheckFrame = view.sim.frameCount + 200;
    view.sim.session->craftChanged(c.name, false);
    correction = {};
    return;
  }
}
