/*
 * Draws the parts that the technology atlas is made of: the glowing galaxy behind it, the discs,
 * halos, rings and signs of its nodes, the home planet and the buttons. What is costly is painted
 * once into a bitmap and reused: the glow until the species changes, the small signs from their
 * first use on. The other shapes are drawn anew with the kit's shared paints, so the methods that
 * set a shader or a stroke style on them take it off again before returning.
 */
#include "civ/view/research/tech_tree_map_art.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "ui/command_ids.h"
#include "ui/theme.h"

namespace {

constexpr Argb INK = 0xFF141A2B;
// A small sign is 28 pixels across, which leaves 2 free on each side of its cell, so neighbours
// don't bleed into each other when the picture is scaled.
constexpr float SMALL_SIGN = 14, SIGN_CELL = 32;  // pixels: half a sign, and its place in the picture

constexpr int GLOW_SIZE = 512;
constexpr float GLOW_REACH = 1.05f;  // of the layout's extent

// Drawn in a box from -1 to 1, so the size given to the pen is half the sign's. Indexed by branch,
// in the order of the branches.
const std::array<LineArt, Tech::BRANCHES> SIGNS{{
    // rocket
    "w 1.5 .11 p M 0 -1 C -.57 -.46 -.37 .33 0 .42 C .37 .33 .57 -.46 0 -1 Z ; o 0 -.25 .13"
    " l -.27 .25 -.6 .58 l .27 .25 .6 .58 l 0 .52 0 .93",
    // station
    "w 1.5 .11 o 0 0 .32 l -.94 0 -.33 0 l .33 0 .94 0 b -.87 -.28 -.58 .28 0 b .58 -.28 .87 .28 0"
    " l 0 -.32 0 -.75 o 0 -.78 .12",
    // satellite
    "w 1.5 .11 o 0 0 .25 l -.26 0 -.85 0 l .26 0 .85 0 b -.94 -.26 -.56 .26 0 b .56 -.26 .94 .26 0"
    " l 0 -.25 0 -.68 l -.29 -.69 .29 -.69",
    // gear
    "w 1.5 .11 o 0 0 .48 o 0 0 .17 k 8 .52 .85",
    // helix
    "w 1.5 .11 p M 0 -1 C .53 -.72 .53 -.61 0 -.33 C -.53 -.05 -.53 .05 0 .33 C .53 .61 .53 .72 0 1 ;"
    " p M 0 -1 C -.53 -.72 -.53 -.61 0 -.33 C .53 -.05 .53 .05 0 .33 C -.53 .61 -.53 .72 0 1 ;"
    " l -.4 -.67 .4 -.67 l -.4 0 .4 0 l -.4 .67 .4 .67",
    // atom
    "w 1.5 .11 o 0 0 .13 e -.88 -.33 .88 .33 t 60 e -.88 -.33 .88 .33 t 120 e -.88 -.33 .88 .33",
}};

const LineArt CONTINENTS(
    "f M -.74 -.28 C -.78 -.64 -.32 -.8 -.05 -.64 C .21 -.52 .09 -.24 -.13 -.16"
    " C -.32 -.09 -.19 .12 -.32 .29 C -.48 .36 -.66 .04 -.74 -.28 Z ;"
    "f M .42 -.38 C .7 -.3 .77 -.04 .59 .12 C .47 .28 .55 .57 .28 .72"
    " C .02 .76 -.07 .53 .08 .3 C .22 .1 .11 -.27 .42 -.38 Z ; w 1.2 .065 o 0 0 .94");

}  // namespace

Argb AtlasArt::grey(Argb c, float factor) {
  // Weighted by how bright each channel looks; the weights add up to 1. The blue 0xFF66C8FF has a
  // luma of 176, and a factor of 0.5 makes it the grey 88. The alpha is kept.
  const float luma =
      0.3f * float(Color::red(c)) + 0.59f * float(Color::green(c)) + 0.11f * float(Color::blue(c));
  const int level = std::clamp(int(luma * factor), 0, 255);
  return Color::argb(Color::alpha(c), level, level, level);
}

Argb AtlasArt::mix(Argb from, Argb to, float share) {
  const float t = std::clamp(share, 0.0f, 1.0f);
  // Adding 0.5 before the cut to int rounds to the nearest: halfway from 0 to 255 is 128.
  const auto channel = [t](int a, int b) { return int(float(a) + float(b - a) * t + 0.5f); };
  return Color::argb(channel(Color::alpha(from), Color::alpha(to)), channel(Color::red(from), Color::red(to)),
                     channel(Color::green(from), Color::green(to)),
                     channel(Color::blue(from), Color::blue(to)));
}

