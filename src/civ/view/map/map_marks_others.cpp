// Rivals, wars, pirates and chokepoints on the galaxy map.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/events/pockets.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/rival_supply.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/map/map_marks.h"
#include "civ/view/map/rival_sight.h"
#include "ui/theme.h"

namespace {

// Without alpha; withAlpha() adds it where they are used.
constexpr Argb YOURS = 0x8BE38B, NOBODYS = 0xB8C4D6;

struct Leg {
  MapPen::Point at;
  float heading;
};

// A ship between two systems; beside the first when it goes nowhere.
Leg between(const MapPen& pen, int from, int to, double done) {
  const auto a = pen.at(from);
  // An unknown destination puts the ship on its star with heading 0. Callers that want another
  // place for it must test for this themselves, as drawPirates() does.
  if (!pen.valid(to)) return {a, 0};
  const auto b = pen.at(to);
  // Progress outside 0 to 1 would put the ship beyond one of the two stars.
  const float f = float(std::clamp(done, 0.0, 1.0));
  return {{a.x + (b.x - a.x) * f, a.y + (b.y - a.y) * f}, std::atan2(b.y - a.y, b.x - a.x)};
}

void drawHolding(MapPen& pen, int sys, bool capital, Argb color) {
  pen.ring(pen.at(sys), capital ? 7.5f : 5.5f, 1.3f, Color::withAlpha(color, capital ? 0xE0 : 0x90));
}

}  // namespace

// ---- war

void MapMarks::drawFronts(MapPen& pen) {
  const Civ& civ = view.civ();
  // The search runs for a new game and on every thirtieth frame; in between the last result is
  // drawn. A closed lane can therefore show up to 30 frames late.
  if (closedOf != view.sim.game.serial || view.sim.frameCount % 30 == 0) {
    closed = Routes::closedLanes(civ);
    closedOf = view.sim.game.serial;
  }
  for (size_t sys = 0; sys < closed.size(); ++sys) {
    if (!closed[sys] || !pen.valid(int(sys))) continue;
    const auto at = pen.at(int(sys));
    if (!pen.plane.shows(at, 20)) continue;
    pen.ring(at, 7, 1.4f, Color::withAlpha(Tone::BAD, 0x99));
    // The stroke's ends at 4.9 on both axes are about 6.9 dp from the centre, so it just spans the
    // ring of 7.
    pen.line(pen.offset(at, -4.9f, 4.9f), pen.offset(at, 4.9f, -4.9f), 1.4f,
             Color::withAlpha(Tone::BAD, 0x99));
  }
  for (const Rival& rival : civ.rivals) {
    if (!rival.atWar || rival.eliminated || !pen.valid(rival.frontSys)) continue;
    const auto at = pen.at(rival.frontSys);
    // The ring swings between 9 and 13 dp. The cross and the label are placed from r and move with
    // it.
    const float r = 9 + 4 * std::abs(std::sin(0.08f * float(view.sim.frameCount)));
    pen.ring(at, r, 2, 0xDDFF4A4A);
    pen.cross(pen.offset(at, 0, -r - 4), 5, 1.6f, 0xDDFF4A4A);
    pen.label("war · " + rival.frontWorld + " " + whole(100 * rival.siege) + "%", pen.offset(at, 0, r + 12),
              0xFFFF8A80);
  }
}

void MapMarks::drawPulses(MapPen& pen) const {
  for (const Pulse& pulse : pulses) {
    if (!pen.valid(pulse.sys)) continue;
    // Age runs from 0 to 1 in 5 seconds. frame() removes older pulses on the same clock, which
    // keeps the alpha below from going negative.
    const float age = float(view.sim.playClockMs - pulse.startMs) / 5000;
    for (float phase : {0.0f, 0.5f}) {
      // Two rings half a cycle apart, each starting anew every 2 seconds. After 1 second x is 0.5
      // for one and 0 for the other, so their radii are 19 and 8 dp.
      const float x = std::fmod(2.5f * age + phase, 1.0f);
      pen.ring(pen.at(pulse.sys), 8 + 22 * x, 2 * (1 - x),
               Color::withAlpha(pulse.color, int((1 - age) * (1 - x) * 208)));
    }
  }
}

