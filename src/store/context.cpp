/*
 * Stores typed values as texts: an Editor collects changes in call order until commit() hands them
 * to apply(), and the getters parse the text back.
 */
#include "store/context.h"

#include <strings.h>

#include <utility>

#include "store/text.h"

using Editor = SharedPreferences::Editor;

Editor& Editor::putString(std::string_view key, std::string value) {
  changes.push_back({std::string(key), std::make_shared<const std::string>(std::move(value))});
  return *this;
}

Editor& Editor::putInt(std::string_view key, int32_t value) { return putString(key, std::to_string(value)); }

Editor& Editor::putFloat(std::string_view key, float value) { return putString(key, numberText(value)); }

Editor& Editor::putBoolean(std::string_view key, bool value) {
  return putString(key, value ? "true" : "false");
}

Editor& Editor::remove(std::string_view key) {
  changes.push_back({std::string(key), nullptr});
  return *this;
}

// The list is given away, so an editor serves one commit.
bool Editor::commit() { return prefs.apply(std::move(changes)); }

int32_t SharedPreferences::getInt(std::string_view key, int32_t fallback) const {
  // Relies on readInt() leaving fallback alone when the text can't be read.
  readInt(getString(key), fallback);
  return fallback;
}

float SharedPreferences::getFloat(std::string_view key, float fallback) const {
  readFloat(getString(key), fallback);
  return fallback;
}

bool SharedPreferences::getBoolean(std::string_view key, bool fallback) const {
  // A missing key would read as empty text and so as false, not as the fallback.
  if (!contains(key)) return fallback;
  const std::string text = getString(key);
  // Any other text, such as "yes", is false.
  return text == "1" || (text.size() == 4 && strncasecmp(text.data(), "true", 4) == 0);
}
