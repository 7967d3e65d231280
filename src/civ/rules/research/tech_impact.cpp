// One line on a technology's card: what it would give the player now.
#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/tech_factors.h"
#include "civ/rules/words.h"

// Two decimals mark a factor and get the × sign. With any other number of decimals the values are
// plain amounts, such as dv with one.
static std::string change(std::string_view what, double now, double after, int decimals = 2) {
  const std::string times = decimals == 2 ? "×" : "";
  return std::string(what) + " " + times + Civ::fixed(now, decimals) + " → " + times +
         Civ::fixed(after, decimals);
}

static double collectorLight(const Civ& civ) {
  double light = 0;
  for (const auto& c : civ.craft)
    if (c->kind == Civ::DYSON_COLLECTOR && c->placed) light += civ.dysonLight(c->sys);
  return light;
}

// What is made of it and grows with its technologies. Much of a late treasury comes by other ways.
static double raised(const Civ& civ, int r) {
  // Starts from the whole daily production. For credits, tolls, collectors, rivals and world
  // operations are then taken off, since a percentage bonus on production shouldn't be credited
  // with them.
  double made = civ.prod[size_t(r)];
  if (r != Civ::CREDITS) return made;
  made -= civ.tollIncome + civ.hzYield()[Civ::CREDITS];
  // The 30 credits per unit of light must match the figure in collectorImpact, or the collectors'
  // share would be taken off wrongly.
  made -= 30 * civ.mul(FX_DYSON_OUTPUT) * collectorLight(civ);
  for (const Rival& rival : civ.rivals) made -= civ.incomeFrom(rival);
  for (const WorldOp& op : civ.worldOps) made -= op.out[Civ::CREDITS];
  return std::max(0.0, made);
}

// Words a gain in one resource. A leading "!" marks a line that promises nothing at present, here
// when production is below 0.05 a day. The bonus flag adds that it pays off later.
static std::string resource(const Civ& civ, int r, double more, bool bonus) {
  const std::string word = lower(Civ::resNames(civ.species)[size_t(r)]);
  if (civ.prod[size_t(r)] < 0.05)
    return "!You make no " + word + " yet" + (bonus ? ": this pays off once you do" : "");
  return "For you now: about +" + Civ::fmt1(more) + " " + word + " a day";
}

// Of the technologies that rules ask for by themselves.
static std::string ownImpact(const Civ& civ, int id) {
  // The gain is a plain part of what is raised now: 40 food a day with a part of 0.25 gives +10.
  const auto share = [&civ](int r, double part) { return resource(civ, r, part * raised(civ, r), false); };
  switch (id) {
    case Tech::HYDROPONICS: return share(Civ::FOOD, 0.25);
    case Tech::DEEP_CORE_MINING: return share(Civ::STRUCTURALS, 0.4);
    case Tech::FUEL_REFINING: return share(Civ::VOLATILES, 0.4);
    case Tech::QUANTUM_COMPUTING: return share(Civ::SCIENCE, 0.5);
    case Tech::INTERPLANETARY_COMMERCE: return share(Civ::CREDITS, 0.15);
    case Tech::AUTOMATION:
      // Automation multiplies what is left of upkeep by 0.7, but not below 0.1: 0.8 becomes 0.56,
      // while 0.12 would be 0.084 and stops at 0.1. The doctrine's factor comes on top, outside
      // that floor.
      return change("Your upkeep", civ.upkeepFactor(),
                    Doctrine::upkeep(civ) * std::max(0.1, 0.7 * civ.keep(FX_UPKEEP)));
    case Tech::ARCOLOGIES:
      return civ.totalCap() > 0 ? "For you now: room for about " + Civ::fmtPop(0.5 * civ.totalCap()) + " more"
                                : std::string();
    default: return {};
  }
}

static std::string upkeepImpact(const Civ& civ, double value) {
  const double now = civ.upkeepFactor(), after = std::max(0.1, now * (1 - value));
  // Current consumption already contains the factor now, so it is divided out first. With now 0.8,
  // value 0.1 and 50 credits consumed, after is 0.72 and the saving is 0.08 × 50 / 0.8 = 5. The
  // tiny divisor limit avoids dividing by zero.
  const double saved = (now - after) * std::max(0.0, civ.cons[Civ::CREDITS]) / std::max(1e-6, now);
  return change("Your upkeep", now, after) +
         (saved >= 0.05 ? " (about −" + Civ::fmt1(saved) + " credits a day)" : "");
}

static std::string marketImpact(const Civ& civ, double value) {
  const double now = TechFactors::marketShare(civ), after = TechFactors::marketShare(civ, value);
  // If the added value doesn't move the share, it has hit its ceiling. The small margin absorbs
  // rounding noise.
  if (after <= now + 1e-6) return "!The market already pays you its best price";
  return "The market pays " + Civ::fixed(100 * now, 0) + "% → " + Civ::fixed(100 * after, 0) +
         "% of its price";
}

static std::string labImpact(const Civ& civ, double value) {
  const int labs = civ.craftCount(Civ::ORBITAL_LAB);
  if (!labs) return "!You have no orbital labs yet: this pays off once you launch some";
  // Counts 3 science per lab before the multipliers: 4 labs and a value of 0.5 give 6, which the
  // science multiplier and SCIENCE_KEPT then scale.
  return "For you now: about +" + Civ::fmt1(value * civ.sciMulNow() * Civ::SCIENCE_KEPT * 3 * labs) +
         " science a day from your " + count(labs, "orbital lab");
}

