/*
 * Turns key and pad codes into actions, lets the player rebind them, and keeps the result between
 * runs as short text. Construction lays the saved bindings of both devices over the defaults.
 * After that padAct, stickOn and keyAct search the live table, while assign and reset change it in
 * memory only, so a change lasts beyond this run only once save is called. Code 0 marks an empty
 * slot. Assign and read both work to keep a code from meaning two things at once: a new binding
 * pushes the old holder aside, and an untouched default gives way to a saved one.
 */
#include "ui/controls.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "store/text.h"
#include "ui/input_codes.h"

// One heading for each Group, in the order of that enum; a new group needs its heading at the same
// place.
constexpr std::array<std::string_view, 4> Controls::GROUPS{"MENUS", "MAPS AND TIME", "FLYING", "SHORTCUTS"};

// The code of its key.
static constexpr int letter(char capital) { return Key::A + capital - 'A'; }
// As bits, PLAYING is 2 | 4 = 6 and ANYWHERE is 7, so one AND tells whether two actions can apply
// at the same moment.
static constexpr int PLAYING = Controls::MAP | Controls::FLYING, ANYWHERE = Controls::MENUS | PLAYING;

// clang-format off
constexpr std::array<Controls::Entry, Controls::ACT_COUNT> Controls::ACTS{{
    {"MOVE",       "Move highlight · pan · aim",     IN_MENUS,      ANYWHERE, true,  Pad::L_STICK, {}},
    {"FOCUS",      "Move between on-screen buttons", IN_MENUS,      ANYWHERE, true,  Pad::D_PAD,   {}},
    {"SCROLL",     "Scroll",                         IN_MENUS,      ANYWHERE, true,  Pad::R_STICK, {}},
    {"CONFIRM",    "Confirm",                        IN_MENUS,      MENUS,    false, Pad::A,       {}},
    {"BACK",       "Back, close, deselect",          IN_MENUS,      ANYWHERE, false, Pad::B,       {Key::ESCAPE, Key::BACKSPACE}},
    {"PREV_TAB",   "Previous tab or page",           IN_MENUS,      MENUS,    false, Pad::LB,      {}},
    {"NEXT_TAB",   "Next tab or page",               IN_MENUS,      MENUS,    false, Pad::RB,      {}},
    {"GAME_MENU",  "Pause menu",                     IN_MENUS,      ANYWHERE, false, Pad::MENU,    {}},
    {"SELECT",     "Select under the marker",        MAPS_AND_TIME, MAP,      false, Pad::A,       {}},
    {"PAN_UP",     "Pan up",                         MAPS_AND_TIME, MAP,      false, Pad::NONE,    {letter('W'), Key::UP}},
    {"PAN_DOWN",   "Pan down",                       MAPS_AND_TIME, MAP,      false, Pad::NONE,    {letter('S'), Key::DOWN}},
    {"PAN_LEFT",   "Pan left",                       MAPS_AND_TIME, MAP,      false, Pad::NONE,    {letter('A'), Key::LEFT}},
    {"PAN_RIGHT",  "Pan right",                      MAPS_AND_TIME, MAP,      false, Pad::NONE,    {letter('D'), Key::RIGHT}},
    {"ZOOM_IN",    "Zoom in",                        MAPS_AND_TIME, PLAYING,  false, Pad::RT,      {Key::PLUS, Key::PAGE_UP}},
    {"ZOOM_OUT",   "Zoom out",                       MAPS_AND_TIME, PLAYING,  false, Pad::LT,      {Key::MINUS, Key::PAGE_DOWN}},
    {"PAUSE",      "Pause or resume time",           MAPS_AND_TIME, MAP,      false, Pad::X,       {Key::SPACE}},
    {"SLOWER",     "Slower time",                    MAPS_AND_TIME, PLAYING,  false, Pad::LB,      {Key::COMMA}},
    {"FASTER",     "Faster time",                    MAPS_AND_TIME, PLAYING,  false, Pad::RB,      {Key::PERIOD}},
    {"GALAXY",     "Galaxy map",                     MAPS_AND_TIME, MAP,      false, Pad::Y,       {letter('G'), Key::TAB, letter('M')}},
    {"HOME",       "Home world",                     MAPS_AND_TIME, MAP,      false, Pad::L3,      {letter('H')}},
    {"FOLLOW",     "Follow the selected body",       MAPS_AND_TIME, MAP,      false, Pad::NONE,    {letter('F')}},
    {"FIRE",       "Launch or burn",                 IN_FLIGHT,     FLYING,   false, Pad::A,       {}},
    {"ASSIST",     "Aim Assist on or off",           IN_FLIGHT,     FLYING,   false, Pad::X,       {}},
    {"DEST_PREV",  "Previous destination",           IN_FLIGHT,     FLYING,   false, Pad::LEFT,    {}},
    {"DEST_NEXT",  "Next destination",               IN_FLIGHT,     FLYING,   false, Pad::RIGHT,   {}},
    {"LAUNCH",     "Launch a craft",                 IN_FLIGHT,     MAP,      false, Pad::NONE,    {letter('L')}},
    {"BURN",       "Burn the selected craft",        IN_FLIGHT,     MAP,      false, Pad::NONE,    {letter('B')}},
    {"EMPIRE",     "Empire",                         SHORTCUTS,     MAP,      false, Pad::VIEW,    {letter('E')}},
    {"FLEET",      "Fleet",                          SHORTCUTS,     MAP,      false, Pad::NONE,    {letter('C')}},
    {"SUPPLY",     "Supply",                         SHORTCUTS,     MAP,      false, Pad::NONE,    {letter('T')}},
    {"RESEARCH",   "Research",                       SHORTCUTS,     MAP,      false, Pad::NONE,    {letter('R')}},
    {"DIPLOMACY",  "Diplomacy",                      SHORTCUTS,     MAP,      false, Pad::NONE,    {letter('P')}},
    {"GOALS",      "Goals",                          SHORTCUTS,     MAP,      false, Pad::NONE,    {letter('O')}},
    {"GUIDE",      "Guidebook",                      SHORTCUTS,     MAP,      false, Pad::NONE,    {letter('J')}},
    {"HELP",       "Help",                           SHORTCUTS,     MAP,      false, Pad::NONE,    {Key::F1}},
    {"NEWS",       "Dismiss news, open chat",        SHORTCUTS,     MAP,      false, Pad::NONE,    {Key::ENTER}},
    {"CHAT",       "Chat command",                   SHORTCUTS,     MAP,      false, Pad::NONE,    {Key::SLASH}},
}};

