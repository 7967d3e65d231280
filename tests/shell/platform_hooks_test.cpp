/*
 * Runs the hooks that watch a simulation against platform services that write down what they are
 * told. Each check gathers the reports into one string, which is then taken out and emptied, so an
 * expectation covers just what is new since the check before, in the order it was told. The steps
 * build on one another: first goals, people and discoveries, then a session that starts, grows and
 * ends.
 */
#include "shell/platform_hooks.h"

#include <fmt/format.h>

#include "net/game/coop_fixture.h"
#include "world/catalogue/guide.h"

namespace {

struct Diary : PlatformServices {
  std::string text;
  void add(const std::string& line) { text += line + ";"; }

  void unlockAchievement(std::string_view id) override { add(std::string(id)); }
  void reportFinalGoal() override { add("final"); }
  void reportPopulation(double people) override { add(fmt::format("people {:.1f}", people)); }
  void reportColonySystems(int count) override { add(fmt::format("systems {}", count)); }
  void reportDiscoveries(int) override { add("discoveries"); }
  void sessionStarted() override { add("started"); }
  void sessionChanged(const Presence& to) override { add(fmt::format("players {}", to.players)); }
  void sessionEnded() override { add("ended"); }
};

TEST_F(CoopTest, PlatformServicesHearWhatIsNew) {
  Diary diary;
  SimView& sim = run->view;
  PlatformHooks hooks(sim, diary);
  const auto heard = [&] {
    hooks.check();
    return std::exchange(diary.text, {});
  };
  Civ& civ = *sim.game.civ;
  civ.goalFlags = {true};
  for (auto& colony : civ.colonies) colony.pop = 0;
  civ.colonies.front().pop = 10;
  sim.paused = true;
  EXPECT_EQ(heard(), "goal_0;people 10.0;");
  civ.goalFlags[9] = true;
  // 10.4 is too close to the reported 10.0 to be told again, while 10.6 below is told.
  civ.colonies.front().pop = 10.4;
  EXPECT_EQ(heard(), "goal_9;final;");
  civ.colonies.front().pop = 10.6;
  sim.game.guide->entries.push_back({"p:1", "", ""});
  EXPECT_EQ(heard(), "people 10.6;discoveries;");

  Net::cur = hostNet;
  EXPECT_EQ(heard(), "started;players 1;");
  // No check runs while there is no current session, so the next one hears of a second player and
  // not of an end.
  Net::cur = nullptr;
  join();
  Net::cur = hostNet;
  EXPECT_EQ(heard(), "players 2;");
  hostNet->close();
  EXPECT_EQ(heard(), "ended;");
  EXPECT_EQ(heard(), "");
  // The pointer is global and would outlast this test.
  Net::cur = nullptr;
}

}  // namespace
