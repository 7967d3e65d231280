/*
 * Opens assets by name, first a real file in the asset folder and then names that lead nowhere,
 * whose error messages are compared.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/platform.h"
#include "store/context.h"

namespace {

// Gives the message of the error, or an empty text if nothing was thrown.
std::string messageOf(void (*open)(const AssetManager&)) {
  try {
    open({});
  } catch (const MissingAsset& missing) {
    return missing.what();
  }
  return {};
}

TEST(Assets, OpensByNameWithOrWithoutTheFolder) {
  const std::string name = std::to_string(getpid()) + "_test.txt";  // copies of this may run side by side
  const std::filesystem::path folder = kx_fs_asset_dir(), file = folder / name;
  std::filesystem::create_directories(folder);
  std::ofstream(file) << "abc";
  const AssetManager assets;
  for (const std::string& path : {name, "assets/" + name}) {
    EXPECT_EQ(assets.open(path).size(), 3u);
    EXPECT_EQ(assets.openFd(path), name);
  }
  // Empties the file: one without content still opens and isn't taken for a missing one.
  std::ofstream(file, std::ios::trunc).close();
  EXPECT_TRUE(assets.open(name).empty());
  std::filesystem::remove(file);
}

TEST(Assets, NameWhatIsMissing) {
  EXPECT_EQ(messageOf([](const AssetManager& a) { a.open("assets/none.png"); }), "Missing asset: none.png");
  // Only one leading folder is dropped, so the second stays in the message.
  EXPECT_EQ(messageOf([](const AssetManager& a) { a.openFd("assets/assets/x"); }), "Missing asset: assets/x");
  EXPECT_EQ(messageOf([](const AssetManager& a) { a.open(""); }), "Missing asset: ");
}

}  // namespace
