// The two layers of the sky behind everything: SimView::drawBackground shows both. The nebulae stand still
// while the view does.
#pragma once

#include "gfx/canvas.h"
#include "world/vec2.h"

class SimView;
struct Camera;

namespace Sky {
float wrapped(float place, float period);  // in a picture that repeats
Vec2 scroll(const Camera& camera);         // how far the nebulae have moved past, in pixels
void drawNebulae(const SimView& view, Canvas& canvas, Argb color);
void drawStars(const SimView& view, Canvas& canvas);
}  // namespace Sky
