// What one player changed in the shared civilization since they last told, as it travels to the host.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "net/game/keyed_lines.h"

using Names = std::set<std::string, std::less<>>;

struct Diff {
  // A line as it is now, or the key of one that is gone, with the line as the sender had it before: empty
  // when there was none, nothing when the sender's program doesn't tell.
  struct Change {
    std::string text;
    std::optional<std::string> before;
  };

  int seq = 0;           // of the sender's changes; an empty one repeats the latest
  int craftCounter = 0;  // of the sender's craft names
  std::array<double, 6> res{};
  std::vector<Change> lines, removed;
  std::vector<std::string> forced;  // craft that the player steered

  bool empty() const;
  bool urgent() const;         // others should see it at once
  Names steeredCraft() const;  // also those that burned or were refuelled
};

// Where its player looks, and how far that system is theirs to simulate.
struct Watch {
  int system = -1;
  bool flies = false;    // no other player steers craft there
  bool watched = false;  // others look at it, too, and see craft move as this player tells
};

// What the player did to craft, by name, since the last change was told. Engines taken off a moon count as
// removed, by the moon's name.
struct Touched {
  Names steered, removed;
};

Diff changesSince(const KeyedLines& base, const KeyedLines& now, const Watch& watch, const Touched& touched);

// Puts the changes onto lines of another state, which keep what has changed there meanwhile. The craft that
// are named stay on their course there.
void applyDiff(KeyedLines& lines, const Diff& diff, const Names& onCourse = {});

// ---- stocks travel as differences
std::array<double, 6> resOf(const KeyedLines& lines);
std::string resLine(const std::array<double, 6>& res);
bool addMats(KeyedLines& lines, std::string_view change);  // false when the line tells of something else

// ---- the body of a "DIFF"
std::string diffText(const Diff& diff, int system);
Diff parseDiff(std::string_view body, int systems);  // checked; throws Refused
int sysOf(std::string_view body);                    // the system that the sender looks at, or -1
