/*
 * Plays the game from text commands instead of a person at the controls. The constructor reads a
 * whole script, or in live mode commands come one by one from standard input. next() runs commands
 * until one has queued frames, then releases one frame with its input and moves the clock on by a
 * sixtieth of a second; finished() replays what the game drew and writes a picture if asked. A
 * command that fails throws ScriptError, which run() turns into a recorded failure and a request
 * to exit. The tables of commands and states also yield the help text.
 */
#include "drive_script.h"

#include <SDL.h>
#include <poll.h>
#include <stb_image_write.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <iostream>
#include <map>
#include <string_view>
#include <thread>
#include <utility>

#include "civ/rules/civ.h"
#include "civ/view/civ_view.h"
#include "civ/view/hub/hub.h"
#include "civ/view/hud/hud.h"
#include "civ/view/launch/aim.h"
#include "drive_events.h"
#include "net/game/shared_games.h"
#include "net/screens/online_settings.h"
#include "platform/input.h"
#include "platform/platform.h"
#include "platform/shown_frames.h"
#include "sandbox/menus/pause_menu.h"
#include "sandbox/menus/world_load.h"
#include "store/text.h"
#include "ui/text_prompt.h"

namespace {

// The words of a line, taken one after the other.
class Words {
 public:
  // Blanks go first, since more() relies on left being empty or starting with a word.
  explicit Words(std::string_view line) : left(line) { skipBlanks(); }

  bool more() const { return !left.empty(); }
  // Empties left as well, so that run() finds nothing over. Blanks at the end of the line stay in
  // the result.
  std::string rest() { return std::string(std::exchange(left, {})); }
  std::string word() {
    if (!more()) throw ScriptError("a word is missing");
    const size_t length = std::min(left.find(' '), left.size());
    std::string word(left.substr(0, length));
    left.remove_prefix(length);
    skipBlanks();
    return word;
  }
  float number() {
    const std::string text = word();
    float value;
    if (!readFloat(text, value)) throw ScriptError(text + " is no number");
    return value;
  }
  int whole() { return int(number()); }
  // The fallback stands only for a missing word; one that is no number still throws.
  int whole(int fallback) { return more() ? whole() : fallback; }

