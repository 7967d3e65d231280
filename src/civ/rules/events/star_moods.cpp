/*
 * Brings small events to places where you have settled: a star's mood, which gives a resource at
 * once or changes its yield for a while, and eruptions that put magma taps out of work. The roll
 * functions only read the civilization and use up the caller's dice; the strikes then make the
 * changes. A mood travels between the two as a row number in MOODS, and its strike also writes the
 * line of news.
 */
#include "civ/rules/events/star_moods.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <string_view>

#include "civ/rules/civ.h"
#include "civ/rules/words.h"

namespace {

// Comes in two sorts. With a gift above 0 the resource is handed over at once and factor and days
// go unused; otherwise they describe a season. The system's name goes between before and after.
struct Mood {
  int kind;                        // of star
  std::string_view before, after;  // its name
  int resource;
  double factor, days, gift;
};
// Must stay sorted by kind, because rollStarMoods finds a star's rows by binary search.
constexpr std::array<Mood, 29> MOODS{{
    {0, "Starspots dim ", " · farms yield less", Civ::FOOD, 0.8, 40, 0},
    {0, "A superflare season on ", " · fuel collectors gorge on the wind", Civ::VOLATILES, 1.3, 30, 0},
    {0, "", " steadies for a while · colonists enjoy the quiet", Civ::CREDITS, 1.15, 40, 0},
    {1, "A long calm settles over ", " · bumper harvests", Civ::FOOD, 1.25, 60, 0},
    {1, "Crystal-clear skies over ", " · stargazers make discoveries", Civ::SCIENCE, 0, 0, 40},
    {1, "Mild seasons at ", " bring settlers' markets to life", Civ::CREDITS, 1.2, 45, 0},
    {2, "Solar maximum at ", " · auroras fuel a burst of research", Civ::SCIENCE, 1.2, 50, 0},
    {2, "A coronal hole opens on ", " · fuel collectors run hot", Civ::VOLATILES, 1.25, 40, 0},
    {2, "A great comet graces the skies of ", " · sightseers bring credits", Civ::CREDITS, 0, 0, 60},
    {2, "A quiet minimum on ", " · a cold snap thins the harvest", Civ::FOOD, 0.85, 40, 0},
    {3, "", " sheds a shell of gas · fuel scoops are overflowing", Civ::VOLATILES, 1.4, 45, 0},
    {3, "A UV storm from ", " scorches the fields", Civ::FOOD, 0.75, 30, 0},
    {3, "", "'s stellar wind sculpts glowing pillars · astronomers are thrilled", Civ::SCIENCE, 0, 0, 50},
    {4, "Double eclipse at ", " · crops wilt in the dark", Civ::FOOD, 0.85, 25, 0},
    {4, "Periastron at ", " · tidal stress cracks open ore veins", Civ::STRUCTURALS, 1.2, 40, 0},
    {4, "Twin sunsets at ", " draw tourists from afar", Civ::CREDITS, 0, 0, 80},
    {5, "A comet swarm falls toward ", " · ice harvested for fuel", Civ::VOLATILES, 0, 0, 50},
    {5, "", "'s core pulses · a rare look at crystallised carbon", Civ::SCIENCE, 0, 0, 60},
    {5, "", " dims further · greenhouses strain to keep up", Civ::FOOD, 0.85, 40, 0},
    {6, "", " glitches · its timing beacons fail and trade stalls", Civ::CREDITS, 0.8, 30, 0},
    {6, "", "'s beam sweeps clean · physicists flock to study it", Civ::SCIENCE, 1.25, 45, 0},
    {6, "A pulsar wind storm from ", " irradiates the farms", Civ::FOOD, 0.8, 30, 0},
    {6, "", "'s radiation anneals ore in the smelters", Civ::STRUCTURALS, 1.25, 35, 0},
    {7, "A gas cloud spirals into ", " · its glow reveals new physics", Civ::SCIENCE, 0, 0, 80},
    {7, "Gravitational lensing at ", " brings far galaxies into view", Civ::SCIENCE, 1.3, 50, 0},
    {7, "", "'s tides stir the asteroid belts · fresh ore drifts in", Civ::STRUCTURALS, 1.2, 40, 0},
    {8, "A star is torn apart near ", " · the debris is rich in exotics", Civ::EXOTICS, 0, 0, 5},
    {8, "", " flares in X-rays · the whole core sings", Civ::SCIENCE, 1.3, 40, 0},
    {8, "A jet from ", " scours the inner systems · farms suffer", Civ::FOOD, 0.8, 30, 0},
}};

}  // namespace

