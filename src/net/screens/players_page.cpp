/*
 * Shows the roster a page at a time, with the join code above it and the buttons below. layOut()
 * works out how many rows fit, draws them and notes each row's seat; command() uses those seats to
 * open PlayerDeals for the row that was tapped. Versus games get taller rows with diplomacy
 * buttons and one more button for the civilization's name. Paging commands only move the page
 * number, and the next layout brings it back into range.
 */
#include "net/screens/players_page.h"

#include <algorithm>

#include "civ/view/commands.h"
#include "net/link/join_codes.h"
#include "net/link/session.h"
#include "net/screens/player_deals.h"
#include "sandbox/menus/online_commands.h"
#include "store/text.h"
#include "ui/theme.h"

namespace {

constexpr float LINE = 29, DEALS_LINE = 38;  // interface units; the latter with room for a button

std::string shownName(const Session::Player& player) {
  constexpr size_t LONGEST = 40;
  const std::string name(trimmed(player.name));
  if (name.empty()) return "Unknown player";
  return utf16Length(name) > LONGEST ? std::string(utf16Prefix(name, LONGEST)) + "..." : name;
}

}  // namespace

PlayersPage::PlayersPage(SimView& sim) : PausePanel(sim) {
  previousPage = Cmd::PLAYERS_PREV;
  nextPage = Cmd::PLAYERS_NEXT;
}

// What friends type to join: of the room on the relay, else of the game on this network; a host shows both.
std::string PlayersPage::code() const {
  if (!Net::cur) return {};
  // Each code is masked by itself, so the "Wi-Fi" caption between the two stays readable.
  const auto shown = [this](std::string_view code) {
    const std::string text = JoinCodes::shareCode(code);
    return codeShown ? text : JoinCodes::maskCode(text);
  };
  const std::string main = Net::cur->roomCode.value_or(Net::cur->code);
  // Without a room code, main is the local code itself, and it is not shown twice.
  const bool both = Net::cur->hosting && main != Net::cur->code;
  return shown(main) + (both ? "  ·  Wi-Fi " + shown(Net::cur->code) : "");
}

// Three fit above the lowest buttons: the code stands at the top, and toasts tell the player to look it up.
float PlayersPage::toastTop() const {
  // 112 and 58 are the heights above the panel's bottom at which the topmost lower button starts,
  // with and without the rename button; 114 leaves room for the toasts.
  return panel.bottom - ((sim.session->vsMode() ? 112 : 58) + 114) * sim.density;
}

void PlayersPage::layOut() {
  if (covered()) return;
  const auto roster = sim.session->roster();
  const bool vs = sim.session->vsMode();
  const float dp = sim.density, line = vs ? DEALS_LINE : LINE, others = vs ? 258 : 206;
  // Others is the height of all but the rows. A co-op view 360 units high has (360 - 24 - 206) /
  // 29, so room for 4 rows; a versus one has (360 - 24 - 258) / 38, so 2, which is raised to 3
  // below.
  const int n = int(roster.size()), room = int((float(sim.height) / dp - 24 - others) / line);
  // With 9 players and 4 rows, last is 8 / 4 = 2, hence three pages. An empty roster gives page 0
  // as the last.
  const int rows = room < 4 ? 3 : std::min(room, vs ? 7 : 8), last = std::max(0, (n - 1) / rows);
  // Players may leave between layouts, and the paging commands check no bounds.
  page = std::clamp(page, 0, last);
  drawPanel(
      std::min((others + line * float(rows)) * dp, float(sim.height) - 24 * dp),
      vs ? "PLAYERS & ALLIANCES" : "CONNECTED PLAYERS",
      std::to_string(n) + " online   ·   Page " + std::to_string(page + 1) + "/" + std::to_string(last + 1));
  layOutCode();

  const float left = panel.left + 24 * dp, w = panel.width() - 48 * dp;
  float y = panel.top + 136 * dp;
  seats.clear();
  for (int i = page * rows; i < std::min(n, (page + 1) * rows); ++i, y += line * dp) {
    const Session::Player& player = roster[size_t(i)];
    const bool deals = vs && player.who == Session::Player::OTHER;
    const float button = 94 * dp, nameRoom = deals ? w - button - 8 * dp : w;
    sim.label(sheet, shownName(player), left, y, nameRoom, 14 * dp, 0xFFFFFFFF);
    if (deals)
      sim.drawBtn(sheet, sim.btn(Cmd::PLAYER_DEALS + int(seats.size()), Kind::POPOVER, Icon::NONE,
                                 "Diplomacy", false, left + w - button, y - 21 * dp, left + w, y + 11 * dp));
    // Rows without a button are noted too, so the index equals the row. The button's id is taken
    // before this push: the third row gets PLAYER_DEALS + 2, and command() finds seats[2].
    seats.push_back(player.seat);
  }
  const std::string_view hint = n == 0 ? "Waiting for the server's player list..."
                                : n == 1 && Net::cur->hosting
                                    ? "Friends type this code at Multiplayer > Join a host"
                                    : "";
  sim.label(sheet, hint, left, y, w, 14 * dp, VantrelTheme::DIM_TEXT);
  if (vs) layOutName(roster);
  layOutButtons(last + 1);
}

