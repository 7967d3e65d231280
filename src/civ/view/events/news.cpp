/*
 * Keeps a queue of news and shows it one card at a time, while the gravity of each item sets the
 * clock and the alarm. publish() fills the queue, drawCard() shows its front and onUi() takes that
 * off. Each frame() looks for new rivals and proposals first, then empties the Civ's messages to
 * the player and the session.
 */
#include "civ/view/events/news.h"

#include <algorithm>
#include <utility>

#include "civ/rules/rivals/diplomacy.h"
#include "civ/rules/words.h"
#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hud/cards.h"
#include "civ/view/pages/diplomacy_pages.h"
#include "civ/view/pages/pages.h"
#include "platform/platform.h"
#include "sandbox/scene/effects.h"
#include "ui/sfx.h"

namespace {

constexpr int64_t ALARM_MS = 80000, REST_MS = 240000;
constexpr double BEFORE_CALM = 23;  // seconds of a storm that the theme leaves out

}  // namespace

// The callback holds this, so the object must not move, and view.cards has to exist before it.
News::News(CivView& view) : view(view) {
  view.cards->all.push_back([this](Sheet& sheet) { return drawCard(sheet); });
}

// Starts the alarm without the rest that alarm() observes. The item is moved last because the pace
// and the hub still read it.
void News::publish(Item item) {
  view.civ().tell(item.headline);
  Sfx::play(Sfx::NEWS);
  alarmUntil = kx_time_now_ms() + ALARM_MS;
  pace(item.grade);
  view.hub->news(item);
  unread.push_back(std::move(item));
}

// ---- how grave it is

static void sound(Message::Kind kind) {
  if (kind == Message::DONE) Sfx::play(Sfx::DONE);
  if (kind == Message::ARRIVED) Sfx::play(Sfx::ORBIT);
}

// As the player chose for its class. The clock may be another player's.
void News::pace(Message::Kind grade) {
  SimView& sim = view.sim;
  if (!sim.session->ownsGalaxy() || !sim.session->mayChangeTime()) return;
  const size_t row = grade == Message::CRISIS ? 2 : grade == Message::WARNING ? 1 : 0;
  switch (sim.options.eventActions[row]) {
    case Options::PAUSE: sim.paused = true; break;
    case Options::SLOW_DOWN: {
      const auto speeds = sim.speeds();
      // The fastest speed that isn't above 1, with a little room for rounding; the speeds must be
      // in rising order. For 0.5, 1, 2 and 4 the first above 1 is at 2, so slow is 1: index 3
      // drops to 1 and index 0 stays. If all are above 1, the -1 is raised to 0.
      const int slow = int(std::ranges::upper_bound(speeds, 1.000000001) - speeds.begin()) - 1;
      sim.speedIndex = std::min(sim.speedIndex, std::max(slow, 0));
      break;
    }
    default: break;
  }
}

// A running alarm is prolonged, and the first one starts at once. After that, an alarm that ended
// at 100 s keeps an unforced one at 300 s quiet, while one at 340 s starts.
void News::alarm(bool force) {
  const int64_t now = kx_time_now_ms();
  if (force || now < alarmUntil || !alarmEnded || now - alarmEnded >= REST_MS) alarmUntil = now + ALARM_MS;
}

bool News::alarmed() {
  if (!alarmUntil) return false;
  const int64_t now = kx_time_now_ms();
  for (const Storm& storm : view.sim.scene.storms) {
    // A storm with 60 seconds left at the present speed holds the alarm for 37 more; one with 20
    // left adds nothing.
    const double left = double((storm.life - storm.age) / stormRate(view.sim.speed()));
    alarmUntil = std::max(alarmUntil, now + int64_t(1000 * std::max(0.0, left - BEFORE_CALM)));
  }
  if (now < alarmUntil || !unread.empty()) return true;
  alarmUntil = 0;
  // The rest is counted from the first call that finds the alarm over, and unread news puts that
  // off.
  alarmEnded = now;
  return false;
}

// ---- others

void News::forAll(const std::function<void()>& act) {
  const size_t told = view.civ().messages.size();
  act();
  auto& messages = view.civ().messages;
  // Drops only what act() added, which frame() would otherwise say and share.
  if (!view.sim.session->decides() && messages.size() > told) messages.resize(told);
}

void News::frame() {
  forAll([this] { greet(); });
  // The list is taken out first, so a message told during the loop waits for the next frame.
  for (const Message& message : std::exchange(view.civ().messages, {})) {
    view.say(message.text);
    sound(message.kind);
    if (message.kind == Message::WARNING || message.kind == Message::CRISIS) pace(message.kind);
    view.sim.session->share(message.text);
  }
}

