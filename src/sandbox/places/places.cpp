// Going somewhere: classic scenes, generated systems, and systems as the player left them.
#include <algorithm>
#include <cmath>
#include <utility>

#include "civ/rules/words.h"
#include "sandbox/scene/classic_scenes.h"
#include "sandbox/scene/system_scene.h"
#include "sandbox/sim_view.h"
#include "world/catalogue/hazard.h"
#include "world/catalogue/magnetars.h"
#include "world/catalogue/notables.h"
#include "world/catalogue/specials.h"
#include "world/galaxy/system_spec.h"

namespace {

// The first match wins, so the order ranks the traits: the plain star kind is named only if
// nothing rarer applies.
std::string kindText(const Galaxy::StarSys& sys) {
  if (sys.magnetar == Magnetars::HYBRID) return "Pulsar-magnetar hybrid";
  if (sys.hazardKind >= 0) return std::string(Hazard::KINDS[size_t(sys.hazardKind)].name);
  if (sys.special >= 0) return std::string(specialName(sys.special));
  return std::string(Star::KIND_NAMES[size_t(sys.kind)]);
}

std::string titled(std::string_view name, std::string_view text) {
  return std::string(name) + ": " + std::string(text);
}

// Builds a system that belongs to no galaxy, hence the index -1. The seed comes from the pick
// alone, so a pick gives the same seed each time: pick 2 has 2 * 7919 + 11 = 15849.
std::shared_ptr<Galaxy::StarSys> notableSystem(int pick) {
  const auto sys = std::make_shared<Galaxy::StarSys>();
  sys->index = -1;
  sys->name = Notables::CATALOGUE[size_t(pick)].name;
  sys->seed = int64_t(pick) * 7919 + 11;
  sys->special = Galaxy::FIRST_NOTABLE + pick;
  Random rng(sys->seed);
  buildSpec(*sys, Notables::CATALOGUE[size_t(pick)].spec, rng);
  return sys;
}

}  // namespace

// Empties the scene and drops what pointed into it. The zoom is left alone, so whoever fills the
// scene next sets it.
void SimView::clearView() {
  cancelAim();
  scene.clearScene();
  selected = camera.lastFollowed = nullptr;
  camera.follow = false;
  camera.camX = camera.camY = 0;
  camera.followOffX = camera.followOffY = 0;
  camera.camGlide = 0;
  worm = {};
  leaving.disarm();  // a second tap is meant for the scene of the first
}

void SimView::loadPreset(int index) {
  // Has to come first: it reads the scene and the current system, and both are dropped below.
  storeCurrentSystem();
  clearView();
  game.currentSystem = nullptr;
  game.sceneSystem = nullptr;
  sceneEdited = false;
  presetIndex = index;
  if (index != UNIQUE_SYSTEM) {
    const ClassicScene built = buildClassicScene(scene, index);
    sceneName = built.title;
    camera.zoom = built.zoom * density;
    return;
  }
  // Drawn once and then kept, so choosing the preset again shows the same system.
  if (notablePick < 0) notablePick = scene.rng.nextInt(Notables::SYSTEMS);
  game.sceneSystem = notableSystem(notablePick);
  populateSystem(scene, *game.sceneSystem);
  camera.zoom = fittedZoom(width, height, game.sceneSystem->outerOrbit());
  sceneName = game.sceneSystem->name;
  toast(titled(sceneName, Notables::CATALOGUE[size_t(notablePick)].description));
}

// Finds the preset and the notable system again from the scene's title alone. A title outside
// PRESETS counts as the unique system. The notable system needs no storage, as its pick is enough
// to build it again.
void SimView::recogniseScene() {
  const auto preset = std::ranges::find(PRESETS, sceneName);
  presetIndex = preset == PRESETS.end() ? UNIQUE_SYSTEM : int(preset - PRESETS.begin());
  const auto notable = std::ranges::find(Notables::CATALOGUE, sceneName, &Notables::Entry::name);
  if (const auto pick = notable - Notables::CATALOGUE.begin(); pick < Notables::SYSTEMS) {
    notablePick = int(pick);
    game.sceneSystem = notableSystem(notablePick);
  }
}

