// The controls while no body is selected: what the player is doing, the clock, and the way to the pages. They
// stand at the side of a wide window and below in a narrow one.
#include <algorithm>

#include "civ/rules/supply/sites.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hud/hud.h"
#include "civ/view/launch/aim.h"
#include "civ/view/launch/autopilot.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/pages.h"
#include "civ/view/price_text.h"
#include "sandbox/hud/system_screen.h"

namespace {

// Rows of controls, from the top of a panel down. Sizes are pixels.
struct ControlPanel {
  // Only view and sheet are given; the other members are derived, each from an earlier one, so
  // their order must stay.
  CivView& view;
  Sheet& sheet;
  SimView& sim = view.sim;
  float dp = sim.density, gap = 6 * dp;

  // The inside of a panel of this height at the foot of the view.
  RectF open(float left, float right, float height) const {
    // Records panelRect, from which layOut takes the foot of the cards in a narrow window. The
    // rectangle returned lies 8 dp inside it on all sides.
    const float bottom = float(sim.height) - 8 * dp;
    sim.hud.panelRect = {left, bottom - height, right, bottom};
    sim.panel(sheet, sim.hud.panelRect, 0xE00B1020, 18 * dp);
    sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.hud.panelRect);
    return {left + 8 * dp, bottom - height + 8 * dp, right - 8 * dp, bottom - 8 * dp};
  }

  // The part of a row between two shares of its width, half a gap clear of its neighbours.
  RectF part(const RectF& row, float from, float to, float inset = 0) const {
    // The outer edges stay put: with a gap of 6, a row of 300 split at 0.5 gives 0 to 147 and 153
    // to 300.
    const float w = row.width();
    return {row.left + from * w + (from > 0 ? gap / 2 : 0), row.top + inset,
            row.left + to * w - (to < 1 ? gap / 2 : 0), row.bottom - inset};
  }

  void freeAim(const RectF& r) const {
    // Lit while the assist is on, not while the aim is free.
    sim.btn(Cmd::FREE_AIM, Kind::PILL, Icon::ROCKET, Aim::free ? "Free aim" : "Assist on", !Aim::free, r);
  }

  // The price gets two lines where it needs them, to be read in a small window, too.
  void craftPicker(const RectF& r) const {
    // The selector gets no value or caption, since name and price are drawn here.
    select(Cmd::CRAFT_PREV, Cmd::CRAFT_NEXT, {}, {}, r);
    // Keeps 44 dp clear on each side for the arrows. Size and weight are set before wrapping,
    // which measures with them.
    const float room = r.width() - 88 * dp, x = r.centerX();
    sim.textPaint.textSize = 10 * dp;
    sim.textPaint.fakeBold = false;
    const std::vector<std::string> price = sim.wrap(unbroken(view.aim->craftLine()), room);
    const bool tall = price.size() > 1;
    sim.textPaint.textAlign = Paint::CENTER;
    sim.label(sheet, Civ::KIND_NAMES[size_t(view.aim->kind)], x, r.top + (tall ? 11 : 17) * dp, room, 13 * dp,
              0xFFFFFFFF, true);
    // Two lines of price stand at 25 and 37.5 dp, inside the side panel's row of 42.
    float y = r.top + (tall ? 25 : 33) * dp;
    for (const std::string& line : price) {
      sim.label(sheet, line, x, y, room, 10 * dp, 0xCCFFFFFF);
      y += 12.5f * dp;
    }
    sim.textPaint.textAlign = Paint::LEFT;
  }
  void sitePicker(const RectF& r) const {
    const BodyPtr site = view.aim->site();
    select(Cmd::SITE_PREV, Cmd::SITE_NEXT, site ? site->name : "none", "LAUNCH SITE", r);
  }
  void destinationPicker(const RectF& r) const {
    const BodyPtr& to = view.aim->destination;
    select(Cmd::DESTINATION_PREV, Cmd::DESTINATION_NEXT, to ? to->name : "Select", "DESTINATION", r);
  }
  void select(int previous, int next, std::string_view value, std::string_view caption,
              const RectF& r) const {
    sim.selector(previous, next, value, caption, r.left, r.top, r.right, r.bottom);
  }

