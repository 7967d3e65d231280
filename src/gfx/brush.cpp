/*
 * Turns boxes, lines, strokes and filled outlines into triangles of a draw pass. Each shape
 * appends vertices and indices, then finish closes them off as one draw with the ink's look and
 * the clip, and moves firstIndex on for the next. Strokes become boxes or joined bands where they
 * can; the rest is filled through computeCoverage, as solid pieces inside and masks along the
 * edges. Several methods keep static buffers between calls, so they must not run on two threads at
 * once.
 */
#include "gfx/brush.h"

#include <algorithm>
#include <cmath>

#include "gfx/polygon.h"

using draw::Bounds;
using draw::length;
using draw::Point;
using draw::Shape;
using draw::Vertex;

namespace {

constexpr float MARGIN = 0.5f;  // how far an edge is spread to either side

}  // namespace

// The extent of a turned box, without MARGIN: halves of 10 and 2 with along = (0, 1) reach 2
// sideways and 10 up and down.
Bounds Brush::Box::bounds() const {
  const Point side = quarterTurn(along);
  const float x = std::fabs(along.x) * half.x + std::fabs(side.x) * half.y;
  const float y = std::fabs(along.y) * half.x + std::fabs(side.y) * half.y;
  return {center.x - x, center.y - y, center.x + x, center.y + y};
}

// plainBox leans on this: only an upright box with its sides on pixel borders, to a thousandth,
// can do without smoothed edges.
bool Brush::Box::isWhole() const {
  const auto whole = [](float edge) { return std::fabs(edge - std::round(edge)) < 1e-3f; };
  const Bounds b = bounds();
  return along == Point{1, 0} && whole(b.left) && whole(b.top) && whole(b.right) && whole(b.bottom);
}

uint32_t Brush::addVertex(const Corner& corner, const Shape& shape) {
  bounds.include(corner.pos);
  pass.vertices.push_back({corner.pos, corner.at, ink.color, shape, ink.toPaint.map(corner.pos), ink.ramp});
  return uint32_t(pass.vertices.size() - 1);
}

void Brush::addTriangles(std::initializer_list<uint32_t> indices) {
  pass.indices.insert(pass.indices.end(), indices);
}

void Brush::quad(const Corner (&corners)[4], const Shape& shape) {
  const uint32_t first = addVertex(corners[0], shape);
  for (int i = 1; i < 4; ++i) addVertex(corners[i], shape);
  addTriangles({first, first + 1, first + 2, first, first + 2, first + 3});
}

void Brush::finish(uint16_t needs, float area) {
  // Has to come before pass.draw, as it replaces the indices from firstIndex on. An oval clip
  // isn't cut here but handed to the look through the CLIP feature.
  if (clip.cut && !clip.bounds.contains(bounds)) cutTriangles();
  draw::Look look = ink.look;
  look.features |= needs;
  if (clip.oval) {
    look.features |= draw::CLIP;
    look.clip = clip.toOval, look.clipPerPixel = clip.ovalPerPixel;
  }
  pass.draw(look, firstIndex, area);
  pass.bounds.include(bounds);
  firstIndex = pass.indices.size();
  bounds = {};
}

// Takes the indices of the shape at hand out of the pass and puts back what lies in the clip.
// Vertices are not removed; those without use just have no index left.
void Brush::cutTriangles() {
  static std::vector<uint32_t> whole;
  static std::vector<Vertex> polygon;
  whole.assign(pass.indices.begin() + ptrdiff_t(firstIndex), pass.indices.end());
  pass.indices.resize(firstIndex);
  const Bounds& room = clip.bounds;
  for (size_t i = 0; i < whole.size(); i += 3) {
    polygon.clear();
    Bounds around;
    for (size_t corner = i; corner < i + 3; ++corner) {
      polygon.push_back(pass.vertices[whole[corner]]);
      around.include(polygon.back().pos);
    }
    if (!around.meets(room)) continue;
    if (room.contains(around)) {
      addTriangles({whole[i], whole[i + 1], whole[i + 2]});
      continue;
    }
    // What doesn't vary over a triangle is taken from its last corner.
    for (Vertex& corner : polygon) corner.shape = polygon[2].shape;
    cutTo(polygon, room);
    const uint32_t first = uint32_t(pass.vertices.size());
    pass.vertices.insert(pass.vertices.end(), polygon.begin(), polygon.end());
    // A fan around the first corner: 5 corners give 3 triangles, fewer than 3 give none.
    for (uint32_t corner = 2; corner < polygon.size(); ++corner)
      addTriangles({first, first + corner - 1, first + corner});
  }
  bounds.intersect(room);
}

