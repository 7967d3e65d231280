/*
 * Checks and unpacks the arguments of a new galaxy, then runs the stages that fill it, some of
 * which are here. All of it happens inside the constructor. GalaxyBuilder holds the galaxy by
 * reference, and its stages hand over through galaxy.systems: kinds come first, then life, worlds,
 * final positions and at last the lanes and wormholes. Version tests decide which stages run, so
 * changing one alters the galaxies that saves of that version rebuild.
 */
#include "world/galaxy/galaxy.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "world/galaxy/galaxy_builder.h"

constexpr std::array<std::string_view, 5> Galaxy::TYPE_NAMES{"Spiral", "Barred spiral", "Elliptical", "Ring",
                                                             "Irregular"};
constexpr std::array<std::string_view, 6> Galaxy::HAZ_NAMES{"None", "10%", "20%", "30%", "40%", "Half"};
constexpr std::array<std::string_view, 4> Galaxy::LANE_NAMES{"Sparse", "Normal", "Dense", "Very dense"};

thread_local Galaxy::Progress* Galaxy::progress = nullptr;

void Galaxy::report(int item, int items, float from, float to) {
  // Reports only at every 16th item, and only if this thread has set a listener. Item 32 of 64
  // between 0.2 and 0.4 reports 0.3; the max avoids a division by zero for an empty stage.
  if (item % 16 == 0 && progress) (*progress)(from + (to - from) * float(item) / float(std::max(items, 1)));
}

double Galaxy::scaleFor(int stars, int version) {
  // 2,000 stars give 1.3 × 2 = 2.6; with 500 or fewer it stays at 1.3.
  return version < 7 ? 1 : 1.3 * std::sqrt(std::max(1.0, stars / 500.0));
}

double Galaxy::distance(const StarSys& a, const StarSys& b) { return lengthOf(a.x - b.x, a.y - b.y); }

namespace {

int checked(int value, int least, int most, const char* complaint) {
  if (value < least || value > most) throw std::invalid_argument(complaint);
  return value;
}

}  // namespace

Galaxy::Galaxy(std::string galaxyName, int64_t galaxySeed, int shape, int stars, int life,
               int lanesAndHazards, int generator)
    : name(std::move(galaxyName)),
      seed(galaxySeed),
      type(checked(shape, 0, 4, "The galaxy's shape is unknown")),
      starCount(checked(stars, 1, 10000, "A galaxy has 1 to 10,000 stars")),
      lifePercent(checked(life, 0, 100, "The share of living worlds is no percentage")),
      lanesAndHazard(lanesAndHazards),
      version(generator) {
  // Density 2 with 20% hazards arrives as 20 × 16 + 2 = 322: shifted it gives 20, masked with 15
  // it gives 2. A negative argument stays negative and is refused. The check applies to every
  // version, though the share counts only from 8 on, and there as 50 at most.
  const int percent = checked(lanesAndHazard >> 4, 0, 100, "The share of hazard stars is no percentage");
  if (version >= 7) scale = scaleFor(starCount, version);
  if (version >= 8) hazardPercent = std::min(percent, 50);
  laneDensity = lanesAndHazard & 15;
  // Scale, hazard share and lane density must be set by now, since the stages read them from the
  // galaxy.
  GalaxyBuilder(*this).build();
}

GalaxyBuilder::GalaxyBuilder(Galaxy& target) : galaxy(target), main(target.seed) {}

void GalaxyBuilder::build() {
  hazards = roundHalfUp(float(galaxy.hazardPercent * galaxy.starCount) / 100);
  ordinary = galaxy.starCount - hazards;
  const bool wide = galaxy.version >= 7;
  // 400 ordinary systems in a wide galaxy lie about 0.908 × 29 = 26.3 apart. Above some 1,230 the
  // lower bound of 15 takes over.
  spacing = std::max(std::sqrt(330.0 / ordinary) * (wide ? 29 : 24), wide ? 15.0 : 12.0);

  drawShape();
  placeSystems();
  // Has to precede spreadLife, which picks its candidates by the kind of star.
  if (galaxy.version >= 2) addBlackHoles();
  spreadLife();
  buildWorlds();
  if (galaxy.version >= 3) assignSpecials();
  if (galaxy.version >= 4) assignNotables();
  if (galaxy.version >= 7) addSites();
  if (hazards > 0) {
    const int strays = galaxy.version >= 9 ? convertStrays() : 0;
    addHazards();
    galaxy.hazardStars += strays;
  }
  // Stages above this line work with unscaled positions, those below with scaled ones, so none can
  // be moved across it freely.
  if (galaxy.scale != 1) applyScale();
  if (galaxy.version >= 13) fitAllMoons();
  buildLanes();
  addWormholes();
  fixHiddenMouths();
  scatterBackdrop();
}

void GalaxyBuilder::addBlackHoles() {
  Random rng(int64_t(uint64_t(galaxy.seed) * 31 + 7));
  // 120 systems round to 0 and are raised to 1; 450 give 1.5, so 2. A smaller galaxy gets one hole
  // or none, by a draw that comes before the shuffle and must stay there.
  const int count = ordinary >= 120 ? std::max(1, roundHalfUp(float(ordinary) / 300)) : rng.nextInt(3) == 0;
  std::vector<Galaxy::StarSys*> candidates;
  for (Galaxy::StarSys& sys : galaxy.systems) {
    const bool single =
        sys.kind == Star::RED_DWARF || sys.kind == Star::ORANGE_DWARF || sys.kind == Star::BLUE_GIANT;
    if (single && lengthOf(sys.x, sys.y) > 280) candidates.push_back(&sys);
  }
  rng.shuffle(candidates);
  if (candidates.size() > size_t(count)) candidates.resize(size_t(count));
  for (Galaxy::StarSys* sys : candidates) {
    sys->kind = Star::BLACK_HOLE;
    drawMass(*sys, rng);
    sys->color = Galaxy::kindColor(*sys);
  }
}

void GalaxyBuilder::spreadLife() {
  std::vector<Galaxy::StarSys*> candidates;
  for (Galaxy::StarSys& sys : galaxy.systems) {
    if (Star::isCalm(sys.kind)) candidates.push_back(&sys);
  }
  main.shuffle(candidates);
  // The share is of ordinary systems, not of all stars: 30% of 250 makes 75. With too few calm
  // stars lifeCount ends up lower, and it holds the number really given life.
  const int wanted = roundHalfUp(float(galaxy.lifePercent * ordinary) / 100);
  galaxy.lifeCount = std::min(int(candidates.size()), wanted);
  for (int i = 0; i < galaxy.lifeCount; ++i) candidates[size_t(i)]->life = true;
}

void GalaxyBuilder::buildWorlds() {
  for (Galaxy::StarSys& sys : galaxy.systems) {
    if (sys.kind == Star::SUPERMASSIVE) {
      buildCore(sys);
    } else {
      buildPlanets(sys, galaxy.version);
    }
  }
}

void GalaxyBuilder::applyScale() {
  for (Galaxy::StarSys& sys : galaxy.systems) {
    sys.homeX = sys.x = float(sys.x * galaxy.scale);
    sys.homeY = sys.y = float(sys.y * galaxy.scale);
  }
}

void GalaxyBuilder::fitAllMoons() {
  for (Galaxy::StarSys& sys : galaxy.systems) Galaxy::fitMoons(sys);
}