// The id is what the preferences keep and what swapped compares, so renaming one drops the
// player's saved choice. The name must not be empty, since familyName answers empty for an unknown
// id.
constexpr std::array<Controls::Family, 18> Controls::FAMILIES{{
    {"xboxseries", "Xbox Series X|S"},
    {"xboxone",    "Xbox One"},
    {"xbox360",    "Xbox 360"},
    {"ps5",        "PlayStation 5"},
    {"ps4",        "PlayStation 4"},
    {"ps3",        "PlayStation 3"},
    {"vita",       "PS Vita"},
    {"psmove",     "PlayStation Move"},
    {"switch",     "Nintendo Switch"},
    {"wiiu",       "Wii U"},
    {"wii",        "Wii"},
    {"steamdeck",  "Steam Deck"},
    {"steam",      "Steam Controller"},
    {"stadia",     "Google Stadia"},
    {"luna",       "Amazon Luna"},
    {"ouya",       "Ouya"},
    {"oculus",     "Oculus Touch"},
    {"vive",       "HTC Vive"},
}};
// clang-format on

namespace {

using Act = Controls::Act;
using Row = Controls::Row;

// Indexed by the pad code itself, so the order must follow the codes in Pad; the first entry
// belongs to 0, the empty slot.
constexpr std::array<std::string_view, Pad::COUNT> INPUT_NAMES{
    "",     "A",     "B",    "X",    "Y",  "LB", "RB", "LT", "RT",   "L3",  "R3",      "Up",      "Down",
    "Left", "Right", "View", "Menu", "P1", "P2", "P3", "P4", "Misc", "Pad", "L stick", "R stick", "D-pad"};

// Names for keys outside the ranges that keyName computes. A key without a name can't be bound, so
// adding a line here also makes that key bindable. Codes that canon folds into another, such as 58
// into 57, have no line of their own.
struct KeyName {
  int code;
  std::string_view name;
};
// Letters, digits and function keys are named by their place.
// clang-format off
constexpr KeyName KEY_NAMES[] = {
    {17, "*"}, {55, ","}, {56, "."}, {68, "`"}, {69, "-"}, {71, "["}, {72, "]"}, {73, "\\"}, {74, ";"},
    {75, "'"}, {76, "/"}, {81, "+"},
    {19, "Up"}, {20, "Down"}, {21, "Left"}, {22, "Right"},
    {57, "Alt"}, {59, "Shift"}, {113, "Ctrl"}, {115, "Caps Lock"},
    {61, "Tab"}, {62, "Space"}, {66, "Enter"}, {67, "Backspace"}, {111, "Esc"}, {112, "Delete"},
    {92, "Page Up"}, {93, "Page Down"}, {122, "Home"}, {123, "End"}, {124, "Insert"},
    {Key::MIDDLE_CLICK, "Middle click"}, {Key::RIGHT_CLICK, "Right click"},
};
// clang-format on

constexpr std::string_view STORED_AS[] = {"opt.keys", "opt.pad"};  // by device
constexpr std::string_view STORED_SYMBOLS = "opt.pad.symbols";

// Every action in table order, without NO_ACT. The lookups walk it from the front, which is what
// makes the earlier action win.
constexpr auto ALL = [] {
  std::array<Act, Controls::ACT_COUNT> acts{};
  for (size_t i = 0; i < acts.size(); ++i) acts[i] = Act(i);
  return acts;
}();

// Needs a real action: NO_ACT is -1 and would index far outside the table.
const Controls::Entry& entry(Act act) { return Controls::ACTS[size_t(act)]; }
std::string quoted(Act act) { return '"' + std::string(entry(act).title) + '"'; }

// Asking for 0 finds any row with an empty slot, so 0 has to be ruled out before a lookup.
bool holds(const Row& row, int code) { return std::find(row.begin(), row.end(), code) != row.end(); }
// Bound slots only. A pad row keeps its unused third slot at 0, so it never adds to the count.
int count(const Row& row) { return int(row.size()) - int(std::count(row.begin(), row.end(), 0)); }

// Must keep at least one binding, or the player could be locked in.
bool needed(Act act, Controls::Device of) {
  // Keys need only BACK, because CONFIRM and MOVE are not offered for keys at all.
  return act == Controls::BACK ||
         (of == Controls::PAD && (act == Controls::CONFIRM || act == Controls::MOVE));
}

// Two keys never share a code; two buttons may, where their actions never meet.
bool meet(Act a, Act b, Controls::Device of) {
  // Keys ignore contexts because keyAct is not told any. On the pad, CONFIRM (1), SELECT (2) and
  // FIRE (4) have no bit in common, so all three can sit on A.
  return of == Controls::KEYS || (entry(a).contexts & entry(b).contexts) != 0;
}

// The contexts must be FLYING and nothing else to be exempt: DEST_PREV is, while ZOOM_IN, which
// also works on the map, is not.
bool usesDirections(Act act) { return !entry(act).stick && entry(act).contexts != Controls::FLYING; }

// A pad has one default, so it fills the first slot and leaves the others at 0.
Row defaults(Act act, Controls::Device of) {
  return of == Controls::PAD ? Row{entry(act).pad} : entry(act).keys;
}

// Stick actions take only whole inputs and the others only single ones: the D-pad suits FOCUS, but
// not ZOOM_IN.
bool fits(int code, Act act, Controls::Device of) {
  if (of == Controls::KEYS) return !Controls::keyName(code).empty();
  return code > 0 && code < Pad::COUNT && Pad::isWhole(code) == entry(act).stick;
}

// The position found is the action, which holds only while ACTS keeps the order of the Act enum.
// Names are matched exactly, as saved.
Act named(std::string_view name) {
  const auto found = std::find_if(Controls::ACTS.begin(), Controls::ACTS.end(),
                                  [name](const Controls::Entry& e) { return e.name == name; });
  return found == Controls::ACTS.end() ? Controls::NO_ACT : Act(found - Controls::ACTS.begin());
}

// False when a value isn't a number. One that is no input of this action leaves its slot empty.
bool readRow(std::string_view text, Act act, Controls::Device of, Row& row) {
  // Values beyond the device's slots are ignored and missing ones leave the row as it came, so the
  // caller passes a zeroed row. After false the row may be half filled and must be dropped.
  const auto values = splitText(text, ",");
  for (size_t i = 0; i < std::min(values.size(), size_t(Controls::slots(of))); ++i) {
    int code;
    if (!readInt(trimmed(values[i]), code)) return false;
    row[i] = fits(code, act, of) ? code : 0;
  }
  return true;
}

}  // namespace