// Whether no pixel of the clip lies on an edge of the box.
bool Brush::fillsClip(const Box& box) const {
  if (box.ring > 0 || box.radius.x > 0 || box.radius.y > 0 || box.along != Point{1, 0}) return false;
  return box.bounds().contains(clip.bounds);
}

// Lays a big upright box as solid parts and, if it is rounded, four corners, so that only the
// corners pay for smoothing. A box of 400 by 200 with radius 10 has 79600 solid pixels and 400 in
// its corners. False means that nothing was drawn.
bool Brush::plainBox(const Box& box) {
  constexpr float WORTH = 50000;  // pixels; fewer take less than the change of program
  const Bounds b = box.bounds();
  const float x = std::ceil(box.radius.x), y = std::ceil(box.radius.y);  // size of a corner
  const float w = std::round(b.right - b.left), h = std::round(b.bottom - b.top), area = w * h - 4 * x * y;
  if (ink.look.features || clip.oval || box.ring > 0 || !box.isWhole() || area < WORTH) return false;
  if (2 * x > w || 2 * y > h) return false;  // corners would cover the middle row twice

  // Cuts each part to the clip before its corners are made, so finish has nothing to cut, and at
  // works out the shape positions for the corners as cut.
  const auto lay = [this](Bounds part, const Shape& shape, auto at) {
    part.intersect(clip.bounds);
    if (part.isEmpty()) return;
    const auto corner = [&](float px, float py) -> Corner { return {{px, py}, at(Point{px, py})}; };
    quad({corner(part.left, part.top), corner(part.right, part.top), corner(part.right, part.bottom),
          corner(part.left, part.bottom)},
         shape);
  };
  const auto anywhere = [](Point) { return Point{}; };
  // The middle column takes the full height and the side strips stop at the corners, so no pixel
  // is covered twice.
  lay({b.left + x, b.top, b.right - x, b.bottom}, {}, anywhere);
  lay({b.left, b.top + y, b.left + x, b.bottom - y}, {}, anywhere);
  lay({b.right - x, b.top + y, b.right, b.bottom - y}, {}, anywhere);
  finish(0, area);
  if (x == 0 || y == 0) return true;

  const Point perPixel{1 / box.radius.x, 1 / box.radius.y};
  const Shape shape{box.half.x * perPixel.x - 1, box.half.y * perPixel.y - 1, perPixel.x, perPixel.y};
  const auto inShape = [&](Point p) {
    return Point{(p.x - box.center.x) * perPixel.x, (p.y - box.center.y) * perPixel.y};
  };
  for (const float left : {b.left, b.right - x}) {
    for (const float top : {b.top, b.bottom - y}) lay({left, top, left + x, top + y}, shape, inShape);
  }
  finish(draw::EDGE, 4 * x * y);
  return true;
}

