// A layer of a map or the sky that fills the screen. While the view rests it is shown from a picture, which
// costs a fraction of drawing it; the galaxy turns so slowly that one is good for many frames.
#pragma once

#include <array>
#include <functional>

#include "gfx/canvas.h"
#include "world/vec2.h"

class StillPicture {
 public:
  // Some places of the layer on the screen: they tell how far it has moved.
  using Places = std::array<Vec2, 3>;

  void draw(Canvas& canvas, int width, int height, const Places& places,
            const std::function<void(Canvas&)>& paint);
  void renew() { kept = false; }  // it looks different now

 private:
  BitmapPtr picture;
  bool kept = false;  // the picture is up to date
  Places seen, painted;
};
