// Versus games as their players meet them, the host's own among them: what the host says of the others, and
// what is asked of it.
#include <array>

#include "civ/rules/save/civ_name.h"
#include "net/game/coop.h"
#include "net/game/territory.h"
#include "net/game/versus/diplomacy.h"
#include "net/game/versus/vs_game.h"
#include "net/link/player_names.h"
#include "store/text.h"

// True means that the message was dealt with here. The standings get it first, then the table by
// kind; outside versus mode nothing is taken.
bool Coop::heardOfPlayers(std::string_view kind, const std::string& body) {
  struct Row {
    std::string_view kind;
    void (Coop::*hear)(const std::string& body);
  };
  static constexpr std::array ROWS = {
      Row{"EV", &Coop::told},
      Row{"CIV_NAMES", &Coop::civilizationNames},
      Row{"VS_TERR", &Coop::territories},
      Row{"ALLY_DISCOVER", &Coop::discovered},
      Row{"RECON_CHARGE", &Coop::charged},
  };
  if (!vsMode()) return false;
  if (standings.hear(kind, body)) return true;
  const auto row = std::ranges::find(ROWS, kind, &Row::kind);
  if (row == ROWS.end()) return false;
  (this->*row->hear)(body);
  return true;
}

// ---- news

void Coop::civilizationNames(const std::string& body) {
  // The message replaces the whole list, so a seat that it leaves out loses its name.
  civNames.clear();
  for (const std::string_view line : splitText(body, "\n")) {
    const auto fields = splitText(line, "\t", 2);
    const auto seat = Net::seatIn(fields[0]);
    if (!seat || fields.size() < 2) continue;
    const std::string& name = civNames[*seat] = CivName::safe(fields[1]);
    // The player's own civilization takes the name too, unless cleaning left nothing of it; then
    // it keeps the one it has.
    if (*seat == net->mySeat && sim.game.civ && !name.empty()) sim.game.civ->civName = name;
  }
}

void Coop::territories(const std::string& body) {
  const Game& game = sim.game;
  // Without a galaxy there is no number of systems to check against, so the list becomes empty.
  // Before there is a civilization, -1 stands in for its home.
  territory = game.galaxy
                  ? readTerritories(body, int(game.galaxy->systems.size()), game.civ ? game.civ->homeSys : -1)
                  : std::vector<PlayerTerritory>();
}

void Coop::discovered(const std::string& body) {
  if (!sim.game.civ) return;
  // Numbers that can't be read or lie outside the galaxy are skipped, and the others still count.
  for (const std::string_view part : splitText(body, ","))
    if (int32_t system; readInt(trimmed(part), system) && inGalaxy(system)) sim.game.civ->seen.insert(system);
}

void Coop::charged(const std::string& body) {
  const auto fields = splitText(body, "\t");
  VsGame::Charge charge;
  // All four amounts have to be readable before any is applied, so a broken message never charges
  // a part.
  if (fields.size() < 4 || !sim.game.civ || !readDouble(fields[0], charge.warships) ||
      !readDouble(fields[1], charge.credits) || !readDouble(fields[2], charge.volatiles) ||
      !readDouble(fields[3], charge.structurals))
    return;
  charge.applyTo(*sim.game.civ);
  ++charges;
}

// ---- requests

std::string Coop::actionText(VsAction action, int seat) const {
  // Only reconnaissance has texts of its own, for a mission underway and for a map already there;
  // other labels come from the request that fits the standing.
  const Standing now = standing(seat);
  if (action == RECON && now.reconUnderway) return "In progress";
  if (action == RECON && !now.reconStatus.empty()) return "Refresh map";
  return std::string(VsRequest::of(action, now).label);
}

void Coop::act(VsAction action, int seat) {
  if (!vsMode() || seat < 0 || seat == net->mySeat) return;
  // Chosen before asking, because a host decides at once and the standing may then differ. The
  // toast thus belongs to the button that was pressed.
  const VsRequest& request = VsRequest::of(action, standing(seat));
  ask(request, seat);
  if (!request.toast.empty()) sim.toast(std::string(request.toast));
}
