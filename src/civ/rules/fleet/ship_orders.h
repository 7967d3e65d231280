// What the player tells ships and dockyards, apart from building and refitting: where they run, on
// what, with whom, and the parts and designs of those to come.
#pragma once

#include <string>
#include <string_view>

#include "civ/rules/outcome.h"

struct Civ;
struct Vessel;

namespace ShipOrders {

Outcome route(const Civ& civ, Vessel& vessel, int system);  // -1: it stays docked
Outcome useDrive(const Civ& civ, Vessel& vessel, int drive);
Outcome holdForConvoy(Vessel& vessel, bool hold);
Outcome scrap(Civ& civ, const Vessel& vessel);
double scrapValue(const Vessel& vessel);  // structurals

// ---- of new ships
Outcome useHull(Civ& civ, int hull);
Outcome useWeapon(Civ& civ, int weapon);
Outcome renameDesign(Civ& civ, std::string_view from, std::string_view to);
Outcome removeDesign(Civ& civ, std::string_view name);

std::string driveInWords(int drive);  // auto drive, nuclear thermal drive

}  // namespace ShipOrders
