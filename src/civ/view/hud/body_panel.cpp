/*
 * Builds the selected body's panel and draws it upwards from the bottom edge of the screen. draw()
 * has describe() clear and refill the lines, buttons and zones, then arranges the buttons and
 * wraps the text, because the panel's height depends on both. The bar of zones travels through the
 * same list of rows as the text, as a row without words. Measuring depends on the text size last
 * set in the kit's shared paint, so the size is set before a text is measured or wrapped.
 */
#include "civ/view/hud/body_panel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <span>
#include <utility>

#include "civ/view/civ_view.h"
#include "civ/view/commands.h"
#include "civ/view/hud/hud.h"
#include "civ/view/launch/aim.h"

namespace {

// Sizes in interface units.
constexpr float LINE = 17, TEXT = 11.5f, SMALL_TEXT = 10.5f, BUTTON = 42, GAP = 6, HEAD = 62;

constexpr std::array<Argb, 3> ZONE_COLORS{0xFF1E4A7A, 0xFF2F6B35, 0xFF6B625A};

struct Row {
  std::string text;  // empty: the bar of zones
  Argb color = 0;
  float size = TEXT;
};

// How many items stand in each row when they are laid in order into rows of this width.
std::vector<size_t> fill(const std::vector<float>& widths, float room, float gap) {
  std::vector<size_t> rows;
  // Infinity makes the first item open a row, so rows.back() exists. An item wider than the room
  // gets a row to itself. Widths 40, 40, 40 with gap 6 in a room of 100 give rows of 2 and 1.
  float x = INFINITY;
  for (const float width : widths) {
    if (x + width > room) rows.push_back(0), x = 0;
    ++rows.back();
    x += width + gap;
  }
  return rows;
}

// As few rows as possible, and those about as long as each other.
std::vector<size_t> balance(const std::vector<float>& widths, float room, float gap) {
  std::vector<size_t> rows = fill(widths, room, gap);
  // The widths must not be empty; arrange() returns earlier when there are no actions.
  const float widest = *std::ranges::max_element(widths);
  // Narrows the room by 5% a step and keeps the last layout that needs no extra row. Four widths
  // of 40 with gap 6 in a room of 140 start as 3 and 1; at about 126 they become 2 and 2, and the
  // step that would need four rows ends the search.
  for (float narrow = room; narrow >= widest; narrow *= 0.95f) {
    std::vector<size_t> next = fill(widths, narrow, gap);
    if (next.size() > rows.size()) break;
    rows = std::move(next);
  }
  return rows;
}

}  // namespace

void BodyPanel::line(std::string_view text, Argb color) {
  std::string reworded;
  // Copied into a string of its own while `reworded` is still alive.
  lines.push_back({std::string(Civ::say(view.civ().species, text, reworded)), color});
}

void BodyPanel::action(int id, Icon::Id icon, std::string label, bool enabled) {
  actions.push_back({id, icon, std::move(label), enabled});
}

void BodyPanel::describe(const BodyPtr& body) {
  lines.clear();
  actions.clear();
  zones.reset();
  // The body doesn't own its craft: if that is gone, lock() gives null and the body is described
  // as a natural one.
  const Civ::CraftPtr craft = body->craftKind ? body->craft.lock() : nullptr;
  if (craft) {
    describeCraft(body, craft);
  } else {
    describeNature(body);
  }
}

