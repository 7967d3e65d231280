// Camera and input of the technology atlas.
#include "civ/view/research/tech_tree_map.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "civ/view/commands.h"

using Point = TechTreeLayout::Point;

// The host of maps built from a UiKit alone. It is static because such a map keeps a reference to
// it for life.
AtlasHost TechTreeMap::nobody;

// ---- camera

Point TechTreeMap::middle() const { return {float(kit.width) / 2, (headerHeight + float(kit.height)) / 2}; }

Point TechTreeMap::centre() const { return {middle().x + panX, middle().y + panY}; }

// From map units to pixels on the screen: at zoom 0.85 and density 2 a unit is 1.7 pixels, so a
// place at (100, -50) lies 170 right of the centre and 85 above it.
Point TechTreeMap::at(Point place) const {
  const Point c = centre();
  return {c.x + place.x * scale(), c.y + place.y * scale()};
}

// The zoom at which the whole atlas fits, with 12% to spare. With 540 pixels from the middle to
// the nearer edge, an extent of 1000 and density 3 it is 540 / 3360, about 0.16.
float TechTreeMap::wholeZoom() const {
  const float room = std::min(float(kit.width), float(kit.height) - headerHeight - 2 * kit.density) / 2;
  return std::clamp(room / (layout.extent * kit.density * 1.12f), 0.015f, START_ZOOM);
}

void TechTreeMap::zoomAt(float factor, float x, float y) {
  const float before = zoom;
  zoom = std::max(minZoom, std::min(zoom * factor, MAX_ZOOM));
  // Taken after the limits, so at either end the ratio is 1 and nothing shifts. The map point
  // under (x, y) stays put: for a point 100 right of the middle, a pan of 20 and a ratio of 2, the
  // pan becomes 100 - 80 * 2 = -60. The glide grows alike and so still ends at the same place on
  // the map.
  const float ratio = zoom / before, fromX = x - middle().x, fromY = y - middle().y;
  panX = fromX + (panX - fromX) * ratio;
  panY = fromY + (panY - fromY) * ratio;
  glideX *= ratio;
  glideY *= ratio;
}

void TechTreeMap::pan(float dx, float dy) {
  panX += dx;
  panY += dy;
  // A direct move ends a glide under way, so the two don't pull against each other.
  glideX = glideY = 0;
}

void TechTreeMap::glide() {
  constexpr float SHARE = 0.2f;  // of the way left, each frame
  // Called once a frame. A way of 100 pixels goes in steps of 20, 16, 12.8 and so on, which add up
  // to the whole.
  panX += SHARE * glideX;
  panY += SHARE * glideY;
  glideX *= 1 - SHARE;
  glideY *= 1 - SHARE;
}

void TechTreeMap::reset() {
  zoom = START_ZOOM;
  panX = panY = glideX = glideY = 0;
  selected = -1;
}

void TechTreeMap::fly(float seconds) {
  constexpr float ROUND = 8, CLOSE = 1.1f;
  // Runs from 0 to 1 in four seconds and back in four more. The zoom follows it by powers, for an
  // even pace to the eye: halfway between 0.16 and 1.1 it is 0.42, not 0.63.
  const float near = 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * seconds / ROUND);
  zoom = minZoom * std::pow(CLOSE / minZoom, near);
  const Point to = TechTreeLayout::onArm(0, layout.extent * 0.5 * near);
  // Puts the point on the arm in the middle. scale() reads the zoom, which therefore has to be set
  // first.
  panX = -to.x * scale();
  panY = -to.y * scale();
}

// ---- commands

void TechTreeMap::onUi(int id, const Civ& civ) {
  if (id >= Cmd::ATLAS_TECH && id < Cmd::ATLAS_TECH + Tech::COUNT) {
    selected = id - Cmd::ATLAS_TECH;
    bringSelected = true;
    return;
  }
  const auto [x, y] = middle();
  switch (id) {
    case Cmd::ATLAS_HUB:
      // In the last age there is no next one to select.
      if (civ.age() + 1 >= Tech::TIERS) break;
      selected = Civ::AGE_TECH[size_t(civ.age() + 1)];
      bringSelected = true;
      break;
    case Cmd::ATLAS_RECOMMENDED: host.command(Cmd::RESEARCH_RECOMMENDED); break;
    case Cmd::ATLAS_DOCTRINES: host.command(Cmd::RESEARCH_DOCTRINES); break;
    case Cmd::ATLAS_CENTER: reset(); break;
    case Cmd::ATLAS_ZOOM_IN: zoomAt(1.35f, x, y); break;
    case Cmd::ATLAS_ZOOM_OUT: zoomAt(1 / 1.35f, x, y); break;
    case Cmd::ATLAS_RESEARCH:
      if (selected >= 0) host.command(Cmd::RESEARCH_TECH + selected);
      break;
    case Cmd::ATLAS_CLOSE: host.command(Cmd::PAGE_CLOSE); break;
  }
}

void TechTreeMap::start(const Civ& civ) {
  // Research already running is left alone, since the research card sends this same command under
  // the label "cancel".
  if (selected >= 0 && !civ.has(selected) && civ.slotOf(selected) < 0) {
    host.command(Cmd::RESEARCH_TECH + selected);
  }
}

// ---- touch

