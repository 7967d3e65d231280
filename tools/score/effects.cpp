/*
 * Shapes sound one frame at a time and measures how loud a finished track is. The filters, delays,
 * echo, hall and tape keep their past between calls, so each object serves one signal, fed in
 * order. Delay lines are the base of the echo, the hall and the tape, which differ in what they
 * feed back and how they move the reading point. In a looping track the slow movements of hall and
 * tape are rounded to whole cycles, so that they end where they began.
 */
#include "effects.h"

#include <bit>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;
constexpr size_t BLOCK = 64;

}  // namespace

void Filter::tune(float hertz) {
  // The tangent runs off to infinity at half the sample rate, so the pitch is capped at 0.45 of
  // the rate.
  g = std::tan(TURN / 2 * std::min(hertz / RATE, 0.45f));
  a = 1 / (1 + g * (g + DAMPING));
}

// A power of two lets a mask wrap the position: 1024 becomes 1026, then 2048. Two extra samples
// leave room for the neighbour that read() blends in.
Delay::Delay(size_t longest) : samples(std::bit_ceil(longest + 2)), mask(samples.size() - 1) {}

// One frame less, because the echo reads before it writes: the newest sample is then already a
// frame old.
Echo::Echo(float seconds, float again)
    : left(size_t(seconds * RATE)), right(size_t(seconds * RATE)), frames(seconds * RATE - 1), again(again) {}

Frame Echo::operator()(Frame in) {
  const Frame out = dark(thin({left.read(frames), right.read(frames)}));
  // Input enters on the left only, and each side feeds the other. What is fed back is already
  // filtered, so every repeat is darker; their strengths go 1 on the left, again on the right,
  // again squared on the left.
  left.write((in.left + in.right) / 2 + again * out.right);
  right.write(again * out.left);
  return out;
}

// In a loop of 10 s, 0.31 Hz would make 3.1 cycles; it becomes 3, or 0.3 Hz. A short loop gets at
// least one cycle.
float wholeCycles(const Track& track, float hertz) {
  if (!track.loops) return hertz / RATE;
  const float size = float(track.frames.size());
  return std::max(1.f, std::round(hertz / RATE * size)) / size;
}

Room::Room(const Track& track, float seconds, float brightness)
    : damping(1 - std::exp(-TURN * brightness / RATE)),
      // A longer ring would else be a louder one.
      gain(1.75f * std::sqrt(1 - std::pow(10.f, -6 * 3300 / (seconds * RATE)))) {
  constexpr float SPREAD[SPREADERS] = {229, 337, 613, 887};
  for (const float frames : SPREAD) {
    leftIn.push_back({Delay(1024), frames});
    rightIn.push_back({Delay(1024), frames + 31});
  }
  // Primes, spaced evenly to the ear, so that the echoes never fall together.
  constexpr float LENGTHS[LINES] = {1493, 1627, 1787, 1949, 2137, 2333, 2557, 2797,
                                    3061, 3347, 3671, 4013, 4397, 4813, 5261, 5749};
  for (int i = 0; i < LINES; ++i) {
    lines.emplace_back(8192);
    length[i] = LENGTHS[i];
    // The mixing step makes the sixteen waves four times as strong, which 0.25 undoes. The power
    // then loses 60 dB in the given seconds, whatever the line's length.
    fade[i] = 0.25f * std::pow(10.f, -3 * LENGTHS[i] / (seconds * RATE));
    // Multiplying by 7 shuffles the speeds, 0.11 to 0.665 Hz, so neighbouring lines don't sway
    // nearly alike.
    cycle[i] = wholeCycles(track, 0.11f + 0.037f * float(i * 7 % LINES));
    ago[i] = LENGTHS[i];
  }
}

float Room::Spreader::operator()(float in) {
  constexpr float SPREAD = 0.65f;
  // An all-pass: it spreads a click over time yet leaves the balance of frequencies as it was. A
  // click of 1 gives -0.65 at once, then 0.58, then 0.38.
  const float old = line.read(frames), fresh = in + SPREAD * old;
  line.write(fresh);
  return old - SPREAD * fresh;
}

