// The root view's state by area, as plain records: resetting an area is one assignment.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "gfx/bitmap.h"
#include "gfx/paint.h"
#include "world/bodies/body.h"
#include "world/catalogue/lore.h"
#include "world/galaxy/galaxy.h"

// Where the star-system view looks.
struct Camera {
  double camX = 0, camY = 0;  // world point at the centre
  double zoom = 1;            // pixels per world unit
  float shiftX = 0;           // moves the whole scene clear of panels
  bool follow = false;
  BodyPtr lastFollowed;
  int camGlide = 0;  // frames left of the glide to the selected body
  float followOffX = 0, followOffY = 0;
  int width = 0, height = 0;  // of the view

  float wx(double x) const { return float((x - camX) * zoom + width / 2.0 + shiftX); }
  float wy(double y) const { return float((y - camY) * zoom + height / 2.0); }
  double sxToWorld(float sx) const { return camX + (sx - width * 0.5 - shiftX) / zoom; }
  double syToWorld(float sy) const { return camY + (sy - height * 0.5) / zoom; }
};

// One touch, from down to up.
struct Touch {
  float downX = 0, downY = 0, lastX = 0, lastY = 0;
  bool dragged = false;  // moved more than 10 units of density
  bool pinching = false;
  int64_t lastTapMs = INT64_MIN / 2;
};

struct Tools {
  int tool = 0;  // an index into MODE_NAMES
  bool toolOnSelected = false;
  std::vector<int> recentTools{2, 4, 1, 10, 5, 11};

  // What new bodies are.
  double newMoonMass = 0.05, newPlanetMass = 6, newStarMass = 20000;
  int planetPick = 0;  // 0 random, else 1-based in Body::PICK_TYPES
  int starKind = 2;

  // The aim of this touch.
  BodyPtr aimed, anchor, placeParent;
  bool anchored = false, placeActive = false;
  double placeX = 0, placeY = 0, placeOffX = 0, placeOffY = 0;
  std::array<float, 400> predPoints{};  // x and y of up to 200 points
  int predCount = 0;
};

// The galaxy map. Its plane is the galaxy's, turned by an angle that follows the galaxy's clock.
struct MapState {
  double panX = 0, panY = 0;  // point of the turned plane at the view's centre
  double zoom = 1;            // pixels per galaxy unit
  float cos = 1, sin = 0;     // of the turn, renewed before each use
  Galaxy::StarSys* selected = nullptr;
  std::vector<int> route;  // from the shown system to the selected one; empty when there is none
  const Galaxy::StarSys *routeFrom = nullptr, *routeTo = nullptr;
  bool routeStale = true;  // the lanes have changed
  RectF card;
  float cardInset = 0;  // room at its top for buttons, above what it says of the star

  // Lanes by length, for their widths; kept while their number stays.
  int measuredLanes = -1;
  double medianLane = 1;
  std::vector<bool> longLanes;
  std::vector<float> lines, longLines;  // x and y of both ends, reused in each frame
};

// The mouth of a wormhole in the shown system. It attracts nothing and is placed anew at each visit.
struct WormMouth {
  BodyPtr body;
  const Galaxy::StarSys* system = nullptr;     // that it was placed for
  double distance = 0, radius = 0, angle = 0;  // from the stars' common centre
};

// The full-screen menus and their pages.
struct Screens {
  int returnTo = 1;      // where Back leaves the create-galaxy page
  int upgradeSlot = -1;  // waits for the player to confirm its conversion
  bool singleplayer = false;
  bool credits = false, keys = false, optionsFromPause = false;
  bool dragging = false;
  float listScroll = 0, listScrollMax = 0;
  RectF listRect;
  int armedSlot = -1;  // for deletion by a second tap
  int64_t armedAt = 0, allArmedAt = 0, quitArmedAt = 0;
};

// The guidebook's rows, kept until the guide or the list's width changes.
struct GuideRow {
  enum Kind { HEAD, FOUND, UNKNOWN, MORE };
  Kind kind = HEAD;
  int icon = 0;
  std::string title, text, info;
  std::vector<std::string> lines;  // of the text
  float height = 0;
};
struct Guidebook {
  int64_t serial = -1;
  int revision = -1;
  float width = 0, height = 0;
  std::vector<GuideRow> rows;
};

// What the next galaxy will be.
struct NewGalaxy {
  std::string name;
  int type = 0, stars = 330, lifePercent = 33, lanes = 1;
  int64_t seed = 1;
  int hazard = 3;  // a step of Galaxy::HAZ_STEPS
  int species = 1;
  bool revealMap = false, computerCivs = true;
  bool creative = true;

  std::shared_ptr<Galaxy> preview;
  bool stale = true;  // the settings have changed since the preview was built
  RectF previewRect;
};

struct PauseMenu {
  bool wasPaused = false;  // before it opened
  int pressed = -1;
};

// The controls over the star-system view, laid out anew in every frame.
struct Hud {
  Shader topShade;
  float topShadeH = 0;
  RectF panelRect;
  float toastTop = 0;   // below what a civilization's interface shows...
  float toastRoom = 0;  // ...and left of its panel
  int64_t resetArmedAt = 0;
  float soundRestoreVolume = 1;

  // powers menu
  RectF menuRect, menuListRect;
  int menuBase = 0;  // buttons registered before its own
  float menuScroll = 0, menuScrollMax = 0;

  // body panel
  BodyPtr panelBody, statsBody;
  bool panelShown = false;
  int statsFrame = 0;
  std::vector<std::string> stats, statLines, loreLines;
  std::vector<Lore::Res> chips;
  float headerTop = 0, loreTop = 0, statsTop = 0, chipsTop = 0, contentRight = 0;
};

// What the player has set; options_store reads and writes them.
struct Options {
  float volMaster = 1, volMusic = 0.8f, volSfx = 0.8f;
  bool musicAudible = true, sfxAudible = true;
  bool trailsOn = true, labelsOn = true, windOn = true, fpsOn = false;
  int quality = 1;  // 0 Fast, 1 Balanced, 2 Precise

  // What happens to time at a civilization's events: news, warnings and crises.
  enum EventAction : int { NOTIFY, SLOW_DOWN, PAUSE };
  static constexpr std::array<int, 3> EVENT_DEFAULTS{NOTIFY, NOTIFY, SLOW_DOWN};
  std::array<int, 3> eventActions = EVENT_DEFAULTS;
};
