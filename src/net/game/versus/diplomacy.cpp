/*
 * Decides what players ask of one another by changing the sets and maps in VsGame. An agreement
 * goes from offer to accept to end, and peace likewise needs a proposal from one side and consent
 * from the other, while war takes only one side. Requests are checked against how the two stand
 * before anything is changed; agreements and wars are then persisted before they are published. A
 * table at the end ties message kinds and button labels to these functions: the host looks a row
 * up by its kind, a button by the current standing.
 */
#include "net/game/versus/diplomacy.h"

#include <algorithm>
#include <array>

#include "civ/rules/civ.h"
#include "net/game/versus/recon.h"
#include "net/game/versus/vs_game.h"
#include "net/link/player_names.h"
#include "platform/platform.h"

namespace VsDiplomacy {

namespace {

constexpr double CHARTS_PRICE = 150;  // credits, for who accepts

using Tokens = std::set<std::string>;
using Offers = std::map<std::string, std::string>;

// Where a kind of agreement is kept, and what is said about it.
struct Terms {
  // Pointers to members of VsGame, so that offer, accept and end each need just one body for all
  // the kinds of agreement.
  Tokens VsGame::*made;
  Offers VsGame::*offers;
  void (VsGame::*publish)();
  std::string_view offered, agreed, agreedHere;
};
// Indexed by Bond, so the rows have to stay in the order of that enum.
constexpr std::array<Terms, 3> TERMS{{
    {&VsGame::alliances, &VsGame::allianceInvites, &VsGame::publishAlliances, "Alliance invitation from ",
     "Alliance formed with ", "Alliance formed"},
    {&VsGame::charts, &VsGame::chartOffers, &VsGame::publishTreaties, "Shared star charts offer from ",
     "Star charts shared with ", "Star charts shared"},
    {&VsGame::cohab, &VsGame::cohabOffers, &VsGame::publishTreaties, "Cohabitation treaty offer from ",
     "Cohabitation agreed with ", "Cohabitation treaty agreed"},
}};

// Players ally; their civilizations do the rest.
std::string nameFor(Bond bond, const VsProfile& player) {
  return bond == ALLIANCE ? Net::clean(player.name) : player.empireName();
}

// The map goes from recipient to the token of whoever offered, so a player has one pending offer
// of a kind, and a newer one from somebody else replaces it. Peace offers pass the key of the pair
// as "to" instead.
bool offers(const Offers& all, const std::string& to, const VsProfile& from) {
  const auto offer = all.find(to);
  return offer != all.end() && offer->second == from.token;
}

// An offer that a third player made to the same recipient stays.
void drop(Offers& all, const VsProfile& to, const VsProfile& from) {
  if (offers(all, to.token, from)) all.erase(to.token);
}

void changed(VsGame& game, const Terms& terms) {
  game.persist();
  (game.*terms.publish)();
  game.shareTerritory();
}

}  // namespace

// ---- agreements

void offer(VsGame& game, Bond bond, VsProfile& from, VsProfile& to) {
  const Terms& terms = TERMS[bond];
  if (&from == &to || to.seat() < 0 || game.atWar(from, to)) return;
  // VsGame::key has to give the same text whichever player comes first: here the offering player
  // is first, in accept the accepting one.
  if ((game.*terms.made).contains(VsGame::key(from, to))) return;
  // Repeating a pending offer ends here, so the other player isn't told again.
  if (offers(game.*terms.offers, to.token, from)) return;
  (game.*terms.offers)[to.token] = from.token;
  (game.*terms.publish)();
  game.tell(to, std::string(terms.offered) + nameFor(bond, from));
}

void accept(VsGame& game, Bond bond, VsProfile& by, VsProfile& of) {
  const Terms& terms = TERMS[bond];
  if (game.atWar(by, of) || !offers(game.*terms.offers, by.token, of)) return;
  if (bond == CHARTS) {
    // Checked before the offer is erased: with 149 credits the player is told the price and can
    // still accept later, with 150 the charts are paid for. Only the accepting side pays.
    if (by.civ->res[Civ::CREDITS] < CHARTS_PRICE)
      return game.tell(by, "Shared star charts needs " + Civ::fmt(CHARTS_PRICE) + " credits");
    game.applyCharge(by, {.credits = -CHARTS_PRICE});
  }
  (game.*terms.offers).erase(by.token);
  (game.*terms.made).insert(VsGame::key(by, of));
  if (bond == CHARTS) {
    game.revealTwoJumpCharts(by, of);
    game.revealTwoJumpCharts(of, by);
  }
  if (bond == ALLIANCE) {
    VantrelLog::log("INFO", "Diplomacy", "Alliance formed between " + by.name + " and " + of.name);
    game.shareDiscovery(by);
    game.shareDiscovery(of);
  }
  changed(game, terms);
  for (const auto& [to, with] : {std::pair(&by, &of), std::pair(&of, &by)})
    game.tell(*to,
              to->host() ? std::string(terms.agreedHere) : std::string(terms.agreed) + nameFor(bond, *with));
}

void end(VsGame& game, Bond bond, VsProfile& by, VsProfile& with) {
  const Terms& terms = TERMS[bond];
  // Needs no consent from the other player. Erasing yields 0 when nothing was agreed, and then
  // nothing is saved or published.
  if ((game.*terms.made).erase(VsGame::key(by, with))) changed(game, terms);
}

// ---- war and peace

void declareWar(VsGame& game, VsProfile& from, VsProfile& to, bool alliances) {
  if (&from == &to) return;
  const Tokens attackers = alliances ? game.faction(from.token) : Tokens{from.token};
  const Tokens attacked = alliances ? game.faction(to.token) : Tokens{to.token};
  // Every pair is collected and checked before the first change, so that one bad pair calls off
  // the whole declaration instead of leaving half a war. Two attackers against three attacked make
  // six pairs.
  std::vector<std::pair<VsProfile*, VsProfile*>> pairs;
  for (const std::string& one : attackers)
    for (const std::string& other : attacked) {
      VsProfile *a = game.byToken(one), *b = game.byToken(other);
      if (!a || !b) return;
      // Both sides can contain the same player when the two are in one alliance, hence the
      // comparison of a with b.
      if (a == b || game.allied(*a, *b))
        return game.tell(from, "No war was declared: " + to.empireName() + " belongs to your alliance");
      pairs.emplace_back(a, b);
    }
  bool news = false;
  for (const auto& [a, b] : pairs) {
    const std::string key = VsGame::key(*a, *b);
    // Stays false if all pairs were at war already; then nothing is announced again.
    news |= game.wars.insert(key).second;
    // The war itself has one key for both sides, while this entry keeps the direction, from
    // attacker to attacked.
    game.attacks.insert(VsGame::way(*a, *b));
    // War ends charts and cohabitation, and the offers of them in both directions. Alliances need
    // no such step, since allied pairs were turned away above.
    for (const Terms& treaty : {TERMS[CHARTS], TERMS[COHABITATION]}) {
      (game.*treaty.made).erase(key);
      drop(game.*treaty.offers, *a, *b);
      drop(game.*treaty.offers, *b, *a);
    }
  }
  if (!news) return;
  game.peaceOffers.clear();
  game.persist();
  game.publishTreaties();
  game.publishWars();
  game.publishReconState();
  game.shareTerritory();
  const std::string side = alliances ? "'s alliance" : "";
  game.announce(from.empireName() + side + " declared war on " + to.empireName() + side);
}

void proposePeace(VsGame& game, VsProfile& from, VsProfile& to) {
  if (!game.atWar(from, to)) return;
  const std::string key = VsGame::key(from, to);
  if (offers(game.peaceOffers, key, from)) return;
  // Kept by pair, so a war has one proposal at a time; one from the other side takes its place.
  game.peaceOffers[key] = from.token;
  game.publishWars();
  game.tell(to, "Peace proposal from " + Net::clean(from.name));
}

void acceptPeace(VsGame& game, VsProfile& by, VsProfile& of) {
  const std::string key = VsGame::key(by, of);
  // The proposal must carry the other player's token, so nobody can accept their own.
  if (!offers(game.peaceOffers, key, of)) return;
  game.peaceOffers.erase(key);
  if (!game.wars.erase(key)) return;
  game.persist();
  game.publishWars();
  game.publishReconState();
  game.shareTerritory();
  game.announce("Peace declared between " + Net::clean(by.name) + " and " + Net::clean(of.name));
}

}  // namespace VsDiplomacy