void Room::sway() {
  constexpr float REACH = 9;
  for (int i = 0; i < LINES; ++i) {
    const double turns = double(time + BLOCK) * cycle[i];
    // The sine is worked out once a block, for the block's end, and the frames between move there
    // in a straight line.
    const float goal = length[i] + REACH * std::sin(TURN * float(turns - std::floor(turns)) + float(i));
    slope[i] = (goal - ago[i]) / BLOCK;
  }
}

Frame Room::operator()(Frame in) {
  if (time++ % BLOCK == 0) sway();
  in = thin(in);
  for (Spreader& spreader : leftIn) in.left = spreader(in.left);
  for (Spreader& spreader : rightIn) in.right = spreader(in.right);

  std::array<float, LINES> waves;
  for (int i = 0; i < LINES; ++i) {
    ago[i] += slope[i];
    low[i] += damping * (lines[i].read(ago[i]) - low[i]);
    waves[i] = low[i] * fade[i];
  }
  Frame out;
  for (int i = 0; i < LINES; i += 4) {
    out.left += waves[i] - waves[i + 2];
    out.right += waves[i + 1] - waves[i + 3];
  }
  // Each line hears all others, at the same strength but with a sign of its own.
  for (int half = 1; half < LINES; half *= 2)
    for (int i = 0; i < LINES; ++i)
      if (!(i & half)) {
        const float a = waves[i], b = waves[i + half];
        waves[i] = a + b;
        waves[i + half] = a - b;
      }
  for (int i = 0; i < LINES; ++i) lines[i].write(waves[i] + (i % 2 ? in.right : in.left));
  return out * gain;
}

Tape::Tape(const Track& track) : slow(wholeCycles(track, 0.31f)), slower(wholeCycles(track, 0.073f)) {}

Frame Tape::operator()(Frame in) {
  left.write(in.left);
  right.write(in.right);
  const double t = double(time++);
  // The delay stays between 160 and 440 frames, within the 1024 of the lines. Its change is what
  // bends the pitch.
  const float ago = 300 + 30 * std::sin(TURN * float(std::fmod(t * slow, 1))) +
                    110 * std::sin(TURN * float(std::fmod(t * slower, 1)));
  return {left.read(ago), right.read(ago)};
}

namespace {

// A filter by its coefficients: b0 b1 b2 a1 a2.
struct Biquad {
  std::array<double, 5> c;
  double first = 0, second = 0;

  double operator()(double in) {
    const double out = c[0] * in + first;
    // The order matters: this needs the old second, which the next line replaces.
    first = c[1] * in - c[3] * out + second;
    second = c[2] * in - c[4] * out;
    return out;
  }
};

// How the ear weighs frequencies, at 48 kHz.
struct Ear {
  Biquad head{{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585}};
  Biquad deaf{{1, -2, 1, -1.99004745483398, 0.99007225036621}};
  double operator()(float in) { return deaf(head(in)); }
};

// The tiny addend keeps silence finite, at about -120.7.
float inLufs(double power) { return float(-0.691 + 10 * std::log10(power + 1e-12)); }

double meanAbove(const std::vector<double>& powers, float gate) {
  double sum = 0, count = 0;
  for (const double power : powers)
    if (inLufs(power) > gate) sum += power, ++count;
  return sum / std::max(count, 1.);
}

}  // namespace

float loudness(const Track& track) {
  constexpr size_t STEP = RATE / 10;  // blocks of 0.4 s overlap by three quarters
  Ear left, right;
  std::vector<double> steps, blocks;
  double sum = 0;
  for (size_t i = 0; i < track.frames.size(); ++i) {
    const double l = left(track.frames[i].left), r = right(track.frames[i].right);
    sum += l * l + r * r;
    if ((i + 1) % STEP == 0) steps.push_back(std::exchange(sum, 0) / STEP);
  }
  // A track under 0.4 s yields no block and so counts as silence.
  for (size_t i = 3; i < steps.size(); ++i)
    blocks.push_back((steps[i] + steps[i - 1] + steps[i - 2] + steps[i - 3]) / 4);
  // Gated twice: blocks above -70 give a first mean, and only those above 10 below that mean count
  // in the result, so quiet passages don't pull it down.
  return inLufs(meanAbove(blocks, inLufs(meanAbove(blocks, -70)) - 10));
}
