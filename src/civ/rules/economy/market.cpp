/*
 * Prices and carries out trades in goods for credits. Market::trade sends a deal to the docked
 * merchant if one is given, and otherwise through the home port to Civ::buy or Civ::sell, which
 * check, move the goods and then shift the price. A refused deal comes back with its reason,
 * worked out from the state after the attempt failed.
 */
#include "civ/rules/economy/market.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/tech_factors.h"
#include "store/text.h"

double Civ::sellPrice(int resource) const {
  // The doctrine adds to the share and doesn't multiply it: a share of 0.6 becomes 0.65, so a
  // price of 10 pays 6.5.
  const double free = Doctrine::is(*this, Doctrine::ECONOMY, Doctrine::FREE_MARKET) ? 0.05 : 0;
  return price[size_t(resource)] * (TechFactors::marketShare(*this) + free);
}

// However well the market pays, buying from it costs more.
double Civ::buyPrice(int resource) const {
  // The second term takes over once the selling share passes 1.2 / 1.1, about 1.09, and so a unit
  // bought and sold back at the same price loses money.
  return std::max(1.2 * price[size_t(resource)], 1.1 * sellPrice(resource));
}

// Every 10 units move the price by 1.5 %.

bool Civ::sell(int resource, double amount) {
  const auto r = size_t(resource);
  if (amount > res[r]) return false;
  res[r] -= amount;
  res[CREDITS] += sellPrice(resource) * amount;
  // The whole amount is paid at the price from before the sale; the drop meets the next one. 20
  // units leave 0.985² ≈ 0.97 of the price, and it stops at 0.3 of the base.
  price[r] = std::max(0.3 * BASE_PRICE[r], price[r] * std::pow(0.985, amount / 10));
  return true;
}

bool Civ::buy(int resource, double amount) {
  const auto r = size_t(resource);
  const double cost = buyPrice(resource) * amount;
  // Exotics fail here just as a lack of credits does, which is why Market::trade turns them away
  // first with a reason of their own.
  if (resource == EXOTICS || res[CREDITS] < cost) return false;
  res[CREDITS] -= cost;
  res[r] += amount;
  price[r] = std::min(4 * BASE_PRICE[r], price[r] * std::pow(1.015, amount / 10));
  return true;
}

// ---- the player's trades

static std::string nameOf(const Civ& civ, int resource) {
  return lower(Civ::resNames(civ.species)[size_t(resource)]);
}

bool Market::possible(const Civ& civ, const Trader* merchant, const Deal& deal) {
  const auto r = size_t(deal.resource);
  if (merchant && (deal.buys ? merchant->stock : merchant->room)[r] < deal.amount) return false;
  if (!deal.buys) return civ.res[r] >= deal.amount;
  const double price = merchant ? civ.traderBuyPrice(*merchant, deal.resource) : civ.buyPrice(deal.resource);
  return civ.res[Civ::CREDITS] >= deal.amount * price;
}

static Outcome tradeWith(Civ& civ, Trader& merchant, const Deal& deal) {
  const auto r = size_t(deal.resource);
  if (deal.buys ? civ.traderBuy(merchant, deal.resource, deal.amount)
                : civ.traderSell(merchant, deal.resource, deal.amount))
    return {Outcome::DONE};
  if (deal.buys)
    return refused(merchant.stock[r] < deal.amount ? "They don't have that much left" : "Not enough credits");
  return refused(deal.amount > civ.res[r] ? "Not enough " + nameOf(civ, deal.resource)
                                          : "They won't take that much more");
}

Outcome Market::trade(Civ& civ, Trader* merchant, const Deal& deal) {
  if (merchant) return tradeWith(civ, *merchant, deal);
  if (!civ.hasPort(civ.homeSys)) return refused("Trading needs a spaceport in your home system");
  const std::string name = nameOf(civ, deal.resource);
  if (deal.buys && deal.resource == Civ::EXOTICS) return refused("Only visiting merchants sell " + name);

  const double credits = civ.res[Civ::CREDITS], stock = civ.res[size_t(deal.resource)];
  // Asked before the trade, because the goods bought change the stocks that lacksRepairs compares
  // and could turn its answer round.
  const bool repairs = civ.lacksRepairs();
  if (!(deal.buys ? civ.buy(deal.resource, deal.amount) : civ.sell(deal.resource, deal.amount)))
    return refused(deal.buys ? "Not enough credits" : "Not enough " + name);
  // The advice comes while shortageSeen is 1, and for the good that is short; moving it to 2 keeps
  // the next purchase from repeating it.
  if (deal.buys && deal.resource == (repairs ? Civ::STRUCTURALS : Civ::FOOD) && civ.shortageSeen == 1) {
    civ.shortageSeen = 2;
    civ.tell(repairs ? "Structurals are on their way to your worlds. Mines are the lasting fix: tap a world "
                       "and upgrade its Mine"
                     : "Food is on its way to your worlds. Farms are the lasting fix: tap a world and "
                       "upgrade its Farm");
  }
  return {Outcome::DONE,
          fmt::format("{} {} {} · credits {} → {} · {} {} → {}", deal.buys ? "Bought" : "Sold",
                      Civ::fmt(deal.amount), name, Civ::fmt(credits), Civ::fmt(civ.res[Civ::CREDITS]), name,
                      Civ::fmt(stock), Civ::fmt(civ.res[size_t(deal.resource)]))};
}
