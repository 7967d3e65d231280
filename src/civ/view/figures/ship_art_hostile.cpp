#include <algorithm>
#include <cmath>
#include <cstdint>

#include "civ/model/rules.h"
#include "civ/view/figures/ship_art.h"
#include "civ/view/figures/ship_art_figure.h"
#include "sandbox/sim_view.h"

namespace {

// ---- pirates

void raiderOutline(Path& path) {
  Drafter::trace(path, {{14, 0},
                        {4, -3},
                        {-2, -7.5f},
                        {-4, -3.4f},
                        {-10, -3},
                        {-10, 3.4f},
                        {-5, 3.8f},
                        {-7, 8.5f},
                        {3, 3.4f}});
}

// Of plates that were taken from others.
void drawRaiderHull(Drafter& d, const Path& hull, Argb color) {
  d.canvas.drawPath(hull, d.fill(LinearGradient(0, -6, 0, 6, {0xFF7A5446, 0xFF4A2E26, 0xFF22140F})));
  d.rect(0xFF8C8478, {-3, -2.6f, 1, -0.6f});
  d.rect(0xFF5E6A70, {-8, 0.8f, -4.5f, 2.8f});
  for (const Vec2 rivet : {Vec2{-2.4f, -2.1f}, {0.4f, -2.1f}, {-7.4f, 1.3f}, {-5.1f, 2.3f}})
    d.disc(0xFF2A1C18, rivet, 0.2f);
  d.polygon(color, {{12, 0}, {2, -1.1f}, {-9, -0.6f}, {-9, 0.6f}, {2, 1.1f}});
  for (const float s : {-1.0f, 1.0f})
    d.polygon(0xFFB8B0A4, {{6, 2.2f * s}, {10.5f, 3.4f * s}, {7, 1.2f * s}});
  d.lines(0xFF9A9088, 0.4f, {-3, 5, 2, 6.6f, 2, 6.6f, 3.6f, 5.6f, 2, 6.6f, 3.4f, 7.8f});  // its claw
  d.disc(0xFFFF5A3A, {5, 0}, 0.7f);
  d.canvas.drawPath(hull, d.contour(withAlpha(color, 0xB0)));
}

// ---- rivals

enum Style { CRESCENT, ARROWHEAD, DISC };

// By place in the palette of rivals; any other colour keeps to one style, too.
Style styleOf(Argb color) {
  const auto& palette = CivRules::RIVAL_COLORS;
  const auto same = [color](Argb c) { return ((c ^ color) & 0xFFFFFF) == 0; };
  const auto at = std::find_if(palette.begin(), palette.end(), same);
  return Style((at != palette.end() ? uint32_t(at - palette.begin()) : color * 0x9E3779B1u >> 16) % 3);
}

void rivalOutline(Style style, Path& path) {
  switch (style) {
    case CRESCENT:
      path.moveTo(12, -7);
      path.quadTo(2, -8, -6, -3);
      path.lineTo(-10, -2);
      path.lineTo(-10, 2);
      path.lineTo(-6, 3);
      path.quadTo(2, 8, 12, 7);
      path.quadTo(2, 4.4f, -1, 0);
      path.quadTo(2, -4.4f, 12, -7);
      path.close();
      path.addOval(-4, -2.2f, 7, 2.2f);
      break;
    case ARROWHEAD:
      Drafter::trace(path, {{15, 0},
                            {4, -1.2f},
                            {3, -4.5f},
                            {11, -5},
                            {2, -6.4f},
                            {-4, -2},
                            {-9, -5},
                            {-11, -1.4f},
                            {-11, 1.4f},
                            {-9, 5},
                            {-4, 2},
                            {2, 6.4f},
                            {11, 5},
                            {3, 4.5f},
                            {4, 1.2f}});
      break;
    case DISC:
      path.addCircle(-1, 0, 6.5f);
      Drafter::trace(path, {{13, 0}, {4, 1.6f}, {4, -1.6f}});
      break;
  }
}

void drawRivalHull(Drafter& d, const Path& hull, Style style, Argb color, float seconds) {
  const Argb dark = Drafter::blend(color, 0x141820, 0.72f), light = Drafter::blend(color, 0x9AA4B4, 0.55f),
             core = Drafter::blend(color, 0xFFFFFF, 0.35f);
  d.canvas.drawPath(hull, d.fill(LinearGradient(0, -7, 0, 7, {light, dark, Drafter::blend(dark, 0, 0.5f)})));

  const Argb lines = withAlpha(core, 144 + 60 * std::sin(2.4f * seconds));
  switch (style) {
    case CRESCENT:
      d.canvas.drawOval({-2, -1.2f, 5.5f, 1.2f}, d.pen(lines, 0.25f));
      d.lines(lines, 0.25f, {-6, -2.6f, 9, -6.4f, -6, 2.6f, 9, 6.4f});
      break;
    case ARROWHEAD: d.lines(lines, 0.25f, {13, 0, -10, 0, 3, -4.8f, 9, -5, 3, 4.8f, 9, 5}); break;
    case DISC:
      d.ring(lines, 0.25f, {-1, 0}, 4.6f);
      d.ring(lines, 0.25f, {-1, 0}, 2);
      break;
  }
  d.disc(core, {style == DISC ? -1.0f : 3.0f, 0}, 0.9f);
  d.canvas.drawPath(hull, d.contour(withAlpha(color, 0xC0)));
}

// Draws at a place, in units of the figure, as one picture of this opacity.
void drawAt(Canvas& canvas, const ShipPlace& place, float opacity, auto&& draw) {
  const int alpha = int(255 * std::clamp(opacity, 0.0f, 1.0f));
  if (alpha < 1) return;
  const int depth = alpha < 250 ? canvas.saveLayerAlpha({}, alpha) : 0;
  canvas.save();
  canvas.translate(place.x, place.y);
  canvas.rotate(place.heading * DEGREES);
  draw();
  canvas.restore();
  if (depth) canvas.restore();
}

}  // namespace

