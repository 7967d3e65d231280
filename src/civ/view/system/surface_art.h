// What life and people add to the worlds of the shown system: the glow of living worlds, cities, fields and
// roads, and the works that colonies and operations have put up. It turns with the world's own surface.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "civ/rules/records.h"
#include "civ/view/system/surface_sites.h"
#include "gfx/canvas.h"
#include "gfx/path.h"

class CivView;
struct Globe;
struct SurfacePainter;

class SurfaceArt {
 public:
  explicit SurfaceArt(CivView& view) : view(view) {}

  void draw(Canvas& canvas);

 private:
  struct Work {
    Works::Kind kind;
    bool damaged;
  };
  // Where things stand on a world. To find that is costly, so it is kept until the world or the list changes.
  struct Ground {
    int64_t seed = 0;
    int type = 0, homeStyle = 0;
    std::vector<GroundPoint> life, cities, works;
    std::vector<Works::Kind> kinds;
    std::optional<GroundPoint> capital;
    bool onWater = false;
  };

  void drawWorld(Canvas& canvas, Body& world, float r);
  Globe globeOf(const Body& world, float r) const;
  Ground& groundOf(Body& world);
  void listWorks(const Body& world, const Colony* colony);
  void drawDomes(SurfacePainter& painter, const Body& world, const Colony* colony,
                 std::span<const GroundPoint> cities);
  void drawWorks(SurfacePainter& painter, Body& world, Ground& ground, const Colony* colony,
                 std::span<const GroundPoint> cities);

  CivView& view;
  Paint paint;
  Path path;
  std::unordered_map<std::string, Ground> grounds;  // by world
  std::vector<const Colony*> colonies;              // of the shown system
  std::vector<const WorldOp*> operations;
  std::vector<Work> list;  // of the world being drawn
  std::vector<Works::Kind> kinds;
};
