/*
 * Turns short texts of NAME:BEATS words into timed notes. Chord names become sets of tones from 0
 * to 11, and a search then picks real pitches for them, each chord leaning on the one before. The
 * finished chords are read as held notes, as a bass line or by time, while melodies skip the
 * chords and share only the splitting of words and the reading of note names. A word that can't be
 * read throws.
 */
#include "harmony.h"

#include <cmath>
#include <cstdlib>
#include <limits>
#include <map>
#include <numbers>
#include <numeric>
#include <sstream>
#include <stdexcept>
#include <string>

#include "chance.h"

namespace {

// Steps above the root, which must come first, since missing() treats the first tone as the root.
// A suffix that isn't listed throws, and so does a bare letter such as D.
const std::map<std::string_view, std::vector<int>> COLOURS = {
    {"m", {0, 3, 7}},
    {"5", {0, 7}},
    {"add9", {0, 2, 4, 7}},
    {"69", {0, 2, 4, 7, 9}},
    {"maj7", {0, 4, 7, 11}},
    {"maj9", {0, 2, 4, 7, 11}},
    {"maj7#11", {0, 4, 6, 7, 11}},
    {"m7", {0, 3, 7, 10}},
    {"m9", {0, 2, 3, 7, 10}},
    {"m11", {0, 3, 5, 7, 10}},
    {"sus2", {0, 2, 7}},
    {"9sus", {0, 2, 5, 7, 10}},
    {"5b9", {0, 1, 7}},
    {"mb6", {0, 3, 7, 8}},
};

// Takes a note's name off the front: C is 0.
int takeTone(std::string_view& text) {
  constexpr int TONES[] = {9, 11, 0, 2, 4, 5, 7};
  if (text.empty() || text[0] < 'A' || text[0] > 'G')
    throw std::invalid_argument("no note: " + std::string(text));
  int tone = TONES[text[0] - 'A'];
  text.remove_prefix(1);
  // Only sharps are known; F# gives 5 + 1 = 6, and B# wraps round to 0.
  if (text.starts_with('#')) text.remove_prefix(1), ++tone;
  return tone % 12;
}

struct Token {
  std::string name;
  double beats;
};

std::vector<Token> tokens(std::string_view text) {
  std::istringstream in{std::string(text)};
  std::vector<Token> all;
  for (std::string word; in >> word;) {
    const size_t colon = word.find(':');
    if (colon == std::string::npos) throw std::invalid_argument("no length: " + word);
    all.push_back({word.substr(0, colon), std::stod(word.substr(colon + 1))});
  }
  return all;
}

Chord parseChord(std::string_view name) {
  Chord chord{};
  const int root = takeTone(name);
  const size_t slash = name.find('/');
  // For Bm/D the root is 11 and the suffix m, which gives 11, 2, 6; the bass becomes 2. The bass
  // isn't added to the tones, so the voices above needn't contain it.
  for (const int step : COLOURS.at(name.substr(0, slash))) chord.tones.push_back((root + step) % 12);
  chord.bass = root;
  if (slash != std::string_view::npos) {
    name.remove_prefix(slash + 1);
    chord.bass = takeTone(name);
  }
  return chord;
}

// Tries every way to set a chord, voice by voice from below, and keeps the one that is nearest to the last
// chord and to a middle pitch.
class Setting {
 public:
  // The whole search runs here, and best is the result. It stays empty if the range can't hold all
  // the voices.
  Setting(const std::vector<int>& tones, const std::vector<int>& last, float middle, int lowest, int highest)
      : tones(tones), last(last), middle(middle), lowest(lowest), highest(highest) {
    add(0);
  }
  std::vector<int> best;

 private:
  void add(float cost) {
    // No part of the cost is negative, so a setting that already costs as much as the best can't
    // win and is given up early. This keeps trying everything affordable.
    if (cost >= least) return;
    // The last chord fixes the number of voices.
    if (voices.size() == last.size()) {
      cost += missing() +
              2 * std::fabs(float(std::accumulate(voices.begin(), voices.end(), 0)) / float(voices.size()) -
                            middle);
      if (cost < least) least = cost, best = voices;
      return;
    }
    // Low notes are clear only with room between them; high ones fall apart with too much.
    const int from = voices.empty() ? lowest : voices.back() + (voices.back() < 55 ? 4 : 2);
    for (int pitch = from; pitch <= highest; ++pitch) {
      if (std::find(tones.begin(), tones.end(), pitch % 12) == tones.end()) continue;
      const int gap = voices.empty() ? 0 : pitch - voices.back();
      const int move = std::abs(pitch - last[voices.size()]);
      voices.push_back(pitch);
      // Large leaps cost more than their size: a move of 1 costs 1.1, one of 3 costs 3.9. A wide
      // gap to the voice below adds 4, with 9 semitones allowed below pitch 60 and 6 from there
      // up.
      add(cost + float(move) + 0.1f * float(move * move) + (gap > (pitch < 60 ? 9 : 6) ? 4 : 0));
      voices.pop_back();
    }
  }

