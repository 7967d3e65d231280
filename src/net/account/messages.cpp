/*
 * Shows the list of conversations or one thread, and sends the player's actions one at a time.
 * Calls from the screen edit the display's messages or queue an action with act(); poll() hands
 * out answers, sends the front of the queue and refreshes an open screen when it is time. An
 * answer of 401 sets a flag that makes poll() return false, while the queue stays for the next
 * token. Text that can't be sent ends up in the drafts.
 */
#include "net/account/messages.h"

#include <algorithm>
#include <utility>

#include "store/text.h"

using ZebApi::Kind;

namespace {

constexpr int64_t POLL_EVERY = 4'500;
constexpr size_t LONGEST_MESSAGE = 512, MOST_PLAYERS = 7;
constexpr const char* CONNECTING = "Connecting to your account...";
constexpr const char* TROUBLE = "Could not load your messages. They are safe; trying again...";

std::string whyNot(const AccountReply& reply) {
  if (reply.status < 0) return "Account messages unavailable: no answer";
  if (!reply.json) return "Invalid account messaging response";
  const std::string error = reply.error();
  return error.empty() ? "Messages unavailable" : error;
}

}  // namespace

void AccountMessages::open() {
  if (!signedIn()) return display.tell("Sign in with Zembrel to view Messages");
  auto& messages = display.edit().messages;
  messages.open = true;
  messages.status.clear();
  showList();
}

void AccountMessages::close() {
  auto& messages = display.edit().messages;
  messages.open = false;
  messages.thread.reset();
}

void AccountMessages::show(const std::string& conversation) {
  auto& messages = display.edit().messages;
  // A conversation can be shown only from a loaded list. That also means that self is known before
  // a thread is parsed, since askList() sets both.
  if (!messages.conversations) return;
  const auto& rows = *messages.conversations;
  const auto row =
      std::find_if(rows.begin(), rows.end(), [&](const auto& c) { return c.id == conversation; });
  if (row == rows.end()) return;
  messages.thread = {*row, false, {}};  // the title is right from the start
  refresh();
}

void AccountMessages::showList() {
  display.edit().messages.thread.reset();
  refresh();
}

// Asks without regard to patience, which poll() checks before it calls this; a player who opens or
// changes a view needn't wait out a failure.
void AccountMessages::refresh() {
  nextPoll = now + POLL_EVERY;
  if (token.empty()) {
    // Due again at once, so the first poll with a token loads the view instead of waiting 4.5 s.
    nextPoll = now;
    if (!signedIn()) return saySignedOut();
    display.edit().messages.status = CONNECTING;
  } else if (display.shown().messages.thread) {
    askThread();
  } else {
    askList();
  }
}

void AccountMessages::send(const std::string& conversation, std::string text, std::string_view draft) {
  // The text replaces the draft it began as, so that draft goes first. Otherwise a rejected text
  // would be appended to its own beginning.
  dropDraft(conversation, draft);
  const bool blank = text.find_first_not_of(" \t\r\n") == text.npos;
  if (blank || utf16Length(text) > LONGEST_MESSAGE) {
    keepDraft(conversation, text);
    return display.tell("Message must be 1-512 characters");
  }
  act({"send", conversation, std::move(text)});
}

void AccountMessages::keep(const std::string& conversation, const std::string& text, std::string_view draft) {
  dropDraft(conversation, draft);
  if (!text.empty()) keepDraft(conversation, text);
}

void AccountMessages::dropDraft(const std::string& conversation, std::string_view draft) {
  auto& drafts = display.edit().messages.drafts;
  std::string& kept = drafts[conversation];
  // Cuts by length, with one more for the space that keepDraft() puts between texts. If "hello"
  // was taken up and "hello there" is kept by now, six characters go and "there" stays. If only
  // "hello" is kept, erase() stops at its end and the empty entry is removed below.
  kept.erase(0, draft.empty() ? 0 : draft.size() + 1);
  if (kept.empty()) drafts.erase(conversation);
}

void AccountMessages::keepDraft(const std::string& conversation, const std::string& text) {
  std::string& draft = display.edit().messages.drafts[conversation];
  draft += (draft.empty() ? "" : " ") + text;
}

void AccountMessages::findPlayers(std::string_view usernames, bool group) {
  auto names = splitText(usernames, ",");
  while (!names.empty() && names.back().empty()) names.pop_back();
  // Empty names at the end are gone by now: "ann,bob," counts as two players, too many without a
  // group.
  if (!group && names.size() != 1) return display.tell("Choose one player");
  if (names.empty() || names.size() > MOST_PLAYERS) return display.tell("Choose 1 to 7 players");
  display.tell("Unable to resolve account usernames");
}

