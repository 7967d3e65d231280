/*
 * Turns pad events into touches, commands and focus steps. Buttons and triggers pass through
 * press() and lift(), which note for each input the act it started; stick values are only stored,
 * and tick() reads them every frame to move the focus, pan, aim, zoom and scroll. All touches
 * share one record, `pressed`, so a new press cancels the one before it. An event from another
 * device takes over through takeUp(), which first lets go of what the old one held. Each frame
 * needs tick(), then laidOut() once the controls stand, since draw() and the next press rely on
 * the focus found there.
 */
#include "shell/pad_input.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "civ/view/launch/aim.h"
#include "platform/platform.h"
#include "ui/command_ids.h"
#include "ui/theme.h"

namespace {

// An idle pad's stick may drift; only a push beyond this takes over.
constexpr float TAKES_OVER = 0.45f;
constexpr float ANSWERS = 0.7f;  // the question for a stick
constexpr float DEAD_ZONE = 0.22f, FULL_TILT = 0.95f;
// Two thresholds, so that a trigger resting near one of them doesn't press and lift by turns.
constexpr float TRIGGER_PRESSED = 0.5f, TRIGGER_LET_GO = 0.35f;
constexpr int64_t FIRST_REPEAT = 380, NEXT_REPEAT = 120;  // milliseconds
constexpr int64_t DOUBLE_PRESS = 500;
constexpr float PAN_SPEED = 900;                    // interface units a second, at full tilt
constexpr float ZOOM_SPEED = 1.8f;                  // natural logarithm a second
constexpr float SCROLL_SPEED = 14, PAGE_SPEED = 4;  // wheel steps a second

// These index `axes`, and axis() compares against them: sticks must stay before triggers, and the
// left stick before the right.
enum Axis { LEFT_X, LEFT_Y, RIGHT_X, RIGHT_Y, LEFT_TRIGGER, RIGHT_TRIGGER };

// Rescales the length and keeps the direction, so movement starts from 0 at the edge of the dead
// zone instead of with a jump. A push of 0.585 along one axis gives (0.585 - 0.22) / 0.73 = 0.5. A
// corner such as (1, 1) is capped at length 1.
Tilt beyondDeadZone(float x, float y) {
  const float length = std::hypot(x, y);
  if (length < DEAD_ZONE) return {};
  const float scale = std::min((length - DEAD_ZONE) / (FULL_TILT - DEAD_ZONE), 1.0f) / length;
  return {x * scale, y * scale};
}

// Keeps the held way while the stick leans towards it, so that a diagonal doesn't flicker.
Way wayOf(Tilt tilt, Way held) {
  const float x = std::fabs(tilt.x), y = std::fabs(tilt.y);
  // `along` is signed, so a push the opposite way fails at once. With RIGHT held, a tilt of (0.5,
  // 0.7) stays RIGHT because 0.7 < 0.75; from NOWHERE the same tilt gives DOWN.
  const auto leans = [](float along, float aside) { return along >= 0.3f && aside < 1.5f * along; };
  switch (held) {
    case Way::UP:
      if (leans(-tilt.y, x)) return held;
      break;
    case Way::DOWN:
      if (leans(tilt.y, x)) return held;
      break;
    case Way::LEFT:
      if (leans(-tilt.x, y)) return held;
      break;
    case Way::RIGHT:
      if (leans(tilt.x, y)) return held;
      break;
    case Way::NOWHERE: break;
  }
  // A new way needs 0.5 on one axis, more than the 0.3 that keeps a held one. An exact diagonal
  // counts as vertical.
  if (x < 0.5f && y < 0.5f) return Way::NOWHERE;
  if (x > y) return tilt.x < 0 ? Way::LEFT : Way::RIGHT;
  return tilt.y < 0 ? Way::UP : Way::DOWN;
}

}  // namespace

// ---- devices

void PadInput::connect(int id, std::string_view family, std::string_view name) {
  devices[id] = {std::string(family), std::string(name)};
  showFamily();
}

void PadInput::disconnect(int id) {
  const auto gone = devices.extract(id);
  if (!gone.empty() && id == active) {
    // Asked before leave(), which hands control to the keys and would make this false. The
    // extracted node still owns the name for the message below.
    const bool played = inUse();
    leave();
    active = -1;
    if (played) {
      if (!view.session->live()) view.openGamePauseMenu();
      view.toast(gone.mapped().name + " disconnected");
    }
  }
  showFamily();
}

