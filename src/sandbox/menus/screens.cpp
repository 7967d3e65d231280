// The full-screen menus: which one is up, its touches and sliders, the way back, and the commands of the
// title, the options and the saves.
#include <algorithm>
#include <cmath>

#include "platform/platform.h"
#include "sandbox/menus/title_galaxy.h"
#include "sandbox/menus/world_load.h"
#include "sandbox/sim_view.h"
#include "ui/command_ids.h"
#include "ui/sfx.h"
#include "version.h"

namespace {

constexpr int64_t SECOND_TAP = 4000;  // milliseconds within which it confirms the first

// True if armedAt was set less than SECOND_TAP ago, otherwise it arms anew. After a tap at 10000,
// one at 13999 confirms and one at 14000 only arms again. Confirming sets it back to 0, so the
// next action needs two taps of its own.
bool confirmed(int64_t& armedAt) {
  const int64_t now = kx_time_now_ms();
  const bool second = now - armedAt < SECOND_TAP;
  armedAt = second ? 0 : now;
  return second;
}

// Rounds to the nearest of count + 1 positions, both ends included: t 0.52 with count 20 gives 10.
float steps(float t, float count) { return std::floor(t * count + 0.5f); }

}  // namespace

// The pages whose buttons scroll inside pages.listRect. The credits don't, so they are neither
// clipped nor dragged.
bool SimView::listPage() const {
  return screen == SAVES || screen == GUIDE || (screen == OPTIONS && !pages.credits);
}

// ---- frame

Btn& SimView::topBack(std::string_view title) {
  topBarH = 56 * density;
  // Id 0 makes the plate mere background: a touch on it finds a button, but screenTouch and
  // command act on ids above 0 only.
  btn(0, Kind::PLATE, 0, {}, false, 0, 0, float(width), topBarH);
  return btn(Cmd::BACK, Kind::ROUND, 23, title, false, 8 * density, 7 * density, 50 * density, 49 * density);
}

void SimView::drawTopShade(Canvas& canvas) {
  const float end = 1.5f * topBarH;
  fillPaint.style = Paint::FILL;
  fillPaint.color = 0xFF000000;
  fillPaint.setShader(LinearGradient(0, 0, 0, end, {0xE6060914, 0x00060914}));
  canvas.drawRect(0, 0, float(width), end, fillPaint);
  // fillPaint is shared, so a shader left in it would colour whatever is filled next.
  fillPaint.clearShader();
}

void SimView::drawScreenTop(Canvas& canvas, std::string_view title) {
  drawTopShade(canvas);
  textPaint.textAlign = Paint::LEFT;
  label(canvas, title, 60 * density, topBarH / 2 + 7 * density, float(width) - 80 * density, 19 * density,
        0xFFFFFFFF, true);
}

void SimView::drawButtons(Canvas& canvas) {
  if (!listPage()) {
    for (int i = 0; i < btnCount; ++i) drawBtn(canvas, btnPool[size_t(i)]);
    return;
  }
  const RectF& list = pages.listRect;
  canvas.save();
  // Cuts rows off at the top and bottom of the list, with 4 dp to spare at the sides.
  canvas.clipRect(list.left - 4 * density, list.top, list.right + 4 * density, list.bottom);
  for (int i = 0; i < btnCount; ++i) {
    if (btnPool[size_t(i)].id != Cmd::BACK) drawBtn(canvas, btnPool[size_t(i)]);
  }
  if (screen == GUIDE) drawGuide(canvas);
  if (pages.keys) keyMap.draw(canvas);
  canvas.restore();
  // Back lies outside the list, so it is drawn once the clip is gone.
  if (const Btn* back = uiById(Cmd::BACK)) drawBtn(canvas, *back);
}

// Draws one frame of the screen that is up. A world being loaded comes before everything else,
// then the question about an upgrade; either takes the place of the screen. Otherwise the screen's
// buttons are built first and drawn after its own picture or title.
void SimView::drawScreen(Canvas& canvas) {
  canvas.drawColor(0xFF02030A);
  drawBackground(canvas);
  if (worldLoad) return worldLoad->draw(*this, canvas);
  if (pages.upgradeSlot >= 0) return drawUpgrade(canvas);
  switch (screen) {
    case TITLE:
      buildTitleUi();
      drawTitle(canvas);
      break;
    case CREATE:
      buildCreateUi();
      drawCreate(canvas);
      break;
    case OPTIONS:
      // While the key map has its question up, that is the whole frame and no options are built.
      if (pages.keys && keyMap.drawAsking(canvas)) return;
      buildOptionsUi();
      drawScreenTop(canvas, pages.credits ? "Special thanks" : pages.keys ? keysTitle() : "Options");
      break;
    case GUIDE:
      buildGuideUi();
      drawScreenTop(canvas, "Guidebook");
      break;
    default: buildSavesUi(); drawScreenTop(canvas, "Saved Games");
  }
  drawButtons(canvas);
  textPaint.textAlign = Paint::CENTER;
  if (screen == SAVES && saves.slots.empty()) {
    label(canvas, "No saved galaxies yet", float(width) / 2, pages.listRect.top + 36 * density, float(width),
          13 * density, 0x99FFFFFF);
  }
  if (screen == OPTIONS) {
    label(canvas, VERSION_NAME, float(width) / 2, float(height) - 16 * density, float(width), 11 * density,
          0x60FFFFFF);
  }
  textPaint.textAlign = Paint::LEFT;
}

