// The card that opens when a button is held. A tap anywhere closes it.
#pragma once

#include "civ/view/civ_view.h"
#include "civ/view/pages/help_cards.h"
#include "ui/screen.h"

class HelpScreen : public Screen {
 public:
  explicit HelpScreen(CivView& view) : Screen(view.sim), view(view) {}

  std::string_view name() const override { return "hint"; }
  bool over() const override { return !view.help->open(); }
  float toastTop() const override { return 14 * kit.density; }
  void layOut() override { view.help->layOut(sheet); }
  bool command(int id) override { return view.help->onUi(id); }
  void close() override { view.help->close(); }

 private:
  CivView& view;
};
