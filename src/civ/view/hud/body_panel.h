// The panel of the selected body: lines that say what it is and what goes on there, and buttons for what can
// be done. It is written anew in every frame.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/civ.h"
#include "ui/icons.h"
#include "ui/sheet.h"
#include "ui/theme.h"
#include "world/bodies/body.h"

class CivView;

class BodyPanel {
 public:
  struct Line {
    std::string text;
    Argb color;
  };
  struct Action {
    int id;
    Icon::Id icon;
    std::string label;
    bool enabled = true;
  };
  // How a world's surface divides, and which share of each zone its one or two peoples use.
  struct Zones {
    Civ::Zones share{}, usedA{}, usedB{};
    Argb colorA = 0, colorB = 0;
    size_t line = 0;  // it stands above
  };

  explicit BodyPanel(CivView& view) : view(view) {}

  void draw(Sheet& sheet);                       // of the selected body
  void describe(const BodyPtr& body);            // fills what follows
  void line(std::string_view text, Argb color);  // in the words of the player's species
  void action(int id, Icon::Id icon, std::string label, bool enabled = true);

  std::string kind;
  Argb kindColor = 0;
  std::vector<Line> lines;
  std::vector<Action> actions;
  std::optional<Zones> zones;

 private:
  void describeCraft(const BodyPtr& body, const Civ::CraftPtr& craft);
  void describeNature(const BodyPtr& body);
  // The buttons in order, how many stand in each row, and how wide each must be.
  struct ActionRows {
    std::vector<size_t> counts;
    std::vector<float> widths;
  };
  ActionRows arrange(float room) const;
  void placeActions(const ActionRows& rows, float left, float y, float room) const;
  void drawZones(Sheet& sheet, const RectF& bar) const;

  CivView& view;
};
