/*
 * Lays out and runs the table in which actions get their keys or buttons. The rows in view are
 * registered as controls whose ids encode action and slot; drawRows reads the same controls back
 * to picture what is bound. onUi decodes a pressed slot by the same arithmetic and opens a
 * question, which an answer, a button, a timeout or a change of device ends. Changes go through
 * assign, a reset or a step between symbol families, and are saved at once. builtFor holds the
 * device of the rows and askedOf that of the question, so that commands and answers can be checked
 * against the device in use.
 */
#include "ui/key_map.h"

#include <algorithm>
#include <string>
#include <utility>

#include "platform/platform.h"
#include "ui/command_ids.h"
#include "ui/input_codes.h"
#include "ui/theme.h"

namespace {

constexpr int64_t ANSWER_WITHIN = 8000;  // milliseconds

// Room in the id range, not the number shown: a device may offer fewer. With more than four, the
// ids of neighbouring actions would collide.
constexpr int SLOT_IDS = 4;  // to each action
// Action 5, slot 2 gives KEY_SLOT + 22; 22 / 4 and 22 % 4 give 5 and 2 back. Slot ids must stay
// below KEYS_RESET, where clearSlot stops.
int slotId(Controls::Act act, int slot) { return Cmd::KEY_SLOT + SLOT_IDS * act + slot; }

struct MouseRow {
  std::string_view title;
  int key;
};
constexpr MouseRow MOUSE[] = {{"Select, pan, aim: pull back and let go", Key::LEFT_CLICK},
                              {"Zoom the map, scroll menus", Key::WHEEL}};

}  // namespace

// ---- the page

float KeyMap::layOut(Sheet& sheet, const RectF& list, float& scroll) {
  // The tables differ by device, so an offset into the old one would mean nothing in the new.
  if (builtFor != controls.device) scroll = 0;
  builtFor = controls.device;
  const bool pad = builtFor == Controls::PAD;

  const float dp = view.density, column = list.width();
  // Controls that were registered earlier lie before this index and are left alone by the drawing
  // below.
  const int first = view.btnCount;
  left = list.left;
  right = list.right;
  rowHeight = 48 * dp;
  // Only rows that overlap the list are registered, but y moves on for the others too, so
  // positions don't depend on what is in view.
  const auto shown = [&list](float top, float height) {
    return list.top < top + height && top < list.bottom;
  };

  rows.clear();
  float y = list.top + 4 * dp - scroll;
  const float step = rowHeight + 5 * dp;
  if (pad) {
    if (shown(y, rowHeight)) addFamilyRow(y);
    y += step;
  }
  for (size_t group = 0; group < Controls::GROUPS.size(); ++group) {
    if (shown(y + 4 * dp, 30 * dp)) {
      view.btn(0, Kind::ROW_LABEL, Icon::NONE, Controls::GROUPS[group], false, left + 4 * dp, y + 4 * dp,
               right, y + 34 * dp);
    }
    y += 34 * dp;
    if (!pad && group == Controls::IN_MENUS) {
      for (const MouseRow& row : MOUSE) {
        if (shown(y, rowHeight)) addRow({row.title, row.key, y, column - 80 * dp});
        y += step;
      }
    }
    for (int i = 0; i < Controls::ACT_COUNT; ++i) {
      const auto act = Controls::Act(i);
      // The whole table is walked once for each group, so a group's actions need not stand
      // together in ACTS.
      if (size_t(Controls::ACTS[size_t(i)].group) != group || !Controls::offered(act, builtFor)) continue;
      if (shown(y, rowHeight)) addAction(act, y);
      y += step;
    }
  }

  y += 5 * dp;
  if (shown(y, rowHeight)) {
    view.btn(Cmd::KEYS_RESET, Kind::ACTION, Icon::BARRED,
             resetting.armed() ? "Press again to reset" : "Reset to defaults", false, left, y, right,
             y + rowHeight);
  }
  // Panels go down first; drawRows then puts titles and glyphs on them.
  view.drawBtns(sheet, first);
  drawRows(sheet, first);
  // y began at list.top + 4 dp - scroll, so this leaves the content's full height, the same at any
  // scroll position.
  return y + step + scroll - list.top;
}

void KeyMap::addFamilyRow(float y) {
  const float dp = view.density, bottom = y + rowHeight;
  // No stored choice means that the symbols follow the connected pad.
  const bool own = controls.symbols.empty();
  view.btn(0, Kind::ROW_LABEL, Icon::NONE, "SYMBOLS", false, left + 4 * dp, y, left + 130 * dp, bottom).sub =
      own ? "from the controller" : "your choice";
  const std::string name(Controls::familyName(controls.family()));
  view.selector(Cmd::KEYS_FAMILY_PREV, Cmd::KEYS_FAMILY_NEXT, own ? "Auto: " + name : name, {},
                left + 136 * dp, y, right, bottom);
}

