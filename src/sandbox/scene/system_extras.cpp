// Belts, clouds, swarms and disks of small bodies. The order of every draw is fixed: a system looks the same
// at each visit.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "sandbox/scene/system_scene.h"
#include "store/text.h"

namespace {

constexpr Argb PANEL = 0xFFFFD58A, MOONLET = 0xFFD8D0C4, GOLD_DUST = 0xFFFFB070, RED_DUST = 0xFFE88A50,
               GLOW_LIGHT = 0xFFFFE2A8, GLOW_DEEP = 0xFFFF9A4A;
using enum World::Type;

using Fields = std::vector<std::string_view>;

// Thrown for a missing or unreadable field. The builders read their fields before their first draw
// or body, so a bad entry adds nothing and does not shift the random stream for those after it.
struct BadEntry : std::exception {};

// The fields of one entry, read as they are asked for.
struct Entry {
  // Views into the extras text, not copies, so that text has to outlive the entry.
  const Fields fields;

  std::string_view text(size_t i) const {
    if (i >= fields.size()) throw BadEntry();
    return fields[i];
  }
  double number(size_t i) const {
    double value;
    if (!readDouble(text(i), value)) throw BadEntry();
    return value;
  }
  int integer(size_t i) const {
    int32_t value;
    if (!readInt(text(i), value)) throw BadEntry();
    return value;
  }
};

struct Kind {
  // A bare pointer: greatComet and rogue pass the text of a local string, which must last until
  // add has made the body.
  const char* name;
  double density;
  bool small = true, mutualCollide = false;
};
constexpr Kind ASTEROID{"Asteroid", 1.4}, TROJAN{"Trojan", 1.4}, DEBRIS{"Debris", 1.4},
    PLANETESIMAL{"Planetesimal", 1.6, true, true}, WARM_DUST{"Warm dust", 0.6},
    SOLAR_PANEL{"Orbital panel", 0.6}, SWARM_PANEL{"Swarm panel", 0.6}, MOONLETS{"Moonlet", 0.6},
    GLOW{"Accretion glow", 0.6}, COMETS{"Comet", 0.5};

struct ExtrasBuilder {
  Scene& scene;
  const Galaxy::StarSys& sys;
  Random& own;
  const std::string_view homeWorld;
  const double stars = sys.totalMass();
  // A stream apart from own, so what planetColor draws cannot move the orbits. Dust colours are
  // the exception: they come from own.
  Random colors{sys.seed};

  // The span comes first, then the base: draw(0.03, 0.985) runs from 0.985 to 1.015.
  double draw(double span, double base) { return std::fma(own.nextDouble(), span, base); }
  double drawAngle() { return own.nextDouble() * std::numbers::pi * 2; }
  Argb drawDustColor() { return own.nextInt(2) ? RED_DUST : GOLD_DUST; }
  Argb colorOf(int type) { return Body::planetColor(type, colors); }

  // Puts a body on the circle of radius r about the origin, moving at right angles to its radius.
  // A negative speed turns it the other way round, which is how comet makes retrograde orbits.
  void place(const Kind& kind, int type, Argb color, double mass, double r, double angle, double speed) {
    const double c = std::cos(angle), s = std::sin(angle);
    add(kind, type, color, mass, r * c, r * s, -(speed * s), speed * c);
  }
  // Like place, but relative to the host: its position and velocity are added, so that the body
  // goes along with a moving host.
  void placeAround(const Body& host, const Kind& kind, int type, Argb color, double mass, double r,
                   double angle, double speed) {
    const double c = std::cos(angle), s = std::sin(angle);
    add(kind, type, color, mass, std::fma(c, r, host.x), std::fma(s, r, host.y), std::fma(-s, speed, host.vx),
        std::fma(c, speed, host.vy));
  }
  void add(const Kind& kind, int type, Argb color, double mass, double x, double y, double vx, double vy) {
    Body& body = *scene.bodies.emplace_back(
        std::make_shared<Body>(kind.name, color, false, x, y, vx, vy, mass, scene.newSeed()));
    body.small = kind.small;
    body.mutualCollide = kind.mutualCollide;
    body.density = kind.density;
    body.setType(type);
    body.clearEvent();
  }

  // ---- belts

