// The root view: it owns the scene on show, the open game and the state of every screen, advances them once a
// frame and draws. Its areas are plain records; the operations of an area stand in a .cpp of their own.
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
#include "sandbox/scene/scene.h"
#include "sandbox/session.h"
#include "sandbox/view_state.h"
#include "ui/host.h"
#include "ui/input_layer.h"
#include "ui/key_map.h"
#include "ui/music.h"
#include "ui/text_prompt.h"
#include "ui/ui_kit.h"
#include "world/bodies/body_renderer.h"

class TitleGalaxy;
struct Snapshot;
class WorldLoad;

class SimView : public UiKit, private SceneHooks, private ScaleGestureDetector::Listener {
 public:
  enum Screen { NONE, TITLE, CREATE, SAVES, OPTIONS, GUIDE };
  static constexpr Argb SPACE = 0xFF03040B;
  enum FrameKind { SYSTEM_FRAME, SCREEN_FRAME, MAP_FRAME };

  explicit SimView(Context& context);
  ~SimView() override;

  // ---- called by the shell
  void onDraw(Canvas& canvas) override;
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
  Touch touch;
  Tools tools;
  Options options;
  Backdrop backdrop;
  BodyRenderer renderer;
  BodyPtr selected;
  std::string sceneName;
  int presetIndex = -1;      // classic scene shown
  bool sceneEdited = false;  // the player changed the shown system
  std::shared_ptr<TextPrompt> prompt;
  std::shared_ptr<WorldLoad> worldLoad;  // while a galaxy is built aside

  MapState map;
  Screens pages;
  NewGalaxy newGalaxy;
  PauseMenu pauseMenu;
  Hud hud;
  SaveSlots saves;
  WormMouth worm;
  FrameCounter frameCounter;
  int notablePick = -1;  // the notable system that the Unique System scene shows
  Controls controls{context.getSharedPreferences(SaveSlots::STORE)};
  KeyMap keyMap{*this, controls};

  // ---- what is on show
  int screen = TITLE;
  bool galaxyOpen = false;
  bool menuOpen = false, pauseOpen = false, helpOpen = false;
  int frameKind = SCREEN_FRAME;

  // ---- commands. Each button ends in one call with its id; keys and pad call the same.
  void command(int id);  // of whatever is on show
  void onUi(int id);     // system view
  void onScreenUi(int id);
  void onGalaxyUi(int id);
  bool onBack();  // one step; false when there is nothing to leave
  void openTitleMenu();
  void openCreate();
  void openGuide();
  void openGalaxy();
  void openGamePauseMenu();
  void closeGamePauseMenu();
  void gamePauseAction(int index);
  int gamePauseActions() const;
  RectF gamePauseActionBounds(int index) const;

  // ---- time
  bool paused = false;
  int speedIndex = 6;  // kept when the table of speeds changes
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
  bool placing() const { return tools.tool >= 2 && tools.tool <= 4; }
  void zoomAt(double factor, float x, float y);  // keeps the point under (x, y) in place
  void panBy(float dx, float dy);                // pixels
  Btn* buttonAt(float x, float y);               // that a touch there presses

  // ---- places
  void loadPreset(int index);               // a classic scene
  void loadSystem(Galaxy::StarSys& sys);    // as it was generated
  void enterSystem(Galaxy::StarSys& sys);   // as it was left
  void forgetSystem(Galaxy::StarSys& sys);  // so that it is generated anew
  void storeCurrentSystem();                // in memory, when it differs from its record
  std::vector<BodyPtr> systemBodies(Galaxy::StarSys& sys);
  bool charted(const Galaxy::StarSys& sys) const;
  void updateWormBody();  // the mouth of the shown system's wormhole, where it belongs

  // ---- games
  bool saveGame();  // false when the store can't be written; the player has been told
  bool openSlot(int id);
  // Saves the open game and puts this one in its place, on show where it was left, or else at home. A joined
  // world keeps the session that brought it; any other ends it. False, with nothing changed, when the open
  // game can't be saved; the player has been told.
  bool openWorld(Game&& next);
  void endSession();
  void createGalaxy();
  void confirmUpgrade();  // of the save that waits for it
  void openSandbox();
  void loadOptions();
  void saveOptions();
  void applyVolumes();
  AmbientMusic::Song musicHere() const;

  void scrollList(float by);
  void scrollMenu(float by);

