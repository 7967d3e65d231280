// The way to everything that outlives a frame: stores of options and saves, assets, the display's measure.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// A named store of texts, read once and kept in memory. A commit changes memory at once, whole or not at
// all; one write of the file follows on a thread of its own.
class SharedPreferences {
 public:
  struct Change {
    std::string key;
    std::shared_ptr<const std::string> value;  // null: the key goes
  };

  class Editor {
   public:
    Editor& putString(std::string_view key, std::string value);
    Editor& putInt(std::string_view key, int32_t value);
    Editor& putFloat(std::string_view key, float value);
    Editor& putBoolean(std::string_view key, bool value);
    Editor& remove(std::string_view key);
    bool commit();  // false while writing fails; the changes stay in memory and are tried again

   private:
    friend class SharedPreferences;
    explicit Editor(SharedPreferences& prefs) : prefs(prefs) {}
    SharedPreferences& prefs;
    std::vector<Change> changes;
  };

  virtual ~SharedPreferences() = default;
  virtual std::string getString(std::string_view key, std::string_view fallback = {}) const = 0;
  virtual bool contains(std::string_view key) const = 0;
  virtual std::vector<std::string> keys() const = 0;  // in file order
  int32_t getInt(std::string_view key, int32_t fallback) const;
  float getFloat(std::string_view key, float fallback) const;
  bool getBoolean(std::string_view key, bool fallback) const;
  Editor edit() { return Editor(*this); }

 protected:
  virtual bool apply(std::vector<Change>&& changes) = 0;
};

struct MissingAsset : std::runtime_error {
  using std::runtime_error::runtime_error;  // "Missing asset: " and the name
};

class AssetManager {
 public:
  std::vector<std::byte> open(std::string_view name) const;  // throws MissingAsset
  std::string openFd(std::string_view name) const;           // the name that exists; throws MissingAsset
};

class Context {
 public:
  virtual ~Context() = default;
  virtual SharedPreferences& getSharedPreferences(std::string_view name) = 0;
  // False while another copy of the game keeps the stores. The first call after that one has ended reads them
  // again: what this copy has changed until then is gone from them.
  virtual bool canSave() { return true; }
  // Waits until every commit so far is in the files; false when something can't be written.
  virtual bool flush() { return true; }
  // The next thing that went wrong with a store, in words for the player; empty when there is none.
  virtual std::string takeStoreTrouble() { return {}; }

  AssetManager assets;
  float density = 1;  // pixels per interface unit
};
