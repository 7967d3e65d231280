// The application shell on the game thread. It builds the root view and what stands around it, and runs one
// step a frame: screen size, input, posted work, network, the scene, drawing.
#pragma once

#include <memory>
#include <string_view>

#include "gfx/canvas.h"
#include "gfx/preferences.h"
#include "sandbox/sim_view.h"
#include "shell/console_osk.h"
#include "shell/console_pads.h"
#include "ui/host.h"

// Keys and wheel as far as they need no bindings: typing into the open prompt, going back, zooming,
// scrolling.
class PlainKeys : public KeyReader {
 public:
  explicit PlainKeys(SimView& view) : view(view) {}
  bool generic(const MotionEvent& wheel) override;
  bool key(int code, int repeatCount, bool pressed) override;
  void text(char32_t typed) override;
  void back() override;

 private:
  SimView& view;
};

class ConsoleMain : public Host {
 public:
  explicit ConsoleMain(std::unique_ptr<CredentialStore> credentials = systemCredentials());

  void run();       // the game thread's whole program: frames until the platform asks to end, then the save
  bool frame();     // false once the program is to end
  void shutdown();  // harmless when repeated

  void openPrompt(PromptRequest request) override;
  bool openUrl(std::string_view url) override;
  void quit() override;

  FileContext context;
  SimView view;

 private:
  void step();
  void applyScreen();
  void openKeyboard();

  Canvas canvas;
  ConsoleOsk osk;
  PadReader pad;
  PlainKeys keys{view};
  LinkOverlay link;
  ConsolePads pads{view, osk, pad, keys, link};
};
