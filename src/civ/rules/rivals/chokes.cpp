// Finding the gates and ports of a galaxy.
#include "civ/rules/rivals/chokes.h"

#include <algorithm>
#include <cmath>
#include <mutex>

// The policy is the index into all three tables, so their entries must stay in the same order.
const std::array<std::string_view, 3> Chokes::POLICY{"Open", "Toll", "Closed"};
const std::array<std::string_view, 3> Chokes::POLICY_WHY{
    "anyone may pass", "traffic pays to pass: credits from every world beyond it and from passing merchants",
    "nobody passes: worlds beyond it are cut off from their homes"};
const std::array<std::string_view, 3> Chokes::PORT_WHY{
    "anyone may use the wormhole",
    "ships pay to use the wormhole: credits from every people whose worlds it brings closer",
    "the wormhole is shut: everyone goes the long way round"};

namespace {

// How many systems lose the rest of their region when one is closed: everything but the largest piece that
// remains. One search over the lanes finds it for all of them: below an articulation point hang whole
// subtrees that have no other way round.
class CutOffs {
 public:
  explicit CutOffs(const Galaxy& galaxy) : galaxy(galaxy), order(count(), -1), low(count()), size(count()) {}

  std::vector<int> cutOff, regionSize;

  void run() {
    // One search covers one connected region, so each live system not yet reached starts another.
    // The results are valid only after this has run.
    cutOff.assign(count(), 0);
    regionSize.assign(count(), 0);
    for (size_t i = 0; i < count(); ++i)
      if (order[i] < 0 && live(int(i))) explore(int(i));
  }

  bool live(int s) const { return !galaxy.systems[size_t(s)].absorbed; }

 private:
  // One step of the search, kept on a stack of its own, so a long chain of systems doesn't deepen
  // the call stack. Here next is the neighbour to try when the step is resumed.
  struct Visit {
    int system, parent;
    size_t next = 0;
    int below = 0, largest = 0;  // in subtrees that only this system holds on
  };

  size_t count() const { return galaxy.systems.size(); }

  void explore(int root) {
    std::vector<Visit> stack{{root, -1}};
    std::vector<int> members;
    std::vector<std::pair<int, std::pair<int, int>>> pieces;  // system, and what hangs on it
    // order is when a system was first reached; low is the earliest one its subtree can get back
    // to by another lane.
    order[size_t(root)] = low[size_t(root)] = clock++;
    while (!stack.empty()) {
      Visit& v = stack.back();
      const auto around = galaxy.neighbours(v.system);
      if (v.next < around.size()) {
        const int other = around[v.next++];
        if (!live(other) || other == v.parent) continue;
        if (order[size_t(other)] >= 0) {
          low[size_t(v.system)] = std::min(low[size_t(v.system)], order[size_t(other)]);
          continue;
        }
        order[size_t(other)] = low[size_t(other)] = clock++;
        // The push may move the stack's contents, so v mustn't be used after it.
        stack.push_back({other, v.system});
        continue;
      }
      const Visit done = v;
      stack.pop_back();
      members.push_back(done.system);
      pieces.push_back({done.system, {done.below, done.largest}});
      // The subtrees below have already added their sizes, so with itself the total is complete
      // and can go to the parent.
      size[size_t(done.system)] += 1;
      if (stack.empty()) break;
      Visit& parent = stack.back();
      size[size_t(parent.system)] += size[size_t(done.system)];
      low[size_t(parent.system)] = std::min(low[size_t(parent.system)], low[size_t(done.system)]);
      // The subtree has no lane reaching above the parent, so it breaks away if the parent is
      // closed. For the root this holds for all subtrees.
      if (low[size_t(done.system)] >= order[size_t(parent.system)]) {
        parent.below += size[size_t(done.system)];
        parent.largest = std::max(parent.largest, size[size_t(done.system)]);
      }
    }
    const int all = int(members.size());
    for (const auto& [system, hanging] : pieces) {
      const auto [below, largest] = hanging;
      // In a chain of five, the middle system searched from one end has 2 below and 2 above, so it
      // cuts off 4 − 2 = 2. Searched from the middle itself, 4 hang below in pieces of 2 and none
      // above, which gives 2 again.
      const int above = all - 1 - below;  // what stays together without it
      cutOff[size_t(system)] = all - 1 - std::max(above, largest);
    }
    for (int s : members) regionSize[size_t(s)] = all;
  }

  // Must stay declared before the vectors: members are initialised in this order, and count()
  // reads galaxy to size them.
  const Galaxy& galaxy;
  std::vector<int> order, low, size;
  int clock = 0;
};

// Marks the gate and what lies up to two lanes away, without passing through absorbed systems.
std::vector<bool> within2Lanes(const Galaxy& galaxy, const CutOffs& cuts, int gate) {
  std::vector<bool> near(galaxy.systems.size());
  near[size_t(gate)] = true;
  for (int one : galaxy.neighbours(gate)) {
    if (!cuts.live(one)) continue;
    near[size_t(one)] = true;
    for (int two : galaxy.neighbours(one))
      if (cuts.live(two)) near[size_t(two)] = true;
  }
  return near;
}

}  // namespace

