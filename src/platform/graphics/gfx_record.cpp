/*
 * Records a frame's drawing as a list of passes, each into a texture or the screen, to run in that
 * order. Callers draw into what pass() gives them. Recorder keeps one chain open for the screen
 * and one for a bitmap, and finishing a chain puts its passes in the list. The screen's chain is
 * finished last, so the bitmaps it shows are done by then. A bitmap keeps its id, but the texture
 * behind it, its version, is replaced when it's drawn on after the screen has used it.
 */
#include "platform/graphics/gfx_record.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <utility>

namespace {

// Frame lists go round, because their storage is a few megabytes.
std::mutex spareMutex;
std::vector<std::unique_ptr<FrameList>> spareLists;

FrameListPtr newFrameList() {
  const std::lock_guard lock(spareMutex);
  if (spareLists.empty()) return FrameListPtr(new FrameList);
  // Changes hands because the deleters differ: a list in use comes back to spareLists when it's
  // let go, while a spare one is really deleted.
  FrameListPtr list(spareLists.back().release());
  spareLists.pop_back();
  return list;
}

}  // namespace

void FrameListDeleter::operator()(FrameList* list) const {
  for (draw::Pass& pass : list->passes) {
    pass.clear();
    list->spare.push_back(std::move(pass));
  }
  list->passes.clear();
  list->created.clear();
  list->freed.clear();
  list->masks.clear();
  list->ramps.clear();
  const std::lock_guard lock(spareMutex);
  spareLists.emplace_back(list);
}

void kx_gfx_begin_frame(int width, int height) { draw::Recorder::get().beginFrame(width, height); }
FrameListPtr kx_gfx_end_frame() { return draw::Recorder::get().endFrame(); }

