// Help that opens when a button is held, and trades that repeat while theirs is.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/economy/market.h"
#include "ui/sheet.h"

class CivView;

class HelpCards {
 public:
  explicit HelpCards(CivView& view) : view(view) {}

  // ---- while a frame registers its buttons
  void forget();  // those of the frame before
  void add(int buttonId, std::string_view title, std::string_view body);
  void infoRow(std::string_view title, std::string_view body);  // on the open page; opens the card

  // ---- of the touch
  void frame();    // opens the card that is due, and makes the trades that are
  void press();    // after the root view knows what it is on
  bool release();  // true when the press has traded already

  bool open() const { return !card.title.empty(); }
  bool close();  // false when none was open
  bool onUi(int id);
  void layOut(Sheet& sheet);

 private:
  struct Card {
    std::string title, body;
  };
  void show(const Card& which);
  void openHeld();
  bool tradeOnce();
  void repeatTrade();
  std::optional<Deal> dealOf(int id) const;  // of a button on the open page

  CivView& view;
  std::map<int, Card> cards;  // by button
  std::vector<Card> rows;
  Card card;

  int64_t pressedAt = 0, tradeAt = 0;
  int tradeId = -1;
  bool traded = false;
};
