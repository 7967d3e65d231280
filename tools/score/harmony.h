// From chord symbols and written melodies to notes.
#pragma once

#include <string_view>
#include <vector>

#include "instruments.h"

struct Chord {
  double at, length;        // seconds
  int bass;                 // 0 to 11, from C
  std::vector<int> tones;   // the same, root first
  std::vector<int> voices;  // pitches, low to high
};

// The harmony of a piece. "Dadd9/F#:8 Gmaj9:12" gives root, colour, bass and beats of each chord; all are set
// for the same number of voices between two pitches, and each voice moves as little as it can.
class Harmony {
 public:
  Harmony(std::string_view text, double beat, int voices, int lowest, int highest);

  double length() const { return chords.back().at + chords.back().length; }
  const Chord& at(double seconds) const;

  std::vector<Note> held() const;  // the voices; a pitch that two chords share isn't struck again
  std::vector<Note> bass(int lowest) const;

 private:
  std::vector<Chord> chords;
};

// "B4:1.5 -:1 D5:2": notes and rests with their beats.
std::vector<Note> melody(std::string_view text, double start, double beat);
