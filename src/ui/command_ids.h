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
  BODY_LIGHTER = 15,
  BODY_HEAVIER = 16,
  BODY_FOLLOW = 17,
  BODY_CLOSE = 18,
  POWERS = 19,
  TOOL_CLEAR = 20,
  POWERS_CLOSE = 21,
  POWERS_BACKDROP = 22,
  POWERS_CHIP = 23,
  GALAXY = 24,
  PAUSE_MENU = 40,
  GUIDE = 41,
  SOUND_TOGGLE = 49,
  QUICK_TOOL = 100,  // to 299
  POWER_CARD = 300,
  BODY_ACTION = 900,  // to 949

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

  // ---- the civilization's controls and pages
  CIV_FIRST = 2000,  // from here on, they mean nothing to the sandbox
  LAUNCH_AIM = 2001,
  OPEN_RESEARCH = 2002,
  OPEN_FLEET = 2003,
  OPEN_SUPPLY = 2004,
  OPEN_GOALS = 2005,
  OPEN_EMPIRE = 2006,
  GO_HOME = 2007,
  PAGE_CLOSE = 2008,
  OPEN_DIPLOMACY = 2009,
  CRAFT_PREV = 2010,  // kind to launch
  CRAFT_NEXT = 2011,
  SITE_PREV = 2012,  // it leaves from
  SITE_NEXT = 2013,
  BURN = 2020,
  CIRCULARIZE = 2021,
  DROP = 2022,
  REFUEL = 2023,
  SCRAP = 2024,
  MINE_UPGRADE = 2025,
  LAUNCH_HERE = 2026,
  PANEL_CLOSE = 2027,
  PANEL_FOLLOW = 2028,
  AIM_CANCEL = 2029,
  FARM_UPGRADE = 2030,
  BRAKE = 2031,
  DESTINATION_PREV = 2032,
  DESTINATION_NEXT = 2033,
  AUTOPILOT = 2034,
  TUTORIAL_CLOSE = 2035,
  TUTORIAL_DONE = 2036,
  FREE_AIM = 2037,
  MINI_MAP = 2038,
  RESEARCH_BRANCH = 2040,  // to 2045
  RESEARCH_DOCTRINES = 2046,
  RESEARCH_RECOMMENDED = 2047,
  DOCTRINE = 2100,       // and 3 times the decision, and the option, to 2120
  WORLD_GO = 2200,       // to 2399, as the colonies are counted
  MARKET_TRADE = 2400,   // and 10 times the resource, and the button, to 2499
  SEND_STARSHIP = 2600,  // to the map's selected star, like all that send something
  ASCENSION_CLOSE = 2610,
  MERCHANT_GOODS = 2700,  // and 10 times the resource, and the button, to 2749
  MERCHANT_TRADE = 2750,  // opens the page
  MERCHANT_DISMISS = 2751,
  NEWS_READ = 2760,
  WORLD_OPERATION = 2770,  // to 2776
  SCOPE_MODE = 2790,       // wide or focused
  SCOPE_AIM = 2791,
  SATELLITE_KIND = 2792,
  SEND_SATELLITE = 2793,
  SEND_CREW = 2794,
  SEND_SURVEY = 2795,  // to a hazard star
  SEND_RIG = 2796,
  BUILD_WARSHIP = 2840,
  SCRAP_WARSHIP = 2841,
  RIVAL = 2850,  // and its id, to 2869
  ALL_RIVALS = 2870,
  RIVAL_OF_WORLD = 2872,  // diplomacy with the holder of the selected world
  RIVAL_OF_STAR = 2873,
  NEWS_DIPLOMACY = 2874,  // with those it is about
  DEAL = 2880,            // with the rival on show, to 2899
  MAP_REGIONS = 2948,     // shows the wild regions in full colour, or stops it
  OPEN_WEAPONS = 2949,
  GATE_POLICY = 2970,
  MOUTH_STATION = 2971,  // takes it up or leaves it
  DOCKYARD = 2982,
  ORBITAL_DOCK = 2983,
  SHIP_HULL = 2984,  // of new ships
  SHIP_WEAPON = 2985,
  SHIP_DESIGNS = 2986,
  SCHEDULE_LAUNCH = 2991,
  QUEUE_LAUNCH = 2992,    // the one captured
  OPEN_FREIGHT = 3000,    // and the system, to 4999
  OPEN_MATERIALS = 7000,  // and the resource they are dug with, to 7005
  MATERIAL = 7100,        // to 7105
  MATERIALS_BACK = 7200,
  STAR_SUPPLY = 7290,
  STORM_PIRATES = 7291,
  RUSH_WATER = 7292,
  LAUNCH_SITE_BUILD = 7293,
  KEEP_LEVEL = 7300,       // and the material, to 7305
  ORDER_MATERIAL = 7310,   // likewise, to 7315
  ORDER_RAISE = 7400,      // to 7499, as the page lists them
  ORDER_CANCEL = 7500,     // likewise, to 7599
  LOAD_RUSH = 7600,        // likewise, to 7699
  MATERIAL_SYSTEM = 7700,  // likewise, to 7899
  SITE_CANCEL = 7800,      // likewise, to 7849; the page of a system has it
  VESSEL_REFIT = 9000,     // to 9399, as the vessels are counted
  RESEARCH_TECH = 10000,   // and the technology: starts or cancels it
  DROP_PAYLOAD = 20000,    // and 4 times the target, and the payload
  PICK = 30000,            // and 60 times the group, and the option, to 30239
  PICK_COMMIT = 30250,
  PICK_CANCEL = 30251,
  PICK_SECOND = 30252,
  CIV_TAB = 30300,        // to 30304
  SUPPLY_SYSTEM = 30310,  // to 30409, as the page lists them
  SUPPLY_ORDER = 30420,   // likewise, to 30519
  SUPPLY_SITE = 30530,    // to 30629
  TABLE_SORT = 31000,     // and 10 times the table, and the column, to 31039
  WORLD_SUPPLY = 31100,   // to 31299, as the colonies are counted
  WORLD_DROP = 31300,     // likewise, to 31499
  CRAFT_GO = 31500,       // to 31799
  CRAFT_DROP = 31800,     // to 32099
  LINE_OPEN = 32100,      // to 32299, as the table lists them
  LINE_REROUTE = 32300,   // likewise, to 32499
  OPEN_ALERTS = 32600,
  ALERT = 32610,   // to 32709, as the page lists them
  RENAME = 32798,  // the civilization
  HELP_CLOSE = 32799,
  INFO_ROW = 32800,       // to 32899, as the page lists them
  CANCEL_LAUNCH = 36000,  // and the row, to 36095
  DOCK_BUILD = 40000,     // and 4 times the dockyard, and the kind of vessel, to 40199
  VESSEL_ROUTE = 40400,   // to 40799, as the vessels are counted
  VESSEL_SCRAP = 40800,   // likewise, to 41199
  VESSEL_CONVOY = 41200,  // likewise, to 41599
  VESSEL_DRIVE = 41600,   // likewise, to 41999

  // ---- technology atlas
  ATLAS_HUB = 51000,  // the centre, which stands for the next age
  ATLAS_RECOMMENDED = 51001,
  ATLAS_DOCTRINES = 51002,
  ATLAS_CENTER = 51003,
  ATLAS_ZOOM_IN = 51004,
  ATLAS_ZOOM_OUT = 51005,
  ATLAS_RESEARCH = 51006,  // of the selected technology
  ATLAS_CLOSE = 51007,
  ATLAS_OPEN = 51008,
  ATLAS_TECH = 52000,  // and the technology

  // ---- key map
  KEY_SLOT = 70000,  // to 70499
  KEYS_RESET = 70500,
  KEYS_FAMILY_PREV = 70501,
  KEYS_FAMILY_NEXT = 70502,
  KEYS_LEAVE_EMPTY = 70503,
  KEYS_CANCEL = 70504,
};
}  // namespace Cmd
