/*
 * Picks a system for a newcomer and founds a civilization there. found() takes the shuffled
 * systems near a friend first and then the rest, and goes through each list once per tier, asking
 * less of a home each time. homeIn() turns down systems that are taken, watched, inhabited or
 * doomed, whatever the tier, and in the last tier it may change the galaxy by seeding a home. The
 * taken homes are gathered once, in the constructor, so an object doesn't count a home that it has
 * just given out.
 */
#include "net/game/versus/spawn.h"

#include <algorithm>
#include <array>
#include <utility>

#include "civ/rules/civ.h"
#include "world/bodies/body.h"
#include "world/catalogue/materials.h"
#include "world/galaxy/home_system.h"

namespace {

using Yields = std::array<double, Materials::KEYS>;

// What a day's mining would bring up there.
Yields digs(const Galaxy::StarSys& sys, const std::string& name, int type, bool moon, bool home,
            double mass) {
  Body world = Materials::worldBody(sys.seed, name, type, moon, mass);
  const Materials::Comp& comp = Materials::of(world);
  auto richness = Materials::richness(comp);
  // The home's first two values have a floor, so a poor home world is judged as a better one: 0.9
  // becomes 1.5 in the first, while 1.8 stays.
  if (home) {
    richness[0] = std::max(richness[0], 1.5);
    richness[1] = std::max(richness[1], 1.4);
  }
  return Materials::keyYield(&comp, richness, false, 0);
}

bool solid(const Galaxy::Planet& world) { return !World::isGiant(world.type); }

}  // namespace

VsSpawn::VsSpawn(std::shared_ptr<Galaxy> galaxy, std::vector<const Civ*> others, std::set<int> watched,
                 Random random)
    : galaxy(std::move(galaxy)), others(std::move(others)), watched(std::move(watched)), random(random) {
  // The parameter of the same name has been moved from by now, hence this->.
  for (const Civ* civ : this->others) taken.insert(civ->homeSys);
}

std::vector<int> VsSpawn::choices(int friendsHome) {
  constexpr int NEAREST = 6, FARTHEST = 12;
  if (friendsHome < 0 || friendsHome >= int(galaxy->systems.size())) return {};
  std::vector<int> jumps(galaxy->systems.size(), -1), reached{friendsHome}, near;
  jumps[size_t(friendsHome)] = 0;
  // Breadth first. The list grows while it is walked, so it needs an index: push_back may
  // invalidate iterators. Distances never fall along it, so the first step beyond 12 ends the
  // search.
  for (size_t i = 0; i < reached.size(); ++i) {
    const int next = jumps[size_t(reached[i])] + 1;
    if (next > FARTHEST) break;
    for (const int neighbour : galaxy->neighbours(reached[i]))
      if (jumps[size_t(neighbour)] < 0) jumps[size_t(neighbour)] = next, reached.push_back(neighbour);
  }
  // Systems that weren't reached still hold -1 and drop out here, together with those closer than
  // 6 jumps.
  for (int sys = 0; sys < int(jumps.size()); ++sys)
    if (jumps[size_t(sys)] >= NEAREST && !taken.contains(sys)) near.push_back(sys);
  random.shuffle(near);
  return near;
}

// This includes systems too close to the friend and taken ones; homeIn() sorts out the latter.
std::vector<int> VsSpawn::elsewhere(const std::vector<int>& near) {
  std::vector<int> all;
  for (int sys = 0; sys < int(galaxy->systems.size()); ++sys)
    if (std::ranges::find(near, sys) == near.end()) all.push_back(sys);
  random.shuffle(all);
  return all;
}

// The home must be an element of sys.planets and not a copy, since it is recognised by its
// address.
bool VsSpawn::canExpand(const StarSys& sys, const Galaxy::Planet& home) const {
  const auto usable = [this](int next) {
    const StarSys& s = galaxy->systems[size_t(next)];
    return !s.absorbed && s.hazardKind < 0 && !taken.contains(next) && std::ranges::any_of(s.planets, solid);
  };
  if (std::ranges::none_of(galaxy->neighbours(sys.index), usable)) return false;

  // The best single body counts for each material, not the sum: two worlds with 0.06 of iron each
  // leave 0.06, which fails the 0.1 asked for below.
  Yields best{};
  const auto add = [&best](const Yields& yields) {
    for (size_t m = 0; m < best.size(); ++m) best[m] = std::max(best[m], yields[m]);
  };
  for (const Galaxy::Planet& p : sys.planets) {
    if (solid(p)) add(digs(sys, p.name, p.type, false, &p == &home, p.mass));
    for (const Galaxy::Moon& m : p.moons) add(digs(sys, m.name, m.type, true, false, m.mass));
  }
  return std::ranges::all_of(std::array{Materials::IRON, Materials::SILICATES, Materials::WATER},
                             [&best](int material) { return best[size_t(material)] >= 0.1; });
}

// A home among somebody else's colonies would belong to two peoples.
bool VsSpawn::inhabited(int sys) const {
  return std::ranges::any_of(others,
                             [sys](const Civ* civ) { return civ->hasColonyIn(sys) || civ->rivalIn(sys); });
}

// Its star is about to explode, or to meet another one.
bool VsSpawn::doomed(int sys) const {
  const auto dies = [sys](const auto& nova) { return nova.first == sys && nova.second > 0; };
  const auto meets = [sys](const Civ::Encounter& e) {
    return e.daysLeft > 0 && (e.sys == sys || e.other == sys);
  };
  return std::ranges::any_of(others, [&](const Civ* civ) {
    return std::ranges::any_of(civ->novae, dies) || std::ranges::any_of(civ->collisions, meets);
  });
}

bool VsSpawn::unseen(int sys) const {
  return std::ranges::none_of(
      others, [sys](const Civ* civ) { return civ->seen.contains(sys) || civ->visited.contains(sys); });
}

const Galaxy::Planet* VsSpawn::homeIn(StarSys& sys, Tier tier) {
  constexpr int SEEDS = 128;
  if (taken.contains(sys.index) || watched.contains(sys.index) || inhabited(sys.index) || doomed(sys.index))
    return nullptr;
  const Galaxy::Planet* home = Galaxy::naturalSpawnHome(sys);
  if (!home && tier == SEEDED && unseen(sys.index) && Galaxy::safeCivilizationSpawn(sys) &&
      galaxy->seedHomeInPristineSystem(sys, random.nextLong(), SEEDS))
    home = Galaxy::naturalSpawnHome(sys);
  return home && (tier != ROOMY || canExpand(sys, *home)) ? home : nullptr;
}

std::shared_ptr<Civ> VsSpawn::found(int species, int friendsHome) {
  const std::vector<int> near = choices(friendsHome), far = elsewhere(near);
  // A friend's neighbourhood goes through every tier before the rest is tried, so a cramped home
  // near the friend wins over a roomy one far away.
  for (const std::vector<int>& systems : {near, far}) {
    for (int tier = ROOMY; tier < TIERS; ++tier) {
      for (const int index : systems) {
        StarSys& sys = galaxy->systems[size_t(index)];
        const Galaxy::Planet* home = homeIn(sys, Tier(tier));
        if (home) home = ensureHome(sys, std::string(home->name), species);
        if (home) return Civ::found(galaxy, index, sys.name, home->name, home->type, species);
      }
    }
  }
  return nullptr;
}
