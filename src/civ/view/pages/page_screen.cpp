#include "civ/view/pages/page_screen.h"

#include <cmath>

#include "civ/view/commands.h"
#include "civ/view/hud/hud.h"
#include "civ/view/pages/help_cards.h"

bool PageScreen::leads(int id) const {
  return id == Cmd::PAGE_CLOSE || (id >= Cmd::CIV_TAB && id < Cmd::CIV_TAB + int(Pages::TABS.size()));
}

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

bool PageScreen::touch(const MotionEvent& event) {
  if (atlas()) return view.pages->atlas.touch(event, view.civ());
  if (event.action == MotionEvent::UP && view.help->release()) {
    kit.pressedId = -1;
    return true;
  }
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
