// The star systems: calm, open and hopeful.
#include "orchestra.h"
#include "patterns.h"
#include "songs.h"

namespace {

// Seconds. The echo repeats after three quarters of a beat, 0.675 s.
constexpr double BEAT = 0.9;
constexpr Stage::Space SPACE{.ring = 6.5f, .brightness = 6000, .echo = float(BEAT * 0.75), .again = 0.45f};

constexpr const char* CHORDS =
    "Dadd9:12 Gmaj9:8 Dadd9/F#:8 Em11:8 "
    "Gmaj9:8 Asus2:8 Bm11:8 Em9:8 Gmaj9:8 A9sus:8 "
    "Dmaj9:12 F#m7:8 Gmaj9:8 Em9:8 "
    "Bm9:8 Gmaj9:8 Dadd9/F#:8 Aadd9/C#:8 Em11:8 Gmaj7#11:8 "
    "D69:12 Gmaj9/D:8 "
    "Em9:8 Gadd9/B:8 A9sus:8";
// Sums of the lines of CHORDS, in beats: 36, then 48 more, 36, 48 and 20, with 24 left up to the
// end at 212. They become seconds here, so an offset such as OPEN - 1 is a second, not a beat.
constexpr double THEME = 36 * BEAT, DRIFT = 84 * BEAT, LIFT = 120 * BEAT, OPEN = 168 * BEAT,
                 RETURN = 188 * BEAT;

constexpr const char* CALLS = "-:4 A5:2 E5:6 -:4 F#5:2 D5:6 -:6 E5:2";
// Fills its 48 beats exactly and ends at DRIFT.
constexpr const char* FIRST =
    "-:1 B4:1 D5:2 F#5:4 E5:5 -:1 A4:2 -:1 D5:1 F#5:2 A5:4 "
    "G5:2 F#5:3 -:1 E5:2 -:1 D5:1 B4:2 A4:4 B4:3 D5:1 E5:4";
constexpr const char* ANSWER =
    "F#5:3 E5:1 D5:4 -:2 B4:2 D5:4 A5:3 F#5:1 E5:4 "
    "-:2 C#5:2 E5:4 G5:3 A5:1 B5:4 A5:2 F#5:2 D5:3";
// Also 48 beats, a slow line under ANSWER from LIFT to OPEN.
constexpr const char* BELOW = "B3:8 A3:8 A3:4 B3:4 A3:8 D4:8 B3:4 C#4:4";
// 44 beats, which run past RETURN to the very end of the loop. The last notes ring on over its
// start.
constexpr const char* MEMORY = "-:2 A5:2 E5:2 D5:6 -:2 F#5:2 A5:4 -:4 B4:2 D5:6 -:4 A4:2 E5:6";

}  // namespace

Song wonder() {
  // The Bowed ones keep their tables, so the outro's pad and bass reuse those made for the loop.
  Bowed pad(orchestra::PAD), bass(orchestra::BASS), air(orchestra::AIR), choir(orchestra::CHOIR),
      cello(orchestra::CELLO), flute(orchestra::FLUTE), wind(orchestra::WIND);
  const Struck glass(orchestra::GLASS), pluck(orchestra::PLUCK);
  const Harmony harmony(CHORDS, BEAT, 5, 45, 74), high(CHORDS, BEAT, 3, 64, 85);

  Stage loop(harmony.length(), true, SPACE);
  loop.play(pad,
            shaped(harmony.held(),
                   {{0, 0.8f}, {THEME, 1}, {DRIFT, 0.8f}, {LIFT, 1.1f}, {OPEN, 0.7f}, {RETURN, 0.8f}}),
            {.loudness = -20, .room = 0.5f});
  loop.play(bass,
            shaped(harmony.bass(33),
                   {{0, 0.7f}, {THEME, 1}, {OPEN - 1, 1}, {OPEN, 0}, {RETURN - 1, 0}, {RETURN, 0.8f}}),
            {.loudness = -26, .room = 0.05f});
  loop.play(air, shaped(high.held(), {{0, 1}, {THEME, 0.4f}, {DRIFT, 0.6f}, {LIFT, 0.6f}, {OPEN, 1}}),
            {.loudness = -33, .room = 1});
  // Only sounds between DRIFT and OPEN: a curve is level outside its points, here at 0.
  loop.play(choir, shaped(high.held(), {{DRIFT, 0}, {LIFT, 0.7f}, {OPEN - 12, 1}, {OPEN, 0}}),
            {.loudness = -27, .room = 0.8f});
  // Each gust starts 8 or 9 s before a mark and dies away about a second after it.
  loop.play(wind,
            {{THEME - 8, 6, 84, 0.7f, -0.4f}, {LIFT - 9, 7, 86, 1, 0.3f}, {RETURN - 8, 6, 81, 0.7f, 0.5f}},
            {.loudness = -37, .room = 0.8f});
  // Two notes a beat. The zero at DRIFT - 20 lets the figures creep in under the end of the first
  // theme.
  loop.play(pluck,
            shaped(arpeggio(harmony, BEAT / 2, 62, 1),
                   {{DRIFT - 20, 0}, {DRIFT, 0.8f}, {LIFT + 20, 1}, {OPEN - 8, 0.5f}, {OPEN, 0}}),
            {.loudness = -28, .room = 0.5f, .echo = 0.4f});
  loop.play(glass, stars(harmony, 3.1, 86, 2), {.loudness = -35, .room = 1, .echo = 0.6f});

  loop.play(glass, melody(CALLS, 0, BEAT), {.loudness = -26, .room = 0.8f, .echo = 0.4f});
  // Flute and glass play the same notes, the glass 6 dB lower: it marks the beginnings, the flute
  // holds the lengths. Each theme is a part of its own and so reaches the same loudness.
  for (const auto& theme : {melody(FIRST, THEME, BEAT), melody(ANSWER, LIFT, BEAT)}) {
    loop.play(flute, theme, {.loudness = -23, .room = 0.7f, .echo = 0.2f});
    loop.play(glass, theme, {.loudness = -29, .room = 0.7f, .echo = 0.3f});
  }
  loop.play(cello, melody(BELOW, LIFT, BEAT), {.loudness = -25, .room = 0.5f});
  loop.play(glass, melody(MEMORY, OPEN, BEAT), {.loudness = -27, .room = 0.8f, .echo = 0.4f});

  Stage opening(16 * BEAT, false, SPACE);
  opening.play(glass, melody("-:0.3 D5:1 A5:4", 0, BEAT), {.loudness = -26, .room = 0.8f});

  const Harmony end("Gmaj9/D:9 Dadd9:12", BEAT, 5, 45, 74);
  // finish cuts off the first SWELL seconds, which hide the pad's attack of 2.6 s. The glass below
  // counts from there and enters 3 s into what remains.
  Stage outro(SWELL + 16, false, SPACE);
  outro.play(pad, end.held(), {.loudness = -20, .room = 0.5f});
  outro.play(bass, end.bass(33), {.loudness = -27, .room = 0.05f});
  outro.play(glass, melody("F#5:1 E5:2 -:1 D5:1 A5:4", SWELL + 3, BEAT),
             {.loudness = -27, .room = 0.8f, .echo = 0.3f});
  // The intro rises for 4 s, and the outro fades over the last 12 of its 16 s.
  return finish(loop.mix(), opening.mix(), outro.mix(), 4, 12);
}
