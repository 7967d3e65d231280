// The typeface: Inter in two weights, with DejaVu Sans for the signs it lacks and the system's fonts for
// other scripts. Game thread only.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// What the player must know when a font can't be used; empty when all are there.
std::string fontTrouble();

// How far the pen moves, for text of size 1.
float glyphAdvance(char32_t character, bool bold);

struct GlyphImage {
  int left = 0, top = 0;  // of the box, from the pen on the baseline
  int width = 0, height = 0;
  std::vector<uint8_t> coverage;
  // Where this frame's mask page has it.
  uint32_t frame = 0;
  int u = 0, v = 0;
};

// Text sizes in half pixels, pen positions in quarters of a pixel. Valid until the next call.
GlyphImage& glyphImage(char32_t character, bool bold, int halfPixels, int quarter);

// For text of size 1, with the pen at the origin and y downward: codes and coordinates as a Path has them.
struct GlyphOutline {
  std::vector<uint8_t> ops;
  std::vector<float> coords;
};
const GlyphOutline& glyphOutline(char32_t character, bool bold);
