// A full-screen page of the menus: its title and the way back at the top, and mostly a list below. The game
// stands still behind it.
#pragma once

#include <string_view>

#include "sandbox/sim_view.h"
#include "ui/screen.h"
#include "ui/second_tap.h"

class Menu : public Screen {
 public:
  explicit Menu(SimView& sim) : Screen(sim), sim(sim) {}

  Cover cover() const override { return ALL; }
  bool stopsGame() const override { return true; }
  void drawBehind(Canvas& canvas) const override;
  bool command(int id) override;  // the way back

 protected:
  void top(std::string_view title);
  // A column in the middle of the page, this wide at most; what is registered until endList scrolls.
  void beginList(float mostWidth, float bottomMargin);
  void endList(float contentHeight);

  SimView& sim;
};
