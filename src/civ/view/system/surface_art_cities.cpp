// Life and cities: pale blocks and streets by day, glowing windows by night.
#include <array>
#include <cmath>
#include <numbers>

#include "civ/view/system/surface_art_painter.h"

namespace {

constexpr int MOST_HOUSES = 22;
constexpr float TURN = 2 * std::numbers::pi_v<float>;

struct CityColors {
  Argb glow, block, roof, street, window, light, brightLight;
  int brightEvery;
};
constexpr CityColors ON_LAND{0xFFB347, 0xA8A092, 0xF2EEE6, 0x8A8478, 0xFFC866, 0xFFD27A, 0xFFF4D0, 5};
constexpr CityColors ON_WATER{0x7FE6FF, 0xCFEFFF, 0xF4FDFF, 0x9FE6FF, 0xBFF4FF, 0x9FEEFF, 0xE8FBFF, 4};

struct CityPainter {
  SurfacePainter& brush;
  const CityColors& colors;
  bool domed;
  float growth;  // 0 for a landing party, 3 for ten billion
  float dp = brush.dp, r = brush.globe.r;
  Vec2 grid{};  // along the streets of the city being drawn

  float sizeOf(size_t cluster) const { return (0.022f + 0.014f * growth) / (1 + 0.22f * float(cluster)) * r; }

  void glow(const Globe::Spot& middle, float size) {
    const float strength = middle.fade() * middle.night();
    const float radius = (0.55f + 0.45f * middle.depth) * (2.2f * size + 0.03f * r);
    if (strength <= 0.02f || radius < 1.5f * dp) return;
    // The strength is the paint's, so that all glows share one gradient.
    brush.fill(withAlpha(0, std::min(200.0f, (80 + 20 * growth) * strength)));
    brush.paint.setShader(RadialGradient(
        middle.at.x, middle.at.y, radius,
        {withAlpha(colors.glow, 0xFF), withAlpha(colors.glow, 0x55), withAlpha(colors.glow, 0)},
        {0, 0.45f, 1}));
    brush.canvas.drawCircle(middle.at.x, middle.at.y, radius, brush.paint);
    brush.paint.clearShader();
  }

  void highway(const Globe::Spot& city, const Globe::Spot& middle, float size) {
    const float fade = city.fade() * middle.fade(), day = city.day() * fade, night = city.night() * fade;
    if (growth <= 1.2f || std::max(day, night) <= 0.02f) return;
    const bool lit = night > day;
    brush.stroke(std::max(0.6f * dp, (lit ? 0.06f : 0.12f) * size),
                 lit ? withAlpha(colors.window, 110 * night) : withAlpha(colors.street, 150 * day));
    brush.canvas.drawLine(city.at.x, city.at.y, middle.at.x, middle.at.y, brush.paint);
  }

  // Rows of houses all in one go: each is a short broad line.
  void houses(std::span<const Vec2> places, Vec2 shift, float length, float width, Argb rgb, float alpha) {
    std::array<float, 4 * MOST_HOUSES> lines;
    size_t n = 0;
    for (const Vec2& at : places) {
      const Vec2 from = at + shift - grid * (length / 2), to = from + grid * length;
      for (float value : {from.x, from.y, to.x, to.y}) lines[n++] = value;
    }
    brush.stroke(width, withAlpha(rgb, alpha));
    brush.canvas.drawLines(std::span(lines).first(n), brush.paint);
  }

