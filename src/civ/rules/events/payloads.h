// Events that every copy of a shared game shows alike. The host rolls one and sends it as a line of text; a
// guest reads it back and carries it out without dice. Fields keep their order: other versions read them,
// too.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "civ/rules/events/bulletin.h"
#include "civ/rules/events/great_events.h"
#include "civ/rules/events/visitor.h"

namespace Payload {

struct Flare {
  int sys = 0;
  double strength = 0;
  bool great = false;
};

struct Superflare {  // forced from a star too light to explode
  int sys = 0;
};

struct Drop {  // of a pod, from a station of the shown system
  int sys = 0;
  std::string station, world;
  int payload = 0;
  double x = 0, y = 0;  // of the station
};

// A Bulletin is news, or a great event with its glow. Those after the Drop are for versus players, whose
// civilizations meet each event in their own way.
using Event = std::variant<Flare, Supernova, Bulletin, Visitor, Superflare, Drop, StarFlung, StarsMet,
                           DyingGiant, Starquake, Kilonova, StarSwallowed>;

std::string text(const Event& event);
// Nothing when a field is missing, no number or out of range, and of unknown kinds. Systems and names may be
// ones that this game doesn't have.
std::optional<Event> read(std::string_view line);

}  // namespace Payload
