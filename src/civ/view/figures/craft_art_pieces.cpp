/*
 * Builds the pieces that the figures are put together from, each scaled to the rectangle or size
 * it is given. Layers go from the base colour to shading, details and an outline, so their order
 * matters. Panels and foil ask the drafter whether a detail of some size shows and leave it out if
 * not. The dish is the one piece that moves the canvas, and it restores it; the hexagon draws
 * nothing and leaves its outline in the shared path for the caller.
 */
#include <algorithm>
#include <cmath>

#include "civ/view/figures/craft_art_colors.h"
#include "civ/view/figures/craft_art_figure.h"

// Cells stand in a row along the longer side, each divided by finer lines.
void CraftFigure::panel(int cells, const RectF& r) {
  const float w = r.width(), h = r.height();
  const bool wide = w >= h;
  const auto grid = [&](int steps, bool along, float width) {
    for (int i = 1; i < steps; ++i) {
      const float share = float(i) / float(steps), x = r.left + w * share, y = r.top + h * share;
      // Steps along the longer side need upright lines on a wide panel and level ones on a tall
      // panel; steps across it need the opposite.
      if (along == wide)
        d.line(SOLAR_GRID, width, {x, r.top}, {x, r.bottom});
      else
        d.line(SOLAR_GRID, width, {r.left, y}, {r.right, y});
    }
  };
  const float cell = std::max(w, h) / float(cells);
  const bool fine = d.shows(cell / 4);
  // Without the fine lines a small panel would look too dark, so their colour is mixed into the
  // base instead.
  d.rect(fine ? SOLAR : Drafter::blend(SOLAR, SOLAR_GRID, 0.35f), r);
  d.rect(0x2A6A9AE0, {r.left, r.top, wide ? r.right : r.centerX(), wide ? r.centerY() : r.bottom});
  if (d.shows(cell / 2)) grid(cells, true, 0.32f);
  if (fine) {
    // Every other one of these falls on a border between cells; the others halve the cells.
    grid(2 * cells, true, 0.18f);
    grid(4, false, 0.18f);
    d.line(0x44FFFFFF, 0.4f, {r.left + 0.25f * w, r.top}, {r.left, r.top + 0.25f * h});
  }
  canvas.drawRect(r, d.pen(0xFFB4CCF2, 0.4f));
}

void CraftFigure::module(const RectF& r) {
  const float w = r.width(), h = r.height(), corner = 0.4f * std::min(w, h);
  const bool lying = w >= h;
  // The inset keeps the highlight clear of the rounded ends: a module of 9.6 by 2.2 has corners of
  // 0.88 and an inset of 0.055 of its length. The band reaches this share to both sides of the
  // middle, so it covers twice as much.
  const float length = lying ? w : h, inset = 0.6f * corner / length, band = lying ? 0.12f : 0.1f;
  // From one share of its length to another, and of its thickness.
  const auto part = [&](float from, float to, float near = 0, float far = 1) {
    // Swaps the axes for a standing module, so the calls below needn't know which way it lies.
    return lying ? RectF(r.left + from * w, r.top + near * h, r.left + to * w, r.top + far * h)
                 : RectF(r.left + near * w, r.top + from * h, r.left + far * w, r.top + to * h);
  };
  d.rounded(HULL, r, corner);
  d.rounded(0x777A8494, part(0, 1, 0.62f), corner);
  d.rect(0xAAFFFFFF, part(inset, 1 - inset, 0.14f, 0.26f));
  d.rect(color, part(0.5f - band, 0.5f + band));
  if (lying) d.rect(0x55FFFFFF, part(0.5f - band, 0.5f + band, 0, 0.3f));
  for (const float seam : {0.25f, 0.75f}) {  // the middle one lies under the band
    // From and to are the same, so the rectangle has no length and its two corners are the ends of
    // the seam.
    const RectF at = part(seam, seam, 0.08f, 0.92f);
    d.line(0x887A8494, 0.22f, {at.left, at.top}, {at.right, at.bottom});
  }
  canvas.drawRoundRect(r, corner, corner, d.pen(STEEL, 0.35f));
}

