// What the game asks of the machine it runs on: time, screen, files, log. The window's thread owns the
// window and GL; everything here is called from the game thread unless a line says otherwise.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// ---- time, any thread: one clock for every interval. It starts at the wall time of the launch and only runs
// forward.
int64_t kx_time_now_ms();     // milliseconds since 1970 at launch, plus the time since
int64_t kx_time_uptime_ms();  // milliseconds since launch
int64_t kx_time_uptime_ns();  // the same, finer; for measuring frames

// ---- frames
// One frame: waits until its step is due, has it recorded and hands it to the display. False, without a
// frame, once the program is to end.
bool kx_platform_frame(const std::function<void()>& record);

// ---- screen; the same all through a frame
int kx_screen_width();  // drawable pixels
int kx_screen_height();
float kx_screen_density();  // pixels per interface unit
int kx_screen_refresh_hz();
// False while the window is minimised: a game of one player then stands still.
bool kx_window_shown();
bool kx_frame_drawn();     // else drawing this frame is for nobody
bool kx_window_focused();  // keys go to this window

// ---- life of the program, any thread
bool kx_exit_requested();
void kx_request_exit();
// Shows the trouble in a box of the system's own, which needs no window, and asks whether to try again.
bool kx_try_again(const std::string& trouble);

// ---- the outside world
bool kx_has_browser();
bool kx_open_url(std::string_view url);  // http and https only
std::string kx_device_info();  // seven lines: device, CPU, cores, GPU, system, display, refresh rate

// ---- files, any thread
const std::string& kx_fs_home_dir();   // "VantrelCiv" in the user's documents; holds prefs, saves, benchmarks
const std::string& kx_fs_asset_dir();  // read-only, beside the program
bool kx_fs_asset_exists(std::string_view name);
std::optional<std::vector<std::byte>> kx_fs_read_asset(std::string_view name);
std::optional<std::vector<std::byte>> kx_fs_read(const std::string& path);

// ---- log, any thread: one line a call, prefixed "[Vantrel] "
void kx_log_line(std::string_view text);
namespace Log {
void w(std::string_view tag, std::string_view message, std::string_view failure);
}
namespace VantrelLog {
void log(std::string_view tag, std::string_view source, std::string_view message);
}