void MapMarks::frame() {
  const Civ& civ = view.civ();
  const int64_t now = view.sim.playClockMs;
  // Another game numbers its clashes afresh, so the mark of the last one seen must go back to 0 or
  // its first clashes would be passed over.
  if (clashesOf != view.sim.game.serial) {
    clashesOf = view.sim.game.serial;
    pulses.clear();
    lastClash = 0;
  }
  for (const Clash& clash : civ.clashes) {
    // Relies on the clashes being listed by rising id, as lastClash takes each new one in turn. A
    // lower id after a higher one would be taken for an old clash.
    if (clash.id <= lastClash) continue;
    lastClash = clash.id;
    pulses.push_back({clash.sys, now,
                      clash.cause == Clash::BY_ENEMY  ? clash.color | 0xFF000000
                      : clash.cause == Clash::BY_ROCK ? 0xFFE8C080
                                                      : Tone::BAD});
  }
  std::erase_if(pulses, [now](const Pulse& p) { return now - p.startMs > 5000; });
}

// ---- rivals

void MapMarks::drawRivals(MapPen& pen) const {
  const Civ& civ = view.civ();
  for (const Rival& rival : civ.rivals) {
    const RivalSight sight = RivalSight::of(view, rival);
    for (const RCol& c : civ.rivalColonies) {
      if (c.rival != rival.id || !pen.valid(c.sys) || !sight.shows(view, c.sys)) continue;
      // The system alone is not enough, since a rival may have other colonies beside its capital.
      const bool capital = c.sys == rival.capitalSys && c.world == rival.capitalWorld;
      drawHolding(pen, c.sys, capital, rival.color);
      if (!capital) continue;
      const bool fortress = rival.fortressProgress > 0;
      // The name moves up for a fortress to clear the ring of 15 dp that drawRivalShips() puts
      // around the capital.
      pen.name(rival.name, c.sys, rival.color | 0xFF000000, fortress ? 20 : 13);
    }
    // When the rival's worlds are in sight, intelligence fills in uncharted systems only;
    // otherwise it is drawn for charted ones as well.
    if (sight.intel) drawIntel(pen, rival, *sight.intel, !sight.worlds);
  }
}

// Of an enemy's territory. What is charted may be known better.
void MapMarks::drawIntel(MapPen& pen, const Rival& rival, const Recon::Intel& intel, bool charted) const {
  for (const auto& [sys, weight] : intel.holdings) {
    if (!pen.valid(sys) || (!charted && view.sim.charted(pen.star(sys)))) continue;
    const bool capital = sys == intel.homeSys;
    pen.ring(pen.at(sys), capital ? 7.5f : 5.5f, 1.3f, Color::withAlpha(rival.color, capital ? 0xD0 : 0x80));
    if (capital)
      pen.name(rival.name + (intel.outdated(view.civ().day) ? " (Outdated)" : ""), sys,
               rival.color | 0xFF000000);
  }
}

void MapMarks::drawPlayers(MapPen& pen) const {
  for (const PlayerTerritory& player : view.sim.session->territories()) {
    const std::string age = player.state == PlayerTerritory::OUTDATED ? " (Outdated)" : "";
    for (const auto& [sys, weight] : player.systems) {
      if (!pen.valid(sys)) continue;
      drawHolding(pen, sys, sys == player.home, player.color);
      if (sys == player.home) pen.name(player.owner + age, sys, player.color);
    }
  }
}

