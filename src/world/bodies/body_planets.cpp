// Planets, moons and small bodies as lit, turning spheres. Surface ovals are projected onto the disc one by
// one; those of opaque land are plain discs under a matrix, which the renderer draws in one batch.
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "world/bodies/body_brush.h"
#include "world/bodies/body_renderer.h"
#include "world/surface.h"

namespace {

using Look = Surface;

constexpr float HIDDEN = 0.02f;  // depth of a centre on the limb or behind it

Argb fadedTo(Argb color, float k) { return withAlpha(color, float(Color::alpha(color)) * k); }

// Lives for one picture and borrows the renderer's paint and paths. matrix is scratch space:
// project() writes it, and oval() and mass() read it straight afterwards.
struct PlanetPainter : Brush {
  Path& part;
  const Body& body;
  const Look& look;
  float x, y, r, lx, ly;
  float rot;  // of the surface, radians
  float dp;
  Matrix matrix;

  Vec2 toward(float share) const { return {x + r * lx * share, y + r * ly * share}; }

  // Maps the unit disc onto the oval's image on the sphere; the result is the depth of its centre, 1 in
  // front.
  float project(const Look::Oval& o) {
    const float sl = std::sin(o.lon), cl = std::cos(o.lon), sp = std::sin(o.lat), cp = std::cos(o.lat);
    // The first two columns are the oval's half axes as seen from the front, the third is its
    // centre. At lon 60 degrees and lat 0 the width is halved, the centre lies 0.87 r to the side
    // and the depth is 0.5.
    matrix.values = {
        cl * o.rx * r, -sl * sp * o.ry * r, sl * cp * r + x, 0, cp * o.ry * r, sp * r + y, 0, 0, 1};
    return cl * cp;
  }

  void oval(const Look::Oval& o, Argb color, bool fades) {
    const float depth = project(o);
    if (depth < HIDDEN) return;
    // Alpha climbs from nothing at depth 0.02 to full at 0.14, so translucent ovals do not pop up
    // at the limb; depth 0.08 gives half. Style is left alone here, so callers set it with fill()
    // first.
    paint.color = fades ? fadedTo(color, std::min((depth - HIDDEN) / 0.12f, 1.0f)) : color;
    canvas.save();
    canvas.concat(matrix);
    canvas.drawCircle(0, 0, 1, paint);
    canvas.restore();
  }

  static Look::Oval turned(Look::Oval o, float by) { return {o.lon + by, o.lat, o.rx, o.ry}; }

  // A lobed mass. Opaque ones need no outline of their own: their ovals simply overlap.
  void mass(const Look::Mass& ovals, Argb color, float by) {
    if (Color::alpha(color) == 0xFF) {
      for (const auto& o : ovals) oval(turned(o, by), color, false);
      return;
    }
    // Translucent ovals are joined in one path and painted once, or their overlaps would show
    // darker. This needs path.evenOdd to be false, else the overlaps would become holes.
    path.reset();
    float nearest = -1;
    for (const auto& o : ovals) {
      const float depth = project(turned(o, by));
      if (depth < HIDDEN) continue;
      nearest = std::max(nearest, depth);
      part.reset();
      part.addCircle(0, 0, 1);
      part.transform(matrix);
      path.addPath(part);
    }
    if (nearest < 0) return;
    // The whole mass has one alpha, set by its most frontal oval.
    paint.color = fadedTo(color, std::min((nearest - HIDDEN) / 0.12f, 1.0f));
    canvas.drawPath(path, paint);
  }

  void patch(const Look::Feature& f, Argb color, float by, bool lobes) {
    // A negative mass index means the feature has no lobes of its own and is drawn as a single
    // oval.
    if (lobes && f.mass >= 0)
      mass(look.masses[size_t(f.mass)], color, by);
    else
      oval({f.lon + by, f.lat, f.size, f.size * f.aspect}, color, true);
  }