void PadInput::showFamily() {
  const auto used = devices.find(active);
  // The family shown is that of the device in use, or else of the one with the highest id. With
  // none connected the last family stays.
  if (used != devices.end())
    view.controls.padFamily = used->second.family;
  else if (!devices.empty())
    view.controls.padFamily = devices.rbegin()->second.family;
}

void PadInput::takeUp(int device) {
  // What is held belongs to the old device, whose releases button() will ignore from now on, so it
  // has to be let go before `active` changes.
  if (device != active) {
    release();
    active = device;
    showFamily();
  }
  if (inUse()) return;
  view.controls.device = Controls::PAD;
  // leave() dropped the focus and laidOut() skips it while the pad is idle, so it is found again
  // here, before the event that woke the pad is handled.
  focus.refresh();
}

void PadInput::leave() {
  release();
  if (!inUse()) return;
  view.controls.device = Controls::KEYS;
  focus.drop();
}

void PadInput::release() {
  // Goes first, while `pressed` still holds the place of the open touch. No lift() runs for the
  // inputs cleared below, so letting go this way triggers no navigation.
  cancelPress();
  inputs = {};
  axes = {};
  way = Way::NOWHERE;
  aim = {};
  view.civView->stopStickAim();
}

// ---- buttons and axes

void PadInput::button(int id, int code, bool down) {
  if (code < Pad::A || code > Pad::TOUCH) return;
  // Only a press takes over from another device; a release from one that isn't active is ignored.
  if (down)
    takeUp(id);
  else if (id != active)
    return;
  const int input = view.controls.swapped(code);
  // Drops repeated presses, and releases whose press release() has already forgotten.
  if (down == inputs[size_t(input)].held) return;
  if (down)
    press(input);
  else
    lift(input);
}

void PadInput::axis(int id, int axis, float value) {
  // NaN has to be caught here: it passes through clamp() and fails every comparison, so it would
  // take over the pad and be stored.
  if (axis < 0 || axis >= int(axes.size()) || std::isnan(value)) return;
  value = std::clamp(value, -1.0f, 1.0f);
  // A value turned away here isn't stored either, so drift leaves no trace in `axes`.
  if ((id != active || !inUse()) && std::fabs(value) < TAKES_OVER) return;
  takeUp(id);
  axes[size_t(axis)] = value;

  if (axis < LEFT_TRIGGER) {
    const Controls::Act asked = view.keyMap.asking();
    // While the key map waits for an act that takes a stick, a firm push on either axis answers
    // with the whole stick.
    if (asked != Controls::NO_ACT && Controls::ACTS[size_t(asked)].stick && std::fabs(value) > ANSWERS) {
      view.keyMap.answer(axis < RIGHT_X ? Pad::L_STICK : Pad::R_STICK, Controls::PAD);
    }
    return;
  }
  const int input = axis == LEFT_TRIGGER ? Pad::LT : Pad::RT;
  // Between the thresholds nothing changes: 0.6 presses, 0.4 afterwards keeps it held, 0.3 lifts
  // it.
  const bool held = inputs[size_t(input)].held;
  if (!held && value > TRIGGER_PRESSED) press(input);
  if (held && value < TRIGGER_LET_GO) lift(input);
}

void PadInput::press(int input) {
  inputs[size_t(input)] = {true, Controls::NO_ACT};
  if (const Controls::Act asked = view.keyMap.asking(); asked != Controls::NO_ACT) {
    // An act that takes a stick can't use a single direction, so any of the four answers for the
    // whole D-pad.
    const bool whole = Pad::isDirection(input) && Controls::ACTS[size_t(asked)].stick;
    view.keyMap.answer(whole ? Pad::D_PAD : input, Controls::PAD);
    return;
  }
  const Controls::Act act = actOf(input);
  if (input == Pad::X && act == Controls::NO_ACT) {
    if (const Spot* spot = focus.spot(); spot && view.keyMap.clearSlot(spot->id)) return;
  }
  // amount() counts a held input only for the act noted here, and lift() uses it to tell whether
  // the focus must be navigated again.
  inputs[size_t(input)].act = act;
  if (act == Controls::NO_ACT)
    navigate();
  else
    start(input, act);
}

