/*
 * Turns tab-separated lines into territories, checking as it goes. A line without four fields, a
 * readable colour and home, or a single sound system is dropped whole; within a kept line, bad
 * "system:weight" pieces are skipped one by one, and state and day are forced into range.
 */
#include "net/game/territory.h"

#include <algorithm>
#include <optional>

#include "store/text.h"

namespace {

constexpr size_t MOST = 512, MOST_SYSTEMS = 4096;
constexpr int HEAVIEST = 400;

// A field that is missing or negative counts as 0, so lines of four fields still get a state and a
// day.
int numberIn(const std::vector<std::string_view>& fields, size_t at) {
  int32_t value = 0;
  if (at < fields.size()) readInt(trimmed(fields[at]), value);
  return std::max(value, 0);
}

std::optional<PlayerTerritory::Owned> ownedIn(std::string_view text, int systems) {
  const auto pair = splitText(text, ":", 2);
  PlayerTerritory::Owned owned{};
  if (pair.size() < 2 || !readInt(pair[0], owned.system) || !readInt(pair[1], owned.weight) ||
      owned.system < 0 || owned.system >= systems || owned.weight < 1 || owned.weight > HEAVIEST)
    return {};
  return owned;
}

}  // namespace

std::vector<PlayerTerritory> readTerritories(std::string_view text, int systems, int ownHome) {
  std::vector<PlayerTerritory> all;
  for (std::string_view line : splitText(text, "\n")) {
    const auto fields = splitText(line, "\t");
    PlayerTerritory t;
    int32_t color;
    if (all.size() == MOST || fields.size() < 4 || !readInt(fields[1], color) ||
        !readInt(fields[2], t.home) || t.home == ownHome)
      continue;
    const auto pieces = splitText(fields[3], ",");
    // Too long a list drops the line rather than being cut short.
    if (pieces.size() > MOST_SYSTEMS) continue;
    for (std::string_view piece : pieces)
      if (const auto owned = ownedIn(piece, systems)) t.systems.push_back(*owned);
    if (t.systems.empty()) continue;
    t.owner = utf16Prefix(fields[0], 40);
    // Forces full opacity: 0x00336699 becomes 0xFF336699.
    t.color = Argb(color) | 0xFF000000;
    t.state = PlayerTerritory::State(std::min(numberIn(fields, 4), int(PlayerTerritory::OUTDATED)));
    t.mappedDay = numberIn(fields, 5);
    all.push_back(std::move(t));
  }
  return all;
}
