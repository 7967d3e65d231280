// What the player can do with a key or a pad, and with which. The table of actions is fixed; the bindings are
// the player's own, in one table for each device, and live in the preferences.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "store/context.h"

class Controls {
 public:
  enum Device { KEYS, PAD };
  enum Context { MENUS = 1, MAP = 2, FLYING = 4 };  // where an action applies, as a bit set
  enum Group { IN_MENUS, MAPS_AND_TIME, IN_FLIGHT, SHORTCUTS };
  enum Act : int {
    NO_ACT = -1,
    MOVE,
    FOCUS,
    SCROLL,
    CONFIRM,
    BACK,
    PREV_TAB,
    NEXT_TAB,
    GAME_MENU,
    SELECT,
    PAN_UP,
    PAN_DOWN,
    PAN_LEFT,
    PAN_RIGHT,
    ZOOM_IN,
    ZOOM_OUT,
    PAUSE,
    SLOWER,
    FASTER,
    GALAXY,
    HOME,
    FOLLOW,
    FIRE,
    ASSIST,
    DEST_PREV,
    DEST_NEXT,
    LAUNCH,
    BURN,
    EMPIRE,
    FLEET,
    SUPPLY,
    RESEARCH,
    DIPLOMACY,
    GOALS,
    GUIDE,
    HELP,
    NEWS,
    CHAT,
    ACT_COUNT
  };
  static constexpr int KEY_SLOTS = 3, PAD_SLOTS = 2;
  using Row = std::array<int, KEY_SLOTS>;  // bound codes, 0 for an empty slot; the pad has no third

  struct Entry {
    std::string_view name;  // in saved bindings
    std::string_view title;
    Group group;
    int contexts;
    bool stick;  // driven by a direction
    int pad;     // the defaults
    Row keys;
  };
  struct Family {
    std::string_view id, name;
  };
  static const std::array<Entry, ACT_COUNT> ACTS;
  static const std::array<std::string_view, 4> GROUPS;
  static const std::array<Family, 18> FAMILIES;  // of pads that have button pictures of their own

  explicit Controls(SharedPreferences& store);  // as the player left them
  void save();

  // ---- what an input means; the first action of the table wins
  Act padAct(int contexts, int input) const;  // never one of a stick
  Act stickOn(int input) const;
  Act keyAct(int key) const;
  int swapped(int input) const;  // some families have A and B, X and Y the other way round
  const Row& row(Act act, Device of) const { return binds[of][size_t(act)]; }

  // ---- changes. A code may push others aside; the text tells the player, empty when there is nothing to
  // tell.
  std::string assign(Act act, int slot, int code, Device of);
  void reset(Device of);

  std::string_view title() const { return device == PAD ? "Controller" : "Keyboard & mouse"; }
  std::string_view family() const { return symbols.empty() ? padFamily : symbols; }

  Device device = KEYS;                  // used last
  std::string padFamily = "xboxseries";  // of the pad in use
  std::string symbols;                   // the family that the player chose; empty: the pad's own

  static constexpr int slots(Device of) { return of == PAD ? PAD_SLOTS : KEY_SLOTS; }
  static bool offered(Act act, Device of);                  // panning has no button, a stick no key
  static std::string_view familyName(std::string_view id);  // empty for one that isn't listed
  static std::string_view inputName(int input);
  static std::string keyName(int key);  // empty: can't be bound
  static int canon(int key);            // the left twin of a right-hand or keypad key

  // The bindings that differ from the defaults, as text.
  std::string write(Device of) const;
  void read(std::string_view text, Device of);

 private:
  bool takenWithPad(int input, Act act) const;

  std::array<std::array<Row, ACT_COUNT>, 2> binds;
  SharedPreferences& store;
};
