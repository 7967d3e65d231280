/*
 * Lays out the options and the credits as scrolling columns and carries out what the player
 * changes. Each layout reads the options afresh, so a command or a slider only has to change a
 * value for the next layout to show it. Switches and choices are saved at once, while a slider
 * applies its volume as it moves and leaves the saving to slid. Both pages register their rows
 * first and then draw them together, while the list's clip still holds.
 */
#include "sandbox/menus/options_page.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/words.h"
#include "sandbox/menus/keys_page.h"
#include "sandbox/menus/title.h"
#include "ui/command_ids.h"
#include "ui/sfx.h"
#include "version.h"

namespace {

struct Credit {
  std::string_view title, where;
};
constexpr Credit CREDITS[] = {
    {"Music and sounds", "Composed for this game and made by its own synthesiser"},
    {"Inter and DejaVu", "The typefaces"},
    {"SDL, libepoxy, Mesa", "Window, pads, sound output and drawing"},
    {"stb, fmt, curl, libsecret", "Fonts and pictures, numbers, the network, safe-keeping"},
};

// A scrolling column whose rows outside the list take their place but aren't registered.
struct Rows {
  SimView& sim;
  const RectF list;
  const float dp = sim.density, top;
  // Starts from top, which must therefore be declared before it. Top stays where the scrolled
  // content begins, so the distance between the two is the height used so far.
  float y = top;

  Rows(SimView& sim, const RectF& list, float scroll)
      : sim(sim), list(list), top(list.top + 4 * sim.density - scroll) {}

  // A row that is only partly inside the list counts as shown; the clip cuts off the rest.
  bool shown(float height) const { return list.top < y + height && y < list.bottom; }
  void next(float height) { y += height + 8 * dp; }

  void heading(std::string_view text) {
    // Sections get some extra room above them, except for the first.
    if (y > top) y += 4 * dp;
    if (shown(30 * dp)) {
      sim.btn(0, Kind::ROW_LABEL, Icon::NONE, text, false, list.left + 4 * dp, y, list.right, y + 30 * dp);
    }
    y += 30 * dp;
  }
  // Returns null for a row scrolled out of view, so callers must check before they change the
  // button. The row takes its height either way, or the list's length would depend on the scroll.
  Btn* row(int id, int kind, Icon::Id icon, std::string_view text, std::string_view sub, bool on) {
    Btn* button = nullptr;
    if (shown(56 * dp)) {
      button = &sim.btn(id, kind, icon, text, on, list.left, y, list.right, y + 56 * dp);
      button->sub = sub;
    }
    next(56 * dp);
    return button;
  }
  void volume(int id, std::string_view text, float level) {
    if (shown(56 * dp)) {
      const float bottom = y + 56 * dp;
      // The plate and the label have id 0; the slider alone carries the command.
      sim.btn(0, Kind::PANEL, Icon::NONE, {}, false, list.left, y, list.right, bottom);
      sim.btn(0, Kind::ROW_LABEL, Icon::NONE, text, false, list.left + 14 * dp, y, list.left + 150 * dp,
              bottom)
          .sub = level <= 0.001f ? "Off" : std::to_string(int(std::floor(level * 100 + 0.5f))) + "%";
      sim.btn(id, Kind::SLIDER, Icon::NONE, {}, false, list.left + 150 * dp, y, list.right - 6 * dp, bottom)
          .value = level;
    }
    next(56 * dp);
  }
  void choice(int less, int more, std::string_view text, std::string_view sub, std::string_view value) {
    if (shown(56 * dp)) {
      sim.btn(0, Kind::ROW_LABEL, Icon::NONE, text, false, list.left + 4 * dp, y, list.left + 206 * dp,
              y + 56 * dp)
          .sub = sub;
      sim.selector(less, more, value, {}, list.left + 212 * dp, y, list.right, y + 56 * dp);
    }
    next(56 * dp);
  }
  // The 4 dp are the gap that the constructor leaves above the first row.
  float height() const { return y - top + 4 * dp; }
};

}  // namespace

