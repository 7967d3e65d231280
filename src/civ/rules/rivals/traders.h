// Independent merchants: their way along the lanes, their visits to the player's worlds, and what they offer.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/outcome.h"
#include "world/random.h"

class Traders {
 public:
  enum State : int { TRAVELLING, OFFERING, TRADING, DISMISSED };  // the last three are docked

  // What becomes visible of them in the shown system.
  class Stage {
   public:
    virtual ~Stage() = default;
    virtual bool hasShip(const Trader& trader) const = 0;
    virtual bool docked(const Trader& trader) = 0;  // whether its touchdown will tell the player
    virtual void departed(const Trader& trader, bool traded) = 0;
  };

  explicit Traders(Stage& stage) : stage(stage) {}

  void tick(Civ& civ, double days);
  static bool open(const Trader& trader) { return trader.state == OFFERING || trader.state == TRADING; }

  // ---- answers to an offer
  static void greet(Trader& trader) { trader.state = TRADING; }
  static Outcome dismiss(Trader& trader);  // it leaves within a day

  // ---- pitches
  std::string pitch(const Civ& civ, const Trader& trader) const;
  static std::vector<std::string> readLines(std::string_view text);
  std::vector<std::string> closers;  // besides the built-in ones; with placeholders

 private:
  void populate(Civ& civ);
  int startStar(Civ& civ);
  int nextStop(Civ& civ, const Trader& trader, const std::vector<int>& toOwned);
  void arrive(Civ& civ, Trader& trader);
  void depart(Civ& civ, Trader& trader, const std::vector<int>& toOwned);
  void prepareOffer(Civ& civ, Trader& trader, const Colony& colony);
  std::string closer(const Civ& civ, const Trader& trader, Random& draws) const;

  Stage& stage;
};
