/*
 * Finds the borders of territories and wild regions on a square grid. Each holder or region gets a
 * field of strengths from its stars, a contest tells who is strongest at each node, and trace cuts
 * the field down by the galaxy's mask and by its opponents before the contour is drawn.
 * Territories must come first, because the regions are then cut out around them. Outliner keeps
 * its working data to itself but refers to the sources, which must outlive the run.
 */
#include "civ/view/map/territories_outline.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <functional>
#include <span>
#include <utility>

#include "civ/view/map/contour.h"
#include "world/catalogue/hazard.h"

namespace {

using Star = TerritorySources::Star;

// 240 cells have 241 nodes to a side, so each field holds 58,081 values.
constexpr int CELLS = 240, SIDE = CELLS + 1;
// Marks a node that no star reaches. Tests compare with -1e8 instead of looking for this exact
// value.
constexpr float NOTHING = -1e9f;

// A value on each node of a square that covers the galaxy.
struct Field {
  Field(double half, float start) : half(half), values(size_t(SIDE) * SIDE, start) {}

  double half;
  std::vector<float> values;
  double cell() const { return 2 * half / CELLS; }
  // Rows follow y and columns x, counted from the corner at -half. With half 120 a cell is 1 wide,
  // so x = -30 falls on column 90. Stars outside the square go to its rim.
  size_t nodeAt(const Star& star) const {
    const auto place = [this](double at) {
      return std::clamp(int(std::lround((half + at) / cell())), 0, CELLS);
    };
    return size_t(place(star.y) * SIDE + place(star.x));
  }

  // Passes each node of the box that reaches so far around a star, with its distance.
  template <class Visit>
  void around(const Star& star, double reach, Visit visit) {
    // The box is clipped to the grid, so the indices stay valid. Its corners lie farther away than
    // the reach; a visitor that needs a circle must test the distance, as Influence::add does.
    const auto first = [&](double at) { return std::max(0, int(std::floor((half + at - reach) / cell()))); };
    const auto last = [&](double at) {
      return std::min(CELLS, int(std::ceil((half + at + reach) / cell())));
    };
    for (int row = first(star.y); row <= last(star.y); ++row) {
      for (int column = first(star.x); column <= last(star.x); ++column) {
        const double d = std::hypot(column * cell() - half - star.x, row * cell() - half - star.y);
        visit(values[size_t(row * SIDE + column)], d);
      }
    }
  }

  // The mean of all nodes up to so many away, along one axis and then the other.
  void blur(int radius, float least) {
    // Without this floor a single NOTHING would drag the mean of its neighbours far below any real
    // strength.
    for (float& v : values) v = std::max(v, least);
    for (int stride : {1, SIDE}) {
      // The means must read a copy, or nodes already averaged would flow into the next ones.
      const std::vector<float> from = values;
      for (int i = 0; i < int(values.size()); ++i) {
        const int place = stride == 1 ? i % SIDE : i / SIDE;
        // Clips the window at the rim, so that it can't run into the neighbouring row. At place 0
        // with radius 2 it spans 0 to 2, and the sum is divided by 3.
        const int low = std::max(-radius, -place), high = std::min(radius, CELLS - place);
        float sum = 0;
        for (int k = low; k <= high; ++k) sum += from[size_t(i + k * stride)];
        values[size_t(i)] = sum / float(high - low + 1);
      }
    }
  }
};

// A minimum that rounds the corner where both are equal.
float smoothMin(float a, float b, float width) {
  if (a < -1e8f || b < -1e8f) return std::min(a, b);
  return (a + b - std::sqrt((a - b) * (a - b) + width * width)) / 2;
}

// A soft maximum of (bonus - distance) over the stars of one holder.
class Influence {
 public:
  Influence(double half, double scale) : soft(13 * scale), sum(half, 0) {}

  void add(const Star& star, double bonus) {
    // At this distance a star adds exp(-3), about 0.05, and beyond it the rest is cut off.
    const double reach = 3 * soft + bonus;
    sum.around(star, reach, [&](float& node, double d) {
      if (d <= reach) node += float(std::exp((bonus - d) / soft));
    });
  }
  // A lone star gives bonus - distance again, so its strength is 0 at a distance equal to its
  // bonus. Two equally strong stars gain soft * ln 2, about 9 times the scale, which lets close
  // neighbours grow together. A sum of 0 has no logarithm and becomes NOTHING. The grid is moved
  // out, so this ends the object's use.
  Field field() && {
    for (float& v : sum.values) v = v > 0 ? float(soft * std::log(v)) : NOTHING;
    return std::move(sum);
  }

