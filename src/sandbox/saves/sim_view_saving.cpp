// Saving and opening galaxies, and starting new ones. Every text is built first and then committed at once;
// a game is opened aside and swapped in whole. So neither a crash nor a failure loses what a player made.
#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "civ/rules/civ.h"
#include "civ/rules/words.h"
#include "platform/platform.h"
#include "sandbox/menus/title.h"
#include "sandbox/menus/upgrade_question.h"
#include "sandbox/saves/founding.h"
#include "sandbox/saves/galaxy_state.h"
#include "sandbox/saves/players_away.h"
#include "sandbox/scene/system_scene.h"
#include "store/text.h"
#include "world/catalogue/guide.h"
#include "world/galaxy/home_system.h"
#include "world/galaxy/players_homes.h"

namespace {

constexpr int64_t SAVE_EVERY = 90'000;  // milliseconds: the most that a crash or a power cut can cost
constexpr std::string_view SECOND_COPY = "The game is already running: this copy can't save";

constexpr std::string_view SANDBOX_SCENE = "sandbox.scene", SANDBOX_TIME = "sandbox.time";

constexpr int NO_SPECIES = 1;  // of a galaxy without a civilization
constexpr uint64_t GOLDEN = 0x9E3779B97F4A7C15;

// Playing alone again, in a galaxy to which the others may return.
class AloneSession : public NoSession {
 public:
  explicit AloneSession(SimView& sim) : sim(sim) {}

  std::set<int> homes() const override { return homesAway(sim); }

 private:
  SimView& sim;
};

int64_t newSerial() {
  static int64_t last = 0;
  return ++last;
}

double orbitRate(const SharedPreferences& prefs, int slot) {
  const bool converted = Civ::upgradeVersion(prefs.getString(SaveSlots::key("civ.backup", slot))) > 0;
  const double usual = converted ? OrbitRate::LEGACY : OrbitRate::STANDARD;
  return OrbitRate::checked(double(prefs.getFloat(SaveSlots::key("orbit.rate", slot), float(usual))));
}

std::shared_ptr<Galaxy> buildGalaxy(const SaveSlot& slot) {
  const int version = slot.creative ? Galaxy::VERSION : std::clamp(slot.version, 3, Galaxy::VERSION);
  return std::make_shared<Galaxy>(slot.name, slot.seed, slot.shape, slot.stars, slot.lifePercent,
                                  slot.lanesAndHazard, version);
}

// What can't be read of a civilization is left out, and its text kept beside the next save.
std::shared_ptr<Civ> readCiv(SharedPreferences& prefs, int slot, std::shared_ptr<Galaxy> galaxy) {
  const std::string text = prefs.getString(SaveSlots::key("civ", slot));
  const auto [civ, lost] = Civ::salvage(text, std::move(galaxy));
  if (!civ) throw std::invalid_argument("its civilization is damaged");
  if (!lost) return civ;
  auto edit = prefs.edit();
  edit.putString(SaveSlots::key("civ.damaged", slot), text);
  if (!edit.commit()) throw std::invalid_argument("it is damaged, and the disk has no room for a copy");
  civ->tell("This save is damaged: " + count(lost, "entry", "entries") +
            " of your civilization couldn't be read. The original is kept beside it");
  return civ;
}

// The form in which this version writes each text of a save: a tag that ends in a number.
struct Form {
  std::string_view text, tag;
  int32_t number;
};
constexpr Form FORMS[] = {
    {"civ", "civ", 25},
    {"gstate", "g", 1},
    {"guide", "G", 1},
    {"state", "v", 1},
};

bool isNewer(const SharedPreferences& prefs, const SaveSlot& slot) {
  return slot.version > Galaxy::VERSION || std::ranges::any_of(FORMS, [&](const Form& form) {
           const std::string text = prefs.getString(SaveSlots::key(form.text, slot.id));
           const size_t from = form.tag.size(), end = text.find_first_of("\t\n");
           int32_t number;
           return text.starts_with(form.tag) && end != text.npos &&
                  readInt(std::string_view(text).substr(from, end - from), number) && number > form.number;
         });
}

constexpr const char* NEWER = "it was made by a newer version of the game";

// Throws with words for the player when a text holds what no world does.
Game readGame(SharedPreferences& prefs, const SaveSlot& slot) {
  const auto text = [&](std::string_view prefix) { return prefs.getString(SaveSlots::key(prefix, slot.id)); };
  Game game;
  game.slotId = slot.id;
  game.savedAt = slot.savedAt;
  game.galaxy = buildGalaxy(slot);
  auto& systems = game.galaxy->systems;
  const std::string state = text("gstate");
  revealSavedPockets(*game.galaxy, state);
  for (int index : slot.visited) {
    if (index >= 0 && index < int(systems.size())) systems[size_t(index)].charted = true;
  }
  game.lifeOnly = slot.lifeOnly;
  const std::string guide = text("guide"), nothing = Guide().save();
  game.guide = std::make_shared<Guide>(Guide::load(guide));
  if (!guide.empty() && guide != nothing && game.guide->save() == nothing)
    game.unread.push_back(SaveSlots::key("guide", slot.id));
  if (slot.creative) {
    ensureHome(homeSystem(*game.galaxy), {}, NO_SPECIES);
  } else {
    game.civ = readCiv(prefs, slot.id, game.galaxy);
    const int home = game.civ->homeSys;
    if (home >= 0 && home < int(systems.size()))
      ensureHome(systems[size_t(home)], game.civ->homeWorld, game.civ->species);
  }
  const auto check = [&game](std::string_view bodies, const std::string& key) {
    const auto found = parseSnapshot(bodies);
    if (found && found->newer) throw std::invalid_argument(NEWER);
    if (found ? found->damaged : !bodies.empty()) game.unread.push_back(key);
  };
  const std::string stored = text("syslist");
  for (std::string_view part : splitText(stored, ",")) {
    int32_t index;
    if (!readInt(part, index) || index < 0 || index >= int(systems.size())) continue;
    const std::string key = SaveSlots::systemKey(slot.id, index);
    check(systems[size_t(index)].storedBodies = prefs.getString(key), key);
  }
  if (!loadGalState(game, state)) game.unread.push_back(SaveSlots::key("gstate", slot.id));
  // Some of the others live in systems that were only then given life.
  const std::string others = homesText(prefs, slot.id);
  for (const auto& [sys, species, world] : readHomes(others, *game.galaxy))
    if (!game.civ || sys != game.civ->homeSys) ensureHome(systems[size_t(sys)], world, species);
  if (slot.system >= 0 && slot.system < int(systems.size()))
    game.currentSystem = &systems[size_t(slot.system)];
  game.orbitRate = orbitRate(prefs, slot.id);
  check(game.shownAs = text("state"), SaveSlots::key("state", slot.id));
  return game;
}

}  // namespace

