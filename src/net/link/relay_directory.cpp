/*
 * Fetches the list of relays by HTTP and turns it into entries whose addresses can be compared.
 * fetch starts the request, lets the caller's await run while it is under way, and gives the body
 * to parse if the status is 200. parse skips a relay that it can't use, so one bad entry doesn't
 * cost the others.
 */
#include "net/link/relay_directory.h"

#include <algorithm>
#include <stdexcept>

#include "net/link/server_address.h"
#include "platform/net/http.h"
#include "store/json.h"
#include "store/text.h"

namespace {

constexpr size_t MAX_ENTRIES = 64, MAX_NAME = 64, MAX_BODY = 65536;
constexpr int64_t PATIENCE_MS = 30'000;

// Gives the slot back however fetch ends, also when await or parse throws.
struct Request {
  const int slot;
  ~Request() { kx_http_release(slot); }
};

}  // namespace

std::vector<RelayDirectory::Entry> RelayDirectory::fetch(const std::string& webService, const Await& await) {
  const Request request{kx_http_get(webService + "/api/relays")};
  if (request.slot < 0) throw std::runtime_error("Too many requests");
  await([&] { return kx_http_poll_status(request.slot) != 0; }, PATIENCE_MS);
  // What await returned isn't needed: a status that is still 0 after the wait throws like any
  // other but 200.
  const int status = kx_http_poll_status(request.slot);
  if (status != 200) throw std::runtime_error("Directory HTTP " + std::to_string(status));
  return parse(kx_http_poll_body(request.slot));
}

std::vector<RelayDirectory::Entry> RelayDirectory::parse(std::string_view json) {
  std::vector<Entry> entries;
  if (json.size() > MAX_BODY) return entries;
  JSONObject directory;
  try {
    directory = JSONObject(json);
  } catch (const JSONException&) {
    return entries;
  }
  const JSONArray* relays = directory.optJSONArray("relays");
  for (int i = 0; relays && i < relays->length() && entries.size() < MAX_ENTRIES; ++i) {
    const JSONObject* relay = relays->optJSONObject(i);
    if (!relay || !relay->optBoolean("online")) continue;
    const std::string host = relay->optString("host");
    // A missing port becomes 0, which normalizePrivateServer turns down.
    const auto address = normalizePrivateServer(host + ':' + std::to_string(relay->optInt("port", 0)));
    if (!address) continue;
    std::string name = relay->optString("name");
    if (trimmed(name).empty()) name = host;
    const Entry entry{std::string(utf16Prefix(name, MAX_NAME)), *address, relay->optString("regionCode")};
    // Of two relays with the same address the later one wins, but takes the place of the earlier
    // in the list.
    const auto known = std::find_if(entries.begin(), entries.end(),
                                    [&](const Entry& other) { return other.address == entry.address; });
    if (known == entries.end()) {
      entries.push_back(entry);
    } else {
      *known = entry;
    }
  }
  return entries;
}
