// Saving and opening galaxies, and starting new ones. Every text is built first and then committed at once;
// a game is opened aside and swapped in whole. So neither a crash nor a failure loses what a player made.
#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>

#include "gfx/text.h"
#include "platform/platform.h"
#include "sandbox/galaxy_state.h"
#include "sandbox/sim_view.h"
#include "sandbox/system_scene.h"
#include "world/guide.h"
#include "world/home_system.h"

namespace {

constexpr int PLAIN_SPEED = 6;  // index of one day a second
constexpr int NO_SPECIES = 1;   // of a galaxy without a civilization
constexpr uint64_t GOLDEN = 0x9E3779B97F4A7C15;

// Numbers start at 1 and don't repeat while the program runs.
int64_t newSerial() {
  static int64_t last = 0;
  return ++last;
}

// The limits are a little wider than 0.02 to 0.2 because the rate is stored as a float: 0.2f read
// as a double lies just above 0.2 and would otherwise fall back to 0.02. NaN fails both
// comparisons and gives 0.02 too.
double orbitRate(const SharedPreferences& prefs, int slot) {
  const double rate = double(prefs.getFloat(SaveSlots::key("orbit.rate", slot), 0.02f));
  return rate >= 0.019999 && rate <= 0.200001 ? rate : 0.02;
}

// A creative galaxy is built by the current rules, while others keep their saved version, held
// between 3 and the current one.
std::shared_ptr<Galaxy> buildGalaxy(const SaveSlot& slot) {
  const int version = slot.creative ? Galaxy::VERSION : std::clamp(slot.version, 3, Galaxy::VERSION);
  return std::make_shared<Galaxy>(slot.name, slot.seed, slot.shape, slot.stars, slot.lifePercent,
                                  slot.lanesAndHazard, version);
}

// Everything but the system on show. Throws with words for the player when a text holds what no world does.
Game readGame(const SharedPreferences& prefs, const SaveSlot& slot) {
  const auto text = [&](std::string_view prefix) { return prefs.getString(SaveSlots::key(prefix, slot.id)); };
  Game game;
  game.serial = newSerial();
  game.slotId = slot.id;
  game.galaxy = buildGalaxy(slot);
  auto& systems = game.galaxy->systems;
  const std::string state = text("gstate");
  revealSavedPockets(*game.galaxy, state);
  for (int index : slot.visited) {
    if (index >= 0 && index < int(systems.size())) systems[size_t(index)].charted = true;
  }
  game.lifeOnly = slot.lifeOnly;
  game.guide = std::make_shared<Guide>(Guide::load(text("guide")));
  ensureHome(homeSystem(*game.galaxy), {}, NO_SPECIES);
  const std::string stored = text("syslist");
  for (std::string_view part : splitText(stored, ",")) {
    int32_t index;
    // An entry that isn't a number or names no system of this galaxy is passed over, and the rest
    // still load.
    if (!readInt(part, index) || index < 0 || index >= int(systems.size())) continue;
    systems[size_t(index)].storedBodies = prefs.getString(SaveSlots::systemKey(slot.id, index));
  }
  // The game is still a local value here, so throwing leaves the running one untouched; openSlot()
  // turns the words into a toast.
  if (!loadGalState(game, state)) throw std::invalid_argument("its galaxy holds more than any world can");
  if (slot.system >= 0 && slot.system < int(systems.size()))
    game.currentSystem = &systems[size_t(slot.system)];
  game.orbitRate = orbitRate(prefs, slot.id);
  return game;
}

}  // namespace

// The same galaxy at the same galTime gets the same dice. The sum is unsigned, so it may wrap
// around. A time of NaN counts as 0, and without a galaxy the seed comes from the time alone.
void SimView::seedDice() {
  const uint64_t seed = game.galaxy ? uint64_t(game.galaxy->seed) * GOLDEN : 0;
  const uint64_t clock = std::isnan(game.galTime) ? 0 : std::bit_cast<uint64_t>(game.galTime);
  scene.rng.setSeed(int64_t(seed + clock));
}

