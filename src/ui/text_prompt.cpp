/*
 * Edits one line of UTF-8 text and hands it to the asker. Keys, typed characters and touches
 * either move two byte offsets, caret and anchor, which must stay on character boundaries, or go
 * to insert(), which replaces what lies between them. Laying out records the rectangles, scroll
 * offset and text size that the next touch is measured against. A prompt ends once, through ok(),
 * cancel() or close(), each with a callback of its own that runs after it has closed and detached.
 */
#include "ui/text_prompt.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/platform.h"
#include "store/text.h"
#include "ui/command_ids.h"
#include "ui/input_codes.h"
#include "ui/theme.h"

namespace {

constexpr int64_t BLINK_MS = 530;

size_t nextBoundary(std::string_view text, size_t at) {
  if (at < text.size()) nextCodePoint(text, at);
  return at;
}

// Skips the continuation bytes of UTF-8 (10xxxxxx) back to the lead byte: from the end of a
// two-byte "é" at 2 it goes to 0.
size_t previousBoundary(std::string_view text, size_t at) {
  while (at > 0 && (uint8_t(text[--at]) & 0xC0) == 0x80) {}
  return at;
}

}  // namespace

TextPrompt::TextPrompt(UiKit& view, PromptRequest r)
    : Screen(view), view(view), request(std::move(r)), blinkStart(kx_time_now_ms()) {
  if (request.title.empty()) request.title = "Enter text";
  // An initial text given for a password is ignored.
  if (request.mode != PromptRequest::PASSWORD) entered = clean(request.initial);
  caret = entered.size();  // selected whole, so the first letter typed replaces it
}

// Tabs and line breaks become spaces before the filter, so a pasted "12\n3" gives "12 3", but
// "123" where only digits are allowed.
std::string TextPrompt::clean(std::string_view input) const {
  std::string out;
  for (size_t at = 0; at < input.size();) {
    char32_t c = nextCodePoint(input, at);
    if (c == '\t' || c == '\n' || c == '\r') c = ' ';
    if (c < 32 || c == 127 || (digits() && (c < '0' || c > '9'))) continue;
    appendUtf8(out, c);
  }
  return out;
}

// The selection goes first, so its room counts as free: with 250 units of which 10 are selected,
// 16 more fit. What is beyond the limit is cut off.
void TextPrompt::insert(std::string_view input) {
  if (over()) return;
  const auto [from, to] = std::minmax({caret, anchor});
  entered.erase(from, to - from);
  const std::string added = clean(input);
  const size_t used = utf16Length(entered);
  // The test keeps the unsigned difference from wrapping round when the text is already at or over
  // the limit.
  const std::string_view fits = utf16Prefix(added, used < MAX_LENGTH ? MAX_LENGTH - used : 0);
  entered.insert(from, fits);
  caret = anchor = from + fits.size();
  changed();
}

// Without a selection it selects the character before the caret, then lets insert() remove it. At
// the start of the text nothing gets selected and nothing changes.
void TextPrompt::backspace() {
  if (over()) return;
  if (caret == anchor) anchor = previousBoundary(entered, caret);
  if (caret != anchor) insert({});
}

void TextPrompt::erase() {
  if (over()) return;
  if (caret == anchor) anchor = nextBoundary(entered, caret);
  if (caret != anchor) insert({});
}

// A plain step with a selection only drops it, at the edge in that direction: with caret 2 and
// anchor 5, forward goes to 5 and back stays at 2.
void TextPrompt::stepCaret(bool forward, bool select) {
  if (!select && caret != anchor)
    return moveCaret(forward ? std::max(caret, anchor) : std::min(caret, anchor));
  moveCaret(forward ? nextBoundary(entered, caret) : previousBoundary(entered, caret), select);
}

void TextPrompt::moveCaret(size_t to, bool select) {
  caret = to;
  if (!select) anchor = caret;
  changed();
}

void TextPrompt::selectAll() {
  anchor = 0;
  caret = entered.size();
  changed();
}

// Closing comes before the reply, so if the callback ends the prompt again, over() stops it.
void TextPrompt::ok() {
  if (over()) return;
  end();
  if (request.reply) request.reply(entered);
}

void TextPrompt::cancel() {
  if (over()) return;
  end();
  if (request.cancelled) request.cancelled();
}

