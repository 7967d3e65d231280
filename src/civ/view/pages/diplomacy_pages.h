// The diplomacy page: the civilizations that the player has met, what can be agreed or fought out with each,
// likewise the other players of a versus game, and the player's own war fleet.
#pragma once

#include <string>
#include <string_view>

#include "civ/rules/civ.h"
#include "sandbox/session.h"
#include "ui/second_tap.h"

class CivView;

class DiplomacyPages {
 public:
  explicit DiplomacyPages(CivView& view);

  void open(int rival);     // -1: the list of all
  bool ends(int id) const;  // whether this button would end what stands with another player
  static std::string agreements(const Civ& civ, const Rival& rival);

  // Deals by the place of their button.
  enum Deal : int {
    TRADE,
    COHABITATION,
    LEASE,
    WELCOME,
    EMIGRATE,
    CHARTS,
    INSTITUTE,
    GIFT,
    ACCEPT,
    DECLINE,
    PEACE,
    DECLARE,  // and the cause
    RECON = 17,
    PASSAGE,
    TRANSIT_PASS,
    DEALS,
  };

 private:
  struct Offer {
    std::string_view title;
    std::string body;
    std::string why = {};  // not, or empty
    std::string_view button = {};
    bool done = false;
    bool always = false;  // can be pressed in spite of the reason
  };

  void draw();
  bool onUi(int id);
  void list();
  void detail(const Rival& rival);
  void attitude(const Rival& rival);
  void proposal(const Rival& rival);
  void deal(int id, const Offer& offer);
  void deal(Deal which, const Offer& offer);

  void agreementRows(const Rival& rival);
  void gateRows(const Rival& rival);
  void peopleRows(const Rival& rival);
  void projectRows(const Rival& rival);
  void causeRows(const Rival& rival);
  void warRows(const Rival& rival);
  void reconRow(const Rival& rival);
  void warRoom();

  void players();  // of a versus game
  void player(const Session::Player& player);
  static constexpr int SEATS = 300, PLAYER_DEALS = 5 * SEATS;
  void dealWithPlayer(int deal);

  void act(Rival& rival, int deal);
  void declare(Rival& rival, int cause);
  void buildWarship();

  CivView& view;
  int shown = -1;  // rival
  SecondTap declaring{8000};
};