void Brush::box(const Box& box) {
  const Point half{std::max(box.half.x, 0.5f), std::max(box.half.y, 0.5f)};
  if (half != box.half) {
    // Thinner than a pixel: as much light, spread over a whole one.
    const uint32_t color = ink.color;
    // A half of 0.25 is drawn as 0.5 at half the strength. In the call below both halves are at
    // least 0.5, so it goes no deeper; the colour is put back for later shapes.
    ink.color = timesAlpha(color, box.half.x * box.half.y / (half.x * half.y));
    this->box({box.center, box.along, half, box.radius, box.ring});
    ink.color = color;
    return;
  }
  const Point side = quarterTurn(box.along);
  const Point toRight = box.along * (half.x + MARGIN), toBottom = side * (half.y + MARGIN);
  Bounds b;
  for (const Point& reach : {toRight + toBottom, toRight - toBottom}) {
    b.include(box.center + reach);
    b.include(box.center - reach);
  }
  if (!b.meets(clip.bounds)) return;
  if (fillsClip(box)) return all();
  if (plainBox(box)) return;

  // At least half a pixel, so that square corners don't divide by zero. As half is 0.5 or more by
  // now, the limits of the clamp are in order.
  const Point radius{std::clamp(box.radius.x, 0.5f, half.x), std::clamp(box.radius.y, 0.5f, half.y)};
  // Positions count in corner radii from the middle. With half 20 and radius 5 the straight part
  // ends at 3, the rim is at 4, and the corners of the quad, half a pixel further out, are at 4.1.
  Shape shape{half.x / radius.x - 1, half.y / radius.y - 1, 1 / radius.x, 1 / radius.y};
  if (box.ring > 0 && box.ring < radius.x) shape.hole = 1 - box.ring / radius.x;
  if (ink.gradient && spread(box, shape)) return;
  const float u = (half.x + MARGIN) / radius.x, v = (half.y + MARGIN) / radius.y;
  quad({{box.center - toRight - toBottom, {-u, -v}},
        {box.center + toRight - toBottom, {u, -v}},
        {box.center + toRight + toBottom, {u, v}},
        {box.center - toRight + toBottom, {-u, v}}},
       shape);
  finish(draw::EDGE, 4 * half.x * half.y);
}

// Drawn as a box turned along the line. From (0, 0) to (10, 0) with half 2 and round ends it has
// its middle at (5, 0), halves of 7 and 2 and radius 2. A line without length draws nothing,
// whatever its ends.
void Brush::line(Point a, Point b, float half, Paint::Cap cap) {
  const Point way = b - a;
  const float pixels = length(way), reach = pixels / 2 + (cap == Paint::BUTT ? 0 : half);
  if (!(pixels > 1e-4f)) return;
  const float radius = cap == Paint::ROUND ? half : 0;
  box({(a + b) * 0.5f, way * (1 / pixels), {reach, half}, {radius, radius}});
}

void Brush::stroke(const Outline& outline, const Nib& pen) {
  // Contours that can't be bands gather in rest and are filled together as one area, where
  // overlaps count once.
  static Outline rest, area;
  rest.clear();
  // Where a band crosses itself, a colour that lets something through would show twice.
  constexpr float FINE = 2;
  const bool opaque = ink.color >> 24 == 255 && !ink.look.features;
  const bool anyBand = outline.apart || opaque || pen.halfWidth({1, 0}) <= FINE;
  for (const Outline::Contour& contour : outline.contours) {
    const auto points = outline.pointsOf(contour);
    if (points.size() == 2) {
      const Point way = points[1] - points[0];
      line(points[0], points[1], pen.halfWidth(way * (1 / length(way))), pen.cap);
    } else if (!anyBand || !strip(points, contour.closed, pen)) {
      for (const Point& p : points) rest.add(p);
      rest.end(contour.closed);
    }
  }
  if (rest.contours.empty()) return;
  area.clear();
  strokeArea(rest, pen, area);
  fill(area, false);
}

// One piece of a polyline that is drawn as a band.
struct Brush::Segment {
  // Here along has length 1, and half is the pen's half width for that direction, so it can differ
  // between segments.
  Point from, to, along;
  float length, half;
};

