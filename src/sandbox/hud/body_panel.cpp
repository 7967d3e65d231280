// The panel of the selected body: who it is, and what can be done to it. It drops content until it fits, and
// tells the camera which part of the view it leaves free.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "sandbox/hud/body_stats.h"
#include "sandbox/hud/system_screen.h"
#include "sandbox/tool_ids.h"
#include "ui/command_ids.h"
#include "world/catalogue/materials.h"

namespace {

// The values are indexes into ACTIONS, and Cmd::BODY_ACTION plus the value is the button's id, so
// both lists must keep the same order: STABILIZE is 5 and has to find the sixth row.
enum Action {
  FOLLOW,
  FLING,
  ADD_MOON,
  ADD_PLANET,
  ADD_STAR,
  STABILIZE,
  GROW,
  SHRINK,
  DETONATE,
  NOVA,
  SUPERNOVA,
  WIND,
  FEED
};
struct ActionRow {
  std::string_view name;
  Icon::Id icon;
  // -1 marks an action that selects no tool; undoes, layOutBody and bodyAction test for it before
  // they treat the button as a tool.
  int tool = -1;  // that it selects
};
constexpr ActionRow ACTIONS[] = {{"Follow", Icon::CROSSHAIR},
                                 {"Fling", Icon::FLING, ToolId::FLING},
                                 {"Add moon", Icon::MOON, ToolId::MOON},
                                 {"Add planet", Icon::PLANET, ToolId::PLANET},
                                 {"Add star", Icon::STAR, ToolId::STAR},
                                 {"Stabilize", Icon::CIRCULAR_ORBIT},
                                 {"Grow", Icon::CIRCLED_PLUS},
                                 {"Shrink", Icon::CIRCLED_MINUS},
                                 {"Detonate", Icon::BURST},
                                 {"Nova", Icon::NOVA},
                                 {"Supernova", Icon::SUPERNOVA},
                                 {"Solar wind", Icon::WIND, ToolId::WIND},
                                 {"Feed", Icon::WELL}};

// Buttons appear in the order given here. The first test that matches decides, so a black hole
// gets FEED even if it also counts as a star, and a neutron star is caught before the list with
// SUPERNOVA and WIND.
std::vector<Action> actionsFor(const Body& b) {
  if (b.blackHole) return {FOLLOW, FLING, FEED, ADD_PLANET, ADD_STAR, STABILIZE, GROW, SHRINK};
  if (b.isStar && b.starState == Body::NEUTRON_STAR) {
    return {FOLLOW, FLING, ADD_PLANET, ADD_STAR, STABILIZE, NOVA, GROW, SHRINK};
  }
  if (b.isStar) return {FOLLOW, FLING, ADD_PLANET, ADD_STAR, STABILIZE, NOVA, SUPERNOVA, WIND, GROW, SHRINK};
  if (b.moon || b.small) return {FOLLOW, FLING, STABILIZE, GROW, SHRINK, DETONATE};
  return {FOLLOW, FLING, ADD_MOON, STABILIZE, GROW, SHRINK, DETONATE};
}

// The texts, with the actions beside them or below.
struct Columns {
  bool beside;
  float left, width;  // of the panel
  float texts, actions;
};

// The 28 dp are the panel's two inner margins of 14 dp. In a landscape view 800 dp wide the panel
// takes 560, the actions 0.42 of that, 235.2, and the texts the remaining 282.8 after a gap of 14.
// In a portrait view of 400 dp the panel is 384 wide, and texts and actions both get 356.
Columns columnsFor(const SimView& sim) {
  const float dp = sim.density, w = float(sim.width), m = 8 * dp;
  const bool wide = sim.landscape(), beside = wide && w >= 620 * dp;
  const float width = beside ? std::min(w - 2 * m, 560 * dp)
                      : wide ? std::min(400 * dp, 0.46f * w)
                             : std::min(w - 2 * m, 600 * dp);
  const float actions = beside ? std::min(250 * dp, 0.42f * width) : width - 28 * dp;
  const float texts = width - 28 * dp - (beside ? actions + 14 * dp : 0);
  return {beside, wide ? m : (w - width) / 2, width, texts, actions};
}

// The buttons of all that can be done with the body.
struct Grid {
  std::vector<Action> actions;
  int rows, columns;

