#include "net/screens/account/friends_panel.h"

#include <algorithm>

#include "net/screens/account/commands.h"
#include "net/screens/account/invitation.h"
#include "net/screens/account/messages_panel.h"
#include "net/screens/account/person_row.h"
#include "sandbox/menus/title.h"
#include "store/text.h"
#include "ui/scroll_bar.h"
#include "ui/theme.h"

namespace {

constexpr float HEADING = 22;  // interface units

}  // namespace

// From the top of the panel down: the next line, whole or in equal parts.
struct FriendsPanel::Lines {
  float left, right, y, height, gap;

  RectF whole() const { return {left, y, right, y + height}; }
  RectF part(int index, int of) const {
    const float width = (right - left - float(of - 1) * gap) / float(of);
    const float x = left + float(index) * (width + gap);
    return {x, y, x + width, y + height};
  }
  float pitch() const { return height + gap; }
};

void FriendsPanel::layOut() {
  constexpr int AROUND = 5, LEAST_ROWS = 3;  // whole lines besides the list
  now = account.snapshot();
  invitation = Invitation::here(sim);
  const float dp = sim.density, right = float(sim.width) - 12 * dp;
  const float left = std::max(6 * dp, right - 400 * dp), top = std::max(58 * dp, sim.topBarH + 8 * dp);
  const float room = float(sim.height) - 10 * dp - top;
  Lines lines{left + 8 * dp, right - 8 * dp, top + 8 * dp, 0, 4 * dp};
  lines.height = std::clamp((room - 56 * dp) / 11 - lines.gap, 26 * dp, 42 * dp);
  const float others = 12 * dp + 2 * HEADING * dp + AROUND * lines.pitch();
  const int fit = std::max(1, int((room - others) / lines.pitch()));
  const int listed = std::min(std::max(int(rows()), LEAST_ROWS), fit);
  panel = {left, top, right, top + others + float(listed) * lines.pitch()};
  sim.fillPaint.color = 0xBD04050F;
  sheet.drawRect(0, 0, float(sim.width), float(sim.height), sim.fillPaint);
  sim.btn(0, Kind::PLATE, 0, {}, false, panel);
  sim.panel(sheet, panel, 0xFF0D1033, 14 * dp);

  layOutAccount(lines);
  layOutList(lines, listed);
  button(Cmd::SHARE_INVITE, "Share invite", lines.part(0, 2),
         invitation.empty() || !now->account.profile.signedIn());
  button(Cmd::FRIENDS_ONLINE, "Manage online", lines.part(1, 2));
  lines.y += lines.pitch();
  layOutDiscord(lines);
}

void FriendsPanel::layOutAccount(Lines& lines) {
  const ZebSocial::Account& me = now->account;
  const bool signedIn = me.profile.signedIn();
  const std::string_view name = signedIn ? std::string_view(me.profile.username) : "Zembrel account";
  PersonRow{name, me.status}.draw(sim, sheet, lines.whole());
  lines.y += lines.pitch();
  if (signedIn) {
    button(Cmd::SIGN_OUT, "Sign out", lines.part(0, 3));
    button(Cmd::FIND_FRIENDS, "Find friends", lines.part(1, 3));
    button(Cmd::GAME_INVITES, "Invites (" + std::to_string(me.invites.size()) + ")", lines.part(2, 3));
  } else {
    sim.drawBtn(sheet, sim.btn(Cmd::SIGN_IN, Kind::ACTION, 45, "Sign in with Zembrel", true, lines.whole()));
  }
  lines.y += lines.pitch();
}

void FriendsPanel::layOutList(Lines& lines, int listed) {
  constexpr std::string_view TITLES[] = {"ZEMBREL FRIENDS", "ZEB INVITATIONS", "ZEB USER SEARCH"};
  constexpr std::string_view NONE[] = {"No Zembrel friends yet", "No incoming invitations",
                                       "No matching accounts"};
  const float dp = sim.density, pitch = lines.pitch();
  const size_t count = rows();
  const float headingY = lines.y;
  lines.y += HEADING * dp;
  list = {lines.left, lines.y, lines.right - 10 * dp, lines.y + float(listed) * pitch - lines.gap};
  listMost = std::max(0.0f, float(count) * pitch - lines.gap - list.height());
  listScroll = std::min(listScroll, listMost);
  std::string range;
  if (listMost > 0) {
    const size_t first = size_t(listScroll / pitch + 0.5f);
    range = std::to_string(first + 1) + "-" + std::to_string(first + size_t(listed)) + "/" +
            std::to_string(count);
  }
  heading(std::string(TITLES[shown]) + " (" + std::to_string(count) + ")", range, lines.left, lines.right,
          headingY);
  if (count == 0) drawNote(NONE[shown], lines.whole());

  sim.listArea = list;
  sheet.save();
  sheet.clipRect({list.left - 2 * dp, list.top, list.right + 2 * dp, list.bottom});
  for (size_t i = size_t(listScroll / pitch); i < count; ++i) {
    const float y = list.top + float(i) * pitch - listScroll;
    if (y >= list.bottom) break;
    layOutRow({list.left, y, list.right, y + lines.height}, i);
  }
  sheet.restore();
  sim.listArea.setEmpty();
  drawScrollBar(sim, sheet, list, lines.right, listScroll, listMost);
  lines.y = list.bottom + lines.gap;
}

