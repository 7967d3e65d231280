#include "civ/view/events/star_events.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/events/news.h"

namespace {

constexpr std::array<double, 9> FLARES_A_DAY{0.022, 0.014, 0.011, 0.018, 0.016,
                                             0.006, 0.025, 0,     0};  // by star kind
constexpr double GREAT_SHARE = 0.03, ERUPTIONS_A_DAY = 1.0 / 220, MOODS_A_DAY = 1.0 / 75;
constexpr Argb FLARE = 0xFFFFB347;

// Either a factor on a resource for some days, or a gift.
struct Mood {
  int kind;                        // of star
  std::string_view before, after;  // its name
  int resource;
  double factor, days, gift;
};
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

std::string lossText(int craft, double days) {
  return std::to_string(craft) + " craft lost power for up to " + whole(std::ceil(days)) + " days";
}

void apply(Civ& civ, const Galaxy::StarSys& sys, const Mood& m) {
  const std::string line = std::string(m.before) + sys.name + std::string(m.after);
  const std::string what(Civ::RES_NAMES[size_t(m.resource)]);
  if (m.gift > 0) {
    civ.res[size_t(m.resource)] += m.gift;
    return civ.tell(line + " (+" + whole(m.gift) + " " + what + ")");
  }
  const bool running = std::ranges::any_of(
      civ.sysMods, [&](const SysMod& s) { return s.sys == sys.index && s.res == m.resource; });
  if (running) return;
  civ.sysMods.push_back({sys.index, m.resource, m.factor, m.days, line});
  civ.tell(line + " (" + (m.factor > 1 ? "+" : "−") + whole(100 * std::fabs(m.factor - 1)) + "% " + what +
           " for " + whole(m.days) + " days)");
}

}  // namespace

void StarEvents::opened(int64_t dice) {
  flares.setSeed(dice ^ 989742);
  moods.setSeed(dice ^ 358958);
}

void StarEvents::day() {
  rollFlares();
  rollMoods();
}

void StarEvents::rollFlares() {
  std::set<int> watched;
  for (const Civ::CraftPtr& c : view.civ().craft)
    if (c->placed && !Civ::flareProof(c->kind)) watched.insert(c->sys);
  if (const int shown = view.shownSystem(); shown >= 0) watched.insert(shown);
  for (int index : watched) {
    Galaxy::StarSys* sys = view.sysAt(index);
    if (!sys) continue;
    const double chance = size_t(sys->kind) < FLARES_A_DAY.size() ? FLARES_A_DAY[size_t(sys->kind)] : 0;
    const double roll = flares.nextDouble();
    if (roll >= chance) continue;
    const bool great = roll < GREAT_SHARE * chance;
    const double extra = flares.nextDouble();
    flare(*sys, great, great ? 2.2 + 0.6 * extra : 0.6 + extra);
  }
}

// From the system's record where nobody looks.
double StarEvents::starDistance(const CraftRec& c, const Galaxy::StarSys& sys) const {
  const BodyPtr body = c.live.lock(), star = view.sim.scene.anchorBody();
  if (body && body->alive) return star ? std::hypot(body->x - star->x, body->y - star->y) : 1e18;
  for (const Galaxy::Planet& p : sys.planets) {
    const bool here =
        p.name == c.world || std::ranges::find(p.moons, c.world, &Galaxy::Moon::name) != p.moons.end();
    if (!here || c.world.empty()) continue;
    return p.host >= 0 && size_t(p.host) < sys.companions.size() ? sys.companions[size_t(p.host)].orbit
                                                                 : p.orbit;
  }
  return 1e18;
}

double StarEvents::worldsEdge(const Body& star) const {
  double edge = 0;
  for (const BodyPtr& b : view.sim.scene.bodies)
    if (!b->isStar && !b->small && !b->craftKind && !b->visitorKind)
      edge = std::max(edge, std::hypot(b->x - star.x, b->y - star.y));
  return 1.25 * edge;
}

