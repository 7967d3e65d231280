// The goals that lead a player on, and the ages that they open.
#include "civ/rules/research/goals.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/routes.h"

// Ages count only in an unbroken row from the first: with the techs of ages 1 and 2 but not 3,
// this is 2. The limit of 4 also keeps the index inside the table.
int Civ::age() const {
  int age = 0;
  while (age < 4 && has(AGE_TECH[size_t(age) + 1])) ++age;
  return age;
}

// The tech that opens an age has a tier as well, but is left out, so it doesn't count towards the
// next age.
int Civ::techsInTier(int tier) const {
  return int(std::count_if(TECHS.begin(), TECHS.end(), [this, tier](const Tech& t) {
    return t.tier == tier && has(t.id) && !isAge(t.id);
  }));
}

// Needs an age of at least 1, as it counts techs of the tier before it.
bool Civ::ageReady(int age) const {
  const auto& goals = AGE_GOALS[size_t(age)];
  return std::all_of(goals.begin(), goals.end(), [this](Goal g) { return goalFlags[g]; }) &&
         techsInTier(age - 1) >= AGE_TECHS[size_t(age)];
}

// Puts the conditions of ageReady into words for the next age, so the two have to change together.
std::string Civ::pathBlockText() const {
  const int now = age();
  // The last age has no next one to look up in the tables below.
  if (has(Tech::ASCENSION_GATE) || now == 4) return {};
  const auto next = size_t(now) + 1;
  std::string needs;
  for (Goal g : AGE_GOALS[next])
    if (!goalFlags[g]) needs += (needs.empty() ? "" : ", ") + std::string(GOALS[g]);
  // If 5 techs are needed and 3 are known, this adds "2 more". A surplus gives a negative number
  // and adds nothing.
  if (const int more = AGE_TECHS[next] - techsInTier(now); more > 0)
    needs += (needs.empty() ? "" : ", and ") + std::to_string(more) + " more " +
             std::string(ERA_NAMES[size_t(now)]) + " tech" + (more == 1 ? "" : "s");
  return needs.empty() ? needs : "The " + std::string(ERA_NAMES[next]) + " needs: " + needs;
}

// The war goal is passed over in peace, so -1 can also mean that only this goal is still open.
int Civ::nextGoal() const {
  for (int g = 0; g < int(goalFlags.size()); ++g)
    if (!goalFlags[size_t(g)] && (g != GOAL_WAR_FRONT || Routes::atWar(*this))) return g;
  return -1;
}

// A goal is told once and stays done, even if its condition no longer holds. That lets checkGoals
// run after any change without repeating messages.
void Civ::goal(int goal) {
  bool& done = goalFlags[size_t(goal)];
  if (done) return;
  done = true;
  tell(Message::DONE, "Goal complete: " + std::string(GOALS[size_t(goal)]));
}

int Civ::goalsDone() const { return int(std::count(goalFlags.begin(), goalFlags.end(), true)); }

// A moon in use and a telescope on one; without moons, a mine elsewhere in the system.
bool Civ::homeMoonsReady() const {
  // A negative count means the moons haven't been counted yet; then neither way of meeting the
  // goal applies.
  if (homeMoons > 0) return homeMoonsUsed > 0 && homeMoonScopes > 0;
  return homeMoons == 0 && std::any_of(colonies.begin(), colonies.end(), [this](const Colony& c) {
           return c.sys == homeSys && c.world != homeWorld && c.mineLevel > 0;
         });
}

// Looks at the state as it is now, so callers make their changes first, as a landing does.
void Civ::checkGoals() {
  for (const CraftPtr& c : craft)
    if (c->placed && (c->kind == ORBITAL_STATION || c->kind == COLONY_STARSHIP || c->kind == STAR_BASE))
      goal(GOAL_STATION);

  int planets = 0;
  std::set<int> systems;
  for (const Colony& c : colonies) {
    if (c.mineLevel > 0) goal(GOAL_MINING_RIG);
    // Adds 1 for a settled planet and 0 for a moon or an outpost.
    planets += c.active && !c.moon;
    if (c.active) systems.insert(c.sys);
    if (c.spaceport && !isHome(c)) goal(GOAL_SPACEPORT);
  }
  // Techs of tier 0 don't count as research.
  if (std::any_of(TECHS.begin(), TECHS.end(), [this](const Tech& t) { return t.tier > 0 && has(t.id); }))
    goal(GOAL_RESEARCH);
  if (planets > 1) goal(GOAL_SECOND_PLANET);
  if (has(Tech::JUMP_DRIVE)) goal(GOAL_JUMP_DRIVE);
  if (systems.size() > 1) goal(GOAL_SECOND_SYSTEM);

  // In millions, so 10000 is 10 billion. The limits are tested separately: 6000 meets both the 2
  // and the 5 billion goal in one pass.
  const double people = totalPop();
  if (people >= 10000) goal(GOAL_10_BILLION);
  if (colonySystems() > 3) goal(GOAL_4_SYSTEMS);
  if (people >= 2000) goal(GOAL_2_BILLION);
  if (people >= 5000) goal(GOAL_5_BILLION);

  // Stays below the craft loop, so that a station found in this same pass already counts.
  if (goalFlags[GOAL_STATION] && HomeGoal::farmLevel(*this) >= HomeGoal::FARM_LEVEL && homeMoonsReady())
    goal(GOAL_HOME_SYSTEM);
  if (Logistics::supplyLevel(*this)) goal(GOAL_WAR_FRONT);
}

int HomeGoal::farmLevel(const Civ& civ) {
  const Colony* home = civ.homeColony();
  return home ? home->farmLevel : 0;
}

// Shows the three parts of the home system goal with the tests that checkGoals uses. The last part
// depends on the moons: not counted, none, or some.
std::string HomeGoal::text(const Civ& civ) {
  const auto mark = [](bool done) { return std::string(done ? "✓" : "○"); };
  const auto level = std::to_string(FARM_LEVEL);
  std::string text = mark(civ.goalFlags[Civ::GOAL_STATION]) + " station in orbit, " +
                     mark(farmLevel(civ) >= FARM_LEVEL) + " homeworld Farm Lv" + level + " (now Lv" +
                     std::to_string(farmLevel(civ)) + "), ";
  if (civ.homeMoons < 0) return text + "○ visit your home system to count its moons";
  text += mark(civ.homeMoonsReady()) + " a mining rig";
  if (civ.homeMoons == 0) return text + " on another world in your home system";
  // With moons, the mark in front needs both the rig and the telescope; these two show which half
  // is done.
  const bool mined = civ.homeMoonsUsed > 0, watched = civ.homeMoonScopes > 0;
  return text + (mined ? " ✓" : "") + " and a telescope base" + (watched ? " ✓" : "") +
         (civ.homeMoons == 1 ? " on its moon (they can share it)" : " on its moons (one moon can hold both)");
}
