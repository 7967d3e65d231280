// Two players may do the same in the same second, and both pay for it, or are both paid back. What is there
// once is paid once.
#pragma once

#include "net/game/diff.h"

struct Civ;

// After the host has taken over a guest's changes; the lines are from before.
void settleDoubles(Civ& civ, const Diff& diff, const KeyedLines& before);
