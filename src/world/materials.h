// What bodies are made of.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "gfx/color.h"

struct Body;

namespace Materials {

struct Comp {
  std::vector<std::string> names;
  std::vector<Argb> colors;
  std::vector<double> shares;  // sum to 1 once normalised

  size_t size() const { return names.size(); }
  void add(std::string_view name, Argb color, double share);  // the first colour of a name stays
  void normalise();
};

const Comp& of(Body& body);   // rolled and kept on first use
Comp roll(const Body& body);  // stores nothing
Comp mix(const Comp& a, const Comp& b, double massA, double massB);
// Call before the masses change.
void absorb(Body& survivor, Body& absorbed);
void inherit(Body& child, Body& parent);
void inherit(Body& child, const Comp& comp);

// The form that saves hold: name~share~colour, joined by "|".
std::string save(const Comp& comp);
std::shared_ptr<Comp> load(std::string_view text);  // null when nothing in it reads

}  // namespace Materials
