/*
 * Draws the open chat above its icon and takes the touches and scrolling meant for it. The log,
 * the chosen channel, the unread counts and the icon's place belong to Chat; the panel works out
 * its rectangles from them in each layout. Tabs, lines and field are drawn inside one fade layer,
 * and taps on them carry command ids that Chat::onUi understands.
 */
#include "civ/view/hub/chat_panel.h"

#include <algorithm>

#include "civ/view/commands.h"
#include "civ/view/hub/hub.h"

void ChatPanel::layOut() {
  const SimView& sim = view.sim;
  Chat& chat = view.hub->chat;
  const std::string_view shown = sim.screens.covering().name();
  if (shown != "system" && shown != "map") return;
  // The icon comes first, because rightLimit and the whole panel are measured from it.
  chat.placeIcon();
  const RectF& icon = chat.icon;
  const float dp = sim.density, right = icon.left + std::min(chat.rightLimit() - icon.left, 420 * dp);
  const float bottom = icon.top - 6 * dp, frame = 56 * dp;
  // The lines get what is left under the top bar, within 48 to 230 dp, and frame adds room for the
  // tabs. At density 1, with bottom at 736 and a bar of 50, 622 are free, so the panel is 230 + 56
  // = 286 high.
  const float height = std::clamp(bottom - sim.topBarH - 8 * dp - frame, 48 * dp, 230 * dp);
  panel = {icon.left, bottom - height - frame, right, bottom};
  // Typing or a finger on the panel restarts the rest each time, so it doesn't fade meanwhile.
  if (chat.prompt() || held) chat.wake();

  chat.beginFade(sheet);
  kit.btn(0, Kind::PLATE, Icon::NONE, {}, false, panel);
  kit.fillPaint.color = chat.prompt() ? 0xF4060A18 : 0xC8060A18;
  sheet.drawRoundRect(panel, 14 * dp, 14 * dp, kit.fillPaint);
  kit.outline(sheet, panel, 0x33FFFFFF, 14 * dp, dp);
  drawTabs();
  drawLines();
  drawField();
  // The same id as for the closed chat: Chat::onUi closes the panel if it is open.
  kit.btn(Cmd::CHAT, Kind::HIT_ONLY, Icon::NONE, {}, false, icon);
  chat.drawIcon(sheet);
  sheet.restore();
}

void ChatPanel::drawTabs() {
  const Chat& chat = view.hub->chat;
  const float dp = kit.density, gap = 6 * dp;
  // Three tabs have four gaps, two outside and two between: a panel 420 wide at density 1 gives
  // (420 - 12 - 12) / 3 = 132 each.
  const float width =
      (panel.width() - 2 * gap - gap * float(ChatChannels::COUNT - 1)) / float(ChatChannels::COUNT);
  kit.textPaint.textAlign = Paint::CENTER;
  for (int i = 0; i < ChatChannels::COUNT; ++i) {
    const float left = panel.left + gap + float(i) * (width + gap);
    const RectF tab(left, panel.top + gap, left + width, panel.top + gap + 44 * dp);
    const bool chosen = i == chat.channel;
    // The tabs are drawn before drawLines clears the chosen channel's count, so a new line would
    // otherwise flash a number here.
    const int unread = chosen ? 0 : chat.unread[size_t(i)];
    kit.btn(Cmd::CHAT_CHANNEL + i, Kind::HIT_ONLY, Icon::NONE, {}, chosen, tab);
    kit.fillPaint.color = chosen ? 0xFF2C4A9A : 0x22FFFFFF;
    sheet.drawRoundRect(tab, 10 * dp, 10 * dp, kit.fillPaint);
    std::string label(ChatChannels::NAMES[size_t(i)]);
    if (unread > 0) label += " · " + (unread > 9 ? "9+" : std::to_string(unread));
    kit.label(sheet, label, tab.centerX(), tab.centerY() + 4.5f * dp, width - 8 * dp, 12.5f * dp,
              chosen       ? 0xFFFFFFFF
              : unread > 0 ? 0xFFFFD27A
                           : 0xAAFFFFFF,
              chosen);
  }
}

