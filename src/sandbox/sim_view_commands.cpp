// What the buttons and shortcuts of a running game do, and how its screens open.
#include <algorithm>
#include <tuple>

#include "civ/rules/civ.h"
#include "sandbox/hud/help_card.h"
#include "sandbox/hud/powers_menu.h"
#include "sandbox/menus/pause_menu.h"
#include "sandbox/menus/title.h"
#include "sandbox/tool_ids.h"
#include "ui/command_ids.h"
#include "world/catalogue/notables.h"
#include "world/day.h"

namespace {

using enum ToolId::Id;
// Carries out what buttons and keys ask for. onUi is the hub: it turns bands of command ids into
// tools or body actions and sends the rest through a switch, and shortcut maps many key actions
// onto the same ids. The steppers change kind, mass and speed within the limits of the shared
// tables. Resetting a changed scene, or leaving a changed classic one for another, takes a second
// tap through tappedTwice; sceneEdited marks such a change.
constexpr double HEAVIER = 1.5, LIGHTER = 0.6666666666666666;

struct Range {
  double from, to;
};

// What a new planet may weigh, by its place in the list of types; 0 is a random one.
Range planetMasses(int pick) {
  if (pick == 0) return {0.05, 3000};
  const int type = Body::PICK_TYPES[size_t(pick - 1)];
  // Worlds that aren't giants stop at 19, below the 20 at which randomPlanetType turns to giants.
  // A random planet spans both ranges.
  return World::isGiant(type) ? Range{8, 3000} : Range{0.05, 19};
}

}  // namespace

std::string_view SimView::hintFor(int tool) const {
  if (tool == WATCH && controls.device == Controls::PAD)
    return "Just watch: the left stick pans, the triggers zoom, confirm on a body for info";
  if (tool == WATCH && pcHints())
    return "Just watch: drag to pan, turn the wheel to zoom, click a body for info";
  if (tool == WELL && pcHints()) return "Hold and drag: everything is pulled toward the pointer";
  return TOOLS[size_t(tool)].hint;
}

std::string SimView::calendar() const {
  return ymd(int64_t(civActive() ? game.civ->day : game.galTime / World::DAY));
}

void SimView::stepType(int step) {
  if (tools.tool == STAR) {
    const int count = int(STAR_CHOICES.size());
    // Adding count keeps the remainder from going negative: from 0 a step of -1 gives (0 - 1 + 7)
    // % 7 = 6, the last choice.
    tools.starKind = (tools.starKind + step + count) % count;
    tools.newStarMass = STAR_CHOICES[size_t(tools.starKind)].mass;
    return;
  }
  const int count = int(Body::PICK_TYPES.size()) + 1;
  tools.planetPick = (tools.planetPick + step + count) % count;
  tools.newPlanetMass = tools.planetPick ? PLANET_MASS[size_t(tools.planetPick - 1)] : 6;
}

void SimView::stepMass(double factor) {
  // A Sun-like star of 20000 goes to 30000, then stops at 39999 instead of 45000. HEAVIER and
  // LIGHTER undo each other, so going back gives the old mass unless a limit was met.
  const auto scale = [factor](double& mass, Range range) {
    mass = std::clamp(mass * factor, range.from, range.to);
  };
  const StarChoice& star = STAR_CHOICES[size_t(tools.starKind)];
  switch (tools.tool) {
    case MOON: scale(tools.newMoonMass, {0.002, 5}); break;
    case STAR: scale(tools.newStarMass, {star.min, star.max}); break;
    default: scale(tools.newPlanetMass, planetMasses(tools.planetPick));
  }
}

void SimView::scaleSelected(double factor) {
  if (!selected) return;
  const auto kind = [this] {
    return std::tuple(selected->type, selected->isStar, selected->starState, selected->blackHole);
  };
  const auto before = kind();
  // The upper limit rises to the body's own mass if that is over 300000, so asking for more
  // doesn't shrink a body that has grown beyond it.
  selected->mass = std::clamp(selected->mass * factor, 0.001, std::max(300000.0, selected->mass));
  selected->updateRadius();
  selected->accreted();
  if (kind() != before) selected->materials.reset();  // a star isn't made of the world it grew from
  sceneEdited = true;
}

void SimView::stepSpeed(int step) {
  const int last = int(speeds().size()) - 1;
  // The index is first brought into the current list, as there are 7 civ speeds but 11 others.
  // From 9, a step of -1 then gives 5; otherwise 8 would be clamped to 6, the speed already in
  // use, and the press would do nothing.
  speedIndex = std::clamp(std::min(speedIndex, last) + step, 0, last);
  session->timeChanged();
}

