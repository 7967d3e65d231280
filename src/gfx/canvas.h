// What all game code draws with. Every call appends to the frame being recorded; nothing is drawn until the
// frame is finished. The screen and each bitmap have a transform and clip of their own.
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "gfx/bitmap.h"
#include "gfx/geometry.h"
#include "gfx/paint.h"
#include "gfx/path.h"

class Canvas {
 public:
  Canvas();                           // the screen
  explicit Canvas(BitmapPtr target);  // starts from the identity, without a clip
  ~Canvas();

  // ---- state, balanced by the caller
  int save();
  void restore();
  // What is drawn until the matching restore appears as one picture of this opacity, wherever it lies.
  int saveLayerAlpha(const RectF& bounds, int alpha);
  void translate(float dx, float dy);
  void rotate(float degrees);
  void rotate(float degrees, float px, float py);
  void scale(float sx, float sy);
  void scale(float sx, float sy, float px, float py);
  void concat(const Matrix& matrix);
  bool clipRect(float left, float top, float right, float bottom);  // false when nothing is left to draw on
  bool clipRect(const RectF& r) { return clipRect(r.left, r.top, r.right, r.bottom); }
  bool clipPath(const Path& path);

  // ---- shapes; those that are empty or not finite draw nothing
  void drawColor(Argb color);
  void drawPoint(float x, float y, const Paint& paint);  // a dot with a round cap, else a square
  void drawLine(float x0, float y0, float x1, float y1, const Paint& paint);
  void drawLines(std::span<const float> xyxy, const Paint& paint);
  // Filled, by their corners. They may touch but not overlap: then they take much less than a path of them.
  void drawTriangles(std::span<const float> xyxyxy, const Paint& paint);
  void drawCircle(float cx, float cy, float radius, const Paint& paint);
  void drawRect(float left, float top, float right, float bottom, const Paint& paint);
  void drawRect(const RectF& r, const Paint& p) { drawRect(r.left, r.top, r.right, r.bottom, p); }
  void drawRoundRect(const RectF& rect, float rx, float ry, const Paint& paint);
  void drawOval(const RectF& oval, const Paint& paint);
  void drawArc(const RectF& oval, float startAngle, float sweepAngle, bool useCenter, const Paint& paint);
  void drawPath(const Path& path, const Paint& paint);

  // ---- pictures and text
  void drawBitmap(const BitmapPtr& bitmap, const RectF& src, const RectF& dst, const Paint* paint = nullptr);
  void drawBitmap(const BitmapPtr& bitmap, float left, float top, const Paint* paint = nullptr);
  void drawText(std::string_view text, float x, float y, const Paint& paint);  // y is the baseline

 private:
  struct Impl;
  Impl& state();
  std::unique_ptr<Impl> impl;
};
