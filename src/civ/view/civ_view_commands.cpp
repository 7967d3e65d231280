// What the buttons of the system view do, beside those of pages and cards.
#include <algorithm>
#include <cmath>

#include "civ/rules/economy/colony_works.h"
#include "civ/rules/fleet/launch_queue.h"
#include "civ/rules/fleet/vessels.h"
#include "civ/rules/launches/launches.h"
#include "civ/rules/supply/sites.h"
#include "civ/rules/supply/supply.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/events/news.h"
#include "civ/view/flight/flight.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hud/hud.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/map/civ_map.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/merchants.h"
#include "civ/view/pages/pages.h"
#include "civ/view/pages/supply_pages.h"
#include "civ/view/picker/picker.h"

std::span<const std::string_view> CivView::tabs() const { return Pages::TAB_NAMES; }

// What a guest can't do where an older program hosts, or empty.
static std::string_view hostsTask(int id) {
  // A returned text means the order belongs to the host alone. onUi() says it instead of acting,
  // but only in a session that doesn't take orders.
  if (id == Cmd::BUILD_WARSHIP || id == Cmd::SCRAP_WARSHIP)
    return "Warships are built and scrapped by the player who hosts this game";
  if (id == Cmd::STORM_PIRATES || id == int(Cmd::DEAL) + DiplomacyPages::RECON)
    return "Warships are sent out by the player who hosts this game";
  // Each slot of the launch queue has a cancel button with an id of its own, counted up from
  // CANCEL_LAUNCH. The third slot is CANCEL_LAUNCH + 2, and the first id past the range is
  // CANCEL_LAUNCH + MOST.
  if (id == Cmd::QUEUE_LAUNCH ||
      (id >= Cmd::CANCEL_LAUNCH && id < Cmd::CANCEL_LAUNCH + int(LaunchQueue::MOST)))
    return "Launches are scheduled by the player who hosts this game";
  return {};
}

// Ids below CIV_FIRST are handed back with false. From there on the answer is true even if no
// handler knew the id or the order was refused, so a caller can't read success from it.
bool CivView::onUi(int id) {
  if (id < Cmd::CIV_FIRST) return false;
  if (const std::string_view task = hostsTask(id); !task.empty() && !sim.session->takesOrders()) {
    say(task);
  } else if (id == Cmd::ATLAS_OPEN) {
    pages->atlasShown = true;
  } else if (id >= Cmd::ATLAS_HUB && id < Cmd::ATLAS_TECH + Tech::COUNT) {
    // The atlas is asked before the chain below, so a handler there that claimed an id from this
    // range would not get it. The handlers of the chain are tried in turn until one returns true,
    // and pages get what is left.
    pages->atlas.onUi(id, civ());
  } else if (!picker->onUi(id) && !help->onUi(id) && !hub->onUi(id) && !news->onUi(id) &&
             !merchants->onUi(id) && !hud->tutorial.onUi(id) && !onLaunchUi(id) && !onCraftUi(id) &&
             !onWorldUi(id) && !map->card.onUi(id)) {
    pages->onUi(id);
  }
  return true;
}

// ---- pages, launching and getting around

bool CivView::onLaunchUi(int id) {
  switch (id) {
    case Cmd::OPEN_RESEARCH: pages->show(Pages::RESEARCH); return true;
    case Cmd::OPEN_FLEET: pages->show(Pages::FLEET); return true;
    case Cmd::OPEN_SUPPLY: pages->show(Pages::SUPPLY); return true;
    case Cmd::OPEN_GOALS: pages->show(Pages::GOALS); return true;
    case Cmd::MAP_REGIONS: map->territories.toggleRegions(); return true;
    case Cmd::OPEN_EMPIRE: pages->show(Pages::EMPIRE); return true;
    case Cmd::OPEN_DIPLOMACY: diplomacy->open(-1); return true;
    case Cmd::GO_HOME: showHome(); return true;
    case Cmd::SESSION_DETAILS: sim.toast(sim.session->details()); return true;
    case Cmd::PANEL_CLOSE: sim.selected = nullptr; return true;
    case Cmd::PANEL_FOLLOW: sim.camera.follow = !sim.camera.follow; return true;

    case Cmd::LAUNCH_AIM:
      // The same button opens and leaves the launch aim. Entering needs a site in this system.
      // Without one the player is told what to build, and a station is mentioned only once the
      // shipyard is known.
      if (aim->mode == Aim::LAUNCH)
        aim->cancel();
      else if (aim->site())
        aim->enterLaunch();
      else
        say(std::string("No launch site in this system: you need a spaceport here") +
            (civ().has(Tech::ORBITAL_SHIPYARD) ? " or a station in orbit" : ""));
      return true;
    case Cmd::AIM_CANCEL: aim->cancel(); return true;
    case Cmd::CRAFT_PREV: stepKind(-1); return true;
    case Cmd::CRAFT_NEXT: stepKind(1); return true;
    case Cmd::SITE_PREV:
    case Cmd::SITE_NEXT: aim->siteIndex += id == Cmd::SITE_NEXT ? 1 : -1; return true;
    case Cmd::DESTINATION_PREV: autopilot->cycleDestination(-1); return true;
    case Cmd::DESTINATION_NEXT: autopilot->cycleDestination(1); return true;
    // The place on the mini map is where the finger went down, not where it was lifted.
    case Cmd::MINI_MAP: autopilot->pickOnMiniMap(sim.touch.downX, sim.touch.downY); return true;
    case Cmd::AUTOPILOT:
      if (autopilot->active())
        autopilot->stop("Autopilot cancelled");
      else
        autopilot->start();
      return true;
    case Cmd::FREE_AIM: toggleFreeAim(); return true;
    case Cmd::LAUNCH_SITE_BUILD: buildSite(); return true;
    default: return false;
  }
}

