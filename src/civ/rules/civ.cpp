/*
 * Sets up a civilization, carries it through a day, and answers questions about its systems,
 * colonies and craft. found() fills in the record and ends with enter(), which ties it to a galaxy
 * and starts the dice. After that tick() moves the calendar, runs research and then the economy,
 * and measures how material stocks changed. Lookups by system check inGalaxy() before they index
 * the galaxy, so a record without one gets fallback values. Craft lookups go through findCraft(),
 * which uses the sorted index of a Steady while one lives.
 */
#include "civ/rules/civ.h"

#include <algorithm>
#include <bit>

#include "civ/rules/economy/economy_day.h"
#include "world/catalogue/tags.h"
#include "world/galaxy/wilds.h"

// slotTech and doctrine have no initializers in the class, so without the two fills they would
// hold indeterminate values.
Civ::Civ() {
  price = BASE_PRICE;
  slotTech.fill(-1);
  doctrine.fill(-1);
  for (int known : {Tech::CHEMICAL_ROCKETS, Tech::ORBITAL_STATION, Tech::SCIENTIFIC_METHOD})
    researched[size_t(known)] = true;
}

// homeSys and day must be set before this call, because the dice start from them and from the
// galaxy's seed. The day goes in as its exact bits, so fractions of a day count too. A null galaxy
// leaves worlds null.
void Civ::enter(std::shared_ptr<Galaxy> in) {
  galaxy = std::move(in);
  worlds = galaxy ? std::make_unique<Worlds>(*galaxy, *this) : nullptr;
  dice.start(galaxy ? uint64_t(galaxy->seed) : 0, uint64_t(homeSys), std::bit_cast<uint64_t>(day));
}

std::shared_ptr<Civ> Civ::found(std::shared_ptr<Galaxy> galaxy, int homeSys, const std::string& sysName,
                                const std::string& homeWorld, int worldType, int species) {
  auto civ = std::make_shared<Civ>();
  civ->species = std::clamp(species, 0, 2);
  civ->homeSys = homeSys;
  civ->homeWorld = homeWorld;
  civ->res = {400, 250, 350, 300, 0, 10};

  Colony& home = civ->colonies.emplace_back();
  home.sys = homeSys;
  home.sysName = sysName;
  home.world = homeWorld;
  home.type = worldType;
  home.active = home.spaceport = home.connected = true;
  home.pop = 650;
  home.farmLevel = 2;

  civ->doneKeys.insert(key(homeSys, homeWorld));
  civ->visited.insert(homeSys);
  civ->matStock[homeSys] = START_MATS;
  civ->tutorialStep = 1;
  // Comes last because it reads homeSys for the dice.
  civ->enter(std::move(galaxy));
  return civ;
}

// ---- a day

static void endSystemEffects(Civ& civ, double days) {
  for (SysMod& m : civ.sysMods) m.days -= days;
  std::erase_if(civ.sysMods, [](const SysMod& m) { return m.days <= 0; });
}

// Smooths each rate toward the day's change. A stock that goes from 10 to 16 in one day, with a
// rate of 0 before, gets a rate of 6 * 1/3 = 2. Steps of three days or more replace the old rate
// outright.
static void measureMaterials(Civ& civ, const std::map<int, Civ::Mats>& before, double days) {
  // Systems from both sides are joined, so a stock that first appeared or vanished during the step
  // is measured too.
  std::set<int> systems;
  for (const auto& [sys, stock] : before) systems.insert(sys);
  for (const auto& [sys, stock] : civ.matStock) systems.insert(sys);
  for (int sys : systems) {
    const auto old = before.find(sys);
    Civ::Mats& rate = civ.matRate[sys];
    for (size_t m = 0; m < rate.size(); ++m) {
      const double change = civ.matStockOf(sys, int(m)) - (old == before.end() ? 0 : old->second[m]);
      rate[m] += (change / days - rate[m]) * std::min(1.0, days / 3);
    }
  }
}

void Civ::tick(double days) {
  // Runs ahead of the check below, so a step of zero days still drops effects that have run out.
  // The check also keeps measureMaterials() from dividing by zero.
  endSystemEffects(*this, days);
  if (days <= 0) return;
  // Copied before research and economy run, as the rates compare against it.
  const std::map<int, Mats> before = matStock;
  day += days;
  tickResearch(days);
  EconomyDay(*this, days).run();
  measureMaterials(*this, before, days);
}

