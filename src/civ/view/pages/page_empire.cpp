// The Empire page: why people work less, what every resource gains and loses a day, the worlds, and what it
// all costs.
#include <fmt/format.h>

#include <algorithm>
#include <string>

#include "civ/rules/rivals/war.h"
#include "civ/rules/save/civ_name.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/help_cards.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/ledgers.h"
#include "civ/view/pages/page_contents.h"

namespace {

constexpr double NOTICED = 0.02;  // unrest that deserves an explanation

// The name and player lines end 9 short of the Rename button: they start at 15 and leave 166 free,
// while the button begins 142 from the right edge.
void drawIdentity(CivView& view) {
  const Civ& civ = view.civ();
  view.pages->heading("Civilization identity");
  LedgerRow row(view, 0x1AFFFFFF, 67);
  const float room = row.width() - 166;
  row.title(civ.civName.empty() ? "Unnamed Civilization" : civ.civName, 15, 28, 15, room);
  const auto players = view.sim.session->roster();
  // Without an entry for oneself in the session's roster the player is shown as Singleplayer.
  const auto self = std::ranges::find(players, Session::Player::SELF, &Session::Player::who);
  row.text("Player: " + (self == players.end() ? "Singleplayer" : self->name), 15, 48, 11, room, 0xFFB9C2D6);
  row.button(Cmd::RENAME, {"Rename", Icon::PICKAXE}, row.width() - 142, 14, row.width() - 10, 53);
}

// Output lost to this much unrest, in percent.
double lostOutput(double unrest) { return 45 * unrest; }

// Picks the wording by what is lacking. Missing repairs are tested first because they need
// different advice than missing power, which is what a robotic species reads otherwise; the rest
// read about famine. The loss follows from the whole unrest, so unrest of 0.4 is told as 18%.
std::string shortageText(const Civ& civ) {
  const double share = 100 * civ.fed, lost = lostOutput(civ.unrest);
  if (civ.lacksRepairs()) {
    return fmt::format(
        "Blackout and unrest: your worlds get {:.0f}% of the structurals they need. Units power down to wait "
        "it out, and the rest work less, so everything except energy and structurals is down {:.0f}%. "
        "Dormant units wake once there are structurals to spare. Buy structurals at the Market for now, and "
        "build or upgrade Mines for good.",
        share, lost);
  }
  if (civ.robotic()) {
    return fmt::format(
        "Blackout and unrest: your worlds get {:.0f}% of the power they need. Units power down to wait it "
        "out, and the rest work less, so everything except energy is down {:.0f}%. Dormant units wake once "
        "there's power to spare. Buy energy at the Market for now, and build or upgrade Power plants for "
        "good.",
        share, lost);
  }
  return fmt::format(
      "Famine and unrest: your worlds get {:.0f}% of the food they need. Starving people work less, so "
      "everything except food is down {:.0f}%. The population shrinks until the harvest feeds it. Buy food "
      "at the Market for now, and build or upgrade Farms for good.",
      share, lost);
}

// Prints a paragraph for each trouble that applies, so several can stand together, and none when
// all is well. The two crowding texts exclude each other and both give way to a shortage.
void explainUnrest(CivView& view) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  // Crowding is held in percent here, so the test against 1 further down means one in a hundred
  // people, not all of them.
  const double warUnrest = War::unrest(civ), crowded = 100 * civ.crowdShare();
  // Unrest outlasts the shortage that caused it.
  const bool fromHunger =
      civ.unrest > NOTICED && civ.crowdUnrest() < NOTICED && warUnrest < NOTICED && civ.polUnrest() < NOTICED;
  // The text also stays after the shortage has ended, as long as there is noticeable unrest that
  // none of crowding, war and politics accounts for.
  if (civ.shortage || fromHunger) page.text(shortageText(civ), Tone::BAD, false, 12);
  if (civ.warWeariness > 0.05) {
    // The loss blamed on war is capped by the unrest there really is: with war unrest of 0.4 but
    // total unrest of 0.2 the text says 9%, not 18%.
    page.text(fmt::format("War-weariness {:.0f}%: war wears your people down and they work less (output "
                          "-{:.0f}%, farms unaffected). It grows with every day of war, every ship and every "
                          "world lost, and fades once there is peace.",
                          100 * civ.warWeariness, lostOutput(std::min(civ.unrest, warUnrest))),
              Tone::BAD, false, 12);
  }
  if (civ.overcrowded && !civ.shortage) {
    // The loss given here comes from the total unrest, so it includes what other causes add to
    // crowding.
    page.text(fmt::format("Overcrowding: {:.0f}% of your people want room their worlds don't have, and they "
                          "work less (output -{:.0f}%, farms unaffected). Settlers move on their own to your "
                          "linked worlds with room, so it eases as you settle new worlds, uncover new stars, "
                          "terraform (more room per world), or make room through diplomacy: cohabitation, "
                          "leases, or sending migrants abroad.",
                          crowded, lostOutput(civ.unrest)),
              Tone::STRAINED, false, 12);
  } else if (crowded > 1 && !civ.shortage) {
    page.text(fmt::format("Space is getting tight: {:.0f}% of your people want room. Settlers move to your "
                          "linked worlds with room; with none left, crowding brings unrest.",
                          crowded),
              0xFFFFD080, false, 12);
  }
  if (civ.inDebt) {
    page.text(
        "Your treasury is empty. Mines, labs and harvesters stop until credits are positive again. Sell "
        "goods at the market or scrap craft to cut upkeep.",
        Tone::BAD, false, 12);
  }
}

