/*
 * Finds the gas that a star system lies in and paints it, either from inside as a sky or as a
 * cloud about a supernova's remnant. For the sky, renew() looks up the nebula and repaints the
 * banks into a small bitmap now and then, while the motes are drawn anew each frame. Between
 * repaints the bitmap is only shifted by the camera's drift. Shapes come from dice seeded by the
 * stars, so each repaint finds them in the same places, and only the day and the camera move them.
 */
#include "civ/view/figures/nebula.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/civ.h"
#include "civ/rules/events/supernova.h"
#include "civ/view/figures/gas_cloud.h"
#include "sandbox/drawing/sky.h"
#include "sandbox/sim_view.h"
#include "world/catalogue/notables.h"

namespace {

using Color::withAlpha;

// At a quarter of the scale the bitmap has about a sixteenth of the view's pixels.
constexpr float SMALLER = 4, MARGIN = 1.1f;  // the picture of the banks: its scale, and its size in views
constexpr float CLOUD = 384;                 // pixels
constexpr int RENEW_FRAMES = 15;

}  // namespace

// ---- where it is

double Nebula::grown(double entry, double today) {
  constexpr double GROWS = 720, LEAST = 0.12;
  // Growth is linear: 0.5 after 360 days, full after 720. The lower bound keeps a fresh cloud from
  // having no size, which would make at() divide by zero.
  return std::clamp(daysSince(entry, today) / GROWS, LEAST, 1.0);
}

std::optional<Nebula> Nebula::at(const Civ& civ, const Galaxy::StarSys& sys) {
  const Galaxy& galaxy = *civ.galaxy;
  std::optional<Nebula> found;
  // Also the least strength that counts: fainter gas is treated as none.
  double strongest = 0.05;
  for (const auto& [index, entry] : civ.novae) {
    // A positive entry is a star that hasn't exploded yet.
    if (entry > 0 || !civ.inGalaxy(index)) continue;
    const Galaxy::StarSys& star = galaxy.systems[size_t(index)];
    const double reach = double(REACH) * galaxy.scale * grown(entry, civ.day);
    const double distance = std::hypot(star.x - sys.x, star.y - sys.y);
    // Full at the star itself; elsewhere the power keeps the gas dense for longer, about 0.66 at
    // half the reach. Beyond the reach the maximum holds the base at 0, as a negative one has no
    // real power.
    const double strength = index == sys.index ? 1 : std::pow(std::max(0.0, 1 - distance / reach), 0.6);
    if (strength <= strongest) continue;
    strongest = strength;
    found = Nebula{GasCloud::colorsOf(star.seed), float(strength), star.seed};
  }
  constexpr int DUSTY = 0;
  if (const Galaxy::Pocket* pocket = galaxy.pocketOf(sys.index);
      pocket && pocket->kind == DUSTY && strongest < 0.75) {
    // The seed of the pocket's first system gives all systems in the pocket the same colours.
    const int64_t seed = galaxy.systems[size_t(pocket->first)].seed;
    found = Nebula{GasCloud::colorsOf(seed), 0.75f, seed};
  }
  // Tested last, so a site at the rim replaces a pocket's dust. A supernova's cloud of 0.85 or
  // more still wins over both.
  if (Galaxy::isSite(sys) && Notables::cloudSite(sys.special - Galaxy::FIRST_SITE) && strongest < 0.85)
    found = Nebula{{0x8A6A50, 0xC09670}, 0.9f, sys.seed};
  return found;
}

// ---- from inside

NebulaArt::Drift NebulaArt::drift() const {
  // Moves by 2% of the camera's way: a place of 1000 at zoom 0.5 gives 10 pixels.
  const auto along = [this](double place) { return float(0.02 * place * sim.camera.zoom); };
  return {along(sim.camera.camX), along(sim.camera.camY)};
}

float NebulaArt::clock() const { return float(sim.game.civ->day * 0.004); }

