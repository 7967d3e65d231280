// Tells the player what happens in the galaxy: a card to read, a sound, the alert theme, and a pace that
// suits how grave it is.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "civ/rules/message.h"
#include "ui/sheet.h"

class CivView;
struct Rival;

class News {
 public:
  struct Item {
    std::string headline, text;
    Message::Kind grade = Message::PLAIN;
    int system = -1;   // where it happened
    int rival = -1;    // whom it is about; its card leads to diplomacy
    int proposal = 0;  // of theirs that waits for an answer; its card goes with it
  };

  explicit News(CivView& view);

  void publish(Item item);
  void frame();  // greets others, and shows the messages that the rules have left
  // What every player of a civilization sees happen: guests have its messages from their host.
  void forAll(const std::function<void()>& act);

  void alarm(bool force = false);                   // something of the player's is at risk
  bool alarmed();                                   // the alert theme plays
  bool waiting() const { return !unread.empty(); }  // a card to read
  bool onUi(int id);

 private:
  void pace(Message::Kind grade);
  void greet();
  void dropOutdated();
  void firstContact(const Rival& rival);
  bool drawCard(Sheet& sheet);

  CivView& view;
  std::deque<Item> unread;
  int64_t alarmUntil = 0, alarmEnded = 0;  // 0 never

  // Whom the player has heard of, in the game with this serial number.
  int64_t game = -1;
  std::set<int> greeted;
  std::map<int, int> proposals;  // the latest of each
};
