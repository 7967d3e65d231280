/*
 * Draws the hub's card and turns touches, wheel and commands on it into changes of the hub.
 * layOut() puts down the plate, the head and the tabs, then lets the page of hub.tab draw itself
 * into the clipped list. The pieces of a page use the field y as their cursor and move it down, so
 * that in the end y tells how far the list can scroll. Button ids carry an index or a seat;
 * command() deals with filters and hazard rows itself and hands the rest to Hub::onUi().
 */
#include "civ/view/hub/hub_card.h"

#include <algorithm>

#include "civ/rules/words.h"
#include "civ/view/commands.h"
#include "civ/view/hub/hub.h"
#include "store/text.h"
#include "ui/scroll_bar.h"

namespace {

constexpr float TITLE_ROOM = 80;

}  // namespace

HubCard::HubCard(CivView& view) : Screen(view.sim), view(view), hub(*view.hub) {}

void HubCard::layOut() {
  const RectF card = hub.place();
  const float dp = kit.density;
  kit.btn(0, Kind::PLATE, Icon::NONE, {}, false, card);
  // Buttons from here on are drawn by drawBtns() below. Those of the page come later and are drawn
  // by button(), inside the clip of the list.
  const int first = kit.btnCount;
  drawHead();
  drawTabs();
  kit.drawBtns(sheet, first);

  list = {card.left + 6 * dp, card.top + 100 * dp, card.right - 6 * dp, card.bottom - 8 * dp};
  kit.listArea = list;
  sheet.save();
  sheet.clipRect(list);
  y = list.top - listScroll;
  switch (hub.tab) {
    case Hub::FEED: feedPage(); break;
    case Hub::PLAYERS: playersPage(); break;
    case Hub::CIVS: civsPage(); break;
    case Hub::HAZARDS: hazardsPage(); break;
  }
  sheet.restore();
  kit.listArea.setEmpty();
  // y + listScroll is where the page would end unscrolled. At density 1, a list from 100 to 500
  // with 600 of content, scrolled by 50, ends with y at 650: 650 + 50 - 500 + 8 lets it scroll by
  // 208.
  listMost = std::max(0.0f, y + listScroll - list.bottom + 8 * dp);
  listScroll = std::min(listScroll, listMost);
  drawScrollBar(kit, sheet, list, card.right, listScroll, listMost);
}

void HubCard::drawHead() {
  const SimView& sim = view.sim;
  const RectF card = hub.place();
  const float dp = kit.density, x = card.left + 16 * dp, room = card.width() - TITLE_ROOM * dp;
  kit.btn(Cmd::HUB_CLOSE, Kind::ROUND, Icon::CROSS, {}, false, card.right - 44 * dp, card.top + 8 * dp,
          card.right - 8 * dp, card.top + 44 * dp);
  write("Galaxy Hub", x, card.top + 30 * dp, room, 18 * dp, 0xFFFFFFFF, true);
  std::string about = "News and neighbours across " + view.galaxy().name;
  if (sim.session->live()) {
    about = (sim.session->ownsGalaxy() ? "You host"
             : sim.session->vsMode()   ? "VS."
                                       : "Co-op") +
            (" · " + count(int(sim.session->places().size()), "player")) + " in " + view.galaxy().name;
  }
  write(about, x, card.top + 48 * dp, room, 11 * dp, 0x99FFFFFF);
}

void HubCard::drawTabs() {
  const int tabs = hub.hasHazards() ? 4 : 3;
  // HAZARDS comes last in Tab, so without it the others keep their numbers and only that one has
  // to give way to the feed.
  if (hub.tab >= tabs) hub.tab = Hub::FEED;
  const size_t players = view.sim.session->places().size();
  const auto counted = [](std::string name, size_t count) {
    return count ? name + " · " + std::to_string(count) : name;
  };
  const std::array<std::string, 4> labels{counted("Feed", size_t(hub.unread())), counted("Players", players),
                                          tabs == 4 ? "Civs" : "Civilizations", "Hazards"};
  const RectF card = hub.place();
  const float dp = kit.density, gap = 6 * dp, top = card.top + 60 * dp;
  // A card of 400 units gives three tabs 120 each but four just 88.5, where the shorter "Civs" is
  // used.
  const float width = (card.width() - 28 * dp - gap * float(tabs - 1)) / float(tabs);
  float x = card.left + 14 * dp;
  for (int i = 0; i < tabs; ++i) {
    kit.btn(Cmd::HUB_TAB + i, Kind::PILL, Icon::NONE, labels[size_t(i)], i == hub.tab, x, top, x + width,
            top + 32 * dp);
    x += width + gap;
  }
}

