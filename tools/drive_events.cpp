#include "drive_events.h"

#include <map>

#include "civ/view/civ_view.h"
#include "civ/view/events/catastrophes.h"
#include "civ/view/events/star_events.h"

namespace {

using Cause = void (*)(CivView& view, int system);

template <int KIND, int COURSE>
void visit(CivView& view, int system) {
  view.catastrophes->come({system, KIND, COURSE});
}

template <class Event>
void great(CivView& view, int system) {
  Event event;
  event.sys = system;
  view.catastrophes->befall(event);
}

// Its nearest neighbour flies towards the system, or has all but arrived.
template <int OUTCOME>
void flung(CivView& view, int system) {
  const auto near = view.galaxy().neighbours(system);
  if (!near.empty()) view.catastrophes->befall(StarFlung{near.front(), system, OUTCOME});
}

void hasten(CivView& view, int system) {
  for (auto& [sys, days] : view.civ().novae)
    if (sys == system && days > 1) days = 1;
  for (Civ::Encounter& e : view.civ().collisions)
    if ((e.sys == system || e.other == system) && e.daysLeft > 1) e.daysLeft = 1;
}

const std::map<std::string_view, Cause> EVENTS{
    {"comet-hit", visit<Strike::COMET, Visit::HIT>},
    {"comet-near", visit<Strike::COMET, Visit::CLOSE>},
    {"comet-wide", visit<Strike::COMET, Visit::WIDE>},
    {"object-hit", visit<Strike::INTERSTELLAR, Visit::HIT>},
    {"object-wide", visit<Strike::INTERSTELLAR, Visit::WIDE>},
    {"flare",
     [](CivView& view, int system) {
       view.starEvents->happen(Flare{system, false, 1.5});
     }},
    {"storm",
     [](CivView& view, int system) {
       view.starEvents->happen(Flare{system, true, 2});
     }},
    {"giant", great<DyingGiant>},
    {"supernova", great<Supernova>},
    {"starquake", great<Starquake>},
    {"kilonova", great<Kilonova>},
    {"swallowed", great<StarSwallowed>},
    {"merge", flung<StarsMeet::MERGE>},
    {"capture", flung<StarsMeet::CAPTURE>},
    {"near-miss", flung<StarsMeet::NEAR_MISS>},
    {"hasten", hasten},
    {"contact",
     [](CivView& view, int) {
       for (Rival& rival : view.civ().rivals) rival.met = true;
     }},
    {"muster",
     [](CivView& view, int) {
       view.civ().warFleet += 3;
       view.civ().res.fill(5000);
     }},
    {"pocket",
     [](CivView& view, int) { view.catastrophes->happen(PocketFound{view.galaxy().rimPockets()}); }},
};

}  // namespace

std::string eventNames() {
  std::string names;
  for (const auto& [name, unused] : EVENTS) names += " " + std::string(name);
  return names;
}

bool causeEvent(SimView& sim, std::string_view name, int system) {
  auto* const view = dynamic_cast<CivView*>(sim.civView);
  const auto event = EVENTS.find(name);
  if (!view || !sim.civActive() || event == EVENTS.end()) return false;
  const int where = system < 0 ? view->shownSystem() : system;
  if (!view->civ().inGalaxy(where)) return false;
  event->second(*view, where);
  return true;
}
