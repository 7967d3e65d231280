/*
 * Prepares the home star, founds a civilization on its world and puts that star on show; if
 * ensureHome returns no planet, the star's name and a BIO world stand in.
 */
#include "sandbox/saves/founding.h"

#include "civ/rules/civ.h"
#include "sandbox/scene/system_scene.h"
#include "world/galaxy/home_system.h"

Game foundGame(std::shared_ptr<Galaxy> galaxy, int species) {
  Game game;
  game.galaxy = std::move(galaxy);
  Galaxy::StarSys& home = homeSystem(*game.galaxy);
  const Galaxy::Planet* world = ensureHome(home, {}, species);
  game.civ = Civ::found(game.galaxy, home.index, home.name, world ? world->name : home.name,
                        world ? world->type : int(World::BIO), species);
  game.civ->seen.insert(home.index);
  game.currentSystem = &home;
  return game;
}
