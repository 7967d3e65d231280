/*
 * Plays the technology tree through with a greedy search over the rule tables and checks that a
 * species ends with its own techs and no others. Researcher keeps a species and a set of known
 * ids; researchNext takes the first tech in table order that isOpen accepts and sets its bit, so
 * the caller's loop ends when nothing more opens. The remaining tests compare entries of the age
 * and family tables with the tech list.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <bitset>

#include "civ/model/rules.h"

namespace {

// Researches whatever is open first, with its goals met and every price paid.
struct Researcher {
  int species;
  std::bitset<Tech::COUNT> known;

  int age() const {
    // Stops at the first gap: with the openers of ages 1 and 3 known but not that of 2, the age is
    // 1.
    int age = 0;
    while (age + 1 < Tech::TIERS && known[CivRules::AGE_TECH[age + 1]]) age++;
    return age;
  }

  bool ageIsReady(int age) const {
    const auto counts = [&](const Tech& t) {
      return t.tier == age - 1 && known[t.id] && !CivRules::isAge(t.id);
    };
    return std::ranges::count_if(CivRules::TECHS, counts) >= CivRules::AGE_TECHS[age];
  }

  bool isOpen(const Tech& t) const {
    if (known[t.id] || (t.species != EVERY_SPECIES && t.species != species)) return false;
    if (!std::ranges::all_of(t.prereqs, [&](int id) { return known[id]; })) return false;
    // An age tech has the tier it opens, so asking for age() >= tier would lock it for good. It
    // waits for enough techs of the tier below instead.
    return CivRules::isAge(t.id) ? ageIsReady(t.tier) : age() >= t.tier;
  }

  bool researchNext() {
    const auto next = std::ranges::find_if(CivRules::TECHS, [&](const Tech& t) { return isOpen(t); });
    if (next == CivRules::TECHS.end()) return false;
    known.set(next->id);
    return true;
  }
};

TEST(Techs, EverySpeciesResearchesItsWholeTreeAndNothingElse) {
  constexpr std::array<std::array<int, 3>, 3> OWN{{
      {Tech::DEEP_HABITATS, Tech::TIDAL_POWER, Tech::LIVING_SHIPS},
      {Tech::TERRACE_FARMING, Tech::MEGACITIES, Tech::CONTINENTAL_GRID},
      {Tech::SELF_REPLICATION, Tech::DISTRIBUTED_MIND, Tech::OVERCLOCKING},
  }};
  for (const int species : {AQUATIC, TERRESTRIAL, ROBOTIC}) {
    Researcher researcher{species, {}};
    while (researcher.researchNext()) {}

    std::bitset<Tech::COUNT> expected;
    expected.set();
    for (const int other : {AQUATIC, TERRESTRIAL, ROBOTIC}) {
      // Rows of OWN are picked by the species constant. For AQUATIC its own three bits stay set
      // and the six of the others are cleared.
      for (const int id : OWN[other]) expected[id] = other == species;
    }
    EXPECT_TRUE(researcher.known[Tech::ASCENSION_GATE]) << "species " << species;
    EXPECT_EQ(researcher.known, expected) << "species " << species;
  }
}

TEST(Techs, AnAgeIsNamedAfterTheTechnologyThatOpensIt) {
  for (int age = 1; age < Tech::TIERS; age++) {
    const Tech& opener = CivRules::TECHS[CivRules::AGE_TECH[age]];
    EXPECT_EQ(opener.name, CivRules::ERA_NAMES[age]);
    EXPECT_EQ(opener.tier, age);
  }
}

TEST(Techs, NameWithoutNumeralStaysOutsideTheFamilyOfThatName) {
  EXPECT_EQ(CivRules::FAM_NAME[10], CivRules::TECHS[Tech::RADIATION_HARDENING].name);
  EXPECT_EQ(CivRules::FAM_OF[Tech::RADIATION_HARDENING], -1);
  EXPECT_EQ(CivRules::FAM_RANKS[10], (std::array{147, 148, 149}));
}

}  // namespace
