// The parts that ships are built from. Vessels and designs hold an index of each.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "civ/model/rules.h"

struct Civ;

namespace Hull {
enum : int { IRON, TITANIUM, COMPOSITE, RARE_METAL };
extern const std::array<std::string_view, 4> NAME, SHORT;
extern const std::array<double, 4> CARGO, TOUGH, MASS;

bool has(const Civ& civ, int hull);
std::string_view need(int hull);  // the technology
CivRules::Mats mats(const Civ& civ, int kind, int hull);
std::string blurb(int hull);
}  // namespace Hull

namespace Weapon {
enum : int { NONE, POINT_DEFENCE, RAILGUN, MISSILES };
constexpr double SALVO = 4;  // structurals and volatiles that missiles take
extern const std::array<std::string_view, 4> NAME, SHORT;
// Raid and belt are factors on what strikes the whole group.
extern const std::array<double, 4> RAID, BELT, MASS, CARGO, FIGHT;
extern const std::array<CivRules::Cost, 4> COST;
extern const std::array<CivRules::Mats, 4> MATS;

bool has(const Civ& civ, int weapon);
bool armed(const Civ& civ, int weapon);
std::string blurb(int weapon);
}  // namespace Weapon

namespace Drive {
enum : int { AUTOMATIC = -1, CHEMICAL, ION, NUCLEAR, FUSION, ANTIMATTER, KICK_AND_ION };
extern const std::array<std::string_view, 6> NAME, SHORT;
extern const std::array<int, 6> FUEL_KEY;  // the material it burns

// A trip is so many jumps, or a distance inside one system when there are none.
struct Trip {
  int hops;
  double distance;
};
// What stock must be left alone: the cargo about to leave.
struct Reserve {
  int material = CivRules::NO_MATERIAL;
  double amount = 0;
};

bool has(const Civ& civ, int drive);
std::string_view need(int drive);
double days(int drive, Trip trip);
double days(const Civ& civ, int drive, Trip trip);
double fuel(const Civ& civ, int drive, Trip trip, double mass);
double fromTanks(const Civ& civ, int drive, int system, double amount);  // of the fuel that a trip takes
bool fuelled(const Civ& civ, int drive, int system, double amount, Reserve reserve = {});
void burn(Civ& civ, int drive, int system, double amount, Reserve reserve = {});
int pick(const Civ& civ, int wanted, int system, Trip trip, double mass, Reserve reserve = {});  // or -1
std::string why(const Civ& civ, int drive, int system, double amount);  // it can't fly, or empty
}  // namespace Drive
