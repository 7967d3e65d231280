// Turns outlines into exact coverage. Only the pixels along the edges are computed and go into the frame's
// mask page; the inside is a few plain rectangles. So a shape costs by its outline, not by its area, and
// needs no state of the renderer.
#pragma once

#include <vector>

#include "gfx/outline.h"

struct CoveragePiece {
  int x, y, width, height;  // pixels of the target
  int u, v;                 // texels of the mask page; not for a plain piece
};

struct PixelRect {
  int left, top, right, bottom;
};

struct Coverage {
  std::vector<CoveragePiece> edges, inside;
};

// Valid until the next call.
const Coverage& computeCoverage(const Outline& outline, bool evenOdd, const PixelRect& within);
