// The parts that ships are made of, side by side, and the sheets that set them for new ships.
#include <algorithm>

#include "civ/rules/fleet/ship_orders.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/picker/picker.h"
#include "civ/view/picker/picker_sheet.h"
#include "store/text.h"
#include "world/catalogue/materials.h"

// ---- words

std::string PickerText::number(double value) {
  // Whole values lose their decimals, others keep up to two: 2 gives "2", 1.5 goes from "1.50" to
  // "1.5", and 1.25 stays.
  if (value == std::floor(value)) return Civ::fixed(value, 0);
  std::string text = Civ::fixed(value, 2);
  if (text.back() == '0') text.pop_back();
  return text;
}

std::string PickerText::times(double factor) { return "×" + number(factor); }
std::string PickerText::credits(double amount) { return Civ::fmt(amount) + " cr"; }
// Anything under a day counts as one.
std::string PickerText::days(double days) { return whole(std::max(1.0, days)); }

std::string PickerText::drive(int setting) {
  // A negative setting is the automatic one and has no entry in the table; any other has to be a
  // valid index into it.
  return setting < 0 ? "Auto" : std::string(Drive::SHORT[size_t(setting)]);
}

// ---- groups

using namespace PickerText;

// Without a current hull, now is empty and equals none of them, so no tile gets the NOW mark.
PickerSheet::Group PartGroups::hulls(const Civ& civ, int kind, std::optional<int> now) {
  PickerSheet::Group group{"HULL", {}};
  for (int hull = Hull::IRON; hull <= Hull::RARE_METAL; ++hull) {
    const auto h = size_t(hull);
    PickerSheet::Opt opt{.value = hull, .label = std::string(Hull::SHORT[h]), .now = now == hull};
    // For a warship the toughness factor is shown as power, and cargo and mass are left out.
    if (kind == Design::WARSHIP)
      opt.lines = {"power " + times(Hull::TOUGH[h])};
    else
      opt.lines = {"cargo " + times(Hull::CARGO[h]), "tough " + times(Hull::TOUGH[h]),
                   "mass " + times(Hull::MASS[h])};
    // The materials are counted without a weapon, so the tiles differ by hull alone. A hull that
    // can't be had shows what it needs in place of its materials.
    if (Hull::has(civ, hull))
      opt.lines.push_back(Civ::matsText(Design::mats(civ, kind, hull, Weapon::NONE)));
    else
      opt.block = "Needs " + std::string(Hull::need(hull));
    group.opts.push_back(std::move(opt));
  }
  return group;
}

// What a warship with it costs: its price is that of a railgun's.
static std::vector<std::string> warshipLines(const Civ& civ, int weapon) {
  // The hull is held at iron so that the tiles differ by weapon alone. These are figures for the
  // whole ship, whereas the weapon tiles of other kinds show what is added, with a plus.
  const Design ship{{}, Design::WARSHIP, Hull::IRON, weapon};
  return {"power " + times(ship.power()), Civ::costText(War::cost(civ, ship)),
          Civ::matsText(Design::mats(civ, ship.kind, ship.hull, weapon))};
}

PickerSheet::Group PartGroups::weapons(const Civ& civ, int kind, std::optional<int> now) {
  PickerSheet::Group group{"WEAPON", {}};
  // The weapons have to stay numbered in a row from NONE to MISSILES, since the number is also the
  // index into each table.
  for (int weapon = Weapon::NONE; weapon <= Weapon::MISSILES; ++weapon) {
    const auto w = size_t(weapon);
    PickerSheet::Opt opt{.value = weapon, .label = std::string(Weapon::SHORT[w]), .now = now == weapon};
    if (kind == Design::WARSHIP) {
      if (weapon == Weapon::NONE)
        opt.block = "A warship needs a weapon";
      else
        opt.lines = warshipLines(civ, weapon);
    } else if (weapon == Weapon::NONE) {
      opt.lines = {"full hold, no extra mass"};
    } else {
      // Belt strikes are mentioned just for weapons that lower them, which is a factor below 1.
      const std::string rocks = Weapon::BELT[w] < 1 ? " · rocks " + times(Weapon::BELT[w]) : "";
      opt.lines = {"raids " + times(Weapon::RAID[w]) + rocks,
                   "cargo " + times(Weapon::CARGO[w]) + " · mass +" + numberText(Weapon::MASS[w]),
                   "+" + Civ::costText(Weapon::COST[w]), "+" + Civ::matsText(Weapon::MATS[w])};
    }
    // Tested last, so this reason replaces one set above.
    if (!Weapon::has(civ, weapon)) opt.block = "Needs Warships";
    group.opts.push_back(std::move(opt));
  }
  return group;
}

