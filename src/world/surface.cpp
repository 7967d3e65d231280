// Generation of surfaces and the land-or-sea rule over them. Building sites and cities are placed by it on
// every machine, so the order of draws and each rounding are fixed. Draws stand in braces, which C++
// evaluates from left to right.
#include "world/surface.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "world/bodies/body.h"
#include "world/random.h"

namespace {

using Color::withAlpha;

// These features are made first, and markLand and climate know them by index alone. Nothing may be
// added ahead of them.
constexpr int DESERT_DUNES = 14, BIO_PATCHES = 26;
// markLand recognises islands by these exact values, alpha included.
constexpr Argb ISLAND_GREEN = 0xFF4F8A3E, ISLAND_SAND = 0xFFC8B07A;
// Entries 3 and 4 are the dry ones, which markLand marks. The order matters for that and for the
// draw that picks a colour.
constexpr std::array<Argb, 6> TERRAN_LAND{0xFF3E7D3A, 0xFF4F8A3E, 0xFF6E8A45,
                                          0xFF8A7048, 0xFFB59A62, 0xFF2F6A34};

Argb light(Argb color, int alpha) { return withAlpha(Color::lighten(color), alpha); }
Argb dark(Argb color, float k, int alpha) { return withAlpha(Color::darkenTo(color, k), alpha); }

template <typename Channel>
Argb perChannel(Channel&& f) {
  // The function gets the shift of red, green and blue in turn. Its results are cut to whole
  // numbers, and alpha stays 0.
  Argb out = 0;
  for (int shift : {16, 8, 0}) out |= (Argb(int(f(shift))) & 0xFF) << shift;
  return out;
}

float channel(Argb color, int shift) { return float(color >> shift & 0xFF); }

// At t = 0 this is a, at 1 it is b. The result has no alpha, which is what recolour expects.
Argb mix(Argb a, Argb b, float t) {
  return perChannel([=](int s) { return std::fma(channel(a, s), 1 - t, channel(b, s) * t); });
}

float luminance(Argb c) {
  return std::fma(channel(c, 0), 0.11f, std::fma(channel(c, 16), 0.3f, channel(c, 8) * 0.59f));
}

// A fixed noise value in 0..1 for a feature and a purpose.
float hash(int i, int k) {
  // The second number separates purposes: outlines use 1 to 5 and the same plus 10, 20 and 30,
  // while climate uses 51 and 52. Reusing one would tie two traits together.
  const double v = std::sin(std::fma(double(i), 12.9898, double(k) * 78.233)) * 43758.5453;
  return float(v - std::floor(v));
}

// The land-mass outlines depend on the look alone, so they are worked out once.
Surface::Mass massOf(int index, float lon, float lat, float size, float aspect) {
  Surface::Mass mass;
  // One oval at 82% of the size covers the middle, and five more around it make the outline
  // uneven.
  mass[0] = {lon, lat, size * 0.82f, (size * aspect) * 0.82f};
  // A step in longitude covers less ground towards the poles, so it is divided by the cosine of
  // the latitude. The floor of 0.2 limits the stretch: at latitude 1.45 the cosine is only about
  // 0.12.
  const float cl = std::max(float(std::cos(double(lat))), 0.2f);
  for (int k = 1; k <= 5; ++k) {
    const float theta = hash(index, k) * 6.2832f;
    // The outer ovals lie 0.45 to 0.8 of the size from the middle, with half-widths of 0.32 to 0.7
    // of it, so they vary in how far they reach out.
    const float d = size * std::fma(hash(index, k + 10), 0.35f, 0.45f);
    const float c = float(std::cos(double(theta))), s = float(std::sin(double(theta)));
    const float rx = size * std::fma(hash(index, k + 20), 0.38f, 0.32f);
    mass[size_t(k)] = {lon + (d * c) / cl, std::fma(d * s, aspect, lat), rx,
                       aspect * (std::fma(hash(index, k + 30), 0.6f, 0.7f) * rx)};
  }
  return mass;
}

// Fills a surface from one stream of draws. Each draw shifts all later ones, so adding, dropping
// or reordering one changes everything made after it. The order of features matters as well,
// because zoneAt lets the latest land feature decide.
struct Maker {
  const Body& body;
  Surface& look;
  Random rng;
  Argb tone = body.color;

