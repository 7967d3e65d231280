// The root view: it owns the scene on show, the open game and the stack of screens. Once a frame it runs them
// and lays out what the player sees; drawing shows that and changes nothing. Its areas are plain records; the
// operations of an area stand in a .cpp of their own, and each menu is a screen of its own.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "sandbox/drawing/backdrop.h"
#include "sandbox/drawing/frame_counter.h"
#include "sandbox/layers.h"
#include "sandbox/map/galaxy_art.h"
#include "sandbox/saves/game.h"
#include "sandbox/saves/save_slots.h"
#include "sandbox/saves/stored_systems.h"
#include "sandbox/scene/scene.h"
#include "sandbox/session.h"
#include "sandbox/view_state.h"
#include "ui/host.h"
#include "ui/input_layer.h"
#include "ui/key_map.h"
#include "ui/music.h"
#include "ui/screen.h"
#include "ui/second_tap.h"
#include "ui/ui_kit.h"
#include "world/bodies/body_renderer.h"

class TitleGalaxy;

class SimView : public UiKit, private SceneHooks, private ScaleGestureDetector::Listener {
 public:
  static constexpr Argb SPACE = 0xFF03040B;

  explicit SimView(Context& context);
  ~SimView() override;

  // ---- called by the shell
  void frame() override;
  void draw(Canvas& canvas) const override;
  bool onTouchEvent(const MotionEvent& event) override;
  void onClose() override;

  // ---- what stands above it; never null
  Host* host;
  InputLayer* input;
  CivLayer* civView;
  SessionPtr session = std::make_shared<NoSession>();  // may end itself in poll(): hold it meanwhile

  // ---- what it owns
  Scene scene;
  Game game;
  Camera camera;
  Tools tools;
  Options options;
  mutable Backdrop backdrop;      // paints its tile when first shown
  mutable BodyRenderer renderer;  // keeps each body's look
  BodyPtr selected;
  std::string sceneName;
  int presetIndex = -1;      // classic scene shown
  bool sceneEdited = false;  // the player changed the shown system

  MapState map;
  NewGalaxy newGalaxy;
  Hud hud;
  SaveSlots saves;
  WormMouth worm;
  FrameCounter frameCounter;
  ScaleGestureDetector scaleDetector{*this};
  int notablePick = -1;  // the notable system that the Unique System scene shows
  Controls controls{context.getSharedPreferences(SaveSlots::STORE)};
  KeyMap keyMap{*this, controls};

  std::unique_ptr<TitleGalaxy> titleGalaxy;
  ScreenStack screens{*this};

  // ---- what the player does, whatever is on show
  // Each button ends here with its id; keys and pad call the same.
  void command(int id) { screens.command(id); }
  bool onBack() { return screens.back(); }  // one step; false when there is nothing to leave
  void onUi(int id);                        // of the system view
  bool shortcut(Controls::Act act);         // those that any game has
  void pickTool(int tool);

  // ---- screens that several places open
  void openTitleMenu();
  void openCreate();
  void openGuide();
  void openGalaxy();
  void openGamePauseMenu();
  bool mapOpen() const;
  void closeMap();

  // ---- time
  bool paused = false;
  int speedIndex = PLAIN_SPEED;  // kept when the table of speeds changes
  int frameCount = 0, playFrames = 0;
  int64_t playClockMs = 0;  // runs only while not paused
  std::span<const double> speeds() const;
  double speed() const;
  std::string calendar() const;  // today
  bool civActive() const override { return game.civActive(); }

  // ---- tools
  void setMode(int tool);
  static int categoryOf(int tool);
  BodyPtr bodyAt(float x, float y) const;
  BodyPtr starNear(float x, float y) const;
  void cancelAim();
  bool isAiming() const;
  std::vector<Vec2> aimPath() const;  // where what is aimed will go, every 4 steps of 0.04
  bool placing() const { return tools.tool >= ToolId::PLANET && tools.tool <= ToolId::STAR; }
  void zoomAt(double factor, float x, float y);  // keeps the point under (x, y) in place
  void panBy(float dx, float dy);                // pixels
  void wheelZoom(float x, float y, float steps);
  bool systemTouch(const MotionEvent& event);  // of what no control takes
  std::string_view hintFor(int tool) const;
  bool pcHints() const { return input->mouseInUse(); }  // speak of clicks and the wheel

