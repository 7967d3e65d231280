// A small screen to draw on and look at.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <ostream>
#include <vector>

#include "gfx/canvas.h"
#include "platform/graphics/gl_headless.h"
#include "platform/graphics/renderer.h"

struct Pixel {
  int r, g, b;
  bool operator==(const Pixel&) const = default;
  friend std::ostream& operator<<(std::ostream& out, Pixel p) {
    return out << "(" << p.r << ", " << p.g << ", " << p.b << ")";
  }
};

struct Picture {
  int width, height;
  std::vector<uint8_t> rgba;

  Pixel at(int x, int y) const {
    const uint8_t* p = &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4];
    return {p[0], p[1], p[2]};
  }
  // How many whole pixels of white the picture has on its black ground.
  double light() const {
    double sum = 0;
    // Red stands for the whole pixel here, so pure green or blue counts as dark.
    for (size_t i = 0; i < rgba.size(); i += 4) sum += rgba[i];
    return sum / 255;
  }
  // The largest difference of any channel of any pixel.
  int distance(const Picture& other) const {
    int most = 0;
    // Includes alpha, and needs both pictures to be equally large, as the loop runs over this
    // one's bytes.
    for (size_t i = 0; i < rgba.size(); ++i) most = std::max(most, std::abs(rgba[i] - other.rgba[i]));
    return most;
  }
};

class TestScreen {
 public:
  static constexpr int SIZE = 128;

  static TestScreen& get() {
    // Made at the first call and shared from then on, along with what the renderer keeps.
    static TestScreen screen;
    return screen;
  }

  template <class Draw>
  static FrameListPtr record(Draw draw) {
    kx_gfx_begin_frame(SIZE, SIZE);
    Canvas canvas;
    // Recording is apart from replaying, so a test can hold a frame back. The opaque black ground
    // hides what the last frame left and makes light() count what draw adds.
    canvas.drawColor(0xFF000000);
    draw(canvas);
    return kx_gfx_end_frame();
  }

  void replay(const FrameListPtr& list, bool toScreen = true) {
    renderer.replay(*list, SIZE, SIZE, toScreen);
  }
  Picture look() { return {SIZE, SIZE, renderer.readPixels(SIZE, SIZE)}; }

 private:
  // Declared before the renderer, so it exists when the renderer is built and outlives it.
  HeadlessGl gl{SIZE, SIZE};
  Renderer renderer;
};

template <class Draw>
Picture picture(Draw draw) {
  TestScreen& screen = TestScreen::get();
  screen.replay(TestScreen::record(draw));
  return screen.look();
}
