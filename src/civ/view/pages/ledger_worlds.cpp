// The table of the player's worlds, and the table of the spacecraft that drop payloads onto them.
#include <algorithm>

#include "civ/rules/supply/strand.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/figures/craft_art.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/supply_pages.h"

namespace {

// The same counts as in onUi's table for the world and craft commands; a row past them would have
// ids that belong to no command of its kind.
constexpr size_t MOST_WORLDS = 200, MOST_CRAFT = 300;

// The numbers serve as the sort key of the Status column and as indexes into DOTS and TEXTS, so
// they must run from 0 upwards with the most urgent last.
enum WorldLevel : int { LINKED, UNLINKED, STRANDED };

WorldLevel levelOf(const Civ& civ, const Colony& c) {
  // Tested first, so a stranded world is reported as such even when it is connected.
  if (Strand::stranded(civ, c.sys)) return STRANDED;
  return c.connected ? LINKED : UNLINKED;
}

std::string statusOf(const Civ& civ, const Colony& c) {
  switch (levelOf(civ, c)) {
    case STRANDED: return "Stranded: no fuel reaches it";
    case UNLINKED:
      return civ.hasPort(c.sys) ? "Not linked: open a freight line" : "Not linked: needs a spaceport";
    default: break;
  }
  // A linked world may still have a supply message, which then takes the place of the plain
  // status.
  if (std::string dry = Strand::line(civ, c.sys); !dry.empty()) return dry;
  return c.active ? "Linked" : "Outpost · linked";
}

// The craft must have arrived and be at a world. One in flight, or placed in a system without a
// world, can't drop.
bool canDrop(const CraftRec& c) {
  return (c.kind == Civ::ORBITAL_STATION || c.kind == Civ::COLONY_STARSHIP) && c.placed && !c.world.empty();
}

// Returns the first match in the order of civ.craft, or null. drawWorld uses it to enable the Drop
// button and dropOnWorld to choose the craft, so both follow the same rule.
Civ::CraftPtr dropper(const Civ& civ, const Colony& over) {
  for (const Civ::CraftPtr& c : civ.craft)
    if (c->sys == over.sys && c->world == over.world && canDrop(*c)) return c;
  return nullptr;
}

}  // namespace

// ---- worlds

void Ledgers::worlds() {
  const Civ& civ = view.civ();
  view.pages->heading("Worlds · " + std::to_string(civ.colonies.size()));
  header(WORLDS);
  const auto key = [&civ](size_t row, int column) -> Key {
    const Colony& c = civ.colonies[row];
    switch (column) {
      // Outposts get -1, which keeps them below an active world with a population of 0.
      case 1: return {c.active ? c.pop : -1};
      case 2: return {c.out[Civ::CREDITS]};
      case 3: return {double(levelOf(civ, c))};
      // Worlds of the home system get an empty system name and so lead the ascending order. The
      // zero character keeps system and world apart, so the world's name only decides within one
      // system.
      default: return {0, (c.sys == civ.homeSys ? "" : civ.systemName(c.sys)) + '\0' + c.world};
    }
  };
  for (size_t row : inOrder(WORLDS, std::min(civ.colonies.size(), MOST_WORLDS), key)) drawWorld(row);
}

void Ledgers::drawWorld(size_t index) {
  LedgerRow row(view, Tone::TABLE_CARD, 62);
  if (!row.visible()) return;
  static constexpr std::array<Argb, 3> DOTS{Tone::GOOD, Tone::ATTENTION, Tone::BAD};
  static constexpr std::array<Argb, 3> TEXTS{Tone::PLAIN, Tone::ATTENTION, Tone::BAD};
  const Civ& civ = view.civ();
  const Colony& c = civ.colonies[index];
  const WorldLevel level = levelOf(civ, c);
  const float w = row.width(), button = std::min(74.0f, 0.17f * w);

  row.of(c.world);
  row.dot(DOTS[level], 12, 18);
  row.title(c.world, 24, 22, 13, 0.42f * w);
  row.text((c.active ? Civ::fmtPop(c.pop) : "outpost") + " · " + Civ::fmtRate(c.out[Civ::CREDITS]) +
               " cr · " + (c.sys == civ.homeSys ? "home" : civ.systemName(c.sys)),
           0.46f * w, 22, 11, 0.52f * w, Tone::CLEAR);
  // The status shares its height with the buttons, so three of them are taken off its width: a row
  // of 400 has buttons of 68 and leaves 400 - 48 - 204 = 148 units for the text.
  row.text(statusOf(civ, c), 24, 42, 10.5f, w - 48 - 3 * button, TEXTS[level]);
  row.actions(30, 56, button,
              {{Cmd::WORLD_GO + int(index), "Go"},
               {Cmd::WORLD_SUPPLY + int(index), "Supply"},
               {Cmd::WORLD_DROP + int(index), "Drop", dropper(civ, c) != nullptr}});
}

