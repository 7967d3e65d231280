// The card of a sign-in under way: the code that the player enters on a phone or computer. It stands as long
// as the account's client waits for that.
#pragma once

#include "net/account/controller.h"
#include "sandbox/sim_view.h"
#include "ui/screen.h"

class LinkCard : public Screen {
 public:
  LinkCard(SimView& sim, ZebController& account) : Screen(sim), sim(sim), account(account) {}

  std::string_view name() const override { return "link"; }
  bool over() const override { return !account.snapshot()->link; }
  void layOut() override;
  bool back() override;
  bool act(Controls::Act act) override { return act == Controls::GAME_MENU && back(); }
  bool touch(const MotionEvent& event) override;

 private:
  void button(const RectF& r);

  SimView& sim;
  ZebController& account;
  RectF cancelRect;
};