 private:
  void skipBlanks() { left.remove_prefix(std::min(left.find_first_not_of(' '), left.size())); }
  std::string_view left;
};

// By the game's button codes.
constexpr std::array<std::string_view, 23> PAD_BUTTONS{
    "",     "A",    "B",     "X",    "Y",    "LB", "RB", "LT", "RT", "L3",   "R3",   "Up",
    "Down", "Left", "Right", "View", "Menu", "P1", "P2", "P3", "P4", "Misc", "Touch"};

// The position in the table is the button code, so the entries must keep their order: LT comes out
// as 7. The search skips entry 0, which has no name.
int padButton(std::string_view name) {
  const auto at = std::find(PAD_BUTTONS.begin() + 1, PAD_BUTTONS.end(), name);
  if (at == PAD_BUTTONS.end()) throw ScriptError("no pad button is called " + std::string(name));
  return int(at - PAD_BUTTONS.begin());
}

uint32_t fingerType(std::string_view what) {
  if (what == "down") return SDL_FINGERDOWN;
  if (what == "move") return SDL_FINGERMOTION;
  if (what == "up") return SDL_FINGERUP;
  throw ScriptError("a finger can't " + std::string(what));
}

std::string describe(const Btn& b) {
  char place[60];
  snprintf(place, sizeof place, "%6d  %4.0f,%-4.0f %4.0fx%-4.0f ", b.id, b.rect.left, b.rect.top,
           b.rect.right - b.rect.left, b.rect.bottom - b.rect.top);
  return place + b.label + (b.sub.empty() ? "" : " | " + b.sub) + (b.active ? " (active)" : "") +
         (b.disabled ? " (disabled)" : "");
}

// Of the other players of a versus game, by seat.
std::string standings(const Session& session) {
  // Reads like "2 war charts; 3 allied": a seat, then a word for each thing that holds. It stays
  // empty if there is no other player.
  std::string all;
  for (const Session::Player& player : session.roster()) {
    if (player.who != Session::Player::OTHER) continue;
    const Session::Standing s = session.standing(player.seat);
    all += (all.empty() ? "" : "; ") + std::to_string(player.seat);
    for (const auto& [holds, word] :
         {std::pair{s.atWar, " war"},
          {s.allied, " allied"},
          {s.charts, " charts"},
          {s.cohabitation, " cohabitation"},
          {s.reconUnderway, " surveyed"},
          {s.invites || s.offersPeace || s.offersCharts || s.offersCohabitation, " asks"}})
      if (holds) all += word;
  }
  return all;
}

// What its card says, with the controls and the world that it points at.
std::string tutorial(const SimView& view) {
  const auto* const civ = dynamic_cast<const CivView*>(view.civView);
  if (!civ || !view.game.civ || civ->hud->tutorial.step() < Tutorial::STATION) return "none";
  const Tutorial& tutorial = civ->hud->tutorial;
  std::string all = std::to_string(tutorial.step()) + ' ' + tutorial.text(tutorial.step());
  for (int i = 0; i < view.btnCount; ++i)
    if (const int id = view.btnPool[size_t(i)].id; id && tutorial.wants(id))
      all += " [" + std::to_string(id) + "]";
  const BodyPtr body = tutorial.wantedBody();
  if (!body) return all;
  const auto place = [](float at) { return std::to_string(std::lround(at)); };
  return all + " (" + body->name + " at " + place(view.camera.wx(body->x)) + ',' +
         place(view.camera.wy(body->y)) + ')';
}

// Where the pull leads, in the colour of its path.
std::string aim(const SimView& view) {
  const auto* const civ = dynamic_cast<const CivView*>(view.civView);
  if (!civ || !civ->aim->dragging) return "none";
  const Prediction& ahead = civ->aim->prediction;
  const std::string_view color = ahead.end == Prediction::ARRIVES   ? "green "
                                 : ahead.end == Prediction::WARNING ? "amber "
                                                                    : "red ";
  return std::string(color) + ahead.text;
}

// All that the copies of a shared game must have alike of a star, but for where one in flight is just now.
std::string describe(const Galaxy::StarSys& s) {
  std::string line = std::to_string(s.index) + ' ' + s.name + " kind " + std::to_string(s.kind) + " mass " +
                     numberText(s.totalMass());
  if (s.absorbed) line += " in " + std::to_string(s.absorbedInto);
  if (s.remnant) line += " exploded";
  if (s.life) line += " alive";
  for (const auto* worlds : {&s.companions, &s.planets}) {
    line += " |";
    for (const Galaxy::Planet& world : *worlds)
      line += ' ' + world.name + ':' + std::to_string(world.type) + ':' + numberText(world.orbit) + ':' +
              numberText(world.mass) + ':' + std::to_string(world.moons.size());
  }
  // Relies on neighbours() giving the same stored list both times: begin and end of two separate
  // copies would not belong together.
  std::vector<int> lanes(s.galaxy->neighbours(s.index).begin(), s.galaxy->neighbours(s.index).end());
  // Sorted, so that lanes held in another order still give the same text.
  std::ranges::sort(lanes);
  line += " | lanes";
  for (const int to : lanes) line += ' ' + std::to_string(to);
  return line + '\n';
}

// The same number on every copy whose galaxy is the same.
std::string galaxySum(const SimView& view) {
  if (!view.game.galaxy) return "none";
  std::string all;
  for (const Galaxy::StarSys& s : view.game.galaxy->systems) all += describe(s);
  // The number of stars comes first, then a hash over the text of them all, so that a differing
  // mass or lane is likely to show. The standard leaves the values of std::hash open, so compare
  // sums between like builds and don't write one down for good.
  return std::to_string(view.game.galaxy->systems.size()) + ' ' +
         std::to_string(std::hash<std::string>()(all));
}

using State = std::string (*)(const SimView&);
// Each entry turns one part of the game into text for print and expect. Flags come out as 0 or 1;
// without a civilization, day and home read "none", while step reads 0.
const std::map<std::string, State, std::less<>> STATES{
    {"aim", aim},
    {"bodies", [](const SimView& v) { return std::to_string(v.scene.bodies.size()); }},
    {"day", [](const SimView& v) { return v.game.civ ? numberText(v.game.civ->day) : "none"; }},
    {"code", [](const SimView&) { return Net::cur ? Net::cur->code : "none"; }},
    {"galaxy", galaxySum},
    {"home",
     [](const SimView& v) {
       return v.game.civ ? v.game.civ->systemName(v.game.civ->homeSys) + ": " + v.game.civ->homeWorld
                         : "none";
     }},
    {"homes", [](const SimView& v) { return std::to_string(v.session->homes().size()); }},
    {"map", [](const SimView& v) { return std::to_string(v.mapOpen()); }},
    {"menu", [](const SimView& v) { return std::to_string(v.screens.find<PauseMenu>() != nullptr); }},
    {"paused", [](const SimView& v) { return std::to_string(v.paused); }},
    {"players",
     [](const SimView& v) { return std::to_string(std::max<size_t>(v.session->roster().size(), 1)); }},
    {"prompt", [](const SimView& v) { return std::to_string(v.screens.find<TextPrompt>() != nullptr); }},
    {"scene", [](const SimView& v) { return v.sceneName; }},
    {"screen", [](const SimView& v) { return std::string(v.screens.top().name()); }},
    {"selected", [](const SimView& v) { return v.selected ? v.selected->name : "none"; }},
    {"speed", [](const SimView& v) { return std::to_string(v.speedIndex); }},
    {"standings", [](const SimView& v) { return standings(*v.session); }},
    {"step",
     [](const SimView& v) { return std::to_string(v.game.civ ? std::max(v.game.civ->tutorialStep, 0) : 0); }},
    {"time", [](const SimView& v) { return numberText(v.scene.time); }},
    {"toast", [](const SimView& v) { return v.toasts.empty() ? "none" : v.toasts.back().text; }},
    {"tutorial", tutorial},
    {"tool", [](const SimView& v) { return std::to_string(v.tools.tool); }},
    {"zoom", [](const SimView& v) { return numberText(v.camera.zoom); }},
};

// print and expect both come through here, so a value that print shows can be copied into expect.
// An unknown name throws, which ends the run.
std::string state(const SimView& view, const std::string& name) {
  const auto at = STATES.find(name);
  if (at == STATES.end()) throw ScriptError("nothing is called " + name);
  return at->second(view);
}

}  // namespace

