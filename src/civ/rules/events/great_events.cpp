/*
 * Rolls, counts down, carries out and tells the galaxy's rare events. countDown() returns those
 * whose day has come, rollGreatEvents() the new ones; strike() then changes the civilization, and
 * tell() puts the losses into words. civ.novae and civ.collisions are the shared state: a positive
 * count is days still to go, zero or less means that it has happened. A guest of a versus game
 * doesn't roll: drawNearer() keeps its counts above zero, and catchUp() takes over the host's
 * lists.
 */
#include "civ/rules/events/great_events.h"

#include <algorithm>
#include <array>

#include "civ/rules/civ.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/fleet/hazard_missions.h"
#include "civ/rules/words.h"

namespace {

// Chances a day.
constexpr std::array<double, 5> STARS_MEET{0.00005, 0.00005, 1.0 / 1500, 0.000125, 0.0004};  // by galaxy type
// Each is rolled once a day for the whole galaxy, not per star: a quake comes about once in 18000
// days, however many pulsars could have it.
constexpr double POCKET = 1.0 / 300, GIANT = 0.000025, QUAKE = 1.0 / 18000, KILONOVA = 1.0 / 30000,
                 SWALLOWED = 1.0 / 15000;
constexpr int MOST_RIM_POCKETS = 3, INTERSTELLAR = 3;  // the age from which they are found

// Also true of a star that has exploded already, as entries at or below 0 match, too.
bool dying(const Civ& civ, int sys) {
  return std::ranges::find(civ.novae, sys, &std::pair<int, double>::first) != civ.novae.end();
}

// One that isn't the player's sun, at random; -1 without any.
template <class Fits>
int pickStar(const Civ& civ, Random& dice, const std::set<int>& spared, Fits&& fits) {
  std::vector<int> stars;
  for (const Galaxy::StarSys& s : civ.galaxy->systems)
    if (s.index != civ.homeSys && !spared.contains(s.index) && !s.remnant && !s.absorbed && fits(s))
      stars.push_back(s.index);
  // Without a candidate no dice are drawn.
  return stars.empty() ? -1 : stars[size_t(dice.nextInt(int(stars.size())))];
}

// Magnetars with rigs quake by rules of their own.
bool quietMagnetar(const Civ& civ, const Galaxy::StarSys& s) {
  return s.kind == Star::PULSAR && !(s.hazardKind == Hazard::MAGNETAR && Hazard::rigsAt(civ, s.index) > 0);
}

}  // namespace

// Spreads out ring by ring: insert() tells whether a system is new, so that each is expanded once
// and loops in the lanes do no harm. With 0 jumps only sys itself is returned.
std::set<int> within(const Galaxy& galaxy, int sys, int jumps) {
  std::set<int> reached{sys};
  std::vector<int> edge{sys};
  for (; jumps > 0 && !edge.empty(); --jumps) {
    std::vector<int> next;
    for (const int from : edge)
      for (const int to : galaxy.neighbours(from))
        if (reached.insert(to).second) next.push_back(to);
    edge = std::move(next);
  }
  return reached;
}

std::vector<GreatEvent> countDown(Civ& civ, bool guest) {
  std::vector<GreatEvent> due;
  // The test for left > 0 comes before the decrement, so that an exploded star is neither due
  // again nor has its entry changed, which by then holds the day of the explosion (see
  // explodedOn).
  for (auto& [sys, left] : civ.novae)
    if (!guest && civ.inGalaxy(sys) && left > 0 && --left <= 0) due.push_back(Supernova{sys});
  for (Civ::Encounter& e : civ.collisions) {
    // Taken before the decrement: a meeting with 1 day left is due today, and from tomorrow on its
    // count sinks below 0 as its age, without being due again.
    const bool flying = e.daysLeft > 0;
    if ((guest && flying) || !civ.inGalaxy(e.sys) || !civ.inGalaxy(e.other)) continue;
    --e.daysLeft;
    if (flying && e.daysLeft <= 0) due.push_back(StarsMet{e.sys, e.other, e.outcome});
  }
  return due;
}

