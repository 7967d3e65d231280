// Comets: a coma, a broad dust tail that lags behind the motion, and a narrow ion tail with streamers and
// knots that drift outward.
#include <algorithm>
#include <array>
#include <cmath>

#include "store/text.h"
#include "world/bodies/body_brush.h"
#include "world/bodies/body_renderer.h"

namespace {

// A tapered, curved tail from three nested shapes, wide and faint first.
void softTail(Brush& b, Argb rgb, float peak, Vec2 from, Vec2 start, Vec2 end, float length, float w0,
              float w1) {
  // Both fields are factors: width scales the half width of the tail, alpha scales peak.
  struct Pass {
    float width, alpha;
  };
  // The axis is a quadratic curve with bend as its control point, so it leaves along start and
  // finishes at tip. With start equal to end, as in the ion tail, bend falls halfway and the axis
  // is straight.
  const Vec2 bend = from + start * (0.5f * length), tip = from + end * length;
  for (const Pass& pass : {Pass{1, 0.3f}, {0.62f, 0.38f}, {0.3f, 0.55f}}) {
    std::array<Vec2, 13> left, right;
    for (size_t j = 0; j < left.size(); ++j) {
      const float t = float(j) / 12, u = 1 - t;
      const Vec2 p = from * (u * u) + bend * (2 * t * u) + tip * (t * t);
      Vec2 along = (bend - from) * (2 * u) + (tip - bend) * (2 * t);
      const float speed = std::hypot(along.x, along.y);
      // Where the curve's derivative nearly vanishes it has no usable direction, so start stands
      // in and the division is avoided.
      along = speed < 1e-4f ? start : along * (1 / speed);
      // The root opens the tail quickly near the head, and the cubic term draws it in toward the
      // tip. At t = 1 the half width is 0.65 * w1 before the pass narrows it.
      const float half = (w0 + (w1 - w0) * std::sqrt(t)) * (1 - 0.35f * t * t * t) * pass.width;
      left[j] = p + along.normal() * half;
      right[j] = p - along.normal() * half;
    }
    b.path.reset();
    for (const Vec2& p : left) b.path.lineTo(p.x, p.y);
    // Going back along the right side makes the outline one loop. The decrement sits in the test
    // because an unsigned index cannot fall below zero.
    for (size_t j = right.size(); j-- > 0;) b.path.lineTo(right[j].x, right[j].y);
    b.path.close();
    const int a = int(pass.alpha * peak);
    b.fill(0xFF000000);
    // The last stop is rgb without an alpha byte, so the tail fades out in its own hue.
    b.paint.setShader(LinearGradient(from.x, from.y, tip.x, tip.y,
                                     {withAlpha(rgb, a), withAlpha(rgb, a / 3), rgb}, {0, 0.45f, 1}));
    b.canvas.drawPath(b.path, b.paint);
  }
  b.clear();
}

void ionTail(Brush& b, const Body& comet, float dp, double time, Vec2 from, Vec2 dir, float length,
             float sr) {
  softTail(b, 0x7FB8FF, 70, from, dir, dir, length, 0.45f * sr + 0.6f * dp, 0.09f * length);
  const int32_t shape = utf16Hash(comet.name);  // a comet keeps its look from save to save
  const float phase = float(0.9 * time);
  const Vec2 side = dir.normal();

  // Each streamer takes its own five bits of the hash, scaled to 0..1. fan runs from -1 to 1, and
  // the middle streamer is the longest, widest and brightest.
  for (int i = 0; i < 5; ++i) {
    const float own = float(shape >> (5 * i) & 31) / 31, n = float(i);
    const float s1 = std::sin(phase + 1.9f * n + 6.28f * own),
                s2 = std::sin(1.3f * phase + 2.7f * n + 3.1f * own);
    const float fan = (n - 2) / 2, middle = 1 - std::fabs(fan);
    const float reach = length * (1.08f - 0.32f * std::fabs(fan) - 0.12f * own);
    const Vec2 d = (dir + side * (fan * (0.13f + 0.07f * own))) * reach;
    // The sway is small near the head and larger farther out, while the start stays fixed at the
    // head.
    const float near = 0.03f * reach * s1, far = 0.08f * reach * s2;
    const Vec2 c1 = from + d * 0.33f + side * near, c2 = from + d * 0.7f + side * far,
               end = from + d + side * (0.6f * far);
    b.path.reset();
    b.path.moveTo(from.x, from.y);
    b.path.cubicTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
    const int a = int(80 + 90 * middle);
    b.stroke(dp * (0.55f + 0.45f * middle), 0xFF000000, Paint::ROUND);
    b.paint.setShader(LinearGradient(from.x, from.y, end.x, end.y,
                                     {withAlpha(0xB8DCFF, a), withAlpha(0x78AEFF, a / 2), 0x005A90FF},
                                     {0, 0.45f, 1}));
    b.canvas.drawPath(b.path, b.paint);
  }
  b.clear();

  for (int i = 0; i < 3; ++i) {
    const float own = float(shape >> (3 + 7 * i) & 63) / 63, n = float(i);
    // Keeping the fraction of trip sends a knot back to the head after each passage. The thirds
    // space the three knots out, and the hash shifts them a little.
    const float trip = 0.12f * phase + n / 3 + 0.2f * own, out = trip - std::floor(trip);
    const float sway = std::sin(0.7f * phase + 2.1f * n + 6.28f * own);
    // Alpha is zero at both ends of the passage, so the jump back is not seen. It peaks at out =
    // 0.125 with 0.875 * 210, cut to 183.
    const int a = int((1 - out) * 210 * std::min(8 * out, 1.0f));
    b.glow(from + (dir + side * (0.06f * sway * out)) * (length * out), dp * (0.9f + 2.2f * out),
           {withAlpha(0xD8ECFF, a), withAlpha(0x80B4FF, a / 3), 0x0080B4FF}, {0, 0.5f, 1});
  }

  const Vec2 end = from + dir * (0.55f * length);
  b.stroke(std::max(0.9f * dp, 0.35f * sr), 0xFF000000, Paint::ROUND);
  b.paint.setShader(
      LinearGradient(from.x, from.y, end.x, end.y, {0xC8E8F4FF, 0x469CC8FF, 0x009CC8FF}, {0, 0.35f, 1}));
  b.canvas.drawLine(from.x, from.y, end.x, end.y, b.paint);
  b.clear();
}

}  // namespace

