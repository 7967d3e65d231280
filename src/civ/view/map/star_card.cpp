/*
 * Fills, lays out and draws the card at the foot of the galaxy map, for the selected star or, with
 * none selected, as a summary of the civilization. A build first renews the cached texts and
 * buttons when they are stale, then sets the card's rectangle, registers the buttons and shifts
 * the map if the star is covered. Drawing reads that same cache, the rectangle and the plates
 * behind the extra rows, so it needs a build before it. A pressed button runs its rule, shows the
 * answer and drops the cache, so that the next build shows the outcome.
 */
#include "civ/view/map/star_card.h"

#include <algorithm>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/exploration/sight.h"
#include "civ/rules/fleet/hazard_missions.h"
#include "civ/rules/launches/base_ships.h"
#include "civ/rules/launches/launches.h"
#include "civ/rules/launches/starships.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/supply/strand.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hub/hub.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/pages.h"
#include "civ/view/pages/supply_pages.h"
#include "civ/view/picker/picker.h"

namespace {

// Facts and button states may lag the game by up to 14 frames, which spares the route and source
// searches on the frames between.
constexpr int RENEW_FRAMES = 15;
constexpr float HUB_LEFT = 144, HAZARDS_LEFT = 284;  // of the hub's buttons, from the card's right edge

// Stock left in a system counts even without a colony or outpost there, so its supply page stays
// within reach.
bool presence(const Civ& civ, int sys) {
  return civ.hasColonyIn(sys) || civ.matStock.contains(sys) || Strand::outpostIn(civ, sys);
}

}  // namespace

// ---- what it says

void StarCard::renew() {
  const Galaxy::StarSys* sys = view.sim.map.selected;
  const int64_t game = view.sim.game.serial;
  const int frame = view.sim.frameCount;
  // The star's address alone isn't enough of a key, so the game's serial is compared too. onUi
  // sets the cached serial to -1 to force a renewal.
  if (content.star == sys && content.game == game && frame - content.frame < RENEW_FRAMES) return;
  content = {};
  content.star = sys;
  content.game = game;
  content.frame = frame;
  // Called before the test for a star, because the telescope's mode can be switched with none
  // selected. Being first also puts its row nearest the bottom in placeRows.
  telescopeRow(sys);
  if (sys) {
    content.route = facts.route(*sys);
    content.status = facts.status(*sys);
    content.lines = facts.details(*sys);
    starCommands(*sys);
    gateRow(*sys);
    // A hazard star gets survey and rig buttons in place of the satellite and crew rows.
    if (sys->hazardKind >= 0) {
      hazardRow(*sys);
    } else if (sys != view.sim.game.currentSystem && BaseShips::hasStarBase(view.civ())) {
      baseRows(*sys);
    }
  } else {
    content.lines = facts.summary();
  }

  // The species' wording is applied once to the cached texts, so draw can use them as they are.
  // Button labels are not passed through it.
  std::string reworded;
  for (StarFacts::Line& line : content.lines) line.text = Civ::say(view.civ().species, line.text, reworded);
  content.status.text = Civ::say(view.civ().species, content.status.text, reworded);
}

void StarCard::starCommands(const Galaxy::StarSys& sys) {
  const Civ& civ = view.civ();
  const bool here = &sys == view.sim.game.currentSystem, seen = Sight::sees(civ, sys);
  content.visit = {.id = Cmd::MAP_TRAVEL,
                   .icon = Icon::GALAXY,
                   .label = here   ? "Return here"
                            : seen ? "View system"
                                   : "Out of range",
                   .enabled = seen,
                   .active = seen};
  const bool jumps = civ.has(Tech::JUMP_DRIVE);
  // The label doesn't tell of range: with the drive known but no source in reach it still reads
  // "Send starship", and only the disabled state shows that it can't be done. The source is
  // searched last, after the cheap tests.
  content.starship = {.id = Cmd::SEND_STARSHIP,
                      .icon = Icon::ROCKET,
                      .label = sys.hazardKind >= 0 ? "Can't be settled"
                               : jumps             ? "Send starship"
                                                   : "Needs Jump Drive",
                      .enabled = jumps && !here && Starships::source(civ, sys.index) >= 0};

  // The order of these pushes is the order on screen from right to left, starting beside the close
  // button.
  if (facts.metRivalIn(sys)) {
    content.top.push_back({.id = Cmd::RIVAL_OF_STAR, .icon = Icon::FLAG, .label = "Diplomacy", .width = 132});
  }
  if (view.sim.session->live()) {
    content.top.push_back({.id = Cmd::PING, .icon = Icon::ORBIT, .label = "Ping", .width = 84});
  }
  if (presence(civ, sys.index)) {
    content.top.push_back({.id = Cmd::STAR_SUPPLY, .icon = Icon::PICKAXE, .label = "Supply", .width = 100});
  }
  // The button stays visible but disabled while assaultBlock gives a reason against the assault.
  if (civ.pirates.system == sys.index) {
    content.top.push_back({.id = Cmd::STORM_PIRATES,
                           .icon = Icon::NONE,
                           .label = "Storm the base",
                           .enabled = Pirates::assaultBlock(civ).empty(),
                           .width = 140});
  }
}