void CraftFigure::foilBox(const RectF& r) {
  const float w = r.width(), h = r.height();
  const auto at = [&](float a, float b) { return Vec2{r.left + a * w, r.top + b * h}; };
  const auto crease = [&](Argb c, Vec2 from, Vec2 to) { d.line(c, 0.22f, from, to); };
  d.rect(GOLD, r);
  d.rect(0xAAF8E09A, {r.left, r.top, r.right, r.top + 0.3f * h});
  d.rect(0x667E5C1E, {r.left + 0.62f * w, r.top + 0.3f * h, r.right, r.bottom});
  if (d.shows(0.4f)) {
    crease(0x88FFF4C8, at(0.15f, 0.45f), at(0.4f, 0.62f));
    crease(0x88FFF4C8, at(0.3f, 0.8f), at(0.5f, 0.55f));
    crease(0x66603C10, at(0.7f, 0.5f), at(0.85f, 0.75f));
  }
  canvas.drawRect(r, d.pen(0xFF7E5C1E, 0.4f));
}

void CraftFigure::dish(Vec2 at, float size, float degrees) {
  canvas.save();
  canvas.translate(at.x, at.y);
  canvas.rotate(degrees);
  const RectF bowl(-0.45f * size, -size, 0.45f * size, size);
  // The left half is the back of the bowl and the right half, in a darker tone, its inside. Before
  // the turn the dish looks along +x, where its feed is.
  canvas.drawArc(bowl, 90, 180, true, d.fill(0xFFF2F4F8));
  canvas.drawArc(bowl, 270, 180, true, d.fill(0xFFB8C0CC));
  canvas.drawOval(bowl, d.pen(STEEL, 0.35f));
  const Vec2 feed{0.9f * size, 0};
  d.line(STEEL, 0.35f, {0, -0.8f * size}, feed);
  d.line(STEEL, 0.35f, {0, 0.8f * size}, feed);
  d.disc(STEEL, feed, 0.5f);
  canvas.restore();
}

void CraftFigure::truss(float angle, float from, float to, float half) {
  const Vec2 out = Vec2::polar(angle), side = out.normal() * half;
  d.line(HULL, 0.45f, out * from - side, out * to - side);
  d.line(HULL, 0.45f, out * from + side, out * to + side);
  // As many bays as fit when each is about as long as the truss is wide: from 3 to 6.8 with a half
  // width of 0.45 that is 4, stretched to 0.95 each. A truss shorter than its width gets no
  // braces, and half must not be 0.
  const int braces = int((to - from) / (2 * half));
  const float step = (to - from) / float(braces);
  for (int i = 0; i < braces; ++i) {
    const float r = from + float(i) * step;
    d.line(HULL, 0.45f, out * r + side, out * (r + step) - side);
  }
}

void CraftFigure::lamp(Argb light, Vec2 at, float delay) {
  // The kind shifts the start, so that different craft don't all flash at once: 37 frames for kind
  // 1, 14 for kind 2. The delay sets lamps of one craft apart.
  const bool lit = std::fmod(t + float(kind * 37 % 60) + delay, 60.0f) < 10;
  if (lit) d.disc(withAlpha(light, 0x55), at, 1.7f);
  d.disc(lit ? light : 0xFF3A3A44, at, 0.6f);
}

void CraftFigure::hexagon(float radius) {
  d.path.reset();
  for (int i = 0; i < 6; ++i) {
    const Vec2 p = Vec2::polar(float(i) * TURN / 6, radius);
    // The first corner has to start the outline; the others extend it.
    i ? d.path.lineTo(p.x, p.y) : d.path.moveTo(p.x, p.y);
  }
  d.path.close();
}