  double hill(const Body& world, double distance) const {
    // The Hill radius, within which the world's pull outweighs the tide of the stars. With stars
    // of 20000, a mass of 60 at distance 500 gives 500 * cbrt(0.001) = 50.
    return distance * Body::cbrt(world.mass / (stars * 3));
  }
  bool hasMoon(const Body& world, double within) const {
    // Goes by distance alone, not by whose moon it is; the caller passes the Hill radius as the
    // limit.
    return std::ranges::any_of(scene.bodies, [&](const BodyPtr& moon) {
      return moon.get() != &world && moon->moon && std::hypot(moon->x - world.x, moon->y - world.y) < within;
    });
  }
  bool isHome(const Body& body) const { return !homeWorld.empty() && body.name == homeWorld; }

  struct BeltRoom {
    std::vector<Galaxy::Interval> lanes, zones;  // where rocks go, and what they avoid within
    double length = 0;
  };

  // Works out where a belt may lie. Larger worlds give a zone of 3.5 Hill radii to each side,
  // which drawBeltPlace tries to avoid. The home world, and light worlds with a moon, also cut 6
  // Hill radii out of the lanes: a home at 500 with a Hill radius of 50 has the zone 325 to 675
  // and cuts 200 to 800.
  BeltRoom beltRoom(double from, double to) const {
    BeltRoom room;
    std::vector<Galaxy::Interval> free{{from, to}};
    bool homeNear = false;
    for (const auto& body : scene.bodies) {
      if (body->isStar || body->small || body->moon || body->mass < 0.3) continue;
      const double d = std::hypot(body->x, body->y), h = hill(*body, d);
      room.zones.push_back({d - 3.5 * h, d + 3.5 * h});
      const bool home = isHome(*body);
      homeNear |= home && d + 6 * h > from && d - 6 * h < to;
      const bool light = !World::isGiant(body->type) && body->mass < 15;
      if (home || (light && hasMoon(*body, h))) free = Galaxy::cut(free, d - 6 * h, d + 6 * h);
    }
    for (const auto& lane : free) room.length += lane.to - lane.from;
    room.lanes = std::move(free);
    // When less than a quarter of the span is left, the cuts are dropped and the whole span is
    // used, but not if the home world's cut touches the belt. Then the belt stays narrow or may
    // have no room, and belt places nothing. The zones hold in both cases.
    if (!homeNear && room.length < 0.25 * (to - from)) {
      room.lanes = {{from, to}};
      room.length = to - from;
    }
    return room;
  }

  double drawBeltPlace(const BeltRoom& room) {
    double r = 0;
    // The limit ends the search even if the zones cover every lane; the last place drawn is then
    // used although it lies in a zone.
    for (int attempt = 0; attempt < 24; ++attempt) {
      // Treats the lanes as laid end to end, so each gets rocks in proportion to its length. With
      // lanes 100 to 150 and 300 to 350, a draw of 0.7 gives left = 70: the first lane takes 50
      // and the rock lands at 320.
      double left = room.length * own.nextDouble();
      for (const auto& lane : room.lanes) {
        const double length = lane.to - lane.from;
        if (length >= left) {
          r = lane.from + left;
          break;
        }
        left -= length;
      }
      if (std::ranges::none_of(room.zones, [r](const auto& z) { return r > z.from && r < z.to; })) break;
    }
    return r;
  }

  void belt(const Entry& entry, bool dust) {
    const double from = entry.number(1), to = entry.number(2);
    const int count = entry.integer(3);
    const BeltRoom room = beltRoom(from, to);
    // Leaves before anything is drawn, so a belt without room takes nothing from own.
    if (!(room.length > 0)) return;
    for (int i = 0; i < count; ++i) {
      const double r = drawBeltPlace(room);
      const double angle = drawAngle();
      // The root is the speed of a circular orbit about the joint mass of the stars. The factor
      // spreads it by 1.5% either way, which makes the orbits slightly oval.
      const double speed = std::sqrt(stars / r) * draw(0.03, 0.985);
      if (dust) {
        const Argb color = drawDustColor();
        place(WARM_DUST, LAVA, color, 0.002, r, angle, speed);
        continue;
      }
      const int type = own.nextInt(4) == 0 ? ICE : ROCKY;
      const double mass = draw(0.15, 0.02);
      place(ASTEROID, type, colorOf(type), mass, r, angle, speed);
    }
  }

  // ---- what circles the stars

  void oortCloud(const Entry& entry) {
    const int count = entry.integer(1);
    const double from = entry.number(2), to = entry.number(3);
    for (int i = 0; i < count; ++i) {
      const double r = std::fma(to - from, own.nextDouble(), from);
      const double angle = drawAngle();
      const double speed = std::sqrt(stars / r) * draw(0.06, 0.97);
      place(COMETS, COMET, colorOf(COMET), 0.02, r, angle, speed);
    }
  }

