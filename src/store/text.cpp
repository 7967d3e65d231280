/*
 * Reads and writes UTF-8, measures, hashes, compares and cuts texts as if they were UTF-16, and
 * converts numbers to and from text. nextCodePoint() is the base: it walks through any bytes and
 * gives U+FFFD for what isn't valid, so that the functions built on it need no error path. The
 * number functions share templates for their types. Nothing here keeps state, and the functions
 * that return views point into the caller's text.
 */
#include "store/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace {

constexpr char32_t REPLACEMENT = 0xFFFD;

template <class Visit>
void forEachUnit(std::string_view text, Visit visit) {
  for (size_t at = 0; at < text.size();) {
    const char32_t c = nextCodePoint(text, at);
    // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step: U+1F600 gives D83D
    // and then DE00.
    if (c >= 0x10000) visit(0xD7C0 + (c >> 10));
    visit(c >= 0x10000 ? 0xDC00 + (c & 0x3FF) : c);
  }
}

// UTF-8 bytes sort like code points, UTF-16 units don't: surrogate pairs stand before U+E000 to U+FFFF.
int unitRank(char byte) {
  const int lead = static_cast<unsigned char>(byte);
  // Leads F0 to F4 become EE to F2, and EE and EF become FE and FF, so the two groups change
  // places. Lower bytes, continuation bytes among them, keep their value.
  return lead >= 0xF0 ? lead - 2 : lead >= 0xEE ? lead + 0x10 : lead;
}

template <class Real>
std::string shortestDigits(Real value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  const Real size = std::abs(value);
  const bool plain = size == 0 || (size >= Real(1e-3) && size < Real(1e7));
  char buffer[32];
  char* end = std::to_chars(buffer, buffer + sizeof buffer, value,
                            plain ? std::chars_format::fixed : std::chars_format::scientific)
                  .ptr;
  const std::string_view digits(buffer, end - buffer);
  const size_t e = digits.find('e');
  std::string out(digits.substr(0, e));
  if (out.find('.') == std::string::npos) out += ".0";
  if (plain) return out;
  out += digits[e + 1] == '-' ? "E-" : "E";
  // Drops the sign and the padding: 1e+07 becomes 1.0E7. The exponent is never zero here, since
  // such values are plain.
  return out += digits.substr(digits.find_first_not_of('0', e + 2));
}

// A sign may stand before the digits, but only one; from_chars itself takes no "+".
template <class Number>
bool readWhole(std::string_view text, Number& out) {
  if (text.starts_with('+')) {
    text.remove_prefix(1);
    // Otherwise +-5 would pass, since from_chars accepts a minus.
    if (text.starts_with('-')) return false;
  }
  Number value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc() || end != text.data() + text.size()) return false;
  if constexpr (std::is_floating_point_v<Number>) {
    // from_chars also accepts inf and nan as words.
    if (!std::isfinite(value)) return false;
  }
  out = value;
  return true;
}

template <class Integer>
Integer truncated(double value) {
  if (std::isnan(value)) return 0;
  // Taken from the minimum, a power of two that a double holds exactly; the maximum of int64_t
  // would be rounded.
  constexpr double end = -static_cast<double>(std::numeric_limits<Integer>::min());
  if (value >= end) return std::numeric_limits<Integer>::max();
  if (value <= -end) return std::numeric_limits<Integer>::min();
  return static_cast<Integer>(value);
}

bool blank(char32_t c) {
  return c <= U' ' || (c >= 0x7F && c <= 0xA0) || c == 0x1680 || (c >= 0x2000 && c <= 0x200B) ||
         c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x2060 || c == 0x3000 ||
         c == 0xFEFF;
}

}  // namespace

size_t utf16Length(std::string_view text) {
  size_t units = 0;
  forEachUnit(text, [&](char32_t) { ++units; });
  return units;
}

int32_t utf16Hash(std::string_view text) {
  // Unsigned, so that overflow wraps. The text ab gives 31 * 97 + 98 = 3105.
  uint32_t hash = 0;
  forEachUnit(text, [&](char32_t unit) { hash = 31 * hash + unit; });
  return static_cast<int32_t>(hash);
}

int utf16Compare(std::string_view a, std::string_view b) {
  const size_t both = std::min(a.size(), b.size());
  size_t i = 0;
  while (i < both && a[i] == b[i]) ++i;
  if (i < both) return unitRank(a[i]) - unitRank(b[i]);
  return a.size() < b.size() ? -1 : a.size() > b.size();
}

