/*
 * Turns the account service's JSON replies into the plain values that the controller and the
 * display use. Replies are read leniently: a missing text gets a default, long display texts are
 * cut, and list entries that lack what is needed are left out. Only the device code and the tokens
 * can fail as a whole, and then the result is empty. The valid...() checks at the end also serve
 * the controller, before it sends an id or trusts a stored token.
 */
#include <algorithm>

#include "net/account/api.h"
#include "store/json.h"
#include "store/text.h"

namespace {

// Tokens and ids are measured in bytes, a session id in UTF-16 units.
constexpr size_t SHORTEST_TOKEN = 43, ID_LENGTH = 32, CONVERSATION_ID_LENGTH = 36, LONGEST_SESSION = 128;
constexpr size_t LONGEST_TEXT = 512;

// No screen has room for more, whatever a service sends.
std::string shortText(const JSONObject& object, std::string_view key, std::string_view otherwise = {}) {
  return std::string(utf16Prefix(object.optString(key, otherwise), LONGEST_TEXT));
}

// Calls `read` with every object of the list under the key.
template <class Read>
void forEachObject(const JSONObject& reply, std::string_view key, Read read) {
  // A missing list counts as an empty one, and entries that aren't objects are passed over.
  const JSONArray* list = reply.optJSONArray(key);
  for (int i = 0; list && i < list->length(); ++i) {
    if (const JSONObject* object = list->optJSONObject(i)) read(*object);
  }
}

std::string presenceOf(const JSONObject& friendship) {
  const JSONObject* presence = friendship.optJSONObject("presence");
  const std::string state = presence ? presence->optString("state") : std::string();
  if (state == "online on the web") return state;
  // A missing presence or an unknown state ends here as "offline", so below this line `presence`
  // can't be null. Playing with no rpcStatus reads "online playing Vantrel - Main Menu".
  if (state != "online playing Vantrel") return "offline";
  const std::string place = shortText(*presence, "rpcStatus");
  return state + " - " + (place.empty() ? "Main Menu" : place);
}

// What the reply doesn't say stays as it is known.
ZebSocial::Conversation parseConversation(const JSONObject& reply, std::string_view self,
                                          const ZebSocial::Conversation& known) {
  // The id is taken from `known`, never from the reply, so a thread keeps the id it was asked for.
  ZebSocial::Conversation conversation = {known.id, shortText(reply, "title", known.title),
                                          shortText(reply, "type", known.type), reply.optBoolean("pending")};
  // This tests the type after the fallback, so a reply without a type is still treated as direct
  // when the known conversation is.
  const JSONArray* members = conversation.type == "direct" ? reply.optJSONArray("members") : nullptr;
  for (int i = 0; members && i < members->length(); ++i) {
    const JSONObject* member = members->optJSONObject(i);
    // The first member who isn't this player gives the name. If there is none, the title from
    // above stays.
    if (!member || member->optString("id") == self) continue;
    conversation.title = shortText(*member, "name", "Player");
    break;
  }
  return conversation;
}

}  // namespace

std::optional<ZebApi::DeviceCode> ZebApi::parseDeviceCode(const JSONObject& reply,
                                                          const std::string& linkPage) {
  DeviceCode code;
  code.deviceCode = reply.optString("device_code");
  code.userCode = shortText(reply, "user_code");
  // Without the device code there is nothing to poll with, and without the user code nothing for
  // the player to enter.
  if (code.deviceCode.empty() || code.userCode.empty()) return {};
  code.address = shortText(reply, "verification_uri", linkPage);
  code.url = shortText(reply, "verification_uri_complete", code.address + "?code=" + code.userCode);
  // Seconds become milliseconds within fixed bounds: a lifetime of 10 seconds is raised to 60,000
  // ms, and an interval of 1 second to 5,000 ms.
  code.lifetime = 1000 * std::clamp<int64_t>(reply.optLong("expires_in", 600), 60, 3600);
  code.interval = 1000 * std::clamp<int64_t>(reply.optLong("interval", 5), 5, 30);
  return code;
}

