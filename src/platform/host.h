// The side of the platform that carries the game. A window does, or a script that plays without a display:
// each says what the screen is like, grants the frames and takes what they drew.
#pragma once

#include <cstdint>
#include <string>

#include "platform/graphics/renderer.h"

class GameHost {
 public:
  virtual ~GameHost() = default;
  // ---- game thread
  virtual bool next() = 0;                     // waits until a step is due; false once the program is to end
  virtual bool draws() const { return true; }  // whether anybody sees the step's frame
  virtual void finished(FrameListPtr frame) = 0;
  virtual bool openUrl(const std::string& /*url*/) { return false; }
  virtual bool tryAgain(const std::string& /*trouble*/) { return false; }
};

struct HostScreen {
  int width = 1280, height = 720;  // drawable pixels
  int refreshHz = 60;
  bool shown = true, focused = true;
};

// ---- before the game starts
void hostUse(GameHost& host, const HostScreen& screen);
void hostHomeDir(std::string dir);  // instead of the one in the user's documents
void hostGpu(std::string name);
// From now on the clock stands where hostSetUptime puts it: a run at any speed sees the same times.
void hostFreezeClock(int64_t launchMs);
void hostRunClock();  // again, or whatever waits would wait for good
void hostDropExit();  // takes kx_request_exit back, for another run in the same process

// ---- while it runs
void hostSetUptime(int64_t ns);             // of a frozen clock
void hostScreen(const HostScreen& screen);  // the game sees it from its next frame on
