/*
 * Places the computer rivals in the galaxy and moves them on tick by tick. place() has Placement
 * choose a home for each people, then replays the days already gone through tick(). A tick first
 * runs the parts common to all rivals; then each one not eliminated goes through growth, tech,
 * expansion, supply, diplomacy, war and first contact, in that order. The colonies of all rivals
 * share one vector, civ.rivalColonies, and are told apart by the rival's id. capOf() reckons the
 * room on a world for placing, choosing and growing alike.
 */
#include "civ/rules/rivals/rivals.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/chokes.h"
#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/rivals/recon.h"
#include "civ/rules/rivals/rival_supply.h"
#include "civ/rules/rivals/war.h"
#include "civ/rules/words.h"
#include "store/text.h"
#include "world/catalogue/tags.h"

namespace Rivals {

// ---- worlds

bool livable(const Galaxy::StarSys& s) {
  // Applied after settling too: growColonies() drops the colonies of a system that no longer
  // passes.
  return !s.absorbed && !s.remnant && !Galaxy::isSite(s) && s.hazardKind < 0;
}

// One entry per colony, so a system where the rival has two worlds appears twice.
std::vector<int> systemsOf(const Civ& civ, int rival) {
  std::vector<int> systems;
  for (const RCol& c : civ.rivalColonies)
    if (c.rival == rival) systems.push_back(c.sys);
  return systems;
}

const RCol* colony(const Civ& civ, int rival, int system, std::string_view world) {
  for (const RCol& c : civ.rivalColonies)
    if (c.rival == rival && c.sys == system && c.world == world) return &c;
  return nullptr;
}

RCol* colony(Civ& civ, int rival, int system, std::string_view world) {
  // as_const picks the const overload above; without it this one would call itself forever.
  return const_cast<RCol*>(colony(std::as_const(civ), rival, system, world));
}

CivRules::Zones zonesOf(const Civ& civ, int system, std::string_view world, int type, double mass) {
  return civ.worlds ? civ.worlds->zones(system, std::string(world), type, mass) : Civ::defaultZones(type);
}

double capOf(const Civ& civ, const Rival& r, const RCol& w) {
  CivRules::Zones zones = zonesOf(civ, w.sys, w.world, w.type, w.mass);
  if (const Colony* c = civ.colony(w.sys, w.world); c && c->active)
    zones = Civ::sharedZones(r.species, civ.species, zones);
  const bool capital = w.sys == r.capitalSys && w.world == r.capitalWorld;
  const double cap = Civ::baseCap(r.species, w.type, zones, w.moon, w.mass);
  // Tech level 0 gives 0.8 of the base, 2.5 the whole and 6 gives 1.28. The floor of 1 keeps
  // growColonies() from dividing by 0.
  return std::max(1.0, cap * (0.8 + 0.08 * r.techLevel) * (capital ? 1.1 : 1));
}

// The record stays in civ.rivals, only marked, because found() gives out ids by position in that
// list.
void fall(Civ& civ, Rival& r) {
  r.eliminated = true;
  std::erase_if(civ.rivalShips, [&r](const RivalSupply::Ship& s) { return s.rival == r.id; });
  Diplomacy::clearOffer(r);
  if (r.atWar) War::end(civ, r);
}

void settledNews(Civ& civ, const Rival& r, const RCol& colony) {
  if (!r.met || !civ.inGalaxy(colony.sys)) return;
  // Looks one jump past the sensors. Systems beyond that come back negative and make no news.
  const int away = civ.galaxy->hops(Chokes::yourWorlds(civ), civ.sensorRange() + 1)[size_t(colony.sys)];
  if (away >= 0)
    civ.tell("The " + r.name + " settled " + colony.world + " in the " + civ.systemName(colony.sys) +
             " system, " + ::count(away, "jump") + " from your worlds");
}

// ---- where they begin. Every draw belongs to the galaxy's seed, so its order never changes.

namespace {

constexpr std::array<std::string_view, 24> SYLLABLES{"ve", "la",  "ri",  "ul", "ka",  "tho", "mi",  "sor",
                                                     "en", "qua", "dra", "il", "zo",  "ny",  "ash", "or",
                                                     "te", "va",  "kel", "um", "pho", "sa",  "ix",  "ro"};
constexpr std::array<std::array<std::string_view, 5>, 3> ENDINGS{
    {{"ari", "eni", "uun", "oa", "imi"}, {"esh", "or", "ani", "ek", "un"}, {"ax", "oth", "yx", "ion", "ek"}}};

// Two or three parts: "ve", "la" and the ending "esh" make "Velaesh". The first draw decides
// whether there is a second syllable, and changing the order of draws would rename the peoples of
// existing seeds.
std::string peopleName(Random& random, int species) {
  const int more = random.nextInt(2);
  std::string name(SYLLABLES[size_t(random.nextInt(24))]);
  if (more) name += SYLLABLES[size_t(random.nextInt(24))];
  name += ENDINGS[size_t(species)][size_t(random.nextInt(5))];
  name[0] = char(std::toupper(static_cast<unsigned char>(name[0])));
  return name;
}

// The number of rivals before count() holds it between 2 and 6: one for every 70 stars that are no
// hazard, rounded, so 350 such stars give 5.
int ordinaryStars(const Galaxy& g) { return int(Civ::halfUp((g.starCount - g.hazardStars) / 70.0)); }

std::vector<int> speciesOf(const Galaxy& g, Random& random) {
  const int wanted = ordinaryStars(g), robots = wanted < 5 ? 1 : 2;
  std::vector<int> list{AQUATIC, TERRESTRIAL};
  int robotic = 0;
  if (wanted >= 3) {
    list.push_back(ROBOTIC);
    robotic = 1;
  }
  while (int(list.size()) < count(g)) {
    // Only with 5 or more wanted is there room for a second robotic people. Once the robots are
    // complete no chance is thrown, so the test order decides how many draws are used.
    if (robotic < robots && random.nextDouble() < 0.3) {
      list.push_back(ROBOTIC);
      ++robotic;
    } else {
      list.push_back(random.nextInt(2));
    }
  }
  list.resize(size_t(count(g)));
  // The order matters: run() scores the first people by a preferred distance from the player, the
  // others by being far from every home.
  random.shuffle(list);
  return list;
}

bool homeSuits(int species, int type) {
  return species == ROBOTIC ? !Civ::habitable(type) && Civ::solid(type) && type != World::COMET
                            : Civ::habitable(type);
}

class Placement {
 public:
  // fromAll holds the jumps to the nearest home of anyone, at first only the player's. The
  // preferred distance of the first rival is 0.3 of the farthest one, held between 6 and 14: 30
  // jumps give 9.
  Placement(Civ& civ, const std::set<int>& taken)
      : civ(civ),
        taken(taken),
        galaxy(*civ.galaxy),
        random(int64_t(uint64_t(galaxy.seed) * 0x9E3779B97F4A7C15u + 12059)) {
    fromPlayer = galaxy.hops(Chokes::yourWorlds(civ), 9999);
    fromAll = fromPlayer;
    farthest = std::max(0, *std::max_element(fromPlayer.begin(), fromPlayer.end()));
    preferred = std::clamp(Civ::halfUp(0.3 * farthest), 6.0, 14.0);
  }