 private:
  double soft;
  Field sum;
};

// Above 0 where the galaxy has stars, and no magnetar close by.
Field galaxyMask(const TerritorySources& s, double half) {
  // Around a star the mask falls from reach to 0 at that distance, and far from all stars it stays
  // at -reach.
  const double reach = std::max(50 * s.scale, 1.5 * s.laneLength);
  Field mask(half, float(-reach)), danger(half, 0);
  const double soft = 14 * s.scale, deadly = 47 * s.scale;
  for (const Star& star : s.stars) {
    if (star.absorbed) continue;
    mask.around(star, reach, [&](float& node, double d) { node = std::max(node, float(reach - d)); });
    if (star.hazard != Hazard::MAGNETAR) continue;
    danger.around(star, 135 * s.scale,
                  [&](float& node, double d) { node += float(std::exp((deadly - d) / soft)); });
  }
  // The blur comes before the magnetars are cut out, so it doesn't fill their holes.
  for (int pass = 0; pass < 4; ++pass) mask.blur(2, float(-reach));
  for (size_t i = 0; i < mask.values.size(); ++i) {
    // For a lone magnetar the negative logarithm gives back d - deadly, which is below 0 within 47
    // times the scale. The test also keeps 0 away from the logarithm.
    if (danger.values[i] <= 1e-6f) continue;
    mask.values[i] =
        smoothMin(mask.values[i], float(-soft * std::log(danger.values[i])), float(18 * s.scale));
  }
  return mask;
}

// Who is strongest at each node, and by how much.
class Contest {
 public:
  explicit Contest(std::span<const Field> fields)
      : best(size_t(SIDE) * SIDE, NOTHING), second(best), winner(best.size(), -1) {
    for (size_t f = 0; f < fields.size(); ++f) {
      for (size_t i = 0; i < best.size(); ++i) {
        const float v = fields[f].values[i];
        // Strengths of 5, 9 and 7 leave best 9, second 7 and winner 1. On a tie the earlier field
        // stays the winner, and second equals best.
        if (v > best[i]) {
          second[i] = std::exchange(best[i], v);
          winner[i] = int(f);
        } else {
          second[i] = std::max(second[i], v);
        }
      }
    }
  }

  // Must stay declared before second and winner, which are initialised from it.
  std::vector<float> best;
  // The strongest opponent: in the example above 7 for field 1, but 9 for the other two. NOTHING
  // means that there is none.
  float against(int field, size_t node) const { return winner[node] == field ? second[node] : best[node]; }

 private:
  std::vector<float> second;
  std::vector<int> winner;
};

class Outliner {
 public:
  explicit Outliner(const TerritorySources& sources)
      : s(sources), half(1.08 * s.extent), mask(galaxyMask(s, half)) {
    out.half = half;
  }

  TerritoryOutlines run() && {
    std::vector<Field> fields;
    for (const auto& holder : s.holders) {
      Influence influence(half, s.scale);
      for (const auto& [sys, weight] : holder.systems)
        influence.add(s.stars[size_t(sys)], 0.65 * s.scale * weight);
      fields.push_back(std::move(influence).field());
    }
    // Fields, contest and territories share the order of s.holders, by which colours are matched.
    // Without holders, best stays at NOTHING everywhere and cuts nothing off the regions.
    const Contest contest(fields);
    for (size_t i = 0; i < fields.size(); ++i) {
      out.territories.push_back(trace(fields[i], int(i), contest, nullptr));
      out.territories.back().color = s.holders[i].color;
      out.territories.back().outdated = s.holders[i].outdated;
    }
    if (s.wilds && !s.wilds->regions.empty()) addRegions(contest.best);
    return std::move(out);
  }

 private:
  // Where a field wins, inside the galaxy and outside the territories.
  TerritoryOutlines::Area trace(const Field& field, int index, const Contest& contest,
                                const std::vector<float>* territories) const {
    std::vector<float> inside(field.values.size());
    for (size_t i = 0; i < inside.size(); ++i) {
      const float own = field.values[i], other = contest.against(index, i);
      // Positive inside the area. Half the lead over the opponent is 0 where both are equal, and
      // mirrored for the other side: 20 against 6 gives 7 here and -7 there, so neighbours meet on
      // the same line.
      inside[i] = smoothMin(own, mask.values[i], float(16 * s.scale));
      if (other > -1e8f) inside[i] = std::min(inside[i], (own - other) / 2);
      if (territories && (*territories)[i] > -1e8f) inside[i] = std::min(inside[i], -(*territories)[i]);
    }
    TerritoryOutlines::Area area;
    traceContour({inside, CELLS, -half, -half, field.cell()}, 6000 * s.scale * s.scale, area.fill,
                 area.border);
    return area;
  }

