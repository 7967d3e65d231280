// Star systems that several players look at. The host's own bodies count wherever it looks itself; elsewhere
// those of the guest with the lowest seat there.
#include <algorithm>
#include <utility>

#include "civ/rules/rivals/arms.h"
#include "civ/view/events/catastrophes.h"
#include "net/game/coop_host.h"
#include "net/game/versus/vs_game.h"
#include "platform/net/sockets.h"
#include "platform/platform.h"
#include "sandbox/saves/stored_systems.h"
#include "sandbox/saves/travellers.h"
#include "store/text.h"
#include "world/bodies/host.h"

void CoopHost::systemEntered(int system) {
  pace.systemEntered();
  sentBodies.clear();
  limits.hostLooks(system);
  if (system >= 0 && watched(system)) sendToWatchers(shownBodies(true));
}

void CoopHost::systemStored(int system) {
  if (net->players() < 2 || watched(system)) return;  // who watches it has it as it is
  if (const auto stored = SystemBodies::stored(*view.sysAt(system)))
    for (const std::string& text : savedTexts({*stored})) net->broadcast("SAVED", text);
}

bool CoopHost::watched(int system) const {
  return std::ranges::any_of(net->peers, [system](const Net::PeerPtr& peer) {
    return peer->standing == Net::Standing::WELCOME && peer->open && peer->viewSystem == system;
  });
}

void CoopHost::sendToWatchers(const SystemBodies& bodies, const Peer* except) {
  const std::string text = bodies.text();
  for (const Net::PeerPtr& peer : std::vector(net->peers))
    if (peer.get() != except && peer->standing == Net::Standing::WELCOME && peer->viewSystem == bodies.system)
      peer->send("SYS", text);
}

void CoopHost::sendShownBodies() {
  const bool changed = std::exchange(abrupt, false);
  if (!watched(view.shownSystem())) return;
  SystemBodies bodies = shownBodies(false);
  if (sim.paused && !changed && bodies.lines == sentBodies) return;
  sendToWatchers(bodies);
  sentBodies = std::move(bodies.lines);
}

SystemBodies CoopHost::restingBodies(int system) const {
  Galaxy::StarSys& sys = *view.sysAt(system);
  SystemBodies there = SystemBodies::stored(sys).value_or(SystemBodies());
  there.system = system;
  there.lines = bodiesText(sim.systemBodies(sys));
  there.snap = true;
  return there;
}

void CoopHost::storeBodies(const SystemBodies& bodies) {
  bodies.store(sim.game);
  view.systemsStored();
}

// To somebody new, who begins at home. All else follows as the connection takes it.
void CoopHost::sendGalaxyTo(Peer& peer, int homeSys) {
  sendSavedSystems(peer);
  const int shown = view.shownSystem();
  if (shown >= 0) peer.send("SYS", shownBodies(true).text());
  if (homeSys == shown || !inGalaxy(homeSys)) return;
  auto home = SystemBodies::stored(*view.sysAt(homeSys));
  if (!home) return;
  home->snap = true;
  peer.send("SYS", home->text());
}

void CoopHost::sendSavedSystems(Peer& peer) {
  int& next = guests[peer.seat].savedSystem;
  const auto& systems = view.galaxy().systems;
  while (next < int(systems.size()) && kx_sock_waiting(peer.sock) < SAVED_LENGTH) {
    std::vector<SystemBodies> some;
    for (size_t length = 0; next < int(systems.size()) && length < SAVED_LENGTH; ++next) {
      auto stored = SystemBodies::stored(systems[size_t(next)]);
      if (!stored || next == view.shownSystem()) continue;
      length += stored->lines.size();
      some.push_back(std::move(*stored));
    }
    for (const std::string& text : savedTexts(some)) peer.send("SAVED", text);
  }
}

bool CoopHost::drives(const Peer& peer, int system) const {
  return std::ranges::none_of(net->peers,
                              [&](const Net::PeerPtr& other) {
                                return other->open && other->seat > 0 && other->seat < peer.seat &&
                                       other->viewSystem == system;
                              }) &&
         peer.viewSystem == system;
}

