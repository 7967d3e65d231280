/*
 * Turns drawing calls into shapes in target pixels and hands them to a Brush, which puts them into
 * the Recorder's pass for this canvas's texture. Each call maps its geometry through the current
 * matrix, and paintWith then makes the ink and skips the drawing where nothing could show. Matrix,
 * clip and the count of open groups form one State, which save copies and restore brings back. A
 * clip is a box of whole pixels, at most one oval, and for other paths a group: a picture of its
 * own that is shown through the path once restore or the destructor ends it. One outline is shared
 * as scratch storage, so each draw that uses it clears it first.
 */
#include "gfx/canvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "gfx/brush.h"
#include "gfx/letters.h"

using draw::Affine;
using draw::Bounds;
using draw::dot;
using draw::length;
using draw::Point;
using draw::Recorder;

namespace {

constexpr float RADIANS = std::numbers::pi_v<float> / 180;
constexpr float LARGEST_RING = 64;  // beyond this radius a band of quads is cheaper than one quad

template <class... Floats>
bool finite(Floats... values) {
  return (std::isfinite(values) && ...);
}

// What a matrix makes of the unit circle: an ellipse, by its centre, its longer or only axis and its radii.
struct Ellipse {
  Point center, along, radius;

  // The squared radii are the eigenvalues of the matrix times its transpose, middle plus and minus
  // spread, and the axis lies at half the angle of atan2. A scale by 3 and 2 gives xx 9, yy 4 and
  // xy 0, so middle is 6.5, spread 2.5, the radii are 3 and 2 and the angle is 0.
  explicit Ellipse(const Affine& m) : center{m.e, m.f} {
    const float xx = m.a * m.a + m.c * m.c, yy = m.b * m.b + m.d * m.d, xy = m.a * m.b + m.c * m.d;
    const float middle = (xx + yy) / 2, spread = std::hypot((xx - yy) / 2, xy);
    // Rounding can bring the smaller value just below zero when the ellipse is nearly flat, and
    // its root would be NaN.
    radius = {std::sqrt(middle + spread), std::sqrt(std::max(middle - spread, 0.0f))};
    // A circle has no longer axis, and the angle would be noise from rounding, so it gets a fixed
    // one.
    const float angle = spread > 1e-5f * middle ? std::atan2(2 * xy, xx - yy) / 2 : 0;
    along = {std::cos(angle), std::sin(angle)};
  }
  // Whether nobody could tell the two apart.
  bool isLike(const Ellipse& o) const {
    constexpr float SAME = 0.5f;
    // Half a pixel is the limit for centre and radii. The axis of a circle means nothing and is
    // not compared; an axis and its opposite are the same, hence the absolute value.
    return length(center - o.center) < SAME && length(radius - o.radius) < SAME &&
           (isCircle() || std::fabs(dot(along, o.along)) > 0.99f);
  }
  bool isCircle() const { return radius.x - radius.y < 1e-3f * radius.x; }
  void clip(Clip& clip) const {
    // Divides by both radii, so the ellipse must not be flat; clipPath checks that before it calls
    // this.
    const Point x = along * (1 / radius.x), y = quarterTurn(along) * (1 / radius.y);
    clip.oval = true;
    clip.toOval = {x.x, y.x, x.y, y.y, -dot(x, center), -dot(y, center)};
    clip.ovalPerPixel = {1 / radius.x, 1 / radius.y};
  }
};

// Straight edges along the rows and columns of pixels are laid between them, which keeps lines and panels
// crisp. These move the middle of a line, and the sides of a box that a line may go around.
float lineBetweenPixels(float middle, float half) { return std::floor(middle - half + 0.5f) + half; }

// Works in target pixels and goes back to the rectangle's own space, so the matrix must only move
// and scale, with both scales above zero. With half 0 and a scale of 2, a left side at 3.2 lies at
// 6.4, goes to 6 and comes back as 3.
RectF betweenPixels(const RectF& r, const Affine& m, float half) {
  constexpr float SMALL = 8;  // small things may move slowly, which steps of a pixel would show
  // Only a box that is small both ways is left alone; one of 100 by 1 pixels is still laid between
  // them.
  if (std::max(r.width() * m.a, r.height() * m.d) < SMALL) return r;
  const auto low = [half](float edge, float scale, float offset) {
    return (lineBetweenPixels(edge * scale + offset, half) - offset) / scale;
  };
  // The mirror image of low: there edge - half lands between pixels, here edge + half does, so the
  // outer sides of a stroked frame are sharp. With half 0.5, an edge at 6.4 goes to 6.5 and its
  // line fills the pixel from 6 to 7.
  const auto high = [half](float edge, float scale, float offset) {
    return (-lineBetweenPixels(-(edge * scale + offset), half) - offset) / scale;
  };
  const float left = low(r.left, m.a, m.e), top = low(r.top, m.d, m.f);
  // Both sides may land on the same place; at least one pixel is kept so that a thin panel doesn't
  // vanish.
  return {left, top, std::max(high(r.right, m.a, m.e), left + 1 / m.a),
          std::max(high(r.bottom, m.d, m.f), top + 1 / m.d)};
}

struct State {
  Affine matrix;
  Clip clip;
  // Counts only while clip.oval is set; beginGroup clears that flag and leaves this as it is.
  Ellipse clipOval{Affine()};
  size_t groups = 0;  // how many are open
};

// What is drawn while a group is open ends up in a picture of its own. That is then shown through the path or
// with the opacity that the group is for.
struct Group {
  // The clip from before the group began, which applies when its picture is shown.
  Clip outside;
  int alpha = 255;
  Outline shape;  // none: all of it shows
  bool evenOdd = false;
};

}  // namespace

