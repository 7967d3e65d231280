// The bodies of one star system on their way to another player, and how they rest in the galaxy where nobody
// looks at them.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "sandbox/saves/game.h"

struct SystemBodies {
  int system = -1;
  double time = 0;    // of their scene
  bool snap = false;  // they replace what is there, else it follows them little by little
  std::string lines;  // as saves hold them

  std::string text() const;  // the body of a "SYS"
  // Checked: only lines of sound bodies remain, and nothing comes back when there is none.
  static std::optional<SystemBodies> read(std::string_view text);

  // As the system rests in the galaxy; nothing when it is as it was generated.
  static std::optional<SystemBodies> stored(const Galaxy::StarSys& sys);
  void store(Game& game) const;  // marked as unsaved; a system that the galaxy lacks is ignored

  std::vector<BodyPtr> bodies() const;
};

// Many systems in messages of about a mebibyte, each the body of a "SAVED".
constexpr size_t SAVED_LENGTH = size_t(1) << 20;
std::vector<std::string> savedTexts(const std::vector<SystemBodies>& systems);
std::vector<SystemBodies> readSaved(std::string_view text);
