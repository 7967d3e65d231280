// One line that two players changed at the same time, put together from what each of them did.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "net/game/line_kinds.h"

// What this side has, and what the other side had and has now. Nothing before: both have made the thing anew.
struct LineChange {
  std::string_view here, before, now;
};

// A craft's course is one thing: the other side's whole when it changed and may, else this side's.
std::string mergeLine(const LineKind& kind, const LineChange& change, bool mayTurnCraft = true);

// A craft's line with the course that another line of it tells.
std::string withCourse(std::string_view craft, std::string_view course);

// What the other side had when it doesn't say so: whatever of its line stood in one that it may have had is
// old.
std::string likelyBefore(const LineKind& kind, std::string_view now,
                         const std::vector<std::string_view>& had);

// The names of entries that came and went. A technology under way is named by its number alone.
struct EntryChanges {
  std::vector<std::string> added, removed;
};
EntryChanges changedEntries(const LineKind& kind, std::string_view before, std::string_view now);
