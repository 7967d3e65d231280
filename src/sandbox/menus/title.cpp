/*
 * Lays out the title and its singleplayer page as columns of equal rows, with the logo and the
 * turning galaxy, and runs the commands of both. TitleMenu::layOut serves the two pages: it sizes
 * a Column for rows(), places the logo by it, and lets fill() add the buttons. An override of one
 * of these must keep in step with the other, or the column is sized for the wrong number of rows.
 * Online commands go through OnlineLayer::current.
 */
#include "sandbox/menus/title.h"

#include <algorithm>
#include <cctype>

#include "civ/rules/words.h"
#include "platform/platform.h"
#include "sandbox/menus/online_commands.h"
#include "sandbox/menus/online_layer.h"
#include "sandbox/menus/options_page.h"
#include "sandbox/menus/saves_page.h"
#include "sandbox/menus/title_galaxy.h"
#include "version.h"

static OnlineLayer alone;
// It starts out pointing at a plain layer, so the title can call through it without a null check.
OnlineLayer* OnlineLayer::current = &alone;

// Works out the column for the given number of rows. At density 1 on 800 by 360 with five rows,
// the gap is 6.9, the column runs from 428 to 788, the rows are 46.3 high and the first begins at
// about 50.
TitleMenu::Column::Column(SimView& sim, int rows) : sim(sim) {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height), n = float(rows);
  gap = std::clamp((h - 48 * dp) / (9 * n), 2 * dp, 10 * dp);
  if (sim.landscape()) {
    const float cw = std::min(360 * dp, 0.46f * w);
    // Centred in the right 48% of the width; the logo and galaxy have the left 48%.
    left = 0.52f * w + (0.48f * w - cw) / 2;
    right = left + cw;
    row = std::min(54 * dp, (h - 82 * dp) / 6);
  } else {
    const float cw = std::min(w - 48 * dp, 340 * dp);
    left = (w - cw) / 2;
    right = left + cw;
    // Keeps up to 40% of the height free above for the logo. The division by 6, whatever the
    // number of rows, gives pages of different length the same row height where there is room.
    row = std::min(56 * dp, (h - 74 * dp - std::min(h - 350 * dp, 0.4f * h)) / 6);
  }
  // The last word on height: all rows and the gaps between them must fit into the screen less 48
  // dp.
  row = std::min(row, (h - 48 * dp - (n - 1) * gap) / n);
  const float stack = n * (row + gap) - gap;
  // Centred in landscape, otherwise ending 36 dp above the lower edge: three rows of 56 with gaps
  // of 10 make 188, so on a height of 800 they begin at 576.
  top = std::max(8 * dp, sim.landscape() ? (h - stack) / 2 : h - 36 * dp - stack);
}

Btn& TitleMenu::Column::add(int id, std::string_view label, std::string_view sub, Icon::Id icon, bool lit) {
  Btn& button = place(id, label, sub, icon, lit, left, right);
  // top is where the next row goes, so the order of calls is the order on screen.
  top += row + gap;
  return button;
}

std::pair<Btn&, Btn&> TitleMenu::Column::pair(const Half& a, const Half& b) {
  // The two halves keep one gap between them: from 0 to 340 with a gap of 10, they are 0 to 165
  // and 175 to 340.
  const float middle = (left + right) / 2;
  Btn& first = place(a.id, a.label, a.sub, a.icon, false, left, middle - gap / 2);
  Btn& second = place(b.id, b.label, b.sub, b.icon, false, middle + gap / 2, right);
  top += row + gap;
  return {first, second};
}

Btn& TitleMenu::Column::place(int id, std::string_view label, std::string_view sub, Icon::Id icon, bool lit,
                              float from, float to) {
  Btn& button = sim.btn(id, Kind::ACTION, icon, label, lit, from, top, to, top + row);
  button.sub = sub;
  return button;
}

