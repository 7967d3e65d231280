// The controls over the star-system view: the top bar, and below it what the tool, the clock and the powers
// need.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "platform/platform.h"
#include "sandbox/scene/names.h"
#include "sandbox/sim_view.h"
#include "ui/command_ids.h"

namespace {

// These values are places in TOOLS, because tools.tool both indexes that table and is compared
// with them.
enum ToolId { PLANET = 2, MOON = 3, STAR = 4 };
// The two multiply to 1, so a step up and a step down give back the same mass unless a limit cut
// one of them short.
constexpr double HEAVIER = 1.5, LIGHTER = 0.6666666666666666;
// A galTime of 96 is day 10.
constexpr double DAY = 9.6;  // of simulation time
// In milliseconds, to compare with kx_time_now_ms().
constexpr int64_t SECOND_TAP = 4000;

struct Range {
  double from, to;
};

// What a new planet may weigh, by its place in the list of types; 0 is a random one.
Range planetMasses(int pick) {
  // The random choice takes place 0, so a pick is one ahead of PICK_TYPES: pick 3 reads entry 2.
  // Random spans the ranges of giants and of the other types.
  if (pick == 0) return {0.05, 3000};
  const int type = Body::PICK_TYPES[size_t(pick - 1)];
  return World::isGiant(type) ? Range{8, 3000} : Range{0.05, 19};
}

}  // namespace

// ---- layout

void SimView::buildUi() {
  // The buttons are built anew on each drawUi(), so the count, the bar height and the panel state
  // start from nothing. What is not added again in this pass is gone from the screen.
  const float dp = density, w = float(width), h = float(height), m = 8 * dp;
  btnCount = 0;
  topBarH = 0;
  camera.followOffX = camera.followOffY = 0;
  hud.panelShown = false;
  hud.panelRect.setEmpty();
  if (!selected) hud.panelBody = nullptr;
  // With the controls hidden just the eye button remains; topBarH stays 0 and the panel empty, as
  // neither is on screen.
  if (hudHidden) {
    btn(Cmd::SHOW_HUD, Kind::ROUND, 20, "Show", false, w - m - 44 * dp, m, w - m, m + 44 * dp);
    return;
  }

  topBarH = 54 * dp;
  // Id 0 marks a button that carries no command: plates, hints and titles.
  btn(0, Kind::PLATE, 0, {}, false, 0, 0, w, topBarH);
  struct BarButton {
    int id, icon;
    std::string_view label;
    bool on;
  };
  const float cell = (w < 430 * dp ? 44 : 50) * dp;
  float right = w - m;
  // Laid from the right edge inwards, so the first in the list stands outermost.
  for (const BarButton& b : {BarButton{Cmd::HIDE_HUD, 19, "Hide", false},
                             {Cmd::HELP, 18, "Help", helpOpen},
                             {Cmd::GALAXY, 33, "Galaxy", false},
                             {Cmd::PAUSE_MENU, 31, "Menu", false},
                             {Cmd::GUIDE, 50, "Guide", false}}) {
    btn(b.id, Kind::BAR, b.icon, b.label, b.on, right - cell, 4 * dp, right, topBarH - 4 * dp);
    right -= cell;
  }
  // The body panel takes the place of the tool rows, so nothing below runs while a body is
  // selected.
  if (selected) return buildBodyPanel();
  if (tools.toolOnSelected) {  // it was picked for a body that is no longer selected
    tools.toolOnSelected = false;
    tools.tool = 0;
    cancelAim();
  }

  const bool wide = w >= 600 * dp;
  const float pw = std::min(w - 2 * m, 980 * dp), left = (w - pw) / 2, bottom = h - m;
  // The height is the sum of the rows, gaps and margins: 8 + 50 + 6 + 58 + 8 = 130 for two rows,
  // and another 50 + 6 for the third row of a narrow view. A change to a row has to change this
  // too.
  const float top = bottom - (wide ? 130 : 186) * dp;
  hud.panelRect = {left, top, left + pw, bottom};
  btn(0, Kind::PLATE, 0, {}, false, hud.panelRect);
  const float l = left + m, t = top + m, r = left + pw - m, split = l + 0.56f * (r - l);
  if (wide) {
    contextRow({l, t, split - 6 * dp, t + 50 * dp});
    timeRow({split + 6 * dp, t, r, t + 50 * dp});
    powerRow({l, t + 56 * dp, r, t + 114 * dp});
  } else {
    contextRow({l, t, r, t + 50 * dp});
    timeRow({l, t + 56 * dp, r, t + 106 * dp});
    powerRow({l, t + 112 * dp, r, t + 170 * dp});
  }
}

