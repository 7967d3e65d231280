// Who holds gates and ports, what they let through, and what it costs everyone.
#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/rivals.h"

// ---- holders

bool Chokes::youHold(const Civ& civ, int system) {
  // A colony holds a system, and so does a craft that has arrived, unless it is a colony starship.
  return civ.hasColonyIn(system) ||
         std::any_of(civ.craft.begin(), civ.craft.end(), [system](const Civ::CraftPtr& c) {
           return c->sys == system && !c->inbound && c->kind != Civ::COLONY_STARSHIP;
         });
}

// The first living rival in the order of rivalColonies counts as the holder, even when several
// share the system.
const Rival* Chokes::rivalHolder(const Civ& civ, int system) {
  for (const RCol& c : civ.rivalColonies) {
    const Rival* owner = c.sys == system ? civ.rival(c.rival) : nullptr;
    if (owner && !owner->eliminated) return owner;
  }
  return nullptr;
}

// What two hold, nobody can close.
int Chokes::yours(const Civ& civ, int system) {
  const auto policy = civ.gatePolicy.find(system);
  // A contested gate counts as open, but its stored policy stays and applies again once the rival
  // is gone.
  if (policy == civ.gatePolicy.end() || !youHold(civ, system) || rivalHolder(civ, system)) return OPEN;
  return policy->second;
}

// The order matters: a system that the player holds too is open even in war, and war overrides any
// pass or treaty. After that mood decides: below -40 closed, below 0 a toll, and for a tollkeeper
// a toll up to 20.
int Chokes::theirs(const Civ& civ, const Rival& r, int system) {
  if (youHold(civ, system)) return OPEN;
  if (r.atWar) return CLOSED;
  if (r.passage || r.passageDays > 0 || r.trade || r.cohabit) return OPEN;
  if (r.mood < -40) return CLOSED;
  return r.mood < 0 || (tollkeeper(r) && r.mood < 20) ? TOLL : OPEN;
}

bool Chokes::tollkeeper(const Rival& r) { return r.id % 3 == 0; }

bool Chokes::exempt(const Rival& r) { return r.passage || r.passageGrant > 0; }

// ---- closures

template <typename Closed>
static Chokes::Closures closures(const Civ& civ, Closed closed) {
  // Without a galaxy, or when nothing is closed, any stays false. A choke can be both gate and
  // port, so it may be marked in both lists.
  Chokes::Closures c;
  if (!civ.galaxy) return c;
  c.systems.resize(civ.galaxy->systems.size());
  c.wormholes.resize(civ.galaxy->systems.size());
  for (const Chokes::Choke& choke : Chokes::of(*civ.galaxy)->chokes) {
    if (!closed(choke.sys)) continue;
    c.any = true;
    if (choke.gate) c.systems[size_t(choke.sys)] = 1;
    if (choke.port()) c.wormholes[size_t(choke.sys)] = 1;
  }
  return c;
}

Chokes::Closures Chokes::toYou(const Civ& civ) {
  return closures(civ, [&civ](int system) {
    // Only a full closure counts here; a toll lets ships through.
    const Rival* holder = rivalHolder(civ, system);
    return holder && theirs(civ, *holder, system) == CLOSED;
  });
}

Chokes::Closures Chokes::to(const Civ& civ, const Rival& rival) {
  return closures(civ, [&](int system) { return !exempt(rival) && yours(civ, system) == CLOSED; });
}

// ---- harm

std::vector<int> Chokes::home(const Galaxy& galaxy, int system) {
  // Jumps from one system to the others. The limit of 9999 stands for no limit.
  return galaxy.hops(std::array{system}, 9999);
}

std::vector<int> Chokes::yourWorlds(const Civ& civ) {
  std::vector<int> systems;
  for (const Colony& c : civ.colonies) systems.push_back(c.sys);
  return systems;
}

// Closes this one choke, with all others open, and compares the ways from start. Pass as plain the
// result of home() for the same start, or the comparison means nothing.
Chokes::Harm Chokes::harm(const Galaxy& galaxy, const Choke& choke, int start, const std::vector<int>& plain,
                          const std::vector<int>& worlds) {
  Marks closed(galaxy.systems.size()), shut(galaxy.systems.size());
  if (choke.gate) closed[size_t(choke.sys)] = 1;
  if (choke.port()) shut[size_t(choke.sys)] = 1;
  const std::vector<int> around = galaxy.hops(std::array{start}, 9999, closed, shut);
  Harm h;
  for (int w : worlds) {
    // A world at the choke itself, or one that couldn't be reached anyway, isn't harmed by the
    // closure.
    if (w < 0 || w >= int(plain.size()) || w == choke.sys || plain[size_t(w)] < 0) continue;
    const int before = plain[size_t(w)], after = around[size_t(w)];
    h.longer += after < 0 || after > before;
    // A detour hurts from 6 extra jumps, or from half the old way if that is more: 4 jumps must
    // become 10, and 20 must become 30. A world cut off counts in all three numbers.
    h.hurt += after < 0 || after - before >= std::max(6, before / 2);
    h.cut += after < 0;
  }
  return h;
}

