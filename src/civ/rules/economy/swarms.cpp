// Dyson collectors, from a few rings of them to a sphere around a star, and the gate that needs one.
#include <algorithm>
#include <unordered_set>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/words.h"

static constexpr int ANCIENT_SWARM_SYSTEM = 8;  // a hand-made system where collectors earn twice as much

bool Civ::collects(const CraftRec& c) { return c.kind == DYSON_COLLECTOR && c.placed; }

double Civ::dysonLight(int sys) const {
  if (!inGalaxy(sys)) return 1;
  const Galaxy::StarSys& s = galaxy->systems[size_t(sys)];
  return STAR_LIGHT[size_t(s.kind)] * (s.special == ANCIENT_SWARM_SYSTEM ? 2 : 1);
}

int Civ::collectorsAt(int sys) const {
  // While steady is set, counts come from its table, and craft are not gone through again; a
  // system missing there has none.
  if (!steady) return countCraft(sys, collects);
  const auto at = steady->collectors.find(sys);
  return at == steady->collectors.end() ? 0 : at->second;
}

int Civ::swarmStage(int sys) const {
  return CivRules::swarmStage(collectorsAt(sys), has(Tech::SWARM_LOGISTICS), has(Tech::MATRIOSHKA_SHELLS));
}

double Civ::dimming(int sys) const {
  if (robotic()) return 0;
  const int stage = swarmStage(sys);
  return stage >= 4 ? 0.6 : stage == 3 ? 0.25 : 0;
}

// The systems at stage 3 or 4, each once, in the order of their first collector in craft.
std::vector<std::pair<int, int>> Civ::megaSwarms() const {
  std::vector<std::pair<int, int>> swarms;
  std::unordered_set<int> looked;
  for (const CraftPtr& c : craft) {
    // The order of the tests matters: were the system marked first, another craft there would hide
    // the collectors that come after it.
    if (!collects(*c) || !looked.insert(c->sys).second) continue;
    if (const int stage = swarmStage(c->sys); stage >= 3) swarms.emplace_back(c->sys, stage);
  }
  return swarms;
}

// Kept for the day: every system asks, every day.
const std::set<int>& Civ::beamedSystems() const {
  // The first call under a steady state finds beamsKnown false and goes on to the checks below;
  // later ones return at once, without gathering the swarms again. The reference is to the stored
  // set, which a later call may refill.
  if (steady && std::exchange(steady->beamsKnown, true)) return beams.systems;
  std::vector<std::pair<int, int>> swarms = megaSwarms();
  // Without steady, the day and the swarms decide whether the set still holds, so a sphere
  // finished in the middle of a day is noticed.
  if (beams.day == day && beams.swarms == swarms) return beams.systems;
  beams.day = day;
  beams.swarms = std::move(swarms);
  beams.systems.clear();

  std::vector<int> spheres;
  for (const auto& [sys, stage] : beams.swarms)
    if (stage >= 4) spheres.push_back(sys);
  if (spheres.empty()) return beams.systems;
  // Spheres go in before the galaxy is needed, and so count as beamed even without one.
  beams.systems.insert(spheres.begin(), spheres.end());
  if (!galaxy) return beams.systems;

  // Distances are from the nearest sphere, up to 3 hops, and a negative one is taken as out of
  // reach. Not every system in range is entered, just those with a stock, a colony or a craft.
  const std::vector<int> away = galaxy->hops(spheres, 3);
  const auto reach = [this, &away](int sys) {
    if (inGalaxy(sys) && away[size_t(sys)] >= 0) beams.systems.insert(sys);
  };
  for (const auto& [sys, stock] : matStock) reach(sys);
  for (const Colony& c : colonies) reach(c.sys);
  for (const CraftPtr& c : craft) reach(c->sys);
  return beams.systems;
}

bool Civ::hub(int sys) const { return swarmStage(sys) >= 2 || beamedSystems().contains(sys); }

// Stage 3 lifts once the star's light, stage 4 twice, anything below nothing.
double Civ::lift(int sys) const {
  const int stage = swarmStage(sys);
  return stage >= 3 ? dysonLight(sys) * (stage - 2) : 0;
}

