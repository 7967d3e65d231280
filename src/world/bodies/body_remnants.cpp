// What stars leave behind: the white dwarf in its planetary nebula, and the neutron star with its beams.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "world/bodies/body_brush.h"
#include "world/random.h"

namespace {

constexpr float PI = std::numbers::pi_v<float>, TURN = 2 * PI;

void ringNebula(Brush& b, Random& rng, float dp, float t, Vec2 at, float l, float squash) {
  // The scale is not undone here; the caller's restore does that. The filaments below are
  // therefore flattened together with the glow.
  b.canvas.scale(1, 0.5f + 0.45f * squash, at.x, at.y);
  b.glow(at, l, {0x16A8F4FF, 0x2A5ED8D0, 0x5A7FE4CC, 0x4CFF7A5C, 0x22D04050, 0},
         {0, 0.4f, 0.56f, 0.72f, 0.86f, 1});
  const float width = std::min(0.01f * l, 1.6f * dp);
  for (int i = 0; i < 64; ++i) {
    // Each filament stays within the first 0.8 of its own slot, so neighbours keep apart. The
    // random numbers come in the same order for each frame, so only the brightness changes with t.
    const float angle = TURN * (float(i) + 0.8f * rng.nextFloat()) / 64;
    const float inner = l * (0.5f + 0.1f * rng.nextFloat());
    const float outer = inner + l * (0.04f + 0.07f * rng.nextFloat());
    const float bright = 0.6f + 0.4f * std::sin(1.7f * float(i) + 0.04f * t);
    const Vec2 from = at + Vec2::polar(angle, inner), to = at + Vec2::polar(angle, outer);
    b.stroke(std::max(1.0f, width), withAlpha(0xFF8A68, 56 * bright), Paint::ROUND);
    b.canvas.drawLine(from.x, from.y, to.x, to.y, b.paint);
    b.stroke(std::max(1.2f, 1.6f * width), withAlpha(0xFFD8C0, 144 * bright), Paint::ROUND);
    b.canvas.drawPoint(from.x, from.y, b.paint);
  }
  b.clear();
}

void bipolarNebula(Brush& b, Vec2 at, float l) {
  for (float side : {-0.5f, 0.5f}) {
    // The lobes reach 0.62 l from centres 0.5 l to each side, so they overlap a little in the
    // middle, where the narrow upright ring is laid over them.
    const Vec2 lobe = at + Vec2{side * l, 0};
    b.canvas.save();
    b.canvas.scale(1, 0.6f, lobe.x, lobe.y);
    b.glow(lobe, 0.62f * l, {0x128FF0E8, 0x265ED6D0, 0x3AFF7060, 0x14C03850, 0}, {0, 0.55f, 0.8f, 0.92f, 1});
    b.canvas.restore();
  }
  b.canvas.save();
  b.canvas.scale(0.28f, 1, at.x, at.y);
  b.glow(at, 0.42f * l, {0, 0x207FE8E0, 0x70A8F4EC, 0x40FF8A70, 0}, {0, 0.55f, 0.75f, 0.88f, 1});
  b.canvas.restore();
}

void glints(Brush& b, Random& rng, float t, Vec2 at, float r) {
  const auto cross = [&b](Vec2 p, Vec2 arm) {
    b.canvas.drawLine(p.x - arm.x, p.y - arm.y, p.x + arm.x, p.y + arm.y, b.paint);
    b.canvas.drawLine(p.x - arm.y, p.y + arm.x, p.x + arm.y, p.y - arm.x, b.paint);
  };
  for (int i = 0; i < 4; ++i) {
    const float angle = TURN * rng.nextFloat();
    // The root spreads the points evenly over the area instead of crowding them at the centre.
    const float distance = 0.7f * r * std::sqrt(rng.nextFloat());
    // The tenth power leaves short flashes: a sine of 0.9 gives 0.35, and below about 0.74 nothing
    // is drawn. Both random numbers are taken before the skip, so a dark glint does not shift the
    // places of the next ones.
    const float strength = std::pow(std::max(0.0f, std::sin(2.3f * float(i) + 0.07f * t)), 10.0f);
    if (strength < 0.05f) continue;
    const Vec2 p = at + Vec2::polar(angle, distance);
    const float arm = 0.2f * r * strength;
    b.stroke(std::max(1.0f, 0.03f * r), withAlpha(0xFFFFFF, 240 * strength));
    cross(p, {arm, 0});
    b.paint.color = withAlpha(0xC8E0FF, 144 * strength);
    cross(p, {arm / 2, arm / 2});
  }
}

// glow, halo, beam and core have no alpha and get one where they are used; edge is used as it
// stands and must be opaque. spin is radians per tick, and a larger exponent makes the flash
// shorter.
struct Pulsar {
  Argb glow, halo, beam, core, edge;
  float spin;
  int exponent;
};
constexpr Pulsar PULSAR{0xDDF6FF, 0x8FD8FF, 0x9FE4FF, 0xF4FCFF, 0xFF6FB8E8, 0.12f, 28};
constexpr Pulsar MAGNETAR{0xC69CFF, 0xC69CFF, 0xC69CFF, 0xE8D8FF, 0xFF9C7CE8, 0.012f, 6};
constexpr Pulsar HYBRID{0xE4CCFF, 0xC69CFF, 0xDDB4FF, 0xF8EEFF, 0xFF9C7CE8, 0.1f, 28};

// Rings of light that a strained crust throws off, one after another.
void flareRing(Brush& b, float cycle, Argb rgb, Vec2 at, float r) {
  // cycle runs from 0 to 1. The ring grows from 1.5 r to 14.5 r over the first 0.55 of it, and
  // nothing shows for the rest.
  if (cycle > 0.55f) return;
  const float u = cycle / 0.55f, radius = r * (1.5f + 13 * u);
  const float half = std::max(1.5f, r * (0.5f + 1.2f * u)) / 2, reach = radius + half;
  // The stops put the peak on the ring's middle line and zero on both edges. At the start, with r
  // of at least 3, they are 1.25 / 1.75 = 0.71 and 1.5 / 1.75 = 0.86.
  b.glow(at, reach, {0, withAlpha(rgb, 150 * (1 - u) * (1 - u)), 0},
         {(radius - half) / reach, radius / reach, 1});
}

}  // namespace

