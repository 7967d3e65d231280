// Pockets: groups of systems, or single newborn stars, that come to light during play. Saves and peers know
// them by their ids, so a reveal reads only the galaxy as it was generated and the pockets before it. Only
// its gates depend on what else has happened, for they must lead to systems that still stand; so saves hold
// them, too.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <ranges>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "world/steady_math.h"

#include "world/galaxy/galaxy_builder.h"

// Turns a pocket's id into new systems and links, and keeps track of those links.
// Galaxy::revealPocket checks the id, lets a Reveal append the systems and note their links in
// pocketLanes and pocketWorms, stores the Pocket, then has applyPocketLinks merge the notes into
// the graph. The random draws are seeded from the galaxy and the id, so their order and number
// must stay fixed, or saved pockets come back different. A gate is a pair of an outer and an inner
// system, which gatesOf reads and setGates replaces.
constexpr std::array<std::string_view, 8> Galaxy::POCKET_KINDS{
    "Nebula", "Cluster", "Wormhole", "Newborn star", "Garden", "Forge", "Reliquary", "Shimmer"};
constexpr std::array<std::string_view, 8> Galaxy::POCKET_EFFECT{"",
                                                                "",
                                                                "",
                                                                "",
                                                                "teeming with life · growth +25%, food +20%",
                                                                "rich in ore · structurals +40%",
                                                                "old ruins everywhere · science +40%",
                                                                "space itself glitters · exotics +60%"};

namespace {

using std::numbers::pi;
using StarSys = Galaxy::StarSys;

// The order carries meaning: the numbers index both tables above, nextInt(3) draws one of the
// first three, kinds below WORMHOLE get lanes as gates, and those above BIRTH have an effect.
enum Kind { NEBULA, CLUSTER, WORMHOLE, BIRTH, GARDEN, FORGE, RELIQUARY, SHIMMER };

// Ids fall into ranges: 0 to 2 at the rim, from 50000 for hidden mouths, and from birthId(0, 0)
// for births, four to each host.
constexpr int RIM_POCKETS = 3, FIRST_HIDDEN = 50000, FIRST_BIRTH = Galaxy::birthId(0, 0);

// Of star kinds 0 to 6: those of spiral galaxies without the black holes.
constexpr std::array ODDS{0.34, 0.22, 0.2, 0.06, 0.12, 0.03, 0.02};

int drawKind(Random& rng) {
  // The odds add up to 0.99, so the draw is scaled by their sum. A draw of 0.6 becomes 0.594,
  // which is below the third running sum, 0.76, but not the second, 0.56: kind 2.
  const double draw = rng.nextDouble() * std::accumulate(ODDS.begin(), ODDS.end(), 0.0);
  double sum = 0;
  for (size_t kind = 0; kind < ODDS.size(); ++kind) {
    sum += ODDS[kind];
    if (sum > draw) return int(kind);
  }
  return 0;
}

// Hazard stars are off the lanes: what hung on them alone would be out of reach.
bool linkable(const StarSys& sys) {
  return !sys.absorbed && sys.kind != Star::SUPERMASSIVE && sys.hazardKind < 0;
}

double homeDistance(const StarSys& a, const StarSys& b) {
  return lengthOf(a.homeX - b.homeX, a.homeY - b.homeY);
}

// Makes one pocket and adds its systems and links to the galaxy.
class Reveal {
 public:
  Reveal(Galaxy& target, int id)
      : galaxy(target), rng(seedFor(target, id)), names(GalaxyBuilder(target).takenNames()) {
    pocket.id = id;
    pocket.first = int(galaxy.systems.size());
  }