static std::string playerName(const SimView& view) {
  return OnlineSettings(view.store().getSharedPreferences(SaveSlots::STORE)).playerName();
}

// run is a plain function pointer, so the lambdas in the table can't capture anything; what must
// outlast a command is kept in the Script.
struct Script::Command {
  std::string_view name, arguments, help;
  void (*run)(Script&, Words&);
};

// Built on the first call and then shared, in the order in which help() lists it. Input commands
// queue frames rather than act at once: what feed() is given runs later, when next() releases the
// frame. Closures therefore copy what they need, as the Words are gone by then.
const std::vector<Script::Command>& Script::commands() {
  using S = Script&;
  using W = Words&;
  static const std::vector<Command> commands{
      {"wait", "[FRAMES]", "lets one or more frames pass", [](S s, W w) { s.pass(w.whole(1)); }},
      {"frame", "N [COMMAND]", "waits for frame N of the run, then does the command in it",
       [](S s, W w) {
         // From frame 4, "frame 10 tap 5 5" queues 6 frames and puts "tap 5 5" at the front of the
         // script, where it runs once they have passed. At frame 10 itself nothing is queued and
         // the command follows at once.
         const int ahead = w.whole() - s.frameNumber;
         if (ahead < 0) throw ScriptError("this is frame " + std::to_string(s.frameNumber) + " already");
         s.pass(ahead);
         if (w.more()) s.lines.push_front({s.line.number, w.rest()});
       }},
      {"quit", "", "closes the window; so does the end of the script",
       [](S s, W) {
         // next() takes lines left over at an exit for a failure, so a wanted end must clear them.
         s.lines.clear();
         kx_request_exit();
       }},

      {"tap", "X Y [FRAMES]", "presses there and lets go after one or more frames",
       [](S s, W w) {
         // Read into variables one by one, since C++ doesn't fix the order in which function
         // arguments are evaluated. Other commands with several numbers do the same.
         const float x = w.number(), y = w.number();
         s.tap(x, y, w.whole(1));
       }},
      {"drag", "X Y X2 Y2 [FRAMES]", "presses at X Y and moves to X2 Y2, in 10 frames",
       [](S s, W w) {
         const float x = w.number(), y = w.number(), x2 = w.number(), y2 = w.number();
         // At least one step, or there would be no move between press and release. By default
         // "drag 0 0 100 0" moves to 10, 20 and so on up to 100.
         const int steps = std::max(1, w.whole(10));
         s.pointer(MotionEvent::DOWN, x, y);
         for (int i = 1; i <= steps; ++i) {
           const float t = float(i) / float(steps);
           s.pointer(MotionEvent::MOVE, std::lerp(x, x2, t), std::lerp(y, y2, t));
         }
         s.pointer(MotionEvent::UP, x2, y2);
       }},
      {"down", "X Y", "presses the left button",
       [](S s, W w) {
         const float x = w.number(), y = w.number();
         s.pointer(MotionEvent::DOWN, x, y);
       }},
      {"move", "X Y", "moves the pressed pointer",
       [](S s, W w) {
         const float x = w.number(), y = w.number();
         s.pointer(MotionEvent::MOVE, x, y);
       }},
      {"up", "", "lets go where the pointer is",
       [](S s, W) { s.pointer(MotionEvent::UP, s.pointerX, s.pointerY); }},
      {"wheel", "STEPS [X Y]", "turns the wheel, away from the player positive",
       [](S s, W w) {
         // The event carries thousandths of a step: 1.5 becomes 1500.
         const int amount = int(std::lround(w.number() * 1000));
         // A given place is remembered, so a later wheel or up without one uses it too.
         if (w.more()) s.pointerX = w.number(), s.pointerY = w.number();
         s.feed([=, x = s.pointerX, y = s.pointerY] { kx_iq_push({InputEvent::SCROLL, amount, 0, x, y}); });
       }},
      {"touch", "down|move|up FINGER X Y", "one of several fingers",
       [](S s, W w) {
         const std::string what = w.word();
         const int id = w.whole();
         const float x = w.number(), y = w.number();
         s.finger(fingerType(what), id, x, y);
       }},
      {"pinch", "X Y SPAN SPAN2 [FRAMES]", "two fingers about X Y, from one distance to the other",
       [](S s, W w) {
         const float x = w.number(), y = w.number(), from = w.number(), to = w.number();
         // Each finger's event is fed on its own, so a step lasts two frames. Spans of 100 and 200
         // about X 300 start with fingers at 250 and 350 and end at 200 and 400.
         const int steps = std::max(1, w.whole(10));
         s.finger(SDL_FINGERDOWN, 0, x - from / 2, y);
         s.finger(SDL_FINGERDOWN, 1, x + from / 2, y);
         for (int i = 1; i <= steps; ++i) {
           const float half = std::lerp(from, to, float(i) / float(steps)) / 2;
           s.finger(SDL_FINGERMOTION, 0, x - half, y);
           s.finger(SDL_FINGERMOTION, 1, x + half, y);
         }
         s.finger(SDL_FINGERUP, 1, x + to / 2, y);
         s.finger(SDL_FINGERUP, 0, x - to / 2, y);
       }},

      {"key", "NAME [FRAMES]", "presses a key: A, 7, Space, Escape, Return, F1, Left, PageUp ...",
       [](S s, W w) {
         const std::string name = w.word();
         s.key(name, true);
         // Press and release already take a frame each, so only the others are passed between
         // them.
         s.pass(w.whole(1) - 1);
         s.key(name, false);
       }},
      {"keydown", "NAME", "holds a key", [](S s, W w) { s.key(w.rest(), true); }},
      {"keyup", "NAME", "and lets it go", [](S s, W w) { s.key(w.rest(), false); }},
      {"text", "WORDS", "types into the open prompt",
       [](S s, W w) {
         // Asked when the command runs, by which time the frames of earlier commands have passed;
         // the prompt must be open by then.
         if (!kx_input_text_mode()) throw ScriptError("no prompt is open");
         // The whole text goes in with one frame, as one event for each code point;
         // nextCodePoint() moves at along.
         s.feed([text = w.rest()] {
           for (size_t at = 0; at < text.size();)
             kx_iq_push({InputEvent::TEXT, 0, int(nextCodePoint(text, at))});
         });
       }},

      {"pad", "BUTTON [FRAMES]",
       "presses A, B, X, Y, LB, RB, LT, RT, L3, R3, Up, Down, Left, Right, View, Menu ...",
       [](S s, W w) {
         const int button = padButton(w.word());
         s.pad(button, true);
         s.pass(w.whole(1) - 1);
         s.pad(button, false);
       }},
      {"stick", "left|right X Y", "moves a stick and leaves it there; up is negative",
       [](S s, W w) {
         const int axis = w.word() == "left" ? SDL_CONTROLLER_AXIS_LEFTX : SDL_CONTROLLER_AXIS_RIGHTX;
         const float x = w.number(), y = w.number();
         s.feed([=] {
           kx_iq_push({InputEvent::AXIS, 0, axis, x});
           kx_iq_push({InputEvent::AXIS, 0, axis + 1, y});
         });
       }},
      {"plug", "[FAMILY]", "connects a pad; by its family, 0 to 5, its buttons are pictured",
       [](S s, W w) {
         s.feed([family = w.whole(0)] { kx_iq_push({InputEvent::PAD_CONNECTED, 0, family}); });
       }},
      {"unplug", "", "disconnects it",
       [](S s, W) { s.feed([] { kx_iq_push({InputEvent::PAD_DISCONNECTED}); }); }},

      {"controls", "", "prints the visible controls: id, place, size, texts",
       [](S s, W) {
         const SimView& view = *s.view;
         for (int i = 0; i < view.btnCount; ++i) std::cout << describe(view.btnPool[size_t(i)]) << '\n';
       }},
      {"press", "ID [FRAMES]", "taps the control with this id",
       [](S s, W w) {
         const int id = w.whole();
         // Looked up now, not when the frames pass, so the tap goes to the middle of where the
         // control is at this moment.
         const Btn* found = s.view->uiById(id);
         if (!found) throw ScriptError("no control " + std::to_string(id) + " is visible");
         const RectF& r = found->rect;
         s.tap((r.left + r.right) / 2, (r.top + r.bottom) / 2, w.whole(1));
       }},
      {"await", "ID [FRAMES]", "waits until the control is visible, at most 3600 frames",
       [](S s, W w) {
         // Tries again by queueing one frame and then itself with one less to go: "await 7" comes
         // back as "await 7 3599", and at 0 it gives up. Going back through the script lets the
         // game run between two looks.
         const int id = w.whole(), left = w.whole(3600);
         if (s.view->uiById(id)) return;
         if (left <= 0) throw ScriptError("control " + std::to_string(id) + " never came");
         // The game's workers run at their own speed.
         std::this_thread::sleep_for(std::chrono::milliseconds(1));
         s.pass(1);
         s.lines.push_front({s.line.number, "await " + std::to_string(id) + " " + std::to_string(left - 1)});
       }},
      {"host", "[PASSWORD]", "lets others join the open civilization",
       [](S s, W w) {
         Net::HostOptions options;
         options.password = w.rest();
         SharedGames::host(*s.civilization, playerName(*s.view), options);
       }},
      {"versus", "[PASSWORD]", "lets others begin civilizations of their own in the open galaxy",
       [](S s, W w) {
         SharedGames::host(*s.civilization, playerName(*s.view), {.password = w.rest(), .mode = "vs"});
       }},
      {"begin", "SPECIES [FRIEND]", "sets how this player begins in versus games that it joins",
       [](S, W w) {
         const int species = w.whole();
         SharedGames::askBeginning = [species, near = w.rest()](CivView&, const std::string&) {
           SharedGames::begin(species, near, true);
         };
       }},
      {"join", "CODE [PASSWORD]", "joins the game with this code",
       [](S s, W w) {
         const std::string code = w.word();
         OnlineSettings settings(s.view->store().getSharedPreferences(SaveSlots::STORE));
         SharedGames::join(
             *s.civilization, code,
             {.name = settings.playerName(), .password = w.rest(), .identity = settings.identity()});
       }},
      {"leave", "", "leaves the shared game", [](S s, W) { SharedGames::leave(*s.civilization); }},
      {"tool", "N", "takes a sandbox tool",
       [](S s, W w) {
         const int tool = w.whole();
         if (tool < 0 || tool >= int(SimView::TOOLS.size())) throw ScriptError("there is no such tool");
         s.view->setMode(tool);
       }},
      {"event", "NAME [SYSTEM]", "sets off one of the events below, in the shown system if none is named",
       [](S s, W w) {
         const std::string name = w.word();
         if (!causeEvent(*s.view, name, w.whole(-1)))
           throw ScriptError("no event " + name + " can happen there");
       }},
      {"bodies", "", "prints all that moves in the scene: name, place from the first, speed, mass",
       [](S s, W) {
         const auto& bodies = s.view->scene.bodies;
         for (const BodyPtr& b : bodies) {
           // Taken inside the loop, so an empty scene is not asked for a first body. That body
           // itself prints 0 for distance and speed.
           const Body& first = *bodies.front();
           std::cout << b->name << "  " << std::hypot(b->x - first.x, b->y - first.y) << "  "
                     << std::hypot(b->vx - first.vx, b->vy - first.vy) << "  " << b->mass << '\n';
         }
       }},
      {"stars", "", "prints every star of the galaxy: kind, mass, companions, worlds and lanes",
       [](S s, W) {
         if (const Galaxy* const galaxy = s.view->game.galaxy.get())
           for (const Galaxy::StarSys& star : galaxy->systems) std::cout << describe(star);
       }},
      {"news", "", "prints what the galaxy's news list, the oldest first",
       [](S s, W) {
         if (const auto* const civ = dynamic_cast<const CivView*>(s.view->civView))
           for (const Hub::Entry& e : civ->hub->feed)
             std::cout << e.day << "  " << e.system << "  " << e.title << "  " << e.text << '\n';
       }},
      {"select", "NAME", "selects the body with this name, and follows it",
       [](S s, W w) {
         const std::string name = w.rest();
         const auto& bodies = s.view->scene.bodies;
         // An asterisk at the end matches by beginning, so "select Rogue*" finds "Rogue 1"; the
         // first match wins.
         const auto body = std::ranges::find_if(bodies, [&](const BodyPtr& b) {
           return name.ends_with('*') ? b->name.starts_with(name.substr(0, name.size() - 1))
                                      : b->name == name;
         });
         if (body == bodies.end()) throw ScriptError("nothing here is called " + name);
         s.view->selected = *body;
         s.view->camera.follow = true;
       }},
      {"enter", "SYSTEM", "shows another star system of the galaxy",
       [](S s, W w) {
         const int system = w.whole();
         auto* const galaxy = s.view->game.galaxy.get();
         if (!galaxy || system < 0 || system >= int(galaxy->systems.size()))
           throw ScriptError("there is no such system");
         s.view->storeCurrentSystem();
         s.view->enterSystem(galaxy->systems[size_t(system)]);
       }},
      {"print", "NAME", "prints one of the states below",
       [](S s, W w) {
         const std::string name = w.word();
         std::cout << name << ' ' << state(*s.view, name) << '\n';
       }},
      {"expect", "NAME VALUE", "ends the run with an error unless the state has this value",
       [](S s, W w) {
         // The wanted value is all the rest of the line, blanks included, and is compared as text:
         // a flag must be given as 1, not as true.
         const std::string name = w.word(), wanted = w.rest(), found = state(*s.view, name);
         if (found != wanted) throw ScriptError(name + " is " + found + ", not " + wanted);
       }},
      {"shot", "FILE.png", "one more frame passes, and is written",
       [](S s, W w) {
         // The file name rides on the frame, so finished() writes the picture once the game has
         // drawn just that frame.
         s.frames.push_back({{}, w.rest()});
       }},
      {"size", "WIDTH HEIGHT", "resizes the window",
       [](S s, W w) {
         const int width = w.whole(), height = w.whole();
         s.resize(width, height, s.screen.shown);
       }},
      {"minimise", "", "puts the window away",
       [](S s, W) { s.resize(s.screen.width, s.screen.height, false); }},
      {"restore", "", "and back", [](S s, W) { s.resize(s.screen.width, s.screen.height, true); }},
  };
  return commands;
}

