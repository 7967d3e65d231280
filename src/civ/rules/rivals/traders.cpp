/*
 * Moves a few merchant ships from star to star and now and then lets one dock at a colony of the
 * player. A tick first trims or fills the list; then a ship under way, marked by at below 0,
 * counts down to arrive, and a waiting one counts down to depart, which asks nextStop where to go.
 * On arrival the cargo history shifts, and if a visit is due, prepareOffer sets goods, amounts and
 * pitch. Journeys and offers draw from civ.dice.merchants, so an added or reordered draw changes
 * what follows.
 */
#include "civ/rules/rivals/traders.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "civ/rules/rivals/chokes.h"

namespace {

// populate steps through these by 5 for each trader. As 5 and 14 share no factor, up to four ships
// get different names; keep that in mind when changing the size.
constexpr std::array<std::string_view, 14> SHIP_NAMES{
    "Wandering Ledger", "Kestrel's Due", "Salt of Varo", "Ninth Bargain", "Quiet Margin",
    "Old Meridian",     "Lantern Fair",  "Brass Heron",  "Cold Comfort",  "Patient Coin",
    "Driftwood Saint",  "Velvet Tariff", "Long Haggle",  "Mercy of Tolls"};
// Stepped through by 7, which shares no factor with 12, for the same reason.
constexpr std::array<std::string_view, 12> CAPTAINS{
    "Captain Osk",       "Matron Ilvy",     "Factor Dree",      "Captain Haro Venn",
    "Quartermaster Sul", "Old Mother Pell", "Captain Ise Taro", "Broker Quill",
    "Captain Marrow",    "Navigator Fen",   "Purser Agathe",    "Captain Bel Ruun"};

// prepareOffer draws an index below 3 into this list when it has nothing better to choose from.
constexpr std::array<int, 3> GOODS{Civ::FOOD, Civ::STRUCTURALS, Civ::VOLATILES};
constexpr int FAR = 1 << 20;  // jumps, where no lane leads
// All in days except TOLL, which is in credits.
constexpr double FIRST_DOCK_DAY = 25, DOCK_GAP = 100, LONELY = 300, DOCK_STAY = 75, TOLL = 8;

// What a system exports, by the weight of its planets. One BIO world and one giant give food 3
// against volatiles 1.5, so food.
int cargoOf(const Galaxy::StarSys& sys) {
  double food = 0, volatiles = 0, structurals = 0;
  for (const Galaxy::Planet& p : sys.planets) {
    if (Civ::habitable(p.type))
      food += p.type == World::BIO ? 3 : 2;
    else if (World::isGiant(p.type))
      volatiles += 1.5;
    else
      structurals += 1.4;
    // Moons add to structurals whatever kind of planet they circle.
    structurals += 0.4 * double(p.moons.size());
  }
  // Food wins ties, then volatiles. A system without planets scores zero throughout and ends up
  // with volatiles.
  if (food > 0 && food >= volatiles && food >= structurals) return Civ::FOOD;
  return volatiles >= structurals ? Civ::VOLATILES : Civ::STRUCTURALS;
}

// Overwrites slot 0, so arrive must shift the older entries first.
void load(const Galaxy::StarSys& sys, Trader& t) {
  t.cargoOrigin[0] = sys.index;
  t.cargoRes[0] = cargoOf(sys);
  t.cargoName[0] = sys.name;
}

// Jumps from each system to the closest settled one of the player.
std::vector<int> distancesToOwned(const Civ& civ) {
  std::vector<int> distance(civ.galaxy->systems.size(), FAR), queue;
  for (const Colony& c : civ.colonies) {
    // A distance of 0 means that another colony in the same system has already been queued.
    if (!c.active || !civ.inGalaxy(c.sys) || !distance[size_t(c.sys)]) continue;
    distance[size_t(c.sys)] = 0;
    queue.push_back(c.sys);
  }
  // A breadth-first search from all those systems at once. The queue grows inside the loop, hence
  // the index rather than iterators.
  for (size_t i = 0; i < queue.size(); ++i) {
    const int next = distance[size_t(queue[i])] + 1;
    for (const int n : civ.galaxy->neighbours(queue[i])) {
      if (distance[size_t(n)] <= next) continue;
      distance[size_t(n)] = next;
      queue.push_back(n);
    }
  }
  return distance;
}

// The colony a merchant lands on, or null. It must be habitable or have a spaceport; BIO worlds
// come first, and population decides between worlds of the same type.
const Colony* landingColony(const Civ& civ, int sys) {
  const Colony* best = nullptr;
  for (const Colony& c : civ.colonies) {
    if (c.sys != sys || !c.active || !(Civ::habitable(c.type) || c.spaceport)) continue;
    if (!best || (c.type == World::BIO && best->type != World::BIO) ||
        (c.type == best->type && c.pop > best->pop))
      best = &c;
  }
  return best;
}

double rounded(double x) { return std::floor(x + 0.5); }

}  // namespace

