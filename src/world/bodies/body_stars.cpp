// Main-sequence stars, from dim brown dwarfs to blue giants: glow, rays, spikes, prominences, and a surface
// with granules and spots once the star is large on the screen.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>

#include "world/bodies/black_hole.h"
#include "world/bodies/body_brush.h"
#include "world/bodies/body_renderer.h"
#include "world/random.h"

namespace {

// Paints a star in translucent layers from back to front: light around it, the opaque disc, then
// details on its face and a rim over its edge. drawStar hands black holes, white dwarfs and
// neutron stars to painters of their own and gives the rest to a StarPainter, whose field
// initializers work out class, colour and pulse before draw() runs the layers. Which layers appear
// depends on the radius r measured against dp. Random details are drawn anew from the body's seed
// in each frame, so the order and number of draws decide where they sit, and only t moves them.
constexpr float PI = std::numbers::pi_v<float>, TURN = 2 * PI;

// What changes with the star's mass.
struct StarClass {
  double mass;  // from here on
  float glow, halo;
  int rays;
  float spikeLength, spikeAlpha;
  int prominences;
  float prominenceRate;
  int spots;
  float spotSize, spotStrength;
};
// Rows must rise by mass, since the search below runs from the last to the first and takes the
// first that fits. The row with mass 0 has to stay as the one that accepts whatever is left.
constexpr std::array<StarClass, 5> CLASSES{{
    {0, 0.55f, 3.5f, 0, 0, 0, 0, 0, 0, 0, 0},
    {1400, 1, 5.5f, 10, 0.6f, 0.6f, 9, 0.012f, 5, 0.085f, 1},
    {3500, 1, 7, 10, 1, 1, 6, 0.006f, 4, 0.07f, 1},
    {25000, 1, 7.5f, 10, 1.25f, 1, 6, 0.006f, 3, 0.05f, 0.55f},
    {40000, 1, 9, 14, 1.6f, 1.3f, 6, 0.006f, 3, 0.05f, 0.55f},
}};

Argb scaled(Argb color, float k) { return Color::darkenTo(color, k); }

struct StarPainter : Brush {
  const Body& body;
  float dp, t;
  Vec2 at;
  float r;

  // A mass of 5000 fails 40000 and 25000 and stops at 3500. The test for 0 makes the search
  // succeed for any mass, so the result can be dereferenced. Members are initialized in the order
  // of their declaration, so body, dp, t and r must stay above the fields computed from them.
  const StarClass& k = *std::find_if(CLASSES.rbegin(), CLASSES.rend(), [this](const StarClass& c) {
    return body.mass >= c.mass || c.mass == 0;
  });
  // Both limits repeat masses from CLASSES, so a change there has to be made here too.
  bool dwarf = body.mass < 1400, giant = body.mass >= 40000;
  int32_t seed = int32_t(body.seed);
  // Swings by 3.5 percent either way. The low six bits of the seed shift the phase, so that stars
  // don't all pulse together.
  float pulse = 1 + 0.035f * std::sin(t * 0.04f + float(body.seed & 63));
  // 0 up to a radius of 20 dp, 0.5 at 55 dp, 1 from 90 dp on.
  float large =
      std::clamp((r - 20 * dp) / (70 * dp), 0.0f, 1.0f);  // fades the glow once the disc fills the view
  // Kept without alpha, so that each layer can add its own; disc() makes it opaque.
  Argb base = dwarf ? Color::argb(0, 55 + Color::red(body.color) / 2, 24 + Color::green(body.color) / 2,
                                  32 + Color::blue(body.color) / 2)
                    : body.color & 0xFFFFFF;

  // A point of the surface: where it shows and how much it faces us.
  struct Spot {
    Vec2 at;
    float facing;
  };
  // Seen from straight ahead, without perspective. Facing is 1 in the middle, 0 on the limb and
  // negative on the far side: a longitude of a quarter turn at latitude 0 lands at x + r with
  // facing 0.
  Spot onSurface(float lon, float lat) const {
    return {{at.x + r * std::sin(lon) * std::cos(lat), at.y + r * std::sin(lat)},
            std::cos(lon) * std::cos(lat)};
  }
  void oval(Vec2 p, float halfWidth, float halfHeight, Argb color) {
    fill(color);
    canvas.drawOval({p.x - halfWidth, p.y - halfHeight, p.x + halfWidth, p.y + halfHeight}, paint);
  }

  void glows() {
    const float g = (1 - 0.5f * large) * k.glow;
    if (giant) corona(13 * r * pulse, 0x7FA8FF, {{{0.15f, 42 * g}, {0.45f, 20 * g}, {1, 0}, {1, 0}}});
    corona(k.halo * r * pulse, base, {{{0.1f, 102 * g}, {0.25f, 36 * g}, {0.5f, 10 * g}, {1, 0}}});
  }

