// What a paint's gradient looks like without looking each pixel's colour up: its colours stand at the corners
// of triangles, and go over in between.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <utility>
#include <vector>

#include "gfx/brush.h"
#include "gfx/polygon.h"

using draw::Affine;
using draw::Bounds;
using draw::length;
using draw::Point;
using draw::Shape;

namespace {

constexpr float FAR = 1e6f;  // in lengths of the gradient: beyond everything on a screen

// The colours from the beginning to the end of the plane.
struct Stops {
  struct Stop {
    float at;
    Channels color;
  };
  std::array<Stop, Shader::MAX_STOPS + 2> all;
  size_t count = 0;

  explicit Stops(const Paint& paint) {
    const Shader& shader = paint.shader;
    const float opacity = float(Color::alpha(paint.color)) / 255;
    const auto add = [&](float at, Argb color) { all[count++] = {at, channelsOf(color, opacity)}; };
    add(shader.kind == Shader::Kind::RADIAL ? 0 : -FAR, shader.colors[0]);
    for (size_t i = 0; i < shader.stopCount; ++i)
      add(std::max(shader.positions[i], all[count - 1].at), shader.colors[i]);
    add(FAR, shader.colors[shader.stopCount - 1u]);
  }

  bool isClear(size_t i) const { return all[i].color[3] < 0.5f && all[i + 1].color[3] < 0.5f; }
  uint32_t colorAt(float place) const;
  float piecesOfRings(float reach, float pixels) const;
};

uint32_t toBytes(const Channels& c) {
  const float perAlpha = c[3] > 0 ? 255 / c[3] : 0;
  const auto byte = [](float value) { return uint32_t(std::min(value + 0.5f, 255.0f)); };
  return byte(c[0] * perAlpha) | byte(c[1] * perAlpha) << 8 | byte(c[2] * perAlpha) << 16 | byte(c[3]) << 24;
}

uint32_t between(const Stops::Stop& a, const Stops::Stop& b, float at) {
  const float t = b.at > a.at ? std::clamp((at - a.at) / (b.at - a.at), 0.0f, 1.0f) : 1;
  Channels mixed;
  for (size_t i = 0; i < 4; ++i) mixed[i] = std::lerp(a.color[i], b.color[i], t);
  return toBytes(mixed);
}

uint32_t Stops::colorAt(float place) const {
  size_t i = 0;
  while (i + 2 < count && all[i + 1].at < place) ++i;
  return between(all[i], all[i + 1], place);
}

// How many straight pieces do for circles up to this reach: none is seen, by its place or by its colour.
float Stops::piecesOfRings(float reach, float pixels) const {
  constexpr float LEAST = 12;
  float most = LEAST;
  for (size_t i = 0; i + 1 < count && all[i].at < reach; ++i) {
    const auto& [from, color] = all[i];
    const auto& [to, next] = all[i + 1];
    float change = 0;
    for (size_t c = 0; c < 4; ++c) change = std::max(change, std::fabs(next[c] - color[c]));
    const float perPixel = change / (std::max(to - from, 1.0f / draw::RAMP_LENGTH) * pixels);
    const float off = std::clamp(1 / std::max(perPixel, 1e-3f), 0.15f, 0.5f);
    most = std::max(most, std::numbers::pi_v<float> / 2 * std::sqrt(std::min(to, reach) * pixels / off));
  }
  return most;
}

float cross(Point a, Point b) { return a.x * b.y - a.y * b.x; }

}  // namespace

// A gradient in a box, as polygons whose colours go over from corner to corner.
struct Brush::Spread {
  Brush& brush;
  const Box& box;
  const Shape& shape;
  const Stops& stops;
  const Bounds room;  // that it takes on the target
  bool edge;          // its own needs to be smooth
  std::vector<Point> polygon;
  float area = 0;

  std::array<Point, 4> corners() const {
    return {
        {{room.left, room.top}, {room.right, room.top}, {room.right, room.bottom}, {room.left, room.bottom}}};
  }