std::optional<ZebApi::Tokens> ZebApi::parseTokens(const JSONObject& reply, int64_t now) {
  Tokens tokens;
  tokens.accessToken = reply.optString("access_token");
  tokens.refreshToken = reply.optString("refresh_token");
  // A reply with just one good token is refused whole, since a session needs the access token now
  // and the refresh token later.
  if (!validToken(tokens.accessToken) || !validToken(tokens.refreshToken)) return {};
  // The life is counted from `now` and held between 30 and 900 seconds, so a reply of 3600 expires
  // at now + 900,000.
  tokens.expiresAt = now + 1000 * std::clamp<int64_t>(reply.optLong("expires_in", 900), 30, 900);
  tokens.profile = profile(reply.optJSONObject("user"));
  return tokens;
}

// Takes null for a reply that names no user and gives an empty profile. The id is under "sub" in
// some replies and under "id" in others; "sub" goes first.
ZebSocial::Profile ZebApi::profile(const JSONObject* user) {
  if (!user) return {};
  return {shortText(*user, user->opt("sub") ? "sub" : "id"), shortText(*user, "username")};
}

std::vector<SocialFriend> ZebApi::parseFriends(const JSONObject& reply) {
  std::vector<SocialFriend> friends;
  forEachObject(reply, "friends", [&](const JSONObject& friendship) {
    const JSONObject* user = friendship.optJSONObject("user");
    if (!user || !validId(user->optString("id"))) return;
    const std::string status = shortText(friendship, "status", "none");
    // Presence is shown for accepted friends only. For the others the status itself, such as
    // "none", stands in its place.
    friends.push_back({user->optString("id"), shortText(*user, "username", "Unknown user"), status,
                       status == "accepted" ? presenceOf(friendship) : status});
  });
  return friends;
}

std::vector<SocialFriend> ZebApi::parseSearch(const JSONObject& reply) {
  std::vector<SocialFriend> users;
  forEachObject(reply, "users", [&](const JSONObject& user) {
    const std::string status = shortText(user, "status", "none");
    users.push_back({shortText(user, "id"), shortText(user, "username"), status, status});
  });
  return users;
}

std::vector<ZebSocial::Invitation> ZebApi::parseInvites(const JSONObject& reply, std::string_view ownId) {
  std::vector<ZebSocial::Invitation> invites;
  forEachObject(reply, "invites", [&](const JSONObject& invite) {
    const JSONObject* recipient = invite.optJSONObject("recipient");
    // Only direct invitations to this player that are still pending pass. One without expiresAt
    // gets 0, which the controller counts as run out.
    if (!recipient || recipient->optString("id") != ownId || invite.optString("kind") != "direct" ||
        invite.optString("status") != "pending")
      return;
    invites.push_back({shortText(invite, "id"), invite.optLong("expiresAt", 0)});
  });
  return invites;
}

std::vector<ZebSocial::Conversation> ZebApi::parseConversations(const JSONObject& reply,
                                                                std::string_view self) {
  std::vector<ZebSocial::Conversation> conversations;
  forEachObject(reply, "conversations", [&](const JSONObject& conversation) {
    const std::string id = conversation.optString("id");
    // The defaults given here are what parseConversation() falls back on for a title or type that
    // the reply leaves out.
    if (validConversation(id))
      conversations.push_back(parseConversation(conversation, self, {id, "Conversation", "direct"}));
  });
  return conversations;
}

ZebSocial::Thread ZebApi::parseThread(const JSONObject& reply, std::string_view self,
                                      const ZebSocial::Conversation& known) {
  ZebSocial::Thread thread{parseConversation(reply, self, known), reply.optBoolean("canManage"), {}};
  forEachObject(reply, "messages", [&](const JSONObject& message) {
    thread.messages.push_back({shortText(message, "name"), shortText(message, "text")});
  });
  return thread;
}

bool ZebApi::validToken(std::string_view token) { return token.size() >= SHORTEST_TOKEN; }
bool ZebApi::validId(std::string_view id) { return id.size() == ID_LENGTH; }
bool ZebApi::validSession(std::string_view id) { return !id.empty() && utf16Length(id) <= LONGEST_SESSION; }
bool ZebApi::validConversation(std::string_view id) {
  // Upper-case hex digits are refused too.
  return id.size() == CONVERSATION_ID_LENGTH && id.find_first_not_of("0123456789abcdef-") == id.npos;
}
