// The Fleet page's first section: the dockyards with a button for each kind of ship, and what ships are made
// of.
#include <algorithm>

#include "civ/rules/fleet/vessels.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/picker/picker.h"

namespace {

// Each dock takes four ids after Cmd::DOCK_BUILD and onUi lists 200 of them, so 50 docks × 4 kinds
// fill the range exactly. Raise one only together with the other.
constexpr size_t MOST_DOCKS = 50;

// Indexed by ship kind in buildText, so the sentences must stay in the order of the kind numbers 0
// to 3.
constexpr std::array<std::string_view, 4> PURPOSE{
    "Earns credits on runs between your systems and links them into your network.",
    "Hauls fuel home from your harvesters in systems your network doesn't reach.",
    "Mines an asteroid belt and brings the ore home.",
    "Guards the routes your other ships from this system fly.",
};

// Prices a kind by the weapon of its first design, which is also the design that build() uses when
// there is no choice to make. The result of firstOf is dereferenced at once, so the kind must have
// a design.
Civ::Cost costOf(Civ& civ, int kind) { return Design::cost(kind, Design::firstOf(civ, kind)->weapon); }
std::string costLine(Civ& civ, int kind) { return Civ::costText(costOf(civ, kind)); }

// Builds one sentence from the session's totals. Fuel burnt and credits are always named; each
// later clause brings its own leading comma and appears only when its figure is above zero, so the
// sentence reads correctly with any mix of them.
std::string runsText(const Civ& civ) {
  std::string text = "Ships burn fuel on every run · this session: " + Civ::fmt(civ.fleetFuelBurned) +
                     " fuel burnt, " + Civ::fmt(civ.fleetCredits) + " cr earned";
  if (civ.fleetFuelHauled > 0) text += ", " + Civ::fmt(civ.fleetFuelHauled) + " fuel hauled";
  if (civ.fleetOre > 0)
    text += ", " + Civ::fmt(civ.fleetOre) + " ore mined (" + Civ::fmt(civ.fleetMined[Civ::TITANIUM]) +
            " titanium, " + Civ::fixed(civ.fleetMined[Civ::RARE_METALS], 1) + " rare metals)";
  if (civ.vesselsLost > 0) text += ", " + count(civ.vesselsLost, "ship") + " lost to raiders";
  if (civ.beltStrikes > 0) text += ", " + std::to_string(civ.beltStrikes) + " struck by rocks";
  return text;
}

std::string partsText(const Civ& civ) {
  std::string text = "Hulls: ";
  for (int hull = 0; hull < 4; ++hull) {
    // The separator goes in front of each hull but the first, so the list has no trailing
    // semicolon and the weapons sentence can follow directly.
    text += (hull ? "; " : "") + Hull::blurb(hull);
    if (!Hull::has(civ, hull)) text += " (needs " + std::string(Hull::need(hull)) + ")";
  }
  text += civ.has(Tech::WARSHIPS) ? ". Weapons guard a ship's group but weigh and take hold room"
                                  : ". Weapons need Warships";
  return text +
         ". A dockyard builds to a design; with more than one of a kind it asks which. Refit brings a docked "
         "ship to a design of its kind: each new part costs its price less half the old one's, and the ship "
         "is out of service 4 days. A drive-only change is free.";
}

// The prices are worked out from the current first design of each kind, so the text changes when
// the player edits that design. Kinds that depend on a missing technology are still priced, with
// the need named behind them.
std::string costsText(Civ& civ) {
  return "A freighter costs " + costLine(civ, Vessel::FREIGHTER) + "; a tanker " +
         costLine(civ, Vessel::TANKER) + "; a miner " + costLine(civ, Vessel::MINER) +
         (civ.has(Tech::ASTEROID_TRACKING) ? " (works an asteroid belt up to 3 jumps away)"
                                           : " (needs Asteroid Tracking)") +
         "; an escort " + costLine(civ, Vessel::ESCORT) +
         (civ.has(Tech::WARSHIPS) ? "" : " (needs Warships)") +
         ". Ships on one route that leave within 2 days fly together; 3 or more make a convoy, which halves "
         "each ship's risk from belts and raiders. Hold keeps a ship docked until its convoy is ready.";
}

std::string designNames(const std::vector<Design>& designs) {
  std::string names;
  // Puts a comma before each name except the first; an empty list gives an empty string.
  for (const Design& d : designs) names += (names.empty() ? "" : ", ") + d.name;
  return names;
}

}  // namespace

