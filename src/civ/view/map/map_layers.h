// A picture of what is too slow to draw on the galaxy map in every frame. It reaches a little beyond the
// screen and follows the view, while the next one is painted a few pieces a frame.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "gfx/canvas.h"

class MapLayer {
 public:
  struct View {
    int width, height;
    Matrix toScreen;
  };
  struct Content {
    int64_t version;  // the picture is painted anew when this changes
    int step;         // and when this does: at once while the map rests, else beyond the tolerance
    int tolerance;
    int pieces;
    // Draws a piece in map units onto a picture of this zoom.
    std::function<void(Canvas& canvas, int piece, int step, float zoom)> paint;
  };

  // Pictures painted while the map moves have so many pixels per pixel of the screen.
  explicit MapLayer(float movingScale) : movingScale(movingScale) {}

  // Each frame: paints on. True when it shows another picture from now on.
  bool update(const View& view, const Content& content);
  bool hasBegun() const { return pending && !pending->painted; }  // a picture, in this frame
  void draw(Canvas& canvas, const View& view) const;
  void release() { shown = pending = {}; }

 private:
  struct Picture {
    BitmapPtr bitmap;
    float scale;
    int64_t version;
    int step;
    View view;
    int painted = 0;  // pieces
  };
  // How a picture lies on the screen now.
  struct Place {
    Matrix move;
    float zoom;       // since it was painted
    float overshoot;  // 0 within the screen it was painted for, 1 at the picture's edge

    bool fits() const { return zoom > 0.5f && zoom < 1.7f && overshoot <= 1; }
  };

  static Place place(const Picture& picture, const View& view);
  bool upToDate(const View& view, const Content& content) const;
  bool rests() const { return stillFrames >= 4; }
  void noteMovement(const View& view);
  static Picture begin(const View& view, const Content& content, float scale);
  static void paintPiece(Picture& picture, const Content& content);
  void advance(const View& view, const Content& content);

  const float movingScale;
  std::optional<Picture> shown, pending;
  Matrix lastView;
  int stillFrames = 0;
};
