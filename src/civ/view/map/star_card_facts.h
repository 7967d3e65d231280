// What the galaxy map's card tells of a star, and of the whole civilization while none is selected.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "gfx/color.h"
#include "world/galaxy/galaxy.h"

class CivView;
struct RCol;
struct Rival;

class StarFacts {
 public:
  explicit StarFacts(CivView& view) : view(view) {}

  struct Line {
    std::string text;
    Argb color;
  };
  Line status(const Galaxy::StarSys& sys);                // what it is to the player
  std::vector<Line> details(const Galaxy::StarSys& sys);  // stocks, deposits, pirates, sites
  std::vector<Line> summary();                            // of the civilization
  std::string route(const Galaxy::StarSys& sys) const;    // what to know of the way there, and of its light

  // Worlds known to be rich in a key material, except those of the home system.
  struct RichWorld {
    int sys;
    std::string name;
    int bits;  // of Materials::Rich
  };
  const std::vector<RichWorld>& knownRich();

  const Rival* metRivalIn(const Galaxy::StarSys& sys) const;  // the first that lives there, or null

 private:
  struct Holders;
  Holders holders(const Galaxy::StarSys& sys) const;
  Line hazardStatus(const Galaxy::StarSys& sys) const;
  std::string starshipOffer(const Galaxy::StarSys& sys) const;  // empty when none can go
  std::vector<std::string> stockLines(const Galaxy::StarSys& sys) const;
  std::string richLine(const Galaxy::StarSys& sys);
  Line dangerLine(const Galaxy::StarSys& sys) const;          // a supernova to come
  std::string anomalyLine(const Galaxy::StarSys& sys) const;  // a hidden wormhole's mouth
  std::string pocketLine(const Galaxy::StarSys& sys) const;
  std::string wildLine(const Galaxy::StarSys& sys) const;

  CivView& view;
  std::vector<RichWorld> rich;
  std::array<int64_t, 3> richKey{-1};  // game, surveys, colonies
};