// The setting is static, so it holds for the whole class and not just this aim. An aim begun under
// the old setting is dropped by reset().
void CivView::toggleFreeAim() {
  Aim::free = !Aim::free;
  aim->reset();
  say(Aim::free ? "Free aim: no locks or snaps, the path follows your drag exactly"
                : "Aim Assist on: rough aims lock onto orbits around planets and the sun");
}

// To the next kind that can be built at all.
void CivView::stepKind(int by) {
  const auto& order = Civ::LAUNCH_ORDER;
  const int count = int(order.size());
  // A kind that isn't in the order is found at its end, which the remainder turns into index 0.
  int at = int(std::ranges::find(order, aim->kind) - order.begin()) % count;
  // Adding count keeps the index from going negative: with 6 kinds, a step back from 0 gives (0 −
  // 1 + 6) % 6 = 5. After count steps the index is back where it began, so if no kind is known the
  // loop still ends and leaves the choice as it was.
  for (int i = 0; i < count; ++i) {
    at = (at + by + count) % count;
    if (Launches::known(civ(), order[size_t(at)])) break;
  }
  aim->kind = order[size_t(at)];
}

// Far enough out for what circles it.
double CivView::focusRadius(const Body& body) const {
  // Starts at four radii and widens to a quarter beyond the farthest body hosted by this one. A
  // planet of radius 2 with a moon 20 away gives max(8, 25) = 25. Craft are passed over, so one on
  // a wide orbit doesn't shrink the planet on screen.
  double r = 4 * body.radius;
  for (const BodyPtr& b : sim.scene.bodies) {
    if (b->craftKind || b.get() == &body || flight->hostOf(*b).get() != &body) continue;
    r = std::max(r, 1.25 * std::hypot(b->x - body.x, b->y - body.y));
  }
  return r;
}

void CivView::goTo(int sys, std::string_view name) {
  // Pages cover the system, so an open one would hide what is about to be shown.
  pages->open = Pages::NONE;
  focusOn(sys, std::string(name));  // it may belong to what storing a system replaces
}

// Takes a string of the caller's and not a view, because the name is needed again after the scene
// has changed. An unknown system closes the map and does nothing more.
void CivView::focusOn(int sys, const std::string& world) {
  sim.closeMap();
  Galaxy::StarSys* const system = sysAt(sys);
  if (!system) return;
  if (shownSystem() != sys) {
    // The system on show has to be stored before another is entered, while the scene still holds
    // it. If the wanted system is already shown, neither step is taken.
    sim.storeCurrentSystem();
    sim.enterSystem(*system);
  }
  // Looked up only now, since the body has to be found in the system just entered. If it isn't
  // there, the system stays on show with selection and camera untouched by the lines below.
  const BodyPtr body = find(world);
  if (!body) return;
  sim.selected = body;
  sim.camera.follow = true;
  // The radius in focus fills 42% of the shorter side: with 1080 by 2400 and a radius of 25 the
  // zoom is 1080 × 0.42 / 25, about 18.1. Radii under 2.5 count as 2.5, so a tiny body isn't
  // magnified without end.
  sim.camera.zoom =
      std::clamp(std::min(sim.width, sim.height) * 0.42 / std::max(focusRadius(*body), 2.5), 0.02, 300.0);
}

void CivView::showHome() {
  focusOn(civ().homeSys, civ().homeWorld);
  hud->tutorial.keepInView();
}

// ---- the selected craft

