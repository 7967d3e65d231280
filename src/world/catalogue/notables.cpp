/*
 * Defines the catalogue of notable systems and sites and the table of unique worlds, with a few
 * lookups by position. The catalogue's rows come from two included lists, systems before sites, so
 * the position of a row is its identity and the order has to stay put. uniqueIndex turns a
 * unique's key into its place in the table, while brownSite and cloudSite sort sites by number
 * alone and read neither table.
 */
#include "world/catalogue/notables.h"

#include <algorithm>
#include <stdexcept>

#include "world/catalogue/tags.h"

namespace Notables {

// One entry a line, in the order that galaxies refer to. Names and descriptions may change; specs shape saved
// galaxies and may not.
const std::array<Entry, SYSTEMS + SITES> CATALOGUE{{
// Systems come first.
// clang-format off
#include "world/catalogue/systems.inc"
#include "world/catalogue/sites.inc"
    // clang-format on
}};

// Each row holds a key, a display name, a tag and a colour. Keys have to stay distinct, because
// the lookup stops at the first match. A row put in the middle raises the index of each one after
// it, while one added at the end leaves them alone; either way the length of 62 must follow, here
// and in the declaration.
const std::array<Unique, 62> UNIQUE{{
    {"IRON", "Iron-heart world", Tag::ORE_VEINED, 0xFF8D9DB4},
    {"OPAL", "Opal ocean", Tag::HARBOUR, 0xFF66E0D0},
    {"EMBER", "Ember forge", Tag::NURSERY, 0xFFFF7A3C},
    {"AMBER", "Amber-sky giant", Tag::GLASS, 0xFFE8A85A},
    {"SAPPH", "Sapphire giant", Tag::GLASS, 0xFF4F7DFF},
    {"TEMPLE", "Sky-temple moon", Tag::RUINS, 0xFFD9C79A},
    {"ORCH", "Orchard world", Tag::GARDEN, 0},
    {"ARCH", "Archipelago world", Tag::TIDAL, 0},
    {"CRYS", "Crystal-spire world", Tag::DIAMOND, 0xFFC8F0FF},
    {"DEPOT", "Frozen fuel world", Tag::GLACIER, 0xFFBFE6FF},
    {"PARA", "Paradise world", Tag::EDEN, 0},
    {"LENS", "Lensed world", Tag::TIME_BENT, 0},
    {"ANTI", "Antimatter vents", Tag::STRANGE, 0xFFB46BFF},
    {"SING", "Singing moon", Tag::STARGAZER, 0xFFE6F0FF},
    {"PLAT", "Platinum moon", Tag::ORE_VEINED, 0xFFE0E4EA},
    {"WIND", "Trade-wind world", Tag::HARBOUR, 0},
    {"HIVE", "Hive world", Tag::MEADOW, 0},
    {"TWIN", "Captured twin", Tag::TWIN, 0},
    {"CLEAR", "Clear-sky world", Tag::STARGAZER, 0},
    {"ARK", "Derelict ark", Tag::RUINS, 0xFFB0A890},
    {"GLOW", "Glowing sea", Tag::TIDAL, 0xFF3FD9B8},
    {"HE3", "Helium-3 moon", Tag::GLACIER, 0xFFDDEFFF},
    {"VAULT", "Seed-vault world", Tag::RUINS, 0},
    {"RAIN", "Iron-rain world", Tag::SWARM_MOON, 0xFF9C7A5C},
    {"MIRR", "Mirror world", Tag::STARGAZER, 0xFFDCE3EA},
    {"CORAL", "Coral world", Tag::TIDAL, 0xFFFF8F7A},
    {"MAGMA", "Magma ocean", Tag::NURSERY, 0xFFFF5A1F},
    {"SPORE", "Spore world", Tag::MEADOW, 0xFFB6D66A},
    {"OBSID", "Obsidian world", Tag::DIAMOND, 0xFF3A3346},
    {"GEYSER", "Geyser moon", Tag::GLACIER, 0xFFE8F6FF},
    {"STORM", "Storm giant", Tag::GLASS, 0xFFB48CFF},
    {"PEARL", "Pearl moon", Tag::HARBOUR, 0xFFF2ECE0},
    {"CANYON", "Canyon world", Tag::ORE_VEINED, 0xFFC9774A},
    {"FOREST", "Ancient forest", Tag::GARDEN, 0xFF2F8F4E},
    {"MONO", "Monolith moon", Tag::RUINS, 0xFF26262E},
    {"BEACON", "Beacon world", Tag::RUINS, 0},
    {"DARK", "Dark-matter moon", Tag::STRANGE, 0xFF4A3A7A},
    {"SALT", "Salt-flat world", Tag::SWARM_MOON, 0xFFF0EBDD},
    {"TERRACE", "Terraced world", Tag::EDEN, 0},
    {"AURORA", "Aurora world", Tag::STARGAZER, 0xFF8FFFD0},
    {"CHRONO", "Chrono world", Tag::TIME_BENT, 0xFFB0C4FF},
    {"SILK", "Silk-cloud giant", Tag::GLASS, 0xFFF5D7E8},
    {"BLOOM", "Bloom sea", Tag::TIDAL, 0xFF4FE0A0},
    {"IRONM", "Iron moon", Tag::ORE_VEINED, 0xFF9AA3AE},
    {"VOLC", "Volcano-chain world", Tag::NURSERY, 0xFFE0552A},
    {"JADE", "Jade world", Tag::HARBOUR, 0xFF5FBF8A},
    {"MIST", "Mist-forest world", Tag::GARDEN, 0xFF7FB89A},
    {"ICEC", "Ice-cathedral moon", Tag::STARGAZER, 0xFFCFE8FF},
    {"RUBY", "Ruby world", Tag::DIAMOND, 0xFFD0304A},
    {"DUNE", "Spice-dune world", Tag::SWARM_MOON, 0xFFE0B060},
    {"KELP", "Kelp ocean", Tag::TIDAL, 0xFF2F9F6A},
    {"COPPER", "Copper world", Tag::ORE_VEINED, 0xFFC87533},
    {"NEXUS", "Signal-nexus moon", Tag::RUINS, 0xFF8AA0C0},
    {"HALO", "Haloed world", Tag::TIME_BENT, 0xFFE8D8FF},
    {"VOID", "Void-crystal moon", Tag::STRANGE, 0xFF6A4AA8},
    {"CREST", "Wave-crest giant", Tag::GLASS, 0xFF5FA8E8},
    {"PRAIRIE", "Endless prairie", Tag::MEADOW, 0xFFC8C070},
    {"SPRING", "Hot-spring moon", Tag::GLACIER, 0xFFB8E0F0},
    {"VALE", "Hidden-vale world", Tag::EDEN, 0},
    {"HULK", "Derelict hulk", Tag::RUINS, 0xFF8E8A80},
    {"STATION", "Abandoned station world", Tag::STARGAZER, 0xFFA0A8B8},
    {"GATE", "Ringgate moon", Tag::RUINS, 0xFF9A9AA8},
}};

// Compares whole keys and minds the case: "IRON" gives 0 and "IRONM" gives 43.
int uniqueIndex(std::string_view key) {
  const auto row = std::ranges::find(UNIQUE, key, &Unique::key);
  // An unknown key throws instead of returning a marker, so callers get a valid index or none at
  // all, and a misspelt key shows itself at once with its text in the message.
  if (row == UNIQUE.end()) throw std::invalid_argument("unknown unique " + std::string(key));
  return int(row - UNIQUE.begin());
}

// True for 32 site numbers: 0, 1 and two runs of fifteen, both ends included, so 22 belongs and 23
// does not. Nothing ties these bounds to the catalogue, so whoever renumbers sites has to adjust
// them by hand.
bool brownSite(int site) {
  return site == 0 || site == 1 || (site >= 8 && site <= 22) || (site >= 143 && site <= 157);
}

// Works by fixed numbers in the same way, for site 4 and the fifteen from 53 to 67. None of them
// satisfies brownSite, so a site is at most one of the two.
bool cloudSite(int site) { return site == 4 || (site >= 53 && site <= 67); }

}  // namespace Notables
