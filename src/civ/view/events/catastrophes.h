// What befalls worlds, stars and the whole galaxy: rolled each day, flown by bodies of the shown system, and
// told to the player. Whoever rolled an event, happen() carries it out and shows it.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "civ/rules/events/great_events.h"
#include "civ/rules/events/rogue_world.h"
#include "civ/rules/events/star_fates.h"
#include "civ/rules/events/tugs.h"
#include "civ/rules/events/visitor.h"
#include "civ/rules/events/weapons.h"
#include "civ/view/events/live_sky.h"
#include "civ/view/events/plunging_star.h"
#include "sandbox/saves/travellers.h"

class CivView;

class Catastrophes {
 public:
  explicit Catastrophes(CivView& view);

  // ---- what the game calls
  void opened();  // another game: what befell its stars before comes about unseen
  void day();
  void guestDay();  // the host's game rolls
  void frame();
  void substep(double time);
  void systemLoaded();
  std::vector<BodyPtr> settled(std::vector<BodyPtr> bodies) const {
    return plunge.settled(std::move(bodies));
  }

  // ---- what bodies do
  void touched(Body& visitor, const Body& other);
  void collided(const Body& heavy, const Body& light, double speed);
  void struck(int sys, Body& by, const Body& world, const Body* star);  // where only another player looks
  void passed(const Traveller& traveller, int sys);
  bool arrived(Traveller& traveller, int sys);  // false: it ended there

  // ---- events
  void befall(const GreatEvent& event);  // happens to everybody in the galaxy
  template <class Event>
  void happen(const Event& event) {
    const auto losses = strike(civ(), event);
    announce(tell(civ(), event, losses));
  }
  void happen(const Supernova& nova);
  void happen(const PocketFound& found);
  void happen(const Strike& impact);
  void happen(const WorldCrash& crash);
  void happen(const Bombardment& shot);
  void happen(const Destabilised& star);
  void come(const Visit& visit);
  void replay(std::string_view payload);  // another player's game has rolled it

  // ---- what others ask
  std::string newName() const;  // that no body here has
  const Sky* sky();             // of the shown system; null without a star. Valid until the next call.
  MoonAt moonAt(const Body& moon, std::string_view planet = {});  // the planet is empty for what is no moon
  void fixEngines(const Body& moon, double distance) { startDistance[moon.name] = distance; }
  bool meets(int sys) const;  // another star, or has gone into one

  struct Forecast {
    std::string world;  // that it passes closest; empty without any
    bool hits = false;
    double days = 0;
  };
  const Forecast& forecast(const Body& visitor);  // renewed a few times a second

 private:
  struct Replay;

  Civ& civ() const;
  void announce(const Bulletin& bulletin);
  void enter(const Visitor& visitor);
  void sight(const Visitor& visitor);
  void meet(int sys, Body& visitor, const Body& other, const Body* star);
  void flare();  // of the shown star, forced

  void followStars();
  void show(const StarFate& fate);
  void showExplosion(Galaxy::StarSys& sys);
  void showMeeting(const StarFate& fate, Galaxy::StarSys& sys, Galaxy::StarSys& host);
  void setOut(const StarFate& fate);

  CivView& view;
  StarFates fates;
  PlungingStar plunge;
  LiveSky live;
  std::set<std::pair<std::string, int>> passes;  // worlds between the stars, and the systems they have passed
  std::set<std::pair<std::string, int>> arrivals;  // and those they have come to
  bool justOpened = true;                          // what is passing by then was told before
  std::map<std::string, double> startDistance;     // of moons with engines, from their planets

  Forecast ahead;
  std::string aheadOf;
  int aheadFrame = 0;
};
