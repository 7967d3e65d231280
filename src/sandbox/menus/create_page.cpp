/*
 * Lets the player set up a new galaxy and see it before it is made. The choices live in
 * sim.newGalaxy, not in the page: layOut builds the controls and the preview from them, while
 * command and slide change them. Settings that shape the galaxy lead to renewPreview, which
 * generates it anew. A slider only marks the preview stale while it moves, and slid generates once
 * at the end. Species, map knowledge and other civilizations take no part in the generation, so
 * they leave the preview as it is.
 */
#include "sandbox/menus/create_page.h"

#include <algorithm>
#include <cmath>

#include "civ/rules/civ.h"
#include "civ/rules/words.h"
#include "sandbox/map/galaxy_art.h"
#include "sandbox/menus/title.h"
#include "sandbox/menus/title_galaxy.h"
#include "store/text.h"
#include "ui/command_ids.h"
#include "ui/theme.h"
#include "world/catalogue/hazard.h"

namespace {

constexpr size_t LONGEST_NAME = 40;
// These must equal the number of rows that Rows::galaxy and Rows::civilization lay out, because
// layOut works out the row height and the place of the button from them before any row exists.
constexpr int GALAXY_ROWS = 7, CIV_ROWS = 3;

int64_t newSeed() { return 1 + Random::unseeded().nextInt(999999); }

std::string newName() {
  Random rng = Random::unseeded();
  return Galaxy::randomName(rng);
}

// The step is a percentage of the stars, and adding 0.5 before floor rounds to the nearest: 250
// stars at a step of 3 make 7.5, shown as 8.
std::string hazardText(const NewGalaxy& s) {
  std::string text(Galaxy::HAZ_NAMES[size_t(s.hazard)]);
  if (s.hazard == 0) return text;
  const float count = float(s.stars * Galaxy::HAZ_STEPS[size_t(s.hazard)]) / 100;
  return text + " · " + std::to_string(int(std::floor(count + 0.5f)));
}

// The settings, one below the other: a caption, and what changes it.
struct Rows {
  SimView& sim;
  // y is the top of the current row. caption leaves it alone and the control after it moves it
  // down, so a row is always caption first, then one of dice, choice or slider.
  float left, right, y, height;
  // These are worked out from the members above them, so the order of declaration matters.
  // Captions take 30% of the width up to 104 dp: 90 dp of a 300 dp column, but 104 of a 560 dp
  // one.
  const float dp = sim.density;
  const float labels = std::min(0.3f * (right - left), 104 * dp), from = left + labels + 6 * dp;

  void caption(std::string_view name, std::string_view value) {
    sim.btn(0, Kind::ROW_LABEL, Icon::NONE, name, false, left, y, left + labels, y + height).sub = value;
  }
  // Ends a row whose field was placed directly and did not move y. That field stops 46 dp short of
  // the right edge, which leaves 40 dp for this button and a gap of 6.
  void dice(int id) {
    const float middle = y + height / 2;
    sim.btn(id, Kind::ROUND, Icon::SYSTEM, {}, false, right - 40 * dp, middle - 20 * dp, right,
            middle + 20 * dp);
    y += height;
  }
  void choice(int less, int more, std::string_view value) {
    sim.selector(less, more, value, {}, from, y, right, y + height);
    y += height;
  }
  void slider(int id, float value) {
    sim.btn(id, Kind::SLIDER, Icon::NONE, {}, false, from, y, right, y + height).value = value;
    y += height;
  }

  void galaxy(const NewGalaxy& s) {
    caption("NAME", {});
    sim.btn(Cmd::GALAXY_NAME, Kind::FIELD, Icon::NONE, s.name, false, from, y + 5 * dp, right - 46 * dp,
            y + height - 5 * dp);
    dice(Cmd::GALAXY_NAME_DICE);
    caption("SHAPE", {});
    choice(Cmd::GALAXY_TYPE_PREV, Cmd::GALAXY_TYPE_NEXT, Galaxy::TYPE_NAMES[size_t(s.type)]);
    caption("STARS", std::to_string(s.stars));
    // Maps 50 to 2000 stars onto 0 to 1, so 1025 stars put the slider in the middle.
    // CreatePage::slide holds the reverse, and the two must change together.
    slider(Cmd::STARS_SLIDER, float(s.stars - 50) / 1950);
    caption("LIFE", std::to_string(s.lifePercent) + "%");
    slider(Cmd::LIFE_SLIDER, float(s.lifePercent) / 100);
    caption("HYPERLANES", {});
    choice(Cmd::LANES_PREV, Cmd::LANES_NEXT, Galaxy::LANE_NAMES[size_t(s.lanes)]);
    caption("SEED", {});
    sim.btn(0, Kind::VALUE, Icon::NONE, "#" + std::to_string(s.seed), false, from, y, right - 46 * dp,
            y + height);
    dice(Cmd::SEED_DICE);
    caption("HAZARD STARS", s.hazard ? "off the lanes" : "none");
    choice(Cmd::HAZARD_PREV, Cmd::HAZARD_NEXT, hazardText(s));
  }

