/*
 * Draws the figures made of large rings, plates and facets: a mirror of triangles, a gate, a star
 * base and an armed platform. The mirror and the platform turn the whole canvas and shade their
 * facets against a fixed direction of light, so the shading has to take the turn into account. The
 * gate moves its parts by their angles instead, and the star base turns its ring inside a save and
 * restore so that its hub stands still. Outlines are built in the drafter's shared path, which is
 * reset for every new one.
 */
#include <cmath>
#include <utility>

#include "civ/view/figures/craft_art_colors.h"
#include "civ/view/figures/craft_art_figure.h"

namespace {

// Angles grow clockwise because y points down, so 0.625 of a turn, or 225 degrees, is to the left
// and up.
constexpr float LIGHT_FROM = 0.625f * TURN;  // the upper left

}  // namespace

// A triangular mirror of nine facets that catch the light in turn.
void CraftFigure::collector() {
  const float turn = 0.3f * t;
  canvas.rotate(turn);
  // u and w are a third of the two sides that leave the top corner, so at(i, j) walks a grid in
  // which at(3, 0) is b and at(0, 3) is c.
  const Vec2 a{0, -5.6f}, b{4.85f, 2.8f}, c{-4.85f, 2.8f}, u = (b - a) * (1 / 3.0f), w = (c - a) * (1 / 3.0f);
  const auto at = [&](int i, int j) { return a + u * float(i) + w * float(j); };
  int facet = 0;
  const auto shade = [&](Argb dark, Argb light) {
    // The counter goes up with every call, so the order in which facets are drawn decides their
    // phase, 2.1 radians from one to the next.
    return Drafter::blend(dark, light,
                          0.5f + 0.5f * std::cos(2.1f * float(facet++) + turn * TURN / 180 - LIGHT_FROM));
  };
  for (int i = 0; i < 3; ++i) {
    // The bound leaves rows of 3, 2 and 1: six facets that point the same way as the whole. The
    // loop after it fills the three gaps between them, turned over.
    for (int j = 0; i + j < 3; ++j)
      d.polygon(shade(0xFF2C2008, 0xFFF2C65A), {at(i, j), at(i + 1, j), at(i, j + 1)});
  }
  for (const auto& [i, j] : {std::pair{0, 0}, {0, 1}, {1, 0}})
    d.polygon(shade(0xFF1E1606, 0xFFC89A3C), {at(i + 1, j), at(i, j + 1), at(i + 1, j + 1)});
  for (int j = 1; j < 3; ++j) {
    for (const auto& [from, to] :
         {std::pair{at(j, 0), at(0, j)}, {at(j, 0), at(j, 3 - j)}, {at(0, j), at(3 - j, j)}})
      d.line(0xCC1A1206, 0.3f, from, to);
  }
  d.path.reset();
  Drafter::trace(d.path, {a, b, c});
  canvas.drawPath(d.path, d.pen(0xFF3A2C12, 0.7f));
  // The same path again, half as wide: the colour runs down the middle of a dark edge.
  canvas.drawPath(d.path, d.pen(color, 0.35f));
  d.disc(withAlpha(0xFFC860, 96 + 32 * std::sin(0.07f * t)), {}, 1);
  d.disc(0xFFFFF0C8, {}, 0.45f);

  // The cycle lasts 50 frames and is divided by 0.3, so the glint shows for the first 15 and is
  // off for the rest. It is brightest halfway across.
  const float glint = std::fmod(0.02f * t, 1.0f) / 0.3f;
  if (glint < 1) {
    const float x = 8 * glint - 4;
    d.line(withAlpha(0xFFFFFF, (1 - std::fabs(2 * glint - 1)) * 240), 0.6f, {x - 1, -2.2f}, {x + 1, 2.2f});
  }
}

void CraftFigure::gate() {
  d.glow({}, 5.4f, {0xFFF4ECFF, 0xFFB48CFF, 0xFF4A2A8A, 0xCC1A1030}, {0, 0.18f, 0.6f, 1});
  for (int i = 0; i < 3; ++i) {
    // The outer streaks turn by 3 degrees a frame and the inner ones by 5 the other way.
    d.arc(0xAAE0D0FF, 0.7f, 4.6f, 3 * t + float(120 * i), 70);
    d.arc(0xCCFFFFFF, 0.5f, 3, float(120 * i) - 5 * t, 50);
  }
  for (int i = 0; i < 12; ++i) {
    d.arc(0xFF3A3A48, 2.6f, 6.4f, float(2 + 30 * i), 26);
    // Two degrees narrower than the dark segment beneath and one further on, which leaves a dark
    // border all round.
    d.arc(i % 3 ? 0xFF8A8AA0 : color, 1.5f, 6.4f, float(3 + 30 * i), 24);
  }
  d.arc(0x88FFFFFF, 0.4f, 7.4f, 195, 80);
  for (int i = 0; i < 12; ++i) {
    // Each of the twelve gets one step of 6 frames in nine; the factor 5 scatters the lit ones
    // round the ring.
    if ((int(t / 6) + 5 * i) % 9) continue;
    const Vec2 out = Vec2::polar(float(i) * TURN / 12);
    d.line(0xDDCDB8FF, 0.5f, out * 5.6f, out * 7.2f - out.normal() * 0.5f);
  }
  for (int i = 0; i < 4; ++i) {
    const Vec2 out = Vec2::polar((float(i) + 0.5f) * TURN / 4), side = out.normal() * 0.9f;
    d.polygon(HULL, {out * 6 + side, out * 8.6f + side * 0.5f, out * 8.6f - side * 0.5f, out * 6 - side});
    lamp(0xFFB48CFF, out * 8.9f, float(15 * i));
  }
  for (int i = 0; i < 6; ++i) {  // drawn in
    const float in = std::fmod(0.012f * t + float(i) / 6, 1.0f);
    // Spirals from radius 5.2 to 0.6 and brightens on the way, so that it seems to be pulled in.
    d.disc(withAlpha(0xE6DCFF, 200 * in), Vec2::polar(1.7f * float(i) + 3 * in, 5.2f - 4.6f * in), 0.3f);
  }
}

