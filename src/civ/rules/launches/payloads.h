// What stations drop onto the worlds below them: mining rigs, settlers, spaceports and telescopes. A payload
// is paid when it leaves and takes effect when it lands.
#pragma once

#include <string>

#include "civ/rules/outcome.h"

struct Civ;

namespace Payloads {

// The world as it is now.
struct Ground {
  int sys = 0;
  std::string world;
  int type = 0;
  bool moon = false;
  bool small = false;  // a comet or an asteroid
  bool star = false;
};

std::string block(const Civ& civ, const Ground& to, int payload);  // why it can't go there, or empty
Outcome drop(Civ& civ, const Ground& to, int payload);
Outcome land(Civ& civ, const Ground& on, int payload, bool withPort);  // refused: another was first

}  // namespace Payloads
