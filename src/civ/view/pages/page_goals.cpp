/*
 * Shows how far the empire has come: a summary, the goals, what each space age asks for, and a
 * short guide. Goals and ages are both turned into an Item and drawn by drawItem, which gives a
 * row its height from the wrapped hint and drops the hint once the item is reached. The page only
 * reads the civilization; it has no commands.
 */
#include <fmt/format.h>

#include <string>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/page_contents.h"

namespace {

// Hints are wrapped and drawn with the same size; if the two differed, lines could run past their
// room or break too early.
constexpr float HINT_SIZE = 10.5f, HINT_STEP = 14;

// The title and hint are owned strings, because callers put them together on the fly.
struct Item {
  std::string title, hint;
  bool reached;
  Icon::Id icon;  // while it isn't
};

// What is reached needs no hint any more.
void drawItem(CivView& view, const Item& item) {
  Pages& page = *view.pages;
  const float dp = view.sim.density;
  std::vector<std::string> lines;
  // Wrapping has to come before the row is made, since the row's height depends on it: two lines
  // give 30 + 2 * 14 = 58 and stand at 36 and 50. A reached item has no lines and stays 30 high.
  if (!item.reached) lines = page.wrap(item.hint, page.area.width() - 60 * dp, HINT_SIZE);

  LedgerRow row(view, item.reached ? Color::withAlpha(Tone::GOOD, 0x22) : Tone::TABLE_CARD,
                30 + HINT_STEP * float(lines.size()));
  if (!row.visible()) return;
  row.icon(item.reached ? Icon::FLAG : item.icon, item.reached ? Tone::GOOD : Tone::IDLE, 18, 15, 6);
  const float room = row.width() - 44;
  if (item.reached) {
    row.text(item.title, 34, 20, 12.5f, room, Tone::GOOD);
  } else {
    row.title(item.title, 34, 20, 12.5f, room);
  }
  float y = 36;
  for (const auto& line : lines) {
    row.text(line, 34, y, HINT_SIZE, room);
    y += HINT_STEP;
  }
}

std::string_view mark(bool met) { return met ? "✓ " : "○ "; }

// Lists the conditions for an age, each goal with its mark, and then the tech that opens it. The
// age must be at least 1, because the names of the age before are read.
std::string ageNeeds(const Civ& civ, size_t age) {
  std::string needs;
  for (const int goal : Civ::AGE_GOALS[age])
    needs.append(mark(civ.goalFlags[size_t(goal)])).append(Civ::GOALS[size_t(goal)]).append(". ");
  // The techs that count are those of the preceding tier: for age 2 it is the number in tier 1,
  // named after era 1. A requirement of 0 leaves the sentence out.
  if (const int techs = Civ::AGE_TECHS[age]; techs > 0) {
    needs += fmt::format("{}{} {} techs. ", mark(civ.techsInTier(int(age) - 1) >= techs), techs,
                         Civ::ERA_NAMES[age - 1]);
  }
  const Tech& opener = Civ::TECHS[size_t(Civ::AGE_TECH[age])];
  // The cost is what techSci gives for this civilization, whereas exotics are taken as listed and
  // named only when there are some.
  needs += "Then research it: " + Civ::fmt(civ.techSci(opener)) + " science";
  if (opener.exoCost > 0) needs += ", " + Civ::fmt(opener.exoCost) + " exotics";
  return needs;
}

void drawAges(CivView& view) {
  const Civ& civ = view.civ();
  view.pages->heading("Space ages");
  // Starts at 1: the first era has none before it to fulfil.
  for (size_t age = 1; age < Civ::ERA_NAMES.size(); ++age) {
    const bool reached = civ.has(Civ::AGE_TECH[age]);
    drawItem(view, {std::string(Civ::ERA_NAMES[age]) + (reached ? " · reached" : ""), ageNeeds(civ, age),
                    reached, Icon::FLASK});
  }
}

constexpr std::array<std::string_view, 5> HOW_TO_PLAY{
    "1. Launch: tap Launch, pick a craft, drag back and release (press on the world to pick the side it "
    "leaves from). Each launch needs a new tap on Launch. The path turns GREEN when it ends in a stable "
    "orbit.",
    "2. Burn: select a craft and burn again near your target to get captured. Craft carry limited delta-v.",
    "3. Drop: a station in stable orbit drops mining rigs, settlement pods and spaceports onto the body "
    "below or its moons.",
    "4. Grow: settlements grow to their cap and pay taxes; mines cost upkeep. Spaceports let you launch from "
    "new worlds.",
    "5. Expand: the Jump Drive sends colony starships to neighbouring stars and links them with freight "
    "lines."};

}  // namespace

void PageContents::goals(CivView& view) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  page.text(fmt::format("{} · {} of {} goals", Civ::ERA_NAMES[size_t(civ.age())], civ.goalsDone(),
                        Civ::GOALS.size()),
            Tone::WHITE, true, 13);
  page.text(fmt::format("Population {}  ·  {} in {}  ·  {} craft", Civ::fmtPop(civ.totalPop()),
                        count(int(civ.colonies.size()), "colony", "colonies"),
                        count(civ.colonySystems(), "system"), civ.craft.size()),
            0xAAFFFFFF, false, 11.5f);
  // Titles, hints and flags are matched by index alone, so the three lists must keep the same
  // order and length.
  for (size_t g = 0; g < Civ::GOALS.size(); ++g)
    drawItem(view,
             {std::string(Civ::GOALS[g]), std::string(Civ::GOAL_HINTS[g]), civ.goalFlags[g], Icon::PLAY});
  drawAges(view);
  page.heading("How to play");
  for (const auto step : HOW_TO_PLAY) page.text(step, Tone::CLEAR, false, 11.5f);
}
