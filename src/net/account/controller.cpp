/*
 * Keeps the player's account session alive and carries out what the player asks of friends and
 * invitations. poll() drives it: it sets the time, moves requests and the device link on, and asks
 * for new tokens, friends or presence when they are due. Tokens come from a finished device link
 * or from the stored refresh token, and both ways lead to applyTokens(). Answers are written into
 * `display`. A 401 to a friends request or a player's action leads to tokenRefused(), which makes
 * a refresh due, while a refused refresh ends the session.
 */
#include "net/account/controller.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <utility>

#include "platform/net/random_bytes.h"
#include "store/text.h"

using ZebApi::Kind;

namespace {

constexpr int64_t FRIENDS_EVERY = 15'000, PRESENCE_EVERY = 25'000;
constexpr int64_t REFRESH_AHEAD = 60'000, LEAST_LIFE = 30'000;  // before a token expires
constexpr size_t LEAST_QUERY = 2, LEAST_NAME = 3, LEAST_INSTALL_ID = 8;
constexpr const char* REFRESH_TOKEN = "refresh_token";  // kept by the credential service
constexpr const char* SIGN_IN = "Sign in to Zembrel";
constexpr const char* RESTORING = "Restoring Zembrel session...";
constexpr const char* UNREACHABLE = "Account server unreachable";

template <size_t BYTES>
std::string randomHex() {
  std::array<uint8_t, BYTES> bytes{};
  // Empty when no random bytes can be had; otherwise two digits for each byte, so 16 bytes give 32
  // characters.
  if (!kx_random(bytes)) return {};
  std::string text;
  for (const uint8_t byte : bytes) text += fmt::format("{:02x}", byte);
  return text;
}

// Makes an id at the first run and returns the same one afterwards. An empty or too short one is
// replaced, so a failed draw is tried again at the next start.
std::string keptInstallId(SharedPreferences& prefs) {
  std::string id = prefs.getString("install_id");
  if (id.size() >= LEAST_INSTALL_ID) return id;
  id = randomHex<16>();
  prefs.edit().putString("install_id", id).commit();
  return id;
}

}  // namespace

// keptInstallId() reads the member `prefs`, so that has to be declared, and thereby initialised,
// ahead of installId.
ZebController::ZebController(Context& context, AccountService& service, Host& host, Device device)
    : prefs(context.getSharedPreferences("zeb_prefs")),
      service(service),
      device(std::move(device)),
      installId(keptInstallId(prefs)),
      instanceId("cons_" + randomHex<12>()),
      requests(service),
      link(service, display, host, [this](const ZebApi::Tokens& tokens) { signedIn(tokens); }),
      conversations(service, display) {
  // The store waits for the credential service here, so that no frame has to.
  display.edit().account.status = prefs.contains(REFRESH_TOKEN) ? RESTORING : SIGN_IN;
}

void ZebController::poll(int64_t time) {
  // Set first, because the steps below and the handlers of answers measure against it.
  now = time;
  requests.poll();
  link.poll(now);
  keepSession();
  dropOldInvites();
  if (!conversations.poll(activeAccessToken(), now)) tokenRefused();
}

// Hands the session out once: the exchange leaves an empty string for the next call.
std::string ZebController::takeAcceptedSessionId() { return std::exchange(acceptedSessionId, {}); }

std::string ZebController::activeAccessToken() const {
  // A token with 30 seconds or less to live isn't handed out. One that expires at 100,000 is given
  // until 69,999.
  const bool usable = display.shown().account.profile.signedIn() && now + LEAST_LIFE < accessExpiresAt;
  return usable ? accessToken : std::string();
}

// ---- the session

void ZebController::keepSession() {
  if (!patience.over(now) || requests.underWay(Kind::REFRESH)) return;
  if (accessToken.empty() || refreshAt <= now) return refresh();
  // Friends are asked for even while the service fails, because a good answer to this is what
  // calls patience.worked().
  if (now - lastFriends >= FRIENDS_EVERY && !requests.underWay(Kind::FRIENDS)) askFriends();
  // While the service fails, one question at a time is enough.
  if (now - lastPresence < PRESENCE_EVERY || patience.failing() || requests.underWay(Kind::PRESENCE)) return;
  lastPresence = now;
  requests.start(ZebApi::presence(instanceId, presenceStatus), accessToken);
}

