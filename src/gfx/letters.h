// Measures text and lays it out for one target.
#pragma once

#include <string_view>
#include <vector>

#include "gfx/coverage.h"
#include "gfx/outline.h"
#include "gfx/paint.h"

float letterWidth(const Paint& paint, char32_t character);

// Upright letters are pictures at their real size, on whole rows of pixels. What is turned or very large, and
// signs that no typeface has, are outlines.
struct Letters {
  std::vector<CoveragePiece> pictures;
  Outline outlines;

  void layOut(std::string_view text, float x, float y, const Paint& paint, const draw::Affine& matrix);
};
