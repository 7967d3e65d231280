/*
 * Supplies the seeds, bounded integers and gaussians that build on the header's 48-bit generator.
 * Redrawing means that one call may advance the state several times.
 */
#include "world/random.h"

#include <atomic>
#include <bit>
#include <cmath>
#include <stdexcept>

#include "platform/platform.h"
#include "world/steady_math.h"

Random Random::unseeded() {
  static std::atomic<int64_t> calls{0};
  const int64_t now = kx_time_now_ms();
  // The counter, shifted above the low half, keeps two calls in the same millisecond apart.
  return Random(now ^ (++calls << 32));
}

Random Random::mixed(std::initializer_list<uint64_t> parts) {
  uint64_t seed = 0;
  for (const uint64_t part : parts) {
    seed = (seed ^ part) + 0x9E3779B97F4A7C15;
    seed = (seed ^ seed >> 30) * 0xBF58476D1CE4E5B9;
    seed = (seed ^ seed >> 27) * 0x94D049BB133111EB;
    seed ^= seed >> 31;
  }
  return Random(int64_t(seed));
}

int32_t Random::nextInt(int32_t bound) {
  if (bound <= 0) throw std::invalid_argument("a random bound below 1");
  // A bound of 6 gives the mask 7, so 6 and 7 are redrawn; 8 gives 15, which rejects half.
  const uint32_t mask = std::bit_floor(uint32_t(bound)) * 2 - 1;
  for (;;) {
    const uint32_t draw = uint32_t(next(32)) & mask;
    if (draw < uint32_t(bound)) return int32_t(draw);
  }
}

double Random::nextGaussian() {
  if (hasCachedGaussian) {
    hasCachedGaussian = false;
    return cachedGaussian;
  }
  double p, q, s;
  do {
    p = 2 * nextDouble() - 1;
    q = 2 * nextDouble() - 1;
    s = std::fma(p, p, q * q);
  } while (s >= 1 || s == 0);
  const double m = std::sqrt(Steady::log(s) * -2 / s);
  // Each accepted point yields two gaussians; the second waits for the next call.
  cachedGaussian = q * m;
  hasCachedGaussian = true;
  return p * m;
}
