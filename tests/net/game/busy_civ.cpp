/*
 * Builds a large civilization in code, saves it as text and lets tests open copies of it.
 * randomDeed() then tries one of twelve player actions on a copy and reports what it added, what
 * it cost and which craft it touched. tallyOf() counts the same things under the same keys, so the
 * deeds of several players can be added up and compared with the civilization they end in. A deed
 * that can't be done gives nothing.
 */
#include "net/game/busy_civ.h"

#include <algorithm>
#include <vector>

#include "civ/rules/fleet/vessels.h"
#include "civ/rules/supply/freight_line.h"
#include "world/galaxy/home_system.h"

namespace {

constexpr int COLONIES = 60, LINKED = 30, CRAFT = 100;
constexpr int AT_ONCE = 3;  // players who may raise a farm or mine before they hear of each other

// Deeds and tallyOf() both build their keys here; if the spelling differed, sums would no longer
// match.
std::string worldKey(std::string_view what, int sys, std::string_view world) {
  return std::string(what) + " " + Civ::key(sys, world);
}

template <typename List>
auto& anyOf(List& list, Random& random) {
  return list[size_t(random.nextInt(int32_t(list.size())))];
}

// Adds the craft without charging for it; paying is up to the caller.
Civ::CraftPtr launch(Civ& civ, int kind, const Colony& over) {
  const auto c = std::make_shared<CraftRec>();
  c->sys = over.sys;
  c->kind = kind;
  c->name = civ.newCraftName(kind);
  c->world = c->ref = c->launchBody = over.world;
  c->placed = true;
  c->x = 0.5;
  c->vy = 0.25;
  // Enough for about fifty burns of 0.1.
  c->dv = 5;
  civ.craft.push_back(c);
  return c;
}

// ---- deeds; each tells what it added to, or nothing when it couldn't be done

using Did = std::optional<Deed>;

Did research(Civ& civ, Random& random) {
  // Candidates are gathered first, so the draw can't hit a technology that is out of reach.
  std::vector<const Tech*> open;
  for (const Tech& t : Civ::TECHS)
    if (civ.canResearch(t)) open.push_back(&t);
  if (open.empty()) return {};
  const Tech& tech = *anyOf(open, random);
  civ.research(tech);
  return Deed{"tech " + std::to_string(tech.id)};
}

Did upgradeFarm(Civ& civ, Random& random) {
  Colony& c = anyOf(civ.colonies, random);
  const Civ::Cost cost = Civ::farmCost(c.farmLevel);
  // Leaves room for three raises at once: with a limit of 10, level 7 may still be raised, as
  // three players together reach 10, but level 8 may not.
  if (!c.active || c.farmLevel + AT_ONCE > civ.maxFarm(c) || !civ.afford(cost)) return {};
  civ.pay(cost);
  ++c.farmLevel;
  return Deed{worldKey("farm", c.sys, c.world)};
}

Did upgradeMine(Civ& civ, Random& random) {
  Colony& c = anyOf(civ.colonies, random);
  const Civ::Cost cost = Civ::mineUpgradeCost(c.mineLevel);
  if (c.mineLevel + AT_ONCE > civ.maxMine(c) || !civ.afford(cost)) return {};
  civ.pay(cost);
  ++c.mineLevel;
  return Deed{worldKey("mine", c.sys, c.world)};
}

Did trade(Civ& civ, Random& random) {
  const int resource = Civ::FOOD + random.nextInt(3);
  // The empty deed means that it worked but left no trace in the tally; no deed at all means that
  // it failed.
  if (random.nextBoolean()) return civ.sell(resource, 10 + random.nextInt(90)) ? Did(Deed{}) : Did();
  return civ.buy(resource, 10 + random.nextInt(90)) ? Did(Deed{}) : Did();
}

// Down to nothing, now and then; otherwise money comes in.
Did gamble(Civ& civ, Random& random) {
  // Seven times in eight credits come in. Otherwise 99.9% of what the credits can buy at the
  // current price is ordered.
  if (random.nextInt(8)) {
    civ.res[Civ::CREDITS] += 2000;
    return Deed{};
  }
  const int resource = Civ::FOOD + random.nextInt(3);
  return civ.buy(resource, 0.999 * civ.res[Civ::CREDITS] / civ.buyPrice(resource)) ? Did(Deed{}) : Did();
}

Did launchCraft(Civ& civ, Random& random) {
  const Civ::Cost cost = civ.kindCost(Civ::SURVEY_SATELLITE);
  if (!civ.afford(cost)) return {};
  civ.pay(cost);
  Deed deed;
  deed.steered = launch(civ, Civ::SURVEY_SATELLITE, anyOf(civ.colonies, random))->name;
  deed.what = "craft " + deed.steered;
  return deed;
}

Did scrapCraft(Civ& civ, Random& random) {
  // With fewer than 50 craft nothing is scrapped, so at least 49 remain for the other deeds.
  if (civ.craft.size() < CRAFT / 2) return {};
  // This copy of the pointer keeps the craft alive past the erase, so its name can still be read.
  // A reference into the list would change while elements are being moved.
  const Civ::CraftPtr c = anyOf(civ.craft, random);
  std::erase(civ.craft, c);
  return Deed{"craft " + c->name, -1, {}, {}, {}, c->name};
}

// Costs no resources and adds nothing countable, so only the craft steered is reported.
Did burn(Civ& civ, Random& random) {
  CraftRec& c = *anyOf(civ.craft, random);
  if (c.dv < 0.1) return {};
  c.dv -= 0.1;
  c.x += 0.01;
  Deed deed;
  deed.steered = c.name;
  return deed;
}

Did openLine(Civ& civ, Random& random) {
  const int to = anyOf(civ.colonies, random).sys;
  if (civ.linkedSystems().contains(to) || !FreightLine::open(civ, to).done()) return {};
  return Deed{"line " + std::to_string(to)};
}

Did buildDock(Civ& civ, Random& random) {
  const Colony& c = anyOf(civ.colonies, random);
  // An empty text from buildDock() means success, as it does for vessels and operations below.
  // Worlds with a dock are passed over, so the deed counts as one new level.
  if (Logistics::dockAt(civ, c.sys, c.world) || !Logistics::buildDock(civ, &c, false).empty()) return {};
  return Deed{worldKey("dock", c.sys, c.world)};
}

Did buildVessel(Civ& civ, Random& random) {
  if (civ.docks.empty()) return {};
  const Dock dock = anyOf(civ.docks, random);
  if (!Logistics::buildDesign(civ, dock, Design::firstOf(civ, random.nextInt(3))).empty()) return {};
  return Deed{"vessels"};
}

Did buildOperation(Civ& civ, Random& random) {
  const CraftRec& c = *anyOf(civ.craft, random);
  const int op = random.nextInt(int(Civ::OP_NAMES.size()));
  if (civ.worldOp(c.sys, c.world, op) || !civ.buildOp(c.sys, c.world, op).empty()) return {};
  return Deed{worldKey("operation " + std::to_string(op), c.sys, c.world)};
}

}  // namespace