void OptionsPage::layOut() {
  top("Options");
  beginList(480, 34);
  // The back button is registered and drawn by now, so drawing from this index on covers just the
  // rows.
  const int first = sim.btnCount;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const Options& o = sim.options;
  Rows rows(sim, list, listScroll);
  rows.heading("SOUND");
  rows.volume(Cmd::VOL_MASTER, "MASTER VOLUME", o.volMaster);
  rows.volume(Cmd::VOL_MUSIC, "MUSIC", o.volMusic);
  rows.volume(Cmd::VOL_SFX, "SOUND EFFECTS", o.volSfx);
  rows.heading("DISPLAY");
  rows.row(Cmd::TRAILS, Kind::SWITCH, Icon::NONE, "Orbit trails", "Fading lines behind moving bodies",
           o.trailsOn);
  rows.row(Cmd::LABELS, Kind::SWITCH, Icon::NONE, "Body labels", "Names next to planets and stars",
           o.labelsOn);
  rows.row(Cmd::WIND, Kind::SWITCH, Icon::NONE, "Ambient solar wind", "Stars gently shed glowing gas",
           o.windOn);
  rows.heading("SIMULATION");
  constexpr std::array<std::string_view, 3> QUALITY{"faster", "recommended", "most accurate"};
  rows.choice(Cmd::QUALITY_PREV, Cmd::QUALITY_NEXT, "PHYSICS", QUALITY[size_t(o.quality)],
              sim.QUALITY_NAMES[size_t(o.quality)]);
  // The rate is kept under the id of a save slot, so a galaxy without one gets no row. Where the
  // session doesn't own the galaxy, the row shows but is disabled.
  if (sim.game.civ && sim.game.slotId >= 0) {
    Btn* row = rows.row(Cmd::ORBITAL_MOTION, Kind::ACTION, Icon::BARRED,
                        legacyOrbits() ? "Orbital motion: Legacy (10x)" : "Orbital motion: Standard",
                        "Per-world pace; economy time stays unchanged", legacyOrbits());
    if (row) row->disabled = !sim.session->ownsGalaxy();
  }
  rows.heading("MORE");
  const Controls& controls = sim.controls;
  rows.row(Cmd::KEY_MAP, Kind::ACTION, Icon::QUESTION, std::string(controls.title()),
           controls.device == Controls::PAD
               ? std::string(Controls::familyName(controls.family())) + " · see and change every button"
               : "See and change every key",
           false);
  rows.row(Cmd::CREDITS, Kind::ACTION, Icon::MUSIC, "Special thanks", "Who and what made this game", false);
  rows.heading("EVENTS");
  constexpr std::array<std::array<std::string_view, 2>, 3> EVENTS{{{"NEWS", "Things that already happened"},
                                                                   {"WARNINGS", "Trouble building up"},
                                                                   {"CRISES", "Something of yours at risk"}}};
  constexpr std::array<std::string_view, 3> ACTIONS{"Notify only", "Slow to 1 day/s", "Pause"};
  for (int i = 0; i < int(EVENTS.size()); ++i) {
    const auto& [name, what] = EVENTS[size_t(i)];
    // Each event takes two ids in a row, one for each direction: CRISES, with i = 2, gets
    // EVENT_ACTION + 4 and + 5. Command takes them apart again.
    rows.choice(Cmd::EVENT_ACTION + 2 * i, Cmd::EVENT_ACTION + 2 * i + 1, name, what,
                ACTIONS[size_t(o.eventActions[size_t(i)])]);
  }
  rows.heading("PERFORMANCE");
  rows.row(Cmd::SHOW_FPS, Kind::SWITCH, Icon::NONE, "FPS counter", "Frames per second in the corner",
           o.fpsOn);
  if (benchmark) {
    // The note gives way to the reason whenever the row is disabled.
    const std::string note = mayMeasure() ? benchmark->note() : "Return to the title screen first";
    if (Btn* row = rows.row(Cmd::BENCHMARK, Kind::ACTION, Icon::QUESTION, "Run benchmark", note, false))
      row->disabled = !mayMeasure();
  }
  rows.y += 16 * dp;
  const size_t count = sim.saves.slots.size();
  Btn* all = rows.row(Cmd::DELETE_ALL_SAVES, Kind::ACTION, Icon::CROSS,
                      deletingAll.armed() ? "Tap again to confirm" : "Delete all saved games",
                      ::count(int(count), "saved galaxy", "saved galaxies"), false);
  if (all) all->disabled = count == 0;
  // Has to come before endList, or rows at the edges would be drawn over the title bar and the
  // version below.
  sim.drawBtns(sheet, first);
  endList(rows.height());
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, VERSION_NAME, w / 2, h - 16 * dp, w, 11 * dp, 0x60FFFFFF);
  sim.textPaint.textAlign = Paint::LEFT;
}

