/*
 * Looks for things new to the guidebook in the place on view, and shows the collection as a
 * scrolling page of cards. Opening runs a scan first, so the page already counts what is in sight.
 * The page flattens the guide into a list of rows, measures each one and keeps them until the
 * game, the guide's revision or the column's width changes; drawing just walks that list. Scanning
 * and opening do nothing in a game without a guide, but the page reads the guide unchecked, so it
 * may only be opened where there is one.
 */
#include "sandbox/menus/guidebook.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "civ/rules/civ.h"
#include "civ/rules/words.h"
#include "sandbox/hud/powers_menu.h"
#include "store/number_text.h"
#include "ui/command_ids.h"
#include "ui/theme.h"
#include "world/catalogue/guide.h"
#include "world/catalogue/materials.h"
#include "world/catalogue/specials.h"
#include "world/catalogue/tags.h"

namespace {

std::string of(int found, size_t all) {
  return std::to_string(found) + " of " + std::to_string(all) + " found";
}

struct RowMaker {
  using Row = GuideRow;
  // Both are references, so a maker must not outlive the guide it reads or the rows it appends to.
  const Guide& guide;
  std::vector<Row>& rows;
  const bool civilization;

  void head(std::string_view title, std::string count = {}) {
    rows.push_back({Row::HEAD, Icon::NONE, std::string(title), std::move(count), {}, {}, 0});
  }
  void more(size_t left, std::string_view what) {
    // With nothing left there is no row, so a complete section ends with its last card.
    if (left)
      rows.push_back({Row::MORE, Icon::NONE, std::to_string(left) + std::string(what), {}, {}, {}, 0});
  }
  // A key that isn't found yet still takes a row, with its name withheld, so a section made of
  // plain cards shows its full length from the start.
  void card(const std::string& key, Icon::Id icon) {
    if (guide.find(key)) {
      rows.push_back(
          {Row::FOUND, icon, std::string(Guide::name(key)), Guide::desc(key), guide.foundLine(key), {}, 0});
    } else {
      rows.push_back({Row::UNKNOWN, icon, "???", "Not found yet", {}, {}, 0});
    }
  }
  void record(std::string_view title, Icon::Id icon, const Guide::Record& r, const std::string& value) {
    // A record without a holder gets no row, so the RECORDS head can stand alone.
    if (!r.holder.empty()) {
      rows.push_back({Row::FOUND, icon, std::string(title), r.holder + " · " + value, {}, {}, 0});
    }
  }

  void build() {
    head("THIS RUN", count(int(guide.places.size()), "place explored · ", "places explored · ") +
                         std::to_string(guide.entries.size()) + " entries");
    head("STARS", of(guide.count("s:"), Star::KIND_NAMES.size()));
    for (size_t k = 0; k < Star::KIND_NAMES.size(); ++k) card("s:" + std::to_string(k), Icon::STAR);
    head("PLANETS", of(guide.count("p:"), Body::P_NAMES.size()));
    for (size_t t = 0; t < Body::P_NAMES.size(); ++t)
      card("p:" + std::to_string(t), t == World::BIO     ? Icon::LEAF
                                     : t == World::COMET ? Icon::COMET
                                                         : Icon::PLANET);
    head("SPACE OBJECTS", of(guide.count("o:"), Guide::OBJECTS.size()));
    for (const auto& object : Guide::OBJECTS) {
      const bool comet = object.id.find("comet") != object.id.npos;
      card("o:" + std::string(object.id), object.id == "moon" ? Icon::MOON
                                          : comet             ? Icon::COMET
                                                              : Icon::ORBIT);
    }
    if (civilization) {
      // The 2 are the cards that have no number: m:tiers before the materials and m:rich after
      // them.
      head("MATERIALS", of(guide.count("m:"), Materials::KEYS + 2));
      card("m:tiers", Icon::PICKAXE);
      for (size_t i = 0; i < Materials::KEYS; ++i) card("m:" + std::to_string(i), Icon::PICKAXE);
      card("m:rich", Icon::PICKAXE);
    }

    // Lists just the entries already found and sums up the others in one line. With first 1, last
    // 6 and two found, the head says "2 of 5 found", two cards follow, and the last line counts 3
    // more. The keys counted under the prefix must all lie from first to last - 1, or the
    // remainder doesn't match the cards.
    const auto found = [this](std::string_view title, std::string_view prefix, int first, int last,
                              Icon::Id icon, std::string_view left) {
      const int count = guide.count(prefix);
      head(title, of(count, size_t(last - first)));
      for (int i = first; i < last; ++i) {
        if (const std::string key = std::string(prefix) + std::to_string(i); guide.find(key)) card(key, icon);
      }
      more(size_t(last - first - count), left);
    };
    // Starts at 1, so tag 0 has no card and isn't part of the total.
    found("UNIQUE WORLDS", "t:", 1, Tag::COUNT, Icon::FLAG, " more unique worlds are out there");
    found("UNIQUE SYSTEMS", "x:", 0, SPECIALS_COUNT, Icon::GALAXY, " more unique systems are out there");

    head("RECORDS");
    record("Heaviest star", Icon::STAR, guide.heaviestStar,
           "mass " + NumberText::grouped(std::trunc(guide.heaviestStar.value)));
    record("Biggest planet", Icon::PLANET, guide.biggestPlanet,
           "mass " + NumberText::fixed(guide.biggestPlanet.value, 1));
    record("Most moons", Icon::MOON, guide.mostMoons, count(int(guide.mostMoons.value), "moon"));
    record("Busiest place", Icon::ORBIT, guide.busiestPlace,
           count(int(guide.busiestPlace.value), "body", "bodies"));
  }
};

}  // namespace

