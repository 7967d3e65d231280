// Pollution, worlds given over to one use, flights past them, and crowding.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/economy/pollution.h"
#include "civ/rules/fleet/vessels.h"

// ---- pollution

double Civ::polTarget(const Colony& c) const {
  // A mine at level 3 with a spaceport away from home gives 0.36 + 0.05 = 0.41; Recycling brings
  // that to about 0.35. A mine level above the present maximum adds nothing.
  double target = 0.12 * std::min(c.mineLevel, maxMine(c)) + (c.spaceport && !isHome(c) ? 0.05 : 0);
  // Only docks on the ground pollute.
  if (const Dock* dock = Logistics::dockAt(*this, c.sys, c.world); dock && !dock->orbital)
    target += 0.04 * dock->level;
  if (target <= 0) return 0;
  if (has(Tech::RECYCLING)) target *= 0.85;
  if (has(Tech::DESIGNER_ECOSYSTEMS)) target *= 0.7;
  if (has(Tech::CLIMATE_ENGINEERING)) target *= 0.85;
  if (stationOver(c)) target *= 0.7;
  return std::min(1.0, target);
}

// It gathers five times as fast as it clears.
void Civ::polTick(double days) {
  for (Colony& c : colonies) {
    const double target = polTarget(c);
    // Shares of the gap to the target that close in a day: 2% upwards, 0.4% downwards.
    const double rate = (target > c.pollution ? 0.02 : 0.004) * days;
    // The limit of 1 makes a very long step land on the target instead of shooting past it.
    c.pollution += (target - c.pollution) * std::min(1.0, rate);
    // The gap shrinks by shares and would never quite close, so a clean world is set to zero by
    // hand.
    if (target <= 0 && c.pollution < 0.0001) c.pollution = 0;
  }
}

double smog(const Colony& c) {
  // People weighted by the dirt they live in. Other types of worlds and inactive colonies count as
  // none.
  return c.active && (c.type == World::TERRAN || c.type == World::BIO) ? c.pop * c.pollution : 0;
}

const Colony* smoggiest(const Civ& civ) {
  const auto worst = std::ranges::max_element(civ.colonies, {}, smog);
  // Null when there are no colonies, or when nobody lives in smog; the end is tested before it is
  // read.
  return worst == civ.colonies.end() || smog(*worst) <= 0 ? nullptr : &*worst;
}

double Civ::polUnrest() const {
  double people = 0, suffering = 0;
  for (const Colony& c : colonies) {
    if (!c.active || c.pop <= 0) continue;
    people += c.pop;
    suffering += smog(c);
  }
  // Everyone counts below the line, also on worlds without smog. Half the people at pollution 0.5
  // and half at 0 give 0.2 × 0.25 = 0.05.
  return robotic() || people <= 0 ? 0 : 0.2 * suffering / people;
}

std::string Civ::polLine(const Colony& c) const {
  const double p = c.pollution, target = polTarget(c);
  if (p < 0.02 && target <= 0) return {};
  std::string line = "Pollution: ";
  line += p < 0.02 ? "none" : p < 0.3 ? "low" : p < 0.6 ? "moderate" : "high";
  if (p >= 0.02) {
    const auto loss = [&line](std::string_view what, double percent) {
      line += " · " + std::string(what) + " −" + fixed(halfUp(percent), 0) + "%";
    };
    const bool living = !robotic() && c.type == World::BIO;
    if (living && c.farmLevel > 0) loss("farms", 40 * p);
    if (c.active && (living || (!robotic() && c.type == World::TERRAN))) loss("room for people", 15 * p);
    if (c.type == World::ICE && c.mineLevel > 0) loss("water", 20 * p);
    // Taken from scopeView, so the line can't differ from the view itself: pollution 0.2 reads as
    // 12%.
    if (c.telescope) loss("telescope view", 100 * (1 - scopeView(c)));
  }
  // A gap of up to 0.02 shows no trend, or a nearly settled world would read as rising or clearing
  // for a long time.
  if (target > p + 0.02) line += " · rising";
  if (target < p - 0.02) line += " · clearing";
  return line;
}

// The loss stops growing at pollution 0.25, where 0.6 × 0.25 reaches 0.15.
double Civ::scopeView(const Colony& c) { return 1 - std::min(0.15, 0.6 * c.pollution); }

double Civ::scopeViewSys(int sys) const {
  double view = 1;
  // The worst view among the system's telescopes holds for the whole system; without any it stays
  // 1.
  for (const Colony& c : colonies)
    if (c.sys == sys && c.telescope) view = std::min(view, scopeView(c));
  return view;
}

// ---- focus

static int uses(const Colony& c) { return c.telescope + (c.mineLevel > 0) + (c.farmLevel > 0); }

int Civ::focus(const Colony& c) const {
  // Two uses are as good as none here: only a single one counts as a focus.
  if (uses(c) != 1) return NO_FOCUS;
  return c.telescope ? TELESCOPE : c.mineLevel > 0 ? MINING : FARMING;
}

std::string Civ::focusLine(const Colony& c) const {
  if (!uses(c)) return {};
  switch (focus(c)) {
    case FARMING: return robotic() ? "Focus: power +20%" : "Focus: farming +20%";
    case MINING: return "Focus: mining +20%";
    case TELESCOPE: return "Focus: telescope +20%";
    default: return "Focus: none · a world used for one thing only does it 20% better";
  }
}

