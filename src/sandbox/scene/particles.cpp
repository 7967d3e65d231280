// Points of light, and flashes.
#include <algorithm>
#include <cmath>

#include "sandbox/scene/effects.h"
#include "sandbox/scene/scene.h"

// With a body given, the place is stored as an offset from its centre; callers pass scene
// coordinates either way. A place that isn't finite, or a radius that isn't a number, adds
// nothing.
void Scene::addFx(Argb color, bool filled, double x, double y, double radius, float life, const BodyPtr& on) {
  if (!std::isfinite(x) || !std::isfinite(y) || std::isnan(radius)) return;
  if (on) x -= on->x, y -= on->y;
  fx.push_back({color, filled, x, y, radius, life, 0, on});
}

void Scene::addParticle(Argb color, double x, double y, double vx, double vy, float life) {
  Particles& p = particles;
  size_t at = size_t(p.count);
  if (p.count < Particles::MAX) {
    ++p.count;
  } else {
    at = size_t(p.next);
    p.next = (p.next + 1) % Particles::MAX;
  }
  p.x[at] = float(x);
  p.y[at] = float(y);
  p.vx[at] = float(vx);
  p.vy[at] = float(vy);
  // A life of 2 becomes 180 frames. life0 keeps that start value while life counts down.
  p.life[at] = p.life0[at] = life * 60 * 1.5f;
  p.color[at] = color;
  p.glow[at] = p.nextGlow;
}

void Scene::spray(int count, Argb color, double x, double y, double vx, double vy, double dirX, double dirY,
                  double minSpeed, double maxSpeed, double lifeScale) {
  const double toward = std::atan2(dirY, dirX);
  const Argb light = Color::lighten(color);
  for (; count > 0; --count) {
    // Directions scatter about dirX, dirY on a bell curve with a deviation of 0.9 radians, so a
    // few fly backward.
    const double angle = toward + 0.9 * rng.nextGaussian();
    const double speed = minSpeed + (maxSpeed - minSpeed) * rng.nextDouble();
    const float life = float((rng.nextDouble() + 0.5) * lifeScale);
    const Argb shade = rng.nextInt(4) == 0 ? light : color;
    addParticle(shade | 0xFF000000, x, y, vx + speed * std::cos(angle), vy + speed * std::sin(angle), life);
  }
}

void Scene::blastParticles(double x, double y, double radius, double strength) {
  Particles& p = particles;
  for (size_t i = 0; i < size_t(p.count); ++i) {
    const double dx = double(p.x[i]) - x, dy = double(p.y[i]) - y, d = std::sqrt(dx * dx + dy * dy);
    // The negated test also skips a distance that isn't a number; the lower bound keeps d from
    // dividing by zero.
    if (!(d >= 1e-6 && d <= radius)) continue;
    // Full strength near the centre, nothing at the rim. The division by d turns dx and dy into a
    // direction: radius 10, strength 4 and d 5 give 0.4, so a dx of 5 adds 2.
    const double kick = (1 - d / radius) * strength / d;
    p.vx[i] += float(dx * kick);
    p.vy[i] += float(dy * kick);
  }
}

std::vector<Pull> Scene::particlePulls() const {
  std::vector<Pull> pulls;
  const BodyPtr heavy = heaviest();
  for (const auto& body : bodies) {
    const Body& b = *body;
    if (b.mass >= 0.002 * heavy->mass)
      pulls.push_back({float(b.x), float(b.y), float(b.mass), 1, float(b.radius * b.radius)});
  }
  if (well.on) pulls.push_back({float(well.x), float(well.y), float(well.mass), float(WELL_SOFTENING2)});
  if (windStar && windStar->alive) {  // three times what a speck of rock feels
    const Body& star = *windStar;
    pulls.push_back({float(star.x), float(star.y), float(-3 * windAccel(star, 0.002, 1)), 1});
  }
  return pulls;
}

void Scene::updateParticles(double dt) {
  Particles& p = particles;
  if (p.count == 0) return;
  const size_t count = size_t(p.count);
  const std::vector<Pull> pulls = particlePulls();
  // Steps last at most 0.05 until dt passes 0.4, then eight longer ones must do: 0.22 gives five
  // of 0.044, and 0.8 gives eight of 0.1.
  const int steps = int(std::clamp(std::ceil(dt / 0.05), 2.0, 8.0));
  const float h = float(dt / steps);
  for (int step = 0; step < steps; ++step) {
    std::fill_n(p.ax.begin(), count, 0.0f);
    std::fill_n(p.ay.begin(), count, 0.0f);
    for (const Pull& pull : pulls) gravityKernels().particles(pull, p);
    for (size_t i = 0; i < count; ++i) {
      // Velocity first, then position with the new velocity: the reverse order would make orbits
      // steadily gain energy.
      p.vx[i] += h * p.ax[i];
      p.vy[i] += h * p.ay[i];
      p.x[i] += h * p.vx[i];
      p.y[i] += h * p.vy[i];
    }
  }

  size_t kept = 0;
  for (size_t i = 0; i < count; ++i) {
    if (!(--p.life[i] > 0)) continue;
    // Survivors slide down in order, and kept never passes i, so nothing unread is overwritten. ax
    // and ay stay behind because each step refills them.
    const auto keep = [i, kept](auto&... lanes) { ((lanes[kept] = lanes[i]), ...); };
    keep(p.x, p.y, p.vx, p.vy, p.life, p.life0, p.color, p.glow);
    ++kept;
  }
  p.count = int(kept);
  if (p.next >= p.count) p.next = 0;
}

void Scene::ageEffects() {
  for (const auto& body : bodies) {
    float& glow = body->feedGlow;
    // The + 1 lets the glow reach zero in the end: 1 drops to 0.988, and a faint glow still loses
    // 0.006 a frame.
    if (glow > 0) glow = std::max(0.0f, glow - 0.006f * (glow + 1));
  }
  std::erase_if(fx, [](Fx& flash) { return (flash.t += FRAME_SECONDS) > flash.life; });
}
