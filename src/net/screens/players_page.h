// Who shares the game, and the code that lets others in.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "sandbox/menus/pause_menu.h"

class PlayersPage : public PausePanel {
 public:
  explicit PlayersPage(SimView& sim);

  std::string_view name() const override { return "players"; }
  bool over() const override { return PausePanel::over() || !sim.session->live(); }
  float toastTop() const override;
  void layOut() override;
  bool command(int id) override;

 private:
  void layOutCode();
  void layOutName(const std::vector<Session::Player>& roster);
  void layOutButtons(int pages);
  std::string code() const;

  std::vector<int> seats;  // on this page, from the top down
  int page = 0;
  bool codeShown = false;  // others may see the screen
};