std::vector<GreatEvent> rollGreatEvents(Civ& civ, Random& dice, const std::set<int>& spared) {
  std::vector<GreatEvent> events;
  const Galaxy& galaxy = *civ.galaxy;
  // Draws once per call, whatever the chance. The tests that stand before a call can skip that
  // draw, so moving them changes the later rolls from this dice.
  const auto happens = [&dice](double chance) { return dice.nextDouble() < chance; };
  const auto add = [&events](const auto& found) { events.insert(events.end(), found.begin(), found.end()); };
  // Finds the star for an event that has none yet; if none fits, the event is dropped for the day.
  const auto strikes = [&]<class Event>(Event event, auto&& fits) {
    event.sys = pickStar(civ, dice, spared, fits);
    if (event.sys >= 0) events.push_back(event);
  };

  if (size_t(galaxy.type) < STARS_MEET.size() && happens(STARS_MEET[size_t(galaxy.type)]))
    if (const auto flung = rollStarFlung(civ, dice, spared)) events.push_back(*flung);
  if (civ.age() >= INTERSTELLAR && galaxy.rimPockets() < MOST_RIM_POCKETS && happens(POCKET))
    events.push_back(PocketFound{galaxy.rimPockets()});
  add(dueBirths(civ));
  add(studyAnomalies(civ, 1));
  if (happens(GIANT))
    strikes(DyingGiant(), [&](const auto& s) { return s.kind == Star::BLUE_GIANT && !dying(civ, s.index); });
  if (happens(QUAKE)) strikes(Starquake(), [&](const auto& s) { return quietMagnetar(civ, s); });
  if (happens(KILONOVA)) strikes(Kilonova(), [](const auto& s) { return s.kind == Star::BINARY; });
  if (happens(SWALLOWED)) strikes(StarSwallowed(), [](const auto& s) { return Star::isHole(s.kind); });
  return events;
}

// ---- the host's stars are everybody's

void drawNearer(Civ& civ) {
  // Counts halt at 1: only the host's word lets a star explode or meet here.
  for (auto& [sys, left] : civ.novae)
    if (left > 1) --left;
  for (Civ::Encounter& e : civ.collisions)
    if (e.daysLeft > 1) --e.daysLeft;
}

void catchUp(Civ& civ, const Civ& host) {
  // The lists must still be the player's own here: what has happened at the host and not yet here
  // strikes. Once they are overwritten below, nothing would seem new.
  for (const auto& [sys, left] : host.novae) {
    const auto known = [sys](const auto& nova) { return nova.first == sys && nova.second <= 0; };
    if (left <= 0 && std::ranges::none_of(civ.novae, known)) strike(civ, Supernova{sys});
  }
  for (const Civ::Encounter& met : host.collisions) {
    const auto known = [&met](const Civ::Encounter& e) { return e.sys == met.sys && e.daysLeft <= 0; };
    if (met.daysLeft <= 0 && std::ranges::none_of(civ.collisions, known))
      strike(civ, StarsMet{met.sys, met.other, met.outcome});
  }
  civ.collisions = host.collisions;
  // Explosions are kept by day, so the host's are moved to this calendar. One of 30 days ago falls
  // on day 20 if today is day 50 here, and on day 0 if it is day 10.
  civ.novae = host.novae;
  // Each calendar counts by itself, and none knows a day before its first.
  for (auto& [sys, entry] : civ.novae)
    if (entry <= 0) entry = explodedOn(std::max(0.0, civ.day - daysSince(entry, host.day)));
  // Drops whatever messages the strikes left, so that old events aren't told as news; earlier
  // messages go as well.
  civ.messages.clear();
}

// ---- a giant begins to die

DyingGiant::Losses strike(Civ& civ, const DyingGiant& giant) {
  // A star that is counting down or has exploded keeps its entry: a second one would make it
  // explode twice.
  if (!dying(civ, giant.sys)) civ.novae.emplace_back(giant.sys, GIANT_DAYS);
  return {};
}

Bulletin tell(const Civ& civ, const DyingGiant& giant, const DyingGiant::Losses&) {
  const std::string name = civ.systemName(giant.sys);
  const bool ours = Havoc::playerIn(civ, giant.sys);
  return {giant.sys,
          "GALAXY NEWS · A GIANT IS DYING",
          name +
              "'s core is collapsing. Astronomers across the galaxy predict a supernova in about half a year "
              "(180 days)." +
              (ours ? " Evacuate your people and craft from " + name + " now!" : ""),
          {},
          ours ? Bulletin::CRISIS : Bulletin::WARNING};
}

