// Music and effects: any number of Ogg Vorbis streams, mixed as the sound device asks for more. Decoding
// takes less than a hundredth of the time that the sound lasts, so nothing is decoded ahead and memory holds
// only the files.
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

struct stb_vorbis;

// A whole Ogg Vorbis file, stereo at 48 kHz.
using SoundFile = std::shared_ptr<const std::vector<std::byte>>;
SoundFile kx_read_sound(std::string_view asset);  // null if it is missing

// One playing sound. The game's thread holds it to steer it; letting go of it doesn't stop it.
class SoundStream {
 public:
  void setVolume(float to) { volume = to; }
  void stop() { stopping = true; }
  bool ended() const { return over; }
  int leftMs() const;  // until its end; of a stream that loops, until the loop begins

 private:
  friend class Mixer;
  struct Close {
    void operator()(stb_vorbis* decoder) const;
  };
  struct Part {
    explicit Part(SoundFile file);
    SoundFile file;
    std::unique_ptr<stb_vorbis, Close> decoder;  // none for a missing or damaged file
  };

  SoundStream(SoundFile first, SoundFile loop, float volume);
  bool mixInto(std::span<float> out);  // false at the end
  int read(std::span<float> out);      // frames
  void smooth(std::span<float> piece);

  Part first, loop;
  stb_vorbis* playing;
  int length;  // frames of the first part
  float gain;  // reached so far on the way to the volume

  std::array<float, 4> last{};  // two frames
  std::array<float, 2> step{};  // between the last two parts, left and right
  int stepLeft = 0;             // frames over which it's still to be spread

  std::atomic<int> played = 0;
  std::atomic<float> volume;
  std::atomic<bool> stopping = false, over = false;
};
using SoundPtr = std::shared_ptr<SoundStream>;

class Mixer {
 public:
  static constexpr int RATE = 48000;

  // Plays the first file and then, if there is one, the loop over and over, joined to the sample. None if
  // a file can't be played or too much sounds already. Takes a fraction of a millisecond.
  SoundPtr play(SoundFile first, SoundFile loop, float volume);

  // The next samples, left and right in turn. Called on the device's thread; never waits for the game's, and
  // neither takes nor frees memory.
  void mix(std::span<float> out);

 private:
  // The game's thread fills a slot that sounds no more, and frees there what ended.
  struct Slot {
    SoundPtr stream;
    std::atomic<SoundStream*> sounding = nullptr;
  };
  std::array<Slot, 32> slots;
};

// What the sound device plays; null where there is none, or no window. Opened by the first call.
Mixer* kx_audio();
