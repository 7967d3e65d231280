/*
 * Keeps which page is open and how far it is scrolled, and lays it out anew on each call. A table
 * indexed by page holds the function that draws each page's content and, for some, one that
 * handles its commands. layOut() draws the frame, title and tabs, then drawContent() runs the
 * page's function, which places things from top to bottom by moving cursorY. Where cursorY ends
 * gives the scroll limit for the next pass. The drawing helpers use the sheet, frame and area set
 * during layout, so they must be called only from within it.
 */
#include "civ/view/pages/pages.h"

#include <algorithm>

#include "civ/rules/doctrine.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hud/hud.h"
#include "civ/view/launch/aim.h"
#include "civ/view/pages/alerts.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/page_contents.h"
#include "civ/view/pages/page_launches.h"
#include "civ/view/pages/page_screen.h"
#include "civ/view/pages/supply_pages.h"
#include "store/text.h"
#include "ui/scroll_bar.h"

namespace {

// Indexed by page, so the order must match the Page enum. The two titles ending in a dot are
// completed by fullTitle().
constexpr std::array<std::string_view, Pages::PAGE_COUNT> TITLES{
    "",          "Research", "Empire",    "Fleet",   "Supply",    "Goals",     "Drop from orbit",
    "Ascension", "Merchant", "Diplomacy", "Weapons", "Supply · ", "Supply · ", "Scheduled launches",
    "Alerts"};

// In reading order, two rows of four.
struct ResearchTab {
  int id;
  Icon::Id icon;
};
constexpr std::array<ResearchTab, 8> RESEARCH_TABS{{{Cmd::RESEARCH_RECOMMENDED, Icon::FLAG},
                                                    {Cmd::RESEARCH_BRANCH, Icon::ROCKET},
                                                    {Cmd::RESEARCH_BRANCH + 1, Icon::SATELLITE},
                                                    {Cmd::RESEARCH_BRANCH + 2, Icon::ORBIT},
                                                    {Cmd::RESEARCH_BRANCH + 3, Icon::PICKAXE},
                                                    {Cmd::RESEARCH_BRANCH + 4, Icon::SPROUT},
                                                    {Cmd::RESEARCH_BRANCH + 5, Icon::FLASK},
                                                    {Cmd::RESEARCH_DOCTRINES, Icon::BOOK}}};

// Why something can't be done, in words for a narrow button.
struct Reason {
  std::string_view full, brief;
};
// Matched by the whole text, so a reason reworded in the rules has to be reworded here too, or the
// narrow button shows it in full.
constexpr std::array<Reason, 7> REASONS{{{"Already settled", "Settled"},
                                         {"Needs a colony first", "Needs colony"},
                                         {"Already has a spaceport", "Has port"},
                                         {"Already has telescope", "Has telescope"},
                                         {"Needs Habitat Domes", "Needs domes"},
                                         {"Needs Hydrodomes", "Needs domes"},
                                         {"Already mined", "Mined"}}};

constexpr float PARAGRAPH_GAP = 4;
constexpr float SMALLEST_SHARE = 0.75f;  // of its size that a text shrinks to before it is cut

std::string_view brief(std::string_view label) {
  const auto* reason = std::ranges::find(REASONS, label, &Reason::full);
  return reason == REASONS.end() ? label : reason->brief;
}

}  // namespace

// Runs parallel to TABS: drawTabs() takes the name and the tab from the same index.
const std::array<std::string_view, 5> Pages::TAB_NAMES{"Empire", "Fleet", "Supply", "Research", "Diplomacy"};

// The position of a tab is also its command's offset from CIV_TAB, which onUi() uses to find the
// entry again.
const std::array<Pages::Tab, 5> Pages::TABS{{
    {EMPIRE, Cmd::OPEN_EMPIRE, Icon::DOME,
     "Your worlds and what each makes and uses, the empire's totals a day, and what everything costs to keep "
     "up."},
    {FLEET, Cmd::OPEN_FLEET, Icon::SATELLITE,
     "Dockyards and the ships they build: parts for new ships, each ship's route, drive and refit, and your "
     "spacecraft."},
    {SUPPLY, Cmd::OPEN_SUPPLY, Icon::BOXED_PLUS,
     "The market, each system's stockpile, the orders your builds and stock levels make, construction sites "
     "and the lines that carry it all."},
    {RESEARCH, Cmd::OPEN_RESEARCH, Icon::FLASK,
     "Technologies by branch, the age advances and your doctrines."},
    {DIPLOMACY, Cmd::OPEN_DIPLOMACY, Icon::FLAG,
     "The civilizations you've met: talks, agreements, reputation and the war room."},
}};

