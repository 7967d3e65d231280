/*
 * Runs reconnaissance missions between players at war. A launch checks the conditions, charges the
 * sender and adds a mission; tick then counts down its days and ends each leg that is due. On
 * arrival the ship either maps the enemy and is back at once, is destroyed, or turns back damaged
 * for a second leg that brings partial charts. Missions, pauses and gathered intelligence all live
 * in VsGame, under a key that joins the tokens of sender and target.
 */
#include "net/game/versus/recon.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/recon.h"
#include "net/game/versus/vs_game.h"

namespace {

// Equals 72 minutes of game time, the least that tick works through at once.
constexpr double STEP = 0.05;  // days

const VsGame::Charge SHIP_BACK{.warships = 1};

Recon::Intel intelOn(const VsProfile& enemy, const std::string& key, double day, Recon::Holdings holdings) {
  return {key, enemy.empireName(), enemy.color(), enemy.civ->homeSys,
          day, day + Recon::KEPT,  false,         std::move(holdings)};
}

// The ways a mission's leg can end. True: the mission is over.

bool bringHome(VsGame& game, const Recon::Mission& m, VsProfile& from, const VsProfile& to) {
  // Positive amounts are given and negative ones taken: the ship charged at launch comes back, but
  // its damage costs structurals.
  game.applyCharge(from, {.warships = 1, .structurals = -Recon::STRUCTURALS});
  const auto& galaxy = from.civ->galaxy;
  Recon::Holdings charts = Recon::parseHoldings(m.charts, galaxy ? int(galaxy->systems.size()) : 0);
  if (!charts.empty()) {
    // Dated to when the charts were made, not to the return, so they expire that much sooner.
    Recon::Intel intel = intelOn(to, m.key, m.chartDay, std::move(charts));
    intel.partial = true;
    Recon::keep(game.reconIntel, std::move(intel));
  }
  game.tell(from, "Damaged recon ship returned with partial " + to.empireName() + " charts");
  return true;
}

bool arriveAt(VsGame& game, Recon::Mission& m, VsProfile& from, const VsProfile& to) {
  const Recon::Holdings theirs = Recon::playerHoldings(*to.civ);
  const double caught = Recon::interceptChance(*from.civ, Recon::vsEnemyPower(*to.civ));
  // With a chance of 0.3, a draw of 0.5 gets through unseen and one of 0.2 is caught. A caught
  // ship gets a second draw, which must be below RETURNS for it to escape.
  if (game.reconRandom.nextDouble() >= caught) {
    Recon::keep(game.reconIntel, intelOn(to, m.key, game.day(), theirs));
    game.applyCharge(from, SHIP_BACK);
    game.tell(from, "Reconnaissance mapped " + to.empireName() + "'s territory");
    return true;
  }
  game.tell(to, "Intercepted a reconnaissance ship from " + from.empireName());
  if (game.reconRandom.nextDouble() >= Recon::RETURNS) {
    game.tell(from, "Recon ship destroyed by " + to.empireName() + "; survey failed");
    return true;
  }
  // Changes the mission in place, and the false below keeps it in the list for the way home.
  Recon::turnBack(m, to.color(), to.civ->homeSys, game.day(), theirs, game.reconRandom);
  game.tell(from, "Recon ship intercepted by " + to.empireName() + "; returning damaged");
  return false;
}

// Without an enemy to chart the ship comes home unharmed, and may leave again at once.
bool endLeg(VsGame& game, Recon::Mission& m) {
  // The key reads sender~target: "a~b" is split into "a" and "b".
  const size_t end = m.key.find('~');
  VsProfile* from = game.byToken(m.key.substr(0, end));
  const VsProfile* to = end == m.key.npos ? nullptr : game.byToken(m.key.substr(end + 1));
  // With the sender gone there is nobody to give the ship back to, so the mission just ends.
  if (!from) return true;
  if (!to || !game.atWar(*from, *to)) {
    game.applyCharge(*from, SHIP_BACK);
    return true;
  }
  const bool over =
      m.state == Recon::Mission::RETURNING ? bringHome(game, m, *from, *to) : arriveAt(game, m, *from, *to);
  // The pause follows success, loss and damaged return alike, and holds only for this sender and
  // target.
  if (over) game.reconCooldown[m.key] = Recon::PAUSE;
  return over;
}

}  // namespace

// Returns why no ship can leave, or an empty text once one has. All checks come before the charge,
// so a refusal costs nothing.
std::string VsRecon::launch(VsGame& game, VsProfile& from, const VsProfile& to) {
  if (&from == &to) return "Target player not found";
  if (!game.atWar(from, to)) return "Requires an active war";
  const std::string key = VsGame::way(from, to);
  if (std::ranges::find(game.reconMissions, key, &Recon::Mission::key) != game.reconMissions.end())
    return "Recon mission already in progress";
  // Rounded up, so that 0.2 days left read as 1 and not 0.
  if (const auto pause = game.reconCooldown.find(key); pause != game.reconCooldown.end())
    return Recon::daysText("Recon teams regrouping", std::ceil(pause->second));
  if (std::string lacks = Recon::unready(*from.civ); !lacks.empty()) return lacks;

  Recon::Mission m = Recon::prepare(*from.civ, key, to.empireName(), Recon::playerHoldings(*to.civ));
  m.startDay = game.day();
  game.applyCharge(from, {.warships = -1,
                          .credits = -Recon::CREDITS,
                          .volatiles = -Recon::VOLATILES,
                          .structurals = -Recon::STRUCTURALS});
  // Put together before the mission is moved into the list, since m can't be relied on afterwards.
  const std::string text = Recon::daysText("Reconnaissance ship dispatched toward " + m.target, m.length);
  game.reconMissions.push_back(std::move(m));
  game.persist();
  game.publishReconState();
  game.tell(from, text);
  return {};
}

void VsRecon::tick(VsGame& game) {
  const double now = game.day(), last = game.lastReconDay, days = now - last;
  // Returning without touching lastReconDay lets short frames add up until they make a step. NaN
  // compares false here and so gets past, which lets the first call set the day.
  if (days < STEP) return;
  game.lastReconDay = now;
  if (std::isnan(days)) return;  // the first step has nothing to count from

  // Runs before the missions, so a pause that begins in this step keeps its full length.
  for (auto& [key, pause] : game.reconCooldown) pause -= days;
  size_t changes = std::erase_if(game.reconCooldown, [](const auto& entry) { return entry.second <= 0; });
  changes += std::erase_if(game.reconIntel, [now](const Recon::Intel& i) { return i.expired(now); });
  auto& missions = game.reconMissions;
  for (size_t i = 0; i < missions.size();) {
    missions[i].daysLeft -= days;
    if (missions[i].daysLeft <= 0) {
      ++changes;
      if (endLeg(game, missions[i])) {
        // Erasing moves the next mission to place i, so i must not advance.
        missions.erase(missions.begin() + ptrdiff_t(i));
        continue;
      }
    }
    ++i;
  }
  const bool counting = !missions.empty() || !game.reconCooldown.empty();  // the days that players see
  // Going from day 3.98 to 4.03 publishes the new count, from 4.03 to 4.08 doesn't. Such a
  // countdown alone isn't persisted.
  if (changes || (counting && std::floor(now) > std::floor(last))) game.publishReconState();
  if (!changes) return;
  game.persist();
  game.shareTerritory();
}
