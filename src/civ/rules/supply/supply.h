// Key materials on their way between the player's systems. Systems ask in standing requests; once a day
// whatever has material to spare sends loads along the freight lines: who can fill one, then who is nearest.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet_records.h"

namespace Supply {

// Smaller ones are served first.
enum Purpose : int { NO_PURPOSE, EMERGENCY, ORDER, BUILD, FUEL, STOCK_LEVEL };
extern const std::array<std::string_view, 6> P_NAME;
extern const std::array<double, 7> KEEP_STEPS;

// ---- requests
Req* request(Civ& civ, int system, int material, int purpose, int source, bool takeMax, double amount);
Req* find(Civ& civ, int system, int material, int purpose, int source = -1);
Req* byId(Civ& civ, std::string_view id);
Load* loadById(Civ& civ, int id);
Load* soonest(Civ& civ, int system, int material);  // to arrive there, or null
bool canRaise(const Req& req);
void raise(Civ& civ, const Req& req);  // one class up
void cancel(Civ& civ, const Req& req);
double leastMissing(const Civ& civ, int system, int material);  // of a stock level, before a load leaves
double keepOf(const Civ& civ, int system, int material);
void setKeep(Civ& civ, int system, int material, double level);
double incoming(const Civ& civ, int system, int material);
double nextArrival(const Civ& civ, int system);  // days; 0 when nothing comes
std::string days(double days);                   // about 3 days
double rushFuel(const Load& load);
std::string rush(Civ& civ, Load& load);  // why not, or empty

// ---- lines. An edge joins two systems; each connection behind it carries a load a day.
struct Edge {
  int a, b, jumps, lines;
};
struct Step {
  int distance, edge;
};
using Paths = std::map<int, Step>;
std::vector<Edge> lines(const Civ& civ);
Paths paths(const std::vector<Edge>& edges, int start);
bool hub(const Civ& civ, int system);
bool reachable(const Civ& civ, int system);
std::string reachNote(const Civ& civ, int system);
struct Port {
  int system, jumps;
};
Port nearestPort(const Civ& civ, int to);  // of the network, where a new line can begin; 99 jumps without one

// ---- routes and what may happen on them
struct Risk {
  double rock, raid, storm, engine, derelict;
  int belt, enemy;  // first on the way; -1 none
};
std::vector<int> hops(const Civ& civ, int from, int to);  // without the start; at least the end
bool enemyIn(const Civ& civ, int system);
bool escorted(const Civ& civ, int a, int b);
Risk risk(const Civ& civ, int from, int to);
struct Danger {
  enum Level : int { LOW, MODERATE, HIGH };
  Level level;
  std::string text;
};
Danger danger(const Civ& civ, int from, int to);
RouteLog& routeLog(Civ& civ, int a, int b);
std::string runName(const Civ& civ, const Load& load);  // Sol–Vega run

// ---- the day
void day(Civ& civ, double days);
double hold(const Civ& civ);  // the most that one load carries
double loadMass(const Civ& civ, double amount);
void roll(Civ& civ, Load& load);  // what will happen to it
void happen(Civ& civ, Load& load);

}  // namespace Supply
