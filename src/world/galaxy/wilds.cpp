/*
 * Divides a galaxy's systems into named regions, each of a kind with its own bonus. Growth
 * scatters centres, links neighbouring systems into one graph, then grows regions along the links
 * and moves each centre to the middle of its region, again and again. Wilds takes over the regions
 * and centres, and goes on with the same random source to deal kinds and names, so the order of
 * all draws is part of the result. Queries about a system go through regionAt, whose -1 for no
 * region leads to empty texts and, through kindAt, to factors of 1.
 */
#include "world/galaxy/wilds.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <limits>
#include <mutex>
#include <queue>
#include <tuple>
#include <unordered_set>
#include <utility>

#include "world/galaxy/galaxy_builder.h"
#include "world/vec2.h"

namespace {

// Wilds::out is asked with plain numbers, so the order here is part of its interface.
enum Resource { CREDITS, FOOD, STRUCTURALS, VOLATILES, EXOTICS, SCIENCE };

constexpr double FAR = std::numeric_limits<double>::max();

using Point = Vec2d;

// Regions rely on this rounding: the second square is fused on, not the first as in lengths.
double square(Point a, Point b) {
  const double dx = a.x - b.x, dy = a.y - b.y;
  return std::fma(dy, dy, dx * dx);
}
double length(Point a, Point b) { return lengthOf(a.x - b.x, a.y - b.y); }

// Grows regions over a graph of neighbouring systems, from centres that settle in the middle of their
// regions.
class Growth {
 public:
  // The spacing comes from the number of systems: 399 at scale 1 give 2000 / 20 = 100. The added
  // one keeps an empty galaxy from dividing by zero.
  Growth(const Galaxy& galaxy, Random& rng)
      : spacing(2000 * galaxy.scale / std::sqrt(galaxy.base() + 1)), grid(1000 * galaxy.scale, spacing) {
    for (int i = 0; i < galaxy.base(); ++i) {
      const Galaxy::StarSys& sys = galaxy.systems[size_t(i)];
      points.push_back({sys.homeX, sys.homeY});
      grid.add(i, sys.homeX, sys.homeY);
    }
    drawCentres(rng);
    linkNeighbours();
    joinPieces();
    // No regions exist yet, so -1 lets each centre take the nearest system of all. Afterwards
    // settle keeps the roots within their regions.
    for (const Point centre : centres) roots.push_back(closest(centre, -1));
    for (int pass = 0; pass < 10; ++pass) {
      grow();
      settle();
    }
    // The last settle has moved the roots, so the regions are grown once more to match them.
    grow();
  }

  std::vector<Point> centres;
  std::vector<int> region;  // by system

 private:
  struct Edge {
    int to;
    double weight;
  };

  int size() const { return int(points.size()); }
  Point at(int i) const { return points[size_t(i)]; }

  // Each one is the likelier, the farther it lies from the earlier ones.
  void drawCentres(Random& rng) {
    // One centre for 40 systems, within 5 and 18 but never more than there are systems: 400 give
    // 10, 100 give 5, and 3 give 3.
    const int wanted = std::min(std::clamp(roundHalfUp(float(size()) / 40), 5, 18), size());
    if (wanted == 0) return;
    const Point first = at(rng.nextInt(size()));
    centres.push_back(first);
    std::vector<double> squares(points.size(), FAR);
    while (int(centres.size()) < wanted) {
      double sum = 0;
      for (int i = 0; i < size(); ++i) {
        // Only the newest centre can bring a square down, so the earlier ones needn't be measured
        // again. The sum isn't written with an explicit fma as in square(); swapping the two could
        // change the rounding and so the pick.
        const double dx = at(i).x - centres.back().x, dy = at(i).y - centres.back().y;
        squares[size_t(i)] = std::min(squares[size_t(i)], dx * dx + dy * dy);
        sum += squares[size_t(i)];
      }
      // Takes squares off a random share of their sum until it is used up. For squares 0, 9 and 16
      // and a draw of 0.5, 12.5 falls to 3.5 and then below zero, so the third is chosen. If
      // rounding leaves a rest at the end, the first centre is used again.
      double left = sum * rng.nextDouble();
      const auto chosen = std::ranges::find_if(squares, [&](double square) { return (left -= square) <= 0; });
      centres.push_back(chosen == squares.end() ? first : points[size_t(chosen - squares.begin())]);
    }
  }