Controls::Act PadInput::actOf(int input) const {
  const Controls::Context where = context();
  // While something is focused in flight, the directions move the focus instead of doing what they
  // are bound to.
  if (where == Controls::FLYING && Pad::isDirection(input) && focus.spot()) return Controls::NO_ACT;
  const Controls::Act act = view.controls.padAct(where, input);
  if (act != Controls::NO_ACT || where != Controls::MENUS || view.screens.stopsGame()) return act;
  // One page leads straight to another, and a chart is a map.
  const Controls::Act outside = view.controls.padAct(Controls::MAP, input);
  // Of the map's bindings, a menu that doesn't stop the game borrows only the shortcuts, and the
  // zoom if it shows a chart. Anything else stays without an act and goes to navigate().
  const bool shortcut =
      outside != Controls::NO_ACT && Controls::ACTS[size_t(outside)].group == Controls::SHORTCUTS;
  const bool zooms = chart() && (outside == Controls::ZOOM_IN || outside == Controls::ZOOM_OUT);
  return shortcut || zooms ? outside : Controls::NO_ACT;
}

void PadInput::lift(int input) {
  // Cleared first, so that navigate() below already reads this input as let go.
  const Controls::Act act = std::exchange(inputs[size_t(input)], {}).act;
  // Only the input that began the touch ends it. Its mark is removed before the UP, so a
  // cancelPress() reached from there can't send a CANCEL as well.
  if (pressed.input == input) {
    pressed.input = Pad::NONE;
    touch(MotionEvent::UP);
  }
  if (act == Controls::NO_ACT) navigate();
}

// ---- actions

void PadInput::start(int input, Controls::Act act) {
  switch (act) {
    case Controls::CONFIRM: return confirm(input);
    case Controls::SELECT: return select(input);
    case Controls::FIRE:
      if (focus.spot()) return confirm(input);
      if (view.screens.act(act)) return aim.end();
      view.toast(std::string(Aim::BY_PAD));
      return aim.stop();
    case Controls::BACK: return back();
    case Controls::PREV_TAB: return turnPage(-1);
    case Controls::NEXT_TAB: return turnPage(1);
    case Controls::ZOOM_IN:
    case Controls::ZOOM_OUT: return;  // as far as they are held, every frame
    default: view.screens.act(act);
  }
}

void PadInput::confirm(int input) {
  // The second press of two quick ones was meant for what the first has taken away.
  const int64_t now = kx_time_uptime_ms(), before = std::exchange(confirmedAt, now);
  // The exchange runs whatever the time, so one stray costs at most one press. If a confirm at
  // 1000 ms removes its control, one at 1300 is ignored, and one at 1400 works unless the focus
  // has strayed again.
  if (std::exchange(focus.strayed, false) && now - before < DOUBLE_PRESS) return;
  if (Screen& top = view.screens.top(); top.keys() == Screen::TEXT && top.cover() == Screen::NOTHING) {
    top.command(Cmd::PROMPT_OK);
  } else if (const Spot* spot = focus.spot()) {
    if (chart() && chart()->selected() == spot->id) return chart()->goOn();
    // A tap at spot->x would pull the slider to that place; a nudge by 0 touches it where its
    // value already stands.
    if (spot->button->kind == Kind::SLIDER) return nudge(*spot, 0);
    beginPress(input, spot->x, spot->rect.centerY(), false);
  } else if (!chart()) {  // a card that any touch closes
    beginPress(input, float(view.width) / 2, float(view.height) / 2, false);
  }
}

void PadInput::select(int input) {
  if (focus.spot()) return confirm(input);
  const float x = focus.centreX(), y = focus.centreY();
  // The second press on a star travels there: the first, a touch at the marker, selects, and this
  // one finds the selected star still under it.
  if (view.mapOpen() && view.map.selected && view.starAt(x, y) == view.map.selected) {
    return view.command(Cmd::MAP_TRAVEL);
  }
  // With a tool other than WATCH on the open scene, the touch follows the stick in moveView()
  // until the input is lifted; otherwise it stays in place.
  beginPress(input, x, y, !view.mapOpen() && !view.civActive() && view.tools.tool != ToolId::WATCH);
}

