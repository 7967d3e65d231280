/*
 * Plays sounds through a Mixer without any audio device and compares the result with what
 * stb_vorbis decodes here. A sound moves on only as mix() is called, so the number of samples
 * asked for is the clock. Samples are stereo and interleaved: RATE of them are half a second, and
 * frame i starts at index 2 * i.
 */
#include "platform/audio.h"

#include <gtest/gtest.h>
#define STB_VORBIS_HEADER_ONLY
#include <stb_vorbis.h>

#include <algorithm>
#include <cmath>

namespace {

using Samples = std::vector<float>;

Samples decoded(const SoundFile& file) {
  stb_vorbis* decoder = stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(file->data()),
                                               int(file->size()), nullptr, nullptr);
  // The stream's length counts frames, so two channels need twice as many samples.
  Samples all(2 * stb_vorbis_stream_length_in_samples(decoder));
  stb_vorbis_get_samples_float_interleaved(decoder, 2, all.data(), int(all.size()));
  stb_vorbis_close(decoder);
  return all;
}

// In pieces of an odd size, as some devices ask for them.
Samples mixed(Mixer& mixer, size_t size) {
  Samples all(size);
  // The last piece is whatever remains. 1234 is even, so no piece splits a stereo frame.
  for (size_t at = 0; at < size; at += 1234)
    mixer.mix(std::span(all).subspan(at, std::min<size_t>(1234, size - at)));
  return all;
}

struct MixerTest : testing::Test {
  Mixer mixer;
  SoundFile drop = kx_read_sound("sfx_drop.ogg"), build = kx_read_sound("sfx_build.ogg");
};

TEST_F(MixerTest, JoinsPartsToTheSample) {
  // The first part is played once and the second over and over: drop, then three rounds of build,
  // all at half volume.
  Samples expected = decoded(drop);
  for (int round = 0; round < 3; ++round) {
    const Samples loop = decoded(build);
    expected.insert(expected.end(), loop.begin(), loop.end());
  }
  for (float& sample : expected) sample *= 0.5f;

  const SoundPtr sound = mixer.play(drop, build, 0.5f);
  const Samples mix = mixed(mixer, expected.size());
  // Where parts meet, a small step is smoothed.
  for (size_t i = 0; i < mix.size(); ++i) ASSERT_NEAR(mix[i], expected[i], 1e-4f) << i;
  // The second part repeats without end, so three rounds don't finish the sound.
  EXPECT_FALSE(sound->ended());
}

TEST_F(MixerTest, EndsASoundAndMakesRoomForOthers) {
  const SoundPtr first = mixer.play(drop, nullptr, 1);
  EXPECT_NEAR(first->leftMs(), 1000, 1);
  mixed(mixer, Mixer::RATE);  // half a second
  EXPECT_NEAR(first->leftMs(), 500, 1);
  // play() returns null once there is no more room, which ends the loop.
  int more = 0;
  while (mixer.play(drop, nullptr, 1)) ++more;
  EXPECT_GT(more, 20);

  // A second and one frame more, enough to take the sounds that were just started past their end.
  mixed(mixer, 2 * Mixer::RATE + 2);
  EXPECT_TRUE(first->ended());
  // A hundred zeros, which is silence.
  EXPECT_EQ(mixed(mixer, 100), Samples(100));
  EXPECT_TRUE(mixer.play(drop, nullptr, 1));
}

TEST_F(MixerTest, ChangesVolumeWithoutAStep) {
  const SoundPtr sound = mixer.play(build, build, 1);
  const auto gainAt = [&](const Samples& mix, size_t frame) {  // where the sound itself isn't near zero
    const Samples whole = decoded(build);
    return mix[2 * frame] / whole[2 * frame];
  };
  sound->stop();
  // 1024 frames, the length of the fade after stop(). The gain falls evenly: at frame 511 it is 1
  // - 512 / 1024, a half.
  Samples mix(2048);
  mixer.mix(mix);
  size_t loudest = 0;
  const Samples whole = decoded(build);
  // In these frames the gain goes from about 0.61 to 0.41, far from both ends. The loudest one is
  // taken because dividing by a sample near zero would tell nothing.
  for (size_t i = 400; i < 600; ++i)
    if (std::fabs(whole[2 * i]) > std::fabs(whole[2 * loudest])) loudest = i;
  EXPECT_NEAR(gainAt(mix, loudest), 1 - float(loudest + 1) / 1024, 1e-3);
  EXPECT_TRUE(sound->ended());
}

TEST_F(MixerTest, NeverGoesBeyondFullScale) {
  // The returned pointers are dropped, and the mixer plays the sounds all the same.
  for (int i = 0; i < 20; ++i) mixer.play(drop, nullptr, 1);
  const Samples mix = mixed(mixer, Mixer::RATE);
  // Compared without the sign, as the peak may lie below zero.
  const float peak = std::fabs(*std::max_element(
      mix.begin(), mix.end(), [](float a, float b) { return std::fabs(a) < std::fabs(b); }));
  EXPECT_GT(peak, 0.9f);
  EXPECT_LE(peak, 1);
}

TEST_F(MixerTest, RefusesWhatItCantPlay) {
  // The beginning of a real file, too short to be played. It is refused as the first part and as
  // the repeated one.
  const auto damaged = std::make_shared<std::vector<std::byte>>(drop->begin(), drop->begin() + 100);
  EXPECT_FALSE(mixer.play(kx_read_sound("sfx_none.ogg"), nullptr, 1));
  EXPECT_FALSE(mixer.play(damaged, nullptr, 1));
  EXPECT_FALSE(mixer.play(drop, damaged, 1));
}

}  // namespace
