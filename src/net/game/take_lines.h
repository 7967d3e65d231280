// Merged lines become the state of a running civilization.
#pragma once

#include "net/game/keyed_lines.h"

struct Civ;

// Takes over what differs between the lines of the civilization as it is and the merged ones. All else stays
// untouched: saved numbers are rounded, and what no save holds would be lost. Colonies, craft and traders
// remain the records they are, since views hold on to them. Throws Refused, and then nothing has changed.
void takeLines(Civ& civ, const KeyedLines& own, const KeyedLines& merged);
