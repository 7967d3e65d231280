// Touches: who gets them, and what each tool makes of one.
#include <algorithm>
#include <cmath>

#include "platform/platform.h"
#include "sandbox/sim_view.h"
#include "sandbox/tool_ids.h"

namespace {

using enum ToolId::Id;

// The gap must be shorter than this: taps 299 ms apart count as double, 300 ms apart do not.
constexpr int64_t DOUBLE_TAP_MS = 300;

}  // namespace

// Picking the tool already in hand keeps the aim and shows no hint, but still moves that tool to
// the front of the recent ones.
void SimView::setMode(int tool) {
  if (tool != tools.tool) {
    const auto hint = [this](int of) {
      return std::string(TOOLS[size_t(of)].name) + ": " + std::string(hintFor(of));
    };
    forgetToast(hint(tools.tool));
    tools.tool = tool;
    cancelAim();
    toast(hint(tool));
  }
  if (tool == WATCH) return;
  auto& recent = tools.recentTools;
  // Erased before it is inserted, so a tool is listed once: picking C with A, B, C listed gives C,
  // A, B.
  std::erase(recent, tool);
  recent.insert(recent.begin(), tool);
  if (recent.size() > 8) recent.resize(8);
}

// Ends what a held touch keeps going, including the well and the star wind, which are stored in
// the scene. The selection and touch.dragged stay as they are.
void SimView::cancelAim() {
  tools.aimed = tools.anchor = tools.placeParent = nullptr;
  tools.placeActive = tools.anchored = false;
  scene.well.on = false;
  scene.windStar = nullptr;
}

bool SimView::isAiming() const {
  return (touch.dragged && (tools.aimed || tools.placeActive)) || (civActive() && civView->aiming());
}

// The score is the distance in pixels from the finger to the body's edge, negative inside its
// disc; the lowest wins, and null means nothing scored under 30 units. Small light bodies and
// moons carry a handicap of 8, so at density 1 a moon 10 pixels away scores 18 and loses to a
// planet 15 away.
BodyPtr SimView::bodyAt(float x, float y) const {
  BodyPtr best;
  float least = 30 * density;
  for (const auto& body : scene.bodies) {
    const Body& b = *body;
    float score = std::hypot(camera.wx(b.x) - x, camera.wy(b.y) - y) - screenRadius(b);
    if ((b.small && b.mass < 0.3) || b.moon) score += 8 * density;
    if (score < least) least = score, best = body;
  }
  return best;
}

// Scores as bodyAt does but with no practical limit of reach, so a tap far from any star still
// finds one. Null means there is no star other than black holes.
BodyPtr SimView::starNear(float x, float y) const {
  BodyPtr best;
  float least = 1e18f;
  for (const auto& b : scene.bodies) {
    if (!b->isStar || b->blackHole) continue;
    const float score = std::hypot(camera.wx(b->x) - x, camera.wy(b->y) - y) - screenRadius(*b);
    if (score < least) least = score, best = b;
  }
  return best;
}

bool SimView::onTouchEvent(const MotionEvent& event) { return screens.touch(event); }

bool SimView::systemTouch(const MotionEvent& event) {
  const float x = event.x(), y = event.y();
  if (event.action != MotionEvent::DOWN && pressedId != -1) {  // a button's touch never reaches the scene
    if (event.action == MotionEvent::MOVE) return true;
    // The press is forgotten before the command runs. It counts only if the finger lifts over the
    // button it went down on; sliding off or a cancelled touch does nothing.
    const int id = std::exchange(pressedId, -1);
    const Btn* hit = event.action == MotionEvent::UP ? hitUi(x, y) : nullptr;
    if (hit && hit->id == id) command(id);
    return true;
  }
  // Fed before the switch, so that a pinch recognised in this event already keeps MOVE from
  // dragging.
  scaleDetector.onTouchEvent(event);
  switch (event.action) {
    case MotionEvent::DOWN: touchDown(x, y); break;
    case MotionEvent::MOVE:
      if (!touch.pinching && event.pointerCount == 1) touchMove(x, y);
      // Updated after touchMove, which needs the previous point to work out how far the finger
      // went.
      touch.lastX = x;
      touch.lastY = y;
      break;
    case MotionEvent::UP: touchUp(x, y); break;
    case MotionEvent::CANCEL:
      cancelAim();
      touch.pinching = false;
      break;
    case MotionEvent::POINTER_DOWN: cancelAim(); break;
  }
  return true;
}

