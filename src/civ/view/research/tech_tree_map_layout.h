// Where everything lies on the technology atlas: a spiral galaxy with an arm for each research branch, that
// carries its technologies outwards from age to age, among four thousand stars. It follows from the tables
// and the species alone.
#pragma once

#include <array>
#include <vector>

#include "civ/rules/civ.h"
#include "gfx/color.h"
#include "world/vec2.h"

struct TechTreeLayout {
  static constexpr float NODE_RADIUS = 43, HUB_REACH = 172;  // map units, as all lengths here

  using Point = Vec2;
  struct Node : Point {
    int parent = -1;  // in the same branch; the first of a branch hangs on the centre
    bool placed = false;
  };
  struct Star : Point {
    float size;
    Argb color;
    int nearest;  // the technology that lights it, or -1
    bool clear;   // of nodes and links
  };

  int species = -1;
  std::array<Node, Tech::COUNT> nodes;                // all levels of a family share a place
  std::array<std::vector<int>, Tech::BRANCHES> arms;  // technologies from the centre outwards
  std::vector<Star> stars;
  float extent = HUB_REACH;  // radius of the whole

  TechTreeLayout() = default;
  explicit TechTreeLayout(int species);

  // How far the spiral has turned at this distance from the centre.
  static double twist(double radius);
  // The place of an arm's middle line.
  static Point onArm(int branch, double radius);

  // Whether it is drawn as a node now. Ages aren't: the centre stands for them.
  bool isNode(const Civ& civ, const Tech& tech) const;
  static bool sameNode(int a, int b);
  bool linked(int a, int b) const;  // by the tree or as a prerequisite
  Point linkStart(int tech) const;  // its parent, or the centre

 private:
  void place(const Tech& tech);
  void scatterStars();
  int nearestTech(Point p) const;
  bool clearOfNodes(Point p) const;

  std::vector<int> anchors;  // one for each node
};
