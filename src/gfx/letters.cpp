/*
 * Turns text into two lists in target pixels: pictures to copy from a mask page and polygons to
 * fill. layOut walks the letters in drawn order, chooses one of the two forms for each, and moves
 * the pen on by letterWidth. Paint::measureText adds up the same widths in the same order, so
 * centred and right-aligned text starts where it should. Both lists are emptied first, so one
 * Letters holds one text at a time.
 */
#include "gfx/letters.h"

#include <algorithm>
#include <cmath>

#include "gfx/reading_order.h"
#include "gfx/signs.h"
#include "platform/graphics/glyphs.h"
#include "store/text.h"

using draw::Affine;
using draw::Point;
using draw::Recorder;

namespace {

constexpr float LARGEST_PICTURE = 128;  // pixels of text size

bool isBold(const Paint& paint) { return paint.fakeBold || paint.typeface == Typeface::DEFAULT_BOLD; }

bool isUpright(const Affine& m) { return m.b == 0 && m.c == 0 && m.a == m.d && m.a > 0; }

// Copies a picture into the frame's mask page when it is first used there.
void place(GlyphImage& image) {
  Recorder& recorder = Recorder::get();
  // A picture already copied in this frame keeps its u and v, so a repeated letter costs one copy.
  if (image.frame == recorder.frame) return;
  const Recorder::MaskSpot spot = recorder.mask(image.width, image.height);
  for (int row = 0; row < image.height; ++row) {
    std::copy_n(image.coverage.data() + size_t(row) * size_t(image.width), image.width,
                spot.texels + size_t(row) * draw::MASK_PAGE_WIDTH);
  }
  image.frame = recorder.frame, image.u = spot.u, image.v = spot.v;
}

void appendOutline(std::span<const uint8_t> ops, std::span<const float> coords, const Affine& place,
                   Outline& out) {
  static Path path;
  path.reset();
  path.ops.assign(ops.begin(), ops.end());
  path.coords.assign(coords.begin(), coords.end());
  flatten(path, place, out);
}

}  // namespace

float letterWidth(const Paint& paint, char32_t character) {
  const Sign* sign = findSign(character);
  const float advance = sign ? sign->advance : glyphAdvance(character, isBold(paint));
  return paint.textSize * (advance + paint.letterSpacing);
}

void Letters::layOut(std::string_view text, float x, float y, const Paint& paint, const Affine& matrix) {
  pictures.clear(), outlines.clear();
  if (paint.textAlign != Paint::LEFT)
    x -= paint.measureText(text) * (paint.textAlign == Paint::CENTER ? 0.5f : 1.0f);
  const bool bold = isBold(paint);
  const float size = paint.textSize, pixels = size * matrix.a;
  const bool upright = isUpright(matrix) && pixels <= LARGEST_PICTURE;
  // Twice the size in pixels, so pictures come in steps of half a pixel: 12.3 gives 25. The least
  // is 2, one pixel.
  const int halfPixels = std::max(int(std::lround(pixels * 2)), 2);
  eachLetter(text, [&](char32_t character) {
    const Affine pen = matrix * Affine{size, 0, 0, size, x, y};
    if (const Sign* sign = findSign(character)) {
      appendOutline(sign->outline.ops, sign->outline.coords, pen, outlines);
    } else if (upright) {
      // The pen is rounded to quarter pixels: the low two bits choose the picture, the rest is the
      // column. 10.3 gives 41, column 10 and quarter 1; -0.3 gives -1, column -1 and quarter 3.
      const int quarters = int(std::floor(pen.e * 4 + 0.5f));
      GlyphImage& image = glyphImage(character, bold, halfPixels, quarters & 3);
      if (image.width > 0) {
        place(image);
        pictures.push_back({(quarters >> 2) + image.left, int(std::lround(pen.f)) + image.top, image.width,
                            image.height, image.u, image.v});
      }
    } else {
      const GlyphOutline& outline = glyphOutline(character, bold);
      appendOutline(outline.ops, outline.coords, pen, outlines);
    }
    x += letterWidth(paint, character);
  });
}
