// The aim on the screen: the path ahead, the pull with its power, and a card that says what comes of it.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "civ/rules/launches/launches.h"
#include "civ/rules/supply/sites.h"
#include "civ/view/civ_view.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/hud/cards.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/system/system_art.h"
#include "ui/theme.h"

namespace {

// Radius in dp of the power dial around the point where the touch began.
constexpr float RING = 26;

Argb colorOf(Prediction::End end) {
  return end == Prediction::ARRIVES ? Tone::GOOD : end == Prediction::WARNING ? Tone::ATTENTION : Tone::BAD;
}

// Borrows the caller's canvas and paint. It puts the style back to FILL because code that draws
// dots afterwards sets just the color and would otherwise draw outlines.
struct Ring {
  Canvas& canvas;
  Paint& paint;
  void operator()(float x, float y, float r, Argb color, float width) const {
    paint.style = Paint::STROKE;
    paint.strokeWidth = width;
    paint.color = color;
    canvas.drawCircle(x, y, r, paint);
    paint.style = Paint::FILL;
  }
};

}  // namespace

// Drawn from the bottom up: zones and site first, then target, path, orbit and craft, with the
// pull and the card on top. Zones and the site mark need no pull; the rest waits until there is a
// start to predict from.
void Aim::draw(Canvas& canvas) const {
  if (mode == OFF) return;
  drawZones(canvas);
  if (mode == LAUNCH && !(dragging && view.sim.touch.dragged)) drawSite(canvas);
  const auto& start = aimed.start;
  if (!start) return;
  const Argb color = colorOf(prediction.end);
  drawTarget(canvas);
  drawPath(canvas);
  if (prediction.end == Prediction::ARRIVES && prediction.orbit.host)
    view.art->drawEllipse(canvas, prediction.orbit, Color::withAlpha(Tone::GOOD, 0xCC), nullptr,
                          prediction.orbitCentre.x, prediction.orbitCentre.y);
  const Camera& camera = view.sim.camera;
  const FlightState& s = start->state;
  view.craftArt->draw(canvas, kindNow(), false, camera.wx(s.x), camera.wy(s.y), float(std::atan2(s.vy, s.vx)),
                      view.sim.scene.animClock);
  drawPull(canvas, color);
  drawCard(canvas, *start, color);
}

// Where the path ends, and how far it misses.
void Aim::drawTarget(Canvas& canvas) const {
  SimView& sim = view.sim;
  const Camera& camera = sim.camera;
  const Prediction& p = prediction;
  const float dp = sim.density;
  const Ring ring{canvas, sim.fillPaint};
  // Screen radius of a world, with a floor of 4 dp so that small or far worlds keep a visible
  // ring. At density 2 a body of radius 0.5 under zoom 4 would be 2 pixels and gets 8.
  const auto size = [&](const Body& b) { return std::max(4 * dp, float(b.radius * camera.zoom)); };
  const auto line = [&](float x0, float y0, float x1, float y1, float width, Argb color) {
    sim.fillPaint.style = Paint::STROKE;
    sim.fillPaint.strokeWidth = width;
    sim.fillPaint.color = color;
    canvas.drawLine(x0, y0, x1, y1, sim.fillPaint);
    sim.fillPaint.style = Paint::FILL;
  };
  // The prediction counts in the days by which worlds move, so they are turned into calendar days
  // before they are shown.
  const auto note = [&](std::string_view what, float x, float y, Argb color) {
    sim.textPaint.textAlign = Paint::LEFT;
    sim.label(canvas, std::string(what) + " in " + fmtDays(view.autopilot->calendarDays(p.days)), x + 6 * dp,
              y + 4 * dp, 200 * dp, 10.5f * dp, color);
  };
  // Captions are kept for predictions about the target itself; running into another world on the
  // way gets no caption here.
  const bool told = !free && target && p.body == target;

  if (p.marked) {
    // The ring goes where the world is predicted to be at capture, which may be far from where it
    // is drawn now.
    const float x = camera.wx(p.captureBody.x), y = camera.wy(p.captureBody.y), r = size(*p.body);
    ring(x, y, r, Color::withAlpha(Tone::INFO, 0x99), 1.4f * dp);
    if (told) note("Arrives", x + r, y, 0xFF9FE6B4);
  }
  // A distance of 1e17 or more stands for no pass worth showing. destinationLine uses the same
  // limit, so the line on the map and its text come and go together.
  if (p.missed && p.missDistance < 1e17) {
    const float x = camera.wx(p.closestBody.x), y = camera.wy(p.closestBody.y);
    line(camera.wx(p.closest.x), camera.wy(p.closest.y), x, y, 1.2f * dp,
         Color::withAlpha(Tone::ATTENTION, 0xAA));
    // target is read without a test, so a prediction marked as missed has to come with a target.
    ring(x, y, size(*target), Color::withAlpha(Tone::ATTENTION, 0xAA), 1.4f * dp);
    if (p.ring > 0)
      ring(x, y, float(p.ring * camera.zoom), Color::withAlpha(Tone::ATTENTION, 0x55), 1.4f * dp);
  }
  if (told && p.impacted) {
    const float x = camera.wx(p.impactBody.x), y = camera.wy(p.impactBody.y), r = size(*p.body);
    const float cx = camera.wx(p.impact.x), cy = camera.wy(p.impact.y), arm = 5 * dp;
    ring(x, y, r, 0xAAFF7A7A, 1.4f * dp);
    line(cx - arm, cy - arm, cx + arm, cy + arm, 2.2f * dp, 0xFFFF6A6A);
    line(cx - arm, cy + arm, cx + arm, cy - arm, 2.2f * dp, 0xFFFF6A6A);
    note("Impact", x + r, y, 0xFFFF9A9A);
  }
}

