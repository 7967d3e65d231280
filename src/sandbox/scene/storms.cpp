// Stellar storms push what their front overtakes; stellar wind is a stream of particles.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "sandbox/scene/effects.h"
#include "sandbox/scene/scene.h"

namespace {
constexpr double TURN = 2 * std::numbers::pi;
}

// Speed 1 gives about 0.49. The clamp keeps the rate between about 0.245 and 0.98, so it is never
// zero where updateStorms divides by it.
float stormRate(double speed) { return float(std::sqrt(std::clamp(speed, 0.25, 4.0)) * 103 / 210); }

double stormFront(const Storm& s) {
  // The front covers the full reach in the first 45% of life and then stays there. It is fastest
  // at the start: half way through that time it is already at 0.59 of the reach.
  return s.reach * std::pow(std::min(1.0, double(s.age) / (double(s.life) * 0.45)), 0.75);
}

float stormGust(const Storm& s) {
  const float u = s.age / s.life;
  // Climbs from 0 to 1 in the first 6% of life, then falls in a straight line to 0 at the end; at
  // u = 0.53 it is 0.5.
  return u < 0.06f ? u / 0.06f : std::max(0.0f, 1 - (u - 0.06f) / 0.94f);
}

void Scene::addStorm(const BodyPtr& star, Argb color, double reach, double power, float life) {
  storms.push_back({star, color, reach, power, 0, life});
}

void Scene::updateStorms(double speed) {
  if (storms.empty()) return;
  const float rate = stormRate(speed);
  // Storms whose star is null or dead go first, because the loop below reads the star without a
  // check.
  std::erase_if(storms, [rate](Storm& s) {
    s.age += rate * FRAME_SECONDS;
    return s.age >= s.life || !s.star || !s.star->alive;
  });
  for (const Storm& s : storms) {
    const double front = stormFront(s), push = s.power * double(stormGust(s));
    // Shares the push out over the calls of half a life, so a slower rate means more but weaker
    // pushes: life 4 at rate 0.5 gives 240.
    const double frames = double(s.life * 60) * 0.5 / double(rate);
    for (const auto& body : bodies) {
      Body& b = *body;
      if (b.isStar || b.fallInto) continue;
      const double dx = b.x - s.star->x, dy = b.y - s.star->y, r = std::hypot(dx, dy);
      if (!(r >= 1e-6 && r <= front)) continue;
      const double hold = b.small || b.type == World::COMET ? 0.3 : b.craftKind ? 0.02 : 0.012;
      // 1 at the front, 0 from 8% of the reach away, so the push is tripled at the front itself.
      const double crest = std::max(0.0, 1 - std::fabs(front - r) / (s.reach * 0.08));
      const double f = push * hold * std::sqrt(s.star->mass / r) * (1 + 2 * crest) / frames *
                       std::max(0.3, 1 - r / s.reach);
      b.vx += dx / r * f;
      b.vy += dy / r * f;
    }
  }
}

void Scene::emitWind(int frame, bool thinWind) {
  for (const auto& body : bodies) {
    const Body& star = *body;
    if (!star.isStar || star.blackHole) continue;
    const bool strong = body == windStar;
    // The thin wind comes in turns and yields to load.
    if (!strong && (!thinWind || particles.count > 1500 || (frame + int(star.seed & 3)) % 3 != 0)) continue;
    const double base = 15 + 45 * std::sqrt(std::max(0.3, star.mass / 20000));
    const Argb rgb = star.starState == Body::NEUTRON_STAR ? 0xA0E8FF : Color::lighten(star.color);
    const Argb color = Color::withAlpha(rgb, strong ? 0xB0 : 0x50);
    for (int i = strong ? 14 : 1; i > 0; --i) {
      const double angle = TURN * rng.nextDouble();
      const double gust = rng.nextDouble();
      const float v = rng.nextFloat();
      const double speed = base * (strong ? 1.6 + gust : 0.8 + 0.5 * gust), c = std::cos(angle),
                   s = std::sin(angle);
      // Particles start 5% outside the surface and inherit the star's motion, so the stream stays
      // centred on a moving star.
      addParticle(color, star.x + c * 1.05 * star.radius, star.y + s * 1.05 * star.radius,
                  star.vx + c * speed, star.vy + s * speed, strong ? 0.9f + 0.6f * v : 0.7f + 0.5f * v);
    }
  }
}
