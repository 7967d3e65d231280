/*
 * Lays out one panel from top to bottom: the account, a scrolling list of friends, invitations or
 * search results, and the Discord part. layOut() keeps a snapshot of the account and an invitation
 * to the running game in members, and the pieces read those, so counts and rows agree. A Lines
 * cursor passes through the pieces in order. A row's button carries its index in its id, which
 * command() takes out again for act().
 */
#include "net/screens/account/friends_panel.h"

#include <algorithm>

#include "net/screens/account/avatar.h"
#include "net/screens/account/commands.h"
#include "net/screens/account/invitation.h"
#include "net/screens/account/messages_panel.h"
#include "sandbox/menus/title.h"
#include "store/text.h"
#include "ui/scroll_bar.h"

namespace {

// The seven besides the list's places: two for the account, the list's title and the buttons below
// it, and three for Discord. A line added to a piece must be counted here, or the panel's plate
// ends too early.
constexpr int LISTED = 3, LINES = LISTED + 7;  // of the friends; in all

}  // namespace

// From the top of the panel down: the next line, whole or in equal parts.
struct FriendsPanel::Lines {
  float left, right, y, height, gap;

  RectF whole() const { return {left, y, right, y + height}; }
  // With 300 between the edges, a gap of 3 and three parts, each is (300 - 6) / 3 = 98 wide, and
  // they start at 0, 101 and 202.
  RectF part(int index, int of) const {
    const float width = (right - left - float(of - 1) * gap) / float(of);
    const float x = left + float(index) * (width + gap);
    return {x, y, x + width, y + height};
  }
  float pitch() const { return height + gap; }
  void next() { y += pitch(); }
};

float FriendsPanel::toastTop() const {
  const bool playing = sim.civActive() && !sim.screens.find<TitleMenu>();
  return playing ? sim.hud.toastTop : Screen::toastTop();
}

void FriendsPanel::layOut() {
  now = account.snapshot();
  invitation = Invitation::here(sim);
  const float dp = sim.density, right = float(sim.width) - 12 * dp;
  const float left = std::max(6 * dp, right - 400 * dp), top = std::max(58 * dp, sim.topBarH + 8 * dp);
  const float room = float(sim.height) - 10 * dp - top;
  Lines lines{left + 6 * dp, right - 14 * dp, top + 6 * dp, 0, 3 * dp};
  // Dividing by twelve for ten lines leaves space for gaps and margins. With 400 dp of room a line
  // gets (400 - 16) / 12 = 32 dp, and the panel 12 + 10 * 35 - 3 = 359 dp.
  lines.height = std::clamp((room - 16 * dp) / 12, 26 * dp, 42 * dp);
  panel = {left, top, right, top + 12 * dp + float(LINES) * lines.pitch() - lines.gap};
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, panel);
  sim.panel(sheet, panel, 0xFF0D1033, 14 * dp);  // opaque: the title's menu lies behind it

  layOutAccount(lines);
  layOutList(lines);
  layOutDiscord(lines);
}

void FriendsPanel::layOutAccount(Lines& lines) {
  const ZebSocial::Account& me = now->account;
  const bool signedIn = me.profile.signedIn();
  caption(signedIn ? std::string_view(me.profile.username) : "Zembrel account", lines.whole(), me.status);
  lines.next();
  if (signedIn) {
    button(Cmd::SIGN_OUT, "Sign out", lines.part(0, 3));
    button(Cmd::FIND_FRIENDS, "Find friends", lines.part(1, 3));
    button(Cmd::GAME_INVITES, "Invites (" + std::to_string(me.invites.size()) + ")", lines.part(2, 3));
  } else {
    button(Cmd::SIGN_IN, "Sign in with Zembrel", lines.whole());
  }
  lines.next();
}

