/*
 * Works out how hard a body hits a world, and tells it. impactShare() turns mass and speed into
 * the share of people killed, rollStrike() makes a record with its dice already thrown, and
 * strike() applies that without dice, so a replay picks farms and mines the same way. Once the
 * platforms have fired, the share in the losses counts, not that in the record.
 */
#include "civ/rules/events/impact.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"

namespace {

constexpr double HEADLINE_SHARE = 0.12;

int wreck(Colony& c, double share, int coins) {
  const int hits = share >= 0.35 ? 3 : share >= 0.15 ? 2 : share >= 0.06 ? 1 : 0;
  int wrecked = 0;
  for (int i = 0; i < hits; ++i) {
    // With coins at 5, bits 1, 0, 1, the hits go to farm, mine, farm. A hit on a farm that isn't
    // there falls on the mine; without a mine level it is lost.
    int& level = c.farmLevel > 0 && (coins >> i & 1) ? c.farmLevel : c.mineLevel;
    if (level <= 0) continue;
    --level;
    ++wrecked;
  }
  return wrecked;
}

void hitColony(Civ& civ, Colony& c, const Strike& s, Strike::Losses& losses) {
  // The home loses 40% at most. The cap is written back to the losses, so it also limits the
  // buildings, the unrest and hitOthers().
  if (civ.isHome(c)) losses.share = std::min(losses.share, 0.4);
  losses.killed = losses.share * c.pop;
  Havoc::thin(c.pop, 1 - losses.share);
  losses.buildings = wreck(c, losses.share, s.coins);
  civ.unrest = std::min(1.0, civ.unrest + 0.3 * losses.share);
}

void hitOthers(Civ& civ, const Strike& s, Strike::Losses& losses) {
  for (RCol& c : civ.rivalColonies) {
    if (c.sys != s.sys || c.world != s.world) continue;
    losses.othersKilled += losses.share * c.pop;
    Havoc::thin(c.pop, 1 - losses.share);
  }
  // Comets and interstellar visitors kill, but don't move a siege; a slug or a world adds its
  // share to it, up to 1.
  if (losses.othersKilled <= 0 || s.kind < Strike::SLUG) return;
  for (Rival& r : civ.rivals)
    if (r.atWar && !r.defending && r.frontSys == s.sys && r.frontWorld == s.world)
      r.siege = std::min(1.0, r.siege + losses.share);
}

std::string_view farewell(int kind) {
  switch (kind) {
    case Strike::COMET: return "a fresh crater steams in the dark";
    case Strike::INTERSTELLAR: return "the visitor from beyond the galaxy ended its journey there";
    case Strike::SLUG: return "it hit nothing but bare rock";
    default: return "nobody lived there";
  }
}

}  // namespace

double impactShare(double mass, double speedRatio) {
  constexpr double SLOWEST = 0.2, FASTEST = 5;  // nothing falls faster, whatever a guest tells
  const double speed = std::clamp(speedRatio, SLOWEST, FASTEST);
  // At a speed of 1, a mass of 0.25 gives 0.5; one of 0.5 would give about 1.15 and is held at
  // 0.75.
  return std::clamp(0.5 * std::pow(4 * mass, 1.2) * std::sqrt(speed), 0.005, 0.75);
}

std::string_view impactWord(double share) {
  return share < 0.04   ? "An airburst over"
         : share < 0.15 ? "An impact on"
         : share < 0.35 ? "A major impact on"
                        : "A catastrophic impact on";
}

Strike rollStrike(int sys, std::string world, std::string striker, int kind, double share, Random& dice) {
  // Three bits, one for each of the three hits that wreck() can make at most.
  return {sys, std::move(world), std::move(striker), kind, share, dice.nextInt(8)};
}

Strike::Losses strike(Civ& civ, const Strike& s) {
  Strike::Losses losses;
  losses.share = s.share;
  const int platforms = War::platformsOver(civ, s.sys, s.world);
  // Two platforms cut the share to 0.1225 of itself, so 0.5 becomes about 0.061, which makes one
  // hit instead of three; more than two add nothing. A whole world can't be broken up.
  if (platforms && s.share > 0.01 && s.kind != Strike::WORLD) {
    losses.share *= std::pow(0.35, std::min(platforms, 2));
    losses.brokenUp = true;
  }
  if (Colony* c = civ.colony(s.sys, s.world)) {
    losses.colony = true;
    losses.settled = c->active;
    if (c->active) hitColony(civ, *c, s, losses);
  }
  hitOthers(civ, s, losses);
  return losses;
}

static std::string toll(double millions) { return millions < 0.5 ? "<1M" : Civ::fmtPop(millions); }

Bulletin tell(const Civ& civ, const Strike& s, const Strike::Losses& l) {
  const std::string struck =
      s.striker + " struck " + s.world + " in the " + civ.systemName(s.sys) + " system. ";
  const std::string line = std::string(impactWord(l.share)) + " " + s.world + " · " + s.striker + " · ";
  const std::string ours = toll(l.killed) + " of your people died",
                    theirs = toll(l.othersKilled) + " of its people died";

  // The player's own people come first, then the losses of others, then a mere sighting. A strike
  // that falls through them all gives an empty bulletin, which nobody hears.
  if (l.settled && l.share >= HEADLINE_SHARE) {
    const std::string wrecked =
        l.buildings ? ", and " + count(l.buildings, "building was", "buildings were") + " destroyed" : "";
    const std::string shield =
        l.brokenUp ? " Your defence platforms broke it apart before it hit, and only fragments fell." : "";
    return {
        s.sys, "IMPACT · " + upper(s.world),
        struck + ours + wrecked + "." + shield + " Defence platforms in orbit can break up the next one."};
  }
  if (l.settled) return {s.sys, "", line + ours + (l.brokenUp ? " (platforms broke it up)" : "")};
  if (l.othersKilled > 0 && s.kind >= Strike::SLUG)
    return {s.sys, (s.kind == Strike::SLUG ? "BOMBARDMENT · " : "IMPACT · ") + upper(s.world),
            struck + theirs + "."};
  if (l.othersKilled > 0) return {s.sys, "", line + theirs};
  if (Havoc::present(civ, s.sys)) return {s.sys, "", line + std::string(farewell(s.kind))};
  return {};
}
