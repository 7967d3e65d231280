/*
 * Reads JSON text into a tree of values and writes such a tree back as text. JSONObject's
 * constructor runs the Parser, in which parseValue() chooses by the next character and arrays and
 * objects call it again for their contents. Writing appends to one string, passed down through
 * ValueWriter and the writeTo() methods. Members keep the order in which they were added, and
 * find() searches them one by one. The opt methods treat a null like a missing value and convert
 * between some kinds, while malformed text throws JSONException.
 */
#include "store/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "store/text.h"

namespace {

// Limits the parser's recursion, so deeply nested text throws before it can exhaust the stack.
constexpr int MAX_DEPTH = 64;
// The last two run in parallel and serve both directions: index 2 is a line feed in one and 'n' in
// the other. A change to one needs the same change in the other.
constexpr std::string_view TRUE = "true", ESCAPED = "\b\t\n\f\r\"\\", ESCAPE_NAMES = "btnfr\"\\";

void writeString(std::string& out, std::string_view text) {
  constexpr std::string_view HEX = "0123456789abcdef";
  out += '"';
  for (const char c : text) {
    // The cast below matters where char is signed: bytes of UTF-8 from 0x80 up would be negative
    // there and pass for control characters.
    if (const size_t i = ESCAPED.find(c); i != ESCAPED.npos) {
      out += {'\\', ESCAPE_NAMES[i]};
    } else if (static_cast<unsigned char>(c) < 0x20) {
      out += {'\\', 'u', '0', '0', HEX[size_t(c >> 4)], HEX[size_t(c & 15)]};
    } else {
      out += c;
    }
  }
  out += '"';
}

// std::visit picks the overload for the kind held. The integers need one each, as int32_t alone
// would fit bool, int64_t and double equally well. Arrays and objects return to writeValue()
// through writeTo().
struct ValueWriter {
  std::string& out;

  void operator()(std::nullptr_t) const { out += "null"; }
  void operator()(bool value) const { out += value ? "true" : "false"; }
  void operator()(int64_t value) const { out += std::to_string(value); }
  void operator()(int32_t value) const { out += std::to_string(value); }
  void operator()(double value) const { out += numberText(value); }
  void operator()(const std::string& value) const { writeString(out, value); }
  void operator()(const JSONObject& value) const { value.writeTo(out); }
  void operator()(const JSONArray& value) const { value.writeTo(out); }
};

void writeValue(std::string& out, const JSONValue& value) { std::visit<void>(ValueWriter{out}, value); }

const JSONValue* unlessNull(const JSONValue& value) {
  return std::holds_alternative<std::nullptr_t>(value) ? nullptr : &value;
}

// Lets a null pointer through, so it can stand directly around opt(): a missing value and one of
// another kind both give null.
template <class Kind>
const Kind* as(const JSONValue* value) {
  return value ? std::get_if<Kind>(value) : nullptr;
}

// A string comes back bare, without quotes or escapes; other kinds come back as JSON, such as
// [1,2].
std::string textForm(const JSONValue* value, std::string_view otherwise) {
  if (!value) return std::string(otherwise);
  if (const auto* text = as<std::string>(value)) return *text;
  std::string out;
  writeValue(out, *value);
  return out;
}

// Numbers are converted, texts are parsed, and booleans, arrays and objects give `otherwise`. A
// text that can't be read does too, provided that `read` leaves its target alone then.
template <class Integer>
Integer integerForm(const JSONValue* value, Integer otherwise, bool (*read)(std::string_view, Integer&),
                    Integer (*truncate)(double)) {
  if (const auto* number = as<int32_t>(value)) return *number;
  // For an int32_t, 4294967301 (2^32 + 5) gives 5.
  if (const auto* number = as<int64_t>(value)) return Integer(*number);  // keeps the low bits
  if (const auto* number = as<double>(value)) return truncate(*number);
  if (const auto* text = as<std::string>(value)) read(*text, otherwise);
  return otherwise;
}

}  // namespace

JSONValue::JSONValue(std::string_view text) : JSONKinds(std::string(text)) {}

// ---- arrays

JSONArray& JSONArray::put(JSONValue value) {
  items.push_back(std::move(value));
  return *this;
}

int JSONArray::length() const { return int(items.size()); }
const JSONValue* JSONArray::opt(int i) const {
  // An index out of range and a null item both give null.
  return i >= 0 && i < length() ? unlessNull(items[size_t(i)]) : nullptr;
}
const JSONObject* JSONArray::optJSONObject(int i) const { return as<JSONObject>(opt(i)); }
std::string JSONArray::optString(int i) const { return textForm(opt(i), {}); }

void JSONArray::writeTo(std::string& out) const {
  out += '[';
  for (const JSONValue& item : items) {
    // The first item is known by its address, so no comma goes before it.
    if (&item != items.data()) out += ',';
    writeValue(out, item);
  }
  out += ']';
}

std::string JSONArray::toString() const {
  std::string out;
  writeTo(out);
  return out;
}

// ---- objects

