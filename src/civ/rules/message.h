// One line of what the rules tell the player. Its kind says what it means, to sounds, pace and pages; the
// text is for people alone.
#pragma once

#include <cstdint>
#include <string>

struct Message {
  enum Kind : uint8_t {
    PLAIN,
    DONE,     // something the player worked for
    ARRIVED,  // a ship
    WARNING,  // trouble building up
    CRISIS,   // something of the player's is at risk
  };

  Kind kind = PLAIN;
  std::string text;
};
