// What the players of a versus game ask of one another: alliances, wars and peace, shared star charts,
// cohabitation, reconnaissance. The host alone decides; a request that doesn't fit how the two stand changes
// nothing.
#pragma once

#include <string_view>

#include "sandbox/session.h"

class VsGame;
struct VsProfile;

// One thing that a player can ask for with a button.
struct VsRequest {
  std::string_view kind;  // of the message to the host, which says the other one's seat
  std::string_view label, toast;
  void (*decide)(VsGame& game, VsProfile& from, VsProfile& to);

  static const VsRequest* find(std::string_view kind);  // or null
  // What this button is for at the moment.
  static const VsRequest& of(Session::VsAction action, const Session::Standing& standing);
};

namespace VsDiplomacy {

enum Bond { ALLIANCE, CHARTS, COHABITATION };

void offer(VsGame& game, Bond bond, VsProfile& from, VsProfile& to);
void accept(VsGame& game, Bond bond, VsProfile& by, VsProfile& of);
void end(VsGame& game, Bond bond, VsProfile& by, VsProfile& with);

void declareWar(VsGame& game, VsProfile& from, VsProfile& to, bool alliances);
void proposePeace(VsGame& game, VsProfile& from, VsProfile& to);
void acceptPeace(VsGame& game, VsProfile& by, VsProfile& of);

}  // namespace VsDiplomacy