void KeyMap::addRow(const Row& row) {
  rows.push_back(row);
  view.btn(0, Kind::PANEL, Icon::NONE, {}, false, left, row.y, right, row.y + rowHeight);
}

void KeyMap::addAction(Controls::Act act, float y) {
  const float dp = view.density, slotWidth = 56 * dp;
  const int count = Controls::slots(builtFor);
  // Slots are packed against the right edge: three of them start 8 + 3 * 56 = 176 dp from it. The
  // title starts at left + 14 dp and ends 8 dp short of the first slot.
  const float slotsLeft = right - 8 * dp - float(count) * slotWidth;
  addRow({Controls::ACTS[size_t(act)].title, 0, y, slotsLeft - 22 * dp - left});
  for (int slot = 0; slot < count; ++slot) {
    const float x = slotsLeft + float(slot) * slotWidth;
    view.btn(slotId(act, slot), Kind::HIT_ONLY, Icon::NONE, {}, false, x + 2 * dp, y + 4 * dp, x + 54 * dp,
             y + rowHeight - 4 * dp);
  }
}

void KeyMap::drawRows(Sheet& sheet, int from) {
  const float dp = view.density;
  view.textPaint.textAlign = Paint::LEFT;
  for (const Row& row : rows) {
    const float middle = row.y + rowHeight / 2;
    view.fitText(row.title, row.width, 14 * dp);
    view.textPaint.color = 0xFFFFFFFF;
    sheet.drawText(row.title, left + 14 * dp, middle + 0.35f * view.textPaint.textSize, view.textPaint);
    if (row.mouse) glyphs.drawKey(sheet, row.mouse, right - 36 * dp, middle, 38 * dp);
  }
  // Any HIT_ONLY control from this index on is taken for a slot and its id decoded, so no other
  // control of the page may have that kind.
  for (int i = from; i < view.btnCount; ++i) {
    const Btn& button = view.btnPool[size_t(i)];
    if (button.kind != Kind::HIT_ONLY) continue;
    view.outline(sheet, button.rect, 0x505A6EAA, 8 * dp, dp);
    const int place = button.id - Cmd::KEY_SLOT;
    const int code = controls.row(Controls::Act(place / SLOT_IDS), builtFor)[size_t(place % SLOT_IDS)];
    // An empty slot keeps its outline, so the player still sees where to press.
    if (code == 0) continue;
    const float x = button.rect.centerX(), y = button.rect.centerY(), size = 36 * dp;
    if (builtFor == Controls::PAD)
      glyphs.drawPad(sheet, controls.family(), code, x, y, size);
    else
      glyphs.drawKey(sheet, code, x, y, size);
  }
}

bool KeyMap::onUi(int id) {
  // This needs the page's ids in one block, with KEYS_CANCEL last; whatever the cases below don't
  // name is taken for a slot.
  if (id < Cmd::KEY_SLOT || id > Cmd::KEYS_CANCEL) return false;
  if (builtFor != controls.device) return true;  // meant for a table that isn't on show any more
  switch (id) {
    case Cmd::KEYS_RESET: resetPressed(); break;
    case Cmd::KEYS_FAMILY_PREV: stepFamily(-1); break;
    case Cmd::KEYS_FAMILY_NEXT: stepFamily(1); break;
    case Cmd::KEYS_LEAVE_EMPTY:
      // Tests asking() rather than asked: a question put to another device has lapsed and mustn't
      // empty a slot.
      if (asking() != Controls::NO_ACT) assign(asked, askedSlot, 0);
      asked = Controls::NO_ACT;
      break;
    case Cmd::KEYS_CANCEL: asked = Controls::NO_ACT; break;
    default: {
      const int place = id - Cmd::KEY_SLOT;
      ask(Controls::Act(place / SLOT_IDS), place % SLOT_IDS);
    }
  }
  return true;
}

void KeyMap::resetPressed() {
  if (!resetting.confirmed()) return;
  controls.reset(builtFor);
  // The choice of symbols belongs to the pad's table, so resetting the keys leaves it alone.
  if (builtFor == Controls::PAD) controls.symbols.clear();
  controls.save();
}

