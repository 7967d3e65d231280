/*
 * Paints the parts of a galaxy seen from above with a canvas and a paint that the caller lends.
 * Some methods take a Plane and project galaxy coordinates themselves, others take a point already
 * on the screen. The paint is shared between them, so a method that sets a shader clears it again,
 * and one that strokes goes back to fill before it returns. Movement comes from two clocks: the
 * frame count and seconds().
 */
#include "sandbox/map/galaxy_art.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "platform/platform.h"
#include "world/catalogue/hazard.h"
#include "world/random.h"

namespace {

constexpr float PI = std::numbers::pi_v<float>;
constexpr Argb LIFE = 0x7CFFB0;

using Color::withAlpha;

}  // namespace

// A type outside the table turns at 1. Type 3 gives 0.8, types 2 and 4 stand still, and type 7
// falls back to 1.
double GalaxyArt::spin(int type) {
  constexpr std::array<double, 5> SPIN{1, 1, 0, 0.8, 0};
  return type >= 0 && type < int(SPIN.size()) ? SPIN[size_t(type)] : 1;
}

// The remainder is taken while the count is still an integer. A float holds about seven digits, so
// a long count of milliseconds would move in jumps. 123456 ms gives 23.456.
float GalaxyArt::seconds() { return float(kx_time_now_ms() % 100000) / 1000; }

float GalaxyArt::dotRadius(int kind, float unit) {
  return unit * (kind == Star::RED_DWARF ? 2.2f : kind == Star::BLUE_GIANT ? 3.6f : 2.8f);
}

// The alpha swings between 70 and 120, once in about 79 frames (2 pi / 0.08).
Argb GalaxyArt::breathing() const {
  return withAlpha(LIFE, 70 + 50 * (0.5f + 0.5f * std::sin(0.08f * float(frame))));
}

void GalaxyArt::haze(const Plane& plane, float radius) {
  const Point c = plane.at(0, 0);
  const auto disc = [&](float r, std::initializer_list<Argb> colors, std::initializer_list<float> stops) {
    // The margin is the disc's own radius, so a disc whose centre is off the screen is still
    // painted while its edge may reach in.
    if (!plane.shows(c, r)) return;
    paint.style = Paint::FILL;
    paint.color = 0xFF000000;
    paint.setShader(RadialGradient(c.x, c.y, r, colors, stops));
    canvas.drawCircle(c.x, c.y, r, paint);
    paint.clearShader();
  };
  // A wide bluish veil that runs out a little past the galaxy's edge, then a small warm core over
  // it. For a radius of 400 they reach 460 and 128 pixels.
  disc(1.15f * radius, {0x403A4A80, 0x182A3060, 0}, {0, 0.6f, 1});
  disc(0.32f * radius, {0xC0FFF0D0, 0x50FFC080, 0}, {0, 0.35f, 1});
}

void GalaxyArt::dust(const Galaxy& galaxy, const Plane& plane, float unit) {
  paint.style = Paint::FILL;
  for (const auto& grain : galaxy.backdrop) {
    const Point p = plane.at(grain.x, grain.y);
    if (!plane.shows(p, 4)) continue;
    // The OR supplies the alpha, which takes for granted that rgb comes with its top byte empty.
    paint.color = grain.rgb | 0x58000000;
    canvas.drawCircle(p.x, p.y, grain.size * unit, paint);
  }
}

void GalaxyArt::dot(const Galaxy::StarSys& sys, Point p, float r, int alpha) {
  paint.style = Paint::FILL;
  paint.color = Color::withAlpha(sys.color, alpha);
  canvas.drawCircle(p.x, p.y, r, paint);
  // The companion is 1.71 r away and the two radii add up to 1.7 r, so the pair just about
  // touches.
  if (sys.kind == Star::BINARY) canvas.drawCircle(p.x + 1.6f * r, p.y - 0.6f * r, 0.7f * r, paint);
}

