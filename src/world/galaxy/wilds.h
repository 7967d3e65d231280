// The wild regions that a galaxy falls into, each with a name, a colour on the map and an effect on the
// economy. They are found once from the systems as generated, so that what happens in play moves none of
// them; systems revealed later belong to the nearest region, absorbed ones to none.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "gfx/color.h"
#include "world/galaxy/galaxy.h"

class Wilds {
 public:
  struct Region {
    int kind = 0;  // an index into KINDS
    std::string name;
    double x = 0, y = 0;  // about its middle
  };
  struct Kind {
    std::string_view noun, name, effect;
    Argb color;  // without alpha
    int resource;
    double output;  // of that resource
    double growth, capacity;
  };
  static const std::array<Kind, 6> KINDS;

  explicit Wilds(const Galaxy& galaxy);
  // Keeps the regions of the last galaxy asked for; on any thread.
  static std::shared_ptr<const Wilds> of(const Galaxy& galaxy);

  std::vector<Region> regions;

  // Of a system of this galaxy; −1 or empty outside every region.
  int regionAt(const Galaxy::StarSys& sys) const;
  int kindAt(const Galaxy::StarSys& sys) const;
  std::string_view nameAt(const Galaxy::StarSys& sys) const;
  std::string line(const Galaxy::StarSys& sys) const;

  // Factors; 1 for a kind of −1.
  static double out(int kind, int resource);
  static double grow(int kind);
  static double cap(int kind);

  static std::string cap1(std::string_view text);  // region names begin with a small letter

 private:
  std::vector<int> regionOf;  // by generated system
};