// What arriving anywhere in the galaxy has in common.
void SimView::showSystem(Galaxy::StarSys& sys) {
  game.currentSystem = &sys;
  game.sceneSystem = nullptr;
  sys.charted = true;
  sceneName = sys.name;
  sceneEdited = false;
  presetIndex = -1;
}

static void greet(SimView& sim, const Galaxy::StarSys& sys, const Body* living) {
  sim.toast(living ? "Life detected! " + living->name + " is a living world"
                   : "Arrived at " + sys.name + " · " + kindText(sys));
  if (sys.special >= 0) sim.toast(titled(specialName(sys.special), specialDescription(sys.special)));
  if (sys.magnetar >= 0) {
    const auto& entry = Magnetars::CATALOGUE[size_t(sys.magnetar)];
    sim.toast(titled(entry.name, entry.description));
  }
}

void SimView::loadSystem(Galaxy::StarSys& sys, bool arriving) {
  clearView();
  showSystem(sys);
  const BodyPtr living = populateSystem(scene, sys, civView->homeWorld());
  camera.zoom = fittedZoom(width, height, sys.outerOrbit());
  if (living) selected = living;
  if (arriving) greet(*this, sys, living.get());
  civView->systemLoaded();
  // What storeCurrentSystem later compares the scene with, to tell whether anything has changed
  // since arrival.
  arrivedAt = inventoryOf(scene.bodies);
  session->systemEntered(sys.index);
}

// The counterpart of loadSystem for a scene that is already filled: it generates nothing and
// leaves the camera as restored.
void SimView::cameBack(Galaxy::StarSys& sys) {
  showSystem(sys);
  civView->systemLoaded();
  arrivedAt = inventoryOf(scene.bodies);
  session->systemEntered(sys.index);
}

void SimView::enterSystem(Galaxy::StarSys& sys) {
  // A snapshot that is empty or can't be parsed leads to the other branch, which clears it and
  // generates the system anew.
  if (auto stored = parseSnapshot(sys.storedBodies)) {
    // restore() sets the speed of the snapshot; the one the player has now is carried past it.
    const int speed = speedIndex;
    restore(std::move(*stored));
    speedIndex = speed;
    // Must be asked before cameBack(), which marks the system as charted.
    if (sys.charted)
      toast("Back at " + sys.name + " · just as you left it");
    else  // somebody else was there first
      greet(*this, sys, nullptr);
    cameBack(sys);
  } else {
    sys.storedBodies.clear();
    loadSystem(sys);
  }
  // Only after either branch, since both clear the scene and reset sceneEdited. Inserting sets
  // that flag again, so the visitors are stored when the player leaves.
  if (const int count = insertArrivals(sys, 0, 0)) {
    toast(::count(count, "visitor") + " from interstellar space arrived while you were away");
  }
}

std::string SimView::snapshot() const {
  Snapshot s;
  s.time = scene.time;
  s.camX = camera.camX;
  s.camY = camera.camY;
  s.zoom = camera.zoom;
  s.title = sceneName;
  s.speedIndex = speedIndex;
  s.speed = speed();
  s.bodies = civActive() ? civView->settled(scene.bodies) : scene.bodies;
  return snapshotText(s);
}