  Grid(const Body& body, float width, float dp) : actions(actionsFor(body)) {
    const int n = int(actions.size());
    // A cell needs 60 dp and a gap of 6; the last has no gap after it, hence the 6 added to the
    // width. For 356 dp this gives 5 in a row. Eight actions then need 2 rows, and dividing again
    // by the rows evens them out to 4 and 4 instead of 5 and 3.
    const int perRow = std::max(3, std::min(n, int(std::floor((width + 6 * dp) / (66 * dp)))));
    rows = (n + perRow - 1) / perRow;
    columns = (n + rows - 1) / rows;
  }
};

}  // namespace

// How much is shown; each level less than the one before.
struct SystemScreen::Level {
  size_t loreLines, statLines;
  int chipRows;
  float buttonHeight;
};

// A tool that is in use is needed on the scene; its button would put it down.
bool SystemScreen::undoes(const Btn& control) const {
  const int action = control.id - Cmd::BODY_ACTION;
  // Other controls have ids outside this range, so the bounds must be tested before the table is
  // read. An active Follow button doesn't count, as it has no tool.
  const bool tool = action >= 0 && action < int(std::size(ACTIONS)) && ACTIONS[action].tool >= 0;
  return (tool && control.active) || Screen::undoes(control);
}

// Needs a selected body. Texts are measured first, since their heights decide the level and the
// level decides the panel's place; drawBody and placeControls then read the rectangle and the tops
// set here, so they must come after.
void SystemScreen::layOutBody() {
  const float dp = sim.density, h = float(sim.height), m = 8 * dp;
  const Columns columns = columnsFor(sim);
  const Grid grid(*sim.selected, columns.actions, dp);
  const float x0 = columns.left + 14 * dp;
  body.contentRight = x0 + columns.texts;
  body.chips = Materials::chips(*sim.selected, 6);
  renewStats();

  const Level levels[] = {{sim.landscape() ? 3u : 4u, 5, 3, 54}, {2, 3, 3, 54}, {0, 2, 3, 46}, {0, 2, 1, 46}};
  const Level* level = levels;
  float height;
  for (;; ++level) {
    // Each pass replaces the lines and chip places of the one before. What the last pass leaves is
    // what gets drawn, with the button height of the same level.
    fillTexts(*level, columns.texts);
    const float actions = float(grid.rows) * (level->buttonHeight + 6) * dp - 6 * dp;
    // The 100 dp are the 56 above the lore, two gaps of 8, 16 for the heading of the chips and 12
    // below them. Beside the texts, the buttons start at the lore's top, so they need 56 above and
    // 12 below, the 68 of the next line.
    const float content = 100 * dp + body.loreHeight + body.statsHeight + body.chipsHeight;
    height = columns.beside ? std::max(content, 68 * dp + actions) : content + 12 * dp + actions;
    // The last level is taken whether it fits or not, which also keeps the pointer inside the
    // array.
    if (height <= h - 2 * m - sim.topBarH || level == std::end(levels) - 1) break;
  }

  const float top = std::max(sim.topBarH + m, h - m - height), right = columns.left + columns.width;
  sim.hud.panelRect = {columns.left, top, right, top + height};
  sim.panel(sheet, sim.hud.panelRect, 0xE00B1022, 18 * dp);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.hud.panelRect);
  body.headerTop = top + 10 * dp;
  body.loreTop = top + 56 * dp;
  body.statsTop = body.loreTop + body.loreHeight + 8 * dp;
  body.chipsTop = body.statsTop + body.statsHeight + 8 * dp;
  leaveRoomFor(sim.hud.panelRect);
  drawBody();
  placeControls(x0, right);

  const float gridX = columns.beside ? right - 14 * dp - columns.actions : x0;
  const float gridY = columns.beside ? body.loreTop : body.chipsTop + 28 * dp + body.chipsHeight;
  const float cell = (columns.actions - 6 * dp * float(grid.columns - 1)) / float(grid.columns),
              cellH = level->buttonHeight * dp;
  for (int i = 0; i < int(grid.actions.size()); ++i) {
    const Action action = grid.actions[size_t(i)];
    const ActionRow& row = ACTIONS[action];
    // Follow lights up with the camera's state, a tool's button while that tool is in use. Actions
    // that happen at once stay unlit.
    const bool on = action == FOLLOW ? sim.camera.follow : row.tool >= 0 && row.tool == sim.tools.tool;
    const float x = gridX + float(i % grid.columns) * (cell + 6 * dp),
                y = gridY + float(i / grid.columns) * (cellH + 6 * dp);
    sim.btn(Cmd::BODY_ACTION + int(action), Kind::TILE, row.icon, row.name, on, x, y, x + cell, y + cellH);
  }
}

