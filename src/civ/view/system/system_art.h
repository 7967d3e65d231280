// What a civilization adds to the sight of a star system: cities and farms on worlds, swarms around stars,
// its craft with their orbits, and marks on its colonies.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "civ/rules/records.h"
#include "civ/view/flight/flight.h"
#include "gfx/canvas.h"
#include "gfx/path.h"
#include "ui/icons.h"

class CivView;
class SurfaceArt;
class SwarmArt;

class SystemArt {
 public:
  explicit SystemArt(CivView& view);
  ~SystemArt();

  void drawBehindBodies(Canvas& canvas);
  void drawWorld(Canvas& canvas);
  void reserveLabels();  // before the bodies' names are placed
  // The ellipse of an orbit about a place; fades away behind the body, if one is given.
  void drawEllipse(Canvas& canvas, const Orbit& orbit, Argb color, const Body* body, double hostX,
                   double hostY);
  void badge(Canvas& canvas, Icon::Id icon, Argb color, float x, float y);

 private:
  // A body as it appears, in pixels.
  struct Disc {
    float x = 0, y = 0, r = 0;
  };
  Disc discOf(const Body& body) const;
  std::optional<Disc> shownWorld(std::string_view name) const;  // nothing when it is off the screen
  void ring(Canvas& canvas, const Disc& disc, float away, float width, Argb color);

  // ---- colonies
  struct Mark {
    const Colony* colony;
    Disc disc;
    bool roomy;  // for more than a ring
  };
  void markColonies();
  void drawColony(Canvas& canvas, const Mark& mark);
  void drawRivalColony(Canvas& canvas, const RCol& colony);
  struct RivalLabel {
    std::string text;
    float x, y;  // its middle, on the baseline
    Argb color;
  };
  std::optional<RivalLabel> rivalLabel(const RCol& colony) const;

  // ---- craft
  void drawCraft(Canvas& canvas, const CraftRec& craft, const BodyPtr& body);
  void nameCraft(Canvas& canvas, const CraftRec& craft, bool selected, const Disc& at,
                 const std::optional<Disc>& host);
  void drawPods(Canvas& canvas);

  CivView& view;
  std::unique_ptr<SurfaceArt> surfaces;
  std::unique_ptr<SwarmArt> swarms;
  std::vector<Mark> marks;  // of this frame, the largest colony first
  Path path;
};
