/*
 * Reads the sound files once a mixer is given, then plays them by effect; without a mixer init()
 * loads nothing and play() stays silent.
 */
#include "ui/sfx.h"

#include <string>

#include "platform/platform.h"

namespace {

constexpr int64_t APART = 350;

struct Loaded {
  const char* name;
  SoundFile file = {};
  // Lets the first play through even at uptime 0.
  int64_t playedAt = -APART;
};
// In the order of Sfx::Effect, whose values index it.
Loaded effects[] = {{"launch"}, {"burn"}, {"orbit"}, {"drop"}, {"build"}, {"done"}, {"news"}, {"jump"}};
Mixer* output = nullptr;

}  // namespace

void Sfx::init(Mixer* mixer) {
  output = mixer;
  if (!mixer) return;
  for (Loaded& effect : effects) effect.file = kx_read_sound("sfx_" + std::string(effect.name) + ".ogg");
}

void Sfx::play(Effect effect, float volume) {
  if (!output || !enabled || level <= 0.001f) return;
  Loaded& played = effects[effect];
  const int64_t now = kx_time_uptime_ms();
  if (now - played.playedAt < APART) return;
  played.playedAt = now;
  output->play(played.file, nullptr, volume * 0.6f * level);
}
