/*
 * Gathers the feed's entries and the pings for the galaxy map, and carries out the commands that
 * open the hub or lead from it to a star. News, events and pings get into the feed through add(),
 * which stamps the day, drops the oldest entry past the limit and counts what went unseen; news
 * and events are first compared with the latest entries, so that a headline and its story can
 * share one. A ping also lives in marks until frame() finds it too old. Commands go through
 * onUi(), which passes on to the chat those outside its own ids.
 */
#include "civ/view/hub/hub.h"

#include <algorithm>
#include <utility>

#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hub/hub_card.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "platform/platform.h"
#include "ui/sfx.h"

namespace {

constexpr size_t MOST = 80;
// As long as LIFE in hub_map.cpp, where a ping fades during its last 3 seconds; less here would
// cut the fade off.
constexpr int64_t PING_MS = 25000;

// "Player 3: " at its beginning tells who it is about; a name doesn't.
int seatNamed(std::string_view& text) {
  constexpr std::string_view PLAYER = "Player ";
  const size_t colon = text.find(": ");
  int32_t number;
  if (!text.starts_with(PLAYER) || colon == std::string_view::npos || colon <= PLAYER.size()) return -1;
  if (!readInt(trimmed(text.substr(PLAYER.size(), colon - PLAYER.size())), number) || number < 1) return -1;
  // Only now is the caller's text changed: "Player 3: Built a base" becomes "Built a base" and
  // gives seat 2, while "Player : hi", with nothing before the colon, stays whole and gives -1.
  text.remove_prefix(colon + 2);
  return number - 1;
}

}  // namespace

// ---- what happens

void Hub::clear() {
  feed.clear();
  marks.clear();
  fresh = 0;
  chat.clear();
}

void Hub::frame() {
  const int64_t now = kx_time_uptime_ms();
  std::erase_if(marks, [now](const Mark& mark) { return now - mark.at > PING_MS; });
  chat.frame();
}

std::deque<Hub::Entry>::iterator Hub::latest() {
  constexpr size_t COUNT = 30;
  // Of 80 entries this is the one at index 50, of 12 the first; a repeat of something older counts
  // as new.
  return feed.end() - ptrdiff_t(std::min(feed.size(), COUNT));
}

void Hub::add(Entry entry) {
  entry.day = view.sim.game.civ ? view.civ().day : 0;
  feed.push_back(std::move(entry));
  if (feed.size() > MOST) feed.pop_front();
  if (!isOpen() || tab != FEED) ++fresh;
}

void Hub::news(const News::Item& item) {
  // Of a guest's news the host's headline may have come first.
  const auto headline = [&item](const Entry& e) {
    return e.kind == Entry::NEWS && e.text.empty() && e.title == item.headline;
  };
  if (const auto known = std::find_if(latest(), feed.end(), headline); known != feed.end()) {
    known->system = item.system;
    known->text = item.text;
    // The lines belong to the empty text, so they go with it. The day, the place in the feed and
    // the unread count stay as the headline left them.
    known->lines = {};
    return;
  }
  add({.kind = item.rival < 0 ? Entry::NEWS : Entry::DIPLOMACY,
       .seat = item.rival,
       .system = item.system,
       .title = item.headline,
       .text = item.text});
}

void Hub::event(std::string_view text) {
  const int seat = seatNamed(text);
  const auto known = [text](const Entry& e) { return !e.title.empty() && e.title == text; };
  if (std::any_of(latest(), feed.end(), known)) return;
  // A headline becomes the title, by which news() finds the entry to complete it. "SUPERNOVA"
  // passes; "GG" is too short and stays a player's line.
  const bool headline = seat < 0 && utf16Length(text) > 6 && text == upper(text);
  if (headline)
    add({.kind = Entry::NEWS, .title = std::string(text)});
  else
    add({.kind = Entry::PLAYER, .seat = seat, .text = std::string(text)});
}

