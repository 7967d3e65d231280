/*
 * Joins the rows of six branches into one table ordered by id, finds the upgrade families by their
 * names and publishes both as the constants of TechTree. All of this happens during the build, so
 * nothing is computed when the program starts. The rest of the code is assertions over the same
 * tables: they tie ids, names, texts, prices and prerequisites together and stop the build when a
 * row breaks a rule. A deliberate change of balance therefore often needs the expected counts and
 * limits below changed with it.
 */
#include <algorithm>
#include <array>
#include <cstddef>
#include <span>
#include <string_view>

#include "civ/model/tech.h"

namespace {

constexpr Tech SPACECRAFT[] = {
#include "civ/model/techs/spacecraft.inc"
};
constexpr Tech STATIONS[] = {
#include "civ/model/techs/stations.inc"
};
constexpr Tech ORBITERS[] = {
#include "civ/model/techs/orbiters.inc"
};
constexpr Tech INDUSTRY[] = {
#include "civ/model/techs/industry.inc"
};
constexpr Tech BIOLOGY[] = {
#include "civ/model/techs/biology.inc"
};
constexpr Tech RESEARCH[] = {
#include "civ/model/techs/research.inc"
};

// The position here becomes Tech::branch and must agree with the order of CivRules::BRANCH_NAMES.
constexpr std::span<const Tech> ROWS[Tech::BRANCHES] = {SPACECRAFT, STATIONS, ORBITERS,
                                                        INDUSTRY,   BIOLOGY,  RESEARCH};

consteval std::array<Tech, Tech::COUNT> mergeBranches() {
  std::array<Tech, Tech::COUNT> techs{};
  for (int branch = 0; branch < Tech::BRANCHES; branch++) {
    for (const Tech& row : ROWS[branch]) {
      // An id outside the table makes at() throw, which during the build is a compile error. A
      // later row with the same id would replace the earlier one, and an id without a row keeps an
      // empty entry.
      techs.at(row.id) = row;
      // Set after the copy, which brings the row's default branch of 0 with it.
      techs[row.id].branch = branch;
    }
  }
  return techs;
}

struct Families {
  std::array<int, Tech::COUNT> of{};
  std::array<std::array<int, 3>, Tech::FAMILIES> ranks{};
  std::array<std::string_view, Tech::FAMILIES> name{};
};

// Numbers the families in the order in which their first member appears by id, so a new family
// among the low ids shifts the numbers of those behind it.
consteval Families findFamilies(const std::array<Tech, Tech::COUNT>& techs) {
  Families found;
  found.of.fill(-1);
  size_t count = 0;
  for (const Tech& tech : techs) {
    // Without a blank rfind gives npos, and npos + 1 wraps to 0, so the whole one-word name is
    // compared and found to be no numeral.
    const size_t blank = tech.name.rfind(' ');
    const std::string_view numeral = tech.name.substr(blank + 1);
    if (numeral != "I" && numeral != "II" && numeral != "III") continue;

    const std::string_view base = tech.name.substr(0, blank);
    size_t family = 0;
    while (family < count && found.name[family] != base) family++;
    // Families beyond Tech::FAMILIES make at() throw and so fail the build. Too few fail as well,
    // since isFamily rejects the unused entries.
    if (family == count) found.name.at(count++) = base;
    // The length of the numeral is the level: "II" has two letters and goes to index 1.
    found.ranks[family][numeral.size() - 1] = tech.id;
    found.of[tech.id] = int(family);
  }
  return found;
}

constexpr std::array<Tech, Tech::COUNT> ALL = mergeBranches();
constexpr Families FOUND = findFamilies(ALL);

}  // namespace

// constinit guarantees that the table is ready before any code runs, so constructors of globals
// elsewhere can read it.
constinit const std::array<Tech, Tech::COUNT> TechTree::TECHS = ALL;
constinit const std::array<int, Tech::COUNT> TechTree::FAM_OF = FOUND.of;
constinit const std::array<std::array<int, 3>, Tech::FAMILIES> TechTree::FAM_RANKS = FOUND.ranks;
constinit const std::array<std::string_view, Tech::FAMILIES> TechTree::FAM_NAME = FOUND.name;

