// How each kind of control looks. Painters read the control and draw; they register nothing.
#include <algorithm>
#include <string>
#include <vector>

#include "store/text.h"
#include "ui/command_ids.h"
#include "ui/theme.h"
#include "ui/ui_kit.h"

namespace {

using namespace VantrelTheme;

using Color::withAlpha;

// One control being painted: its box, its state and the kit's tools at hand.
struct Painter {
  // Const, yet its paints are changed through it by nearly every method. What one call leaves in
  // fillPaint or textPaint is what the next one finds.
  const UiKit& kit;
  Canvas& canvas;
  const Btn& c;
  bool pressed;
  // These defaults are worked out in the order of declaration: the box needs c, and the sizes and
  // the centre need the box. Moving a field above one it reads would use it before it is set.
  float dp = kit.density;
  float l = c.rect.left, t = c.rect.top, r = c.rect.right, b = c.rect.bottom;
  float w = r - l, h = b - t, cx = (l + r) / 2, cy = (t + b) / 2;
  Argb ink = c.active ? 0xFFFFFFFF : 0xD9FFFFFF;

  void box(Argb color, float radius) const { box(c.rect, color, radius); }
  void box(const RectF& rect, Argb color, float radius) const {
    kit.fillPaint.color = color;
    canvas.drawRoundRect(rect, radius, radius, kit.fillPaint);
  }
  // The radius comes in pixels but the width in dp: at density 3, edge(ORANGE, 12 * dp, 1.5f)
  // gives a radius of 36 and a line of 4.5.
  void edge(Argb color, float radius, float width) const {
    kit.outline(canvas, c.rect, color, radius, width * dp);
  }
  void disc(float x, float y, float radius, Argb color) const {
    kit.fillPaint.color = color;
    canvas.drawCircle(x, y, radius, kit.fillPaint);
  }
  // Borrows disc with the paint set to stroke. The style must go back to FILL, since box and disc
  // don't set it and would draw outlines from then on.
  void ring(float x, float y, float radius, float width, Argb color) const {
    kit.fillPaint.style = Paint::STROKE;
    kit.fillPaint.strokeWidth = width;
    disc(x, y, radius, color);
    kit.fillPaint.style = Paint::FILL;
  }
  void icon(Icon::Id which, Argb color, float x, float y, float size) const {
    kit.icons.draw(canvas, which, color, x, y, size);
  }
  void text(Paint::Align align, std::string_view words, float x, float y, float maxWidth, float size,
            Argb color, bool bold = false) const {
    kit.textPaint.textAlign = align;
    kit.label(canvas, words, x, y, maxWidth, size, color, bold);
  }
  // The size last left in the shared paint, so it has to be read right after the fitText it
  // belongs to.
  float textSize() const { return kit.textPaint.textSize; }

  void tile() const {
    // Active wins over pressed here; round and pill ask for pressed first.
    box(c.active ? 0x553A8FE0 : pressed ? 0x33FFFFFF : 0x14FFFFFF, 12 * dp);
    if (c.active) edge(ORANGE, 12 * dp, 1.5f);
    // The icon shrinks with low tiles: 8 dp at a height of 40 dp, and the full 11 dp from 55 dp
    // on.
    icon(c.icon, c.active ? 0xFFFFFFFF : 0xCCBFD4FF, cx, t + 0.38f * h, std::min(11 * dp, 0.2f * h));
    text(Paint::CENTER, c.label, cx, b - 9 * dp, w - 6 * dp, 10.5f * dp, c.active ? 0xFFFFFFFF : 0xB3FFFFFF,
         c.active);
  }

  void round() const {
    const float radius = std::min(w, h) / 2;
    disc(cx, cy, radius,
         pressed         ? 0x55FFFFFF
         : c.active      ? 0x553A8FE0
         : kit.hudHidden ? 0x99101830
                         : 0x22FFFFFF);
    icon(c.icon, ink, cx, cy, 0.45f * radius);
  }

