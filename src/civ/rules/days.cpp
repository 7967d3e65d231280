/*
 * Rivals tick before fleets at midnight; the civilization ticks before its surveys, over the same
 * days.
 */
#include "civ/rules/days.h"

#include "civ/rules/civ.h"
#include "civ/rules/exploration/surveys.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/rivals.h"

void Days::midnight(Civ& civ) {
  Rivals::tick(civ, 1);
  Logistics::day(civ, 1);
}

void Days::pass(Civ& civ, double days) {
  civ.tick(days);
  Surveys::tick(civ, days);
}
