// A new player of a versus game founds a civilization: of which species, and near whom.
#pragma once

#include <string>

#include "net/screens/online_screens.h"
#include "sandbox/menus/menu.h"

class VsSetup : public Menu {
 public:
  VsSetup(OnlineScreens& online, std::string galaxy);

  std::string_view name() const override { return "versus"; }
  bool over() const override { return Menu::over() || sim.session != asking; }
  float toastTop() const override { return float(kit.height); }  // none
  void layOut() override;
  bool command(int id) override;
  bool back() override;  // leaves the game

 private:
  void choice(int id, std::string_view label, std::string_view sub, bool lit, const RectF& r, float f);
  void askFriend();
  void start();

  OnlineScreens& online;
  const SessionPtr asking;
  const std::string galaxy;
  std::string nearFriend;  // empty: anywhere
  bool misspelt = false;   // what was typed for it is no username
};