  // Light that fades from stop to stop, the last at 1. What the disc will hide is left out: close up that is
  // most of it.
  struct Light {
    float place, alpha;
  };
  // The light starts at 0.92 r, a little under the disc's edge, so no gap shows. Reach must be
  // greater than 0.92 r, or no stop lies beyond the start and the search runs past the array. With
  // a reach of 5.5 r the start is 0.167, between the stops 0.1 and 0.25, so alphas of 102 and 36
  // give about 72 there.
  void corona(float reach, Argb rgb, const std::array<Light, 4>& stops) {
    const float start = 0.92f * r / reach;
    size_t next = 0;
    while (stops[next].place <= start) ++next;
    // A start before the first stop takes that stop's alpha unchanged.
    const Light to = stops[next], from = next > 0 ? stops[next - 1] : Light{0, to.alpha};
    const float alpha = std::lerp(from.alpha, to.alpha, (start - from.place) / (to.place - from.place));

    std::array<Argb, 6> colors{withAlpha(rgb, 0), withAlpha(rgb, alpha)};
    // Two stops at the same place make a hard edge: nothing inside it, full light just outside.
    // With up to four stops after them, six places are enough.
    std::array<float, 6> places{start, start};
    size_t count = 2;
    for (; next < stops.size(); ++next, ++count) {
      colors[count] = withAlpha(rgb, stops[next].alpha);
      places[count] = stops[next].place;
    }
    fill(0xFF000000);
    paint.setShader(
        RadialGradient(at.x, at.y, reach, std::span(colors.data(), count), std::span(places.data(), count)));
    canvas.drawCircle(at.x, at.y, reach, paint);
    paint.clearShader();
  }

  void rays() {
    const float from = t * 0.0015f + float(body.seed & 255) * 0.0245f;
    for (int i = 0; i < k.rays; ++i) {
      const int alpha = int((1 - large) * (i % 2 ? 36.0f : 52.0f));
      if (alpha < 1) return;
      const float angle = from + 0.12f * std::sin(t * 0.008f + float(i)) + TURN / float(k.rays) * float(i);
      // Between 2 and 3.6 radii before the pulse, each ray changing at its own phase.
      const float reach = pulse * ((0.5f * std::sin(1.7f * float(i) + t * 0.011f) + 0.5f) * 1.6f + 2) * r;
      const Vec2 dir = Vec2::polar(angle);
      // Begins at 0.8 r, where the disc painted later covers the blunt end.
      beam(at + dir * (0.8f * r), at + dir * reach, dir.normal(), (i % 2 ? 0.06f : 0.1f) * r, 0,
           {withAlpha(base, alpha), base}, {0, 1});
    }
  }

  void spikes() {
    const float shown = 1 - large, length = pulse * k.spikeLength * r;
    if (shown <= 0.02f) return;
    const auto alpha = [&](float peak) { return int(std::min(255.0f, k.spikeAlpha * shown * peak)); };
    drawNeedles(*this, base, at, {alpha(128), 3.4f * length, 0.075f * r},
                {alpha(64), 1.5f * length, 0.05f * r});
  }

  // Arches of gas behind the limb, each coming and going on a cycle of its own.
  void prominences() {
    const int red = Color::red(body.color), green = Color::green(body.color), blue = Color::blue(body.color);
    // A star with little blue mixes 35 percent of its own colour with 65 percent of the red 255,
    // 106, 58. A bluish one is only lightened, with red and green capped at 185 so that adding 70
    // stops at 255.
    const Argb gas = blue >= 209
                         ? Color::argb(0, std::min(red, 185) + 70, std::min(green, 185) + 70, 255)
                         : Color::argb(0, int(0.35f * float(red) + 165.75f),
                                       int(0.35f * float(green) + 68.9f), int(0.35f * float(blue) + 37.7f));
    Random rng(seed);
    for (int i = 0; i < k.prominences; ++i) {
      std::array<float, 5> f;
      // All five numbers are drawn before a hidden arch is skipped, or the arches after it would
      // change shape whenever it came or went.
      for (float& draw : f) draw = rng.nextFloat();
      const float v = std::sin((0.01f * f[1] + k.prominenceRate) * t + 6.283f * f[2]);
      if (v < 0.1f) continue;
      const float size = body.mass < 3500 ? 0.16f + 0.2f * f[3] : 0.1f + 0.14f * f[3];
      const float half = 0.03f + 0.55f * size, height = (0.55f + 0.4f * v) * size * r;
      const float angle = 6.283f * f[0] + 0.0008f * t;
      const Vec2 out = Vec2::polar(angle), across = out.normal();
      // The feet stand at 0.97 r, so that the disc hides where they end.
      const Vec2 a = at + Vec2::polar(angle - half, 0.97f * r), b = at + Vec2::polar(angle + half, 0.97f * r);
      const Vec2 w = across * (half * r * 0.35f), lean = across * (height * (f[4] - 0.5f) * 0.6f);
      // A quadratic curve goes only about halfway to its control point, hence 2 * height for an
      // arch that rises about one height above the limb. The lower curve gets 1.35 and leaves the
      // opening beneath.
      const Vec2 high = at + out * (2 * height + r) + lean, low = at + out * (1.35f * height + r) + lean;
      path.reset();
      path.moveTo(a.x - w.x, a.y - w.y);
      path.quadTo(high.x, high.y, b.x + w.x, b.y + w.y);
      path.lineTo(b.x - 0.2f * w.x, b.y - 0.2f * w.y);
      path.quadTo(low.x, low.y, a.x + 0.2f * w.x, a.y + 0.2f * w.y);
      path.close();

      const float reach = r + 1.15f * height;
      paint.setShader(RadialGradient(
          at.x, at.y, reach, {withAlpha(gas, 150 * v), withAlpha(gas, 150 * v), withAlpha(gas, 45 * v), 0},
          {0, r / reach, (r + 0.4f * height) / reach, 1}));
      paint.strokeJoin = Paint::ROUND_JOIN;
      stroke(std::max(2.0f, 0.05f * r), withAlpha(0, 80));
      canvas.drawPath(path, paint);
      stroke(std::max(1.5f, 0.022f * r), withAlpha(0, 130));
      canvas.drawPath(path, paint);
      fill(0xFF000000);
      canvas.drawPath(path, paint);
      clear();
    }
  }

