/*
 * Draws a card of playing instructions and tool hints over the dimmed view. It gathers the wrapped
 * lines, adds up their heights at full size, settles on one or two columns and a scale that fits,
 * and draws in a last pass. The wording follows the input device.
 */
#include "sandbox/hud/help_card.h"

#include <algorithm>

#include "ui/theme.h"

constexpr float SMALLEST = 0.8f;  // what the text may shrink to before it takes a second column

void HelpCard::layOut() {
  const float dp = sim.density, h = float(sim.height), cw = std::min(float(sim.width) - 24 * dp, 460 * dp);
  enum LineKind { HEADING, GUIDE_LINE, TOOL, HINT };
  struct Line {
    LineKind kind;
    std::string text;
    Icon::Id icon;
  };
  // Indexed by LineKind, and equal to what the drawing loop adds to y for that kind (a heading
  // takes 22 + 8 = 30). If the two differ, the text runs out of the card or leaves a gap.
  constexpr float HEIGHTS[] = {30, 17, 20, 17};
  std::vector<Line> lines;
  // wrap() measures with this size, so it is set before the first add().
  sim.textPaint.textSize = 12 * dp;
  const auto add = [&](LineKind kind, std::string_view text, float indent, Icon::Id icon = Icon::NONE) {
    for (std::string& line : sim.wrap(text, cw - indent * dp)) lines.push_back({kind, std::move(line), icon});
  };
  const bool pad = sim.controls.device == Controls::PAD;
  add(HEADING, "How to play", 40);
  for (std::string_view text :
       {pad             ? "Push the left stick to pan, the triggers zoom"
        : sim.pcHints() ? "Drag empty space to pan, turn the wheel to zoom"
                        : "Drag empty space to pan, pinch to zoom",
        sim.pcHints() ? "Double-click empty space to re-centre" : "Double-tap empty space to re-centre",
        pad             ? "Confirm on a body to select it and see its details"
        : sim.pcHints() ? "Click a body to select it and see its details"
                        : "Tap a body to select it and see its details",
        "Pick a power at the bottom; choose None to just watch",
        "Galaxy (top) lets you travel to any of hundreds of star systems",
        "Menu (top) saves your game and returns to the title screen"}) {
    add(GUIDE_LINE, text, 40);
  }
  add(HEADING, "Powers", 40);
  // Tool 0 is None, which the guide lines already explain.
  for (size_t tool = 1; tool < sim.TOOLS.size(); ++tool) {
    add(TOOL, sim.TOOLS[tool].name, 70, sim.TOOLS[tool].icon);
    add(HINT, sim.hintFor(int(tool)), 70);
  }

  float content = 0;
  for (const Line& line : lines) content += HEIGHTS[line.kind] * dp;
  // The card adds 56 dp around the text, so at the smallest fit 34 dp of the view's height stay
  // free.
  const float room = h - 90 * dp;
  size_t split = lines.size();  // where the second column begins
  if (room < SMALLEST * content && 2 * cw + 24 * dp <= float(sim.width)) {
    float above = 0;
    // The second column starts at a tool's name once half the height is used. With 20 one-line
    // tools the content is 902, the first column closes at 458 after eight tools, and the second
    // holds 444.
    for (split = 0; split < lines.size() && (above < content / 2 || lines[split].kind != TOOL); ++split)
      above += HEIGHTS[lines[split].kind] * dp;
    content = std::max(above, content - above);
  }
  // Without room for a second column the scale may drop below SMALLEST. Only heights and text
  // sizes use u; side insets keep dp, so lines wrapped at full size still fit.
  const float f = std::min(1.0f, room / content), u = dp * f;
  const float width = split < lines.size() ? 2 * cw : cw;
  float left = (float(sim.width) - width) / 2;
  const float top = (h - content * f - 56 * dp) / 2;
  const RectF card(left, top, left + width, top + content * f + 56 * dp);
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = 0xCC000000;
  sheet.drawRect(0, 0, float(sim.width), h, sim.fillPaint);
  sim.panel(sheet, card, 0xF00B1022, 18 * dp);

  sim.textPaint.textAlign = Paint::LEFT;
  float y = top + 20 * dp;
  for (size_t i = 0; i < lines.size(); ++i) {
    const Line& line = lines[i];
    if (i == split) left += cw, y = top + 20 * dp;
    switch (line.kind) {
      case HEADING:
        y += 22 * u;
        sim.label(sheet, line.text, left + 20 * dp, y, cw, 15 * u, VantrelTheme::ORANGE, true);
        y += 8 * u;
        break;
      case TOOL:
        y += 20 * u;
        sim.icons.draw(sheet, line.icon, 0xFFBFD4FF, left + 29 * dp, y - 4 * u, 7 * u);
        sim.label(sheet, line.text, left + 50 * dp, y, cw, 12.5f * u, 0xFFFFFFFF, true);
        break;
      default:
        y += 17 * u;
        sim.label(sheet, line.text, left + (line.kind == HINT ? 50 : 20) * dp, y, cw, 12 * u, 0xB3FFFFFF);
    }
  }
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, sim.pcHints() ? "Click anywhere to close" : "Tap anywhere to close", float(sim.width) / 2,
            card.bottom - 14 * dp, cw, 11 * dp, 0x80FFFFFF);
  sim.textPaint.textAlign = Paint::LEFT;
}
