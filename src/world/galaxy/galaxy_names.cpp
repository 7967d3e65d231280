/*
 * Builds names for stars and galaxies from random syllables, with the generator passed in as the
 * only source of chance. Both kinds start from the same stem of two or three syllables, to which a
 * star may add a suffix and a galaxy adds an ending. The same generator state gives the same name,
 * so the order of draws and of table entries matters. Nothing here prevents duplicates; the caller
 * compares names.
 */
#include <array>
#include <string>
#include <string_view>

#include "world/galaxy/galaxy_builder.h"

namespace {

constexpr std::array<std::string_view, 40> SYL{
    "ka",  "ze", "lo", "ri", "tha", "mun", "vor", "el",  "is",  "dra", "no",  "qua", "sil", "ter",
    "bo",  "xa", "ny", "or", "phe", "gan", "lu",  "ve",  "ast", "rin", "kep", "zor", "an",  "mi",
    "sol", "ty", "ce", "ul", "ar",  "go",  "ish", "pra", "den", "ves", "hal", "io"};
constexpr std::array<std::string_view, 9> NAME_END{"Galaxy", "Expanse", "Reach", "Cloud", "Spiral",
                                                   "Drift",  "Cluster", "Veil",  "Crown"};

}  // namespace

std::string GalaxyBuilder::syllables(Random& rng, int count) {
  std::string name;
  for (int i = 0; i < count; ++i) name += SYL[size_t(rng.nextInt(int(SYL.size())))];
  // Needs a count of at least 1, and works because the syllables are lower-case ASCII.
  name[0] = char(name[0] - 'a' + 'A');
  return name;
}

std::string GalaxyBuilder::nameStem(Random& rng) {
  const int extra = rng.nextInt(2);
  return syllables(rng, 2 + extra);
}

std::string GalaxyBuilder::starName(Random& rng) {
  std::string name = nameStem(rng);
  // Four in five names stay bare.
  if (rng.nextInt(5) != 0) return name;
  if (rng.nextBoolean()) return name + " Prime";
  return name + ' ' + char('A' + rng.nextInt(6));
}

GalaxyBuilder::Names GalaxyBuilder::takenNames() const {
  Names names;
  for (const Galaxy::StarSys& sys : galaxy.systems) names.insert(sys.name);
  return names;
}

std::string Galaxy::randomName(Random& rng) {
  const std::string stem = GalaxyBuilder::nameStem(rng);
  const std::string_view ending = NAME_END[size_t(rng.nextInt(int(NAME_END.size())))];
  const bool article = rng.nextInt(3) == 0;
  return (article ? "The " : "") + stem + ' ' + std::string(ending);
}

std::string Galaxy::roman(int number) {
  constexpr std::array NUMERALS{"I", "II", "III", "IV", "V", "VI", "VII", "VIII"};
  // Numbers outside 1 to 7 come out as VIII.
  return NUMERALS[number >= 1 && number <= 7 ? size_t(number - 1) : 7];
}
