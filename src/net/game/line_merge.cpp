/*
 * Combines a line from three texts: what stands here, what the other side had, and what it has
 * now. mergeLine picks the way by kind: fields one at a time, lists as sets of named entries, or
 * the flights budget by its day. Numbers mostly become here + now - before, so that both sides'
 * changes count. likelyBefore works out the middle text when it wasn't told, and its result serves
 * as before in such a merge. Fields and Entries only hold views into the texts they were split
 * from, which must outlive them.
 */
#include "net/game/line_merge.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "store/text.h"

namespace {

using Fields = std::vector<std::string_view>;
constexpr double FAR_AHEAD = 100000;  // no counter runs so far from another side's

std::string_view at(const Fields& fields, size_t i) { return i < fields.size() ? fields[i] : ""; }

// Each part is followed by the separator and the last one is taken off again, so an empty last
// field keeps its place.
std::string joined(const auto& parts, char between) {
  std::string text;
  for (const auto& part : parts) (text += part) += between;
  if (!text.empty()) text.pop_back();
  return text;
}

// ---- fields

// What both added or took. What is no debt on either side doesn't become one.
std::string summed(std::string_view here, std::string_view before, std::string_view now) {
  // Nothing happened here in the meantime, so the other side's text is taken as written, without a
  // detour through numbers.
  if (here == before) return std::string(now);
  // Lists go element by element, and the result is as long as now.
  if (now.find(',') != now.npos) {
    const Fields h = splitText(here, ","), b = splitText(before, ","), n = splitText(now, ",");
    std::vector<std::string> sums;
    for (size_t i = 0; i < n.size(); ++i) sums.push_back(summed(at(h, i), at(b, i), n[i]));
    return joined(sums, ',');
  }
  double h = 0, b = 0, n = 0;
  readDouble(here, h);
  readDouble(before, b);
  if (!readDouble(now, n)) return std::string(now);
  // With 30 here, 10 before and 15 now this gives 35. With 5, 10 and 2 it would be -3 and becomes
  // 0, but where here or now is already negative the sum stays as it is.
  const double sum = h >= 0 && n >= 0 ? std::max(0.0, h + n - b) : h + n - b;
  int32_t whole = 0;
  // The form follows now: if that reads as an integer, the sum is written as one.
  return readInt(now, whole) ? std::to_string(truncInt(sum)) : numberText(sum);
}

// The result never falls below the level here, even if that is above most. With 2 here, 1 before,
// 3 now and most 3, the sum of 4 is cut to 3.
std::string raised(std::string_view here, std::string_view before, std::string_view now, int most) {
  int32_t level = 0, own = 0;
  readInt(here, own);
  const std::string sum = summed(here, before, now);
  return readInt(sum, level) ? std::to_string(std::max(own, std::min(level, most))) : sum;
}

// Applies the other side's factor to the value here: 3 here, 2 before and 4 now give 6. Without a
// positive before there is no factor, and now is taken.
std::string scaled(std::string_view here, std::string_view before, std::string_view now) {
  double h = 0, b = 0, n = 0;
  const bool both = readDouble(here, h) && readDouble(before, b) && readDouble(now, n) && b > 0;
  return here == before || !both ? std::string(now) : numberText(h * n / b);
}

std::string larger(std::string_view here, std::string_view now) {
  double h = 0, n = 0;
  const bool ahead = readDouble(now, n) && (!readDouble(here, h) || (n > h && n <= h + FAR_AHEAD));
  return std::string(ahead ? now : here);
}

// What both sides made anew began blank, so a blank field is one that the other side left alone.
bool blank(std::string_view text) { return text == "NaN" || text.find_first_not_of("0.,") == text.npos; }

std::string mergeFields(const LineKind& kind, const LineChange& change, bool mayTurnCraft) {
  const Fields here = splitText(change.here, "\t"), before = splitText(change.before, "\t"),
               now = splitText(change.now, "\t");
  // Without a before, at(before, i) would be empty and every field would seem changed, so only
  // those that aren't blank count.
  const auto changed = [&](size_t i) {
    return change.before.empty() ? !blank(now[i]) : at(before, i) != now[i];
  };
  // Looked for ahead of the merge, since one changed course field brings all the others with it.
  bool turned = false;
  for (size_t i = 1; i < now.size(); ++i) turned |= LineKind::course(kind.field(i)) && changed(i);

  // Starts from the line here, so the word, fields that the other side left alone and those beyond
  // the end of now survive.
  std::vector<std::string> merged(here.begin(), here.end());
  merged.resize(std::max(here.size(), now.size()));
  for (size_t i = 1; i < now.size(); ++i) {
    std::string& field = merged[i];
    if (LineKind::course(kind.field(i))) {
      if (turned && mayTurnCraft) field = now[i];
      // Left even when nothing was taken, so that a course is never mixed from both sides.
      continue;
    }
    if (!changed(i)) continue;
    switch (kind.field(i)) {
      case LineKind::SYSTEM:
      case LineKind::NAME:
      case LineKind::GIVEN:
      case LineKind::HOSTS:
      case LineKind::HOSTS_SYSTEM: break;
      case LineKind::SUM: field = summed(field, at(before, i), now[i]); break;
      case LineKind::LEVEL:
      case LineKind::OF_3:
      case LineKind::OF_5: field = raised(field, at(before, i), now[i], LineKind::most(kind.field(i))); break;
      case LineKind::SCALED: field = scaled(field, at(before, i), now[i]); break;
      case LineKind::FLAG:
        // Only setting it gets through; a changed field with anything else leaves the flag here as
        // it is.
        if (now[i] == "1") field = now[i];
        break;
      case LineKind::LARGER: field = larger(field, now[i]); break;
      default: field = now[i];
    }
  }
  return joined(merged, '\t');
}

// ---- lists

// By its name, each entry as it stands. A technology under way is its number, a tab and the days left.
using Entries = std::unordered_map<std::string_view, std::string_view>;

Fields entriesOf(const LineKind& kind, std::string_view line) {
  Fields fields = splitText(line, "\t");
  fields.erase(fields.begin());
  if (kind.merge != LineKind::SLOTS) return fields;
  Fields pairs;
  // A last number without days after it is dropped. Both views lie in the same line, so one view
  // can span number, tab and days.
  for (size_t i = 0; i + 1 < fields.size(); i += 2)
    pairs.emplace_back(fields[i].data(), fields[i].size() + 1 + fields[i + 1].size());
  return pairs;
}

std::string_view nameOf(std::string_view entry) { return entry.substr(0, entry.find('\t')); }

// Of entries with the same name the first one stays.
Entries byName(const Fields& entries) {
  Entries map;
  for (std::string_view entry : entries) map.emplace(nameOf(entry), entry);
  return map;
}

std::string mergeEntries(const LineKind& kind, const LineChange& change) {
  const Fields here = entriesOf(kind, change.here), now = entriesOf(kind, change.now);
  // An entry here goes only if the other side had it and has it no more, and never from ENTRIES.
  // With A and B here, A before and C now, SLOTS become B and C, while ENTRIES become A, B and C.
  const Entries had = byName(entriesOf(kind, change.before)), has = byName(now), ours = byName(here);
  Fields merged{kind.word};
  for (std::string_view entry : here)
    if (kind.merge == LineKind::ENTRIES || !had.contains(nameOf(entry)) || has.contains(nameOf(entry)))
      merged.push_back(entry);
  // What the other side had before but is missing here was removed here, so it isn't brought back.
  // An entry on both sides keeps the days it has here.
  for (std::string_view entry : now)
    if (!had.contains(nameOf(entry)) && !ours.contains(nameOf(entry))) merged.push_back(entry);
  return joined(merged, '\t');
}

// The day they count for, what was earned on it, and in all.
std::string mergeFlights(const LineChange& change) {
  const Fields here = splitText(change.here, "\t"), before = splitText(change.before, "\t"),
               now = splitText(change.now, "\t");
  double hereDay = -1, day = -1;
  readDouble(at(here, 1), hereDay);
  readDouble(at(now, 1), day);
  std::string used(at(here, 2));
  // The later day's amount replaces the other. On the same day both add up, and what was there
  // before counts only if it was of that day: with 2 here, 3 from the day before and 1 now, the
  // result is 3.
  if (day > hereDay)
    used = at(now, 2);
  else if (day == hereDay)
    used = summed(used, at(before, 1) == at(now, 1) ? at(before, 2) : "0.0", at(now, 2));
  const std::string total = summed(at(here, 3), at(before, 3), at(now, 3));
  return joined(std::vector{std::string(at(here, 0)), numberText(std::max(day, hereDay)), used, total}, '\t');
}

}  // namespace

