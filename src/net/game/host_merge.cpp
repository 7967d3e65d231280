#include "net/game/host_merge.h"

#include <algorithm>
#include <map>
#include <set>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/diplomacy.h"
#include "net/game/host_limits.h"
#include "net/game/line_check.h"
#include "net/game/live_craft.h"
#include "net/game/paid_twice.h"
#include "net/game/take_lines.h"
#include "platform/platform.h"
#include "store/text.h"

namespace {

constexpr int MOST_CRAFT_AHEAD = 100000;
constexpr int MOST_THINGS = 3000;  // of a kind; each day the rules compare them with each other
constexpr int MOST_CRAFT = 1500, MOST_CRAFT_IN_A_SYSTEM = 400;  // each frame moves those that are on show
constexpr int MOST_LAUNCHED = 100, MOST_FOUNDED = 30;  // by a player in a minute; no hand is as quick
constexpr size_t LONGEST_CIVILIZATION = 16 << 20;      // travels to every guest, each second

// What two players did together may go beyond what either could: markets have bounds, sites opened in
// different systems at the same time have one number, and peace is offered while a guest makes it.
void keepBounds(Civ& civ) {
  for (size_t r = 0; r < civ.price.size(); ++r)
    civ.price[r] = std::clamp(civ.price[r], 0.3 * Civ::BASE_PRICE[r], 4 * Civ::BASE_PRICE[r]);
  std::set<int> taken;
  for (Sites::Site& site : civ.sites)
    if (!taken.insert(site.id).second) site.id = ++civ.siteSeq;
  for (Rival& rival : civ.rivals)
    if (!rival.atWar) Diplomacy::clearOffer(rival, Diplomacy::PEACE);
}

void checkLength(const KeyedLines& lines) {
  size_t length = 0;
  for (const KeyedLines::Line& line : lines) length += line.text.size() + 1;
  if (length > LONGEST_CIVILIZATION) throw Refused("The shared civilization can't hold more");
}

void checkCraft(const KeyedLines& lines, const KeyedLines& own) {
  const auto count = [](const KeyedLines& in) {
    std::map<std::string_view, int> craft;  // by system, and all
    for (const KeyedLines::Line& line : in) {
      const bool arrives = line.kind->word == "ship";  // and is a craft then
      if ((!arrives && line.kind->word != "craft") || line.text.empty()) continue;
      ++craft[""];
      ++craft[splitText(line.text, "\t", 4)[arrives ? 2 : 1]];
    }
    return craft;
  };
  std::map<std::string_view, int> had = count(own);
  for (const auto& [system, craft] : count(lines))
    if (craft > had[system] && craft > (system.empty() ? MOST_CRAFT : MOST_CRAFT_IN_A_SYSTEM))
      throw Refused("The shared civilization can't hold more craft");
}

// What costs upkeep. The one too many refuses all that came with it; other limits are in mayBeHeard, where it
// waits, and in CoopHost::floods, which throws it away.
void checkPace(const KeyedLines& lines, const KeyedLines& own, GuestRecord& guest) {
  for (const KeyedLines::Line& line : lines) {
    const std::string_view word = line.kind->word;
    const bool founded = word == "col", launched = word == "craft" || word == "ship";
    if (!(founded || launched) || !own.text(line.key).empty()) continue;
    if (!guest.limits[founded ? "founded" : "launched"].allows(
            kx_time_uptime_ms(), founded ? MOST_FOUNDED : MOST_LAUNCHED, 60'000))
      throw Refused("The shared civilization can't hold more");
  }
}

void applyAtHost(Civ& civ, Diff& diff, int systems, const Civ::Output& seen, GuestRecord& guest) {
  HostLimits limits(civ, diff, seen);
  if (!diff.lines.empty() || !diff.removed.empty()) {
    Names onCourse = liveCraft(civ);
    for (const std::string& name : diff.steeredCraft()) onCourse.erase(name);
    const KeyedLines own = KeyedLines::parse(civ.save());
    KeyedLines merged = own;
    applyDiff(merged, diff, onCourse);
    checkLines(merged, own, systems, MOST_THINGS);
    checkCraft(merged, own);
    checkLength(merged);
    checkPace(merged, own, guest);
    takeLines(civ, own, merged);
    limits.keep(own);
    keepBounds(civ);
    settleDoubles(civ, diff, own);
  }
  for (size_t i = 0; i < civ.res.size(); ++i) civ.res[i] += diff.res[i];
  limits.keepStocks();
}

}  // namespace

Received receiveDiff(Civ& civ, GuestRecord& guest, RecentSnapshots& recent, std::string_view body) {
  Received received;
  int32_t seq = 0;
  readInt(body.substr(0, body.find('\t')), seq);
  try {
    const int systems = civ.galaxy ? int(civ.galaxy->systems.size()) : 0;
    Diff diff = parseDiff(body, systems);
    guest.older.complete(diff, recent);
    received.urgent = diff.urgent();
    if (!diff.empty()) applyAtHost(civ, diff, systems, recent.stocks(), guest);
    if (diff.craftCounter <= civ.craftSeq + MOST_CRAFT_AHEAD)
      civ.craftSeq = std::max(civ.craftSeq, diff.craftCounter);
  } catch (const Refused& why) {
    received.refusal = "Your latest changes were lost. " + std::string(why.what());
  }
  guest.merged = std::max(guest.merged, seq);
  return received;
}