  // Craft too large to launch out of stock need a construction site before there is anything to aim.
  void aimOrSite(const RectF& r) const {
    const int kind = view.aim->kind, sys = view.shownSystem();
    // Craft that need no site, or whose site is ready, can be aimed; for others the button shows
    // progress or offers to build. A share of 0.347 reads "Site 35%".
    if (!Sites::isSiteKind(kind) || Sites::ready(view.civ(), sys, kind)) return freeAim(r);
    const Sites::Site* site = Sites::at(view.civ(), sys, kind);
    const std::string label =
        site ? "Site " + Civ::fixed(Civ::halfUp(100 * site->frac()), 0) + "%" : "Build site";
    sim.btn(Cmd::LAUNCH_SITE_BUILD, Kind::PILL, Icon::ROCKET, label, site != nullptr, r);
  }

  void autopilot(const RectF& r, bool compact) const {
    sim.btn(Cmd::AUTOPILOT, Kind::PILL, Icon::ROCKET, view.autopilot->label(compact),
            view.autopilot->active(), r);
  }

  void previews(const RectF& preview, const RectF& map) const {
    Autopilot& autopilot = *view.autopilot;
    // drawMiniMap takes no rectangle, so its place has to be set before the art is drawn. The
    // preview's rectangle is captured by value, so the drawing does not depend on this call's
    // stack.
    autopilot.placeMiniMap(map);
    sheet.art([&autopilot, preview](Canvas& canvas) {
      autopilot.drawPreview(canvas, preview);
      autopilot.drawMiniMap(canvas);
    });
    sim.btn(Cmd::MINI_MAP, Kind::PLATE, Icon::NONE, {}, false, map);
  }

  void goal(const RectF& row) const {
    const int next = view.civ().nextGoal();
    // The loss of the last colony is tested before the goals, so a lost game does not name a next
    // one. A negative index means that none is left, and must not reach GOALS.
    const std::string text =
        view.civ().colonies.empty()
            ? std::string("Your last world is gone. Begin a new civilisation from the title menu")
        : next < 0 ? "All goals complete. Keep growing" +
                         std::string(view.hud->sideWidth > 0 ? "!" : " your civilisation!")
                   : "Goal: " + std::string(Civ::GOALS[size_t(next)]) + ". " +
                         std::string(Civ::GOAL_HINTS[size_t(next)]);
    std::string words;
    sim.btn(Cmd::OPEN_GOALS, Kind::HINT, Icon::FLAG, Civ::say(view.civ().species, text, words), false, row);
  }

  void tabs(const RectF& row) const {
    // Six cells with five gaps: Launch first, then the entries of TABS. A row of 330 with gaps of
    // 6 gives cells of 50.
    const float cell = (row.width() - 5 * gap) / 6;
    float x = row.left;
    const auto add = [&](int id, Icon::Id icon, std::string_view label, bool on) {
      sim.btn(id, Kind::TILE, icon, label, on, x, row.top, x + cell, row.bottom);
      x += cell + gap;
    };
    add(Cmd::LAUNCH_AIM, Icon::ROCKET, "Launch", view.aim->mode == Aim::LAUNCH);
    for (size_t i = 0; i < Pages::TABS.size(); ++i) {
      // The command carries the index of the tab. Its help is entered under the same number, after
      // layOut has made the old entries go.
      const int id = Cmd::CIV_TAB + int(i);
      add(id, Pages::TABS[i].icon, Pages::TAB_NAMES[i], false);
      view.help->add(id, Pages::TAB_NAMES[i], Pages::TABS[i].help);
    }
  }
};

}  // namespace