  // Builds a rim or hidden pocket. The steps keep this order because the name, the lanes and the
  // gates read the members back from galaxy.systems.
  Galaxy::Pocket group() {
    pocket.kind = rng.nextInt(3);
    const int mouth = pocket.id - FIRST_HIDDEN;
    if (mouth >= 0) {
      // A hidden pocket gets its kind and wormhole from the galaxy, yet the draw above is still
      // spent and belongs to its stream.
      pocket.kind = galaxy.hiddenKind(mouth);
      pocket.wormSystem = galaxy.hiddenMouths[size_t(mouth)];
    }
    pocket.count = 5 + rng.nextInt(6);
    placeGroup();
    for (int i = 0; i < pocket.count; ++i) addMember();
    pocket.name = at(pocket.first).name + ' ' + std::string(Galaxy::POCKET_KINDS[size_t(pocket.kind)]);
    joinMembers();
    openGates();
    return pocket;
  }

  // Builds a pocket of one star. It joins galaxy.systems last, so that crowded and neighbourOf do
  // not meet the star itself in the list.
  Galaxy::Pocket birth() {
    // Four births to a host: an id 9 above the first gives host 2 and ordinal 1.
    const int host = (pocket.id - FIRST_BIRTH) / 4, ordinal = (pocket.id - FIRST_BIRTH) % 4;
    pocket.kind = BIRTH;
    pocket.count = 1;
    StarSys star = newSystem();
    placeBeside(star, at(host), ordinal);
    star.kind = rng.nextDouble() < 0.75 ? Star::RED_DWARF : Star::ORANGE_DWARF;
    finishStar(star);
    star.born = true;
    // Must be set before neighbourOf, which skips the host by this field.
    star.birthHost = host;
    pocket.x = star.x;
    pocket.y = star.y;
    pocket.name = star.name;
    galaxy.pocketLanes.emplace_back(host, star.index);
    const int other = neighbourOf(star);
    if (other >= 0) galaxy.pocketLanes.emplace_back(other, star.index);
    galaxy.systems.push_back(std::move(star));
    return pocket;
  }

 private:
  static int64_t seedFor(const Galaxy& galaxy, int id) {
    // Unsigned, so that the products may wrap. Ids below the births are raised by one, so that
    // pocket 0 too adds something to the galaxy's seed.
    const uint64_t number = uint64_t(id < FIRST_BIRTH ? id + 1 : id);
    return int64_t(uint64_t(galaxy.seed) * 0xF4914F6CDD1D + number * 0x9E3779B97F4A7C15);
  }

  const StarSys& at(int system) const { return galaxy.systems[size_t(system)]; }

  StarSys newSystem() {
    StarSys sys;
    sys.seed = rng.nextLong();
    sys.index = int(galaxy.systems.size());
    sys.galaxy = &galaxy;
    return sys;
  }

  void finishStar(StarSys& sys) {
    GalaxyBuilder::drawMass(sys, rng);
    sys.color = Galaxy::kindColor(sys);
    // The set takes in each accepted name, so members of one pocket differ from each other as
    // well.
    do sys.name = GalaxyBuilder::nameStem(rng);
    while (!names.insert(sys.name).second);
  }

  // Beyond the rim, and far beyond it when only a wormhole leads there.
  void placeGroup() {
    double radius = 0;
    // Measured over the generated systems at their home places, so earlier pockets do not push
    // later ones outward.
    for (int i = 0; i < galaxy.baseCount; ++i) radius = std::max(radius, lengthOf(at(i).homeX, at(i).homeY));
    // Its eight draws are spent even when a mouth then sets the direction.
    double angle = freeDirection();
    if (pocket.wormSystem >= 0) {
      const StarSys& mouth = at(pocket.wormSystem);
      angle = Steady::atan2(double(mouth.homeY), double(mouth.homeX)) + (rng.nextDouble() - 0.5) * 0.5;
    }
    // With the outermost star at 1000, a nebula is centred at 1110, a wormhole or hidden pocket at
    // 1300.
    radius += pocket.kind < WORMHOLE ? 110 : 300;
    pocket.x = float(Steady::cos(angle) * radius);
    pocket.y = float(Steady::sin(angle) * radius);
  }

