// The relay servers that are asked for public games: those of the public directory, and the player's own.
#pragma once

#include "net/screens/multiplayer_menu.h"

class RelaysMenu : public OnlineMenu {
 public:
  explicit RelaysMenu(OnlineScreens& online);

  std::string_view name() const override { return "relays"; }
  bool command(int id) override;

 protected:
  int rows() const override { return 8; }
  void fill(Column& column) override;

 private:
  int page = 0;
};
