/*
 * Reads assets by name through the platform's file calls and throws MissingAsset for a name that
 * isn't there.
 */
#include "platform/platform.h"
#include "store/context.h"

namespace {

// Names may be given from the folder above, too.
std::string_view normalize(std::string_view name) {
  constexpr std::string_view folder = "assets/";
  // Both "assets/a.png" and "a.png" become "a.png".
  return name.starts_with(folder) ? name.substr(folder.size()) : name;
}

MissingAsset missing(std::string_view name) { return MissingAsset("Missing asset: " + std::string(name)); }

}  // namespace

std::vector<std::byte> AssetManager::open(std::string_view name) const {
  name = normalize(name);
  auto bytes = kx_fs_read_asset(name);
  if (!bytes) throw missing(name);
  return std::move(*bytes);
}

std::string AssetManager::openFd(std::string_view name) const {
  name = normalize(name);
  // Nothing is read here: the name is checked and returned without its folder.
  if (!kx_fs_asset_exists(name)) throw missing(name);
  return std::string(name);
}
