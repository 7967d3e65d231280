// Mining at the deadly stars: arrivals, what rigs haul, and what ends them. All chances come from a stream of
// the civilization's own that saves keep, so a reload changes nothing.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/hazard_missions.h"
#include "civ/rules/words.h"
#include "world/catalogue/magnetars.h"

namespace {

// Settles what a craft meets on reaching a hazard star, and what rigs there earn and suffer as
// days pass. hzArrive rolls for loss, then either charts the star or appends a rig to hzRigs.
// hzYield sums that list at its present age, while hzTick ages the rigs and takes out the dead,
// through magQuake when a whole system is swept. The rolls share one stream, so adding, dropping
// or reordering one shifts the outcomes of those after it.
constexpr double WORN_OUT = 700;  // days in a magnetar's field

// The hybrid's output swings, and jumps for some days when it glitches.
double swing(int sys, double day) {
  constexpr double TURN = 6.2832;
  // The fraction sets systems out of step with one another: system 5 gives 3.09, so 0.09 of a
  // turn.
  const double phase = (sys * 0.618 - std::trunc(sys * 0.618)) * TURN;
  const double wave =
      1 + 0.5 * std::sin(day * TURN / 23 + phase) + 0.3 * std::sin(2 * phase + day * TURN / 71);
  return std::max(0.2, wave) + (Magnetars::glitch(sys, day) ? 2 : 0);
}

std::string nameOf(const Civ& civ, int sys) {
  return civ.inGalaxy(sys) ? civ.systemName(sys) : "a hazard star";
}

std::string prize(const Civ& civ, int sys) {
  const int row = civ.inGalaxy(sys) ? civ.galaxy->systems[size_t(sys)].magnetar : -1;
  if (row < 0) return " · Faraday rigs can mine it";
  const auto& entry = Magnetars::CATALOGUE[size_t(row)];
  return " · " + std::string(entry.name) + ": " + std::string(entry.prize) + ", open to Faraday rigs";
}

void chart(Civ& civ, const Starship& ship, const Hazard::Kind& kind, bool magnetar) {
  civ.visited.insert(ship.to);
  if (civ.fog) civ.seen.insert(ship.to);
  // The insert fails for a star already charted. A repeat visit then pays 15% of the science and
  // no exotics: 6 instead of 40, where a first visit also brings 2 exotics.
  if (!civ.hzCharted.insert(ship.to).second) {
    const double science = Civ::halfUp(kind.surveyScience * 0.15);
    civ.res[Civ::SCIENCE] += science;
    civ.tell(ship.name + " sent back fresh readings from " + ship.toName + " · +" + whole(science) +
             " science");
    return;
  }
  const double exotics = Civ::halfUp(kind.surveyScience / 20);
  civ.res[Civ::SCIENCE] += kind.surveyScience;
  civ.res[Civ::EXOTICS] += exotics;
  civ.tell(ship.name + " charted " + ship.toName + " (" + std::string(kind.name) + ") · +" +
           whole(kind.surveyScience) + " science" +
           (kind.surveyScience >= 20 ? ", +" + whole(exotics) + " exotics" : "") +
           (magnetar ? prize(civ, ship.to) : " · its worlds are open to mining rigs"));
}

}  // namespace

double Civ::hzRand() {
  // The step is done unsigned because it is meant to wrap round, which signed arithmetic may not
  // do.
  hzRoll = int64_t(uint64_t(hzRoll) * 6364136223846793005u + 1442695040888963407u);
  // The top 53 bits fill a double exactly, so the result can be 0 but never reaches 1.
  return double(uint64_t(hzRoll) >> 11) * 0x1p-53;
}

// A factor on danger, so lower is better. The two technologies multiply: both together leave 0.7 ×
// 0.6 = 0.42.
double Civ::hzShield() const {
  return (has(Tech::RADIATION_HARDENING) ? 0.7 : 1) * (has(Tech::PLANETARY_SHIELDS) ? 0.6 : 1);
}

bool Civ::flareProof(int kind) {
  return kind == SOLAR_MIRROR || kind == DYSON_COLLECTOR || kind == ASCENSION_GATE;
}

void Civ::hzArrive(const Starship& ship) {
  // Ships store the kind plus one, so 0 becomes -1 here and the ship is passed over.
  const int kind = ship.hazard - 1;
  if (kind < 0 || kind >= int(Hazard::KINDS.size())) return;
  const Hazard::Kind& star = Hazard::KINDS[size_t(kind)];
  const bool magnetar = kind == Hazard::MAGNETAR;
  // Rolled before the mode is looked at, so surveys and rigs run the same risk.
  if (hzRand() < Hazard::arriveLoss(*this, kind)) {
    tell(ship.name + " was destroyed by " + ship.toName + "'s " + std::string(star.killer) + " on arrival");
    return;
  }
  if (ship.hzMode != Starship::RIG) return chart(*this, ship, star, magnetar);

  // Kind and mag must be set before the message, which reads the yield through them.
  HzRig& rig = hzRigs.emplace_back();
  rig.sys = ship.to;
  rig.kind = kind;
  rig.name = ship.name;
  if (magnetar && inGalaxy(ship.to)) rig.mag = galaxy->systems[size_t(ship.to)].magnetar;
  tell(ship.name + " is mining " + ship.toName + " · " + hzYieldText(rigYield(rig)) +
       " a day while it lasts");
}

