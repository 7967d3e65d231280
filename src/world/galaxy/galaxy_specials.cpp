// Sixteen hand-made systems that replace ordinary ones. Each world draws its colour when it is created, also
// where the design then sets another, so the order of creation fixes the draws.
#include <algorithm>
#include <cmath>
#include <vector>

#include "world/bodies/body.h"
#include "world/catalogue/notables.h"
#include "world/catalogue/tags.h"
#include "world/galaxy/galaxy_builder.h"
#include "world/galaxy/system_spec.h"

namespace {

// Replaces the contents of chosen systems with hand-made designs or catalogue specs.
// assignSpecials shuffles the candidates, deals out design numbers and has a Designer rebuild each
// system. assignNotables then fills others from the catalogue; it has to come second, because it
// passes over systems whose special is already set. Both choose with a generator seeded from the
// galaxy, while the contents are drawn from the system's own seed, so what is inside one system
// does not affect which others are chosen.
constexpr int SOL = 10;
constexpr std::array<int, 6> AROUND_BLACK_HOLES{0, 11, 12, 13, 14, 15};

using enum World::Type;

// Rebuilds one system from a numbered design. The helpers share state, so their order counts: star
// comes first, for it sets the zone that many orbits are multiples of, world appends a planet, and
// moon adds to the planet appended last.
class Designer {
 public:
  explicit Designer(Galaxy::StarSys& sys) : sys(sys), rng(sys.seed ^ 5368993) {}

  void build(int index) {
    sys.special = index;
    sys.planets.clear();
    sys.companions.clear();
    sys.partnerMass = sys.separation = 0;
    // Cleared before the design runs, since world sets it again for a BIO world.
    sys.life = false;
    design(index);
    sys.color = Galaxy::kindColor(sys);
  }

 private:
  void star(int kind, double mass, double range = 0) {
    sys.kind = kind;
    // A draw is spent only where a range is given: design 0 weighs from 90000 up to 120000, design
    // 1 exactly 15000.
    sys.mass = range > 0 ? std::fma(range, rng.nextDouble(), mass) : mass;
    zone = Galaxy::genHz(sys);
  }

  void companion(const char* name, double orbit, double mass) {
    Galaxy::Planet p;
    p.name = sys.name + ' ' + name;
    p.orbit = orbit;
    p.mass = mass;
    p.color = Body::starColor(mass);
    // A world's host refers to the position in this list: in design 12, host 0 is Ember and host 1
    // is Cinder.
    sys.companions.push_back(std::move(p));
  }

  // The names that a world and its moons end up with; a word may replace the letter.
  Galaxy::Planet& world(const char* name, int type, double orbit, double mass, int tag = 0, int host = -1) {
    Galaxy::Planet p;
    p.name = sys.name + ' ' + name;
    p.type = type;
    p.orbit = orbit;
    p.mass = mass;
    p.tag = tag;
    p.host = host;
    p.color = Body::planetColor(type, rng);
    if (type == BIO) sys.life = true;
    sys.planets.push_back(std::move(p));
    // Callers use the reference before they add the next world, as a growing list may move its
    // planets.
    return sys.planets.back();
  }

  void moon(const char* name, int type, double orbit, double mass, int tag = 0) {
    Galaxy::Planet& host = sys.planets.back();
    Galaxy::Moon m;
    m.name = host.name + ' ' + name;
    m.type = type;
    m.orbit = orbit;
    m.mass = mass;
    m.tag = tag;
    m.color = Body::planetColor(type, rng);
    host.moons.push_back(std::move(m));
  }

