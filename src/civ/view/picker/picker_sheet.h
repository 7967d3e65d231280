// What an option sheet shows, and what stands behind it.
#pragma once

#include <array>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/outcome.h"

class CivView;

struct PickerSheet {
  struct Opt {
    int value = 0;  // what it stands for: a part, a design, a system...
    std::string label;
    std::vector<std::string> lines{};
    std::string block{};  // why it can't be chosen, or empty
    std::string hint{};
    bool now = false;  // the setting until now
  };
  struct Group {
    std::string caption;
    std::vector<Opt> opts;
  };
  struct Diff {
    std::string label, before, after;
    int tone;  // 1 better, -1 worse
  };

  std::string title, intro{};
  std::string note{}, block{};            // below the options; the block is why the choice can't be made
  std::string commitLabel{}, altLabel{};  // of the main button, and of a second one if there is any
  std::vector<Group> groups{};
  std::vector<Diff> diffs{};
};

// One thing that the player can decide. It remembers names and places in lists, never what they lead to: the
// game goes on while its sheet is open.
struct PickerChoice {
  using Sheet = PickerSheet;
  using Opt = PickerSheet::Opt;
  using Group = PickerSheet::Group;
  static constexpr int GROUPS = 4, MOST_OPTS = 60;

  explicit PickerChoice(CivView& view) : view(view) {}
  virtual ~PickerChoice() = default;

  virtual std::optional<Sheet> sheet() = 0;  // none once its subject is gone
  virtual void choose(int group, int value) { pick[size_t(group)] = value; }
  virtual Outcome commit() = 0;         // only what the sheet doesn't block
  virtual Outcome alt() { return {}; }  // of the second button

  std::array<int, GROUPS> pick{};  // the chosen value of each group
  Sheet shown;                     // as last built
  bool padCommits = true;          // when it confirms what is chosen already
  bool staysOpen = false;          // after a commit that was done

 protected:
  Civ& civ() const;
  CivView& view;
};

// About one vessel, which may be lost while its sheet is open.
struct VesselChoice : PickerChoice {
  VesselChoice(CivView& view, const Vessel& vessel) : PickerChoice(view), name(vessel.name) {}

  std::optional<Sheet> sheet() final;
  Outcome commit() final;

 protected:
  virtual Sheet sheetOf(const Vessel& vessel) = 0;
  virtual Outcome commitTo(Vessel& vessel) = 0;
  Vessel* vessel() const;

 private:
  const std::string name;
};

// ---- rows that compare the setting with the choice
enum class Better { LESS, MORE };

inline int tone(double before, double after, Better better) {
  if (std::abs(after - before) < 1e-9) return 0;
  return (after > before) == (better == Better::MORE) ? 1 : -1;
}

inline PickerSheet::Diff diff(std::string_view label, std::string before, std::string after, int tone = 0) {
  const bool same = before == after;
  return {std::string(label), std::move(before), std::move(after), same ? 0 : tone};
}

template <class Text>
PickerSheet::Diff diff(std::string_view label, double before, double after, Better better, Text text) {
  return diff(label, text(before), text(after), tone(before, after, better));
}

// ---- words that several sheets share
namespace PickerText {
std::string number(double value);    // 1, 1.4, 1.25
std::string times(double factor);    // ×1.4
std::string credits(double amount);  // 120 cr
std::string days(double days);       // whole ones, at least 1
std::string drive(int setting);      // Auto, or the drive's short name
}  // namespace PickerText

// ---- parts to choose from; what is set now is marked
namespace PartGroups {
// As a ship of this kind takes them, a warship among them.
PickerSheet::Group hulls(const Civ& civ, int kind, std::optional<int> now);
PickerSheet::Group weapons(const Civ& civ, int kind, std::optional<int> now);
PickerSheet::Group drives(const Civ& civ, double mass, std::optional<int> now);
}  // namespace PartGroups
