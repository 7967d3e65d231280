/*
 * Draws the diplomacy page: either the list of civilizations met or the details of one, chosen by
 * shown. The constructor hands draw and onUi to the pages, open picks a rival from elsewhere, and
 * draw decides anew on each call which view fits. The details are stacked downwards from the
 * page's cursor in sections, and a rival at war gets war rows in place of the peaceful ones.
 * Treaties, projects and favours go through deal, which lays out one offer with its reason for
 * refusal and its button. The rules and prices come from Diplomacy, Chokes and Civ; the code here
 * mostly puts them into words.
 */
#include "civ/view/pages/diplomacy_pages.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rival_supply.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/pages.h"

namespace {

std::string_view reputationName(double reputation) {
  // The steps are tested from the top and include their lower bound: 60 is Trusted, 59.9 is
  // Unproven.
  return reputation >= 75   ? "Honoured"
         : reputation >= 60 ? "Trusted"
         : reputation >= 40 ? "Unproven"
         : reputation >= 25 ? "Doubted"
                            : "Untrustworthy";
}

std::string people(const Civ& civ, const Rival& r) {
  return Civ::fmtPop(civ.rivalPop(r.id)) + " on " + count(civ.rivalWorlds(r.id), "world");
}

// Who gets what of a world that two peoples share.
std::string splitText(int ours, int theirs) {
  // The caller joins this straight onto its sentence, so each variant brings its own comma or
  // space. Below, the aquatic test comes first: a pair with one aquatic people is told of seas,
  // whatever the other is.
  if (ours == theirs) return ", so two peoples of one kind split it";
  return ours == AQUATIC || theirs == AQUATIC ? " (seas to the sea-dwellers, land to the others)"
                                              : " (rock to the machines, land to the others)";
}

}  // namespace

DiplomacyPages::DiplomacyPages(CivView& view) : view(view) {
  // The lambdas hold this, so the object must not move or die while the pages can call them, and
  // view.pages must exist before it is built.
  view.pages->contents[Pages::DIPLOMACY] = {[this] { draw(); }, [this](int id) { return onUi(id); }};
}

// The id needs no check here: draw falls back to the list when it belongs to nobody met.
void DiplomacyPages::open(int rival) {
  view.sim.closeMap();
  view.pages->show(Pages::DIPLOMACY);
  shown = rival;
}

void DiplomacyPages::draw() {
  const Rival* r = shown < 0 ? nullptr : view.civ().rival(shown);
  if (r && r->met) return detail(*r);
  // Forgetting the rival keeps the page on the list, so that it doesn't jump to this one later,
  // once they are met.
  shown = -1;
  list();
}

// ---- all of them

std::string DiplomacyPages::agreements(const Civ& civ, const Rival& r) {
  if (r.eliminated) return "No agreements";
  std::string all;
  // Joins the entries that hold with a dot between them. The text is built before the call,
  // whether or not it is used.
  const auto add = [&all](bool holds, const std::string& what) {
    if (holds) all += (all.empty() ? "" : " · ") + what;
  };
  add(r.trade, "Trade pact");
  add(r.cohabit, "Cohabitation");
  add(r.leaseSys >= 0, "You lease room on " + r.leaseWorld);
  add(r.rentSys >= 0, "They rent room on " + r.rentWorld);
  add(r.institute, "Joint institute");
  // Their stance counts only while you are at war with someone else, and 0 means they take no
  // side.
  const bool sides = !r.atWar && Routes::atWar(civ) && r.stance != 0;
  // The shift by 2 turns a stance of -2 into index 0. As the argument is evaluated even when sides
  // is false, each rival's stance must lie within the table.
  add(sides, "They " + std::string(War::ST_NAME[size_t(r.stance + 2)]));
  // The embargo is mentioned just when no stance is, so one entry covers their attitude to your
  // dealings.
  add(!sides && r.tradeFreeze > 0, "Embargo on you");
  // Several causes may hold at once but make a single entry, and none is shown in open war.
  add(!r.atWar &&
          (r.brokeTreatyDays > 0 || r.attackedDays > 0 || r.blockadeGrievance > 0 || War::claimsHeld(civ, r)),
      "Grievance");
  return all.empty() ? "No agreements" : all;
}

