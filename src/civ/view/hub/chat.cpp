/*
 * Keeps the log of a shared game's talk and draws its closed form: the icon with its badge and the
 * latest lines above it. Incoming lines pass through add, which stamps and counts them and
 * restarts the fade. What the player types goes through send to the session and isn't logged here.
 * Two times steer the display: wokenAt, from which the fade is reckoned, and drawnAt, which tells
 * whether the chat is on screen or a toast is needed instead. The open panel borrows the drawing
 * methods, so both forms share one layout and one fade.
 */
#include "civ/view/hub/chat.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hub/chat_panel.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hud/cards.h"
#include "platform/platform.h"
#include "store/text.h"
#include "ui/input_codes.h"
#include "ui/scroll_bar.h"
#include "ui/sfx.h"
#include "ui/theme.h"

namespace {

constexpr size_t MOST = 120, RISING = 6, LONGEST_SENT = 160, LONGEST_TOLD = 160;
constexpr int64_t RISING_MS = 10000, FADING_MS = 1500;  // of the lines above the icon
constexpr int64_t REST_MS = 6000, SINK_MS = 700;        // then the chat fades
constexpr int64_t IN_SIGHT_MS = 500;
constexpr float LINE = 15.5f;

}  // namespace

// ---- what is said

void Chat::clear() {
  log.clear();
  unread.fill(0);
  channel = ChatChannels::GLOBAL;
}

// Counts a line as unread unless the game speaks or it is the player's own, even on the channel
// being shown; drawChannel sets that count back to 0 when it next draws. Past MOST lines the
// oldest goes, which leaves log.back() valid for the callers.
void Chat::add(Line line) {
  line.at = kx_time_uptime_ms();
  if (line.channel != ChatChannels::NONE && line.seat != view.sim.session->seat())
    ++unread[size_t(line.channel)];
  log.push_back(std::move(line));
  if (log.size() > MOST) log.pop_front();
  wake();
}

// The sound plays either way, the toast only while the chat is out of sight. The channel indexes
// KEYS, so a line on NONE must not come here.
void Chat::announce(const Line& line, std::string_view who) {
  if (!inSight()) {
    view.sim.toast("[" + std::string(ChatChannels::KEYS[size_t(line.channel)]) + "] " + std::string(who) +
                   ": " + line.text);
  }
  Sfx::play(Sfx::ORBIT);
}

void Chat::heard(int seat, int on, std::string text) {
  add({.channel = on, .seat = seat, .text = std::move(text)});
  if (seat != view.sim.session->seat()) announce(log.back(), view.sim.session->playerName(seat));
}

void Chat::heard(std::string name, int on, std::string text) {
  add({.channel = on, .name = std::move(name), .text = std::move(text)});
  // The name has been moved into the log by now, so it is read back from there.
  announce(log.back(), log.back().name);
}

void Chat::system(std::string_view text) {
  for (const std::string_view line : splitText(text, "\n"))
    if (std::string said = ChatChannels::clean(line); !said.empty()) add({.text = std::move(said)});
  if (inSight()) return;
  // The toast is cut from the whole text, not from its first line, and ends in "…" only if
  // something was cut off.
  const std::string_view beginning = utf16Prefix(text, LONGEST_TOLD);
  view.sim.toast(std::string(beginning) + (beginning.size() < text.size() ? "…" : ""));
}

// ---- what the player does

bool Chat::isOpen() const { return view.sim.screens.find<ChatPanel>() != nullptr; }

void Chat::wake() { wokenAt = kx_time_uptime_ms(); }

void Chat::show(int which) {
  channel = which;
  wake();
  if (ChatPanel* panel = view.sim.screens.find<ChatPanel>())
    panel->toNewest();
  else
    view.sim.screens.open<ChatPanel>(view);
}

bool Chat::onUi(int id) {
  if (id == Cmd::CHAT) {
    wake();
    if (ChatPanel* panel = view.sim.screens.find<ChatPanel>())
      panel->close();
    else
      show(channel);
  } else if (id == Cmd::CHAT_TYPE || id == Cmd::CHAT_COMMAND) {
    type(id == Cmd::CHAT_COMMAND ? "/" : "");
  } else if (id >= Cmd::CHAT_CHANNEL && id < Cmd::CHAT_CHANNEL + ChatChannels::COUNT) {
    // The ids of the tabs follow one another in the order of the channels, so CHAT_CHANNEL + 2
    // shows ALLIANCE.
    show(id - Cmd::CHAT_CHANNEL);
  } else {
    return false;
  }
  return true;
}

