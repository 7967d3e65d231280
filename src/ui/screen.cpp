/*
 * Gives screens their common scrolling, paging, sliders and touch, and keeps them in a stack with
 * the root at the front. layOut gathers the visible ones in seen, bottom first; draw and covering
 * work from that list, so it has to be current. Input goes from the top down until a screen takes
 * it or a covering one declines. Ended screens stay in the stack until frame removes them, which
 * is why the other methods test over().
 */
#include "ui/screen.h"

#include <algorithm>
#include <cmath>

#include "ui/command_ids.h"

// ---- a screen

bool Screen::back() {
  close();
  return true;
}

bool Screen::leads(int id) const { return id == Cmd::BACK; }

bool Screen::undoes(const Btn& control) const { return control.icon == Icon::CROSS; }

bool Screen::dimmed(int id) const {
  const Btn* control = kit.uiById(id);
  return control && control->disabled;
}

void Screen::scrollBy(float pixels) { listScroll = std::clamp(listScroll + pixels, 0.0f, listMost); }

void Screen::turnPage(int by) {
  // A page is 80 % of the list's height, so a fifth of the old rows stays in view.
  if (scrolls()) return scrollBy(0.8f * float(by) * list.height());
  const Btn* button = kit.uiById(by < 0 ? previousPage : nextPage);
  if (button && button->id && !button->disabled) command(button->id);
}

bool Screen::wheel(float, float, float steps) {
  if (scrolls()) {
    scrollBy(-WHEEL_STEP * kit.density * steps);
    return true;
  }
  // Fractions add up to a turn, four of 0.25 for instance; the limit is just below 1 because float
  // sums may fall short. A change of direction starts afresh, and one call turns one page at most,
  // however many steps it brings.
  constexpr float WHOLE_STEP = 0.999f;
  if (wheelSum * steps < 0) wheelSum = 0;
  wheelSum += steps;
  if (std::fabs(wheelSum) < WHOLE_STEP) return true;
  wheelSum = 0;
  turnPage(steps > 0 ? -1 : 1);
  return true;
}

void Screen::slideTo(float x) {
  const Btn* control = kit.uiById(kit.sliderId);
  if (!control) return;
  const float inset = 12 * kit.density;
  // Measured between the insets: 112 dp along a slider 224 dp wide gives (112 - 12) / 200 = 0.5.
  // Beyond the insets the value stays at 0 or 1.
  slide(kit.sliderId,
        std::clamp((x - control->rect.left - inset) / (control->rect.width() - 2 * inset), 0.0f, 1.0f));
}

// Commands run on release, and only if the finger is still on the control where it went down.
bool Screen::touch(const MotionEvent& event) {
  Touch& touch = kit.touch;
  const float x = event.x(), y = event.y();
  switch (event.action) {
    case MotionEvent::DOWN: {
      touch.downX = x;
      touch.downY = y;
      touch.dragged = false;
      const Btn* hit = kit.hitUi(x, y);
      kit.pressedId = hit ? hit->id : -1;
      kit.sliderId = hit && hit->kind == Kind::SLIDER ? hit->id : -1;
      slideTo(x);
      break;
    }
    case MotionEvent::MOVE:
      if (kit.sliderId >= 0) {
        slideTo(x);
        break;
      }
      // Once past 10 dp the touch counts as dragged, even if it comes back. On a list that scrolls
      // this also drops the press, so letting go triggers nothing.
      touch.dragged |= std::hypot(x - touch.downX, y - touch.downY) > 10 * kit.density;
      if (!touch.dragged || !scrolls()) break;
      kit.pressedId = -1;
      scrollBy(touch.lastY - y);
      break;
    case MotionEvent::UP:
    case MotionEvent::CANCEL: {
      const int pressed = std::exchange(kit.pressedId, -1);
      if (kit.sliderId >= 0) {
        // A CANCEL leaves the value of the last move and still reports slid, but it never runs a
        // command.
        if (event.action == MotionEvent::UP) slideTo(x);
        slid(std::exchange(kit.sliderId, -1));
        break;
      }
      const Btn* hit = event.action == MotionEvent::UP && pressed > 0 ? kit.hitUi(x, y) : nullptr;
      if (hit && hit->id == pressed) command(pressed);
      break;
    }
    default: kit.pressedId = -1;
  }
  touch.lastX = x;
  touch.lastY = y;
  return true;
}

