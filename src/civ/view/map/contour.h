// Outlines of what a scalar field marks out on the galaxy map, smoothed into soft shapes.
#pragma once

#include <span>

#include "gfx/path.h"

// Values on (n + 1) × (n + 1) nodes, row by row; above 0 is inside.
struct FieldGrid {
  std::span<const float> values;
  int n = 0;
  double x = 0, y = 0, cell = 1;  // place of the first node, and how far apart they are
};

// Adds every closed outline of at least this area to both paths. Lines that end at the grid's rim go to the
// border alone. The fill gets the even-odd rule, so that holes stay open.
void traceContour(const FieldGrid& grid, double minArea, Path& fill, Path& border);