  // On two lines what would be too small on one.
  void words(float room, Argb color) const {
    // Two lines are tried only if one line would fall below 9 dp and the box is higher than 2.5 ·
    // 12 = 30 dp. Their baselines then lie at -2 and +10 dp from the centre, 12 apart.
    constexpr float LEGIBLE = 9, LINE = 12;
    kit.fitText(c.label, room, 11 * dp);
    if (textSize() < LEGIBLE * dp && h > 2.5f * LINE * dp) {
      kit.textPaint.textSize = LEGIBLE * dp;
      // Wrapping measures at the size just set. Anything but exactly two lines falls back to a
      // single shrunken one.
      if (const auto lines = kit.wrap(c.label, room); lines.size() == 2) {
        text(Paint::CENTER, lines[0], cx, cy - 2 * dp, room, LEGIBLE * dp, color);
        text(Paint::CENTER, lines[1], cx, cy + (LINE - 2) * dp, room, LEGIBLE * dp, color);
        return;
      }
      // The attempt at wrapping left 9 dp in the paint; fitting again gives the size from which
      // the baseline below is computed.
      kit.fitText(c.label, room, 11 * dp);
    }
    text(Paint::CENTER, c.label, cx, cy + 0.35f * textSize(), room, 11 * dp, color);
  }

  void pill() const {
    const float round = std::min(w, h) / 2;
    // A disabled pill shows its label alone, without icon or pressed state.
    if (c.disabled) {
      box(0x14FFFFFF, round);
      return words(w - 16 * dp, 0x55FFFFFF);
    }
    box(pressed ? 0x55FFFFFF : c.active ? 0x553A8FE0 : 0x1FFFFFFF, round);
    if (c.label.empty()) {
      icon(c.icon, ink, cx, cy, 0.24f * h);
      return;
    }
    if (c.icon == Icon::NONE) return words(w - 10 * dp, ink);
    // g is half the icon's width. The room leaves out the icon, a gap of 6 dp and 16 dp for both
    // ends: 80.4 dp for a pill of 120 by 40 dp.
    const float g = 0.22f * h, room = w - 2 * g - 22 * dp;
    kit.fitText(c.label, room, 11 * dp);
    // Centres icon, gap and label as one group; ix is the icon's middle. With g = 8.8 dp and a
    // label of 50 dp the group is 73.6 wide, so the icon sits at cx - 28 and the label runs from
    // cx - 13.2 to cx + 36.8. The label must be fitted before it is measured.
    const float ix = cx - (kit.textPaint.measureText(c.label) + 2 * g + 6 * dp) / 2 + g;
    icon(c.icon, ink, ix, cy, g);
    text(Paint::LEFT, c.label, ix + g + 6 * dp, cy + 0.35f * textSize(), room, 11 * dp, ink);
  }

  void value() const {
    const bool caption = !c.sub.empty();
    if (caption) text(Paint::CENTER, c.sub, cx, t + 15 * dp, w, 8.5f * dp, 0x80FFFFFF);
    text(Paint::CENTER, c.label, cx, caption ? b - 14 * dp : cy + 5 * dp, w - 4 * dp,
         (caption ? 13 : 14) * dp, 0xFFFFFFFF, true);
  }

  void bar() const {
    if (pressed || c.active) box({l + 2 * dp, t, r - 2 * dp, b}, pressed ? 0x33FFFFFF : 0x403A8FE0, 10 * dp);
    icon(c.icon, c.active ? ORANGE : ink, cx, t + 0.38f * h, std::min(9 * dp, 0.2f * h));
    text(Paint::CENTER, c.label, cx, b - 6 * dp, w - 4 * dp, 9.5f * dp, c.active ? 0xFFBFE0FF : 0x99FFFFFF);
  }