// A text that would have to shrink too much takes several rows, as long as the panel has room for them.
static std::vector<Row> write(const BodyPanel& panel, UiKit& kit, float room, bool wrapped) {
  const float dp = kit.density;
  std::vector<Row> rows;
  for (size_t i = 0; i < panel.lines.size(); ++i) {
    const BodyPanel::Line& line = panel.lines[i];
    // Compared with the index of the line about to be written, so the bar lands directly above it
    // and takes up one row.
    if (panel.zones && panel.zones->line == i) rows.emplace_back();
    kit.textPaint.textSize = SMALL_TEXT * dp;
    // Measured at the small size. In a room of 300, a line of up to 330 stays on one row and
    // label() is given the room to fit it into; a longer one is wrapped.
    if (!wrapped || kit.textPaint.measureText(line.text) <= 1.1f * room) {
      rows.push_back({line.text, line.color});
      continue;
    }
    for (std::string& part : kit.wrap(line.text, room))
      rows.push_back({std::move(part), line.color, SMALL_TEXT});
  }
  return rows;
}

void BodyPanel::draw(Sheet& sheet) {
  SimView& sim = view.sim;
  const BodyPtr body = sim.selected;
  // Must come first: arrange() reads the actions and write() the lines and zones that this fills.
  describe(body);

  const float dp = sim.density, w = float(sim.width), bottom = float(sim.height) - 8 * dp;
  // With a side width the panel stands at the right edge; without one it is centred and at most
  // 640 units wide.
  const float side = view.hud->sideWidth;
  const float width = side > 0 ? side : std::min(w - 16 * dp, 640 * dp);
  const float left = side > 0 ? w - 8 * dp - width : (w - width) / 2, right = left + width;
  const float x = left + 14 * dp, room = width - 28 * dp;

  const ActionRows buttons = arrange(room);
  const float frame = HEAD * dp + float(buttons.counts.size()) * (BUTTON + GAP) * dp;
  const float space = bottom - sim.topBarH - 8 * dp - frame;
  std::vector<Row> rows = write(*this, sim, room, true);
  // Too many rows for the space: go back to one row for each line. If even those don't fit, the
  // step below shrinks. With 170 units of space, 10 rows keep the full 17, and 12 rows get about
  // 14.2 each.
  if (float(rows.size()) * LINE * dp > space) rows = write(*this, sim, room, false);
  const float step = std::min(LINE * dp, space / float(std::max<size_t>(rows.size(), 1)));

  const float top = bottom - frame - float(rows.size()) * step;
  sim.hud.panelRect = {left, top, right, bottom};
  sim.panel(sheet, sim.hud.panelRect, 0xE60B1020, 18 * dp);
  sim.btn(0, Kind::PLATE, Icon::NONE, {}, false, sim.hud.panelRect);
  const auto corner = [&](int id, Icon::Id icon, bool on, float end) {
    sim.btn(id, Kind::ROUND, icon, {}, on, end - 34 * dp, top + 8 * dp, end, top + 42 * dp);
  };
  corner(Cmd::PANEL_CLOSE, Icon::CROSS, false, right - 10 * dp);
  corner(Cmd::PANEL_FOLLOW, Icon::CROSSHAIR, sim.camera.follow, right - 48 * dp);
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, body->name, x, top + 30 * dp, right - 96 * dp - x, 17 * dp, 0xFFFFFFFF, true);
  sim.label(sheet, kind, x, top + 46 * dp, right - 96 * dp - x, 11 * dp, kindColor);

  float y = top + 63 * dp;
  for (const Row& row : rows) {
    // A row without text means the bar, and drawZones() then reads `zones`, so a line's own text
    // must not be empty.
    if (row.text.empty()) {
      drawZones(sheet, {x, y - 0.62f * step, x + room, y + 0.2f * step});
    } else {
      sim.label(sheet, row.text, x, y, room, row.size * dp, row.color);
    }
    y += step;
  }
  // The first baseline is 63 units below the top and the frame counts 62 for the head, so stepping
  // back 8 leaves 13 units under the last row of buttons.
  placeActions(buttons, x, y - 8 * dp, room);
}