void DiplomacyPages::list() {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  pages.text("Your reputation: " + std::string(reputationName(civ.reputation)) + " (" +
                 Civ::fixed(civ.reputation, 0) +
                 ") · kept deals raise it, broken ones lower it, and every civilization hears of both",
             Tone::CLEAR, false, 12);
  pages.cursorY += 8 * view.sim.density;
  bool any = false;
  for (const Rival& r : civ.rivals) {
    if (!r.met) continue;
    // Set before the visibility check, or a list scrolled out of view would claim that nobody has
    // been met.
    any = true;
    // Keeps the rival's red, green and blue and swaps the alpha for a faint 0x1C. The row is made
    // even if it can't be seen, since it is what takes up the height on the page.
    LedgerRow row(view, 0x1C000000 | (r.color & 0xFFFFFF), 78);
    if (!row.visible()) continue;
    // Text starts at 14 and so ends at width - 116, 4 short of the button that begins at width -
    // 112.
    const float room = row.width() - 130;
    row.title(r.full() + (r.eliminated ? " · gone"
                          : r.atWar    ? " · AT WAR"
                                       : ""),
              14, 22, 14, room, r.atWar ? Tone::BAD : r.color);
    row.text(std::string(SPECIES_WORD[size_t(r.species)]) + " · " + count(civ.rivalWorlds(r.id), "world") +
                 " · " + Civ::fmtPop(civ.rivalPop(r.id)) + " · " + lower(Civ::moodName(r.mood)),
             14, 41, 11, room, Tone::CLEAR);
    // A waiting proposal takes the line of the agreements and turns the button into Answer.
    const bool waits = r.proposalKind != Diplomacy::NO_OFFER;
    if (waits)
      row.text("Proposal waiting: " + std::string(Diplomacy::OFFER_NAMES[size_t(r.proposalKind)]), 14, 60,
               10.5f, room, Tone::ATTENTION);
    else
      row.text(agreements(civ, r), 14, 60, 10.5f, room);
    // The rival's id is added to the command, so ids must fit in the range reserved after RIVAL.
    // The last field disables the button for a civilization that is gone.
    row.button(Cmd::RIVAL + r.id, {waits ? "Answer" : "Talk", Icon::FLAG, waits, !r.eliminated},
               row.width() - 112, 18, row.width() - 10, 60);
  }
  if (!any)
    pages.text(
        "You haven't met another civilization yet. Your sensors, telescopes and starships will find them.",
        Tone::PLAIN, false, 12);
  players();
  warRoom();
}

// ---- one of them

void DiplomacyPages::detail(const Rival& r) {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  const float dp = view.sim.density, left = pages.area.left + 4 * dp, top = pages.cursorY;
  pages.button(Cmd::ALL_RIVALS, {"All civilizations", Icon::LEFT},
               {left, top, left + 196 * dp, top + 36 * dp});
  // The button's height of 36 plus a gap of 8; a plain button doesn't take its space by itself
  // here.
  pages.cursorY += 44 * dp;
  pages.text(r.full(), r.color, true, 17);
  // The capital may have no rival's colony or belong to another rival by now, so both are checked
  // before it is called home.
  const RCol* const home = civ.rivalAt(r.capitalSys, r.capitalWorld);
  // Levels count from 1 and the names from 0: a level of 3.7 gives index 2. The clamp keeps levels
  // below 1 or past the last era within the table.
  const int age = std::clamp(int(r.techLevel) - 1, 0, int(Civ::ERA_NAMES.size()) - 1);
  pages.text("A " + std::string(SPECIES_WORD[size_t(r.species)]) + " civilization of " + people(civ, r) +
                 (home && home->rival == r.id ? " · home: " : " · lost home: ") + r.capitalWorld + " (" +
                 civ.systemName(r.capitalSys) + ") · " + std::string(Civ::ERA_NAMES[size_t(age)]),
             Tone::CLEAR, false, 11.5f);
  if (const std::string supply = RivalSupply::status(civ, r); !supply.empty())
    pages.text(supply, 0xAAFFFFFF, false, 11);
  attitude(r);
  // Comes before the war check, so an offer made during a war can still be answered.
  if (r.proposalKind != Diplomacy::NO_OFFER) proposal(r);
  if (r.atWar) return warRows(r);
  agreementRows(r);
  gateRows(r);
  peopleRows(r);
  projectRows(r);
  causeRows(r);
}

