// What players say to each other, and the stars that they point at. A guest tells its host alone, which knows
// who speaks and decides who hears it; each copy keeps what its player hears in the hub.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "civ/view/hub/chat_channels.h"
#include "net/link/rate_limit.h"
#include "net/link/session.h"

class Coop;
class Hub;

class ChatRelay {
 public:
  static constexpr int MOST_A_SECOND = 10;  // of one player

  ChatRelay(const Coop& game, Net::Session& net, Hub& hub) : game(game), net(net), hub(hub) {}

  // ---- of the local player
  void say(std::string_view channel, std::string_view text);
  void ping(int system);

  bool hear(const Net::Msg& msg);  // false: it is no talk

 private:
  // ---- a host
  void fromGuest(const Net::Msg& msg);
  void relay(int seat, const ChatChannels::Packet& said, const Net::Peer* from);
  std::string answer(std::string_view command) const;

  // ---- a guest
  void fromHost(const Net::Msg& msg);
  void lineOf(std::string_view body);
  void plainLineOf(std::string_view body);
  void webLineOf(std::string_view body);

  void markOf(std::string_view body);

  const Coop& game;
  Net::Session& net;
  Hub& hub;
  std::map<int, RateLimit> limits;  // of guests, by seat
};