  // The uncharted stars of all regions make up one more.
  void addRegions(const std::vector<float>& territories) {
    const auto& regions = s.wilds->regions;
    // The extra sum at the end takes the uncharted stars, whichever region they belong to.
    std::vector<Influence> sums(regions.size() + 1, Influence(half, s.scale));
    std::vector<std::vector<const Star*>> charted(regions.size());
    bool unknown = false;
    for (const Star& star : s.stars) {
      if (star.absorbed || star.region < 0) continue;
      unknown |= !star.charted;
      sums[star.charted ? size_t(star.region) : regions.size()].add(star, 42.25 * s.scale);
      if (star.charted) charted[size_t(star.region)].push_back(&star);
    }
    const float least = float(-81.25 * s.scale);
    std::vector<Field> fields;
    for (Influence& sum : sums) {
      Field& field = fields.emplace_back(std::move(sum).field());
      // blur lifts NOTHING to least, so nodes still there afterwards are marked again, with a
      // little room for rounding. Otherwise empty space would enter the contest as a weak
      // opponent.
      for (int pass = 0; pass < 2; ++pass) {
        field.blur(1, least);
        for (float& v : field.values) v = v <= least + 0.001f ? NOTHING : v;
      }
    }
    const Contest contest(fields);
    for (size_t r = 0; r < regions.size(); ++r) {
      // A region without charted stars gets neither outline nor name, so places in out.regions can
      // differ from region numbers.
      if (charted[r].empty()) continue;
      out.regions.push_back(trace(fields[r], int(r), contest, &territories));
      out.regions.back().color = Wilds::KINDS[size_t(regions[r].kind)].color;
      addName(int(r), std::move(charted[r]), territories);
    }
    if (unknown) out.uncharted = trace(fields.back(), int(regions.size()), contest, &territories);
    std::ranges::stable_sort(out.names, std::greater(), &TerritoryOutlines::Name::stars);
  }

  // Names stand at stars between the region's middle and its rim. Hazard stars lie too far off, and those in
  // a territory no longer show the region.
  void addName(int region, std::vector<const Star*> stars, const std::vector<float>& territories) {
    std::erase_if(stars,
                  [&](const Star* star) { return star->hazard >= 0 || territories[mask.nodeAt(*star)] > 0; });
    if (stars.size() < 2) return;
    double x = 0, y = 0;
    for (const Star* star : stars) x += star->x, y += star->y;
    x /= double(stars.size()), y /= double(stars.size());
    std::ranges::stable_sort(stars, {}, [&](const Star* a) { return std::hypot(a->x - x, a->y - y); });
    TerritoryOutlines::Name name{region, int(stars.size()), {}};
    const size_t n = stars.size();
    std::vector<size_t> used;
    // The stars are sorted from the middle outwards. Nine of them give the places 0, 3, 6, 4 and
    // 8; with two, the repeats are dropped and 0 and 1 remain.
    for (size_t i : {size_t(0), n / 3, 2 * n / 3, n / 2, n - 1}) {
      if (std::ranges::find(used, i) != used.end()) continue;
      used.push_back(i);
      name.anchors.push_back(anchor(*stars[i], stars));
    }
    out.names.push_back(std::move(name));
  }

  TerritoryOutlines::Anchor anchor(const Star& at, const std::vector<const Star*>& stars) const {
    // The sums give the direction in which the nearby stars spread and how stretched they lie,
    // from 0 for an even spread to 1 for a line. Neighbours at offsets (3, 3) and (-2, -2) make
    // all three sums 13: 45 degrees and a stretch of 1. With no neighbours the sums are 0, and
    // 1e-9 prevents a division by 0.
    double xx = 0, yy = 0, xy = 0;
    for (const Star* star : stars) {
      const double dx = star->x - at.x, dy = star->y - at.y;
      if (std::hypot(dx, dy) > 90 * s.scale) continue;
      xx += dx * dx, yy += dy * dy, xy += dx * dy;
    }
    return {at.x, at.y, float(std::atan2(2 * xy, xx - yy) / 2),
            float(std::hypot(2 * xy, xx - yy) / std::max(xx + yy, 1e-9))};
  }

  // Members are initialised in this order, and mask needs both s and half.
  const TerritorySources& s;
  const double half;
  const Field mask;
  TerritoryOutlines out;
};

}  // namespace

TerritoryOutlines TerritoryOutlines::of(const TerritorySources& sources) { return Outliner(sources).run(); }