void TitleMenu::layOut() {
  sim.topBarH = 0;
  Column column(sim, rows());
  // Before fill, which moves column.top down past the rows; the logo needs the top of the first.
  drawLogo(column.top);
  fill(column);
  const float dp = sim.density, right = float(sim.width) - 12 * dp;
  sim.btn(Cmd::ACCOUNT, Kind::ROUND, Icon::NONE, {}, false, right - 42 * dp, 10 * dp, right, 52 * dp);
  sim.drawBtns(sheet);
}

// Options and Quit share a row, so there are three, and a live session adds Resume and Leave.
int TitleMenu::rows() const { return sim.session->live() ? 5 : 3; }

void TitleMenu::fill(Column& column) {
  const bool live = sim.session->live();
  if (live) {
    column.add(Cmd::CONTINUE, sim.session->vsMode() ? "Resume VS." : "Resume Multiplayer",
               "Return to your connected session", Icon::PLAY, true);
    column.add(Cmd::LEAVE_GAME, "Leave Multiplayer", "Disconnect safely; your local worlds remain saved",
               Icon::CROSS);
  }
  const bool played = sim.saves.toContinue(sim.context.getSharedPreferences(SaveSlots::STORE));
  column.add(
      Cmd::SINGLEPLAYER, "Singleplayer",
      played ? "Continue Galaxy, New Galaxy, Saved Galaxies, Sandbox" : "New Galaxy, Saved Galaxies, Sandbox",
      Icon::GALAXY, !live);
  column.add(Cmd::MULTIPLAYER, "Multiplayer", "Host, join, browse servers, manage relays", Icon::GALAXY);
  column.pair({Cmd::OPTIONS, "Options", "Sound, display", Icon::QUESTION},
              {Cmd::QUIT, "Quit", sim.savesWorld() ? "Saves first" : "Back to the desktop", Icon::CROSS});
}

// Four fixed rows, and one more under the same condition that fill uses for Continue.
int SingleplayerMenu::rows() const {
  return sim.saves.toContinue(sim.context.getSharedPreferences(SaveSlots::STORE)) ? 5 : 4;
}

void SingleplayerMenu::fill(Column& column) {
  const SaveSlot* last = sim.saves.toContinue(sim.context.getSharedPreferences(SaveSlots::STORE));
  if (last) column.add(Cmd::CONTINUE, "Continue Galaxy", last->name + " - " + last->place, Icon::PLAY, true);
  // Lit only when there is nothing to continue, so just one button stands out.
  column.add(Cmd::NEW_GALAXY, "New Galaxy", "Create a new singleplayer civilization", Icon::GALAXY, !last);
  column.add(Cmd::SAVED_GALAXIES, "Saved Galaxies",
             count(int(sim.saves.slots.size()), "saved galaxy", "saved galaxies"), Icon::SYSTEM);
  column.add(Cmd::SANDBOX, "Sandbox", "Creative mode", Icon::PLANET);
  column.add(Cmd::PAGE_BACK, "Back to main menu", {}, Icon::CROSS);
}