// Building the lines walks the scene's bodies, so they are kept for 12 frames and built again on
// the 13th, or at once for another body. Changes to the body's mass or orbit can therefore show a
// little late.
void SystemScreen::renewStats() {
  if (body.statsBody == sim.selected && !body.stats.empty() && sim.frameCount - body.statsFrame <= 12) return;
  const Galaxy::StarSys* sys = sim.game.here() ? sim.game.currentSystem : sim.game.sceneSystem.get();
  body.stats = bodyStats(sim.scene, *sim.selected, sys, sim.civActive() ? sim.game.orbitRate : 1);
  body.statsBody = sim.selected;
  body.statsFrame = sim.frameCount;
}

// Text sizes and line heights here must match those in drawBody, or lines are wrapped and stacked
// for another size than the one drawn. While a tool is in use, the lore stays empty and its place
// goes to the row that placeControls puts there.
void SystemScreen::fillTexts(const Level& level, float width) {
  const float dp = sim.density;
  body.loreLines.clear();
  body.loreHeight = 50 * dp;  // for the tool's own row
  if (!sim.tools.tool) {
    sim.textPaint.textSize = 12.5f * dp;
    body.loreLines = sim.wrap(Lore::of(*sim.selected).text, width);
    if (body.loreLines.size() > level.loreLines) {
      body.loreLines.resize(level.loreLines);
      // A level may allow no lore at all, and then there is no last line to mark.
      if (!body.loreLines.empty()) body.loreLines.back() += "…";
    }
    body.loreHeight = float(body.loreLines.size()) * 16 * dp;
  }

  body.statLines.clear();
  sim.textPaint.textSize = 11.5f * dp;
  for (const auto& stat : body.stats) {
    for (auto& line : sim.wrap(stat, width)) {
      // The limit counts wrapped lines, not entries of the stats, and later ones are dropped
      // first. The order in which bodyStats adds them is thus their order of importance.
      if (body.statLines.size() < level.statLines) body.statLines.push_back(std::move(line));
    }
  }
  body.statsHeight = float(body.statLines.size()) * 15 * dp;

  body.chipPlaces.clear();
  sim.textPaint.textSize = 11 * dp;
  float x = 0;
  int row = 0;
  for (const auto& chip : body.chips) {
    const float w = std::min(width, sim.textPaint.measureText(chip.name + "  " + chip.level()) + 30 * dp);
    // The first chip of a row never wraps, as its width is capped to the row. In 356 dp, three
    // chips of 150 start at 0, at 156 and, since 312 + 150 is too much, at 0 in the next row.
    if (x > 0 && x + w > width) x = 0, ++row;
    if (row >= level.chipRows) break;
    body.chipPlaces.push_back({x, w, row});
    x += w + 6 * dp;
  }
  // Without chips the height of one row is still kept. A row is 26 dp high with 6 between rows, so
  // two take 58.
  const int rows = body.chipPlaces.empty() ? 1 : body.chipPlaces.back().row + 1;
  body.chipsHeight = float(rows) * 32 * dp - 6 * dp;
}

