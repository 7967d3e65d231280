// Where stars stand in each of the five shapes, and what stars they are.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string>
#include <utility>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy_builder.h"
#include "world/steady_math.h"

namespace {

using std::numbers::pi;

constexpr double RADIUS = 1100;   // of every galaxy, before scaling
constexpr double KEEP_OUT = 110;  // around a central black hole

using Odds = std::array<double, 8>;  // of kinds 0 to 7
// A row for each galaxy type, and each row sums to 1.
constexpr std::array<Odds, 5> ODDS{{
    {0.34, 0.22, 0.2, 0.06, 0.12, 0.03, 0.02, 0.01},   // spiral
    {0.34, 0.22, 0.2, 0.06, 0.12, 0.03, 0.02, 0.01},   // barred spiral
    {0.45, 0.28, 0.12, 0.01, 0.08, 0.04, 0.01, 0.01},  // elliptical
    {0.3, 0.2, 0.2, 0.1, 0.12, 0.04, 0.02, 0.02},      // ring
    {0.3, 0.18, 0.18, 0.14, 0.13, 0.03, 0.02, 0.02},   // irregular
}};

struct MassRange {
  double least, span;
};
// Indexed by kind. The mass is least plus a random share of span, so kind 0 runs from 1500 up to
// 3400.
constexpr std::array<MassRange, 9> MASSES{{
    {1500, 1900},
    {4000, 4500},
    {12000, 16000},
    {42000, 16000},
    {5000, 12000},  // the main star of a binary
    {8000, 12000},
    {6000, 9000},
    {65000, 80000},
    {65000, 80000},
}};

double anyAngle(Random& rng) { return 2 * (rng.nextDouble() * pi); }

GalaxyBuilder::Spot polar(double radius, double angle, bool arm) {
  return {radius * Steady::cos(angle), radius * Steady::sin(angle), arm};
}

// Adds up the odds until they pass the draw. In a spiral a draw of 0.6 passes 0.34 and 0.56 and
// stops at 0.76, which is kind 2. The 0 at the end catches a sum that rounding leaves just below
// the draw.
int drawKind(const Odds& odds, Random& rng) {
  const double draw = rng.nextDouble();
  double sum = 0;
  for (size_t kind = 0; kind < odds.size(); ++kind) {
    sum += odds[kind];
    if (sum > draw) return int(kind);
  }
  return 0;
}

double liveFactor(double mass) { return mass >= 40000 ? 1.995 : 1.5; }

// The radii of both stars as starRadius() gives them for ordinary kinds, and 0.6 of that as room.
// Masses of 8000 and 3375 have radii of 30 and 22.5, so the gap is 84.
double binaryGap(double a, double b) {
  return (liveFactor(a) * Body::cbrt(a) + liveFactor(b) * Body::cbrt(b)) * 1.6;
}

}  // namespace

// The floor on the cell size limits the grid to 257 lines each way, however small a cell is asked
// for.
PointGrid::PointGrid(double extent, double size)
    : reach(extent), cell(std::max(size, extent / 128)), lines(int(2 * reach / cell) + 1) {
  heads.assign(size_t(lines) * size_t(lines), -1);
}

// Points of one cell form a chain: heads holds the index of the newest, each point that of the one
// before it, and -1 ends the chain. The old head must be stored before it is overwritten.
void PointGrid::add(int id, float x, float y) {
  int& head = heads[size_t(line(y) * lines + line(x))];
  points.push_back({x, y, id, head});
  head = int(points.size()) - 1;
}

// Draws the values for every shape, whatever the galaxy's type, so the main generator's position
// afterwards depends only on the number of clumps. A draw added or moved here changes everything
// generated later from the same seed.
void GalaxyBuilder::drawShape() {
  galaxy.arms = main.nextInt(3) + 2;
  galaxy.winding = std::fma(0.0035, main.nextDouble(), 0.0042);
  galaxy.barAngle = main.nextDouble() * pi;
  galaxy.barLength = std::fma(120, main.nextDouble(), 260);
  galaxy.ellipseRatio = std::fma(0.4, main.nextDouble(), 0.55);
  galaxy.ellipseAngle = main.nextDouble() * pi;
  const int clumps = main.nextInt(4) + 3;
  for (int i = 0; i < clumps; ++i) {
    const double angle = main.nextDouble() * pi;
    const double radius = main.nextDouble() * 600;
    galaxy.clumpX.push_back(Steady::cos(2 * angle) * radius);
    galaxy.clumpY.push_back(Steady::sin(2 * angle) * radius);
    galaxy.clumpSize.push_back(std::fma(170, main.nextDouble(), 110));
  }
}