void StarCard::telescopeRow(const Galaxy::StarSys* sys) {
  const Civ& civ = view.civ();
  const auto observatories = civ.observatories();
  if (observatories.empty()) return;
  Row row;
  row.left = {.id = Cmd::SCOPE_MODE,
              .icon = Icon::ORBIT,
              .label = civ.scopeAimed ? "Telescope: focused" : "Telescope: wide",
              .active = civ.scopeAimed};
  // Aiming makes sense only in focused mode, so wide mode leaves the right command empty, with id
  // 0. A star with its own observatory can't be aimed at, as no direction leads to it from there.
  if (civ.scopeAimed) {
    row.right = {.id = Cmd::SCOPE_AIM,
                 .icon = Icon::ORBIT,
                 .label = sys ? "Aim at " + sys->name : "Tap a star to aim",
                 .enabled = sys && !observatories.contains(sys->index)};
  }
  content.more.push_back(std::move(row));
}

void StarCard::gateRow(const Galaxy::StarSys& sys) {
  const Civ& civ = view.civ();
  const auto chokes = Chokes::of(view.galaxy());
  const Chokes::Choke* choke = chokes ? chokes->at(sys.index) : nullptr;
  if (!choke || !Chokes::youHold(civ, sys.index)) return;
  const std::string word = choke->gate ? "Gate: " : "Wormhole port: ";
  Row row;
  row.wide = true;
  // The contested wording is the starting label; it is replaced below when no rival holds the
  // place as well.
  row.left = {.id = Cmd::GATE_POLICY, .icon = Icon::FLAG, .label = word + "contested, can't be closed"};
  if (Chokes::rivalHolder(civ, sys.index)) {
    row.left.enabled = false;
  } else {
    const int policy = Chokes::yours(civ, sys.index);
    // Shows the present policy and the one that a press will set. The step must stay the same as
    // in setGatePolicy: policy 2 is followed by (2 + 1) % 3 = 0.
    row.left.label = word + std::string(Chokes::POLICY[size_t(policy)]) + " ▸ " +
                     std::string(Chokes::POLICY[size_t(policy + 1) % 3]);
    row.left.active = policy != Chokes::OPEN;
  }
  content.more.push_back(std::move(row));
}

void StarCard::baseRows(const Galaxy::StarSys& sys) {
  const Civ& civ = view.civ();
  // The chosen kind outlives a selection and may no longer be known, for instance in another game,
  // so it is replaced before its name is shown.
  if (!Launches::known(civ, satKind)) satKind = BaseShips::nextSatKind(civ, satKind);
  const int days = BaseShips::satDays(civ, sys.index);
  Row satellite;
  satellite.left = {.id = Cmd::SATELLITE_KIND,
                    .icon = Icon::ORBIT,
                    .label = std::string(Civ::KIND_NAMES[size_t(satKind)]) + " ▾"};
  satellite.right = {
      .id = Cmd::SEND_SATELLITE,
      .icon = Icon::ROCKET,
      .label = days > 0 ? "Send satellite · " + std::to_string(days) + " d" : "Satellite: out of range",
      .enabled = days > 0 && Launches::known(civ, satKind)};
  content.more.push_back(std::move(satellite));

  // Crew can only go to a base that already stands in this system; without one the satellite row
  // is the last.
  if (!BaseShips::baseIn(civ, sys.index)) return;
  const bool full = BaseShips::full(civ, sys.index);
  // A full base makes the search for a source needless, and the null source also disables the
  // button.
  const Civ::CraftPtr source = full ? nullptr : BaseShips::crewSource(civ, sys.index);
  Row crew;
  crew.wide = true;
  crew.left = {.id = Cmd::SEND_CREW,
               .icon = Icon::ROCKET,
               .label = full ? "Crew ship: no room left at the base here"
                             : "Crew ship: no base nearby with spare crew",
               .enabled = source != nullptr};
  if (source) {
    crew.left.label = "Send " + Civ::fmtPop(BaseShips::CREW) + " crew from " + source->name + " · " +
                      std::to_string(BaseShips::crewDays(civ, *source, sys.index)) + " d";
  }
  content.more.push_back(std::move(crew));
}

