/*
 * Draws the craft that stay with a world to serve it, such as stations, relays and tanks, mostly
 * with panels first, bodies over them and lamps last. Every movement is computed from t or the
 * heading, so a figure looks the same whenever it gets the same pose. Some turn the canvas for
 * good and leave it to the caller to restore; the habitat restores it itself, because its light
 * has to stay put.
 */
#include <cmath>

#include "civ/view/figures/craft_art_colors.h"
#include "civ/view/figures/craft_art_figure.h"

void CraftFigure::station() {
  // In degrees: a full turn takes 1440 frames, which is 24 seconds.
  canvas.rotate(0.25f * t);
  d.line(STEEL, 0.6f, {-7.2f, 0}, {7.2f, 0});
  for (const float x : {-7.2f, 4.0f}) {
    for (const float y : {-4.2f, 0.6f}) panel(3, {x, y, x + 3.2f, y + 3.6f});
  }
  module({-2.6f, -1.9f, 2.6f, 1.9f});
  d.disc(HULL, {0, -2.6f}, 1);
  lamp(RED_LAMP, {7.6f, 0});
  // Half of the lamp's 60 frames later than the red one, so the two ends flash by turns.
  lamp(GREEN_LAMP, {-7.6f, 0}, 30);
}

void CraftFigure::satellite() {
  canvas.rotate(-25);
  panel(3, {-7.4f, -1.5f, -2.4f, 1.5f});
  d.lines(STEEL, 0.5f, {-2.4f, 0, -1.8f, 0, 1.8f, 0, 3.6f, 0});
  foilBox({-1.8f, -1.8f, 1.8f, 1.8f});
  dish({4.6f, 0}, 3.4f, 0);
  d.rect(color, {-1.8f, 0.9f, 1.8f, 1.3f});
  lamp(RED_LAMP, {0, -2.4f});
}

// Inside a ring that tilts to and fro, with a pod running along it.
void CraftFigure::lab() {
  // From 0.9 to 2.5: it never gets to 0, where the ring would collapse into a line.
  const float tilt = 0.9f + 1.6f * std::fabs(std::cos(0.03f * t));
  const RectF ring(-5.4f, -tilt, 5.4f, tilt);
  // The upper half is the far side of the ring and goes beneath the module; the lower half is
  // drawn after it and passes in front.
  d.arc(0xFF9AA4B4, 1.2f, ring, 180, 180);
  panel(2, {-1.6f, -7.4f, 1.6f, -4.6f});
  panel(2, {-1.6f, 4.6f, 1.6f, 7.4f});
  module({-1.7f, -4.6f, 1.7f, 4.6f});
  d.arc(HULL, 1.2f, ring, 0, 180);
  const Vec2 pod = Vec2::polar(std::fmod(0.05f * t, 1.0f) * TURN);
  // The absolute value keeps the pod on the near half, so it runs to and fro there and is never
  // seen over the far side.
  d.disc(WINDOW, {5.4f * pod.x, tilt * std::fabs(pod.y)}, 0.6f);
}

void CraftFigure::relay() {
  panel(2, {-6.6f, 1.2f, -2, 3.6f});
  panel(2, {2, 1.2f, 6.6f, 3.6f});
  foilBox({-2, 0.4f, 2, 4.4f});
  d.lines(HULL, 0.6f, {-0.6f, 0.4f,  -0.2f, -5,    0.6f,  0.4f,  0.2f, -5,  // legs, then braces
                       -0.5f, -0.8f, 0.5f,  -1.5f, -0.5f, -2.2f, 0.5f, -2.9f, -0.5f, -3.6f, 0.5f, -4.3f});
  dish({-3.6f, -1.6f}, 2.6f, -135);
  d.rect(color, {-2, 2.2f, 2, 2.6f});
  // Lit for two steps of 20 frames, then dark for one.
  const bool lit = int(t / 20) % 3 != 0;
  if (lit) d.disc(0x55FF6A6A, {0, -5.4f}, 1.9f);
  d.disc(lit ? 0xFFFF7A7A : 0xFF552222, {0, -5.4f}, 0.9f);
}

void CraftFigure::harvester() {
  canvas.rotate(pose.heading * DEGREES);
  panel(2, {-4, -7, -1, -3});
  panel(2, {-4, 3, -1, 7});
  d.rounded(0xFF8A5A2A, {-6, -3, 2.4f, 3}, 3);
  // Ends at 1.2 where the tank ends at 3, so a strip of the darker brown is left as the shaded
  // underside.
  d.rounded(color, {-6, -3, 2.4f, 1.2f}, 3);
  d.rounded(0x66FFFFFF, {-5, -2.4f, 0.6f, -1.4f}, 1);
  d.lines(0x885A3A16, 0.4f, {-3.4f, -3, -3.4f, 3, -0.4f, -3, -0.4f, 3});
  d.polygon(STEEL, {{2.2f, -1.4f}, {7, -3.8f}, {7, 3.8f}, {2.2f, 1.4f}});
  d.oval(0x99FFD08A, {6.2f, -3.6f, 7.6f, 3.6f});
}

