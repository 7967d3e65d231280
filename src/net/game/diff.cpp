/*
 * Finds what one player changed between two states of the civilization and turns it into the body
 * of a message and back. changesSince() walks both sets of lines, and tells() and tellsGone()
 * decide which differences are this player's to report, by the system looked at and by who
 * simulates it. Stocks travel as amounts gained or lost, so that changes by several players add
 * up. diffText() writes the result, and parseDiff() checks what arrives before anything is merged.
 */
#include "net/game/diff.h"

#include <algorithm>
#include <cmath>

#include "net/game/line_check.h"
#include "store/text.h"

namespace {

// Smaller differences of a stock are rounding and not worth a message.
constexpr double NOTICED = 1e-9;
// The first line counts among the 10000, and 4 << 20 is 4,194,304 bytes.
constexpr size_t MOST_CHANGES = 10000, LONGEST_BODY = 4 << 20;
// Stands for a tab within the key of a removed line while it travels.
constexpr char TAB_IN_KEY = '\1';

// Fields of the lines that need more than their kind tells.
constexpr size_t SYSTEM = 1, CRAFT_NAME = 3, CRAFT_PLACED = 5, CRAFT_X = 6, CRAFT_VY = 9, CRAFT_DV = 10,
                 TUG_BODY = 6, FIRST_STOCK = 1, FIRST_MATERIAL = 2;
// Of the first line of a "DIFF".
enum : size_t { SEQ, LOOKS_AT, CRAFT_COUNTER, STOCKS, HEAD_FIELDS };

std::string_view field(std::string_view line, size_t at) {
  // Two pieces more than the index: one for field 0 and one for the rest of the line, which would
  // otherwise stick to the field asked for. The result points into the line, which must outlive
  // it.
  const auto fields = splitText(line, "\t", at + 2);
  return at < fields.size() ? fields[at] : std::string_view();
}

int systemOf(std::string_view line) {
  // Differs from the -1 of a Watch without a system, so that a line with no readable system does
  // not count as the one looked at.
  int32_t system = -2;
  readInt(field(line, SYSTEM), system);
  return system;
}

// Between two lines of one thing, without what the host alone decides.
struct Difference {
  Difference(const LineKind& kind, std::string_view before, std::string_view text) {
    const auto old = splitText(before, "\t"), now = splitText(text, "\t");
    // Field 0 is the kind's word. A field that just one of the lines has counts as different.
    for (size_t i = 1; i < std::max(old.size(), now.size()); ++i) {
      if (i < old.size() && i < now.size() && old[i] == now[i]) continue;
      // A change outside the course is a deed unless the field is the host's to decide. Within the
      // course, fields 6 to 9 mean that the craft moved, and others that it turned.
      if (!LineKind::course(kind.field(i)))
        deed |= !LineKind::hosts(kind.field(i));
      else
        (i >= CRAFT_X && i <= CRAFT_VY ? moved : turned) = true;
    }
    parked = now.size() > CRAFT_PLACED && now[CRAFT_PLACED] == "1";
  }