  // ---- the map, for pad and keys
  Galaxy::StarSys* starAt(float x, float y);
  GalaxyArt::Plane mapPlane();

  // ---- drawing that other screens use
  Context& store() const { return context; }
  void contextRow(const RectF& row);
  void drawTopShade(Canvas& canvas);
  float screenRadius(const Body& body) const;
  BodyPtr lightSource(const Body& body) const;  // of the latest frame
  void drawBackground(Canvas& canvas, Argb color = SPACE);
  void drawVignette(Canvas& canvas);
  // A unit radial shader at this place and size: skipped off screen, a rectangle where it covers the screen.
  void discLayer(Canvas& canvas, const Shader& unitDisc, float x, float y, float r);
  bool labelRoom(std::string_view text, float x, float y, float size);  // takes the room when there is some
  std::vector<RectF> placedLabels;

  void toast(std::string text) override { UiKit::toast(std::move(text)); }

  // ---- tables
  struct Tool {
    std::string_view name;
    int icon;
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
  };
  static const std::array<double, 11> SPEEDS;
  static const std::array<double, 7> CIV_SPEEDS;
  static const std::array<std::string_view, 3> QUALITY_NAMES;
  static const std::array<std::string_view, 5> PRESETS;
  static const std::array<Tool, 13> TOOLS;
  static const std::array<Category, 5> CATEGORIES;
  static const std::array<StarChoice, 7> STAR_CHOICES;
  static const std::array<double, 10> PLANET_MASS;  // by place in Body::PICK_TYPES

 protected:
  void onSizeChanged(int w, int h) override;
  float toastTop() const override;
  float toastRoom() const override;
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
  void followMiddle();
  void recogniseScene();  // a restored one without a star of the galaxy
  std::string snapshot() const;
  void seedDice();
  void adopt(Game&& next);  // in place of the open game

  // travelling bodies
  void galaxyTick(double dt);
  void moveShownStar(Galaxy::StarSys& sys, const Body& anchor);
  void letEscape(Galaxy::StarSys& sys, const BodyPtr& anchor);
  void setOut(const Galaxy::StarSys& sys, const Body& body);
  Galaxy::StarSys* rammedBy(const Galaxy::StarSys& sys) const;
  bool ended(Traveller& t, double edge);
  void arrive(const Traveller& t, Galaxy::StarSys& sys);
  int insertArrivals(Galaxy::StarSys& sys, double offsetX, double offsetY);
  void mergeSystem(Galaxy::StarSys& sys, Galaxy::StarSys& other);

  // galaxy map
  void drawGalaxy(Canvas& canvas);
  void drawLanes(Canvas& canvas, const GalaxyArt::Plane& plane);
  void drawRoute(Canvas& canvas, const GalaxyArt::Plane& plane);
  void drawMapStars(Canvas& canvas, GalaxyArt& art, const GalaxyArt::Plane& plane);
  void drawTravellers(Canvas& canvas, const GalaxyArt::Plane& plane);
  void drawMapMarks(Canvas& canvas, const GalaxyArt::Plane& plane);
  void drawYouAreHere(Canvas& canvas, const GalaxyArt::Plane& plane);
  void drawMapHeader(Canvas& canvas);
  void drawSystemCard(Canvas& canvas, Galaxy::StarSys& sys);
  std::string routeLine(const Galaxy::StarSys& sys) const;
  void buildGalaxyUi();
  bool galaxyTouch(const MotionEvent& event);
  void turnMap();
  double wholeGalaxyZoom() const;
  void centreMapOn(const Galaxy::StarSys& sys);
  void zoomMap(double factor, float x, float y);
  void updateRoute();
  void surprise();
  void travel();
  void showClassicScene(int index);

  // wormhole mouth of the shown system
  std::string wormLabel() const;
  void drawLocalWormhole(Canvas& canvas);
  void reserveWormholeLabel();

