/*
 * Applies a star's explosion: strike wipes out the colonies and craft in its system, weakens and
 * darkens the neighbours and records the day in civ.novae, and tell turns the counted losses into
 * news.
 */
#include "civ/rules/events/supernova.h"

#include <algorithm>

#include "civ/rules/civ.h"
#include "civ/rules/events/havoc.h"
#include "civ/rules/words.h"

static void remember(Civ& civ, int sys) {
  // A star that already has an entry gets it overwritten, so none is listed twice here. Day 12 is
  // stored as -13; the extra 1 makes even day 0 negative.
  const auto entry = std::ranges::find(civ.novae, sys, &std::pair<int, double>::first);
  if (entry != civ.novae.end())
    entry->second = explodedOn(civ.day);
  else
    civ.novae.emplace_back(sys, explodedOn(civ.day));
}

Supernova::Losses strike(Civ& civ, const Supernova& nova) {
  Supernova::Losses losses;
  if (!civ.inGalaxy(nova.sys)) return losses;
  const auto there = [&nova](const auto& colony) { return colony.sys == nova.sys; };
  losses.colonies = int(std::erase_if(civ.colonies, there));
  losses.others = int(std::erase_if(civ.rivalColonies, there));
  losses.craft = Havoc::loseCraft(civ, nova.sys);
  Havoc::abandon(civ, nova.sys);
  for (const int next : civ.galaxy->neighbours(nova.sys)) {
    // The exploding star must not count as its own neighbour, or it would be thinned and darkened
    // after it was emptied.
    if (next == nova.sys) continue;
    losses.hurt += Havoc::thinPlayer(civ, next, 0.9);
    Havoc::darken(civ, next, 25);
  }
  remember(civ, nova.sys);
  return losses;
}

Bulletin tell(const Civ& civ, const Supernova& nova, const Supernova::Losses& l) {
  constexpr MapGlow GLOW{.color = 0xFFCFE6FF, .size = 70, .life = 30};
  const std::string ours = l.colonies + l.craft ? "You lost " + count(l.colonies, "colony", "colonies") +
                                                      " and " + std::to_string(l.craft) + " craft."
                                                : "None of your people were there.";
  const std::string theirs =
      l.others ? " " + count(l.others, "world") + " of other peoples died with it." : "";
  return {nova.sys, "GALAXY NEWS · SUPERNOVA!",
          civ.systemName(nova.sys) + " has exploded, outshining every star in the galaxy. " + ours + theirs +
              (l.hurt ? " The blast wave hurt colonies in neighbouring systems." : "") +
              " A pulsar remains inside a glowing new nebula, its scorched worlds rich in exotic matter.",
          GLOW};
}
