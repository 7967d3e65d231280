// The create page and the title build a galaxy inside a frame, at every press of an arrow; lanes are rebuilt
// while a game runs, and every civilization asks for jumps each day.
#include <benchmark/benchmark.h>

#include <vector>

#include "world/galaxy/galaxy.h"

namespace {

void galaxyBuild(benchmark::State& state) {
  const int lanes = Galaxy::lanesArg(1, int(state.range(2)));
  int64_t seed = 0;
  for (auto _ : state) Galaxy("", ++seed, int(state.range(0)), int(state.range(1)), 33, lanes);
}
BENCHMARK(galaxyBuild)
    ->ArgNames({"shape", "stars", "hazard"})
    ->ArgsProduct({{0, 1, 2, 3, 4}, {330, 2000}, {0, 30}})
    ->Unit(benchmark::kMillisecond);

void galaxyLanes(benchmark::State& state) {
  Galaxy galaxy("", 1, 0, 2000, 33, Galaxy::lanesArg(1, 0));
  for (auto _ : state) galaxy.rebuildLanes();
}
BENCHMARK(galaxyLanes)->Unit(benchmark::kMillisecond);

void galaxyHops(benchmark::State& state) {
  const Galaxy galaxy("", 1, 0, 2000, 33, Galaxy::lanesArg(1, 0));
  const std::vector<int> sources{1};
  const std::vector<uint8_t> avoid(galaxy.systems.size());
  for (auto _ : state) benchmark::DoNotOptimize(galaxy.hops(sources, 9999, avoid));
}
BENCHMARK(galaxyHops)->Unit(benchmark::kMicrosecond);

}  // namespace