  void hint() const {
    box(0x10FFFFFF, 12 * dp);
    float x = l + 10 * dp;
    if (c.icon != Icon::NONE) {
      icon(c.icon, 0xCC8FD0FF, x + 9 * dp, cy, 8 * dp);
      x += 26 * dp;
    }
    // Set before wrap, which breaks the lines for the size in the paint. More than two lines cause
    // a second try at 10 dp.
    kit.textPaint.textSize = 11.5f * dp;
    auto lines = kit.wrap(c.label, r - 8 * dp - x);
    if (lines.size() > 2) {
      kit.textPaint.textSize = 10 * dp;
      lines = kit.wrap(c.label, r - 8 * dp - x);
    }
    const float size = textSize(), step = 1.25f * size;
    // Centres the block on cy by its baselines. Three lines at 10 dp have a step of 12.5, so they
    // start at cy - 9 dp. Lines after the third are dropped.
    float y = cy - step * float(std::min(lines.size(), size_t(3)) - 1) / 2 + 0.35f * size;
    for (size_t i = 0; i < std::min(lines.size(), size_t(3)); ++i, y += step) {
      text(Paint::LEFT, lines[i], x, y, r - x, size, 0xCCFFFFFF);
    }
  }

  void title(bool dimmed) const {
    text(Paint::CENTER, c.label, cx, cy + 3 * dp, w - 4 * dp, 15 * dp, dimmed ? 0x66FFFFFF : 0xFFFFFFFF,
         true);
    text(Paint::CENTER, c.sub, cx, b - 6 * dp, w, 9.5f * dp, 0x80FFFFFF);
  }

  void chip(bool clearable) const {
    box(pressed ? 0x40FFFFFF : 0x24FFFFFF, 14 * dp);
    edge(withAlpha(c.color, 0xA0), 14 * dp, 1.5f);
    disc(l + 26 * dp, cy, 17 * dp, withAlpha(c.color, 0x35));
    icon(c.icon, c.color, l + 26 * dp, cy, 9.5f * dp);
    // A clearable chip keeps 0.7 of its height free at the right end, 35 dp at a height of 50;
    // nothing is painted there by this method.
    const float x = l + 50 * dp, room = r - x - (clearable ? 0.7f * h : 8 * dp);
    text(Paint::LEFT, upper(c.sub), x, cy - 6 * dp, room, 9 * dp, withAlpha(c.color, 0xC0));
    text(Paint::LEFT, c.label, x, cy + 12 * dp, room, 15 * dp, 0xFFFFFFFF, true);
  }

  void head() const {
    const std::string words = upper(c.label);
    text(Paint::LEFT, words, l + 4 * dp, b - 9 * dp, w, 12 * dp, c.color, true);
    // Measures with the paint as the text call above left it, so the two must stay in this order.
    // The 14 dp are the text's inset of 4 and a gap of 10 before the rule starts.
    const float from = l + 14 * dp + kit.textPaint.measureText(words);
    kit.fillPaint.color = withAlpha(c.color, 0x30);
    canvas.drawRect(from, b - 13 * dp, r, b - 12 * dp, kit.fillPaint);
  }

  void resChip() const {
    box(0x16FFFFFF, h / 2);
    // The filled part is never narrower than the chip is high, so that its round ends keep their
    // shape. In a chip of 100 by 24 dp, a value of 0.1 gives 24 instead of 10, and 0.5 gives 50.
    // The value is expected from 0 to 1, as more would run past the right edge.
    box({l, t, l + std::max(h, w * c.value), b}, withAlpha(c.color, 0x26), h / 2);
    disc(l + 13 * dp, cy, 4.5f * dp, withAlpha(c.color, 0xFF));
    text(Paint::LEFT, c.label, l + 23 * dp, cy + 4 * dp, w, 11 * dp, 0xF0FFFFFF);
    // The two blanks are measured along with the label and make the gap before the second text.
    const float x = l + 23 * dp + kit.textPaint.measureText(c.label + "  ");
    text(Paint::LEFT, c.sub, x, cy + 4 * dp, w, 11 * dp,
         c.value >= 0.55f  ? GREEN
         : c.value >= 0.3f ? 0xFFFFE08A
                           : 0xFFFFA080);
  }

