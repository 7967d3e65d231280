// The options with their credits, and the list of saved galaxies.
#include <algorithm>
#include <cmath>

#include "civ/rules/words.h"
#include "platform/platform.h"
#include "sandbox/sim_view.h"
#include "ui/command_ids.h"

namespace {

constexpr int64_t SECOND_TAP = 4000;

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
  SimView& view;
  const RectF list;
  const float dp;
  float y;

  Rows(SimView& view, const RectF& list)
      : view(view), list(list), dp(view.density), y(list.top + 4 * view.density - view.pages.listScroll) {}

  bool shown(float height) const { return list.top < y + height && y < list.bottom; }
  void next(float height) { y += height + 8 * dp; }

  void heading(std::string_view text) {
    if (y > list.top + 4 * dp - view.pages.listScroll) y += 4 * dp;
    if (shown(30 * dp)) {
      view.btn(0, Kind::ROW_LABEL, 0, text, false, list.left + 4 * dp, y, list.right, y + 30 * dp);
    }
    y += 30 * dp;
  }
  Btn* row(int id, int kind, int icon, std::string_view text, std::string_view sub, bool on) {
    Btn* button = nullptr;
    if (shown(56 * dp)) {
      button = &view.btn(id, kind, icon, text, on, list.left, y, list.right, y + 56 * dp);
      button->sub = sub;
    }
    next(56 * dp);
    return button;
  }
  void volume(int id, std::string_view text, float level) {
    if (shown(56 * dp)) {
      const float bottom = y + 56 * dp;
      view.btn(0, Kind::PANEL, 0, {}, false, list.left, y, list.right, bottom);
      view.btn(0, Kind::ROW_LABEL, 0, text, false, list.left + 14 * dp, y, list.left + 150 * dp, bottom).sub =
          level <= 0.001f ? "Off" : std::to_string(int(std::floor(level * 100 + 0.5f))) + "%";
      view.btn(id, Kind::SLIDER, 0, {}, false, list.left + 150 * dp, y, list.right - 6 * dp, bottom).value =
          level;
    }
    next(56 * dp);
  }
  void choice(int less, int more, std::string_view text, std::string_view sub, std::string_view value) {
    if (shown(56 * dp)) {
      view.btn(0, Kind::ROW_LABEL, 0, text, false, list.left + 4 * dp, y, list.left + 110 * dp, y + 56 * dp)
          .sub = sub;
      view.selector(less, more, value, {}, list.left + 116 * dp, y, list.right, y + 56 * dp);
    }
    next(56 * dp);
  }
  void finish() {
    Screens& pages = view.pages;
    pages.listScrollMax = std::max(0.0f, pages.listScroll + y - list.bottom);
    pages.listScroll = std::min(pages.listScroll, pages.listScrollMax);
  }
};

std::string ago(int64_t ms) {
  constexpr int64_t MINUTE = 60000, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
  if (ms < MINUTE) return "just now";
  if (ms < HOUR) return std::to_string(ms / MINUTE) + " min ago";
  if (ms < DAY) return std::to_string(ms / HOUR) + " h ago";
  return std::to_string(ms / DAY) + " d ago";
}

std::string describe(const SaveSlot& s) {
  if (!s.readable) return "This save can't be read";
  if (s.needsUpgrade) return "Older save - conversion required";
  const auto name = [](const auto& names, int i) {
    return std::string(names[size_t(std::clamp(i, 0, int(names.size()) - 1))]);
  };
  std::string text = (s.creative ? "Creative · " : "Civilization · ") + name(Galaxy::TYPE_NAMES, s.shape) +
                     " · " + std::to_string(s.stars) + " stars · " + std::to_string(s.lifePercent) +
                     "% life · " + name(Galaxy::LANE_NAMES, s.lanesAndHazard & 15) + " lanes";
  if (s.lanesAndHazard >= 16 && s.version >= 8) {
    text += " · " + std::to_string(s.lanesAndHazard / 16) + "% hazard";
  }
  return text + "\nAt " + s.place + " · " + std::to_string(s.visited.size()) + " visited · " +
         ago(kx_time_now_ms() - s.savedAt);
}

}  // namespace