// ---- who there is

void Traders::populate(Civ& civ) {
  const Galaxy& galaxy = *civ.galaxy;
  const int systems = int(galaxy.systems.size());
  if (systems < 3) return;
  // One trader for 35 systems, from one to four: 100 systems have 2.
  const size_t count = size_t(std::clamp(systems / 35, 1, 4));
  std::vector<Trader>& all = civ.traders;
  // Surplus traders go from the back, but one with an open offer or a visible ship stays until a
  // later tick finds it free.
  for (size_t i = all.size(); i-- > 0 && all.size() > count;)
    if (!open(all[i]) && !stage.hasShip(all[i])) all.erase(all.begin() + std::ptrdiff_t(i));
  // New traders are made only for an empty list; a shorter one isn't topped up.
  if (!all.empty()) return;

  // Seeded from the galaxy, so the same galaxy starts with the same merchants. The unsigned
  // product may wrap without undefined behaviour.
  civ.dice.merchants.setSeed(int64_t(uint64_t(galaxy.seed) * 31 + 7));
  const auto pick = [](const auto& names, int64_t seed, size_t step) {
    const int64_t size = int64_t(names.size());
    // The remainder of a negative seed is negative, hence abs: -17 over 14 names gives -3, so
    // index 3, and with step 5 index 8.
    return std::string(names[(size_t(std::abs(seed % size)) + step) % names.size()]);
  };
  for (size_t k = 0; k < count; ++k) {
    Trader t;
    t.seed = civ.dice.merchants.nextLong();
    t.ship = pick(SHIP_NAMES, galaxy.seed, 5 * k);
    t.captain = pick(CAPTAINS, galaxy.seed / 3, 7 * k);
    t.at = startStar(civ);
    // Spreads the first departures over 20 days.
    t.stayLeft = civ.dice.merchants.nextDouble() * 20;
    load(galaxy.systems[size_t(t.at)], t);
    all.push_back(t);
  }
}

// A random star that lanes connect to home, but not home itself. If there is none, it is home, or
// system 0 when home isn't in the galaxy.
int Traders::startStar(Civ& civ) {
  const Galaxy& galaxy = *civ.galaxy;
  std::vector<int> reached{civ.inGalaxy(civ.homeSys) ? civ.homeSys : 0};
  // Bytes rather than bool, since std::exchange needs a real reference to an element.
  std::vector<uint8_t> seen(galaxy.systems.size());
  seen[size_t(reached[0])] = 1;
  for (size_t i = 0; i < reached.size(); ++i)
    for (const int n : galaxy.neighbours(reached[i]))
      if (!std::exchange(seen[size_t(n)], 1)) reached.push_back(n);
  std::erase_if(reached, [&](int s) { return s == civ.homeSys || galaxy.neighbours(s).empty(); });
  if (reached.empty()) return civ.inGalaxy(civ.homeSys) ? civ.homeSys : 0;
  // Sorted so that the draw doesn't depend on the order in which the search found the stars.
  std::ranges::sort(reached);
  return reached[size_t(civ.dice.merchants.nextInt(int32_t(reached.size())))];
}

