// The card of the tutorial, and the outlines that point at what it speaks of.
#include <algorithm>
#include <cmath>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/flight/drops.h"
#include "civ/view/hud/tutorial.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/pages/pages.h"
#include "platform/platform.h"
#include "ui/theme.h"

namespace {

constexpr Argb ALARM = 0xFFFF9A7A;
// Has to follow the Step enum: STATION is 1 and FLY_ITSELF 7, and NEXT_GOALS behind them gets no
// dot.
constexpr int STEPS = 7;  // that have a dot; the last card only says what comes next

}  // namespace

// Measures the wrapped lines before it draws, because the box lies under the words and needs its
// height first. It also leaves hidden and cardBottom behind for astray() and lostToView().
float Tutorial::drawCard(Sheet& sheet, float width, float top) {
  const int now = step();
  if (now < STATION) return 0;
  SimView& sim = view.sim;
  const int species = view.civ().species;
  const float dp = sim.density, left = 8 * dp, right = width - 8 * dp, x = left + 12 * dp;
  const float room = right - left - 58 * dp;  // beside the closing button
  const bool last = now == NEXT_GOALS, alarm = now == SHORTAGE;
  const BodyPtr wanted = wantedBody();
  // Comes before text(), which asks astray() and so reads hidden. lostToView() still sees the edge
  // of the card drawn before, and this card's own buttons aren't added yet.
  hidden = wanted && lostToView(*wanted);

  Paint& paint = sim.textPaint;
  std::string words;
  // Size and weight have to equal those of the labels below, or the lines would be broken for
  // another width than they are drawn with.
  paint.textSize = 13 * dp;
  paint.fakeBold = true;
  const std::vector<std::string> lines = sim.wrap(Civ::say(species, text(now), words), room);
  paint.fakeBold = false;
  paint.textSize = 10.5f * dp;
  const std::vector<std::string> reasons = sim.wrap(why(now), room);

  // In dp: 2 lines and 3 reasons make 26 + 34 + 39 + 8 = 107, and the last card adds 42 for its
  // button. The 17 and 13 are the line steps of the loops below and have to change with them.
  const float height = (26 + 17 * float(lines.size()) + 13 * float(reasons.size()) +
                        (reasons.empty() ? 4 : 8) + (last ? 42 : 0)) *
                       dp;
  const RectF card(left, top, right, top + height);
  cardBottom = card.bottom;
  sim.fillPaint.color = 0xE6111A33;
  sheet.drawRoundRect(card, 12 * dp, 12 * dp, sim.fillPaint);
  sim.outline(sheet, card, Color::withAlpha(Tone::INFO, 0x88), 12 * dp, 1.2f * dp);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, card);

  const std::string_view next = "TUTORIAL · WHAT'S NEXT";
  const std::string title = alarm  ? species == ROBOTIC ? "WORLD EVENT · BLACKOUT" : "WORLD EVENT · FAMINE"
                            : last ? std::string(next)
                                   : "TUTORIAL · " + std::to_string(now) + " OF " + std::to_string(STEPS);
  paint.textAlign = Paint::LEFT;
  sim.label(sheet, title, x, top + 16 * dp, room, 10 * dp, alarm ? ALARM : Tone::INFO, true);
  if (!alarm) {
    // Measured on one fixed title, not the one shown, so the dots stay put while the step number
    // changes.
    const float dots = x + paint.measureText(next) + 14 * dp;
    for (int i = 1; i <= STEPS; ++i) {
      // At step 3, dots 1 and 2 are done, 3 is current and 4 to 7 are faint; on the last card,
      // step 8, all seven are done.
      sim.fillPaint.color = i < now ? Tone::GOOD : i == now ? Tone::INFO : 0x44FFFFFF;
      sheet.drawCircle(dots + 10 * dp * float(i - 1), top + 12.5f * dp, 3 * dp, sim.fillPaint);
    }
  }

  float y = top + 34 * dp;
  for (const std::string& line : lines) {
    sim.label(sheet, line, x, y, room, 13 * dp, 0xFFFFFFFF, true);
    y += 17 * dp;
  }
  for (const std::string& line : reasons) {
    sim.label(sheet, line, x, y, room, 10.5f * dp, 0xAAC8D4F0);
    y += 13 * dp;
  }

  sim.btn(Cmd::TUTORIAL_CLOSE, Kind::ROUND, Icon::CROSS, {}, false, right - 40 * dp, top + 6 * dp,
          right - 6 * dp, top + 40 * dp);
  if (last) {
    sim.btn(Cmd::TUTORIAL_DONE, Kind::PILL, Icon::PLAY, "Got it", true, right - 132 * dp,
            card.bottom - 40 * dp, right - 12 * dp, card.bottom - 8 * dp);
  }
  return height;
}

