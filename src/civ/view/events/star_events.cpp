/*
 * Rolls a day's events, carries them out and tells the player about them. day passes each event to
 * befall, which shares a flare with the session and goes on to happen. There strike applies the
 * event to the civilization and returns its losses, and the show overload for that kind turns them
 * into messages, glows on the map and storms in the scene. Replayed events enter at happen, so
 * they are not shared again.
 */
#include "civ/view/events/star_events.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "civ/rules/events/payloads.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/events/news.h"
#include "civ/view/map/civ_map.h"

void StarEvents::day() {
  const SessionPtr session = view.sim.session;
  // A set, so a system that is both on show and among the session's places is watched once.
  std::set<int> watched{view.shownSystem()};
  for (const Session::Place& place : session->places()) watched.insert(place.system);
  for (const Event& event : eventsOfDay(view.civ(), watched, session->ownsGalaxy())) befall(event);
}

void StarEvents::befall(const Event& event) {
  const SessionPtr session = view.sim.session;
  // Only the flare itself is shared, not its losses, which happen works out from the event.
  if (const auto* f = std::get_if<Flare>(&event))
    session->shared(Payload::text(Payload::Flare{f->sys, f->strength, f->great}));
  const EventScope scope(session);
  happen(event);
}

void StarEvents::happen(const Event& event) {
  // strike is evaluated first, so show sees the civilization as the event left it. A new kind of
  // event needs an overload of both, or this does not compile.
  std::visit([this](const auto& e) { show(e, strike(view.civ(), e)); }, event);
}

// ---- flares

double StarEvents::worldsEdge(const Body& star) const {
  // Stays 0 without worlds; the storm then reaches as far as the flare's own reach.
  double edge = 0;
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (b->isWorld() && !b->visitorKind) edge = std::max(edge, std::hypot(b->x - star.x, b->y - star.y));
  return 1.25 * edge;
}

void StarEvents::showStorm(const Flare& flare, double reach) {
  constexpr Argb COLOR = 0xFFFFB347;
  Scene& scene = view.sim.scene;
  const BodyPtr star = scene.anchorBody();
  if (!star) return;
  star->novaGlow = 1;
  star->glowDecay = flare.great ? 0.9992f : 0.993f;
  // The storm covers at least all the worlds. Its strength is capped at 1.6, which a flare of 2.75
  // attains.
  if (flare.great)
    scene.addStorm(star, COLOR, std::max(reach, worldsEdge(*star)), std::min(0.5 + 0.4 * flare.strength, 1.6),
                   103);
  else
    scene.addShock(COLOR, false, star->x, star->y, reach, 0, star);
}

void StarEvents::show(const Flare& flare, const Flare::Losses& losses) {
  Civ& civ = view.civ();
  const bool shown = flare.sys == view.shownSystem(), boosted = losses.boostDays > 0;
  if (shown) showStorm(flare, losses.reach);
  if (flare.great)
    view.map->events.glow(flare.sys, {.color = 0xFFFFB347, .size = 30, .life = 22});
  else if (flare.strength > 1.2)
    view.map->events.glow(flare.sys, {.color = 0xFFFFC870, .size = 12, .life = 5});

  const std::string star = civ.systemName(flare.sys);
  // The factor becomes a percentage gained: 1.25 reads "+25%".
  const std::string gain = "+" + whole(100 * (losses.boostFactor - 1)) + "%";
  const std::string time = " for " + whole(losses.boostDays) + " days";
  const std::string dark =
      std::to_string(losses.struck) + " craft lost power for up to " + wholeDays(std::ceil(losses.darkDays));
  // A great storm puts everything on one card and returns, so neither the short messages nor the
  // alarm below follow.
  if (flare.great) {
    view.news->publish(
        {.headline = "GREAT SOLAR STORM",
         .text = star + " has erupted in a storm a hundred times stronger than an ordinary flare. " +
                 (losses.struck ? dark + "." : "Luckily none of your craft were in its path.") +
                 (boosted ? " Your Dyson swarm is soaking it up: " + gain + " output" + time + "." : ""),
         .grade = losses.adrift ? Message::CRISIS : Message::WARNING,
         .system = flare.sys});
    return;
  }
  if (boosted)
    civ.tell("Flare from " + star + "! " +
             (losses.enclosed
                  ? "Your Dyson sphere catches it all: nothing loses power, and the shells drink it in (" +
                        gain + time + ")"
                  : "Your Dyson swarm drinks it in: " + gain + " output" + time));
  // An ordinary flare that hit no craft ends here, perhaps after the line about the boost; one
  // that did neither is never mentioned.
  if (!losses.struck) return;
  civ.tell("Solar flare from " + star + "! " + dark);
  if (shown) view.news->alarm();
}

// ---- moods and eruptions

void StarEvents::show(const Eruption& eruption, const Eruption::Losses&) {
  view.civ().tell("Eruption on " + eruption.world + "! The Magma Tap is offline for " +
                  whole(eruption.repairDays) + " days");
  if (eruption.sys == view.shownSystem()) view.news->alarm();
}

void StarEvents::show(const StarMood&, const StarMood::Losses& losses) {
  if (losses.happened) view.civ().tell(losses.text);
}