// ---- the buttons

namespace {

using namespace VsDiplomacy;

// Fixes the bond at compile time, which leaves a plain function of three arguments that fits
// VsRequest::decide.
template <Bond BOND, void (*ACT)(VsGame&, Bond, VsProfile&, VsProfile&)>
void about(VsGame& game, VsProfile& from, VsProfile& to) {
  ACT(game, BOND, from, to);
}

template <bool ALLIANCES>
void war(VsGame& game, VsProfile& from, VsProfile& to) {
  declareWar(game, from, to, ALLIANCES);
}

void survey(VsGame& game, VsProfile& from, VsProfile& to) {
  // A non-empty answer is the reason why no ship left; after a launch the player has been told
  // already.
  if (const std::string why = VsRecon::launch(game, from, to); !why.empty()) game.tell(from, why);
}

// Each kind of agreement has three: to offer it, to accept it, to end it.
enum : size_t { DECLARE = 9, DECLARE_TOGETHER, OFFER_PEACE, ACCEPT_PEACE, SURVEY };

// The order matters: VsRequest::of computes the first nine places from the bond, and the enum
// above names the rest.
constexpr std::array<VsRequest, SURVEY + 1> REQUESTS{{
    {"ALLY_REQ", "Invite", "Alliance invitation sent", about<ALLIANCE, offer>},
    {"ALLY_ACCEPT", "Accept", "Alliance accepted", about<ALLIANCE, accept>},
    {"ALLY_BREAK", "End alliance", "Alliance ended", about<ALLIANCE, end>},
    {"CHARTS_REQ", "Share star charts", "Star charts offer sent", about<CHARTS, offer>},
    {"CHARTS_ACCEPT", "Accept charts (150 cr)", "Star charts response sent", about<CHARTS, accept>},
    {"CHARTS_BREAK", "End star charts", "Star charts ended", about<CHARTS, end>},
    {"COHAB_REQ", "Offer cohabitation", "Cohabitation offer sent", about<COHABITATION, offer>},
    {"COHAB_ACCEPT", "Accept cohabitation", "Cohabitation agreed", about<COHABITATION, accept>},
    {"COHAB_BREAK", "End cohabitation", "Cohabitation ended", about<COHABITATION, end>},
    {"WAR_DECLARE", "Declare war", "", war<false>},
    {"WAR_ALLIANCE", "Declare war", "", war<true>},
    {"PEACE_OFFER", "Offer peace", "Peace offer sent", proposePeace},
    {"PEACE_ACCEPT", "Accept peace", "Peace response sent", acceptPeace},
    {"RECON_LAUNCH", "Map territory", "", survey},
}};

}  // namespace