Pages::Pages(CivView& view)
    : ledgers(std::make_unique<Ledgers>(view)),
      supply(std::make_unique<SupplyPages>(view)),
      alerts(std::make_unique<Alerts>(view)),
      atlas(view.sim, view),
      view(view) {
  // Wraps a page's plain functions so that they get this view. A page given no onUi keeps an empty
  // handler, which onUi() below skips. The wrappers hold a pointer to this object, so it must stay
  // where it was built.
  const auto fill = [this](Page page, void (*draw)(CivView&), bool (*onUi)(CivView&, int) = nullptr) {
    contents[page].draw = [this, draw] { draw(this->view); };
    if (onUi) contents[page].onUi = [this, onUi](int id) { return onUi(this->view, id); };
  };
  fill(RESEARCH, PageContents::research, PageContents::researchUi);
  fill(EMPIRE, PageContents::empire, PageContents::empireUi);
  fill(FLEET, PageContents::fleet);
  fill(SUPPLY, PageContents::market, PageContents::marketUi);
  fill(GOALS, PageContents::goals);
  fill(DROP, PageContents::drop, PageContents::dropUi);
  fill(ASCENSION, PageContents::ascension);
  fill(WEAPONS, PageContents::weapons, PageContents::weaponsUi);
  contents[MATERIALS].draw = [this] { supply->materials(); };
  contents[SYSTEM_SUPPLY].draw = [this] { supply->systemSupply(); };
  contents[ALERTS].draw = [this] { alerts->draw(); };
  // Both handlers share one LaunchPlans, so a tap is judged by the same captured launch and rows
  // that were drawn.
  const auto plans = std::make_shared<LaunchPlans>(view);
  contents[LAUNCHES] = {[plans] { plans->draw(); }, [plans](int id) { return plans->onUi(id); }};
}

// Defined here because deleting the Ledgers, SupplyPages and Alerts held by unique_ptr needs their
// complete types.
Pages::~Pages() = default;

// Research always opens on the atlas. The page is set before the screen is raised, because
// PageScreen::over() is true while open is NONE. Any aiming under way is cancelled, and the scroll
// limit stays zero until the first layout measures the content.
void Pages::show(int page) {
  if (page == RESEARCH) atlasShown = true;
  open = page;
  openedDay = view.civ().day;
  scroll = scrollMax = 0;
  if (view.aim->mode != Aim::OFF) view.aim->cancel();
  view.sim.screens.raise<PageScreen>(view);
}

void Pages::scrollBy(float by) { scroll = std::clamp(scroll + by, 0.0f, scrollMax); }

// The two supply subpages count as Supply, so its tab stays lit on them. A page without a tab,
// such as WEAPONS, gives -1, and layOut() then leaves out the row of tabs.
int Pages::tabOf(int page) {
  if (page == MATERIALS || page == SYSTEM_SUPPLY) page = SUPPLY;
  const auto* tab = std::ranges::find(TABS, page, &Tab::page);
  return tab == TABS.end() ? -1 : int(tab - TABS.begin());
}

bool Pages::onUi(int id) {
  if (id == Cmd::PAGE_CLOSE || id == Cmd::ASCENSION_CLOSE) {
    open = NONE;
    return true;
  }
  if (id >= Cmd::CIV_TAB && id < Cmd::CIV_TAB + int(TABS.size())) {
    // Goes round through the view with the tab's own command, so a tab opens its page just as that
    // command does from elsewhere.
    return view.onUi(TABS[size_t(id - Cmd::CIV_TAB)].command);
  }
  // The first handler to return true ends the search. Every page is asked, not just the open one,
  // which lets PageContents::weaponsUi take OPEN_WEAPONS while its page is closed. Handlers must
  // therefore refuse ids that aren't theirs.
  return ledgers->onUi(id) || supply->onUi(id) || alerts->onUi(id) ||
         std::ranges::any_of(contents, [id](const Content& c) { return c.onUi && c.onUi(id); });
}

