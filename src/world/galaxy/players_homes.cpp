/*
 * Writes a home as one line of three tab-separated fields and reads such lines back in their
 * order, keeping those whose two numbers parse and whose system is an index into the galaxy.
 */
#include "world/galaxy/players_homes.h"

#include "store/text.h"

std::string PlayersHome::line() const {
  return std::to_string(system) + '\t' + std::to_string(species) + '\t' + std::string(world) + '\n';
}

std::vector<PlayersHome> readHomes(std::string_view text, const Galaxy& galaxy) {
  std::vector<PlayersHome> homes;
  for (const std::string_view line : splitText(text, "\n")) {
    const auto fields = splitText(line, "\t", 3);
    int32_t system, species;
    if (fields.size() == 3 && readInt(fields[0], system) && readInt(fields[1], species) && system >= 0 &&
        system < int(galaxy.systems.size()))
      homes.push_back({system, species, fields[2]});
  }
  return homes;
}