void PadInput::back() {
  // Each press takes back one thing, the nearest first: a focus outside the menus, a chart's
  // selection, an aim in flight, the selected body, and only then the screen's own way back.
  if (context() != Controls::MENUS && focus.spot()) return focus.drop();
  if (chart() && chart()->selected() >= 0) return chart()->deselect();
  if (context() == Controls::FLYING && view.civView->aiming()) {
    stopAim();
    return aim.end();
  }
  if (context() == Controls::MAP && !view.mapOpen())
    view.selected = nullptr;
  else
    view.onBack();
}

void PadInput::turnPage(int by) {
  // The screens may take the act for themselves; only if they refuse does the top one turn its
  // page.
  if (view.screens.act(by < 0 ? Controls::PREV_TAB : Controls::NEXT_TAB))
    focus.drop();
  else
    view.screens.top().turnPage(by);
}

// ---- the touch

void PadInput::touch(int action) { view.onTouchEvent(MotionEvent::pointer(action, pressed.x, pressed.y)); }

void PadInput::beginPress(int input, float x, float y, bool drags) {
  // Closes the previous touch, so the root view never gets a second DOWN while one is open.
  // `pressed` is filled before touch(), which reads its place from there.
  cancelPress();
  pressed = {input, x, y, drags};
  touch(MotionEvent::DOWN);
}

void PadInput::cancelPress() {
  if (std::exchange(pressed.input, Pad::NONE) != Pad::NONE) touch(MotionEvent::CANCEL);
}

// ---- what is held

float PadInput::freely(int input) const {
  const Input& state = inputs[size_t(input)];
  return state.held && state.act == Controls::NO_ACT ? 1 : 0;
}

Tilt PadInput::read(Controls::Act act) const {
  Tilt longest;
  for (const int input : view.controls.row(act, Controls::PAD)) {
    Tilt tilt;
    if (input == Pad::L_STICK) tilt = beyondDeadZone(axes[LEFT_X], axes[LEFT_Y]);
    if (input == Pad::R_STICK) tilt = beyondDeadZone(axes[RIGHT_X], axes[RIGHT_Y]);
    if (input == Pad::D_PAD) {
      tilt = {freely(Pad::RIGHT) - freely(Pad::LEFT), freely(Pad::DOWN) - freely(Pad::UP)};
    }
    // The bound inputs aren't added up: the one pushed furthest wins, and the first of equals.
    if (tilt.length() > longest.length()) longest = tilt;
  }
  return longest;
}

// 0 to 1; a trigger counts as far as it is pulled.
float PadInput::amount(Controls::Act act) const {
  constexpr float SLACK = 0.1f;
  float most = 0;
  for (const int input : view.controls.row(act, Controls::PAD)) {
    if (input == Pad::NONE) continue;
    const Input& state = inputs[size_t(input)];
    const bool started = state.held && state.act == act;
    if (state.held && !started) continue;  // it does something else
    float pulled = started ? 1 : 0;
    if (input == Pad::LT || input == Pad::RT) {
      // A trigger counts before it is far enough to be pressed: at 0.3 it gives 0.3. Once it has
      // started the act it gives at least 0.35. A plain button gives 1.
      pulled = std::max(axes[input == Pad::LT ? LEFT_TRIGGER : RIGHT_TRIGGER], started ? TRIGGER_LET_GO : 0);
    }
    if (pulled > SLACK) most = std::max(most, pulled);
  }
  return most;
}

void PadInput::navigate() {
  if (view.keyMap.asking() != Controls::NO_ACT) {
    way = Way::NOWHERE;
    return;
  }
  Tilt tilt = read(Controls::FOCUS);
  // In menus the stick or pad bound to MOVE steps the focus too, unless FOCUS itself is in use.
  if (tilt.length() < 0.3f && context() == Controls::MENUS) tilt = read(Controls::MOVE);
  const Way next = wayOf(tilt, way);
  const int64_t now = kx_time_uptime_ms();
  if (next == way) {
    if (way == Way::NOWHERE || now < repeatAt) return;
    // A way held from 0 ms steps at 0, 380, 500 and 620. After a long frame the missed steps
    // aren't made up: if 380 was due and it is now 900, the next is due at 900, not 500.
    repeatAt = std::max(repeatAt + NEXT_REPEAT, now);
  } else {
    way = next;
    repeatAt = now + FIRST_REPEAT;
  }
  if (way != Way::NOWHERE) step(way);
}