// Arms the tools that work while the finger is held. The others have no case here and act in tap
// when it lifts.
void SimView::touchDown(float x, float y) {
  touch.pinching = touch.dragged = false;
  cancelAim();
  touch.downX = touch.lastX = x;
  touch.downY = touch.lastY = y;
  const Btn* button = hitUi(x, y);
  pressedId = button ? button->id : -1;
  if (button) return;

  const double wx = camera.sxToWorld(x), wy = camera.syToWorld(y);
  switch (tools.tool) {
    case FLING:
      tools.aimed = bodyAt(x, y);
      // With toolOnSelected a fling can start on empty space and still act on the selected body.
      if (!tools.aimed && tools.toolOnSelected && selected && selected->alive) tools.aimed = selected;
      break;
    case PLANET:
    case MOON:
    case STAR:
      tools.anchor = bodyAt(x, y);
      tools.anchored = tools.anchor != nullptr;
      if (tools.anchor) selected = tools.anchor;
      tools.placeActive = true;
      updatePlacement(true);
      if (!tools.placeParent && tools.tool == MOON) {
        toast("There is no planet to give a moon");
        // This also clears placeActive, so lifting the finger does not go on to endPlacement.
        cancelAim();
      }
      break;
    case COMETS:
      tools.placeX = wx;
      tools.placeY = wy;
      tools.placeActive = true;
      break;
    case WELL: {
      const BodyPtr heavy = scene.heaviest();
      // Half the mass of the heaviest body, but at least 2000: 20000 gives 10000, while 3000 still
      // gives 2000.
      scene.well = {true, heavy ? std::max(2000.0, heavy->mass / 2) : 2000, wx, wy};
      break;
    }
    case WIND:
      scene.windStar = tools.toolOnSelected && selected && selected->isStar && !selected->blackHole
                           ? selected
                           : starNear(x, y);
      if (!scene.windStar) toast("There's no star to blow a wind");
      break;
  }
}

// Whatever tool is in hand, it has nothing to do with this drag.
bool SimView::panning() const {
  return touch.dragged && !tools.aimed && !tools.placeActive && !scene.well.on && !scene.windStar;
}

void SimView::touchMove(float x, float y) {
  // Measured from where the finger went down, so slow drift adds up too. Once set it holds until
  // the next touch, even if the finger comes back.
  if (std::hypot(x - touch.downX, y - touch.downY) > 10 * density) touch.dragged = true;
  // Screen pixels become world units: 30 pixels at zoom 2 are 15 units.
  const double dx = (x - touch.lastX) / camera.zoom, dy = (y - touch.lastY) / camera.zoom;
  if (scene.well.on) {
    scene.well.x = camera.sxToWorld(x);
    scene.well.y = camera.syToWorld(y);
  } else if (tools.placeActive && placing()) {
    touch.lastX = x;
    touch.lastY = y;
    // While the anchor lives and is still the parent, the finger's travel adds up in the placement
    // offset, in world units.
    const bool riding = tools.anchor && tools.anchor->alive && tools.anchor == tools.placeParent;
    if (riding) {
      tools.placeOffX += dx;
      tools.placeOffY += dy;
    }
    updatePlacement(!riding);
  } else if (panning()) {
    // Last minus current, so the camera moves against the finger and the scene goes along with it.
    panBy(touch.lastX - x, touch.lastY - y);
  }
  if (tools.aimed && touch.dragged) selected = tools.aimed;
}

// The branches go by precedence: a pinch, then a placement, then a fling, then a tap. A drag that
// only panned or held a well matches none and just ends.
void SimView::touchUp(float x, float y) {
  // Must come first: the test reads the pinch and the aim, which are cleared below.
  if (tools.tool != WATCH && !touch.pinching && !panning()) sceneEdited = true;
  touch.lastX = x;
  touch.lastY = y;
  if (touch.pinching) {
    touch.pinching = false;
  } else if (tools.placeActive) {
    endPlacement();
  } else if (tools.aimed && touch.dragged) {
    // The body may have died during the drag; then there is nothing to fling.
    if (Body& b = *tools.aimed; b.alive) {
      const auto [vx, vy] = aimDeltaV(&b, b.x, b.y);
      b.vx += vx;
      b.vy += vy;
      scene.addFx(0xFFFFFFFF, false, b.x, b.y, 3 * b.radius + 8, 0.4f, tools.aimed);
    }
  } else if (!touch.dragged) {
    tap(x, y);
  }
  cancelAim();
}

// A tap on an anchor only selects it and explains the drag. Otherwise the body is spawned, unless
// it has no parent in a scene that already holds bodies; in an empty one it needs none.
void SimView::endPlacement() {
  if (placing() && tools.anchored && !touch.dragged) {
    if (!selected) return;
    if (tools.tool == STAR && !selected->isStar)
      return toast("Selected " + selected->name + ": hold and slide to where the star should orbit");
    const char* what = tools.tool == MOON ? "moon" : tools.tool == STAR ? "star" : "planet";
    return toast("Selected " + selected->name + ": hold and slide out from it to place an orbiting " + what);
  }
  if (placing() && !tools.placeParent && !scene.bodies.empty()) return;
  spawnBody();
}

