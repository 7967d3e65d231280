/*
 * Turns paths into polygons in target pixels, then cuts them into dashes or widens them into the
 * area of a pen. flatten and flattenArc fill an Outline; dash and strokeArea each read one Outline
 * and write to another. Points enter through Outline::add and belong to an open contour until
 * Outline::end records it, so a contour that is never ended is not in the list. A Nib tells the
 * last two steps how the matrix changes lengths and widths in each direction.
 */
#include "gfx/outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

using draw::Affine;
using draw::Bounds;
using draw::length;
using draw::Point;

namespace {

constexpr float PI = std::numbers::pi_v<float>;
constexpr float TOLERANCE = 0.1f;  // pixels between a curve and its polygon
constexpr int MOST_SEGMENTS = 4096;

// How many lines stand for a curve whose second difference is this long.
int segmentCount(float bend) {
  // The gap between a curve and its polygon shrinks with the square of the number of lines, hence
  // the root: a bend of 10 gives sqrt(100), 10 lines.
  const float needed = std::ceil(std::sqrt(bend / TOLERANCE));
  // Compared before the conversion: infinity and not a number fail the test and give the most
  // segments, while turning them into an int would be undefined.
  return needed < MOST_SEGMENTS ? std::max(int(needed), 1) : MOST_SEGMENTS;
}

void addQuad(Point a, Point control, Point b, Outline& out) {
  // With n equal steps the polygon strays from the curve by at most a quarter of this second
  // difference, divided by n squared.
  const int n = segmentCount(length(a - control * 2 + b) / 4);
  for (int i = 1; i <= n; ++i) {
    const float t = float(i) / float(n), s = 1 - t;
    out.add(a * (s * s) + control * (2 * s * t) + b * (t * t));
  }
}

void addCubic(Point a, Point control1, Point control2, Point b, Outline& out) {
  // The second derivative of a cubic is at most six times the longer of its two second
  // differences, and an eighth of that bounds the gap: 6 / 8 = 0.75.
  const float bend =
      std::max(length(a - control1 * 2 + control2), length(control1 - control2 * 2 + b)) * 0.75f;
  const int n = segmentCount(bend);
  for (int i = 1; i <= n; ++i) {
    const float t = float(i) / float(n), s = 1 - t;
    out.add(a * (s * s * s) + control1 * (3 * s * s * t) + control2 * (3 * s * t * t) + b * (t * t * t));
  }
}

bool isSame(Point a, Point b) {
  // Squared, so points closer than about 0.14 pixels count as one.
  constexpr float SAME = 0.02f;  // squared pixels
  return dot(a - b, a - b) < SAME;
}

// The angle at which a chord lies this far from its arc.
float arcStep(float radius) { return std::min(2 * std::sqrt(2 * TOLERANCE / radius), PI / 3); }

}  // namespace

void Outline::add(Point p) {
  constexpr float FAR = 1e9f;  // beyond it, or not a number, a point has no place on any target
  if (!(std::fabs(p.x) < FAR && std::fabs(p.y) < FAR)) return;
  // The first point of a contour must not be compared with the last one of the contour before.
  // Leaving out repeated points also keeps neighbours distinct, and dash and strokeArea divide by
  // the distance between them.
  if (points.size() == open || !isSame(p, points.back())) points.push_back(p);
}

void Outline::end(bool closed) {
  // Readers of a closed contour go from its last point to its first by themselves, so a repeated
  // start would make a segment of almost no length.
  if (closed && points.size() - open > 1 && isSame(points.back(), points[open])) points.pop_back();
  if (points.size() - open >= 2)
    contours.push_back({open, points.size() - open, closed});
  else
    points.resize(open);
  // With no point open, all of this changes nothing, so flatten can call it before each move and
  // once more at the end.
  open = points.size();
}

Bounds Outline::bounds() const {
  Bounds b;
  for (const Point& p : points) b.include(p);
  return b;
}