static std::string collectorImpact(const Civ& civ, double value) {
  const int collectors = civ.craftCount(Civ::DYSON_COLLECTOR);
  if (!collectors) return "!You have no Dyson collectors yet: this pays off once you build them";
  const double light = collectorLight(civ);
  // One unit of light is worth 30 credits and 6 science. Only the science part passes through the
  // science multiplier and SCIENCE_KEPT.
  return "For you now: about +" + Civ::fmt1(value * 30 * light) + " credits and +" +
         Civ::fmt1(value * 6 * light * civ.sciMulNow() * Civ::SCIENCE_KEPT) + " science a day from " +
         count(collectors, "collector");
}

static std::string slotImpact(const Civ& civ, double value) {
  const int now = civ.researchSlots();
  if (now >= int(civ.slotTech.size())) return "!You already have all 12 research slots";
  // Slots come in whole numbers, so the sum is rounded before and after and the difference taken.
  // A value of 0.3 adds a slot on top of 1.4 (1 → 2) but none on top of 1.0.
  const double more =
      Civ::halfUp(civ.mod(FX_RESEARCH_SLOTS) + value) - Civ::halfUp(civ.mod(FX_RESEARCH_SLOTS));
  return "Research slots " + std::to_string(now) + " → " + std::to_string(std::min(12, now + int(more)));
}

// Returns an empty text for a technology already known and for one with nothing to report.
// Otherwise the effect picks the wording, and FX_NONE goes by the technology's id instead.
std::string Civ::techImpact(const Tech& tech) const {
  if (has(tech.id)) return {};
  const double v = tech.effectValue;
  switch (tech.effect) {
    case FX_NONE: return ownImpact(*this, tech.id);
    case FX_CREDITS:
    case FX_FOOD:
    case FX_STRUCTURALS:
    case FX_VOLATILES:
    case FX_EXOTICS:
    case FX_SCIENCE:
      // Bonuses of one kind add up, so the present multiplier is divided out before v is applied:
      // 60 a day at ×1.5 is a base of 40, and v = 0.25 adds 10, not 15. The effect's value also
      // serves as the resource index.
      return resource(*this, tech.effect, v * raised(*this, tech.effect) / std::max(1e-6, mul(tech.effect)),
                      true);
    case FX_POP_CAP:
      if (totalCap() <= 0) return {};
      return "For you now: room for about " + fmtPop(v * totalCap() / std::max(1e-6, mul(FX_POP_CAP))) +
             " more";
    case FX_POP_GROWTH: return change("Growth bonus", mul(FX_POP_GROWTH), mul(FX_POP_GROWTH) + v);
    case FX_UPKEEP: return upkeepImpact(*this, v);
    case FX_LAUNCH_VOLATILES: {
      // Reductions multiply and stop at 0.1. The booster factor stays outside that limit, so the
      // shown figure can still be lower.
      const double boosters = TechFactors::boosters(*this), now = keep(FX_LAUNCH_VOLATILES);
      return change("Launch volatiles", boosters * std::max(0.1, now),
                    boosters * std::max(0.1, (1 - v) * now));
    }
    case FX_CRAFT_DV: return change("Craft dv", craftDv(ORBITAL_STATION), craftDv(ORBITAL_STATION) + v, 1);
    case FX_LAUNCH_DV: return change("Launch dv", launchDv(), launchDv() + v, 1);
    case FX_BUILD_STRUCTURALS: {
      const double nano = TechFactors::nanofabrication(*this), now = keep(FX_BUILD_STRUCTURALS);
      return change("Craft and payload structurals", nano * std::max(0.2, now),
                    nano * std::max(0.2, (1 - v) * now));
    }
    case FX_SCIENCE_PER_DAY:
      return "For you now: +" + fmt1(v * sciMulNow() * SCIENCE_KEPT) + " science a day";
    case FX_CREDITS_PER_DAY: return "For you now: +" + fmt1(v * crMulNow()) + " credits a day";
    case FX_MINE_LEVELS: return "Mines upgrade to level " + std::to_string(maxMine() + 1);
    case FX_FARM_LEVELS: return "Farms upgrade one level higher";
    case FX_LAB_SCIENCE: return labImpact(*this, v);
    case FX_MARKET_PRICE: return marketImpact(*this, v);
    case FX_DYSON_OUTPUT: return collectorImpact(*this, v);
    case FX_RESEARCH_SPEED: {
      // The bonus is added to the raw speed, and softSpeed is applied to the sum, so the gain
      // shown depends on the speed already reached. With researchBonus at 0.2, v = 0.25 adds 0.25
      // × 0.6 × 1.2 = 0.18 to the raw value.
      const double raw = rawResearchSpeed();
      return change("Research speed", researchSpeed(), softSpeed(raw + v * 0.6 * (1 + researchBonus))) +
             (raw > 1.5 ? " (near the limit: bonuses help less)" : "");
    }
    case FX_RESEARCH_SLOTS: return slotImpact(*this, v);
    case FX_RESEARCH_COST: {
      const double now = std::max(0.6, keep(FX_RESEARCH_COST));
      // The floor of 0.6 is the −40% in the text below. From 0.65, v = 0.1 would give 0.585 and
      // shows 0.60; from 0.6 nothing is gained and the refusal is shown.
      const double after = std::max(0.6, (1 - v) * keep(FX_RESEARCH_COST));
      if (after >= now - 1e-9) return "!Research costs are already as low as they go (−40%)";
      return change("Research costs", now, after);
    }
  }
  return {};
}