void DiplomacyPages::attitude(const Rival& r) {
  LedgerRow row(view, 0x10FFFFFF, 40);
  if (!row.visible()) return;
  const float w = row.width(), from = 14, to = w - 14, middle = (from + to) / 2;
  const std::string sign = r.mood >= 0 ? "+" : "";
  // Rounding down avoids a negative zero: -0.4 is shown as -1. The plus sign is added by hand, as
  // a negative number brings its own sign.
  row.title("Attitude: " + std::string(Civ::moodName(r.mood)) + " (" + sign +
                Civ::fixed(std::floor(r.mood), 0) + ")",
            14, 17, 11.5f, w / 2 - 14);
  row.text(Diplomacy::wants(view.civ(), r), w / 2, 17, 10.5f, w / 2 - 12, 0xAAFFFFFF);
  // Exactly 15 is already good, and exactly -15 already bad.
  const Argb color = r.mood >= 15 ? Tone::GOOD : r.mood > -15 ? Tone::ATTENTION : Tone::BAD;
  // Maps a mood of -100 to 100 onto the scale: in a row 228 wide it runs from 14 to 214, and a
  // mood of 50 lands at 164. The clamp holds the dot on the scale for moods beyond.
  const float x = from + (to - from) * std::clamp(float(r.mood + 100) / 200, 0.0f, 1.0f);
  row.bar(0x33FFFFFF, from, 28, to, 32);
  // The bar grows from the middle to either side, so its ends are put in order first.
  row.bar(color, std::min(x, middle), 28, std::max(x, middle), 32);
  row.dot(color, x, 30, 4);
}

void DiplomacyPages::proposal(const Rival& r) {
  Pages& pages = *view.pages;
  const float dp = view.sim.density;
  // Less than a day left still reads as one day.
  pages.heading("Their proposal · " + wholeDays(std::max(1.0, r.proposalDays)) + " to answer");
  const auto lines = pages.wrap(Diplomacy::offerText(view.civ(), r), pages.area.width() - 30 * dp, 12);
  // The wrapped lines decide the height, so they come before the row. Two lines give 104: text at
  // 22 and 38, then buttons from 58 to 94.
  LedgerRow row(view, Color::withAlpha(Tone::ATTENTION, 0x30), 72 + 16 * float(lines.size()));
  if (!row.visible()) return;
  float y = 22;
  for (const std::string& line : lines) {
    row.text(line, 14, y, 12, row.width() - 28, Tone::WHITE);
    y += 16;
  }
  // Takes off margins of 14 on both sides and a gap of 8 between the two buttons.
  const float w = (row.width() - 36) / 2, top = row.height() - 46, bottom = row.height() - 10;
  row.button(int(Cmd::DEAL) + ACCEPT, {"Accept", Icon::FLAG, true}, 14, top, 14 + w, bottom);
  row.button(int(Cmd::DEAL) + DECLINE, {"Decline", Icon::CROSS}, row.width() - 14 - w, top, row.width() - 14,
             bottom);
}

