// A frame of the technology atlas: what moves by itself, its controls, its header and the card of the
// selected technology.
#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>

#include "civ/view/commands.h"
#include "civ/view/research/tech_tree_map.h"
#include "civ/view/research/tech_tree_map_card.h"
#include "ui/theme.h"

using Point = TechTreeLayout::Point;

struct AtlasHeader {
  const TechTreeMap& map;
  Sheet& sheet;
  UiKit& kit = map.kit;
  AtlasArt& art = map.art;
  const float dp = kit.density;

  void drawHeader() {
    const float w = float(kit.width), height = map.headerHeight;
    kit.btn(0, Kind::PLATE, Icon::NONE, {}, false, 0, 0, w, height);
    kit.fillPaint.color = 0xF0101527;
    sheet.drawRect(0, 0, w, height, kit.fillPaint);
    art.text(sheet, Paint::LEFT, "TECHNOLOGY ATLAS", 16 * dp, 25 * dp, 18 * dp, 0xFFFFFFFF, true);
    if (map.hint.empty()) {
      art.text(sheet, Paint::LEFT, "Drag to pan / Pinch or scroll to zoom", 16 * dp, 44 * dp, 10 * dp,
               0xFF9EABD0);
      if (w >= 940 * dp) drawLegend(w < 1160 * dp);
    } else {
      kit.textPaint.textAlign = Paint::LEFT;
      // The hint stops short of the buttons: on a wide screen they begin 390 + 120 = 510 dp from
      // the right, on a narrow one only Close, 84 dp, shares its height.
      kit.label(sheet, map.hint, 16 * dp, 44 * dp, w - (map.wide() ? 536 : 108) * dp, 11.5f * dp, Tone::INFO,
                true);
    }
    drawHeaderButtons();
    drawTabs(height - 40 * dp);
  }

  void drawHeaderButtons() {
    struct Entry {
      int id;
      std::string_view label;
      float right, width, narrow;  // from the screen's right edge; narrow: width in a row of its own
    };
    static constexpr Entry ENTRIES[] = {
        {Cmd::ATLAS_ZOOM_OUT, "-", 233, 52, 44},
        {Cmd::ATLAS_ZOOM_IN, "+", 175, 52, 44},
        {Cmd::ATLAS_CENTER, "Center", 90, 79, 64},
        {Cmd::ATLAS_RECOMMENDED, "Recommended", 390, 120, 96},
        {Cmd::ATLAS_DOCTRINES, "Doctrines", 293, 90, 72},
    };
    const float w = float(kit.width), high = 39 * dp;
    art.button(sheet, Cmd::ATLAS_CLOSE, "Close", {w - 84 * dp, 7 * dp, w - 8 * dp, 7 * dp + high});
    float x = 8 * dp;
    for (const Entry& e : ENTRIES) {
      if (map.wide()) {
        const float right = w - e.right * dp;
        art.button(sheet, e.id, e.label, {right - e.width * dp, 7 * dp, right, 7 * dp + high});
      } else {
        // The narrow widths add up to 320, and 40 dp go to two margins of 8 and four gaps of 6, so
        // the five buttons fill the row at any width.
        const float width = e.narrow * (w - 40 * dp) / 320;
        art.button(sheet, e.id, e.label, {x, 53 * dp, x + width, 53 * dp + high});
        x += width + 6 * dp;
      }
    }
  }

  void drawTabs(float top) {
    constexpr int RESEARCH = 3;
    const auto tabs = map.host.tabs();
    // One gap is added before dividing because the last tab has none after it; the tabs then end
    // exactly 8 dp from the right edge.
    const float gap = 5 * dp, step = (float(kit.width) - 16 * dp + gap) / float(tabs.size());
    for (int i = 0; i < int(tabs.size()); ++i) {
      const float x = 8 * dp + float(i) * step;
      art.button(sheet, Cmd::CIV_TAB + i, tabs[size_t(i)], {x, top, x + step - gap, top + 34 * dp},
                 i == RESEARCH);
    }
  }