  void bands() {
    for (const auto& band : look.bands) {
      fill(band.color);
      // The sine falls again past a quarter turn, so the band ends just short of the pole. The
      // rectangle spans the full width and relies on the clip set in draw().
      const float end = std::min(band.lat + band.width, 1.57f);
      canvas.drawRect(x - r, std::sin(band.lat) * r + y, x + r, std::sin(end) * r + y, paint);
    }
  }

  // Shallow water around the land: the bare disc lies below, so the blend can be worked out beforehand and
  // drawn opaque.
  void shores() {
    const Argb shallow = Color::lighten(look.baseColor);
    constexpr int SHARE = 0x5A;
    Argb color = 0xFF000000;
    for (int s : {16, 8, 0}) {
      const int base = int(look.baseColor >> s & 0xFF), top = int(shallow >> s & 0xFF);
      // Each channel moves 90/255 of the way to the lighter one: from 40 toward 100 gives 40 + 21
      // = 61.
      color |= Argb(base + (top - base) * SHARE / 255) << s;
    }
    fill(color);
    for (const auto& f : look.features) {
      if (!f.land || f.mass < 0) continue;
      for (const auto& o : look.masses[size_t(f.mass)]) {
        // The ovals are slightly larger than those of the land, which is painted over them later
        // and leaves a rim of shallows.
        oval({o.lon + rot, o.lat, o.rx + 0.025f, o.ry + 0.025f}, color, false);
      }
    }
  }

  void iceCaps() {
    for (int side : {-1, 1}) {
      const float h = float((body.seed & 0xFFFF) + (side > 0 ? 7 : 0));
      path.reset();
      for (int j = 0; j <= 28; ++j) {
        const float theta = float(j) * std::numbers::pi_v<float> / 28 - std::numbers::pi_v<float> / 2;
        const float d = theta - rot;
        // Subtracting rot makes the ragged edge turn with the surface. The factors 13, 3 and 7 are
        // whole, so the edge meets itself after a full turn. Together the waves move it at most
        // 0.12 from capLat.
        const float edge = std::sin(d * 13 + h * 1.3f) * 0.02f + std::sin(d * 3 + h) * 0.06f +
                           std::sin(d * 7 + h * 0.37f) * 0.04f + look.capLat;
        path.lineTo(std::sin(theta) * std::cos(edge) * r + x, float(side) * std::sin(edge) * r + y);
      }
      // The outline is closed beyond the disc, where the clip cuts it off.
      path.lineTo(x + r, float(side) * r * 1.05f + y);
      path.lineTo(x - r, float(side) * r * 1.05f + y);
      path.close();
      fill(look.capColor);
      canvas.drawPath(path, paint);
    }
  }

  void fullSurface() {
    bands();
    const bool lobes = look.lobed && r > 16 * dp, opaque = look.wet;
    if (lobes && opaque) shores();
    for (const auto& f : look.features) {
      if (f.kind != Look::SURFACE) continue;
      fill(f.color);
      // Forcing alpha to full sends land through the opaque branch of mass(), which needs no
      // joined path. It also hides the shore colour beneath.
      patch(f, opaque && f.land && lobes && f.mass >= 0 ? f.color | 0xFF000000 : f.color, rot, lobes);
    }
    if (look.capColor) iceCaps();
    if (look.wet && r > 10 * dp) {
      glow(toward(0.42f), 0.38f * r, {0x3CFFFFFF, 0x14FFFFFF, 0}, {0, 0.4f, 1});
    }
    for (const auto& cloud : look.clouds) {
      fill(cloud.color);
      patch(cloud, cloud.color, rot * 1.35f, lobes);
    }
  }

  void roughSurface() {
    if (World::isGiant(body.type)) bands();
    int left = 24;
    for (const auto& f : look.features) {
      // The count goes down only for features that pass the first two tests, so small ones do not
      // use up the limit of 24.
      if (f.kind != Look::SURFACE || f.size <= 0.25f || left-- <= 0) continue;
      fill(f.color);
      patch(f, f.color, rot, false);
    }
  }

