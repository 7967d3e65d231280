// The player's craft with their orbits, and names where there is room for them.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numbers>

#include "civ/view/civ_view.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/system/system_art.h"
#include "world/vec2.h"

namespace {

constexpr float NAME_SIZE = 9;

using Place = Vec2;

// Measures from the centre to the nearest point of the box, which is the centre itself when it
// lies inside. For a box from 0 to 10 both ways and a centre at 13, 14 that point is 10, 10, at
// distance 5; a radius of 5 only touches and doesn't count.
bool boxHitsDisc(const RectF& box, float x, float y, float radius) {
  const float dx = std::clamp(x, box.left, box.right) - x, dy = std::clamp(y, box.top, box.bottom) - y;
  return dx * dx + dy * dy < radius * radius;
}

float overlap(const RectF& a, const RectF& b) {
  const float w = std::min(a.right, b.right) - std::max(a.left, b.left);
  const float h = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  // Both sides must be positive: boxes apart in both directions have two negative sides, whose
  // product would look like an area.
  return w > 0 && h > 0 ? w * h : 0;
}

}  // namespace

// Walks round the ellipse by the angle from its nearest point, with the host in the focus, and
// joins the points with straight pieces.
void SystemArt::drawEllipse(Canvas& canvas, const Orbit& orbit, Argb color, const Body* body, double hostX,
                            double hostY) {
  SimView& sim = view.sim;
  const Camera& camera = sim.camera;
  const double around = orbit.a * 2 * std::numbers::pi * (orbit.e + 1) * camera.zoom;
  // About one piece for every 4 dp of a generous estimate of the length, so that large orbits stay
  // smooth. A circle of 100 pixels radius at density 1 is 628 long and gets 157 pieces; the limits
  // hold tiny orbits at 72 and huge ones at 1440.
  const int pieces = int(std::clamp(around / (4 * double(sim.density)), 72.0, 1440.0));
  // With a = 100 and e = 0.5 this is 75, which puts the nearest point at 50 and the farthest at
  // 150. The sign of h gives the direction of travel.
  const double semiLatus = orbit.a * (1 - orbit.e * orbit.e), sense = orbit.h >= 0 ? 1 : -1;
  path.reset();
  for (int i = 0; i <= pieces; ++i) {
    const double angle = 2 * std::numbers::pi * i / pieces, way = orbit.omega + sense * angle;
    const double distance = semiLatus / (1 + orbit.e * std::cos(angle));
    path.lineTo(camera.wx(hostX + distance * std::cos(way)), camera.wy(hostY + distance * std::sin(way)));
  }
  Paint& paint = sim.fillPaint;
  paint.style = Paint::STROKE;
  paint.strokeWidth = 1.1f * sim.density;
  paint.color = color;
  if (body) {
    const float x = camera.wx(hostX), y = camera.wy(hostY);
    const auto faded = [color](float k) {
      return Color::withAlpha(color, int(float(Color::alpha(color)) * k));
    };
    // Full colour at both ends of the sweep and weakest halfway round. The stops are symmetric, so
    // the fade suits orbits in either direction.
    SweepGradient fade(x, y, {color, faded(0.45f), faded(0.12f), faded(0.45f), color},
                       {0, 0.2f, 0.5f, 0.8f, 1});
    Matrix toBody;
    // Turns the start of the sweep to where the body is now, seen from the host.
    toBody.setRotate(float(std::atan2(body->y - hostY, body->x - hostX) * 180 / std::numbers::pi), x, y);
    fade.setLocalMatrix(toBody);
    // Opaque, since the gradient carries its own alpha.
    paint.color = 0xFF000000;
    paint.setShader(fade);
  }
  canvas.drawPath(path, paint);
  // The paint is shared: a gradient left in it would colour whatever is filled next.
  paint.clearShader();
  paint.style = Paint::FILL;
}