bool isOval(const Path& path, Affine& circle) {
  constexpr uint8_t OPS[] = {Path::MOVE, Path::CUBIC, Path::CUBIC, Path::CUBIC, Path::CUBIC, Path::CLOSE};
  if (!std::equal(path.ops.begin(), path.ops.end(), std::begin(OPS), std::end(OPS))) return false;
  // Points 0, 3, 6 and 9 are where the quarters meet, in the order in which Path::addOval writes
  // them; those between are control points.
  const auto point = [&](size_t i) { return Point{path.coords[2 * i], path.coords[2 * i + 1]}; };
  const Point right = point(0), bottom = point(3), left = point(6), top = point(9);
  const Point center = (right + left) * 0.5f, x = right - center, y = bottom - center;
  // The tolerance grows with the oval. One of no size has a tolerance of 0 and fails the strict
  // comparison.
  const float small = 1e-3f * (length(x) + length(y));
  const auto same = [small](Point a, Point b) { return length(a - b) < small; };
  constexpr float REACH = Path::QUARTER_REACH;
  if (!same(top, center - y) || !same(point(1), right + y * REACH) || !same(point(2), bottom + x * REACH))
    return false;
  // Takes (1, 0) to right and (0, 1) to bottom, so ovals that are turned, skewed or mirrored are
  // described as well.
  circle = {x.x, x.y, y.x, y.y, center.x, center.y};
  return true;
}

void flatten(const Path& path, const Affine& matrix, Outline& out) {
  const float* at = path.coords.data();
  const auto next = [&] {
    const Point p = matrix.map({at[0], at[1]});
    at += 2;
    return p;
  };
  Point current = matrix.map({0, 0}), start = current;
  bool open = false;
  // The start is added only once something is drawn from it. A move followed by a move therefore
  // leaves no point, and a line after CLOSE begins a new contour at the old start.
  const auto begin = [&] {
    if (!open) out.add(current);
    open = true;
  };
  for (const uint8_t op : path.ops) {
    switch (op) {
      case Path::MOVE:
        out.end(false);
        start = current = next();
        open = false;
        break;
      case Path::LINE:
        begin();
        out.add(current = next());
        break;
      case Path::QUAD: {
        begin();
        // Each next() moves on through coords, so these must stay in the order in which the path
        // stores them.
        const Point control = next(), end = next();
        addQuad(current, control, end, out);
        current = end;
        break;
      }
      case Path::CUBIC: {
        begin();
        const Point control1 = next(), control2 = next(), end = next();
        addCubic(current, control1, control2, end, out);
        current = end;
        break;
      }
      case Path::CLOSE:
        out.end(true);
        current = start;
        open = false;
        break;
    }
  }
  out.end(false);
}

void flattenArc(const Affine& unitCircle, float start, float sweep, Outline& out) {
  const float x = length({unitCircle.a, unitCircle.b}), y = length({unitCircle.c, unitCircle.d});
  // A flat ellipse turns faster at its ends, which a broad pen would show.
  const float flatness = std::max(std::min(x, y) / std::max(x, y), 0.2f);
  // A circle of radius 20 allows steps of 0.2 radians, so a quarter turn, 1.571 / 0.2, takes 8
  // lines.
  const float needed = std::ceil(std::fabs(sweep) / (arcStep(std::max(x, y)) * flatness));
  const int n = needed < MOST_SEGMENTS ? std::max(int(needed), 1) : MOST_SEGMENTS;
  const int last = std::fabs(sweep) < 2 * PI ? n : n - 1;  // a full turn doesn't come back to its start
  for (int i = 0; i <= last; ++i) {
    const float angle = start + sweep * float(i) / float(n);
    out.add(unitCircle.map({std::cos(angle), std::sin(angle)}));
  }
}

Nib::Nib(const Affine& m, const Paint& paint)
    : cap(paint.strokeCap),
      join(paint.strokeJoin),
      half(std::max(paint.strokeWidth, 0.0f) / 2),
      determinant(std::fabs(m.determinant())) {
  m.invert(inverse);
  const float x = length({m.a, m.b}), y = length({m.c, m.d});
  // Even means that both axes are stretched alike and stay at right angles: turning, mirroring and
  // uniform scaling pass.
  const bool even = std::fabs(x - y) < 1e-3f * x && std::fabs(m.a * m.c + m.b * m.d) < 1e-3f * x * y;
  scale = even ? x : 0;
}

void Nib::makeWhole() {
  const float pixels = 2 * half * scale;
  // Rounded in pixels, then taken back to the drawing's units: 1.4 pixels become 1, 2.4 become 2,
  // and 2.5 or more stay. An uneven pen has no single width and is left alone.
  if (scale && pixels < 2.5f) half = std::max(std::round(pixels), 1.0f) / (2 * scale);
}

float Nib::lengthOf(Point direction) const {
  return scale ? 1 / scale : length(inverse.mapVector(direction));
}

