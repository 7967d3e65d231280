// The sheet that gives a docked vessel other parts: those of a design, or any hull and weapon.
#include "civ/rules/fleet/ship_orders.h"
#include "civ/rules/fleet/ship_run.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/picker/picker.h"
#include "civ/view/picker/picker_sheet.h"

using namespace PickerText;

namespace {

constexpr int CUSTOM = -1;

struct RefitChoice : VesselChoice {
  enum : int { DESIGN, HULL, WEAPON };

  // Opens on the first design that would change something.
  RefitChoice(CivView& view, const Vessel& v) : VesselChoice(view, v) {
    const std::vector<Design>& designs = Design::list(civ());
    for (size_t i = 0; i < designs.size(); ++i) {
      const Design& d = designs[i];
      if (d.kind != v.kind || (d.hull == v.hull && d.weapon == v.weapon) || !partsBlock(d).empty()) continue;
      take(int(i));
      return;
    }
    pick = {match(v, v.hull, v.weapon, v.drive), v.hull, v.weapon};
  }

  std::string partsBlock(const Design& d) const {
    return Design::partsBlock(civ(), d.kind, d.hull, d.weapon, d.drive);
  }

  void take(int design) {
    const Design& d = Design::list(civ())[size_t(design)];
    pick = {design, d.hull, d.weapon};
  }

  const Design* design() const {
    const std::vector<Design>& designs = Design::list(civ());
    return pick[DESIGN] >= 0 && pick[DESIGN] < int(designs.size()) ? &designs[size_t(pick[DESIGN])] : nullptr;
  }

  // The design with these parts, best with this drive, too.
  int match(const Vessel& v, int hull, int weapon, int drive) const {
    const std::vector<Design>& designs = Design::list(civ());
    int alike = CUSTOM;
    for (size_t i = 0; i < designs.size(); ++i) {
      const Design& d = designs[i];
      if (d.kind != v.kind || d.hull != hull || d.weapon != weapon) continue;
      if (d.drive == drive) return int(i);
      if (alike == CUSTOM) alike = int(i);
    }
    return alike;
  }

  void choose(int group, int value) override {
    if (group == DESIGN) {
      if (value == CUSTOM)
        pick[DESIGN] = CUSTOM;
      else
        take(value);
      return;
    }
    const Vessel& v = *vessel();
    const Design* before = design();
    pick[size_t(group)] = value;
    pick[DESIGN] = match(v, pick[HULL], pick[WEAPON], before ? before->drive : v.drive);
  }

  bool sameParts(const Vessel& v) const { return pick[HULL] == v.hull && pick[WEAPON] == v.weapon; }
  bool driveOnly(const Vessel& v) const {
    const Design* d = design();
    return d && sameParts(v) && d->drive != v.drive;
  }

  Group designs(const Vessel& v) const {
    Group group{"DESIGN", {}};
    const std::vector<Design>& designs = Design::list(civ());
    for (size_t i = 0; i < designs.size(); ++i) {
      const Design& d = designs[i];
      if (d.kind != v.kind) continue;
      group.opts.push_back({.value = int(i),
                            .label = d.name,
                            .lines = {std::string(Hull::SHORT[size_t(d.hull)]) + " · " +
                                          std::string(Weapon::SHORT[size_t(d.weapon)]),
                                      d.drive < 0 ? "auto drive" : drive(d.drive) + " drive"},
                            .block = partsBlock(d),
                            .now = d.hull == v.hull && d.weapon == v.weapon && d.drive == v.drive});
    }
    group.opts.push_back({.value = CUSTOM, .label = "Custom", .lines = {"the parts below"}});
    return group;
  }

