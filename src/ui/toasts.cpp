// Toasts: how they look, and where they stand. Each screen names a place for them, but they cover nothing
// that the player may want to press, or has in hand, while there is room elsewhere: higher or lower, or at
// the sides of a page that fills its column.
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/platform.h"
#include "store/text.h"
#include "ui/ui_kit.h"

namespace {

constexpr size_t MAX_TOASTS = 3;
constexpr int64_t TOAST_IN = 200, TOAST_OUT = 3200, TOAST_END = 3800;  // milliseconds of age
constexpr float GAP = 6, STEP = 12, NARROWEST = 160;                   // interface units
constexpr float LINE = 1.3f;                                           // of the text's size

float toastAlpha(int64_t age) {
  if (age < TOAST_IN) return float(age) / float(TOAST_IN);
  if (age > TOAST_OUT) return std::max(0.0f, float(TOAST_END - age) / float(TOAST_END - TOAST_OUT));
  return 1;
}

Argb faded(float alpha, float strength, Argb rgb) { return Argb(alpha * strength) << 24 | rgb; }

float shared(const RectF& a, const RectF& b) {
  const float w = std::min(a.right, b.right) - std::max(a.left, b.left);
  const float h = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  return w > 0 && h > 0 ? w * h : 0;
}

// The toasts as they fit into a column, one below the other.
struct Stack {
  struct Toast {
    std::vector<std::string> lines;
    float textSize = 0, width = 0, height = 0;
  };
  std::vector<Toast> all;
  float height = 0;
  bool cut = false;  // a text is

  Stack(const UiKit& kit, float room) {
    const bool narrow = room < float(kit.width) / 2;
    const size_t mostLines = narrow ? 7 : 4;
    const float dp = kit.density, most = room - (narrow ? 40 : 64) * dp;
    for (const std::string& text : kit.toasts) {
      Toast t{{text}};
      kit.fitText(text, most, 13 * dp);
      if (kit.textPaint.textSize < 11 * dp - 0.01f) {
        kit.textPaint.textSize = 11 * dp;
        t.lines = kit.wrap(text, most);
        if (t.lines.size() > mostLines) {
          t.lines.resize(mostLines);
          t.lines.back() += " …";
          cut = true;
        } else {
          even(kit, text, most, t.lines);
        }
      }
      t.textSize = kit.textPaint.textSize;
      for (const auto& line : t.lines)
        t.width = std::max(t.width, std::min(most, kit.textPaint.measureText(line)) + 32 * dp);
      t.height = t.lines.size() == 1 ? 32 * dp : float(t.lines.size()) * LINE * t.textSize + 14 * dp;
      height += t.height + GAP * dp;
      all.push_back(std::move(t));
    }
  }

  // No line much longer than the others, as long as there are no more of them and no word is parted.
  static void even(const UiKit& kit, const std::string& text, float most, std::vector<std::string>& lines) {
    float width = kit.textPaint.measureText(text) / float(lines.size());
    for (const std::string_view word : splitText(text, " "))
      width = std::max(width, kit.textPaint.measureText(word));
    for (; width < most; width *= 1.05f) {
      if (auto shorter = kit.wrap(text, width); shorter.size() == lines.size()) {
        lines = std::move(shorter);
        return;
      }
    }
  }

  template <class Use>
  void place(const UiKit::ToastPlace& at, float dp, Use use) const {
    float top = at.top;
    for (const Toast& t : all) {
      use(t, RectF(at.centre - t.width / 2, top, at.centre + t.width / 2, top + t.height));
      top += t.height + GAP * dp;
    }
  }
};

}  // namespace

void UiKit::toast(std::string text) {
  for (size_t i = toasts.size(); i-- > 0;) {
    if (toasts[i] != text) continue;
    toasts.erase(toasts.begin() + ptrdiff_t(i));
    toastTimes.erase(toastTimes.begin() + ptrdiff_t(i));
  }
  toasts.push_back(std::move(text));
  toastTimes.push_back(kx_time_now_ms());
  if (toasts.size() > MAX_TOASTS) {
    toasts.erase(toasts.begin());
    toastTimes.erase(toastTimes.begin());
  }
}

