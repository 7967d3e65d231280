// Touches, keys and pad, while a civilization plays.
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/events/news.h"
#include "civ/view/hub/hub.h"
#include "civ/view/launch/aim.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/pages.h"

namespace {

constexpr float DRAG = 10, CRAFT_REACH = 26;  // units of density

}  // namespace

// What it leaves alone pans, zooms, presses and selects as in the sandbox.
bool CivView::touch(const MotionEvent& event) {
  // Runs before the root view handles the press, so the button under the finger is looked up here.
  // −1 stands for none, and the tap tests below rely on that.
  if (event.action == MotionEvent::DOWN) {  // what is pressed is known once the root view has had it
    const Btn* button = sim.hitUi(event.x(), event.y());
    sim.pressedId = button ? button->id : -1;
    help->press();
  }
  return tapCraft(event);
}

bool CivView::aimTouch(const MotionEvent& event) {
  Touch& touch = sim.touch;
  const float x = event.x(), y = event.y();
  switch (event.action) {
    case MotionEvent::DOWN:
      // A new press drops the old aim. It starts another only off the buttons, and returns false
      // so that the root view handles the press as well.
      aim->reset();
      if (!sim.hitUi(x, y)) aim->press(x, y);
      return false;
    case MotionEvent::MOVE:
      // A second finger leaves the move to the root view, even during an aim.
      if (!aim->dragging || event.pointerCount > 1) return false;
      // Once set, the mark stays for the rest of the gesture, so dragging back to the start is
      // still no tap. At density 2 the finger must move more than 20 pixels.
      touch.dragged |= std::hypot(x - touch.downX, y - touch.downY) > DRAG * sim.density;
      touch.lastX = x;
      touch.lastY = y;
      return true;
    case MotionEvent::UP:
      // A press that began on a button belongs to that button, wherever it ends.
      if (sim.pressedId != -1) return false;
      if (aim->dragging && touch.dragged) {
        aim->release();
      } else {
        aim->dragging = false;
        // A plain tap while aiming picks the body under it as destination. A pinch doesn't.
        if (!touch.dragged && !touch.pinching) aim->chooseDestination(sim.bodyAt(x, y));
      }
      touch.pinching = false;
      return true;
    default: aim->dragging = false; return false;
  }
}

// Craft are small, and lie over the worlds they orbit.
bool CivView::tapCraft(const MotionEvent& event) {
  const bool tap =
      event.action == MotionEvent::UP && sim.pressedId == -1 && !sim.touch.dragged && !sim.touch.pinching;
  if (!tap) return false;
  BodyPtr nearest;
  // The reach shrinks to each nearer craft, so the nearest wins, and at equal distance the first.
  // At density 3 it begins at 78 pixels, whatever the zoom.
  float least = CRAFT_REACH * sim.density;
  for (const BodyPtr& b : sim.scene.bodies) {
    if (!b->craftKind || !b->alive) continue;
    const float d = std::hypot(sim.camera.wx(b->x) - event.x(), sim.camera.wy(b->y) - event.y());
    if (d < least) least = d, nearest = b;
  }
  if (!nearest) return false;
  sim.selected = nearest;
  return true;
}

// Clears the selection and reports whether there was one, so the next press of back is free for
// something else.
bool CivView::onBack() { return std::exchange(sim.selected, nullptr) != nullptr; }

// ---- keys and pad

void CivView::stickAim(float x, float y) { aim->stick(x, y); }
void CivView::stopStickAim() { aim->stopStick(); }
bool CivView::aiming() const { return aim->dragging; }

bool CivView::act(Controls::Act act) {
  const bool craft = sim.selected && sim.selected->craftKind;
  // The same key opens a page and closes it again.
  const auto page = [&](int which, int id) {
    if (pages->open == which)
      pages->open = Pages::NONE;
    else
      onUi(id);
    return true;
  };
  switch (act) {
    case Controls::HOME: return onUi(Cmd::GO_HOME);
    case Controls::LAUNCH: return onUi(Cmd::LAUNCH_AIM);
    // onUi() would claim the command even without a craft, so that is ruled out first and the key
    // stays unused.
    case Controls::BURN: return craft && onUi(Cmd::BURN);
    case Controls::ASSIST: return onUi(Cmd::FREE_AIM);
    case Controls::DEST_PREV: return onUi(Cmd::DESTINATION_PREV);
    case Controls::DEST_NEXT: return onUi(Cmd::DESTINATION_NEXT);
    case Controls::FIRE:
      if (!aim->dragging) return false;
      aim->release();
      return true;
    case Controls::EMPIRE: return page(Pages::EMPIRE, Cmd::OPEN_EMPIRE);
    case Controls::FLEET: return page(Pages::FLEET, Cmd::OPEN_FLEET);
    case Controls::SUPPLY: return page(Pages::SUPPLY, Cmd::OPEN_SUPPLY);
    case Controls::RESEARCH: return page(Pages::RESEARCH, Cmd::OPEN_RESEARCH);
    case Controls::DIPLOMACY: return page(Pages::DIPLOMACY, Cmd::OPEN_DIPLOMACY);
    case Controls::GOALS: return page(Pages::GOALS, Cmd::OPEN_GOALS);
    case Controls::HELP: return true;  // that card is about the sandbox
    case Controls::NEWS:
      // While a page is open this key serves as back. Otherwise it reads waiting news, or starts
      // typing in the chat if there is none or the map is open.
      if (pages->open) return sim.onBack();
      return onUi(news->waiting() && !sim.mapOpen() ? Cmd::NEWS_READ : Cmd::CHAT_TYPE);
    case Controls::CHAT: return onUi(Cmd::CHAT_COMMAND);
    case Controls::PREV_TAB:
    case Controls::NEXT_TAB: {
      const int tab = Pages::tabOf(pages->open), count = int(Pages::TABS.size());
      if (!pages->open || tab < 0) return false;
      // Going back adds count − 1 rather than −1, which keeps the sum from turning negative. With
      // 5 tabs, back from 0 gives 4 % 5 = 4, and on from 4 gives 5 % 5 = 0.
      return onUi(Cmd::CIV_TAB + (tab + (act == Controls::NEXT_TAB ? 1 : count - 1)) % count);
    }
    default: return false;
  }
}