// One row per resource: stock at the left, made and used in the middle, net at the right.
void drawTotals(CivView& view) {
  const Civ& civ = view.civ();
  view.pages->heading("Totals per day");
  for (size_t r = 0; r < civ.res.size(); ++r) {
    LedgerRow row(view, Tone::CARD, 44);
    if (!row.visible()) continue;
    // In a row 400 wide the flows start at 180 and the net figure at 320. The name keeps 36 less
    // than the flows' start, 30 for its own offset and 6 as a gap.
    const float flows = 0.45f * row.width(), net = 0.8f * row.width();
    row.dot(Civ::resColor(civ.species, int(r)), 16, 22, 5);
    row.title(Civ::resNames(civ.species)[r], 30, 19, 13, flows - 36);
    row.text(Civ::fmt(civ.res[r]) + " in stock", 30, 35, 10, flows - 36);
    row.text("made " + Civ::fmt(civ.prod[r]), flows, 19, 11, 0.3f * row.width(), 0xFF8BE38B);
    row.text("used " + Civ::fmt(civ.cons[r]), flows, 35, 11, 0.3f * row.width(), 0xFFFF9090);
    // The net figure is read from civ.rate and not worked out from the two flows beside it. Zero
    // counts as good, since only a negative rate turns it to the bad tone.
    row.title(Civ::fmtRate(civ.rate[r]), net, 28, 14, 0.2f * row.width() - 10,
              civ.rate[r] < 0 ? Tone::BAD : Tone::GOOD);
  }
}

// Adds up what craft and freight lines cost for display only; nothing is charged here. The first
// two lines appear even when there are no craft or lines.
void drawUpkeep(CivView& view) {
  const Civ& civ = view.civ();
  Pages& page = *view.pages;
  const double factor = civ.upkeepFactor();
  double craft = 0, lines = 0;
  for (const auto& c : civ.craft) craft += Civ::KIND_UPKEEP[size_t(c->kind)] * factor;
  // Half a credit per jump and day before the factor: a line of 4 jumps costs 2 credits at factor
  // 1.
  for (const Freight& f : civ.freight) lines += 0.5 * f.jumps * factor;

  page.heading("Upkeep");
  const auto line = [&page](const std::string& text) { page.text(text, Tone::CLEAR, false, 12); };
  line(fmt::format("{} spacecraft: {} credits/day", civ.craft.size(), Civ::fmt(craft)));
  line(count(int(civ.freight.size()), "freight line") + ": " + Civ::fmt(lines) + " credits/day");
  // The fleet is a fractional strength, so it can be above this limit while War::ships counts no
  // ship; the label then speaks of a remnant.
  if (civ.warFleet > 0.01) {
    const int ships = War::ships(civ);
    // The upkeep factor lowers or raises the credits only; the volatiles follow from the fleet's
    // strength alone.
    line(fmt::format("{}: {} credits and {} volatiles/day",
                     ships ? count(ships, "warship") : "What is left of a warship",
                     Civ::fmt(civ.warFleet * War::shipUpkeep(civ) * factor),
                     Civ::fmt(War::SHIP_VOLATILES * civ.warFleet)));
  }
}

