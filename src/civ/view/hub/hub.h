// What happens across the galaxy, for its player: news, diplomacy, what other players do and the stars they
// point at. It gathers them whatever is on show; the card on the galaxy map (hub_card.h) lists them, and the
// chat is its own object. Another game begins with an empty hub.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "civ/view/events/news.h"
#include "civ/view/hub/chat.h"
#include "civ/view/hub/wrapped_text.h"
#include "gfx/canvas.h"

class Hub {
 public:
  enum Tab : int { FEED, PLAYERS, CIVS, HAZARDS };

  struct Entry {
    enum Kind { NEWS, PING, PLAYER, DIPLOMACY };
    Kind kind = NEWS;
    int seat = -1;    // of a player; the rival's id in diplomacy
    int system = -1;  // where it happened
    std::string title{}, text{};
    double day = 0;
    WrappedText lines{};
  };

  explicit Hub(CivView& view) : chat(view), view(view) {}
  void clear();  // for another game

  // ---- what happens
  void news(const News::Item& item);
  void event(std::string_view text);  // of another player's game
  void mark(int seat, int system);    // a player points at a star
  std::deque<Entry> feed;             // oldest first

  // ---- what the player does
  void open(Tab tab);
  bool onUi(int id);
  void focus(int system);  // shows it on the galaxy map
  Tab tab = FEED;
  int hazardFilter = 0;  // all, charted, mining

  // ---- what is shown
  void frame();
  std::string label() const;  // of the button that opens it
  bool isOpen() const;
  RectF place() const;  // of the card
  bool hasHazards() const;
  void drawMap(Canvas& canvas) const;  // where the others look, and what they point at
  int unread() const { return fresh; }
  std::string player(int seat) const;  // "You", or the name

  Chat chat;

 private:
  struct Mark {
    int seat, system;
    int64_t at;
  };

  void add(Entry entry);
  std::deque<Entry>::iterator latest();  // the first of those that may tell of the same thing again
  void drawPlayers(Canvas& canvas) const;
  void drawPing(Canvas& canvas, const Mark& ping, float age) const;
  void drawPin(Canvas& canvas, const Mark& ping, float x, float y, float age, float fade) const;

  CivView& view;
  std::vector<Mark> marks;  // one of a player at most
  int fresh = 0;            // entries that the player hasn't seen
};