  void starSwarm(const Entry& entry) {
    const double radius = entry.number(1);
    const int count = entry.integer(2);
    for (int i = 0; i < count; ++i) {
      const double r = radius * draw(0.06, 0.97);
      // Panel i gets its own slot of the circle and strays over at most half of it, so panels
      // never swap places: with 8 of them, panel 2 lies between 90 and 112.5 degrees.
      const double angle = draw(0.5, i) * std::numbers::pi * 2 / count;
      place(SOLAR_PANEL, ROCKY, PANEL, 0.0005, r, angle, std::sqrt(stars / r));
    }
  }

  // Starts somewhere near its far end; r and the other end are the apsides of its orbit.
  void comet(const Kind& kind, double nearEnd, double r, double mass, double angle, bool retrograde) {
    // The vis-viva speed at distance r on an orbit whose axis is the mean of both ends. With ends
    // 100 and 300 it is 0.71 of the circular speed at 300, so the body falls inwards from there.
    // Starting at right angles to the radius is what makes r an apsis.
    const double speed = std::sqrt(stars * (2 / r - 1 / ((nearEnd + r) * 0.5)));
    place(kind, COMET, colorOf(COMET), mass, r, angle, retrograde ? -speed : speed);
  }

  void comets(const Entry& entry) {
    const int count = entry.integer(1);
    const double nearEnd = entry.number(2), farEnd = entry.number(3);
    for (int i = 0; i < count; ++i) {
      const double inner = nearEnd * draw(0.6, 0.8);
      const double r = farEnd * draw(0.5, 0.7);
      const double angle = drawAngle();
      const bool retrograde = own.nextInt(5) == 0;
      comet(COMETS, inner, r, 0.03, angle, retrograde);
    }
  }

  void greatComet(const Entry& entry) {
    const double nearEnd = entry.number(1), farEnd = entry.number(2);
    const std::string name(entry.text(3));
    // The false clears small, so unlike the bodies of COMETS this one is not small to kindOf:
    // unless inert, it counts as LARGE.
    comet({name.c_str(), 0.5, false}, nearEnd, farEnd, 0.4, drawAngle(), false);
  }

  void rogue(const Entry& entry) {
    const double axis = entry.number(1), e = entry.number(2), mass = entry.number(3);
    const int type = entry.integer(4);
    const std::string name(entry.text(5));
    // Starts at the far end, axis * (1 + e), where the orbit is slowest. The root needs e below 1:
    // for axis 400 and e = 0.5, r is 600 and the speed 0.71 of the circular one.
    const double r = axis * (1 + e), speed = std::sqrt((2 / r - 1 / axis) * stars);
    const double angle = drawAngle();
    place({name.c_str(), 0.5, false}, type, colorOf(type), mass, r, angle, speed);
  }

  // ---- what keeps a world company

  void companions(const Entry& entry, const Body& world, bool trojans) {
    const int count = entry.integer(2);
    const double phase = std::atan2(world.y, world.x), distance = std::hypot(world.x, world.y);
    for (int i = 0; i < count; ++i) {
      const double side = i % 2 ? -1 : 1;
      // Trojans gather 60 degrees ahead of and behind the world, within 0.175 radians of those
      // points. Debris lies along the orbit from 0.25 to 0.85 radians away on either side.
      const double angle = trojans
                               ? std::fma(own.nextDouble() - 0.5, 0.35, phase + side * std::numbers::pi / 3)
                               : phase + side * draw(0.6, 0.25);
      const double r = distance * draw(0.06, 0.97);
      const double mass = draw(0.08, 0.02);
      place(trojans ? TROJAN : DEBRIS, ROCKY, colorOf(ROCKY), mass, r, angle, std::sqrt(stars / r));
    }
  }

  void satellites(const Entry& entry, const Body& world, bool panels) {
    const int count = entry.integer(2);
    const double radius = world.radius > 0 ? world.radius : 0.5 * Body::cbrt(world.mass);
    for (int i = 0; i < count; ++i) {
      // Panels alternate between two rings at 3 and 3.4 radii; moonlets lie anywhere from 1.7 to
      // 2.6.
      const double r = radius * (panels ? std::fma(i % 2, 0.4, 3) : draw(0.9, 1.7));
      const double angle = drawAngle();
      placeAround(world, panels ? SOLAR_PANEL : MOONLETS, ROCKY, panels ? PANEL : MOONLET, 0.0005, r, angle,
                  std::sqrt(world.mass / r));
    }
  }

