// Finding games on the same network: the searcher asks everybody there by datagram, and each host that is
// meant answers with where it listens and what is played.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "net/link/found_game.h"

namespace Net {

class Session;

constexpr int SEARCH_PORT = 47615;

// In a job. "*" finds every game in that time; a game's code finds just that one, and no longer than needed.
std::vector<FoundGame> find(std::string_view code, int64_t ms);

void answerSearches(Session& session);  // a host, once a frame

}  // namespace Net