  void civilization(const NewGalaxy& s) {
    constexpr std::array<std::string_view, 3> DWELLERS{"ocean dwellers", "land dwellers", "rock dwellers"};
    caption("SPECIES", DWELLERS[size_t(s.species)]);
    choice(Cmd::SPECIES_PREV, Cmd::SPECIES_NEXT, Civ::SPECIES_NAMES[size_t(s.species)]);
    caption("MAP", s.revealMap ? "all known" : "fog of war");
    choice(Cmd::REVEAL_MAP_OFF, Cmd::REVEAL_MAP_ON, s.revealMap ? "Reveal whole map" : "Explore");
    caption("OTHER CIVS", s.computerCivs ? "computer-run" : "players only");
    choice(Cmd::OTHER_CIVS_PREV, Cmd::OTHER_CIVS_NEXT, s.computerCivs ? "Computer civilizations" : "None");
  }
};

}  // namespace

void SimView::openCreate() { screens.open<CreatePage>(*this); }

CreatePage::CreatePage(SimView& sim) : Menu(sim) {
  NewGalaxy& s = sim.newGalaxy;
  const bool atTitle = sim.screens.find<TitleMenu>();
  s.creative = !atTitle && !sim.game.civ;
  if (!atTitle) sim.saveGame();
  s.name = newName();
  s.seed = newSeed();
  if (atTitle) {  // the galaxy behind the title is the one on offer
    s.name = sim.titleGalaxy->name;
    s.seed = sim.titleGalaxy->seed;
    s.type = sim.titleGalaxy->type;
  }
  s.renewPreview();
}

// Has to run after any change to the values passed here, or the preview shows a galaxy other than
// the one set. Lanes and hazard share one argument, packed by lanesArg.
void NewGalaxy::renewPreview() {
  preview = std::make_shared<Galaxy>(name, seed, type, stars, lifePercent,
                                     Galaxy::lanesArg(lanes, Galaxy::HAZ_STEPS[size_t(hazard)]));
  stale = false;
}

std::string CreatePage::previewStats() const {
  if (!sim.newGalaxy.preview) return {};
  if (sim.newGalaxy.stale) return "Release to update the preview";
  const Galaxy& galaxy = *sim.newGalaxy.preview;
  return std::to_string(galaxy.systems.size()) + " stars · " + count(galaxy.lifeCount, "living world") +
         " · " + count(galaxy.laneCount(), "lane");
}

void CreatePage::layOut() {
  top(sim.newGalaxy.creative ? "Creative Galaxy" : "Create Galaxy");
  // Taken after top has added its buttons, so that drawBtns below is given the index of the first
  // one added here.
  const int controls = sim.btnCount;
  const NewGalaxy& s = sim.newGalaxy;
  const float dp = sim.density, w = float(sim.width), h = float(sim.height);
  const int count = GALAXY_ROWS + (s.creative ? 0 : CIV_ROWS);
  const float upper = sim.topBarH + 6 * dp, bottom = h - 12 * dp, room = bottom - upper;
  const bool wide = sim.landscape();
  // Shares out what is left after the button and, on an upright screen, 132 dp for the preview.
  // With 10 rows, 700 dp of room give 50 dp each; 500 dp would give 30, which is raised to 38.
  const float row = std::clamp((room - 68 * dp - (wide ? 0 : 132 * dp)) / count, 38 * dp, 54 * dp);
  float button = 56 * dp, left, right, y;
  if (wide) {
    preview = {12 * dp, upper, w / 2 - 6 * dp, bottom};
    left = w / 2 + 6 * dp;
    right = w - 12 * dp;
    // Centres the settings beside the preview; the 0 keeps them from sliding up under the top bar
    // when they are taller than the room.
    y = upper + std::max(0.0f, (room - count * row - 6 * dp - button) / 2);
  } else {
    const float column = std::min(w - 24 * dp, 560 * dp);
    if (room < count * row + 190 * dp) button = 50 * dp;
    left = (w - column) / 2;
    right = left + column;
    // On an upright screen the settings sit at the bottom and the preview gets what remains above.
    // With 500 dp of room, 10 rows of 38 dp and a 50 dp button leave 64 dp, so a preview of 52 dp,
    // which is below 80 and dropped.
    y = std::max(upper, bottom - count * row - 6 * dp - button);
    preview = {12 * dp, upper, w - 12 * dp, y - 12 * dp};
    if (preview.height() < 80 * dp) preview.setEmpty();
  }

  Rows rows{sim, left, right, y, row};
  rows.galaxy(s);
  if (!s.creative) rows.civilization(s);

  // The rows have moved their own y past the last one, so the button follows them whether or not
  // the civilization rows were added.
  y = rows.y + 6 * dp;
  std::string stats = previewStats();
  if (const SaveSlot* oldest = sim.saves.nextToGo())
    stats += " · replaces " + oldest->name + ", your oldest save";
  sim.btn(Cmd::CREATE_GALAXY, Kind::ACTION, Icon::GALAXY, "Create Galaxy", true, left, y, right, y + button)
      .sub = stats;

  sim.drawBtns(sheet, controls);
  if (preview.isEmpty() || !s.preview) return;
  // The lambda holds only this, and drawPreview reads the rectangle and the galaxy when it runs,
  // so both must still be there then.
  sheet.art([this](Canvas& canvas) { drawPreview(canvas); });
  const float width = preview.width() - 28 * dp, x = preview.left + 14 * dp;
  sim.textPaint.textAlign = Paint::LEFT;
  sim.label(sheet, s.name, x, preview.top + 24 * dp, width, 15 * dp, 0xFFFFFFFF, true);
  sim.label(sheet, previewStats(), x, preview.bottom - 12 * dp, width, 11 * dp, VantrelTheme::GREEN);
}

