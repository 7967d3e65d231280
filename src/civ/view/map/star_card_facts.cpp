/*
 * Works out the texts that tell the player about one star or about the whole civilization. status
 * settles on one line by going down a fixed order of cases, while details gathers as many lines as
 * apply from small helpers that return an empty text when they have nothing to say. route gives a
 * text that continues the star's own line. The list of rich worlds is kept between calls;
 * knownRich renews it, and richLine and summary call that method before they read the list.
 */
#include "civ/view/map/star_card_facts.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "civ/rules/civ.h"
#include "civ/rules/events/pockets.h"
#include "civ/rules/exploration/sight.h"
#include "civ/rules/fleet/hazard_missions.h"
#include "civ/rules/launches/starships.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/pirates.h"
#include "civ/rules/routes.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/map/civ_map.h"
#include "ui/theme.h"
#include "world/catalogue/materials.h"
#include "world/galaxy/wilds.h"

namespace {

constexpr std::string_view DOT = " · ";
constexpr Argb DANGER = 0xFFFF8A6A;

// The head is used just for the first item, so a caller can put a title or nothing in front; later
// items get the dot. With the head "Rich: " the items A and B become "Rich: A · B".
void append(std::string& line, std::string_view head, std::string_view item) {
  line += line.empty() ? head : DOT;
  line += item;
}

// Cuts the leading "Rich " off the catalogue's line, as the callers put the word in front
// themselves. That line must have at least these five characters, or substr throws.
std::string richText(const StarFacts::RichWorld& world) {
  constexpr size_t RICH = std::string_view("Rich ").size();
  return world.name + " (" + std::string(Materials::richLine(world.bits).substr(RICH)) + ")";
}

}  // namespace

// ---- rich deposits

const std::vector<StarFacts::RichWorld>& StarFacts::knownRich() {
  // The walk over all planets and moons is repeated only when the game, the number of done keys or
  // the number of colonies has changed. The reference returned is to the member, so what it shows
  // changes with the next renewal.
  const Civ& civ = view.civ();
  const std::array<int64_t, 3> key{view.sim.game.serial, int64_t(civ.doneKeys.size()),
                                   int64_t(civ.colonies.size())};
  if (key == richKey) return rich;
  richKey = key;
  rich.clear();

  // Settled worlds count as known even when no done key names them.
  std::set<std::string> settled;
  for (const Colony& c : civ.colonies) settled.insert(Civ::key(c.sys, c.world));
  for (const auto& sys : view.galaxy().systems) {
    if (sys.index == civ.homeSys) continue;
    // One "sys:" key makes all worlds of the system known. Without it, each world needs its own
    // key or a colony.
    const bool whole = civ.doneKeys.contains("sys:" + std::to_string(sys.index));
    const auto add = [&](const std::string& name, int type) {
      const std::string key = Civ::key(sys.index, name);
      // Tested before civ.worlds is asked, so a world not yet known can't give away its deposits.
      if (!Civ::solid(type) || !(whole || settled.contains(key) || civ.doneKeys.contains(key))) return;
      const int bits = civ.worlds->world(sys.index, name, type).rich;
      if (bits) rich.push_back({sys.index, name, bits});
    };
    for (const auto& planet : sys.planets) {
      add(planet.name, planet.type);
      for (const auto& moon : planet.moons) add(moon.name, moon.type);
    }
  }
  return rich;
}

std::string StarFacts::richLine(const Galaxy::StarSys& sys) {
  std::string line;
  for (const RichWorld& world : knownRich()) {
    if (world.sys == sys.index) append(line, "Rich: ", richText(world));
  }
  return line;
}

// ---- events

StarFacts::Line StarFacts::dangerLine(const Galaxy::StarSys& sys) const {
  // Days are rounded up: 2.1 left reads as 3, and a nova still to come can't read as 0. Without a
  // match the text is empty, which route takes as the sign that the star isn't collapsing.
  for (const auto& [star, days] : view.civ().novae)
    if (star == sys.index && days > 0) return {"SUPERNOVA IN " + whole(std::ceil(days)) + " DAYS", Tone::BAD};
  return {};
}

