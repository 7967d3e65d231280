/*
 * Builds the pause menu from a list of actions that depends on whether the game is shared and
 * whether it is a versus game, and fits the rows to the height of the window. An action's place in
 * its enum, added to Cmd::PAUSE_ACTION, is its command id, so laying out and answering agree
 * without a table. The panel class beneath it dims the page, draws the frame and the buttons, and
 * tells when another panel lies on top; the menu then lays out nothing.
 */
#include "sandbox/menus/pause_menu.h"

#include <algorithm>
#include <vector>

#include "sandbox/menus/online_commands.h"
#include "sandbox/menus/online_layer.h"
#include "sandbox/menus/options_page.h"
#include "ui/theme.h"

namespace {

enum Action { RESUME, GALAXY_MAP, SHOW_OPTIONS, TO_TITLE, PLAYERS, FRIENDS, NEARBY, DISCONNECT };

// The order is also the look: layOut draws the first entry as the main button and the last as the
// one for leaving, so the way back stays first and the way out last.
std::vector<Action> actions(const SimView& sim) {
  if (!sim.session->live()) return {RESUME, GALAXY_MAP, FRIENDS, SHOW_OPTIONS, TO_TITLE};
  if (!sim.session->vsMode()) return {RESUME, GALAXY_MAP, PLAYERS, FRIENDS, SHOW_OPTIONS, DISCONNECT};
  return {RESUME, GALAXY_MAP, PLAYERS, FRIENDS, SHOW_OPTIONS, NEARBY, DISCONNECT};
}

std::string_view labelOf(Action action, const SimView& sim) {
  switch (action) {
    case RESUME: return "Back to Game";
    case GALAXY_MAP: return "Galaxy Map";
    case SHOW_OPTIONS: return "Options";
    case TO_TITLE: return sim.savesWorld() ? "Save & Quit to Title" : "Quit to Title";
    case PLAYERS: return sim.session->vsMode() ? "Players & Alliances" : "Players";
    case FRIENDS: return "Friends & Messages";
    case NEARBY:
      return OnlineLayer::current->allowsNearby() ? "VS Spawn Placement: Friends Can Start Nearby"
                                                  : "VS Spawn Placement: Nobody Nearby";
    case DISCONNECT: return "Disconnect";
  }
  return {};
}

}  // namespace

bool PausePanel::covered() const {
  // A screen of another kind on top makes the cast null, and the panel then doesn't count as
  // covered.
  const auto* top = dynamic_cast<PausePanel*>(&sim.screens.top());
  return top && top != this;
}

void PausePanel::drawPanel(float height, std::string_view title, std::string_view sub) {
  const float dp = sim.density, w = std::min(float(sim.width) - 28 * dp, 432 * dp);
  const float x = float(sim.width) / 2, top = (float(sim.height) - height) / 2;
  // Callers place their buttons by this field, so they draw the panel before they read it.
  panel = {x - w / 2, top, x + w / 2, top + height};
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = 0xBD04050F;
  sheet.drawRect(0, 0, float(sim.width), float(sim.height), sim.fillPaint);
  sim.panel(sheet, panel, 0xFF0D1033, 16 * dp);
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, title, x, top + 34 * dp, w - 36 * dp, 24 * dp, 0xFFFFFFFF, true);
  sim.label(sheet, sub, x, top + 57 * dp, w - 36 * dp, 12 * dp, VantrelTheme::PALE_TEXT);
  sim.fillPaint.color = VantrelTheme::OUTLINE;
  sheet.drawRect(panel.left + 20 * dp, top + 69 * dp, panel.right - 20 * dp, top + 70 * dp, sim.fillPaint);
  sim.textPaint.textAlign = Paint::LEFT;
}

void PausePanel::button(int id, const RectF& r, std::string_view label, Look look) {
  const float dp = sim.density;
  // Registers just the area and its id; the look is drawn below, which is why the pressed state is
  // looked up there by hand.
  sim.btn(id, Kind::HIT_ONLY, Icon::NONE, label, false, r);
  if (look == MAIN) {
    sim.fillPaint.color = 0xFF000000;
    sim.fillPaint.setShader(VantrelTheme::primary(r));
  } else {
    sim.fillPaint.color = sim.pressedId == id ? 0xB81C2466 : VantrelTheme::PANEL;
  }
  sheet.drawRoundRect(r, 12 * dp, 12 * dp, sim.fillPaint);
  // The paint is shared, so a gradient left in it would show in later fills.
  sim.fillPaint.clearShader();
  if (look != MAIN)
    sim.outline(sheet, r, look == LEAVING ? VantrelTheme::ORANGE : VantrelTheme::OUTLINE, 12 * dp, dp);
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, label, r.centerX(), r.centerY() + 5.2f * dp, r.width() - 20 * dp, 15 * dp,
            look == MAIN      ? VantrelTheme::DARK_TEXT
            : look == LEAVING ? VantrelTheme::YELLOW
                              : 0xFFFFFFFF,
            look == MAIN);
  sim.textPaint.textAlign = Paint::LEFT;
}

void PauseMenu::layOut() {
  if (covered()) return;
  const auto shown = actions(sim);
  // The rest is all that isn't a row: 7 dp between neighbours, 84 above the first row and 28 below
  // the last. Seven actions make 42 + 112 = 154 dp.
  const float dp = sim.density, n = float(shown.size()), rest = 7 * dp * (n - 1) + 112 * dp;
  // In a window 480 dp high, seven rows get (480 - 24 - 154) / 7, about 43 dp each; with few rows
  // or much room they stop growing at 50.
  const float row = std::clamp((float(sim.height) - 24 * dp - rest) / n, 24 * dp, 50 * dp);
  const bool live = sim.session->live();
  drawPanel(n * row + rest, live ? "MULTIPLAYER" : "GAME PAUSED",
            live ? "The server continues running while this menu is open"
                 : "Your galaxy is paused until you resume");
  float y = panel.top + 84 * dp;
  for (const Action action : shown) {
    button(Cmd::PAUSE_ACTION + int(action), {panel.left + 20 * dp, y, panel.right - 20 * dp, y + row},
           labelOf(action, sim),
           action == shown.front()  ? MAIN
           : action == shown.back() ? LEAVING
                                    : PLAIN);
    y += row + 7 * dp;
  }
}

bool PauseMenu::command(int id) {
  switch (id - Cmd::PAUSE_ACTION) {
    case RESUME: return back();
    case GALAXY_MAP:
      // The menu closes even if there is no galaxy to show, and the toast then tells why no map
      // came up.
      close();
      if (sim.game.galaxy)
        sim.openGalaxy();
      else
        sim.toast("Start or load a galaxy first");
      return true;
    case SHOW_OPTIONS: sim.screens.open<OptionsPage>(sim); return true;
    case TO_TITLE: sim.openTitleMenu(); return true;
    case PLAYERS: OnlineLayer::current->openPlayers(); return true;
    case FRIENDS: OnlineLayer::current->openFriends(); return true;
    case NEARBY: OnlineLayer::current->toggleNearby(); return true;
    case DISCONNECT: OnlineLayer::current->leaveGame(); return true;
    default: return false;
  }
}
