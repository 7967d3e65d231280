// What the file of a preference store says, and how it is replaced so that no crash, full disk or damage
// costs the player anything.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "store/context.h"

using PreferenceChanges = std::vector<SharedPreferences::Change>;

// Texts by key, in the order in which the keys first came. The game and the writer of its file each have
// one and apply the same changes; the texts themselves are shared.
class PreferenceMap {
 public:
  using Entry = std::pair<std::string_view, std::string_view>;

  void apply(const PreferenceChanges& changes);
  const std::string* find(std::string_view key) const;  // null when there is none
  std::vector<Entry> inOrder() const;

 private:
  struct Item {
    uint64_t place;
    std::shared_ptr<const std::string> text;
  };
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  std::unordered_map<std::string, Item, Hash, std::equal_to<>> items;
  uint64_t nextPlace = 0;
};

// One line an entry: the key, "=", the text and a line feed, with those signs escaped by a backslash.
std::string preferenceLines(const PreferenceMap& texts);
PreferenceChanges readPreferenceLines(std::string_view lines);

// On disk a first line says that a last one follows, and the last one has the length and a checksum of all
// before it. So any cut and any altered byte is noticed; files from before that have neither line.
struct PreferenceFile {
  std::filesystem::path path;
  bool damaged = false;  // what stands at the path isn't whole; it is set aside by the next write

  // The lines of the file, or of its last good copy when the file is missing or damaged. `trouble` then says
  // so in words for the player.
  std::string load(std::string& trouble);
  // Replaces the file in one step, once the new one has been read back, and keeps what it held. Throws
  // std::system_error, and the old file stands.
  void replace(std::string_view lines);
};
