#pragma once

#include <functional>

// Plays the game in a window: `game` runs on a thread of its own, this thread owns the window and GL. Returns
// the program's exit code when the game has ended; closing the window or a signal asks it to.
int runInWindow(const std::function<void()>& game);
