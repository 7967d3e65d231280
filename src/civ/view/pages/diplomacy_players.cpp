// The diplomacy page of a versus game: the other players, who lead civilizations of their own.
#include <algorithm>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/pages.h"

namespace {

// War outranks alliance, and alliance outranks an invitation, so just one of these opens the line.
// Charts, cohabitation and recon are appended whatever the first part says. A deal that stands
// hides the offer of the same deal.
std::string statusText(const Session::Standing& s) {
  std::string text = s.atWar     ? s.offersPeace ? "At war · they offer peace" : "At war"
                     : s.allied  ? "Allied"
                     : s.invites ? "Invites you to an alliance"
                                 : "Neutral";
  if (s.charts || s.offersCharts) text += s.charts ? " · Charts shared" : " · Offers star charts";
  if (s.cohabitation || s.offersCohabitation)
    text += s.cohabitation ? " · Cohabitation" : " · Offers cohabitation";
  if (!s.reconStatus.empty()) text += " · " + s.reconStatus;
  return text;
}

// Why this can't be asked for at the moment, or nothing.
std::string_view refusal(Session::VsAction action, const Session::Standing& s) {
  // The drawn button and dealWithPlayer both ask here, so a greyed button and a press on it agree.
  // An empty answer means it may be asked for.
  if (action == Session::ALLIANCE && s.atWar) return "You are at war: make peace first";
  if (action == Session::WAR && s.allied) return "You are allied: end the alliance first";
  if (action == Session::RECON && s.reconUnderway) return "Recon mission already in progress";
  return {};
}

}  // namespace

void DiplomacyPages::players() {
  const Session& session = *view.sim.session;
  if (!session.live() || !session.vsMode()) return;
  view.pages->heading("Players");
  bool any = false;
  for (const Session::Player& other : session.roster()) {
    if (other.who != Session::Player::OTHER) continue;
    player(other);
    any = true;
  }
  view.pages->text(
      any ? "Alliances share what you've discovered. Invitations reach players while they're online."
          : "Other players show here while they're online. You don't need to meet them to ally or go to war.",
      Tone::PLAIN, false, 11);
}

void DiplomacyPages::player(const Session::Player& other) {
  const Session& session = *view.sim.session;
  const Session::Standing s = session.standing(other.seat);
  const Argb color = playerColor(other.seat);
  // The mask drops the colour's own alpha and 0x1C takes its place, which leaves a faint tint of
  // the player's colour.
  LedgerRow row(view, 0x1C000000 | (color & 0xFFFFFF), 138);
  if (!row.visible()) return;
  const float room = row.width() - 28;
  const bool asks = s.invites || s.offersPeace || s.offersCharts || s.offersCohabitation;
  row.title(other.civilization.empty() ? "Unnamed Civilization" : other.civilization, 14, 22, 14, room,
            s.atWar ? Tone::BAD : color);
  row.text(other.name + " · " + statusText(s), 14, 41, 11, room, asks ? Tone::ATTENTION : Tone::CLEAR);

  // Two columns with 14 at each side and 10 between make the 38. A row of 300 gives w = 131 and
  // right = 155, ending at 286; a row of 400 would give 181 and is held to 170.
  const float w = std::min(170.0f, (row.width() - 38) / 2), left = 14, right = left + w + 10;
  const auto button = [&](Session::VsAction action, Icon::Id icon, bool lit, float from, float top,
                          float to) {
    const bool enabled = refusal(action, s).empty();
    // Action and seat share one number: action 2 for seat 7 is 607 past PLAYER_DEAL, read back as
    // 607 / 300 = 2 and 607 % 300 = 7. Seats must therefore stay below SEATS.
    row.button(int(Cmd::PLAYER_DEAL) + SEATS * action + other.seat,
               {session.actionText(action, other.seat), icon, lit, enabled}, from, top, to, top + 34);
  };
  button(Session::ALLIANCE, Icon::FLAG, s.invites, left, 54, left + w);
  button(Session::WAR, s.atWar ? Icon::FLAG : Icon::SHIELD, s.offersPeace, right, 54, right + w);
  // In war the recon button fills the second line, so charts and cohabitation can't be pressed.
  if (s.atWar) return button(Session::RECON, Icon::CHART, false, left, 94, right + w);
  button(Session::CHARTS, Icon::STAR, s.offersCharts, left, 94, left + w);
  button(Session::COHABITATION, Icon::DOME, s.offersCohabitation, right, 94, right + w);
}

bool DiplomacyPages::ends(int id) const {
  const int deal = id - Cmd::PLAYER_DEAL;
  // Must come before the division: -1 / SEATS is 0 and would pass for action 0.
  if (deal < 0 || deal >= PLAYER_DEALS) return false;
  const Session::Standing s = view.sim.session->standing(deal % SEATS);
  switch (deal / SEATS) {
    case Session::ALLIANCE: return s.allied;
    case Session::CHARTS: return s.charts;
    case Session::COHABITATION: return s.cohabitation;
    // At peace this button starts a war and so ends the peace; in war it ends nothing worth
    // keeping.
    case Session::WAR: return !s.atWar;
    default: return false;
  }
}

void DiplomacyPages::dealWithPlayer(int deal) {
  Session& session = *view.sim.session;
  const auto action = Session::VsAction(deal / SEATS);
  // The standing is read afresh, as it may have changed since the button was drawn.
  const std::string_view why = refusal(action, session.standing(deal % SEATS));
  if (!why.empty()) return view.say(why);
  session.act(action, deal % SEATS);
}
