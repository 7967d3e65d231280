#include "net/screens/account/messages_panel.h"

#include <algorithm>

#include "civ/view/commands.h"
#include "civ/view/hub/chat_channels.h"
#include "net/screens/account/commands.h"
#include "net/screens/account/person_row.h"
#include "store/text.h"
#include "ui/scroll_bar.h"
#include "ui/theme.h"

namespace {

constexpr float HEAD = 60, FOOT_LINE = 42, GAP = 6, TEXT_SIZE = 12.5f, TEXT_LINE = 17;  // interface units

}  // namespace

MessagesPanel::MessagesPanel(SimView& sim, ZebController& account) : Screen(sim), sim(sim), account(account) {
  account.messages().open();
}

void MessagesPanel::close() {
  account.messages().close();
  Screen::close();
}

// A pad's focus begins anew once the list is there.
std::string_view MessagesPanel::name() const {
  const auto snapshot = account.snapshot();
  if (snapshot->messages.thread) return "conversation";
  return snapshot->messages.conversations ? "messages" : "loading messages";
}

bool MessagesPanel::leads(int id) const { return id == Cmd::MESSAGES_CLOSE; }

// ---- how it looks

void MessagesPanel::layOut() {
  now = account.snapshot();
  previousPage = nextPage = 0;
  listMost = 0;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const float width = std::min(w - 28 * dp, 530 * dp), height = std::min(h - 18 * dp, 620 * dp);
  panel = {(w - width) / 2, (h - height) / 2, (w + width) / 2, (h + height) / 2};
  sim.fillPaint.color = 0xDB080C19;
  sheet.drawRect(0, 0, w, h, sim.fillPaint);
  sim.panel(sheet, panel, 0xFF0D1033, 14 * dp);

  const auto& thread = now->messages.thread;
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, thread ? std::string_view(thread->title) : "MESSAGES", panel.left + 16 * dp,
            panel.top + 35 * dp, width - 130 * dp, 18 * dp, 0xFFFFFFFF, true);
  Btn& closing = sim.btn(Cmd::MESSAGES_CLOSE, Kind::POPOVER, 0, "Close", false, panel.right - 98 * dp,
                         panel.top + 10 * dp, panel.right - 12 * dp, panel.top + 45 * dp);
  sim.drawBtn(sheet, closing);
  if (thread)
    layOutThread(*thread);
  else
    layOutList();
}

RectF MessagesPanel::foot(int line, int index, int of) const {
  const float dp = sim.density, left = panel.left + 12 * dp, gap = GAP * dp;
  const float width = (panel.width() - 24 * dp - float(of - 1) * gap) / float(of);
  const float x = left + float(index) * (width + gap);
  const float bottom = panel.bottom - 12 * dp - float(line) * (FOOT_LINE + GAP) * dp;
  return {x, bottom - FOOT_LINE * dp, x + width, bottom};
}

void MessagesPanel::button(int id, int icon, std::string_view label, const RectF& place, bool lit,
                           bool idle) {
  Btn& control = sim.btn(id, Kind::ACTION, icon, label, lit, place);
  control.disabled = idle;
  sim.drawBtn(sheet, control);
}

void MessagesPanel::note(std::string_view text, float y) {
  const float dp = sim.density;
  sim.label(sheet, text, panel.left + 16 * dp, y, panel.width() - 32 * dp, 12 * dp, VantrelTheme::PALE_TEXT);
}

size_t MessagesPanel::perPage() const {
  constexpr float MOST = Cmd::MESSAGE_GROUP - Cmd::CONVERSATION;
  const float step = (FOOT_LINE + GAP) * sim.density;
  const float room = foot(1, 0, 1).top - panel.top - HEAD * sim.density - step;
  return size_t(std::clamp(room / step, 1.0f, MOST));
}

bool MessagesPanel::inGame() const { return sim.session->live() && !sim.session->ownsGalaxy(); }

void MessagesPanel::layOutChannels(const RectF& row) {
  const float gap = GAP * sim.density, width = (row.width() - 2 * gap) / float(ChatChannels::COUNT);
  for (int i = 0; i < ChatChannels::COUNT; ++i) {
    const float left = row.left + float(i) * (width + gap);
    Btn& control = sim.btn(Cmd::SERVER_CHANNEL + i, Kind::POPOVER, 0, ChatChannels::NAMES[size_t(i)], false,
                           left, row.top, left + width, row.bottom);
    control.disabled = !inGame();
    sim.drawBtn(sheet, control);
  }
}