// ---- their way

void Traders::tick(Civ& civ, double days) {
  if (!civ.galaxy) return;
  populate(civ);
  std::vector<int> toOwned;  // only when one departs
  for (Trader& t : civ.traders) {
    if (t.at < 0) {
      if ((t.travelLeft -= days) <= 0) arrive(civ, t);
      continue;
    }
    // A trader whose star is gone or has lost its lanes would be stuck, so it starts elsewhere.
    // During an open offer it may stay on a star without lanes.
    if (!civ.inGalaxy(t.at) || (civ.galaxy->neighbours(t.at).empty() && !open(t))) {
      t.at = startStar(civ);
      t.stayLeft = std::min(t.stayLeft, 10.0);
    }
    if ((t.stayLeft -= days) > 0) continue;
    // Worked out at the first departure of this tick and shared by the later ones.
    if (toOwned.empty()) toOwned = distancesToOwned(civ);
    depart(civ, t, toOwned);
  }
}

void Traders::depart(Civ& civ, Trader& t, const std::vector<int>& toOwned) {
  // Kept because the state is reset before the stage hears whether the player lost an open offer.
  const bool wasOpen = open(t);
  if (wasOpen) civ.tell("The " + t.ship + " has finished its business and is leaving");
  // nextStop reads the present star, so it must run before at is cleared.
  t.to = nextStop(civ, t, toOwned);
  t.from = t.at;
  t.at = -1;
  // 12 to 28 days.
  t.travelDays = t.travelLeft = civ.dice.merchants.nextDouble() * 16 + 12;
  t.state = TRAVELLING;
  stage.departed(t, wasOpen);
}

int Traders::nextStop(Civ& civ, const Trader& t, const std::vector<int>& toOwned) {
  const auto stars = civ.galaxy->neighbours(t.at);
  if (stars.empty()) return t.at;
  const bool lonely = civ.day > LONELY && civ.day - civ.lastMerchantDay > LONELY;
  // Usually an 8% chance to head for the player; after 300 days without a visit it is certain, as
  // the draw is below 1.
  if (civ.dice.merchants.nextDouble() < (lonely ? 1 : 0.08)) {
    const int best = *std::ranges::min_element(stars, {}, [&](int s) { return toOwned[size_t(s)]; });
    // Must be strictly nearer, so a trader already among the player's worlds falls through to the
    // weighted choice.
    if (toOwned[size_t(best)] < toOwned[size_t(t.at)] && Chokes::yours(civ, best) != Chokes::CLOSED)
      return best;
  }

  std::vector<double> weights;
  double sum = 0;
  for (const int s : stars) {
    // Indexed by what Chokes::yours returns, so the order must match its values. A weight of 0.6
    // for a star with a colony that the trader just came from becomes 0.6 * 2 * 0.25 = 0.3.
    static constexpr std::array<double, 3> BY_POLICY{1, 0.6, 0};
    double weight = BY_POLICY[size_t(Chokes::yours(civ, s))];
    if (civ.ownsColonyIn(s)) weight *= 2;
    if (s == t.from) weight *= 0.25;
    weights.push_back(weight);
    sum += weight;
  }
  // With every way barred it sets out and comes back to the same star.
  if (sum <= 0) return t.at;
  // Weights 1, 2 and 0.25 sum to 3.25; a draw of 0.5 gives 1.625, which the second star uses up.
  // The last star catches rounding leftovers.
  double x = civ.dice.merchants.nextDouble() * sum;
  for (size_t i = 0; i < stars.size(); ++i)
    if ((x -= weights[i]) <= 0) return stars[i];
  return stars.back();
}