// Newer galaxies have crisper arms.
double GalaxyBuilder::armSpread(Random& rng) const {
  double spread = rng.nextGaussian();
  while (galaxy.version >= 9 && std::abs(spread) > 2) spread = rng.nextGaussian();
  return spread;
}

GalaxyBuilder::Spot GalaxyBuilder::spiralSpot(Random& rng, bool backdrop) const {
  if (rng.nextFloat() < (backdrop ? 0.25f : 0.14f)) {
    const double bulge = std::abs(rng.nextGaussian());
    const double radius = backdrop ? bulge * 200 : std::fma(bulge, 170, 30);
    return polar(radius, anyAngle(rng), false);
  }
  const int arm = rng.nextInt(galaxy.arms);
  // An exponent below 1 shifts stars outward. A draw of 0.25 becomes about 0.37 with 0.72, which
  // puts the star at a radius of about 456 instead of 358.
  const double along = Steady::pow(rng.nextDouble(), galaxy.version >= 7 ? 0.72 : 0.85);
  const double radius = std::fma(830, along, 150);
  const double width = galaxy.version >= 9 ? (backdrop ? 0.12 : 0.145) : (backdrop ? 0.16 : 0.2);
  // The arms start evenly spaced around the circle and turn with the radius: a winding of 0.005
  // turns them by 2.5 radians at a radius of 500. The random part scatters stars to both sides of
  // the arm.
  const double angle = std::fma(width, armSpread(rng), radius * galaxy.winding) + arm * pi * 2 / galaxy.arms;
  return polar(radius, angle, true);
}

GalaxyBuilder::Spot GalaxyBuilder::barredSpot(Random& rng) const {
  // Three in ten stars form the bar: scattered along and across it, then turned by its angle.
  if (rng.nextDouble() < 0.3) {
    const double along = rng.nextGaussian() * galaxy.barLength * 0.5;
    const double across = rng.nextGaussian() * 45;
    const double cosine = Steady::cos(galaxy.barAngle), sine = Steady::sin(galaxy.barAngle);
    return {std::fma(cosine, along, -(sine * across)), std::fma(across, cosine, along * sine), false};
  }
  // Two arms here, whatever galaxy.arms says, one for each end of the bar.
  const int arm = rng.nextInt(2);
  const double start = galaxy.barLength * 0.9;
  const double along = Steady::pow(rng.nextDouble(), 0.9);
  const double radius = std::fma(along, 950 - start, start);
  const double base = std::fma(arm, pi, galaxy.barAngle);
  // At the start radius the winding part is zero, so an arm begins in line with the bar and bends
  // away from there.
  const double middle = std::fma((radius - start) * galaxy.winding, 1.1, base);
  return polar(radius, std::fma(armSpread(rng), galaxy.version >= 9 ? 0.125 : 0.17, middle), true);
}

GalaxyBuilder::Spot GalaxyBuilder::ellipticalSpot(Random& rng) const {
  const double far = std::abs(rng.nextGaussian());
  const double near = std::abs(rng.nextGaussian());
  const double radius = std::min(std::fma(far, 330, near * 120), 1050.0);
  const double angle = anyAngle(rng);
  const double along = radius * Steady::cos(angle);
  // Flattened along one axis first and turned afterwards; the other way round, the ellipse would
  // not follow ellipseAngle.
  const double across = galaxy.ellipseRatio * (radius * Steady::sin(angle));
  const double cosine = Steady::cos(galaxy.ellipseAngle), sine = Steady::sin(galaxy.ellipseAngle);
  return {std::fma(cosine, along, -(sine * across)), std::fma(sine, along, cosine * across), false};
}

GalaxyBuilder::Spot GalaxyBuilder::ringSpot(Random& rng) const {
  if (rng.nextDouble() < 0.12) {
    const double radius = std::abs(rng.nextGaussian()) * 110;
    return polar(radius, anyAngle(rng), false);
  }
  const double radius = std::fma(95, rng.nextGaussian(), 680);
  const double angle = anyAngle(rng);
  return {radius * Steady::cos(angle), radius * 0.92 * Steady::sin(angle), true};
}

GalaxyBuilder::Spot GalaxyBuilder::irregularSpot(Random& rng) const {
  const size_t clump = size_t(rng.nextInt(int(galaxy.clumpX.size())));
  // Drawn before the choice below, and so also spent on the stars that stand outside the clumps.
  const double right = rng.nextGaussian();
  const double down = rng.nextGaussian();
  if (rng.nextDouble() < 0.2) {
    const double x = rng.nextGaussian() * 450;
    const double y = rng.nextGaussian() * 380;
    return {x, y, true};
  }
  const double size = galaxy.clumpSize[clump];
  return {right * size + galaxy.clumpX[clump], std::fma(size * down, 0.8, galaxy.clumpY[clump]), true};
}

