// Launching by hand, and the craft that results.
#include <algorithm>

#include "civ/rules/launches/launches.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/strand.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/launch/aim.h"

// For a craft serving as the site this is the world it is at, not the craft's own name, so that
// world can be left out of the destinations and the capture zones.
std::string Aim::launchOrigin(const Body& site) {
  const Civ::CraftPtr craft = site.craft.lock();
  return craft ? craft->world : site.name;
}

std::string Aim::craftLine() const {
  Civ& civ = view.civ();
  const Civ::Cost cost = civ.kindCost(kind);
  const Civ::Mats mats = civ.kindMats(kind);
  if (!Sites::isSiteKind(kind)) return "CRAFT · " + Civ::fullCostText(cost, mats) + " + volatiles";
  const Sites::Site* const site = Sites::at(civ, view.shownSystem(), kind);
  const std::string price = Civ::costText(cost);
  return "CRAFT · " + (price.empty() ? "" : price + " · ") +
         (!site           ? "built at a site: " + Civ::matsText(mats)
          : site->ready() ? "site ready"
                          : "site " + whole(100 * site->frac()) + "%");
}

// Weak pulls fall into two bands: under 5% nothing happens, and from 5% to 12% the player is told
// to pull further, unless a free aim is predicted to arrive. A free pull of 8% that arrives does
// launch. On a refused launch the mode stays, so the player can try again.
void Aim::launch() {
  const BodyPtr from = site();
  if (!from)
    return view.sim.toast("No launch site here. Drop a spaceport onto a colony in this system first");
  const double pull = rawPower();
  if (pull < 0.05) return;
  // The strongest rockets need less than that for an orbit around the world they leave.
  const bool meant = free && prediction.end == Prediction::ARRIVES;
  if (pull < 0.12 && !meant) return view.sim.toast("Pull back further to launch");
  ++launches;
  if (!launchWith(*from, launchStart(*from), kind)) return;
  mode = OFF;
}

// Shared by the hand launch and the autopilot, which also passes the name of its destination. The
// outcome is shown before the null check so that a refusal gets its message too; null tells the
// caller that nothing was launched.
Civ::CraftPtr Aim::launchWith(const Body& from, const Start& start, int craftKind, std::string_view to) {
  const auto [outcome, craft] = Launches::launch(
      view.civ(), {view.shownSystem(), craftKind, from.name, !from.craftKind, start.dv, std::string(to)});
  view.show(outcome);
  if (!craft) return nullptr;
  view.flight->setOrigin(*craft, launchOrigin(from));
  const BodyPtr body = view.flight->spawnBody(craft, start.state);
  view.sim.scene.addFx(0xFFFFC080, true, body->x, body->y, std::max(0.8 * from.radius, 0.4), 0.5f, body);
  view.sim.selected = body;
  view.sim.session->craftChanged(craft->name, false);
  return craft;
}
