// Who plays, and with which civilization.
#include "net/game/versus/vs_game.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/events/great_events.h"
#include "civ/rules/save/civ_name.h"
#include "net/game/line_check.h"
#include "net/game/versus/spawn.h"
#include "net/link/admission.h"
#include "net/link/player_names.h"
#include "net/link/session.h"
#include "platform/platform.h"
#include "sandbox/sim_view.h"
#include "store/text.h"
#include "world/galaxy/players_homes.h"

// ---- a player

int VsProfile::seat() const { return host() ? 0 : connected() ? peer->seat : -1; }

std::string VsProfile::empireName() const {
  const std::string own = CivName::safe(civ->civName);
  return Net::clean(own.empty() ? name : own);
}

// The hue comes from the token alone, so a player keeps its colour after a change of name or seat.
// A hash of 900 gives x = 1.5, so sector 1 with f = 0.5, and the channels come out as 166, 247 and
// 84.
Argb VsProfile::color() const {
  constexpr float VALUE = 0.97f, SATURATION = 0.66f;
  constexpr int32_t HUES = 3600;
  // The remainder of a negative hash is negative; adding HUES and taking it again brings -1 to
  // 3599, so x stays within the six sectors.
  const float x = float((utf16Hash(token) % HUES + HUES) % HUES) / float(HUES) * 6, f = x - std::floor(x);
  const float v = VALUE, p = v * (1 - SATURATION), q = v * (1 - SATURATION * f),
              t = v * (1 - SATURATION * (1 - f));
  const float sectors[6][3] = {{v, t, p}, {q, v, p}, {p, v, t}, {p, q, v}, {t, p, v}, {v, p, q}};
  const auto& rgb = sectors[std::clamp(int(x), 0, 5)];
  const auto channel = [](float part) { return Argb(part * 255 + 0.5f); };
  return 0xFF000000 | channel(rgb[0]) << 16 | channel(rgb[1]) << 8 | channel(rgb[2]);
}

// ---- finding them

VsProfile* VsGame::bySeat(int seat) {
  // Everybody who is away has seat -1, so a search for -1 could find one of them; the test below
  // turns that into null.
  const auto found = std::ranges::find(profiles, seat, &VsProfile::seat);
  return seat < 0 || found == profiles.end() ? nullptr : &*found;
}

// An empty token would match a forgotten record, so tokens from outside go through validToken()
// first.
VsProfile* VsGame::byToken(std::string_view token) {
  const auto found = std::ranges::find(profiles, token, &VsProfile::token);
  return found == profiles.end() ? nullptr : &*found;
}

// The identity alone isn't enough: a second connection with the same token must not act for the
// player whose record holds another peer.
VsProfile* VsGame::forPeer(const Net::Peer& peer) {
  VsProfile* player = byToken(peer.identity);
  return player && player->peer.get() == &peer ? player : nullptr;
}

