// How a civilization begins in a new galaxy.
#pragma once

#include <memory>

#include "sandbox/saves/game.h"

Game foundGame(std::shared_ptr<Galaxy> galaxy, int species);  // shows the home system
