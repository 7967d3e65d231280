// One player's civilization: everything it owns, knows and has under way, and the rules that a day applies to
// it. It is data that the rules of fleets, rivals and war work on, too; each of those has a header of its
// own. It never draws, and tells the player what happened only through messages.
#pragma once

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "civ/model/rules.h"
#include "civ/rules/dice.h"
#include "civ/rules/fleet_records.h"
#include "civ/rules/message.h"
#include "civ/rules/records.h"
#include "civ/rules/worlds.h"

struct Civ : CivRules {
  using Colony = ::Colony;
  using CraftRec = ::CraftRec;
  using CraftPtr = std::shared_ptr<CraftRec>;
  using Seams = Worlds::Seams;

  Civ();
  Civ(const Civ&) = delete;
  Civ& operator=(const Civ&) = delete;
  static std::shared_ptr<Civ> found(std::shared_ptr<Galaxy> galaxy, int homeSys, const std::string& sysName,
                                    const std::string& homeWorld, int worldType, int species);
  std::string save() const;
  static std::vector<std::string_view> savedKeys();  // that its lines begin with
  // Null when it can't be read whole. Without its galaxy it is a record only, which no day may pass for.
  static std::shared_ptr<Civ> load(std::string_view text, std::shared_ptr<Galaxy> galaxy = nullptr);
  // For the player's own save: leaves out the lines that can't be read. Null when its head is among them.
  struct Salvaged {
    std::shared_ptr<Civ> civ;
    int lost = 0;  // lines
  };
  static Salvaged salvage(std::string_view text, std::shared_ptr<Galaxy> galaxy);
  static std::shared_ptr<Civ> upgrade(
      std::string_view text);  // one in an older form; null when that can't be

  // ---- who and when
  int species = TERRESTRIAL;
  std::string civName;
  int homeSys = 0;
  std::string homeWorld;
  double day = 0;        // the calendar; its whole numbers are midnights
  bool solo = true;      // research is quicker for one player
  std::string craftTag;  // ends the names of a joining player's craft
  int tutorialStep = -1;
  std::vector<Message> messages;  // for the player; whoever shows them empties the list

  // ---- where, from its founding or loading on
  std::shared_ptr<Galaxy> galaxy;
  std::unique_ptr<Worlds> worlds;
  Dice dice;
  void enter(std::shared_ptr<Galaxy> in);

  // ---- stocks, and the flows of the latest day
  Output res{}, rate{}, prod{}, cons{}, price{};
  std::map<int, Mats> matStock, matRate;  // of key materials, by system
  bool inDebt = false;

  // ---- knowledge
  std::array<bool, Tech::COUNT> researched{};
  std::array<bool, 14> goalFlags{};
  std::array<int, 12> slotTech;
  std::array<double, 12> slotLeft{};
  double researchBonus = 0;
  std::array<int, 7> doctrine;
  double doctrineCooldown = 0;
  std::set<std::string> doneKeys;         // studies, surveys and rewards that come once
  std::map<std::string, double> studies;  // days done of those under way
  std::set<int> visited, seen;
  bool fog = false;
  bool scopeAimed = false;
  double scopeAngle = 0;
  std::map<int, double> anomalyDays;

  // ---- colonies and craft
  std::vector<Colony> colonies, brokenAway;
  std::vector<CraftPtr> craft, lostCraft;
  int craftSeq = 0;
  std::vector<WorldOp> worldOps;
  std::map<std::string, Seams> mined;  // by world
  std::vector<SysMod> sysMods;
  double fed = 1, unrest = 0;
  bool shortage = false;
  int shortageSeen = 0;
  double crowdStrain = 0, resettled = 0;
  bool overcrowded = false, moveNoticed = false;
  int homeMoons = -1, homeMoonsUsed = 0, homeMoonScopes = 0;  // -1: not counted yet
  double gateProgress = 0;
  bool gateDone = false;

  // ---- flights for science
  std::map<std::string, double> flown;
  double flyDay = -1, flyUsed = 0, flyTotal = 0;