void DiplomacyPages::deal(Deal which, const Offer& offer) { deal(int(Cmd::DEAL) + which, offer); }

// Lays out one offer with its button. A non-empty why is the reason it can't be had now: it is
// shown in the warning colour and disables the button unless always is set. An offer with done set
// turns green, and its button, if it has one, shows a cross.
void DiplomacyPages::deal(int id, const Offer& o) {
  Pages& pages = *view.pages;
  // Wrapping works in pixels and the row in dp, so the same 168 is multiplied by dp here but not
  // below. It leaves the text 12 short of the button.
  const float dp = view.sim.density, room = pages.area.width() - 168 * dp;
  const auto body = pages.wrap(o.body, room, 11);
  const auto why = o.why.empty() ? std::vector<std::string>() : pages.wrap(o.why, room, 10);
  // Two lines of body and one of why need 32 + 30 + 14 = 76; short offers keep at least 60.
  LedgerRow row(view, o.done ? Color::withAlpha(Tone::GOOD, 0x2A) : 0x16FFFFFF,
                std::max(60.0f, 32 + 15 * float(body.size()) + 14 * float(why.size())));
  if (!row.visible()) return;
  const float w = row.width() - 168;
  row.title(o.title, 14, 22, 13.5f, w, o.done ? Tone::GOOD : Tone::WHITE);
  float y = 40;
  for (const std::string& line : body) row.text(line, 14, y, 11, w, 0xAAFFFFFF), y += 15;
  for (const std::string& line : why) row.text(line, 14, y, 10, w, Tone::ATTENTION), y += 14;
  // Without a label the row just states a fact, and its command can't be sent from it.
  if (o.button.empty()) return;
  const float top = (row.height() - 38) / 2;
  row.button(id, {o.button, o.done ? Icon::CROSS : Icon::FLAG, false, o.always || o.why.empty()},
             row.width() - 142, top, row.width() - 10, top + 38);
}

// ---- agreements

void DiplomacyPages::agreementRows(const Rival& r) {
  const Civ& civ = view.civ();
  view.pages->heading("Agreements");
  const std::string income = Civ::fmt(civ.tradeIncome(r));
  // Proposing and ending share one command, so what a tap means depends on whether the pact holds
  // at that time.
  if (r.trade)
    deal(TRADE, {"Trade pact",
                 "Earning " + income + " credits a day, and relations warm while it lasts.",
                 {},
                 "End pact",
                 true});
  else
    deal(TRADE,
         {"Trade pact",
          "About " + income + " credits a day for you (it grows with both peoples), and warmer relations.",
          Diplomacy::tradeBlock(civ, r), "Propose"});

  // best.world can be null when no world suits, which is why the texts below test it before naming
  // one.
  const Diplomacy::Lease best = Diplomacy::leaseTarget(civ, r);
  const std::string shared =
      "Each of you may settle the other's worlds. A shared world's zones go to whoever can use them" +
      splitText(civ.species, r.species) + ", and each keeps its share of the output." +
      (best.world
           ? " Their best world for you: " + best.world->world + ", room for " + Civ::fmtPop(best.room) + "."
           : "");
  if (r.cohabit)
    deal(COHABITATION, {"Cohabitation treaty",
                        shared + " Tearing it up costs their trust and your reputation.",
                        {},
                        "End treaty",
                        true});
  else
    deal(COHABITATION, {"Cohabitation treaty", shared, Diplomacy::cohabBlock(civ, r), "Propose"});

  // An existing lease is shown even beside a treaty, so that it can be ended. A new one is offered
  // only without cohabitation, which already lets you settle their worlds.
  if (r.leaseSys >= 0) {
    const std::string title = "Lease: " + r.leaseWorld;
    deal(LEASE, {title,
                 "You rent room there for " + Civ::fmt(r.leaseRent) +
                     " credits a month. Settle it from an orbiting station.",
                 {},
                 "End lease",
                 true});
  } else if (!r.cohabit) {
    deal(LEASE, {"Lease room",
                 best.world ? "Rent room for " + Civ::fmtPop(best.room) + " of your people on " +
                                  best.world->world + " for " + Civ::fmt(Diplomacy::rentFor(best.room)) +
                                  " credits a month, without a treaty."
                            : "Rent room on one of their worlds for a monthly fee.",
                 Diplomacy::leaseBlock(civ, r), "Lease"});
  }
  if (r.rentSys >= 0) {
    const std::string title = "Their lease: " + r.rentWorld;
    // The empty label means no button, so TRADE merely fills the parameter and ends nothing from
    // this row.
    deal(TRADE, {title,
                 "They rent room on your world for " + Civ::fmt(r.rentIncome) + " credits a month.",
                 {},
                 {},
                 true});
  }
}

