// What the host tells the players of a versus game about each other.
#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/save/civ_name.h"
#include "net/game/versus/vs_game.h"
#include "net/link/player_names.h"
#include "net/link/session.h"
#include "sandbox/sim_view.h"
#include "store/text.h"
#include "world/galaxy/players_homes.h"

// ---- to one, or to all

std::vector<VsProfile*> VsGame::present() {
  std::vector<VsProfile*> players;
  // A profile without a seat stays in profiles but is skipped here, so what is built from this
  // covers just the players who are seated now. The pointers lead into profiles and hold no longer
  // than its elements do.
  for (VsProfile& player : profiles)
    if (player.seat() >= 0) players.push_back(&player);
  return players;
}

// The host's player gets the message through the callback given to the constructor. For a guest
// who isn't connected it is dropped, not queued, so whoever returns needs the current state sent
// again.
void VsGame::deliver(const VsProfile& player, std::string_view kind, const std::string& body) {
  if (player.host())
    here(kind, body);
  else if (player.connected())
    player.peer->send(kind, body);
}

void VsGame::tell(const VsProfile& player, const std::string& text) { deliver(player, "EV", text); }

void VsGame::announce(const std::string& text) {
  for (const VsProfile* player : present()) tell(*player, text);
}

template <class Body>
void VsGame::publish(std::string_view kind, Body&& bodyFor) {
  // bodyFor runs once per present player, so one call can give everybody a different text. It runs
  // before deliver() looks at the connection, so a body is built even where it is then dropped.
  for (const VsProfile* player : present()) deliver(*player, kind, bodyFor(*player));
}

// ---- names and treaties

std::string VsGame::homesText() const {
  // No home comes twice: load() and readPlayer() take a home out of unreadHomes once a profile has
  // its system. The lines that remain have no profile, and write() stores this same text, so they
  // survive the next save.
  std::string homes;
  for (const VsProfile& player : profiles)
    if (!player.forgotten())
      homes += PlayersHome{player.civ->homeSys, player.species, player.civ->homeWorld}.line();
  for (const auto& [system, line] : unreadHomes) homes += line;
  return homes;
}

void VsGame::publishHomes() {
  // The capture builds the text once, not per player. emptyHomes is added here and not in
  // homesText(), so the players hear of those homes while write() leaves them out.
  publish("VS_HOMES", [homes = homesText() + emptyHomes](const VsProfile&) { return homes; });
}

void VsGame::publishCivilizationNames() {
  std::string names;
  for (const VsProfile* player : present())
    names += (names.empty() ? "" : "\n") + std::to_string(player->seat()) + '\t' +
             CivName::safe(player->civ->civName);
  publish("CIV_NAMES", [&names](const VsProfile&) { return names; });
}

// A comma follows the last seat too: partners in seats 1 and 3 give "1,3,", and none give an empty
// text. A partner who is absent isn't listed, though the treaty stands.
std::string VsGame::seatsIn(const VsProfile& player, const std::set<std::string>& pairs) {
  std::string seats;
  for (const VsProfile* other : present())
    if (other != &player && pairs.contains(key(*other, player))) seats += std::to_string(other->seat()) + ',';
  return seats;
}

// offers maps the token of who was asked to the token of who asks. Without an offer, or when its
// sender has no profile, the result is -1, and the callers send that number as it is.
int VsGame::seatOf(const std::map<std::string, std::string>& offers, const std::string& to) {
  const auto offer = offers.find(to);
  const VsProfile* from = offer == offers.end() ? nullptr : byToken(offer->second);
  return from ? from->seat() : -1;
}

void VsGame::publishAlliances() {
  publish("ALLY_STATE", [this](const VsProfile& player) {
    return seatsIn(player, alliances) + '\t' + std::to_string(seatOf(allianceInvites, player.token));
  });
}

void VsGame::publishTreaties() {
  publish("TREATY_STATE", [this](const VsProfile& player) {
    // The order of the four fields is fixed. A player who shares charts with seat 1 and has
    // nothing else gets "1,\t-1\t\t-1": the empty list keeps its tab, so that the later fields
    // don't move.
    return seatsIn(player, charts) + '\t' + std::to_string(seatOf(chartOffers, player.token)) + '\t' +
           seatsIn(player, cohab) + '\t' + std::to_string(seatOf(cohabOffers, player.token));
  });
}

