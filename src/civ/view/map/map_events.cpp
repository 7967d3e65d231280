/*
 * Draws the traces of events in two passes: drawBeneath() for encounters and novae, draw() for
 * glows. The first are read anew from the civilization's state in each pass. Glows are kept here
 * instead: glow() stores them with a start time, their look follows from their age, and frame()
 * removes those that have run out or belong to another game. MapPen supplies positions and the dp
 * size to both passes.
 */
#include "civ/view/map/map_events.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/civ.h"
#include "civ/rules/events/stars_meet.h"
#include "civ/rules/events/supernova.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/gas_cloud.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/figures/nebula.h"
#include "platform/platform.h"

namespace {

using Color::withAlpha;
constexpr float PI = std::numbers::pi_v<float>;

void shine(Canvas& canvas, Vec2 at, float radius, std::initializer_list<Argb> colors,
           std::initializer_list<float> stops) {
  Paint paint;
  paint.setShader(RadialGradient(at.x, at.y, radius, colors, stops));
  canvas.drawCircle(at.x, at.y, radius, paint);
}

// Eight thin rays, the long ones upright.
void sparkle(Canvas& canvas, Vec2 at, int alpha, Argb color, float length, float width) {
  Path ray;
  Paint paint;
  for (int i = 0; i < 8; ++i) {
    const bool slanted = i % 2;
    // Each ray is a triangle with its base across the centre and its tip outside. Even numbers
    // point along the axes; the odd ones between them are shorter, narrower and half as bright.
    const Vec2 way = Vec2::polar(float(i) * PI / 4), side = way.normal() * (width * (slanted ? 0.65f : 1));
    const Vec2 tip = at + way * (length * (slanted ? 0.45f : 1));
    const int a = std::clamp(slanted ? alpha / 2 : alpha, 0, 255);
    ray.reset();
    ray.moveTo(at.x + side.x, at.y + side.y);
    ray.lineTo(tip.x, tip.y);
    ray.lineTo(at.x - side.x, at.y - side.y);
    ray.close();
    paint.setShader(LinearGradient(at.x, at.y, tip.x, tip.y,
                                   {withAlpha(0xFFFFFF, a), withAlpha(color, a / 2), withAlpha(color, 0)},
                                   {0, 0.3f, 1}));
    canvas.drawPath(ray, paint);
  }
}

}  // namespace

// Uptime and not the play clock, so a glow's age does not depend on how the game's time runs.
float MapEvents::now() const { return float(double(kx_time_uptime_ms()) / 1000); }

void MapEvents::glow(int sys, const MapGlow& look) {
  // The serial is noted when the list starts to fill; frame() compares it with the running game
  // and clears the whole list if they differ.
  if (glows.empty()) glowsOf = view.sim.game.serial;
  glows.push_back({sys, look, now()});
}

void MapEvents::frame() {
  if (glowsOf != view.sim.game.serial) glows.clear();
  // The time is taken once, so all glows are judged at the same moment. A glow whose life is 0
  // goes here as well.
  std::erase_if(glows, [time = now()](const Glow& g) { return time - g.start >= g.look.life; });
}

void MapEvents::drawBeneath(Canvas& canvas) {
  MapPen pen(view.sim, canvas);
  drawEncounters(pen);
  drawNovae(pen);
}

void MapEvents::draw(Canvas& canvas) {
  MapPen pen(view.sim, canvas);
  for (const Glow& g : glows)
    if (pen.valid(g.sys)) drawGlow(pen, g);
}

// ---- glows

void MapEvents::drawGlow(MapPen& pen, const Glow& g) const {
  constexpr float RISES = 0.6f;
  const MapGlow& look = g.look;
  const float age = now() - g.start, dp = pen.dp, zoom = float(pen.plane.scale);
  const Vec2 at = pen.at(g.sys);
  const int64_t seed = pen.star(g.sys).seed;
  // Strength rises evenly for 0.6 s and then falls along a curve. With a life of 4.6 s, half of
  // the fall is over at 2.6 s and 0.5 to the power 1.4 leaves about 0.38. The max() keeps a
  // negative base out of pow(), which would give NaN.
  const float strength =
      age < RISES ? age / RISES : std::pow(std::max(0.0f, 1 - (age - RISES) / (look.life - RISES)), 1.4f);

  if (look.cloud > 0) {
    // The cloud has its full size after 35% of its life, and its opacity drops over the last 30%.
    // With a life of 10 s it grows until 3.5 s and starts to fade at 7 s. The lower bound in dp
    // keeps it visible when the map is zoomed far out.
    const float t = std::min(1.0f, age / look.life / 0.35f);
    const float r = std::max(zoom * look.cloud * (0.3f + 0.7f * t), 14 * dp * (0.4f + 0.6f * t));
    const float opacity = std::min(1.0f, age / 1.5f) * std::min(1.0f, (1 - age / look.life) / 0.3f) * 1.2f;
    if (pen.plane.shows(at, r)) GasCloud(seed ^ 0x6B6E).draw(pen.canvas, at, r, opacity, 0.05f * age);
  }
  if (look.ringColor) drawRings(pen, g, age);

  // The flicker moves between 0.8 and 1, so t never exceeds the strength and the alphas stay
  // within a byte. The system's number shifts the phase, so that glows lit together do not flicker
  // in step.
  const float t = strength * (0.9f + 0.1f * std::sin(11 * age + float(g.sys)));
  const float r = dp * look.size * (0.5f + 0.5f * t);
  if (!pen.plane.shows(at, 4 * r)) return;
  const auto tint = [&](float alpha) { return withAlpha(look.color, int(alpha * t)); };
  shine(pen.canvas, at, r, {withAlpha(0xFFFFFF, int(255 * t)), tint(190), tint(60), tint(0)},
        {0, 0.12f, 0.4f, 1});
  sparkle(pen.canvas, at, int(200 * t), look.color, 1.9f * r, std::max(0.8f * dp, 0.06f * r));
  if (!look.streak) return;
  // The tilt comes from the star's seed and is the same each time. Half a turn covers all
  // directions, as the streak runs both ways from the star.
  const Vec2 way = Vec2::polar(float(seed & 0x3FF) / 1023 * PI, 6 * r), a = at - way, b = at + way;
  Paint paint;
  paint.style = Paint::STROKE;
  paint.strokeWidth = 2.2f * dp;
  paint.setShader(LinearGradient(a.x, a.y, b.x, b.y,
                                 {tint(0), tint(220), withAlpha(0xFFFFFF, int(255 * t)), tint(220), tint(0)},
                                 {0, 0.25f, 0.5f, 0.75f, 1}));
  pen.canvas.drawLine(a.x, a.y, b.x, b.y, paint);
}

