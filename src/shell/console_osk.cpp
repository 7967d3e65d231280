/*
 * Draws a keyboard and turns pad buttons and touches into edits of the attached prompt. The prompt
 * decides between letters and digits, and the action keys form one more row after the character
 * rows. A single highlighted position serves both kinds of input, which meet in pressKey. Touches
 * and drawing share the panel set by layOut, so that has to run before either.
 */
#include "shell/console_osk.h"

#include <algorithm>
#include <array>

#include "store/text.h"
#include "ui/input_codes.h"

namespace {

// Each character is one key. Letters stand here as capitals, and typed lowers them unless shift is
// on.
constexpr std::array<std::string_view, 4> ROWS_ALPHA{"1234567890", "QWERTYUIOP", "ASDFGHJKL:", "ZXCVBNM.-_"};
constexpr std::array<std::string_view, 4> ROWS_NUM{"123", "456", "789", "0.-"};
// These words are both the labels and what pressKey compares with, so a changed word must be
// changed there too.
constexpr std::array<std::string_view, 5> ACTIONS_ALPHA{"shift", "SPACE", "DEL", "OK", "CANCEL"};
constexpr std::array<std::string_view, 3> ACTIONS_NUM{"DEL", "OK", "CANCEL"};

constexpr float MARGIN = 8;  // around and inside the panel; all sizes are interface units

// Adding 32 turns an ASCII capital into its small letter, 'A' (65) into 'a' (97). Digits and signs
// pass unchanged, with shift or without.
char typed(char key, bool shift) { return key >= 'A' && key <= 'Z' && !shift ? char(key + 32) : key; }

}  // namespace

std::span<const std::string_view> ConsoleOsk::rows() const {
  // Both layouts have four rows, so the two spans are of one type. With differing counts they
  // would need the explicit type that actions uses.
  return prompt && prompt->digits() ? std::span(ROWS_NUM) : std::span(ROWS_ALPHA);
}

std::span<const std::string_view> ConsoleOsk::actions() const {
  return prompt && prompt->digits() ? std::span<const std::string_view>(ACTIONS_NUM) : ACTIONS_ALPHA;
}

// The index just past the character rows means the action row: with letters, 0 to 3 give 10 and 4
// gives 5.
int ConsoleOsk::rowLength(int index) const {
  return index < int(rows().size()) ? int(rows()[size_t(index)].size()) : int(actions().size());
}

// Starts on the first key of the second row, Q or 4, with shift off whatever the last prompt left.
void ConsoleOsk::open(std::shared_ptr<TextPrompt> target) {
  prompt = std::move(target);
  row = 1;
  col = 0;
  shift = false;
}

// At most 48% of the screen, plus the gap below the panel. A screen 1080 high at density 2 gives
// min(518.4, 448) + 16 = 464.
float ConsoleOsk::height(int screenHeight, float density) const {
  return prompt ? std::min(0.48f * float(screenHeight), 224 * density) + MARGIN * density : 0;
}

// Does not check the position; both callers keep it within the current layout. Shift holds until
// it is pressed again.
void ConsoleOsk::pressKey(int keyRow, int keyCol) {
  const auto target = prompt;  // a confirmed prompt detaches itself
  if (!target) return;
  if (keyRow < int(rows().size())) {
    const char key = typed(rows()[size_t(keyRow)][size_t(keyCol)], shift);
    target->insert({&key, 1});
    return;
  }
  const std::string_view action = actions()[size_t(keyCol)];
  if (action == "shift") shift = !shift;
  if (action == "SPACE") target->insert(" ");
  if (action == "DEL") target->backspace();
  if (action == "OK") target->ok();
  if (action == "CANCEL") target->cancel();
}

bool ConsoleOsk::handlePadButton(int code, bool pressed) {
  const auto target = prompt;
  // Releases are reported as not consumed; the keys act on the press.
  if (!target || !pressed) return false;
  const int count = int(rows().size()) + 1;
  const auto moveRow = [this, count](int by) {
    // Adding count keeps the sum from going negative, so up from row 0 of five lands on row 4.
    row = (row + by + count) % count;
    // Rows differ in length: from the tenth letter key down to the action row the column drops
    // from 9 to 4.
    col = std::min(col, rowLength(row) - 1);
  };
  const auto moveCol = [this](int by) { col = (col + by + rowLength(row)) % rowLength(row); };
  switch (code) {
    case Pad::A: pressKey(row, col); return true;
    case Pad::B: target->cancel(); return true;
    case Pad::X: target->backspace(); return true;
    case Pad::LB: target->stepCaret(false); return true;
    case Pad::RB: target->stepCaret(true); return true;
    case Pad::UP: moveRow(-1); return true;
    case Pad::DOWN: moveRow(1); return true;
    case Pad::LEFT: moveCol(-1); return true;
    case Pad::RIGHT: moveCol(1); return true;
    case Pad::MENU: target->ok(); return true;
    default: return false;
  }
}

