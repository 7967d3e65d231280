// What the views are told of fights and strikes on the player's routes.
#include <array>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/pirates.h"

// The table follows the order of Outcome, so a new outcome needs its words at the same index:
// SEIZED is 3 and gives "seized by pirates".
std::string_view Clash::words(int outcome) {
  static constexpr std::array<std::string_view, 8> OUTCOME{
      "pirate raider destroyed", "pirate raider driven off",  "plundered by pirates", "seized by pirates",
      "got away from pirates",   "pirate raider turned back", "struck by a rock",     "lost to raiders"};
  return OUTCOME[size_t(outcome)];
}

// The reference points into civ.clashes, so the caller should fill in extras such as color before
// the next add.
Clash& Clash::add(Civ& civ, int system, Cause cause, Outcome outcome, const Vessel* vessel,
                  std::vector<int> guns) {
  constexpr size_t KEPT = 24;
  // The oldest makes room before the new one goes in, which holds the list at 24.
  if (civ.clashes.size() >= KEPT) civ.clashes.erase(civ.clashes.begin());
  Clash& c = civ.clashes.emplace_back();
  c.id = ++civ.clashSeq;
  c.sys = system;
  c.cause = cause;
  c.outcome = outcome;
  c.day = civ.day;
  if (vessel) {
    c.vessel = vessel->name;
    c.vesselKind = vessel->kind;
    // An escort counts as armed with whatever guns fired, while another vessel needs a working
    // weapon of its own. This must be read before guns is moved away below.
    c.armed = !guns.empty() && (vessel->kind == Vessel::ESCORT ||
                                (vessel->weapon != Weapon::NONE && Weapon::armed(civ, vessel->weapon)));
  }
  c.guns = std::move(guns);
  return c;
}

// An escort always finds something to fire.
static void addGun(const Civ& civ, const Vessel& v, std::vector<int>& guns) {
  if (v.weapon != Weapon::NONE && Weapon::armed(civ, v.weapon))
    guns.push_back(v.weapon);
  else if (v.kind == Vessel::ESCORT)
    guns.push_back(Weapon::POINT_DEFENCE);
}

std::vector<int> Clash::gunsOf(const Civ& civ, const Vessel& vessel, int system) {
  std::vector<int> guns;
  addGun(civ, vessel, guns);
  // Group 0 means no group: without that check all the lone vessels out flying would lend their
  // guns to each other.
  for (const Vessel& v : civ.vessels)
    if (vessel.group && &v != &vessel && v.group == vessel.group && v.away()) addGun(civ, v, guns);
  guns.insert(guns.end(), size_t(Pirates::platforms(civ, system)), PLATFORM);
  return guns;
}

std::vector<int> Clash::platformsOnly(const Civ& civ, int system, bool escorted) {
  std::vector<int> guns(size_t(Pirates::platforms(civ, system)), PLATFORM);
  if (escorted) guns.push_back(Weapon::POINT_DEFENCE);
  return guns;
}
