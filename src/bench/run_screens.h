// What the player sees of the benchmark: a banner over its scenes, and the results after them.
#pragma once

#include "sandbox/sim_view.h"
#include "ui/screen.h"

class Benchmark;

// Any touch and "back" cancel the run.
class BenchmarkBanner : public Screen {
 public:
  BenchmarkBanner(SimView& sim, Benchmark& benchmark) : Screen(sim), sim(sim), benchmark(benchmark) {}

  std::string_view name() const override { return "benchmark"; }
  bool over() const override;
  void layOut() override;
  bool back() override;
  bool touch(const MotionEvent& event) override { return event.action != MotionEvent::DOWN || back(); }
  bool wheel(float, float, float) override { return true; }

 private:
  SimView& sim;
  Benchmark& benchmark;
};

// Any touch closes it.
class BenchmarkResults : public Screen {
 public:
  BenchmarkResults(SimView& sim, const Benchmark& benchmark) : Screen(sim), sim(sim), benchmark(benchmark) {}

  std::string_view name() const override { return "benchmark results"; }
  bool stopsGame() const override { return true; }
  void layOut() override;
  bool touch(const MotionEvent& event) override { return event.action != MotionEvent::DOWN || back(); }

 private:
  SimView& sim;
  const Benchmark& benchmark;
};
