/*
 * Splits a saved civilization into lines that can be found by key, and joins them again. Both
 * parse and add end in append, which gets the key from keyOf and numbers it if it is taken. Texts
 * lie in the arena, and lines and index hold views into it; a copied KeyedLines shares the arena,
 * so its views stay valid. A removed line keeps its slot with an empty text, because places stores
 * positions in the vector.
 */
#include "net/game/keyed_lines.h"

#include <locale.h>
#include <wctype.h>

#include "civ/model/rules.h"
#include "store/text.h"

namespace {

// Names of designs that differ only in the case of letters, of any script, are one name.
std::string lowerCase(std::string_view text) {
  // Made once and kept for the whole run. If the system lacks this locale, letters is null and
  // names keep their case.
  static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::string out;
  for (size_t at = 0; at < text.size();) {
    const char32_t c = nextCodePoint(text, at);
    appendUtf8(out, letters ? char32_t(towlower_l(wint_t(c), letters)) : c);
  }
  return out;
}

// Of a line beside others of the same key. No line itself holds the sign before the number.
std::string numbered(std::string_view key, int copy) {
  return std::string(key) + '\n' + std::to_string(copy);
}

}  // namespace

std::string KeyedLines::keyOf(std::string_view line) {
  const LineKind& kind = LineKind::of(line);
  const size_t last = kind.lastName();
  const auto fields = splitText(line, "\t", last + 2);
  if (fields.size() <= last) throw Refused("A line of the shared civilization is too short");
  std::string key(fields[0]);
  for (size_t i = 1; i <= last; ++i) {
    if (!LineKind::names(kind.field(i))) continue;
    key += '\t';
    if (kind.word == "design")
      key += lowerCase(fields[i]);
    else
      key += fields[i];
  }
  return key;
}

KeyedLines KeyedLines::parse(std::string text) {
  KeyedLines all;
  // The lines come without their line break, so the header is compared without its own.
  constexpr std::string_view HEADER = CivRules::SAVE_HEADER.substr(0, CivRules::SAVE_HEADER.size() - 1);
  const std::string_view kept = all.arena->keep(std::move(text));
  for (std::string_view line : splitText(kept, "\n"))
    if (!line.empty() && line[0] != '~' && line != HEADER) all.append(line);
  return all;
}

std::string KeyedLines::join() const {
  std::string text(CivRules::SAVE_HEADER);
  for (const Line& line : lines)
    if (!line.text.empty()) (text += line.text) += '\n';
  return text;
}

std::string_view KeyedLines::text(std::string_view key) const {
  const auto at = places.find(key);
  return at == places.end() ? std::string_view() : lines[at->second].text;
}

void KeyedLines::set(std::string_view key, std::string line) {
  if (const auto at = places.find(key); at != places.end())
    lines[at->second].text = arena->keep(std::move(line));
  else
    add(std::move(line));
}

void KeyedLines::add(std::string line) { append(arena->keep(std::move(line))); }

void KeyedLines::append(std::string_view line) {
  std::string key = keyOf(line);
  // Three lines of key K are stored as K, K\n1 and K\n2, and the first of them holds copies = 2.
  if (const auto first = places.find(key); first != places.end())
    key = numbered(key, ++lines[first->second].copies);
  // Where the key is literally the start of the line, it is a view of that and takes no memory of
  // its own. Lowered design names and numbered copies usually need their own text.
  const std::string_view kept =
      line.starts_with(key) ? line.substr(0, key.size()) : arena->keep(std::move(key));
  places.emplace(kept, lines.size());
  lines.push_back({kept, line, &LineKind::of(line)});
}

bool KeyedLines::remove(std::string_view key) {
  const auto first = places.find(key);
  if (first == places.end()) return false;
  int& copies = lines[first->second].copies;
  // With copies at 2 this finds K\n2 and lowers the count to 1. Taking the highest number first
  // leaves no gap, and the first line, which holds the count, goes last.
  const auto last = copies ? places.find(numbered(key, copies--)) : first;
  lines[last->second].text = {};
  places.erase(last);
  return true;
}
