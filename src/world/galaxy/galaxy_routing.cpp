// Jumps over lanes and wormholes, each a single one. Lanes are tried before the wormhole and in their own
// order, which decides between routes of equal length.
#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

#include "world/galaxy/galaxy_builder.h"

namespace {

// Finds paths through the galaxy and maintains the graph they run on. hops and routeAvoiding are
// breadth-first searches that get their neighbours from jump, which reads the adjacency lists and
// wormPartner, both filled by indexGraph. When pockets change the links, applyPocketLinks rebuilds
// the lists of lanes and wormholes and indexes them again; until then the searches see the old
// graph. A system past the end of the marks, or a negative one, counts as unmarked, so empty marks
// avoid nothing.
bool marked(Galaxy::Marks marks, int system) {
  return size_t(system) < marks.size() && marks[size_t(system)];
}

// Offers every system one jump away.
template <typename Visitor>
void jump(const Galaxy& galaxy, int from, Galaxy::Marks avoid, Galaxy::Marks wormAvoid, Visitor&& reach) {
  // The starting system is not tested against avoid, so a search may leave an avoided system but
  // not enter one.
  for (const int next : galaxy.neighbours(from)) {
    if (!marked(avoid, next)) reach(next);
  }
  const int far = galaxy.wormTo(from);
  // A mark in wormAvoid closes the wormhole from both ends.
  if (far >= 0 && !marked(avoid, far) && !marked(wormAvoid, from) && !marked(wormAvoid, far)) reach(far);
}

}  // namespace

std::vector<int> Galaxy::hops(std::span<const int> sources, int cap, Marks avoid, Marks wormAvoid) const {
  std::vector<int> jumps(systems.size(), -1);
  std::vector<int> queue;
  queue.reserve(systems.size());
  for (const int source : sources) {
    if (size_t(source) >= jumps.size() || jumps[size_t(source)] == 0) continue;
    jumps[size_t(source)] = 0;
    queue.push_back(source);
  }
  for (size_t i = 0; i < queue.size(); ++i) {
    const int from = queue[i];
    const int next = jumps[size_t(from)] + 1;
    // The queue runs in order of distance, so whatever follows is at least as far. With a cap of 0
    // the sources alone are reached.
    if (next > cap) break;
    jump(*this, from, avoid, wormAvoid, [&](int to) {
      if (jumps[size_t(to)] >= 0) return;
      jumps[size_t(to)] = next;
      queue.push_back(to);
    });
  }
  return jumps;
}

std::vector<int> Galaxy::routeAvoiding(int from, int to, Marks avoid, Marks wormAvoid) const {
  constexpr int UNREACHED = -2, START = -1;
  if (size_t(from) >= systems.size() || size_t(to) >= systems.size()) return {};
  std::vector<int> previous(systems.size(), UNREACHED);
  std::vector<int> queue;
  queue.reserve(systems.size());
  previous[size_t(from)] = START;
  queue.push_back(from);
  // Ends once the target has a predecessor. If from and to are the same it does not start, and the
  // path is that one system.
  for (size_t i = 0; i < queue.size() && previous[size_t(to)] == UNREACHED; ++i) {
    jump(*this, queue[i], avoid, wormAvoid, [&](int next) {
      if (previous[size_t(next)] != UNREACHED) return;
      previous[size_t(next)] = queue[i];
      queue.push_back(next);
    });
  }
  if (previous[size_t(to)] == UNREACHED) return {};
  std::vector<int> path;
  for (int at = to; at != START; at = previous[size_t(at)]) path.push_back(at);
  std::ranges::reverse(path);
  return path;
}

int Galaxy::wormTo(int system) const {
  return size_t(system) < wormPartner.size() ? wormPartner[size_t(system)] : -1;
}

bool Galaxy::viaWorm(std::span<const int> path) const {
  for (size_t i = 1; i < path.size(); ++i) {
    if (wormHop(path[i - 1], path[i])) return true;
  }
  return false;
}

