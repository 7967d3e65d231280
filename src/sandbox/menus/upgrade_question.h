// Asks before a save of an older form is converted.
#pragma once

#include "sandbox/menus/menu.h"

class UpgradeQuestion : public Menu {
 public:
  UpgradeQuestion(SimView& sim, int slot) : Menu(sim), slot(slot) {}

  std::string_view name() const override { return "upgrade"; }
  void layOut() override;
  bool command(int id) override;

 private:
  const int slot;
};
