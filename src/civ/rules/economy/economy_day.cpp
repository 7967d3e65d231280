/*
 * Prepares the factors for one step, runs its stages in a fixed order and works the craft,
 * telescopes and flows that belong to no colony. The stages gather daily rates in civ.prod and
 * civ.cons, which settle() later multiplies by days. Costs met along the way collect in upkeepSum
 * and crewFood, and fixedFlows() charges them. Debt and shortage are updated near the end, so
 * earlier stages act on the state the last step left.
 */
#include "civ/rules/economy/economy_day.h"

#include <algorithm>

#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/war.h"

// Factors and linked systems are read once, so the whole step works with the same values even if
// something changes on the way. Members are initialised in the order of their declaration, which
// puts steady in place before linkedSystems() runs. A missing technology counts as 1: ARCOLOGIES
// and GENE_ADAPTATION together give room 1.5 * 1.25 = 1.875.
EconomyDay::EconomyDay(Civ& civ, double days)
    : civ(civ), days(days), steady(std::in_place, civ), linked(civ.linkedSystems()) {
  const auto tech = [&civ](int id, double factor) { return civ.has(id) ? factor : 1; };
  upkeep = civ.upkeepFactor();
  credits = civ.crMulNow();
  science = civ.sciMulNow();
  food = tech(Tech::HYDROPONICS, 1.25) * civ.mul(FX_FOOD) * civ.outMul(Civ::FOOD);
  structurals = tech(Tech::DEEP_CORE_MINING, 1.4) * civ.mul(FX_STRUCTURALS) * civ.outMul(Civ::STRUCTURALS);
  volatiles = tech(Tech::FUEL_REFINING, 1.4) * civ.mul(FX_VOLATILES) * civ.outMul(Civ::VOLATILES);
  exotics = civ.mul(FX_EXOTICS) * civ.outMul(Civ::EXOTICS);
  mining = tech(Tech::PROSPECTING_SENSORS, 1.25);
  room = tech(Tech::ARCOLOGIES, 1.5) * tech(Tech::GENE_ADAPTATION, 1.25) * civ.mul(FX_POP_CAP) *
         Doctrine::cap(civ);
  growth = tech(Tech::GENE_ADAPTATION, 2) * tech(Tech::ADVANCED_MEDICINE, 1.5) * civ.mul(FX_POP_GROWTH) *
           Doctrine::grow(civ) * tech(Tech::TERRACE_FARMING, 1.1);
}

// Use an object for one run only: sums such as upkeepSum, bonus and relays are not cleared here,
// and steady is gone afterwards.
void EconomyDay::run() {
  civ.prod.fill(0);
  civ.cons.fill(0);
  countDown();
  runCraft();
  runTelescopes();
  runOperations();
  // Has to follow the three stages above, which fill upkeepSum and crewFood; costs added later
  // would not be charged.
  fixedFlows();
  civ.liftStars(days);
  runColonies();

  harvestGiants();
  for (const Freight& f : civ.freight) civ.cons[Civ::CREDITS] += 0.5 * f.jumps * upkeep;
  feedGate();
  tradeWithRivals();
  settle();
  measureFood();

  runPeople();
  moods();
  // Released before the calls below, as arriving starships add to civ.craft.
  steady.reset();
  civ.hzTick(days);
  runStarships();
  civ.checkGoals();
}

void EconomyDay::countDown() {
  civ.doctrineCooldown = std::max(0.0, civ.doctrineCooldown - days);
  civ.infamy = std::max(0.0, civ.infamy - 0.01 * days);
  civ.armsCooldown = std::max(0.0, civ.armsCooldown - days);
}

