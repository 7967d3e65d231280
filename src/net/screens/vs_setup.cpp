/*
 * Draws the card on which a player picks a species and a friend to start near, and acts on its
 * buttons. layOut reads the settings and the page's own fields, so command only has to change
 * those for the next layout to show it. The page is left in one of two ways: start hands the
 * choices to SharedGames, while back ends the session.
 */
#include "net/screens/vs_setup.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "net/game/shared_games.h"
#include "net/link/player_names.h"
#include "sandbox/menus/online_commands.h"
#include "store/text.h"
#include "ui/theme.h"

// asking keeps the session that was running when the page was made. over() compares it with the
// current one, so the page doesn't outlast its game.
VsSetup::VsSetup(OnlineScreens& online, std::string galaxy)
    : Menu(online.sim), online(online), asking(sim.session), galaxy(std::move(galaxy)) {}

// The button itself is only a hit area with its texts; the tile is painted here. lit serves both
// the chosen species and the main button, and picks the filled look over the outlined one.
void VsSetup::choice(int id, std::string_view label, std::string_view sub, bool lit, const RectF& r,
                     float f) {
  const float dp = sim.density;
  sim.btn(id, Kind::HIT_ONLY, Icon::NONE, label, lit, r).sub = sub;
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = lit ? VantrelTheme::ORANGE : VantrelTheme::PANEL;
  if (lit) sim.fillPaint.setShader(VantrelTheme::primary(r));
  sheet.drawRoundRect(r, 12 * dp, 12 * dp, sim.fillPaint);
  // The paint is shared through sim, so a shader left on it would color whatever is filled next.
  sim.fillPaint.clearShader();
  if (!lit) sim.outline(sheet, r, VantrelTheme::OUTLINE, 12 * dp, dp);
  const float room = r.width() - 16 * dp;
  // Without a second line the label sits near the middle; with one it moves up to make room.
  sim.label(sheet, label, r.centerX(), r.centerY() + (sub.empty() ? 5.2f : -3) * f, room, 15 * f,
            lit ? VantrelTheme::DARK_TEXT : 0xFFFFFFFF, true);
  sim.label(sheet, sub, r.centerX(), r.centerY() + 14 * f, room, 11.5f * f, VantrelTheme::PALE_TEXT);
}

void VsSetup::layOut() {
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  // 382 is the card's height in dp at full size, with 8 dp kept free above and below. A view 207
  // dp high gives (207 - 16) / 382 = 0.5, so the card is drawn at half its height.
  const float f = std::min(1.0f, (h - 16 * dp) / (382 * dp)) * dp;  // shrinks the card on a low view
  const float card = std::min(w - 32 * dp, 480 * dp), left = (w - card) / 2, right = left + card;
  const float top = (h - 382 * f) / 2, x = w / 2, gap = 10 * f, tile = (card - 2 * gap) / 3;
  const OnlineSettings& set = online.settings;
  sim.topBarH = 0;
  sim.textPaint.textAlign = Paint::CENTER;
  sim.label(sheet, "New civilization", x, top + 28 * f, card, 28 * f, 0xFFFFFFFF, true);
  sim.label(sheet, galaxy, x, top + 50 * f, card, 15 * f, VantrelTheme::PALE_TEXT);
  sim.label(sheet, "Your species can't be changed later in this galaxy", x, top + 78 * f, card, 12 * f,
            VantrelTheme::DIM_TEXT);
  for (int i = 0; i < 3; ++i) {
    const float from = left + float(i) * (tile + gap);
    choice(Cmd::VS_SPECIES + i, Civ::SPECIES_NAMES[size_t(i)], {}, i == set.species(),
           {from, top + 92 * f, from + tile, top + 146 * f}, f);
  }
  sim.label(sheet, Civ::SPECIES_DESC[size_t(set.species())], x, top + 173 * f, card, 13 * f,
            VantrelTheme::PALE_TEXT);
  const auto row = [&](float y) { return RectF(left, top + y * f, right, top + (y + 54) * f); };
  choice(Cmd::VS_NEAR_FRIEND, "Start: " + (nearFriend.empty() ? "Anywhere" : "Near " + nearFriend),
         misspelt             ? "Enter a 3–32 character username, or leave blank for random"
         : nearFriend.empty() ? "Select to start near a friend instead"
                              : "6–12 jumps away if they're online and allow it, otherwise anywhere",
         false, row(192), f);
  choice(Cmd::VS_NEARBY,
         set.allowsNearby() ? "Friends can start near you: Yes" : "Friends can start near you: No",
         "You can change this later in the pause menu", false, row(256), f);
  const float middle = left + (card - gap) / 2;
  // Both buttons are cut from one row, and each gets half of what the gap leaves.
  RectF half = row(328);
  half.right = middle;
  choice(Cmd::VS_START, "Start civilization", {}, true, half, f);
  half = {middle + gap, half.top, right, half.bottom};
  choice(Cmd::PAGE_BACK, "Cancel", {}, false, half, f);
  sim.textPaint.textAlign = Paint::LEFT;
}

bool VsSetup::command(int id) {
  switch (id) {
    case Cmd::VS_SPECIES:
    case Cmd::VS_SPECIES + 1:
    case Cmd::VS_SPECIES + 2: online.settings.setSpecies(id - Cmd::VS_SPECIES); return true;
    case Cmd::VS_NEAR_FRIEND: askFriend(); return true;
    case Cmd::VS_NEARBY: online.toggleNearby(); return true;
    case Cmd::VS_START: start(); return true;
    case Cmd::PAGE_BACK: return back();
    default: return false;
  }
}

bool VsSetup::back() {
  close();
  sim.endSession();
  sim.toast("Left without starting a civilization");
  return true;
}

void VsSetup::askFriend() {
  sim.host->editText("Friend's username to start near (blank = random)", nearFriend,
                     [&sim = sim](const std::string& typed) {
                       auto* page = sim.screens.find<VsSetup>();
                       if (!page) return;
                       const std::string name = Net::spawnName(typed);
                       // Blank input is no misspelling. Text that yields no name is one, and then
                       // the friend entered before stays.
                       page->misspelt = name.empty() && !trimmed(typed).empty();
                       if (!page->misspelt) page->nearFriend = name;
                     });
}

void VsSetup::start() {
  close();
  SharedGames::begin(online.settings.species(), nearFriend, online.settings.allowsNearby());
  sim.toast("Founding your civilization...");
}
