// Wormholes: shortcuts between systems that are far apart both in space and in jumps.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <utility>
#include <vector>

#include "world/galaxy/galaxy_builder.h"

namespace {

using Pair = std::pair<int, int>;

// The stage keeps the draws of the two wormhole methods apart. The product may overflow, which for
// unsigned numbers simply wraps.
uint64_t wormSeed(const Galaxy& galaxy, uint64_t stage) {
  return uint64_t(galaxy.seed) * 0x79B97F4A7C15 + stage;
}

// Jumps over lanes alone, -1 where none lead. Written for hundreds of searches in a row: small numbers (a
// galaxy has some 10,000 systems at most), and no branches that can't be foreseen.
class LaneSearch {
 public:
  // Packs all lanes into one array, where those of system i lie from from[i] up to from[i + 1].
  // Each stretch is filled up to a multiple of STRIDE, so 5 lanes take 8 places. The queue has one
  // place to spare because run writes before it knows whether the entry stays.
  LaneSearch(const Galaxy& galaxy, int count) : queue(size_t(count) + 1) {
    for (int i = 0; i < count; ++i) {
      from.push_back(int(next.size()));
      next.insert(next.end(), galaxy.neighbours(i).begin(), galaxy.neighbours(i).end());
      while (next.size() % STRIDE != 0) next.push_back(int16_t(i));  // leads nowhere new
    }
    // Closes the stretch of the last system, so that run can read from[system + 1] for it too.
    from.push_back(int(next.size()));
  }

  using Jumps = std::vector<int16_t>;
  // Searches breadth first, so the first distance a system gets is its shortest. The queue is
  // shared between runs, so one LaneSearch can't run two searches at the same time.
  Jumps run(int start) {
    Jumps jumps(queue.size() - 1, -1);
    jumps[size_t(start)] = 0;
    queue[0] = int16_t(start);
    size_t end = 1;
    for (size_t i = 0; i < end; ++i) {
      const size_t system = size_t(queue[i]);
      const int16_t distance = int16_t(jumps[system] + 1);
      for (int group = from[system]; group < from[system + 1]; group += STRIDE) {
        for (int k = group; k < group + STRIDE; ++k) {
          const int16_t to = next[size_t(k)];
          int16_t& known = jumps[size_t(to)];
          // The filler entries name the system itself, whose distance is known, so they are never
          // fresh. The same holds for a neighbour that is listed twice.
          const bool fresh = known < 0;
          queue[end] = to;  // stays only when it is fresh
          end += fresh;
          known = fresh ? distance : known;
        }
      }
    }
    return jumps;
  }

 private:
  static constexpr int STRIDE = 4;  // few systems have more lanes
  std::vector<int> from;
  std::vector<int16_t> next, queue;
};

double radiusOf(const Galaxy& galaxy, int count) {
  double radius = 0;
  for (int i = 0; i < count; ++i) {
    const Galaxy::StarSys& sys = galaxy.systems[size_t(i)];
    if (!sys.absorbed) radius = std::max(radius, lengthOf(sys.x, sys.y));
  }
  return radius;
}

// How much a system is worth travelling to.
double valueOf(const Galaxy::StarSys& sys) {
  // Adds up to 2.5 at most, for a special sun-like system with life.
  double value = sys.life ? 1 : 0;
  if (sys.special >= 0) value += 1.3;
  if (sys.kind == Star::SUN_LIKE) value += 0.2;
  return value;
}

// Wormholes accepted so far, which keep others away.
class Accepted {
 public:
  Accepted(const Galaxy& source, int systemCount, double galaxyRadius)
      : galaxy(source), radius(galaxyRadius), closed(size_t(systemCount)) {}

  // The lookup in closed comes first, since it is far cheaper than comparing with each accepted
  // pair.
  bool fits(int a, int b) const {
    if (closed[size_t(a)] || closed[size_t(b)]) return false;
    return std::ranges::none_of(pairs, [&](Pair other) { return alongside({a, b}, other); });
  }

