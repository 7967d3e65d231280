#include "civ/view/figures/weapon_fire.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

float length(Vec2 v) { return std::hypot(v.x, v.y); }
Argb faded(Argb color, float alpha) { return Color::withAlpha(color, int(std::clamp(alpha, 0.0f, 255.0f))); }

}  // namespace

// Sizes in units of the interface.
void WeaponFire::disc(Vec2 at, float radius, Argb color) {
  paint.style = Paint::FILL;
  paint.color = color;
  canvas.drawCircle(at.x, at.y, radius * dp, paint);
}

void WeaponFire::ring(Vec2 at, float radius, float width, Argb color) {
  paint.style = Paint::STROKE;
  paint.strokeWidth = width * dp;
  paint.color = color;
  canvas.drawCircle(at.x, at.y, radius * dp, paint);
}

void WeaponFire::line(Vec2 from, Vec2 to, float width, Argb color) {
  paint.style = Paint::STROKE;
  paint.strokeCap = Paint::ROUND;
  paint.strokeWidth = width * dp;
  paint.color = color;
  canvas.drawLine(from.x, from.y, to.x, to.y, paint);
}

// Bursts of five tracers that scatter a little.
void WeaponFire::pointDefence(const Salvo& s, float t) {
  constexpr float EVERY = 0.2f, FLIGHT = 0.16f, APART = 0.03f, TRACER = 7;
  const Vec2 way = s.target - s.gun;
  const float distance = length(way), heading = std::atan2(way.y, way.x);
  for (int k = 0; k < 10 && s.start + EVERY * float(k) <= s.end; ++k) {
    for (int j = 0; j < 5; ++j) {
      const float q = (t - s.start - EVERY * float(k) - APART * float(j)) / FLIGHT;
      if (q < 0 || q > 1) continue;
      const float scatter = 0.025f * float((31 * k + 53 * j) % 9 - 4);
      const Vec2 to = Vec2::polar(heading + scatter), head = s.gun + to * (q * distance);
      line(s.gun + to * std::max(q * distance - TRACER * dp, 0.0f), head, 1.3f, 0xEEFFF2B0);
      if (q > 0.85f) disc(head, 1.6f, 0xAAFFE080);
    }
  }
}

// A glow gathers at the gun before each beam.
void WeaponFire::rail(const Salvo& s, float t, Argb color, float width) {
  constexpr float EVERY = 0.7f, CHARGE = 0.18f, BEAM = 0.28f;
  constexpr Argb WHITE = 0xFFFFFF;
  for (float shot = s.start; shot <= s.end; shot += EVERY) {
    const float age = t - shot;
    if (age > -CHARGE && age < 0) {
      const float q = (age + CHARGE) / CHARGE;
      disc(s.gun, 1 + 3 * q, faded(color, 192 * q));
    } else if (age >= 0 && age < BEAM) {
      const float q = 1 - age / BEAM;
      line(s.gun, s.target, 3 * width, faded(color, 48 * q));
      line(s.gun, s.target, width * (0.6f + 0.6f * q), faded(color, 255 * q));
      disc(s.target, 2 + 4 * (1 - q), faded(WHITE, 224 * q));
      disc(s.gun, 2.5f * q, faded(WHITE, 224 * q));
    }
  }
}

// In arcs to either side, with smoke behind them.
void WeaponFire::missiles(const Salvo& s, float t, int gun) {
  constexpr float EVERY = 0.45f, FLIGHT = 0.7f, FLASH = 0.45f, ARC = 38;
  constexpr int PUFFS = 9;
  const Vec2 way = s.target - s.gun, across = way.normal() * (1 / std::max(length(way), 1.0f));
  for (int m = 0; m < 4 && s.start + EVERY * float(m) <= s.end; ++m) {
    const float p = (t - s.start - EVERY * float(m)) / FLIGHT;
    const float side = (m + gun) % 2 ? -ARC * dp : ARC * dp;
    const Vec2 bend = s.gun + way * 0.5f + across * side;
    const auto at = [&](float x) {
      return s.gun * ((1 - x) * (1 - x)) + bend * (2 * x * (1 - x)) + s.target * (x * x);
    };
    if (p > 0 && p < 1) {
      for (int n = PUFFS - 1; n >= 0; --n)
        disc(at(std::max(p - 0.035f * float(n), 0.0f)), 1 + 0.25f * float(n),
             faded(0xB8B0A8, 112 * (1 - float(n) / PUFFS)));
      disc(at(p), 1.8f, 0xFFFFE0A0);
    } else if (const float q = (p - 1) / FLASH; q >= 0 && q < 1) {
      disc(s.target, 3 + 9 * q, faded(0xFFB060, 192 * (1 - q)));
      ring(s.target, 5 + 14 * q, 1.4f, faded(0xFFE0A0, 224 * (1 - q)));
    }
  }
}

void WeaponFire::plasma(const Salvo& s, float t, Argb color, bool streaks) {
  constexpr float EVERY = 0.38f, FLIGHT = 0.34f, STREAK = 6;
  const Vec2 way = s.target - s.gun;
  for (float shot = s.start; shot <= s.end; shot += EVERY) {
    const float w = (t - shot) / FLIGHT;
    if (w < 0 || w > 1.25f) continue;
    if (w > 1) {
      const float q = 4 * (w - 1);
      disc(s.target, 3 + 4 * q, faded(color, 144 * (1 - q)));
      continue;
    }
    const Vec2 bolt = s.gun + way * w;
    if (streaks) {
      line(bolt - way * (STREAK * dp / std::max(length(way), 1.0f)), bolt, 2, faded(color, 0xF0));
    } else {
      disc(bolt, 4.2f, faded(color, 0x50));
      disc(bolt, 1.7f, 0xF0FFD0C0);
    }
  }
}

void WeaponFire::blast(Vec2 at, float age, Argb color, float scale, Random dice) {
  constexpr float LIFE = 1.1f;
  constexpr int SPARKS = 12;
  if (age < 0 || age > LIFE) return;
  if (age < 0.25f) disc(at, (4 + 40 * age) * scale, faded(0xFFFFFF, 240 * (1 - 4 * age)));
  const float q = age / LIFE;
  disc(at, (6 + 16 * q) * scale, faded(0xFFB060, 112 * (1 - q)));
  ring(at, (8 + 26 * q) * scale, 1.5f, faded(0xFFE0B0, 208 * (1 - q)));
  for (int i = 0; i < SPARKS; ++i) {
    const float angle = TURN * float(i) / SPARKS + 0.5f * float(dice.nextDouble() - 0.5);
    const float distance = (18 + 22 * dice.nextFloat()) * scale * q * dp;
    disc(at + Vec2::polar(angle, distance), (1.6f - q) * scale + 0.3f / dp,
         faded(i % 3 ? 0xFFD8A0 : color, 224 * (1 - q)));
  }
}