// Paints from back to front: panel, dust, lanes, then stars, so that lanes never cover a star. The
// clip keeps all but the panel inside its rectangle until restore lifts it.
void CreatePage::drawPreview(Canvas& canvas) const {
  const RectF& r = preview;
  const Galaxy& galaxy = *sim.newGalaxy.preview;
  const float dp = sim.density;
  sim.panel(canvas, r, 0xCC060914, 18 * dp);
  canvas.save();
  canvas.clipRect(r);

  GalaxyArt::Plane plane;
  plane.x = double(r.centerX());
  plane.y = double(r.centerY());
  // Fits a radius of 1100 units times the galaxy's scale into 47% of the shorter side: with 200
  // pixels and a scale of 1, 94 pixels stand for 1100 units.
  plane.scale = 0.47 * double(std::min(r.width(), r.height())) / (galaxy.scale * 1100);
  plane.view = r;
  GalaxyArt art(canvas, sim.fillPaint, dp, sim.frameCount);
  art.dust(galaxy, plane, 0.6f * dp);
  std::vector<float> lines;
  for (size_t i = 0; i < galaxy.laneA.size(); ++i) {
    const auto a = plane.at(galaxy.systems[size_t(galaxy.laneA[i])]),
               b = plane.at(galaxy.systems[size_t(galaxy.laneB[i])]);
    // Each lane adds four numbers, its two ends, so one drawLines call covers them all.
    lines.insert(lines.end(), {a.x, a.y, b.x, b.y});
  }
  sim.fillPaint.style = Paint::STROKE;
  sim.fillPaint.strokeWidth = 0.7f * dp;
  sim.fillPaint.color = 0x408FB8FF;
  canvas.drawLines(lines, sim.fillPaint);
  sim.fillPaint.style = Paint::FILL;
  for (const auto& sys : galaxy.systems) {
    const auto p = plane.at(sys);
    // Tested before the kind of star, so a hazard star is always a small coloured dot and gets no
    // life ring.
    if (sys.hazardKind >= 0) {
      sim.fillPaint.color = sys.hazardKind == Hazard::MAGNETAR ? 0xCCB48CFF : 0x99FF6A4A;
      canvas.drawCircle(p.x, p.y, 1.1f * dp, sim.fillPaint);
    } else if (Star::isHole(sys.kind)) {
      art.hole(sys.kind == Star::SUPERMASSIVE, p, (sys.kind == Star::SUPERMASSIVE ? 4.5f : 2.2f) * dp);
    } else {
      art.dot(sys, p, 1.6f * dp);
      if (sys.life) art.lifeRing(p, 3.5f * dp, dp, 0xB07CFFB0);
    }
  }
  canvas.restore();
}

