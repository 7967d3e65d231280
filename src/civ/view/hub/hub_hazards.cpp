// The deadly stars off the hyperlanes, and the player's rigs there.
#include <cmath>
#include <utility>

#include "civ/rules/fleet/hazard_missions.h"
#include "civ/rules/launches/base_ships.h"
#include "civ/rules/words.h"
#include "civ/view/commands.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hub/hub_card.h"
#include "world/catalogue/magnetars.h"

namespace {

// The order of the filter buttons: HUB_FILTER + i comes back through HubCard::command() as
// hub.hazardFilter.
enum Filter : int { ALL, CHARTED, MINING };
constexpr size_t MOST = 300;

}  // namespace

void HubCard::sortHazards() {
  const Civ& civ = view.civ();
  // Stores today and compares it with the day stored before. At day 12.4 and again at 12.9 it is
  // 12, so the order stays; at 13.0 the stars are sorted again. The -1 at the start makes the
  // first call sort.
  if (std::exchange(sortedOn, int64_t(std::floor(civ.day))) == int64_t(std::floor(civ.day))) return;
  hazards = Hazard::byDistance(civ);
}

void HubCard::hazardsPage() {
  const Civ& civ = view.civ();
  // Before the heading, which counts what this fills in.
  sortHazards();
  heading("Hazard stars · " + std::to_string(hazards.size()));
  paragraph(
      "Deadly stars off the hyperlanes. Nothing can live there, but their worlds can be mined. A crewed star "
      "base sends hardened satellites straight across open space: survey a star first, then send mining "
      "rigs. "
      "Every arrival risks the craft, and the star keeps chipping away at rigs, but the hauls are huge. "
      "Magnetars (violet rings on the map) kill any craft inside their field, but each one guards a "
      "world-sized prize: Faraday Hulls (Ascendant Age) let your star bases reach it, but the field slowly "
      "wears your rigs down and a starquake destroys everything you have in the system.",
      0xBBFFFFFF);
  // Names just the first step that is missing; with both technologies there is no hint.
  if (!civ.has(Tech::HAZARD_NAVIGATION))
    paragraph("Research Hazard Navigation (Orbiters, needs Star Base and Radiation Hardening) to reach them.",
              0xFFFFB45A);
  else if (!civ.has(Tech::HAZARD_MINING_RIGS))
    paragraph("Research Hazard Mining Rigs to start mining charted hazard stars.", 0xFFFFB45A);
  if (!civ.hzRigs.empty())
    paragraph(
        count(int(civ.hzRigs.size()), "rig") + " mining · " + Civ::hzYieldText(civ.hzYield()) + " a day",
        0xFFFFD24A);
  hazardFilters();

  // Filled anew at each layout. A row's id is HUB_HAZARD plus its index here, and command() finds
  // the star by it, so the rows below must keep this order.
  shownHazards.clear();
  for (const Galaxy::StarSys* star : hazards) {
    if (hub.hazardFilter == CHARTED && !civ.hzCharted.contains(star->index)) continue;
    if (hub.hazardFilter == MINING && Hazard::rigsAt(civ, star->index) == 0) continue;
    // Past MOST the farther stars get no row, though the heading above counts them.
    if (shownHazards.size() < MOST) shownHazards.push_back(star->index);
  }
  if (shownHazards.empty()) {
    return paragraph(hub.hazardFilter == CHARTED ? "No hazard star charted yet." : "No rigs at work yet.",
                     0x88FFFFFF);
  }
  heading(BaseShips::hasStarBase(civ) ? "Nearest your star bases first" : "Nearest home first");
  for (size_t i = 0; i < shownHazards.size(); ++i)
    hazardRow(*view.sysAt(shownHazards[i]), Cmd::HUB_HAZARD + int(i));
}

void HubCard::hazardFilters() {
  // The 20 units are two gaps of 6 and a margin of 4 on each side, so three buttons fill the list
  // exactly.
  const float dp = kit.density, gap = 6 * dp, width = (list.width() - 20 * dp) / 3;
  const std::array<std::string, 3> labels{"All", "Charted · " + std::to_string(view.civ().hzCharted.size()),
                                          "Mining"};
  float x = list.left + 4 * dp;
  for (int i = 0; i < 3; ++i) {
    button(Cmd::HUB_FILTER + i, labels[size_t(i)], Icon::NONE, true, {x, y, x + width, y + 32 * dp},
           i == hub.hazardFilter);
    x += width + gap;
  }
  y += 40 * dp;
}

std::string HubCard::reach(const Galaxy::StarSys& star, bool charted) const {
  const Civ& civ = view.civ();
  const int source = Hazard::source(civ, star);
  // A source isn't enough: why() may still give a reason against the trip, and then the words
  // below take the place of the days. sysAt() is asked for the source only once that is known not
  // to be negative.
  if (source >= 0 && Hazard::why(civ, star, charted).empty())
    return std::to_string(Hazard::days(civ, *view.sysAt(source), star)) + " days away";
  // Comes before the words about the source, so without Faraday Hulls a magnetar reads "dead zone"
  // even when a source exists.
  if (star.hazardKind == Hazard::MAGNETAR && !civ.has(Tech::FARADAY_HULLS)) return "dead zone";
  return source >= 0 ? "in reach" : "out of reach";
}

void HubCard::hazardRow(const Galaxy::StarSys& star, int id) {
  const float dp = kit.density;
  const Civ& civ = view.civ();
  const bool charted = civ.hzCharted.contains(star.index);
  const int rigs = Hazard::rigsAt(civ, star.index);
  // The first match wins: a magnetar with 2 rigs stays violet and shows the rigs only in its
  // words.
  const Argb accent = star.hazardKind == Hazard::MAGNETAR ? 0xFFB48CFF
                      : rigs > 0                          ? 0xFFFFD24A
                      : charted                           ? 0xFFFFB45A
                                                          : 0xFFFF6A4A;
  const RectF r = row(50 * dp, accent);
  if (!inSight(r)) return;
  // hazardKind is the index here, so the star has to be a hazard star.
  const Hazard::Kind& kind = Hazard::KINDS[size_t(star.hazardKind)];
  std::string about(kind.name);
  // A negative magnetar means no entry in the catalogue.
  if (star.magnetar >= 0) about += ": " + std::string(Magnetars::CATALOGUE[size_t(star.magnetar)].name);
  if (rigs > 0)
    about += " · " + count(rigs, "rig");
  else if (charted)
    about += " · charted";
  const float x = r.left + 18 * dp, right = r.right - 12 * dp;
  write(star.name, x, r.top + 21 * dp, r.width() / 2, 13 * dp, 0xFFFFFFFF, true);
  write(about, x, r.top + 39 * dp, r.width() - 140 * dp, 11 * dp, 0xAAFFFFFF);
  writeRight(Hazard::dangerText(kind.danger), right, r.top + 21 * dp, 100 * dp, 11 * dp, accent);
  writeRight(reach(star, charted), right, r.top + 39 * dp, 100 * dp, 11 * dp, 0x88FFFFFF);
  tapArea(id, r);
}
