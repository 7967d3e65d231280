#include "platform/host_window.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <epoxy/gl.h>
#include <gio/gio.h>
#include <pthread.h>
#include <sys/prctl.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/graphics/glyphs.h"
#include "platform/host_frames.h"
#include "platform/input_window.h"
#include "platform/platform.h"
#include "platform/shown_frames.h"

using namespace std::chrono_literals;

namespace {

constexpr const char* TITLE = "Vantrel Civ";

void onEndSignals(void (*handler)(int)) {
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) std::signal(signal, handler);
}

void askToEnd(int /*signal*/) { kx_request_exit(); }

// SDL asks from a process of its own. It holds the folder's lock, too, and so mustn't outlive the game.
thread_local bool asking = false;
void endWithGame() {
  if (asking) prctl(PR_SET_PDEATHSIG, SIGTERM);
}

struct CantStart : std::runtime_error {
  using std::runtime_error::runtime_error;
};

std::string withReason(const std::string& what) { return what + ": " + SDL_GetError(); }

struct SdlSession {
  SdlSession() {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "1");
    // Of the sound, which starts on the game's thread: the list of hints has no lock.
    SDL_SetHint(SDL_HINT_AUDIO_DEVICE_APP_NAME, TITLE);
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0)
      throw CantStart(withReason("There is no display"));
    if (std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen" && !SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
      SDL_Quit();  // nobody would see the game
      throw CantStart("There is no display");
    }
  }
  ~SdlSession() { SDL_Quit(); }
};

bool installed(const char* program) {
  return std::unique_ptr<char, decltype(&g_free)>(g_find_program_in_path(program), g_free) != nullptr;
}

// SDL leaves the page to xdg-open, and doesn't notice when that is missing or finds no browser.
bool opensPages() {
  GAppInfo* const browser = g_app_info_get_default_for_uri_scheme("https");
  if (browser) g_object_unref(browser);
  return installed("xdg-open") && (browser || installed("x-www-browser") || std::getenv("BROWSER"));
}

class WindowGate : public FrameGate {
 public:
  bool openUrl(const std::string& url) override { return SDL_OpenURL(url.c_str()) == 0 && opensPages(); }
  bool tryAgain(const std::string& trouble) override;
  bool answer();  // window thread: asks the player what tryAgain waits for; false when it doesn't

 private:
  struct Question {
    std::string text;
    std::promise<bool> again;
  };
  std::mutex mutex;
  std::optional<Question> question;
};

std::atomic<bool> displayLost = false;

bool WindowGate::tryAgain(const std::string& trouble) {
  std::future<bool> again;
  {
    const std::lock_guard lock(mutex);
    again = question.emplace(Question{trouble, {}}).again.get_future();
  }
  return again.get();
}

bool WindowGate::answer() {
  std::optional<Question> asked;
  {
    const std::lock_guard lock(mutex);
    asked.swap(question);
  }
  if (!asked) return false;
  const SDL_MessageBoxButtonData buttons[] = {
      {SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 0, "Leave without saving"},
      {SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT, 1, "Try again"},
  };
  const SDL_MessageBoxData box = {
      SDL_MESSAGEBOX_WARNING, nullptr, TITLE, asked->text.c_str(), 2, buttons, nullptr};
  int pressed = 0;
  asking = pthread_atfork(nullptr, nullptr, endWithGame) == 0;
  onEndSignals(SIG_DFL);  // the box doesn't hear of them, and there is nothing left but to end
  if (!displayLost && SDL_ShowMessageBox(&box, &pressed) != 0) {
    kx_log_line(asked->text + " Nobody could be asked: " + SDL_GetError());
  }
  onEndSignals(askToEnd);
  asking = false;
  asked->again.set_value(pressed == 1);
  return true;
}

class GameWindow {
 public:
  GameWindow();
  ~GameWindow();

  void run(const std::future<void>& game);  // until the game has ended or is asked to
  void hide() { SDL_HideWindow(window); }

  WindowGate gate;

 private:
  void handle(const SDL_Event& event);
  void surviveDisplay();
  void measure();
  void pace();
  void present();

  SdlSession sdl;
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::optional<Renderer> renderer;
  WindowInput input;
  HostScreen screen;
};

