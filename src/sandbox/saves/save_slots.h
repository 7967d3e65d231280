// The saved galaxies. Each slot is a number and a handful of texts in the store, under keys that end in it;
// one line describes it without opening it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "store/context.h"

struct SaveSlot {
  int id = 0;
  std::string name;
  int shape = 0, stars = 0, lifePercent = 0, lanesAndHazard = 0;
  int64_t seed = 0;
  int system = -1;    // on show
  std::string place;  // its name
  int64_t savedAt = 0;
  std::vector<int> visited;
  bool lifeOnly = false;
  int version = 1;
  bool creative = true;       // without a civilization
  bool needsUpgrade = false;  // its civilization is written in an older form
  bool readable = true;       // else only its id is known; it can still be deleted
};

class SaveSlots {
 public:
  static constexpr size_t MOST = 12;
  static constexpr size_t LONGEST_NAME = 100;  // UTF-16 units; a save or a host may have any
  static constexpr std::string_view STORE = "vantrel";

  std::vector<SaveSlot> slots;  // newest first

  void refresh(const SharedPreferences& prefs);
  const SaveSlot* byId(int id) const;
  const SaveSlot* toContinue(const SharedPreferences& prefs) const;  // last played, else newest
  // Deleted to make room for a new galaxy; never a damaged one, of which nobody knows how old it is.
  const SaveSlot* nextToGo() const;

  // These only add to the editor: what belongs together is committed together.
  static int takeId(const SharedPreferences& prefs, SharedPreferences::Editor& edit);
  static void describe(SharedPreferences::Editor& edit, const SaveSlot& slot);
  static void remove(const SharedPreferences& prefs, SharedPreferences::Editor& edit, int id);
  static void keepText(const SharedPreferences& prefs, SharedPreferences::Editor& edit,
                       const std::string& key);  // a damaged one, beside those that saves write
  void writeList(SharedPreferences::Editor& edit, int first, int without) const;

  static std::string key(std::string_view prefix, int id) {
    return std::string(prefix) + '.' + std::to_string(id);
  }
  static std::string systemKey(int id, int system) { return key("sys", id) + '.' + std::to_string(system); }
  static std::string versusKey(int id) { return key("vs", id) + '.'; }  // begins all of its players' texts
};