// Also restores the session of the last run. The credential service may hand its token out late: when the
// player has unlocked it.
void ZebController::refresh() {
  // While the player is linking a device, a stored token must not bring an older session back.
  if (accessToken.empty() && link.active()) return;
  const std::string token = prefs.getString(REFRESH_TOKEN);
  // Nothing stored, or not handed out yet. No failure is noted, so the next poll looks again.
  if (!ZebApi::validToken(token)) return;
  if (accessToken.empty()) display.edit().account.status = RESTORING;
  if (!requests.start(ZebApi::refresh(token), {}, [this](const AccountReply& reply) { refreshed(reply); }))
    refreshed({});
}

void ZebController::refreshed(const AccountReply& reply) {
  const JSONObject* json = reply.result();
  if (const auto tokens = json ? ZebApi::parseTokens(*json, now) : std::nullopt) return applyTokens(*tokens);
  // The service has refused the refresh token itself, so trying again is useless. After other
  // failures the token is kept and tried later.
  if (reply.status == 400 || reply.status == 401) {
    endSession("Session expired; sign in again");
    return conversations.sessionEnded();
  }
  patience.failed(now);
  // With an access token in hand the session may still work, so its status is left alone.
  if (accessToken.empty()) display.edit().account.status = json ? "Session restore failed" : UNREACHABLE;
}

void ZebController::signedIn(const ZebApi::Tokens& tokens) {
  // Cleared before the new tokens are applied, so that nothing of an earlier account mixes with
  // this one.
  requests.forget();
  display.edit().account = {};
  applyTokens(tokens);
}

void ZebController::applyTokens(const ZebApi::Tokens& tokens) {
  // Stored at once, since refresh() reads the token from there each time.
  prefs.edit().putString(REFRESH_TOKEN, tokens.refreshToken).commit();
  accessToken = tokens.accessToken;
  accessExpiresAt = tokens.expiresAt;
  // A token of 900 seconds is renewed 60 seconds early, after 840. One of 30 seconds is renewed at
  // half its life, after 15, as a full minute ahead would be due at once, again and again.
  refreshAt = accessExpiresAt - std::min(REFRESH_AHEAD, (accessExpiresAt - now) / 2);
  // Makes the presence due at the next chance instead of up to 25 seconds later.
  lastPresence = 0;
  if (link.active()) link.end({});
  ZebSocial::Account& account = display.edit().account;
  account.status = "Connected to Zembrel";
  // A refresh may come without a user; then the profile already shown stays.
  if (tokens.profile.signedIn()) account.profile = tokens.profile;
  requests.start(ZebApi::connect(device.platform, installId, device.appVersion), accessToken);
  askFriends();
}

// The next refresh brings another token. It waits a little, in case that one is refused too.
void ZebController::tokenRefused() {
  // With both at zero, activeAccessToken() gives nothing and keepSession() refreshes as soon as
  // the wait is over. accessToken itself is kept, so the player still counts as signed in.
  accessExpiresAt = refreshAt = 0;
  patience.failed(now);
}

void ZebController::endSession(std::string why) {
  requests.forget();
  prefs.edit().remove(REFRESH_TOKEN).commit();
  accessToken.clear();
  patience.worked();
  display.edit().account = {};
  // Has to follow the reset, which clears the status too.
  display.edit().account.status = std::move(why);
}

void ZebController::signOut() {
  // Copied because endSession() clears it, and the two farewells below still need it. They start
  // after endSession(), which would otherwise forget them.
  const std::string token = accessToken;
  if (link.active()) link.end({});
  endSession("Signed out");
  conversations.forget();
  if (token.empty()) return;
  requests.start(ZebApi::removePresence(instanceId), token);
  requests.start(ZebApi::disconnect(), token);
}

void ZebController::startDeviceLink() {
  if (!link.active()) link.start(device.platform, device.name, now);
}