  bool deed = false;    // all that is no matter of a craft's course
  bool turned = false;  // the craft is bound elsewhere
  bool moved = false;   // or further on its way
  bool parked = false;  // that others know, since it is an orbit
};

// Order matters: a new line is told wherever it is, and a steered craft is told even if its line
// reads the same as before.
bool tells(const KeyedLines::Line& now, std::string_view old, const Watch& watch, const Touched& touched) {
  if (!now.kind->shared()) return false;
  if (old.empty()) return true;
  const bool craft = now.kind->word == "craft", tug = now.kind->word == "tug";
  if (craft && touched.steered.contains(field(now.text, CRAFT_NAME))) return true;
  if (now.text == old) return false;

  const Difference change(*now.kind, old, now.text);
  // Either line will do, so a craft that has just left the system still counts as here.
  const bool here = systemOf(now.text) == watch.system || systemOf(old) == watch.system;
  if (tug) return here && watch.flies;
  if (change.deed || (change.turned && !here)) return true;
  // Mere movement is left out for a parked craft that nobody else watches, since others can work
  // out its orbit.
  return here && watch.flies && (change.turned || (change.moved && (!change.parked || watch.watched)));
}

// What is missing in a system that another player simulates may just not have been told yet.
bool tellsGone(const KeyedLines::Line& old, const Watch& watch, const Touched& touched) {
  if (!old.kind->shared()) return false;
  const bool craft = old.kind->word == "craft", tug = old.kind->word == "tug";
  if (!craft && !tug) return true;
  // What the player removed is told in any case. Otherwise a craft missing from the system looked
  // at is told only by the one who flies there; elsewhere a missing craft is told and a missing
  // tug is not.
  return touched.removed.contains(field(old.text, craft ? CRAFT_NAME : TUG_BODY)) ||
         (systemOf(old.text) == watch.system ? watch.flies : craft);
}

// ---- stocks of key materials

using Mats = std::array<double, 6>;

Mats matsOf(std::string_view line) {
  // Amounts that are missing stay 0, so an empty line reads as an empty stock.
  Mats mats{};
  const auto fields = splitText(line, "\t");
  for (size_t i = 0; i < mats.size() && FIRST_MATERIAL + i < fields.size(); ++i)
    readDouble(fields[FIRST_MATERIAL + i], mats[i]);
  return mats;
}

std::string amountLine(std::string_view key, const std::array<double, 6>& amounts) {
  std::string line(key);
  for (double amount : amounts) (line += '\t') += numberText(amount);
  return line;
}

void addMatChanges(const KeyedLines& base, const KeyedLines& now, Diff& diff) {
  const auto compare = [&](std::string_view key) {
    const Mats had = matsOf(base.text(key)), has = matsOf(now.text(key));
    Mats change;
    for (size_t i = 0; i < change.size(); ++i) change[i] = has[i] - had[i];
    // Example: if the first amount under "mstock" for system 4 falls from 10 to 7, an "mdelta"
    // line for system 4 begins with -3.
    if (std::ranges::any_of(change, [](double by) { return std::abs(by) > NOTICED; }))
      diff.lines.push_back({amountLine("mdelta" + std::string(key.substr(key.find('\t'))), change), {}});
  };
  for (const KeyedLines::Line& line : now)
    if (line.kind->word == "mstock") compare(line.key);
  // Stocks whose line is gone are told as a loss of all they held. Those that still have a line
  // were compared above and must not be told twice.
  for (const KeyedLines::Line& line : base)
    if (line.kind->word == "mstock" && now.text(line.key).empty()) compare(line.key);
}

}  // namespace

// ---- comparing

bool Diff::empty() const {
  // The sequence number and the craft counter do not count as changes.
  return lines.empty() && removed.empty() && forced.empty() &&
         std::ranges::none_of(res, [](double by) { return std::abs(by) > NOTICED; });
}

bool Diff::urgent() const {
  const auto seen = [](const Change& change) {
    const LineKind& kind = LineKind::of(change.text);
    return kind.word == "craft" || kind.word == "col";
  };
  return !forced.empty() || std::ranges::any_of(removed, seen) ||
         std::ranges::any_of(lines, [&seen](const Change& change) {
           if (!seen(change)) return false;
           // Either the sender did not tell what was there before or the line is new; both are
           // treated as news.
           if (!change.before || change.before->empty()) return true;
           const Difference by(LineKind::of(change.text), *change.before, change.text);
           // A craft that merely moved on can wait for the next regular message.
           return by.deed || by.turned;
         });
}

Names Diff::steeredCraft() const {
  Names names(forced.begin(), forced.end());
  // Besides the forced ones this takes craft whose field 10 differs from before. A new craft has
  // an empty line before it and so counts too.
  for (const Change& change : lines)
    if (change.text.starts_with("craft\t") && change.before &&
        field(change.text, CRAFT_DV) != field(*change.before, CRAFT_DV))
      names.emplace(field(change.text, CRAFT_NAME));
  return names;
}

Diff changesSince(const KeyedLines& base, const KeyedLines& now, const Watch& watch, const Touched& touched) {
  Diff diff;
  const auto had = resOf(base), has = resOf(now);
  // From 100 to 80 is sent as -20, which the receiver adds to its own stock, whatever others did
  // to it meanwhile.
  for (size_t i = 0; i < has.size(); ++i) diff.res[i] = has[i] - had[i];
  for (const KeyedLines::Line& line : now) {
    const std::string_view old = base.text(line.key);
    if (!tells(line, old, watch, touched)) continue;
    diff.lines.push_back({std::string(line.text), std::string(old)});
    const std::string_view name = line.kind->word == "craft" ? field(line.text, CRAFT_NAME) : "";
    // Other kinds give an empty name here, so just steered craft whose line still exists are
    // forced.
    if (touched.steered.contains(name)) diff.forced.emplace_back(name);
  }
  for (const KeyedLines::Line& line : base) {
    // An empty text in the base means that the line was already gone then.
    if (line.text.empty() || !now.text(line.key).empty() || !tellsGone(line, watch, touched)) continue;
    // A tug is named by its whole line, other things by the part of their key before a line break.
    const std::string_view key =
        line.kind->word == "tug" ? line.text : line.key.substr(0, line.key.find('\n'));
    diff.removed.push_back({std::string(key), std::string(line.text)});
  }
  addMatChanges(base, now, diff);
  return diff;
}

// ---- stocks

