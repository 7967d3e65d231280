/*
 * Turns key, text, back and wheel input into calls on the view's screens, controls and chart.
 * Where the screen on top isn't BOUND, it gets the raw key code; otherwise the code becomes an
 * act, which either sets a held pan flag or goes through press(). The flags outlive the event:
 * tick() turns them into movement each frame, so key() has to hear releases as well as presses.
 */
#include "shell/pc_input.h"

#include "platform/platform.h"
#include "shell/focus.h"
#include "ui/input_codes.h"
#include "ui/text_prompt.h"

namespace {

constexpr float ZOOM_STEP = 1.15f;
constexpr float PAN_STEP = 9;  // interface units a frame

}  // namespace

// ---- keys

bool PcInput::key(int code, int repeatCount, bool pressed) {
  // Followed before the branches below, so the modifiers stay right whichever screen is on top.
  if (Controls::canon(code) == Key::SHIFT) shift = pressed;
  if (Controls::canon(code) == Key::CONTROL) control = pressed;
  Screen& top = view.screens.top();
  if (top.keys() != Screen::BOUND) {
    panning = {};  // a pan key that is let go meanwhile isn't heard
    if (auto* const prompt = dynamic_cast<TextPrompt*>(&top); prompt && pressed)
      prompt->editWith(code, shift, control);
    // Repeats may edit a prompt but stop here, so a held key counts once.
    if (pressed && repeatCount == 0) top.key(code);
    return true;
  }
  const Controls::Act act = view.controls.keyAct(code);
  if (bool* const held = panKey(act)) {  // followed even where it pans nothing, or it would seem stuck
    *held = pressed;
    return !view.screens.stopsGame();
  }
  return act != Controls::NO_ACT && pressed && press(act, repeatCount > 0);
}

bool* PcInput::panKey(Controls::Act act) {
  switch (act) {
    case Controls::PAN_UP: return &panning.up;
    case Controls::PAN_DOWN: return &panning.down;
    case Controls::PAN_LEFT: return &panning.left;
    case Controls::PAN_RIGHT: return &panning.right;
    default: return nullptr;
  }
}

bool PcInput::press(Controls::Act act, bool repeated) {
  if (act == Controls::ZOOM_IN || act == Controls::ZOOM_OUT) {
    if (view.screens.stopsGame()) return false;
    const bool closer = act == Controls::ZOOM_IN;
    const float x = float(view.width) / 2, y = float(view.height) / 2;
    if (Chart* const map = chartOf(view))
      map->zoomAt(closer ? ZOOM_STEP : 1 / ZOOM_STEP, x, y);
    else
      view.wheelZoom(x, y, closer ? 1 : -1);
    return true;
  }
  // Repeats are taken without effect, so holding the key goes back one step only.
  if (act == Controls::BACK) return repeated || view.onBack();
  return !repeated && view.screens.act(act);
}

void PcInput::text(char32_t typed) {
  if (Screen& top = view.screens.top(); top.keys() == Screen::TEXT) top.text(typed);
}

void PcInput::back() {
  // The exit is asked for only when neither the menu nor onBack() took it.
  if (!view.screens.act(Controls::GAME_MENU) && !view.onBack()) kx_request_exit();
}

void PcInput::tick() {
  const float step = PAN_STEP * view.density;
  // Opposite keys cancel out; at density 2, right alone gives x = 18 pixels, and right with up
  // gives (18, -18).
  const float x = step * float(panning.right - panning.left), y = step * float(panning.down - panning.up);
  if (x == 0 && y == 0) return;
  if (Chart* const map = chartOf(view))
    map->pan(-x, -y);
  else if (view.screens.top().context() != Controls::MENUS)
    view.panBy(x, y);
}

// ---- wheel

bool PcInput::generic(const MotionEvent& event) {
  return event.scroll != 0 && view.screens.wheel(event.x(), event.y(), event.scroll);
}
