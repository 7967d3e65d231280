// Ships seen from above. Those of a player are put together from a hull, a drive, and weapons or a hold;
// pirates and rivals fly ships of their own kind.
#pragma once

#include <limits>

#include "civ/rules/fleet/vessels.h"
#include "civ/rules/fleet_records.h"
#include "gfx/canvas.h"
#include "gfx/path.h"

class SimView;

// What of a ship shows. Parts that don't exist look like the first of their kind.
struct ShipLook {
  static constexpr float NO_AIM = std::numeric_limits<float>::quiet_NaN();

  int role = Vessel::FREIGHTER;  // a kind of vessel, or Design::WARSHIP
  int hull = 0, drive = 0, weapon = 0;
  Argb accent = 0xFF66C8FF;  // its owner's
  Argb cargo = 0;
  float load = 0;      // of its hold, 0 to 1
  float aim = NO_AIM;  // of its weapons, an angle on the screen

  bool armed() const { return role == Vessel::ESCORT || role == Design::WARSHIP; }
};

// Where a ship stands on the screen. At scale 1 a warship is about 30 units of the interface long.
struct ShipPlace {
  float x, y;
  float heading;  // radians
  float scale;
};

class ShipArt {
 public:
  explicit ShipArt(SimView& sim) : sim(sim) {}

  // Seconds drive its exhaust and lights.
  void draw(Canvas& canvas, const ShipLook& look, const ShipPlace& place, double seconds);
  void drawVessel(Canvas& canvas, const Vessel& vessel, const ShipPlace& place, double seconds);
  void drawRaider(Canvas& canvas, Argb color, const ShipPlace& place, float opacity = 1);
  void drawRival(Canvas& canvas, Argb color, const ShipPlace& place, float opacity = 1);

  // Ships grow with the world next to them.
  float scaleAt(double worldX, double worldY) const;
  float scaleOnScreen(float x, float y) const;
  float hostileScale(float x, float y) const;

  Argb cargoTint(const Vessel& vessel) const;  // of what it really carries
  static Argb cargoColor(int vesselKind);
  static Argb driveGlow(int drive);
  static bool loaded(const Vessel& vessel);

 private:
  SimView& sim;
  Path hull, part;
};