TextPrompt* Chat::prompt() const {
  TextPrompt* open = view.sim.screens.find<TextPrompt>();
  // Other text prompts may be open as well; inlineField marks the one that belongs to the chat.
  return open && open->inlineField ? open : nullptr;
}

void Chat::type(std::string_view start) {
  SimView& sim = view.sim;
  if (!sim.session->live()) return;
  wake();
  if (TextPrompt* open = prompt()) {
    // A "/" goes only into an empty field, so that it can't land in a half-written message.
    if (open->value().empty()) open->insert(start);
    return;
  }
  if (!isOpen()) show(channel);
  // The callback reads channel when the text is sent, so switching tabs while typing redirects the
  // message. It holds this, so the chat must outlive the prompt.
  sim.host->editText(std::string(ChatChannels::NAMES[size_t(channel)]) + " chat", std::string(start),
                     [this](const std::string& text) { send(text); });
  TextPrompt* field = sim.screens.find<TextPrompt>();
  if (!field) return;
  // From here on prompt() finds the field, and the panel lays it out in its own row.
  field->inlineField = true;
  field->editWith(Key::END, false, false);  // nothing selected
  field->okLabel = "Send";
}

void Chat::send(const std::string& text) {
  wake();
  const std::string said = ChatChannels::clean(text);
  if (said.empty()) return;
  // Commands skip the cut to 160 units and keep what clean leaves, up to 512. A lone "/" isn't a
  // command and is sent as talk.
  const bool command = ChatCommands::isCommand(said);
  view.sim.session->say(ChatChannels::KEYS[size_t(channel)],
                        command ? said : utf16Prefix(said, LONGEST_SENT));
}

// ---- what is shown

bool Chat::inSight() const { return kx_time_uptime_ms() - drawnAt < IN_SIGHT_MS; }

void Chat::frame() {
  SimView& sim = view.sim;
  const bool moved = std::exchange(onMap, sim.mapOpen()) != onMap;
  ChatPanel* panel = sim.screens.find<ChatPanel>();
  if (!panel) return;
  if (!sim.session->live())
    panel->close();
  else if (moved && onMap)  // which has opened above it
    sim.screens.raise<ChatPanel>(view);
}

// Above whatever stands in the corner already.
void Chat::placeIcon() {
  const SimView& sim = view.sim;
  const float dp = sim.density, left = 10 * dp, side = 48 * dp, lowest = 0.45f * float(sim.height);
  float bottom = float(sim.height) - std::max(10 * dp, sim.input->keyboardHeight());
  // A control is in the way if it overlaps the icon's square at its present height. Those that
  // begin in the upper 45% of the screen are ignored, so they can't push the icon up there.
  const auto lifts = [&](const RectF& r) {
    return r.right > left && r.left < left + side && r.top >= lowest && r.top < bottom &&
           r.bottom > bottom - side;
  };
  // The controls come in no particular height order, and rising above one can run into another
  // already checked, so passes repeat until nothing moves, 8 at most. At density 1, with bottom at
  // 790, a button from 740 to 790 lifts it to 732.
  for (int pass = 0; pass < 8; ++pass) {
    const float before = bottom;
    for (int i = 0; i < sim.btnCount; ++i)
      if (const RectF& r = sim.btnPool[size_t(i)].rect; lifts(r)) bottom = r.top - 8 * dp;
    if (bottom == before) break;
  }
  icon = {left, bottom - side, left + side, bottom};
}

// Left of the card that the map shows, when that leaves enough.
float Chat::rightLimit() const {
  const SimView& sim = view.sim;
  const float dp = sim.density, gap = 8 * dp;
  if (!sim.mapOpen()) return view.cards->column - gap;
  const float beside = sim.map.card.left - gap;
  // Measured from icon.left, so placeIcon must have run. With the icon at 10 and density 1, a card
  // at 300 leaves 282 and the limit is 292; a card at 250 leaves only 232, so the chat may reach
  // over it.
  return beside - icon.left >= 250 * dp ? beside : float(sim.width) - 10 * dp;
}