  void run() {
    const std::vector<int> species = speciesOf(galaxy, random);
    for (size_t k = 0; k < species.size(); ++k) {
      Home home;
      // Asks for 6 jumps from the player and relaxes this down to 2 until a home turns up. A
      // people that finds none is left out, so there may be fewer rivals than count() says.
      for (int least = 6; least >= 2 && !home.world; --least) home = search(species[k], k == 0, least);
      if (home.world) found(species[k], home);
    }
  }

 private:
  struct Home {
    int system = -1;
    const Galaxy::Planet* world = nullptr;
    double score = 0;
  };

  Home search(int species, bool first, int least) {
    // Rival homes keep 5 jumps apart when least is 6, 4 when it is 5, and 3 from there down.
    const int gap = least >= 5 ? least - 1 : 3;
    Home best;
    for (int i = 0; i < galaxy.base(); ++i) {
      const Galaxy::StarSys& s = galaxy.systems[size_t(i)];
      // A system that the player can't reach has a negative count and so fails the test against
      // least.
      if (!livable(s) || taken.contains(i) || fromPlayer[size_t(i)] < least) continue;
      const bool tooNear = std::any_of(placed.begin(), placed.end(), [i, gap](const std::vector<int>& hops) {
        return hops[size_t(i)] >= 0 && hops[size_t(i)] < gap;
      });
      if (tooNear) continue;
      for (const Galaxy::Planet& p : s.planets) {
        if (!homeSuits(species, p.type) || p.tag) continue;
        const double cap = Civ::baseCap(species, p.type, Civ::defaultZones(p.type), false, p.mass);
        if (cap <= 0) continue;
        // Thrown before the score is judged, so a world uses up its draw even when it is then too
        // small or not the best.
        const double dice = random.nextDouble();
        const double spread = double(fromAll[size_t(i)]) / std::max(1, farthest);
        // For the first rival, 4 jumps off the preferred distance halve the score. For the others
        // distance outweighs size: half the spread leaves a quarter, while it takes 16 times the
        // cap to double the score.
        const double score =
            first ? cap * (0.75 + 0.5 * dice) / (1 + 0.25 * std::abs(fromPlayer[size_t(i)] - preferred))
                  : std::pow(cap, 0.25) * spread * spread * (0.8 + 0.4 * dice);
        if (score > best.score && cap > (species == ROBOTIC ? 350 : 600)) best = {i, &p, score};
      }
    }
    return best;
  }

