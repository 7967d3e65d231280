/*
 * Turns doubles into short texts. fixed() does the rounding, on the decimal digits and not on the
 * binary value; the other functions pick a scale and a number of decimals, call it and add a sign,
 * commas or a letter. They share no state.
 */
#include "store/number_text.h"

#include <algorithm>
#include <charconv>
#include <iterator>

// Rounds the shortest digits that read back as the value, and ties to the even digit: 1.05 gives 1.0.
std::string NumberText::fixed(double value, int decimals) {
  if (!std::isfinite(value)) return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";

  char shortest[400];
  char* end = std::to_chars(shortest, std::end(shortest), std::abs(value), std::chars_format::fixed).ptr;
  std::string digits(1, '0');  // takes a carry
  digits.append(shortest, end);
  const size_t whole = std::min(digits.find('.'), digits.size());
  digits.erase(whole, 1);

  const size_t kept = whole + decimals;
  const std::string dropped = digits.substr(std::min(kept, digits.size()));
  digits.resize(kept, '0');
  const bool odd = digits.back() % 2 == 1;
  if (dropped > "5" || (dropped == "5" && odd)) {
    // 9.96 to one decimal: 0996 keeps 099 and drops 6, both 9s become 0, the leading 0 becomes 1,
    // and the result is 10.0. The added 0 means that there is a digit to find.
    const size_t last = digits.find_last_not_of('9');
    digits[last]++;
    std::fill(digits.begin() + last + 1, digits.end(), '0');
  }

  if (decimals > 0) digits.insert(whole, 1, '.');
  if (digits[0] == '0') digits.erase(0, 1);
  if (value < 0) digits.insert(0, 1, '-');
  return digits;
}

std::string NumberText::grouped(double value) {
  std::string text = fixed(value, 0);
  const int first = text.starts_with('-');
  for (int at = int(text.size()) - 3; at > first; at -= 3) text.insert(size_t(at), 1, ',');
  return text;
}

std::string NumberText::fmt(double amount) {
  // The size picks the scale, so -1200 gives -1.2k.
  const double size = std::abs(amount);
  if (size >= 1e6) return fixed(amount / 1e6, 1) + "M";
  if (size >= 1e4) return fixed(amount / 1e3, 0) + "k";
  if (size >= 1e3) return fixed(amount / 1e3, 1) + "k";
  return fixed(amount, size >= 10 ? 0 : 1);
}

std::string NumberText::fmt1(double amount) {
  // halfUp comes first: 12.5 gives 13, where fixed alone would go to the even 12.
  return amount >= 10 ? fixed(halfUp(amount), 0) : fixed(amount, 1);
}

std::string NumberText::fmtRate(double perDay) {
  std::string rate = fmt(perDay);
  if (perDay >= 0) rate.insert(0, 1, '+');
  return rate;
}

std::string NumberText::fmtPop(double millions) {
  return millions >= 1000 ? fixed(millions / 1000, 2) + "B" : fixed(millions, 0) + "M";
}
