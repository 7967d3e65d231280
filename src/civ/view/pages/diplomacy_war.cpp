// The diplomacy page in war: reasons to begin one, how it goes, the fleet, and what every button does.
#include <algorithm>
#include <cmath>

#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/ledger_row.h"
#include "civ/view/pages/pages.h"
#include "civ/view/picker/picker.h"

namespace {

// Causes run from 0 to 5 and take the deals DECLARE + 0 to DECLARE + 5, which is 11 to 16. RECON
// is 17, so one more cause would collide with it unless the enum moves too.
constexpr int CAUSES_TO_DECLARE = 6;

std::string one(double value) { return Civ::fixed(value, 1); }

// The pointers lead into what Design::list gives, they aren't copies. Both users fetch them afresh
// rather than keep them.
std::vector<const Design*> warshipDesigns(Civ& civ) {
  std::vector<const Design*> all;
  for (const Design& d : Design::list(civ))
    if (d.kind == Design::WARSHIP) all.push_back(&d);
  return all;
}

std::string grievances(const Civ& civ, const Rival& r) {
  std::string all;
  const auto add = [&all](double days, std::string_view what) {
    // Grievances that have run out are left out. Rounding up keeps the last part of a day visible:
    // 0.2 days reads as 1 more day, never as 0.
    if (days > 0)
      all += std::string(what) + " (a grievance for " + count(int(std::ceil(days)), "more day") + "). ";
  };
  add(r.attackedDays, "They attacked you");
  add(r.brokeTreatyDays, "They broke a treaty");
  add(r.blockadeGrievance, "They blockade your worlds behind a closed gate");
  if (const int held = War::claimsHeld(civ, r))
    all += "They hold " + count(held, "world") + " that " + (held == 1 ? "was" : "were") + " yours. ";
  // Each sentence above ends in a space, and the last one goes here. The test matters because
  // pop_back on an empty string is undefined.
  if (!all.empty()) all.pop_back();
  return all;
}

// Ties the second tap to one rival and one cause, so a tap on another cause doesn't confirm the
// first. causeRows and declare must build the same key, or the button's label and the press would
// disagree.
std::string declaration(const Rival& r, int cause) { return r.name + ":" + std::to_string(cause); }

// How others take the war, the friendliest first.
std::string sidesText(const Civ& civ, const Rival& enemy) {
  constexpr std::array<std::string_view, 5> LABELS{
      "Embargo you: ", "Condemn you: ", "Neutral: ", "Support you: ", "Send aid: "};
  std::array<std::string, 5> names;
  for (const Rival& r : civ.rivals) {
    // The enemy isn't a bystander, and civilizations that the player hasn't met aren't given away.
    if (r.id == enemy.id || !r.met || r.eliminated) continue;
    // Stances from -2 to 2 become places 0 to 4 in LABELS: -1 lands at 1, "Condemn you". The clamp
    // keeps a stance beyond that range inside the array.
    std::string& group = names[size_t(std::clamp(r.stance, -2, 2) + 2)];
    group += (group.empty() ? "" : ", ") + r.name;
    if (r.stance == War::AID && r.lentShips > 0)
      group += " (" + std::to_string(int(r.lentShips)) + " ships lent)";
  }
  std::string all;
  // Counts down from "Send aid" to "Embargo you". The test lowers i as it goes, since an unsigned
  // i >= 0 would never fail.
  for (size_t i = names.size(); i-- > 0;)
    if (!names[i].empty()) all += (all.empty() ? "" : " · ") + std::string(LABELS[i]) + names[i];
  return all;
}

}  // namespace

// ---- declaring one

