// Life and cities: clusters of pale round blocks by day, their windows and the lights of the cities by night.
#include <cmath>
#include <numbers>

#include "civ/view/system/surface_art_painter.h"

namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

struct CityColors {
  Argb glow, block, highlight, street, window, light, brightLight;
  int brightEvery;
};
// Colours carry no alpha here; withAlpha() adds it at each use. Every brightEvery-th city gets the
// brighter light.
constexpr CityColors ON_LAND{0xFFB347, 0xA8A092, 0xF2EEE6, 0x8A8478, 0xFFC866, 0xFFD27A, 0xFFF4D0, 5};
constexpr CityColors ON_WATER{0x7FE6FF, 0xCFEFFF, 0xF4FDFF, 0x9FE6FF, 0xBFF4FF, 0x9FEEFF, 0xE8FBFF, 4};

struct CityPainter {
  SurfacePainter& brush;
  const CityColors& colors;
  float growth;  // 0 for a landing party, 3 for ten billion
  // Initialised from brush, which therefore has to stay declared before them.
  float dp = brush.dp, r = brush.globe.r;

  // Later clusters are smaller: at growth 3 and r = 100 the first gets 6.4 pixels and the second
  // 6.4 / 1.22, about 5.2.
  float sizeOf(size_t cluster) const { return (0.022f + 0.014f * growth) / (1 + 0.22f * float(cluster)) * r; }

  void disc(Vec2 at, float radius, Argb rgb, float alpha) {
    brush.fill(withAlpha(rgb, alpha));
    brush.canvas.drawCircle(at.x, at.y, radius, brush.paint);
  }

  void glow(const Globe::Spot& middle, float size) {
    const float strength = middle.fade() * middle.night();
    // The glow shrinks toward the limb, to little more than 0.55 of its full radius.
    const float radius = (0.55f + 0.45f * middle.depth) * (2.2f * size + 0.03f * r);
    if (strength <= 0.02f || radius < 1.5f * dp) return;
    // The strength is the paint's, so that all glows share one gradient.
    brush.fill(withAlpha(0, std::min(200.0f, (80 + 20 * growth) * strength)));
    brush.paint.setShader(RadialGradient(
        middle.at.x, middle.at.y, radius,
        {withAlpha(colors.glow, 0xFF), withAlpha(colors.glow, 0x55), withAlpha(colors.glow, 0)},
        {0, 0.45f, 1}));
    brush.canvas.drawCircle(middle.at.x, middle.at.y, radius, brush.paint);
    // Without this, the discs that follow would be painted with the gradient.
    brush.paint.clearShader();
  }

  void street(const Globe::Spot& city, const Globe::Spot& middle, float size) {
    // The middle's fade is a factor too: it is 0 when the middle is hidden, so no street runs
    // behind the limb. The growth limit keeps streets from colonies under about 150 million.
    const float day = city.day() * city.fade() * middle.fade();
    if (growth <= 1.2f || day <= 0.02f) return;
    brush.stroke(std::max(0.6f * dp, 0.12f * size), withAlpha(colors.street, 150 * day));
    brush.canvas.drawLine(city.at.x, city.at.y, middle.at.x, middle.at.y, brush.paint);
  }

  void blocks(const Globe::Spot& city, int number, float size) {
    const float day = city.day() * city.fade(), night = city.night() * city.fade();
    // From 2 blocks at growth 0 to 7 at growth 3, where 1.7 * 3 is cut to 5.
    const int count = std::clamp(int(1.7f * growth) + 2, 1, 8);
    const auto jitter = SurfacePainter::jitter;
    brush.canvas.save();
    // From here to restore() the origin is the city and lengths are pixels of flat ground, so the
    // round blocks flatten toward the limb by themselves.
    brush.layOnGround(city, 1);
    for (int k = 0; k < count; ++k) {
      const Vec2 at =
          Vec2::polar(jitter(13 * number + k) * TURN, 0.8f * size * std::sqrt(jitter(29 * number + 7 + k)));
      const float radius = size * (0.28f + 0.22f * jitter(41 * number + k));
      if (day > 0.02f) {
        disc(at, radius, colors.block, 175 * day);
        if (k % 2 == 0) disc(at, std::max(0.5f * dp, 0.22f * radius), colors.highlight, 190 * day);
      }
      // Not an alternative to the day branch: around dusk both pass, and the windows lie on top of
      // the blocks.
      if (night > 0.02f) disc(at, std::max(0.45f * dp, 0.18f * radius), colors.window, 170 * night);
    }
    brush.canvas.restore();
  }

