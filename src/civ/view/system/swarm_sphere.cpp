// The last two stages: a turning sphere whose struts stand first and whose panels then close over the star.
#include <algorithm>
#include <cmath>

#include "civ/model/rules.h"
#include "civ/view/system/swarm_painter.h"

namespace {

constexpr float MOST_CLOSED = 0.88f;  // some gaps always let the star shine out

int rounded(float value) { return int(std::floor(value + 0.5f)); }
// The share that is closed refers to the most that may ever close, so a finished sphere still
// shows 88 in 100 panels.
int panelsOf(const Swarm& swarm) { return rounded(swarm.sphereClosed() * MOST_CLOSED * GeoSphere::PANELS); }

// A turn about the upright axis. The callers work out cosine and sine once for the whole mesh.
GeoSphere::Point turned(GeoSphere::Point p, float c, float s) {
  return {p.x * c + p.z * s, p.y, p.z * c - p.x * s};
}

}  // namespace

float Swarm::frameBuilt() const {
  // Ten collectors in stage 3 give 3/7 of the struts and fourteen give all; from stage 4 on the
  // frame is complete.
  return stage >= 4 ? 1 : stage == 3 ? std::min(1.0f, float(count - 7) / 7) : 0;
}

float Swarm::sphereClosed() const {
  if (stage < 3) return 0;
  // Stage 3 closes up to a tenth as the frame grows. Stage 4 starts at 0.2 and is full at 30
  // collectors; 20 give 0.2 + 0.8 * 5 / 15, about 0.47.
  return stage == 3 ? 0.1f * std::min(1.0f, float(count - 7) / 7)
                    : 0.2f + 0.8f * std::min(1.0f, float(count - 15) / 15);
}

bool SwarmPainter::isHidden(std::initializer_list<Vec2> corners) const {
  // A shape is skipped when all its corners lie behind the star's disc; one that sticks out is
  // drawn whole. With a hidden radius of 0 no distance is smaller, so nothing is skipped.
  return !front && std::ranges::all_of(corners, [this](Vec2 p) {
    const Vec2 way = p - centre;
    return dot(way, way) < hidden * hidden;
  });
}

void SwarmPainter::halo(float radius) {
  const float alpha = (0.3f + 0.7f * swarm.readiness()) * 48 * (0.4f + 0.6f * swarm.sphereClosed());
  glow(centre, 1.6f * radius, {withAlpha(0xFFD166, alpha), withAlpha(0xFFC857, alpha / 3), 0},
       {0.5f, 0.7f, 1});
}

void SwarmPainter::faces(float radius, int count, float turn) {
  const GeoSphere& mesh = GeoSphere::get();
  const float c = std::cos(turn), s = std::sin(turn);
  int glint = int(frame / 12);
  for (int i = 0; i < count; ++i, glint += 7) {
    Vec2 corners[3];
    float depth = 0;
    for (size_t k = 0; k < 3; ++k) {
      // Panels are taken in the fixed order of the mesh, so a higher count adds panels and leaves
      // the earlier ones in place.
      const Point p = tilted(turned(mesh.panels[size_t(mesh.panelOrder[size_t(i)])][k], c, s));
      corners[k] = place(p, radius);
      depth += p.z;
    }
    // Just the sign of the summed depth matters, and it is that of the panel's middle, so a panel
    // across the rim falls to one pass.
    if (!inPass(depth) || isHidden({corners[0], corners[1], corners[2]})) continue;
    const Vec2 middle = (corners[0] + corners[1] + corners[2]) * (1 / 3.0f);
    // Shrinking to 0.8 about the middle leaves a gap around each panel.
    for (Vec2& corner : corners) corner = middle + (corner - middle) * 0.8f;

    // 37 and 100 share no factor, so any hundred panels in a row meet each value from 0 to 99
    // once. A readiness of 0.5 lights 50 of them, well scattered, and they stay the same while it
    // holds.
    const bool ready = swarm.readiness() * 100 > float(i * 37 % 100);
    std::vector<float>& faces = ready ? batch.litFaces : batch.darkFaces;
    for (const Vec2& corner : corners) faces.insert(faces.end(), {corner.x, corner.y});
    // One panel in nine glints, and the choice changes every 12 frames.
    if (!front || !ready || glint % 9) continue;
    size_t top = 0;
    for (size_t k = 1; k < 3; ++k) {
      if (corners[k].y <= corners[top].y) top = k;
    }
    const Vec2 next = corners[(top + 1) % 3];
    batch.glints.moveTo(corners[top].x, corners[top].y);
    batch.glints.lineTo(next.x, next.y);
  }

  const auto drawFaces = [this](std::vector<float>& corners) {
    canvas.drawTriangles(corners, paint);
    // The far side draws with a gradient, which must not stay on the shared paint.
    paint.clearShader();
    corners.clear();
  };
  if (front) {
    fill(BACK_DARK);
    drawFaces(batch.darkFaces);
    fill(BACK_READY);
    drawFaces(batch.litFaces);
    stroke(std::max(0.5f * dp, 0.005f * radius), swarm.boosted ? 0xE0FFEDB0 : 0x90FFC857);
    canvas.drawPath(batch.glints, paint);
    // Emptied here because shards() goes on to gather glints in the same batch, and drawPanels()
    // would draw these a second time.
    batch.glints.reset();
    paint.style = Paint::FILL;
    return;
  }
  // The far side is seen from inside, lit by the star and fainter toward the rim.
  const auto inner = [&](std::vector<float>& corners, Argb rgb, float alpha) {
    const auto shade = [=](float k) { return withAlpha(rgb, alpha * k); };
    // Opaque, so that the alpha comes from the gradient alone.
    fill(0xFF000000);
    paint.setShader(RadialGradient(centre.x, centre.y, radius,
                                   {shade(1), shade(1), shade(0.88f), shade(0.76f), shade(0.45f)},
                                   {0, 0.64f, 0.8f, 0.9f, 1}));
    drawFaces(corners);
  };
  inner(batch.litFaces, swarm.boosted ? 0xFFE8B0 : 0xE0BC78, 160);
  inner(batch.darkFaces, 0x707070, 80);
}