void PadInput::step(Way to) {
  // Otherwise a confirm still held would tap the old control when lifted, after the focus has
  // moved on.
  cancelPress();
  const Spot* from = focus.spot();
  const bool sideways = to == Way::LEFT || to == Way::RIGHT;
  if (sideways && from && from->button && from->button->kind == Kind::SLIDER) {
    return nudge(*from, to == Way::LEFT ? -0.05f : 0.05f);
  }
  const bool moved = focus.step(to);
  Screen& top = view.screens.top();
  if (context() != Controls::MENUS || sideways || !top.scrolls()) return;

  // Scrolls so that the focus stays near the middle of the list, and on when nothing more is in sight.
  const RectF list = top.list.isEmpty() ? RectF(0, 0, float(view.width), float(view.height)) : top.list;
  // A focus above or below the list, on a fixed control for example, must not scroll it.
  if (moved && (focus.y < list.top || focus.y > list.bottom)) return;
  // When no spot was found, the focus is treated as being at the list's edge, which scrolls by 0.4
  // of its height. In a list 500 high, a step down to 350 scrolls by 350 - 300 = 50, and one to
  // 200 not at all.
  const float y = !moved ? (to == Way::DOWN ? list.height() : 0) : focus.y - list.top;
  const float beyond =
      to == Way::DOWN ? std::max(0.0f, y - 0.6f * list.height()) : std::min(0.0f, y - 0.4f * list.height());
  if (beyond != 0) top.scrollBy(beyond);
}

void PadInput::nudge(const Spot& slider, float by) {
  const RectF& r = slider.rect;
  const float inset = 12 * view.density, value = std::clamp(slider.button->value + by, 0.0f, 1.0f);
  // Turns the value into a place on the track, which ends 12 units short of either side. At
  // density 1, with left 100, width 224 and value 0.5, a nudge of 0.05 touches x = 112 + 0.55 *
  // 200 = 222. With no input as its owner, the touch is ended here and not by lift().
  pressed = {Pad::NONE, r.left + inset + value * (r.width() - 2 * inset), r.centerY(), false};
  touch(MotionEvent::DOWN);
  touch(MotionEvent::UP);
}

// ---- each frame

void PadInput::tick() {
  const int64_t now = kx_time_uptime_ms();
  // `lastTick` advances even while the pad is idle, and the cap keeps the first frame or a stall
  // from making everything leap.
  const float seconds = std::min(float(now - std::exchange(lastTick, now)) / 1000, 0.05f);
  if (!inUse()) along.body.reset();
  if (!inUse() || view.keyMap.asking() != Controls::NO_ACT) return;
  navigate();
  moveView(seconds);
  zoom(seconds);
  scroll(seconds);
}

void PadInput::moveView(float seconds) {
  const Tilt tilt = read(Controls::MOVE);
  const Controls::Context where = context();
  goAlong();
  if (where == Controls::FLYING) {
    if (const auto pull = aim.follow(tilt)) view.civView->stickAim(pull->x, pull->y);
    // Marks the stick as used for aiming. If flight ends while it is still pushed, the view
    // doesn't pan until it has come back to rest.
    aimed = true;
    return;
  }
  stopAim();
  if (tilt.length() == 0) aimed = false;
  if (where != Controls::MAP || tilt.length() == 0 || aimed) return;
  // Faster the further it is pushed.
  const float step = seconds * PAN_SPEED * view.density * tilt.length();
  if (pressed.input != Pad::NONE && pressed.drags) {
    pressed.x = std::clamp(pressed.x + tilt.x * step, 0.0f, float(view.width));
    pressed.y = std::clamp(pressed.y + tilt.y * step, 0.0f, float(view.height));
    touch(MotionEvent::MOVE);
  } else {
    focus.drop();
    const Camera& camera = view.camera;
    // Noted while the camera still follows, together with the place from which goAlong() measures
    // the body's movement.
    if (camera.follow && !view.mapOpen()) {
      along.body = view.selected ? view.selected : camera.lastFollowed;
      if (along.body) along.x = along.body->x, along.y = along.body->y;
    }
    view.panBy(tilt.x * step, tilt.y * step);
  }
}

