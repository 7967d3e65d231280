/*
 * Connects the game's platform calls to the GameHost that hostUse sets, which has to happen before
 * the first frame. Each kx_platform_frame waits for the host's leave, copies the latest screen,
 * records a frame list and hands it over. The screen is kept twice: hostScreen changes one copy
 * under a mutex, and the game reads the other without a lock.
 */
#include "platform/host.h"

#include <sys/utsname.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/platform.h"
#include "platform/shown_frames.h"

namespace {

GameHost* host = nullptr;
std::atomic<bool> exitRequested = false;
std::string gpu = "none";

std::mutex screenMutex;
HostScreen latestScreen;
HostScreen screen;  // of the frame being recorded

// The value of the first line that begins with the key; Linux keeps its facts in such files.
std::string fact(const char* path, std::string_view key, std::string fallback) {
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    if (!line.starts_with(key)) continue;
    // A line that ends after its key gives an empty value, and the search goes on.
    // PRETTY_NAME="Some Linux" gives Some Linux, without the quotes.
    std::string value = line.substr(std::min(line.find_first_not_of(" \t:=\"", key.size()), line.size()));
    value.erase(value.find_last_not_of(" \t\"") + 1);
    if (!value.empty()) return value;
  }
  return fallback;
}

}  // namespace

// Writes both copies without the lock, so the game's thread mustn't be running yet.
void hostUse(GameHost& used, const HostScreen& first) {
  host = &used;
  screen = latestScreen = first;
}

void hostDropExit() { exitRequested = false; }

void hostGpu(std::string name) { gpu = std::move(name); }

void hostScreen(const HostScreen& changed) {
  std::lock_guard lock(screenMutex);
  latestScreen = changed;
}

bool kx_platform_frame(const std::function<void()>& record) {
  if (!host->next()) return false;
  {
    // Copied after the wait, so that the frame gets the newest size and keeps it to its end.
    std::lock_guard lock(screenMutex);
    screen = latestScreen;
  }
  FrameListPtr frame;
  {
    const FrameWork work;
    kx_gfx_begin_frame(screen.width, screen.height);
    record();
    frame = kx_gfx_end_frame();
  }
  host->finished(std::move(frame));
  return true;
}

int kx_screen_width() { return screen.width; }
int kx_screen_height() { return screen.height; }
int kx_screen_refresh_hz() { return screen.refreshHz; }
bool kx_window_shown() { return screen.shown; }
bool kx_frame_drawn() { return screen.shown && host->draws(); }
bool kx_window_focused() { return screen.shown && screen.focused; }

// 1280x720 gives 1.16, the smaller of 1280/1100 and 720/600. Smaller screens stay at 1 until they
// are narrower than 860 or lower than 550: 800x450 gives 450/550, or 0.82. The floor is 0.55.
float kx_screen_density() {
  const float w = float(screen.width), h = float(screen.height);
  return std::max({0.55f, std::min(w / 1100, h / 600), std::min({1.f, w / 860, h / 550})});
}

bool kx_exit_requested() { return exitRequested; }
void kx_request_exit() { exitRequested = true; }
bool kx_try_again(const std::string& trouble) { return host->tryAgain(trouble); }

bool kx_has_browser() { return true; }

bool kx_open_url(std::string_view url) {
  const bool web = url.starts_with("https://") || url.starts_with("http://");
  // Taken as unsigned, the bytes of UTF-8 letters pass; as negative numbers they would count as
  // below a space.
  const bool plain = std::all_of(url.begin(), url.end(), [](unsigned char c) { return c > ' ' && c != 127; });
  return web && plain && host->openUrl(std::string(url));
}

std::string kx_device_info() {
  utsname system{};
  uname(&system);
  const std::string machine = fact("/sys/devices/virtual/dmi/id/product_name", "", system.machine);
  return "Device: " + machine +                                                   //
         "\nCPU: " + fact("/proc/cpuinfo", "model name", system.machine) +        //
         "\nCPU cores: " + std::to_string(std::thread::hardware_concurrency()) +  //
         "\nGPU: " + gpu +                                                        //
         "\nSystem: " + fact("/etc/os-release", "PRETTY_NAME", system.sysname) +  //
         " (native, OpenGL ES)" +                                                 //
         "\nDisplay: " + std::to_string(screen.width) + "x" + std::to_string(screen.height) +
         "\nRefresh rate: " + std::to_string(screen.refreshHz) + " Hz";
}
