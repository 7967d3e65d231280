// Fields, roads and the small figures of what stands on a world.
#include <cmath>
#include <numbers>

#include "civ/view/system/surface_art_painter.h"

namespace {

// One figure in its own space: up is -y, and a unit is half its breadth.
struct Figure {
  SurfacePainter& brush;
  float size;  // pixels to a unit
  float fade;
  bool damaged;
  // Copied once as floats when the figure is made, so fractions such as frame / 25 are not cut to
  // whole numbers.
  float frame = float(brush.frame), phase = float(brush.phase);

  // The fade scales the alpha that the colour already has: 0x55 (85) at a fade of 0.4 becomes 34.
  Argb faded(Argb color) const { return withAlpha(color, fade * float(Color::alpha(color))); }
  // Runs from 0 to just under 1 and starts again: at frame 90 a cycle of 60 frames stands at 0.5.
  float cycle(float frames) const { return std::fmod(frame, frames) / frames; }

  void disc(float x, float y, float radius, Argb color) {
    brush.fill(faded(color));
    brush.canvas.drawCircle(x, y, radius, brush.paint);
  }
  // Takes a colour without alpha and an alpha from 0 to 255 beside it, for discs that pulse; the
  // fade still comes on top.
  void disc(float x, float y, float radius, Argb rgb, float alpha) {
    disc(x, y, radius, withAlpha(rgb, alpha));
  }
  void block(float left, float top, float right, float bottom, Argb color) {
    brush.fill(faded(color));
    brush.canvas.drawRect(left, top, right, bottom, brush.paint);
  }
  void halfDisc(Argb color) {
    brush.fill(faded(color));
    brush.canvas.drawArc({-1, -1, 1, 1}, 180, 180, true, brush.paint);
  }
  // The canvas is already scaled by the size, so the least width of 0.8 dp has to be divided by
  // it. At 3 dp to a unit that gives 0.27, more than the 0.18 the mine asks for.
  void beams(float width, Argb color, std::span<const float> lines) {
    brush.stroke(std::max(width, 0.8f * brush.dp / size), faded(color));
    brush.canvas.drawLines(lines, brush.paint);
  }