void PadInput::goAlong() {
  const auto& bodies = view.scene.bodies;
  if (!along.body) return;
  // Ends once the camera follows something again, which would otherwise move it twice, or once the
  // body has left the scene.
  if (view.camera.follow || std::ranges::find(bodies, along.body) == bodies.end()) return along.body.reset();
  // Shifts the camera by what the body has moved since the last frame: from 100 to 103 adds 3. The
  // player's own panning is kept on top.
  view.camera.camX += along.body->x - std::exchange(along.x, along.body->x);
  view.camera.camY += along.body->y - std::exchange(along.y, along.body->y);
}

void PadInput::zoom(float seconds) {
  const float pull = amount(Controls::ZOOM_IN) - amount(Controls::ZOOM_OUT);
  if (pull == 0) return;
  // An exponential makes the zoom independent of the frame rate, as the factors of short frames
  // multiply to that of a long one. A full pull for a second gives e^1.8, about 6; equal pulls in
  // and out cancel.
  const double factor = std::exp(double(pull * ZOOM_SPEED * seconds));
  if (Chart* const map = chart())
    map->zoomAt(float(factor), float(view.width) / 2, float(view.height) / 2);
  else if (context() != Controls::MENUS)
    view.zoomAt(factor, focus.centreX(), focus.centreY());
}

void PadInput::scroll(float seconds) {
  const Tilt tilt = read(Controls::SCROLL);
  if (Chart* const map = chart()) {
    const float way = -seconds * PAN_SPEED * view.density;
    if (tilt.length() > 0) map->pan(way * tilt.x, way * tilt.y);
    return;
  }
  if (tilt.y == 0 || context() != Controls::MENUS) return;
  const float steps = -tilt.y * seconds * (view.screens.top().scrolls() ? SCROLL_SPEED : PAGE_SPEED);
  // The wheel turns over the focused control if there is one, otherwise over the middle of the
  // view.
  const bool focused = focus.spot() != nullptr;
  view.screens.wheel(focused ? focus.x : float(view.width) / 2, focused ? focus.y : float(view.height) / 2,
                     steps);
}

void PadInput::stopAim() {
  aim.stop();
  view.civView->stopStickAim();
}

void PadInput::laidOut() {
  // Spots point at the buttons of the layout they were collected from, so they are gathered again
  // after each one.
  if (inUse()) focus.refresh();
}

void PadInput::draw(Canvas& canvas) const {
  if (!inUse() || view.input->keyboardHeight() > 0) return;  // the keyboard shows its own focus
  if (view.keyMap.asking() != Controls::NO_ACT) return;
  const float dp = view.density;
  if (const Spot* spot = focus.spot()) {
    constexpr int64_t PULSE_MS = 1400;
    RectF ring = spot->rect;
    ring = {ring.left - 3 * dp, ring.top - 3 * dp, ring.right + 3 * dp, ring.bottom + 3 * dp};
    const float radius = std::min(16 * dp, ring.height() / 2);
    const float turn =
        float(kx_time_uptime_ms() % PULSE_MS) / float(PULSE_MS) * 2 * std::numbers::pi_v<float>;
    // The glow's alpha swings between 50 and 110 once every 1400 ms.
    const int glow = int(80 + 30 * std::sin(turn));
    view.outline(canvas, ring, Color::withAlpha(VantrelTheme::ORANGE, glow), radius, 7 * dp);
    view.outline(canvas, ring, VantrelTheme::YELLOW, radius, 2.5f * dp);
    return;
  }
  if (context() != Controls::MAP || view.hudHidden) return;
  // The same point that select() touches and zoom() keeps in place, so the crosshair shows where
  // both will act.
  const float x = focus.centreX(), y = focus.centreY(), inner = 13 * dp, outer = 20 * dp;
  Paint& paint = view.fillPaint;
  paint.style = Paint::STROKE;
  // The wide dark pass comes first, so that it edges the thin bright one and the marker shows on
  // any background.
  for (const auto& [width, color] : {std::pair{4.0f, 0x90000000u}, {1.8f, 0xE0FFE678u}}) {
    paint.strokeWidth = width * dp;
    paint.color = color;
    canvas.drawCircle(x, y, inner, paint);
    canvas.drawLine(x, y - inner, x, y - outer, paint);
    canvas.drawLine(x, y + inner, x, y + outer, paint);
    canvas.drawLine(x - inner, y, x - outer, y, paint);
    canvas.drawLine(x + inner, y, x + outer, y, paint);
  }
  // The paint is shared with the view, whose other drawing expects it to fill.
  paint.style = Paint::FILL;
}