void PlayersPage::layOutName(const std::vector<Session::Player>& roster) {
  const float dp = sim.density;
  const auto own = std::ranges::find(roster, Session::Player::SELF, &Session::Player::who);
  // Empty both while the player is not in the roster and while the civilization has no name.
  const std::string name = own == roster.end() ? std::string() : own->civilization;
  Btn& control =
      sim.btn(Cmd::RENAME_OWN, Kind::ACTION, Icon::SYSTEM, "Rename my civilization", false,
              panel.left + 20 * dp, panel.bottom - 112 * dp, panel.right - 20 * dp, panel.bottom - 66 * dp);
  control.sub = "Current: " + (name.empty() ? "Unnamed Civilization" : name);
  sim.drawBtn(sheet, control);
}

void PlayersPage::layOutButtons(int pages) {
  struct Choice {
    int id;
    std::string_view label;
  };
  std::vector<Choice> choices{{Cmd::PAGE_BACK, "Back"}};
  if (pages > 1) {
    choices.push_back({Cmd::PLAYERS_PREV, "Previous"});
    choices.push_back({Cmd::PLAYERS_NEXT, "Next"});
  }
  // Widths are shared out for at least three buttons, so a lone Back is as wide as it is beside
  // Previous and Next.
  const float dp = sim.density, gap = 8 * dp, n = float(std::max<size_t>(choices.size(), 3));
  const float w = (panel.width() - 40 * dp - (n - 1) * gap) / n;
  float x = panel.left + 20 * dp;
  for (const Choice& choice : choices) {
    button(choice.id, {x, panel.bottom - 58 * dp, x + w, panel.bottom - 15 * dp}, choice.label,
           choice.id == Cmd::PAGE_BACK ? MAIN : PLAIN);
    x += w + gap;
  }
}

void PlayersPage::layOutCode() {
  const float dp = sim.density, right = panel.right - 20 * dp;
  const Btn& eye = sim.btn(Cmd::CODE_EYE, Kind::ROUND, Icon::SYSTEM, {}, codeShown, right - 36 * dp,
                           panel.top + 74 * dp, right, panel.top + 110 * dp);
  sim.drawBtn(sheet, eye);
  const float y = eye.rect.centerY() + 5 * dp, left = panel.left + 24 * dp;
  constexpr std::string_view CAPTION = "Server code";
  sim.label(sheet, CAPTION, left, y, panel.width(), 13 * dp, VantrelTheme::PALE_TEXT);
  // The code is right-aligned at to, 12 units before the eye button, and has the room left over by
  // the caption.
  const float from = left + sim.textPaint.measureText(CAPTION) + 14 * dp, to = eye.rect.left - 12 * dp;
  const std::string text = code();
  sim.textPaint.textAlign = Paint::RIGHT;
  sim.label(sheet, text.empty() ? "Not ready yet" : text, to, y, to - from, 16 * dp,
            codeShown ? VantrelTheme::YELLOW : 0xFFFFFFFF, true);
  // The paint is shared, so later labels would be right-aligned without this.
  sim.textPaint.textAlign = Paint::LEFT;
}

bool PlayersPage::command(int id) {
  // For a smaller id the subtraction wraps to a huge row; both conditions together let only rows
  // of this page through.
  if (const size_t row = size_t(id - Cmd::PLAYER_DEALS); id >= Cmd::PLAYER_DEALS && row < seats.size()) {
    sim.screens.open<PlayerDeals>(sim, seats[row]);
    return true;
  }
  switch (id) {
    case Cmd::PAGE_BACK: return back();
    case Cmd::PLAYERS_PREV: --page; return true;
    case Cmd::PLAYERS_NEXT: ++page; return true;
    case Cmd::RENAME_OWN: return sim.civView->onUi(Cmd::RENAME);
    case Cmd::CODE_EYE: codeShown = !codeShown; return true;
    default: return false;
  }
}