void MapMarks::drawRivalShips(MapPen& pen) const {
  using RivalSupply::Ship;
  constexpr Argb EDGE = 0xCCE8EEF8;
  const Civ& civ = view.civ();
  for (const Ship& ship : civ.rivalShips) {
    const Rival* rival = civ.rival(ship.rival);
    // Ships of a rival not yet met are left out, and so is one whose rival cannot be found.
    if (!rival || !rival->met || !pen.valid(ship.at)) continue;
    // The days left in this hop over the length of a whole one: 1 of 4 days left gives 0.75.
    const Leg leg = between(pen, ship.at, ship.next, 1 - ship.hopDays / RivalSupply::hop(*rival, ship));
    const Argb fill = Color::withAlpha(rival->color, 0xEE);
    const float s = ship.kind == Ship::SETTLER_SHIP ? 5 : 4;
    // Construction runs are upright squares; the others are triangles that point where they fly.
    if (ship.kind == Ship::CONSTRUCTION_RUN) {
      const float half = 0.8f * s;
      pen.shape(leg.at, 0, {{-half, -half}, {half, -half}, {half, half}, {-half, half}}, fill, EDGE, 1.1f);
    } else {
      pen.shape(leg.at, leg.heading, {{1.4f * s, 0}, {-s, -0.8f * s}, {-s, 0.8f * s}}, fill, EDGE, 1.1f);
    }
  }
  for (const Rival& rival : civ.rivals) {
    if (rival.eliminated || !rival.met || !pen.valid(rival.capitalSys) || rival.fortressProgress <= 0)
      continue;
    const auto at = pen.at(rival.capitalSys);
    // A faint full ring with the progress over it, starting at the top. A quarter done sweeps 90
    // degrees, and the min() stops it at one full turn.
    pen.ring(at, 15, 2, Color::withAlpha(rival.color, 0x33));
    pen.arc(at, 15, 2, Color::withAlpha(rival.color, 0xDD), -90,
            float(360 * std::min(1.0, rival.fortressProgress)));
  }
}

// ---- pirates and dry worlds

void MapMarks::drawDryWorlds(MapPen& pen) const {
  // Goes from 0 to 1 and back in about 1.9 seconds, the same for all worlds, so they pulse
  // together.
  const float swell = 0.5f + 0.5f * std::sin(GalaxyArt::seconds() / 0.3f);
  for (const Strand::S& dry : view.civ().strands) {
    if (dry.state < Strand::S::STRANDED || !pen.valid(dry.system)) continue;
    pen.ring(pen.at(dry.system), 12 + 4 * swell, 2, Color::withAlpha(Tone::BAD, int(120 + 120 * swell)));
  }
}

void MapMarks::drawPirates(MapPen& pen) const {
  const Civ& civ = view.civ();
  if (pen.valid(civ.pirates.system)) {
    const auto at = pen.at(civ.pirates.system);
    pen.shape(at, 0, {{0, -9}, {9, 0}, {0, 9}, {-9, 0}}, 0xAA3A0A0A, Tone::BAD, 1.8f);
    pen.cross(at, 4.05f, 1.8f, Tone::BAD);
  }
  for (const Pirates::Raider& raider : civ.raiders) {
    if (!pen.valid(raider.at)) continue;
    // A hop counts as 8 days, so with 2 left the raider is three quarters of the way.
    Leg leg = between(pen, raider.at, raider.next, 1 - raider.hopDays / 8);
    if (!pen.valid(raider.next)) {  // it lies in wait, circling
      // The angle grows by 0.7 a day, about 9 days for a round. The id sets raiders in the same
      // system apart from each other, and the added quarter turn points each along its circle.
      // fmod() works on doubles, before the day loses precision as a float.
      const float angle = float(std::fmod(0.7 * civ.day + raider.id, CivView::TAU));
      leg = {pen.offset(leg.at, 12 * std::cos(angle), 12 * std::sin(angle)), angle + float(CivView::TAU / 4)};
    }
    pen.shape(leg.at, leg.heading, {{7.5f, 0}, {-5, -5}, {-2, 0}, {-5, 5}}, 0xFFE0383A);
  }
}

// ---- chokepoints