  void link(int a, int b, double weight) {
    edges[size_t(a)].push_back({b, weight});
    edges[size_t(b)].push_back({a, weight});
  }
  bool linked(int a, int b) const {
    return std::ranges::find(edges[size_t(a)], b, &Edge::to) != edges[size_t(a)].end();
  }

  using Near = std::pair<double, int>;  // square of the distance, system

  // Doubles the radius until enough systems lie within it, and starts the list anew each time, as
  // a wider search finds the same ones again. Fewer than seven systems link to all the others.
  // Equal distances are ordered by index.
  std::vector<Near> nearestSix(int i) const {
    const size_t wanted = std::min<size_t>(6, points.size() - 1);
    std::vector<Near> near;
    for (double radius = spacing; near.size() < wanted; radius *= 2) {
      near.clear();
      grid.visit(at(i).x, at(i).y, radius, [&](const PointGrid::Point& other) {
        const double squared = square(at(i), at(other.id));
        // Systems outside the circle are left out even if the grid offers them, since nearer ones
        // might not have been visited yet.
        if (other.id != i && squared <= radius * radius) near.emplace_back(squared, other.id);
        return false;
      });
    }
    std::partial_sort(near.begin(), near.begin() + ptrdiff_t(wanted), near.end());
    near.resize(wanted);
    return near;
  }

  // Joins each system to the nearest six, as far as they aren't much farther than is usual there.
  void linkNeighbours() {
    std::vector<std::vector<Near>> nearest;
    std::vector<double> scales;
    for (int i = 0; i < size(); ++i) {
      const std::vector<Near>& near = nearest.emplace_back(nearestSix(i));
      const size_t measured = std::min<size_t>(near.size(), 3);
      double sum = 0;
      for (size_t k = 0; k < measured; ++k) sum += std::sqrt(near[k].first);
      // The mean distance to the three nearest is what is usual around a system.
      scales.push_back(measured > 0 ? sum / double(measured) : 0);
    }
    edges.resize(points.size());
    for (int i = 0; i < size(); ++i) {
      for (const auto& [squared, other] : nearest[size_t(i)]) {
        const double distance = length(at(i), at(other));
        // The sparser end decides: with scales of 10 and 30 a link may be up to 75 long.
        const double scale = std::max(scales[size_t(i)], scales[size_t(other)]);
        if (distance <= 2.5 * scale && !linked(i, other)) link(i, other, distance);
      }
    }
    // Gives the lists an order that doesn't depend on which end made a link. Bridges are appended
    // later, so linked() mustn't rely on the sorting.
    for (std::vector<Edge>& list : edges) std::ranges::sort(list, {}, &Edge::to);
  }

  // Numbers the connected pieces.
  int findPieces(std::vector<int>& piece) const {
    piece.assign(points.size(), -1);
    int pieces = 0;
    std::vector<int> open;
    for (int i = 0; i < size(); ++i) {
      if (piece[size_t(i)] >= 0) continue;
      open.push_back(i);
      piece[size_t(i)] = pieces;
      while (!open.empty()) {
        const int from = open.back();
        open.pop_back();
        for (const Edge& edge : edges[size_t(from)]) {
          // Marks a system when it is found, so that it is pushed only once. Writing the number
          // again is harmless: a linked system can't belong to an earlier piece.
          if (std::exchange(piece[size_t(edge.to)], pieces) < 0) open.push_back(edge.to);
        }
      }
      ++pieces;
    }
    return pieces;
  }

  // Joins each piece to its nearest other one until all are one; such links count as three times as long.
  void joinPieces() {
    using Bridge = std::tuple<double, int, int>;  // square of the length, lower and higher end
    std::vector<int> piece;
    for (int pass = 0; pass < 40; ++pass) {
      const int pieces = findPieces(piece);
      if (pieces < 2) return;
      // All bridges are chosen before one is built, with the pieces as they were at the start of
      // the pass. Each piece gets a link to another, so a pass at least halves their number and 40
      // are plenty.
      std::vector<Bridge> bridges(size_t(pieces), Bridge(FAR, 0, 0));
      for (int i = 0; i < size(); ++i) {
        Bridge& best = bridges[size_t(piece[size_t(i)])];
        // The best bridge so far limits the search; at first its length is the root of FAR, which
        // is finite but beyond any system. The ends are put in order so that equal lengths are
        // decided alike from both sides.
        grid.visit(at(i).x, at(i).y, std::sqrt(std::get<0>(best)), [&](const PointGrid::Point& other) {
          if (piece[size_t(other.id)] == piece[size_t(i)]) return false;
          const auto [low, high] = std::minmax(i, other.id);
          best = std::min(best, Bridge(square(at(i), at(other.id)), low, high));
          return false;
        });
      }
      for (const auto& [squared, a, b] : bridges) {
        // Two pieces often choose the same bridge, which must be built only once.
        if (!linked(a, b)) link(a, b, 3 * std::sqrt(squared));
      }
    }
  }