// Gives an empty string for an id without a subject. The reference to a found one lasts only until
// the next layOut() clears the map.
const std::string& Pages::subjectOf(int id) const {
  static const std::string NOTHING;
  const auto found = subjects.find(id);
  return found == subjects.end() ? NOTHING : found->second;
}

void Pages::layOut(Sheet& target) {
  sheet = &target;
  subjects.clear();
  UiKit& kit = view.sim;
  const float dp = kit.density, w = float(kit.width), h = float(kit.height);

  kit.fillPaint.color = 0xB3000000;
  target.drawRect(0, 0, w, h, kit.fillPaint);
  // This plate covers the screen and the next one the frame. Both have id 0, which stands for no
  // command, so a tap beside the controls does nothing on the page.
  kit.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, h);
  // At most 620 dp wide and centred: a screen of 400 dp gives a frame of 380, one of 1000 dp gives
  // 620.
  const float width = std::min(w - 20 * dp, 620 * dp);
  frame = {(w - width) / 2, 30 * dp, (w + width) / 2, h - 16 * dp};
  kit.btn(0, Kind::PLATE, Icon::NONE, {}, false, frame);
  kit.panel(target, frame, 0xF20D1326, 20 * dp);

  const float top = frame.top + 8 * dp, bottom = frame.top + 40 * dp;
  // Where the title must end. Research leaves 215 dp for the spiral tree button and the close
  // button, other pages 46 for the close button alone.
  const float buttons = frame.right - (open == RESEARCH ? 215 : 46) * dp;
  kit.textPaint.textAlign = Paint::LEFT;
  kit.label(target, fullTitle(), frame.left + 18 * dp, frame.top + 31 * dp, buttons - frame.left - 26 * dp,
            19 * dp, 0xFFFFFFFF, true);
  control(open == ASCENSION ? Cmd::ASCENSION_CLOSE : Cmd::PAGE_CLOSE, Kind::ROUND, Icon::CROSS, {}, false,
          {frame.right - 46 * dp, top, frame.right - 14 * dp, bottom});

  // Moves down past each row of tabs that is drawn. The page tabs take 38 dp and the research
  // block 101: two rows of pills, the second ending at 69, then the science line at 91.
  float content = frame.top + 52 * dp;
  if (tabOf(open) >= 0) {
    drawTabs(content - 6 * dp);
    content += 38 * dp;
  }
  if (open == RESEARCH) {
    control(Cmd::ATLAS_OPEN, Kind::ACTION, Icon::NONE, "Spiral tech tree", false,
            {buttons, top, frame.right - 53 * dp, bottom});
    drawResearchTabs(content);
    content += 101 * dp;
  }
  drawContent(content);
  // Comes after the content, which sets the scroll limit that the bar shows.
  drawScrollBar();
}

std::string_view Pages::title() const { return TITLES[size_t(open)]; }

std::string Pages::fullTitle() const {
  std::string text(TITLES[size_t(open)]);
  if (open == MATERIALS) text += Civ::resNames(view.civ().species)[size_t(supply->resource)];
  if (open == SYSTEM_SUPPLY) text += view.civ().systemName(supply->system);
  return text;
}

// Registers a control and paints it at once, without trimming it to the content area as button()
// does. It is meant for the fixed parts around the scrolled content.
void Pages::control(int id, int kind, Icon::Id icon, std::string_view label, bool active,
                    const RectF& bounds) {
  view.sim.drawBtn(*sheet, view.sim.btn(id, kind, icon, label, active, bounds));
}