  // screens
  void drawScreen(Canvas& canvas);
  void drawButtons(Canvas& canvas);
  bool listPage() const;  // its buttons scroll
  bool screenTouch(const MotionEvent& event);
  void sliderReleased();
  bool leavePage();
  void onTitleUi(int id);
  void onOptionsUi(int id);
  void onSavesUi(int id);
  void setTrails(bool on);
  void deleteAllSaves();
  void deleteSlot(SaveSlot slot);
  void slotDeleted();
  void setSlider(int id, float x);
  Btn& topBack(std::string_view label);
  void drawScreenTop(Canvas& canvas, std::string_view title);
  bool landscape() const;
  void buildTitleUi();
  void drawTitle(Canvas& canvas);
  void buildCreateUi();
  void drawCreate(Canvas& canvas);
  void regenPreview();
  bool onCreateUi(int id);
  std::string previewStats() const;
  void buildOptionsUi();
  void buildKeysUi();
  std::string keysTitle() const;
  std::string keysSubtitle() const;
  void buildSavesUi();
  void drawUpgrade(Canvas& canvas);
  void buildGuideUi();
  void drawGuide(Canvas& canvas);
  void guideScan();
  RectF pauseBounds() const;
  bool gamePauseTouch(const MotionEvent& event);
  void drawGamePauseMenu(Canvas& canvas);

  // controls of the system view
  void buildUi();
  void drawUi(Canvas& canvas);
  void timeRow(const RectF& row);
  void powerRow(const RectF& row);
  bool pcHints() const { return input->mouseInUse(); }  // speak of clicks and the wheel
  std::string_view hintFor(int tool) const;
  void resetScene();
  void pickTool(int tool);
  void stepType(int step);
  void stepMass(double factor);
  void stepSpeed(int step);
  void scaleSelected(double factor);
  void toggleSound();
  void onMenuUi(int id);
  bool menuTouch(const MotionEvent& event);
  void buildMenu();
  void drawMenu(Canvas& canvas);
  void drawPowerCard(Canvas& canvas, const Btn& card, bool pressed) override;
  void drawHelp(Canvas& canvas);
  void buildBodyPanel();
  void drawBodyPanel(Canvas& canvas);
  void bodyAction(int action);
  void leaveRoomFor(const RectF& panel);
  void feed(const BodyPtr& hole);

  // frame
  int tickSimulation();
  void advance();
  void followCamera();
  void drawSystem(Canvas& canvas);

  // touch
  void touchDown(float x, float y);
  void touchMove(float x, float y);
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
  void computePrediction(const Body* excluded, double x, double y, double vx, double vy);

  // the layers of the system view
  void drawRemnants(Canvas& canvas);
  void drawMoonDiscs(Canvas& canvas);
  void drawTrails(Canvas& canvas);
  void drawParticles(Canvas& canvas);
  void drawStormsBack(Canvas& canvas);
  void drawBodies(Canvas& canvas);
  void drawStormsFront(Canvas& canvas);
  void drawShocks(Canvas& canvas);
  void drawBlasts(Canvas& canvas);
  void drawEffects(Canvas& canvas);
  void drawWell(Canvas& canvas);
  void drawAim(Canvas& canvas);

  void drawCometTails(Canvas& canvas);
  void drawVisitorMarks(Canvas& canvas);
  void drawOrbitGuides(Canvas& canvas);
  void drawFallStream(Canvas& canvas, const Body& body);
  void drawStarBody(Canvas& canvas, const Body& body, float x, float y, float r);
  void drawPlanetBody(Canvas& canvas, Body& body, float x, float y, float r);
  void drawSelection(Canvas& canvas, float x, float y, float r);
  bool labelHere(const Body& body, float r) const;
  void drawBodyLabel(Canvas& canvas, const Body& body, float x, float y, float r);
  void drawPrediction(Canvas& canvas, float radius, Argb color);
  void drawPlacement(Canvas& canvas);
  void drawPlacementLabel(Canvas& canvas, const Scene::Centre& centre, double risk, Argb color, float gx,
                          float gy, float ghost);

  // what physics asks and tells
  void bodyGone(const Body& gone, const BodyPtr& heir) override;
  void bodyStruck(const Body& body) override;
  bool railed(const Body& craft) const override;
  void visitorImpact(Body& visitor, Body& into) override;
  void worldsCollide(Body& heavy, Body& light, double speed) override;
  void lifeWiped(Body& world) override;
  void announced(const std::string& text) override;

  AmbientMusic music;
  std::unique_ptr<TitleGalaxy> titleGalaxy;
  Guidebook guidebook;
  int64_t nextGuideScanMs = 0;
  ScaleGestureDetector scaleDetector;
  float lastFocusX = 0, lastFocusY = 0;
  int64_t lastTickMs = -1;
  std::vector<BodyPtr> lightSources, drawList;
  Paint linePaint, routePaint;  // dashed
  Path path;
};