// ---- the galaxy

std::string Civ::systemName(int sys) const {
  return inGalaxy(sys) ? galaxy->systems[size_t(sys)].name : "System " + std::to_string(sys);
}

int Civ::plainJumps(int from, int to) const {
  if (!inGalaxy(from) || !inGalaxy(to)) return 99;
  // The route counts both ends, so a path of three systems is two jumps.
  const auto path = galaxy->route(from, to);
  return path.empty() ? 99 : int(path.size()) - 1;
}

int Civ::tagOf(int sys, std::string_view world) const {
  return inGalaxy(sys) ? Tag::of(galaxy->systems[size_t(sys)], world) : 0;
}

int Civ::wildKind(int sys) const {
  return inGalaxy(sys) ? Wilds::of(*galaxy)->kindAt(galaxy->systems[size_t(sys)]) : -1;
}

int Civ::pocketKind(int sys) const { return galaxy ? galaxy->pocketKindAt(sys) : -1; }

double Civ::starHab(int sys) const {
  // The home star counts as fully habitable, whatever its kind.
  if (sys == homeSys || !inGalaxy(sys)) return 1;
  return STAR_HAB[size_t(galaxy->systems[size_t(sys)].kind)];
}

// ---- worlds

std::string Civ::key(int sys, std::string_view world) {
  return std::to_string(sys) + ":" + std::string(world);
}

const Colony* Civ::colony(int sys, std::string_view world) const {
  for (const Colony& c : colonies)
    if (c.sys == sys && c.world == world) return &c;
  return nullptr;
}

// The pointer leads into the colonies vector, so adding or removing colonies can invalidate it.
Colony* Civ::colony(int sys, std::string_view world) {
  return const_cast<Colony*>(std::as_const(*this).colony(sys, world));
}

bool Civ::hasColonyIn(int sys) const {
  return std::any_of(colonies.begin(), colonies.end(), [sys](const Colony& c) { return c.sys == sys; });
}

// Counts active colonies only, while hasColonyIn() and colonySystems() take inactive ones as well.
int Civ::coloniesIn(int sys) const {
  return int(std::count_if(colonies.begin(), colonies.end(),
                           [sys](const Colony& c) { return c.active && c.sys == sys; }));
}

bool Civ::ownsColonyIn(int sys) const { return coloniesIn(sys) > 0; }

double Civ::totalPop() const {
  double sum = 0;
  for (const Colony& c : colonies) sum += c.pop;
  return sum;
}

double Civ::totalCap() const {
  double sum = 0;
  for (const Colony& c : colonies)
    if (c.active) sum += c.cap;
  return sum;
}

int Civ::colonySystems() const {
  std::set<int> systems;
  for (const Colony& c : colonies) systems.insert(c.sys);
  return int(systems.size());
}

bool Civ::canSettle(int type) const {
  if (!solid(type) || type == World::COMET) return false;
  return !needsDomes(type) || has(Tech::HABITAT_DOMES);
}

bool Civ::needsDomes(int type) const { return !robotic() && !habitable(type); }

std::string Civ::settleBlock(int sys, std::string_view world) const {
  // The world's own nature is checked first, so no treaty or lease gets past these two cases.
  switch (Tag::effect(tagOf(sys, world))) {
    case Tag::DIAMOND: return "A diamond world can't hold a settlement. Mine it for credits instead";
    case Tag::STRANGE: return "The pulsar's radiation makes this world uninhabitable. Mine it for exotics";
    default: break;
  }
  const RCol* theirs = rivalAt(sys, world);
  if (!theirs || mayShare(*theirs)) return {};
  const Rival* owner = rival(theirs->rival);
  return (owner ? "The " + owner->full() : "Another civilization") +
         " lives here. Sign a cohabitation treaty or lease room to settle beside them";
}

double Civ::modOf(int sys, int resource) const {
  double factor = 1;
  // Effects on the same resource multiply: two of 0.5 leave 0.25, and none leaves 1.
  for (const SysMod& m : sysMods)
    if (m.sys == sys && m.res == resource) factor *= m.factor;
  return factor;
}

