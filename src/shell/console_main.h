// The application shell on the game thread. It builds the root view and what stands around it, and runs one
// step a frame: screen size, input, posted work, the root view, and its drawing if anybody sees it.
#pragma once

#include <memory>
#include <string_view>

#include "bench/benchmark.h"
#include "civ/view/civ_view.h"
#include "gfx/canvas.h"
#include "net/account/controller.h"
#include "net/screens/online_screens.h"
#include "sandbox/sim_view.h"
#include "shell/console_osk.h"
#include "shell/console_pads.h"
#include "shell/pad_input.h"
#include "shell/pc_input.h"
#include "shell/platform_hooks.h"
#include "store/preferences.h"
#include "ui/host.h"
#include "ui/input_layer.h"
#include "version.h"

class ConsoleMain : public Host, private InputLayer {
 public:
  explicit ConsoleMain(std::unique_ptr<CredentialStore> credentials = systemCredentials());
  ~ConsoleMain() override;

  void run();       // the game thread's whole program: frames until the platform asks to end, then the save
  bool frame();     // false once the program is to end
  void shutdown();  // harmless when repeated

  void openPrompt(PromptRequest request) override;
  bool openUrl(std::string_view url) override;
  void quit() override;

  FileContext context;
  SimView view;
  CivView civilization{view};
  AccountService accountService{context};
  ZebController account{
      context,
      accountService,
      *this,
      {"console", "Vantrel Civ Console", std::string(VERSION_NAME.substr(VERSION_NAME.rfind(' ') + 1))}};
  OnlineScreens online{civilization, &account};
  Benchmark benchmark{civilization};
  PlatformHooks hooks{view};

 private:
  void step();
  void leave();
  void applyScreen();
  void openKeyboard(std::shared_ptr<TextPrompt> prompt);

  void tick() override;
  void laidOut() override { pad.laidOut(); }
  void draw(Canvas& canvas) const override { pad.draw(canvas); }
  bool mouseInUse() const override { return !pad.inUse() && !pads.fingers(); }
  float keyboardHeight() const override { return osk.height(view.height, view.density); }

  bool focused = true;
  Canvas canvas;
  ConsoleOsk osk;
  PcInput keys{view};
  PadInput pad{view};
  ConsolePads pads{view, osk, pad, keys};
};
