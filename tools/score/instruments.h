// The two kinds of instrument that play everything: what is bowed or blown and lasts as long as its note, and
// what is struck and rings out.
#pragma once

#include <map>
#include <utility>
#include <vector>

#include "track.h"

struct Note {
  double at, length;  // seconds
  float pitch;        // semitones; 69 is 440 Hz
  float level = 1;
  float pan = 0;  // -1 left, 1 right
};

// Every harmonic is a narrow band of noise, as players make it who never quite agree, around a pure tone.
class Bowed {
 public:
  struct Formant {
    float hertz, width, gain;
  };
  struct Timbre {
    float smear;   // width of a harmonic, cents: 15 an ensemble, 1000 wind
    float steady;  // the pure tone's share: 0 ensemble, near 1 a single player
    float slope;   // harmonic n has the level n to the -slope
    float attack, release;
    float cutoff;                        // low-pass filter, Hz, which wanders slowly
    float wander = 0;                    // by so many octaves
    float vibrato = 0;                   // cents
    float width = 1;                     // 0 mono; the bass is always in the middle
    std::vector<Formant> formants = {};  // what makes a voice of it
  };

  explicit Bowed(Timbre timbre) : timbre(std::move(timbre)) {}
  void play(Track& track, const Note& note);

 private:
  using Table = std::vector<Frame>;  // some seconds of one pitch, whose end
                                     // joins its start
  Table build(float fundamental) const;
  std::vector<float> harmonics(float fundamental) const;  // level by frequency

  Timbre timbre;
  std::map<int, Table> tables;  // by pitch
};

// A few partials, each ringing for its own time.
class Struck {
 public:
  struct Partial {
    float ratio;  // to the note's frequency
    float level;
    float ring;  // seconds to -60 dB at 440 Hz; lower notes ring longer
  };
  struct Timbre {
    std::vector<Partial> partials;
    float attack = 0.004f;
    float shimmer = 0.3f;   // Hz between left and right
    float bend = 0;         // octaves that the pitch moves while it rings
    float bendTime = 0.1f;  // seconds for most of it
  };

  explicit Struck(Timbre timbre) : timbre(std::move(timbre)) {}
  void play(Track& track, const Note& note) const;  // whatever the note's length

 private:
  Timbre timbre;
};
