// The galaxy map: wider and slower, a little mysterious.
#include "orchestra.h"
#include "patterns.h"
#include "songs.h"

namespace {

// One second, so that beats and seconds are the same number here.
constexpr double BEAT = 1;
constexpr Stage::Space SPACE{.ring = 9, .brightness = 5000, .echo = float(BEAT * 1.5), .again = 0.55f};

constexpr const char* CHORDS =
    "Em9:14 Aadd9/E:10 Em11:12 Dmaj9/E:12 "
    "Gmaj9:12 F#m11:12 Em9:12 Asus2:12 "
    "Bm9:14 Gmaj7#11:14 "
    "Em9:10 Gmaj9:10 Dmaj9:10 Aadd9/C#:10 Bm11:10 F#m7:10 "
    "Gmaj9/E:12 Bm7/E:12";
// Each mark is the sum of the lines of CHORDS before it: 48, 48 + 48 = 96, 96 + 28 = 124, 124 + 60
// = 184. Whoever changes a chord's beats has to move the marks after it, since melodies and levels
// hang on them.
constexpr double VOICE = 48 * BEAT, BETWEEN = 96 * BEAT, PATTERNS = 124 * BEAT, RETURN = 184 * BEAT;

// Phrases of twelve beats, one to each chord from VOICE on.
constexpr const char* SONG =
    "-:2 B4:3 C#5:1 E5:5 -:1 -:1 C#5:2 A4:2 B4:6 -:1 "
    "-:2 F#5:3 E5:1 B4:5 -:1 -:1 A4:2 B4:2 E5:6";
constexpr const char* FAR = "-:3 D5:2 C#5:2 F#5:6 -:1 -:3 B4:2 D5:2 C#5:6";
// Six figures of ten beats with their rests, one for each chord from PATTERNS to RETURN.
constexpr const char* SIGNS =
    "B5:1.5 E5:1.5 F#5:5 -:2 -:1 B5:1.5 A5:1.5 D5:5 "
    "-:1 -:2 A5:1.5 F#5:1.5 C#5:5 "
    "E5:1.5 A5:1.5 B5:5 -:2 -:1 D5:1.5 F#5:1.5 A5:5 "
    "-:1 -:2 E5:1.5 C#5:1.5 A4:5";

}  // namespace

Song starMap() {
  Bowed pad(orchestra::PAD), bass(orchestra::BASS), air(orchestra::AIR), choir(orchestra::CHOIR),
      soprano(orchestra::SOPRANO), wind(orchestra::WIND);
  const Struck glass(orchestra::GLASS), gong(orchestra::GONG);
  // The same chords twice: five voices for the body, three higher ones for the air above it.
  const Harmony harmony(CHORDS, BEAT, 5, 45, 74), high(CHORDS, BEAT, 3, 62, 83);

  Stage loop(harmony.length(), true, SPACE);
  loop.play(pad,
            shaped(harmony.held(), {{0, 0.9f}, {VOICE, 1}, {BETWEEN, 0.6f}, {PATTERNS, 1}, {RETURN, 0.8f}}),
            {.loudness = -21, .room = 0.8f});
  // The points a second apart work as a switch: bass notes that start from BETWEEN on are dropped,
  // and the one at PATTERNS is back at full level.
  loop.play(
      bass,
      shaped(harmony.bass(28), {{0, 1}, {BETWEEN - 1, 1}, {BETWEEN, 0}, {PATTERNS - 1, 0}, {PATTERNS, 1}}),
      {.loudness = -30, .room = 0.05f});
  loop.play(air, shaped(high.held(), {{0, 0.6f}, {BETWEEN - 10, 0.6f}, {BETWEEN, 1}, {PATTERNS, 0.6f}}),
            {.loudness = -31, .room = 1});
  // Silent until 24 s, then rising with each new note towards VOICE.
  loop.play(choir,
            shaped(harmony.held(), {{VOICE - 24, 0},
                                    {VOICE, 0.8f},
                                    {BETWEEN, 0.5f},
                                    {PATTERNS, 0},
                                    {PATTERNS + 20, 0.9f},
                                    {RETURN, 0}}),
            {.loudness = -25, .room = 1});
  // WIND needs 6 s to swell and 3 s to go. The second gust starts at 87 s, is full at 93 s and
  // gone at 97 s, so it leads over the mark at 96 s.
  loop.play(wind,
            {{20, 9, 82, 0.8f, -0.7f}, {BETWEEN - 9, 7, 79, 1, 0.6f}, {RETURN - 10, 9, 84, 0.8f, -0.5f}},
            {.loudness = -36, .room = 1});
  loop.play(gong, harmony.bass(47), {.loudness = -29, .room = 1, .echo = 0.2f});
  loop.play(glass, stars(harmony, 2.3, 83, 5), {.loudness = -32, .room = 1, .echo = 0.8f});

  loop.play(soprano, melody(SONG, VOICE, BEAT), {.loudness = -23.5f, .room = 1.1f, .echo = 0.3f});
  // Played apart from SONG to have its own place: quieter, and with more room than direct sound,
  // it seems further off.
  loop.play(soprano, melody(FAR, BETWEEN, BEAT), {.loudness = -27, .room = 1.6f, .echo = 0.4f});
  loop.play(glass, melody(SIGNS, PATTERNS, BEAT), {.loudness = -26, .room = 0.9f, .echo = 0.6f});

  Stage opening(24 * BEAT, false, SPACE);
  opening.play(glass, melody("-:0.3 E5:1.5 B5:4", 0, BEAT), {.loudness = -27, .room = 1});
  opening.play(gong, melody("-:0.2 E3:4", 0, BEAT), {.loudness = -28, .room = 1});

  // The chords last 23 s and the stage only 20, so the pad is still sounding when the track ends,
  // and the fade takes it out. Of the 16 s left after the cut, the last 12 fade.
  const Harmony end("Gmaj9/E:9 Em9:14", BEAT, 5, 45, 74);
  Stage outro(SWELL + 16, false, SPACE);
  outro.play(pad, end.held(), {.loudness = -21, .room = 0.8f});
  outro.play(bass, end.bass(28), {.loudness = -31, .room = 0.05f});
  outro.play(glass, melody("B5:1.5 F#5:1.5 E5:5", SWELL + 4, BEAT),
             {.loudness = -28, .room = 1, .echo = 0.5f});
  return finish(loop.mix(), opening.mix(), outro.mix(), 5, 12);
}
