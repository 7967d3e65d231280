// The hand-written places of every galaxy: notable systems, sites between the arms and unique objects, each
// system as one line in a small description language.
//
// A spec is a row of tokens, separated by blanks:
//   S<kind>:<mass>                      the star
//   B:<mass>:<mass>:<separation>        two stars close together
//   C<mass>@<distance>                  a far companion star
//   P<orbit>:<mass>:<type>[:option...]  a world; orbits count habitable distances, around a companion
//   absolute ones
//     m<n> moons   r rings   n<Name>   c<AARRGGBB> colour   h<i> circles companion i
//     g<KEY> the world is that unique object   q<KEY>/<type> its first moon is
//   X<kind>/<fields...>                 belt, dust, oort, comets, bigcomet, starswarm, rogue, or around a
//   world
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "gfx/color.h"

namespace Notables {

struct Entry {
  std::string_view name, description, spec;
};
struct Unique {
  std::string_view key, name;
  int effect;  // the built-in tag whose effect it has
  Argb color;  // 0: that of its kind
};

constexpr int SYSTEMS = 300, SITES = 308;
extern const std::array<Entry, SYSTEMS + SITES> CATALOGUE;  // systems first
extern const std::array<Unique, 62> UNIQUE;

int uniqueIndex(std::string_view key);  // throws when no row has it
bool brownSite(int site);
bool cloudSite(int site);

}  // namespace Notables
