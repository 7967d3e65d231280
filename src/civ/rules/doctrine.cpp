/*
 * Turns the option chosen for each decision into numbers that other rules multiply or add. The
 * choices lie in civ.doctrine, one index per decision and negative while none is made. To make
 * one, choose asks block for a reason against it and writes the index only if there is none; the
 * factors read that index afresh on each call, so a reform changes them at once. The texts in
 * DECISIONS only describe: the numbers that act stand in the functions here and in other rules
 * such as Civ::crowdUnrest, so both must change together.
 */
#include "civ/rules/doctrine.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/routes.h"
#include "civ/rules/words.h"

namespace Doctrine {

// clang-format off
const std::array<Row, 7> DECISIONS{{
    {"Growth", "How should your people spread across the stars?", 0, {{
        {"Many Worlds", "Starships and colony pods cost 30% less, and young colonies grow twice as fast. Each world holds 10% fewer people"},
        {"Great Worlds", "Every world holds 20% more people, but starships and colony pods cost 30% more"},
        {"Harmony", "Crowding brings 40% less unrest, but populations grow 15% slower"}}}},
    {"Economy", "Who runs the economy?", 1, {{
        {"Free Market", "+20% credits and the market pays 5% more, but upkeep is 10% higher"},
        {"Planned Economy", "Upkeep is 20% lower and food and structurals +10%, but credits −15%"},
        {"Science State", "+20% science, but credits −10% and structurals −5%"}}}},
    {"Foreign policy", "How do you face other civilizations?", 1, {{
        {"Open Arms", "Every civilization's attitude +10 and trade pacts earn 30% more, but anything that harms your reputation harms it 50% more"},
        {"Guarded Borders", "Your colonies near their borders worry others half as much, and embargoes end twice as fast. Attitude −5"},
        {"Isolation", "No trade pacts, cohabitation, leases or migrants: you keep to yourselves. Everything you make +10%. Attitude −10"}}}},
    {"Military", "What are your ships for?", 2, {{
        {"Pacifism", "No warships, ever. Defence platforms are 50% stronger, your reputation can rise to 90, and attitude +5"},
        {"Deterrence", "Defence platforms are twice as strong, and warships cost 30% less to keep"},
        {"Militarism", "Warships cost 30% less to build and fight 15% harder, and war wears your people down 35% less. Attitude −8"}}}},
    {"Our people", "Who may come and go?", 2, {{
        {"Welcoming", "Taking in migrants pleases everyone more, and populations grow 10% faster, but crowding brings 25% more unrest"},
        {"Closed Doors", "Nobody asks to move in or rent your worlds, and you can't invite them. Crowding brings 25% less unrest. Attitude −3"},
        {"Diaspora", "Settlers move to your worlds with room twice as fast, and people who emigrate are paid twice as well and please their hosts more"}}}},
    {"Knowledge", "What happens to what you discover?", 3, {{
        {"Open Science", "Joint institutes cost half as much and research runs 10% faster. Attitude +3, but others' technology catches up 30% faster"},
        {"Secrecy", "Research costs 15% less, but cohabitation and joint institutes need 10 more attitude"},
        {"Applied Science", "Science −20%, but credits, structurals and volatiles +10%"}}}},
    {"Destiny", "What is your empire for, in the end?", 4, {{
        {"Ascension", "The Ascension Gate needs 40% fewer exotics, and its research takes 25% less time"},
        {"Dominion", "Your fleet fights 25% harder, and declaring war costs half the reputation"},
        {"Commonwealth", "+3% to everything you make for each trade pact you hold (up to +24%). Attitude +5"}}}},
}};
// clang-format on

namespace {

// What suits a people, by species; -1 where nothing does.
struct Native {
  // Indexed by Decision; each entry is an option of that decision's own enum.
  std::array<int, 7> options;
  std::string_view why;
};
// In order of species. Each row names three ways, so following all of them brings +9% through out.
constexpr std::array<Native, 3> NATIVE{
    {{{HARMONY, -1, OPEN_ARMS, -1, WELCOMING, -1, -1}, "Sea peoples live in great shared shoals"},
     {{GREAT_WORLDS, FREE_MARKET, -1, DETERRENCE, -1, -1, -1}, "Land peoples build big and trade far"},
     {{MANY_WORLDS, PLANNED_ECONOMY, -1, -1, -1, APPLIED_SCIENCE, -1},
      "Machines copy themselves and run to plan"}}};

// A species outside 0 to 2 takes the nearest row instead of reading past the table.
const Native& nativeOf(const Civ& civ) { return NATIVE[size_t(std::clamp(civ.species, 0, 2))]; }

// The value of whichever option is chosen; 0 while none is.
double by(const Civ& civ, Decision decision, std::array<double, 3> values, double open) {
  const int option = civ.doctrine[size_t(decision)];
  // Values stand in the order of the decision's enum. What is passed as open has to be neutral for
  // its use: 1 for a factor, 0 for points, 80 for the reputation cap.
  return option < 0 ? open : values[size_t(option)];
}

// An end to every treaty with those outside.
void isolate(Civ& civ) {
  for (Rival& r : civ.rivals) {
    r.trade = r.cohabit = false;
    if (r.leaseSys >= 0) Diplomacy::endLease(civ, r, true);
    // Goes by the order of the proposal kinds: one added between these two would be withdrawn here
    // as well, while offers outside the range stay on the table.
    if (r.proposalKind >= Diplomacy::TRADE_PACT && r.proposalKind <= Diplomacy::RENT_ROOM)
      Diplomacy::clearOffer(r);
  }
}

}  // namespace

bool is(const Civ& civ, int decision, int option) { return civ.doctrine[size_t(decision)] == option; }
bool open(const Civ& civ, int decision) { return civ.age() >= DECISIONS[size_t(decision)].age; }
bool isNative(const Civ& civ, int decision, int option) {
  // Without the first test an undecided -1 would match the -1 of a decision where nothing suits
  // this people, and earn the 3% for no choice at all.
  return option >= 0 && nativeOf(civ).options[size_t(decision)] == option;
}

int pending(const Civ& civ) {
  int count = 0;
  for (int d = 0; d < int(DECISIONS.size()); ++d) count += open(civ, d) && civ.doctrine[size_t(d)] < 0;
  return count;
}

std::string nativeText(const Civ& civ) {
  return std::string(nativeOf(civ).why) +
         ": each way marked as your people's gives +3% to everything you make";
}

// 200 credits in age 0, 800 in age 3.
double reformCost(const Civ& civ) { return 200 + 200 * civ.age(); }

std::string block(const Civ& civ, int decision, int option) {
  // The reasons run from what no payment can change to what it can, and the first that applies is
  // the one shown.
  if (!open(civ, decision))
    return "Opens in the " + std::string(Civ::ERA_NAMES[size_t(DECISIONS[size_t(decision)].age)]);
  if (is(civ, decision, option)) return "Your way now";
  // Stands above the exit for first choices, so even a free first choice of Pacifism needs the
  // fleet gone and peace.
  if (decision == MILITARY && option == PACIFISM) {
    if (civ.warFleet >= 1) return "Stand your fleet down first";
    if (Routes::atWar(civ)) return "Not while you are at war";
  }
  // A first choice leaves here, past both the pause and the price.
  if (civ.doctrine[size_t(decision)] < 0) return {};
  // Rounded up, so that the last half day reads as one more day and not as none.
  if (civ.doctrineCooldown > 0)
    return "Your people need time after the last reform · " +
           count(int(std::ceil(civ.doctrineCooldown)), "more day");
  if (civ.res[Civ::CREDITS] < reformCost(civ))
    return "A reform costs " + Civ::fmt(reformCost(civ)) + " credits";
  return {};
}

std::string choose(Civ& civ, int decision, int option) {
  // Asked again here, so a caller needn't have called block. On refusal nothing has been changed
  // yet.
  if (std::string why = block(civ, decision, option); !why.empty()) return why;
  const Row& row = DECISIONS[size_t(decision)];
  // Has to be read before the new index is written, as the message below needs it, too.
  const bool reform = civ.doctrine[size_t(decision)] >= 0;
  if (reform) {
    civ.res[Civ::CREDITS] -= reformCost(civ);
    // Taken while the old choice still stands, so whatever reads the doctrine during this call
    // sees the old way.
    Diplomacy::rep(civ, -3);
    civ.doctrineCooldown = REFORM_PAUSE;
  }
  civ.doctrine[size_t(decision)] = option;
  // Ends the treaties once, at the moment of choosing. Leaving Isolation later brings none of them
  // back.
  if (decision == FOREIGN_POLICY && option == ISOLATION) isolate(civ);
  civ.tell((reform ? "Reform: " : "") + std::string(row.name) + " · you follow " +
           std::string(row.options[size_t(option)].name) +
           (isNative(civ, decision, option) ? " (your people's way)" : ""));
  return {};
}

// Shares are added to one sum, not multiplied. Land peoples with Great Worlds and a Free Market
// make credits at 1 + 0.03 + 0.03 + 0.2 = 1.26.
double out(const Civ& civ, int resource) {
  double factor = 1;
  for (int d = 0; d < int(DECISIONS.size()); ++d)
    if (isNative(civ, d, civ.doctrine[size_t(d)])) factor += 0.03;
  if (is(civ, FOREIGN_POLICY, ISOLATION)) factor += 0.1;
  if (is(civ, DESTINY, COMMONWEALTH)) {
    // A rival that is gone may still have its trade flag set, so both are tested.
    const auto pacts = std::count_if(civ.rivals.begin(), civ.rivals.end(),
                                     [](const Rival& r) { return r.trade && !r.eliminated; });
    // The eighth pact reaches the cap: 8 × 0.03 = 0.24.
    factor += std::min(0.24, 0.03 * double(pacts));
  }
  const bool applied = is(civ, KNOWLEDGE, APPLIED_SCIENCE);
  switch (resource) {
    case Civ::CREDITS: factor += by(civ, ECONOMY, {0.2, -0.15, -0.1}, 0) + (applied ? 0.1 : 0); break;
    case Civ::FOOD: factor += by(civ, ECONOMY, {0, 0.1, 0}, 0); break;
    case Civ::STRUCTURALS: factor += by(civ, ECONOMY, {0, 0.1, -0.05}, 0) + (applied ? 0.1 : 0); break;
    case Civ::VOLATILES: factor += applied ? 0.1 : 0; break;
    // Science State and Applied Science cancel out here: +0.2 − 0.2.
    case Civ::SCIENCE: factor += by(civ, ECONOMY, {0, 0, 0.2}, 0) - (applied ? 0.2 : 0); break;
    default: break;
  }
  return std::max(0.2, factor);
}

double upkeep(const Civ& civ) { return by(civ, ECONOMY, {1.1, 0.8, 1}, 1); }
double colonyCost(const Civ& civ) { return by(civ, GROWTH, {0.7, 1.3, 1}, 1); }
double cap(const Civ& civ) { return by(civ, GROWTH, {0.9, 1.2, 1}, 1); }
// Two decisions bear on growth and multiply: Harmony with Welcoming gives 0.85 × 1.1 = 0.935.
double grow(const Civ& civ) { return by(civ, GROWTH, {1, 1, 0.85}, 1) * by(civ, OUR_PEOPLE, {1.1, 1, 1}, 1); }
double youngGrow(const Civ& civ) { return by(civ, GROWTH, {2, 1, 1}, 1); }
double repLoss(const Civ& civ) { return by(civ, FOREIGN_POLICY, {1.5, 1, 1}, 1); }
double border(const Civ& civ) { return by(civ, FOREIGN_POLICY, {1, 0.5, 1}, 1); }
// A speed, not a length: 2 means that embargoes end twice as fast.
double embargo(const Civ& civ) { return by(civ, FOREIGN_POLICY, {1, 2, 1}, 1); }
// A level of reputation and not a factor, so it is 80 before any choice is made.
double repCap(const Civ& civ) { return by(civ, MILITARY, {90, 80, 80}, 80); }
double platform(const Civ& civ) { return by(civ, MILITARY, {1.5, 2, 1}, 1); }
// Militarism and Dominion together give 1.15 × 1.25, about 1.44.
double fleet(const Civ& civ) {
  return by(civ, MILITARY, {1, 1, 1.15}, 1) * by(civ, DESTINY, {1, 1.25, 1}, 1);
}
double weariness(const Civ& civ) { return by(civ, MILITARY, {1, 1, 0.65}, 1); }
double rivalTech(const Civ& civ) { return by(civ, KNOWLEDGE, {1.3, 1, 1}, 1); }

// Points that add up, with 0 for each decision still open. They run from −21 (Isolation,
// Militarism, Closed Doors) to +23 (Open Arms, Pacifism, Open Science, Commonwealth).
double attitude(const Civ& civ) {
  return by(civ, FOREIGN_POLICY, {10, -5, -10}, 0) + by(civ, MILITARY, {5, 0, -8}, 0) +
         by(civ, OUR_PEOPLE, {0, -3, 0}, 0) + by(civ, KNOWLEDGE, {3, 0, 0}, 0) +
         by(civ, DESTINY, {0, 0, 5}, 0);
}

}  // namespace Doctrine