  // Cities and glowing life show on the night side, lava everywhere.
  void lights(int frame) {
    const float flicker = std::sin(float(frame) * 0.05f + float(body.seed & 31)) * 0.25f + 0.75f;
    for (size_t i = 0; i < look.features.size(); ++i) {
      const auto& f = look.features[i];
      const float lon = f.lon + rot;
      if (f.kind == Look::SURFACE || std::cos(lon) * std::cos(f.lat) <= 0.03f) continue;
      if (f.kind == Look::GLOWING) {
        // This sets the style; oval() replaces the colour. These features skip the test for night
        // below and so glow on both sides.
        fill(0);
        patch(f, withAlpha(f.color, flicker * 230), rot, false);
        continue;
      }
      // dot is negative on the side turned away from the light. Alpha starts at 0.3 * 220 = 66 at
      // the threshold of -0.15 and is full from -0.5 on.
      const float px = std::sin(lon) * std::cos(f.lat), py = std::sin(f.lat), dot = px * lx + py * ly;
      if (dot > -0.15f) continue;
      // City lights are steady; the other kinds pulse between 0.1 and 1, each with a phase from
      // its index.
      const float k =
          f.kind == Look::CITY_LIGHT ? 1 : std::sin(float(i) * 1.7f + float(frame) * 0.07f) * 0.45f + 0.55f;
      fill(withAlpha(f.color, std::min(-2 * dot, 1.0f) * k * 220));
      canvas.drawCircle(px * r + x, py * r + y, std::max(f.size * r, 0.8f), paint);
    }
  }

  void rimLight() {
    const bool air = look.atmosphere != 0;
    const Argb rim = air ? Color::lighten(look.atmosphere) : 0xFFFFFF;
    const int a = air ? 0xB0 : 0x60;
    const float w = std::max(0.05f * r, 1.0f);
    paint.style = Paint::STROKE;
    paint.strokeWidth = w;
    paint.color = 0xFF000000;
    paint.setShader(LinearGradient(x + r * lx, y + r * ly, x - r * lx * 0.2f, y - r * ly * 0.2f,
                                   {withAlpha(rim, a), withAlpha(rim, a / 3), 0}, {0, 0.45f, 1}));
    // Half the stroke width is taken off the radius so that the outer edge lies exactly on the
    // limb.
    canvas.drawCircle(x, y, r - w / 2, paint);
    paint.clearShader();
    paint.style = Paint::FILL;
  }

  // The band along an ellipse, as one area: a stroke of this width would show its pieces.
  void ringArea(float halfWidth, float outer) {
    constexpr int CORNERS = 180;
    const float flat = 0.3f;
    path.reset();
    path.evenOdd = true;
    for (float offset : {halfWidth, -halfWidth}) {
      for (int i = 0; i < CORNERS; ++i) {
        const Vec2 dir = Vec2::polar(2 * std::numbers::pi_v<float> * float(i) / CORNERS);
        // This is the direction of the ellipse's normal. Offsetting along it keeps the band
        // equally wide all round, where scaling the ellipse would thin it at the flat sides. outer
        // is the radius of the middle line.
        const Vec2 normal{dir.x * flat, dir.y};
        const float k = offset / std::hypot(normal.x, normal.y);
        const Vec2 p{x + dir.x * outer + normal.x * k, y + dir.y * outer * flat + normal.y * k};
        i ? path.lineTo(p.x, p.y) : path.moveTo(p.x, p.y);
      }
      path.close();
    }
  }

