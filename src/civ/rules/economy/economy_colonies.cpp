// What every colony makes and uses in a day, and where it goes.
#include <algorithm>
#include <cmath>

#include "civ/rules/economy/economy_day.h"
#include "civ/rules/rivals/diplomacy.h"
#include "world/catalogue/tags.h"
#include "world/galaxy/wilds.h"

namespace {

// 1 unless the tag is among the pairs.
double tagged(int tag, std::initializer_list<std::pair<int, double>> factors) {
  for (const auto& [t, factor] : factors)
    if (t == tag) return factor;
  return 1;
}

// Counts placed craft of one kind at the colony's own world, not in the whole system. With awake
// set to false, dormant ones count too.
int orbiting(const Civ& civ, Civ::Kind kind, const Colony& colony, bool awake = true) {
  return civ.countCraft(colony.sys, [&](const CraftRec& c) {
    return c.kind == kind && c.placed && c.world == colony.world && (!awake || c.dormantDays <= 0);
  });
}

}  // namespace

// people() adds to bonus colony by colony, so researchBonus can be written only after the loop.
void EconomyDay::runColonies() {
  for (Colony& c : civ.colonies) runColony(c);
  civ.researchBonus = bonus;
  for (const Rival& r : civ.rivals)
    if (r.institute && !r.eliminated) civ.researchBonus += Diplomacy::INSTITUTE_GAIN;
}

// The order matters: people() and deliver() read the connection, people() needs the cap, and
// scale() must come before out, dig() and deliver() so that the three agree on what was made. Only
// output is scaled; what the colony uses is charged in full, whatever the unrest.
void EconomyDay::runColony(Colony& c) {
  connect(c);
  Ground ground = survey(c);
  const RCol* theirs = civ.rivalAt(c.sys, c.world);
  c.rivalPop = theirs ? theirs->pop : 0;
  c.cap = 0;

  Output made{}, used{};
  // An inactive colony keeps a cap of 0 and has no working people, yet its mine and harvesters
  // still go through the steps below.
  if (c.active) {
    c.cap = capOf(c, ground);
    // Splits the land by capacity: 300 against a rival's 100 leaves 0.75. The floor of 1 avoids
    // dividing by zero.
    if (theirs) ground.fields = c.cap / std::max(1.0, c.cap + theirs->cap);
    people(c, ground, made, used);
  }
  mine(c, ground, made, used);
  if (c.spaceport) used[Civ::CREDITS] += upkeep;
  if (ground.tag == Tag::RUINS && (c.active || c.mineLevel > 0)) ruins(c, made);
  harvest(c, ground, made);
  scale(c, ground, made);
  // This net daily figure is what feed() and grow() later read for colonies without a connection.
  for (size_t r = 0; r < made.size(); ++r) c.out[r] = made[r] - used[r];
  dig(c, ground, made);
  deliver(c, made, used);
}

void EconomyDay::connect(Colony& c) const {
  const bool home = c.sys == civ.homeSys;
  // The home system needs no port, but being cut off overrides even that.
  c.connected = linked.contains(c.sys) && (home || civ.hasPort(c.sys)) && !civ.cutOff.contains(c.sys);
  if (c.waterChecked) return;
  const auto comp = home || !civ.worlds ? nullptr : civ.worlds->world(c.sys, c.world, c.type).comp;
  c.hasWater = home || (comp && Materials::keyShare(*comp, Materials::WATER) >= 0.01);
  // Stays false while the world's composition can't be had, so the water check is tried again next
  // step.
  c.waterChecked = home || comp;
}