// Builds the help text from the current factor and techs, so the figures shown are the ones that
// hold now. The first part is written separately for robots and for people, while the upkeep part
// is written once and passed through Civ::say for the species.
std::string upkeepRules(const Civ& civ) {
  const std::string need = Civ::fmt(civ.foodPerPop());
  const std::string rule =
      civ.robotic() ? "Every 100M units draw " + need +
                          " energy and 0.25 structurals a day. Every world gives off a little energy itself "
                          "(heat, fuels in the crust, starlight); the rest comes from power plants. Run out "
                          "of structurals for repairs and units shut down just as in a blackout. Robots "
                          "never starve: powered-down units wake when the power returns."
                    : "Every 100M people eat " + need +
                          " food a day. Living worlds feed a little of it themselves; the rest comes from "
                          "farms. Bio worlds grow real crops, other settlements need " +
                          std::string(Civ::techName(civ.species, Civ::TECHS[Tech::HYDROPONICS])) + ".";
  // Vertical Farms halve the farm cost from 0.3 to 0.15 per level before the factor applies: at a
  // factor of 0.8 that is 0.24 without the tech and 0.12 with it.
  const double factor = civ.upkeepFactor(), farm = (civ.has(Tech::VERTICAL_FARMS) ? 0.15 : 0.3) * factor;
  const std::string upkeep = "Daily upkeep: farms " + Civ::fixed(farm, 2) + " cr per level, mines " +
                             Civ::fixed(0.5 * factor, 2) + " cr and 0.2 food per level, spaceports " +
                             Civ::fixed(factor, 2) + " cr, each settlement " + Civ::fixed(factor, 2) +
                             " cr (homeworld and sister world free).";
  std::string reworded;
  // The result is copied into a string within this expression, while the local buffer that
  // Civ::say was given still exists.
  return rule + " " + std::string(Civ::say(civ.species, upkeep, reworded));
}

void rename(CivView& view, const std::string& name) {
  // This runs as the callback of the text editor, so the game has to be checked again: the
  // civilization may be gone by the time the player confirms.
  if (!view.sim.game.civ) return;
  if (!CivName::valid(name))
    return view.sim.toast("Use 3–32 letters, numbers, spaces, hyphens or apostrophes");
  // When the session takes the rename on itself, nothing is changed or saved here. Only when it
  // declines is the name set directly, in the form that CivName::safe gives it.
  if (view.sim.session->rename(name)) return;
  view.civ().civName = CivName::safe(name);
  // The success message depends on the save, so the player isn't told of a new name that wasn't
  // stored.
  if (view.sim.saveGame()) view.sim.toast("Civilization renamed");
}

}  // namespace

// All parts draw from the same cursor downwards, so the order of these calls is the order on the
// page.
void PageContents::empire(CivView& view) {
  drawIdentity(view);
  explainUnrest(view);
  drawTotals(view);
  view.pages->ledgers->worlds();
  drawUpkeep(view);
  view.help->infoRow(view.civ().robotic() ? "Energy and upkeep rules" : "Food and upkeep rules",
                     upkeepRules(view.civ()));
}

bool PageContents::empireUi(CivView& view, int id) {
  if (id != Cmd::RENAME) return false;
  // The editor keeps a reference to the view for its callback, so the view must outlive the
  // dialog. The tap counts as handled at once, whatever the player enters.
  view.sim.host->editText("Civilization name (3–32 letters, separate from ZEB username)", view.civ().civName,
                          [&view](const std::string& name) { rename(view, name); });
  return true;
}
