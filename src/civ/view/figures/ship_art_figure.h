// A ship while it is drawn, from its parts. It looks along +x; its hull is about 28 units long.
#pragma once

#include <array>
#include <cmath>
#include <span>

#include "civ/view/figures/drafter.h"
#include "civ/view/figures/ship_art.h"

struct HullShape {
  float aft;                   // where the drive sits
  float half;                  // its breadth
  float front, back;           // of the deck
  float lights;                // of position, to either side
  std::array<Argb, 4> paint;   // light to dark
  std::span<const Vec2> edge;  // of the port side, from the bow to the stern; none: curved
};

class ShipFigure {
 public:
  static constexpr float DETAILED = 26 / 34.0f;  // pixels a unit, from which its parts show

  // Its outline becomes the path.
  ShipFigure(Drafter& d, Path& outline, const ShipLook& look, const ShipPlace& place, double seconds);

  void draw();
  void drawSmall(float dp);  // dp: units of this figure in one of the interface

  static void plume(Drafter& d, Vec2 at, float length, float width, Argb glow, Argb core);
  static void speck(Drafter& d, Argb color, int alpha, float dp);

 private:
  // ---- hull
  void plating();
  void ribs();
  void chevrons();
  void pods();
  void facets();
  void bridge();
  void lights();

  // ---- drive
  void engines();
  void bell(Vec2 at, float length, float front, float back);
  void radiators();
  void boosters();

  // ---- weapons
  struct Turret {
    int barrels;
    float radius, length;
  };
  static constexpr Turret HEAVY{2, 1.3f, 3.6f}, QUICK{4, 0.9f, 1.8f};
  void armament();
  void turret(const Turret& turret, Vec2 at, float angle);
  void launchers(float x, float y, float halfLength);
  float tracking(int gun) const { return aim + 0.5f * float(std::sin(3 * t + gun)); }

  // ---- hold
  struct Hold {
    float back, front;
    Argb full, empty;
  };
  void hold();
  void drill();
  void ore(const Hold& hold);
  void tanks(const Hold& hold);
  void containers(const Hold& hold);

  Drafter& d;
  Canvas& canvas;
  Path& outline;
  const ShipLook& look;
  const int drive;
  const HullShape& hull;
  const std::array<Argb, 4>& paint;
  const Argb armour;
  const float aim;  // from the bow
  const double t;
  const float flicker;    // of the exhaust, about 1
  const double blink;     // the lights are bright while it is even; other ships, other times
  const Argb glow, core;  // of the exhaust
};