  // Of eight directions, the one farthest from all earlier pockets.
  double freeDirection() {
    double widest = -1, best = 0;
    for (int attempt = 0; attempt < 8; ++attempt) {
      const double angle = rng.nextDouble() * pi * 2;
      double gap = 1e9;
      for (const Galaxy::Pocket& other : galaxy.pockets) {
        // Sine and cosine bring the difference back between -pi and pi: directions 6.2 and 0.1 are
        // 6.1 apart as numbers, but about 0.18 as angles.
        const double turn = angle - Steady::atan2(double(other.y), double(other.x));
        gap = std::min(gap, std::abs(Steady::atan2(Steady::sin(turn), Steady::cos(turn))));
      }
      if (gap > widest) widest = gap, best = angle;
    }
    return best;
  }

  void addMember() {
    StarSys sys = newSystem();
    placeInGroup(sys);
    sys.kind = drawKind(rng);
    finishStar(sys);
    const bool gentle = Star::isCalm(sys.kind);
    // A star that is not calm makes no draw here, so the draws after this one shift with the kind.
    sys.life = gentle && rng.nextDouble() < (pocket.kind == GARDEN ? 0.9 : 0.45);
    galaxy.lifeCount += sys.life;
    GalaxyBuilder::buildPlanets(sys, galaxy.version);
    if (galaxy.version >= 13) Galaxy::fitMoons(sys);
    galaxy.systems.push_back(std::move(sys));
  }

  void place(StarSys& sys, float centreX, float centreY, double angle, double radius) {
    sys.homeX = sys.x = float(std::fma(Steady::cos(angle), radius, centreX));
    sys.homeY = sys.y = float(std::fma(Steady::sin(angle), radius, centreY));
  }

  // Places keep apart as far as a number of tries allows; the last one stands.
  bool crowded(const StarSys& sys, int first, double spacing) const {
    return std::any_of(galaxy.systems.begin() + first, galaxy.systems.end(),
                       [&](const StarSys& other) { return homeDistance(other, sys) < spacing; });
  }

  void placeInGroup(StarSys& sys) {
    // The first round skips the check, since the system has no place yet.
    for (int attempt = 0; attempt == 0 || (attempt < 40 && crowded(sys, pocket.first, 30)); ++attempt) {
      const double angle = rng.nextDouble() * pi * 2;
      const double radius = std::fma(120, rng.nextDouble(), 20);
      place(sys, pocket.x, pocket.y, angle, radius);
    }
  }

  void placeBeside(StarSys& sys, const StarSys& host, int ordinal) {
    for (int attempt = 0; attempt == 0 || (attempt < 60 && crowded(sys, 0, 11)); ++attempt) {
      const double angle = rng.nextDouble() * pi * 2 + ordinal * 2.1;
      const double radius = std::fma(22, rng.nextDouble(), 16);
      place(sys, host.homeX, host.homeY, angle, radius);
    }
  }

  // A tree of short lanes, and one more for a loop.
  void joinMembers() {
    const int end = pocket.first + pocket.count;
    for (int i = pocket.first + 1; i < end; ++i) {
      const auto distance = [&](int other) { return Galaxy::distance(at(i), at(other)); };
      // Joins each member to the nearest one before it, which gives count - 1 lanes and leaves
      // none cut off. The range is not empty, as i starts at the second member.
      galaxy.pocketLanes.emplace_back(std::ranges::min(std::views::iota(pocket.first, i), {}, distance), i);
    }
    // Of seven members this joins the seventh to the third. If the tree has that lane already,
    // applyPocketLinks drops the copy.
    galaxy.pocketLanes.emplace_back(end - 1, pocket.first + pocket.count / 2 - 1);
  }

