/*
 * Draws a ship from a hull table, its look and its place on the screen. ShipArt::draw() moves and
 * turns the canvas, then makes a Drafter that scales it and a ShipFigure that works in its own
 * units with the bow along +x. Small ships get a glow, a plume and a few flat shapes; larger ones
 * are layered from the engines up to the lights. The hull's outline is built once per drawing and
 * used for the fills and the contour, so it has a path apart from the one that parts are built in.
 */
#include "civ/view/figures/ship_art.h"

#include <array>
#include <cmath>

#include "civ/view/figures/ship_art_figure.h"
#include "sandbox/sim_view.h"

namespace {

// Edges hold one side only and begin at the bow on the axis; hullOutline() mirrors the rest.
constexpr std::array<Vec2, 10> IRON_EDGE{{{13, 0},
                                          {11, -2.6f},
                                          {6, -2.6f},
                                          {5, -4.2f},
                                          {-4, -4.2f},
                                          {-5, -3.4f},
                                          {-9, -3.4f},
                                          {-10, -4.8f},
                                          {-13, -4.8f},
                                          {-13, -2.8f}}};
constexpr std::array<Vec2, 7> TITANIUM_EDGE{
    {{17, 0}, {8, -2.2f}, {-5, -3.4f}, {-9, -6.6f}, {-12.5f, -6.4f}, {-11, -3}, {-13, -2.6f}}};
constexpr std::array<Vec2, 8> RARE_METAL_EDGE{
    {{15, 0}, {10, -3.2f}, {4, -5.4f}, {-3, -6.6f}, {-7, -4.8f}, {-11, -7}, {-14, -4.4f}, {-14, -2.8f}}};

// In the order of the hull numbers, which plating() relies on. The third has no edge and gets the
// curved outline.
constexpr std::array<HullShape, 4> HULLS{{
    {-13, 4.2f, 8, -8, 4.4f, {0xFFA89C8C, 0xFF6E655A, 0xFF3C3631, 0xFF221E1B}, IRON_EDGE},
    {-13, 3.4f, 9, -8, 6.2f, {0xFFE4ECF6, 0xFF8E9CB2, 0xFF46526A, 0xFF1C2432}, TITANIUM_EDGE},
    {-12, 4, 8, -7, 7.4f, {0xFF626A78, 0xFF383E4A, 0xFF1E222A, 0xFF101318}, {}},
    {-14, 5.4f, 9, -9, 5.6f, {0xFFF2D896, 0xFFA884BE, 0xFF4C3668, 0xFF1E1428}, RARE_METAL_EDGE},
}};

// The cast turns a negative number into a huge one, so a single test catches both ends: -1 and 4
// of 4 both become 0.
int known(int part, size_t count) { return size_t(part) < count ? part : 0; }

void addCurvedHull(Path& path) {
  path.moveTo(15, 0);
  path.cubicTo(10, -3.6f, 0, -4.4f, -6, -4);
  path.cubicTo(-9, -3.8f, -11, -3, -12, -2.2f);
  path.lineTo(-12, 2.2f);
  path.cubicTo(-11, 3, -9, 3.8f, -6, 4);
  path.cubicTo(0, 4.4f, 10, 3.6f, 15, 0);
  path.close();
  // The two side pods belong to the outline, so they get the dark base and the contour too. pods()
  // draws their tops at the same places.
  for (const float y : {-6.6f, 6.6f}) path.addRoundRect({-11, y - 1.1f, 3, y + 1.1f}, 1.1f, 1.1f);
}

void hullOutline(const HullShape& hull, Path& path) {
  path.reset();
  if (hull.edge.empty()) return addCurvedHull(path);
  path.moveTo(hull.edge[0].x, hull.edge[0].y);
  for (const Vec2 p : hull.edge.subspan(1)) path.lineTo(p.x, p.y);
  // Walks back from the stern and stops before index 0, as the bow lies on the axis and would be
  // doubled. Ten points become 19 corners.
  for (size_t i = hull.edge.size(); i-- > 1;) path.lineTo(hull.edge[i].x, -hull.edge[i].y);
  path.close();
}

}  // namespace

Argb ShipArt::driveGlow(int drive) {
  // The constructor of ShipFigure checks the drive against 6, which has to stay the length of this
  // table.
  static constexpr std::array<Argb, 6> GLOW{0xFFFF9A40, 0xFF70B8FF, 0xFF9FE8FF,
                                            0xFFFF70D0, 0xFFC8A8FF, 0xFFFF9A40};
  return GLOW[size_t(known(drive, GLOW.size()))];
}