  float unit() { return rng.nextFloat(); }
  float longitude() { return unit() * 6.2832f; }
  float between(float lo, float hi) { return std::fma(unit(), hi - lo, lo); }
  int below(int n) { return rng.nextInt(n); }
  bool coin() { return rng.nextBoolean(); }
  void feature(const Surface::Feature& f) { look.features.push_back(f); }
  void cloud(const Surface::Feature& f) { look.clouds.push_back(f); }

  void rocky() {
    // The count is drawn once, before the loop, and gives five to nine patches.
    for (int n = below(5) + 5; n > 0; --n)
      feature({longitude(), between(-1.1f, 1.1f), between(0.18f, 0.42f), between(0.6f, 1),
               dark(tone, 0.7f, 0x60)});
    for (int m = below(10) + 12; m > 0; --m) {
      const float lon = longitude();
      const float lat = between(-1.3f, 1.3f);
      const float s = between(0.04f, 0.13f);
      // The same spot twice: a light disc 1.3 times as wide, then a dark one over it, which leaves
      // a bright rim.
      feature({lon, lat, s * 1.3f, 1, light(tone, 0x40)});
      feature({lon, lat, s, 1, dark(tone, 0.5f, 0x90)});
    }
  }

  void desert() {
    look.atmosphere = 0xFFC890;
    for (int j = 0; j < DESERT_DUNES; ++j) {
      // Odd dunes are dark, and markLand marks the same odd ones.
      feature({longitude(), between(-1.2f, 1.2f), between(0.22f, 0.5f), between(0.3f, 0.6f),
               j % 2 ? dark(tone, 0.72f, 0x48) : light(tone, 0x30)});
    }
    for (int j = 0; j < 3; ++j)
      feature({longitude(), between(-0.8f, 0.8f), between(0.3f, 0.5f), between(0.05f, 0.08f),
               dark(tone, 0.42f, 0x90)});
    for (int j = 0; j < 6; ++j)
      feature({longitude(), between(-1.2f, 1.2f), between(0.04f, 0.09f), 1, dark(tone, 0.55f, 0x70)});
    // Half of the deserts end here, without the two polar spots. It is the last draw of this
    // method, so leaving early shifts nothing.
    if (!coin()) return;
    feature({0, 1.45f, 0.4f, 1, 0xC8FFFFFF});
    feature({2, -1.48f, 0.3f, 1, 0xB0FFFFFF});
  }

  void ocean() {
    look.atmosphere = 0x7FC8FF;
    for (int j = 0; j < 8; ++j)
      feature({longitude(), between(-1, 1), between(0.2f, 0.4f), between(0.6f, 1), light(tone, 0x28)});
    for (int g = below(6) + 5; g > 0; --g) {
      const float lon = longitude();
      const float lat = between(-0.9f, 0.9f);
      // Three islands scattered closely about a shared centre form a group.
      for (int j = 0; j < 3; ++j) {
        feature({lon + between(-0.08f, 0.08f), lat + between(-0.08f, 0.08f), between(0.04f, 0.09f), 1,
                 coin() ? ISLAND_GREEN : ISLAND_SAND});
      }
    }
    feature({0, 1.48f, 0.3f, 1, 0xD0FFFFFF});
    feature({1, -1.5f, 0.25f, 1, 0xC0FFFFFF});
    for (int j = 0; j < 16; ++j) {
      // The sum raises alpha from 0x90 to at most 0xCF, so it can't overflow into the colour.
      cloud({longitude(), between(-1.2f, 1.2f), between(0.1f, 0.26f), between(0.3f, 0.7f),
             0x90FFFFFF + (Argb(below(64)) << 24)});
    }
  }

  void terran() {
    look.atmosphere = 0x7FB8FF;
    for (int k = below(3) + 4; k > 0; --k) {
      const float lon = longitude();
      const float lat = between(-0.9f, 0.9f);
      // Six to ten overlapping patches about one centre make up a continent.
      for (int b = below(5) + 6; b > 0; --b) {
        feature({lon + between(-0.7f, 0.7f), lat + (unit() - 0.5f), between(0.25f, 0.5f), between(0.6f, 1),
                 TERRAN_LAND[size_t(below(6))]});
      }
      for (int j = 0; j < 5; ++j) {
        // City lights have a kind of their own, so markLand never takes them for land.
        feature({lon + between(-0.3f, 0.3f), lat + between(-0.2f, 0.2f), 0.018f, 1, 0xFFFFD890,
                 Surface::CITY_LIGHT});
      }
    }
    feature({0, 1.45f, 0.45f, 1, 0xF0FFFFFF});
    feature({2, -1.45f, 0.42f, 1, 0xF0FFFFFF});
    for (int j = 0; j < 20; ++j) {
      cloud({longitude(), between(-1.25f, 1.25f), between(0.08f, 0.24f), between(0.25f, 0.6f),
             0x90FFFFFF + (Argb(below(80)) << 24)});
    }
  }

