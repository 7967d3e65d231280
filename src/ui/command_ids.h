// Every number that names a control's look or a command, once. Commands share one space of integers: below
// 2000 the system view and the menus, from 51000 the research map, from 70000 the key map, the rest belongs
// to the civilization's screens.
#pragma once

namespace Kind {
enum : int {
  TILE = 0,   // icon above a label
  ROUND = 1,  // round icon
  PILL = 2,   // text, icon and text, or icon alone
  VALUE = 3,  // text under a caption
  PLATE = 4,  // nothing: keeps hits from what lies behind
  BAR = 5,    // top-bar button
  HINT = 6,   // up to three lines
  TITLE = 7,  // title and subtitle
  CHIP = 8,   // a tool in the power row
  POWER_CARD = 9,
  HEAD = 10,        // header of a category
  MENU_FIRST = 11,  // 11 to 16 and 18: buttons of the menu screens
  SWITCH = 15,
  MENU_LAST = 16,
  RES_CHIP = 17,
  ROW = 18,
  SOCIAL = 23,
  SOCIAL_SMALL = 24,
  HIT_ONLY = 99,  // drawn by whoever registered it
};
}  // namespace Kind

namespace Cmd {
enum : int {
  // System view and map; ranges hold an index.
  BODY_PANEL_CLOSE = 18,
  TOOL_CLEAR = 20,
  OPEN_GALAXY = 24,
  OPEN_MENU = 40,
  OPEN_GUIDE = 41,
  QUICK_TOOL = 100,   // to 299
  BODY_ACTION = 900,  // to 949

  // Title and menus.
  SINGLEPLAYER = 500,
  CONTINUE = 501,
  SAVED_GALAXIES = 502,
  OPTIONS = 503,
  QUIT = 504,
  SANDBOX = 505,
  BACK = 506,
  GALAXY_NAME = 510,
  GALAXY_NAME_DICE = 511,
  GALAXY_TYPE_PREV = 512,
  GALAXY_TYPE_NEXT = 513,
  STARS_SLIDER = 514,
  LIFE_SLIDER = 515,
  LANES_PREV = 516,
  LANES_NEXT = 517,
  SEED_DICE = 518,
  CREATE_GALAXY = 519,
  TRAILS = 530,
  LABELS = 531,
  WIND = 532,
  QUALITY_PREV = 533,
  QUALITY_NEXT = 534,
  DELETE_ALL_SAVES = 535,
  MUSIC = 536,
  SOUND = 537,
  CREDITS = 538,
  KEY_MAP = 539,
  HAZARD_PREV = 545,
  HAZARD_NEXT = 546,
  VOL_MASTER = 547,
  VOL_MUSIC = 548,
  VOL_SFX = 549,
  UPGRADE_CANCEL = 569,
  REVEAL_MAP_OFF = 580,
  REVEAL_MAP_ON = 581,
  UPGRADE_CONFIRM = 588,
  NEW_GALAXY = 590,
  PAGE_BACK = 592,
  OPEN_SLOT = 600,  // to 799

  CODE_EYE = 12105,
  SHOW_FPS = 12190,
  ACCOUNT = 12200,

  // Key map: slot s of action a is KEY_SLOT + 4a + s or as its page lays them out.
  KEY_SLOT = 70000,
  KEYS_RESET = 70500,
  KEYS_FAMILY_PREV = 70501,
  KEYS_FAMILY_NEXT = 70502,
  KEYS_LEAVE_EMPTY = 70503,
  KEYS_CANCEL = 70504,
};
}  // namespace Cmd