bool AccountMessages::poll(const std::string& accessToken, int64_t time) {
  const std::string player = display.shown().account.profile.id;
  // An empty id changes nothing, so drafts outlast the end of a session and are there when the
  // same player returns. Another id clears everything before its first request.
  if (!player.empty() && player != account) {
    if (!account.empty()) forget();
    account = player;
  }
  now = time;
  // The token has to be set before answers are handed out, because actionDone() starts new
  // requests with it.
  token = accessToken;
  refused = false;
  requests.poll();
  // A token refused in this round must not be used for anything further.
  if (token.empty() || refused) return !refused;

  // The front stays in the queue until its answer is there, which keeps the actions in order. If
  // the request can't be started, the next poll tries again.
  if (!actions.empty() && !requests.underWay(Kind::MESSAGE_ACTION)) {
    const Action& next = actions.front();
    requests.start(ZebApi::messageAction(next.name, next.conversation, next.text), token,
                   [this](const AccountReply& reply) { actionDone(reply); });
  }
  const auto& messages = display.shown().messages;
  const Kind shown = messages.thread ? Kind::CONVERSATION : Kind::CONVERSATIONS;
  if (messages.open && now >= nextPoll && patience.over(now) && !requests.underWay(shown)) refresh();
  return true;
}

void AccountMessages::sessionEnded() {
  if (display.shown().messages.open || !actions.empty()) saySignedOut();
  // Must go along with emptying the queue: actionDone() takes the front without checking, so a
  // late answer must not reach it. The action under way becomes a draft like the rest.
  requests.forget();
  for (const Action& action : std::exchange(actions, {}))
    if (!action.text.empty()) keepDraft(action.conversation, action.text);
}

void AccountMessages::saySignedOut() {
  const std::string why = display.shown().account.status;
  display.edit().messages.status = why;
  display.tell(why);
}

void AccountMessages::forget() {
  requests.forget();
  actions.clear();
  account.clear();
  token.clear();
  // Failures met by one account shouldn't delay the next.
  patience.worked();
  display.edit().messages = {};
}

void AccountMessages::act(Action action) {
  if (!signedIn()) {
    saySignedOut();
    if (!action.text.empty()) keepDraft(action.conversation, action.text);
    return;
  }
  if (token.empty()) display.tell(CONNECTING);
  actions.push_back(std::move(action));
}

void AccountMessages::goFrom(const std::string& conversation, std::string_view action) {
  // The queue keeps only a view of the action's name, so it has to outlive the queue, as a literal
  // does.
  act({action, conversation, {}});
  showList();
}

void AccountMessages::actionDone(const AccountReply& reply) {
  if (reply.status == 401) {
    refused = true;  // the action stays the first and goes with the next token
    return;
  }
  const Action action = std::move(actions.front());
  actions.pop_front();
  if (reply.json && reply.json->optBoolean("ok")) {
    if (!display.shown().messages.open) return;
    // The list and the thread are different kinds of request, so neither takes the other's place.
    askList();
    if (display.shown().messages.thread) askThread();
    return;
  }
  display.tell(whyNot(reply));
  if (!action.text.empty()) keepDraft(action.conversation, action.text);
}

void AccountMessages::askList() {
  requests.start(ZebApi::conversations(), token, [this](const AccountReply& reply) {
    if (!answered(reply, reply.json && reply.json->optJSONArray("conversations"))) return;
    // Set before parsing, which needs it; askThread() uses it later as well.
    self = reply.json->optString("self");
    display.edit().messages.conversations = ZebApi::parseConversations(*reply.json, self);
  });
}

void AccountMessages::askThread() {
  const std::string& shown = display.shown().messages.thread->id;
  // Copies the id, since the shown thread may be gone or replaced when the answer comes.
  requests.start(ZebApi::conversation(shown), token, [this, id = shown](const AccountReply& reply) {
    const auto& thread = display.shown().messages.thread;
    if (!thread || thread->id != id) return;  // the player has gone on to another
    if (answered(reply, reply.json && (reply.json->has("messages") || reply.json->has("pending"))))
      display.edit().messages.thread = ZebApi::parseThread(*reply.json, self, *thread);
  });
}

// Whether the reply holds what was asked for. Of several failures in a row the player hears of the first.
bool AccountMessages::answered(const AccountReply& reply, bool complete) {
  // A refused token is no failure of the service, so it neither costs patience nor shows trouble.
  if (reply.status == 401) {
    refused = true;
    return false;
  }
  std::string& status = display.edit().messages.status;
  // Callers pass true for complete only when there is JSON, so it can be read here.
  if (complete && !reply.json->has("error")) {
    patience.worked();
    status.clear();
    return true;
  }
  patience.failed(now);
  // The status line doubles as the memory of having told the player; success clears it, and the
  // next failure is announced again.
  if (status != TROUBLE) display.tell(whyNot(reply));
  status = TROUBLE;
  return false;
}