void SimView::seedDice() {
  const uint64_t seed = game.galaxy ? uint64_t(game.galaxy->seed) * GOLDEN : 0;
  const uint64_t clock = std::isnan(game.galTime) ? 0 : std::bit_cast<uint64_t>(game.galTime);
  scene.rng.setSeed(int64_t(seed + clock));
}

bool SimView::ownsSaves() {
  if (!secondCopy) return true;
  if (!context.canSave()) return false;
  secondCopy = false;
  saves.refresh(context.getSharedPreferences(SaveSlots::STORE));
  // The copy that has ended may have gone on with the same galaxy: this one then gets a place of its own.
  const SaveSlot* const slot = saves.byId(game.slotId);
  if (!slot || slot->savedAt != game.savedAt) game.slotId = -1;
  game.markAllUnsaved();
  nextSaveMs = 0;
  forgetToast(SECOND_COPY);
  toast("The other copy has ended: this one saves now");
  return true;
}

void SimView::keepSaved(bool playing) {
  if (!ownsSaves()) {  // the note stands while it is true, below what else is told
    if (toasts.empty() || toasts.back().text != SECOND_COPY) toast(std::string(SECOND_COPY));
    toasts.back().postedAt = std::max(toasts.back().postedAt, kx_time_now_ms() - 1000);
  }
  // What was played before a menu stopped the game is saved behind it, once.
  const int64_t now = kx_time_uptime_ms();
  if (playing) nextSaveMs = std::min(nextSaveMs, now + SAVE_EVERY);
  if (now < nextSaveMs) return;
  saveGame();
  if (!playing) nextSaveMs = std::numeric_limits<int64_t>::max();
}