  // Between two stops; place tells where a point lies on the way through the gradient.
  template <class Place>
  void lay(size_t stop, Place place) {
    cutTo(polygon, room);
    if (polygon.size() < 3) return;
    for (Point& p : polygon)  // no digit beyond it, which would have it cut again
      p = {std::clamp(p.x, room.left, room.right), std::clamp(p.y, room.top, room.bottom)};
    const Point across = box.along * shape.perPixelX, down = quarterTurn(box.along) * shape.perPixelY;
    const uint32_t first = uint32_t(brush.pass.vertices.size());
    for (const Point& p : polygon) {
      const Point way = p - box.center;
      brush.ink.color = between(stops.all[stop], stops.all[stop + 1], place(p));
      brush.addVertex({p, {dot(way, across), dot(way, down)}}, shape);
    }
    for (uint32_t i = 2; i < polygon.size(); ++i) {
      brush.addTriangles({first, first + i - 1, first + i});
      area += std::fabs(cross(polygon[i - 1] - polygon[0], polygon[i] - polygon[0])) / 2;
    }
  }

  bool linear() {
    const auto place = [&](Point p) { return brush.ink.toPaint.map(p).x; };
    const auto all = corners();
    std::vector<Point> rest(all.begin(), all.end());
    for (size_t i = 0; i + 1 < stops.count; ++i) {
      const float to = stops.all[i + 1].at;
      if (to <= stops.all[i].at) continue;
      polygon = rest;
      cut(polygon, [&](Point p) { return to - place(p); });
      cut(rest, [&](Point p) { return place(p) - to; });
      if (!stops.isClear(i)) lay(i, place);
    }
    return true;
  }

  bool radial() {
    constexpr float PIECE = 100;  // as many pixels take as long as a piece of a ring
    const Affine& toPaint = brush.ink.toPaint;
    Affine fromPaint;
    if (!toPaint.invert(fromPaint)) return false;
    const float pixels = std::max(length({fromPaint.a, fromPaint.b}), length({fromPaint.c, fromPaint.d}));
    float reach = 0;
    for (const Point& corner : corners()) reach = std::max(reach, length(toPaint.map(corner)));
    if (const float rim = ownRim(pixels); rim > 0) {
      edge = stops.colorAt(rim) >> 24 != 0;  // where it has faded away nobody sees one
      reach = std::min(reach, edge ? rim + 2 / pixels : rim);
    }
    const float pieces = stops.piecesOfRings(reach, pixels);
    if (pieces * PIECE * float(stops.count) > (room.right - room.left) * (room.bottom - room.top))
      return false;
    layRings(fromPaint, reach, int(pieces) + 1);
    return true;
  }

  // The radius of a disc around the gradient's own middle, in the gradient's space; 0 for any other shape.
  float ownRim(float pixels) const {
    constexpr float SAME = 0.1f;  // pixels
    const Affine& toPaint = brush.ink.toPaint;
    const float rim = length(toPaint.mapVector(box.along * box.half.x));
    const float other = length(toPaint.mapVector(quarterTurn(box.along) * box.half.y));
    const bool own = box.radius == box.half && length(toPaint.map(box.center)) * pixels < SAME &&
                     std::fabs(rim - other) * pixels < SAME;
    return own ? rim : 0;
  }

  // Of straight pieces, which lie as far within the circles as without.
  void layRings(const Affine& fromPaint, float reach, int pieces) {
    const float half = std::numbers::pi_v<float> / float(pieces), flat = std::cos(half);
    const float outward = 2 / (1 + flat);
    std::vector<Point> spokes;  // between the pieces
    for (int i = 0; i < pieces; ++i) {
      const float angle = half * float(2 * i - 1);
      spokes.push_back(Point{std::cos(angle), std::sin(angle)} * outward);
    }
    for (size_t i = 0; i + 1 < stops.count; ++i) {
      const float from = std::min(stops.all[i].at, reach), to = std::min(stops.all[i + 1].at, reach);
      if (to <= from || stops.isClear(i)) continue;
      for (int piece = 0; piece < pieces; ++piece) {
        const float angle = half * float(2 * piece);
        const Point before = spokes[size_t(piece)], after = spokes[size_t(piece + 1) % spokes.size()];
        polygon.assign({fromPaint.map(before * to), fromPaint.map(after * to), fromPaint.map(after * from)});
        if (from > 0) polygon.push_back(fromPaint.map(before * from));
        const Point middle = Point{std::cos(angle), std::sin(angle)} * (1 / (flat * outward));
        lay(i, [&](Point p) { return dot(brush.ink.toPaint.map(p), middle); });
      }
    }
  }
};