  void found(int species, const Home& home) {
    Rival r;
    r.id = int(civ.rivals.size());
    do r.name = peopleName(random, species);
    while (!names.insert(r.name).second);
    r.polity = random.nextBoolean() ? Civ::POLITY[size_t(species)] : Civ::POLITY_ALT[size_t(species)];
    r.species = species;
    r.color = Civ::RIVAL_COLORS[size_t(r.id) % Civ::RIVAL_COLORS.size()];
    r.capitalSys = home.system;
    r.capitalWorld = home.world->name;
    r.mood = r.trust = -10 + 40 * random.nextDouble();
    r.expandDays = 30 + 60 * random.nextDouble();

    RCol capital;
    capital.rival = r.id;
    capital.sys = home.system;
    capital.world = home.world->name;
    capital.type = home.world->type;
    capital.mass = home.world->mass;
    capital.pop = 650;
    // capOf() compares with r's capital fields for the bonus of 1.1, so they must be set by now,
    // and r may be moved away only afterwards.
    capital.cap = capOf(civ, r, capital);
    civ.rivals.push_back(std::move(r));
    civ.rivalColonies.push_back(std::move(capital));

    placed.push_back(galaxy.hops(std::array{home.system}, 9999));
    // Keeps the smallest count over all homes. Negative entries stay negative, but search() has
    // passed over those systems by then.
    for (size_t i = 0; i < fromAll.size(); ++i)
      if (placed.back()[i] >= 0 && placed.back()[i] < fromAll[i]) fromAll[i] = placed.back()[i];
  }