namespace {

// Whether neighbouring segments can share their corners at the join: it isn't too sharp for its kind, and
// neither is so short that the inner corner lies beyond its end.
bool joinsWell(const Brush::Segment& a, const Brush::Segment& b, Paint::Join join) {
  // The cosine is 1 straight ahead and 0 at a right angle. Mitres aside, thin bands may turn by
  // less than 90 degrees, broader ones by less than about 37.
  const float cosine = dot(a.along, b.along), half = std::max(a.half, b.half);
  const float sharpest = join == Paint::MITER ? SHARPEST_MITER : half <= 1 ? 0.0f : 0.8f;
  if (cosine <= sharpest) return false;
  // The root is the tangent of half the turn, so inset is how much of a segment the inner corner
  // takes. A cosine of 0.8 gives 1/3, which with half 2.5 makes 1 pixel; the other end may take as
  // much, so both segments need 2. Tiny insets pass, which lets finely divided curves through.
  const float inset = std::sqrt((1 - cosine) / (1 + cosine)) * (half + MARGIN);
  return inset * 2 <= std::min(a.length, b.length) || inset < 0.05f;
}

bool laySegments(std::span<const Point> points, bool closed, const Nib& pen,
                 std::vector<Brush::Segment>& segments) {
  segments.clear();
  // A closed contour has one segment more, from the last point back to the first: 3 points give 3
  // instead of 2. The join at that seam is tested at the end.
  for (size_t i = 1; i < points.size() + closed; ++i) {
    const Point from = points[i - 1], to = points[i % points.size()], way = to - from;
    const float pixels = length(way);
    const Point along = way * (1 / pixels);
    segments.push_back({from, to, along, pixels, pen.halfWidth(along)});
    if (i > 1 && !joinsWell(segments[i - 2], segments[i - 1], pen.join)) return false;
  }
  return !closed || joinsWell(segments.back(), segments.front(), pen.join);
}

}  // namespace

// A polyline as a band of joined quads, without overlaps. False, with nothing drawn, where it can't be one.
bool Brush::strip(std::span<const Point> points, bool closed, const Nib& pen) {
  static std::vector<Segment> segments;
  if (!laySegments(points, closed, pen, segments)) return false;
  Segment &first = segments.front(), &last = segments.back();

  // Broad ends get an edge of their own, for which the band ends a pixel early where it is cut off.
  if (!closed && (pen.cap != Paint::BUTT || first.half > 1)) {
    const float early = pen.cap == Paint::BUTT ? 1 : 0;
    // Still ahead of the first vertex, so that stroke can fill this contour instead. A single
    // segment loses length at both ends.
    if (early * 2 > std::min(first.length, last.length)) return false;
    first.from = first.from + first.along * early;
    last.to = last.to - last.along * early;
    cap(first.from, first.along * -1, first.half, pen.cap, early);
    cap(last.to, last.along, last.half, pen.cap, early);
  }

  float area = 0;
  uint32_t start = 0;
  bool linked = false;  // to the corners at start
  for (size_t i = 0; i < segments.size(); ++i) {
    const Segment& here = segments[i];
    const float reach = 2 * (here.half + MARGIN);
    Bounds around;
    around.include(here.from), around.include(here.to);
    around = {around.left - reach, around.top - reach, around.right + reach, around.bottom + reach};
    // A segment outside the clip adds no corners, so the next one that shows must lay its own
    // start.
    if (!around.meets(clip.bounds)) {
      linked = false;
      continue;
    }
    // At a free end the segment stands in for the missing neighbour, which puts the corners square
    // to it.
    const Segment& before = i > 0 ? segments[i - 1] : closed ? last : here;
    const Segment& after = i + 1 < segments.size() ? segments[i + 1] : closed ? first : here;
    if (!linked) start = bandCorners(here.from, before, here, here.half);
    const uint32_t end = bandCorners(here.to, here, after, here.half);
    // Both triangles name a corner of end last, and the last corner decides the shape, so a
    // segment keeps its own half width though it shares corners with the next.
    addTriangles({start, start + 1, end + 1, start, end + 1, end});
    start = end, linked = true;
    area += here.length * here.half * 2;
  }
  finish(draw::EDGE, area);
  return true;
}

