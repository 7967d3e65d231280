/*
 * Draws a craft at a point of the screen: a halo in the colour of its kind, a ring if it is
 * selected, then its figure. The kind is an index into two tables of 18 entries in the same order,
 * one of colours and one of drawing methods. Colour 0 means there is nothing to draw, so draw()
 * must ask for the colour before it hands the kind on to CraftFigure.
 */
#include "civ/view/figures/craft_art.h"

#include <array>
#include <cmath>

#include "civ/view/figures/craft_art_figure.h"
#include "sandbox/sim_view.h"

Argb CraftArt::color(int kind) {
  static constexpr std::array<Argb, 18> COLORS{0,          0xFFE8EEF8, 0xFF9AD8FF, 0xFFB79CFF, 0xFF7CF0D0,
                                               0xFFFFB066, 0xFFFFF08A, 0xFFFF9AD5, 0xFF8BE38B, 0xFFFFD166,
                                               0xFFFFFFFF, 0xFFFF8F5A, 0xFFC6A0FF, 0xFF7FE8FF, 0xFFE8D2A0,
                                               0xFF6FB8FF, 0xFFFFC98A, 0xFFFF6A6A};
  // The cast makes a negative kind a huge number, so one comparison turns away both ends of the
  // range.
  return size_t(kind) < COLORS.size() ? COLORS[size_t(kind)] : 0;
}

void CraftArt::draw(Canvas& canvas, int kind, bool selected, float x, float y, float heading, double seconds,
                    float scale) {
  const Argb own = color(kind);
  // Also keeps CraftFigure::draw() from an index outside its table and from the null entry at 0.
  if (!own) return;
  const bool large = kind == CivRules::STAR_BASE;
  const float frames = float(seconds * 60);
  canvas.save();
  canvas.translate(x, y);
  canvas.rotate(0.1f);  // upright edges would jump from pixel to pixel as it moves
  {
    Drafter d(canvas, sim.fillPaint, path, sim.density * scale);
    d.glow({}, large ? 15 : 9.5f, {withAlpha(own, 0x46), withAlpha(own, 0x18), 0}, {0, 0.55f, 1});
    // The radius swings by 1.2 about once a second: between 9.3 and 11.7 for a small craft.
    if (selected) d.ring(0xCCFFFFFF, 1.3f, {}, (large ? 14 : 10.5f) + 1.2f * std::sin(0.1f * frames));
    CraftFigure(d, kind, own, {heading, frames, float(sim.playFrames)}).draw();
  }
  canvas.restore();
}

void CraftFigure::draw() {
  using Draw = void (CraftFigure::*)();
  // Not checked again here: a kind that has a colour must have a method at the same index.
  static constexpr std::array<Draw, 18> FIGURES{nullptr,
                                                &CraftFigure::station,
                                                &CraftFigure::satellite,
                                                &CraftFigure::lab,
                                                &CraftFigure::relay,
                                                &CraftFigure::harvester,
                                                &CraftFigure::mirror,
                                                &CraftFigure::habitat,
                                                &CraftFigure::terraformer,
                                                &CraftFigure::collector,
                                                &CraftFigure::gate,
                                                &CraftFigure::starship,
                                                &CraftFigure::spectrometer,
                                                &CraftFigure::imager,
                                                &CraftFigure::ringSurveyor,
                                                &CraftFigure::radar,
                                                &CraftFigure::starBase,
                                                &CraftFigure::platform};
  (this->*FIGURES[size_t(kind)])();
}