// ---- a magnetar's crust cracks

Starquake::Losses strike(Civ& civ, const Starquake& quake) {
  Starquake::Losses losses;
  if (!civ.inGalaxy(quake.sys)) return losses;
  const std::set<int> reach = within(*civ.galaxy, quake.sys, 2);
  for (const Civ::CraftPtr& c : civ.craft) {
    if (!reach.contains(c->sys) || c->kind == Civ::ASCENSION_GATE) continue;
    const bool here = c->sys == quake.sys, collector = Civ::flareProof(c->kind);
    // Craft proof against flares fare worse here: 90 days in the system itself and 45 within two
    // jumps, taken without flareDays(), and their boost ends. The others get 30 or 12 through
    // flareDays(). An outage that is longer already stays.
    const double days = collector ? (here ? 90 : 45) : civ.flareDays(here ? 30 : 12);
    c->dormantDays = std::max(c->dormantDays, days);
    if (collector) c->boostDays = 0;
    ++(collector ? losses.scorched : losses.dark);
  }
  return losses;
}

Bulletin tell(const Civ& civ, const Starquake& quake, const Starquake::Losses& l) {
  constexpr MapGlow GLOW{.color = 0xFFB48CFF, .size = 26, .life = 12, .streak = true};
  const std::string dark = l.dark
                               ? " " + std::to_string(l.dark) + " of your craft within two jumps lost power."
                               : " Your craft were out of its reach.";
  const std::string scorched = l.scorched ? " The gamma rays scorched " + std::to_string(l.scorched) +
                                                " of your solar collectors: offline for months."
                                          : "";
  return {quake.sys, "GALAXY NEWS · MAGNETAR STARQUAKE",
          "The crust of " + civ.systemName(quake.sys) +
              " has cracked, unleashing a gamma-ray flash seen across the galaxy." + dark + scorched,
          GLOW};
}

// ---- two dead stars collide

Kilonova::Losses strike(Civ& civ, const Kilonova& kilonova) {
  if (!civ.inGalaxy(kilonova.sys)) return {};
  const std::set<int> reach = within(*civ.galaxy, kilonova.sys, 2);
  const auto near = std::ranges::count_if(
      civ.colonies, [&reach](const Colony& c) { return c.active && reach.contains(c.sys); });
  // 8 Exotics for each active colony within two jumps, so three bring 24, even if they share a
  // system.
  const Kilonova::Losses gains{8.0 * double(near)};
  civ.res[Civ::EXOTICS] += gains.exotics;
  return gains;
}

Bulletin tell(const Civ& civ, const Kilonova& kilonova, const Kilonova::Losses& l) {
  constexpr MapGlow GLOW{
      .color = 0xFFFFD27A, .size = 70, .life = 50, .ringColor = 0xFFB57BFF, .ring = 45, .cloud = 22};
  return {kilonova.sys, "GALAXY NEWS · KILONOVA",
          "Two dead stars hidden in " + civ.systemName(kilonova.sys) +
              " have collided, seeding nearby space with gold and exotic matter." +
              (l.exotics > 0 ? " Your colonies nearby collected " + whole(l.exotics) + " Exotics." : ""),
          GLOW};
}

// ---- a black hole tears a star apart

StarSwallowed::Losses strike(Civ& civ, const StarSwallowed&) {
  const StarSwallowed::Losses gains{civ.has(Tech::ORBITAL_LAB) ? 300.0 : 150.0};
  civ.res[Civ::SCIENCE] += gains.science;
  return gains;
}

Bulletin tell(const Civ& civ, const StarSwallowed& star, const StarSwallowed::Losses& l) {
  constexpr MapGlow GLOW{.color = 0xFF9AD8FF, .size = 48, .life = 25};
  return {star.sys, "GALAXY NEWS · STAR SWALLOWED",
          civ.systemName(star.sys) +
              " has torn a passing star to shreds. The flare outshines the galaxy for weeks, and your "
              "scientists learn a great deal (+" +
              whole(l.science) + " Science).",
          GLOW};
}