// ---- the player's policy

static std::string blockade(Civ& civ, const Chokes::Choke& choke) {
  bool anyHurt = false;
  for (Rival& r : civ.rivals) {
    // Only rivals who know the player, still live and lack free passage take offence.
    if (r.eliminated || !r.met || !civ.inGalaxy(r.capitalSys) || Chokes::exempt(r)) continue;
    const auto h = Chokes::harm(*civ.galaxy, choke, r.capitalSys, Chokes::home(*civ.galaxy, r.capitalSys),
                                Rivals::systemsOf(civ, r.id));
    // An immediate shock on the day of closing: -20 when worlds are hurt, -8 when ways only grow
    // longer, -3 for the gesture alone. The daily grudge in GateDay::burden comes on top.
    Diplomacy::mood(r, h.hurt ? -20 : h.longer ? -8 : -3);
    anyHurt = anyHurt || h.hurt;
  }
  const std::string closed =
      "You closed the " + std::string(choke.word()) + " at " + civ.systemName(choke.sys);
  if (!anyHurt) return closed + ". Nothing passes now";
  // Reputation suffers once for the closure, however many rivals it hurts, and not at all under
  // isolation.
  if (!Doctrine::is(civ, Doctrine::FOREIGN_POLICY, Doctrine::ISOLATION)) Diplomacy::rep(civ, -4);
  return closed + ": a blockade. The peoples beyond it are cut off, and the galaxy takes note";
}

std::string Chokes::set(Civ& civ, int system, int policy) {
  const auto all = civ.galaxy ? of(*civ.galaxy) : nullptr;
  const Choke* choke = all ? all->at(system) : nullptr;
  if (!choke) return "Not a chokepoint";
  if (!youHold(civ, system)) return "Hold it first: a colony, outpost or craft in the system";
  if (const Rival* other = rivalHolder(civ, system))
    return "Contested: the " + other->name + " live here too, so nobody can close it";
  // Setting the policy already in force does nothing. This keeps a repeated closure from shocking
  // every rival again.
  if (policy == yours(civ, system)) return {};

  civ.gatePolicy[system] = policy;
  const std::string place = std::string(choke->word()) + " at " + civ.systemName(system);
  civ.tell(policy == CLOSED ? blockade(civ, *choke)
           : policy == TOLL ? "A toll at the " + place + ": traffic through it pays you from now on"
                            : "The " + place + " is open");
  return {};
}

// ---- tolls and passes

double Chokes::mouthToll(const Civ& civ, int system) {
  // The charge for one mouth of a wormhole, and only where the holder asks a toll.
  const Rival* holder = rivalHolder(civ, system);
  return holder && theirs(civ, *holder, system) == TOLL ? 10 : 0;
}

double Chokes::routeToll(const Civ& civ, const std::vector<int>& path) {
  double toll = 0;
  // Only wormhole hops are charged, at both ends: with tollkeepers at each mouth, one hop costs
  // 20. A path of fewer than two systems costs nothing.
  for (size_t i = 1; civ.galaxy && i < path.size(); ++i)
    if (civ.galaxy->wormHop(path[i - 1], path[i]))
      toll += mouthToll(civ, path[i - 1]) + mouthToll(civ, path[i]);
  return toll;
}

std::vector<Chokes::Held> Chokes::gatesOf(const Civ& civ, const Rival& rival) {
  std::vector<Held> held;
  if (!civ.galaxy) return held;
  for (const Choke& c : of(*civ.galaxy)->chokes)
    if (rivalHolder(civ, c.sys) == &rival) held.push_back({&c, theirs(civ, rival, c.sys)});
  return held;
}

// A base of 60, plus 50 for each gate and 100 for each port that is no gate. Two gates and a port
// come to 220 + 60 - 20, or 260.
double Chokes::passPrice(const Civ& civ, const Rival& rival) {
  double price = 60;
  for (const Held& h : gatesOf(civ, rival)) price += h.choke->gate ? 50 : 100;
  return price;
}

