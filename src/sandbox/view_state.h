// The root view's state by area, as plain records: resetting an area is one assignment.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "gfx/bitmap.h"
#include "gfx/paint.h"
#include "world/body.h"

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

// What the player has set; options_store reads and writes them.
struct Options {
  float volMaster = 1, volMusic = 0.8f, volSfx = 0.8f;
  bool musicAudible = true, sfxAudible = true;
  bool trailsOn = true, labelsOn = true, windOn = true, fpsOn = false;
  int quality = 1;  // 0 Fast, 1 Balanced, 2 Precise
};

// Stars and nebulae behind everything, made for the view's size.
struct Backdrop {
  struct Star {
    float x, y, size, phase;
    Argb rgb;
  };
  struct Nebula {
    float x, y, r;
    Shader shader;
  };
  std::vector<Star> stars;
  std::vector<Nebula> nebulae;
  Shader vignette;
  BitmapPtr tile;  // the nebulae, cached
  Argb tileColor = 0;
  int tileW = 0, tileH = 0;
};
