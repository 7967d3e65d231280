// The application shell on the game thread. It builds the root view and what stands around it, and runs one
// step a frame: screen size, input, posted work, network, the scene, drawing.
#pragma once

#include <memory>

#include "sandbox/sim_view.h"

class ConsoleMain : public Host {
 public:
  ConsoleMain();
  ~ConsoleMain() override;

  // The game thread's whole program: frames until the platform asks to end, then the save.
  static void main();
  bool frame();  // false once the program is to end
  void shutdown();

  void openPrompt(PromptRequest request) override;
  bool openUrl(std::string_view url) override;
  void quit() override;

  SimView& view();

 private:
  void step();

  struct Impl;
  std::unique_ptr<Impl> impl;
};
