/*
 * Draws what a craft does to the world it circles, as beams, drops and pulses between the two.
 * drawEffect() moves the canvas to the craft, measures the host once into a Sight, and lets the
 * kind of craft choose one of the small functions, which read the Sight and draw. Their motion is
 * worked out afresh from the frame count, mostly through cycle(), so nothing is kept from one
 * frame to the next. Some effects also need a condition in the game to hold, and a kind without a
 * case draws nothing.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/figures/drafter.h"
#include "sandbox/sim_view.h"
#include "store/text.h"

namespace {

// The craft at the origin and its host as they stand on the screen, in units of the interface.
struct Sight {
  Vec2 host, rim;  // rim: the point of it that faces the craft
  float radius;
  Vec2 toward, across;  // unit vectors
  float frames;
  Argb color;
  bool studies;  // the world still has something to tell it
};

// Runs from 0 up to 1 and starts over: 0.008 per frame takes 125 frames. Different starts spread
// several drops over the same cycle.
float cycle(float frames, float perFrame, float start = 0) {
  return std::fmod(frames * perFrame + start, 1.0f);
}

void shuttles(Drafter& d, const Sight& s) {
  for (const float start : {0.0f, 0.5f}) {
    const float way = cycle(s.frames, 0.008f, start);
    // Out during the first half and back during the second. At 0.25 one is halfway out while the
    // other, at 0.75, is halfway back.
    d.disc(0xDDFFFFFF, s.rim * (way < 0.5f ? 2 * way : 2 - 2 * way), 1);
  }
}

void surveyBeam(Drafter& d, const Sight& s) {
  // Swings 0.9 of the radius to either side of the centre, so the end of the beam stays on the
  // disc.
  d.line(0x709AD8FF, 0.8f, {}, s.host + s.across * (0.9f * s.radius * std::sin(0.05f * s.frames)));
}

void signalRing(Drafter& d, const Sight& s) {
  // Grows from radius 4 to 22 in 90 frames and is transparent by the time it starts over, which
  // hides the jump.
  const float grown = cycle(s.frames, 1 / 90.0f);
  d.ring(withAlpha(s.color, (1 - grown) * 140), 1, {}, 4 + 18 * grown);
}

void fuelStream(Drafter& d, const Sight& s) {
  d.line(0x99FFB066, 0.9f, {}, s.rim);
  for (int i = 0; i < 5; ++i) {
    const float risen = cycle(s.frames, 0.015f, float(i) / 5);
    // Rises from the rim to the craft, fading and shrinking on the way from 1.4 to 0.6.
    d.disc(withAlpha(0xFFB066, (1 - risen) * 160), s.rim * (1 - risen), 1.4f - 0.8f * risen);
  }
}

void sunCone(Drafter& d, const Sight& s) {
  const Vec2 half = s.across * (0.7f * s.radius);
  d.polygon(0x26FFF6B0, {{}, s.host + half, s.host - half});
}

void spray(Drafter& d, const Sight& s) {
  for (int i = 0; i < 7; ++i) {
    const float fallen = cycle(s.frames, 0.02f, float(i) / 7);
    // The sine gives each drop a slant of its own that stays the same from cycle to cycle. It is
    // multiplied by the way fallen, so all leave the craft at one point and spread to at most half
    // the radius.
    const float aside = fallen * s.radius * std::sin(2.4f * float(i)) * 0.5f;
    d.disc(withAlpha(0x8BE38B, (1 - 0.7f * fallen) * 170), s.rim * fallen + s.across * aside, 1.1f);
  }
}

void spectralFan(Drafter& d, const Sight& s) {
  static constexpr std::array<Argb, 5> SPECTRUM{0x80FF5A5A, 0x80FFD24A, 0x805AFF8A, 0x805AA8FF, 0x80C070FF};
  for (size_t i = 0; i < SPECTRUM.size(); ++i)
    d.line(SPECTRUM[i], s.studies ? 1 : 0.6f, {}, s.rim + s.across * (s.radius * (float(i) - 2) * 0.25f));
}

void imagingFrame(Drafter& d, const Sight& s) {
  // Never less than 2.5, so that the frame can still be made out on a tiny world.
  const float half = std::max(2.5f, 0.22f * s.radius);
  const Vec2 at =
      s.host - s.toward * (0.5f * s.radius) + s.across * (0.6f * s.radius * std::sin(0.03f * s.frames));
  d.line(0x507FE8FF, 0.7f, {}, at - s.across * half);
  d.line(0x507FE8FF, 0.7f, {}, at + s.across * half);
  d.canvas.drawRect(at.x - half, at.y - half, at.x + half, at.y + half,
                    d.pen(s.studies ? 0xCC7FE8FF : 0x667FE8FF, 1.1f));
}

void ringBeam(Drafter& d, const Sight& s) {
  // A circle flattened to 0.4 of its height, to look like a ring seen at a slant.
  const Vec2 round = Vec2::polar(0.02f * s.frames, 1.9f * s.radius);
  d.line(s.studies ? 0xAAE8D2A0 : 0x55E8D2A0, 0.8f, {}, s.host + Vec2{round.x, 0.4f * round.y});
}

void radarPulses(Drafter& d, const Sight& s) {
  // The arc is measured in degrees and opens toward the host: it begins 50 before that direction
  // and sweeps 100.
  const float degrees = std::atan2(s.toward.y, s.toward.x) * DEGREES;
  for (int i = 0; i < 3; ++i) {
    const float sent = cycle(s.frames, 0.02f, float(i) / 3), r = 2 + 6 * sent;
    const Vec2 at = s.host * sent;
    d.arc(withAlpha(s.color, (1 - sent) * (s.studies ? 200 : 110)), 1,
          {at.x - r, at.y - r, at.x + r, at.y + r}, degrees - 50, 100);
  }
}

bool worksOn(const Civ& civ, int sys, std::string_view world) {
  return std::any_of(civ.worldOps.begin(), civ.worldOps.end(), [&](const WorldOp& op) {
    return op.sys == sys && op.world == world && op.repairDays <= 0;
  });
}

bool canStudy(const Civ& civ, const CraftRec& craft, const Body& host) {
  const int study = Civ::studyOf(craft.kind);
  // Tests bit number study of the mask, as the shift binds tighter than the &. The check for a
  // negative number must come first, since a shift by one is undefined.
  return study >= 0 && Civ::studiesUseful(host.type, host.ringed) >> study & 1 &&
         !civ.studied(craft.sys, craft.world, study);
}

}  // namespace

void CraftArt::drawEffect(Canvas& canvas, const CraftRec& craft, const Body* host, float x, float y,
                          double seconds) {
  if (!host || !host->alive || craft.dormantDays > 0) return;
  const float dp = sim.density;
  // From the craft to the host in pixels, then divided by the density to get units of the
  // interface.
  const Vec2 place = (Vec2{sim.camera.wx(host->x), sim.camera.wy(host->y)} - Vec2{x, y}) * (1 / dp);
  const float distance = std::hypot(place.x, place.y);
  // Closer than a pixel there is no direction to speak of, and the division below would blow up.
  // Put as a negation, it also returns when the distance is not a number.
  if (!(distance * dp >= 1)) return;

  const Civ& civ = *sim.game.civ;
  Sight s;
  s.host = place;
  s.radius = std::max(sim.screenRadius(*host) / dp, 2.0f);
  s.toward = place * (1 / distance);
  s.across = s.toward.normal();
  s.rim = place - s.toward * s.radius;
  // All who share a game see the shuttles in the same places.
  constexpr double SHARED_FRAMES = 312.5;  // in a unit of scene time
  const bool shared = craft.kind == Civ::ORBITAL_STATION && sim.session->live();
  // The low byte of the name's hash puts craft up to 255 frames apart, so that two of a kind
  // needn't move in step. The sum is made in double and narrowed last.
  s.frames = float((shared ? sim.scene.time * SHARED_FRAMES : seconds * 60) + (utf16Hash(craft.name) & 0xFF));
  s.color = color(craft.kind);
  s.studies = canStudy(civ, craft, *host);

  canvas.save();
  canvas.translate(x, y);
  {
    Drafter d(canvas, sim.fillPaint, path, dp);
    switch (craft.kind) {
      case Civ::ORBITAL_STATION:
        if (worksOn(civ, craft.sys, host->name)) shuttles(d, s);
        break;
      case Civ::SURVEY_SATELLITE: surveyBeam(d, s); break;
      case Civ::COMM_RELAY: signalRing(d, s); break;
      case Civ::GAS_HARVESTER:
        if (!Civ::solid(host->type)) fuelStream(d, s);
        break;
      case Civ::SOLAR_MIRROR:
        if (civ.worlds->settled(craft.sys, host->name)) sunCone(d, s);
        break;
      case Civ::TERRAFORMING_ARRAY:
        if (civ.worlds->settled(craft.sys, host->name)) spray(d, s);
        break;
      case Civ::HYPERSPECTRAL_IMAGER: spectralFan(d, s); break;
      case Civ::ORBITAL_IMAGER: imagingFrame(d, s); break;
      case Civ::RING_SURVEYOR:
        if (host->ringed) ringBeam(d, s);
        break;
      case Civ::SUBSURFACE_RADAR: radarPulses(d, s); break;
      default: break;
    }
  }
  canvas.restore();
}