const VsRequest* VsRequest::find(std::string_view kind) {
  const auto request = std::ranges::find(REQUESTS, kind, &VsRequest::kind);
  return request == REQUESTS.end() ? nullptr : &*request;
}

const VsRequest& VsRequest::of(Session::VsAction action, const Session::Standing& s) {
  const auto next = [](Bond bond, bool made, bool offered) -> const VsRequest& {
    // With cohabitation, bond 2, and an offer from the other player this is 3 * 2 + 1 = 7, the row
    // COHAB_ACCEPT. An agreement already made comes before a pending offer.
    return REQUESTS[3 * size_t(bond) + (made ? 2 : offered ? 1 : 0)];
  };
  switch (action) {
    case Session::ALLIANCE: return next(ALLIANCE, s.allied, s.invites);
    case Session::CHARTS: return next(CHARTS, s.charts, s.offersCharts);
    case Session::COHABITATION: return next(COHABITATION, s.cohabitation, s.offersCohabitation);
    case Session::RECON: return REQUESTS[SURVEY];
    case Session::WAR:
    case Session::ALLIANCE_WAR: break;
  }
  // During a war both war buttons turn into peace buttons, to accept if the other side has
  // proposed, else to propose.
  if (s.atWar) return REQUESTS[s.offersPeace ? ACCEPT_PEACE : OFFER_PEACE];
  return REQUESTS[action == Session::WAR ? DECLARE : DECLARE_TOGETHER];
}