// Draws from the top down at the page's cursor, so the order of the calls here is the order on the
// page. Where a button has a help card, the card is added under the same id as the button.
void Ledgers::dockyards() {
  Civ& civ = view.civ();
  Pages& pages = *view.pages;
  // One dock is enough to show the section even without Jump Drive; with neither, not even the
  // heading is drawn.
  if (!civ.has(Tech::JUMP_DRIVE) && civ.docks.empty()) return;
  pages.heading("Dockyards and ships");
  if (civ.docks.empty()) {
    pages.text(
        "Build a dockyard on a world with a spaceport (select the world). A surface dockyard is cheap but "
        "every "
        "departure climbs out of the gravity well; an orbital one needs a station overhead and titanium, and "
        "its ships leave for almost nothing.",
        Tone::PLAIN, false, 11);
    return;
  }
  // The cursor is in pixels while the gap is in interface units, hence the density: at density 2
  // the 6 units become 12 pixels.
  const auto note = [&](const std::string& text, Argb color) {
    pages.text(text, color, false, 11.5f);
    pages.cursorY += 6 * view.sim.density;
  };
  note("Ships in flight " + std::to_string(Logistics::inFlight(civ)) + " of " +
           std::to_string(Logistics::capacity(civ)) + " · raise a dockyard's level to send more",
       0xAAFFFFFF);
  // With no fuel burnt there are no runs to sum up, so the row stays away in a new game.
  if (civ.fleetFuelBurned > 0) view.help->infoRow("This game's runs", runsText(civ));
  // An empty supply text means there is nothing to report, and then neither the line nor its gap
  // is drawn. A level above zero is shown as good; zero or below gets the warning colour.
  if (const std::string front = Logistics::supplyText(civ); !front.empty())
    note(front, Logistics::supplyLevel(civ) > 0 ? Tone::GOOD : 0xFFFFB060);

  const std::vector<Design>& designs = Design::list(civ);
  LedgerRow row(view, Color::withAlpha(Tone::INFO, 0x18), 50);
  row.button(Cmd::SHIP_DESIGNS, {"Ship designs · " + std::to_string(designs.size()), Icon::ROCKET}, 12, 7,
             row.width() - 12, 43);
  view.help->add(
      Cmd::SHIP_DESIGNS, "Ship designs",
      "Your designs: " + designNames(designs) +
          ". A design is a kind of ship with a hull, a weapon and a drive. Tap to change one or make a "
          "new one, side by side with cargo, toughness, mass, trip time and cost.");
  view.help->infoRow("Parts and refits", partsText(civ));
  // Docks past the limit are not drawn, because their button ids would run out of the range kept
  // for building.
  for (size_t dock = 0; dock < std::min(civ.docks.size(), MOST_DOCKS); ++dock) drawDockyard(dock);
  view.help->infoRow("Ship costs and convoys", costsText(civ));
}

void Ledgers::drawDockyard(size_t index) {
  LedgerRow row(view, Color::withAlpha(Tone::INFO, 0x18), 104);
  // The card has already been laid by the constructor above. Leaving here spares a row out of
  // sight its price checks, buttons and four help texts.
  if (!row.visible()) return;
  Civ& civ = view.civ();
  const Dock& dock = civ.docks[index];
  // The 42 units are a margin of 12 on both sides and three gaps of 6 between four buttons. With w
  // = 354 each button is 78 wide, the last one starts at 264 and ends at 342, which is 12 short of
  // the edge.
  const float w = row.width(), width = (w - 42) / 4;
  // Must come before the buttons, since LedgerRow::button records the subject at the moment it is
  // called.
  row.of(dock.body);
  row.title(dock.body + " · Lv" + std::to_string(dock.level), 14, 22, 13, w - 28);
  row.text(civ.systemName(dock.system) + (dock.orbital ? " · orbital dock" : " · dockyard") +
               " · sends up to " + count(Logistics::DOCK_CAP[size_t(dock.level)], "ship"),
           14, 41, 11, w - 28, 0xAAFFFFFF);
  for (int kind = 0; kind < 4; ++kind) {
    // Packs dock and kind into one offset, which build() takes apart again: dock 2 and kind 3 give
    // 4 × 2 + 3 = 11, and there 11 / 4 = 2 and 11 % 4 = 3.
    const int id = Cmd::DOCK_BUILD + 4 * int(index) + kind;
    const float left = 12 + float(kind) * (width + 6);
    // Affordability is judged by the first design of the kind, even when the player has several
    // and will be asked to pick one.
    const bool can = civ.afford(costOf(civ, kind)) && Logistics::shipBlock(civ, kind).empty();
    row.button(id, {Logistics::V_NAME[size_t(kind)], Icon::ROCKET, false, can}, left, 52, left + width, 96);
    view.help->add(id, "Build " + withArticle(lower(Logistics::V_NAME[size_t(kind)])), buildText(dock, kind));
  }
}

