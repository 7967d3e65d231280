// One shared game as this copy of the program takes part in it: as its host or as a guest. It holds what both
// know of the game, who is connected, and the messages that wait for the game session above it.
//
// What a host and a guest do each frame stands in files of their own: host.h lets guests in, admission.h
// decides about them, local_search.h and relay_room.h let them find the game, joining.h is the guest's side.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/link/inbox.h"
#include "net/link/peer.h"

namespace Net {

struct HostOptions {
  bool publicRoom = false;  // listed by the relay
  std::string password{};
  bool dedicated = false;                 // refused: that is another program
  std::optional<std::string> roomCode{};  // to ask the relay for, as JoinCodes::relayCodeOf gives it
  std::string mode = "coop";
  bool online = false;  // admits verified accounts only
  bool fog = false;
  int species = 1, maxPlayers = 4;
};

// How a host is reached from this machine and its network.
struct Doors {
  int listenSocket = -1, udpSocket = -1;
  int64_t retryAt = 0;
  bool unfindable = false;  // another game answers the searches
};

// The host's room on the relay server. A guest knows where it is.
struct RelayRoom {
  struct Joiner {
    std::string id;
    int64_t since;
  };
  struct Accept {
    int socket;
    int64_t since;
  };
  std::string address;  // of the relay that has the room
  int socket = -1;
  bool ready = false;
  int failures = 0;  // in a row
  int64_t retryAt = 0, since = 0;
  std::deque<Joiner> joiners;   // who wait at the relay until the host has a place
  std::vector<Accept> accepts;  // those whose lines aren't through yet
};

// The account token that a guest hands over at most once, and only if its player wants that host to have it.
struct TokenOffer {
  std::string token;
  std::string hostKey;  // of the host that waits for an answer
  int64_t deadline = 0;
  std::string trouble;  // why the host got none
};

class Session {
 public:
  Session(bool hosting, std::string code, std::string name);
  Session(const Session&) = delete;
  ~Session() { end(); }

  void poll(int64_t uptimeMs);  // once a frame
  void close();                 // says "BYE"; a second time does nothing

  void send(std::string_view kind, std::string_view body = {});  // a guest to its host, a host to everybody
  // To the guests that play.
  void broadcast(std::string_view kind, std::string_view body = {}, const Peer* except = nullptr);

  // ---- the players; a guest knows what the last "ROSTER" said
  int players() const;
  std::vector<std::string> roster() const;  // seat, TAB and name
  std::string playerName(int seat) const;
  void publishRoster();
  void receiveRoster(std::string_view body);

  // ---- a host wants a guest's account: a question to the player while it is so
  bool asksForAccount() const { return !offer.hostKey.empty(); }
  void answerAccount(bool agreed);

  const bool hosting;
  std::string code;  // a host's local one, a guest's the one that it joined with
  std::string name;  // the own player's
  int mySeat = 0, species = 1;
  std::string hostName, galaxyName;
  std::string mode = "civ";  // "coop" or "vs"; a guest learns it from "WELCOME"
  int maxPlayers = 4;
  bool closed = false, online = false, fog = false, dedicatedHost = false;
  int64_t now = 0;  // uptime in this frame
  Inbox inbox;

  // ---- of a host
  std::vector<PeerPtr> peers;  // the guests with a seat
  std::string password;
  bool publicRoom = false;
  std::optional<std::string> roomCode;
  std::string relayStatus;  // why there is no room; empty while connecting, too

  std::vector<PeerPtr> conns;              // everybody connected
  size_t turn = 0;                         // who is heard first
  std::map<uint32_t, int> wrongPasswords;  // in a row, by address
  struct Newcomers {
    int inARow = 0;
    int64_t nextAt = 0;
  };
  std::map<uint32_t, Newcomers> newcomers;  // to a versus game, by address
  Doors doors;
  RelayRoom relay;

  // ---- of a guest
  PeerPtr hostPeer;  // none once the connection is lost
  std::vector<std::string> rosterLines;
  TokenOffer offer;

 private:
  void end();
};

extern std::shared_ptr<Session> cur;
// Closes the one before: they would share their ports.
void install(std::shared_ptr<Session> session);
std::shared_ptr<Session> startHost(std::string hostName, std::string galaxyName, const HostOptions& options);

void pollNative();  // the current session, once a frame
void stop();

// ---- shared by hosts and guests
enum class Heard { NOTHING, MESSAGE, LOST };
Heard read(Session& session, const PeerPtr& peer);  // at most one message
void lost(Session& session, PeerPtr peer);          // the game session hears of it once

}  // namespace Net
