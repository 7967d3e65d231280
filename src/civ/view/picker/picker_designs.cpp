// The sheets about ship designs: the list that the player keeps, and what is built from it.
#include <algorithm>

#include "civ/rules/doctrine.h"
#include "civ/rules/fleet/ship_orders.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/picker/picker.h"
#include "civ/view/picker/picker_sheet.h"
#include "civ/view/price_text.h"

using namespace PickerText;

namespace {

// Two option sheets work on the same list of designs: one edits and saves its entries, the other
// builds a ship from one of them. In both, sheet() is put together afresh from the rules, with its
// tiles, comparison and blocking reason, while pick holds what the player has tapped. Stored
// designs are addressed by their index in the list, so both sheets look the design up again on
// each use instead of keeping a pointer. commit() and alt() pass the pick to the rules and turn a
// returned reason into a refusal. Warships go through War for price and building, the other kinds
// through Design and Logistics.
Civ::Cost costOf(const Civ& civ, const Design& d) {
  return d.kind == Design::WARSHIP ? War::cost(civ, d) : Design::cost(d.kind, d.weapon);
}

// The drive has no part in the material bill, though partsBlock does ask about it.
Civ::Mats matsOf(const Civ& civ, const Design& d) { return Design::mats(civ, d.kind, d.hull, d.weapon); }

// Asks about the parts alone and is empty when none stands in the way; whether the ship can be
// paid for is a separate question.
std::string partsBlock(const Civ& civ, const Design& d) {
  return Design::partsBlock(civ, d.kind, d.hull, d.weapon, d.drive);
}

std::string priceOf(const Civ& civ, const Design& d) {
  return unbroken(Civ::fullCostText(costOf(civ, d), matsOf(civ, d)));
}

// ---- the player's designs

struct DesignsChoice : PickerChoice {
  // Indices into pick, in the same order as the groups in sheet(), because the painter matches
  // group i with pick i. A warship's sheet stops after WEAPON.
  enum : int { DESIGN, HULL, WEAPON, DRIVE };

  explicit DesignsChoice(CivView& view) : PickerChoice(view) {
    padCommits = false;  // there a second tap renames
    take(0);
  }

  // This is the civilization's own vector, by reference. chosen() points into it, so no such
  // pointer may be kept across adding or removing a design.
  std::vector<Design>& designs() const { return Design::list(civ()); }
  bool room() const { return designs().size() < Design::MOST; }

  // The value of a new design, and from it the kind again.
  static int toBegin(int kind) { return -1 - kind; }

  // Starts over from a tile of the first group and drops unsaved part changes. An index copies the
  // stored parts; a negative value begins a new design with an iron hull and automatic drive.
  void take(int value) {
    pick[DESIGN] = value;
    // chosen() reads pick[DESIGN], so that has to be set first.
    if (const Design* d = chosen()) {
      pick = {value, d->hull, d->weapon, d->drive};
      return;
    }
    // toBegin undoes itself: kind 2 becomes -3, and -1 - (-3) is 2 again. Kinds from ESCORT up
    // begin with a railgun if there is one to be had, the rest unarmed.
    const bool armed = toBegin(value) >= Vessel::ESCORT && Weapon::has(civ(), Weapon::RAILGUN);
    pick = {value, Hull::IRON, armed ? int(Weapon::RAILGUN) : int(Weapon::NONE), Drive::AUTOMATIC};
  }

  // Null for a new design, whose value is negative, and for an index past the end of the list.
  Design* chosen() const {
    return pick[DESIGN] >= 0 && pick[DESIGN] < int(designs().size()) ? &designs()[size_t(pick[DESIGN])]
                                                                     : nullptr;
  }
  // The design as the tiles now stand, saved or not. Its name stays empty, and its kind comes from
  // the stored design or from the negative value.
  Design edited() const {
    const Design* d = chosen();
    return {{}, d ? d->kind : toBegin(pick[DESIGN]), pick[HULL], pick[WEAPON], pick[DRIVE]};
  }
  // Compares just the parts that this sheet can change, so name and kind don't count as an edit.
  static bool alike(const Design& a, const Design& b) {
    return a.hull == b.hull && a.weapon == b.weapon && a.drive == b.drive;
  }

  // A tap on a part changes the pick alone; the stored design waits for commit(). In the first
  // group, a tap on the design already picked asks for a new name, and any other tap switches to
  // that tile.
  void choose(int group, int value) override {
    if (group != DESIGN) {
      pick[size_t(group)] = value;
    } else if (value == pick[DESIGN] && chosen()) {
      // The name is copied and the answer finds the design by it, since the list may have shifted
      // by the time the text comes back.
      const std::string name = chosen()->name;
      view.sim.host->editText("Rename " + name + " (up to 24 letters)", name,
                              [&view = view, name, game = view.sim.game.serial](const std::string& text) {
                                // An answer that arrives after another game has taken this one's
                                // place is dropped, so it can't rename a design there.
                                if (view.sim.game.serial == game)
                                  view.show(ShipOrders::renameDesign(view.civ(), name, text));
                              });
    } else {
      take(value);
    }
  }

