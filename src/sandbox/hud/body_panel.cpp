// The panel of the selected body: who it is, and what can be done to it. It drops content until it fits, and
// tells the camera which part of the view it leaves free.
#include <algorithm>
#include <cmath>

#include "sandbox/hud/body_stats.h"
#include "sandbox/hud/system_screen.h"
#include "sandbox/tool_ids.h"
#include "ui/command_ids.h"
#include "world/catalogue/materials.h"

namespace {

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
  int icon;
  int tool = -1;  // that it selects
};
constexpr ActionRow ACTIONS[] = {{"Follow", 14},
                                 {"Fling", 1, ToolId::FLING},
                                 {"Add moon", 3, ToolId::MOON},
                                 {"Add planet", 2, ToolId::PLANET},
                                 {"Add star", 4, ToolId::STAR},
                                 {"Stabilize", 9},
                                 {"Grow", 26},
                                 {"Shrink", 27},
                                 {"Detonate", 8},
                                 {"Nova", 29},
                                 {"Supernova", 28},
                                 {"Solar wind", 30, ToolId::WIND},
                                 {"Feed", 6}};

std::vector<Action> actionsFor(const Body& b) {
  if (b.blackHole) return {FOLLOW, FLING, FEED, ADD_PLANET, ADD_STAR, STABILIZE, GROW, SHRINK};
  if (b.isStar && b.starState == Body::NEUTRON_STAR) {
    return {FOLLOW, FLING, ADD_PLANET, ADD_STAR, STABILIZE, NOVA, GROW, SHRINK};
  }
  if (b.isStar) return {FOLLOW, FLING, ADD_PLANET, ADD_STAR, STABILIZE, NOVA, SUPERNOVA, WIND, GROW, SHRINK};
  if (b.moon || b.small) return {FOLLOW, FLING, STABILIZE, GROW, SHRINK, DETONATE};
  return {FOLLOW, FLING, ADD_MOON, STABILIZE, GROW, SHRINK, DETONATE};
}

// How much is shown; each level less than the one before.
struct Level {
  size_t loreLines, statLines;
  int chipRows;
  float buttonHeight;
};

struct ChipPlace {
  float x, width;
  int row;
};

}  // namespace

