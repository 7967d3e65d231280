/*
 * Rebuilds lanes through StarFates if there is a civilization, else through the galaxy alone.
 */
#include "sandbox/saves/game.h"

#include "civ/rules/events/star_fates.h"

void Game::rebuildLanes() {
  if (civ)
    StarFates::rebuildLanes(*civ);
  else
    galaxy->rebuildLanes();
}