  void ice() {
    for (int j = 0; j < 10; ++j)
      feature({longitude(), between(-1.2f, 1.2f), between(0.15f, 0.35f), between(0.5f, 1), 0x386A8AB0});
    for (int j = 0; j < 10; ++j)
      feature({longitude(), between(-1.1f, 1.1f), between(0.3f, 0.6f), between(0.03f, 0.06f), 0x904A6A98});
    feature({0, 1.45f, 0.5f, 1, 0xE0FFFFFF});
  }

  void lava() {
    look.atmosphere = 0xFF5A20;
    // Replaces the body's own colour, which build has set beforehand.
    look.baseColor = Color::darkenTo(tone, 0.28f);
    for (int j = 0; j < 10; ++j)
      feature({longitude(), between(-1.2f, 1.2f), between(0.2f, 0.4f), between(0.5f, 1), 0x70100808});
    for (int j = 0; j < 9; ++j) {
      feature({longitude(), between(-1.1f, 1.1f), between(0.2f, 0.5f), between(0.07f, 0.14f), 0xFFFF7A20,
               Surface::GLOWING});
    }
    for (int j = 0; j < 16; ++j) {
      feature({longitude(), between(-1.2f, 1.2f), between(0.03f, 0.08f), 1, coin() ? 0xFFFFC040 : 0xFFFF6010,
               Surface::GLOWING});
    }
  }

  void toxic() {
    look.atmosphere = 0xD4F06A;
    for (int j = 0; j < 18; ++j) {
      feature({longitude(), between(-1.2f, 1.2f), between(0.3f, 0.6f), between(0.18f, 0.35f),
               j % 2 ? dark(tone, 0.7f, 0x50) : light(tone, 0x45)});
    }
    for (int j = 0; j < 10; ++j)
      cloud({longitude(), between(-1.2f, 1.2f), between(0.2f, 0.4f), between(0.25f, 0.5f), 0x50FFF4C8});
  }

  void giant(bool icy) {
    // Bands are laid from one pole to the other. Each is at least 0.08 wide, so 38 are enough to
    // cover the range of 3.
    for (float lat = -1.5f; lat < 1.5f && look.bands.size() < 40;) {
      const float w = between(0.08f, 0.24f);
      Argb color;
      if (coin()) {
        // Only dark bands take this second draw, so the coin must come before it.
        const float k = between(0.65f, 0.85f);
        color = dark(tone, k, icy ? 0x22 : 0x70);
      } else {
        color = light(tone, icy ? 0x18 : 0x45);
      }
      look.bands.push_back({lat, w, color});
      const float gap = between(0, 0.06f);
      lat = lat + (w + gap);
    }
    const int storms = icy ? 1 : below(3) + 2;
    for (int i = 0; i < storms; ++i) {
      const float lon = longitude();
      const float lat = between(-0.7f, 0.7f);
      // The first storm is the large one.
      const float size = i == 0 ? between(0.14f, 0.22f) : between(0.05f, 0.1f);
      Argb color = light(tone, 0xA0);
      if (icy)
        color = dark(tone, 0.5f, 0x70);
      else if (i == 0 && coin())
        color = 0xA0B04A30;
      feature({lon, lat, size, 0.55f, color});
    }
    // An atmosphere is a colour without alpha, so the alpha of the lightened tone is removed.
    look.atmosphere = icy ? 0x9FF0FF : Color::lighten(tone) & 0xFFFFFF;
  }

