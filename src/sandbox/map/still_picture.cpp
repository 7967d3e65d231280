/*
 * Paints a layer straight to the canvas while its places move from one call to the next, and shows
 * it from a bitmap once they rest.
 */
#include "sandbox/map/still_picture.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

bool near(const StillPicture::Places& a, const StillPicture::Places& b) {
  constexpr float UNSEEN = 0.35f;  // pixels
  return std::ranges::equal(a, b, [](Vec2 p, Vec2 q) { return std::hypot(p.x - q.x, p.y - q.y) < UNSEEN; });
}

}  // namespace

void StillPicture::draw(Canvas& canvas, int width, int height, const Places& places,
                        const std::function<void(Canvas&)>& paint) {
  if (!near(places, std::exchange(seen, places))) {
    kept = false;
    return paint(canvas);
  }
  if (!picture || picture->width != width || picture->height != height) {
    picture = Bitmap::createBitmap(width, height);
    kept = false;
  }
  // Compared with the places last painted, not last seen, so slow drift adds up: at 0.1 pixels a
  // frame the fourth frame repaints.
  if (!kept || !near(places, painted)) {
    kept = true;
    painted = places;
    picture->eraseColor(0);
    Canvas onPicture(picture);
    paint(onPicture);
  }
  canvas.drawBitmap(picture, 0, 0);
}