  Group list() const {
    Group group{"DESIGN", {}};
    for (size_t i = 0; i < designs().size(); ++i) {
      const Design& d = designs()[i];
      // A stored design with a part that can't be had gets a block, which disables its tile.
      Opt opt{.value = int(i), .label = d.name, .block = partsBlock(civ(), d)};
      opt.lines = {std::string(Design::kindName(d.kind)) + " · " + credits(costOf(civ(), d)[Civ::CREDITS]),
                   d.parts()};
      if (int(i) == pick[DESIGN]) opt.lines.push_back("Tap again to rename");
      group.opts.push_back(std::move(opt));
    }
    // Relies on the kinds being numbered in a row from FREIGHTER to WARSHIP. With the list full,
    // no tile for a new design is added.
    for (int kind = Vessel::FREIGHTER; kind <= Design::WARSHIP && room(); ++kind)
      group.opts.push_back({.value = toBegin(kind),
                            .label = "+ New " + lower(Design::kindName(kind)),
                            .lines = {"start from an iron frame"}});
    return group;
  }

  // The rows depend on the kind: cargo for those below ESCORT, power for warships, and raids, mass
  // and drive for all but warships.
  void compare(Sheet& sheet, const Design& before, const Design& after) const {
    const auto row = [&](std::string_view label, double from, double to, Better better, auto text) {
      sheet.diffs.push_back(diff(label, from, to, better, text));
    };
    if (after.kind < Vessel::ESCORT) row("Cargo", before.cargo(), after.cargo(), Better::MORE, times);
    row("Toughness", before.tough(), after.tough(), Better::MORE, times);
    if (after.kind == Design::WARSHIP) {
      row("Power a ship", before.power(), after.power(), Better::MORE, number);
    } else {
      row("Raids on its group", Weapon::RAID[size_t(before.weapon)], Weapon::RAID[size_t(after.weapon)],
          Better::LESS, times);
      row("Mass (fuel a run)", before.mass(), after.mass(), Better::LESS,
          [](double mass) { return Civ::fixed(mass, 2); });
      sheet.diffs.push_back(diff("Drive", drive(before.drive), drive(after.drive)));
    }
    sheet.diffs.push_back(diff("Builds for", priceOf(civ(), before), priceOf(civ(), after)));
  }

  std::optional<Sheet> sheet() override {
    // The list may have become shorter since the last renewal; an index past its end falls back to
    // the first design.
    if (pick[DESIGN] >= int(designs().size())) take(0);
    const Design* d = chosen();
    const Design after = edited();
    // Gives the stored part for the NOW mark, while the highlight follows the pick, so an unsaved
    // change shows both. A new design has nothing stored and so no mark.
    const auto now = [d](int Design::*part) { return d ? std::optional(d->*part) : std::nullopt; };
    Sheet sheet{.title = "Ship designs",
                .intro =
                    "A design is the parts a dockyard builds a ship with. Pick one to change it (tap it "
                    "again to rename it), or start a new one of a kind. Ships already built keep their "
                    "parts until refitted.",
                .groups = {list(), PartGroups::hulls(civ(), after.kind, now(&Design::hull)),
                           PartGroups::weapons(civ(), after.kind, now(&Design::weapon))}};
    // Added last so that the other groups keep their indices. It takes the edited mass, so the
    // fuel on the tiles follows the hull and weapon picked above.
    if (after.kind != Design::WARSHIP)
      sheet.groups.push_back(PartGroups::drives(civ(), after.mass(), now(&Design::drive)));
    // A new design is compared with the default parts of its kind.
    compare(sheet, d ? *d : Design{{}, after.kind}, after);

    if (d && d->kind == Design::WARSHIP) {
      sheet.note = d->name + " · for new warships of your fleet";
    } else if (d) {
      // Counts by identity: Design::of has to give the very entry in the list that d points to.
      const auto built =
          std::ranges::count_if(civ().vessels, [&](const Vessel& v) { return Design::of(civ(), v) == d; });
      sheet.note = d->name + " · " + count(int(built), "ship") + " built to it";
    } else {
      sheet.note = "Saves as " + Design::autoName(civ(), after.kind, after.hull, after.weapon, after.drive);
    }
    // With nothing changed the button merely closes the sheet. Remove is offered while the kind
    // has at least two designs, so the last of a kind can't be removed from here.
    if (d && alike(*d, after)) {
      sheet.commitLabel = "Done";
      if (std::ranges::count(designs(), d->kind, &Design::kind) > 1) sheet.altLabel = REMOVE;
    } else {
      sheet.commitLabel = d ? "Save changes" : "Save design";
      // Set only when there is something to save, so that Done still works for a design whose
      // parts are blocked.
      sheet.block = partsBlock(civ(), after);
      if (d && sheet.block.empty() && room()) sheet.altLabel = "Save as new";
    }
    return sheet;
  }

