/*
 * Checks kx_modpow, base to the exponent modulo the modulus, on big-endian byte strings: against
 * 64-bit arithmetic for small numbers, against a fixed result and Fermat's theorem for large ones,
 * and on arguments it must refuse.
 */
#include "platform/net/modpow.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/net/random_bytes.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes bytes(uint32_t number, size_t size = 4) {
  Bytes result(size);
  // Fills from the end, so the highest byte comes first: 258 in 3 bytes gives 0, 1, 2.
  for (size_t i = size; i-- > 0; number >>= 8) result[i] = uint8_t(number);
  return result;
}

Bytes fromHex(std::string_view digits) {
  Bytes result;
  for (size_t i = 0; i < digits.size(); i += 2)
    result.push_back(uint8_t(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16)));
  return result;
}

TEST(ModPow, AgreesWithPlainMultiplication) {
  for (const uint32_t modulus : {3u, 65537u, 0x7FFFFFFFu, 0xFFFFFFFFu}) {
    for (const uint32_t base : {0u, 1u, 2u, 65536u, modulus - 1, modulus, 0xFFFFFFFEu}) {
      uint64_t power = 1;
      for (uint32_t exponent = 0; exponent < 70; ++exponent) {
        EXPECT_EQ(kx_modpow(bytes(base), bytes(exponent, 3), bytes(modulus)), bytes(uint32_t(power)))
            << base << "^" << exponent << " mod " << modulus;
        // Both factors are below 2^32, so the product fits into 64 bits.
        power = power * (base % modulus) % modulus;
      }
    }
  }
}

TEST(ModPow, TakesBigNumbers) {
  EXPECT_EQ(kx_modpow(fromHex("df0ba836540ab03541a252eddf9407e97203650d"),
                      fromHex("08165178455b1e60a9cdf8fa1d6a7ab5cb9abd650f73776b14a4b2120e38f590a1"),
                      fromHex("9d4442f505ef5204154be9d8ee7055af82b62301")),
            fromHex("6b31578d9fbee7103678e1baa53b18184e41fe06"));
  // a^p = a for every prime p, and these 2^bits - 1 are primes.
  for (const size_t bits : {61, 127, 521, 1279}) {
    Bytes prime((bits + 31) / 32 * 4, 0xFF), base(prime.size());
    for (size_t i = 0; i < prime.size() - (bits + 7) / 8; ++i) prime[i] = 0;
    // 521 bits take 68 bytes: two zeros, a byte of 1 for the bit left over, then 65 of 0xFF.
    prime[prime.size() - (bits + 7) / 8] = uint8_t((1 << bits % 8) - 1);
    // With bits / 8 random bytes the base stays below the prime, so the result must be the base
    // itself.
    ASSERT_TRUE(kx_random(std::span(base).last(bits / 8)));
    EXPECT_EQ(kx_modpow(base, prime, prime), base) << bits;
  }
}

TEST(ModPow, RefusesWhatItCannotDo) {
  const auto power = [](size_t baseSize, size_t exponentSize, Bytes modulus) {
    return kx_modpow(Bytes(baseSize, 1), Bytes(exponentSize, 1), modulus);
  };
  // 256 bytes are still taken. Refused are 3 and 258, no multiples of four, 260 as too long, an
  // even modulus, an empty exponent, a base longer than the modulus, and no bytes at all.
  EXPECT_TRUE(power(256, 1, Bytes(256, 1)));
  EXPECT_FALSE(power(3, 1, Bytes(3, 1)));
  EXPECT_FALSE(power(258, 1, Bytes(258, 1)));
  EXPECT_FALSE(power(260, 1, Bytes(260, 1)));
  EXPECT_FALSE(power(4, 1, bytes(10)));
  EXPECT_FALSE(power(4, 0, bytes(9)));
  EXPECT_FALSE(power(8, 1, bytes(9)));
  EXPECT_FALSE(power(0, 1, {}));
}

}  // namespace
