// The list of saved galaxies.
#pragma once

#include "sandbox/menus/menu.h"

class SavesPage : public Menu {
 public:
  explicit SavesPage(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "saves"; }
  void layOut() override;
  bool command(int id) override;

 private:
  void deleteSlot(SaveSlot slot);

  int doomed = -1;  // the slot that a second tap deletes
  SecondTap deleting;
};
