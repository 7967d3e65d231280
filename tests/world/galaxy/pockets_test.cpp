/*
 * Checks the pockets, groups of stars that join a galaxy when their id is revealed and hang on it
 * by gates. An id is 0 to 2, or 50000 and up for one behind a hidden mouth, or comes from birthId
 * for a star born beside a host. Revealing appends systems to the galaxy, so the tests look at
 * lanes, wormholes and routes afterwards. Several of them also absorb systems, after which
 * rebuildLanes must run before the lanes are read.
 */
#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "store/text.h"
#include "world/galaxy/galaxy.h"
#include "world/random.h"

namespace {

// Lane density 1 and hazard 30, for galaxies that are to have hazard stars as well.
constexpr int HAZARDS = Galaxy::lanesArg(1, 30);

// Every id that play may reveal, births last.
std::vector<int> knownIds(const Galaxy& galaxy) {
  // The ids 0, 1 and 2 stand at the places 0, 1 and 2, which lets a test look them up by id. Hosts
  // go in steps of 37 and take different ordinals: host 5 gets 1, host 42 gets 2.
  std::vector<int> ids{0, 1, 2};
  for (int mouth = 0; mouth < int(galaxy.hiddenMouths.size()); ++mouth) ids.push_back(50000 + mouth);
  for (int host = 5; host < galaxy.base(); host += 37) ids.push_back(Galaxy::birthId(host, host % 4));
  return ids;
}

// Puts the systems, lanes, wormholes and pockets into one text, so two galaxies can be compared
// whole. The order of neighbours counts too.
std::string describe(const Galaxy& galaxy) {
  std::string text;
  for (const auto& sys : galaxy.systems) {
    text += sys.name + ' ' + std::to_string(sys.kind) + ' ' + std::to_string(sys.seed);
    for (const double value : {double(sys.x), double(sys.y), sys.mass, sys.outerOrbit()})
      text += ' ' + numberText(value);
    text += ':';
    for (const int next : galaxy.neighbours(sys.index)) text += ' ' + std::to_string(next);
    text += " ~" + std::to_string(galaxy.wormTo(sys.index)) + '\n';
  }
  for (const auto& pocket : galaxy.pockets)
    text += pocket.name + ' ' + std::to_string(pocket.wormSystem) + '\n';
  return text;
}

double fromCentre(float x, float y) { return std::hypot(x, y); }

}  // namespace

TEST(Pockets, KeepTheirPlacesAndNames) {
  Galaxy galaxy("", 1, 0, 330, 30, 1);
  struct Known {
    int id;
    std::string name;
    int kind, count;
    float x, y;
    std::vector<int> gates;
  };
  // Hexadecimal floats give the places to the last bit, so they can be compared without a
  // tolerance.
  const Known known[]{{0, "Pherian Cluster", 1, 9, 0x1.593cc4p+10f, -0x1.06609p+6f, {332, 3}},
                      {1, "Ceanast Wormhole", 2, 8, -0x1.88f3dap+10f, -0x1.76564ap+5f, {125}},
                      {Galaxy::birthId(10, 0), "Terkepor", 3, 1, -0x1.dcba48p+9f, 0x1.abdbd8p+9f, {10, 201}},
                      {50000, "Terorzor Reliquary", 6, 5, 0x1.42580ep+10f, -0x1.c2146p+9f, {225}}};
  for (const Known& expected : known) {
    SCOPED_TRACE(expected.name);
    const Galaxy::Pocket* pocket = galaxy.revealPocket(expected.id);
    ASSERT_TRUE(pocket);
    EXPECT_EQ(pocket->name, expected.name);
    EXPECT_EQ(pocket->kind, expected.kind);
    EXPECT_EQ(pocket->count, expected.count);
    EXPECT_EQ(pocket->x, expected.x);
    EXPECT_EQ(pocket->y, expected.y);
    EXPECT_EQ(galaxy.gatesOf(*pocket), expected.gates);
  }
}