void TitleMenu::drawLogo(float firstRow) {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const bool wide = sim.landscape();
  const float first = firstRow - 8 * dp;
  // The galaxy's space ends near the screen's lower edge in landscape, where the buttons stand
  // beside it, and just above the first button otherwise.
  const float x = (wide ? 0.26f : 0.5f) * w, bottom = wide ? h - 24 * dp : first;
  const float logo = wide ? 0.2f * h : std::max(64 * dp, 0.22f * first);
  const float room = (wide ? 0.48f : 1) * w;

  // Limited by the height under the logo and by the width. With density 1, width 400 and first at
  // 568, the logo is at 125, the height allows 423 and the width 360, so the radius is 180.
  const float radius = std::min((bottom - logo - 40 * dp) * 1.05f, (wide ? 0.45f : 0.9f) * w) / 2;
  // Called even when the galaxy is too small to be drawn, so that its clock runs on.
  sim.titleGalaxy->turn(kx_time_uptime_ns());
  if (radius > 30 * dp) {
    const float y = (logo + 40 * dp + bottom) / 2;
    sheet.art([this, x, y, radius](Canvas& canvas) {
      sim.titleGalaxy->draw(canvas, sim.fillPaint, sim.newGalaxy, sim.density, sim.frameCount, x, y, radius);
    });
  }

  constexpr std::string_view LOGO = "VANTREL";
  sim.textPaint.textAlign = Paint::CENTER;
  sim.textPaint.fakeBold = true;
  sim.fitText(LOGO, room - 32 * dp, 44 * dp);
  sim.textPaint.color = 0x405AB4FF;
  // Four faint copies, slightly shifted, make a blue glow; the white text goes over them.
  for (const auto& [dx, dy] : {std::pair{-2.25f, 0.0f}, {-0.75f, 2.0f}, {0.75f, 0.0f}, {2.25f, 2.0f}}) {
    sheet.drawText(LOGO, x + dx * dp, logo + dy * dp, sim.textPaint);
  }
  sim.textPaint.color = 0xFFFFFFFF;
  sheet.drawText(LOGO, x, logo, sim.textPaint);
  sim.textPaint.fakeBold = false;
  sim.label(sheet, "Build worlds. Break stars. Explore the galaxy.", x, logo + 26 * dp, room - 32 * dp,
            13 * dp, 0xB38FD0FF);

  std::string shape(Galaxy::TYPE_NAMES[size_t(sim.titleGalaxy->type)]);
  shape[0] = char(std::tolower(shape[0]));
  std::string footer = std::string(VERSION_NAME) + " · " + sim.titleGalaxy->name + ", " + shape +
                       " galaxy · seed " + std::to_string(sim.titleGalaxy->seed);
  if (!sim.options.musicAudible) footer += " · music off";
  sim.label(sheet, footer, (wide ? 0.76f : 0.5f) * w, h - 12 * dp, room - 24 * dp, 10.5f * dp, 0x60FFFFFF);
  sim.textPaint.textAlign = Paint::LEFT;
}

bool TitleMenu::leads(int id) const { return id == Cmd::ACCOUNT; }

bool TitleMenu::command(int id) {
  SharedPreferences& prefs = sim.context.getSharedPreferences(SaveSlots::STORE);
  switch (id) {
    case Cmd::SINGLEPLAYER: sim.screens.open<SingleplayerMenu>(sim); return true;
    case Cmd::MULTIPLAYER: OnlineLayer::current->openMultiplayer(); return true;
    case Cmd::ACCOUNT: OnlineLayer::current->openFriends(); return true;
    case Cmd::LEAVE_GAME: OnlineLayer::current->leaveGame(); return true;
    // back is virtual: the singleplayer page closes, while the title itself stays.
    case Cmd::PAGE_BACK: return back();
    case Cmd::CONTINUE:
      // Continue on both pages. In a live session the world is already running behind the menus,
      // so closing them is enough and no save is opened.
      if (sim.session->live()) {
        sim.screens.closeAll();
        return true;
      }
      if (const SaveSlot* last = sim.saves.toContinue(prefs)) sim.openSlot(last->id);
      return true;
    case Cmd::NEW_GALAXY: sim.openCreate(); return true;
    case Cmd::SANDBOX: sim.openSandbox(); return true;
    case Cmd::SAVED_GALAXIES:
      sim.saves.refresh(prefs);
      sim.screens.open<SavesPage>(sim);
      return true;
    case Cmd::OPTIONS: sim.screens.open<OptionsPage>(sim); return true;
    case Cmd::QUIT:
      // The second tap is asked for only if saving failed.
      if (sim.saveGame() || quitting.confirmed())
        sim.host->quit();
      else
        sim.toast("Your galaxy could not be saved. Quit again to leave without saving");
      return true;
    default: return Menu::command(id);
  }
}
