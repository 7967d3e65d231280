// Prints the research tree by branch and age, to read its texts through after a change. A second line gives
// the Robotic wording where it differs.
#include <fmt/core.h>

#include <string>
#include <string_view>

#include "civ/model/rules.h"

static void print(const Tech& tech) {
  fmt::print("  {:3}  {}: {}\n", tech.id, tech.name, tech.desc);
  if (tech.species != EVERY_SPECIES && tech.species != ROBOTIC) return;

  std::string reworded;
  const std::string_view name = CivRules::techName(ROBOTIC, tech);
  const std::string_view desc = CivRules::techDesc(ROBOTIC, tech, reworded);
  if (name != tech.name || desc != tech.desc) fmt::print("       [{}: {}]\n", name, desc);
}

int main() {
  for (int branch = 0; branch < Tech::BRANCHES; branch++) {
    for (int age = 0; age < Tech::TIERS; age++) {
      fmt::print("\n{}, {}\n", CivRules::BRANCH_NAMES[branch], CivRules::ERA_NAMES[age]);
      for (const Tech& tech : CivRules::TECHS) {
        if (tech.branch == branch && tech.tier == age) print(tech);
      }
    }
  }
}