  // ---- places
  void loadPreset(int index);  // a classic scene
  // As it was generated. What becomes another while the player watches greets nobody.
  void loadSystem(Galaxy::StarSys& sys, bool arriving = true);
  void enterSystem(Galaxy::StarSys& sys);   // as it was left
  void forgetSystem(Galaxy::StarSys& sys);  // so that it is generated anew
  void storeCurrentSystem();                // in memory, when it differs from its record
  std::vector<BodyPtr> systemBodies(Galaxy::StarSys& sys);
  bool charted(const Galaxy::StarSys& sys) const;
  bool knownToLive(Galaxy::StarSys& sys) const;
  void updateWormBody();  // the mouth of the shown system's wormhole, where it belongs
  bool showClassicScene(int index);
  bool mayLeaveScene();  // else a second tap is asked for

  // ---- games
  // False when the store can't be written; the player has been told. A galaxy that was just created takes the
  // place of the oldest where there are too many.
  bool saveGame(bool justCreated = false);
  bool savesWorld() const {  // there is one of the player's to save
    return game.galaxy ? !game.joinedWorld : sceneEdited && !scene.bodies.empty();
  }
  bool ownsSaves();  // false in a second copy of the game, which can't save until the first has ended
  bool openSlot(int id);
  // Saves the open game and puts this one in its place, on show where it was left, or else at home. A joined
  // world keeps the session that brought it; any other ends it. False, with nothing changed, when the open
  // game can't be saved; the player has been told, and a second call goes on.
  bool openWorld(Game&& next);
  void endSession();
  void createGalaxy();
  void upgradeSlot(int id);  // to the present form, and opens it
  void deleteAllSaves();
  void slotDeleted();  // that of the game in memory
  void openSandbox();
  void loadOptions();
  void saveOptions();
  void applyVolumes();
  void setTrails(bool on);
  AmbientMusic::Song musicHere() const;

  // ---- where the map looks
  Galaxy::StarSys* starAt(float x, float y);
  GalaxyArt::Plane mapPlane() const;
  double wholeGalaxyZoom() const;
  void centreMapOn(const Galaxy::StarSys& sys);

  // ---- drawing that other screens use
  Context& store() const { return context; }
  bool landscape() const { return float(width) > 1.15f * float(height); }
  void drawTopShade(Sheet& sheet) const;
  void drawSystem(Canvas& canvas) const;
  float screenRadius(const Body& body) const;
  BodyPtr lightSource(const Body& body) const;  // of the latest frame
  void drawBackground(Canvas& canvas, Argb color = SPACE) const;
  void drawVignette(Canvas& canvas) const;
  // Takes the room for a label if there is some.
  bool labelRoom(std::string_view text, float x, float y, float size) const;
  mutable std::vector<RectF> placedLabels;  // of the frame being drawn

  void toast(std::string text) override { UiKit::toast(std::move(text)); }

  // ---- tables
  struct Tool {
    std::string_view name;
    Icon::Id icon;
    std::string_view description, hint;
  };
  struct Category {
    std::string_view name;
    Argb color;
    std::vector<int> tools;
  };
  struct StarChoice {
    std::string_view name;
    double mass, min, max;
    int state = Body::NORMAL;
  };
  static const std::array<double, 11> SPEEDS;
  static const std::array<double, 7> CIV_SPEEDS;
  static const std::array<std::string_view, 3> QUALITY_NAMES;
  static const std::array<std::string_view, 5> PRESETS;
  static constexpr int UNIQUE_SYSTEM = 4;  // the preset that shows a notable system
  static const std::array<Tool, 13> TOOLS;
  static const std::array<Category, 5> CATEGORIES;
  static const std::array<StarChoice, 7> STAR_CHOICES;
  static const std::array<double, 10> PLANET_MASS;  // by place in Body::PICK_TYPES

 protected:
  void onSizeChanged(int w, int h) override;
  bool clockStopped() const override { return paused; }
  int currentTool() const override { return tools.tool; }

 private:
  struct Orbit {
    double vx, vy, recoilX, recoilY;
  };

  // places
  void clearView();
  void showSystem(Galaxy::StarSys& sys);
  void restore(Snapshot&& stored);
  void cameBack(Galaxy::StarSys& sys);  // its stored bodies are on show
  void followWorldInView();
  void keepSaved(bool playing);  // each frame
  void saveSandbox();
  void forgetSandbox();   // before another scene is shown in its stead
  void recogniseScene();  // a restored one without a star of the galaxy
  std::string snapshot() const;
  void seedDice();
  void adopt(Game&& next);  // in place of the open game, and shows it

  // travelling bodies
  void galaxyTick(double dt);
  void moveShownStar(Galaxy::StarSys& sys, const Body& anchor);
  void letEscape(Galaxy::StarSys& sys, const BodyPtr& anchor, double dt);
  void setOut(const Galaxy::StarSys& sys, const Body& body);
  Galaxy::StarSys* rammedBy(const Galaxy::StarSys& sys) const;
  bool ended(Traveller& t, double edge);
  void arrive(const Traveller& t, Galaxy::StarSys& sys);
  int insertArrivals(Galaxy::StarSys& sys, double offsetX, double offsetY);
  void mergeSystem(Galaxy::StarSys& sys, Galaxy::StarSys& other);

