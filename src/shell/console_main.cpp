#include "shell/console_main.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <string>
#include <utility>

#include "gfx/text.h"
#include "platform/platform.h"

namespace {

// No layout works below it.
constexpr int LEAST_WIDTH = 320, LEAST_HEIGHT = 240;

enum KeyCode { ENTER = 66, ESCAPE = 111, KEYPAD_ENTER = 160 };
constexpr char32_t BACKSPACE = 8;

}  // namespace

bool PlainKeys::generic(const MotionEvent& wheel) {
  if (wheel.scroll == 0 || view.prompt) return false;
  if (view.screen == SimView::NONE)
    view.zoomAt(std::pow(1.15, std::clamp(wheel.scroll, -5.f, 5.f)), wheel.x(), wheel.y());
  else
    view.scrollList(-60 * view.density * wheel.scroll);
  return true;
}

bool PlainKeys::key(int code, int repeatCount, bool pressed) {
  if (!pressed || repeatCount > 0) return false;
  if (code == ESCAPE) return view.onBack();
  if (view.prompt && (code == ENTER || code == KEYPAD_ENTER)) view.prompt->ok();
  return view.prompt != nullptr;
}

void PlainKeys::text(char32_t typed) {
  if (!view.prompt) return;
  if (typed == BACKSPACE) return view.prompt->backspace();
  std::string character;
  appendUtf8(character, typed);
  view.prompt->insert(character);
}

void PlainKeys::back() {
  if (view.screen == SimView::TITLE) return kx_request_exit();
  if (view.screen == SimView::NONE && !view.pauseOpen) view.openGamePauseMenu();
}

ConsoleMain::ConsoleMain(std::unique_ptr<CredentialStore> credentials)
    : context(kx_fs_home_dir(), std::move(credentials)), view(context) {
  view.host = this;
  applyScreen();
}

void ConsoleMain::run() {
  while (frame()) {}
  shutdown();
}

bool ConsoleMain::frame() {
  return kx_platform_frame([this] { step(); });
}

void ConsoleMain::step() {
  applyScreen();
  pads.poll();
  View::drainPosted();
  if (std::string trouble = context.takeStoreTrouble(); !trouble.empty()) view.toast(std::move(trouble));
  // Minimised, a game of one player stands still; somebody may still be joining a shared one.
  if (kx_window_shown() || view.session->live()) {
    view.onDraw(canvas);
    osk.draw(canvas, view.width, view.height, view.density);
  } else {
    view.session->poll();
  }
  // Not before the end of the step, or the key that opened a prompt would type into it.
  kx_input_text_mode(view.prompt != nullptr);
}

void ConsoleMain::applyScreen() {
  const int width = std::max(kx_screen_width(), LEAST_WIDTH);
  const int height = std::max(kx_screen_height(), LEAST_HEIGHT);
  const float density = kx_screen_density();
  if (width == view.width && height == view.height && std::abs(density - view.density) <= 0.01f) return;
  context.metrics = {width, height, density};
  view.density = density;
  view.consoleSetSize(width, height);
}

void ConsoleMain::openPrompt(PromptRequest request) {
  if (view.prompt) view.prompt->cancel();
  view.prompt = std::make_shared<TextPrompt>(view, std::move(request));
  view.prompt->onClose = [this] {
    osk.close();
    // It is closing from a call of its own, so it stays until the next frame.
    View::post([closed = std::exchange(view.prompt, nullptr)] {});
  };
  view.prompt->onFieldTap = [this] { openKeyboard(); };
  openKeyboard();
}

void ConsoleMain::openKeyboard() {
  const bool noKeys = pad.inUse() || pads.fingers();
  if (noKeys) osk.open(view.prompt);
}

void ConsoleMain::shutdown() {
  try {
    view.onClose();
  } catch (const std::exception& e) {
    Log::w("Vantrel", "The game could not be saved", e.what());
  }
  view.session->leave();
}

bool ConsoleMain::openUrl(std::string_view url) { return kx_open_url(url); }

void ConsoleMain::quit() {
  shutdown();
  kx_request_exit();
}
