/*
 * Gathers who holds which system, has the borders found on a background thread and paints them
 * into two picture layers for the galaxy map. While the map is open, frame leads to update, which
 * collects a finished search and now and then compares a new snapshot of the galaxy with the one
 * last searched. After that, paint brings the layers up to date. draw puts them on the screen,
 * with the names of the regions on top.
 */
#include "civ/view/map/territories.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <set>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/exploration/sight.h"
#include "civ/rules/rivals/recon.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/map/rival_sight.h"
#include "civ/view/map/wild_regions.h"
#include "platform/platform.h"

namespace {

// A system counts with its highest weight, not the sum: a colony with an active base has 110. The
// outlines turn a weight into a distance of 0.65 times the galaxy's scale each, so at scale 1 a
// lone capital reaches 97.5 and a lone rig 32.5.
enum Influence : int { RIG = 50, BASE = 90, WORLD = 110, CAPITAL = 150 };

constexpr Argb YOURS = 0xFF7BE0A8;
constexpr int LOOK_EVERY = 20;                   // frames
constexpr int64_t KEPT_UNSEEN = 20'000'000'000;  // nanoseconds

// paint passes the density divided by the picture's zoom as unit, so at half the zoom the bands
// are twice as wide in map units.
void drawTerritory(Canvas& canvas, const TerritoryOutlines::Area& area, float unit) {
  const auto tint = [&area](int alpha) { return Color::withAlpha(area.color, alpha); };
  const std::array<AreaBand, 3> clear{{{tint(0x1A), 0}, {tint(0x1C), 14 * unit}, {tint(0xB0), 2.6f * unit}}};
  const std::array<AreaBand, 3> outdated{
      {{tint(0x12), 0}, {tint(0x12), 14 * unit}, {tint(0x90), 2.2f * unit, 6 * unit, 5 * unit}}};
  for (const AreaBand& band : area.outdated ? outdated : clear) band.draw(canvas, area);
}

}  // namespace

// Each system belongs to one holder: to the player, or else to the first other player or rival that has it.
std::vector<TerritorySources::Holder> Territories::holders() const {
  const Civ& civ = view.civ();
  std::vector<TerritorySources::Holder> found;
  std::set<int> claimed;
  // Claims the systems only when a holder's list is complete, so the tests against claimed see
  // earlier holders alone. The calls must stay in this order, player first and rivals last, or a
  // disputed system would change hands.
  const auto add = [&](Argb color, std::map<int, int> systems, bool outdated = false) {
    if (systems.empty()) return;
    for (const auto& [sys, weight] : systems) claimed.insert(sys);
    found.push_back({color | 0xFF000000, std::move(systems), outdated});
  };

  std::map<int, int> own;
  // A new entry starts at 0, so max keeps the strongest weight whichever comes first.
  const auto hold = [&](std::map<int, int>& systems, int sys, int weight) {
    if (civ.inGalaxy(sys)) systems[sys] = std::max(systems[sys], weight);
  };
  for (const Colony& c : civ.colonies) hold(own, c.sys, c.sys == civ.homeSys ? CAPITAL : WORLD);
  for (const Civ::CraftPtr& c : civ.craft) {
    if (Civ::baseActive(*c)) hold(own, c->sys, BASE);
  }
  for (const HzRig& rig : civ.hzRigs) hold(own, rig.sys, RIG);
  add(YOURS, std::move(own));

  for (const PlayerTerritory& player : view.sim.session->territories()) {
    std::map<int, int> theirs;
    for (const auto& [sys, weight] : player.systems) {
      if (civ.inGalaxy(sys) && !claimed.contains(sys)) theirs[sys] = weight;
    }
    add(player.color, std::move(theirs), player.state == PlayerTerritory::OUTDATED);
  }

  for (const Rival& rival : civ.rivals) {
    const RivalSight sight = RivalSight::of(view, rival);
    std::map<int, int> theirs;
    for (const RCol& c : civ.rivalColonies) {
      if (c.rival == rival.id && sight.shows(view, c.sys) && !claimed.contains(c.sys))
        hold(theirs, c.sys, c.sys == rival.capitalSys ? CAPITAL : WORLD);
    }
    if (sight.intel) {
      // try_emplace leaves the weights found from colonies above as they are and adds just the
      // systems still missing.
      for (const auto& [sys, weight] : sight.intel->holdings) {
        if (civ.inGalaxy(sys) && !claimed.contains(sys)) theirs.try_emplace(sys, weight);
      }
    }
    add(rival.color, std::move(theirs), sight.intel && !sight.worlds && sight.intel->outdated(civ.day));
  }
  return found;
}

TerritorySources Territories::sources() const {
  const Galaxy& galaxy = view.galaxy();
  TerritorySources s{galaxy.scale,
                     std::round(galaxy.extent()),
                     galaxy.laneCount() ? Sight::laneLength(galaxy) : 0,
                     {},
                     holders(),
                     Wilds::of(galaxy)};
  // The stars must keep the order of galaxy.systems, since holders name their systems by index.
  // Absorbed stars therefore stay in the list with a flag; leaving one out would shift all that
  // follow.
  s.stars.reserve(galaxy.systems.size());
  for (const auto& sys : galaxy.systems) {
    // Whole units, so that slow drift doesn't call for new outlines all the time.
    s.stars.push_back({std::round(sys.x), std::round(sys.y), s.wilds ? s.wilds->regionAt(sys) : -1,
                       sys.hazardKind, view.sim.charted(sys), sys.absorbed});
  }
  return s;
}