// ---- touches

Btn* SimView::buttonAt(float x, float y) {
  Btn* hit = hitUi(x, y);
  if (!hit) return nullptr;
  // A button scrolled out of the list still has its rectangle, perhaps under the title bar, so a
  // touch outside the visible list must not reach it. Back stands outside the list and is exempt.
  // With no screen up, the same goes for the game menu's ids from POWER_CARD on.
  const bool scrolledAway = screen != NONE
                                ? listPage() && hit->id != Cmd::BACK && !pages.listRect.contains(x, y)
                                : menuOpen && hit->id >= Cmd::POWER_CARD && !hud.menuListRect.contains(x, y);
  return scrolledAway ? nullptr : hit;
}

// A tap counts when DOWN and UP find the same id with no drag between. Only the id is kept, and UP
// looks the button up again. A touch that begins on a slider belongs to the slider until it ends,
// even if the finger leaves it.
bool SimView::screenTouch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  switch (event.action) {
    case MotionEvent::DOWN: {
      touch.downX = x;
      touch.downY = y;
      pages.dragging = false;
      const Btn* hit = buttonAt(x, y);
      pressedId = hit ? hit->id : -1;
      sliderId = hit && hit->kind == Kind::SLIDER ? hit->id : -1;
      if (sliderId >= 0) setSlider(sliderId, x);
      break;
    }
    case MotionEvent::MOVE:
      if (sliderId >= 0) {
        setSlider(sliderId, x);
        break;
      }
      // Measured from where the finger came down, so slow drags count too. From here on the touch
      // scrolls, and clearing pressedId keeps its release from being a tap.
      if (listPage() && std::fabs(y - touch.downY) > 10 * density) {
        pages.dragging = true;
        pressedId = -1;
      }
      // A finger moving up gives a positive amount, which moves the list further down its length.
      if (pages.dragging) scrollList(touch.lastY - y);
      break;
    case MotionEvent::UP:
      if (sliderId >= 0) {
        setSlider(sliderId, x);
        sliderReleased();
      } else if (const Btn* hit = buttonAt(x, y);
                 hit && !pages.dragging && pressedId > 0 && hit->id == pressedId) {
        const int id = pressedId;
        pressedId = -1;
        onScreenUi(id);
      }
      pressedId = sliderId = -1;
      break;
    case MotionEvent::CANCEL:
      // A cancelled slider keeps the value it reached, so it is finished as on UP. No button's
      // command runs.
      sliderReleased();
      pressedId = sliderId = -1;
      break;
  }
  touch.lastX = x;
  touch.lastY = y;
  return true;
}

void SimView::scrollList(float by) {
  pages.listScroll = std::clamp(pages.listScroll + by, 0.0f, pages.listScrollMax);
}

// Does the work too heavy for each step of a drag: saving the options and making the preview. It
// reads sliderId, so callers clear that afterwards.
void SimView::sliderReleased() {
  if (sliderId == Cmd::VOL_MASTER || sliderId == Cmd::VOL_MUSIC || sliderId == Cmd::VOL_SFX) {
    saveOptions();
    // The effect lets the new loudness be heard; for the music slider it would tell nothing.
    if (sliderId != Cmd::VOL_MUSIC) Sfx::play(Sfx::ORBIT);
  }
  if (screen == CREATE && newGalaxy.stale) regenPreview();
}

void SimView::setSlider(int id, float x) {
  const Btn* slider = uiById(id);
  if (!slider) return;
  const RectF& r = slider->rect;
  // The track is 12 dp shorter than the button at each end. At density 1, a slider from 0 to 224
  // has its track from 12 to 212, so x 112 gives 0.5. Touches beyond the ends count as the ends.
  const float t = std::clamp((x - r.left - 12 * density) / (r.width() - 24 * density), 0.0f, 1.0f);
  const auto setting = [this](int& value, int next) {
    // Once set it stays set, even if the slider returns to its first value within the same drag.
    newGalaxy.stale |= value != next;
    value = next;
  };
  const auto volume = [this, t](float& value) {
    // Volumes go from 0 to 1 in steps of 0.05 and are heard during the drag.
    value = steps(t, 20) / 20;
    applyVolumes();
  };
  switch (id) {
    // 50 to 2000 stars in tens: halfway, steps gives 98, hence 1030.
    case Cmd::STARS_SLIDER: setting(newGalaxy.stars, int(steps(t, 195)) * 10 + 50); break;
    case Cmd::LIFE_SLIDER: setting(newGalaxy.lifePercent, int(steps(t, 20)) * 5); break;
    case Cmd::VOL_MASTER: volume(options.volMaster); break;
    case Cmd::VOL_MUSIC: volume(options.volMusic); break;
    case Cmd::VOL_SFX: volume(options.volSfx); break;
  }
}