// All but the actions.
void SystemScreen::placeControls(float left, float right) {
  const float dp = sim.density;
  // The end is the button's right edge. Close ends 8 dp from the panel's edge and pause at 50,
  // which leaves 6 dp between them.
  const auto square = [&](int id, Icon::Id icon, std::string_view text, bool on, float end) {
    sim.btn(id, Kind::ROUND, icon, text, on, end - 36 * dp, body.headerTop, end, body.headerTop + 36 * dp);
  };
  square(Cmd::BODY_CLOSE, Icon::CROSS, {}, false, right - 8 * dp);
  square(Cmd::PAUSE, sim.paused ? Icon::PLAY : Icon::PAUSE, {}, sim.paused, right - 50 * dp);
  if (sim.tools.tool) {
    const float end = body.contentRight;
    // This fills the 50 dp that fillTexts reserved in place of the lore. The row stops 44 dp early
    // for the 36 dp button and a gap of 8.
    contextRow({left, body.loreTop, end - 44 * dp, body.loreTop + 50 * dp});
    sim.btn(Cmd::TOOL_CLEAR, Kind::ROUND, Icon::CROSS, {}, false, end - 36 * dp, body.loreTop + 7 * dp, end,
            body.loreTop + 43 * dp);
  }
  // Chips that didn't fit have no place, so the loop runs over the places; they share their
  // indexes with the start of body.chips.
  for (size_t i = 0; i < body.chipPlaces.size(); ++i) {
    const auto& chip = body.chips[i];
    const ChipPlace& place = body.chipPlaces[i];
    const float x = left + place.x, y = body.chipsTop + 16 * dp + float(place.row) * 32 * dp;
    Btn& b = sim.btn(0, Kind::RES_CHIP, Icon::NONE, chip.name, false, x, y, x + place.width, y + 26 * dp);
    b.sub = chip.level();
    b.value = chip.amount;
    b.color = chip.color;
  }
}

// The camera keeps the body in the middle of what the panel leaves free.
void SystemScreen::leaveRoomFor(const RectF& panel) {
  const float w = float(sim.width), h = float(sim.height);
  const float beside = (w - panel.right) * (h - sim.topBarH),
              above = std::max(0.0f, panel.top - sim.topBarH) * w;
  const RectF free =
      beside > above ? RectF(panel.right, sim.topBarH, w, h) : RectF(0, sim.topBarH, w, panel.top);
  sim.camera.followOffX = free.centerX() - w / 2;
  sim.camera.followOffY = free.centerY() - h / 2;
  // The offsets follow each layout, but the glide is considered once per selected body. Otherwise
  // a player who moves the view away would be pulled back to it.
  if (body.panelBody == sim.selected) return;
  body.panelBody = sim.selected;
  const float x = sim.camera.wx(sim.selected->x), y = sim.camera.wy(sim.selected->y), edge = 30 * sim.density;
  const bool visible =
      x > free.left + edge && x < free.right - edge && y > free.top + edge && y < free.bottom - edge;
  if (!sim.camera.follow && !visible) sim.camera.camGlide = Camera::GLIDE;
}