// The two corners where one segment goes over into the next. Their shape is that of the segment they end.
uint32_t Brush::bandCorners(Point middle, const Segment& a, const Segment& b, float shownHalf) {
  const float half = (a.half + b.half) / 2, v = 1 + MARGIN / half;
  // The corners lie on the bisector, at half + MARGIN straight ahead and 1.41 times that at a
  // right angle. A full reversal would make the divisor 0, but joinsWell turns it down.
  const Point side = quarterTurn(a.along + b.along) * ((half + MARGIN) / (1 + dot(a.along, b.along)));
  const Shape shape{0, 0, 1 / shownHalf, 1 / shownHalf};
  const uint32_t first = addVertex({middle + side, {0, v}}, shape);
  addVertex({middle - side, {0, -v}}, shape);
  return first;
}

// The end of a band, as half a box that begins at this point.
void Brush::cap(Point from, Point outward, float half, Paint::Cap cap, float reach) {
  // The reach passed in counts only for BUTT; other ends stick out by half. The near side has u =
  // 0, the middle of a box, so no edge shows where the band begins.
  if (cap != Paint::BUTT) reach = half;
  const float radius = cap == Paint::ROUND ? half : 0.5f;
  const Shape shape{reach / radius - 1, half / radius - 1, 1 / radius, 1 / radius};
  const Point side = quarterTurn(outward) * (half + MARGIN), end = from + outward * (reach + MARGIN);
  const float u = (reach + MARGIN) / radius, v = (half + MARGIN) / radius;
  quad({{from - side, {0, -v}}, {end - side, {u, -v}}, {end + side, {u, v}}, {from + side, {0, v}}}, shape);
}

void Brush::pixels(const CoveragePiece& p, const Shape& shape) {
  const float left = float(p.x), top = float(p.y), right = float(p.x + p.width),
              bottom = float(p.y + p.height);
  const float u = float(p.u), v = float(p.v);
  // In a mask, u and v advance pixel for pixel with the quad; a solid piece has the same values at
  // all corners.
  const float w = shape.hole == Shape::MASK ? float(p.width) : 0, h = w > 0 ? float(p.height) : 0;
  quad({{{left, top}, {u, v}},
        {{right, top}, {u + w, v}},
        {{right, bottom}, {u + w, v + h}},
        {{left, bottom}, {u, v + h}}},
       shape);
}

void Brush::all() {
  const Bounds& b = clip.bounds;
  const Point half{(b.right - b.left) / 2, (b.bottom - b.top) / 2};
  const Shape endless{0, 0, 1e-5f, 1e-5f};  // a neighbour's program may test it
  if (ink.gradient && spread({{b.left + half.x, b.top + half.y}, {1, 0}, half, {}}, endless)) return;
  quad({{{b.left, b.top}, {}}, {{b.right, b.top}, {}}, {{b.right, b.bottom}, {}}, {{b.left, b.bottom}, {}}},
       {});
  finish(0, (b.right - b.left) * (b.bottom - b.top));
}

void Brush::masks(std::span<const CoveragePiece> pieces) {
  for (const CoveragePiece& piece : pieces) pixels(piece, {0, 0, 1, 1, Shape::MASK});
  finish(draw::MASK, 0);
}

void Brush::fill(const Outline& outline, bool evenOdd) {
  const Bounds around = outline.bounds();
  if (!around.meets(clip.bounds)) return;
  // The whole pixels that both outline and clip touch: 10.3 to 20.2 becomes 10 to 21.
  const PixelRect within{int(std::floor(std::max(around.left, clip.bounds.left))),
                         int(std::floor(std::max(around.top, clip.bounds.top))),
                         int(std::ceil(std::min(around.right, clip.bounds.right))),
                         int(std::ceil(std::min(around.bottom, clip.bounds.bottom)))};
  const Coverage& coverage = computeCoverage(outline, evenOdd, within);
  float area = 0;
  for (const CoveragePiece& piece : coverage.inside) {
    pixels(piece, {});
    area += float(piece.width * piece.height);
  }
  // Inner pieces and edges are finished apart, since only the edges need the mask feature.
  finish(0, area);
  masks(coverage.edges);
}
