// Asteroid belts, kept as entries of a system's extras.
#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "store/text.h"
#include "world/bodies/body.h"
#include "world/galaxy/galaxy_builder.h"

namespace {

using Interval = Galaxy::Interval;

// Where a belt may begin outside a world: seven Hill radii beyond its orbit, but at least the
// given multiple of it. At orbit 1, a Hill radius of 0.1 gives 1.7, while 0.01 gives 1.07 and is
// raised to a least of 1.3.
double clearance(const Galaxy::Planet& world, double starMass, double least) {
  return world.orbit * std::max(std::fma(7, Body::cbrt(world.mass / (3 * starMass)), 1), least);
}

// In the first wide gap before a giant, or else beyond the last world; at most one, and often none.
std::optional<Interval> drawBelt(const std::vector<Galaxy::Planet*>& worlds, double starMass, Random& rng) {
  // The list must not be empty, since back() is called on it below; addBelt sees to that. With a
  // single world this loop is skipped.
  for (size_t i = 0; i + 1 < worlds.size(); ++i) {
    const Galaxy::Planet &inner = *worlds[i], &outer = *worlds[i + 1];
    if (World::isGiant(inner.type) || !World::isGiant(outer.type) || outer.orbit / inner.orbit < 1.7)
      continue;
    const double from = clearance(inner, starMass, 1.3);
    if (from <= 0) break;
    // A failed draw ends the search, so a system with such a gap never gets the outer belt
    // instead. Orbits 2 and 5 with a light inner world give a belt from 2.6 to 3.6.
    if (rng.nextDouble() >= 0.75) return {};
    return Interval{from, 0.72 * outer.orbit};
  }
  const Galaxy::Planet& last = *worlds.back();
  if (World::isGiant(last.type) || rng.nextDouble() >= 0.35) return {};
  return Interval{clearance(last, starMass, 1.45), 2.1 * last.orbit};
}

// Empty pieces at the end don't count.
std::vector<std::string_view> split(std::string_view text, char separator) {
  // The pieces are views into the text, so they last only as long as it stays unchanged.
  std::vector<std::string_view> pieces;
  while (!text.empty()) {
    const size_t end = std::min(text.find(separator), text.size());
    pieces.push_back(text.substr(0, end));
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  while (!pieces.empty() && pieces.back().empty()) pieces.pop_back();
  return pieces;
}

void appendEntry(std::string& extras, std::string_view entry) {
  if (!extras.empty()) extras += ';';
  extras += entry;
}

// How far a world keeps asteroids away, in its Hill radii.
double reachOf(const Galaxy::Planet& world) {
  if (world.type == World::BIO) return 6;
  return World::isGiant(world.type) || world.moons.empty() ? 3.5 : 6;
}

// The belt entry as the worlds leave it: unchanged, narrower, or empty when too little remains.
std::string refitted(std::string_view entry, const Galaxy::StarSys& sys) {
  const std::vector<std::string_view> fields = split(entry, '/');
  Interval belt;
  // Other kinds of extras, and belts that can't be read, pass through untouched.
  if (fields.size() < 4 || fields[0] != "belt" || !readDouble(fields[1], belt.from) ||
      !readDouble(fields[2], belt.to)) {
    return std::string(entry);
  }
  std::vector<Interval> free{belt};
  for (const Galaxy::Planet& world : sys.planets) {
    // Worlds of companions and those lighter than 0.3 leave the belt alone.
    if (world.host >= 0 || world.mass < 0.3) continue;
    const double half = world.orbit * Body::cbrt(world.mass / (3 * sys.totalMass())) * reachOf(world);
    free = Galaxy::cut(free, world.orbit - half, world.orbit + half);
  }
  // A belt from 2 to 4 and a world clearing 2.5 to 3.1 leave pieces of 0.5 and 0.9; the outer one
  // stays, as 0.9 exceeds 0.15 × 3.1. The test for the end must come first, since nothing may be
  // left to look at.
  const auto widest = std::ranges::max_element(free, {}, [](Interval gap) { return gap.to - gap.from; });
  if (widest == free.end() || widest->to - widest->from < 0.15 * widest->from) return {};
  // Returning the old text keeps an untouched entry the same to the letter. A narrowed one
  // replaces it for good: later refits can shrink a belt further but never widen it, and its count
  // and richness are carried over as they were.
  if (*widest == belt) return std::string(entry);
  std::string text = "belt/" + numberText(widest->from) + '/' + numberText(widest->to);
  for (size_t i = 3; i < fields.size(); ++i) text.append(1, '/').append(fields[i]);
  return text;
}

}  // namespace

void Galaxy::addBelt(StarSys& sys) {
  const std::vector<Planet*> worlds = GalaxyBuilder::worldsByOrbit(sys);
  if (worlds.empty()) return;
  Random rng(int64_t(uint64_t(sys.seed) * 31 + 45847));
  const std::optional<Interval> belt = drawBelt(worlds, sys.totalMass(), rng);
  // A gap that is wide enough by ratio can still be too tight: orbits 1 and 1.7 give 1.3 to 1.224,
  // which is dropped here.
  if (!belt || belt->to < 1.15 * belt->from) return;
  const int count = 30 + rng.nextInt(31);
  // Richness runs from 0.6 to 1.4 in whole percents: a draw of 0.123 gives 0.6984, stored as 0.7.
  const int percent = roundHalfUp(100 * std::fma(0.8, rng.nextDouble(), 0.6));
  appendEntry(sys.extras, "belt/" + numberText(belt->from) + '/' + numberText(belt->to) + '/' +
                              std::to_string(count) + '/' + numberText(percent / 100.0));
}

std::vector<Galaxy::Interval> Galaxy::cut(const std::vector<Interval>& free, double from, double to) {
  std::vector<Interval> left;
  for (const Interval gap : free) {
    if (gap.from >= to || gap.to <= from) {
      left.push_back(gap);
      continue;
    }
    // Both tests can hold, which splits the gap: 2 to 5 cut by 3 to 4 leaves 2 to 3 and 4 to 5.
    // When neither holds, the gap is gone.
    if (gap.from < from) left.push_back({gap.from, from});
    if (gap.to > to) left.push_back({to, gap.to});
  }
  return left;
}

void Galaxy::refitBelts(StarSys& sys) {
  // Built apart and swapped in at the end, because the entries being read are views into
  // sys.extras.
  std::string extras;
  for (const std::string_view entry : split(sys.extras, ';')) {
    const std::string kept = refitted(entry, sys);
    if (!kept.empty()) appendEntry(extras, kept);
  }
  sys.extras = std::move(extras);
}

double Galaxy::beltRich(const StarSys& sys) {
  double sum = 0;
  for (const std::string_view entry : split(sys.extras, ';')) {
    const std::vector<std::string_view> fields = split(entry, '/');
    double value = 0;
    if (fields.size() < 4 || fields[0] != "belt") continue;
    // An entry without a richness is valued by its count: 45 asteroids make 0.75, 120 are capped
    // at 1.5. An unreadable number adds nothing.
    if (fields.size() == 4 && readDouble(fields[3], value)) sum += std::min(value / 60, 1.5);
    if (fields.size() > 4 && readDouble(fields[4], value)) sum += value;
  }
  // The cap is on the system as a whole: belts of 1.5 and 1.2 count as 2, not 2.7.
  return std::min(sum, 2.0);
}