// A faint halo 2.6 times as wide as the star, violet for a magnetar and red for other kinds, with
// the star half transparent on it. At a unit of 2 a magnetar's star has a radius of 3.15.
void GalaxyArt::hazard(const Galaxy::StarSys& sys, Point p, float unit) {
  const bool magnetar = sys.hazardKind == Hazard::MAGNETAR;
  const float r = unit * (magnetar ? 2.1f : 1.8f) * 0.75f;
  paint.style = Paint::FILL;
  paint.color = magnetar ? 0x33A070FF : 0x26FF5A3C;
  canvas.drawCircle(p.x, p.y, 2.6f * r, paint);
  paint.color = Color::withAlpha(sys.color, 0x8C);
  canvas.drawCircle(p.x, p.y, r, paint);
}

void GalaxyArt::lifeRing(Point p, float radius, float width, Argb color) {
  paint.style = Paint::STROKE;
  paint.strokeWidth = width;
  paint.color = color;
  canvas.drawCircle(p.x, p.y, radius, paint);
  paint.style = Paint::FILL;
}

// Painted from back to front, and the order makes the depth: glow, far half of the disc, bright
// ring, black shadow, near half of the disc. The shadow has to cover the middle of the far half
// and then be crossed by the near one.
void GalaxyArt::hole(bool supermassive, Point p, float r) {
  const Argb white = supermassive ? 0xFFF2D6 : 0xDDEBFF, light = supermassive ? 0xFFA040 : 0x7FA8FF,
             deep = supermassive ? 0xB0401A : 0x3A4FB0;
  const auto [x, y] = p;
  paint.style = Paint::FILL;
  paint.color = 0xFF000000;
  paint.setShader(RadialGradient(x, y, 3.4f * r,
                                 {withAlpha(light, 0x70), withAlpha(light, 0x26), withAlpha(deep, 0x0A), 0},
                                 {0, 0.3f, 0.6f, 1}));
  canvas.drawCircle(x, y, 3.4f * r, paint);

  const float width = std::max(1.4f * dp, 0.2f * r);
  const RectF disc(x - 2 * r, y - 0.36f * r, x + 2 * r, y + 0.36f * r);
  const LinearGradient across(disc.left, 0, disc.right, 0,
                              {withAlpha(white, 0xFF), withAlpha(light, 0xFF), withAlpha(deep, 0xB0)},
                              {0.1f, 0.5f, 1});
  paint.style = Paint::STROKE;
  paint.strokeCap = Paint::ROUND;
  paint.strokeWidth = 0.8f * width;
  paint.setShader(across);
  // The far half, which passes above the centre, is dimmer than the near one. Full alpha returns
  // before the ring is drawn.
  paint.setAlpha(170);
  canvas.drawArc(disc, 180, 180, false, paint);
  paint.setAlpha(255);

  // On a small hole the ring would be lost in the shadow's rim, so it is left out up to 2.5 dp.
  if (r > 2.5f * dp) {
    const float ring = std::max(1.0f, 0.2f * r), reach = 0.93f * r + ring;
    paint.strokeCap = Paint::BUTT;
    paint.strokeWidth = ring;
    paint.setShader(LinearGradient(
        0, y - reach, 0, y + reach,
        {withAlpha(white, 0xF0), withAlpha(light, 0xA0), withAlpha(light, 0x30), withAlpha(light, 0x50)},
        {0, 0.35f, 0.62f, 1}));
    canvas.drawCircle(x, y, 0.93f * r, paint);
    // Round ends again, for the near half of the disc below.
    paint.strokeCap = Paint::ROUND;
  }
  paint.clearShader();
  paint.style = Paint::FILL;
  paint.color = 0xFF000000;
  canvas.drawCircle(x, y, 0.78f * r, paint);
  paint.style = Paint::STROKE;
  paint.strokeWidth = std::max(0.8f, 0.06f * r);
  paint.color = withAlpha(white, 0xD0);
  canvas.drawCircle(x, y, 0.8f * r, paint);

  paint.strokeWidth = width;
  paint.setShader(across);
  paint.color = 0xFF000000;
  canvas.drawArc(disc, 0, 180, false, paint);
  paint.clearShader();
  paint.strokeWidth = std::max(0.8f, 0.28f * width);
  paint.color = withAlpha(white, 0x90);
  canvas.drawArc(disc, 15, 150, false, paint);
  paint.strokeCap = Paint::BUTT;
  paint.style = Paint::FILL;

  if (!supermassive) return;
  // A bright spot circles on the disc's ellipse, once in about 180 frames. In the far half it is
  // skipped while within 0.8 r of the centre: with r = 10, a side of 6 is hidden and one of 12
  // shows.
  const float phase = 0.035f * float(frame), side = std::cos(phase) * 2 * r;
  if (std::sin(phase) <= 0 && std::fabs(side) <= 0.8f * r) return;  // behind the shadow
  const float sx = x + side, sy = y + std::sin(phase) * 0.36f * r, spot = 2 * std::max(1.2f * dp, 0.22f * r);
  paint.color = 0xFF000000;
  paint.setShader(RadialGradient(sx, sy, spot, {withAlpha(white, 0xFF), withAlpha(light, 0x60), 0}));
  canvas.drawCircle(sx, sy, spot, paint);
  paint.clearShader();
}