void CraftFigure::starBase() {
  canvas.save();
  canvas.rotate(0.25f * t);
  d.ring(0xFF4A5262, 3.2f, {}, 8);
  d.ring(color, 2.2f, {}, 8);
  d.ring(0xFFFFE2B0, 0.6f, {}, 8.6f);
  for (int i = 0; i < 12; ++i) {
    const Vec2 out = Vec2::polar(float(i) * TURN / 12);
    d.line(0xFF7A5A3A, 0.4f, out * 6.6f, out * 9.4f);
  }
  for (int i = 0; i < 4; ++i) {
    const float angle = float(i) * TURN / 4;
    const Vec2 out = Vec2::polar(angle);
    truss(angle, 3, 6.8f, 0.45f);
    // With the lights at their ends the arms reach 12.7 from the centre, beyond the selection ring
    // of a small craft.
    d.line(HULL, 0.9f, out * 9.4f, out * 11.6f);
    d.disc(STEEL, out * 11.8f, 0.9f);
    d.disc((int(t / 90) + i) % 3 ? HULL : 0xFF2A3040, out * 11.8f, 0.5f);
  }
  for (int i = 0; i < 24; ++i) {
    if ((int(t / 20) + 5 * i) % 7) d.disc(WINDOW, Vec2::polar((float(i) + 0.5f) * TURN / 24, 8), 0.42f);
  }
  canvas.restore();

  panel(3, {-6.2f, -0.9f, -2.6f, 0.9f});
  panel(3, {2.6f, -0.9f, 6.2f, 0.9f});
  d.disc(0xFF2A3A58, {}, 3);
  d.disc(0xFF6FA8DC, {}, 2.5f);
  d.disc(0xFF9ACBF0, {-0.5f, -0.5f}, 1.6f);
  d.disc(0xCCFFFFFF, {-0.9f, -0.9f}, 0.55f);
  d.lines(0xFF2A3A58, 0.4f, {-1.6f, -2.3f, -1.6f, 2.3f, 0, -2.3f, 0, 2.3f, 1.6f, -2.3f, 1.6f, 2.3f});
  d.line(HULL, 0.4f, {0, -3}, {0, -5.2f});
  lamp(RED_LAMP, {0, -5.4f});
}

void CraftFigure::platform() {
  const float turn = 0.18f * t;
  canvas.rotate(turn);
  d.lines(STEEL, 0.5f, {-4.6f, 0, -5.2f, 0, 4.6f, 0, 5.2f, 0});
  panel(2, {-8.2f, -1.4f, -5.2f, 1.4f});
  panel(2, {5.2f, -1.4f, 8.2f, 1.4f});
  hexagon(4.8f);
  canvas.drawPath(d.path, d.fill(0xFF2E3440));
  for (int i = 0; i < 6; ++i) {
    const float angle = float(i) * TURN / 6;
    // The turn in radians plus the middle of this sector, TURN / 12 past its first edge. A plate
    // is brightest when it faces the light, however far the platform has turned.
    const float light = 0.5f + 0.5f * std::cos(turn * TURN / 360 + angle + TURN / 12 - LIGHT_FROM);
    const Vec2 from = Vec2::polar(angle), to = Vec2::polar(angle + TURN / 6);
    d.polygon(Drafter::blend(0xFF3C4452, 0xFF7A8494, light),
              {from * 1.8f, from * 4.4f, to * 4.4f, to * 1.8f});
  }
  hexagon(4.8f);
  canvas.drawPath(d.path, d.pen(color, 0.8f));
  hexagon(3.6f);
  canvas.drawPath(d.path, d.pen(0x88FFC0C0, 0.3f));
  for (int i = 0; i < 3; ++i) {
    const Vec2 out = Vec2::polar(float(i) * TURN / 3 + TURN / 4), side = out.normal() * 0.35f;
    for (const Vec2 barrel : {side, side * -1}) d.line(HULL, 0.45f, out * 2.9f + barrel, out * 5.9f + barrel);
    d.disc(STEEL, out * 2.9f, 1.2f);
    d.disc(HULL, out * 2.9f - Vec2{0.25f, 0.25f}, 0.7f);
    // One step of 8 frames in eleven, and a different one for each turret: steps 0, 8 and 5, so no
    // two fire together.
    if ((int(t / 8) + 3 * i) % 11 == 0) d.disc(0xCCFFD080, out * 6.2f, 0.6f);
  }
  d.disc(0xFF200A0A, {}, 1.5f);
  d.disc(0x66FF4A4A, {}, 1.1f);
  lamp(0xFFFF4A4A, {});
}
