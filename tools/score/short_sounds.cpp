// What answers a player's deeds: short and soft, to be heard hundreds of times. They are in the songs' key.
#include "harmony.h"
#include "orchestra.h"
#include "songs.h"

namespace {

constexpr Stage::Space SPACE{.ring = 1.5f, .brightness = 6000, .echo = 0.19f, .again = 0.3f};

// Struck keeps nothing between notes, so these can be shared by all sounds. A Bowed gathers tables
// and is made anew in each.
const Struck GLASS(orchestra::GLASS), PLUCK(orchestra::PLUCK);

// Wind of an engine.
Bowed blast(float attack, float release, float cutoff) {
  // At 900 cents the deviation is a third of a harmonic's frequency, so from the third harmonic on
  // the bands run into each other and leave little of a pitch.
  return Bowed({.smear = 900,
                .steady = 0,
                .slope = 0.9f,
                .attack = attack,
                .release = release,
                .cutoff = cutoff,
                .width = 0.6f});
}

// A hum that slides by octaves.
Struck slide(float attack, float ring, float octaves, float time) {
  // The pitch written in the note is where the slide starts; octaves says how far it goes, up or
  // down. The notes' lengths, often 0 below, don't matter to a Struck.
  return Struck(
      {.partials = {{1, 1, ring}, {2, 0.5f, ring}, {3, 0.25f, ring * 0.8f}, {4, 0.12f, ring * 0.6f}},
       .attack = attack,
       .shimmer = 1.5f,
       .bend = octaves,
       .bendTime = time});
}

void launch(Stage& stage) {
  Bowed roar = blast(0.35f, 1.3f, 900), rumble = blast(0.2f, 1.2f, 260);
  stage.play(roar, {{0, 0.5, 62, 1}}, {.loudness = -22, .room = 0.3f});
  stage.play(rumble, {{0, 0.6, 45, 1}}, {.loudness = -24, .room = 0.1f});
  stage.play(slide(0.3f, 1.1f, 1.2f, 0.6f), {{0.05, 0, 50, 1}}, {.loudness = -21, .room = 0.4f});
}

void burn(Stage& stage) {
  Bowed jet = blast(0.06f, 0.55f, 1300), rumble = blast(0.04f, 0.5f, 300);
  stage.play(jet, {{0, 0.25, 69, 1}}, {.loudness = -23, .room = 0.2f});
  stage.play(rumble, {{0, 0.3, 47, 1}}, {.loudness = -23, .room = 0.1f});
}

void orbit(Stage& stage) {
  stage.play(GLASS, melody("A4:1 E5:1", 0, 0.19), {.loudness = -20, .room = 0.6f, .echo = 0.2f});
}

void drop(Stage& stage) {
  // Falls by 1.1 octaves from 74 to about 61, with two thirds of the way done after 0.07 s.
  stage.play(slide(0.006f, 0.3f, -1.1f, 0.07f), {{0, 0, 74, 1}}, {.loudness = -20, .room = 0.3f});
  // The level of 0.6 makes this lone stroke duller, not quieter, because Stage::add brings the
  // whole part to its loudness anyway.
  stage.play(PLUCK, {{0.09, 0, 69, 0.6f}}, {.loudness = -26, .room = 0.5f});
}

void build(Stage& stage) {
  const Struck wood(
      {.partials = {{1, 1, 0.25f}, {2.71f, 0.5f, 0.12f}, {5.15f, 0.2f, 0.06f}}, .attack = 0.002f});
  stage.play(wood, {{0, 0, 62, 0.8f, -0.2f}, {0.11, 0, 69, 1, 0.2f}}, {.loudness = -20, .room = 0.25f});
  // Together with the second knock, to give it weight.
  stage.play(Struck(orchestra::DRUM), {{0.11, 0, 50, 1}}, {.loudness = -26, .room = 0.1f});
}

void done(Stage& stage) {
  const auto rise = melody("D5:1 F#5:1 A5:1 D6:1", 0, 0.095);
  stage.play(PLUCK, rise, {.loudness = -21, .room = 0.4f});
  stage.play(GLASS, rise, {.loudness = -24, .room = 0.7f, .echo = 0.2f});
}

void news(Stage& stage) {
  const auto pings = melody("B5:1 B5:1.6 F#5:1", 0, 0.14);
  stage.play(GLASS, pings, {.loudness = -21, .room = 0.5f, .echo = 0.25f});
  stage.play(PLUCK, pings, {.loudness = -25, .room = 0.3f});
}

void jump(Stage& stage) {
  // Attack and length are both 0.6 s, so the rush peaks just as it ends. The drum falls at 0.62 s,
  // and after a rest of 0.07 s the glass follows at 0.67 s.
  Bowed rush = blast(0.6f, 0.9f, 2200);
  stage.play(rush, {{0, 0.6, 74, 1}}, {.loudness = -24, .room = 0.6f});
  stage.play(slide(0.45f, 1, 2, 0.5f), {{0, 0, 45, 1}}, {.loudness = -23, .room = 0.5f});
  stage.play(Struck(orchestra::DRUM), {{0.62, 0, 45, 1}}, {.loudness = -24, .room = 0.5f});
  stage.play(GLASS, melody("-:1 E6:1 A6:1 D7:1", 0.6, 0.07), {.loudness = -30, .room = 1, .echo = 0.5f});
}

}  // namespace

std::vector<Sound> shortSounds() {
  // The seconds leave time for echo and room. What still sounds at the end is dropped by
  // Track::add, and finish fades the last 0.3 s so that this isn't a cut.
  constexpr struct {
    const char* name;
    double seconds;
    void (*play)(Stage&);
  } SOUNDS[] = {{"launch", 2.6, launch}, {"burn", 1.4, burn}, {"orbit", 2.2, orbit}, {"drop", 1, drop},
                {"build", 0.9, build},   {"done", 2.2, done}, {"news", 2, news},     {"jump", 2.8, jump}};
  std::vector<Sound> all;
  for (const auto& sound : SOUNDS) {
    // A new stage for each, as mix gives its track away and can't be called twice.
    Stage stage(sound.seconds, false, SPACE);
    sound.play(stage);
    all.push_back({sound.name, finish(stage.mix())});
  }
  return all;
}