  // ---- between the stars
  std::vector<Starship> starships;
  std::vector<Freight> freight;
  std::vector<Trader> traders;
  double lastMerchantDay = -1e9;  // that one came to trade
  std::vector<HzRig> hzRigs;
  std::set<int> hzCharted;
  int64_t hzRoll = 0x5EED;
  std::vector<LaunchQueue::Plan> launchPlans;
  int launchSeq = 0;

  // ---- fleet and freight
  std::vector<Dock> docks;
  std::vector<Vessel> vessels;
  int vesselSeq = 0;           // numbers vessels and convoys
  int vHull = 0, vWeapon = 0;  // last chosen for new ships
  std::vector<Design> designs;
  std::vector<FrontDelivery> frontDeliveries;
  int frontSupplySys = -1;
  double fleetCredits = 0, fleetFuelBurned = 0, fleetFuelHauled = 0, fleetOre = 0;
  Mats fleetMined{};  // with the ore
  int vesselsLost = 0, beltStrikes = 0;
  std::vector<Supply::Req> supplyReqs;
  std::vector<Supply::Load> supplyLoads;
  std::map<int, Mats> supplyKeep;
  int loadSeq = 0;
  double supplyDelivered = 0, supplyLost = 0;
  std::map<std::pair<int, int>, Supply::RouteLog> routeLog;  // by its ends, the smaller first
  std::vector<Sites::Site> sites;
  int siteSeq = 0;
  std::vector<Strand::S> strands;

  // ---- others
  std::vector<Rival> rivals;
  std::vector<RCol> rivalColonies;
  bool rivalsPlaced = false;
  double reputation = 50;
  std::vector<RivalSupply::Ship> rivalShips;
  int rivalShipSeq = 0;
  std::vector<Recon::Mission> reconMissions;
  std::vector<Recon::Intel> reconIntel;
  std::map<std::string, double> reconCooldowns;
  Pirates::Base pirates;
  std::vector<Pirates::Raider> raiders;
  std::vector<Clash> clashes;
  int clashSeq = 0;
  std::map<int, int> gatePolicy;
  std::map<std::pair<int, int>, int> gateStances;  // of rivals, by gate and rival, as last seen; not saved
  std::set<int> cutOff;
  int cutOffCount = 0;
  double tollIncome = 0, tollCost = 0;

  // ---- war
  double warFleet = 0, fleetPower = 1;  // ships, and their mean strength
  double warWeariness = 0;
  double infamy = 0, armsCooldown = 0;
  int atrocities = 0, worldsTaken = 0, worldsLost = 0;
  std::vector<Tug> tugs;
  std::vector<Slug> slugs;

  // ---- stars that end. Days left, or -(day + 1) of what has happened.
  std::vector<std::pair<int, double>> novae;
  struct Encounter {
    int sys = 0, other = 0;
    double daysLeft = 0, length = 0;
    int outcome = 0;
  };
  std::vector<Encounter> collisions;

  // ================ rules

  bool has(int tech) const { return researched[size_t(tech)]; }
  bool robotic() const { return species == ROBOTIC; }
  bool aquatic() const { return species == AQUATIC; }
  void tell(std::string text) { tell(Message::PLAIN, std::move(text)); }
  void tell(Message::Kind kind, std::string text) { messages.push_back({kind, std::move(text)}); }

  void tick(double days);

  // ---- the galaxy: civ.cpp
  bool inGalaxy(int sys) const { return galaxy && sys >= 0 && sys < int(galaxy->systems.size()); }
  std::string systemName(int sys) const;
  int plainJumps(int from, int to) const;  // over closed lanes, too; 99 when there is no way
  int tagOf(int sys, std::string_view world) const;
  int wildKind(int sys) const;    // -1 outside every region
  int pocketKind(int sys) const;  // -1 outside every pocket
  double starHab(int sys) const;

