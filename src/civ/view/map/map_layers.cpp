/*
 * Keeps a slow drawing as a bitmap and moves that with the view. Each update() notes whether the
 * map moved, drops an unfinished picture that no longer suits, and carries the work on by one step
 * if the shown picture is out of date. The finished picture replaces the shown one in a single
 * move, so draw() has no half painted one to show. While the map moves, pictures may be coarser
 * and further off; once it rests, an exact one is painted.
 */
#include "civ/view/map/map_layers.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

struct Margin {
  // For a screen 1000 wide this is 120 on either side. begin(), paintPiece() and draw() each work
  // it out from the picture's own view and must agree, or the picture would lie askew.
  explicit Margin(const MapLayer::View& view)
      : x(std::round(0.12f * float(view.width))), y(std::round(0.12f * float(view.height))) {}
  float x, y;
};

float zoomOf(const Matrix& m) { return std::hypot(m.values[0], m.values[3]); }

}  // namespace

void MapLayer::noteMovement(const View& view) {
  const auto &now = view.toScreen.values, &last = lastView.values;
  const auto change = [&](size_t i) { return std::abs(now[i] - last[i]); };
  // Estimates in pixels how far a zoom or turn shifts the far edge. From zoom 2 to 2.002 on a
  // screen 1000 wide it gives about 2, which counts as movement.
  const float turn = (change(0) + change(1) + change(3) + change(4)) /
                     std::max(1e-9f, std::abs(now[0]) + std::abs(now[1])) *
                     float(std::max(view.width, view.height));
  const bool moved = change(2) > 0.5f || change(5) > 0.5f || turn > 0.5f;
  stillFrames = moved ? 0 : std::min(stillFrames + 1, 4);
  lastView = view.toScreen;
}

MapLayer::Place MapLayer::place(const Picture& picture, const View& view) {
  Place now;
  Matrix back;
  // Undoes the view the picture was painted for and applies the present one. The inverse then
  // takes the screen's corners back into the painted view, to see how far they stick out.
  picture.view.toScreen.invert(now.move);
  now.move.postConcat(view.toScreen);
  now.move.invert(back);
  now.zoom = zoomOf(now.move);

  const float w = float(view.width), h = float(view.height);
  const float paintedW = float(picture.view.width), paintedH = float(picture.view.height);
  const Margin margin(picture.view);
  std::array<float, 8> corners{0, 0, w, 0, 0, h, w, h};
  back.mapPoints(corners);
  now.overshoot = 0;
  for (size_t i = 0; i < corners.size(); i += 2) {
    const float x = corners[i], y = corners[i + 1];
    now.overshoot = std::max({now.overshoot, std::max(-x, x - paintedW) / std::max(1.0f, margin.x),
                              std::max(-y, y - paintedH) / std::max(1.0f, margin.y)});
  }
  return now;
}

bool MapLayer::upToDate(const View& view, const Content& content) const {
  if (!shown || shown->version != content.version) return false;
  const Place now = place(*shown, view);
  // The next picture is begun with half the margin still in hand, since painting it takes several
  // frames.
  if (now.overshoot > 0.5f) return false;
  if (rests()) return shown->scale == 1 && shown->step == content.step && std::abs(now.zoom - 1) <= 0.005f;
  return now.zoom >= 0.92f && now.zoom <= 1.15f && std::abs(shown->step - content.step) <= content.tolerance;
}

MapLayer::Picture MapLayer::begin(const View& view, const Content& content, float scale) {
  const Margin margin(view);
  const auto pixels = [&](int side, float edge) {
    return std::max(1, int(std::round(scale * (float(side) + 2 * edge))));
  };
  const BitmapPtr bitmap = Bitmap::createBitmap(pixels(view.width, margin.x), pixels(view.height, margin.y));
  return {bitmap, scale, content.version, content.step, view};
}

void MapLayer::paintPiece(Picture& picture, const Content& content) {
  const Margin margin(picture.view);
  Matrix toPicture = picture.view.toScreen;
  toPicture.postTranslate(margin.x, margin.y);
  toPicture.postScale(picture.scale, picture.scale);
  Canvas canvas(picture.bitmap);
  canvas.concat(toPicture);
  // The step is the one noted in begin(), so all pieces match even if the content's step has moved
  // on.
  content.paint(canvas, picture.painted++, picture.step, zoomOf(picture.view.toScreen));
}

// A piece a frame, and the new picture before them: each may take some milliseconds.
void MapLayer::advance(const View& view, const Content& content) {
  if (!pending) {
    pending = begin(view, content, rests() ? 1 : movingScale);
    // Creating the bitmap is a frame's work by itself. With no pieces to paint the picture is
    // complete at once and falls through to the swap.
    if (content.pieces > 0) return;
  }
  if (pending->painted < content.pieces) paintPiece(*pending, content);
  if (pending->painted < content.pieces) return;
  shown = std::move(pending);
  pending.reset();
}

bool MapLayer::update(const View& view, const Content& content) {
  if (view.width < 1 || view.height < 1) return false;
  noteMovement(view);
  if (pending && (pending->version != content.version || !place(*pending, view).fits())) pending.reset();
  if (!pending && upToDate(view, content)) return false;
  advance(view, content);
  return !pending;
}

void MapLayer::draw(Canvas& canvas, const View& view) const {
  if (!shown) return;

  // One that no longer fits is still better than none until the next is ready.
  const Margin margin(shown->view);
  const Bitmap& bitmap = *shown->bitmap;
  canvas.save();
  canvas.concat(place(*shown, view).move);
  canvas.drawBitmap(
      shown->bitmap, {0, 0, float(bitmap.width), float(bitmap.height)},
      {-margin.x, -margin.y, float(shown->view.width) + margin.x, float(shown->view.height) + margin.y});
  canvas.restore();
}