void StarCard::hazardRow(const Galaxy::StarSys& sys) {
  const Civ& civ = view.civ();
  const int source = Hazard::source(civ, sys);
  // A negative source means that none was found. It must not reach the index, so the days are then
  // 0, and the label shows them only when why is empty.
  const int days = source < 0 ? 0 : Hazard::days(civ, view.galaxy().systems[size_t(source)], sys);
  // One text decides both things: an empty reason enables the button and gives a label such as
  // "Mining rig · 6 d", while any other reason becomes the label of a disabled button.
  const auto command = [&](int id, Icon::Id icon, bool rig, std::string_view name) {
    const std::string why = Hazard::why(civ, sys, rig);
    return Command{.id = id,
                   .icon = icon,
                   .label = why.empty() ? std::string(name) + " · " + std::to_string(days) + " d" : why,
                   .enabled = why.empty()};
  };
  const bool charted = civ.hzCharted.contains(sys.index);
  content.more.push_back(
      {.left = command(Cmd::SEND_SURVEY, Icon::ORBIT, false, charted ? "Re-survey" : "Hardened survey"),
       .right = command(Cmd::SEND_RIG, Icon::ROCKET, true, "Mining rig")});
}

// ---- where it stands

void StarCard::place(const Command& command, const RectF& bounds) {
  view.sim.btn(command.id, Kind::PILL, command.icon, command.label, command.active, bounds).disabled =
      !command.enabled;
}

// Beside the card of a star, where they leave the map in sight; above it when the screen is too narrow.
float StarCard::placeRows(const RectF& card) {
  // Returns the top edge of what covers the middle of the map: the card's own top when the rows
  // stand beside it, or else the top of the highest row. The plates are kept for draw and
  // keepStarInSight.
  const float dp = view.sim.density, gap = 8 * dp, height = 40 * dp, half = (card.width() - gap) / 2;
  plates.clear();
  const auto add = [&](const Command& command, float left, float width, float bottom) {
    const RectF bounds(left, bottom - height, left + width, bottom);
    place(command, bounds);
    plates.push_back(bounds);
  };
  // The card is centred, so the margin on its left equals the one on its right, where the buttons
  // go. A star card of 420 dp on a screen of 800 leaves 190 - 16 = 174, too little; at 820 it
  // leaves 184 and the buttons fit.
  if (const float room = card.left - 2 * gap; content.star && room >= 180 * dp) {
    float bottom = card.bottom;
    const auto stack = [&](const Command& command) {
      // An id of 0 marks a command that isn't there; skipping it leaves no hole in the stack.
      if (!command.id) return;
      add(command, card.right + gap, std::min(room, 260 * dp), bottom);
      bottom -= height + gap;
    };
    for (const Row& row : content.more) {  // what comes and goes with the telescope's mode stands above it
      stack(row.left);
      stack(row.right);
    }
    return card.top;
  }
  float bottom = card.top - gap;
  for (const Row& row : content.more) {
    add(row.left, card.left, row.wide ? card.width() : half, bottom);
    if (row.right.id) add(row.right, card.right - half, half, bottom);
    bottom -= height + gap;
  }
  // After the loop, bottom is where a further row would end. Adding the gap gives the top of the
  // last row, or the card's top when there were no rows.
  return bottom + gap;
}