// ---- flights past worlds

double Civ::flyReward(int sys, std::string_view world, bool homeMoon, bool bonus) const {
  // The first flight past a world pays 25, or 65 for the home moon. After 90 days it pays 6 again,
  // and before that nothing, not even the bonus.
  const auto last = flown.find(key(sys, world));
  const double extra = bonus ? 10 : 0;
  if (last == flown.end()) return (homeMoon ? 65 : 25) + extra;
  return day - last->second >= 90 ? 6 + extra : 0;
}

// What is left of a day's 100. flyUsed belongs to flyDay, so on another day it is ignored and the
// full 100 is there.
double Civ::flyRoom() const { return std::floor(day) != flyDay ? 100 : std::max(0.0, 100 - flyUsed); }

// ---- crowding. People without room wait, and move to worlds that have some.

double Civ::crowdShare() const {
  double people = 0;
  for (const Colony& c : colonies)
    if (c.active) people += c.pop;
  // Strain can exceed the people counted, so the share stops at 1.
  return people > 0 ? std::min(1.0, crowdStrain / people) : 0;
}

static double resettle(Civ& civ, double days) {
  const auto roomIn = [](const Colony& c) {
    // Filled to 95% at most: a world with room for 100 and 80 people takes 15. Hungry worlds and
    // those cut off take none.
    const bool open = c.active && c.connected && !c.hungry && !c.foodLimited;
    return open ? std::max(0.0, 0.95 * c.cap - c.pop) : 0;
  };
  double room = 0;
  for (const Colony& c : civ.colonies) room += roomIn(c);
  const double speed = Doctrine::is(civ, Doctrine::OUR_PEOPLE, Doctrine::DIASPORA) ? 2 : 1;
  // The lesser of 15% of those waiting and 10% of the room, per day. With 40 waiting and room for
  // 100, one day moves 6; Diaspora makes it 12.
  const double moved = std::min(civ.crowdStrain * std::min(1.0, 0.15 * days * speed),
                                room * std::min(1.0, 0.1 * days * speed));
  // Leaves before the division by room below.
  if (moved <= 1e-6 || room <= 0) return moved;

  const Colony* most = nullptr;
  double mostRoom = 0;
  for (Colony& c : civ.colonies) {
    const double here = roomIn(c);
    if (here > mostRoom) {
      mostRoom = here;
      most = &c;
    }
    // Each world gets its part by the room it had before anyone arrived. As moved never exceeds
    // room, none is filled past its 95%.
    c.pop += moved * here / room;
  }
  civ.crowdStrain -= moved;
  civ.resettled += moved;
  // Measured per day, so the length of a step doesn't decide whether the player is told.
  if (!civ.moveNoticed && moved / std::max(days, 1e-6) > 0.5 && most) {
    civ.moveNoticed = true;
    civ.tell((civ.robotic() ? "Units from your full worlds are moving to "
                            : "Settlers from your crowded worlds are moving to ") +
             most->world + ", where there's room");
  }
  return moved;
}

void Civ::crowdTick(double days) {
  double moved = 0;
  if (crowdStrain > 0) {
    moved = resettle(*this, days);
    // Of those who found no room, 3% a day drop out of the count.
    crowdStrain -= crowdStrain * std::min(1.0, 0.03 * days);
    if (crowdStrain < 0.01) crowdStrain = 0;
  }
  // Told above 0.5 a day, forgotten below 0.05. A flow that wavers in between brings no second
  // message.
  if (moved / std::max(days, 1e-6) < 0.05) moveNoticed = false;

  const double share = crowdShare();
  // Begins above 5% and ends below 2.5%, so a share near one limit doesn't send both messages in
  // turn.
  if (overcrowded && share < 0.025) {
    overcrowded = false;
    if (totalPop() > 0) tell("The crowding eases · there is room to grow again");
  } else if (!overcrowded && share > 0.05) {
    overcrowded = true;
    tell(robotic()
             ? "Overcrowded! Your worlds are full and new units have nowhere to go. Idle units slow "
               "everything down: settle new worlds, terraform, or make room through cohabitation, leases "
               "or sending units abroad"
             : "Overcrowded! Your worlds are full and families have nowhere to go. Crowded people grow "
               "restless and work less: settle new worlds, terraform, or make room through cohabitation, "
               "leases or sending migrants abroad");
  }
}

double Civ::crowdUnrest() const {
  double factor = Doctrine::is(*this, Doctrine::GROWTH, Doctrine::HARMONY) ? 0.6 : 1;
  if (Doctrine::is(*this, Doctrine::OUR_PEOPLE, Doctrine::WELCOMING)) factor *= 1.25;
  if (Doctrine::is(*this, Doctrine::OUR_PEOPLE, Doctrine::CLOSED_DOORS)) factor *= 0.75;
  if (has(Tech::CONTINENTAL_GRID)) factor *= 0.7;
  // The first 3% of crowding are free. A share of 0.1 gives 0.07 × 5 = 0.35, or 0.21 with Harmony,
  // and 0.6 is the most.
  return std::clamp((crowdShare() - 0.03) * 5 * factor, 0.0, 0.6);
}