void DiplomacyPages::causeRows(const Rival& r) {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  constexpr std::array<std::string_view, 3> STRENGTH{"No reason at all", "A fair reason", "A strong reason"};
  pages.heading("War");
  pages.text("The last resort. Every deal with them ends. Your fleet (" + one(War::yourStrength(civ)) +
                 ") attacks their nearest world; they can raise about " + one(War::theirPotential(civ, r)) +
                 ". The reason you give decides what the galaxy thinks: a good one costs little and may win "
                 "you friends; taking more worlds than it covers turns them against you.",
             Tone::CLEAR, false, 11.5f);
  if (const std::string wrongs = grievances(civ, r); !wrongs.empty())
    pages.text(wrongs, Tone::ATTENTION, false, 11.5f);
  // Asked once, as it holds for the war itself and not for a cause; every row below shows the same
  // reason.
  const std::string why = War::declareBlock(civ, r);
  for (int cause = CAUSES_TO_DECLARE - 1; cause >= 0; --cause) {
    // Cause 0 is always listed, so there is a row even when no reason holds. The others show only
    // while theirs does.
    if (cause && !War::reasonBlock(civ, r, cause).empty()) continue;
    const War::Cause& c = War::CAUSES[size_t(cause)];
    const int goal = War::goalFor(civ, r, cause);
    // Only looks whether the first tap was made, to change the label; the press itself is settled
    // in declare.
    const bool confirm = declaring.armed(declaration(r, cause));
    // The cause travels in the button's number, and act takes DECLARE off again. Weariness gets a
    // second decimal only when it needs one: 1.5 * 10 is whole and reads x1.5, while 1.25 * 10 is
    // 12.5 and reads x1.25.
    deal(Deal(DECLARE + cause),
         {c.name,
          std::string(STRENGTH[size_t(c.strength)]) + ": reputation -" + whole(c.reputation) +
              ", war-weariness x" +
              Civ::fixed(c.weariness, c.weariness * 10 == std::floor(c.weariness * 10) ? 1 : 2) + ", " +
              (goal == War::NO_LIMIT ? "no limit to what you take" : "goal up to " + count(goal, "world")) +
              ". " + War::previewText(War::preview(civ, r, cause)) + ".",
          why, confirm ? "Tap to confirm" : "Declare war", confirm});
  }
}

void DiplomacyPages::declare(Rival& r, int cause) {
  Civ& civ = view.civ();
  // Both refusals come before the second tap is looked at, so a war that can't be declared never
  // asks "Are you sure?". They are checked on each tap, since things may change between the two.
  if (const std::string why = War::declareBlock(civ, r); !why.empty()) return view.say(why);
  if (const std::string why = War::reasonBlock(civ, r, cause); !why.empty()) return view.say(why);
  // False on the first tap, which then falls through to the question below. On the second the war
  // is declared, and only a refusal is spoken.
  if (declaring.confirmed(declaration(r, cause))) {
    if (const std::string why = War::declare(civ, r, cause); !why.empty()) view.say(why);
    return;
  }
  view.say("Are you sure? Tap again to declare war on the " + r.name + " (" +
           std::string(War::CAUSES[size_t(cause)].brief) + ")");
}

// ---- while it lasts

void DiplomacyPages::warRows(const Rival& r) {
  const Civ& civ = view.civ();
  Pages& pages = *view.pages;
  const Argb color = r.defending ? Tone::BAD : Tone::ATTENTION;
  pages.heading("At war · day " + std::to_string(int(r.warDays)));
  // A negative system means that the war has no front; who started it decides which side is said
  // to be out of reach.
  if (r.frontSys < 0)
    pages.text(std::string("No front: ") + (r.playerStarted ? "none of their worlds is within reach"
                                                            : "they can't reach your worlds"),
               color, true, 13);
  else
    pages.text((r.defending ? "They are attacking your world " : "You are attacking their world ") +
                   r.frontWorld + " (" + civ.systemName(r.frontSys) + ")",
               color, true, 13);
  // The goal binds only a war that the player started, and not a land grab.
  const bool bound = r.playerStarted && r.warCause != War::LAND_GRAB;
  // Reaching the goal adds the note, going past it also turns the line red. With a goal of 2, the
  // second world brings the note and the third the colour.
  pages.text(War::causeText(r) +
                 (bound && r.warTaken >= r.warGoal ? " · goal reached: taking more is overreach" : ""),
             bound && r.warTaken > r.warGoal ? Tone::BAD : Tone::CLEAR, false, 11.5f);
  if (const std::string sides = sidesText(civ, r); !sides.empty())
    pages.text(sides, Tone::CLEAR, false, 11.5f);

  LedgerRow siege(view, 0x10FFFFFF, 40);
  if (siege.visible()) {
    const float w = siege.width() - 28;
    siege.title("Siege " + percent(r.siege) + ": the world falls at 100%", 14, 17, 11.5f, w);
    siege.bar(0x33FFFFFF, 14, 26, 14 + w, 31);
    // Drawn over the pale track. A siege of 0.4 on a track of 300 ends at 14 + 120 = 134, and the
    // clamp keeps the bar within the track.
    siege.bar(color, 14, 26, 14 + w * float(std::clamp(r.siege, 0.0, 1.0)), 31);
  }
  // Cut to whole ships; at 0 the lent part is left out of the text.
  const int lent = int(War::lentShips(civ));
  pages.text("Your fleet " + one(War::yourStrength(civ)) + " (" + count(War::ships(civ), "ship") +
                 (lent ? " + " + std::to_string(lent) + " lent" : "") + ") · theirs " +
                 one(War::theirStrength(r)) + " · their war-weariness " + percent(r.weariness) + ", yours " +
                 percent(civ.warWeariness),
             Tone::CLEAR, false, 11.5f);
  pages.text(
      r.defending
          ? "Each defence platform around " + r.frontWorld +
                " fights like three warships. More ships slow their siege; if it reaches 100% the world is "
                "theirs."
          : "While your fleet holds the upper hand the siege advances; at 100% the world is yours and its "
            "people flee. Your homeworld can never fall.",
      Tone::PLAIN, false, 11);
  // The last flag keeps the button live even when they would refuse. The press goes to
  // War::offerPeace, which has the final word.
  deal(PEACE,
       {"Offer peace",
        "The fighting stops and a truce holds for a year. Worlds that changed hands stay where they are.",
        War::theyAccept(civ, r) ? "" : "They won't accept yet: they think the war is going their way",
        "Offer peace", false, true});
  pages.heading("Reconnaissance");
  reconRow(r);
  warRoom();
}

