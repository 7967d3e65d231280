/*
 * Serves as the screen of the star-system view and decides who gets layout and input. While a
 * civilization is active its view comes first, and what it does not take goes on to the
 * simulation; otherwise the sandbox's own controls are laid out and drawn here. That layout runs
 * from the top bar through the status to either the body panel or the tool, clock and power rows,
 * and adds buttons to the pool of the simulation before drawing them.
 */
#include "sandbox/hud/system_screen.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/words.h"
#include "sandbox/scene/names.h"
#include "sandbox/tool_ids.h"
#include "ui/command_ids.h"

namespace {

using enum ToolId::Id;

}  // namespace

void SystemScreen::layOut() {
  if (sim.civActive()) return sim.civView->layOut(sheet);
  // Cleared so that a sideways shift from an earlier layout does not carry over into the sandbox.
  sim.camera.shiftX = 0;
  layOutSandbox();
}

float SystemScreen::toastTop() const {
  if (sim.civActive()) return sim.hud.toastTop;
  // The lone eye button ends at 8 + 44 = 52 dp, and 8 more keep the toast clear of it.
  return sim.hudHidden ? 60 * sim.density : Screen::toastTop();
}

// ---- what the player does

bool SystemScreen::command(int id) {
  // A command the civilization view does not take falls through to the simulation. The result is
  // true either way, so nothing is passed on from here.
  if (!sim.civActive() || !sim.civView->onUi(id)) sim.onUi(id);
  return true;
}

bool SystemScreen::act(Controls::Act act) {
  return (sim.civActive() && sim.civView->act(act)) || sim.shortcut(act);
}

// With nothing left to close, going back opens the pause menu instead of leaving the system.
bool SystemScreen::back() {
  if (sim.civActive() && sim.civView->onBack()) return true;
  sim.openGamePauseMenu();
  return true;
}

bool SystemScreen::touch(const MotionEvent& event) {
  return (sim.civActive() && sim.civView->touch(event)) || sim.systemTouch(event);
}

// The wheel zooms in both modes, without asking the civilization view.
bool SystemScreen::wheel(float x, float y, float steps) {
  sim.wheelZoom(x, y, steps);
  return true;
}

// ---- the sandbox's controls

