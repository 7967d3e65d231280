// One simulated object of both game modes: star, remnant, black hole, planet, moon, comet, debris or craft.
// A body evolves with its mass; whatever changes mass, kind or star state calls updateRadius afterwards.
// Trails, looks and descriptions are large and live outside, made when first asked for.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "gfx/color.h"
#include "world/kinds.h"

class Random;
struct Surface;
struct CraftRec;
namespace Lore {
struct Info;
}
namespace Materials {
struct Comp;
}

struct Trail {
  static constexpr int POINTS = 180;
  std::array<float, 2 * POINTS> xy;
  int head = 0, count = 0;
};

struct Body;
using BodyPtr = std::shared_ptr<Body>;

struct Body {
  enum StarState { NORMAL, WHITE_DWARF, NEUTRON_STAR, COLLAPSING };
  // What updateRadius or accreted has to tell; the scene announces it and clears it.
  enum class Event : uint8_t { NONE, IGNITED, COLLAPSED, SUPERNOVA, GREW };

  std::string name;
  double x = 0, y = 0, vx = 0, vy = 0;
  double ax = 0, ay = 0;
  double mass = 0;
  double massRoot = 0;  // its cube root, kept by updateRadius
  double radius = 0;    // drawn, and of contact
  double density = 0.5;
  double age = 0;    // simulation time since creation
  int64_t seed = 0;  // of its surface and description
  float spin = 0;    // surface rotation rate
  Argb color = 0;
  int type = 0;  // World::Type
  int starState = NORMAL;
  int visitorKind = 0;  // 0 native, 1 comet, 2 interstellar object, 3 bombardment slug
  int homeStyle = 0;    // of a home world: 0 none or Terrestrial, 1 Aquatic, 2 Robotic
  int spawnGroup = 0;   // the burst that created it, 0 none
  int craftKind = 0;    // 1 to 17 for a craft
  bool alive = true;
  bool isStar = false;  // stays true for remnants and black holes
  bool blackHole = false;
  bool magnetar = false;
  bool hybrid = false;  // pulsar and magnetar in one
  bool moon = false;
  bool ringed = false;
  bool small = false;          // comet, shard or debris: attracts and strikes no other small body...
  bool mutualCollide = false;  // ...unless both carry this
  float feedGlow = 0;          // of a black hole fed by infalling matter, up to 2.5
  float novaGlow = 0;          // of a star's outburst, up to 1
  float glowDecay = 0.993f;

  // Spiralling into a black hole.
  BodyPtr fallInto;
  double fallAngle = 0, fallDir = 0, fallTime = 0, fallEmit = 0, fallR0 = 0, fallT = 0;

  bool passing = false;  // from another system, on a path of its own
  // While either lasts, it neither attracts nor collides.
  bool inert() const { return passing || fallInto; }

  bool natural() const { return alive && !craftKind; }
  bool isWorld() const { return !isStar && !small && !craftKind; }
  bool isPlanet() const { return isWorld() && !moon; }

  Event event = Event::NONE;
  std::string eventText;

  std::shared_ptr<Surface> look;  // null: rebuilt on its next use
  std::shared_ptr<Lore::Info> lore;
  std::shared_ptr<Materials::Comp> materials;
  int rolledFor = -1;  // the kind of body that they were only rolled for; -1: they are its own for good
  std::unique_ptr<Trail> trail;
  std::weak_ptr<CraftRec> craft;

  // Bodies of one seed look different by their names; craft and other things without a surface need none.
  Body(std::string name, Argb color, bool isStar, double x, double y, double vx, double vy, double mass,
       int64_t seed = 0);

  double updateRadius();  // applies the rules of evolution, too
  Body& setType(int type);
  void accreted();       // a heavy rocky world turns into a giant
  double physR() const;  // for the tidal limit: without the floor that moons are drawn with
  std::string typeName() const;
  void recordTrail();
  void clearTrail() { trail.reset(); }
  void clearEvent() { event = Event::NONE, eventText.clear(); }

  // ---- pure rules, safe on any thread
  static double radiusOf(int type, double mass, double density = 0.5);  // of a planet that is no moon
  static double typeK(int type, double density);
  static double cbrt(double value);  // pow(|v|, 1/3) with the sign kept: saved worlds rely on its last bit
  static Argb starColor(double mass);
  static Argb planetColor(int type, Random& rng);  // always three draws
  static Argb hsv(float hue, float saturation, float value);
  static int64_t worldSeed(int64_t systemSeed, std::string_view name);
  static float spinOf(int64_t seed);
  // Of one burst and still fresh: they may drift apart before they merge again.
  static bool freshBurst(const Body& a, const Body& b) {
    return a.spawnGroup && a.spawnGroup == b.spawnGroup && std::min(a.age, b.age) < 1.5;
  }

  static const std::array<std::string_view, 11> P_NAMES;
  static constexpr std::array<int, 10> PICK_TYPES{0, 1, 2, 3, 10, 4, 5, 6, 7, 8};
};