struct Canvas::Impl {
  // None for the screen.
  BitmapPtr target;
  int texture = 0;
  uint32_t frame = 0;
  State now;
  std::vector<State> saved;
  std::vector<Group> groups;
  Outline outline, dashes;  // for their storage
  Path path;
  Letters letters;

  void begin(int width, int height) {
    now = {};
    now.clip.bounds = {0, 0, float(width), float(height)};
    saved.clear(), groups.clear();
  }
  void beginGroup(Group group);
  void endGroup();
  bool clipTo(const Bounds& bounds);
  void paintWith(const Paint& paint, auto draw);
  void fillClipOval(const Paint& paint);
  void strokeOutline(Brush& brush, const Nib& pen, const Paint& paint);
  void drawOutline(const Paint& paint, const Nib& pen, bool evenOdd);
};

// The state of the screen starts afresh with each frame.
Canvas::Impl& Canvas::state() {
  // Only the screen's state is tied to frames. A canvas with a target keeps its matrix, clip and
  // saved states from one frame to the next.
  const Recorder& recorder = Recorder::get();
  if (!impl->target && impl->frame != recorder.frame) {
    impl->frame = recorder.frame;
    impl->begin(recorder.screenWidth, recorder.screenHeight);
  }
  return *impl;
}

Canvas::Canvas() : impl(std::make_unique<Impl>()) {}

Canvas::Canvas(BitmapPtr target) : Canvas() {
  if (!target) return;
  impl->begin(target->width, target->height);
  // Read before the next line moves the pointer away.
  impl->texture = target->texture;
  impl->target = std::move(target);
}

// Groups still open are shown now. As state() is asked first, a screen canvas that outlives its
// frame finds its groups already dropped and draws nothing into the new one.
Canvas::~Canvas() {
  while (!state().groups.empty()) impl->endGroup();
}

int Canvas::save() {
  Impl& s = state();
  s.saved.push_back(s.now);
  return int(s.saved.size());
}

// Ends the groups that began after the matching save. If one was open then and two paths were
// clipped to since, three are open now and the last two end.
void Canvas::restore() {
  Impl& s = state();
  if (s.saved.empty()) return;
  while (s.groups.size() > s.saved.back().groups) s.endGroup();
  // This also sets the count of groups right, which endGroup doesn't touch.
  s.now = s.saved.back();
  s.saved.pop_back();
}