EconomyDay::Ground EconomyDay::survey(const Colony& c) const {
  Ground g;
  g.tag = Tag::effect(civ.tagOf(c.sys, c.world));
  g.wild = civ.wildKind(c.sys);
  g.pocket = civ.pocketKind(c.sys);
  if (!civ.worlds) return g;
  g.deposits = civ.worlds->deposits(c.sys, c.world, c.type);
  if (g.tag == Tag::EDEN) g.deposits.fertility += 0.5;
  if (g.tag == Tag::GARDEN) g.deposits.fertility += 0.6;
  if (g.tag == Tag::STRANGE) g.deposits.seams[2] = std::max(g.deposits.seams[2], 1.5);
  // Returning here leaves reserves empty, which tells dig() not to deplete anything, and the seams
  // stay at full strength.
  if (civ.inexhaustible(c.sys, c.world)) return g;

  // Deep veins of a rich world never quite give out.
  g.reserves = civ.worlds->reserves(c.sys, c.world, c.type);
  if (c.sys != civ.homeSys) g.rich = civ.worlds->world(c.sys, c.world, c.type).rich;
  const Worlds::Seams least{g.rich ? 0.2 : 0, 0, g.rich & Materials::RICH_RARE_METALS ? 0.2 : 0};
  // Output falls with the square root of what leftOf() reports: at 0.25 a seam still gives half.
  // On a rich world the first seam keeps at least 0.2, and the third does so only with the rare
  // metals bit set.
  for (size_t i = 0; i < least.size(); ++i) {
    g.deposits.seams[i] *= std::max(std::sqrt(civ.leftOf(c.sys, c.world, *g.reserves, i)), least[i]);
  }
  return g;
}

// Multipliers and flat additions alternate, so their order changes the result. A base of 200 with
// the EARTH tag becomes 300, one ring habitat makes it 700, and a terraforming array then 1120,
// before the factors that follow.
double EconomyDay::capOf(const Colony& c, const Ground& g) {
  auto zones = c.zones;
  const RCol* theirs = civ.rivalAt(c.sys, c.world);
  // Where a rival lives on the same world, the zones are worked out from both species.
  if (const Rival* neighbour = theirs ? civ.rival(theirs->rival) : nullptr)
    zones = Civ::sharedZones(civ.species, neighbour->species, zones.value_or(Civ::defaultZones(c.type)));

  const bool twin = g.tag == Tag::TWIN;
  double cap =
      Civ::baseCap(civ.species, c.type, zones, c.moon && !twin, twin ? std::max(2.0, c.mass) : c.mass);
  // A world that suits nobody still holds 60, which the later factors then scale like any other
  // base.
  if (cap <= 0) cap = 60;
  cap *= tagged(g.tag, {{Tag::EARTH, 1.5}, {Tag::EDEN, 1.5}, {Tag::MEADOW, 1.4}});
  cap += 400 * orbiting(civ, Civ::RING_HABITAT, c);
  // The bonus is shared among the colonies of the system: three of them get 1000 each.
  if (civ.robotic() && civ.shielded(c.sys)) cap += 3000.0 / std::max(1, civ.coloniesIn(c.sys));
  if (orbiting(civ, Civ::TERRAFORMING_ARRAY, c)) cap *= 1.6;
  cap *= room * civ.speciesCap(c.type) * Wilds::cap(g.wild) * civ.starHab(c.sys);
  if (civ.stationOver(c)) cap *= 1.15;
  if (!civ.robotic() && (c.type == World::TERRAN || c.type == World::BIO)) cap *= 1 - 0.15 * c.pollution;
  return cap;
}

