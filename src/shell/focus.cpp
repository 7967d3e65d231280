#include "shell/focus.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>

#include "ui/command_ids.h"

namespace {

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

Chart* chartOf(const SimView& view) {
  auto* const chart = dynamic_cast<Chart*>(&view.screens.top());
  return chart && chart->onShow() ? chart : nullptr;
}

const Spot* nextSpot(std::span<const Spot> spots, const RectF& from, int fromId, Way way) {
  const bool vertical = way == Way::UP || way == Way::DOWN, forward = way == Way::DOWN || way == Way::RIGHT;
  const auto along = [=](const RectF& r) {
    const Span span = vertical ? Span{r.top, r.bottom} : Span{r.left, r.right};
    return forward ? span : Span{-span.to, -span.from};
  };
  const auto across = [=](const RectF& r) {
    return vertical ? Span{r.left, r.right} : Span{r.top, r.bottom};
  };
  constexpr float TIE = 0.5f;  // of the two halves of a row below a whole one, the first is meant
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
    const float apart = gap(across(from), across(to));
    float score = std::max(ahead, 0.0f) + 2.5f * std::max(apart, 0.0f) + 0.15f * aside + 0.05f * distance;
    if (!vertical && apart > 0) score += across(from).length();  // a row is left only for what is much nearer
    if (ahead < -std::min(along(from).length(), along(to).length()) / 2) score += 4 * aside;
    if (score < least - TIE) least = score, best = &spot;
  }
  return best;
}

// ---- the spots on screen

void Focus::collect() {
  spots.clear();
  // What a press has made idle keeps the focus, where another press does no harm.
  const int kept = focused && layerNow() == layer ? focusId : 0;
  for (int i = 0; i < view.btnCount; ++i) {
    const Btn& button = view.btnPool[size_t(i)];
    const RectF& r = button.rect;
    const float y = r.centerY();
    if (button.id == 0 || (button.disabled && button.id != kept) || r.isEmpty() || y < 0 ||
        y > float(view.height))
      continue;
    for (const float share : PROBES) {
      const float x = r.left + share * r.width();
      if (x < 0 || x > float(view.width) || view.hitUi(x, y) != &button) continue;
      spots.push_back({button.id, r, x, &button});
      break;
    }
  }
}

// ---- the focus among them

void Focus::refresh() {
  collect();
  raise();
  const bool menus = view.screens.top().context() == Controls::MENUS;
  const bool opened = layerNow() != layer;
  if (opened) {
    layer = layerNow();
    focused = false;
    x = float(view.width) / 2;
    y = float(view.height) / 2;
  }
  // Back on a page, the player goes on from there, unless it now has something else to offer first.
  const auto last = memory.find(layer);
  if (menus && !focused && last != memory.end() && last->second.lit == litButton()) {
    focused = true;
    focusId = last->second.id;
  }
  const Spot* found = focused ? nearest(focusId) : nullptr;
  if (found && !opened && !undoing && undoes(*found)) found = nullptr;  // the press has turned it round
  strayed = (strayed || (focused && !found)) && !opened;
  if (!found && menus)
    found = chartOf(view) ? among(*chartOf(view)) : focused ? instead() : first();  // a menu always has one
  focused = found != nullptr;
  if (found) take(*found);
}

const Spot* Focus::spot() const { return focused && layer == layerNow() ? nearest(focusId) : nullptr; }

bool Focus::step(Way way) {
  if (layer != layerNow()) return false;
  const Spot* from = spot();
  const float cx = centreX(), cy = centreY();
  const RectF origin = from ? from->rect : RectF(cx, cy, cx, cy);
  const int fromId = from ? from->id : ANY;
  Chart* const chart = chartOf(view);
  const Spot* to = chart ? nextSpot(onChart(*chart, fromId), origin, fromId, way) : nullptr;
  if (!to) to = nextSpot(spots, origin, fromId, way);
  if (!from && !to) {
    x = cx;
    y = cy;
    to = nearest(ANY);
  }
  if (!to) return false;
  strayed = false;
  take(*to);
  if (chart) chart->moveInto(focusId);
  return true;
}

