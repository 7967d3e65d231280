// Builds a galaxy on a thread of its own and shows a card meanwhile. A world of the player's own is handed
// over once it stands; the world of a host waits for whoever joined it.
#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "sandbox/menus/menu.h"
#include "world/galaxy/galaxy.h"

class WorldLoad : public Menu {
 public:
  using World = std::shared_ptr<Galaxy>;
  using Builder = std::function<World()>;     // runs on the thread and must not touch the game
  using Opener = std::function<void(World)>;  // on the game thread

  WorldLoad(SimView& sim, std::string title, std::string worldName, bool joining, Opener opener = {});

  void build(Builder builder);
  std::string_view name() const override { return "loading"; }
  void frame() override;  // hands the world over, or tells that it failed
  void layOut() override;
  bool back() override { return true; }  // it can't be called back

  World result() const;  // null until it stands
  void wait() const;     // until the thread is done
  bool failed() const { return shared->state == FAILED; }
  bool longEnough() const;  // so that the card doesn't just flash
  const std::string worldName;

 private:
  enum State { WAITING, BUILDING, DONE, FAILED };
  // Outlives the load when it is dropped while the thread still builds.
  struct Shared {
    std::atomic<State> state = WAITING;
    std::atomic<float> progress = 0;
    World world;
  };

  float target() const;
  std::string_view stage() const;

  const std::string title;
  const bool joining;
  const Opener opener;
  const int64_t startMs;
  int64_t lastTickMs;
  float shown = 0;
  std::shared_ptr<Shared> shared = std::make_shared<Shared>();
  std::jthread thread;  // asked to stop, and joined, with the load
};