// True also means that there was nothing to save: no galaxy, a joined world, or a session that
// isn't the host's. Callers stop on false, so these cases must not look like a failure.
bool SimView::saveGame() {
  if (!game.galaxy || game.joinedWorld || !session->host()) return true;
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  auto edit = prefs.edit();
  // A negative id marks a galaxy without a slot. The new id is taken through the same edit as the
  // rest of the save.
  if (game.slotId < 0) game.slotId = SaveSlots::takeId(prefs, edit);
  const int id = game.slotId;
  const Galaxy& galaxy = *game.galaxy;
  // Has to come before the loops below, which read storedBodies and unsavedSystems.
  storeCurrentSystem();

  SaveSlot slot;
  slot.id = id;
  slot.name = galaxy.name;
  slot.shape = galaxy.type;
  slot.stars = galaxy.starCount;
  slot.lifePercent = galaxy.lifePercent;
  slot.lanesAndHazard = galaxy.lanesAndHazard;
  slot.seed = galaxy.seed;
  slot.system = game.here() ? game.currentSystem->index : -1;
  slot.place = sceneName;
  slot.savedAt = kx_time_now_ms();
  slot.lifeOnly = game.lifeOnly;
  slot.version = galaxy.version;
  std::string stored;
  for (const auto& sys : galaxy.systems) {
    if (sys.charted) slot.visited.push_back(sys.index);
    // Builds a list such as "3,17", from which readGame() learns which systems have a text to
    // load.
    if (!sys.storedBodies.empty()) stored += (stored.empty() ? "" : ",") + std::to_string(sys.index);
  }
  SaveSlots::describe(edit, slot);
  edit.putString(SaveSlots::key("state", id), snapshot());
  edit.putString(SaveSlots::key("gstate", id), galState(game));
  edit.putString(SaveSlots::key("guide", id), game.guide->save());
  edit.putFloat(SaveSlots::key("orbit.rate", id), float(game.orbitRate));
  edit.putInt("lastSlot", id);
  edit.putString(SaveSlots::key("syslist", id), stored);
  // Just the systems noted as unsaved are written. One whose text has become empty loses its key,
  // in step with the list above, which leaves it out.
  for (int index : game.unsavedSystems) {
    const auto& bodies = galaxy.systems[size_t(index)].storedBodies;
    const std::string key = SaveSlots::systemKey(id, index);
    if (bodies.empty())
      edit.remove(key);
    else
      edit.putString(key, bodies);
  }
  const SaveSlot* const oldest = saves.nextToGo(id);
  if (oldest) {
    SaveSlots::remove(prefs, edit, oldest->id);
    toast("Deleted " + oldest->name + ": the " + std::to_string(SaveSlots::MOST) +
          " newest galaxies are kept");
  }
  saves.writeList(edit, id, oldest ? oldest->id : -1);

  game.unsavedSystems.clear();
  const bool written = edit.commit();
  if (!written) toast("Couldn't save: the disk is full or can't be written");
  saves.refresh(prefs);
  return written;
}

// Swaps the game but loads no scene; callers do that next. The session is left while the old game
// is still in place, and the dice are seeded after the move because the seed comes from the new
// galaxy and its time.
void SimView::adopt(Game&& next) {
  session->leave();
  game = std::move(next);
  map = {};
  worm = {};
  galaxyOpen = menuOpen = helpOpen = pauseOpen = paused = false;
  screen = NONE;
  seedDice();
}

bool SimView::openSlot(int id) {
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  const SaveSlot* const found = saves.byId(id);
  if (!found) return false;
  const SaveSlot slot = *found;  // saving the running game rebuilds the list
  // The order matters: the slot is read into a separate game, then the running game is saved, and
  // only then does the new one take its place. A slot that can't be read or a failed save ends
  // here with the running game still in play.
  try {
    if (!slot.readable) throw std::invalid_argument("its description is damaged");
    if (!slot.creative) throw std::invalid_argument("it holds a civilization, which this version can't play");
    Game next = readGame(prefs, slot);
    if (!saveGame()) return false;
    adopt(std::move(next));
  } catch (const std::invalid_argument& e) {
    toast("Couldn't open " + slot.name + ": " + e.what());
    return false;
  }

  const std::string shown = prefs.getString(SaveSlots::key("state", id));
  // Taken after adopt(), so it points into the galaxy now in play.
  Galaxy::StarSys* const sys = game.currentSystem;
  // The saved scene comes first. If it can't be restored, the slot's system is entered afresh, and
  // without one the home system is loaded.
  if (restore(shown)) {
    if (sys) {
      showSystem(*sys);
      sceneEdited = !sys->storedBodies.empty();
    } else {
      recogniseScene();
    }
    civView->systemLoaded();
  } else if (sys) {
    enterSystem(*sys);
  } else {
    loadSystem(homeSystem(*game.galaxy));
  }
  auto edit = prefs.edit();
  edit.putInt("lastSlot", id);
  edit.commit();
  toast("Welcome back to " + game.galaxy->name);
  return true;
}

void SimView::createGalaxy() {
  if (newGalaxy.stale || !newGalaxy.preview) regenPreview();
  // The running game is saved before the preview is taken, so after a failure both are still
  // there.
  if (!newGalaxy.preview || !saveGame()) return;
  Game next;
  next.serial = newSerial();
  // The preview itself becomes the galaxy, so the player gets the one that was shown. The null
  // left behind makes the next call build another.
  next.galaxy = std::exchange(newGalaxy.preview, nullptr);
  next.guide = std::make_shared<Guide>();
  ensureHome(homeSystem(*next.galaxy), {}, NO_SPECIES);
  adopt(std::move(next));
  speedIndex = PLAIN_SPEED;
  loadSystem(homeSystem(*game.galaxy));
  // The save above was for the game left behind; this one is for the new galaxy.
  saveGame();
  toast("Creative galaxy: every tool is yours, no civilization. Saved separately");
}

// The classic scenes, without a galaxy. They aren't saved.
void SimView::openSandbox() {
  if (!saveGame()) return;
  Game next;
  next.serial = newSerial();
  next.guide = std::make_shared<Guide>();
  adopt(std::move(next));
  speedIndex = PLAIN_SPEED;
  loadPreset(0);
  toast("Sandbox: everything goes. Tap Galaxy to create a galaxy.");
}

void SimView::onClose() { saveGame(); }
