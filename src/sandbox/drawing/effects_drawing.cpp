// Storms, rings, nebulae, debris discs and supernovae on the screen. Their details come from seeded
// generators made anew each frame, so an effect stores nothing but its parameters.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "sandbox/scene/effects.h"
#include "sandbox/sim_view.h"
#include "world/bodies/body_brush.h"
#include "world/random.h"

namespace {

constexpr float PI = std::numbers::pi_v<float>, TURN = 2 * PI;

// Mixes red, green and blue separately and leaves the alpha byte at zero, so a result needs
// withAlpha before it can show. Channels are cut to whole numbers: halfway from 0x000000 to
// 0xFFFFFF gives 0x7F7F7F. The clamp on t keeps a channel from spilling into its neighbour.
Argb blend(Argb a, Argb b, float t) {
  t = std::clamp(t, 0.0f, 1.0f);
  Argb out = 0;
  for (int s : {16, 8, 0}) {
    const float ca = float(a >> s & 0xFF), cb = float(b >> s & 0xFF);
    out |= Argb(int(ca + (cb - ca) * t)) << s;
  }
  return out;
}
Argb whitened(Argb c, float k) { return blend(c, 0xFFFFFF, k); }

// Of several storms on one star only the newest shows.
template <typename Draw>
void eachStorm(const std::vector<Storm>& storms, Draw&& draw) {
  for (size_t i = 0; i < storms.size(); ++i) {
    const Storm& s = storms[i];
    // Looks at later entries alone, so the order of the vector decides which storm is the newest.
    // With storms on stars A, B, A the first is skipped and the other two are drawn.
    const bool newer = std::any_of(storms.begin() + ptrdiff_t(i) + 1, storms.end(),
                                   [&s](const Storm& other) { return other.star == s.star; });
    if (s.star && s.star->alive && !newer) draw(s, std::min(1.0f, float(s.power) * stormGust(s)));
  }
}

}  // namespace

// For each storm that eachStorm lets through, lays a faint tint over the whole view, then streaks
// that run outward from the star, then a glowing ring at the front while the storm is young.
void SimView::drawStormsBack(Canvas& canvas) const {
  Brush b{canvas, fillPaint, path};
  eachStorm(scene.storms, [&](const Storm& s, float force) {
    const Vec2 at{camera.wx(s.star->x), camera.wy(s.star->y)};
    const double front = stormFront(s);
    b.fill(withAlpha(s.color, force * 22));
    canvas.drawRect(0, 0, float(width), float(height), fillPaint);

    Random rng(s.star->seed);
    const double longer = 0.6 + 0.4 * double(force);
    for (int j = 0; j < 320; ++j) {
      const double direction = rng.nextDouble();
      const double start = rng.nextDouble();
      const double pace = rng.nextDouble();
      // The wrap by fmod sends a streak back to the star once it has covered the full reach. Start
      // 0.9, pace 0.5 and age 1 give 1.19, hence 0.19 of the reach.
      const double out = std::fmod(start + double(s.age) * (0.18 + 0.22 * pace), 1.0),
                   distance = s.reach * out;
      // A streak that would lie beyond the front has to wait until the front has passed its place.
      if (distance > front) continue;
      const Vec2 dir = Vec2::polar(float(2 * std::numbers::pi * direction + 0.15 * out));
      // The tail trails the tip by 5 to 14 percent of the reach, shortened to as little as 0.6 of
      // that in a weak storm. Near the star it is held at the centre, or it would come out on the
      // far side.
      const double inner = std::max(0.0, distance - s.reach * (0.05 + 0.09 * rng.nextDouble()) * longer);
      const Vec2 from = at + dir * float(inner * camera.zoom), to = at + dir * float(distance * camera.zoom);
      const float w = float(width) + 20, h = float(height) + 20;
      // Dropped when both ends lie beyond the same edge by more than 20 pixels; a streak that
      // merely crosses the view with both ends outside is kept.
      if (std::max(from.x, to.x) < -20 || std::min(from.x, to.x) > w || std::max(from.y, to.y) < -20 ||
          std::min(from.y, to.y) > h) {
        continue;
      }
      b.stroke(density * (rng.nextFloat() * 1.1f + 0.8f), 0xFF000000, Paint::ROUND);
      const Argb tip = withAlpha(j % 3 ? s.color : 0xFFF0D0, force * 215 * float(1 - 0.6 * out));
      // The tail end has the storm's colour with zero alpha, so the streak fades out without
      // turning dark on the way.
      fillPaint.setShader(LinearGradient(from.x, from.y, to.x, to.y, {s.color & 0xFFFFFF, tip}));
      canvas.drawLine(from.x, from.y, to.x, to.y, fillPaint);
    }
    b.clear();

    const float px = float(front * camera.zoom);
    // Leaves the lambda for this storm alone; the next storm is still drawn. The fade below
    // reaches zero at 0.6 of the life, so the ring vanishes without a jump.
    if (px <= 2 || s.age >= 0.6f * s.life) return;
    const float band = std::max(density * 10, px * 0.06f), fade = 1 - s.age / (0.6f * s.life),
                r = px + 0.3f * band;
    // The white peak sits on the front itself. With px 100 and density 1 the band is 10 and r 103,
    // so the light starts at 0.874, takes the storm's colour at 0.942, peaks at 0.971 and is gone
    // at 1.
    b.glow(at, r, {0, 0, withAlpha(s.color, fade * 90), withAlpha(0xFFFFFF, fade * 170), 0},
           {0, std::max(0.0f, px - band) / r, (px - 0.3f * band) / r, px / r, 1});
  });
}

