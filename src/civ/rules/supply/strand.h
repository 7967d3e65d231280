// Worlds without water of their own. They live on deliveries; without any they ration, riot, and break away.
#pragma once

#include <string>

#include "civ/rules/fleet_records.h"

namespace Strand {

constexpr double RESERVE = 120;  // days of fuel that a dry world orders

const S* of(const Civ& civ, int system);
bool stranded(const Civ& civ, int system);
bool outpostIn(const Civ& civ, int system);  // a world that broke away
bool dependent(const Civ& civ, int system);
double burn(const Civ& civ, int system);  // water a day
double water(const Civ& civ, int system);
double daysLeft(const Civ& civ, int system);
std::string name(const Civ& civ, int system);
std::string line(const Civ& civ, int system);  // of its card; empty where water is no matter
void day(Civ& civ, double days);

}  // namespace Strand
