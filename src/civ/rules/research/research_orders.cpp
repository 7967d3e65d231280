/*
 * Carries out the player's orders on a technology or a doctrine and reports the result as an
 * Outcome. A technology must pass availability, then a free slot, then its price, and the first
 * check to fail words the refusal.
 */
#include "civ/rules/research/research_orders.h"

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/research/goals.h"

static std::string slotsBusy(const Civ& civ) {
  const int slots = civ.researchSlots();
  const std::string all = "All " + std::to_string(slots) + " research slots are busy";
  // With as many slots as slotTech holds there are no more to win, so the hint about settling is
  // dropped.
  if (slots >= int(civ.slotTech.size())) return all;
  return (slots == 1 ? "Your research slot is busy" : all) + " · settle another habitable world for more";
}

// Call it only after techAvailable has said no: the last line is what remains when the causes
// above don't fit.
static std::string closedWhy(const Civ& civ, const Tech& tech) {
  if (Civ::isAge(tech.id)) return "Complete this age's goals first. They are listed on the card";
  if (civ.age() < tech.tier) return "Reach the " + std::string(Civ::ERA_NAMES[size_t(tech.tier)]) + " first";
  if (tech.id == Tech::TRANSFER_AUTOPILOT && !civ.goalFlags[Civ::GOAL_HOME_SYSTEM])
    return "Set up your home system first: " + HomeGoal::text(civ);
  return "Research its prerequisites first";
}

Outcome ResearchOrders::toggle(Civ& civ, int id) {
  const Tech& tech = Civ::TECHS[size_t(id)];
  if (civ.has(id)) return {};
  if (civ.slotOf(id) >= 0) {
    civ.cancelResearch(id);
    return {Outcome::DONE};
  }
  if (!civ.techAvailable(tech)) return refused(closedWhy(civ, tech));
  if (civ.freeSlot() < 0) return refused(slotsBusy(civ));
  if (!civ.research(tech))
    return refused(civ.res[Civ::SCIENCE] < civ.techSci(tech) ? "Not enough science" : "Not enough exotics");
  return {Outcome::DONE};
}

Outcome ResearchOrders::follow(Civ& civ, int decision, int option) {
  // An empty answer means the choice was accepted, and only then are decision and option used as
  // indices.
  if (std::string why = Doctrine::choose(civ, decision, option); !why.empty()) return refused(std::move(why));
  const auto& chosen = Doctrine::DECISIONS[size_t(decision)];
  return {Outcome::BUILT,
          std::string(chosen.name) + ": you now follow " + std::string(chosen.options[size_t(option)].name)};
}