  void openGates() {
    const auto fromCentre = [&](int i) { return lengthOf(at(i).x, at(i).y); };
    const int entry =
        std::ranges::min(std::views::iota(pocket.first, pocket.first + pocket.count), {}, fromCentre);
    const std::vector<int> outside = nearestOutside(at(entry));
    if (pocket.kind == WORMHOLE) {
      // A star keeps one wormhole at most, so taking a hidden mouth here would cost the later
      // pocket its own.
      const auto free =
          std::ranges::find_if(outside, [&](int i) { return galaxy.wormTo(i) < 0 && !isHiddenMouth(i); });
      if (free != outside.end()) pocket.wormSystem = *free;
    }
    if (pocket.wormSystem >= 0) galaxy.pocketWorms.emplace_back(pocket.wormSystem, entry);
    if (pocket.kind >= WORMHOLE) return;
    // Added back to back, for setGates expects a pocket's gate links side by side.
    for (const int gate : outside | std::views::take(2)) galaxy.pocketLanes.emplace_back(gate, entry);
  }

  bool isHiddenMouth(int system) const {
    return std::ranges::find(galaxy.hiddenMouths, system) != galaxy.hiddenMouths.end();
  }

  std::vector<int> nearestOutside(const StarSys& from) const {
    std::vector<int> outside;
    for (int i = 0; i < galaxy.baseCount; ++i) {
      if (linkable(at(i))) outside.push_back(i);
    }
    std::ranges::stable_sort(outside, {}, [&](int i) { return Galaxy::distance(at(i), from); });
    return outside;
  }

  // A second system for a newborn star to be linked to, besides its host; -1 when none is near.
  int neighbourOf(const StarSys& star) const {
    int nearest = -1;
    double least = 90;
    for (const StarSys& sys : galaxy.systems) {
      const double distance = homeDistance(sys, star);
      // The limit starts at 90 and shrinks to the best distance so far; at a tie the earlier
      // system stays.
      if (sys.index == star.birthHost || !linkable(sys) || distance >= least) continue;
      least = distance;
      nearest = sys.index;
    }
    return nearest;
  }

  Galaxy& galaxy;
  Random rng;
  GalaxyBuilder::Names names;
  Galaxy::Pocket pocket;
};

}  // namespace

Galaxy::Pocket* Galaxy::revealPocket(int id) {
  const bool known = id >= FIRST_BIRTH    ? (id - FIRST_BIRTH) / 4 < base()
                     : id >= FIRST_HIDDEN ? id - FIRST_HIDDEN < int(hiddenMouths.size())
                                          : id >= 0 && id < RIM_POCKETS;
  if (!known || revealed(id)) return nullptr;
  // The first reveal notes the sizes of the generated galaxy. This must precede the Reveal, whose
  // placeGroup and nearestOutside go up to baseCount; applyPocketLinks cuts the links back to the
  // other two.
  if (baseCount < 0) {
    baseCount = int(systems.size());
    baseLaneCount = laneCount();
    baseWormCount = int(wormA.size());
  }
  Reveal reveal(*this, id);
  pockets.push_back(id < FIRST_BIRTH ? reveal.group() : reveal.birth());
  GalaxyBuilder(*this).applyPocketLinks();
  return &pockets.back();
}

bool Galaxy::revealed(int id) const { return std::ranges::find(pockets, id, &Pocket::id) != pockets.end(); }

const Galaxy::Pocket* Galaxy::pocketOf(int system) const {
  const auto pocket = std::ranges::find_if(pockets, [&](const Pocket& p) { return p.holds(system); });
  return pocket == pockets.end() ? nullptr : &*pocket;
}

int Galaxy::pocketKindAt(int system) const {
  const Pocket* pocket = pocketOf(system);
  return pocket && pocket->kind > BIRTH ? pocket->kind : -1;
}

std::vector<int> Galaxy::gatesOf(const Pocket& pocket) const {
  std::vector<int> gates;
  for (const auto& [outside, inside] : pocket.wormSystem >= 0 ? pocketWorms : pocketLanes) {
    // The outer end of a gate is older than the pocket and so has a lower index; lanes between
    // members fail that test.
    if (pocket.holds(inside) && outside < pocket.first) gates.push_back(outside);
  }
  return gates;
}

