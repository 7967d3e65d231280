/*
 * Fills a scene with one of several ready-made systems and returns its title with a number. Bodies
 * are added to those already in the scene. Starting speeds set here follow the root of mass over
 * distance, which gives circular orbits where the constant of gravity is 1. Angles, and in the
 * disk also sizes of orbits and masses, are drawn from the scene's own generator, so changing the
 * order of draws changes the scene that a seed gives.
 */
#include "sandbox/scene/classic_scenes.h"

#include <cmath>
#include <memory>
#include <numbers>
#include <string>
#include <vector>

namespace {

struct Planet {
  const char* name;
  bool moon;  // of the planet before it
  Argb color;
  // Measured from the star, or for a moon from its planet.
  double distance, mass;
  int type;
  bool ringed = false, retrograde = false;
};
// These distances and masses last: of 40 such systems none lost a planet or a moon in 1000 Earth years. Small
// changes can cost a moon within a minute of play, since everything stands closer together than in the sky.
constexpr Planet SOLAR_SYSTEM[] = {
    {"Mercury", false, 0xFFA09890, 75, 0.3, 0},
    {"Venus", false, 0xFFE8C778, 105, 5, 6},
    {"Earth", false, 0xFF2F64C8, 150, 6, 3},
    {"Moon", true, 0xFFB8B4AC, 2, 0.07, 0},
    {"Mars", false, 0xFFC8583A, 200, 0.8, 1},
    {"Phobos", true, 0xFF8C7C6C, 1.3, 0.002, 0},
    {"Jupiter", false, 0xFFD9A066, 350, 60, 7},
    {"Io", true, 0xFFE8D060, 6.9, 0.0005, 5},
    {"Europa", true, 0xFFE8E0D0, 8.1, 0.0005, 4},
    {"Ganymede", true, 0xFF9C9084, 9.7, 0.0008, 0},
    {"Callisto", true, 0xFF6C6058, 11.8, 0.0006, 0},
    {"Saturn", false, 0xFFE3CC8E, 510, 25, 7, true},
    {"Rhea", true, 0xFFD8D8D8, 8, 0.001, 4},
    {"Titan", true, 0xFFD8A048, 13, 0.005, 6},
    {"Uranus", false, 0xFF8FDDE0, 750, 8, 8, true},
    {"Titania", true, 0xFFC8C0B8, 6, 0.003, 4},
    {"Oberon", true, 0xFFA8A098, 9, 0.003, 0},
    {"Neptune", false, 0xFF3A5CD8, 1000, 10, 8},
    {"Triton", true, 0xFFE8D8E0, 6.5, 0.006, 4, false, true},
};

struct BinaryMoon {
  // Joined to the world's name as it stands, so it brings its own space: "Eden" and " I" give
  // "Eden I".
  const char* suffix;
  Argb color;
  double distance, mass;
  int type;
};
struct BinaryWorld {
  const char* name;
  Argb color;
  double distance, mass;
  int type;
  bool ringed;
  std::vector<BinaryMoon> moons;
};

BodyPtr addStar(Scene& scene, const char* name, double x, double vy, double mass) {
  return scene.bodies.emplace_back(std::make_shared<Body>(name, 0, true, x, 0, 0, vy, mass, scene.newSeed()));
}

// On a circle about the origin, without regard to softening.
BodyPtr addWorld(Scene& scene, const char* name, Argb color, double r, double angle, double speed,
                 double mass) {
  // The speed is at a right angle to the radius: at angle 0 the body stands at (r, 0) and moves
  // along y alone.
  const double c = std::cos(angle), s = std::sin(angle);
  return scene.bodies.emplace_back(std::make_shared<Body>(name, color, false, r * c, r * s, -(speed * s),
                                                          speed * c, mass, scene.newSeed()));
}

double drawAngle(Random& rng) { return rng.nextDouble() * std::numbers::pi * 2; }

void buildSolarSystem(Scene& scene) {
  const BodyPtr sun = addStar(scene, "Sun", 0, 0, 20000);
  BodyPtr planet;
  // A moon goes to the last planet seen, so its row must follow that planet's row, and the table
  // can't begin with a moon.
  for (const Planet& w : SOLAR_SYSTEM) {
    const BodyPtr body =
        w.moon ? scene.moon(planet, w.name, w.color, w.retrograde, w.distance, w.mass, scene.rng)
               : scene.orbiter(sun, w.name, w.color, w.retrograde, w.distance, w.mass, scene.rng);
    body->setType(w.type);
    body->ringed = w.ringed;
    if (!w.moon) planet = body;
  }
  scene.zeroMomentum();
}

void buildBinary(Scene& scene) {
  // The pair circles the origin. Mass times distance is 525000 on both sides, and mass times speed
  // about 40089 in opposite directions, so the centre stays at rest. The speeds add up to 10.69,
  // the root of 16000 over their distance of 140. A change to one mass, place or speed needs the
  // others worked out again.
  addStar(scene, "Alpha", -52.5, -4.008918628686366, 10000);
  addStar(scene, "Beta", 87.5, 6.681531047810609, 6000);
  const BinaryWorld worlds[] = {
      {"Tatoo", 0xFFD8A868, 340, 6, 1, false, {}},
      {"Eden",
       0xFF3FA050,
       440,
       12,
       10,
       false,
       {{" I", 0xFFCCCCCC, 4, 0.03, 0}, {" II", 0xFFD8E8F0, 6.5, 0.02, 4}}},
      {"Vesper", 0xFF8A4A30, 590, 4, 5, false, {}},
      {"Orin", 0xFF7FD8D0, 770, 15, 8, true, {{" I", 0xFFD8D0C0, 6, 0.04, 4}}},
  };
  for (const BinaryWorld& w : worlds) {
    const double angle = drawAngle(scene.rng);
    const BodyPtr world =
        addWorld(scene, w.name, w.color, w.distance, angle, std::sqrt(16000 / w.distance), w.mass);
    world->setType(w.type);
    world->ringed = w.ringed;
    for (const BinaryMoon& m : w.moons) {
      scene.moon(world, w.name + std::string(m.suffix), m.color, false, m.distance, m.mass, scene.rng)
          ->setType(m.type);
    }
  }
}

void buildDisk(Scene& scene) {
  addStar(scene, "Protostar", 0, 0, 15000);
  for (int i = 0; i < 140; ++i) {
    // Radii run from 90 to just under 690. The power below 1 moves rocks outward: a draw of 0.5
    // gives 435, where an even spread would give 390.
    const double r = std::fma(std::pow(scene.rng.nextDouble(), 0.8), 600, 90);
    const double angle = drawAngle(scene.rng);
    // Up to 3 percent off the circular speed, so that the orbits are slightly oval and cross.
    const double speed = std::sqrt(15000 / r) * std::fma(scene.rng.nextDouble(), 0.06, 0.97);
    const double mass = std::fma(scene.rng.nextDouble(), 3, 0.3);
    const int type = r > 330 ? World::ICE : World::ROCKY;
    const BodyPtr rock =
        addWorld(scene, "Planetesimal", Body::planetColor(type, scene.rng), r, angle, speed, mass);
    rock->small = rock->mutualCollide = true;
    rock->density = 1.6;
    rock->setType(type);
  }
  // The random masses and angles don't balance by themselves, so this has to wait until the last
  // rock is in.
  scene.zeroMomentum();
}

}  // namespace

ClassicScene buildClassicScene(Scene& scene, int index) {
  switch (index) {
    case 0: buildSolarSystem(scene); return {"Solar System", 0.9};
    case 1: buildBinary(scene); return {"Binary Stars", 0.8};
    case 2: buildDisk(scene); return {"Protoplanetary Disk", 0.9};
    // Any other index, a negative one too, gives the single star.
    default: addStar(scene, "Star", 0, 0, 20000); return {"Lone Star", 1};
  }
}