void Pages::drawTabs(float top) {
  const float dp = view.sim.density, gap = 5 * dp, left = frame.left + 18 * dp;
  // The frame less its side margins and four gaps, shared by five tabs. A 620 dp frame gives 112.8
  // dp each, with icons; a 380 dp frame gives 64.8, too narrow for them.
  const float width = (frame.width() - 36 * dp - gap * float(TABS.size() - 1)) / float(TABS.size());
  for (size_t i = 0; i < TABS.size(); ++i) {
    const int id = Cmd::CIV_TAB + int(i);
    const float x = left + float(i) * (width + gap);
    control(id, Kind::PILL, width > 96 * dp ? TABS[i].icon : Icon::NONE, TAB_NAMES[i], tabOf(open) == int(i),
            {x, top, x + width, top + 34 * dp});
    view.help->add(id, TAB_NAMES[i], TABS[i].help);
  }
}

void Pages::drawResearchTabs(float top) {
  const Civ& civ = view.civ();
  const float dp = view.sim.density, width = (frame.width() - 51 * dp) / 4;
  for (size_t i = 0; i < RESEARCH_TABS.size(); ++i) {
    const auto [id, icon] = RESEARCH_TABS[i];
    // An offset from RESEARCH_BRANCH, compared with researchTab below. For the recommended and
    // doctrine tabs it is no branch number, so only the last case uses it as an index into the
    // names.
    const int tab = id - Cmd::RESEARCH_BRANCH;
    std::string label;
    if (id == Cmd::RESEARCH_RECOMMENDED) {
      label = "Recommended";
    } else if (id == Cmd::RESEARCH_DOCTRINES) {
      const int pending = Doctrine::pending(civ);
      label = pending > 0 ? "Doctrines (" + std::to_string(pending) + ")" : "Doctrines";
    } else {
      label = Civ::BRANCH_NAMES[size_t(tab)];
    }
    const float x = frame.left + 18 * dp + float(i % 4) * (width + 5 * dp);
    // The integer division picks the row: tab 5 lands in the second row, second column.
    const float y = top + float(i / 4) * 39 * dp;
    control(id, Kind::PILL, width > 100 * dp ? icon : Icon::NONE, label, tab == researchTab,
            {x, y, x + width, y + 30 * dp});
  }
  view.sim.textPaint.textAlign = Paint::LEFT;
  view.sim.label(*sheet,
                 "Science " + Civ::fmt(civ.res[Civ::SCIENCE]) + " (" + Civ::fmtRate(civ.rate[Civ::SCIENCE]) +
                     "/day)   ·   Exotics " + Civ::fmt(civ.res[Civ::EXOTICS]),
                 frame.left + 18 * dp, top + 91 * dp, frame.width() - 36 * dp, 11 * dp,
                 Civ::resColor(civ.species, Civ::SCIENCE));
}

void Pages::drawContent(float top) {
  const float dp = view.sim.density;
  area = {frame.left + 10 * dp, top, frame.right - 10 * dp, frame.bottom - 12 * dp};
  // Starts above the visible area by the amount scrolled; the clip hides what falls outside.
  cursorY = area.top - scroll;
  sheet->save();
  sheet->clipRect(area);
  if (const std::string next = view.hud->tutorial.onThisPage(); !next.empty())
    text(next, Tone::INFO, true, 12);
  if (const auto& content = contents[size_t(open)]; content.draw) content.draw();
  sheet->restore();
  // Adding the scroll back gives the unscrolled end of the content. With a density of 1, an area
  // from 100 to 500 and content 600 high, that is 700 - 500 + 10 = 210. Content that fits gives
  // zero.
  scrollMax = std::max(0.0f, cursorY + scroll - area.bottom + 10 * dp);
  // Pulls the scroll back when the content has become shorter. This pass is already drawn, so the
  // change shows at the next layout.
  scroll = std::min(scroll, scrollMax);
}

// The leading colons pick the free function; without them the name would find this member.
void Pages::drawScrollBar() { ::drawScrollBar(view.sim, *sheet, area, frame.right, scroll, scrollMax); }

void Pages::heading(std::string_view title) {
  UiKit& kit = view.sim;
  const float dp = kit.density;
  kit.textPaint.textAlign = Paint::LEFT;
  kit.label(*sheet, upper(title), area.left + 8 * dp, cursorY + 22 * dp, area.width() - 16 * dp, 11 * dp,
            0xFF9DB4FF, true);
  cursorY += 30 * dp;
}

