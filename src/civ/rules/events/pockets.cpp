/*
 * Uncovers groups of stars that the galaxy has kept hidden and words the news about them. Finds
 * come from two places: dueBirths compares the age of each nova with days drawn from its star's
 * seed, and the anomaly functions count how long somebody has held a system with a hidden mouth.
 * Either way the result is a PocketFound, which strike reveals in the galaxy and tell then turns
 * into a bulletin. The strike has to come first, since tell reads the revealed pocket and stays
 * silent if nothing was revealed. Study progress is shared through civ.anomalyDays, by system.
 */
#include "civ/rules/events/pockets.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/events/supernova.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/words.h"

namespace {

using Pocket = Galaxy::Pocket;

enum Kind { NEBULA, CLUSTER, WORMHOLE, BIRTH };  // then those behind hidden mouths

// Adds up the life flags of the pocket's systems, which lie side by side from pocket.first on.
// With none it returns an empty string, so callers can append the result without a check.
std::string signsOfLife(const Galaxy& galaxy, const Pocket& pocket) {
  int living = 0;
  for (int i = 0; i < pocket.count; ++i) living += galaxy.systems[size_t(pocket.first + i)].life;
  if (!living) return {};
  return " Early readings hint at life around " +
         (living == 1 ? "one of them." : std::to_string(living) + " of them.");
}

Bulletin birth(const Civ& civ, const Pocket& pocket) {
  constexpr MapGlow GLOW{.color = 0xFFFFB0D0, .size = 16, .life = 14};
  const Galaxy::StarSys& star = civ.galaxy->systems[size_t(pocket.first)];
  const std::string cloud = star.birthHost >= 0 ? civ.systemName(star.birthHost) + "'s" : "an old";
  // The first star of a cloud has the id birthId(host, 0), so a differing id marks the second,
  // after which no more are promised.
  const bool second = pocket.id != Galaxy::birthId(star.birthHost, 0);
  return {pocket.first, "GALAXY NEWS · A STAR IS BORN",
          "In the cooling cloud left by " + cloud +
              " supernova, a knot of gas and dust has collapsed into a young " +
              lower(Star::KIND_NAMES[size_t(star.kind)]) + ", " + star.name +
              ". It is still wrapped in the dusty disc its planets will grow from. Only a few percent of a "
              "nebula's gas ever becomes stars" +
              (second ? ": this is likely the last one this cloud will make."
                      : ", so the cloud has room for perhaps one more."),
          GLOW};
}

Bulletin hiddenMouth(const Civ& civ, const Pocket& pocket, int finder) {
  constexpr MapGlow GLOW{.color = 0xFFB07CFF, .size = 14, .life = 12};
  // Takes the same heirOf step as anomalies, so the news names the system that was studied.
  const int sys = civ.galaxy->heirOf(pocket.wormSystem);
  const std::string mouth = civ.systemName(sys), stars = std::to_string(pocket.count) + " stars";
  const Rival* rival = civ.rival(finder);
  const std::string opening =
      finder == PocketFound::PLAYER
          ? "Your people at " + mouth +
                " have found what the gravitational anomaly was: a wormhole mouth, folded into the system's "
                "space"
      : rival && rival->met ? "The " + rival->name + " have found a hidden wormhole mouth at " + mouth
                            : "Something has changed at " + mouth +
                                  ": a wormhole mouth has opened there, folded into its space until now";
  return {sys, "GALAXY NEWS · A HIDDEN WORMHOLE",
          opening + ". It leads to " + stars + " far past the galaxy's edge: the " + pocket.name + ", " +
              std::string(Galaxy::POCKET_EFFECT[size_t(pocket.kind)]) + "." +
              signsOfLife(*civ.galaxy, pocket) + " Whoever holds " + mouth + " holds the door.",
          GLOW};
}

Bulletin rimWormhole(const Civ& civ, const Pocket& pocket) {
  const bool known = pocket.wormSystem >= 0;
  return {known ? pocket.wormSystem : pocket.first, "GALAXY NEWS · A NEW WORMHOLE OPENS",
          "Space has torn open near " + (known ? civ.systemName(pocket.wormSystem) : "a far star") +
              ". The new wormhole leads to " + std::to_string(pocket.count) +
              " stars far beyond the galaxy's edge, never seen before: the " + pocket.name + "." +
              signsOfLife(*civ.galaxy, pocket) + " Fly a ship into its mouth to cross."};
}

Bulletin rimStars(const Civ& civ, const Pocket& pocket) {
  std::string gates;
  // Only lanes that start below base(), in the galaxy proper, and end in this pocket count as
  // gates; lanes within the pocket are left out.
  for (const auto& [from, to] : civ.galaxy->pocketLanes)
    if (from < civ.galaxy->base() && pocket.holds(to))
      gates += (gates.empty() ? "" : " and ") + civ.systemName(from);
  const std::string stars = std::to_string(pocket.count) + " stars nobody knew were there.",
                    tail = signsOfLife(*civ.galaxy, pocket) +
                           (gates.empty() ? "" : " Hyperlanes reach them from " + gates + ".");
  if (pocket.kind == CLUSTER)
    return {-1, "GALAXY NEWS · HIDDEN CLUSTER SPOTTED",
            "Astronomers have found a cluster hiding in the glare at the galaxy's edge: the " + pocket.name +
                ", " + stars + tail};
  return {-1, "GALAXY NEWS · A NEBULA CLEARS",
          "The dust of the " + pocket.name + " has thinned at last, unveiling " + stars + tail};
}

}  // namespace

