// The words of the chat: its channels, the commands that players can type, and the checks that every line
// passes before it is shown or sent on.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

namespace ChatChannels {

enum : int { NONE = -1, GLOBAL, TRADING, ALLIANCE };
constexpr int COUNT = 3;
constexpr std::array<std::string_view, COUNT> KEYS{"global", "trading", "alliance"};  // between games
constexpr std::array<std::string_view, COUNT> NAMES{"Global", "Trading", "Alliance"};

struct Packet {
  int channel;
  std::string text;
};

int channel(std::string_view key);  // NONE for any other
std::string clean(
    std::string_view text);  // one line of at most 512 UTF-16 units; empty: there is nothing to say
std::optional<Packet> packet(std::string_view body);  // key, TAB and text

}  // namespace ChatChannels

namespace ChatCommands {

struct Command {
  std::string_view name, description;
};
constexpr std::array<Command, 2> PLAYER{
    {{"/help", "list the commands you can use"}, {"/players", "who is in this galaxy"}}};

inline bool isCommand(std::string_view text) { return text.size() > 1 && text.front() == '/'; }

}  // namespace ChatCommands
