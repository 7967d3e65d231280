// Wormholes: shortcuts between systems that are far apart both in space and in jumps.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "world/galaxy_builder.h"

namespace {

using Pair = std::pair<int, int>;

// The stage gives each way of placing wormholes its own stream from one galaxy seed; the product
// wraps in 64 bits.
uint64_t wormSeed(const Galaxy& galaxy, uint64_t stage) {
  return uint64_t(galaxy.seed) * 0x79B97F4A7C15 + stage;
}

// Jumps over lanes alone, -1 where none lead. Written for hundreds of searches in a row: small numbers, and no
// branches that can't be foreseen.
class LaneSearch {
 public:
  // Packs all lanes into one flat array. Those of system i lie from from[i] up to from[i + 1],
  // padded with i itself to a multiple of STRIDE: five lanes take eight entries, none take no
  // entries.
  LaneSearch(const Galaxy& galaxy, int count) : queue(size_t(count) + 1) {
    for (int i = 0; i < count; ++i) {
      from.push_back(int(next.size()));
      next.insert(next.end(), galaxy.neighbours(i).begin(), galaxy.neighbours(i).end());
      while (next.size() % STRIDE != 0) next.push_back(int16_t(i));  // leads nowhere new
    }
    // A closing entry, so that from[system + 1] also exists for the last system.
    from.push_back(int(next.size()));
  }

  using Jumps = std::vector<int16_t>;
  // A breadth-first search: systems enter the queue in order of distance, so the first number
  // written for one is its smallest. The start must be below count.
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
          const bool fresh = known < 0;
          // This is written even when nothing is fresh. Once all systems are queued, end equals
          // their count, and the spare slot at the end of the queue takes these writes. Padding is
          // never fresh, since the system being left already has its distance.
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

// The distance of the outermost unabsorbed system from the origin; the spacing rules below are
// fractions of it.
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
  double value = sys.life ? 1 : 0;
  if (sys.special >= 0) value += 1.3;
  if (sys.kind == 2) value += 0.2;
  return value;
}

// Wormholes accepted so far, which keep others away.
class Accepted {
 public:
  Accepted(const Galaxy& source, int systemCount, double galaxyRadius)
      : galaxy(source), radius(galaxyRadius), closed(size_t(systemCount)) {}

  // Both ends must lie clear of earlier mouths, and the line between them must not run beside an
  // accepted one. The closed flags go first because they cost least.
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
      // With a radius of 0 the distance test above closes nothing, so the mouth is closed by
      // itself.
      closed[size_t(mouth)] = true;
    }
  }

  const std::vector<Pair>& all() const { return pairs; }

 private:
  const Galaxy::StarSys& at(int i) const { return galaxy.systems[size_t(i)]; }

  // Nearly parallel, and close together.
  bool alongside(Pair one, Pair other) const {
    const Galaxy::StarSys &a = at(one.first), &b = at(one.second), &c = at(other.first), &d = at(other.second);
    const double abX = b.x - a.x, abY = b.y - a.y, cdX = d.x - c.x, cdY = d.y - c.y;
    // Divided by both lengths this is the cosine of the angle between the lines, without its sign,
    // so it doesn't matter which end comes first. Above 0.9 they are within about 26 degrees of
    // each other. The 1e-9 keeps a line of no length from dividing by 0.
    const double product = std::abs(std::fma(abX, cdX, abY * cdY));
    if (product / (lengthOf(abX, abY) * lengthOf(cdX, cdY) + 1e-9) <= 0.9) return false;
    // The gap between the two midpoints.
    const float apartX = (b.x + a.x - c.x - d.x) * 0.5f, apartY = (b.y + a.y - c.y - d.y) * 0.5f;
    return lengthOf(apartX, apartY) < 0.35 * radius;
  }

  const Galaxy& galaxy;
  const double radius;
  std::vector<Pair> pairs;
  std::vector<uint8_t> closed;  // systems too near a mouth
};

