#include "platform/graphics/glyphs.h"

#include <stb_truetype.h>

#include <array>
#include <cstddef>
#include <string>
#include <unordered_map>
#include <utility>

#include "platform/platform.h"

namespace {

// A font holds a number that brings the sum of all its words to this. The reader trusts what it reads, so
// nothing else may get to it.
bool undamaged(const std::vector<std::byte>& font) {
  constexpr uint32_t WHOLE = 0xB1B0AFBA;
  uint32_t sum = 0;
  for (size_t i = 0; i < font.size(); ++i) sum += uint32_t(font[i]) << (24 - 8 * (i % 4));
  return sum == WHOLE;
}

struct Font {
  std::string name;
  std::vector<std::byte> file;  // stb reads from it as long as the font is used
  stbtt_fontinfo info{};
  float scale = 0;  // of the font's units, for text of size 1; 0: there is no font

  explicit Font(std::string fileName) : name(std::move(fileName)) {
    auto bytes = kx_fs_read_asset("fonts/" + name);
    if (!bytes || !undamaged(*bytes)) return;
    file = std::move(*bytes);
    const auto* data = reinterpret_cast<const unsigned char*>(file.data());
    // Text size counts from the highest to the lowest letter, which is 1.21 times the font's own size in the
    // main face. The signs of the other one keep to that.
    constexpr float SIZE = 1 / 1.21f;
    if (stbtt_InitFont(&info, data, stbtt_GetFontOffsetForIndex(data, 0)))
      scale = stbtt_ScaleForMappingEmToPixels(&info, SIZE);
  }
};

struct Glyph {
  const Font* font;
  int index;
};

const std::array<Font, 3>& fonts() {
  static const std::array<Font, 3> all{Font("Inter-Regular.otf"), Font("Inter-SemiBold.otf"),
                                       Font("DejaVuSans.ttf")};
  return all;
}

Glyph find(char32_t character, bool bold) {
  const Font &main = fonts()[bold ? 1 : 0], &signs = fonts()[2];
  if (main.scale) {
    if (const int index = stbtt_FindGlyphIndex(&main.info, int(character))) return {&main, index};
  }
  if (signs.scale) {
    const int index = stbtt_FindGlyphIndex(&signs.info, int(character));
    if (index || !main.scale) return {&signs, index};
  }
  return {&main, 0};
}

float measure(char32_t character, bool bold) {
  const auto [font, index] = find(character, bold);
  if (!font->scale) return 0.5f;
  int advance = 0, bearing = 0;
  stbtt_GetGlyphHMetrics(&font->info, index, &advance, &bearing);
  return float(advance) * font->scale;
}

GlyphImage rasterize(char32_t character, bool bold, int halfPixels, int quarter) {
  GlyphImage image;
  const auto [font, index] = find(character, bold);
  if (!font->scale) return image;
  const float scale = font->scale * float(halfPixels) / 2, shift = float(quarter) / 4;
  int right = 0, bottom = 0;
  stbtt_GetGlyphBitmapBoxSubpixel(&font->info, index, scale, scale, shift, 0, &image.left, &image.top, &right,
                                  &bottom);
  image.width = right - image.left, image.height = bottom - image.top;
  image.coverage.resize(size_t(image.width) * size_t(image.height));
  if (!image.coverage.empty())
    stbtt_MakeGlyphBitmapSubpixel(&font->info, image.coverage.data(), image.width, image.height, image.width,
                                  scale, scale, shift, 0, index);
  return image;
}

GlyphOutline trace(char32_t character, bool bold) {
  GlyphOutline outline;
  const auto [font, index] = find(character, bold);
  if (!font->scale) return outline;
  const auto point = [&, scale = font->scale](int x, int y) {
    outline.coords.push_back(float(x) * scale);
    outline.coords.push_back(float(-y) * scale);
  };
  stbtt_vertex* vertices = nullptr;
  const int count = stbtt_GetGlyphShape(&font->info, index, &vertices);
  for (const stbtt_vertex* v = vertices; v != vertices + count; ++v) {
    if (v->type == STBTT_vcubic) point(v->cx, v->cy), point(v->cx1, v->cy1);
    if (v->type == STBTT_vcurve) point(v->cx, v->cy);
    point(v->x, v->y);
    outline.ops.push_back(v->type);  // move, line, quadratic, cubic: 1 to 4 there too
  }
  stbtt_FreeShape(&font->info, vertices);
  return outline;
}

uint64_t key(char32_t character, bool bold, int halfPixels = 0, int quarter = 0) {
  return uint64_t(character) << 32 | uint64_t(halfPixels) << 3 | uint64_t(quarter) << 1 | uint64_t(bold);
}

}  // namespace

std::string fontTrouble() {
  for (const Font& font : fonts()) {
    if (!font.scale) return "Font " + font.name + " is missing or damaged; install the game anew";
  }
  return {};
}

float glyphAdvance(char32_t character, bool bold) {
  static std::array<std::array<float, 0x10000>, 2> table;  // the system gives memory only to what is used
  if (character >= table[0].size()) return measure(character, bold);
  float& advance = table[bold][character];
  if (advance == 0) advance = measure(character, bold);
  return advance;
}

GlyphImage& glyphImage(char32_t character, bool bold, int halfPixels, int quarter) {
  constexpr size_t MOST_BYTES = 16 << 20;
  static std::unordered_map<uint64_t, GlyphImage> images;
  static size_t bytes = 0;
  const uint64_t which = key(character, bold, halfPixels, quarter);
  if (const auto it = images.find(which); it != images.end()) return it->second;
  if (bytes > MOST_BYTES) images.clear(), bytes = 0;
  GlyphImage& image = images[which] = rasterize(character, bold, halfPixels, quarter);
  bytes += sizeof(GlyphImage) + image.coverage.size();
  return image;
}

const GlyphOutline& glyphOutline(char32_t character, bool bold) {
  static std::unordered_map<uint64_t, GlyphOutline> outlines;
  const auto [it, fresh] = outlines.try_emplace(key(character, bold));
  if (fresh) it->second = trace(character, bold);
  return it->second;
}
