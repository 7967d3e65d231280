/*
 * Runs the view's frame and paints it. Each frame polls the session, then input, saving and
 * screens, and goes on to the simulation only if no screen stops the game; after the physics come
 * effects, the camera and the list of lights. Painting is const and shows what that left behind.
 * While the scene moves, it reports lost, struck and colliding bodies back to the hooks here,
 * which mend selection and aim and pass the news to the civilization layer or the session.
 */
#include "sandbox/sim_view.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "platform/platform.h"
#include "sandbox/hud/system_screen.h"
#include "sandbox/menus/options_page.h"
#include "sandbox/menus/title.h"
#include "sandbox/menus/title_galaxy.h"
#include "ui/sfx.h"
#include "world/catalogue/guide.h"

namespace {

// One of each that does nothing, for a view on its own.
Host noHost;
InputLayer noInput;
CivLayer noCiv;

// Of those worth looking at: what blows up leaves nothing but shards around it.
BodyPtr bodyNearest(const Scene& scene, const Body& gone) {
  BodyPtr nearest;
  double least = INFINITY;
  for (const auto& body : scene.bodies) {
    if (!body->natural() || body->small) continue;
    // Measured to the surface, so size counts: a star of radius 50 whose centre is 120 away scores
    // 70 and beats a planet of radius 2 at 80, which scores 78. Null comes back when nothing
    // qualifies.
    const double away = std::hypot(body->x - gone.x, body->y - gone.y) - body->radius;
    if (away >= least) continue;
    least = away;
    nearest = body;
  }
  return nearest;
}

}  // namespace

SimView::SimView(Context& context)
    : UiKit(context),
      host(&noHost),
      input(&noInput),
      civView(&noCiv),
      scene(*this, kx_time_now_ms()),
      renderer(density) {
  linePaint.style = Paint::STROKE;
  titleGalaxy = std::make_unique<TitleGalaxy>();
  Sfx::init();
  game.guide = std::make_shared<Guide>();
  loadOptions();
  screens.open<SystemScreen>(*this);
  screens.open<TitleMenu>(*this);
  secondCopy = !context.canSave();
}

// Defined here because the header only declares TitleGalaxy, and its unique_ptr needs the whole
// type to delete it.
SimView::~SimView() = default;

void SimView::onSizeChanged(int w, int h) {
  camera.width = w;
  camera.height = h;
  backdrop = makeBackdrop(w, h);
  renderer.density = density;
  linePaint.strokeWidth = 1.5f * density;
  linePaint.setDash(6 * density, 5 * density);
}

void SimView::bodyGone(const Body& gone, const BodyPtr& heir) {
  // The selection passes to the heir, and a null heir simply clears it. An aim is never handed on,
  // only cancelled.
  if (selected.get() == &gone) selected = heir;
  if (tools.aimed.get() == &gone) cancelAim();
  if (gone.craftKind && game.civ) civView->craftGone(gone);
}

void SimView::bodyStruck(const Body& body) {
  if (tools.aimed.get() == &body) cancelAim();
}

bool SimView::railed(const Body& craft) const { return civActive() && civView->steers(craft); }

void SimView::visitorImpact(Body& visitor, Body& into) { civView->visitorImpact(visitor, into); }

void SimView::worldsCollide(Body& heavy, Body& light, double speed) {
  civView->worldsCollide(heavy, light, speed);
  session->markSysDirty();
}

void SimView::announced(const std::string& text) {
  if (session->ownsGalaxy()) session->share(text);
}

void SimView::frame() {
  run();
  screens.layOut();
  overlay.clear();
  layOutToasts(overlay, screens.covering().toastTop());
  input->laidOut();
}

void SimView::draw(Canvas& canvas) const {
  screens.draw(canvas);
  overlay.draw(canvas);
  input->draw(canvas);
  const BenchmarkLayer* benchmark = OptionsPage::benchmark;
  if (options.fpsOn && !(benchmark && benchmark->inSight())) frameCounter.draw(*this, canvas);
}

