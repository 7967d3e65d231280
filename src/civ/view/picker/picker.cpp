/*
 * Runs one open sheet of options at a time. The sheet is made anew before an option is chosen, the
 * second button acts or the choice is committed, so each works on the present state; if it can't
 * be made any more, the picker closes.
 */
#include "civ/view/picker/picker.h"

#include <algorithm>
#include <utility>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/picker/picker_screen.h"
#include "civ/view/picker/picker_sheet.h"

Picker::Picker(CivView& view) : view(view) {}
Picker::~Picker() = default;

// ---- choices

Civ& PickerChoice::civ() const { return view.civ(); }

Vessel* VesselChoice::vessel() const {
  const auto at = std::ranges::find(civ().vessels, name, &Vessel::name);
  return at == civ().vessels.end() ? nullptr : &*at;
}

std::optional<PickerSheet> VesselChoice::sheet() {
  const Vessel* v = vessel();
  return v ? std::optional(sheetOf(*v)) : std::nullopt;
}

// Needs the vessel to exist. Picker::commit() sees to that by renewing first, which fails when
// sheet() finds none.
Outcome VesselChoice::commit() { return commitTo(*vessel()); }

// ---- the open sheet

void Picker::open(std::unique_ptr<PickerChoice> next) {
  choice = std::move(next);
  scroll = scrollMax = 0;
  tapped = 0;
  // The screen appears only if a sheet could be made; otherwise renew() has already dropped the
  // choice.
  if (renew()) view.sim.screens.raise<PickerScreen>(view);
}

bool Picker::close() { return std::exchange(choice, nullptr) != nullptr; }

bool Picker::renew() {
  if (!choice) return false;
  std::optional<PickerSheet> sheet = choice->sheet();
  // close() gives true here, as a choice is open, so this returns false.
  if (!sheet) return !close();
  choice->shown = std::move(*sheet);
  renewed = view.sim.frameCount;
  return true;
}

void Picker::scrollBy(float by) { scroll = std::clamp(scroll + by, 0.0f, scrollMax); }

bool Picker::onUi(int id) {
  if (!choice) return false;
  if (id == Cmd::PICK_COMMIT) {
    commit();
  } else if (id == Cmd::PICK_CANCEL) {
    close();
  } else if (id == Cmd::PICK_SECOND) {
    // Still true when the sheet has closed, since the button was the picker's own.
    if (!renew()) return true;
    view.show(choice->alt());
    renew();
  } else if (id >= Cmd::PICK && id < Cmd::PICK + PickerChoice::GROUPS * PickerChoice::MOST_OPTS) {
    tap(id);
  } else {
    return false;
  }
  return true;
}

void Picker::tap(int id) {
  if (!renew()) return;
  // With 10 options to a group, PICK + 23 would be group 2, place 3.
  const size_t group = size_t(id - Cmd::PICK) / PickerChoice::MOST_OPTS;
  const size_t place = size_t(id - Cmd::PICK) % PickerChoice::MOST_OPTS;
  const auto& groups = choice->shown.groups;
  if (group >= groups.size() || place >= groups[group].opts.size()) return;
  const PickerSheet::Opt& opt = groups[group].opts[place];
  if (!opt.block.empty()) return view.say(opt.label + ": " + opt.block);

  // A pad has no quick way to the main button: pressed again on what it just chose, it means that.
  const bool again = std::exchange(tapped, id) == id && choice->pick[group] == opt.value;
  if (again && choice->padCommits && view.sim.controls.device == Controls::PAD) return commit();
  // opt points into the sheet that renew() replaces, so it mustn't be used after that.
  choice->choose(int(group), opt.value);
  renew();
}

void Picker::commit() {
  if (!renew()) return;
  if (const std::string& why = choice->shown.block; !why.empty()) return view.say(why);
  const Outcome outcome = choice->commit();
  if (outcome.done() && !choice->staysOpen)
    close();
  else
    renew();
  view.show(outcome);
}
