// The sky behind everything: nebulae rendered once into a repeating tile, and twinkling stars that scroll a
// little faster in front of them.
#include "sandbox/drawing/backdrop.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "sandbox/drawing/sky.h"
#include "sandbox/sim_view.h"
#include "world/random.h"

namespace {

constexpr int STARS = 450;
constexpr std::array<Argb, 6> NEBULA_COLORS{0x7A3CFF, 0x2A6BFF, 0x14B8C8, 0xC23C9E, 0x3C50C8, 0x8A2BE2};

float nebulaPeriod(int width, int height) { return 3 * float(std::max(width, height)); }

// Every copy of the nebulae that touches the square of one period, so that the tile repeats without a seam.
void paintNebulae(Canvas& canvas, const std::vector<Backdrop::Nebula>& nebulae, float period) {
  Paint paint(0xFF000000);
  for (const auto& nebula : nebulae) {
    for (int i = 0; i < 9; ++i) {
      // The nine values of i give the offsets -1, 0 and 1 in both directions: 5 gives 0 across and
      // 1 down.
      const float cx = nebula.x + float(i / 3 - 1) * period, cy = nebula.y + float(i % 3 - 1) * period;
      if (cx + nebula.r < 0 || cy + nebula.r < 0 || cx - nebula.r > period || cy - nebula.r > period)
        continue;
      canvas.save();
      // The gradient is centred on the origin, so the canvas moves instead of the circle.
      canvas.translate(cx, cy);
      paint.setShader(nebula.shader);
      canvas.drawCircle(0, 0, nebula.r, paint);
      canvas.restore();
    }
  }
}

// Half the screen's resolution: in a coarser tile the steps of such dark colours show as lines or blocks.
BitmapPtr paintTile(const std::vector<Backdrop::Nebula>& nebulae, float period, Argb color) {
  // A view of 1920 by 1080 has a period of 5760 and a tile of 2880 pixels.
  const int size = std::max(8, int(std::ceil(period / 2)));
  const BitmapPtr tile = Bitmap::createBitmap(size, size);
  Canvas canvas(tile);
  canvas.drawColor(color);
  // From here on the canvas takes coordinates of the period, whatever size the tile was rounded
  // to.
  canvas.scale(float(size) / period, float(size) / period);
  paintNebulae(canvas, nebulae, period);
  return tile;
}

// As large as the view has it, which is the dear part: so it is done once for many frames.
void paintNear(const Backdrop& backdrop, float period) {
  // Taken from the tile's real width, because rounding up makes it not quite 2; a fixed 2 would
  // open a gap between repeats.
  const float scale = period / float(backdrop.tile->width);
  Paint paint(0xFF000000);
  paint.shader = BitmapShader(backdrop.tile, TileMode::REPEAT, TileMode::REPEAT);
  Matrix place;
  place.setScale(scale, scale);
  place.postTranslate(-backdrop.nearAt.x, -backdrop.nearAt.y);
  paint.shader.setLocalMatrix(place);
  Canvas canvas(backdrop.near);
  canvas.drawColor(backdrop.tileColor);
  canvas.drawRect(0, 0, float(backdrop.near->width), float(backdrop.near->height), paint);
}

}  // namespace

Backdrop makeBackdrop(int width, int height) {
  Backdrop sky;
  // A fixed seed gives the same sky at each start. Stars and nebulae share the sequence, so one
  // more draw anywhere changes everything after it.
  Random rng(42);
  const float w = float(width), h = float(height);
  for (int i = 0; i < STARS; ++i) {
    Backdrop::Star star;
    // Spread over twice the view in both directions, the period at which drawStars wraps them.
    star.x = 2 * (rng.nextFloat() * w);
    star.y = 2 * (rng.nextFloat() * h);
    const float size = rng.nextFloat();
    // Squaring favours small stars: the range is 0.35 to 1.95, but a draw of 0.5 gives only 0.75.
    star.size = std::fma(size * size, 1.6f, 0.35f);
    star.phase = rng.nextFloat() * 6.28f;
    const float hue = rng.nextFloat();
    star.rgb = hue < 0.15f ? 0xA8C4FF : hue < 0.75f ? 0xF0F2FF : hue < 0.92f ? 0xFFF0C8 : 0xFFC8A0;
    sky.stars.push_back(star);
  }
  const float extent = std::max(w, h);
  for (Argb rgb : NEBULA_COLORS) {
    Backdrop::Nebula nebula;
    // Three times the longer side has to stay the same as nebulaPeriod, or the nebulae wouldn't
    // fill the tile evenly.
    nebula.x = 3 * extent * rng.nextFloat();
    nebula.y = 3 * extent * rng.nextFloat();
    nebula.r = std::fma(rng.nextFloat(), 0.5f, 0.35f) * extent;
    const int alpha = 22 + rng.nextInt(18);
    nebula.shader =
        RadialGradient(0, 0, nebula.r, {Color::withAlpha(rgb, alpha), Color::withAlpha(rgb, alpha / 3), 0});
    sky.nebulae.push_back(std::move(nebula));
  }
  // Clear up to 0.6 of a radius that is itself 0.6 of the diagonal; drawVignette relies on the
  // product, 0.36.
  sky.vignette = RadialGradient(w / 2, h / 2, 0.6f * std::hypot(w, h), {0, 0, 0x99000000}, {0, 0.6f, 1});
  return sky;
}

// The nebulae move by 1.5% of the camera's way in pixels; the stars in drawStars use 5%.
Vec2 Sky::scroll(const Camera& camera) {
  return {float(camera.camX * camera.zoom * 0.015), float(camera.camY * camera.zoom * 0.015)};
}

void SimView::drawBackground(Canvas& canvas, Argb color) const {
  Sky::drawNebulae(*this, canvas, color);
  Sky::drawStars(*this, canvas);
}