  void bio() {
    static constexpr Argb PALETTE[3][5]{{0xFF1F6B2A, 0xFF2E8A36, 0xFF4FA83A, 0xFF7BC043, 0xFF16502A},
                                        {0xFF5A2A7A, 0xFF7A3A9A, 0xFF9A50B8, 0xFF3A1A5A, 0xFFB070D0},
                                        {0xFF0F6A6A, 0xFF1A8A7A, 0xFF3AB09A, 0xFFB0A030, 0xFF0A4A50}};
    static constexpr Argb BASE[3]{0xFF1D5A3A, 0xFF2A2050, 0xFF0D4A58}, AIR[3]{0x80FFB0, 0xD090FF, 0x70F0E0};
    static constexpr Argb GLOW[3]{0xFF7CFFB0, 0xFFFF70E8, 0xFF60F0FF};
    // One draw picks the palette, ground, air and glow together, so they match.
    const int v = below(3), home = body.homeStyle;
    const bool aquatic = home == 1, robotic = home == 2;
    look.baseColor = BASE[v];
    look.atmosphere = AIR[v];

    // The home style changes the size of the patches but not the number of draws, so their places
    // and colours stay the same for a given seed. Smaller patches leave more sea.
    const float lo = aquatic   ? 0.21f
                     : robotic ? 0.55f
                               : 0.38f,
                hi = aquatic   ? 0.38f
                     : robotic ? 0.85f
                               : 0.64f;
    for (int j = 0; j < BIO_PATCHES; ++j) {
      Surface::Feature f{longitude(), between(-1.25f, 1.25f), between(lo, hi), between(0.5f, 1),
                         PALETTE[v][below(5)]};
      // Alpha runs from 0xD0 to 0xFF.
      f.color = withAlpha(f.color, 0xD0 + below(48));
      feature(f);
    }
    // This count differs by home style, so from here on the draws of the styles part ways.
    const int rough = robotic ? 14 : aquatic ? 2 : 5;
    for (int j = 0; j < rough; ++j) {
      // On robotic worlds every third area, starting with the first, has the rusty colour.
      const Argb color = !robotic ? 0xE67A6E60 : j % 3 ? 0xE68A8478 : 0xE69A6A48;
      feature({longitude(), between(-1.1f, 1.1f), robotic ? between(0.4f, 0.65f) : between(0.1f, 0.2f),
               between(0.4f, 0.9f), color});
      // Set here because markLand turns only marked features into land once past the patches.
      look.features.back().marked = true;
    }
    for (int j = 0; j < 14; ++j) {
      feature(
          {longitude(), between(-1.1f, 1.1f), between(0.03f, 0.07f), 1, light(PALETTE[v][below(5)], 0x90)});
    }
    for (int j = 0; j < 40; ++j)
      feature({longitude(), between(-1.2f, 1.2f), between(0.012f, 0.03f), 1, GLOW[v], Surface::BIO_GLOW});
    for (int j = 0; j < 18; ++j) {
      cloud({longitude(), between(-1.2f, 1.2f), between(0.08f, 0.22f), between(0.25f, 0.6f),
             withAlpha(v == 1 ? 0xE8D8FF : 0xE8FFF0, 0x70 + below(80))});
    }
  }

  // For comets and for types that build has no case for.
  void plain() {
    for (int j = 0; j < 5; ++j)
      feature({longitude(), between(-1, 1), between(0.2f, 0.4f), 1, dark(tone, 0.6f, 0x80)});
  }