// spin is the direction, 1 or -1 for the two ends of a wormhole, and turns the arms, the stars and
// the rim alike. The simple form has fewer, thicker and faster arms and no inside.
void GalaxyArt::vortex(int spin, int64_t seed, bool detailed, Point p, float r) {
  const float t = seconds() * float(spin);
  const auto [x, y] = p;
  paint.style = Paint::FILL;
  paint.color = 0xFF000000;
  paint.setShader(RadialGradient(x, y, 2.4f * r, {0, 0x55603CC0, 0x22402890, 0}, {0, 1 / 2.4f, 0.62f, 1}));
  canvas.drawCircle(x, y, 2.4f * r, paint);
  paint.clearShader();

  const int arms = detailed ? 5 : 3, segments = detailed ? 26 : 12;
  const float thickness = detailed ? 0.045f : 0.09f;
  paint.style = Paint::STROKE;
  for (int i = 0; i < arms; ++i) {
    const float start = t * (detailed ? 0.9f : 1.6f) + float(i) * 2 * PI / float(arms);
    Point from{x + std::cos(start) * 2.05f * r, y + std::sin(start) * 2.05f * r};
    for (int j = 1; j <= segments; ++j) {
      // h runs from 0 at the outer end, 2.05 r out, to 1 at the rim. Squaring it winds and
      // brightens an arm mostly near the rim: at h = 0.5 the arm is 1.525 r out, has turned by
      // 0.65 and has an alpha of 50.
      const float h = float(j) / float(segments), angle = start + 2.6f * float(spin) * h * h;
      const float reach = (2.05f - 1.05f * h) * r;
      const Point to{x + std::cos(angle) * reach, y + std::sin(angle) * reach};
      paint.strokeWidth = std::max(0.6f, thickness * r * (h + 0.3f));
      paint.color = withAlpha(i % 2 ? 0x8FD8FF : 0xC6A2FF, 200 * h * h);
      canvas.drawLine(from.x, from.y, to.x, to.y, paint);
      from = to;
    }
  }

  if (detailed) {
    paint.style = Paint::FILL;
    paint.color = 0xFF000000;
    paint.setShader(RadialGradient(x, y, r, {0xFF0A0620, 0xFF120A30, 0xFF2A1660}, {0, 0.7f, 1}));
    canvas.drawCircle(x, y, r, paint);
    paint.clearShader();
    // Seeded anew at each call, so the stars keep their places from frame to frame. The order of
    // the draws below is part of that: swapping two of them gives another sky.
    Random rng(seed);
    for (int i = 0; r > 14 * dp && i < 40; ++i) {
      const float turn = rng.nextFloat();
      const float distance = 0.92f * r * std::sqrt(rng.nextFloat());
      const float size = rng.nextFloat();
      const bool warm = rng.nextInt(3) == 0;
      const int alpha = 110 + rng.nextInt(120);
      // Stars are drawn in towards the centre, the inner ones more strongly: one at 0.5 r lands at
      // about 0.39 r, while one at 0.9 r moves only to 0.86 r.
      const float angle = 2 * PI * turn + 0.05f * t, pulled = distance * (0.55f + 0.45f * distance / r);
      paint.color = Color::withAlpha(warm ? 0xFFE0C0 : 0xC8D8FF, alpha);
      canvas.drawCircle(x + pulled * std::cos(angle), y + pulled * std::sin(angle), 0.9f * dp * (size + 0.5f),
                        paint);
    }
    paint.style = Paint::STROKE;
  }
  // The first and last colours are equal, so the sweep closes without a seam.
  SweepGradient rim(x, y, {0xFFF2E8FF, 0x99B07CFF, 0x667FD8FF, 0x99B07CFF, 0xFFF2E8FF});
  Matrix turn;
  turn.setRotate(std::fmod(t * 40, 360.0f), x, y);
  rim.setLocalMatrix(turn);
  paint.strokeWidth = std::max(1.0f, (detailed ? 0.05f : 0.12f) * r);
  paint.color = 0xFF000000;
  paint.setShader(rim);
  canvas.drawCircle(x, y, r, paint);
  paint.clearShader();
  paint.style = Paint::FILL;
}