// It fades toward its end, and swells where worlds bend it.
void Aim::drawPath(Canvas& canvas) const {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  const float dp = sim.density;
  const Argb color = colorOf(prediction.end);
  const auto& path = prediction.path;
  for (size_t i = 0; i < path.size(); ++i) {
    const float x = sim.camera.wx(double(path[i].x)), y = sim.camera.wy(double(path[i].y));
    if (x < 0 || y < 0 || x > float(sim.width) || y > float(sim.height)) continue;
    // The halo goes under the dot. It starts at a pull of 0.3 and is full at 0.8: a pull of 0.55
    // gives bent = 0.5, so alpha 75 and a radius of 3.3 dp.
    if (path[i].pull > 0.3f) {
      const float bent = std::min(2 * (path[i].pull - 0.3f), 1.0f);
      paint.color = Color::withAlpha(0xFFFFFF, 70 * bent + 40);
      canvas.drawCircle(x, y, dp * (2.2f * bent + 2.2f), paint);
    }
    // Runs from 1 at the craft to nearly 0 at the end, which takes the alpha from 230 to about 60
    // and the radius from 1.8 to about 0.8 dp.
    const float left = 1 - float(i) / float(path.size());
    paint.color = Color::withAlpha(color, 170 * left + 60);
    canvas.drawCircle(x, y, dp * (left + 0.8f), paint);
  }
}