void Hub::mark(int seat, int system) {
  const Galaxy::StarSys* star = view.sysAt(system);
  if (!star) return;
  std::erase_if(marks, [seat](const Mark& mark) { return mark.seat == seat; });
  marks.push_back({seat, system, kx_time_uptime_ms()});
  const std::string text = player(seat) + " pinged " + star->name;
  add({.kind = Entry::PING, .seat = seat, .system = system, .text = text});
  if (seat == view.sim.session->seat()) return;
  if (!isOpen() || tab != FEED) view.sim.toast(text + (view.sim.mapOpen() ? "" : " · see the galaxy map"));
  Sfx::play(Sfx::ORBIT);
}

std::string Hub::player(int seat) const {
  const Session& session = *view.sim.session;
  return seat == session.seat() ? "You" : session.playerName(seat);
}

// ---- what is shown

bool Hub::isOpen() const { return view.sim.screens.find<HubCard>() != nullptr; }

bool Hub::hasHazards() const { return view.galaxy().hazardStars > 0; }

std::string Hub::label() const {
  return fresh < 1 ? "Galaxy Hub" : "Hub · " + (fresh > 9 ? "9+" : std::to_string(fresh));
}

RectF Hub::place() const {
  const SimView& sim = view.sim;
  const float dp = sim.density, right = float(sim.width) - 8 * dp;
  // At density 2 a view 720 wide gives 16 to 704, nearly all of it; one 1600 wide gives 784 to
  // 1584, the full 400 units.
  return {right - std::min(float(sim.width) - 16 * dp, 400 * dp), sim.topBarH + 6 * dp, right,
          float(sim.height) - 8 * dp};
}

// ---- what the player does

void Hub::open(Tab which) {
  tab = which == HAZARDS && !hasHazards() ? FEED : which;
  if (tab == FEED) fresh = 0;
  // HubCard::over() is true while a star is selected, so the selection has to go before the card
  // comes.
  view.sim.map.selected = nullptr;
  view.sim.screens.raise<HubCard>(view);
}

void Hub::focus(int system) {
  Galaxy::StarSys* star = view.sysAt(system);
  if (!star || star->absorbed) return;
  SimView& sim = view.sim;
  sim.screens.close<HubCard>();
  if (!sim.mapOpen()) sim.openGalaxy();
  sim.map.selected = star;
  sim.centreMapOn(*star);
  // Zooms in but not out: if the whole galaxy fits at 0.2, a zoom of 0.5 becomes 0.6 and one of
  // 1.0 stays.
  sim.map.zoom = std::max(sim.map.zoom, 3 * sim.wholeGalaxyZoom());
}

bool Hub::onUi(int id) {
  const auto within = [id](int first, int count) { return id >= first && id < first + count; };
  SimView& sim = view.sim;
  if (id == Cmd::HUB) {
    isOpen() ? sim.screens.close<HubCard>() : open(tab);
  } else if (id == Cmd::HUB_HAZARDS) {
    open(HAZARDS);
  } else if (id == Cmd::HUB_CLOSE) {
    sim.screens.close<HubCard>();
  } else if (id == Cmd::PING) {
    if (sim.map.selected) sim.session->ping(sim.map.selected->index);
  } else if (within(Cmd::HUB_TAB, HAZARDS + 1)) {
    open(Tab(id - Cmd::HUB_TAB));
  } else if (within(Cmd::HUB_PLAYER, 64)) {
    for (const Session::Place& place : sim.session->places())
      if (place.seat == id - Cmd::HUB_PLAYER) focus(place.system);
  } else if (within(Cmd::HUB_TALK, 200)) {
    sim.closeMap();
    view.diplomacy->open(id - Cmd::HUB_TALK);
  } else if (within(Cmd::HUB_RIVAL, 200)) {
    const Rival* rival = view.civ().rival(id - Cmd::HUB_RIVAL);
    if (rival && rival->met) focus(rival->capitalSys);
  } else if (within(Cmd::HUB_ENTRY, int(MOST))) {
    if (const size_t at = size_t(id - Cmd::HUB_ENTRY); at < feed.size()) focus(feed[at].system);
  } else {
    return chat.onUi(id);
  }
  return true;
}