void VsGame::publishWars() {
  publish("WAR_STATE", [this](const VsProfile& player) {
    int proposer = -1;
    // peaceOffers holds, for a pair, the token of the one who proposed. Comparing it with the
    // other's token hides a player's own proposal from them: if A proposed to B, B is sent A's
    // seat, and A gets nothing from that pair. Of several proposals the last one found is sent.
    for (const VsProfile* other : present()) {
      const auto offer = peaceOffers.find(key(*other, player));
      if (other != &player && offer != peaceOffers.end() && offer->second == other->token)
        proposer = other->seat();
    }
    return seatsIn(player, wars) + '\t' + std::to_string(proposer);
  });
}

// ---- reconnaissance

const Recon::Intel* VsGame::activeIntel(const VsProfile& viewer, const VsProfile& owner) const {
  // Intel counts just while the two are at war and until it expires, even if its record is still
  // in reconIntel. The pointer leads into that list, so use it before the list changes.
  if (!atWar(viewer, owner)) return nullptr;
  const auto intel = std::ranges::find(reconIntel, way(viewer, owner), &Recon::Intel::key);
  return intel == reconIntel.end() || intel->expired(day()) ? nullptr : &*intel;
}

std::string VsGame::reconLine(const VsProfile& player, const VsProfile& target) const {
  const std::string key = way(player, target);
  const auto mission = std::ranges::find(reconMissions, key, &Recon::Mission::key);
  const auto cooldown = reconCooldown.find(key);
  const bool regroups = cooldown != reconCooldown.end() && cooldown->second > 0;
  const Recon::Intel* intel = activeIntel(player, target);
  const auto inDays = [](std::string_view what, double days) {
    return std::string(what) + " (" + std::to_string(truncInt(std::ceil(days))) + "d)";
  };
  const bool out = mission != reconMissions.end();
  std::string status;
  // The order decides what is shown: a running mission hides a cooldown, and both hide intel. The
  // field after the seat is 1 for the first two and 0 for intel alone. Days are rounded up, so the
  // last hours read "(1d)": 2.3 days of mapping seat 2 give "2\t1\tMapping (3d)".
  if (out)
    status = inDays(mission->state == Recon::Mission::RETURNING ? "Returning damaged" : "Mapping",
                    mission->daysLeft);
  else if (regroups)
    status = inDays("Regrouping", cooldown->second);
  else if (intel)
    status = (intel->outdated(day()) ? "Outdated intel · Day " : "Mapped · Day ") +
             std::to_string(truncInt(std::floor(intel->takenDay)));
  else
    return {};
  return std::to_string(target.seat()) + (out || regroups ? "\t1\t" : "\t0\t") + status + '\n';
}

void VsGame::publishReconState() {
  publish("RECON_STATE", [this](const VsProfile& player) {
    std::string lines;
    for (const VsProfile* target : present())
      if (target != &player) lines += reconLine(player, *target);
    return lines;
  });
}

// ---- territories

namespace {

// Empty without a colony.
std::string territoryLine(const VsProfile& player) {
  const Civ& civ = *player.civ;
  const std::string systems = Recon::encodeHoldings(Recon::playerHoldings(civ));
  if (systems.empty()) return {};
  // The last two fields tell the source: 0 and 0 for live territory, where surveyedLine() puts 1
  // or 2 and the day of the survey. The colour is written as a signed number, so one with its top
  // bit set has a minus sign.
  return player.empireName() + '\t' + std::to_string(int32_t(player.color())) + '\t' +
         std::to_string(civ.homeSys) + '\t' + systems + "\t0\t0\n";
}

std::string surveyedLine(const Recon::Intel& intel, double day) {
  if (intel.holdings.empty()) return {};
  return Net::clean(intel.name) + '\t' + std::to_string(int32_t(intel.color)) + '\t' +
         std::to_string(intel.homeSys) + '\t' + Recon::encodeHoldings(intel.holdings) +
         (intel.outdated(day) ? "\t2\t" : "\t1\t") + std::to_string(truncInt(std::floor(intel.takenDay))) +
         '\n';
}

}  // namespace

bool VsGame::liveTerritoryVisible(const VsProfile& viewer, const VsProfile& owner) const {
  // With fog two agreements are needed: charts, and besides them an alliance or cohab. Charts
  // alone or an alliance alone don't open the live view, and activeIntel() is then asked instead.
  const std::string pair = key(viewer, owner);
  return !net.fog || (charts.contains(pair) && (alliances.contains(pair) || cohab.contains(pair)));
}

