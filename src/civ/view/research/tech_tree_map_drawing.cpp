// The map of the technology atlas, from the galaxy's glow to the names.
#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>
#include <utility>

#include "civ/view/commands.h"
#include "civ/view/research/tech_tree_map.h"
#include "civ/view/research/tech_tree_map_card.h"

namespace {

using Point = TechTreeLayout::Point;

constexpr Argb KNOWN = 0xFF6FE1A4, UNDER_WAY = 0xFF75C9F8, OPEN = 0xFFB8BDC8, SHUT = 0x99A0A4AE;
constexpr Argb DARK_LINK = 0x38808898;
constexpr float FAR = 0.3f;                                // below this zoom the whole galaxy shows
constexpr float NAMES_FROM = 0.66f;                        // zoom
constexpr std::array<float, 2> MOON_ORBITS{1.42f, 1.88f};  // in radii of their node
constexpr float MOON_RADIUS = 0.2f;
constexpr int HUB = -1;  // among the owners of names

// Zero for a point inside the box, as both gaps are then negative and give way to 0. From a box of
// 10 by 10 at the origin to (13, 14) it is hypot(3, 4) = 5.
float distanceTo(const RectF& box, Point p) {
  return std::hypot(std::max({box.left - p.x, 0.0f, p.x - box.right}),
                    std::max({box.top - p.y, 0.0f, p.y - box.bottom}));
}

Argb ringColor(bool known, bool underWay, Argb otherwise) {
  return known ? KNOWN : underWay ? UNDER_WAY : otherwise;
}

// A family shares one node, whose glow follows the light of its first level; the later levels show
// theirs on the moons.
int firstLevel(int tech) {
  const int family = Civ::FAM_OF[size_t(tech)];
  return family < 0 ? tech : Civ::FAM_RANKS[size_t(family)][0];
}

// In node radii: 1 for a bare node, 1.88 + 0.2 = 2.08 for one with moons. Culling, the distance of
// names and their free room all rely on it.
float systemReach(int tech) { return Civ::FAM_OF[size_t(tech)] < 0 ? 1 : MOON_ORBITS.back() + MOON_RADIUS; }

}  // namespace

// What every layer of the frame reads, and an operation for each layer.
struct AtlasPainter {
  const TechTreeMap& map;
  Canvas& canvas;
  const Civ& civ;
  RectF area;         // of the map, partly under the card
  float namesBottom;  // they keep clear of the card

  // These are taken from the map when the painter is built, in order of declaration, so kit must
  // stay before dp. They hold for one frame only.
  UiKit& kit = map.kit;
  AtlasArt& art = map.art;
  const TechTreeLayout& layout = map.layout;
  const float dp = kit.density, zoom = map.zoom, scale = map.scale(), radius = map.nodeRadius();
  const Point centre = map.centre();

  Point at(Point place) const { return {centre.x + place.x * scale, centre.y + place.y * scale}; }
  Point at(int tech) const { return at(layout.nodes[size_t(tech)]); }
  float light(int tech) const { return map.light[size_t(tech)]; }
  // One known level is enough to light a whole family.
  bool lit(int tech) const {
    const int family = Civ::FAM_OF[size_t(tech)];
    return family < 0 ? civ.has(tech) : civ.famLevel(family) > 0;
  }
  bool isSelected(int tech) const { return TechTreeLayout::sameNode(tech, map.selected); }
  bool shows(Point p, float reach) const {
    return p.x + reach >= area.left && p.x - reach <= area.right && p.y + reach >= area.top &&
           p.y - reach <= area.bottom;
  }

  // The layers go from back to front. drawSelectedLinks() must follow drawLinks(), because it
  // empties and reuses one of its paths.
  void drawMap() {
    canvas.save();
    canvas.clipRect(area);
    drawStars();
    drawOrbits();
    drawBranchMarks();
    drawLinks();
    drawSelectedLinks();
    drawNodes();
    drawHub();
    drawNames();
    canvas.restore();
  }