  void drawLegend(bool narrow) {
    const float from = narrow ? 212 : 230, step = narrow ? 80 : 112;
    for (int branch = 0; branch < Tech::BRANCHES; ++branch) {
      // Three to a row: branch 4 falls in column 1 of the second row, at 230 + 112 = 342 dp across
      // and 37 dp down in the wide form.
      const float x = (from + step * float(branch % 3)) * dp, y = (17 + 20 * float(branch / 3)) * dp;
      kit.fillPaint.color = AtlasArt::COLORS[size_t(branch)];
      sheet.drawCircle(x, y, 4 * dp, kit.fillPaint);
      art.text(sheet, Paint::LEFT, Civ::BRANCH_NAMES[size_t(branch)], x + 11 * dp, y + 3 * dp, 10 * dp,
               0xFFE0E6FA);
    }
  }
};

bool TechTreeMap::wide() const { return float(kit.width) >= 760 * kit.density; }

void TechTreeMap::prepare(const Civ& civ) {
  // The layout belongs to one species and must be renewed before anything here reads it. The least
  // zoom is found again each frame, and a zoom left below it is raised.
  if (layout.species != civ.species) layout = TechTreeLayout(civ.species);
  headerHeight = (wide() ? 97 : 142) * kit.density;
  minZoom = wholeZoom();
  zoom = std::max(zoom, minZoom);
  glide();
  nodes.clear();
  for (const Tech& tech : Civ::TECHS) {
    if (layout.isNode(civ, tech)) nodes.push_back(tech.id);
  }
  ++frame;
}

// Moves each technology's light towards its progress, 1 when known and the finished share while in
// a slot. With 4 of 10 days left the goal is 0.6.
void TechTreeMap::ease(const Civ& civ) {
  constexpr float STEP = 0.025f;
  for (const Tech& tech : Civ::TECHS) {
    float progress = civ.has(tech.id) ? 1 : 0;
    if (const int slot = progress > 0 ? -1 : civ.slotOf(tech.id); slot >= 0) {
      // The floor of 0.01 days keeps a research time of zero from dividing by zero.
      const double left = civ.slotLeft[size_t(slot)] / std::max(civ.myResearchDays(tech), 0.01);
      progress = float(std::clamp(1 - left, 0.0, 1.0));
    }
    float& now = light[size_t(tech.id)];
    // A negative light has not been set yet and jumps straight to its goal, so the atlas does not
    // open by fading in. Otherwise 2.5% of the gap closes per frame, half of it in about 28
    // frames.
    now = now < 0 ? progress : now + (progress - now) * STEP;
  }
}

void TechTreeMap::layOut(Sheet& sheet, const Civ& civ) {
  prepare(civ);
  ease(civ);
  std::optional<TechCard> card;
  if (selected >= 0)
    card.emplace(kit, civ, Civ::TECHS[size_t(selected)], float(kit.height) - headerHeight - 16 * kit.density);
  cardHeight = card ? card->height : 0;
  // The request is cleared even when there is no card. It waits until the card's height is stored,
  // since the card covers part of the map the selection has to come into.
  if (std::exchange(bringSelected, false) && card) {
    const Point way = wayIntoView(selectedTarget());
    glideX = way.x;
    glideY = way.y;
  }
  // From back to front: nodes first, then the header and the card, which can both lie over them.
  addNodes();
  AtlasHeader{*this, sheet}.drawHeader();
  if (card) card->draw(sheet, art);
}

void TechTreeMap::addNodes() {
  const float r = nodeRadius();
  const auto add = [&](int id, Point p) {
    // Nodes wholly off the screen or behind the header get no target. The others get a square as
    // wide as their disc, with the technology's number added to the command.
    if (p.x + r < 0 || p.x - r > float(kit.width) || p.y + r < headerHeight || p.y - r > float(kit.height))
      return;
    kit.btn(id, Kind::HIT_ONLY, Icon::NONE, {}, false, p.x - r, p.y - r, p.x + r, p.y + r);
  };
  for (const int tech : nodes) add(Cmd::ATLAS_TECH + tech, at(layout.nodes[size_t(tech)]));
  add(Cmd::ATLAS_HUB, centre());
}
