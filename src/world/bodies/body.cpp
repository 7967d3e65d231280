/*
 * Decides what a body is from its mass, type and star state, and derives its radius, colour, name
 * and seed from that. updateRadius is the centre: it ignites planets, collapses stars and leaves
 * one pending event with its text, while accreted and setType change the type first and then go
 * through it. The static rules below use no body's state, so equal input gives equal colours,
 * seeds and radii. Tables are searched from the top, which makes the order of their rows part of
 * the rules.
 */
#include "world/bodies/body.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "store/text.h"
#include "world/bodies/black_hole.h"
#include "world/random.h"
#include "world/steady_math.h"

namespace {

constexpr uint64_t GOLDEN = 0x9E3779B97F4A7C15, NAME_MIX = 0xBF58476D1CE4E5B9;

uint64_t nameHash(std::string_view name) { return uint64_t(int64_t(utf16Hash(name))); }

struct ColorStop {
  double logMass;
  Argb rgb;
};
// Masses are base-10 logarithms and must ascend, because starColor takes the first stop at or
// above its value and blends from the one before.
constexpr std::array<ColorStop, 8> STAR_COLORS{{{2.7, 0xB04A3C},
                                                {3.15, 0xFF5A3A},
                                                {3.5, 0xFF7840},
                                                {3.75, 0xFFA04A},
                                                {4.0, 0xFFCC6A},
                                                {4.3, 0xFFF0C8},
                                                {4.5, 0xF2F4FF},
                                                {4.7, 0x9CBCFF}}};

struct StarClass {
  double below;  // mass
  std::string_view name;
};
// Limits are exclusive and ascending: a mass of exactly 9000 is already a yellow star.
constexpr std::array<StarClass, 6> STAR_CLASSES{{{1400, "Brown dwarf"},
                                                 {3500, "Red dwarf"},
                                                 {9000, "Orange dwarf"},
                                                 {25000, "Yellow star"},
                                                 {40000, "White star"},
                                                 {INFINITY, "Blue giant"}}};

// A planet's hue, saturation and value: base + span × draw, fused. Of a type's rows the first with the first
// draw below its limit holds.
enum Draw { U1, U2, U3, TENTH_OF_U3 };  // the last is rounded before it is added
struct Term {
  float base, span = 0;
  Draw draw = U1;
};
struct PlanetColor {
  int type;
  float below;
  Term hue, saturation, value;
};
// ALL lies above any draw from 0 to 1, so a row with it catches whatever the rows before it left
// over.
constexpr float ALL = 2, THREE_QUARTERS = 0.75f + 0x1p-24f;  // 0.75 itself is still below
// Within a type the limits must ascend and end with ALL; a row placed after ALL would never be
// reached.
constexpr PlanetColor PLANET_COLORS[] = {
    {0, 0.4f, {25, 20, U2}, {0.04f, 0.1f, U2}, {0.52f, 0.22f, U3}},
    {0, 0.7f, {10, 14, U2}, {0.32f, 0.12f, U3}, {0.46f, 0.14f, U3}},
    {0, 0.88f, {20, 25, U2}, {0.08f, 0.1f, U2}, {0.3f, 0.12f, U3}},
    {0, ALL, {38, 12, U2}, {0.12f, 1, TENTH_OF_U3}, {0.74f, 1, TENTH_OF_U3}},
    {1, 0.2f, {6, 10, U2}, {0.55f, 0.15f, U3}, {0.7f, 0.12f, U3}},
    {1, THREE_QUARTERS, {15, 25, U1}, {0.45f, 0.2f, U2}, {0.75f, 0.15f, U3}},
    {1, ALL, {36, 10, U2}, {0.3f, 0.14f, U3}, {0.84f, 0.1f, U3}},
    {2, ALL, {198, 25, U1}, {0.65f, 0.15f, U2}, {0.5f, 0.2f, U3}},
    {3, ALL, {205, 15, U1}, {0.7f}, {0.55f, 0.15f, U3}},
    {4, 0.6f, {185, 25, U2}, {0.06f, 0.15f, U2}, {0.88f, 0.1f, U3}},
    {4, 0.85f, {14, 22, U2}, {0.14f, 0.12f, U3}, {0.84f, 0.1f, U3}},
    {4, ALL, {195, 15, U2}, {0.18f, 0.1f, U3}, {0.7f, 0.12f, U3}},
    {5, ALL, {10, 30, U1}, {0.6f}, {0.6f}},
    {6, 0.45f, {50, 16, U2}, {0.5f, 0.2f, U2}, {0.8f, 0.1f, U3}},
    {6, 0.75f, {74, 20, U2}, {0.5f, 0.15f, U3}, {0.68f, 0.12f, U3}},
    {6, ALL, {56, 12, U2}, {0.45f, 0.15f, U3}, {0.5f, 0.12f, U3}},
    {7, 0.7f, {18, 28, U2}, {0.35f, 0.25f, U3}, {0.8f, 0.15f, U1}},
    {7, ALL, {0, 360, U2}, {0.35f, 0.2f, U3}, {0.82f}},
    {8, 0.5f, {172, 22, U2}, {0.3f, 0.2f, U2}, {0.78f, 0.12f, U3}},
    {8, ALL, {208, 20, U2}, {0.5f, 0.2f, U3}, {0.6f, 0.16f, U3}},
    {10, ALL, {95, 80, U1}, {0.6f, 0.2f, U2}, {0.55f, 0.2f, U3}},
};
// Stands in for a type without a row, such as 9. Its spans are zero, so the draws do not change
// it.
constexpr PlanetColor GREY_BLUE{9, ALL, {205}, {0.1f}, {0.85f}};

}  // namespace