float Sky::wrapped(float place, float period) {
  // fmod keeps the sign of its first argument: -10 with a period of 100 leaves -10, which becomes
  // 90.
  const float rest = std::fmod(place, period);
  return rest < 0 ? rest + period : rest;
}

void Sky::drawNebulae(const SimView& view, Canvas& canvas, Argb color) {
  const int width = view.width, height = view.height;
  Backdrop& backdrop = view.backdrop;
  // Without stars makeBackdrop hasn't filled the backdrop yet. A changed view size isn't noticed
  // below, so it needs a new backdrop.
  if (backdrop.stars.empty() || width <= 0 || height <= 0) return;
  const float period = nebulaPeriod(width, height);
  // The background colour is painted into the tile, so a new colour needs a new tile, and the near
  // bitmap made from it goes too.
  if (!backdrop.tile || backdrop.tileColor != color) {
    backdrop.tile = paintTile(backdrop.nebulae, period, color);
    backdrop.tileColor = color;
    backdrop.near.reset();
  }

  // They change so little from pixel to pixel that nobody sees them move by whole ones.
  const Vec2 past = scroll(view.camera);
  const Vec2 at{std::floor(wrapped(past.x, period)), std::floor(wrapped(past.y, period))};
  constexpr float MARGIN = 32;
  // Where the view's corner lies in the near bitmap, which is 64 pixels larger than the view.
  // After painting it is at 32, so the sky can scroll 32 pixels any way before the next painting.
  // When the position wraps round the period, the jump falls outside and repaints as well.
  const Vec2 inNear = at - backdrop.nearAt;
  if (!backdrop.near || std::min(inNear.x, inNear.y) < 0 || std::max(inNear.x, inNear.y) > 2 * MARGIN) {
    backdrop.nearAt = at - Vec2{MARGIN, MARGIN};
    if (!backdrop.near)
      backdrop.near = Bitmap::createBitmap(width + int(2 * MARGIN), height + int(2 * MARGIN));
    paintNear(backdrop, period);
  }
  canvas.drawBitmap(backdrop.near, backdrop.nearAt.x - at.x, backdrop.nearAt.y - at.y);
}

void Sky::drawStars(const SimView& view, Canvas& canvas) {
  const Camera& camera = view.camera;
  const float w = float(view.width), h = float(view.height), density = view.density;
  const float sx = float(camera.camX * camera.zoom * 0.05), sy = float(camera.camY * camera.zoom * 0.05);
  const float clock = float(view.frameCount) * 0.03f * 0.35f;
  Paint& fillPaint = view.fillPaint;
  for (const auto& star : view.backdrop.stars) {
    // Wrapped over two views and moved back by half a view, so stars leave and enter beyond the
    // edges instead of popping up inside.
    const float x = wrapped(star.x - sx, 2 * w) - w / 2, y = wrapped(star.y - sy, 2 * h) - h / 2;
    if (x < 0 || y < 0 || x > w || y > h) continue;
    // The brightness swings between 0.76 and 1, each star at its own phase.
    const float bright = 0.88f + 0.12f * std::sin(clock + star.phase), size = star.size * density * 0.65f;
    if (star.size > 1.4f) {
      fillPaint.color = Color::withAlpha(star.rgb, int(40 * bright));
      canvas.drawCircle(x, y, star.size * density * 2.2f, fillPaint);
    }
    // Stars smaller than 1.2 pixels are drawn at 1.2 and made fainter instead: a size of 0.6 gets
    // half the alpha.
    fillPaint.color = Color::withAlpha(star.rgb, int(210 * bright * std::min(1.0f, size / 1.2f)));
    canvas.drawCircle(x, y, std::max(size, 1.2f), fillPaint);
  }
}

// The gradient is clear around the middle, so only the bands beyond that disc are drawn.
void SimView::drawVignette(Canvas& canvas) const {
  const float w = float(width), h = float(height), hw = w / 2, hh = h / 2;
  // The radius of the clear disc, less a pixel for rounding. In a view of 1600 by 1200 it is 719:
  // more than half the height but less than half the width, so the disc crosses the top and bottom
  // edges 396 pixels from the middle, and only the bands left of 404 and right of 1196 are drawn.
  const float clear = 0.36f * std::hypot(w, h) - 1;
  if (clear * clear >= hw * hw + hh * hh) return;
  fillPaint.color = 0xFF000000;
  fillPaint.setShader(backdrop.vignette);
  if (clear > hw) {
    const float d = std::sqrt(clear * clear - hw * hw);
    canvas.drawRect(0, 0, w, hh - d, fillPaint);
    canvas.drawRect(0, hh + d, w, h, fillPaint);
  } else if (clear > hh) {
    const float d = std::sqrt(clear * clear - hh * hh);
    canvas.drawRect(0, 0, hw - d, h, fillPaint);
    canvas.drawRect(hw + d, 0, w, h, fillPaint);
  } else {
    canvas.drawRect(0, 0, w, h, fillPaint);
  }
  // The paint is shared with other drawing, which would otherwise be filled with this gradient.
  fillPaint.clearShader();
}

void SimView::drawTopShade(Sheet& sheet) const {
  // The dense part ends at 0.6 of this, which is 0.9 of the top bar's height; below that it fades
  // to nothing.
  const float end = 1.5f * topBarH;
  fillPaint.style = Paint::FILL;
  fillPaint.color = 0xFF000000;
  // Dense as far as the labels reach: a star may fill the view behind them.
  fillPaint.setShader(LinearGradient(0, 0, 0, end, {0xE6060914, 0xC8060914, 0x00060914}, {0, 0.6f, 1}));
  sheet.drawRect(0, 0, float(width), end, fillPaint);
  fillPaint.clearShader();
}
