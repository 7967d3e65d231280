/*
 * Draws what life, colonies and operations add to the worlds of the shown system. Each draw()
 * gathers that system's records anew and passes every large enough natural body to drawWorld(),
 * which skips empty or off-screen worlds and then paints life, cities and works in turn. Sites are
 * costly to find, so they are kept in a Ground for each world, while the list of works is rebuilt
 * for every world drawn.
 */
#include "civ/view/system/surface_art.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/view/civ_view.h"
#include "civ/view/system/surface_art_painter.h"

namespace {

// Indexed directly by WorldOp::kind, so the entries must keep the order of the operation kinds.
constexpr Works::Kind BUILT_BY[]{Works::MAGMA_TAP, Works::ICE_DRILL,  Works::GAS_SKIMMER, Works::GAS_SKIMMER,
                                 Works::REFINERY,  Works::RING_MINER, Works::MINE};  // by operation

constexpr int MOST_CITIES = 60;

size_t cityCount(double millions) {
  // Grows with the logarithm of the population: 0 gives 5 cities, 90 million 17 and 990 million 28
  // or 29, as the fraction is cut off. The cap keeps the count within the list that drawWorld()
  // asks for.
  return size_t(std::min(MOST_CITIES, int(12 * std::log10(millions / 10 + 1) + 5)));
}

bool hasRoad(Works::Kind kind) {
  switch (kind) {
    case Works::MINE:
    case Works::FARM:
    case Works::SPACEPORT:
    case Works::MAGMA_TAP:
    case Works::REFINERY: return true;
    default: return false;
  }
}

}  // namespace

void SurfaceArt::draw(Canvas& canvas) {
  const int sys = view.shownSystem();
  // The pointers lead into the civilisation's own records, so they are collected afresh for each
  // draw and not relied on afterwards.
  colonies.clear(), operations.clear();
  for (const Colony& colony : view.civ().colonies) {
    if (colony.sys == sys) colonies.push_back(&colony);
  }
  for (const WorldOp& operation : view.civ().worldOps) {
    if (operation.sys == sys) operations.push_back(&operation);
  }
  for (const BodyPtr& body : view.sim.scene.bodies) {
    if (!body->natural() || body->isStar) continue;
    const float r = view.sim.screenRadius(*body);
    if (r >= 5 * view.sim.density) drawWorld(canvas, *body, r);
  }
}

void SurfaceArt::drawWorld(Canvas& canvas, Body& world, float r) {
  const auto here = [&world](const auto* record) { return record->world == world.name; };
  // Searched from the back, so the last colony listed for a world wins if there are several.
  const auto found = std::find_if(colonies.rbegin(), colonies.rend(), here);
  const Colony* colony = found == colonies.rend() ? nullptr : *found;
  const bool living = world.type == World::BIO;
  if (!colony && !living && std::none_of(operations.begin(), operations.end(), here)) return;

  const SimView& sim = view.sim;
  const Globe globe = globeOf(world, r);
  // The margin leaves room for things that stand out beyond the disc: at r = 50 a world is drawn
  // until its centre is 110 pixels off the screen.
  const float reach = 2.2f * r;
  if (globe.at.x < -reach || globe.at.y < -reach || globe.at.x > float(sim.width) + reach ||
      globe.at.y > float(sim.height) + reach)
    return;
  SurfacePainter painter{{canvas, paint, path}, globe, sim.density, sim.frameCount, int(world.name.size())};
  Ground& ground = groundOf(world);
  if (living) {
    if (ground.life.empty()) ground.life = SurfaceSites::life(world);
    painter.life(ground.life);
  }

  // An inactive colony still shows its works, but without cities there is no capital, and so no
  // roads or domes.
  const bool settled = colony && colony->active;
  std::span<const GroundPoint> cities;
  if (settled) {
    // All of them at once: they stay where they are, and only more of them show as the colony grows.
    const bool onWater = SurfaceSites::waterCities(world, view.civ().species);
    if (ground.cities.empty() || ground.onWater != onWater) {
      ground.cities = SurfaceSites::cities(world, MOST_CITIES, onWater);
      ground.onWater = onWater;
    }
    // The view must not be longer than ground.cities, hence MOST_CITIES both here and in
    // cityCount().
    cities = std::span(ground.cities).first(cityCount(colony->pop));
    painter.cities(cities, colony->pop, onWater);
  }
  listWorks(world, colony);
  drawWorks(painter, world, ground, colony, cities);
}