float Nib::halfWidth(Point direction) const {
  // The determinant is how much areas grow; divided by the stretch along the line, it leaves the
  // stretch across it. With x scaled by 3 and y by 2, a horizontal line has 6 * 1/3 = 2, the scale
  // of y.
  return std::max(half * determinant * lengthOf(direction), 0.5f);
}

namespace {

// Goes along the pattern of a dash.
class DashWalk {
 public:
  DashWalk(const Dash& dash, float period) : dash(dash), period(period) {
    rest = dash.intervals[0];
    // The second fmod brings a negative phase into the period: -1 in a period of 6 becomes 5.
    advance(std::fmod(std::fmod(dash.phase, period) + period, period));
  }

  void advance(float distance) {
    distance = std::fmod(distance, period);
    // Stops with distance below rest, so a walk that lands on the end of an interval is already in
    // the next one, and intervals of no length are passed over.
    while (distance >= rest) {
      distance -= rest;
      index = (index + 1) % dash.count;
      rest = dash.intervals[index];
    }
    rest -= distance;
  }

  bool drawing() const { return index % 2 == 0; }
  float toNext() const { return rest; }

 private:
  const Dash& dash;
  const float period;
  size_t index = 0;
  float rest;  // of the current interval
};

// The part of the line from a to b that lies within the bounds, in shares of its length.
bool visiblePart(Point a, Point b, const Bounds& bounds, float& from, float& to) {
  from = 0, to = 1;
  const auto cut = [&](float start, float way, float low, float high) {
    // A line that runs along the strip never crosses its edges: it is inside for its whole length
    // or not at all.
    if (way == 0) return low <= start && start <= high;
    // From -10 by 40 against a strip from 0 to 20 gives 0.25 and 0.75. A line going the other way
    // gives them in reverse, hence the min and max below.
    const float t0 = (low - start) / way, t1 = (high - start) / way;
    from = std::max(from, std::min(t0, t1)), to = std::min(to, std::max(t0, t1));
    return from < to;
  };
  return cut(a.x, b.x - a.x, bounds.left, bounds.right) && cut(a.y, b.y - a.y, bounds.top, bounds.bottom);
}

}  // namespace

void dash(const Outline& in, const Dash& dash, const Nib& pen, const Bounds& visible, Outline& out) {
  out.apart = in.apart;
  const float period = std::accumulate(dash.intervals.begin(), dash.intervals.begin() + dash.count, 0.0f);
  // A count of 0 sums to 0 and leaves the lines whole. The negation also catches a period that is
  // not a number.
  if (!(period > 0) || pen.lengthOf({1, 0}) > period || pen.lengthOf({0, 1}) > period) {
    out = in;  // finer than pixels
    return;
  }
  for (const Outline::Contour& contour : in.contours) {
    const auto points = in.pointsOf(contour);
    DashWalk walk(dash, period);
    // A closed contour has one segment more, back to its first point, which the remainder below
    // finds.
    for (size_t i = 1; i < points.size() + contour.closed; ++i) {
      const Point a = points[i - 1], step = points[i % points.size()] - a;
      // The intervals are in the drawing's units, so the length in pixels is converted before the
      // walk uses it.
      const float pixels = length(step), total = pixels * pen.lengthOf(step * (1 / pixels));
      float from, to;
      if (!visiblePart(a, a + step, visible, from, to)) {
        out.end(false);
        // The pattern moves on over hidden segments too; otherwise the dashes would shift whenever
        // the visible part changes.
        walk.advance(total);
        continue;
      }
      if (from > 0) out.end(false);
      walk.advance(from * total);
      double at = from * total;  // in single precision a long way would swallow the dashes
      // Inside a dash that goes round a corner this repeats the last point, and add leaves it out.
      if (walk.drawing()) out.add(a + step * from);
      // Each pass handles one border of the pattern. With 4 on and 2 off, a segment of 9 gets an
      // end at 4 and a start at 6, and the point after the loop closes it off at 9. drawing() must
      // be asked before advance, which changes the interval.
      while (at + walk.toNext() < to * total) {
        at += walk.toNext();
        out.add(a + step * float(at / total));
        if (walk.drawing()) out.end(false);
        walk.advance(walk.toNext());
      }
      if (walk.drawing()) out.add(a + step * to);
      // Counts the hidden rest behind the visible part as well, so the next segment takes up the
      // pattern at the right place.
      walk.advance(float(total - at));
    }
    out.end(false);
  }
}