// Lower-case hexadecimal digits in groups of 8, 4, 4, 4 and 12. Neither HOST nor the empty token
// of a forgotten record has this form, so no peer can join under them.
bool VsGame::validToken(std::string_view token) {
  constexpr std::string_view FORM = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";
  return std::ranges::equal(token, FORM, [](char c, char form) {
    return form == '-' ? c == '-' : (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f');
  });
}

double VsGame::day() const { return sim.game.civ ? sim.game.civ->day : 0; }

// The lesser token goes first, so both orders of the arguments give one key. The tables are
// searched by this text, and a pair stored the other way round would not be found.
std::string VsGame::key(const VsProfile& a, const VsProfile& b) {
  return a.token < b.token ? way(a, b) : way(b, a);
}

std::set<std::string> VsGame::faction(std::string_view token) const {
  if (std::ranges::find(profiles, token, &VsProfile::token) == profiles.end()) return {};
  std::set<std::string> members{std::string(token)};
  // Passes are repeated until one adds nobody, as a pair may come up before either side is known.
  // With A~B and B~C, starting from C, the first pass adds B, the second A, and the third ends it.
  for (size_t before = 0; before != members.size();) {
    before = members.size();
    for (const std::string& pair : alliances) {
      const size_t middle = pair.find('~');
      const std::string a = pair.substr(0, middle), b = pair.substr(middle + 1);
      if (members.contains(a)) members.insert(b);
      if (members.contains(b)) members.insert(a);
    }
  }
  return members;
}

std::set<int> VsGame::homes() const {
  std::set<int> systems;
  for (const VsProfile& player : profiles)
    if (!player.forgotten()) systems.insert(player.civ->homeSys);
  // Players whose civilization couldn't be read have no profile, yet their systems still count as
  // homes.
  for (const auto& [system, line] : unreadHomes) systems.insert(system);
  return systems;
}

// ---- they come and go

bool VsGame::isNew(const Net::Peer& peer) { return validToken(peer.identity) && !byToken(peer.identity); }

// Where the friend lives whom a new player wants to have near; -1 when there is none who allows it.
int VsGame::friendsHome(std::string_view name) const {
  const auto called = [wanted = lower(name)](const VsProfile& p) { return lower(p.name) == wanted; };
  const auto found = std::ranges::find_if(profiles, called);
  // A forgotten record has an empty name, which an empty wish would match.
  if (name.empty() || found == profiles.end()) return -1;
  const auto& prefs = sim.store().getSharedPreferences(SaveSlots::STORE);
  // The host's consent is a stored preference, a guest's comes with its connection. A friend who
  // is away therefore can't be chosen.
  const bool allowed = found->host() ? prefs.getBoolean("allowVsNearbySpawns", false)
                                     : found->connected() && found->peer->allowNearby;
  return allowed ? found->civ->homeSys : -1;
}

std::shared_ptr<Civ> VsGame::founded(const Net::Peer& peer) {
  std::vector<const Civ*> others;
  for (const VsProfile& player : profiles) others.push_back(player.civ.get());
  // A -1 for nobody's view does no harm in this set, as no system has that index.
  std::set<int> watched{sim.game.here() ? sim.game.currentSystem->index : -1};
  for (const Net::PeerPtr& other : net.peers) watched.insert(other->viewSystem);
  for (const auto& [system, line] : unreadHomes) watched.insert(system);
  const auto civ = VsSpawn(sim.game.galaxy, others, watched).found(peer.species, friendsHome(peer.spawnName));
  if (!civ) return nullptr;
  // Computer rivals take part in everybody's game or in nobody's.
  if (const auto& host = sim.game.civ) civ->rivalsPlaced = host->rivalsPlaced && host->rivals.empty();
  // The newcomer starts on the host's day, not on day 0, and its later states are measured against
  // this by follows().
  civ->day = day();
  civ->fog = true;
  civ->seen.insert(civ->homeSys);
  sim.forgetSystem(sim.game.galaxy->systems[size_t(civ->homeSys)]);  // it has a home now
  return civ;
}

VsProfile* VsGame::join(const Net::PeerPtr& peer) {
  if (!validToken(peer->identity)) return nullptr;
  VsProfile* player = byToken(peer->identity);
  if (player) {
    // A record in use by another open connection is not handed over. Once verified, it goes only
    // to a verified peer.
    const bool taken = player->connected() && player->peer != peer;
    if (taken || (player->verified && !peer->verified)) return nullptr;
  } else {
    const auto lost = std::ranges::find(unread, peer->identity, &Unread::token);
    if (lost != unread.end() && lost->verified && !peer->verified) return nullptr;
    // The founding comes before anything is given up: if there is no place for a home, the unread
    // text stays where it was.
    const auto civ = founded(*peer);
    if (!civ) return nullptr;
    if (lost != unread.end()) {
      sim.toast(lost->name + "'s civilization can't be read: a new one begins. The old text is kept");
      keepText(*lost);
      unread.erase(lost);
    }
    // A forgotten record is used again before the deque grows. Growing at the end leaves
    // references to the other records valid.
    const auto free = std::ranges::find_if(profiles, &VsProfile::forgotten);
    player = free == profiles.end() ? &profiles.emplace_back() : &*free;
    *player = {.token = peer->identity, .civ = civ, .name = peer->name, .species = civ->species};
    Net::newcomer(net, *peer);
    VantrelLog::log(
        "INFO", "VS",
        "Founded new civilization for " + peer->name + " at system " + std::to_string(civ->homeSys));
  }
  if (const auto& host = sim.game.civ) catchUp(*player->civ, *host);
  charged.erase(player->token);
  player->peer = peer;
  player->name = peer->name;
  player->territory.reset();
  // Once set, this stays set, so a later visit can't lower what the record asks for.
  player->verified |= peer->verified;
  peer->species = player->species;
  persist();
  return player;
}

void VsGame::welcome(VsProfile& player) {
  for (auto* sent : {&sentTerritory, &sentFog}) sent->erase(player.seat());  // to who had the seat before
  publishCivilizationNames();
  shareDiscovery(player);
  publishAlliances();
  publishTreaties();
  publishWars();
  publishReconState();
}

// Its player has done nothing yet that would be missed.
static bool untouched(const Civ& civ) {
  // This also makes sure that there is exactly one colony before the first is read below.
  if (!civ.civName.empty() || civ.craftSeq || civ.colonies.size() != 1 || civ.researched != Civ().researched)
    return false;
  const Colony& home = civ.colonies[0];
  // A fresh civilization of the same species on the same world shows which farm level it began
  // with, since that needn't be zero.
  const auto founded = Civ::found(nullptr, home.sys, home.sysName, home.world, home.type, civ.species);
  return home.farmLevel == founded->colonies[0].farmLevel && !home.mineLevel && !home.telescope &&
         std::ranges::all_of(civ.slotTech, [](int tech) { return tech < 0; }) && civ.craft.empty() &&
         civ.starships.empty() && civ.worldOps.empty() && civ.docks.empty() && civ.vessels.empty() &&
         civ.sites.empty() && civ.freight.empty() && civ.warFleet == 0;
}

// Removes the player from all tables of relations, offers and missions, then empties the record in
// place for the next newcomer. The token and the home are read before the record is overwritten,
// so that step has to stay last.
void VsGame::forget(VsProfile& player) {
  const auto names = [token = player.token](const std::string& key) { return key.find(token) != key.npos; };
  // In an offer the player may be the one asked or the one who proposed, so both sides are
  // searched.
  const auto either = [&names](const auto& entry) { return names(entry.first) || names(entry.second); };
  for (auto* pairs : {&alliances, &wars, &charts, &cohab, &attacks}) std::erase_if(*pairs, names);
  for (auto* offers : {&allianceInvites, &chartOffers, &cohabOffers, &peaceOffers})
    std::erase_if(*offers, either);
  std::erase_if(reconMissions, [&](const Recon::Mission& m) { return names(m.key); });
  std::erase_if(reconIntel, [&](const Recon::Intel& i) { return names(i.key); });
  std::erase_if(reconCooldown, [&](const auto& entry) { return names(entry.first); });
  charged.erase(player.token);
  forgotten.push_back(player.token);
  emptyHomes += PlayersHome{player.civ->homeSys, player.species, player.civ->homeWorld}.line();
  // The civilization must never be null, so a blank one takes its place. Its home of -1 keeps it
  // from claiming a system when the next player is founded.
  player = {.token = {}, .civ = std::make_shared<Civ>(), .name = {}};
  player.civ->homeSys = -1;
}

void VsGame::left(const Net::Peer& peer) {
  VsProfile* player = forPeer(peer);
  if (!player) return;
  // This comes before the text is cleared and before untouched() judges the player, or its last
  // deeds would be overlooked.
  if (player->waits) takeState(*player);  // its last
  player->peer = nullptr;
  // receiveState() ignores a text equal to this one. With it cleared, a returning player's first
  // state is read even if nothing has changed.
  player->state.clear();
  for (auto* offers : {&allianceInvites, &chartOffers, &cohabOffers}) offers->erase(player->token);
  // A faction of one means no allies. Someone with an ally keeps the record even without having
  // done anything.
  if (untouched(*player->civ) && faction(player->token).size() == 1) forget(*player);
  persist();
  publishAlliances();
  publishTreaties();
  publishWars();
  publishReconState();
  publishCivilizationNames();
}

// ---- its civilization, which each player runs by itself

void VsGame::receiveState(const Net::Peer& peer, std::string text) {
  constexpr size_t LONGEST = 2'000'000;
  VsProfile* player = forPeer(peer);
  // Only the latest text is kept: a newer one replaces one that is still waiting, and a repeated
  // one causes no work.
  if (!player || utf16Length(text) > LONGEST || text == player->state) return;
  player->state = std::move(text);
  player->waits = true;
}

namespace {

bool inGalaxy(const std::set<int>& systems, int count) {
  // The set is sorted, so its two ends speak for the rest: with 10 systems, {3, 9} passes and {3,
  // 10} doesn't.
  return systems.empty() || (*systems.begin() >= 0 && *systems.rbegin() < count);
}

bool soundStocks(const Civ& civ) {
  constexpr double MOST = 1e16, LEAST = -0.001;
  for (size_t r = 0; r < civ.res.size(); ++r) {
    const double least = r == Civ::CREDITS ? -MOST : LEAST;  // players may have debts
    // Written as a negated range so that NaN is refused too, since every comparison with it is
    // false.
    if (!(civ.res[r] >= least && civ.res[r] <= MOST)) return false;
  }
  return civ.warFleet >= 0 && civ.warFleet <= MOST && civ.fleetPower >= 0 && civ.fleetPower <= MOST;
}

// The same civilization, a little later.
bool follows(const Civ& civ, const Civ& before) {
  // With day 100 on record, a state from day 98 up to day 10100 is accepted.
  constexpr double BACK = 2, AHEAD = 10'000;  // days
  return civ.homeSys == before.homeSys && civ.homeWorld == before.homeWorld &&
         civ.species == before.species && civ.day >= before.day - BACK && civ.day <= before.day + AHEAD;
}

}  // namespace

// Replaces the host's copy of a civilization with the one its player reports. The text is parsed,
// loaded and checked first; whatever fails leaves the former civilization in place. Then what only
// the host knows is merged in, and the new one takes over.
void VsGame::takeState(VsProfile& player) {
  // Cleared before the reading, so a refused text isn't tried again every frame.
  player.waits = false;
  const auto& galaxy = sim.game.galaxy;
  const int systems = int(galaxy->systems.size());
  std::shared_ptr<Civ> civ;
  std::vector<Charge> underWay;  // booked here, and not yet there when this was told
  try {
    const KeyedLines lines = KeyedLines::parse(player.state);
    checkLines(lines, {}, systems, LARGEST_CIVILIZATION);
    const std::vector<Charge>& all = charged[player.token];
    const auto fields = splitText(lines.text("charged"), "\t");  // older copies don't say
    // The copy tells how many charges it has already taken in. With 5 booked and 3 there, the last
    // 2 are applied again below; without a usable number none are, so nothing is charged twice.
    if (int32_t there;
        fields.size() > 1 && readInt(fields[1], there) && there >= 0 && there < int(all.size()))
      underWay.assign(all.begin() + there, all.end());
    civ = Civ::load(player.state, galaxy);
  } catch (const Refused& why) {
    return Log::w("VantrelVS", "the state of " + player.name, why.what());
  }
  const Civ& before = *player.civ;
  if (!civ || !follows(*civ, before) || !soundStocks(*civ) || !inGalaxy(civ->seen, systems) ||
      !inGalaxy(civ->visited, systems))
    return;
  // What the host had recorded as seen or visited stays so, even if this state was written before
  // its player's copy heard of it.
  civ->seen.insert(before.seen.begin(), before.seen.end());
  civ->visited.insert(before.visited.begin(), before.visited.end());
  civ->civName = before.civName;  // that is changed by renameCiv alone
  for (const Charge& charge : underWay) charge.applyTo(*civ);
  std::ranges::move(studiedAnomalies(*civ), std::back_inserter(found));
  // From here on, before may refer to a civilization that no longer exists, so everything taken
  // from it has to be copied above.
  player.civ = civ;
  player.territory.reset();
  constexpr int64_t SAVE_EVERY = 30'000;
  // States arrive as the game runs, so they alone ask for a save only when the last is 30 seconds
  // old. Other changes call persist() at once.
  if (kx_time_uptime_ms() >= lastSaveMs + SAVE_EVERY) persist();
}

bool VsGame::renameCiv(VsProfile& player, std::string_view name) {
  if (!CivName::valid(name)) return false;
  player.civ->civName = CivName::safe(name);
  // The stored text may be out of date after the change, so it is dropped before the territory is
  // shared.
  player.territory.reset();
  persist();
  publishCivilizationNames();
  shareTerritory();
  return true;
}

void VsGame::frame(int64_t now) {
  constexpr int64_t GATHER = 1000;
  // At most one waiting state is read per frame, which spreads the cost of loading. turn carries
  // on after the last player looked at, so with three waiting each gets its turn within three
  // frames, and nobody who reports often can hold up the others.
  for (size_t i = 0; i < profiles.size(); ++i) {
    VsProfile& player = profiles[turn++ % profiles.size()];
    if (!player.waits) continue;
    takeState(player);
    break;
  }
  // The number of systems seen stands for the set: a change in it means that allies have something
  // to hear.
  for (VsProfile& player : profiles)
    if (player.civ->seen.size() != player.shared) shareDiscovery(player);
  // With the host's own game: a crash takes all players back to one moment.
  if (unsaved && now >= lastSaveMs + GATHER) sim.saveGame();
}
