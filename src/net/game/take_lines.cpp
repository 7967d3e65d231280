#include "net/game/take_lines.h"

#include <map>
#include <memory>

#include "civ/rules/civ.h"

namespace {

// The text of all lines that are read together.
using Groups = std::map<decltype(LineKind::take), std::string>;

Groups groupsOf(const KeyedLines& lines) {
  Groups groups;
  for (const KeyedLines::Line& line : lines)
    if (line.kind->take && !line.text.empty()) (groups[line.kind->take] += line.text) += '\n';
  return groups;
}

}  // namespace

void takeLines(Civ& civ, const KeyedLines& own, const KeyedLines& merged) {
  const Groups before = groupsOf(own);
  Groups after = groupsOf(merged);
  for (const auto& [take, text] : before) after.try_emplace(take);  // all of them are gone

  // The home is visited whatever the text says, so it has to be the right one.
  std::string changed(Civ::SAVE_HEADER);
  (changed += merged.text("home")) += '\n';
  std::erase_if(after, [&](const auto& group) {
    const auto same = before.find(group.first);
    if (same != before.end() && same->second == group.second) return true;
    changed += group.second;
    return false;
  });
  if (after.empty()) return;
  const std::shared_ptr<Civ> loaded = Civ::load(changed);
  if (!loaded) throw Refused("The changes to the shared civilization can't be read");
  for (const auto& [take, text] : after) take(civ, *loaded);
}