const JSONMember* JSONObject::find(std::string_view key) const {
  const auto member = std::find_if(map.begin(), map.end(), [&](const JSONMember& m) { return m.key == key; });
  return member == map.end() ? nullptr : &*member;
}

// A present key keeps its place and gets the new value; a null removes it. Putting null for "a"
// into {"a":1,"b":2} leaves {"b":2}.
JSONObject& JSONObject::put(std::string_view key, JSONValue value) {
  const auto* real = std::get_if<double>(&value);
  // JSON has no form for NaN or infinity. Checked before anything changes, so the object is intact
  // after the throw.
  if (real && !std::isfinite(*real)) throw JSONException("Non-finite double");
  const JSONMember* present = find(key);
  // An index, because find() gives only a const pointer.
  const size_t place = present ? size_t(present - map.data()) : map.size();
  if (!unlessNull(value)) {
    if (present) map.erase(map.begin() + ptrdiff_t(place));
  } else if (present) {
    map[place].value = std::move(value);
  } else {
    map.push_back({std::string(key), std::move(value)});
  }
  return *this;
}

// True for a member that was parsed as null, although opt() gives null for it.
bool JSONObject::has(std::string_view key) const { return find(key); }

const JSONValue* JSONObject::opt(std::string_view key) const {
  const JSONMember* member = find(key);
  return member ? unlessNull(member->value) : nullptr;
}

// Unlike optString() it converts nothing: a number under the key throws as well. The reference
// points into this object and lasts only while the member is unchanged.
const std::string& JSONObject::getString(std::string_view key) const {
  if (const auto* text = as<std::string>(opt(key))) return *text;
  throw JSONException("Missing string: " + std::string(key));
}

std::string JSONObject::optString(std::string_view key, std::string_view otherwise) const {
  return textForm(opt(key), otherwise);
}

int32_t JSONObject::optInt(std::string_view key, int32_t otherwise) const {
  return integerForm(opt(key), otherwise, readInt, truncInt);
}

int64_t JSONObject::optLong(std::string_view key, int64_t otherwise) const {
  return integerForm(opt(key), otherwise, readLong, truncLong);
}

bool JSONObject::optBoolean(std::string_view key, bool otherwise) const {
  const JSONValue* value = opt(key);
  if (const auto* boolean = as<bool>(value)) return *boolean;
  const auto* text = as<std::string>(value);
  // Setting bit 0x20 turns an ASCII capital into its small letter: 'T' is 0x54 and becomes 0x74,
  // 't'. So "TRUE" counts as true, any other text as false, and a number gives `otherwise`.
  const auto sameLetter = [](char a, char b) { return (a | 0x20) == b; };
  return text ? std::equal(text->begin(), text->end(), TRUE.begin(), TRUE.end(), sameLetter) : otherwise;
}

const JSONObject* JSONObject::optJSONObject(std::string_view key) const { return as<JSONObject>(opt(key)); }
const JSONArray* JSONObject::optJSONArray(std::string_view key) const { return as<JSONArray>(opt(key)); }

void JSONObject::writeTo(std::string& out) const {
  out += '{';
  for (const JSONMember& member : map) {
    if (&member != map.data()) out += ',';
    writeString(out, member.key);
    out += ':';
    writeValue(out, member.value);
  }
  out += '}';
}

std::string JSONObject::toString() const {
  std::string out;
  writeTo(out);
  return out;
}

// ---- reading

class JSONObject::Parser {
 public:
  explicit Parser(std::string_view json) : text(sanitizeUtf8(json)) {}

  JSONValue parseValue() {
    ws();
    if (atEnd()) throw JSONException("Unexpected end of JSON");
    const char c = text[pos];
    if (c == '"') return parseString();
    if (c == '[' || c == '{') return parseNested();
    if (c == '-' || isDigit(c)) return parseNumber();
    if (takes("true")) return true;
    if (takes("false")) return false;
    if (takes("null")) return nullptr;
    // Takes in the whole character, so the message doesn't end in a part of its bytes.
    size_t end = pos;
    nextCodePoint(text, end);
    throw JSONException("Unexpected char at " + place() + ": " + text.substr(pos, end - pos));
  }

 private:
  static bool isDigit(char c) { return c >= '0' && c <= '9'; }
  bool atEnd() const { return pos == text.size(); }
  // Messages count in UTF-16 units.
  std::string place() const { return std::to_string(utf16Length(std::string_view(text).substr(0, pos))); }

  // At the end of the text the search gives npos; the minimum makes it text.size(), which atEnd()
  // compares with.
  void ws() { pos = std::min(text.find_first_not_of(" \t\n\r", pos), text.size()); }
  void digits() {
    while (!atEnd() && isDigit(text[pos])) ++pos;
  }
  // Moves on only when the whole word is there, so after a miss another word can be tried at the
  // same place.
  bool takes(std::string_view word) {
    const bool here = std::string_view(text).substr(pos).starts_with(word);
    if (here) pos += word.size();
    return here;
  }