void SystemArt::drawCraft(Canvas& canvas, const CraftRec& craft, const BodyPtr& body) {
  const SimView& sim = view.sim;
  const float dp = sim.density;
  const bool selected = body == sim.selected;
  const Orbit* orbit = view.flight->orbitOf(*body);
  const BodyPtr host = orbit && orbit->host && orbit->host->alive ? orbit->host : nullptr;
  std::optional<Disc> hostDisc;
  if (host) hostDisc = discOf(*host);

  Disc at = discOf(*body);
  if (host && craft.placed && !host->isStar) {
    // Low orbits would lie on the disc of a world that is drawn larger than it is.
    const float dx = at.x - hostDisc->x, dy = at.y - hostDisc->y, d = std::hypot(dx, dy);
    // On a disc of 20 pixels at density 1, a craft 15 from the centre is moved out to 26 in the
    // same direction. Nearer than half a pixel there is no usable direction, so it goes to the
    // right. Only the figure and its name move; the ellipse keeps the true orbit.
    const float least = hostDisc->r + 6 * dp;
    if (d < least) {
      at.x = hostDisc->x + (d > 0.5f ? dx / d : 1) * least;
      at.y = hostDisc->y + (d > 0.5f ? dy / d : 0) * least;
    }
  }

  const bool collector = craft.kind == CivRules::DYSON_COLLECTOR;
  // Placed collectors around a star are drawn small, without orbit or name, until one is selected.
  const bool inSwarm = collector && craft.placed && host && host->isStar && !selected;
  if (host && orbit->bound) {
    const Argb color = craft.placed ? CraftArt::color(craft.kind) : 0xFFC857;
    // A craft not yet placed shows its orbit only while selected.
    if (craft.placed ? !inSwarm : selected)
      drawEllipse(canvas, *orbit, Color::withAlpha(color, 0x70), body.get(), host->x, host->y);
  }
  const double seconds = sim.frameCount / 60.0;
  const float heading = float(std::atan2(body->vy, body->vx));
  view.craftArt->drawEffect(canvas, craft, craft.placed ? host.get() : nullptr, at.x, at.y, seconds);
  view.craftArt->draw(canvas, craft.kind, selected, at.x, at.y, heading, seconds,
                      inSwarm     ? 0.5f
                      : collector ? 0.7f
                                  : 1);
  if (!inSwarm && (selected || sim.camera.zoom > 1.2)) nameCraft(canvas, craft, selected, at, hostDisc);
}

// Where nothing is in the way: best on the far side of the host, else beside the craft. A selected craft is
// named in any case, where it covers least.
void SystemArt::nameCraft(Canvas& canvas, const CraftRec& craft, bool selected, const Disc& at,
                          const std::optional<Disc>& host) {
  SimView& sim = view.sim;
  Paint& text = sim.textPaint;
  const float dp = sim.density, size = NAME_SIZE * dp;
  text.textSize = size;
  text.textAlign = Paint::LEFT;
  const float w = text.measureText(craft.name);

  // Each place is the left end of a baseline, so those to the left of the craft step back by the
  // width of the text. The first is a filler until a host gives it a meaning.
  std::array<Place, 5> places{{{at.x, at.y},
                               {at.x + 8 * dp, at.y - 6 * dp},
                               {at.x - 8 * dp - w, at.y - 6 * dp},
                               {at.x + 8 * dp, at.y + 14 * dp},
                               {at.x - 8 * dp - w, at.y + 14 * dp}}};
  if (host) {
    const float dx = at.x - host->x, dy = at.y - host->y, d = std::max(1.0f, std::hypot(dx, dy));
    // Beyond the craft by 10 dp, and in any case clear of the host's disc. Text on the left side
    // ends at this point instead of starting there, and the baseline shifts from -4 dp straight
    // above to +10 straight below, to allow for the height of the letters.
    const float ux = dx / d, uy = dy / d, out = std::max(host->r + 7 * dp, d + 10 * dp);
    places[0] = {host->x + ux * out - (ux < 0 ? w : 0), host->y + uy * out + 3 * dp + 7 * dp * uy};
  }
  const auto onHost = [&](Place p) {
    return host && boxHitsDisc({p.x, p.y - size, p.x + w, p.y + 3 * dp}, host->x, host->y, host->r + 3 * dp);
  };
  const auto write = [&](Place p) {
    text.color = 0xAA000000;
    canvas.drawText(craft.name, p.x + 1, p.y + 1, text);
    text.color = 0xBBFFFFFF;
    canvas.drawText(craft.name, p.x, p.y, text);
  };

  // Without a host there is no far side, so the filler is left out.
  const std::span<const Place> choices = std::span(places).subspan(host ? 0 : 1);
  for (const Place& p : choices) {
    if (!onHost(p) && sim.labelRoom(craft.name, p.x, p.y, size)) return write(p);
  }
  if (!selected) return;

  std::optional<Place> best;
  float least = std::numeric_limits<float>::max();
  // Tries the same places again, then ever farther out: the one 14 dp below the craft moves to 28
  // and 42 dp, and 10 and 20 dp aside.
  for (int k = 1; k <= 3; ++k) {
    for (const Place& choice : choices) {
      const float aside = float(k - 1) * 10 * dp;
      const Place p{choice.x + (choice.x >= at.x ? aside : -aside), at.y + (choice.y - at.y) * float(k)};
      if (p.y - size < sim.topBarH || p.x < 0 || p.x + w > float(sim.width) || onHost(p)) continue;
      if (sim.labelRoom(craft.name, p.x, p.y, size)) return write(p);
      const RectF box(p.x - 2 * dp, p.y - size, p.x + w + 2 * dp, p.y + 0.3f * size);
      float covered = 0;
      for (const RectF& taken : sim.placedLabels) covered += overlap(box, taken);
      // Strictly less, so on a tie the earlier and nearer place wins.
      if (covered < least) best = p, least = covered;
    }
  }
  // Empty if each try ran off the screen, under the top bar or onto the host; then even a selected
  // craft gets no name.
  if (best) write(*best);
}
