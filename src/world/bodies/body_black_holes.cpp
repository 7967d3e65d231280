// Black holes: the disc seen almost edge-on, its far half above the shadow and its near half across it, the
// lensed glow between, and for the giants jets and a swarm of stars.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "world/bodies/body_brush.h"
#include "world/random.h"

namespace {

constexpr float PI = std::numbers::pi_v<float>;

// fmod keeps the sign of its first argument, so one period is added and the remainder taken again:
// -30 with period 360 gives 330.
float wrapped(float value, float period) { return std::fmod(std::fmod(value, period) + period, period); }

// Paints one hole from seed and time alone and keeps nothing between frames. It is filled as an
// aggregate, so the order of the members must match the list in drawBlackHole.
struct HolePainter : Brush {
  int64_t seed;
  bool giant;
  float t;
  Vec2 at;
  float r;
  // Computed from r and giant, which must therefore be declared above. The disc is drawn as
  // circles and squashed to this share of its height.
  float inner = 1.4f * r, outer = (giant ? 5.6f : 4.4f) * r, flat = giant ? 0.15f : 0.2f;

  // Transparent up to the inner edge, then bright at once and fading outwards. For a giant d is
  // 0.25, which puts the stops at 0.244, 0.25, 0.37, 0.565, 0.79 and 1.
  RadialGradient discLight() const {
    const float d = inner / outer, rest = 1 - d;
    return {at.x, at.y, outer,
            giant ? std::array<Argb, 7>{0, 0, 0xFFF6F8FF, 0xFCC8D8FF, 0xD89A88F8, 0x705840B8, 0}
                  : std::array<Argb, 7>{0, 0, 0xFFFFF8EC, 0xFCFFD490, 0xD8F89850, 0x70C05028, 0},
            std::array{0.0f, d - 0.006f, d, d + 0.16f * rest, d + 0.42f * rest, d + 0.72f * rest, 1.0f}};
  }

  // The same disc each time: the caller's clip decides which half shows.
  void disc() {
    canvas.save();
    canvas.scale(1, flat, at.x, at.y);
    const float span = outer - inner;
    // Gas that comes toward us, on the left, is brighter.
    const LinearGradient toward(at.x - outer, at.y, at.x + outer, at.y, {0xFFFFFFFF, 0xD8FFFFFF, 0x58FFFFFF});
    // The colour comes from the shader; the paint contributes its alpha, so it has to be opaque
    // here.
    fill(0xFF000000);
    paint.setShader(ComposeShader(discLight(), toward));
    canvas.drawCircle(at.x, at.y, outer, paint);
    paint.clearShader();

    // Seeded afresh on each call so that the far and near halves match at the clip line. Rings and
    // arcs share the generator, so one more draw anywhere changes all that follow.
    Random rng(seed);
    for (int i = 0; i < 4; ++i) {
      // Rings start 0.19 of the span apart and shift by at most 0.06, so their centre lines never
      // cross.
      const float radius = inner + span * (0.16f + 0.19f * float(i) + 0.06f * rng.nextFloat());
      const float width = std::max(1.0f, r * (0.03f + 0.03f * rng.nextFloat()));
      stroke(width, withAlpha(giant ? 0x1C1048 : 0x3A1406, 48 * (1 - 0.15f * float(i))));
      canvas.drawCircle(at.x, at.y, radius, paint);
    }
    for (int i = 0; i < 9; ++i) hotArc(rng, span);
    clear();
    canvas.restore();
  }