int Canvas::saveLayerAlpha(const RectF&, int alpha) {
  // Saved before the group begins, so that the state holds the lower count and restore ends the
  // group.
  const int depth = save();
  Group group;
  group.alpha = std::clamp(alpha, 0, 255);
  if (group.alpha < 255) state().beginGroup(std::move(group));
  return depth;
}

void Canvas::Impl::beginGroup(Group group) {
  // Must come before the clip is changed below, as endGroup needs the oval that is taken out of it
  // here.
  group.outside = now.clip;
  groups.push_back(std::move(group));
  now.groups = groups.size();
  now.clip.oval = false;
  // Keeps drawColor and drawBitmap from their shortcuts for a whole target while a group is open.
  now.clip.cut = true;
  Recorder::get().beginGroup(texture);
}

void Canvas::Impl::endGroup() {
  const Group group = std::move(groups.back());
  groups.pop_back();
  // Comes before the test for opacity, since the recorder's group must be ended even when its
  // picture is not shown.
  const draw::GroupPicture picture = Recorder::get().endGroup(texture);
  if (!picture.texture || group.alpha == 0) return;
  const float w = float(picture.textureWidth), h = float(picture.textureHeight);
  Ink ink;
  ink.color = 0xFFFFFF | uint32_t(group.alpha) << 24;
  ink.look.features = draw::IMAGE;
  ink.look.image = picture.texture;
  // The picture is shown pixel for pixel, so there is nothing to smooth.
  ink.look.smooth = false;
  // From target pixels to a place in the texture from 0 to 1. With left 100, u 20 and a width of
  // 512, x 110 becomes 30 / 512.
  ink.toPaint = {1 / w, 0, 0, 1 / h, float(picture.u - picture.left) / w, float(picture.v - picture.top) / h};
  Clip within = group.outside;
  within.cut = true;
  // Keeps the brush to the part of the texture that belongs to this picture; an oval from outside
  // still applies.
  within.bounds = {float(picture.left), float(picture.top), float(picture.right), float(picture.bottom)};
  Brush brush(Recorder::get().pass(texture), ink, within);
  if (group.shape.contours.empty())
    brush.all();
  else
    brush.fill(group.shape, group.evenOdd);
}

void Canvas::translate(float dx, float dy) {
  Affine& m = state().now.matrix;
  // The new step goes on the right and so is applied to points first, in the coordinates now in
  // force. After a scale by 2, moving by 3 takes x 1 to 8. The other changes of the matrix follow
  // the same order.
  m = m * Affine{1, 0, 0, 1, dx, dy};
}

void Canvas::rotate(float degrees) {
  const float c = std::cos(degrees * RADIANS), s = std::sin(degrees * RADIANS);
  Affine& m = state().now.matrix;
  m = m * Affine{c, s, -s, c, 0, 0};
}

void Canvas::rotate(float degrees, float px, float py) {
  // Points go through these steps from the last to the first, so the pivot is moved to the origin,
  // turned there and moved back, and stays where it was.
  translate(px, py);
  rotate(degrees);
  translate(-px, -py);
}

void Canvas::scale(float sx, float sy) {
  Affine& m = state().now.matrix;
  m = m * Affine{sx, 0, 0, sy, 0, 0};
}

void Canvas::scale(float sx, float sy, float px, float py) {
  translate(px, py);
  scale(sx, sy);
  translate(-px, -py);
}

void Canvas::concat(const Matrix& matrix) {
  Affine& m = state().now.matrix;
  m = m * toAffine(matrix);
}

// Whole pixels: those whose centres lie inside, so that what is cut in two fits together.
bool Canvas::Impl::clipTo(const Bounds& b) {
  const auto whole = [](float edge) { return std::floor(edge + 0.5f); };
  // Intersecting can only make the clip smaller; it grows again only through restore or a new
  // frame.
  now.clip.bounds.intersect({whole(b.left), whole(b.top), whole(b.right), whole(b.bottom)});
  now.clip.cut = true;
  return !now.clip.bounds.isEmpty();
}