namespace draw {

void Pass::clear() {
  copyOf = copyLeft = copyTop = 0, erase = false, bounds = {};
  vertices.clear(), indices.clear(), batches.clear();
  runStart = 0, runArea = runWasted = 0;
}

// Whether a draw goes on with the program before it. A change costs as much as this many pixels drawn with
// more than they need, so that is what may be wasted first.
bool Pass::joins(const Look& look, float area) {
  // After a run of 10000 pixels, a draw that needs one more harmless feature wastes those 10000
  // and still joins; after 20000 it starts a new run.
  constexpr float CHANGE = 16384;
  if (batches.empty()) return false;
  const uint16_t has = batches.back().look.features, needs = look.features;
  if ((has ^ needs) & ~HARMLESS) return false;
  const bool more = needs & ~has;
  // A feature new to the run is wasted on all its pixels so far, so runArea replaces the waste
  // counted before. One that only the run has is wasted on this draw.
  const float wasted = (more ? runArea : runWasted) + (has & ~needs ? area : 0);
  if (wasted > CHANGE) return false;
  runWasted = wasted;
  // The batches of a run share one set of features, so the earlier ones get the new ones too.
  for (size_t i = runStart; more && i < batches.size(); ++i) batches[i].look.features |= needs;
  return true;
}

// The caller has already added its indices, from firstIndex to the end; if there are none, nothing
// is recorded.
void Pass::draw(Look look, size_t firstIndex, float area) {
  if (firstIndex == indices.size()) return;
  // Taking on the run's features can make the look equal to the last batch's, and then that batch
  // just grows.
  if (joins(look, area))
    look.features |= batches.back().look.features;
  else
    runStart = batches.size(), runArea = runWasted = 0;
  runArea += area;
  if (batches.empty() || batches.back().look != look) batches.push_back({look, uint32_t(firstIndex), 0, 0});
  batches.back().indexCount = uint32_t(indices.size()) - batches.back().firstIndex;
  batches.back().area += area;
}

void Pass::append(const Pass& other, Point by) {
  const uint32_t firstVertex = uint32_t(vertices.size());
  for (const Vertex& v : other.vertices) vertices.emplace_back(v).pos = v.pos + by;
  for (const Batch& b : other.batches) {
    const size_t firstIndex = indices.size();
    for (uint32_t i = 0; i < b.indexCount; ++i)
      indices.push_back(firstVertex + other.indices[b.firstIndex + i]);
    Look look = b.look;
    // These transforms start from pixels, so they have to undo the shift. Moved by (10, 0), an
    // identity gets e = -10, and pixel 15 gives the 5 that pixel 5 gave before.
    const auto move = [by](Affine& m) { m.e -= m.a * by.x + m.c * by.y, m.f -= m.b * by.x + m.d * by.y; };
    if (look.features & CLIP) move(look.clip);
    if (look.features & VEIL) move(look.veil);
    draw(look, firstIndex, b.area);
  }
  bounds.include(other.bounds);
}

// Fills rows from left to right, each as high as its tallest piece. In a width of 100, a piece of
// 60 x 20 goes to (0, 0); one of 50 x 30 doesn't fit beside it and goes to (0, 20). A height of 0
// sets no limit downwards.
bool Packer::place(int w, int h, int& outX, int& outY) {
  if (x + w > width) x = 0, y += rowHeight, rowHeight = 0;
  if (w > width || (height && y + h > height)) return false;
  outX = x, outY = y;
  x += w, rowHeight = std::max(rowHeight, h);
  return true;
}

Recorder& Recorder::get() {
  static Recorder& recorder = *new Recorder;  // outlives every bitmap
  return recorder;
}

Recorder::Recorder() { startOver(); }

void Recorder::startOver() {
  ++frame;
  list = newFrameList();
  // Row 0 is plain white, so the ramps that are added get rows from 1 on.
  list->ramps.assign(RAMP_LENGTH, 0xFFFFFFFF);
  rampRows.clear();
  masks = {MASK_PAGE_WIDTH};
}

void Recorder::beginFrame(int width, int height) {
  screenWidth = width, screenHeight = height;
  screen = open(0);
  screen.base.erase = true;
  screen.base.eraseColor = 0xFF0F0805;
}

FrameListPtr Recorder::endFrame() {
  finish(bitmap);
  finish(screen);
  for (int id : sampledOnScreen) {
    if (const auto it = pictures.find(id); it != pictures.end()) it->second.onScreen = false;
  }
  sampledOnScreen.clear();
  list->ramps.resize((list->ramps.size() + RAMP_ROW - 1) / RAMP_ROW * RAMP_ROW);  // whole rows
  FrameListPtr done = std::move(list);
  startOver();
  return done;
}

int Recorder::addTexture(int width, int height, std::vector<uint8_t> pixels) {
  list->created.push_back({++lastTexture, width, height, std::move(pixels)});
  return lastTexture;
}

int Recorder::createTexture(int width, int height, std::vector<uint8_t> pixels) {
  const int id = addTexture(width, height, std::move(pixels));
  pictures[id] = {width, height, id};
  return id;
}

void Recorder::freeTexture(int id) {
  const auto it = pictures.find(id);
  if (it == pictures.end()) return;
  // Finished while the picture is still known, so that no pass stays open for an id that is gone.
  if (bitmap.target == id) finish(bitmap);
  // The version, not the id: the picture may have moved on to another texture.
  list->freed.push_back(it->second.version);
  pictures.erase(it);
}

void Recorder::eraseTexture(int id, uint32_t color) {
  Pass& pass = chain(id).base;
  pass.clear();
  pass.erase = true, pass.eraseColor = color;
}

int Recorder::sample(int id, int byTarget) {
  if (id == byTarget) return 0;
  // What was drawn into it must be in the list before the pass that reads it.
  if (bitmap.target == id) finish(bitmap);
  const auto it = pictures.find(id);
  if (it == pictures.end()) return 0;
  // Noted so that chain() gives the picture a new texture if it's drawn on again in this frame.
  if (!byTarget && !it->second.onScreen) {
    it->second.onScreen = true;
    sampledOnScreen.push_back(id);
  }
  return it->second.version;
}

bool Recorder::beginWith(int id, int left, int top, int target) {
  // This comes first because it may finish the picture's own pass, which can change opaque.
  const int version = sample(id, target);
  const auto it = pictures.find(id);
  if (!version || !it->second.opaque) return false;
  const Chain& open = chain(target);
  // A target of 100 x 50 taken from (20, 10) needs a picture of at least 120 x 60.
  const bool covers = left >= 0 && top >= 0 && left + open.width <= it->second.width &&
                      top + open.height <= it->second.height;
  if (!covers || !open.groups.empty()) return false;
  Pass& pass = this->pass(target);
  pass.clear();
  pass.copyOf = version, pass.copyLeft = left, pass.copyTop = top;
  if (target) pictures.at(target).opaque = true;
  return true;
}

Pass Recorder::newPass(int target, int width, int height) {
  Pass pass;
  if (!list->spare.empty()) {
    pass = std::move(list->spare.back());
    list->spare.pop_back();
  }
  pass.target = target, pass.width = width, pass.height = height;
  return pass;
}

Recorder::Chain Recorder::open(int target) {
  Chain chain;
  chain.target = target;
  chain.width = screenWidth, chain.height = screenHeight;
  int version = 0;
  if (target) {
    const Picture& picture = pictures.at(target);
    chain.width = picture.width, chain.height = picture.height, version = picture.version;
  }
  chain.base = newPass(version, chain.width, chain.height);
  chain.base.forScreen = !target;
  return chain;
}

Recorder::Chain& Recorder::chain(int target) {
  if (!target) return screen;
  Picture& picture = pictures.at(target);
  if (bitmap.target == target && !picture.onScreen) return bitmap;
  finish(bitmap);
  int before = 0;
  if (picture.onScreen) {
    // The open pass of the screen shows the picture as it was, and runs later: go on with a copy.
    before = picture.version;
    picture.version = addTexture(picture.width, picture.height, {});
    picture.onScreen = false;
    // Passes of this same list still read the old texture, so it may be freed only after they have
    // run.
    list->freed.push_back(before);
  }
  // Opened after the change of version, as open() takes the texture to draw into from there.
  bitmap = open(target);
  bitmap.base.copyOf = before;
  return bitmap;
}

void Recorder::finishPass(Pass&& pass) {
  if (!pass.isEmpty())
    list->passes.push_back(std::move(pass));
  else if (pass.vertices.capacity())
    list->spare.push_back(std::move(pass));
}

void Recorder::finish(Chain& chain) {
  // Nothing that is drawn later lets an opaque ground shine through.
  if (const auto it = pictures.find(chain.target); it != pictures.end() && chain.base.erase)
    it->second.opaque = chain.base.eraseColor >> 24 == 255;
  // A group that its caller left open is drawn as it is.
  for (const Pass& group : chain.groups) chain.base.append(group, {});
  chain.groups.clear();
  // The page of an inner group is read by those of the groups around it, and depth 0 by the base,
  // so the deepest goes first.
  for (size_t depth = chain.pages.size(); depth-- > 0;) {
    for (Page& page : chain.pages[depth]) {
      finishPass(std::move(page.pass));
      sparePages.push_back(std::move(page));
    }
  }
  chain.pages.clear();
  finishPass(std::move(chain.base));
  chain = {};
}

// Gives the innermost open group, or else the base. The reference holds only until a call that
// opens, ends or switches passes.
Pass& Recorder::pass(int target) {
  Chain& open = chain(target);
  return open.groups.empty() ? open.base : open.groups.back();
}

void Recorder::beginGroup(int target) {
  Chain& open = chain(target);
  // A group has no texture yet: its place on a page is chosen in endGroup, when its bounds are
  // known.
  open.groups.push_back(newPass(0, open.width, open.height));
}

GroupPicture Recorder::endGroup(int target) {
  Chain& open = chain(target);
  if (open.groups.empty()) return {};
  Pass group = std::move(open.groups.back());
  open.groups.pop_back();

  GroupPicture picture;
  // Without batches the bounds may still be inside out, with values too big for an int.
  if (!group.batches.empty()) {
    // Rounded outwards and cut to the target: 10.3 to 20.7 becomes 10 to 21.
    picture.left = std::max(0, int(std::floor(group.bounds.left)));
    picture.top = std::max(0, int(std::floor(group.bounds.top)));
    picture.right = std::min(open.width, int(std::ceil(group.bounds.right)));
    picture.bottom = std::min(open.height, int(std::ceil(group.bounds.bottom)));
  }
  if (picture.left < picture.right && picture.top < picture.bottom) {
    // The group is already off the stack, so the size counts the groups around it.
    Page& page = pageFor(open, open.groups.size(), picture.right - picture.left, picture.bottom - picture.top,
                         picture.u, picture.v);
    page.pass.append(group, {float(picture.u - picture.left), float(picture.v - picture.top)});
    picture.texture = page.texture, picture.textureWidth = page.width, picture.textureHeight = page.height;
  }
  group.clear();
  list->spare.push_back(std::move(group));
  return picture;
}

Recorder::Page& Recorder::pageFor(Chain& chain, size_t depth, int width, int height, int& u, int& v) {
  if (chain.pages.size() <= depth) chain.pages.resize(depth + 1);
  std::vector<Page>& pages = chain.pages[depth];
  if (!pages.empty() && pages.back().packer.place(width, height, u, v)) return pages.back();

  const auto fits = [&](const Page& page) { return page.width >= width && page.height >= height; };
  const auto spare = std::find_if(sparePages.begin(), sparePages.end(), fits);
  if (spare != sparePages.end()) {
    pages.push_back(std::move(*spare));
    sparePages.erase(spare);
  } else {
    for (const Page& tooSmall : sparePages) list->freed.push_back(tooSmall.texture);
    sparePages.clear();
    // At least as big as the target and the screen, so a group cut to either fits.
    const int w = std::max(chain.width, screenWidth), h = std::max(chain.height, screenHeight);
    pages.push_back({addTexture(w, h, {}), w, h, {}, {}});
  }
  Page& page = pages.back();
  page.packer = {page.width, page.height};
  page.packer.place(width, height, u, v);
  page.pass = newPass(page.texture, page.width, page.height);
  page.pass.forScreen = !chain.target;
  page.pass.erase = true, page.pass.eraseColor = 0;
  return page;
}

Recorder::MaskSpot Recorder::mask(int width, int height) {
  MaskSpot spot{};
  masks.place(width, height, spot.u, spot.v);
  // Covers only the rows in use. Growing may move the memory, so texels holds only until the next
  // call.
  const size_t size = size_t(masks.y + masks.rowHeight) * MASK_PAGE_WIDTH;
  if (list->masks.size() < size) list->masks.resize(size);
  spot.texels = list->masks.data() + size_t(spot.v) * MASK_PAGE_WIDTH + spot.u;
  return spot;
}

Recorder::RampSpot Recorder::ramp(uint64_t hash) {
  std::vector<uint32_t>& colors = list->ramps;
  // The number is worked out before the ramp is added: with only the white row there, the new one
  // is 1. A hash already seen in this frame gets its row and a null pointer, as there is nothing
  // to fill in.
  const auto [row, fresh] = rampRows.try_emplace(hash, int(colors.size() / RAMP_LENGTH));
  if (!fresh) return {row->second, nullptr};
  colors.resize(colors.size() + RAMP_LENGTH);
  return {row->second, colors.data() + colors.size() - RAMP_LENGTH};
}

}  // namespace draw
