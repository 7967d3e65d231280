/*
 * Turns the host's civilization into text and brings a guest's up to date from it. snapshotText
 * writes the save and then lines that begin with "~", for values that the host works out.
 * applyDerived reads only those lines and fills most of them into records that must already be
 * there, so the saved part has to be loaded first. SnapshotHead is the separate line with the
 * clock, the speed and the players' views.
 */
#include "net/game/snapshot.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/routes.h"
#include "civ/rules/save/save_line.h"
#include "civ/rules/supply/supply.h"
#include "net/game/keyed_lines.h"
#include "store/text.h"

namespace {

// A SaveLine writes these, a LoadLine reads them.
constexpr auto rates = [](auto& l, auto& civ) {
  // The order of the calls is the order in the line, for writing and reading alike: a field put in
  // the middle shifts those after it.
  l.list(civ.rate).list(civ.prod).list(civ.cons)(civ.inDebt).optional()(civ.researchBonus);
};
constexpr auto runs = [](auto& l, auto& civ) {
  l(civ.fleetCredits)(civ.fleetFuelBurned)(civ.fleetFuelHauled)(civ.fleetOre).list(civ.fleetMined);
  l(civ.vesselsLost)(civ.beltStrikes).optional()(civ.frontSupplySys);
};
constexpr auto colonyDay = [](auto& l, auto& c) {
  l(c.cap)(c.connected)(c.hungry).list(c.out).optional()(c.foodLimited)(c.rivalPop);
};
constexpr auto operationDay = [](auto& l, auto& o) { l(o.status).list(o.out).optional()(o.running); };
constexpr auto fight = [](auto& l, auto& c) {
  l(c.id)(c.sys).index(c.cause, Clash::BY_PIRATES, Clash::BY_ROCK);
  l.index(c.outcome, Clash::DESTROYED, Clash::LOST)(c.vessel).index(c.vesselKind, -1, Vessel::ESCORT);
  l(c.raider)(c.color)(c.day)(c.armed);
};
constexpr double FIGHTS_TOLD = 6;  // days: more than pass between two snapshots
constexpr size_t MOST_GUNS = 64;
constexpr std::string_view ORDERS = "~orders\n";  // the last line

// An unreadable number here refuses the snapshot, whereas a damaged "~" line costs no more than
// itself.
int intOf(std::string_view text) {
  int32_t value = 0;
  if (!readInt(text, value)) throw Refused("The host's snapshot can't be read");
  return value;
}

}  // namespace

std::string snapshotText(const Civ& civ) {
  std::string text = civ.save();
  {
    SaveLine line(text, "~rate");
    rates(line, civ);
  }
  {
    SaveLine line(text, "~runs");
    runs(line, civ);
  }
  for (const Colony& c : civ.colonies) {
    SaveLine line(text, "~col");
    line(c.sys)(c.world);
    colonyDay(line, c);
  }
  for (const WorldOp& o : civ.worldOps) {
    SaveLine line(text, "~op");
    line(o.sys)(o.world)(o.kind);
    operationDay(line, o);
  }
  for (const Supply::Req& r : civ.supplyReqs) {
    SaveLine line(text, "~order");
    line(r.id())(int(r.status.kind))(r.status.text);
  }
  for (const Vessel& v : civ.vessels) {
    SaveLine line(text, "~ship");
    line(v.name)(v.hold);
  }
  for (const auto& [sys, change] : civ.matRate) {
    SaveLine line(text, "~mat");
    line(sys).list(change);
  }
  for (const Clash& c : civ.clashes) {
    // On day 20, clashes from day 14 on are sent. A guest empties its list before reading, so
    // older ones are gone there.
    if (c.day < civ.day - FIGHTS_TOLD) continue;
    SaveLine line(text, "~clash");
    fight(line, c);
    for (size_t i = 0; i < std::min(c.guns.size(), MOST_GUNS); ++i) line(c.guns[i]);
  }
  // Must stay at the very end, because mergesOrders looks at nothing else. applyDerived passes
  // over it, as "~orders" is none of its keys.
  text += ORDERS;
  return text;
}

bool mergesOrders(std::string_view snapshot) { return snapshot.ends_with(ORDERS); }

static void applyFight(Civ& civ, LoadLine& line) {
  // Read in full before the list is touched, so a damaged line adds no half clash.
  Clash c;
  fight(line, c);
  while (line.left() && c.guns.size() < MOST_GUNS)
    line.index(c.guns.emplace_back(), Clash::PLATFORM, Weapon::MISSILES);
  if (!civ.inGalaxy(c.sys)) return;
  civ.clashSeq = std::max(civ.clashSeq, c.id);
  civ.clashes.push_back(std::move(c));
}

