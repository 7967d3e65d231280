/*
 * Runs the part of a session that host and guest share. Each poll moves messages from the
 * connection's inbox into a queue, lets the derived class thin it out and hear them in order, and
 * then calls its frame. The rest are helpers for both sides: the pace of sending bodies, the
 * common speed and pause, and the texts and the roster for the menus.
 */
#include "net/game/coop.h"

#include <algorithm>
#include <exception>
#include <utility>

#include "civ/rules/words.h"
#include "civ/view/hub/hub.h"
#include "net/link/player_names.h"
#include "net/link/relay_line.h"
#include "platform/platform.h"
#include "sandbox/saves/stored_systems.h"
#include "store/text.h"

// The parameter has been moved from by the time talk is made, hence this->net. It relies on net
// being the first of these members to be declared.
Coop::Coop(CivView& view, std::shared_ptr<Net::Session> net)
    : net(std::move(net)), view(view), sim(view.sim), talk(*this, *this->net, *view.hub) {}

// ---- messages

void Coop::poll() {
  constexpr size_t MOST = 50;  // in a frame
  if (net->closed) return;
  // At most 50 messages wait at a time; more stay in the inbox for later frames. What can't be
  // heard yet stays in the queue, and listens is asked before each message, as the one before may
  // have changed the answer.
  while (listens() && waiting.size() < MOST) {
    std::optional<Net::Msg> msg = net->inbox.take();
    if (!msg) break;
    waiting.push_back(std::move(*msg));
  }
  skipStale(waiting);
  while (listens() && !waiting.empty()) {
    // Taken off the queue before it is heard, so that a message that throws is logged once and
    // doesn't block those behind it.
    const Net::Msg msg = std::move(waiting.front());
    waiting.pop_front();
    try {
      hear(msg);
    } catch (const std::exception& e) {
      Log::w("VantrelCoop", "msg " + msg.kind + " failed", e.what());
    }
    if (net->closed) return;
  }
  frame(kx_time_uptime_ms());
}

void Coop::told(const std::string& body) {
  constexpr size_t LONGEST = 512;
  const std::string text = Net::clean(utf16Prefix(body, LONGEST));
  if (trimmed(text).empty()) return;
  sim.toast(text);
  view.hub->event(text);
}

// The result is copied into a string, so it outlives the local buffer that is lent to Civ::say.
std::string Coop::worded(std::string_view text) const {
  std::string reworded;
  return std::string(sim.game.civ ? Civ::say(view.civ().species, text, reworded) : text);
}

SystemBodies Coop::shownBodies(bool snap) const {
  return {view.shownSystem(), sim.scene.time, snap, bodiesText(sim.scene.bodies)};
}

// After a send at 1000 the next is due at 1250, or at 1070 if abrupt is set. The flag isn't
// cleared here: a caller that leaves it set gets a send every 70 ms.
bool Coop::bodiesDue(int64_t now) {
  constexpr int64_t EVERY_MS = 250, ABRUPT_MS = 70;
  if (now < bodiesAt && !(abrupt && now >= bodiesAt - EVERY_MS + ABRUPT_MS)) return false;
  bodiesAt = now + EVERY_MS;
  return true;
}

// ---- time

double Coop::frameScale() { return pace.frameScale(kx_time_uptime_ns()); }

// The state is compared after the clamp, so a speed beyond the last one counts as no change when
// the last is already set. The list of speeds mustn't be empty.
bool Coop::setTime(int speed, bool paused) {
  const Time before = time();
  sim.speedIndex = std::clamp(speed, 0, int(sim.speeds().size()) - 1);
  sim.paused = paused;
  return !(time() == before);
}

// When pause and speed change together, only the pause is told.
void Coop::tellTime(std::string_view player, const Time& before) {
  const std::string who(player);
  if (sim.paused != before.paused)
    sim.toast(who + (sim.paused ? " paused the game" : " resumed the game"));
  else if (sim.speedIndex != before.speed)
    sim.toast(who + " set speed to " + speedLabel(sim.speed()) + "/s");
}

// ---- what is shown of it

std::string Coop::codePlace() const { return vsMode() ? "Menu > Players & Alliances" : "Menu > Players"; }

std::string Coop::status() const {
  const std::string kind = vsMode() ? "VS." : "Co-op";
  if (net->hosting) {
    return kind + " host · " + (net->roomCode ? "online" : "Wi-Fi only") + " · " +
           count(net->players(), "player");
  }
  return kind + " · " + net->playerName(net->mySeat) +
         (net->dedicatedHost ? " on " + net->galaxyName : " in " + net->hostName + "'s game");
}

std::string Coop::details() const {
  if (!net->hosting) {
    if (vsMode())
      return "VS. with " + net->hostName +
             " · each civilization has its own species, resources and research; alliances share exploration. "
             "The server code is in " +
             codePlace();
    return "Co-op with " + net->hostName + " · resources and research are shared. The server code is in " +
           codePlace() + ". Use Menu > Disconnect to leave";
  }
  const std::string codes = "Your codes are in " + codePlace() + ".";
  if (net->roomCode) return "Friends anywhere can join through your relay server. " + codes;
  std::string relay;
  if (Net::relaySocketAddr0())
    relay = net->relayStatus.empty() ? "Connecting to the relay... " : "Relay: " + net->relayStatus + ". ";
  return relay + codes + " Online play isn't available on this network";
}

// Lines hold a seat and a name, split by a tab. One without a readable seat is skipped, and a
// missing name is made from the seat. The own seat is marked as such before the server's is
// considered.
std::vector<Session::Player> Coop::roster() const {
  std::vector<Player> players;
  for (const std::string& line : net->roster()) {
    const auto fields = splitText(line, "\t", 2);
    const auto seat = Net::seatIn(fields[0]);
    if (!seat) continue;
    const auto civilization = civNames.find(*seat);
    players.push_back({*seat,
                       fields.size() < 2 ? Net::pname(*seat, net->dedicatedHost) : std::string(fields[1]),
                       civilization == civNames.end() ? std::string() : civilization->second,
                       *seat == net->mySeat               ? Player::SELF
                       : *seat == 0 && net->dedicatedHost ? Player::SERVER
                                                          : Player::OTHER});
  }
  return players;
}
