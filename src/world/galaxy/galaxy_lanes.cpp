// Lanes: short ones that look natural on the map, bridges that join every group of systems into one network,
// a few loops so that it isn't a tree of groups, and one lane to each site.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numeric>
#include <span>
#include <tuple>
#include <unordered_set>
#include <utility>
#include <vector>

#include "world/galaxy/galaxy_builder.h"
#include "world/vec2.h"

namespace {

struct Density {
  double beta;        // the larger, the broader the lens that must be empty between two ends
  double gate;        // the longest lane, in local distances
  int degree;         // natural lanes that a system may have
  int groupsPerLoop;  // 0: no loops
};
// Picked by laneDensity, where 3 and above share the last row. Row 2, for example, allows five
// natural lanes per system and one loop per three groups, so 20 groups get at most 20 / 3 = 6
// loops.
constexpr std::array<Density, 4> DENSITIES{
    {{2, 2, 3, 0}, {1.7, 2.2, 4, 5}, {1.4, 2.5, 5, 3}, {1.15, 2.9, 7, 2}}};

struct Place {
  float x = 0, y = 0;
  bool linked = false;  // takes part in the network
  bool absorbed = false;
};

using Point = Vec2d;

struct Lane {
  double length = 0;
  int a = 0, b = 0;
};

// What is joined shares a root.
class Forest {
 public:
  explicit Forest(int size) : parent(size_t(size)) { std::iota(parent.begin(), parent.end(), 0); }
  // Each step hangs i on its grandparent, which shortens the path for later searches. A root is
  // its own parent and ends the walk.
  int find(int i) {
    while (parent[size_t(i)] != i) i = parent[size_t(i)] = parent[size_t(parent[size_t(i)])];
    return i;
  }
  // True only when the two were still apart. Callers rely on that to tell a lane that joins
  // something from one that would close a loop. With a shared root the assignment changes nothing.
  bool join(int a, int b) {
    const int from = find(a), to = find(b);
    parent[size_t(from)] = to;
    return from != to;
  }

 private:
  std::vector<int> parent;
};

// The nearest linked systems, and how far apart systems stand here.
struct Neighbours {
  static constexpr int MOST = 12;
  // Entries from count on are never set, so read these arrays through list().
  std::array<int, MOST> ids;
  std::array<double, MOST> distances;
  int count = 0;
  double scale = 1;

  std::span<const int> list() const { return {ids.data(), size_t(count)}; }
  bool has(int id) const { return std::ranges::find(list(), id) != list().end(); }

  // Called in index order, so that of equal distances the lower index stays first.
  void offer(int id, double squared) {
    // Compares squares to spare the root. When the list is full, a system as far away as the last
    // entry is turned away, which keeps the one offered earlier.
    if (count == MOST && squared >= distances[MOST - 1] * distances[MOST - 1]) return;
    const double length = std::sqrt(squared);
    int at = count == MOST ? MOST - 1 : count++;
    // Shifts only what is strictly farther. Into distances 3, 5, 8 a new 5 goes behind the old
    // one, and 8 moves up a slot.
    for (; at > 0 && distances[size_t(at - 1)] > length; --at) {
      ids[size_t(at)] = ids[size_t(at - 1)];
      distances[size_t(at)] = distances[size_t(at - 1)];
    }
    ids[size_t(at)] = id;
    distances[size_t(at)] = length;
  }

  // The list is sorted, so its first three entries are the nearest. Distances 30, 40 and 80 give a
  // scale of 50; without neighbours it stays 1.
  void findScale() {
    const int nearest = std::min(count, 3);
    double sum = 0;
    for (int i = 0; i < nearest; ++i) sum += distances[size_t(i)];
    if (nearest > 0) scale = sum / nearest;
  }
};

// Works on a copy of the positions. The three public steps build on each other: groups come from
// the natural lanes, and site lanes must wait until the groups are joined. A site has group -1, so
// addLoops would take its lane for a bridge and might raise the longest length. joinGroups may run
// only once, since the group count is never reset.
class LaneBuilder {
 public:
  LaneBuilder(const Galaxy& galaxy, int count);

  void addNaturalLanes();
  void joinGroups();
  void addSiteLanes(const Galaxy& galaxy);
  const std::vector<Lane>& all() const { return lanes; }