void StarCard::keepStarInSight(float bottom) {
  SimView& sim = view.sim;
  // True when the card was not built in the frame before, as when the map has just been opened
  // again. Last built at frame 99, it is false at frame 100; last built at 90, it is true.
  const bool missed = sim.frameCount > std::exchange(shownAt, sim.frameCount) + 1;
  // Stands before the early return so that losing the selection is remembered too; picking the
  // same star again then starts a new glide.
  if (std::exchange(shown, content.star) != content.star || missed) glideFrames = 30;
  if (!content.star) return;
  const float margin = 30 * sim.density;
  const auto star = sim.mapPlane().at(*content.star);
  // A drag ends the glide for good, so the map doesn't pull against the player's finger. Only a
  // new selection or a reopened map starts another.
  if (glideFrames <= 0 || sim.touch.dragged) {
    glideFrames = 0;
    return;
  }
  --glideFrames;
  // The lower edge isn't tested: a star below a plate counts as covered too.
  const auto covers = [&](const RectF& r) {
    return star.y >= r.top - margin && star.x >= r.left - margin && star.x <= r.right + margin;
  };
  if (!covers(sim.map.card) && std::ranges::none_of(plates, covers)) return;
  const float middle = (sim.topBarH + bottom) / 2;
  // Each frame closes 0.3 of the gap, so the movement slows as it nears the middle. Dividing by
  // the zoom turns screen pixels into map units: 100 pixels at zoom 2 add 15 to panY.
  sim.map.panY += 0.3 * (star.y - middle) / sim.map.zoom;
}

void StarCard::build() {
  renew();
  SimView& sim = view.sim;
  const float dp = sim.density, w = float(sim.width), bottom = float(sim.height) - 8 * dp;
  const float width = std::min(w - 16 * dp, (content.star ? 420 : 560) * dp);
  const float left = (w - width) / 2, right = left + width;
  // Makes room for the row of top buttons, and is 0 when there are none.
  sim.map.cardInset = content.top.empty() ? 0 : 44 * dp;
  // Each line takes 22 dp. A star with 3 lines and top buttons needs 66 + 206 + 44 = 316 dp; a
  // summary of 4 lines needs 88 + 52 = 140.
  const float height = content.star ? (22 * float(content.lines.size()) + 206) * dp + sim.map.cardInset
                                    : (22 * float(content.lines.size()) + 52) * dp;
  const float top = bottom - height;
  sim.map.card = {left, top, right, bottom};
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.map.card);
  if (content.star) {
    sim.btn(Cmd::MAP_DESELECT, Kind::ROUND, Icon::CROSS, {}, false, right - 44 * dp, top + 8 * dp,
            right - 8 * dp, top + 44 * dp);
    const float half = (width - 36 * dp) / 2;
    place(content.visit, {left + 14 * dp, bottom - 54 * dp, left + 14 * dp + half, bottom - 12 * dp});
    place(content.starship, {right - 14 * dp - half, bottom - 54 * dp, right - 14 * dp, bottom - 12 * dp});
    // The close button begins 44 dp from the right edge, so 52 leaves a gap of 8.
    float x = right - 52 * dp;
    for (const Command& command : content.top) {
      place(command, {x - command.width * dp, top + 8 * dp, x, top + 44 * dp});
      x -= (command.width + 8) * dp;
    }
  } else {
    hubButtons();
  }
  // The rows must be placed first, because the glide tests the star against their plates as well
  // as the card.
  keepStarInSight(placeRows(sim.map.card));
}

void StarCard::hubButtons() {
  SimView& sim = view.sim;
  const RectF& card = sim.map.card;
  const float dp = sim.density, top = card.top + 8 * dp, bottom = card.top + 42 * dp;
  sim.btn(Cmd::HUB, Kind::PILL, Icon::FLAG, view.hub->label(), view.hub->unread() > 0,
          card.right - HUB_LEFT * dp, top, card.right - 12 * dp, bottom);
  // Ends at 152 dp from the right edge, 8 short of the hub button at HUB_LEFT. A change to either
  // constant needs this number changed too.
  if (view.hub->hasHazards())
    sim.btn(Cmd::HUB_HAZARDS, Kind::PILL, Icon::ORBIT, "Hazard stars", false, card.right - HAZARDS_LEFT * dp,
            top, card.right - 152 * dp, bottom);
}

