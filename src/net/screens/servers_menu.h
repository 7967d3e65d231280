// The games that can be joined right now, wherever they are.
#pragma once

#include "net/screens/multiplayer_menu.h"

class ServersMenu : public OnlineMenu {
 public:
  explicit ServersMenu(OnlineScreens& online);

  std::string_view name() const override { return "servers"; }
  bool command(int id) override;

 protected:
  int rows() const override { return 7; }
  void fill(Column& column) override;

 private:
  int count() const { return int(online.serverRows.size()); }
  int onPage() const { return count() < 5 ? 4 : 3; }
};