  // Serves both a design of a new kind and a changed copy of a stored one, which itself stays as
  // it was.
  Outcome saveNew() {
    // Held by value, because adding to the list may move its entries.
    const Design d = edited();
    const std::string name = Design::autoName(civ(), d.kind, d.hull, d.weapon, d.drive);
    if (std::string why = Design::add(civ(), name, d.kind, d.hull, d.weapon, d.drive); !why.empty())
      return refused(why);
    // The new design is expected at the end of the list; picking it makes further taps edit it and
    // not the one it came from.
    take(int(designs().size()) - 1);
    staysOpen = true;
    return {Outcome::DONE, name + " saved"};
  }

  Outcome commit() override {
    Design* d = chosen();
    if (!d) return saveNew();
    // Has to be worked out before Design::change, after which the stored parts would equal the
    // edited ones and the sheet would close.
    staysOpen = !alike(*d, edited());
    if (!staysOpen) return {Outcome::DONE};
    if (std::string why = Design::change(civ(), *d, pick[HULL], pick[WEAPON], pick[DRIVE]); !why.empty())
      return refused(why);
    return {Outcome::DONE, d->name + " saved · " + d->parts() +
                               (d->kind == Design::WARSHIP ? " · new warships are built to it"
                                                           : " · refit ships to it from their rows")};
  }

  Outcome alt() override {
    // Goes by the label in the sheet as last shown, so the action is the one the player saw on the
    // button. No label means no second button.
    if (shown.altLabel.empty()) return {};
    if (shown.altLabel != REMOVE) return saveNew();
    Outcome removed = ShipOrders::removeDesign(civ(), chosen()->name);
    // Removal shifts the indices behind it, so the pick returns to the first design.
    take(0);
    return removed;
  }

  static constexpr std::string_view REMOVE = "Remove";
};

// ---- building to one of them

struct BuildChoice : PickerChoice {
  // Keeps the dockyard's system and body instead of the pointer; dock() searches for it each time
  // and so notices when it is gone. Without a dockyard, as for warships, system stays -1. The
  // first design of the kind is picked, or -1 if there is none.
  BuildChoice(CivView& view, int kind, const Dock* dock) : PickerChoice(view), kind(kind) {
    if (dock) system = dock->system, world = dock->body;
    const std::vector<Design>& designs = Design::list(civ());
    const auto first = std::ranges::find(designs, kind, &Design::kind);
    pick[0] = first == designs.end() ? -1 : int(first - designs.begin());
  }

  const Dock* dock() const { return Logistics::dockAt(civ(), system, world); }
  bool warship() const { return kind == Design::WARSHIP; }
  const Design* design() const {
    const std::vector<Design>& designs = Design::list(civ());
    return pick[0] >= 0 && pick[0] < int(designs.size()) ? &designs[size_t(pick[0])] : nullptr;
  }

  // What can't be paid, or empty; missing materials are ordered.
  std::string lacks(const Design& d) const {
    if (warship()) return War::buildBlock(civ(), &d);
    // Costs come before materials, so materials are looked at once the rest can be paid.
    if (!civ().afford(costOf(civ(), d))) return civ().missing(costOf(civ(), d));
    return civ().affordMats(system, matsOf(civ(), d)) ? "" : civ().needMats(system, matsOf(civ(), d));
  }

  // The first reason found wins, from the dockyard through the design, the kind and its parts to
  // the price. The null check has to come before partsBlock and lacks, which read the design.
  std::string blockOf(const Design* d) const {
    if (!warship() && !dock()) return "No dockyard";
    if (!d) return "Pick a design";
    std::string why = warship() ? "" : Logistics::shipBlock(civ(), kind);
    if (why.empty()) why = partsBlock(civ(), *d);
    return why.empty() ? lacks(*d) : why;
  }

  std::string abilities(const Design& d) const {
    const std::string tough = "tough " + times(d.tough());
    // The fight value is relative to the railgun, which therefore reads ×1.
    if (warship())
      return tough + " · fight " + times(Weapon::FIGHT[size_t(d.weapon)] / Weapon::FIGHT[Weapon::RAILGUN]);
    if (kind == Vessel::ESCORT) return "raids " + times(Weapon::RAID[size_t(d.weapon)]) + " · " + tough;
    return "cargo " + times(d.cargo()) + " · " + tough;
  }