TEST(Pockets, ComeBackFromTheirIdsAndGatesAfterAMerger) {
  // The flags alone leave the old lanes standing until rebuildLanes has run.
  const auto merge = [](Galaxy& galaxy, const std::vector<int>& gone) {
    for (const int system : gone) galaxy.systems[size_t(system)].absorbed = true;
    galaxy.rebuildLanes();
  };
  const auto fresh = [] { return std::make_unique<Galaxy>("", 4, 0, 330, 30, HAZARDS); };

  // A galaxy without a merger shows which gates the pockets would take. Exactly those are absorbed
  // in the played one before its pockets are revealed, which forces them onto other gates.
  const auto untouched = fresh();
  std::vector<int> gone;  // what the pockets would hang on
  for (const int id : {0, 1, 2}) {
    const auto gates = untouched->gatesOf(*untouched->revealPocket(id));
    gone.insert(gone.end(), gates.begin(), gates.end());
  }

  const auto played = fresh();
  merge(*played, gone);
  std::vector<std::pair<int, std::vector<int>>> saved;
  for (const int id : knownIds(*played)) {
    const Galaxy::Pocket* pocket = played->revealPocket(id);
    ASSERT_TRUE(pocket);
    saved.emplace_back(id, played->gatesOf(*pocket));
  }
  for (const int id : {0, 1, 2}) {
    for (const int gate : saved[size_t(id)].second) EXPECT_FALSE(played->systems[size_t(gate)].absorbed);
  }

  // Goes the other way round from play: the pockets are revealed while their first gates still
  // stand, then the saved gates are put in, and the merger comes last. The result must be the
  // same.
  const auto loaded = fresh();
  for (const auto& [id, gates] : saved) {
    loaded->revealPocket(id);
    loaded->setGates(id, gates);
  }
  merge(*loaded, gone);
  EXPECT_EQ(describe(*loaded), describe(*played));
}

TEST(Pockets, CanBeReachedFromHome) {
  for (int shape = 0; shape < 5; ++shape) {
    SCOPED_TRACE(shape);
    Galaxy galaxy("", 7 + shape, shape, 330, 30, HAZARDS);
    Random rng(galaxy.seed);
    const Galaxy::StarSys* home = galaxy.randomHabitable(rng);
    ASSERT_TRUE(home);
    std::set<std::string> names;
    for (const int id : knownIds(galaxy)) {
      const Galaxy::Pocket* pocket = galaxy.revealPocket(id);
      ASSERT_TRUE(pocket);
      // Each host has four birth ids in a row, so the division drops the ordinal: 170 past the
      // first id is host 42, ordinal 2. For smaller ids the number means nothing, so the id is
      // tested before host is used as an index.
      const int host = (id - Galaxy::birthId(0, 0)) / 4;
      if (id >= Galaxy::birthId(0, 0) && galaxy.systems[size_t(host)].hazardKind >= 0)
        continue;  // off the lanes
      // The stars of a pocket have consecutive indices from first on.
      for (int i = 0; i < pocket->count; ++i)
        EXPECT_FALSE(galaxy.route(home->index, pocket->first + i).empty());
    }
    // Names must stay unique over the whole galaxy, with the stars of the pockets included.
    for (const auto& sys : galaxy.systems) EXPECT_TRUE(names.insert(sys.name).second) << sys.name;
  }
}

TEST(Pockets, HangOnTheStarThatSwallowedTheirGate) {
  Galaxy galaxy("", 4, 0, 330, 30, 1);
  std::set<int> gates;
  for (const int id : {0, 1, 2, 50000, 50001, Galaxy::birthId(20, 0)}) {
    const Galaxy::Pocket* pocket = galaxy.revealPocket(id);
    ASSERT_TRUE(pocket);
    for (const int gate : galaxy.gatesOf(*pocket)) gates.insert(gate);
  }
  const int heir = 5;  // of them all: one wormhole stays, the others become lanes
  // The heir may be a gate itself, and it must not be absorbed into itself.
  gates.erase(heir);
  for (const int gate : gates) {
    galaxy.systems[size_t(gate)].absorbed = true;
    galaxy.systems[size_t(gate)].absorbedInto = heir;
  }
  galaxy.rebuildLanes();
  for (const Galaxy::Pocket& pocket : galaxy.pockets)
    for (int i = 0; i < pocket.count; ++i)
      EXPECT_FALSE(galaxy.route(heir, pocket.first + i).empty()) << pocket.name;
  for (const int gate : gates) EXPECT_TRUE(galaxy.neighbours(gate).empty());
  std::set<int> linked;
  // A pocket with two gates now has both ends on the heir, so the same lane could turn up twice.
  for (const int next : galaxy.neighbours(heir)) EXPECT_TRUE(linked.insert(next).second) << next;
}