// ---- the stack

void ScreenStack::add(std::shared_ptr<Screen> screen) { all.push_back(std::move(screen)); }

void ScreenStack::closeAll() {
  for (size_t i = 1; i < all.size(); ++i) all[i]->close();
}

Screen& ScreenStack::top() const {
  const auto at = std::find_if(all.rbegin(), all.rend(), [](const auto& s) { return !s->over(); });
  // Needs a stack that isn't empty: when all have ended, the root stands in.
  return at == all.rend() ? *all.front() : **at;
}

bool ScreenStack::stopsGame() const {
  return std::ranges::any_of(all, [](const auto& s) { return !s->over() && s->stopsGame(); });
}

void ScreenStack::frame() {
  std::erase_if(all, [this](const auto& s) { return s != all.front() && s->over(); });
  // The copy also keeps each screen alive while it runs; one that is added meanwhile has its first
  // frame next time.
  const auto now = all;  // running may open and close others
  for (const auto& screen : now) {
    if (!screen->over()) screen->frame();
  }
}

void ScreenStack::layOut() {
  seen.clear();
  for (size_t i = all.size(); i-- > 0;) {
    if (all[i]->over() && i > 0) continue;
    seen.insert(seen.begin(), all[i]);
    if (all[i]->cover() == Screen::ALL) break;
  }
  for (const auto& screen : seen) {
    // A covering screen drops the controls registered beneath it, so they can't be hit; one that
    // covers nothing adds its own to them.
    if (screen->cover() != Screen::NOTHING) kit.btnCount = 0;
    screen->sheet.clear();
    screen->layOut();
  }
}

void ScreenStack::draw(Canvas& canvas) const {
  for (const auto& screen : seen) {
    screen->drawBehind(canvas);
    screen->sheet.draw(canvas);
  }
}

const Screen& ScreenStack::covering() const {
  const auto at =
      std::find_if(seen.rbegin(), seen.rend(), [](const auto& s) { return s->cover() != Screen::NOTHING; });
  return at == seen.rend() ? *all.front() : **at;
}

// Those that cover nothing hand on what they leave alone.
template <class Question>
bool ScreenStack::ask(Question question) {
  const auto now = all;  // an answer may open and close screens, itself among them
  for (size_t i = now.size(); i-- > 0;) {
    const auto& screen = now[i];
    // The root is asked even when it is over, as the last in line.
    if (screen->over() && i > 0) continue;
    if (question(*screen)) return true;
    if (screen->cover() != Screen::NOTHING) return false;
  }
  return false;
}

bool ScreenStack::command(int id) {
  return id > 0 && ask([id](Screen& s) { return s.command(id); });
}

bool ScreenStack::act(Controls::Act act) {
  return ask([act](Screen& s) { return s.act(act); });
}

bool ScreenStack::back() {
  return ask([](Screen& s) { return s.back(); });
}

bool ScreenStack::wheel(float x, float y, float steps) {
  return ask([=](Screen& s) { return s.wheel(x, y, steps); });
}

bool ScreenStack::touch(const MotionEvent& event) {
  const auto owner = touched.lock();
  if (event.action == MotionEvent::DOWN) {
    // The search stops short of the root, and rend() - 1 is the root, so that is the result when
    // no other screen is open.
    touched = *std::find_if(all.rbegin(), all.rend() - 1, [](const auto& s) { return !s->over(); });
  } else if (!owner || owner.get() != &top()) {
    // The screen on which the finger went down is gone or no longer on top. It gets a CANCEL
    // unless it is over, and the rest of the touch is swallowed until the next DOWN.
    touched.reset();
    kit.pressedId = -1;
    if (owner && !owner->over())
      owner->touch({.action = MotionEvent::CANCEL, .xs = event.xs, .ys = event.ys});
    return true;
  }
  // Only compared, never followed, as the screen may be gone once ask has released its copies.
  const Screen* taker = nullptr;
  ask([&](Screen& s) { return s.touch(event) && (taker = &s); });
  // One that ends itself at a touch either keeps all of it, or hands on all.
  if (const auto begun = touched.lock();
      event.action == MotionEvent::DOWN && begun && begun->over() && taker != begun.get())
    touched = *std::find_if(all.rbegin(), all.rend() - 1, [](const auto& s) { return !s->over(); });
  return taker;
}