  // Gives each system to the centre that it is nearest to along the links.
  void grow() {
    // Dijkstra's shortest paths from all roots at once: a system takes the region of the neighbour
    // through which its shortest path comes. Everything is computed afresh, so only the roots
    // carry over from the pass before.
    region.assign(points.size(), -1);
    std::vector<double> distances(points.size(), FAR);
    using Entry = std::pair<double, int>;
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> queue;
    for (size_t r = 0; r < roots.size(); ++r) {
      const size_t root = size_t(roots[r]);
      if (distances[root] == 0) continue;  // two regions share it, and the later one stays empty
      distances[root] = 0;
      region[root] = int(r);
      queue.emplace(0, roots[r]);
    }
    while (!queue.empty()) {
      const auto [distance, from] = queue.top();
      queue.pop();
      // A shorter path was found after this entry was queued; entries are never changed in place.
      if (distance > distances[size_t(from)]) continue;
      for (const Edge& edge : edges[size_t(from)]) {
        const double total = distance + edge.weight;
        // The margin keeps rounding from deciding between paths of equal length; the first one
        // found stays.
        if (total >= distances[size_t(edge.to)] - 1e-12) continue;
        distances[size_t(edge.to)] = total;
        region[size_t(edge.to)] = region[size_t(from)];
        queue.emplace(total, edge.to);
      }
    }
  }

  void settle() {
    struct Sum {
      double x = 0, y = 0;
      int count = 0;
    };
    std::vector<Sum> sums(centres.size());
    for (int i = 0; i < size(); ++i) {
      if (region[size_t(i)] < 0) continue;
      Sum& sum = sums[size_t(region[size_t(i)])];
      sum.x += at(i).x;
      sum.y += at(i).y;
      ++sum.count;
    }
    for (size_t r = 0; r < sums.size(); ++r) {
      // An empty region keeps its centre and root. It may win systems in the next pass, once the
      // region that shared its root has moved away.
      if (sums[r].count == 0) continue;
      centres[r] = {sums[r].x / sums[r].count, sums[r].y / sums[r].count};
      // The mean may lie between systems, but growth has to start from one, so the nearest member
      // is taken.
      roots[r] = closest(centres[r], int(r));
    }
  }

  // The nearest system, or the nearest of one region; the first of equals.
  int closest(Point point, int only) const {
    double least = FAR;
    int nearest = 0;
    for (int i = 0; i < size(); ++i) {
      if (only >= 0 && region[size_t(i)] != only) continue;
      const double squared = square(at(i), point);
      if (squared < least) least = squared, nearest = i;
    }
    return nearest;
  }

  // Must stay declared before the grid, which is constructed with it.
  const double spacing;  // about how far apart systems stand
  PointGrid grid;
  std::vector<Point> points;
  std::vector<std::vector<Edge>> edges;
  std::vector<int> roots;  // the system that each region grows from
};

bool known(int kind) { return kind >= 0 && kind < int(Wilds::KINDS.size()); }

}  // namespace

// A kind is an index into this table, and the deck in the constructor lists the same six. The
// texts repeat the factors by hand and must change with them: "10% less room" is the 0.9 at the
// end.
constexpr std::array<Wilds::Kind, 6> Wilds::KINDS{{
    {"Drift", "Ore drift", "+20% metal", 0xD9A866, STRUCTURALS, 1.2, 1, 1},
    {"Reach", "Verdant reach", "+15% growth, +10% food", 0x7FD67A, FOOD, 1.1, 1.15, 1},
    {"Veil", "Shimmer veil", "+30% exotics", 0xC58CFF, EXOTICS, 1.3, 1, 1},
    {"Deep", "Quiet deep", "+20% science", 0x7FB8FF, SCIENCE, 1.2, 1, 1},
    {"Wastes", "Ash wastes", "+30% fuel, 10% less room", 0xFF8A5A, VOLATILES, 1.3, 1, 0.9},
    {"Crossing", "Crossroads", "+15% credits", 0xFFD36A, CREDITS, 1.15, 1, 1},
}};