bool SimView::saveGame(bool justCreated) {
  nextSaveMs = kx_time_uptime_ms() + SAVE_EVERY;
  const bool owned = ownsSaves();
  if (!game.galaxy) saveSandbox();
  if (!game.galaxy || game.joinedWorld) return true;
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  auto edit = prefs.edit();
  if (game.slotId < 0) game.slotId = SaveSlots::takeId(prefs, edit);
  const int id = game.slotId;
  const Galaxy& galaxy = *game.galaxy;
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
    if (!sys.storedBodies.empty()) stored += (stored.empty() ? "" : ",") + std::to_string(sys.index);
  }
  SaveSlots::describe(edit, slot);
  edit.putString(SaveSlots::key("state", id), snapshot());
  edit.putString(SaveSlots::key("gstate", id), galState(game));
  edit.putString(SaveSlots::key("guide", id), game.guide->save());
  if (game.civ)
    edit.putString(SaveSlots::key("civ", id), game.civ->save());
  else
    edit.remove(SaveSlots::key("civ", id));
  edit.putFloat(SaveSlots::key("orbit.rate", id), float(game.orbitRate));
  edit.putInt("lastSlot", id);
  edit.putString(SaveSlots::key("syslist", id), stored);
  for (int index : game.unsavedSystems) {
    const auto& bodies = galaxy.systems[size_t(index)].storedBodies;
    const std::string key = SaveSlots::systemKey(id, index);
    if (bodies.empty())
      edit.remove(key);
    else
      edit.putString(key, bodies);
  }
  const SaveSlot* const oldest = justCreated && owned ? saves.nextToGo() : nullptr;
  if (oldest) {
    SaveSlots::remove(prefs, edit, oldest->id);
    toast("Deleted " + oldest->name + ": the " + std::to_string(SaveSlots::MOST) +
          " newest galaxies are kept");
  }
  saves.writeList(edit, id, oldest ? oldest->id : -1);

  session->save(edit, id);
  game.unsavedSystems.clear();
  const bool written = edit.commit();
  if (written) lossTold = false;
  if (!written && owned) toast("Couldn't save: the disk is full or can't be written");
  saves.refresh(prefs);
  return written;
}

// The scene without a galaxy has no slot. It stays for the next time, once the player has changed it. What
// can't be written stays until the game ends, so it holds up nobody who goes elsewhere.
void SimView::saveSandbox() {
  if (!sceneEdited) return;
  if (scene.bodies.empty()) return forgetSandbox();
  auto edit = context.getSharedPreferences(SaveSlots::STORE).edit();
  edit.putString(SANDBOX_SCENE, snapshot());
  // New names follow from the time: from zero again, they would be those of bodies there.
  edit.putString(SANDBOX_TIME, numberText(game.galTime));
  edit.commit();
}

void SimView::forgetSandbox() {
  if (game.galaxy || !sceneEdited) return;  // an untouched one isn't what is stored
  auto edit = context.getSharedPreferences(SaveSlots::STORE).edit();
  edit.remove(SANDBOX_SCENE);
  edit.remove(SANDBOX_TIME);
  edit.commit();
}

void SimView::endSession() { std::exchange(session, std::make_shared<AloneSession>(*this))->leave(); }

void SimView::adopt(Game&& next) {
  game = std::move(next);
  game.serial = newSerial();
  if (!game.guide) game.guide = std::make_shared<Guide>();
  map = {};
  worm = {};
  paused = hudHidden = false;
  seedDice();
}

bool SimView::openWorld(Game&& next) {
  auto left = parseSnapshot(std::exchange(next.shownAs, {}));
  if (!saveGame() && !std::exchange(lossTold, true)) {
    toast("Your galaxy could not be saved. Try again to leave it unsaved");
    return false;
  }
  if (!next.joinedWorld) endSession();
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  if (!next.galaxy) readDouble(prefs.getString(SANDBOX_TIME), next.galTime);
  adopt(std::move(next));
  screens.closeAll();
  civView->opened();
  speedIndex = game.civ ? CIV_SPEED : PLAIN_SPEED;
  if (!game.galaxy) {
    loadPreset(0);
    const std::string text = prefs.getString(SANDBOX_SCENE);
    auto kept = parseSnapshot(text);
    if (kept ? kept->damaged || kept->newer : !text.empty()) {
      auto edit = prefs.edit();
      SaveSlots::keepText(prefs, edit, std::string(SANDBOX_SCENE));
      if (!kept) edit.remove(SANDBOX_SCENE);  // or it would be told each time
      edit.commit();
      toast("Parts of your sandbox are damaged and missing here. Its old text is kept");
    }
    if (kept) {
      restore(std::move(*kept));
      recogniseScene();
      sceneEdited = !secondCopy;  // the other copy may go on with it
    }
    return true;
  }
  Galaxy::StarSys* const sys = game.currentSystem;
  if (!left) {
    enterSystem(sys ? *sys : homeSystem(*game.galaxy));
  } else {
    restore(std::move(*left));
    if (sys) {
      cameBack(*sys);
      sceneEdited = !sys->storedBodies.empty();
    } else {
      recogniseScene();
      sceneEdited = true;  // it may have been
      civView->systemLoaded();
    }
  }
  if (!civView->homeWorld().empty()) civView->showHome();
  return true;
}