void BodyRenderer::drawCometTail(Canvas& canvas, const Body& comet, float sx, float sy, float sr, float dx,
                                 float dy, double flux, float vx, float vy) {
  Brush b{canvas, paint, path};
  const float dp = density;
  const Vec2 at{sx, sy}, away{-dx, -dy};
  // As flux falls with the squared distance, its root makes the length fall with the distance
  // itself. The cap of 170 density units is reached at a flux of about 9.6.
  float length = float(std::min(170.0 * double(dp), 55.0 * double(dp) * std::sqrt(flux)));
  if (comet.visitorKind == 1) length = std::max(length, (comet.mass >= 0.2 ? 48.0f : 30.0f) * dp);
  if (length >= 4 * dp) {
    const float speed = std::hypot(vx, vy);
    Vec2 lagging = away;
    if (speed > 1e-4f) {
      // The dust direction mixes the way from the star with the reverse of the motion, then
      // returns to unit length. For a unit away and motion at right angles to it, the tail leans
      // by about 29 degrees.
      lagging = away * 0.72f - Vec2{vx, vy} * (0.4f / speed);
      lagging = lagging * (1 / std::max(std::hypot(lagging.x, lagging.y), 1e-6f));
    }
    softTail(b, 0xFFF0D8, 120, at, away, lagging, 0.8f * length, sr + 1.5f * dp, 0.17f * length);
    ionTail(b, comet, dp, time, at, away, length, sr);
  }
  // The coma is drawn even when the tail is too short to show, and it covers the roots of both
  // tails.
  b.glow(at, 3 * sr + 5 * dp, {0x90CFE8FF, 0x30CFE8FF, 0}, {0, 0.4f, 1});
  b.clear();
}