  Civ& civ;
  const std::set<int>& taken;
  const Galaxy& galaxy;
  // Must stay below galaxy: members are initialised in the order of declaration, and this one
  // takes its seed from galaxy.
  Random random;
  std::vector<int> fromPlayer, fromAll;
  std::vector<std::vector<int>> placed;  // jumps from each home
  std::set<std::string> names;
  int farthest = 0;
  double preferred = 0;
};

}  // namespace

int count(const Galaxy& galaxy) { return std::clamp(ordinaryStars(galaxy), 2, 6); }

void place(Civ& civ, const std::set<int>& taken) {
  civ.rivalsPlaced = true;
  if (!civ.galaxy || civ.galaxy->systems.empty()) return;
  Placement(civ, taken).run();
  // Day 300 means 60 steps of 5 days, and anything past day 2000 counts as 2000. The loop leaves
  // civ.day as it is, so the offset is what gives each step dice of its own.
  for (double d = 0; d < std::min(civ.day, 2000.0); d += 5) tick(civ, 5, d);
}

// ---- spreading

namespace {

// Looser than homeSuits(): robots take any solid world but comets, and the others can live on
// uninhabitable ones from tech level 3.
bool suits(int species, int type, double techLevel) {
  if (!Civ::solid(type) || type == World::COMET) return false;
  return species == ROBOTIC || Civ::habitable(type) || techLevel >= 3;
}

// A port with 20 beyond it is worth 1.4 + 0.5 = 1.9; from 32 on the bonus stops at 2.2, the same
// as for a negative count.
double gateWorth(const Chokes& chokes, int system) {
  const Chokes::Choke* c = chokes.at(system);
  if (!c) return 1;
  if (!c->port()) return 1.35;
  return c->beyond < 0 ? 2.2 : 1.4 + std::min(c->beyond / 40.0, 0.8);
}

struct Choice {
  RCol world;
  double worth = 0;
};

// Weighs every free world in reach and takes the best. Tech level 2.7 with a fortress reaches 2 +
// 1 + 1 = 4 jumps from any own colony, going round closed systems and wormholes.
void expand(Civ& civ, const Rival& r, Random& random) {
  const std::vector<int> own = systemsOf(civ, r.id);
  const auto closed = Chokes::to(civ, r);
  const int reach = int(r.techLevel) + 1 + r.fortressBuilt;
  const std::vector<int> away = civ.galaxy->hops(own, reach, closed.systems, closed.wormholes);
  const auto chokes = Chokes::of(*civ.galaxy);
  const auto ours = [&own](int sys) { return std::find(own.begin(), own.end(), sys) != own.end(); };

  Choice best;
  const auto consider = [&](int sys, const auto& b, bool moon) {
    const int effect = Tag::effect(b.tag);
    if (!suits(r.species, b.type, r.techLevel) || effect == Tag::DIAMOND || effect == Tag::STRANGE) return;
    if (civ.rivalAt(sys, b.name) || RivalSupply::targeted(civ, sys, b.name)) return;
    if (const Colony* c = civ.colony(sys, b.name); c && !(r.cohabit && c->active)) return;
    RCol world;
    world.rival = r.id;
    world.sys = sys;
    world.world = b.name;
    world.type = b.type;
    world.moon = moon;
    world.mass = b.mass;
    world.cap = capOf(civ, r, world);
    if (world.cap < 40) return;
    // A cap of 100 two jumps away counts 100 / 1.7, about 59, against 130 in a system the rival
    // already holds, before the gate and the dice.
    const double worth = world.cap / (1 + 0.35 * away[size_t(sys)]) * (ours(sys) ? 1.3 : 1) *
                         (r.species == ROBOTIC && Civ::habitable(b.type) ? 0.5 : 1) *
                         gateWorth(*chokes, sys) * (0.8 + 0.4 * random.nextDouble());
    if (worth > best.worth) best = {std::move(world), worth};
  };
  for (const Galaxy::StarSys& s : civ.galaxy->systems) {
    if (away[size_t(s.index)] < 0 || !livable(s) || (!r.cohabit && civ.hasColonyIn(s.index))) continue;
    const bool taken = std::any_of(civ.rivalColonies.begin(), civ.rivalColonies.end(),
                                   [&](const RCol& c) { return c.sys == s.index && c.rival != r.id; });
    if (taken) continue;
    for (const Galaxy::Planet& p : s.planets) {
      consider(s.index, p, false);
      for (const Galaxy::Moon& m : p.moons) consider(s.index, m, true);
    }
  }
  if (best.worth <= 0) return;
  // Another system needs a settler ship. If settle() can't send one, the choice lapses until the
  // next expansion.
  if (!ours(best.world.sys)) {
    RivalSupply::settle(civ, r, best.world);
    return;
  }
  // A world in an own system is settled at once, with the same people and supplies as a landing by
  // ship. The news goes first, since the push moves the colony away.
  best.world.pop = 15;
  best.world.supplyDays = 60;
  settledNews(civ, r, best.world);
  civ.rivalColonies.push_back(std::move(best.world));
}

// ---- the day. Each part has dice of its own, so that none changes another's throws.

class RivalsDay {
 public:
  RivalsDay(Civ& civ, double days, double offset)
      : civ(civ), days(days), seed(uint64_t(civ.galaxy->seed)), now(civ.day + offset) {}

  void run() {
    War::civDay(civ, days);
    Chokes::daily(civ, days);
    Random scouts = dice(seed * 6151, 8);
    Recon::tickBots(civ, scouts, days);
    for (Rival& r : civ.rivals)
      if (!r.eliminated) run(r);
  }

 private:
  // The seed is the base plus the time slot: at 8 per day, day 10.2 falls in slot 81. The same
  // base and slot repeat the same throws, so each part passes a base of its own.
  Random dice(uint64_t base, double perDay) const {
    return Random::mixed({base, uint64_t(truncLong(now * perDay))});
  }

