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
  CHIP = 8,   // the current tool
  POWER_CARD = 9,
  HEAD = 10,    // heading of a category
  ACTION = 11,  // main button of a screen
  SLIDER = 12,
  FIELD = 13,  // text that a tap edits
  ROW_LABEL = 14,
  SWITCH = 15,
  SAVE_CARD = 16,
  RES_CHIP = 17,
  PANEL = 18,
  POPOVER = 23,
  POPOVER_ROW = 24,
  HIT_ONLY = 99,  // drawn by whoever registered it
};
}  // namespace Kind

namespace Cmd {
enum : int {
  // ---- system view
  PAUSE = 1,
  SLOWER = 2,
  FASTER = 3,
  FOLLOW = 4,
  RESET = 5,
  NEXT_SCENE = 6,
  TOGGLE_TRAILS = 7,
  HELP = 8,
  HIDE_HUD = 9,
  SHOW_HUD = 10,
  TYPE_PREV = 11,
  TYPE_NEXT = 12,
  MASS_DOWN = 13,
  MASS_UP = 14,
  BODY_HEAVIER = 15,
  BODY_LIGHTER = 16,
  BODY_FOLLOW = 17,
  BODY_CLOSE = 18,
  POWERS = 19,
  TOOL_CLEAR = 20,
  POWERS_CLOSE = 21,
  POWERS_CHIP = 23,
  GALAXY = 24,
  PAUSE_MENU = 40,
  GUIDE = 41,
  PAUSE_ACTION = 50,  // to 57
  SOUND_TOGGLE = 49,
  QUICK_TOOL = 100,  // to 299
  POWER_CARD = 300,
  BODY_ACTION = 900,  // to 949

  // ---- prompt
  PROMPT_OK = 60,
  PROMPT_CANCEL = 61,
  PROMPT_FIELD = 62,

  // ---- galaxy map
  MAP_CLOSE = 25,
  MAP_LIFE_ONLY = 26,
  MAP_SURPRISE = 27,
  MAP_TRAVEL = 28,
  MAP_DESELECT = 29,
  MAP_NEW_GALAXY = 30,
  MAP_SCENE = 400,  // to 404

  // ---- title and menus
  SINGLEPLAYER = 500,
  CONTINUE = 501,
  SAVED_GALAXIES = 502,
  OPTIONS = 503,
  QUIT = 504,
  SANDBOX = 505,
  BACK = 506,  // wins every hit test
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
  SPECIES_PREV = 582,
  SPECIES_NEXT = 583,
  UPGRADE_CONFIRM = 588,
  NEW_GALAXY = 590,
  PAGE_BACK = 592,
  OPEN_SLOT = 600,    // and the place in the list, to 799
  DELETE_SLOT = 800,  // likewise, to 899

  EVENT_ACTION = 9700,  // and twice the kind of event, and 1 for the next, to 9705
  CODE_EYE = 12105,
  SHOW_FPS = 12190,
  ACCOUNT = 12200,
  OTHER_CIVS_PREV = 12500,
  OTHER_CIVS_NEXT = 12501,

  CIV_FIRST = 2000,  // from here on, they mean nothing to the sandbox

  // ---- key map
  KEY_SLOT = 70000,  // to 70499
  KEYS_RESET = 70500,
  KEYS_FAMILY_PREV = 70501,
  KEYS_FAMILY_NEXT = 70502,
  KEYS_LEAVE_EMPTY = 70503,
  KEYS_CANCEL = 70504,
};
}  // namespace Cmd
