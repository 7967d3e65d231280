// A versus galaxy outlives its session: what its players have and have agreed on stands beside the host's
// save, under keys that begin with its slot.
#include <algorithm>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/save/save_records.h"
#include "net/game/versus/vs_game.h"
#include "net/link/session.h"
#include "platform/platform.h"
#include "sandbox/sim_view.h"
#include "store/text.h"
#include "world/galaxy/home_system.h"
#include "world/galaxy/players_homes.h"

namespace {

constexpr std::string_view MISSION = "rmis", INTEL = "rintel";

template <class Texts>
std::string joined(const Texts& texts) {
  std::string all;
  for (const std::string& text : texts) (all += all.empty() ? "" : ",") += text;
  return all;
}

// Damaged lines are left out.
template <class Read>
void eachRecord(std::string_view text, Read&& read) {
  for (const std::string_view line : splitText(text, "\n")) {
    // The try block stands inside the loop, so that a damaged record ends its own line and not the
    // reading. What read() did before the exception stays done, which is why the readers in load()
    // add to their list as their last step.
    try {
      LoadLine fields(line);
      if (fields.left() > 0) read(fields);
    } catch (const LoadLine::Damaged&) {}
  }
}

}  // namespace

VsGame::VsGame(SimView& sim, Net::Session& net, Here here) : sim(sim), net(net), here(std::move(here)) {
  load();
}

VsGame::~VsGame() = default;

// ---- reading

void VsGame::load() {
  const Game& game = sim.game;
  // The host comes first and under a fixed token, so that known() finds it when the saved pairs
  // are read. The profile points to the game's own civilization.
  if (game.civ)
    profiles.push_back({.token = std::string(VsProfile::HOST),
                        .civ = game.civ,
                        .name = net.name,
                        .species = game.civ->species});
  lastSaveMs = kx_time_uptime_ms();
  if (game.slotId < 0) return;
  const auto& prefs = sim.store().getSharedPreferences(SaveSlots::STORE);
  const auto text = [&, prefix = SaveSlots::versusKey(game.slotId)](const std::string& key) {
    return prefs.getString(prefix + key);
  };
  const std::string players = text("players"), verified = text("verified"),
                    cooldowns = text("recon.cooldown");
  const std::string homes = text(PlayersHome::KEY);
  // Homes are entered before the players are read, because readPlayer() looks there to learn
  // whether its player's home exists already. The host's is taken out at once, since homesText()
  // writes it from the profile.
  for (const PlayersHome& home : readHomes(homes, *game.galaxy)) unreadHomes[home.system] = home.line();
  if (game.civ) unreadHomes.erase(game.civ->homeSys);
  for (const std::string_view entry : splitText(players, ",")) {
    if (!validToken(entry) || known(entry)) continue;
    const std::string token(entry), name = text("name." + token);
    readPlayer({token, name.empty() ? "Player" : name, text("player." + token),
                verified.find(token) != verified.npos});
  }
  // Pairs are read after the players, because readPairs() drops those with a token it doesn't
  // know.
  alliances = readPairs(text("alliances"), false);
  attacks = readPairs(text("attacks"), true);
  const auto without = [](std::set<std::string> pairs, const std::set<std::string>& barred) {
    std::erase_if(pairs, [&barred](const std::string& pair) { return barred.contains(pair); });
    return pairs;
  };
  // Contradictions are settled in a fixed order: allies aren't at war, and a pair at war has
  // neither charts nor cohab. wars has to be filtered first, so that a war which an alliance has
  // just cancelled doesn't cost the pair its charts.
  wars = without(readPairs(text("wars"), false), alliances);
  charts = without(readPairs(text("charts"), false), wars);
  cohab = without(readPairs(text("cohab"), false), wars);

  eachRecord(text("recon.missions"), [this](LoadLine& line) {
    Recon::Mission m;
    Saved::reconMission(line, m);
    if (!m.key.empty()) reconMissions.push_back(std::move(m));
  });
  eachRecord(text("recon.intel"), [this](LoadLine& line) {
    Recon::Intel i;
    std::string holdings;
    Saved::reconIntel(line, i, holdings);
    i.holdings = Recon::parseHoldings(holdings, int(sim.game.galaxy->systems.size()));
    if (!i.key.empty()) reconIntel.push_back(std::move(i));
  });
  for (const std::string_view line : splitText(cooldowns, "\n")) {
    const auto fields = splitText(line, "\t");
    // A cooldown that isn't a number or has run out is left out. If a key comes twice, the later
    // line counts.
    if (double days; fields.size() > 1 && readDouble(fields[1], days) && days > 0)
      reconCooldown[std::string(fields[0])] = days;
  }
}

