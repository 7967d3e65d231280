// A script that plays the game: one command a line, run in order, each fed to the game as the input that a
// player at the window would give. The game runs on this thread and its clock moves by 1/60 s a frame, so a
// script plays the same way every time.
#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <iosfwd>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/graphics/gl_headless.h"
#include "platform/graphics/renderer.h"
#include "platform/host.h"
#include "platform/input_window.h"

class CivView;
class SimView;

struct ScriptError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Script : public GameHost {
 public:
  // A live one takes its commands from standard input while the game goes on, whose clock is the real one.
  Script(std::istream& text, HostScreen screen, bool drawAll, bool live);
  static std::string help();

  SimView* view = nullptr;  // what the commands look at
  CivView* civilization = nullptr;

  std::string failure;  // what ended the run early; empty when nothing did

  bool next() override;
  bool draws() const override { return drawAll || !shot.empty(); }
  void finished(FrameListPtr frame) override;
  bool openUrl(const std::string& url) override;

 private:
  struct Line {
    int number = 0;
    std::string text;
  };
  struct Frame {
    std::function<void()> input;
    std::string shot;  // the file that shows it
  };
  struct Command;
  static const std::vector<Command>& commands();

  void listen();  // to the next command of a live script
  void run();     // the current line
  void fail(const std::string& why);

  // ---- each plans frames
  void feed(std::function<void()> input) { frames.push_back({std::move(input), {}}); }
  void pass(int count);
  void pointer(int action, float x, float y);
  void tap(float x, float y, int held);
  void key(const std::string& name, bool down);
  void finger(uint32_t type, int id, float x, float y);
  void pad(int button, bool down);

  void resize(int width, int height, bool shown);

  std::deque<Line> lines;
  Line line;
  std::deque<Frame> frames;  // planned by the commands so far
  int frameNumber = 0;       // of the next one
  std::string shot;          // wanted of the frame being recorded
  bool drawAll, live;
  bool answering = false;                       // a live command isn't done yet
  std::chrono::steady_clock::time_point due{};  // the next live frame

  HostScreen screen;
  std::optional<HeadlessGl> gl;
  std::optional<Renderer> renderer;
  WindowInput window;
  float pointerX = 0, pointerY = 0;
};
