#include "platform/graphics/glyphs.h"

#include <stb_truetype.h>

#include <array>
#include <cstddef>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>

#include "platform/graphics/system_fonts.h"
#include "platform/platform.h"

namespace {

uint32_t word(std::span<const std::byte> file, size_t at) {
  uint32_t value = 0;
  for (size_t i = at; i < at + 4; ++i) value = value << 8 | (i < file.size() ? uint32_t(file[i]) : 0);
  return value;
}

// Each table of a font comes with the sum of its words. The reader trusts what it reads, so nothing else may
// get to it. Some of the system's fonts have wrong sums, but only for tables that hold no letters.
bool undamaged(std::span<const std::byte> file, size_t font, bool ours) {
  constexpr uint32_t HEAD = 0x68656164;  // holds a number of its own, of the whole file, which doesn't count
  constexpr uint32_t NAME = 0x6E616D65, OS_2 = 0x4F532F32, LOCA = 0x6C6F6361, MAXP = 0x6D617870;
  size_t letters = 0, places = 0, placeSize = 2;  // the head says how long the place of a letter is
  const size_t tables = word(file, font + 4) >> 16;
  for (size_t i = 0; i < tables; ++i) {
    const size_t row = font + 12 + 16 * i, start = word(file, row + 8), length = word(file, row + 12);
    if (start + length > file.size()) return false;
    const uint32_t tag = word(file, row);
    if (tag == MAXP) letters = word(file, start + 4) >> 16;
    if (tag == LOCA) places = length;
    if (tag == HEAD && word(file, start + 50) >> 16) placeSize = 4;
    if (!ours && (tag == HEAD || tag == NAME || tag == OS_2)) continue;
    const auto table = file.subspan(start, length);  // the next may begin within its last word
    uint32_t sum = 0;
    for (size_t at = 0; at < length; at += 4) sum += word(table, at);
    if (tag == HEAD) sum -= word(table, 8);
    if (sum != word(file, row + 4)) return false;
  }
  const size_t needed = placeSize * (letters + 1);
  return tables > 0 && (!places || (places >= needed && places < 2 * needed));
}

struct Font {
  std::string name;
  std::vector<std::byte> file;  // stb reads from it as long as the font is used
  stbtt_fontinfo info{};
  float scale = 0;  // of the font's units, for text of size 1; 0: there is no font

  Font(std::string fileName, std::optional<std::vector<std::byte>> bytes, int index, bool ours = false)
      : name(std::move(fileName)) {
    if (!bytes || bytes->size() < size_t(16 + 4 * index)) return;  // shorter than where it begins to read
    file = std::move(*bytes);
    const auto* data = reinterpret_cast<const unsigned char*>(file.data());
    const int start = stbtt_GetFontOffsetForIndex(data, index);
    // Text size counts from the highest to the lowest letter, which is 1.21 times the font's own size in the
    // main face. The others keep to that.
    constexpr float SIZE = 1 / 1.21f;
    if (start >= 0 && undamaged(file, size_t(start), ours) && stbtt_InitFont(&info, data, start))
      scale = stbtt_ScaleForMappingEmToPixels(&info, SIZE);
  }
  explicit Font(const std::string& asset) : Font(asset, kx_fs_read_asset("fonts/" + asset), 0, true) {}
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

// Each font of the system is read when the first letter needs it.
std::optional<Glyph> findElsewhere(char32_t character) {
  static std::map<std::pair<std::string, int>, Font> fonts;
  static std::unordered_map<char32_t, std::optional<Glyph>> known;
  const auto [found, fresh] = known.try_emplace(character);
  if (!fresh) return found->second;
  const std::optional<FontFile> file = systemFont(character);
  if (!file) return {};
  const std::pair key(file->path, file->index);
  auto at = fonts.find(key);
  if (at == fonts.end()) at = fonts.try_emplace(key, file->path, kx_fs_read(file->path), file->index).first;
  const Font& font = at->second;
  if (const int index = font.scale ? stbtt_FindGlyphIndex(&font.info, int(character)) : 0)
    found->second = Glyph{&font, index};
  return found->second;
}

Glyph find(char32_t character, bool bold) {
  const Font &main = fonts()[bold ? 1 : 0], &signs = fonts()[2];
  if (main.scale) {
    if (const int index = stbtt_FindGlyphIndex(&main.info, int(character))) return {&main, index};
  }
  if (signs.scale) {
    if (const int index = stbtt_FindGlyphIndex(&signs.info, int(character))) return {&signs, index};
  }
  if (const auto elsewhere = findElsewhere(character)) return *elsewhere;
  return {main.scale ? &main : &signs, 0};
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