void SwarmPainter::struts(float radius, int count, float turn) {
  const GeoSphere& mesh = GeoSphere::get();
  const float c = std::cos(turn), s = std::sin(turn);
  path.reset();
  for (int i = 0; i < count; ++i) {
    const auto& [a, b] = mesh.struts[size_t(mesh.strutOrder[size_t(i)])];
    const Point from = tilted(turned(a, c, s)), to = tilted(turned(b, c, s));
    // As with the panels, the middle of the strut decides which pass it falls to.
    if (!inPass(from.z + to.z)) continue;
    const Vec2 start = place(from, radius), end = place(to, radius);
    if (isHidden({start, end})) continue;
    path.moveTo(start.x, start.y);
    path.lineTo(end.x, end.y);
  }
  if (front) {
    // The near struts are drawn twice along one path: a broad dark line, then a thin bright one on
    // top of it.
    stroke(std::max(1.2f * dp, 0.016f * radius), 0xF00C0906);
    canvas.drawPath(path, paint);
    stroke(std::max(0.5f * dp, 0.005f * radius), swarm.boosted ? 0x90FFE6A8 : 0x60FFC857);
  } else {
    stroke(std::max(0.6f * dp, 0.007f * radius), 0x70C89850);
  }
  canvas.drawPath(path, paint);
}

// The star's light through the gaps, a beam along the equator, and the rim.
void SwarmPainter::core(float radius) {
  const float ready = swarm.readiness();
  // With all collectors ready and no panels closed the light is 0.69; a closed sphere brings it
  // down to 0.31, and a boost raises either by a quarter.
  const float light = std::min(1.0f, (swarm.boosted ? 1.25f : 1) * (0.35f + 0.65f * ready) *
                                         (1 - 0.55f * swarm.sphereClosed()) * 0.69f);
  fill(withAlpha(0, 255 * light));
  paint.setShader(
      RadialGradient(centre.x, centre.y, 0.9f * r, {0xFFFFF4DC, 0x80FFB050, 0x00FFB050}, {0, 0.35f, 1}));
  canvas.drawCircle(centre.x, centre.y, 0.9f * r, paint);

  const float reach = 1.3f * radius, half = std::max(0.6f * dp, 0.025f * r);
  paint.setShader(ComposeShader(
      LinearGradient(centre.x, centre.y - half, centre.x, centre.y + half,
                     {0x00FFC060, 0xFFFFC060, 0xFFFFC060, 0x00FFC060}, {0, 0.3f, 0.7f, 1}),
      LinearGradient(centre.x - reach, centre.y, centre.x + reach, centre.y, {0, 0x80000000, 0})));
  canvas.drawRect(centre.x - reach, centre.y - half, centre.x + reach, centre.y + half, paint);
  // Cleared before the rim, which is stroked in a plain colour.
  paint.clearShader();

  stroke(std::max(0.7f * dp, 0.008f * radius),
         withAlpha(0xFFC857, (0.3f + 0.7f * ready) * 80 * (0.3f + 0.7f * swarm.frameBuilt())));
  canvas.drawCircle(centre.x, centre.y, radius, paint);
}

