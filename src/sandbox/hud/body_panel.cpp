// The panel of the selected body: who it is, and what can be done to it. It drops content until it fits, and
// tells the camera which part of the view it leaves free.
#include <algorithm>
#include <cmath>

#include "sandbox/hud/body_stats.h"
#include "sandbox/sim_view.h"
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
constexpr ActionRow ACTIONS[] = {
    {"Follow", 14},    {"Fling", 1, 1},        {"Add moon", 3, 3}, {"Add planet", 2, 2}, {"Add star", 4, 4},
    {"Stabilize", 9},  {"Grow", 26},           {"Shrink", 27},     {"Detonate", 8},      {"Nova", 29},
    {"Supernova", 28}, {"Solar wind", 30, 12}, {"Feed", 6}};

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

void SimView::buildBodyPanel() {
  const float dp = density, w = float(width), h = float(height), m = 8 * dp;
  const bool wide = landscape(), column = wide && w >= 620 * dp;
  const float pw = column ? std::min(w - 2 * m, 560 * dp)
                   : wide ? std::min(400 * dp, 0.46f * w)
                          : std::min(w - 2 * m, 600 * dp);
  const float left = wide ? m : (w - pw) / 2;
  const float actionW = column ? std::min(250 * dp, 0.42f * pw) : pw - 28 * dp;
  const float x0 = left + 14 * dp, textW = pw - 28 * dp - (column ? actionW + 14 * dp : 0);

  hud.panelShown = true;
  hud.contentRight = x0 + textW;
  hud.chips = Materials::chips(*selected, 6);
  if (hud.statsBody != selected || hud.stats.empty() || frameCount - hud.statsFrame > 12) {
    const Galaxy::StarSys* sys = game.here() ? game.currentSystem : game.sceneSystem.get();
    hud.stats = bodyStats(scene, *selected, sys, civActive() ? game.orbitRate : 1);
    hud.statsBody = selected;
    hud.statsFrame = frameCount;
  }

  const std::vector<Action> actions = actionsFor(*selected);
  const int n = int(actions.size());
  const int perRow = std::max(3, std::min(n, int(std::floor((actionW + 6 * dp) / (66 * dp)))));
  const int rows = (n + perRow - 1) / perRow, columns = (n + rows - 1) / rows;

  std::vector<ChipPlace> chipPlaces;
  float loreH = 0, statsH = 0, chipsH = 0, actionsH = 0, panelH = 0;
  const Level levels[] = {{wide ? 3u : 4u, 5, 3, 54}, {2, 3, 3, 54}, {0, 2, 3, 46}, {0, 2, 1, 46}};
  const Level* level = levels;
  for (;; ++level) {
    hud.loreLines.clear();
    loreH = 50 * dp;  // for the tool's own row
    if (!tools.tool) {
      textPaint.textSize = 12.5f * dp;
      hud.loreLines = wrap(Lore::of(*selected).text, textW);
      if (hud.loreLines.size() > level->loreLines) {
        hud.loreLines.resize(level->loreLines);
        if (!hud.loreLines.empty()) hud.loreLines.back() += "…";
      }
      loreH = float(hud.loreLines.size()) * 16 * dp;
    }
    hud.statLines.clear();
    textPaint.textSize = 11.5f * dp;
    for (const auto& stat : hud.stats) {
      for (auto& line : wrap(stat, textW)) {
        if (hud.statLines.size() < level->statLines) hud.statLines.push_back(std::move(line));
      }
    }
    statsH = float(hud.statLines.size()) * 15 * dp;

    chipPlaces.clear();
    textPaint.textSize = 11 * dp;
    float x = 0;
    int row = 0;
    for (const auto& chip : hud.chips) {
      const float cw = std::min(textW, textPaint.measureText(chip.name + "  " + chip.level()) + 30 * dp);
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
    if (panelH <= h - 2 * m - topBarH || level == &levels[3]) break;
  }

  const float top = std::max(topBarH + m, h - m - panelH), right = left + pw;
  hud.panelRect = {left, top, right, top + panelH};
  btn(0, Kind::PLATE, 0, {}, false, hud.panelRect);
  hud.headerTop = top + 10 * dp;
  hud.loreTop = top + 56 * dp;
  hud.statsTop = hud.loreTop + loreH + 8 * dp;
  hud.chipsTop = hud.statsTop + statsH + 8 * dp;
  leaveRoomFor(hud.panelRect);

  const auto square = [&](int id, int icon, std::string_view text, bool on, float end) {
    btn(id, Kind::ROUND, icon, text, on, end - 36 * dp, hud.headerTop, end, hud.headerTop + 36 * dp);
  };
  square(Cmd::BODY_CLOSE, 25, {}, false, right - 8 * dp);
  square(Cmd::PAUSE, paused ? 11 : 10, {}, paused, right - 50 * dp);
  if (tools.tool) {
    const float end = hud.contentRight;
    contextRow({x0, hud.loreTop, end - 44 * dp, hud.loreTop + 50 * dp});
    btn(Cmd::TOOL_CLEAR, Kind::ROUND, 25, {}, false, end - 36 * dp, hud.loreTop + 7 * dp, end,
        hud.loreTop + 43 * dp);
  }
  for (size_t i = 0; i < chipPlaces.size(); ++i) {
    const auto& chip = hud.chips[i];
    const float x = x0 + chipPlaces[i].x, y = hud.chipsTop + 16 * dp + float(chipPlaces[i].row) * 32 * dp;
    Btn& b = btn(0, Kind::RES_CHIP, 0, chip.name, false, x, y, x + chipPlaces[i].width, y + 26 * dp);
    b.sub = chip.level();
    b.value = chip.amount;
    b.color = chip.color;
  }

  const float gridX = column ? right - 14 * dp - actionW : x0;
  const float gridY = column ? hud.loreTop : hud.chipsTop + 28 * dp + chipsH;
  const float cell = (actionW - 6 * dp * float(columns - 1)) / float(columns),
              cellH = level->buttonHeight * dp;
  for (int i = 0; i < n; ++i) {
    const Action action = actions[size_t(i)];
    const ActionRow& row = ACTIONS[action];
    const bool on = action == FOLLOW ? camera.follow : row.tool >= 0 && row.tool == tools.tool;
    const float x = gridX + float(i % columns) * (cell + 6 * dp),
                y = gridY + float(i / columns) * (cellH + 6 * dp);
    btn(Cmd::BODY_ACTION + int(action), Kind::TILE, row.icon, row.name, on, x, y, x + cell, y + cellH);
  }
}

// The camera keeps the body in the middle of what the panel leaves free.
void SimView::leaveRoomFor(const RectF& panel) {
  const float w = float(width), h = float(height);
  const float beside = (w - panel.right) * (h - topBarH), above = std::max(0.0f, panel.top - topBarH) * w;
  const RectF free = beside > above ? RectF(panel.right, topBarH, w, h) : RectF(0, topBarH, w, panel.top);
  camera.followOffX = free.centerX() - w / 2;
  camera.followOffY = free.centerY() - h / 2;
  if (hud.panelBody == selected) return;
  hud.panelBody = selected;
  const float x = camera.wx(selected->x), y = camera.wy(selected->y), edge = 30 * density;
  const bool visible =
      x > free.left + edge && x < free.right - edge && y > free.top + edge && y < free.bottom - edge;
  if (!camera.follow && !visible) camera.camGlide = 26;
}

void SimView::drawBodyPanel(Canvas& canvas) {
  const Body& b = *selected;
  const float dp = density, x0 = hud.panelRect.left + 14 * dp, y = hud.headerTop, w = hud.panelRect.width();
  fillPaint.style = Paint::FILL;
  fillPaint.color = b.blackHole ? 0xFFFFA040 : b.color | 0xFF000000;
  canvas.drawCircle(x0 + 8 * dp, y + 14 * dp, 8 * dp, fillPaint);
  if (b.blackHole) {
    fillPaint.color = 0xFF000000;
    canvas.drawCircle(x0 + 8 * dp, y + 14 * dp, 5 * dp, fillPaint);
  }
  textPaint.textAlign = Paint::LEFT;
  label(canvas, b.name, x0 + 24 * dp, y + 20 * dp, w - 142 * dp, 17 * dp, 0xFFFFFFFF, true);
  const Argb kind = b.blackHole            ? 0xFFD8B0FF
                    : b.isStar             ? 0xFFFFD48A
                    : b.type == World::BIO ? 0xFF7CFFB0
                                           : 0xFF8FD0FF;
  label(canvas, b.typeName(), x0 + 24 * dp, y + 37 * dp, w - 142 * dp, 12 * dp, kind);

  const float room = hud.contentRight - x0 + dp;
  for (size_t i = 0; i < hud.loreLines.size(); ++i) {
    label(canvas, hud.loreLines[i], x0, hud.loreTop + (12 + 16 * float(i)) * dp, room, 12.5f * dp,
          0xD9FFFFFF);
  }
  for (size_t i = 0; i < hud.statLines.size(); ++i) {
    label(canvas, hud.statLines[i], x0, hud.statsTop + (11 + 15 * float(i)) * dp, room, 11.5f * dp,
          0x99FFFFFF);
  }
  fillPaint.color = 0x1FFFFFFF;
  canvas.drawRect(x0, hud.statsTop - 5 * dp, hud.contentRight, hud.statsTop - 4 * dp, fillPaint);
  label(canvas, b.isStar ? "STELLAR RESOURCES" : "RESOURCES", x0, hud.chipsTop + 10 * dp, room, 9.5f * dp,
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
