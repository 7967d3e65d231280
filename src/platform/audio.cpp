/*
 * Decodes Ogg Vorbis streams and adds them up in the callback of the SDL audio device. The game's
 * thread starts a sound with Mixer::play, which puts it in a free slot. The device's thread then
 * pulls samples through mix, mixInto and read until the sound ends or is stopped, and gives the
 * slot back. The threads signal each other through atomics: the slot's sounding pointer, and the
 * stream's volume, stopping, played and over.
 */
#include "platform/audio.h"

#include <SDL.h>
#define STB_VORBIS_HEADER_ONLY
#include <stb_vorbis.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "platform/platform.h"

// 480 frames, which is 10 ms.
static constexpr int SPREAD = Mixer::RATE / 100;

SoundFile kx_read_sound(std::string_view asset) {
  auto bytes = kx_fs_read_asset(asset);
  return bytes ? std::make_shared<const std::vector<std::byte>>(std::move(*bytes)) : nullptr;
}

SoundStream::Part::Part(SoundFile from) : file(std::move(from)) {
  if (!file) return;
  const auto* bytes = reinterpret_cast<const unsigned char*>(file->data());
  // The decoder reads straight from these bytes without copying them, so file has to live as long
  // as the decoder.
  decoder.reset(stb_vorbis_open_memory(bytes, int(file->size()), nullptr, nullptr));
}

void SoundStream::Close::operator()(stb_vorbis* decoder) const { stb_vorbis_close(decoder); }

SoundStream::SoundStream(SoundFile firstFile, SoundFile loopFile, float volume)
    : first(std::move(firstFile)),
      loop(std::move(loopFile)),
      playing(first.decoder.get()),
      length(playing ? int(stb_vorbis_stream_length_in_samples(playing)) : 0),
      gain(volume),
      volume(volume) {}

int SoundStream::leftMs() const { return std::max(0, length - played) / (Mixer::RATE / 1000); }

bool SoundStream::mixInto(std::span<float> out) {
  // Read once: a stop that arrives halfway waits for the next call and gets its fade to silence
  // over a whole buffer.
  const bool last = stopping;
  const float goal = last ? 0 : volume.load();
  const float step = (goal - gain) / float(out.size() / 2);  // no jump in loudness, so no click
  while (!out.empty()) {
    std::array<float, 1024> piece{};
    const int frames = read(std::span(piece).first(std::min(piece.size(), out.size())));
    if (frames == 0) return false;
    for (int i = 0; i < frames; ++i) {
      gain += step;
      out[2 * i] += gain * piece[2 * i];
      out[2 * i + 1] += gain * piece[2 * i + 1];
    }
    played += frames;
    out = out.subspan(2 * frames);
  }
  gain = goal;
  return !last;
}

int SoundStream::read(std::span<float> out) {
  const auto decode = [&] {
    return stb_vorbis_get_samples_float_interleaved(playing, 2, out.data(), int(out.size()));
  };
  int frames = decode();
  if (frames == 0 && loop.decoder) {
    // Only a loop that has run through is rewound; coming from the first part, its decoder already
    // stands at the start.
    if (playing == loop.decoder.get()) stb_vorbis_seek_start(playing);
    playing = loop.decoder.get();
    frames = decode();
    // Carries the last two frames on in a straight line: after 0.1 and 0.2 comes 0.3. If the loop
    // begins with 0.25, the step is 0.05.
    for (int side : {0, 1}) step[side] = 2 * last[2 + side] - last[side] - out[side];
    stepLeft = SPREAD;
  }
  smooth(out.first(2 * frames));
  return frames;
}

// A lossy codec doesn't give back quite what went in. Where two parts of one sound meet, that leaves a small
// step, which is spread over some milliseconds lest it click.
void SoundStream::smooth(std::span<float> piece) {
  for (size_t i = 0; i < piece.size() && stepLeft > 0; i += 2, --stepLeft) {
    // Fades as a square: the first frame gets the whole step, and after 240 of the 480 frames a
    // quarter is left.
    const float part = float(stepLeft) / SPREAD;
    for (int side : {0, 1}) piece[i + side] += step[side] * part * part;
  }
  // If the piece is a single frame, the newer frame in last moves down and the new one takes its
  // place.
  const size_t kept = std::min(piece.size(), last.size());
  std::shift_left(last.begin(), last.end(), kept);
  std::copy(piece.end() - kept, piece.end(), last.end() - kept);
}

SoundPtr Mixer::play(SoundFile first, SoundFile loop, float volume) {
  const auto slot = std::find_if(slots.begin(), slots.end(), [](const Slot& s) { return !s.sounding; });
  if (slot == slots.end()) return {};
  const bool loops = loop != nullptr;
  const SoundPtr stream(new SoundStream(std::move(first), std::move(loop), volume));
  if (!stream->first.decoder || (loops && !stream->loop.decoder)) return {};
  // Lets go of the sound that ended in this slot. sounding is set last, since from then on the
  // device's thread may use the stream.
  slot->stream = stream;
  slot->sounding = stream.get();
  return stream;
}

// Sounds that add up beyond full scale are bent below it, not cut off.
static float soften(float sample) {
  constexpr float KNEE = 0.8f, ROOM = 1 - KNEE;
  const float over = std::fabs(sample) - KNEE;
  // A sum of 1.2 is 0.4 over the knee and gives 0.8 + 0.2 * 0.4 / 0.6 = 0.93. Louder sums come
  // ever closer to 1.
  return over <= 0 ? sample : std::copysign(KNEE + ROOM * over / (over + ROOM), sample);
}

void Mixer::mix(std::span<float> out) {
  std::fill(out.begin(), out.end(), 0.f);
  for (Slot& slot : slots) {
    SoundStream* stream = slot.sounding;
    if (!stream || stream->mixInto(out)) continue;
    // Set while the slot still counts as taken: once sounding is null, play may put another stream
    // there and free this one.
    stream->over = true;
    slot.sounding = nullptr;
  }
  std::transform(out.begin(), out.end(), out.begin(), soften);
}

namespace {

struct SoundDevice {
  Mixer mixer;
  SDL_AudioDeviceID id = 0;

  SoundDevice() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    SDL_AudioSpec format{};
    format.freq = Mixer::RATE;
    format.format = AUDIO_F32SYS;
    format.channels = 2;
    format.samples = 1024;
    format.userdata = &mixer;
    format.callback = [](void* mixer, Uint8* out, int bytes) {
      static_cast<Mixer*>(mixer)->mix({reinterpret_cast<float*>(out), bytes / sizeof(float)});
    };
    // With no changes allowed, SDL converts for a device that works differently, so mix can count
    // on stereo floats at RATE.
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) id = SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0);
    if (id)
      SDL_PauseAudioDevice(id, 0);
    else
      kx_log_line(std::string("There is no sound: ") + SDL_GetError());
  }
  ~SoundDevice() {
    if (id) SDL_CloseAudioDevice(id);
  }
};

}  // namespace

Mixer* kx_audio() {
  // Made once: if opening fails, later calls return null too, without another try.
  static SoundDevice device;
  return device.id ? &device.mixer : nullptr;
}
