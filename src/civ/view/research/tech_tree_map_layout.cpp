/*
 * Gives the nodes of the technology atlas fixed places on a spiral and strews stars around its
 * arms. The constructor fills each arm slot by slot through place(), which turns a slot number
 * into a position and a parent. scatterStars() has to run last, because it reads the finished
 * anchors, nodes and extent. After that isNode(), linkStart() and linked() only read what was
 * stored.
 */
#include "civ/view/research/tech_tree_map_layout.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "world/random.h"

namespace {

using Point = TechTreeLayout::Point;

constexpr double PI = std::numbers::pi;
constexpr double ARM_ANGLE = 2 * PI / Tech::BRANCHES;
constexpr float SPREAD = 1.8f;  // of the arms, after they are bent

constexpr int STARS_PER_ARM = 700;
constexpr int64_t STAR_SEED = 1369947887;
constexpr float LIGHT_REACH = 300;  // from a technology to the stars that it lights

constexpr int RING = 4;  // nodes: one on the arm's spine, one to each side, and one that hangs on a side

constexpr float square(float x) { return x * x; }

float distance2(Point a, Point b) { return square(a.x - b.x) + square(a.y - b.y); }

float distance2ToLink(Point p, Point from, Point to) {
  const float dx = to.x - from.x, dy = to.y - from.y;
  // A point past an end is measured to that end: for a link from (0, 0) to (10, 0), the point (14,
  // 3) has along 1.4, t 1 and the result 25. The two ends must differ, as their squared distance
  // is the divisor.
  const float along = ((p.x - from.x) * dx + (p.y - from.y) * dy) / (dx * dx + dy * dy);
  const float t = std::clamp(along, 0.0f, 1.0f);
  return distance2(p, {from.x + t * dx, from.y + t * dy});
}

// The fourth node of a ring changes sides from ring to ring.
int parentSlot(int slot) {
  // Slot 0 gives -4, and place() takes a negative result as hanging on the centre. Slot 3 hangs on
  // 1, and slot 7, in an odd ring, on 6. A parent's slot is always lower than its child's, so it
  // is already in the arm.
  const int ring = slot / RING, spine = RING * ring;
  switch (slot % RING) {
    case 0: return slot - RING;
    case 3: return ring % 2 == 0 ? spine + 1 : spine + 2;
    default: return spine;
  }
}

Point slotPlace(int branch, int slot) {
  const int ring = slot / RING, place = slot % RING;
  const float wobble = 16 * float(std::sin(0.83 * branch + 0.78 * (ring + 1)));
  const float outwards = TechTreeLayout::HUB_REACH + 310 * float(ring) +
                         std::array<float, RING>{0, 150, 150, 275}[size_t(place)];
  // Must pick the same side as parentSlot(): beside place 1 in even rings, beside place 2 in odd
  // ones.
  const float hanging = ring % 2 == 0 ? 157 : -157;
  const float aside = std::array<float, RING>{wobble, 118 + 0.6f * wobble, -118 + 0.6f * wobble,
                                              hanging + 0.7f * wobble}[size_t(place)];
  // The bend follows the node's own distance before SPREAD is applied. Slot 4 lies 482 outwards,
  // so it turns by 1.2 * ln(482 / 172), about 1.24 radians.
  const double angle = branch * ARM_ANGLE + TechTreeLayout::twist(std::hypot(outwards, aside));
  const double c = std::cos(angle), s = std::sin(angle);
  return {SPREAD * float(outwards * c - aside * s), SPREAD * float(outwards * s + aside * c)};
}

bool firstOfNode(const Tech& tech) {
  const int family = Civ::FAM_OF[size_t(tech.id)];
  return family < 0 || Civ::FAM_RANKS[size_t(family)][0] == tech.id;
}

}  // namespace

double TechTreeLayout::twist(double radius) {
  return radius <= HUB_REACH ? 0 : 1.2 * std::log(radius / HUB_REACH);
}

Point TechTreeLayout::onArm(int branch, double radius) {
  // The radius is one on the finished map, so SPREAD is divided out to get the same bend that
  // slotPlace() gave the nodes.
  const double angle = branch * ARM_ANGLE + twist(radius / SPREAD);
  return {float(radius * std::cos(angle)), float(radius * std::sin(angle))};
}

// The species' own technologies end the arms.
TechTreeLayout::TechTreeLayout(int species) : species(species) {
  // The loop order decides the slots: for each owner, later tiers are appended after earlier ones
  // and so lie further out.
  for (const int owner : {int(EVERY_SPECIES), species}) {
    for (int tier = 0; tier < Tech::TIERS; ++tier) {
      for (const Tech& tech : Civ::TECHS) {
        if (tech.tier == tier && tech.species == owner && !Civ::isAge(tech.id) && firstOfNode(tech)) {
          place(tech);
        }
      }
    }
  }
  for (const int age : Civ::AGE_TECH) {
    if (age >= 0) nodes[size_t(age)].placed = true;
  }
  scatterStars();
}