 private:
  int size() const { return int(places.size()); }
  Place at(int i) const { return places[size_t(i)]; }
  Point pointOf(int i) const { return {at(i).x, at(i).y}; }
  Lane laneOf(int a, int b) const { return {lengthOf(at(a).x - at(b).x, at(a).y - at(b).y), a, b}; }

  void findNeighbours(int i);
  bool fits(const Lane& lane) const;
  bool lensEmpty(const Lane& lane) const;
  void findGroups();
  std::vector<Lane> bridgeCandidates(double from, double to) const;
  void addLoops(const std::vector<Lane>& spare);
  bool crossesLane(const Lane& lane, const Lane& other) const;
  bool passesClose(const Lane& lane, const PointGrid::Point& system) const;
  bool crosses(const Lane& lane) const;

  // The constructor fills these in the order they are declared here: places need to be ready for
  // reach, reach for spread, and both numbers for the grid. Keep that order.
  Density density;
  std::vector<Place> places;
  double reach;    // the farthest coordinate
  double spread;   // about how far apart systems stand
  PointGrid grid;  // of all but the absorbed
  std::vector<Neighbours> neighbours;
  std::vector<std::pair<int, double>> near;  // reused by every search
  std::vector<int> group;                    // of each linked system, in the order of their first members
  int groups = 0;
  std::vector<Lane> lanes;
};

std::vector<Place> placesOf(const Galaxy& galaxy, int count) {
  std::vector<Place> places;
  for (int i = 0; i < count; ++i) {
    const Galaxy::StarSys& sys = galaxy.systems[size_t(i)];
    const bool linked = !sys.absorbed && !Galaxy::isSite(sys) && sys.hazardKind < 0;
    places.push_back({sys.x, sys.y, linked, sys.absorbed});
  }
  return places;
}

double reachOf(const std::vector<Place>& places) {
  // Starts at 1, so that the spread and the search radii derived from it can't be zero, even if
  // every system stands at the origin.
  float reach = 1;
  for (const Place place : places) reach = std::max({reach, std::abs(place.x), std::abs(place.y)});
  return reach;
}

// With a reach of 1000 and 99 systems the spread is 2000 / 10 = 200, and the grid asks for cells
// of 300.
LaneBuilder::LaneBuilder(const Galaxy& galaxy, int count)
    : density(DENSITIES[size_t(std::min(galaxy.laneDensity, 3))]),
      places(placesOf(galaxy, count)),
      reach(reachOf(places)),
      spread(2 * reach / std::sqrt(count + 1)),
      grid(reach, 1.5 * spread),
      neighbours(places.size()),
      near(places.size() + 1) {
  for (int i = 0; i < count; ++i) {
    if (!at(i).absorbed) grid.add(i, at(i).x, at(i).y);
  }
}

// More than are needed, and then in index order: ties depend on it.
void LaneBuilder::findNeighbours(int i) {
  const Place from = at(i);
  size_t found = 0;
  // Each wider circle starts the count afresh. The loop stops once more than twelve are found, or
  // after a radius of at least 4 * reach, which is more than the diagonal of the whole square, so
  // a sparse galaxy still yields what it has.
  for (double radius = spread; found <= Neighbours::MOST && radius < 6 * reach; radius *= 1.5) {
    found = 0;
    grid.visit(from.x, from.y, radius, [&](const PointGrid::Point& other) {
      const double squared = squareOf(other.x - from.x, other.y - from.y);
      // Written in any case and then kept or overwritten, depending on whether found moves on.
      // This needs no branch.
      near[found] = {other.id, squared};  // stays only when it is
      found += (squared <= radius * radius) & at(other.id).linked & (other.id != i);
      return false;
    });
  }
  std::sort(near.begin(), near.begin() + ptrdiff_t(found));
  for (size_t k = 0; k < found; ++k) neighbours[size_t(i)].offer(near[k].first, near[k].second);
  neighbours[size_t(i)].findScale();
}

// Whether no neighbour of either end lies in the lens between them.
bool LaneBuilder::lensEmpty(const Lane& lane) const {
  const Point a = pointOf(lane.a), b = pointOf(lane.b);
  // Each circle's centre lies beta / 2 of the way from one end to the other, and its edge passes
  // just short of the end it started from. For ends at 0 and 100 and a beta of 1.4 the centres are
  // 70 and 30 and the radius is 69.93, so the lens runs from 0.07 to 99.93. The factor 0.999
  // leaves out points right on the edge.
  const double half = density.beta * 0.5, rest = 1 - half;
  const Point first{std::fma(half, b.x, rest * a.x), std::fma(half, b.y, rest * a.y)};
  const Point second{std::fma(half, a.x, rest * b.x), std::fma(half, a.y, rest * b.y)};
  const double radius = lane.length * density.beta * 0.5 * 0.999;
  const auto within = [&](Point w, Point centre) {
    return squareOf(w.x - centre.x, w.y - centre.y) < radius * radius;
  };
  const auto inside = [&](int witness) {
    const Point w = pointOf(witness);
    return witness != lane.a && witness != lane.b && within(w, first) && within(w, second);
  };
  return std::ranges::none_of(neighbours[size_t(lane.a)].list(), inside) &&
         std::ranges::none_of(neighbours[size_t(lane.b)].list(), inside);
}

// The larger scale sets one limit and the smaller one another, so a lane from a sparse region
// can't reach far into a dense one. With a gate of 2.2 and scales of 50 and 20 the limits are 110
// and 70.4, and the second decides. The lens comes last as the costliest test.
bool LaneBuilder::fits(const Lane& lane) const {
  const double a = neighbours[size_t(lane.a)].scale, b = neighbours[size_t(lane.b)].scale;
  return lane.length <= density.gate * std::max(a, b) && lane.length <= density.gate * 1.6 * std::min(a, b) &&
         lensEmpty(lane);
}

// The first pass must be complete before the second, because fits() reads the neighbours and scale
// of both ends. Progress goes on from 0.7, where placeSystems() stops.
void LaneBuilder::addNaturalLanes() {
  for (int i = 0; i < size(); ++i) {
    Galaxy::report(i, size(), 0.7f, 0.9f);
    if (at(i).linked) findNeighbours(i);
  }
  std::vector<Lane> candidates;
  for (int i = 0; i < size(); ++i) {
    Galaxy::report(i, size(), 0.9f, 1);
    for (const int other : neighbours[size_t(i)].list()) {
      // Being a neighbour isn't mutual. A pair listed on both sides is taken from its lower index;
      // one listed only here must still be examined.
      if (other < i && neighbours[size_t(other)].has(i)) continue;  // examined from there
      const Lane lane = laneOf(i, other);
      if (fits(lane)) candidates.push_back(lane);
    }
  }
  // Short lanes get their pick of the free places first. The stable sort leaves equal lengths in
  // index order, so the outcome is the same each time.
  std::ranges::stable_sort(candidates, {}, &Lane::length);
  std::vector<int> degrees(places.size());
  for (const Lane& lane : candidates) {
    int &a = degrees[size_t(lane.a)], &b = degrees[size_t(lane.b)];
    if (a >= density.degree || b >= density.degree) continue;
    ++a, ++b;
    lanes.push_back(lane);
  }
}

void LaneBuilder::findGroups() {
  Forest forest(size());
  for (const Lane& lane : lanes) forest.join(lane.a, lane.b);
  group.assign(places.size(), -1);
  std::vector<int> numbers(places.size(), -1);  // by root
  // Numbers are given out in index order, not by root, so they don't depend on how the forest was
  // joined. Unlinked systems keep -1.
  for (int i = 0; i < size(); ++i) {
    if (!at(i).linked) continue;
    int& number = numbers[size_t(forest.find(i))];
    if (number < 0) number = groups++;
    group[size_t(i)] = number;
  }
}

// From each system the nearest one of every other group, as far as they lie in this range of lengths; the
// shortest first.
std::vector<Lane> LaneBuilder::bridgeCandidates(double from, double to) const {
  std::vector<Lane> candidates;
  // The field a doubles as a stamp: an entry whose a isn't i was left by another system and counts
  // as empty. That saves clearing the array for each system.
  std::vector<Lane> nearest(size_t(groups), {.length = 0, .a = -1});
  std::vector<int> met;
  for (int i = 0; i < size(); ++i) {
    if (!at(i).linked) continue;
    met.clear();
    grid.visit(at(i).x, at(i).y, to, [&](const PointGrid::Point& other) {
      const int foreign = group[size_t(other.id)];
      if (foreign < 0 || foreign == group[size_t(i)]) return false;
      const Lane lane = laneOf(i, other.id);
      Lane& best = nearest[size_t(foreign)];
      if (best.a != i) met.push_back(foreign);
      if (best.a != i || std::pair(lane.length, lane.b) < std::pair(best.length, best.b)) best = lane;
      return false;
    });
    for (const int foreign : met) {
      const Lane& lane = nearest[size_t(foreign)];
      // Open below and closed above, so that no bridge turns up in two ranges. A group whose
      // nearest system is closer than this range was already offered in an earlier one.
      if (lane.length > from && lane.length <= to) candidates.push_back(lane);
    }
  }
  // No two candidates share both their first system and their foreign group, so this key leaves no
  // ties and a plain sort will do.
  std::ranges::sort(candidates, {},
                    [&](const Lane& lane) { return std::tuple(lane.length, lane.a, group[size_t(lane.b)]); });
  return candidates;
}

// Which product of each pair is fused decides about lanes that barely touch.
bool LaneBuilder::crossesLane(const Lane& lane, const Lane& other) const {
  // Lanes that meet in a shared system don't cross.
  if (other.a == lane.a || other.a == lane.b || other.b == lane.a || other.b == lane.b) return false;
  const Point a = pointOf(lane.a), b = pointOf(lane.b), c = pointOf(other.a), d = pointOf(other.b);
  const Point ab = b - a, cd = d - c, ac = c - a, ad = d - a, cb = b - c, ca = a - c;
  // Two lanes cross when the ends of each lie on different sides of the other. For (0,0) to (4,0)
  // and (2,-1) to (2,1) the products are 4 and -4, then -4 and 4, so they do. A product of zero
  // counts as not left.
  const bool aLeft = std::fma(-cd.y, ca.x, cd.x * ca.y) > 0;
  const bool bLeft = std::fma(cd.x, cb.y, -(cd.y * cb.x)) > 0;
  if (aLeft == bLeft) return false;
  const bool cLeft = std::fma(-ab.y, ac.x, ab.x * ac.y) > 0;
  const bool dLeft = std::fma(ab.x, ad.y, -(ab.y * ad.x)) > 0;
  return cLeft != dLeft;
}

bool LaneBuilder::passesClose(const Lane& lane, const PointGrid::Point& system) const {
  if (system.id == lane.a || system.id == lane.b) return false;
  const Place a = at(lane.a), b = at(lane.b);
  const double abX = b.x - a.x, abY = b.y - a.y, apX = system.x - a.x, apY = system.y - a.y;
  // The system's foot on the lane, as a fraction of its length; a foot beyond either end doesn't
  // count. For a lane from (0,0) to (100,0) a system at (50,7) has 0.5 and a squared distance of
  // 49, under 64, so it is too close. At (50,8) it would not be.
  const double along = std::fma(apY, abY, abX * apX) / squareOf(abX, abY);
  if (along <= 0 || along >= 1) return false;
  return squareOf(std::fma(along, abX, a.x) - system.x, std::fma(along, abY, a.y) - system.y) < 8 * 8;
}

// Whether a lane would cross another one or pass close by a system.
bool LaneBuilder::crosses(const Lane& lane) const {
  if (std::ranges::any_of(lanes, [&](const Lane& other) { return crossesLane(lane, other); })) return true;
  // A system within 8 of the lane is at most half the length plus 8 from its middle, so this
  // circle misses none.
  const Place a = at(lane.a), b = at(lane.b);
  return grid.visit((a.x + b.x) / 2, (a.y + b.y) / 2, lane.length / 2 + 9,
                    [&](const PointGrid::Point& system) { return passesClose(lane, system); });
}

// The shortest bridges that cross nothing, and then, where that leaves groups apart, any. Longer ranges are
// looked at only while groups are apart.
void LaneBuilder::joinGroups() {
  findGroups();
  Forest trees(groups);
  std::vector<Lane> candidates, spare;
  int apart = groups;
  double from = -1;
  // Ranges adjoin and double: with a spread of 200 they end at 800, 1600, 3200 and so on. Starting
  // below zero lets in bridges of length 0.
  for (double to = 4 * spread; apart > 1 && from < 4 * reach; from = to, to *= 2) {
    for (const Lane& lane : bridgeCandidates(from, to)) {
      const int a = group[size_t(lane.a)], b = group[size_t(lane.b)];
      // Kept even when it is refused for crossing, because the pass after this loop falls back on
      // it.
      candidates.push_back(lane);
      if (trees.find(a) == trees.find(b)) {
        spare.push_back(lane);
      } else if (!crosses(lane)) {
        // Added at once, so that the next candidates are tested against this bridge too.
        lanes.push_back(lane);
        trees.join(a, b);
        --apart;
      }
    }
  }
  // The candidates are still in order of length, so the shortest bridge wins here as well, now
  // without regard to crossings. For groups already joined, join() returns false and nothing is
  // added.
  for (const Lane& lane : candidates) {
    if (trees.join(group[size_t(lane.a)], group[size_t(lane.b)])) lanes.push_back(lane);
  }
  addLoops(spare);
}

// Each pair of groups gets one try at most.
void LaneBuilder::addLoops(const std::vector<Lane>& spare) {
  const auto pairOf = [&](const Lane& lane) {
    const auto [low, high] = std::minmax(group[size_t(lane.a)], group[size_t(lane.b)]);
    // One number per pair, whichever way the lane runs: with 10 groups, both 3 to 7 and 7 to 3
    // give 37. The cast comes before the product so that many groups can't overflow an int.
    return int64_t(low) * groups + high;
  };
  double longest = 0;
  std::unordered_set<int64_t> tried;
  // Pairs that already have a bridge count as tried, and the longest bridge sets the limit for
  // loops.
  for (const Lane& lane : lanes) {
    if (group[size_t(lane.a)] == group[size_t(lane.b)]) continue;
    longest = std::max(longest, lane.length);
    tried.insert(pairOf(lane));
  }
  int budget = density.groupsPerLoop > 0 ? groups / density.groupsPerLoop : 0;
  for (const Lane& lane : spare) {
    // Spare lanes come in order of length, so once one is too long the rest are too.
    if (budget < 1 || lane.length > 0.9 * longest) break;
    // The pair is marked before the crossing test, so a lane that crosses something uses up its
    // pair's try, but not the budget.
    if (!tried.insert(pairOf(lane)).second || crosses(lane)) continue;
    lanes.push_back(lane);
    --budget;
  }
}

void LaneBuilder::addSiteLanes(const Galaxy& galaxy) {
  for (int site = 0; site < size(); ++site) {
    if (at(site).absorbed || !Galaxy::isSite(galaxy.systems[size_t(site)])) continue;
    // Pairs compare by squared distance and then by index, so of two equally near systems the
    // lower index wins.
    std::pair nearest{std::numeric_limits<double>::infinity(), -1};
    for (double radius = spread; nearest.second < 0 && radius < 8 * reach; radius *= 2) {
      grid.visit(at(site).x, at(site).y, radius, [&](const PointGrid::Point& other) {
        const double squared = squareOf(other.x - at(site).x, other.y - at(site).y);
        const bool suits = at(other.id).linked && galaxy.systems[size_t(other.id)].kind != Star::SUPERMASSIVE;
        // A system outside the circle has to wait for a wider one, as a nearer system might lie
        // where this search hasn't looked.
        if (suits && squared <= radius * radius) nearest = std::min(nearest, {squared, other.id});
        return false;
      });
    }
    if (nearest.second >= 0) lanes.push_back(laneOf(nearest.second, site));
  }
}

}  // namespace

// Covers only the first base() systems. The old lists are cleared and refilled in step, so that
// lane k runs from laneA[k] to laneB[k]; a site is its lane's second end.
void GalaxyBuilder::buildLanes() {
  LaneBuilder builder(galaxy, galaxy.base());
  builder.addNaturalLanes();
  builder.joinGroups();
  builder.addSiteLanes(galaxy);
  galaxy.laneA.clear();
  galaxy.laneB.clear();
  for (const Lane& lane : builder.all()) {
    galaxy.laneA.push_back(lane.a);
    galaxy.laneB.push_back(lane.b);
  }
  indexGraph();
}
