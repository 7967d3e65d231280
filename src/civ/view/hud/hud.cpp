// The frame of the interface: its layout, what stands in it and the order in which everything lies.
#include "civ/view/hud/hud.h"

#include <algorithm>

#include "civ/rules/economy/pollution.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hud/cards.h"
#include "civ/view/launch/aim.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/pages.h"
#include "platform/platform.h"
#include "ui/theme.h"

void CivHud::frame() {
  tutorial.countHomeMoons();
  tutorial.frame();
  if (view.sim.selected && !view.sim.selected->alive) view.sim.selected = nullptr;
  renewAlerts();
}

// The order counts: sizes first, then the bar and the lines under it, then the panel, and last the
// cards, which take the space that the others have left.
void CivHud::layOut(Sheet& sheet) {
  SimView& sim = view.sim;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  // A window of 800 by 400 dp passes all the tests (800 > 460) and gets its panel at the side, 320
  // dp wide because 36% would be only 288. At 1000 dp the panel has 360.
  const bool wide = w >= 640 * dp && w > 1.15f * h && h >= 330 * dp;
  sideWidth = wide ? std::clamp(0.36f * w, 320 * dp, 420 * dp) : 0;
  sim.camera.shiftX = wide ? -(sideWidth + 8 * dp) / 2 : 0;
  // Set before the bars are drawn, since drawNarrowBar reads it. The wide value has to match the
  // bottom edge that drawWideBar sets itself.
  sim.topBarH = (wide ? 46 : 54) * dp;
  view.help->forget();

  sim.drawTopShade(sheet);
  wide ? drawWideBar(sheet) : drawNarrowBar(sheet);
  // In a narrow window the stocks hang below the bar and end 36 dp under it.
  const float top = sim.topBarH + (wide ? 0 : 36 * dp);
  const bool status = drawStatus(sheet, top);
  // With a status above it, the pill of the session starts at top + 18 dp, just where the status
  // pill ends.
  const bool shared = drawSession(sheet, top + (status ? 30 : 15) * dp);
  if (sim.selected) {
    bodyPanel.draw(sheet);
  } else {
    wide ? drawSidePanel(sheet) : drawMainPanel(sheet);
  }
  sim.drawBtns(sheet);

  // The flags count as 0 or 1: both lines push the tutorial card down to top + 42 dp, neither
  // leaves it at top + 6 dp.
  const float column = columnWidth(), cardTop = top + float(6 + 16 * status + 20 * shared) * dp;
  view.cards->column = column;
  // The main panel writes panelRect as it opens, so this cannot move above the drawing of the
  // panels.
  view.cards->bottom = (sideWidth > 0 ? h : sim.hud.panelRect.top) - 8 * dp;
  // any_of stops at the first card that returns true, so the order of the list decides which one
  // is shown.
  if (!view.pages->open && view.aim->mode == Aim::OFF)
    std::ranges::any_of(view.cards->all, [&](const auto& card) { return card(sheet); });
  float cardEnd = cardTop;
  if (!view.pages->open) {
    // The main pass of drawBtns is over by now, so the buttons of the tutorial card get a pass of
    // their own, starting at this index.
    const int first = sim.btnCount;
    if (const float card = tutorial.drawCard(sheet, column, cardTop); card > 0) cardEnd += card + 6 * dp;
    sim.drawBtns(sheet, first);
    tutorial.drawCoach(sheet);
  }
  // What else stands in the corner keeps clear of it; no finger is free to hit it.
  if (const RectF numbers = view.aim->card(); !numbers.isEmpty())
    sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, numbers);
  sim.hud.toastTop = cardEnd + 10 * dp;
}

float CivHud::columnWidth() const {
  const SimView& sim = view.sim;
  return float(sim.width) - (sideWidth > 0 ? sideWidth + 16 * sim.density : 0);
}

// ---- what is wrong

