#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"

double Civ::sellPrice(int resource) const {
  const double share = has(Tech::INTERPLANETARY_COMMERCE) ? 0.95 : 0.85;
  const double free = Doctrine::is(*this, Doctrine::ECONOMY, Doctrine::FREE_MARKET) ? 0.05 : 0;
  return price[size_t(resource)] * (std::min(1.2, share + mod(FX_MARKET_PRICE)) + free);
}

// Every 10 units move the price by 1.5 %.

bool Civ::sell(int resource, double amount) {
  const auto r = size_t(resource);
  if (amount > res[r]) return false;
  res[r] -= amount;
  res[CREDITS] += sellPrice(resource) * amount;
  price[r] = std::max(0.3 * BASE_PRICE[r], price[r] * std::pow(0.985, amount / 10));
  return true;
}

bool Civ::buy(int resource, double amount) {
  const auto r = size_t(resource);
  const double cost = buyPrice(resource) * amount;
  if (resource == EXOTICS || res[CREDITS] < cost) return false;
  res[CREDITS] -= cost;
  res[r] += amount;
  price[r] = std::min(4 * BASE_PRICE[r], price[r] * std::pow(1.015, amount / 10));
  return true;
}