void StarCard::draw(Sheet& sheet) {
  SimView& sim = view.sim;
  const RectF& card = sim.map.card;
  const float dp = sim.density, x = card.left + 16 * dp, width = card.width() - 32 * dp;
  for (const RectF& plate : plates) sim.panel(sheet, plate, 0xEE0B1022, plate.height() / 2);
  sim.textPaint.textAlign = Paint::LEFT;
  const auto write = [&](const StarFacts::Line& line, float y, float room) {
    sim.textPaint.textSize = 8.5f * dp;  // what doesn't fit at this size is cut
    sim.label(sheet, sim.ellipsize(line.text, room), x, y, room, 11.5f * dp, line.color);
  };
  // Lines are counted up from the status line at 64 dp above the bottom. With 3 lines the first
  // stands at 130, then 108 and 86.
  float y = card.bottom - (64 + 22 * float(content.lines.size())) * dp, room = width;
  if (content.star) {
    write(content.status, card.bottom - 64 * dp, width);
  } else {
    sim.label(sheet, "Your civilisation", x, card.top + 26 * dp, width, 14 * dp, 0xFFFFFFFF, true);
    y = card.top + 48 * dp;
    // Only the first line is shortened; the loop gives the later ones the full width. On a card of
    // 560 dp with both buttons it gets 528 - 276 = 252 dp and ends 8 dp before them.
    room -= (view.hub->hasHazards() ? HAZARDS_LEFT : HUB_LEFT) * dp - 8 * dp;  // the buttons reach down to it
  }
  for (const StarFacts::Line& line : content.lines) {
    write(line, y, room);
    room = width;
    y += 22 * dp;
  }
}

// ---- commands

std::string StarCard::setGatePolicy(const Galaxy::StarSys& sys) {
  Civ& civ = view.civ();
  const size_t next = size_t(Chokes::yours(civ, sys.index) + 1) % 3;
  // A non-empty answer from set is the reason for a refusal and goes to the player in place of the
  // new policy.
  if (std::string why = Chokes::set(civ, sys.index, int(next)); !why.empty()) return why;
  const auto chokes = Chokes::of(view.galaxy());
  const bool gate = chokes->at(sys.index)->gate;
  return (gate ? "Gate at " : "Wormhole port at ") + sys.name + ": " + std::string(Chokes::POLICY[next]) +
         " · " + std::string((gate ? Chokes::POLICY_WHY : Chokes::PORT_WHY)[next]);
}

bool StarCard::onUi(int id) {
  Civ& civ = view.civ();
  const Galaxy::StarSys* star = view.sim.map.selected;
  // Done for every id, even those not handled here, since a command elsewhere can change what the
  // card says.
  content.game = -1;
  switch (id) {
    case Cmd::SCOPE_MODE: view.show(Sight::switchMode(civ, star ? star->index : -1)); return true;
    case Cmd::STORM_PIRATES: view.show(Pirates::assault(civ)); return true;
    case Cmd::SCOPE_AIM:
      if (star) view.show(Sight::aim(civ, star->index));
      return true;
    case Cmd::SEND_STARSHIP:
      if (star) view.show(Starships::send(civ, star->index));
      return true;
    case Cmd::SATELLITE_KIND:
      if (star) view.picker->openSatellite(star->index);
      return true;
    case Cmd::SEND_SATELLITE:
      if (star) view.show(BaseShips::sendSatellite(civ, satKind, star->index));
      return true;
    case Cmd::SEND_CREW:
      if (star) view.show(BaseShips::sendCrew(civ, star->index));
      return true;
    case Cmd::SEND_SURVEY:
    case Cmd::SEND_RIG:
      // The star's kind is tested again, so neither mission is sent to an ordinary star.
      if (star && star->hazardKind >= 0) view.show(Hazard::send(civ, *star, id == Cmd::SEND_RIG));
      return true;
    case Cmd::GATE_POLICY:
      if (star) view.say(setGatePolicy(*star));
      return true;
    case Cmd::STAR_SUPPLY:
      if (!star) return true;
      view.sim.closeMap();
      view.pages->supply->openSystem(star->index);
      return true;
    case Cmd::RIVAL_OF_STAR: {
      // Looked up before the map closes, so that a star without a met rival leaves the map open.
      const Rival* rival = star ? facts.metRivalIn(*star) : nullptr;
      if (!rival) return true;
      view.sim.closeMap();
      view.diplomacy->open(rival->id);
      return true;
    }
  }
  // Tells the caller that the id isn't one of this card's. A known id returns true even when no
  // star is selected and nothing was done.
  return false;
}