Wilds::Wilds(const Galaxy& galaxy) {
  // Multiplied unsigned, so that large or negative seeds wrap around instead of overflowing.
  Random rng(int64_t(uint64_t(galaxy.seed) * 131 + 7));
  Growth growth(galaxy, rng);
  regionOf = std::move(growth.region);
  std::array deck{0, 1, 2, 3, 4, 5};
  std::unordered_set<std::string> names;
  for (const Point centre : growth.centres) {
    // The deck is shuffled anew after six regions, so a kind comes back only when all have been
    // dealt: of eight regions, the last two begin a second round.
    const size_t dealt = regions.size() % deck.size();
    if (dealt == 0) rng.shuffle(deck);
    Region region{deck[dealt], {}, centre.x, centre.y};
    do {
      const int syllables = rng.nextInt(3) == 0 ? 3 : 2;
      region.name = "the " + GalaxyBuilder::syllables(rng, syllables) + ' ';
      // The noun is part of what must be unique. Each rejected name has used up draws, which
      // shifts all that follow.
      region.name += KINDS[size_t(region.kind)].noun;
    } while (!names.insert(region.name).second);
    regions.push_back(std::move(region));
  }
}

std::shared_ptr<const Wilds> Wilds::of(const Galaxy& galaxy) {
  static std::mutex lock;
  static std::shared_ptr<const Wilds> last;
  static std::tuple<int64_t, int, int, int, int, int> key;  // what a galaxy is built from
  const std::tuple asked(galaxy.seed, galaxy.type, galaxy.starCount, galaxy.lifePercent,
                         galaxy.lanesAndHazard, galaxy.version);
  // Held while the regions are built, so a second caller waits for the result instead of building
  // it too. Those who still hold the previous one keep it alive.
  const std::lock_guard guard(lock);
  if (!last || key != asked) {
    last = std::make_shared<const Wilds>(galaxy);
    // Set only after the build, so an exception leaves the old regions with their own key.
    key = asked;
  }
  return last;
}

int Wilds::regionAt(const Galaxy::StarSys& sys) const {
  if (sys.absorbed || regions.empty()) return -1;
  // Systems outside the grown regions fall through to the nearest centre in a straight line. So
  // does a negative index, which becomes huge as size_t.
  if (size_t(sys.index) < regionOf.size() && regionOf[size_t(sys.index)] >= 0)
    return regionOf[size_t(sys.index)];
  const auto distance = [&](const Region& region) {
    return square({sys.homeX, sys.homeY}, {region.x, region.y});
  };
  return int(std::ranges::min_element(regions, {}, distance) - regions.begin());
}

int Wilds::kindAt(const Galaxy::StarSys& sys) const {
  const int region = regionAt(sys);
  return region < 0 ? -1 : regions[size_t(region)].kind;
}

std::string_view Wilds::nameAt(const Galaxy::StarSys& sys) const {
  const int region = regionAt(sys);
  return region < 0 ? std::string_view() : regions[size_t(region)].name;
}

std::string Wilds::line(const Galaxy::StarSys& sys) const {
  const int region = regionAt(sys);
  if (region < 0) return {};
  const Kind& kind = KINDS[size_t(regions[size_t(region)].kind)];
  std::string kindName(kind.name);
  // Relies on every name in KINDS beginning with an ASCII capital: "Ore drift" is shown as "ore
  // drift: +20% metal" after the region's name.
  kindName[0] = char(kindName[0] - 'A' + 'a');
  return regions[size_t(region)].name + " · " + kindName + ": " + std::string(kind.effect);
}

// A factor, with 1 for no change: kind 0 gives 1.2 for STRUCTURALS and 1 for the rest, and an
// unknown kind such as -1 gives 1 throughout.
double Wilds::out(int kind, int resource) {
  return known(kind) && KINDS[size_t(kind)].resource == resource ? KINDS[size_t(kind)].output : 1;
}
double Wilds::grow(int kind) { return known(kind) ? KINDS[size_t(kind)].growth : 1; }
double Wilds::cap(int kind) { return known(kind) ? KINDS[size_t(kind)].capacity : 1; }

std::string Wilds::cap1(std::string_view text) {
  std::string result(text);
  // Changes ASCII letters only, so "the" becomes "The" while a first byte of a longer UTF-8
  // character stays as it is.
  if (!result.empty() && result[0] >= 'a' && result[0] <= 'z') result[0] = char(result[0] - 'a' + 'A');
  return result;
}
