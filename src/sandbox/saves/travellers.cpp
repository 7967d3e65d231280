#include "sandbox/saves/travellers.h"

#include "sandbox/scene/system_scene.h"

void Traveller::describe(const Body& body) {
  name = body.name;
  star = body.isStar;
  blackHole = body.blackHole;
  small = body.small || body.moon;
  color = blackHole ? BLACK_HOLE : body.color;
}

void StarReach::renew(const Galaxy& galaxy) {
  x.clear();
  y.clear();
  reach.clear();
  for (const auto& sys : galaxy.systems) {
    x.push_back(sys.x);
    y.push_back(sys.y);
    reach.push_back(sys.absorbed ? -1 : sysRadius(sys) / SCENE_UNITS);
  }
}