  void take(int a, int b) {
    pairs.emplace_back(a, b);
    for (const int mouth : {a, b}) {
      for (size_t i = 0; i < closed.size(); ++i) {
        if (Galaxy::distance(galaxy.systems[i], at(mouth)) < 0.16 * radius) closed[i] = true;
      }
      // Needed when the radius is 0, as no distance is below 0 then and the mouth would stay open.
      closed[size_t(mouth)] = true;
    }
  }

  const std::vector<Pair>& all() const { return pairs; }

 private:
  const Galaxy::StarSys& at(int i) const { return galaxy.systems[size_t(i)]; }

  // Nearly parallel, and close together.
  bool alongside(Pair one, Pair other) const {
    const Galaxy::StarSys &a = at(one.first), &b = at(one.second), &c = at(other.first),
                          &d = at(other.second);
    const double abX = b.x - a.x, abY = b.y - a.y, cdX = d.x - c.x, cdY = d.y - c.y;
    // The sign is dropped, so it doesn't matter which end of a wormhole comes first.
    const double product = std::abs(std::fma(abX, cdX, abY * cdY));
    // Above 0.9 the directions differ by less than about 26 degrees. The tiny addend avoids a
    // division by zero when a wormhole has no length, which then counts as not parallel.
    if (product / (lengthOf(abX, abY) * lengthOf(cdX, cdY) + 1e-9) <= 0.9) return false;
    // From the middle of one wormhole to the middle of the other.
    const float apartX = (b.x + a.x - c.x - d.x) * 0.5f, apartY = (b.y + a.y - c.y - d.y) * 0.5f;
    return lengthOf(apartX, apartY) < 0.35 * radius;
  }

  const Galaxy& galaxy;
  const double radius;
  std::vector<Pair> pairs;
  std::vector<uint8_t> closed;  // systems too near a mouth
};

// Falls back on system 0 when all are absorbed; of equals the first wins.
int nearestToOrigin(const Galaxy& galaxy, int count) {
  int nearest = 0;
  double least = std::numeric_limits<double>::infinity();
  for (int i = 0; i < count; ++i) {
    const Galaxy::StarSys& sys = galaxy.systems[size_t(i)];
    const double square = squareOf(sys.x, sys.y);
    if (!sys.absorbed && square < least) least = square, nearest = i;
  }
  return nearest;
}

// Weighs pairs of systems by what they offer and how far apart they are, and picks the best that keep clear
// of each other. Hundreds of thousands of pairs are looked at, so their data is packed.
class Strategy {
 public:
  // Members are set up in the order of their declaration, so radius must stay ahead of accepted,
  // and search must exist before findMouths runs.
  Strategy(const Galaxy& source, int systemCount, const Galaxy::StarSys* home)
      : galaxy(source),
        count(systemCount),
        radius(radiusOf(source, systemCount)),
        search(source, systemCount),
        accepted(source, systemCount, radius) {
    findMouths(home);
  }

  std::vector<Pair> choose(size_t wanted, Random& rng) {
    if (mouths.size() < 4) return {};
    // Only the first EXAMINED mouths are tried as a start, so the shuffle makes them a random
    // sample instead of the lowest indices.
    rng.shuffle(mouths);
    scorePairs(rng);
    // Tries for one wormhole that starts near the home. It may find none, and the rest are chosen
    // all the same. It runs before wanted is looked at, so wanted should be at least 1.
    takeBest(true);
    while (accepted.all().size() < wanted && takeBest(false)) {}
    return accepted.all();
  }

 private:
  static constexpr size_t EXAMINED = 160;  // mouths that are tried with all others

  struct Mouth {
    int system;
    float x, y;
    int fromCentre;  // jumps
    bool nearHome;
    double value;
  };
  struct Scored {
    double score;
    int a, b;  // mouths
  };

