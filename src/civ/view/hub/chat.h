// The talk of a shared game: what was said, on three channels, and how its player sees it. An icon stands in
// the lower left corner of the system and of the galaxy map; while the chat is closed the latest lines rise
// above it, and a tap opens the panel (chat_panel.h). Nobody is disturbed: what isn't looked at fades.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "civ/view/hub/chat_channels.h"
#include "civ/view/hub/wrapped_text.h"
#include "ui/sheet.h"
#include "ui/text_prompt.h"

class CivView;
class Screen;

class Chat {
 public:
  struct Line {
    int channel = ChatChannels::NONE;  // NONE: the game speaks, on all of them
    int seat = -1;                     // -1: a speaker without one, by name
    std::string name{}, text{};
    int64_t at = 0;  // uptime
    WrappedText lines{};
  };

  explicit Chat(CivView& view) : view(view) {}
  void clear();

  // ---- what is said
  void heard(int seat, int channel, std::string text);
  void heard(std::string name, int channel, std::string text);
  void system(std::string_view text);  // a line each
  std::deque<Line> log;                // oldest first

  // ---- what the player does
  bool onUi(int id);
  void type(std::string_view start);  // opens the field, and the panel around it
  void show(int channel);
  void wake();  // the player looks at it

  // ---- what is shown
  void frame();
  void layOut(Sheet& sheet);  // over the system and the map, once their controls are registered
  bool isOpen() const;
  TextPrompt* prompt() const;  // while the player types, else null

  // ---- for the panel
  void placeIcon();
  void drawIcon(Sheet& sheet) const;
  float drawLine(Sheet* sheet, Line& line, bool tagged, float x, float y, float width) const;  // its height
  bool drawChannel(Screen& on, int which);  // in its list, which scrolls; false: nothing was said there
  void beginFade(Sheet& sheet) const;       // until the sheet's matching restore
  float rightLimit() const;
  RectF icon;
  int channel = ChatChannels::GLOBAL;
  std::array<int, ChatChannels::COUNT> unread{};

 private:
  void add(Line line);
  void announce(const Line& line, std::string_view who);
  bool inSight() const;
  void drawLatest(Sheet& sheet);
  void send(const std::string& text);

  CivView& view;
  int64_t wokenAt = -60000, drawnAt = -60000;  // uptime
  bool onMap = false;                          // in the last frame
};