void TextPrompt::close() {
  if (over()) return;
  end();
  if (request.unfinished) request.unfinished(entered);
}

// The qualified call matters: the virtual close() would come back here before the screen counts as
// closed, and never end. onClose is emptied before it runs, so it runs at most once.
void TextPrompt::end() {
  Screen::close();
  view.needsDraw = true;
  if (const auto detach = std::exchange(onClose, {})) detach();
}

bool TextPrompt::back() {
  cancel();
  return true;
}

// Reaches the buttons by id, where touch() finds them by place. Other commands are swallowed too,
// so none counts as left alone.
bool TextPrompt::command(int id) {
  if (id == Cmd::PROMPT_OK) ok();
  if (id == Cmd::PROMPT_CANCEL) cancel();
  return true;
}

// Characters come as text; these keys have none.
void TextPrompt::editWith(int key, bool shift, bool control) {
  switch (key) {
    case Key::LEFT: return stepCaret(false, shift);
    case Key::RIGHT: return stepCaret(true, shift);
    case Key::HOME: return moveCaret(0, shift);
    case Key::END: return moveCaret(entered.size(), shift);
    case Key::DELETE: return erase();
    case Key::A: return control ? selectAll() : void();
  }
}

void TextPrompt::key(int code) {
  if (code == Key::ENTER || code == Key::KEYPAD_ENTER) ok();
  if (code == Key::ESCAPE) cancel();
}

// Backspace arrives as a character and must be caught here, since clean() would drop it.
void TextPrompt::text(char32_t typed) {
  constexpr char32_t BACKSPACE = 8;
  if (typed == BACKSPACE) return backspace();
  std::string character;
  appendUtf8(character, typed);
  insert(character);
}

// Restarting the blink keeps the caret visible right after each edit or move.
void TextPrompt::changed() {
  blinkStart = kx_time_now_ms();
  view.needsDraw = true;
}

std::string TextPrompt::shown() const {
  if (request.mode != PromptRequest::PASSWORD) return entered;
  std::string dots;
  for (size_t at = 0; at < entered.size(); at = nextBoundary(entered, at)) dots += "•";
  return dots;
}

// Turns an offset in the entered text into one in shown(). A dot takes three bytes whatever it
// stands for, so in the password "éa" offset 2 becomes 3 and offset 3 becomes 6.
size_t TextPrompt::shownOffset(size_t offset) const {
  if (request.mode != PromptRequest::PASSWORD) return offset;
  size_t dots = 0;
  for (size_t at = 0; at < offset; at = nextBoundary(entered, at)) dots += std::string_view("•").size();
  return dots;
}

// The slack of 6 dp makes the field easier to hit, and doesn't reach the panel's buttons, which
// begin 12 dp below it.
TextPrompt::Part TextPrompt::hit(float x, float y) const {
  if (okRect.contains(x, y)) return CONFIRM;
  if (cancelRect.contains(x, y)) return CANCEL;
  const float slack = 6 * view.density;
  const bool inside = x >= fieldRect.left - slack && x <= fieldRect.right + slack &&
                      y >= fieldRect.top - slack && y <= fieldRect.bottom + slack;
  return inside ? FIELD : NOWHERE;
}

// Measures the text up to each boundary and takes the nearest: with boundaries at 0, 10 and 20 and
// a target of 14, the caret goes to the one at 10. It relies on the text size and scroll offset
// that drawField() left behind.
void TextPrompt::caretAt(float x) {
  const std::string all = shown();
  const float target = x - (fieldRect.left + 12 * view.density - scrollX);
  float best = std::fabs(target);
  size_t found = 0;
  for (size_t at = nextBoundary(entered, 0); !entered.empty(); at = nextBoundary(entered, at)) {
    const float distance =
        std::fabs(textPaint.measureText(std::string_view(all).substr(0, shownOffset(at))) - target);
    if (distance < best) best = distance, found = at;
    // nextBoundary() stays put at the end, so without this the loop would never finish.
    if (at == entered.size()) break;
  }
  caret = anchor = found;
  changed();
}

