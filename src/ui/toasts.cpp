/*
 * Keeps short messages, oldest first, and lays them out as a stack growing downwards from a given
 * height. Posting stamps each with the time, and its age alone decides how opaque it is and when
 * layOutToasts() removes it.
 */
#include <algorithm>
#include <utility>

#include "platform/platform.h"
#include "store/text.h"
#include "ui/ui_kit.h"

namespace {

constexpr size_t MAX_TOASTS = 3, MAX_LINES = 4;
constexpr size_t MAX_TEXT = 512;  // UTF-16 units: some texts come from peers
constexpr int64_t TOAST_IN = 200, TOAST_OUT = 3200, TOAST_END = 3800;  // milliseconds of age

// Half opaque at 100 ms, full from 200 to 3200, and half again at 3500.
float toastAlpha(int64_t age) {
  if (age < TOAST_IN) return float(age) / float(TOAST_IN);
  if (age > TOAST_OUT) return std::max(0.0f, float(TOAST_END - age) / float(TOAST_END - TOAST_OUT));
  return 1;
}

Argb faded(float alpha, float strength, Argb rgb) { return Argb(alpha * strength) << 24 | rgb; }

}  // namespace

void UiKit::toast(std::string text) {
  // Cut before the search below, so that a repeated long text matches its stored, equally cut
  // form. A repeat moves to the end and starts afresh.
  text.resize(utf16Prefix(text, MAX_TEXT).size());
  forgetToast(text);
  toasts.push_back({std::move(text), kx_time_now_ms()});
  if (toasts.size() > MAX_TOASTS) toasts.erase(toasts.begin());
}

void UiKit::forgetToast(std::string_view text) {
  std::erase_if(toasts, [text](const Toast& toast) { return toast.text == text; });
}

void UiKit::layOutToasts(Sheet& sheet, float top) {
  const int64_t now = kx_time_now_ms();
  std::erase_if(toasts, [now](const Toast& toast) { return now - toast.postedAt > TOAST_END; });

  const float dp = density, centre = float(width) / 2, most = float(width) - 64 * dp;
  for (const Toast& toast : toasts) {
    std::vector<std::string> lines{toast.text};
    fitText(toast.text, most, 13 * dp);
    // fitText() leaves its size in textPaint. Below 11 dp the text is wrapped at 11 instead; the
    // 0.01 allows for rounding.
    if (textPaint.textSize < 11 * dp - 0.01f) {
      textPaint.textSize = 11 * dp;
      lines = wrap(toast.text, most);
      if (lines.size() > MAX_LINES) {
        lines.resize(MAX_LINES);
        lines.back() += " …";
      }
    }
    float wide = 0;
    // Limited again, because the added ellipsis can make the last line too wide.
    for (const std::string& line : lines) wide = std::max(wide, std::min(most, textPaint.measureText(line)));
    const float lineHeight = 1.3f * textPaint.textSize, count = float(lines.size());
    const float high = lines.size() == 1 ? 32 * dp : count * lineHeight + 14 * dp;
    const RectF box(centre - wide / 2 - 16 * dp, top, centre + wide / 2 + 16 * dp, top + high);

    // The box is solid from a quarter of the text's opacity on: 50 ms after posting, and until 150
    // ms before the end.
    const float alpha = toastAlpha(now - toast.postedAt), boxAlpha = std::min(1.0f, 4 * alpha);
    const float radius = std::min(high / 2, 16 * dp);
    fillPaint.color = faded(boxAlpha, 238, 0x101A33);
    sheet.drawRoundRect(box, radius, radius, fillPaint);
    outline(sheet, box, faded(boxAlpha, 112, 0x5AB4FF), radius, dp);

    textPaint.textAlign = Paint::CENTER;
    textPaint.color = faded(alpha, 255, 0xFFFFFF);
    // Centres the block: with three lines, the first lies one line height above the middle one.
    float baseline = box.centerY() - lineHeight * (count - 1) / 2 + 0.35f * textPaint.textSize;
    for (const std::string& line : lines) {
      sheet.drawText(line, centre, baseline, textPaint);
      baseline += lineHeight;
    }
    top += high + 6 * dp;
  }
}
