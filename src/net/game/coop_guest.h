// A guest's side: it plays on a copy of the host's galaxy and civilization, tells twice a second what its
// player did, and takes over what the host makes of it.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "net/game/body_sync.h"
#include "net/game/coop.h"
#include "net/game/guest_copy.h"
#include "net/game/snapshot.h"

class WorldLoad;

class CoopGuest : public Coop {
 public:
  CoopGuest(CivView& view, std::shared_ptr<Net::Session> net, bool typedPassword);

  std::function<void()> askPassword;  // and joins again with it; none where nobody can answer

  // Until the host's world is open the player's own one goes on as if alone.
  bool live() const override { return plays() && sim.game.here(); }
  bool ownsGalaxy() const override { return !plays(); }
  bool decides() const override { return !plays() || vsMode(); }
  bool takesOrders() const override { return decides() || ordersMerged; }
  bool flies(int system) const override;
  std::set<int> homes() const override { return homesMade; }
  bool rename(std::string_view civilization) override;
  void save(SharedPreferences::Editor&, int) override {}

  void craftChanged(std::string_view name, bool gone) override;
  void stateChanged() override { soon(); }
  void podDropped(std::string_view pod) override { tell("POD", pod); }
  void systemEntered(int system) override;
  void systemStored(int system) override;
  void pocket(int) override {}
  void struck(const Body& by, const Body& world) override;
  void share(std::string_view text) override;
  void sendEvent(std::string_view) override {}

  double frameScale() override { return plays() ? Coop::frameScale() * pace.factor() : 1; }
  bool mayChangeTime() const override { return !plays() || !vsMode(); }
  void timeChanged() override;
  bool slowed(bool aiming) const override;
  void addLocalDays(double days) override { pace.passed(days); }
  void smoothBodies() override { bodies.smooth(pace.scale()); }
  std::vector<Place> places() const override;
  bool fog() const override { return hidesTerritory; }
  bool operatorView() const override { return seesAllTerritory; }
  void leave() override;

 private:
  bool plays() const { return started && !net->closed; }
  bool listens() const override;
  void skipStale(std::deque<Net::Msg>& messages) const override;
  void hear(const Net::Msg& msg) override;
  void frame(int64_t now) override;
  void tell(std::string_view kind, std::string_view body) const {
    if (plays()) net->send(kind, body);
  }
  void end(const std::string& why);  // the game goes on without the session
  void backToTitle(const std::string& why);

  // ---- what the host says
  void welcomed(const std::string& body);
  void snapshot(const std::string& body);
  void galaxy(const std::string& body);
  void timeSet(const std::string& body);
  void systemBodies(const std::string& body);
  void savedSystems(const std::string& body);
  void event(const std::string& body);
  void pocketFound(const std::string& body);
  void allTerritory(const std::string& body);
  void fogSet(const std::string& body);
  void passwordWanted(const std::string& body);
  void beginningWanted(const std::string& galaxy);
  void clock(const std::string& body);
  void renamed(const std::string& body);
  void granted(const std::string& body);
  void homesTold(const std::string& body);
  void refused(std::string_view kind, const std::string& body);

  // ---- its world
  std::string buildGalaxy();  // why not, or empty
  bool openWorld(const SnapshotHead& head, std::string_view civilization);
  void followTime(const SnapshotHead& head);
  void take(SystemBodies&& theirs);

  void makeHomes(Game& game);  // of other versus players
  void ask(const VsRequest& request, int seat) override;

  // ---- its player's changes
  void soon();
  Watch watch() const;
  void sendChanges(bool evenNone);
  void sendChanges(const Diff& changes);

  const bool typedPassword;
  bool started = false;
  std::string world;                  // as the host described it
  std::shared_ptr<WorldLoad> load;    // builds it
  std::map<int, SystemBodies> early;  // came before it was built
  std::string playersHomes;           // as the host last told them
  std::set<int> homesMade;

  void endReplay();

  GuestCopy copy;
  bool replaying = false;  // events of the host's, one after the other
  int64_t changesAt = 0, changesSent = 0;
  PlayersViews players;

  BodySync bodies;
  bool arrived = false;  // craft here are where the latest snapshot had them, which may be a second old

  bool ordersMerged = false;  // by this host
  bool someoneAims = false;   // so the host says
  bool toldAim = false;
  int timeChanges = 0;       // of the host's, that are known here
  int64_t ownTimeUntil = 0;  // the host may not have heard of this player's change yet

  bool hidesTerritory = false, seesAllTerritory = false;
};
