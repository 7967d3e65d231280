/*
 * Sorts talk by the side that receives it: a guest shows what its host sends, while a host shows a
 * guest's message itself and hands it on. The local player's lines enter by say, which leads
 * straight to relay on a host and to the connection on a guest. CHAT2 carries a channel; plain
 * CHAT has none and also brings a guest's commands, whose answer goes back as ADMIN_FEEDBACK. What
 * is heard, marked or answered for the local player ends in the hub.
 */
#include "net/game/chat_relay.h"

#include <algorithm>
#include <array>

#include "civ/rules/words.h"
#include "civ/view/hub/hub.h"
#include "net/game/coop.h"
#include "net/link/player_names.h"
#include "platform/platform.h"
#include "store/text.h"

namespace {

constexpr std::array<std::string_view, 5> KINDS{"CHAT2", "CHAT", "MARK", "ADMIN_FEEDBACK", "CHAT_WEB"};

std::string lineText(int seat, const ChatChannels::Packet& said) {
  return std::to_string(seat) + '\t' + std::string(ChatChannels::KEYS[size_t(said.channel)]) + '\t' +
         said.text;
}

// Without a tab, find gives npos, and npos + 1 wraps to 0, so the whole body comes back.
std::string_view afterTab(std::string_view body) { return body.substr(body.find('\t') + 1); }

}  // namespace

// True means only that the kind belongs here: a message from a peer that isn't welcome yet, or
// that is over its limit, is dropped and still counts as handled. The standing is checked first,
// so that only welcomed seats get an entry in limits.
bool ChatRelay::hear(const Net::Msg& msg) {
  if (std::ranges::find(KINDS, msg.kind) == KINDS.end()) return false;
  if (!net.hosting)
    fromHost(msg);
  else if (msg.peer && msg.peer->standing == Net::Standing::WELCOME &&
           limits[msg.peer->seat].allows(kx_time_uptime_ms(), MOST_A_SECOND))
    fromGuest(msg);
  return true;
}

// ---- the local player

void ChatRelay::say(std::string_view channel, std::string_view text) {
  const ChatChannels::Packet said{ChatChannels::channel(channel), ChatChannels::clean(text)};
  if (net.closed || said.channel == ChatChannels::NONE || said.text.empty()) return;
  const bool command = ChatCommands::isCommand(said.text);
  if (net.hosting) {
    command ? hub.chat.system(answer(said.text)) : relay(0, said, nullptr);
  } else if (command) {
    // A command goes out as CHAT, since the host looks for commands in that kind alone and passes
    // every CHAT2 on as a line.
    net.send("CHAT", std::to_string(net.mySeat) + '\t' + said.text);
  } else {
    // Shown at once, because relay leaves out the one who spoke and the line won't come back.
    hub.chat.heard(net.mySeat, said.channel, said.text);
    net.send("CHAT2", std::string(ChatChannels::KEYS[size_t(said.channel)]) + '\t' + said.text);
  }
}

void ChatRelay::ping(int system) {
  if (net.closed) return;
  hub.mark(net.mySeat, system);
  net.send("MARK", std::to_string(net.mySeat) + '\t' + std::to_string(system));
}

// ---- a host. Whoever speaks is told by the connection, not by the message.

void ChatRelay::fromGuest(const Net::Msg& msg) {
  const int seat = msg.peer->seat;
  const std::string who = std::to_string(seat) + '\t';
  if (msg.kind == "CHAT2") {
    if (const auto said = ChatChannels::packet(msg.body)) relay(seat, *said, msg.peer.get());
  } else if (msg.kind == "MARK") {
    int32_t system;
    if (!readInt(trimmed(afterTab(msg.body)), system)) return;
    hub.mark(seat, system);
    net.broadcast("MARK", who + std::to_string(system), msg.peer.get());
  } else if (msg.kind == "CHAT") {
    const std::string text = ChatChannels::clean(afterTab(msg.body));
    if (ChatCommands::isCommand(text)) {
      // The answer goes to the one who asked, and nobody else sees the command.
      msg.peer->send("ADMIN_FEEDBACK", answer(text));
    } else if (!text.empty()) {
      plainLineOf(who + text);
      net.broadcast("CHAT", who + text, msg.peer.get());
    }
  }
}

