// The commands of the pages about playing together.
#pragma once

#include "ui/command_ids.h"

namespace Cmd {
enum : int {
  // ---- on the title
  LEAVE_GAME = 587,
  MULTIPLAYER = 591,

  // ---- hosting and joining
  HOST_PUBLIC = 578,
  HOST_PASSWORD = 579,
  HOST_GAME = 593,
  JOIN_CODE = 594,
  HOST_NEW = 596,
  HOST_SAVED = 597,
  HOST_CAPACITY = 12110,
  HOST_MODE = 12111,
  PLAYER_NAME = 12113,
  HOST_ONLINE = 12114,
  SHARE_ACCOUNT = 12160,
  KEEP_ACCOUNT = 12161,

  // ---- finding games
  FOUND_GAME = 570,  // to 573
  FOUND_PREV = 574,
  FOUND_NEXT = 575,
  RELAYS = 589,
  SERVERS = 595,
  SEARCH_GAMES = 598,
  RELAY_SERVER = 599,
  ADD_SERVER = 12140,
  ADDRESS_HOST = 12141,
  ADDRESS_PORT = 12142,
  ADDRESS_CONNECT = 12143,
  RELAYS_PREV = 12144,
  RELAYS_NEXT = 12145,
  RELAYS_REFRESH = 12146,
  ADD_RELAY = 12147,
  TOGGLE_RELAY = 12150,  // to 12152

  // ---- the players of a game, and how one begins a versus game
  PLAYERS_PREV = 12101,
  PLAYERS_NEXT = 12102,
  RENAME_OWN = 12104,  // civilization
  VS_SPECIES = 12106,  // to 12108
  VS_START = 12109,
  VS_NEAR_FRIEND = 12116,
  VS_NEARBY = 12117,
  PLAYER_DEALS = 12120,  // to 12127
  DEAL_ALLIANCE = 12130,
  DEAL_WAR = 12131,
  DEAL_ALLIANCE_WAR = 12132,
  DEAL_PEACE = 12133,
  DEAL_CHARTS = 12134,
  DEAL_COHABITATION = 12135,
  DEAL_RECON = 12136,
};
}  // namespace Cmd