void EconomyDay::runCraft() {
  for (const Civ::CraftPtr& craft : civ.craft) {
    CraftRec& c = *craft;
    // Charged before the checks below, so dormant and unplaced craft cost upkeep too.
    upkeepSum += Civ::KIND_UPKEEP[size_t(c.kind)] * upkeep;
    if (c.dormantDays > 0) {
      c.dormantDays = std::max(0.0, c.dormantDays - days);
      // A craft that wakes within the step works for all of it: with one dormant day left and a
      // step of five, it earns for five.
      if (c.dormantDays > 0) continue;
      civ.tell(c.name + " has power again");
    }
    if (!c.placed || c.world.empty()) continue;

    double& out = civ.prod[Civ::SCIENCE];
    // Debt takes away the science of satellites, labs and sensors, but study() still makes
    // progress.
    const double pays = civ.inDebt ? 0 : science;
    switch (c.kind) {
      case Civ::SURVEY_SATELLITE: out += pays; break;
      case Civ::ORBITAL_LAB: out += 3 * pays * civ.mul(FX_LAB_SCIENCE); break;
      case Civ::COMM_RELAY: relays.insert(c.sys); break;
      case Civ::HYPERSPECTRAL_IMAGER:
      case Civ::ORBITAL_IMAGER:
      case Civ::RING_SURVEYOR:
      case Civ::SUBSURFACE_RADAR:
        out += 0.5 * pays;
        study(c);
        break;
      case Civ::STAR_BASE: runBase(c); break;
      case Civ::DYSON_COLLECTOR: runCollector(c); break;
      default: break;
    }
  }
}

void EconomyDay::runBase(CraftRec& base) {
  const double before = base.crew;
  if (civ.shortage) {
    // The fixed 0.2 lets a small crew really reach zero. A crew of 10 loses 0.3 + 0.2 = 0.5 a day.
    base.crew = std::max(0.0, base.crew - (0.03 * base.crew + 0.2) * days);
    // Compares with the crew before the loss, so the message comes once, as the base falls below
    // the limit.
    if (before >= Civ::BASE_CREW && base.crew < Civ::BASE_CREW)
      civ.tell(base.name + " is understaffed: no food reaching its crew");
  } else if (!civ.inDebt) {
    // A base without a colony or link nearby still gains crew, at 0.7 a day instead of 2. In debt,
    // with no shortage, the crew stays as it is.
    const bool supplied = civ.ownsColonyIn(base.sys) || linked.contains(base.sys);
    const double grown = base.crew + (supplied ? 2 : 0.7) * days * civ.mul(FX_POP_GROWTH);
    base.crew = std::min(civ.baseCrewCap(), grown);
  }
  crewFood += civ.foodPerPop() * base.crew / 100;
  if (base.crew >= Civ::BASE_CREW && !civ.inDebt) {
    civ.prod[Civ::CREDITS] += base.crew * 0.05 * credits;
    civ.prod[Civ::SCIENCE] += 1.5 * science;
  }
}

void EconomyDay::runCollector(CraftRec& c) {
  double earns = civ.mul(FX_DYSON_OUTPUT) * civ.dysonLight(c.sys);
  // The boost is applied before its days are counted down, so one that ends within the step still
  // counts for the whole step.
  if (c.boostDays > 0) {
    earns *= c.boostFactor;
    c.boostDays = std::max(0.0, c.boostDays - days);
  }
  civ.prod[Civ::CREDITS] += 30 * earns;
  civ.prod[Civ::SCIENCE] += 6 * science * earns * (civ.shielded(c.sys) ? 2 : 1);
  if (civ.robotic()) civ.prod[Civ::FOOD] += 4 * earns;
}

void EconomyDay::runTelescopes() {
  for (const Colony& c : civ.colonies) {
    if (!c.telescope) continue;
    // Upkeep is due in debt as well; only the science stops.
    upkeepSum += 0.3 * upkeep;
    if (!civ.inDebt)
      civ.prod[Civ::SCIENCE] += 1.5 * science * Civ::scopeView(c) * civ.focusMul(c, Civ::TELESCOPE);
  }
}

void EconomyDay::fixedFlows() {
  Output &made = civ.prod, &used = civ.cons;
  if (civ.has(Tech::DEEP_SPACE_TELESCOPE)) made[Civ::SCIENCE] += 2 * science;
  made[Civ::SCIENCE] += civ.mod(FX_SCIENCE_PER_DAY) * science;
  made[Civ::CREDITS] += civ.mod(FX_CREDITS_PER_DAY) * credits;
  made[Civ::CREDITS] += civ.tollIncome;
  used[Civ::CREDITS] += civ.tollCost;
  used[Civ::CREDITS] += upkeepSum;
  if (civ.warFleet > 0) {
    used[Civ::CREDITS] += civ.warFleet * War::shipUpkeep(civ) * upkeep;
    used[Civ::VOLATILES] += War::SHIP_VOLATILES * civ.warFleet;
  }
  used[Civ::FOOD] += crewFood;
}
