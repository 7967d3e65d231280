/*
 * Builds one unit sphere of triangular panels and struts, and works out the order in which they go
 * up. The constructor takes the coarse triangles of frame(), cuts each into four panels and
 * gathers their sides as struts, with key() to recognise a side that two triangles share. byBelt()
 * then sorts both sets from the equator outwards, with some random raggedness. The result is built
 * once and shared through get().
 */
#include "civ/view/system/geo_sphere.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <string>
#include <vector>

#include "world/random.h"

namespace {

using Point = GeoSphere::Point;
using Panel = GeoSphere::Panel;

Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
Point operator*(Point a, float k) { return {a.x * k, a.y * k, a.z * k}; }
Point operator/(Point a, float k) { return {a.x / k, a.y / k, a.z / k}; }

Point unit(Point p) { return p / std::sqrt(p.x * p.x + p.y * p.y + p.z * p.z); }
Point middle(Point a, Point b) { return unit((a + b) * 0.5f); }

// An icosahedron with each face cut into nine.
std::vector<Panel> frame() {
  constexpr float G = 1.618034f;
  static constexpr Point CORNERS[]{{-1, G, 0},  {1, G, 0},  {-1, -G, 0}, {1, -G, 0}, {0, -1, G},  {0, 1, G},
                                   {0, -1, -G}, {0, 1, -G}, {G, 0, -1},  {G, 0, 1},  {-G, 0, -1}, {-G, 0, 1}};
  static constexpr int FACES[][3]{{0, 11, 5}, {0, 5, 1},  {0, 1, 7},   {0, 7, 10}, {0, 10, 11},
                                  {1, 5, 9},  {5, 11, 4}, {11, 10, 2}, {10, 7, 6}, {7, 1, 8},
                                  {3, 9, 4},  {3, 4, 2},  {3, 2, 6},   {3, 6, 8},  {3, 8, 9},
                                  {4, 9, 5},  {2, 4, 11}, {6, 2, 10},  {8, 6, 7},  {9, 8, 1}};
  std::vector<Panel> triangles;
  for (const auto& [a, b, c] : FACES) {
    const Point corner = CORNERS[a], across = CORNERS[b] - corner, down = CORNERS[c] - corner;
    // The points are spaced evenly on the flat face and only then pushed out to the sphere, which
    // also means that CORNERS needn't have unit length.
    const auto at = [&](int i, int j) { return unit(corner + across * float(i) / 3 + down * float(j) / 3); };
    for (int i = 0; i < 3; ++i) {
      for (int j = 0; i + j < 3; ++j) {
        triangles.push_back({at(i, j), at(i + 1, j), at(i, j + 1)});
        // Fills the gap between upright triangles: six upright and three inverted make nine, all
        // wound the same way.
        if (i + j < 2) triangles.push_back({at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)});
      }
    }
  }
  return triangles;
}

// Corners of neighbouring triangles differ in their last bits, but not in this text.
std::string key(Point p) {
  const auto part = [](float value) { return std::to_string(long(std::floor(double(value) * 10000 + 0.5))); };
  return part(p.x) + "," + part(p.y) + "," + part(p.z);
}

template <size_t COUNT, class Height>
std::array<int16_t, COUNT> byBelt(Random& rng, float jitter, Height height) {
  std::array<float, COUNT> place;
  // The jitter lets belts overlap: with 0.35, a panel at height 0.2 that draws 0.9 gets 0.515 and
  // comes after one at height 0.5 that draws 0.
  for (size_t i = 0; i < COUNT; ++i) place[i] = std::fabs(height(i)) + jitter * rng.nextFloat();
  std::array<int16_t, COUNT> order;
  std::iota(order.begin(), order.end(), int16_t(0));
  std::stable_sort(order.begin(), order.end(),
                   [&place](int16_t a, int16_t b) { return place[size_t(a)] < place[size_t(b)]; });
  return order;
}

}  // namespace

GeoSphere::GeoSphere() {
  auto panel = panels.begin();
  std::map<std::string, Strut> edges;
  // 180 triangles of four panels fill PANELS exactly, and as each side belongs to two triangles,
  // 180 * 3 / 2 gives the 270 STRUTS. A finer frame() needs both constants changed with it.
  for (const Panel& triangle : frame()) {
    const auto& [a, b, c] = triangle;
    const Point ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
    for (const Panel& part : {Panel{a, ab, ca}, Panel{ab, b, bc}, Panel{ca, bc, c}, Panel{ab, bc, ca}})
      *panel++ = part;
    for (const Strut& edge : {Strut{a, b}, Strut{b, c}, Strut{c, a}}) {
      // Sorting the two ends gives a side the same name from either triangle. The braces matter:
      // this form of minmax returns copies, while the one with two arguments would return
      // references to temporaries.
      const auto [low, high] = std::minmax({key(edge[0]), key(edge[1])});
      edges.try_emplace(low + "|" + high, edge);
    }
  }
  std::transform(edges.begin(), edges.end(), struts.begin(), [](const auto& edge) { return edge.second; });

  // Panels draw from the generator before struts; swapping the two calls would change both orders.
  Random rng(55120);
  panelOrder = byBelt<PANELS>(rng, 0.35f, [this](size_t i) {
    const auto& [a, b, c] = panels[i];
    return (a.y + b.y + c.y) / 3;
  });
  strutOrder =
      byBelt<STRUTS>(rng, 0.12f, [this](size_t i) { return (struts[i][0].y + struts[i][1].y) * 0.5f; });
}

const GeoSphere& GeoSphere::get() {
  static const GeoSphere sphere;
  return sphere;
}