void Chat::layOut(Sheet& sheet) {
  SimView& sim = view.sim;
  const std::string_view shown = sim.screens.covering().name();
  const bool alone = shown == "system" || shown == "map";
  if (!sim.session->live() || !alone) return;
  // Set before the panel check, since an open panel counts as in sight too.
  drawnAt = kx_time_uptime_ms();
  if (isOpen()) return;  // the panel draws all of it
  // Comes before the icon's own control is registered, which it would otherwise try to avoid.
  placeIcon();
  drawLatest(sheet);
  sim.btn(Cmd::CHAT, Kind::HIT_ONLY, Icon::NONE, {}, false, icon);
  if (sim.pressedId == Cmd::CHAT) wake();
  beginFade(sheet);
  drawIcon(sheet);
  sheet.restore();
}

void Chat::beginFade(Sheet& sheet) const {
  // Negative during the rest, which the clamp turns into 0. Then alpha sinks from 255 to 64 within
  // 700 ms; halfway, at 350 ms, it is 159.
  const float late = float(kx_time_uptime_ms() - wokenAt - REST_MS) / float(SINK_MS);
  const int alpha = int(std::lround(255 * (1 - 0.75f * std::clamp(late, 0.0f, 1.0f))));
  const RectF all(0, 0, float(view.sim.width), float(view.sim.height));
  sheet.art([=](Canvas& canvas) {
    // Both branches save once, so the caller's restore always has its match.
    if (alpha < 255)
      canvas.saveLayerAlpha(all, alpha);
    else
      canvas.save();
  });
}

void Chat::drawIcon(Sheet& sheet) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const bool open = isOpen();
  sim.fillPaint.color = open ? 0xEE1C2A52 : 0xCC0D1326;
  sheet.drawRoundRect(icon, 14 * dp, 14 * dp, sim.fillPaint);
  sim.outline(sheet, icon, open ? 0xFF9DB4FF : 0x66FFFFFF, 14 * dp, 1.2f * dp);

  const float x = icon.centerX(), y = icon.centerY() - 1.5f * dp;
  sim.fillPaint.color = 0xFFFFFFFF;
  sheet.drawRoundRect({x - 12 * dp, y - 9 * dp, x + 12 * dp, y + 7 * dp}, 5 * dp, 5 * dp, sim.fillPaint);
  Path tail;
  tail.moveTo(x - 7 * dp, y + 5 * dp);
  tail.lineTo(x - 9 * dp, y + 13 * dp);
  tail.lineTo(x - dp, y + 6 * dp);
  tail.close();
  sheet.drawPath(tail, sim.fillPaint);
  sim.fillPaint.color = 0xFF0D1326;
  for (const float dot : {-6.5f, 0.0f, 6.5f})
    sheet.drawCircle(x + dot * dp, y - dp, 1.8f * dp, sim.fillPaint);

  // The sum over all channels; the open panel shows the counts on its tabs instead.
  const int waiting = std::accumulate(unread.begin(), unread.end(), 0);
  if (open || waiting == 0) return;
  const float badge = icon.right - 6 * dp;
  sim.fillPaint.color = Tone::BAD;
  sheet.drawCircle(badge, icon.top + 6 * dp, 9 * dp, sim.fillPaint);
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, waiting > 9 ? "9+" : std::to_string(waiting), badge, icon.top + 9.5f * dp, 18 * dp,
            10 * dp, 0xFFFFFFFF, true);
}

void Chat::drawLatest(Sheet& sheet) {
  SimView& sim = view.sim;
  const float dp = sim.density, width = std::min(rightLimit() - icon.left, 360 * dp), inset = 8 * dp;
  const int64_t now = kx_time_uptime_ms();
  float bottom = icon.top - 8 * dp;
  for (size_t i = 0; i < std::min(log.size(), RISING); ++i) {
    Line& line = log[log.size() - 1 - i];
    const int64_t left = RISING_MS - (now - line.at);
    // The log is in order of time, so every line before this one has run out as well.
    if (left < 0) return;
    // Without a sheet drawLine only measures; the 6 dp are 3 above the text and 3 below.
    const float height = drawLine(nullptr, line, true, 0, 0, width - 2 * inset) + 6 * dp;
    const RectF bubble(icon.left, bottom - height, icon.left + width, bottom);
    if (bubble.top < sim.topBarH + 8 * dp) return;
    // Full until the last 1500 ms, then falling: with 750 ms left it is 128.
    const int alpha = int(std::lround(255 * std::min(float(left) / float(FADING_MS), 1.0f)));
    sheet.art([=](Canvas& canvas) { canvas.saveLayerAlpha(bubble, alpha); });
    sim.fillPaint.color = 0x99000000;
    sheet.drawRoundRect(bubble, 6 * dp, 6 * dp, sim.fillPaint);
    drawLine(&sheet, line, true, bubble.left + inset, bubble.top + 3 * dp, width - 2 * inset);
    sheet.restore();
    bottom = bubble.top - 3 * dp;
  }
}

