// A host and a guest of one civilization in one process, each with a view of its own, over the loopback.
#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <thread>

#include "civ/view/hud_fixture.h"
#include "net/game/coop_guest.h"
#include "net/game/coop_host.h"
#include "net/link/jobs.h"
#include "net/link/joining.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"

// Runs a host and a guest as two separate runs in one process and steps both by hand: frame()
// polls the two network sessions, then moves the two games on. SetUp starts only the host's
// session, so a test calls join(), or connect() where it need not wait, before it uses guestNet or
// the guest's session. TearDown closes both sessions before the guest's view and run go.
class CoopTest : public CivGameTest {
 protected:
  void SetUp() override {
    CivGameTest::SetUp();
    kx_net_interfaces({});
    Net::frames = [this] {
      frame();
      return true;
    };
    run->view.paused = false;
    hostNet = apart(Net::startHost("Ann", "Test", options));
    run->view.session = std::make_shared<CoopHost>(*view, hostNet);
    guestRun = std::make_unique<Run>(home / "guest");
    guest = std::make_unique<CivView>(guestRun->view);
    guestRun->view.civView = guest.get();
  }
  void TearDown() override {
    for (const auto& net : {hostNet, guestNet})
      if (net) net->close();
    // The hook from SetUp holds a pointer to this fixture, so it is replaced before the fixture is
    // gone.
    Net::frames = [] { return true; };
    guest.reset();
    guestRun.reset();
    CivGameTest::TearDown();
    kx_net_close();
  }

  // The program itself has one session at a time.
  static std::shared_ptr<Net::Session> apart(std::shared_ptr<Net::Session> session) {
    // With this cleared a second session can be started beside the first; the returned pointer is
    // what the fixture keeps it by.
    Net::cur = nullptr;
    return session;
  }
  void connect() {
    frame();
    FoundGame game;
    game.address = "127.0.0.1";
    game.port = kx_sock_port(hostNet->doors.listenSocket);
    guestNet = apart(Net::join(game, player, Net::Request()));
    guestRun->view.session = std::make_shared<CoopGuest>(*guest, guestNet, false);
  }
  void join() {
    connect();
    ASSERT_TRUE(await([this] { return guestRun->view.session->live(); }));
  }
  void frame() {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    for (const auto& net : {hostNet, guestNet})
      if (net) net->poll(kx_time_uptime_ms());
    run->steps();
    // frame() may run before the guest is made, hence this check and the one on the sessions
    // above.
    if (guestRun) guestRun->steps();
  }
  template <class Condition>
  bool await(Condition condition) {
    return Net::await(condition, 60'000);
  }
  static bool told(const SimView& sim, std::string_view text) {
    return std::ranges::any_of(sim.toasts,
                               [text](const auto& toast) { return toast.text.starts_with(text); });
  }

  Net::HostOptions options;
  Net::JoinData player{"Bo"};
  std::shared_ptr<Net::Session> hostNet, guestNet;
  std::unique_ptr<Run> guestRun;
  std::unique_ptr<CivView> guest;
};
