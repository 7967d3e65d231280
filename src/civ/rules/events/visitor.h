// Comets, and objects from beyond the galaxy, that pass through a star system or strike a world of it. In the
// shown system a visitor is a body that flies its way; elsewhere the visit is settled at once.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "civ/rules/events/approach.h"
#include "civ/rules/events/impact.h"
#include "world/bodies/body.h"

struct Visit {
  enum Course : int { HIT, CLOSE, WIDE };

  int sys = 0;
  int kind = Strike::COMET;
  int course = WIDE;
};

// The orbit rate is that of the world: it says how much passes in a day.
std::vector<Visit> rollVisits(const Civ& civ, int shownSystem, double orbitRate, Random& dice);

// ---- in the shown system

// The body itself, as peers get it.
struct Visitor {
  int sys = 0;
  std::string name;
  int kind = Strike::COMET;
  double mass = 0;
  bool small = true;
  OrbitState state;  // relative to the star

  BodyPtr body(const Body& star, Argb cometColor) const;
};

struct Arrival {
  Visitor visitor;
  std::string world;  // it aims at, or past
  int course = Visit::WIDE;
  double time = 0;        // of flight to there
  bool alarming = false;  // a world of the player's is about to be hit
};
// The new name is one that no body has. Nothing when there is no world to aim at.
std::optional<Arrival> rollArrival(const Sky& sky, const Visit& visit, std::string_view newName,
                                   Random& dice);
Bulletin tell(const Civ& civ, const Arrival& arrival);

// Small bodies and craft don't stop one.
bool endsVisit(const Body& visitor, const Body& other);
// A visiting body touches another. It strikes a world, once; a star swallows it, which is told.
std::optional<Strike> touch(Civ& civ, int sys, Body& visitor, const Body& other, const Body* star,
                            Random& dice);

// ---- elsewhere

struct Passage {
  int sys = 0;
  std::string visitor;
  int kind = Strike::COMET;
  double science = 0;  // for those who watched

  struct Losses {};
};
using Settled = std::variant<std::monostate, Strike, Passage>;
Settled settleVisit(const Civ& civ, const Visit& visit, std::string_view newName, Random& dice);
Passage::Losses strike(Civ& civ, const Passage& passage);
Bulletin tell(const Civ& civ, const Passage& passage, const Passage::Losses& = {});
