// Stars that flare and stars that explode.
#include <algorithm>
#include <array>
#include <cmath>

#include "sandbox/scene/scene.h"

namespace {

constexpr std::array<Argb, 5> BLUE_SPRAY{0xFFFFFFFF, 0xFF9FC9FF, 0xFFB0D0FF, 0xFFE4EEFF, 0xFF80A0FF};
constexpr std::array<Argb, 5> RED_SPRAY{0xFFFFFFFF, 0xFF9FC8FF, 0xFFFF9050, 0xFFFF4060, 0xFFC080FF};

// What is left of an exploding star, by its mass.
struct Core {
  double from, kept;
  int state;
  const char* words;
};
// Must stay sorted from heaviest to lightest, as supernova takes the first row whose limit the
// mass reaches. The last limit of 0 makes sure that one is found.
constexpr std::array<Core, 3> CORES{{{40000, 0.5, Body::COLLAPSING, "a black hole"},
                                     {8000, 0.3, Body::NEUTRON_STAR, "a spinning neutron star"},
                                     {0, 0.5, Body::WHITE_DWARF, "a white dwarf"}}};

}  // namespace

// The star survives a flare: it loses 1.5% of its mass and keeps its state. Reach and strength
// depend on that state; an ordinary star of radius 10 reaches 4 * 10 + 160 = 200.
void Scene::nova(const BodyPtr& star) {
  Body& s = *star;
  if (s.blackHole) return hooks.toast("Black holes don't flare — try Solar Wind on a star instead.");
  const bool dwarf = s.starState == Body::WHITE_DWARF, neutron = s.starState == Body::NEUTRON_STAR;
  const std::string message = dwarf     ? "Classical nova! " + s.name + " flared to 100,000× its brightness"
                              : neutron ? "X-ray burst on " + s.name + "!"
                                        : "Superflare! " + s.name + " threw off a shell of hot gas";
  const double reach = dwarf     ? 260
                       : neutron ? 200
                                 : 4 * s.radius + 160,
               strength = dwarf     ? 1.6
                          : neutron ? 1.2
                                    : 1;
  const bool civ = hooks.civActive();

  s.novaGlow = 1;
  s.mass *= 0.985;
  s.updateRadius();
  s.clearEvent();
  Shock& ring = addShock(0xFFFFD080, false, s.x, s.y, reach, strength, star);
  if (civ) {
    ring.duration = 9;
    s.glowDecay = 0.997f;
  }
  const Argb jet = neutron ? (s.magnetar ? 0xFFC69CFF : 0xFFA0E8FF) : s.color | 0xFF000000;
  for (int i = 0; i < 3; ++i) {
    // Steps of 2.1 radians set the three jets about a third of a turn apart, the middle one white.
    spray(70, i == 1 ? 0xFFFFFFFF : jet, s.x, s.y, s.vx, s.vy, std::cos(2.1 * i), std::sin(2.1 * i), 3, 12,
          3.5);
  }
  const float slow = civ ? 3 : 1;
  addFx(0xFFFFFFFF, true, s.x, s.y, 6 * s.radius + 10, slow);
  addFx(0xFFFFE0A0, false, s.x, s.y, reach / 2, 1.5f * slow);
  hooks.toast(message);
}

void Scene::supernova(const BodyPtr& star) {
  Body& s = *star;
  if (s.blackHole) return hooks.toast("A black hole can't explode — it already collapsed.");
  if (s.starState == Body::NEUTRON_STAR) {
    return hooks.toast(s.name + " is already a supernova remnant. Try Nova for an X-ray burst.");
  }
  const bool dwarf = s.starState == Body::WHITE_DWARF;
  // Taken from the mass before the explosion. A mass of 20000 gives size 1, reach 600 and strength
  // 8; a mass of 5000 gives size 0.5, strength 5, and a reach raised from 300 to the least of 400.
  const double size = std::sqrt(s.mass / 20000);
  supernovaBlast(star, dwarf, std::max(400.0, 600 * size), 2 + 6 * size);
  // A white dwarf leaves no core, so it is ended and pruned here, and the code below is for stars
  // that leave one.
  if (dwarf) {
    s.alive = false;
    hooks.bodyGone(s, nullptr);
    prune();
    return hooks.toast("Type Ia SUPERNOVA! " + s.name + " was blown completely apart.");
  }
  const Core& core =
      *std::find_if(CORES.begin(), CORES.end(), [&s](const Core& c) { return s.mass >= c.from; });
  // The core is chosen by the full mass, before this cut: a star of 10000 becomes a neutron star
  // of 3000. The radius is renewed only once mass and state are both set.
  s.mass *= core.kept;
  s.starState = core.state;
  s.updateRadius();
  s.clearEvent();
  s.look.reset();
  s.novaGlow = 1;
  hooks.toast("SUPERNOVA! " + s.name + " exploded and left " + core.words + ".");
}

void Scene::supernovaBlast(const BodyPtr& star, bool whiteDwarf, double reach, double strength) {
  const Body& s = *star;
  const auto& colors = whiteDwarf ? BLUE_SPRAY : RED_SPRAY;
  // The flag stays set for the sprays that follow, so it is cleared after the loop to keep later
  // ones from glowing.
  particles.nextGlow = whiteDwarf;
  for (size_t i = 0; i < colors.size(); ++i) {
    // 1.26 radians is about a fifth of a full turn, which spreads the five colours evenly around
    // the star.
    const double angle = 1.26 * double(i);
    spray(36, colors[i], s.x, s.y, s.vx, s.vy, std::cos(angle), std::sin(angle), 4, 22, 4.5);
  }
  particles.nextGlow = false;

  const bool civ = hooks.civActive();
  Shock& ring = addShock(whiteDwarf ? 0xFF9FC8FF : 0xFFFFB070, true, s.x, s.y, reach, strength, star);
  ring.hidden = true;
  if (civ) ring.duration = 16;
  addRemnant(whiteDwarf ? 1 : 0, s.x, s.y, 0.35 * reach);

  Blast blast;
  blast.x = s.x;
  blast.y = s.y;
  blast.reach = reach;
  // This relies on the ring from addShock being the last in the list still, so no other shock may
  // be added between the two.
  blast.shock = shocks.back();
  blast.timeScale = civ ? 3.5f : 1;
  blast.seed = rng.nextLong();
  blast.whiteDwarf = whiteDwarf;
  blasts.push_back(blast);
}