  // Stars are grey around dark technologies, and brighten and grow with their light.
  void drawStars() {
    const bool far = zoom < FAR;
    const int few = far ? 7 : 9, bright = far ? 192 : 85, faint = far ? 112 : 48;
    const float gain = far ? 1.6f : 3.5f, unit = dp * std::clamp(4 * zoom, 0.4f, 1.0f);
    int count = 0;
    for (const auto& star : layout.stars) {
      // Every star is counted, even one skipped below, so that the same stars stay bright while
      // the map is dragged.
      float alpha = float(count++ % few == 0 ? bright : faint);
      const Point p = at(star);
      if (!shows(p, 0)) continue;
      const float near = star.nearest < 0 ? 0 : light(star.nearest);
      // Closer in, stars near a dark technology are left out unless they are marked clear; from
      // afar they all stay, to keep the galaxy whole.
      if (!far && !star.clear && near <= 0.1f) continue;
      Argb color = star.color;
      if (star.nearest >= 0) {
        color = AtlasArt::mix(AtlasArt::grey(color, 0.7f), color, near);
        // Close up, a faint star at full light gets 48 * 3.7 = 177 and one in the dark 48 * 0.2 =
        // 9. A bright one would reach 314, so the alpha is capped at 255.
        alpha *= gain * near + 0.2f;
      }
      kit.fillPaint.color = Color::withAlpha(color, std::min(int(alpha), 255));
      canvas.drawCircle(p.x, p.y, (1 + 0.5f * near) * star.size * unit, kit.fillPaint);
    }
  }

  void drawOrbits() {
    for (const float orbit : {220, 440, 660, 880, 1100}) {
      art.ring(canvas, 0x132F7AFF, centre, orbit * scale, dp);
    }
  }

  void drawBranchMarks() {
    for (int branch = 0; branch < Tech::BRANCHES; ++branch) {
      kit.fillPaint.color = AtlasArt::COLORS[size_t(branch)];
      const Point& first = layout.nodes[size_t(layout.arms[size_t(branch)][0])];
      const float angle = std::atan2(first.y, first.x) + 0.07f;  // where the link passes
      // The mark keeps 112 map units from the hub, however far out the first node lies.
      const Point p = at({112 * std::cos(angle), 112 * std::sin(angle)});
      canvas.drawCircle(p.x, p.y, dp * std::max(3.5f * zoom, 2.5f), kit.fillPaint);
    }
  }

  // ---- links

  // Bowed a little to one side.
  static void addLink(Path& path, Point a, Point b, float mostBow) {
    // The handles take 38% of the length, up to the limit. For a link of 100 pointing right, each
    // is 38 long and ends about 3.8 to the same side, which makes a bow and not an S. Swapping the
    // ends bows it the other way.
    const float length = std::hypot(b.x - a.x, b.y - a.y), reach = std::min(0.38f * length, mostBow);
    const float angle = std::atan2(b.y - a.y, b.x - a.x);
    path.moveTo(a.x, a.y);
    path.cubicTo(a.x + reach * std::cos(angle + 0.1f), a.y + reach * std::sin(angle + 0.1f),
                 b.x - reach * std::cos(angle - 0.1f), b.y - reach * std::sin(angle - 0.1f), b.x, b.y);
  }

  void stroke(const Path& path, Argb color, float width) {
    if (path.isEmpty()) return;
    // The fill paint is shared with the discs and stars, so it must be back to FILL before
    // anything else is drawn.
    kit.fillPaint.style = Paint::STROKE;
    kit.fillPaint.strokeWidth = std::max(1.1f * dp, scale * width);
    kit.fillPaint.color = color;
    canvas.drawPath(path, kit.fillPaint);
    kit.fillPaint.style = Paint::FILL;
  }

  void drawLinks() {
    constexpr size_t DARK = Tech::BRANCHES;
    // Links are gathered by branch and the unlit ones in one more path at the end, so a few
    // strokes draw them all. The paths live in the map and must be emptied each frame.
    auto& paths = map.linkPaths;
    for (Path& path : paths) path.reset();
    for (const int tech : map.nodes) {
      const Point from = at(layout.linkStart(tech)), to = at(tech);
      const RectF box(std::min(from.x, to.x), std::min(from.y, to.y), std::max(from.x, to.x),
                      std::max(from.y, to.y));
      // The box around both ends is tested, not the ends themselves, because a long link can cross
      // the area with both ends outside it.
      if (box.right < area.left || box.left > area.right || box.bottom < area.top || box.top > area.bottom)
        continue;
      addLink(paths[lit(tech) ? size_t(Civ::TECHS[size_t(tech)].branch) : DARK], from, to, 130 * scale);
    }
    // Dark links go first, so lit ones cover them where they cross. Each lit path is stroked
    // twice, wide and faint for a glow, then narrow and strong.
    stroke(paths[DARK], DARK_LINK, 1.6f);
    for (size_t branch = 0; branch < DARK; ++branch) {
      stroke(paths[branch], Color::withAlpha(AtlasArt::COLORS[branch], 0x30), 6);
      stroke(paths[branch], Color::withAlpha(AtlasArt::COLORS[branch], 0xC0), 2.2f);
    }
  }

