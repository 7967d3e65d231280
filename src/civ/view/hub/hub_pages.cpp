// What the hub tells: news, the players of a shared game, and the civilizations that the player has met.
#include <algorithm>
#include <cmath>

#include "civ/view/commands.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hub/hub_card.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "store/text.h"

namespace {

std::string dayText(double day) { return "day " + std::to_string(int64_t(std::floor(day))); }

std::string cutShort(std::string line) {
  // "two ships, " becomes "two ships…". A line of nothing but these marks leaves only the
  // ellipsis: find_last_not_of() gives npos, and npos + 1 is 0.
  line.erase(line.find_last_not_of(" .,;:") + 1);
  return line + "…";
}

}  // namespace

// ---- news

void HubCard::feedPage() {
  paragraph(view.sim.session->live()
                ? "Galaxy news, newborn stars, wonders, diplomacy, what other players do "
                  "and their pings land here. Chat is the bubble at the bottom left."
                : "Galaxy news, newborn stars, wonders and diplomacy land here.",
            0x99FFFFFF);
  if (hub.feed.empty()) {
    heading("Nothing yet");
    return paragraph("Big events across the galaxy will show up here as they happen.", 0x88FFFFFF);
  }
  heading("Latest");
  // Newest first. The test comes before the step down, so the unsigned i gets as far as 0 and no
  // further.
  for (size_t i = hub.feed.size(); i-- > 0;) feedEntry(i);
}

void HubCard::feedEntry(size_t at) {
  Hub::Entry& entry = hub.feed[at];
  const float dp = kit.density, room = list.width() - 36 * dp;
  std::string_view tag = "Galaxy news";
  Argb accent = 0xFFD7C2FF;
  // Lives as long as the function, since tag may point into it.
  std::string player;
  switch (entry.kind) {
    case Hub::Entry::NEWS: break;
    case Hub::Entry::PING:
      tag = "Ping";
      accent = playerColor(entry.seat);
      break;
    case Hub::Entry::PLAYER:
      if (entry.seat >= 0) player = hub.player(entry.seat);
      tag = entry.seat < 0 ? "Players" : std::string_view(player);
      accent = entry.seat < 0 ? 0xFF8CF08C : playerColor(entry.seat);
      break;
    case Hub::Entry::DIPLOMACY: {
      // Here seat is a rival's id, not a player's seat; if there is no such rival, a default
      // colour stands in.
      const Rival* rival = view.civ().rival(entry.seat);
      tag = "Diplomacy";
      accent = rival ? rival->color | 0xFF000000 : 0xFFFFD27A;
      break;
    }
  }

  constexpr size_t STORY = 3;  // lines
  // Wrapped even when the row is out of sight, since its height depends on the number of lines and
  // row() must move y by it.
  const auto& lines = entry.lines.lines(kit, entry.text, room, 12 * dp);
  const bool story = entry.kind == Hub::Entry::NEWS || entry.kind == Hub::Entry::DIPLOMACY;
  const size_t shown = story ? std::min(lines.size(), STORY) : lines.size();
  // With a title and a story of 5 lines, cut to 3, it is 36 + 17 + 46.5 = 99.5 units; a ping of
  // one line, without a title, takes 51.5.
  const float height = (36 + (entry.title.empty() ? 0 : 17) + 15.5f * float(shown)) * dp;
  const RectF r = row(height, accent);
  if (!inSight(r)) return;

  const Galaxy::StarSys* star = view.sysAt(entry.system);
  // Hub::focus() refuses an absorbed star, so its entry shows no name and gets no tap area.
  if (star && star->absorbed) star = nullptr;
  const float x = r.left + 18 * dp;
  write(upper(tag), x, r.top + 19 * dp, 0.4f * room, 10.5f * dp, accent, true);
  writeRight(dayText(entry.day) + (star ? "  ·  " + star->name + " ›" : ""), r.right - 12 * dp,
             r.top + 19 * dp, 0.55f * room, 10.5f * dp, 0x77FFFFFF);
  float line = r.top + 36 * dp;
  if (!entry.title.empty()) {
    constexpr std::string_view NEWS = "GALAXY NEWS · ";
    std::string_view title = entry.title;
    // The tag says it already. Just the view is cut: news() still finds the entry by its full
    // title.
    if (title.starts_with(NEWS)) title.remove_prefix(NEWS.size());
    write(title, x, line, room, 12.5f * dp, 0xFFFFFFFF, true);
    line += 17 * dp;
  }
  for (size_t i = 0; i < shown; ++i) {
    // Of 5 lines with 3 shown this is true at i = 2 alone; a text that fits keeps its last line
    // whole.
    const bool cut = i + 1 == shown && shown < lines.size();
    write(cut ? cutShort(lines[i]) : lines[i], x, line, room, 12 * dp, 0xCCFFFFFF);
    line += 15.5f * dp;
  }
  // The id holds the index in feed, from which Hub::onUi() finds the star again.
  if (star) tapArea(Cmd::HUB_ENTRY + int(at), r);
}

// ---- players