void Civ::liftStars(double days) {
  for (const auto& [sys, stage] : megaSwarms()) {
    const double lifted = lift(sys);
    // A sphere at light 1 has a lift of 2: that is 4 helium-3 for each day, 1 exotics and, for
    // robots, 8 structurals. The helium goes to the system's own stock and is multiplied by days
    // here; what goes to prod is not.
    addMat(sys, HELIUM_3, 2 * lifted * days);
    prod[EXOTICS] += 0.5 * lifted;
    if (robotic()) prod[STRUCTURALS] += 4 * lifted;
  }
}

// ---- the gate

double Civ::gateNeed() const {
  return Doctrine::is(*this, Doctrine::DESTINY, Doctrine::ASCENSION) ? 1500 : 2500;
}

// An empty string means that nothing stands in the way. The count is added once there is a
// collector, and the shells are named as long as that tech is lacking.
std::string Civ::gateBlock(int sys) const {
  if (shielded(sys)) return {};
  std::string text = "The Ascension Gate draws on a whole star: build a Dyson sphere in this system first";
  if (const int n = collectorsAt(sys); n > 0)
    text += " (" + std::to_string(n) + " of " + std::to_string(STAGE_AT[4]) + " collectors" +
            (has(Tech::MATRIOSHKA_SHELLS) ? ")" : ", and Matrioshka Shells)");
  return text;
}

// ---- the card of a star

static std::string nextStage(const Civ& civ, int collectors, size_t stage) {
  // The caller must keep stage below 4, since the next entry of both tables is read.
  const int more = Civ::STAGE_AT[stage + 1] - collectors;
  const std::string name(Civ::STAGE_NAME[stage + 1]);
  const std::string need = stage == 2 && !civ.has(Tech::SWARM_LOGISTICS)     ? "Swarm Logistics"
                           : stage == 3 && !civ.has(Tech::MATRIOSHKA_SHELLS) ? "Matrioshka Shells"
                                                                             : "";
  if (more > 0)
    return " · " + std::to_string(more) + " more → " + name + (need.empty() ? "" : " (needs " + need + ")");
  // Here the collectors suffice and a tech may be all that holds the stage back. The cut assumes a
  // name that begins with "Dyson "; any other would lose its first six letters.
  return need.empty() ? need : " · a " + name.substr(std::string_view("Dyson ").size()) + " needs " + need;
}

std::vector<std::string> Civ::swarmCard(int sys) const {
  const auto stage = size_t(swarmStage(sys));
  const int collectors = collectorsAt(sys);
  const double light = dysonLight(sys), earns = mul(FX_DYSON_OUTPUT) * light;
  const double science = 6 * earns * sciMulNow() * SCIENCE_KEPT * (stage == 4 ? 2 : 1);

  std::vector<std::string> lines;
  lines.push_back("Light for collectors ×" + fmt1(light) + " · each earns +" + fmt1(30 * earns) +
                  " credits, +" + fmt1(science) + " science" +
                  (robotic() ? ", +" + fmt1(4 * earns) + " energy" : "") + " a day");
  lines.push_back((collectors ? count(collectors, "collector") + " · " + std::string(STAGE_NAME[stage])
                              : "No collectors here yet") +
                  (stage < 4 ? nextStage(*this, collectors, stage) : ""));
  // A sphere shows the text of stage 3 as what it gives now, while entry 4 appears under "Next" at
  // stage 3. The helium figure follows lift, and so does double for a sphere.
  if (stage >= 2)
    lines.push_back("Now: " + std::string(STAGE_GIVES[std::min<size_t>(stage, 3)]) +
                    (stage >= 3 ? " (+" + fmt1(2 * lift(sys)) + " helium-3 a day)" : ""));
  if (stage < 4)
    lines.push_back("Next, " + std::string(STAGE_NAME[stage + 1]) + ": " +
                    std::string(STAGE_GIVES[stage + 1]));
  if (stage >= 3)
    lines.push_back(robotic() ? "The star is dimmed · your units don't mind · neighbours notice"
                              : "The star is dimmed " + fixed(100 * dimming(sys), 0) +
                                    "% · open fields here grow less · neighbours notice");
  else if (stage == 2 && !robotic())
    lines.push_back("A frame will dim the star 25%, a sphere 60%: open fields here will grow less");
  return lines;
}