// Bow shocks on the sunward side of every world inside the front.
void SimView::drawStormsFront(Canvas& canvas) const {
  Brush b{canvas, fillPaint, path};
  eachStorm(scene.storms, [&](const Storm& s, float force) {
    const double front = stormFront(s);
    for (const auto& body : scene.bodies) {
      const Body& w = *body;
      const double dx = s.star->x - w.x, dy = s.star->y - w.y, distance = std::hypot(dx, dy);
      // Written as a negated range so that a distance that is not a number is refused too. The
      // lower bound leaves out a world on top of the star, which has no sunward side.
      if (!w.isWorld() || w.type == World::COMET || !(distance >= 1e-6 && distance <= front)) continue;
      const float r = screenRadius(w), x = camera.wx(w.x), y = camera.wy(w.y);
      if (x < -50 || y < -50 || x > float(width) + 50 || y > float(height) + 50) continue;
      // Direction from the world to the star in degrees, as drawArc takes it. Both arcs are
      // centred on it: 110 degrees from angle - 55 and 90 degrees from angle - 45.
      const float angle = float(std::atan2(dy, dx)) * 180 / PI;
      // Swings between 0.5 and 1. The seed shifts the phase, so that worlds do not all pulse in
      // step.
      const float flicker = 0.75f + 0.25f * std::sin(s.age * 9 + float(w.seed % 17));
      const float q = r * (w.moon ? 1.5f : 1.9f) + 3 * density;
      const RectF oval(x - q, y - q, x + q, y + q);
      // The broad faint arc goes down first and the thin bright one over it, which gives the shock
      // a soft edge.
      b.stroke(std::max(1.5f * density, 0.18f * r), withAlpha(0x7FE3FF, force * 70 * flicker), Paint::ROUND);
      canvas.drawArc(oval, angle - 55, 110, false, fillPaint);
      b.stroke(std::max(1.0f, 0.06f * r), withAlpha(0xC8F4FF, force * 170 * flicker), Paint::ROUND);
      canvas.drawArc(oval, angle - 45, 90, false, fillPaint);
    }
    b.clear();
  });
}

