// Puts shapes in a resolved paint into a pass: everything that Canvas draws ends in one of these.
#pragma once

#include <array>
#include <initializer_list>
#include <span>

#include "gfx/coverage.h"
#include "gfx/ink.h"
#include "gfx/outline.h"
#include "platform/graphics/gfx_record.h"

struct Clip {
  draw::Bounds bounds;  // whole pixels
  bool cut = false;     // something may reach over the bounds that must not show there
  bool oval = false;    // only what lies in an ellipse shows
  draw::Affine toOval;  // makes it the unit disc
  draw::Point ovalPerPixel{1, 1};
};

class Brush {
 public:
  Brush(draw::Pass& pass, const Ink& ink, const Clip& clip)
      : pass(pass), ink(ink), clip(clip), firstIndex(pass.indices.size()) {}

  // A box with rounded corners, turned by the unit vector along its first side; a disc where the corners
  // meet. With a ring width only a frame of that width is drawn, inward from the edge; the radii must then be
  // equal.
  struct Box {
    draw::Point center, along{1, 0};
    draw::Point half, radius;
    float ring = 0;

    draw::Bounds bounds() const;
    bool isWhole() const;  // its sides lie between pixels
  };
  void box(const Box& box);

  void line(draw::Point a, draw::Point b, float half, Paint::Cap cap);
  void stroke(const Outline& outline, const Nib& pen);
  void fill(const Outline& outline, bool evenOdd);
  void masks(std::span<const CoveragePiece> pieces);
  void all();  // up to the clip
  void triangles(std::span<const draw::Point> corners);

  struct Segment;

 private:
  struct Spread;
  struct Corner {
    draw::Point pos, at;
  };
  bool fillsClip(const Box& box) const;
  // A plain colour takes a software renderer a quarter of what the pixels at an edge do. This draws a large
  // box whose sides lie between pixels so, but for its corners; false, with nothing drawn, for any other.
  bool plainBox(const Box& box);
  // Draws a gradient with its colours at the corners of triangles, which takes a software renderer less than
  // half of what it takes to look up each pixel's. False, with nothing drawn, where it isn't worth it.
  bool spread(const Box& box, const draw::Shape& shape);
  void facet(const std::array<draw::Point, 3>& corners, const std::array<uint32_t, 3>& colors);
  void quad(const Corner (&corners)[4], const draw::Shape& shape);
  uint32_t addVertex(const Corner& corner, const draw::Shape& shape);
  void addTriangles(std::initializer_list<uint32_t> indices);
  bool strip(std::span<const draw::Point> points, bool closed, const Nib& pen);
  uint32_t bandCorners(draw::Point middle, const Segment& a, const Segment& b, float shownHalf);
  void cap(draw::Point from, draw::Point outward, float half, Paint::Cap cap, float reach);
  void pixels(const CoveragePiece& piece, const draw::Shape& shape);
  // Makes a draw of the triangles added since the last one.
  void finish(uint16_t needs, float area);
  void cutTriangles();

  draw::Pass& pass;
  Ink ink;
  const Clip& clip;
  size_t firstIndex;    // of the draw being put together
  draw::Bounds bounds;  // of its corners
};
