// Every tool as a card under its category, and the help card.
#include <algorithm>
#include <cmath>

#include "sandbox/sim_view.h"
#include "ui/command_ids.h"
#include "ui/theme.h"

float SimView::toastTop() const {
  if (civActive() && frameKind == SYSTEM_FRAME) return hud.toastTop;
  return menuOpen && screen == NONE ? hud.menuRect.bottom - 130 * density : UiKit::toastTop();
}

float SimView::toastRoom() const {
  return civActive() && frameKind == SYSTEM_FRAME ? hud.toastRoom : UiKit::toastRoom();
}

void SimView::buildMenu() {
  const float dp = density, w = float(width), h = float(height);
  btn(Cmd::POWERS_BACKDROP, Kind::PLATE, 0, {}, false, 0, 0, w, h);
  const float pw = std::min(w - 16 * dp, 860 * dp), left = (w - pw) / 2, top = std::max(16 * dp, 0.08f * h);
  hud.menuRect = {left, top, left + pw, h - 8 * dp};
  const RectF& p = hud.menuRect;
  btn(0, Kind::PLATE, 0, {}, false, p);
  hud.menuListRect = {p.left + 12 * dp, top + 60 * dp, p.right - 12 * dp, p.bottom - 10 * dp};
  const RectF& list = hud.menuListRect;
  const int columns = std::max(2, int(std::floor((list.width() + 8 * dp) / (168 * dp))));
  const float card = (list.width() - 8 * dp * float(columns - 1)) / float(columns);
  float y = list.top - hud.menuScroll;
  for (size_t c = 0; c < CATEGORIES.size(); ++c) {
    btn(0, Kind::HEAD, int(c), CATEGORIES[c].name, false, list.left, y, list.right, y + 30 * dp).color =
        CATEGORIES[c].color;
    y += 30 * dp;
    int column = 0;
    for (int tool : CATEGORIES[c].tools) {
      if (column == columns) column = 0, y += 72 * dp;
      const float x = list.left + float(column++) * (card + 8 * dp);
      if (y + 64 * dp <= list.top || y >= list.bottom) continue;
      const Tool& row = TOOLS[size_t(tool)];
      btn(Cmd::POWER_CARD + tool, Kind::POWER_CARD, row.icon, row.name, tool == tools.tool, x, y, x + card,
          y + 64 * dp)
          .sub = row.description;
    }
    y += 76 * dp;
  }
  hud.menuScrollMax = std::max(0.0f, y + hud.menuScroll - list.top - list.height());
  hud.menuScroll = std::min(hud.menuScroll, hud.menuScrollMax);

  // After the list, whose rows pass under them.
  const float close = p.right - 50 * dp;
  btn(Cmd::POWERS_CLOSE, Kind::ROUND, 25, {}, false, close, top + 10 * dp, close + 40 * dp, top + 50 * dp);
  const bool audible = options.volMaster > 0.001f;
  btn(Cmd::SOUND_TOGGLE, Kind::SWITCH, 0, "Sound", audible, close - 158 * dp, top + 10 * dp, close - 8 * dp,
      top + 50 * dp)
      .sub = audible ? std::to_string(int(std::floor(options.volMaster * 100 + 0.5f))) + "% master" : "Muted";
}