  // Houses fill the city from its middle, so that it grows outward. From afar it is a mere patch.
  void blocks(const Globe::Spot& city, int number, float size) {
    const float near = std::clamp(size / dp / 2 - 1, 0.0f, 1.0f);
    const float fade = city.fade(), day = city.day() * fade, night = city.night() * fade;
    const int count = std::clamp(int(6 * growth) + 4, 4, MOST_HOUSES);
    const auto reach = [](float houses) { return std::sqrt(houses / float(MOST_HOUSES)); };

    brush.canvas.save();
    brush.layOnGround(city, size);
    if (day > 0.02f) {
      brush.fill(withAlpha(colors.block, (200 - 120 * near) * day));
      brush.canvas.drawCircle(0, 0, reach(float(count)) + 0.15f, brush.paint);
    }
    if (near > 0) {
      std::array<Vec2, MOST_HOUSES> all;
      const float start = SurfacePainter::jitter(13 * number) * TURN;
      for (int k = 0; k < count; ++k) {
        const float away = reach(float(k) + SurfacePainter::jitter(29 * number + 7 + k));
        all[size_t(k)] = Vec2::polar(start + 2.4f * float(k), away);
      }
      grid = Vec2::polar(0.15f + 0.5f * SurfacePainter::jitter(41 * number));
      quarter(std::span(all).first(size_t(count)), city.sun, day * near, night * near);
    }
    if (domed) glass(city.sun, reach(float(count)) + 0.2f, fade);
    brush.canvas.restore();
  }

  void quarter(std::span<const Vec2> places, Vec2 sun, float day, float night) {
    if (day > 0.02f) {
      houses(places, sun * -0.1f, 0.32f, 0.26f, 0x101018, 90 * day);
      houses(places, {}, 0.3f, 0.24f, colors.block, 255 * day);
      houses(places, sun * 0.05f, 0.17f, 0.12f, colors.roof, 220 * day);
    }
    if (night > 0.02f) {
      houses(places, grid * 0.08f, 0.12f, 0.1f, colors.window, 230 * night);
      houses(places, grid * -0.2f, 0.07f, 0.07f, colors.window, 150 * night);
    }
  }

  void glass(Vec2 sun, float radius, float fade) {
    brush.fill(withAlpha(0xBFE8FF, 60 * fade));
    brush.canvas.drawCircle(0, 0, radius, brush.paint);
    brush.fill(withAlpha(0xFFFFFF, 70 * fade));
    brush.canvas.drawCircle(0.5f * radius * sun.x, 0.5f * radius * sun.y, 0.3f * radius, brush.paint);
  }

  void nightLight(const Globe::Spot& city, int number) {
    const float strength = city.fade() * city.night();
    if (strength <= 0.02f) return;
    const float radius = std::max(0.6f * dp, r * (0.0055f + 0.001f * growth)) * (0.65f + 0.35f * city.depth);
    const float twinkle = 0.85f + 0.15f * std::sin(1.7f * float(number) + 0.07f * float(brush.frame));
    const Argb rgb = number % colors.brightEvery ? colors.light : colors.brightLight;
    brush.fill(withAlpha(rgb, 240 * strength * twinkle));
    brush.canvas.drawCircle(city.at.x, city.at.y, radius, brush.paint);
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
  ground.values = {x.x, y.x, spot.at.x, x.y, y.y, spot.at.y, 0, 0, 1};
  canvas.concat(ground);
}

void SurfacePainter::life(std::span<const GroundPoint> places) {
  const float radius = std::max(0.8f * dp, 0.014f * globe.r);
  for (size_t i = 0; i < places.size(); ++i) {
    const Globe::Spot spot = globe.spot(places[i]);
    if (spot.hidden()) continue;
    const float pulse = 0.5f + 0.5f * std::sin(0.03f * float(frame) + float(i));
    fill(withAlpha(0x7CFF9A, spot.fade() * (30 + 40 * pulse)));
    canvas.drawCircle(spot.at.x, spot.at.y, radius, paint);
  }
}

void SurfacePainter::cities(std::span<const GroundPoint> places, double millions, bool onWater, bool domed) {
  CityPainter painter{*this, onWater ? ON_WATER : ON_LAND, domed, float(std::log10(millions / 10 + 1))};
  const size_t clusters = SurfaceSites::clusters(places);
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
      if (!city.hidden() && size >= 0.8f * dp) {
        painter.highway(city, middle, size);
        painter.blocks(city, number, size);
      }
      ++number;
    }
  }
  for (size_t i = 0; i < places.size(); ++i) {
    const Globe::Spot city = globe.spot(places[i]);
    if (!city.hidden()) painter.nightLight(city, int(i));
  }
  paint.style = Paint::FILL;
}