  void findMouths(const Galaxy::StarSys* home) {
    const LaneSearch::Jumps fromCentre = search.run(nearestToOrigin(galaxy, count));
    // Without a home all distances are -1, which leaves out no mouth and marks none as near.
    const LaneSearch::Jumps fromHome = home ? search.run(home->index) : LaneSearch::Jumps(size_t(count), -1);
    // At least 1, because scorePairsOf divides by it.
    farthest = std::max<int>(1, std::ranges::max(fromCentre));
    for (int i = 0; i < count; ++i) {
      const Galaxy::StarSys& sys = galaxy.systems[size_t(i)];
      const int inward = fromCentre[size_t(i)], homeward = fromHome[size_t(i)];
      if (sys.absorbed || sys.kind == Star::SUPERMASSIVE || Galaxy::isSite(sys) || inward < 0) continue;
      // Less than 3 jumps from home is too close for a mouth. Systems that can't be reached from
      // home have -1 and pass.
      if (homeward >= 0 && homeward < 3) continue;
      mouths.push_back({i, sys.x, sys.y, inward, homeward >= 3 && homeward <= 7, valueOf(sys)});
    }
  }

  void scorePairs(Random& rng) {
    const size_t examined = std::min(mouths.size(), EXAMINED);
    std::vector<LaneSearch::Jumps> searches;  // one after the other, while the lanes are in the cache
    for (size_t i = 0; i < examined; ++i) searches.push_back(search.run(mouths[i].system));
    scored.reserve(examined * mouths.size());
    // Two examined mouths may be scored in both orders, each with its own luck, so either can be
    // the start that takeBest wants near the home.
    for (size_t i = 0; i < examined; ++i) scorePairsOf(int(i), searches[i], rng);
  }

  void scorePairsOf(int mouth, const LaneSearch::Jumps& jumps, Random& rng) {
    const Mouth& a = mouths[size_t(mouth)];
    for (const int other : distantFrom(a, jumps)) {
      const Mouth& b = mouths[size_t(other)];
      // Jumps count up to 2.5, reached at 80. With 40 jumps and values of 1 for a and 1.3 for b,
      // worth is 1.25 + 1 + 1.69 = 3.94.
      const double far = std::min<int>(jumps[size_t(b.system)], 80) * 2.5 / 80 + a.value;
      const double worth = std::fma(1.3, b.value, far);
      // Adds up to 0.8, when both mouths are as far from the centre as any system. With 10 and 20
      // jumps out of 30 it adds 0.4.
      const double outward = (a.fromCentre + b.fromCentre) * 0.8 / (2 * farthest) + worth;
      const double luck = 0.25 * rng.nextDouble();
      scored.push_back({outward + luck, mouth, other});
    }
  }

  // The result points into distant and holds only until the next call.
  std::span<const int> distantFrom(const Mouth& a, const LaneSearch::Jumps& jumps) {
    const double leastJumps = std::max(8.0, 0.6 * farthest), leastDistance = 0.55 * radius;
    distant.resize(mouths.size());
    size_t found = 0;
    for (size_t i = 0; i < mouths.size(); ++i) {
      const Mouth& b = mouths[i];
      distant[found] = int(i);  // stays only when it is
      // Both tests are made without a branch. The mouth itself has 0 jumps and unreachable ones
      // -1, so both fail against the least of 8.
      found += (jumps[size_t(b.system)] >= leastJumps) & (lengthOf(a.x - b.x, a.y - b.y) >= leastDistance);
    }
    return std::span(distant).first(found);
  }

  // Of equals the one that was scored first.
  bool takeBest(bool onlyNearHome) {
    const Scored* best = nullptr;
    for (const Scored& pair : scored) {
      // Comparing scores first spares most pairs the slower check against accepted wormholes. All
      // are gone through again on each call, since every wormhole taken closes more systems.
      if (best && pair.score <= best->score) continue;
      const Mouth &a = mouths[size_t(pair.a)], &b = mouths[size_t(pair.b)];
      if ((a.nearHome || !onlyNearHome) && accepted.fits(a.system, b.system)) best = &pair;
    }
    if (best) accepted.take(mouths[size_t(best->a)].system, mouths[size_t(best->b)].system);
    return best != nullptr;
  }

