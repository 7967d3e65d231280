// The player's options, under keys of the common store.
#include <algorithm>
#include <cmath>

#include "sandbox/sim_view.h"
#include "ui/sfx.h"

namespace {

// Rounds to the nearest whole percent, so the steps of the sliders come back unchanged: 0.35 is
// stored as 35 and read as 0.35.
int percent(float volume) { return int(std::floor(double(volume * 100) + 0.5)); }
// The fallback is in percent too. A stored number out of range is brought back to between 0 and 1.
float volume(const SharedPreferences& prefs, std::string_view key, int fallback) {
  return std::clamp(float(prefs.getInt(key, fallback)) / 100, 0.0f, 1.0f);
}

std::string eventKey(size_t grade) { return "opt.ev." + std::to_string(grade); }

}  // namespace

void SimView::loadOptions() {
  const SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  // Just a stored 1 means on; other numbers count as off.
  const auto flag = [&prefs](std::string_view key, int fallback) { return prefs.getInt(key, fallback) == 1; };
  Options& o = options;
  o.trailsOn = flag("opt.trails", 1);
  o.labelsOn = flag("opt.labels", 1);
  o.windOn = flag("opt.wind", 1);
  o.fpsOn = flag("opt.fps", 0);
  o.quality = std::clamp(prefs.getInt("opt.quality", 1), 0, 2);
  o.volMaster = volume(prefs, "opt.vol.master", 100);
  // The on-off flag matters only while no volume is stored: on then gives 80 %, off gives silence.
  // The effects below work alike.
  o.volMusic = volume(prefs, "opt.vol.music", flag("opt.music", 1) ? 80 : 0);
  o.volSfx = volume(prefs, "opt.vol.sfx", flag("opt.sfx", 1) ? 80 : 0);
  for (size_t i = 0; i < o.eventActions.size(); ++i)
    o.eventActions[i] = std::clamp(prefs.getInt(eventKey(i), Options::EVENT_DEFAULTS[i]), 0, 2);
  // Must follow the volumes, as it also derives the two audible flags that saveOptions writes.
  applyVolumes();
  saves.refresh(prefs);
}

void SimView::saveOptions() {
  const Options& o = options;
  auto edit = context.getSharedPreferences(SaveSlots::STORE).edit();
  edit.putInt("opt.trails", o.trailsOn)
      .putInt("opt.labels", o.labelsOn)
      .putInt("opt.wind", o.windOn)
      .putInt("opt.fps", o.fpsOn)
      .putInt("opt.quality", o.quality)
      .putInt("opt.music", o.musicAudible)
      .putInt("opt.sfx", o.sfxAudible)
      .putInt("opt.vol.master", percent(o.volMaster))
      .putInt("opt.vol.music", percent(o.volMusic))
      .putInt("opt.vol.sfx", percent(o.volSfx));
  for (size_t i = 0; i < o.eventActions.size(); ++i) edit.putInt(eventKey(i), o.eventActions[i]);
  edit.commit();
}

void SimView::applyVolumes() {
  // Master at 0.5 and music at 0.8 play the music at 0.4, and a master of 0 silences both.
  const float musicLevel = options.volMaster * options.volMusic, effects = options.volMaster * options.volSfx;
  options.musicAudible = musicLevel > 0.001f;
  options.sfxAudible = effects > 0.001f;
  music.setLevel(musicLevel);
  music.setEnabled(options.musicAudible);
  Sfx::level = effects;
  Sfx::enabled = options.sfxAudible;
}

AmbientMusic::Song SimView::musicHere() const {
  // The first match wins: a screen that stops the game outranks an alarm, an alarm the open map,
  // and the map a black hole.
  if (screens.stopsGame()) return AmbientMusic::DEFAULT;
  if (civActive() && civView->alarm()) return AmbientMusic::ALERT;
  if (mapOpen()) return AmbientMusic::GALAXY;
  return game.here() && Star::isHole(game.currentSystem->kind) ? AmbientMusic::BLACK_HOLE
                                                               : AmbientMusic::DEFAULT;
}

void SimView::setTrails(bool on) {
  options.trailsOn = on;
  if (on) return;
  // Otherwise old lines would still be there when trails are switched on again.
  for (const auto& body : scene.bodies) body->clearTrail();
}

void SimView::deleteAllSaves() {
  if (!ownsSaves()) return;
  SharedPreferences& prefs = context.getSharedPreferences(SaveSlots::STORE);
  auto edit = prefs.edit();
  // The removals are gathered in one edit. The slot list is refreshed only after the commit, since
  // this loop is still walking it.
  for (const SaveSlot& slot : saves.slots) SaveSlots::remove(prefs, edit, slot.id);
  edit.remove("slots");
  edit.remove("lastSlot");
  edit.commit();
  saves.refresh(prefs);
  slotDeleted();
  toast("All saved games deleted");
}
