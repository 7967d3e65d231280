// The generated surface of a planet: ovals of land, sea and light, clouds, bands, caps. It is drawn, and it
// also decides where a world has land and sea, so it is regenerated from the body's seed bit for bit.
// Angles are radians, sizes fractions of the planet's radius.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "gfx/color.h"

struct Body;

struct Surface {
  enum FeatureKind : uint8_t { SURFACE, GLOWING, CITY_LIGHT, BIO_GLOW };

  struct Oval {
    float lon, lat;  // positive latitudes are drawn below the centre
    float rx, ry;
  };
  // The outline of a large land mass or cloud: a core and five lobes around it.
  using Mass = std::array<Oval, 6>;

  struct Feature {
    float lon, lat;
    float size;    // half-width
    float aspect;  // height to width
    Argb color;
    FeatureKind kind = SURFACE;
    bool land = false;    // for the zone rule
    bool marked = false;  // land of zone 2
    int16_t mass = -1;    // in masses; -1: a plain oval
  };
  struct Band {
    float lat, width;
    Argb color;
  };

  std::vector<Feature> features, clouds;
  std::vector<Mass> masses;
  std::vector<Band> bands;

  Argb atmosphere = 0;  // RGB of glow and rim, 0 none
  Argb baseColor = 0;
  Argb ringColor = 0;
  Argb capColor = 0;  // 0 no polar caps
  float capLat = 1.2f;
  float tilt = 0;        // of the ring plane, degrees
  bool allLand = false;  // a point on no land feature has defaultZone instead of 0
  bool wet = false;
  bool lobed = false;  // large features have masses
  int defaultZone = 2;

  static Surface& of(Body& body);  // built on its first use
  static std::shared_ptr<Surface> build(const Body& body);
  static bool hasWater(Body& body) { return of(body).wet; }
  // 0 sea or outside, 1 plain land, 2 marked land.
  static int zoneAt(Body& body, float lon, float lat);
  static bool isLand(Body& body, float lon, float lat);
};
