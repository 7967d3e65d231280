/*
 * Sets what tug jobs and bombardments cost, and what the galaxy makes of such acts. The political
 * price runs through atrocity, which charges reputation, infamy and war weariness, then goes
 * through the rivals the player has met and reports the sum of their reactions. Infamy lasts
 * beyond the act: chill and infamyWord turn the stored value into attitude and wording.
 */
#include "civ/rules/rivals/arms.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"

namespace Arms {

// Kept in the order of RAISE_ORBIT, DROP and THROW_FREE in the header; change both together.
const std::array<Job, 3> TUG_JOBS{
    {{"Raise its orbit", "Engines burn along its path: the orbit spirals outward to about half again as far",
      60},
     {"Drop it on its planet",
      "Engines burn against its path: the orbit shrinks until it falls on its planet", 90},
     {"Throw it free",
      "Engines burn along its path until it escapes its planet and circles the star on its own", 120}}};

// A mass factor of 0.1 costs 500, 0, 350, 700 and 50. The last amount doesn't grow with mass.
CivRules::Cost tugCost(double m) {
  return {Civ::halfUp(300 + 2000 * m), 0, Civ::halfUp(200 + 1500 * m), Civ::halfUp(400 + 3000 * m), 50};
}

double chill(const Civ& civ) { return 0.3 * civ.infamy; }

std::string_view infamyWord(double infamy) {
  return infamy <= 0.5 ? ""
         : infamy < 10 ? "Remembered"
         : infamy < 25 ? "Notorious"
         : infamy < 50 ? "Infamous"
                       : "Reviled";
}

std::string warNeed(const Rival* owner) {
  if (!owner || owner->eliminated || owner->atWar) return {};
  return "You are not at war with the " + owner->name + ": declare war first";
}

bool pacifist(const Civ& civ) { return Doctrine::is(civ, Doctrine::MILITARY, Doctrine::PACIFISM); }

void pay(Civ& civ) {
  civ.pay({150, 0, 200, 80, 0});
  civ.armsCooldown = 30;
}

// How a people that wasn't the victim takes it: an embargo, a rebuke or nothing.
static int verdict(const Rival& r, int severity) {
  // Tested from the worst down. A dropped moon brings an embargo from attitude −1 but a rebuke
  // from 0; lesser acts are rebuked only below −20.
  if (severity >= KILLED_STAR) return War::EMBARGO;
  if (severity >= DROPPED_MOON) return r.mood < 0 ? War::EMBARGO : War::CONDEMN;
  return r.mood < -20 ? War::CONDEMN : War::NEUTRAL;
}

// Severity scales everything: a killed star (6) takes 36 reputation before doctrine and adds 24
// infamy and 0.12 weariness, up to their limits. The victim may be null.
void atrocity(Civ& civ, int severity, const Rival* victim, std::string_view reason) {
  if (severity <= 0) return;
  const double g = severity;
  Diplomacy::rep(civ, -6 * g);
  civ.infamy = std::min(100.0, civ.infamy + 4 * g);
  civ.warWeariness = std::min(1.0, civ.warWeariness + 0.02 * g);
  ++civ.atrocities;

  int embargoes = 0, rebukes = 0;
  for (Rival& r : civ.rivals) {
    if (r.eliminated || !r.met) continue;
    if (&r == victim) {
      Diplomacy::mood(r, -30 * g);
      r.attackedDays = 730;
      continue;
    }
    Diplomacy::mood(r, -5 * g);
    // A people already at war with the player loses attitude but takes no new stance.
    const int stance = r.atWar ? int(War::NEUTRAL) : verdict(r, severity);
    if (stance == War::NEUTRAL) continue;
    r.stance = std::min(r.stance, stance);
    if (stance == War::CONDEMN) {
      ++rebukes;
      continue;
    }
    ++embargoes;
    // A longer freeze already running is kept; freezes don't add up.
    r.tradeFreeze = std::max(r.tradeFreeze, severity >= KILLED_STAR ? 400.0 : 200.0);
    r.trade = false;
  }

  std::string tail;
  if (embargoes)
    tail = ", and " + count(embargoes, "people embargoes you", "peoples embargo you");
  else if (rebukes)
    tail = ", and " + count(rebukes, "people condemns you", "peoples condemn you");
  civ.tell("The galaxy saw it: " + std::string(reason) + ". Your reputation fell by " +
           Civ::fixed(6 * g * Doctrine::repLoss(civ), 0) + tail +
           ". Whatever your reason, infamy like this takes years to fade");
}

}  // namespace Arms
