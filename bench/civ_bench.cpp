// The rules run in every frame once time is quick, so a large empire may cost them little.
#include <benchmark/benchmark.h>

#include <memory>
#include <string>

#include "civ/rules/civ.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/supply/supply.h"
#include "world/galaxy/home_system.h"
#include "world/random.h"

namespace {

struct Empire {
  int colonies, craft, bases, swarms;
};

// Colonies fill the galaxy from home outwards, world by world, with a line of freight to each system.
std::shared_ptr<Civ> empire(const Empire& size) {
  // A fixed seed here and for random gives every run the same galaxy and the same home.
  const auto galaxy = std::make_shared<Galaxy>("Empire", 7, 0, 1000, 33, Galaxy::lanesArg(1, 0));
  Random random(7);
  Galaxy::StarSys& home = *galaxy->randomHabitable(random);
  const Galaxy::Planet* world = ensureHome(home, {}, TERRESTRIAL);
  const auto civ = Civ::found(galaxy, home.index, home.name, world->name, world->type, TERRESTRIAL);
  civ->tutorialStep = -1;
  civ->researched.fill(true);
  civ->res.fill(1e6);

  int craft = 0;
  // Gives each craft a number from craft, which counts all kinds, so later loops see how many are
  // already placed.
  const auto place = [&](int kind, int sys, const std::string& world) {
    auto c = std::make_shared<CraftRec>();
    c->sys = sys;
    c->kind = kind;
    c->name = "Craft " + std::to_string(++craft);
    c->world = world;
    c->placed = true;
    c->crew = 60;
    civ->craft.push_back(std::move(c));
  };
  for (const Galaxy::StarSys& sys : galaxy->systems) {
    // Tested once per system, so the last system's worlds may carry the count past size.colonies.
    if (int(civ->colonies.size()) >= size.colonies) break;
    for (const Galaxy::Planet& p : sys.planets) {
      // The home world may already be a colony from the founding; skipping it keeps one colony per
      // world.
      if (!Civ::solid(p.type) || civ->colony(sys.index, p.name)) continue;
      Colony& c = civ->colonies.emplace_back();
      c.sys = sys.index;
      c.sysName = sys.name;
      c.world = p.name;
      c.type = p.type;
      c.mass = p.mass;
      c.pop = 300;
      c.active = c.spaceport = true;
      c.mineLevel = c.farmLevel = 2;
      if (craft < size.craft) place(Civ::ORBITAL_STATION, c.sys, c.world);
    }
    // Compares addresses, so the loop must take systems by reference; a copy would give home a
    // line to itself.
    if (&sys != &home)
      civ->freight.push_back({home.index, sys.index, civ->plainJumps(home.index, sys.index)});
    // Every third system holds 20 of each material against a keep of 100, the others hold 400.
    civ->matStock[sys.index].fill(sys.index % 3 ? 400 : 20);
    if (sys.index % 3 == 0)
      for (int m = 0; m < Civ::HELIUM_3; ++m) Supply::setKeep(*civ, sys.index, m, 100);
  }
  // The index must stay inside systems: with 160 bases the last one stands at system 477.
  for (int i = 0; i < size.bases; ++i) place(Civ::STAR_BASE, i * 3, galaxy->systems[size_t(i) * 3].name);
  // Fills up to size.craft after stations and bases: 310 stations and 160 bases of 500 leave 30
  // satellites. The collectors below come on top.
  while (craft < size.craft)
    place(Civ::SURVEY_SATELLITE, craft % 40, civ->colonies[size_t(craft % 40)].world);
  // With no swarms the loop never runs, so the remainder by zero isn't reached.
  for (int i = 0; i < size.swarms * 40; ++i) place(Civ::DYSON_COLLECTOR, i % size.swarms, home.name);
  return civ;
}

void civTick(benchmark::State& state) {
  const auto civ = empire({int(state.range(0)), int(state.range(1)), 160, 40});
  for (auto _ : state) {
    civ->tick(0.02);
    // One empire lives through all iterations; without this its messages would pile up.
    civ->messages.clear();
  }
}
BENCHMARK(civTick)
    ->ArgNames({"colonies", "craft"})
    ->Args({300, 500})
    ->Args({600, 1000})
    ->Unit(benchmark::kMillisecond);

void civFleetDay(benchmark::State& state) {
  const auto civ = empire({300, 500, 160, 40});
  for (auto _ : state) {
    civ->day += 1;
    Logistics::day(*civ, 1);
    civ->messages.clear();
  }
}
// The empire changes from day to day, so a fixed count makes every run average the same 60 days.
BENCHMARK(civFleetDay)->Unit(benchmark::kMillisecond)->Iterations(60);

}  // namespace
