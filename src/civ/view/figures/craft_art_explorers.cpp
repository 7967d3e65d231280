/*
 * Draws a ship with a burning engine and four probes that study worlds, each painted from back to
 * front around the origin. Lights and moving parts follow t, while the ship's flame follows
 * pose.burning. The ship and the imager turn with their heading, the spectrometer has a fixed
 * tilt, and the other two stay upright. Turns of the canvas are not undone here: CraftArt::draw()
 * restores it after the figure.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "civ/view/figures/craft_art_colors.h"
#include "civ/view/figures/craft_art_figure.h"

void CraftFigure::starship() {
  canvas.rotate(pose.heading * DEGREES);
  Path& path = d.path;
  // Negative, as the flame points backward from the engine at -5.4. It flickers between -2.3 and
  // -4.1, which puts the tip between about -8.3 and -10.5.
  const float flame = -3.2f - 0.9f * std::sin(0.5f * pose.burning);
  path.reset();
  path.moveTo(-5.4f, -1.3f);
  path.quadTo(-5.4f + 0.7f * flame, -0.9f, -5.4f + 1.25f * flame, 0);
  path.quadTo(-5.4f + 0.7f * flame, 0.9f, -5.4f, 1.3f);
  path.close();
  canvas.drawPath(path, d.fill(0x88FF8A30));
  d.polygon(0xDDFFE8B0, {{-5.4f, -0.6f}, {-5.4f + 0.8f * flame, 0}, {-5.4f, 0.6f}});
  d.polygon(0xFF5A606C, {{-3.4f, -0.9f}, {-5.4f, -1.5f}, {-5.4f, 1.5f}, {-3.4f, 0.9f}});
  d.rect(0xFF8A92A0, {-5.4f, -1.5f, -5, 1.5f});
  // The sign mirrors one fin to the other side of the hull.
  for (const float s : {-1.0f, 1.0f}) {
    d.polygon(0xFF3A4458, {{-1.6f, s}, {-4.4f, 4.4f * s}, {-3.2f, 4.4f * s}, {-0.4f, s}});
    d.line(0xFFFF9A60, 0.3f, {-2.2f, 2 * s}, {-3.6f, 3.8f * s});
  }
  module({-3.6f, -1.1f, 6, 1.1f});
  for (int i = 0; i < 3; ++i) {
    const float x = 1.7f * float(i) - 0.8f;
    d.rounded(HULL, {x - 0.7f, -2.3f, x + 0.7f, -1.1f}, 0.5f);
    d.rounded(HULL, {x - 0.7f, 1.1f, x + 0.7f, 2.3f}, 0.5f);
    d.rect(0x667A8494, {x - 0.7f, 1.8f, x + 0.7f, 2.3f});
    // Each window is dark for 25 frames in 100. The index shifts its turn, so the dark one moves
    // from the nose toward the tail.
    const Argb window = (int(t / 25) + i) % 4 ? 0xFFFFE6A0 : 0xFF7A6A40;
    d.disc(window, {x, -1.7f}, 0.25f);
    d.disc(window, {x, 1.7f}, 0.25f);
  }
  path.reset();
  path.moveTo(6, -1.1f);
  path.quadTo(8.2f, -0.6f, 8.6f, 0);
  path.quadTo(8.2f, 0.6f, 6, 1.1f);
  path.close();
  canvas.drawPath(path, d.fill(HULL));
  d.rounded(0xFF9AD8FF, {6.6f, -0.45f, 7.9f, 0.1f}, 0.3f);
  d.disc(0xCCFFFFFF, {7, -0.25f}, 0.15f);
  lamp(GREEN_LAMP, {8.7f, 0});
}

void CraftFigure::spectrometer() {
  static constexpr std::array<Argb, 5> SPECTRUM{0xCCFF6A6A, 0xCCFFC86A, 0xCC8CFF8A, 0xCC6AB8FF, 0xCCB48CFF};
  canvas.rotate(-20);
  panel(2, {-4.4f, -6.4f, -1.4f, -2});
  panel(2, {-4.4f, 2, -1.4f, 6.4f});
  module({-6, -1.8f, 1.4f, 1.8f});
  d.polygon(0xCCE6DAFF, {{1.4f, -2.4f}, {4.6f, 0}, {1.4f, 2.4f}});
  // Between 0.4 and 1; both coordinates of a ray's end scale with it, so the fan grows and shrinks
  // without changing its angles.
  const float reach = 0.7f + 0.3f * std::sin(0.08f * t);
  for (size_t i = 0; i < SPECTRUM.size(); ++i)
    d.line(SPECTRUM[i], 0.55f, {4.4f, 0}, {4.4f + 3.4f * reach, 1.3f * reach * (float(i) - 2)});
}

void CraftFigure::imager() {
  canvas.rotate(pose.heading * DEGREES);
  panel(2, {-4.6f, -7, -1.4f, -2.4f});
  panel(2, {-4.6f, 2.4f, -1.4f, 7});
  module({-5.6f, -2.2f, 3.2f, 2.2f});
  d.polygon(HULL, {{3.2f, -2.2f}, {6.4f, -3.2f}, {6.4f, 2.2f}, {3.2f, 2.2f}});
  d.oval(0xFF10202A, {5.6f, -2, 6.6f, 2});
  d.disc(0x669AD8FF, {6.1f, -0.6f}, 0.5f);
}

// A mother probe with three small ones on tethers around it.
void CraftFigure::ringSurveyor() {
  std::array<float, 3> angles{};
  // A third of a turn apart. The angles move, not the canvas, so the box in the middle stays
  // upright while the probes circle it.
  for (size_t i = 0; i < angles.size(); ++i) angles[i] = 0.05f * t + float(i) * TURN / 3;
  for (const float angle : angles) {
    const Vec2 probe = Vec2::polar(angle, 6.2f);
    // Five dashes of 0.1 with gaps as long, from 0.04 to 0.94 of the way. All tethers come before
    // the probes, so that they lie beneath them.
    for (int dash = 0; dash < 5; ++dash) {
      const float from = 0.04f + 0.2f * float(dash);
      d.line(withAlpha(color, 0x88), 0.4f, probe * from, probe * (from + 0.1f));
    }
  }
  float delay = 0;
  for (const float angle : angles) {
    // At right angles to the tether, so the panels keep their side to the mother probe all the way
    // round.
    const Vec2 probe = Vec2::polar(angle, 6.2f), wing = Vec2::polar(angle, 1.9f).normal();
    d.line(SOLAR, 0.9f, probe - wing, probe + wing);
    d.line(SOLAR_GRID, 0.25f, probe - wing, probe + wing);
    d.disc(GOLD, probe, 1);
    d.disc(GOLD_LIGHT, probe - Vec2{0.3f, 0.3f}, 0.4f);
    lamp(color, probe, delay);
    // Lamps are lit for 10 frames of 60, so steps of 20 make the three flash one after another.
    delay += 20;
  }
  panel(2, {-6, -0.9f, -2.2f, 0.9f});
  foilBox({-2.2f, -2.2f, 2.2f, 2.2f});
  d.disc(0xFF2A3040, {}, 1.2f);
  d.disc(color, {}, 0.8f);
  lamp(GREEN_LAMP, {0, -2.8f});
}

void CraftFigure::radar() {
  const float sweep = std::fmod(t, 40.0f) / 40;
  for (const float half : {0.0f, 0.5f}) {
    // The second wave is half a cycle behind the first. Each widens from a point at the antenna to
    // 14 across, fading as it goes.
    const float v = std::fmod(sweep + half, 1.0f);
    d.arc(withAlpha(color, (1 - v) * 200), 0.8f, {-7 * v, 2 - 2 * v, 7 * v, 2 + 8 * v}, 20, 140);
  }
  panel(2, {-6.2f, -4.4f, -2.2f, -2.2f});
  panel(2, {2.2f, -4.4f, 6.2f, -2.2f});
  foilBox({-2, -5.2f, 2, -1.4f});
  d.lines(STEEL, 0.45f, {-1.4f, -1.4f, -4, 0.6f, 1.4f, -1.4f, 4, 0.6f, 0, -1.4f, 0, 0.6f});
  d.rounded(0xFF1E2A3C, {-6.8f, 0.4f, 6.8f, 2.8f}, 0.6f);
  d.rect(0xFF3A4A62, {-6.8f, 0.4f, 6.8f, 1});
  for (int i = 0; i < 9; ++i) {  // elements light up as the beam passes
    // The nine elements stand for 0 to 1 of the sweep, 0.125 apart. With the sweep at 0.5 the
    // fifth is at full strength, the third gets 1 - 0.6 * 0.75 = 0.55, and those a third of the
    // sweep away or more stay at 0.4.
    const float away = std::min(1.0f, std::fabs(float(i) * 0.125f - sweep) * 3), x = 1.42f * float(i) - 6.3f;
    d.rect(Drafter::blend(0xFF2E4A6A, color, 1 - 0.6f * away), {x, 1.2f, x + 0.9f, 2.4f});
  }
  lamp(RED_LAMP, {2.6f, -5});
}
