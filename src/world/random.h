// The one generator behind every seeded world. The same seed gives the same draws on every machine, so each
// draw is a statement of its own: C++ leaves the order of arguments and operands open.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <stdexcept>
#include <utility>

class Random {
 public:
  explicit Random(int64_t seed) { setSeed(seed); }
  static Random unseeded();  // another stream at every start
  // For dice that are thrown anew each day: seeds that differ little give almost the same first throws, so
  // their parts go through a mixer.
  static Random mixed(std::initializer_list<uint64_t> parts);

  void setSeed(int64_t seed) { state = (uint64_t(seed) ^ MULTIPLIER) & MASK; }  // a cached gaussian stays

  int32_t next(int bits) {
    state = (state * MULTIPLIER + 11) & MASK;
    return int32_t(uint32_t(state >> (48 - bits)));
  }
  int32_t nextInt() { return next(32); }
  // Masked and redrawn, never a modulo; a power of two rejects too.
  int32_t nextInt(int32_t bound);
  int64_t nextLong() {
    const int64_t high = next(32);
    const int64_t low = next(32);
    return int64_t((uint64_t(high) << 32) + uint64_t(low));
  }
  float nextFloat() { return float(next(24)) * 0x1p-24f; }
  double nextDouble() {
    const int64_t high = next(26);
    const int64_t low = next(27);
    return double((high << 27) + low) * 0x1p-53;
  }
  bool nextBoolean() { return next(1) != 0; }
  double nextGaussian();

  template <typename List>
  void shuffle(List& list) {
    for (int32_t i = int32_t(list.size()); i >= 2; --i) {
      const int32_t j = nextInt(i);
      std::swap(list[size_t(i - 1)], list[size_t(j)]);
    }
  }

 private:
  static constexpr uint64_t MULTIPLIER = 0x5DEECE66D, MASK = (uint64_t(1) << 48) - 1;
  uint64_t state = 0;
  double cachedGaussian = 0;
  bool hasCachedGaussian = false;
};
