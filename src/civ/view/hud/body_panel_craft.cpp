// What the panel says of a selected craft, and what it can be told to do.
#include <algorithm>
#include <cmath>

#include "civ/rules/exploration/surveys.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/flight/craft_texts.h"
#include "civ/view/flight/flight.h"
#include "civ/view/hud/body_panel.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/transfer.h"
#include "civ/view/traffic/traffic_shuttles.h"

namespace {

// What describeCraft() knows of one craft, gathered once so that the methods below only turn it
// into lines and buttons. It owns nothing and lives for a single call.
struct CraftSection {
  BodyPanel& panel;
  const CivView& view;
  Civ& civ;
  const CraftRec& craft;
  const Body& body;
  // May be null. host() is then null too, so code that reads the orbit tests host() first.
  const Orbit* orbit;
  bool atMouth;
  const Body* comingTo;

  // The star or world that the orbit is around, or null without an orbit.
  const Body* host() const { return orbit ? orbit->host.get() : nullptr; }
  // The world that it has settled to orbit.
  const Body* world() const { return craft.placed && host() && !host()->isStar ? host() : nullptr; }

  // It leaves its world, but not the stars.
  bool turnsToStars() const {
    const BodyPtr anchor = view.sim.scene.anchorBody();
    if (!anchor || !host() || host()->isStar) return false;
    // `s` is the craft's place and speed as seen from its world, which is what escape() is asked
    // about.
    const FlightState world = FlightState::of(*host()), s = FlightState::of(body) - world;
    const auto left = escape(host()->mass, {s.x, s.y}, {s.vx, s.vy});
    // Nothing is left over for a craft that doesn't get away, so it can't be on its way to the
    // stars.
    if (!left) return false;
    const Scene::Centre stars = view.sim.scene.centreAround(*anchor, nullptr, body.x, body.y);
    const FlightState centre{stars.x, stars.y, stars.vx, stars.vy};
    Orbit path;
    // The speed left after the escape takes the place of the present one. Adding the world's own
    // motion and subtracting that of the stars' centre gives the state around the stars, and the
    // elements tell whether that path is closed.
    path.elements(world + FlightState{s.x, s.y, left->x, left->y} - centre, stars.mass);
    return path.bound;
  }

  // The first case that holds is the only one told, so the order matters: later cases rely on the
  // earlier ones having been ruled out.
  void tellOrbit() const {
    constexpr std::string_view SOLAR_ORBIT = "Solar orbit · burn near a planet to be captured";
    // For kinds that belong in a solar orbit, being in one is plain news; for the others it is a
    // warning with advice.
    const bool solar = Flight::orbitsStars(craft.kind);
    const std::string around = host() ? "around " + host()->name : "";
    if (comingTo) {
      panel.line("Coming in to orbit " + comingTo->name, Tone::INFO);
    } else if (atMouth) {
      panel.line("Holding station beside the wormhole mouth · burn or tap Leave to go", Tone::GOOD);
    } else if (craft.placed && host()) {
      panel.line("Stable orbit " + around + " · " + Civ::fmt(orbit->peri) + "–" + Civ::fmt(orbit->apo),
                 Tone::GOOD);
    } else if (!craft.destName.empty()) {  // the autopilot burns for it: no orbit on the way is a worry
      panel.line(!host() || !orbit->bound ? "Escape trajectory"
                 : host()->isStar         ? "Solar orbit"
                                          : "Orbit " + around,
                 Tone::CLEAR);
    } else if (turnsToStars()) {
      solar ? panel.line("Solar orbit", Tone::CLEAR) : panel.line(SOLAR_ORBIT, Tone::ATTENTION);
    } else if (craft.placed || !host() || !orbit->bound) {
      panel.line("Escape trajectory · burn to slow down", Tone::BAD);
    } else if (host()->isStar) {
      solar ? panel.line("Orbit too close to " + host()->name, Tone::ATTENTION)
            : panel.line(SOLAR_ORBIT, Tone::ATTENTION);
    } else {
      // Here the craft is bound to a world but not placed. A lowest point under the safe height is
      // named first, as the pressing reason; next that this kind needs a star, and otherwise that
      // the orbit is too wide.
      const bool low = orbit->peri < Flight::safeHeight(*host());
      panel.line("Unstable orbit " + around +
                     (low     ? " · will hit the surface"
                      : solar ? " · needs a solar orbit"
                              : " · too wide"),
                 Tone::ATTENTION);
    }
  }

