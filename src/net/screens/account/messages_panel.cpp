/*
 * Draws one panel with three faces, a server channel, an open conversation or the paged list of
 * conversations, and turns its buttons into calls on the account's messages. Each layout takes one
 * snapshot of the account into now and picks the face from it: a chosen channel comes first, then
 * an open thread, then the list. A command takes a newer snapshot before it acts and draws nothing
 * itself; what it changed shows at the next layout. The answers to text prompts come later, so
 * they hold what they need instead of the panel.
 */
#include "net/screens/account/messages_panel.h"

#include <algorithm>

#include "civ/view/civ_view.h"
#include "civ/view/hub/hub.h"
#include "net/screens/account/avatar.h"
#include "net/screens/account/commands.h"
#include "store/text.h"
#include "ui/scroll_bar.h"
#include "ui/theme.h"

namespace {

// All are multiplied by the density where they are used. FOOT_LINE and GAP measure both the
// buttons at the foot and the rows of the list, so a change moves both.
constexpr float HEAD = 60, FOOT_LINE = 42, GAP = 6, TEXT_SIZE = 12.5f, TEXT_LINE = 17;  // interface units

}  // namespace

MessagesPanel::MessagesPanel(CivView& view, ZebController& account)
    : Screen(view.sim), sim(view.sim), chat(view.hub->chat), account(account) {
  // over() ends the panel when a snapshot says that the messages aren't open, so opening them
  // belongs to creating it and close() is the counterpart.
  account.messages().open();
}

void MessagesPanel::close() {
  account.messages().close();
  Screen::close();
}

// A pad's focus begins anew once the list is there.
std::string_view MessagesPanel::name() const {
  // Asked in the same order as in layOut, so that the name fits the face that is drawn.
  if (channel != ChatChannels::NONE) return "server channel";
  const auto snapshot = account.snapshot();
  if (snapshot->messages.thread) return "conversation";
  return snapshot->messages.conversations ? "messages" : "loading messages";
}

bool MessagesPanel::leads(int id) const { return id == Cmd::MESSAGES_CLOSE; }

// ---- how it looks

