// What lasts after a disaster: nebulae, and discs of debris that gather into a moon.
#include <algorithm>
#include <cmath>

#include "sandbox/scene/effects.h"
#include "sandbox/scene/scene.h"
#include "world/catalogue/materials.h"

namespace {

constexpr std::array<Argb, 5> CORE_COLLAPSE{0xFFFF4060, 0xFF40C0B0, 0xFFFFA040, 0xFF6080FF, 0xFFC060FF};
constexpr std::array<Argb, 4> WHITE_DWARF{0xFF7FB0FF, 0xFFB0D0FF, 0xFFD8E6FF, 0xFF80A0FF};
constexpr std::array<Argb, 4> MERGER{0xFFFF5A3A, 0xFFFF9A4A, 0xFFFFC27A, 0xFFE0607A};
constexpr std::array<Argb, 4> KILONOVA{0xFFFFD27A, 0xFFB57BFF, 0xFFFF9A5A, 0xFF8A7BFF};

constexpr std::array<std::string_view, 5> NUMERALS{"I", "II", "III", "IV", "V"};

std::string moonName(const Scene& scene, const Body& host, int moons) {
  for (std::string_view numeral : NUMERALS) {
    std::string name = host.name + " " + std::string(numeral);
    const bool taken = std::any_of(scene.bodies.begin(), scene.bodies.end(),
                                   [&name](const BodyPtr& b) { return b->alive && b->name == name; });
    if (!taken) return name;
  }
  return host.name + " " + std::string(NUMERALS[size_t(std::min(moons, 4))]);
}

}  // namespace

// The spans point at constants that last as long as the program, so callers may keep them. Any row
// other than 0 to 2 gets the last palette.
std::span<const Argb> remnantPalette(int row) {
  switch (row) {
    case 0: return CORE_COLLAPSE;
    case 1: return WHITE_DWARF;
    case 2: return MERGER;
    default: return KILONOVA;
  }
}

void Scene::addRemnant(int palette, double x, double y, double size) {
  const auto colors = remnantPalette(palette);
  Remnant r;
  r.x = x;
  r.y = y;
  // Starts at 12% of its final size: a size of 100 begins at 12, with targetRadius at 100.
  r.radius = 0.12 * size;
  r.targetRadius = size;
  r.life = palette <= 1 ? 45 : 60;
  for (size_t i = 0; i < Remnant::LOBES; ++i) {
    r.lobeAngle[i] = rng.nextFloat() * 6.283f;
    r.lobeDist[i] = 0.25f + 0.6f * rng.nextFloat();
    r.lobeSize[i] = 0.25f + 0.35f * rng.nextFloat();
    r.lobeColor[i] = colors[size_t(rng.nextInt(int32_t(colors.size())))];
  }
  remnants.push_back(r);
}

// A moon counts for whichever body dominates it at its present place, so one that has strayed to
// another host counts there.
int Scene::moonsOf(const Body& body) const {
  return int(std::count_if(bodies.begin(), bodies.end(), [&](const BodyPtr& b) {
    return b->alive && b->moon && dominantAttractor(b.get(), b->x, b->y).get() == &body;
  }));
}

// Does nothing if the host already has a disc or three moons, or if the disc would lie too far out
// to hold against a heavier neighbour.
void Scene::startMoonDisc(const BodyPtr& host, int spin, double mass) {
  const bool has =
      std::any_of(moonDiscs.begin(), moonDiscs.end(), [&host](const MoonDisc& d) { return d.host == host; });
  if (has || moonsOf(*host) > 2) return;
  const double radius = host->radius * (3 + 1.5 * rng.nextDouble());
  if (const BodyPtr a = dominantAttractor(host.get(), host->x, host->y); a && a->mass > host->mass) {
    // The Hill radius, within which the host's pull outweighs the tides of its attractor. At a
    // distance of 300 with masses 1 and 9000 it is 300 / 30 = 10, so a disc wider than 3.5 is
    // refused.
    const double hill = std::hypot(host->x - a->x, host->y - a->y) * Body::cbrt(host->mass / (3 * a->mass));
    if (radius > 0.35 * hill) return;
  }
  MoonDisc disc;
  disc.host = host;
  disc.radius = radius;
  disc.mass = (0.01 + 0.025 * rng.nextDouble()) * mass;
  disc.spin = spin;
  disc.seed = rng.nextLong();
  moonDiscs.push_back(disc);
  hooks.toast("The impact threw a disc of debris around " + host->name + " · it may gather into a moon");
}

// The rate climbs from 1.6 to 2.8 as age nears duration and then holds; a negative spin turns it
// the other way.
float discTurn(const MoonDisc& disc) {
  return (1.6f + 1.2f * std::min(1.0f, disc.age / disc.duration)) * float(disc.spin);
}

float discKnot(const MoonDisc& disc) { return disc.age * discTurn(disc) * 0.85f; }

void Scene::gatherMoon(const MoonDisc& disc) {
  if (bodies.size() + pendingBodies.size() >= MAX_BODIES) return;
  const BodyPtr host = disc.host;
  const std::string name = moonName(*this, *host, moonsOf(*host));
  // The moon's mass comes out of the host, so the total stays the same. This goes before the orbit
  // is laid, which needs the host's new mass and radius.
  host->mass -= disc.mass;
  host->updateRadius();
  // discKnot gives the angle, so the moon appears where the disc's knot has got to and circles in
  // the disc's sense.
  const BodyPtr moon = orbiter(host, name, 0, disc.spin < 0, std::max(disc.radius, 2.6 * host->radius),
                               disc.mass, discKnot(disc));
  moon->moon = true;
  moon->setType(World::ROCKY);
  moon->clearEvent();
  moon->seed = disc.seed;
  // Must follow the seed: the one the constructor was given has just been replaced by the disc's.
  moon->spin = Body::spinOf(disc.seed);
  Materials::inherit(*moon, *host);
  moon->color = Body::planetColor(0, rng);
  addFx(0xFFFFC890, true, moon->x, moon->y, 6 * moon->radius + 2, 0.8f, moon);
  hooks.toast("A new moon, " + moon->name + ", gathered from the debris around " + host->name);
}

void Scene::updateMoonDiscs() {
  std::vector<MoonDisc> ripe;
  // Discs whose host has died or left go without a moon. Ripe ones are copied out and gathered
  // after the erasing, when moonDiscs is whole again.
  std::erase_if(moonDiscs, [&](MoonDisc& d) {
    if (!d.host->alive || std::find(bodies.begin(), bodies.end(), d.host) == bodies.end()) return true;
    d.age += FRAME_SECONDS;
    if (d.age < d.duration) return false;
    ripe.push_back(d);
    return true;
  });
  for (const MoonDisc& disc : ripe) gatherMoon(disc);
}
