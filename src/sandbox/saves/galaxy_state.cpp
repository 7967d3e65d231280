/*
 * Writes and reads a text of tab-separated lines, where the tag at the start of a line picks the
 * Reader method that handles it. Both loaders reveal the pockets in a pass of their own before
 * Reader starts, because star indexes are checked against the systems the galaxy has by then.
 * Reader changes stars, gates and clock as it goes, but gathers travellers aside and rebuilds the
 * lanes at most once, when every star is in place. Its live flag tells a running galaxy from a
 * fresh one.
 */
#include "sandbox/saves/galaxy_state.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "sandbox/saves/body_line.h"
#include "store/text.h"

namespace {

using StarSys = Galaxy::StarSys;

constexpr std::string_view TAG = "g1";
constexpr size_t MAX_ARRIVALS = 2000, MAX_POCKETS = 500;  // what a text holds beyond them is left out
constexpr double LANE_SLACK = 2.5;                        // a star that moved less keeps its lanes

struct Reader {
  Game& game;
  const bool live;
  bool lanesChanged = false;
  std::vector<Traveller> travellers{};
  size_t arrivals = 0;

  StarSys* star(std::string_view text) const {
    int32_t index;
    auto& systems = game.galaxy->systems;
    return readInt(text, index) && index >= 0 && size_t(index) < systems.size() ? &systems[size_t(index)]
                                                                                : nullptr;
  }

  bool place(std::string_view line) {
    const auto f = splitText(line, "\t");
    StarSys* sys = f.size() >= 6 ? star(f[1]) : nullptr;
    float dx, dy;
    int32_t into;
    if (!sys || !readFloat(f[2], dx) || !readFloat(f[3], dy) || !readInt(f[5], into)) return false;
    // -1 means absorbed into no star. With 200 systems, -1 to 199 pass and 200 fails, before
    // anything of the star has changed.
    if (into < -1 || into >= int(game.galaxy->systems.size())) return false;
    const bool absorbed = f[4] == "1";
    const float x = float(double(sys->homeX) + double(dx)), y = float(double(sys->homeY) + double(dy));
    // A running galaxy compares with where the star is now, a fresh one with its home. Take home x
    // 100 and dx 4, so x is 104: live, with the star already at 103, it moves by 1 and keeps its
    // lanes; freshly loaded, it moves by 4 and they are rebuilt.
    if (live) {
      lanesChanged |= absorbed != sys->absorbed || into != sys->absorbedInto ||
                      std::hypot(x - sys->x, y - sys->y) > LANE_SLACK;
    } else {
      lanesChanged |= absorbed || into >= 0 || std::hypot(dx, dy) > LANE_SLACK;
    }
    sys->x = x;
    sys->y = y;
    sys->absorbed = absorbed;
    sys->absorbedInto = into;
    return true;
  }

  bool gates(std::string_view line) {
    const auto f = splitText(line, "\t");
    int32_t id;
    if (f.size() < 3 || !readInt(f[1], id)) return false;
    std::vector<int> systems;
    for (std::string_view part : splitText(f[2], ",")) {
      if (int32_t system; readInt(part, system)) systems.push_back(system);
    }
    game.galaxy->setGates(id, systems);
    return true;
  }

  bool home(std::string_view line) {
    const auto f = splitText(line, "\t", 3);
    StarSys* sys = f.size() == 3 ? star(f[1]) : nullptr;
    int64_t seed;
    if (!sys || !readLong(f[2], seed)) return false;
    // The line still counts as read. A system that already has a home seed goes on and takes the
    // new one, even if visited.
    if (live && !sys->homeSeeded && (!sys->storedBodies.empty() || sys->charted)) return true;
    game.galaxy->applyHomeSeed(*sys, seed);
    return true;
  }

  bool arrival(std::string_view line) {
    const auto f = splitText(line, "\t", 3);
    StarSys* sys = f.size() == 3 ? star(f[1]) : nullptr;
    if (!sys) return false;
    // Counted over the whole galaxy, not per star; a line past the limit is dropped but not
    // reported as damaged.
    if (arrivals++ < MAX_ARRIVALS) sys->arrivals.emplace_back(f[2]);
    return true;
  }