void SimView::buildOptionsUi() {
  btnCount = 0;
  const float dp = density, w = float(width), column = std::min(w - 24 * dp, 480 * dp),
              left = (w - column) / 2;
  if (pages.keys) return buildKeysUi();
  topBack(pages.credits ? "Special thanks" : "Options");
  pages.listRect = {left, topBarH + 6 * dp, left + column, float(height) - 34 * dp};
  const Options& o = options;
  Rows rows(*this, pages.listRect);
  if (pages.credits) {
    rows.heading("WITH THANKS");
    for (const Credit& credit : CREDITS) rows.row(0, Kind::ACTION, 49, credit.title, credit.where, false);
    return;
  }

  rows.heading("SOUND");
  rows.volume(Cmd::VOL_MASTER, "MASTER VOLUME", o.volMaster);
  rows.volume(Cmd::VOL_MUSIC, "MUSIC", o.volMusic);
  rows.volume(Cmd::VOL_SFX, "SOUND EFFECTS", o.volSfx);
  rows.heading("DISPLAY");
  rows.row(Cmd::TRAILS, Kind::SWITCH, 0, "Orbit trails", "Fading lines behind moving bodies", o.trailsOn);
  rows.row(Cmd::LABELS, Kind::SWITCH, 0, "Body labels", "Names next to planets and stars", o.labelsOn);
  rows.row(Cmd::WIND, Kind::SWITCH, 0, "Ambient solar wind", "Stars gently shed glowing gas", o.windOn);
  rows.heading("SIMULATION");
  constexpr std::array<std::string_view, 3> QUALITY{"faster", "recommended", "most accurate"};
  rows.choice(Cmd::QUALITY_PREV, Cmd::QUALITY_NEXT, "PHYSICS", QUALITY[size_t(o.quality)],
              QUALITY_NAMES[size_t(o.quality)]);
  rows.heading("EVENTS");
  constexpr std::array<std::array<std::string_view, 2>, 3> EVENTS{{{"NEWS", "Things that already happened"},
                                                                   {"WARNINGS", "Trouble building up"},
                                                                   {"CRISES", "Something of yours at risk"}}};
  constexpr std::array<std::string_view, 3> ACTIONS{"Notify only", "Slow to 1 day/s", "Pause"};
  for (int i = 0; i < int(EVENTS.size()); ++i) {
    const auto& [name, what] = EVENTS[size_t(i)];
    rows.choice(Cmd::EVENT_ACTION + 2 * i, Cmd::EVENT_ACTION + 2 * i + 1, name, what,
                ACTIONS[size_t(o.eventActions[size_t(i)])]);
  }
  rows.heading("MORE");
  rows.row(Cmd::KEY_MAP, Kind::ACTION, 18, keysTitle(), keysSubtitle(), false);
  rows.row(Cmd::CREDITS, Kind::ACTION, 49, "Special thanks", "Who and what made this game", false);
  rows.heading("PERFORMANCE");
  rows.row(Cmd::SHOW_FPS, Kind::SWITCH, 0, "FPS counter", "Frames per second in the corner", o.fpsOn);
  rows.y += 16 * dp;
  const bool armed = kx_time_now_ms() - pages.allArmedAt < SECOND_TAP;
  const size_t count = saves.slots.size();
  Btn* all = rows.row(Cmd::DELETE_ALL_SAVES, Kind::ACTION, 25,
                      armed ? "Tap again to confirm" : "Delete all saved games",
                      ::count(int(count), "saved galaxy", "saved galaxies"), false);
  if (all) all->disabled = count == 0;
  rows.finish();
}

void SimView::drawUpgrade(Canvas& canvas) {
  btnCount = 0;
  const float dp = density, w = std::min(float(width) - 24 * dp, 540 * dp);
  const float left = (float(width) - w) / 2, right = left + w, middle = float(width) / 2;
  const float top = float(height) / 2 - 90 * dp;
  btn(0, Kind::PANEL, 0, {}, false, left, top, right, top + 180 * dp);
  const auto line = [&](std::string_view text, float y) {
    btn(0, Kind::ROW_LABEL, 0, text, false, left + 8 * dp, y, right - 8 * dp, y + 44 * dp);
  };
  line("Are you sure you want to load this save?", top + 8 * dp);
  line("Conversion will take a moment.", top + 52 * dp);
  btn(Cmd::UPGRADE_CONFIRM, Kind::ACTION, 0, "Convert and load", true, left + 8 * dp, top + 106 * dp,
      middle - 4 * dp, top + 162 * dp);
  btn(Cmd::UPGRADE_CANCEL, Kind::ACTION, 0, "Cancel", false, middle + 4 * dp, top + 106 * dp, right - 8 * dp,
      top + 162 * dp);
  for (int i = 0; i < btnCount; ++i) drawBtn(canvas, btnPool[size_t(i)]);
}

void SimView::buildSavesUi() {
  btnCount = 0;
  topBack("Saved Games");
  const float dp = density, w = float(width), column = std::min(w - 24 * dp, 560 * dp),
              left = (w - column) / 2, right = left + column;
  pages.listRect = {left, topBarH + 6 * dp, right, float(height) - 12 * dp};
  const RectF& list = pages.listRect;
  if (saves.slots.empty()) {
    btn(Cmd::SINGLEPLAYER, Kind::ACTION, 33, "Create a galaxy", true, left, list.top + 60 * dp, right,
        list.top + 116 * dp)
        .sub = "Your galaxies are saved automatically";
    return;
  }
  float y = list.top - pages.listScroll;
  for (size_t i = 0; i < saves.slots.size(); ++i, y += 96 * dp) {
    if (y + 88 * dp <= list.top || y >= list.bottom) continue;
    const SaveSlot& slot = saves.slots[i];
    btn(Cmd::OPEN_SLOT + int(i), Kind::SAVE_CARD, 0, slot.name, slot.id == game.slotId, left, y, right,
        y + 88 * dp)
        .sub = describe(slot);
    const bool armed = pages.armedSlot == slot.id && kx_time_now_ms() - pages.armedAt < SECOND_TAP;
    btn(Cmd::DELETE_SLOT + int(i), Kind::ROUND, 25, {}, armed, right - 44 * dp, y + 8 * dp, right - 8 * dp,
        y + 44 * dp);
  }
  pages.listScrollMax = std::max(0.0f, float(saves.slots.size()) * 96 * dp - list.height());
  pages.listScroll = std::min(pages.listScroll, pages.listScrollMax);
}
