// Signs the player in without a password: the game shows a short code, and the player enters it on a phone or
// computer. Asks the service for the code, then every few seconds whether it has been entered.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "net/account/display.h"
#include "net/account/service.h"
#include "ui/host.h"

class DeviceLink {
 public:
  using SignedIn = std::function<void(const ZebApi::Tokens&)>;

  DeviceLink(AccountService& service, AccountDisplay& display, Host& host, SignedIn signedIn)
      : service(service), display(display), host(host), signedIn(std::move(signedIn)) {}

  bool active() const { return display.shown().link.has_value(); }
  void start(std::string_view platform, std::string_view deviceName, int64_t now);
  void end(std::string why);
  void poll(int64_t now);

 private:
  void gotCode(const AccountReply& reply);
  void gotToken(const AccountReply& reply);
  void showStatus(std::string text);

  AccountService& service;
  AccountDisplay& display;
  Host& host;
  const SignedIn signedIn;
  AccountRequests requests{service};

  std::string deviceCode;  // empty until the service has given one
  std::string waiting;     // what the card says while nothing is wrong
  int64_t now = 0, nextPoll = 0, interval = 0;
};