// Turns the slider's share into a stepped value: stars in tens from 50 to 2000, life in fives from
// 0 to 100. A share of 0.5 gives 97.5 steps, rounded to 98, so 1030 stars. Any id but STARS_SLIDER
// sets the life.
void CreatePage::slide(int id, float share) {
  NewGalaxy& s = sim.newGalaxy;
  const auto steps = [share](int count) { return int(std::floor(share * float(count) + 0.5f)); };
  int& value = id == Cmd::STARS_SLIDER ? s.stars : s.lifePercent;
  const int next = id == Cmd::STARS_SLIDER ? steps(195) * 10 + 50 : steps(20) * 5;
  // Once set, the mark stays until the preview is renewed, even if the slider returns to where it
  // began.
  s.stale |= value != next;
  value = next;
}

// Generating here rather than in slide means one new galaxy for a whole drag, and none if the
// value never changed.
void CreatePage::slid(int) {
  if (sim.newGalaxy.stale) sim.newGalaxy.renewPreview();
}

// A case that breaks changes the galaxy itself and falls through to renewPreview at the end; one
// that returns leaves the preview alone. A new setting has to pick the right way out.
bool CreatePage::command(int id) {
  NewGalaxy& s = sim.newGalaxy;
  // Adding the count before the remainder keeps a step back from going negative: from 0 of 4 it
  // gives 3. clamp below stops at the ends instead, for settings that run from less to more.
  const auto wrap = [](int value, int step, size_t count) {
    return (value + step + int(count)) % int(count);
  };
  const auto clamp = [](int value, int step, size_t count) {
    return std::clamp(value + step, 0, int(count) - 1);
  };
  switch (id) {
    case Cmd::GALAXY_NAME:
      // The reply may come after this call has returned, so it holds the settings in sim and not
      // the page. A blank answer keeps the old name, and a long one is cut to LONGEST_NAME.
      sim.host->editText("Galaxy name", s.name, [&s](const std::string& reply) {
        if (const auto name = trimmed(reply); !name.empty()) s.name = utf16Prefix(name, LONGEST_NAME);
        s.renewPreview();
      });
      return true;
    case Cmd::GALAXY_NAME_DICE: s.name = newName(); break;
    case Cmd::GALAXY_TYPE_PREV: s.type = wrap(s.type, -1, Galaxy::TYPE_NAMES.size()); break;
    case Cmd::GALAXY_TYPE_NEXT: s.type = wrap(s.type, 1, Galaxy::TYPE_NAMES.size()); break;
    case Cmd::LANES_PREV: s.lanes = clamp(s.lanes, -1, Galaxy::LANE_NAMES.size()); break;
    case Cmd::LANES_NEXT: s.lanes = clamp(s.lanes, 1, Galaxy::LANE_NAMES.size()); break;
    case Cmd::SEED_DICE: s.seed = newSeed(); break;
    case Cmd::HAZARD_PREV:
    case Cmd::HAZARD_NEXT:
      s.hazard = clamp(s.hazard, id == Cmd::HAZARD_NEXT ? 1 : -1, Galaxy::HAZ_STEPS.size());
      if (s.hazard > 0) {
        sim.toast("Hazard stars: " + std::to_string(Galaxy::HAZ_STEPS[size_t(s.hazard)]) +
                  "% of the stars are deadly, uninhabitable ones off the hyperlanes" +
                  (s.creative ? ""
                              : ". Reach them with hardened satellites from a star base, and mine them for "
                                "big rewards"));
      }
      break;
    case Cmd::SPECIES_PREV:
    case Cmd::SPECIES_NEXT:
      s.species = wrap(s.species, id == Cmd::SPECIES_NEXT ? 1 : -1, Civ::SPECIES_NAMES.size());
      sim.toast(std::string(Civ::SPECIES_NAMES[size_t(s.species)]) + ": " +
                std::string(Civ::SPECIES_DESC[size_t(s.species)]));
      return true;
    case Cmd::REVEAL_MAP_OFF:
    case Cmd::REVEAL_MAP_ON:
      // With only two values, both arrows do the same and flip it.
      s.revealMap = !s.revealMap;
      sim.toast(
          s.revealMap
              ? "Reveal whole map: every star's worlds and wonders are known from the start"
              : "Explore: you see every star, but its worlds stay unknown until sensors, telescopes or a "
                "visit chart them");
      return true;
    case Cmd::OTHER_CIVS_PREV:
    case Cmd::OTHER_CIVS_NEXT:
      s.computerCivs = !s.computerCivs;
      sim.toast(s.computerCivs
                    ? "Computer civilizations: peoples to meet, trade with and fight share the galaxy"
                    : "No computer civilizations: the galaxy belongs to you and the other players");
      return true;
    case Cmd::CREATE_GALAXY: sim.createGalaxy(); return true;
    default: return Menu::command(id);
  }
  s.renewPreview();
  return true;
}
