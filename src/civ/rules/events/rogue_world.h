// Worlds without a star that wander through the galaxy. What one does to a system follows from the names of
// both, so it does the same thing again after every load.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "civ/rules/events/bulletin.h"
#include "world/vec2.h"

struct Civ;

// It skims past, and stirs up comets or dust.
struct RoguePass {
  int sys = 0;
  std::string rogue;
  bool comets = false;  // else dust

  struct Losses {
    bool happened = false;  // else such a time goes on already
  };
};
std::optional<RoguePass> rollRoguePass(const Civ& civ, std::string_view rogue, int sys);
RoguePass::Losses strike(Civ& civ, const RoguePass& pass);
Bulletin tell(const Civ& civ, const RoguePass& pass, const RoguePass::Losses& losses);

// It reaches the system.
struct RogueArrival {
  enum Fate : int { CAPTURED, TEARS_THROUGH, STRIKES, PASSES_IN };

  int sys = 0;
  std::string rogue;
  int fate = PASSES_IN;
  bool counterClockwise = false;  // captured
  std::string world;              // it strikes, and is gone

  // The velocity that keeps it in the system, in galaxy units, from its place there.
  Vec2d captureVelocity(const Civ& civ, Vec2d place) const;

  struct Losses {
    bool colony = false;  // of the player's was hit
    double science = 0;   // learned
  };
};
RogueArrival rollRogueArrival(const Civ& civ, std::string_view rogue, int sys);
RogueArrival::Losses strike(Civ& civ, const RogueArrival& arrival);
Bulletin tell(const Civ& civ, const RogueArrival& arrival, const RogueArrival::Losses& losses);