void SimView::drawShocks(Canvas& canvas) const {
  Brush b{canvas, fillPaint, path};
  for (const auto& ring : scene.shocks) {
    const Shock& s = *ring;
    const float r = float(camera.zoom * s.radius);
    if (s.hidden || r < 1) continue;
    const int a = int((1 - float(s.radius / s.maxRadius)) * 200);
    // The ring is 12 percent of the radius thick but at least 6 density units; a small one is
    // filled to its centre. As inner is at most 0.88, the next stop is at most 0.952 and stays
    // below the fixed 0.97.
    const float inner = std::max(0.0f, 1 - std::max(6 * density, 0.12f * r) / r);
    b.glow({camera.wx(s.x), camera.wy(s.y)}, r, {0, 0, withAlpha(s.color, a / 2), withAlpha(0xFFFFFF, a), 0},
           {0, inner, inner + 0.6f * (1 - inner), 0.97f, 1});
  }
}

void SimView::drawRemnants(Canvas& canvas) const {
  Brush b{canvas, fillPaint, path};
  for (const Remnant& n : scene.remnants) {
    const float r = float(camera.zoom * n.radius);
    const Vec2 at{camera.wx(n.x), camera.wy(n.y)};
    // The test for r is negated so that a radius that is not a number is skipped too. The margin
    // of two radii leaves room for lobes that stick out past the shell.
    if (!(r >= 2) || at.x + 2 * r < 0 || at.y + 2 * r < 0 || at.x - 2 * r > float(width) ||
        at.y - 2 * r > float(height)) {
      continue;
    }
    // Fades in over the first half unit of age and then out in a straight line until the end of
    // its life; the second factor is held at zero after that.
    const float shown = std::min(1.0f, 2 * n.age) * std::max(0.0f, 1 - n.age / n.life);
    b.glow(at, 1.04f * r,
           {0, withAlpha(n.lobeColor[0], 16 * shown), withAlpha(n.lobeColor[0], 72 * shown), 0},
           {0, 0.6f, 0.93f, 1});
    const int a = int(80 * shown);
    for (size_t i = 0; i < Remnant::LOBES; ++i) {
      const Vec2 lobe = at + Vec2::polar(n.age * 0.01f + n.lobeAngle[i], n.lobeDist[i] * r);
      b.glow(lobe, n.lobeSize[i] * r, {withAlpha(n.lobeColor[i], a), withAlpha(n.lobeColor[i], a / 3), 0},
             {0, 0.5f, 1});
    }
    // Two bright threads for each lobe: the second starts 23 degrees further on, is thinner and
    // shorter, and borrows the colour of the next lobe.
    for (int j = 0; j < Remnant::LOBES; ++j) {
      for (int p : {0, 1}) {
        const float from = n.lobeAngle[size_t(j)] * 180 / PI + 23 * float(p);
        const float sweep = 30 + 70 * n.lobeSize[size_t(j)] - 12 * float(p);
        const Argb rgb = n.lobeColor[size_t((j + p) % Remnant::LOBES)] & 0xFFFFFF;
        // The stops are shares of a full turn, so the light peaks in the middle of the arc and is
        // gone at its end: a sweep of 72 degrees gives 0.1 and 0.2. The rotation below moves the
        // gradient's zero to where the arc starts; without it the light would miss the arc.
        SweepGradient thread(at.x, at.y, {rgb, withAlpha(rgb, shown * (p ? 70.0f : 120.0f)), rgb, rgb},
                             {0, sweep / 720, sweep / 360, 1});
        Matrix turned;
        turned.setRotate(from, at.x, at.y);
        thread.setLocalMatrix(turned);
        b.stroke(std::max(1.0f, (p ? 0.01f : 0.018f) * r), 0xFF000000, Paint::ROUND);
        fillPaint.setShader(thread);
        // The remainder runs from 0 to 4, which spreads the threads over radii from 0.9 to 1.0 of
        // the shell instead of stacking them on one circle.
        const float q = (float((7 * j + 3 * p) % 5) * 0.025f + 0.9f) * r;
        canvas.drawArc({at.x - q, at.y - q, at.x + q, at.y + q}, from, sweep, false, fillPaint);
      }
    }
    b.clear();
  }
}