// Shows what the current tool needs: a moon gets its hint and a mass, a planet or star a type and
// a mass, and the other tools a hint across the whole row.
void SimView::contextRow(const RectF& r) {
  const int tool = tools.tool;
  const float gap = 3 * density;
  const auto mass = [&](std::string_view caption, double value, float left) {
    selector(Cmd::MASS_DOWN, Cmd::MASS_UP, fmtMass(value), caption, left, r.top, r.right, r.bottom);
  };
  const Tool& row = TOOLS[size_t(tool)];
  if (tool == MOON) {
    const float split = r.left + 0.55f * r.width();
    btn(0, Kind::HINT, -1, row.hint, false, r.left, r.top, split - gap, r.bottom);
    return mass("MOON MASS", tools.newMoonMass, split + gap);
  }
  if (tool != PLANET && tool != STAR) {
    btn(0, Kind::HINT, row.icon, hintFor(tool), false, r);
    return;
  }
  const int pick = tools.planetPick;
  // Pick 0 has no entry in PICK_TYPES and is tested before the index is formed; pick - 1 would be
  // out of range.
  const std::string_view type = tool == STAR ? STAR_CHOICES[size_t(tools.starKind)].name
                                : pick == 0  ? "Random type"
                                             : Body::P_NAMES[size_t(Body::PICK_TYPES[size_t(pick - 1)])];
  selector(Cmd::TYPE_PREV, Cmd::TYPE_NEXT, type, "TYPE", r.left, r.top, r.centerX() - gap, r.bottom);
  mass("MASS", tool == STAR ? tools.newStarMass : tools.newPlanetMass, r.centerX() + gap);
}

// Six equal cells from left to right. The helper moves x on before it places the button, so a cell
// runs from x - cell to x.
void SimView::timeRow(const RectF& r) {
  const float cell = r.width() / 6;
  float x = r.left;
  const auto add = [&](int id, int kind, int icon, std::string_view text, bool on) -> Btn& {
    x += cell;
    return btn(id, kind, icon, text, on, x - cell, r.top, x, r.bottom);
  };
  // Icon and label name what a tap will do, while the lit state tells that time stands still now.
  add(Cmd::PAUSE, Kind::BAR, paused ? 11 : 10, paused ? "Play" : "Pause", paused);
  add(Cmd::SLOWER, Kind::BAR, 12, "Slower", false);
  add(0, Kind::TITLE, 0, speedLabel(speed()), false).sub = "per second";
  add(Cmd::FASTER, Kind::BAR, 13, "Faster", false);
  add(Cmd::FOLLOW, Kind::BAR, 14, "Follow", camera.follow);
  add(Cmd::RESET, Kind::BAR, 15, "Reset", false);
}

