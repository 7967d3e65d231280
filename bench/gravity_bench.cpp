// What a frame of the simulation costs; "each" is the time for one pair of bodies, or of body and particle.
#include <benchmark/benchmark.h>

#include <memory>
#include <string>

#include "../tests/sandbox/plain_gravity.h"
#include "sandbox/scene/classic_scenes.h"
#include "sandbox/scene/scene.h"

namespace {

constexpr double PRECISE = 2.2 * 700000;  // pairs a frame
constexpr double FULL_SPEED = 16 * 0.16;

// Shared by all the scenes below, so it has to outlive them.
NoHooks quiet;

// Worlds all around a star, far enough apart to stay.
void fill(Scene& scene, int count) {
  scene.bodies.push_back(std::make_shared<Body>("Star", 0, true, 0, 0, 0, 0, 20000));
  // A pointer of its own, not a reference into bodies, which may move its elements as it grows.
  const BodyPtr star = scene.bodies.front();
  // The star is one of the count, so the worlds start at i = 1, on an orbit of 88, each 8 farther
  // out than the last.
  for (int i = 1; i < count; ++i) scene.orbiter(star, "World", 0xFF808080, false, 80 + 8 * i, 0.2, scene.rng);
  scene.zeroMomentum();
}

void countPairs(benchmark::State& state, double pairs) {
  // The library multiplies pairs by the iterations, divides by the time and inverts that: 190
  // pairs in 1.9 µs show as 10 ns.
  state.counters["each"] =
      benchmark::Counter(pairs, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void GravityPlain(benchmark::State& state) {
  Scene scene(quiet);
  fill(scene, int(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(plainGravity(scene.bodies));
  // Each pair once: 20 bodies make 20 × 19 / 2 = 190.
  countPairs(state, double(state.range(0) * (state.range(0) - 1)) / 2);
}
BENCHMARK(GravityPlain)->Arg(20)->Arg(Scene::MAX_BODIES);

void GravityPacked(benchmark::State& state) {
  Scene scene(quiet);
  fill(scene, int(state.range(0)));
  for (auto _ : state) scene.computeAccelerations();
  countPairs(state, double(state.range(0) * (state.range(0) - 1)) / 2);
}
BENCHMARK(GravityPacked)->Arg(20)->Arg(Scene::MAX_BODIES);

void GravityFullFrame(benchmark::State& state) {
  Scene scene(quiet);
  fill(scene, Scene::MAX_BODIES);
  // The scene runs on, so each iteration starts from where the last one left the bodies.
  for (auto _ : state) scene.advance(FULL_SPEED, PRECISE);
}
BENCHMARK(GravityFullFrame)->Unit(benchmark::kMillisecond);

void GravityClassicFrame(benchmark::State& state) {
  Scene scene(quiet);
  // The call also fills the scene, so it must come before the loop.
  state.SetLabel(std::string(buildClassicScene(scene, int(state.range(0))).title));
  for (auto _ : state) scene.advance(FULL_SPEED, PRECISE);
}
BENCHMARK(GravityClassicFrame)->Arg(0)->Arg(2)->Unit(benchmark::kMillisecond);

// A field of debris: every body attracts every particle.
void GravityParticles(benchmark::State& state) {
  Scene scene(quiet);
  for (int i = 0; i < Scene::MAX_BODIES; ++i) {
    scene.bodies.push_back(std::make_shared<Body>("Rock", 0, false, 20 * i, 0, 0, 0, 1));
  }
  for (int i = 0; i < Particles::MAX; ++i) scene.addParticle(0, 2 * i, 500, 0, 0, 1e9f);
  // Times the particles alone; the scene itself isn't advanced.
  for (auto _ : state) scene.updateParticles(0.16);
  // Starting with a double keeps the whole product out of int arithmetic.
  countPairs(state, 4.0 * Scene::MAX_BODIES * Particles::MAX);
}
BENCHMARK(GravityParticles)->Unit(benchmark::kMillisecond);

}  // namespace
