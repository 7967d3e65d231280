// Takes the address of a relay or of a private server, which is tried before it is kept.
#pragma once

#include "net/screens/multiplayer_menu.h"

class AddressPage : public OnlineMenu {
 public:
  using OnlineMenu::OnlineMenu;
  static void open(OnlineScreens& online, bool relay);

  std::string_view name() const override { return "address"; }
  bool command(int id) override;

 protected:
  int rows() const override { return 5; }
  void fill(Column& column) override;
};
