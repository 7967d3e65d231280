// Shows what the sky does: storms on the star, messages and news. What happens was rolled before, here or by
// whoever hosts the game.
#pragma once

#include "civ/rules/events/event.h"
#include "world/bodies/body.h"

class CivView;

class StarEvents {
 public:
  explicit StarEvents(CivView& view) : view(view) {}

  void day();                       // rolls the events of a day
  void befall(const Event& event);  // one rolled here: the others see it, too
  void happen(const Event& event);  // carries it out and shows it, rolled or replayed

 private:
  void show(const Flare& flare, const Flare::Losses& losses);
  void show(const Eruption& eruption, const Eruption::Losses&);
  void show(const StarMood& mood, const StarMood::Losses& losses);
  void showStorm(const Flare& flare, double reach);
  double worldsEdge(const Body& star) const;

  CivView& view;
};