  void caps() {
    // Has a generator of its own, so the caps don't depend on how many draws the surface took.
    Random caps(body.seed ^ 0x1CE);
    const int type = body.type;
    if (type == World::OCEAN || type == World::TERRAN || (type == World::BIO && body.homeStyle != 2)) {
      // Caps begin at latitudes from 1.12 to 1.3 here, and from 1.3 to 1.42 on the rocky and
      // desert worlds below, of which about half have any.
      look.capColor = 0xE6EEF4F8;
      look.capLat = std::fma(caps.nextFloat(), 0.18f, 1.12f);
    } else if (type <= World::DESERT && caps.nextFloat() < 0.5f) {
      look.capColor = 0xB4F2EEE8;
      look.capLat = std::fma(caps.nextFloat(), 0.12f, 1.3f);
    }
  }
};

// Decides which features are land and which of those are marked. It goes by the index and the
// exact colour that Maker gave them, so it must run before climate recolours anything.
void markLand(Surface& look, int type) {
  auto& features = look.features;
  look.lobed = World::isMild(type);
  look.wet = look.lobed;
  look.allLand = !look.wet;
  // The zone where no land feature lies, used only when allLand is set: 1 on deserts, whose dark
  // dunes then stand out as 2, and 2 elsewhere.
  look.defaultZone = type == World::DESERT ? 1 : 2;
  for (size_t i = 0; i < features.size(); ++i) {
    auto& f = features[i];
    const bool surface = f.kind == Surface::SURFACE;
    if (type == World::DESERT && i < DESERT_DUNES) {
      f.land = true;
      f.marked = i % 2 == 1;
    } else if (type == World::OCEAN) {
      f.land = surface && (f.color == ISLAND_GREEN || f.color == ISLAND_SAND);
      f.marked = f.land && f.color == ISLAND_SAND;
    } else if (type == World::TERRAN) {
      f.land = surface && std::find(TERRAN_LAND.begin(), TERRAN_LAND.end(), f.color) != TERRAN_LAND.end();
      f.marked = f.land && (f.color == TERRAN_LAND[3] || f.color == TERRAN_LAND[4]);
    } else if (type == World::BIO) {
      // All patches are land; after them only the rough areas marked by Maker are.
      f.land = i < BIO_PATCHES ? surface : f.marked;
    }
  }
}

// Grass to forest to grey heights from the equator to the poles, with a belt of desert between.
Argb climateColor(int i, float lat, float desertWeight) {
  constexpr Argb GRASS = 0x2C6A3A, MEADOW = 0x5A8A48, FOREST = 0x36603F, HEIGHTS = 0x8E9C88, SAND = 0xBBA567;
  // Noise moves the latitude by up to 0.1 either way, so that the zones have no straight borders.
  // At t = 0.3 the colour is halfway from GRASS to MEADOW; from 1 on it is HEIGHTS.
  const float t = std::fma(hash(i, 51) - 0.5f, 0.2f, std::fabs(lat));
  Argb ground = HEIGHTS;
  if (t < 0.2f)
    ground = GRASS;
  else if (t < 0.4f)
    ground = mix(GRASS, MEADOW, (t - 0.2f) / 0.2f);
  else if (t < 0.7f)
    ground = mix(MEADOW, FOREST, (t - 0.4f) / 0.3f);
  else if (t < 1)
    ground = mix(FOREST, HEIGHTS, (t - 0.7f) / 0.3f);
  // The belt is strongest at t = 0.42 and falls to about 0.37 of that at 0.55, where d is 1.
  const float d = (t - 0.42f) / 0.13f;
  const float belt = float(std::exp(-(double(d) * double(d))));
  // Each feature takes 0.25 to 1 of the belt by its own noise. The limit of 0.85 lets some of the
  // ground show through.
  const float m = std::min(desertWeight * (std::fma(hash(i, 52), 0.75f, 0.25f) * belt), 0.85f);
  return mix(ground, SAND, m);
}

void climate(Surface& look, int type) {
  auto& features = look.features;
  // Keeps the feature's alpha; the new colour must come without one, or the two would be joined.
  const auto recolour = [](Surface::Feature& f, Argb rgb) { f.color = (f.color & 0xFF000000) | rgb; };
  if (type == World::OCEAN || type == World::TERRAN) {
    for (size_t i = 0; i < features.size(); ++i) {
      auto& f = features[i];
      // Marked features keep their sandy colours. On oceans the desert belt has about a third of
      // its strength.
      if (f.land && !f.marked) recolour(f, climateColor(int(i), f.lat, type == World::OCEAN ? 0.35f : 1.0f));
    }
  }
  if (type != World::BIO) return;

  // A living world keeps its own colours, brightest at the equator.
  const std::span patches(features.data(), std::min(features.size(), size_t(BIO_PATCHES)));
  std::vector<Argb> colors;
  for (const auto& f : patches) {
    const Argb rgb = f.color & 0xFFFFFF;
    // Gathers the distinct colours that this world's patches really drew, which may be fewer than
    // its palette holds.
    if (f.land && !f.marked && colors.size() < 8 &&
        std::find(colors.begin(), colors.end(), rgb) == colors.end()) {
      colors.push_back(rgb);
    }
  }
  // Blending needs a neighbour for each colour.
  if (colors.size() < 2) return;
  // Stable, so colours of equal brightness keep the order in which they were first found.
  std::stable_sort(colors.begin(), colors.end(), [](Argb a, Argb b) { return luminance(a) > luminance(b); });
  const float n = float(colors.size());
  for (size_t j = 0; j < patches.size(); ++j) {
    auto& f = patches[j];
    if (!f.land || f.marked) continue;
    // With five colours, a patch at latitude 0.5 and middling noise gets t = 2, the third
    // brightest. Beyond a latitude of about 1 the darkest is reached.
    const float t = std::fma(hash(int(j), 51) - 0.5f, 0.35f, std::fabs(f.lat)) * (n - 1);
    // The upper limit keeps k + 1 inside the list: with five colours g is at most 3.999, so k is
    // 3.
    const float g = std::max(std::min(n - 1.001f, t), 0.0f);
    const size_t k = size_t(g);
    recolour(f, mix(colors[k], colors[k + 1], g - float(k)));
  }
}

void addMasses(Surface& look) {
  if (!look.lobed) return;
  const auto add = [&look](Surface::Feature& f, int index, float aspect) {
    // Small features and glowing ones get no outline; their mass stays unset and zoneAt tests them
    // as a single oval.
    if (f.size <= 0.06f || f.kind != Surface::SURFACE) return;
    // The index must be taken before the outline is appended.
    f.mass = int16_t(look.masses.size());
    look.masses.push_back(massOf(index, f.lon, f.lat, f.size, aspect));
  };
  for (size_t i = 0; i < look.features.size(); ++i) add(look.features[i], int(i), look.features[i].aspect);
  // Features number fewer than 100, so the added 100 keeps a cloud from repeating the outline
  // noise of a feature. Clouds are also a fifth flatter.
  for (size_t i = 0; i < look.clouds.size(); ++i)
    add(look.clouds[i], int(i) + 100, look.clouds[i].aspect * 0.8f);
}

// Whether the point lies in the oval on the plane that touches the sphere at the oval's centre.
struct Point {
  float lon;
  double sinLat, cosLat;