  // ---- worlds: civ.cpp
  static std::string key(int sys, std::string_view world);
  Colony* colony(int sys, std::string_view world);
  const Colony* colony(int sys, std::string_view world) const;
  const Colony* homeColony() const { return colony(homeSys, homeWorld); }
  bool isHome(const Colony& c) const { return c.sys == homeSys && c.world == homeWorld; }
  bool hasColonyIn(int sys) const;
  int coloniesIn(int sys) const;     // active ones
  bool ownsColonyIn(int sys) const;  // an active one
  double totalPop() const;
  double totalCap() const;
  int colonySystems() const;
  bool canSettle(int type) const;
  bool needsDomes(int type) const;
  std::string settleBlock(int sys, std::string_view world) const;  // why not, or empty
  double modOf(int sys, int resource) const;
  Tug* tugOn(int sys, std::string_view body);

  // ---- craft of a system, by their place in the list: below, and civ.cpp
  template <typename Fits>
  const CraftRec* findCraft(int sys, Fits fits) const;  // the first that does, or null
  template <typename Fits>
  int countCraft(int sys, Fits fits) const;
  // While one lives, craft and technologies stay as they are: what a day's step asks again and again is
  // looked up instead of counted.
  class Steady {
   public:
    explicit Steady(const Civ& civ);
    ~Steady() { civ.steady = nullptr; }
    Steady(const Steady&) = delete;
    Steady& operator=(const Steady&) = delete;

   private:
    friend Civ;
    const Civ& civ;
    std::vector<std::pair<int, const CraftRec*>> craft;  // by system
    std::map<int, int> collectors;                       // in each
    bool beamsKnown = false;
  };

  // ---- ports, stations and bases: civ.cpp
  bool hasPort(int sys) const;
  static constexpr double BASE_CREW = 20;  // a star base needs to run
  static bool baseActive(const CraftRec& craft);
  const CraftRec* stationOver(const Colony& colony) const;
  double baseCrewCap() const;
  int satRange() const;
  double satDaysPerJump() const;
  struct Link {
    int a, b, jumps;
  };
  std::vector<Link> baseLinks() const;
  std::set<int> linkedSystems() const;

  // ---- studies and operations: economy/operations.cpp
  static std::string studyKey(int study, int sys, std::string_view world);
  bool studied(int sys, std::string_view world, int study) const;
  double studyProgress(int sys, std::string_view world, int study) const;
  bool opReady(int sys, std::string_view world, int op) const;
  WorldOp* worldOp(int sys, std::string_view world, int op);
  const CraftRec* crew(int sys, std::string_view world) const;
  std::string buildOp(int sys, std::string_view world, int op);
  std::map<int, int> observatories() const;

  // ---- rivals and merchants: rivals/neighbours.cpp
  Rival* rival(int id);
  const Rival* rival(int id) const;
  const RCol* rivalAt(int sys, std::string_view world) const;
  bool rivalIn(int sys) const;
  double rivalPop(int id) const;
  int rivalWorlds(int id) const;
  bool mayShare(const RCol& colony) const;
  double tradeIncome(const Rival& rival) const;  // what a pact with them brings
  double incomeFrom(const Rival& rival) const;   // by trade and rent, as things stand
  double traderBuyPrice(const Trader& trader, int resource) const;
  double traderSellPrice(const Trader& trader, int resource) const;
  bool traderBuy(Trader& trader, int resource, double amount);
  bool traderSell(Trader& trader, int resource, double amount);

  // ---- research: research/research.cpp
  int researchSlots() const;
  double popTerm() const;
  double rawResearchSpeed() const;
  double researchSpeed() const { return softSpeed(rawResearchSpeed()); }
  double myResearchDays(const Tech& tech) const;
  double researchDaysNow(const Tech& tech) const { return myResearchDays(tech) / researchSpeed(); }
  double techSci(const Tech& tech) const;
  int slotOf(int tech) const;
  int freeSlot() const;
  bool canResearch(const Tech& tech) const;
  bool research(const Tech& tech);
  bool cancelResearch(int tech);
  void tickResearch(double days);
  double speciesCap(int worldType) const;