// Dots that spread from the host's surface to their own orbits and then gather where the moon will be.
void SimView::drawMoonDiscs(Canvas& canvas) const {
  Brush b{canvas, fillPaint, path};
  for (const MoonDisc& disc : scene.moonDiscs) {
    // The disc spreads during the first fifth of its time and starts to gather at 0.45 of it. The
    // gathering is eased at both ends: at p = 0.725 q is 0.5 and so is gather.
    const float p = std::min(1.0f, disc.age / disc.duration), spread = std::min(1.0f, p / 0.2f);
    const float q = std::max(0.0f, (p - 0.45f) / 0.55f), gather = q * q * (3 - 2 * q);
    // The host is drawn larger than life when zoomed out, so the disc is kept at 2.2 of its drawn
    // radii or more; otherwise it would vanish behind the host.
    const float s = screenRadius(*disc.host), d = std::max(float(disc.radius * camera.zoom), 2.2f * s);
    const Vec2 at{camera.wx(disc.host->x), camera.wy(disc.host->y)};
    if (const float glow = std::min(1.0f, 2 * spread) * (1 - gather); glow > 0.02f) {
      const float r = (s + (d - s) * spread) * 1.35f;
      // The second stop marks the host's edge and is held to 0.74, so that it cannot pass the stop
      // after it while the disc is still narrow.
      b.glow(at, r, {0, 0, withAlpha(0xFFB070, 70 * glow), withAlpha(0xC08060, 26 * glow), 0},
             {0, std::min(s / r, 0.74f), 0.74f, 0.86f, 1});
    }
    // Three numbers are drawn for each dot and no dot is skipped, so a dot keeps its own from
    // frame to frame. An early exit from the loop body before the third would reshuffle the dots
    // after it.
    Random rng(disc.seed);
    const float turn = discTurn(disc), knot = discKnot(disc);
    b.fill(withAlpha(p < 0.5f ? 0xFFC080 : 0xC0A080, std::min(1.0f, 1.5f * spread) * 200));
    for (int i = 0; i < 70; ++i) {
      const float a0 = rng.nextFloat() * 6.283f;
      const float k = 0.75f + 0.5f * rng.nextFloat();
      const float z = rng.nextFloat();
      // Inner dots circle faster, as in Kepler's third law: k = 0.75 turns about 1.54 times as
      // fast as k = 1, k = 1.25 about 0.72 times.
      const float own = a0 + turn * disc.age * 1.25f / std::pow(k, 1.5f);
      // The fmod drops whole turns, so a dot closes in on the knot by less than one turn however
      // long it has circled. At gather = 1 it is exactly there.
      const float angle = own + gather * std::fmod(knot - own, TURN);
      const float wobble = 1 + 0.03f * std::sin(3 * a0 + disc.age) * (1 - gather);
      // Starts at the host's surface, goes out to the dot's own orbit d * k, and ends at d, where
      // the wobble is gone too. With s 10, d 40 and k 1.25, half the spread gives 30.
      const float distance = (((d * k - s) * spread + s) * (1 - gather) + gather * d) * wobble;
      const Vec2 dot = at + Vec2::polar(angle, distance);
      canvas.drawCircle(dot.x, dot.y, std::max(0.8f, (gather + 1) * (z + 0.5f) * density), fillPaint);
    }
  }
}

namespace {

// Paints one blast in layers. drawBlasts fills in the members up to h, and the rest are worked out
// from them in the order they stand, so a member may use just those above it. The methods share
// rng, so the order of calls decides which numbers each of them gets.
struct BlastPainter : Brush {
  const Blast& blast;
  Vec2 at;
  float zoom, dp, w, h;

