/*
 * Finds the program's folders and reads whole files. The user's data goes to a VantrelCiv folder
 * among the documents unless hostHomeDir names another, and assets lie beside the executable. Both
 * paths are worked out at the first call and then kept, so hostHomeDir has an effect only before
 * kx_fs_home_dir is first called.
 */
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "platform/host.h"
#include "platform/platform.h"

namespace fs = std::filesystem;

namespace {

fs::path userHome() {
  // An empty HOME counts as none, and the user database is asked instead.
  if (const char* home = std::getenv("HOME"); home && *home) return home;
  const passwd* user = getpwuid(getuid());
  return user ? user->pw_dir : "/";
}

// The desktop keeps the user's folders in a shell-like file: XDG_DOCUMENTS_DIR="$HOME/Documents".
fs::path documentsDir() {
  const fs::path home = userHome();
  const char* config = std::getenv("XDG_CONFIG_HOME");
  std::ifstream file((config && *config ? fs::path(config) : home / ".config") / "user-dirs.dirs");
  const std::string key = "XDG_DOCUMENTS_DIR=\"";
  for (std::string line; std::getline(file, line);) {
    if (!line.starts_with(key)) continue;
    // Takes what stands between the opening quote and the last one, such as $HOME/Docs. A value
    // that starts with neither $HOME/ nor a slash is passed over.
    const std::string value = line.substr(key.size(), line.rfind('"') - key.size());
    if (value.starts_with("$HOME/")) return home / value.substr(6);
    if (value.starts_with('/')) return value;
  }
  return home / "Documents";
}

std::string& homeDir() {
  static std::string dir = documentsDir() / "VantrelCiv";
  return dir;
}

fs::path assetPath(std::string_view name) { return fs::path(kx_fs_asset_dir()) / name; }

}  // namespace

void hostHomeDir(std::string dir) { homeDir() = std::move(dir); }

const std::string& kx_fs_home_dir() {
  static const std::string dir = [] {
    // A folder that can't be made shows itself when something is to be written there.
    std::error_code ignored;
    for (const char* name : {"prefs", "saves", "benchmarks"})
      fs::create_directories(fs::path(homeDir()) / name, ignored);
    return homeDir();
  }();
  return dir;
}

const std::string& kx_fs_asset_dir() {
  static const std::string dir = fs::read_symlink("/proc/self/exe").parent_path() / "assets";
  return dir;
}

bool kx_fs_asset_exists(std::string_view name) {
  std::error_code ignored;
  return fs::is_regular_file(assetPath(name), ignored);
}

std::optional<std::vector<std::byte>> kx_fs_read_asset(std::string_view name) {
  if (!kx_fs_asset_exists(name)) return {};
  return kx_fs_read(assetPath(name));
}

std::optional<std::vector<std::byte>> kx_fs_read(const std::string& path) {
  // Opened at its end, so that the position tells the size.
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  if (!file) return {};
  std::vector<std::byte> bytes(size_t(file.tellg()));
  file.seekg(0);
  file.read(reinterpret_cast<char*>(bytes.data()), std::streamsize(bytes.size()));
  // Keeps only what was really read, should the file have become shorter meanwhile. An empty file
  // gives an empty vector, not none.
  bytes.resize(size_t(file.gcount()));
  return bytes;
}