void CreditsPage::layOut() {
  top("Special thanks");
  beginList(480, 34);
  const int first = sim.btnCount;
  Rows rows(sim, list, listScroll);
  rows.heading("WITH THANKS");
  for (const Credit& credit : CREDITS)
    rows.row(0, Kind::ACTION, Icon::MUSIC, credit.title, credit.where, false);
  sim.drawBtns(sheet, first);
  endList(rows.height());
}

// A run takes the place of the open game.
bool OptionsPage::mayMeasure() const { return sim.screens.find<TitleMenu>() && !sim.session->live(); }

// A rate up to 5 % above the standard still counts as standard, so the rounding of a stored float
// can't tip the answer.
bool OptionsPage::legacyOrbits() const { return sim.game.orbitRate > 1.05 * OrbitRate::STANDARD; }

void OptionsPage::changeOrbits() {
  Game& game = sim.game;
  // The same conditions as for the row in layOut, checked again before anything changes.
  if (!game.civ || game.slotId < 0 || !sim.session->ownsGalaxy()) return;
  game.orbitRate = legacyOrbits() ? OrbitRate::STANDARD : OrbitRate::LEGACY;
  // Stored for this slot and not among the options, which is why command returns without saving
  // them.
  sim.context.getSharedPreferences(SaveSlots::STORE)
      .edit()
      .putFloat(SaveSlots::key("orbit.rate", game.slotId), float(game.orbitRate))
      .commit();
  // Asks again after the change, so the toast names the new state.
  sim.toast(legacyOrbits() ? "Orbital motion: legacy (10x)" : "Orbital motion: standard");
}

bool OptionsPage::command(int id) {
  Options& o = sim.options;
  // An offset of 5 means event 5 / 2 = 2, and being odd, a step forward.
  if (const int event = id - Cmd::EVENT_ACTION; event >= 0 && event < 2 * int(o.eventActions.size())) {
    int& action = o.eventActions[size_t(event / 2)];
    // Adding 2 is a step back that never goes negative: 0 becomes 2, and 2 becomes 1. Unlike the
    // quality below, which stops at its ends, the actions go round.
    action = (action + (event % 2 ? 1 : 2)) % 3;
    sim.saveOptions();
    return true;
  }
  switch (id) {
    // Goes through the setter because switching off must also clear the trails already there.
    case Cmd::TRAILS: sim.setTrails(!o.trailsOn); break;
    case Cmd::LABELS: o.labelsOn = !o.labelsOn; break;
    case Cmd::WIND: o.windOn = !o.windOn; break;
    case Cmd::SHOW_FPS: o.fpsOn = !o.fpsOn; break;
    case Cmd::QUALITY_PREV: o.quality = std::max(0, o.quality - 1); break;
    case Cmd::QUALITY_NEXT: o.quality = std::min(int(sim.QUALITY_NAMES.size()) - 1, o.quality + 1); break;
    // From here on the cases return by themselves, as they change nothing that saveOptions writes.
    case Cmd::CREDITS: sim.screens.open<CreditsPage>(sim); return true;
    case Cmd::KEY_MAP: sim.screens.open<KeysPage>(sim); return true;
    case Cmd::ORBITAL_MOTION: changeOrbits(); return true;
    case Cmd::BENCHMARK:
      if (benchmark && mayMeasure()) benchmark->start();
      return true;
    case Cmd::DELETE_ALL_SAVES:
      // The list is checked first, so a tap without any saves doesn't reach the confirmation.
      if (!sim.saves.slots.empty() && deletingAll.confirmed()) sim.deleteAllSaves();
      return true;
    default: return Menu::command(id);
  }
  sim.saveOptions();
  return true;
}

void OptionsPage::slide(int id, float share) {
  Options& o = sim.options;
  // An id that is neither of the first two means the effects, so a further slider would need its
  // own case.
  float& volume = id == Cmd::VOL_MASTER ? o.volMaster : id == Cmd::VOL_MUSIC ? o.volMusic : o.volSfx;
  // Snaps to steps of 5 %: a share of 0.33 gives 7.1, floored to 7, and so 0.35.
  volume = std::floor(share * 20 + 0.5f) / 20;
  sim.applyVolumes();
}

void OptionsPage::slid(int id) {
  sim.saveOptions();
  // Lets the new level be heard; for the music slider no sound is played.
  if (id != Cmd::VOL_MUSIC) Sfx::play(Sfx::ORBIT);
}
