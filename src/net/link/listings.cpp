/*
 * Asks a list of servers for their games side by side, a little in each frame. Listings::poll
 * takes a request from WAITING to ASKED, where its socket is open, and on to DONE; one that can't
 * be dialled or comes too late is DONE without having been asked. Lines go from listen to take,
 * which keeps the games in the request, so they can be read before and after its end.
 */
#include "net/link/listings.h"

#include <algorithm>
#include <array>
#include <exception>
#include <utility>

#include "net/link/fields.h"
#include "net/link/join_codes.h"
#include "net/link/relay_line.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"

namespace {

constexpr std::string_view GAME = "GAME ";
constexpr int AT_ONCE = 16, MAX_LINES = 250;
constexpr int64_t LINE_MS = 4000, ALL_MS = 30'000, MAX_PING_MS = 9999;

constexpr std::array<std::string_view, 11> REGIONS = {"NA-WEST", "NA-CENTRAL", "NA-EAST", "SA", "EU", "ME",
                                                      "AF",      "SA-ASIA",    "SEA",     "EA", "OCE"};

}  // namespace

std::optional<FoundGame> parseGame(std::string_view line) {
  const auto fields = splitText(line.substr(GAME.size()), "|");
  // Eight fields are needed and a ninth, the region, may follow. K7MWQ2|Home|Ann|2|4|7|x|DO is a
  // dedicated online game with 2 of 4 players.
  if (fields.size() < 8 || !JoinCodes::isRelayCode(fields[0])) return {};
  const auto flagged = [&](char flag) { return fields[7].find(flag) != std::string_view::npos; };
  FoundGame game;
  game.room = game.code = fields[0];
  game.name = fields[1];
  game.host = fields[2];
  game.players = parseInt(fields[3], 1);
  game.maxPlayers = parseInt(fields[4], 4);
  game.version = parseInt(fields[5], 0);
  game.mode = fields[6];
  game.dedicated = flagged('D');
  game.locked = flagged('L');
  game.online = flagged('O');
  if (fields.size() > 8 && std::find(REGIONS.begin(), REGIONS.end(), fields[8]) != REGIONS.end())
    game.region = fields[8];
  return game;
}

struct Listings::Request {
  const Server server;
  enum { WAITING, ASKED, DONE } state = WAITING;
  int socket = -1;
  int64_t askedAt = 0, heardAt = 0;
  int lines = 0;
  bool understood = false;
  std::vector<FoundGame> games{};

  void ask();
  void listen();
  bool take(std::string_view line);
  void hangUp();
};

Listings::Listings(std::vector<Server> servers) : startedAt(kx_time_now_ms()) {
  for (Server& server : servers) requests.push_back({std::move(server)});
}

Listings::~Listings() {
  for (Request& request : requests) request.hangUp();
}

bool Listings::poll() {
  const bool late = kx_time_now_ms() - startedAt >= ALL_MS;
  int asked = 0;
  for (Request& request : requests) {
    if (late) request.hangUp();
    // Requests start in the order of the list, so all open ones stand before the first that waits,
    // and asked has counted them by then. A place given up earlier in this loop is filled in the
    // same frame.
    if (request.state == Request::WAITING && asked < AT_ONCE) request.ask();
    if (request.state == Request::ASKED) request.listen();
    if (request.state == Request::ASKED) ++asked;
  }
  return std::all_of(requests.begin(), requests.end(),
                     [](const Request& request) { return request.state == Request::DONE; });
}

std::vector<FoundGame> Listings::games() const {
  std::vector<FoundGame> all;
  for (const Request& request : requests) all.insert(all.end(), request.games.begin(), request.games.end());
  return all;
}

bool Listings::answered() const { return std::ranges::any_of(requests, &Request::understood); }

void Listings::Request::ask() {
  askedAt = heardAt = kx_time_now_ms();
  try {
    socket = Net::relayDial(server.address, "VNTRLR1 LIST");
    // Set only after the dialling worked, so hangUp has a socket to close whenever the state is
    // ASKED.
    state = ASKED;
  } catch (const std::exception&) {  // it lists nothing, like one that can't be reached
    state = DONE;
  }
}

void Listings::Request::listen() {
  const int64_t now = kx_time_now_ms();
  try {
    while (const auto line = Net::line(socket)) {
      heardAt = now;
      if (!take(*line)) return hangUp();
    }
  } catch (const std::exception&) {  // what came before the end counts
    return hangUp();
  }
  // The limit is for the silence since the last line, or since the asking when none has come. A
  // server that sends a line every three seconds goes on until another limit ends it.
  if (now - heardAt >= LINE_MS) hangUp();
}

// Returns whether another line is to come.
bool Listings::Request::take(std::string_view line) {
  understood |= line == "END" || line.starts_with(GAME);
  // END stops the reading, and so does any line that isn't a game.
  if (!line.starts_with(GAME)) return false;
  auto game = parseGame(line);
  // A line that can't be parsed, or a private server's game that isn't dedicated, is left out but
  // still counts below.
  if (game && (game->dedicated || !server.isPrivate)) {
    game->relay = server.address;
    game->privateServer = server.isPrivate;
    // From the asking to this line, so the time to connect is in it.
    game->pingMs = int(std::min(heardAt - askedAt, MAX_PING_MS));
    if (game->name.empty()) game->name = server.isPrivate ? "Private dedicated server" : "Co-op game";
    games.push_back(std::move(*game));
  }
  // A private server is heard for one GAME line, a relay until its 250th.
  return !server.isPrivate && ++lines < MAX_LINES;
}

// May be called in each state: after the first call there is no socket left to close.
void Listings::Request::hangUp() {
  if (state == ASKED) kx_sock_close(socket, false);
  state = DONE;
}
