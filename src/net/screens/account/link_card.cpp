/*
 * Draws the sign-in card by hand from the account's snapshot, and cancels the sign-in on request.
 * It doesn't close itself: cancelling goes to the account, and over() ends the card once the
 * snapshot has no link. The Cancel button is only a drawn rectangle, which button() remembers for
 * touch() to compare with.
 */
#include "net/screens/account/link_card.h"

#include <fmt/format.h>

#include <algorithm>

#include "platform/platform.h"

void LinkCard::layOut() {
  const auto snapshot = account.snapshot();
  // There must be a link here, which over() watches. The local snapshot keeps it alive until the
  // drawing is done.
  const ZebSocial::Link& link = *snapshot->link;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height), x = w / 2;
  const float width = std::min(w - 40 * dp, 460 * dp), height = std::min(h - 36 * dp, 290 * dp);
  const RectF panel(x - width / 2, (h - height) / 2, x + width / 2, (h + height) / 2);
  sim.fillPaint.color = 0xC005070E;
  sheet.drawRect(0, 0, w, h, sim.fillPaint);
  sim.fillPaint.color = 0xF0141A29;
  sheet.drawRoundRect(panel, 14 * dp, 14 * dp, sim.fillPaint);
  sim.outline(sheet, panel, 0xFF9864DC, 14 * dp, 2 * dp);

  sim.textPaint.textAlign = Paint::CENTER;
  const auto line = [&](std::string_view text, float y, float size, Argb color, bool bold = false) {
    sim.label(sheet, text, x, y, width - 28 * dp, size * dp, color, bold);
  };
  line("Link Zembrel Account", panel.top + 38 * dp, 20, 0xFFF3ECFF, true);
  line("On your phone or computer, visit:", panel.top + 68 * dp, 13.5f, 0xFFB9C6DF);
  line(link.address, panel.top + 94 * dp, 17, 0xFF5CE1E6, true);

  const float boxWidth = std::min(width - 60 * dp, 290 * dp);
  const RectF box(x - boxWidth / 2, panel.top + 114 * dp, x + boxWidth / 2, panel.top + 172 * dp);
  sim.fillPaint.color = 0xFF0A0F1A;
  sheet.drawRoundRect(box, 10 * dp, 10 * dp, sim.fillPaint);
  sim.outline(sheet, box, 0xFF5CE1E6, 10 * dp, 1.8f * dp);
  const bool known = !link.userCode.empty();
  // Until the code has come, three dots in a smaller size stand in its place.
  line(known ? link.userCode : "...", box.centerY() + 10 * dp, known ? 30 : 16, 0xFFFFFFFF, true);

  // Milliseconds become whole seconds, never below 0: 125900 left gives 125 and reads "2:05".
  const int64_t left = std::max<int64_t>(0, link.expiresAt - kx_time_now_ms()) / 1000;
  line(link.status, box.bottom + 26 * dp, 12.5f, 0xFFD0D9EC);
  line(fmt::format("Expires in {}:{:02}", left / 60, left % 60), box.bottom + 46 * dp, 11.5f, 0xFF8C9BB8);
  button({x - 70 * dp, panel.bottom - 52 * dp, x + 70 * dp, panel.bottom - 16 * dp});
  // Set back for whatever draws with this shared paint next.
  sim.textPaint.textAlign = Paint::LEFT;
}

// No control, so that a pad has nothing to confirm: the tap that began the sign-in is easily repeated.
void LinkCard::button(const RectF& r) {
  const float dp = sim.density;
  cancelRect = r;
  sim.fillPaint.color = 0xFF2B223C;
  sheet.drawRoundRect(r, 8 * dp, 8 * dp, sim.fillPaint);
  sim.outline(sheet, r, 0xFF82649A, 8 * dp, 1.5f * dp);
  sim.label(sheet, sim.pcHints() ? "Cancel" : "Cancel (B)", r.centerX(), r.centerY() + 5 * dp, r.width(),
            13.5f * dp, 0xFFFFFFFF, true);
}

bool LinkCard::back() {
  account.cancelDeviceLink();
  return true;
}

bool LinkCard::touch(const MotionEvent& event) {
  // Only a finger lifted inside the button cancels. Every other event is reported as handled too,
  // with no effect.
  return event.action == MotionEvent::UP && cancelRect.contains(event.x(), event.y()) ? back() : true;
}
