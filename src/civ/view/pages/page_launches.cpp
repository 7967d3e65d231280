/*
 * Lets the player queue a launch for a later day and shows the waiting and past orders. Opening
 * the screen takes the current aim and its next transfer window into captured; Add to queue hands
 * that to LaunchQueue, and the next draw lists it among the pending plans. The cancel buttons
 * carry row numbers, which the list of plan ids made by the last draw turns back into orders.
 */
#include "civ/view/pages/page_launches.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <ranges>

#include "civ/rules/fleet/launch_queue.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/pages/ledger_row.h"

namespace {

using Plan = LaunchQueue::Plan;

constexpr size_t HISTORY = 8;
// Indexed by a plan's status, so the order must match the values in LaunchQueue::Plan.
constexpr std::array<std::string_view, 4> STATUS{"Queued", "Launched", "Cancelled", "Blocked"};

std::string_view kindName(int kind) { return Civ::KIND_NAMES[size_t(kind)]; }

}  // namespace

// Clears the old offer first, so every early return leaves nothing to queue and drawCaptured shows
// its hint instead. Only names and numbers are stored, not the bodies, so the offer doesn't depend
// on them afterwards.
void LaunchPlans::capture() {
  captured = {};
  const Aim& aim = *view.aim;
  // A tap may have cleared the destination of a waiting autopilot.
  const BodyPtr site = aim.site(), to = aim.destination ? aim.destination : view.autopilot->target();
  const Civ& civ = view.civ();
  // Takes an offer only from launch mode, with the autopilot tech, both ends known and a craft
  // kind that the autopilot accepts for this destination.
  if (aim.mode != Aim::LAUNCH || !civ.has(Tech::TRANSFER_AUTOPILOT) || !to || !site ||
      !view.autopilot->takes(aim.kind, to))
    return;
  const auto window = view.autopilot->nextWindow(site, to);
  if (!window) return;
  // A window that has already opened counts as no wait, so a negative time can't put the launch in
  // the past.
  const double wait = view.autopilot->calendarDays(std::max(0.0, window->days));
  // The day is kept at least 0.05 ahead of now: with no wait on day 10 the plan is for 10.05. A
  // wait that isn't finite makes no offer.
  if (std::isfinite(wait))
    captured = {view.shownSystem(), aim.kind, site->name, to->name, civ.day + std::max(wait, 0.05)};
}

void LaunchPlans::draw() {
  Pages& page = *view.pages;
  page.heading("Launch schedule");
  page.text(
      "Saved with the civilization. A launch leaves by itself on its day, while its star system is on show.",
      Tone::ATTENTION, false, 11.5f);
  page.cursorY += 4 * view.sim.density;
  drawCaptured();
  drawQueue();
  drawHistory();
}

void LaunchPlans::drawCaptured() {
  if (captured.sys < 0) {
    view.pages->text(
        "Open Launch and select a destination with a transfer window, then open this screen to queue it.",
        0xAAFFFFFF, false, 11);
    return;
  }
  LedgerRow row(view, 0x225B4BFF, 84);
  const float room = row.width() - 24;
  row.title(fmt::format("{} from {}", kindName(captured.kind), captured.site), 12, 20, 12, room);
  row.text(fmt::format("To {} - day {:.1f}", captured.destination, captured.day), 12, 38, 10.5f, room,
           Tone::INFO);
  row.button(Cmd::QUEUE_LAUNCH, {"Add to queue", Icon::ROCKET}, 12, 47, row.width() - 12, 78);
}

void LaunchPlans::drawQueue() {
  view.pages->heading("Queued orders");
  // Rebuilt on each draw, so row numbers belong to the list as it was last drawn.
  rows.clear();
  for (const Plan* plan : LaunchQueue::pending(view.civ())) {
    LedgerRow row(view, Tone::TABLE_CARD, 63);
    const float room = row.width() - 112;
    row.of(plan->id);
    row.title(fmt::format("{} - {}", kindName(plan->kind), plan->target), 12, 22, 11.5f, room);
    const std::string why = plan->reason.empty() ? "" : " · " + plan->reason;
    row.text(fmt::format("{} - day {:.1f}{}", plan->site, plan->day, why), 12, 41, 10.5f, room, Tone::INFO);
    // The row number is the size of the list before this plan's id is added, so the button has to
    // be made before the push_back below: the first row gets 0.
    row.button(Cmd::CANCEL_LAUNCH + int(rows.size()), {"Cancel", Icon::CROSS}, row.width() - 100, 13,
               row.width() - 8, 51);
    rows.push_back(plan->id);
  }
  if (rows.empty()) view.pages->text("No scheduled launches.", Tone::PLAIN, false, 11.5f);
}

void LaunchPlans::drawHistory() {
  Pages& page = *view.pages;
  size_t shown = 0;
  // Goes from the end of the list backwards and stops after HISTORY entries. Plans still waiting
  // are skipped and don't count towards that limit.
  for (const Plan& plan : std::views::reverse(view.civ().launchPlans)) {
    if (plan.status == Plan::QUEUED) continue;
    // The heading comes with the first entry, so an empty history leaves no trace on the page.
    if (shown == 0) page.heading("Recent history");
    const std::string why = plan.status == Plan::BLOCKED && !plan.reason.empty() ? ": " + plan.reason : "";
    page.text(
        fmt::format("{} to {} - {}{}", kindName(plan.kind), plan.target, STATUS[size_t(plan.status)], why),
        Tone::PLAIN, false, 10.5f);
    if (++shown == HISTORY) return;
  }
}

bool LaunchPlans::onUi(int id) {
  Civ& civ = view.civ();
  if (id == Cmd::SCHEDULE_LAUNCH) {
    // The offer is taken before the page is shown, so its first draw already has it.
    capture();
    view.pages->show(Pages::LAUNCHES);
  } else if (id == Cmd::QUEUE_LAUNCH) {
    const Plan* plan =
        LaunchQueue::add(civ, captured.sys, captured.site, captured.kind, captured.destination, captured.day);
    // Cleared only on success, so the offer leaves the page once queued but stays after a refusal.
    // The message below reads from the plan and not from captured.
    if (plan) captured = {};
    // A refusal is put down to a full schedule when the pending count has reached MOST, and to the
    // window otherwise.
    view.sim.toast(plan ? fmt::format("Queued {} for game day {:.1f}", kindName(plan->kind), plan->day)
                   : LaunchQueue::pending(civ).size() >= LaunchQueue::MOST
                       ? fmt::format("The schedule is full: {} launches are waiting", LaunchQueue::MOST)
                       : "Unable to queue launch - select a valid transfer window");
  } else if (const int row = id - Cmd::CANCEL_LAUNCH; row >= 0 && row < int(LaunchQueue::MOST)) {
    // A row number beyond the drawn list is ignored, though the tap still counts as handled.
    // Cancelling goes by the plan's id, so it can't hit another order that has moved into that
    // place.
    if (row < int(rows.size()) && LaunchQueue::cancel(civ, rows[size_t(row)]))
      view.sim.toast("Launch order cancelled");
  } else {
    return false;
  }
  return true;
}