  void compare(Sheet& sheet, const Vessel& v) const {
    Vessel refitted = v;
    refitted.hull = pick[HULL];
    refitted.weapon = pick[WEAPON];
    const auto parts = [](const Vessel& ship) {
      return std::string(Hull::SHORT[size_t(ship.hull)]) + ", " + lower(Weapon::SHORT[size_t(ship.weapon)]);
    };
    const auto row = [&](std::string_view label, auto number, Better better, auto text) {
      sheet.diffs.push_back(diff(label, number(v), number(refitted), better, text));
    };
    sheet.diffs.push_back(diff("Parts", parts(v), parts(refitted)));
    row(
        "Cargo", [](const Vessel& ship) { return ship.cargoFactor(); }, Better::MORE, times);
    row(
        "Toughness", [](const Vessel& ship) { return Hull::TOUGH[size_t(ship.hull)]; }, Better::MORE, times);

    const int jumps = ShipRun::jumpsTo(civ(), v, v.target), drive = std::max(0, v.drive);
    if (jumps < 0) return;
    row(
        "Fuel a run", [&](const Vessel& ship) { return ShipRun::fuelFor(civ(), ship, drive, jumps); },
        Better::LESS, Civ::fmt);
    row(
        "Comes back (alone)", [&](const Vessel& ship) { return Logistics::safeRun(civ(), ship, 1, 0); },
        Better::MORE, percent);
    if (v.kind == Vessel::FREIGHTER)
      row(
          "Earns a run", [&](const Vessel& ship) { return ShipRun::creditsOf(ship, drive, jumps); },
          Better::MORE, credits);
  }

  std::string blockOf(const Vessel& v, const Logistics::Price& price) const {
    const Design* d = design();
    std::string why = d ? Logistics::refitDesignBlock(civ(), v, d)
                        : Logistics::refitBlock(civ(), v, pick[HULL], pick[WEAPON]);
    if (!why.empty()) return why;
    if (!civ().afford(price.cost)) return civ().missing(price.cost);
    return civ().affordMats(v.home, price.mats) ? "" : civ().needMats(v.home, price.mats);
  }

  Sheet sheetOf(const Vessel& v) override {
    const Logistics::Price price = Logistics::refitCost(civ(), v, pick[HULL], pick[WEAPON]);
    const std::string cost = Civ::fullCostText(price.cost, price.mats);
    Sheet sheet{
        .title = "Refit · " + v.name,
        .intro = "Each new part costs its price less half the old one's. The ship stays docked 4 days.",
        .note =
            cost.empty() ? "No cost" : "Costs " + cost + " (materials from " + civ().systemName(v.home) + ")",
        .block = blockOf(v, price),
        .commitLabel = "Refit · 4 days",
        .groups = {designs(v), PartGroups::hulls(civ(), v.kind, v.hull),
                   PartGroups::weapons(civ(), v.kind, v.weapon)}};
    compare(sheet, v);
    if (driveOnly(v)) {
      const auto word = [](int setting) { return setting < 0 ? "auto" : drive(setting); };
      sheet.diffs.push_back(diff("Drive", word(v.drive), word(design()->drive)));
      sheet.note = "Only the drive setting changes: no cost, no days out of service";
      sheet.commitLabel = "Use " + design()->name;
    }
    return sheet;
  }

  Outcome commitTo(Vessel& v) override {
    const Logistics::Price price = Logistics::refitCost(civ(), v, pick[HULL], pick[WEAPON]);
    const Design* d = design();
    const bool sameAsBefore = sameParts(v);
    const std::string why =
        d ? Logistics::refitDesign(civ(), v, d) : Logistics::refit(civ(), v, pick[HULL], pick[WEAPON]);
    if (!why.empty()) return refused(why);
    if (d && sameAsBefore)
      return {Outcome::DONE, v.name + ": " + ShipOrders::driveInWords(v.drive) + ", as " + d->name};
    const std::string parts =
        lower(Hull::NAME[size_t(v.hull)]) + ", " + lower(Weapon::NAME[size_t(v.weapon)]);
    const std::string cost = Civ::fullCostText(price.cost, price.mats);
    return {Outcome::DONE, v.name + " refitting to " + (d ? d->name + " (" + parts + ")" : parts) +
                               (cost.empty() ? "" : " · " + cost) + " · back in service in 4 days"};
  }
};

}  // namespace

void Picker::openRefit(const Vessel& vessel) { open(std::make_unique<RefitChoice>(view, vessel)); }