void DiplomacyPages::reconRow(const Rival& r) {
  const Civ& civ = view.civ();
  // Null when there is no map of them. Every use below tests for that, and old is then false.
  const Recon::Intel* intel = Recon::activeBotIntel(civ, r);
  const bool old = intel && intel->outdated(civ.day);
  const std::string known = intel ? std::string("Current intel: ") + (old ? "Outdated" : "Fresh") + " (" +
                                        (intel->partial ? "partial" : "full") + ", surveyed Day " +
                                        Civ::fixed(intel->takenDay, 0) + ", expires in " +
                                        wholeDays(intel->remainingDays(civ.day)) + ")."
                                  : "No mapped territory on file.";
  // Time and risk are worked out from the rival's present holdings and power, not from the map on
  // file.
  const double days = Recon::missionDays(civ, Recon::botHoldings(civ, r));
  const double risk = Recon::interceptChance(civ, Recon::botEnemyPower(civ, r));
  // A mission under way names the button before a map on file does. Only a fresh map marks the
  // deal as done; an outdated one leaves it open for a refresh.
  deal(RECON, {"Map territory",
               "Dispatch 1 warship, " + Recon::priceText() + " (~" + wholeDays(days) + ", ~" +
                   whole(100 * risk) + "% interception risk). " + known,
               Recon::botBlock(civ, r),
               Recon::active(civ, Recon::botKey(r.id)) ? "In flight"
               : intel                                 ? "Refresh map"
                                                       : "Map territory",
               intel && !old});
}

// ---- the player's fleet

