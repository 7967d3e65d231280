// Who plays, as the host tells its guests: a line for each player.
#include <algorithm>
#include <array>

#include "net/link/fields.h"
#include "net/link/player_names.h"
#include "net/link/session.h"
#include "store/text.h"

namespace {

// For seat 3 and the name Ann this is "3", a TAB and "Ann". As the name itself can't hold a TAB or
// a line break, the first TAB ends the seat.
std::string line(int seat, std::string_view name) { return std::to_string(seat) + "\t" + Net::clean(name); }

// In a versus game the species belongs to the name.
std::string speciesTag(const Net::Session& session, int species) {
  // The clamp keeps the index inside the array whatever number a peer carries: 7 gives "Robotic".
  constexpr std::array<std::string_view, 3> NAMES = {"Aquatic", "Terrestrial", "Robotic"};
  if (session.mode != "vs") return {};
  return " (" + std::string(NAMES[size_t(std::clamp(species, 0, 2))]) + ")";
}

}  // namespace

int Net::Session::players() const {
  // The 1 is the host, who isn't among the peers. Guests still setting up count here, though
  // roster leaves them out.
  return 1 + int(std::count_if(peers.begin(), peers.end(),
                               [](const PeerPtr& peer) { return peer->open && peer->seat > 0; }));
}

std::vector<std::string> Net::Session::roster() const {
  if (!hosting) return rosterLines;
  std::vector<std::string> lines = {line(0, name) + speciesTag(*this, species)};
  for (const PeerPtr& peer : peers) {
    const bool settingUp = peer->setupDeadline != 0;
    if (peer->open && peer->seat > 0 && !settingUp)
      lines.push_back(line(peer->seat, peer->name) + speciesTag(*this, peer->species));
  }
  return lines;
}

void Net::Session::publishRoster() {
  if (!hosting || closed) return;
  // The most players come first, then a line for each player, which is the order that
  // receiveRoster expects.
  std::string body = std::to_string(maxPlayers);
  for (const std::string& player : roster()) body += "\n" + player;
  broadcast("ROSTER", body);
}

void Net::Session::receiveRoster(std::string_view body) {
  if (hosting) return;
  const auto pieces = splitText(body, "\n");
  const int seats = parseInt(pieces[0], 0);
  // An unusable number leaves the former list and limit as they were.
  if (seats < 1 || seats > LAST_SEAT) return;
  std::vector<std::string> lines;
  // Up to one line more than there are seats is kept: nine for 8.
  for (size_t i = 1; i < pieces.size() && lines.size() <= size_t(seats); ++i) {
    const size_t tab = pieces[i].find('\t');
    if (tab == std::string_view::npos) continue;
    // Lines without a proper seat are skipped one by one. The others are put together anew, so
    // that the seat is written just as playerName looks for it.
    if (const auto seat = seatIn(pieces[i].substr(0, tab)))
      lines.push_back(line(*seat, utf16Prefix(pieces[i].substr(tab + 1), 40)));
  }
  maxPlayers = seats;
  rosterLines = std::move(lines);
}

std::string Net::Session::playerName(int seat) const {
  // The TAB belongs to what is searched for, or seat 1 would also find the line of seat 12.
  const std::string start = std::to_string(seat) + "\t";
  for (const std::string& player : roster()) {
    if (player.starts_with(start)) return player.substr(start.size());
  }
  // A player's own name serves as long as no line of the roster has its seat.
  if (seat == mySeat && !trimmed(name).empty()) return clean(name);
  return pname(seat, dedicatedHost);
}