void VsGame::readPlayer(Unread player) {
  auto& systems = sim.game.galaxy->systems;
  const auto [civ, lost] = Civ::salvage(player.text, sim.game.galaxy);
  // A civilization that can't be read, or whose home isn't a system of this galaxy, isn't given
  // up: its text waits in unread, and write() stores it again unchanged. With 200 systems, homes 0
  // to 199 are accepted.
  if (!civ || civ->homeSys < 0 || civ->homeSys >= int(systems.size())) {
    unread.push_back(std::move(player));
    return;
  }
  // The old text has to be set aside now: the next write() puts civ->save() under the same player
  // key, without the lost parts.
  if (lost) {
    sim.toast("Parts of " + player.name + "'s civilization are damaged and missing. The old text is kept");
    keepText(player);
  }
  const bool made = unreadHomes.erase(civ->homeSys) > 0;  // with the galaxy
  if (!made) ensureHome(systems[size_t(civ->homeSys)], civ->homeWorld, civ->species);
  profiles.push_back({.token = std::move(player.token),
                      .civ = civ,
                      .name = std::move(player.name),
                      .species = civ->species,
                      .verified = player.verified});
}

// Players whose text couldn't be read count as known, so that their treaties survive loading and
// saving, and their token isn't taken for a forgotten one.
bool VsGame::known(std::string_view token) {
  return byToken(token) || std::ranges::find(unread, token, &Unread::token) != unread.end();
}

std::set<std::string> VsGame::readPairs(std::string_view text, bool directed) {
  std::set<std::string> pairs;
  for (const std::string_view entry : splitText(text, ",")) {
    const auto tokens = splitText(entry, "~");
    if (tokens.size() != 2 || tokens[0] == tokens[1] || !known(tokens[0]) || !known(tokens[1])) continue;
    // Without a direction the smaller token goes first, so "q~b" and "b~q" become the one entry
    // "b~q"; the bool serves as index. A directed pair keeps its order, because q against b is
    // something else than b against q.
    const bool turned = !directed && tokens[1] < tokens[0];
    pairs.insert(std::string(tokens[turned]) + '~' + std::string(tokens[!turned]));
  }
  return pairs;
}

// ---- writing

void VsGame::write(SharedPreferences::Editor& edit, int slot) {
  const auto put = [&, prefix = SaveSlots::versusKey(slot)](const std::string& key, std::string text) {
    edit.putString(prefix + key, std::move(text));
  };
  std::vector<std::string> tokens, verified;
  const auto add = [&](const auto& player, std::string text) {
    tokens.push_back(player.token);
    if (player.verified) verified.push_back(player.token);
    put("player." + player.token, std::move(text));
    put("name." + player.token, player.name);
  };
  // The host is left out, since load() takes that player from the game itself. A forgotten player
  // isn't listed any more either.
  for (const VsProfile& player : profiles)
    if (!player.host() && !player.forgotten()) add(player, player.civ->save());
  for (const Unread& player : unread) add(player, player.text);
  // exchange() empties the list while it is worked through, so the keys are removed once. A token
  // that is known again is passed over, or the removal would hit the texts that add() has just put
  // there.
  for (const std::string& token : std::exchange(forgotten, {}))
    if (!known(token))
      for (const char* kind : {"player.", "name."}) edit.remove(SaveSlots::versusKey(slot) + kind + token);
  put("players", joined(tokens));
  put("verified", joined(verified));
  put(PlayersHome::KEY, homesText());
  put("alliances", joined(alliances));
  put("wars", joined(wars));
  put("attacks", joined(attacks));
  put("charts", joined(charts));
  put("cohab", joined(cohab));

  std::string missions, intel, cooldowns;
  for (const Recon::Mission& m : reconMissions) {
    SaveLine line(missions, MISSION);
    Saved::reconMission(line, m);
  }
  for (const Recon::Intel& i : reconIntel) {
    SaveLine line(intel, INTEL);
    Saved::reconIntel(line, i, Recon::encodeHoldings(i.holdings));
  }
  for (const auto& [key, days] : reconCooldown)
    if (days > 0) SaveLine(cooldowns, key)(days);
  put("recon.missions", std::move(missions));
  put("recon.intel", std::move(intel));
  put("recon.cooldown", std::move(cooldowns));

  // From here on the changes count as saved, so whoever calls write() has to commit the edit.
  unsaved = false;
  lastSaveMs = kx_time_uptime_ms();
}

void VsGame::persistNow() {
  if (sim.game.slotId < 0) sim.saveGame();  // so that it has a slot
  auto edit = sim.store().getSharedPreferences(SaveSlots::STORE).edit();
  write(edit, sim.game.slotId);
  edit.commit();  // a failure is tried again, and the player told, by the store
}

// Whatever is wrong with it, nobody writes over it.
void VsGame::keepText(const Unread& player) {
  // write() puts nothing under "damaged.", so later saves leave this text alone.
  const std::string key = SaveSlots::versusKey(sim.game.slotId);
  auto edit = sim.store().getSharedPreferences(SaveSlots::STORE).edit();
  edit.putString(key + "damaged." + player.token, player.text);
  edit.commit();
}
