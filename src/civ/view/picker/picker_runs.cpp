// The sheets about a vessel's runs: what it flies on, and where to.
#include <algorithm>

#include "civ/rules/fleet/ship_orders.h"
#include "civ/rules/fleet/ship_run.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/picker/picker.h"
#include "civ/view/picker/picker_sheet.h"
#include "world/catalogue/materials.h"

using namespace PickerText;

namespace {

// ---- its drive

struct DriveChoice : VesselChoice {
  DriveChoice(CivView& view, const Vessel& vessel) : VesselChoice(view, vessel) { pick[0] = vessel.drive; }

  static std::string fuelName(int drive) {
    return lower(Materials::KEY_NAMES[size_t(Drive::FUEL_KEY[size_t(drive)])]);
  }

  std::string introOf(const Vessel& v, int jumps) const {
    const std::string target = v.target < 0 ? "" : civ().systemName(v.target);
    if (target.empty() || jumps < 0) return "No route yet: numbers are for one jump.";
    return "Numbers are for its run to " + target +
           (jumps ? " (" + count(jumps, "jump") + ")" : " (inside the system)");
  }

  Group drives(const Vessel& v, int jumps) const {
    Group group{"DRIVE", {}};
    const int best = ShipRun::driveOf(civ(), v, Drive::AUTOMATIC, jumps);
    group.opts.push_back(
        {.value = Drive::AUTOMATIC,
         .label = "Auto",
         .lines = {best < 0 ? "nothing fuelled here" : "now: " + lower(drive(best)), "fastest with its fuel"},
         .now = v.drive == Drive::AUTOMATIC});
    for (int d = Drive::CHEMICAL; d <= Drive::KICK_AND_ION; ++d) {
      const double fuel = ShipRun::fuelFor(civ(), v, d, jumps);
      const bool known = Drive::has(civ(), d);
      const std::string why = Drive::why(civ(), d, v.home, fuel);
      group.opts.push_back(
          {.value = d,
           .label = drive(d),
           .lines = {wholeDays(std::max(1.0, Drive::days(d, ShipRun::trip(jumps)))) + " one way",
                     Civ::fmt(fuel) + " " + fuelName(d) + " a run"},
           .block = known ? "" : why,
           .hint = known ? why : "",
           .now = v.drive == d});
    }
    return group;
  }

  Sheet sheetOf(const Vessel& v) override {
    const int route = ShipRun::jumpsTo(civ(), v, v.target), jumps = route < 0 ? 1 : route;
    Sheet sheet{.title = "Drive · " + v.name,
                .intro = introOf(v, route),
                .commitLabel = "Use " + lower(drive(pick[0]))};
    if (pick[0] >= 0 && !Drive::has(civ(), pick[0]))
      sheet.block = "Needs " + std::string(Drive::need(pick[0]));
    sheet.groups = {drives(v, jumps)};

    const int before = ShipRun::driveOf(civ(), v, v.drive, jumps);
    const int after = ShipRun::driveOf(civ(), v, pick[0], jumps);
    const auto name = [](int d) { return d < 0 ? "can't leave" : drive(d); };
    sheet.diffs = {diff("Flies on", name(before), name(after), (after >= 0) - (before >= 0))};
    if (before < 0 || after < 0) return sheet;

    const auto trip = [jumps](int d) { return Drive::days(d, ShipRun::trip(jumps)); };
    const auto fuel = [&](int d) {
      return Civ::fmt(ShipRun::fuelFor(civ(), v, d, jumps)) + " " + fuelName(d);
    };
    sheet.diffs.push_back(diff("Trip one way", trip(before), trip(after), Better::LESS,
                               [](double d) { return days(d) + " d"; }));
    sheet.diffs.push_back(diff("Fuel a run", fuel(before), fuel(after)));
    if (v.kind == Vessel::FREIGHTER)
      sheet.diffs.push_back(diff("Earns a run", ShipRun::creditsOf(v, before, jumps),
                                 ShipRun::creditsOf(v, after, jumps), Better::MORE, credits));
    return sheet;
  }

  Outcome commitTo(Vessel& v) override { return ShipOrders::useDrive(civ(), v, pick[0]); }
};

// ---- its route

struct RouteChoice : VesselChoice {
  static constexpr double RISKY = 0.9;
  static constexpr int MOST_JUMPS = 9999;