  // A knot of hot gas, trailing off behind, faster the nearer it circles.
  void hotArc(Random& rng, float span) {
    const float radius = inner + span * (0.05f + 0.6f * rng.nextFloat());
    // Follows Kepler's law: at twice the inner radius a knot turns at about 0.35 of the innermost
    // rate. The minus sign turns it anticlockwise on screen.
    const float rate = std::pow(inner / radius, 1.5f) * (giant ? -1.2f : -2.6f);
    const float sweep = 26 + 34 * rng.nextFloat();
    const float from = wrapped(360 * rng.nextFloat() + rate * t, 360);
    const float width = std::max(1.0f, r * (0.05f + 0.05f * rng.nextFloat()));
    const float middle = (from + sweep / 2) * PI / 180;
    // At the inner edge this gives 230 on the left, where the cosine is -1, and about 55 on the
    // right.
    const float bright = (1 - 0.6f * (radius - inner) / span) * (0.62f - 0.38f * std::cos(middle)) * 230;
    const Argb hot = withAlpha(giant ? 0xF4F8FF : 0xFFF4DC, std::min(255.0f, bright));
    // Has no alpha bits, so the arc fades to nothing at its far end. As angles fall with time, the
    // bright start is the leading end.
    const Argb warm = giant ? 0xB0C0FF : 0xFFD090;
    SweepGradient along(at.x, at.y, {hot, hot, warm, warm}, {0, 0.15f * sweep / 360, sweep / 360, 1});
    Matrix turned;
    // A sweep gradient begins at angle 0; turning it by the arc's start makes the bright end
    // travel with the arc.
    turned.setRotate(from, at.x, at.y);
    along.setLocalMatrix(turned);
    stroke(width, 0xFF000000);
    paint.setShader(along);
    canvas.drawArc({at.x - radius, at.y - radius, at.x + radius, at.y + radius}, from, sweep, false, paint);
  }

  // The y axis points down, so the near half is the part below the centre. reach must exceed the
  // disc's outer radius, or the clip would cut its sides.
  void half(bool near, float reach) {
    canvas.save();
    canvas.clipRect(at.x - reach, near ? at.y : at.y - reach, at.x + reach, near ? at.y + reach : at.y);
    disc();
    canvas.restore();
  }

  // Light from behind the hole, bent around it.
  void lensedGlow() {
    // Turns a distance in hole radii into a share of the gradient's radius, so 1.08 becomes about
    // 0.62.
    const auto stop = [](float k) { return k / 1.75f; };
    const RadialGradient ring(at.x, at.y, 1.75f * r,
                              giant ? std::array<Argb, 6>{0, 0, 0xFFF4F8FF, 0xE0B8C8FF, 0x608060E0, 0}
                                    : std::array<Argb, 6>{0, 0, 0xFFFFF0D8, 0xE0FFC070, 0x60E07030, 0},
                              std::array{0.0f, stop(1), stop(1.08f), stop(1.26f), stop(1.5f), 1.0f});
    const LinearGradient above(at.x, at.y - 1.75f * r, at.x, at.y + 1.75f * r,
                               {0xFFFFFFFF, 0xFFFFFFFF, 0x50FFFFFF, 0x50FFFFFF}, {0, 0.42f, 0.62f, 1});
    // For a giant the alpha swings between 72% and 100%, through a full cycle in about 90 units of
    // t.
    fill(withAlpha(0, giant ? 255 * (0.86f + 0.14f * std::sin(0.07f * t)) : 255.0f));
    paint.setShader(ComposeShader(ring, above));
    canvas.drawCircle(at.x, at.y, 1.75f * r, paint);
    paint.clearShader();
  }

