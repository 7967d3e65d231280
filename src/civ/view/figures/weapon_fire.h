// Shots and blasts of a fight, each as it looks at a moment: they move because the next frame asks for a
// later one. Places are on the screen, times in seconds of the fight.
#pragma once

#include "gfx/canvas.h"
#include "world/random.h"
#include "world/vec2.h"

class WeaponFire {
 public:
  WeaponFire(Canvas& canvas, float dp) : canvas(canvas), dp(dp) {}

  // From a gun to its target. No shot starts after the end; those under way finish.
  struct Salvo {
    Vec2 gun, target;
    float start = 0, end = 0;
  };
  void pointDefence(const Salvo& salvo, float t);
  void rail(const Salvo& salvo, float t, Argb color, float width);
  void missiles(const Salvo& salvo, float t, int gun);  // neighbouring guns fire them to different sides
  void plasma(const Salvo& salvo, float t, Argb color, bool streaks);  // else balls

  // The same dice at every moment keep its sparks on their ways.
  void blast(Vec2 at, float age, Argb color, float scale, Random dice);

 private:
  void disc(Vec2 at, float radius, Argb color);
  void ring(Vec2 at, float radius, float width, Argb color);
  void line(Vec2 from, Vec2 to, float width, Argb color);

  Canvas& canvas;
  const float dp;
  Paint paint;
};
