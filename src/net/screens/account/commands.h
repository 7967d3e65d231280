// The commands of the account's panels.
#pragma once

#include "ui/command_ids.h"

namespace Cmd {
enum : int {
  // ---- friends
  FRIENDS_CLOSE = 12201,
  FRIENDS_ONLINE = 12202,
  DISCORD_LINK = 12204,
  MESSAGES = 12206,
  SIGN_IN = 12300,
  SIGN_OUT = 12301,
  FIND_FRIENDS = 12302,
  GAME_INVITES = 12304,
  SHARE_INVITE = 12305,
  FRIENDS_ROW = 12310,  // and the place in the list, as far as it goes

  // ---- messages
  MESSAGES_LIST = 12900,
  MESSAGES_PREV = 12901,
  MESSAGES_NEXT = 12902,
  MESSAGES_REFRESH = 12903,
  MESSAGE_PLAYER = 12904,
  CONVERSATION_ACCEPT = 12905,
  CONVERSATION_DECLINE = 12906,
  MESSAGE_SEND = 12907,
  MESSAGES_CLOSE = 12908,
  SERVER_CHANNEL = 12930,  // to 12932
  CONVERSATION = 12950,    // and the place on the page, to 12961
  MESSAGE_GROUP = 12980,
  CONVERSATION_LEAVE = 12981,
  CONVERSATION_INVITE = 12982,
};
}  // namespace Cmd