void FriendsPanel::layOutList(Lines& lines) {
  // Both tables are indexed by Shown and must keep its order.
  constexpr std::string_view TITLES[] = {"ZEMBREL FRIENDS", "ZEB INVITATIONS", "ZEB USER SEARCH"};
  constexpr std::string_view NONE[] = {"No Zembrel friends yet", "No incoming invitations",
                                       "No matching accounts"};
  const float dp = sim.density, pitch = lines.pitch();
  const size_t count = rows();
  caption(std::string(TITLES[shown]) + " (" + std::to_string(count) + ")", lines.whole());
  lines.next();
  if (count == 0) caption(NONE[shown], lines.whole());

  list = {lines.left, lines.y, lines.right, lines.y + float(LISTED) * pitch - lines.gap};
  // How far the list can scroll: five rows of pitch 35 and gap 3 take 172, the three places 102,
  // so 70 is left. Three rows or fewer give 0.
  listMost = std::max(0.0f, float(count) * pitch - lines.gap - list.height());
  listScroll = std::min(listScroll, listMost);
  sim.listArea = list;
  sheet.save();
  sheet.clipRect({list.left - dp, list.top - dp, list.right + dp, list.bottom + dp});
  // Starts at the first row still partly in sight: scrolled by 50 at pitch 35 that is row 1, which
  // begins 15 above the list and is clipped. Rows out of sight get no controls.
  for (size_t i = size_t(listScroll / pitch); i < count; ++i) {
    const float y = list.top + float(i) * pitch - listScroll;
    if (y >= list.bottom) break;
    layOutRow({list.left, y, list.right, y + lines.height}, i);
  }
  sheet.restore();
  sim.listArea.setEmpty();
  drawThumb();
  lines.y = list.bottom + lines.gap;

  std::string range = "ZEB friends";
  if (listMost > 0) {
    // Rounded to the nearest row: with five rows of pitch 35, a scroll of 15 reads "1-3/5" and one
    // of 20 "2-4/5". The end can't pass count, since listMost stops LISTED rows before it.
    const size_t first = size_t(listScroll / pitch + 0.5f);
    range = std::to_string(first + 1) + "-" + std::to_string(first + LISTED) + "/" + std::to_string(count);
  }
  button(Cmd::SHARE_INVITE, "Share invite", lines.part(0, 3),
         invitation.empty() || !now->account.profile.signedIn());
  button(Cmd::FRIENDS_ONLINE, "Manage online", lines.part(1, 3));
  caption(range, lines.part(2, 3));
  lines.next();
}

void FriendsPanel::layOutRow(const RectF& place, size_t index) {
  const float from = place.right - std::min(92 * sim.density, 0.28f * place.width());
  const Row person = row(index);
  const RectF about(place.left, place.top, from - 3 * sim.density, place.bottom);
  caption(person.name, about, person.note, Kind::POPOVER_ROW);
  // In the other lists the note is no presence but a relation or a fixed text, so the dot is left
  // out.
  drawAvatar(sim, sheet, about, person.name, shown == FRIENDS ? person.note : std::string_view());
  button(Cmd::FRIENDS_ROW + int(index), person.action, {from, place.top, place.right, place.bottom},
         person.idle);
}

// This platform has no way to that service.
void FriendsPanel::layOutDiscord(Lines& lines) {
  caption("DISCORD FRIENDS (0)", lines.whole(), "Not connected on this platform");
  lines.next();
  caption("No Discord friends loaded", lines.whole());
  lines.next();
  button(Cmd::DISCORD_LINK, "Authorize Discord", lines.part(0, 3));
  button(Cmd::MESSAGES, "Messages", lines.part(1, 3), !now->account.profile.signedIn());
  button(Cmd::FRIENDS_CLOSE, "Close", lines.part(2, 3));
}

// ---- its pieces

void FriendsPanel::button(int id, std::string_view label, const RectF& place, bool idle) {
  Btn& control = sim.btn(id, Kind::POPOVER, Icon::NONE, label, false, place);
  control.disabled = idle;
  sim.drawBtn(sheet, control);
}

void FriendsPanel::caption(std::string_view text, const RectF& place, std::string_view note, int kind) {
  Btn& control = sim.btn(0, kind, Icon::NONE, text, false, place);
  control.sub = note;
  control.disabled = true;
  sim.drawBtn(sheet, control);
}

void FriendsPanel::drawThumb() {
  if (listMost <= 0) return;
  const float dp = sim.density, x = list.right + 4 * dp, length = scrollThumb(sim, list, listMost);
  // The thumb travels the list's height less its own length. touch() turns the same ratio round,
  // so both must change together.
  const float top = list.top + (list.height() - length) * listScroll / listMost;
  sim.fillPaint.color = 0x664C5C89;
  sheet.drawRoundRect({x - 2 * dp, list.top, x + 2 * dp, list.bottom}, 2 * dp, 2 * dp, sim.fillPaint);
  sim.fillPaint.color = 0xFF8AA6E2;
  sheet.drawRoundRect({x - 3 * dp, top, x + 3 * dp, top + length}, 3 * dp, 3 * dp, sim.fillPaint);
}

// ---- what the list holds

void FriendsPanel::show(Shown what) {
  shown = what;
  listScroll = 0;
}

size_t FriendsPanel::rows() const {
  const ZebSocial::Account& me = now->account;
  return shown == FRIENDS ? me.friends.size() : shown == SEARCH ? me.searchResults.size() : me.invites.size();
}