Tug* Civ::tugOn(int sys, std::string_view body) {
  for (Tug& t : tugs)
    if (t.sys == sys && t.body == body) return &t;
  return nullptr;
}

// ---- ports, stations and bases

bool Civ::baseActive(const CraftRec& c) {
  return c.kind == STAR_BASE && c.placed && !c.world.empty() && c.dormantDays <= 0 && c.crew >= BASE_CREW;
}

bool Civ::hasPort(int sys) const {
  return std::any_of(colonies.begin(), colonies.end(),
                     [sys](const Colony& c) { return c.sys == sys && c.spaceport; }) ||
         findCraft(sys, baseActive);
}

const CraftRec* Civ::stationOver(const Colony& colony) const {
  return findCraft(colony.sys, [&](const CraftRec& c) {
    return c.kind == ORBITAL_STATION && c.placed && c.dormantDays <= 0 && worlds && worlds->serves(c, colony);
  });
}

Civ::Steady::Steady(const Civ& civ) : civ(civ) {
  craft.reserve(civ.craft.size());
  for (const CraftPtr& c : civ.craft) {
    craft.emplace_back(c->sys, c.get());
    if (collects(*c)) ++collectors[c->sys];
  }
  // findCraft() searches this by system with equal_range, so it must be sorted. A stable sort
  // keeps list order within a system, so the first match is the same craft as without the index.
  std::ranges::stable_sort(craft, {}, &std::pair<int, const CraftRec*>::first);
  civ.refreshMods();
  // From here findCraft() reads the raw pointers gathered above, so craft must not be removed, or
  // moved between systems, until the destructor clears this.
  civ.steady = this;
}

double Civ::baseCrewCap() const {
  // Gives 60 or 90, and 72 or 108 with cryo sleep.
  return (has(Tech::TORUS_MEGAHABS) ? 90 : 60) * (has(Tech::CRYO_SLEEP) ? 1.2 : 1);
}

int Civ::satRange() const { return has(Tech::ANTIMATTER_CATAPULT) ? 3 : 2; }

double Civ::satDaysPerJump() const { return has(Tech::FUSION_TORCH) ? 35 : 70; }

std::vector<Civ::Link> Civ::baseLinks() const {
  std::vector<Link> links;
  if (!galaxy) return links;
  std::vector<int> bases;
  // A system with several active bases is listed once, and the loops below take each pair once.
  for (const CraftPtr& c : craft)
    if (baseActive(*c) && std::find(bases.begin(), bases.end(), c->sys) == bases.end())
      bases.push_back(c->sys);
  for (size_t a = 0; a < bases.size(); ++a) {
    const std::vector<int> away = galaxy->hops(std::array{bases[a]}, satRange());
    for (size_t b = a + 1; b < bases.size(); ++b)
      if (inGalaxy(bases[b]) && away[size_t(bases[b])] >= 0)
        links.push_back({bases[a], bases[b], away[size_t(bases[b])]});
  }
  return links;
}

std::set<int> Civ::linkedSystems() const {
  struct Line {
    int a, b;
    bool needsPort;
  };
  std::vector<Line> lines;
  for (const Freight& f : freight)
    if (!f.cut) lines.push_back({f.fromSys, f.toSys, true});
  // A freighter counts while it is away, or at home with an empty hold.
  for (const Vessel& v : vessels)
    if (v.kind == Vessel::FREIGHTER && v.target >= 0 && v.target != v.home && (v.away() || v.hold.empty()))
      lines.push_back({v.home, v.target, true});
  for (const Link& l : baseLinks()) lines.push_back({l.a, l.b, false});
  std::set<int> ports;
  for (const Colony& c : colonies)
    if (c.spaceport) ports.insert(c.sys);
  for (const CraftPtr& c : craft)
    if (baseActive(*c)) ports.insert(c->sys);

  std::set<int> linked{homeSys};
  for (bool grew = true; grew;) {
    grew = false;
    for (const Line& line : lines) {
      const bool a = linked.contains(line.a);
      // Skips lines with both ends linked or neither.
      if (a == linked.contains(line.b)) continue;
      const int other = a ? line.b : line.a;
      // Freight lines need a port at the end being joined; links between bases don't.
      if (line.needsPort && !ports.contains(other)) continue;
      linked.insert(other);
      grew = true;
    }
  }
  return linked;
}
