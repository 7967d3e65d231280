// One connection between two copies of the game: a guest's line to its host, or a host's to one of its
// guests, with what is known of who is at the other end. Messages and lists go on naming a peer after it has
// hung up, so it is shared.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Net {

// How far a guest has come with its host.
enum class Standing {
  SILENT,   // connected
  GUESSED,  // its password waits to be judged
  WAITING,  // for the host's key
  ASKED,    // for its account
  CHECKED,  // by the account service
  SEATED,   // the game session decides
  WELCOME,  // it plays
  REFUSED   // nothing that it says counts
};

struct Peer {
  explicit Peer(int sock);
  Peer(const Peer&) = delete;
  ~Peer() { close(); }

  // False when the other end can't be reached any more; the connection is closed once all that came is read.
  bool send(std::string_view kind, std::string_view body = {});
  // Says why it may not play and hangs up: the game session hears nothing more of it.
  void refuse(std::string_view kind, std::string_view body = {});
  void keepAlive();  // from now on

  void hangUp(bool graceful);
  void closeAfterSend() { hangUp(true); }
  void close() { hangUp(false); }

  bool admitted() const { return standing == Standing::SEATED || standing == Standing::WELCOME; }

  int sock;
  bool open = true;
  static constexpr int QUIET_MS = 30'000;
  int quietMs = QUIET_MS;  // so long a silence ends the connection

  // ---- who it is; a host has this from "HELLO" or from the account service
  std::string name, identity;
  int seat = -1;  // 0: the host
  int version = 1, species = 1;
  bool verified = false;
  std::string accountId;

  // ---- what a host has read of it and doesn't hear yet, since it says so much. What is behind it waits,
  // too.
  struct Held {
    std::string kind, body;
  };
  std::optional<Held> held;
  std::map<std::string_view, int64_t> nextAt;  // by kind, of those that have a limit
  int64_t toldAllAt = 0;                       // its latest civilization of a versus game
  int64_t endedAt = 0;                         // its connection, while something is held

  // ---- for the game session
  int viewSystem = -1;
  std::string spawnName;
  bool allowNearby = false, canSetUp = false;
  int64_t setupDeadline = 0;

  // ---- on its way to a seat
  Standing standing = Standing::SILENT;
  const int64_t since;
  uint32_t address = 0;  // IPv4
  bool relayed = false;  // the address is the relay's
  bool rightPassword = false;
  int64_t judgedAt = 0;
  int authRequest = -1;  // to the account service
};
using PeerPtr = std::shared_ptr<Peer>;

}  // namespace Net