void DiplomacyPages::gateRows(const Rival& r) {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  // Indexed by a gate's policy, so the order here must match the policy's values.
  static constexpr std::array<std::string_view, 3> TREATS{"open", "tolls you", "shut to you"};
  pages.heading("Gates and passage");
  const auto held = Chokes::gatesOf(civ, r);
  std::string theirs;
  for (const Chokes::Held& h : held) {
    // Gates in uncharted systems are passed over, so the text doesn't give away places you haven't
    // found.
    if (!view.sim.charted(view.galaxy().systems[size_t(h.choke->sys)])) continue;
    const std::string name = civ.systemName(h.choke->sys);
    // A gate is named first. For a port, beyond gives the jumps saved, and a negative value marks
    // the only way into a pocket.
    theirs += (theirs.empty() ? "Theirs: " : "; ") +
              (h.choke->gate ? "gate at " + name
               : h.choke->beyond >= 0
                   ? "wormhole port at " + name + " (saves " + count(h.choke->beyond, "jump") + ")"
                   : "wormhole port at " + name + " (a pocket's door)") +
              ", " + std::string(TREATS[size_t(h.policy)]);
  }
  // The remark is dropped while passage rights or a bought pass spare you the tolls.
  const bool tollKeeper = Chokes::tollkeeper(r) && !r.passage && r.passageDays <= 0;
  pages.text(theirs.empty()
                 ? "They hold no gates or wormhole ports you know of."
                 : theirs + (tollKeeper ? ". Tollkeepers: they charge all but their friends." : "."),
             Tone::CLEAR, false, 11.5f);

  // The burdens are listed even when a deal lifts them; exempt then adds the note and calms the
  // colour.
  const bool exempt = Chokes::exempt(r);
  std::string yours;
  for (const Chokes::Burden& b : Chokes::yoursOn(civ, r))
    yours += (yours.empty() ? "Yours on them: " : "; ") + civ.systemName(b.sys) +
             (b.policy == Chokes::TOLL ? " tolls " : " shuts out ") + std::to_string(b.longer) +
             " of their worlds";
  if (!yours.empty())
    pages.text(yours + (exempt ? " (they pass freely under your deal)." : "."),
               exempt ? Tone::CLEAR : Tone::ATTENTION, false, 11.5f);
  // Rounded up, so 2.3 days read as 3 and the last hours don't read as 0.
  if (r.passageGrant > 0)
    pages.text("They bought passage through your gates: " + wholeDays(std::ceil(r.passageGrant)) + " left.",
               Tone::CLEAR, false, 11.5f);

  if (r.passage) {
    deal(
        PASSAGE,
        {"Passage rights",
         "Their gates and ports are open to you, and yours to them, whatever either has set. Ending it sours "
         "relations.",
         {},
         "End",
         true});
    // Passage rights already open their gates, so no transit pass is offered on top.
    return;
  }
  deal(PASSAGE, {"Passage rights",
                 "Each opens its gates and wormhole ports to the other, whatever either has set. Easier to "
                 "agree than a trade pact.",
                 Diplomacy::passageBlock(r), "Propose"});
  // A pass still running is shown without a button, so it can't be bought again from here before
  // it ends.
  if (r.passageDays > 0)
    deal(TRANSIT_PASS,
         {"Transit pass",
          "Bought: their gates are open to you for " + count(int(std::ceil(r.passageDays)), "more day") + ".",
          {},
          {},
          true});
  else if (!held.empty())
    deal(TRANSIT_PASS,
         {"Transit pass",
          "Pay " + Civ::fmt(Chokes::passPrice(civ, r)) +
              " credits: their gates and ports are open to you for a year, however they feel about you.",
          Diplomacy::buyPassBlock(civ, r), "Buy"});
}

