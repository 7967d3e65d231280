/*
 * Answers what a world is made of, how heavy it is, what it circles and how its surface divides.
 * type, parentOf and ringed ask the live body first and fall back on the galaxy's record, while
 * mass asks the record first. world gives the composition on which deposits and reserves build.
 * What has to be generated comes from seeds, so the same world gives the same answer, and world
 * and zones keep such results in caches that even const calls fill.
 */
#include "civ/rules/worlds.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/civ.h"
#include "store/text.h"
#include "world/bodies/body.h"
#include "world/random.h"
#include "world/surface.h"

// A system outside the galaxy's list uses its own number as seed.
int64_t Worlds::seedOf(int sys) const {
  return sys >= 0 && sys < int(galaxy.systems.size()) ? galaxy.systems[size_t(sys)].seed : sys;
}

bool Worlds::isHome(int sys, std::string_view world) const {
  return sys == people.homeSys && world == people.homeWorld;
}

std::shared_ptr<Body> Worlds::body(int sys, std::string_view world) const {
  const auto now = live.lock();
  return now ? now->body(sys, world) : nullptr;
}

// Asks the live view first, then the record. A craft at a moon gets the orbit of the moon's
// planet; one without a world, or at a world that isn't recorded, counts as adrift.
double Worlds::starDistance(const CraftRec& craft) const {
  constexpr double ADRIFT = 1e18;
  if (const auto now = live.lock())
    if (const auto distance = now->starDistance(craft)) return *distance;
  if (craft.world.empty() || craft.sys < 0 || craft.sys >= int(galaxy.systems.size())) return ADRIFT;
  const Galaxy::StarSys& sys = galaxy.systems[size_t(craft.sys)];
  for (const Galaxy::Planet& p : sys.planets) {
    if (p.name != craft.world &&
        std::ranges::find(p.moons, craft.world, &Galaxy::Moon::name) == p.moons.end())
      continue;
    // A planet that belongs to a companion star is as far out as that companion, not as its own
    // small orbit around it.
    return p.host >= 0 && size_t(p.host) < sys.companions.size() ? sys.companions[size_t(p.host)].orbit
                                                                 : p.orbit;
  }
  return ADRIFT;
}

// Each world before its own moons.
std::optional<Worlds::Record> Worlds::record(int sys, std::string_view world) const {
  if (sys < 0 || sys >= int(galaxy.systems.size()) || world.empty()) return {};
  for (const Galaxy::Planet& p : galaxy.systems[size_t(sys)].planets) {
    if (p.name == world) return Record{p.type, p.mass, false, p.rings, {}};
    for (const Galaxy::Moon& m : p.moons)
      if (m.name == world) return Record{m.type, m.mass, true, false, p.name};
  }
  return {};
}

// Where the live view speaks for a system, a world it lacks is gone, even if the record still
// lists it. Elsewhere the record decides.
bool Worlds::exists(int sys, std::string_view world) const {
  const auto now = live.lock();
  return now && now->speaks(sys) ? now->body(sys, world) != nullptr : record(sys, world).has_value();
}

int Worlds::type(int sys, std::string_view world) const {
  if (const auto now = body(sys, world)) return now->isStar ? -1 : now->type;
  const auto told = record(sys, world);
  return told ? told->type : -1;
}

std::string Worlds::parentOf(int sys, std::string_view world) const {
  if (const auto now = body(sys, world)) {
    if (!now->moon) return {};
    // An empty answer means that the moon has no planet, and it stands. Only no answer at all
    // leads on to the record.
    if (const auto host = live.lock()->hostOf(sys, *now)) return *host;
  }
  const auto told = record(sys, world);
  return told ? told->parent : std::string();
}

bool Worlds::settled(int sys, std::string_view world) const {
  const Colony* colony = people.colony(sys, world);
  return colony && colony->active;
}

bool Worlds::serves(const CraftRec& station, const Colony& colony) const {
  return station.sys == colony.sys && !station.world.empty() &&
         (station.world == colony.world || station.world == parentOf(colony.sys, colony.world));
}

bool Worlds::ringed(int sys, std::string_view world) const {
  if (const auto now = body(sys, world)) return now->ringed;
  const auto told = record(sys, world);
  return told && told->rings;
}

// The live mass serves only for bodies that the record doesn't know.
double Worlds::mass(int sys, std::string_view world) const {
  if (const auto told = record(sys, world)) return told->mass;
  const auto now = body(sys, world);
  return now ? now->mass : 0;
}

Worlds::World Worlds::world(int sys, const std::string& name, int type) const {
  if (sys < 0 || sys >= int(galaxy.systems.size())) return {};
  const auto made = [](Body& b) {
    Materials::of(b);
    return World{b.materials, b.mass, Materials::rich(b)};
  };
  // Live bodies are read anew each time and never cached, so changes to them show at once.
  if (const auto now = body(sys, name); now && !now->isStar) return made(*now);

  // The type is part of the key, so a world asked about as another type gets a composition of its
  // own.
  const auto [at, isNew] = rolled.try_emplace({sys, name + ":" + std::to_string(type)});
  if (isNew) {
    const auto told = record(sys, name);
    Body b = Materials::worldBody(seedOf(sys), name, type, told && told->moon, told ? told->mass : 1);
    at->second = made(b);
  }
  return at->second;
}