void HubCard::playersPage() {
  const Session& session = *view.sim.session;
  if (!session.live()) {
    heading("Play together");
    paragraph(
        "This galaxy has just you in it. To share a galaxy with friends, go back to the title screen and "
        "pick Multiplayer: host a game, then give them your code.",
        0xCCFFFFFF);
    return paragraph(
        "Everyone in a co-op galaxy shows up here with the star they are looking at. You can chat from the "
        "bubble at the bottom left, and ping a star to put a marker on everyone's map.",
        0x88FFFFFF);
  }
  heading("In this galaxy");
  for (const Session::Place& player : session.places()) playerRow(player);
  heading("Chat and pings");
  paragraph(
      "Tap a star on the map, then Ping, to mark it on everyone's map for 25 seconds. Chat is the bubble at "
      "the "
      "bottom left: Global, Trading and Alliance tabs, and lines starting with / are commands (/help lists "
      "them).",
      0x99FFFFFF);
  // The details to invite others with are shown to the galaxy's owner alone.
  if (!session.ownsGalaxy()) return;
  heading("Invite");
  paragraph(session.details(), 0xCCFFFFFF);
}

void HubCard::playerRow(const Session::Place& player) {
  const float dp = kit.density;
  const Session& session = *view.sim.session;
  const Argb color = playerColor(player.seat);
  const RectF r = row(58 * dp, color);
  if (!inSight(r)) return;
  const bool own = player.seat == session.seat();
  const std::string name =
      session.playerName(player.seat) + (own ? " (you)" : "") + (player.seat == 0 ? " · host" : "");
  // Without a star the row says "On the galaxy map" and its button is disabled, as there is
  // nowhere to lead to.
  const Galaxy::StarSys* star = view.sysAt(player.system);
  std::string looks = star ? "Looking at " + star->name : "On the galaxy map";
  if (star && !own && player.system == view.shownSystem()) looks += " · same system as you";
  write(name, r.left + 18 * dp, r.top + 24 * dp, r.width() - 120 * dp, 13.5f * dp, color, true);
  write(looks, r.left + 18 * dp, r.top + 43 * dp, r.width() - 120 * dp, 11.5f * dp, 0xAAFFFFFF);
  button(Cmd::HUB_PLAYER + player.seat, "Find", Icon::ORBIT, star != nullptr,
         {r.right - 92 * dp, r.top + 12 * dp, r.right - 10 * dp, r.bottom - 12 * dp});
}

// ---- civilizations

void HubCard::civsPage() {
  const auto known = [](const Rival& r) { return r.met && !r.eliminated; };
  const auto& rivals = view.civ().rivals;
  if (std::ranges::none_of(rivals, known)) {
    // Having met somebody who is gone reads differently from having met nobody.
    if (std::ranges::any_of(rivals, &Rival::met)) return paragraph("Nobody you know is left.", 0xCCFFFFFF);
    heading("No contact yet");
    return paragraph(
        "You haven't met another civilization. Sensors, telescopes and starships reach further out: when you "
        "meet one, it shows up here.",
        0xCCFFFFFF);
  }
  heading("Civilizations you know");
  for (const Rival& rival : rivals)
    if (known(rival)) civRow(rival);
}

void HubCard::civRow(const Rival& rival) {
  const float dp = kit.density;
  // Sets the alpha to full, whatever the rival's colour holds there.
  const Argb color = rival.color | 0xFF000000;
  const RectF r = row(84 * dp, color);
  if (!inSight(r)) return;
  const Galaxy::StarSys* home = view.sysAt(rival.capitalSys);
  // A home that isn't charted counts as unknown: its name is left out and "Find" is disabled, so
  // the row doesn't give away where it is.
  if (home && !view.sim.charted(*home)) home = nullptr;
  const float x = r.left + 18 * dp, room = r.width() - 40 * dp;
  write("The " + rival.full(), x, r.top + 22 * dp, room, 13.5f * dp, color, true);
  write(std::string(Civ::moodName(rival.mood)) + (home ? " · home: " + home->name : ""), x, r.top + 40 * dp,
        room, 11.5f * dp, 0xCCFFFFFF);
  // The text begins 18 units from the left and may be 200 narrower than the row, so it ends 182
  // from the right edge, 10 before "Talk" begins.
  write(DiplomacyPages::agreements(view.civ(), rival), x, r.top + 66 * dp, r.width() - 200 * dp, 11 * dp,
        0x88FFFFFF);
  const float top = r.bottom - 36 * dp, bottom = r.bottom - 8 * dp;
  // Hub::onUi() takes 200 ids from HUB_TALK and 200 from HUB_RIVAL, so rival.id has to stay below
  // 200.
  button(Cmd::HUB_TALK + rival.id, "Talk", Icon::FLAG, true,
         {r.right - 172 * dp, top, r.right - 92 * dp, bottom});
  button(Cmd::HUB_RIVAL + rival.id, "Find", Icon::ORBIT, home != nullptr,
         {r.right - 86 * dp, top, r.right - 10 * dp, bottom});
}