void ChatPanel::drawLines() {
  Chat& chat = view.hub->chat;
  const float dp = kit.density;
  // Must be set before drawChannel, which scrolls and clips by it. The 54 dp are the gap of 6, the
  // tab of 44 and 4 more.
  list = {panel.left + 4 * dp, panel.top + 54 * dp, panel.right - 4 * dp, panel.bottom - 4 * dp};
  if (chat.drawChannel(*this, chat.channel)) return;
  const float width = list.width() - 20 * dp;
  kit.textPaint.textAlign = Paint::CENTER;
  const std::string none =
      "No messages in " + std::string(ChatChannels::NAMES[size_t(chat.channel)]) + " yet";
  kit.label(sheet, none, list.centerX(), list.centerY() - 4 * dp, width, 12 * dp, 0x88FFFFFF);
  kit.label(sheet, "Say hello, or type /help", list.centerX(), list.centerY() + 14 * dp, width, 12 * dp,
            0x88FFFFFF);
}

void ChatPanel::drawField() {
  const Chat& chat = view.hub->chat;
  const float dp = kit.density, radius = 12 * dp;
  const RectF& icon = chat.icon;
  // This row lies beside the icon, below the panel's own rectangle, which is why touch tests for
  // it separately.
  const RectF slash(panel.right - 48 * dp, icon.top, panel.right, icon.bottom);
  const RectF field(icon.right + 6 * dp, icon.top, slash.left - 6 * dp, icon.bottom);
  for (const auto& [id, r] : {std::pair{int(Cmd::CHAT_TYPE), field}, {int(Cmd::CHAT_COMMAND), slash}}) {
    kit.btn(id, Kind::HIT_ONLY, Icon::NONE, {}, false, r);
    kit.fillPaint.color = 0xCC000000;
    sheet.drawRoundRect(r, radius, radius, kit.fillPaint);
    kit.outline(sheet, r, 0x55FFFFFF, radius, dp);
  }
  kit.textPaint.textAlign = Paint::CENTER;
  kit.label(sheet, "/", slash.centerX(), slash.centerY() + 6 * dp, slash.width(), 18 * dp, 0xFFFFD27A, true);

  const std::string message = "Message " + std::string(ChatChannels::NAMES[size_t(chat.channel)]);
  // While typing, the prompt draws itself in the field and the placeholder below is skipped.
  if (TextPrompt* prompt = chat.prompt()) {
    kit.outline(sheet, field, 0xCCFFD27A, radius, dp);
    prompt->hint = message + ", or / for a command";
    prompt->home = {icon.left, panel.top, panel.right, icon.bottom};
    prompt->layOutInline(sheet, field);
    return;
  }
  kit.textPaint.textAlign = Paint::LEFT;
  kit.label(sheet, message + "…", field.left + 12 * dp, field.centerY() + 4.5f * dp, field.width() - 24 * dp,
            13 * dp, 0x99FFFFFF);
}

// ---- what the player does

bool ChatPanel::leads(int id) const { return id != Cmd::CHAT_TYPE; }

bool ChatPanel::touch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  if (event.action == MotionEvent::DOWN) {
    const RectF& icon = view.hub->chat.icon;
    // Decided at the first contact and kept until the finger lifts, so a drag that leaves the
    // panel still scrolls it, and one that began elsewhere is never taken over.
    held = panel.contains(x, y) || (x >= icon.left && x < panel.right && y >= icon.top && y < icon.bottom);
  }
  if (!held) return false;
  view.hub->chat.wake();
  if (event.action == MotionEvent::UP || event.action == MotionEvent::CANCEL) held = false;
  return Screen::touch(event);
}

bool ChatPanel::wheel(float x, float y, float steps) {
  // A pad has no pointer to test, so in that context the wheel scrolls wherever it is.
  const bool pad = context() == Controls::MENUS;
  if (!pad && !panel.contains(x, y)) return false;
  scrollBy(-WHEEL_STEP * kit.density * steps);
  return true;
}

void ChatPanel::scrollBy(float pixels) {
  view.hub->chat.wake();
  Screen::scrollBy(pixels);
}

void ChatPanel::close() {
  // Cancelled first, or the field would stay open without the panel that lays it out.
  if (TextPrompt* typing = view.hub->chat.prompt()) typing->cancel();
  Screen::close();
}