PocketFound::Losses strike(Civ& civ, const PocketFound& found) {
  // Without a galaxy, or when revealPocket yields null, revealed stays false and tell has nothing
  // to look up.
  return {civ.galaxy && civ.galaxy->revealPocket(found.id) != nullptr};
}

Bulletin tell(const Civ& civ, const PocketFound& found, const PocketFound::Losses& losses) {
  if (!losses.revealed) return {};
  const Pocket& pocket = *std::ranges::find(civ.galaxy->pockets, found.id, &Pocket::id);
  if (pocket.kind == BIRTH) return birth(civ, pocket);
  // Tested by id before the kind is: a hidden mouth's pocket may be of another kind than WORMHOLE,
  // yet needs the text about its door.
  if (pocket.id >= hiddenPocket(0)) return hiddenMouth(civ, pocket, found.finder);
  return pocket.kind == WORMHOLE ? rimWormhole(civ, pocket) : rimStars(civ, pocket);
}

Births Births::of(const Galaxy::StarSys& sys) {
  // Seeded by the system alone, so each call gives the same days and none need saving. The order
  // of the draws is part of that. With draws of 0.5, 0.3 and 0.5, the first star comes after 1100
  // days and the second after 1100 + 600 + 250 = 1950.
  Random dice(sys.seed ^ 0x5EEDB0A7);
  Births births;
  births.first = 900 + 400 * dice.nextDouble();
  if (dice.nextDouble() < 0.4) births.second = births.first + 600 + 500 * dice.nextDouble();
  return births;
}

std::vector<PocketFound> dueBirths(const Civ& civ) {
  std::vector<PocketFound> due;
  for (const auto& [sys, entry] : civ.novae) {
    if (entry > 0 || sys < 0 || sys >= civ.galaxy->base()) continue;
    const Births births = Births::of(civ.galaxy->systems[size_t(sys)]);
    const double days = daysSince(entry, civ.day);
    const auto add = [&](double day, int nth) {
      const int id = Galaxy::birthId(sys, nth);
      // A second day of -1 means no second star. The revealed check keeps a birth from being
      // reported again; after a long gap both can be due at once.
      if (day >= 0 && days >= day && !civ.galaxy->revealed(id)) due.push_back({id});
    };
    add(births.first, 0);
    add(births.second, 1);
  }
  return due;
}

std::vector<Anomaly> anomalies(const Galaxy& galaxy) {
  std::vector<Anomaly> unknown;
  // The index makes the pocket's id, 50000 for the first mouth, so the order of hiddenMouths must
  // stay as it is.
  for (size_t i = 0; i < galaxy.hiddenMouths.size(); ++i)
    if (!galaxy.revealed(hiddenPocket(i)))
      unknown.push_back({hiddenPocket(i), galaxy.heirOf(galaxy.hiddenMouths[i])});
  return unknown;
}

std::vector<PocketFound> studyAnomalies(Civ& civ, double days) {
  std::vector<PocketFound> found;
  for (const auto& [pocket, sys] : anomalies(*civ.galaxy)) {
    const bool ours = Chokes::youHold(civ, sys);
    const Rival* rival = ours ? nullptr : Chokes::rivalHolder(civ, sys);
    if (!ours && !rival) continue;
    double& studied = civ.anomalyDays[sys];
    // Progress belongs to the system and outlasts a change of holder: 6 days of yours and 12 of a
    // rival's make 6 + 6 = 12, enough.
    studied += ours ? days : days / 2;
    if (studied < ANOMALY_DAYS) continue;
    civ.anomalyDays.erase(sys);
    found.push_back({pocket, ours ? int(PocketFound::PLAYER) : rival->id});
  }
  return found;
}

void studyHeldAnomalies(Civ& civ, double days) {
  for (const Anomaly& a : anomalies(*civ.galaxy)) {
    if (!Chokes::youHold(civ, a.sys)) continue;
    double& studied = civ.anomalyDays[a.sys];
    // Capped and kept rather than erased, because studiedAnomalies looks for entries that have
    // reached the limit.
    studied = std::min(ANOMALY_DAYS, studied + days);
  }
}

std::vector<PocketFound> studiedAnomalies(const Civ& civ) {
  std::vector<PocketFound> found;
  for (const Anomaly& a : anomalies(*civ.galaxy)) {
    const auto studied = civ.anomalyDays.find(a.sys);
    // Reads without erasing, so a find is returned on each call until its pocket is revealed or
    // the system is lost. The finder stays UNKNOWN here.
    if (studied != civ.anomalyDays.end() && studied->second >= ANOMALY_DAYS && Chokes::youHold(civ, a.sys))
      found.push_back({a.pocket});
  }
  return found;
}