std::string_view utf16Prefix(std::string_view text, size_t units) {
  size_t end = 0;
  // `end` moves only after a character that fits. One that needs two units when one is left stays
  // out whole.
  for (size_t at = 0; at < text.size(); end = at) {
    const size_t needed = nextCodePoint(text, at) >= 0x10000 ? 2 : 1;
    if (needed > units) break;
    units -= needed;
  }
  return text.substr(0, end);
}

// `at` must be inside the text. On a bad sequence it stops before the byte that didn't fit, which
// is then read anew: E2 82 41 gives U+FFFD and then A.
char32_t nextCodePoint(std::string_view text, size_t& at) {
  const auto lead = static_cast<unsigned char>(text[at++]);
  if (lead < 0x80) return lead;
  if (lead < 0xC2 || lead > 0xF4) return REPLACEMENT;
  const int more = lead < 0xE0 ? 1 : lead < 0xF0 ? 2 : 3;
  // The second byte's range shuts out overlong forms, surrogates and what lies beyond U+10FFFF.
  int low = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
  int high = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
  char32_t c = lead & (0x3F >> more);
  for (int i = 0; i < more; ++i, ++at) {
    // Past the end the 0 lies below `low`, so a cut sequence counts as bad.
    const int byte = at < text.size() ? static_cast<unsigned char>(text[at]) : 0;
    if (byte < low || byte > high) return REPLACEMENT;
    c = c << 6 | (byte & 0x3F);
    low = 0x80;
    high = 0xBF;
  }
  return c;
}

void appendUtf8(std::string& out, char32_t c) {
  if (c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) c = REPLACEMENT;
  if (c < 0x80) {
    out += static_cast<char>(c);
    return;
  }
  const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  // The cast keeps the low byte only: for U+20AC, with two more bytes, 0x1E0 | 2 is cut to E2, and
  // 82 AC follow.
  out += static_cast<char>((0xF0 << (3 - more)) | c >> 6 * more);
  for (int i = more - 1; i >= 0; --i) out += static_cast<char>(0x80 | (c >> 6 * i & 0x3F));
}

std::string sanitizeUtf8(std::string_view bytes) {
  std::string out;
  out.reserve(bytes.size());
  size_t copied = 0;
  for (size_t at = 0; at < bytes.size();) {
    const size_t start = at;
    if (static_cast<unsigned char>(bytes[at]) < 0x80) {  // saves of many megabytes are nearly all of this
      ++at;
      continue;
    }
    // A genuine U+FFFD goes on below as well and is replaced by itself.
    if (nextCodePoint(bytes, at) != REPLACEMENT) continue;
    out += bytes.substr(copied, start - copied);
    appendUtf8(out, REPLACEMENT);
    copied = at;
  }
  return out += bytes.substr(copied);
}

std::string upper(std::string_view text) {
  std::string out(text);
  // Only ASCII letters change; the bytes of longer characters are all above 0x7F.
  for (char& c : out) {
    if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
  }
  return out;
}

std::string lower(std::string_view text) {
  std::string out(text);
  for (char& c : out) {
    if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
  }
  return out;
}

std::string_view trimmed(std::string_view text) {
  size_t from = 0, to = 0;
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    if (blank(nextCodePoint(text, at))) continue;
    // `to` is 0 only until the first character that isn't blank; an all-blank text gives an empty
    // view.
    if (to == 0) from = start;
    to = at;
  }
  return text.substr(from, to - from);
}

std::string oneField(std::string_view text) {
  std::string field(text);
  std::ranges::replace_if(
      field, [](char c) { return c == '\t' || c == '\n'; }, ' ');
  return field;
}

std::string numberText(double value) { return shortestDigits(value); }
std::string numberText(float value) { return shortestDigits(value); }

bool readInt(std::string_view text, int32_t& out) { return readWhole(text, out); }
bool readLong(std::string_view text, int64_t& out) { return readWhole(text, out); }
bool readDouble(std::string_view text, double& out) { return readWhole(text, out); }
bool readFloat(std::string_view text, float& out) { return readWhole(text, out); }

int32_t truncInt(double value) { return truncated<int32_t>(value); }
int64_t truncLong(double value) { return truncated<int64_t>(value); }

std::vector<std::string_view> splitText(std::string_view text, std::string_view separators, size_t most) {
  std::vector<std::string_view> fields;
  // One sign is found many times faster than one of several.
  const auto next = [&] {
    return separators.size() == 1 ? text.find(separators[0]) : text.find_first_of(separators);
  };
  // With `most` at 2, a,b,c split at commas gives a and b,c. Empty fields are kept, and an empty
  // text still gives one field.
  for (size_t end; fields.size() + 1 < most && (end = next()) != text.npos;) {
    fields.push_back(text.substr(0, end));
    text.remove_prefix(end + 1);
  }
  fields.push_back(text);
  return fields;
}
