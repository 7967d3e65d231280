/*
 * Adds notes to a track in two ways. Bowed reads round and round a table of sound: harmonics draws
 * its spectrum, build gives that random phases and transforms it into stereo samples, and play
 * resamples it to the pitch, filters it and shapes its level. Tables are made at first need and
 * kept in the object, so playing changes a Bowed but not a Struck. Struck needs no table: each
 * partial is a pair of turning, shrinking phasors, one for either side. Both work out their slow
 * changes once per BLOCK.
 */
#include "instruments.h"

#include <cmath>
#include <numbers>

#include "chance.h"
#include "effects.h"

namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;
constexpr size_t BLOCK = 64;  // frames between two looks at what changes slowly
// About 5.5 s at 48 kHz. transform needs a power of two here.
constexpr size_t TABLE = 1 << 18;
constexpr float BIN = float(RATE) / TABLE;  // Hz

// A complex number. Its product, unlike the library's, has no eye on infinities, which would cost half the
// speed.
struct Phasor {
  float x = 0, y = 0;

  Phasor operator*(Phasor o) const { return {x * o.x - y * o.y, x * o.y + y * o.x}; }
  Phasor operator+(Phasor o) const { return {x + o.x, y + o.y}; }
  Phasor operator-(Phasor o) const { return {x - o.x, y - o.y}; }
};
Phasor polar(float length, float angle) { return {length * std::cos(angle), length * std::sin(angle)}; }

// The inverse Fourier transform, in place.
void transform(std::vector<Phasor>& bins) {
  const size_t size = bins.size();
  // Puts the entries in the order of their bit-reversed indices: of eight, 1 changes places with 4
  // and 3 with 6. j is i reversed, counted up from its top bit, and i < j keeps a pair from being
  // swapped back.
  for (size_t i = 1, j = 0; i < size; ++i) {
    size_t bit = size / 2;
    for (; j & bit; bit /= 2) j ^= bit;
    j ^= bit;
    if (i < j) std::swap(bins[i], bins[j]);
  }
  std::vector<Phasor> turns(size / 2);
  for (size_t i = 0; i < turns.size(); ++i) turns[i] = polar(1, TURN * float(i) / float(size));
  // Nothing divides by the size at the end; build sets the level itself.
  for (size_t half = 1; half < size; half *= 2)
    for (size_t start = 0; start < size; start += 2 * half)
      for (size_t i = 0; i < half; ++i) {
        Phasor &a = bins[start + i], &b = bins[start + half + i];
        const Phasor turned = turns[i * (size / 2 / half)] * b;
        b = a - turned;
        a = a + turned;
      }
}

Frame sides(float pan) { return {std::sqrt(1 - pan), std::sqrt(1 + pan)}; }

float hertz(float pitch) { return 440 * std::exp2((pitch - 69) / 12); }

}  // namespace

std::vector<float> Bowed::harmonics(float fundamental) const {
  std::vector<float> levels(TABLE / 2);
  for (int n = 1; float(n) * fundamental < 16000; ++n) {
    const float centre = float(n) * fundamental;
    float level = std::pow(float(n), -timbre.slope);
    if (!timbre.formants.empty()) {
      float shape = 0.03f;
      for (const Formant& f : timbre.formants)
        shape += f.gain * std::exp(-std::pow((centre - f.hertz) / f.width, 2.f));
      level *= shape;
    }
    // Standard deviation of the band in hertz, at least one bin. At 440 Hz a smear of 13 cents
    // gives about 1.7 Hz or 9 bins, and reach ends the band after four times that, 36 bins.
    const float spread = std::max(BIN, centre * (std::exp2(timbre.smear / 1200) - 1) / 2);
    const int middle = int(centre / BIN + 0.5f), reach = int(4 * spread / BIN);
    const int last = std::min(middle + reach, int(levels.size()) - 1);
    // Divided by the root of its width, a band has the same power however wide it is, so steady
    // alone shares it out between noise and tone.
    const float noise = level * std::sqrt((1 - timbre.steady) / spread);
    for (int bin = std::max(1, middle - reach); bin <= last; ++bin)
      levels[bin] += noise * std::exp(-std::pow((float(bin) * BIN - centre) / spread, 2.f) / 2);
    // As strong as the whole band at a share of one half.
    levels[middle] += level * std::sqrt(timbre.steady * std::sqrt(TURN / 2) / BIN);
  }
  return levels;
}

Bowed::Table Bowed::build(float fundamental) const {
  Chance chance(unsigned(fundamental * 100));
  const std::vector<float> levels = harmonics(fundamental);

  // Left and right come out as the real and the imaginary part of one transform.
  std::vector<Phasor> bins(TABLE);
  double power = 0;
  for (size_t bin = 1; bin < levels.size(); ++bin) {
    // 0 up to 80 Hz, half the width at 180 Hz, all of it from 280 Hz.
    const float apart = timbre.width * std::clamp((float(bin) * BIN - 80) / 200, 0.f, 1.f);
    const float phase = chance.upTo(TURN), other = phase + apart * chance.around(TURN / 2);
    const Phasor left = polar(levels[bin], phase), right = polar(levels[bin], other);
    // Left plus i times right. Each side alone is real only if the bin mirrored at TABLE holds its
    // conjugate, so both bins have to be set together.
    bins[bin] = {left.x - right.y, left.y + right.x};
    bins[TABLE - bin] = {left.x + right.y, right.x - left.y};
    power += 2 * levels[bin] * levels[bin];
  }
  transform(bins);

  // The power is the mean square of either side, which brings both to an RMS of 1 whatever the
  // timbre.
  const float gain = float(1 / std::sqrt(power));
  Table table(TABLE);
  std::transform(bins.begin(), bins.end(), table.begin(), [&](Phasor p) { return Frame{p.x, p.y} * gain; });
  return table;
}