void CraftFigure::mirror() {
  constexpr float RADIUS = 7.5f, INNER = 5.2f, START = 205, SWEEP = 130;
  canvas.rotate(0.12f * t);
  d.path.reset();
  d.path.arcTo({-RADIUS, -RADIUS, RADIUS, RADIUS}, START, SWEEP, true);
  // Runs back along the inner edge, so that the path closes into a band. It spans 205 to 335
  // degrees, centred on straight up.
  d.path.arcTo({-INNER, -INNER, INNER, INNER}, START + SWEEP, -SWEEP, false);
  d.path.close();
  canvas.drawPath(d.path, d.fill(0x77FFF6C8));
  d.arc(0xFFFFFBE6, 1.6f, RADIUS, START, SWEEP);
  d.lines(0x88FFFBE6, 0.5f, {0, 0, -5.3f, -5.3f, 0, 0, 0, -7.5f, 0, 0, 5.3f, -5.3f});
  foilBox({-1.4f, -1.4f, 1.4f, 1.4f});
  // Above 0 just at the crest of the sine: 0.85 gives 0, 0.925 gives a half and 1 gives full
  // white.
  const float glint = (std::sin(0.05f * t) - 0.85f) / 0.15f;
  if (glint > 0) d.disc(withAlpha(0xFFFFFF, glint * 255), {0, -RADIUS}, 1.4f);
}

// Land and sea on the inside of a turning ring, under light that doesn't turn.
void CraftFigure::habitat() {
  canvas.save();
  canvas.rotate(0.6f * t);
  d.ring(0xFF4A5262, 3, {}, 5.6f);
  d.ring(HULL, 2, {}, 5.6f);
  d.ring(color, 0.6f, {}, 6.9f);
  for (int i = 0; i < 8; ++i) {
    // Water is chosen first, for strips 2 and 5; the rest alternate between two greens by odd and
    // even.
    const Argb strip = i % 3 == 2 ? 0xFF3A78B8 : i % 2 ? 0xFF6FAE5C : 0xFF4E9A5A;
    d.arc(strip, 1, 5.3f, float(2 + 45 * i), 41);
  }
  for (int i = 0; i < 8; ++i) {
    const Vec2 out = Vec2::polar(float(i) * TURN / 8);
    d.line(0xFF6A7282, 0.35f, out * 4.2f, out * 7);
  }
  for (int i = 0; i < 3; ++i) truss(0.3f + float(i) * TURN / 3, 1.9f, 4.3f, 0.35f);
  for (int i = 0; i < 16; ++i) {
    if ((int(t / 30) + 7 * i) % 6 == 0) continue;
    d.disc(i % 4 ? WINDOW : color, Vec2::polar((float(i) + 0.5f) * TURN / 16, 6.3f), 0.32f);
  }
  d.disc(HULL, {}, 2);
  canvas.drawArc({-2, -2, 2, 2}, 20, 160, true, d.fill(0x557A8494));
  d.disc(color, {}, 1);
  d.disc(0xFFFFFFFF, {-0.3f, -0.3f}, 0.35f);
  for (const Vec2 bolt : {Vec2{2, 0}, Vec2{0, 2}, Vec2{-2, 0}, Vec2{0, -2}}) d.disc(STEEL, bolt, 0.35f);
  canvas.restore();
  // After the restore, so that the highlight and the shadow stay in place while the ring turns
  // beneath them.
  d.arc(0x99FFFFFF, 0.5f, 7, 190, 90);
  d.arc(0x44000000, 1.2f, 7, 10, 90);
}

void CraftFigure::terraformer() {
  panel(2, {-7.4f, -2.8f, -3.6f, 0.8f});
  panel(2, {3.6f, -2.8f, 7.4f, 0.8f});
  module({-3.2f, -5.6f, -0.2f, -3.2f});
  module({0.2f, -5.6f, 3.2f, -3.2f});
  // Drawn after the two modules because it overlaps their lower ends by 0.2 and hides the joint.
  foilBox({-3.6f, -3.4f, 3.6f, 1.6f});
  d.rect(color, {-3.6f, -1.2f, 3.6f, -0.6f});
  for (const float x : {-2.0f, 0.0f, 2.0f}) {
    d.rect(STEEL, {x - 0.55f, 1.6f, x + 0.55f, 2.8f});
    d.rect(0xFF9AA4B4, {x - 0.8f, 2.6f, x + 0.8f, 3.1f});
    d.disc(withAlpha(color, 0x99), {x, 3.3f}, 0.55f);
  }
  for (int i = 0; i < 9; ++i) {
    // Nine drops, three to a nozzle: side is -1, 0 or 1, and at the start 2 * side is right below
    // the nozzle. While falling they drift out to 3.6, grow and fade.
    const float fallen = std::fmod(float(i) * 0.29f + 0.03f * t, 1.0f), side = float(i % 3 - 1);
    d.disc(withAlpha(color, (1 - fallen) * 150), {(2 + 1.6f * fallen) * side, 3.4f + 5 * fallen},
           0.45f + 0.8f * fallen);
  }
}
