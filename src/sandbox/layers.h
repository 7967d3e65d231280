// What the root view calls upward: the civilization's view. Each default does nothing, so the sandbox is
// whole without it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "gfx/canvas.h"
#include "gfx/view.h"
#include "sandbox/saves/game.h"
#include "ui/controls.h"
#include "ui/sheet.h"
#include "world/bodies/body.h"

class CivLayer {
 public:
  virtual ~CivLayer() = default;
  virtual void frame() {}
  virtual void substep(double /*h*/) {}
  virtual void tick(double /*frameStep*/) {}
  virtual bool touch(const MotionEvent&) { return false; }
  virtual bool onUi(int /*id*/) { return false; }
  virtual void opened() {}  // another game, of which nothing is on show yet
  virtual void systemLoaded() {}
  virtual void showHome() {}               // its home world, close up
  virtual bool onBack() { return false; }  // closes one thing of its own; false when nothing was open

  // Keys and pad, while it plays in the shown system.
  virtual bool act(Controls::Act) { return false; }   // whether it did something
  virtual void stickAim(float /*x*/, float /*y*/) {}  // pulled this way, each at most 1
  virtual void stopStickAim() {}
  virtual bool aiming() const { return false; }  // a launch or burn is being pulled back

  virtual bool alarm() const { return false; }               // something of the player's is at risk
  virtual std::string_view homeWorld() const { return {}; }  // its name, while its system is shown
  virtual std::string richSystem() { return {}; }            // the first one known to hold rich worlds

  // Its craft and encounters, when systems are stored or bodies travel between them.
  virtual void syncCrafts() {}
  virtual std::vector<BodyPtr> settled(std::vector<BodyPtr> bodies) const { return bodies; }  // as stored
  virtual bool hasCraftIn(int /*system*/) const { return false; }
  virtual bool steers(const Body&) const { return false; }
  virtual void craftLost(Body&, std::string_view /*reason*/) {}  // still alive, but given up
  virtual void craftGone(const Body&) {}                         // it has crashed or was swallowed
  virtual bool inEncounter(int /*system*/) const { return false; }
  virtual bool travellerArrives(Traveller&, Galaxy::StarSys&) { return true; }  // false: it ended there
  virtual void travellerPasses(const Traveller&, Galaxy::StarSys&) {}

  // What physics has done to its worlds, and events that another player's game has rolled.
  virtual void visitorImpact(Body& /*visitor*/, Body& /*into*/) {}
  virtual void worldsCollide(Body& /*heavy*/, Body& /*light*/, double /*speed*/) {}
  virtual void replay(std::string_view /*payload*/) {}

  // Between the layers of the system view, back to front.
  virtual bool drawNebulaTint(Canvas&) { return false; }  // the sky through gas; false: there is no gas
  virtual void drawNebulaLocal(Canvas&) {}
  virtual void drawBehindBodies(Canvas&) {}
  virtual void reserveLabels() {}  // room for its texts, before the bodies' names are placed
  virtual void drawWorld(Canvas&) {}
  virtual void layOut(Sheet&) {}  // its controls over the system

  // On the galaxy map: what the player knows of it, and the marks and the card that take the place of the
  // sandbox's.
  virtual void mapOpened() {}
  virtual bool fog() const { return false; }  // only charted systems are known
  virtual bool charted(const Galaxy::StarSys&) const { return true; }
  virtual bool mayVisit(const Galaxy::StarSys&) const { return true; }
  // Ends the route line of a star's card.
  virtual std::string starNote(const Galaxy::StarSys&) const { return {}; }
  virtual void drawMapRegions(Canvas&) {}  // beneath the lanes
  virtual void drawMapHazards(Canvas&) {}
  virtual void drawMapMarks(Canvas&) {}
  virtual void buildMapCard() {}  // sets its place and registers its buttons
  virtual void drawMapCard(Sheet&) {}
  virtual void layOutOverMap(Sheet&) {}  // beside the card
};
