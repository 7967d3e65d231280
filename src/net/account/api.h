// What the account service is asked, and how its answers read.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "net/account/social.h"

class JSONObject;

namespace ZebApi {

enum class Kind {
  DEVICE_CODE,
  DEVICE_TOKEN,
  REFRESH,
  FRIENDS,
  INVITES,
  PRESENCE,
  SEARCH,
  CONVERSATIONS,
  CONVERSATION,
  MESSAGE_ACTION,
  ACTION,  // any other
};

struct Request {
  Kind kind;
  std::string_view method;
  std::string path;
  std::optional<std::string> body;
};

// These three carry no token.
Request deviceCode(std::string_view platform, std::string_view deviceName);
Request deviceToken(std::string_view deviceCode);
Request refresh(std::string_view refreshToken);

Request connect(std::string_view platform, std::string_view installId, std::string_view appVersion);
Request disconnect();
Request presence(std::string_view instanceId, std::string_view status);
Request removePresence(std::string_view instanceId);

Request friends();
Request invites();
Request search(std::string_view query);
Request addFriend(std::string_view name);
Request acceptFriend(std::string_view userId);
Request invite(std::string_view userId, std::string_view sessionId);
Request acceptInvite(std::string_view inviteId);

Request conversations();
Request conversation(std::string_view id);
// "accept", "decline" or "leave" it, or "send" the text to it.
Request messageAction(std::string_view action, std::string_view conversation, std::string_view text = {});

struct DeviceCode {
  std::string deviceCode, userCode;
  std::string address, url;            // where the player enters it, and the same with the code in it
  int64_t lifetime = 0, interval = 0;  // milliseconds
};
std::optional<DeviceCode> parseDeviceCode(const JSONObject& reply, const std::string& linkPage);

struct Tokens {
  std::string accessToken, refreshToken;
  int64_t expiresAt = 0;
  ZebSocial::Profile profile;
};
std::optional<Tokens> parseTokens(const JSONObject& reply, int64_t now);
ZebSocial::Profile profile(const JSONObject* user);
std::vector<SocialFriend> parseFriends(const JSONObject& reply);
std::vector<SocialFriend> parseSearch(const JSONObject& reply);
// Those that wait for this player's answer.
std::vector<ZebSocial::Invitation> parseInvites(const JSONObject& reply, std::string_view ownId);

// A direct conversation is named after the other one, so these need to know who the player is.
std::vector<ZebSocial::Conversation> parseConversations(const JSONObject& reply, std::string_view self);
ZebSocial::Thread parseThread(const JSONObject& reply, std::string_view self,
                              const ZebSocial::Conversation& known);

bool validToken(std::string_view token);
bool validId(std::string_view id);  // of a user or an invitation
bool validConversation(std::string_view id);
bool validSession(std::string_view id);
std::string enc(std::string_view text);  // for a path or a query

}  // namespace ZebApi
