/*
 * Gathers a day's flares, eruptions and star moods into one list; the last two draw on the same
 * dice, so their order matters.
 */
#include "civ/rules/events/event.h"

#include "civ/rules/civ.h"

std::vector<Event> eventsOfDay(Civ& civ, const std::set<int>& watched, bool hosts) {
  std::vector<Event> events;
  const auto add = [&events](const auto& rolled) {
    events.insert(events.end(), rolled.begin(), rolled.end());
  };
  add(rollFlares(civ, watched, hosts, civ.dice.flares));
  add(rollEruptions(civ, civ.dice.moods));
  add(rollStarMoods(civ, civ.dice.moods));
  return events;
}