std::string mergeLine(const LineKind& kind, const LineChange& change, bool mayTurnCraft) {
  switch (kind.merge) {
    case LineKind::ENTRIES:
    case LineKind::SLOTS: return mergeEntries(kind, change);
    case LineKind::FLIGHTS: return mergeFlights(change);
    // HOST, OWN and AMOUNTS end up here too, so whether such a line may be merged at all is for
    // the caller to settle.
    default: return mergeFields(kind, change, mayTurnCraft);
  }
}

std::string withCourse(std::string_view craft, std::string_view course) {
  Fields fields = splitText(craft, "\t");
  const Fields way = splitText(course, "\t");
  // The craft's own kind tells which fields are its course; those beyond the shorter line stay the
  // craft's.
  for (size_t i = 1; i < std::min(fields.size(), way.size()); ++i)
    if (LineKind::course(LineKind::of(craft).field(i))) fields[i] = way[i];
  return joined(fields, '\t');
}

// Only names are compared, so a technology whose days alone changed is in neither list. The order
// is that of the hash maps and means nothing.
EntryChanges changedEntries(const LineKind& kind, std::string_view before, std::string_view now) {
  const Entries had = byName(entriesOf(kind, before)), has = byName(entriesOf(kind, now));
  EntryChanges changes;
  for (const auto& [name, entry] : has)
    if (!had.contains(name)) changes.added.emplace_back(name);
  for (const auto& [name, entry] : had)
    if (!has.contains(name)) changes.removed.emplace_back(name);
  return changes;
}