  // From what the selected technology needs, besides its parent.
  void drawSelectedLinks() {
    const int tech = map.selected;
    if (tech < 0 || !layout.nodes[size_t(tech)].placed) return;
    Path& path = map.linkPaths[0];
    path.reset();
    for (const int before : Civ::TECHS[size_t(tech)].prereqs) {
      const auto& node = layout.nodes[size_t(before)];
      // Lower levels of the same family share this node and would give a link of no length.
      if (!node.placed || TechTreeLayout::sameNode(before, tech) ||
          TechTreeLayout::sameNode(before, layout.nodes[size_t(tech)].parent))
        continue;
      addLink(path, at(node), at(tech), 130 * scale);
    }
    if (lit(tech)) return stroke(path, 0x99E3D0FF, 1.5f);
    // The dashes mark needs of a technology that is not lit yet. They sit on the shared paint and
    // would spread to later strokes if not cleared.
    kit.fillPaint.setDash(7 * dp, 6 * dp);
    stroke(path, 0x70B8B0D8, 1.2f);
    kit.fillPaint.clearDash();
  }

  // ---- nodes

  // Like things one after another, which the renderer draws together.
  void drawNodes() {
    // Each layer is a full pass over the nodes, so a halo, 4.5 radii wide, cannot cover a
    // neighbour's disc. The reach is in node radii and decides which nodes are near enough to the
    // area to draw.
    const auto each = [this](auto reach, auto draw) {
      for (const int id : map.nodes) {
        if (const Point p = at(id); shows(p, radius * reach(id))) draw(Civ::TECHS[size_t(id)], p);
      }
    };
    const auto body = [](int) { return 1; };
    each(body, [this](const Tech& tech, Point p) {
      const float glow = light(firstLevel(tech.id));
      if (glow > 0.02f) art.halo(canvas, AtlasArt::colorOf(tech), p, 4.5f * radius, glow);
    });
    each(body, [this](const Tech& tech, Point p) { drawNode(tech, p); });
    if (zoom > 0.16f) {
      each(body,
           [this](const Tech& tech, Point p) { art.branchSign(canvas, tech.branch, p, 0.81f * radius); });
    }
    if (zoom > 0.1f) each(systemReach, [this](const Tech& tech, Point p) { drawMoons(tech, p); });
  }

  void drawNode(const Tech& tech, Point p) {
    const Argb color = AtlasArt::colorOf(tech);
    // The glow eases towards its goal while the ring shows the state at once, so a node just
    // finished has its green ring before its disc is full.
    const float glow = light(firstLevel(tech.id));
    const bool known = lit(tech.id), underWay = civ.slotOf(tech.id) >= 0, open = civ.techAvailable(tech);
    art.disc(canvas, AtlasArt::grey(color, glow > 0 || known || open ? 0.62f : 0.4f), color, p, radius, glow);
    art.ring(canvas, ringColor(known, underWay, open ? OPEN : SHUT), p, radius,
             dp * (isSelected(tech.id) ? 3.0f : 2.0f) * std::max(zoom, 0.6f));
    if (underWay && !known && zoom > 0.16f) {
      kit.fillPaint.color = UNDER_WAY;
      // An offset of 0.73 both ways is about 1.03 radii from the centre, which puts the dot on the
      // ring at the upper right.
      canvas.drawCircle(p.x + 0.73f * radius, p.y - 0.73f * radius, dp * std::max(5 * zoom, 2.5f),
                        kit.fillPaint);
    }
  }

  // The higher levels of a family circle it.
  void drawMoons(const Tech& tech, Point p) {
    const int family = Civ::FAM_OF[size_t(tech.id)];
    if (family < 0) return;
    constexpr float GOLDEN = 2.39996f;
    const Argb color = AtlasArt::colorOf(tech);
    const float size = std::max(2.2f * dp, MOON_RADIUS * radius);
    for (size_t i = 0; i < MOON_ORBITS.size(); ++i) {
      // Rank 0 is the node itself, so the moons stand for ranks 1 and 2.
      const int level = Civ::FAM_RANKS[size_t(family)][i + 1];
      const bool known = civ.has(level);
      const float orbit = MOON_ORBITS[i];
      art.ring(canvas, known ? Color::withAlpha(color, 0x70) : DARK_LINK, p, orbit * radius,
               dp * std::max(1.2f * zoom, 0.7f));
      // The golden angle spreads the starting places, so moons of different nodes do not move in
      // step. The inner moon turns 0.035 radians a frame, a circle in about 180 frames. The power
      // of 1.5 follows Kepler's third law and slows the outer one to about 0.66 of that.
      const float angle = GOLDEN * float(tech.id + int(i)) +
                          0.035f * float(map.frame) * std::pow(MOON_ORBITS[0] / orbit, 1.5f);
      const Point moon{p.x + orbit * radius * std::cos(angle), p.y + orbit * radius * std::sin(angle)};
      const bool open = known || civ.techAvailable(Civ::TECHS[size_t(level)]);
      art.disc(canvas, AtlasArt::grey(color, open ? 0.55f : 0.32f), color, moon, size, light(level));
      art.ring(canvas, ringColor(known, civ.slotOf(level) >= 0, 0xFF8B91A3), moon, size,
               dp * std::max(1.4f * zoom, 0.8f));
      if (zoom > 0.55f) {
        art.text(canvas, Paint::CENTER, i == 0 ? "I" : "II", moon.x, moon.y + 0.38f * size, 1.05f * size,
                 light(level) > 0.5f ? 0xFF11182D : 0xFFE4E8F2, true);
      }
    }
  }