// What decides between mouths, packed for the many pairs that are looked at.
struct Candidate {
  int system;
  float x, y;
  int fromCentre;  // jumps
  bool nearHome;
  double value;
};

// Here a and b are places in the shuffled candidate list, not system numbers; they go through
// Candidate::system before they reach Accepted.
struct Scored {
  double score;
  int a, b;  // candidates
};

}  // namespace

// The two lists run in parallel: the same place in wormA and wormB holds the two ends of one
// wormhole.
void GalaxyBuilder::addWormholes() {
  const std::vector<Pair> pairs = galaxy.version < 6 ? randomWormholes() : strategicWormholes();
  galaxy.wormA.clear();
  galaxy.wormB.clear();
  for (const auto& [a, b] : pairs) {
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
  // Four or five, but at most one for every 14 systems: 24 systems get one, 56 get four.
  const size_t wanted = size_t(std::min(4 + rng.nextInt(2), count / 14));
  const double radius = radiusOf(galaxy, count);
  LaneSearch search(galaxy, count);
  const auto at = [&](int i) -> const Galaxy::StarSys& { return galaxy.systems[size_t(i)]; };
  const auto suits = [&](int i) { return !at(i).absorbed && at(i).kind != 8; };

  std::vector<Pair> pairs;
  const auto crowded = [&](int i) {
    return std::ranges::any_of(pairs, [&](Pair pair) {
      return i == pair.first || i == pair.second || Galaxy::distance(at(i), at(pair.first)) < 0.18 * radius ||
             Galaxy::distance(at(i), at(pair.second)) < 0.18 * radius;
    });
  };
  // Both ends are drawn before any test, so each attempt takes its draws in the same order. After
  // 400 attempts the result may hold fewer pairs than wanted.
  for (int attempt = 0; attempt < 400 && pairs.size() < wanted; ++attempt) {
    const int a = rng.nextInt(count);
    const int b = rng.nextInt(count);
    if (a == b || !suits(a) || !suits(b) || crowded(a) || crowded(b)) continue;
    if (Galaxy::distance(at(a), at(b)) < 0.7 * radius) continue;
    const int jumps = search.run(a)[size_t(b)];
    // Ends that no lanes connect count as far apart too.
    if (jumps < 0 || jumps > 5) pairs.emplace_back(a, b);
  }
  return pairs;
}

// Between places worth reaching, the first one within a few jumps of the likely home.
std::vector<Pair> GalaxyBuilder::strategicWormholes() const {
  const int count = galaxy.base();
  if (count < 60) return {};
  const auto at = [&](int i) -> const Galaxy::StarSys& { return galaxy.systems[size_t(i)]; };
  // One for about every 85 systems: 60 give 1, 300 give 4, and from 553 on it stays at 7.
  const size_t wanted = size_t(std::clamp(roundHalfUp(count / 85.0), 1, 7));
  Random rng{int64_t(wormSeed(galaxy, 1777))};
  const double radius = radiusOf(galaxy, count);

  int centre = 0;
  double nearest = INFINITY;
  for (int i = 0; i < count; ++i) {
    const double square = squareOf(at(i).x, at(i).y);
    if (!at(i).absorbed && square < nearest) nearest = square, centre = i;
  }
  LaneSearch search(galaxy, count);
  const LaneSearch::Jumps fromCentre = search.run(centre);
  // At least 1, because the score divides by it.
  const int farthest = std::max<int>(1, std::ranges::max(fromCentre));
  // A generator of its own, so that choosing the home takes no draws from rng.
  Random homeRng(galaxy.seed);
  const Galaxy::StarSys* home = pickHome(homeRng, count, nullptr);
  // Without a home every entry is -1: no candidate is then dropped for being too close, and none
  // counts as near home.
  const LaneSearch::Jumps fromHome = home ? search.run(home->index) : LaneSearch::Jumps(size_t(count), -1);

  std::vector<Candidate> candidates;
  for (int i = 0; i < count; ++i) {
    const Galaxy::StarSys& sys = at(i);
    const int homeJumps = fromHome[size_t(i)];
    if (sys.absorbed || sys.kind == 8 || Galaxy::isSite(sys) || fromCentre[size_t(i)] < 0) continue;
    // Systems under three jumps from home need no shortcut. Those at three to seven are marked
    // nearHome, and those without a lane route stay in unmarked.
    if (homeJumps >= 0 && homeJumps < 3) continue;
    candidates.push_back(
        {i, sys.x, sys.y, fromCentre[size_t(i)], homeJumps >= 3 && homeJumps <= 7, valueOf(sys)});
  }
  if (candidates.size() < 4) return {};
  // Only the first 160 serve as first mouths, so the shuffle makes them a sample of the whole
  // galaxy rather than its lowest indices.
  rng.shuffle(candidates);

  // With a farthest system 20 jumps out a pair needs 12 jumps; with one 10 out, the floor of 8
  // holds.
  const double leastJumps = std::max(8.0, 0.6 * farthest), leastDistance = 0.55 * radius;
  const int examined = std::min(int(candidates.size()), 160);
  std::vector<LaneSearch::Jumps> searches;  // all at once, while their data is at hand
  for (int i = 0; i < examined; ++i) searches.push_back(search.run(candidates[size_t(i)].system));
  std::vector<Scored> scored;
  scored.reserve(searches.size() * candidates.size());
  std::vector<int> distant(candidates.size());
  for (int i = 0; i < examined; ++i) {
    const Candidate& a = candidates[size_t(i)];
    const LaneSearch::Jumps& jumps = searches[size_t(i)];
    size_t found = 0;
    for (int k = 0; k < int(candidates.size()); ++k) {
      const Candidate& b = candidates[size_t(k)];
      distant[found] = k;  // stays only when it is
      // Both tests are evaluated without a branch. A system with itself, at 0 jumps, and one out
      // of reach, at -1, both fail the first, as leastJumps is 8 or more. Since found never
      // exceeds k, the write above stays inside the list.
      found += (jumps[size_t(b.system)] >= leastJumps) & (lengthOf(a.x - b.x, a.y - b.y) >= leastDistance);
    }
    for (const int k : std::span(distant).first(found)) {
      const Candidate& b = candidates[size_t(k)];
      // Jumps add up to 2.5, reached at 80; 40 add 1.25. The second mouth's value weighs 1.3 times
      // the first's, so a pair and its reverse score differently.
      const double far = std::min<int>(jumps[size_t(b.system)], 80) * 2.5 / 80 + a.value;
      const double worth = std::fma(1.3, b.value, far);
      // Lying far out adds up to 0.8, when both mouths are as far from the centre as any system.
      const double outward = (a.fromCentre + b.fromCentre) * 0.8 / (2 * farthest) + worth;
      const double luck = 0.25 * rng.nextDouble();  // exact
      scored.push_back({outward + luck, i, k});
    }
  }

  Accepted accepted(galaxy, count, radius);
  // Takes the best-scoring pair that still fits and tells whether there was one. The score is
  // compared first, so the costlier fit is tested only for pairs that would win. The scan starts
  // over each time because every accepted pair closes more systems.
  const auto takeBest = [&](bool onlyNearHome) {
    const Scored* best = nullptr;  // the first of equals
    for (const Scored& pair : scored) {
      if (best && pair.score <= best->score) continue;
      const Candidate &a = candidates[size_t(pair.a)], &b = candidates[size_t(pair.b)];
      if ((a.nearHome || !onlyNearHome) && accepted.fits(a.system, b.system)) best = &pair;
    }
    if (best) accepted.take(candidates[size_t(best->a)].system, candidates[size_t(best->b)].system);
    return best != nullptr;
  };
  // If no pair near home fits, this takes nothing and the loop below fills the places from all
  // pairs. It stops early when nothing fits any more.
  takeBest(true);
  while (accepted.all().size() < wanted && takeBest(false)) {
  }
  return accepted.all();
}
