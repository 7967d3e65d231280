/*
 * Builds the requests to the account service as plain values; nothing is sent here. Each function
 * picks the method, path and JSON body, and a Kind by which the controller can tell whether a
 * request of that sort is under way. Text that goes into a path or a query passes through enc()
 * first, while text in a body is left to JSONObject. Tokens for authorisation are not part of a
 * request: the controller hands them over separately when it starts one.
 */
#include <fmt/format.h>

#include "net/account/api.h"
#include "store/json.h"

namespace {

using ZebApi::Kind;
using ZebApi::Request;

constexpr std::string_view CLIENT = "vantrel-mobile";
constexpr std::string_view DEVICE_GRANT = "urn:ietf:params:oauth:grant-type:device_code";

Request get(Kind kind, std::string path) { return {kind, "GET", std::move(path), {}}; }
// A post without fields still carries an empty object as its body, whereas get() leaves the body
// unset.
Request post(Kind kind, std::string path, const JSONObject& body = {}) {
  return {kind, "POST", std::move(path), body.toString()};
}

}  // namespace

Request ZebApi::deviceCode(std::string_view platform, std::string_view deviceName) {
  return post(Kind::DEVICE_CODE, "/api/device/code",
              JSONObject().put("client_id", CLIENT).put("platform", platform).put("device_name", deviceName));
}

Request ZebApi::deviceToken(std::string_view deviceCode) {
  return post(
      Kind::DEVICE_TOKEN, "/api/device/token",
      JSONObject().put("client_id", CLIENT).put("grant_type", DEVICE_GRANT).put("device_code", deviceCode));
}

Request ZebApi::refresh(std::string_view refreshToken) {
  return post(Kind::REFRESH, "/api/mobile/token",
              JSONObject()
                  .put("grant_type", "refresh_token")
                  .put("client_id", CLIENT)
                  .put("refresh_token", refreshToken));
}

Request ZebApi::connect(std::string_view platform, std::string_view installId, std::string_view appVersion) {
  return post(Kind::ACTION, "/api/mobile/connect",
              JSONObject()
                  .put("platform", platform)
                  .put("installation_id", installId)
                  .put("app_version", appVersion));
}

Request ZebApi::disconnect() { return post(Kind::ACTION, "/api/mobile/disconnect"); }

Request ZebApi::presence(std::string_view instanceId, std::string_view status) {
  return post(Kind::PRESENCE, "/api/social/friends/presence",
              JSONObject().put("instanceId", instanceId).put("rpcStatus", status));
}

Request ZebApi::removePresence(std::string_view instanceId) {
  // Written out in full because post() fixes the method. The path is the one presence() posts to,
  // and the instance id in the body tells whose presence goes.
  return {Kind::ACTION, "DELETE", "/api/social/friends/presence",
          JSONObject().put("instanceId", instanceId).toString()};
}

Request ZebApi::friends() { return get(Kind::FRIENDS, "/api/social/friends"); }
Request ZebApi::invites() { return get(Kind::INVITES, "/api/social/invites"); }
Request ZebApi::search(std::string_view query) {
  // Unescaped, an "&" or "#" in what the player typed would cut the query short.
  return get(Kind::SEARCH, "/api/social/friends/search?q=" + enc(query));
}

Request ZebApi::addFriend(std::string_view name) {
  return post(Kind::ACTION, "/api/social/friends/request", JSONObject().put("username", name));
}
Request ZebApi::acceptFriend(std::string_view userId) {
  // Escaping also turns "/" into %2F, so an id stays one segment of the path.
  return post(Kind::ACTION, "/api/social/friends/" + enc(userId) + "/accept");
}
Request ZebApi::invite(std::string_view userId, std::string_view sessionId) {
  return post(Kind::ACTION, "/api/social/invites",
              JSONObject().put("userId", userId).put("sessionId", sessionId));
}
Request ZebApi::acceptInvite(std::string_view inviteId) {
  return post(Kind::ACTION, "/api/social/invites/" + enc(inviteId) + "/accept");
}

Request ZebApi::conversations() { return get(Kind::CONVERSATIONS, "/api/social/messages"); }
Request ZebApi::conversation(std::string_view id) {
  return get(Kind::CONVERSATION, "/api/social/messages?id=" + enc(id));
}
Request ZebApi::messageAction(std::string_view action, std::string_view conversation, std::string_view text) {
  JSONObject body;
  body.put("action", action).put("id", conversation);
  // Accepting, declining and leaving have no text, so the field is left out instead of sent empty.
  if (!text.empty()) body.put("text", text);
  return post(Kind::MESSAGE_ACTION, "/api/social/messages", body);
}

// Works byte by byte, so a UTF-8 character of several bytes becomes several escapes: "é" gives
// %C3%A9, and a space gives %20.
std::string ZebApi::enc(std::string_view text) {
  std::string out;
  for (const char c : text) {
    const bool plain = (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') ||
                       std::string_view("-._~").find(c) != std::string_view::npos;
    // Where char is signed, bytes from 0x80 up are negative. The cast to unsigned char brings them
    // back to 128..255, so that each gives exactly two hex digits.
    if (plain)
      out += c;
    else
      out += fmt::format("%{:02X}", static_cast<unsigned char>(c));
  }
  return out;
}