  bool blue = blast.whiteDwarf;
  Argb hot = blue ? 0xE8F0FF : 0xFFF4D8, warm = blue ? 0x9CC4FF : 0xFFA040, cool = blue ? 0x6A8CFF : 0xE0405A;
  float n = blast.age / blast.timeScale;
  float fadeOut = std::max(0.0f, 1 - blast.fade / (1.2f * blast.timeScale));
  float progress = std::min(1.0f, float(blast.radius / blast.reach));
  float r = float(blast.radius) * zoom;
  // Hot to warm over the first half of the growth, warm to cool over the second: at progress 0.75
  // the shell is midway between warm and cool.
  Argb shell = progress < 0.5f ? blend(hot, warm, 2 * progress) : blend(warm, cool, 2 * (progress - 0.5f));
  Random rng{blast.seed};

  // The light falls to about half at n = 1. As it dims the centre shifts from hot to warm, and
  // below 0.02 nothing is drawn.
  void fireball() {
    const float light = fadeOut * std::exp(-0.7f * n);
    if (r <= 2 || light <= 0.02f) return;
    const Argb inner = blend(hot, warm, 1 - light);
    glow(at, r,
         {withAlpha(inner, 176 * light), withAlpha(blend(inner, shell, 0.5f), 96 * light),
          withAlpha(shell, 40 * light), 0},
         {0, 0.35f, 0.75f, 1});
  }

  // A rippled outline with knots that grow as it expands; the result is its farthest point in radii.
  float outline() {
    struct Knot {
      float at, width, height;
    };
    std::array<float, 3> phase;
    for (float& p : phase) p = 6.28f * rng.nextFloat();
    std::array<Knot, 22> knots;
    for (Knot& k : knots) {
      k.at = 6.2832f * rng.nextFloat();
      k.width = 0.09f + 0.1f * rng.nextFloat();
      k.height = 0.03f + 0.08f * rng.nextFloat();
    }
    constexpr int CORNERS = 432;  // with fewer they show once the shell fills the screen
    float farthest = 0;
    path.reset();
    for (int i = 0; i <= CORNERS; ++i) {
      const float a = float(i) * TURN / CORNERS;
      // The waves run a whole number of times round the circle, so the outline meets itself at the
      // last corner. Together they move it by 6 percent of the radius at most.
      float m = 1 + 0.03f * (std::sin(5 * a + phase[0]) + 0.6f * std::sin(11 * a + phase[1]) +
                             0.4f * std::sin(23 * a + phase[2] + 0.6f * n));
      for (const Knot& k : knots) {
        // The shortest way round between two angles, so that a knot close to zero also lifts the
        // corners just below a full turn.
        const float d = std::fabs(std::remainder(a - k.at, TURN));
        // A smooth bump that is full at the knot's middle and zero at its width, so it leaves no
        // corner in the outline.
        if (d < k.width) m += k.height * 0.5f * (1 + std::cos(PI * d / k.width)) * (0.4f + 0.6f * progress);
      }
      farthest = std::max(farthest, m);
      const Vec2 p = at + Vec2::polar(a, r * m);
      path.lineTo(p.x, p.y);
    }
    path.close();
    return farthest;
  }

  void streaks(int a) {
    const auto colors = remnantPalette(blue ? 1 : 0);
    for (int i = 0; i < 40; ++i) {
      const Vec2 dir = Vec2::polar(6.2832f * rng.nextFloat());
      const float distance = (0.55f + 0.6f * rng.nextFloat()) * r;
      const float length = 0.15f + 0.25f * rng.nextFloat();
      const Argb color = colors[size_t(rng.nextInt(int32_t(colors.size())))];
      const int s = int((0.7f + 0.3f * std::sin(3 * n + float(i))) * float(a));
      const Vec2 tip = at + dir * distance, foot = at + dir * (distance * (1 - length));
      stroke(std::max(2.5f, 0.02f * r), 0xFF000000, Paint::ROUND);
      paint.setShader(LinearGradient(foot.x, foot.y, tip.x, tip.y, {color & 0xFFFFFF, withAlpha(color, s)}));
      canvas.drawLine(foot.x, foot.y, tip.x, tip.y, paint);
      paint.clearShader();
      const int bright = std::min(255, s + 40);
      glow(tip, std::max(3.0f, 0.024f * r),
           {withAlpha(whitened(color, 0.6f), bright), withAlpha(color, bright / 2), 0}, {0, 0.5f, 1});
    }
    clear();
  }