void EconomyDay::people(Colony& c, const Ground& g, Output& made, Output& used) {
  const double all = (c.pop + std::max(0.0, c.rivalPop)) / 100;  // everyone there works for the colony
  const double eaten = civ.foodPerPop();
  bonus += g.tag == Tag::TIME_BENT ? 0.3 : g.tag == Tag::EARTH ? 0.25 : 0;

  // relays must already be filled by runCraft(), or the factor of 1.2 is lost.
  made[Civ::CREDITS] += credits * (relays.contains(c.sys) ? 1.2 : 1) * all * 0.7 * (c.spaceport ? 1.1 : 1) *
                        tagged(g.tag, {{Tag::TWIN, 1.3}, {Tag::HARBOUR, 1.4}});
  if (!civ.isHome(c) && !Tag::isSister(civ.tagOf(c.sys, c.world))) used[Civ::CREDITS] += upkeep;
  made[Civ::SCIENCE] += 0.3 * all * science;
  if (civ.has(Tech::TIDAL_POWER) && Civ::habitable(c.type)) {
    made[Civ::CREDITS] += 3 * credits;
    made[Civ::VOLATILES] += volatiles;
  }
  if (g.tag == Tag::STARGAZER) made[Civ::SCIENCE] += 3 * science;

  // Passing false lets a dormant mirror count as well.
  const double mirror = orbiting(civ, Civ::SOLAR_MIRROR, c, false) ? 1.3 : 1;
  const double light = 1 - civ.dimming(c.sys);
  const double soil = civ.robotic()            ? civ.energyRich(g.deposits)
                      : Civ::habitable(c.type) ? g.deposits.fertility
                                               : 0;
  // People grow no more than they all need and no more than the land bears. With 500 people,
  // foodPerPop() at 1, soil at 1 and a cap of 2000, that is min(5, 4) = 4 before the factors;
  // farms have to bring the rest.
  made[Civ::FOOD] += food * std::min(all * eaten, soil * 0.2 * c.cap / 100) * mirror * light;
  if (c.farmLevel >= 1) {
    const bool openFields = !civ.robotic() && c.type == World::BIO;
    // Only open fields on a BIO world suffer from dimmed light here; other farms keep their full
    // yield.
    made[Civ::FOOD] += civ.farmYield(c, g.deposits) * c.farmLevel * mirror * (g.tag == Tag::TIDAL ? 1.4 : 1) *
                       civ.focusMul(c, Civ::FARMING) * (openFields ? light : 1);
    used[Civ::CREDITS] += c.farmLevel * civ.farmUpkeep(c);
  }
  // The rival's people count in all as workers, but only the colony's own are fed from its food.
  used[Civ::FOOD] += eaten * c.pop / 100;
  if (civ.robotic()) {
    const double parts = 0.25 * c.pop / 100;
    used[Civ::STRUCTURALS] += parts;
    // Colonies without a connection are left out, since measureFood() weighs this sum against the
    // common structurals.
    if (c.connected) partsNeeded += parts;
  }
  made[Civ::STRUCTURALS] +=
      structurals * all * 0.15 * g.deposits.seams[0] * (g.tag == Tag::ORE_VEINED ? 1.6 : 1);
  made[Civ::VOLATILES] += volatiles * all * 0.12 * g.deposits.seams[1] * (g.tag == Tag::GLACIER ? 2 : 1);
}

void EconomyDay::mine(const Colony& c, const Ground& g, Output& made, Output& used) const {
  if (c.mineLevel < 1) return;
  const int level = std::min(c.mineLevel, civ.maxMine(c));
  // Upkeep and food are charged before the debt check, so debt stops a mine's output but not its
  // costs.
  used[Civ::CREDITS] += 0.5 * level * upkeep;
  used[Civ::FOOD] += 0.2 * level;
  if (civ.inDebt) return;

  const double output = level * mining * civ.focusMul(c, Civ::MINING) * (civ.hub(c.sys) ? 1.25 : 1);
  // A DIAMOND world yields credits in place of structurals and volatiles: an output of 2 brings 8
  // times the credits factor. Exotics are still mined below.
  if (g.tag == Tag::DIAMOND) {
    made[Civ::CREDITS] += output * credits * 4;
  } else {
    made[Civ::STRUCTURALS] +=
        output * structurals * 1.6 * g.deposits.seams[0] *
        tagged(g.tag, {{Tag::NURSERY, 2}, {Tag::SWARM_MOON, 1.5}, {Tag::ORE_VEINED, 1.6}});
    made[Civ::VOLATILES] += output * volatiles * 1.2 * g.deposits.seams[1] *
                            tagged(g.tag, {{Tag::NURSERY, 2}, {Tag::SWARM_MOON, 2}, {Tag::GLACIER, 2}});
  }
  if (civ.has(Tech::EXOTIC_MATTER_REFINING) || g.tag == Tag::STRANGE)
    made[Civ::EXOTICS] += output * exotics * 0.35 * g.deposits.seams[2] * (g.tag == Tag::STRANGE ? 2 : 1);
}

void EconomyDay::ruins(const Colony& c, Output& made) const {
  made[Civ::SCIENCE] += 4 * science;
  // insert() reports true only the first time a key goes in, so the gift is paid once. It goes
  // straight into the stocks and doesn't depend on the length of the step.
  if (!civ.doneKeys.insert("ruins:" + Civ::key(c.sys, c.world)).second) return;
  civ.res[Civ::SCIENCE] += 500;
  civ.res[Civ::EXOTICS] += 50;
  civ.tell("The ruins on " + c.world + " give up their secrets: +500 science, +50 exotics");
}

