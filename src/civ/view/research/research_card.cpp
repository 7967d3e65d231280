/*
 * Draws one technology as a card on a research page, with the button that starts or cancels its
 * research. A Card lives for a single draw call; its fields take a snapshot of how the technology
 * stands (known, in a research slot, available or out of reach), and colours, picture and button
 * follow from that. The wrapped lines are gathered first, since the card's height is their sum;
 * then the page places the card, and its content is drawn if it is visible. The paints are shared
 * with the view, so settings made on them outlast the call.
 */
#include "civ/view/research/research_card.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "civ/rules/research/goals.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/pages.h"
#include "civ/view/research/research_picture.h"
#include "ui/theme.h"

namespace {

using Tech = CivRules::Tech;

constexpr float TEXT_LEFT = 64, BUTTON_WIDTH = 122;
// In dp: 64 left of the text, 122 of button, 10 of margin right of the button and 10 of gap make
// 206, so a change to either width above has to be carried over here.
constexpr float BESIDE_TEXT = 206;  // room that the picture and the button take from it

// Fields are initialised in the order written: view and tech come from the caller, and civ has to
// precede the fields that ask it. A negative slot means that no research slot holds the
// technology.
struct Card {
  CivView& view;
  const Tech& tech;
  Pages& page = *view.pages;
  const Civ& civ = view.civ();
  const float dp = view.sim.density;
  const bool known = civ.has(tech.id), available = civ.techAvailable(tech);
  const int slot = civ.slotOf(tech.id);

  struct Line {
    std::string text;
    Argb color;
    float size, step;
  };
  std::vector<Line> lines{};

  void addLines(std::string_view text, Argb color, float size, float step) {
    // Measured on the page, because the card does not exist yet: its height depends on how many
    // lines come out of this.
    const float room = page.area.width() - (BESIDE_TEXT + 8) * dp;
    for (std::string& line : page.wrap(text, room, size))
      lines.push_back({std::move(line), color, size, step});
  }

  std::string title() const {
    const int family = Civ::FAM_OF[size_t(tech.id)];
    if (family < 0) return std::string(Civ::techName(civ.species, tech));
    // A technology in a family is titled by the family's progress, not by its own level: with 2 of
    // 5 levels reached it reads "level 3 of 5", with 5 "all 5 levels".
    const int levels = int(Civ::FAM_RANKS[size_t(family)].size()), reached = civ.famLevel(family);
    const std::string_view name = Civ::FAM_NAME[size_t(family)];
    return reached < levels ? fmt::format("{} · level {} of {}", name, reached + 1, levels)
                            : fmt::format("{} · all {} levels", name, levels);
  }

  std::string description() const {
    const int family = Civ::FAM_OF[size_t(tech.id)];
    // Must outlive the view that techDesc returns, which may point into it; the return statement
    // copies the text before this goes.
    std::string reworded;
    const std::string_view text = Civ::techDesc(civ.species, tech, reworded);
    const bool next = family >= 0 && !known && civ.famLevel(family) > 0;
    return (next ? "Next level: " : "") + std::string(text);
  }

  // Empty when nothing is missing. The first item brings "Needs " with it and later ones a comma.
  std::string needs() const {
    std::string list;
    const auto add = [&list](const std::string& item) { list += (list.empty() ? "Needs " : ", ") + item; };
    if (civ.age() < tech.tier) add("the " + std::string(Civ::ERA_NAMES[size_t(tech.tier)]));
    if (tech.id == Tech::TRANSFER_AUTOPILOT && !civ.goalFlags[Civ::GOAL_HOME_SYSTEM])
      add("your home system set up (" + HomeGoal::text(civ) + ")");
    for (const int before : tech.prereqs) {
      if (!civ.has(before)) add(civ.techLabel(Civ::TECHS[size_t(before)]));
    }
    return list;
  }

  void describe() {
    addLines(description(), 0xAAFFFFFF, 11, 15);
    if (known) return;
    if (const std::string impact = civ.techImpact(tech); !impact.empty()) {
      // A leading '!' marks an impact shown in the warning colour. substr takes the bool as 1 or
      // 0, so it cuts the mark and leaves other texts whole.
      const bool wasted = impact[0] == '!';
      addLines(std::string_view(impact).substr(wasted), wasted ? Tone::STRAINED : Tone::INFO, 10, 14);
    }
    if (!available && slot < 0) addLines(needs(), Tone::ATTENTION, 10, 14);
  }

  // Must add up the same steps by which draw moves down. Two lines of 15 and one of 14 give 34 +
  // 44 = 78 dp; a single line of 15 gives 49 and is raised to 64.
  float height() const {
    float height = 34 * dp;
    for (const Line& line : lines) height += line.step * dp;
    return std::max(64 * dp, height);
  }