// From here on the build checks the tree. The compiler's note on a failed assertion gives the index of the
// row that broke the rule: "the comparison reduces to (77 == -1)".
namespace {

template <typename Rule, typename List>
consteval int firstToBreak(Rule keeps, const List& list) {
  for (size_t i = 0; i < std::size(list); i++) {
    if (!keeps(list[i])) return int(i);
  }
  return -1;
}

constexpr bool near(double a, double b, double slack = 1e-9) { return a - b < slack && b - a < slack; }

// Compares addresses, so a row must lie exactly where its id points. An entry 77 that no row
// filled has id 0 and is reported as 77.
constexpr bool idIsIndex(const Tech& t) { return &t == &ALL[t.id]; }
static_assert(firstToBreak(idIsIndex, ALL) == -1);

// The merge would work in any order; this keeps the branch lists readable. Here the reported index
// is a branch, not a technology.
constexpr bool inIdOrder(std::span<const Tech> rows) { return std::ranges::is_sorted(rows, {}, &Tech::id); }
static_assert(firstToBreak(inIdOrder, ROWS) == -1);

constexpr bool nameIsUnique(const Tech& t) { return std::ranges::count(ALL, t.name, &Tech::name) == 1; }
static_assert(firstToBreak(nameIsUnique, ALL) == -1);

// JUMP_DRIVE spells "Jump Drive".
constexpr bool spells(std::string_view constant, std::string_view name) {
  // Letters are raised and blanks and hyphens become underscores; any other sign in the name stays
  // and has to match as it is.
  return std::ranges::equal(constant, name, {}, {}, [](char c) {
    return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c == ' ' || c == '-' ? '_' : c;
  });
}
// The same list that makes the enumerators of Tech::Id is read again with another meaning of TECH,
// so a constant whose id points to a differently named row fails the build.
#define TECH(id, NAME) static_assert(spells(#NAME, ALL[id].name));
#include "civ/model/techs/names.inc"
#undef TECH

// Prerequisites may come from the same tier but not from a later one, and none may be named twice.
// The bounds are tested first because p then indexes ALL.
constexpr bool prereqsAreSound(const Tech& t) {
  return std::ranges::all_of(t.prereqs, [&](int p) {
    return p >= 0 && p < Tech::COUNT && ALL[p].tier <= t.tier && std::ranges::count(t.prereqs, p) == 1;
  });
}
static_assert(firstToBreak(prereqsAreSound, ALL) == -1);

consteval int countWithPrereqs(int number) {
  return int(std::ranges::count(ALL, number, [](const Tech& t) { return t.prereqs.count; }));
}
// These add up to 426 of the 427 technologies, which leaves one with more than two prerequisites.
static_assert(countWithPrereqs(0) == 33 && countWithPrereqs(1) == 356 && countWithPrereqs(2) == 37);

// Rounds of research that take the whole tree when each does all that is open.
consteval int researchRounds() {
  std::array<bool, Tech::COUNT> known{};
  for (int round = 1;; round++) {
    // The round judges by what was known at its start. Reading known directly would let a chain
    // complete within one round whenever its ids happen to rise.
    const auto before = known;
    for (const Tech& t : ALL) known[t.id] = std::ranges::all_of(t.prereqs, [&](int p) { return before[p]; });
    if (std::ranges::count(known, true) == Tech::COUNT) return round;
    // A round without progress means that some technologies wait for each other in a circle.
    if (known == before) return -1;
  }
}
static_assert(researchRounds() == 8);

constexpr bool isDigit(char c) { return c >= '0' && c <= '9'; }

// Reads the first number in a text, as a share if a percent sign follows: "+2.5%" gives 2, then
// 0.5 more, then 2.5 / 100 = 0.025. A text without digits ends in a read out of bounds, which the
// compiler refuses in a constant.
constexpr double firstNumber(std::string_view text) {
  size_t i = text.find_first_of("0123456789");
  double value = 0;
  for (; isDigit(text[i]); i++) value = 10 * value + (text[i] - '0');
  if (text[i] == '.') {
    double unit = 0.1;
    for (i++; isDigit(text[i]); i++, unit /= 10) value += unit * (text[i] - '0');
  }
  return text[i] == '%' ? value / 100 : value;
}

// The effect's amount must be the first number in the description, so another figure mentioned
// before it fails the build. A technology without an effect must carry the amount 0.
constexpr bool textTellsEffect(const Tech& t) {
  return t.effect == FX_NONE ? t.effectValue == 0 : near(firstNumber(t.desc), t.effectValue);
}
static_assert(firstToBreak(textTellsEffect, ALL) == -1);

// clang-format off
struct EffectRange { Bonus effect; int techs; double least, most; };
// Each effect except FX_NONE has a row. The counts add up to 363, so the other 64 technologies
// have no effect of this kind.
constexpr EffectRange EFFECT_RANGES[] = {
    {FX_CREDITS,           18, 0.03, 0.3},
    {FX_FOOD,              33, 0.04, 0.3},
    {FX_STRUCTURALS,       24, 0.04, 0.25},
    {FX_VOLATILES,         16, 0.04, 0.1},
    {FX_EXOTICS,           16, 0.04, 0.4},
    {FX_SCIENCE,           23, 0.03, 0.5},
    {FX_POP_CAP,           27, 0.02, 0.3},
    {FX_POP_GROWTH,        27, 0.03, 0.5},
    {FX_UPKEEP,            27, 0.02, 0.2},
    {FX_LAUNCH_VOLATILES,  16, 0.03, 0.25},
    {FX_CRAFT_DV,          21, 0.3,  3},
    {FX_LAUNCH_DV,         16, 0.3,  5},
    {FX_BUILD_STRUCTURALS, 12, 0.03, 0.2},
    {FX_SCIENCE_PER_DAY,   26, 1,    8},
    {FX_CREDITS_PER_DAY,    4, 2,    8},
    {FX_MINE_LEVELS,        1, 1,    1},
    {FX_FARM_LEVELS,        1, 1,    1},
    {FX_LAB_SCIENCE,        9, 0.05, 0.3},
    {FX_MARKET_PRICE,       7, 0.02, 0.05},
    {FX_DYSON_OUTPUT,       5, 0.15, 1},
    {FX_RESEARCH_SPEED,    24, 0.03, 0.4},
    {FX_RESEARCH_SLOTS,     3, 1,    1},
    {FX_RESEARCH_COST,      7, 0.02, 0.1},
};

struct PriceRange { int branch, tier, techs; double leastCost, mostCost, leastExo, mostExo; };
// The counts add up to all 427 technologies, so a branch and tier without a row here has none.
// Exotics are first asked for in tier 3.
constexpr PriceRange PRICE_RANGES[] = {
    {0, 0,  1,    0,     0,   0,    0},
    {0, 1, 15,   45,   100,   0,    0},
    {0, 2, 25,  220,   480,   0,    0},
    {0, 3, 23,  900,  2400,  15,   90},
    {0, 4, 12, 5500, 12320, 250,  560},
    {1, 0,  1,    0,     0,   0,    0},
    {1, 1, 14,   55,   100,   0,    0},
    {1, 2, 27,  260,  2600,   0,    0},
    {1, 3, 23, 1000,  5200,  20,  150},
    {1, 4, 14, 7000, 60000, 300, 4000},
    {2, 1, 13,   30,   100,   0,    0},
    {2, 2, 22,  180,   470,   0,    0},
    {2, 3, 22,  800,  2600,  20,   60},
    {2, 4, 12, 7000, 12320, 300,  560},
    {3, 1, 15,   50,   150,   0,    0},
    {3, 2, 24,  260,   700,   0,    0},
    {3, 3, 23,  900,  2400,  20,   45},
    {3, 4, 13, 7500, 11990, 300,  545},
    {4, 1, 16,   40,   200,   0,    0},
    {4, 2, 23,  220,   750,   0,    0},
    {4, 3, 21,  750,  2015,  20,   45},
    {4, 4, 11, 7000, 11990, 300,  545},
    {5, 0,  1,    0,     0,   0,    0},
    {5, 1, 11,   40,   100,   0,    0},
    {5, 2, 18,  360,   720,   0,    0},
    {5, 3, 16, 1530,  3000,  25,   60},
    {5, 4, 11, 9680, 15000, 200,  650},
};
// clang-format on

// Whether this many technologies are chosen and their amounts reach from least to most.
template <typename Chosen>
constexpr bool reach(Chosen chosen, double Tech::*amount, int techs, double least, double most) {
  int found = 0;
  double lowest = 1e9, highest = 0;
  for (const Tech& t : ALL) {
    if (!chosen(t)) continue;
    found++;
    lowest = std::min(lowest, t.*amount);
    highest = std::max(highest, t.*amount);
  }
  // Both limits must be met exactly, not just kept. Plain comparison works because the amounts are
  // only copied, never calculated.
  return found == techs && lowest == least && highest == most;
}

constexpr bool effectIsInRange(const EffectRange& r) {
  const auto chosen = [&](const Tech& t) { return t.effect == r.effect; };
  return reach(chosen, &Tech::effectValue, r.techs, r.least, r.most);
}
static_assert(firstToBreak(effectIsInRange, EFFECT_RANGES) == -1);

constexpr bool priceIsInRange(const PriceRange& r) {
  const auto chosen = [&](const Tech& t) { return t.branch == r.branch && t.tier == r.tier; };
  return reach(chosen, &Tech::cost, r.techs, r.leastCost, r.mostCost) &&
         reach(chosen, &Tech::exoCost, r.techs, r.leastExo, r.mostExo);
}
static_assert(firstToBreak(priceIsInRange, PRICE_RANGES) == -1);

// What Civ::mods and Civ::keeps reach once the whole tree is researched.
consteval double sumOf(Bonus effect) {
  double sum = 0;
  for (const Tech& t : ALL) sum += t.effect == effect ? t.effectValue : 0;
  return sum;
}
// Savings multiply instead of adding up: 0.1 and 0.2 leave 0.9 * 0.8 = 0.72 of the quantity, not
// 0.7.
consteval double productOf(Bonus effect) {
  double product = 1;
  for (const Tech& t : ALL) product *= t.effect == effect ? 1 - t.effectValue : 1;
  return product;
}
static_assert(near(sumOf(FX_FOOD), 2.57));
static_assert(near(sumOf(FX_CRAFT_DV), 15.6));
static_assert(near(sumOf(FX_SCIENCE_PER_DAY), 48.5));
static_assert(near(sumOf(FX_RESEARCH_SLOTS), 3));
// The expected products are rounded to three decimals, hence the wider slack of half a thousandth.
static_assert(near(productOf(FX_UPKEEP), 0.277, 5e-4));
static_assert(near(productOf(FX_LAUNCH_VOLATILES), 0.177, 5e-4));
static_assert(near(productOf(FX_BUILD_STRUCTURALS), 0.382, 5e-4));
static_assert(near(productOf(FX_RESEARCH_COST), 0.682, 5e-4));

// Three levels with successive ids in successive tiers, each open after the one before, whose amounts stand
// as 1 : 1.5 : 2.
constexpr bool isFamily(const std::array<int, 3>& ranks) {
  const Tech& first = ALL[ranks[0]];
  for (int level = 0; level < 3; level++) {
    const Tech& t = ALL[ranks[level]];
    // A missing level II leaves id 0 in its place, which can't follow the first id, so an
    // incomplete family fails here.
    if (t.id != first.id + level || t.tier != first.tier + level) return false;
    if (t.branch != first.branch || t.effect != first.effect) return false;
    // A first level of 0.1 asks for 0.15 and 0.2 after it.
    if (!near(t.effectValue, first.effectValue * (1 + 0.5 * level))) return false;
    if (level > 0 && !std::ranges::equal(t.prereqs, std::array{t.id - 1})) return false;
  }
  return true;
}
static_assert(firstToBreak(isFamily, FOUND.ranks) == -1);

}  // namespace
