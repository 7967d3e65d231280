// The menu over a running game. It stops time, unless others share the world.
#include <algorithm>

#include "sandbox/sim_view.h"
#include "ui/theme.h"

namespace {

enum Action { RESUME, GALAXY_MAP, SHOW_OPTIONS, TO_TITLE };
constexpr int ACTIONS = 4;

}  // namespace

void SimView::openGamePauseMenu() {
  if (screen != NONE || pauseOpen) return;
  cancelAim();
  menuOpen = helpOpen = false;
  pauseOpen = true;
  pauseMenu = {paused, -1};
  if (!session->live()) paused = true;
  saveGame();
}

void SimView::closeGamePauseMenu() {
  if (!pauseOpen) return;
  if (!session->live()) paused = pauseMenu.wasPaused;
  pauseOpen = false;
}

int SimView::gamePauseActions() const { return ACTIONS; }

void SimView::gamePauseAction(int index) {
  if (index < 0 || index >= ACTIONS) return;
  closeGamePauseMenu();
  switch (index) {
    case GALAXY_MAP:
      if (game.galaxy)
        openGalaxy();
      else
        toast("Start or load a galaxy first");
      break;
    case SHOW_OPTIONS:
      pages = {};
      pages.optionsFromPause = true;
      screen = OPTIONS;
      break;
    case TO_TITLE: openTitleMenu(); break;
  }
}

RectF SimView::pauseBounds() const {
  const float dp = density, w = std::min(float(width) - 28 * dp, 432 * dp);
  const float room = std::max(1.0f, float(height) - 24 * dp) - 112 * dp - 7 * dp * (ACTIONS - 1);
  const float row = std::min(std::max(24 * dp, room / ACTIONS), 50 * dp);
  const float h = ACTIONS * row + 7 * dp * (ACTIONS - 1) + 112 * dp;
  const float left = (float(width) - w) / 2, top = (float(height) - h) / 2;
  return {left, top, left + w, top + h};
}

RectF SimView::gamePauseActionBounds(int index) const {
  const RectF p = pauseBounds();
  const float dp = density, row = (p.height() - 112 * dp - 7 * dp * (ACTIONS - 1)) / ACTIONS;
  const float top = p.top + 84 * dp + float(index) * (row + 7 * dp);
  return {p.left + 20 * dp, top, p.right - 20 * dp, top + row};
}

bool SimView::gamePauseTouch(const MotionEvent& event) {
  const auto hit = [&] {
    for (int i = 0; i < ACTIONS; ++i) {
      if (gamePauseActionBounds(i).contains(event.x(), event.y())) return i;
    }
    return -1;
  };
  if (event.action == MotionEvent::DOWN) {
    pauseMenu.pressed = hit();
  } else if (event.action == MotionEvent::UP || event.action == MotionEvent::CANCEL) {
    const int pressed = std::exchange(pauseMenu.pressed, -1);
    if (event.action == MotionEvent::UP && pressed >= 0 && pressed == hit()) gamePauseAction(pressed);
  }
  return true;
}

void SimView::drawGamePauseMenu(Canvas& canvas) {
  const float dp = density, x = float(width) / 2;
  const RectF p = pauseBounds();
  fillPaint.style = Paint::FILL;
  fillPaint.color = 0xBD04050F;
  canvas.drawRect(0, 0, float(width), float(height), fillPaint);
  panel(canvas, p, 0xFF0D1033, 16 * dp);
  textPaint.textAlign = Paint::CENTER;
  const bool live = session->live();
  label(canvas, live ? "MULTIPLAYER" : "GAME PAUSED", x, p.top + 34 * dp, p.width(), 24 * dp, 0xFFFFFFFF,
        true);
  label(canvas,
        live ? "The server continues running while this menu is open"
             : "Your galaxy is paused until you resume",
        x, p.top + 57 * dp, p.width() - 36 * dp, 12 * dp, VantrelTheme::PALE_TEXT);
  fillPaint.color = VantrelTheme::OUTLINE;
  canvas.drawRect(p.left + 20 * dp, p.top + 69 * dp, p.right - 20 * dp, p.top + 70 * dp, fillPaint);

  const std::string_view labels[] = {"Back to Game", "Galaxy Map", "Options",
                                     game.galaxy ? "Save & Quit to Title" : "Quit to Title"};
  for (int i = 0; i < ACTIONS; ++i) {
    const RectF r = gamePauseActionBounds(i);
    const bool first = i == 0, last = i == ACTIONS - 1;
    if (first) {
      fillPaint.color = 0xFF000000;
      fillPaint.setShader(VantrelTheme::primary(r));
    } else {
      fillPaint.color = pauseMenu.pressed == i ? 0xB81C2466 : VantrelTheme::PANEL;
    }
    canvas.drawRoundRect(r, 12 * dp, 12 * dp, fillPaint);
    fillPaint.clearShader();
    if (!first) outline(canvas, r, last ? VantrelTheme::ORANGE : VantrelTheme::OUTLINE, 12 * dp, dp);
    label(canvas, labels[i], x, r.centerY() + 5.2f * dp, r.width() - 20 * dp, 15 * dp,
          first  ? VantrelTheme::DARK_TEXT
          : last ? VantrelTheme::YELLOW
                 : 0xFFFFFFFF,
          first);
  }
  textPaint.textAlign = Paint::LEFT;
}