// Draws a wrapped paragraph and moves cursorY past it: two lines of size 12 take 2 × 16.2 + 4 =
// 36.4 dp. Boldness is set before wrapping so that it counts in the measured width, and cleared
// afterwards because the paint is shared.
void Pages::text(std::string_view text, Argb color, bool bold, float size) {
  Paint& paint = view.sim.textPaint;
  const float dp = view.sim.density;
  paint.textAlign = Paint::LEFT;
  paint.fakeBold = bold;
  for (const auto& line : wrap(text, area.width() - 16 * dp, size)) {
    paint.color = color;
    sheet->drawText(line, area.left + 8 * dp, cursorY + size * dp, paint);
    cursorY += 1.35f * size * dp;
  }
  paint.fakeBold = false;
  cursorY += PARAGRAPH_GAP * dp;
}

// Rewords the text for the player's species, then breaks it to a width in pixels. The size is in
// dp and stays set on the shared paint, which text() relies on when it draws the lines.
std::vector<std::string> Pages::wrap(std::string_view text, float width, float size) {
  view.sim.textPaint.textSize = size * view.sim.density;
  std::string reworded;
  return view.sim.wrap(Civ::say(view.civ().species, text, reworded), width);
}

// Takes the height in pixels, unlike text sizes. The cursor moves on even when the card is out of
// sight, or the scroll limit would leave out hidden cards.
RectF Pages::card(Argb color, float height) {
  const float dp = view.sim.density;
  const RectF card(area.left + 4 * dp, cursorY, area.right - 4 * dp, cursorY + height);
  if (visible(card)) {
    view.sim.fillPaint.color = color;
    sheet->drawRoundRect(card, 12 * dp, 12 * dp, view.sim.fillPaint);
  }
  cursorY += height + 6 * dp;
  return card;
}

// Draws a single line at an offset from the card's corner. The offsets and maxWidth are in pixels
// and the size in dp; a maxWidth of zero or less means no limit.
void Pages::cardText(const RectF& card, std::string_view text, Argb color, bool bold, float dx, float dy,
                     float size, float maxWidth) {
  if (!visible(card)) return;
  Paint& paint = view.sim.textPaint;
  paint.textAlign = Paint::LEFT;
  paint.fakeBold = bold;
  paint.color = color;
  paint.textSize = size * view.sim.density;
  const float width = paint.measureText(text), x = card.left + dx, y = card.top + dy;
  if (maxWidth <= 0 || width <= maxWidth) {
    sheet->drawText(text, x, y, paint);
  } else {
    // Text 100 wide in a room of 90 shrinks to 0.9 and fits. At 200 wide it stops at 0.75, is
    // still 150 wide, and gets cut below. The extra half pixel there keeps rounding from cutting
    // text that was shrunk to fit exactly.
    paint.textSize *= std::max(SMALLEST_SHARE, maxWidth / width);
    sheet->drawText(view.sim.ellipsize(text, maxWidth + 0.5f), x, y, paint);
  }
  paint.fakeBold = false;
}

void Pages::tapArea(int id, const RectF& card) {
  if (!visible(card)) return;
  // Trimmed to the content area, so the hidden part of a half-scrolled card doesn't take taps
  // meant for the tabs above it.
  view.sim.btn(id, Kind::PLATE, Icon::NONE, {}, false, card.left, std::max(card.top, area.top), card.right,
               std::min(card.bottom, area.bottom));
}

void Pages::button(int id, const Button& button, const RectF& bounds) {
  if (!visible(bounds)) return;
  const bool narrow = bounds.width() < 132 * view.sim.density;
  // The reference is to the kit's own button, so the changes below also affect how taps are
  // matched. Under 132 dp a known reason is shortened: "Already settled" becomes "Settled", while
  // other labels stay as they are.
  Btn& drawn = view.sim.btn(id, Kind::PILL, button.icon, narrow ? brief(button.label) : button.label,
                            button.selected, bounds);
  drawn.disabled = !button.enabled;
  view.sim.drawBtn(*sheet, drawn);
  // All of it is painted, but only what the page shows takes taps.
  drawn.rect.top = std::max(bounds.top, area.top);
  drawn.rect.bottom = std::min(bounds.bottom, area.bottom);
}
