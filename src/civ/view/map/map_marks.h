// What a civilization adds to the stars of the galaxy map: what it owns and has under way, and what it knows
// of others, of wars, pirates and chokepoints.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "gfx/canvas.h"
#include "world/galaxy/galaxy.h"

class CivView;
class MapPen;
struct Rival;
namespace Recon {
struct Intel;
}

class MapMarks {
 public:
  explicit MapMarks(CivView& view) : view(view) {}

  void frame();  // notes new clashes, whatever is on show
  void draw(Canvas& canvas);
  std::string chokeNote(const Galaxy::StarSys& sys) const;  // empty for a star that is none

 private:
  // ---- the player's
  void drawTelescopes(MapPen& pen) const;
  void drawFan(MapPen& pen, const Galaxy::StarSys& star, double reach) const;
  void drawHoldings(MapPen& pen) const;
  void drawSpecials(MapPen& pen) const;
  void drawStarships(MapPen& pen) const;

  // ---- others'
  void drawFronts(MapPen& pen);
  void drawRivals(MapPen& pen) const;
  void drawIntel(MapPen& pen, const Rival& rival, const Recon::Intel& intel, bool charted) const;
  void drawPlayers(MapPen& pen) const;  // of a shared game
  void drawDryWorlds(MapPen& pen) const;
  void drawPirates(MapPen& pen) const;
  void drawRivalShips(MapPen& pen) const;
  void drawPulses(MapPen& pen) const;
  void drawChokes(MapPen& pen) const;

  CivView& view;

  // Systems closed to the player, searched for now and then.
  std::vector<uint8_t> closed;
  int64_t closedOf = -1;  // game

  struct Pulse {
    int sys;
    int64_t startMs;  // of the play clock
    Argb color;
  };
  std::vector<Pulse> pulses;
  int64_t clashesOf = -1;  // game
  int lastClash = 0;
};
