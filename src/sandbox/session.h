// The shared game, as everybody below the network knows it: what they ask of it and what they tell it. The
// view always holds one; NoSession stands for a game of one player, answers for it and passes nothing on.
#pragma once

#include <array>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "gfx/color.h"
#include "store/context.h"

struct Body;

// Tells a player's things from those of the others.
inline Argb playerColor(int seat) {
  constexpr std::array<Argb, 4> COLORS{0xFF66C8FF, 0xFFFFB45A, 0xFF8CF08C, 0xFFFF7AD0};
  return COLORS[size_t(seat) % COLORS.size()];
}

// What a player of a versus game sees of another one's worlds.
struct PlayerTerritory {
  enum State { LIVE, MAPPED, OUTDATED };
  struct Owned {
    int system, weight;
  };
  std::string owner;
  Argb color = 0;
  int home = -1;
  std::vector<Owned> systems;
  State state = LIVE;
  int mappedDay = 0;
};

class Session {
 public:
  enum VsAction { ALLIANCE, WAR, CHARTS, COHABITATION, RECON, ALLIANCE_WAR };
  // How the local player stands to another one of a versus game.
  struct Standing {
    bool atWar = false, allied = false, charts = false, cohabitation = false;
    bool offersPeace = false, invites = false, offersCharts = false, offersCohabitation = false;
    bool reconUnderway = false;
    std::string reconStatus;
  };
  struct Player {
    enum Who { OTHER, SELF, SERVER };
    int seat;
    std::string name, civilization;  // the latter of versus games
    Who who = OTHER;
  };
  struct Place {
    int seat;
    int system;  // that the player looks at, or -1
  };

  virtual ~Session() = default;

  // ---- who does what
  virtual bool live() const = 0;         // hosting or joined, with a world loaded
  virtual bool ownsGalaxy() const = 0;   // rolls the galaxy's events and lets bodies travel between stars
  virtual bool decides() const = 0;      // runs this civilization's days: all but the guests of a co-op game
  virtual bool takesOrders() const = 0;  // of warships and later launches, from this player
  virtual bool vsMode() const = 0;       // each player has a civilization of their own
  virtual bool flies(int system) const = 0;  // steers the craft there, and says which are lost
  virtual std::set<int> homes() const = 0;   // of versus players: systems that no event of the galaxy strikes

  // ---- the local player has changed something that others should see soon
  virtual void craftChanged(std::string_view name, bool gone) = 0;
  virtual void stateChanged() = 0;                       // of the civilization
  virtual void podDropped(std::string_view pod) = 0;     // as Drops writes it
  virtual void systemEntered(int system) = 0;            // it is on show from now on
  virtual void systemStored(int system) = 0;             // its stored bodies are new
  virtual void markSysDirty() = 0;                       // the shown bodies have changed abruptly
  virtual void pocket(int index) = 0;                    // this hidden pocket of the galaxy was uncovered
  virtual void share(std::string_view text) = 0;         // a line for everybody's messages
  virtual void sendEvent(std::string_view payload) = 0;  // call shared(), which knows when not to

  // Bodies of the shown system have met, and what comes of it isn't for this copy to decide.
  virtual void struck(const Body& by, const Body& world) = 0;

  // An event rolled here, for the others to replay. What it sets off in turn isn't sent: see EventScope.
  void shared(std::string_view payload) {
    if (!shareDepth) sendEvent(payload);
  }

  // ---- time
  virtual void poll() = 0;                     // once a frame, even while the window is hidden
  virtual double frameScale() = 0;             // once a frame that isn't paused: stretches its step
  virtual void paused() = 0;                   // once a frame that is
  virtual bool mayChangeTime() const = 0;      // speed and pause are this player's to change
  virtual void timeChanged() = 0;              // and have been changed
  virtual bool slowed(bool aiming) const = 0;  // time is, for this player who aims, or for another one
  virtual void addLocalDays(double days) = 0;  // that this civilization has advanced
  virtual void smoothBodies() = 0;             // after the physics: towards where the host has them