// Checks the entry first, so when both mouths are shut, the message names the holder there. A toll
// doesn't block.
std::string Chokes::wormBlock(const Civ& civ, int entry, int exit) {
  for (int mouth : {entry, exit}) {
    const Rival* holder = rivalHolder(civ, mouth);
    if (holder && theirs(civ, *holder, mouth) == CLOSED)
      return "The " + holder->name + " shut the wormhole port at " + civ.systemName(mouth) + " to you";
  }
  return {};
}

std::vector<Chokes::Burden> Chokes::yoursOn(const Civ& civ, const Rival& rival) {
  std::vector<Burden> burdens;
  if (!civ.inGalaxy(rival.capitalSys)) return burdens;
  std::vector<int> plain, worlds;
  for (const Choke& c : of(*civ.galaxy)->chokes) {
    const int policy = yours(civ, c.sys);
    if (policy == OPEN) continue;
    // The ways from the rival's capital are worked out at the first toll or closure and reused,
    // which spares the search when all gates are open.
    if (plain.empty()) {
      plain = home(*civ.galaxy, rival.capitalSys);
      worlds = Rivals::systemsOf(civ, rival.id);
    }
    // A toll is measured as if the gate were closed: the worlds that would have a longer way are
    // those whose traffic uses it.
    if (const Harm h = harm(*civ.galaxy, c, rival.capitalSys, plain, worlds); h.longer)
      burdens.push_back({c.sys, policy, h.longer, h.hurt});
  }
  return burdens;
}

// ---- the day

namespace {

class GateDay {
 public:
  // Needs a galaxy; Chokes::daily checks for one before it makes a GateDay.
  GateDay(Civ& civ, double days) : civ(civ), days(days), all(Chokes::of(*civ.galaxy)) {}

  void run() {
    // Losing a system forgets its policy, so a gate that is taken again starts out open. This runs
    // first, so that lost gates burden nobody today.
    std::erase_if(civ.gatePolicy, [this](const auto& entry) { return !Chokes::youHold(civ, entry.first); });
    for (Rival& r : civ.rivals) burden(r);
    if (civ.inGalaxy(civ.homeSys)) {
      plain = Chokes::home(*civ.galaxy, civ.homeSys);
      worlds = Chokes::yourWorlds(civ);
      findCutOff();
      for (const Chokes::Choke& c : all->chokes) suffer(c);
    }
    // Comes after findCutOff and suffer, which gather the systems and the closings that it tells
    // of.
    reportCutOff();
    for (Rival& r : civ.rivals) countDown(r);
    if (civ.inGalaxy(civ.homeSys)) reportStances();
  }

 private:
  // What the player's gates do to a rival.
  void burden(Rival& r) {
    if (r.eliminated || Chokes::exempt(r)) return;
    for (const Chokes::Burden& b : Chokes::yoursOn(civ, r)) {
      double grudge = 0;
      if (b.policy == Chokes::TOLL) {
        // An enemy pays no toll, and a toll adds no grudge in war.
        if (r.atWar) continue;
        civ.tollIncome += 0.6 * b.longer;
        // Income counts every world, but the grudge stops growing at five: with seven worlds the
        // toll brings 4.2, and the mood falls by 0.1 a day.
        grudge = 0.02 * std::min(b.longer, 5);
      } else if (b.hurt) {
        r.cutByPlayer = true;
        grudge = 0.08 * std::min(b.hurt, 5);
      } else {
        grudge = 0.03 * std::min(b.longer, 5);
      }
      if (r.met) Diplomacy::mood(r, -grudge * days);
    }
  }

  // Applies all rival closures at once, unlike suffer, which tries each alone. Two gates that each
  // leave a way round may cut a world off together.
  void findCutOff() {
    const auto closed = Chokes::toYou(civ);
    if (!closed.any) return;
    const auto around = civ.galaxy->hops(std::array{civ.homeSys}, 9999, closed.systems, closed.wormholes);
    for (int w : worlds)
      if (civ.inGalaxy(w) && plain[size_t(w)] >= 0 && around[size_t(w)] < 0) civ.cutOff.insert(w);
  }

