// Ship designs: what they can do, what they cost, and the list that the player keeps.
#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/words.h"
#include "store/text.h"

namespace {

// One for each kind, which list relies on to bring back a missing kind. Parts not given here take
// the defaults of Design.
const std::array<Design, 5> DEFAULTS{{{"Freighter", Vessel::FREIGHTER},
                                      {"Tanker", Vessel::TANKER},
                                      {"Miner", Vessel::MINER},
                                      {"Escort", Vessel::ESCORT, Hull::IRON, Weapon::RAILGUN},
                                      {"Warship", Design::WARSHIP, Hull::IRON, Weapon::RAILGUN}}};

constexpr size_t LONGEST_NAME = 24;
constexpr CivRules::Cost WARSHIP_COST{120, 0, 200, 60, 0};  // with a railgun

std::string plain(double value) {
  // Two decimals are asked for so that the trimming stops at the point: "10.00" becomes "10" and
  // "1.50" becomes "1.5".
  std::string text = Civ::fixed(value, 2);
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  return text;
}

// Case doesn't matter. The pointer goes into civ.designs, so it is lost when a design is added.
Design* named(Civ& civ, std::string_view name) {
  for (Design& d : civ.designs)
    if (lower(d.name) == lower(name)) return &d;
  return nullptr;
}

// As many of its words as fit.
std::string wordsWithin(std::string name, size_t most) {
  // A space right at the limit counts too, so a word that ends exactly there is kept.
  if (name.size() > most) name.resize(name.rfind(' ', most));
  return name;
}

// The name, or the name with the first number that makes it new.
std::string unused(Civ& civ, const std::string& name) {
  std::string text = name;
  for (int n = 2; named(civ, text); ++n) text = name + " " + std::to_string(n);
  return text;
}

}  // namespace

double Design::power() const {
  // Weapons are measured against the railgun, which gives 1, so a warship with a railgun is worth
  // its hull's toughness.
  return Hull::TOUGH[size_t(hull)] * Weapon::FIGHT[size_t(weapon)] / Weapon::FIGHT[Weapon::RAILGUN];
}

double Design::tough() const { return Hull::TOUGH[size_t(hull)]; }

double Design::cargo() const {
  // Relies on ESCORT and WARSHIP being the highest kinds: neither carries cargo.
  return kind >= Vessel::ESCORT ? 0 : Hull::CARGO[size_t(hull)] * Weapon::CARGO[size_t(weapon)];
}

double Design::mass() const {
  // V_MASS has no entry for a warship, so it weighs as an escort. The hull scales the ship's mass
  // but not the weapon's.
  return Logistics::V_MASS[size_t(std::min<int>(kind, Vessel::ESCORT))] * Hull::MASS[size_t(hull)] +
         Weapon::MASS[size_t(weapon)];
}

std::string Design::parts() const {
  const std::string_view choice = drive == Drive::AUTOMATIC ? "Auto drive" : Drive::SHORT[size_t(drive)];
  return std::string(Hull::SHORT[size_t(hull)]) + " · " + std::string(Weapon::SHORT[size_t(weapon)]) + " · " +
         (kind == WARSHIP ? "power " + plain(power()) : std::string(choice));
}

// Guards the table lookups, where these numbers serve as indexes. A part added after the last
// hull, weapon or drive named here is refused until the limit moves. Warships have no choice of
// drive.
bool Design::valid(int kind, int hull, int weapon, int drive) {
  return kind >= 0 && kind <= WARSHIP && hull >= 0 && hull <= Hull::RARE_METAL && weapon >= 0 &&
         weapon <= Weapon::MISSILES && drive >= Drive::AUTOMATIC && drive <= Drive::KICK_AND_ION &&
         (kind != WARSHIP || drive == Drive::AUTOMATIC);
}

std::string_view Design::kindName(int kind) {
  return kind == WARSHIP ? std::string_view("Warship") : Logistics::V_NAME[size_t(kind)];
}

CivRules::Cost Design::cost(int kind, int weapon) {
  CivRules::Cost cost = kind == WARSHIP ? WARSHIP_COST : Logistics::V_COST[size_t(kind)];
  for (size_t r = 0; r < cost.size(); ++r) {
    cost[r] += Weapon::COST[size_t(weapon)][r];
    // WARSHIP_COST already holds a railgun, so its price comes off again: with a railgun the cost
    // stays at WARSHIP_COST, and a cheaper weapon can't push an entry below zero.
    if (kind == WARSHIP) cost[r] = std::max(0.0, cost[r] - Weapon::COST[Weapon::RAILGUN][r]);
  }
  return cost;
}

// A warship takes only what its parts need beyond the common ones.
CivRules::Mats Design::mats(const Civ& civ, int kind, int hull, int weapon) {
  const CivRules::Mats& gun = Weapon::MATS[size_t(weapon)];
  CivRules::Mats bill = Hull::mats(civ, std::min<int>(kind, Vessel::ESCORT), hull);
  if (kind != WARSHIP) {
    for (size_t m = 0; m < bill.size(); ++m) bill[m] += gun[m];
    return bill;
  }
  // An iron hull and a railgun are the common parts, so a warship made of just those needs no
  // materials at all. Hull and gun are held at zero apart, so a saving on one doesn't pay for the
  // other.
  const CivRules::Mats common = Hull::mats(civ, Vessel::ESCORT, Hull::IRON);
  for (size_t m = 0; m < bill.size(); ++m)
    bill[m] = std::max(0.0, bill[m] - common[m]) + std::max(0.0, gun[m] - Weapon::MATS[Weapon::RAILGUN][m]);
  return bill;
}

