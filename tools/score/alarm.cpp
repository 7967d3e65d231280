// Danger: an urgent pulse over dark chords, and a call that holds out against it.
#include "orchestra.h"
#include "patterns.h"
#include "songs.h"

namespace {

constexpr double BEAT = 0.6;
constexpr Stage::Space SPACE{.ring = 2.8f, .brightness = 4500, .echo = float(BEAT * 0.75), .again = 0.35f};

// The rows last 64, 64, 32 and 64 beats, 224 in all or 134.4 s. The section times below are the
// row ends, so a changed chord length has to be carried over to them.
constexpr const char* CHORDS =
    "Bm:16 Gmaj7:8 Em9:8 Bm:8 F#m7:8 Gmaj7:8 Asus2:8 "
    "Em9:8 Bm/D:8 Gmaj9:8 F#m7:8 Em9:8 Gmaj7:8 A9sus:8 F#m7:8 "
    "Gmaj7:8 Dadd9/F#:8 Em9:8 Bm11:8 "
    "Bm:8 Gmaj7:8 Dadd9:8 Aadd9/C#:8 Bm:8 Gmaj7:8 Em9:8 F#m7:8";
constexpr double CALL = 64 * BEAT, HOLD = 128 * BEAT, STAND = 160 * BEAT;

// Its 64 beats fill the time from CALL to HOLD exactly.
constexpr const char* HORNS =
    "B3:1.5 D4:0.5 F#4:6 -:1 E4:1 D4:2 F#4:4 B3:1.5 D4:0.5 G4:4 F#4:2 E4:6 -:2 "
    "G4:3 F#4:1 E4:4 D4:3 E4:1 B3:4 -:1 D4:1 E4:2 G4:4 F#4:6 -:2";
constexpr const char* ABOVE =
    "F#4:1.5 B4:0.5 D5:5 -:1 D5:3 B4:1 G4:4 A4:3 D5:1 E5:4 E5:2 C#5:2 A4:4 "
    "F#4:1.5 B4:0.5 D5:5 -:1 B4:3 D5:1 F#5:4 E5:3 D5:1 B4:4 C#5:7";
constexpr const char* WARNING = "F#5:2 D5:2 F#5:2 D5:10";

// Eighths in threes and a two.
std::vector<Note> pulse(const Harmony& harmony) {
  // The strong notes are 0, 3 and 6 of each eight.
  constexpr float ACCENTS[] = {1, 0.35f, 0.5f, 0.9f, 0.35f, 0.5f, 0.85f, 0.5f};
  std::vector<Note> notes;
  for (int n = 0; n * BEAT / 2 < harmony.length() - 0.01; ++n) {
    const double at = n * BEAT / 2;
    // The bass is moved into pitches 35 to 46: B, tone 11, gives 35 and D, tone 2, gives 38.
    // Asking for the chord 0.01 s late keeps rounding at a chord change from finding the one
    // before.
    notes.push_back({at, BEAT / 2, float(35 + (harmony.at(at + 0.01).bass + 1) % 12), ACCENTS[n % 8]});
  }
  return notes;
}

// Each beat is a pair, the second lower, softer and 0.27 s later whatever the tempo. The margin of
// 0.01 s keeps rounding from adding a pair at the very end.
std::vector<Note> heartbeat(double from, double to, double apart) {
  std::vector<Note> notes;
  for (double at = from; at < to - 0.01; at += apart) {
    notes.push_back({at, 0, 43, 1});
    notes.push_back({at + 0.27, 0, 41, 0.55f});
  }
  return notes;
}

std::vector<Note> ticks(double length) {
  // Steps are quarter beats. The zeros silence those on the beat, and the strongest fall halfway
  // between beats.
  constexpr float ACCENTS[] = {0, 0.4f, 1, 0.5f, 0, 0.4f, 0.9f, 0.7f};
  std::vector<Note> notes;
  for (int n = 0; n * BEAT / 4 < length - 0.01; ++n)
    if (ACCENTS[n % 8] > 0) notes.push_back({n * BEAT / 4, 0.01, 98, ACCENTS[n % 8], n % 4 ? 0.4f : -0.4f});
  return notes;
}

}  // namespace

