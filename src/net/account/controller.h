// The client of the account service, "Zembrel" to players: signs in by code, keeps the session alive and the
// friends, invitations and messages up to date. The shell owns the one there is and polls it once a frame; it
// never waits. Screens read its snapshot, and call it when the player does something.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "net/account/device_link.h"
#include "net/account/display.h"
#include "net/account/messages.h"
#include "net/account/patience.h"
#include "net/account/service.h"
#include "store/context.h"
#include "ui/host.h"

class ZebController {
 public:
  struct Device {
    std::string platform, name, appVersion;
  };

  ZebController(Context& context, AccountService& service, Host& host, Device device);

  // For the shell, once a frame.
  void setPresenceStatus(std::string_view status) { presenceStatus = status; }  // what friends read
  void poll(int64_t now);
  std::string takeNotice() { return display.takeNotice(); }  // for a toast; empty when there is none
  std::string takeAcceptedSessionId();                       // a game to join; empty when there is none

  // For everybody. The token proves to a host who the player is; it is empty when there is none to use.
  std::shared_ptr<const ZebSocial::Snapshot> snapshot() { return display.snapshot(); }
  std::string activeAccessToken() const;

  // For the screens.
  bool configured() const { return !service.address().empty(); }  // else nobody can sign in
  void startDeviceLink();
  void cancelDeviceLink();
  void signOut();
  void search(std::string_view name);
  void addFriend(std::string_view name);
  void acceptFriend(std::string_view userId);
  void inviteFriend(std::string_view userId, std::string_view sessionId);
  void acceptInvite(std::string_view inviteId);
  AccountMessages& messages() { return conversations; }

 private:
  void keepSession();
  void refresh();
  void refreshed(const AccountReply& reply);
  void signedIn(const ZebApi::Tokens& tokens);
  void applyTokens(const ZebApi::Tokens& tokens);
  void tokenRefused();
  void endSession(std::string why);

  void askFriends();
  void gotFriends(const AccountReply& reply);
  void dropOldInvites();
  void act(const ZebApi::Request& request, AccountRequests::Answer done = {});
  void failed(const AccountReply& reply);

  SharedPreferences& prefs;
  const AccountService& service;
  const Device device;
  const std::string installId, instanceId;  // of this copy of the game, and of this run

  AccountDisplay display;
  AccountRequests requests;
  DeviceLink link;
  AccountMessages conversations;

  std::string accessToken;  // empty: nobody is signed in
  int64_t accessExpiresAt = 0, refreshAt = 0;
  Patience patience;
  std::string presenceStatus = "Main Menu";
  std::string acceptedSessionId;
  int64_t now = 0, lastFriends = 0, lastPresence = 0;
};