  const Galaxy& galaxy;
  const int count;
  const double radius;
  LaneSearch search;
  Accepted accepted;
  int farthest = 1;  // jumps from the centre
  std::vector<Mouth> mouths;
  std::vector<int> distant;
  std::vector<Scored> scored;
};

}  // namespace

void GalaxyBuilder::addWormholes() {
  const std::vector<Pair> pairs = galaxy.version < 6 ? randomWormholes() : strategicWormholes();
  galaxy.wormA.clear();
  galaxy.wormB.clear();
  // Pockets hang on mouths of their own.
  const auto taken = [this](int mouth) {
    return std::ranges::find(galaxy.hiddenMouths, mouth) != galaxy.hiddenMouths.end() ||
           std::ranges::find(galaxy.pocketWorms, mouth, &Pair::first) != galaxy.pocketWorms.end();
  };
  for (const auto& [a, b] : pairs) {
    // A pair that touches a taken mouth is dropped without a replacement, so there may be fewer
    // wormholes than were chosen.
    if (taken(a) || taken(b)) continue;
    galaxy.wormA.push_back(a);
    galaxy.wormB.push_back(b);
  }
  indexGraph();
}

// As galaxies before version 6 have them.
std::vector<Pair> GalaxyBuilder::randomWormholes() const {
  const int count = galaxy.base();
  if (count < 24) return {};
  Random rng{int64_t(wormSeed(galaxy, 777))};
  // Aims at 4 or 5, but a small galaxy gets fewer: 24 systems allow 1, 56 allow 4.
  const size_t wanted = size_t(std::min(4 + rng.nextInt(2), count / 14));
  const double radius = radiusOf(galaxy, count);
  LaneSearch search(galaxy, count);
  const auto at = [&](int i) -> const Galaxy::StarSys& { return galaxy.systems[size_t(i)]; };
  const auto suits = [&](int i) { return !at(i).absorbed && at(i).kind != Star::SUPERMASSIVE; };

  std::vector<Pair> pairs;
  const auto crowded = [&](int i) {
    return std::ranges::any_of(pairs, [&](Pair pair) {
      return i == pair.first || i == pair.second || Galaxy::distance(at(i), at(pair.first)) < 0.18 * radius ||
             Galaxy::distance(at(i), at(pair.second)) < 0.18 * radius;
    });
  };
  for (int attempt = 0; attempt < 400 && pairs.size() < wanted; ++attempt) {
    // Both ends are drawn before either is tested, so each attempt takes exactly two numbers.
    const int a = rng.nextInt(count);
    const int b = rng.nextInt(count);
    if (a == b || !suits(a) || !suits(b) || crowded(a) || crowded(b)) continue;
    if (Galaxy::distance(at(a), at(b)) < 0.7 * radius) continue;
    // A search through the whole galaxy costs most, so it waits until the cheap tests have passed.
    const int jumps = search.run(a)[size_t(b)];
    // Joins systems that lanes don't connect at all, or only in more than 5 jumps.
    if (jumps < 0 || jumps > 5) pairs.emplace_back(a, b);
  }
  return pairs;
}

// The first one leads away from within a few jumps of the likely home.
std::vector<Pair> GalaxyBuilder::strategicWormholes() const {
  const int count = galaxy.base();
  if (count < 60) return {};
  // The home has a generator of its own, so however many numbers pickHome takes, the wormholes'
  // draws stay the same.
  Random homeRng(galaxy.seed);
  Strategy strategy(galaxy, count, pickHome(homeRng, count, nullptr));
  Random rng{int64_t(wormSeed(galaxy, 1777))};
  // One for each 85 systems, rounded: 60 give 1, 340 give 4, and from 553 on it stays at 7.
  return strategy.choose(size_t(std::clamp(roundHalfUp(count / 85.0), 1, 7)), rng);
}
