// The title: the logo beside a turning galaxy, and buttons. Its second page leads to the games of one player.
#pragma once

#include "sandbox/menus/menu.h"

class TitleMenu : public Menu {
 public:
  explicit TitleMenu(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "title"; }
  void layOut() override;
  bool command(int id) override;
  bool back() override { return false; }  // nothing lies behind it

 protected:
  struct Column;
  virtual int rows() const { return 2; }
  virtual void fill(Column& column);

 private:
  void drawLogo(float firstRow);

  SecondTap quitting;
};

class SingleplayerMenu : public TitleMenu {
 public:
  using TitleMenu::TitleMenu;

  std::string_view name() const override { return "singleplayer"; }
  bool back() override { return Screen::back(); }

 protected:
  int rows() const override;
  void fill(Column& column) override;
};