  Group designs() const {
    Group group{"DESIGN", {}};
    const std::vector<Design>& designs = Design::list(civ());
    for (size_t i = 0; i < designs.size(); ++i) {
      const Design& d = designs[i];
      // Other kinds are skipped but the value stays the index in the whole list: with freighter,
      // escort, freighter, the freighter tiles carry 0 and 2.
      if (d.kind != kind) continue;
      Opt opt{.value = int(i), .label = d.name, .block = partsBlock(civ(), d)};
      opt.lines = {d.parts(), abilities(d), Civ::costText(costOf(civ(), d)), Civ::matsText(matsOf(civ(), d))};
      // A shortage is a hint and not a block, so the tile can still be picked to see its
      // comparison; blockOf then holds back the Build button.
      if (opt.block.empty() && (warship() || dock())) opt.hint = lacks(d);
      group.opts.push_back(std::move(opt));
    }
    return group;
  }

  void compare(Sheet& sheet, const Design& d) const {
    const double have = civ().res[Civ::CREDITS];
    sheet.diffs = {diff("Credits", have, have - costOf(civ(), d)[Civ::CREDITS], Better::MORE, Civ::fmt)};
    if (!warship()) {
      const size_t ships = civ().vessels.size();
      sheet.diffs.push_back(diff("Ships of yours", std::to_string(ships), std::to_string(ships + 1)));
      return;
    }
    const double ships = War::ships(civ()), strength = War::yourStrength(civ());
    // The mean power once the new ship has joined. With 4 ships of power 1 and a new one of power
    // 2, it is 6 / 5 = 1.2. If warFleet is 4 too, the gain below is 5 × 1.2 − 4 = 2 before the
    // multipliers.
    const double power = (ships * civ().fleetPower + d.power()) / (ships + 1);
    const double gained = ((ships + 1) * power - civ().warFleet * civ().fleetPower) * War::yourMul(civ()) *
                          Doctrine::fleet(civ());
    sheet.diffs.push_back(diff("Warships", Civ::fixed(ships, 0), Civ::fixed(ships + 1, 0)));
    sheet.diffs.push_back(diff("Fleet strength", strength, strength + gained, Better::MORE,
                               [](double s) { return Civ::fixed(s, 1); }));
  }

  std::optional<Sheet> sheet() override {
    const std::string name = lower(Design::kindName(kind));
    Sheet sheet{.title = "Build " + withArticle(name) + " · " + (warship() ? "War room" : world),
                .intro = "Your " + name + " designs. Materials come from " +
                         (warship() ? "your home system. A tougher hull and a harder weapon make a ship "
                                      "fight harder."
                                    : civ().systemName(system) + ".") +
                         " " + Picker::whereDesigns(civ()) + " changes them.",
                .commitLabel = "Build",
                .groups = {designs()}};
    const Design* d = design();
    // Set before the early return, so a sheet without a design still says why nothing can be
    // built.
    sheet.block = blockOf(d);
    if (!d) return sheet;
    sheet.note = "Costs " + priceOf(civ(), *d);
    compare(sheet, *d);
    return sheet;
  }

  Outcome commit() override {
    // Needs a design and, except for warships, a dockyard; blockOf names a reason when either is
    // missing. The copy keeps the name at hand for the message after building.
    const Design d = *design();
    if (warship()) {
      if (std::string why = War::buildShip(civ(), &d); !why.empty()) return refused(why);
      return {Outcome::DONE, "Warship built (" + d.name + ") · " + std::to_string(War::ships(civ())) +
                                 " in your fleet · strength " + Civ::fixed(War::yourStrength(civ()), 1)};
    }
    if (std::string why = Logistics::buildDesign(civ(), *dock(), &d); !why.empty()) return refused(why);
    // The ship just built is taken to be the last of the vessels.
    return {Outcome::DONE, civ().vessels.back().name + " (" + d.name + ") is ready at " + world +
                               " · tap its route to send it"};
  }

  const int kind;
  int system = -1;  // of the dockyard
  std::string world;
};

}  // namespace

std::string Picker::whereDesigns(const Civ& civ) {
  const std::string button = "Fleet's Ship designs button";
  // Worded so that a caller can go on with the sentence, as BuildChoice does with "changes them."
  return civ.docks.empty() ? "Once you have a dockyard, " + button : button;
}

void Picker::openDesigns() { open(std::make_unique<DesignsChoice>(view)); }
void Picker::openBuild(int kind, const Dock* dock) { open(std::make_unique<BuildChoice>(view, kind, dock)); }
