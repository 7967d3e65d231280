/*
 * Runs one sign-in by code. start() asks for a code, gotCode() puts it on the card and opens the
 * page, and poll() then asks for tokens at the service's pace until gotToken() ends the link or
 * the code expires. An empty deviceCode means that there is nothing to ask about yet. Call poll()
 * regularly, because answers arrive only through it.
 */
#include "net/account/device_link.h"

#include <algorithm>

using ZebApi::Kind;

namespace {

constexpr int64_t CODE_PATIENCE = 600'000, SLOWER = 5'000, LONGEST_INTERVAL = 30'000;
constexpr const char* REQUESTING = "Requesting link code...";
constexpr const char* EXPIRED = "Link code expired — try again";

std::string withoutScheme(const std::string& address) {
  const size_t scheme = address.find("://");
  return scheme == address.npos ? address : address.substr(scheme + 3);
}

}  // namespace

void DeviceLink::start(std::string_view platform, std::string_view deviceName, int64_t time) {
  end(REQUESTING);
  now = time;
  auto& link = display.edit().link.emplace();
  link.address = withoutScheme(service.linkPage());
  link.status = REQUESTING;
  link.expiresAt = now + CODE_PATIENCE;
  if (requests.start(ZebApi::deviceCode(platform, deviceName), {},
                     [this](const AccountReply& reply) { gotCode(reply); }))
    return;
  link.status = "Offline or HTTPS unavailable";
  showStatus(link.status);
}

// Forgetting the requests comes first: an answer still on its way can then no longer bring back
// the card of a link that has ended. An empty reason clears the status line.
void DeviceLink::end(std::string why) {
  requests.forget();
  deviceCode.clear();
  display.edit().link.reset();
  showStatus(std::move(why));
}

void DeviceLink::poll(int64_t time) {
  now = time;
  requests.poll();
  // An answer handed out just above may have ended the link. The code and the card go together in
  // end(), so with a code left the card can be read below.
  if (deviceCode.empty()) return;
  if (display.shown().link->expiresAt <= now) return end(EXPIRED);
  if (nextPoll > now || requests.underWay(Kind::DEVICE_TOKEN)) return;
  nextPoll = now + interval;
  requests.start(ZebApi::deviceToken(deviceCode), {}, [this](const AccountReply& reply) { gotToken(reply); });
}

void DeviceLink::gotCode(const AccountReply& reply) {
  const JSONObject* json = reply.result();
  const auto code = json ? ZebApi::parseDeviceCode(*json, service.linkPage()) : std::nullopt;
  if (!code) return end("Could not reach " + service.hostName());
  deviceCode = code->deviceCode;
  interval = code->interval;
  // The first question waits a full interval, too, and counts from the time that poll() stored
  // before handing out this answer.
  nextPoll = now + interval;

  // Whatever else a service names, the browser opens nothing but a page.
  const bool opened = code->url.starts_with("https://") && host.openUrl(code->url);
  waiting = opened ? "Opened in browser — tap Allow device to finish"
                   : "No browser has opened. Waiting for approval...";
  const std::string address = withoutScheme(code->address);
  display.edit().link = {code->userCode, address, waiting, now + code->lifetime};
  showStatus("Visit " + address + " (" + code->userCode + ")");
}

void DeviceLink::gotToken(const AccountReply& reply) {
  if (const JSONObject* json = reply.result()) {
    const auto tokens = ZebApi::parseTokens(*json, now);
    // The link ends before signedIn() runs, so whoever hears of the tokens finds neither card nor
    // code left.
    end(tokens ? "" : "Invalid sign-in response");
    if (tokens) signedIn(*tokens);
    return;
  }
  const std::string error = reply.error();
  if (error == "access_denied") return end("Device link cancelled");
  if (error == "expired_token" || error == "invalid_grant") return end(EXPIRED);
  if (error == "slow_down") {
    // From 5 s the pace goes to 10 s, then 15 s, and stays at 30 s.
    interval = std::min(interval + SLOWER, LONGEST_INTERVAL);
    nextPoll = now + interval;
  }
  // Other errors, and a missing answer, leave the code in use, and poll() asks again.
  display.edit().link->status = reply.status < 0 ? "Connection hiccup — retrying..." : waiting;
}

// The account's own line stays as it is while somebody is signed in.
void DeviceLink::showStatus(std::string text) {
  if (!display.shown().account.profile.signedIn()) display.edit().account.status = std::move(text);
}