// Everything is centered on where the touch began, not on the craft. The white line shows the
// finger's own drag, the green one the pull after correction, and the dial the power in effect.
void Aim::drawPull(Canvas& canvas, Argb color) const {
  SimView& sim = view.sim;
  Paint& paint = sim.fillPaint;
  const Touch& touch = sim.touch;
  const float dp = sim.density, x = touch.downX, y = touch.downY;
  const Ring ring{canvas, paint};
  const auto line = [&](float toX, float toY, float width, Argb c) {
    paint.style = Paint::STROKE;
    paint.strokeWidth = width;
    paint.color = c;
    canvas.drawLine(x, y, toX, toY, paint);
    paint.style = Paint::FILL;
  };
  const float dx = touch.lastX - x, dy = touch.lastY - y, length = std::hypot(dx, dy);
  // Cuts the line at full pull: a drag twice that long gives 0.5, a shorter one 1. The floor under
  // the length keeps a drag that hasn't moved from dividing zero by zero.
  const float share = std::min(FULL_PULL * dp, length) / std::max(length, 1e-6f);
  line(x + dx * share, y + dy * share, dp, 0x88FFFFFF);
  paint.color = 0x88FFFFFF;
  canvas.drawCircle(x + dx * share, y + dy * share, 5 * dp, paint);

  const double now = aimed.power;
  if (lock.on) {  // where the corrected pull would be
    const Direction d = aimed.direction;
    // The pull points away from the flight, as with a slingshot, hence the minus. Its length is
    // the power's share of a full pull, so 0.5 ends halfway.
    const float px = x - float(d.x * now) * FULL_PULL * dp, py = y - float(d.y * now) * FULL_PULL * dp;
    line(px, py, 2 * dp, Color::withAlpha(Tone::GOOD, 0xCC));
    ring(px, py, 8 * dp, Color::withAlpha(Tone::GOOD, 0xCC), 2 * dp);
  }

  const RectF dial{x - RING * dp, y - RING * dp, x + RING * dp, y + RING * dp};
  ring(x, y, RING * dp, 0x44FFFFFF, 4 * dp);
  // Takes shares of a full turn. The 90 degrees taken off move the start back by a quarter turn,
  // so that a share of 0.25 lands on angle 0.
  const auto arc = [&](double from, double to, float width, Argb c) {
    paint.style = Paint::STROKE;
    paint.strokeWidth = width;
    paint.color = c;
    canvas.drawArc(dial, float(360 * from - 90), float(360 * (to - from)), false, paint);
    paint.style = Paint::FILL;
  };
  // The band is a help for orbiting the world being left, so it is dropped once a destination is
  // chosen, and for stations and stars as sites.
  const BodyPtr from = mode == LAUNCH && !destination ? site() : nullptr;
  if (from && !from->craftKind && !from->isStar) {  // powers that can make a circle
    const double circular = std::sqrt(from->mass / padRadius(*from));
    // Turns a speed back into the power that gives it, undoing the power curve. With a curve of 2,
    // a speed of a quarter of the launch dv would need a power of 0.5. The cap at 1 keeps the band
    // from running past a full turn.
    const auto needed = [&](double factor) {
      return std::min(std::pow(factor * circular / view.civ().launchDv(), 1 / POWER_CURVE), 1.0);
    };
    // The band covers 0.45 to 1.7 times the circular speed. If even its low end needs full power
    // there is nothing to mark.
    if (needed(0.45) < 1)
      arc(needed(0.45), needed(1.7), 8 * dp,
          snapped.on ? Color::withAlpha(Tone::GOOD, 0x66) : Color::withAlpha(Tone::GOOD, 0x33));
  }
  // Drawn last so that the power in effect stays readable over the band.
  arc(0, now, 4 * dp, color);
}

std::string Aim::numbersLine(const Start& start) const {
  Civ& civ = view.civ();
  if (mode == BURN) {
    const double left = std::max(burnBody->craft.lock()->dv - start.dv, 0.0);
    return "burn " + Civ::fixed(start.dv, 2) + " dv  ·  " + Civ::fixed(left, 2) + " left after";
  }
  // The flag is true when leaving a world and false from a craft, the same distinction launchWith
  // passes on, so the price shown and the launch agree on the kind of site.
  const double fuel = Launches::fuel(civ, kind, !site()->craftKind, start.dv);
  // What a site was built from is paid.
  const Civ::Mats mats = Sites::isSiteKind(kind) ? Civ::Mats{} : civ.kindMats(kind);
  return "dv " + Civ::fixed(start.dv, 2) + " / " + Civ::fixed(civ.launchDv(), 0) + "  ·  " +
         std::string(Civ::KIND_NAMES[size_t(kind)]) + "  ·  " +
         Civ::fullCostText(civ.kindCost(kind), mats, fuel);
}

// Needs a target, which adviceLine checks. The order of the cases matters: a lock that arrives
// comes before a search still running, and both come before the plain report of a miss. An empty
// result means there is nothing to say about the target.
std::string Aim::destinationLine() const {
  const Prediction& p = prediction;
  const std::string& name = target->name;
  const bool steered = !destination, there = p.end == Prediction::ARRIVES && p.body == target;
  if (lock.on && there) {
    // The angle is in radians and the power a share, both as changes to the player's own aim: 0.05
    // and 0.03 read as +2.9° and +3%.
    const std::string tuned = fmt::format(" · aim fine-tuned {:+.1f}° {:+.0f}% power",
                                          lock.found.angle * 360 / CivView::TAU, 100 * lock.found.power);
    return steered ? "Steering into orbit around " + name + tuned
                   : "Locked on " + name + tuned + " · release";
  }
  if (lock.searching || lock.restart)
    return (steered ? "Looking for an orbit around " : "Fine-tuning aim at ") + name + "...";
  if (p.missed && p.missDistance < 1e17) {
    // With a ring of 4, a closest pass of 3 counts as inside, while a pass of 6 reports both
    // distances.
    if (p.ring > 0 && p.missDistance <= p.ring) return "Target " + name + ": inside its capture ring";
    return "Target " + name + ": closest pass " + Civ::fmt(p.missDistance) + " · capture ring " +
           Civ::fmt(p.ring);
  }
  return there ? "Target " + name + " reached" : "";
}

