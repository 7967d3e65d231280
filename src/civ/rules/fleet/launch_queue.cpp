/*
 * Keeps postponed launches in civ.launchPlans and chooses which to try next. Cancelling changes
 * only the status, so a plan that is over stays listed until add needs its place. Both
 * nextInSystem and pending go by day, then by id.
 */
#include "civ/rules/fleet/launch_queue.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "civ/rules/civ.h"
#include "store/text.h"

namespace LaunchQueue {

bool Plan::valid() const {
  return id > 0 && system >= 0 && !trimmed(site).empty() && !trimmed(target).empty() && kind >= 1 &&
         kind < int(Civ::KIND_NAMES.size()) && std::isfinite(day) && std::isfinite(created) &&
         status >= QUEUED && status <= BLOCKED;
}

Plan* add(Civ& civ, int system, std::string_view site, int kind, std::string_view target, double day) {
  Plan p;
  p.id = civ.launchSeq + 1;
  p.system = system;
  p.kind = kind;
  p.site = site;
  p.target = target;
  p.day = day;
  p.created = civ.day;
  if (!p.valid() || day < civ.day) return nullptr;
  // New plans go to the end, so the first that is no longer queued is the oldest. If all of them
  // are still queued, the new one is turned away.
  if (civ.launchPlans.size() >= MOST) {  // the oldest that is over makes room
    const auto over =
        std::ranges::find_if(civ.launchPlans, [](const Plan& old) { return old.status != Plan::QUEUED; });
    if (over == civ.launchPlans.end()) return nullptr;
    civ.launchPlans.erase(over);
  }
  // Counted up only now, so a refused plan uses no number.
  ++civ.launchSeq;
  return &civ.launchPlans.emplace_back(std::move(p));
}

bool cancel(Civ& civ, int id) {
  for (Plan& p : civ.launchPlans) {
    if (p.id != id || p.status != Plan::QUEUED) continue;
    p.status = Plan::CANCELLED;
    return true;
  }
  return false;
}

static bool sooner(const Plan& a, const Plan& b) { return std::pair(a.day, a.id) < std::pair(b.day, b.id); }

Plan* nextInSystem(Civ& civ, int system, double now, int last) {
  const auto tried = std::ranges::find(civ.launchPlans, last, &Plan::id);
  // False sorts before true, so plans after the tried one come first and the rest follow from the
  // start. With 1, 2 and 3 due on the same day and 2 tried last, the order is 3, 1, 2. A last of 0
  // matches no plan, since ids start at 1.
  const auto turn = [&](const Plan& p) {
    return std::tuple(tried != civ.launchPlans.end() && !sooner(*tried, p), p.day, p.id);
  };
  Plan* next = nullptr;
  for (Plan& p : civ.launchPlans)
    if (p.system == system && p.status == Plan::QUEUED && p.day <= now && (!next || turn(p) < turn(*next)))
      next = &p;
  return next;
}

std::vector<const Plan*> pending(const Civ& civ) {
  std::vector<const Plan*> queued;
  for (const Plan& p : civ.launchPlans)
    if (p.status == Plan::QUEUED) queued.push_back(&p);
  std::sort(queued.begin(), queued.end(), [](const Plan* a, const Plan* b) { return sooner(*a, *b); });
  return queued;
}

}  // namespace LaunchQueue
