// What a civilization is made of: its colonies and craft, what it has under way, and the others it deals
// with. Systems are indexes into the galaxy; a world is a system and a name.
#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "civ/model/rules.h"

struct Body;

struct Colony {
  int sys = 0;
  std::string world, sysName;
  int type = 0;
  bool moon = false;
  double mass = 0;                       // 0: usual for the type
  std::optional<CivRules::Zones> zones;  // without: usual for the type

  double pop = 0;       // millions
  bool active = false;  // settled; else an outpost of machines
  int mineLevel = 0, farmLevel = 0;
  bool spaceport = false, telescope = false;
  double reserve = 0;  // people waiting to settle, or units powered down
  double pollution = 0;
  CivRules::Output stock{};  // of its own, while it isn't connected
  double fedLevel = 1;

  // Of the latest day.
  bool connected = false, hungry = false, foodLimited = false;
  bool hasWater = false, waterChecked = false;
  CivRules::Output out{};
  double cap = 0;
  double rivalPop = 0;  // of another people on the same world

  double share() const { return pop > 0 ? pop / (pop + std::max(0.0, rivalPop)) : 0; }
};

struct CraftRec {
  int sys = 0;
  int kind = 0;
  std::string name;
  std::string world;  // it orbits; empty when it orbits none
  bool placed = false;

  // Relative to the body called ref. A NaN x: not placed yet.
  std::string ref;
  double x = 0, y = 0, vx = 0, vy = 0;
  double dv = 0;
  double extraValue = 0;
  std::weak_ptr<Body> live;  // while its system is shown

  std::string launchBody, launchParent;
  std::string destName;  // of its autopilot
  double dormantDays = 0;
  double boostDays = 0, boostFactor = 1;  // on its output
  double crew = 0;
  bool inbound = false;  // out of interstellar space

  // Of its flight on show; not saved.
  std::string refusedAt;     // the world where it lacked the delta-v to brake
  bool viaWormhole = false;  // it comes out of one
  double wormCooldown = 0;   // on the galaxy's clock; until then no mouth takes it
  int courseCheckFrame = 0;  // before which its autopilot doesn't look again

  bool arriving() const { return std::isnan(x); }
};

struct Starship {
  int from = 0, to = 0;
  double daysLeft = 0, daysTotal = 0;
  std::string name, toName;
  int kind = CivRules::COLONY_STARSHIP;
  double crew = 0;
  int hazard = 0;  // kind of the hazard star it goes to, plus 1
  enum Mode { TRIP, HARDENED_SURVEY, RIG };
  int hzMode = TRIP;
};

struct Freight {
  int fromSys = 0, toSys = 0, jumps = 0;
  bool cut = false;  // every route crosses closed lanes
};

struct WorldOp {
  int sys = 0;
  int kind = 0;
  int level = 0;
  std::string world;
  double repairDays = 0;
  CivRules::Output out{};  // of the latest day
  bool running = false;
  std::string status;
};

// What a star event leaves of a system's output.
struct SysMod {
  int sys = 0;
  int res = 0;
  double factor = 0;
  double days = 0;
  std::string text;
};

struct HzRig {
  int sys = 0;
  int kind = 0;
  int mag = -1;  // of the magnetar catalogue
  std::string name;
  double age = 0;  // days of mining
};

struct Slug {
  int sys = 0;
  std::string target, name;
  double hitChance = 0;
  double arriveDay = 0;
};

struct Tug {
  int sys = 0;
  int mode = 0;
  std::string body, host;
  double burnLeft = 0, burnDays = 0;
  bool running = false;
};

struct RCol {
  int rival = 0;
  int sys = 0;
  std::string world;
  int type = 0;
  bool moon = false;
  double mass = 0;
  double pop = 0, cap = 0;
  double unsuppliedDays = 0;
  double supplyDays = 0, cycleDays = 0;  // to the next supply run to it, and the next building run from it
};

struct Rival {
  int id = 0;
  std::string name, polity;
  int species = 0;
  uint32_t color = 0;
  int capitalSys = 0;
  std::string capitalWorld;
  double techLevel = 1;
  double mood = 0;   // -100 to 100
  double trust = 0;  // what its mood tends to, before all else
  bool met = false, eliminated = false;
  double expandDays = 0;

