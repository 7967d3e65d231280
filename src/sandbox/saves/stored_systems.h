// Changed star systems as texts. A system that nobody touched is never stored: its record builds it anew.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"

// Places of one day a second in the tables of speeds: the sandbox's, and a civilization's.
constexpr int PLAIN_SPEED = 6, CIV_SPEED = 3;

struct Snapshot {
  double time = 0, camX = 0, camY = 0, zoom = 1;
  std::string title;
  int speedIndex = 0;
  std::optional<double> speed;  // value at that index; older texts have none
  std::vector<BodyPtr> bodies;  // craft are left out: their own records rebuild them
  bool damaged = false;         // there were lines that don't read
  bool newer = false;           // there were bodies that only a newer version of the game knows
};

std::string snapshotText(const Snapshot& snapshot);
// Nothing unless the whole header reads, and at least one body where there are any.
std::optional<Snapshot> parseSnapshot(std::string_view text);

std::string bodiesText(const std::vector<BodyPtr>& bodies);
// A snapshot made from the bodies that a host has sent.
std::string wrapSavedSystem(const Galaxy::StarSys& sys, std::string_view bodies, double time, bool civ);

// What tells a changed system from one left alone: its bodies by name and mass.
using Inventory = std::vector<std::pair<std::string, double>>;
Inventory inventoryOf(const std::vector<BodyPtr>& bodies);
bool isSame(const Inventory& before, const Inventory& now);

// Fills the record's summary from its stored text, unless that is done.
void summarize(Galaxy::StarSys& sys);
// The first living world, as the system was last left; null without one.
const Galaxy::Planet* livingWorld(Galaxy::StarSys& sys);