void SimView::drawMenu(Canvas& canvas) {
  const float dp = density;
  const RectF &p = hud.menuRect, &list = hud.menuListRect;
  fillPaint.style = Paint::FILL;
  fillPaint.color = 0xB0000000;
  canvas.drawRect(0, 0, float(width), float(height), fillPaint);
  panel(canvas, p, 0xF20B1022, 22 * dp);
  textPaint.textAlign = Paint::LEFT;
  const float room = p.width() - 240 * dp;
  label(canvas, "Powers", p.left + 20 * dp, p.top + 37 * dp, room, 20 * dp, 0xFFFFFFFF, true);
  label(canvas, "Pick one, then use it on the sky", p.left + 20 * dp, p.top + 53 * dp, room, 11 * dp,
        0x80FFFFFF);

  canvas.save();
  canvas.clipRect(list.left - 4 * dp, list.top, list.right + 4 * dp, list.bottom);
  const auto listed = [](const Btn& b) { return b.kind == Kind::POWER_CARD || b.kind == Kind::HEAD; };
  for (int i = hud.menuBase; i < btnCount; ++i) {
    if (listed(btnPool[size_t(i)])) drawBtn(canvas, btnPool[size_t(i)]);
  }
  canvas.restore();
  for (int i = hud.menuBase; i < btnCount; ++i) {
    if (!listed(btnPool[size_t(i)])) drawBtn(canvas, btnPool[size_t(i)]);
  }
  if (hud.menuScrollMax <= 0) return;
  const float thumb = list.height() / (hud.menuScrollMax + list.height()) * list.height();
  const float y = list.top + (list.height() - thumb) * hud.menuScroll / hud.menuScrollMax;
  fillPaint.color = 0x40FFFFFF;
  canvas.drawRoundRect({p.right - 6 * dp, y, p.right - 3 * dp, y + thumb}, 2 * dp, 2 * dp, fillPaint);
}

void SimView::drawPowerCard(Canvas& canvas, const Btn& card, bool pressed) {
  const float dp = density, y = card.rect.centerY(), left = card.rect.left;
  const Argb color = CATEGORIES[size_t(categoryOf(card.id - Cmd::POWER_CARD))].color;
  fillPaint.style = Paint::FILL;
  fillPaint.color = card.active ? 0x402A6AB0 : pressed ? 0x30FFFFFF : 0x14FFFFFF;
  canvas.drawRoundRect(card.rect, 14 * dp, 14 * dp, fillPaint);
  if (card.active) outline(canvas, card.rect, VantrelTheme::ORANGE, 14 * dp, 1.5f * dp);
  fillPaint.color = Color::withAlpha(color, 0x30);
  canvas.drawCircle(left + 30 * dp, y, 19 * dp, fillPaint);
  icons.draw(canvas, card.icon, color, left + 30 * dp, y, 10 * dp);
  const float room = card.rect.right - left - 66 * dp;
  textPaint.textAlign = Paint::LEFT;
  textPaint.textSize = 11 * dp;
  const auto lines = wrap(card.sub, room);
  float base = y - (lines.size() > 1 ? 10 : 3) * dp;
  label(canvas, card.label, left + 58 * dp, base, room, 14 * dp, 0xFFFFFFFF, true);
  base += 3 * dp;
  for (const auto& line : lines) {
    label(canvas, line, left + 58 * dp, base += 13.5f * dp, room, 11 * dp, 0x99FFFFFF);
  }
}

// ---- touches

void SimView::scrollMenu(float by) {
  hud.menuScroll = std::clamp(hud.menuScroll + by, 0.0f, hud.menuScrollMax);
}

void SimView::onMenuUi(int id) {
  switch (id) {
    case Cmd::POWERS_CLOSE:
    case Cmd::POWERS_BACKDROP: menuOpen = false; break;
    case Cmd::SOUND_TOGGLE: toggleSound(); break;
    default:
      if (id >= Cmd::POWER_CARD) pickTool(id - Cmd::POWER_CARD);
  }
}

void SimView::toggleSound() {
  float& master = options.volMaster;
  if (master > 0.001f)
    hud.soundRestoreVolume = std::exchange(master, 0.0f);
  else
    master = hud.soundRestoreVolume > 0.001f ? hud.soundRestoreVolume : 1;
  applyVolumes();
  saveOptions();
  toast(master > 0.001f ? "Sound on" : "Sound off. Volume sliders are in Options");
}