void StarEvents::flare(Galaxy::StarSys& sys, bool great, double strength) {
  Civ& civ = view.civ();
  const double span = sys.kind == Star::BINARY ? 2.5 : 1.8;
  const double reach = std::max(60.0, std::pow(sys.totalMass() / 20000, 0.9) * 150 * span * strength);
  const bool enclosed = civ.shielded(sys.index), shown = sys.index == view.shownSystem();

  int struck = 0;
  double longest = 0;
  bool adrift = false;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys != sys.index || Civ::flareProof(c->kind)) continue;
    adrift |= !c->placed;
    const double distance = c->placed && !enclosed ? starDistance(*c, sys) : 1e18;
    if (distance >= reach) continue;
    const double days = civ.flareDays((5 + 12 * strength) * (1 - 0.6 * distance / reach));
    c->dormantDays = std::max(c->dormantDays, days);
    longest = std::max(longest, days);
    ++struck;
  }

  const BodyPtr star = shown ? view.sim.scene.anchorBody() : nullptr;
  if (star) {
    star->novaGlow = 1;
    star->glowDecay = great ? 0.9992f : 0.993f;
    if (great)
      view.sim.scene.addStorm(star, FLARE, std::max(reach, worldsEdge(*star)),
                              std::min(0.5 + 0.4 * strength, 1.6), 103);
    else
      view.sim.scene.addShock(FLARE, false, star->x, star->y, reach, 0, star);
  }

  const double boostDays = std::ceil(8 + 10 * strength), factor = 1 + 0.45 * std::min(strength, 2.5);
  bool boosted = false;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->sys != sys.index || c->kind != Civ::DYSON_COLLECTOR || !c->placed || c->dormantDays > 0) continue;
    if (c->boostDays <= 0 || factor > c->boostFactor) c->boostFactor = factor;
    c->boostDays = std::max(c->boostDays, boostDays);
    boosted = true;
  }
  const std::string gain = "+" + whole(100 * (factor - 1)) + "%", time = " for " + whole(boostDays) + " days";

  if (great) {
    view.news->publish(
        "GREAT SOLAR STORM",
        sys.name + " has erupted in a storm a hundred times stronger than an ordinary flare. " +
            (struck ? lossText(struck, longest) + "." : "Luckily none of your craft were in its path.") +
            (boosted ? " Your Dyson swarm is soaking it up: " + gain + " output" + time + "." : ""),
        adrift ? News::CRISIS : News::WARNING);
    return;
  }
  if (boosted)
    civ.tell("Flare from " + sys.name + "! " +
             (enclosed
                  ? "Your Dyson sphere catches it all: nothing loses power, and the shells drink it in (" +
                        gain + time + ")"
                  : "Your Dyson swarm drinks it in: " + gain + " output" + time));
  if (!struck) return;
  civ.tell("Solar flare from " + sys.name + "! " + lossText(struck, longest));
  if (shown) view.news->alarm();
}

void StarEvents::rollMoods() {
  Civ& civ = view.civ();
  for (WorldOp& op : civ.worldOps) {
    if (op.kind != Civ::MAGMA_TAP || op.repairDays > 0 || moods.nextDouble() >= ERUPTIONS_A_DAY) continue;
    op.repairDays = 10 + moods.nextInt(12);
    civ.tell("Eruption on " + op.world + "! The Magma Tap is offline for " + whole(op.repairDays) + " days");
    if (op.sys == view.shownSystem()) view.news->alarm();
  }
  std::set<int> settled;
  for (const Colony& c : civ.colonies)
    if (c.active) settled.insert(c.sys);
  for (int index : settled) {
    const Galaxy::StarSys* sys = view.sysAt(index);
    if (!sys || moods.nextDouble() >= MOODS_A_DAY) continue;
    const auto all = std::ranges::equal_range(MOODS, sys->kind, {}, &Mood::kind);
    if (!all.empty()) apply(civ, *sys, all[size_t(moods.nextInt(int(all.size())))]);
  }
}
