/*
 * Turns the number of a special system into its name and description. Both public lookups go
 * through specialTexts, which answers numbers below 16 from the table here and higher ones from
 * Notables::CATALOGUE, shifted by 16. Nothing is cached or changed on the way.
 */
#include "world/catalogue/specials.h"

#include <array>
#include <utility>

#include "world/catalogue/notables.h"

namespace {

struct Special {
  std::string_view name, description;
};
// A row's position is the number of its system, so swapping or inserting rows would rename systems
// already numbered. The size is also the offset of the catalogue: a change here must be matched in
// SPECIALS_COUNT and Galaxy::FIRST_NOTABLE, which spell out the 16.
constexpr std::array<Special, 16> SPECIALS{{
    {"Black Hole Waltz",
     "A sun-like star orbits a black hole. Time runs strangely on its living world: each settlement there "
     "speeds up all research by 30%"},
    {"Stellar Nursery",
     "A newborn star in a disk of planetesimals. The crust is fresh and rich: mines in this system produce "
     "twice as much"},
    {"Carbon Star",
     "A carbon-rich star with a diamond world. Mines there sell gems for credits, but nobody can live on it"},
    {"Eden Pair", "Two living worlds share one star. Both are lush: +50% population cap and extra fertility"},
    {"Precursor Ruins",
     "A world covered in the ruins of a vanished species. The first colony or mine there uncovers a hoard of "
     "science and exotics, then keeps yielding science"},
    {"Pulsar Forge",
     "A spinning pulsar has forged a world of strange matter. Its mines yield exotics even without the tech, "
     "but its radiation forbids settlement"},
    {"Moon Swarm",
     "A giant with a swarm of moons. Mining its moons yields 50% more structurals and double volatiles"},
    {"Twin Worlds",
     "A double planet: two worlds orbit each other. Settled twins earn 30% more credits and the smaller one "
     "has a full population cap"},
    {"Dorod Irodi",
     "An ancient Dyson swarm still circles this star. Dyson collectors built here produce double"},
    {"Glass Giant",
     "A gas giant of silicate glass clouds. Gas harvesters around it collect exotics three times as fast"},
    {"Sol", "The cradle of humanity. Earth gives +50% population cap and +25% research speed when settled"},
    {"Red Halo",
     "A red dwarf circles a small black hole, its living world huddled close to the dim star. Time runs "
     "strangely there: each settlement speeds up all research by 30%"},
    {"Twin-Sun Waltz",
     "Two stars waltz around one black hole. The orange one warms a living world where time runs strangely: "
     "each settlement speeds up all research by 30%"},
    {"Blue Lantern",
     "A blue star blazes beside a heavy black hole. Its living world bathes in hard light and bent time: "
     "each settlement speeds up all research by 30%"},
    {"Horizon Garden",
     "Two sun-like stars circle a black hole, each with a living world. One bends time (+30% research per "
     "settlement), the other is lush (+50% population cap)"},
    {"Shrouded Sun",
     "An orange star skirts a black hole wrapped in a glowing accretion disk. Its living world feels time "
     "run slow: each settlement speeds up all research by 30%"},
}};

std::pair<std::string_view, std::string_view> specialTexts(int special) {
  // Number 16 becomes entry 0, the first notable system, and 316 becomes entry 300, the first
  // site. Numbers 0 to 15 come out negative, which marks them as rows of SPECIALS.
  const int entry = special - int(SPECIALS.size());
  // Negative numbers must be caught here: -1 gives entry -17, which the next line would take for a
  // row of SPECIALS and turn into a huge index. With 608 catalogue entries the last valid number
  // is 623; 624 gets two empty views.
  if (special < 0 || entry >= int(Notables::CATALOGUE.size())) return {};
  if (entry < 0) return {SPECIALS[size_t(special)].name, SPECIALS[size_t(special)].description};
  return {Notables::CATALOGUE[size_t(entry)].name, Notables::CATALOGUE[size_t(entry)].description};
}

}  // namespace

std::string_view specialName(int special) { return specialTexts(special).first; }
std::string_view specialDescription(int special) { return specialTexts(special).second; }
