#include <algorithm>
#include <cmath>

#include "civ/view/figures/ship_art_figure.h"

namespace {

constexpr Argb WARHEAD = 0xFFFF7040;

float pulse(double t, double rate, float middle, float swing) {
  return middle + swing * float(std::sin(rate * t));
}

}  // namespace

// ---- drives

void ShipFigure::engines() {
  const float aft = hull.aft;
  switch (drive) {
    case Drive::CHEMICAL:
      for (const float y : {-1.9f, 1.9f}) {
        plume(d, {aft - 2.2f, y}, 13 * flicker, 2.4f, glow, core);
        bell({aft, y}, 2.2f, 1, 1.6f);
      }
      break;
    case Drive::ION:
      d.rect(paint[3], {aft - 1.2f, -3.2f, aft + 0.4f, 3.2f});
      for (const float y : {-2.4f, -0.8f, 0.8f, 2.4f}) {
        plume(d, {aft - 1.2f, y}, 20 * (0.95f + 0.05f * flicker), 0.8f, glow, core);
        d.rect(core, {aft - 1.4f, y - 0.5f, aft - 1, y + 0.5f});
      }
      break;
    case Drive::NUCLEAR:
      radiators();
      d.oval(paint[1], {aft - 5.4f, -2.4f, aft - 4.6f, 2.4f});
      plume(d, {aft - 6.6f, 0}, 15 * flicker, 2, glow, core);
      bell({aft - 5, 0}, 1.6f, 0.6f, 1.4f);
      break;
    case Drive::FUSION: {
      plume(d, {aft - 1.6f, 0}, 20 * flicker, 2.4f, glow, core);
      d.rect(paint[2], {aft - 1.8f, -2.8f, aft + 0.4f, -2.2f});
      d.rect(paint[2], {aft - 1.8f, 2.2f, aft + 0.4f, 2.8f});
      const RectF magnet(aft - 2.4f, -3.2f, aft - 1.2f, 3.2f);
      canvas.drawOval(magnet, d.pen(Drafter::blend(glow, 0x303040, 0.45f), 0.7f));
      canvas.drawOval(magnet, d.pen(withAlpha(glow, 0xE0), 0.25f));
      break;
    }
    case Drive::ANTIMATTER: {
      d.rect(paint[2], {aft - 8, -0.45f, aft + 0.5f, 0.45f});
      for (const float x : {aft - 3, aft - 6.5f}) {
        d.rounded(paint[1], {x - 0.5f, -2.2f, x + 0.5f, 2.2f}, 0.4f);
        d.rect(withAlpha(glow, 0xD0), {x - 0.12f, -2, x + 0.12f, 2});
      }
      const Vec2 flash{aft - 8.4f, 0};
      plume(d, flash, 26 * flicker, 1.9f, glow, 0xFFFFFFFF);
      d.glow(flash, 2.6f, {0xFFFFFFFF, withAlpha(glow, 0x80), 0}, {0, 0.4f, 1});
      break;
    }
    case Drive::KICK_AND_ION: boosters(); break;
  }
}

void ShipFigure::bell(Vec2 at, float length, float front, float back) {
  d.polygon(LinearGradient(0, at.y - back, 0, at.y + back, {paint[0], paint[2]}),
            {{at.x + 0.3f * length, at.y - front},
             {at.x - length, at.y - back},
             {at.x - length, at.y + back},
             {at.x + 0.3f * length, at.y + front}});
}

void ShipFigure::radiators() {
  const float aft = hull.aft;
  d.rect(paint[2], {aft - 5, -0.5f, aft + 0.5f, 0.5f});
  const Argb heat = withAlpha(0xFF6A40, pulse(t, 2, 144, 40));
  for (const float s : {-1.0f, 1.0f}) {
    d.polygon(
        0xFF5A3A34,
        {{aft - 0.5f, 0.5f * s}, {aft - 1.5f, 3.4f * s}, {aft - 3.6f, 3.4f * s}, {aft - 4.2f, 0.5f * s}});
    d.rect(heat, {aft - 3.4f, 1.2f * s - 0.2f, aft - 1.4f, 1.2f * s + 0.2f});
    d.rect(heat, {aft - 3.2f, 2.4f * s - 0.2f, aft - 1.7f, 2.4f * s + 0.2f});
  }
}