  void tellCourse() const {
    if (!craft.destName.empty()) {
      panel.line("Autopilot: heading for " + craft.destName + " · corrects course and parks in orbit",
                 Tone::INFO);
    } else if (!craft.placed && !comingTo && !Flight::orbitsStars(craft.kind)) {
      panel.line("Capture assist: crossing a planet's capture ring brakes into orbit automatically",
                 Color::withAlpha(Tone::INFO, 0x99));
    }
    // What is left, to two decimals, against the full tank of this kind to one, so 1.234 of 2.5
    // reads "1.23 of 2.5". The upkeep includes the current factor and not just the kind's base
    // price.
    panel.line("Delta-v " + Civ::fixed(craft.dv, 2) + " of " + Civ::fixed(civ.craftDv(craft.kind), 1) +
                   "  ·  upkeep " + Civ::fmt(Civ::KIND_UPKEEP[size_t(craft.kind)] * civ.upkeepFactor()) +
                   " cr/day",
               Tone::CLEAR);
    panel.line(std::string(Civ::KIND_DESC[size_t(craft.kind)]) + PanelTexts::craftStatus(civ, craft, orbit),
               Tone::PLAIN);
  }

  void offerFlight() const {
    // While it is coming in to orbit, none of the flight buttons are offered.
    if (comingTo) return;
    // While aiming, the same place holds Cancel instead of Burn. Cancel is enabled even with an
    // empty tank, so that the player can always get out of aiming.
    const bool aiming = view.aim->mode == Aim::BURN;
    panel.action(aiming ? Cmd::AIM_CANCEL : Cmd::BURN, Icon::DROP, aiming ? "Cancel" : "Burn",
                 aiming || craft.dv > 0.01);
    if (aiming) panel.action(Cmd::FREE_AIM, Icon::ROCKET, Aim::free ? "Free aim" : "Assist on");
    // Braking is allowed down to less delta-v than a burn: with 0.008 left, Brake still works and
    // Burn doesn't.
    panel.action(Cmd::BRAKE, Icon::BRAKE, "Brake", craft.dv > 0.005);
    // Leaving and holding send the same command, so the label has to follow the present state. A
    // railed craft isn't offered to hold.
    if (atMouth) {
      panel.action(Cmd::MOUTH_STATION, Icon::ORBIT, "Leave mouth");
    } else if (view.flight->nearMouth(body) && !view.flight->railed(body)) {
      panel.action(Cmd::MOUTH_STATION, Icon::ORBIT, "Hold at mouth");
    }
    if (civ.has(Tech::GUIDANCE_COMPUTERS)) panel.action(Cmd::CIRCULARIZE, Icon::ORBIT, "Circularize");
    const bool drops = craft.kind == Civ::ORBITAL_STATION || craft.kind == Civ::COLONY_STARSHIP;
    // Only these two kinds carry something to drop, and only from a settled orbit.
    if (drops && craft.placed) panel.action(Cmd::DROP, Icon::LANDING, "Drop");
  }

  // Needs a host, because `at` refers to its name; station() makes sure of that with world(). `op`
  // is the index into the OP_ tables.
  void operation(int op) const {
    const auto i = size_t(op);
    const std::string name(Civ::OP_NAMES[i]), &at = host()->name;
    // An operation whose studies are missing gets a line that names them, and no button.
    if (!civ.opReady(craft.sys, at, op)) {
      panel.line(
          "🔒 " + name + " · study first: " + Surveys::studyNeeds(civ, craft.sys, at, Civ::OP_STUDIES[i]),
          Tone::PLAIN);
      return;
    }
    const WorldOp* built = civ.worldOp(craft.sys, at, op);
    const int next = built ? built->level + 1 : 1;
    if (built) {
      panel.line(PanelTexts::operationLine(civ, *built), PanelTexts::operationColor(*built));
      // Levels count from 1, so a level equal to the number of multipliers is the highest. With
      // three multipliers, level 3 shows its state but no button.
      if (built->level >= int(Civ::OP_LEVEL_MUL.size())) return;
    } else {
      panel.line(name + " · " + std::string(Civ::OP_DESC[i]), Tone::CLEAR);
    }
    // The operation's number is added to the command, so one range of ids serves them all:
    // operation 2 sends WORLD_OPERATION + 2. The cost is that of the next level, which is 1 when
    // nothing is built.
    panel.action(Cmd::WORLD_OPERATION + op, Icon::PLUS,
                 std::string(Civ::OP_SHORT[i]) + (built ? " Lv" + std::to_string(next) : ""),
                 civ.afford(Civ::opCost(op, next)));
  }

  void station() const {
    // Keeps operation() from running without a host, and keeps an unsettled station from offering
    // any.
    if (!world()) return;
    for (int op : Civ::opsFor(world()->type, world()->ringed)) operation(op);
    // Operations are still listed for a station without power, but nothing is said of its service
    // to colonies.
    if (craft.dormantDays > 0) return;
    const auto served =
        std::ranges::count_if(civ.colonies, [this](const Colony& c) { return civ.worlds->serves(craft, c); });
    if (served > 0) {
      panel.line("Serving " + count(int(served), "colony", "colonies") + " on " + craft.world +
                     " and its moons · +15% output and population cap",
                 Tone::GOOD);
    } else {
      panel.line("Boosts colonies on " + craft.world + " and its moons by +15% once you settle them",
                 Tone::PLAIN);
    }
  }

