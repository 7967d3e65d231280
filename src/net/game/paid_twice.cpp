/*
 * Evens out the resources after a guest's changes were merged into the host's civilization, where
 * both sides paid or earned for one and the same thing. settleDoubles walks the diff and compares
 * three states of a line: what the guest started from (change.before), what it made of it
 * (change.text) and what the host had before the merge (here). By the kind of line it picks a
 * settle function, which corrects civ in place. Colony lines also go through settleWorks, and
 * removed sites come last.
 */
#include "net/game/paid_twice.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/rivals/recon.h"
#include "net/game/line_merge.h"
#include "store/text.h"

namespace {

using Fields = std::vector<std::string_view>;

// A field that the line is too short to have reads as 0, so lines of different lengths can be
// compared.
int numberAt(const Fields& fields, size_t at) {
  int32_t value = 0;
  if (at < fields.size()) readInt(fields[at], value);
  return value;
}

void payBack(Civ& civ, const Civ::Cost& cost) {
  for (size_t r = 0; r < cost.size(); ++r) civ.res[r] += cost[r];
}

// ---- what goes no higher

struct Top {
  std::string_view word;
  // Index after the split at tabs, where 0 is the word itself.
  size_t field;
  int most;
  Civ::Cost (*price)(const Civ& civ, const Fields& line, int level);
};

constexpr Top TOPS[]{
    {"dock", 4, 5,
     [](const Civ&, const Fields& dock, int level) { return Logistics::dockCost(level, dock[3] == "1"); }},
    {"wop", 4, 3,
     [](const Civ&, const Fields& op, int level) { return Civ::opCost(numberAt(op, 3), level); }},
    {"col", 8, 1, [](const Civ& civ, const Fields&, int) { return civ.payloadCost(Civ::SPACEPORT); }},
    {"col", 17, 1, [](const Civ& civ, const Fields&, int) { return civ.payloadCost(Civ::TELESCOPE_BASE); }},
};

void settleTop(Civ& civ, const Diff::Change& change, std::string_view here) {
  const LineKind& kind = LineKind::of(change.text);
  const Fields own = splitText(here, "\t"), had = splitText(*change.before, "\t"),
               has = splitText(change.text, "\t");
  for (const Top& top : TOPS) {
    if (top.word != kind.word || top.field >= has.size()) continue;
    const auto levelIn = [&top](const Fields& line) {
      return std::clamp(numberAt(line, top.field), 0, top.most);  // a guest may tell any
    };
    const int least = levelIn(had);
    // Both rises count from the guest's starting level, and what their sum has beyond the top was
    // paid for nothing. A dock (top 5) that stood at 4 and was raised to 5 by both gives 5 + 5 - 4
    // - 5 = 1, so the price of level 5 comes back once.
    int level = levelIn(has), over = levelIn(own) + level - least - top.most;
    // Goes from the guest's highest level down and stops where the guest began, so no more is
    // refunded than it bought.
    for (; over > 0 && level > least; --over, --level) payBack(civ, top.price(civ, has, level));
  }
}

// ---- farms and mines, each with the top that its world allows

void settleWorks(Civ& civ, const Diff::Change& change, std::string_view here) {
  constexpr size_t MINE = 7, FARM = 16;
  const Fields own = splitText(here, "\t"), had = splitText(*change.before, "\t"),
               has = splitText(change.text, "\t");
  Colony* c = civ.colony(numberAt(own, 1), own[2]);
  if (!c) return;
  // Brings a merged level down to the top and pays back the lowered steps that the guest bought.
  // With a top of 10, a guest that went from 9 to 10 and a merged level of 11, paid drops to 9,
  // the step from 9 is refunded and the level ends at 10.
  const auto lower = [&](int& level, size_t field, int most, auto payForLast) {
    int paid = std::min(numberAt(has, field), most);  // a guest may tell any
    // A level that the host already had stays, even if it is above what the world allows now.
    most = std::max(most, numberAt(own, field));
    for (; level > most && paid > numberAt(had, field); --level) payForLast(--paid);
    level = std::min(level, most);
  };
  lower(c->mineLevel, MINE, civ.maxMine(*c), [&](int from) { payBack(civ, Civ::mineUpgradeCost(from)); });
  lower(c->farmLevel, FARM, civ.maxFarm(*c), [&](int from) {
    payBack(civ, Civ::farmCost(from));
    const Civ::Mats mats = civ.farmMats(*c, from);
    for (size_t m = 0; m < mats.size(); ++m) civ.addMat(c->sys, int(m), mats[m]);
  });
}

// ---- research

void payTech(Civ& civ, int id, int times) {
  // A negative times gives the price back.
  const Tech& tech = Civ::TECHS[size_t(id)];
  civ.res[Civ::SCIENCE] -= times * civ.techSci(tech);
  civ.res[Civ::EXOTICS] -= times * tech.exoCost;
}

// Also when no slot was left, or it was known by then.
void settleResearch(Civ& civ, const Diff::Change& change, std::string_view here) {
  const LineKind& kind = LineKind::of(change.text);
  // Compared with an empty line, the entries all count as added: this is what the host had under
  // way before the merge.
  const std::vector<std::string> underWay = changedEntries(kind, {}, here).added;
  const EntryChanges changes = changedEntries(kind, *change.before, change.text);
  const auto each = [](const std::vector<std::string>& techs, auto act) {
    for (const std::string& text : techs)
      if (int32_t id = -1; readInt(text, id) && id >= 0 && id < Tech::COUNT) act(id, text);
  };
  each(changes.added, [&](int id, const std::string& text) {
    const int slot = civ.slotOf(id);
    // A technology that is known by now mustn't go on holding a slot.
    if (slot >= 0 && civ.has(id)) civ.slotTech[size_t(slot)] = -1;
    if (slot < 0 || civ.has(id) || std::ranges::count(underWay, text)) payTech(civ, id, -1);
  });
  each(changes.removed, [&](int id, const std::string& text) {
    // The guest got the price back when it cancelled. If the host no longer had this under way,
    // that refund is taken off again.
    if (!std::ranges::count(underWay, text)) payTech(civ, id, 1);
  });
}

// ---- the material of a site, which one player has used or taken back

void settleSite(Civ& civ, const std::string& line) {
  // The line is loaded as a small save of its own, header and one line. If it doesn't load,
  // nothing is settled.
  if (const auto lost = Civ::load(std::string(Civ::SAVE_HEADER) + line))
    for (const Sites::Site& site : lost->sites) civ.payMats(site.system, site.have);
}

// ---- what a rival asked for or offered to pay, which both answered with yes

void settleProposal(Civ& civ, const Diff::Change& change, std::string_view here) {
  const auto rivalIn = [](std::string_view line) {
    const auto read = Civ::load(std::string(Civ::SAVE_HEADER).append(line));
    return read && !read->rivals.empty() ? read->rivals[0] : Rival();
  };
  const Rival asked = rivalIn(*change.before);
  const auto accepted = [&asked](const Rival& r) {  // a refusal sours the mood
    return r.proposalKind == Diplomacy::NO_OFFER && r.mood >= asked.mood;
  };
  const bool costs = asked.proposalKind == Diplomacy::FAVOUR,
             pays = asked.proposalKind == Diplomacy::BUY_PASSAGE;
  // Both answers have changed the credits. For a favour of 200, 400 went out in all, so 200 comes
  // back; for a passage bought at 200, one 200 too many came in and is taken off.
  if ((costs || pays) && accepted(rivalIn(change.text)) && accepted(rivalIn(here)))
    civ.res[Civ::CREDITS] += costs ? asked.proposalValue : -asked.proposalValue;
}

// ---- warships sent out by two players at once

void settleMission(Civ& civ) {
  civ.res[Civ::CREDITS] += Recon::CREDITS;
  civ.res[Civ::VOLATILES] += Recon::VOLATILES;
  civ.res[Civ::STRUCTURALS] += Recon::STRUCTURALS;
  civ.warFleet += 1;
}

// One pirate base has one hoard.
void settleStorm(Civ& civ, const Diff::Change& change, std::string_view here) {
  const auto baseIn = [](std::string_view line) {
    const auto read = Civ::load(std::string(Civ::SAVE_HEADER).append(line));
    return read ? read->pirates : Pirates::Base();
  };
  const Pirates::Base had = baseIn(*change.before);
  // A bounty is taken off only if the base was there at the start and is gone on both sides; if
  // one side alone destroyed it, it was earned once.
  if (!had.there() || baseIn(change.text).there() || baseIn(here).there()) return;
  civ.res[Civ::CREDITS] -= Pirates::bounty(had);
}

}  // namespace

void settleDoubles(Civ& civ, const Diff& diff, const KeyedLines& before) {
  for (const Diff::Change& change : diff.lines) {
    const LineKind& kind = LineKind::of(change.text);
    if (!kind.shared() || !change.before) continue;
    const std::string_view here = before.text(KeyedLines::keyOf(change.text));
    if (kind.merge == LineKind::SLOTS)
      settleResearch(civ, change, here);
    else if (kind.word == "rival")
      settleProposal(civ, change, here);
    else if (kind.word == "pbase")
      settleStorm(civ, change, here);
    else if (kind.word == "rmis" && !here.empty() && change.before->empty())
      settleMission(civ);
    else if (!here.empty())
      settleTop(civ, change, here);
    // Stands outside the chain above, because a colony line has fixed tops as well as those of its
    // world.
    if (kind.word == "col" && !here.empty()) settleWorks(civ, change, here);
  }
  // If the host's lines had no such site either, both had cleared it.
  for (const Diff::Change& gone : diff.removed)
    if (gone.text.starts_with("site\t") && gone.before && before.text(gone.text).empty())
      settleSite(civ, *gone.before);
}