void drawWhiteDwarf(Brush& b, int64_t seed, float dp, int frame, Vec2 at, float r) {
  const float t = float(frame);
  r = std::max(r, 2.5f * dp);
  // Seeding afresh for each frame is what keeps the star's look. The order of the draws is part of
  // that look: an added or moved one changes the nebula and the glints.
  Random rng(seed ^ 0x5D3A7);
  const float orientation = rng.nextFloat();
  const float squash = rng.nextFloat();
  const int kind = rng.nextInt(3);
  // The size is 13 r, held to 150 density units plus 5 r at most and 34 density units at least,
  // and it breathes by 2 percent.
  const float nebula =
      std::max(34 * dp, std::min(13 * r, 150 * dp + 5 * r)) * (1 + 0.02f * std::sin(0.017f * t));

  b.canvas.save();
  b.canvas.rotate(0.003f * t + 180 * orientation, at.x, at.y);
  if (kind == 0)
    bipolarNebula(b, at, nebula);
  else
    ringNebula(b, rng, dp, t, at, nebula, squash);
  b.canvas.restore();

  const float flicker = 1 + 0.08f * std::sin(0.13f * t) * std::sin(0.031f * t + 1);
  const float halo = flicker * std::max(9 * r, 22 * dp);
  b.glow(at, halo, {withAlpha(0xF4F8FF, std::min(255.0f, 224 * flicker)), 0x60B8D4FF, 0x188CB4FF, 0},
         {0, 0.1f, 0.35f, 1});
  const int shine = int(88 * flicker);
  const float length = std::min(1.1f * halo, 16 * r);
  const float width = std::max(1.0f, std::min(0.15f * r, 2.5f * dp));
  drawNeedles(b, 0xD8E8FF, at, {shine, length, width}, {shine / 2, 0.45f * length, 0.65f * width});
  b.glow(at, r, at - Vec2{0.25f * r, 0.25f * r}, 1.3f * r, {0xFFFFFFFF, 0xFFF0F6FF, 0xFFC4D6F4, 0xFF8EA8DC},
         {0, 0.4f, 0.8f, 1});
  b.stroke(std::max(1.0f, 0.08f * r), 0xB0E8F2FF);
  b.canvas.drawCircle(at.x, at.y, r, b.paint);
  if (r >= 8 * dp) glints(b, rng, t, at, r);
  b.clear();
}