void UiKit::ageToasts() {
  while (!toasts.empty() && kx_time_now_ms() - toastTimes.front() > TOAST_END) {
    toasts.erase(toasts.begin());
    toastTimes.erase(toastTimes.begin());
  }
}

// What toasts would better not cover: this frame's controls and cards, but not what lies behind all of them.
std::vector<RectF> UiKit::occupied() const {
  std::vector<RectF> all;
  if (!inHand.isEmpty()) all.push_back(inHand);
  for (int i = 0; i < btnCount; ++i) {
    const Btn& b = btnPool[size_t(i)];
    RectF r = b.rect;
    if (!b.seenIn.isEmpty()) {
      r = {std::max(r.left, b.seenIn.left), std::max(r.top, b.seenIn.top), std::min(r.right, b.seenIn.right),
           std::min(r.bottom, b.seenIn.bottom)};
    }
    const bool behindAll = r.width() > 0.95f * float(width) && r.height() > 0.8f * float(height);
    if (!r.isEmpty() && !behindAll) all.push_back(r);
  }
  return all;
}

UiKit::ToastPlace UiKit::clearPlace(const ToastPlace& own) const {
  const float dp = density, w = float(width), h = float(height);
  if (own.top >= h) return own;  // the screen wants none
  const std::vector<RectF> taken = occupied();
  const auto covered = [&](const Stack& stack, const ToastPlace& place) {  // in square units
    float area = 0;
    stack.place(place, dp, [&](const Stack::Toast&, const RectF& box) {
      for (const RectF& r : taken) area += shared(box, r);
    });
    return area / (dp * dp);
  };

  constexpr float SLIGHT = 100;
  ToastPlace best = toastHome == own ? toastPlace : own;
  const Stack kept(*this, best.room);
  best.top = std::min(best.top, std::max(0.0f, h - kept.height));  // there may be more of them by now
  float least = covered(kept, best);
  if (least < SLIGHT) return best;
  least /= 2;  // they don't wander for little
  const auto search = [&](float centre, float room) {
    if (room < NARROWEST * dp) return;
    const Stack stack(*this, room);
    if (room < own.room && stack.cut) return;
    const auto consider = [&](float top) {
      const ToastPlace place{centre, top, room};
      const float way = (std::fabs(top - own.top) + std::fabs(centre - own.centre)) / dp;
      if (const float cost = covered(stack, place) + way / 4; cost < least) least = cost, best = place;
    };
    consider(own.top);
    for (float top = 10 * dp; top + stack.height < h; top += STEP * dp) consider(top);
  };

  float left = w, right = 0;  // how far what they would cover reaches
  Stack(*this, own.room).place(own, dp, [&](const Stack::Toast&, const RectF& box) {
    for (const RectF& r : taken)
      if (shared(box, r) > 0) left = std::min(left, r.left), right = std::max(right, r.right);
  });
  const float beside = w - right;
  search(own.centre, own.room);
  search(left / 2, left);
  search(w - beside / 2, beside);
  return best;
}

void UiKit::layOutToasts(Sheet& sheet, float top, float room) {
  if (toasts.empty()) {
    toastHome = {};
    return;
  }
  const ToastPlace own{room / 2, top, room};
  toastPlace = clearPlace(own);
  toastHome = own;
  const int64_t now = kx_time_now_ms();
  size_t i = 0;
  Stack(*this, toastPlace.room).place(toastPlace, density, [&](const Stack::Toast& t, const RectF& box) {
    const float alpha = toastAlpha(now - toastTimes[i++]), boxAlpha = std::min(1.0f, 4 * alpha);
    const float radius = std::min(t.height / 2, 16 * density), lineHeight = LINE * t.textSize;
    fillPaint.color = faded(boxAlpha, 238, 0x101A33);
    sheet.drawRoundRect(box, radius, radius, fillPaint);
    outline(sheet, box, faded(boxAlpha, 112, 0x5AB4FF), radius, density);

    textPaint.textAlign = Paint::CENTER;
    textPaint.textSize = t.textSize;
    textPaint.color = faded(alpha, 255, 0xFFFFFF);
    float baseline = box.centerY() - lineHeight * float(t.lines.size() - 1) / 2 + t.textSize * 0.35f;
    for (const auto& line : t.lines) {
      sheet.drawText(line, toastPlace.centre, baseline, textPaint);
      baseline += lineHeight;
    }
  });
}