  void disc() {
    const Argb full = base | 0xFF000000;
    if (dwarf) {
      glow(at, r, {Color::lighten(full), full, scaled(full, 0.6f), scaled(full, 0.35f)}, {0, 0.35f, 0.8f, 1});
    } else {
      glow(at, r, {0xFFFFFFFF, Color::lighten(body.color), body.color, scaled(body.color, 0.62f)},
           {0, 0.3f, 0.8f, 1});
    }
  }

  void cloudBands() {
    clipToDisc(at, r);
    Random rng(int64_t(seed) * 13 + 5);
    // The edges go through the sine, which makes bands thinner toward the poles. It falls again
    // past a quarter turn, so the end is held at 1.57: a band from 1.39 to 1.67 would otherwise
    // turn back on itself.
    for (float lat = -1.4f; lat < 1.4f;) {
      const float height = 0.1f + 0.18f * rng.nextFloat();
      fill(rng.nextBoolean() ? withAlpha(scaled(base, 0.45f), 0x46) : withAlpha(Color::lighten(base), 0x30));
      canvas.drawRect(at.x - r, at.y + r * std::sin(lat), at.x + r,
                      at.y + r * std::sin(std::min(lat + height, 1.57f)), paint);
      lat += height + 0.04f * rng.nextFloat();
    }
    canvas.restore();
  }

  void granules(float turn) {
    Random rng(int64_t(seed) * 7 + 1);
    // Both counts read the same random sequence, so growing past 60 dp adds 50 granules and leaves
    // the first 60 in place.
    const int count = r > 60 * dp ? 110 : 60;
    for (int i = 0; i < count; ++i) {
      const float lon = 6.283f * rng.nextFloat() + turn;
      const float lat = (2 * rng.nextFloat() - 1) * 1.3f;
      const float size = (0.025f + 0.035f * rng.nextFloat()) * r;
      const Spot s = onSurface(lon, lat);
      if (s.facing < 0.08f) continue;
      const float b = 0.5f + 0.5f * std::sin(2.1f * float(i) + 0.03f * t);
      oval(s.at, size * (0.35f + 0.65f * s.facing), size,
           i % 2 ? withAlpha(0, 11 * b * s.facing) : withAlpha(0xFFFFFF, 14 * b * s.facing));
    }
  }

  void faculae(float turn) {
    Random rng(int64_t(seed) * 13 + 5);
    for (int i = 0; i < 8; ++i) {
      const float lon = 6.283f * rng.nextFloat() + turn;
      const float lat = 2 * rng.nextFloat() - 1;
      const float size =
          (0.06f + 0.06f * rng.nextFloat()) * r;  // also of hidden ones, or the others would jump
      const Spot s = onSurface(lon, lat);
      if (s.facing < 0.05f || s.facing > 0.5f) continue;
      // Faculae show only near the limb and fade in there instead of popping up: at a facing of
      // 0.45 half strength, at 0.4 full.
      const float shown = std::min(1.0f, (0.5f - s.facing) / 0.1f);
      oval(s.at, size * s.facing * 1.4f, size, withAlpha(0xFFFFFF, (1 - s.facing) * 40 * shown));
    }
  }