bool CivView::onCraftUi(int id) {
  // A copy of the pointer, not a reference to the selection: scrap() clears sim.selected and goes
  // on using the body.
  const BodyPtr body = sim.selected;
  const Civ::CraftPtr craft = body ? body->craft.lock() : nullptr;
  const bool operation = id >= Cmd::WORLD_OPERATION && id < Cmd::WORLD_OPERATION + int(Civ::OP_NAMES.size());
  // BRAKE, MOUTH_STATION and the operations are named apart because the range from BURN to SCRAP
  // isn't relied on to hold them.
  if ((id < Cmd::BURN || id > Cmd::SCRAP) && id != Cmd::BRAKE && id != Cmd::MOUTH_STATION && !operation)
    return false;
  // The command is one of a craft, so it counts as handled even with no craft selected. Returning
  // false would pass it on to the handlers for worlds, the map and pages.
  if (!craft) return true;
  CraftRec& c = *craft;
  if (operation) {
    // The distance from WORLD_OPERATION is the index of the operation. A craft with no world has
    // nowhere to build, and nothing is said.
    if (!c.world.empty()) show(ColonyWorks::buildOperation(civ(), c.sys, c.world, id - Cmd::WORLD_OPERATION));
    return true;
  }
  // Refuelling, scrapping and keeping station at the mouth stay possible for a craft without
  // power. Other commands in the switch stop here with the reason.
  const bool needsPower = id != Cmd::REFUEL && id != Cmd::SCRAP && id != Cmd::MOUTH_STATION;
  if (const std::string dark = Civ::noPower(c); needsPower && !dark.empty()) return say(dark), true;
  const bool burns = id == Cmd::BURN || id == Cmd::BRAKE || id == Cmd::CIRCULARIZE;
  if (const Body* to = flight->comingTo(*body); burns && to)  // its way there is laid out
    return say(c.name + " is coming in to orbit " + to->name), true;
  switch (id) {
    case Cmd::BURN:
      if (aim->mode == Aim::BURN) {
        aim->cancel();
      } else if (c.dv < 0.01) {
        say("No dv left. Refuel at a linked system");
      } else {
        aim->mode = Aim::BURN;
        aim->burnBody = body;
        say(sim.controls.device == Controls::PAD ? Aim::BY_PAD : "Drag back anywhere and release to burn");
      }
      break;
    case Cmd::CIRCULARIZE: aim->circularize(*body); break;
    case Cmd::BRAKE:
      // Braking gives up the destination, which circularizing leaves alone.
      c.destName.clear();
      aim->brake(*body);
      break;
    case Cmd::DROP: pages->show(Pages::DROP); break;
    case Cmd::REFUEL: {
      const Outcome outcome = Launches::refuel(civ(), c);
      // The session hears of the craft only if the refuelling took place. The player sees the
      // outcome either way.
      if (outcome.done()) sim.session->craftChanged(c.name, false);
      show(outcome);
      break;
    }
    case Cmd::SCRAP: scrap(body); break;
    case Cmd::MOUTH_STATION:
      // One button for both ways, so being at the mouth is asked first. A craft neither at it nor
      // near it gets no answer.
      if (flight->atMouth(c)) {
        flight->leaveMouth(craft, *body);
        say(c.name + " left the wormhole mouth on an orbit around the star");
      } else if (flight->nearMouth(*body)) {
        flight->parkAtMouth(craft, *body);
        say(c.name + " is holding station beside the wormhole mouth");
      }
      break;
  }
  return true;
}

// The first tap only asks. The craft is given up on a later one that the timer accepts as
// confirming the same name.
void CivView::scrap(const BodyPtr& body) {
  if (scrapping.confirmed(body->name)) {
    sim.selected = nullptr;
    body->alive = false;
    // Holds the record through the next two calls. The body has only a weak link to it, and
    // forget() still needs the craft after the rules have scrapped it.
    const Civ::CraftPtr craft = body->craft.lock();
    show(Launches::scrap(civ(), craft));
    flight->forget(craft);
  } else {
    sim.toast("Tap Scrap again to decommission " + body->name);
  }
}

// ---- the selected world

bool CivView::onWorldUi(int id) {
  const int sys = shownSystem();
  // Points into the name of the selected body, so it holds only as long as that body does. With
  // nothing selected it is empty, and the rules are still asked.
  const std::string_view world = sim.selected ? std::string_view(sim.selected->name) : std::string_view();
  switch (id) {
    case Cmd::MINE_UPGRADE: show(ColonyWorks::upgradeMine(civ(), sys, world)); return true;
    case Cmd::FARM_UPGRADE: show(ColonyWorks::upgradeFarm(civ(), sys, world)); return true;
    case Cmd::DOCKYARD: show(ColonyWorks::buildDock(civ(), sys, world, false)); return true;
    case Cmd::ORBITAL_DOCK: show(ColonyWorks::buildDock(civ(), sys, world, true)); return true;
    case Cmd::LAUNCH_HERE: {
      // siteIndex counts along this list, so the position found here can be used as it is. A
      // selected body that is no launch site ends the command without a word.
      const auto sites = aim->launchSites();
      const auto at = std::ranges::find(sites, sim.selected);
      if (at == sites.end()) return true;
      aim->siteIndex = int(at - sites.begin());
      aim->enterLaunch();
      return true;
    }
    default: return false;
  }
}

void CivView::buildSite() {
  Civ& own = civ();
  const int sys = shownSystem();
  // Outside the galaxy's systems there is no place to build.
  if (sys < 0) return;
  // Where a site for the chosen kind already stands, the button leads to the supply page of the
  // system. Otherwise it asks the rules to open one.
  if (Sites::at(own, sys, aim->kind))
    pages->supply->openSystem(sys);
  else
    show(Launches::openSite(own, sys, aim->kind));
}