// Where a step on the chart may lead. Its own controls would bar the way to what lies behind them, so they
// take part only from one of them, or once something is selected: what can be done with it, not what leads
// away.
std::span<const Spot> Focus::onChart(const Chart& chart, int fromId) {
  charted.clear();
  for (const auto& [id, x, y, r] : chart.targets()) charted.push_back({id, {x - r, y - r, x + r, y + r}, x});
  const bool onTarget = std::ranges::find(charted, fromId, &Spot::id) != charted.end();
  const Screen& top = view.screens.top();
  std::ranges::copy_if(spots, std::back_inserter(charted), [&](const Spot& spot) {
    return !onTarget || (chart.selected() >= 0 && !top.leads(spot.id));
  });
  return charted;
}

void Focus::take(const Spot& spot) {
  focused = true;
  undoing = undoes(spot);
  focusId = spot.id;
  memory[layer] = {spot.id, litButton()};
  x = spot.rect.centerX();
  y = spot.rect.centerY();
}

// The target to begin with. One that is selected may still be on its way into sight.
const Spot* Focus::among(const Chart& chart) const {
  if (chart.selected() >= 0) return nearest(chart.selected());
  const Spot* best = nullptr;
  float least = std::numeric_limits<float>::infinity();
  for (const auto& target : chart.targets()) {
    const float distance = std::hypot(target.x - x, target.y - y);
    if (const Spot* spot = distance < least ? nearest(target.id) : nullptr) least = distance, best = spot;
  }
  return best;
}

int Focus::litButton() const {
  const auto lit = std::ranges::find_if(
      spots, [](const Spot& s) { return s.button->kind == Kind::ACTION && s.button->active; });
  return lit == spots.end() ? 0 : lit->id;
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

bool Focus::undoes(const Spot& spot) const { return spot.button && view.screens.top().undoes(*spot.button); }

// Of one that is gone. What is near now may undo what a press has just done: then the page's way out.
const Spot* Focus::instead() const {
  const Screen& top = view.screens.top();
  const Spot* const near = nearest(ANY);
  if (!near) return nullptr;
  if (!undoes(*near)) return top.leads(near->id) ? first() : near;
  const auto out = std::ranges::find_if(spots, [&](const Spot& s) { return undoes(s) && top.leads(s.id); });
  return out == spots.end() ? near : &*out;
}

// In reading order, and what leads away last; before that the tab of the page itself, which leads nowhere.
const Spot* Focus::first() const {
  const Screen& top = view.screens.top();
  const auto order = [&top](const Spot& spot) {
    const float last = !top.leads(spot.id) ? 0 : spot.button->active ? 50000.0f : 100000.0f;
    return spot.rect.top + 0.2f * spot.rect.left + last;
  };
  const auto least = std::min_element(spots.begin(), spots.end(),
                                      [&order](const Spot& a, const Spot& b) { return order(a) < order(b); });
  return least == spots.end() ? nullptr : &*least;
}

float Focus::centreX() const {
  const Camera& camera = view.camera;
  return float(view.width) / 2 + (view.mapOpen() ? 0 : camera.shiftX + camera.followOffX);
}
float Focus::centreY() const {
  return float(view.height) / 2 + (view.mapOpen() ? -raised : view.camera.followOffY);
}

// The card of the selected star may reach over the middle of the map. The marker then stands above it, where
// the star goes, and stays there from star to star: a second press must mean the same one.
void Focus::raise() {
  if (!view.mapOpen() || !view.map.selected) {
    raised = 0;
    return;
  }
  const float middle = float(view.height) / 2, x = centreX(), room = 20 * view.density;
  float end = middle + room;
  for (int i = 0; i < view.btnCount; ++i) {
    const RectF& r = view.btnPool[size_t(i)].rect;
    if (r.top > view.topBarH && r.left < x + room && r.right > x - room) end = std::min(end, r.top);
  }
  const bool covered = end < middle + room && end > view.topBarH + 3 * room;
  if (covered) raised = std::max(raised, middle - end + 2 * room);
}
