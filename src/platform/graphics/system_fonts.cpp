#include "platform/graphics/system_fonts.h"

#include <fontconfig/fontconfig.h>

#include <memory>

std::optional<FontFile> systemFont(char32_t character) {
  const std::unique_ptr<FcPattern, void (*)(FcPattern*)> wanted(FcPatternCreate(), FcPatternDestroy);
  const std::unique_ptr<FcCharSet, void (*)(FcCharSet*)> letters(FcCharSetCreate(), FcCharSetDestroy);
  FcCharSetAddChar(letters.get(), character);
  FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
  FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
  FcPatternAddBool(wanted.get(), FC_COLOR, FcFalse);
  FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
  FcDefaultSubstitute(wanted.get());
  FcResult result;
  const std::unique_ptr<FcPattern, void (*)(FcPattern*)> best(FcFontMatch(nullptr, wanted.get(), &result),
                                                              FcPatternDestroy);

  // The best may still be one without the letter.
  FcCharSet* has = nullptr;
  FcChar8* path = nullptr;
  int index = 0;
  if (!best || FcPatternGetCharSet(best.get(), FC_CHARSET, 0, &has) != FcResultMatch ||
      !FcCharSetHasChar(has, character) ||
      FcPatternGetString(best.get(), FC_FILE, 0, &path) != FcResultMatch ||
      FcPatternGetInteger(best.get(), FC_INDEX, 0, &index) != FcResultMatch)
    return {};
  return FontFile{reinterpret_cast<const char*>(path), index & 0xFFFF};  // above that: a named style
}
