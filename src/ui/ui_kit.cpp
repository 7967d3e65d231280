/*
 * Registers the controls of a frame, finds the one under a touch and shapes text to the room it
 * has. Records come from a pool that is reused from its front, so btnCount separates live ones
 * from leftovers, and drawing on a sheet hands over copies of them. The text helpers share
 * textPaint: fitText and fitLine set its size, while wrap and ellipsize measure with the size it
 * already holds, so a caller sets that first.
 */
#include "ui/ui_kit.h"

#include <fmt/format.h>

#include <algorithm>

#include "platform/platform.h"
#include "store/text.h"
#include "ui/command_ids.h"

UiKit::UiKit(Context& context) : View(context), density(context.density) {
  textPaint.color = 0xFFFFFFFF;
  textPaint.textSize = 13 * density;
}

Btn& UiKit::btn(int id, int kind, Icon::Id icon, std::string_view label, bool active, float left, float top,
                float right, float bottom) {
  // The pool is a deque because growing it at the end leaves references to earlier records valid,
  // and callers hold on to those.
  if (size_t(btnCount) == btnPool.size()) btnPool.emplace_back();
  Btn& control = btnPool[size_t(btnCount++)];
  control.kind = kind;
  control.icon = icon;
  control.id = id;
  control.label = label;
  // A reused record still carries its last control's state, so a new field in Btn needs its reset
  // here too.
  control.sub.clear();
  control.active = active;
  control.disabled = false;
  control.value = 0;
  control.color = 0;
  control.rect.set(left, top, right, bottom);
  control.seenIn = listArea;
  return control;
}

// Walks backwards because what is registered later is drawn on top. The back control is found
// first and ignores seenIn. Disabled controls and those with id 0 are returned as well, so they
// shield what lies beneath them.
Btn* UiKit::hitUi(float x, float y) {
  for (int i = 0; i < btnCount; ++i) {
    Btn& control = btnPool[size_t(i)];
    if (control.id == Cmd::BACK && control.rect.contains(x, y)) return &control;
  }
  for (int i = btnCount - 1; i >= 0; --i) {
    Btn& control = btnPool[size_t(i)];
    const bool seen = control.seenIn.isEmpty() || control.seenIn.contains(x, y);
    if (seen && control.rect.contains(x, y)) return &control;
  }
  return nullptr;
}

Btn* UiKit::uiById(int id) {
  for (int i = 0; i < btnCount; ++i) {
    if (btnPool[size_t(i)].id == id) return &btnPool[size_t(i)];
  }
  return nullptr;
}

Btn& UiKit::selector(int leftId, int rightId, std::string_view value, std::string_view caption, float left,
                     float top, float right, float bottom) {
  // A mass goes up and down; everything else walks through a list.
  const bool steps = leftId == Cmd::MASS_DOWN;
  // The arrows are 40 units wide, but at most a quarter of the row each, which leaves the value at
  // least half.
  const float w = std::min(40 * density, (right - left) * 0.25f), inset = 4 * density;
  btn(leftId, Kind::PILL, steps ? Icon::MINUS : Icon::LEFT, {}, false, left, top + inset, left + w,
      bottom - inset);
  btn(0, Kind::VALUE, Icon::NONE, value, false, left + w, top, right - w, bottom).sub = caption;
  return btn(rightId, Kind::PILL, steps ? Icon::PLUS : Icon::RIGHT, {}, false, right - w, top + inset, right,
             bottom - inset);
}

void UiKit::drawBtn(Sheet& sheet, const Btn& control) const {
  // The lambda captures the control by value, so the sheet keeps its own copy even when the pool
  // record is refilled.
  sheet.art([this, control](Canvas& canvas) { drawBtn(canvas, control); });
}

void UiKit::drawBtns(Sheet& sheet, int from) const {
  for (int i = from; i < btnCount; ++i) drawBtn(sheet, btnPool[size_t(i)]);
}

void UiKit::fitText(std::string_view text, float maxWidth, float size) const {
  textPaint.textSize = size;
  const float w = textPaint.measureText(text);
  // Assumes that width grows in step with size: text 200 wide at size 13 gets 6.5 for a width of
  // 100. The floor of one interface unit means that the result can still be too wide.
  if (w > maxWidth && w > 0) textPaint.textSize = std::max(density, maxWidth * size / w);
}

std::string UiKit::fitLine(std::string_view text, float maxWidth, float size) const {
  fitText(text, maxWidth, size);
  if (textPaint.measureText(text) <= maxWidth) return std::string(text);
  const size_t fits = textPaint.breakText(text, maxWidth - textPaint.measureText("…"));
  // Between words when one ends in the last third of what fits.
  const size_t blank = text.rfind(' ', fits);
  // With 30 bytes fitting, a blank at 24 is used, but one at 15 would waste too much room and the
  // word is cut instead.
  const size_t cut = blank != std::string_view::npos && blank > 2 * fits / 3 ? blank : fits;
  return std::string(trimmed(text.substr(0, cut))) + "…";
}

std::vector<std::string> UiKit::wrap(std::string_view text, float maxWidth) const {
  std::vector<std::string> lines;
  std::string line, candidate;
  const auto begin = [&](std::string_view word) {
    line = word;
    while (textPaint.measureText(line) > maxWidth) {  // longer than a whole line
      const size_t fits = textPaint.breakText(line, maxWidth);
      // Stops when not even one character fits, which would otherwise loop forever; such a line
      // stays wider than maxWidth.
      if (fits == 0 || fits == line.size()) return;
      lines.push_back(line.substr(0, fits));
      line.erase(0, fits);
    }
  };
  // For text of blanks alone the search gives npos, and adding 1 wraps it to 0, so nothing is left
  // and no lines result.
  text = text.substr(0, text.find_last_not_of(' ') + 1);
  while (!text.empty()) {
    const size_t end = std::min(text.find(' '), text.size());
    const std::string_view word = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    if (line.empty()) {
      begin(word);
      continue;
    }
    candidate.assign(line).append(" ").append(word);
    if (textPaint.measureText(candidate) > maxWidth) {
      lines.push_back(std::move(line));
      begin(word);
    } else {
      line.swap(candidate);
    }
  }
  if (!line.empty()) lines.push_back(std::move(line));
  return lines;
}

std::string UiKit::ellipsize(std::string_view text, float maxWidth) const {
  // A width of zero or less counts as no limit and returns the text whole.
  if (maxWidth <= 0 || textPaint.measureText(text) <= maxWidth) return std::string(text);
  const size_t fits = textPaint.breakText(text, std::max(0.0f, maxWidth - textPaint.measureText("…")));
  return std::string(trimmed(text.substr(0, fits))) + "…";
}

std::string speedLabel(double daysPerSecond) {
  std::string text = fmt::format("{:.2f}", daysPerSecond);
  // Stripping zeros ends at the decimal point, so "10.00" becomes "10." and then "10", not "1".
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  return text + (daysPerSecond == 1 ? " day" : " days");
}

std::string ymd(int64_t day) {
  // Years have 360 days and months 30: day 400 is Year 2, Month 2, Day 11.
  return fmt::format("Year {}, Month {}, Day {}", day / 360 + 1, day % 360 / 30 + 1, day % 30 + 1);
}
