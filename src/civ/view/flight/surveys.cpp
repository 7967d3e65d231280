/*
 * Satellites make single worlds known at once and whole systems over time. On each tick a
 * satellite that is placed and not dormant has its own world recorded and adds the elapsed days to
 * its system's count. When that count reaches SYSTEM_DAYS, completeSystem records every world
 * there and tells the player the best finds. All of it is kept in Civ: what is known in doneKeys,
 * unfinished counts in studies.
 */
#include "civ/view/flight/surveys.h"

#include <algorithm>
#include <array>

#include "civ/view/civ_view.h"
#include "civ/view/flight/craft_texts.h"
#include "world/catalogue/tags.h"

namespace {

std::string one(double value) { return Civ::fixed(value, 1); }

}  // namespace

std::string Surveys::systemKey(int sys) { return "sys:" + std::to_string(sys); }
bool Surveys::systemSurveyed(int sys) const { return view.civ().doneKeys.contains(systemKey(sys)); }

// A finished system has lost its entry in studies, so doneKeys is asked first; otherwise progress
// would drop to 0 on completion.
double Surveys::systemProgress(int sys) const {
  if (systemSurveyed(sys)) return SYSTEM_DAYS;
  const auto& studies = view.civ().studies;
  const auto at = studies.find(systemKey(sys));
  return at == studies.end() ? 0 : at->second;
}

void Surveys::surveyWorld(int sys, const std::string& world, int type, bool rings, bool announce) {
  Civ& civ = view.civ();
  // The key goes in before announce is looked at, so a quiet survey counts too, and a world
  // recorded quietly isn't announced later. The repeated calls from tick end here.
  if (!civ.doneKeys.insert(Civ::key(sys, world)).second || !announce) return;
  const Worlds::Deposits d = civ.worlds->deposits(sys, world, type);
  std::string text = "Survey of " + world + ": fertility " + one(d.fertility) + " · structurals " +
                     one(d.seams[0]) + " · volatiles " + one(d.seams[1]) + " · exotics " + one(d.seams[2]);
  if (const int studies = Civ::studiesUseful(type, rings)) {
    std::string work;
    for (int op : Civ::opsFor(type, rings))
      work += (work.empty() ? "" : " and ") + std::string(Civ::OP_NAMES[size_t(op)]);
    text += " · to work it (" + work + "), study it with " + PanelTexts::studyNeeds(civ, sys, world, studies);
  }
  civ.tell(std::move(text));
}

// A planet's moons come with it, quietly.
void Surveys::surveyLocal(int sys, std::string_view world) {
  const Galaxy::StarSys* system = view.sysAt(sys);
  if (!system) return;
  for (const Galaxy::Planet& p : system->planets) {
    if (p.name == world) surveyWorld(sys, p.name, p.type, p.rings, true);
    // Naming a moon surveys that moon alone, without its planet.
    for (const Galaxy::Moon& m : p.moons)
      if (p.name == world || m.name == world) surveyWorld(sys, m.name, m.type, false, m.name == world);
  }
}

void Surveys::tick(double days) {
  Civ& civ = view.civ();
  if (days <= 0) return;
  for (const Civ::CraftPtr& c : civ.craft) {
    if (c->kind != Civ::SURVEY_SATELLITE || !c->placed || c->world.empty() || c->dormantDays > 0) continue;
    const Galaxy::StarSys* sys = view.sysAt(c->sys);
    if (!sys) continue;
    surveyLocal(c->sys, c->world);
    if (systemSurveyed(c->sys)) continue;
    // The count belongs to the system, not to the satellite: two satellites in one system finish
    // the 10 days in 5.
    double& done = civ.studies[systemKey(c->sys)];
    done += days;
    if (done < SYSTEM_DAYS) continue;
    // This leaves the reference done dangling, so it must not be used from here on.
    civ.studies.erase(systemKey(c->sys));
    completeSystem(*sys);
  }
}

void Surveys::completeSystem(const Galaxy::StarSys& sys) {
  Civ& civ = view.civ();
  struct Best {
    std::string_view what;
    double value = 0;
    std::string_view world;
  };
  std::array<Best, 4> best{
      {{"farmland", 0, {}}, {"structurals", 0, {}}, {"volatiles", 0, {}}, {"exotics", 0, {}}}};
  std::string special;
  int worlds = 0;
  const auto look = [&](const auto& world) {
    civ.doneKeys.insert(Civ::key(sys.index, world.name));
    const Worlds::Deposits d = civ.worlds->deposits(sys.index, world.name, world.type);
    const std::array<double, 4> found{Civ::habitable(world.type) ? d.fertility : 0, d.seams[0], d.seams[1],
                                      d.seams[2]};
    // Only a greater value replaces the best, so the first world wins a tie.
    for (size_t i = 0; i < best.size(); ++i)
      if (found[i] > best[i].value) best[i].value = found[i], best[i].world = world.name;
    if (const std::string_view tag = Tag::name(world.tag); !tag.empty())
      special += " · ★ " + world.name + ": " + std::string(tag);
    ++worlds;
  };
  civ.doneKeys.insert(systemKey(sys.index));
  for (const Galaxy::Planet& p : sys.planets) {
    look(p);
    for (const Galaxy::Moon& m : p.moons) look(m);
  }
  std::string text = "System survey of " + sys.name + " complete (" + std::to_string(worlds) + " worlds)";
  // Finds up to 0.05 are left out; 0.04 would read as 0.0.
  for (const Best& b : best)
    if (b.value > 0.05)
      text += " · best " + std::string(b.what) + ": " + std::string(b.world) + " (" + one(b.value) + ")";
  civ.tell(text + special);
}
