/*
 * Reveals what worlds hold, one at a time or a whole system at once. Satellites drive it through
 * tick(): each surveys its own world straight away and adds days to the survey of its system,
 * until completeSystem() reports the best finds. Progress lies in civ.studies under the system's
 * key. What is finished lies in civ.doneKeys, for worlds and systems alike, and keeps a survey
 * from being told twice.
 */
#include "civ/rules/exploration/surveys.h"

#include <array>

#include "civ/rules/civ.h"
#include "civ/rules/words.h"
#include "world/catalogue/tags.h"

namespace {

std::string one(double value) { return Civ::fixed(value, 1); }

std::string life(const Civ& civ, const Worlds::Deposits& d) {
  return civ.robotic() ? "energy " + one(civ.energyRich(d)) : "fertility " + one(d.fertility);
}

}  // namespace

std::string Surveys::systemKey(int sys) { return "sys:" + std::to_string(sys); }
bool Surveys::systemSurveyed(const Civ& civ, int sys) { return civ.doneKeys.contains(systemKey(sys)); }

// The running count is erased on completion, so a finished system must be asked for first, or it
// would read as zero.
double Surveys::systemProgress(const Civ& civ, int sys) {
  if (systemSurveyed(civ, sys)) return SYSTEM_DAYS;
  const auto at = civ.studies.find(systemKey(sys));
  return at == civ.studies.end() ? 0 : at->second;
}

static void surveyWorld(Civ& civ, int sys, const std::string& world, int type, bool rings, bool announce) {
  // The insertion doubles as the test for a first survey. It comes before the test of announce, so
  // a world surveyed quietly is marked as well and stays silent later.
  if (!civ.doneKeys.insert(Civ::key(sys, world)).second || !announce) return;
  const Worlds::Deposits d = civ.worlds->deposits(sys, world, type);
  std::string text = "Survey of " + world + ": " + life(civ, d) + " · structurals " + one(d.seams[0]) +
                     " · volatiles " + one(d.seams[1]) + " · exotics " + one(d.seams[2]);
  // A set of bits, one for each study; zero means that none is of use and the sentence is left
  // out.
  if (const int studies = Civ::studiesUseful(type, rings)) {
    std::string work;
    for (int op : Civ::opsFor(type, rings))
      work += (work.empty() ? "" : " and ") + std::string(Civ::OP_NAMES[size_t(op)]);
    text += " · to work it (" + work + "), study it with " + Surveys::studyNeeds(civ, sys, world, studies);
  }
  civ.tell(std::move(text));
}

// A planet's moons come with it, quietly.
void Surveys::surveyLocal(Civ& civ, int sys, std::string_view world) {
  if (!civ.inGalaxy(sys)) return;
  for (const Galaxy::Planet& p : civ.galaxy->systems[size_t(sys)].planets) {
    if (p.name == world) surveyWorld(civ, sys, p.name, p.type, p.rings, true);
    // Asked for a planet, this takes each of its moons without a message. Asked for a moon, it
    // takes that one aloud and leaves its planet and sisters alone.
    for (const Galaxy::Moon& m : p.moons)
      if (p.name == world || m.name == world) surveyWorld(civ, sys, m.name, m.type, false, m.name == world);
  }
}

static void completeSystem(Civ& civ, const Galaxy::StarSys& sys) {
  struct Best {
    std::string_view what;
    double value = 0;
    // A view of a name held by the galaxy, valid only while that stays as it is.
    std::string_view world;
  };
  // The order must match that of the values found in each world below, as both are read by the
  // same index.
  std::array<Best, 4> best{{{civ.robotic() ? "energy" : "farmland", 0, {}},
                            {"structurals", 0, {}},
                            {"volatiles", 0, {}},
                            {"exotics", 0, {}}}};
  std::string special;
  int worlds = 0;
  const auto look = [&](const auto& world) {
    // Marks the world without a message of its own, since the report speaks for the system.
    civ.doneKeys.insert(Civ::key(sys.index, world.name));
    const Worlds::Deposits d = civ.worlds->deposits(sys.index, world.name, world.type);
    const bool machines = civ.robotic(),
               lives = machines ? Civ::solid(world.type) : Civ::habitable(world.type);
    const double fertile = !lives ? 0 : machines ? civ.energyRich(d) : d.fertility;
    const std::array<double, 4> found{fertile, d.seams[0], d.seams[1], d.seams[2]};
    for (size_t i = 0; i < best.size(); ++i)
      if (found[i] > best[i].value) best[i].value = found[i], best[i].world = world.name;
    if (const std::string_view tag = Tag::name(world.tag); !tag.empty())
      special += " · ★ " + world.name + ": " + std::string(tag);
    ++worlds;
  };
  civ.doneKeys.insert(Surveys::systemKey(sys.index));
  for (const Galaxy::Planet& p : sys.planets) {
    look(p);
    for (const Galaxy::Moon& m : p.moons) look(m);
  }
  std::string text = "System survey of " + sys.name + " complete (" + count(worlds, "world") + ")";
  for (const Best& b : best)
    if (b.value > 0.05)
      text += " · best " + std::string(b.what) + ": " + std::string(b.world) + " (" + one(b.value) + ")";
  civ.tell(Message::DONE, text + special);
}

void Surveys::tick(Civ& civ, double days) {
  if (days <= 0) return;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->kind != Civ::SURVEY_SATELLITE || !c->placed || c->world.empty() || c->dormantDays > 0) continue;
    if (!civ.inGalaxy(c->sys)) continue;
    // Runs on each tick, but the mark in doneKeys makes it do nothing after the first.
    surveyLocal(civ, c->sys, c->world);
    if (systemSurveyed(civ, c->sys)) continue;
    // The count belongs to the system, not to the craft: two satellites there add two days for
    // each that passes.
    double& done = civ.studies[systemKey(c->sys)];
    done += days;
    if (done < SYSTEM_DAYS) continue;
    // This ends the life of the reference above, so it must not be read from here on. Another
    // satellite of the system is then stopped by the key that completeSystem() sets.
    civ.studies.erase(systemKey(c->sys));
    completeSystem(civ, civ.galaxy->systems[size_t(c->sys)]);
  }
}

std::string Surveys::studyNeeds(const Civ& civ, int sys, std::string_view world, int studies) {
  std::string text;
  for (int s = 0; s < int(Civ::STUDY_KIND.size()); ++s) {
    // Bit s stands for study s: a value of 5 lists the first and the third.
    if (!(studies >> s & 1)) continue;
    const auto kind = size_t(Civ::STUDY_KIND[size_t(s)]);
    if (!text.empty()) text += ", ";
    text += Civ::KIND_NAMES[kind];
    const int tech = Civ::KIND_TECH[kind];
    // The first case that fits decides: done, then barred by research, then begun. A study that is
    // open but not begun shows its bare name.
    if (civ.studied(sys, world, s)) {
      text += " ✓";
    } else if (tech >= 0 && !civ.has(tech)) {
      text += " (research " + std::string(Civ::TECHS[size_t(tech)].name) + ")";
    } else if (const double days = civ.studyProgress(sys, world, s); days > 0) {
      text += " " + Civ::fixed(days, 0) + "/" + Civ::fixed(Civ::STUDY_DAYS[size_t(s)], 0) + " days";
    }
  }
  return text;
}
