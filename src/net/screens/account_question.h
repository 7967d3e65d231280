// A host that admits only accounts asks who the player is, and this asks the player whether it may know: a
// code alone doesn't tell whose game it leads to.
#pragma once

#include "sandbox/menus/pause_menu.h"

class AccountQuestion : public PausePanel {
 public:
  using PausePanel::PausePanel;
  static bool wanted();

  std::string_view name() const override { return "account"; }
  bool over() const override { return !wanted(); }
  void layOut() override;
  bool command(int id) override;
  bool back() override;
};
