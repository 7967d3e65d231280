// What things cost, and what of it is there. Resources are the civilization's; key materials lie in the
// system where something is built.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/tech_factors.h"
#include "store/text.h"

static double structuralsFactor(const Civ& civ) {
  // The floor of 0.2 holds for the first factor alone; the technologies still lower the result
  // beyond it.
  return std::max(0.2, civ.keep(FX_BUILD_STRUCTURALS)) * TechFactors::nanofabrication(civ) *
         (civ.has(Tech::SELF_REPLICATION) ? 0.8 : 1);
}

static void scaleColony(const Civ& civ, Civ::Cost& cost) {
  for (double& c : cost) c = Civ::halfUp(c * Doctrine::colonyCost(civ));
}

Civ::Cost Civ::kindCost(int kind) const {
  Cost cost = KIND_COST[size_t(kind)];
  cost[STRUCTURALS] *= structuralsFactor(*this);
  if (kind == COLONY_STARSHIP) {
    if (has(Tech::CRYO_SLEEP)) cost[FOOD] *= 0.5;
    // Comes after the halving and replaces it: with living ships no food is needed, whatever else
    // is known.
    if (has(Tech::LIVING_SHIPS)) cost[FOOD] = 0;
    scaleColony(*this, cost);
  }
  return cost;
}

Civ::Cost Civ::payloadCost(int payload) const {
  Cost cost = PAYLOAD_COST[size_t(payload)];
  cost[STRUCTURALS] *= structuralsFactor(*this);
  if (payload == SETTLEMENT_POD) scaleColony(*this, cost);
  return cost;
}

// Fuel comes out of volatiles on top of the price, so both are tested as one sum.
bool Civ::afford(const Cost& cost, double fuel) const {
  for (size_t r = 0; r < cost.size(); ++r)
    if (res[r] < cost[r] + (r == VOLATILES ? fuel : 0)) return false;
  return true;
}

void Civ::pay(const Cost& cost, double fuel) {
  // Tests nothing itself. Without afford first, with the same fuel, resources would fall below
  // zero.
  for (size_t r = 0; r < cost.size(); ++r) res[r] -= cost[r];
  res[VOLATILES] -= fuel;
}

// To what fmt shows, or the last hundredth that is missing would read as nothing.
static double roundUp(double amount) {
  const double step = amount < 10 ? 0.1 : amount < 1e3 ? 1 : amount < 1e4 ? 100 : amount < 1e6 ? 1e3 : 1e5;
  // 4.02 becomes 4.1, and 1234 becomes 1300. The small deduction keeps an amount already on a step
  // from climbing one more through rounding errors.
  return std::ceil(amount / step - 1e-6) * step;
}

std::string Civ::missing(const Cost& cost, double fuel) const {
  std::string list;
  for (size_t r = 0; r < cost.size(); ++r) {
    const double short_ = cost[r] + (r == VOLATILES ? fuel : 0) - res[r];
    if (short_ > 0) list += (list.empty() ? "" : ", ") + fmt(roundUp(short_)) + " " + lower(RES_NAMES[r]);
  }
  return list.empty() ? list : "Need " + list + " more";
}

// ---- key materials

static Civ::Mats recipe(const Civ& civ, Civ::Mats mats) {
  const double factor = TechFactors::nanofabrication(civ) * (civ.has(Tech::SELF_REPLICATION) ? 0.8 : 1);
  // Each material is rounded by itself, so a package of two recipes adds up rounded parts.
  for (double& m : mats) m = Civ::halfUp(m * factor);
  return mats;
}

Civ::Mats Civ::kindMats(int kind) const { return recipe(*this, KIND_MATS[size_t(kind)]); }
Civ::Mats Civ::payloadMats(int payload) const { return recipe(*this, PAYLOAD_MATS[size_t(payload)]); }

double Civ::matStockOf(int sys, int material) const {
  // Looks without creating an entry, so asking about a system leaves the stock map as it was.
  const auto at = matStock.find(sys);
  return at == matStock.end() ? 0 : at->second[size_t(material)];
}

void Civ::addMat(int sys, int material, double amount) {
  // Creates the system's entry if need be. Zero and negative amounts are ignored, so this can't be
  // used to take away.
  if (amount > 0) matStock[sys][size_t(material)] += amount;
}

// Nobody orders less than half a unit, so no build waits for that.
static double lacking(const Civ& civ, int sys, const Civ::Mats& mats, size_t material) {
  const double short_ = mats[material] - civ.matStockOf(sys, int(material));
  return short_ > 0.5 ? short_ : 0;
}

bool Civ::affordMats(int sys, const Mats& mats) const {
  // A stranded system builds nothing, however full its stores are.
  if (Strand::stranded(*this, sys)) return false;
  for (size_t m = 0; m < mats.size(); ++m)
    if (lacking(*this, sys, mats, m) > 0) return false;
  return true;
}

void Civ::payMats(int sys, const Mats& mats) {
  const auto at = matStock.find(sys);
  if (at == matStock.end()) return;
  // Takes no more than is there, since affordMats lets up to half a unit be missing. With 9.6 in
  // store for a need of 10, the stock ends at 0 and not at −0.4.
  for (size_t m = 0; m < mats.size(); ++m) at->second[m] -= std::min(at->second[m], mats[m]);
}