  void action() const {
    // Disabled wins over active: such a control gets neither the gradient nor the dark text.
    const bool lit = c.active && !c.disabled;
    if (lit) kit.fillPaint.setShader(primary(c.rect));
    box(lit ? ORANGE : pressed && !c.disabled ? 0xB81C2466 : PANEL, 16 * dp);
    // The paint is shared, so a shader left in it would colour whatever is filled next.
    kit.fillPaint.clearShader();
    if (!lit) edge(c.disabled ? DIM_OUTLINE : OUTLINE, 16 * dp, 1);

    const Argb words = lit ? DARK_TEXT : c.disabled ? DIM_TEXT : 0xFFFFFFFF;
    if (c.icon == Icon::NONE) {
      const float size = std::min(26 * dp, h / 2);
      const bool two = !c.sub.empty() && h > 40 * dp;
      // Bold before fitting, because the label is drawn bold and the wider letters must be the
      // ones measured.
      kit.textPaint.fakeBold = true;
      kit.fitText(c.label, w - 12 * dp, size);
      // The baseline uses the fitted size and moves up 7 dp when a second line follows. At a
      // fitted 26 dp that is cy + 2.1 dp, with the second line at cy + 16.
      text(Paint::CENTER, c.label, cx, cy + 0.35f * textSize() - (two ? 7 * dp : 0), w - 12 * dp, size,
           lit          ? DARK_TEXT
           : c.disabled ? DIM_TEXT
                        : BLUE,
           true);
      if (two) text(Paint::CENTER, c.sub, cx, cy + 16 * dp, w - 8 * dp, 11 * dp, PALE_TEXT);
      return;
    }
    icon(c.icon,
         lit          ? DARK_TEXT
         : c.disabled ? DIM_TEXT
                      : BLUE,
         l + 28 * dp, cy, std::min(11 * dp, 0.2f * h));
    const float x = l + 54 * dp, room = r - x - 12 * dp;
    const Argb pale = lit ? DARK_TEXT : c.disabled ? DIM_TEXT : PALE_TEXT;
    // A row of 40 dp or less drops its second text and centres the label alone.
    if (c.sub.empty() || h <= 40 * dp)
      return text(Paint::LEFT, c.label, x, cy + 6 * dp, room, 16 * dp, words, true);
    const auto lines = actionSub(room);
    // One line below the label stands at cy + 15 dp in size 11. Two stand at cy + 7 and cy + 19.5
    // in size 10, and the label moves up from cy - 1 to cy - 7 to make room.
    const bool one = lines.size() == 1;
    text(Paint::LEFT, c.label, x, cy - (one ? 1 : 7) * dp, room, 16 * dp, words, true);
    float y = cy + (one ? 15 : 7) * dp;
    for (const std::string& line : lines) {
      text(Paint::LEFT, line, x, y, room, (one ? 11 : 10) * dp, pale);
      y += 12.5f * dp;
    }
  }

  // A second line too long to be read at the size that would fit it becomes two, where the row is high
  // enough.
  std::vector<std::string> actionSub(float room) const {
    // The fit serves as a test: the text stays whole if it can keep 9 dp, or if the row is lower
    // than 48 dp.
    kit.fitText(c.sub, room, 11 * dp);
    if (textSize() >= 9 * dp || h < 48 * dp) return {c.sub};
    kit.textPaint.textSize = 10 * dp;
    auto lines = kit.wrap(c.sub, room);
    if (lines.size() < 2) return lines;
    // The second line is all that follows the first, even if wrap made three or more, so no words
    // are lost and text gets the whole rest to fit. It relies on the first line being an unchanged
    // beginning of the text: after "Needs 40 iron" the rest " and 12 ice" loses its leading blank.
    return {lines[0], std::string(trimmed(std::string_view(c.sub).substr(lines[0].size())))};
  }

  void slider() const {
    // The track ends 12 dp inside the box, so the knob with its ring, 11 dp in all, stays within
    // it at 0 and 1. In a box of 124 dp, a value of 0.25 puts the knob 37 dp from the left.
    const float from = l + 12 * dp, to = r - 12 * dp, knob = from + c.value * (to - from);
    box({from, cy - 3 * dp, to, cy + 3 * dp}, 0x30FFFFFF, 3 * dp);
    box({from, cy - 3 * dp, knob, cy + 3 * dp}, ORANGE, 3 * dp);
    // The halo shows only on the slider the kit names as the current one, and goes first so that
    // it lies under the knob.
    if (kit.sliderId == c.id) disc(knob, cy, 18 * dp, 0x405AB4FF);
    disc(knob, cy, 10 * dp, 0xFFFFFFFF);
    ring(knob, cy, 10 * dp, 2 * dp, ORANGE);
  }