  void expandingShell() {
    if (r <= 4 || fadeOut <= 0.01f) return;
    // The gradient has to reach the farthest bump, so stops meant for the plain radius are divided
    // by far. With far 1.1 inner is 0.882 and q 0.655. The min calls below keep the stops in
    // ascending order.
    const float far = outline(), reach = far * r;
    const int a = int(fadeOut * (1 - 0.55f * progress) * 255);
    const float inner = std::min(0.9f, 0.97f / far), q = 0.72f / far;
    fill(0xFF000000);
    paint.setShader(RadialGradient(
        at.x, at.y, reach,
        {0, 0, withAlpha(shell, a * 48 / 255), withAlpha(whitened(shell, 0.35f), a * 144 / 255),
         withAlpha(shell, a * 80 / 255), 0},
        {0, q, std::min(inner - 0.02f, q + 0.14f), inner, std::min(0.995f, inner + 0.08f), 1}));
    canvas.drawPath(path, paint);
    paint.clearShader();
    paint.strokeJoin = Paint::ROUND_JOIN;
    stroke(std::max(4.0f, 0.035f * r), withAlpha(shell, a * 52 / 255));
    canvas.drawPath(path, paint);
    stroke(std::max(1.2f, 0.007f * r), withAlpha(whitened(shell, 0.55f), a * 192 / 255));
    canvas.drawPath(path, paint);
    // The paint is shared with the other drawing methods, so the join is put back before anyone
    // else strokes with it.
    paint.strokeJoin = Paint::MITER;
    streaks(a);
  }

  // A pale ring that sweeps across the whole screen.
  void flashWave() {
    if (n >= 1.4f) return;
    // By n = 1.4 the front has covered 1.1 times the screen's diagonal, so even a blast in one
    // corner has swept past the opposite one. Its light is down to zero by then.
    const float k = n / 1.4f, front = 1.1f * k * std::hypot(w, h), band = dp * (10 + 30 * n),
                reach = front + band;
    glow(at, reach,
         {0, withAlpha(blue ? 0xC8DCFF : 0xFFF0D8, 80 * (1 - k)), withAlpha(0xFFFFFF, 24 * (1 - k)), 0},
         {std::max(0.0f, (front - 2 * band) / reach), front / reach,
          std::min(0.995f, (front + 0.5f * band) / reach), 1});
  }

  void core() {
    // Flares up to 1 by n = 0.08 and then decays; both branches give 1 there, so there is no jump.
    // From about n = 2.4 it is too faint to draw.
    const float b = n < 0.08f ? n / 0.08f : std::exp(-2 * (n - 0.08f));
    if (b <= 0.01f) return;
    const Argb color = blue ? 0xC8DCFF : 0xFFF0D0;
    glow(at, 120 * dp * (0.55f + 0.45f * b),
         {withAlpha(0xFFFFFF, 255 * b), withAlpha(color, 176 * b), withAlpha(color, 56 * b), 0},
         {0, 0.12f, 0.4f, 1});

    const float length = 380 * dp * std::pow(b, 0.6f), phase = rng.nextFloat() * PI / 4;
    path.reset();
    // Four long spikes and four thinner ones of 0.45 the length, in turn. They form one path with
    // one fill, so the light is not laid on eight times where they meet.
    for (int s = 0; s < 8; ++s) {
      const Vec2 dir = Vec2::polar(float(s) * PI / 4 + phase),
                 side = dir.normal() * (dp * (s % 2 ? 2 : 3.2f));
      const Vec2 tip = at + dir * (s % 2 ? 0.45f * length : length);
      path.moveTo(at.x + side.x, at.y + side.y);
      path.lineTo(tip.x, tip.y);
      path.lineTo(at.x - side.x, at.y - side.y);
      path.close();
    }
    fill(0xFF000000);
    paint.setShader(RadialGradient(at.x, at.y, std::max(1.0f, length),
                                   {withAlpha(0xFFFFFF, 240 * b), withAlpha(color, 112 * b), 0},
                                   {0, 0.35f, 1}));
    canvas.drawPath(path, paint);
    paint.clearShader();

    canvas.save();
    // Squeezes the round glow to 3.5 percent of its height about the blast's centre, which makes a
    // flat horizontal streak. The save and restore keep the squeeze from what is drawn next.
    canvas.scale(1, 0.035f, at.x, at.y);
    glow(at, 520 * dp * (0.4f + 0.6f * b),
         {withAlpha(0xFFFFFF, 192 * b), withAlpha(blue ? 0x9CC4FF : 0xBFD8FF, 96 * b), 0}, {0, 0.3f, 1});
    canvas.restore();
  }
};

}  // namespace

