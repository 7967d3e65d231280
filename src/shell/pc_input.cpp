#include "shell/pc_input.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/platform.h"
#include "store/text.h"
#include "ui/command_ids.h"
#include "ui/input_codes.h"

namespace {

constexpr double ZOOM_STEP = 1.15;
constexpr float LIST_STEP = 60, PAN_STEP = 9;  // interface units, by wheel step and by frame
constexpr char32_t BACKSPACE = 8;

// Buttons that turn a page of the title's lists, back and forward.
struct PageButtons {
  int previous, next;
};
constexpr PageButtons TITLE_PAGES[] = {{12101, 12102}, {12144, 12145}, {574, 575}};

}  // namespace

Controls::Context inputContext(const SimView& view) {
  if (view.worldLoad || view.prompt || view.screen != SimView::NONE || view.pauseOpen) return Controls::MENUS;
  if (!view.galaxyOpen && (view.menuOpen || view.helpOpen)) return Controls::MENUS;
  return view.civActive() ? view.civView->context() : Controls::MAP;
}

// ---- keys

bool PcInput::key(int code, int repeatCount, bool pressed) {
  const bool fresh = pressed && repeatCount == 0;
  if (view.keyMap.asking() != Controls::NO_ACT || view.prompt) {
    panning = {};  // a pan key that is let go meanwhile isn't heard
    if (!fresh) return true;
    if (!view.prompt) return view.keyMap.answer(Controls::canon(code), Controls::KEYS);
    typed(code);
    return true;
  }

  const Controls::Act act = view.controls.keyAct(code);
  if (bool* const held = panKey(act)) {  // followed even where it pans nothing, or it would seem stuck
    *held = pressed;
    return view.screen == SimView::NONE;
  }
  if (view.worldLoad || view.pauseOpen) {
    if (fresh && (act == Controls::BACK || act == Controls::GAME_MENU)) view.onBack();
    return true;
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

// Characters come as text; these keys have none.
void PcInput::typed(int code) {
  const auto prompt = view.prompt;
  if (code == Key::ENTER || code == Key::KEYPAD_ENTER) prompt->ok();
  if (code == Key::ESCAPE) prompt->cancel();
}

bool PcInput::press(Controls::Act act, bool repeated) {
  const bool zooms = act == Controls::ZOOM_IN || act == Controls::ZOOM_OUT;
  if (zooms && view.screen == SimView::NONE) {
    view.zoomAt(act == Controls::ZOOM_IN ? ZOOM_STEP : 1 / ZOOM_STEP, float(view.width) / 2,
                float(view.height) / 2);
    return true;
  }
  if (act == Controls::BACK) return repeated || view.onBack();
  return !repeated && run(act);
}

void PcInput::text(char32_t typed) {
  const auto prompt = view.prompt;
  if (!prompt) return;
  if (typed == BACKSPACE) return prompt->backspace();
  std::string character;
  appendUtf8(character, typed);
  prompt->insert(character);
}

void PcInput::back() {
  if (view.screen == SimView::TITLE) return kx_request_exit();
  if (view.screen == SimView::NONE && !view.pauseOpen) view.openGamePauseMenu();
}

bool PcInput::run(Controls::Act act) {
  if (view.screen != SimView::NONE) return false;
  if (view.civActive() && view.civView->act(act)) return true;
  switch (act) {
    case Controls::GAME_MENU:
      if (view.pauseOpen)
        view.onBack();
      else
        view.openGamePauseMenu();
      return true;
    case Controls::PAUSE: view.onUi(Cmd::PAUSE); return true;
    case Controls::SLOWER: view.onUi(Cmd::SLOWER); return true;
    case Controls::FASTER: view.onUi(Cmd::FASTER); return true;
    case Controls::FOLLOW: view.onUi(Cmd::FOLLOW); return true;
    case Controls::GUIDE: view.openGuide(); return true;
    case Controls::GALAXY:
      if (view.galaxyOpen)
        view.galaxyOpen = false;
      else
        view.openGalaxy();
      return true;
    case Controls::HELP:
      if (view.galaxyOpen) return false;  // its card explains the system view
      view.onUi(Cmd::HELP);
      return true;
    default: return false;
  }
}

void PcInput::tick() {
  if (inputContext(view) == Controls::MENUS) return;
  const int x = panning.right - panning.left, y = panning.down - panning.up;
  const float step = PAN_STEP * view.density;
  if (x != 0 || y != 0) view.panBy(step * float(x), step * float(y));
}

// ---- wheel

bool PcInput::generic(const MotionEvent& event) {
  if (view.worldLoad) return true;
  if (event.scroll == 0) return false;
  wheel(event.x(), event.y(), event.scroll);
  return true;
}

void PcInput::wheel(float x, float y, float amount) {
  if (view.prompt && !view.prompt->inlineField) return;
  const float down = -LIST_STEP * view.density * amount;
  switch (view.screen) {
    case SimView::NONE: break;
    case SimView::TITLE: return turnTitlePage(pageTurn(amount));
    case SimView::CREATE: return;
    default:
      if (!view.pages.credits) view.scrollList(down);
      return;
  }
  if (view.pauseOpen || (view.civActive() && view.civView->wheel(x, y, amount))) return;
  if (!view.galaxyOpen && view.menuOpen) return view.scrollMenu(down);
  if (!view.galaxyOpen && view.helpOpen) return;
  view.zoomAt(std::pow(ZOOM_STEP, double(std::clamp(amount, -5.0f, 5.0f))), x, y);
}

// -1 or 1 once the wheel has turned far enough for a page, back or forward.
int PcInput::pageTurn(float amount) {
  constexpr float WHOLE_STEP = 0.999f;
  if (wheelSum * amount < 0) wheelSum = 0;
  wheelSum += amount;
  if (std::fabs(wheelSum) < WHOLE_STEP) return 0;
  wheelSum = 0;
  return amount > 0 ? -1 : 1;
}

void PcInput::turnTitlePage(int step) {
  if (step == 0) return;
  for (const auto [previous, next] : TITLE_PAGES) {
    const Btn* button = view.uiById(step < 0 ? previous : next);
    if (button && !button->disabled) return view.onScreenUi(button->id);
  }
}
