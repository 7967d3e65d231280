// The root view's state by area, as plain records: resetting an area is one assignment.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "gfx/bitmap.h"
#include "gfx/paint.h"
#include "sandbox/tool_ids.h"
#include "world/bodies/body.h"
#include "world/galaxy/galaxy.h"

// Where the star-system view looks.
struct Camera {
  static constexpr int GLIDE = 26;  // frames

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

struct Tools {
  int tool = ToolId::WATCH;
  bool toolOnSelected = false;
  std::vector<int> recentTools{ToolId::PLANET,    ToolId::STAR,   ToolId::FLING,
                               ToolId::SUPERNOVA, ToolId::COMETS, ToolId::NOVA};

  // What new bodies are.
  double newMoonMass = 0.05, newPlanetMass = 6, newStarMass = 20000;
  int planetPick = 0;  // 0 random, else 1-based in Body::PICK_TYPES
  int starKind = 2;    // an index into SimView::STAR_CHOICES

  // The aim of this touch.
  BodyPtr aimed, anchor, placeParent;
  bool anchored = false, placeActive = false;
  double placeX = 0, placeY = 0, placeOffX = 0, placeOffY = 0;
};

// The galaxy map. Its plane is the galaxy's, turned by an angle that follows the galaxy's clock.
struct MapState {
  double panX = 0, panY = 0;  // point of the turned plane at the view's centre
  double zoom = 1;            // pixels per galaxy unit
  Galaxy::StarSys* selected = nullptr;
  std::vector<int> route;  // from the shown system to the selected one; empty when there is none
  const Galaxy::StarSys *routeFrom = nullptr, *routeTo = nullptr;
  bool routeStale = true;  // the lanes have changed
  RectF card;
  float cardInset = 0;  // room at its top for buttons, above what it says of the star
};

// The mouth of a wormhole in the shown system. It attracts nothing and is placed anew at each visit.
struct WormMouth {
  BodyPtr body;
  const Galaxy::StarSys* system = nullptr;     // that it was placed for
  double distance = 0, radius = 0, angle = 0;  // from the stars' common centre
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
  void renewPreview();
};

// Where the controls over the star-system view leave room, as last laid out.
struct Hud {
  RectF panelRect;
  float toastTop = 0;  // below what a civilization's interface shows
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
