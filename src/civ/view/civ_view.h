// The civilization's side of the root view: what its player sees and does in a star system. Each area is an
// object with state of its own; this one owns them, passes on days, frames, touches and commands, and answers
// what several of them ask.
#pragma once

#include <memory>
#include <string_view>

#include "civ/rules/civ.h"
#include "civ/rules/outcome.h"
#include "civ/view/research/atlas_host.h"
#include "sandbox/layers.h"
#include "sandbox/sim_view.h"
#include "ui/second_tap.h"

class Aim;
class Arsenal;
class Autopilot;
class Cards;
class Catastrophes;
class CivHud;
class CivMap;
class CraftArt;
class DiplomacyPages;
class Drops;
class Flight;
class HelpCards;
class Hub;
class LaunchExecutor;
class LiveWorlds;
class Merchants;
class NebulaArt;
class News;
class Pages;
class Picker;
class ShipArt;
class StarEvents;
class SystemArt;
class Traffic;

class CivView : public CivLayer, public AtlasHost {
 public:
  explicit CivView(SimView& sim);
  ~CivView() override;

  SimView& sim;

  // ---- areas; never null
  const std::unique_ptr<Flight> flight;          // orbits, live craft, arrivals, wormhole mouths
  const std::unique_ptr<Aim> aim;                // launches and burns by hand, with their predicted path
  const std::unique_ptr<Autopilot> autopilot;    // plots launches and corrects courses
  const std::unique_ptr<LaunchExecutor> queued;  // starts planned launches
  const std::unique_ptr<Drops> drops;            // pods on their way down
  const std::unique_ptr<SystemArt> art;          // cities, swarms and craft in the system view
  const std::unique_ptr<CraftArt> craftArt;
  const std::unique_ptr<ShipArt> shipArt;
  const std::unique_ptr<NebulaArt> nebulae;
  const std::unique_ptr<CivMap> map;   // marks, hazards and card of the galaxy map
  const std::unique_ptr<Cards> cards;  // of news and offers, at the foot of the system view
  const std::unique_ptr<CivHud> hud;   // bars and panels
  const std::unique_ptr<Hub> hub;      // news of the galaxy, and the chat
  const std::unique_ptr<Pages> pages;  // that cover the system: research, empire, fleet...
  const std::unique_ptr<DiplomacyPages> diplomacy;
  const std::unique_ptr<Picker> picker;   // option sheets, over pages and the galaxy map
  const std::unique_ptr<HelpCards> help;  // of buttons held down
  const std::unique_ptr<News> news;
  const std::unique_ptr<StarEvents> starEvents;
  const std::unique_ptr<Catastrophes> catastrophes;  // what befalls worlds and stars
  const std::unique_ptr<Arsenal> arsenal;
  const std::unique_ptr<Merchants> merchants;
  const std::unique_ptr<Traffic> traffic;  // shuttles, vessels under way, construction sites

  // ---- the game on show. Call these only while a civilization plays.
  Civ& civ() const { return *sim.game.civ; }
  Galaxy& galaxy() const { return *sim.game.galaxy; }
  int shownSystem() const;  // -1 when the scene is none of the galaxy's
  Galaxy::StarSys* sysAt(int sys) const;
  BodyPtr find(std::string_view name) const;  // natural and alive, the wormhole's mouth included

  // ---- of the root view
  void frame() override;
  void substep(double h) override;
  void tick(double frameStep) override;
  bool touch(const MotionEvent& event) override;
  bool onUi(int id) override;
  bool onBack() override;
  void opened() override;
  void systemLoaded() override;
  void showHome() override;
  bool act(Controls::Act act) override;
  void stickAim(float x, float y) override;
  void stopStickAim() override;
  bool aiming() const override;
  bool alarm() const override;
  std::string_view homeWorld() const override;
  std::string richSystem() override;
  void syncCrafts() override;
  std::vector<BodyPtr> settled(std::vector<BodyPtr> bodies) const override;
  bool hasCraftIn(int sys) const override;
  bool steers(const Body& body) const override;
  void craftLost(Body& body, std::string_view reason) override;
  void craftGone(const Body& body) override;
  bool inEncounter(int sys) const override;
  bool travellerArrives(Traveller& traveller, Galaxy::StarSys& sys) override;
  void travellerPasses(const Traveller& traveller, Galaxy::StarSys& sys) override;
  void visitorImpact(Body& visitor, Body& into) override;
  void worldsCollide(Body& heavy, Body& light, double speed) override;
  void replay(std::string_view payload) override;
  bool drawNebulaTint(Canvas& canvas) override;
  void drawNebulaLocal(Canvas& canvas) override;
  void drawBehindBodies(Canvas& canvas) override;
  void reserveLabels() override;
  void drawWorld(Canvas& canvas) override;
  void layOut(Sheet& sheet) override;
  void mapOpened() override;
  bool fog() const override;
  bool charted(const Galaxy::StarSys& sys) const override;
  bool mayVisit(const Galaxy::StarSys& sys) const override;
  std::string starNote(const Galaxy::StarSys& sys) const override;
  void drawMapRegions(Canvas& canvas) override;
  void drawMapHazards(Canvas& canvas) override;
  void drawMapMarks(Canvas& canvas) override;
  void buildMapCard() override;
  void drawMapCard(Sheet& sheet) override;
  void layOutOverMap(Sheet& sheet) override;

  bool aimTouch(const MotionEvent& event);

  // ---- of the atlas
  void command(int id) override { onUi(id); }
  std::span<const std::string_view> tabs() const override;

  void goTo(int sys, std::string_view body);  // shows the system, and the body close up
  void say(std::string_view text);            // a toast, in the words of the player's species
  void show(const Outcome& outcome);
  double sinceMidnight() const;  // days
  void systemsStored();          // by another player: the rules look at their worlds anew

  static constexpr double TAU = 6.283185307179586;

 private:
  void prepare();  // for a game just opened
  bool decides() const;
  void focusOn(int sys, const std::string& world);

  // ---- steps of tick
  void lookAround(double days);
  void rollDays(int midnights);
  void removeLost();
  void runRules(double days);

  // ---- touch
  bool tapCraft(const MotionEvent& event);

  // ---- commands
  bool onLaunchUi(int id);
  bool onCraftUi(int id);
  bool onWorldUi(int id);
  void stepKind(int by);
  void scrap(const BodyPtr& body);
  void buildSite();
  void toggleFreeAim();
  double focusRadius(const Body& body) const;

  std::shared_ptr<LiveWorlds> worlds;
  int64_t worldsOf = -1;   // game
  double pendingDays = 0;  // shown, but not yet passed to the rules
  double daysSinceLook = 0;
  bool ascensionSeen = false;
  SecondTap scrapping{3500};
};
