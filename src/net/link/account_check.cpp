/*
 * Turns a guest's protected token into a verified account, in steps that don't hold up a frame.
 * ask() sends the public key, heardToken() opens the reply and starts the request, and
 * isVerified() polls until a status is there. peer.standing carries the progress between them, and
 * prepareAccounts() must have returned true before ask() is called.
 */
#include "net/link/account_check.h"

#include <exception>
#include <utility>

#include "net/link/host_key.h"
#include "net/link/identity.h"
#include "net/link/player_names.h"
#include "net/link/secret_box.h"
#include "platform/net/http.h"
#include "store/json.h"
#include "store/text.h"

static MultiplayerAccountCrypto::HostKey accountKey;

std::string Net::accountService;

bool Net::prepareAccounts() { return accountKey.step(); }

void Net::ask(Peer& peer) {
  peer.standing = Standing::ASKED;
  peer.send("AUTHREQ", MultiplayerAccountCrypto::publicKey(accountKey));
  peer.keepAlive();  // its player and the service may take longer than a guest bears silence
}

void Net::heardToken(Peer& peer, std::string_view text) {
  if (text.empty()) return peer.refuse("ZEB_REQUIRED");
  std::string token;
  try {
    token = MultiplayerAccountCrypto::reveal(accountKey, text);
  } catch (const std::exception&) {  // whatever it is, it's no token
    return peer.refuse("ZEB_INVALID");
  }
  peer.standing = Standing::CHECKED;
  peer.authRequest = kx_http_request("GET", accountService + "/oauth/userinfo", token);
  if (peer.authRequest < 0) peer.refuse("AUTH_UNAVAILABLE");
}

bool Net::isVerified(Peer& peer) {
  const int status = kx_http_poll_status(peer.authRequest);
  if (status == 0) return false;
  const std::string answer = kx_http_poll_body(peer.authRequest);
  kx_http_release(std::exchange(peer.authRequest, -1));
  // A 2xx answer that isn't JSON keeps AUTH_UNAVAILABLE. One that can be read but lacks an id or a
  // name becomes ZEB_INVALID.
  std::string_view refusal = status == 401 || status == 403 ? "ZEB_INVALID" : "AUTH_UNAVAILABLE";
  if (status >= 200 && status <= 299) {
    try {
      const JSONObject profile(answer);
      peer.accountId = profile.optString(profile.has("sub") ? "sub" : "id");
      peer.name = shortText(profile.optString("username"));
      peer.verified = !trimmed(peer.accountId).empty() && !peer.name.empty();
      refusal = "ZEB_INVALID";
    } catch (const JSONException&) {  // not an answer
    }
  }
  if (peer.verified) {
    // Replaces the identity that the guest gave in HELLO, before letIn() looks for an old
    // connection with it.
    peer.identity = ZebIdentity::token(peer.accountId);
  } else {
    peer.refuse(refusal);
  }
  return peer.verified;
}
