// What the player's fleet and supply are made of: ships and their designs, orders, loads and sites. The rules
// for them stand in the rooms fleet and supply.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/fleet/ship_parts.h"

struct Civ;

// ---- ships

struct Dock {
  int system = 0;
  std::string body;
  bool orbital = false;
  int level = 1;
};

struct Vessel {
  enum Kind : int { FREIGHTER, TANKER, MINER, ESCORT };
  enum State : int { DOCKED, OUTBOUND, HOMEBOUND, MINING };

  std::string name;
  int kind = FREIGHTER;
  int home = 0;
  std::string homeBody;
  static constexpr int SAME = -2;
  int target = -1;      // −1: none
  int rerouted = SAME;  // the target chosen under way, for its next run
  int state = DOCKED;
  double timer = 0, legDays = 0;
  double cargo = 0;
  int runs = 0;
  std::string hold;     // why it waits
  bool convoy = false;  // it leaves with others only
  int group = 0;        // it flies in; 0 alone
  bool damaged = false;
  int drive = Drive::AUTOMATIC, driveUsed = 0;
  int hull = 0, weapon = 0;
  double refitDays = 0;

  bool away() const { return state != DOCKED; }
  int route() const { return rerouted == SAME ? target : rerouted; }  // as the player chose it
  bool stuck() const { return !away() && target >= 0 && !convoy && refitDays <= 0 && !hold.empty(); }
  double mass() const;
  double cargoFactor() const;
};

// A named kind of ship with its three parts. At least one of every kind is always there.
struct Design {
  static constexpr int WARSHIP = 4;  // after the kinds of vessel
  static constexpr size_t MOST = 16;

  std::string name;
  int kind = 0, hull = 0, weapon = 0;
  int drive = Drive::AUTOMATIC;

  double power() const;
  double tough() const;
  double cargo() const;
  double mass() const;
  std::string parts() const;  // Iron · Railgun · power 1

  static bool valid(int kind, int hull, int weapon, int drive);
  static std::string_view kindName(int kind);
  static CivRules::Cost cost(int kind, int weapon);
  static CivRules::Mats mats(const Civ& civ, int kind, int hull, int weapon);

  static std::vector<Design>& list(Civ& civ);  // puts back a default where a kind has none
  static Design* find(Civ& civ, std::string_view name);
  static Design* firstOf(Civ& civ, int kind);
  static Design* of(Civ& civ, const Vessel& vessel);  // it was built from

  // Why not, or empty.
  static std::string partsBlock(const Civ& civ, int kind, int hull, int weapon, int drive);
  static std::string add(Civ& civ, std::string_view name, int kind, int hull, int weapon, int drive);
  static std::string change(const Civ& civ, Design& design, int hull, int weapon, int drive);

  static std::string cleanName(std::string_view text);
  static std::string autoName(Civ& civ, int kind, int hull, int weapon, int drive);
};

struct FrontDelivery {
  double day = 0;
  int group = 0, system = 0;
};

// A fight or strike on the player's routes, for the views to show once.
struct Clash {
  enum Cause : int { BY_PIRATES, BY_ENEMY, BY_ROCK };
  enum Outcome : int { DESTROYED, DRIVEN_OFF, PLUNDERED, SEIZED, GOT_AWAY, TURNED_BACK, STRUCK, LOST };
  static constexpr int PLATFORM = -1;  // among guns

  int id = 0;
  int sys = 0;
  int cause = 0, outcome = 0;
  std::string vessel;
  int vesselKind = -1;
  int raider = -1;
  uint32_t color = 0;
  std::vector<int> guns;  // weapons that fired for the player
  double day = 0;
  bool armed = false;  // the vessel itself fought

  static std::string_view words(int outcome);
  static Clash& add(Civ& civ, int system, Cause cause, Outcome outcome, const Vessel* vessel = nullptr,
                    std::vector<int> guns = {});
  static std::vector<int> gunsOf(const Civ& civ, const Vessel& vessel, int system);  // its whole group's
  static std::vector<int> platformsOnly(const Civ& civ, int system, bool escorted);
};

namespace LaunchQueue {

// A launch that the player has put off to a later day.
struct Plan {
  enum Status : int { QUEUED, LAUNCHED, CANCELLED, BLOCKED };

  int id = 0;
  int system = 0;
  int kind = 0;
  int status = QUEUED;
  std::string site, target;
  std::string reason;  // it was blocked or put off
  double day = 0, created = 0;

  bool valid() const;
};

}  // namespace LaunchQueue

// ---- supply

namespace Supply {

// How far an order has come, of the latest day.
struct Status {
  enum Kind : int { WAITING, ON_ITS_WAY, NONE_SPARE, NO_FUEL, NO_LINE };

  Kind kind = WAITING;
  std::string text;  // empty before the first dispatch

  bool blocked() const { return kind == NO_FUEL || kind == NO_LINE; }  // until the player does something
};

struct Req {
  int system = 0;
  int material = 0;
  int purpose = 0;
  int source = -1;    // the only system that may serve it; -1 any
  double amount = 0;  // still wanted
  double target = 0;  // keeps the stock at this level; 0 for a plain amount
  double own = 0;     // of the target, what the player ordered beside the needs of construction sites
  double raisedDay = 0;
  Status status;
  bool siteManaged = false;

  std::string id() const;  // loads name the request they serve by it
};

struct Load {
  enum Event : int { NONE, ROCK, RAID, STORM, ENGINE, DERELICT, PIRATES };

  int id = 0;
  int from = 0, to = 0;
  int material = 0;
  int hops = 0;
  int drive = 0;
  double amount = 0;
  double daysLeft = 0, tripDays = 0;
  std::string requestId;
  bool rushed = false;
  int eventKind = NONE;
  double eventAt = 0;  // plays once so many days are left
  double eventSize = 0;
  int eventSystem = -1;
  bool eventDone = false;
};

struct RouteLog {
  double since = 0, sent = 0, lost = 0;  // of the latest 30 days
};

}  // namespace Supply

namespace Sites {

struct Site {
  int id = 0;
  int system = 0;
  int kind = 0;
  CivRules::Mats need{}, have{};
  double openedDay = 0;

  bool ready() const;
  double frac() const;
};

}  // namespace Sites

namespace Strand {

struct S {
  enum State : int { SUPPLIED, LOW, STRANDED, UNREST };

  int system = 0;
  int state = SUPPLIED;
  double strandedDays = 0;
  double tankDays = 0;       // while above 0 it draws nothing from its stock
  double rescuedDay = -1e9;  // that the latest rescue paid
};

}  // namespace Strand
