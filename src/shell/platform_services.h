// What a store or a console offers around a game: achievements, leaderboards, and a presence by which friends
// see who plays and join in. The default offers none of it and listens to nothing.
#pragma once

#include <string>
#include <string_view>

class PlatformServices {
 public:
  // The shared game, as friends see it. Relay and code are empty where there is no room on a relay.
  struct Presence {
    std::string relay, code;
    int players = 0;
    bool openJoin = false;  // without asking
    bool operator==(const Presence&) const = default;
  };

  static PlatformServices NONE;

  virtual ~PlatformServices() = default;

  // ---- screens of its own
  virtual bool hasAchievementsUi() const { return false; }
  virtual void showAchievementsUi() {}
  virtual void showLeaderboardsUi() {}

  // ---- what the player has reached
  virtual void unlockAchievement(std::string_view /*id*/) {}
  virtual void reportFinalGoal() {}
  virtual void reportPopulation(double /*people*/) {}
  virtual void reportColonySystems(int /*count*/) {}
  virtual void reportDiscoveries(int /*count*/) {}

  // ---- the shared game
  virtual void sessionStarted() {}
  virtual void sessionChanged(const Presence& /*to*/) {}
  virtual void sessionEnded() {}
};

inline PlatformServices PlatformServices::NONE;
