// The first two stages: rings of small panels, and later a cloud of loose ones around them.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/view/system/swarm_painter.h"

namespace {

constexpr float PI = std::numbers::pi_v<float>, TURN = 2 * PI;

}  // namespace

// Structures are seen a little from above.
SwarmPainter::Point SwarmPainter::tilted(Point p) {
  // Cosine and sine of 0.32 radians, about 18 degrees. A pure turn about the x axis, so lengths
  // stay as they are.
  constexpr float COS = 0.94923544f, SIN = 0.31456655f;
  return {p.x, p.y * COS - p.z * SIN, p.y * SIN + p.z * COS};
}

SwarmPainter::Point SwarmPainter::onRing(float inclination, float node, float angle) {
  const float along = std::cos(angle), across = std::sin(angle);
  // A unit circle is tipped by the inclination, turned about the upright axis by the node and then
  // tilted to the view. The result keeps length 1, so its z can serve as depth from -1 to 1,
  // positive toward the viewer.
  const float up = -across * std::sin(inclination), deep = across * std::cos(inclination);
  const float c = std::cos(node), s = std::sin(node);
  return tilted({along * c + deep * s, up, deep * c - along * s});
}

float SwarmPainter::turnOf(double perFrame) const {
  // Reduced to one turn while still a double; a float made from a large frame count would lose the
  // small steps and the motion would jerk.
  return float(std::fmod(perFrame * frame, 2 * std::numbers::pi));
}

// Panels turn more of their breadth to the viewer the nearer they are to the middle.
void SwarmPainter::panel(Vec2 at, float size, float depth, bool ready, bool glint, bool up) {
  // Facing is 0.3 at the rim and reaches 1 at a depth of about 0.71. So a panel at the rim is 1.35
  // sizes by 0.49, broad and flat, and one near the middle 1 by 0.9.
  const float facing = 0.3f + 0.7f * std::min(1.0f, 1.4f * std::fabs(depth));
  const float w = (1.5f - 0.5f * facing) * size, h = 0.9f * (0.35f + 0.65f * facing) * size;
  const float side = up ? 1 : -1;  // also keeps the corners in the same sense
  // Nothing is drawn yet: the shape joins the batch and appears with drawPanels().
  Path& panels = ready ? batch.lit : batch.dark;
  panels.moveTo(at.x - side * w, at.y + side * h);
  panels.lineTo(at.x + side * w, at.y + side * h);
  panels.lineTo(at.x, at.y - side * h);
  panels.close();
  if (!front || !ready || !glint) return;
  // The edge turned upward catches the light: the upper half of the left side, or the whole top of
  // a panel that points down.
  batch.glints.moveTo(up ? at.x - w / 2 : at.x - w, up ? at.y : at.y - h);
  batch.glints.lineTo(up ? at.x : at.x + w, at.y - h);
}

void SwarmPainter::drawPanels(float glintWidth) {
  const auto draw = [this](Path& panels) {
    canvas.drawPath(panels, paint);
    // The batch is shared by all stars and both passes, so it must be left empty or these panels
    // would be drawn again.
    panels.reset();
  };
  fill(front ? BACK_DARK : 0x55666666);
  draw(batch.dark);
  fill(front ? BACK_READY : swarm.boosted ? 0xCCFFE08A : 0x99D8A840);
  draw(batch.lit);
  stroke(glintWidth, swarm.boosted ? 0xFFFFEDB0 : 0xD0FFC857);
  draw(batch.glints);
  paint.style = Paint::FILL;
}

void SwarmPainter::ring(const Ring& ring, float panelSize) {
  constexpr int PIECES = 64;
  path.reset();
  bool drawn = false;
  Point before = onRing(ring.inclination, ring.node, 0);
  for (int i = 1; i <= PIECES; ++i) {
    const Point here = onRing(ring.inclination, ring.node, TURN * float(i) / PIECES);
    const Vec2 from = place(before, ring.radius), to = place(here, ring.radius);
    // A piece belongs to the pass of its end point, so the two passes together draw every piece
    // once. When the ring comes back into this pass, a new line is begun instead of bridging the
    // gap.
    if (inPass(here.z)) {
      if (!drawn) path.moveTo(from.x, from.y);
      path.lineTo(to.x, to.y);
    }
    drawn = inPass(here.z);
    before = here;
  }
  stroke(std::max(0.6f * dp, 0.018f * r), !ring.ready ? 0x18888888 : swarm.boosted ? 0x40FFD166 : 0x24FFD166);
  canvas.drawPath(path, paint);

  for (int j = 0; j < ring.panels; ++j) {
    const Point p = onRing(ring.inclination, ring.node, TURN * float(j) / float(ring.panels) + ring.phase);
    if (!inPass(p.z)) continue;
    // Eight panels in nine glint, and the dull one moves on by a panel every 12 frames.
    const bool glint = (int(frame / 12) + j + 7 * ring.number) % 9 != 0;
    panel(place(p, ring.radius), panelSize, p.z, ring.ready, glint, j % 2 == 0);
  }
}

void SwarmPainter::shards(Random& rng, int count, float nearest, float farthest, float panelSize) {
  const float drift = turnOf(0.004);
  // All five random numbers are drawn before the depth is tested. Skipping earlier would put the
  // two passes out of step, and shards would show twice or not at all.
  for (int i = 0; i < count; ++i) {
    const float inclination = float(rng.nextDouble()) * PI;
    const float node = float(rng.nextDouble()) * TURN;
    const float angle = float(rng.nextDouble()) * TURN + (i % 2 ? -drift : drift);
    const float distance = nearest + (farthest - nearest) * rng.nextFloat();
    // Readiness serves as a chance here, so the share of lit shards is only about right, while
    // rings() counts its ready rings.
    const bool ready = rng.nextFloat() < swarm.readiness();
    const Point p = onRing(inclination, node, angle);
    if (inPass(p.z)) panel(place(p, distance), panelSize, p.z, ready, i % 5 != 0, i % 2 == 0);
  }
}

void SwarmPainter::rings() {
  Random rng(int64_t(seed) * 31 + 7);
  const float size = std::max(0.8f * dp, 0.045f * r);
  const bool cloud = swarm.stage >= 2;
  // In a cloud 5 collectors make 7 rings, and from 8 on there are 12; before that there is one
  // ring for each.
  const int count = cloud ? std::min(2 * swarm.count - 3, 12) : swarm.count;
  const int ready = int(std::floor(float(count) * swarm.readiness() + 0.5f));
  for (int i = 0; i < count; ++i) {
    // Without a cloud the rings are laid out by number: radii of 1.45, 1.67 and 1.89, nodes at
    // -18, 34 and 86 degrees, and neighbours turning opposite ways.
    Ring next{(1.45f + 0.22f * float(i)) * r,
              0.12f + 0.55f * float(i),
              float(52 * i - 18) * PI / 180,
              turnOf((0.005 + 0.002 * (i % 3)) * (i % 2 ? -1 : 1)),
              84,
              i,
              i < ready};
    // A cloud replaces the regular layout with random tilts and radii between 1.38 and 1.88, but
    // keeps the phase and the readiness.
    if (cloud) {
      next.inclination = float(rng.nextDouble()) * PI;
      next.node = float(rng.nextDouble()) * TURN;
      next.radius = (1.38f + 0.5f * rng.nextFloat()) * r;
      next.panels = 72;
    }
    ring(next, size);
  }
  if (cloud) shards(rng, 20 * swarm.count + 90, 1.3f * r, 2.2f * r, 0.85f * size);
  drawPanels(std::max(0.6f * dp, 0.36f * size));
}