  void dome() {
    halfDisc(0xCCBFE8FF);
    disc(0, -0.35f, 0.22f, 0xFFFFD27A);
  }
  void mine() {
    static constexpr float TOWER[]{-0.6f, 0, 0, -1.5f, 0.6f, 0, 0, -1.5f, -0.35f, -0.6f, 0.35f, -0.6f};
    beams(0.18f, 0xFFC8D0DA, TOWER);
    // Changes every 25 frames; the phase shifts the moment of the change. Damage overrules the
    // blinking with plain grey.
    const bool lit = int(frame / 25 + phase) % 2 == 0;
    disc(0, -1.6f, 0.22f, damaged ? 0xFF555555 : lit ? 0xFFFF5050 : 0xFF702020);
  }
  void farm() {
    block(-1, -0.35f, -0.1f, 0, 0xFF6FD06F);
    block(0.1f, -0.35f, 1, 0, 0xFF9BE36B);
  }
  void spaceport() {
    block(-1, -0.25f, 1, 0, 0xFF9AA6B8);
    block(-0.15f, -1.4f, 0.15f, -0.25f, 0xFFE8EEF8);
    const float wave = cycle(60);
    // The ring widens while it fades: at a wave of 0.5 its radius is 0.45 and its alpha 127.
    disc(0, -1.5f, 0.2f + 0.5f * wave, 0x66E0FF, (1 - wave) * 255);
  }
  void telescope() {
    halfDisc(0xFFF0F4FA);
    brush.canvas.save();
    // The slit swings up to 45 degrees to either side, once there and back in about 628 frames.
    // The saved canvas is restored before the base is drawn, which therefore stays level.
    brush.canvas.rotate(45 * std::sin(0.01f * frame));
    block(-0.14f, -1, 0.14f, -0.15f, 0xFF1A2230);
    brush.canvas.restore();
    block(-1.1f, -0.12f, 1.1f, 0, 0xFF2A3446);
  }
  void magmaTap() {
    static constexpr float FRAME[]{-0.7f, -0.2f, -0.7f, -1.3f, 0.7f, -0.2f,
                                   0.7f,  -1.3f, -0.7f, -1.3f, 0.7f, -1.3f};
    // The glow pulses between alpha 40 and 200; damage holds it at the lowest of these.
    disc(0, 0, 0.9f, 0xFF7A2A, damaged ? 40 : (0.6f + 0.4f * std::sin(0.08f * frame + phase)) * 200);
    disc(0, 0, 0.35f, 0xFFFFC060);
    beams(0.16f, 0xFF8A8A8A, FRAME);
  }
  void iceDrill() {
    block(-0.25f, -1.5f, 0.25f, 0, 0xFFDDEFFF);
    if (damaged) return;
    const float rise = cycle(80);
    // The steam drifts up and aside as it grows and thins: halfway it is at (0.3, -2.35) with a
    // radius of 0.55 and an alpha of 90.
    disc(0.6f * rise, -1.6f - 1.5f * rise, 0.3f + 0.5f * rise, 0xBFEFFF, (1 - rise) * 180);
  }
  void gasSkimmer() {
    // As long as the lift that works() gives a skimmer, so that the lower end meets the ground.
    // Change both together.
    static constexpr float TETHER[]{0, 0, 0, 1.6f};
    beams(0.1f, 0x99FFFFFF, TETHER);
    brush.fill(faded(damaged ? 0xFF666666 : 0xFFFFB066));
    brush.canvas.drawRoundRect({-1, -0.35f, 1, 0.35f}, 0.3f, 0.3f, brush.paint);
  }
  void refinery() {
    disc(-0.5f, -0.45f, 0.45f, 0xFFB8C090);
    disc(0.4f, -0.35f, 0.35f, 0xFFB8C090);
    block(0.85f, -1.5f, 1.05f, 0, 0xFF9AA0A6);
    if (!damaged) disc(0.95f, -1.65f, 0.22f, 0xFFB040, 160 + 90 * std::sin(0.2f * frame));
  }
  void ringMiner() {
    block(-0.5f, -0.3f, 0.5f, 0.3f, damaged ? 0xFF666666 : 0xFFE8D2A0);
    disc(-0.9f, 0, 0.18f, 0x99FFFFFF);
    disc(0.9f, 0, 0.18f, 0x99FFFFFF);
  }

  void draw(Works::Kind kind) {
    switch (kind) {
      case Works::DOME: return dome();
      case Works::MINE: return mine();
      case Works::FARM: return farm();
      case Works::SPACEPORT: return spaceport();
      case Works::TELESCOPE: return telescope();
      case Works::MAGMA_TAP: return magmaTap();
      case Works::ICE_DRILL: return iceDrill();
      case Works::GAS_SKIMMER: return gasSkimmer();
      case Works::REFINERY: return refinery();
      case Works::RING_MINER: return ringMiner();
      case Works::NONE: return;
    }
  }
};

// Into the space of a figure that stands up that way.
void raise(Canvas& canvas, Vec2 foot, Vec2 up, float size, float squash) {
  const float height = size * squash;
  Matrix stand;
  // Rows of an affine matrix: the figure's x goes along the ground, square to up, and its -y goes
  // along up. With up at (0, -1) this is plain scaling by size and height, moved to the foot. The
  // squash shortens the height and leaves the breadth.
  stand.values = {-up.y * size, -up.x * height, foot.x, up.x * size, -up.y * height, foot.y, 0, 0, 1};
  canvas.concat(stand);
}

}  // namespace

void SurfacePainter::works(Works::Kind kind, bool damaged, GroundPoint place) {
  const Globe::Spot spot = globe.spot(place);
  if (spot.hidden()) return;
  // Outward from the disc's middle, and there upright.
  const Vec2 way = spot.off - Vec2{0, 0.3f * spot.depth};
  // The nearer a place is to the middle of the disc, the more it is seen from above: the squash
  // below goes from 0.55 at an offset of 0 to 1 at an offset of 1.
  const float out = std::hypot(spot.off.x, spot.off.y), length = std::hypot(way.x, way.y);
  // With hardly any length there is no direction to scale, and the division would blow up; such a
  // figure points straight up the screen.
  const Vec2 up = length > 1e-4f ? way * (1 / length) : Vec2{0, -1};
  Figure figure{*this, std::clamp(0.06f * globe.r, 3 * dp, 12 * dp), spot.fade(), damaged};
  canvas.save();
  raise(canvas, spot.at, up, figure.size, 0.55f + 0.45f * out);
  if (kind == Works::GAS_SKIMMER) {
    canvas.translate(0, -1.6f);
  } else {
    // The shadow lies on the ground line and is drawn first, so that the figure covers it. A
    // skimmer hangs in the air and gets none.
    fill(figure.faded(0x55000000));
    canvas.drawOval({-1.15f, -0.2f, 1.15f, 0.2f}, paint);
  }
  figure.draw(kind);
  canvas.restore();
  // beams() may have left the shared paint set for strokes, and later drawing expects to fill.
  paint.style = Paint::FILL;
}