std::optional<Deed> randomDeed(Civ& civ, Random& random) {
  static constexpr Did (*DEEDS[])(Civ&, Random&){research, upgradeFarm, upgradeMine, trade,
                                                 gamble,   launchCraft, scrapCraft,  burn,
                                                 openLine, buildDock,   buildVessel, buildOperation};
  // Many deeds draw from these two lists, which therefore can't be empty. Docks may be missing,
  // and buildVessel() checks for that itself.
  if (civ.colonies.empty() || civ.craft.empty()) return {};
  const Civ::Output before = civ.res;
  const double materials = materialsOf(civ);
  Did did = DEEDS[random.nextInt(std::size(DEEDS))](civ, random);
  if (!did) return {};
  // Costs are measured as before minus after, whatever the deed charged. Income comes out
  // negative: 2000 credits gained are -2000 paid.
  for (size_t r = 0; r < before.size(); ++r) did->paid[r] = before[r] - civ.res[r];
  did->materials = materials - materialsOf(civ);
  return did;
}

double materialsOf(const Civ& civ) {
  double sum = 0;
  for (size_t m = 0; m < std::tuple_size_v<Civ::Mats>; ++m) sum += civ.matTotal(int(m));
  return sum;
}

Tally tallyOf(const Civ& civ) {
  Tally tally;
  for (const Tech& t : Civ::TECHS)
    if (civ.has(t.id) || civ.slotOf(t.id) >= 0) tally["tech " + std::to_string(t.id)] = 1;
  for (const Colony& c : civ.colonies) {
    tally[worldKey("farm", c.sys, c.world)] = c.farmLevel;
    tally[worldKey("mine", c.sys, c.world)] = c.mineLevel;
  }
  // Counted up rather than set, so two craft of the same name show as 2. Lines to one system add
  // up likewise.
  for (const Civ::CraftPtr& c : civ.craft) ++tally["craft " + c->name];
  for (const Freight& f : civ.freight) ++tally["line " + std::to_string(f.toSys)];
  for (const Dock& d : civ.docks) tally[worldKey("dock", d.system, d.body)] = d.level;
  for (const WorldOp& o : civ.worldOps)
    tally[worldKey("operation " + std::to_string(o.kind), o.sys, o.world)] = o.level;
  tally["vessels"] = int(civ.vessels.size());
  // Something at level 0 and something absent must compare as equal.
  std::erase_if(tally, [](const auto& entry) { return entry.second == 0; });
  return tally;
}

