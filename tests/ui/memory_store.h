// A store that lives as long as its test.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "store/context.h"

struct MemoryStore : SharedPreferences {
  // The transparent comparator lets find and count take a string_view without building a string.
  // Tests may also write here directly, to plant a value that no save would produce.
  std::map<std::string, std::string, std::less<>> values;

  std::string getString(std::string_view key, std::string_view fallback) const override {
    const auto found = values.find(key);
    return found == values.end() ? std::string(fallback) : found->second;
  }
  bool contains(std::string_view key) const override { return values.count(key) > 0; }
  std::vector<std::string> keys() const override { return {}; }

 protected:
  // Changes are applied in order, so the last one for a key wins. One without a value erases its
  // key.
  bool apply(std::vector<Change>&& changes) override {
    for (const Change& change : changes) {
      if (change.value)
        values[change.key] = *change.value;
      else
        values.erase(change.key);
    }
    return true;
  }
};