// For works that stand off the ground: the foot lies 1.9 radii from the globe's middle and the
// figure points outward, neither squashed nor faded.
void SurfacePainter::beyondLimb(Works::Kind kind, bool damaged, float degrees) {
  const Vec2 out = Vec2::polar(degrees * std::numbers::pi_v<float> / 180);
  Figure figure{*this, std::clamp(0.16f * globe.r, 2.2f * dp, 7 * dp), 1, damaged};
  canvas.save();
  raise(canvas, globe.at + out * (1.9f * globe.r), out, figure.size, 1);
  figure.draw(kind);
  canvas.restore();
  paint.style = Paint::FILL;
}

void SurfacePainter::fields(GroundPoint place) {
  static constexpr Argb CROPS[]{0x6FBF5A, 0x9CCB55, 0xC9B455, 0x58A65A};
  const Globe::Spot spot = globe.spot(place);
  // The last test below drops the fields when a cell is under 1.2 dp, which is when the globe's
  // radius is under 40 dp.
  const float cell = 0.03f * globe.r, day = spot.day() * spot.fade();
  if (spot.hidden() || day < 0.02f || cell < 1.2f * dp) return;
  // Taken from the place itself, so a patch keeps its turn, gaps and crops from frame to frame.
  const int seed = int(1000 * place.lon);
  canvas.save();
  layOnGround(spot, cell);
  canvas.rotate(jitter(7 * seed + 3) * 30 - 15);
  for (int x = -2; x < 2; ++x) {
    for (int y = -2; y < 2; ++y) {
      // Differs for all 16 cells, and number + 5 below never meets another cell's number, so gap
      // and crop are drawn independently.
      const int number = 101 * seed + 336 + 31 * x + 17 * y;
      if (jitter(number) < 0.2f) continue;
      // A broad line: on the slanting ground it costs less than a square.
      stroke(0.84f, withAlpha(CROPS[int(jitter(number + 5) * 3.99f)], 200 * day));
      const float left = float(x) + 0.08f, middle = float(y) + 0.5f;
      canvas.drawLine(left, middle, left + 0.84f, middle, paint);
    }
  }
  canvas.restore();
  paint.style = Paint::FILL;
}

// Grey by day, lit by night.
void SurfacePainter::road(GroundPoint from, GroundPoint to, bool damaged) {
  constexpr int PIECES = 12;
  const float strength = damaged ? 0.45f : 1;
  const float width = std::max(0.7f * dp, 0.006f * globe.r);
  // Brings the difference into half a turn either way, so a road over the seam takes the short
  // way: from 3.0 to -3.0 it goes 0.28 east, not 6 west.
  const float east = std::remainder(to.lon - from.lon, 2 * std::numbers::pi_v<float>);
  Globe::Spot before = globe.spot(from);
  for (int i = 1; i <= PIECES; ++i) {
    const float t = float(i) / PIECES;
    const Globe::Spot here = globe.spot({from.lon + east * t, from.lat + (to.lat - from.lat) * t});
    if (!before.hidden() && !here.hidden()) {
      const float day = here.day(), night = here.night();
      // The stronger light picks the colour, but both add to the alpha: full day alone gives 130,
      // or 58 on a damaged road.
      stroke(width, withAlpha(day >= night ? 0x9A9384 : 0xFFC866,
                              strength * here.fade() * (130 * day + 90 * night)));
      canvas.drawLine(before.at.x, before.at.y, here.at.x, here.at.y, paint);
    }
    before = here;
  }
  paint.style = Paint::FILL;
}