// ---- the way back

bool SimView::leavePage() {
  // The question covers the screen it was asked on, so it goes first and leaves that screen as it
  // was.
  if (pages.upgradeSlot >= 0) {
    pages.upgradeSlot = -1;
    return true;
  }
  switch (screen) {
    case TITLE:
      // The first page of the title has nothing behind it. This is the one case in which back is
      // left to the caller.
      if (!pages.singleplayer) return false;
      pages.singleplayer = false;
      return true;
    case CREATE: screen = pages.returnTo; return true;
    case GUIDE: screen = NONE; return true;
    case OPTIONS:
      if (pages.credits || pages.keys) {
        // The credits and the key map are pages within the options, so back leads to the options
        // and not out of them.
        pages.credits = pages.keys = false;
        pages.listScroll = 0;
      } else if (pages.optionsFromPause) {
        // Options opened over a game return to that game's pause menu, not to the title.
        pages.optionsFromPause = false;
        screen = NONE;
        openGamePauseMenu();
      } else {
        screen = TITLE;
      }
      return true;
    default: screen = TITLE; return true;
  }
}

// Closes one layer at a time, the uppermost first: the prompt, the screen, then what is open over
// the game. The galaxy map stays open if the civilization view used the step for itself. With
// nothing left to close, back opens the pause menu.
bool SimView::onBack() {
  if (prompt && prompt->isOpen()) {
    prompt->cancel();
    return true;
  }
  if (worldLoad) return true;  // it can't be called back
  // No button has this id, so the UP that follows can't tap something on the page that has just
  // appeared.
  pressedId = -2;              // a touch under way ends with what it began on
  if (screen != NONE) return leavePage();
  if (pauseOpen)
    closeGamePauseMenu();
  else if (helpOpen)
    helpOpen = false;
  else if (menuOpen)
    menuOpen = false;
  else if (galaxyOpen)
    galaxyOpen = civActive() && civView->onBack();
  else if (!civActive() || !civView->onBack())
    openGamePauseMenu();
  return true;
}

void SimView::openTitleMenu() {
  closeGamePauseMenu();
  // Puts scrolling, subpages and half-confirmed deletions back to their defaults, so nothing
  // carries over from an earlier visit.
  pages = {};
  toasts.clear();  // news of a world that is left
  toastTimes.clear();
  saveGame();
  cancelAim();
  galaxyOpen = menuOpen = helpOpen = false;
  screen = TITLE;
  // After saveGame, so that the list can show the world just left.
  saves.refresh(context.getSharedPreferences(SaveSlots::STORE));
}

// ---- commands

void SimView::command(int id) {
  if (id <= 0) return;
  // Follows the layers from the top down, so a command goes to what the player sees in front.
  if (screen != NONE) return onScreenUi(id);
  if (menuOpen) return onMenuUi(id);
  if (galaxyOpen) return onGalaxyUi(id);
  if (civActive() && civView->onUi(id)) return;
  onUi(id);
}

void SimView::onScreenUi(int id) {
  // While the question is up only its two answers count. Even Cmd::BACK is ignored here, though
  // onBack itself would close the question.
  if (pages.upgradeSlot >= 0) {
    if (id == Cmd::UPGRADE_CONFIRM) confirmUpgrade();
    if (id == Cmd::UPGRADE_CANCEL) pages.upgradeSlot = -1;
  } else if (id == Cmd::BACK) {
    onBack();
  } else if (screen == CREATE) {
    onCreateUi(id);
  } else if (screen == OPTIONS) {
    onOptionsUi(id);
  } else if (screen == SAVES) {
    onSavesUi(id);
  } else if (screen == TITLE) {
    onTitleUi(id);
  }
}

