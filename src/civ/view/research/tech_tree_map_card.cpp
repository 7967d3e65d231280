/*
 * Works out what a technology still takes and shows it on a card at the foot of the screen. The
 * constructor does the measuring: it gathers the requirement rows, wraps the description and fixes
 * the height. draw() then steps down the card with the same LINE and ROW heights, so the sums in
 * both places must change together. The rows are a snapshot from construction, while draw() asks
 * the civilization again for progress and buttons.
 */
#include "civ/view/research/tech_tree_map_card.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string_view>
#include <utility>

#include "civ/rules/words.h"
#include "civ/view/commands.h"

namespace {

constexpr size_t MOST_LINES = 5;
constexpr float LINE = 14, ROW = 17;

// What only a technology that is neither known nor under way still needs.
void addPrice(const Civ& civ, const Tech& tech, std::vector<TechCard::Requirement>& rows) {
  const auto stock = [&](std::string_view name, Civ::Resource resource, double cost) {
    const double has = civ.res[resource];
    rows.push_back({has >= cost, std::string(name) + ": " + Civ::fmt(has) + " / " + Civ::fmt(cost)});
  };
  rows.push_back({civ.freeSlot() >= 0, "Free research slot"});
  stock("Science", Civ::SCIENCE, civ.techSci(tech));
  if (tech.exoCost > 0) stock("Exotics", Civ::EXOTICS, tech.exoCost);
}

// An age asks for its own goals and for enough technologies of the tier before it: age 2 counts
// tier 1 and shows that era's name.
void addAge(const Civ& civ, int age, std::vector<TechCard::Requirement>& rows) {
  for (const int goal : Civ::AGE_GOALS[size_t(age)]) {
    rows.push_back({civ.goalFlags[size_t(goal)], std::string(Civ::GOALS[size_t(goal)])});
  }
  const int needed = Civ::AGE_TECHS[size_t(age)], known = civ.techsInTier(age - 1);
  if (needed <= 0) return;
  rows.push_back({known >= needed, std::string(Civ::ERA_NAMES[size_t(age - 1)]) + " technologies: " +
                                       std::to_string(known) + " / " + std::to_string(needed)});
}

// How the branch suits the species; empty where it makes no difference.
std::string suits(const Civ& civ, const Tech& tech) {
  // A factor of 0.8 is told as a saving of 0.2, one of 1.25 as an extra 0.25. The tolerance lets a
  // factor that is 1 but for rounding count as no difference.
  const double cost = Civ::BRANCH_COST[size_t(civ.species)][size_t(tech.branch)];
  if (std::abs(cost - 1) < 1e-6) return {};
  const std::string branch(Civ::BRANCH_NAMES[size_t(tech.branch)]);
  return "Your people find " + branch + (branch == "Research" ? " " : " research ") +
         (cost < 1 ? "natural: science costs −" : "hard: science costs +") + percent(std::abs(cost - 1));
}

}  // namespace

// Prerequisites keep their row once they are met, but the era and species rows appear only while
// they stand in the way, so the total can shrink as well as the unmet part.
std::vector<TechCard::Requirement> TechCard::requirements(const Civ& civ, const Tech& tech) {
  std::vector<Requirement> rows;
  if (Civ::isAge(tech.id)) {
    addAge(civ, tech.tier, rows);
  } else {
    if (tech.tier > civ.age())
      rows.push_back({false, "Reach " + std::string(Civ::ERA_NAMES[size_t(tech.tier)])});
    if (tech.id == Tech::TRANSFER_AUTOPILOT) {
      rows.push_back({civ.goalFlags[Civ::GOAL_HOME_SYSTEM], std::string(Civ::GOALS[Civ::GOAL_HOME_SYSTEM])});
    }
  }
  for (const int before : tech.prereqs) {
    rows.push_back({civ.has(before), "Research " + name(civ, Civ::TECHS[size_t(before)])});
  }
  if (!civ.forMe(tech)) rows.push_back({false, "Not available to your species"});
  if (!civ.has(tech.id) && civ.slotOf(tech.id) < 0) addPrice(civ, tech, rows);
  return rows;
}

std::string TechCard::name(const Civ& civ, const Tech& tech) {
  constexpr std::array<std::string_view, 3> UPGRADE{"", " · Upgrade I", " · Upgrade II"};
  // The position among the family's ranks picks the suffix, none for the first level and Upgrade
  // II for the third. A technology with a family must therefore stand in its ranks.
  const int family = Civ::FAM_OF[size_t(tech.id)];
  if (family < 0) return std::string(Civ::techName(civ.species, tech));
  const auto& ranks = Civ::FAM_RANKS[size_t(family)];
  const auto level = std::ranges::find(ranks, tech.id) - ranks.begin();
  return std::string(Civ::FAM_NAME[size_t(family)]).append(UPGRADE[size_t(level)]);
}

