#include "civ/rules/routes.h"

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
  for (const Colony& c : civ.colonies)
    if (c.active && civ.inGalaxy(c.sys)) closed[size_t(c.sys)] = 0;
  if (civ.inGalaxy(civ.homeSys)) closed[size_t(civ.homeSys)] = 0;
  return closed;
}

std::vector<int> route(const Civ& civ, int from, int to) {
  if (!civ.inGalaxy(from) || !civ.inGalaxy(to)) return {};
  std::vector<uint8_t> closed = closedLanes(civ);
  closed[size_t(from)] = 0;
  return civ.galaxy->routeAvoiding(from, to, closed, Chokes::toYou(civ).wormholes);
}

int jumps(const Civ& civ, int from, int to) {
  if (from == to) return 0;
  return civ.galaxy ? int(route(civ, from, to).size()) - 1 : 1;
}

}  // namespace Routes