void Tutorial::drawCoach(Sheet& sheet) {
  if (step() < STATION) return;
  SimView& sim = view.sim;
  const float dp = sim.density;
  // Swings between 0 and 1, once in 2π × 260 ms, about 1.6 s; alpha follows from 120 to 255.
  const float pulse = 0.5f + 0.5f * float(std::sin(double(kx_time_uptime_ms()) / 260));
  const int alpha = int(120 + 135 * pulse);
  // Draws the shape twice, wide and faint, then thin and strong: at full pulse with alpha 63 and
  // 255. fillPaint is shared, so its style is set back to FILL, which the arrow relies on.
  const auto stroke = [&](const auto& draw) {
    sim.fillPaint.style = Paint::STROKE;
    for (const auto& [width, a] : {std::pair{5.0f, alpha / 4}, std::pair{2.2f, alpha}}) {
      sim.fillPaint.strokeWidth = width * dp;
      sim.fillPaint.color = Color::withAlpha(Tone::INFO, a);
      draw();
    }
    sim.fillPaint.style = Paint::FILL;
  };

  for (int i = 0; i < sim.btnCount; ++i) {
    const Btn& b = sim.btnPool[size_t(i)];
    // uiById() settles on one control for an id; its doubles fail the comparison of addresses and
    // get no second outline.
    if (!b.id || sim.uiById(b.id) != &b || !wants(b.id)) continue;  // a control may be there twice
    const float grow = (3 + 3 * pulse) * dp;
    const RectF r(b.rect.left - grow, b.rect.top - grow, b.rect.right + grow, b.rect.bottom + grow);
    const float radius = std::min(16 * dp, r.height() / 2);
    stroke([&] { sheet.drawRoundRect(r, radius, radius, sim.fillPaint); });

    const float way = b.rect.top > 90 * dp ? -1 : 1;  // the arrow stands above, where there is room
    // way leads away from the control, so the base lies 10 dp farther out and the arrow points at
    // it; the gap to the outline swings from 6 to 11 dp.
    const float tip = (way < 0 ? r.top : r.bottom) + way * (6 + 5 * pulse) * dp, x = r.centerX();
    arrow.reset();
    arrow.moveTo(x, tip);
    arrow.lineTo(x - 7 * dp, tip + way * 10 * dp);
    arrow.lineTo(x + 7 * dp, tip + way * 10 * dp);
    arrow.close();
    sim.fillPaint.color = Tone::INFO;
    sheet.drawPath(arrow, sim.fillPaint);
  }
  if (const BodyPtr body = wantedBody(); body && !astray(step())) {
    const float radius = sim.screenRadius(*body) + (10 + 6 * pulse) * dp;
    stroke([&] { sheet.drawCircle(sim.camera.wx(body->x), sim.camera.wy(body->y), radius, sim.fillPaint); });
  }
}

