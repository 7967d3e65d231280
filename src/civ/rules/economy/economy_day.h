// One step of a civilization's economy, over any span of days. Everything here is a rate a day; the stocks
// change once, at the balance. What depends on debt or famine sees those of the step before.
#pragma once

#include <optional>
#include <set>

#include "civ/rules/civ.h"

class EconomyDay {
 public:
  EconomyDay(Civ& civ, double days);
  void run();

 private:
  using Output = Civ::Output;

  // ---- economy_day.cpp: craft and flows that don't depend on worlds
  void countDown();
  void runCraft();
  void runBase(CraftRec& base);
  void runCollector(CraftRec& collector);
  void runTelescopes();
  void fixedFlows();

  // ---- economy_operations.cpp
  void study(const CraftRec& sensor);
  void runOperations();
  void operate(WorldOp& op);

  // ---- economy_colonies.cpp
  struct Ground {  // what a world offers a colony today
    int tag = 0;
    int wild = -1, pocket = -1;
    Worlds::Deposits deposits;
    std::optional<Worlds::Seams> reserves;  // while they can run out
    int rich = 0;
    double fields = 1;  // the player's part of them, where two peoples live
  };
  void runColonies();
  void runColony(Colony& c);
  void connect(Colony& c) const;
  Ground survey(const Colony& c) const;
  double capOf(const Colony& c, const Ground& g);
  void people(Colony& c, const Ground& g, Output& made, Output& used);
  void mine(const Colony& c, const Ground& g, Output& made, Output& used) const;
  void ruins(const Colony& c, Output& made) const;
  void harvest(const Colony& c, const Ground& g, Output& made) const;
  void scale(const Colony& c, const Ground& g, Output& made) const;
  void dig(const Colony& c, const Ground& g, const Output& made);
  void deliver(Colony& c, const Output& made, const Output& used);

  // ---- economy_balance.cpp
  void harvestGiants();
  void feedGate();
  void tradeWithRivals();
  void settle();
  void measureFood();

  // ---- economy_people.cpp
  void runPeople();
  bool feed(Colony& c) const;  // whether it is hungry
  void starve(Colony& c);
  void grow(Colony& c);
  void moods();

  // ---- economy_arrivals.cpp
  void runStarships();
  void dock(const Starship& transport);
  void arrive(const Starship& ship);

  // Kinds of hidden pocket that colonies thrive in.
  enum Pocket : int { GARDEN = 4, FORGE, RELIQUARY, SHIMMER };

  Civ& civ;
  const double days;
  std::optional<Civ::Steady> steady;  // until craft may be lost
  const std::set<int> linked;
  double upkeep, credits, food, structurals, volatiles, exotics, science;  // factors
  double mining, room, growth;
  std::set<int> relays;  // systems with a working Comm Relay
  double upkeepSum = 0;  // credits of craft, telescopes and operations
  double crewFood = 0;
  double bonus = 0;        // on research, by tags
  double partsNeeded = 0;  // structurals that keep connected robots going
  double foodDays = 99, surplus = 1;
  double leastFed = 1;
};