void VsGame::shareTerritory() {
  // The host's text is rebuilt in each call, a guest's only while it has none. An empty text
  // counts as one, so a guest without a colony isn't worked out again until something resets
  // territory.
  for (VsProfile& player : profiles)
    if (player.host() || !player.territory) player.territory = territoryLine(player);
  const std::string fog = net.fog ? "1\t0" : "0\t0";
  std::map<int, std::string> territory, fogs;
  for (const VsProfile* viewer : present()) {
    std::string text;
    // Owners come from profiles and not from present(), so the territory of a player who has left
    // can still be seen.
    for (const VsProfile& owner : profiles) {
      if (&owner == viewer) continue;
      if (liveTerritoryVisible(*viewer, owner))
        text += *owner.territory;
      else if (const Recon::Intel* intel = activeIntel(*viewer, owner))
        text += surveyedLine(*intel, day());
    }
    const int seat = viewer->seat();
    const auto sendNew = [&](std::string_view kind, const std::string& body, auto& sent) {
      // An empty text is sent too if the seat's last one was different, or if it had none: that is
      // how a viewer learns that nothing is visible any more.
      if (const auto last = sent.find(seat); last == sent.end() || last->second != body)
        deliver(*viewer, kind, body);
    };
    sendNew("FOG_STATE", fog, sentFog);
    sendNew("VS_TERR", text, sentTerritory);
    territory[seat] = std::move(text);
    fogs[seat] = fog;
  }
  sentTerritory = std::move(territory);  // of those who are there: who returns is told all again
  sentFog = std::move(fogs);
}

// ---- discoveries

namespace {

template <class Systems>
std::string listed(const Systems& systems) {
  std::string text;
  for (const int sys : systems) (text += text.empty() ? "" : ",") += std::to_string(sys);
  return text;
}

}  // namespace

void VsGame::learn(VsProfile& player, const std::set<int>& systems) {
  std::set<int>& seen = player.civ->seen;
  std::vector<int> news;
  // set_difference needs sorted input, which both sets give. Systems {2, 5, 9} against seen {5}
  // leave {2, 9}. Without news the function ends, so sharing the same systems again sends nothing.
  std::ranges::set_difference(systems, seen, std::back_inserter(news));
  if (news.empty()) return;
  seen.insert(news.begin(), news.end());
  if (!player.host()) deliver(player, "ALLY_DISCOVER", listed(news));
}

void VsGame::shareDiscovery(VsProfile& player) {
  for (VsProfile& ally : profiles) {
    if (!allied(player, ally)) continue;
    learn(ally, player.civ->seen);
    learn(player, ally.civ->seen);
  }
  // Taken after the loop, because learn() may have enlarged the player's own set in it.
  player.shared = player.civ->seen.size();
}

void VsGame::revealTwoJumpCharts(VsProfile& receiver, const VsProfile& owner) {
  constexpr int JUMPS = 2;
  const Civ& civ = *owner.civ;
  std::vector<int> from;
  for (const Colony& c : civ.colonies)
    if (c.active && civ.inGalaxy(c.sys)) from.push_back(c.sys);
  // A player without an active colony in the galaxy is charted from the home system. If that lies
  // outside as well, from stays empty.
  if (from.empty() && civ.inGalaxy(civ.homeSys)) from.push_back(civ.homeSys);
  const std::vector<int> jumps = sim.game.galaxy->hops(from, JUMPS);
  std::set<int> near;
  for (size_t sys = 0; sys < jumps.size(); ++sys)
    if (jumps[sys] >= 0) near.insert(int(sys));
  learn(receiver, near);
}

// ---- costs

void VsGame::applyCharge(VsProfile& player, const Charge& charge) {
  // The host's copy of the civilization is charged at once. For a guest the charge is also kept
  // under their token, so it isn't forgotten when deliver() finds nobody connected.
  charge.applyTo(*player.civ);
  if (player.host()) return;
  charged[player.token].push_back(charge);
  std::string body;
  // The order is part of the message, and zeros are sent too, so that each number keeps its place.
  for (const double change : {charge.warships, charge.credits, charge.volatiles, charge.structurals})
    (body += body.empty() ? "" : "\t") += numberText(change);
  deliver(player, "RECON_CHARGE", body);
}

void VsGame::Charge::applyTo(Civ& civ) const {
  if (warships < 0) civ.warFleet = std::max(0.0, civ.warFleet + warships);
  if (warships > 0) Recon::returnShip(civ, civ.fleetPower);
  const auto change = [&civ](int resource, double by) {
    double& stock = civ.res[size_t(resource)];
    // With 30 in stock a change of -50 leaves 0. With a debt of -10 the same change leaves -10,
    // while +25 brings it to 15.
    if (by != 0) stock = std::max(std::min(stock, 0.0), stock + by);  // debts stay, and don't grow
  };
  change(Civ::CREDITS, credits);
  change(Civ::VOLATILES, volatiles);
  change(Civ::STRUCTURALS, structurals);
}
