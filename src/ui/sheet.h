// A canvas that keeps what is drawn on it. While a frame runs, layout code draws the interface here, with the
// verbs of Canvas, and registers its controls in the same lines, so that place and look are told once;
// whoever shows the frame draws the sheet on the screen. A frame that isn't shown costs no drawing.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "gfx/canvas.h"

class Sheet {
 public:
  void clear() { marks.clear(); }
  void draw(Canvas& canvas) const {
    for (const Mark& mark : marks) mark(canvas);
  }

  // Anything else. It runs when the frame is shown, so it owns or outlives what it shows, and changes
  // nothing.
  using Mark = std::function<void(Canvas&)>;
  void art(Mark mark) { marks.push_back(std::move(mark)); }

  void save() {
    art([](Canvas& c) { c.save(); });
  }
  void restore() {
    art([](Canvas& c) { c.restore(); });
  }
  void clipRect(const RectF& r) {
    art([r](Canvas& c) { c.clipRect(r); });
  }
  void drawLine(float x0, float y0, float x1, float y1, const Paint& paint) {
    art([=](Canvas& c) { c.drawLine(x0, y0, x1, y1, paint); });
  }
  void drawCircle(float cx, float cy, float radius, const Paint& paint) {
    art([=](Canvas& c) { c.drawCircle(cx, cy, radius, paint); });
  }
  void drawRect(float left, float top, float right, float bottom, const Paint& paint) {
    drawRect({left, top, right, bottom}, paint);
  }
  void drawRect(const RectF& r, const Paint& paint) {
    art([=](Canvas& c) { c.drawRect(r, paint); });
  }
  void drawRoundRect(const RectF& r, float rx, float ry, const Paint& paint) {
    art([=](Canvas& c) { c.drawRoundRect(r, rx, ry, paint); });
  }
  void drawOval(const RectF& oval, const Paint& paint) {
    art([=](Canvas& c) { c.drawOval(oval, paint); });
  }
  void drawPath(const Path& path, const Paint& paint) {
    art([=](Canvas& c) { c.drawPath(path, paint); });
  }
  void drawText(std::string_view text, float x, float y, const Paint& paint) {
    art([text = std::string(text), x, y, paint](Canvas& c) { c.drawText(text, x, y, paint); });
  }

 private:
  std::vector<Mark> marks;
};