  void zoomMap(double factor, float x, float y);

  // wormhole mouth of the shown system
  std::string wormLabel() const;
  void drawLocalWormhole(Canvas& canvas) const;
  void reserveWormholeLabel() const;

  // controls of the system view
  void resetScene();
  bool tappedTwice(std::string_view request);
  void stepType(int step);
  void stepMass(double factor);
  void stepSpeed(int step);
  void scaleSelected(double factor);
  void bodyAction(int action);
  void feed(const BodyPtr& hole);
  void drawPowerCard(Canvas& canvas, const Btn& card, bool pressed) const override;
  void guideScan();

  // frame
  void run();
  void advance();
  void followCamera();

  // touch
  void touchDown(float x, float y);
  void touchMove(float x, float y);
  bool panning() const;
  void touchUp(float x, float y);
  void endPlacement();
  void tap(float x, float y);
  void explode(const BodyPtr& hit, float x, float y);
  void onScaleBegin(const ScaleGestureDetector& detector) override;
  void onScale(const ScaleGestureDetector& detector) override;

  // aiming and placing
  double dragLength() const;
  double aimPower() const;
  double maxLaunchSpeed(const Body* body, double x, double y) const;
  std::array<double, 2> aimDeltaV(const Body* body, double x, double y) const;
  std::array<double, 2> spawnVelocity() const;
  Scene::Centre placementCentre(const Body& parent) const;
  Orbit orbitVelocity(const Body& parent, double mass) const;
  double currentNewMass() const;
  double placementRisk(const Body& parent) const;
  double ghostRadius() const;
  Argb ghostColor() const;
  BodyPtr placementParent() const;
  void updatePlacement(bool reselect);
  int randomPlanetType(double mass);
  BodyPtr makeNewBody(double vx, double vy);
  void spawnBody();
  std::vector<Vec2> prediction(const Body* excluded, double x, double y, double vx, double vy) const;

  // the layers of the system view
  void drawRemnants(Canvas& canvas) const;
  void drawMoonDiscs(Canvas& canvas) const;
  void drawTrails(Canvas& canvas) const;
  void drawParticles(Canvas& canvas) const;
  void drawStormsBack(Canvas& canvas) const;
  void drawBodies(Canvas& canvas) const;
  void drawStormsFront(Canvas& canvas) const;
  void drawShocks(Canvas& canvas) const;
  void drawBlasts(Canvas& canvas) const;
  void drawEffects(Canvas& canvas) const;
  void drawWell(Canvas& canvas) const;
  void drawAim(Canvas& canvas) const;

  void drawCometTails(Canvas& canvas) const;
  void drawVisitorMarks(Canvas& canvas) const;
  void drawOrbitGuides(Canvas& canvas) const;
  void drawFallStream(Canvas& canvas, const Body& body) const;
  void drawStarBody(Canvas& canvas, const Body& body, float x, float y, float r) const;
  void drawPlanetBody(Canvas& canvas, Body& body, float x, float y, float r) const;
  void drawSelection(Canvas& canvas, float x, float y, float r) const;
  bool labelHere(const Body& body, float r) const;
  void drawBodyLabel(Canvas& canvas, const Body& body, float x, float y, float r) const;
  void drawPrediction(Canvas& canvas, std::span<const Vec2> path, float radius, Argb color) const;
  void drawPlacement(Canvas& canvas) const;
  void drawPlacementLabel(Canvas& canvas, const Scene::Centre& centre, double risk, Argb color, float gx,
                          float gy, float ghost) const;

  // what physics asks and tells
  void bodyGone(const Body& gone, const BodyPtr& heir) override;
  void bodyStruck(const Body& body) override;
  bool railed(const Body& craft) const override;
  void visitorImpact(Body& visitor, Body& into) override;
  void worldsCollide(Body& heavy, Body& light, double speed) override;
  void announced(const std::string& text) override;

  AmbientMusic music;
  int64_t nextGuideScanMs = 0, nextSaveMs = 0;
  SecondTap leaving;        // a scene that the player has worked on
  bool secondCopy = false;  // another copy of the game keeps the saves
  bool lossTold = false;    // the player knows that the open game isn't saved
  Inventory arrivedAt;      // the shown system, as it was found
  float lastFocusX = 0, lastFocusY = 0;
  int64_t lastTickMs = -1;
  std::vector<BodyPtr> lightSources;
  Sheet overlay;            // above all screens: toasts
  mutable Paint linePaint;  // dashed
  mutable Path path;
};
