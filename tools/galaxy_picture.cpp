// Draws a galaxy with its lanes and wormholes, to judge by eye what the generator makes.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <vector>

#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb_image_write.h>

#include "world/galaxy/galaxy.h"

namespace {

// Light adds up on a square black sheet.
class Sheet {
 public:
  // Positions are in galaxy units with the origin at the centre of the sheet; 1200 pixels over a
  // half width of 1130 give 600 / 1130, about 0.53 pixels a unit.
  Sheet(int pixels, double halfWidth) : size(pixels), scale(pixels / 2 / halfWidth) {
    light.resize(size_t(size) * size_t(size) * 3);
  }

  // The centre is in galaxy units but the radius is in pixels, so dots keep their size whatever
  // the scale. The rim fades over one pixel: with radius 2, light is full to 1.5, half at 2 and
  // gone at 2.5.
  void disc(double x, double y, double radius, Argb color, double strength) {
    const double left = x * scale + size / 2, top = y * scale + size / 2;
    for (int row = int(top - radius - 1); row <= int(top + radius + 1); ++row) {
      for (int column = int(left - radius - 1); column <= int(left + radius + 1); ++column) {
        const double edge = radius + 0.5 - std::hypot(column - left, row - top);
        add(column, row, color, strength * std::clamp(edge, 0.0, 1.0));
      }
    }
  }

  void line(const Galaxy::StarSys& a, const Galaxy::StarSys& b, Argb color, double strength) {
    // Steps lie less than a pixel apart, so the line has no gaps; the added one also keeps the
    // division below from being by zero when both ends coincide.
    const int steps = int(Galaxy::distance(a, b) * scale) + 1;
    for (int i = 0; i <= steps; ++i) {
      const double t = double(i) / steps;
      disc(std::lerp(a.x, b.x, t), std::lerp(a.y, b.y, t), 0.5, color, strength);
    }
  }

  bool save(const char* file) const {
    std::vector<uint8_t> bytes;
    // Overlapping light can pass 255, and a float too large for a byte has no defined conversion,
    // so it is capped first.
    for (const float value : light) bytes.push_back(uint8_t(std::min(value, 255.0f)));
    return stbi_write_png(file, size, size, 3, bytes.data(), size * 3) != 0;
  }

 private:
  void add(int column, int row, Argb color, double strength) {
    // Discs may hang over the edge of the sheet; what falls outside is dropped here, so callers
    // needn't clip.
    if (column < 0 || row < 0 || column >= size || row >= size) return;
    float* pixel = &light[size_t(row * size + column) * 3];
    pixel[0] += float(Color::red(color) * strength);
    pixel[1] += float(Color::green(color) * strength);
    pixel[2] += float(Color::blue(color) * strength);
  }

  int size;
  double scale;  // pixels in a galaxy unit
  std::vector<float> light;
};

void draw(const Galaxy& galaxy, Sheet& sheet) {
  const auto at = [&](int i) -> const Galaxy::StarSys& { return galaxy.systems[size_t(i)]; };
  for (const Galaxy::DustPoint& dust : galaxy.backdrop) sheet.disc(dust.x, dust.y, dust.size, dust.rgb, 0.2);
  for (int i = 0; i < galaxy.laneCount(); ++i) {
    sheet.line(at(galaxy.laneA[size_t(i)]), at(galaxy.laneB[size_t(i)]), 0x5078C8, 0.5);
  }
  for (size_t i = 0; i < galaxy.wormA.size(); ++i) {
    sheet.line(at(galaxy.wormA[i]), at(galaxy.wormB[i]), 0xC040FF, 0.5);
  }
  for (const Galaxy::StarSys& sys : galaxy.systems) {
    const bool deadly = sys.hazardKind >= 0;
    // Kind 8 is tested first, so it gets the large dot even if it is also a site.
    const double radius = sys.kind == 8 ? 6 : Galaxy::isSite(sys) ? 1.2 : 2;
    sheet.disc(sys.x, sys.y, radius, deadly ? 0xFF3020 : sys.color, 1);
  }
}

}  // namespace

int main(int count, char** arguments) {
  const auto number = [&](int i, int other) { return i < count ? std::atoi(arguments[i]) : other; };
  if (count < 2) {
    std::puts("galaxy_picture FILE.png [shape 0-4] [stars] [seed] [lane density 0-3] [hazard percent]");
    return 2;
  }
  try {
    // The constructor takes the seed before shape and stars, unlike the command line, hence the
    // order 4, 2, 3.
    const Galaxy galaxy("", number(4, 1), number(2, 0), number(3, 330), 30,
                        Galaxy::lanesArg(number(5, 1), number(6, 0)));
    Sheet sheet(1200, 1130 * galaxy.scale);
    draw(galaxy, sheet);
    if (sheet.save(arguments[1])) return 0;
    std::fprintf(stderr, "%s can't be written\n", arguments[1]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
  }
  return 1;
}