  void field() const {
    box(pressed ? 0x30FFFFFF : 0x18FFFFFF, 10 * dp);
    edge(0x50FFFFFF, 10 * dp, 1);
    // The label ends 38 dp before the right edge at the latest, which leaves 28 dp up to where
    // EDIT ends.
    text(Paint::LEFT, c.label, l + 12 * dp, cy + 5 * dp, w - 50 * dp, 14 * dp, 0xFFFFFFFF);
    text(Paint::RIGHT, "EDIT", r - 10 * dp, cy + 4 * dp, 40 * dp, 10 * dp, ORANGE);
  }

  void rowLabel() const {
    text(Paint::LEFT, c.label, l + 2 * dp, c.sub.empty() ? cy + 4 * dp : cy - 4 * dp, w, 10 * dp, 0x99FFFFFF);
    text(Paint::LEFT, c.sub, l + 2 * dp, cy + 14 * dp, w - 4 * dp, 15 * dp, ORANGE, true);
  }

  void toggle() const {
    box(pressed ? 0x28FFFFFF : 0x14FFFFFF, 14 * dp);
    // Both texts end at least 74 dp before the right edge, 14 dp short of the switch.
    text(Paint::LEFT, c.label, l + 16 * dp, cy - 2 * dp, w - 90 * dp, 15 * dp, 0xFFFFFFFF, true);
    text(Paint::LEFT, c.sub, l + 16 * dp, cy + 15 * dp, w - 90 * dp, 11 * dp, 0x80FFFFFF);
    const RectF pill(r - 60 * dp, cy - 12 * dp, r - 16 * dp, cy + 12 * dp);
    box(pill, c.active ? ORANGE : 0x40FFFFFF, 12 * dp);
    // The knob's middle lies 12 dp from the end of the track, which is the radius of its rounding,
    // so a rim of 3 dp shows around the knob.
    disc(c.active ? pill.right - 12 * dp : pill.left + 12 * dp, cy, 9 * dp, 0xFFFFFFFF);
  }

  void saveCard() const {
    box(pressed ? 0x30FFFFFF : 0x16FFFFFF, 14 * dp);
    if (c.active) edge(ORANGE, 14 * dp, 1.5f);
    icon(Icon::GALAXY, 0xFFBFD4FF, l + 26 * dp, t + 26 * dp, 10 * dp);
    const float x = l + 50 * dp;
    text(Paint::LEFT, c.label, x, t + 31 * dp, r - x - 52 * dp, 16 * dp, 0xFFFFFFFF, true);
    std::string_view rest = c.sub;
    // One line per '\n', the first pale and the later ones green, with baselines at 52, 69, 86 dp
    // and so on. An empty line in between keeps its place. The number of lines isn't limited, so
    // the card must be made high enough for them.
    for (int line = 0; !rest.empty(); ++line) {
      const size_t end = std::min(rest.find('\n'), rest.size());
      text(Paint::LEFT, rest.substr(0, end), x, t + (52 + 17 * float(line)) * dp, r - x - 14 * dp, 11 * dp,
           line == 0 ? 0x99FFFFFF : GREEN);
      // Steps over the line end, but not past the end of the text, where the last line has none.
      // In "a\nbc" it drops 2 bytes and then 2 rather than 3.
      rest.remove_prefix(std::min(end + 1, rest.size()));
    }
  }