void ZebController::cancelDeviceLink() {
  if (link.active()) link.end(SIGN_IN);
}

// ---- friends and invitations

void ZebController::askFriends() {
  // Counted from the asking, so a request made after an action also puts off the next regular one.
  lastFriends = now;
  requests.start(ZebApi::friends(), accessToken, [this](const AccountReply& reply) { gotFriends(reply); });
}

void ZebController::gotFriends(const AccountReply& reply) {
  if (reply.status == 401) return tokenRefused();
  const JSONObject* json = reply.result();
  if (!json) return patience.failed(now);
  patience.worked();
  ZebSocial::Account& account = display.edit().account;
  if (const auto profile = ZebApi::profile(json->optJSONObject("user")); profile.signedIn())
    account.profile = profile;
  account.friends = ZebApi::parseFriends(*json);
  // Asked for only now, because parseInvites() keeps those addressed to the profile's id, which
  // this reply may just have brought. If it fails, the earlier invitations stay.
  requests.start(ZebApi::invites(), accessToken, [this](const AccountReply& invites) {
    ZebSocial::Account& account = display.edit().account;
    if (invites.result()) account.invites = ZebApi::parseInvites(*invites.result(), account.profile.id);
  });
}

void ZebController::dropOldInvites() {
  const auto old = [this](const ZebSocial::Invitation& invite) { return invite.expiresAt <= now; };
  const auto& invites = display.shown().account.invites;
  // Looks through shown() first, so that edit() is called only when something has run out.
  if (std::any_of(invites.begin(), invites.end(), old)) std::erase_if(display.edit().account.invites, old);
}

void ZebController::search(std::string_view name) {
  // Old results go at once, even when the new name is too short to search for.
  display.edit().account.searchResults.clear();
  if (accessToken.empty() || utf16Length(name) < LEAST_QUERY) return;
  requests.start(ZebApi::search(name), accessToken, [this](const AccountReply& reply) {
    if (!reply.result()) return failed(reply);
    display.edit().account.searchResults = ZebApi::parseSearch(*reply.result());
  });
}

void ZebController::addFriend(std::string_view name) {
  if (utf16Length(name) >= LEAST_NAME) act(ZebApi::addFriend(name));
}

void ZebController::acceptFriend(std::string_view userId) {
  if (ZebApi::validId(userId)) act(ZebApi::acceptFriend(userId));
}

void ZebController::inviteFriend(std::string_view userId, std::string_view sessionId) {
  if (!ZebApi::validId(userId) || !ZebApi::validSession(sessionId)) return;
  act(ZebApi::invite(userId, sessionId), [this](const AccountReply&) { display.tell("Invitation sent"); });
}

void ZebController::acceptInvite(std::string_view inviteId) {
  if (!ZebApi::validId(inviteId)) return;
  act(ZebApi::acceptInvite(inviteId), [this](const AccountReply& reply) {
    const std::string session = reply.json ? reply.json->optString("sessionId") : std::string();
    // An answer without a usable session id is passed over. A good one waits for
    // takeAcceptedSessionId().
    if (ZebApi::validSession(session)) acceptedSessionId = session;
  });
}

// What the player asked for. The lists show the change once it is made.
void ZebController::act(const ZebApi::Request& request, AccountRequests::Answer done) {
  if (accessToken.empty()) return;
  // `done` runs only for an answer that worked, and the friends are asked for after it. A request
  // that can't even start is reported to the player like a failed one.
  const auto answer = [this, done = std::move(done)](const AccountReply& reply) {
    if (!reply.worked()) return failed(reply);
    if (done) done(reply);
    askFriends();
  };
  if (!requests.start(request, accessToken, answer)) failed({});
}

void ZebController::failed(const AccountReply& reply) {
  const std::string error = reply.error();
  // The service's own words are preferred; without them it counts as unreachable. A 401 instead
  // brings a refresh, and the action is not repeated, so the player is asked to try again.
  if (reply.status != 401) return display.tell(error.empty() ? UNREACHABLE : error);
  tokenRefused();
  display.tell("Connecting to your account; try again in a moment");
}