void MessagesPanel::layOutList() {
  const auto& conversations = now->messages.conversations;
  const size_t count = conversations ? conversations->size() : 0, most = perPage();
  const size_t last = count == 0 ? 0 : (count - 1) / most;
  page = std::min(page, last);
  RectF row(panel.left + 12 * sim.density, panel.top + HEAD * sim.density, panel.right - 12 * sim.density, 0);
  row.bottom = row.top + FOOT_LINE * sim.density;
  layOutChannels(row);
  row.top = row.bottom + GAP * sim.density;
  for (size_t i = page * most; i < std::min(count, (page + 1) * most); ++i) {
    const ZebSocial::Conversation& conversation = (*conversations)[i];
    const int id = Cmd::CONVERSATION + int(i - page * most);
    row.bottom = row.top + FOOT_LINE * sim.density;
    sim.btn(id, Kind::HIT_ONLY, 0, conversation.title, false, row);
    const PersonRow person{.name = conversation.title,
                           .note = conversation.type,
                           .before = conversation.pending ? "Request: " : "",
                           .pressed = sim.pressedId == id};
    person.draw(sim, sheet, row);
    row.top = row.bottom + GAP * sim.density;
  }
  const std::string& status = now->messages.status;
  if (count == 0)
    note(conversations     ? "No Direct or Group conversations yet"
         : !status.empty() ? std::string_view(status)
                           : "Loading your conversations...",
         row.top + 18 * sim.density);

  previousPage = Cmd::MESSAGES_PREV;
  nextPage = Cmd::MESSAGES_NEXT;
  button(Cmd::MESSAGES_PREV, 23, "Previous", foot(1, 0, 3), false, page == 0);
  button(Cmd::MESSAGES_NEXT, 24, "Next", foot(1, 1, 3), false, page == last);
  button(Cmd::MESSAGES_REFRESH, 15, "Refresh", foot(1, 2, 3));
  button(Cmd::MESSAGE_PLAYER, 45, "New direct message", foot(0, 0, 2));
  button(Cmd::MESSAGE_GROUP, 45, "New group", foot(0, 1, 2));
}

void MessagesPanel::layOutThread(const Thread& thread) {
  if (thread.pending) {
    note("Accept this invitation to view messages", panel.top + 81 * sim.density);
    button(Cmd::CONVERSATION_ACCEPT, 21, "Accept", foot(1, 0, 2), true);
    button(Cmd::CONVERSATION_DECLINE, 25, "Decline", foot(1, 1, 2));
  } else {
    layOutMessages(thread);
    button(Cmd::MESSAGE_SEND, 11, "Send message", foot(1, 0, 2), true);
    button(Cmd::CONVERSATION_INVITE, 45, "Invite player", foot(1, 1, 2), false,
           thread.type != "group" || !thread.canManage);
  }
  button(Cmd::MESSAGES_LIST, 23, "All messages", foot(0, 0, 2));
  button(Cmd::CONVERSATION_LEAVE, 48,
         leaving.armed(thread.id)  ? "Tap again to confirm"
         : thread.type == "direct" ? "Hide chat"
                                   : "Leave group",
         foot(0, 1, 2));
}

// The newest stay in sight, unless the player has scrolled up to older ones.
void MessagesPanel::layOutMessages(const Thread& thread) {
  const float dp = sim.density, step = TEXT_LINE * dp;
  list = {panel.left + 16 * dp, panel.top + 56 * dp, panel.right - 24 * dp, foot(1, 0, 1).top - 8 * dp};
  const float most = std::max(0.0f, float(lines.size()) * step - list.height());
  const bool newest = thread.id != wrappedThread || listScroll >= most - 1;
  wrapMessages(thread, list.width());
  listMost = std::max(0.0f, float(lines.size()) * step - list.height());
  listScroll = newest ? listMost : std::min(listScroll, listMost);
  if (lines.empty()) return note(now->messages.status, panel.top + 81 * dp);

  sheet.save();
  sheet.clipRect(list);
  float y = list.top + 13 * dp - listScroll;
  for (const Line& line : lines) {
    if (y > list.top - step && y < list.bottom + step) {
      if (!line.name.empty()) {
        sim.label(sheet, line.name, list.left, y, list.width(), TEXT_SIZE * dp, 0xFF8FD0FF, true);
      }
      sim.textPaint.textSize = TEXT_SIZE * dp;
      sim.textPaint.color = 0xFFFFFFFF;
      sheet.drawText(line.text, list.left, y, sim.textPaint);
    }
    y += step;
  }
  sheet.restore();
  drawScrollBar(sim, sheet, list, panel.right - 8 * dp, listScroll, listMost);
}

