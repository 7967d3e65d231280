// How a galaxy is made, stage by stage. The main generator serves the shape, the systems, the life flags and
// the backdrop; every other stage seeds its own, so that a stage that draws more never shifts another.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "world/galaxy/galaxy.h"
#include "world/random.h"

// Halves go up.
inline int roundHalfUp(double value) {
  const double floor = std::floor(value);
  return int(floor) + (value - floor >= 0.5);
}

// Galaxies rely on how lengths round: the first square is fused on. Squares of single-precision differences
// are exact, so there the plain form gives the same bits, and faster.
inline double squareOf(double dx, double dy) { return std::fma(dx, dx, dy * dy); }
inline double squareOf(float dx, float dy) { return double(dx) * dx + double(dy) * dy; }
template <typename Number>
double lengthOf(Number dx, Number dy) {
  return std::sqrt(squareOf(dx, dy));
}

// Points filed by place, so that a question about the neighbourhood needn't visit the whole galaxy.
class PointGrid {
 public:
  struct Point {
    float x, y;
    int id;
    int next;  // in the same cell
  };

  PointGrid(double extent, double size);  // of the whole and of a cell; points farther out only cost time

  void add(int id, float x, float y);
  // Visits every point within the radius and some beyond, in no order, until the visitor returns true.
  template <typename Visitor>
  bool visit(double x, double y, double radius, Visitor&& visitor) const {
    const int left = line(x - radius), right = line(x + radius);
    const int top = line(y - radius), bottom = line(y + radius);
    for (int row = top; row <= bottom; ++row) {
      for (int column = left; column <= right; ++column) {
        for (int at = heads[size_t(row * lines + column)]; at >= 0; at = points[size_t(at)].next) {
          if (visitor(points[size_t(at)])) return true;
        }
      }
    }
    return false;
  }

 private:
  int line(double coordinate) const {
    return int(std::clamp((coordinate + reach) / cell, 0.0, double(lines - 1)));
  }
  double reach, cell;
  int lines;  // columns, and rows
  std::vector<int> heads;
  std::vector<Point> points;
};

struct GalaxyBuilder {
  using Names = std::unordered_set<std::string>;
  struct Spot {
    double x = 0, y = 0;
    bool arm = false;
  };

  explicit GalaxyBuilder(Galaxy& galaxy);

  Galaxy& galaxy;
  Random main;
  int hazards = 0;     // hazard stars to place
  int ordinary = 0;    // systems to place before them
  double spacing = 0;  // between ordinary systems, before scaling

  // ---- the stages, in the order in which they run
  void build();
  void drawShape();
  void placeSystems();
  void addBlackHoles();
  void spreadLife();
  void buildWorlds();
  void assignSpecials();
  void assignNotables();
  void addSites();
  int convertStrays();
  void addHazards();
  void applyScale();
  void fitAllMoons();
  void buildLanes();
  void addWormholes();
  void fixHiddenMouths();
  void scatterBackdrop();

  // ---- what stages share with the reveals of play
  Spot position(Random& rng, bool backdrop) const;
  static void drawMass(Galaxy::StarSys& sys, Random& rng);
  static void buildCore(Galaxy::StarSys& sys);
  static void buildPlanets(Galaxy::StarSys& sys, int version);
  static std::string syllables(Random& rng, int count);  // capitalised
  static std::string nameStem(Random& rng);              // of two or three syllables
  static std::string starName(Random& rng);
  Names takenNames() const;
  static std::vector<Galaxy::Planet*> worldsByOrbit(Galaxy::StarSys& sys);  // of the main star

  // Among the first systems, one with a living world to start on; null when there is none.
  Galaxy::StarSys* pickHome(Random& rng, int among, const Galaxy::StarSys* excluded) const;

  // Lanes and wormholes join only generated systems; those of pockets are put on top of them.
  void applyPocketLinks();
  void indexGraph();  // after any change of lanes or wormholes

 private:
  void placeApart(Galaxy::StarSys& sys, const PointGrid& placed, bool centralHole);
  double armSpread(Random& rng) const;
  Spot spiralSpot(Random& rng, bool backdrop) const;
  Spot barredSpot(Random& rng) const;
  Spot ellipticalSpot(Random& rng) const;
  Spot ringSpot(Random& rng) const;
  Spot irregularSpot(Random& rng) const;
  std::vector<std::pair<int, int>> randomWormholes() const;
  std::vector<std::pair<int, int>> strategicWormholes() const;
};
