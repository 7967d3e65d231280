/*
 * Turns a queued plan that is due in the shown system into a real launch, spread over many ticks.
 * With no search running, a tick asks for the next due plan, and begin checks it and starts a
 * search; later ticks give that search a few trials each until it ends in a launch, a new date or
 * a block. Between ticks the plan is remembered by its id and looked up anew. Whatever ends a
 * search must call reset, or the next tick would go on with it.
 */
#include "civ/view/launch/launch_executor.h"

#include <algorithm>

#include "civ/rules/fleet/launch_queue.h"
#include "civ/rules/launches/launches.h"
#include "civ/rules/supply/sites.h"
#include "civ/view/civ_view.h"
#include "civ/view/launch/autopilot.h"

namespace {

constexpr int TRIALS_A_FRAME = 6;
constexpr size_t LONGEST_REASON = 240;

LaunchQueue::Plan* planOf(Civ& civ, int id) {
  const auto at = std::ranges::find(civ.launchPlans, id, &LaunchQueue::Plan::id);
  return at != civ.launchPlans.end() && at->status == LaunchQueue::Plan::QUEUED ? &*at : nullptr;
}

}  // namespace

void LaunchExecutor::tick() {
  if (view.aim->mode != Aim::OFF || view.autopilot->active())
    return;  // the player's hands are on the controls
  Civ& civ = view.civ();
  if (search && (!planOf(civ, planId) || !search->site->alive || !search->destination->alive)) reset();
  if (!search) {
    if (LaunchQueue::Plan* due = LaunchQueue::nextInSystem(civ, view.shownSystem(), civ.day, planId))
      begin(*due);
    return;
  }
  LaunchQueue::Plan& plan = *planOf(civ, planId);
  switch (search->frame(TRIALS_A_FRAME)) {
    case LaunchSearch::SEARCHING: break;
    case LaunchSearch::FOUND: launch(plan); break;
    case LaunchSearch::NONE: {
      // The day was told years ahead, so the best moment may still come: it tries on while there ought to be
      // a way, at most until the worlds stand alike again, and once more in the next window.
      const Autopilot& pilot = *view.autopilot;
      const auto window = pilot.nextWindow(search->site, search->destination);
      if (window && window->open()) return reset();
      // With a plan for day 100 and a period of 400 calendar days, tries can go on through day
      // 500. After a postponement the count starts from the new day.
      const bool overdue = window && civ.day > plan.day + pilot.calendarDays(window->period);
      if (!overdue && !pilot.likelyLaunches(search->site, search->destination, plan.kind).empty())
        return reset();
      // An empty reason marks a plan that has not been put off yet. postpone fills it, so the next
      // time the plan gets here it is blocked instead.
      if (window && plan.reason.empty()) return postpone(plan, pilot.calendarDays(window->days));
      block(plan, "No reachable trajectory at the scheduled time; no resources spent");
      break;
    }
  }
}

void LaunchExecutor::begin(LaunchQueue::Plan& plan) {
  // Noted before any check, so that nextInSystem is told of this plan even when begin leaves
  // without a search.
  planId = plan.id;
  const Civ& civ = view.civ();
  const auto dark = [&plan](const Civ::CraftPtr& c) {
    return c->sys == plan.system && c->name == plan.site && !Civ::noPower(*c).empty();
  };
  if (std::ranges::any_of(civ.craft, dark)) return;  // it has power again in some days
  const auto sites = view.aim->launchSites();
  const auto site = std::ranges::find(sites, plan.site, &Body::name);
  const BodyPtr to = view.find(plan.target);
  if (site == sites.end() || !to || to->isStar || to->fallInto || to == *site)
    return block(plan, "Launch site or destination is no longer available");
  // Nothing is paid by these checks. Stocks may change while the search runs, so launch must still
  // cope with a refusal from launchWith.
  if (!civ.afford(civ.kindCost(plan.kind)))
    return block(plan, "Insufficient resources for the scheduled launch");
  if (Sites::isSiteKind(plan.kind)) {
    if (!Launches::siteBlock(view.civ(), plan.system, plan.kind).empty())
      return block(plan, "The required construction site is not ready");
  } else if (!civ.affordMats(plan.system, civ.kindMats(plan.kind))) {
    return block(plan, "Insufficient materials at the launch system");
  }
  search.emplace(view, *site, to, plan.kind);
}

void LaunchExecutor::launch(LaunchQueue::Plan& plan) {
  // Moved out first, since reset destroys the search while its site, destination and start are
  // still needed below.
  const LaunchSearch found = std::move(*search);
  reset();
  const std::string &from = found.site->name, &to = found.destination->name;
  const BodyPtr selected = view.sim.selected;
  const Civ::CraftPtr craft = view.aim->launchWith(*found.site, found.start(), plan.kind, to);
  view.sim.selected = selected;  // the player is busy with something else
  if (!craft) return block(plan, "Launch failed resource/site validation");
  plan.status = LaunchQueue::Plan::LAUNCHED;
  plan.reason = "Launched " + craft->name + " toward " + to + " on day " + Civ::fixed(view.civ().day, 1);
  view.civ().tell("Scheduled launch: " + craft->name + " departed " + from + " toward " + to);
}

void LaunchExecutor::postpone(LaunchQueue::Plan& plan, double days) {
  Civ& civ = view.civ();
  plan.reason = "No way there on day " + Civ::fixed(civ.day, 1);
  plan.day = civ.day + days;
  civ.tell("Scheduled launch: no way to " + plan.target + " today · it leaves in the next window, on day " +
           Civ::fixed(plan.day, 1));
  reset();
}

void LaunchExecutor::block(LaunchQueue::Plan& plan, std::string_view reason) {
  plan.status = LaunchQueue::Plan::BLOCKED;
  // Only the stored reason is cut to 240 characters; the player is told the whole.
  plan.reason = reason.substr(0, LONGEST_REASON);
  view.civ().tell("Scheduled launch blocked: " + std::string(reason));
  reset();
}