  void aroundWorld(const Entry& entry, std::string_view kind) {
    const std::string_view name = entry.text(1);
    // Searches from the newest body back, so the last one added wins when a name occurs twice.
    const auto found = std::ranges::find(scene.bodies.rbegin(), scene.bodies.rend(), name,
                                         [](const BodyPtr& body) { return std::string_view(body->name); });
    if (found == scene.bodies.rend()) return;
    // A copy of the pointer, because placing bodies grows scene.bodies and may leave the iterator
    // dangling.
    const BodyPtr world = *found;
    if (kind == "troj" || kind == "arc")
      companions(entry, *world, kind == "troj");
    else
      satellites(entry, *world, kind == "swarm");
  }

  void read(const Entry& entry) {
    const std::string_view kind = entry.text(0);
    if (kind == "belt" || kind == "dust") return belt(entry, kind == "dust");
    if (kind == "oort") return oortCloud(entry);
    if (kind == "starswarm") return starSwarm(entry);
    if (kind == "comets") return comets(entry);
    if (kind == "bigcomet") return greatComet(entry);
    if (kind == "rogue") return rogue(entry);
    // Any other word is taken to concern a named world. There troj and arc share its orbit, swarm
    // gives panels, and everything else gives moonlets.
    aroundWorld(entry, kind);
  }

  // ---- hand-made systems and newborn stars

  void stellarNursery(const Body& star) {
    for (int i = 0; i < 90; ++i) {
      // The power below 1 shifts the bodies outwards within 330 to 750: the middle draw, 0.5,
      // lands at about 571 instead of 540.
      const double r = std::fma(std::pow(own.nextDouble(), 0.8), 420, 330);
      const double angle = drawAngle();
      const double speed = std::sqrt(star.mass / r) * draw(0.06, 0.97);
      const int type = r > 560 ? ICE : ROCKY;
      const double mass = draw(1.2, 0.3);
      placeAround(star, PLANETESIMAL, type, colorOf(type), mass, r, angle, speed);
    }
  }

  void relicSwarm(const Body& star) {
    for (int i = 0; i < 36; ++i) {
      // Three rings, starting at 46, 55 and 64 and each 2 wide, filled in turn.
      const double r = draw(2, 46 + 9 * (i % 3));
      const double angle = drawAngle();
      placeAround(star, SWARM_PANEL, ROCKY, PANEL, 0.004, r, angle, std::sqrt(star.mass / r));
    }
  }

  void shroud(const Body& star) {
    for (int i = 0; i < 70; ++i) {
      const double r = draw(60, 110);
      const double angle = drawAngle();
      placeAround(star, GLOW, ROCKY, i % 3 ? GLOW_DEEP : GLOW_LIGHT, 0.003, r, angle,
                  std::sqrt(star.mass / r));
    }
  }

  void newbornDisk(const Body& star) {
    // Scales the disk with the star: 1 at a mass of 15000, 2 at 120000. Planetesimals then reach
    // from 70a to 550a, with ice beyond 260a.
    const double a = Body::cbrt(star.mass / 15000);
    for (int i = 0; i < 80; ++i) {
      const double r = a * std::fma(std::pow(own.nextDouble(), 0.8), 480, 70);
      const int type = r > 260 * a ? ICE : ROCKY;
      const double angle = drawAngle();
      const double speed = std::sqrt(star.mass / r) * draw(0.06, 0.97);
      const double mass = draw(0.9, 0.2);
      placeAround(star, PLANETESIMAL, type, colorOf(type), mass, r, angle, speed);
    }
    for (int i = 0; i < 40; ++i) {
      const double r = a * draw(300, 40);
      const double angle = drawAngle();
      const Argb color = drawDustColor();
      placeAround(star, WARM_DUST, LAVA, color, 0.002, r, angle, std::sqrt(star.mass / r));
    }
  }
};

}  // namespace

void addExtras(Scene& scene, const Galaxy::StarSys& sys, Random& own, std::string_view homeWorld) {
  ExtrasBuilder build{scene, sys, own, homeWorld, sys.totalMass()};
  if (!sys.extras.empty()) {
    for (const std::string_view text : splitText(sys.extras, ";")) {
      // The try stands inside the loop so that one bad entry costs only itself.
      try {
        build.read({splitText(text, "/")});
      } catch (const BadEntry&) {  // the others are built all the same
      }
    }
  }
  // The first body is the star that populateSystem added before everything else; in a binary it is
  // the A star.
  const BodyPtr star = scene.bodies.front();
  if (sys.special == 1) build.stellarNursery(*star);
  if (sys.special == 8) build.relicSwarm(*star);
  if (sys.special == 15) build.shroud(*star);
  if (sys.born) build.newbornDisk(*star);
}
