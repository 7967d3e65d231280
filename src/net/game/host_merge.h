// The host's side of the shared civilization: it owns the state, and merges what guests tell into it.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "net/game/older_guests.h"
#include "net/game/slow_time.h"
#include "net/link/rate_limit.h"

struct Civ;

// What the host remembers of one guest.
struct GuestRecord {
  int merged = 0;  // the latest of its changes that the civilization holds; goes into its snapshots
  OlderGuest older;
  int savedSystem = 0;                                   // the next to be sent of those that are stored
  std::map<std::string, RateLimit, std::less<>> limits;  // by the kind of message, or of what it brings
  SlowTime slowTime;
  int64_t correctedAt = 0;  // when it was last shown a system as that was
};

// What came of a "DIFF". Its sender must get the next snapshot in any case, to see how it ended.
struct Received {
  bool urgent = false;  // all guests should get a snapshot at once
  std::string refusal;  // why nothing of it was taken, for the sender's player; else empty
};

// Wants the civilization's galaxy set, and live craft written into their records.
Received receiveDiff(Civ& civ, GuestRecord& guest, RecentSnapshots& recent, std::string_view body);