void EconomyDay::harvest(const Colony& c, const Ground& g, Output& made) const {
  const int harvesters = civ.inDebt ? 0 : orbiting(civ, Civ::GAS_HARVESTER, c);
  // Poor seams count as at least 0.5: two harvesters over a seam of 0.3 make 2 * 2.5 * 0.5 = 2.5,
  // times the volatiles factor. In debt there are none at work.
  made[Civ::VOLATILES] += harvesters * 2.5 * std::max(0.5, g.deposits.seams[1]) * volatiles;
  made[Civ::EXOTICS] +=
      harvesters * 0.15 * std::max(0.5, g.deposits.seams[2]) * exotics * (g.tag == Tag::GLASS ? 3 : 1);
}

void EconomyDay::scale(const Colony& c, const Ground& g, Output& made) const {
  static constexpr std::array<std::pair<int, double>, 4> POCKETS{
      {{Civ::FOOD, 1.2}, {Civ::STRUCTURALS, 1.4}, {Civ::SCIENCE, 1.4}, {Civ::EXOTICS, 1.6}}};
  for (size_t r = 0; r < made.size(); ++r) {
    made[r] *= Wilds::out(g.wild, int(r)) * civ.modOf(c.sys, int(r));
    // POCKETS is indexed by the pocket's distance from GARDEN, so its rows must keep the order of
    // the enum: FORGE is 5, which picks row 1 and raises structurals by 1.4.
    if (g.pocket >= GARDEN && g.pocket <= SHIMMER && POCKETS[size_t(g.pocket - GARDEN)].first == int(r))
      made[r] *= POCKETS[size_t(g.pocket - GARDEN)].second;
  }
  if (civ.shielded(c.sys)) made[Civ::SCIENCE] *= 2;
  const double station = civ.stationOver(c) ? 1.15 : 1;
  const double share = c.active && c.rivalPop > 0 ? c.share() : 1;
  for (size_t r = 0; r < made.size(); ++r) {
    // Unrest spares food and, for robots, structurals. These are what measureFood() judges by, so
    // cutting them would deepen the shortage that caused the unrest.
    const bool restless = r != Civ::FOOD && !(r == Civ::STRUCTURALS && civ.robotic());
    // The hungry keep their fields: if these shrank with them, a famine would end only with the last of them.
    const double kept = r == Civ::FOOD ? std::max(share, g.fields) : share;
    // With a share of 0.2 and fields of 0.75, food keeps 0.75 of its output and the rest 0.2.
    made[r] *= station * kept * (restless ? civ.unrestMul() : 1);
  }
}

void EconomyDay::dig(const Colony& c, const Ground& g, const Output& made) {
  // made holds daily rates after scaling, while reserves and materials are amounts, hence the
  // days.
  const Worlds::Seams dug{made[Civ::STRUCTURALS] * days, made[Civ::VOLATILES] * days,
                          made[Civ::EXOTICS] * days};
  if (!civ.worlds || std::all_of(dug.begin(), dug.end(), [](double d) { return d <= 0; })) return;
  if (g.reserves) civ.digOut(c, *g.reserves, g.rich, dug);

  const Worlds::World world = civ.worlds->world(c.sys, c.world, c.type);
  if (!world.comp) return;
  auto found = Materials::keyYield(world.comp.get(), dug, c.sys != civ.homeSys, g.rich);
  if (g.tag == Tag::ORE_VEINED) found[Materials::TITANIUM] *= 1.5;
  if (g.pocket == FORGE) found[Materials::TITANIUM] *= 1.5;
  if (c.type == World::ICE) found[Materials::WATER] *= 1 - 0.2 * c.pollution;
  for (size_t m = 0; m < found.size(); ++m) civ.addMat(c.sys, int(m), found[m]);
}

// Credits and knowledge travel by radio; all else waits until the colony is connected.
void EconomyDay::deliver(Colony& c, const Output& made, const Output& used) {
  // Without a connection, food and goods change the local stock at once, kept between 0 and 300:
  // 290 plus 8 a day over two days ends at 300, and the last 6 are lost. Connected colonies pass
  // rates on to settle() instead.
  for (size_t r = 0; r < made.size(); ++r) {
    if (c.connected || r == Civ::CREDITS || r == Civ::SCIENCE) {
      civ.prod[r] += made[r];
      civ.cons[r] += used[r];
    } else {
      c.stock[r] = std::clamp(c.stock[r] + (made[r] - used[r]) * days, 0.0, 300.0);
    }
  }
}
