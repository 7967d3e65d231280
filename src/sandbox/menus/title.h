// The title: the logo beside a turning galaxy, and buttons. Its second page leads to the games of one player.
#pragma once

#include <string_view>
#include <utility>

#include "sandbox/menus/menu.h"
#include "ui/second_tap.h"

class TitleMenu : public Menu {
 public:
  explicit TitleMenu(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "title"; }
  void layOut() override;
  bool command(int id) override;
  bool back() override { return false; }  // nothing lies behind it
  bool leads(int id) const override;

 protected:
  // Equal rows, from the top down.
  class Column {
   public:
    struct Half {
      int id;
      std::string_view label, sub;
      Icon::Id icon;
    };
    Column(SimView& sim, int rows);
    Btn& add(int id, std::string_view label, std::string_view sub, Icon::Id icon, bool lit = false);
    std::pair<Btn&, Btn&> pair(const Half& a, const Half& b);  // share a row

    SimView& sim;
    float left, right, top, row, gap;

   private:
    Btn& place(int id, std::string_view label, std::string_view sub, Icon::Id icon, bool lit, float from,
               float to);
  };
  virtual int rows() const;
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