TEST(Pockets, OnlyIdsOfTheGameRevealOne) {
  Galaxy galaxy("", 3, 1, 200, 30, 1);
  const int systems = int(galaxy.systems.size()), mouths = int(galaxy.hiddenMouths.size());
  // Most of these lie right beside a valid range: 3 follows the ids 0 to 2, 49999 and 50000 +
  // mouths enclose the hidden ones, and the birth id belongs to the first host past the end.
  const int strange[]{INT_MIN, -1, 3, 49999, 50000 + mouths, 99999, Galaxy::birthId(systems, 0), INT_MAX};
  for (const int id : strange) EXPECT_FALSE(galaxy.revealPocket(id)) << id;
  // A refused id must not leave stars behind.
  EXPECT_EQ(int(galaxy.systems.size()), systems);

  EXPECT_TRUE(galaxy.revealPocket(0));
  EXPECT_FALSE(galaxy.revealPocket(0));
  // By now this index belongs to a star, since pocket 0 has been appended, but the id is still
  // refused.
  EXPECT_FALSE(galaxy.revealPocket(Galaxy::birthId(systems, 0)));  // nothing is born beside a pocket's stars
}

TEST(Pockets, HiddenOnesLieFarOutBehindTheirMouths) {
  Galaxy galaxy("", 12, 0, 1000, 30, HAZARDS);
  ASSERT_GE(galaxy.hiddenMouths.size(), 4u);
  std::set<int> kinds;
  for (int k = 0; k < 4; ++k) {
    const int mouth = galaxy.hiddenMouths[size_t(k)];
    // A hidden mouth shows no wormhole until its pocket is revealed; then the wormhole leads into
    // that pocket.
    EXPECT_EQ(galaxy.wormTo(mouth), -1);
    const Galaxy::Pocket pocket = *galaxy.revealPocket(50000 + k);
    EXPECT_EQ(pocket.wormSystem, mouth);
    EXPECT_TRUE(pocket.holds(galaxy.wormTo(mouth)));
    EXPECT_EQ(galaxy.pocketKindAt(pocket.first), pocket.kind);
    const auto& sys = galaxy.systems[size_t(mouth)];
    const double turn = std::atan2(pocket.y, pocket.x) - std::atan2(sys.y, sys.x);
    // Two directions close together can differ by almost a full turn as numbers: 3.1 and -3.1 are
    // 6.2 apart, which remainder brings to about -0.08.
    EXPECT_LE(std::abs(std::remainder(turn, 2 * M_PI)), 0.2501);
    EXPECT_GE(galaxy.extent(), fromCentre(pocket.x, pocket.y) + 139);
    kinds.insert(pocket.kind);
  }
  // Four pockets and four kinds, so each kind has come up once.
  EXPECT_EQ(kinds, (std::set{4, 5, 6, 7}));
  EXPECT_EQ(galaxy.rimPockets(), 0);
}

TEST(Pockets, NewbornStarsStandBesideTheirHosts) {
  Galaxy galaxy("", 5, 2, 330, 30, 1);
  const int host = 20;
  for (int ordinal = 0; ordinal < 4; ++ordinal) {
    const Galaxy::Pocket* pocket = galaxy.revealPocket(Galaxy::birthId(host, ordinal));
    ASSERT_TRUE(pocket);
    // Taken anew after each reveal, since appending a star may move the systems in memory.
    const Galaxy::StarSys &star = galaxy.systems.back(), &parent = galaxy.systems[host];
    EXPECT_EQ(pocket->first, star.index);
    EXPECT_TRUE(star.born && star.planets.empty() && !star.life && star.kind < 2);
    EXPECT_EQ(star.birthHost, host);
    EXPECT_EQ(galaxy.neighbours(star.index)[0], host);
    const double distance = Galaxy::distance(star, parent);
    EXPECT_TRUE(distance > 15.9 && distance < 38.1) << distance;
    // A newborn star counts as lying in no pocket here, although revealing it returns one.
    EXPECT_EQ(galaxy.pocketKindAt(star.index), -1);
  }
  EXPECT_EQ(galaxy.rimPockets(), 0);
}

TEST(Pockets, GatesThatCannotBeChangeNothing) {
  Galaxy galaxy("", 1, 0, 330, 30, 1);
  const int first = galaxy.revealPocket(0)->first;
  const std::string before = describe(galaxy);
  // No gate, a negative one, a star of the pocket itself, and three gates at once. The call after
  // the loop names pocket 1, which has not been revealed.
  const std::vector<int> strange[]{{}, {-1}, {first}, {1, 2, 3}};
  for (const auto& gates : strange) galaxy.setGates(0, gates);
  galaxy.setGates(1, std::vector{4});
  EXPECT_EQ(describe(galaxy), before);
  galaxy.setGates(0, std::vector{4});
  EXPECT_EQ(galaxy.gatesOf(galaxy.pockets[0]), std::vector{4});
}
