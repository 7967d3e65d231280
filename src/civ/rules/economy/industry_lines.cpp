/*
 * Builds the lines of text on the industry of one world, reading the state and changing nothing.
 * Mining comes first, as a fixed line for inexhaustible worlds or as the dug share of each seam,
 * and is told whether or not a colony stands there. Pollution, focus and farms follow from the
 * colony, and are left out without one.
 */
#include "civ/rules/economy/industry_lines.h"

#include "civ/rules/civ.h"

static void seams(const Civ& civ, int sys, const std::string& world, int type,
                  std::vector<std::string>& lines) {
  if (!civ.worlds || !civ.mined.contains(Civ::key(sys, world))) return;
  const Worlds::Seams reserves = civ.worlds->reserves(sys, world, type);
  if (reserves == Worlds::Seams{}) return;
  std::string text = "Mined out: ";
  for (size_t i = 0; i < reserves.size(); ++i) {
    // An empty reserve has to be tested before the share, since leftOf gives 0 for it too and the
    // line would say "all". With 0.4 left, the share shown is 0.6.
    const double left = civ.leftOf(sys, world, reserves, i);
    text += (i ? "  ·  " : "") + std::string(Materials::CLASS_NAMES[i + Materials::STRUCTURALS]) + " " +
            (reserves[i] <= 1e-9 ? "none there"
             : left >= 1         ? "none"
             : left <= 0         ? "all"
                                 : Materials::fmtShare(1 - left));
  }
  lines.push_back(std::move(text));
  // Below 5% left the line already shows, before leftOf rounds the seam down to 0 at 1%.
  if (sys != civ.homeSys && civ.worlds->world(sys, world, type).rich && reserves[0] > 1e-9 &&
      civ.leftOf(sys, world, reserves, 0) < 0.05)
    lines.push_back("Deep veins: mines here keep a fifth of their first yield");
}

std::vector<std::string> industryLines(const Civ& civ, int sys, const std::string& world, int type) {
  std::vector<std::string> lines;
  if (civ.inexhaustible(sys, world))
    lines.push_back("Mining: never runs out · mines here stop at level 3");
  else
    seams(civ, sys, world, type, lines);
  const Colony* c = civ.colony(sys, world);
  if (!c) return lines;
  for (std::string line : {civ.polLine(*c), civ.focusLine(*c)})
    if (!line.empty()) lines.push_back(std::move(line));
  if (c->farmLevel > 0 && !civ.robotic())
    lines.push_back(c->type == World::BIO
                        ? "Open farms · rich soil, but pollution reaches them"
                        : "Hydroponic farms · sealed from pollution, the same yield on any world");
  return lines;
}