// To get away from a world, on the sides of an ion drive.
void ShipFigure::boosters() {
  const float aft = hull.aft;
  d.rect(paint[3], {aft - 1, -1.6f, aft + 0.4f, 1.6f});
  for (const float y : {-0.8f, 0.8f})
    plume(d, {aft - 1, y}, 17, 0.8f, ShipArt::driveGlow(Drive::ION), 0xFFE0F2FF);
  for (const float y : {-hull.half - 0.9f, hull.half + 0.9f}) {
    plume(d, {aft - 0.6f, y}, 11 * flicker, 1.8f, glow, core);
    d.rounded(0xFFDCD6CC, {aft + 0.2f, y - 1, aft + 7, y + 1}, 1);
    d.rect(0xFFB84A3A, {aft + 5, y - 1, aft + 5.6f, y + 1});
    bell({aft + 0.2f, y}, 0.8f, 0.6f, 1);
  }
}

// ---- weapons

void ShipFigure::turret(const Turret& turret, Vec2 at, float angle) {
  const float r = turret.radius;
  const bool heavy = turret.barrels <= 2;
  const Vec2 along = Vec2::polar(angle);
  d.disc(paint[3], at, r);
  d.disc(armour, at - Vec2{0.15f * r, 0.15f * r}, 0.68f * r);
  for (int i = 0; i < turret.barrels; ++i) {
    const float aside = (heavy ? 0.4f : 0.28f) * (float(i) - float(turret.barrels - 1) / 2);
    const Vec2 from = at + along.normal() * aside;
    d.line(0xFFD0DAE8, heavy ? 0.4f : 0.22f, from, from + along * turret.length);
  }
}

void ShipFigure::launchers(float x, float y, float halfLength) {
  d.rounded(paint[2], {x - halfLength, y - 0.9f, x + halfLength, y + 0.9f}, 0.3f);
  for (const float tube : {-0.5f, 0.0f, 0.5f}) d.disc(WARHEAD, {x + halfLength - 0.4f, y + tube}, 0.18f);
}

void ShipFigure::armament() {
  const float front = hull.front, back = hull.back, half = hull.half;
  switch (look.weapon) {
    case Weapon::MISSILES:
      for (int i = 0; i < 4; ++i) {
        const float x = front - 1.5f - 1.6f * float(i);
        for (const int side : {0, 1}) {
          const float y = side ? 1.15f : -1.15f;
          const bool open = (int(t) + 7 * i + 14 * side) % 5 == 0;
          d.rect(paint[3], {x - 0.65f, y - 0.65f, x + 0.65f, y + 0.65f});
          d.rect(open ? 0xFF2A3040 : Drafter::blend(look.accent, paint[1], 0.35f),
                 {x - 0.45f, y - 0.45f, x + 0.45f, y + 0.45f});
        }
      }
      for (const float y : {-0.78f * half, 0.78f * half}) launchers(back + 7, y, 2);
      break;
    case Weapon::RAILGUN: {
      const float breech = back + 5, muzzle = front + 9;
      d.rect(paint[3], {breech, -0.75f, muzzle, 0.75f});
      d.rect(0xFFB8C4D4, {breech, -0.65f, muzzle, -0.3f});
      d.rect(0xFFB8C4D4, {breech, 0.3f, muzzle, 0.65f});
      for (float x = breech + 1; x < muzzle - 1; x += 2.2f)
        d.rect(withAlpha(look.accent, 0xE0), {x, -0.95f, x + 0.7f, 0.95f});
      d.disc(withAlpha(Drafter::blend(look.accent, 0xFFFFFF, 0.6f), pulse(t, 4, 160, 60)), {muzzle, 0}, 0.6f);
      for (const float x : {front - 4, back + 6.5f}) {
        for (const float y : {-0.5f * half, 0.5f * half}) turret(HEAVY, {x, y}, aim);
      }
      break;
    }
    case Weapon::POINT_DEFENCE: {
      int i = 0;
      for (const Vec2 at : {Vec2{front - 1.5f, 0.45f}, Vec2{back + 6, 0.62f}, Vec2{0, 0.55f}}) {
        for (const float side : {-half, half}) turret(QUICK, {at.x, at.y * side}, tracking(i++));
      }
      d.disc(armour, {front + 1, 0}, 0.9f);
      d.disc(paint[3], {front + 1.2f, 0}, 0.45f);
      break;
    }
    default:
      d.disc(armour, {front - 2, 0}, 1.2f);
      d.disc(withAlpha(look.accent, 0xC0), {front - 2.2f, -0.2f}, 0.5f);
  }
}