bool TextPrompt::touch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  if (inlineField) {
    // Decided when the finger goes down and kept for the whole gesture, so a drag that wanders
    // into the field is still handed on.
    if (event.action == MotionEvent::DOWN) passThrough = hit(x, y) != FIELD;
    // Copied before the reset, so that the closing event of the gesture is handed on as well.
    const bool foreign = passThrough;
    if (event.action == MotionEvent::UP || event.action == MotionEvent::CANCEL) passThrough = false;
    if (foreign && event.action == MotionEvent::DOWN && !home.contains(x, y)) cancel();
    if (foreign) return false;
  }

  switch (event.action) {
    case MotionEvent::DOWN:
      pressed = hit(x, y);
      if (pressed == FIELD) caretAt(x);
      break;
    case MotionEvent::MOVE:
      if (pressed == FIELD) {
        // caretAt() drops the selection; putting the anchor back makes the drag select from where
        // it began.
        const size_t from = anchor;
        caretAt(x);
        anchor = from;
      }
      break;
    case MotionEvent::UP: {
      const Part part = std::exchange(pressed, NOWHERE);
      // A finger that slides off a button before lifting doesn't press it.
      if (part == NOWHERE || hit(x, y) != part) break;
      if (part == CONFIRM) ok();
      if (part == CANCEL) cancel();
      if (part == FIELD && onFieldTap) onFieldTap();
      break;
    }
    case MotionEvent::CANCEL: pressed = NOWHERE; break;
  }
  view.needsDraw = true;
  return true;
}

void TextPrompt::drawField(Sheet& sheet) {
  const float dp = view.density, size = 15 * dp;
  textPaint.textSize = size;
  textPaint.textAlign = Paint::LEFT;
  const std::string all = shown();
  const auto widthTo = [&](size_t offset) {
    return textPaint.measureText(std::string_view(all).substr(0, shownOffset(offset)));
  };

  // Scroll no further than it takes to see the caret.
  const float room = fieldRect.width() - 24 * dp, caretX = widthTo(caret);
  // With room for 200 and the caret at 260, the text scrolls by 60; if the caret then moves to 40,
  // the scroll becomes 40.
  if (caretX - scrollX > room)
    scrollX = room > 0 ? caretX - room : caretX;
  else if (caretX < scrollX)
    scrollX = caretX;
  // After a deletion this pulls the text back, so that no gap stays at its right end.
  scrollX = std::clamp(scrollX, 0.0f, std::max(0.0f, widthTo(entered.size()) - room));

  sheet.save();
  // The clip is 6 dp wider on each side than the room for text, so the caret isn't cut at either
  // edge.
  sheet.clipRect({fieldRect.left + 6 * dp, fieldRect.top, fieldRect.right - 6 * dp, fieldRect.bottom});
  const float x0 = fieldRect.left + 12 * dp - scrollX, baseline = fieldRect.centerY() + 0.35f * size;
  if (caret != anchor) {
    const auto [from, to] = std::minmax({caret, anchor});
    fillPaint.color = 0x80468CFF;
    sheet.drawRect(x0 + widthTo(from), fieldRect.top + 9 * dp, x0 + widthTo(to), fieldRect.bottom - 9 * dp,
                   fillPaint);
  }
  if (entered.empty() && !hint.empty()) {
    view.textPaint.textAlign = Paint::LEFT;
    view.label(sheet, hint, fieldRect.left + 12 * dp, baseline, room, size, VantrelTheme::DIM_TEXT);
  }
  textPaint.color = 0xFFFFFFFF;
  sheet.drawText(all, x0, baseline, textPaint);
  if ((kx_time_now_ms() - blinkStart) / BLINK_MS % 2 == 0) {
    fillPaint.color = VantrelTheme::YELLOW;
    sheet.drawRect(x0 + caretX - dp, fieldRect.top + 10 * dp, x0 + caretX + dp, fieldRect.bottom - 10 * dp,
                   fillPaint);
  }
  sheet.restore();
}

// The field is remembered because hit() and caretAt() need it for the next touch.
void TextPrompt::layOutInline(Sheet& sheet, const RectF& field) {
  fieldRect = field;
  drawField(sheet);
}