void TechTreeLayout::place(const Tech& tech) {
  auto& arm = arms[size_t(tech.branch)];
  const int slot = int(arm.size()), before = parentSlot(slot);
  const Node node{slotPlace(tech.branch, slot), before < 0 ? -1 : arm[size_t(before)], true};
  arm.push_back(tech.id);
  anchors.push_back(tech.id);
  extent = std::max(extent, std::hypot(node.x, node.y) + NODE_RADIUS);

  nodes[size_t(tech.id)] = node;
  if (const int family = Civ::FAM_OF[size_t(tech.id)]; family >= 0) {
    // Every rank gets the whole node, parent included, so lookups work with any level of the
    // family.
    for (const int level : Civ::FAM_RANKS[size_t(family)]) nodes[size_t(level)] = node;
  }
}

void TechTreeLayout::scatterStars() {
  // The seed depends on the species alone, so its sky is the same each time. Adding or reordering
  // a draw below changes the stars after it.
  Random random(int32_t(STAR_SEED + species));
  stars.reserve(Tech::BRANCHES * STARS_PER_ARM);
  for (int i = 0; i < Tech::BRANCHES * STARS_PER_ARM; ++i) {
    const int branch = i / STARS_PER_ARM;
    const double depth = random.nextDouble();
    // Depth 0 gives 60 and depth 0.5 about 60 + 0.2 * extent, so stars crowd toward the centre.
    // The factor 0.985 keeps the logarithm finite, and the cap ends the disc at 60 + 1.12 *
    // extent.
    const double radius = 60 + extent * std::min(-0.3 * std::log(1 - 0.985 * depth), 1.12);
    const bool inArm = random.nextDouble() < 0.72;
    const double aside = random.nextGaussian();
    const double angle = inArm ? branch * ARM_ANGLE + twist(radius / SPREAD) +
                                     (50 + 0.11 * radius) * aside / std::max(radius, 60.0)
                               : random.nextDouble() * 2 * PI;
    Star star;
    if (radius / extent < 0.18)
      star.color = 0xFFFFE0B0;
    else if (!inArm)
      star.color = 0xFFD8CCE8;
    else
      star.color = random.nextDouble() < 0.25 ? 0xFFFFFFFF : 0xFFB8D0FF;
    const float size = random.nextFloat();
    star.size = 0.5f + 1.6f * size * size * size;
    star.x = float(radius * std::cos(angle));
    star.y = float(radius * std::sin(angle));
    star.nearest = nearestTech(star);
    star.clear = clearOfNodes(star);
    stars.push_back(star);
  }
}

Point TechTreeLayout::linkStart(int tech) const {
  const int parent = nodes[size_t(tech)].parent;
  if (parent < 0) return {};
  return nodes[size_t(parent)];
}

int TechTreeLayout::nearestTech(Point p) const {
  int best = -1;
  // Starting at the reach, not at infinity, is what leaves -1 for a star with no technology near
  // enough.
  float least = square(LIGHT_REACH);
  for (const int id : anchors) {
    const float d = distance2(p, nodes[size_t(id)]);
    if (d < least) least = d, best = id;
  }
  return best;
}

bool TechTreeLayout::clearOfNodes(Point p) const {
  constexpr float HUB = square(110), NODE = square(149.22f), LINK = square(24);
  if (distance2(p, {}) < HUB) return false;
  return std::ranges::none_of(anchors, [&](int id) {
    const Node& node = nodes[size_t(id)];
    return distance2(p, node) < NODE || distance2ToLink(p, linkStart(id), node) < LINK;
  });
}

bool TechTreeLayout::isNode(const Civ& civ, const Tech& tech) const {
  return nodes[size_t(tech.id)].placed && !Civ::isAge(tech.id) && civ.techShown(tech);
}

bool TechTreeLayout::sameNode(int a, int b) {
  // Technologies without a family share a negative entry, which must not make them one node.
  return a == b || (a >= 0 && b >= 0 && Civ::FAM_OF[size_t(a)] >= 0 &&
                    Civ::FAM_OF[size_t(a)] == Civ::FAM_OF[size_t(b)]);
}

bool TechTreeLayout::linked(int a, int b) const {
  if (sameNode(a, b)) return false;
  const auto leadsTo = [this](int from, int to) {
    const auto& before = Civ::TECHS[size_t(to)].prereqs;
    const int parent = nodes[size_t(to)].parent;
    return (parent >= 0 && sameNode(parent, from)) ||
           std::any_of(before.begin(), before.end(), [from](int id) { return sameNode(id, from); });
  };
  return leadsTo(a, b) || leadsTo(b, a);
}
