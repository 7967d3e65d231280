/*
 * Offers the heavy weapons and the tug engines for the body aimed at, and carries out the orders.
 * cards() describes what can be done to it, with price, harm and the reason it may be blocked.
 * order() takes the id of such a card and checks again, since things may have changed in the
 * meantime. The target is held weakly and locked anew for each use. Slugs and collapsing stars are
 * passed to the catastrophes as events, while engines are started in the rules first.
 */
#include "civ/view/events/arsenal.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/doctrine.h"
#include "civ/rules/rivals/arms.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/events/catastrophes.h"

// Stars pass, as they have a card of their own. Black holes don't.
bool Arsenal::suits(const Body& b) { return !b.craftKind && !b.small && !b.visitorKind && !b.blackHole; }

// Null once the body is gone or dead, or while the scene is none of the galaxy's, so callers must
// test it.
BodyPtr Arsenal::target() const {
  const BodyPtr body = aimed.lock();
  return body && body->alive && view.shownSystem() >= 0 ? body : nullptr;
}

std::string Arsenal::title() const {
  const BodyPtr body = target();
  if (!body) return {};
  if (body->isStar) return body->name + " · Star · mass " + Civ::fmt(body->mass);
  const int sys = view.shownSystem();
  if (const Rival* owner = Weapons::ownerOf(view.civ(), sys, body->name))
    return body->name + " · A world of the " + owner->full() +
           (owner->atWar ? " · at war with you" : " · at peace with you");
  return body->name + (view.civ().colony(sys, body->name) ? " · Your world" : " · Unclaimed");
}

// The reason no weapon may be used in this system, or empty. The session's limits come before
// those of the rules.
std::string Arsenal::block() const {
  const Session& session = *view.sim.session;
  const int sys = view.shownSystem();
  if (!session.ownsGalaxy())
    return session.vsMode() ? "Only the host can use weapons of this scale"
                            : "In co-op only the host can use weapons of this scale";
  // The player's own home is let through here, since the list of homes may hold it too.
  if (sys != view.civ().homeSys && session.homes().contains(sys))
    return "This is another player's home system: such weapons spare it";
  return Weapons::reachBlock(view.civ(), sys);
}

// With severity 5 and a loss factor of 1 the text names 6 × 5 × 1 = 30.
std::string Arsenal::reputation(int severity) const {
  return "Atrocity: reputation −" + whole(6 * severity * Doctrine::repLoss(view.civ()));
}

// ---- what there is

Arsenal::Card Arsenal::bombardment(const Body& body) const {
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  const std::string share = whole(100 * impactShare(Weapons::SLUG_MASS, 2.5));
  // Only a world owned by a rival makes it an atrocity. The harm text has three cases: a rival's
  // world costs reputation, another inhabited one gets no text, and an empty one is said to harm
  // nobody.
  const bool atrocity = Weapons::ownerOf(civ, sys, body.name);
  return {.id = Cmd::BOMBARD,
          .title = "Kinetic bombardment",
          .description = "A " + Civ::fixed(Weapons::SLUG_MASS, 2) +
                         "-mass slug falls in from the system's edge on a planned path. If it strikes, it "
                         "would kill about " +
                         share + "% of the people there and wreck buildings. It can miss",
          .harm = atrocity ? reputation(Arms::BOMBARDMENT) + ", their attitude −30, everyone else's −5"
                  : Weapons::inhabited(civ, sys, body.name) ? ""
                                                            : "Nobody lives there: no harm done to anyone",
          .atrocity = atrocity,
          .label = "Fire · 150 cr",
          .block = Weapons::slugBlock(civ, sys, body.name),
          .known = civ.has(Tech::KINETIC_BOMBARDMENT)};
}

Arsenal::Card Arsenal::tug(const Body& body, int job) {
  const Civ& civ = view.civ();
  const int sys = view.shownSystem();
  const MoonAt at = view.catastrophes->moonAt(body);
  // The job is added to the id, and order() subtracts it again, so the ids after FIX_ENGINES must
  // follow the order of TUG_JOBS.
  Card card{.id = Cmd::FIX_ENGINES + job,
            .title = std::string(Arms::TUG_JOBS[size_t(job)].name),
            .description = std::string(Arms::TUG_JOBS[size_t(job)].desc),
            .label = Civ::costText(Arms::tugCost(body.mass)),
            .block = Tugs::block(civ, sys, at, job),
            .known = civ.has(Tech::ORBITAL_TUGS)};
  const bool drop = job == Arms::DROP;
  if (drop) card.description += ". Everyone on " + at.moon + " dies, and on " + at.planet + " most will";
  // Any job on a rival's world is an atrocity. Dropping a moon is one as soon as anybody lives on
  // the moon or its planet, the player's own people included.
  card.atrocity =
      Weapons::ownerOf(civ, sys, body.name) ||
      (drop && (Weapons::inhabited(civ, sys, at.moon) || Weapons::inhabited(civ, sys, at.planet)));
  card.harm = !card.atrocity ? "Nobody's people are at risk: no harm done"
              : drop         ? reputation(Arms::DROPPED_MOON) + ", others condemn or embargo you"
                             : reputation(Arms::MOVED_WORLD);
  return card;
}

// Stricter than block(): there is no exception for the player's own home system.
std::string Arsenal::starBlock() const {
  const int sys = view.shownSystem();
  if (view.sim.session->homes().contains(sys)) return "A player's home star can't be destroyed";
  return Weapons::starBlock(view.civ(), sys);
}