bool Canvas::clipRect(float left, float top, float right, float bottom) {
  // The clip stays an upright box: of a turned rectangle it takes the box around the four mapped
  // corners.
  Impl& s = state();
  Bounds bounds;
  for (const Point corner : {Point{left, top}, Point{right, top}, Point{right, bottom}, Point{left, bottom}})
    bounds.include(s.now.matrix.map(corner));
  return s.clipTo(bounds);
}

bool Canvas::clipPath(const Path& path) {
  if (path.isEmpty()) return false;
  Impl& s = state();
  Affine circle;
  // An oval costs no group, but the clip has room for one only, so a second one goes the way of
  // other paths.
  if (!s.now.clip.oval && isOval(path, circle)) {
    const Affine m = s.now.matrix * circle;
    const Ellipse oval(m);
    // Also true for NaN, and keeps Ellipse::clip from dividing by zero.
    if (!(oval.radius.y > 0)) return s.clipTo({0, 0, 0, 0});
    s.now.clipOval = oval;
    oval.clip(s.now.clip);
    // Half the width and height of the box around the ellipse, turned or not, and a pixel more for
    // its soft edge.
    const float w = std::hypot(m.a, m.c) + 1, h = std::hypot(m.b, m.d) + 1;
    return s.clipTo({m.e - w, m.f - h, m.e + w, m.f + h});
  }
  Group group;
  // Flattened in target pixels now, so later changes of the matrix don't move the clip.
  flatten(path, s.now.matrix, group.shape);
  group.evenOdd = path.evenOdd;
  // Taken before the outline is moved into the group.
  const Bounds b = group.shape.bounds();
  s.beginGroup(std::move(group));
  // Narrowed only after the group has begun, so the clip kept for outside is still the wide one.
  return s.clipTo({b.left - 0.5f, b.top - 0.5f, b.right + 0.5f, b.bottom + 0.5f});
}

// Calls with the brush for this paint, unless nothing would show.
void Canvas::Impl::paintWith(const Paint& paint, auto draw) {
  Ink ink;
  // Written so that a NaN determinant counts as flat too.
  const bool flat = !(std::fabs(now.matrix.determinant()) > 0);
  if (flat || now.clip.bounds.isEmpty() || !makeInk(paint, now.matrix, texture, ink)) return;
  // The brush holds a reference to the clip, so draw must not change it.
  Brush brush(Recorder::get().pass(texture), ink, now.clip);
  draw(brush);
}

void Canvas::Impl::strokeOutline(Brush& brush, const Nib& pen, const Paint& paint) {
  if (!paint.dash.count) return brush.stroke(outline, pen);
  // Dashes are made for an area wider than the clip, because a line whose middle lies outside can
  // still reach in with its width.
  const float reach = 4 * pen.halfWidth({1, 0}) + 4 * pen.halfWidth({0, 1});
  const Bounds& b = now.clip.bounds;
  dashes.clear();
  dash(outline, paint.dash, pen, {b.left - reach, b.top - reach, b.right + reach, b.bottom + reach}, dashes);
  brush.stroke(dashes, pen);
}

// Fills and strokes the outline, as the paint says.
void Canvas::Impl::drawOutline(const Paint& paint, const Nib& pen, bool evenOdd) {
  paintWith(paint, [&](Brush& brush) {
    // The fill goes first, so that the stroke lies over its edge.
    if (paint.style != Paint::STROKE) brush.fill(outline, evenOdd);
    if (paint.style != Paint::FILL) strokeOutline(brush, pen, paint);
  });
}

