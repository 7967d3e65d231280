// The game session on top of a connection: friends in one universe, with one civilization. This is what both
// sides have in common; CoopHost owns the civilization and the galaxy, a CoopGuest plays on a copy of them.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "civ/view/civ_view.h"
#include "net/game/chat_relay.h"
#include "net/game/pace_clock.h"
#include "net/game/system_bodies.h"
#include "net/game/versus/standings.h"
#include "net/link/session.h"
#include "sandbox/session.h"

struct VsRequest;

class Coop : public Session {
 public:
  Coop(CivView& view, std::shared_ptr<Net::Session> net);

  const std::shared_ptr<Net::Session> net;

  bool vsMode() const override { return net->mode == "vs"; }
  void poll() override;
  double frameScale() override;
  void paused() override { pace.frameSkipped(); }
  void markSysDirty() override { abrupt = true; }

  std::string status() const override;
  std::string details() const override;
  std::vector<Player> roster() const override;
  const std::vector<PlayerTerritory>& territories() const override { return territory; }

  int seat() const override { return net->mySeat; }
  std::string playerName(int seat) const override { return net->playerName(seat); }
  void say(std::string_view channel, std::string_view text) override { talk.say(channel, text); }
  void ping(int system) override { talk.ping(system); }
  virtual bool sameSide(int /*seat*/, int /*other*/) const { return true; }  // in a versus game, to its host

  // ---- players deal with each other in versus games only
  Standing standing(int seat) const override { return standings.of(seat); }
  std::string actionText(VsAction action, int seat) const override;
  void act(VsAction action, int seat) override;

 protected:
  virtual void ask(const VsRequest& request, int seat) = 0;  // the host decides about it
  // What a versus host tells each player, its own included; false when it is about something else.
  bool heardOfPlayers(std::string_view kind, const std::string& body);
  void territories(const std::string& body);
  void told(const std::string& body);               // a line for the player, and for the hub
  std::string worded(std::string_view text) const;  // as the people who play here speak

  virtual bool listens() const { return true; }  // the next message can be handled
  virtual void skipStale(std::deque<Net::Msg>&) const {}
  virtual void hear(const Net::Msg& msg) = 0;
  virtual void frame(int64_t now) = 0;  // after the messages

  // ---- time as all players have it
  struct Time {
    int speed = 0;
    bool paused = false, aiming = false;  // the latter by anybody
    bool operator==(const Time&) const = default;
  };
  Time time() const { return {sim.speedIndex, sim.paused, slowed(sim.isAiming())}; }
  bool setTime(int speed, bool paused);  // false when it was so already
  void tellTime(std::string_view player, const Time& before);

  std::string codePlace() const;
  SystemBodies shownBodies(bool snap) const;
  bool bodiesDue(int64_t now);  // to be sent; asking begins the next wait
  bool inGalaxy(int system) const { return view.sysAt(system) != nullptr; }

  CivView& view;
  SimView& sim;
  PaceClock pace;
  bool abrupt = false;     // the shown bodies have changed so that others must see it soon
  std::string sentBodies;  // as last sent
  std::vector<PlayerTerritory> territory;
  int charges = 0;  // that a versus host has booked, and that are in this civilization
  ChatRelay talk;

 private:
  void civilizationNames(const std::string& body);
  void discovered(const std::string& body);
  void charged(const std::string& body);

  int64_t bodiesAt = 0;
  VsStandings standings;
  std::map<int, std::string> civNames;  // by seat
  std::deque<Net::Msg> waiting;
};