void MapMarks::drawChokes(MapPen& pen) const {
  const Civ& civ = view.civ();
  const Galaxy& galaxy = view.galaxy();
  for (const Anomaly& a : anomalies(galaxy)) {
    if (pen.valid(a.sys) && view.sim.charted(pen.star(a.sys))) pen.dashedRing(pen.at(a.sys), 10, 0x88B07CFF);
  }

  const auto analysis = Chokes::of(galaxy);
  for (const Chokes::Choke& choke : analysis->chokes) {
    // Drawn 11 dp below the star, so that the star and the rings around it stay readable.
    const auto at = pen.offset(pen.at(choke.sys), 0, 11);
    if (!pen.plane.shows(at, 20) || !view.sim.charted(pen.star(choke.sys))) continue;
    const bool yours = Chokes::youHold(civ, choke.sys);
    const Rival* rival = Chokes::rivalHolder(civ, choke.sys);
    const bool known = rival && rival->met;
    // A rival you have met lends its colour even where you hold the place too. One you have not
    // met leaves the neutral colour.
    const Argb holder = known ? rival->color : yours && !rival ? YOURS : NOBODYS;
    // With no rival there your own policy counts, and a known rival's where it holds the place
    // alone. A contested place, or one held by an unmet rival, is treated as open.
    const int policy = !rival            ? Chokes::yours(civ, choke.sys)
                       : known && !yours ? Chokes::theirs(civ, *rival, choke.sys)
                                         : int(Chokes::OPEN);
    // A closed or tolled passage glows in the colour of its policy, whoever holds it; the diamond
    // keeps the holder's colour.
    const Argb glow = policy == Chokes::CLOSED ? Tone::BAD
                      : policy == Chokes::TOLL ? Tone::ATTENTION
                                               : holder;

    constexpr float B = 4.2f;
    // Two faint discs for the glow and a dark one on top, which sets the diamond off from the map
    // behind it.
    pen.disc(at, 9 + B, Color::withAlpha(glow, 0x14));
    pen.disc(at, 5 + B, Color::withAlpha(glow, 0x22));
    pen.disc(at, B + 1.6f, 0xAA000000);
    pen.shape(at, 0, {{0, -B}, {B, 0}, {0, B}, {-B, 0}},
              Color::withAlpha(holder, yours || rival ? 0x60 : 0x28), Color::withAlpha(holder, 0xD0), 1.2f);
    if (policy == Chokes::CLOSED) {
      pen.line(pen.offset(at, -B - 2, 0), pen.offset(at, B + 2, 0), 2.2f, Color::withAlpha(Tone::BAD, 0xF0));
    } else if (policy == Chokes::TOLL) {
      pen.disc(at, 1.6f, Color::withAlpha(Tone::ATTENTION, 0xF0));
    }
  }
}

std::string MapMarks::chokeNote(const Galaxy::StarSys& sys) const {
  const auto analysis = Chokes::of(view.galaxy());
  const Chokes::Choke* choke = analysis->at(sys.index);
  if (!choke) return {};
  // The same number has three meanings: systems beyond a gate, jumps saved by a port, or, below 0,
  // a port that is the only way in.
  std::string note = choke->gate         ? "◆ Gate (" + std::to_string(choke->beyond) + " beyond)"
                     : choke->beyond < 0 ? "◆ Wormhole port (the only way in)"
                                         : "◆ Wormhole port (saves " + count(choke->beyond, "jump") + ")";
  const Civ& civ = view.civ();
  // The policy is used as an index without a check, so it must be one that POLICY has a word for.
  const auto policy = [](int p) { return lower(Chokes::POLICY[size_t(p)]); };
  const Rival* rival = Chokes::rivalHolder(civ, sys.index);
  if (Chokes::youHold(civ, sys.index)) {
    // With a rival there too the note names no policy, as in "◆ Gate (12 beyond) · contested".
    return note + (rival ? " · contested" : ": yours, " + policy(Chokes::yours(civ, sys.index)));
  }
  // For an unmet rival the note stops at the kind of place and does not tell that somebody holds
  // it.
  if (!rival || !rival->met) return note;
  return note + ": " + rival->name + ", " + policy(Chokes::theirs(civ, *rival, sys.index));
}
