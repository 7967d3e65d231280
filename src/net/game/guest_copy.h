// A guest's copy of the shared civilization. The guest plays on it at once; the host's snapshots replace it
// again and again, with whatever the host hasn't taken over yet put back on top, so no click is ever undone.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "net/game/diff.h"

struct Civ;

struct GuestCopy {
  KeyedLines base;            // as last told or received
  std::vector<Diff> pending;  // told, and in no snapshot yet; oldest first
  int seq = 0;
  Touched touched;
};

// All of these want the civilization's galaxy set, and live craft written into their records.

// After the first snapshot has been loaded.
void startCopy(GuestCopy& copy, Civ& civ, std::string_view snapshot);

// What the player did since the last call, to be sent as a "DIFF" even when it is empty.
Diff tellChanges(GuestCopy& copy, const Civ& civ, const Watch& watch);

// After an event that the host told of was played here, too: what it changed is not the player's doing. Call
// tellChanges before it.
void disregardChanges(GuestCopy& copy, const Civ& civ);

// Takes over a later snapshot, which holds this guest's changes up to one of them.
struct Taken {
  Diff told;            // what the player did until now, to be sent unless it is empty
  std::string refusal;  // why the civilization stays as it was; empty when all went well
};
Taken takeSnapshot(GuestCopy& copy, Civ& civ, const Watch& watch, std::string_view snapshot, int merged);
