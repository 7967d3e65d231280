// Rivals as the player's own books tell of them, and merchants' prices.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"

// Finds cargo of this kind that was loaded somewhere other than the present stop. The two cargo
// lists run in parallel: the same index means the same lot.
int Trader::carried(int res) const {
  for (int i = 0; i < int(cargoRes.size()); ++i)
    if (cargoRes[size_t(i)] == res && cargoOrigin[size_t(i)] != at) return i;
  return -1;
}

const Rival* Civ::rival(int id) const {
  for (const Rival& r : rivals)
    if (r.id == id) return &r;
  return nullptr;
}

// Reuses the const search. Dropping const is sound, since this overload is only called on a Civ
// that isn't const.
Rival* Civ::rival(int id) { return const_cast<Rival*>(std::as_const(*this).rival(id)); }

const RCol* Civ::rivalAt(int sys, std::string_view world) const {
  for (const RCol& c : rivalColonies)
    if (c.sys == sys && c.world == world) return &c;
  return nullptr;
}

bool Civ::rivalIn(int sys) const {
  return std::any_of(rivalColonies.begin(), rivalColonies.end(),
                     [sys](const RCol& c) { return c.sys == sys; });
}

double Civ::rivalPop(int id) const {
  double sum = 0;
  for (const RCol& c : rivalColonies)
    if (c.rival == id) sum += c.pop;
  return sum;
}

int Civ::rivalWorlds(int id) const {
  return int(std::count_if(rivalColonies.begin(), rivalColonies.end(),
                           [id](const RCol& c) { return c.rival == id; }));
}

// A cohabitation treaty opens all of that rival's worlds, a lease only the one it names.
bool Civ::mayShare(const RCol& colony) const {
  const Rival* r = rival(colony.rival);
  return r && (r->cohabit || (r->leaseSys == colony.sys && r->leaseWorld == colony.world));
}

// Grows with the square root of the two populations multiplied: 400 and 100 give 200 × 0.0012 =
// 0.24, or 0.312 with open arms. Negative populations count as 0, so the root stays defined.
double Civ::tradeIncome(const Rival& r) const {
  const double peoples = std::max(0.0, totalPop()) * std::max(0.0, rivalPop(r.id));
  const bool openArms = Doctrine::is(*this, Doctrine::FOREIGN_POLICY, Doctrine::OPEN_ARMS);
  return std::sqrt(peoples) * 0.0012 * (openArms ? 1.3 : 1);
}

double Civ::incomeFrom(const Rival& r) const {
  if (r.eliminated) return 0;
  // A freeze stops the trade but not the rent. Rent is a monthly sum: 60 adds 2 a day.
  return (r.trade && r.tradeFreeze <= 0 ? tradeIncome(r) : 0) + (r.rentSys >= 0 ? r.rentIncome / 30 : 0);
}

// ---- merchants. Exotics always follow the market.

double Civ::traderBuyPrice(const Trader& t, int resource) const {
  const double base = BASE_PRICE[size_t(resource)];
  if (resource == EXOTICS) return buyPrice(EXOTICS);
  // The wanted good is tested first, so it stays dear even if the merchant carries it. At a base
  // of 10 it costs 26, and an ordinary good 11.5, or 6.5 when carried.
  if (resource == t.wanted) return base * 2.6;
  if (resource == t.bargain) return base * 0.4;
  return base * (t.carries(resource) ? 0.65 : 1.15);
}

double Civ::traderSellPrice(const Trader& t, int resource) const {
  const double base = BASE_PRICE[size_t(resource)];
  if (resource == EXOTICS) return sellPrice(EXOTICS);
  if (resource == t.wanted) return base * 2.4;
  return base * (resource == t.bargain || t.carries(resource) ? 0.55 : 0.85);
}

bool Civ::traderBuy(Trader& t, int resource, double amount) {
  const auto r = size_t(resource);
  // Trims the order to whole units in stock: 10 asked of 7.8 become 7. If the credits don't cover
  // that, nothing changes hands.
  amount = std::min(amount, std::floor(t.stock[r]));
  const double cost = amount * traderBuyPrice(t, resource);
  if (amount <= 0 || res[CREDITS] < cost) return false;
  res[CREDITS] -= cost;
  res[r] += amount;
  t.stock[r] -= amount;
  // Every unit bought makes room for the merchant to take half a unit back.
  t.room[r] += amount * 0.5;
  return true;
}

bool Civ::traderSell(Trader& t, int resource, double amount) {
  const auto r = size_t(resource);
  amount = std::min(amount, std::floor(t.room[r]));
  // The amount is trimmed to the merchant's room, but not to the player's stock: with too little,
  // the sale fails whole.
  if (amount <= 0 || res[r] < amount) return false;
  res[r] -= amount;
  res[CREDITS] += amount * traderSellPrice(t, resource);
  t.room[r] -= amount;
  return true;
}
