// The few strokes that all body art is made of. Gradients carry their own colours, so the paint under them
// stays opaque black.
#pragma once

#include <initializer_list>

#include "gfx/canvas.h"
#include "world/vec2.h"

using Color::withAlpha;

struct Brush {
  Canvas& canvas;
  Paint& paint;
  Path& path;

  void fill(Argb color) {
    paint.style = Paint::FILL;
    paint.color = color;
  }
  void stroke(float width, Argb color, Paint::Cap cap = Paint::BUTT) {
    paint.style = Paint::STROKE;
    paint.strokeWidth = width;
    paint.strokeCap = cap;
    paint.color = color;
  }
  void clear() {
    paint.clearShader();
    paint.style = Paint::FILL;
    paint.strokeCap = Paint::BUTT;
  }

  // A disc filled with a radial gradient of its own size.
  void glow(Vec2 at, float radius, std::initializer_list<Argb> colors, std::initializer_list<float> stops) {
    glow(at, radius, at, radius, colors, stops);
  }
  void glow(Vec2 at, float radius, Vec2 light, float reach, std::initializer_list<Argb> colors,
            std::initializer_list<float> stops) {
    fill(0xFF000000);
    paint.setShader(RadialGradient(light.x, light.y, reach, colors, stops));
    canvas.drawCircle(at.x, at.y, radius, paint);
    paint.clearShader();
  }

  // A beam from one width to another, coloured along its axis.
  void beam(Vec2 from, Vec2 to, Vec2 side, float w0, float w1, std::initializer_list<Argb> colors,
            std::initializer_list<float> stops) {
    path.reset();
    const auto corner = [this](Vec2 p) { path.lineTo(p.x, p.y); };
    corner(from + side * w0);
    corner(to + side * w1);
    if (w1 != 0) corner(to - side * w1);
    corner(from - side * w0);
    path.close();
    fill(0xFF000000);
    paint.setShader(LinearGradient(from.x, from.y, to.x, to.y, colors, stops));
    canvas.drawPath(path, paint);
    paint.clearShader();
  }

  // One that widens, with soft edges.
  void softBeam(Vec2 from, Vec2 to, float w0, float w1, std::initializer_list<Argb> colors,
                std::initializer_list<float> stops);

  void clipToDisc(Vec2 at, float radius) {
    canvas.save();
    path.reset();
    path.addCircle(at.x, at.y, radius);
    canvas.clipPath(path);
  }
};

// Eight thin spikes of light, four along the axes and four between them.
struct Needle {
  int alpha;
  float length, halfWidth;
};
void drawNeedles(Brush& brush, Argb rgb, Vec2 at, const Needle& axis, const Needle& diagonal);
void drawWhiteDwarf(Brush& brush, int64_t seed, float density, int frame, Vec2 at, float r);
void drawNeutronStar(Brush& brush, int64_t seed, bool magnetar, bool hybrid, float density, int frame,
                     Vec2 at, float r);
void drawBlackHole(Brush& brush, int64_t seed, bool supermassive, float density, float frame, Vec2 at,
                   float r);