// Swaps the gates but keeps the inner end and the place in the list, since the order of lanes
// settles ties between routes. Nothing changes for an unknown pocket, an empty or too long list,
// or a gate that is not older than the pocket.
void Galaxy::setGates(int id, std::span<const int> gates) {
  const auto pocket = std::ranges::find(pockets, id, &Pocket::id);
  if (pocket == pockets.end()) return;
  const bool worm = pocket->wormSystem >= 0;
  const auto possible = [&](int gate) { return gate >= 0 && gate < pocket->first; };
  if (gates.empty() || gates.size() > (worm ? 1 : 2) || !std::ranges::all_of(gates, possible)) return;

  auto& links = worm ? pocketWorms : pocketLanes;
  const auto isGate = [&](const std::pair<int, int>& link) {
    return pocket->holds(link.second) && link.first < pocket->first;
  };
  const auto old = std::ranges::find_if(links, isGate);
  if (old == links.end()) return;
  const int entry = old->second;
  auto at = links.erase(old, std::find_if_not(old, links.end(), isGate));
  // Stepping past each insertion keeps the given order: gates 4 and 9 become (4, entry), (9,
  // entry).
  for (const int gate : gates) at = links.insert(at, {gate, entry}) + 1;
  if (worm) pocket->wormSystem = gates[0];
  GalaxyBuilder(*this).applyPocketLinks();
}

int Galaxy::rimPockets() const {
  return int(std::ranges::count_if(pockets, [](const Pocket& pocket) { return pocket.id < FIRST_HIDDEN; }));
}

// The first four hidden pockets are of four kinds.
int Galaxy::hiddenKind(int mouth) const {
  std::array kinds{GARDEN, FORGE, RELIQUARY, SHIMMER};
  // Shuffled from the seed at each call, so the answer is the same at any time. A fifth mouth has
  // the kind of the first.
  Random(seed ^ 0x7A11E5).shuffle(kinds);
  return kinds[size_t(mouth) % kinds.size()];
}

double Galaxy::extent() const {
  double radius = 1000 * scale;
  // Members lie up to 20 + 120 from their pocket's centre, so a centre at 1300 needs 1440.
  for (const Pocket& pocket : pockets) radius = std::max(radius, lengthOf(pocket.x, pocket.y) + 140);
  return radius;
}

// Well apart, where neither wormholes nor dangers are.
void GalaxyBuilder::fixHiddenMouths() {
  std::vector<int> candidates;
  for (const StarSys& sys : galaxy.systems) {
    const bool quiet = sys.hazardKind < 0 && !Galaxy::isSite(sys) && !Star::isHole(sys.kind);
    // wormTo answers -1 until the graph is indexed, so the generated wormholes must be indexed by
    // now.
    if (quiet && galaxy.wormTo(sys.index) < 0) candidates.push_back(sys.index);
  }
  Random(int64_t(uint64_t(galaxy.seed) * 0x9E3779B97F4A7C15) ^ 0x41D0E5).shuffle(candidates);
  // One mouth per 150 systems within these limits: 600 systems give four, 1200 give six.
  const size_t wanted = std::clamp<size_t>(galaxy.systems.size() / 150, 2, 6);
  const double spacing = galaxy.scale * 1000 * 0.35;
  std::vector<int>& mouths = galaxy.hiddenMouths;
  for (const int system : candidates) {
    if (mouths.size() == wanted) break;
    const auto near = [&](int mouth) {
      return Galaxy::distance(galaxy.systems[size_t(system)], galaxy.systems[size_t(mouth)]) < spacing;
    };
    // Too near an earlier mouth, a candidate is dropped, so there may be fewer than wanted. The
    // position in this list is what a hidden pocket's id counts.
    if (std::ranges::none_of(mouths, near)) mouths.push_back(system);
  }
}