void SimView::powerRow(const RectF& r) {
  const float dp = density;
  btn(Cmd::POWERS, Kind::TILE, 31, "Powers", menuOpen, r.left, r.top, r.left + 62 * dp, r.bottom);
  const float from = r.left + 68 * dp, room = r.right - from;
  // The chip wants half the room, but at least 150 dp and at most 230. In a row 360 dp wide the
  // room is 292, the chip needs 150, and floor(142 / 60) = 2 recent tools fit beside it.
  const float chip = std::max(150 * dp, std::min(230 * dp, room / 2));
  // On a very narrow row the difference is negative, and converting a negative float to size_t is
  // undefined, hence the floor of 0.
  const size_t fit = size_t(std::max(0.0f, std::floor((room - chip) / (60 * dp))));
  std::vector<int> quick;
  for (int tool : tools.recentTools) {
    // The current tool is left out because the chip already shows it.
    if (tool != tools.tool && quick.size() < fit) quick.push_back(tool);
  }

  // The chip stretches over what the tiles leave free, so fewer recent tools make it wider. A tile
  // takes 60 dp: 6 of gap and 54 of button, which brings the last one flush with r.right.
  const float end = r.right - float(quick.size()) * 60 * dp;
  const Tool& current = TOOLS[size_t(tools.tool)];
  const Category& category = CATEGORIES[size_t(categoryOf(tools.tool))];
  Btn& shown =
      btn(Cmd::POWERS_CHIP, Kind::CHIP, current.icon, current.name, true, from, r.top, end, r.bottom);
  shown.sub = category.name;
  shown.color = category.color;
  // The cross lies inside the chip's right end, and is pointless for tool 0, which is what it
  // would pick.
  if (tools.tool) {
    const float h = r.height();
    btn(Cmd::TOOL_CLEAR, Kind::ROUND, 25, {}, false, end - 4 * dp - 0.62f * h, r.top + 0.19f * h,
        end - 4 * dp, r.top + 0.81f * h);
  }
  float x = end + 6 * dp;
  for (int tool : quick) {
    btn(Cmd::QUICK_TOOL + tool, Kind::TILE, TOOLS[size_t(tool)].icon, TOOLS[size_t(tool)].name, false, x,
        r.top, x + 54 * dp, r.bottom);
    x += 60 * dp;
  }
}

// With a mouse, two tools need other words than the table has; the rest read the same for touch
// and pointer.
std::string_view SimView::hintFor(int tool) const {
  if (tool == 0 && pcHints()) return "Just watch: drag to pan, turn the wheel to zoom, click a body for info";
  if (tool == 6 && pcHints()) return "Hold and drag: everything is pulled toward the pointer";
  return TOOLS[size_t(tool)].hint;
}

// ---- drawing

std::string SimView::calendar() const {
  // A running civilization keeps its own day count; otherwise the day comes from galaxy time, with
  // the fraction cut off: 100 / 9.6 gives day 10.
  return ymd(int64_t(civActive() ? game.civ->day : game.galTime / DAY));
}

// Builds the buttons first and draws after, since the panel rectangle and the button count come
// from the build. Shade, title and panel are painted before the buttons, which would otherwise be
// covered.
void SimView::drawUi(Canvas& canvas) {
  buildUi();
  if (hudHidden) {
    menuOpen = false;
  } else {
    // Marks where the menu's buttons begin in the pool. The drawing loop below stops there while
    // the menu is open, so that they are not painted beneath it.
    hud.menuBase = btnCount;
    if (menuOpen) buildMenu();
    drawTopShade(canvas);
    // The title starts at 14 dp and must end before the bar's five buttons: 14 + 5 * 50 + 8 = 272,
    // which leaves 4 of the 276. Narrow views have 44 dp cells, hence 246. A sixth button would
    // change both figures.
    const float dp = density, room = float(width) - (float(width) < 430 * dp ? 246 : 276) * dp;
    textPaint.textAlign = Paint::LEFT;
    label(canvas, sceneName, 14 * dp, 24 * dp, room, 17 * dp, 0xFFFFFFFF, true);
    std::string status = std::to_string(scene.bodies.size()) + " bodies  ·  " + calendar();
    if (paused) status += "  ·  PAUSED";
    label(canvas, status, 14 * dp, 43 * dp, room, 12 * dp, paused ? 0xFFFFC870 : 0x99FFFFFF);
    panel(canvas, hud.panelRect, 0xE00B1022, 18 * dp);
    if (selected && hud.panelShown) drawBodyPanel(canvas);
  }
  const int count = menuOpen ? hud.menuBase : btnCount;
  for (int i = 0; i < count; ++i) drawBtn(canvas, btnPool[size_t(i)]);
  if (menuOpen) drawMenu(canvas);
  if (helpOpen) drawHelp(canvas);
}

