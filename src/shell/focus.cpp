#include "shell/focus.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>

#include "shell/pc_input.h"
#include "ui/command_ids.h"

namespace {

enum PromptSpot { OK = 1, CANCEL, FIELD };

constexpr int ANY = -1;

// Where a control is looked for, as shares of its width: a panel may cover its middle.
constexpr float PROBES[] = {0.5f, 0.15f, 0.85f};

// A rectangle's extent along one axis, and its place on the other.
struct Span {
  float from, to;
  float centre() const { return (from + to) / 2; }
  float length() const { return to - from; }
};

float gap(Span a, Span b) { return std::max(b.from - a.to, a.from - b.to); }

}  // namespace

const Spot* nextSpot(std::span<const Spot> spots, const RectF& from, int fromId, Way way) {
  const bool vertical = way == Way::UP || way == Way::DOWN, forward = way == Way::DOWN || way == Way::RIGHT;
  const auto along = [=](const RectF& r) {
    const Span span = vertical ? Span{r.top, r.bottom} : Span{r.left, r.right};
    return forward ? span : Span{-span.to, -span.from};
  };
  const auto across = [=](const RectF& r) {
    return vertical ? Span{r.left, r.right} : Span{r.top, r.bottom};
  };
  const Spot* best = nullptr;
  float least = std::numeric_limits<float>::infinity();
  for (const Spot& spot : spots) {
    const RectF& to = spot.rect;
    if (spot.id == fromId && std::fabs(to.left - from.left) <= 1 && std::fabs(to.top - from.top) <= 1) {
      continue;
    }
    const float distance = along(to).centre() - along(from).centre();
    if (distance < 1) continue;
    const float ahead = along(to).from - along(from).to;  // negative where they overlap
    const float aside = std::fabs(across(to).centre() - across(from).centre());
    float score = std::max(ahead, 0.0f) + 2.5f * std::max(gap(across(from), across(to)), 0.0f) +
                  0.15f * aside + 0.05f * distance;
    if (ahead < -std::min(along(from).length(), along(to).length()) / 2) score += 4 * aside;
    if (score < least) least = score, best = &spot;
  }
  return best;
}

// ---- the spots on screen

void Focus::collect() {
  spots.clear();
  if (view.worldLoad) return;
  if (const auto prompt = view.prompt) {
    if (prompt->inlineField) return;
    const auto [field, ok, cancel] = prompt->targets();
    add(FIELD, field);
    add(OK, ok);
    add(CANCEL, cancel);
  } else if (view.screen == SimView::NONE && view.pauseOpen) {
    for (int i = 0; i < view.gamePauseActions(); ++i) add(i + 1, view.gamePauseActionBounds(i));
  } else if (view.screen != SimView::NONE || view.galaxyOpen || !view.helpOpen) {
    collectButtons();
  }
}

void Focus::collectButtons() {
  for (int i = 0; i < view.btnCount; ++i) {
    const Btn& button = view.btnPool[size_t(i)];
    if (button.id == 0 || button.disabled || button.kind == Kind::PLATE) continue;
    const RectF& r = button.rect;
    for (const float share : PROBES) {
      const float px = r.left + share * r.width();
      if (view.buttonAt(px, r.centerY()) != &button) continue;
      add(button.id, r, px, &button);
      break;
    }
  }
}

void Focus::add(int id, const RectF& rect) { add(id, rect, rect.centerX(), nullptr); }

void Focus::add(int id, const RectF& rect, float px, const Btn* button) {
  const float py = rect.centerY();
  const bool onView = px >= 0 && px <= float(view.width) && py >= 0 && py <= float(view.height);
  if (onView && !rect.isEmpty()) spots.push_back({id, rect, px, button});
}

// ---- the focus among them

void Focus::refresh() {
  collect();
  const bool menus = inputContext(view) == Controls::MENUS;
  if (const uint32_t now = layerNow(); now != layer) {
    layer = now;
    focused = false;
    x = float(view.width) / 2;
    y = float(view.height) / 2;
  }
  if (const auto last = memory.find(layer); menus && !focused && last != memory.end()) {
    focused = true;
    focusId = last->second;
  }
  const Spot* found = focused ? nearest(focusId) : nullptr;
  if (!found && menus) found = focused ? nearest(ANY) : first();  // a menu always has a focus
  focused = found != nullptr;
  if (found) take(*found);
}

const Spot* Focus::spot() const { return focused && layer == layerNow() ? nearest(focusId) : nullptr; }

bool Focus::step(Way way) {
  if (layer != layerNow()) return false;
  const Spot* from = spot();
  const float cx = centreX(), cy = centreY();
  const Spot* to = nextSpot(spots, from ? from->rect : RectF(cx, cy, cx, cy), from ? from->id : ANY, way);
  if (!from && !to) {
    x = cx;
    y = cy;
    to = nearest(ANY);
  }
  if (to) take(*to);
  return to != nullptr;
}

void Focus::take(const Spot& spot) {
  focused = true;
  focusId = memory[layer] = spot.id;
  x = spot.rect.centerX();
  y = spot.rect.centerY();
}

const Spot* Focus::nearest(int id) const {
  const Spot* best = nullptr;
  float least = std::numeric_limits<float>::infinity();
  for (const Spot& spot : spots) {
    const float distance = std::hypot(spot.rect.centerX() - x, spot.rect.centerY() - y);
    if ((id == ANY || spot.id == id) && distance < least) least = distance, best = &spot;
  }
  return best;
}

// In reading order, and the way back last.
const Spot* Focus::first() const {
  const auto order = [](const Spot& spot) {
    return spot.rect.top + 0.2f * spot.rect.left + (spot.id == Cmd::BACK ? 100000.0f : 0);
  };
  const auto least = std::min_element(spots.begin(), spots.end(),
                                      [&order](const Spot& a, const Spot& b) { return order(a) < order(b); });
  return least == spots.end() ? nullptr : &*least;
}

uint32_t Focus::layerNow() const {
  const Screens& pages = view.pages;
  uint32_t key = uint32_t(view.screen);
  for (const bool flag : {view.prompt != nullptr, view.worldLoad != nullptr, view.pauseOpen, view.galaxyOpen,
                          view.menuOpen, pages.keys, pages.credits, pages.singleplayer}) {
    key = key << 1 | uint32_t(flag);
  }
  return key;
}

float Focus::centreX() const { return float(view.width) / 2 + (view.galaxyOpen ? 0 : view.camera.shiftX); }
float Focus::centreY() const { return float(view.height) / 2; }