void MessagesPanel::layOut() {
  // The one snapshot serves the whole layout, so the title, the rows and the status can't come
  // from different states of the account.
  now = account.snapshot();
  // Only the list has pages, and layOutList sets these again; in a channel or a conversation they
  // stay 0.
  previousPage = nextPage = 0;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  // At least 14 units stay free at each side and 9 above and below. With density 2 and a screen
  // 1000 wide, the width is min(944, 1060) = 944.
  const float width = std::min(w - 28 * dp, 530 * dp), height = std::min(h - 18 * dp, 620 * dp);
  panel = {(w - width) / 2, (h - height) / 2, (w + width) / 2, (h + height) / 2};
  sim.fillPaint.color = 0xDB080C19;
  sheet.drawRect(0, 0, w, h, sim.fillPaint);
  sim.panel(sheet, panel, 0xFF0D1033, 14 * dp);

  const auto& thread = now->messages.thread;
  const bool onServer = channel != ChatChannels::NONE;
  const std::string title = onServer ? std::string(ChatChannels::NAMES[size_t(channel)]) + " - Galaxy"
                            : thread ? thread->title
                                     : "MESSAGES";
  sim.textPaint.textAlign = Paint::LEFT;
  // The title may end 114 units from the panel's right edge, which leaves 16 before the Close
  // button that begins at 98.
  sim.label(sheet, title, panel.left + 16 * dp, panel.top + 35 * dp, width - 130 * dp, 18 * dp, 0xFFFFFFFF,
            true);
  Btn& closing =
      sim.btn(Cmd::MESSAGES_CLOSE, Kind::POPOVER, Icon::NONE, "Close", false, panel.right - 98 * dp,
              panel.top + 10 * dp, panel.right - 12 * dp, panel.top + 45 * dp);
  sim.drawBtn(sheet, closing);
  if (onServer)
    layOutChannel();
  else if (thread)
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

void MessagesPanel::button(int id, Icon::Id icon, std::string_view label, const RectF& place, bool lit,
                           bool idle) {
  Btn& control = sim.btn(id, Kind::ACTION, icon, label, lit, place);
  // Set before the control is drawn, so that an idle button keeps its place but is drawn as
  // disabled.
  control.disabled = idle;
  sim.drawBtn(sheet, control);
}

void MessagesPanel::note(std::string_view text, float y) {
  const float dp = sim.density;
  sim.label(sheet, text, panel.left + 16 * dp, y, panel.width() - 32 * dp, 12 * dp, VantrelTheme::PALE_TEXT);
}

// Counts the rows that fit between the line of channels and the second line of buttons from the
// foot. With density 1 and a panel 620 high, foot(1, 0, 1) begins at 518, so the room is 518 - 60
// - 48 = 410, and 410 / 48 gives 8 whole rows.
size_t MessagesPanel::perPage() const {
  // Rows take the ids from CONVERSATION to just below MESSAGE_GROUP; one row more would press
  // another command.
  constexpr float MOST = Cmd::MESSAGE_GROUP - Cmd::CONVERSATION;
  const float step = (FOOT_LINE + GAP) * sim.density;
  const float room = foot(1, 0, 1).top - panel.top - HEAD * sim.density - step;
  // At least one, even in a tiny panel, as layOutList divides by it.
  return size_t(std::clamp(room / step, 1.0f, MOST));
}

bool MessagesPanel::inGame() const { return sim.session->live() && !sim.session->ownsGalaxy(); }

void MessagesPanel::layOutChannel() {
  const float dp = sim.density;
  note("Server-only channel • ZEB-wide DMs stay separate", panel.top + 58 * dp);
  list = {panel.left + 6 * dp, panel.top + 66 * dp, panel.right - 10 * dp, foot(1, 0, 1).top - 8 * dp};
  if (!chat.drawChannel(*this, channel)) note("No recent messages on this server", panel.top + 96 * dp);
  // The channel stays on show when the game ends, so the button is still laid out then, but
  // disabled.
  button(Cmd::MESSAGE_SEND, Icon::PLAY, "Message " + std::string(ChatChannels::NAMES[size_t(channel)]),
         foot(1, 0, 1), true, !inGame());
  button(Cmd::MESSAGES_LIST, Icon::LEFT, "All messages", foot(0, 0, 1));
}

void MessagesPanel::layOutChannels(const RectF& row) {
  // Two gaps are what three buttons have between them; with another COUNT this number has to
  // change too.
  const float gap = GAP * sim.density, width = (row.width() - 2 * gap) / float(ChatChannels::COUNT);
  for (int i = 0; i < ChatChannels::COUNT; ++i) {
    const float left = row.left + float(i) * (width + gap);
    // command() gets the channel back by subtracting SERVER_CHANNEL, so the ids must follow the
    // channels' order without holes.
    Btn& control = sim.btn(Cmd::SERVER_CHANNEL + i, Kind::POPOVER, Icon::NONE, ChatChannels::NAMES[size_t(i)],
                           false, left, row.top, left + width, row.bottom);
    control.disabled = !inGame();
    sim.drawBtn(sheet, control);
  }
}

void MessagesPanel::layOutList() {
  const auto& conversations = now->messages.conversations;
  const size_t count = conversations ? conversations->size() : 0, most = perPage();
  // The index of the last page: with 8 rows a page, 16 conversations give 15 / 8 = 1 and 17 give
  // 16 / 8 = 2. An empty list is handled apart because count - 1 would wrap around.
  const size_t last = count == 0 ? 0 : (count - 1) / most;
  // MESSAGES_NEXT raises the page without a check and the list may have become shorter, so the
  // page is brought back into range here.
  page = std::min(page, last);
  // The list turns pages instead of scrolling. The zeros also make a conversation that is opened
  // again start at its newest message.
  listScroll = listMost = 0;
  RectF row(panel.left + 12 * sim.density, panel.top + HEAD * sim.density, panel.right - 12 * sim.density, 0);
  row.bottom = row.top + FOOT_LINE * sim.density;
  layOutChannels(row);
  row.top = row.bottom + GAP * sim.density;
  for (size_t i = page * most; i < std::min(count, (page + 1) * most); ++i) {
    const ZebSocial::Conversation& conversation = (*conversations)[i];
    // The id tells only the place on this page; command() adds the rows of the pages before it.
    const int id = Cmd::CONVERSATION + int(i - page * most);
    row.bottom = row.top + FOOT_LINE * sim.density;
    // ellipsize gets no text size and goes by textPaint, so the size has to be set first.
    sim.textPaint.textSize = 13 * sim.density;
    const std::string title = sim.ellipsize((conversation.pending ? "Request: " : "") + conversation.title,
                                            row.width() - 60 * sim.density);
    Btn& control = sim.btn(id, Kind::POPOVER_ROW, Icon::NONE, title, false, row);
    control.sub = conversation.type;
    sim.drawBtn(sheet, control);
    drawAvatar(sim, sheet, row, conversation.title);
    row.top = row.bottom + GAP * sim.density;
  }
  const std::string& status = now->messages.status;
  // No list at all means that it hasn't come yet, which is told apart from a list that came empty;
  // until then the account's status is shown if it has one.
  if (count == 0)
    note(conversations     ? "No Direct or Group conversations yet"
         : !status.empty() ? std::string_view(status)
                           : "Loading your conversations...",
         row.top + 18 * sim.density);

  previousPage = Cmd::MESSAGES_PREV;
  nextPage = Cmd::MESSAGES_NEXT;
  button(Cmd::MESSAGES_PREV, Icon::LEFT, "Previous", foot(1, 0, 3), false, page == 0);
  // With no conversations both page and last are 0, so Previous and Next are both idle.
  button(Cmd::MESSAGES_NEXT, Icon::RIGHT, "Next", foot(1, 1, 3), false, page == last);
  button(Cmd::MESSAGES_REFRESH, Icon::RESTART, "Refresh", foot(1, 2, 3));
  button(Cmd::MESSAGE_PLAYER, Icon::BOXED_PLUS, "New direct message", foot(0, 0, 2));
  button(Cmd::MESSAGE_GROUP, Icon::BOXED_PLUS, "New group", foot(0, 1, 2));
}

void MessagesPanel::layOutThread(const Thread& thread) {
  // An invitation has to be accepted before messages are shown, so there is nothing to scroll, and
  // the upper line offers the two answers instead of sending and inviting.
  if (thread.pending) {
    listScroll = listMost = 0;
    note("Accept this invitation to view messages", panel.top + 81 * sim.density);
    button(Cmd::CONVERSATION_ACCEPT, Icon::PLUS, "Accept", foot(1, 0, 2), true);
    button(Cmd::CONVERSATION_DECLINE, Icon::CROSS, "Decline", foot(1, 1, 2));
  } else {
    layOutMessages(thread);
    button(Cmd::MESSAGE_SEND, Icon::PLAY, "Send message", foot(1, 0, 2), true);
    // Idle unless the conversation is a group and this player can manage it.
    button(Cmd::CONVERSATION_INVITE, Icon::BOXED_PLUS, "Invite player", foot(1, 1, 2), false,
           thread.type != "group" || !thread.canManage);
  }
  button(Cmd::MESSAGES_LIST, Icon::LEFT, "All messages", foot(0, 0, 2));
  button(Cmd::CONVERSATION_LEAVE, Icon::BRAKE,
         leaving.armed(thread.id)  ? "Tap again to confirm"
         : thread.type == "direct" ? "Hide chat"
                                   : "Leave group",
         foot(0, 1, 2));
}

// The newest stay in sight, unless the player has scrolled up to older ones.
void MessagesPanel::layOutMessages(const Thread& thread) {
  const float dp = sim.density, step = TEXT_LINE * dp;
  list = {panel.left + 16 * dp, panel.top + 56 * dp, panel.right - 24 * dp, foot(1, 0, 1).top - 8 * dp};
  // Decided before wrapMessages, which overwrites wrappedThread, and before listMost gets its new
  // value. With listMost at 300, a scroll of 299.5 counts as the end and follows new lines, while
  // a scroll of 120 stays at 120.
  const bool newest = thread.id != wrappedThread || listScroll >= listMost - 1;
  wrapMessages(thread, list.width());
  listMost = std::max(0.0f, float(lines.size()) * step - list.height());
  listScroll = newest ? listMost : std::min(listScroll, listMost);
  if (lines.empty()) return note(now->messages.status, panel.top + 81 * dp);

  sheet.save();
  sheet.clipRect(list);
  float y = list.top + 13 * dp - listScroll;
  for (const Line& line : lines) {
    // Lines more than one step outside the list are skipped, but y moves on for them too, so the
    // rest keep their places.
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
  // Compares the snapshots by address. That works because wrapped keeps the old one alive, so a
  // new snapshot can't get the same address. The thread needs no test of its own, as it belongs to
  // the snapshot.
  if (now == wrapped && width == wrappedWidth) return;
  wrapped = now;
  wrappedWidth = width;
  wrappedThread = thread.id;
  lines.clear();
  for (const ZebSocial::Message& message : thread.messages) {
    // An empty line parts each message from the one before.
    if (!lines.empty()) lines.emplace_back();
    lines.push_back({message.name, {}});
    std::string text = message.text;
    // Line breaks, tabs and other control characters become spaces. The cast matters where char is
    // signed: the bytes of a letter beyond ASCII would be negative and be replaced as well.
    std::replace_if(
        text.begin(), text.end(), [](char c) { return uint8_t(c) < ' '; }, ' ');
    sim.textPaint.textSize = TEXT_SIZE * sim.density;
    for (std::string& line : sim.wrap(text, width)) lines.push_back({{}, std::move(line)});
  }
}

// ---- what the player does

bool MessagesPanel::command(int id) {
  // A dimmed button counts as handled, so nothing further is done with the tap.
  if (dimmed(id)) return true;
  now = account.snapshot();
  AccountMessages& messages = account.messages();
  const std::string conversation = now->messages.thread ? now->messages.thread->id : std::string();
  if (id >= Cmd::CONVERSATION && id < Cmd::MESSAGE_GROUP) {
    // On page 2 with 8 rows a page, the third row stands for conversation 2 * 8 + 2 = 18, counted
    // from 0.
    openRow(page * perPage() + size_t(id - Cmd::CONVERSATION));
    return true;
  }
  if (id >= Cmd::SERVER_CHANNEL && id < Cmd::SERVER_CHANNEL + ChatChannels::COUNT) {
    channel = id - Cmd::SERVER_CHANNEL;
    return true;
  }
  switch (id) {
    case Cmd::MESSAGES_CLOSE: close(); return true;
    case Cmd::MESSAGES_LIST:
      // Both are left at once; a channel that stayed chosen would hide the list.
      channel = ChatChannels::NONE;
      messages.showList();
      return true;
    // Subtracts 1 or 0, since an unsigned page below 0 would become huge.
    case Cmd::MESSAGES_PREV: page -= page > 0; return true;
    case Cmd::MESSAGES_NEXT: ++page; return true;
    case Cmd::MESSAGES_REFRESH: messages.refresh(); return true;
    case Cmd::MESSAGE_PLAYER: askPlayers(false); return true;
    case Cmd::MESSAGE_GROUP: askPlayers(true); return true;
    case Cmd::MESSAGE_SEND:
      channel == ChatChannels::NONE ? askMessage(conversation) : askChannelMessage();
      return true;
    case Cmd::CONVERSATION_ACCEPT: messages.accept(conversation); return true;
    case Cmd::CONVERSATION_DECLINE: messages.decline(conversation); return true;
    case Cmd::CONVERSATION_LEAVE: leave(conversation); return true;
    case Cmd::CONVERSATION_INVITE:
      // Holds the account and not the panel, which may be closed before the player has finished
      // typing.
      sim.host->editText("Invite account by username", {}, [&account = account](const std::string& name) {
        if (!name.empty()) account.messages().findPlayers(name, false);
      });
      return true;
    default: return false;
  }
}

void MessagesPanel::openRow(size_t index) {
  const auto& conversations = now->messages.conversations;
  // The snapshot is newer than the rows on screen, so the index may lie past its end; then nothing
  // opens.
  if (!conversations || index >= conversations->size()) return;
  account.messages().show((*conversations)[index].id);
}

// It goes to the conversation that was on show when the player began to write.
void MessagesPanel::askMessage(const std::string& conversation) {
  const auto& drafts = now->messages.drafts;
  const auto found = drafts.find(conversation);
  const std::string draft = found == drafts.end() ? std::string() : found->second;
  // Both closures copy the conversation's id and the draft as it stood when the prompt opened, so
  // neither depends on a later snapshot.
  const auto send = [&account = account, conversation, draft](const std::string& text) {
    account.messages().send(conversation, text, draft);
  };
  const auto keep = [&account = account, conversation, draft](const std::string& text) {
    account.messages().keep(conversation, text, draft);
  };
  sim.host->openPrompt({"Message", draft, PromptRequest::TEXT, send, {}, keep});
}

// By then the game may be over.
void MessagesPanel::askChannelMessage() {
  sim.host->editText("Message to " + std::string(ChatChannels::NAMES[size_t(channel)]), {},
                     [&sim = sim, on = ChatChannels::KEYS[size_t(channel)]](const std::string& text) {
                       constexpr size_t LONGEST = 512;
                       // The length counts UTF-16 units and not bytes: 512 letters é pass although
                       // they take 1024 bytes in UTF-8. Text of blanks alone is refused, but
                       // otherwise it is sent untrimmed.
                       if (trimmed(text).empty() || utf16Length(text) > LONGEST)
                         return sim.toast("Message must be 1-512 characters");
                       if (!sim.session->live()) return sim.toast("Join a galaxy to use public chat");
                       sim.session->say(on, text);
                     });
}

void MessagesPanel::askPlayers(bool group) {
  sim.host->editText(group ? "Group member usernames (comma separated)" : "Player username", {},
                     [&account = account, group](const std::string& names) {
                       if (!trimmed(names).empty()) account.messages().findPlayers(names, group);
                     });
}

void MessagesPanel::leave(const std::string& conversation) {
  // Until the tap is confirmed for this same id, nothing is left and only the button's label
  // changes.
  if (leaving.confirmed(conversation)) account.messages().leave(conversation);
}