Argb AtlasArt::colorOf(const Tech& tech) {
  return tech.species == EVERY_SPECIES ? COLORS[size_t(tech.branch)] : SPECIES_COLOR;
}

// ---- the galaxy's glow

void AtlasArt::ground(Canvas& canvas, const TechTreeLayout& layout, Point centre, float scale, float zoom,
                      float top) {
  // The glow is painted for one species' layout. renew has to follow a new one, or the kept still
  // would go on showing the old glow.
  if (glowOf != layout.species) {
    paintGlow(layout);
    glowOf = layout.species;
    still.renew();
  }
  const float reach = GLOW_REACH * layout.extent * scale, w = float(kit.width), h = float(kit.height);
  const RectF glow(centre.x - reach, centre.y - reach, centre.x + reach, centre.y + reach);
  still.draw(canvas, kit.width, kit.height, {{{glow.left, glow.top}, {glow.right, glow.bottom}, {0, top}}},
             [&](Canvas& on) {
               Paint paint;
               // The glow fades as the map comes closer: full up to a zoom of about 0.17, 0.45 at
               // a zoom of 0.5, and from about 0.67 on it stays at 0.16.
               paint.setAlpha(int(255 * std::clamp(1.3f - 1.7f * zoom, 0.16f, 1.0f)));
               on.drawColor(0xFF060A1A);
               on.save();
               // The background colour fills the canvas up to its top edge, the glow starts below
               // the header.
               on.clipRect(0, top, w, h);
               on.drawBitmap(glowPicture, {0, 0, GLOW_SIZE, GLOW_SIZE}, glow, &paint);
               on.restore();
             });
}

void AtlasArt::paintGlow(const TechTreeLayout& layout) {
  constexpr float MIDDLE = GLOW_SIZE / 2;
  // Bitmap pixels to a map unit, chosen so that the glow's reach ends at the picture's edge: with
  // an extent of 1000 it is 256 / 1050, about 0.24.
  const float extent = layout.extent, scale = MIDDLE / (GLOW_REACH * extent);
  glowPicture = Bitmap::createBitmap(GLOW_SIZE, GLOW_SIZE);
  Canvas canvas(glowPicture);
  Paint paint;
  // Takes place and radius in map units. The colours run out to full transparency at the rim, so
  // overlapping blobs leave no edges.
  const auto blob = [&](Point at, float radius, std::initializer_list<Argb> colors,
                        std::initializer_list<float> stops) {
    const float x = MIDDLE + scale * at.x, y = MIDDLE + scale * at.y;
    paint.setShader(RadialGradient(x, y, scale * radius, colors, stops));
    canvas.drawCircle(x, y, scale * radius, paint);
  };

  blob({}, GLOW_REACH * extent, {0x2A8C9CFF, 0x128C7CE0, 0}, {0, 0.55f, 1});
  for (int arm = 0; arm < Tech::BRANCHES; ++arm) {
    // The steps widen outwards, from 33 at a distance of 150 to 63 at 1000, but the blobs grow
    // faster, with radii of 94 and 230, so each arm stays one unbroken band.
    for (float d = 150; d < 0.98f * extent; d += 28 + 0.035f * d) {
      const int alpha = int(6 + 34 * (1 - d / extent));
      blob(TechTreeLayout::onArm(arm, d), 70 + 0.16f * d,
           {Color::withAlpha(0x9FB6FF, alpha), Color::withAlpha(0xB89CFF, alpha / 3), 0}, {0, 0.5f, 1});
    }
  }
  // Last, so that the bright core lies over the inner ends of the arms.
  blob({}, 0.2f * extent, {0xC0FFF1D2, 0x70FFD9A0, 0x20FFB870, 0}, {0, 0.25f, 0.6f, 1});
}

// ---- nodes

void AtlasArt::halo(Canvas& canvas, Argb color, Point at, float radius, float light) {
  Paint& paint = kit.fillPaint;
  // Under a shader this colour matters for its alpha alone, which scales the whole halo. light has
  // to be within 0 and 1, as nothing limits it here.
  paint.color = Color::withAlpha(0, int(255 * light));
  paint.setShader(RadialGradient(
      at.x, at.y, radius, {Color::withAlpha(color, 0x70), Color::withAlpha(color, 0x25), 0}, {0, 0.45f, 1}));
  canvas.drawCircle(at.x, at.y, radius, paint);
  paint.clearShader();
}