  void spots(float turn) {
    // Starts from nothing at 9 dp, the radius from which draw() calls surface(), and is complete
    // at 21 dp.
    const float shown = std::clamp((r - 9 * dp) / (12 * dp), 0.0f, 1.0f) * k.spotStrength;
    Random rng(int64_t(seed) * 31 + 11);
    const float from = 6.283f * rng.nextFloat();
    for (int j = 0; j < k.spots; ++j) {
      // Evenly spread, then moved by up to 0.3 radians either way. Five spots stand 1.26 apart, so
      // neighbours keep at least 0.65 between them.
      const float lon = from + 6.283f * float(j) / float(k.spots) + (rng.nextFloat() - 0.5f) * 0.6f + turn;
      const float side = j % 2 ? -1.0f : 1.0f;  // of the equator
      const float lat = (0.35f * rng.nextFloat() + 0.18f) * side;
      const float size = k.spotSize * (0.8f + 0.5f * rng.nextFloat()) * r;
      spot(onSurface(lon, lat), size, shown);
      spot(onSurface(lon - 0.2f, lat + 0.04f * side), 0.6f * size, shown);  // trails behind
    }
  }

  void spot(const Spot& s, float size, float strength) {
    if (s.facing <= 0) return;
    const float dark = strength * std::min(1.0f, s.facing / 0.3f);
    canvas.save();
    // Narrows the spot about its own centre as it nears the limb, down to a quarter of its width.
    // The save and restore keep this scale from the next spot.
    canvas.scale(0.25f + 0.75f * s.facing, 1, s.at.x, s.at.y);
    const auto shade = [&](float radius, Argb color) {  // its edge is a little soft
      glow(s.at, 1.1f * radius, {color, color, 0}, {0, 0.8f, 1});
    };
    shade(1.9f * size, withAlpha(0x402010, 80 * dark));
    shade(size, withAlpha(0x200C04, 160 * dark));
    canvas.restore();
  }

  void surface() {
    clipToDisc(at, r);
    const float turn = 0.0025f * t;
    granules(turn);
    faculae(turn);
    spots(turn);
    // Darkens the limb over granules and spots alike, so it comes after them and before the clip
    // is lifted.
    glow(at, r, {0, 0, withAlpha(scaled(body.color, 0.35f), 0x80)}, {0, 0.62f, 1});
    canvas.restore();
  }

  void rim() {
    // q is where the limb falls in the gradient, about 0.893. Reach must stay above about 1.042 r,
    // or q + 0.04 would pass the last stop at 1.
    const float reach = 1.12f * r, q = r / reach;
    glow(at, reach, {0, 0, withAlpha(base, 0x48), withAlpha(base, 0x14), 0}, {0, q - 0.01f, q, q + 0.04f, 1});
  }

  // Rays, spikes and prominences come before the disc because it has to cover their inner ends.
  void draw() {
    glows();
    if (r > 2 * dp && !dwarf) {
      rays();
      spikes();
    }
    if (r > 22 * dp && !dwarf) prominences();
    disc();
    if (dwarf && r > 4 * dp) cloudBands();
    if (!dwarf && r > 9 * dp) surface();
    if (r > 6 * dp) rim();
    clear();
  }
};

}  // namespace

void drawNeedles(Brush& brush, Argb rgb, Vec2 at, const Needle& axis, const Needle& diagonal) {
  for (int i = 0; i < 8; ++i) {
    const Needle& needle = i < 4 ? axis : diagonal;
    // The first four needles stand a quarter turn apart, the other four halfway between them: i =
    // 5 gives 5.5 quarter turns, which is 135 degrees. The 0.06 radians tilt the whole cross
    // slightly.
    const Vec2 dir = Vec2::polar((i < 4 ? float(i) : float(i) + 0.5f) * PI / 2 + 0.06f);
    brush.beam(at, at + dir * needle.length, dir.normal(), needle.halfWidth, 0,
               {withAlpha(0xFFFFFF, needle.alpha), withAlpha(rgb, needle.alpha / 2), rgb & 0xFFFFFF},
               {0, 0.3f, 1});
  }
}

void BodyRenderer::drawStar(Canvas& canvas, const Body& body, int frame, float x, float y, float r) {
  Brush brush{canvas, paint, path};
  const Vec2 at{x, y};
  if (body.blackHole)
    drawBlackHole(brush, body.seed, isSupermassive(body), density, float(frame), at, r);
  else if (body.starState == Body::WHITE_DWARF)
    drawWhiteDwarf(brush, body.seed, density, frame, at, r);
  else if (body.starState == Body::NEUTRON_STAR) {
    drawNeutronStar(brush, body.seed, body.magnetar, body.hybrid, density, frame, at, r);
  } else {
    // The values fill the Brush base first and then the fields in the order of their declaration,
    // so moving a field means changing this line.
    StarPainter{{canvas, paint, path}, body, density, float(frame), at, r}.draw();
  }
}
