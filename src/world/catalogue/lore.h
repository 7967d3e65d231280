// A few sentences about each body and a list of what is found there, made up from its seed.
#pragma once

#include <string>
#include <vector>

#include "gfx/color.h"

struct Body;

namespace Lore {

struct Res {
  std::string name;
  Argb color;
  float amount;       // 0 to 1
  std::string label;  // shown instead of the level's word

  std::string level() const;  // "Rich", "Abundant", "Moderate", "Trace"
};

struct Info {
  std::string text;
  std::string key;  // kind and state that it was written for
  std::vector<Res> resources;
};

const Info& of(Body& body);  // kept on the body until its kind changes
Info build(const Body& body, std::string key = {});
std::vector<Res> rolled(const Body& body);  // the resources alone

}  // namespace Lore
