// Outlines as polygons in the pixels of their target: what paths become before they are drawn.
#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "gfx/paint.h"
#include "gfx/path.h"
#include "platform/graphics/gfx_record.h"

class Outline {
 public:
  struct Contour {
    size_t first, count;
    bool closed;
  };
  std::vector<draw::Point> points;
  std::vector<Contour> contours;
  bool apart = false;  // no part of it comes near another, however broad the pen

  void clear() { points.clear(), contours.clear(), open = 0, apart = false; }
  void add(draw::Point p);  // to the open contour; leaves out points that nobody could tell apart
  void end(bool closed);    // drops a contour of less than two points
  std::span<const draw::Point> pointsOf(const Contour& c) const { return {points.data() + c.first, c.count}; }
  draw::Bounds bounds() const;

 private:
  size_t open = 0;  // first point of the open contour
};

// Whether the path is one oval, and which: by what makes it of the unit circle.
bool isOval(const Path& path, draw::Affine& circle);

void flatten(const Path& path, const draw::Affine& matrix, Outline& out);
// A piece of the ellipse that the matrix makes of the unit circle; angles in radians. The contour stays open.
void flattenArc(const draw::Affine& unitCircle, float start, float sweep, Outline& out);

// The cosine between two directions beyond which a mitred corner is cut off.
constexpr float SHARPEST_MITER = -0.875f;

// The pen on its way through the matrix: how broad it is on the screen depends on the direction.
struct Nib {
  Nib(const draw::Affine& matrix, const Paint& paint);

  float halfWidth(draw::Point direction) const;  // of a unit vector on the screen; at least half a pixel
  float lengthOf(draw::Point direction) const;   // of one pixel that way, in the drawing's own units

  bool isEven() const { return scale != 0; }  // as broad in every direction
  void makeWhole();                           // a fine one gets a whole number of pixels

  Paint::Cap cap;
  Paint::Join join;

 private:
  draw::Affine inverse;
  float half, scale;  // scale 0: it differs by direction
  float determinant;
};

// Cuts the contours into dashes. What lies outside of the visible part is passed over.
void dash(const Outline& in, const Dash& dash, const Nib& pen, const draw::Bounds& visible, Outline& out);

// The area that the pen covers, as polygons that all turn the same way: their union, filled by winding.
void strokeArea(const Outline& in, const Nib& pen, Outline& out);
