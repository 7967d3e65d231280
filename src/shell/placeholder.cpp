/*
 * Runs a small scene in a loop of its own until kx_platform_frame() returns false. Each step sets
 * the metrics and size, polls input, runs posted work and then draws, so a frame shows what its
 * own input changed. Dragging moves the centre and the wheel changes zoom; onDraw() works out the
 * positions anew from these and the time.
 */
#include "shell/placeholder.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "gfx/canvas.h"
#include "gfx/preferences.h"
#include "gfx/view.h"
#include "platform/platform.h"
#include "shell/console_osk.h"
#include "shell/console_pads.h"

namespace {

// A star with planets that can be dragged about and zoomed.
class PlaceholderView : public View {
 public:
  using View::View;

  void onDraw(Canvas& canvas) override {
    canvas.drawColor(0xFF05060F);
    // Counts drawn frames as sixtieths of a second, and stands still while the window is hidden.
    if (kx_window_shown()) time += 1 / 60.0;
    const float unit = context.metrics.density * zoom;
    disc(canvas, x, y, 40 * unit, 0xFFFFE9A0, 0x00FF9817);
    for (int i = 1; i <= 6; ++i) {
      // Outer planets turn more slowly, as in Kepler's third law: the fourth at 1 / 4^1.5, an
      // eighth of the first one's speed.
      const double angle = time * 1.5 / std::pow(i, 1.5);
      const float reach = (40 + 45 * float(i)) * unit;
      paint.style = Paint::STROKE;
      paint.color = 0x40FFFFFF;
      // Not scaled by zoom, so the rings keep their thickness.
      paint.strokeWidth = context.metrics.density;
      canvas.drawCircle(x, y, reach, paint);
      disc(canvas, x + reach * float(std::cos(angle)), y + reach * float(std::sin(angle)),
           float(4 + i) * unit, 0xFF468CFF, 0xFF10204A);
    }
  }

  bool onTouchEvent(const MotionEvent& event) override {
    if (event.action == MotionEvent::MOVE) {
      x += event.x() - lastX;
      y += event.y() - lastY;
    }
    // Noted for other actions too, so a drag starts from the press without a jump.
    lastX = event.x();
    lastY = event.y();
    return true;
  }

  float zoom = 1;

 protected:
  void onSizeChanged(int w, int h) override {
    x = float(w) / 2;
    y = float(h) / 2;
  }

 private:
  void disc(Canvas& canvas, float cx, float cy, float radius, Argb inner, Argb outer) {
    paint.style = Paint::FILL;
    paint.color = 0xFF000000;
    paint.setShader(RadialGradient(cx, cy, radius, {inner, outer}));
    canvas.drawCircle(cx, cy, radius, paint);
    // The rings share this paint and must not be drawn with the gradient.
    paint.clearShader();
  }

  Paint paint;
  double time = 0;
  float x = 0, y = 0, lastX = 0, lastY = 0;
};

struct Wheel : KeyReader {
  explicit Wheel(PlaceholderView& view) : view(view) {}
  bool generic(const MotionEvent& event) override {
    // Scroll steps multiply: +1 and then -1 returns to the same zoom unless a limit cut one short.
    view.zoom = std::clamp(view.zoom * std::pow(1.15f, event.scroll), 0.1f, 10.f);
    return true;
  }
  PlaceholderView& view;
};

}  // namespace

void playPlaceholder() {
  FileContext context(kx_fs_home_dir(), std::make_unique<CredentialStore>());
  PlaceholderView view(context);
  PadReader pad;
  Wheel wheel(view);
  LinkOverlay link;
  ConsoleOsk osk;
  ConsolePads pads(view, osk, pad, wheel, link);
  Canvas canvas;
  const auto step = [&] {
    context.metrics = {kx_screen_width(), kx_screen_height(), kx_screen_density()};
    view.consoleSetSize(kx_screen_width(), kx_screen_height());
    pads.poll();
    View::drainPosted();
    view.onDraw(canvas);
  };
  while (kx_platform_frame(step)) {}
}
