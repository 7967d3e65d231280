// A host and its guests in one process, over the loopback.
#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "net/link/jobs.h"
#include "net/link/joining.h"
#include "net/link/session.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"

class SharedGame : public testing::Test {
 protected:
  SharedGame() {
    kx_net_interfaces({});
    Net::frames = [this] {
      frame();
      return true;
    };
  }
  ~SharedGame() override {
    sessions.clear();
    Net::stop();
    kx_net_close();
    Net::frames = [] { return true; };
  }

  // Beside those there are: the program itself has one session at a time.
  std::shared_ptr<Net::Session> kept(std::shared_ptr<Net::Session> session) {
    Net::cur = nullptr;
    sessions.push_back(session);
    return session;
  }
  std::shared_ptr<Net::Session> host(const Net::HostOptions& options = {}) {
    const auto session = kept(Net::startHost("Ann", "Willowmere", options));
    frame();
    return session;
  }
  std::shared_ptr<Net::Session> guestOf(const Net::Session& host, const Net::JoinData& player = {"Bo"}) {
    FoundGame game;
    game.address = "127.0.0.1";
    game.port = kx_sock_port(host.doors.listenSocket);
    game.name = host.galaxyName;
    return kept(Net::join(game, player, Net::Request()));
  }

  void frame() {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    for (const auto& session : sessions) session->poll(stopped.value_or(kx_time_uptime_ms()) + later);
  }
  template <class Condition>
  bool await(Condition condition) {
    return Net::await(condition, 60'000);
  }
  // The next message as its kind, ":" and its body.
  std::string next(Net::Session& session) {
    std::optional<Net::Msg> msg;
    if (!await([&] { return (msg = session.inbox.take()).has_value(); })) return "nothing came";
    if (msg->peer) peer = msg->peer;
    return msg->kind + ":" + msg->body;
  }

  int64_t later = 0;               // how far the sessions' clock is ahead
  std::optional<int64_t> stopped;  // at this time
  Net::PeerPtr peer;               // who sent the last message
  std::vector<std::shared_ptr<Net::Session>> sessions;
};