  // One half fades into the other, so that both together are as dense as the ring: no seam shows.
  void ringHalf(bool back, Argb rgb, int alpha) {
    std::array<Argb, 5> colors;
    const float whole = float(alpha) / 255, fade = 0.05f * r;
    for (size_t i = 0; i < colors.size(); ++i) {
      const float t = float(i) / float(colors.size() - 1), front = whole * t;
      // Front over back must give the whole: front + back * (1 - front) = whole. For alpha 153 the
      // whole is 0.6; halfway, front is 0.3 and back 0.3 / 0.7 = 0.43, and 0.3 + 0.43 * 0.7 is 0.6
      // again.
      colors[i] = withAlpha(rgb, 255 * (back ? (whole - front) / (1 - front) : front));
    }
    fill(0xFF000000);
    paint.setShader(LinearGradient(x, y - fade, x, y + fade, colors));
    canvas.drawPath(path, paint);
    paint.clearShader();
  }

  void rings(bool back) {
    struct Ring {
      float radius, width;
      int alpha;
      float shade;
    };
    canvas.save();
    canvas.rotate(look.tilt, x, y);
    for (const Ring& ring :
         {Ring{2.25f, 0.2f, 112, 0.85f}, {1.9f, 0.24f, 153, 1}, {1.58f, 0.1f, 80, 0.85f}}) {
      ringArea(std::max(ring.width * r, 1.0f) / 2, ring.radius * r);
      ringHalf(back, Color::darkenTo(look.ringColor, ring.shade), ring.alpha);
    }
    // The path is shared with the surface drawing, which counts on the ordinary fill rule.
    path.evenOdd = false;
    canvas.restore();
  }

  void draw(int frame) {
    if (body.ringed) rings(true);
    if (look.atmosphere && r > 3 * dp) {
      const float radius = (body.type == World::LAVA ? 1.4f : 1.28f) * r, q = r / radius;
      // q is where the limb falls in the gradient. With 1.28 it is 0.78, so the haze holds its
      // strength to 0.77, just inside the limb, and fades out beyond it.
      glow(toward(0.06f), radius,
           {withAlpha(look.atmosphere, 0x60), withAlpha(look.atmosphere, 0x60),
            withAlpha(look.atmosphere, 0x1C), 0},
           {0, 0.98f * q, (1 + q) / 2, 1});
    }
    fill(look.baseColor);
    canvas.drawCircle(x, y, r, paint);

    // This saves the canvas; the restore after the lights undoes it. Surface, shade and lights all
    // depend on the clip.
    clipToDisc({x, y}, r);
    if (r > 6 * dp)
      fullSurface();
    else if (r > 3 * dp)
      roughSurface();
    // The shade goes over the surface but under the lights, which would otherwise be dimmed on the
    // night side. The far limb is 1.45 r from the gradient's centre, within its reach.
    glow({x, y}, r, toward(0.45f), 1.55f * r, {0x55FFFFFF, 0, 0x99000000, 0xE6000000}, {0, 0.35f, 0.75f, 1});
    if (r > 6 * dp) lights(frame);
    canvas.restore();

    if (r > 3 * dp) rimLight();
    if (body.ringed) rings(false);
  }
};

}  // namespace

void BodyRenderer::drawPlanet(Canvas& canvas, Body& body, int frame, float x, float y, float r, float lx,
                              float ly) {
  // Too small for any detail: a flat disc, without asking for a surface.
  if (r < 2.2f * density) {
    paint.style = Paint::FILL;
    paint.color = body.type == World::LAVA ? 0xFFE0602A : body.color;
    canvas.drawCircle(x, y, r, paint);
    return;
  }
  // The angle wraps after 1000 turns, which keeps it precise as a float. Clouds turn 1.35 times as
  // fast and have then made 1350 whole turns, so neither jumps at the wrap.
  const float rot = float(std::fmod(time * double(body.spin), 2000 * std::numbers::pi));
  PlanetPainter{{canvas, paint, path}, part, body, Surface::of(body), x, y, r, lx, ly, rot, density, {}}.draw(
      frame);
}
