// Fights in the system on show: those on freight routes are played back as they were recorded, worlds under
// siege flash with fire, and raiders lie in wait where their prey passes.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "civ/view/figures/battle.h"
#include "gfx/canvas.h"
#include "world/vec2.h"

class CivView;
class MapVessels;

class Clashes {
 public:
  Clashes(CivView& view, MapVessels& vessels) : view(view), vessels(vessels) {}

  void clear() { shown.clear(); }             // when another system or game is on show
  void frame();                               // begins those that the rules have recorded
  bool shows(std::string_view vessel) const;  // being attacked
  void drawSieges(Canvas& canvas) const;
  void drawRaiders(Canvas& canvas);
  void drawBattles(Canvas& canvas) const;

 private:
  struct Shown {
    Battle battle;
    int64_t startMs;  // of the play clock
    Vec2d spot;       // where the vessel was, from the star
  };
  void begin(const Clash& clash, const Body& star);
  void drawSiege(Canvas& canvas, const Rival& rival) const;
  std::vector<Vec2> platforms() const;  // the player's, on the screen
  Vec2 onScreen(const Body& star, Vec2d offset) const;

  CivView& view;
  MapVessels& vessels;
  std::vector<Shown> shown;
  int64_t seenOf = -1;  // game
  int lastSeen = 0;
};
