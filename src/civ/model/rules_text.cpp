/*
 * Chooses the words a player reads according to species, writes costs as text and recognises old
 * saves by their header. Descriptions go through say, which swaps food words for energy words when
 * the species is robotic and walks the text word by word in one pass. Where nothing changes it
 * hands back the caller's own text; otherwise the result is a view into a string the caller
 * supplies, which must outlive it. The cost functions build lists that stay empty when nothing is
 * to be paid, and fullCostText relies on that.
 */
#include <algorithm>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "civ/model/rules.h"
#include "store/text.h"

using std::string_view;

// clang-format off
namespace {

// Robots run on energy. A phrase stands before its words.
struct Rewording { string_view common, robotic; };
// The first matching row wins. Matching heeds case and takes whole words, so capitals and plurals
// need rows of their own, and a form without a row stays as it is. No common text may be empty,
// since its first letter is read unchecked.
constexpr Rewording ROBOT_WORDS[] = {
    {"FAMINE",           "BLACKOUT"},
    {"Famine",           "Blackout"},
    {"famine",           "blackout"},
    {"STARVING",         "POWERING DOWN"},
    {"Starving",         "Powering down"},
    {"starving",         "powering down"},
    {"Hydroponic farms", "Power plants"},
    {"Hydroponic farm",  "Power plant"},
    {"hydroponic farm",  "power plant"},
    {"farmers",          "plant crews"},
    {"Farms",            "Power plants"},
    {"farms",            "power plants"},
    {"Farmland",         "Power grid"},
    {"farmland",         "the power grid"},
    {"Farm",             "Power plant"},
    {"farm",             "power plant"},
    {"Food",             "Energy"},
    {"food",             "energy"},
    {"harvests",         "outputs"},
    {"harvest",          "output"},
    {"fed",              "powered"},
    {"eat",              "draw"},
    {"hungry",           "underpowered"},
};

// What a species calls a common technology; without a description it reads the common one.
struct TechWords { int tech; string_view name, desc; };
constexpr TechWords AQUATIC_TECHS[] = {
    {Tech::HYDROPONICS,       "Kelp Farming",       "+25% food. Kelp farms on any settlement"},
    {Tech::HABITAT_DOMES,     "Hydrodomes",         "Settle rocky, desert, ice, lava and toxic worlds in sealed water domes"},
    {Tech::CROP_GENETICS,     "Reef Breeding",      ""},
    {Tech::VERTICAL_FARMS,    "Stacked Kelp Beds",  ""},
};
// These descriptions pass through the rewording too, so a word from ROBOT_WORDS written here would
// also be replaced.
constexpr TechWords ROBOTIC_TECHS[] = {
    {Tech::HYDROPONICS,       "Compact Reactors",   "+25% energy. Power plants on any settlement"},
    {Tech::HABITAT_DOMES,     "Cold-Weld Habitats", "Worlds without life hold 25% more units. Frames sealed for vacuum, acid and frost"},
    {Tech::CROP_GENETICS,     "Grid Optimisation",  "Power plants +30%, bio-world plants upgrade one level higher"},
    {Tech::VERTICAL_FARMS,    "Stacked Reactors",   ""},
    {Tech::ADVANCED_MEDICINE, "Assembly Lines",     "New units are built 50% faster"},
    {Tech::GENE_ADAPTATION,   "Self-Redesign",      "Units are built twice as fast, and worlds hold 25% more"},
    {Tech::AQUACULTURE,       "Aquaculture",        "+15% energy. Turbines in every current"},
    {Tech::SYNTHETIC_FOOD,    "Low-Power Cores",    "Settlements draw 30% less energy"},
    {Tech::CRYO_SLEEP,        "Dormant Transit",    ""},
};

// By Materials::Key.
constexpr string_view MATERIALS[] = {"iron", "titan", "silic", "rare", "water", "he3"};

}  // namespace
// clang-format on

