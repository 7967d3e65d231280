/*
 * Turns a map glow into one line of comma-separated fields and back. The first letter picks the
 * form: "b" has a second colour and two more sizes, "g" a streak flag instead. Writer and reader
 * go through the fields in the same order, so a change to one needs the same in the other.
 */
#include "civ/rules/events/bulletin.h"

#include <cstdint>

#include "store/text.h"

// Colours travel as signed numbers, whole sizes without a fraction.
std::string MapGlow::text() const {
  // A ringColor of 0 means no ring, and then ring and cloud are not written.
  std::string line = ringColor ? "b" : "g";
  const auto tint = [&line](Argb value) { line += ',' + std::to_string(int32_t(value)); };
  const auto number = [&line](float value) {
    std::string digits = numberText(value);
    if (digits.ends_with(".0")) digits.resize(digits.size() - 2);
    line += ',' + digits;
  };
  tint(color);
  if (ringColor) tint(ringColor);
  number(size);
  number(life);
  if (ringColor) {
    number(ring);
    number(cloud);
  } else {
    line += streak ? ",1" : ",0";
  }
  return line;
}

std::optional<MapGlow> MapGlow::read(std::string_view text) {
  const auto fields = splitText(text, ",");
  const bool rings = fields[0] == "b";
  if (!rings && fields[0] != "g") return {};
  // Checked before any field is read, as the readers below step on even after a failure. Further
  // fields are ignored.
  if (fields.size() < (rings ? 7 : 5)) return {};

  MapGlow glow;
  size_t next = 1;
  bool sound = true;
  const auto tint = [&](Argb& value) {
    int32_t read = 0;
    sound &= readInt(fields[next++], read);
    value = Argb(read);
  };
  const auto number = [&](float& value) {
    constexpr float MOST = 300;
    // NaN fails both comparisons, so it is refused along with sizes below 0 or above 300.
    sound &= readFloat(fields[next++], value) && value >= 0 && value <= MOST;
  };
  tint(glow.color);
  if (rings) tint(glow.ringColor);
  number(glow.size);
  number(glow.life);
  if (rings) {
    number(glow.ring);
    number(glow.cloud);
  } else {
    glow.streak = fields[next] == "1";
  }
  return sound ? std::optional(glow) : std::nullopt;
}
