// Follows the stick that pulls an aim back. Letting go brings it to rest over a few frames; those must not
// weaken the aim, so it keeps the longest of the last pulls.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

struct Tilt {  // of a stick, each at most 1, down positive
  float x = 0, y = 0;
  float length() const { return std::hypot(x, y); }
};

class StickAim {
 public:
  // Once a frame. What the aim becomes, when it changes.
  std::optional<Tilt> follow(Tilt pull) {
    constexpr float REST = 0.02f, GIVING_WAY = 0.12f;
    spent = spent && pull.length() > REST;
    if (spent) return {};
    if (pull.length() > REST) {
      const bool weaker = count > 0 && pull.length() < last(0).length() - GIVING_WAY;
      pulls[count++ % pulls.size()] = pull;
      return weaker ? std::nullopt : std::optional(pull);
    }
    if (count == 0) return {};
    Tilt longest;
    for (size_t back = std::min(count, pulls.size()); back-- > 0;) {
      if (last(back).length() > longest.length()) longest = last(back);
    }
    count = 0;
    return longest;
  }
  void stop() { count = 0; }
  // Launched or dropped. The next aim begins once the stick has been let go: a second press must not repeat a
  // burn.
  void end() {
    count = 0;
    spent = true;
  }

 private:
  const Tilt& last(size_t back) const { return pulls[(count - 1 - back) % pulls.size()]; }

  std::array<Tilt, 6> pulls;
  size_t count = 0;  // of this aim
  bool spent = false;
};