void SystemScreen::drawBody() {
  const Body& b = *sim.selected;
  const float dp = sim.density, x0 = sim.hud.panelRect.left + 14 * dp, y = body.headerTop,
              w = sim.hud.panelRect.width();
  sim.fillPaint.style = Paint::FILL;
  // The alpha bits are set so that the disc is opaque whatever the body's colour holds. A black
  // hole gets an orange disc with a smaller black one on top, leaving a ring of 3 dp.
  sim.fillPaint.color = b.blackHole ? 0xFFFFA040 : b.color | 0xFF000000;
  sheet.drawCircle(x0 + 8 * dp, y + 14 * dp, 8 * dp, sim.fillPaint);
  if (b.blackHole) {
    sim.fillPaint.color = 0xFF000000;
    sheet.drawCircle(x0 + 8 * dp, y + 14 * dp, 5 * dp, sim.fillPaint);
  }
  sim.textPaint.textAlign = Paint::LEFT;
  // Of the 142 dp, 38 lie before the text and 86 belong to the two buttons on the right; 18 remain
  // as a gap.
  sim.label(sheet, b.name, x0 + 24 * dp, y + 20 * dp, w - 142 * dp, 17 * dp, 0xFFFFFFFF, true);
  const Argb kind = b.blackHole            ? 0xFFD8B0FF
                    : b.isStar             ? 0xFFFFD48A
                    : b.type == World::BIO ? 0xFF7CFFB0
                                           : 0xFF8FD0FF;
  sim.label(sheet, b.typeName(), x0 + 24 * dp, y + 37 * dp, w - 142 * dp, 12 * dp, kind);

  const float room = body.contentRight - x0 + dp;
  for (size_t i = 0; i < body.loreLines.size(); ++i) {
    sim.label(sheet, body.loreLines[i], x0, body.loreTop + (12 + 16 * float(i)) * dp, room, 12.5f * dp,
              0xD9FFFFFF);
  }
  for (size_t i = 0; i < body.statLines.size(); ++i) {
    sim.label(sheet, body.statLines[i], x0, body.statsTop + (11 + 15 * float(i)) * dp, room, 11.5f * dp,
              0x99FFFFFF);
  }
  sim.fillPaint.color = 0x1FFFFFFF;
  sheet.drawRect(x0, body.statsTop - 5 * dp, body.contentRight, body.statsTop - 4 * dp, sim.fillPaint);
  sim.label(sheet, b.isStar ? "STELLAR RESOURCES" : "RESOURCES", x0, body.chipsTop + 10 * dp, room, 9.5f * dp,
            0x80FFFFFF, true);
}

// ---- actions

void SimView::feed(const BodyPtr& hole) {
  BodyPtr nearest;
  double least = INFINITY;
  for (const auto& b : scene.bodies) {
    if (b == hole || !b->alive || b->blackHole || b->fallInto || b->craftKind || b->mass > hole->mass / 2) {
      continue;
    }
    const double d = std::hypot(b->x - hole->x, b->y - hole->y);
    if (d < least) least = d, nearest = b;
  }
  if (!nearest) return toast("There's nothing nearby to feed " + hole->name);
  // The fall starts no closer than 1.5 radii, even for a body that is already nearer than that.
  scene.startFall(nearest, hole, nearest->x - hole->x, nearest->y - hole->y,
                  std::max(least, 1.5 * hole->radius));
}

void SimView::bodyAction(int action) {
  // The copied pointer keeps referring to this body even if an action changes the selection.
  const BodyPtr body = selected;
  if (!body || !body->alive || action < 0 || action >= int(std::size(ACTIONS))) return;
  if (action == FOLLOW) return onUi(Cmd::BODY_FOLLOW);
  if (const int tool = ACTIONS[action].tool; tool >= 0) {
    // Pressing the button of the tool in use puts it down. This returns before sceneEdited is set,
    // because choosing a tool changes nothing in the scene yet.
    const bool off = tools.tool == tool;
    setMode(off ? 0 : tool);
    tools.toolOnSelected = !off;
    return;
  }
  sceneEdited = true;
  switch (action) {
    case STABILIZE: scene.stabilize(body); break;
    case GROW: onUi(Cmd::BODY_HEAVIER); break;
    case SHRINK: onUi(Cmd::BODY_LIGHTER); break;
    case DETONATE: scene.detonate(body); break;
    case NOVA: scene.nova(body); break;
    case SUPERNOVA: scene.supernova(body); break;
    case FEED: feed(body); break;
  }
}
