// Launching: what it costs, what it needs, and the craft that results.
#include <algorithm>
#include <cmath>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/launch/aim.h"
#include "ui/sfx.h"

namespace {

constexpr double STAR_BASE_CREW = 8;
constexpr double ORBITAL_SHARE = 0.35;  // of the fuel's delta-v, from a station

}  // namespace

std::string Aim::launchOrigin(const Body& site) {
  const Civ::CraftPtr craft = site.craft.lock();
  return craft ? craft->world : site.name;
}

std::string Aim::siteBlock(int sys, int craftKind) const {
  Civ& civ = view.civ();
  if (Strand::stranded(civ, sys))
    return "Stranded: out of fuel · nothing launches or is built here until water arrives";
  if (Sites::ready(civ, sys, craftKind)) return {};
  if (const Sites::Site* site = Sites::at(civ, sys, craftKind)) return Sites::status(civ, *site);
  return std::string(Civ::KIND_NAMES[size_t(craftKind)]) +
         "s are built at a construction site first · tap Build site";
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

void Aim::launch() {
  const BodyPtr from = site();
  if (!from)
    return view.sim.toast("No launch site here. Drop a spaceport onto a colony in this system first");
  const double pull = rawPower();
  if (pull < 0.05) return;
  if (pull < 0.12) return view.sim.toast("Pull back further to launch");
  ++launches;
  if (!launchWith(*from, launchStart(*from), kind)) return;
  mode = OFF;
}

Civ::CraftPtr Aim::launchWith(const Body& from, const Start& start, int craftKind, std::string_view to) {
  Civ& civ = view.civ();
  const int sys = view.shownSystem();
  const auto refuse = [this](const std::string& why) {
    view.say(why);
    return nullptr;
  };
  const bool surface = !from.craftKind;
  const Civ::Cost cost = civ.kindCost(craftKind);
  const double fuel = civ.launchFuel(craftKind, surface, surface ? start.dv : ORBITAL_SHARE * start.dv);
  if (!civ.afford(cost, fuel)) return refuse(civ.missing(cost, fuel));
  if (craftKind == Civ::ASCENSION_GATE)
    if (const std::string why = civ.gateBlock(sys); !why.empty()) return refuse(why);

  if (Sites::isSiteKind(craftKind)) {
    if (const std::string why = siteBlock(sys, craftKind); !why.empty()) return refuse(why);
    const int used = Sites::ready(civ, sys, craftKind)->id;
    std::erase_if(civ.sites, [used](const Sites::Site& s) { return s.id == used; });
    Sites::order(civ);
  } else {
    const Civ::Mats mats = civ.kindMats(craftKind);
    if (!civ.affordMats(sys, mats)) return refuse(civ.needMats(sys, mats));
    civ.payMats(sys, mats);
  }
  civ.pay(cost, fuel);

  const auto craft = std::make_shared<CraftRec>();
  craft->sys = sys;
  craft->kind = craftKind;
  craft->name = civ.newCraftName(craftKind);
  craft->dv = civ.craftDv(craftKind);
  if (craftKind == Civ::STAR_BASE) craft->crew = STAR_BASE_CREW;
  craft->destName = to;
  civ.craft.push_back(craft);
  view.flight->setOrigin(*craft, launchOrigin(from));
  const BodyPtr body = view.flight->spawnBody(craft, start.state);
  view.sim.scene.addFx(0xFFFFC080, true, body->x, body->y, std::max(0.8 * from.radius, 0.4), 0.5f);
  view.sim.selected = body;
  view.say(craft->name + " launched from " + from.name + " · " + Civ::fmt(fuel) + " fuel burned");
  Sfx::play(Sfx::LAUNCH);
  view.sim.session->craftChanged(craft->name, false);
  return craft;
}
