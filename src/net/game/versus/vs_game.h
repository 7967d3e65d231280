// The record of a versus galaxy, kept by its host alone: who plays in it, which civilization belongs to whom,
// and how the players stand towards each other. A player is known by a token that its copy of the game made
// once, so who leaves and returns finds everything as it was.
//
// What players decide between them changes these tables and then calls persist() and the publish operations.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/events/pockets.h"
#include "civ/rules/records.h"
#include "gfx/color.h"
#include "net/link/peer.h"
#include "store/context.h"
#include "world/random.h"

class SimView;
struct Civ;

namespace Net {
class Session;
}

struct VsProfile {
  static constexpr std::string_view HOST = "HOST";  // stands for the host's player; no other token is like it

  std::string token;
  std::shared_ptr<Civ> civ;  // never null; the host's is the very one that its view plays
  std::string name;          // the player's
  int species = 1;
  bool verified = false;  // belongs to an account, so only a player that proved one gets it back
  Net::PeerPtr peer{};    // none for the host, and for who is away
  std::string state{};    // the latest that its copy has told of the civilization
  bool waits = false;     // and it isn't read yet
  std::optional<std::string> territory{};  // as others are told of it; none once it may have changed
  size_t shared = 0;                       // so many systems had it seen when its allies were last told

  bool host() const { return token == HOST; }
  bool forgotten() const { return token.empty(); }  // the next newcomer gets the record
  bool connected() const { return peer && peer->open; }
  int seat() const;  // -1: away
  Argb color() const;
  std::string empireName() const;  // the civilization's, else the player's; fit to be sent
};

class VsGame {
 public:
  // Passes on to the host's own player what others get as a message.
  using Here = std::function<void(std::string_view kind, const std::string& body)>;
  VsGame(SimView& sim, Net::Session& net, Here here);
  ~VsGame();
  VsGame(const VsGame&) = delete;

  // ---- players, the host's first. Their records are never removed, and stay where they are in memory.
  std::deque<VsProfile> profiles;
  VsProfile* bySeat(int seat);  // null for -1: nobody speaks for who is away
  VsProfile* byToken(std::string_view token);
  VsProfile* forPeer(const Net::Peer& peer);
  static bool validToken(std::string_view token);
  double day() const;           // of the host's civilization
  std::set<int> homes() const;  // systems

  // ---- how they stand. key() names a pair, whoever is named first; way() has a direction.
  static std::string key(const VsProfile& a, const VsProfile& b);
  static std::string way(const VsProfile& from, const VsProfile& to) { return from.token + '~' + to.token; }
  std::set<std::string> alliances, wars, charts, cohab;  // by key()
  std::set<std::string> attacks;                         // by way(): declared wars, kept after peace
  bool allied(const VsProfile& a, const VsProfile& b) const { return alliances.contains(key(a, b)); }
  bool atWar(const VsProfile& a, const VsProfile& b) const { return wars.contains(key(a, b)); }
  std::set<std::string> faction(std::string_view token) const;  // with all allies of allies

  // ---- what waits for an answer, by the token of who must give it; forgotten when the session ends
  std::map<std::string, std::string> allianceInvites, chartOffers, cohabOffers;
  std::map<std::string, std::string> peaceOffers;  // by key(): who proposed it

  // ---- reconnaissance; keys are made by way()
  std::vector<Recon::Mission> reconMissions;
  std::vector<Recon::Intel> reconIntel;
  std::map<std::string, double> reconCooldown;                                             // days
  const Recon::Intel* activeIntel(const VsProfile& viewer, const VsProfile& owner) const;  // or null
  Random reconRandom = Random::unseeded();
  double lastReconDay = std::numeric_limits<double>::quiet_NaN();

  // ---- players come and go
  bool isNew(const Net::Peer& peer);
  VsProfile* join(const Net::PeerPtr& peer);  // null: it can't be let in
  void welcome(VsProfile& player);            // once it has its civilization: tells how things stand
  void left(const Net::Peer& peer);
  void receiveState(const Net::Peer& peer, std::string text);  // its civilization, as it runs it
  void takeState(VsProfile& player);                           // what it last received
  std::vector<PocketFound> found;                              // by its people, and not told yet
  bool renameCiv(VsProfile& player, std::string_view name);

  // ---- telling them. Each sends the whole of its kind to everybody who is there.
  void publishHomes();
  void publishCivilizationNames();
  void publishAlliances();
  void publishTreaties();
  void publishWars();
  void publishReconState();
  void shareTerritory();  // sends only what is new to somebody
  void tell(const VsProfile& player, const std::string& text);
  void announce(const std::string& text);  // to everybody, the host's player included

  // ---- what treaties and missions bring and cost, here and in the player's own copy
  void shareDiscovery(VsProfile& player);  // with its allies
  void revealTwoJumpCharts(VsProfile& receiver, const VsProfile& owner);
  struct Charge {
    double warships = 0, credits = 0, volatiles = 0, structurals = 0;  // changes; 1 ship at most comes back
    void applyTo(Civ& civ) const;
  };
  void applyCharge(VsProfile& player, const Charge& charge);

  // ---- saving, beside the host's galaxy
  void persist() { unsaved = true; }  // within a second
  void persistNow();                  // when the session ends; the host's own game is saved by then
  void write(SharedPreferences::Editor& edit, int slot);
  void frame(int64_t now);

 private:
  // Of a player whose civilization this version can't read. It is written back as it was.
  struct Unread {
    std::string token, name, text;
    bool verified;
  };

  std::string homesText() const;
  void load();
  void readPlayer(Unread player);
  bool known(std::string_view token);
  std::set<std::string> readPairs(std::string_view text, bool directed);
  void keepText(const Unread& player);
  int friendsHome(std::string_view name) const;
  std::shared_ptr<Civ> founded(const Net::Peer& peer);
  void forget(VsProfile& player);

  std::vector<VsProfile*> present();  // those that messages reach
  void deliver(const VsProfile& player, std::string_view kind, const std::string& body);
  template <class Body>
  void publish(std::string_view kind, Body&& bodyFor);
  std::string seatsIn(const VsProfile& player, const std::set<std::string>& pairs);
  int seatOf(const std::map<std::string, std::string>& offers, const std::string& key);
  std::string reconLine(const VsProfile& player, const VsProfile& target) const;
  bool liveTerritoryVisible(const VsProfile& viewer, const VsProfile& owner) const;
  void learn(VsProfile& player, const std::set<int>& systems);

  SimView& sim;
  Net::Session& net;
  const Here here;

  std::map<std::string, std::vector<Charge>> charged;  // by token, since the player joined
  std::vector<Unread> unread;
  std::vector<std::string> forgotten;      // tokens that the save may still hold
  std::string emptyHomes;                  // theirs, as in homesText(): this session's galaxy has them
  std::map<int, std::string> unreadHomes;  // theirs, by system, as in homesText(); they stay protected
  bool unsaved = false;
  int64_t lastSaveMs = 0;
  size_t turn = 0;                                    // whose state is looked at next
  std::map<int, std::string> sentTerritory, sentFog;  // by seat
};
