/*
 * Brings a typed or listed address into a single spelling, or gives nothing when host or port
 * won't do. The text is split at its first colon, the host put in lower case, and both parts are
 * checked.
 */
#include "net/link/server_address.h"

#include "net/link/fields.h"

namespace {

constexpr size_t MAX_LENGTH = 253;

bool isHostName(std::string_view name) {
  // The first 36 characters are the letters and digits, so a name can't begin or end with a dot or
  // a hyphen.
  constexpr std::string_view INNER = "abcdefghijklmnopqrstuvwxyz0123456789.-", OUTER = INNER.substr(0, 36);
  return !name.empty() && name.find_first_not_of(INNER) == name.npos && name.find("..") == name.npos &&
         OUTER.find(name.front()) != name.npos && OUTER.find(name.back()) != name.npos;
}

// 0 when the text is none.
int portNumber(std::string_view text) {
  // Five digits at most keep the number small; "70000" then fails the range and gives 0.
  const bool digits = text.size() <= 5 && text.find_first_not_of("0123456789") == text.npos;
  const int port = digits ? parseInt(text, 0) : 0;
  return port <= 65535 ? port : 0;
}

}  // namespace

std::optional<std::string> normalizePrivateServer(std::string_view text) {
  text = trimmed(text);
  const size_t colon = text.find(':');
  std::string host(text.substr(0, colon));
  for (char& c : host) c = c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
  // Without a colon the relay's usual port is taken, so "Relay" becomes "relay:47620". With a
  // second colon, as in IPv6, the rest isn't all digits and the address is refused.
  const int port = colon == text.npos ? RELAY_PORT : portNumber(text.substr(colon + 1));
  if (text.size() > MAX_LENGTH || !isHostName(host) || port == 0) return {};
  return host + ':' + std::to_string(port);
}
