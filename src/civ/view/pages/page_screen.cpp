/*
 * Lays out the open page and filters the touches that reach it. Research has two faces: while the
 * atlas is shown, layout, drawing, touch and wheel go to it, and otherwise to Pages and the base
 * Screen. Each DOWN is first compared with the tap before it, so that a hasty double tap can't
 * undo what its first tap did or hit a row that has just moved up.
 */
#include "civ/view/pages/page_screen.h"

#include <cmath>
#include <utility>

#include "civ/view/commands.h"
#include "civ/view/hud/hud.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/help_cards.h"
#include "platform/platform.h"

bool PageScreen::leads(int id) const {
  return id == Cmd::PAGE_CLOSE || id == Cmd::ALL_RIVALS || id == Cmd::MATERIALS_BACK ||
         (id >= Cmd::CIV_TAB && id < Cmd::CIV_TAB + int(Pages::TABS.size()));
}

// The technology comes from the atlas selection or from the offset to RESEARCH_TECH. That offset
// can be any number for other controls, so the range is checked before slotOf is asked.
bool PageScreen::undoes(const Btn& control) const {
  const int tech =
      control.id == Cmd::ATLAS_RESEARCH ? view.pages->atlas.selected : control.id - Cmd::RESEARCH_TECH;
  const bool underWay = tech >= 0 && tech < Tech::COUNT && view.civ().slotOf(tech) >= 0;
  return underWay || view.diplomacy->ends(control.id) || Screen::undoes(control);
}

// Help is forgotten first because laying out the page registers it anew. The list area is copied
// after Pages::layOut, which computes it, and the coach is drawn last to lie on top.
void PageScreen::layOut() {
  view.help->forget();
  if (atlas()) {
    view.pages->atlas.hint = view.hud->tutorial.onThisPage();
    view.pages->atlas.layOut(sheet, view.civ());
  } else {
    view.pages->layOut(sheet);
  }
  list = view.pages->area;
  view.hud->tutorial.drawCoach(sheet);
}

void PageScreen::drawBehind(Canvas& canvas) const {
  if (atlas()) view.pages->atlas.draw(canvas, view.civ());
}

// Whether this is the second tap of a double one, and what it is on isn't what the first was meant for: it
// has turned into its opposite, or the next row of the list has moved up.
bool PageScreen::slips(float x, float y) {
  constexpr int64_t DOUBLE_TAP = 500;  // milliseconds
  const Btn* const hit = kit.hitUi(x, y);
  const int id = hit ? hit->id : 0;
  // Asked before pressed(id) records the new press, or the row would be compared with itself.
  const bool sameRow = atlas() || view.pages->sameAsPressed(id);
  view.pages->pressed(id);
  const Tap before = std::exchange(tap, {x, y, id, hit && undoes(*hit), kx_time_uptime_ms()});
  if (!atlas() && kit.touch.dragged) return false;  // the first was no tap
  // A second tap 300 ms later and 10 dp away counts as double; one after 500 ms, or more than 24
  // dp off, doesn't.
  if (tap.at - before.at >= DOUBLE_TAP || std::hypot(x - before.x, y - before.y) > 24 * kit.density)
    return false;
  return (tap.undoing && !before.undoing) || (id == before.id && !sameRow);
}

bool PageScreen::touch(const MotionEvent& event) {
  // Decided on DOWN alone and kept until the next one, so the moves and the release of a rejected
  // tap are swallowed too.
  if (event.action == MotionEvent::DOWN) ignored = slips(event.x(), event.y());
  if (ignored) return true;
  if (atlas()) return view.pages->atlas.touch(event, view.civ());
  if (event.action == MotionEvent::UP && view.help->release()) {
    kit.pressedId = -1;
    return true;
  }
  // The list may have been laid out again since DOWN, with another row now behind the same id. The
  // press is dropped before Screen::touch gets the release.
  if (event.action == MotionEvent::UP && !view.pages->sameAsPressed(kit.pressedId)) kit.pressedId = -1;
  Screen::touch(event);
  if (event.action == MotionEvent::DOWN) {
    view.help->press();
    view.pages->pressed(kit.pressedId);
  }
  return true;
}

bool PageScreen::wheel(float x, float y, float steps) {
  if (!atlas()) return Screen::wheel(x, y, steps);
  // Steps multiply: two zoom by about 1.35, and minus two ask for the inverse.
  view.pages->atlas.zoomAt(std::pow(1.16f, steps), x, y);
  return true;
}

std::vector<Chart::Target> PageScreen::targets() const {
  std::vector<Target> all;
  for (const auto& [id, x, y, radius] : view.pages->atlas.targets()) all.push_back({id, x, y, radius});
  return all;
}

int PageScreen::selected() const {
  const int tech = view.pages->atlas.selected;
  return tech < 0 ? -1 : Civ::isAge(tech) ? int(Cmd::ATLAS_HUB) : Cmd::ATLAS_TECH + tech;
}