  // Numbers 1 to 9 are dealt out directly. 0 and 11 to 15, all with a black hole, come through
  // AROUND_BLACK_HOLES, and 10 falls to the default, Sol. Moving a call within a case changes the
  // draws that come after it.
  void design(int index) {
    switch (index) {
      case 0:
        star(Star::BLACK_HOLE, 90000, 30000);
        companion("Companion", 380, 14000);
        world("b", BIO, 46, 4.5, Tag::TIME_BENT, 0);
        world("c", GAS_GIANT, 1450, 40);
        moon("I", ICE, 6, 0.02);
        break;
      case 1:
        star(Star::SUN_LIKE, 15000);
        world("b", LAVA, 150, 2.5, Tag::NURSERY);
        world("c", ROCKY, 250, 3.5, Tag::NURSERY);
        moon("I", ROCKY, 2.4, 0.03, Tag::NURSERY);
        world("d", GAS_GIANT, 1000, 30, Tag::NURSERY);
        moon("I", ICE, 5, 0.02, Tag::NURSERY);
        break;
      case 2:
        star(Star::ORANGE_DWARF, 7000, 1500);
        world("b", LAVA, 0.5 * zone, 1.5);
        world("Diamond", ROCKY, zone, 3.5, Tag::DIAMOND).color = 0xFFD6F2FF;
        world("c", GAS_GIANT, 2.6 * zone, 25);
        moon("I", ICE, 4.5, 0.02);
        break;
      case 3:
        star(Star::SUN_LIKE, 18000, 6000);
        world("b", DESERT, 0.55 * zone, 1.2);
        world("c", BIO, 0.95 * zone, 5, Tag::EDEN);
        moon("I", ROCKY, 1.9, 0.03);
        world("d", BIO, 1.45 * zone, 4.5, Tag::EDEN);
        world("e", GAS_GIANT, 3.2 * zone, 35).rings = true;
        break;
      case 4:
        star(Star::RED_DWARF, 3000);
        // The lower limits hold the worlds out when the zone is small: with a zone of 20, Ruins
        // would lie at 32 and is put at 55 instead.
        world("Ruins", DESERT, std::max(1.6 * zone, 55.0), 3, Tag::RUINS).color = 0xFFB89A6A;
        moon("I", ROCKY, 1.5, 0.02);
        world("c", ICE, std::max(3.2 * zone, 110.0), 2);
        break;
      case 5:
        star(Star::PULSAR, 9000);
        world("Forge", LAVA, 80, 3, Tag::STRANGE).color = 0xFFB070FF;
        moon("I", ROCKY, 1.6, 0.02);
        world("c", ROCKY, 170, 2);
        break;
      case 6:
        star(Star::SUN_LIKE, 16000);
        world("b", ROCKY, 0.6 * zone, 1.5);
        world("c", GAS_GIANT, 9 * zone, 80);
        // Must follow the gas giant directly, as its moons go to the last world.
        moonSwarm();
        break;
      case 7:
        star(Star::SUN_LIKE, 17000);
        world("b", TOXIC, 0.55 * zone, 1);
        world("c", OCEAN, 1.3 * zone, 6, Tag::TWIN);
        moon("Twin", TERRAN, 3.5, 2, Tag::TWIN);
        world("d", ICE_GIANT, 2.8 * zone, 30);
        break;
      case 8:
        star(Star::SUN_LIKE, 14000);
        world("b", ROCKY, 0.8 * zone, 2, Tag::ANCIENT_SWARM);
        world("c", DESERT, 1.6 * zone, 2.5, Tag::ANCIENT_SWARM);
        world("d", GAS_GIANT, 3.4 * zone, 28, Tag::ANCIENT_SWARM);
        break;
      case 9: {
        star(Star::BLUE_GIANT, 45000);
        world("b", LAVA, 0.7 * zone, 2);
        Galaxy::Planet& glass = world("Glass", GAS_GIANT, 1.6 * zone, 55, Tag::GLASS);
        glass.color = 0xFF9FE7E0;
        glass.rings = true;
        moon("I", ICE, 5, 0.02);
        break;
      }
      case 11:
        star(Star::BLACK_HOLE, 40000, 15000);
        companion("Halo", 300, 4000);
        world("b", BIO, 26, 4, Tag::TIME_BENT, 0);
        world("c", ICE, 700, 1.2);
        world("d", ICE_GIANT, 1100, 30);
        moon("I", ICE, 5, 0.02);
        break;
      case 12:
        star(Star::BLACK_HOLE, 95000, 20000);
        companion("Ember", 600, 9000);
        companion("Cinder", 1500, 4000);
        world("b", BIO, 55, 4.5, Tag::TIME_BENT, 0);
        world("c", OCEAN, 45, 3, 0, 1);
        break;
      case 13:
        star(Star::BLACK_HOLE, 120000, 25000);
        companion("Lantern", 600, 30000);
        world("b", BIO, 84, 5, Tag::TIME_BENT, 0);
        world("c", TOXIC, 54, 1.5, 0, 0);
        world("d", GAS_GIANT, 3200, 50).rings = true;
        moon("I", ICE, 6, 0.03);
        moon("II", ROCKY, 9, 0.02);
        break;
      case 14:
        star(Star::BLACK_HOLE, 75000, 20000);
        companion("Garden", 420, 16000);
        companion("Orchard", 2400, 12000);
        world("b", BIO, 46, 4.5, Tag::TIME_BENT, 0);
        world("c", BIO, 40, 4, Tag::EDEN, 1);
        world("d", ICE_GIANT, 6000, 35);
        moon("I", ICE, 5, 0.02);
        break;
      case 15:
        star(Star::BLACK_HOLE, 55000, 15000);
        companion("Shroud", 300, 10000);
        world("b", BIO, 38, 4.5, Tag::TIME_BENT, 0);
        world("c", GAS_GIANT, 1200, 40);
        moon("I", ICE, 6, 0.02);
        break;
      default: sol();
    }
  }

