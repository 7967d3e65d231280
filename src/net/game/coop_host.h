// The host's side: its civilization and galaxy are the ones that count. It lets players in, merges what they
// do, and tells everybody how things stand, at once after a change and every second.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "net/game/coop.h"
#include "net/game/host_merge.h"
#include "net/game/snapshot.h"
#include "net/game/system_limits.h"

// Declared and not included, which is enough for the pointer below as long as the destructor is
// defined elsewhere.
class VsGame;

// Most questions of whether this player may do something get a plain yes here, since the host's
// state is the one that counts. Changes of craft and state wait for the next snapshot through
// soon(), while pods, pockets and events are broadcast at once.
class CoopHost : public Coop {
 public:
  CoopHost(CivView& view, std::shared_ptr<Net::Session> net);
  // Must be defined where VsGame is a complete type, because destroying vs deletes one.
  ~CoopHost() override;

  // Needs both an open session and an active civilization.
  bool live() const override { return !net->closed && sim.civActive(); }
  bool ownsGalaxy() const override { return true; }
  bool decides() const override { return true; }
  bool takesOrders() const override { return true; }
  // The host may steer craft in every real system; a negative number means that there is none.
  bool flies(int system) const override { return system >= 0; }
  std::set<int> homes() const override;

  void craftChanged(std::string_view, bool) override { soon(); }
  void stateChanged() override { soon(); }
  void podDropped(std::string_view pod) override { sendEvent(pod); }
  void systemEntered(int system) override;
  void systemStored(int system) override;
  void pocket(int index) override { net->broadcast("POCKET", std::to_string(index)); }
  // The host's own hits need no message. Those that guests report come in through the other
  // struck(), which takes a message.
  void struck(const Body&, const Body&) override {}
  void share(std::string_view text) override;
  void sendEvent(std::string_view payload) override { net->broadcast("SEV", payload); }

  bool mayChangeTime() const override { return true; }
  // Seat 0 names the host's own player as the one who changed it.
  void timeChanged() override { announceTime(0); }
  bool slowed(bool aiming) const override;
  // The host's clock leads, so unlike a guest it has no pace to correct and no bodies to smooth.
  void addLocalDays(double) override {}
  void smoothBodies() override {}
  std::vector<Place> places() const override;
  bool sameSide(int seat, int other) const override;
  bool fog() const override { return net->fog; }
  bool operatorView() const override { return false; }
  bool rename(std::string_view civilization) override;
  void save(SharedPreferences::Editor& edit, int slot) override;
  void leave() override;

 private:
  using Peer = Net::Peer;

  void hear(const Net::Msg& msg) override;
  void frame(int64_t now) override;

  // ---- what its guests say
  bool floods(const Net::Msg& msg);
  void hello(const Net::Msg& msg);
  void gone(const Net::Msg& msg);
  void relayNews(const Net::Msg& msg);
  void otherVersion(const Net::Msg& msg);
  void unfindable(const Net::Msg& msg);
  void eventLine(const Net::Msg& msg);
  void pod(const Net::Msg& msg);
  void timeWanted(const Net::Msg& msg);
  void aims(const Net::Msg& msg);
  void systemBodies(const Net::Msg& msg);
  void struck(const Net::Msg& msg);
  void lookedAt(const Net::Msg& msg);
  void letArrive(int system);
  void changes(const Net::Msg& msg);
  void letter(const Net::Msg& msg);

  // ---- versus games
  void askBeginning(Peer& peer);
  void beginning(const Net::Msg& msg);
  void ownState(const Net::Msg& msg);
  void nearbyAllowed(const Net::Msg& msg);
  void renamed(const Net::Msg& msg);
  void requested(const VsRequest& request, const Net::Msg& msg);
  void ask(const VsRequest& request, int seat) override;
  void versusFrame(int64_t now);
  void dropLate(int64_t now);

  // ---- players
  void admit(const Net::PeerPtr& guest);
  std::string welcome(const Peer& peer) const;

  // ---- the state of things
  void soon();
  void sendSnapshots(int64_t now);
  std::string snapshot();
  void sendSnapshot(Peer& peer, const std::string& text);
  PlayersViews views() const;
  void sendGalaxy();
  // Without a seat each guest is told its own.
  void announceTime(std::optional<int> seat);  // of who changed it
  void tellWhoAims(int64_t now);

  // ---- systems
  SystemBodies restingBodies(int system) const;  // of one that the host doesn't look at
  void storeBodies(const SystemBodies& bodies);
  void sendGalaxyTo(Peer& peer, int homeSys);
  void sendSavedSystems(Peer& peer);
  void sendShownBodies();
  bool watched(int system) const;
  void sendToWatchers(const SystemBodies& bodies, const Peer* except = nullptr);
  bool drives(const Peer& peer, int system) const;
  std::vector<const Civ*> civilizations() const;
  void correct(Peer& peer, int system);

  const std::unique_ptr<VsGame> vs;  // null in co-op games
  int64_t vsRoundAt = 0;

  // Reading with [] makes a missing record, so const methods have to use find().
  std::map<int, GuestRecord> guests;  // by seat
  RecentSnapshots recent;
  // When the next snapshot is due and when the last one went out. Both start at 0, so the first
  // frame with a guest sends one at once.
  int64_t snapshotAt = 0, snapshotSent = 0;
  std::string sentGalaxy;  // without its clock
  SystemLimits limits;

  SlowTime slowTime;  // by the host's own player
  // The time as guests were last told it; frame() compares it with the present one.
  Time announced;
  // Goes up with each announcement and travels in both "TIME" and the snapshot's head, so that a
  // guest can tell which changes a snapshot already knows.
  int timeChanges = 0;
};