// The tiles give days and fuel for a single jump, so that the drives can be compared; mass is that
// of the ship being designed, and a heavier one changes the fuel shown.
PickerSheet::Group PartGroups::drives(const Civ& civ, double mass, std::optional<int> now) {
  constexpr Drive::Trip JUMP{1, 0};
  PickerSheet::Group group{"DRIVE", {}};
  // Stands outside the loop because it has no fuel of its own to look up. It gets no block, so
  // there is always a drive to pick.
  group.opts.push_back({.value = Drive::AUTOMATIC,
                        .label = "Auto",
                        .lines = {"fastest with its fuel", "at the dock, each run"},
                        .now = now == Drive::AUTOMATIC});
  for (int drive = Drive::CHEMICAL; drive <= Drive::KICK_AND_ION; ++drive) {
    const std::string fuel = lower(Materials::KEY_NAMES[size_t(Drive::FUEL_KEY[size_t(drive)])]);
    // The label's function is named in full because the loop variable drive hides it here.
    group.opts.push_back(
        {.value = drive,
         .label = PickerText::drive(drive),
         .lines = {Civ::fixed(Drive::days(civ, drive, JUMP), 1) + " d a jump",
                   Civ::fmt(Drive::fuel(civ, drive, JUMP, 2 * mass)) + " " + fuel + " a jump"},
         .block = Drive::has(civ, drive) ? "" : "Needs " + std::string(Drive::need(drive)),
         .now = now == drive});
  }
  return group;
}

// ---- of new ships

namespace {

// Opens on the hull now set, so the comparison starts out without a difference.
struct HullChoice : PickerChoice {
  explicit HullChoice(CivView& view) : PickerChoice(view) { pick[0] = now(); }

  // A stored hull that can't be had counts as iron, so that the before column and the NOW mark
  // show one that new ships can get.
  int now() const { return Hull::has(civ(), civ().vHull) ? civ().vHull : int(Hull::IRON); }

  std::optional<Sheet> sheet() override {
    const int hull = pick[0];
    const auto before = size_t(now()), after = size_t(hull);
    const auto needs = [this](size_t h) {
      // Materials depend on the kind of ship; a freighter serves as the example here, as it does
      // for the tiles below.
      return Civ::matsText(Hull::mats(civ(), Vessel::FREIGHTER, int(h)));
    };
    Sheet sheet{.title = "Hull for new ships",
                .intro = "Ships keep the hull they're built with until refitted.",
                .commitLabel = "Use " + lower(Hull::SHORT[after])};
    sheet.groups = {PartGroups::hulls(civ(), Vessel::FREIGHTER, now())};
    sheet.diffs = {diff("Cargo", Hull::CARGO[before], Hull::CARGO[after], Better::MORE, times),
                   diff("Toughness", Hull::TOUGH[before], Hull::TOUGH[after], Better::MORE, times),
                   diff("Mass (fuel a run)", Hull::MASS[before], Hull::MASS[after], Better::LESS, times),
                   diff("A freighter needs", needs(before), needs(after))};
    // Checked again at each renewal for the hull picked, and it disables the commit button as long
    // as it holds.
    if (!Hull::has(civ(), hull))
      sheet.block = std::string(Hull::NAME[after]) + " needs " + std::string(Hull::need(hull));
    return sheet;
  }

  // The rules have the last word: their outcome goes back as it is, refusal or success.
  Outcome commit() override { return ShipOrders::useHull(civ(), pick[0]); }
};

struct WeaponChoice : PickerChoice {
  explicit WeaponChoice(CivView& view) : PickerChoice(view) { pick[0] = now(); }

  // As with the hull, a stored weapon that can't be had counts as none.
  int now() const { return Weapon::has(civ(), civ().vWeapon) ? civ().vWeapon : int(Weapon::NONE); }
  // The weapon's share alone, which is why the note says "more".
  std::string price() const {
    return Civ::fullCostText(Weapon::COST[size_t(pick[0])], Weapon::MATS[size_t(pick[0])]);
  }

  std::optional<Sheet> sheet() override {
    const auto before = size_t(now()), after = size_t(pick[0]);
    // Mass is added and not multiplied, so this row has a plus where the others have a factor.
    const auto extra = [](double mass) { return "+" + numberText(mass); };
    Sheet sheet{
        .title = "Weapon for new ships",
        .intro = "A weapon guards its ship and its group from raiders, but weighs and takes hold room.",
        .note = pick[0] == Weapon::NONE ? "No extra cost" : "Each new ship costs " + price() + " more",
        .block = Weapon::has(civ(), pick[0]) ? "" : "Weapons need Warships",
        .commitLabel = "Use " + lower(Weapon::SHORT[after])};
    // Shown as for a freighter, so the tiles give what the weapon adds and not the price of a
    // whole warship.
    sheet.groups = {PartGroups::weapons(civ(), Vessel::FREIGHTER, now())};
    // Raid losses, belt strikes and mass improve as they fall, cargo as it rises; the direction
    // given here decides which colour a change gets.
    sheet.diffs = {diff("Raid losses", Weapon::RAID[before], Weapon::RAID[after], Better::LESS, times),
                   diff("Belt strikes", Weapon::BELT[before], Weapon::BELT[after], Better::LESS, times),
                   diff("Cargo", Weapon::CARGO[before], Weapon::CARGO[after], Better::MORE, times),
                   diff("Extra mass", Weapon::MASS[before], Weapon::MASS[after], Better::LESS, extra)};
    return sheet;
  }

  Outcome commit() override { return ShipOrders::useWeapon(civ(), pick[0]); }
};

}  // namespace

void Picker::openHull() { open(std::make_unique<HullChoice>(view)); }
void Picker::openWeapon() { open(std::make_unique<WeaponChoice>(view)); }
