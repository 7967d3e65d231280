// A saved civilization as lines, each found by its key: the part that names the thing it tells of. Host and
// guests compare, send and merge these. The lines are views into one arena, so that merging copies no more
// than what changed.
#pragma once

#include <cstddef>
#include <deque>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "net/game/line_kinds.h"

// What another player sent can't be used; the reason is for players to read.
struct Refused : std::runtime_error {
  using runtime_error::runtime_error;
};

class TextArena {
 public:
  std::string_view keep(std::string text) { return texts.emplace_back(std::move(text)); }

 private:
  std::deque<std::string> texts;  // a string never moves in it
};

class KeyedLines {
 public:
  struct Line {
    std::string_view key, text;  // without a text it has been removed
    const LineKind* kind;
    int copies = 0;  // further lines of this key
  };

  KeyedLines() = default;
  // Leaves out the "~" lines of a snapshot, which are no part of a save.
  static KeyedLines parse(std::string text);
  std::string join() const;

  std::string_view text(std::string_view key) const;  // empty when there is none
  void set(std::string_view key, std::string line);   // of the same key
  void add(std::string line);                         // as one more, also when there is an equal one
  bool remove(std::string_view key);                  // the latest of equal ones; whether there was one

  size_t size() const { return places.size(); }
  auto begin() const { return lines.begin(); }
  auto end() const { return lines.end(); }

  // Fields are joined by tabs. Throws Refused when the line lacks one.
  static std::string keyOf(std::string_view line);

 private:
  void append(std::string_view line);

  std::shared_ptr<TextArena> arena = std::make_shared<TextArena>();
  std::vector<Line> lines;
  std::unordered_map<std::string_view, size_t> places;
};