void Canvas::drawColor(Argb color) {
  Impl& s = state();
  const float w = s.target ? float(s.target->width) : float(Recorder::get().screenWidth);
  const float h = s.target ? float(s.target->height) : float(Recorder::get().screenHeight);
  // Without a cut clip or a matrix an opaque colour covers everything, so the earlier draws can go
  // and the pass just starts with that colour.
  if (Color::alpha(color) == 255 && !s.now.clip.cut && s.now.matrix == Affine()) {
    // Nothing of what was drawn before will show.
    draw::Pass& pass = Recorder::get().pass(s.texture);
    Ink ink;
    makeInk(Paint(color), {}, s.texture, ink);
    pass.clear();
    pass.erase = true, pass.eraseColor = ink.color;
    return;
  }
  drawRect(0, 0, w, h, Paint(color));
}

void Canvas::drawPoint(float x, float y, const Paint& paint) {
  Impl& s = state();
  const Nib pen(s.now.matrix, paint);
  const float half = pen.halfWidth({1, 0});
  // Radii as large as the half sides make the box a disc. Any other cap gives a square, which
  // stays upright however the matrix turns.
  const Point radius = paint.strokeCap == Paint::ROUND ? Point{half, half} : Point{};
  if (!finite(x, y, half)) return;
  s.paintWith(paint, [&](Brush& brush) {
    brush.box({s.now.matrix.map({x, y}), {1, 0}, {half, half}, radius});
  });
}

void Canvas::drawLine(float x0, float y0, float x1, float y1, const Paint& paint) {
  const float line[] = {x0, y0, x1, y1};
  drawLines(line, paint);
}

void Canvas::drawLines(std::span<const float> xyxy, const Paint& paint) {
  Impl& s = state();
  const Nib pen(s.now.matrix, paint);
  // Two pens, because it is known only after the loop whether every line runs along the pixels. A
  // single slanted one makes the whole call use the unrounded pen.
  Nib whole = pen;
  whole.makeWhole();
  const float half = whole.halfWidth({1, 0});
  bool crisp = true;
  s.outline.clear();
  for (size_t i = 0; i + 3 < xyxy.size(); i += 4) {
    if (!finite(xyxy[i], xyxy[i + 1], xyxy[i + 2], xyxy[i + 3])) continue;
    Point a = s.now.matrix.map({xyxy[i], xyxy[i + 1]}), b = s.now.matrix.map({xyxy[i + 2], xyxy[i + 3]});
    // With half 0.5, a level line at 10.2 goes to 10.5 and fills just the row from 10 to 11.
    if (a.y == b.y)
      a.y = b.y = lineBetweenPixels(a.y, half);
    else if (a.x == b.x)
      a.x = b.x = lineBetweenPixels(a.x, half);
    else
      crisp = false;
    s.outline.add(a);
    s.outline.add(b);
    // Each line is an open contour of its own, so that it isn't joined to the next.
    s.outline.end(false);
  }
  s.paintWith(paint, [&](Brush& brush) { s.strokeOutline(brush, crisp ? whole : pen, paint); });
}

void Canvas::drawTriangles(std::span<const float> xyxyxy, const Paint& paint) {
  Impl& s = state();
  // Borrows the outline's storage; the points are plain triples of corners, not a contour.
  std::vector<Point>& corners = s.outline.points;
  s.outline.clear();
  for (size_t i = 0; i + 5 < xyxyxy.size(); i += 6) {
    for (size_t corner = i; corner < i + 6; corner += 2)
      corners.push_back(s.now.matrix.map({xyxyxy[corner], xyxyxy[corner + 1]}));
  }
  s.paintWith(paint, [&](Brush& brush) { brush.triangles(corners); });
}

// A shade over a whole disc, within the clip to that disc. It must cover the soft edge of what lies below, or
// a light line would stay around a dark world. As a disc of its own it needs no clip, and so goes together
// with the draws around it.
void Canvas::Impl::fillClipOval(const Paint& paint) {
  constexpr float OVER = 0.5f;
  const Clip exact = now.clip;
  // The bounds still apply. clipPath left about a pixel around the oval in them, which gives room
  // for the half pixel added here.
  now.clip.oval = false;
  const Point radius = now.clipOval.radius + Point{OVER, OVER};
  paintWith(paint, [&](Brush& brush) {
    brush.box({now.clipOval.center, now.clipOval.along, radius, radius});
  });
  // Put back only after paintWith is done, since its brush looks at now.clip.
  now.clip = exact;
}

