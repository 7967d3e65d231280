// What the atlas is painted with: the galaxy's glow, the light of a technology, and the signs of the
// branches.
#pragma once

#include <array>
#include <string_view>

#include "civ/view/research/tech_tree_map_layout.h"
#include "gfx/bitmap.h"
#include "gfx/canvas.h"
#include "sandbox/map/still_picture.h"
#include "ui/line_art.h"
#include "ui/ui_kit.h"

class AtlasArt {
 public:
  static constexpr std::array<Argb, Tech::BRANCHES> COLORS{0xFF9F8CFF, 0xFF71CDE9, 0xFFFFC574,
                                                           0xFFFF9269, 0xFF7CDDA2, 0xFFDE9AEF};
  static constexpr Argb SPECIES_COLOR = 0xFFFFD47B;
  static Argb colorOf(const Tech& tech);
  static Argb grey(Argb color, float factor);
  static Argb mix(Argb from, Argb to, float share);

  explicit AtlasArt(UiKit& kit) : kit(kit) {}

  using Point = TechTreeLayout::Point;

  // What lies under the map: the dark, and the galaxy's glow on it from this height down.
  void ground(Canvas& canvas, const TechTreeLayout& layout, Point centre, float scale, float zoom, float top);
  void halo(Canvas& canvas, Argb color, Point at, float radius, float light);
  // A disc that fills with the colour from its centre.
  void disc(Canvas& canvas, Argb base, Argb color, Point at, float radius, float progress);
  void ring(Canvas& canvas, Argb color, Point at, float radius, float width);
  void branchSign(Canvas& canvas, int branch, Point at, float size);
  void homePlanet(Canvas& canvas, Point at, float size);

  template <class Surface>
  void text(Surface& on, Paint::Align align, std::string_view words, float x, float baseline, float size,
            Argb color, bool bold = false) const {
    Paint& paint = kit.textPaint;
    paint.textAlign = align;
    paint.textSize = size;
    paint.fakeBold = bold;
    paint.color = color;
    on.drawText(words, x, baseline, paint);
    paint.fakeBold = false;
  }
  void button(Sheet& sheet, int id, std::string_view label, const RectF& rect, bool active = false);

 private:
  void paintGlow(const TechTreeLayout& layout);
  void paintSmallSigns();

  UiKit& kit;
  Pen pen;
  BitmapPtr smallSigns, glowPicture;
  StillPicture still;  // of the ground
  int glowOf = -1;     // species
};