std::vector<StarMood> rollStarMoods(const Civ& civ, Random& dice) {
  constexpr double A_DAY = 1.0 / 75;
  // A set, so a system with several colonies still gets a single chance, and the dice are used in
  // order of system number. Inactive colonies don't count.
  std::set<int> settled;
  for (const Colony& c : civ.colonies)
    if (c.active && civ.inGalaxy(c.sys)) settled.insert(c.sys);
  std::vector<StarMood> moods;
  for (const int sys : settled) {
    // The chance is for each call, so it is 1 in 75 a day only if the roll is made once a day.
    if (dice.nextDouble() >= A_DAY) continue;
    const auto all = std::ranges::equal_range(MOODS, civ.galaxy->systems[size_t(sys)].kind, {}, &Mood::kind);
    if (all.empty()) continue;
    const int nth = dice.nextInt(int(all.size()));
    // Turns a choice among the star's own rows into a row of the whole table. Kind 2 starts at row
    // 6 and has four rows, so nth = 3 gives row 9, the quiet minimum.
    moods.push_back({sys, int(all.begin() - MOODS.begin()) + nth});
  }
  return moods;
}

StarMood::Losses strike(Civ& civ, const StarMood& mood) {
  if (mood.row < 0 || mood.row >= int(MOODS.size())) return {};
  const Mood& m = MOODS[size_t(mood.row)];
  const std::string line = std::string(m.before) + civ.systemName(mood.sys) + std::string(m.after);
  const std::string what(Civ::RES_NAMES[size_t(m.resource)]);
  // Gifts are added without asking whether a season is running, since they leave nothing behind in
  // sysMods.
  if (m.gift > 0) {
    civ.res[size_t(m.resource)] += m.gift;
    return {true, line + " (+" + whole(m.gift) + " " + what + ")"};
  }
  // One season for each system and resource, whatever caused it: a rogue world's dust blocks a
  // food mood as well. The running one is neither lengthened nor replaced.
  const bool running = std::ranges::any_of(
      civ.sysMods, [&](const SysMod& s) { return s.sys == mood.sys && s.res == m.resource; });
  if (running) return {};
  civ.sysMods.push_back({mood.sys, m.resource, m.factor, m.days, line});
  return {true, line + " (" + (m.factor > 1 ? "+" : "−") + whole(100 * std::fabs(m.factor - 1)) + "% " +
                    what + " for " + whole(m.days) + " days)"};
}

std::vector<Eruption> rollEruptions(const Civ& civ, Random& dice) {
  constexpr double A_DAY = 1.0 / 220;
  std::vector<Eruption> eruptions;
  for (const WorldOp& op : civ.worldOps) {
    // A tap under repair can't erupt again. The dice are drawn last, so only working taps use up a
    // draw.
    if (op.kind != Civ::MAGMA_TAP || op.repairDays > 0 || dice.nextDouble() >= A_DAY) continue;
    // nextInt(12) gives 0 to 11, so repairs take 10 to 21 days.
    eruptions.push_back({op.sys, op.world, 10.0 + dice.nextInt(12)});
  }
  return eruptions;
}

Eruption::Losses strike(Civ& civ, const Eruption& eruption) {
  // The tap is looked up anew, and if it is gone by now nothing happens. The repair time is set,
  // not added to what is left.
  if (WorldOp* tap = civ.worldOp(eruption.sys, eruption.world, Civ::MAGMA_TAP))
    tap->repairDays = eruption.repairDays;
  return {};
}