GalaxyBuilder::Spot GalaxyBuilder::position(Random& rng, bool backdrop) const {
  Spot spot = galaxy.type == 1   ? barredSpot(rng)
              : galaxy.type == 2 ? ellipticalSpot(rng)
              : galaxy.type == 3 ? ringSpot(rng)
              : galaxy.type == 4 ? irregularSpot(rng)
                                 : spiralSpot(rng, backdrop);
  const double distance = lengthOf(spot.x, spot.y);
  // Strays are pulled back to the rim in their own direction: (1200, 900) is 1500 out and becomes
  // (880, 660).
  if (distance > RADIUS) {
    spot.x *= RADIUS / distance;
    spot.y *= RADIUS / distance;
  }
  return spot;
}

// Forty tries to keep apart from the others; the last one stands.
void GalaxyBuilder::placeApart(Galaxy::StarSys& sys, const PointGrid& placed, bool centralHole) {
  for (int attempt = 0; attempt < 40; ++attempt) {
    const Spot spot = position(main, false);
    sys.x = float(spot.x);
    sys.y = float(spot.y);
    // A spot in the hole's zone uses up a try. If the last try ends there, the code after the loop
    // moves the star out.
    if (centralHole && lengthOf(sys.x, sys.y) < KEEP_OUT) continue;
    const bool crowded = placed.visit(sys.x, sys.y, spacing * 1.01, [&](const PointGrid::Point& other) {
      return lengthOf(other.x - sys.x, other.y - sys.y) < spacing;
    });
    if (!crowded) break;
  }
  const double distance = lengthOf(sys.x, sys.y);
  if (centralHole && distance < KEEP_OUT) {
    // Keeps the star's direction and puts it 110 to 154 from the centre. Right at the centre there
    // is no usable direction, so one is drawn.
    const double angle = distance < 1 ? anyAngle(main) : Steady::atan2(double(sys.y), double(sys.x));
    const double radius = std::fma(0.4, main.nextDouble(), 1) * KEEP_OUT;
    sys.x = float(Steady::cos(angle) * radius);
    sys.y = float(Steady::sin(angle) * radius);
  }
}

void GalaxyBuilder::placeSystems() {
  Odds odds = ODDS[size_t(galaxy.type)];
  if (galaxy.version >= 2) {  // black holes are placed on their own
    // The share goes to kind 0, so that the row still sums to 1.
    odds[0] += odds[7];
    odds[7] = 0;
  }
  const bool centralHole = galaxy.version >= 2 && galaxy.type != 4;
  PointGrid placed(RADIUS, 1.02 * spacing);
  Names names;
  for (int i = 0; i < ordinary; ++i) {
    Galaxy::report(i, ordinary, 0, 0.7f);
    Galaxy::StarSys& sys = galaxy.systems.emplace_back();
    sys.seed = main.nextLong();
    sys.index = i;
    sys.galaxy = &galaxy;
    const bool central = centralHole && i == 0;
    if (!central) placeApart(sys, placed, centralHole);
    sys.homeX = sys.x;
    sys.homeY = sys.y;
    // Drawn for the central hole too, though replaced at once; skipping it would shift the draws
    // that follow.
    sys.kind = drawKind(odds, main);
    if (central) {
      sys.kind = Star::SUPERMASSIVE;
      sys.mass = std::fma(500000, main.nextDouble(), 800000);
    } else {
      drawMass(sys, main);
    }
    sys.color = Galaxy::kindColor(sys);
    // Redraws until the name is new. The central hole is entered without its " A*", so no other
    // star gets its bare name.
    do sys.name = starName(main);
    while (!names.insert(sys.name).second);
    if (central) sys.name += " A*";
    // Only after the star has its place, or it would crowd itself out.
    placed.add(i, sys.x, sys.y);
  }
}

void GalaxyBuilder::drawMass(Galaxy::StarSys& sys, Random& rng) {
  const MassRange range = MASSES[size_t(sys.kind)];
  sys.mass = std::fma(range.span, rng.nextDouble(), range.least);
  if (sys.kind != Star::BINARY) return;
  // The partner has 0.35 to 0.95 of the main star's mass: for 8000 and a draw of 0.5 that is 5200.
  // The separation wanted is 45 to 95, but heavy pairs get the larger gap that their radii need.
  sys.partnerMass = sys.mass * std::fma(0.6, rng.nextDouble(), 0.35);
  const double wanted = std::fma(50, rng.nextDouble(), 45);
  sys.separation = std::max(wanted, binaryGap(sys.mass, sys.partnerMass));
}

