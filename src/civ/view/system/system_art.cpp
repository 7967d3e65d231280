/*
 * Draws what a civilization adds to the system on screen, layer by layer behind and over the
 * bodies, and settles which colonies have room for more than a ring. reserveLabels() claims
 * rectangles in sim.placedLabels and rebuilds marks, and drawWorld() then draws from marks, so the
 * reservation has to come first in a frame. Marks point at the civilization's own colony records
 * and depend on those staying where they are until the next rebuild. Stroke style, colour and text
 * size go through the shared paints of SimView, so what one method leaves set there reaches the
 * next.
 */
#include "civ/view/system/system_art.h"

#include <algorithm>
#include <functional>

#include "civ/view/civ_view.h"
#include "civ/view/flight/drops.h"
#include "civ/view/system/surface_art.h"
#include "civ/view/system/swarm_art.h"
#include "civ/view/traffic/traffic.h"

namespace {

constexpr Argb GREEN = 0xFF8BE38B, AMBER = 0xFFFFC857, BLUE = 0xFF66C8FF;
constexpr float NAME_SIZE = 9;

struct Badge {
  Icon::Id icon;
  Argb color;
};

// The order here is the order on screen from left to right. Both markColonies() and drawColony()
// ask for this list, so the width that is reserved matches the badges that are drawn.
std::vector<Badge> badgesOf(const Colony& colony) {
  std::vector<Badge> badges;
  if (colony.active) badges.push_back({Icon::DOME, GREEN});
  if (colony.farmLevel > 0) badges.push_back({Icon::SPROUT, GREEN});
  if (colony.mineLevel > 0) badges.push_back({Icon::PICKAXE, AMBER});
  if (colony.spaceport) badges.push_back({Icon::BOXED_PLUS, BLUE});
  return badges;
}

}  // namespace

SystemArt::SystemArt(CivView& view)
    : view(view), surfaces(std::make_unique<SurfaceArt>(view)), swarms(std::make_unique<SwarmArt>(view)) {}

// Defined here because the unique_ptr members need the complete SurfaceArt and SwarmArt to delete
// them, and the header only declares those classes.
SystemArt::~SystemArt() = default;

void SystemArt::drawBehindBodies(Canvas& canvas) {
  view.traffic->drawBehindBodies(canvas);
  // Runs once, ahead of both passes over the swarms: the one below with false, and the one with
  // true in drawWorld().
  swarms->count();
  swarms->draw(canvas, false);
}

void SystemArt::drawWorld(Canvas& canvas) {
  const int sys = view.shownSystem();
  const Civ& civ = view.civ();
  // What comes later lies on top: colony marks cover surfaces and merchants, and craft and pods
  // cover the marks.
  swarms->draw(canvas, true);
  surfaces->draw(canvas);
  view.traffic->merchants.draw(canvas);
  for (const Mark& mark : marks) drawColony(canvas, mark);
  for (const RCol& colony : civ.rivalColonies) {
    if (colony.sys == sys) drawRivalColony(canvas, colony);
  }
  view.traffic->drawWorld(canvas);
  for (const Civ::CraftPtr& craft : civ.craft) {
    // The record holds its body weakly, so the body may be gone while the record remains; such
    // craft are skipped like those of other systems.
    const BodyPtr body = craft->sys == sys ? craft->live.lock() : nullptr;
    if (body && body->alive) drawCraft(canvas, *craft, body);
  }
  view.traffic->drawSites(canvas);
  drawPods(canvas);
}

SystemArt::Disc SystemArt::discOf(const Body& body) const {
  const Camera& camera = view.sim.camera;
  return {camera.wx(body.x), camera.wy(body.y), view.sim.screenRadius(body)};
}

std::optional<SystemArt::Disc> SystemArt::shownWorld(std::string_view name) const {
  constexpr float MARGIN = 50;
  const BodyPtr world = view.find(name);
  if (!world) return {};
  const Disc disc = discOf(*world);
  // Only the centre is tested, with 50 pixels to spare on each side, whatever the radius of the
  // world.
  const bool shown = disc.x >= -MARGIN && disc.y >= -MARGIN && disc.x <= float(view.sim.width) + MARGIN &&
                     disc.y <= float(view.sim.height) + MARGIN;
  return shown ? std::optional(disc) : std::nullopt;
}

void SystemArt::ring(Canvas& canvas, const Disc& disc, float away, float width, Argb color) {
  SimView& sim = view.sim;
  sim.fillPaint.style = Paint::STROKE;
  sim.fillPaint.strokeWidth = width * sim.density;
  sim.fillPaint.color = color;
  canvas.drawCircle(disc.x, disc.y, disc.r + away * sim.density, sim.fillPaint);
  // Badges and pods fill their circles with this same paint and don't set the style themselves;
  // left at STROKE, they would come out as outlines.
  sim.fillPaint.style = Paint::FILL;
}

// ---- colonies

void SystemArt::badge(Canvas& canvas, Icon::Id icon, Argb color, float x, float y) {
  SimView& sim = view.sim;
  sim.fillPaint.color = 0xCC0B1020;
  canvas.drawCircle(x, y, 6.5f * sim.density, sim.fillPaint);
  sim.icons.draw(canvas, icon, color, x, y, 4.5f * sim.density);
}

