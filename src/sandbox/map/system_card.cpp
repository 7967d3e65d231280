// The card of the star selected on the map.
#include <algorithm>
#include <string>
#include <vector>

#include "civ/rules/civ.h"
#include "civ/rules/words.h"
#include "sandbox/map/galaxy_map.h"
#include "sandbox/saves/stored_systems.h"
#include "ui/theme.h"
#include "world/catalogue/hazard.h"
#include "world/catalogue/magnetars.h"
#include "world/catalogue/specials.h"

namespace {

constexpr std::string_view DOT = "  ·  ";

// The field is an index into the catalogue, and a negative one means the star is no magnetar, so
// callers must expect null.
const Magnetars::Entry* magnetarOf(const Galaxy::StarSys& sys) {
  return sys.magnetar >= 0 ? &Magnetars::CATALOGUE[size_t(sys.magnetar)] : nullptr;
}

// Needs a hazardKind of 0 or more, since it indexes KINDS; kindLine checks that first. Name and
// danger are told even for an uncharted star, but the count of worlds is held back.
std::string hazardLine(const Galaxy::StarSys& sys, bool mines, bool known) {
  const Hazard::Kind& kind = Hazard::KINDS[size_t(sys.hazardKind)];
  std::string line = "⚠ " + std::string(kind.name);
  if (const auto* magnetar = magnetarOf(sys)) line += ": " + std::string(magnetar->name);
  line += std::string(DOT) + "danger " + Hazard::dangerText(kind.danger);
  if (!known) return line + std::string(DOT) + "uncharted";
  line += std::string(DOT) + count(int(sys.planets.size()), "world");
  return mines ? line + " to mine" : line;
}

// The first case that fits wins. A hazard comes before the fog, because hazardLine deals with
// uncharted stars itself, and a supermassive black hole is described even when uncharted.
std::string kindLine(const Galaxy::StarSys& sys, bool civ, bool known) {
  if (sys.hazardKind >= 0) return hazardLine(sys, civ, known);
  if (!known && sys.kind != Star::SUPERMASSIVE) {
    return std::string(Star::KIND_NAMES[size_t(sys.kind)]) + std::string(DOT) + "uncharted";
  }
  // A filled summary outranks the star's own lists, so the counts come from it and the special
  // name, belt and visit are left out.
  if (!sys.summaryStar.empty()) {
    return sys.summaryStar + std::string(DOT) + count(int(sys.summaryPlanets.size()), "planet") +
           std::string(DOT) + count(sys.summaryMoons, "moon") +
           (civ ? "" : std::string(DOT) + "changed by you");
  }
  if (sys.kind == Star::SUPERMASSIVE) {
    return "Supermassive black hole" + std::string(DOT) + count(int(sys.companions.size()), "star") +
           " in orbit";
  }
  std::string line;
  if (sys.special >= 0) line = "★ " + std::string(specialName(sys.special)) + std::string(DOT);
  line += Galaxy::kindLabel(sys) + std::string(DOT) + count(int(sys.planets.size()), "planet") +
          std::string(DOT) + count(sys.moonCount(), "moon");
  if (Galaxy::beltRich(sys) > 0) line += std::string(DOT) + "asteroid belt";
  if (sys.charted) line += std::string(DOT) + "visited";
  return line;
}

// The caller passes a null living world for an uncharted star, and the test of known comes before
// the one for life. Hazard descriptions come before both, so they show under fog too.
std::string lifeLine(const Galaxy::StarSys& sys, const Galaxy::Planet* living, bool known) {
  if (const auto* magnetar = magnetarOf(sys)) return std::string(magnetar->description);
  if (sys.hazardKind >= 0) return std::string(Hazard::KINDS[size_t(sys.hazardKind)].description);
  if (!known) return "Details unknown: bring it into sensor or telescope range, or visit";
  if (living) return "Life detected on " + living->name;
  if (sys.special >= 0) return std::string(specialDescription(sys.special));
  // Reached only when no living world was found: a summary that exists together with a bioWorld
  // then means the life is gone, while without a summary the plain answer is given.
  return !sys.summaryStar.empty() && sys.bioWorld() ? "Life wiped out" : "No life detected";
}

}  // namespace

// Builds one line from the most particular case to the most general: hazards in a civilization
// game, no current system, the star you are at, no route, then the jumps. The order matters, as
// the last case reads the name of the current system and needs a route with two ends.
std::string GalaxyMap::routeLine(const Galaxy::StarSys& sys) const {
  std::string line;
  if (sim.game.civ && sys.hazardKind == Hazard::MAGNETAR) {
    if (const auto* magnetar = magnetarOf(sys)) line = "Prize: " + std::string(magnetar->prize) + "  ·  ";
    line += sim.game.civActive() && sim.game.civ->has(Tech::FARADAY_HULLS)
                ? "Faraday rigs can reach it; nothing flies through its field"
                : "Dead zone: no craft survives its field without Faraday Hulls";
  } else if (sim.game.civ && sys.hazardKind > 0) {
    line = "Off the hyperlanes · uninhabitable · reach it with hardened satellites from a star base";
  } else if (!sim.game.here()) {
    line = "Travel anywhere to start exploring the lanes";
  } else if (&sys == sim.game.currentSystem) {
    line = "You are here";
  } else if (sim.map.route.size() < 2) {
    line = sys.hazardKind < 0 ? "No hyperlane route" : "Off the hyperlanes";
  } else {
    // The route holds both its ends, so four systems make three jumps.
    line = count(int(sim.map.route.size() - 1), "jump") + " from " + sim.game.currentSystem->name;
    if (sim.game.galaxy->viaWorm(sim.map.route)) line += " via wormhole";
  }
  if (sim.game.civActive()) {
    if (const std::string note = sim.civView->starNote(sys); !note.empty()) line += std::string(DOT) + note;
  }
  // A negative partner means no wormhole. The far end is named only for a charted star, so that
  // fog hides the link, and it goes in front of whatever the line already says.
  const int partner = sim.game.galaxy->wormTo(sys.index);
  if (partner < 0 || !sim.charted(sys)) return line;
  return "◎ Wormhole to " + sim.game.galaxy->systems[size_t(partner)].name +
         (sim.game.civ ? " (fly a craft through)" : "") + "  ·  " + line;
}