bool Brush::spread(const Box& box, const Shape& shape) {
  constexpr float LEAST = 4096;  // pixels
  if (shape.hole != Shape::FULL) return false;
  const bool plain = box.isWhole() && box.radius == Point{};
  const float margin = plain ? 0 : 1;
  Bounds room = box.bounds();
  room = {room.left - margin, room.top - margin, room.right + margin, room.bottom + margin};
  room.intersect(clip.bounds);
  if (room.isEmpty() || (room.right - room.left) * (room.bottom - room.top) < LEAST) return false;

  const Ink whole = ink;
  const bool radial = ink.gradient->shader.kind == Shader::Kind::RADIAL;
  const Stops stops(*ink.gradient);
  ink.look.features = 0, ink.ramp = 0;
  Spread spread{*this, box, shape, stops, room, !plain, {}};
  const bool done = radial ? spread.radial() : spread.linear();
  if (done) finish(draw::DITHER | (spread.edge ? draw::EDGE : 0), spread.area);
  ink = whole;
  return done;
}

void Brush::triangles(std::span<const Point> corners) {
  const Ink whole = ink;
  std::optional<Stops> stops;
  if (ink.gradient) {
    stops.emplace(*ink.gradient);
    ink.look.features = 0, ink.ramp = 0;
  }
  const auto color = [&](Point p) {
    if (!stops) return whole.color;
    const Point at = ink.toPaint.map(p);
    return stops->colorAt(ink.gradient->shader.kind == Shader::Kind::LINEAR ? at.x : length(at));
  };
  float area = 0;
  for (size_t i = 0; i + 2 < corners.size(); i += 3) {
    std::array<Point, 3> p{corners[i], corners[i + 1], corners[i + 2]};
    if (cross(p[1] - p[0], p[2] - p[0]) < 0) std::swap(p[1], p[2]);
    const float twice = cross(p[1] - p[0], p[2] - p[0]);
    Bounds reach;
    for (const Point& corner : p) reach.include(corner);
    if (!(twice > 0.01f && twice < FAR * FAR) || !reach.meets(clip.bounds)) continue;
    facet(p, {color(p[0]), color(p[1]), color(p[2])});
    area += twice / 2;
  }
  finish(draw::FACET, area);
  ink = whole;
}

// Soft edges reach half a pixel beyond the sides. Sharp corners would reach much farther, so they are cut
// off.
void Brush::facet(const std::array<Point, 3>& p, const std::array<uint32_t, 3>& colors) {
  const float twice = cross(p[1] - p[0], p[2] - p[0]);
  std::array<Point, 3> along;   // from each corner to the next
  std::array<float, 3> height;  // above the side that begins there
  for (size_t k = 0; k < 3; ++k) {
    const Point way = p[(k + 1) % 3] - p[k];
    along[k] = way * (1 / length(way));
    height[k] = twice / length(way);
  }
  // Thinner than a pixel: as much light, spread over a whole one.
  const float light = std::min({height[0], height[1], height[2], 1.0f});
  const Shape shape{height[1], height[2], height[0], 0};
  const uint32_t first = uint32_t(pass.vertices.size());
  const auto add = [&](Point at) {
    addVertex({at, {cross(p[2] - p[1], at - p[1]) / twice, cross(p[0] - p[2], at - p[2]) / twice}}, shape);
  };
  for (size_t k = 0; k < 3; ++k) {
    const Point in = along[(k + 2) % 3], out = along[k];
    const Point toIn = quarterTurn(in) * -0.5f, toOut = quarterTurn(out) * -0.5f;
    const float cosine = dot(in, out);
    ink.color = light < 1 ? timesAlpha(colors[k], light) : colors[k];
    if (cosine > -0.6f) {
      add(p[k] + (toIn + toOut) * (1 / (1 + cosine)));
    } else {
      add(p[k] + toIn + in * 0.5f);
      add(p[k] + toOut - out * 0.5f);
    }
  }
  for (uint32_t k = first + 2; k < pass.vertices.size(); ++k) addTriangles({first, k - 1, k});
}