Worlds::Deposits Worlds::deposits(int sys, const std::string& name, int type) const {
  const World w = world(sys, name, type);
  const auto& usual = CivRules::TYPE_DEP[size_t(std::clamp(type, 0, int(CivRules::TYPE_DEP.size()) - 1))];
  // The sum is done unsigned, so that a large seed wraps round instead of overflowing. Fertility
  // takes the first draw and the seams the next three; another order would change every world's
  // deposits.
  Random random(int64_t(uint64_t(seedOf(sys)) * 31 + uint64_t(int64_t(utf16Hash(name)))));
  Deposits d;
  // The draw lies between 0 and 1, so a world has from 0.6 to 1.6 times what is usual for its
  // type.
  d.fertility = usual[0] * (random.nextDouble() + 0.6);
  for (size_t i = 0; i < d.seams.size(); ++i) d.seams[i] = usual[i + 1] * (random.nextDouble() + 0.6);
  // A known composition replaces the drawn seams, but fertility stays as drawn.
  if (w.comp) d.seams = Materials::richness(*w.comp);
  // Fertility at home is fixed, while the first two seams are only lifted to a minimum and may be
  // richer.
  if (isHome(sys, name)) {
    d.fertility = 1.4;
    d.seams[0] = std::max(d.seams[0], people.species == ROBOTIC ? 2.1 : 1.5);
    d.seams[1] = std::max(d.seams[1], 1.4);
  }
  return d;
}

// Splits the mass by class: a world of mass 1 with a share of 0.3 holds 15000 tonnes of that
// class. Without a composition all three are 0.
Worlds::Seams Worlds::reserves(int sys, const std::string& name, int type) const {
  constexpr double TONNES = 50000;  // for each unit of mass
  const World w = world(sys, name, type);
  if (!w.comp) return {};
  const auto shares = Materials::classShares(*w.comp);
  return {w.mass * TONNES * shares[Materials::STRUCTURALS], w.mass * TONNES * shares[Materials::VOLATILES],
          w.mass * TONNES * shares[Materials::EXOTICS]};
}

// By a grid over its surface. Land counts as round here, which its outline on the planet isn't: living room
// was always measured so, and colonies' limits follow from it.
static CivRules::Zones sampledZones(Body& body) {
  constexpr int ROWS = 36, COLUMNS = 72;
  constexpr double PI = std::numbers::pi;
  struct Land {
    double sinLat, cosLat, reach;
    float lon;
    int zone;
  };
  const Surface& look = Surface::of(body);
  std::vector<Land> lands;
  for (const auto& f : look.features)
    if (f.land)
      lands.push_back({std::sin(double(f.lat)), std::cos(double(f.lat)), std::cos(double(f.size * 0.8f)),
                       f.lon, f.marked ? 2 : 1});
  // What no land covers is zone 0, unless the whole world is land.
  const int bare = look.allLand ? look.defaultZone : 0;

  CivRules::Zones shares{};
  double total = 0;
  for (int row = 0; row < ROWS; ++row) {
    // Samples the middle of each cell, 5 degrees high: the first row lies at -87.5 degrees.
    const float lat = float((row + 0.5) * PI / ROWS - PI / 2);
    const double sinLat = std::sin(double(lat)), cosLat = std::cos(double(lat));
    for (int column = 0; column < COLUMNS; ++column) {
      const float lon = float(2 * (column + 0.5) * PI / COLUMNS);
      const auto covers = [&](const Land& l) {
        // The cosine of the angle between the point and the land's centre. Cosines shrink as
        // angles grow, so a larger one than reach means that the point lies inside.
        return std::fma(cosLat * l.cosLat, std::cos(double(lon - l.lon)), sinLat * l.sinLat) > l.reach;
      };
      const auto land = std::find_if(lands.rbegin(), lands.rend(), covers);  // the last one lies on top
      // Cells narrow towards the poles, so each counts by the cosine of its latitude: about 0.04
      // in the first row, nearly 1 beside the equator. Dividing by the total makes the shares add
      // up to 1.
      shares[size_t(land == lands.rend() ? bare : land->zone)] += cosLat;
      total += cosLat;
    }
  }
  for (double& share : shares) share /= total;
  return shares;
}

CivRules::Zones Worlds::zones(int sys, const std::string& name, int type, double mass) const {
  switch (type) {
    // Giants have no surface to divide, and ice and toxic worlds take fixed shares; only the other
    // types are sampled.
    case ::World::GAS_GIANT:
    case ::World::ICE_GIANT: return {};
    case ::World::ICE:
    case ::World::TOXIC: return CivRules::defaultZones(type);
    default: break;
  }
  const bool homeWorld = isHome(sys, name);
  // The home style is part of the key below, as it changes the surface; -1 marks any other world.
  const int style = homeWorld ? HOME_STYLE[size_t(std::clamp(people.species, 0, 2))] : -1;
  const std::string key =
      std::to_string(seedOf(sys)) + ":" + name + ":" + std::to_string(type) + ":" + std::to_string(style);
  const auto [at, isNew] = sampled.try_emplace(key);
  if (isNew) {
    Body b(name, 0, false, 0, 0, 0, 0, mass, seedOf(sys));
    b.setType(type);
    b.clearEvent();
    if (homeWorld) b.homeStyle = style;
    at->second = sampledZones(b);
  }
  return at->second;
}