// ---- commands

void SimView::stepType(int step) {
  if (tools.tool == STAR) {
    const int count = int(STAR_CHOICES.size());
    // Adding count before the remainder keeps a step back from 0 from going negative: (0 - 1 +
    // count) % count is the last entry.
    tools.starKind = (tools.starKind + step + count) % count;
    // A new type brings its own mass, which drops what the player had set and keeps the value
    // within that type's limits.
    tools.newStarMass = STAR_CHOICES[size_t(tools.starKind)].mass;
    return;
  }
  // One more than the types, for the random choice at 0.
  const int count = int(Body::PICK_TYPES.size()) + 1;
  tools.planetPick = (tools.planetPick + step + count) % count;
  tools.newPlanetMass = tools.planetPick ? PLANET_MASS[size_t(tools.planetPick - 1)] : 6;
}

// Multiplies the mass of the current tool and holds it within its limits. For a type that is no
// giant, 6 goes to 9, 13.5 and then 19 instead of 20.25; one step down from there gives 12.67, not
// 13.5.
void SimView::stepMass(double factor) {
  const auto scale = [factor](double& mass, Range range) {
    mass = std::clamp(mass * factor, range.from, range.to);
  };
  const StarChoice& star = STAR_CHOICES[size_t(tools.starKind)];
  switch (tools.tool) {
    case MOON: scale(tools.newMoonMass, {0.002, 5}); break;
    case STAR: scale(tools.newStarMass, {star.min, star.max}); break;
    default: scale(tools.newPlanetMass, planetMasses(tools.planetPick));
  }
}

// Does nothing without a selection. The mass is set before updateRadius() and accreted(), so both
// work from the new value, and the edit makes the next reset ask first.
void SimView::scaleSelected(double factor) {
  if (!selected) return;
  selected->mass = std::clamp(selected->mass * factor, 0.001, 300000.0);
  selected->updateRadius();
  selected->accreted();
  sceneEdited = true;
}

void SimView::stepSpeed(int step) {
  const int last = int(speeds().size()) - 1;
  // The index may lie past the end of the present list, so it is pulled in before the step. With 6
  // speeds and index 9, slower gives 4; stepping first would give 5, which is no step down from
  // the fastest. The list must not be empty.
  speedIndex = std::clamp(std::min(speedIndex, last) + step, 0, last);
  session->timeChanged();
}