void SimView::guideScan() {
  if (!game.guide) return;
  // Outside a system this falls back to the scene's own, which may be null; the place then goes by
  // the name of the scene.
  const Galaxy::StarSys* sys = game.here() ? game.currentSystem : game.sceneSystem.get();
  const std::string place = sys ? sys->name : sceneName;
  const std::string day = civActive() ? "day " + std::to_string(int(game.civ->day)) : std::string();
  auto fresh = game.guide->scan(scene.bodies, sys, place, day);
  if (civActive()) {
    std::array<double, Materials::KEYS> totals;
    for (size_t i = 0; i < totals.size(); ++i) totals[i] = game.civ->matTotal(int(i));
    // These finds join those of the first scan, so one toast covers both.
    std::ranges::move(game.guide->scanMaterials(totals, civView->richSystem(), place, day),
                      std::back_inserter(fresh));
  }
  // A single find is named, several are only counted, and none gives no toast.
  if (fresh.size() == 1) toast("Guidebook: new entry · " + fresh[0]);
  if (fresh.size() > 1) toast("Guidebook: " + std::to_string(fresh.size()) + " new entries");
}

void SimView::openGuide() {
  if (!game.guide) return;
  guideScan();
  cancelAim();
  screens.close<PowersMenu>();
  screens.open<GuidePage>(*this);
}

void GuidePage::layOut() {
  top("Guidebook");
  beginList(560, 12);
  const float dp = sim.density, column = list.width();
  // The serial tells games apart even if their guides stand at the same revision. The width counts
  // because the texts are wrapped to it.
  if (book.serial != sim.game.serial || book.revision != sim.game.guide->revision || book.width != column) {
    // Replacing the whole book also empties the rows and zeroes the height, which the steps below
    // append to and add up.
    book = {sim.game.serial, sim.game.guide->revision, column, 0, {}};
    RowMaker{*sim.game.guide, book.rows, sim.game.civ != nullptr}.build();
    for (GuideRow& row : book.rows) {
      row.height = (row.kind == GuideRow::HEAD ? 34 : 40) * dp;
      if (row.kind == GuideRow::FOUND) {
        // Set before wrapping, to the size in which drawRows draws these lines. The 64 dp taken
        // off the column are the 50 left of the text and 14 right of it.
        sim.textPaint.textSize = 12 * dp;
        row.lines = sim.wrap(row.text, column - 64 * dp);
        // Two lines and an info make 40 + 32 + 18 = 90 dp. The offsets in drawRows have to fit
        // these heights.
        row.height = (40 + 16 * float(row.lines.size()) + (row.info.empty() ? 0 : 18)) * dp;
      }
      book.height += row.height + 6 * dp;
    }
  }
  drawRows();
  endList(book.height);
}

void GuidePage::drawRows() {
  const float dp = sim.density, l = list.left, r = list.right, w = r - l;
  float y = list.top - listScroll;
  // Puts the alignment back to the left, which the labels drawn after it rely on.
  const auto right = [&](std::string_view text, float end, float baseline, Argb color) {
    sim.textPaint.textAlign = Paint::RIGHT;
    sim.label(sheet, text, end, baseline, w / 2, 11 * dp, color);
    sim.textPaint.textAlign = Paint::LEFT;
  };
  sim.textPaint.textAlign = Paint::LEFT;
  for (const GuideRow& row : book.rows) {
    const float top = y;
    y += row.height + 6 * dp;
    // Rows out of view are skipped only after y has moved past them, so those that follow keep
    // their places.
    if (top + row.height < list.top || top > list.bottom) continue;
    if (row.kind == GuideRow::HEAD) {
      sim.label(sheet, row.title, l + 4 * dp, top + 24 * dp, w, 11 * dp, VantrelTheme::ORANGE, true);
      right(row.text, r - 4 * dp, top + 24 * dp, 0x99FFFFFF);
      continue;
    }
    if (row.kind == GuideRow::MORE) {
      sim.label(sheet, row.title, l + 14 * dp, top + 25 * dp, w - 28 * dp, 12 * dp, 0x80FFFFFF);
      continue;
    }
    const bool found = row.kind == GuideRow::FOUND;
    const RectF card(l, top, r, top + row.height);
    sim.fillPaint.style = Paint::FILL;
    sim.fillPaint.color = found ? 0xD9141B2E : 0x40141B2E;
    sheet.drawRoundRect(card, 14 * dp, 14 * dp, sim.fillPaint);
    sim.outline(sheet, card, found ? 0x38FFFFFF : 0x1FFFFFFF, 14 * dp, dp);
    // A found card has text below its title, so title and icon sit near its top; an unknown one is
    // a single centred line.
    const float middle = found ? top + 22 * dp : card.centerY();
    sim.icons.draw(sheet, row.icon, found ? 0xE6FFFFFF : 0x40FFFFFF, l + 26 * dp, middle, 9 * dp);
    sim.label(sheet, row.title, l + 50 * dp, middle + (found ? 4 : 5) * dp, w - 64 * dp, 14 * dp,
              found ? 0xFFFFFFFF : 0x50FFFFFF, true);
    if (!found) {
      right(row.text, r - 14 * dp, middle + 4 * dp, 0x50FFFFFF);
      continue;
    }
    // The first line lands at 26 + 16 = 42 dp and a second at 58, which puts the info at 76 of the
    // 90 dp.
    float base = top + 26 * dp;
    for (const auto& line : row.lines) {
      sim.label(sheet, line, l + 50 * dp, base += 16 * dp, w - 64 * dp, 12 * dp, 0xCCFFFFFF);
    }
    if (!row.info.empty()) {
      sim.label(sheet, row.info, l + 50 * dp, base + 18 * dp, w - 64 * dp, 11 * dp, VantrelTheme::ORANGE);
    }
  }
}