std::string likelyBefore(const LineKind& kind, std::string_view now,
                         const std::vector<std::string_view>& had) {
  // mergeFields takes an empty before as a thing made anew.
  if (had.empty()) return {};
  if (kind.merge != LineKind::ENTRIES && kind.merge != LineKind::SLOTS) {
    std::vector<Fields> old;
    for (std::string_view line : had) old.push_back(splitText(line, "\t"));
    Fields fields = splitText(now, "\t");
    for (size_t i = 1; i < fields.size(); ++i) {
      // Of amounts the nearest, since players add and take little at a time.
      const auto change = [&](const Fields& line) {
        double was = 0, is = 0;
        readDouble(at(line, i), was);
        readDouble(fields[i], is);
        return std::pair(at(line, i) != fields[i], std::abs(is - was));
      };
      // An equal field sorts before all that differ, then the smallest distance wins: for 12 now,
      // 10 is chosen over 20. In a tie the earlier line wins, so callers put the likeliest first.
      fields[i] = at(*std::ranges::min_element(old, {}, change), i);
    }
    return joined(fields, '\t');
  }

  std::vector<Entries> lists;
  for (std::string_view line : had) lists.push_back(byName(entriesOf(kind, line)));
  const Entries current = byName(entriesOf(kind, now));
  Fields before{kind.word};
  // Old if any of the lists had it, so that it isn't taken for an addition.
  for (const auto& [name, entry] : current)
    if (std::ranges::any_of(lists, [&](const Entries& list) { return list.contains(name); }))
      before.push_back(entry);
  // Counts as removed only if all lists had it, so looking through the first is enough. With lists
  // A B and A, and only C now, before is A, and B isn't taken for removed.
  for (const auto& [name, entry] : lists[0])
    if (!current.contains(name) &&
        std::ranges::all_of(lists, [&](const Entries& list) { return list.contains(name); }))
      before.push_back(entry);
  return joined(before, '\t');
}
