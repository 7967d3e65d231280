// Star systems that several players look at. The host's own bodies count wherever it looks itself; elsewhere
// those of the guest with the lowest seat there.
#include <algorithm>

#include "civ/view/events/catastrophes.h"
#include "net/game/coop_host.h"
#include "sandbox/saves/stored_systems.h"
#include "sandbox/saves/travellers.h"
#include "store/text.h"
#include "world/bodies/host.h"

void CoopHost::systemEntered(int system) {
  pace.systemEntered();
  sentBodies.clear();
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

// To somebody new.
void CoopHost::sendGalaxyTo(Peer& peer, int homeSys) {
  const int shown = view.shownSystem();
  std::vector<SystemBodies> systems;
  for (const Galaxy::StarSys& sys : view.galaxy().systems)
    if (auto stored = SystemBodies::stored(sys); stored && sys.index != shown)
      systems.push_back(std::move(*stored));
  for (const std::string& text : savedTexts(systems)) peer.send("SAVED", text);
  if (shown >= 0) peer.send("SYS", shownBodies(true).text());
  const auto home = std::ranges::find(systems, homeSys, &SystemBodies::system);
  if (home == systems.end()) return;
  home->snap = true;  // the guest begins there
  peer.send("SYS", home->text());
}

bool CoopHost::drives(const Peer& peer, int system) const {
  return std::ranges::none_of(net->peers,
                              [&](const Net::PeerPtr& other) {
                                return other->open && other->seat > 0 && other->seat < peer.seat &&
                                       other->viewSystem == system;
                              }) &&
         peer.viewSystem == system;
}

void CoopHost::systemBodies(const Net::Msg& msg) {
  const auto bodies = SystemBodies::read(msg.body);
  if (!bodies || !inGalaxy(bodies->system) || bodies->system == view.shownSystem() ||
      !drives(*msg.peer, bodies->system))
    return;
  bodies->store(sim.game);
  sendToWatchers(*bodies, msg.peer.get());
}

// Worlds are struck where the host doesn't look, too. Its copy must still hold what struck, and then loses
// it: so the harm is done once, whoever looks there next.
void CoopHost::struck(const Net::Msg& msg) {
  const auto told = SystemBodies::read(msg.body);
  if (!told || vs || !sim.game.civ || !inGalaxy(told->system) || told->system == view.shownSystem() ||
      !drives(*msg.peer, told->system))
    return;
  const std::vector<BodyPtr> met = told->bodies();
  auto there = SystemBodies::stored(*view.sysAt(told->system));
  if (!there || met.size() != 2) return;
  std::vector<BodyPtr> bodies = there->bodies();
  const auto known = std::ranges::find(bodies, met[0]->name, &Body::name);
  if (known == bodies.end() || (*known)->isStar) return;
  met[0]->visitorKind = (*known)->visitorKind;
  bodies.erase(known);
  there->lines = bodiesText(bodies);
  there->store(sim.game);
  const BodyPtr* star = anchorOf(bodies);
  view.catastrophes->struck(told->system, *met[0], *met[1], star ? star->get() : nullptr);
}

// Where a guest looks, what comes from between the stars doesn't wait for the host to look there, too.
void CoopHost::letArrive(int system) {
  Galaxy::StarSys* const sys = view.sysAt(system);
  if (!sys || sys->arrivals.empty() || system == view.shownSystem()) return;
  SystemBodies there = SystemBodies::stored(*sys).value_or(SystemBodies());
  there.system = system;
  std::vector<BodyPtr> bodies = sim.systemBodies(*sys);
  for (const BodyPtr& arrival : takeArrivals(*sys)) bodies.push_back(arrival);
  there.lines = bodiesText(bodies);
  there.snap = true;
  there.store(sim.game);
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