// ---- what pages are made of

void HubCard::write(std::string_view text, float x, float at, float room, float size, Argb color, bool bold) {
  kit.textPaint.textAlign = Paint::LEFT;
  kit.label(sheet, text, x, at, room, size, color, bold);
}

void HubCard::writeRight(std::string_view text, float x, float at, float room, float size, Argb color) {
  // The paint is shared, so write() and writeRight() each set the side anew and don't rely on the
  // last call.
  kit.textPaint.textAlign = Paint::RIGHT;
  kit.label(sheet, text, x, at, room, size, color);
}

void HubCard::heading(std::string_view text) {
  const float dp = kit.density;
  write(upper(text), list.left + 10 * dp, y + 20 * dp, list.width() - 20 * dp, 11 * dp, 0xFF9DB4FF, true);
  y += 28 * dp;
}

void HubCard::paragraph(std::string_view text, Argb color) {
  const float dp = kit.density, size = 12 * dp, room = list.width() - 20 * dp;
  kit.textPaint.textSize = size;
  for (const std::string& line : kit.wrap(text, room)) {
    write(line, list.left + 10 * dp, y + size, room, size, color);
    y += 16 * dp;
  }
  y += 4 * dp;
}

RectF HubCard::row(float height, Argb accent, Argb fill) {
  const float dp = kit.density;
  const RectF r(list.left + 4 * dp, y, list.right - 4 * dp, y + height);
  // y moves even when the row is out of sight, or layOut() would get the length of the list wrong;
  // callers test inSight() again and skip just their drawing.
  y += height + 6 * dp;
  if (!inSight(r)) return r;
  kit.fillPaint.color = fill;
  sheet.drawRoundRect(r, 12 * dp, 12 * dp, kit.fillPaint);
  kit.fillPaint.color = accent;
  sheet.drawRoundRect({r.left + 5 * dp, r.top + 9 * dp, r.left + 8 * dp, r.bottom - 9 * dp}, 1.5f * dp,
                      1.5f * dp, kit.fillPaint);
  return r;
}

void HubCard::button(int id, std::string_view label, Icon::Id icon, bool enabled, const RectF& r,
                     bool chosen) {
  if (!inSight(r)) return;
  Btn& control = kit.btn(id, Kind::PILL, icon, label, chosen, r);
  control.disabled = !enabled;
  kit.drawBtn(sheet, control);
}

void HubCard::tapArea(int id, const RectF& r) {
  if (inSight(r)) kit.btn(id, Kind::HIT_ONLY, Icon::NONE, {}, false, r);
}

// ---- what the player does

bool HubCard::leads(int id) const { return id < Cmd::HUB_TAB || id >= Cmd::HUB_HAZARDS; }

bool HubCard::command(int id) {
  if (id >= Cmd::HUB_PLAYER && id < Cmd::HUB_ENTRY && dimmed(id)) return true;  // it isn't known where
  const bool filter = id >= Cmd::HUB_FILTER && id < Cmd::HUB_FILTER + 3;
  const size_t hazard = size_t(id - Cmd::HUB_HAZARD);
  if (filter) {
    hub.hazardFilter = id - Cmd::HUB_FILTER;
    listScroll = 0;
  } else if (id >= Cmd::HUB_HAZARD && hazard < shownHazards.size()) {
    hub.focus(shownHazards[hazard]);
  } else {
    return hub.onUi(id);
  }
  return true;
}

bool HubCard::act(Controls::Act act) {
  if (act != Controls::PREV_TAB && act != Controls::NEXT_TAB) return false;
  const int tabs = hub.hasHazards() ? 4 : 3;
  // Adding tabs - 1 steps back without going below 0: of 4 tabs, from the feed, (0 + 3) % 4 is
  // HAZARDS. open() also clears the unread count when it comes to the feed.
  hub.open(Hub::Tab((hub.tab + (act == Controls::NEXT_TAB ? 1 : tabs - 1)) % tabs));
  return true;
}

bool HubCard::touch(const MotionEvent& event) {
  // Decided at the first touch for the whole gesture: a drag that leaves the card still belongs to
  // it, and one that began on the map doesn't become the card's on the way.
  if (event.action == MotionEvent::DOWN) held = hub.place().contains(event.x(), event.y());
  return held && Screen::touch(event);
}

bool HubCard::wheel(float x, float y, float steps) {
  const bool pad = context() == Controls::MENUS;
  if (!pad && !hub.place().contains(x, y)) return false;
  scrollBy(-WHEEL_STEP * kit.density * steps);
  return true;
}