  // The bass has the root; what gives a chord its colour is to be heard.
  float missing() const {
    float cost = 0;
    for (size_t i = 0; i < tones.size(); ++i) {
      const bool there =
          std::any_of(voices.begin(), voices.end(), [&](int pitch) { return pitch % 12 == tones[i]; });
      if (!there) cost += i == 0 ? 2 : 9;
    }
    return cost;
  }

  const std::vector<int>&tones, &last;
  float middle;
  int lowest, highest;
  std::vector<int> voices;
  float least = std::numeric_limits<float>::max();
};

}  // namespace

Harmony::Harmony(std::string_view text, double beat, int voices, int lowest, int highest) {
  double at = 0;
  for (const Token& token : tokens(text)) {
    Chord chord = parseChord(token.name);
    chord.at = at;
    chord.length = token.beats * beat;
    at += chord.length;
    chords.push_back(std::move(chord));
  }
  std::vector<int> last;
  // There is no chord before the first, so the voices start evenly spread: four between 46 and 71
  // begin at 51, 56, 61 and 66.
  for (int i = 0; i < voices; ++i) last.push_back(lowest + (highest - lowest) * (i + 1) / (voices + 1));
  // Twice, so that the first chord follows from the last. The whole rises and sinks three times in a piece.
  for (int round = 0; round < 2; ++round)
    for (Chord& chord : chords) {
      const float wave = std::sin(3 * 2 * std::numbers::pi_v<float> * float(chord.at / length()));
      // The middle moves an eighth of the range either way, about 3 semitones for 46 to 71.
      const float middle = float(lowest + highest) / 2 + wave * float(highest - lowest) / 8;
      last = chord.voices = Setting(chord.tones, last, middle, lowest, highest).best;
    }
}

const Chord& Harmony::at(double seconds) const {
  const double inside = std::fmod(seconds, length());
  // The search leaves out the last chord and falls back on it, so rounding at the very end still
  // finds one. There must be at least one chord.
  return *std::find_if(chords.begin(), chords.end() - 1,
                       [&](const Chord& c) { return inside < c.at + c.length; });
}

std::vector<Note> Harmony::held() const {
  std::vector<Note> notes;
  std::map<int, double> until;
  for (size_t i = 0; i < chords.size(); ++i) {
    const Chord& chord = chords[i];
    for (size_t v = 0; v < chord.voices.size(); ++v) {
      const int pitch = chord.voices[v];
      // The pitch still sounds from the chord before, whose note was made long enough to cover
      // this one.
      if (until[pitch] > chord.at) continue;
      double length = chord.length;
      if (i + 1 < chords.size()) {
        const Chord& next = chords[i + 1];
        if (std::find(next.voices.begin(), next.voices.end(), pitch) != next.voices.end())
          length += next.length;
      }
      // A note spans two chords at most; a pitch kept for a third is struck anew there. Ending the
      // mark a little early keeps rounding from swallowing that note.
      until[pitch] = chord.at + length - 0.001;
      notes.push_back({chord.at, length, float(pitch), 1, v % 2 ? 0.3f : -0.3f});
    }
  }
  return notes;
}

std::vector<Note> Harmony::bass(int lowest) const {
  std::vector<Note> notes;
  for (const Chord& chord : chords) {
    // Gives the one pitch of this tone in the twelve from lowest up: with lowest 35 and tone 2, (2
    // - 11 + 12) % 12 = 3, so 38. Adding 12 keeps the remainder from going negative.
    const int pitch = lowest + (chord.bass - lowest % 12 + 12) % 12;
    if (!notes.empty() && notes.back().pitch == float(pitch))
      notes.back().length += chord.length;
    else
      notes.push_back({chord.at, chord.length, float(pitch)});
  }
  // A loop goes on with the same note.
  if (notes.size() > 1 && notes.front().pitch == notes.back().pitch) {
    // The last note runs on past the end in place of the first, so the seam has no new stroke. A
    // single note is left alone, or it would be added to itself and erased.
    notes.back().length += notes.front().length;
    notes.erase(notes.begin());
  }
  return notes;
}

std::vector<Note> melody(std::string_view text, double start, double beat) {
  // Seeded by the length of the text, so the same text is played the same way each time.
  Chance chance(unsigned(text.size()));  // nobody plays like a clock
  std::vector<Note> notes;
  for (const Token& token : tokens(text)) {
    const double length = token.beats * beat;
    if (token.name != "-") {
      std::string_view name = token.name;
      // Order matters: takeTone() cuts the name off the front, and only then is the octave, a
      // single digit, the first character.
      const int tone = takeTone(name), octave = name.at(0) - '0';
      const double late = chance.upTo(0.025f);
      // A4 gives 12 * 5 + 9 = 69. The delay of up to 25 ms shifts this note alone; start moves by
      // the exact length, so lateness doesn't pile up.
      notes.push_back({start + late, length, float(12 * (octave + 1) + tone), 0.8f + chance.upTo(0.3f)});
    }
    start += length;
  }
  return notes;
}