void DiplomacyPages::warRoom() {
  Civ& civ = view.civ();
  Pages& pages = *view.pages;
  // One of three is enough: the technology, a ship, or a war. A player attacked before having
  // either of the others still gets the room.
  if (!civ.has(Tech::WARSHIPS) && civ.warFleet <= 0 && !Routes::atWar(std::as_const(civ))) return;
  pages.heading("War room");
  const auto designs = warshipDesigns(civ);
  // The upkeep factor scales the credits but not the volatiles.
  std::string text = count(War::ships(civ), "warship") + " · strength " + one(War::yourStrength(civ)) +
                     (civ.warFleet >= 1 ? " · power " + one(civ.fleetPower) + " a ship" : "") + " · upkeep " +
                     Civ::fmt(War::shipUpkeep(civ) * civ.warFleet * civ.upkeepFactor()) + " credits and " +
                     Civ::fmt(War::SHIP_VOLATILES * civ.warFleet) + " volatiles a day. ";
  if (designs.size() == 1) {
    const Design& d = *designs[0];
    text += "A new ship (" + d.name + ": " + d.parts() + ") costs " +
            Civ::fullCostText(War::cost(civ, d), Design::mats(civ, d.kind, d.hull, d.weapon)) + ". ";
  } else if (designs.size() > 1) {
    // Names the first two designs, with an ellipsis when there are more. With no design at all
    // neither sentence is added.
    text += "Tap Build to pick one of your " + std::to_string(designs.size()) + " warship designs (" +
            designs[0]->name + ", " + designs[1]->name + (designs.size() > 2 ? "…). " : "). ");
  }
  text += Picker::whereDesigns(civ) +
          " changes warship designs: a tougher hull and a harder weapon fight harder. "
          "Defence platforms (launched like any craft) guard the world they circle.";
  // With several designs the cost depends on the one picked later, so only what blocks the fleet
  // as a whole can be told here. With one design its own block is asked, and null stands for none.
  const std::string why = designs.size() > 1 ? War::fleetBlock(civ)
                                             : War::buildBlock(civ, designs.empty() ? nullptr : designs[0]);
  deal(Cmd::BUILD_WARSHIP, {"Your fleet", text, why, "Build ship"});
  if (civ.warFleet >= 1) {
    // This button is placed by hand, so the cursor has to be moved by hand too: 34 for the button
    // and 8 of space make the 42. Without that the next text would cover it.
    const float dp = view.sim.density, left = pages.area.left + 4 * dp, top = pages.cursorY;
    pages.button(Cmd::SCRAP_WARSHIP, {"Scrap one", Icon::CROSS}, {left, top, left + 156 * dp, top + 34 * dp});
    pages.cursorY += 42 * dp;
  }
  const int embargoes = War::embargoes(civ);
  // Weariness up to 2% goes unmentioned unless someone embargoes the player.
  if (civ.warWeariness > 0.02 || embargoes)
    pages.text(
        "War-weariness " + percent(civ.warWeariness) +
            (embargoes ? " · " + count(embargoes, "civilization embargoes you", "civilizations embargo you")
                       : "") +
            " · it turns into unrest at home and fades in peace",
        Tone::ATTENTION, false, 11);
}

void DiplomacyPages::buildWarship() {
  Civ& civ = view.civ();
  const auto designs = warshipDesigns(civ);
  // With a choice of designs nothing is built yet, the picker takes over. In the other cases
  // buildShip is tried with the first design, or null, and its answer is spoken.
  if (designs.size() > 1 && War::fleetBlock(civ).empty()) return view.picker->openBuild(Design::WARSHIP);
  const std::string why = War::buildShip(civ, designs.empty() ? nullptr : designs[0]);
  view.say(!why.empty() ? why : "Warship built · " + std::to_string(War::ships(civ)) + " in your fleet");
}

// ---- commands

bool DiplomacyPages::onUi(int id) {
  Civ& civ = view.civ();
  // False for no rival, silently, and for an eliminated one, with a word to the player, as a
  // button may outlive its civilization.
  const auto there = [this](const Rival* r) {
    if (r && r->eliminated) view.say("They are gone");
    return r && !r->eliminated;
  };
  // Another page starts at its top instead of where the last one was scrolled to.
  const auto show = [this](int rival) {
    shown = rival;
    view.pages->scroll = 0;
  };
  if (id == Cmd::BUILD_WARSHIP) {
    buildWarship();
  } else if (id == Cmd::SCRAP_WARSHIP) {
    const std::string why = War::scrapShip(civ);
    view.say(why.empty() ? "Warship scrapped for structurals" : why);
  } else if (id >= Cmd::RIVAL && id < Cmd::ALL_RIVALS) {
    if (there(civ.rival(id - Cmd::RIVAL))) show(id - Cmd::RIVAL);
  } else if (id == Cmd::ALL_RIVALS) {
    show(-1);
  } else if (id == Cmd::RIVAL_OF_WORLD) {
    // Within this branch the name hides the lambda above. No selected world, or one without a
    // rival, ends at the list of all.
    const RCol* there =
        view.sim.selected ? civ.rivalAt(view.shownSystem(), view.sim.selected->name) : nullptr;
    Rival* r = there ? civ.rival(there->rival) : nullptr;
    // Asking about the owner of a world counts as having met them.
    if (r) r->met = true;
    open(r ? r->id : -1);
  } else if (id >= Cmd::DEAL && id < int(Cmd::DEAL) + DEALS) {
    // A deal's number doesn't say with whom, so it applies to the rival whose page is shown.
    if (Rival* r = civ.rival(shown); there(r)) act(*r, id - Cmd::DEAL);
  } else if (id >= Cmd::PLAYER_DEAL && id < int(Cmd::PLAYER_DEAL) + PLAYER_DEALS) {
    dealWithPlayer(id - Cmd::PLAYER_DEAL);
  } else {
    // Tells the caller that the button isn't one of this page's.
    return false;
  }
  return true;
}

