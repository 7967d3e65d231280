/*
 * Runs research from its price to its completion. Two arrays share an index: slotTech holds the
 * tech in a slot, or -1 for a free one, and slotLeft the days it still needs. research pays in
 * full and fills a slot, tickResearch counts it down and marks the tech as researched, and
 * cancelResearch empties the slot and refunds. The speed counts when time passes, not when the
 * days are first set.
 */
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/words.h"

// Worlds that are good to live on, and whoever still lives at home, each take on a subject of their own.
int Civ::researchSlots() const {
  const auto habitableWorlds = std::count_if(colonies.begin(), colonies.end(),
                                             [](const Colony& c) { return c.active && habitable(c.type); });
  const Colony* home = homeColony();
  // A settled home on a habitable world counts in both terms: with one more such world that makes
  // 2 + 1 = 3 slots before bonuses. There is at least one slot, and no more than the array holds.
  const double slots = double(habitableWorlds) + (home && home->active) + halfUp(mod(FX_RESEARCH_SLOTS)) +
                       has(Tech::DISTRIBUTED_MIND);
  return int(std::clamp(slots, 1.0, double(slotTech.size())));
}

double Civ::popTerm() const {
  double people = 0;
  for (const Colony& c : colonies)
    if (c.active) people += c.pop;
  // In millions: 650 people give 1 and 2600 give 2. The limits are reached at 162.5 and 10400.
  return std::clamp(std::sqrt(people / 650), 0.5, 4.0);
}

double Civ::rawResearchSpeed() const {
  // Population weighs 0.4 and technology 0.6, so 1 for each gives 1. The additions below come
  // after the bonus and aren't multiplied by it.
  double speed = (0.4 * popTerm() + 0.6 * mul(FX_RESEARCH_SPEED)) * (1 + researchBonus);
  if (Doctrine::is(*this, Doctrine::KNOWLEDGE, Doctrine::OPEN_SCIENCE)) speed += 0.1;
  if (has(Tech::DISTRIBUTED_MIND)) speed += 0.1;
  return speed;
}

double Civ::myResearchDays(const Tech& tech) const {
  const double days = solo ? soloDays(tech) : researchDays(tech);
  const bool ascending =
      tech.id == Tech::ASCENSION_GATE && Doctrine::is(*this, Doctrine::DESTINY, Doctrine::ASCENSION);
  return ascending ? days * 0.75 : days;
}

double Civ::techSci(const Tech& tech) const {
  const double branch = BRANCH_COST[size_t(std::clamp(species, 0, 2))][size_t(tech.branch)];
  const double secrecy = Doctrine::is(*this, Doctrine::KNOWLEDGE, Doctrine::SECRECY) ? 0.85 : 1;
  // The floor of 0.6 limits only what techs take off. Secrecy comes on top and can bring it to 0.6
  // × 0.85 = 0.51.
  return halfUp(tech.cost * std::max(0.6, keep(FX_RESEARCH_COST)) * branch * secrecy);
}

int Civ::slotOf(int tech) const {
  const auto at = std::find(slotTech.begin(), slotTech.end(), tech);
  return at == slotTech.end() ? -1 : int(at - slotTech.begin());
}

int Civ::freeSlot() const {
  // Looking for -1 finds the first free slot. If all are taken, slotOf returns -1, which passes
  // the comparison and is returned as it is. A free slot beyond the present number isn't offered.
  const int slot = slotOf(-1);
  return slot < researchSlots() ? slot : -1;
}

bool Civ::canResearch(const Tech& tech) const {
  return techAvailable(tech) && freeSlot() >= 0 && res[SCIENCE] >= techSci(tech) &&
         res[EXOTICS] >= tech.exoCost;
}

bool Civ::research(const Tech& tech) {
  if (!canResearch(tech)) return false;
  // canResearch has made sure that there is one, so the cast can't meet -1.
  const auto slot = size_t(freeSlot());
  res[SCIENCE] -= techSci(tech);
  res[EXOTICS] -= tech.exoCost;
  slotTech[slot] = tech.id;
  slotLeft[slot] = myResearchDays(tech);
  tell("Started researching " + techLabel(tech) + " · about " + wholeDays(std::ceil(researchDaysNow(tech))));
  return true;
}

bool Civ::cancelResearch(int id) {
  // Negative ids are caught first, because slotOf would take -1 for a free slot.
  const int slot = id < 0 ? -1 : slotOf(id);
  if (slot < 0) return false;
  const Tech& tech = TECHS[size_t(id)];
  res[SCIENCE] += techSci(tech);
  res[EXOTICS] += tech.exoCost;
  slotTech[size_t(slot)] = -1;
  tell("Cancelled " + std::string(tech.name) + " · refunded");
  return true;
}

void Civ::tickResearch(double days) {
  // Taken once for the whole tick, so a tech finished in one slot doesn't speed up the next. Each
  // slot gets the full step; they don't share it.
  const double step = researchSpeed() * days;
  for (size_t slot = 0; slot < slotTech.size(); ++slot) {
    // The countdown happens inside the test, and only for slots in use. With 3 days left and steps
    // of 2, the first tick leaves 1 and the second completes the tech; what is left over is
    // dropped.
    if (slotTech[slot] < 0 || (slotLeft[slot] -= step) > 0) continue;
    const Tech& tech = TECHS[size_t(slotTech[slot])];
    slotTech[slot] = -1;
    researched[size_t(tech.id)] = true;
    if (!isAge(tech.id)) {
      tell(Message::DONE, "Researched " + techLabel(tech));
      continue;
    }
    // Counts the techs in the tier of the new age, without the age's own.
    const auto opened = std::count_if(TECHS.begin(), TECHS.end(),
                                      [&tech](const Tech& t) { return t.tier == tech.tier && !isAge(t.id); });
    tell(Message::DONE, "Welcome to the " + std::string(tech.name) + "! " + std::to_string(opened) +
                            " new technologies unlocked");
  }
}

double Civ::speciesCap(int worldType) const {
  double factor = 1;
  if (has(Tech::DEEP_HABITATS) && worldType == World::OCEAN) factor *= 1.3;
  if (has(Tech::MEGACITIES) && (worldType == World::TERRAN || worldType == World::BIO)) factor *= 1.25;
  // For robotic people, domes help on worlds that aren't habitable.
  if (robotic() && has(Tech::HABITAT_DOMES) && !habitable(worldType)) factor *= 1.25;
  return factor;
}