// Fills the disc from its middle as progress goes from 0 to 1. Near both ends one plain circle is
// enough, and a gradient of almost no radius is avoided.
void AtlasArt::disc(Canvas& canvas, Argb base, Argb color, Point at, float radius, float progress) {
  Paint& paint = kit.fillPaint;
  const bool full = progress >= 0.995f;
  paint.color = full ? color : base;
  canvas.drawCircle(at.x, at.y, radius, paint);
  if (full || progress <= 0.005f) return;
  // The root makes the filled area, not the radius, follow progress: a quarter done reaches 0.56
  // of the radius. The factor 1.12 makes up for the soft rim, which begins at 0.86 of the reach;
  // close to the end the solid part thus covers 0.96 of the disc.
  const float reach = 1.12f * radius * std::sqrt(progress);
  paint.color = 0xFF000000;
  paint.setShader(
      RadialGradient(at.x, at.y, reach, {color, color, Color::withAlpha(color, 0)}, {0, 0.86f, 1}));
  canvas.drawCircle(at.x, at.y, std::min(radius, reach), paint);
  paint.clearShader();
}

void AtlasArt::ring(Canvas& canvas, Argb color, Point at, float radius, float width) {
  Paint& paint = kit.fillPaint;
  paint.style = Paint::STROKE;
  paint.strokeWidth = width;
  paint.color = color;
  canvas.drawCircle(at.x, at.y, radius, paint);
  // Other methods use this paint for filling and do not set the style themselves.
  paint.style = Paint::FILL;
}

// Far out there are many small signs, and a picture is drawn sooner than its lines.
void AtlasArt::branchSign(Canvas& canvas, int branch, Point at, float size) {
  if (size > SMALL_SIGN) return pen.draw(canvas, SIGNS[size_t(branch)], INK, at.x, at.y, size);
  if (!smallSigns) paintSmallSigns();
  // Scales the whole cell so that the sign in it comes out at the wanted size: for 7 the cell is
  // drawn 16 pixels wide and the sign 14. At 14 it is copied pixel for pixel; beyond that it would
  // blur, so the pen draws it.
  const float left = SIGN_CELL * float(branch), half = size * SIGN_CELL / 2 / SMALL_SIGN;
  canvas.drawBitmap(smallSigns, {left, 0, left + SIGN_CELL, SIGN_CELL},
                    {at.x - half, at.y - half, at.x + half, at.y + half});
}

void AtlasArt::paintSmallSigns() {
  smallSigns = Bitmap::createBitmap(int(SIGN_CELL) * Tech::BRANCHES, int(SIGN_CELL));
  Canvas canvas(smallSigns);
  for (int branch = 0; branch < Tech::BRANCHES; ++branch) {
    pen.draw(canvas, SIGNS[size_t(branch)], INK, SIGN_CELL * (float(branch) + 0.5f), SIGN_CELL / 2,
             SMALL_SIGN);
  }
}

void AtlasArt::homePlanet(Canvas& canvas, Point at, float size) {
  // With no progress the disc shows its base colour alone, so the 0 for the other colour is never
  // seen. Its radius matches the outline circle in CONTINENTS.
  disc(canvas, 0xFF242448, 0, at, 0.94f * size, 0);
  pen.draw(canvas, CONTINENTS, 0xFFE7D8FF, at.x, at.y, size);
}

// ---- text and buttons

void AtlasArt::button(Sheet& sheet, int id, std::string_view label, const RectF& rect, bool active) {
  const float dp = kit.density, radius = 8 * dp;
  // Registers the area for taps; the look is drawn below, darker or lighter by whether this id is
  // pressed.
  kit.btn(id, Kind::HIT_ONLY, Icon::NONE, label, active, rect);
  kit.fillPaint.color = id == kit.pressedId ? 0xFF33446E : 0xFF202B47;
  sheet.drawRoundRect(rect, radius, radius, kit.fillPaint);
  kit.outline(sheet, rect, active ? VantrelTheme::ORANGE : 0xFF52648F, radius, dp);

  kit.textPaint.textAlign = Paint::CENTER;
  kit.textPaint.fakeBold = true;
  // Alignment and weight are set first, and the size is then read back from the paint, both for
  // the text and for its baseline. A label of a single byte, such as a plus sign, starts from 17
  // dp instead of 12.
  kit.fitText(label, rect.width() - 12 * dp, (label.size() < 2 ? 17 : 12) * dp);
  text(sheet, Paint::CENTER, label, rect.centerX(), rect.centerY() + 0.35f * kit.textPaint.textSize,
       kit.textPaint.textSize, 0xFFE5EBFF, true);
}
