// Guests whose programs don't tell what a line was before they changed it, and send it whole though the host
// has moved on since. What they had is found in the lines they sent last and in the latest snapshots.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/game/diff.h"

class RecentSnapshots {
 public:
  void add(std::string text, int64_t nowMs);
  std::vector<std::string_view> lines(std::string_view key);  // of that key, latest first
  std::array<double, 6> stocks() const;                       // the most that any of them held

 private:
  struct Sent {
    int64_t at;
    std::string text;
    std::array<double, 6> stocks;
    std::optional<KeyedLines> lines;  // once anybody asks
  };
  std::deque<Sent> sent;  // latest first
};

class OlderGuest {
 public:
  void complete(Diff& diff, RecentSnapshots& recent);

 private:
  std::map<std::string, std::string, std::less<>> latest;  // lines that it sent, by key
};
