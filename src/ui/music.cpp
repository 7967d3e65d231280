/*
 * Decides at each step which parts of songs sound and how loud. update fades out a song that is no
 * longer wanted, starts the wanted one, then moves every fade on and drops voices whose sound has
 * ended. The files load on another thread, and until they are there update does nothing.
 */
#include "ui/music.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <numbers>
#include <string>
#include <utility>

namespace {

// Fade per step: a full one takes 60 or 120 steps.
constexpr float FAST = 1 / 60.f, SLOW = 1 / 120.f;

}  // namespace

AmbientMusic::AmbientMusic(Mixer* mixer) : mixer(mixer) {
  // load uses no member, so it can run beside everything else. The destructor waits for it, as
  // futures from std::async do.
  if (mixer) loading = std::async(std::launch::async, load);
}

AmbientMusic::Library AmbientMusic::load() {
  const auto song = [](const std::string& name) {
    return Files{kx_read_sound(name + "_intro.ogg"), kx_read_sound(name + "_loop.ogg"),
                 kx_read_sound(name + "_outro.ogg")};
  };
  // In the order of Song, whose values index this array.
  return {song("def"), song("gal"), song("bh"), song("alert")};
}

void AmbientMusic::update(Song wanted) {
  if (loading.valid()) {
    if (loading.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    files = loading.get();
  }
  if (!mixer) return;

  // leave sets the target to 0, so current() then finds nothing and the wanted song can enter in
  // the same step.
  if (Voice* now = current(); now && now->song != wanted) leave(*now, wanted);
  if (enabled && !current() && (wanted == ALERT || !alarmRinging())) enter(wanted);
  std::erase_if(voices, [&](Voice& voice) { return !voice.step(level); });
}

void AmbientMusic::setEnabled(bool on) {
  if (enabled && !on)
    for (Voice& voice : voices) voice.fadeTo(0, FAST);
  enabled = on;
}

void AmbientMusic::setLevel(float to) { level = std::clamp(to, 0.f, 1.f); }

// An alarm cuts in; any other song waits for no one and lets the last one end with its outro.
void AmbientMusic::leave(Voice& voice, Song next) {
  voice.fadeTo(0, next == ALERT ? FAST : SLOW);
  if (next == ALERT) return;
  const Song song = voice.song;
  play({.song = song, .outro = true, .fade = 0, .target = 1, .rate = SLOW}, files[song].outro, nullptr);
}

// A song that is just ending comes back with its loop, in place of its outro.
void AmbientMusic::enter(Song song) {
  bool ending = false;
  for (Voice& voice : voices) {
    if (!voice.outro || voice.song != song) continue;
    voice.fadeTo(0, FAST);
    ending = true;
  }
  const Files& parts = files[song];
  // An intro starts at full volume; a returning loop fades in from 0 against the outro.
  play({.song = song, .outro = false, .fade = ending ? 0.f : 1.f, .target = 1, .rate = FAST},
       ending ? parts.loop : parts.intro, parts.loop);
}

void AmbientMusic::play(Voice voice, const SoundFile& first, const SoundFile& loop) {
  voice.sound = mixer->play(first, loop, voice.volume(level));
  // Only voices with a sound are stored; step and alarmRinging use it unchecked.
  if (voice.sound) voices.push_back(std::move(voice));
}

AmbientMusic::Voice* AmbientMusic::current() {
  const auto found = std::find_if(voices.begin(), voices.end(),
                                  [](const Voice& voice) { return !voice.outro && voice.target > 0; });
  return found == voices.end() ? nullptr : &*found;
}

// An alarm's outro is heard nearly to its end before another song begins.
bool AmbientMusic::alarmRinging() const {
  return std::any_of(voices.begin(), voices.end(), [](const Voice& voice) {
    return voice.outro && voice.song == ALERT && voice.sound->leftMs() > 1500;
  });
}

float AmbientMusic::Voice::volume(float level) const {
  // The sine keeps a crossfade's power even: halfway, both voices have 0.71 of their full volume,
  // and the two squares add up to 1.
  return level * 0.85f * float(std::sin(fade * std::numbers::pi / 2));
}

bool AmbientMusic::Voice::step(float level) {
  fade = fade < target ? std::min(fade + rate, target) : std::max(fade - rate, target);
  if (fade <= 0 && target <= 0)
    sound->stop();
  else
    sound->setVolume(volume(level));
  return !sound->ended();
}
