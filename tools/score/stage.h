// Where the instruments of a piece play together, each heard directly, through an echo and in the room.
#pragma once

#include <utility>
#include <vector>

#include "effects.h"
#include "instruments.h"

// How a part is heard.
struct Place {
  float loudness;  // LUFS, while it plays
  float room;      // how much of it comes back from the room, and from the echo
  float echo = 0;
};

// A course over time, in seconds: straight between its points, level before and after them.
using Curve = std::vector<std::pair<double, float>>;
std::vector<Note> shaped(std::vector<Note> notes, const Curve& levels);

class Stage {
 public:
  struct Space {
    float ring, brightness;  // of the room: seconds to -60 dB, Hz
    float echo, again;       // seconds between repeats, and what each keeps
  };

  Stage(double seconds, bool loops, Space space)
      : space(space), direct(seconds, loops), room(direct), echo(direct) {}

  template <class Instrument>
  void play(Instrument&& instrument, const std::vector<Note>& notes, Place place) {
    Track part(double(direct.frames.size()) / RATE, direct.loops);
    for (const Note& note : notes) instrument.play(part, note);
    add(part, place);
  }
  Track mix();  // once, at the end

 private:
  void add(const Track& part, Place place);

  Space space;
  Track direct, room, echo;
};

// A piece in its three parts. The intro runs into the loop, the loop into itself; the outro can follow at any
// place.
struct Song {
  Track intro, loop, outro;
};

// The outro takes over from a loop that fades, so it begins in full sound: its first seconds are cut off.
constexpr double SWELL = 4;

// Brings a song to the common loudness. Its intro is the end of the loop, risen from silence, with an opening
// on top that has died away before the loop begins: so the two join like the loop's own end and start.
Song finish(Track loop, Track opening, Track outro, float rise, float fall);

Track finish(Track effect);
