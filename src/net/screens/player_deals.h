// What a player can agree on or fight out with another one of a versus game, from the list of all.
#pragma once

#include <optional>
#include <string_view>

#include "sandbox/menus/pause_menu.h"

class PlayerDeals : public PausePanel {
 public:
  PlayerDeals(SimView& sim, int seat) : PausePanel(sim), seat(seat) {}

  std::string_view name() const override { return "player deals"; }
  bool over() const override { return PausePanel::over() || !player(); }  // also once the other one has left
  void layOut() override;
  bool command(int id) override;

 private:
  std::optional<Session::Player> player() const;

  const int seat;
};
