// What screens show of the player's account. They read one Snapshot, which never changes: the client
// publishes another when something is new.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

// One person in a list.
struct SocialFriend {
  std::string id, name;
  std::string status;    // "accepted", "incoming" ...; a search says "none" of a stranger
  std::string presence;  // where a friend is; of anybody else the status
};

namespace ZebSocial {

struct Profile {
  std::string id, username;
  bool signedIn() const { return !id.empty(); }
};

struct Invitation {
  std::string id;
  int64_t expiresAt = 0;  // milliseconds since 1970
};

struct Account {
  std::string status;  // a line for the player
  Profile profile;
  std::vector<SocialFriend> friends, searchResults;
  std::vector<Invitation> invites;  // into games, to this player, still open
};

// A sign-in under way: the player enters the code at the address, on a phone or computer.
struct Link {
  std::string userCode;  // empty until the service has given one
  std::string address, status;
  int64_t expiresAt = 0;
};

struct Conversation {
  std::string id, title;
  std::string type;      // "direct" or "group"
  bool pending = false;  // the player is invited and hasn't accepted yet
};

struct Message {
  std::string name, text;
};

struct Thread : Conversation {
  bool canManage = false;  // the player may invite others
  std::vector<Message> messages;
};

struct Messages {
  bool open = false;
  std::string status;                                      // what stands in place of a list that isn't there
  std::optional<std::vector<Conversation>> conversations;  // none until they have come
  std::optional<Thread> thread;                            // the conversation shown; none while the list is
  std::map<std::string, std::string> drafts;               // by conversation: texts that didn't get through
};

struct Snapshot {
  Account account;
  std::optional<Link> link;
  Messages messages;
};

}  // namespace ZebSocial