namespace {

// Puts convex polygons together that all turn the same way.
class AreaBuilder {
 public:
  explicit AreaBuilder(Outline& out) : out(out) {}

  void segment(Point a, Point b, Point side) { polygon({a + side, b + side, b - side, a - side}); }

  // The part of a disc between two directions, the short way round.
  void wedge(Point center, Point from, Point to) {
    const float radius = length(from), start = std::atan2(from.y, from.x);
    // The remainder lies between -PI and PI: from 3 to -3 radians is -6, which becomes 0.283.
    const float sweep = std::remainder(std::atan2(to.y, to.x) - start, 2 * PI);
    corners.assign({center, center + from});
    const int n = int(std::ceil(std::fabs(sweep) / arcStep(radius)));
    for (int i = 1; i < n; ++i) {
      const float angle = start + sweep * float(i) / float(n);
      corners.push_back(center + Point{std::cos(angle), std::sin(angle)} * radius);
    }
    // Uses the given direction instead of a computed angle, so that the edge meets the
    // neighbouring polygon.
    corners.push_back(center + to);
    finish();
  }

  void polygon(std::initializer_list<Point> points) {
    corners = points;
    finish();
  }

 private:
  void finish() {
    float area = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
      const Point a = corners[i] - corners[0], b = corners[(i + 1) % corners.size()] - corners[0];
      area += a.x * b.y - a.y * b.x;
    }
    // A negative sum means that the corners turn the other way. Filled by winding, overlapping
    // pieces of opposite turns would cancel out and leave holes.
    if (area < 0) std::reverse(corners.begin(), corners.end());
    for (const Point& p : corners) out.add(p);
    out.end(true);
  }

  Outline& out;
  std::vector<Point> corners;
};

// Fills the gap outside a corner. Both directions must be unit vectors, so that their dot product
// is the cosine. The mitre's tip is (from + to) / (1 + cosine): at a right angle, (2, 0) and (0,
// 2) meet in (2, 2). At SHARPEST_MITER the tip is 4 half widths away; sharper corners get the
// triangle of a bevel.
void addJoin(Point p, Point before, Point after, float half, Paint::Join join, AreaBuilder& area) {
  const float turn = before.x * after.y - before.y * after.x, cosine = dot(before, after);
  const Point from = quarterTurn(before) * (turn > 0 ? -half : half);
  const Point to = quarterTurn(after) * (turn > 0 ? -half : half);
  if (join == Paint::ROUND_JOIN)
    area.wedge(p, from, to);
  else if (join == Paint::MITER && cosine > SHARPEST_MITER)
    area.polygon({p, p + from, p + (from + to) * (1 / (1 + cosine)), p + to});
  else
    area.polygon({p, p + from, p + to});
}

}  // namespace

void strokeArea(const Outline& in, const Nib& pen, Outline& out) {
  AreaBuilder area(out);
  for (const Outline::Contour& contour : in.contours) {
    const auto points = in.pointsOf(contour);
    const size_t segments = points.size() - 1 + contour.closed;
    const auto direction = [&](size_t i) {
      const Point way = points[(i + 1) % points.size()] - points[i % points.size()];
      return way * (1 / length(way));
    };
    for (size_t i = 0; i < segments; ++i) {
      const Point along = direction(i);
      const float half = pen.halfWidth(along);
      Point a = points[i], b = points[(i + 1) % points.size()];
      const bool first = !contour.closed && i == 0, last = !contour.closed && i + 1 == segments;
      if (first && pen.cap == Paint::SQUARE) a = a - along * half;
      if (last && pen.cap == Paint::SQUARE) b = b + along * half;
      const Point side = quarterTurn(along) * half;
      area.segment(a, b, side);
      // Two quarters, because a wedge takes the short way round and a half turn has none.
      if (first && pen.cap == Paint::ROUND) {
        area.wedge(a, side, along * -half);
        area.wedge(a, along * -half, side * -1);
      }
      if (last && pen.cap == Paint::ROUND) {
        area.wedge(b, side, along * half);
        area.wedge(b, along * half, side * -1);
      }
      // The last segment of a closed contour joins the first, as direction wraps around; an open
      // end has its cap instead.
      if (!last) addJoin(b, along, direction(i + 1), half, pen.join, area);
    }
  }
}