const std::array<std::string_view, 11> Body::P_NAMES{
    "Rocky world", "Desert world", "Ocean world", "Terran world", "Ice world", "Lava world",
    "Toxic world", "Gas giant",    "Ice giant",   "Comet",        "Bio world"};

Body::Body(std::string name, Argb color, bool isStar, double x, double y, double vx, double vy, double mass,
           int64_t seed)
    : name(std::move(name)),
      x(x),
      y(y),
      vx(vx),
      vy(vy),
      mass(mass),
      seed(worldSeed(seed, this->name)),
      spin(spinOf(this->seed)),
      color(color),
      isStar(isStar) {
  updateRadius();
  // A body created heavy enough to ignite or collapse has just raised an event; being created that
  // way is no news.
  clearEvent();
}

// Runs from light to heavy, and a body can pass several stages in one call: a planet raised
// straight to a mass of 60000 ignites, then collapses, and the later event replaces the first.
double Body::updateRadius() {
  const auto tell = [this](Event what, std::string text) { event = what, eventText = std::move(text); };
  massRoot = cbrt(mass);
  if (!isStar && mass >= 4000) {
    isStar = true;
    starState = NORMAL;
    small = moon = false;
    tell(Event::IGNITED, name + " ignited into a star!");
  }
  // Moons get a factor of at least 1.1 so that they stay visible; physR gives the radius without
  // that floor.
  if (!isStar) return radius = (moon && !small ? std::max(density, 1.1) : typeK(type, density)) * massRoot;

  // Remembered before the flag is overwritten, so that the collapse is told once and not on each
  // later call.
  const bool wasHole = blackHole;
  blackHole = mass >= 60000 || starState == COLLAPSING;
  if (blackHole) {
    if (!wasHole) tell(Event::COLLAPSED, name + " collapsed into a black hole!");
    starState = COLLAPSING;  // a lighter one never shines again
    color = 0xFFFFA040;
    return radius = 0.12 * massRoot;
  }
  // Must come before the two remnant branches: the new state is then picked up below, and colour
  // and radius already fit the neutron star.
  if (mass >= 28000 && starState == WHITE_DWARF) {
    starState = NEUTRON_STAR;
    tell(Event::SUPERNOVA, "SUPERNOVA: " + name + " collapsed into a neutron star!");
  }
  if (starState == WHITE_DWARF) {
    color = 0xFFE8F0FF;
    return radius = 0.09 * massRoot;
  }
  if (starState == NEUTRON_STAR) {
    color = magnetar ? 0xFFC69CFF : 0xFFA0E8FF;
    return radius = 0.035 * massRoot;
  }
  color = starColor(mass);
  // The factor jumps at 40000, where the class becomes blue giant: the radius goes from about 51.3
  // to 68.2.
  return radius = (mass >= 40000 ? 1.995 : 1.5) * massRoot;
}

Body& Body::setType(int newType) {
  type = newType;
  look.reset();
  updateRadius();
  // Comes after updateRadius, which may raise an event. One that was already pending is dropped as
  // well.
  clearEvent();
  return *this;
}

// From a mass of 20 a rocky world becomes an ice giant, from 40 a gas giant. The result no longer
// counts as rocky, so an ice giant that grows past 40 later keeps its type.
void Body::accreted() {
  const bool rocky = type <= World::TOXIC || type == World::BIO;
  if (isStar || !rocky || mass < 20) return;
  type = mass >= 40 ? World::GAS_GIANT : World::ICE_GIANT;
  small = moon = false;
  look.reset();
  // There is room for one event, so an untold one is kept and the growth goes unannounced.
  if (event == Event::NONE) {
    event = Event::GREW;
    eventText = name + " grew into " + (type == World::GAS_GIANT ? "a gas giant!" : "an ice giant!");
  }
  // Comes last because the new type changes the radius factor, and because ignition at 4000 should
  // replace the news of growth.
  updateRadius();
}

// A moon of mass 1 and density 0.5 is drawn with radius 1.1 but gives 0.5 here.
double Body::physR() const { return moon && !small && !isStar ? typeK(type, density) * massRoot : radius; }