  // Jet 0 points up and jet 1 down, at 0.8 of the strength. Beams, strands, moving knots and end
  // glows are laid over each other in that order.
  void jet(int j, float tilt, float length, float power) {
    const float share = j == 0 ? 1.0f : 0.8f, angle = tilt + (j == 0 ? -PI / 2 : PI / 2);
    const Vec2 dir = Vec2::polar(angle), side = dir.normal();
    // The base lies inside the shadow, which is painted later and hides it, so the jet seems to
    // rise from the edge.
    const Vec2 base = at + dir * (0.6f * r), tip = at + dir * length;
    const float phase = float(j);

    struct Layer {
      float near, far, alpha;
      Argb white, violet;
    };
    const float soft = 0.75f + 0.25f * power;
    // From wide and faint to narrow and bright, so the core ends up on top.
    for (const Layer& layer : {Layer{0.3f, 1.05f, 68 * soft, 0xD0A8FF, 0x9868F8},
                               {0.14f, 0.5f, 112 * soft, 0xF0F4FF, 0xB0BCFF},
                               {0.05f, 0.15f, 240 * power, 0xF0F4FF, 0xB0BCFF}}) {
      const int a = int(share * layer.alpha);
      softBeam(base, tip, layer.near * r, layer.far * r,
               {withAlpha(layer.white, a), withAlpha(layer.violet, a / 2), withAlpha(0x7848D0, a / 6), 0},
               {0, 0.25f, 0.62f, 1});
    }

    const int twine = int(share * 216 * power);
    stroke(std::max(1.0f, 0.055f * r), 0xFF000000, Paint::ROUND);
    paint.strokeJoin = Paint::ROUND_JOIN;
    paint.setShader(LinearGradient(base.x, base.y, tip.x, tip.y,
                                   {withAlpha(0xF4F8FF, twine), withAlpha(0xC8B8FF, twine / 2), 0},
                                   {0, 0.45f, 1}));
    // The strands are half a turn apart, which makes one the mirror image of the other; they cross
    // wherever the sine is zero and widen towards the tip.
    for (int strand = 0; strand < 2; ++strand) {
      path.reset();
      for (int i = 0; i <= 40; ++i) {
        const float u = float(i) / 40;
        const float swing =
            (0.06f + 0.42f * u) * r * std::sin(16 * u - 0.14f * t + float(strand) * PI + phase);
        const Vec2 p = at + dir * (0.9f * r + u * (length - 0.9f * r)) + side * swing;
        path.lineTo(p.x, p.y);
      }
      canvas.drawPath(path, paint);
    }
    clear();

    for (int i = 0; i < 6; ++i) {
      // Six knots a sixth of the way apart drift outwards, each taking 200 units of t for the
      // whole length. Their alpha reaches zero at the tip, so the jump back to the base is not
      // seen.
      const float f = wrapped(float(seed & 0xFF) / 255 + 0.37f * phase + 0.005f * t + float(i) / 6, 1);
      const int a = int(share * (1 - 0.4f * f) * 255 * std::sqrt(1 - f) *
                        (0.7f + 0.3f * std::sin(2.3f * float(i) + 0.31f * t + phase)));
      if (a < 1) continue;
      const Vec2 p = at + dir * (0.9f * r + f * (length - 0.9f * r));
      canvas.save();
      canvas.translate(p.x, p.y);
      canvas.rotate(angle * 180 / PI);
      // Stretches the knot along the jet, since the x axis has just been turned into its
      // direction.
      canvas.scale(2.2f, 1);
      glow({}, (0.2f + 0.3f * f) * r,
           {withAlpha(0xFFFFFF, a), withAlpha(0xC0C8FF, a / 2), withAlpha(0x9070F0, a / 6), 0},
           {0, 0.3f, 0.65f, 1});
      canvas.restore();
    }

    const int lobe = int(share * 80 * power), foot = int(share * 224 * power);
    glow(tip, (0.9f + 0.25f * std::sin(0.03f * t + phase)) * r,
         {withAlpha(0xD0C0FF, lobe), withAlpha(0x8060E0, lobe / 3), 0}, {0, 0.4f, 1});
    glow(at + dir * (1.15f * r), (0.6f + 0.25f * power) * r,
         {withAlpha(0xFFFFFF, foot), withAlpha(0xC8D0FF, foot / 3), 0}, {0, 0.3f, 1});
  }

  void jets() {
    const float key = float(seed & 0xFF);
    // Both jets share this angle and so stay opposite each other. A fixed lean of up to 0.06
    // radians comes from the seed, and a slow sway of 0.05 is added.
    const float tilt = 0.05f * std::sin(0.004f * t + key) + (float(seed & 0xF) / 15 - 0.5f) * 0.12f;
    const float length = 8.5f * r * (1 + 0.04f * std::sin(0.021f * t + key));
    const float power = 0.8f + 0.2f * std::sin(0.055f * t + key);
    jet(0, tilt, length, power);
    jet(1, tilt, length, power);
  }