// Rules answer with the reason why not, or nothing; then the player hears what was done.
void DiplomacyPages::act(Rival& r, int which) {
  Civ& civ = view.civ();
  const std::string& name = r.name;
  // A reason silences the success text. When both are empty nothing is said here, as with migrants
  // and peace.
  const auto tell = [this](const std::string& why, const std::string& done) {
    if (!why.empty())
      view.say(why);
    else if (!done.empty())
      view.say(done);
  };
  switch (which) {
    case TRADE:
      // One button signs and ends: the state at the press decides. The comma runs the ending
      // first, and tell gets no reason because an ending can't be refused.
      if (r.trade) return Diplomacy::endTrade(civ, r), tell({}, "Trade pact with the " + name + " ended");
      return tell(Diplomacy::signTrade(civ, r), "Trade pact signed with the " + r.full());
    case COHABITATION:
      if (r.cohabit)
        return Diplomacy::endCohab(civ, r),
               tell({}, "You tore up the cohabitation treaty. The " + name + " will remember");
      return tell(Diplomacy::signCohab(civ, r),
                  "Cohabitation treaty signed: you may settle their worlds, and they yours");
    case LEASE: {
      if (r.leaseSys >= 0) {
        // A copy, because the lease is given up before the message names its world.
        const std::string world = r.leaseWorld;
        Diplomacy::giveUpLease(civ, r);
        return tell({}, "Lease on " + world + " ended");
      }
      // Signed in a statement of its own, as the message reads leaseWorld afterwards. Inside one
      // call the order of the arguments isn't fixed, and the text might be built first.
      const std::string why = Diplomacy::signLease(civ, r);
      return tell(why, "You lease room on " + r.leaseWorld + " · settle it from an orbiting station");
    }
    case WELCOME: return tell(Diplomacy::welcomeMigrants(civ, r), {});
    case EMIGRATE: return tell(Diplomacy::sendEmigrants(civ, r), {});
    case CHARTS:
      return tell(Diplomacy::shareCharts(civ, r), "Star charts shared: their region is on your map");
    case INSTITUTE:
      return tell(Diplomacy::buildInstitute(civ, r),
                  "The joint research institute opens · research +" + percent(Diplomacy::INSTITUTE_GAIN));
    case GIFT: return tell(Diplomacy::gift(civ, r), "The " + name + " thank you for the gift");
    case ACCEPT: {
      // Kind and wording are taken before accept runs, which may change the proposal they are read
      // from.
      const int kind = r.proposalKind;
      const std::string what = lower(Diplomacy::OFFER_NAMES[size_t(kind)]);
      return tell(Diplomacy::accept(civ, r),
                  kind == Diplomacy::TAKE_MIGRANTS ? "" : "Agreed with the " + name + ": " + what);
    }
    case DECLINE:
      Diplomacy::decline(civ, r);
      return tell({}, "You declined. The " + name + " are disappointed");
    case PEACE: return tell(War::offerPeace(civ, r), {});
    case RECON: return tell(Recon::launchBot(civ, r), "Reconnaissance ship dispatched to map " + name);
    case PASSAGE:
      if (r.passage)
        return Diplomacy::endPassage(r),
               tell({}, "Passage rights with the " + name + " ended: each side's gates apply again");
      return tell(Diplomacy::signPassage(r), "Passage rights agreed: the " + name +
                                                 "'s gates and ports are open to you, and yours to them");
    case TRANSIT_PASS: {
      // The price is noted before buying, so the message tells what was asked at the press.
      const std::string price = Civ::fmt(Chokes::passPrice(civ, r));
      return tell(Diplomacy::buyPass(civ, r), "Transit pass bought for " + price + " credits: the " + name +
                                                  "'s gates are open to you for a year");
    }
    // onUi lets through 0 to 19 and every number but 11 to 16 has its case, so what arrives here
    // is a cause: 14 - 11 = 3. A new deal without a case would be taken for one.
    default: return declare(r, which - DECLARE);
  }
}
