// A generated galaxy: systems with their worlds, the graph of lanes and wormholes, and the pockets revealed
// later. It is never saved: the same arguments build the same galaxy, to the bit, so every draw's order and
// every rounding in here is part of the save format.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "gfx/color.h"
#include "world/kinds.h"
#include "world/star_system.h"

class Random;

class Galaxy {
 public:
  using Moon = World::Moon;
  using Planet = World::Planet;
  using StarSys = World::StarSys;

  // A group of systems, or one newborn star, revealed during play.
  struct Pocket {
    int id = 0;  // below 50000 rim; 50000 + k behind hidden mouth k; 100000 + 4h + b birth b of host h
    int kind = 0;
    int first = 0, count = 0;  // its systems
    int wormSystem = -1;
    float x = 0, y = 0;
    std::string name;

    bool holds(int system) const { return system >= first && system < first + count; }
  };

  struct DustPoint {
    float x, y, size;
    Argb rgb;
  };

  static constexpr int VERSION = 16;

  // Throws std::invalid_argument with words for the player when an argument is out of range: saves and peers
  // supply them. lanesAndHazard packs hazard percent × 16 + lane density.
  Galaxy(std::string name, int64_t seed, int type, int stars, int lifePercent, int lanesAndHazard,
         int version = VERSION);
  Galaxy(const Galaxy&) = delete;
  Galaxy& operator=(const Galaxy&) = delete;

  // ---- arguments and shape
  const std::string name;
  const int64_t seed;
  const int type, starCount, lifePercent, lanesAndHazard, version;
  double scale = 1;
  int hazardPercent = 0, hazardStars = 0;
  int lifeCount = 0;
  int arms = 0;
  double winding = 0, barAngle = 0, barLength = 0, ellipseRatio = 0, ellipseAngle = 0;
  std::vector<double> clumpX, clumpY, clumpSize;

  // ---- systems and their graph. Systems never move in memory.
  std::deque<StarSys> systems;
  std::vector<int> laneA, laneB;
  int laneDensity = 0;
  std::vector<int> wormA, wormB;
  int laneCount() const { return int(laneA.size()); }
  std::span<const int> neighbours(int system) const {  // one lane away
    return std::span(adjacent).subspan(
        size_t(adjacentFrom[size_t(system)]),
        size_t(adjacentFrom[size_t(system) + 1] - adjacentFrom[size_t(system)]));
  }

  // ---- pockets and births
  int baseCount = -1, baseLaneCount = -1, baseWormCount = -1;  // -1 until the first reveal
  std::vector<Pocket> pockets;
  std::vector<std::pair<int, int>> pocketLanes, pocketWorms;
  std::vector<int> hiddenMouths;

  std::vector<DustPoint> backdrop;

  // ---- play. Ids that the game never gives reveal nothing.
  Pocket* revealPocket(int id);
  bool revealed(int id) const;
  const Pocket* pocketOf(int system) const;
  int pocketKindAt(int system) const;
  // The systems outside that a pocket hangs on. They are chosen at its reveal, by how the galaxy then is, so
  // saves hold them; setting ones that can't be changes nothing.
  std::vector<int> gatesOf(const Pocket& pocket) const;
  void setGates(int id, std::span<const int> gates);
  int heirOf(int system) const;  // the star that it fell into, or itself
  int rimPockets() const;
  int hiddenKind(int mouth) const;
  int base() const { return baseCount >= 0 ? baseCount : int(systems.size()); }
  double extent() const;  // pockets included
  static constexpr int birthId(int host, int ordinal) { return 100000 + 4 * host + ordinal; }
  void rebuildLanes();  // after systems have moved or merged

  // ---- routing; an avoided system is marked by a byte other than 0, and an empty span avoids none
  using Marks = std::span<const uint8_t>;
  std::vector<int> hops(std::span<const int> sources, int cap, Marks avoid = {}, Marks wormAvoid = {}) const;
  std::vector<int> routeAvoiding(int from, int to, Marks avoid = {}, Marks wormAvoid = {}) const;
  std::vector<int> route(int from, int to) const { return routeAvoiding(from, to); }
  int wormTo(int system) const;  // -1 when it is no mouth
  bool wormHop(int a, int b) const { return a >= 0 && b >= 0 && wormTo(a) == b; }
  bool viaWorm(std::span<const int> path) const;

  // ---- home worlds
  static bool safeCivilizationSpawn(const StarSys& sys);
  static const Planet* naturalSpawnHome(const StarSys& sys);
  StarSys* randomHabitable(Random& rng, const StarSys* excluded = nullptr);
  bool applyHomeSeed(StarSys& sys, int64_t homeSeed);
  bool seedHomeInPristineSystem(StarSys& sys, int64_t seed, int count);

  // ---- rules that others need too
  static double scaleFor(int stars, int version = VERSION);
  static constexpr int lanesArg(int lanes, int hazardPercent) { return hazardPercent << 4 | (lanes & 15); }
  static std::string randomName(Random& rng);
  static std::string roman(int number);

  static constexpr int FIRST_NOTABLE = 16, FIRST_SITE = FIRST_NOTABLE + 300;  // of StarSys::special
  static bool isSite(const StarSys& sys) { return sys.special >= FIRST_SITE; }
  static double distance(const StarSys& a, const StarSys& b);

  // Stars. A radius here is that of the kind, before a live body says otherwise.
  static std::string kindLabel(const StarSys& sys);
  static Argb kindColor(const StarSys& sys);
  static double starRadius(int kind, double mass);
  static double genStarRadius(int kind, double mass);  // the smaller one that orbits are laid out with

  // Orbits. A companion outside the list stands for the main star.
  static double genHz(const StarSys& sys);  // habitable distance by the stars' mass alone
  static double innerOrbit(const StarSys& sys);
  static double habitableZone(const StarSys& sys);
  static double habitableZone(const StarSys& sys, int companion);

  // Moves worlds outward until giants, or the worlds beyond the given one, keep clear of their neighbours.
  static void spaceGiants(StarSys& sys);
  static void spaceFrom(StarSys& sys, const Planet& world);
  static void fitMoons(StarSys& sys);  // drops moons without room and numbers the others anew

  // Belts: entries "belt/inner/outer/count/richness" of extras.
  struct Interval {
    double from = 0, to = 0;
    bool operator==(const Interval&) const = default;
  };
  static std::vector<Interval> cut(const std::vector<Interval>& free, double from, double to);
  static void addBelt(StarSys& sys);
  static void refitBelts(StarSys& sys);  // after worlds have moved
  static double beltRich(const StarSys& sys);

  static const std::array<std::string_view, 5> TYPE_NAMES;
  static constexpr std::array<int, 6> HAZ_STEPS{0, 10, 20, 30, 40, 50};
  static const std::array<std::string_view, 6> HAZ_NAMES;
  static const std::array<std::string_view, 4> LANE_NAMES;
  static const std::array<std::string_view, 8> POCKET_KINDS, POCKET_EFFECT;

  // Told how far a build on this thread has come, 0 to 1.
  using Progress = std::function<void(float)>;
  static constinit thread_local Progress* progress;
  static void report(int item, int items, float from, float to);

 private:
  friend struct GalaxyBuilder;              // the stages of construction, in galaxy_*.cpp
  std::vector<int> adjacentFrom, adjacent;  // neighbours of system i: adjacent[adjacentFrom[i]..]
  std::vector<int> wormPartner;
};