  // Called once for the stars behind and once for those in front. Both calls repeat the same
  // draws, and the sign of z gives each star to exactly one of them; a draw placed after the
  // continue would break that match.
  void swarm(bool front) {
    Random rng(int64_t(uint64_t(seed) * 31 + 3));
    for (int i = 0; i < 12; ++i) {
      const float orbit = r * (2.2f + 4.4f * rng.nextFloat());
      const float depth = 0.15f + 0.5f * rng.nextFloat();
      const float tilt = (rng.nextFloat() - 0.5f) * 1.6f;
      // Steps of five twelfths of a turn visit twelve different directions before the jitter,
      // because 5 and 12 share no factor.
      const float phase = (float(i) + 0.6f * rng.nextFloat()) * 6.283f / 12 * 5;
      const float size = 0.6f + 0.6f * rng.nextFloat();
      const Argb color = rng.nextBoolean() ? 0xF4F8FF : 0xFFE8C8;
      const float angle = phase - 0.004f * t * std::pow(2.2f * r / orbit, 1.5f);
      const float a = orbit * std::cos(angle), z = depth * orbit * std::sin(angle);
      if ((z > 0) != front) continue;
      const Vec2 off{a * std::cos(tilt) - z * std::sin(tilt), a * std::sin(tilt) + z * std::cos(tilt)};
      if (!front && std::hypot(off.x, off.y) < 1.2f * r) continue;  // behind the shadow
      const float twinkle = 0.8f + 0.2f * std::sin(1.7f * float(i) + 0.09f * t);
      glow(at + off, 4 * twinkle * std::max(1.1f, 0.05f * r) * size,
           {withAlpha(color, 0xFF), withAlpha(color, 0x50), 0}, {0, 0.25f, 1});
    }
  }

  // The order makes the depth: halo, jets, far stars, far half of the disc, glow, shadow, rim,
  // near half, near stars. Moving the shadow would uncover the jets' bases or hide the near half.
  void draw() {
    const float reach = (giant ? 9.0f : 7.5f) * r;
    if (giant) {
      glow(at, reach, {0x30A8B8FF, 0x30A8B8FF, 0x109078FF, 0x046050C0, 0}, {0, 0.18f, 0.35f, 0.6f, 1});
      canvas.save();
      canvas.scale(1, 0.17f, at.x, at.y);
      glow(at, 8.5f * r, {0, 0, 0x228870E8, 0x0C6048C0, 0}, {0, 0.62f, 0.78f, 0.9f, 1});
      canvas.restore();
      jets();
      swarm(false);
    } else {
      glow(at, reach, {0x30FFB070, 0x30FFB070, 0x10FF9050, 0x04C07060, 0}, {0, 0.18f, 0.35f, 0.6f, 1});
    }
    half(false, reach);
    lensedGlow();
    fill(0xFF000000);
    canvas.drawCircle(at.x, at.y, r, paint);
    // A thin rim, brightest at 0.915 × 1.12, or about 1.02 radii, just outside the shadow.
    glow(at, 1.12f * r, {0, 0, giant ? 0xF0F4F8FF : 0xF0FFF6E6, giant ? 0x60B0C0FFu : 0x60FFD8A0u, 0},
         {0, 0.88f, 0.915f, 0.95f, 1});
    half(true, reach);
    if (giant) swarm(true);
    clear();
  }
};

}  // namespace

// A radius below 3 dp is raised to that, so a distant hole stays visible. All motion comes from
// frame, so equal arguments give the same picture.
void drawBlackHole(Brush& b, int64_t seed, bool supermassive, float dp, float frame, Vec2 at, float r) {
  HolePainter{{b.canvas, b.paint, b.path}, seed, supermassive, frame, at, std::max(r, 3 * dp)}.draw();
}