  // Agreements.
  bool trade = false, cohabit = false;
  int leaseSys = -1;  // a world of theirs with room for the player's people
  std::string leaseWorld;
  double leaseRent = 0;  // a month
  int rentSys = -1;      // a world of the player's with room for theirs
  std::string rentWorld;
  double rentIncome = 0;
  bool chartsShared = false, institute = false;
  bool passage = false;
  double passageDays = 0, passageGrant = 0;  // bought by the player, and by them
  double giftCooldown = 0, emigrationCooldown = 0;
  int borderCount = 0;
  int swarmCount = 0;
  bool swarmCounted = false;

  // What they propose.
  int proposalKind = 0;
  int proposalSys = -1;
  std::string proposalWorld;
  double proposalValue = 0, proposalDays = 0;
  double nextProposalDays = 120;
  int proposals = 0;

  // War with the player, and what others' wars make of them.
  bool atWar = false, playerStarted = false;
  bool defending = false;  // the front is a world of the player's
  int frontSys = -1;
  std::string frontWorld;
  double siege = 0;
  double warStrength = 0, weariness = 0;
  double truceDays = 0, warDays = 0;
  int warCause = 0, warGoal = 99, warTaken = 0;
  double brokeTreatyDays = 0, attackedDays = 0, blockadeGrievance = 0;  // grounds for war
  std::string claims;                                                   // "12:Ares;40:Kel IV"
  int stance = 0;
  double tradeFreeze = 0;
  double aid = 0;  // days to the next delivery
  double lentShips = 0;

  // Gates.
  bool cutByPlayer = false, blockadeNoted = false;
  double blockadeDays = 0;

  double fortressProgress = 0;
  bool fortressBuilt = false;

  std::string full() const { return name + " " + polity; }
};

struct Trader {
  std::string ship, captain;
  int at = -1, from = -1, to = -1;  // docked at, or under way between
  double travelLeft = 0, travelDays = 0, stayLeft = 0;
  std::array<int, 3> cargoOrigin{-1, -1, -1}, cargoRes{-1, -1, -1};
  std::array<std::string, 3> cargoName;   // of its origin
  int bargain = -1, wanted = -1;          // resources it sells cheaply, and pays a premium for
  std::array<double, 6> stock{}, room{};  // it sells, and still buys
  int state = 0;
  std::string dockWorld, pitch;
  int64_t seed = 0;

  int carried(int res) const;  // place of what it brought from elsewhere; -1 none
  bool carries(int res) const { return carried(res) >= 0; }
};

namespace RivalSupply {

struct Ship {
  enum Kind : int { SUPPLY_RUN, SETTLER_SHIP, CONSTRUCTION_RUN };

  int id = 0;
  int rival = 0;
  int kind = SUPPLY_RUN;
  int at = 0, next = -1, to = 0;
  double hopDays = 0;
  std::string world;
  int type = 0;  // of the world to settle
  bool moon = false;
  double mass = 0;
  int hull = -1, weapon = -1, drive = -1;  // -1: what its people have now
};

}  // namespace RivalSupply

namespace Recon {

using Holdings = std::map<int, int>;  // weight by system: 150 the home system, 110 any other

struct Mission {
  enum State : int { OUTBOUND, RETURNING };

  std::string key, target;
  double startDay = 0, length = 0, daysLeft = 0;
  double shipStrength = 1;
  int state = OUTBOUND;
  uint32_t color = 0;
  int homeSys = -1;
  double chartDay = 0;
  std::string charts;
};

struct Intel {
  std::string key, name;
  uint32_t color = 0;
  int homeSys = -1;
  double takenDay = 0, expiresDay = 0;
  bool partial = false;
  Holdings holdings;

  bool expired(double day) const { return day >= expiresDay; }
  double remainingDays(double day) const { return expired(day) ? 0 : expiresDay - day; }
  bool outdated(double day) const { return !expired(day) && day - takenDay >= 180; }
};

}  // namespace Recon

namespace Pirates {

struct Raider {
  enum State : int { HEADING_OUT, LYING_IN_WAIT, HEADING_HOME };

  int id = 0;
  int at = 0, next = -1;
  double hopDays = 0;
  int target = -1;
  int state = HEADING_OUT;
  double waitDays = 0;
  double loot = 0;

  int position() const;  // it enters the next system in the middle of a hop
};

struct Base {
  int system = -1;
  double health = 0;  // 0 to 1
  double raidTimer = 0, cooldown = 0;
  double hoard = 0;
  double regroupDays = 0;  // of the player's fleet
  int raiderSeq = 0, raidersSunk = 0, stormed = 0;

  bool there() const { return system >= 0; }
};

}  // namespace Pirates
