/*
 * Draws the weapons page for the arsenal's current target and carries out the orders given on it.
 * The target is set when the page is opened, from the body selected in the simulation, and the
 * cards, warnings and orders all depend on it. Each card is measured before it is drawn, because
 * its height follows from its wrapped text. An order that succeeds closes the page and selects the
 * target.
 */
#include "civ/rules/rivals/arms.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/events/arsenal.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/page_contents.h"

namespace {

constexpr float BUTTON = 122;

void drawCard(CivView& view, const Arsenal::Card& card) {
  Pages& page = *view.pages;
  // The text width in pixels, leaving out the button and its margins. It is worked out from the
  // page because the row doesn't exist yet: its height depends on how many lines this width gives.
  const float dp = view.sim.density, room = page.area.width() - (BUTTON + 28) * dp;
  struct Line {
    std::string text;
    Argb color;
    float size, step;
  };
  std::vector<Line> lines;
  const auto add = [&](const std::string& text, Argb color, float size, float step) {
    if (text.empty()) return;
    for (std::string& line : page.wrap(text, room, size))
      lines.push_back({std::move(line), color, size, step});
  };
  add(card.description, 0xAAFFFFFF, 11, 15);
  add(card.harm, card.atrocity ? Tone::BAD : Tone::GOOD, 10, 14);
  if (card.known) add(card.block, Tone::ATTENTION, 10, 14);
  // The title takes 38, then each line adds its step: two lines of description and one of harm
  // make 38 + 15 + 15 + 14 = 82. A single description line gives 53, which is raised to 64 to
  // leave room for the button.
  float height = 38;
  for (const Line& line : lines) height += line.step;

  LedgerRow row(view, card.known ? 0x1FFF6A6A : 0x0FFFFFFF, std::max(64.0f, height));
  if (!row.visible()) return;
  row.title(card.title, 14, 22, 14, row.width() - BUTTON - 28, card.known ? Tone::WHITE : Tone::IDLE);
  float y = 40;
  for (const Line& line : lines) {
    row.text(line.text, 14, y, line.size, row.width() - BUTTON - 28, line.color);
    y += line.step;
  }
  const float middle = row.height() / 2;
  // A known weapon that is blocked keeps its own label but is disabled, and the reason stands in
  // the card's text.
  row.button(card.id,
             {.label = card.known ? std::string_view(card.label) : "Not researched",
              .enabled = card.known && card.block.empty()},
             row.width() - BUTTON - 10, middle - 19, row.width() - 10, middle + 19);
}

}  // namespace

void PageContents::weapons(CivView& view) {
  Pages& page = *view.pages;
  Arsenal& arsenal = *view.arsenal;
  if (!arsenal.target()) return page.text("Select a world, moon or star first.", Tone::CLEAR, false, 12);
  const Civ& civ = view.civ();
  page.text(arsenal.title(), Tone::WHITE, true, 14);
  page.text(
      "Every weapon here works through the real physics of this system. Every use is an atrocity in the "
      "galaxy's eyes, whatever your reason: reputation falls, everyone grows colder, and your infamy fades "
      "only over years.",
      Tone::CLEAR, false, 11);
  if (civ.infamy > 0.5)
    page.text("Your infamy: " + std::string(Arms::infamyWord(civ.infamy)) + " (" + whole(civ.infamy) +
                  ") · every people's attitude −" + whole(Arms::chill(civ)),
              Tone::BAD, false, 11);
  if (const std::string why = arsenal.block(); !why.empty()) page.text(why, Tone::ATTENTION, false, 11);
  const auto cards = arsenal.cards();
  for (const Arsenal::Card& card : cards) drawCard(view, card);
  // With a single card for a planet or moon, this tells a player who has tugs why moving it isn't
  // offered.
  if (cards.size() == 1 && !arsenal.target()->isStar && civ.has(Tech::ORBITAL_TUGS))
    page.text("Orbital tugs move moons; " + arsenal.target()->name + " circles the star itself.", Tone::PLAIN,
              false, 11);
}

bool PageContents::weaponsUi(CivView& view, int id) {
  if (id == Cmd::OPEN_WEAPONS) {
    // Aimed before the page is shown, since everything on the page asks the arsenal for its
    // target.
    view.arsenal->aimAt(view.sim.selected);
    view.pages->show(Pages::WEAPONS);
    return true;
  }
  // Takes every id from BOMBARD to CUT_ENGINES, both included, as a weapon, so nothing else may be
  // numbered between them.
  if (id < Cmd::BOMBARD || id > Cmd::CUT_ENGINES) return false;
  // Kept from before the order, so the selection below doesn't depend on what the order does to
  // the arsenal's target. If the order fails, the page stays open under the message.
  const BodyPtr target = view.arsenal->target();
  const Outcome outcome = view.arsenal->order(id);
  view.show(outcome);
  if (outcome.done()) {
    view.pages->open = Pages::NONE;
    view.sim.selected = target;
  }
  return true;
}
