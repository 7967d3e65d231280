// The whole shared civilization as the host sends it: its saved text, and what only the host's day computes.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "sandbox/saves/orbit_rate.h"

struct Civ;

// One text for all guests. Live craft must be written into their records before.
std::string snapshotText(const Civ& civ);

// Whether its host merges what guests order of warships and later launches; older ones leave it out.
bool mergesOrders(std::string_view snapshot);

// The rates, room and outputs of "~" lines. One that breaks off keeps what it told until then.
void applyDerived(Civ& civ, std::string_view snapshot);

// Where the players look: a system by seat, -1 for none.
using PlayersViews = std::map<int, int>;
std::string viewsText(const PlayersViews& views);
PlayersViews parseViews(std::string_view text);  // throws Refused

// The first line of a "SNAP", for one guest.
struct SnapshotHead {
  int merged = 0;  // the latest of the guest's changes that the text holds
  PlayersViews players;
  int speed = 0;
  bool paused = false;
  std::optional<int> timeSeq;  // without it the guest keeps its own
  bool aiming = false;
  std::optional<double> time;  // of the system that the host shows
  double orbitRate = OrbitRate::STANDARD;

  std::string text() const;                          // with its line feed
  static SnapshotHead parse(std::string_view line);  // throws Refused
};