std::array<double, 6> resOf(const KeyedLines& lines) {
  // Missing amounts stay 0 but an unreadable one is refused, since these are the shared stocks.
  std::array<double, 6> res{};
  const auto fields = splitText(lines.text("res"), "\t");
  for (size_t i = 0; i < res.size() && FIRST_STOCK + i < fields.size(); ++i)
    if (!readDouble(fields[FIRST_STOCK + i], res[i]))
      throw Refused("The stocks of the shared civilization can't be read");
  return res;
}

std::string resLine(const std::array<double, 6>& res) { return amountLine("res", res); }

bool addMats(KeyedLines& lines, std::string_view change) {
  if (!change.starts_with("mdelta\t")) return false;
  const std::string key = "mstock\t" + std::string(field(change, SYSTEM));
  Mats stock = matsOf(lines.text(key));
  const Mats by = matsOf(change);
  // Two players may spend the same material before either hears of it: 5 in stock and a change of
  // -8 leave 0, not -3.
  for (size_t i = 0; i < stock.size(); ++i) stock[i] = std::max(0.0, stock[i] + by[i]);
  lines.set(key, amountLine(key, stock));
  return true;
}

// ---- the message

// A first line, then each change after its sign. Programs that know no "=" skip what it tells.
std::string diffText(const Diff& diff, int system) {
  std::string body = std::to_string(diff.seq) + '\t' + std::to_string(system) + '\t' +
                     std::to_string(diff.craftCounter) + '\t';
  for (double by : diff.res) (body += numberText(by)) += ',';
  // Turns the comma after the last amount into the end of the first line.
  body.back() = '\n';
  const auto add = [&body](char sign, std::string_view text) { ((body += sign) += text) += '\n'; };
  const auto addBefore = [&add](const Diff::Change& change) {
    // An empty line before still gets its sign, which keeps "there was none" apart from "not
    // told".
    if (change.before) add('=', *change.before);
  };
  for (const Diff::Change& change : diff.lines) {
    add('+', change.text);
    addBefore(change);
  }
  for (const Diff::Change& gone : diff.removed) {
    std::string key = gone.text;
    std::ranges::replace(key, '\t', TAB_IN_KEY);
    add('-', key);
    addBefore(gone);
  }
  for (const std::string& craft : diff.forced) add('!', craft);
  return body;
}

Diff parseDiff(std::string_view raw, int systems) {
  // Checked before the text is copied and split, so that an oversized message costs little.
  if (raw.size() > LONGEST_BODY) throw Refused("Too many changes at once");
  const std::string body = sanitizeUtf8(raw);
  // One piece more than allowed is enough to notice that there are too many.
  const auto lines = splitText(body, "\n", MOST_CHANGES + 1);
  if (lines.size() > MOST_CHANGES) throw Refused("Too many changes at once");

  Diff diff;
  const auto head = splitText(lines[0], "\t");
  if (head.size() < HEAD_FIELDS || !readInt(head[SEQ], diff.seq) ||
      !readInt(head[CRAFT_COUNTER], diff.craftCounter))
    throw Refused("The changes can't be read");
  const auto amounts = splitText(head[STOCKS], ",");
  // Fewer than six amounts leave the rest at 0, and further ones are ignored.
  for (size_t i = 0; i < std::min(amounts.size(), diff.res.size()); ++i)
    if (!readDouble(amounts[i], diff.res[i]) || std::abs(diff.res[i]) > MOST_AMOUNT)
      throw Refused("The changes can't be read");

  // The change that a following "=" belongs to. Each emplace_back() below sets it anew, so a
  // vector that grows does not leave it pointing at old memory.
  Diff::Change* latest = nullptr;
  for (size_t i = 1; i < lines.size(); ++i) {
    if (lines[i].empty()) continue;
    std::string text(lines[i].substr(1));
    switch (lines[i][0]) {
      case '+':
        checkLine(text, systems);
        KeyedLines::keyOf(text);
        latest = &diff.lines.emplace_back(std::move(text), std::nullopt);
        break;
      case '-':
        std::ranges::replace(text, TAB_IN_KEY, '\t');
        latest = &diff.removed.emplace_back(std::move(text), std::nullopt);
        break;
      case '=':
        checkLine(text, systems);
        // With no change before it, the line is dropped.
        if (latest) latest->before = std::move(text);
        break;
      case '!': diff.forced.push_back(std::move(text)); break;
      // Unknown signs are skipped, so that a sender may tell more than this program understands.
      default: break;
    }
  }
  return diff;
}

int sysOf(std::string_view body) {
  const size_t end = body.find('\n');
  // Stays -1 when there is no complete first line. Just that line is read, so this is cheap before
  // a full parse: a head of 3, 7, 12 gives system 7.
  int32_t system = -1;
  if (end != body.npos) readInt(field(body.substr(0, end), LOOKS_AT), system);
  return system;
}