BodyPanel::ActionRows BodyPanel::arrange(float room) const {
  ActionRows rows;
  if (actions.empty()) return rows;
  const float dp = view.sim.density;
  view.sim.textPaint.textSize = SMALL_TEXT * dp;
  for (const Action& a : actions) {
    const float label = view.sim.textPaint.measureText(a.label);
    // The label plus about 42.5 units for the icon and the margins. The cap at the room lets every
    // button fit a row, which balance() needs in order to start.
    rows.widths.push_back(std::min(room, label + (0.44f * BUTTON + 24) * dp));
  }
  rows.counts = balance(rows.widths, room, GAP * dp);
  return rows;
}

// The buttons of a row are alike, unless one of them needs more than its share.
void BodyPanel::placeActions(const ActionRows& rows, float left, float y, float room) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  size_t next = 0;
  for (const size_t count : rows.counts) {
    // `next` is still the first action of this row here; the inner loop then advances it in step
    // with the widths.
    const std::span<const float> widths(rows.widths.data() + next, count);
    const float free = room - float(count - 1) * GAP * dp, even = free / float(count);
    const bool alike = std::ranges::max(widths) <= even;
    // In a room of 300, two buttons share 294 after the gap, so 147 each. Widths of 100 and 120
    // both become 147. Widths of 100 and 180 can't be alike, so each gets half of the 14 left
    // over: 107 and 187.
    const float spare = (free - std::accumulate(widths.begin(), widths.end(), 0.0f)) / float(count);
    float x = left;
    for (const float width : widths) {
      const Action& a = actions[next++];
      const float end = x + (alike ? even : width + spare);
      const bool aiming = a.id == Cmd::AIM_CANCEL;
      sim.btn(a.id, Kind::PILL, a.icon, a.label, aiming, x, y, end, y + BUTTON * dp).disabled = !a.enabled;
      x = end + GAP * dp;
    }
    y += (BUTTON + GAP) * dp;
  }
}

void BodyPanel::drawZones(Sheet& sheet, const RectF& bar) const {
  SimView& sim = view.sim;
  const float dp = sim.density;
  Paint& fill = sim.fillPaint;
  float x = bar.left;
  for (size_t z = 0; z < zones->share.size(); ++z) {
    const float w = float(zones->share[z]) * bar.width();
    // A zone under half a pixel is skipped without moving x, so the next one starts in its place.
    if (w < 0.5f) continue;
    const float end = x + w, a = x + float(zones->usedA[z]) * w;
    // The second people's part begins where the first one's ends and is cut off at the zone's end.
    // In a zone 200 wide, uses of 0.3 and 0.2 cover 0 to 60 and 60 to 100; the rest keeps the
    // zone's colour.
    const float b = std::min(end, a + float(zones->usedB[z]) * w);
    const auto part = [&](float from, float to, Argb color) {
      fill.color = color;
      if (to > from) sheet.drawRect(from, bar.top, to, bar.bottom, fill);
    };
    part(x, end, ZONE_COLORS[z]);
    part(x, a, Color::withAlpha(zones->colorA, 0xC0));
    part(a, b, Color::withAlpha(zones->colorB, 0xC0));

    const std::string label =
        std::string(Civ::ZONE_NAMES[z]) + " " + Civ::fixed(Civ::halfUp(100 * zones->share[z]), 0) + "%";
    sim.textPaint.textSize = 9.5f * dp;
    // A zone too narrow for its label, with 6 units to spare, goes without one.
    if (const float width = sim.textPaint.measureText(label); width < w - 6 * dp) {
      const float baseline = bar.bottom - (bar.height() - 0.72f * 9.5f * dp) / 2;
      // The bar may be of any colour, and of several under one word.
      fill.color = 0x99000000;
      sheet.drawRoundRect({x + dp, bar.top + dp, x + width + 7 * dp, bar.bottom - dp}, 3 * dp, 3 * dp, fill);
      sim.label(sheet, label, x + 4 * dp, baseline, w, 9.5f * dp, 0xF0FFFFFF);
    }
    x = end;
  }
  sim.outline(sheet, bar, 0x66FFFFFF, 0, dp);
}