  // ---- the way to a technology: research/tech_paths.cpp
  bool forMe(const Tech& tech) const { return tech.species == EVERY_SPECIES || tech.species == species; }
  bool techAvailable(const Tech& tech) const;
  enum : int { BLOCKED = -1, KNOWN = -2, IN_PROGRESS = -3 };
  int stepToward(int tech) const;             // the one to start on the way, or why there is none
  double techWeight(const Tech& tech) const;  // what its price counts for when steps are compared
  bool ageShortOfTechs() const;               // for the next
  std::vector<int> recommendBuffs(int count, int goal = -1) const;
  std::string techLabel(const Tech& tech) const;
  int famLevel(int family) const;
  bool techShown(const Tech& tech) const;

  // ---- what it would bring: research/tech_impact.cpp
  std::string techImpact(const Tech& tech) const;  // begins with "!" while that is nothing

  // ---- ages and goals: research/goals.cpp
  int age() const;
  int techsInTier(int tier) const;
  bool ageReady(int age) const;
  std::string pathBlockText() const;
  int nextGoal() const;
  void goal(int goal);
  void checkGoals();
  int goalsDone() const;
  bool homeMoonsReady() const;

  // ---- what technologies change, as sums and products over those of one kind: research/modifiers.cpp
  void refreshMods() const;
  double mod(Bonus kind) const;
  double mul(Bonus kind) const { return 1 + mod(kind); }
  double keep(Bonus kind) const;
  double upkeepFactor() const;
  double outMul(int resource) const;
  double sciMulNow() const;
  static constexpr double SCIENCE_KEPT = 0.75;  // of what all sources make together
  double crMulNow() const;
  double unrestMul() const { return 1 - 0.45 * unrest; }

  // ---- craft: research/modifiers.cpp
  double craftDv(int kind) const;
  double launchDv() const;
  double launchFuel(int kind, bool surface, double speed) const;
  int jumpRange() const;
  int sensorRange() const;
  double starshipDaysPerJump() const;
  std::string newCraftName(int kind);
  static std::string noPower(const CraftRec& craft);  // why it can't do anything, or empty
  int craftCount(int kind) const;

  // ---- prices: economy/costs.cpp
  Cost kindCost(int kind) const;
  Cost payloadCost(int payload) const;
  bool afford(const Cost& cost, double fuel = 0) const;
  void pay(const Cost& cost, double fuel = 0);
  std::string missing(const Cost& cost, double fuel = 0) const;  // empty when nothing is
  Mats kindMats(int kind) const;
  Mats payloadMats(int payload) const;
  double matStockOf(int sys, int material) const;
  void addMat(int sys, int material, double amount);
  bool affordMats(int sys, const Mats& mats) const;
  void payMats(int sys, const Mats& mats);
  std::string missingMats(int sys, const Mats& mats) const;
  std::string needMats(int sys, const Mats& mats);  // and orders them
  double matTotal(int material) const;
  double matRateTotal(int material) const;

  // ---- drops onto worlds: economy/costs.cpp
  bool colonyPackage(int sys, int payload) const;  // it brings its own spaceport
  Cost dropCost(int sys, int payload) const;
  Mats dropMats(int sys, int payload) const;
  bool portFromHome(int sys, int payload) const;
  struct Split {
    Mats there{}, home{};
  };
  Split dropSplit(int sys, int payload) const;
  bool affordDrop(int sys, int payload) const;
  std::string unloadSettlerKit(int sys);
  double settlers() const { return has(Tech::CRYO_SLEEP) ? 60 : 20; }