  // What a rival's gate does to the player.
  void suffer(const Chokes::Choke& c) {
    const Rival* holder = Chokes::rivalHolder(civ, c.sys);
    const int policy = holder ? Chokes::theirs(civ, *holder, c.sys) : Chokes::OPEN;
    if (policy == Chokes::OPEN) return;
    const auto h = Chokes::harm(*civ.galaxy, c, civ.homeSys, plain, worlds);
    if (!h.longer) return;
    if (policy == Chokes::TOLL) {
      // Gate tolls are a running cost, by colonies whose way leads through. A port that is no gate
      // adds nothing here; routeToll charges for its wormhole by the hop.
      if (c.gate) civ.tollCost += 0.6 * h.longer;
      return;
    }
    if (!h.hurt) return;
    Rival& r = *civ.rival(holder->id);
    // Must be read before the refresh below. A standing blockade resets the grievance to 365
    // daily, so only one that has dropped below 363.5 counts as new and is told.
    const bool isNew = r.blockadeGrievance < 363.5;
    if (!r.atWar) r.blockadeGrievance = 365;
    const std::string closed =
        "The " + r.name + " closed the " + std::string(c.word()) + " at " + civ.systemName(c.sys);
    closings.insert(closed);
    // When worlds are cut off entirely, reportCutOff tells of it instead, with their number.
    if (isNew && !h.cut && !r.atWar)
      civ.tell(closed + ": your ships must go the long way round. A blockade is grounds for war");
  }

  void reportCutOff() {
    const int now = int(civ.cutOff.size());
    // Speaks only when the number grows or falls back to zero; a partial relief passes in silence.
    if (now > civ.cutOffCount) {
      for (const std::string& closed : closings)
        civ.tell(closed + ": " + std::to_string(now) + " of your systems " + (now == 1 ? "lies" : "lie") +
                 " beyond it, cut off from your network. A blockade is grounds for war");
    } else if (!now && civ.cutOffCount) {
      civ.tell("The way is open again: your worlds past the gate rejoin your network");
    }
    civ.cutOffCount = now;
  }

  void countDown(Rival& r) {
    if (r.cutByPlayer && !r.blockadeNoted && r.met)
      civ.tell("The " + r.name + " are furious: your closed gate cuts their worlds off from home");
    // Today's state becomes the mark for tomorrow, so the anger is told once per blockade and not
    // daily.
    r.blockadeNoted = r.cutByPlayer;
    // The count falls twice as fast as it rose: ten days of blockade are forgotten after five.
    r.blockadeDays = r.cutByPlayer ? r.blockadeDays + days : std::max(0.0, r.blockadeDays - 2 * days);
    // The assignment inside the test makes the message come just once, on the day the pass reaches
    // zero. The clamp makes that zero exact.
    if (r.passageDays > 0 && (r.passageDays = std::max(0.0, r.passageDays - days)) == 0 && r.met &&
        !r.eliminated)
      civ.tell("Your transit pass through the " + r.name + "'s gates has run out");
    r.passageGrant = std::max(0.0, r.passageGrant - days);
  }

  // A stance is news only when it changes, so the first one seen is just remembered.
  void reportStances() const {
    for (const Chokes::Choke& c : all->chokes) {
      const Rival* r = Chokes::rivalHolder(civ, c.sys);
      if (!r || !r->met) continue;
      const int stance = Chokes::theirs(civ, *r, c.sys);
      // try_emplace leaves a known stance in place, so at->second still holds the old one for the
      // comparison. The key includes the rival, so a new holder starts afresh.
      const auto [at, isNew] = civ.gateStances.try_emplace({c.sys, r->id}, stance);
      const bool changed = !isNew && at->second != stance;
      // Stored before the filters below, so a change during war isn't announced later as if it
      // were new.
      at->second = stance;
      if (!changed || r->atWar || !Chokes::harm(*civ.galaxy, c, civ.homeSys, plain, worlds).longer) continue;
      const std::string place = std::string(c.word()) + " at " + civ.systemName(c.sys);
      civ.tell("The " + r->name +
               (stance == Chokes::TOLL ? " now charge your ships a toll at their " + place
                : stance == Chokes::CLOSED
                    ? " shut their " + place + " to your ships: the long way round, or a deal"
                    : " opened their " + place + " to your ships again"));
    }
  }

  Civ& civ;
  const double days;
  const std::shared_ptr<const Chokes> all;
  std::vector<int> plain, worlds;  // jumps from home, and the player's systems
  std::set<std::string> closings;
};

}  // namespace

// The day's results are reset first, even without a galaxy or chokes, so that nothing remains from
// the day before. The tolls are sums that GateDay builds up anew.
void Chokes::daily(Civ& civ, double days) {
  civ.cutOff.clear();
  civ.tollIncome = civ.tollCost = 0;
  for (Rival& r : civ.rivals) r.cutByPlayer = false;
  if (civ.galaxy && !of(*civ.galaxy)->chokes.empty()) GateDay(civ, days).run();
}
