#include "platform/net/modpow.h"

#include <algorithm>
#include <array>

namespace {

constexpr size_t MAX_BYTES = 256;
using Word = uint64_t;
using DoubleWord = unsigned __int128;
using Number = std::array<Word, MAX_BYTES / sizeof(Word)>;  // the lowest word first

constexpr Number ONE = {1};

Number readNumber(std::span<const uint8_t> bytes) {
  Number number{};
  for (size_t place = 0; place < bytes.size(); ++place)
    number[place / 8] |= Word(bytes[bytes.size() - 1 - place]) << place % 8 * 8;
  return number;
}

std::vector<uint8_t> writeNumber(const Number& number, size_t size) {
  std::vector<uint8_t> bytes(size);
  for (size_t place = 0; place < size; ++place)
    bytes[size - 1 - place] = uint8_t(number[place / 8] >> place % 8 * 8);
  return bytes;
}

// Montgomery arithmetic: x stands as x·R mod m, with R = 2^64 for each word of m, so that reducing a product
// is a shift by words. Nothing branches on a value or looks one up by it, because exponents are secret.
class Montgomery {
 public:
  Montgomery(const Number& modulus, size_t words) : modulus(modulus), words(words) {
    // An odd number is its own inverse in the lowest three bits; each step doubles the bits that are right.
    Word inverse = modulus[0];
    for (int bits = 3; bits < 64; bits *= 2) inverse *= 2 - modulus[0] * inverse;
    minusInverse = -inverse;
    squareOfR = ONE;
    for (size_t bit = 0; bit < 2 * 64 * words; ++bit) squareOfR = doubled(squareOfR);
  }

  Number enter(const Number& x) const { return product(x, squareOfR); }
  Number leave(const Number& x) const { return product(x, ONE); }

  // a·b/R mod m
  Number product(const Number& a, const Number& b) const {
    Number sum{};
    Word top = 0;
    for (size_t i = 0; i < words; ++i) {
      // Adds a[i]·b and the multiple of m that makes the lowest word 0, and drops that word.
      DoubleWord ab = DoubleWord(a[i]) * b[0] + sum[0];
      const Word times = Word(ab) * minusInverse;
      DoubleWord tm = DoubleWord(times) * modulus[0] + Word(ab);
      for (size_t j = 1; j < words; ++j) {
        ab = DoubleWord(a[i]) * b[j] + sum[j] + Word(ab >> 64);
        tm = DoubleWord(times) * modulus[j] + Word(ab) + Word(tm >> 64);
        sum[j - 1] = Word(tm);
      }
      const DoubleWord carries = DoubleWord(top) + Word(ab >> 64) + Word(tm >> 64);
      sum[words - 1] = Word(carries);
      top = Word(carries >> 64);
    }
    return reduced(sum, top);
  }

 private:
  Number doubled(const Number& x) const {
    Number twice{};
    Word carry = 0;
    for (size_t i = 0; i < words; ++i) {
      twice[i] = x[i] << 1 | carry;
      carry = x[i] >> 63;
    }
    return reduced(twice, carry);
  }

  // x, with one more word on top, less m if it isn't below.
  Number reduced(const Number& x, Word top) const {
    Number difference{};
    Word borrow = 0;
    for (size_t i = 0; i < words; ++i) {
      const DoubleWord d = DoubleWord(x[i]) - modulus[i] - borrow;
      difference[i] = Word(d);
      borrow = Word(d >> 64) & 1;
    }
    const Word keep = -Word(top < borrow);
    for (size_t i = 0; i < words; ++i) difference[i] = (x[i] & keep) | (difference[i] & ~keep);
    return difference;
  }

  const Number modulus;
  const size_t words;
  Word minusInverse;
  Number squareOfR;
};

}  // namespace

std::optional<std::vector<uint8_t>> kx_modpow(std::span<const uint8_t> base,
                                              std::span<const uint8_t> exponent,
                                              std::span<const uint8_t> modulus) {
  const size_t size = modulus.size();
  if (size == 0 || size > MAX_BYTES || size % 4 != 0 || base.size() != size) return {};
  if (exponent.empty() || modulus.back() % 2 == 0) return {};

  const Montgomery field(readNumber(modulus), (size + 7) / 8);
  std::array<Number, 16> powers;
  powers[0] = field.enter(ONE);
  powers[1] = field.enter(readNumber(base));
  for (size_t i = 2; i < powers.size(); ++i) powers[i] = field.product(powers[i - 1], powers[1]);

  Number result = powers[0];
  for (const uint8_t byte : exponent) {
    for (const uint32_t digit : {byte >> 4, byte & 15}) {
      for (int i = 0; i < 4; ++i) result = field.product(result, result);
      Number power{};
      for (uint32_t i = 0; i < powers.size(); ++i) {
        const Word chosen = -Word(i == digit);
        for (size_t word = 0; word < power.size(); ++word) power[word] |= powers[i][word] & chosen;
      }
      result = field.product(result, power);
    }
  }
  return writeNumber(field.leave(result), size);
}