// Goes from the special to the general: black holes keep isStar set, so they must be caught before
// the stars, and a hybrid before a plain magnetar.
std::string Body::typeName() const {
  if (visitorKind == 1) return mass >= 0.2 ? "Great comet · a visitor" : "Comet · a visitor";
  if (visitorKind == 2) return "Interstellar object";
  if (blackHole) return isSupermassive(*this) ? "Supermassive black hole" : "Black hole";
  if (isStar && starState == WHITE_DWARF) return "White dwarf";
  if (isStar && starState == NEUTRON_STAR) {
    return hybrid ? "Pulsar-magnetar hybrid" : magnetar ? "Magnetar" : "Neutron star (pulsar)";
  }
  if (isStar) {
    const auto* row = STAR_CLASSES.begin();
    while (mass >= row->below && row != STAR_CLASSES.end() - 1) ++row;
    return std::string(row->name);
  }
  if (small) return type == World::COMET ? "Comet" : "Debris";
  // The type indexes the table unchecked and must lie between 0 and 10.
  return (moon ? "Moon · " : "") + std::string(P_NAMES[size_t(type)]) + (ringed ? " (ringed)" : "");
}

// A ring buffer: head is the next slot to write and, once 180 points are in, also the oldest.
// After 181 points head is 1 and count stays 180.
void Body::recordTrail() {
  if (!trail) trail = std::make_unique<Trail>();
  Trail& t = *trail;
  t.xy[size_t(2 * t.head)] = float(x);
  t.xy[size_t(2 * t.head + 1)] = float(y);
  t.head = (t.head + 1) % Trail::POINTS;
  t.count = std::min(t.count + 1, Trail::POINTS);
}

double Body::radiusOf(int type, double mass, double density) { return typeK(type, density) * cbrt(mass); }

double Body::typeK(int type, double density) {
  return type == World::GAS_GIANT   ? std::max(density, 1.5)
         : type == World::ICE_GIANT ? std::max(density, 1.2)
                                    : density;
}

double Body::cbrt(double value) {
  // A negative base with a fractional exponent would give NaN, so the root is taken of the
  // absolute value and the sign put back.
  return std::copysign(Steady::pow(std::fabs(value), 0.3333333333333333), value);
}

// A mass of 7499 has a logarithm of about 3.875, midway between the stops 3.75 and 4.0, so green
// becomes 182, between 160 and 204. Masses below 1 are raised to 1 to keep the logarithm finite.
Argb Body::starColor(double mass) {
  const double log = std::log10(std::max(mass, 1.0));
  // Handling the lower end first guarantees that the stop found next has one before it.
  if (log <= STAR_COLORS.front().logMass) return Color::withAlpha(STAR_COLORS.front().rgb, 0xFF);
  const auto* to = std::find_if(STAR_COLORS.begin(), STAR_COLORS.end(),
                                [log](const ColorStop& stop) { return log <= stop.logMass; });
  if (to == STAR_COLORS.end()) return Color::withAlpha(STAR_COLORS.back().rgb, 0xFF);
  const auto* from = to - 1;
  const double t = (log - from->logMass) / (to->logMass - from->logMass);
  const auto mix = [t](int a, int b) { return int(std::fma(a, 1 - t, t * b)); };
  return Color::argb(0xFF, mix(Color::red(from->rgb), Color::red(to->rgb)),
                     mix(Color::green(from->rgb), Color::green(to->rgb)),
                     mix(Color::blue(from->rgb), Color::blue(to->rgb)));
}

// Takes its draws before looking at the type, so the generator moves on equally for each type.
// With type 0 and a first draw of 0.5 the row below 0.7 holds, and a second draw of 0.5 gives hue
// 10 + 14 × 0.5 = 17.
Argb Body::planetColor(int type, Random& rng) {
  const float u1 = rng.nextFloat();
  const float u2 = rng.nextFloat();
  const float u3 = rng.nextFloat();
  const float draws[] = {u1, u2, u3, 0.1f * u3};
  const auto* row = std::find_if(std::begin(PLANET_COLORS), std::end(PLANET_COLORS),
                                 [&](const PlanetColor& c) { return c.type == type && u1 < c.below; });
  const PlanetColor& color = row == std::end(PLANET_COLORS) ? GREY_BLUE : *row;
  const auto value = [&draws](const Term& t) { return std::fma(t.span, draws[t.draw], t.base); };
  return hsv(value(color.hue), value(color.saturation), value(color.value));
}

Argb Body::hsv(float hue, float saturation, float value) {
  return Color::HSVToColor({hue, saturation, value});
}

int64_t Body::worldSeed(int64_t systemSeed, std::string_view name) {
  // Both factors are odd, so multiplying modulo 2^64 loses nothing: under one name, different
  // system seeds give different results.
  return int64_t(uint64_t(systemSeed) * GOLDEN ^ nameHash(name) * NAME_MIX);
}

float Body::spinOf(int64_t seed) {
  // Unsigned, so that a negative seed cannot give a negative remainder. The result runs from 0.002
  // to just under 0.008.
  return std::fma(float((uint64_t(seed) >> 8) % 1000) / 1000.0f, 0.006f, 0.002f);
}
