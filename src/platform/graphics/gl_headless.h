// A GL context without a window, for tests, benchmarks and tools that take screenshots.
#pragma once

class HeadlessGl {
 public:
  // Makes the context current on this thread, with a framebuffer of this size as its screen. Throws
  // std::runtime_error where the machine has no way to draw.
  HeadlessGl(int width, int height);
  ~HeadlessGl();
  HeadlessGl(const HeadlessGl&) = delete;
  HeadlessGl& operator=(const HeadlessGl&) = delete;

 private:
  void* display = nullptr;
  void* surface = nullptr;
  void* context = nullptr;
};
