/*
 * Replays recorded fights and draws sieges and lurking raiders for the system on show. frame()
 * turns new clashes of the civilization into entries of shown and drops those that have run their
 * time; drawBattles() plays each by the time passed on the play clock. shows() and drawRaiders()
 * read the same list to tell who is in a fight, so they are only as current as the last frame().
 * Sieges keep no state here and are drawn afresh from the rivals and the frame count.
 */
#include "civ/view/traffic/clashes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/rules/rivals/pirates.h"
#include "civ/view/civ_view.h"
#include "civ/view/traffic/traffic_vessels.h"

namespace {

using Color::withAlpha;

std::string_view doing(int state) {
  switch (state) {
    case 1: return "Pirate raider · lying in wait";
    case 2: return "Pirate raider · heading home";
    default: return "Pirate raider";
  }
}

}  // namespace

// The offset is in world units from the star, so a remembered spot moves along with the star and
// the camera.
Vec2 Clashes::onScreen(const Body& star, Vec2d offset) const {
  return {view.sim.camera.wx(star.x + offset.x), view.sim.camera.wy(star.y + offset.y)};
}

// ---- battles

// What was fought before the game was opened isn't played back.
void Clashes::frame() {
  const Civ& civ = view.civ();
  const int64_t now = view.sim.playClockMs;
  if (seenOf != view.sim.game.serial) {
    seenOf = view.sim.game.serial;
    // Takes the newest number of the game just opened, so each clash up to it counts as seen.
    lastSeen = civ.clashSeq;
    shown.clear();
  }
  std::erase_if(shown, [now](const Shown& s) { return float(now - s.startMs) > 1000 * Battle::SECONDS; });
  const BodyPtr star = view.sim.scene.anchorBody();
  for (const Clash& clash : civ.clashes) {
    if (clash.id <= lastSeen) continue;
    // Moves on even when the clash is elsewhere or the map is open: such a fight is passed over
    // for good, not played later. This counts on ids rising through the list, as one below an
    // earlier id would be skipped.
    lastSeen = clash.id;
    if (clash.sys == view.shownSystem() && !view.sim.mapOpen() && star) begin(clash, *star);
  }
}

void Clashes::begin(const Clash& clash, const Body& star) {
  const Vec2d ambush = vessels.ambush();
  const auto at = vessels.placeOf(clash.vessel);
  // Kept relative to the star. A vessel without a place is taken to be at the ambush itself, and
  // the way from it to the ambush is then zero.
  const Vec2d spot = at ? *at - Vec2d{star.x, star.y} : ambush;
  const Vec2 way = onScreen(star, ambush) - onScreen(star, spot);
  shown.push_back({Battle(view.civ(), clash, way, view.sim.density), view.sim.playClockMs, spot});
}

bool Clashes::shows(std::string_view vessel) const {
  return std::ranges::any_of(shown, [&](const Shown& s) { return s.battle.clash.vessel == vessel; });
}

std::vector<Vec2> Clashes::platforms() const {
  std::vector<Vec2> places;
  for (const Civ::CraftPtr& c : view.civ().craft) {
    if (c->kind != Civ::DEFENCE_PLATFORM || !c->placed || c->sys != view.shownSystem()) continue;
    if (const BodyPtr body = c->live.lock(); body && body->alive)
      places.push_back({view.sim.camera.wx(body->x), view.sim.camera.wy(body->y)});
  }
  return places;
}

void Clashes::drawBattles(Canvas& canvas) const {
  const BodyPtr star = shown.empty() ? nullptr : view.sim.scene.anchorBody();
  if (!star) return;
  // Gathered once, since each battle on show gets the same platforms.
  const std::vector<Vec2> guns = platforms();
  for (const Shown& s : shown) {
    // Follows the vessel while it has a place, then falls back to the spot noted when the battle
    // began.
    const auto at = vessels.placeOf(s.battle.clash.vessel);
    const Vec2 vessel = at ? onScreen(*star, *at - Vec2d{star->x, star->y}) : onScreen(*star, s.spot);
    s.battle.draw(canvas, *view.shipArt, view.sim.density, {vessel, guns},
                  float(view.sim.playClockMs - s.startMs) / 1000);
  }
}

// ---- sieges

void Clashes::drawSieges(Canvas& canvas) const {
  for (const Rival& rival : view.civ().rivals)
    if (rival.atWar && !rival.eliminated && rival.frontSys == view.shownSystem()) drawSiege(canvas, rival);
}