// The save of the game in memory is gone. One in play gets a new slot with its next save; one that was left
// for the title goes, too, or it would come back. The scene without a galaxy has no slot.
void SimView::slotDeleted() {
  if (!game.galaxy || !screens.find<TitleMenu>() || session->live()) {
    game.slotId = -1;
    game.markAllUnsaved();
    return;
  }
  clearView();
  sceneEdited = false;
  adopt({});
}

bool SimView::openSlot(int id) {
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  const SaveSlot* const found = saves.byId(id);
  if (!found) return false;
  const SaveSlot slot = *found;  // saving the running game rebuilds the list
  try {
    if (!slot.readable) throw std::invalid_argument("its description is damaged");
    if (isNewer(prefs, slot)) throw std::invalid_argument(NEWER);
    if (slot.needsUpgrade) {
      if (Civ::upgradeVersion(prefs.getString(SaveSlots::key("civ", id))) <= 0)
        throw std::invalid_argument("this save format is not supported for conversion");
      screens.open<UpgradeQuestion>(*this, id);
      return false;
    }
    if (id == game.slotId && !saveGame()) {
      screens.closeAll();  // the latest is only in memory, and still there
      return true;
    }
    if (!openWorld(readGame(prefs, slot))) return false;
  } catch (const std::invalid_argument& e) {
    toast("Couldn't open " + slot.name + ": " + e.what());
    return false;
  }
  auto edit = prefs.edit();
  edit.putInt("lastSlot", id);
  const auto unread = std::exchange(game.unread, {});
  for (const std::string& key : unread) SaveSlots::keepText(prefs, edit, key);
  edit.commit();
  toast("Welcome back to " + game.galaxy->name);
  if (!unread.empty()) toast("Parts of this save are damaged and missing here. Its old texts are kept");
  return true;
}

void SimView::createGalaxy() {
  if (newGalaxy.stale || !newGalaxy.preview) newGalaxy.renewPreview();
  if (!newGalaxy.preview) return;
  Game next;
  if (newGalaxy.creative) {
    next.galaxy = std::exchange(newGalaxy.preview, nullptr);
    next.currentSystem = &homeSystem(*next.galaxy);
    ensureHome(*next.currentSystem, {}, NO_SPECIES);
  } else {
    next = foundGame(std::exchange(newGalaxy.preview, nullptr), newGalaxy.species);
    next.civ->fog = !newGalaxy.revealMap;
    next.civ->rivalsPlaced = !newGalaxy.computerCivs;
  }
  if (!openWorld(std::move(next))) return newGalaxy.renewPreview();
  const bool saved = saveGame(true);
  if (game.civ) return toast("Your people await on " + game.civ->homeWorld + ". Launch a station to begin");
  toast(std::string("Creative galaxy: every tool is yours, no civilization") +
        (saved && context.flush() ? ". Saved separately" : ""));
}

// Keeps the older texts beside the new ones. Nothing is written unless all of it can be.
void SimView::upgradeSlot(int id) {
  const SaveSlot* slot = saves.byId(id);
  if (!slot) return;
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  const auto key = [id](std::string_view prefix) { return SaveSlots::key(prefix, id); };
  const std::string old = prefs.getString(key("civ"));
  const auto civ = Civ::upgrade(old);
  if (!civ || civ->homeSys >= slot->stars)
    return toast("Conversion failed. Your original save is unchanged.");
  auto edit = prefs.edit();
  if (!prefs.contains(key("civ.backup"))) edit.putString(key("civ.backup"), old);
  edit.putString(key("civ.backup.v" + std::to_string(Civ::upgradeVersion(old))), old);
  if (!prefs.contains(key("state.backup")))
    edit.putString(key("state.backup"), prefs.getString(key("state")));
  edit.putFloat(key("orbit.rate"), float(OrbitRate::LEGACY));
  edit.putString(key("civ"), civ->save());
  if (!edit.commit()) return toast("Could not save conversion");
  saves.refresh(prefs);
  openSlot(id);
}

// The classic scenes, without a galaxy.
void SimView::openSandbox() {
  if (!game.galaxy && savesWorld()) {  // as it was left
    endSession();
    game.serial = newSerial();  // who opens a world gives up a game that is still being joined
    return screens.closeAll();
  }
  if (!openWorld({})) return;
  toast("Sandbox: everything goes. Tap Galaxy to create a galaxy.");
}

void SimView::onClose() { saveGame(); }