void ShipArt::draw(Canvas& canvas, const ShipLook& look, const ShipPlace& place, double seconds) {
  // Pixels per unit of the figure; unarmed ships are drawn 15% smaller.
  const float unit = (look.armed() ? 1 : 0.85f) * sim.density * place.scale;
  canvas.save();
  canvas.translate(place.x, place.y);
  canvas.rotate(place.heading * DEGREES);
  {
    // The block ends the Drafter before the canvas is restored, which resets the shared paint. The
    // figure keeps a reference to it and so must be declared after it.
    Drafter d(canvas, sim.fillPaint, part, unit);
    ShipFigure ship(d, hull, look, place, seconds);
    unit < ShipFigure::DETAILED ? ship.drawSmall(sim.density / unit) : ship.draw();
  }
  canvas.restore();
}

// Members are initialised in the order of their declaration, and several read earlier ones: armour
// needs paint, flicker needs t, core needs glow. Reordering them in the class would read values
// not yet set. Aim is turned from a screen angle into one from the bow, as the canvas is already
// rotated; without an aim the weapons point ahead.
ShipFigure::ShipFigure(Drafter& d, Path& outline, const ShipLook& look, const ShipPlace& place,
                       double seconds)
    : d(d),
      canvas(d.canvas),
      outline(outline),
      look(look),
      drive(known(look.drive, 6)),
      hull(HULLS[size_t(known(look.hull, HULLS.size()))]),
      paint(hull.paint),
      armour(Drafter::blend(paint[0], 0xD8E0EA, 0.4f)),
      aim(std::isnan(look.aim) ? 0 : look.aim - place.heading),
      t(seconds),
      flicker(1 + 0.15f * float(std::sin(23 * t + 0.1 * double(place.x)))),
      blink(1.4 * t + 0.01 * double(place.x)),
      glow(ShipArt::driveGlow(drive)),
      core(withAlpha(Drafter::blend(glow, 0xFFFFFF, 0.75f), 0xF0)) {
  hullOutline(hull, outline);
}

void ShipFigure::drawSmall(float dp) {
  // From 64 for an empty hold to 128 for a full one.
  const float bright = 64 + 64 * look.load;
  if (look.armed())
    speck(d, look.accent, 85, dp);
  else
    speck(d, look.cargo, int(bright), dp);
  // The parts given in dp keep their size on the screen while the ship shrinks, so the exhaust
  // stays visible.
  plume(d, {hull.aft, 0}, 14 * flicker + 1.5f * dp, 2.6f + 0.8f * dp, glow,
        withAlpha(Drafter::blend(glow, 0xFFFFFF, 0.6f), 0xE0));
  canvas.drawPath(outline, d.fill(paint[1]));
  if (look.armed())
    d.rect(look.accent, {hull.back, -0.9f, hull.front + 2, 0.9f});
  else
    d.rect(withAlpha(look.cargo, 112 + 143 * look.load),
           {hull.back + 3, -0.7f * hull.half, hull.front, 0.7f * hull.half});
  canvas.drawPath(outline, d.contour(withAlpha(Drafter::blend(look.accent, 0xFFFFFF, 0.5f), 0x99)));
}

void ShipFigure::speck(Drafter& d, Argb color, int alpha, float dp) {
  d.glow({}, 5.5f * dp, {withAlpha(color, alpha), withAlpha(color, alpha / 3), 0}, {0, 0.5f, 1});
}

void ShipFigure::plume(Drafter& d, Vec2 at, float length, float width, Argb glow, Argb core) {
  d.canvas.save();
  d.canvas.translate(at.x - 0.42f * length, at.y);
  // Stretches the round glow along the ship to half the length on either side of its centre. A
  // length of 14 reaches from 12.88 behind the nozzle to 1.12 ahead of it. The width must not be
  // 0.
  d.canvas.scale(length / (2 * width), 1);
  d.glow({}, width, {withAlpha(glow, 0xB0), withAlpha(glow, 0x40), 0}, {0, 0.5f, 1});
  d.canvas.restore();
  d.oval(core, {at.x - 0.32f * length, at.y - 0.28f * width, at.x, at.y + 0.28f * width});
}

void ShipFigure::draw() {
  // First, so that the hull covers the front of the exhaust.
  engines();
  canvas.drawPath(outline, d.fill(paint[3]));
  canvas.save();
  // The lit hull is drawn smaller over the dark one, which leaves a dark rim all around.
  canvas.scale(0.9f, 0.8f);
  canvas.drawPath(outline,
                  d.fill(LinearGradient(0, -hull.half, 0, hull.half, {paint[0], paint[1], paint[2]})));
  canvas.restore();
  plating();

  d.polygon(look.accent, {{hull.front + 3, 0},
                          {hull.front - 1, -0.7f},
                          {hull.back - 2, -0.7f},
                          {hull.back - 2, 0.7f},
                          {hull.front - 1, 0.7f}});
  look.armed() ? armament() : hold();
  bridge();
  lights();
  canvas.drawPath(outline, d.contour(withAlpha(Drafter::blend(look.accent, 0xFFFFFF, 0.6f), 0x80)));
}