  // ---- what is shown of the others
  virtual std::string status() const = 0;   // one line
  virtual std::string details() const = 0;  // mode, codes and relay
  virtual std::vector<Player> roster() const = 0;
  virtual const std::vector<PlayerTerritory>& territories() const = 0;
  virtual bool fog() const = 0;           // hides live territory
  virtual bool operatorView() const = 0;  // shows all of it

  // ---- talk; the host's seat is 0
  virtual int seat() const = 0;  // of the local player
  virtual std::string playerName(int seat) const = 0;
  virtual std::vector<Place> places() const = 0;                          // of all players
  virtual void say(std::string_view channel, std::string_view text) = 0;  // or a command that begins with /
  virtual void ping(int system) = 0;                                      // shows it to everybody

  // ---- the buttons of a versus game
  virtual Standing standing(int seat) const = 0;
  virtual std::string actionText(VsAction action, int seat) const = 0;
  virtual void act(VsAction action, int seat) = 0;

  // The civilization's name is others' business, too: false when this game is the player's own.
  virtual bool rename(std::string_view civilization) = 0;
  // The game is being saved: what else belongs to it goes along.
  virtual void save(SharedPreferences::Editor& edit, int slot) = 0;

  // Says goodbye and closes. Only SimView::endSession calls it, after it has let go of the session.
  virtual void leave() = 0;

 private:
  friend class EventScope;
  int shareDepth = 0;
};
using SessionPtr = std::shared_ptr<Session>;

// While one lives, an event is carried out: the others do all of it from its one payload.
class EventScope {
 public:
  explicit EventScope(SessionPtr within) : session(std::move(within)) { ++session->shareDepth; }
  ~EventScope() { --session->shareDepth; }
  EventScope(const EventScope&) = delete;
  EventScope& operator=(const EventScope&) = delete;

 private:
  const SessionPtr session;
};

class NoSession : public Session {
 public:
  bool live() const override { return false; }
  bool ownsGalaxy() const override { return true; }
  bool decides() const override { return true; }
  bool takesOrders() const override { return true; }
  bool vsMode() const override { return false; }
  bool flies(int system) const override { return system >= 0; }
  std::set<int> homes() const override { return {}; }

  void craftChanged(std::string_view, bool) override {}
  void stateChanged() override {}
  void podDropped(std::string_view) override {}
  void systemEntered(int) override {}
  void systemStored(int) override {}
  void markSysDirty() override {}
  void pocket(int) override {}
  void share(std::string_view) override {}
  void sendEvent(std::string_view) override {}
  void struck(const Body&, const Body&) override {}

  void poll() override {}
  double frameScale() override { return 1; }
  void paused() override {}
  bool mayChangeTime() const override { return true; }
  void timeChanged() override {}
  bool slowed(bool aiming) const override { return aiming; }
  void addLocalDays(double) override {}
  void smoothBodies() override {}

  std::string status() const override { return {}; }
  std::string details() const override { return {}; }
  std::vector<Player> roster() const override { return {}; }
  const std::vector<PlayerTerritory>& territories() const override {
    static const std::vector<PlayerTerritory> none;
    return none;
  }
  bool fog() const override { return false; }
  bool operatorView() const override { return false; }

  int seat() const override { return 0; }
  std::string playerName(int seat) const override { return "Player " + std::to_string(seat + 1); }
  std::vector<Place> places() const override { return {}; }
  void say(std::string_view, std::string_view) override {}
  void ping(int) override {}

  Standing standing(int) const override { return {}; }
  std::string actionText(VsAction, int) const override { return {}; }
  void act(VsAction, int) override {}

  bool rename(std::string_view) override { return false; }
  void save(SharedPreferences::Editor&, int) override {}
  void leave() override {}
};