static void applyMaterials(Civ& civ, LoadLine& line) {
  int sys = -1;
  line(sys);
  // Checked first, because the index would create an entry even for a system that the galaxy
  // lacks.
  if (civ.inGalaxy(sys)) line.list(civ.matRate[sys]);
}

static void applyOrder(Civ& civ, LoadLine& line) {
  std::string id, text;
  int kind = 0;
  line(id).index(kind, Supply::Status::WAITING, Supply::Status::NO_LINE)(text);
  // The kind was read with the first and last status as bounds, which the cast relies on. An order
  // that this civilization lacks is passed over.
  if (Supply::Req* r = Supply::byId(civ, id)) r->status = {Supply::Status::Kind(kind), text};
}

static void applyShip(Civ& civ, LoadLine& line) {
  std::string name, hold;
  line(name)(hold);
  const auto ship = std::ranges::find(civ.vessels, name, &Vessel::name);
  if (ship != civ.vessels.end()) ship->hold = hold;
}

static void applyDerived(Civ& civ, LoadLine& line) {
  if (line.key() == "~rate") return rates(line, civ);
  if (line.key() == "~runs") return runs(line, civ);
  if (line.key() == "~order") return applyOrder(civ, line);
  if (line.key() == "~ship") return applyShip(civ, line);
  if (line.key() == "~mat") return applyMaterials(civ, line);
  if (line.key() == "~clash") return applyFight(civ, line);
  const bool operation = line.key() == "~op";
  // A key that isn't known here changes nothing.
  if (!operation && line.key() != "~col") return;
  int sys = 0, kind = 0;
  std::string world;
  line(sys)(world);
  if (operation) {
    line(kind);
    if (WorldOp* o = civ.worldOp(sys, world, kind)) operationDay(line, *o);
  } else if (Colony* c = civ.colony(sys, world)) {
    colonyDay(line, *c);
  }
}

void applyDerived(Civ& civ, std::string_view snapshot) {
  // Which routes are cut isn't sent but worked out here from the loaded civilization. The flags
  // match civ.freight by index, so its order must not change in between.
  const std::vector<bool> cut = Routes::cutFreight(civ);
  for (size_t i = 0; i < cut.size(); ++i) civ.freight[i].cut = cut[i];
  // The lines below add to both, so without this the clashes of the last snapshot would be listed
  // twice.
  civ.matRate.clear();
  civ.clashes.clear();
  for (std::string_view text : splitText(snapshot, "\n")) {
    if (!text.starts_with('~')) continue;
    try {
      LoadLine line(text);
      applyDerived(civ, line);
    } catch (const LoadLine::Damaged&) {}
  }
}

// Seat 0 at system 12 and seat 1 with no system give "0:12,1:-1".
std::string viewsText(const PlayersViews& views) {
  std::string text;
  for (const auto& [seat, system] : views)
    text += (text.empty() ? "" : ",") + std::to_string(seat) + ':' + std::to_string(system);
  return text;
}

PlayersViews parseViews(std::string_view text) {
  PlayersViews views;
  // Parts that aren't a pair are skipped, so an empty text gives no views. A pair with an
  // unreadable number throws.
  for (std::string_view part : splitText(text, ","))
    if (const auto pair = splitText(part, ":"); pair.size() == 2) views[intOf(pair[0])] = intOf(pair[1]);
  return views;
}

// Merged 7, seat 0 at system 12, speed 2, paused, timeSeq 3 and nobody aiming begin the line with
// 7, 0:12, 2, 1, 3, 0, split by tabs. An unset timeSeq or time is written as 0 and so comes back
// as set.
std::string SnapshotHead::text() const {
  std::string line = std::to_string(merged) + '\t' + viewsText(players);
  line += '\t' + std::to_string(speed) + (paused ? "\t1\t" : "\t0\t") + std::to_string(timeSeq.value_or(0));
  return line + (aiming ? "\t1\t" : "\t0\t") + numberText(time.value_or(0)) + '\t' + numberText(orbitRate) +
         '\n';
}

SnapshotHead SnapshotHead::parse(std::string_view line) {
  const auto fields = splitText(line, "\t");
  // The first four fields are required; a later one that is absent leaves its default. An
  // unreadable timeSeq still throws, while an unreadable time or orbit rate is ignored.
  if (fields.size() < 4) throw Refused("The host's snapshot can't be read");
  SnapshotHead head;
  head.merged = intOf(fields[0]);
  head.players = parseViews(fields[1]);
  head.speed = intOf(fields[2]);
  head.paused = fields[3] == "1";
  if (fields.size() > 4) head.timeSeq = intOf(fields[4]);
  head.aiming = fields.size() > 5 && fields[5] == "1";
  double number = 0;
  if (fields.size() > 6 && readDouble(fields[6], number)) head.time = number;
  if (fields.size() > 7 && readDouble(fields[7], number)) head.orbitRate = OrbitRate::checked(number);
  return head;
}