void FriendsPanel::layOutRow(const RectF& place, size_t index) {
  const float dp = sim.density, from = place.right - std::min(92 * dp, 0.28f * place.width());
  const Row person = row(index);
  PersonRow{person.name, person.note, shown == FRIENDS ? person.note : std::string_view()}.draw(
      sim, sheet, {place.left, place.top, from - 4 * dp, place.bottom});
  button(Cmd::FRIENDS_ROW + int(index), person.action, {from, place.top, place.right, place.bottom},
         person.idle);
}

// This platform has no way to that service.
void FriendsPanel::layOutDiscord(Lines& lines) {
  heading("DISCORD FRIENDS (0)", "Not connected on this platform", lines.left, lines.right, lines.y);
  lines.y += HEADING * sim.density;
  drawNote("No Discord friends loaded", lines.whole());
  lines.y += lines.pitch();
  button(Cmd::DISCORD_LINK, "Authorize Discord", lines.part(0, 3));
  button(Cmd::MESSAGES, "Messages", lines.part(1, 3), !now->account.profile.signedIn());
  button(Cmd::FRIENDS_CLOSE, "Close", lines.part(2, 3));
}

// ---- its pieces

void FriendsPanel::button(int id, std::string_view label, const RectF& place, bool idle) {
  Btn& control = sim.btn(id, Kind::POPOVER, 0, label, false, place);
  control.disabled = idle;
  sim.drawBtn(sheet, control);
}

void FriendsPanel::heading(std::string_view title, std::string_view note, float left, float right, float y) {
  const float dp = sim.density, baseline = y + 14 * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, title, left + 2 * dp, baseline, right - left, 11 * dp, VantrelTheme::DIM_TEXT, true);
  sim.textPaint.textAlign = Paint::RIGHT;
  sim.label(sheet, note, right - 2 * dp, baseline, (right - left) / 2, 10.5f * dp, VantrelTheme::DIM_TEXT);
  sim.textPaint.textAlign = Paint::LEFT;
}

void FriendsPanel::drawNote(std::string_view text, const RectF& place) {
  const float dp = sim.density;
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, text, place.centerX(), place.centerY() + 4 * dp, place.width() - 16 * dp, 12 * dp,
            VantrelTheme::DIM_TEXT);
  sim.textPaint.textAlign = Paint::LEFT;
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
  return {other.name, other.presence, "Invite", other.status != "accepted" || invitation.empty()};
}

// A request sent from the results shows in the list of friends.
std::string FriendsPanel::relation(const SocialFriend& found) const {
  const auto& friends = now->account.friends;
  const auto known =
      std::find_if(friends.begin(), friends.end(), [&](const SocialFriend& f) { return f.id == found.id; });
  return known == friends.end() ? found.status : known->status;
}

// ---- what the player does

bool FriendsPanel::command(int id) {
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
      sim.screens.open<MessagesPanel>(sim, account);
      return true;
    case Cmd::SIGN_IN:
      if (account.configured())
        account.startDeviceLink();
      else
        sim.toast("ZEB sign-in is not configured on this platform");
      return true;
    case Cmd::SIGN_OUT: account.signOut(); return true;
    case Cmd::FIND_FRIENDS: askWhom(); return true;
    case Cmd::GAME_INVITES: show(shown == INVITATIONS ? FRIENDS : INVITATIONS); return true;
    default: return false;
  }
}

void FriendsPanel::act(size_t index) {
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
  if (address.empty() || !sim.host->openUrl(address + "/friends.html"))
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
    thumbHeld = scrolls() && x >= list.right && y >= list.top && y < list.bottom;
  }
  if (!thumbHeld) return Screen::touch(event);
  const float length = scrollThumb(sim, list, listMost);
  const float share = (y - list.top - length / 2) / (list.height() - length);
  listScroll = std::clamp(share, 0.0f, 1.0f) * listMost;
  thumbHeld = event.action == MotionEvent::DOWN || event.action == MotionEvent::MOVE;
  return true;
}