  RouteChoice(CivView& view, const Vessel& vessel) : VesselChoice(view, vessel) { pick[0] = vessel.route(); }

  std::string introOf(const Vessel& v) const {
    const std::string home = civ().systemName(v.home);
    if (v.kind == Vessel::MINER) return "Known belts within 3 jumps.";
    if (v.kind == Vessel::ESCORT)
      return "An escort guards the routes your other ships from " + home + " fly.";
    return "Your systems. The ship runs there and back from " + home + ".";
  }

  Opt option(const Vessel& v, int system) const {
    Opt opt{.value = system, .label = civ().systemName(system), .now = system == v.route()};
    const ShipRun run = ShipRun::to(civ(), v, system);
    if (run.jumps < 0) {
      opt.block = "No open route";
      return opt;
    }
    opt.lines = {run.jumps ? count(run.jumps, "jump") + " · " + days(run.days) + " d" : "in system",
                 Civ::fmt(run.fuel) + " fuel a run", percent(run.safe) + " come back"};
    if (v.kind == Vessel::MINER)
      opt.lines.push_back("richness " +
                          Civ::fixed(Galaxy::beltRich(view.galaxy().systems[size_t(system)]), 1));
    else if (run.credits > 0)
      opt.lines.push_back(credits(run.credits) + " a run");
    if (run.safe < RISKY) opt.hint = "Risky: enemy space or raiders";
    return opt;
  }

  // As many as the sheet holds beside "No route": where it goes now, then the nearest.
  std::vector<int> choices(const Vessel& v) const {
    std::vector<int> systems = Logistics::destinations(civ(), v);
    std::erase(systems, v.route());
    const std::vector<int> away = view.galaxy().hops(std::array{v.home}, MOST_JUMPS);
    std::ranges::stable_sort(systems, {}, [&](int system) {
      const int jumps = civ().inGalaxy(system) ? away[size_t(system)] : -1;
      return jumps < 0 ? MOST_JUMPS : jumps;
    });
    if (v.route() >= 0) systems.insert(systems.begin(), v.route());
    systems.resize(std::min(systems.size(), size_t(MOST_OPTS - 1)));
    return systems;
  }

  Sheet sheetOf(const Vessel& v) override {
    Sheet sheet{.title = "Route · " + v.name, .intro = introOf(v)};
    Group group{v.kind == Vessel::MINER ? "BELT" : "DESTINATION", {}};
    group.opts.push_back({.value = -1, .label = "No route", .lines = {"stays docked"}, .now = v.route() < 0});
    for (int system : choices(v)) group.opts.push_back(option(v, system));
    sheet.groups = {std::move(group)};

    const int to = pick[0];
    const ShipRun before = ShipRun::to(civ(), v, v.route()), after = ShipRun::to(civ(), v, to);
    const auto place = [this](int system) { return system < 0 ? "nowhere" : civ().systemName(system); };
    sheet.diffs = {diff("Goes to", place(v.route()), place(to))};
    if (before.jumps >= 0 || after.jumps >= 0) {
      const auto row = [&](std::string_view label, double ShipRun::*number, Better better, auto text) {
        const auto of = [&](const ShipRun& run) { return run.jumps < 0 ? "—" : text(run.*number); };
        sheet.diffs.push_back(
            diff(label, of(before), of(after), tone(before.*number, after.*number, better)));
      };
      row("Trip one way", &ShipRun::days, Better::LESS, [](double d) { return days(d) + " d"; });
      row("Fuel a run", &ShipRun::fuel, Better::LESS, Civ::fmt);
      row("Comes back", &ShipRun::safe, Better::MORE, percent);
      if (v.kind == Vessel::FREIGHTER)
        sheet.diffs.push_back(diff("Earns a run", before.credits, after.credits, Better::MORE, credits));
    }
    sheet.commitLabel = to < 0 ? "Stay docked" : "Send to " + place(to);
    if (to >= 0 && after.jumps < 0) sheet.block = "No open route to " + place(to);
    return sheet;
  }

  Outcome commitTo(Vessel& v) override { return ShipOrders::route(civ(), v, pick[0]); }
};

}  // namespace

void Picker::openDrive(const Vessel& vessel) { open(std::make_unique<DriveChoice>(view, vessel)); }
void Picker::openRoute(const Vessel& vessel) { open(std::make_unique<RouteChoice>(view, vessel)); }