void SystemScreen::layOutSandbox() {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height), m = 8 * dp;
  sim.topBarH = 0;
  // True while a tool is being aimed with a body selected. The follow offset is then left as it
  // is, as clearing it would move the view under the pointer in the middle of the aim.
  const bool aiming = sim.selected && (sim.tools.aimed || sim.tools.placeActive);
  if (!aiming) sim.camera.followOffX = sim.camera.followOffY = 0;
  sim.hud.panelRect.setEmpty();
  // The panel's pointers to a body are dropped with the selection, so they are not taken for the
  // next body's.
  if (!sim.selected) body.panelBody = body.statsBody = nullptr;
  if (sim.hudHidden) {
    // Drawn at once, because this path never reaches the drawBtns() at the end.
    return sim.drawBtn(sheet, sim.btn(Cmd::SHOW_HUD, Kind::ROUND, Icon::EYE, "Show", false, w - m - 44 * dp,
                                      m, w - m, m + 44 * dp));
  }

  sim.topBarH = 54 * dp;
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, sim.topBarH);
  struct BarButton {
    int id;
    Icon::Id icon;
    std::string_view label;
    bool on;
  };
  // Five cells of 44 dp and the margin take 228 dp, which lets the title keep some room on views
  // under 430 dp.
  const float cell = (w < 430 * dp ? 44 : 50) * dp;
  float right = w - m;
  for (const BarButton& b : {BarButton{Cmd::HIDE_HUD, Icon::EYE_BARRED, "Hide", false},
                             {Cmd::HELP, Icon::QUESTION, "Help", false},
                             {Cmd::GALAXY, Icon::GALAXY, "Galaxy", false},
                             {Cmd::PAUSE_MENU, Icon::GRID, "Menu", false},
                             {Cmd::GUIDE, Icon::BOOK, "Guide", false}}) {
    sim.btn(b.id, Kind::BAR, b.icon, b.label, b.on, right - cell, 4 * dp, right, sim.topBarH - 4 * dp);
    right -= cell;
  }
  drawStatus();
  // The plate and the bar are already in the pool, so they are still drawn.
  if (aiming) return sim.drawBtns(sheet);  // a panel would open under the pointer
  if (sim.selected) {
    layOutBody();
    return sim.drawBtns(sheet);
  }

  const bool wide = w >= 600 * dp;
  const float pw = std::min(w - 2 * m, 980 * dp), left = (w - pw) / 2, bottom = h - m;
  // A narrow view stacks three rows: 8 + 50 + 6 + 50 + 6 + 58 + 8 = 186 dp. From 600 dp on, the
  // first two share a line and 130 is enough.
  const float top = bottom - (wide ? 130 : 186) * dp;
  sim.hud.panelRect = {left, top, left + pw, bottom};
  sim.panel(sheet, sim.hud.panelRect, 0xE00B1022, 18 * dp);
  // The plate goes in before the rows, so it is drawn beneath their buttons.
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.hud.panelRect);
  const float l = left + m, t = top + m, r = left + pw - m, split = l + 0.56f * (r - l);
  if (wide) {
    contextRow({l, t, split - 6 * dp, t + 50 * dp});
    clockRow(sim, {split + 6 * dp, t, r, t + 50 * dp}, Cmd::RESET, Icon::RESTART, "Reset");
    powerRow({l, t + 56 * dp, r, t + 114 * dp});
  } else {
    contextRow({l, t, r, t + 50 * dp});
    clockRow(sim, {l, t + 56 * dp, r, t + 106 * dp}, Cmd::RESET, Icon::RESTART, "Reset");
    powerRow({l, t + 112 * dp, r, t + 170 * dp});
  }
  sim.drawBtns(sheet);
}

void SystemScreen::drawStatus() {
  sim.drawTopShade(sheet);
  // The room ends just left of the bar: 246 and 276 dp are its five cells and margin plus the 14
  // dp inset and 4 dp of air.
  const float dp = sim.density, room = float(sim.width) - (float(sim.width) < 430 * dp ? 246 : 276) * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, sim.sceneName, 14 * dp, 24 * dp, room, 17 * dp, 0xFFFFFFFF, true);
  std::string status = count(int(sim.scene.bodies.size()), "body", "bodies") + "  ·  " + sim.calendar();
  if (sim.paused) status += "  ·  PAUSED";
  sim.label(sheet, status, 14 * dp, 43 * dp, room, 12 * dp, sim.paused ? 0xFFFFC870 : 0x99FFFFFF);
}

void SystemScreen::contextRow(const RectF& r) {
  const int tool = sim.tools.tool;
  const float gap = 3 * sim.density;
  // The mass selector ends at the row's right edge in both uses; just its left edge differs.
  const auto mass = [&](std::string_view caption, double value, float left) {
    sim.selector(Cmd::MASS_DOWN, Cmd::MASS_UP, fmtMass(value), caption, left, r.top, r.right, r.bottom);
  };
  const SimView::Tool& row = sim.TOOLS[size_t(tool)];
  if (tool == MOON) {
    const float split = r.left + 0.55f * r.width();
    // A moon has no type to choose, so its hint takes that place, with 55 percent of the width.
    sim.btn(0, Kind::HINT, Icon::NONE, row.hint, false, r.left, r.top, split - gap, r.bottom);
    return mass("MOON MASS", sim.tools.newMoonMass, split + gap);
  }
  if (tool != PLANET && tool != STAR) {
    sim.btn(0, Kind::HINT, row.icon, sim.hintFor(tool), false, r);
    return;
  }
  const int pick = sim.tools.planetPick;
  const std::string_view type = tool == STAR ? sim.STAR_CHOICES[size_t(sim.tools.starKind)].name
                                : pick == 0  ? "Random type"
                                             : Body::P_NAMES[size_t(Body::PICK_TYPES[size_t(pick - 1)])];
  // The arrows send the same commands for planets and stars; stepType() and stepMass() look at the
  // current tool to tell which to change.
  sim.selector(Cmd::TYPE_PREV, Cmd::TYPE_NEXT, type, "TYPE", r.left, r.top, r.centerX() - gap, r.bottom);
  mass("MASS", tool == STAR ? sim.tools.newStarMass : sim.tools.newPlanetMass, r.centerX() + gap);
}