  bool traveller(std::string_view line) {
    const auto f = splitText(line, "\t", 7);
    Traveller t;
    if (f.size() < 7 || !readDouble(f[1], t.x) || !readDouble(f[2], t.y) || !readDouble(f[3], t.vx) ||
        !readDouble(f[4], t.vy))
      return false;
    // Parsed to check and describe the body, while the traveller keeps the text itself. The limit
    // of 7 pieces leaves any further tabs inside f[6].
    const BodyPtr body = parseBodyLine(f[6]);
    if (!body) return false;
    t.describe(*body);
    t.small = f[5] == "1";
    t.line = f[6];
    if (travellers.size() < Traveller::MOST) travellers.push_back(std::move(t));
    return true;
  }

  bool line(std::string_view line) {
    if (line.starts_with("g1\t")) return readDouble(splitText(line, "\t")[1], game.galTime);
    if (line.starts_with("q\t")) return gates(line);
    if (line.starts_with("o\t")) return place(line);
    if (line.starts_with("h\t")) return home(line);
    if (line.starts_with("a\t")) return arrival(line);
    if (line.starts_with("r\t")) return traveller(line);
    return line.starts_with("p\t");  // read before the rest
  }

  bool read(std::string_view text) {
    bool whole = true;
    for (const std::string_view each : splitText(text, "\n"))
      if (!each.empty()) whole &= line(each);
    if (lanesChanged) game.rebuildLanes();
    game.travellers = std::move(travellers);
    return whole;
  }
};

}  // namespace

std::string galState(const Game& game) {
  std::string text;
  const auto line = [&text](std::initializer_list<std::string> fields) {
    for (const auto& field : fields) (text += field) += '\t';
    // Turns the tab after the last field into the end of the line.
    text.back() = '\n';
  };
  line({std::string(TAG), numberText(game.galTime)});
  for (const auto& pocket : game.galaxy->pockets) {
    std::string gates;
    for (int system : game.galaxy->gatesOf(pocket))
      gates += (gates.empty() ? "" : ",") + std::to_string(system);
    line({"p", std::to_string(pocket.id)});
    line({"q", std::to_string(pocket.id), gates});
  }
  for (const StarSys& sys : game.galaxy->systems) {
    const std::string index = std::to_string(sys.index);
    if (sys.moved()) {
      line({"o", index, numberText(sys.x - sys.homeX), numberText(sys.y - sys.homeY),
            sys.absorbed ? "1" : "0", std::to_string(sys.absorbedInto)});
    }
    if (sys.homeSeeded) line({"h", index, std::to_string(sys.seed)});
    for (const auto& arrival : sys.arrivals) line({"a", index, arrival});
  }
  for (const Traveller& t : game.travellers) {
    line({"r", numberText(t.x), numberText(t.y), numberText(t.vx), numberText(t.vy), t.small ? "1" : "0",
          t.line});
  }
  return text;
}

void revealSavedPockets(Galaxy& galaxy, std::string_view text) {
  for (const std::string_view line : splitText(text, "\n")) {
    int32_t id;
    if (line.starts_with("p\t") && readInt(line.substr(2), id) && galaxy.pockets.size() < MAX_POCKETS)
      galaxy.revealPocket(id);
  }
}

// Empty text counts as whole and gives true; other text without the tag gives false. Either way
// the clock and the travellers have been reset by then.
bool loadGalState(Game& game, std::string_view text) {
  game.travellers.clear();
  game.galTime = 0;
  game.laneStar = nullptr;
  if (!text.starts_with(TAG)) return text.empty();
  revealSavedPockets(*game.galaxy, text);
  return Reader{game, false}.read(text);
}

void applyGalStateLive(Game& game, std::string_view text) {
  if (!game.galaxy || !text.starts_with(TAG)) return;
  revealSavedPockets(*game.galaxy, text);
  // arrival() only appends, so without this each further text would add the same bodies again.
  for (StarSys& sys : game.galaxy->systems) sys.arrivals.clear();
  Reader{game, true}.read(text);
}
