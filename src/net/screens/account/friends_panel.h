// The player's friends, beside the title or the running game: who is there, invitations to games, a search
// for others, and the account itself.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "civ/view/civ_view.h"
#include "net/account/controller.h"
#include "ui/command_ids.h"
#include "ui/screen.h"

class FriendsPanel : public Screen {
 public:
  FriendsPanel(CivView& view, ZebController& account)
      : Screen(view.sim), view(view), sim(view.sim), account(account) {}

  std::string_view name() const override { return "friends"; }
  float toastTop() const override;  // in a running game where it has them
  void layOut() override;
  bool command(int id) override;
  bool back() override;
  bool leads(int id) const override;
  bool touch(const MotionEvent& event) override;  // outside, it closes the panel

 private:
  enum Shown { FRIENDS, INVITATIONS, SEARCH };
  // One line of the list. Its action is a button; an idle one can't be pressed.
  struct Row {
    std::string name, note, action;
    bool idle = false;
  };
  struct Lines;

  void layOutAccount(Lines& lines);
  void layOutList(Lines& lines);
  void layOutRow(const RectF& place, size_t index);
  void layOutDiscord(Lines& lines);
  void button(int id, std::string_view label, const RectF& place, bool idle = false);
  void caption(std::string_view text, const RectF& place, std::string_view note = {},
               int kind = Kind::POPOVER);
  void drawThumb();

  void show(Shown what);
  size_t rows() const;
  Row row(size_t index) const;
  std::string relation(const SocialFriend& found) const;
  void act(size_t index);
  void askWhom();
  void openWebPage();

  CivView& view;
  SimView& sim;
  ZebController& account;
  std::shared_ptr<const ZebSocial::Snapshot> now;  // as laid out
  std::string invitation;                          // to the game being played; empty when there is none
  Shown shown = FRIENDS;
  RectF panel;
  bool thumbHeld = false;
};