void MessagesPanel::wrapMessages(const Thread& thread, float width) {
  if (now == wrapped && width == wrappedWidth) return;
  wrapped = now;
  wrappedWidth = width;
  wrappedThread = thread.id;
  lines.clear();
  for (const ZebSocial::Message& message : thread.messages) {
    if (!lines.empty()) lines.emplace_back();
    lines.push_back({message.name, {}});
    std::string text = message.text;
    std::replace_if(
        text.begin(), text.end(), [](char c) { return uint8_t(c) < ' '; }, ' ');
    sim.textPaint.textSize = TEXT_SIZE * sim.density;
    for (std::string& line : sim.wrap(text, width)) lines.push_back({{}, std::move(line)});
  }
}

// ---- what the player does

bool MessagesPanel::command(int id) {
  now = account.snapshot();
  AccountMessages& messages = account.messages();
  const std::string conversation = now->messages.thread ? now->messages.thread->id : std::string();
  if (id >= Cmd::CONVERSATION && id < Cmd::MESSAGE_GROUP) {
    openRow(page * perPage() + size_t(id - Cmd::CONVERSATION));
    return true;
  }
  if (id >= Cmd::SERVER_CHANNEL && id < Cmd::SERVER_CHANNEL + ChatChannels::COUNT) {
    openChannel(id - Cmd::SERVER_CHANNEL);
    return true;
  }
  switch (id) {
    case Cmd::MESSAGES_CLOSE: close(); return true;
    case Cmd::MESSAGES_LIST: messages.showList(); return true;
    case Cmd::MESSAGES_PREV: page -= page > 0; return true;
    case Cmd::MESSAGES_NEXT: ++page; return true;
    case Cmd::MESSAGES_REFRESH: messages.refresh(); return true;
    case Cmd::MESSAGE_PLAYER: askPlayers(false); return true;
    case Cmd::MESSAGE_GROUP: askPlayers(true); return true;
    case Cmd::MESSAGE_SEND: askMessage(conversation); return true;
    case Cmd::CONVERSATION_ACCEPT: messages.accept(conversation); return true;
    case Cmd::CONVERSATION_DECLINE: messages.decline(conversation); return true;
    case Cmd::CONVERSATION_LEAVE: leave(conversation); return true;
    case Cmd::CONVERSATION_INVITE:
      sim.host->editText("Invite account by username", {}, [this](const std::string& name) {
        if (!name.empty()) account.messages().findPlayers(name, false);
      });
      return true;
    default: return false;
  }
}

// The game's own chat shows it.
void MessagesPanel::openChannel(int channel) {
  if (!inGame()) return sim.toast("Join a galaxy to use that channel");
  sim.screens.closeAll();
  sim.civView->onUi(Cmd::CHAT_CHANNEL + channel);
}

void MessagesPanel::openRow(size_t index) {
  const auto& conversations = now->messages.conversations;
  if (!conversations || index >= conversations->size()) return;
  account.messages().show((*conversations)[index].id);
}

// It goes to the conversation that was on show when the player began to write.
void MessagesPanel::askMessage(const std::string& conversation) {
  const auto& drafts = now->messages.drafts;
  const auto found = drafts.find(conversation);
  const std::string draft = found == drafts.end() ? std::string() : found->second;
  sim.host->editText("Message", draft, [this, conversation, draft](const std::string& text) {
    account.messages().send(conversation, text, draft);
  });
}

void MessagesPanel::askPlayers(bool group) {
  sim.host->editText(group ? "Group member usernames (comma separated)" : "Player username", {},
                     [this, group](const std::string& names) {
                       if (!trimmed(names).empty()) account.messages().findPlayers(names, group);
                     });
}

void MessagesPanel::leave(const std::string& conversation) {
  if (leaving.confirmed(conversation)) account.messages().leave(conversation);
}
