// Around a black hole: deep and dark. What rings there sinks, as light and time do.
#include "orchestra.h"
#include "patterns.h"
#include "songs.h"

namespace {

// A beat is one second, so the lengths in the texts below and the plain times in the curves are on
// the same scale.
constexpr double BEAT = 1;
constexpr Stage::Space SPACE{.ring = 9, .brightness = 3200, .echo = 2.3f, .again = 0.6f};

// The rows last 72, 60 and 44 beats, 176 s in all; LIGHT and DARK are the starts of the second and
// third.
constexpr const char* CHORDS =
    "F#5b9:16 F#m:14 Gmaj7/F#:16 Em9/F#:14 F#5b9:12 "
    "Bm9/F#:14 Dmaj7/F#:16 Gmaj7#11/F#:16 Em11/F#:14 "
    "F#mb6:14 Gmaj7/F#:14 F#5:16";
constexpr double LIGHT = 72 * BEAT, DARK = 132 * BEAT;

constexpr const char* LAMENT =
    "-:4 B3:4 D4:4 F#4:10 -:2 E4:4 C#4:4 D4:8 "
    "-:4 B3:4 D4:4 C#4:8 -:2 A3:4 B3:8";
constexpr const char* BELLS =
    "-:7 C#6:9 G5:14 -:5 F#5:17 -:3 D6:11 C#6:16 -:8 F#6:8 A5:9 "
    "E6:13 D6:11 -:6 B5:15 G5:12 C#6:11 -:4 F#5:10";
// The gaps vary from 12 to 18 s, so the strokes don't settle into a metre.
constexpr const char* PULSE = "F#1:13 F#1:17 F#1:12 F#1:18 F#1:14 F#1:16 F#1:12 F#1:17 F#1:15 F#1:13 F#1:16";

}  // namespace

Song blackHole() {
  Bowed pad(orchestra::PAD), choir(orchestra::CHOIR), cello(orchestra::CELLO), wind(orchestra::WIND);
  Bowed drone({.smear = 3,
               .steady = 0.97f,
               .slope = 1,
               .attack = 7,
               .release = 7,
               .cutoff = 330,
               .wander = 1,
               .width = 0.6f});
  const Struck gong(orchestra::GONG);
  // A copy is bent, not the shared glass, and both values must be set before the instrument is
  // built from it.
  Struck::Timbre sinks = orchestra::GLASS;
  sinks.bend = -0.6f;
  sinks.bendTime = 5;
  const Struck falling(sinks);
  const Harmony harmony(CHORDS, BEAT, 4, 42, 67), high(CHORDS, BEAT, 3, 59, 79);
  const double length = harmony.length();

  Stage loop(length, true, SPACE);
  // Pairs a hair apart, which beat slowly.
  loop.play(drone,
            {{0, length, 30, 1},
             {0, length, 42, 0.7f},
             {0, length, 42.03f, 0.7f},
             {0, length, 49, 0.4f},
             {0, length, 49.014f, 0.4f}},
            {.loudness = -24, .room = 0.3f});
  loop.play(pad, shaped(harmony.held(), {{0, 0.8f}, {LIGHT, 1}, {DARK, 0.9f}}),
            {.loudness = -22, .room = 0.8f});
  // The choir is silent for 30 s, at half strength at LIGHT, full at 102 s, and fades out over the
  // next 30 s to be gone at DARK.
  loop.play(choir, shaped(high.held(), {{30, 0}, {LIGHT, 0.5f}, {LIGHT + 30, 1}, {DARK, 0}}),
            {.loudness = -26, .room = 1.2f});
  loop.play(
      wind,
      {{8, 16, 70, 1, -0.6f}, {52, 14, 74, 0.8f, 0.6f}, {100, 18, 72, 0.8f, -0.4f}, {146, 14, 69, 1, 0.5f}},
      {.loudness = -33, .room = 0.8f});
  // The lament lasts 74 beats from LIGHT, so its last note ends at 146 s, 14 s into the dark
  // section.
  loop.play(cello, melody(LAMENT, LIGHT, BEAT), {.loudness = -26, .room = 1.2f});
  loop.play(falling, melody(BELLS, 0, BEAT), {.loudness = -29, .room = 1.8f, .echo = 0.7f});
  loop.play(gong, melody(PULSE, 3, BEAT), {.loudness = -28, .room = 0.5f});

  Stage opening(26 * BEAT, false, SPACE);
  // The short rests in front set the gong at 0.2 s and the glass at 1 s, so the two don't strike
  // together.
  opening.play(gong, melody("-:0.2 F#2:4", 0, BEAT), {.loudness = -25, .room = 1});
  opening.play(falling, melody("-:1 C#6:4", 0, BEAT), {.loudness = -28, .room = 1.5f});

  const Harmony end("Gmaj7/F#:9 F#5:16", BEAT, 4, 42, 67);
  Stage outro(SWELL + 17, false, SPACE);
  // Pitch 42 is about 92.5 Hz and 42.03 lies some 0.16 Hz above it, so the pair swells about once
  // in six seconds, twice or so in this note.
  outro.play(drone, {{0, 14, 42, 1}, {0, 14, 42.03f, 1}}, {.loudness = -27, .room = 0.3f});
  outro.play(pad, end.held(), {.loudness = -21, .room = 0.8f});
  outro.play(falling, melody("C#6:4 F#5:5", SWELL + 3, BEAT), {.loudness = -29, .room = 1.5f, .echo = 0.5f});
  return finish(loop.mix(), opening.mix(), outro.mix(), 5, 13);
}
