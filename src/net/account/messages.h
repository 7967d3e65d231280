// The player's conversations with other accounts: keeps what is shown up to date while it is open, and sends
// what the player does. What was typed is never lost: it waits for its turn, and becomes its conversation's
// draft if the service doesn't take it.
#pragma once

#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "net/account/display.h"
#include "net/account/patience.h"
#include "net/account/service.h"

class AccountMessages {
 public:
  AccountMessages(AccountService& service, AccountDisplay& display) : display(display), requests(service) {}

  // For the screen.
  void open();  // with the list of conversations
  void close();
  void show(const std::string& conversation);
  void showList();
  void refresh();
  // The text may have begun as the conversation's draft; what has become one since then stays.
  void send(const std::string& conversation, std::string text, std::string_view draft = {});
  void keep(const std::string& conversation, const std::string& text, std::string_view draft);  // unsent
  void accept(const std::string& conversation) { act({"accept", conversation, {}}); }
  void decline(const std::string& conversation) { goFrom(conversation, "decline"); }
  void leave(const std::string& conversation) { goFrom(conversation, "leave"); }
  // New conversations and members go by user name, and the service looks none up for this program.
  void findPlayers(std::string_view usernames, bool group);

  // For the account's client. Without a token everything waits. False when the service refused the token.
  bool poll(const std::string& accessToken, int64_t now);
  void sessionEnded();  // what waits to be sent becomes drafts
  void forget();        // the player signed out

 private:
  struct Action {
    std::string_view name;
    std::string conversation, text;
  };

  void act(Action action);
  void goFrom(const std::string& conversation, std::string_view action);
  void actionDone(const AccountReply& reply);
  void keepDraft(const std::string& conversation, const std::string& text);
  void dropDraft(const std::string& conversation, std::string_view draft);
  void askList();
  void askThread();
  bool answered(const AccountReply& reply, bool complete);
  bool signedIn() const { return display.shown().account.profile.signedIn(); }
  void saySignedOut();

  AccountDisplay& display;
  AccountRequests requests;
  Patience patience;
  std::string account;  // whose all this is
  std::string token;
  bool refused = false;
  std::string self;            // the player's id, as conversations have it
  std::deque<Action> actions;  // the first one may be under way
  int64_t now = 0, nextPoll = 0;
};