void SimView::onUi(int id) {
  const bool clock = id == Cmd::PAUSE || id == Cmd::SLOWER || id == Cmd::FASTER;
  if (clock && !session->mayChangeTime()) return toast("Time controls are locked in this multiplayer mode");
  if (id >= Cmd::BODY_ACTION && id < Cmd::BODY_ACTION + 50) return bodyAction(id - Cmd::BODY_ACTION);
  // This test and the next have no upper end, so their order matters, and an id meant for the
  // switch has to lie below both bases. pickTool drops numbers that aren't tools.
  if (id >= Cmd::POWER_CARD) return pickTool(id - Cmd::POWER_CARD);
  if (id >= Cmd::QUICK_TOOL) return pickTool(id - Cmd::QUICK_TOOL);
  switch (id) {
    case Cmd::PAUSE:
      paused = !paused;
      session->timeChanged();
      break;
    case Cmd::SLOWER: stepSpeed(-1); break;
    case Cmd::FASTER: stepSpeed(1); break;
    case Cmd::FOLLOW:
    case Cmd::BODY_FOLLOW: camera.follow = !camera.follow; break;
    case Cmd::RESET: resetScene(); break;
    case Cmd::NEXT_SCENE: showClassicScene((presetIndex + 1) % int(PRESETS.size())); break;
    case Cmd::TOGGLE_TRAILS: setTrails(!options.trailsOn); break;
    case Cmd::HELP: screens.open<HelpCard>(*this); break;
    case Cmd::HIDE_HUD:
      hudHidden = true;
      toast("Tap the eye in the corner to bring the controls back");
      break;
    case Cmd::SHOW_HUD: hudHidden = false; break;
    case Cmd::TYPE_PREV: stepType(-1); break;
    case Cmd::TYPE_NEXT: stepType(1); break;
    case Cmd::MASS_DOWN: stepMass(LIGHTER); break;
    case Cmd::MASS_UP: stepMass(HEAVIER); break;
    case Cmd::BODY_HEAVIER: scaleSelected(HEAVIER); break;
    case Cmd::BODY_LIGHTER: scaleSelected(LIGHTER); break;
    case Cmd::BODY_CLOSE: selected = nullptr; break;
    case Cmd::POWERS:
    case Cmd::POWERS_CHIP:
      screens.open<PowersMenu>(*this);
      cancelAim();
      break;
    case Cmd::TOOL_CLEAR: pickTool(0); break;
    case Cmd::GALAXY: openGalaxy(); break;
    case Cmd::PAUSE_MENU: openGamePauseMenu(); break;
    case Cmd::GUIDE: openGuide(); break;
  }
}

void SimView::pickTool(int tool) {
  if (tool < 0 || tool >= int(TOOLS.size())) return;
  setMode(tool);
  tools.toolOnSelected = false;
}

bool SimView::tappedTwice(std::string_view request) {
  const bool second = leaving.confirmed(request);
  second ? forgetToast(request) : toast(std::string(request));
  return second;
}

// A classic scene isn't stored when another place is shown in its stead.
bool SimView::mayLeaveScene() {
  // Asked in this order, so the toast comes up only when there is something to lose.
  return game.here() || !sceneEdited || tappedTwice("Tap again to leave: what you changed here isn't kept");
}

// A scene that the player has worked on takes a second tap.
void SimView::resetScene() {
  Galaxy::StarSys* const sys = game.here() ? game.currentSystem : nullptr;
  const bool touched = sceneEdited || (sys && !sys->storedBodies.empty());
  if (touched && !tappedTwice("Tap Reset again to undo everything you changed here")) return;
  if (!sys) {
    forgetSandbox();
    loadPreset(std::max(0, presetIndex));
    return toast("Reset " + sceneName);
  }
  forgetSystem(*sys);
  const float x = float(sys->restX()), y = float(sys->restY());
  bool moved = sys->x != x || sys->y != y;
  // Systems that this one absorbed become separate again, which changes the map as much as a move
  // does: lanes, stars and route have to be renewed.
  for (auto& other : game.galaxy->systems) {
    if (other.absorbedInto != sys->index) continue;
    other.absorbed = false;
    other.absorbedInto = -1;
    moved = true;
  }
  sys->x = x;
  sys->y = y;
  sys->arrivals.clear();
  if (moved) {
    game.galaxy->rebuildLanes();
    game.stars.renew(*game.galaxy);
    game.laneStar = nullptr;
    map.routeStale = true;
  }
  loadSystem(*sys);
  toast("Reset " + sceneName + (touched || moved ? " to how it was first discovered" : ""));
}

bool SimView::showClassicScene(int index) {
  // False tells the caller that the first tap has only brought up the warning and the scene is
  // unchanged.
  if (!mayLeaveScene()) return false;
  if (index == UNIQUE_SYSTEM) notablePick = scene.rng.nextInt(Notables::SYSTEMS);
  forgetSandbox();
  loadPreset(index);
  if (index != UNIQUE_SYSTEM) toast(std::string(PRESETS[size_t(index)]));
  return true;
}

// ---- screens

void SimView::openGamePauseMenu() {
  if (screens.stopsGame()) return;
  cancelAim();
  screens.close<PowersMenu>();
  screens.close<HelpCard>();
  screens.open<PauseMenu>(*this);
  saveGame();
}

void SimView::openTitleMenu() {
  toasts.clear();  // news of a world that is left
  saveGame();
  cancelAim();
  screens.closeAll();
  screens.open<TitleMenu>(*this);
  saves.refresh(context.getSharedPreferences(SaveSlots::STORE));
}

bool SimView::shortcut(Controls::Act act) {
  switch (act) {
    case Controls::GAME_MENU: openGamePauseMenu(); return true;
    // The clock keys go through onUi rather than change the time here, so the multiplayer lock
    // holds for them too.
    case Controls::PAUSE: onUi(Cmd::PAUSE); return true;
    case Controls::SLOWER: onUi(Cmd::SLOWER); return true;
    case Controls::FASTER: onUi(Cmd::FASTER); return true;
    case Controls::FOLLOW: onUi(Cmd::FOLLOW); return true;
    case Controls::GUIDE: openGuide(); return true;
    case Controls::GALAXY: openGalaxy(); return true;
    case Controls::HELP:
      // An open card isn't opened twice, yet the key still counts as handled.
      if (!screens.find<HelpCard>()) onUi(Cmd::HELP);
      return true;
    default: return false;
  }
}