void MapEvents::drawRings(MapPen& pen, const Glow& g, float age) const {
  const MapGlow& look = g.look;
  const float reach = std::max(float(pen.plane.scale) * look.ring, 40 * pen.dp);
  const Vec2 at = pen.at(g.sys);
  Paint paint;
  paint.style = Paint::STROKE;
  for (int k = 0; k < 2; ++k) {
    // The second ring starts 0.8 s after the first, and each lasts 45% of the glow's life. Halfway
    // through, a ring has reached 0.75 of its full radius with half its alpha. Outside 0 to 1 it
    // is skipped, which also keeps the gradient's radius above 0.
    const float t = (age - 0.8f * float(k)) / (0.45f * look.life), left = 1 - t;
    if (!(t > 0 && t < 1)) continue;
    const float r = (1 - left * left) * reach, alpha = (k ? 170 : 220) * left;
    const Argb color = k ? look.ringColor : look.color;
    paint.strokeWidth = std::max(1.2f * pen.dp, 0.06f * r);
    // The brightest stop lies at 0.96 * 1.04 r, almost exactly r, so the light peaks along the
    // middle of the stroke.
    paint.setShader(RadialGradient(at.x, at.y, 1.04f * r,
                                   {withAlpha(color, 0), withAlpha(color, int(0.3f * alpha)),
                                    withAlpha(color, int(alpha)), withAlpha(color, 0)},
                                   {0, 0.8f, 0.96f, 1}));
    pen.canvas.drawCircle(at.x, at.y, r, paint);
  }
}

// ---- stars that meet and explode

void MapEvents::drawEncounters(MapPen& pen) const {
  const float frame = float(view.sim.frameCount), dp = pen.dp;
  for (const Civ::Encounter& e : view.civ().collisions) {
    if (!pen.valid(e.sys) || !pen.valid(e.other) || !(e.length > 0)) continue;
    const Vec2 host = pen.at(e.other);
    if (e.daysLeft <= 0) {
      if (e.outcome != StarsMeet::MERGE) continue;
      constexpr float GROWS = 240;  // days
      // The count of days runs on below 0 after the meeting. The cloud starts at a quarter of its
      // size, has half at -60 and all of it at -180.
      const float grown = std::min(1.0f, 0.25f - float(e.daysLeft) / GROWS);
      const float r = std::max(36 * grown * float(pen.plane.scale), 20 * grown * dp);
      if (pen.plane.shows(host, r))
        GasCloud(pen.star(e.other).seed ^ 0x5DEECE66D).draw(pen.canvas, host, r, 1.1f);
      continue;
    }
    const float p = float(std::clamp(1 - e.daysLeft / e.length, 0.0, 1.0));
    const Vec2 flung = pen.at(e.sys);
    pen.line(flung, host, 1.2f, 0xAAFF9A5A);
    const auto pulse = [&](Vec2 at, float phase) {
      const float r = dp * (7 + 10 * p) * (1 + 0.12f * std::sin(0.12f * frame + phase));
      shine(pen.canvas, at, r,
            {withAlpha(0xFFE0B0, int(110 + 110 * p)), withAlpha(0xFF8A4A, int(70 + 90 * p)), 0},
            {0, 0.35f, 1});
    };
    pulse(host, 0);
    pulse(flung, 2);
  }
}

void MapEvents::drawNovae(MapPen& pen) const {
  const float frame = float(view.sim.frameCount), dp = pen.dp;
  for (const auto& [sys, entry] : view.civ().novae) {
    if (!pen.valid(sys)) continue;
    const Vec2 at = pen.at(sys);
    // Above 0 the entry is the days left, measured against GIANT_DAYS. At 0 or below it goes to
    // Nebula::grown() together with the current day, which yields the size of the cloud.
    if (entry <= 0) {
      const auto grown = float(Nebula::grown(entry, view.civ().day));
      const float r = std::max(float(pen.plane.scale) * Nebula::REACH * grown, 28 * grown * dp);
      if (pen.plane.shows(at, r)) GasCloud(pen.star(sys).seed).draw(pen.canvas, at, r, 1.6f);
      continue;
    }
    const float t = float(std::clamp(1 - entry / GIANT_DAYS, 0.0, 1.0));
    // The square holds the growth back until late: 8 dp at first, 13.5 halfway and 30 at the end.
    shine(pen.canvas, at, (8 + 22 * t * t) * dp * (1 + 0.08f * std::sin(0.09f * frame)),
          {withAlpha(0xFFD0A0, int(120 + 120 * t)), withAlpha(0xFF6A3A, int(90 + 100 * t)), 0}, {0, 0.3f, 1});
    pen.ring(at, 10 + 3 * std::sin(0.15f * frame), 1.5f, 0xCCFF5A3C);
  }
}