// A saved family that is no longer in FAMILIES is cleared, so that family() falls back to the pad
// in use.
Controls::Controls(SharedPreferences& store) : store(store) {
  for (const Device of : {KEYS, PAD}) read(store.getString(STORED_AS[of]), of);
  symbols = store.getString(STORED_SYMBOLS);
  if (familyName(symbols).empty()) symbols.clear();
}

// Both tables and the symbols go into a single edit, so they are committed together.
void Controls::save() {
  auto edit = store.edit();
  for (const Device of : {KEYS, PAD}) edit.putString(STORED_AS[of], write(of));
  edit.putString(STORED_SYMBOLS, symbols).commit();
}

// ---- what an input means

Act Controls::padAct(int contexts, int input) const {
  // Contexts may hold several bits; one in common is enough. Stick actions are passed over here
  // because stickOn answers for them.
  for (const Act act : ALL) {
    const Entry& e = entry(act);
    if (!e.stick && (e.contexts & contexts) && holds(row(act, PAD), input)) return act;
  }
  return NO_ACT;
}

Act Controls::stickOn(int input) const {
  for (const Act act : ALL) {
    if (entry(act).stick && holds(row(act, PAD), input)) return act;
  }
  return NO_ACT;
}

Act Controls::keyAct(int key) const {
  // Folding comes first, since bindings are compared by the left twin's code. Key 0 must leave
  // early: it would match the empty slots of MOVE, the first row.
  key = canon(key);
  if (key == 0) return NO_ACT;
  for (const Act act : ALL) {
    if (holds(row(act, KEYS), key)) return act;
  }
  return NO_ACT;
}