bool Tutorial::onPage() const {
  const int page = view.pages->open;
  switch (step()) {
    case SHORTAGE:  // every page leads to the market
    case ORBITAL_AGE:
    case AUTOPILOT: return true;
    case MINING_RIG:
    case HOME_SYSTEM: return page == Pages::DROP;
    default: return false;
  }
}

// The first rule that fits decides: disabled controls, missing resources, the wrong page, a
// covering panel, a lost view. The switch can therefore assume that the step can be done and that
// any open page is one onPage() accepts.
bool Tutorial::wants(int id) const {
  if (const Btn* control = view.sim.uiById(id); control && control->disabled) return false;
  const int page = view.pages->open;
  const bool aiming = view.aim->mode == Aim::LAUNCH;
  const auto opens = [&](int wanted) {
    return id == (covered() ? int(Cmd::PANEL_CLOSE) : Cmd::CIV_TAB + Pages::tabOf(wanted));
  };
  const bool waits = !waitFor(step()).empty();
  if (waits && page == Pages::SUPPLY) return false;  // what is missing can be bought there
  // Stands ahead of the rules for waiting: a queued launch is paid for when it leaves, so missing
  // resources needn't stop it.
  if (step() == FLY_ITSELF && view.sim.session->takesOrders() && view.sim.uiById(Cmd::QUEUE_LAUNCH))
    return id == Cmd::QUEUE_LAUNCH;
  if (page != Pages::NONE && (waits || !onPage())) return id == Cmd::PAGE_CLOSE || id == Cmd::ATLAS_CLOSE;
  if (waits) return covered() && id == Cmd::PANEL_CLOSE;
  if (astray(step())) return id == (covered() ? Cmd::PANEL_CLOSE : Cmd::GO_HOME);
  switch (step()) {
    case SHORTAGE: {
      if (page != Pages::SUPPLY) return opens(Pages::SUPPLY);
      const int buy = Cmd::MARKET_TRADE + 10 * (view.civ().lacksRepairs() ? Civ::STRUCTURALS : Civ::FOOD) + 2;
      return id == buy || id == buy + 1;
    }
    case STATION: return aiming ? id == Cmd::FREE_AIM && suggestAssist() : wantsLaunch(id);
    case ORBITAL_AGE:
      return page == Pages::RESEARCH ? wantsResearch(id, Tech::ORBITAL_AGE) : opens(Pages::RESEARCH);
    case FARM:
      return id == Cmd::FARM_UPGRADE && view.sim.selected && view.sim.selected->name == view.civ().homeWorld;
    case AUTOPILOT:
      if (page != Pages::RESEARCH) return opens(Pages::RESEARCH);
      return wantsResearch(id, Tech::TRANSFER_AUTOPILOT);
    case FLY_ITSELF: return aiming ? wantsFlight(id) : wantsLaunch(id);
    case NEXT_GOALS: return id == Cmd::OPEN_GOALS;
    case MINING_RIG:
    case HOME_SYSTEM: return wantsDrop(id);
    default: return false;
  }
}

bool Tutorial::wantsLaunch(int id) const {
  return id == (launchesHere() ? Cmd::LAUNCH_HERE : covered() ? Cmd::PANEL_CLOSE : Cmd::LAUNCH_AIM);
}

bool Tutorial::wantsFlight(int id) const {
  const Autopilot& pilot = *view.autopilot;
  if (longWait()) return id == Cmd::SCHEDULE_LAUNCH;
  if (pilot.active() || (id != Cmd::AUTOPILOT && id != Cmd::DESTINATION_NEXT)) return false;

  // A planet that is reached for certain, since the others may take years; of those alike one to settle.
  const auto worth = [&](const BodyPtr& b) {
    const Autopilot::Reach reach = pilot.reach(b);
    if (reach == Autopilot::HOPELESS) return 0;
    if (b->small || b->moon || b->type == World::COMET || b == view.sim.worm.body) return 1;
    // Scores 5 for sure and fit for a settlement, 4 for sure, 3 for uncertain but fit, 2 for
    // neither: being sure outweighs settling. An empty answer from block() counts as no obstacle.
    return (reach == Autopilot::SURE ? 4 : 2) + view.drops->block(*b, Civ::SETTLEMENT_POD).empty();
  };
  const BodyPtr& to = view.aim->destination;
  // Without a destination -1, so that any on offer, even one worth 0, is better and the arrow is
  // outlined first. A tie counts as best, or the player would be sent round equal planets without
  // end.
  const int chosen = to ? worth(to) : -1;
  const bool best =
      std::ranges::none_of(pilot.destinations(), [&](const BodyPtr& b) { return worth(b) > chosen; });
  return id == (best ? Cmd::AUTOPILOT : Cmd::DESTINATION_NEXT);
}