// A row of five fixed clock controls and a last one that the caller supplies; the sandbox passes
// Reset. It takes the simulation as an argument, so it does not depend on this screen.
void clockRow(SimView& sim, const RectF& r, int lastId, Icon::Id lastIcon, std::string_view lastLabel,
              std::string_view unit) {
  const float cell = r.width() / 6;
  float x = r.left;
  const auto add = [&](int id, int kind, Icon::Id icon, std::string_view text, bool on) -> Btn& {
    x += cell;
    return sim.btn(id, kind, icon, text, on, x - cell, r.top, x, r.bottom);
  };
  add(Cmd::PAUSE, Kind::BAR, sim.paused ? Icon::PLAY : Icon::PAUSE, sim.paused ? "Play" : "Pause",
      sim.paused);
  add(Cmd::SLOWER, Kind::BAR, Icon::REWIND, "Slower", false);
  // The helper returns the button so that the unit can be set under the speed. Id 0 makes it a
  // plain display.
  add(0, Kind::TITLE, Icon::NONE, speedLabel(sim.speed()), false).sub = unit;
  add(Cmd::FASTER, Kind::BAR, Icon::FAST_FORWARD, "Faster", false);
  add(Cmd::FOLLOW, Kind::BAR, Icon::CROSSHAIR, "Follow", sim.camera.follow);
  add(lastId, Kind::BAR, lastIcon, lastLabel, false);
}

void SystemScreen::powerRow(const RectF& r) {
  const float dp = sim.density;
  sim.btn(Cmd::POWERS, Kind::TILE, Icon::GRID, "Powers", false, r.left, r.top, r.left + 62 * dp, r.bottom);
  const float from = r.left + 68 * dp, room = r.right - from;
  // In a row 964 dp wide the room is 896 and the chip is held to 230, so floor(666 / 60) = 11
  // recent tools fit.
  const float chip = std::max(150 * dp, std::min(230 * dp, room / 2));
  const size_t fit = size_t(std::max(0.0f, std::floor((room - chip) / (60 * dp))));
  std::vector<int> quick;
  for (int tool : sim.tools.recentTools) {
    if (tool != sim.tools.tool && quick.size() < fit) quick.push_back(tool);
  }

  // Counted from the tiles really found, not from fit, so the chip fills the space of missing
  // ones: with 3 tiles in that row it is 896 - 180 = 716 dp wide.
  const float end = r.right - float(quick.size()) * 60 * dp;
  const SimView::Tool& current = sim.TOOLS[size_t(sim.tools.tool)];
  const SimView::Category& category = sim.CATEGORIES[size_t(sim.categoryOf(sim.tools.tool))];
  Btn& shown =
      sim.btn(Cmd::POWERS_CHIP, Kind::CHIP, current.icon, current.name, true, from, r.top, end, r.bottom);
  shown.sub = category.name;
  shown.color = category.color;
  if (sim.tools.tool) {
    const float h = r.height();
    // A square of 0.62 of the row's height, centred by the 0.19 left above and below.
    sim.btn(Cmd::TOOL_CLEAR, Kind::ROUND, Icon::CROSS, {}, false, end - 4 * dp - 0.62f * h, r.top + 0.19f * h,
            end - 4 * dp, r.top + 0.81f * h);
  }
  float x = end + 6 * dp;
  for (int tool : quick) {
    // The tool's number travels in the id, and onUi() subtracts the base again.
    sim.btn(Cmd::QUICK_TOOL + tool, Kind::TILE, sim.TOOLS[size_t(tool)].icon, sim.TOOLS[size_t(tool)].name,
            false, x, r.top, x + 54 * dp, r.bottom);
    x += 60 * dp;
  }
}
