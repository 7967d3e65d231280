/*
 * Finds a font file for a character: fontconfig is asked once for a ranked list, and each call
 * walks it. The first font that has the character and names both its file and its index wins;
 * without one, or without a list, the answer is empty.
 */
#include "platform/graphics/system_fonts.h"

#include <fontconfig/fontconfig.h>

#include <memory>

namespace {

using FontList = std::unique_ptr<FcFontSet, void (*)(FcFontSet*)>;

// All that there are, the best first.
FontList listed() {
  const std::unique_ptr<FcPattern, void (*)(FcPattern*)> wanted(FcPatternCreate(), FcPatternDestroy);
  FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
  FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result;
  return {FcFontSort(nullptr, wanted.get(), FcFalse, nullptr, &result), FcFontSetDestroy};
}

}  // namespace

std::optional<FontFile> systemFont(char32_t character) {
  static const FontList fonts = listed();  // a question for each letter would take a hundred times longer
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    FcPattern* const font = fonts->fonts[i];
    FcCharSet* has = nullptr;
    FcChar8* path = nullptr;
    int index = 0;
    // Charset and path still belong to the list, so the path is copied out; an index of 0x20001
    // gives 1.
    if (FcPatternGetCharSet(font, FC_CHARSET, 0, &has) == FcResultMatch && FcCharSetHasChar(has, character) &&
        FcPatternGetString(font, FC_FILE, 0, &path) == FcResultMatch &&
        FcPatternGetInteger(font, FC_INDEX, 0, &index) == FcResultMatch)
      return FontFile{reinterpret_cast<const char*>(path), index & 0xFFFF};  // above that: a named style
  }
  return {};
}