void SimView::drawBlasts(Canvas& canvas) const {
  for (const Blast& blast : scene.blasts) {
    const Vec2 at{camera.wx(blast.x), camera.wy(blast.y)};
    // One test covers both coordinates, as the sum is not finite if either of them is not.
    if (!std::isfinite(at.x + at.y)) continue;
    BlastPainter painter{
        {canvas, fillPaint, path}, blast, at, float(camera.zoom), density, float(width), float(height)};
    painter.fireball();
    painter.expandingShell();
    painter.flashWave();
    painter.core();
  }
}

// Matter strung out along the spiral, ahead of the falling body and behind it.
void SimView::drawFallStream(Canvas& canvas, const Body& b) const {
  // Needs fallInto to be set; drawBodies calls it for no other body.
  const Body& hole = *b.fallInto;
  const float p = float(b.fallT / b.fallTime), r = screenRadius(b);
  const double now = std::max(1e-6, std::hypot(b.x - hole.x, b.y - hole.y));
  const Argb rgb = b.isStar ? 0xFFD8A0 : Color::lighten(b.color);
  Brush brush{canvas, fillPaint, path};
  const auto dot = [&](float fraction, float shade, float alpha, float size) {
    const double inner = 0.9 * hole.radius;
    // From the radius where the fall began down to 0.9 of the hole's, slowly at first and steeply
    // at the end. The callers clamp the fraction, as a negative base would make pow return no
    // number.
    const double distance = inner + (b.fallR0 - inner) * std::pow(1 - double(fraction), 1.4);
    const double rate =
        std::sqrt(hole.mass / std::pow(distance, 3)) + std::sqrt(hole.mass / std::pow(now, 3));
    // The time between the dot and the body, times the mean of the orbital rates at their two
    // distances. At fraction = p this is the body's own angle, so the stream meets it.
    const double angle = b.fallAngle + b.fallDir * double(fraction - p) * b.fallTime * 0.5 * rate;
    const Vec2 at{camera.wx(hole.x + distance * std::cos(angle)),
                  camera.wy(hole.y + distance * std::sin(angle))};
    // Soft, so that they run together.
    brush.glow(at, 1.4f * std::max(0.8f * density, r * shade * size),
               {withAlpha(rgb, shade * alpha), withAlpha(rgb, shade * alpha * 0.6f), 0}, {0, 0.5f, 1});
  };
  // Counts down so that the faintest and farthest dots come first and the brightest, next to the
  // body, lie on top. Ahead they reach 0.35 of the fall, behind 0.168.
  for (int k = 14; k > 0; --k) {
    const float shade = 1 - float(k) / 15;
    dot(std::min(p + 0.025f * float(k), 1.0f), shade, 150, 0.8f);
    dot(std::max(p - 0.012f * float(k), 0.0f), shade, 90, 0.6f);
  }
}
