// The title's pages about playing together: Multiplayer, and Host a game behind it.
#pragma once

#include "net/screens/online_screens.h"
#include "sandbox/menus/title.h"

// The base of the online pages: it keeps the shared OnlineScreens, which has to outlive them,
// beside what a title page needs.
class OnlineMenu : public TitleMenu {
 public:
  explicit OnlineMenu(OnlineScreens& online) : TitleMenu(online.sim), online(online) {}
  // Goes straight to Screen::back(), past whatever TitleMenu does there.
  bool back() override { return Screen::back(); }

 protected:
  OnlineScreens& online;
};

class MultiplayerMenu : public OnlineMenu {
 public:
  using OnlineMenu::OnlineMenu;

  std::string_view name() const override { return "multiplayer"; }
  bool command(int id) override;

 protected:
  // Must equal the number of rows that fill() adds, where the one for the name depends on the same
  // test.
  int rows() const override { return online.accountName().empty() ? 7 : 6; }
  void fill(Column& column) override;

 private:
  void askRelay();
  void askName();
};

class HostMenu : public OnlineMenu {
 public:
  using OnlineMenu::OnlineMenu;

  std::string_view name() const override { return "host"; }
  bool command(int id) override;

 protected:
  int rows() const override { return 8; }
  void fill(Column& column) override;

 private:
  // Null when no slot can be hosted.
  const SaveSlot* saved() const;
  void askPassword();
  void askCapacity();
};
