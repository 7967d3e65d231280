// The generated surface of a planet: ovals of land, sea and light, clouds, bands, caps. It is drawn, and it
// also decides where a world has land and sea, so it is regenerated from the body's seed bit for bit.
// Angles are radians, sizes fractions of the planet's radius.
#pragma once

#include <array>
#include <cstdint>

#include "gfx/color.h"

struct BodyLook {
  static constexpr int MAX_FEATURES = 160, MAX_CLOUDS = 40, MAX_BANDS = 40;
  enum FeatureKind : uint8_t { SURFACE, GLOWING, CITY_LIGHT, BIO_GLOW };

  struct Oval {
    float lon = 0, lat = 0;  // positive latitudes are drawn below the centre
    float size = 0;          // half-width
    float aspect = 0;        // height to width
    Argb color = 0;
  };
  struct Feature : Oval {
    FeatureKind kind = SURFACE;
    bool land = false;    // for the zone rule
    bool marked = false;  // land of zone 2
    // The five lobes of a large land mass on a living or wet world, in its own axes.
    std::array<float, 5> lobeX{}, lobeY{}, lobeW{}, lobeH{};
  };
  struct Band {
    float lat = 0, width = 0;
    Argb color = 0;
  };

  std::array<Feature, MAX_FEATURES> features;
  std::array<Oval, MAX_CLOUDS> clouds;
  std::array<Band, MAX_BANDS> bands;
  int featCount = 0, cloudCount = 0, bandCount = 0;

  Argb atmosphere = 0;  // RGB of glow and rim, 0 none
  Argb baseColor = 0;
  Argb ringColor = 0;
  Argb capColor = 0;  // 0 no polar caps
  float capLat = 1.2f;
  float tilt = 0;        // of the ring plane, degrees
  bool allLand = false;  // a point on no land feature has defaultZone instead of 0
  bool wet = false;
  bool lobed = false;
  int defaultZone = 2;
};