bool SimView::menuTouch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  const Btn* hit = buttonAt(x, y);
  switch (event.action) {
    case MotionEvent::DOWN:
      touch.downY = y;
      touch.dragged = false;
      pressedId = hit ? hit->id : -1;
      break;
    case MotionEvent::MOVE:
      if (std::fabs(y - touch.downY) > 10 * density) {
        touch.dragged = true;
        pressedId = -1;
      }
      if (touch.dragged) scrollMenu(touch.lastY - y);
      break;
    case MotionEvent::UP:
      if (!touch.dragged && hit && hit->id > 0 && hit->id == pressedId) onMenuUi(hit->id);
      pressedId = -1;
      break;
    case MotionEvent::CANCEL: pressedId = -1; break;
  }
  touch.lastX = x;
  touch.lastY = y;
  return true;
}

// ---- help

void SimView::drawHelp(Canvas& canvas) {
  const float dp = density, h = float(height), cw = std::min(float(width) - 24 * dp, 460 * dp);
  enum LineKind { HEADING, GUIDE_LINE, TOOL, HINT };
  struct Line {
    LineKind kind;
    std::string text;
    int icon;
  };
  constexpr float HEIGHTS[] = {30, 17, 20, 17};
  std::vector<Line> lines;
  textPaint.textSize = 12 * dp;
  const auto add = [&](LineKind kind, std::string_view text, float indent, int icon = 0) {
    for (std::string& line : wrap(text, cw - indent * dp)) lines.push_back({kind, std::move(line), icon});
  };
  add(HEADING, "How to play", 40);
  for (std::string_view text :
       {pcHints() ? "Drag empty space to pan, turn the wheel to zoom"
                  : "Drag empty space to pan, pinch to zoom",
        pcHints() ? "Double-click empty space to re-centre" : "Double-tap empty space to re-centre",
        pcHints() ? "Click a body to select it and see its details"
                  : "Tap a body to select it and see its details",
        "Pick a power at the bottom; choose None to just watch",
        "Galaxy (top) lets you travel to any of hundreds of star systems",
        "Menu (top) saves your game and returns to the title screen"}) {
    add(GUIDE_LINE, text, 40);
  }
  add(HEADING, "Powers", 40);
  for (size_t tool = 1; tool < TOOLS.size(); ++tool) {
    add(TOOL, TOOLS[tool].name, 70, TOOLS[tool].icon);
    add(HINT, hintFor(int(tool)), 70);
  }

  float content = 0;
  for (const Line& line : lines) content += HEIGHTS[line.kind] * dp;
  const float f = std::min(1.0f, (h - 90 * dp) / content), u = dp * f;
  const float left = (float(width) - cw) / 2, top = (h - content * f - 56 * dp) / 2;
  const RectF card(left, top, left + cw, top + content * f + 56 * dp);
  fillPaint.style = Paint::FILL;
  fillPaint.color = 0xCC000000;
  canvas.drawRect(0, 0, float(width), h, fillPaint);
  panel(canvas, card, 0xF00B1022, 18 * dp);

  textPaint.textAlign = Paint::LEFT;
  float y = top + 20 * dp;
  for (const Line& line : lines) {
    switch (line.kind) {
      case HEADING:
        y += 22 * u;
        label(canvas, line.text, left + 20 * dp, y, cw, 15 * u, VantrelTheme::ORANGE, true);
        y += 8 * u;
        break;
      case TOOL:
        y += 20 * u;
        icons.draw(canvas, line.icon, 0xFFBFD4FF, left + 29 * dp, y - 4 * u, 7 * u);
        label(canvas, line.text, left + 50 * dp, y, cw, 12.5f * u, 0xFFFFFFFF, true);
        break;
      default:
        y += 17 * u;
        label(canvas, line.text, left + (line.kind == HINT ? 50 : 20) * dp, y, cw, 12 * u, 0xB3FFFFFF);
    }
  }
  textPaint.textAlign = Paint::CENTER;
  label(canvas, pcHints() ? "Click anywhere to close" : "Tap anywhere to close", float(width) / 2,
        card.bottom - 14 * dp, cw, 11 * dp, 0x80FFFFFF);
  textPaint.textAlign = Paint::LEFT;
}