void ChatRelay::relay(int seat, const ChatChannels::Packet& said, const Net::Peer* from) {
  // The alliance channel narrows the hearers in a versus game only; elsewhere all hear it. The
  // speaker's own seat passes as well.
  const bool allies = said.channel == ChatChannels::ALLIANCE && game.vsMode();
  const auto hears = [&](int other) { return !allies || other == seat || game.sameSide(seat, other); };
  const std::string line = lineText(seat, said);
  if (hears(0)) hub.chat.heard(seat, said.channel, said.text);
  // The loop runs over a copy, so a change to net.peers during a send can't upset it.
  for (const Net::PeerPtr& peer : std::vector(net.peers))
    if (peer.get() != from && peer->standing == Net::Standing::WELCOME && hears(peer->seat))
      peer->send("CHAT2", line);
}

std::string ChatRelay::answer(std::string_view command) const {
  // For "/help me" the space is at 5, which leaves the 4 letters after the slash. Without a space,
  // npos - 1 is still larger than any text, and substr stops at its end.
  const std::string word = lower(command.substr(1, command.find(' ') - 1));
  if (word == "help") {
    std::string text = "Commands:";
    for (const auto& [name, description] : ChatCommands::PLAYER)
      text += "\n" + std::string(name) + " - " + std::string(description);
    return text;
  }
  if (word == "players") {
    const auto players = game.roster();
    std::string text = count(int(players.size()), "player") + ": ";
    for (size_t i = 0; i < players.size(); ++i) text += (i ? ", " : "") + players[i].name;
    return text;
  }
  return "Unknown command /" + word + ". Type /help for the list";
}

// ---- a guest

void ChatRelay::fromHost(const Net::Msg& msg) {
  if (msg.kind == "CHAT2") lineOf(msg.body);
  if (msg.kind == "CHAT") plainLineOf(msg.body);
  if (msg.kind == "MARK") markOf(msg.body);
  if (msg.kind == "ADMIN_FEEDBACK") hub.chat.system(msg.body);
  if (msg.kind == "CHAT_WEB" && net.dedicatedHost && game.live()) webLineOf(msg.body);
}

void ChatRelay::lineOf(std::string_view body) {
  constexpr size_t LONGEST = 2048;
  // A line that is too long is dropped whole here, while plainLineOf cuts its text to the limit
  // and shows the rest.
  if (utf16Length(body) > LONGEST) return;
  const auto seat = Net::seatIn(body.substr(0, body.find('\t')));
  const auto said = ChatChannels::packet(afterTab(body));
  if (seat && said) hub.chat.heard(*seat, said->channel, said->text);
}

// As older games say it.
void ChatRelay::plainLineOf(std::string_view body) {
  constexpr size_t LONGEST = 160;
  const size_t tab = body.find('\t');
  const auto seat = Net::seatIn(body.substr(0, tab));
  if (!seat || tab == std::string_view::npos) return;
  const std::string text = ChatChannels::clean(utf16Prefix(body.substr(tab + 1), LONGEST));
  if (!text.empty()) hub.chat.heard(*seat, ChatChannels::GLOBAL, text);
}

// Of somebody who talks to a dedicated server without playing.
void ChatRelay::webLineOf(std::string_view body) {
  const auto fields = splitText(body, "\t", 3);
  if (fields.size() < 3) return;
  const int channel = ChatChannels::channel(fields[1]);
  std::string name = ChatChannels::clean(fields[0]), text = ChatChannels::clean(fields[2]);
  // Somebody without a seat is shown by name, so an empty name drops the line just as an empty
  // text does.
  if (channel != ChatChannels::NONE && !name.empty() && !text.empty())
    hub.chat.heard(std::move(name), channel, std::move(text));
}

void ChatRelay::markOf(std::string_view body) {
  const auto fields = splitText(body, "\t", 2);
  const auto seat = Net::seatIn(fields[0]);
  int32_t system;
  if (seat && fields.size() == 2 && readInt(trimmed(fields[1]), system)) hub.mark(*seat, system);
}
