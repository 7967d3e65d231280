// A fight on a freight route, played back on the screen: the ships and platforms of the player fire, the
// attacker fires back, and it ends as it was recorded. It has copies of whatever it shows: the ship may be
// gone by now.
#pragma once

#include <optional>
#include <span>

#include "civ/rules/civ.h"
#include "civ/view/figures/ship_art.h"
#include "world/vec2.h"

struct Battle {
  static constexpr float SECONDS = 3.4f;

  Clash clash;
  std::optional<Vessel> vessel;  // that was attacked
  float bearing = 0;             // of the attacker from it, on the screen

  // The attacker comes from where it lay in wait; from anywhere when that is too near to tell.
  Battle(const Civ& civ, const Clash& clash, Vec2 toAmbush, float dp);

  // Where things are in this frame.
  struct Stage {
    Vec2 vessel;
    std::span<const Vec2> platforms;  // the player's in the system
  };
  void draw(Canvas& canvas, ShipArt& art, float dp, const Stage& stage, float seconds) const;
};