static constexpr bool isWordChar(char c) {
  // Tests plain ASCII only. The bytes of a sign such as ★ count as gaps between words, and the
  // scan steps over them unharmed.
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

// Where the next word begins, after the one that begins at this place.
static constexpr size_t nextWord(string_view text, size_t at) {
  while (at < text.size() && isWordChar(text[at])) at++;
  while (at < text.size() && !isWordChar(text[at])) at++;
  return at;
}

// The row whose words the text begins with, or null.
static constexpr const Rewording* rewordingOf(string_view text) {
  for (const Rewording& row : ROBOT_WORDS) {
    // Comparing first letters rejects most rows cheaply. The text must not be empty; the loops
    // that call this stop before its end.
    if (row.common[0] != text[0] || !text.starts_with(row.common)) continue;
    // The match must end at a word's end, or "fed" would be replaced inside "federal" and "eat"
    // inside "eaten".
    if (text.size() == row.common.size() || !isWordChar(text[row.common.size()])) return &row;
  }
  return nullptr;
}

// No replacement holds words to replace, so one pass is enough.
static_assert(std::ranges::none_of(ROBOT_WORDS, [](const Rewording& row) {
  for (size_t at = 0; at < row.robotic.size(); at = nextWord(row.robotic, at)) {
    if (rewordingOf(row.robotic.substr(at))) return true;
  }
  return false;
}));

// The text must not be a view into reworded, which is cleared before the text is read.
string_view CivRules::say(int species, string_view text, std::string& reworded) {
  if (species != ROBOTIC) return text;
  reworded.clear();
  size_t done = 0;  // up to here the text is in reworded
  for (size_t at = 0; at < text.size(); at = nextWord(text, at)) {
    const Rewording* row = rewordingOf(text.substr(at));
    if (!row) continue;
    reworded.append(text, done, at - done).append(row->robotic);
    // Both move behind the replaced words. In "Farms need food" the first match sets them to 5;
    // the next, at 11, copies " need " and adds "energy", giving "Power plants need energy".
    at = done = at + row->common.size();
  }
  // Any match moves done past 0, so 0 means nothing was replaced and no copy is needed. Otherwise
  // the rest after the last match is still to be added.
  return done == 0 ? text : reworded.append(text, done);
}

// Terrestrials match neither test and search an empty list, so they get null and with it the
// common words.
static const TechWords* wordsFor(int species, const Tech& tech) {
  std::span<const TechWords> list;
  if (species <= AQUATIC) list = AQUATIC_TECHS;
  if (species >= ROBOTIC) list = ROBOTIC_TECHS;
  const auto words = std::ranges::find(list, tech.id, &TechWords::tech);
  return words == list.end() ? nullptr : &*words;
}

// Unlike descriptions, names are not reworded: a robotic name that should differ needs a row in
// ROBOTIC_TECHS.
string_view CivRules::techName(int species, const Tech& tech) {
  const TechWords* own = wordsFor(species, tech);
  return own ? own->name : tech.name;
}

string_view CivRules::techDesc(int species, const Tech& tech, std::string& reworded) {
  const TechWords* own = wordsFor(species, tech);
  return say(species, own && !own->desc.empty() ? own->desc : tech.desc, reworded);
}

const CivRules::Texts<6>& CivRules::resNames(int species) {
  return species == ROBOTIC ? ROBOT_RES_NAMES : RES_NAMES;
}

const CivRules::Texts<6>& CivRules::resShort(int species) {
  return species == ROBOTIC ? ROBOT_RES_SHORT : RES_SHORT;
}

uint32_t CivRules::resColor(int species, int resource) {
  return species == ROBOTIC && resource == FOOD ? 0xFFC6FF4D : RES_COLORS[resource];
}

static std::string lowerCase(string_view text) {
  std::string lower(text);
  for (char& c : lower) c += c >= 'A' && c <= 'Z' ? 'a' - 'A' : 0;
  return lower;
}

static void addAmount(std::string& text, const std::string& amount, string_view name) {
  if (!text.empty()) text += "  ";
  text.append(amount).append(" ").append(name);
}

std::string CivRules::costText(const Cost& cost, double fuel) {
  std::string text;
  for (int resource = CREDITS; resource <= EXOTICS; resource++) {
    // Fuel is merged into the volatiles, so the player sees one sum instead of two entries for the
    // same resource.
    const double amount = cost[resource] + (resource == VOLATILES ? fuel : 0);
    if (amount > 0) addAmount(text, fmt(amount), lowerCase(RES_SHORT[resource]));
  }
  return text;
}

std::string CivRules::matsText(const Mats& mats) {
  std::string text;
  // The material number indexes MATERIALS, so both must keep the same order.
  for (int material = IRON; material <= HELIUM_3; material++) {
    const double amount = mats[material];
    if (amount > 0)
      addAmount(text, amount < 1000 ? fixed(halfUp(amount), 0) : fmt(amount), MATERIALS[material]);
  }
  return text;
}

std::string CivRules::fullCostText(const Cost& cost, const Mats& mats, double fuel) {
  const std::string resources = costText(cost, fuel), materials = matsText(mats);
  const bool both = !resources.empty() && !materials.empty();
  return resources + (both ? "  ·  " : "") + materials;
}

// A limit belongs to the name further from neutral: 15 is Friendly and 40 Warm, but -15 is already
// Wary and -40 Hostile.
string_view CivRules::moodName(double score) {
  if (score >= 40) return "Warm";
  if (score >= 15) return "Friendly";
  if (score > -15) return "Neutral";
  if (score > -40) return "Wary";
  return "Hostile";
}

// For these versions only the header is exchanged and the rest is kept byte for byte. A save with
// another header comes back unchanged.
std::string CivRules::direct(std::string save) {
  for (string_view header : {"civ23\n", "civ24\n"}) {
    if (save.starts_with(header)) save.replace(0, header.size(), SAVE_HEADER);
  }
  return save;
}

// The line break in the comparison makes the number match as a whole. Versions 23 and 24 give -1
// here because direct handles them, and so does any header not in the list.
int CivRules::upgradeVersion(string_view save) {
  for (int version : {9, 14, 15, 16, 17, 18, 19, 20, 21, 22}) {
    if (save.starts_with("civ" + std::to_string(version) + "\n")) return version;
  }
  return -1;
}