void CivHud::drawSidePanel(Sheet& sheet) {
  const ControlPanel p{view, sheet};
  const float dp = p.dp, right = float(p.sim.width) - 8 * dp, room = float(p.sim.height) - 16 * dp;
  const bool launching = view.aim->mode == Aim::LAUNCH;
  // The 114 is the clock row with its gap (48), the tabs (50) and the padding (16); each further
  // row adds 42 and a gap of 6.
  const float bare = (114 + 48 * (launching ? 3 : 1)) * dp;
  // At a height of 400 dp, room is 384 and the band gets 384 - 258 - 6 = 120. In taller windows it
  // stops at 150.
  const float band = launching ? std::max(std::min(room - bare - p.gap, 150 * dp), 64 * dp) : 0;
  const float height = std::min(bare + (launching ? band + p.gap : 0), room);
  const RectF in = p.open(right - sideWidth, right, height);

  float y = in.top;
  // Each call takes the next strip downward, so the order of the calls is the order on screen.
  const auto row = [&](float h) {
    y += h + p.gap;
    return RectF(in.left, y - h - p.gap, in.right, y - p.gap);
  };
  if (launching) {
    p.craftPicker(row(42 * dp));
    const RectF from = row(42 * dp), to = row(42 * dp), preview = row(band);
    p.sitePicker(p.part(from, 0, 0.62f));
    p.aimOrSite(p.part(from, 0.62f, 1, 3 * dp));
    const bool plots = view.autopilot->available();
    // Without an autopilot to offer, the destination takes the whole row.
    p.destinationPicker(p.part(to, 0, plots ? 0.62f : 1));
    if (plots) p.autopilot(p.part(to, 0.62f, 1, 3 * dp), true);
    const float side = std::min(band, 0.36f * in.width());
    p.previews({in.left, preview.top, in.left + side, preview.bottom},
               {in.left + side + p.gap, preview.top, in.right, preview.bottom});
  } else {
    p.goal(row(42 * dp));
  }
  clockRow(p.sim, row(42 * dp), Cmd::GO_HOME, Icon::HOUSE, "Home", "per sec");
  p.tabs(row(50 * dp));
}

void CivHud::drawMainPanel(Sheet& sheet) {
  const ControlPanel p{view, sheet};
  const float dp = p.dp, w = float(p.sim.width), width = std::min(w - 16 * dp, 980 * dp);
  const bool launching = view.aim->mode == Aim::LAUNCH, plots = view.autopilot->available();
  const bool wide = width - 16 * dp > 600 * dp, ownRow = launching && plots && !wide;
  const float band = 50 * dp * (wide ? 1.25f : 1.5f);
  // The 186 is three rows, two gaps and the padding: 50 + 50 + 58 + 12 + 16. A narrow launch with
  // the autopilot adds 81 and 51, which makes 318 dp. A change to a row below has to be made here,
  // too.
  const float height = 186 * dp + (launching ? p.gap + band : 0) + (ownRow ? p.gap + 45 * dp : 0);
  const RectF in = p.open((w - width) / 2, (w + width) / 2, height);

  float y = in.top;
  const auto row = [&](float h) {
    y += h + p.gap;
    return RectF(in.left, y - h - p.gap, in.right, y - p.gap);
  };
  if (launching) {
    const RectF what = row(50 * dp), where = row(band);
    p.craftPicker(p.part(what, 0, 0.5f));
    p.sitePicker(p.part(what, 0.5f, 0.78f));
    p.aimOrSite(p.part(what, 0.78f, 1, 3 * dp));
    const float split = in.left + (wide ? 0.34f : 0.4f) * in.width(), middle = where.centerY();
    p.destinationPicker({in.left, middle - 25 * dp, split, middle + 25 * dp});
    // Past the preview, a square with sides of band, and the gap before and after it.
    const float map = split + band + 2 * p.gap;
    // With 800 dp inside the panel, split is at 272, the map runs from 346.5 to 459, and the
    // autopilot takes the rest from 465.
    const float end = plots && wide ? map + 1.8f * band : in.right;
    p.previews({split + p.gap, where.top, split + p.gap + band, where.bottom},
               {map, where.top, end, where.bottom});
    if (plots && wide) p.autopilot({end + p.gap, middle - 25 * dp, in.right, middle + 25 * dp}, false);
    if (ownRow) {
      const RectF last = row(45 * dp);
      const bool schedules = w < 450 * dp;  // the top bar has no room for it
      p.autopilot(p.part(last, 0, schedules ? 0.5f : 1), false);
      if (schedules) {
        p.sim.btn(Cmd::SCHEDULE_LAUNCH, Kind::PILL, Icon::ROCKET, "Schedule", false, p.part(last, 0.5f, 1));
      }
    }
  } else {
    p.goal(row(50 * dp));
  }
  clockRow(p.sim, row(50 * dp), Cmd::GO_HOME, Icon::HOUSE, "Home");
  p.tabs(row(58 * dp));
}
