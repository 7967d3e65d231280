/*
 * Draws boxes and reads the pixels back from a headless GL context of 64 by 64. Between
 * kx_gfx_begin_frame and kx_gfx_end_frame the boxes go into the recorder's passes; the renderer
 * then replays the finished frame. The first test looks only at how a Pass gathers its batches and
 * needs no GL. The others share one renderer, so they also run on what earlier frames left behind.
 */
#include "platform/graphics/renderer.h"

#include <gtest/gtest.h>

#include "platform/graphics/gfx_record.h"
#include "platform/graphics/gl_headless.h"

using draw::Look;
using draw::Pass;
using draw::Recorder;

namespace {

// Red is in the lowest byte and alpha in the highest, the order in which pixel() puts its bytes
// together.
constexpr uint32_t RED = 0xFF0000FF, BLUE = 0xFFFF0000, GREEN = 0xFF00FF00;

// A box of pixels in one colour.
void addBox(Pass& pass, float left, float top, float right, float bottom, uint32_t color, Look look = {}) {
  // Both counts are taken before anything is added: they say where this box begins in the lists.
  const size_t firstIndex = pass.indices.size();
  const uint32_t first = uint32_t(pass.vertices.size());
  for (const draw::Point corner : {draw::Point{left, top}, {right, top}, {right, bottom}, {left, bottom}}) {
    pass.vertices.push_back({corner, {}, color, {}, {}, 0});
    pass.bounds.include(corner);
  }
  // Two triangles that share the corners 0 and 2.
  for (const uint32_t i : {0, 1, 2, 0, 2, 3}) pass.indices.push_back(first + i);
  // The area goes along because the choice of a batch depends on it.
  pass.draw(look, firstIndex, (right - left) * (bottom - top));
}

// One for all tests, because the recorder keeps textures from frame to frame.
struct Screen {
  // Comes before the renderer, so the context is there when that is built and still there when it
  // is destroyed.
  HeadlessGl gl{64, 64};
  Renderer renderer;

  static Renderer& get() {
    static Screen screen;
    return screen.renderer;
  }
};

uint32_t pixel(const std::vector<uint8_t>& rgba, int width, int x, int y) {
  // Four bytes for each pixel, row by row from the top.
  const uint8_t* p = &rgba[size_t(y * width + x) * 4];
  return uint32_t(p[0] | p[1] << 8 | p[2] << 16) | uint32_t(p[3]) << 24;
}

}  // namespace

TEST(Pass, SharesAProgramUntilThatWastesMoreThanAChange) {
  Pass pass;
  Look text, image;
  text.features = draw::MASK;
  image.features = draw::IMAGE;
  // The kinds alternate, and 200 small boxes still make one batch: plain ones can be drawn with
  // the program for text.
  for (int i = 0; i < 100; ++i) {
    addBox(pass, 0, 0, 10, 10, RED);
    addBox(pass, 0, 0, 10, 10, RED, text);
  }
  ASSERT_EQ(pass.batches.size(), 1u);
  EXPECT_EQ(pass.batches[0].look.features, draw::MASK);
  EXPECT_EQ(pass.batches[0].indexCount, pass.indices.size());

  // 250,000 pixels against 100 for a small box, so here a change of program pays.
  addBox(pass, 0, 0, 500, 500, RED);  // on its own, without what text needs
  ASSERT_EQ(pass.batches.size(), 2u);
  EXPECT_EQ(pass.batches[1].look.features, 0);
  addBox(pass, 0, 0, 10, 10, RED, text);
  EXPECT_EQ(pass.batches.size(), 3u);
  // Text and images don't share a batch, even when both are small.
  addBox(pass, 0, 0, 10, 10, RED, image);
  EXPECT_EQ(pass.batches.size(), 4u);
}

TEST(Renderer, StretchesAFrameToTheDrawable) {
  Renderer& renderer = Screen::get();
  kx_gfx_begin_frame(32, 32);
  // One unit becomes two pixels, so the boxes meet between pixels 31 and 32, just where the test
  // looks.
  addBox(Recorder::get().pass(0), 0, 0, 16, 16, RED);
  addBox(Recorder::get().pass(0), 16, 16, 32, 32, BLUE);
  renderer.replay(*kx_gfx_end_frame(), 64, 64, true);
  const auto pixels = renderer.readPixels(64, 64);
  EXPECT_EQ(pixel(pixels, 64, 31, 31), RED);
  EXPECT_EQ(pixel(pixels, 64, 32, 32), BLUE);
  EXPECT_EQ(pixel(pixels, 64, 5, 60), 0xFF0F0805);  // the ground
}

TEST(Recorder, GivesEveryGroupRoomOfItsOwn) {
  Renderer& renderer = Screen::get();
  // Textures are kept between frames, so the later rounds draw into used ones.
  for (int frame = 0; frame < 3; ++frame) {
    kx_gfx_begin_frame(64, 64);
    Recorder& recorder = Recorder::get();
    std::vector<draw::GroupPicture> pictures;
    for (int i = 0; i < 20; ++i) {
      recorder.beginGroup(0);
      // Each box starts one unit further right, so each picture has a left edge of its own.
      // Neighbours differ in colour, which would show if two groups shared room.
      addBox(recorder.pass(0), float(i), 0, 50, 60, i % 2 ? GREEN : BLUE);
      pictures.push_back(recorder.endGroup(0));
      EXPECT_EQ(pictures.back().left, i);
      EXPECT_EQ(pictures.back().bottom, 60);
    }
    // Each shown at its left edge only.
    for (const draw::GroupPicture& p : pictures) {
      Look look;
      look.features = draw::IMAGE;
      look.image = p.texture;
      Pass& pass = recorder.pass(0);
      addBox(pass, float(p.left), 0, float(p.left + 1), 60, 0xFFFFFFFF, look);
      // All four corners get the same point of the texture, the middle of the picture's first
      // pixel. The column then shows that one colour, with nothing mixed in from beside it.
      for (size_t i = pass.vertices.size() - 4; i < pass.vertices.size(); ++i)
        pass.vertices[i].paint = {(float(p.u) + 0.5f) / float(p.textureWidth),
                                  (float(p.v) + 0.5f) / float(p.textureHeight)};
    }
    renderer.replay(*kx_gfx_end_frame(), 64, 64, true);
    const auto pixels = renderer.readPixels(64, 64);
    for (int i = 0; i < 20; ++i) EXPECT_EQ(pixel(pixels, 64, i, 30), i % 2 ? GREEN : BLUE) << i;
  }
}