// Ordered from the most specific state to general tips. It can come out empty with a target that
// has neither a line of its own nor a reward, and the card is then built without its third row.
std::string Aim::adviceLine() const {
  if (free && mode == BURN) return "Free aim · the path follows your drag exactly";
  if (free) return "Free aim · the system map shows where each world will be when you cross its orbit";
  const Prediction& p = prediction;
  if (target) {
    std::string line = destinationLine();
    const double reward = Launches::handReward(view.civ(), view.shownSystem(), target->name, false);
    if (reward > 0)
      line += (line.empty() ? "" : " · ") + std::string("Fly it yourself: about +") + Civ::fixed(reward, 0) +
              " science";
    return line;
  }
  if (p.end == Prediction::ARRIVES && snapped.on && p.body == snapped.site)
    return "Orbit snap: circular orbit around " + p.body->name + " · power set to " +
           Civ::fixed(100 * aimed.power, 0) + "% · release";
  // Reached just without a target, when the held choice is an orbit around the star.
  if (p.end == Prediction::ARRIVES && held.key == Choice::STAR_ORBIT && p.body->isStar)
    return "Locked: steady orbit around " + p.body->name + " · release";
  if (mode == BURN && burnAlign > 0) return "Prograde · speeding up raises the far side of the orbit";
  if (mode == BURN && burnAlign < 0) return "Retrograde · braking lowers the far side of the orbit";
  if (!Flight::capturable(kindNow())) return "Tip: any steady orbit around the star will do";
  return "Tip: tap a planet to target it · rough aim locks on, crossing its ring brakes into orbit";
}

// An empty rectangle means no card. Otherwise it is centered in the column with 12 dp to spare on
// each side, up to a width of 980 dp: a column of 500 dp gives a card of 476 dp. The height
// depends on adviceLine, so the box and the text drawn in it have to come from the same state.
RectF Aim::card() const {
  if (mode == OFF || !aimed.start) return {};
  const float dp = view.sim.density, column = view.cards->column;
  const float w = std::min(column - 24 * dp, 980 * dp), h = (adviceLine().empty() ? 46 : 62) * dp;
  const float left = (column - w) / 2, bottom = view.cards->bottom - 2 * dp;
  return {left, bottom - h, left + w, bottom};
}

void Aim::drawCard(Canvas& canvas, const Start& start, Argb color) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const std::string advice = adviceLine();
  const RectF box = card();
  const float left = box.left, top = box.top, w = box.width();
  sim.fillPaint.color = 0xD90B1020;
  canvas.drawRoundRect(box, 12 * dp, 12 * dp, sim.fillPaint);
  sim.fillPaint.color = color;
  canvas.drawCircle(left + 16 * dp, top + 16 * dp, 5 * dp, sim.fillPaint);
  sim.textPaint.textAlign = Paint::LEFT;
  // The text starts 28 dp in to clear the colored dot; the 44 dp taken off the width are those
  // plus 16 dp of margin on the right.
  const float x = left + 28 * dp, room = w - 44 * dp;
  sim.label(canvas, prediction.text, x, top + 20 * dp, room, 13 * dp, color, true);
  sim.label(canvas, numbersLine(start), x, top + 37 * dp, room, 10.5f * dp, 0xCCFFFFFF);
  // This third row sits at 53 dp and fits because card grows from 46 to 62 dp under the same
  // condition.
  if (!advice.empty())
    sim.label(canvas, advice, x, top + 53 * dp, room, 10.5f * dp,
              target ? Color::withAlpha(Tone::ATTENTION, 0xDD) : 0x99FFFFFF);
}
