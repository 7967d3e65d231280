// The frame rate and the work of the latest frames, as the corner of the screen shows them.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "ui/ui_kit.h"

class FrameCounter {
 public:
  void record(int64_t startNs, int64_t endNs);
  std::string text() const;  // "60 FPS · 2.1 ms" over the last two seconds
  void draw(const UiKit& kit, Canvas& canvas) const;

 private:
  struct Frame {
    int64_t interval, work;  // nanoseconds
  };
  std::array<Frame, 120> ring{};
  int count = 0, next = 0;
  int64_t lastStart = 0;
};