std::string StarFacts::anomalyLine(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  const std::vector<Anomaly> unknown = anomalies(*civ.galaxy);
  if (std::ranges::find(unknown, sys.index, &Anomaly::sys) == unknown.end() || !view.sim.charted(sys))
    return {};
  // The countdown needs both an entry in anomalyDays and the hold on the system, so a system that
  // is lost falls back to the first text.
  const auto studied = civ.anomalyDays.find(sys.index);
  if (studied == civ.anomalyDays.end() || !Chokes::youHold(civ, sys.index))
    return "◌ Gravitational anomaly: hold the system to look closer";
  return "◌ Gravitational anomaly: found in " + whole(std::ceil(ANOMALY_DAYS - studied->second)) + " d";
}

std::string StarFacts::pocketLine(const Galaxy::StarSys& sys) const {
  constexpr int FIRST_WITH_EFFECT = 4;
  const int kind = view.galaxy().pocketKindAt(sys.index);
  // A negative kind leaves here too, so the casts to size_t below can't wrap round to a huge
  // index.
  if (kind < FIRST_WITH_EFFECT) return {};
  return "✦ " + std::string(Galaxy::POCKET_KINDS[size_t(kind)]) + ": " +
         std::string(Galaxy::POCKET_EFFECT[size_t(kind)]);
}

std::string StarFacts::wildLine(const Galaxy::StarSys& sys) const {
  const auto wilds = Wilds::of(view.galaxy());
  const int kind = wilds->kindAt(sys);
  // The kind must be tested before it becomes an index into KINDS.
  if (kind < 0 || !view.sim.charted(sys)) return {};
  return "◈ " + Wilds::cap1(wilds->nameAt(sys)) + ": " + std::string(Wilds::KINDS[size_t(kind)].effect);
}

// ---- the way there

std::string StarFacts::route(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  std::string text;
  if (sys.hazardKind >= 0) return text;
  // A way of one star has no jump, so gates and tolls matter from two stars up. Both ways are
  // lists of stars: if the plain one has 4 and the one open to the player's ships has 6, the text
  // speaks of 5 jumps. An empty way is never the longer one, so the first two messages can't
  // appear together.
  if (const std::vector<int>& plain = view.sim.map.route; plain.size() > 1) {
    const std::vector<int> open = Routes::route(civ, plain.front(), sys.index);
    const double toll = Chokes::routeToll(civ, open);
    if (open.empty()) append(text, "", "no way through for your ships");
    if (open.size() > plain.size())
      append(text, "", "gates shut to you: " + std::to_string(open.size() - 1) + " jumps the long way");
    if (toll > 0) append(text, "", "toll " + whole(toll) + " cr");
  }
  const bool collapsing = !dangerLine(sys).text.empty();
  if (sys.index != civ.homeSys && !collapsing)
    append(text, "", "colonies ×" + Civ::fixed(Civ::STAR_HAB[size_t(sys.kind)], 2));
  return text;
}

// ---- details

// Three materials to a line: more can't be read on the card.
std::vector<std::string> StarFacts::stockLines(const Galaxy::StarSys& sys) const {
  constexpr int TO_A_LINE = 3;
  const Civ& civ = view.civ();
  // Rates are read by the same index as the stock, so a system's rates must be at least as many as
  // its stocks. A system without any counts as 0 throughout.
  const auto stock = civ.matStock.find(sys.index), rates = civ.matRate.find(sys.index);
  std::vector<std::string> lines;
  if (stock == civ.matStock.end()) return lines;
  int items = 0;
  for (size_t i = 0; i < stock->second.size(); ++i) {
    const double have = stock->second[i], rate = rates == civ.matRate.end() ? 0 : rates->second[i];
    // 0.05 is half of the last decimal shown, so smaller rates count as standing still. A stock
    // under 0.5 is left out unless it moves, so that a supply just starting still shows.
    const bool moves = std::abs(rate) >= 0.05;
    if (have < 0.5 && !moves) continue;
    std::string item = std::string(Materials::KEY_NAMES[i]) + " " + whole(have);
    if (moves) item += (rate > 0 ? " +" : " -") + Civ::fixed(Civ::halfUp(std::abs(rate) * 10) / 10, 1) + "/d";
    // items counts the materials shown, not those skipped, and rises only after this test. Items
    // 0, 3 and 6 open a line, and only item 0 puts "Stock: " in front: seven materials make lines
    // of 3, 3 and 1.
    if (items % TO_A_LINE == 0) lines.emplace_back();
    append(lines.back(), items++ ? "" : "Stock: ", item);
  }
  return lines;
}