void Traders::arrive(Civ& civ, Trader& t) {
  t.at = civ.inGalaxy(t.to) ? t.to : startStar(civ);
  // From the back, so that no entry is overwritten before it has moved on.
  for (size_t i = 2; i > 0; --i) {
    t.cargoOrigin[i] = t.cargoOrigin[i - 1];
    t.cargoRes[i] = t.cargoRes[i - 1];
    t.cargoName[i] = t.cargoName[i - 1];
  }
  load(civ.galaxy->systems[size_t(t.at)], t);
  t.stayLeft = civ.dice.merchants.nextDouble() * 8 + 6;
  t.state = TRAVELLING;
  // Paid on arrival, whether or not the ship goes on to dock.
  if (Chokes::yours(civ, t.at) == Chokes::TOLL) civ.res[Civ::CREDITS] += TOLL;

  const Colony* colony = landingColony(civ, t.at);
  // Docking waits for the first 25 days, the end of the tutorial and 100 days since the last
  // visit, and one open offer bars others.
  if (!colony || civ.day < FIRST_DOCK_DAY || civ.tutorialStep >= 0 ||
      civ.day - civ.lastMerchantDay < DOCK_GAP || std::ranges::any_of(civ.traders, open))
    return;
  civ.lastMerchantDay = civ.day;
  // Sets the world and the state, which the stage and the message below need.
  prepareOffer(civ, t, *colony);
  t.stayLeft = DOCK_STAY;
  // The stage may announce the touchdown itself; telling here as well would report it twice.
  if (!stage.docked(t))
    civ.tell("Merchant vessel " + t.ship + " has landed on " + t.dockWorld + " (" + civ.systemName(t.at) +
             ") and wants to trade");
}

// ---- what they offer

void Traders::prepareOffer(Civ& civ, Trader& t, const Colony& colony) {
  t.dockWorld = colony.world;
  t.state = OFFERING;
  std::vector<int> carried, others;
  for (const int r : GOODS) (t.carries(r) ? carried : others).push_back(r);
  const auto draw = [&civ](const std::vector<int>& from) {
    return from.empty() ? GOODS[size_t(civ.dice.merchants.nextInt(3))]
                        : from[size_t(civ.dice.merchants.nextInt(int32_t(from.size())))];
  };
  // The bargain comes from goods on board, the wanted good from the rest. If it carries all three,
  // the second draw takes any good and repeats until the two differ.
  t.bargain = draw(carried);
  while ((t.wanted = draw(others)) == t.bargain) std::erase(others, t.bargain);

  // A population of 2600 gives scale 2 and bulk 5: the bargain has stock 1000 and room 200, the
  // wanted good stock 150 and room 1500.
  const double scale = std::max(1.0, std::sqrt(civ.totalPop() / 650)), bulk = 2.5 * scale;
  t.stock = t.room = {};
  for (const int r : GOODS) {
    const bool wanted = r == t.wanted, bargain = r == t.bargain, brought = t.carries(r);
    t.stock[size_t(r)] = rounded(bulk * (wanted ? 30 : bargain ? 200 : brought ? 250 : 100));
    t.room[size_t(r)] = rounded(bulk * (wanted ? 300 : bargain || brought ? 40 : 120));
  }
  t.stock[Civ::EXOTICS] = rounded(scale * (40 + civ.dice.merchants.nextInt(41)));
  // Unlike the stock, this doesn't grow with the population.
  t.room[Civ::EXOTICS] = 60;
  // Last, because the text names the bargain, the wanted good and the world.
  t.pitch = pitch(civ, t);
}

// Only an unanswered offer gets a parting remark. DISMISSED no longer counts as open, so the later
// departure isn't announced and another merchant may dock.
Outcome Traders::dismiss(Trader& t) {
  const bool declined = t.state == OFFERING;
  t.state = DISMISSED;
  t.stayLeft = std::min(t.stayLeft, 1.0);
  return {Outcome::DONE, declined ? t.captain + " shrugs. \"Your loss. The lanes are long.\"" : ""};
}
