// What has happened to a galaxy since it was generated, as text: revealed pockets, moved and merged stars,
// prepared homes, bodies on their way and the clock. A galaxy itself is never stored.
#pragma once

#include <string>
#include <string_view>

#include "sandbox/saves/game.h"

std::string galState(const Game& game);
// Onto a freshly built galaxy. Lines that don't read are skipped, and so is more than any world holds. False
// when a line was damaged.
bool loadGalState(Game& game, std::string_view text);
// Onto a running galaxy: what the host says replaces what is there, but visited systems keep their worlds.
void applyGalStateLive(Game& game, std::string_view text);
void revealSavedPockets(Galaxy& galaxy, std::string_view text);
