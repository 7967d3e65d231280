// The merchants as the player meets them: the card of a docked one and the page to trade on.
#pragma once

#include <cstdint>

#include "civ/rules/rivals/traders.h"
#include "ui/sheet.h"

class CivView;
class MerchantShips;

class Merchants : private Traders::Stage {
 public:
  explicit Merchants(CivView& view);

  void tick(double days) { traders.tick(civ(), days); }
  bool onUi(int id);
  Trader* partner() const;  // whose page was opened last, while docked

 private:
  bool hasShip(const Trader& trader) const override;
  bool docked(const Trader& trader) override;
  void departed(const Trader& trader, bool traded) override;

  Civ& civ() const;
  MerchantShips& ships() const;
  Trader* offering() const;
  bool drawCard(Sheet& sheet);
  void drawPage();
  void drawGoods(const Trader& trader, int resource);

  CivView& view;
  Traders traders{*this};
  int64_t partnerSeed = 0;
};