void Canvas::drawCircle(float cx, float cy, float radius, const Paint& paint) {
  drawOval({cx - radius, cy - radius, cx + radius, cy + radius}, paint);
}

void Canvas::drawOval(const RectF& r, const Paint& paint) {
  if (!finite(r.left, r.top, r.right, r.bottom) || r.isEmpty()) return;
  Impl& s = state();
  const Affine circle = s.now.matrix * Affine{r.width() / 2, 0, 0, r.height() / 2, r.centerX(), r.centerY()};
  const Ellipse oval(circle);
  if (paint.style == Paint::FILL && s.now.clip.oval && oval.isLike(s.now.clipOval))
    return s.fillClipOval(paint);
  s.paintWith(paint, [&](Brush& brush) {
    if (paint.style != Paint::STROKE) brush.box({oval.center, oval.along, oval.radius, oval.radius});
    if (paint.style == Paint::FILL) return;
    const Nib pen(s.now.matrix, paint);
    const float half = pen.halfWidth({1, 0}), outer = oval.radius.x + half;
    // Such a ring is one box drawn inward from its outer edge: radius 20 with half 1.5 gives an
    // outer radius of 21.5 and a width of 3, so it covers 18.5 to 21.5.
    if (oval.isCircle() && pen.isEven() && !paint.dash.count && outer < LARGEST_RING) {
      brush.box({oval.center, {1, 0}, {outer, outer}, {outer, outer}, 2 * half});
    } else {
      s.outline.clear();
      flattenArc(circle, 0, 360 * RADIANS, s.outline);
      s.outline.end(true);
      s.outline.apart = true;
      s.strokeOutline(brush, pen, paint);
    }
  });
}

void Canvas::drawRect(float left, float top, float right, float bottom, const Paint& paint) {
  drawRoundRect({left, top, right, bottom}, 0, 0, paint);
}

void Canvas::drawRoundRect(const RectF& rect, float rx, float ry, const Paint& paint) {
  if (!finite(rect.left, rect.top, rect.right, rect.bottom, rx, ry) || rect.isEmpty()) return;
  Impl& s = state();
  const Affine& m = s.now.matrix;
  Nib pen(m, paint);
  RectF r = rect;
  // betweenPixels divides by both scales and can't handle a turn, so mirrored, turned and skewed
  // boxes keep their exact sides.
  if (m.a > 0 && m.d > 0 && m.b == 0 && m.c == 0) {
    pen.makeWhole();
    r = betweenPixels(rect, m, paint.style == Paint::FILL ? 0 : pen.halfWidth({1, 0}));
  }
  // Clamped against the moved sides, which may lie closer together than the given ones.
  rx = std::clamp(rx, 0.0f, r.width() / 2), ry = std::clamp(ry, 0.0f, r.height() / 2);
  const Point x = m.mapVector({1, 0}), y = m.mapVector({0, 1});
  const float perX = length(x), perY = length(y);
  // The box needs a right angle between its mapped sides, which a skew takes away; that case and
  // strokes go through an outline.
  if (paint.style == Paint::FILL && std::fabs(x.x * y.x + x.y * y.y) < 1e-3f * perX * perY) {
    return s.paintWith(paint, [&](Brush& brush) {
      brush.box({m.map({r.centerX(), r.centerY()}),
                 x * (1 / perX),
                 {r.width() / 2 * perX, r.height() / 2 * perY},
                 {rx * perX, ry * perY}});
    });
  }
  s.path.reset();
  if (rx > 0 && ry > 0)
    s.path.addRoundRect(r, rx, ry);
  else
    s.path.addRect(r.left, r.top, r.right, r.bottom);
  s.outline.clear();
  flatten(s.path, m, s.outline);
  s.outline.apart = true;
  s.drawOutline(paint, pen, false);
}