// Goes by family(), so symbols chosen by the player count before the pad's own family. Swapping
// twice gives the input back.
int Controls::swapped(int input) const {
  if (family() != "switch" && family() != "wiiu") return input;
  switch (input) {
    case Pad::A: return Pad::B;
    case Pad::B: return Pad::A;
    case Pad::X: return Pad::Y;
    case Pad::Y: return Pad::X;
    default: return input;
  }
}

// ---- changes

std::string Controls::assign(Act act, int slot, int code, Device of) {
  // Works in three stages: clearing a slot, moving a code within the row, then taking it from
  // other actions. A refusal returns its reason and leaves the bindings as they were. The slot
  // must be below slots(of).
  auto& table = binds[of];
  Row& mine = table[size_t(act)];
  const int old = mine[size_t(slot)];
  if (code == old) return {};
  if (code == 0) {
    if (needed(act, of) && count(mine) == 1) {
      return quoted(act) + " needs at least one " + (of == PAD ? "button" : "key");
    }
    mine[size_t(slot)] = 0;
    return {};
  }

  if (of == PAD && takenWithPad(code, act)) {
    return "The whole D-pad is used for " + quoted(stickOn(Pad::D_PAD)) + ". Change that first";
  }
  // The action already has this code in another slot, so the two slots trade places and no other
  // action is touched.
  if (const auto same = std::find(mine.begin(), mine.end(), code); same != mine.end()) {
    std::swap(*same, mine[size_t(slot)]);
    return {};
  }

  // Whoever holds the code gets the old one for it, unless that would bring two together again.
  auto changed = table;
  // Actions already moved in this pass. The lookups in clashes still read the unchanged table, so
  // without this list two actions that meet could both receive the old code.
  std::vector<Act> pushed;
  std::string message;
  for (const Act other : ALL) {
    if (other == act || !meet(act, other, of)) continue;
    Row& theirs = changed[size_t(other)];
    for (int& held : theirs) {
      // Giving the whole D-pad to a stick action also takes Up, Down, Left and Right from actions
      // that would react to the same press.
      const bool partOfPad =
          of == PAD && code == Pad::D_PAD && Pad::isDirection(held) && usesDirections(other);
      if (held != code && !partOfPad) continue;
      // True when the holder can't take the old code: it is of the wrong kind, is a direction
      // covered by the D-pad, or would meet another holder. Put ZOOM_IN on A with the defaults:
      // SELECT takes RT, and so does FIRE, because those two never meet.
      const auto clashes = [&] {
        const auto meetsOther = [&](Act a) { return meet(a, other, of); };
        const auto holdsOld = [&](Act a) {
          return a != act && a != other && meetsOther(a) && holds(row(a, of), old);
        };
        return entry(act).stick != entry(other).stick || takenWithPad(old, other) ||
               std::any_of(pushed.begin(), pushed.end(), meetsOther) ||
               std::any_of(ALL.begin(), ALL.end(), holdsOld);
      };
      const int left = of == PAD && clashes() ? 0 : old;
      // A swap keeps the number of bindings, so only a plain loss can take the last one from an
      // action that needs it.
      if (left == 0 && needed(other, of) && count(theirs) == 1) {
        return quoted(other) + " needs that one. Give it another first";
      }
      held = left;
      pushed.push_back(other);
      message = left ? "Swapped with " + quoted(other) : quoted(other) + " no longer has it";
      // A key has one holder, so the row is done. A pad row may hold two directions that the D-pad
      // covers, so it is searched to the end.
      if (of == KEYS) break;
    }
  }
  // Nothing was written until every holder had agreed. The code goes in after the copy, which
  // would otherwise put the old one back; mine still refers to the same row, as the arrays are
  // copied in place.
  table = changed;
  mine[size_t(slot)] = code;
  return message;
}