  void run(Rival& r) {
    const auto id = uint64_t(int64_t(r.id));
    double people = 0, room = 0;
    growColonies(r, people, room);
    // growColonies() leaves at least 1 in each colony, so a sum of 0 means that none is left.
    if (people <= 0) {
      if (r.met) civ.tell("The " + r.full() + " is gone: none of its worlds survive");
      return fall(civ, r);
    }
    // 2000 people give 0.0008 * 1.5 = 0.0012 levels a day before the doctrine; people past 4000
    // add nothing more.
    r.techLevel = std::min(
        6.0, r.techLevel + 0.0008 * days * (std::min(people / 2000, 2.0) + 0.5) * Doctrine::rivalTech(civ));

    r.expandDays -= days;
    if (r.expandDays <= 0) {
      Random random = dice(id * 7919 + seed * 31, 16);
      // 45 to 110 days until the next try, even if this one fails the test below. At tech level
      // 1.5 a rival stops expanding at 6 worlds.
      r.expandDays = 45 + 65 * random.nextDouble();
      if (people > 0.6 * room && civ.rivalWorlds(r.id) < int(2 * r.techLevel + 3)) expand(civ, r, random);
    }
    Random ships = dice(seed * 4241 + id * 397, 8);
    RivalSupply::day(civ, r, ships, days);
    // Without worlds there are no talks or battles; the rival falls in the next tick, when
    // growColonies() finds nobody.
    if (!civ.rivalWorlds(r.id)) return;
    Random talks = dice(seed * 977 + id * 131, 8), battles = dice(seed * 1931 + id * 211, 8);
    Diplomacy::daily(civ, r, talks, days);
    War::day(civ, r, battles, days);
    if (!r.met) r.met = meets(r);
  }

  void growColonies(const Rival& r, double& people, double& room) {
    // Backwards, so that erasing a lost colony skips none of the rest.
    for (size_t i = civ.rivalColonies.size(); i-- > 0;) {
      RCol& c = civ.rivalColonies[i];
      if (c.rival != r.id) continue;
      if (!civ.inGalaxy(c.sys) || !livable(civ.galaxy->systems[size_t(c.sys)])) {
        if (r.met) civ.tell("The " + r.name + " world " + c.world + " was lost with its star");
        civ.rivalColonies.erase(civ.rivalColonies.begin() + long(i));
        continue;
      }
      c.cap = capOf(civ, r, c);
      // With 100 people and a cap of 200 this adds 0.6 a day. Colonies without supply for over 90
      // days get 0 here.
      c.pop += RivalSupply::growMul(c) * c.pop * 0.012 * (1 - c.pop / c.cap) * days;
      // A cap can drop, as with a newly shared world. Then 5% of the excess goes per day, and the
      // limit of 1 keeps a long tick from taking more than the whole excess.
      if (c.pop > c.cap) c.pop -= std::min(1.0, 0.05 * days) * (c.pop - c.cap);
      c.pop = std::max(1.0, c.pop);
      people += c.pop;
      room += c.cap;
    }
  }

  bool meets(const Rival& r) {
    // Worked out once per tick, for the first rival not yet met, and shared by those after it.
    if (sensed.empty()) sensed = civ.galaxy->hops(Chokes::yourWorlds(civ), civ.sensorRange());
    return std::any_of(civ.rivalColonies.begin(), civ.rivalColonies.end(), [&](const RCol& c) {
      return c.rival == r.id && civ.inGalaxy(c.sys) &&
             ((civ.fog && civ.seen.contains(c.sys)) || sensed[size_t(c.sys)] >= 0 ||
              civ.galaxy->systems[size_t(c.sys)].charted);
    });
  }

  Civ& civ;
  const double days;
  const uint64_t seed;
  const double now;
  std::vector<int> sensed;  // jumps from the player's worlds, as far as its sensors reach
};

}  // namespace

// RivalsDay reads the galaxy's seed in its constructor, so the test for a galaxy must come before
// it.
void tick(Civ& civ, double days, double offset) {
  if (civ.galaxy && !civ.rivals.empty()) RivalsDay(civ, days, offset).run();
}

}  // namespace Rivals