std::string CivHud::alertLine() const {
  // The checks run in order of rank and the first hit returns, so a famine hides a war, and a war
  // hides overcrowding.
  const Civ& civ = view.civ();
  // Unrest of 0.4 costs 0.45 * 0.4 = 18% of output.
  const std::string output = "output -" + percent(0.45 * civ.unrest);
  if (civ.inDebt) return "TREASURY EMPTY · mines & stations idle";
  if (civ.shortage) {
    const bool repairs = civ.lacksRepairs();
    return civ.robotic() ? "BLACKOUT · " + percent(civ.fed) + " of the " +
                               (repairs ? "structurals" : "power") + " needed · unrest: " + output + " (" +
                               (repairs ? "mines" : "power plants") + " unaffected)"
                         : "FAMINE · " + percent(civ.fed) + " of the food needed · unrest: " + output +
                               " (farms unaffected)";
  }
  if (const Rival* enemy = Routes::atWar(civ)) {
    const std::string war = "AT WAR with the " + enemy->name;
    if (enemy->frontSys >= 0) {
      return war + " · " + (enemy->defending ? "defending " : "attacking ") + enemy->frontWorld +
             " · siege " + percent(enemy->siege);
    }
    return civ.warWeariness > 0.05 ? war + " · war-weariness: " + output : war;
  }
  if (civ.overcrowded) {
    return "OVERCROWDED · " + percent(civ.crowdShare()) + " want room · unrest: " + output +
           " (farms unaffected)";
  }
  if (civ.unrest <= 0.02) return {};
  // Smog is blamed only if pollution makes up at least 80% of the unrest: of 0.50 in total, 0.42
  // from pollution is enough and 0.30 is not.
  const Colony* smog = civ.polUnrest() >= 0.8 * civ.unrest ? smoggiest(civ) : nullptr;
  return smog ? "SMOG · people on polluted worlds are restless, most on " + smog->world + " · " + output +
                    " · fewer mines or cleaner techs help"
              : "Unrest settling · " + output;
}

void CivHud::renewAlerts() {
  const int64_t now = kx_time_uptime_ms();
  // The list is kept for 300 ms, so drawStatus may show it slightly old. nextAlertsMs starts at 0,
  // which lets the first call through.
  if (now < nextAlertsMs) return;
  nextAlertsMs = now + 300;
  alerts = view.pages->alerts->list();
}

bool CivHud::drawStatus(Sheet& sheet, float top) {
  SimView& sim = view.sim;
  const Civ& civ = view.civ();
  const float dp = sim.density, column = columnWidth(), centre = column / 2;
  std::string words, text(Civ::say(civ.species, alertLine(), words));
  if (text.empty() && !alerts.empty()) text = alerts.front().title;
  if (text.empty()) return false;

  const bool grave = civ.inDebt || civ.shortage || (!alerts.empty() && alerts.front().urgent);
  sim.textPaint.textAlign = Paint::CENTER;
  if (!alerts.empty()) {
    text += alerts.size() == 1 ? "  ›" : "  ·  " + std::to_string(alerts.size()) + " alerts ›";
    // fitText may reduce the text size, so the pill is measured after it, to match the text as
    // drawn.
    sim.fitText(text, column - 40 * dp, 10 * dp);
    const float half = sim.textPaint.measureText(text) / 2 + 10 * dp;
    const RectF pill(centre - half, top + 2 * dp, centre + half, top + 18 * dp);
    sim.fillPaint.color = grave ? 0xCC4A1018 : 0xCC3A2A08;
    sheet.drawRoundRect(pill, 8 * dp, 8 * dp, sim.fillPaint);
    sim.btn(Cmd::OPEN_ALERTS, Kind::PLATE, Icon::NONE, {}, false, pill.left, pill.top - 4 * dp, pill.right,
            pill.bottom + 4 * dp);
  }
  sim.label(sheet, text, centre, top + 13 * dp, column - 40 * dp, 10 * dp,
            grave ? Tone::BAD : Tone::STRAINED);
  return true;
}

bool CivHud::drawSession(Sheet& sheet, float baseline) {
  SimView& sim = view.sim;
  const std::string text = sim.session->status();
  if (text.empty()) return false;
  const float dp = sim.density, room = columnWidth() - 40 * dp, centre = columnWidth() / 2;
  sim.textPaint.textAlign = Paint::CENTER;
  sim.textPaint.fakeBold = true;
  sim.fitText(text, room, 10.5f * dp);
  const float half = sim.textPaint.measureText(text) / 2 + 11 * dp;
  const RectF pill(centre - half, baseline - 12 * dp, centre + half, baseline + 5 * dp);
  sim.fillPaint.color = 0xCC2A1F4D;
  sheet.drawRoundRect(pill, 9 * dp, 9 * dp, sim.fillPaint);
  sim.btn(Cmd::SESSION_DETAILS, Kind::PLATE, Icon::NONE, {}, false, pill.left, pill.top - 4 * dp, pill.right,
          pill.bottom + 4 * dp);
  sim.label(sheet, text, centre, baseline, room, 10.5f * dp, 0xFFD9C8FF, true);
  return true;
}