// ---- holds, with the one weapon that such a ship may carry

void ShipFigure::hold() {
  const Hold hold{hull.back + 5, hull.front - 0.5f, Drafter::blend(look.cargo, 0, 0.1f),
                  Drafter::blend(look.cargo, paint[3], 0.78f)};
  switch (look.role) {
    case Vessel::MINER:
      drill();
      ore(hold);
      break;
    case Vessel::TANKER: tanks(hold); break;
    default: containers(hold);
  }
  const float mount = hull.back + 3.6f;
  if (look.weapon == Weapon::MISSILES) launchers(mount, 0, 1.4f);
  if (look.weapon == Weapon::RAILGUN) turret({2, 1.2f, 3.2f}, {mount, 0}, aim);
  if (look.weapon == Weapon::POINT_DEFENCE) turret(QUICK, {mount, 0}, tracking(0));
}

void ShipFigure::drill() {
  const float front = hull.front, back = front + 4.5f;
  d.polygon(0xFF8A8F98, {{front + 9.5f, 0}, {back, -1.6f}, {back, 1.6f}});
  const float turned = float(std::fmod(6 * t, 1.0));
  for (int i = 0; i < 3; ++i) {
    const float x = 1.5f * (turned + float(i)), half = 1.6f * (1 - x / 5);
    d.line(0xFF3A3E46, 0.22f, {back + x, -half}, {back + x + 0.8f, half});
  }
  for (const float s : {-1.0f, 1.0f}) {
    const Vec2 elbow{front + 4, 2.8f * s};
    d.line(paint[0], 0.45f, {front - 1, 0.7f * hull.half * s}, elbow);
    d.line(paint[0], 0.45f, elbow, {front + 6.5f, 2.2f * s});
  }
}

void ShipFigure::ore(const Hold& hold) {
  d.rounded(paint[3], {hold.back, -0.7f * hull.half, hold.front, 0.7f * hull.half}, 0.6f);
  const int lumps = int(std::lround(9 * look.load));
  const float span = hold.front - hold.back - 2.4f;
  for (int i = 0; i < 9; ++i) {
    const Argb color = i < lumps ? Drafter::blend(hold.full, i % 2 ? 0 : 0xFFFFFF, 0.2f) : hold.empty;
    d.disc(color, {hold.back + 1.2f + span * float(i % 3) * 0.5f, float(i / 3 - 1) * 0.42f * hull.half},
           0.75f + 0.08f * float(13 * i % 5));
  }
}

void ShipFigure::tanks(const Hold& hold) {
  const float r = std::min(0.82f * hull.half, 2.5f), pitch = (hold.front - hold.back) / 3;
  const int full = int(std::lround(3 * look.load + 0.01f));
  for (int i = 0; i < 3; ++i) {
    const float x = hold.back + pitch * (float(i) + 0.5f);
    const Argb color = i < full ? hold.full : hold.empty;
    canvas.drawCircle(x, 0, r,
                      d.fill(RadialGradient(
                          x - 0.35f * r, -0.35f * r, 1.3f * r,
                          {Drafter::blend(color, 0xFFFFFF, 0.45f), color, Drafter::blend(color, 0, 0.55f)})));
    d.ring(paint[3], 0.2f, {x, 0}, r);
    d.line(paint[3], 0.2f, {x - r, 0}, {x + r, 0});
  }
}

// Two to a row, filled from the bow.
void ShipFigure::containers(const Hold& hold) {
  const float length = hold.front - hold.back;
  const int rows = std::max(int(length / 2.3f + 0.01f), 2);
  const float pitch = length / float(rows), outer = 0.78f * hull.half;
  const int filled = int(std::lround(float(2 * rows) * look.load));
  for (int slot = 0; slot < 2 * rows; ++slot) {
    const int row = slot / 2, side = slot % 2;
    const float x = hold.front - float(row + 1) * pitch;
    const float top = side ? 0.15f : -outer, bottom = side ? outer : -0.15f;
    const bool full = slot < filled;
    d.rect(full ? Drafter::blend(hold.full, (row + side) % 2 ? 0 : 0xFFFFFF, 0.12f) : hold.empty,
           {x + 0.2f, top, x + pitch - 0.2f, bottom});
    if (full) d.rect(0x40000000, {x + 0.45f * pitch, top, x + 0.55f * pitch, bottom});
  }
}