// The stars that circle a central black hole.
void GalaxyBuilder::buildCore(Galaxy::StarSys& sys) {
  // A generator of its own, seeded by the system, gives the same stars on each call and leaves the
  // main one alone.
  Random rng(sys.seed);
  const int count = rng.nextInt(3) + 3;
  double orbit = std::fma(60, rng.nextDouble(), 300);
  const std::string stem = sys.name.substr(0, sys.name.find(" A*"));
  // Ends at three to five stars or at an orbit of 1700. From 300 with gaps of 1.6 the orbits are
  // 300, 480, 768 and 1229, and the next, 1966, is too far. Even the widest start and gaps leave
  // room for three.
  for (int i = 1; orbit < 1700; ++i) {
    Galaxy::Planet star;
    star.orbit = orbit;
    const double kind = rng.nextDouble();
    const double size = rng.nextDouble();
    star.mass = kind < 0.45  ? std::fma(2500, size, 1500)
                : kind < 0.8 ? std::fma(4500, size, 4000)
                             : std::fma(5000, size, 9000);
    star.color = Body::starColor(star.mass);
    star.name = stem + " S" + std::to_string(i);
    sys.companions.push_back(std::move(star));
    const double gap = std::fma(0.3, rng.nextDouble(), 1.6);
    if (i >= count) break;
    orbit *= gap;
  }
}

void GalaxyBuilder::scatterBackdrop() {
  // A galaxy of 200 stars gets 3000 points; from 600 stars on the cap of 4200 holds.
  const int count = std::min(3 * galaxy.starCount + 2400, 4200);
  galaxy.backdrop.reserve(size_t(count));
  for (int i = 0; i < count; ++i) {
    const Spot spot = position(main, true);
    const float tint = main.nextFloat();
    const float first = main.nextFloat();
    const float second = main.nextFloat();
    const Argb rgb = galaxy.type == 2 ? (tint < 0.6f ? 0xFFE4C0 : 0xFFD0A0)
                     : !spot.arm      ? (tint < 0.5f ? 0xFFE0B0 : 0xFFF0D8)
                     : tint < 0.08f   ? 0xFF7AB8
                     : tint < 0.5f    ? 0xA8C8FF
                                      : 0xE8EEFF;
    // Sizes run from 0.4 to 2. The product of two draws makes small ones more common, with a mean
    // of 0.8.
    galaxy.backdrop.push_back({float(spot.x * galaxy.scale), float(galaxy.scale * spot.y),
                               std::fma(1.6f, first * second, 0.4f), rgb});
  }
}

// The cube root makes the radius grow slowly: eight times the mass only doubles it, as long as the
// factor stays the same.
double Galaxy::starRadius(int kind, double mass) {
  const double factor = kind == Star::WHITE_DWARF ? 0.09
                        : kind == Star::PULSAR    ? 0.035
                        : Star::isHole(kind)      ? 0.12
                                                  : liveFactor(mass);
  return factor * Body::cbrt(mass);
}

double Galaxy::genStarRadius(int kind, double mass) {
  // Kinds from WHITE_DWARF on have the same radius as in starRadius(); the ones before it get a
  // smaller factor, 1.2 or 0.9 instead of 1.995 or 1.5.
  return kind >= Star::WHITE_DWARF ? starRadius(kind, mass) : (mass >= 40000 ? 1.2 : 0.9) * Body::cbrt(mass);
}

Argb Galaxy::kindColor(const StarSys& sys) {
  switch (sys.kind) {
    case Star::WHITE_DWARF: return 0xFFE8F0FF;
    case Star::PULSAR: return 0xFFA0E8FF;
    case Star::BLACK_HOLE: return 0xFFB070FF;
    case Star::SUPERMASSIVE: return 0xFFFFA850;
    default: return Body::starColor(sys.mass);
  }
}

std::string Galaxy::kindLabel(const StarSys& sys) {
  if (sys.special >= 0 || Star::isHole(sys.kind) || sys.companions.empty())
    return std::string(Star::KIND_NAMES[size_t(sys.kind)]);
  // A binary counts as two before its companions, so with one companion it becomes "Trinary
  // stars", while a single star with one is "Binary stars". Four or more are given as a number.
  const size_t stars = sys.companions.size() + (sys.kind == Star::BINARY ? 2 : 1);
  return stars == 2 ? "Binary stars" : stars == 3 ? "Trinary stars" : std::to_string(stars) + " stars";
}