TechCard::TechCard(UiKit& kit, const Civ& civ, const Tech& tech, float mostHeight)
    : kit(kit), civ(civ), tech(tech), rows(requirements(civ, tech)) {
  const float dp = kit.density;
  width = float(kit.width) - 20 * dp;
  const float room = width - 36 * dp;
  kit.textPaint.fakeBold = false;
  kit.textPaint.textSize = 11 * dp;
  std::string reworded;
  description = kit.wrap(Civ::techDesc(civ.species, tech, reworded), room);
  // The cut comes before the species line is added, so that line is never lost. The mark may make
  // a full last line too wide, hence ellipsize().
  if (description.size() > MOST_LINES) {
    description.resize(MOST_LINES);
    description.back() = kit.ellipsize(description.back() + " …", room);
  }
  if (std::string line = suits(civ, tech); !line.empty()) description.push_back(std::move(line));
  // In dp: the last row's baseline lies 51 + 14 per line + 17 per row below the top, and 75 remain
  // under it, just inside the limit of 74 in draw(). Three lines and four rows need 126 + 42 + 68
  // = 236. The cap is in pixels already, so it stays outside the product.
  const float needed = 126 + ROW * float(rows.size()) + LINE * float(description.size());
  height = std::min(mostHeight, std::max(186.0f, needed) * dp);
}

void TechCard::draw(Sheet& sheet, AtlasArt& art) const {
  const float dp = kit.density, left = 10 * dp, bottom = float(kit.height) - 10 * dp;
  const RectF card(left, bottom - height, left + width, bottom);
  kit.btn(0, Kind::PLATE, Icon::NONE, {}, false, card);
  kit.fillPaint.color = 0xF3131B34;
  sheet.drawRoundRect(card, 14 * dp, 14 * dp, kit.fillPaint);
  kit.outline(sheet, card, 0xFF5F5A9E, 14 * dp, dp);

  const float x = card.left + 18 * dp;
  const auto line = [&](std::string_view text, float at, float y, float size, Argb color, bool bold = false) {
    art.text(sheet, Paint::LEFT, text, at, y, size * dp, color, bold);
  };
  // Bold must be on before fitLine() measures, since the title is drawn bold. The size it settles
  // on is read back from the paint, and line() multiplies by dp again.
  kit.textPaint.fakeBold = true;
  const std::string title = kit.fitLine(name(civ, tech), width - 160 * dp, 18 * dp);
  line(title, x, card.top + 25 * dp, kit.textPaint.textSize / dp, 0xFFFFFFFF, true);
  art.text(sheet, Paint::RIGHT, "Research slots: " + std::to_string(civ.researchSlots()) + " / 12",
           card.right - 15 * dp, card.top + 25 * dp, 10 * dp, 0xFF9BACD0);

  float y = card.top + 45 * dp;
  for (const std::string& words : description) {
    line(words, x, y, 11, 0xFFBDCCEB);
    y += LINE * dp;
  }
  y += 6 * dp;
  if (civ.has(tech.id)) {
    line("Research complete", x, y, 11, 0xFF78E0AC, true);
  } else if (civ.slotOf(tech.id) >= 0) {
    line("Research in progress", x, y, 11, 0xFF78C9FF, true);
  } else {
    const auto met = std::ranges::count_if(rows, &Requirement::met);
    line("Requirements (" + std::to_string(met) + " / " + std::to_string(rows.size()) + " met)", x, y, 11,
         0xFFE6E8F8, true);
  }
  for (const auto& [met, text] : rows) {
    y += ROW * dp;
    // A card held down by its greatest height drops the rows that would run into the buttons.
    if (y > card.bottom - 74 * dp) break;
    kit.textPaint.textSize = 11 * dp;
    line(kit.ellipsize((met ? "[OK] " : "[ ] ") + text, width - 42 * dp), x + 6 * dp, y, 11,
         met ? 0xFF8BE1AF : 0xFFFFCB81);
  }
  drawButtons(sheet, art, card);
}

void TechCard::drawButtons(Sheet& sheet, AtlasArt& art, const RectF& card) const {
  const float dp = kit.density, top = card.bottom - 53 * dp, bottom = top + 42 * dp;
  // On a card 340 dp wide this button takes (340 - 26) / 2 = 157 dp, from 169 to 326, and the
  // other one is cut to end at 161 instead of 168.
  const float right = card.right - 14 * dp, left = right - std::min(230 * dp, (width - 26 * dp) / 2);
  const std::string_view action = civ.has(tech.id)           ? "Researched"
                                  : civ.slotOf(tech.id) >= 0 ? "Cancel research"
                                  : civ.canResearch(tech)    ? "Start research"
                                                             : "";
  if (!action.empty()) {
    art.button(sheet, Cmd::ATLAS_RESEARCH, action, {left, top, right, bottom}, civ.canResearch(tech));
  }
  const float from = card.left + 18 * dp;
  art.button(sheet, Cmd::ATLAS_CENTER, "Center tree",
             {from, top, std::min(from + 150 * dp, left - 8 * dp), bottom});
}
