/*
 * Builds the page of saved galaxies out of buttons and carries out their commands. layOut gives
 * each slot in view a card and a delete cross, whose ids are a base plus the slot's index in
 * sim.saves.slots. command subtracts the base to get the index back, so the list must not be
 * reordered between the two. Deleting asks for a second tap, then writes the shorter list and
 * reads it back.
 */
#include "sandbox/menus/saves_page.h"

#include <algorithm>

#include "platform/platform.h"
#include "ui/command_ids.h"

namespace {

// Whole units, rounded down: 119999 ms is still "1 min ago". A negative age, from a clock set
// back, reads "just now".
std::string ago(int64_t ms) {
  constexpr int64_t MINUTE = 60000, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
  if (ms < MINUTE) return "just now";
  if (ms < HOUR) return std::to_string(ms / MINUTE) + " min ago";
  if (ms < DAY) return std::to_string(ms / HOUR) + " h ago";
  return std::to_string(ms / DAY) + " d ago";
}

std::string describe(const SaveSlot& s) {
  if (!s.readable) return "This save can't be read";
  if (s.needsUpgrade) return "Older save - conversion required";
  // The index comes from the save, so one out of range takes the nearest name instead of reading
  // past the end.
  const auto name = [](const auto& names, int i) {
    return std::string(names[size_t(std::clamp(i, 0, int(names.size()) - 1))]);
  };
  std::string text = (s.creative ? "Creative · " : "Civilization · ") + name(Galaxy::TYPE_NAMES, s.shape) +
                     " · " + std::to_string(s.stars) + " stars · " + std::to_string(s.lifePercent) +
                     "% life · " + name(Galaxy::LANE_NAMES, s.lanesAndHazard & 15) + " lanes";
  // The low four bits hold the lanes and the rest the hazard: 482 is lanes 2 and 30% hazard, as
  // 482 = 30 * 16 + 2.
  if (s.lanesAndHazard >= 16 && s.version >= 8) {
    text += " · " + std::to_string(s.lanesAndHazard / 16) + "% hazard";
  }
  return text + "\nAt " + s.place + " · " + std::to_string(s.visited.size()) + " visited · " +
         ago(kx_time_now_ms() - s.savedAt);
}

}  // namespace

void SavesPage::layOut() {
  top("Saved Games");
  beginList(560, 12);
  const int first = sim.btnCount;
  const float dp = sim.density, left = list.left, right = list.right;
  if (sim.saves.slots.empty()) {
    sim.textPaint.textAlign = Paint::CENTER;
    sim.label(sheet, "No saved galaxies yet", list.centerX(), list.top + 36 * dp, list.width(), 13 * dp,
              0x99FFFFFF);
    sim.btn(Cmd::SINGLEPLAYER, Kind::ACTION, Icon::GALAXY, "Create a galaxy", true, left, list.top + 60 * dp,
            right, list.top + 116 * dp)
        .sub = "Your galaxies are saved automatically";
  }
  float y = list.top - listScroll;
  for (size_t i = 0; i < sim.saves.slots.size(); ++i, y += 96 * dp) {
    // A row wholly out of view gets no buttons, but i still counts it, so the ids of the others
    // stay right.
    if (y + 88 * dp <= list.top || y >= list.bottom) continue;
    const SaveSlot& slot = sim.saves.slots[i];
    sim.btn(Cmd::OPEN_SLOT + int(i), Kind::SAVE_CARD, Icon::NONE, slot.name, slot.id == sim.game.slotId, left,
            y, right, y + 88 * dp)
        .sub = describe(slot);
    const bool armed = deleting.armed(std::to_string(slot.id));
    sim.btn(Cmd::DELETE_SLOT + int(i), Kind::ROUND, Icon::CROSS, {}, armed, right - 44 * dp, y + 8 * dp,
            right - 8 * dp, y + 44 * dp);
  }
  sim.drawBtns(sheet, first);
  // Each slot takes 96 dp: a card of 88 and a gap of 8, the same step as y takes above.
  endList(96 * dp * float(sim.saves.slots.size()));
}

bool SavesPage::command(int id) {
  if (id == Cmd::SINGLEPLAYER) return sim.openCreate(), true;  // "Create a galaxy" on the empty page
  if (id >= Cmd::DELETE_SLOT && id < Cmd::DELETE_SLOT + int(sim.saves.slots.size())) {
    deleteSlot(sim.saves.slots[size_t(id - Cmd::DELETE_SLOT)]);
  } else if (id >= Cmd::OPEN_SLOT && id < Cmd::OPEN_SLOT + int(sim.saves.slots.size())) {
    sim.openSlot(sim.saves.slots[size_t(id - Cmd::OPEN_SLOT)].id);
  } else {
    return Menu::command(id);
  }
  return true;
}

// The slot is a copy because the caller passes an element of the very list that refresh renews,
// and its id and name are needed afterwards.
void SavesPage::deleteSlot(SaveSlot slot) {
  if (!sim.ownsSaves()) return;
  if (!deleting.confirmed(std::to_string(slot.id))) return sim.toast("Tap ✕ again to delete " + slot.name);
  SharedPreferences& prefs = sim.context.getSharedPreferences(SaveSlots::STORE);
  auto edit = prefs.edit();
  SaveSlots::remove(prefs, edit, slot.id);
  sim.saves.writeList(edit, -1, slot.id);
  edit.commit();
  sim.saves.refresh(prefs);
  if (sim.game.slotId == slot.id) sim.slotDeleted();
  sim.toast("Deleted " + slot.name);
}