// A magnetar with a row in the catalogue has a yield of its own; other rigs take that of their
// kind. The kind is not checked here, so it must be a valid index, as hzArrive ensures.
const Civ::Output& Civ::rigYield(const HzRig& rig) {
  if (rig.mag >= 0 && rig.mag < int(Magnetars::CATALOGUE.size()))
    return Magnetars::CATALOGUE[size_t(rig.mag)].yield;
  return Hazard::KINDS[size_t(rig.kind)].yield;
}

Civ::Output Civ::hzYield() const {
  Output sum{};
  for (const HzRig& rig : hzRigs) {
    double share = 1;
    if (rig.kind == Hazard::MAGNETAR) {
      // Wear takes up to half the haul in a straight line: 100% when new, 75% at 350 days, and
      // nothing from 700 on.
      const double left = 1 - rig.age / WORN_OUT;
      share = left > 0 ? 0.5 + 0.5 * left : 0;
      if (rig.mag == Magnetars::HYBRID) share *= swing(rig.sys, day);
    }
    const Output& row = rigYield(rig);
    for (size_t r = 0; r < sum.size(); ++r) sum[r] += share * row[r];
  }
  return sum;
}

std::string Civ::hzYieldText(const Output& yield) {
  std::string text;
  for (size_t r = 0; r < yield.size(); ++r) {
    // Resources that aren't hauled are left out, so a yield of nothing gives an empty text.
    if (yield[r] <= 0) continue;
    text += (text.empty() ? "+" : ", +") + fixed(yield[r], yield[r] == std::floor(yield[r]) ? 0 : 1) + " " +
            lower(RES_NAMES[r]);
  }
  return text;
}

void Civ::magQuake(int sys) {
  const auto rigs = std::erase_if(hzRigs, [sys](const HzRig& r) { return r.sys == sys; });
  // A satellite still under way counts as there once it is within a day of arrival.
  const auto ships = std::erase_if(starships, [sys](const Starship& s) {
    return s.kind == SURVEY_SATELLITE && s.to == sys && s.daysLeft <= 1;
  });
  const size_t lost = rigs + ships;
  tell("STARQUAKE at " + nameOf(*this, sys) + ": the crust cracked and a gamma flash swept the system. " +
       (lost == 1 ? "Your craft there was destroyed"
        : lost    ? "All " + std::to_string(lost) + " of your craft there were destroyed"
                  : "Nothing of yours was there"));
}

void Civ::hzTick(double days) {
  // One entry per system, so several rigs at one star share a single quake roll. The map also
  // fixes the order of the rolls, and it lets magQuake erase from hzRigs while this loop runs.
  std::map<int, int> magnetars;
  for (const HzRig& rig : hzRigs)
    if (rig.kind == Hazard::MAGNETAR) magnetars[rig.sys] = rig.mag;
  for (const auto& [sys, row] : magnetars) {
    const bool hybrid = row == Magnetars::HYBRID;
    // True only when the glitch is on now and was off at the start of the step, so it isn't
    // announced again on later ticks.
    if (hybrid && Magnetars::glitch(sys, day) && !Magnetars::glitch(sys, day - days))
      tell("GLITCH at " + nameOf(*this, sys) +
           ": the hybrid's spin jumped. Your rigs there haul three times as much for a few days");
    // For a step of one day that is 0.5% at the hybrid and about 0.24% at the others.
    if (hzRand() < days / (hybrid ? 200 : 420)) magQuake(sys);
  }

  // Runs backwards so that erasing a rig doesn't shift those still to be visited. Rigs lost to a
  // quake are gone by now and aren't reported twice.
  for (size_t i = hzRigs.size(); i-- > 0;) {
    HzRig& rig = hzRigs[i];
    rig.age += days;
    const std::string after = " after " + wholeDays(rig.age) + " of mining";
    if (rig.kind == Hazard::MAGNETAR) {
      // Magnetar rigs end at a fixed age, without a roll.
      if (rig.age < WORN_OUT) continue;
      tell(rig.name + " wore out in " + nameOf(*this, rig.sys) + "'s field" + after);
    } else {
      const Hazard::Kind& star = Hazard::KINDS[size_t(rig.kind)];
      // A danger of 5 gives 0.6% a day without shielding, and about 0.25% with both technologies.
      if (hzRand() >= star.danger * 0.0012 * hzShield() * days) continue;
      tell(rig.name + " was lost to the " + std::string(star.killer) + " at " + nameOf(*this, rig.sys) +
           after);
    }
    hzRigs.erase(hzRigs.begin() + long(i));
  }
}