// One of the new panels comes in on a spiral and settles where it belongs.
void SwarmPainter::arrival(float radius, int from, int to, float turn) {
  const GeoSphere& mesh = GeoSphere::get();
  const float c = std::cos(turn), s = std::sin(turn);
  Point home{};
  // Below any depth on the unit sphere, so the first new panel is taken at once. The caller makes
  // sure that there is one.
  float nearest = -2;
  for (int i = from; i < to; ++i) {
    const auto& [a, b, d] = mesh.panels[size_t(mesh.panelOrder[size_t(i)])];
    const Point middle{(a.x + b.x + d.x) / 3, (a.y + b.y + d.y) / 3, (a.z + b.z + d.z) / 3};
    const float depth = tilted(turned(middle, c, s)).z;
    // Of the new panels the one nearest the viewer is shown arriving, where it can best be seen.
    if (depth > nearest) home = middle, nearest = depth;
  }
  // What is left of the way falls to 0 at a growth of 0.7, and its cube makes the panel slow down
  // as it arrives: at 0.35, t is 0.125 and the panel is 1.2 radii out.
  const float left = 1 - std::min(1.0f, swarm.growth / 0.7f), t = left * left * left, away = 1 + 1.6f * t;
  const Point here{home.x * away + 0.9f * t * home.z, home.y * away + 0.3f * t,
                   home.z * away - 0.9f * t * home.x};
  // The tail lies on the side from which the panel swings in.
  const Point behind{here.x + 0.25f * home.z, here.y, here.z - 0.25f * home.x};
  const Point seen = tilted(turned(here, c, s));
  if (!inPass(seen.z)) return;
  const Vec2 at = place(seen, radius), tail = place(tilted(turned(behind, c, s)), radius);
  stroke(std::max(0.7f * dp, 0.02f * r), withAlpha(0xFFD166, 144 * t));
  canvas.drawLine(tail.x, tail.y, at.x, at.y, paint);
  // Joins the batch like the shards, so this must run before the final drawPanels().
  panel(at, std::max(1.2f * dp, 0.09f * r), seen.z, true, true, true);
}

void SwarmPainter::sphere() {
  const float radius = 2 * r, turn = turnOf(0.0018);
  const int closed = panelsOf(swarm);
  // The state with one collector fewer tells which panels are new. Its stage is asked for as if
  // both techs were known.
  Swarm before = swarm;
  --before.count;
  before.stage = CivRules::swarmStage(before.count, true, true);
  const int earlier = before.count > 0 ? panelsOf(before) : 0;
  const bool growing = swarm.growth < 1 && earlier < closed;
  // The new panels appear from a growth of 0.6 to 1: at 0.8 half of them are there.
  const float settled = std::clamp((swarm.growth - 0.6f) / 0.4f, 0.0f, 1.0f);
  const int shown = growing ? earlier + rounded(settled * float(closed - earlier)) : closed;

  // The halo goes behind everything in the back pass. The core comes in the front pass after
  // panels and struts, so its light lies over them.
  if (!front) halo(radius);
  faces(radius, shown, turn);
  struts(radius, rounded(swarm.frameBuilt() * GeoSphere::STRUTS), turn);
  if (front) core(radius);

  // Seeded anew in each pass, so that both go through the same shards.
  Random rng(int64_t(seed) * 23 + 1);
  // A sphere closed to 0.2 has 24 loose panels around it and a finished one still has 6.
  const int loose = swarm.stage == 3 ? 46 : std::max(6, rounded((1 - swarm.sphereClosed()) * 30));
  shards(rng, loose, 1.08f * radius, 1.7f * radius, std::max(0.8f * dp, 0.045f * r));
  // From 0.7 to 0.85 the arrived panel rests at its place while the settled ones fill in beneath
  // it.
  if (growing && swarm.growth < 0.85f) arrival(radius, earlier, closed, turn);
  drawPanels(std::max(0.6f * dp, 0.016f * r));
}