std::vector<Design>& Design::list(Civ& civ) {
  // A kind is covered by any design of that kind, whatever its name. If the player called a
  // freighter "Miner" and has no miner, the default returns as "Miner 2". Adding may move the
  // vector, so older pointers to designs don't survive this call.
  for (const Design& d : DEFAULTS) {
    const bool there = std::any_of(civ.designs.begin(), civ.designs.end(),
                                   [&d](const Design& other) { return other.kind == d.kind; });
    if (there) continue;
    Design back = d;
    back.name = unused(civ, d.name);
    civ.designs.push_back(std::move(back));
  }
  return civ.designs;
}

Design* Design::find(Civ& civ, std::string_view name) {
  // Defaults are put back first, since that could move the design about to be found.
  list(civ);
  return named(civ, cleanName(name));
}

Design* Design::firstOf(Civ& civ, int kind) {
  for (Design& d : list(civ))
    if (d.kind == kind) return &d;
  return nullptr;
}

Design* Design::of(Civ& civ, const Vessel& v) {
  Design* alike = nullptr;
  for (Design& d : list(civ)) {
    if (d.kind != v.kind || d.hull != v.hull || d.weapon != v.weapon) continue;
    // An exact match wins at once; otherwise the first design with the same hull and weapon but
    // another drive will do. Null when there is neither.
    if (d.drive == v.drive) return &d;
    if (!alike) alike = &d;
  }
  return alike;
}

std::string Design::partsBlock(const Civ& civ, int kind, int hull, int weapon, int drive) {
  const bool guns = civ.has(Tech::WARSHIPS);
  // This check has to be first, because the later ones use the numbers to look up names and needs.
  if (!valid(kind, hull, weapon, drive)) return "That isn't a ship design";
  if (kind == WARSHIP && !guns) return "Research Warships first (Stations branch)";
  if (kind == WARSHIP && weapon == Weapon::NONE) return "A warship needs a weapon";
  if (kind == Vessel::ESCORT && !guns) return "Escorts need Warships";
  if (kind == Vessel::MINER && !civ.has(Tech::ASTEROID_TRACKING)) return "Miners need Asteroid Tracking";
  if (!Hull::has(civ, hull))
    return std::string(Hull::NAME[size_t(hull)]) + " needs " + std::string(Hull::need(hull));
  if (weapon != Weapon::NONE && !guns) return "Weapons need Warships";
  if (drive == Drive::AUTOMATIC || Drive::has(civ, drive)) return {};
  return std::string(Drive::NAME[size_t(drive)]) + " needs " + std::string(Drive::need(drive));
}

std::string Design::add(Civ& civ, std::string_view text, int kind, int hull, int weapon, int drive) {
  Design made{cleanName(text), kind, hull, weapon, drive};
  if (made.name.empty()) return "Give the design a name";
  // find has put back the defaults by now, so they count towards the limit below.
  if (find(civ, made.name)) return "You already have a design called " + made.name;
  if (list(civ).size() >= MOST) return "You can keep 16 designs: remove one first";
  if (std::string why = partsBlock(civ, kind, hull, weapon, drive); !why.empty()) return why;
  civ.designs.push_back(std::move(made));
  return {};
}

std::string Design::change(const Civ& civ, Design& design, int hull, int weapon, int drive) {
  // All the parts are checked before one is written, so a refused change leaves the design as it
  // was. Vessels already built keep their parts, since buildDesign copies them.
  if (std::string why = partsBlock(civ, design.kind, hull, weapon, drive); !why.empty()) return why;
  design.hull = hull;
  design.weapon = weapon;
  design.drive = drive;
  return {};
}

std::string Design::cleanName(std::string_view text) {
  const auto tidy = [](std::string_view raw) {
    std::string name;
    for (char c : raw) {
      const bool blank = c == ' ' || c == '\t' || c == '\n';
      if (!blank || (!name.empty() && name.back() != ' ')) name += blank ? ' ' : c;
    }
    if (!name.empty() && name.back() == ' ') name.pop_back();
    return name;
  };
  // Tidied twice because the cut at 24 can leave a blank at the end. Runs of blanks become one
  // space, so "  Big   ship " gives "Big ship".
  return tidy(utf16Prefix(tidy(text), LONGEST_NAME));
}

std::string Design::autoName(Civ& civ, int kind, int hull, int weapon, int drive) {
  std::string name;
  const auto add = [&name](std::string_view word) { name += std::string(word) + " "; };
  // Common choices go unnamed: an iron hull, the automatic drive and a warship's railgun. An
  // escort with a railgun still gets the word.
  if (hull != Hull::IRON) add(Hull::SHORT[size_t(hull)]);
  if (weapon == Weapon::POINT_DEFENCE)
    add(kind == WARSHIP ? "Point-defence" : "Armed");
  else if (weapon != Weapon::NONE && !(kind == WARSHIP && weapon == Weapon::RAILGUN))
    add(Weapon::SHORT[size_t(weapon)]);
  if (drive != Drive::AUTOMATIC) add(Drive::SHORT[size_t(drive)]);
  name += lower(kindName(kind));
  name[0] = char(std::toupper(static_cast<unsigned char>(name[0])));
  name = wordsWithin(name, LONGEST_NAME);
  list(civ);
  // Cutting to 21 leaves room for the space and two digits that unused may add.
  return named(civ, name) ? unused(civ, wordsWithin(name, LONGEST_NAME - 3)) : name;
}