  void nightLight(const Globe::Spot& city, int number) {
    const float strength = city.fade() * city.night();
    if (strength <= 0.02f) return;
    const float radius = std::max(0.6f * dp, r * (0.0075f + 0.0012f * growth)) * (0.65f + 0.35f * city.depth);
    // Swings between 0.7 and 1, and the city's number shifts the phase so that the lights don't
    // pulse together.
    const float twinkle = 0.85f + 0.15f * std::sin(1.7f * float(number) + 0.07f * float(brush.frame));
    disc(city.at, radius, number % colors.brightEvery ? colors.light : colors.brightLight,
         240 * strength * twinkle);
    // Compares addresses, so colors has to refer to the constant itself and not to a copy.
    if (&colors == &ON_WATER && number % 6 == 0 && r > 40 * dp) {
      brush.stroke(std::max(0.6f * dp, 0.35f * radius), withAlpha(0x9FEFFF, 120 * strength));
      brush.canvas.drawCircle(city.at.x, city.at.y, 2.6f * radius, brush.paint);
    }
  }
};

}  // namespace

void SurfacePainter::layOnGround(const Globe::Spot& spot, float pixelsToUnit) {
  const Vec2 x = spot.east * pixelsToUnit, y = spot.south * pixelsToUnit;
  Matrix ground;
  // The columns are the east step, the south step and the spot. Facing the viewer the ground is
  // undistorted; 60 degrees to the side on the equator, east shrinks to half. It multiplies into
  // the current matrix, so the caller must restore the canvas.
  ground.values = {x.x, y.x, spot.at.x, x.y, y.y, spot.at.y, 0, 0, 1};
  canvas.concat(ground);
}

void SurfacePainter::life(std::span<const GroundPoint> places) {
  const float radius = std::max(0.8f * dp, 0.014f * globe.r);
  for (size_t i = 0; i < places.size(); ++i) {
    const Globe::Spot spot = globe.spot(places[i]);
    if (spot.hidden()) continue;
    // The index shifts the phase, so the glow ripples over the places. Alpha runs from 30 to 70
    // before the fade.
    const float pulse = 0.5f + 0.5f * std::sin(0.03f * float(frame) + float(i));
    fill(withAlpha(0x7CFF9A, spot.fade() * (30 + 40 * pulse)));
    canvas.drawCircle(spot.at.x, spot.at.y, radius, paint);
  }
}

void SurfacePainter::cities(std::span<const GroundPoint> places, double millions, bool onWater) {
  CityPainter painter{*this, onWater ? ON_WATER : ON_LAND, float(std::log10(millions / 10 + 1))};
  const size_t clusters = SurfaceSites::clusters(places);
  // All glows come first and all night lights last, so that no cluster's glow covers the blocks or
  // lights of another.
  for (size_t i = 0; i < clusters; ++i) {
    const Globe::Spot middle = globe.spot(SurfaceSites::centre(SurfaceSites::cluster(places, i)));
    if (!middle.hidden()) painter.glow(middle, painter.sizeOf(i));
  }
  int number = 0;
  for (size_t i = 0; i < clusters; ++i) {
    const auto together = SurfaceSites::cluster(places, i);
    const Globe::Spot middle = globe.spot(SurfaceSites::centre(together));
    for (const GroundPoint& place : together) {
      const Globe::Spot city = globe.spot(place);
      const float size = painter.sizeOf(i) * (0.75f + 0.5f * jitter(number));
      // Cities too small for blocks still get their light in the last pass.
      if (!city.hidden() && size >= 0.8f * dp) {
        painter.street(city, middle, size);
        painter.blocks(city, number, size);
      }
      // Counts hidden and tiny cities as well; otherwise the others would change their looks as
      // the world turns.
      ++number;
    }
  }
  for (size_t i = 0; i < places.size(); ++i) {
    const Globe::Spot city = globe.spot(places[i]);
    if (!city.hidden()) painter.nightLight(city, int(i));
  }
  // Streets and rings are stroked, so the style is set back for whatever is drawn next.
  paint.style = Paint::FILL;
}