void ShipArt::drawRaider(Canvas& canvas, Argb color, const ShipPlace& place, float opacity) {
  const float seconds = float(sim.playFrames) / 60, dp = sim.density;
  drawAt(canvas, place, opacity, [&] {
    Drafter d(canvas, sim.fillPaint, part, dp * place.scale);
    const float thrust = 0.7f + 0.3f * std::fabs(std::sin(17 * seconds + place.x));
    ShipFigure::plume(d, {-10, 0.8f}, 10 * thrust, 2, 0xFFFF8A30, 0xF0FFE0A0);
    hull.reset();
    raiderOutline(hull);
    if (d.unit >= ShipFigure::DETAILED) return drawRaiderHull(d, hull, color);
    ShipFigure::speck(d, color, 96, 1 / place.scale);
    canvas.drawPath(hull, d.fill(color));
    canvas.drawPath(hull, d.pen(0xCC1A0606, 1 / d.unit));
  });
}

void ShipArt::drawRival(Canvas& canvas, Argb color, const ShipPlace& place, float opacity) {
  const float seconds = float(sim.playFrames) / 60, dp = sim.density;
  drawAt(canvas, place, opacity, [&] {
    Drafter d(canvas, sim.fillPaint, part, dp * place.scale);
    const Style style = styleOf(color);
    const Argb core = Drafter::blend(color, 0xFFFFFF, 0.35f);
    hull.reset();
    rivalOutline(style, hull);
    if (d.unit >= ShipFigure::DETAILED) {
      for (const float side : {-1.0f, 1.0f}) {
        ShipFigure::plume(d, {-10.5f, 1.1f * side}, 12 + 1.2f * std::sin(19 * seconds + side), 1.4f, color,
                          withAlpha(core, 0xF0));
      }
      return drawRivalHull(d, hull, style, color, seconds);
    }
    const float unitOfUi = 1 / place.scale;
    ShipFigure::speck(d, color, 96, unitOfUi);
    ShipFigure::plume(d, {-10, 0}, 9 + 2 * unitOfUi, 1.8f + unitOfUi, color, withAlpha(core, 0xE0));
    canvas.drawPath(hull, d.fill(Drafter::blend(color, 0xFFFFFF, 0.15f)));
    canvas.drawPath(hull, d.pen(withAlpha(color, 255), 1 / d.unit));
  });
}