void DiplomacyPages::peopleRows(const Rival& r) {
  Civ& civ = view.civ();
  view.pages->heading("People");
  std::string why = Diplomacy::welcomeBlock(civ, r);
  // A destination is looked up only if migrants may come. Otherwise to stays null, which selects
  // the general text, and why explains the refusal.
  const Colony* to = why.empty() ? Diplomacy::roomiest(civ) : nullptr;
  deal(WELCOME,
       {"Welcome migrants",
        to ? "Take in about " + Civ::fmtPop(Diplomacy::migrantsNow(civ, r)) + " of their people on " +
                 to->world + ". More hands for you, and they won't forget it."
           : "Take in people from their crowded worlds.",
        why, "Welcome"});
  // why can be reused because the row above is already drawn.
  why = Diplomacy::emigrateBlock(civ, r);
  const Colony* from = why.empty() ? Diplomacy::crowdedColony(civ) : nullptr;
  // The same headcount feeds the text and the payment, so the two agree.
  const int leaving = Diplomacy::emigrantsNow(civ, r);
  deal(EMIGRATE, {"Send emigrants",
                  from ? "About " + Civ::fmtPop(leaving) + " from crowded " + from->world +
                             " go to join them; they pay " + Civ::fmt(Diplomacy::emigrantsPay(civ, leaving)) +
                             " credits for the skilled hands."
                       : "Let people from a crowded world of yours start over with them.",
                  why, "Send"});
}

void DiplomacyPages::projectRows(const Rival& r) {
  const Civ& civ = view.civ();
  view.pages->heading("Joint projects");
  // Shared charts are final: the row stays as a record, without a button.
  if (r.chartsShared)
    deal(CHARTS, {"Shared star charts",
                  "Done: every star within 2 jumps of their worlds is on your charts.",
                  {},
                  {},
                  true});
  else
    deal(CHARTS,
         {"Shared star charts",
          "Pay " + Civ::fmt(Diplomacy::CHARTS_PRICE) +
              " credits for the survey work: every star within 2 jumps of their worlds goes on your charts.",
          Diplomacy::chartsBlock(civ, r), "Share charts"});
  // The leading :: is needed, since the new variable hides the function of the same name even
  // within its own initializer.
  const std::string percent = ::percent(Diplomacy::INSTITUTE_GAIN) + " faster";
  if (r.institute)
    deal(INSTITUTE, {"Joint research institute", "Built: your research runs " + percent + ".", {}, {}, true});
  else
    deal(INSTITUTE, {"Joint research institute",
                     "Your share: " + Civ::fmt(Diplomacy::instituteCr(civ)) + " credits and " +
                         Civ::fmt(Diplomacy::instituteMetal(civ)) + " structurals. Research runs " + percent +
                         " for good.",
                     Diplomacy::instituteBlock(civ, r), "Build"});
  // A gift has no finished state, so the row stays on offer. The cooldown changes the wording
  // here, while giftBlock alone decides whether the button works.
  deal(GIFT, {"Send a gift",
              Civ::fmt(Diplomacy::GIFT_PRICE) + " credits to warm relations" +
                  (r.giftCooldown > 0 ? " (another so soon counts for less)." : "."),
              Diplomacy::giftBlock(civ), "Send gift"});
}