FriendsPanel::Row FriendsPanel::row(size_t index) const {
  const ZebSocial::Account& me = now->account;
  if (shown == INVITATIONS)
    return {"Invitation " + std::to_string(index + 1), "Join a multiplayer galaxy", "Accept", false};
  if (shown == SEARCH) {
    const SocialFriend& found = me.searchResults[index];
    const std::string status = relation(found);
    return {found.name, status, "Request", status != "none"};
  }
  const SocialFriend& other = me.friends[index];
  if (other.status == "incoming") return {other.name, other.presence, "Accept", false};
  // Inviting needs both an accepted friend and a game that can be joined now; without the latter
  // the invitation is empty.
  return {other.name, other.presence, "Invite", other.status != "accepted" || invitation.empty()};
}

// A request sent from the results shows in the list of friends.
std::string FriendsPanel::relation(const SocialFriend& found) const {
  const auto& friends = now->account.friends;
  // The entry among the friends wins over the search result, which may be older, so a request that
  // is listed there makes the row idle.
  const auto known =
      std::find_if(friends.begin(), friends.end(), [&](const SocialFriend& f) { return f.id == found.id; });
  return known == friends.end() ? found.status : known->status;
}

// ---- what the player does

bool FriendsPanel::command(int id) {
  if (dimmed(id)) return true;
  // Rows take the ids from FRIENDS_ROW up, so 12312 is row 2. The switch below has only ids under
  // that.
  if (id >= Cmd::FRIENDS_ROW) {
    act(size_t(id - Cmd::FRIENDS_ROW));
    return true;
  }
  switch (id) {
    case Cmd::FRIENDS_CLOSE: close(); return true;
    case Cmd::FRIENDS_ONLINE: openWebPage(); return true;
    case Cmd::SHARE_INVITE:
    case Cmd::DISCORD_LINK: sim.toast("Discord Social login is unavailable on this platform"); return true;
    case Cmd::MESSAGES:
      close();
      sim.screens.open<MessagesPanel>(view, account);
      return true;
    case Cmd::SIGN_IN:
      if (account.configured())
        account.startDeviceLink();
      else
        sim.toast("ZEB sign-in is not configured on this platform");
      return true;
    case Cmd::SIGN_OUT: account.signOut(); return true;
    case Cmd::FIND_FRIENDS: askWhom(); return true;
    // Pressed while invitations are shown, it leads back to the friends; from search results it
    // leads to the invitations.
    case Cmd::GAME_INVITES: show(shown == INVITATIONS ? FRIENDS : INVITATIONS); return true;
    default: return false;
  }
}

void FriendsPanel::act(size_t index) {
  // The account may have changed since the layout, so the index and the row's idleness are tested
  // on a new snapshot. An index past the end of a shortened list does nothing.
  now = account.snapshot();
  if (index >= rows() || row(index).idle) return;
  if (shown == SEARCH) return account.addFriend(now->account.searchResults[index].name);
  if (shown == INVITATIONS) return account.acceptInvite(now->account.invites[index].id);
  const SocialFriend& other = now->account.friends[index];
  if (other.status == "incoming")
    account.acceptFriend(other.id);
  else
    account.inviteFriend(other.id, invitation);
}

void FriendsPanel::askWhom() {
  sim.host->editText("Search Zembrel usernames", {}, [this](const std::string& typed) {
    const std::string_view name = trimmed(typed);
    if (name.empty()) return;
    show(SEARCH);
    account.search(name);
  });
}

void FriendsPanel::openWebPage() {
  const std::string address = sim.store().getSharedPreferences(SaveSlots::STORE).getString("webService");
  if (address.empty()) return sim.toast("No web service is set up");
  if (!sim.host->openUrl(address + "/friends.html"))
    sim.toast("Opening your browser is unavailable on this platform");
}

// During play it was opened from the pause menu.
bool FriendsPanel::back() {
  close();
  if (!sim.screens.find<TitleMenu>()) sim.openGamePauseMenu();
  return true;
}

bool FriendsPanel::leads(int id) const { return id == Cmd::FRIENDS_CLOSE || id == Cmd::SIGN_OUT; }

bool FriendsPanel::touch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  if (event.action == MotionEvent::DOWN) {
    if (!panel.contains(x, y)) {
      close();
      return true;
    }
    // Whether the thumb is dragged is decided when the finger lands, in the strip right of the
    // rows. The drag then goes on even if the finger strays from that strip.
    thumbHeld = scrolls() && x >= list.right && y >= list.top && y < list.bottom;
  }
  if (!thumbHeld) return Screen::touch(event);
  const float length = scrollThumb(sim, list, listMost);
  // Puts the thumb's middle under the finger: with a list of 102 and a thumb of 40, a touch 51
  // below the top gives (51 - 20) / 62 = 0.5, half of listMost.
  const float share = (y - list.top - length / 2) / (list.height() - length);
  listScroll = std::clamp(share, 0.0f, 1.0f) * listMost;
  thumbHeld = event.action == MotionEvent::DOWN || event.action == MotionEvent::MOVE;
  return true;
}
