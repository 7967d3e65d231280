/*
 * Supplies the missing before of each change in a guest's diff. Snapshots are kept for five
 * seconds, and their lines of the same key, together with the one the guest sent last, go to
 * likelyBefore.
 */
#include "net/game/older_guests.h"

#include <algorithm>
#include <utility>

#include "net/game/line_merge.h"

namespace {

constexpr int64_t UNDER_WAY_MS = 5000;
constexpr size_t MOST_REMEMBERED = 10000;

}  // namespace

void RecentSnapshots::add(std::string text, int64_t nowMs) {
  // If nothing is found, npos + 1 wraps to 0 and the first line is read.
  const size_t at = text.find("\nres\t") + 1;
  const auto stocks = resOf(KeyedLines::parse(text.substr(at, text.find('\n', at) - at)));
  // The stocks are read before the text is moved away. The new entry is never too old, so the loop
  // below stops before the queue is empty.
  sent.push_front({nowMs, std::move(text), stocks, {}});
  while (sent.back().at < nowMs - UNDER_WAY_MS) sent.pop_back();
}

std::vector<std::string_view> RecentSnapshots::lines(std::string_view key) {
  std::vector<std::string_view> found;
  for (Sent& s : sent) {
    // Parsed once at most, and the text is given up for it.
    if (!s.lines) s.lines = KeyedLines::parse(std::exchange(s.text, {}));
    if (const std::string_view line = s.lines->text(key); !line.empty()) found.push_back(line);
  }
  return found;
}

std::array<double, 6> RecentSnapshots::stocks() const {
  std::array<double, 6> most{};
  for (const Sent& s : sent)
    for (size_t i = 0; i < most.size(); ++i) most[i] = std::max(most[i], s.stocks[i]);
  return most;
}

void OlderGuest::complete(Diff& diff, RecentSnapshots& recent) {
  for (Diff::Change& change : diff.lines) {
    const LineKind& kind = LineKind::of(change.text);
    if (change.before || !kind.shared() || kind.onlyNames()) continue;
    const std::string key = KeyedLines::keyOf(change.text);
    std::vector<std::string_view> had = recent.lines(key);
    const auto last = latest.find(key);
    if (last != latest.end()) had.insert(had.begin(), last->second);
    // Must come before latest is cleared or overwritten, as had may hold a view into it.
    change.before = likelyBefore(kind, change.text, had);
    if (latest.size() >= MOST_REMEMBERED) latest.clear();
    latest[key] = change.text;

    // Engines at work are told as gone and new.
    if (kind.word == "tug")
      std::erase_if(diff.removed, [&key](const Diff::Change& gone) {
        return gone.text.starts_with("tug\t") && KeyedLines::keyOf(gone.text) == key;
      });
  }
}