void Territories::update() {
  // exchange returns the old serial, so this runs once for each change of game. A search still
  // under way isn't stopped; searchedGame shows later that its result is stale. version isn't
  // reset, so new outlines don't reuse an old number.
  if (std::exchange(game, view.sim.game.serial) != view.sim.game.serial) {
    outlines = {};
    wanted = {};
    regions.release();
    territories.release();
    whole = {};
    framesToLook = 0;
  }
  // Waiting 0 seconds only asks whether the thread is done. The return also keeps a second search
  // from starting, as assigning over an unfinished std::async future would block the frame until
  // its thread ends.
  if (search.valid()) {
    if (search.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    TerritoryOutlines found = search.get();
    if (searchedGame == game) {
      outlines = std::move(found);
      ++version;
    }
  }
  // Twenty frames pass between two looks. Changes made during a search aren't lost, as the next
  // look compares with what was searched.
  if (framesToLook-- > 0) return;
  framesToLook = LOOK_EVERY;
  TerritorySources now = sources();
  if (now == wanted) return;
  wanted = std::move(now);
  searchedGame = game;
  // The thread gets its own copy, because a new game clears wanted while a search may still be
  // reading.
  search = std::async(std::launch::async, [s = wanted] { return TerritoryOutlines::of(s); });
}

void Territories::frame() {
  if (view.sim.mapOpen()) return paint();
  // A time of 0 means that nothing is held, so the release happens once. A map reopened within 20
  // seconds finds its pictures still there.
  if (lastPainted == 0 || kx_time_uptime_ns() - lastPainted < KEPT_UNSEEN) return;
  lastPainted = 0;
  regions.release();
  territories.release();
  whole = {};
}

MapLayer::View Territories::onScreen() const {
  const GalaxyArt::Plane plane = view.sim.mapPlane();
  const float c = float(plane.scale * plane.cos), s = float(plane.scale * plane.sin);
  MapLayer::View map{view.sim.width, view.sim.height, {}};
  map.toScreen.values = {c, -s, float(plane.x), s, c, float(plane.y), 0, 0, 1};
  return map;
}

void Territories::paint() {
  update();
  if (outlines.half <= 0) return;
  lastPainted = kx_time_uptime_ns();

  const SimView& sim = view.sim;
  const MapLayer::View map = onScreen();
  const WildRegions wilds{outlines, regionsShown, sim.density};
  const float far = wilds.farness(map.width, map.height, float(sim.map.zoom));
  // The first number differs for each pair of outlines and switch: version 3 gives 6 or 7. Farness
  // goes in steps of a twentieth, so 0.43 becomes step 9 and is drawn as 0.45, and slight zooming
  // leaves the step as it was.
  const bool newRegions =
      regions.update(map, {2 * version + regionsShown, int(std::round(20 * far)), 2, wilds.pieces(),
                           [&](Canvas& picture, int piece, int step, float zoom) {
                             wilds.drawPiece(picture, piece, float(step) / 20, zoom);
                           }});
  // Territories wait while a picture of the regions is begun, as the second update isn't called
  // then.
  const bool newTerritories =
      !regions.hasBegun() &&
      territories.update(
          map,
          {version, 0, 0, int(outlines.territories.size()), [&](Canvas& picture, int piece, int, float zoom) {
             drawTerritory(picture, outlines.territories[size_t(piece)], sim.density / zoom);
           }});
  if (newRegions || newTerritories) whole.renew();
}

void Territories::draw(Canvas& canvas) {
  if (outlines.half <= 0) return;
  const SimView& sim = view.sim;
  const GalaxyArt::Plane plane = sim.mapPlane();
  whole.draw(canvas, sim.width, sim.height, {plane.at(0, 0), plane.at(outlines.half, 0)},
             [this, map = onScreen()](Canvas& on) {
               regions.draw(on, map);
               territories.draw(on, map);
             });
  // Names are drawn straight onto the canvas, outside the still picture, so they are placed anew
  // on each draw.
  const WildRegions wilds{outlines, regionsShown, sim.density};
  wilds.drawNames(canvas, view, wilds.farness(sim.width, sim.height, float(plane.scale)));
}

void Territories::addButton() {
  SimView& sim = view.sim;
  const float dp = sim.density, right = float(sim.width) - 120 * dp;
  sim.btn(Cmd::MAP_REGIONS, Kind::BAR, Icon::REGIONS, "Regions", regionsShown, right - 56 * dp, 4 * dp, right,
          sim.topBarH - 4 * dp);
}

// Needs no new search, as the outlines hold regions and territories alike; paint passes the switch
// on to the regions' layer.
void Territories::toggleRegions() {
  regionsShown = !regionsShown;
  view.say(regionsShown ? "Regions: what each stretch of wild space gives the worlds settled in it"
                        : "Regions hidden: back to the peoples' borders");
}
