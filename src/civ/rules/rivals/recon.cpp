/*
 * Sends a ship to chart where a rival's worlds lie and turns the result into intel that expires.
 * launchBot pays, takes one warship from the fleet and queues a mission. tickBots counts it down;
 * arriveAt then charts everything, loses the ship or turns it back with partial charts, which
 * bringHome delivers after a second leg. The ship's strength travels with the mission and returns
 * to the fleet's average through returnShip. Missions, intel and cooldowns are tied together by
 * one key for each rival.
 */
#include "civ/rules/rivals/recon.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "store/text.h"

namespace Recon {

const Mission* active(const Civ& civ, std::string_view key) {
  for (const Mission& m : civ.reconMissions)
    if (m.key == key) return &m;
  return nullptr;
}

// The newest intel wins, so partial charts replace full ones under the same key.
void keep(std::vector<Intel>& all, Intel intel) {
  std::erase_if(all, [&intel](const Intel& i) { return i.key == intel.key; });
  all.push_back(std::move(intel));
}

std::string daysText(std::string_view what, double days) {
  return std::string(what) + " (" + wholeDays(days) + ")";
}

std::string priceText() {
  return whole(CREDITS) + " cr, " + whole(VOLATILES) + " vol, " + whole(STRUCTURALS) + " struct";
}

std::string unready(const Civ& civ) {
  if (civ.warFleet < 1) return "Needs 1 warship in your fleet";
  const bool paid = civ.res[Civ::CREDITS] >= CREDITS && civ.res[Civ::VOLATILES] >= VOLATILES &&
                    civ.res[Civ::STRUCTURALS] >= STRUCTURALS;
  return paid ? "" : "Needs " + priceText();
}

Mission prepare(const Civ& civ, std::string_view key, std::string_view target, const Holdings& theirs) {
  Mission m;
  m.key = key;
  m.target = target;
  m.startDay = civ.day;
  m.length = m.daysLeft = missionDays(civ, theirs);
  // fleetPower is the average strength of a ship; the mission carries it so that returnShip can
  // give it back. Nothing is paid or taken from the fleet here.
  if (civ.fleetPower > 0) m.shipStrength = civ.fleetPower;
  return m;
}

void turnBack(Mission& m, uint32_t color, int homeSys, double day, const Holdings& theirs, Random& random) {
  m.state = Mission::RETURNING;
  m.color = color;
  m.homeSys = homeSys;
  m.chartDay = day;
  // Charts are written down as they stand at the interception, so worlds won or lost during the
  // trip home don't change them.
  m.charts = encodeHoldings(partly(theirs, homeSys, random));
  m.length = m.daysLeft = RETURN_DAYS;
}

namespace {

// Both weights must stay within the 1 to 400 that parseHoldings accepts, or partial charts would
// lose their entries.
constexpr int HOME = 150, WORLD = 110;

void lowerTrust(Rival& r, double by) { r.trust = std::max(-50.0, r.trust - by); }

// The ways a mission's leg can end. True: the mission is over.

bool bringHome(Civ& civ, const Mission& m, const Rival& r) {
  // A damaged ship costs the structurals a second time; if there are too few, the stock drops to 0
  // and the ship still comes home.
  civ.res[Civ::STRUCTURALS] = std::max(0.0, civ.res[Civ::STRUCTURALS] - STRUCTURALS);
  returnShip(civ, m.shipStrength);
  Holdings charts = parseHoldings(m.charts, civ.galaxy ? int(civ.galaxy->systems.size()) : 0);
  // KEPT runs from the day of the interception, so part of it is used up on the way home.
  if (!charts.empty())
    keep(civ.reconIntel,
         {m.key, r.name, m.color, m.homeSys, m.chartDay, m.chartDay + KEPT, true, std::move(charts)});
  civ.tell("Damaged recon ship returned with partial " + r.name + " territory charts");
  return true;
}

bool arriveAt(Civ& civ, Mission& m, Rival& r, Random& random) {
  if (random.nextDouble() >= interceptChance(civ, botEnemyPower(civ, r))) {
    keep(civ.reconIntel,
         {m.key, r.name, r.color, r.capitalSys, civ.day, civ.day + KEPT, false, botHoldings(civ, r)});
    returnShip(civ, m.shipStrength);
    civ.tell("Reconnaissance mapped " + r.name + "'s territory");
    return true;
  }
  lowerTrust(r, 4);
  if (random.nextDouble() >= RETURNS) {
    civ.tell("Recon ship destroyed by " + r.name + "; territory survey failed");
    return true;
  }
  // False keeps the mission in the list for its second leg, with daysLeft set anew.
  turnBack(m, r.color, r.capitalSys, civ.day, botHoldings(civ, r), random);
  civ.tell("Recon ship intercepted by " + r.name + "; returning damaged with partial charts");
  return false;
}

}  // namespace

// tickBots skips the four characters of the prefix to get the id back, so the two must change
// together.
std::string botKey(int rival) { return "bot:" + std::to_string(rival); }

std::string botBlock(const Civ& civ, const Rival& r) {
  if (r.eliminated) return "Civilization is gone";
  if (!r.atWar) return "Requires an active war";
  const std::string key = botKey(r.id);
  if (const Mission* m = active(civ, key))
    return daysText(
        m->state == Mission::RETURNING ? "Damaged recon ship returning" : "Recon mission in progress",
        m->daysLeft);
  if (const auto pause = civ.reconCooldowns.find(key); pause != civ.reconCooldowns.end() && pause->second > 0)
    return daysText("Recon teams regrouping", pause->second);
  return unready(civ);
}

std::string launchBot(Civ& civ, Rival& r) {
  if (std::string why = botBlock(civ, r); !why.empty()) return why;
  Mission m = prepare(civ, botKey(r.id), r.name, botHoldings(civ, r));

  civ.res[Civ::CREDITS] -= CREDITS;
  civ.res[Civ::VOLATILES] -= VOLATILES;
  civ.res[Civ::STRUCTURALS] -= STRUCTURALS;
  civ.warFleet = std::max(0.0, civ.warFleet - 1);
  Diplomacy::mood(r, -12);
  lowerTrust(r, 6);
  civ.tell(daysText("Dispatched reconnaissance ship to map " + m.target + " territory", m.length));
  civ.reconMissions.push_back(std::move(m));
  return {};
}

const Intel* activeBotIntel(const Civ& civ, const Rival& r) {
  if (!r.atWar || r.eliminated) return nullptr;
  for (const Intel& i : civ.reconIntel)
    if (i.key == botKey(r.id) && !i.expired(civ.day)) return &i;
  return nullptr;
}

bool botVisibleUnderFog(const Rival& r) {
  return r.met && !r.eliminated && r.chartsShared && (r.cohabit || r.stance == War::AID);
}

double missionDays(const Civ& civ, const Holdings& targets) {
  std::vector<int> sources;
  for (const Colony& c : civ.colonies)
    if (c.active) sources.push_back(c.sys);
  if (sources.empty() && civ.homeSys >= 0) sources.push_back(civ.homeSys);

  int nearest = -1;
  if (civ.galaxy) {
    const std::vector<int> away = civ.galaxy->hops(sources, 32);
    for (const auto& [sys, weight] : targets)
      if (civ.inGalaxy(sys) && away[size_t(sys)] >= 0 && (nearest < 0 || away[size_t(sys)] < nearest))
        nearest = away[size_t(sys)];
  }
  // An unknown distance counts as 5 jumps, and more than 10 as 10. Three jumps give 48 days, or 34
  // with the 0.7 of the fusion torch; the clamp lifts very short trips to 20.
  const double days = 30 + 6 * std::min(nearest < 0 ? 5 : nearest, 10);
  const double pace = civ.has(Tech::ANTIMATTER_CATAPULT) ? 0.55 : civ.has(Tech::FUSION_TORCH) ? 0.7 : 1;
  return std::clamp(Civ::halfUp(days * pace), 20.0, 90.0);
}

double interceptChance(const Civ& civ, double enemyPower) {
  // Equal strengths give 0.3. An enemy of 30 against 10 has a 0.75 share, so 0.3 + 0.5 * 0.25 =
  // 0.425, less 0.08 with the telescope. Taking own as at least 1 keeps the division from zero.
  const double own = std::max(1.0, War::yourStrength(civ)), enemy = std::max(0.0, enemyPower);
  const double chance = 0.3 + 0.5 * (enemy / (enemy + own) - 0.5);
  return std::clamp(chance - (civ.has(Tech::DEEP_SPACE_TELESCOPE) ? 0.08 : 0), 0.15, 0.65);
}

double botEnemyPower(const Civ& civ, const Rival& r) {
  return War::theirStrength(r) + 2 * civ.rivalWorlds(r.id);
}

double vsEnemyPower(const Civ& opponent) {
  const auto platforms =
      std::count_if(opponent.craft.begin(), opponent.craft.end(),
                    [](const Civ::CraftPtr& c) { return c->kind == Civ::DEFENCE_PLATFORM && c->placed; });
  return War::yourStrength(opponent) + 3 * double(platforms);
}

void returnShip(Civ& civ, double strength) {
  const double ships = std::max(0.0, civ.warFleet);
  // A weighted average: three ships at 2 joined by one at 1 make (6 + 1) / 4 = 1.75. A strength of
  // 0 or less counts as 1.
  civ.fleetPower = (ships * civ.fleetPower + (strength > 0 ? strength : 1)) / (ships + 1);
  civ.warFleet = ships + 1;
}

void tickBots(Civ& civ, Random& random, double days) {
  // Cooldowns run before the missions, so a pause set below keeps its full length until the next
  // call.
  for (auto& [key, pause] : civ.reconCooldowns) pause -= days;
  std::erase_if(civ.reconCooldowns, [](const auto& entry) { return entry.second <= 0; });
  std::erase_if(civ.reconIntel, [&civ](const Intel& i) { return i.expired(civ.day); });

  // Backwards, so that erasing at i doesn't shift a mission still to be visited.
  for (size_t i = civ.reconMissions.size(); i-- > 0;) {
    Mission& m = civ.reconMissions[i];
    m.daysLeft -= days;
    if (m.daysLeft > 0) continue;
    int id = -1;
    readInt(std::string_view(m.key).substr(std::min(m.key.size(), size_t(4))), id);
    Rival* r = civ.rival(id);
    // With the rival gone, the ship comes back undamaged, but with no charts and no pause.
    if (!r || r->eliminated) {
      returnShip(civ, m.shipStrength);
    } else {
      if (!(m.state == Mission::RETURNING ? bringHome(civ, m, *r) : arriveAt(civ, m, *r, random))) continue;
      civ.reconCooldowns[m.key] = PAUSE;
    }
    civ.reconMissions.erase(civ.reconMissions.begin() + long(i));
  }
}

// ---- holdings

Holdings botHoldings(const Civ& civ, const Rival& r) {
  Holdings found;
  for (const RCol& c : civ.rivalColonies)
    if (c.rival == r.id && c.sys >= 0 && (!civ.galaxy || civ.inGalaxy(c.sys)))
      found[c.sys] = c.sys == r.capitalSys ? HOME : WORLD;
  return found;
}

Holdings playerHoldings(const Civ& civ) {
  Holdings found;
  for (const Colony& c : civ.colonies)
    if (c.active && c.sys >= 0 && (!civ.galaxy || civ.inGalaxy(c.sys)))
      found[c.sys] = c.sys == civ.homeSys ? HOME : WORLD;
  return found;
}

// Keeps about 65%, the home system ahead of the rest: for 5 systems 3.25 rounds to 3, so home
// stays with two others picked at random. Fewer than 2 are returned whole.
Holdings partly(const Holdings& holdings, int homeSys, Random& random) {
  const size_t kept = std::max<size_t>(1, size_t(Civ::halfUp(0.65 * double(holdings.size()))));
  if (holdings.size() < 2 || kept >= holdings.size()) return holdings;
  Holdings some;
  std::vector<int> others;
  for (const auto& [sys, weight] : holdings) {
    if (sys == homeSys)
      some[sys] = weight;
    else
      others.push_back(sys);
  }
  random.shuffle(others);
  for (int sys : others)
    if (some.size() < kept) some[sys] = holdings.at(sys);
  return some;
}

// Two systems give, for example, 3:150,7:110, which parseHoldings reads back.
std::string encodeHoldings(const Holdings& holdings) {
  std::string text;
  for (const auto& [sys, weight] : holdings)
    text += (text.empty() ? "" : ",") + std::to_string(sys) + ":" + std::to_string(weight);
  return text;
}

// Skips a bad piece instead of failing the whole text: an entry without a colon, with a weight
// outside 1 to 400 or with a system out of range is dropped. With systems at 0 there is no upper
// limit.
Holdings parseHoldings(std::string_view text, int systems) {
  Holdings found;
  for (std::string_view part : splitText(text, ",")) {
    const size_t colon = part.find(':');
    int sys = 0, weight = 0;
    if (colon == part.npos || !readInt(trimmed(part.substr(0, colon)), sys) ||
        !readInt(trimmed(part.substr(colon + 1)), weight))
      continue;
    if (weight < 1 || weight > 400 || sys < 0 || (systems > 0 && sys >= systems)) continue;
    found[sys] = weight;
  }
  return found;
}

}  // namespace Recon