  void moonSwarm() {
    double orbit = 4.5;
    int number = 1;
    for (int type : {LAVA, ICE, ROCKY, ICE, TOXIC}) {
      const double mass = std::fma(0.02, rng.nextDouble(), 0.02);
      moon(Galaxy::roman(number++).c_str(), type, orbit, mass, Tag::SWARM_MOON);
      // The orbits widen by a third each time: 4.5, 5.99, 7.96, 10.59 and 14.08.
      orbit *= 1.33;
    }
  }

  void sol() {
    star(Star::SUN_LIKE, 20000);
    sys.name = "Sol";
    const auto planet = [this](const char* name, int type, double orbit, double mass, Argb color,
                               bool rings = false) {
      // world puts the system's name in front, so it gets an empty name here and the plain one is
      // set afterwards.
      Galaxy::Planet& p = world("", type, orbit, mass);
      p.name = name;
      p.color = color;
      p.rings = rings;
    };
    const auto satellite = [this](const char* name, int type, double orbit, double mass) {
      moon("", type, orbit, mass);
      sys.planets.back().moons.back().name = name;
    };
    planet("Mercury", ROCKY, 70, 0.3, 0xFFA09890);
    planet("Venus", TOXIC, 105, 5, 0xFFE8C778);
    planet("Earth", BIO, 150, 6, 0xFF2F64C8);
    // The last planet is still Earth, so this has to stand before Mars is added.
    sys.planets.back().tag = Tag::EARTH;
    satellite("Moon", ROCKY, 2.1, 0.07);
    sys.planets.back().moons.back().color = 0xFFB8B4AC;
    planet("Mars", DESERT, 210, 0.8, 0xFFC8583A);
    satellite("Phobos", ROCKY, 1.3, 0.002);
    planet("Jupiter", GAS_GIANT, 420, 60, 0xFFD9A066);
    satellite("Io", LAVA, 4, 0.01);
    satellite("Europa", ICE, 6, 0.008);
    satellite("Ganymede", ROCKY, 8, 0.015);
    satellite("Callisto", ROCKY, 11.5, 0.012);
    planet("Saturn", GAS_GIANT, 660, 25, 0xFFE3CC8E, true);
    satellite("Rhea", ICE, 5, 0.005);
    satellite("Titan", TOXIC, 9, 0.03);
    planet("Uranus", ICE_GIANT, 920, 8, 0xFF8FDDE0, true);
    satellite("Titania", ICE, 3.5, 0.003);
    planet("Neptune", ICE_GIANT, 1180, 10, 0xFF3A5CD8);
    satellite("Triton", ICE, 4, 0.006);
  }

  Galaxy::StarSys& sys;
  Random rng;
  double zone = 0;
};

int countLife(const Galaxy& galaxy) {
  return int(std::ranges::count_if(galaxy.systems, [](const Galaxy::StarSys& s) { return s.life; }));
}

}  // namespace