  void drawHub() {
    art.disc(canvas, 0xFF9475CE, 0, centre, radius, 0);
    art.ring(canvas, KNOWN, centre, radius, dp * std::max(zoom, 0.6f) * 2.5f);
    art.homePlanet(canvas, centre, 0.81f * radius);
  }

  // ---- names

  // The selection and its neighbours choose their places first; a name without room is left out.
  void drawNames() {
    map.nameBoxes.clear();
    if (zoom >= NAMES_FROM) drawName(HUB, centre, radius, Civ::ERA_NAMES[0], 0xFFE4E9F9);
    const auto rank = [this](int tech) {
      if (map.selected < 0) return 2;
      return isSelected(tech) ? 0 : layout.linked(tech, map.selected) ? 1 : 2;
    };
    // The third turn holds all other technologies and runs only when zoomed in. Further out just
    // the selection and its neighbours are named, and without a selection nothing is.
    for (int turn = 0; turn < (zoom >= NAMES_FROM ? 3 : 2); ++turn) {
      for (const int tech : map.nodes) {
        if (shows(at(tech), radius) && rank(tech) == turn) drawName(tech);
      }
    }
  }

  void drawName(int tech) {
    const int family = Civ::FAM_OF[size_t(tech)];
    drawName(
        tech, at(tech), radius * systemReach(tech),
        family < 0 ? Civ::techName(civ.species, Civ::TECHS[size_t(tech)]) : Civ::FAM_NAME[size_t(family)],
        lit(tech) ? 0xFFE8F2FF : 0xFF8C92A2);
  }

  // Below what it names, or above it.
  void drawName(int owner, Point p, float reach, std::string_view words, Argb color) {
    const float size = std::max(11 * zoom, 10.0f) * dp;
    // Size and weight must be set before ellipsize() and measureText(), or the box would not match
    // the text drawn.
    kit.textPaint.textSize = size;
    kit.textPaint.fakeBold = true;
    const std::string name = kit.ellipsize(words, std::clamp(146 * scale, 130 * dp, 170 * dp));
    const float half = kit.textPaint.measureText(name) / 2 + 3 * dp;
    kit.textPaint.fakeBold = false;
    // Both places leave 3 dp between the node's reach and the box: below, the box starts at reach
    // + 3 dp; above, it ends 3 dp short of the reach.
    for (const float baseline : {p.y + reach + 3 * dp + 1.35f * size, p.y - reach - 6 * dp}) {
      const RectF box(p.x - half, baseline - 1.35f * size, p.x + half, baseline + 3 * dp);
      if (!hasRoom(box, owner)) continue;
      art.text(canvas, Paint::CENTER, name, p.x, baseline, size, color, true);
      map.nameBoxes.push_back(box);
      return;
    }
  }

  bool hasRoom(const RectF& box, int owner) const {
    // The hub's own name is spared the distance to the hub, which it could not keep. HUB matches
    // no node, so that name is still checked against all of them.
    if (box.left < area.left + 3 * dp || box.right > area.right - 3 * dp || box.top < area.top + 2 * dp ||
        box.bottom > namesBottom - 2 * dp || (owner != HUB && distanceTo(box, centre) < 52 * scale + 5 * dp))
      return false;
    return std::ranges::none_of(map.nameBoxes, [&](const RectF& o) { return RectF::intersects(o, box); }) &&
           std::ranges::none_of(map.nodes, [&](int other) {
             return other != owner && distanceTo(box, at(other)) < radius * systemReach(other) + 3 * dp;
           });
  }
};

void TechTreeMap::draw(Canvas& canvas, const Civ& civ) const {
  const float w = float(kit.width), h = float(kit.height);
  art.ground(canvas, layout, centre(), scale(), zoom, headerHeight);
  // Uses the nodes, header and card heights that layOut() has set. The card ends 10 dp above the
  // screen's edge, so 14 dp keeps the names 4 dp clear of its top.
  AtlasPainter{
      *this, canvas, civ, {0, headerHeight, w, h}, cardHeight > 0 ? h - cardHeight - 14 * kit.density : h}
      .drawMap();
}