// From the newest up. The list's scroll counts from its top, as everywhere.
bool Chat::drawChannel(Screen& on, int which) {
  const float dp = view.sim.density, gap = 3 * dp;
  const RectF& list = on.list;
  const float width = list.width() - 20 * dp;
  const auto here = [which](const Line& line) {
    return line.channel == which || line.channel == ChatChannels::NONE;
  };
  drawnAt = kx_time_uptime_ms();
  unread[size_t(which)] = 0;
  float total = 8 * dp;
  for (Line& line : log)
    if (here(line)) total += gap + drawLine(nullptr, line, false, 0, 0, width);
  // Taken before listMost changes, to keep the distance from the newest line. At the end, 100 of
  // 100 becomes 120 of 120 when 20 are added; a reader 40 above the end stays 40 above it.
  const float fromEnd = on.listMost - on.listScroll;
  on.listMost = std::max(0.0f, total - list.height());
  on.listScroll = std::max(0.0f, on.listMost - fromEnd);

  on.sheet.save();
  on.sheet.clipRect(list);
  // Starts below the list by as much as the reader has scrolled up. Lines still below the edge are
  // measured but not drawn, and the loop stops once it passes the top.
  float y = list.bottom - 4 * dp + on.listMost - on.listScroll;
  for (auto line = log.rbegin(); line != log.rend() && y > list.top; ++line) {
    if (!here(*line)) continue;
    y -= gap + drawLine(nullptr, *line, false, 0, 0, width);
    if (y <= list.bottom) drawLine(&on.sheet, *line, false, list.left + 10 * dp, y, width);
  }
  on.sheet.restore();
  drawScrollBar(view.sim, on.sheet, list, list.right + 2 * dp, on.listScroll, on.listMost);
  return std::ranges::any_of(log, here);
}

// Measuring and drawing must use the same tagged and width, or the text wraps differently and the
// height no longer fits. At density 2, three rows take 93 pixels.
float Chat::drawLine(Sheet* sheet, Line& line, bool tagged, float x, float y, float width) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  const bool spoken = line.channel != ChatChannels::NONE;
  std::string prefix;
  if (tagged && line.channel > ChatChannels::GLOBAL)
    prefix = "[" + std::string(ChatChannels::NAMES[size_t(line.channel)]) + "] ";
  if (spoken) prefix += (line.name.empty() ? view.hub->player(line.seat) : line.name) + ": ";
  const auto& lines = line.lines.lines(sim, prefix + line.text, width, 12 * dp);
  const float height = LINE * dp * float(lines.size());
  if (!sheet) return height;

  Paint& paint = sim.textPaint;
  paint.textAlign = Paint::LEFT;
  // The caller gives the top of the line, while drawText wants the baseline.
  y += (LINE - 4) * dp;
  for (const std::string& text : lines) {
    std::string_view rest = text;
    float at = x;
    // A prefix that was itself wrapped isn't found whole in the first row, and is then drawn like
    // the rest.
    if (&text == &lines.front() && !prefix.empty() && rest.starts_with(prefix)) {
      paint.fakeBold = true;
      paint.color = line.name.empty() ? playerColor(line.seat) : 0xFFD7C2FF;
      sheet->drawText(prefix, x, y, paint);
      at += paint.measureText(prefix);
      paint.fakeBold = false;
      rest.remove_prefix(prefix.size());
    }
    paint.color = spoken ? 0xFFFFFFFF : 0xFFFFE6B0;
    sheet->drawText(rest, at, y, paint);
    y += LINE * dp;
  }
  return height;
}
