// The strength of fleets and worlds, and what others make of a war.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/war.h"

namespace War {

const std::array<std::string_view, 5> ST_NAME{"embargo you", "condemn you", "stay neutral", "support you",
                                              "send aid and ships"};

// ---- building

std::string fleetBlock(const Civ& civ) {
  // An empty text means nothing stands in the way. The technology is checked before the doctrine,
  // so a pacifist without Warships hears about the research first.
  if (!civ.has(Tech::WARSHIPS)) return "Research Warships first (Stations branch)";
  return Doctrine::is(civ, Doctrine::MILITARY, Doctrine::PACIFISM)
             ? "Your doctrine of Pacifism forbids warships"
             : "";
}

CivRules::Cost cost(const Civ& civ, const Design& d) {
  CivRules::Cost cost = Design::cost(d.kind, d.weapon);
  const double factor = Doctrine::is(civ, Doctrine::MILITARY, Doctrine::MILITARISM) ? 0.7 : 1;
  for (double& c : cost) c = Civ::halfUp(c * factor);
  return cost;
}

// Gives the first reason against building, or an empty text. The null check has to come before the
// design's parts are read, and buildShip pays only after all of this has passed.
std::string buildBlock(Civ& civ, const Design* d) {
  if (std::string why = fleetBlock(civ); !why.empty()) return why;
  if (!d || d->kind != Design::WARSHIP) return "Pick a warship design";
  if (std::string why = Design::partsBlock(civ, d->kind, d->hull, d->weapon, d->drive); !why.empty())
    return why;
  if (!civ.afford(cost(civ, *d))) return civ.missing(cost(civ, *d));
  const CivRules::Mats mats = Design::mats(civ, d->kind, d->hull, d->weapon);
  // A design that needs no materials skips the stock check; otherwise the home system must hold
  // them all.
  return mats == CivRules::Mats{} || civ.affordMats(civ.homeSys, mats) ? "" : civ.needMats(civ.homeSys, mats);
}

// A new ship joins the fleet's mean; what battle left of a ship is given up.
std::string buildShip(Civ& civ, const Design* design) {
  if (std::string why = buildBlock(civ, design); !why.empty()) return why;
  civ.pay(cost(civ, *design));
  civ.payMats(civ.homeSys, Design::mats(civ, design->kind, design->hull, design->weapon));
  // Whole ships are counted before the fleet changes. With 3.6 ships of mean power 1 and a new one
  // of power 2, the mean becomes (3 × 1 + 2) / 4 = 1.25 and the fleet 4.
  const int before = ships(civ);
  civ.fleetPower = (before * civ.fleetPower + design->power()) / (before + 1);
  civ.warFleet = before + 1;
  return {};
}

std::string scrapShip(Civ& civ) {
  if (civ.warFleet < 1) return "No warships to scrap";
  // The mean power stays as it was, since single ships aren't remembered.
  civ.warFleet -= 1;
  civ.res[Civ::STRUCTURALS] += 60;
  return {};
}

int ships(const Civ& civ) { return int(std::floor(std::max(0.0, civ.warFleet) + 1e-6)); }

double shipUpkeep(const Civ& civ) {
  return Doctrine::is(civ, Doctrine::MILITARY, Doctrine::DETERRENCE) ? 1.5 * 0.7 : 1.5;
}

// ---- strength

double yourMul(const Civ& civ) { return 1 + 0.25 * civ.age(); }
// Tech level 3 gives 1.5; levels below 1 are held at 1.
double theirMul(const Rival& r) { return 1 + 0.25 * std::max(0.0, r.techLevel - 1); }

// Both lentShips and yourStrength ask this, so the ships counted are the ships that fight. A
// lender that is itself at war lends nothing.
static bool lends(const Rival& r) { return r.lentShips > 0 && r.stance == AID && !r.eliminated && !r.atWar; }

double lentShips(const Civ& civ) {
  double ships = 0;
  for (const Rival& r : civ.rivals)
    if (lends(r)) ships += r.lentShips;
  return ships;
}

// The player's ships count with their parts, the player's age and doctrine. Lent ships fight at
// their owner's tech level and gain nothing from either.
double yourStrength(const Civ& civ) {
  double strength = civ.warFleet * civ.fleetPower * yourMul(civ) * Doctrine::fleet(civ);
  for (const Rival& r : civ.rivals)
    if (lends(r)) strength += r.lentShips * theirMul(r);
  return strength;
}

double theirStrength(const Rival& r) { return r.warStrength * theirMul(r); }
double theirLevy(const Civ& civ, const Rival& r) { return civ.rivalPop(r.id) / 400 + 2; }
double theirPotential(const Civ& civ, const Rival& r) { return theirLevy(civ, r) * theirMul(r); }

int platformsOver(const Civ& civ, int sys, std::string_view world) {
  return int(std::ranges::count_if(civ.craft, [&](const Civ::CraftPtr& c) {
    return c->kind == Civ::DEFENCE_PLATFORM && c->placed && c->sys == sys && c->world == world;
  }));
}

double yourWorldDef(const Civ& civ, const Colony& colony) {
  const double platforms = platformsOver(civ, colony.sys, colony.world);
  // Doctrine strengthens only the platforms, age the whole sum. Two platforms and 1,200 people,
  // with a doctrine factor of 1, make 6 + 2 = 8, and at age 1 that is 10.
  return (3 * platforms * Doctrine::platform(civ) + colony.pop / 600) * yourMul(civ);
}

double theirWorldDef(const Rival& r, const RCol& colony) {
  // The added 1 gives even an empty world some defence. A fortress helps every world of the
  // rival's in the capital's system, not just the capital.
  return (colony.pop / 600 + 1) * theirMul(r) * (r.fortressBuilt && colony.sys == r.capitalSys ? 1.5 : 1);
}

// ---- bystanders

int stanceFor(const Civ& civ, const Rival& t, const Rival& enemy, int cause) {
  if (t.atWar) return NEUTRAL;
  // The cause is used as an index unchecked, so it must be one of the seven. With a judge value of
  // 0, a mood of 50 and a trade pact, the score is 20 + 8 = 28: support.
  double score = CAUSES[size_t(cause)].judge + 0.4 * t.mood + (t.trade ? 8 : 0) + (t.cohabit ? 8 : 0);
  if (t.species == enemy.species) score -= 15;
  if (t.species == civ.species) score += 10;
  if (t.species == AQUATIC && cause != DEFENCE) score -= 10;
  if (t.species == ROBOTIC) score += cause == BROKEN_TREATY ? 12 : cause == LAND_GRAB ? -10 : 0;
  if (cause == ROOM) score += (t.species == TERRESTRIAL ? 10 : 0) + (Diplomacy::crowded(civ, t) ? 8 : 0);

  const int stance = score >= 45    ? AID
                     : score >= 20  ? SUPPORT
                     : score >= -5  ? NEUTRAL
                     : score >= -30 ? CONDEMN
                                    : EMBARGO;
  // Defending oneself costs no goodwill: a bystander who would condemn or embargo stays neutral
  // instead.
  return cause == DEFENCE ? std::max(int(NEUTRAL), stance) : stance;
}

std::array<int, 5> preview(const Civ& civ, const Rival& enemy, int cause) {
  std::array<int, 5> counts{};
  // The same bystanders and the same judgement as in react. Adding 2 turns stances from -2 to 2
  // into places 0 to 4, which match ST_NAME.
  for (const Rival& r : civ.rivals)
    if (&r != &enemy && r.met && !r.eliminated) ++counts[size_t(stanceFor(civ, r, enemy, cause) + 2)];
  return counts;
}

std::string previewText(const std::array<int, 5>& counts) {
  std::string text;
  for (size_t i = counts.size(); i-- > 0;)
    if (counts[i])
      text += (text.empty() ? "" : ", ") + std::to_string(counts[i]) + " " + std::string(ST_NAME[i]);
  return text.empty() ? "Nobody else knows you yet" : "Others would: " + text;
}

void react(Civ& civ, const Rival& enemy, int cause) {
  for (Rival& r : civ.rivals)
    if (&r != &enemy && r.met && !r.eliminated) setStance(civ, r, stanceFor(civ, r, enemy, cause), true);
}

// Mood moves only when the stance passes into a new one in the right direction, so announcing the
// same stance again costs or earns nothing. Loans start over from zero each time, and only AID
// sets them again.
void setStance(Civ& civ, Rival& r, int stance, bool announce) {
  const int before = r.stance;
  r.stance = stance;
  r.lentShips = 0;
  std::string news;
  switch (stance) {
    case AID:
      if (before < AID) {
        Diplomacy::mood(r, 5);
        r.aid = 5;
      }
      r.lentShips = Civ::halfUp(r.techLevel + 1);
      news = " back your cause: they lend you " + Civ::fixed(r.lentShips, 0) +
             " warships and will send aid while the war lasts";
      break;
    case SUPPORT:
      if (before < SUPPORT) Diplomacy::mood(r, 3);
      news = " support your cause";
      break;
    case CONDEMN:
      if (before >= NEUTRAL) Diplomacy::mood(r, -10);
      news = " condemn your war";
      break;
    case EMBARGO:
      // Coming from CONDEMN still costs the full 20, so neutral to condemn to embargo costs 30 in
      // all, but neutral straight to embargo costs 20.
      if (before >= CONDEMN) Diplomacy::mood(r, -20);
      r.tradeFreeze = std::max(r.tradeFreeze, 200.0);
      // The news has to be chosen before the pact is ended below, since it tells whether there was
      // one.
      news = r.trade ? " embargo you over the war: the trade pact is off, and they won't trade until well "
                       "after peace"
                     : " embargo you over the war: no trade until well after peace";
      r.trade = false;
      break;
    default: break;
  }
  if (announce && !news.empty()) civ.tell("The " + r.name + news);
}

void favours(Civ& civ, const Rival& enemy) {
  // A rival with an offer already open is passed over, so that offer isn't replaced. Stances must
  // still be those of the war when this runs.
  for (Rival& r : civ.rivals)
    if (&r != &enemy && r.met && !r.eliminated && r.stance > NEUTRAL && r.proposalKind == Diplomacy::NO_OFFER)
      Diplomacy::propose(r, Diplomacy::FAVOUR, -1, {}, r.stance == AID ? 300 : 120);
}

}  // namespace War