void Canvas::drawArc(const RectF& oval, float startAngle, float sweepAngle, bool useCenter,
                     const Paint& paint) {
  if (!finite(oval.left, oval.top, oval.right, oval.bottom, startAngle, sweepAngle) || oval.isEmpty()) return;
  // A full turn has no ends, so it is drawn as a closed oval.
  if (std::fabs(sweepAngle) >= 360 && !useCenter) return drawOval(oval, paint);
  Impl& s = state();
  const Affine circle =
      s.now.matrix * Affine{oval.width() / 2, 0, 0, oval.height() / 2, oval.centerX(), oval.centerY()};
  s.outline.clear();
  if (useCenter) s.outline.add({circle.e, circle.f});
  // More than a full turn would run over the same edge again; a sweep of 725 with the centre
  // becomes 360.
  flattenArc(circle, startAngle * RADIANS, std::clamp(sweepAngle, -360.0f, 360.0f) * RADIANS, s.outline);
  s.outline.end(useCenter);
  s.outline.apart = !useCenter;
  s.drawOutline(paint, Nib(s.now.matrix, paint), false);
}

void Canvas::drawPath(const Path& path, const Paint& paint) {
  Impl& s = state();
  s.outline.clear();
  flatten(path, s.now.matrix, s.outline);
  s.drawOutline(paint, Nib(s.now.matrix, paint), path.evenOdd);
}

void Canvas::drawBitmap(const BitmapPtr& bitmap, const RectF& src, const RectF& dst, const Paint* paint) {
  if (!bitmap || src.isEmpty() || dst.isEmpty()) return;
  Paint picture(paint ? paint->color : 0xFF000000);
  if (paint) picture.filterBitmap = paint->filterBitmap;
  picture.shader = BitmapShader(bitmap);
  const float sx = dst.width() / src.width(), sy = dst.height() / src.height();
  Matrix place;
  place.setScale(sx, sy);
  // Takes the bitmap's pixels to dst. For src from 10 to 30 and dst from 100 to 140, sx is 2 and
  // the shift 80, so 10 goes to 100 and 30 to 140.
  place.postTranslate(dst.left - src.left * sx, dst.top - src.top * sy);
  picture.shader.setLocalMatrix(place);
  drawRect(dst, picture);
}

void Canvas::drawBitmap(const BitmapPtr& bitmap, float left, float top, const Paint* paint) {
  if (!bitmap) return;
  Impl& s = state();
  const float w = float(bitmap->width), h = float(bitmap->height);
  // The picture must begin at or before the target's edge, on a whole pixel, and not end before
  // it. The recorder is asked last and may still decline; the bitmap is then drawn as usual.
  const auto mayCover = [](float start, float size) {
    return start <= 0 && start > -size && start == std::floor(start);
  };
  if (!paint && !s.now.clip.cut && s.now.matrix == Affine() && mayCover(left, w) && mayCover(top, h) &&
      Recorder::get().beginWith(bitmap->texture, -int(left), -int(top), s.texture))
    return;
  drawBitmap(bitmap, {0, 0, w, h}, {left, top, left + w, top + h}, paint);
}

void Canvas::drawText(std::string_view text, float x, float y, const Paint& paint) {
  constexpr float FAR = 1e6f;  // pixels; nothing is that wide
  Impl& s = state();
  const Point start = s.now.matrix.map({x, y});
  // The test is turned round so that a NaN in the size or the place ends here as well.
  if (!(paint.textSize > 0.5f && std::fabs(start.x) < FAR && std::fabs(start.y) < FAR)) return;
  s.paintWith(paint, [&](Brush& brush) {
    // Laid out only once paintWith knows that something can show. This fills both lists: letters
    // drawn from pictures and letters filled as outlines.
    s.letters.layOut(text, x, y, paint, s.now.matrix);
    brush.masks(s.letters.pictures);
    if (!s.letters.outlines.contours.empty()) brush.fill(s.letters.outlines, false);
  });
}
