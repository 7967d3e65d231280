// The options, and the credits behind them.
#pragma once

#include "sandbox/menus/menu.h"

class OptionsPage : public Menu {
 public:
  explicit OptionsPage(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "options"; }
  void layOut() override;
  bool command(int id) override;
  void slide(int id, float share) override;  // a volume
  void slid(int id) override;

 private:
  SecondTap deletingAll;
};

class CreditsPage : public Menu {
 public:
  explicit CreditsPage(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "credits"; }
  void layOut() override;
};
