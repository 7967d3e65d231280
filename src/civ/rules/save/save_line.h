// Lines of a saved civilization: a key and fields between tabs. A record describes its fields once, in a
// function that takes either: SaveLine writes them, LoadLine reads them back.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "store/number_text.h"
#include "store/text.h"

class SaveLine {
 public:
  SaveLine(std::string& out, std::string_view key) : out(out) { out += key; }
  SaveLine(const SaveLine&) = delete;
  SaveLine& operator=(const SaveLine&) = delete;
  ~SaveLine() { out += '\n'; }

  SaveLine& operator()(int32_t value) { return add(std::to_string(value)); }
  SaveLine& operator()(int64_t value) { return add(std::to_string(value)); }
  SaveLine& operator()(uint32_t color) { return add(std::to_string(int32_t(color))); }
  SaveLine& operator()(bool flag) { return add(flag ? "1" : "0"); }
  SaveLine& operator()(double value) { return add(numberText(value)); }
  SaveLine& operator()(const std::string& text) { return add(oneField(text)); }
  SaveLine& fixed(double value, int decimals) { return add(NumberText::fixed(value, decimals)); }
  SaveLine& index(int value, int, int) { return (*this)(value); }
  SaveLine& place(double value) { return (*this)(value); }

  template <typename Value, size_t N>
  SaveLine& list(const std::array<Value, N>& values) {
    std::string text;
    for (size_t i = 0; i < N; ++i) {
      if (i) text += ',';
      if constexpr (std::is_same_v<Value, double>)
        text += numberText(values[i]);
      else
        text += std::to_string(values[i]);
    }
    return add(text);
  }
  template <typename Array>
  SaveLine& list(const std::optional<Array>& values) {
    return values ? list(*values) : add("");
  }
  template <size_t N>
  SaveLine& names(const std::array<std::string, N>& names) {
    std::string text;
    for (size_t i = 0; i < N; ++i) {
      std::string name = names[i];
      std::replace(name.begin(), name.end(), '|', ' ');
      text += (i ? "|" : "") + name;
    }
    return (*this)(text);
  }

  SaveLine& optional() { return *this; }
  bool group(size_t) const { return true; }

 private:
  SaveLine& add(std::string_view text) {
    out += '\t';
    out += text;
    return *this;
  }
  std::string& out;
};

class LoadLine {
 public:
  struct Damaged : std::runtime_error {
    Damaged() : runtime_error("damaged line") {}
  };

  explicit LoadLine(std::string_view line) : fields(splitText(line, "\t")) {}
  std::string_view key() const { return fields[0]; }
  size_t left() const { return fields.size() - next; }

  // Systems, numbers and counts: the rules go on counting from them.
  LoadLine& operator()(int32_t& value) {
    int32_t read = value;
    number(read, readInt);
    if (std::abs(int64_t(read)) > 100'000'000) throw Damaged();
    value = read;
    return *this;
  }
  LoadLine& operator()(int64_t& value) { return number(value, readLong); }
  // What isn't a number keeps its default.
  LoadLine& operator()(double& value) {
    if (!more()) return *this;
    const std::string_view field = fields[next++];
    if (field == "NaN" || field == "Infinity" || field == "-Infinity") return *this;
    double read = 0;
    if (!readDouble(field, read) || std::abs(read) > 1e18) throw Damaged();
    value = read;
    return *this;
  }
  LoadLine& operator()(uint32_t& color) {
    auto value = int32_t(color);
    number(value, readInt);
    color = uint32_t(value);
    return *this;
  }
  LoadLine& operator()(bool& flag) {
    if (more()) flag = fields[next++] == "1";
    return *this;
  }
  LoadLine& operator()(std::string& text) {
    if (more()) text = fields[next++];
    return *this;
  }
  LoadLine& fixed(double& value, int) { return (*this)(value); }

  // An index into a table, which must lie there.
  LoadLine& index(int& value, int least, int most) {
    int read = value;
    (*this)(read);
    if (read < least || read > most) throw Damaged();
    value = read;  // not before: what is already there may outlive its damaged line
    return *this;
  }
  // Without a place it is a NaN.
  LoadLine& place(double& value) {
    if (left() == 0 || fields[next] != "NaN") return (*this)(value);
    ++next;
    value = std::numeric_limits<double>::quiet_NaN();
    return *this;
  }

  // As many as there are; the others keep their values.
  template <typename Value, size_t N>
  LoadLine& list(std::array<Value, N>& values) {
    if (!more()) return *this;
    LoadLine parts(splitText(fields[next++], ","));
    for (size_t i = 0; i < std::min(N, parts.fields.size()); ++i) parts(values[i]);
    return *this;
  }
  template <typename Array>
  LoadLine& list(std::optional<Array>& values) {
    if (left() == 0 || !fields[next].empty()) return left() ? list(values.emplace()) : *this;
    ++next;
    return *this;
  }
  template <size_t N>
  LoadLine& names(std::array<std::string, N>& names) {
    if (!more()) return *this;
    const auto parts = splitText(fields[next++], "|");
    for (size_t i = 0; i < std::min(N, parts.size()); ++i) names[i] = parts[i];
    return *this;
  }

  // Passes a field in which nothing stands.
  bool blank() {
    if (next >= fields.size() || !fields[next].empty()) return false;
    ++next;
    return true;
  }

  // From here on a missing field keeps its default.
  LoadLine& optional() {
    required = false;
    return *this;
  }
  // Whether all of a group that came with a later version is there.
  bool group(size_t size) const { return left() >= size; }

 private:
  explicit LoadLine(std::vector<std::string_view> parts) : fields(std::move(parts)), next(0) {}

  bool more() {
    if (next < fields.size()) return true;
    if (required) throw Damaged();
    return false;
  }
  template <typename Value, typename Read>
  LoadLine& number(Value& value, Read read) {
    if (more() && !read(fields[next++], value)) throw Damaged();
    return *this;
  }

  std::vector<std::string_view> fields;
  size_t next = 1;
  bool required = true;
};
