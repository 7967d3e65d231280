// Hands each frame's input records to those who act on them: a pad's to the pad navigation, touches to the
// first of the overlays and the root view that takes them, keys and the wheel to the shortcuts.
#pragma once

#include <string_view>

#include "gfx/view.h"
#include "platform/input.h"

class ConsoleOsk;

class PadReader {
 public:
  virtual ~PadReader() = default;
  virtual void connect(int /*id*/, std::string_view /*family*/, std::string_view /*name*/) {}
  virtual void disconnect(int /*id*/) {}
  virtual void button(int /*id*/, int /*code*/, bool /*pressed*/) {}
  virtual void axis(int /*id*/, int /*axis*/, float /*value*/) {}
  virtual void leave() {}                       // a pointer, the wheel or a key took over
  virtual bool inUse() const { return false; }  // the system's pointer is hidden meanwhile
};

class KeyReader {
 public:
  virtual ~KeyReader() = default;
  virtual bool generic(const MotionEvent& /*wheel*/) { return false; }
  virtual bool key(int /*code*/, int /*repeatCount*/, bool /*pressed*/) { return false; }
  virtual void text(char32_t /*typed*/) {}  // 8 for Backspace
  virtual void back() {}                    // the system's own button
};

class ConsolePads {
 public:
  ConsolePads(View& view, ConsoleOsk& osk, PadReader& pad, KeyReader& keys)
      : view(view), osk(osk), pad(pad), keys(keys) {}
  void poll();
  bool fingers() const { return byFinger; }  // the last pointer was one

 private:
  void dispatch(const InputEvent& event);
  void button(int device, int code, bool pressed);
  void finger(const InputEvent& event);
  void offer(const MotionEvent& event);

  View& view;
  ConsoleOsk& osk;
  PadReader& pad;
  KeyReader& keys;
  MotionEvent touches;  // gathered from their records
  bool byFinger = false;
};
