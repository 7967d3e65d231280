// The title screen: the logo beside a turning galaxy, and its two pages of buttons.
#include <algorithm>
#include <cctype>

#include "platform/platform.h"
#include "sandbox/menus/title_galaxy.h"
#include "sandbox/sim_view.h"
#include "ui/command_ids.h"
#include "version.h"

namespace {

// One column of equal rows.
struct Column {
  SimView& view;
  float left, right, top, row, gap;

  Btn& add(int id, std::string_view label, std::string_view sub, int icon, bool lit = false) {
    return place(id, label, sub, icon, lit, left, right);
  }
  void pair(int first, std::string_view label, std::string_view sub, int icon, int second,
            std::string_view label2, std::string_view sub2, int icon2) {
    const float middle = (left + right) / 2, y = top;
    place(first, label, sub, icon, false, left, middle - gap / 2);
    top = y;
    place(second, label2, sub2, icon2, false, middle + gap / 2, right);
  }

 private:
  Btn& place(int id, std::string_view label, std::string_view sub, int icon, bool lit, float from, float to) {
    Btn& button = view.btn(id, Kind::ACTION, icon, label, lit, from, top, to, top + row);
    button.sub = sub;
    top += row + gap;
    return button;
  }
};

}  // namespace

bool SimView::landscape() const { return float(width) > 1.15f * float(height); }

void SimView::buildTitleUi() {
  btnCount = 0;
  topBarH = 0;
  const float dp = density, w = float(width), h = float(height), gap = 10 * dp;
  const SaveSlot* last = saves.toContinue(context.getSharedPreferences(SaveSlots::STORE));
  const int rows = !pages.singleplayer ? 2 : last ? 5 : 4;

  Column column{*this, 0, 0, 0, 0, gap};
  if (landscape()) {
    const float cw = std::min(360 * dp, 0.46f * w);
    column.left = 0.52f * w + (0.48f * w - cw) / 2;
    column.right = column.left + cw;
    column.row = std::min(54 * dp, (h - 82 * dp) / 6);
  } else {
    const float cw = std::min(w - 48 * dp, 340 * dp);
    column.left = (w - cw) / 2;
    column.right = column.left + cw;
    column.row = std::min(56 * dp, (h - 74 * dp - std::min(h - 350 * dp, 0.4f * h)) / 6);
  }
  const float stack = float(rows) * (column.row + gap) - gap;
  column.top = std::max(8 * dp, landscape() ? (h - stack) / 2 : h - 36 * dp - stack);

  if (!pages.singleplayer) {
    column.add(
        Cmd::SINGLEPLAYER, "Singleplayer",
        last ? "Continue Galaxy, New Galaxy, Saved Galaxies, Sandbox" : "New Galaxy, Saved Galaxies, Sandbox",
        33, true);
    column.pair(Cmd::OPTIONS, "Options", "Sound, display", 18, Cmd::QUIT, "Quit", "Saves first", 25);
    return;
  }
  if (last) column.add(Cmd::CONTINUE, "Continue Galaxy", last->name + " - " + last->place, 11, true);
  column.add(Cmd::NEW_GALAXY, "New Galaxy", "Create a new singleplayer civilization", 33, !last);
  column.add(
      Cmd::SAVED_GALAXIES, "Saved Galaxies",
      std::to_string(saves.slots.size()) + (saves.slots.size() == 1 ? " saved galaxy" : " saved galaxies"),
      16);
  column.add(Cmd::SANDBOX, "Sandbox", "Creative mode", 2);
  column.add(Cmd::PAGE_BACK, "Back to main menu", {}, 25);
}

void SimView::drawTitle(Canvas& canvas) {
  const float dp = density, w = float(width), h = float(height);
  const bool wide = landscape();
  const float first = btnCount ? btnPool[0].rect.top - 8 * dp : 0.4f * h;
  const float x = (wide ? 0.26f : 0.5f) * w, bottom = wide ? h - 24 * dp : first;
  const float logo = wide ? 0.2f * h : std::max(64 * dp, 0.22f * first);
  const float room = (wide ? 0.48f : 1) * w;

  const float radius = std::min((bottom - logo - 40 * dp) * 1.05f, (wide ? 0.45f : 0.9f) * w) / 2;
  titleGalaxy->turn(kx_time_uptime_ns());
  if (radius > 30 * dp) {
    titleGalaxy->draw(canvas, fillPaint, newGalaxy, dp, frameCount, x, (logo + 40 * dp + bottom) / 2, radius);
  }

  constexpr std::string_view LOGO = "VANTREL";
  textPaint.textAlign = Paint::CENTER;
  textPaint.fakeBold = true;
  fitText(LOGO, room - 32 * dp, 44 * dp);
  textPaint.color = 0x405AB4FF;
  for (const auto& [dx, dy] : {std::pair{-2.25f, 0.0f}, {-0.75f, 2.0f}, {0.75f, 0.0f}, {2.25f, 2.0f}}) {
    canvas.drawText(LOGO, x + dx * dp, logo + dy * dp, textPaint);
  }
  textPaint.color = 0xFFFFFFFF;
  canvas.drawText(LOGO, x, logo, textPaint);
  textPaint.fakeBold = false;
  label(canvas, "Build worlds. Break stars. Explore the galaxy.", x, logo + 26 * dp, room - 32 * dp, 13 * dp,
        0xB38FD0FF);

  std::string shape(Galaxy::TYPE_NAMES[size_t(titleGalaxy->type)]);
  shape[0] = char(std::tolower(shape[0]));
  std::string footer = std::string(VERSION_NAME) + " · " + titleGalaxy->name + ", " + shape +
                       " galaxy · seed " + std::to_string(titleGalaxy->seed);
  if (!options.musicAudible) footer += " · music off";
  label(canvas, footer, (wide ? 0.76f : 0.5f) * w, h - 12 * dp, room - 24 * dp, 10.5f * dp, 0x60FFFFFF);
  textPaint.textAlign = Paint::LEFT;
}
