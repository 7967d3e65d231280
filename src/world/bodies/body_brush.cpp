#include "world/bodies/body_brush.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

// The edges are shaded round the point where they would meet. A mask has no colour of its own, so light that
// changes its colour on the way is drawn once for each.
void Brush::softBeam(Vec2 from, Vec2 to, float w0, float w1, std::initializer_list<Argb> colors,
                     std::initializer_list<float> stops) {
  constexpr float SOFT = 1.2f;  // how far the fading edge reaches, in half widths
  const float length = std::hypot(to.x - from.x, to.y - from.y), slope = (w1 - w0) / length;
  const Vec2 dir = (to - from) * (1 / length), side = dir.normal(), apex = from - dir * (w0 / slope);
  Matrix wedge;  // in its space the beam's edges lie at 45 degrees
  wedge.values = {dir.x, side.x * slope, apex.x, dir.y, side.y * slope, apex.y, 0, 0, 1};

  path.reset();
  for (const Vec2 p : {from + side * (SOFT * w0), to + side * (SOFT * w1), to - side * (SOFT * w1),
                       from - side * (SOFT * w0)})
    path.lineTo(p.x, p.y);
  path.close();
  for (const Argb* color = colors.begin(); color != colors.end(); ++color) {
    const auto alike = [color](Argb other) { return (other ^ *color) << 8 == 0; };
    int peak = 0;
    for (const Argb other : colors) {
      if (alike(other)) peak = std::max(peak, Color::alpha(other));
    }
    if (peak == 0 || std::any_of(colors.begin(), color, alike)) continue;
    const Argb full = *color | 0xFF000000;
    SweepGradient across(0, 0, {full, full, 0, 0, full, full}, {0, 0.06f, 0.139f, 0.861f, 0.94f, 1});
    across.setLocalMatrix(wedge);

    // The mask takes all steps of alpha, however faint the light: fewer would show.
    std::array<Argb, Shader::MAX_STOPS> share{};
    std::transform(colors.begin(), colors.end(), share.begin(), [&](Argb other) {
      return alike(other) ? Argb(Color::alpha(other) * 255 / peak) << 24 : 0;
    });
    fill(Argb(peak) << 24);
    paint.setShader(ComposeShader(
        across, LinearGradient(from.x, from.y, to.x, to.y, std::span(share).first(colors.size()),
                               std::span(stops.begin(), stops.size()))));
    canvas.drawPath(path, paint);
  }
  paint.clearShader();
}