  JSONValue parseNested() {
    // With 64 levels open, the next bracket throws. A throw leaves depth as it is, which does no
    // harm because the parser is dropped with it.
    if (depth == MAX_DEPTH) throw JSONException("Nested too deeply at " + place());
    ++depth;
    JSONValue value = text[pos] == '[' ? JSONValue(parseArray()) : JSONValue(parseObject());
    --depth;
    return value;
  }

  JSONArray parseArray() {
    JSONArray array;
    ++pos;
    ws();
    if (takes("]")) return array;
    // After a comma a value must follow, so [1,] throws at the bracket.
    do {
      array.put(parseValue());
    } while (goesOn("array", ']'));
    return array;
  }

  JSONObject parseObject() {
    JSONObject object;
    ++pos;
    ws();
    if (takes("}")) return object;
    std::unordered_map<std::string, size_t> places;  // a repeated key keeps its first one
    do {
      ws();
      if (atEnd() || text[pos] != '"') throw JSONException("Expected key at " + place());
      std::string key = parseString();
      ws();
      if (!takes(":")) throw JSONException("Expected ':' at " + place());
      // The place is noted before the value is parsed, and the key is copied, so it can still be
      // moved below. {"a":1,"b":2,"a":3} yields a = 3, still ahead of b.
      const auto [known, isNew] = places.try_emplace(key, object.map.size());
      JSONValue value = parseValue();
      if (isNew) {
        object.map.push_back({std::move(key), std::move(value)});
      } else {
        object.map[known->second].value = std::move(value);
      }
    } while (goesOn("object", '}'));
    return object;
  }

  // Behind an element: whether another follows.
  bool goesOn(const char* kind, char end) {
    ws();
    if (atEnd()) throw JSONException(std::string("Unterminated ") + kind);
    if (text[pos] != ',' && text[pos] != end)
      throw JSONException(std::string("Expected ',' or '") + end + "' at " + place());
    // Steps over the comma or the closing bracket, whichever it was.
    return text[pos++] == ',';
  }

  std::string parseString() {
    std::string out;
    // Skips the opening quote, then copies whole runs up to the next quote or backslash.
    for (++pos;;) {
      const size_t end = text.find_first_of("\"\\", pos);
      if (end == text.npos) throw JSONException("Unterminated string");
      out.append(text, pos, end - pos);
      pos = end + 1;
      if (text[end] == '"') return out;
      parseEscape(out);
    }
  }

  void parseEscape(std::string& out) {
    if (atEnd()) throw JSONException("Unterminated escape");
    const char c = text[pos++];
    if (c == 'u') {
      appendUtf8(out, parseCodePoint());
    } else {
      const size_t i = ESCAPE_NAMES.find(c);
      // An unknown name stands for itself, which also covers \/ as a plain slash.
      out += i == ESCAPE_NAMES.npos ? c : ESCAPED[i];
    }
  }

  // Two units may make one character; half a pair becomes U+FFFD.
  char32_t parseCodePoint() {
    const char32_t unit = parseUnit();
    const size_t behind = pos;
    if (unit < 0xD800 || unit >= 0xDC00 || !takes("\\u")) return unit;
    const char32_t second = parseUnit();
    if (second >= 0xDC00 && second < 0xE000) return 0x10000 + ((unit - 0xD800) << 10) + (second - 0xDC00);
    pos = behind;
    return unit;
  }

  char32_t parseUnit() {
    uint16_t unit = 0;
    const char* const from = text.data() + pos;
    const char* const end = from + std::min<size_t>(4, text.size() - pos);
    // All four characters must be hex digits: from_chars stops at the first other one, short of
    // `end`.
    if (end - from < 4 || std::from_chars(from, end, unit, 16).ptr != end)
      throw JSONException("Bad \\u escape");
    pos += 4;
    return unit;
  }

  JSONValue parseNumber() {
    const size_t start = pos;
    takes("-");
    // May find no digit at all; whether the number is valid is left to readLong() and readDouble()
    // below.
    digits();
    const size_t whole = pos;
    if (takes(".")) digits();
    if (takes("e") || takes("E")) {
      if (!takes("+")) takes("-");
      digits();
    }
    const std::string number = text.substr(start, pos - start);
    int64_t integer = 0;
    double real = 0;
    // Without a fraction or exponent it stays an integer: 12 is an int64_t, while 12.0 and 1e3 are
    // doubles. An integer that readLong() refuses throws instead of becoming a double.
    if (pos == whole && readLong(number, integer)) return integer;
    if (pos != whole && readDouble(number, real)) return real;
    throw JSONException("Bad number: " + number);
  }

  const std::string text;
  size_t pos = 0;
  int depth = 0;
};

JSONObject::JSONObject(std::string_view text) {
  JSONValue value = Parser(text).parseValue();
  auto* object = std::get_if<JSONObject>(&value);
  // An array or a plain value at the top, such as [1], is refused.
  if (!object) throw JSONException("Not a JSON object");
  *this = std::move(*object);
}
