// The card at the foot of the galaxy map: the selected star with what the player can do there, or the whole
// civilization while none is selected. Further commands stand beside or above it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "civ/model/rules.h"
#include "civ/view/map/star_card_facts.h"
#include "ui/icons.h"
#include "ui/sheet.h"

class CivView;

class StarCard {
 public:
  explicit StarCard(CivView& view) : facts(view), view(view) {}

  void build();  // sets the card's place and registers its buttons
  void draw(Sheet& sheet);
  bool onUi(int id);
  std::string_view route(const Galaxy::StarSys& sys) const {
    return content.star == &sys ? std::string_view(content.route) : std::string_view();
  }

  StarFacts facts;
  int satKind = CivRules::SURVEY_SATELLITE;  // that star bases send

 private:
  struct Command {
    int id = 0;
    Icon::Id icon = Icon::NONE;
    std::string label;
    bool enabled = true, active = false;
    float width = 0;  // in the card's own top row
  };
  struct Row {
    Command left;
    Command right;  // id 0: none
    bool wide = false;
  };
  // What the card says, renewed a few times a second: much of it takes searches over the lanes.
  struct Content {
    const Galaxy::StarSys* star = nullptr;
    int64_t game = -1;
    int frame = 0;
    std::string route;  // continues the star's own line about the way there
    StarFacts::Line status;
    std::vector<StarFacts::Line> lines;
    std::vector<Command> top;  // from the right
    Command visit, starship;
    std::vector<Row> more;  // from the bottom up, outside the card
  };

  void renew();
  void starCommands(const Galaxy::StarSys& sys);
  void telescopeRow(const Galaxy::StarSys* sys);
  void gateRow(const Galaxy::StarSys& sys);
  void baseRows(const Galaxy::StarSys& sys);
  void hazardRow(const Galaxy::StarSys& sys);
  void place(const Command& command, const RectF& bounds);
  void hubButtons();
  float placeRows(const RectF& card);  // the upper edge of what covers the map
  void keepStarInSight(float bottom);

  std::string setGatePolicy(const Galaxy::StarSys& sys);

  CivView& view;
  Content content;
  std::vector<RectF> plates;  // under the commands outside the card
  const Galaxy::StarSys* shown = nullptr;
  int shownAt = 0;      // frame
  int glideFrames = 0;  // left, to move the selected star out from under the card
};