void Ledgers::goToWorld(size_t index) {
  if (index >= view.civ().colonies.size()) return;
  // A copy, so that the arguments don't depend on the colony list while goTo runs.
  const Colony c = view.civ().colonies[index];
  view.goTo(c.sys, c.world);
}

void Ledgers::supplyWorld(size_t index) {
  if (index < view.civ().colonies.size()) view.pages->supply->openSystem(view.civ().colonies[index].sys);
}

void Ledgers::dropOnWorld(size_t index) {
  if (index >= view.civ().colonies.size()) return;
  const Colony& c = view.civ().colonies[index];
  // Looked up again at the tap, because the station may have left since the button was drawn.
  if (Civ::CraftPtr from = dropper(view.civ(), c)) return dropFrom(std::move(from));
  view.sim.toast("No station of yours orbits " + c.world + " to drop from");
}

// ---- spacecraft

void Ledgers::craft() {
  const Civ& civ = view.civ();
  view.pages->heading("Spacecraft · " + std::to_string(civ.craft.size()));
  if (civ.craft.empty()) {
    view.pages->text("No craft yet. Use Launch at a spaceport.", Tone::PLAIN, false, 12);
    return;
  }
  header(CRAFT);
  const auto key = [&civ](size_t row, int column) -> Key {
    const CraftRec& c = *civ.craft[row];
    switch (column) {
      case 1: return {double(c.kind)};
      case 2: return {0, civ.systemName(c.sys) + '\0' + c.world};
      // Craft in flight get 1 and placed ones 0, so the descending order that this column starts
      // with lists those in flight first.
      case 3: return {c.placed ? 0.0 : 1.0};
      default: return {0, c.name};
    }
  };
  for (size_t row : inOrder(CRAFT, std::min(civ.craft.size(), MOST_CRAFT), key)) drawCraft(row);
}

void Ledgers::drawCraft(size_t index) {
  LedgerRow row(view, Tone::TABLE_CARD, 54);
  if (!row.visible()) return;
  const Civ& civ = view.civ();
  const CraftRec& c = *civ.craft[index];
  const float w = row.width(), button = std::min(74.0f, 0.17f * w);
  std::string where = std::string(Civ::KIND_NAMES[size_t(c.kind)]) + " · " + civ.systemName(c.sys);
  if (!c.placed) where += " · in flight";
  if (c.placed && !c.world.empty()) where += " · orbiting " + c.world;

  row.of(c.name);
  row.dot(c.placed ? Tone::GOOD : Tone::INFO, 12, 18);
  // Sets the alpha bits, so the name is fully opaque whatever alpha the craft's colour has.
  row.title(c.name, 24, 22, 12.5f, w - 46 - 2 * button, CraftArt::color(c.kind) | 0xFF000000);
  row.text(where, 24, 41, 10.5f, w - 46 - 2 * button);
  row.actions(10, 44, button,
              {{Cmd::CRAFT_GO + int(index), "Go"}, {Cmd::CRAFT_DROP + int(index), "Drop", canDrop(c)}});
}

void Ledgers::goToCraft(size_t index) {
  if (index < view.civ().craft.size()) show(view.civ().craft[index]);
}

void Ledgers::dropFromCraft(size_t index) {
  if (index < view.civ().craft.size()) dropFrom(view.civ().craft[index]);
}

// Moves the view to the craft, then selects its body and lets the camera follow. The record holds
// only a weak link to the body, so it may be gone; null is returned then, with the view already
// moved but the selection unchanged.
BodyPtr Ledgers::show(Civ::CraftPtr c) {
  view.goTo(c->sys, c->world);
  const BodyPtr body = c->live.lock();
  if (!body || !body->alive) return nullptr;
  view.sim.selected = body;
  view.sim.camera.follow = true;
  return body;
}

// Each check relies on the one before: the record must allow a drop, the body must be in view and
// selected, and the craft must have power. Only then does the drop page open. A failure at the
// last two steps leaves the view where show() took it.
void Ledgers::dropFrom(Civ::CraftPtr c) {
  if (!canDrop(*c))
    return view.sim.toast(c->name + " must be a station or starship in orbit to drop payloads");
  if (!show(c)) return view.sim.toast(c->name + " isn't in view");
  if (std::string why = Civ::noPower(*c); !why.empty()) return view.sim.toast(std::move(why));
  view.pages->show(Pages::DROP);
}
