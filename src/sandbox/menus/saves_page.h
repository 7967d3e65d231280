// The list of saved galaxies.
#pragma once

#include "sandbox/menus/menu.h"
#include "ui/second_tap.h"

class SavesPage : public Menu {
 public:
  explicit SavesPage(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "saves"; }
  void layOut() override;
  bool command(int id) override;

 private:
  void deleteSlot(SaveSlot slot);

  // Keyed by the slot's id as text, in layOut to light the cross and in deleteSlot to confirm.
  SecondTap deleting;
};