void GalaxyBuilder::assignSpecials() {
  Random rng(int64_t(uint64_t(galaxy.seed) * 131 + 17));
  std::vector<Galaxy::StarSys*> candidates;
  for (auto& sys : galaxy.systems) {
    if (sys.kind != Star::SUPERMASSIVE && sys.index != 0) candidates.push_back(&sys);
  }
  if (candidates.empty()) return;
  rng.shuffle(candidates);
  // The list is shuffled by now, so which living system is spared is left to chance.
  const auto living = std::ranges::find_if(candidates, [](const Galaxy::StarSys* s) { return s->life; });
  if (living != candidates.end()) candidates.erase(living);  // one home at least stays as it is

  const double share = std::fma(0.05, rng.nextDouble(), 0.05);
  const int available = int(candidates.size());
  // Between 5 and 10 percent of all systems: 300 of them with a share of 0.07 give 21.
  const int count = std::min(std::max(roundHalfUp(share * double(galaxy.systems.size())), 1), available);
  int sol = -1;
  // Each candidate has one chance in a thousand of becoming Sol. The draws stop at the first hit,
  // so the shuffles below depend on it.
  for (int k = 0; k < available && sol < 0; ++k) {
    if (rng.nextInt(1000) == 0) sol = k;
  }
  std::vector<int> designs;
  for (int i = 0; i < count; i += 10) {
    // Shuffled blocks of ten bring each number once before one repeats. For 21 systems three
    // blocks are made, and the last nine numbers go unused.
    std::vector block{0, 1, 2, 3, 4, 5, 6, 7, 8, 9};
    rng.shuffle(block);
    designs.insert(designs.end(), block.begin(), block.end());
  }
  int blackHoles =
      galaxy.systems.size() < 120 ? 1 : 1 + Random(int64_t(uint64_t(galaxy.seed) * 977 + 5)).nextInt(2);

  int built = 0;
  for (int k = 0; k < available && (built < count || k == 0); ++k) {
    // designs is indexed by what has been built, so stepping over Sol loses no design. Sol is
    // built after the loop, on top of the count.
    if (k == sol) continue;
    Galaxy::StarSys& sys = *candidates[size_t(k)];
    int design = designs[size_t(built)];
    // A 0 stands for a black-hole design while the allowance lasts, which is one below 120 systems
    // and one or two from there on. After that it becomes one of 1 to 9.
    if (design == 0) {
      Random pick(sys.seed ^ 45484);
      if (blackHoles > 0) {
        design = AROUND_BLACK_HOLES[size_t(pick.nextInt(6))];
        --blackHoles;
      } else {
        design = 1 + pick.nextInt(9);
      }
    }
    Designer(sys).build(design);
    ++built;
  }
  if (sol >= 0) Designer(*candidates[size_t(sol)]).build(SOL);
  // Counted afresh, because designs both remove life and bring it.
  galaxy.lifeCount = countLife(galaxy);
}

void GalaxyBuilder::assignNotables() {
  Random rng(int64_t(uint64_t(galaxy.seed) * 7919 + 3));
  std::vector<Galaxy::StarSys*> candidates;
  for (auto& sys : galaxy.systems) {
    // Passing over living systems keeps this pass from overwriting a home.
    if (sys.special < 0 && !sys.life && sys.kind != Star::SUPERMASSIVE && sys.index != 0)
      candidates.push_back(&sys);
  }
  rng.shuffle(candidates);
  // Limits the draw to the first rows of the catalogue. The length also decides how shuffle spends
  // its draws, so another number would give existing galaxies other notables.
  const int version = galaxy.version, known = version == 4 ? 100 : version < 7 ? 200 : Notables::SYSTEMS;
  std::vector<int> rows;
  for (int i = 0; i < known; ++i) rows.push_back(i);
  rng.shuffle(rows);
  const float share = version == 4 ? 0.06f : version < 7 ? 0.08f : 0.10f;
  // 500 systems ask for 30 in version 4, 40 in versions 5 and 6, and 50 later.
  const int wanted = std::max(roundHalfUp(double(share * float(galaxy.systems.size()))), 2);
  // Also bounded by known, since each row is used once at most.
  const int count = std::min({wanted, int(candidates.size()), known});
  for (int i = 0; i < count; ++i) {
    Galaxy::StarSys& sys = *candidates[size_t(i)];
    const int row = rows[size_t(i)];
    sys.special = row + Galaxy::FIRST_NOTABLE;
    Random own(sys.seed ^ 4238110);
    buildSpec(sys, Notables::CATALOGUE[size_t(row)].spec, own);
  }
  galaxy.lifeCount = countLife(galaxy);
}