  // The sines of the point are worked out once, as one query may test it against many ovals.
  Point(float lon, float lat) : lon(lon), sinLat(std::sin(double(lat))), cosLat(std::cos(double(lat))) {}

  bool inOval(const Surface::Oval& o) const {
    const double sc = std::sin(double(o.lat)), cc = std::cos(double(o.lat));
    const double delta = double(lon - o.lon), cd = std::cos(delta);
    // A point a quarter turn or more away is on the far side, where the projection below would
    // fold it back into the oval. Longitudes need no wrapping, because only their sine and cosine
    // count.
    if (std::fma(sinLat, sc, cd * (cosLat * cc)) <= 0) return false;
    const double x = (cosLat * std::sin(delta)) / double(o.rx);
    const double y = std::fma(sinLat, cc, cd * -(cosLat * sc)) / double(o.ry);
    // The edge belongs to the oval.
    return std::fma(y, y, x * x) <= 1;
  }
};

}  // namespace

// The order of steps counts: Maker draws the features, markLand reads their original colours,
// climate recolours the land that was found, and addMasses outlines the finished list.
std::shared_ptr<Surface> Surface::build(const Body& body) {
  auto look = std::make_shared<Surface>();
  Maker make{body, *look, Random(body.seed)};
  look->baseColor = body.color;
  // The first draw of the stream, ahead of everything the type adds.
  look->tilt = make.between(-22, 22);
  switch (body.type) {
    case World::ROCKY: make.rocky(); break;
    case World::DESERT: make.desert(); break;
    case World::OCEAN: make.ocean(); break;
    case World::TERRAN: make.terran(); break;
    case World::ICE: make.ice(); break;
    case World::LAVA: make.lava(); break;
    case World::TOXIC: make.toxic(); break;
    case World::GAS_GIANT: make.giant(false); break;
    case World::ICE_GIANT: make.giant(true); break;
    case World::BIO: make.bio(); break;
    default: make.plain();
  }
  look->ringColor = light(body.color, 0x90);
  markLand(*look, body.type);
  climate(*look, body.type);
  make.caps();
  addMasses(*look);
  return look;
}

// The surface is built on first use and kept in the body. While it is there, later changes to the
// seed, type or colour don't show in it.
Surface& Surface::of(Body& body) {
  if (!body.look) body.look = build(body);
  return *body.look;
}

// Gives 0 for sea, 1 for plain land and 2 for marked land.
int Surface::zoneAt(Body& body, float lon, float lat) {
  const Surface& l = of(body);
  const Point point(lon, lat);
  // Goes from the last feature to the first, so where several overlap the one added latest
  // decides.
  for (size_t i = l.features.size(); i-- > 0;) {
    const auto& f = l.features[i];
    if (!f.land) continue;
    bool inside;
    if (f.mass < 0) {
      inside = point.inOval({f.lon, f.lat, f.size, f.size * f.aspect});
    } else {
      const Surface::Mass& mass = l.masses[size_t(f.mass)];
      // Being inside any of the six ovals is enough.
      inside =
          std::any_of(mass.begin(), mass.end(), [&point](const Surface::Oval& o) { return point.inOval(o); });
    }
    if (inside) return f.marked ? 2 : 1;
  }
  return l.allLand ? l.defaultZone : 0;
}

bool Surface::isLand(Body& body, float lon, float lat) {
  // Where all is land the search would give 1 or 2 anyway, so it is skipped.
  return of(body).allLand || zoneAt(body, lon, lat) != 0;
}