// The arc bows to one side of the straight line.
GalaxyArt::Point GalaxyArt::onArc(Point a, Point b, float u) const {
  // Control point of a quadratic curve: the middle of the line, pushed aside by 0.18 of its
  // length. From (0, 0) to (100, 0) it is (50, 18), and the arc passes through (50, 9). Swapping
  // the ends bows it to the other side, so the line and its pulses must use the same order.
  const Point control{(a.x + b.x) / 2 - 0.18f * (b.y - a.y), (a.y + b.y) / 2 + 0.18f * (b.x - a.x)};
  const float v = 1 - u, wa = v * v, wc = 2 * u * v, wb = u * u;
  return {wa * a.x + wc * control.x + wb * b.x, wa * a.y + wc * control.y + wb * b.y};
}

void GalaxyArt::wormhole(const Plane& plane, const Galaxy::StarSys& from, const Galaxy::StarSys& to,
                         float unit, bool selected, bool pulses) {
  const Point a = plane.at(from), b = plane.at(to);
  constexpr int PIECES = 24;
  std::array<float, 4 * PIECES> arc;
  Point last = a;
  for (int i = 0; i < PIECES; ++i) {
    const Point next = onArc(a, b, float(i + 1) / PIECES);
    const std::array<float, 4> piece{last.x, last.y, next.x, next.y};
    std::ranges::copy(piece, arc.begin() + 4 * i);
    last = next;
  }
  const Argb end = selected ? 0xD0B07CFF : 0x70B07CFF, middle = selected ? 0x608A6CFF : 0x0C8A6CFF;
  paint.style = Paint::STROKE;
  paint.strokeWidth = (selected ? 1.8f : 1.2f) * unit;
  paint.color = 0xFF000000;
  paint.setShader(LinearGradient(a.x, a.y, b.x, b.y, {end, middle, end}));
  canvas.drawLines(arc, paint);
  paint.clearShader();
  paint.style = Paint::FILL;

  const int count = !pulses ? 0 : selected ? 6 : 3;
  for (int j = 0; j < count; ++j) {
    // A pulse takes a little over 8 seconds for the way, and the pulses start evenly spaced.
    float u = std::fmod(0.12f * seconds() + float(j) / float(count), 1.0f);
    if (j % 2) u = 1 - u;  // from the other end
    // Brightest at the mouths and fading towards the middle, where those of an unselected wormhole
    // vanish. A quarter of the way along, such a pulse has an alpha of 53.
    const float glow = std::max(selected ? 0.35f : 0, std::pow(2 * std::fabs(u - 0.5f), 1.5f));
    const int alpha = int((selected ? 230 : 150) * glow);
    if (alpha <= 5) continue;
    const Point p = onArc(a, b, u);
    paint.color = 0xFF000000;
    paint.setShader(RadialGradient(p.x, p.y, 3.2f * dp, {Color::withAlpha(0xE8DCFF, alpha), 0}));
    canvas.drawCircle(p.x, p.y, 3.2f * dp, paint);
    paint.clearShader();
  }
  // A mouth spans 12 galaxy units but stays between 8.5 and 14 screen units. With a unit of 2, a
  // scale of 1 gives 17 and a scale of 2 gives 24.
  const float mouth = std::max(8.5f * unit, std::min(14 * unit, float(12 * plane.scale)));
  // The margin is wider than the mouth because its glow reaches 2.4 times as far.
  if (plane.shows(a, 3 * mouth)) vortex(1, from.seed, false, a, mouth);
  if (plane.shows(b, 3 * mouth)) vortex(-1, to.seed, false, b, mouth);
}