// While a stick action holds the whole D-pad, its single directions are free only in flight.
bool Controls::takenWithPad(int input, Act act) const {
  return Pad::isDirection(input) && usesDirections(act) && stickOn(Pad::D_PAD) != NO_ACT;
}

void Controls::reset(Device of) {
  for (const Act act : ALL) binds[of][size_t(act)] = defaults(act, of);
}

// ---- saved bindings: NAME=code,code,code; and so on, only what differs from the defaults

std::string Controls::write(Device of) const {
  // PAUSE on F5 alone becomes "PAUSE=135,0,0;". Empty slots are written too, which keeps the
  // places and lets a fully cleared row differ from an untouched default.
  std::string text;
  for (const Act act : ALL) {
    const Row& codes = row(act, of);
    if (codes == defaults(act, of)) continue;
    text += entry(act).name;
    for (int i = 0; i < slots(of); ++i) text += (i == 0 ? '=' : ',') + std::to_string(codes[size_t(i)]);
    text += ';';
  }
  return text;
}

void Controls::read(std::string_view text, Device of) {
  // Starting from the defaults means that an action the text doesn't mention, or whose piece is
  // rejected below, still has its usual binding.
  reset(of);
  std::array<bool, ACT_COUNT> loaded{};
  for (const std::string_view piece : splitText(text, ";")) {
    const size_t equals = piece.find('=');
    if (equals == piece.npos) continue;
    const Act act = named(piece.substr(0, equals));
    Row codes{};
    // A bad piece costs only its own action. Codes are read into a separate row first, so a failed
    // read can't leave a half-filled binding behind.
    if (act == NO_ACT || !offered(act, of) || !readRow(piece.substr(equals + 1), act, of, codes)) continue;
    if (needed(act, of) && count(codes) == 0) continue;
    binds[of][size_t(act)] = codes;
    loaded[size_t(act)] = true;
  }

  // A default gives way to the same code in a binding of the player's.
  for (const Act act : ALL) {
    // With PAUSE saved on G, GALAXY loses its default G but keeps Tab and M. Saved rows are never
    // altered here.
    if (loaded[size_t(act)]) continue;
    Row& codes = binds[of][size_t(act)];
    for (const Act other : ALL) {
      if (!loaded[size_t(other)] || !meet(act, other, of)) continue;
      for (int& code : codes) {
        // Counted anew for each code, as earlier ones may just have been cleared. A needed action
        // keeps its last code even when another shares it.
        const bool last = needed(act, of) && count(codes) == 1;
        if (!last && holds(row(other, of), code)) code = 0;
      }
    }
  }
}

// ---- names

bool Controls::offered(Act act, Device of) {
  // Relies on the four PAN actions standing together in the enum; one inserted between them would
  // lose its button too.
  const bool keyOnly = act >= PAN_UP && act <= PAN_RIGHT;
  const bool padOnly = entry(act).stick || act == CONFIRM || act == SELECT || act == FIRE;
  return of == PAD ? !keyOnly : !padOnly;
}

std::string_view Controls::familyName(std::string_view id) {
  for (const Family& family : FAMILIES) {
    if (family.id == id) return family.name;
  }
  return {};
}

// Does no range check: the input must be from 0 to Pad::COUNT - 1.
std::string_view Controls::inputName(int input) { return INPUT_NAMES[size_t(input)]; }

std::string Controls::keyName(int key) {
  // Ranges whose names follow from the code: 7 is "0", 29 is "A", 135 is "F5" and 150 is "Num 6".
  // Twins such as 58 have no name here, so a pressed key goes through canon first.
  const auto within = [key](int first, int last) { return key >= first && key <= last; };
  if (within(7, 16)) return std::string(1, char('0' + key - 7));
  if (within(29, 54)) return std::string(1, char('A' + key - 29));
  if (within(131, 142)) return "F" + std::to_string(key - 130);
  if (within(144, 153)) return "Num " + std::to_string(key - 144);
  for (const KeyName& known : KEY_NAMES) {
    if (known.code == key) return std::string(known.name);
  }
  return {};
}

int Controls::canon(int key) {
  // Folds only keys that should act as one. The keypad's digits are left alone and stay bindable
  // apart from the digit row.
  switch (key) {
    case 58: return 57;  // Alt
    case 60: return Key::SHIFT;
    case 114: return Key::CONTROL;
    case 70:
    case 157: return Key::PLUS;
    case 156: return 69;  // minus
    case Key::KEYPAD_ENTER: return Key::ENTER;
    default: return key;
  }
}
