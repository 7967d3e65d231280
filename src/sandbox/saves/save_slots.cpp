/*
 * Keeps the list of slots in memory in step with the store. refresh gathers the ids, reads each
 * record into a SaveSlot and sorts them; the lookups return pointers into that vector, so the next
 * refresh makes them invalid. Changes go into an editor and don't show in the list until they are
 * committed and refresh runs again. readSlot and describe share one order of fields and have to
 * change together.
 */
#include "sandbox/saves/save_slots.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "store/text.h"

namespace {

constexpr std::string_view KEPT = "damaged.";

// A slot whose record doesn't read keeps its place in the list.
SaveSlot readSlot(const SharedPreferences& prefs, int id) {
  SaveSlot s;
  s.id = id;
  const std::string record = prefs.getString(SaveSlots::key("slot", id));
  const auto f = splitText(record, "\t");
  s.readable = f.size() >= 12 && readInt(f[1], s.shape) && readInt(f[2], s.stars) &&
               readInt(f[3], s.lifePercent) && readInt(f[4], s.lanesAndHazard) && readLong(f[5], s.seed) &&
               readInt(f[11], s.version);
  s.name = s.readable ? std::string(utf16Prefix(f[0], SaveSlots::LONGEST_NAME))
                      : "Damaged save " + std::to_string(id);
  // A damaged slot leaves here with savedAt 0, so it sorts behind dated ones, and with creative
  // and needsUpgrade at their defaults, which say nothing about its texts.
  if (!s.readable) return s;
  // A galaxy opens without these, too.
  readInt(f[6], s.system);
  readLong(f[8], s.savedAt);
  s.place = utf16Prefix(f[7], SaveSlots::LONGEST_NAME);
  for (std::string_view part : splitText(f[9], ",")) {
    if (int32_t index; readInt(part, index)) s.visited.push_back(index);
  }
  s.lifeOnly = f[10] == "1";
  s.version = std::max(s.version, 1);
  const std::string civ = SaveSlots::key("civ", id);
  // The record doesn't say whether there is a civilization; that follows from the civ text being
  // there.
  s.creative = !prefs.contains(civ);
  s.needsUpgrade = !s.creative && !Civ::direct(prefs.getString(civ)).starts_with(Civ::SAVE_HEADER);
  return s;
}

// In the order of the list, then any that the list has lost.
std::vector<int> slotIds(const SharedPreferences& prefs) {
  std::vector<int> ids;
  const auto add = [&ids](std::string_view text) {
    int32_t id;
    if (readInt(text, id) && id > 0 && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
  };
  // A list of 3,1,3 with records slot.1, slot.2 and slot.3 gives the ids 3, 1, 2. The key of the
  // list has no dot, so it isn't taken for a record.
  const std::string list = prefs.getString("slots");
  for (std::string_view part : splitText(list, ",")) add(part);
  constexpr std::string_view RECORD = "slot.";
  for (const std::string& name : prefs.keys()) {
    if (name.starts_with(RECORD)) add(std::string_view(name).substr(RECORD.size()));
  }
  return ids;
}

template <typename Range>
std::string joined(const Range& numbers) {
  std::string text;
  for (int number : numbers) text += (text.empty() ? "" : ",") + std::to_string(number);
  return text;
}

}  // namespace

void SaveSlots::refresh(const SharedPreferences& prefs) {
  slots.clear();
  for (int id : slotIds(prefs)) slots.push_back(readSlot(prefs, id));
  // Stable, so slots saved at the same time keep the order of the list.
  std::ranges::stable_sort(slots, std::greater(), &SaveSlot::savedAt);
}

const SaveSlot* SaveSlots::byId(int id) const {
  const auto found = std::ranges::find(slots, id, &SaveSlot::id);
  return found == slots.end() ? nullptr : &*found;
}

const SaveSlot* SaveSlots::toContinue(const SharedPreferences& prefs) const {
  const SaveSlot* last = byId(prefs.getInt("lastSlot", -1));
  if (last && last->readable) return last;
  const auto newest = std::ranges::find(slots, true, &SaveSlot::readable);
  return newest == slots.end() ? nullptr : &*newest;
}

const SaveSlot* SaveSlots::nextToGo() const {
  const auto whole = [](const SaveSlot& slot) { return slot.readable && slot.savedAt > 0; };
  // saveGame asks before a new galaxy is in the list: with 11 whole slots nothing goes, with 12
  // the oldest of them does, which leaves 12 again.
  if (size_t(std::ranges::count_if(slots, whole)) < MOST) return nullptr;
  return &*std::ranges::find_if(slots.rbegin(), slots.rend(), whole);
}

int SaveSlots::takeId(const SharedPreferences& prefs, SharedPreferences::Editor& edit) {
  int id = std::max(prefs.getInt("nextSlot", 1), 1);
  // The id lies above each one in use and never below the counter: a counter of 4 with slots 3 and
  // 7 gives 8 and stores 9, so deleting slot 8 later doesn't free its number.
  for (int used : slotIds(prefs)) id = std::max(id, used + 1);
  edit.putInt("nextSlot", id + 1);
  return id;
}

void SaveSlots::describe(SharedPreferences::Editor& edit, const SaveSlot& s) {
  std::string record = oneField(s.name);
  for (const std::string& field :
       {std::to_string(s.shape), std::to_string(s.stars), std::to_string(s.lifePercent),
        std::to_string(s.lanesAndHazard), std::to_string(s.seed), std::to_string(s.system), oneField(s.place),
        std::to_string(s.savedAt), joined(s.visited), std::string(s.lifeOnly ? "1" : "0"),
        std::to_string(s.version)}) {
    record += '\t' + field;
  }
  edit.putString(key("slot", s.id), std::move(record));
}

void SaveSlots::remove(const SharedPreferences& prefs, SharedPreferences::Editor& edit, int id) {
  const std::string number = std::to_string(id), systems = key("sys", id) + '.', players = versusKey(id);
  for (const std::string& key : prefs.keys()) {
    // A kept copy is judged by the key behind its prefix. For id 3, sys.5.3 ends in 3 but belongs
    // to slot 5, so sys keys go by how they begin; the dot that ends sys.3. leaves sys.31.2 alone.
    const std::string_view name = std::string_view(key).substr(key.starts_with(KEPT) ? KEPT.size() : 0);
    const size_t dot = name.rfind('.');
    if (dot == name.npos) continue;
    // civ.backup.v14.3 as well as state.3, and all of sys.3.117
    const bool own = name.substr(dot + 1) == number && !name.starts_with("sys.") && !name.starts_with("opt.");
    if (own || name.starts_with(systems) || name.starts_with(players)) edit.remove(key);
  }
}

void SaveSlots::keepText(const SharedPreferences& prefs, SharedPreferences::Editor& edit,
                         const std::string& key) {
  edit.putString(std::string(KEPT) + key, prefs.getString(key));
}

// With slots 5, 2 and 9, first 9 and without 2, this writes 9,5. A without of -1 leaves nothing
// out, as slot ids are positive.
void SaveSlots::writeList(SharedPreferences::Editor& edit, int first, int without) const {
  std::vector<int> ids;
  if (first >= 0) ids.push_back(first);
  for (const SaveSlot& slot : slots) {
    if (slot.id != first && slot.id != without) ids.push_back(slot.id);
  }
  edit.putString("slots", joined(ids));
}