void SimView::onTitleUi(int id) {
  switch (id) {
    case Cmd::SINGLEPLAYER: pages.singleplayer = true; break;
    case Cmd::PAGE_BACK: pages.singleplayer = false; break;
    case Cmd::CONTINUE:
      // There may be no save to continue, in which case the tap does nothing.
      if (const SaveSlot* last = saves.toContinue(context.getSharedPreferences(SaveSlots::STORE))) {
        openSlot(last->id);
      }
      break;
    case Cmd::NEW_GALAXY: openCreate(); break;
    case Cmd::SANDBOX: openSandbox(); break;
    case Cmd::SAVED_GALAXIES:
      saves.refresh(context.getSharedPreferences(SaveSlots::STORE));
      pages.listScroll = 0;
      screen = SAVES;
      break;
    case Cmd::OPTIONS:
      pages.listScroll = 0;
      screen = OPTIONS;
      break;
    case Cmd::QUIT:
      // A successful save quits at once, and confirmed isn't even called. Only after a failed save
      // does quitting take a second try within SECOND_TAP.
      if (saveGame() || confirmed(pages.quitArmedAt))
        host->quit();
      else
        toast("Your galaxy could not be saved. Quit again to leave without saving");
      break;
  }
}

void SimView::onOptionsUi(int id) {
  if (keyMap.onUi(id)) return;
  Options& o = options;
  // Each event has two ids, the even one stepping back and the odd one forward through three
  // actions. Adding 2 modulo 3 is a step back: 0 becomes 2. Offset 5 is the third event, forward,
  // so 2 becomes 0.
  if (const int event = id - Cmd::EVENT_ACTION; event >= 0 && event < 2 * int(o.eventActions.size())) {
    int& action = o.eventActions[size_t(event / 2)];
    action = (action + (event % 2 ? 1 : 2)) % 3;
    return saveOptions();
  }
  switch (id) {
    case Cmd::TRAILS: setTrails(!o.trailsOn); break;
    case Cmd::LABELS: o.labelsOn = !o.labelsOn; break;
    case Cmd::WIND: o.windOn = !o.windOn; break;
    case Cmd::SHOW_FPS: o.fpsOn = !o.fpsOn; break;
    // Quality stops at either end, unlike the event actions, which go round.
    case Cmd::QUALITY_PREV: o.quality = std::max(0, o.quality - 1); break;
    case Cmd::QUALITY_NEXT: o.quality = std::min(int(QUALITY_NAMES.size()) - 1, o.quality + 1); break;
    case Cmd::CREDITS:
    case Cmd::KEY_MAP:
      (id == Cmd::CREDITS ? pages.credits : pages.keys) = true;
      pages.listScroll = 0;
      // Opening a page changes no option, so the save at the end is skipped.
      return;
    case Cmd::DELETE_ALL_SAVES: deleteAllSaves(); return;
    default: return;
  }
  saveOptions();
}

void SimView::setTrails(bool on) {
  options.trailsOn = on;
  if (on) return;
  // Turning trails off also drops those already drawn, so old paths don't come back when they are
  // turned on again.
  for (const auto& body : scene.bodies) body->clearTrail();
}

void SimView::deleteAllSaves() {
  // With no saves the tap doesn't even arm, so it can't count as the first of two later on.
  if (saves.slots.empty() || !confirmed(pages.allArmedAt)) return;
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  auto edit = prefs.edit();
  // The slots' own entries go first, while the list still says which there are; then the keys that
  // hold the list and the last slot played.
  for (const SaveSlot& slot : saves.slots) SaveSlots::remove(prefs, edit, slot.id);
  edit.remove("slots");
  edit.remove("lastSlot");
  edit.commit();
  saves.refresh(prefs);
  slotDeleted();
  toast("All saved games deleted");
}

void SimView::onSavesUi(int id) {
  if (id == Cmd::SINGLEPLAYER) return openCreate();  // "Create a galaxy" on the empty page
  // The upper bound is the present list, so an id left from a longer one is ignored instead of
  // reading past the end.
  if (id >= Cmd::DELETE_SLOT && id < Cmd::DELETE_SLOT + int(saves.slots.size())) {
    deleteSlot(saves.slots[size_t(id - Cmd::DELETE_SLOT)]);
  } else if (id >= Cmd::OPEN_SLOT && id < Cmd::OPEN_SLOT + int(saves.slots.size())) {
    openSlot(saves.slots[size_t(id - Cmd::OPEN_SLOT)].id);
  }
}

// Takes a copy, since refresh renews the list the caller's slot lies in, and the name is still
// needed for the last toast.
void SimView::deleteSlot(SaveSlot slot) {
  // One timer serves all slots, so a tap on another cross disarms it: after slot 3, a tap on slot
  // 5 only arms slot 5.
  if (pages.armedSlot != slot.id) pages.armedAt = 0;
  pages.armedSlot = slot.id;
  if (!confirmed(pages.armedAt)) return toast("Tap ✕ again to delete " + slot.name);
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  auto edit = prefs.edit();
  SaveSlots::remove(prefs, edit, slot.id);
  saves.writeList(edit, -1, slot.id);
  edit.commit();
  saves.refresh(prefs);
  pages.armedSlot = -1;
  if (game.slotId == slot.id) slotDeleted();
  toast("Deleted " + slot.name);
}