// On the research map a technology is selected first. A list may have it, too.
bool Tutorial::wantsResearch(int id, int tech) const {
  const Pages& pages = *view.pages;
  const int listed = Cmd::RESEARCH_TECH + tech;
  if (!pages.atlasShown) return id == (view.sim.uiById(listed) ? listed : int(Cmd::ATLAS_OPEN));
  if (pages.atlas.selected == tech) return id == Cmd::ATLAS_RESEARCH;
  return id == (Civ::isAge(tech) ? int(Cmd::ATLAS_HUB) : Cmd::ATLAS_TECH + tech);
}

bool Tutorial::wantsDrop(int id) const {
  const Civ::CraftPtr from = station();
  // Without a station the step falls back to launching one, as dropText() does; during the aim
  // nothing is outlined.
  if (!from) return view.aim->mode != Aim::LAUNCH && wantsLaunch(id);
  const BodyPtr body = from->live.lock();
  if (!body || view.sim.selected != body || dropping()) return false;
  if (view.pages->open == Pages::NONE) return id == Cmd::DROP;
  // Ids run in fours per target: payload 1 for target 2 lies at offset 9, less the payload 8, and
  // 8 / 4 = 2. Negatives are turned away first, as -4 % 4 is 0 as well.
  const int payload = wantedPayload(), choice = id - Cmd::DROP_PAYLOAD - payload;
  if (choice < 0 || choice % 4 || view.pages->open != Pages::DROP) return false;
  const std::vector<BodyPtr> targets = view.drops->targets(*body);
  if (choice / 4 >= int(targets.size())) return false;

  const Civ& civ = view.civ();
  const Body& target = *targets[size_t(choice / 4)];
  const Colony* colony = civ.colony(view.shownSystem(), target.name);
  const bool used = colony && (colony->active || colony->mineLevel > 0);
  // A rig is for a moon not yet in use. For a telescope, a used moon counts as served while an
  // unused one is left: with 1 of 2 used the free one is outlined, with 2 of 2 both, as long as
  // neither has a telescope.
  const bool served = payload == Civ::TELESCOPE_BASE  // it sees best from a moon of its own
                          ? colony && (colony->telescope || (used && civ.homeMoonsUsed < civ.homeMoons))
                          : used;
  return !served && (target.moon || civ.homeMoons == 0);
}

BodyPtr Tutorial::wantedBody() const {
  // A body behind a page can't be tapped, and while the step has to wait none is pointed at.
  // Callers have to expect null.
  if (view.pages->open != Pages::NONE || !waitFor(step()).empty()) return nullptr;
  const Civ& civ = view.civ();
  switch (step()) {
    case STATION: return view.aim->mode == Aim::LAUNCH ? view.find(civ.homeWorld) : nullptr;
    case FARM: {
      const BodyPtr home = view.find(civ.homeWorld);
      return home == view.sim.selected ? nullptr : home;
    }
    case MINING_RIG:
    case HOME_SYSTEM:
      if (const Civ::CraftPtr from = station(); from && from->live.lock() != view.sim.selected)
        return from->live.lock();
      return nullptr;
    default: return nullptr;
  }
}
