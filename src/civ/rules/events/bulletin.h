// How an event is told: as galaxy news with a mark on the map, or as a line for the player alone.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "gfx/color.h"

// A mark over a star of the galaxy map, which fades within seconds.
struct MapGlow {
  Argb color = 0;
  float size = 0, life = 0;    // of its core, in units of the interface; seconds
  bool streak = false;         // through the core
  Argb ringColor = 0;          // of the second of two rings; 0: no rings
  float ring = 30, cloud = 0;  // how far the rings and a cloud spread, in galaxy units; 0: no cloud

  std::string text() const;
  static std::optional<MapGlow> read(std::string_view text);  // nothing unless every field is sound
};

struct Bulletin {
  enum Grade : int { NEWS, WARNING, CRISIS };

  int sys = -1;  // where it happened; -1 nowhere in particular
  std::string headline;
  std::string text;  // without a headline a line for the player; empty: nobody hears of it
  std::optional<MapGlow> glow = {};
  Grade grade = NEWS;  // to this player; peers judge for themselves

  bool heard() const { return !text.empty(); }
  bool news() const { return !headline.empty(); }
};