std::string Civ::missingMats(int sys, const Mats& mats) const {
  if (Strand::stranded(*this, sys))
    return "Stranded: out of fuel · nothing launches or is built here until water arrives";
  std::string list;
  for (size_t m = 0; m < mats.size(); ++m) {
    const double short_ = lacking(*this, sys, mats, m);
    if (short_ <= 0) continue;
    list += (list.empty() ? "" : ", ") + (short_ < 1000 ? fixed(std::ceil(short_), 0) : fmt(short_)) + " " +
            lower(Materials::KEY_NAMES[m]);
  }
  return list.empty() ? list : "Need " + list + " more in this system";
}

// Unlike missingMats this acts: it orders what is lacking, so it belongs to a real attempt to
// build and not to a display.
std::string Civ::needMats(int sys, const Mats& mats) {
  const std::string text = missingMats(sys, mats);
  if (text.empty()) return text;
  if (Strand::stranded(*this, sys)) return text + " · a rescue request is out";

  bool ordered = false;
  for (size_t m = 0; m < mats.size(); ++m) {
    const int material = int(m);
    // What is already on its way counts, so trying again doesn't order the same load twice.
    const double short_ = mats[m] - matStockOf(sys, material) - Supply::incoming(*this, sys, material);
    if (short_ <= 0.5) continue;
    if (Supply::Req* req =
            Supply::request(*this, sys, material, Supply::BUILD, -1, true, std::ceil(short_))) {
      // Raised to the whole need and never lowered, as the request may already serve a larger one.
      req->target = std::max(req->target, mats[m]);
      ordered = true;
    }
  }
  if (ordered) return text + " · ordered · " + Supply::reachNote(*this, sys);
  // Reached when no order was placed, be it that enough is coming or that no request came back.
  // Only a known arrival adds a note.
  const double days = Supply::nextArrival(*this, sys);
  return days > 0 ? text + " · it's on its way · " + Supply::days(days) : text;
}

double Civ::matTotal(int material) const {
  double sum = 0;
  for (const auto& [sys, stock] : matStock) sum += stock[size_t(material)];
  return sum;
}

double Civ::matRateTotal(int material) const {
  double sum = 0;
  for (const auto& [sys, change] : matRate) sum += change[size_t(material)];
  return sum;
}

// ---- drops. What settles where no freight comes brings its own spaceport.

bool Civ::colonyPackage(int sys, int payload) const {
  // True where the pod has to bring a port: outside the home system, with no hub there yet.
  return payload == SETTLEMENT_POD && sys != homeSys && !Supply::hub(*this, sys);
}

Civ::Cost Civ::dropCost(int sys, int payload) const {
  Cost cost = payloadCost(payload);
  if (colonyPackage(sys, payload)) {
    const Cost port = payloadCost(SPACEPORT);
    // dropMats adds the port under the same condition; the two have to agree, or a port would be
    // paid for in one and not the other.
    for (size_t r = 0; r < cost.size(); ++r) cost[r] += port[r];
  }
  return cost;
}

Civ::Mats Civ::dropMats(int sys, int payload) const {
  Mats mats = payloadMats(payload);
  if (colonyPackage(sys, payload)) {
    const Mats port = payloadMats(SPACEPORT);
    for (size_t m = 0; m < mats.size(); ++m) mats[m] += port[m];
  }
  return mats;
}

bool Civ::portFromHome(int sys, int payload) const {
  // Wider than colonyPackage: a spaceport sent by itself may draw on home, too.
  return (payload == SETTLEMENT_POD || payload == SPACEPORT) && sys != homeSys && !Supply::hub(*this, sys);
}

Civ::Split Civ::dropSplit(int sys, int payload) const {
  // Starts with everything asked of the target system, and leaves it so unless home may help.
  Split split{dropMats(sys, payload), {}};
  if (!portFromHome(sys, payload)) return split;
  for (size_t m = 0; m < split.there.size(); ++m) {
    // The system gives what it has and home the rest: of 30 needed with 12 in store, 12 come from
    // there and 18 from home.
    const double there = std::min(split.there[m], std::max(0.0, matStockOf(sys, int(m))));
    // Needs the full amount, so it comes before there is overwritten.
    split.home[m] = split.there[m] - there;
    split.there[m] = there;
  }
  return split;
}

bool Civ::affordDrop(int sys, int payload) const {
  const Split split = dropSplit(sys, payload);
  // When home helps, the first part never exceeds the local stock, so that test can fail only if
  // the system is stranded.
  return affordMats(sys, split.there) && (!portFromHome(sys, payload) || affordMats(homeSys, split.home));
}

std::string Civ::unloadSettlerKit(int sys) {
  // Measured by the recipe as it is now, so technologies that make pods cheaper also make the kit
  // smaller.
  const Mats kit = payloadMats(SETTLEMENT_POD);
  for (size_t m = 0; m < kit.size(); ++m) addMat(sys, int(m), kit[m]);
  return matsText(kit);
}