  void popover() const {
    const float radius = std::min(12 * dp, 0.3f * h);
    box(c.disabled ? 0xA014193E : pressed ? 0xE0344169 : 0xC0202A52, radius);
    edge(c.disabled ? 0x40576B99 : 0x8C6685C0, radius, 1);
    const bool row = c.kind == Kind::POPOVER_ROW, two = !c.sub.empty() && h >= 35 * dp;
    const Paint::Align align = row ? Paint::LEFT : Paint::CENTER;
    // A row starts its text 51 dp in and paints nothing to the left of it.
    const float x = row ? l + 51 * dp : cx;
    // At least 12 dp, so that a very narrow control doesn't ask for text of no or negative width.
    const float room = std::max(12 * dp, row ? r - x - 8 * dp : w - 16 * dp);
    const float size = std::min(13 * dp, 0.35f * h);
    kit.fitText(c.label, room, size);
    text(align, c.label, x, two ? cy - dp : cy + 0.33f * textSize(), room, size,
         c.disabled ? DIM_TEXT : 0xFFFFFFFF);
    if (two) {
      text(align, c.sub, x, cy + 13 * dp, room, std::min(10.5f * dp, 0.25f * h),
           c.disabled ? DIM_TEXT : PALE_TEXT);
    }
  }

  // Open while the join code is shown in clear; a tap then hides it again.
  void codeEye() const {
    const float radius = std::min(w, h) / 2;
    const Argb color = c.active ? YELLOW : 0xFFFFFFFF;
    disc(cx, cy, radius, PANEL);
    ring(cx, cy, radius, dp, c.active ? ORANGE : OUTLINE);
    icon(Icon::SYSTEM, color, cx, cy, radius / 2);
    if (!c.active) return;
    // ring has left its own width and colour in the paint, so both are set again for the stroke
    // across the icon.
    kit.fillPaint.strokeWidth = 1.8f * dp;
    kit.fillPaint.color = color;
    canvas.drawLine(cx - radius / 2, cy + radius / 2, cx + radius / 2, cy - radius / 2, kit.fillPaint);
  }

  void account() const {
    const float radius = std::min(w, h) / 2;
    disc(cx, cy, radius, 0xFF0D1033);
    disc(cx, cy - 0.23f * radius, 0.27f * radius, BLUE);
    // Filled with the BLUE that the disc before it left in the paint; nothing that changes the
    // colour may come between them.
    canvas.drawOval({cx - 0.52f * radius, cy + 0.1f * radius, cx + 0.52f * radius, cy + 0.85f * radius},
                    kit.fillPaint);
    // Drawn last, over the rim. With a width of 0.09 of the radius it reaches to 0.995, so it
    // stays inside the control.
    ring(cx, cy, 0.95f * radius, std::max(dp, 0.09f * radius), pressed ? YELLOW : OUTLINE);
  }
};

}  // namespace

void UiKit::drawBtn(Canvas& canvas, const Btn& control) const {
  // A control with id 0 never counts as pressed, even while pressedId is 0 itself.
  const Painter painter{*this, canvas, control, control.id != 0 && control.id == pressedId};
  // These two are chosen by id before the kind is looked at, so their kind has no effect on how
  // they look.
  if (control.id == Cmd::CODE_EYE) return painter.codeEye();
  if (control.id == Cmd::ACCOUNT) return painter.account();
  switch (control.kind) {
    case Kind::TILE: return painter.tile();
    case Kind::ROUND: return painter.round();
    case Kind::PILL: return painter.pill();
    case Kind::VALUE: return painter.value();
    case Kind::BAR: return painter.bar();
    case Kind::HINT: return painter.hint();
    case Kind::TITLE: return painter.title(clockStopped());
    case Kind::CHIP: return painter.chip(currentTool() != 0);
    case Kind::POWER_CARD: return drawPowerCard(canvas, control, painter.pressed);
    case Kind::HEAD: return painter.head();
    case Kind::ACTION: return painter.action();
    case Kind::SLIDER: return painter.slider();
    case Kind::FIELD: return painter.field();
    case Kind::ROW_LABEL: return painter.rowLabel();
    case Kind::SWITCH: return painter.toggle();
    case Kind::SAVE_CARD: return painter.saveCard();
    case Kind::RES_CHIP: return painter.resChip();
    case Kind::PANEL: return panel(canvas, control.rect, VantrelTheme::PANEL, 14 * density);
    case Kind::POPOVER:
    case Kind::POPOVER_ROW: return painter.popover();
  }
}
