/*
 * Checks the helpers that measure, order, repair, write and read text. Strings are UTF-8, but
 * lengths, hashes and order go by UTF-16 units, in which a character above U+FFFF counts as two.
 * Numbers are written with as few digits as identify them and read only if the whole text is a
 * number.
 */
#include "store/text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(Text, CountsHashesAndCutsInUtf16Units) {
  EXPECT_EQ(utf16Length("a€😀"), 4u);
  // Each unit is added to 31 times the hash so far: S is 83, o 111 and l 108, which makes 83312.
  EXPECT_EQ(utf16Hash("Sol"), 31 * (31 * 83 + 111) + 108);
  EXPECT_EQ(utf16Hash("😀"), 31 * 0xD83D + 0xDE00);
  EXPECT_EQ(utf16Prefix("a€😀b", 3), "a€");  // half of the pair doesn't fit
  EXPECT_EQ(utf16Prefix("a€😀b", 4), "a€😀");
  EXPECT_EQ(utf16Prefix("ab", 9), "ab");
}

TEST(Text, OrdersByUtf16Units) {
  // In order. The two characters above U+FFFF come before U+E000, because their first units lie
  // between D800 and DBFF; by code point they would be last.
  const char* ordered[] = {"", "A", "AB", "a", "é", "\uD7FF", "😀", "\U0010FFFF", "\uE000", "\uFFFD"};
  for (size_t i = 0; i < std::size(ordered); ++i) {
    for (size_t j = 0; j < std::size(ordered); ++j) {
      const int order = utf16Compare(ordered[i], ordered[j]);
      // Only the sign of the result counts, and equal places must give 0.
      EXPECT_EQ((order > 0) - (order < 0), (i > j) - (i < j)) << ordered[i] << " " << ordered[j];
    }
  }
}

TEST(Text, ReplacesMalformedBytesAndKeepsTheRest) {
  EXPECT_EQ(sanitizeUtf8("ok €😀\n"), "ok €😀\n");
  EXPECT_EQ(sanitizeUtf8("a\x80z"), "a\uFFFDz");
  // A character that was cut short gives one mark for all its bytes, while bytes that can't begin
  // one give a mark each, as below.
  EXPECT_EQ(sanitizeUtf8("cut \xF0\x9F\x98"), "cut \uFFFD");
  EXPECT_EQ(sanitizeUtf8("\xE2\x82q"), "\uFFFDq");
  EXPECT_EQ(sanitizeUtf8("\xC0\xAF"), "\uFFFD\uFFFD");            // overlong "/"
  EXPECT_EQ(sanitizeUtf8("\xED\xA0\x80"), "\uFFFD\uFFFD\uFFFD");  // lone surrogate
}

TEST(Text, WritesTheShortestDigits) {
  // From 0.001 up to just below 10,000,000 numbers are written plainly, beyond that with an
  // exponent. One digit at least follows the point.
  const std::pair<double, const char*> doubles[] = {
      {0.0, "0.0"},      {-0.0, "-0.0"},           {1234.5678, "1234.5678"},
      {0.001, "0.001"},  {5e-4, "5.0E-4"},         {9999999.5, "9999999.5"},
      {1e7, "1.0E7"},    {-1.25e-10, "-1.25E-10"}, {1.0 / 3, "0.3333333333333333"},
      {1e100, "1.0E100"}};
  for (const auto& [value, text] : doubles) EXPECT_EQ(numberText(value), text);
  // As floats these need fewer digits: widened to double, 0.05f would show its rounding error.
  const std::pair<float, const char*> floats[] = {
      {0.05f, "0.05"}, {1234567.f, "1234567.0"}, {1e-4f, "1.0E-4"}, {1.5e7f, "1.5E7"}, {0.001f, "0.001"}};
  for (const auto& [value, text] : floats) EXPECT_EQ(numberText(value), text);
  EXPECT_EQ(numberText(std::nan("")), "NaN");
  EXPECT_EQ(numberText(-std::numeric_limits<float>::infinity()), "-Infinity");
}

TEST(Text, ReadsNumbersOnlyWhole) {
  int32_t i = 0;
  EXPECT_TRUE(readInt("+12", i));
  EXPECT_EQ(i, 12);
  EXPECT_TRUE(readInt("-2147483648", i));
  for (const char* bad : {"", "+", "-", "+-1", " 12", "12 ", "12.0", "2147483648", "0x10"}) {
    EXPECT_FALSE(readInt(bad, i)) << bad;
  }
  double d = 0;
  EXPECT_TRUE(readDouble("-1.5E-3", d));
  EXPECT_EQ(d, -0.0015);
  for (const char* bad : {"", "1,5", "1e999", "NaN", "Infinity", "1.0f", "--1"}) {
    EXPECT_FALSE(readDouble(bad, d)) << bad;
  }
  // A failed read leaves the earlier value untouched.
  EXPECT_EQ(d, -0.0015);
}

TEST(Text, TruncatesWithinRange) {
  EXPECT_EQ(truncInt(-3.9), -3);
  EXPECT_EQ(truncInt(2147483647.9), 2147483647);
  EXPECT_EQ(truncInt(-1e300), std::numeric_limits<int32_t>::min());
  EXPECT_EQ(truncInt(std::nan("")), 0);
  // As a double this is 2^63, one more than the largest value, so it has to be held back before it
  // is converted.
  EXPECT_EQ(truncLong(9223372036854775807.0), std::numeric_limits<int64_t>::max());
}

TEST(Text, TrimsTheBlanksOfEveryScript) {
  // Only the ends are trimmed, the zero-width space among them; the two blanks in the middle stay.
  EXPECT_EQ(trimmed(" \t\u00A0\u2003Nova  Terra\u3000\u200B\n"), "Nova  Terra");
  EXPECT_EQ(trimmed("Ü"), "Ü");
  for (const char* unseen : {"", " \r\n", "\u00A0", "\u2003\u202F"}) EXPECT_EQ(trimmed(unseen), "");
}
