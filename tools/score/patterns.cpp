/*
 * Draws notes from the chords with seeded chance, for an instrument to play. Both patterns ask the
 * harmony for the chord at a time and let rung turn a small index into one of its pitches.
 */
#include "patterns.h"

#include <cmath>

namespace {

// The chord's notes from a pitch upwards, over all octaves.
int rung(const Chord& chord, int lowest, int index) {
  // Index 0 is the first chord tone at or above lowest. With tones 2, 6, 9 and lowest 62, indices
  // 0 to 3 give 62, 66, 69, 74. A chord without tones would never end the loop.
  for (int pitch = lowest;; ++pitch)
    if (std::find(chord.tones.begin(), chord.tones.end(), pitch % 12) != chord.tones.end() && index-- == 0)
      return pitch;
}

}  // namespace

std::vector<Note> arpeggio(const Harmony& harmony, double step, int lowest, unsigned seed) {
  constexpr int FIGURE[] = {0, 2, 4, 3, 5, 1, 3}, START[] = {0, 1, 0, 2, 1};
  Chance chance(seed);
  std::vector<Note> notes;
  // The margin keeps rounding from adding a step at the very end.
  for (int n = 0; n * step < harmony.length() - 0.001; ++n) {
    const double at = n * step;
    const float accent = n % 7 == 0 ? 1.f : 0.7f, breath = 1 + 0.25f * std::sin(float(at) * 0.55f);
    const float late = chance.upTo(0.012f), level = accent * breath * (0.85f + chance.upTo(0.3f));
    const bool rests = chance.upTo(1) < 0.12f;
    if (rests) continue;
    const int pitch = rung(harmony.at(at), lowest, FIGURE[n % 7] + START[n / 7 % 5]);
    notes.push_back({at + late, step, float(pitch), level, 0.5f * std::sin(float(n) * 0.9f)});
  }
  return notes;
}

std::vector<Note> stars(const Harmony& harmony, double apart, int lowest, unsigned seed) {
  Chance chance(seed);
  std::vector<Note> notes;
  for (double at = apart / 2; at < harmony.length(); at += apart * (0.4f + chance.upTo(1.2f))) {
    // Looks 0.3 s ahead, so that a star just before a change already belongs to the next chord.
    const int pitch = rung(harmony.at(at + 0.3), lowest, int(chance.upTo(6)));
    const float level = 0.3f + chance.upTo(0.7f), pan = chance.around(0.9f);
    notes.push_back({at, 1, float(pitch), level, pan});
  }
  return notes;
}