void TextPrompt::layOut() {
  if (inlineField || view.width < 1 || view.height < 1) return;
  const float dp = view.density, w = float(view.width), h = float(view.height);
  fillPaint.color = 0xBD04050F;
  sheet.drawRect(0, 0, w, h, fillPaint);

  const float panelWidth = std::min(w - 32 * dp, 460 * dp), inner = panelWidth - 40 * dp;
  view.textPaint.fakeBold = true;
  view.textPaint.textSize = 16 * dp;
  auto lines = view.wrap(request.title, inner);
  // Shrinks the title by 1 dp at a time until it fits in four lines. At 11 dp it stops, and the
  // title takes as many lines as it needs.
  while (lines.size() > 4 && view.textPaint.textSize > 11 * dp) {
    view.textPaint.textSize -= dp;
    lines = view.wrap(request.title, inner);
  }
  const float titleSize = view.textPaint.textSize, lineHeight = titleSize * 1.3f;
  view.textPaint.fakeBold = false;

  // High up, so that the on-screen keyboard fits below.
  const float panelHeight = float(lines.size()) * lineHeight + 150 * dp;
  // The panel's bottom stays above the middle of the view where possible. With a height of 360 dp
  // and a one-line title at 16 dp, the panel is 170.8 dp high: 8% would be 28.8, the middle allows
  // 9.2, and the margin makes it 12.
  const float top = std::max(12 * dp, std::min(0.08f * h, 0.5f * h - panelHeight));
  const float left = (w - panelWidth) / 2, l = left + 20 * dp, r = left + panelWidth - 20 * dp;
  panelRect.set(left, top, left + panelWidth, top + panelHeight);
  view.panel(sheet, panelRect, 0xFF0D1033, 16 * dp);

  textPaint.fakeBold = true;
  textPaint.textSize = titleSize;
  textPaint.textAlign = Paint::LEFT;
  textPaint.color = 0xFFFFFFFF;
  float y = top + 20 * dp + titleSize;
  for (const auto& line : lines) {
    sheet.drawText(line, l, y, textPaint);
    y += lineHeight;
  }
  textPaint.fakeBold = false;

  const float fieldTop = top + 32 * dp + float(lines.size()) * lineHeight;
  fieldRect.set(l, fieldTop, r, fieldTop + 44 * dp);
  fillPaint.color = VantrelTheme::DARK_TEXT;
  sheet.drawRoundRect(fieldRect, 10 * dp, 10 * dp, fillPaint);
  view.outline(sheet, fieldRect, VantrelTheme::ORANGE, 10 * dp, 1.5f * dp);
  // Only registers the field as a control; its look is drawn here, and command() does nothing for
  // its id.
  view.btn(Cmd::PROMPT_FIELD, Kind::HIT_ONLY, Icon::NONE, {}, false, fieldRect);
  drawField(sheet);

  const float buttonTop = fieldRect.bottom + 12 * dp, half = (inner - 10 * dp) / 2;
  cancelRect.set(l, buttonTop, l + half, buttonTop + 42 * dp);
  okRect.set(cancelRect.right + 10 * dp, buttonTop, r, buttonTop + 42 * dp);
  button(Cmd::PROMPT_CANCEL, cancelRect, "Cancel", false, pressed == CANCEL);
  const std::string_view confirm = request.mode == PromptRequest::PASSWORD ? "Continue" : "OK";
  button(Cmd::PROMPT_OK, okRect, okLabel.empty() ? confirm : okLabel, true, pressed == CONFIRM);
  view.needsDraw = true;  // the caret blinks
}

void TextPrompt::button(int id, const RectF& r, std::string_view label, bool primary, bool lit) {
  const float dp = view.density, radius = 12 * dp;
  view.btn(id, Kind::HIT_ONLY, Icon::NONE, {}, false, r);
  if (primary) fillPaint.setShader(VantrelTheme::primary(r));
  fillPaint.color = primary ? VantrelTheme::ORANGE : VantrelTheme::PANEL;
  sheet.drawRoundRect(r, radius, radius, fillPaint);
  // The sheet has copied the paint by now. Left in place, the gradient would colour the later
  // fills, which use the same paint.
  fillPaint.clearShader();
  if (!primary) view.outline(sheet, r, VantrelTheme::OUTLINE, radius, dp);
  if (lit) {
    fillPaint.color = 0x33FFFFFF;
    sheet.drawRoundRect(r, radius, radius, fillPaint);
  }
  view.textPaint.textAlign = Paint::CENTER;
  view.label(sheet, label, r.centerX(), r.centerY() + 0.35f * 15 * dp, r.width(), 15 * dp,
             primary ? VantrelTheme::DARK_TEXT : 0xFFFFFFFF, primary);
}