Song alarm() {
  Bowed pad(orchestra::PAD), choir(orchestra::CHOIR), wind(orchestra::WIND), horn(orchestra::HORN);
  Bowed tick({.smear = 900, .steady = 0, .slope = 0.5f, .attack = 0.003f, .release = 0.06f, .cutoff = 5500});
  const Struck string({{{1, 1, 0.5f},
                        {2, 0.7f, 0.35f},
                        {3, 0.4f, 0.25f},
                        {4, 0.25f, 0.2f},
                        {5, 0.15f, 0.14f},
                        {6, 0.1f, 0.1f}}});
  const Struck pluck(orchestra::PLUCK), drum(orchestra::DRUM), glass(orchestra::GLASS), gong(orchestra::GONG);
  // Both read the same chords, so they change together; the second sets three voices in a higher
  // range for the choir.
  const Harmony harmony(CHORDS, BEAT, 4, 46, 71), high(CHORDS, BEAT, 3, 60, 80);
  const double length = harmony.length();

  Stage loop(length, true, SPACE);
  // Pulse and drum share this curve. Points 0.1 s apart make sudden changes: a drop to a quarter
  // at HOLD, and a return to full strength at STAND after a slow rise to 0.6.
  const Curve rests = {{0, 1}, {HOLD - 0.1, 1}, {HOLD, 0.25f}, {STAND - 0.1, 0.6f}, {STAND, 1}};
  loop.play(string, shaped(pulse(harmony), rests), {.loudness = -23, .room = 0.12f});
  // A pair every 2.4 s fits 56 times into 134.4 s, so the beat runs on evenly when the loop starts
  // again.
  loop.play(drum, shaped(heartbeat(0, length, 4 * BEAT), rests), {.loudness = -27, .room = 0.15f});
  // The ticks start and end at nothing, so the seam of the loop doesn't show, and they stop at
  // HOLD, where the pulse falls back too.
  loop.play(tick,
            shaped(ticks(length), {{0, 0},
                                   {CALL - 10, 0.6f},
                                   {HOLD - 0.1, 1},
                                   {HOLD, 0},
                                   {STAND, 0.3f},
                                   {STAND + 20, 1},
                                   {length - 10, 0.6f},
                                   {length, 0}}),
            {.loudness = -38, .room = 0.4f});
  loop.play(pad, harmony.held(), {.loudness = -22, .room = 0.5f});
  loop.play(choir,
            shaped(high.held(), {{HOLD - 20, 0}, {HOLD, 1}, {STAND, 0.8f}, {length - 10, 0.5f}, {length, 0}}),
            {.loudness = -26, .room = 0.8f});
  loop.play(pluck,
            shaped(arpeggio(harmony, BEAT / 2, 59, 9),
                   {{0, 0.5f}, {20, 1}, {HOLD, 0.6f}, {STAND, 1}, {length, 0.6f}}),
            {.loudness = -26, .room = 0.3f, .echo = 0.25f});
  // Each gust starts 7 s before a section and lasts 6.5 s, so it leads in and ends half a second
  // before the section starts.
  loop.play(wind, {{CALL - 7, 6.5, 80, 1, 0}, {STAND - 7, 6.5, 84, 1, 0}}, {.loudness = -32, .room = 0.5f});
  loop.play(gong, {{0, 0, 35, 0.8f}, {CALL, 0, 40, 1}, {HOLD, 0, 43, 1}, {STAND, 0, 35, 1}},
            {.loudness = -27, .room = 0.6f});
  loop.play(horn, melody(HORNS, CALL, BEAT), {.loudness = -23, .room = 0.6f, .echo = 0.15f});
  // The melody is 31 beats in its second half after 32 in the first, so it ends one beat before
  // the loop does.
  loop.play(horn, melody(ABOVE, STAND, BEAT), {.loudness = -23, .room = 0.6f, .echo = 0.15f});
  loop.play(glass, melody(WARNING, 8 * BEAT, BEAT), {.loudness = -28, .room = 0.6f, .echo = 0.4f});
  loop.play(glass, melody(WARNING, HOLD + 8 * BEAT, BEAT), {.loudness = -28, .room = 0.6f, .echo = 0.4f});

  // The horn phrase takes 8 of these 16 beats; the rest is left for its sound to die away.
  Stage opening(16 * BEAT, false, SPACE);
  opening.play(gong, {{0.05, 0, 35, 1}}, {.loudness = -22, .room = 0.8f});
  opening.play(horn, melody("D4:1 F#4:3 D4:1 F#4:3", 0.1, BEAT),
               {.loudness = -23, .room = 0.8f, .echo = 0.3f});

  const Harmony end("Em9:13 Gmaj9:8 Dadd9:14", BEAT, 5, 47, 74);
  Stage outro(SWELL + 14, false, SPACE);
  outro.play(pad, end.held(), {.loudness = -20, .room = 0.7f});
  // Pairs fall at 0, 2.2 and 4.4 s after SWELL; a fourth would come after the 6 s are over.
  outro.play(drum, heartbeat(SWELL, SWELL + 6, 2.2), {.loudness = -28, .room = 0.2f});
  outro.play(glass, melody("B4:2 D5:2 F#5:4 A5:6", SWELL + 3, BEAT),
             {.loudness = -27, .room = 0.8f, .echo = 0.3f});
  return finish(loop.mix(), opening.mix(), outro.mix(), 2.5f, 3);
}
