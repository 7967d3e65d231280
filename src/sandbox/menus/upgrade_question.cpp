/*
 * Puts a card over the middle of the view and turns its two buttons into an answer. Laying out
 * ties each button to a command id, and the handler matches those same ids, so the two have to
 * change together; other ids go on to the base menu.
 */
#include "sandbox/menus/upgrade_question.h"

#include <algorithm>

#include "ui/command_ids.h"

void UpgradeQuestion::layOut() {
  // 540 dp wide, or the view less 12 dp on either side where that is narrower.
  const float dp = sim.density, w = std::min(float(sim.width) - 24 * dp, 540 * dp);
  const float left = (float(sim.width) - w) / 2, right = left + w, middle = float(sim.width) / 2;
  const float top = float(sim.height) / 2 - 90 * dp;
  sim.btn(0, Kind::PANEL, Icon::NONE, {}, false, left, top, right, top + 180 * dp);
  const auto line = [&](std::string_view text, float y) {
    sim.btn(0, Kind::ROW_LABEL, Icon::NONE, text, false, left + 8 * dp, y, right - 8 * dp, y + 44 * dp);
  };
  line("Are you sure you want to load this save?", top + 8 * dp);
  line("Conversion will take a moment.", top + 52 * dp);
  sim.btn(Cmd::UPGRADE_CONFIRM, Kind::ACTION, Icon::PLAY, "Convert and load", true, left + 8 * dp,
          top + 106 * dp, middle - 4 * dp, top + 162 * dp);
  sim.btn(Cmd::UPGRADE_CANCEL, Kind::ACTION, Icon::CROSS, "Cancel", false, middle + 4 * dp, top + 106 * dp,
          right - 8 * dp, top + 162 * dp);
  sim.drawBtns(sheet);
}

bool UpgradeQuestion::command(int id) {
  if (id != Cmd::UPGRADE_CONFIRM && id != Cmd::UPGRADE_CANCEL) return Menu::command(id);
  close();
  if (id == Cmd::UPGRADE_CONFIRM) sim.upgradeSlot(slot);
  return true;
}