// A tap that hits nothing takes the nearest star, however far, but a tap on a planet or moon is
// refused rather than passed on to its star.
void SimView::explode(const BodyPtr& hit, float x, float y) {
  const BodyPtr star = hit && hit->isStar ? hit : starNear(x, y);
  if (!star) return toast("There's no star here");
  if (hit && !hit->isStar) return toast("Tap a star — " + hit->name + " isn't a star");
  if (tools.tool == SUPERNOVA)
    scene.supernova(star);
  else
    scene.nova(star);
}

void SimView::tap(float x, float y) {
  const BodyPtr hit = bodyAt(x, y);
  switch (tools.tool) {
    case SHOCKWAVE:
      // Divided by the zoom so that the wave covers the same size on screen: at density 2 and zoom
      // 0.5 it is 680 world units.
      scene.shockwave(camera.sxToWorld(x), camera.syToWorld(y), 170 * double(density) / camera.zoom);
      break;
    case DETONATE:
      if (hit)
        scene.detonate(hit);
      else
        toast("Tap right on a planet to detonate it");
      break;
    case SUPERNOVA:
    case NOVA: explode(hit, x, y); break;
    case STABILIZE:
      if (!hit) return toast("Tap a planet, moon or star to stabilize it");
      scene.stabilize(hit);
      selected = hit;
      break;
    case WATCH:
    case FLING: {
      const int64_t now = kx_time_now_ms();
      // The second tap must miss the bodies, but the first may have hit one, since each tap here
      // records its time. With no body left the camera goes to the origin.
      if (!hit && now - touch.lastTapMs < DOUBLE_TAP_MS) {
        const BodyPtr centre = scene.heaviest();
        camera.camX = centre ? centre->x : 0;
        camera.camY = centre ? centre->y : 0;
      }
      touch.lastTapMs = now;
      // A tap on empty space clears the selection.
      selected = hit;
      break;
    }
  }
}

// ---- two fingers

void SimView::onScaleBegin(const ScaleGestureDetector& detector) {
  // Stays set until touchUp or a cancel, so a finger left after the pinch neither drags nor taps.
  touch.pinching = true;
  cancelAim();
  lastFocusX = detector.focusX;
  lastFocusY = detector.focusY;
}

void SimView::panBy(float dx, float dy) {
  if (mapOpen()) {
    // The map can be panned at least 1200 units each way, however small the galaxy.
    const double edge = std::max(1200.0, game.galaxy->extent() + 150);
    map.panX = std::clamp(map.panX + dx / map.zoom, -edge, edge);
    map.panY = std::clamp(map.panY + dy / map.zoom, -edge, edge);
  } else {
    // Panning by hand takes the camera off the body it follows and stops a glide under way.
    camera.follow = false;
    camera.camGlide = 0;
    camera.camX += dx / camera.zoom;
    camera.camY += dy / camera.zoom;
  }
}

// Keeps the world point under (x, y) in place. Going from zoom 1 to 2 about a point 100 pixels
// right of centre moves the camera by 100 - 50 = 50 units.
void SimView::zoomAt(double factor, float x, float y) {
  if (mapOpen()) return zoomMap(factor, x, y);
  Camera& c = camera;
  const double before = c.zoom;
  c.zoom = std::clamp(before * factor, 0.02, 300.0);
  // A following camera keeps its position and changes only its zoom.
  if (c.follow) return;
  const double dx = x - c.width / 2.0 - c.shiftX, dy = y - c.height / 2.0;
  // Uses the clamped zoom, so at either limit the camera does not creep sideways.
  c.camX += dx / before - dx / c.zoom;
  c.camY += dy / before - dy / c.zoom;
}

void SimView::wheelZoom(float x, float y, float steps) {
  // Each step multiplies the zoom by 1.15; the limit of five keeps one event to about a doubling
  // or halving.
  zoomAt(std::pow(1.15, double(std::clamp(steps, -5.0f, 5.0f))), x, y);
}

void SimView::onScale(const ScaleGestureDetector& detector) {
  const float x = detector.focusX, y = detector.focusY;
  // Skipped while the camera follows a body, because panBy would end the following.
  if (mapOpen() || !camera.follow) panBy(lastFocusX - x, lastFocusY - y);
  const double factor = double(detector.getScaleFactor());
  zoomAt(mapOpen() ? factor : std::clamp(factor, 0.8, 1.25), x, y);
  lastFocusX = x;
  lastFocusY = y;
}
