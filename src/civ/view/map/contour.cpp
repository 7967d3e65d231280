/*
 * Traces the line where a grid of values passes zero and adds it to two paths, one to fill and one
 * for the border. Tracer visits each cell, finds where its sides are crossed and joins those
 * crossings into segments; follow then chains segments through shared crossings into lines. Closed
 * lines are rounded into both paths, while lines that don't close go to the border alone.
 */
#include "civ/view/map/contour.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <unordered_map>
#include <utility>
#include <vector>

#include "world/vec2.h"

namespace {

using Point = Vec2;
using Line = std::vector<Point>;

// Where the field changes sign between two neighbouring nodes.
struct Crossing {
  Point at;
  std::array<int, 2> segments{-1, -1};  // that end here
};

struct Segment {
  int from, to;  // crossings
  bool used = false;
};

class Tracer {
 public:
  explicit Tracer(const FieldGrid& grid) : grid(grid) {
    for (int row = 0; row < grid.n; ++row) {
      for (int column = 0; column < grid.n; ++column) cross(column, row);
    }
  }

  std::vector<Segment> segments;

  // The line that begins with this segment, and whether it comes back to it. A closed one repeats its start.
  std::pair<Line, bool> follow(int first) {
    int edge = segments[size_t(first)].from, at = first;
    Line line{crossings.at(edge).at};
    while (at >= 0 && !segments[size_t(at)].used) {
      Segment& segment = segments[size_t(at)];
      segment.used = true;
      edge = edge == segment.from ? segment.to : segment.from;
      const Crossing& end = crossings.at(edge);
      line.push_back(end.at);
      // Goes on with the other segment at this crossing. On the rim of the grid there is none, so
      // -1 ends an open line.
      at = end.segments[end.segments[0] == at ? 1 : 0];
    }
    return {std::move(line), at == first};
  }

 private:
  struct Node {
    int column, row;
  };
  // Rows hold n + 1 nodes: with n = 4, node (1, 2) has index 11. Its edge to (2, 2) is then 22,
  // and the one to (1, 3) is 23.
  int index(Node n) const { return n.row * (grid.n + 1) + n.column; }
  float value(Node n) const { return grid.values[size_t(index(n))]; }

  // An edge is known by its lower node and its direction, so that the cells beside it share one crossing.
  int edgeBetween(Node a, Node b) const { return 2 * std::min(index(a), index(b)) + (a.column == b.column); }

  void cross(int column, int row) {
    const std::array<Node, 4> corners{
        {{column, row}, {column + 1, row}, {column + 1, row + 1}, {column, row + 1}}};
    std::array<int, 4> crossed;
    size_t count = 0;
    for (size_t i = 0; i < 4; ++i) {
      const Node a = corners[i], b = corners[(i + 1) % 4];
      const float from = value(a), to = value(b);
      if ((from > 0) == (to > 0)) continue;
      // Just one of the two values is above 0, so the divisor isn't 0. Values 1 and -3 give t =
      // 0.25, a quarter of the way from a to b.
      const float t = from / (from - to);
      const float x = float(a.column) + float(b.column - a.column) * t;
      const float y = float(a.row) + float(b.row - a.row) * t;
      const Point at{float(grid.x + x * grid.cell), float(grid.y + y * grid.cell)};
      crossed[count] = edgeBetween(a, b);
      crossings.try_emplace(crossed[count++], Crossing{at});
    }
    // Around four corners the sign changes 0, 2 or 4 times, so the crossings pair up. With 4,
    // sides 0 and 1 are joined, and 2 and 3, which cuts off the second and fourth corners.
    for (size_t i = 0; i < count; i += 2) join(crossed[i], crossed[i + 1]);
  }

  void join(int from, int to) {
    const int segment = int(segments.size());
    segments.push_back({from, to});
    for (int edge : {from, to}) {
      auto& ends = crossings.at(edge).segments;
      ends[ends[0] < 0 ? 0 : 1] = segment;
    }
  }

  const FieldGrid& grid;
  std::unordered_map<int, Crossing> crossings;
};

double area(const Line& loop) {
  double twice = 0;
  for (size_t i = 0; i < loop.size(); ++i) {
    const Point a = loop[i], b = loop[(i + 1) % loop.size()];
    twice += a.x * b.y - b.x * a.y;
  }
  return std::abs(twice) / 2;
}

// Curves through the middle of each side. This is what cutting the loop's corners over and over comes to.
void addCurve(Path& path, const Line& loop) {
  const auto middle = [&](size_t i) {
    const Point a = loop[i % loop.size()], b = loop[(i + 1) % loop.size()];
    return Point{(a.x + b.x) / 2, (a.y + b.y) / 2};
  };
  path.moveTo(middle(0).x, middle(0).y);
  // For corners (0, 0), (4, 0), (4, 4), (0, 4) the curve starts at (2, 0) and bends by (4, 0) to
  // (4, 2). The last step, around corner 0, comes back to the start.
  for (size_t i = 1; i <= loop.size(); ++i) {
    const Point corner = loop[i % loop.size()], end = middle(i);
    path.quadTo(corner.x, corner.y, end.x, end.y);
  }
  path.close();
}

}  // namespace

void traceContour(const FieldGrid& grid, double minArea, Path& fill, Path& border) {
  // A loop within another becomes a hole in the fill.
  fill.setFillType(Path::FillType::EVEN_ODD);
  Tracer tracer(grid);
  for (size_t i = 0; i < tracer.segments.size(); ++i) {
    if (tracer.segments[i].used) continue;
    auto [line, closed] = tracer.follow(int(i));
    if (line.size() < 4) continue;
    if (!closed) {
      border.moveTo(line[0].x, line[0].y);
      for (size_t k = 1; k < line.size(); ++k) border.lineTo(line[k].x, line[k].y);
      continue;
    }
    // area and addCurve wrap round by themselves, so the repeated start would only add a side of
    // no length.
    line.pop_back();
    if (area(line) < minArea) continue;
    addCurve(fill, line);
    addCurve(border, line);
  }
}
