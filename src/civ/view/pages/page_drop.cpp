/*
 * Lists what the selected station can drop and onto which bodies, and starts the drop that a
 * button asks for. Drawing and handling each ask view.drops for the targets of the selected craft,
 * and a button's id holds only the target's place in that list and the payload's number. Both
 * therefore depend on the list having the same order. The price lines come first, then one row per
 * target with its state and its payload buttons.
 */
#include <algorithm>
#include <array>
#include <string>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/flight/drops.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/page_contents.h"

namespace {

// Limits only how many rows are drawn; dropUi checks an index against the whole list of targets.
constexpr size_t MOST_TARGETS = 24;

struct Payload {
  std::string_view name;  // on a button
  Icon::Id icon;
};
// The order is that of the payload numbers, since the index goes on as the payload to the cost,
// block and start calls. The telescope has to stay last, because bodies that aren't moons get only
// the first three buttons.
constexpr std::array<Payload, 4> PAYLOADS{{{"Mining Rig", Icon::PICKAXE},
                                           {"Settlement", Icon::DOME},
                                           {"Spaceport", Icon::BOXED_PLUS},
                                           {"Telescope", Icon::ORBIT}}};

// The cost depends on the system as well as the payload, as does whether the drop counts as a
// colonizing package.
std::string price(const Civ& civ, int sys, int payload) {
  const bool package = civ.colonyPackage(sys, payload);
  std::string text = std::string(Civ::PAYLOAD_NAMES[size_t(payload)]) +
                     (package ? " (with a spaceport)" : "") + ": " +
                     Civ::fullCostText(civ.dropCost(sys, payload), civ.dropMats(sys, payload));
  if (package) text += " · a colonizing package: the first colony in a system brings its spaceport";
  if (payload == Civ::TELESCOPE_BASE) {
    text +=
        " · moons only; a mine on the same moon dims it. Bases on the moons of two planets form an array "
        "that sees across the galaxy";
  }
  return text;
}

std::string stateOf(const Civ& civ, int sys, const Body& world) {
  const Colony* colony = civ.colony(sys, world.name);
  std::string text = world.typeName();
  if (!colony) {
    text += " · unclaimed";
  } else {
    if (colony->active) text += " · settled";
    if (colony->mineLevel > 0) text += " · mined";
    if (colony->spaceport) text += " · spaceport";
    if (colony->telescope) text += " · telescope";
  }
  // Deposits are told only for a world that has a colony or whose key is in doneKeys; for others
  // the text ends here.
  if (!(colony || civ.doneKeys.contains(Civ::key(sys, world.name)))) return text;
  const Worlds::Deposits d = civ.worlds->deposits(sys, world.name, world.type);
  const auto one = [](double rich) { return Civ::fixed(rich, 1); };  // rounded as in the world's panel
  // A robotic species sees energy in the place of fertility; the three seams are the same for
  // both.
  return text + " · " + (civ.robotic() ? "energy " + one(civ.energyRich(d)) : "fert " + one(d.fertility)) +
         " str " + one(d.seams[0]) + " vol " + one(d.seams[1]) + " exo " + one(d.seams[2]);
}

void drawTarget(CivView& view, const Body& world, int index) {
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  LedgerRow row(view, Tone::TABLE_CARD, 96);
  if (!row.visible()) return;
  row.title(world.name, 14, 22, 14, row.width() - 28);
  row.text(stateOf(civ, sys, world), 14, 40, 10.5f, row.width() - 28, 0xAAFFFFFF);

  const int count = world.moon ? 4 : 3;  // telescopes stand on moons
  // Takes off margins of 14 at each side and gaps of 6 between buttons. In a row 418 wide a moon's
  // four buttons are 93 wide each, and a planet's three are 126.
  const float width = (row.width() - 28 - 6 * float(count - 1)) / float(count);
  for (int p = 0; p < count; ++p) {
    // A text here is the reason why the drop can't be made: it replaces the button's label and
    // disables it. The label is a view into this string, so the string has to live until
    // row.button is done.
    const std::string block = view.drops->block(world, p);
    const auto& [name, icon] = PAYLOADS[size_t(p)];
    const bool affordable = civ.afford(civ.dropCost(sys, p)) && civ.affordDrop(sys, p);
    const float left = 14 + float(p) * (width + 6);
    // Four ids are reserved per target even when only three buttons are drawn. Target 2 with
    // payload 2 is the base plus 10, which dropUi splits into 10 / 4 = 2 and 10 % 4 = 2.
    row.button(Cmd::DROP_PAYLOAD + 4 * index + p,
               {!block.empty() ? std::string_view(block)
                : world.moon   ? name
                               : Civ::PAYLOAD_NAMES[size_t(p)],
                icon, false, block.empty() && affordable},
               left, 52, left + width, 88);
  }
}

}  // namespace

void PageContents::drop(CivView& view) {
  Pages& page = *view.pages;
  const BodyPtr craft = view.sim.selected;
  if (!craft || !craft->craftKind) return page.text("Select a station first.", Tone::PLAIN, false, 12);
  const auto targets = view.drops->targets(*craft);
  if (targets.empty()) {
    return page.text("The station must be in a stable orbit around a planet or moon.", Tone::ATTENTION, false,
                     12);
  }
  page.text("Payloads are paid from your stockpile and land in a few moments.", Tone::PLAIN, false, 11);
  for (int p = 0; p < int(PAYLOADS.size()); ++p)
    page.text(price(view.civ(), view.shownSystem(), p), 0xBBFFFFFF, false, 11);
  for (size_t i = 0; i < std::min(targets.size(), MOST_TARGETS); ++i) drawTarget(view, *targets[i], int(i));
}

bool PageContents::dropUi(CivView& view, int id) {
  const int target = (id - Cmd::DROP_PAYLOAD) / 4, payload = (id - Cmd::DROP_PAYLOAD) % 4;
  // The id itself is compared with the base because division rounds towards zero: one below the
  // base would also give target 0. The upper bound claims 4000 ids for this page.
  if (id < Cmd::DROP_PAYLOAD || target >= 1000) return false;
  const BodyPtr craft = view.sim.selected;
  if (!craft || !craft->craftKind) return true;
  const auto targets = view.drops->targets(*craft);
  // The page closes only when the drop has really started; otherwise it stays open for another
  // choice.
  if (size_t(target) < targets.size() && view.drops->start(craft, targets[size_t(target)], payload))
    view.pages->open = Pages::NONE;
  return true;
}