// summarize comes first because kindLine, lifeLine and the row of worlds below all read the
// summary fields. The rest is laid out at fixed heights from the top of the card, so a new line of
// text needs the ones below it moved.
void GalaxyMap::drawSystemCard(Galaxy::StarSys& sys) {
  summarize(sys);
  const float dp = sim.density, left = sim.map.card.left, top = sim.map.card.top + sim.map.cardInset,
              w = sim.map.card.width();
  const bool known = sim.charted(sys);
  sim.fillPaint.style = Paint::FILL;
  sim.fillPaint.color = sys.color | 0xFF000000;
  sheet.drawCircle(left + 22 * dp, top + 22 * dp, 6 * dp, sim.fillPaint);
  sim.label(sheet, sys.name, left + 36 * dp, top + 28 * dp, w - 90 * dp, 17 * dp, 0xFFFFFFFF, true);

  std::string kind = kindLine(sys, sim.game.civ != nullptr, known);
  if (sys.x != sys.homeX || sys.y != sys.homeY) kind += std::string(DOT) + "drifting";
  if (!sys.arrivals.empty()) {
    kind += std::string(DOT) + count(int(sys.arrivals.size()), "visitor") + " waiting";
  }
  sim.label(sheet, kind, left + 16 * dp, top + 48 * dp, w - 32 * dp, 11.5f * dp, 0xB3FFFFFF);

  // Asked only for a charted star, so the leaf, the green text and the words about life all stay
  // hidden together under fog.
  const Galaxy::Planet* living = known ? livingWorld(sys) : nullptr;
  if (living) sim.icons.draw(sheet, Icon::LEAF, 0xFF7CFFB0, left + 22 * dp, top + 64 * dp, 6 * dp);
  const std::string life = lifeLine(sys, living, known);
  const Argb lifeColor = living ? VantrelTheme::GREEN : 0x80FFFFFF;
  const float lifeX = left + (living ? 34 : 16) * dp, room = w - 50 * dp;
  sim.textPaint.textSize = 10 * dp;
  // Wrapped at 10 dp, the size of the two-line form; a text that fits on one line is then drawn
  // larger, at 12 dp.
  std::vector<std::string> lines = sim.wrap(life, room);
  if (lines.size() == 1) {
    sim.label(sheet, life, lifeX, top + 68 * dp, room, 12 * dp, lifeColor);
  } else {
    // There is room for two lines only; the rest is dropped and the dots show that something is
    // missing.
    if (lines.size() > 2) lines[1] += " …";
    sim.label(sheet, lines[0], lifeX, top + 62 * dp, room, 10 * dp, lifeColor);
    sim.label(sheet, lines[1], lifeX, top + 74 * dp, room, 10 * dp, lifeColor);
  }
  sim.label(sheet, sim.fitLine(routeLine(sys), w - 32 * dp, 11.5f * dp), left + 16 * dp, top + 88 * dp,
            w - 32 * dp, 11.5f * dp, 0xFF8FC8FF);

  if (!known) return;
  // The same choice as in kindLine, so the discs drawn match the number of planets told above.
  const auto& worlds = sys.summaryStar.empty() ? sys.planets : sys.summaryPlanets;
  const float from = left + 20 * dp, y = top + 114 * dp;
  // Worlds stand 34 dp apart until they would overrun the card. On a card 360 dp wide 324 dp are
  // free, so 12 worlds get 27 dp each. The 1 keeps a star without worlds from dividing by zero.
  const float slot =
      std::min(34 * dp, (sim.map.card.right - 16 * dp - from) / float(std::max<size_t>(1, worlds.size())));
  for (size_t i = 0; i < worlds.size(); ++i) {
    const float x = from + (float(i) + 0.5f) * slot;
    // The cube root keeps heavy worlds from swamping light ones: a mass of 1 gives 4.7 dp and a
    // mass of 8 only 6.9 dp.
    const float r = std::clamp(dp * float(2.5 + 2.2 * Body::cbrt(worlds[i].mass)), 2.5f * dp, 11 * dp);
    sim.fillPaint.color = worlds[i].color | 0xFF000000;
    sheet.drawCircle(x, y, r, sim.fillPaint);
    sim.fillPaint.style = Paint::STROKE;
    if (worlds[i].rings) {
      sim.fillPaint.strokeWidth = 1.2f * dp;
      sim.fillPaint.color = 0xAAFFFFFF;
      sheet.drawOval({x - 1.7f * r, y - 0.45f * r, x + 1.7f * r, y + 0.45f * r}, sim.fillPaint);
    }
    if (worlds[i].type == World::BIO) {
      sim.fillPaint.strokeWidth = 1.5f * dp;
      sim.fillPaint.color = 0xFF7CFFB0;
      sheet.drawCircle(x, y, r + 3 * dp, sim.fillPaint);
    }
    // The paint is shared, and the next world's disc would come out as an outline if this were
    // left on STROKE.
    sim.fillPaint.style = Paint::FILL;
  }
}
