// Which technologies are open, which lead to others, and which to recommend.
#include <algorithm>

#include "civ/rules/civ.h"

// A technology under research counts as not available, so it can't be started twice. Ages go by
// ageReady instead of the current age, because they are what raises it.
bool Civ::techAvailable(const Tech& tech) const {
  if (has(tech.id) || slotOf(tech.id) >= 0) return false;
  if (!std::all_of(tech.prereqs.begin(), tech.prereqs.end(), [this](int id) { return has(id); }))
    return false;
  if (!forMe(tech)) return false;
  if (isAge(tech.id)) return ageReady(tech.tier);
  if (tech.id == Tech::TRANSFER_AUTOPILOT && !goalFlags[GOAL_HOME_SYSTEM]) return false;
  return age() >= tech.tier;
}

// Finds what to research now on the way to id. The result is a technology's id, or one of the
// negative states KNOWN, IN_PROGRESS and BLOCKED. The depth limit ends a walk that would circle
// through prerequisites.
static int next(const Civ& civ, int id, int depth) {
  if (depth > 40) return Civ::BLOCKED;
  if (civ.has(id)) return Civ::KNOWN;
  if (civ.slotOf(id) >= 0) return Civ::IN_PROGRESS;

  const Tech& tech = Civ::TECHS[size_t(id)];
  bool waiting = false;
  for (int before : tech.prereqs) {
    if (civ.has(before)) continue;
    const int step = next(civ, before, depth + 1);
    // The first missing prerequisite that isn't under way settles the answer, so the order of
    // prereqs matters.
    if (step != Civ::IN_PROGRESS) return step >= 0 ? step : Civ::BLOCKED;
    waiting = true;
  }
  if (waiting) return Civ::IN_PROGRESS;

  if (Civ::isAge(id)) return civ.ageReady(tech.tier) ? id : Civ::BLOCKED;
  if (id == Tech::TRANSFER_AUTOPILOT && !civ.goalFlags[Civ::GOAL_HOME_SYSTEM]) return Civ::BLOCKED;
  if (civ.age() >= tech.tier) return id;
  // Ages are climbed one at a time: at age 1, a technology of tier 3 leads first to AGE_TECH[2]
  // and from there to that age's own prerequisites.
  const int unlocker = Civ::AGE_TECH[size_t(std::min(civ.age() + 1, 4))];
  return civ.slotOf(unlocker) >= 0 ? Civ::IN_PROGRESS : next(civ, unlocker, depth + 1);
}

int Civ::stepToward(int tech) const { return next(*this, tech, 0); }

double Civ::techWeight(const Tech& t) const {
  const bool quickens =
      t.effect == FX_RESEARCH_SPEED || t.effect == FX_RESEARCH_SLOTS || t.effect == FX_RESEARCH_COST;
  // One exotic weighs as much as 20 science: 300 science and 5 exotics make 400, or 240 for a
  // technology that quickens research.
  return (techSci(t) + 20 * t.exoCost) * (quickens ? 0.6 : 1);
}

// The age is tested first so that the last one doesn't look up a following entry.
bool Civ::ageShortOfTechs() const { return age() < 4 && techsInTier(age()) < AGE_TECHS[size_t(age()) + 1]; }

std::vector<int> Civ::recommendBuffs(int count, int goal) const {
  // Exotics for the goal stay untouched.
  const bool saving = goal >= 0 && goal < Tech::COUNT && !has(goal);
  const double reserve = saving ? TECHS[size_t(goal)].exoCost : 0;
  const bool short_ = ageShortOfTechs();

  struct Choice {
    int id;
    double weight;
  };
  std::vector<Choice> choices;
  for (const Tech& t : TECHS) {
    if (t.id == goal || !isBuff(t) || !techAvailable(t)) continue;
    // With 12 exotics and 8 kept for the goal, a price of 5 is skipped and a price of 4 passes.
    // Technologies that cost no exotics aren't held back.
    if (t.exoCost > 0 && res[EXOTICS] - t.exoCost < reserve) continue;
    double weight = techWeight(t);
    if (short_ && t.tier != age()) weight *= 2.5;
    choices.push_back({t.id, weight});
  }
  // The lightest come first, and equal weights keep their order in TECHS.
  std::stable_sort(choices.begin(), choices.end(),
                   [](const Choice& a, const Choice& b) { return a.weight < b.weight; });
  // A negative count gives an empty list, and the smaller size keeps resize from adding blank
  // choices.
  choices.resize(std::min(choices.size(), size_t(std::max(0, count))));
  std::vector<int> ids;
  for (const Choice& c : choices) ids.push_back(c.id);
  return ids;
}

std::string Civ::techLabel(const Tech& tech) const {
  const int family = FAM_OF[size_t(tech.id)];
  if (family < 0) return std::string(techName(species, tech));
  const auto& ranks = FAM_RANKS[size_t(family)];
  const auto level = std::find(ranks.begin(), ranks.end(), tech.id) - ranks.begin() + 1;
  return std::string(FAM_NAME[size_t(family)]) + " · level " + std::to_string(level);
}

int Civ::famLevel(int family) const {
  const auto& ranks = FAM_RANKS[size_t(family)];
  return int(std::count_if(ranks.begin(), ranks.end(), [this](int id) { return has(id); }));
}

// One level of each family: the next to research, or the last.
bool Civ::techShown(const Tech& tech) const {
  if (!forMe(tech)) return false;
  const int family = FAM_OF[size_t(tech.id)];
  if (family < 0) return true;
  const auto& ranks = FAM_RANKS[size_t(family)];
  const auto open = std::find_if(ranks.begin(), ranks.end(), [this](int id) { return !has(id); });
  return tech.id == (open == ranks.end() ? ranks.back() : *open);
}