void Bowed::play(Track& track, const Note& note) {
  // Only even pitches get tables, so a note is at most a semitone off: 69 reads the table of 70 at
  // 0.944 of its speed.
  const int nearest = 2 * int(std::lround(note.pitch / 2));
  const auto [table, missing] = tables.try_emplace(nearest);
  if (missing) table->second = build(hertz(float(nearest)));
  const Table& samples = table->second;

  Chance chance(unsigned(note.at * 1000) * 128 + unsigned(note.pitch));
  double place = chance.upTo(TABLE);
  const float first = chance.upTo(TURN), second = chance.upTo(TURN), third = chance.upTo(TURN);

  const Frame side = sides(note.pan);
  Filter filter(Filter::LOW, timbre.cutoff);
  float level = 0;
  const size_t start = size_t(note.at * RATE), total = size_t((note.length + timbre.release) * RATE);
  for (size_t done = 0; done < total; done += BLOCK) {
    const float t = float(done) / RATE;
    // In cents. The vibrato sets in after 0.4 s and is full at 1.9 s.
    const float drift = 2 * std::sin(TURN * t / 7.3f + first) + 2 * std::sin(TURN * t / 11.9f + second) +
                        timbre.vibrato * ease((t - 0.4f) / 1.5f) * std::sin(TURN * 4.6f * t + third);
    const double step = std::exp2((note.pitch - float(nearest)) / 12 + drift / 1200);
    filter.tune(timbre.cutoff * std::exp2(timbre.wander * std::sin(TURN * t / 17 + third)));

    const float end = float(done + BLOCK) / RATE;
    // The level for the end of the block, approached in equal steps so that it doesn't click. The
    // release starts at the note's length even if the attack isn't over, and such a note stays
    // below its full level.
    const float goal =
        note.level * ease(end / timbre.attack) * ease(1 - (end - float(note.length)) / timbre.release);
    const float slope = (goal - level) / BLOCK;
    for (size_t i = 0; i < BLOCK; ++i, place += step) {
      const size_t whole = size_t(place);
      const Frame a = samples[whole % TABLE], b = samples[(whole + 1) % TABLE];
      level += slope;
      track.add(start + done + i, filter(a + (b - a) * float(place - double(whole))) * side * level);
    }
  }
}

void Struck::play(Track& track, const Note& note) const {
  struct Ringing {
    Phasor left, right, turnLeft, turnRight;
  };
  const Frame side = sides(note.pan);
  const float pitch = hertz(note.pitch), longer = std::sqrt(440 / pitch);
  std::vector<Ringing> ringing;
  float longest = 0;
  for (const Partial& partial : timbre.partials) {
    const bool upper = partial.ratio > 1.5f;  // a soft stroke is duller
    // Only the real part is heard. From this angle it is a sine that begins at 0, not with a jump.
    const Phasor strike{0, -partial.level * std::pow(note.level, upper ? 1.5f : 1)};
    ringing.push_back({strike, strike, {}, {}});
    longest = std::max(longest, partial.ring * longer);
  }

  const size_t start = size_t(note.at * RATE), total = size_t(1.4f * longest * RATE);
  for (size_t done = 0; done < total; done += BLOCK) {
    const float t = float(done) / RATE;
    const float bent = pitch * std::exp2(timbre.bend * (1 - std::exp(-t / timbre.bendTime)));
    for (size_t i = 0; i < ringing.size(); ++i) {
      const Partial& partial = timbre.partials[i];
      const float middle = bent * partial.ratio, apart = timbre.shimmer / 2 * (i % 2 ? 1 : -1);
      // 6.9 is about the logarithm of 1000, so a partial falls by 60 dB in its ring time. One at
      // 18 kHz or above is multiplied by 0 and stays silent even if the pitch then bends down;
      // near 24 kHz it would fold back.
      const float fade = middle < 18000 ? std::exp(-6.9f / (partial.ring * longer * RATE)) : 0;
      ringing[i].turnLeft = polar(fade, TURN * (middle - apart) / RATE);
      ringing[i].turnRight = polar(fade, TURN * (middle + apart) / RATE);
    }
    for (size_t i = 0; i < BLOCK; ++i) {
      Frame out;
      for (Ringing& r : ringing) {
        out += {r.left.x, r.right.x};
        r.left = r.left * r.turnLeft;
        r.right = r.right * r.turnRight;
      }
      const float since = t + float(i) / RATE;
      if (since < timbre.attack) out = out * ease(since / timbre.attack);
      track.add(start + done + i, out * side);
    }
  }
}
