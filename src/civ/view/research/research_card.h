// A technology as a row of the research pages: what it brings, what it still needs, and the button that
// starts it.
#pragma once

#include <string_view>

#include "civ/model/rules.h"
#include "gfx/color.h"

class CivView;

struct ResearchBadge {
  std::string_view text;  // empty: none
  Argb color = 0;
};

void drawResearchCard(CivView& view, const CivRules::Tech& tech, ResearchBadge badge = {});