void SimView::restore(Snapshot&& stored) {
  clearView();
  scene.bodies = std::move(stored.bodies);
  scene.time = stored.time;
  camera.camX = stored.camX;
  camera.camY = stored.camY;
  camera.zoom = std::clamp(stored.zoom, 0.02, 300.0);
  sceneName = std::move(stored.title);
  // By value: the table of speeds may be another one than when it was saved.
  const std::span<const double> table = game.civ ? std::span<const double>(CIV_SPEEDS) : SPEEDS;
  if (stored.speed) {
    // The nearest speed wins, and the earlier entry on a tie: in a table of 1, 2 and 5, a saved 3
    // would become 2.
    const auto distance = [&stored](double speed) { return std::fabs(speed - *stored.speed); };
    speedIndex = int(std::ranges::min_element(table, {}, distance) - table.begin());
  } else {
    // A save without a speed value has only an index. It is clamped into the table, except in a
    // civilization game, which takes its default speed instead.
    speedIndex = game.civ ? CIV_SPEED : std::clamp(stored.speedIndex, 0, int(table.size()) - 1);
  }
  followWorldInView();
}

// A view that was left close in on a world would lose it within seconds.
void SimView::followWorldInView() {
  // Picks the heaviest body on the screen. A single star in view calls it off, whatever else is
  // there, and the camera stays where it was put.
  BodyPtr main;
  for (const auto& body : scene.bodies) {
    const float x = camera.wx(body->x), y = camera.wy(body->y);
    if (x < 0 || y < 0 || x > float(width) || y > float(height)) continue;
    if (body->isStar) return;
    if (!main || body->mass > main->mass) main = body;
  }
  if (!main) return;
  camera.follow = true;
  camera.lastFollowed = main;
}

void SimView::storeCurrentSystem() {
  // Before the comparison and the snapshot below, so that both see the crafts as synced.
  if (civActive()) civView->syncCrafts();
  if (!game.here()) return;
  Galaxy::StarSys& sys = *game.currentSystem;
  // An untouched system isn't stored, and entering it again generates it. Once it has stored
  // bodies it is stored on every leave, even without an edit, because the snapshot also holds
  // time, places and camera.
  const bool untouched = !sceneEdited && sys.storedBodies.empty() &&
                         isSame(arrivedAt, inventoryOf(scene.bodies)) &&
                         !(civActive() && civView->hasCraftIn(sys.index));
  if (untouched) return;
  sys.storedBodies = snapshot();
  sys.summaryStar.clear();
  game.unsavedSystems.insert(sys.index);
  session->systemStored(sys.index);
}

// Back to the generated state: without stored bodies, the next visit or systemBodies() populates
// it afresh. It joins the unsaved systems because dropping the bodies is a change too.
void SimView::forgetSystem(Galaxy::StarSys& sys) {
  sys.storedBodies.clear();
  sys.summaryPlanets.clear();
  sys.summaryStar.clear();
  game.unsavedSystems.insert(sys.index);
}

// Gives the bodies of a system without touching the shown scene. One with no usable snapshot is
// populated in a scene of its own with silent hooks, and its bodies are moved out before that
// scene ends.
std::vector<BodyPtr> SimView::systemBodies(Galaxy::StarSys& sys) {
  if (auto stored = parseSnapshot(sys.storedBodies)) return std::move(stored->bodies);
  NoHooks quiet;
  Scene aside(quiet);
  populateSystem(aside, sys);
  return std::move(aside.bodies);
}

// Seeded by the galaxy, so the random choice repeats for the same one. If there is no habitable
// system it falls back to the first sun-like star, then to the first safe system with planets,
// then to the first of all. The galaxy must hold at least one system.
Galaxy::StarSys& homeSystem(Galaxy& galaxy) {
  Random rng(galaxy.seed);
  if (Galaxy::StarSys* home = galaxy.randomHabitable(rng)) return *home;
  auto home = std::ranges::find(galaxy.systems, int(Star::SUN_LIKE), &Galaxy::StarSys::kind);
  if (home == galaxy.systems.end()) {
    home = std::ranges::find_if(galaxy.systems, [](const Galaxy::StarSys& sys) {
      return Galaxy::safeCivilizationSpawn(sys) && !sys.planets.empty();
    });
  }
  return home == galaxy.systems.end() ? galaxy.systems.front() : *home;
}
