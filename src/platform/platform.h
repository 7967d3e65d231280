// What the game asks of the machine it runs on: time, screen, files, log. The window's thread owns the
// window and GL; everything here may be called from the game thread unless a line says otherwise.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// ---- time: one clock for every interval. It starts at the wall time of the launch and only runs forward.
int64_t kx_time_now_ms();     // milliseconds since 1970 at launch, plus the time since
int64_t kx_time_uptime_ms();  // milliseconds since launch
int64_t kx_time_uptime_ns();  // the same, finer; for measuring frames

// ---- screen
int kx_screen_width();  // drawable pixels
int kx_screen_height();
float kx_screen_density();  // pixels per interface unit
int kx_screen_refresh_hz();

// ---- life of the program
// Waits until the next frame may be recorded; false once the program is to end.
bool kx_platform_poll_frame();
bool kx_exit_requested();
void kx_request_exit();
// False while the window is minimised: a game of one player then stands still.
bool kx_window_shown();

// ---- the outside world
int kx_platform_id();  // 0: "console"
bool kx_has_browser();
bool kx_open_url(std::string_view url);  // http and https only
std::string kx_device_info();  // seven lines: device, CPU, cores, GPU, system, display, refresh rate
std::string kx_clipboard();

// ---- files
const std::string& kx_fs_home_dir();   // "VantrelCiv" in the user's documents; holds prefs, saves, benchmarks
const std::string& kx_fs_asset_dir();  // read-only, beside the program
bool kx_fs_asset_exists(std::string_view name);
std::optional<std::vector<std::byte>> kx_fs_read_asset(std::string_view name);

// ---- log: one line a call, prefixed "[Vantrel] "; any thread
void kx_log_line(std::string_view text);
