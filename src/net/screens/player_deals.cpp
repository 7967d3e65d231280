/*
 * Lays out the diplomacy choices towards one seat and passes the chosen one to the session. Every
 * layout asks the session for the current standing, which decides the buttons offered and those
 * greyed out. A command is looked up in DEALS, acted on for that seat, and the page then closes.
 * The other player is looked up anew each time, since that seat may empty while the page is open.
 */
#include "net/screens/player_deals.h"

#include <algorithm>
#include <array>
#include <vector>

#include "sandbox/menus/online_commands.h"

namespace {

// War and peace share one action, and layOut() offers only the one that fits the present standing.
constexpr std::array<std::pair<int, Session::VsAction>, 7> DEALS{{
    {Cmd::DEAL_ALLIANCE, Session::ALLIANCE},
    {Cmd::DEAL_WAR, Session::WAR},
    {Cmd::DEAL_ALLIANCE_WAR, Session::ALLIANCE_WAR},
    {Cmd::DEAL_PEACE, Session::WAR},
    {Cmd::DEAL_CHARTS, Session::CHARTS},
    {Cmd::DEAL_COHABITATION, Session::COHABITATION},
    {Cmd::DEAL_RECON, Session::RECON},
}};

// War hides an alliance in the text, while the other agreements are appended either way, as in
// "Allied · Charts".
std::string statusText(const Session::Standing& s) {
  std::string text = s.atWar ? "At war" : s.allied ? "Allied" : "Neutral";
  if (s.charts) text += " · Charts";
  if (s.cohabitation) text += " · Cohab";
  if (!s.reconStatus.empty()) text += " · " + s.reconStatus;
  return text;
}

}  // namespace

// Empty outside a live versus game or once the seat has left the roster; over() then ends the
// page.
std::optional<Session::Player> PlayerDeals::player() const {
  if (!sim.session->live() || !sim.session->vsMode()) return {};
  const auto players = sim.session->roster();
  const auto found = std::ranges::find(players, seat, &Session::Player::seat);
  return found == players.end() ? std::nullopt : std::optional(*found);
}

void PlayerDeals::layOut() {
  struct Choice {
    int id;
    std::string label;
    std::string_view sub{};
    bool disabled = false;
    Icon::Id icon = Icon::SYSTEM;
  };
  const auto other = player();
  if (!other) return;
  const Session& session = *sim.session;
  const Session::Standing s = session.standing(seat);
  const auto label = [&](Session::VsAction action) { return session.actionText(action, seat); };
  // An alliance cannot be chosen during war, nor either kind of war while allied.
  std::vector<Choice> choices{{Cmd::DEAL_ALLIANCE, label(Session::ALLIANCE), {}, s.atWar}};
  if (s.atWar) {
    choices.push_back({Cmd::DEAL_PEACE, label(Session::WAR)});
    choices.push_back(
        {Cmd::DEAL_RECON, label(Session::RECON), "1 warship · 120 cr · 60 vol · 40 struct", s.reconUnderway});
  } else {
    choices.push_back({Cmd::DEAL_CHARTS, label(Session::CHARTS)});
    choices.push_back({Cmd::DEAL_COHABITATION, label(Session::COHABITATION)});
    choices.push_back({Cmd::DEAL_WAR, "Declare civilization war", {}, s.allied});
    choices.push_back(
        {Cmd::DEAL_ALLIANCE_WAR, "Declare alliance war", "Both alliances participate", s.allied});
  }
  choices.push_back({Cmd::PAGE_BACK, "Back to player list", {}, false, Icon::CROSS});

  // At war there are 4 choices, so the panel takes 98 + 4 * 53 = 310 units; otherwise 6 choices
  // take 416.
  const float dp = sim.density, gap = 7 * dp, row = 46 * dp;
  drawPanel(98 * dp + float(choices.size()) * (row + gap), "Diplomacy: " + other->name, statusText(s));
  float y = panel.top + 84 * dp;
  for (const Choice& choice : choices) {
    Btn& control = sim.btn(choice.id, Kind::ACTION, choice.icon, choice.label, false, panel.left + 20 * dp, y,
                           panel.right - 20 * dp, y + row);
    // Subtitle and dimming have to be set before drawBtn() draws the control.
    control.sub = choice.sub;
    control.disabled = choice.disabled;
    sim.drawBtn(sheet, control);
    y += row + gap;
  }
}

bool PlayerDeals::command(int id) {
  if (id == Cmd::PAGE_BACK) return back();
  // A tap on a dimmed button counts as handled, but no deal is made.
  if (dimmed(id)) return true;
  const auto deal = std::ranges::find(DEALS, id, &std::pair<int, Session::VsAction>::first);
  if (deal == DEALS.end()) return false;
  sim.session->act(deal->second, seat);
  return back();
}