std::string Script::help() {
  std::string text;
  for (const Command& command : commands()) {
    std::string left = "  " + std::string(command.name) + ' ' + std::string(command.arguments);
    left.resize(std::max<size_t>(left.size() + 1, 34), ' ');
    text += left + std::string(command.help) + '\n';
  }
  text += "\nStates:";
  for (const auto& [name, unused] : STATES) text += ' ' + name;
  return text + "\nEvents:" + eventNames() + '\n';
}

Script::Script(std::istream& text, HostScreen first, bool drawAll, bool live)
    : drawAll(drawAll), live(live), screen(first) {
  // The context is as large as the window ever gets.
  int width = screen.width, height = screen.height, number = 0;
  // Live commands can't be looked through beforehand, so at least 1920 by 1080 is set aside.
  if (live) width = std::max(width, 1920), height = std::max(height, 1080);
  for (std::string read; !live && std::getline(text, read);) {
    // Counts blank lines and remarks too, so that errors name the line as an editor shows it.
    ++number;
    Words words(read);
    // more() must come first: it proves that there is a character other than a blank for the index
    // to find.
    if (!words.more() || read[read.find_first_not_of(' ')] == '#') continue;
    lines.push_back({number, words.rest()});
    Words size(lines.back().text);
    std::string name = size.word();
    // Looks behind "frame N" as well, so that "frame 50 size 1600 900" counts.
    if (name == "frame" && (size.word(), size.more())) name = size.word();
    if (name != "size") continue;
    // Width and height grow independently: sizes of 1600 by 600 and 800 by 1000 need a context of
    // 1600 by 1000.
    width = std::max(width, size.whole());
    height = std::max(height, size.whole());
  }
  gl.emplace(width, height);
  renderer.emplace();
  hostUse(*this, screen);
  resize(screen.width, screen.height, true);
  pass(1);  // so that the first command finds a game
}

