// What a sound goes through on its way: filters, echo, room and tape. Each takes a frame and gives one.
#pragma once

#include <array>
#include <vector>

#include "track.h"

// A filter of two poles; it may be moved while it sounds.
class Filter {
 public:
  enum Kind { LOW, HIGH };
  Filter(Kind kind, float hertz) : kind(kind) { tune(hertz); }
  void tune(float hertz);

  Frame operator()(Frame in) {
    const Frame high = (in - low - band * (g + DAMPING)) * a;
    const Frame middle = high * g + band;
    band = high * (2 * g) + band;
    const Frame deep = middle * g + low;
    low = middle * (2 * g) + low;
    return kind == LOW ? deep : high;
  }

 private:
  static constexpr float DAMPING = 1.414f;  // no resonance
  Kind kind;
  float g, a;
  Frame band, low;
};

// A line that gives back what went in some time ago.
class Delay {
 public:
  explicit Delay(size_t longest);
  void write(float sample) { samples[++head & mask] = sample; }
  float read(float ago) const {  // frames; 0 is what was written last
    const size_t whole = size_t(ago);
    const float a = samples[(head - whole) & mask], b = samples[(head - whole - 1) & mask];
    return a + (b - a) * (ago - float(whole));
  }

 private:
  std::vector<float> samples;
  size_t mask, head = 0;
};

// Repeats that go from side to side and grow darker.
class Echo {
 public:
  Echo(float seconds, float again);
  Frame operator()(Frame in);

 private:
  Delay left, right;
  float frames, again;
  Filter dark{Filter::LOW, 2600}, thin{Filter::HIGH, 220};
};

// A large hall: sixteen lines of different lengths that all feed each other. The lengths sway a little, so
// the hall has no pitch of its own. In a loop they sway in whole cycles.
class Room {
 public:
  Room(const Track& track, float seconds,
       float brightness);  // seconds to -60 dB; Hz
  Frame operator()(Frame in);

 private:
  static constexpr int LINES = 16, SPREADERS = 4;
  struct Spreader {  // smears a click into a rush
    Delay line;
    float frames;
    float operator()(float in);
  };
  void sway();

  std::vector<Spreader> leftIn, rightIn;
  std::vector<Delay> lines;
  std::array<float, LINES> length, fade, low{}, ago{}, slope{}, cycle;
  float damping, gain;
  size_t time = 0;
  Filter thin{Filter::HIGH, 140};
};

// The speed of an old tape is never quite steady.
class Tape {
 public:
  explicit Tape(const Track& track);
  Frame operator()(Frame in);

 private:
  Delay left{1024}, right{1024};
  float slow, slower;  // turns per frame
  size_t time = 0;
};

// Turns per frame for about so many hertz, in whole cycles per loop.
float wholeCycles(const Track& track, float hertz);

// Perceived loudness in LUFS, after ITU-R BS.1770.
float loudness(const Track& track);