void SimView::run() {
  ++frameCount;
  const int64_t now = kx_time_uptime_ms();
  // Asked anew at each use, since the poll, the input or a screen may change the answer within the
  // frame. A live session runs on behind menus.
  const auto stopped = [this] { return screens.stopsGame() && !session->live(); };
  if (!paused && !stopped()) {
    if (lastTickMs >= 0) playClockMs += now - lastTickMs;
    ++playFrames;
  }
  // Set even while stopped, so that a pause adds nothing afterwards: with the last paused frame at
  // 5000 and the next at 5016, the clock gains 16.
  lastTickMs = now;
  // The temporary copy keeps the session alive until poll() returns, even if the view lets go of
  // it inside.
  SessionPtr(session)->poll();
  music.update(musicHere());
  input->tick();
  keepSaved(!stopped());
  screens.frame();
  if (stopped()) return;

  if (now >= nextGuideScanMs) {
    nextGuideScanMs = now + 1000;
    guideScan();
  }
  if (tools.aimed && !tools.aimed->alive) cancelAim();
  advance();
  if (civActive()) civView->frame();
  if (selected && !selected->alive) selected = nullptr;
  // A tool that was picked for a body goes with its selection; a civilization has none at all.
  if (civActive() ? tools.tool != ToolId::WATCH : !selected && tools.toolOnSelected) {
    tools.toolOnSelected = false;
    tools.tool = ToolId::WATCH;
    cancelAim();
  }
  scene.announceEvents();

  if (!paused) {
    // Shocks never outrun normal speed nor stand still: speed 4 gives 1, and aiming then gives
    // 0.12, raised to 0.15.
    scene.updateShocks(std::max(0.15, std::min(1.0, speed()) * (isAiming() ? 0.12 : 1)));
    scene.updateMoonDiscs();
    scene.updateStorms(speed());
    scene.emitWind(frameCount, options.windOn);
  }
  if (scene.windStar && !scene.windStar->alive) scene.windStar = nullptr;
  followCamera();
  if (tools.placeActive && placing()) updatePlacement(false);
  updateWormBody();
  lightSources.clear();
  for (const auto& body : scene.bodies) {
    if (body->isStar && !body->blackHole) lightSources.push_back(body);
  }
}

void SimView::followCamera() {
  Camera& c = camera;
  const auto centred = [&c](const Body& b) {
    // The offset is in pixels, hence the division: 100 at zoom 2 shifts the camera by 50 in the
    // world.
    return std::pair{b.x - c.followOffX / c.zoom, b.y - c.followOffY / c.zoom};
  };
  if (!c.follow) {
    c.lastFollowed = nullptr;
    if (c.camGlide < 1 || !selected || tools.aimed) return;
    const auto [x, y] = centred(*selected);
    // Each frame covers a fifth of what is left, so about 11% remains after ten. camGlide counts
    // the frames still to go.
    c.camX += (x - c.camX) * 0.2;
    c.camY += (y - c.camY) * 0.2;
    --c.camGlide;
    return;
  }
  c.camGlide = 0;
  // The view may be close in: from there, the heaviest body would fill it with nothing but glare.
  if (c.lastFollowed && !c.lastFollowed->alive) c.lastFollowed = bodyNearest(scene, *c.lastFollowed);
  // A body that is being flung is selected, too, but the view must not run off under the pointer.
  if (selected && !(tools.aimed && c.lastFollowed)) c.lastFollowed = selected;
  // Without a followed body or a neighbour to take over, the heaviest is used; in an empty scene
  // the camera stays put.
  const BodyPtr target = c.lastFollowed ? c.lastFollowed : scene.heaviest();
  if (target) std::tie(c.camX, c.camY) = selected ? centred(*target) : std::pair{target->x, target->y};
}

void SimView::drawSystem(Canvas& canvas) const {
  canvas.drawColor(SPACE);
  const bool civ = civActive();
  // Painted from back to front. The plain background is skipped only when the nebula tint reports
  // that it has drawn; storms are split so that bodies stand between their halves.
  if (!civ || !civView->drawNebulaTint(canvas)) drawBackground(canvas, SPACE);
  drawRemnants(canvas);
  drawLocalWormhole(canvas);
  drawMoonDiscs(canvas);
  if (civ) civView->drawNebulaLocal(canvas);
  if (options.trailsOn) drawTrails(canvas);
  drawParticles(canvas);
  drawStormsBack(canvas);
  if (civ) civView->drawBehindBodies(canvas);
  drawBodies(canvas);
  drawStormsFront(canvas);
  if (civ) civView->drawWorld(canvas);
  drawShocks(canvas);
  drawBlasts(canvas);
  drawEffects(canvas);
  drawWell(canvas);
  drawAim(canvas);
  drawVignette(canvas);
}