bool TechTreeMap::touch(const MotionEvent& event, const Civ& civ) {
  const float x = event.x(), y = event.y();
  const auto letGo = [this] { finger.pressed = kit.pressedId = -1; };
  switch (event.action) {
    case MotionEvent::DOWN:
      // Clears what the last gesture left; the last position is filled in after the switch.
      finger = {.downX = x, .downY = y, .pressed = hitCircle(kit.hitUi(x, y), x, y)};
      kit.pressedId = finger.pressed;
      break;
    case MotionEvent::POINTER_DOWN:
      letGo();
      // Without an earlier span, the first pinch call just measures and zooms nothing.
      finger.span = 0;
      pinch(event);
      break;
    case MotionEvent::MOVE:
      if (event.pointerCount > 1) {
        pinch(event);
      } else if (!finger.pinching) {
        // On empty ground the map follows after 1 pixel, on a button after 8 dp, so that an
        // unsteady tap still counts. After a pinch the remaining finger moves nothing until it is
        // lifted.
        const float slack = finger.pressed == -1 ? 1 : 8 * kit.density;
        if (!finger.dragged && std::hypot(x - finger.downX, y - finger.downY) <= slack) break;
        letGo();
        finger.dragged = true;
        pan(x - finger.lastX, y - finger.lastY);
      }
      break;
    case MotionEvent::UP:
      // Before letGo, because tap compares with finger.pressed.
      if (!finger.dragged && !finger.pinching) tap(x, y, civ);
      [[fallthrough]];
    case MotionEvent::CANCEL:
      letGo();
      finger.dragged = finger.pinching = false;
      break;
  }
  finger.lastX = x;
  finger.lastY = y;
  return true;
}

void TechTreeMap::pinch(const MotionEvent& event) {
  if (event.pointerCount < 2) return;
  constexpr float LEAST = 4;  // pixels between fingers that say something
  const float span = std::hypot(event.xs[1] - event.xs[0], event.ys[1] - event.ys[0]);
  // Tiny spans would make the ratio jump. From 100 to 150 pixels the map grows by 1.5 around the
  // point between the fingers.
  if (finger.span > LEAST && span > LEAST) {
    zoomAt(span / finger.span, (event.xs[0] + event.xs[1]) / 2, (event.ys[0] + event.ys[1]) / 2);
  }
  finger.span = span;
  finger.dragged = finger.pinching = true;
}

// A tap on empty space drops the selection.
void TechTreeMap::tap(float x, float y, const Civ& civ) {
  const Btn* button = kit.hitUi(x, y);
  const int id = hitCircle(button, x, y);
  // The finger has to come up on what it went down on; -1 on both sides is a tap on nothing.
  if (id != finger.pressed) return;
  if (id < 0) {
    // A plate takes no tap itself, but it isn't empty space either, so the selection stays.
    if (!button || button->kind != Kind::PLATE) selected = -1;
  } else if (id >= Cmd::ATLAS_HUB) {
    onUi(id, civ);
  } else {
    host.command(id);
  }
}

// Narrows a button's hit area to the circle of its node. Apart from nodes and hub, the host's tabs
// and ids above the hub's pass; the rest give -1.
int TechTreeMap::hitCircle(const Btn* button, float x, float y) const {
  if (!button) return -1;
  const int id = button->id, tech = id - Cmd::ATLAS_TECH;
  const auto within = [&](Point p) { return std::hypot(x - p.x, y - p.y) <= nodeRadius(); };
  if (tech >= 0) return tech < Tech::COUNT && within(at(layout.nodes[size_t(tech)])) ? id : -1;
  if (id == Cmd::ATLAS_HUB) return within(centre()) ? id : -1;
  const bool tab = id >= Cmd::CIV_TAB && id < Cmd::CIV_TAB + int(host.tabs().size());
  return tab || id > Cmd::ATLAS_HUB ? id : -1;
}

// ---- pad

std::vector<TechTreeMap::Target> TechTreeMap::targets() const {
  std::vector<Target> all;
  const auto add = [&](int id, Point p) { all.push_back({id, p.x, p.y, nodeRadius()}); };
  for (const int tech : nodes) add(Cmd::ATLAS_TECH + tech, at(layout.nodes[size_t(tech)]));
  add(Cmd::ATLAS_HUB, centre());
  return all;
}

int TechTreeMap::selectedTarget() const {
  // The hub stands for the technologies that open an age. Meaningful only with a selection, which
  // cardOf checks first.
  return Civ::isAge(selected) ? int(Cmd::ATLAS_HUB) : Cmd::ATLAS_TECH + selected;
}

bool TechTreeMap::cardOf(int id) const { return selected >= 0 && id == selectedTarget(); }

void TechTreeMap::show(int id) {
  const Point way = wayIntoView(id);
  // Moves at once, and pan drops any glide.
  pan(way.x, way.y);
}

// The shortest move that brings the target well into the part of the map that no card covers.
Point TechTreeMap::wayIntoView(int id) const {
  const int tech = id - Cmd::ATLAS_TECH;
  if (id != Cmd::ATLAS_HUB && (tech < 0 || tech >= Tech::COUNT)) return {};
  const Point p = id == Cmd::ATLAS_HUB ? centre() : at(layout.nodes[size_t(tech)]);
  const float dp = kit.density, w = float(kit.width), h = float(kit.height);
  float top = headerHeight + 0.12f * h, bottom = 0.62f * h;
  if (selected >= 0) bottom = std::min(bottom, h - cardHeight - 26 * dp - nodeRadius());
  // std::clamp needs its lower bound not above the upper one, so both collapse into one height in
  // the middle of what is left between header and card.
  if (bottom < top) {  // a tall card leaves a strip
    top = bottom = std::max(headerHeight + 2 * dp, (h + headerHeight - cardHeight - 12 * dp) / 2);
  }
  // Zero on an axis where the target already lies inside: on a width of 1000, x = 900 gives -100
  // and x = 500 gives 0.
  return {std::clamp(p.x, 0.2f * w, 0.8f * w) - p.x, std::clamp(p.y, top, bottom) - p.y};
}