std::vector<StarFacts::Line> StarFacts::details(const Galaxy::StarSys& sys) {
  const Civ& civ = view.civ();
  std::vector<Line> lines;
  // Drops empty texts, so no helper has to be asked beforehand whether it applies. The order of
  // the calls below is the order of the lines returned, with the supernova first.
  const auto add = [&](std::string text, Argb color) {
    if (!text.empty()) lines.push_back({std::move(text), color});
  };
  const Line danger = dangerLine(sys);
  add(danger.text, danger.color);
  add(anomalyLine(sys), Tone::ATTENTION);
  add(pocketLine(sys), Tone::ATTENTION);
  if (view.sim.charted(sys)) add(view.map->marks.chokeNote(sys), Tone::CLEAR);
  for (std::string& line : stockLines(sys)) add(std::move(line), Tone::CLEAR);
  add(richLine(sys), Tone::ATTENTION);
  add(Pirates::cardLine(civ, sys.index), Tone::BAD);
  const bool cutOff = Strand::stranded(civ, sys.index) || Strand::outpostIn(civ, sys.index);
  add(Strand::line(civ, sys.index), cutOff ? Tone::BAD : Tone::ATTENTION);
  for (const Sites::Site* site : Sites::in(civ, sys.index)) {
    add(Sites::status(civ, *site), site->ready() ? Tone::CLEAR : Tone::ATTENTION);
  }
  add(wildLine(sys), Tone::CLEAR);
  return lines;
}

// ---- status

struct StarFacts::Holders {
  // The tally of one system from which status takes its wording. rival stays null when no met
  // rival was found, and status relies on that to tell the cases apart.
  int yours = 0;
  double pop = 0;
  int theirs = 0;
  double rivalPop = 0;
  const Rival* rival = nullptr;
};

StarFacts::Holders StarFacts::holders(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  Holders h;
  // The player's colonies are counted before the test for a charted star, so they show in any
  // case, while rivals stay hidden in an uncharted system.
  for (const Colony& c : civ.colonies) {
    if (c.sys != sys.index) continue;
    ++h.yours;
    h.pop += c.pop;
  }
  if (!view.sim.charted(sys)) return h;
  for (const RCol& c : civ.rivalColonies) {
    const Rival* rival = c.sys == sys.index ? civ.rival(c.rival) : nullptr;
    if (!rival || !rival->met) continue;
    ++h.theirs;
    h.rivalPop += c.pop;
    h.rival = rival;
  }
  return h;
}

// Unlike holders, this passes over eliminated rivals and stops at the first match.
const Rival* StarFacts::metRivalIn(const Galaxy::StarSys& sys) const {
  if (!view.sim.charted(sys)) return nullptr;
  for (const RCol& c : view.civ().rivalColonies) {
    const Rival* rival = c.sys == sys.index ? view.civ().rival(c.rival) : nullptr;
    if (rival && rival->met && !rival->eliminated) return rival;
  }
  return nullptr;
}

StarFacts::Line StarFacts::hazardStatus(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  // The yield is that of one rig until it is multiplied: 3 rigs at 2 a day show 6. The last line
  // below still gives the figure for a single rig. The star's hazardKind must be 0 or more, which
  // status makes sure of.
  Civ::Output yield = Hazard::yieldAt(sys);
  if (const int rigs = Hazard::rigsAt(civ, sys.index)) {
    for (double& amount : yield) amount *= rigs;
    return {count(rigs, "rig") + " mining · " + Civ::hzYieldText(yield) + " a day", 0xFFFFD24A};
  }
  if (civ.hzCharted.contains(sys.index)) {
    return {"Charted · " + whole(100 * Hazard::arriveLoss(civ, sys.hazardKind)) +
                "% risk to each craft on arrival",
            DANGER};
  }
  return {"Uncharted hazard · rig yield " + Civ::hzYieldText(yield) + " a day", DANGER};
}

