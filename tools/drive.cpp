// Plays the game from a script, without a display.
#include <SDL.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <memory>
#include <optional>
#include <string>

#include "drive_script.h"
#include "shell/console_main.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* USAGE = R"(drive [OPTIONS] [SCRIPT]

Plays the game without a display, fed by a script (or by standard input) as a player would feed it.
A run is the same every time, whatever the machine: the clock moves by 1/60 s a frame. Only the territories
on the galaxy map, which are found on a thread of their own, may be in a shot or not yet.

  --home DIR        where options and saves are; a new folder for this run if not given
  --seed N          everything that is left to chance follows from it; 1
  --size WxH        of the window; 1280x720
  --draw            draws every frame, not only those of a shot
  --live            in real time: plays on between the commands, and says when each is "done"

One command a line, done in order; # begins a comment. Places are pixels. Each press, move or release
takes a frame.

)";

struct Arguments {
  std::string home, script;
  int64_t seed = 1;
  HostScreen screen;
  bool drawAll = false, live = false;
};

HostScreen readSize(const std::string& text) {
  HostScreen screen;
  if (std::sscanf(text.c_str(), "%dx%d", &screen.width, &screen.height) != 2)
    throw ScriptError(text + " is no size like 1280x720");
  return screen;
}

Arguments readArguments(int argc, char** argv) {
  Arguments arguments;
  for (int i = 1; i < argc; ++i) {
    const std::string name = argv[i];
    // Moves the loop's own index on, so the loop does not read the value as an option or a script
    // afterwards.
    const auto value = [&] {
      if (++i == argc) throw ScriptError(name + " needs a value");
      return std::string(argv[i]);
    };
    if (name == "--home")
      arguments.home = value();
    else if (name == "--seed")
      arguments.seed = std::atoll(value().c_str());
    else if (name == "--size")
      arguments.screen = readSize(value());
    else if (name == "--draw")
      arguments.drawAll = true;
    else if (name == "--live")
      arguments.live = true;
    else if (name.starts_with("--"))
      throw ScriptError("no option is called " + name);
    else
      arguments.script = name;
  }
  // Standard input is where a live run gets its commands, so a script file beside it is refused
  // instead of being ignored.
  if (arguments.live && !arguments.script.empty())
    throw ScriptError("a live run takes its commands from standard input, not from " + arguments.script);
  return arguments;
}

// A home for one run.
struct TemporaryHome {
  fs::path path;
  TemporaryHome() {
    // mkdtemp writes the final name over the six X in place, so it needs a string of our own, and
    // path is set once the folder exists.
    std::string name = fs::temp_directory_path() / "drive-XXXXXX";
    if (!mkdtemp(name.data())) throw ScriptError("can't make a folder for this run");
    path = name;
  }
  ~TemporaryHome() {
    // A destructor must not throw, so a failed removal is dropped.
    std::error_code ignored;
    fs::remove_all(path, ignored);
  }
};

void play(const Arguments& arguments) {
  // Names of keys, and pads, without a window or sound.
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
  SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // nobody here would hear what they say
  // SDL picks its drivers here, so the hints have to be set before. Their override priority also
  // beats environment variables.
  SDL_Init(SDL_INIT_VIDEO);

  // Declared before the script and the console, so it is destroyed after them and the folder
  // outlasts both.
  std::optional<TemporaryHome> temporary;
  hostHomeDir(arguments.home.empty() ? temporary.emplace().path.string() : arguments.home);
  constexpr int64_t NEW_YEAR_2025 = 1'735'689'600'000;
  // A fixed start in milliseconds plus the seed: seed 1 starts at 1735689600001. Live runs keep
  // the real clock.
  if (!arguments.live) hostFreezeClock(NEW_YEAR_2025 + arguments.seed);

  std::ifstream file(arguments.script);
  // Without a script the stream has failed to open too, but then standard input is read instead.
  if (!arguments.script.empty() && !file) throw ScriptError("can't read " + arguments.script);
  Script script(arguments.script.empty() ? std::cin : file, arguments.screen, arguments.drawAll,
                arguments.live);
  ConsoleMain console(std::make_unique<CredentialStore>());
  // The script is made before the console, so it gets its pointers into the console here, before
  // run needs them.
  script.view = &console.view;
  script.civilization = &console.civilization;
  console.run();
  // A failure noted during the run is thrown once run has returned, so that main can report it and
  // end with a failure status.
  if (!script.failure.empty()) throw ScriptError(script.failure);
}

}  // namespace

int main(int argc, char** argv) {
  // Looked for as the first argument alone; further on, readArguments would refuse it as an
  // unknown option.
  if (argc > 1 && std::string_view(argv[1]) == "--help") {
    std::cout << USAGE << Script::help();
    return EXIT_SUCCESS;
  }
  // Catching here also unwinds play, so the folder made for the run is removed after an error too.
  try {
    play(readArguments(argc, argv));
    return EXIT_SUCCESS;
  } catch (const std::exception& e) {
    std::cerr << "drive: " << e.what() << '\n';
    return EXIT_FAILURE;
  }
}
