// The games that relays and private servers list. Sixteen servers are asked at once and each is given up by
// itself, so that one that stalls holds up nobody; what came before it stalled, broke off or talked nonsense
// is kept.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/link/found_game.h"

// The line begins with "GAME ". Nothing for a line that doesn't describe a game.
std::optional<FoundGame> parseGame(std::string_view line);

class Listings {
 public:
  struct Server {
    std::string address;
    bool isPrivate = false;  // it lists the one dedicated game that it runs itself
  };

  explicit Listings(std::vector<Server> servers);
  ~Listings();
  Listings(const Listings&) = delete;
  Listings& operator=(const Listings&) = delete;

  // Once a frame; true when there is nothing more to wait for, after half a minute at the latest.
  bool poll();
  // What has come so far, in the order of the servers and as each one sent it.
  std::vector<FoundGame> games() const;
  bool answered() const;  // one of them at least, as such servers do

 private:
  struct Request;  // to one server

  const int64_t startedAt;
  std::vector<Request> requests;
};