// Fixed seeds make the same civilization every time, so a failing run can be repeated.
BusyCiv::BusyCiv() : galaxy(std::make_shared<Galaxy>("Test", 7, 0, 200, 33, Galaxy::lanesArg(1, 30))) {
  Random random(7);
  Galaxy::StarSys& home = *galaxy->randomHabitable(random);
  const Galaxy::Planet& world = *ensureHome(home, {}, TERRESTRIAL);
  const auto civ = Civ::found(galaxy, home.index, home.name, world.name, world.type, TERRESTRIAL);
  civ->tutorialStep = -1;
  civ->res = {60000, 20000, 40000, 30000, 3000, 60000};
  for (const Tech& t : Civ::TECHS)
    if (t.tier <= 1 || t.id == Civ::AGE_TECH[2] || t.id == Tech::JUMP_DRIVE)
      civ->researched[size_t(t.id)] = true;

  for (const Galaxy::StarSys& sys : galaxy->systems) {
    for (const Galaxy::Planet& p : sys.planets) {
      // Leaves just the inner loop; later systems stop at their first planet. Colonies already
      // there count towards the 60.
      if (civ->colonies.size() == COLONIES) break;
      if (!Civ::solid(p.type) || civ->colony(sys.index, p.name)) continue;
      Colony& c = civ->colonies.emplace_back();
      c.sys = sys.index;
      c.world = p.name;
      c.sysName = sys.name;
      c.type = p.type;
      c.spaceport = true;
      c.active = !Civ::habitable(p.type);  // few slots for research
      c.pop = 100 + random.nextDouble() * 100;
      c.mass = p.mass;
      c.mineLevel = 1;
    }
  }
  // Each colony's system gets ample materials, and its studies are marked as done, so deeds aren't
  // held up by them.
  for (const Colony& c : civ->colonies) {
    civ->matStock[c.sys] = {1e6, 1e6, 1e6, 1e6, 1e6, 1e6};
    civ->visited.insert(c.sys);
    civ->doneKeys.insert(Civ::key(c.sys, c.world));
    for (int study = 0; study < int(Civ::STUDY_DAYS.size()); ++study)
      civ->doneKeys.insert(Civ::studyKey(study, c.sys, c.world));
    if (civ->freight.size() < LINKED) civ->freight.push_back({civ->homeSys, c.sys, 2});
  }
  // Craft 60 starts over at colony 0, so the first 40 colonies get two. The index relies on all 60
  // colonies having been found.
  for (int i = 0; i < CRAFT; ++i)
    launch(*civ, i % 2 ? Civ::ORBITAL_STATION : Civ::SURVEY_SATELLITE, civ->colonies[size_t(i) % COLONIES]);
  // Saved last, so that the text holds everything set up above.
  text = civ->save();
}

// Each call loads a separate civilization, while the galaxy is shared by all copies. Text that
// can't be loaded gives a null pointer.
std::shared_ptr<Civ> BusyCiv::open(const std::string& saved) const {
  auto civ = Civ::load(saved, galaxy);
  if (!civ) return nullptr;
  civ->solo = false;
  return civ;
}