std::string StarFacts::starshipOffer(const Galaxy::StarSys& sys) const {
  const Civ& civ = view.civ();
  // Without the Jump Drive the source stays -1 and no search is made.
  const int source = civ.has(Tech::JUMP_DRIVE) ? Starships::source(civ, sys.index) : -1;
  if (source < 0) return {};
  // A route has one star more than it has jumps. The size becomes an int before 1 is taken off, so
  // an empty route gives -1 instead of a huge unsigned number, and max makes that 1. Four stars at
  // 5 days a jump give 15 days.
  const int jumps = std::max(1, int(Routes::route(civ, source, sys.index).size()) - 1);
  return "Starship: " +
         Civ::fullCostText(civ.kindCost(Civ::COLONY_STARSHIP), civ.kindMats(Civ::COLONY_STARSHIP)) + " · " +
         whole(civ.starshipDaysPerJump() * jumps) + " days";
}

// The first case that fits wins, so the order matters. Own colonies come before rivals, so that a
// shared system reads as the player's, with the others named at the end. Both come before the test
// of sight, so known holders still show in a system now out of view.
StarFacts::Line StarFacts::status(const Galaxy::StarSys& sys) {
  if (sys.hazardKind >= 0) return hazardStatus(sys);
  const Civ& civ = view.civ();
  const Holders h = holders(sys);
  if (h.yours > 0) {
    std::string text = "Your colonies: " + std::to_string(h.yours);
    if (h.pop > 0) text += " · " + Civ::fmtPop(h.pop);
    if (civ.linkedSystems().contains(sys.index)) text += " · linked";
    if (h.rival) text += " · the " + h.rival->name + " live here too";
    return {std::move(text), Tone::GOOD};
  }
  if (h.rival) {
    std::string text =
        "The " + h.rival->full() + ": " + count(h.theirs, "world") + " · " + Civ::fmtPop(h.rivalPop);
    if (h.rival->capitalSys == sys.index) text += " · their home system";
    // The OR makes the rival's colour opaque whatever alpha it carries.
    return {text + " · " + lower(Civ::moodName(h.rival->mood)), h.rival->color | 0xFF000000};
  }
  if (!Sight::sees(civ, sys)) {
    std::string text = "Beyond sensor range (" + count(civ.sensorRange(), "jump") + ")";
    if (!civ.observatories().empty()) {
      text += civ.scopeAimed ? " · outside the telescope's view" : " · beyond the telescope array";
    }
    return {std::move(text), Tone::PLAIN};
  }
  // The star is known to be seen by now, so a distance above the sensor range leaves the telescope
  // array as the reason. Placed before the test above, this would call unseen stars seen.
  if (Sight::distances(civ)[size_t(sys.index)] > civ.sensorRange()) {
    return {civ.scopeAimed ? "Seen by your telescope array (focused)" : "Seen by your telescope array",
            Tone::INFO};
  }
  // A reason against going must come before the offer, or a closed system could still be offered.
  if (std::string why = Starships::closedWhy(civ, sys.index); !why.empty())
    return {std::move(why), 0xFFFF8A80};
  if (std::string offer = starshipOffer(sys); !offer.empty()) return {std::move(offer), 0xFFFF8F5A};
  return {"Uncolonised", Tone::PLAIN};
}

std::vector<StarFacts::Line> StarFacts::summary() {
  const Civ& civ = view.civ();
  std::string figures = count(civ.colonySystems(), "system") + "  ·  " +
                        count(int(civ.colonies.size()), "colony", "colonies") + "  ·  " +
                        Civ::fmtPop(civ.totalPop());
  const auto known = std::ranges::count_if(civ.rivals, [](const Rival& r) { return r.met && !r.eliminated; });
  if (known > 0) figures += "  ·  " + count(int(known), "other civilization") + " known";

  std::vector<Line> lines{{std::move(figures), Tone::CLEAR}};
  lines.push_back({civ.has(Tech::JUMP_DRIVE)
                       ? "Tap a star within " + count(civ.jumpRange(), "jump") +
                             " of a spaceport to send a colony starship"
                       : "Tap a star to view it. Research the Jump Drive to reach other stars",
                   Tone::PLAIN});
  // This call renews rich, which the loop then reads directly. The head completes the count, as in
  // "2 rich worlds found: A (…) · B (…)".
  if (!knownRich().empty()) {
    std::string worlds;
    for (const RichWorld& world : rich) append(worlds, " found: ", richText(world));
    lines.push_back({count(int(rich.size()), "rich world") + worlds, Tone::ATTENTION});
  }
  return lines;
}
