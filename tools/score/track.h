// Sound in the making: stereo at 48 kHz, as long as its piece.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numbers>
#include <vector>

constexpr int RATE = 48000;

struct Frame {
  float left = 0, right = 0;

  Frame operator+(Frame o) const { return {left + o.left, right + o.right}; }
  Frame operator-(Frame o) const { return {left - o.left, right - o.right}; }
  Frame operator*(Frame o) const { return {left * o.left, right * o.right}; }
  Frame operator*(float gain) const { return {left * gain, right * gain}; }
  Frame& operator+=(Frame o) { return *this = *this + o; }
};

// From 0 to 1 without a corner.
inline float ease(float part) {
  const float s = std::sin(std::clamp(part, 0.f, 1.f) * std::numbers::pi_v<float> / 2);
  return s * s;
}

struct Track {
  std::vector<Frame> frames;
  bool loops;  // what sounds beyond the end goes on at the start

  Track(double seconds, bool loops) : frames(size_t(seconds * RATE + 0.5)), loops(loops) {}

  // Adds a frame at any place after the start.
  void add(size_t at, Frame frame) {
    if (loops) at %= frames.size();
    if (at < frames.size()) frames[at] += frame;
  }
  void add(const Track& other, float gain) {
    for (size_t i = 0; i < frames.size(); ++i) frames[i] += other.frames[i] * gain;
  }
};

// Sends a track through an effect: a function object from frame to frame, with a memory. The start of a loop
// is to hear what the end leaves behind, so a loop's last half minute goes through first.
template <class Effect>
void pass(Track& track, Effect effect) {
  const size_t size = track.frames.size();
  if (track.loops)
    for (size_t i = size - std::min<size_t>(size, 30 * RATE); i < size; ++i) effect(track.frames[i]);
  for (Frame& frame : track.frames) frame = effect(frame);
}