void Clashes::drawSiege(Canvas& canvas, const Rival& rival) const {
  SimView& sim = view.sim;
  const BodyPtr world = view.find(rival.frontWorld);
  if (!world) return;
  constexpr float MARGIN = 200;
  // A world drawn very small still counts as 6 dp, so that ring and fire stay readable from afar.
  const float dp = sim.density, near = std::max(sim.screenRadius(*world), 6 * dp), r = near + 26 * dp;
  const Vec2 at{sim.camera.wx(world->x), sim.camera.wy(world->y)};
  if (at.x < -MARGIN || at.y < -MARGIN || at.x > float(sim.width) + MARGIN ||
      at.y > float(sim.height) + MARGIN)
    return;

  Paint line;
  line.style = Paint::STROKE;
  line.strokeWidth = 1.2f * dp;
  line.color = 0x55FF5050;
  canvas.drawCircle(at.x, at.y, r, line);
  line.strokeWidth = 3 * dp;
  line.color = rival.defending ? 0xDDFF4A4A : 0xDDFFB050;
  // Starts at the top and grows with the siege: 0.25 sweeps 90 degrees.
  canvas.drawArc({at.x - r, at.y - r, at.x + r, at.y + r}, -90, 360 * float(rival.siege), false, line);

  // Fire from all around, another one every few frames.
  constexpr int SHOTS = 7, FRAMES = 6;
  // The seed changes only every sixth frame, so the dice repeat the same shots in between; a new
  // seed each frame would make them jump about. The rival's id sets sieges apart.
  Random dice(int64_t(sim.frameCount / FRAMES) * 31 + rival.id);
  line.strokeWidth = 1.1f * dp;
  for (int i = 0; i < SHOTS; ++i) {
    const double from = 2 * std::numbers::pi * dice.nextDouble();
    // Between 108 and 252 degrees further round, so a shot lands on roughly the opposite side.
    const double to = from + std::numbers::pi * (0.6 + 0.8 * dice.nextDouble());
    const float high = 0.9f + 0.6f * dice.nextFloat(), low = 1.1f + 0.7f * dice.nextFloat();
    // 13 leaves 1 when divided by 6, so each shot is one step ahead of the one before and they
    // don't flash together.
    const float flown = float((sim.frameCount + 13 * i) % FRAMES) / FRAMES;
    const Vec2 gun = at + Vec2::polar(float(from), r * high), hit = at + Vec2::polar(float(to), near * low);
    const Vec2 head = gun + (hit - gun) * flown;
    line.color = withAlpha(i % 2 ? 0x8AD8FF : 0xFF7A5A, int(200 * (1 - flown)));
    canvas.drawLine(gun.x, gun.y, head.x, head.y, line);
    // Flown goes in sixths, so only the last step, 5/6, gets here: a spot of about 3.8 dp at alpha
    // 122.
    if (flown > 0.7f)
      canvas.drawCircle(hit.x, hit.y, dp * (2 + 4 * (flown - 0.7f) / 0.3f),
                        Paint(withAlpha(0xFFD27A, int(220 * (1 - flown) / 0.3f))));
  }
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(canvas, "SIEGE " + Civ::fixed(100 * rival.siege, 0) + "%", at.x, at.y - r - 6 * dp, 200 * dp,
            10 * dp, 0xFFFF8A80);
}

// ---- raiders

void Clashes::drawRaiders(Canvas& canvas) {
  const BodyPtr star = view.sim.scene.anchorBody();
  const auto raiders = Pirates::in(view.civ(), view.shownSystem());
  if (!star || raiders.empty()) return;
  SimView& sim = view.sim;
  const float dp = sim.density, size = 9 * dp;
  const double now = double(sim.playClockMs);
  const Vec2 ambush = onScreen(*star, vessels.ambush());
  int drawn = 0;
  for (const Pirates::Raider* raider : raiders) {
    // A raider in a battle being played is left out here until that ends, or it would also wait at
    // the ambush.
    if (std::ranges::any_of(shown, [&](const Shown& s) { return s.battle.clash.raider == raider->id; }))
      continue;
    // The id shifts the phase, so that raiders don't sway in step.
    const double sway = now / 2400 + 1.7 * raider->id;
    // Counts only raiders that are drawn, so the row has no gaps for those in battle; they stand
    // 18 dp apart.
    const Vec2 at =
        ambush + Vec2{dp * float(7 * std::cos(sway) + 18 * drawn++), dp * float(5 * std::sin(1.3 * sway))};
    const float pulse = 0.5f + 0.5f * float(std::sin(now / 420 + raider->id));
    Paint ring(withAlpha(0xFF5A5A, int(60 + 80 * pulse)));
    ring.style = Paint::STROKE;
    ring.strokeWidth = 1.2f * dp;
    canvas.drawCircle(at.x, at.y, dp * (14 + 3 * pulse), ring);
    view.shipArt->drawRaider(canvas, 0xFFFF5A5A,
                             {at.x, at.y, float(0.3 * sway), view.shipArt->hostileScale(at.x, at.y)});

    const std::string_view words = doing(raider->state);
    sim.textPaint.textSize = size;
    const float width = sim.textPaint.measureText(words);
    // The words go to the right unless they would come within 8 dp of the screen's edge.
    const bool right = at.x + 18 * dp + width <= float(sim.width) - 8 * dp;
    const float x = right ? at.x + 18 * dp : at.x - 18 * dp - width, y = at.y + 4 * dp;
    // Only the words are dropped; the raider is already drawn.
    if (!sim.labelRoom(words, x, y, size)) continue;
    sim.textPaint.textAlign = Paint::LEFT;
    sim.textPaint.color = 0xCCFF8A80;
    canvas.drawText(words, x, y, sim.textPaint);
  }
}