void drawNeutronStar(Brush& b, int64_t seed, bool magnetar, bool hybrid, float dp, int frame, Vec2 at,
                     float r) {
  // hybrid is tested first, so it wins when both flags are set; slow then stays false as well.
  const Pulsar& look = hybrid ? HYBRID : magnetar ? MAGNETAR : PULSAR;
  const bool slow = magnetar && !hybrid;
  const float t = float(frame), key = float(seed & 0x3FF);
  r = std::max(r, 2.5f * dp);
  float phase = 0.1f * key + look.spin * t;
  // The phase leaps by 0.6 radians once in 170 ticks, at a moment shifted by the seed.
  if (hybrid) phase += 0.6f * std::floor((t + key) / 170);  // it glitches

  b.glow(at, std::max(12 * r, 24 * dp),
         {withAlpha(look.glow, 0x70), withAlpha(look.halo, 0x2A), withAlpha(look.halo, 0x0C), 0},
         {0, 0.12f, 0.4f, 1});
  if (!slow) {
    b.canvas.save();
    // The canvas takes degrees while phase is in radians, hence the conversion. The flattened ring
    // follows the spin at a fiftieth of its rate.
    b.canvas.rotate(key + 0.02f * phase * 180 / PI, at.x, at.y);
    b.canvas.scale(1, 0.42f, at.x, at.y);
    b.glow(at, 5.5f * r, {0, 0, hybrid ? 0x40C8A0FFu : 0x409FE4FFu, hybrid ? 0x148E6CF0u : 0x146FA8FFu, 0},
           {0, 0.45f, 0.62f, 0.8f, 1});
    b.canvas.restore();
  }
  if (magnetar || hybrid) {
    const float period = hybrid ? 150 : 260;
    flareRing(b, std::fmod(t + 7 * key, period) / period, 0xD8B8FF, at, r);
    // The second ring runs half a period behind the first, so it starts just before the other has
    // faded out.
    if (hybrid) flareRing(b, std::fmod(t + 7 * key + 0.5f * period, period) / period, 0xF0C8FF, at, r);
  }

  struct Layer {
    float near, far, alpha;
    Argb start, end;
  };
  float strength = hybrid ? 0.55f + 0.45f * std::fabs(std::sin(0.37f * t) * std::sin(0.11f * t + 1))
                          : 0.88f + 0.12f * std::sin(0.5f * t);
  if (slow) strength *= 0.85f;
  const float length = std::max(80 * r, 170 * dp);
  for (float angle : {phase, phase + PI}) {
    // Widest and faintest first, so the bright core ends on top. far must differ from near,
    // because softBeam() divides by the slope of the edges.
    for (const Layer& layer : {Layer{0.6f, 3.2f, 48, look.beam, hybrid ? 0xC69CFF : look.beam},
                               {0.4f, 1.5f, 88, look.beam, look.beam},
                               {0.18f, 0.4f, 208, look.core, look.beam}}) {
      const int a = int(layer.alpha * strength);
      // With a = 48 the alphas are 48, 24, 8 and 0. softBeam() paints once for each distinct
      // visible colour, so a layer that changes its hue costs a second pass.
      b.softBeam(at, at + Vec2::polar(angle, length), layer.near * r, layer.far * r,
                 {withAlpha(layer.start, a), withAlpha(look.beam, a / 2), withAlpha(layer.end, a / 6), 0},
                 {0, 0.12f, 0.45f, 1});
    }
  }

  // The star is drawn over the roots of its beams, with its light set off centre so that it looks
  // round.
  b.glow(at, r, at - Vec2{0.25f * r, 0.25f * r}, 1.3f * r,
         {0xFFFFFFFF, withAlpha(look.glow, 0xFF), look.edge}, {0, 0.5f, 1});
  for (float angle : {phase, phase + PI}) {
    b.glow(at + Vec2::polar(angle, 0.62f * r), 0.42f * r, {0xF0FFFFFF, 0x60FFFFFF, 0}, {0, 0.4f, 1});
  }
  // It flashes when a beam sweeps past us.
  const float flash =
      float(std::pow(std::max(0.0, std::cos(2.0 * (double(phase) - std::numbers::pi / 2))), look.exponent));
  if (flash > 0.02f) {
    const int a = int(230 * flash);
    b.glow(at, r * (3 + 5 * flash), {withAlpha(0xFFFFFF, a), withAlpha(look.beam, a / 3), 0}, {0, 0.25f, 1});
  }
  b.clear();
}
