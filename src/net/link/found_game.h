// A game that can be joined, however it was found: by a search of the local network, in the list of a relay
// or a private server, or by a code that holds an address.
#pragma once

#include <string>

constexpr int PROTOCOL_VERSION = 77;  // hosts of another one can't be joined

struct FoundGame {
  std::string address;  // to connect to directly; empty for a game reached through who listed it
  int port = 0;
  std::string code, name;  // of the game; the name is the galaxy's
  std::string host;        // the player
  int players = 0, maxPlayers = 4;
  int version = PROTOCOL_VERSION;

  // ---- of a listed game
  std::string relay, room;     // who listed it, and under which code
  bool privateServer = false;  // the relay is one
  std::string mode;            // "coop" or "vs"
  std::string region;
  int pingMs = -1;  // unknown
  bool dedicated = false;
  bool locked = false;  // asks for a password
  bool online = false;  // admits verified accounts only
};