std::vector<const Civ*> CoopHost::civilizations() const {
  if (!vs) return {&view.civ()};
  std::vector<const Civ*> all;
  for (const VsProfile& player : vs->profiles) all.push_back(player.civ.get());
  return all;
}

// What the host doesn't believe the guest is shown as it was.
void CoopHost::correct(Peer& peer, int system) {
  constexpr int64_t PAUSE_MS = 1000;
  const int64_t now = kx_time_uptime_ms();
  if (now < guests[peer.seat].correctedAt + PAUSE_MS) return;
  guests[peer.seat].correctedAt = now;
  peer.send("SYS", restingBodies(system).text());
}

void CoopHost::systemBodies(const Net::Msg& msg) {
  auto told = SystemBodies::read(msg.body);
  if (!told || !inGalaxy(told->system) || told->system == view.shownSystem() ||
      !drives(*msg.peer, told->system))
    return;
  const std::vector<BodyPtr> now = sim.systemBodies(*view.sysAt(told->system));
  std::vector<BodyPtr> then = told->bodies();
  limits.keep(civilizations(), told->system, now, then);
  if (!limits.mayLose(civilizations(), told->system, now, then)) return correct(*msg.peer, told->system);
  told->lines = bodiesText(then);
  storeBodies(*told);
  sendToWatchers(*told, msg.peer.get());
}

// Worlds are struck where the host doesn't look, too. Its copy must still hold what struck, and then loses
// it: so the harm is done once, whoever looks there next. People are harmed by visitors, and by moons that
// the host's own tugs drop; anything else that falls is merely gone.
void CoopHost::struck(const Net::Msg& msg) {
  const auto told = SystemBodies::read(msg.body);
  if (!told || vs || !sim.game.civ || !inGalaxy(told->system) || told->system == view.shownSystem() ||
      !drives(*msg.peer, told->system))
    return;
  const std::vector<BodyPtr> met = told->bodies(), now = sim.systemBodies(*view.sysAt(told->system));
  if (met.size() != 2) return;
  const auto known = [&now](const Body& b) { return std::ranges::find(now, b.name, &Body::name); };
  const auto by = known(*met[0]), on = known(*met[1]);
  if (by == now.end() || on == now.end() || by == on || (*by)->isStar) return;
  const Tug* tug = view.civ().tugOn(told->system, (*by)->name);
  const bool dropped = tug && tug->mode == Arms::DROP;
  std::vector<BodyPtr> then = now;
  then.erase(then.begin() + (by - now.begin()));
  if (!dropped && !limits.mayLose(civilizations(), told->system, now, then))
    return correct(*msg.peer, told->system);

  SystemBodies there = restingBodies(told->system);
  there.lines = bodiesText(then);
  storeBodies(there);
  if (!dropped && !(*by)->visitorKind) return;
  for (const auto& [body, seen] : {std::pair(*by, met[0]), std::pair(*on, met[1])})
    body->vx = seen->vx, body->vy = seen->vy;
  const BodyPtr* star = anchorOf(then);
  view.catastrophes->struck(told->system, **by, **on, star ? star->get() : nullptr);
}

// Where a guest looks, what comes from between the stars doesn't wait for the host to look there, too.
void CoopHost::letArrive(int system) {
  Galaxy::StarSys* const sys = view.sysAt(system);
  if (!sys || sys->arrivals.empty() || system == view.shownSystem()) return;
  SystemBodies there = restingBodies(system);
  there.lines += bodiesText(takeArrivals(*sys));
  storeBodies(there);
  sendToWatchers(there);
}

void CoopHost::lookedAt(const Net::Msg& msg) {
  int32_t system;
  if (!readInt(trimmed(msg.body), system)) return;
  msg.peer->viewSystem = inGalaxy(system) ? system : -1;
  if (!inGalaxy(system)) return;
  soon();  // with the craft there
  letArrive(system);
  auto bodies = system == view.shownSystem() ? shownBodies(true) : SystemBodies::stored(*view.sysAt(system));
  if (!bodies) return;
  bodies->snap = true;
  msg.peer->send("SYS", bodies->text());
}