// Compares addresses, which works because hull refers into HULLS; a copy would match none of them
// and always get facets.
void ShipFigure::plating() {
  if (&hull == &HULLS[Hull::IRON]) return ribs();
  if (&hull == &HULLS[Hull::TITANIUM]) return chevrons();
  if (&hull == &HULLS[Hull::COMPOSITE]) return pods();
  facets();
}

void ShipFigure::ribs() {
  for (const float x : {6.0f, 0.0f, -5.0f, -9.5f})
    d.line(withAlpha(paint[3], 0xB0), 0.25f, {x, -3.9f}, {x, 3.9f});
  d.lines(withAlpha(paint[0], 0x90), 0.25f, {-9.5f, -3, -12.5f, 3, -9.5f, 3, -12.5f, -3});
  // Rivets are left out once 0.4 of a unit is less than a pixel, that is below 2.5 pixels a unit.
  if (!d.shows(0.4f)) return;
  for (const float x : {6.5f, 0.5f, -4.5f}) {
    for (const float y : {-3.2f, -1.6f, 0.0f, 1.6f, 3.2f}) d.disc(withAlpha(paint[0], 0xC0), {x, y}, 0.18f);
  }
}

void ShipFigure::chevrons() {
  d.line(0x88FFFFFF, 0.35f, {15, -0.3f}, {-6, -2.6f});
  for (const float x : {9.0f, 3.0f, -3.0f})
    d.lines(withAlpha(paint[2], 0x90), 0.15f, {x, 0, x - 2, -2.6f, x, 0, x - 2, 2.6f});
}

void ShipFigure::pods() {
  for (const float s : {-1.0f, 1.0f}) {
    // Struts between hull and pod; they end at 5.6, just past the pod's dark rim, which begins at
    // 6.6 - 1.1 = 5.5.
    d.polygon(paint[2], {{-8, 3.6f * s}, {-6.6f, 3.6f * s}, {-6.6f, 5.6f * s}, {-8, 5.6f * s}});
    d.polygon(paint[2], {{-1, 3.8f * s}, {0.4f, 3.8f * s}, {0.4f, 5.6f * s}, {-1, 5.6f * s}});
    const float y = 6.6f * s;
    d.rounded(paint[1], {-11, y - 0.8f, 3, y + 0.8f}, 0.8f);
    d.rect(withAlpha(look.accent, 0xC0), {-9, y - 0.15f, 1.5f, y + 0.15f});
  }
  // Reset only here, because polygon() uses the same path and would have wiped the curves.
  d.path.reset();
  for (const float s : {-1.0f, 1.0f}) {
    d.path.moveTo(12, 1.2f * s);
    d.path.quadTo(2, 3.4f * s, -10, 2.2f * s);
  }
  canvas.drawPath(d.path, d.pen(withAlpha(look.accent, 0x80), 0.16f));
}

// Light and dark ones in turn, the other way round on the other side.
void ShipFigure::facets() {
  for (const float s : {-1.0f, 1.0f}) {
    for (size_t i = 0; i + 1 < hull.edge.size(); ++i) {
      const Vec2 a = hull.edge[i], b = hull.edge[i + 1];
      const bool bright = (s < 0) != (i % 2 == 1);
      // The factors 0.9 and 0.8 are those of the lit hull in draw(), so that the facets meet its
      // edge.
      d.polygon(bright ? 0x30FFFFFF : 0x40000000,
                {{0.9f * a.x, 0}, {0.9f * a.x, -0.8f * s * a.y}, {0.9f * b.x, -0.8f * s * b.y}});
    }
  }
  d.line(0x70FFF0C0, 0.14f, {13, 0}, {-12, 0});
}

void ShipFigure::bridge() {
  const float x = hull.back;
  d.rounded(Drafter::blend(paint[2], 0, 0.2f), {x + 0.6f, -1.8f, x + 4.4f, 1.8f}, 0.6f);
  d.rect(paint[0], {x + 1.6f, -1.5f, x + 4, -0.5f});
  for (int i = 0; i < 4; ++i) d.disc(0xFFFFE6A0, {x + 1.2f + 0.85f * float(i), 1}, 0.22f);
}

void ShipFigure::lights() {
  // Each state lasts about 0.7 seconds. The offset by x in blink keeps ships side by side from
  // flashing together.
  const bool dim = int(blink) % 2;
  d.disc(dim ? 0x66FF4A4A : 0xFFFF4A4A, {hull.aft + 1.5f, -hull.lights}, 0.45f);
  d.disc(dim ? 0x664AFF7A : 0xFF4AFF7A, {hull.aft + 1.5f, hull.lights}, 0.45f);
  // Lit for one step in three, about half a second out of 1.4, and in time on all ships given the
  // same seconds.
  if (int(2.1 * t) % 3 == 0) d.disc(0xCCFFFFFF, {hull.front + 4, 0}, 0.5f);
}
