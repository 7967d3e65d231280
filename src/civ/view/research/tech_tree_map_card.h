// The card of the selected technology: what it brings, what it still takes, and the buttons to start it.
#pragma once

#include <string>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/view/research/tech_tree_map_art.h"

class TechCard {
 public:
  struct Requirement {
    bool met;
    std::string text;
  };
  static std::vector<Requirement> requirements(const Civ& civ, const Tech& tech);
  static std::string name(const Civ& civ, const Tech& tech);  // with its level in a family

  TechCard(UiKit& kit, const Civ& civ, const Tech& tech, float mostHeight);
  void draw(Sheet& sheet, AtlasArt& art) const;

  float width = 0, height = 0;

 private:
  void drawButtons(Sheet& sheet, AtlasArt& art, const RectF& card) const;

  UiKit& kit;
  const Civ& civ;
  const Tech& tech;
  std::vector<std::string> description;
  std::vector<Requirement> rows;
};
