// The merchants as the player meets them: the card of a docked one, the page to trade on, and their ships.
#pragma once

#include <cstdint>

#include "civ/rules/rivals/traders.h"
#include "civ/view/traffic/merchant_ships.h"
#include "gfx/canvas.h"

class CivView;

class Merchants : private Traders::Stage {
 public:
  explicit Merchants(CivView& view);

  void tick(double days) { traders.tick(civ(), days); }
  bool onUi(int id);
  Trader* partner() const;  // whose page was opened last, while docked

 private:
  bool hasShip(const Trader& trader) const override { return ships.of(trader); }
  bool docked(const Trader& trader) override;
  void departed(const Trader& trader, bool traded) override;

  Civ& civ() const;
  Trader* offering() const;
  bool drawCard(Canvas& canvas, float width);
  void drawPage();
  void drawGoods(const Trader& trader, int resource);

  CivView& view;
  Traders traders{*this};
  int64_t partnerSeed = 0;

 public:
  MerchantShips ships;
};