Arsenal::Card Arsenal::starEnd(const Body& body) const {
  const Civ& civ = view.civ();
  // A mass of exactly EXPLODES_FROM counts as heavy. destabilise() makes the same comparison, and
  // the two must agree or the card would promise a different end from the one that comes.
  return {.id = Cmd::DESTABILISE,
          .title = "Stellar Destabiliser",
          .description = body.mass >= Weapons::EXPLODES_FROM
                             ? "This star is heavy enough to die as a supernova: in 120 days it will destroy "
                               "every world in the system and scorch the systems beside it"
                             : "This star is too light to explode. It can only be forced into a superflare "
                               "that kills 60% of the people on every world here",
          .harm = reputation(Arms::KILLED_STAR) + ", the whole galaxy embargoes you",
          .atrocity = true,
          .label = Civ::fmt(Weapons::STAR_COST[Civ::CREDITS]) + " cr · " +
                   Civ::fmt(Weapons::STAR_COST[Civ::EXOTICS]) + " exo",
          .block = starBlock(),
          .known = civ.has(Tech::STELLAR_DESTABILISER)};
}

std::vector<Arsenal::Card> Arsenal::cards() {
  std::vector<Card> all;
  if (const BodyPtr body = target()) body->isStar ? all.push_back(starEnd(*body)) : addForWorld(*body, all);
  // A reason that holds for the whole system replaces the card's own. Cutting engines is exempt,
  // as it is in order().
  if (const std::string why = block(); !why.empty())
    for (Card& card : all)
      if (card.id != Cmd::CUT_ENGINES) card.block = why;
  return all;
}

void Arsenal::addForWorld(const Body& body, std::vector<Card>& all) {
  all.push_back(bombardment(body));
  // A world with engines at work offers to cut them in place of new jobs. The days shown shrink as
  // orbits run faster: at twice the standard rate, 10 of burn left reads as 5 days.
  if (const Tug* tug = view.civ().tugOn(view.shownSystem(), body.name)) {
    // Engines burn by the clock of the scene.
    const double days = tug->burnLeft * OrbitRate::STANDARD / view.sim.game.orbitRate;
    all.push_back(
        {.id = Cmd::CUT_ENGINES,
         .title = "Engines at work",
         .description = std::string(Arms::TUG_JOBS[size_t(tug->mode)].name) +
                        (days > 0 ? " · " + wholeDays(days) + " of burn left" : " · coasting to its end"),
         .label = "Cut the engines"});
  } else if (!view.catastrophes->moonAt(body).planet.empty()) {
    // Tug jobs are offered only for a body that moonAt() can name a planet for.
    for (int job = 0; job < int(Arms::TUG_JOBS.size()); ++job) all.push_back(this->tug(body, job));
  }
}

// ---- orders

Outcome Arsenal::order(int id) {
  const BodyPtr body = target();
  if (!body) return refused("The target is gone");
  // Comes before block(), so engines can be stopped even where weapons are barred.
  if (id == Cmd::CUT_ENGINES) return cutEngines(*body);
  if (std::string why = block(); !why.empty()) return refused(std::move(why));
  // Any id but the two named is taken for a tug job, so only ids from cards() may be passed in.
  const Outcome outcome = id == Cmd::BOMBARD       ? fire(*body)
                          : id == Cmd::DESTABILISE ? destabilise()
                                                   : fixEngines(*body, id - Cmd::FIX_ENGINES);
  if (outcome.done()) view.sim.session->markSysDirty();
  return outcome;
}

Outcome Arsenal::fire(const Body& body) {
  if (std::string why = Weapons::slugBlock(view.civ(), view.shownSystem(), body.name); !why.empty())
    return refused(std::move(why));
  // There may be no sky yet, or none that holds this world. Both end in a refusal before any slug
  // is made.
  const Sky* sky = view.catastrophes->sky();
  const Sky::World* world = sky ? sky->find(body.name) : nullptr;
  if (!world) return refused("No path leads to " + body.name);
  view.catastrophes->happen(
      aimSlug(*sky, *world, view.catastrophes->newName(), view.sim.game.orbitRate, view.civ().dice.visitors));
  return {Outcome::BUILT};
}

Outcome Arsenal::fixEngines(const Body& body, int job) {
  const MoonAt at = view.catastrophes->moonAt(body);
  // This call both checks and starts: a text means nothing was begun. Only after an empty one are
  // the engines set up in the view.
  if (std::string why = Tugs::start(view.civ(), view.shownSystem(), at, job); !why.empty())
    return refused(std::move(why));
  view.catastrophes->fixEngines(body, at.meanDistance());
  return {Outcome::BUILT};
}

Outcome Arsenal::destabilise() {
  const int sys = view.shownSystem();
  // Used without a test for null, because order() has just found the target. Another caller would
  // have to do the same.
  const BodyPtr star = target();
  if (!star->isStar || star->blackHole) return refused("Only a living star can be made to collapse");
  if (std::string why = starBlock(); !why.empty()) return refused(std::move(why));
  view.catastrophes->happen(Destabilised{sys, star->mass >= Weapons::EXPLODES_FROM});
  return {Outcome::BUILT};
}

Outcome Arsenal::cutEngines(const Body& body) {
  auto& tugs = view.civ().tugs;
  // The count of tugs removed tells whether there were any. System and name must both match, so a
  // world of the same name elsewhere keeps its engines.
  const auto gone =
      std::erase_if(tugs, [&](const Tug& t) { return t.sys == view.shownSystem() && t.body == body.name; });
  if (!gone) return refused("No engines on " + body.name);
  // Marked here because order() returns this outcome before reaching its own mark.
  view.sim.session->markSysDirty();
  return {Outcome::BUILT, "The engines on " + body.name + " fall silent"};
}
