/*
 * Turns stored preferences into bounded values, and typed text into what is stored. Names, numbers
 * and address lists are cleaned, clamped or normalized as they are read, so odd entries in the
 * store are cut down or dropped there. Each list of servers is one string under its key: joined()
 * writes it with commas and addresses() splits it again. The relays in use follow from two such
 * lists, the added and the switched off.
 */
#include "net/screens/online_settings.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "net/game/versus/vs_game.h"
#include "net/link/identity.h"
#include "net/link/player_names.h"
#include "net/link/server_address.h"
#include "platform/net/random_bytes.h"
#include "store/text.h"

namespace {

// Of whoever runs one for everybody; nobody does yet.
constexpr std::string_view PUBLIC_RELAY;
constexpr size_t LONGEST_NAME = 32, MOST_SERVERS = 32;

// Text that does not normalize is skipped, and so is an address already listed; the rest keep the
// order in which they came.
void add(std::vector<std::string>& list, std::string_view text) {
  const auto address = normalizePrivateServer(text);
  if (address && std::ranges::find(list, *address) == list.end()) list.push_back(*address);
}

std::string joined(const std::vector<std::string>& list) {
  std::string text;
  for (const std::string& address : list) text += (text.empty() ? "" : ",") + address;
  return text;
}

// Whoever knows it gets the player's civilizations.
std::string newIdentity() {
  std::array<uint8_t, 16> bytes{};
  if (!kx_random(bytes)) throw std::runtime_error("no random numbers");
  return uuidText(bytes);
}

// Takes out every occurrence, not just one at the start. An empty part would be found forever, so
// it must hold something.
void cut(std::string& text, std::string_view part) {
  for (size_t at; (at = text.find(part)) != text.npos;) text.erase(at, part.size());
}

}  // namespace

std::string OnlineSettings::playerName() const {
  // The cut comes after the trim, so blanks in front do not use up the 32 UTF-16 units.
  const std::string name(utf16Prefix(trimmed(Net::clean(prefs.getString("multiplayerName"))), LONGEST_NAME));
  return name.empty() ? "Player" : name;
}

void OnlineSettings::setPlayerName(std::string_view typed) {
  put("multiplayerName", std::string(utf16Prefix(trimmed(Net::clean(typed)), LONGEST_NAME)));
}

std::string OnlineSettings::identity() {
  // A stored identity that fails the check is overwritten by a new one, which later calls then
  // return.
  if (const std::string known = prefs.getString("vs.identity"); VsGame::validToken(known)) return known;
  const std::string made = newIdentity();
  put("vs.identity", made);
  return made;
}

void OnlineSettings::setPassword(std::string_view typed) { put("coopPassword", Net::shortText(typed)); }

int OnlineSettings::species() const { return std::clamp(prefs.getInt("vsSpecies", 1), 0, 2); }

int OnlineSettings::capacity() const {
  return std::clamp(prefs.getInt("coopMaxPlayers", 4), Net::LEAST_PLAYERS, Net::MOST_PLAYERS);
}

// ---- servers

std::string OnlineSettings::relay() const { return prefs.getString("relay", PUBLIC_RELAY); }

std::string OnlineSettings::setRelay(std::string_view typed) {
  std::string address(trimmed(typed));
  cut(address, "http://");
  cut(address, "https://");
  if (address.ends_with('/')) address.pop_back();
  put("relay", address);
  return address;
}

std::vector<std::string> OnlineSettings::addresses(std::string_view key) const {
  const std::string text = prefs.getString(key);
  std::vector<std::string> list;
  for (const std::string_view part : splitText(text, ", \t\r\n")) add(list, part);
  return list;
}

std::vector<std::string> OnlineSettings::relays() const {
  std::vector<std::string> list;
  add(list, PUBLIC_RELAY);
  add(list, relay());
  for (const std::string& address : addresses("browseRelays")) add(list, address);
  // Taken out last, so a switched-off address stays out even when it is also added or is the
  // player's own relay().
  for (const std::string& off : addresses("browseRelaysDisabled")) std::erase(list, off);
  return list;
}

void OnlineSettings::toggleRelay(const std::string& address) {
  // Must be read before the lists change. The address leaves both lists and enters one: a relay in
  // use goes to the disabled ones, one not in use to the added ones.
  const auto on = relays();
  auto added = addresses("browseRelays"), off = addresses("browseRelaysDisabled");
  std::erase(added, address);
  std::erase(off, address);
  (std::ranges::find(on, address) == on.end() ? added : off).push_back(address);
  prefs.edit()
      .putString("browseRelays", joined(added))
      .putString("browseRelaysDisabled", joined(off))
      .commit();
}

std::vector<std::string> OnlineSettings::privateServers() const {
  auto list = addresses("privateServers");
  list.resize(std::min(list.size(), MOST_SERVERS));
  return list;
}

bool OnlineSettings::addPrivateServer(const std::string& address) {
  auto list = privateServers();
  if (list.size() >= MOST_SERVERS) return false;
  // A duplicate is stored too, but add() drops it at the next read.
  list.push_back(address);
  put("privateServers", joined(list));
  return true;
}
