#include "ui/music.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "ui/sfx.h"

namespace {

using Samples = std::vector<float>;
constexpr size_t STEP = 2 * Mixer::RATE / 60;  // left and right

double power(std::span<const float> samples) {
  double sum = 0;
  for (const float sample : samples) sum += double(sample) * sample;
  return sum / double(samples.size());
}

// Plays alone, at the level of a song that has faded in.
Samples recorded(const std::string& first, const std::string& loop, size_t size) {
  Mixer mixer;
  const SoundPtr sound =
      mixer.play(kx_read_sound(first + ".ogg"), loop.empty() ? nullptr : kx_read_sound(loop + ".ogg"), 0.85f);
  Samples all(size);
  mixer.mix(all);
  return all;
}

struct MusicTest : testing::Test {
  Mixer mixer;
  AmbientMusic music{&mixer};

  Samples step(AmbientMusic::Song song) {
    Samples out(STEP);
    music.update(song);
    mixer.mix(out);
    return out;
  }
  Samples play(AmbientMusic::Song song, double seconds) {
    Samples all;
    for (int i = 0; i < int(seconds * 60); ++i) {
      const Samples next = step(song);
      all.insert(all.end(), next.begin(), next.end());
    }
    return all;
  }
  // Music begins a moment after the start, when its files are there.
  void begin(AmbientMusic::Song song) {
    while (power(step(song)) == 0) {
    }
  }
};

// A click is rougher than what is before and after it; a struck note stays rough for a while.
double worstClick(const Samples& samples) {
  constexpr size_t WINDOW = 64;
  std::vector<double> rough;
  for (size_t at = 6; at + WINDOW <= samples.size(); at += WINDOW) {
    double most = 1e-3;
    for (size_t i = at; i < at + WINDOW; ++i)
      most = std::max(most, std::fabs(double(samples[i]) - 3 * samples[i - 2] + 3 * samples[i - 4] - samples[i - 6]));
    rough.push_back(most);
  }
  double worst = 0;
  for (size_t i = 2; i + 2 < rough.size(); ++i)
    worst = std::max(worst, rough[i] / std::max(rough[i - 2], rough[i + 2]));
  return worst;
}

TEST(Songs, LoopWithoutASeam) {
  for (const std::string song : {"def", "gal", "bh", "alert"}) {
    const Samples all = recorded(song + "_intro", song + "_loop", 2 * Mixer::RATE * size_t(600));
    EXPECT_LT(worstClick(all), 0.1) << song;
    const auto loud = std::span(all).subspan(2 * Mixer::RATE);
    double least = 1;
    for (size_t at = 0; at + Mixer::RATE <= loud.size(); at += Mixer::RATE)
      least = std::min(least, power(loud.subspan(at, Mixer::RATE)));
    EXPECT_GT(least, 1e-4) << song;
  }
}

}  // namespace