void GalaxyBuilder::indexGraph() {
  std::vector<int>& from = galaxy.adjacentFrom;
  from.assign(galaxy.systems.size() + 1, 0);
  for (const std::vector<int>* ends : {&galaxy.laneA, &galaxy.laneB}) {
    // Counting one place further on lets the partial sum yield start positions: lanes 0-1 and 0-2
    // among three systems give 0, 2, 1, 1 and then 0, 2, 3, 4.
    for (const int system : *ends) ++from[size_t(system) + 1];
  }
  std::partial_sum(from.begin(), from.end(), from.begin());
  galaxy.adjacent.resize(galaxy.laneA.size() * 2);
  // The copy moves along as entries are written, while adjacentFrom must keep the starts.
  std::vector<int> next = from;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) {
    const int a = galaxy.laneA[i], b = galaxy.laneB[i];
    galaxy.adjacent[size_t(next[size_t(a)]++)] = b;
    galaxy.adjacent[size_t(next[size_t(b)]++)] = a;
  }

  galaxy.wormPartner.assign(galaxy.systems.size(), -1);
  for (size_t i = galaxy.wormA.size(); i-- > 0;) {  // backwards, for the first listed to win
    galaxy.wormPartner[size_t(galaxy.wormA[i])] = galaxy.wormB[i];
    galaxy.wormPartner[size_t(galaxy.wormB[i])] = galaxy.wormA[i];
  }
}

int Galaxy::heirOf(int system) const {
  // The steps are bounded by the number of systems, so a ring of mergers still ends. If 5 went
  // into 3 and 3 into 8, the heir of 5 is 8.
  for (size_t i = 0; i < systems.size() && systems[size_t(system)].absorbed; ++i) {
    const int into = systems[size_t(system)].absorbedInto;
    if (into < 0 || into >= int(systems.size())) break;
    system = into;
  }
  return system;
}

// Puts the links of pockets and births on top of the generated ones. A star has one wormhole at most: what
// else its mergers bring it becomes a lane, unless there is one.
void GalaxyBuilder::applyPocketLinks() {
  const auto restore = [](std::vector<int>& a, std::vector<int>& b, int base) {
    if (base >= 0 && size_t(base) < a.size()) a.resize(size_t(base)), b.resize(size_t(base));
  };
  // Starting from the generated links makes a repeated call give the same result instead of adding
  // the links twice.
  restore(galaxy.laneA, galaxy.laneB, galaxy.baseLaneCount);
  restore(galaxy.wormA, galaxy.wormB, galaxy.baseWormCount);
  const auto isMouth = [this](int system) {
    return std::ranges::find(galaxy.wormA, system) != galaxy.wormA.end() ||
           std::ranges::find(galaxy.wormB, system) != galaxy.wormB.end();
  };
  const auto isLane = [this](int from, int to) {
    for (size_t i = 0; i < galaxy.laneA.size(); ++i)
      if (std::minmax(galaxy.laneA[i], galaxy.laneB[i]) == std::minmax(from, to)) return true;
    return false;
  };
  const auto link = [&](const std::pair<int, int>& ends, const auto& asWorm) {
    const int from = galaxy.heirOf(ends.first), to = galaxy.heirOf(ends.second);
    // Both ends may have merged into one star.
    if (from == to) return;
    const bool worm = asWorm(from, to);
    if (!worm && isLane(from, to)) return;
    (worm ? galaxy.wormA : galaxy.laneA).push_back(from);
    (worm ? galaxy.wormB : galaxy.laneB).push_back(to);
  };
  for (const auto& ends : galaxy.pocketLanes) link(ends, [](int, int) { return false; });
  // After the lanes, so that a wormhole turned into a lane is checked against all of them.
  for (const auto& ends : galaxy.pocketWorms)
    link(ends, [&](int from, int to) { return !isMouth(from) && !isMouth(to); });
  indexGraph();
}

void Galaxy::rebuildLanes() {
  GalaxyBuilder builder(*this);
  builder.buildLanes();
  builder.addWormholes();
  // Counted before the pockets' links are added, or the next restore would keep those as generated
  // ones.
  baseLaneCount = laneCount();
  baseWormCount = int(wormA.size());
  builder.applyPocketLinks();
}
