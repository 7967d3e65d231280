// The seam between the thread that records frames and the one that owns GL. A FrameList is everything that
// one frame draws, uploads, paints off-screen and frees; only the renderer knows what is in it.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

struct FrameList;
struct FrameListDeleter {
  void operator()(FrameList* list) const;
};
using FrameListPtr = std::unique_ptr<FrameList, FrameListDeleter>;

// ---- game thread
void kx_gfx_begin_frame(int width, int height);  // what was made since the last frame belongs to this one
FrameListPtr kx_gfx_end_frame();

// ---- the thread with the GL context
class Renderer {
 public:
  Renderer();
  ~Renderer();

  // Uploads, off-screen passes and frees always happen; the screen is drawn only when asked for, so that an
  // overtaken frame costs little. Replay every list once, in order.
  void replay(const FrameList& list, int drawableWidth, int drawableHeight, bool toScreen);

  // The framebuffer as RGBA rows, top row first.
  std::vector<uint8_t> readPixels(int width, int height);

 private:
  struct Impl;
  std::unique_ptr<Impl> impl;
};