GameWindow::GameWindow() {
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  // All of the main screen but the desktop's own bars.
  SDL_Rect room{0, 0, screen.width, screen.height};
  SDL_GetDisplayUsableBounds(0, &room);
  window = SDL_CreateWindow(
      TITLE, room.x, room.y, room.w, room.h,
      SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_MAXIMIZED | SDL_WINDOW_ALLOW_HIGHDPI);
  if (window) context = SDL_GL_CreateContext(window);
  if (!context) throw CantStart(withReason("The game needs OpenGL ES 3"));
  SDL_SetWindowMinimumSize(window, 800, 450);
  surviveDisplay();
  renderer.emplace();

  // The colour of space, until the first frame is there.
  glClearColor(0.02f, 0.03f, 0.06f, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  SDL_GL_SwapWindow(window);

  measure();
  pace();
  hostGpu(reinterpret_cast<const char*>(glGetString(GL_RENDERER)));
  hostUse(gate, screen);
}

GameWindow::~GameWindow() {
  renderer.reset();
  SDL_GL_DeleteContext(context);
  SDL_DestroyWindow(window);
}

// Xlib would end the process when the display goes, at a logout for one, with the game unsaved. Its first
// handler exits unless another stands in for it, and so does the second, which libraries before 1.7 lack.
void GameWindow::surviveDisplay() {
  SDL_SysWMinfo info;
  SDL_VERSION(&info.version);
  if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_X11) return;
  void* const xlib = SDL_LoadObject("libX11.so.6");
  if (!xlib) return;
  using Error = int (*)(Display*);
  using Exit = void (*)(Display*, void*);
  const auto onError = reinterpret_cast<Error (*)(Error)>(SDL_LoadFunction(xlib, "XSetIOErrorHandler"));
  const auto onExit =
      reinterpret_cast<void (*)(Display*, Exit, void*)>(SDL_LoadFunction(xlib, "XSetIOErrorExitHandler"));
  if (!onError || !onExit) return;
  onError([](Display*) { return 0; });
  const Exit leave = [](Display*, void*) {
    displayLost = true;
    kx_request_exit();
  };
  onExit(info.info.x11.display, leave, nullptr);
}

void GameWindow::run(const std::future<void>& game) {
  while (!kx_exit_requested() && game.wait_for(0s) != std::future_status::ready) {
    for (SDL_Event event; SDL_PollEvent(&event);) handle(event);
    if (displayLost) return;
    input.applyModes();
    present();
  }
}

void GameWindow::handle(const SDL_Event& event) {
  if (event.type == SDL_QUIT) kx_request_exit();
  if (event.type == SDL_WINDOWEVENT) {
    measure();
    // Whatever kept the display from setting the pace may be over.
    if (event.window.event == SDL_WINDOWEVENT_DISPLAY_CHANGED ||
        event.window.event == SDL_WINDOWEVENT_SHOWN || event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED)
      pace();
  }
  input.handle(event);
}

void GameWindow::measure() {
  int width, height;
  SDL_GetWindowSize(window, &width, &height);
  SDL_GL_GetDrawableSize(window, &screen.width, &screen.height);
  const Uint32 flags = SDL_GetWindowFlags(window);
  screen.shown = !(flags & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
  screen.focused = flags & SDL_WINDOW_INPUT_FOCUS;
  input.setSize(width, height, screen.width, screen.height);
  hostScreen(screen);
}

void GameWindow::pace() {
  SDL_DisplayMode mode{};
  SDL_GetCurrentDisplayMode(std::max(0, SDL_GetWindowDisplayIndex(window)), &mode);
  if (mode.refresh_rate > 0) screen.refreshHz = mode.refresh_rate;
  const bool waits = SDL_GL_SetSwapInterval(1) == 0;
  gate.followRefreshes(waits && screen.refreshHz >= 58 && screen.refreshHz <= 62);
  hostScreen(screen);
}

void GameWindow::present() {
  // Input is read between the waits. An event to wake this thread by would go through the display, and one
  // that is gone ends the thread that asks it.
  constexpr auto PATIENCE = 2ms;
  const std::vector<FrameListPtr> frames = gate.take(PATIENCE);
  for (const FrameListPtr& frame : frames) {
    const FrameWork work;
    renderer->replay(*frame, screen.width, screen.height, screen.shown && frame == frames.back());
  }
  if (frames.empty() || !screen.shown) return;
  SDL_GL_SwapWindow(window);
  hostFrameShown();
  gate.refreshed();
}

// Waits for the game to save and end. Only a game that hangs is given up: on a busy machine a frame may take
// its time, and so may a save, and the player as much as it takes to make room on a full disk.
void waitForEnd(const std::future<void>& game, WindowGate& gate) {
  auto since = std::chrono::steady_clock::now();
  while (game.wait_for(20ms) != std::future_status::ready) {
    if (gate.answer()) since = std::chrono::steady_clock::now();
    if (std::chrono::steady_clock::now() - since < 20s) continue;
    kx_log_line("The game doesn't answer; ending it");
    std::_Exit(EXIT_FAILURE);
  }
}

// The last word to the player. Nobody asks any more whether the game is to end, so a signal ends it itself.
int failed(const std::string& why) {
  onEndSignals(SIG_DFL);
  kx_log_line(why);
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, TITLE, why.c_str(), nullptr);
  return EXIT_FAILURE;
}

}  // namespace

int runInWindow(const std::function<void()>& game) {
  onEndSignals(askToEnd);
  std::signal(SIGPIPE, SIG_IGN);  // a peer that hangs up is reported by the write
  try {
    if (const std::string trouble = fontTrouble(); !trouble.empty()) throw CantStart(trouble);
    GameWindow window;
    std::future<void> ending = std::async(std::launch::async, game);
    try {
      window.run(ending);
    } catch (...) {
      kx_request_exit();  // or the future would wait for ever
      waitForEnd(ending, window.gate);
      throw;
    }
    kx_request_exit();
    if (!displayLost) window.hide();
    waitForEnd(ending, window.gate);
    if (displayLost) std::_Exit(EXIT_FAILURE);  // taking the window down would ask the display
    ending.get();
    return EXIT_SUCCESS;
  } catch (const CantStart& e) {
    return failed(e.what());
  } catch (const std::exception& e) {
    return failed(std::string("The game has ended: ") + e.what());
  }
}
