/*
 * Refuses lines that name places outside the galaxy, overlong names or numbers out of range.
 * checkLines walks the merged civilization and hands only new or changed lines to checkLine, which
 * judges each field by its kind's pattern. applyAtHost calls this before takeLines, so a refused
 * line has changed nothing yet.
 */
#include "net/game/line_check.h"

#include <cmath>
#include <map>

#include "store/text.h"

namespace {

constexpr size_t LONGEST_LINE = 100000;  // a list of every system of the largest galaxy fits
constexpr size_t LONGEST_NAME = 200;     // UTF-16 units
constexpr int DISCOVERIES = 100;         // for each thing there may be
constexpr int MOST_WHOLE = 1000000000;   // counters go on from here without a turn

// Text that is no number passes, since it isn't measured here. A whole 2000000000 is refused
// unless any is set, while 2000000000.5 is read as a double and only has to stay within
// MOST_AMOUNT.
bool inMeasure(std::string_view text, bool any) {
  int64_t whole = 0;
  double value = 0;
  if (readLong(text, whole)) return any || (whole >= -MOST_WHOLE && whole <= MOST_WHOLE);
  return !readDouble(text, value) || std::abs(value) <= MOST_AMOUNT;
}

}  // namespace

void checkLine(std::string_view line, int systems) {
  if (line.size() > LONGEST_LINE) throw Refused("A line of the shared civilization is too long");
  const LineKind& kind = LineKind::of(line);
  const bool list = kind.merge == LineKind::ENTRIES;
  const auto fields = splitText(line, "\t");
  for (size_t i = 1; i < fields.size(); ++i) {
    // In a list all entries are alike, so the first field's pattern serves for each.
    const LineKind::Field field = kind.field(list ? 1 : i);
    int32_t system = -1, index = 0;
    // Empty and -1 pass as no system. "07" is refused, because 7 is written back as "7".
    if (LineKind::system(field) && !fields[i].empty() &&
        (!readInt(fields[i], system) || system < -1 || system >= systems ||
         std::to_string(system) != fields[i]))  // or one thing would have two names
      throw Refused("A place outside the galaxy was named");
    if (const int most = LineKind::most(field);
        most >= 0 && (!readInt(fields[i], index) || index < 0 || index > most))
      throw Refused("A number of the shared civilization can't be");
    if (field == LineKind::NAME || field == LineKind::GIVEN) {
      if (utf16Length(fields[i]) > LONGEST_NAME)
        throw Refused("A name of the shared civilization is too long");
    } else if (!inMeasure(fields[i], field == LineKind::ANY_NUMBER))
      throw Refused("A number of the shared civilization can't be");
  }
}

void checkLines(const KeyedLines& lines, const KeyedLines& known, int systems, int most) {
  std::map<const LineKind*, int> counts;
  for (const KeyedLines::Line& line : lines) {
    const int count = ++counts[line.kind];
    const std::string_view old = known.text(line.key);
    if (line.text == old) continue;
    // Only a line that is new can be one too many, so a civilization already over the limit can
    // still be changed. With most at 3000, "surv" may reach 300000.
    if (old.empty() && count > (line.kind->word == "surv" ? DISCOVERIES * most : most))
      throw Refused("The shared civilization can't hold more");
    checkLine(line.text, systems);
  }
}
