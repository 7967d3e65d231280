#include "sandbox/menus/pause_menu.h"

#include <algorithm>
#include <iterator>

#include "sandbox/menus/options_page.h"
#include "ui/command_ids.h"
#include "ui/theme.h"

namespace {

enum Action { RESUME, GALAXY_MAP, SHOW_OPTIONS, TO_TITLE };
constexpr std::string_view LABELS[] = {"Back to Game", "Galaxy Map", "Options", "Save & Quit to Title"};

}  // namespace

void PauseMenu::layOut() {
  const float dp = sim.density, x = float(sim.width) / 2;
  constexpr int ROWS = int(std::size(LABELS));
  const float w = std::min(float(sim.width) - 28 * dp, 432 * dp), gaps = 7 * dp * (ROWS - 1) + 112 * dp;
  const float row = std::clamp((float(sim.height) - 24 * dp - gaps) / ROWS, 24 * dp, 50 * dp);
  const float left = (float(sim.width) - w) / 2, top = (float(sim.height) - ROWS * row - gaps) / 2;
  const RectF p(left, top, left + w, top + ROWS * row + gaps);
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = 0xBD04050F;
  sheet.drawRect(0, 0, float(sim.width), float(sim.height), sim.fillPaint);
  sim.panel(sheet, p, 0xFF0D1033, 16 * dp);
  sim.textPaint.textAlign = Paint::CENTER;
  const bool live = sim.session->live();
  sim.label(sheet, live ? "MULTIPLAYER" : "GAME PAUSED", x, p.top + 34 * dp, p.width(), 24 * dp, 0xFFFFFFFF,
            true);
  sim.label(sheet,
            live ? "The server continues running while this menu is open"
                 : "Your galaxy is paused until you resume",
            x, p.top + 57 * dp, p.width() - 36 * dp, 12 * dp, VantrelTheme::PALE_TEXT);
  sim.fillPaint.color = VantrelTheme::OUTLINE;
  sheet.drawRect(p.left + 20 * dp, p.top + 69 * dp, p.right - 20 * dp, p.top + 70 * dp, sim.fillPaint);

  for (int i = 0; i < ROWS; ++i) {
    const float y = top + 84 * dp + float(i) * (row + 7 * dp);
    const RectF r(p.left + 20 * dp, y, p.right - 20 * dp, y + row);
    const int id = Cmd::PAUSE_ACTION + i;
    sim.btn(id, Kind::HIT_ONLY, 0, {}, false, r);
    const bool first = i == 0, last = i == ROWS - 1;
    if (first) {
      sim.fillPaint.color = 0xFF000000;
      sim.fillPaint.setShader(VantrelTheme::primary(r));
    } else {
      sim.fillPaint.color = sim.pressedId == id ? 0xB81C2466 : VantrelTheme::PANEL;
    }
    sheet.drawRoundRect(r, 12 * dp, 12 * dp, sim.fillPaint);
    sim.fillPaint.clearShader();
    if (!first) sim.outline(sheet, r, last ? VantrelTheme::ORANGE : VantrelTheme::OUTLINE, 12 * dp, dp);
    sim.label(sheet, last && !sim.game.galaxy ? "Quit to Title" : LABELS[i], x, r.centerY() + 5.2f * dp,
              r.width() - 20 * dp, 15 * dp,
              first  ? VantrelTheme::DARK_TEXT
              : last ? VantrelTheme::YELLOW
                     : 0xFFFFFFFF,
              first);
  }
  sim.textPaint.textAlign = Paint::LEFT;
}

bool PauseMenu::command(int id) {
  switch (id - Cmd::PAUSE_ACTION) {
    case RESUME: return back();
    case GALAXY_MAP:
      close();
      if (sim.game.galaxy)
        sim.openGalaxy();
      else
        sim.toast("Start or load a galaxy first");
      return true;
    case SHOW_OPTIONS: sim.screens.open<OptionsPage>(sim); return true;
    case TO_TITLE: sim.openTitleMenu(); return true;
    default: return false;
  }
}