Globe SurfaceArt::globeOf(const Body& world, float r) const {
  const SimView& sim = view.sim;
  // This light stays in use when there is no source, or when the source lies on the world itself
  // and has no direction.
  Globe globe{{sim.camera.wx(world.x), sim.camera.wy(world.y)}, r, {-0.6f, -0.6f}};
  if (const BodyPtr light = sim.lightSource(world)) {
    const Vec2 way{float(light->x - world.x), float(light->y - world.y)};
    const float distance = std::hypot(way.x, way.y);
    if (distance > 0.001f) globe.light = way * (1 / distance);
  }
  // As the body's own surface turns.
  globe.turn = float(std::fmod(sim.renderer.time * double(world.spin), 2000 * std::numbers::pi));
  return globe;
}

SurfaceArt::Ground& SurfaceArt::groundOf(Body& world) {
  constexpr size_t MOST = 200;
  // Must come before the lookup, since clearing later would leave the returned reference dangling.
  if (grounds.size() > MOST) grounds.clear();
  Ground& ground = grounds[world.name];
  // A world of the same name with another seed, type or style starts over, and its empty lists
  // make drawWorld() find the sites again.
  if (ground.seed != world.seed || ground.type != world.type || ground.homeStyle != world.homeStyle) {
    ground = {};
    ground.seed = world.seed, ground.type = world.type, ground.homeStyle = world.homeStyle;
  }
  return ground;
}

void SurfaceArt::listWorks(const Body& world, const Colony* colony) {
  list.clear();
  const auto add = [this](int count, Works::Kind kind, bool damaged = false) {
    for (int i = 0; i < count; ++i) list.push_back({kind, damaged});
  };
  if (colony) {
    add(std::min(colony->mineLevel, 3), Works::MINE);
    add(colony->farmLevel > 0, Works::FARM);
    add(colony->spaceport, Works::SPACEPORT);
    add(colony->telescope, Works::TELESCOPE);
  }
  for (const WorldOp* op : operations) {
    if (op->world == world.name) add(op->level, BUILT_BY[op->kind], op->repairDays > 0);
  }
}

void SurfaceArt::drawDomes(SurfacePainter& painter, const Body& world, const Colony* colony,
                           std::span<const GroundPoint> cities) {
  if (cities.empty() || !view.civ().needsDomes(world.type)) return;
  // One dome, and another for each 200 million up to four, but no more than there are clusters:
  // 500 million gives 1 + 2.5, cut to 3.
  const size_t domes = std::min(SurfaceSites::clusters(cities), size_t(std::min(4.0, 1 + colony->pop / 200)));
  for (size_t i = 0; i < domes; ++i)
    painter.works(Works::DOME, false, SurfaceSites::centre(SurfaceSites::cluster(cities, i)));
}

void SurfaceArt::drawWorks(SurfacePainter& painter, Body& world, Ground& ground, const Colony* colony,
                           std::span<const GroundPoint> cities) {
  float limbAngle = -120;
  for (const Work& work : list) {
    if (work.kind != Works::RING_MINER) continue;
    painter.beyondLimb(work.kind, work.damaged, limbAngle);
    limbAngle += 18;
  }
  // Ring miners have no place on the ground. They must be gone before kinds is filled, because
  // list and ground.works are read with the same index below.
  std::erase_if(list, [](const Work& work) { return work.kind == Works::RING_MINER; });

  std::optional<GroundPoint> capital;
  if (!cities.empty()) capital = SurfaceSites::centre(SurfaceSites::cluster(cities, 0));
  kinds.clear();
  for (const Work& work : list) kinds.push_back(work.kind);
  // Damage isn't compared, as it changes only how a work looks. A moved capital sites all works
  // anew.
  if (ground.kinds != kinds || ground.capital != capital) {
    ground.works = SurfaceSites::works(world, kinds, capital);
    ground.kinds = kinds, ground.capital = capital;
  }
  const bool roads = capital && painter.globe.r > 40 * painter.dp;
  // Fields and roads get a pass of their own, so that domes and works are painted over them.
  for (size_t i = 0; i < list.size(); ++i) {
    const auto [kind, damaged] = list[i];
    const GroundPoint place = ground.works[i];
    if (kind == Works::FARM) painter.fields(place);
    if (roads && hasRoad(kind) && SurfaceSites::arc(place, *capital) < 0.8f)
      painter.road(*capital, place, damaged);
  }
  drawDomes(painter, world, colony, cities);
  for (size_t i = 0; i < list.size(); ++i) painter.works(list[i].kind, list[i].damaged, ground.works[i]);
}