bool ConsoleOsk::handleTouch(const MotionEvent& event) {
  if (event.action != MotionEvent::DOWN) {
    // The touch belongs to whoever got its start. The answer is read before the end clears it, so
    // the lifting finger is still claimed even if its press closed the keyboard.
    const bool own = ownGesture;
    if (event.action == MotionEvent::UP || event.action == MotionEvent::CANCEL) ownGesture = false;
    return own;
  }
  ownGesture = prompt && panel.contains(event.x(), event.y());
  if (!ownGesture) return false;
  const int last = int(rows().size());
  const float rowHeight = (panel.height() - 2 * margin) / float(last + 1);
  // The rows split the panel with no dead gaps, and a touch in the margin goes to the nearest row.
  // Halfway down five rows is 2.5, which gives row 2.
  row = std::clamp(truncInt((event.y() - panel.top - margin) / rowHeight), 0, last);
  const int length = rowLength(row);
  const float keyWidth = (panel.width() - 2 * margin) / float(length);
  col = std::clamp(truncInt((event.x() - panel.left - margin) / keyWidth), 0, length - 1);
  // A finger's key acts as it goes down, not when it lifts.
  pressKey(row, col);
  return true;
}

void ConsoleOsk::layOut(int screenWidth, int screenHeight, float density) {
  const float bottom = float(screenHeight), w = std::min(float(screenWidth) - 24 * density, 680 * density),
              left = (float(screenWidth) - w) / 2;
  margin = MARGIN * density;
  // height includes the gap at the foot, so the panel stops one margin short of the screen's edge.
  panel.set(left, bottom - height(screenHeight, density), left + w, bottom - margin);
}

void ConsoleOsk::draw(Canvas& canvas, float density) {
  if (!prompt) return;
  const float dp = density;
  const auto box = [&](const RectF& r, float radius, Argb fill, Argb edge, float edgeWidth) {
    paint.style = Paint::FILL;
    paint.color = fill;
    canvas.drawRoundRect(r, radius * dp, radius * dp, paint);
    if (edgeWidth <= 0) return;
    paint.style = Paint::STROKE;
    paint.strokeWidth = edgeWidth * dp;
    paint.color = edge;
    canvas.drawRoundRect(r, radius * dp, radius * dp, paint);
  };
  box(panel, 10, 0xF00B1322, 0xFF3E689A, 1.5f);

  labelPaint.textAlign = Paint::CENTER;
  labelPaint.textSize = 16 * dp;
  const int last = int(rows().size());
  // The same division as in handleTouch; if only one changes, fingers press other keys than those
  // they see.
  const float rowHeight = (panel.height() - 2 * margin) / float(last + 1);
  for (int i = 0; i <= last; ++i) {
    const int length = rowLength(i);
    const float keyWidth = (panel.width() - 2 * margin) / float(length);
    for (int j = 0; j < length; ++j) {
      const bool lit = i == row && j == col;
      const float x = panel.left + margin + float(j) * keyWidth,
                  y = panel.top + margin + float(i) * rowHeight;
      const RectF key(x + 3 * dp, y + 3 * dp, x + keyWidth - 3 * dp, y + rowHeight - 3 * dp);
      // An edge width of 0 makes box skip the outline, so just the highlighted key has one.
      box(key, 5, lit ? 0xFF2B6CB0 : 0xFF1A263D, 0xFFFFC14D, lit ? 2 : 0);

      std::string label;
      if (i < last)
        label = typed(rows()[size_t(i)][size_t(j)], shift);
      else
        label = actions()[size_t(j)];
      if (label == "shift" && shift) label = "SHIFT*";
      labelPaint.color = lit ? 0xFFFFFFFF : 0xFFD0DCF0;
      canvas.drawText(label, key.centerX(), key.centerY() + 0.35f * labelPaint.textSize, labelPaint);
    }
  }
}