  // Writes into the caller's string, which stays alive until the page has taken the button. Days
  // are rounded up, so 2.1 days left show as 3 and a started day never shows as 0.
  Pages::Button button(std::string& label) const {
    if (known) return {"Researched", Icon::FLAG, true, false};
    if (slot >= 0) {
      label =
          fmt::format("{:.0f}d left · cancel", std::ceil(civ.slotLeft[size_t(slot)] / civ.researchSpeed()));
      return {label, Icon::FLASK, true, true};
    }
    label = Civ::fmt(civ.techSci(tech)) + " sci";
    if (tech.exoCost > 0) label += " · " + Civ::fmt(tech.exoCost) + " exo";
    label += fmt::format(" · {:.0f}d", std::ceil(civ.researchDaysNow(tech)));
    return {label, Icon::FLASK, false, civ.canResearch(tech)};
  }

  // Has to measure in bold, as title and badge are drawn. The bold flag is put back on the shared
  // paint, the text size is not.
  float textWidth(std::string_view text, float size) const {
    Paint& paint = view.sim.textPaint;
    paint.textSize = size * dp;
    paint.fakeBold = true;
    const float width = paint.measureText(text);
    paint.fakeBold = false;
    return width;
  }

  void drawBadge(const ResearchBadge& badge, const RectF& pill) const {
    UiKit& kit = view.sim;
    kit.fillPaint.color = Color::withAlpha(badge.color, 0x33);
    page.sheet->drawRoundRect(pill, 9 * dp, 9 * dp, kit.fillPaint);
    kit.textPaint.textAlign = Paint::CENTER;
    kit.label(*page.sheet, badge.text, pill.centerX(), pill.centerY() + 3.5f * dp, pill.width(), 10 * dp,
              badge.color, true);
  }

  void draw(ResearchBadge badge) {
    describe();
    if (badge.text.empty() && tech.species != EVERY_SPECIES) badge = {"Your people only", 0xFFB98CFF};
    const std::string name = title();
    const float nameWidth = textWidth(name, 14);
    const float badgeWidth = badge.text.empty() ? 0 : textWidth(badge.text, 10) + 14 * dp;
    // Behind the title where there is room, else in the corner above the button.
    const bool inCorner =
        badgeWidth > 0 && (TEXT_LEFT + 8) * dp + nameWidth + badgeWidth > page.area.width() - 148 * dp;
    // In the corner the badge spans 6 to 24 dp and the button 28 to 66, hence at least 74. On a
    // page 400 dp wide the limit is 252: a name of 120 and a badge of 60 just fit behind the title
    // (72 + 120 + 60), one dp more moves the badge to the corner.
    const float tall = std::max(height(), inCorner ? 74 * dp : 0.0f);

    const RectF card = page.card(known       ? Color::withAlpha(Tone::GOOD, 0x2A)
                                 : slot >= 0 ? Color::withAlpha(Tone::INFO, 0x2A)
                                 : available ? 0x1FFFFFFF
                                             : 0x0FFFFFFF,
                                 tall);
    if (!page.visible(card)) return;
    const float room = card.width() - BESIDE_TEXT * dp, left = TEXT_LEFT * dp;
    page.cardText(card, name,
                  known       ? Tone::GOOD
                  : slot >= 0 ? Tone::INFO
                  : available ? 0xFFFFFFFF
                              : 0x88FFFFFF,
                  true, left, 22 * dp, 14, room);
    if (badgeWidth > 0) {
      const float x = inCorner ? card.right - 10 * dp - badgeWidth : card.left + left + nameWidth + 8 * dp;
      const float y = card.top + (inCorner ? 6 : 9) * dp;
      drawBadge(badge, {x, y, x + badgeWidth, y + 18 * dp});
    }
    const auto state = known                    ? ResearchPicture::KNOWN
                       : available || slot >= 0 ? ResearchPicture::OPEN
                                                : ResearchPicture::CLOSED;
    // Centred in a low card, but held near the title in a tall one: 64 dp gives 32, 120 dp gives
    // 34.
    const float x = card.left + 31 * dp, middle = card.top + std::min(tall / 2, 34 * dp);
    // Refers to the sim and the technology themselves and copies the rest, so the closure holds
    // nothing of this short-lived Card.
    page.sheet->art([&sim = view.sim, &tech = tech, state, x, middle, size = 42 * dp](Canvas& canvas) {
      ResearchPicture::draw(sim, canvas, tech, state, x, middle, size);
    });
    float y = 40 * dp;
    for (const Line& line : lines) {
      page.cardText(card, line.text, line.color, false, left, y, line.size, room);
      y += line.step * dp;
    }

    std::string label;
    const float right = card.right - 10 * dp;
    const float top = card.top + std::max((tall - 38 * dp) / 2, inCorner ? 28 * dp : 0.0f);
    // The command is the same whether the label offers to start or to cancel.
    page.button(Cmd::RESEARCH_TECH + tech.id, button(label),
                {right - BUTTON_WIDTH * dp, top, right, top + 38 * dp});
  }
};

}  // namespace

void drawResearchCard(CivView& view, const CivRules::Tech& tech, ResearchBadge badge) {
  Card{view, tech}.draw(badge);
}
