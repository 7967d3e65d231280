// Tells the player what happens in the galaxy: a card to read, a sound, the alert theme, and a pace that
// suits how grave it is.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "civ/rules/civ.h"
#include "gfx/canvas.h"

class CivView;

class News {
 public:
  enum Class : int { PLAIN, WARNING, CRISIS, BY_HEADLINE = -1 };

  explicit News(CivView& view);

  void publish(std::string_view headline, std::string_view body, Class grade = BY_HEADLINE);
  void publishOf(const Rival& rival, std::string_view headline, std::string_view body);
  void frame();  // greets others, and shows the messages that the rules have left

  void alarm(bool force = false);  // something of the player's is at risk
  bool alarmed();                  // the alert theme plays
  bool onUi(int id);

 private:
  struct Item {
    std::string headline, body;
    int rival = -1;  // that it is about
  };
  static Class gradeOf(std::string_view message);
  static void sound(std::string_view message);
  void pace(Class grade);
  void greet();
  void firstContact(const Rival& rival);
  bool drawCard(Canvas& canvas, float width);

  CivView& view;
  std::deque<Item> items;
  int64_t alarmUntil = 0, alarmEnded = 0;  // 0 never

  // Whom the player has heard of, in the game with this serial number.
  int64_t game = -1;
  std::set<int> greeted;
  std::map<int, int> proposals;  // the latest of each
};
