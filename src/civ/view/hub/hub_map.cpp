// The other players on the galaxy map: where they look, and the stars that anybody points at.
#include <algorithm>
#include <cmath>
#include <map>

#include "civ/view/civ_view.h"
#include "civ/view/figures/map_pen.h"
#include "civ/view/hub/hub.h"
#include "platform/platform.h"

namespace {

constexpr float LIFE = 25, FADING = 3;  // seconds of a ping
constexpr float EDGE = 26;              // interface units that an arrow keeps from the view's edges

Argb tinted(Argb color, float alpha) { return Color::withAlpha(color, int(alpha)); }

// Words in a dark box, centred on x.
void drawTag(SimView& sim, Canvas& canvas, std::string_view words, float x, float baseline, float size,
             Argb color, Argb box) {
  const float dp = sim.density;
  Paint& text = sim.textPaint;
  text.textAlign = Paint::CENTER;
  // Size and weight come before measureText(), or the box wouldn't fit the words; the weight is
  // put back at the end because the paint is shared.
  text.textSize = size;
  text.fakeBold = true;
  const float half = text.measureText(words) / 2 + 6 * dp;
  sim.fillPaint.color = box;
  canvas.drawRoundRect({x - half, baseline - 11.5f * dp, x + half, baseline + 4.5f * dp}, 8 * dp, 8 * dp,
                       sim.fillPaint);
  text.color = color;
  canvas.drawText(words, x, baseline, text);
  text.fakeBold = false;
}

}  // namespace

void Hub::drawMap(Canvas& canvas) const {
  if (view.sim.session->live()) drawPlayers(canvas);
  const int64_t now = kx_time_uptime_ms();
  // The newest first, so where two pins overlap the older lies on top.
  for (auto ping = marks.rbegin(); ping != marks.rend(); ++ping)
    drawPing(canvas, *ping, float(now - ping->at) / 1000);
}

void Hub::drawPlayers(Canvas& canvas) const {
  SimView& sim = view.sim;
  MapPen pen(sim, canvas);
  std::map<int, int> names;  // at each star, one below the other
  for (const Session::Place& player : sim.session->places()) {
    if (player.seat == sim.session->seat() || !pen.valid(player.system)) continue;
    const auto at = pen.at(player.system);
    if (!pen.plane.shows(at, 20 * pen.dp)) continue;
    const Argb color = playerColor(player.seat);
    pen.ring(at, 9, 1.6f, Color::withAlpha(color, 0xCC));
    // The first name at a star is 23.5 units below it, the second 40.5, the third 57.5.
    const float below = 23.5f + 17 * float(names[player.system]++);
    drawTag(sim, canvas, sim.session->playerName(player.seat), at.x, at.y + below * pen.dp, 10 * pen.dp,
            color, 0xCC0D1326);
  }
}

void Hub::drawPing(Canvas& canvas, const Mark& ping, float age) const {
  SimView& sim = view.sim;
  const Galaxy::StarSys* star = view.sysAt(ping.system);
  if (!star || age > LIFE) return;
  // 1 up to an age of 22 seconds, 0.5 at 23.5 and 0 at 25. Older pings have been turned away
  // above, as the fade would become negative.
  const float dp = sim.density, fade = std::min((LIFE - age) / FADING, 1.0f);
  const auto at = sim.mapPlane().at(*star);
  const RectF seen(EDGE * dp, EDGE * dp + sim.topBarH, float(sim.width) - EDGE * dp,
                   float(sim.height) - EDGE * dp);
  const RectF& card = sim.map.card;
  const RectF covered(card.left - 16 * dp, card.top - 16 * dp, card.right + 16 * dp, card.bottom + 16 * dp);
  if (seen.contains(at.x, at.y) && !covered.contains(at.x, at.y))
    return drawPin(canvas, ping, at.x, at.y, age, fade);

  // On the way there from the middle, at the edge of what can be seen.
  const float middleX = float(sim.width) / 2;
  // Moves up to halfway between the top bar and the card if the card lies over the middle, so that
  // the arrow's way begins in the open.
  float middleY = (sim.topBarH + float(sim.height)) / 2;
  if (covered.contains(middleX, middleY)) middleY = (sim.topBarH + covered.top) / 2;
  const float dx = at.x - middleX, dy = at.y - middleY;
  // The part of the way that fits before the edge: with 300 of room, a way of 600 gives 0.5 and
  // one of 100 gives 1. A way of 0 can't leave the view and isn't divided by.
  const auto share = [](float room, float way) { return way == 0 ? 1.0f : std::min(room / way, 1.0f); };
  // The edge that is reached first decides. The loop then draws the arrow back in steps of 2 units
  // until it is clear of the card.
  float t = std::min(share((dx > 0 ? seen.right : seen.left) - middleX, dx),
                     share((dy > 0 ? seen.bottom : seen.top) - middleY, dy));
  while (t > 0 && covered.contains(middleX + dx * t, middleY + dy * t)) t -= 2 * dp / std::hypot(dx, dy);
  // The last step back can pass the middle; 0 keeps the arrow there.
  t = std::max(t, 0.0f);
  const float pulse = 0.6f + 0.4f * std::sin(6 * age);
  MapPen(sim, canvas)
      .shape({middleX + dx * t, middleY + dy * t}, std::atan2(dy, dx), {{12, 0}, {-6, 8}, {-6, -8}},
             tinted(playerColor(ping.seat), fade * 230 * pulse));
}

void Hub::drawPin(Canvas& canvas, const Mark& ping, float x, float y, float age, float fade) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const Argb color = playerColor(ping.seat);
  MapPen pen(sim, canvas);
  // Three rings a third of a cycle apart. Each takes 1.25 seconds to grow from 10 to 44, thinning
  // from 2.6 to 1 and fading to nothing while the next follows.
  for (const float offset : {0.0f, 1 / 3.0f, 2 / 3.0f}) {
    const float phase = std::fmod(0.8f * age + offset, 1.0f);
    pen.ring({x, y}, 10 + 34 * phase, 2.6f - 1.6f * phase, tinted(color, fade * (1 - phase) * 220));
  }

  // Clear of the sign that marks where the player is.
  if (view.sysAt(ping.system) == sim.game.currentSystem) y -= 17 * dp;
  // The needle and its head use the moved y; the rings, drawn before, stay round the star. The
  // head bobs between 40 and 43 units above y, while the needle's tip stays at 30.
  const float head = y - (40 + 3 * std::abs(std::sin(3 * age))) * dp;
  const Argb solid = tinted(color, fade * 255);
  Path needle;
  needle.moveTo(x, y - 30 * dp);
  needle.lineTo(x - 5 * dp, head + 3 * dp);
  needle.lineTo(x + 5 * dp, head + 3 * dp);
  needle.close();
  sim.fillPaint.color = solid;
  canvas.drawPath(needle, sim.fillPaint);
  pen.disc({x, head}, 6, solid);
  const bool own = ping.seat == sim.session->seat();
  drawTag(sim, canvas, own ? "Your ping" : sim.session->playerName(ping.seat), x, head - 13.5f * dp,
          10.5f * dp, solid, tinted(0x0D1326, fade * 210));
}
