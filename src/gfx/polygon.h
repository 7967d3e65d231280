// Cutting convex polygons, whose corners are points or vertices, along straight lines. Neighbours that share
// a side still share it afterwards, to the last digit: else single pixels between them would be drawn twice
// or not at all.
#pragma once

#include <utility>
#include <vector>

#include "gfx/ink.h"

inline draw::Point placeOf(draw::Point p) { return p; }
inline draw::Point placeOf(const draw::Vertex& v) { return v.pos; }

inline draw::Point partWay(draw::Point a, draw::Point b, float t) { return a + (b - a) * t; }
inline draw::Vertex partWay(const draw::Vertex& a, const draw::Vertex& b, float t) {
  draw::Vertex v = a;
  v.pos = partWay(a.pos, b.pos, t);
  v.at = partWay(a.at, b.at, t);
  v.paint = partWay(a.paint, b.paint, t);
  if (a.color != b.color) v.color = mix(a.color, b.color, t);
  return v;
}

// Leaves the part on the inner side of a line; distance tells how far inside a place is.
template <class Corner, class Distance>
void cut(std::vector<Corner>& polygon, Distance distance) {
  static std::vector<Corner> rest;
  rest.clear();
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Corner *a = &polygon[i], *b = &polygon[(i + 1) % polygon.size()];
    float fromA = distance(placeOf(*a)), fromB = distance(placeOf(*b));
    if (fromA >= 0) rest.push_back(*a);
    if ((fromA >= 0) == (fromB >= 0)) continue;
    // Always from the same end, whichever neighbour asks.
    const draw::Point way = placeOf(*b) - placeOf(*a);
    if (way.x < 0 || (way.x == 0 && way.y < 0)) std::swap(a, b), std::swap(fromA, fromB);
    rest.push_back(partWay(*a, *b, fromA / (fromA - fromB)));
  }
  polygon.swap(rest);
}

template <class Corner>
void cutTo(std::vector<Corner>& polygon, const draw::Bounds& room) {
  draw::Bounds around;
  for (const Corner& corner : polygon) around.include(placeOf(corner));
  if (room.contains(around)) return;
  cut(polygon, [&](draw::Point p) { return p.x - room.left; });
  cut(polygon, [&](draw::Point p) { return room.right - p.x; });
  cut(polygon, [&](draw::Point p) { return p.y - room.top; });
  cut(polygon, [&](draw::Point p) { return room.bottom - p.y; });
}
