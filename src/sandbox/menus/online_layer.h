// Playing together, as the title and the pause menu lead there. Who stands above and can do it takes the
// place of the default, which does nothing.
#pragma once

class OnlineLayer {
 public:
  virtual ~OnlineLayer() = default;
  virtual void openMultiplayer() {}  // to host, to join and to find games
  virtual void openFriends() {}      // with their invitations and messages
  virtual void openPlayers() {}      // who shares the game, and the code that lets others in
  virtual void leaveGame() {}        // the shared one, for the title
  // Whether others may start near this player in versus games.
  virtual bool allowsNearby() const { return false; }
  virtual void toggleNearby() {}

  static OnlineLayer* current;  // never null
};