void SystemArt::drawColony(Canvas& canvas, const Mark& mark) {
  SimView& sim = view.sim;
  const auto& [colony, disc, roomy] = mark;
  const float dp = sim.density;
  ring(canvas, disc, 3.5f, 1.2f, Color::withAlpha(colony->active ? GREEN : AMBER, 0x99));
  if (!roomy) return;
  const std::vector<Badge> badges = badgesOf(*colony);
  // Centres stand 14 dp apart and the row is centred on the world: three badges begin at -14 dp
  // and go on to 0 and +14. The size becomes an int before 1 is taken off, so that an empty list
  // gives -1 and not a huge unsigned number.
  float x = disc.x - 7 * dp * float(int(badges.size()) - 1);
  for (const Badge& b : badges) {
    badge(canvas, b.icon, b.color, x, disc.y + disc.r + 10 * dp);
    x += 14 * dp;
  }
  if (!colony->active) return;
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(canvas, Civ::fmtPop(colony->pop), disc.x, disc.y + disc.r + 27 * dp, 200 * dp, NAME_SIZE * dp,
            0xCCB8F5B8);
}

// From afar the moons of a world lie on its badges, so the smaller colony goes without.
void SystemArt::markColonies() {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const int sys = view.shownSystem();
  marks.clear();
  for (const Colony& colony : view.civ().colonies) {
    if (colony.sys != sys) continue;
    if (const auto disc = shownWorld(colony.world)) marks.push_back({&colony, *disc, true});
  }
  // The largest population chooses first. The sort is stable, so equal colonies keep their order
  // and don't swap badges from frame to frame.
  std::ranges::stable_sort(marks, std::greater(), [](const Mark& m) { return m.colony->pop; });
  for (Mark& mark : marks) {
    const auto& [colony, disc, roomy] = mark;
    const size_t badges = badgesOf(*colony).size();
    // Without badges there is nothing to reserve. An active colony has at least its dome, so this
    // only meets inactive ones, which get just their ring.
    if (!badges) continue;
    // Covers what drawColony() draws below the disc: badges from 3.5 to 16.5 dp, and for active
    // colonies the population with its baseline at 27 dp. Three badges need 21 dp to each side,
    // while a single one on an active colony still gets 16 for the number. Change these together
    // with the offsets there.
    const float half = std::max(7 * dp * float(badges), colony->active ? 16 * dp : 0);
    const float top = disc.y + disc.r + 3 * dp, height = (colony->active ? 26 : 14) * dp;
    const RectF room(disc.x - half, top, disc.x + half, top + height);
    mark.roomy = std::ranges::none_of(sim.placedLabels,
                                      [&room](const RectF& taken) { return RectF::intersects(taken, room); });
    // Claimed at once, so that the smaller colonies later in the loop are tested against it.
    if (mark.roomy) sim.placedLabels.push_back(room);
  }
}

std::optional<SystemArt::RivalLabel> SystemArt::rivalLabel(const RCol& colony) const {
  const Rival* rival = view.civ().rival(colony.rival);
  const auto disc = rival ? shownWorld(colony.world) : std::nullopt;
  if (!disc) return {};
  const float dp = view.sim.density;
  // When the player has a colony on the same world, the space below the disc belongs to its
  // badges, and the rival's text goes above.
  const bool shared = view.civ().colony(colony.sys, colony.world);
  const float y = shared ? disc->y - disc->r - 10 * dp : disc->y + disc->r + 14 * dp;
  return RivalLabel{rival->name + " · " + Civ::fmtPop(colony.pop), disc->x, y, rival->color};
}

void SystemArt::drawRivalColony(Canvas& canvas, const RCol& colony) {
  const auto label = rivalLabel(colony);
  if (!label) return;
  SimView& sim = view.sim;
  const bool shared = view.civ().colony(colony.sys, colony.world);  // where the player's ring is, too
  // The dereference holds because rivalLabel() gives a label only when shownWorld() found the
  // world. On a shared world the ring moves out to 6 dp, clear of the player's at 3.5.
  ring(canvas, *shownWorld(colony.world), shared ? 6 : 3.5f, 1.4f, Color::withAlpha(label->color, 0xBB));
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(canvas, label->text, label->x, label->y, 200 * sim.density, NAME_SIZE * sim.density,
            label->color);
}

void SystemArt::reserveLabels() {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const int sys = view.shownSystem();
  // Must be set before measuring, at the size drawRivalColony() writes with, or the reserved width
  // would not fit the text.
  sim.textPaint.textSize = NAME_SIZE * dp;
  for (const RCol& colony : view.civ().rivalColonies) {
    const auto label = colony.sys == sys ? rivalLabel(colony) : std::nullopt;
    if (!label) continue;
    const float half = sim.textPaint.measureText(label->text) / 2 + 2 * dp;
    sim.placedLabels.emplace_back(label->x - half, label->y - NAME_SIZE * dp, label->x + half,
                                  label->y + 3 * dp);
  }
  view.traffic->reserveLabels();
  // After the rival names, because it tests against the labels already placed: the player's badges
  // give way to those names.
  markColonies();
  swarms->placeLabels();
}

// ---- what falls

void SystemArt::drawPods(Canvas& canvas) {
  SimView& sim = view.sim;
  for (const Pod& pod : view.drops->pods) {
    if (!pod.source || !pod.target) continue;
    // A pod lies on the straight line between both ends as they are now, so its path follows
    // moving worlds. With t at 0.25, a source at 100 and a target at 500 it is at 200. Once the
    // source is dead, the stored start takes its place.
    const double x0 = pod.source->alive ? pod.source->x : pod.startX;
    const double y0 = pod.source->alive ? pod.source->y : pod.startY;
    const float x = sim.camera.wx(x0 + (pod.target->x - x0) * double(pod.t));
    const float y = sim.camera.wy(y0 + (pod.target->y - y0) * double(pod.t));
    sim.fillPaint.color = 0x66FFB060;
    canvas.drawCircle(x, y, 5 * sim.density, sim.fillPaint);
    sim.fillPaint.color = 0xFFFFF0D0;
    canvas.drawCircle(x, y, 2.2f * sim.density, sim.fillPaint);
  }
}