void Script::listen() {
  // Holds live play to 60 frames a second. After a late frame the count starts anew from now, so
  // lost time isn't made up by a burst.
  std::this_thread::sleep_until(due);
  due = std::max(due + std::chrono::nanoseconds(1'000'000'000 / 60), std::chrono::steady_clock::now());
  // While frames or lines of the last command are left, there is no answer and no new command.
  if (!frames.empty() || !lines.empty()) return;
  // endl also flushes, which whoever waits for the answer depends on.
  if (std::exchange(answering, false)) std::cout << "done" << std::endl;

  // Who sends the commands waits for each answer, so none is left behind in the stream's buffer.
  pollfd input{STDIN_FILENO, POLLIN, 0};
  std::string text;
  if (poll(&input, 1, 0) <= 0) {
    pass(1);
  } else if (std::getline(std::cin, text)) {
    lines.push_back({line.number + 1, text});
    answering = true;
  } else {
    kx_request_exit();
  }
}

// Returns false when the run is over: on a request to exit or, for a script, once no line and no
// frame is left. A live game gets an empty frame instead, so it runs on between commands.
bool Script::next() {
  if (live) listen();
  // Commands that queue nothing, such as print or expect, run one after the other before the same
  // frame.
  while (frames.empty() && !lines.empty() && !kx_exit_requested()) {
    line = std::move(lines.front());
    lines.pop_front();
    run();
  }
  if (live && frames.empty()) pass(1);
  // Lines left over mean that the game stopped before the script did; line moves on so that the
  // message names the first one not done. After an earlier failure fail() keeps the older message.
  if (kx_exit_requested() && !lines.empty()) {
    line = lines.front();
    fail("the game has ended");
  }
  if (kx_exit_requested() || frames.empty()) return false;
  // A script waits for a world to load, so its frame numbers don't depend on the speed of loading.
  // A live game isn't held up.
  if (const auto* const load = live ? nullptr : view->screens.find<WorldLoad>()) load->wait();
  const Frame frame = std::move(frames.front());
  frames.pop_front();
  if (frame.input) frame.input();
  shot = frame.shot;
  // The game's clock follows the frame count, not real time: frame 60 is exactly one second.
  // Multiplying before dividing keeps rounding from adding up.
  hostSetUptime(++frameNumber * 1'000'000'000LL / 60);
  return true;
}

void Script::run() {
  try {
    // words looks into line.text, which stays put while the command runs, even if that changes the
    // queue of lines.
    Words words(line.text);
    const std::string name = words.word();
    const auto command =
        std::find_if(commands().begin(), commands().end(), [&](const Command& c) { return c.name == name; });
    if (command == commands().end()) throw ScriptError("no command is called " + name);
    command->run(*this, words);
    // Comes after the command, so one with too many words has already acted when it fails.
    if (words.more()) throw ScriptError("too much: " + words.rest());
  } catch (const ScriptError& e) {
    fail(e.what());
  }
}

// The game ends as if its window were closed; nothing is thrown through its code.
void Script::fail(const std::string& why) {
  // Only the first failure is kept; what follows from it, such as "the game has ended", is
  // dropped.
  if (failure.empty()) failure = "line " + std::to_string(line.number) + ": " + why;
  kx_request_exit();
}

void Script::finished(FrameListPtr frame) {
  {
    const FrameWork work;
    renderer->replay(*frame, screen.width, screen.height, screen.shown && draws());
  }
  if (screen.shown) hostFrameShown();
  // next() sets shot anew for each frame, so a picture is written once.
  if (shot.empty()) return;
  const std::vector<uint8_t> pixels = renderer->readPixels(screen.width, screen.height);
  if (!stbi_write_png(shot.c_str(), screen.width, screen.height, 4, pixels.data(), screen.width * 4))
    fail("can't write " + shot);
}

// Only prints the address; true tells the caller that it was opened.
bool Script::openUrl(const std::string& url) {
  std::cout << "opens " << url << '\n';
  return true;
}

void Script::pass(int count) {
  for (int i = 0; i < count; ++i) feed({});
}

// The place is remembered when the command queues it, so that up can let go there without naming
// it.
void Script::pointer(int action, float x, float y) {
  pointerX = x;
  pointerY = y;
  feed([=] { kx_iq_push({InputEvent::POINTER, 0, action, x, y}); });
}

// With held at 1, press and release come in successive frames; 3 leaves two frames between them,
// and less than 1 acts like 1.
void Script::tap(float x, float y, int held) {
  pointer(MotionEvent::DOWN, x, y);
  pass(held - 1);
  pointer(MotionEvent::UP, x, y);
}

void Script::key(const std::string& name, bool down) {
  // Looked up while the command runs, so a wrong name fails with its line number and not inside a
  // frame.
  const SDL_Keycode key = SDL_GetKeyFromName(name.c_str());
  if (key == SDLK_UNKNOWN) throw ScriptError("no key is called " + name);
  SDL_Event event{};
  event.key.type = down ? SDL_KEYDOWN : SDL_KEYUP;
  event.key.keysym = {SDL_GetScancodeFromKey(key), key, 0, 0};
  // Keys and fingers pass through the window as SDL events, while pointer and pad go straight into
  // the input queue.
  feed([this, event] { window.handle(event); });
}

void Script::finger(uint32_t type, int id, float x, float y) {
  SDL_Event event{};
  event.tfinger.type = type;
  event.tfinger.fingerId = id;
  // SDL gives touches as fractions of the window: 320 in a width of 1280 is 0.25.
  event.tfinger.x = x / float(screen.width);
  event.tfinger.y = y / float(screen.height);
  feed([this, event] { window.handle(event); });
}

void Script::pad(int button, bool down) {
  constexpr int LT = 7, RT = 8;
  const float value = down ? 1 : 0;
  const bool trigger = button == LT || button == RT;
  // SDL treats triggers as axes, numbered in a row: RT gives 8 - 7 +
  // SDL_CONTROLLER_AXIS_TRIGGERLEFT, which is the right trigger's axis.
  const InputEvent event =
      trigger ? InputEvent{InputEvent::AXIS, 0, button - LT + SDL_CONTROLLER_AXIS_TRIGGERLEFT, value}
              : InputEvent{InputEvent::BUTTON, 0, button, value};
  feed([event] { kx_iq_push(event); });
}

// Keeps screen, window and host in step, at once and without a frame: finger() divides by the size
// in screen, and finished() replays and reads pixels at it.
void Script::resize(int width, int height, bool shown) {
  screen.width = width;
  screen.height = height;
  screen.shown = shown;
  window.setSize(width, height, width, height);
  hostScreen(screen);
}
