// Changes of another player, put onto lines that have changed, too.

#include <algorithm>
#include <set>
#include <vector>

#include "net/game/diff.h"
#include "net/game/line_merge.h"
#include "store/text.h"

namespace {

// Two players gave one name to different things.
std::string renamed(const KeyedLines& lines, std::string_view line, const LineKind& kind) {
  auto fields = splitText(line, "\t");
  const std::string name(fields[kind.lastName()]);
  // Tries "-2" to "-9" one by one, then leaps by the number of lines: with 40 of them, 49 and 89
  // come next. put() gets here only when a line already has the name, so the leap isn't zero.
  for (size_t number = 2;; number += number < 9 ? 1 : lines.size()) {  // never a long search
    const std::string other = name + "-" + std::to_string(number);
    fields[kind.lastName()] = other;
    std::string text(fields[0]);
    for (size_t i = 1; i < fields.size(); ++i) (text += '\t') += fields[i];
    if (lines.text(KeyedLines::keyOf(text)).empty()) return text;
  }
}

// Here is our line as it is now, and before is what the other player's change started from. An
// empty before means that they added the line.
void put(KeyedLines& lines, const Diff::Change& change, bool mayTurnCraft) {
  const LineKind& kind = LineKind::of(change.text);
  const std::string key = KeyedLines::keyOf(change.text), before = change.before.value_or("");
  const std::string_view here = lines.text(key);
  if (here.empty()) {
    // They changed a line that we have removed. For kinds merged by fields the removal stands;
    // others may come back.
    const bool gone = !before.empty() && kind.merge == LineKind::FIELDS;  // by now
    if (kind.guests & LineKind::ADD && !gone) lines.add(change.text);
  } else if (before.empty() && kind.onlyNames()) {
    lines.add(change.text);
  } else if (before.empty() && kind.field(kind.lastName()) == LineKind::GIVEN) {
    // Both players added something under this name, so theirs gets a new one and both stay.
    lines.add(renamed(lines, change.text, kind));
  } else if (kind.guests & LineKind::CHANGE) {
    // Both sides have a line, so the merge weighs ours and theirs against the common start.
    lines.set(key, mergeLine(kind, {here, before, change.text}, mayTurnCraft));
  }
}

// Launches that two players put off at once have one number.
void numberPlans(KeyedLines& lines) {
  // Of 3, 3 and 5 the first 3 stays and the second becomes 6. New numbers wait until the loop is
  // over: the highest must be known, and the set holds views into texts that set() would change.
  std::set<std::string_view> taken;
  int seq = 0;
  std::vector<const KeyedLines::Line*> doubles;
  for (const KeyedLines::Line& line : lines) {
    if (line.kind->word != "launchplan" || line.text.empty()) continue;
    const std::string_view id = splitText(line.text, "\t", 3)[1];
    int32_t number = 0;
    readInt(id, number);
    seq = std::max(seq, number);
    if (!taken.insert(id).second) doubles.push_back(&line);
  }
  for (const KeyedLines::Line* line : doubles) {
    const auto fields = splitText(line->text, "\t", 3);
    lines.set(line->key, "launchplan\t" + std::to_string(++seq) + '\t' + std::string(fields[2]));
  }
}

}  // namespace

void applyDiff(KeyedLines& lines, const Diff& diff, const Names& onCourse) {
  for (const Diff::Change& gone : diff.removed) {
    const LineKind& kind = LineKind::of(gone.text);
    if (kind.guests & LineKind::REMOVE)
      lines.remove(kind.word == "tug" ? KeyedLines::keyOf(gone.text) : gone.text);
  }
  for (const Diff::Change& change : diff.lines) {
    // What addMats() takes is done with and must not be merged again.
    if (addMats(lines, change.text) || !LineKind::of(change.text).shared()) continue;
    const std::string key = KeyedLines::keyOf(change.text);
    // "craft" and its tab are six characters, and the name follows. A craft named in onCourse must
    // not be turned by the merge; other lines are not held back.
    put(lines, change, !key.starts_with("craft\t") || !onCourse.contains(key.substr(6)));
  }
  // Comes last, since the changes above can bring in numbers already taken.
  numberPlans(lines);
}
