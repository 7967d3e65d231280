/*
 * Keeps a guest's civilization in step with the host's without losing what the guest did
 * meanwhile. copy.base is the state last compared: tellChanges() takes the difference from it,
 * moves it on and keeps the change as pending until the host has merged it. takeSnapshot() lays
 * pending changes and the guest's own matters over the host's lines, loads the result and makes
 * that the new base.
 */
#include "net/game/guest_copy.h"

#include <algorithm>
#include <utility>

#include "civ/rules/civ.h"
#include "net/game/line_check.h"
#include "net/game/line_merge.h"
#include "net/game/live_craft.h"
#include "net/game/snapshot.h"
#include "net/game/take_lines.h"
#include "store/text.h"

namespace {

constexpr std::string_view CRAFT = "craft\t";

Names pendingCraft(const std::vector<Diff>& pending) {
  Names names;
  for (const Diff& diff : pending)
    for (const Diff::Change& change : diff.lines)
      if (change.text.starts_with(CRAFT)) names.insert(KeyedLines::keyOf(change.text).substr(CRAFT.size()));
  return names;
}

void putBack(KeyedLines& lines, const std::vector<Diff>& pending) {
  // Stocks are summed apart from the other lines and written last: 100 at the host with pending
  // changes of -20 and +5 gives 85.
  auto res = resOf(lines);
  for (const Diff& diff : pending) {
    applyDiff(lines, diff);
    for (size_t i = 0; i < res.size(); ++i) res[i] += diff.res[i];
  }
  lines.set("res", resLine(res));
}

std::string_view laterFlights(std::string_view a, std::string_view b) {
  const auto number = [](std::string_view line, size_t at) {
    const auto fields = splitText(line, "\t");
    // A missing or unreadable number counts as -1, so a line that the host lacks loses to the
    // guest's own.
    double value = -1;
    if (at < fields.size()) readDouble(fields[at], value);
    return value;
  };
  constexpr size_t DAY = 1, TOTAL = 3;
  return number(b, DAY) > number(a, DAY) || number(b, TOTAL) > number(a, TOTAL) ? b : a;
}

// Not every host takes over what was flown by hand; it must not pay again.
void keepFlights(KeyedLines& lines, const KeyedLines& own) {
  for (const KeyedLines::Line& line : own) {
    const std::string_view word = line.kind->word, here = lines.text(line.key);
    if (line.text.empty() || line.text == here) continue;
    if (word == "flyday")
      lines.set(line.key, std::string(laterFlights(here, line.text)));
    else if (word == "visit" || word == "flown")
      lines.set(line.key, mergeLine(*line.kind, {here.empty() ? line.text : here, {}, line.text}));
  }
}

// The host's lines, with what is this guest's own.
KeyedLines onTop(KeyedLines lines, const GuestCopy& copy, const Names& onCourse) {
  putBack(lines, copy.pending);
  keepFlights(lines, copy.base);
  if (const std::string_view scope = copy.base.text("scope"); !scope.empty())
    lines.set("scope", std::string(scope));
  // Needs the craft on both sides: one that the host no longer has is not brought back here.
  for (const std::string& name : onCourse) {
    const std::string key = std::string(CRAFT) + name;
    const std::string_view own = copy.base.text(key), host = lines.text(key);
    if (!own.empty() && !host.empty()) lines.set(key, withCourse(host, own));
  }
  return lines;
}

}  // namespace

void startCopy(GuestCopy& copy, Civ& civ, std::string_view snapshot) {
  copy = {};
  disregardChanges(copy, civ);
  applyDerived(civ, snapshot);
}

// Whatever differs from the old base up to now will not be told as this player's doing.
void disregardChanges(GuestCopy& copy, const Civ& civ) { copy.base = KeyedLines::parse(civ.save()); }

Diff tellChanges(GuestCopy& copy, const Civ& civ, const Watch& watch) {
  KeyedLines now = KeyedLines::parse(civ.save());
  // Takes what was touched and clears it, so that it is told once.
  Diff diff = changesSince(copy.base, now, watch, std::exchange(copy.touched, {}));
  diff.craftCounter = civ.craftSeq;
  copy.base = std::move(now);
  if (!diff.empty()) {
    diff.seq = ++copy.seq;
    copy.pending.push_back(diff);
  }
  // An empty change gets no number of its own: after number 4 it goes out as 4 again and is not
  // kept.
  diff.seq = copy.seq;
  return diff;
}

Taken takeSnapshot(GuestCopy& copy, Civ& civ, const Watch& watch, std::string_view snapshot, int merged) {
  // Has to come first, since loading the snapshot overwrites changes that were not told yet. The
  // caller gets them even if the snapshot is refused.
  Taken taken{tellChanges(copy, civ, watch), {}};
  // With 3, 4 and 5 pending and 4 merged, 5 remains; keeping 3 and 4 would apply them twice.
  std::erase_if(copy.pending, [merged](const Diff& diff) { return diff.seq <= merged; });
  try {
    KeyedLines lines = KeyedLines::parse(std::string(snapshot));
    if (lines.text("home").empty()) throw Refused("The host's snapshot can't be read");
    // Done before takeLines(), so that a snapshot refused here leaves the civilization as it was.
    checkLines(lines, copy.base, civ.galaxy ? int(civ.galaxy->systems.size()) : 0, LARGEST_CIVILIZATION);

    // Craft that this guest simulates or has changes pending for keep their course here, as the
    // host's may be older.
    Names onCourse = watch.flies ? liveCraft(civ) : Names();
    onCourse.merge(pendingCraft(copy.pending));
    takeLines(civ, copy.base, onTop(std::move(lines), copy, onCourse));
    applyDerived(civ, snapshot);
    // Without this the host's own news would be sent back to it as changes of this guest.
    disregardChanges(copy, civ);
  } catch (const Refused& why) {
    taken.refusal = why.what();
  }
  return taken;
}