  void starBase() const {
    // Fewer than BASE_CREW leaves the base understaffed, however much room for crew there is.
    const bool manned = craft.crew >= Civ::BASE_CREW;
    panel.line("Crew " + Civ::fmtPop(craft.crew) + " of " + Civ::fmtPop(civ.baseCrewCap()) + " · needs " +
                   Civ::fmtPop(Civ::BASE_CREW) + " to run",
               manned ? Tone::GOOD : Tone::ATTENTION);
    if (craft.dormantDays > 0) return;
    // The orbit comes before the crew: even a fully manned base is first told to settle around the
    // star.
    if (!craft.placed) {
      panel.line("Reach a stable orbit around the star to open the base", Tone::ATTENTION);
    } else if (manned) {
      // Null when no colony is served; the shuttles are then left out of the line.
      const Colony* colony = Shuttles::servedBy(view, craft, body);
      panel.line("Active · satellites reach " + std::to_string(civ.satRange()) + " jumps" +
                     (colony ? " · shuttles to " + colony->world : ""),
                 Tone::GOOD);
    } else if (civ.res[Civ::FOOD] <= 0) {
      panel.line("Understaffed · no food: crew leaving", Tone::ATTENTION);
    } else {
      panel.line(std::string("Understaffed · crew arriving") +
                     (civ.ownsColonyIn(craft.sys) ? " from your worlds here"
                                                  : " slowly: settle a world in this system to speed it up"),
                 Tone::ATTENTION);
    }
  }

  void survey() const {
    // Without a settled orbit no progress is shown, even if part of the system was mapped before.
    if (!craft.placed) {
      panel.line("Reach a stable orbit to start mapping this system", Tone::ATTENTION);
    } else if (Surveys::systemSurveyed(view.civ(), craft.sys)) {
      panel.line("System mapped ✓ · every world's deposits are known", Tone::GOOD);
    } else {
      panel.line("Mapping the system · " + Civ::fixed(Surveys::systemProgress(view.civ(), craft.sys), 0) +
                     " of " + Civ::fixed(Surveys::SYSTEM_DAYS, 0) + " days",
                 Tone::INFO);
    }
  }

  void study(int study) const {
    // A study needs a settled orbit around a world; on the way there, or around a star, nothing is
    // said of it.
    if (!world()) return;
    const auto s = size_t(study);
    const std::string name(Civ::STUDY_NAMES[s]), &at = world()->name;
    // The useful studies come as bits, one for each study number. The shift binds tighter than the
    // &, so with bits 101 study 2 gives 1 and is useful, while study 1 gives 0.
    if (!(Civ::studiesUseful(world()->type, world()->ringed) >> study & 1)) {
      // A ring surveyor at a world without rings is told the real reason, not the general one.
      panel.line(craft.kind == Civ::RING_SURVEYOR && !world()->ringed
                     ? "Nothing to study: " + at + " has no rings"
                     : "Nothing for " + withArticle(lower(name)) + " to find on " + at,
                 Tone::ATTENTION);
    } else if (civ.studied(craft.sys, at, study)) {
      panel.line(name + " of " + at + " done ✓ · staying in orbit boosts its operations +15%", Tone::GOOD);
    } else {
      panel.line(name + " of " + at + " · " + Civ::fixed(civ.studyProgress(craft.sys, at, study), 0) +
                     " of " + Civ::fixed(Civ::STUDY_DAYS[s], 0) + " days",
                 Tone::INFO);
    }
  }
};

}  // namespace

// The lines appear in the panel in the order of the calls below, so moving a call moves its text.
// The references stay valid because describe() holds the craft until this returns.
void BodyPanel::describeCraft(const BodyPtr& body, const Civ::CraftPtr& craft) {
  kind = Civ::KIND_NAMES[size_t(craft->kind)];
  kindColor = CraftArt::color(craft->kind);
  if (craft->dormantDays > 0) {
    // Rounded up, so that a last 0.2 days reads as one day and not as none.
    line("⚡ No power · solar flare · back in " + wholeDays(std::ceil(craft->dormantDays)), Tone::BAD);
  }
  // Filled by position: the values must keep the order of the fields in CraftSection.
  const CraftSection section{*this,
                             view,
                             view.civ(),
                             *craft,
                             *body,
                             view.flight->orbitOf(*body),
                             view.flight->atMouth(*craft),
                             view.flight->comingTo(*body)};
  section.tellOrbit();
  section.tellCourse();
  section.offerFlight();
  if (craft->kind == Civ::ORBITAL_STATION) section.station();
  if (craft->kind == Civ::STAR_BASE) section.starBase();
  if (craft->kind == Civ::SURVEY_SATELLITE) section.survey();
  // Kinds that carry out no study give a negative number, which must not reach the tables in
  // study().
  if (const int study = Civ::studyOf(craft->kind); study >= 0) section.study(study);
  // Offered for every craft, also for one without power or still coming in, and last so that they
  // close the rows of buttons.
  action(Cmd::REFUEL, Icon::PLUS, "Refuel");
  action(Cmd::SCRAP, Icon::CROSS, "Scrap");
}
