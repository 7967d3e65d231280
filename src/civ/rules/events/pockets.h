// Stars that nobody knew: hidden at the galaxy's rim, behind a wormhole's mouth that somebody finds, or newly
// born in the cloud of a supernova.
#pragma once

#include <vector>

#include "civ/rules/events/bulletin.h"
#include "world/galaxy/galaxy.h"

struct Civ;

struct PocketFound {
  enum Finder : int { PLAYER = -2, UNKNOWN = -1 };  // else a rival

  int id = 0;
  int finder = UNKNOWN;

  struct Losses {
    bool revealed = false;  // else it was known, or can't be
  };
};
PocketFound::Losses strike(Civ& civ, const PocketFound& found);
Bulletin tell(const Civ& civ, const PocketFound& found, const PocketFound::Losses& losses);

// Days after the explosion in that system; the second is below 0 when only one star will ever be born.
struct Births {
  double first = 0, second = -1;

  static Births of(const Galaxy::StarSys& sys);
};
std::vector<PocketFound> dueBirths(const Civ& civ);

// A hidden mouth that nobody has found yet.
struct Anomaly {
  int pocket = 0;  // that lies behind it
  int sys = 0;
};
std::vector<Anomaly> anomalies(const Galaxy& galaxy);
// Whoever holds its system studies it until it is found. Others take twice as long.
constexpr double ANOMALY_DAYS = 12;
std::vector<PocketFound> studyAnomalies(Civ& civ, double days);
// A versus guest's people study by themselves, and its host finds what they have studied long enough.
void studyHeldAnomalies(Civ& civ, double days);
std::vector<PocketFound> studiedAnomalies(const Civ& civ);
// What lies behind the mouth, by its place among the galaxy's.
constexpr int hiddenPocket(size_t mouth) { return 50000 + int(mouth); }
