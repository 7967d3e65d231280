/*
 * Follows a visiting merchant from the offer card to the trading page, to a dismissal, and through
 * landing and departure. The trader's state in the rules decides what the view shows: the card's
 * button is there while a landed merchant offers, and is gone once trading begins or the offer is
 * declined. The ship in the scene is a separate object, looked up by its trader, and it may be
 * absent.
 */
#include "civ/view/pages/merchants.h"
#include "civ/view/commands.h"

#include <gtest/gtest.h>

#include "civ/view/hud_fixture.h"
#include "civ/view/pages/pages.h"
#include "civ/view/traffic/traffic.h"

namespace {

class MerchantsTest : public CivGameTest {
 protected:
  SimView& sim() { return run->view; }

  // A merchant with an offer, whose ship lies on the home world.
  Trader& dock() {
    civ().tutorialStep = -1;
    Trader t;
    t.ship = "Brass Heron";
    t.captain = "Captain Osk";
    t.seed = 77;
    t.at = civ().homeSys;
    t.dockWorld = civ().homeWorld;
    t.state = Traders::OFFERING;
    t.stayLeft = 75;
    t.bargain = Civ::FOOD;
    t.wanted = Civ::VOLATILES;
    t.stock.fill(100);
    t.room.fill(100);
    t.pitch = "Fresh food!";
    // The list takes a copy, so tests must work with the returned element and not with the local
    // one. The ships are set up after this, because they are made from the list.
    civ().traders = {t};
    view->traffic->merchants.systemLoaded();
    run->steps(2);
    return civ().traders.front();
  }
};

TEST_F(MerchantsTest, TheCardOpensThePageWhereGoodsChangeHands) {
  Trader& t = dock();
  ASSERT_TRUE(sim().uiById(Cmd::MERCHANT_TRADE));
  sim().command(Cmd::MERCHANT_TRADE);
  run->steps(1);
  EXPECT_EQ(t.state, Traders::TRADING);
  EXPECT_EQ(view->pages->open, Pages::MERCHANT);
  EXPECT_FALSE(sim().uiById(Cmd::MERCHANT_TRADE));

  civ().res[Civ::CREDITS] = 1000;
  const double food = civ().res[Civ::FOOD];
  // Ids leave ten buttons to each good, and button 2 buys ten units.
  const int buy10 = Cmd::MERCHANT_GOODS + 10 * Civ::FOOD + 2;
  ASSERT_TRUE(sim().uiById(buy10));
  sim().command(buy10);
  EXPECT_EQ(civ().res[Civ::FOOD], food + 10);
  EXPECT_EQ(t.stock[Civ::FOOD], 90);

  civ().res[Civ::CREDITS] = 0;
  // A refused purchase must leave the merchant's stock alone as well, so it stays at 90.
  sim().command(buy10);
  EXPECT_EQ(sim().toasts.back().text, "Not enough credits");
  EXPECT_EQ(t.stock[Civ::FOOD], 90);
}

TEST_F(MerchantsTest, ADeclinedMerchantLeavesWithinADay) {
  Trader& t = dock();
  sim().command(Cmd::MERCHANT_DISMISS);
  EXPECT_EQ(t.state, Traders::DISMISSED);
  // The stay was 75, so declining has to cut it short.
  EXPECT_LE(t.stayLeft, 1);
  run->steps(1);
  EXPECT_FALSE(sim().uiById(Cmd::MERCHANT_TRADE));
}

TEST_F(MerchantsTest, AShipFliesInAndLands) {
  Trader& t = dock();
  MerchantShips& ships = view->traffic->merchants;
  // The ship begins in flight here, unlike the one that lies on the world after docking.
  ASSERT_TRUE(ships.spawn(t, false));
  run->steps(1);
  EXPECT_FALSE(sim().uiById(Cmd::MERCHANT_TRADE));  // until it has landed
  sim().paused = false;
  // The limit of 3600 frames turns a ship that never lands into a failed check instead of an
  // endless loop. The lookup is repeated each time, as the ship may vanish.
  for (int i = 0; i < 3600 && ships.of(t) && ships.of(t)->state != MerchantShips::LANDED; ++i) ships.frame();
  ASSERT_TRUE(ships.of(t));
  EXPECT_EQ(ships.of(t)->state, MerchantShips::LANDED);

  ships.leave(t);
  for (int i = 0; i < 3600 && ships.of(t); ++i) ships.frame();
  EXPECT_FALSE(ships.of(t));
}

}  // namespace