// Those whom the player knew when the game was opened aren't news.
void News::greet() {
  const Civ& civ = view.civ();
  const bool opened = std::exchange(game, view.sim.game.serial) != view.sim.game.serial;
  if (opened) {
    greeted.clear();
    proposals.clear();
    unread.clear();
    alarmUntil = alarmEnded = 0;
  }
  for (const Rival& r : civ.rivals) {
    // The insert comes before the test of opened, so rivals met earlier are noted without news.
    if (r.met && !r.eliminated && greeted.insert(r.id).second && !opened) firstContact(r);
    // A rival first seen in a running game starts at -1, so a pending offer differs and is
    // published. On opening, the present count is taken and stays silent. Without a pending offer
    // the count just catches up; before contact an offer waits.
    const auto [known, isNew] = proposals.try_emplace(r.id, opened ? r.proposals : -1);
    if (!r.proposalKind) known->second = r.proposals;
    if (!r.met || known->second == r.proposals) continue;
    known->second = r.proposals;
    publish({.headline = "A PROPOSAL FROM THE " + upper(r.full()),
             .text = Diplomacy::offerText(civ, r) + " They will wait " + whole(r.proposalDays) +
                     " days for your answer.",
             .system = r.capitalSys,
             .rival = r.id,
             .proposal = r.proposals});
  }
  dropOutdated();
}

void News::dropOutdated() {
  std::erase_if(unread, [&civ = view.civ()](const Item& item) {
    if (item.rival < 0) return false;
    const Rival* r = civ.rival(item.rival);
    // An item with proposal 0 goes only with its rival; an offer also goes once it is withdrawn or
    // replaced.
    return !r || r->eliminated || (item.proposal && (!r->proposalKind || r->proposals != item.proposal));
  });
}

void News::firstContact(const Rival& r) {
  const Civ& civ = view.civ();
  const std::string place = civ.inGalaxy(r.capitalSys) ? civ.systemName(r.capitalSys) : "far away";
  publish({.headline = "FIRST CONTACT · THE " + upper(r.full()),
           .text = "Signals from the " + place + " system: the " + r.full() + ", a " +
                   std::string(SPECIES_WORD[size_t(std::clamp(r.species, 0, 2))]) + " civilization of " +
                   Civ::fmtPop(civ.rivalPop(r.id)) + " on " + count(civ.rivalWorlds(r.id), "world") +
                   ". They seem " + lower(Civ::moodName(r.mood)) +
                   ". Their worlds are ringed in their colour on the galaxy map. Trade, treaties and shared "
                   "worlds are made on the diplomacy page.",
           .system = r.capitalSys,
           .rival = r.id});
}

// ---- the card

bool News::onUi(int id) {
  if (id != Cmd::NEWS_READ && id != Cmd::NEWS_DIPLOMACY) return false;
  // Read before the pop; with nothing unread, the diplomacy page is opened with -1.
  const int rival = unread.empty() ? -1 : unread.front().rival;
  if (!unread.empty()) unread.pop_front();
  if (id == Cmd::NEWS_DIPLOMACY) view.diplomacy->open(rival);
  return true;
}

bool News::drawCard(Sheet& sheet) {
  if (unread.empty()) return false;
  SimView& sim = view.sim;
  const Item& item = unread.front();
  const std::string more = unread.size() > 1 ? "  (+" + std::to_string(unread.size() - 1) + " more)" : "";
  // Marks where the card's own buttons begin, for drawBtns() below.
  const int before = sim.btnCount;
  const RectF card =
      view.cards->open(sheet, {0xF0100A1C, 0xCCB48CFF, 0xFFD7C2FF}, item.headline + more, item.text);
  const float dp = sim.density, middle = card.centerX(), bottom = card.bottom;
  const auto button = [&](int id, Icon::Id icon, std::string_view label, bool main, float from, float to) {
    sim.btn(id, Kind::PILL, icon, label, main, middle + from * dp, bottom - 44 * dp, middle + to * dp,
            bottom - 8 * dp);
  };
  if (item.rival < 0) {
    button(Cmd::NEWS_READ, Icon::CROSS, "OK", true, -60, 60);
  } else {
    button(Cmd::NEWS_READ, Icon::CROSS, "Later", false, -130, -6);
    button(Cmd::NEWS_DIPLOMACY, Icon::FLAG, "Diplomacy", true, 6, 130);
  }
  sim.drawBtns(sheet, before);
  return true;
}