void NebulaArt::renew(const Galaxy::StarSys& sys) {
  // Another game, system or view size repaints at once; otherwise the picture stays for 15 frames.
  const bool same = paintedOf == sim.game.serial && paintedSys == sys.index && paintedWidth == sim.width &&
                    paintedHeight == sim.height;
  if (same && sim.frameCount - paintedFrame < RENEW_FRAMES) return;
  paintedOf = sim.game.serial;
  paintedSys = sys.index;
  paintedFrame = sim.frameCount;
  nebula = Nebula::at(*sim.game.civ, sys);
  if (!nebula) return banks.reset();
  // A view 1920 wide gives 1920 * 1.1 / 4 = 528, plus 1 for any fraction cut off.
  const int w = int(float(sim.width) * MARGIN / SMALLER) + 1,
            h = int(float(sim.height) * MARGIN / SMALLER) + 1;
  if (!banks || banks->width != w || banks->height != h) banks = Bitmap::createBitmap(w, h);
  paintedWidth = sim.width;
  paintedHeight = sim.height;
  paintBanks(sys);
  // Comes after the painting, because the sky's still picture includes the banks.
  sky.renew();
}

void NebulaArt::paintBanks(const Galaxy::StarSys& sys) {
  const float w = float(sim.width), h = float(sim.height), longer = std::max(w, h), s = nebula->strength;
  const float time = clock();
  // Remembered so that drawBanks() can tell how far the camera has drifted since.
  paintedAt = drift();
  banks->eraseColor(0);
  Canvas canvas(banks);
  canvas.scale(1 / SMALLER, 1 / SMALLER);
  // From here on coordinates are pixels of the view. The shift puts half of the margin on each
  // side, 96 pixels for a width of 1920.
  canvas.translate(w * (MARGIN - 1) / 2, h * (MARGIN - 1) / 2);
  Paint paint;
  const auto bank = [&](float x, float y, float r, Argb color, int alpha, int half) {
    paint.setShader(RadialGradient(
        x, y, r, {withAlpha(color, alpha), withAlpha(color, half), withAlpha(color, 0)}, {0, 0.5f, 1}));
    canvas.drawCircle(x, y, r, paint);
  };
  Random dice(nebula->seed ^ sys.seed);
  for (int i = 0; i < 7; ++i) {
    const auto turn = float(i);
    // Centres lie from 20% before the view to 20% past it, so that gas also reaches in from
    // outside. The sine sways them slowly, once in about 1570 days.
    const float x =
        w * float(1.4 * dice.nextDouble() - 0.2) + 0.04f * w * std::sin(time + turn) - paintedAt.x;
    const float y =
        h * float(1.4 * dice.nextDouble() - 0.2) + 0.04f * h * std::cos(0.8f * time + turn) - paintedAt.y;
    const float r = longer * (0.35f + 0.45f * dice.nextFloat());
    const int alpha = int(s * float(34 + dice.nextInt(26)));
    bank(x, y, r, nebula->colors[size_t(i % 2)], alpha, alpha / 3);
  }
  // Dark patches over the coloured ones. They follow the drift 1.3 times as fast, which makes them
  // seem nearer.
  for (int i = 0; i < 3; ++i) {
    const float x = w * float(dice.nextDouble()) - 1.3f * paintedAt.x;
    const float y = h * float(dice.nextDouble()) - 1.3f * paintedAt.y;
    const int alpha = int(60 * s);
    bank(x, y, longer * (0.18f + 0.2f * dice.nextFloat()), 0x05030A, alpha, alpha / 2);
  }
}

bool NebulaArt::drawSky(Canvas& canvas) {
  const Galaxy::StarSys& sys = *sim.game.currentSystem;
  renew(sys);
  // Nothing has been drawn by now, so the caller is free to draw another sky.
  if (!nebula) return false;
  const Drift by = drift();
  sky.draw(canvas, sim.width, sim.height, {Sky::scroll(sim.camera), {by.x, by.y}}, [&](Canvas& on) {
    Sky::drawNebulae(sim, on, SimView::SPACE);
    drawBanks(on);
  });
  Sky::drawStars(sim, canvas);
  drawMotes(canvas, sys);
  return true;
}

void NebulaArt::drawBanks(Canvas& canvas) const {
  const float w = float(sim.width), h = float(sim.height);
  canvas.drawRect(0, 0, w, h, Paint(withAlpha(nebula->colors[0], int(26 * nebula->strength))));
  const Drift now = drift();
  // Drift since the painting shifts the bitmap the other way: painted at 10 and now at 14, it
  // moves 4 pixels left. The margin keeps its edges out of view for small shifts.
  const float x = paintedAt.x - now.x - w * (MARGIN - 1) / 2, y = paintedAt.y - now.y - h * (MARGIN - 1) / 2;
  canvas.drawBitmap(banks, {0, 0, float(banks->width), float(banks->height)},
                    {x, y, x + SMALLER * float(banks->width), y + SMALLER * float(banks->height)});
}