// Through all families and, between the last and the first, the pad's own.
void KeyMap::stepFamily(int step) {
  const auto& families = Controls::FAMILIES;
  const int places = int(families.size()) + 1;
  const auto at = std::find_if(families.begin(), families.end(),
                               [this](const Controls::Family& f) { return f.id == controls.symbols; });
  // Place 0 is the pad's own set, and family k stands at k + 1. With three families, a step of -1
  // from 0 gives (0 - 1 + 4) % 4 = 3, the last one. An id that no family has counts as place 0.
  const int place = at == families.end() ? 0 : int(at - families.begin()) + 1;
  const int next = (place + step + places) % places;
  controls.symbols = next == 0 ? std::string_view() : families[size_t(next - 1)].id;
  controls.save();
}

// ---- the question

void KeyMap::ask(Controls::Act act, int slot) {
  // Each action has four ids, even where the device offers fewer slots, so the surplus is turned
  // away here.
  if (act >= Controls::ACT_COUNT || slot >= Controls::slots(controls.device)) return;
  asked = act;
  askedSlot = slot;
  askedOf = controls.device;
  askUntil = kx_time_now_ms() + ANSWER_WITHIN;
}

// Judged anew at each call, so a change of device hides the question even before tick clears it.
Controls::Act KeyMap::asking() const { return askedOf == controls.device ? asked : Controls::NO_ACT; }

// A key without a name is refused and the question stays open. A pad input of the wrong sort is
// swallowed, also without ending the question: a button where a whole stick is needed, or the
// reverse.
bool KeyMap::answer(int code, Controls::Device from) {
  if (asking() == Controls::NO_ACT || from != askedOf) return false;
  if (from == Controls::KEYS && Controls::keyName(code).empty()) return false;
  if (from == Controls::PAD && Pad::isWhole(code) != Controls::ACTS[size_t(asked)].stick) return true;
  // The exchange closes the question as it hands over the action, so it can't take a second input.
  assign(std::exchange(asked, Controls::NO_ACT), askedSlot, code);
  return true;
}

bool KeyMap::clearSlot(int id) {
  if (id < Cmd::KEY_SLOT || id >= Cmd::KEYS_RESET) return false;
  const int place = id - Cmd::KEY_SLOT;
  assign(Controls::Act(place / SLOT_IDS), place % SLOT_IDS, 0);
  return true;
}

// Code 0 empties the slot. Saving follows whether or not there was a message to show.
void KeyMap::assign(Controls::Act act, int slot, int code) {
  if (std::string message = controls.assign(act, slot, code, controls.device); !message.empty()) {
    view.toast(std::move(message));
  }
  controls.save();
}

void KeyMap::tick() {
  // Nothing is assigned here, so a lapsed question leaves the slot as it was.
  if (askedOf != controls.device || kx_time_now_ms() > askUntil) asked = Controls::NO_ACT;
}

bool KeyMap::layOutQuestion(Sheet& sheet) {
  if (asking() == Controls::NO_ACT) return false;
  const bool pad = askedOf == Controls::PAD;
  const float dp = view.density, w = std::min(float(view.width) - 24 * dp, 440 * dp);
  const float centre = float(view.width) / 2, x = centre - w / 2, y = float(view.height) / 2 - 90 * dp;
  view.btn(0, Kind::PANEL, Icon::NONE, {}, false, x, y, x + w, y + (pad ? 120 : 180) * dp);
  if (!pad) {
    const float top = y + 118 * dp, bottom = y + 166 * dp;
    view.btn(Cmd::KEYS_LEAVE_EMPTY, Kind::ACTION, Icon::NONE, "Leave empty", false, x + 10 * dp, top,
             centre - 5 * dp, bottom);
    view.btn(Cmd::KEYS_CANCEL, Kind::ACTION, Icon::NONE, "Cancel", false, centre + 5 * dp, top,
             x + w - 10 * dp, bottom);
  }
  view.drawBtns(sheet);

  const Controls::Entry& action = Controls::ACTS[size_t(asked)];
  // The + 1 rounds up: 7400 ms left show as 8 s and 400 ms as 1 s. The max covers a deadline that
  // passed after the last tick.
  const int64_t seconds = std::max<int64_t>(0, askUntil - kx_time_now_ms()) / 1000 + 1;
  view.textPaint.textAlign = Paint::CENTER;
  const auto line = [&](std::string_view text, float below, float size, Argb color, bool bold) {
    view.label(sheet, text, centre, y + below * dp, w - 30 * dp, size * dp, color, bold);
  };
  line(action.title, 42, 19, 0xFFFFFFFF, true);
  line(!pad           ? "Press a key"
       : action.stick ? "Push a stick or the D-pad"
                      : "Press a button",
       72, 15, VantrelTheme::PALE_TEXT, false);
  line("Keeps the old one in " + std::to_string(seconds) + " s", 96, 12, VantrelTheme::DIM_TEXT, false);
  // The paint belongs to the shared view, so its alignment is put back for the next user.
  view.textPaint.textAlign = Paint::LEFT;
  return true;
}
