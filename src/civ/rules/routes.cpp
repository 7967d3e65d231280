/*
 * Works out which systems the player's ships must go around and finds ways through what remains.
 * Rivals' chokes and hostile rivals' colonies close systems, and the player's own worlds open them
 * again. Both ship routes and freight lines search the galaxy with those marks, but each opens
 * different ends first.
 */
#include "civ/rules/routes.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/chokes.h"

namespace Routes {

const Rival* atWar(const Civ& civ) {
  for (const Rival& r : civ.rivals)
    if (r.atWar && !r.eliminated) return &r;
  return nullptr;
}

Rival* atWar(Civ& civ) { return const_cast<Rival*>(atWar(std::as_const(civ))); }

// Where the player has settled, nobody keeps its ships out.
std::vector<uint8_t> closedLanes(const Civ& civ) {
  if (!civ.galaxy) return {};
  std::vector<uint8_t> closed = Chokes::toYou(civ).systems;
  for (const RCol& c : civ.rivalColonies) {
    const Rival* r = civ.rival(c.rival);
    if (r && !r->eliminated && (r->atWar || r->tradeFreeze > 0) && civ.inGalaxy(c.sys))
      closed[size_t(c.sys)] = 1;
  }
  // Opening comes after closing, so a system shared with a hostile rival stays open.
  for (const Colony& c : civ.colonies)
    if (c.active && civ.inGalaxy(c.sys)) closed[size_t(c.sys)] = 0;
  if (civ.inGalaxy(civ.homeSys)) closed[size_t(civ.homeSys)] = 0;
  return closed;
}

std::vector<int> route(const Civ& civ, int from, int to) {
  if (!civ.inGalaxy(from) || !civ.inGalaxy(to)) return {};
  std::vector<uint8_t> closed = closedLanes(civ);
  // A ship may leave a closed system, but not enter one, even as its goal.
  closed[size_t(from)] = 0;
  return civ.galaxy->routeAvoiding(from, to, closed, Chokes::toYou(civ).wormholes);
}

int jumps(const Civ& civ, int from, int to) {
  if (from == to) return 0;
  // A path of four systems is three jumps, and an empty one gives -1. Without a galaxy any other
  // system counts as one jump away.
  return civ.galaxy ? int(route(civ, from, to).size()) - 1 : 1;
}

// Unlike a ship's, both ends of a line may lie on closed lanes.
std::vector<bool> cutFreight(const Civ& civ) {
  std::vector<bool> cut(civ.freight.size());
  if (cut.empty() || !civ.galaxy) return cut;
  const std::vector<uint8_t> closed = closedLanes(civ), shut = Chokes::toYou(civ).wormholes;
  const auto none = [](const std::vector<uint8_t>& marks) {
    return std::ranges::none_of(marks, std::identity());
  };
  if (none(closed) && none(shut)) return cut;
  for (size_t i = 0; i < cut.size(); ++i) {
    const Freight& f = civ.freight[i];
    if (!civ.inGalaxy(f.fromSys) || !civ.inGalaxy(f.toSys)) continue;
    // A fresh copy for each line, or the ends opened here would stay open for the next.
    std::vector<uint8_t> between = closed;
    between[size_t(f.fromSys)] = between[size_t(f.toSys)] = 0;
    cut[i] = civ.galaxy->routeAvoiding(f.fromSys, f.toSys, between, shut).empty();
  }
  return cut;
}

}  // namespace Routes