// Ids made of a base and a number are taken apart before the switch. The tests for POWER_CARD and
// QUICK_TOOL have no upper end, so the larger base comes first and the plain commands have to lie
// below both.
void SimView::onUi(int id) {
  const bool clock = id == Cmd::PAUSE || id == Cmd::SLOWER || id == Cmd::FASTER;
  // In a shared session the clock may belong to someone else, so these three are refused before
  // anything changes.
  if (clock && !session->mayChangeTime()) return toast("Time controls are locked in this multiplayer mode");
  if (id >= Cmd::BODY_ACTION && id < Cmd::BODY_ACTION + 50) return bodyAction(id - Cmd::BODY_ACTION);
  if (id >= Cmd::POWER_CARD) return pickTool(id - Cmd::POWER_CARD);
  if (id >= Cmd::QUICK_TOOL) return pickTool(id - Cmd::QUICK_TOOL);
  switch (id) {
    case Cmd::PAUSE:
      paused = !paused;
      session->timeChanged();
      break;
    case Cmd::SLOWER: stepSpeed(-1); break;
    case Cmd::FASTER: stepSpeed(1); break;
    case Cmd::FOLLOW:
    case Cmd::BODY_FOLLOW: camera.follow = !camera.follow; break;
    case Cmd::RESET: resetScene(); break;
    // A presetIndex of -1 leads to the first scene, and the last one wraps round to it.
    case Cmd::NEXT_SCENE: showClassicScene((presetIndex + 1) % int(PRESETS.size())); break;
    case Cmd::TOGGLE_TRAILS: setTrails(!options.trailsOn); break;
    case Cmd::HELP: helpOpen = true; break;
    case Cmd::HIDE_HUD:
      hudHidden = true;
      toast("Tap the eye in the corner to bring the controls back");
      break;
    case Cmd::SHOW_HUD: hudHidden = false; break;
    case Cmd::TYPE_PREV: stepType(-1); break;
    case Cmd::TYPE_NEXT: stepType(1); break;
    case Cmd::MASS_DOWN: stepMass(LIGHTER); break;
    case Cmd::MASS_UP: stepMass(HEAVIER); break;
    case Cmd::BODY_HEAVIER: scaleSelected(HEAVIER); break;
    case Cmd::BODY_LIGHTER: scaleSelected(LIGHTER); break;
    case Cmd::BODY_CLOSE: selected = nullptr; break;
    case Cmd::POWERS:
    case Cmd::POWERS_CHIP:
      menuOpen = true;
      hud.menuScroll = 0;
      cancelAim();
      break;
    case Cmd::TOOL_CLEAR: pickTool(0); break;
    case Cmd::GALAXY: openGalaxy(); break;
    case Cmd::PAUSE_MENU: openGamePauseMenu(); break;
    case Cmd::GUIDE: openGuide(); break;
  }
}

void SimView::pickTool(int tool) {
  // The ids that lead here are open-ended, so a number outside the table is dropped.
  if (tool < 0 || tool >= int(TOOLS.size())) return;
  setMode(tool);
  // A tool picked by hand is not tied to a body; if the flag stayed set, buildUi() would put the
  // tool away once nothing is selected.
  tools.toolOnSelected = menuOpen = false;
}

// A scene that the player has worked on takes a second tap.
void SimView::resetScene() {
  Galaxy::StarSys* const sys = game.here() ? game.currentSystem : nullptr;
  // Counts as worked on if edited since it was loaded or if the system holds stored bodies from
  // before.
  const bool touched = sceneEdited || (sys && !sys->storedBodies.empty());
  const int64_t now = kx_time_now_ms();
  // The first tap stores its time and asks. Armed at 10000, a tap at 13999 resets and one at 14000
  // asks again. The 0 of an unarmed reset is long past, so it asks too.
  if (touched && now - hud.resetArmedAt >= SECOND_TAP) {
    hud.resetArmedAt = now;
    return toast("Tap Reset again to undo everything you changed here");
  }
  hud.resetArmedAt = 0;
  if (!sys) {
    // A negative presetIndex falls back to the first preset.
    loadPreset(std::max(0, presetIndex));
    return toast("Reset " + sceneName);
  }
  forgetSystem(*sys);
  bool moved = sys->x != sys->homeX || sys->y != sys->homeY;
  for (auto& other : game.galaxy->systems) {
    // Systems swallowed by this one become separate again, which changes the map even if this one
    // never moved.
    if (other.absorbedInto != sys->index) continue;
    other.absorbed = false;
    other.absorbedInto = -1;
    moved = true;
  }
  sys->x = sys->homeX;
  sys->y = sys->homeY;
  sys->arrivals.clear();
  // Lanes, star drawing and route depend on where the systems are, so they are renewed after the
  // positions are back, and left alone when nothing moved.
  if (moved) {
    game.rebuildLanes();
    game.stars.renew(*game.galaxy);
    game.laneStar = nullptr;
    map.routeStale = true;
  }
  loadSystem(*sys);
  toast("Reset " + sceneName + (touched || moved ? " to how it was first discovered" : ""));
}
