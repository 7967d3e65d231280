/*
 * Makes up random names from syllables, and writes numbers with a precision that follows their
 * size.
 */
#include "sandbox/scene/names.h"

#include <array>
#include <cmath>
#include <string_view>

#include "store/number_text.h"
#include "world/random.h"

std::string newBodyName(Random& rng) {
  static constexpr std::array<std::string_view, 24> SYLLABLES{
      "ka",  "ze",  "lo", "ri", "tha", "mun", "vor", "el",  "is", "dra", "no",  "qua",
      "sil", "ter", "bo", "xa", "ny",  "or",  "phe", "gan", "lu", "ve",  "ast", "rin"};
  std::string name;
  for (int n = 2 + rng.nextInt(2); n > 0; --n) name += SYLLABLES[size_t(rng.nextInt(24))];
  name[0] = char(name[0] - 'a' + 'A');
  if (rng.nextInt(3) == 0) {
    name += ' ';
    name += char('b' + rng.nextInt(6));
  }
  return name;
}

// Zeros are dropped from the end, but one decimal stays: 0.120 becomes 0.12, and 2.000 becomes
// 2.0.
std::string trimZeros3(double value) {
  std::string text = NumberText::fixed(value, 3);
  while (text.ends_with("0") && !text.ends_with(".0")) text.pop_back();
  return text;
}

std::string fmtMass(double mass) {
  if (mass >= 100) return NumberText::grouped(mass);
  if (mass > 0 && mass < 0.01) {  // two digits that count, however small
    // The logarithm tells where the first digit that counts stands: for 0.00456 its floor is -3,
    // so 1 + 3 = 4 decimals give 0.0046. Zeros at the end are then cut.
    std::string text = NumberText::fixed(mass, 1 - int(std::floor(std::log10(mass))));
    text.erase(text.find_last_not_of('0') + 1);
    return text;
  }
  if (mass >= 10) return NumberText::fixed(mass, 1);
  return mass >= 1 ? NumberText::fixed(mass, 2) : trimZeros3(mass);
}