// Describes the purchase without making it. The design shown is the first of its kind in the list,
// and all prices and materials in the text follow from that one.
std::string Ledgers::buildText(const Dock& dock, int kind) const {
  Civ& civ = view.civ();
  std::vector<Design> designs = Design::list(civ);
  // The list is copied above because this removes the designs of other kinds from it; the player's
  // own list must stay whole.
  std::erase_if(designs, [kind](const Design& d) { return d.kind != kind; });
  // With no design of the kind left, a nameless default of that kind stands in, so the lines below
  // still have a hull and a weapon to read.
  const Design design = designs.empty() ? Design{{}, kind} : designs.front();
  const Civ::Cost cost = Design::cost(kind, design.weapon);
  const double credits = civ.res[Civ::CREDITS];
  const size_t ships = civ.vessels.size();

  std::string text = std::string(PURPOSE[size_t(kind)]) + " ";
  if (designs.size() > 1)
    text += "You have " + std::to_string(designs.size()) + " designs of it: tap to pick one. ";
  // The credits afterwards are a plain subtraction: 500 with a price of 120 reads 500 → 380. A
  // price above the balance shows a figure below zero, since nothing is clamped.
  text += "As " + design.name + " (" + lower(Hull::SHORT[size_t(design.hull)]) + ", " +
          lower(Weapon::SHORT[size_t(design.weapon)]) + ") it costs " +
          Civ::fullCostText(cost, Design::mats(civ, kind, design.hull, design.weapon)) + ", materials from " +
          civ.systemName(dock.system) + ". Credits " + Civ::fmt(credits) + " → " +
          Civ::fmt(credits - cost[Civ::CREDITS]) + ". Ships of yours: " + std::to_string(ships) + " → " +
          std::to_string(ships + 1) + ".";
  // The same check dims the build button, so the card can tell the player why it is dimmed.
  if (const std::string why = Logistics::shipBlock(civ, kind); !why.empty()) text += " " + why + ".";
  return text;
}

// These three take an offset they don't use because the command table in onUi holds handlers of
// one signature.
void Ledgers::openHull(size_t) { view.picker->openHull(); }
void Ledgers::openWeapon(size_t) { view.picker->openWeapon(); }
void Ledgers::openDesigns(size_t) { view.picker->openDesigns(); }

void Ledgers::build(size_t button) {
  Civ& civ = view.civ();
  // An id within the command range can still point past the docks that exist, so the dock number
  // is checked before use.
  if (button / 4 >= civ.docks.size()) return;
  // A copy, so the dock's name is still good for the message after buildDesign has worked on the
  // civ.
  const Dock dock = civ.docks[button / 4];
  const int kind = int(button % 4);
  // With several designs of the kind the picker takes over and nothing is built here.
  if (std::ranges::count(Design::list(civ), kind, &Design::kind) > 1)
    return view.picker->openBuild(kind, &dock);
  const std::string why = Logistics::buildDesign(civ, dock, Design::firstOf(civ, kind));
  // An empty reason means the ship was built. Its name is read from the end of civ.vessels, so
  // this relies on new ships being appended there.
  view.say(why.empty() ? civ.vessels.back().name + " is ready at " + dock.body + " · tap its route to send it"
                       : why);
}
