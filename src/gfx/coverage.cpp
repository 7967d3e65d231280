#include "gfx/coverage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <utility>

using draw::Point;

namespace {

constexpr int TILE = 16;

// Each edge leaves in the cells it passes how much the coverage changes there against the cell to the left.
// Summed up along a row that gives the winding number, in fractions where an edge passes. A tile of cells
// that no edge has touched lies wholly inside or wholly outside.
class Accumulator {
 public:
  explicit Accumulator(const PixelRect& within);
  void addEdge(Point a, Point b);
  void sweep(bool evenOdd, Coverage& out);

 private:
  void addInside(Point a, Point b, float direction);
  void addToRow(int y, float x0, float x1, float height);
  void touch(int y, int firstCell, int lastCell);
  void sumRun(int column, int end, int band, bool evenOdd, std::array<float, TILE>& winding, Coverage& out);

  const int left, top, width, height;
  const int columns, stride;
  static std::vector<float> cells;  // all 0 between uses
  static std::vector<uint8_t> touched;
};

std::vector<float> Accumulator::cells;
std::vector<uint8_t> Accumulator::touched;

Accumulator::Accumulator(const PixelRect& r)
    : left(r.left),
      top(r.top),
      width(r.right - r.left),
      height(r.bottom - r.top),
      columns((width + 1) / TILE + 1),
      stride(columns * TILE) {
  const size_t bands = size_t(height + TILE - 1) / TILE;
  cells.resize(std::max(cells.size(), size_t(stride) * bands * TILE));
  touched.assign(size_t(columns) * bands, 0);
}

// Calls with the parts of a line on either side of x.
template <class Part>
void splitAt(float x, Point a, Point b, Part part) {
  if ((a.x < x) == (b.x < x)) return part(a, b);
  const Point crossing{x, a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x)};
  part(a, crossing);
  part(crossing, b);
}

void Accumulator::addEdge(Point a, Point b) {
  const Point origin{float(left), float(top)};
  a = a - origin, b = b - origin;
  const float direction = a.y < b.y ? 1 : -1;
  if (a.y > b.y) std::swap(a, b);
  const float right = float(width), bottom = float(height);
  if (!(b.y >= 0 && a.y < bottom)) return;
  const float slope = a.y < b.y ? (b.x - a.x) / (b.y - a.y) : 0;
  if (a.y < 0) a = {a.x - a.y * slope, 0};
  if (b.y > bottom) b = {b.x - (b.y - bottom) * slope, bottom};
  // What lies to the left still counts for its rows, so it is pressed onto the border.
  splitAt(0, a, b, [&](Point c, Point d) {
    splitAt(right, c, d, [&](Point e, Point f) {
      addInside({std::clamp(e.x, 0.0f, right), e.y}, {std::clamp(f.x, 0.0f, right), f.y}, direction);
    });
  });
}

void Accumulator::addInside(Point a, Point b, float direction) {
  const int last = std::min(int(b.y), height - 1);
  if (a.y == b.y) return touch(last, int(std::min(a.x, b.x)), int(std::max(a.x, b.x)));
  const float slope = (b.x - a.x) / (b.y - a.y);
  float x = a.x, y = a.y;
  for (int row = int(a.y); row <= last; ++row) {
    const float nextY = std::min(float(row + 1), b.y);
    const float nextX = nextY == b.y ? b.x : a.x + (nextY - a.y) * slope;
    addToRow(row, std::min(x, nextX), std::max(x, nextX), (nextY - y) * direction);
    x = nextX, y = nextY;
  }
}

// An edge that crosses part of a row between x0 and x1. Coverage up to x grows with the square of the way
// that the edge has come, and evenly from where it has ended.
void Accumulator::addToRow(int y, float x0, float x1, float covered) {
  const int first = int(x0), last = int(x1);
  float* cell = cells.data() + size_t(y) * size_t(stride) + first;
  const float rise = first < last ? covered / (2 * (x1 - x0)) : 0;
  float upToHere = 0, before = 0;
  for (int i = first; i <= last; ++i) {
    const float end = float(i + 1);
    const float upToEnd = i < last ? rise * (end - x0) * (end - x0) : covered * (end - (x0 + x1) / 2);
    const float here = upToEnd - upToHere;
    *cell++ += here - before;
    upToHere = upToEnd, before = here;
  }
  *cell += covered - before;
  touch(y, first, last + 1);
}

void Accumulator::touch(int y, int firstCell, int lastCell) {
  uint8_t* band = touched.data() + size_t(y / TILE) * size_t(columns);
  for (int column = firstCell / TILE; column <= lastCell / TILE; ++column) band[column] = 1;
}

float covered(float winding, bool evenOdd) {
  winding = std::fabs(winding);
  if (!evenOdd) return std::min(winding, 1.0f);
  const float odd = winding - 2 * std::floor(winding / 2);
  return odd > 1 ? 2 - odd : odd;
}

void Accumulator::sweep(bool evenOdd, Coverage& out) {
  constexpr int LONGEST_RUN = 64;
  for (int band = 0; band * TILE < height; ++band) {
    const uint8_t* flags = touched.data() + size_t(band) * size_t(columns);
    std::array<float, TILE> winding{};
    for (int column = 0, end; column < columns; column = end) {
      end = column + 1;
      while (end < columns && flags[end] == flags[column] && end - column < LONGEST_RUN) ++end;
      if (flags[column]) {
        sumRun(column, end, band, evenOdd, winding, out);
      } else if (covered(winding[0], evenOdd) > 0.5f) {
        const int x = column * TILE, y = band * TILE;
        out.inside.push_back(
            {left + x, top + y, std::min(end * TILE, width) - x, std::min(TILE, height - y), 0, 0});
      }
    }
  }
}

void Accumulator::sumRun(int column, int end, int band, bool evenOdd, std::array<float, TILE>& winding,
                         Coverage& out) {
  const int x = column * TILE, y = band * TILE, cellCount = (end - column) * TILE;
  const int rows = std::min(TILE, height - y);
  const draw::Recorder::MaskSpot spot = draw::Recorder::get().mask(cellCount, rows);
  for (int row = 0; row < rows; ++row) {
    float* cell = cells.data() + size_t(y + row) * size_t(stride) + x;
    uint8_t* texel = spot.texels + size_t(row) * draw::MASK_PAGE_WIDTH;
    float sum = winding[size_t(row)];
    for (int i = 0; i < cellCount; ++i) {
      sum += cell[i];
      cell[i] = 0;
      texel[i] = uint8_t(covered(sum, evenOdd) * 255 + 0.5f);
    }
    winding[size_t(row)] = sum;
  }
  if (x < width)
    out.edges.push_back({left + x, top + y, std::min(cellCount, width - x), rows, spot.u, spot.v});
}

}  // namespace

const Coverage& computeCoverage(const Outline& outline, bool evenOdd, const PixelRect& within) {
  static Coverage result;
  result.edges.clear(), result.inside.clear();
  Accumulator accumulator(within);
  for (const Outline::Contour& contour : outline.contours) {
    const auto points = outline.pointsOf(contour);
    Point before = points.back();
    for (const Point& p : points) {
      accumulator.addEdge(before, p);
      before = p;
    }
  }
  accumulator.sweep(evenOdd, result);
  return result;
}