void NebulaArt::drawMotes(Canvas& canvas, const Galaxy::StarSys& sys) const {
  const float w = float(sim.width), h = float(sim.height), time = clock();
  const Drift by = drift();
  Random dice(nebula->seed ^ ~sys.seed);
  Paint paint;
  for (int i = 0; i < 90; ++i) {
    // Drawn one by one into names, because the order in which operands of one expression are
    // evaluated isn't fixed.
    const double across = dice.nextDouble(), pace = dice.nextDouble(), down = dice.nextDouble();
    const float x =
        Sky::wrapped(1.2f * w * float(across) + 40 * time * float(pace + 0.5) - 2.5f * by.x, 1.2f * w);
    const float y = Sky::wrapped(1.2f * h * float(down) - 2.5f * by.y, 1.2f * h);
    paint.color =
        withAlpha(nebula->colors[size_t(i % 2)], int(nebula->strength * float(50 + dice.nextInt(70))));
    // The field is 1.2 views wide and starts 0.1 before the view, so motes wrap around out of
    // sight.
    canvas.drawCircle(x - 0.1f * w, y - 0.1f * h, (0.7f + 1.3f * dice.nextFloat()) * sim.density, paint);
  }
}

// ---- about a remnant

const BitmapPtr& NebulaArt::cloudOf(const Galaxy::StarSys& sys) {
  const bool same = cloudSeed == sys.seed && sim.frameCount - cloudFrame < RENEW_FRAMES;
  // The bitmap is tested too, as before the first painting the seed and frame may happen to match.
  if (cloud && same) return cloud;
  cloudSeed = sys.seed;
  cloudFrame = sim.frameCount;
  if (!cloud) cloud = Bitmap::createBitmap(int(CLOUD), int(CLOUD));
  cloud->eraseColor(0);
  Canvas canvas(cloud);
  // The radius is divided by REACH so that the farthest blobs still fit into the bitmap.
  GasCloud(sys.seed).draw(canvas, {CLOUD / 2, CLOUD / 2}, CLOUD / 2 / GasCloud::REACH, 0.8f,
                          float(sim.game.civ->day * 0.0006));
  return cloud;
}

void NebulaArt::drawCloud(Canvas& canvas) {
  const Galaxy::StarSys& sys = *sim.game.currentSystem;
  const BodyPtr star = sys.remnant ? sim.scene.anchorBody() : nullptr;
  if (!star) return;
  const Civ& civ = *sim.game.civ;
  const auto nova = std::ranges::find(civ.novae, sys.index, &std::pair<int, double>::first);
  // A remnant without an entry among the novae counts as fully grown.
  const double grown = nova == civ.novae.end() ? 1 : Nebula::grown(nova->second, civ.day);
  const double reach = (0.5 + 0.5 * grown) * std::max(150.0, 1.5 * sys.outerOrbit()) * sim.camera.zoom;
  const Vec2 at{sim.camera.wx(star->x), sim.camera.wy(star->y)};
  // Undoes the division in cloudOf(), so the cloud's own radius comes out as reach on the screen.
  const float r = float(reach) * GasCloud::REACH;
  canvas.drawBitmap(cloudOf(sys), {0, 0, CLOUD, CLOUD}, {at.x - r, at.y - r, at.x + r, at.y + r});

  const auto colors = GasCloud::colorsOf(sys.seed);
  Random dice(sys.seed);
  Paint paint;
  for (int i = 0; i < 160; ++i) {
    const double start = 2 * std::numbers::pi * dice.nextDouble();
    const double angle = start + civ.day * 0.002 * (dice.nextDouble() + 0.3);
    // The root spreads specks evenly over the disc: a quarter of them fall within half of the
    // radius, which holds a quarter of the area.
    const double distance = reach * std::sqrt(dice.nextDouble());
    const int alpha = 80 + dice.nextInt(96);
    const float size = 1 + 1.5f * dice.nextFloat();
    paint.color = withAlpha(colors[size_t(i % 2)], alpha);
    const Vec2 p = at + Vec2::polar(float(angle), float(distance));
    // Skipped only after all its dice are thrown, or the specks that follow would jump whenever
    // one left the view.
    if (p.x >= 0 && p.y >= 0 && p.x <= float(sim.width) && p.y <= float(sim.height))
      canvas.drawCircle(p.x, p.y, size * sim.density, paint);
  }
}