void SystemScreen::layOutBody() {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height), m = 8 * dp;
  const bool wide = sim.landscape(), column = wide && w >= 620 * dp;
  const float pw = column ? std::min(w - 2 * m, 560 * dp)
                   : wide ? std::min(400 * dp, 0.46f * w)
                          : std::min(w - 2 * m, 600 * dp);
  const float left = wide ? m : (w - pw) / 2;
  const float actionW = column ? std::min(250 * dp, 0.42f * pw) : pw - 28 * dp;
  const float x0 = left + 14 * dp, textW = pw - 28 * dp - (column ? actionW + 14 * dp : 0);

  body.contentRight = x0 + textW;
  body.chips = Materials::chips(*sim.selected, 6);
  if (body.statsBody != sim.selected || body.stats.empty() || sim.frameCount - body.statsFrame > 12) {
    const Galaxy::StarSys* sys = sim.game.here() ? sim.game.currentSystem : sim.game.sceneSystem.get();
    body.stats = bodyStats(sim.scene, *sim.selected, sys, sim.civActive() ? sim.game.orbitRate : 1);
    body.statsBody = sim.selected;
    body.statsFrame = sim.frameCount;
  }

  const std::vector<Action> actions = actionsFor(*sim.selected);
  const int n = int(actions.size());
  const int perRow = std::max(3, std::min(n, int(std::floor((actionW + 6 * dp) / (66 * dp)))));
  const int rows = (n + perRow - 1) / perRow, columns = (n + rows - 1) / rows;

  std::vector<ChipPlace> chipPlaces;
  float loreH = 0, statsH = 0, chipsH = 0, actionsH = 0, panelH = 0;
  const Level levels[] = {{wide ? 3u : 4u, 5, 3, 54}, {2, 3, 3, 54}, {0, 2, 3, 46}, {0, 2, 1, 46}};
  const Level* level = levels;
  for (;; ++level) {
    body.loreLines.clear();
    loreH = 50 * dp;  // for the tool's own row
    if (!sim.tools.tool) {
      sim.textPaint.textSize = 12.5f * dp;
      body.loreLines = sim.wrap(Lore::of(*sim.selected).text, textW);
      if (body.loreLines.size() > level->loreLines) {
        body.loreLines.resize(level->loreLines);
        if (!body.loreLines.empty()) body.loreLines.back() += "…";
      }
      loreH = float(body.loreLines.size()) * 16 * dp;
    }
    body.statLines.clear();
    sim.textPaint.textSize = 11.5f * dp;
    for (const auto& stat : body.stats) {
      for (auto& line : sim.wrap(stat, textW)) {
        if (body.statLines.size() < level->statLines) body.statLines.push_back(std::move(line));
      }
    }
    statsH = float(body.statLines.size()) * 15 * dp;

    chipPlaces.clear();
    sim.textPaint.textSize = 11 * dp;
    float x = 0;
    int row = 0;
    for (const auto& chip : body.chips) {
      const float cw = std::min(textW, sim.textPaint.measureText(chip.name + "  " + chip.level()) + 30 * dp);
      if (x > 0 && x + cw > textW) x = 0, ++row;
      if (row >= level->chipRows) break;
      chipPlaces.push_back({x, cw, row});
      x += cw + 6 * dp;
    }
    const int chipRows = chipPlaces.empty() ? 1 : chipPlaces.back().row + 1;
    chipsH = float(chipRows) * 32 * dp - 6 * dp;

    actionsH = float(rows) * (level->buttonHeight + 6) * dp - 6 * dp;
    const float content = 100 * dp + loreH + statsH + chipsH;
    panelH = column ? std::max(content, 68 * dp + actionsH) : content + 12 * dp + actionsH;
    if (panelH <= h - 2 * m - sim.topBarH || level == &levels[3]) break;
  }

  const float top = std::max(sim.topBarH + m, h - m - panelH), right = left + pw;
  sim.hud.panelRect = {left, top, right, top + panelH};
  sim.panel(sheet, sim.hud.panelRect, 0xE00B1022, 18 * dp);
  sim.btn(0, Kind::PLATE, 0, {}, false, sim.hud.panelRect);
  body.headerTop = top + 10 * dp;
  body.loreTop = top + 56 * dp;
  body.statsTop = body.loreTop + loreH + 8 * dp;
  body.chipsTop = body.statsTop + statsH + 8 * dp;
  leaveRoomFor(sim.hud.panelRect);
  drawBody();

  const auto square = [&](int id, int icon, std::string_view text, bool on, float end) {
    sim.btn(id, Kind::ROUND, icon, text, on, end - 36 * dp, body.headerTop, end, body.headerTop + 36 * dp);
  };
  square(Cmd::BODY_CLOSE, 25, {}, false, right - 8 * dp);
  square(Cmd::PAUSE, sim.paused ? 11 : 10, {}, sim.paused, right - 50 * dp);
  if (sim.tools.tool) {
    const float end = body.contentRight;
    contextRow({x0, body.loreTop, end - 44 * dp, body.loreTop + 50 * dp});
    sim.btn(Cmd::TOOL_CLEAR, Kind::ROUND, 25, {}, false, end - 36 * dp, body.loreTop + 7 * dp, end,
            body.loreTop + 43 * dp);
  }
  for (size_t i = 0; i < chipPlaces.size(); ++i) {
    const auto& chip = body.chips[i];
    const float x = x0 + chipPlaces[i].x, y = body.chipsTop + 16 * dp + float(chipPlaces[i].row) * 32 * dp;
    Btn& b = sim.btn(0, Kind::RES_CHIP, 0, chip.name, false, x, y, x + chipPlaces[i].width, y + 26 * dp);
    b.sub = chip.level();
    b.value = chip.amount;
    b.color = chip.color;
  }

  const float gridX = column ? right - 14 * dp - actionW : x0;
  const float gridY = column ? body.loreTop : body.chipsTop + 28 * dp + chipsH;
  const float cell = (actionW - 6 * dp * float(columns - 1)) / float(columns),
              cellH = level->buttonHeight * dp;
  for (int i = 0; i < n; ++i) {
    const Action action = actions[size_t(i)];
    const ActionRow& row = ACTIONS[action];
    const bool on = action == FOLLOW ? sim.camera.follow : row.tool >= 0 && row.tool == sim.tools.tool;
    const float x = gridX + float(i % columns) * (cell + 6 * dp),
                y = gridY + float(i / columns) * (cellH + 6 * dp);
    sim.btn(Cmd::BODY_ACTION + int(action), Kind::TILE, row.icon, row.name, on, x, y, x + cell, y + cellH);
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
  if (body.panelBody == sim.selected) return;
  body.panelBody = sim.selected;
  const float x = sim.camera.wx(sim.selected->x), y = sim.camera.wy(sim.selected->y), edge = 30 * sim.density;
  const bool visible =
      x > free.left + edge && x < free.right - edge && y > free.top + edge && y < free.bottom - edge;
  if (!sim.camera.follow && !visible) sim.camera.camGlide = 26;
}

void SystemScreen::drawBody() {
  const Body& b = *sim.selected;
  const float dp = sim.density, x0 = sim.hud.panelRect.left + 14 * dp, y = body.headerTop,
              w = sim.hud.panelRect.width();
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = b.blackHole ? 0xFFFFA040 : b.color | 0xFF000000;
  sheet.drawCircle(x0 + 8 * dp, y + 14 * dp, 8 * dp, sim.fillPaint);
  if (b.blackHole) {
    sim.fillPaint.color = 0xFF000000;
    sheet.drawCircle(x0 + 8 * dp, y + 14 * dp, 5 * dp, sim.fillPaint);
  }
  sim.textPaint.textAlign = Paint::LEFT;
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
  scene.startFall(nearest, hole, nearest->x - hole->x, nearest->y - hole->y,
                  std::max(least, 1.5 * hole->radius));
}

void SimView::bodyAction(int action) {
  const BodyPtr body = selected;
  if (!body || !body->alive || action < 0 || action >= int(std::size(ACTIONS))) return;
  if (action == FOLLOW) {
    camera.follow = !camera.follow;
    return;
  }
  if (const int tool = ACTIONS[action].tool; tool >= 0) {
    const bool off = tools.tool == tool;
    setMode(off ? 0 : tool);
    tools.toolOnSelected = !off;
    return;
  }
  sceneEdited = true;
  switch (action) {
    case STABILIZE: scene.stabilize(body); break;
    case GROW: scaleSelected(1.5); break;
    case SHRINK: scaleSelected(2.0 / 3); break;
    case DETONATE: scene.detonate(body); break;
    case NOVA: scene.nova(body); break;
    case SUPERNOVA: scene.supernova(body); break;
    case FEED: feed(body); break;
  }
}