  // ---- mines and farms: economy/industry.cpp
  bool inexhaustible(int sys, std::string_view world) const;
  int maxMine() const;
  int maxMine(const Colony& colony) const;
  static Cost mineUpgradeCost(int level);
  bool canFarm(const Colony& colony) const;
  int maxFarm(const Colony& colony) const;
  static Cost farmCost(int level);
  Mats farmMats(const Colony& colony, int level) const;
  double farmYield(const Colony& colony, const Worlds::Deposits& deposits) const;
  double farmUpkeep(const Colony& colony) const;
  std::string_view farmNameOf(const Colony& colony) const;
  double energyRich(const Worlds::Deposits& deposits) const;
  double foodPerPop() const;
  bool lacksRepairs() const;  // whether robots run short of those rather than of energy
  double leftOf(int sys, std::string_view world, const Seams& reserves, size_t seam) const;
  void digOut(const Colony& colony, const Seams& reserves, int rich, const Seams& dug);
  double he3Factor(int sys, std::string_view world) const;

  // ---- living conditions: economy/conditions.cpp
  double polTarget(const Colony& colony) const;
  void polTick(double days);
  double polUnrest() const;
  std::string polLine(const Colony& colony) const;
  enum Use : int { NO_FOCUS, FARMING, MINING, TELESCOPE };
  int focus(const Colony& colony) const;
  double focusMul(const Colony& colony, Use use) const { return focus(colony) == use ? 1.2 : 1; }
  std::string focusLine(const Colony& colony) const;
  static double scopeView(const Colony& colony);
  double scopeViewSys(int sys) const;
  bool crowdOn() const { return has(Tech::INTERPLANETARY_AGE) && tutorialStep < 0; }
  void crowdTick(double days);
  double crowdShare() const;
  double crowdUnrest() const;
  double flyReward(int sys, std::string_view world, bool homeMoon, bool bonus) const;
  double flyRoom() const;

  // ---- market: economy/market.cpp
  double buyPrice(int resource) const;
  double sellPrice(int resource) const;
  bool sell(int resource, double amount);
  bool buy(int resource, double amount);

  // ---- swarms around stars: economy/swarms.cpp
  using CivRules::swarmStage;
  static bool collects(const CraftRec& craft);  // the star's light
  double dysonLight(int sys) const;
  int collectorsAt(int sys) const;
  int swarmStage(int sys) const;
  double dimming(int sys) const;
  std::vector<std::pair<int, int>> megaSwarms() const;  // system and stage
  bool hub(int sys) const;
  const std::set<int>& beamedSystems() const;
  bool shielded(int sys) const { return swarmStage(sys) >= 4; }
  double lift(int sys) const;
  void liftStars(double days);
  double gateNeed() const;
  std::string gateBlock(int sys) const;  // why not, or empty
  std::vector<std::string> swarmCard(int sys) const;

  // ---- hazard stars: fleet/hazard_rigs.cpp
  double hzRand();
  double hzShield() const;
  double flareDays(double days) const { return has(Tech::RADIATION_HARDENING) ? days * 0.5 : days; }
  static bool flareProof(int kind);
  void hzArrive(const Starship& ship);
  static const Output& rigYield(const HzRig& rig);
  Output hzYield() const;
  static std::string hzYieldText(const Output& yield);
  void hzTick(double days);

 private:
  void magQuake(int sys);

  struct Modifiers {
    int count = -1;  // of technologies they were summed over
    std::array<double, FX_COUNT> sums{}, products{};
  };
  mutable Modifiers modifiers;
  struct Beams {
    double day = -1;
    std::vector<std::pair<int, int>> swarms;
    std::set<int> systems;
  };
  mutable Beams beams;
  mutable Steady* steady = nullptr;
};

template <typename Fits>
const CraftRec* Civ::findCraft(int sys, Fits fits) const {
  if (steady) {
    const auto [first, last] =
        std::ranges::equal_range(steady->craft, sys, {}, &std::pair<int, const CraftRec*>::first);
    for (auto at = first; at != last; ++at)
      if (fits(*at->second)) return at->second;
    return nullptr;
  }
  for (const CraftPtr& c : craft)
    if (c->sys == sys && fits(*c)) return c.get();
  return nullptr;
}

template <typename Fits>
int Civ::countCraft(int sys, Fits fits) const {
  int count = 0;
  findCraft(sys, [&](const CraftRec& c) {
    count += fits(c);
    return false;
  });
  return count;
}
