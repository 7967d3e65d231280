// Draws on the ground of one world: a point of the sphere knows where it appears, how squarely it faces the
// viewer, and how much of the star's light it gets. Everything fades in from the limb.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>

#include "civ/view/system/surface_sites.h"
#include "world/bodies/body_brush.h"

// A world's disc on the screen.
struct Globe {
  Vec2 at;      // pixels
  float r = 0;  // pixels
  Vec2 light;   // unit vector toward what lights it
  float turn = 0;

  struct Spot {
    Vec2 at;           // pixels
    Vec2 off;          // from the centre, in radii
    Vec2 east, south;  // unit steps over the ground, as they appear
    float depth = 0;   // 1 in front, 0 on the limb
    float height = 0;  // of the light over its horizon, -1 to 1

    bool hidden() const { return depth <= LIMB; }
    float fade() const { return std::clamp((depth - LIMB) * 5, 0.0f, 1.0f); }
    float day() const { return std::clamp((height + 0.25f) * 2.5f, 0.0f, 1.0f); }
    float night() const { return std::clamp((0.15f - height) * 2.2f, 0.0f, 1.0f); }
  };
  static constexpr float LIMB = 0.04f;

  Spot spot(GroundPoint p) const {
    const float sl = std::sin(p.lon + turn), cl = std::cos(p.lon + turn);
    const float sp = std::sin(p.lat), cp = std::cos(p.lat);
    const Vec2 off{sl * cp, sp}, east{cl, 0}, south{-sl * sp, cp};
    return {at + off * r, off, east, south, cl * cp, dot(off, light)};
  }
};

struct SurfacePainter : Brush {
  Globe globe;
  float dp;
  int frame;
  int phase;  // of its lights, so that worlds don't blink together

  void life(std::span<const GroundPoint> places);
  void cities(std::span<const GroundPoint> places, double millions, bool onWater);
  void fields(GroundPoint place);
  void road(GroundPoint from, GroundPoint to, bool damaged);
  void works(Works::Kind kind, bool damaged, GroundPoint place);
  void beyondLimb(Works::Kind kind, bool damaged, float degrees);

  // Into a piece of the ground as it appears, x to the east; the canvas is saved before.
  void layOnGround(const Globe::Spot& spot, float pixelsToUnit);
  // The same for the same number, from 0 to 1.
  static float jitter(int32_t n) {
    const uint32_t v = uint32_t(n) * 0x9E3779B1u;
    return float((v ^ (v >> 15)) & 0xFFFF) / 65535;
  }
};
