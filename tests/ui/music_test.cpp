#include "ui/music.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <span>
#include <string>
#include <vector>

#include "ui/sfx.h"

namespace {

using Samples = std::vector<float>;
constexpr size_t STEP = 2 * Mixer::RATE / 60;  // left and right
constexpr float FULL = 0.85f;                  // volume of a song that has faded in

double power(std::span<const float> samples) {
  double sum = 0;
  for (const float sample : samples) sum += double(sample) * sample;
  return sum / double(samples.size());
}

double quietestHalfSecond(std::span<const float> samples) {
  double least = 1;
  for (size_t at = 0; at + Mixer::RATE <= samples.size(); at += Mixer::RATE)
    least = std::min(least, power(samples.subspan(at, Mixer::RATE)));
  return least;
}

// Part of a file, followed by its loop if it has one, as the mixer plays it alone.
Samples recorded(const std::string& file, const std::string& loop, double from, double seconds) {
  Mixer mixer;
  mixer.play(kx_read_sound(file + ".ogg"), loop.empty() ? nullptr : kx_read_sound(loop + ".ogg"), FULL);
  Samples skipped(2 * size_t(from * Mixer::RATE)), all(2 * size_t(seconds * Mixer::RATE));
  mixer.mix(skipped);
  mixer.mix(all);
  return all;
}

// A click is rougher than what comes before and after it; a struck note stays rough for a while.
double worstClick(const Samples& samples) {
  constexpr size_t WINDOW = 64;
  std::vector<double> rough;
  for (size_t at = 6; at + WINDOW <= samples.size(); at += WINDOW) {
    double most = 1e-3;
    for (size_t i = at; i < at + WINDOW; ++i)
      most = std::max(
          most, std::fabs(double(samples[i]) - 3 * samples[i - 2] + 3 * samples[i - 4] - samples[i - 6]));
    rough.push_back(most);
  }
  double worst = 0;
  for (size_t i = 2; i + 2 < rough.size(); ++i)
    worst = std::max(worst, rough[i] / std::max(rough[i - 2], rough[i + 2]));
  return worst;
}

TEST(Songs, LoopWithoutASeamOrSilence) {
  for (const std::string song : {"def", "gal", "bh", "alert"}) {
    const Samples all = recorded(song + "_intro", song + "_loop", 0, 250);  // well into the second round
    EXPECT_LT(worstClick(all), 4) << song;
    EXPECT_GT(quietestHalfSecond(std::span(all).subspan(4 * Mixer::RATE)), 1e-4) << song;
  }
}

struct AmbientMusicTest : testing::Test {
  Mixer mixer;
  AmbientMusic music{&mixer};

  // Music begins a moment after the start, when its files are there.
  void SetUp() override {
    while (power(play(AmbientMusic::DEFAULT, 1)) == 0) {}
  }
  Samples play(AmbientMusic::Song song, int steps) {
    Samples all(size_t(steps) * STEP);
    for (int i = 0; i < steps; ++i) {
      music.update(song);
      mixer.mix(std::span(all).subspan(size_t(i) * STEP, STEP));
    }
    return all;
  }
  // Nothing else is to be heard; the gain may be a hair off after a fade.
  void expectAlone(const Samples& mix, const Samples& expected) {
    for (size_t i = 0; i < mix.size(); ++i) ASSERT_NEAR(mix[i], expected[i], 1e-3f) << i;
  }
};

TEST_F(AmbientMusicTest, FadesFromSongToSongWithoutSilence) {
  Samples all;
  for (const auto song : {AmbientMusic::DEFAULT, AmbientMusic::GALAXY, AmbientMusic::DEFAULT,
                          AmbientMusic::BLACK_HOLE, AmbientMusic::ALERT, AmbientMusic::GALAXY}) {
    const Samples part = play(song, 20 * 60);
    all.insert(all.end(), part.begin(), part.end());
  }
  EXPECT_GT(quietestHalfSecond(std::span(all).subspan(2 * Mixer::RATE)), 2e-4);
  EXPECT_LT(worstClick(all), 4);
}

TEST_F(AmbientMusicTest, LetsAnAlarmCutInAndEnd) {
  play(AmbientMusic::DEFAULT, 300);
  play(AmbientMusic::ALERT, 61);
  expectAlone(play(AmbientMusic::ALERT, 60), recorded("alert_intro", "", 61 / 60., 1));

  play(AmbientMusic::DEFAULT, 121);  // only the alarm's outro, though another song is wanted
  expectAlone(play(AmbientMusic::DEFAULT, 600), recorded("alert_outro", "", 121 / 60., 10));
  play(AmbientMusic::DEFAULT, 240);  // its end, over which the song begins
  EXPECT_GT(power(play(AmbientMusic::DEFAULT, 60)), 1e-4);
}

TEST_F(AmbientMusicTest, TakesUpTheLoopOfASongThatIsEnding) {
  play(AmbientMusic::ALERT, 121);
  play(AmbientMusic::DEFAULT, 121);
  play(AmbientMusic::ALERT, 61);
  expectAlone(play(AmbientMusic::ALERT, 60), recorded("alert_loop", "", 61 / 60., 1));
}

TEST_F(AmbientMusicTest, FallsSilentWhenSwitchedOff) {
  music.setEnabled(false);
  play(AmbientMusic::GALAXY, 61);
  EXPECT_EQ(power(play(AmbientMusic::GALAXY, 60)), 0);
  music.setEnabled(true);
  EXPECT_GT(power(play(AmbientMusic::GALAXY, 120)), 0);
  music.setLevel(0);
  play(AmbientMusic::GALAXY, 1);
  EXPECT_EQ(power(play(AmbientMusic::GALAXY, 60)), 0);
}

TEST(Sfx, DropsQuickRepeatsOfOneEffect) {
  const auto heard = [](std::initializer_list<Sfx::Effect> effects) {
    Mixer mixer;
    Sfx::init(&mixer);
    for (const Sfx::Effect effect : effects) Sfx::play(effect);
    Samples all(Mixer::RATE);
    mixer.mix(all);
    Sfx::init(nullptr);
    return power(all);
  };
  EXPECT_GT(heard({Sfx::DONE}), 1e-4);
  EXPECT_EQ(heard({Sfx::DONE}), 0);  // just played
  EXPECT_GT(heard({Sfx::DROP}), 0);
  Sfx::level = 0;
  EXPECT_EQ(heard({Sfx::NEWS}), 0);
  Sfx::level = 1;
  EXPECT_GT(heard({Sfx::NEWS}), 0);
}

}  // namespace
