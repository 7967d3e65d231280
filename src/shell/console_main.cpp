#include "shell/console_main.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <string>
#include <utility>

#include "net/link/jobs.h"
#include "net/link/session.h"
#include "platform/platform.h"
#include "platform/shown_frames.h"

namespace {

// No layout works below it.
constexpr int LEAST_WIDTH = 320, LEAST_HEIGHT = 240;

}  // namespace

ConsoleMain::ConsoleMain(std::unique_ptr<CredentialStore> credentials)
    : context(kx_fs_home_dir(), std::move(credentials)), view(context) {
  view.host = this;
  view.input = this;
  view.civView = &civilization;
  Net::frames = [this] { return frame(); };
  applyScreen();
}

ConsoleMain::~ConsoleMain() {
  Net::frames = [] { return false; };
}

void ConsoleMain::run() {
  try {
    while (frame()) Net::runJobs();
  } catch (...) {
    leave();  // the world still stands in memory
    throw;
  }
  leave();
}

// Nobody reads a toast any more, so a save that fails now asks in a box of its own.
void ConsoleMain::leave() {
  kx_request_exit();  // after an error, too: the window must be over before anybody can be asked
  shutdown();
  while (!context.flush()) {
    if (!view.savesWorld()) return;  // no more than options are lost
    const std::string reason =
        context.canSave() ? "The disk is full or can't be written." : "The game is open twice.";
    if (!kx_try_again("Your game couldn't be saved. " + reason)) return;
    shutdown();
  }
}

bool ConsoleMain::frame() {
  return kx_platform_frame([this] { step(); });
}

void ConsoleMain::step() {
  applyScreen();
  pads.poll();
  View::drainPosted();
  if (std::string trouble = context.takeStoreTrouble(); !trouble.empty()) view.toast(std::move(trouble));
  if (std::exchange(focused, kx_window_focused()) && !focused) view.saveGame();
  Net::pollNative();
  online.frame();
  const std::vector<ShownFrame> shown = kx_shown_frames();
  for (const ShownFrame& frame : shown) view.frameCounter.record(frame.at, frame.at + frame.work);
  benchmark.frame(shown);
  // Minimised, a game of one player stands still; somebody may still be joining a shared one.
  if (kx_window_shown() || view.session->live()) {
    view.frame();
    osk.layOut(view.width, view.height, view.density);
    if (!benchmark.running()) hooks.tick();
    if (kx_frame_drawn()) {
      view.draw(canvas);
      osk.draw(canvas, view.density);
    }
  } else {
    SessionPtr(view.session)->poll();
  }
  // Not before the end of the step, or the key that opened a prompt would type into it.
  kx_input_text_mode(view.screens.top().keys() == Screen::TEXT);
}

void ConsoleMain::applyScreen() {
  const int width = std::max(kx_screen_width(), LEAST_WIDTH);
  const int height = std::max(kx_screen_height(), LEAST_HEIGHT);
  const float density = kx_screen_density();
  if (width == view.width && height == view.height && std::abs(density - view.density) <= 0.01f) return;
  context.density = view.density = density;
  view.consoleSetSize(width, height);
}

void ConsoleMain::openPrompt(PromptRequest request) {
  if (TextPrompt* open = view.screens.find<TextPrompt>()) open->cancel();
  const auto prompt = std::make_shared<TextPrompt>(view, std::move(request));
  prompt->onClose = [this] { osk.close(); };
  prompt->onFieldTap = [this, field = std::weak_ptr(prompt)] { openKeyboard(field.lock()); };
  view.screens.add(prompt);
  openKeyboard(prompt);
}

void ConsoleMain::openKeyboard(std::shared_ptr<TextPrompt> prompt) {
  if (mouseInUse()) return;
  pad.release();  // it won't hear how the sticks come to rest
  osk.open(std::move(prompt));
}

void ConsoleMain::tick() {
  keys.tick();
  pad.tick();
}

void ConsoleMain::shutdown() {
  try {
    view.onClose();
  } catch (const std::exception& e) {
    Log::w("Vantrel", "The game could not be saved", e.what());
  }
  view.endSession();
  Net::stop();
}

bool ConsoleMain::openUrl(std::string_view url) { return kx_open_url(url); }

void ConsoleMain::quit() {
  shutdown();
  kx_request_exit();
}
