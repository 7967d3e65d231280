// The options, and the credits behind them.
#pragma once

#include <string>

#include "sandbox/menus/menu.h"
#include "ui/command_ids.h"
#include "ui/second_tap.h"

namespace Cmd {
enum : int { ORBITAL_MOTION = 12103, BENCHMARK = 12191 };
}

// The benchmark, as the options know it.
class BenchmarkLayer {
 public:
  virtual ~BenchmarkLayer() = default;
  virtual std::string note() const = 0;  // what a run takes, and where its results go
  virtual void start() = 0;              // from the title
  virtual bool inSight() const = 0;      // a run or its results, with figures of their own
};

class OptionsPage : public Menu {
 public:
  explicit OptionsPage(SimView& sim) : Menu(sim) {}

  static inline BenchmarkLayer* benchmark = nullptr;  // registers itself; without one there is no row

  std::string_view name() const override { return "options"; }
  void layOut() override;
  bool command(int id) override;
  void slide(int id, float share) override;  // a volume
  void slid(int id) override;

 private:
  bool mayMeasure() const;
  bool legacyOrbits() const;
  void changeOrbits();

  SecondTap deletingAll;
};

class CreditsPage : public Menu {
 public:
  explicit CreditsPage(SimView& sim) : Menu(sim) {}

  std::string_view name() const override { return "credits"; }
  void layOut() override;
};