Chokes::Chokes(const Galaxy& galaxy) {
  CutOffs cuts(galaxy);
  cuts.run();
  const int live = int(std::count_if(galaxy.systems.begin(), galaxy.systems.end(),
                                     [](const Galaxy::StarSys& s) { return !s.absorbed; }));
  // Both limits grow with the galaxy. 300 live systems ask for 12 cut off and allow 8 gates; 100
  // systems fall back on the minimums of 8 and 3.
  const int least = std::max(8, int(std::floor(0.04 * live + 0.5))), most = std::max(3, live / 35);

  std::vector<int> candidates;
  for (const Galaxy::StarSys& s : galaxy.systems)
    if (galaxy.neighbours(s.index).size() >= 2 && cuts.regionSize[size_t(s.index)] >= least + 2 &&
        cuts.cutOff[size_t(s.index)] >= least)
      candidates.push_back(s.index);
  std::sort(candidates.begin(), candidates.end(), [&](int a, int b) {
    const auto rank = [&](int s) {
      // Largest cut first, then most lanes. The index breaks ties, so the same galaxy gives the
      // same gates.
      return std::tuple(-cuts.cutOff[size_t(s)], -int(galaxy.neighbours(s).size()), s);
    };
    return rank(a) < rank(b);
  });

  std::vector<bool> covered(galaxy.systems.size()), gates(galaxy.systems.size());
  int picked = 0;
  for (int s : candidates) {
    if (picked >= most) break;
    // Keeps gates apart: a system within two lanes of a chosen gate is passed over, even if it
    // cuts off more than later ones.
    if (covered[size_t(s)]) continue;
    ++picked;
    gates[size_t(s)] = true;
    const auto near = within2Lanes(galaxy, cuts, s);
    for (size_t i = 0; i < near.size(); ++i)
      if (near[i]) covered[i] = true;
  }

  // Goes through the systems in their order, which leaves chokes sorted by system as the binary
  // search in at() needs.
  for (const Galaxy::StarSys& s : galaxy.systems) {
    Choke c{s.index, 0, galaxy.wormTo(s.index), gates[size_t(s.index)]};
    if (!c.gate && !c.port()) continue;
    if (c.gate) {
      // For a gate, beyond counts the systems cut off, even if it is also a port.
      c.beyond = cuts.cutOff[size_t(s.index)];
    } else {
      Marks shut(galaxy.systems.size());
      shut[size_t(s.index)] = 1;
      // For a port alone, beyond is the number of hops the wormhole saves. If the far end is 6
      // hops away with the port shut, it saves 5; −1 means there is no other way.
      const int way = galaxy.hops(std::array{s.index}, 9999, {}, shut)[size_t(c.far)];
      c.beyond = way < 0 ? -1 : std::max(0, way - 1);
    }
    chokes.push_back(c);
  }
}

// Kept until the lanes change: screens and rules ask all the time.
std::shared_ptr<const Chokes> Chokes::of(const Galaxy& galaxy) {
  // The address alone wouldn't show that lanes were changed in place, so copies of the lane and
  // wormhole lists are compared too.
  struct Shape {
    const Galaxy* galaxy = nullptr;
    size_t systems = 0;
    std::vector<int> laneA, laneB, wormA, wormB;
    bool operator==(const Shape&) const = default;
  };
  static std::mutex mutex;
  static Shape shape;
  static std::shared_ptr<const Chokes> latest;

  // Held during the search as well, so a second caller waits and gets the finished result. Only
  // the latest galaxy is kept, but the shared pointer keeps an older result alive for those still
  // using it.
  const std::lock_guard lock(mutex);
  if (latest && shape.galaxy == &galaxy && shape.systems == galaxy.systems.size() &&
      shape.laneA == galaxy.laneA && shape.laneB == galaxy.laneB && shape.wormA == galaxy.wormA &&
      shape.wormB == galaxy.wormB)
    return latest;
  shape = {&galaxy, galaxy.systems.size(), galaxy.laneA, galaxy.laneB, galaxy.wormA, galaxy.wormB};
  return latest = std::make_shared<const Chokes>(galaxy);
}

const Chokes::Choke* Chokes::at(int system) const {
  // Finds the first choke not below the system, which may belong to a later one, hence the second
  // test. The pointer is valid only as long as this object.
  const auto found = std::lower_bound(chokes.begin(), chokes.end(), system,
                                      [](const Choke& c, int sys) { return c.sys < sys; });
  return found != chokes.end() && found->sys == system ? &*found : nullptr;
}
