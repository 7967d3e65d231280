// Construction sites: beside a world of their system, as a craft that grows inside its scaffold, and as
// badges on the galaxy map.
#pragma once

#include "civ/rules/supply/sites.h"
#include "gfx/canvas.h"
#include "world/bodies/body.h"
#include "world/vec2.h"

class CivView;
class MapPen;

class SiteMarks {
 public:
  explicit SiteMarks(CivView& view) : view(view) {}

  void reserveLabels();  // room for the sites themselves
  void drawSystem(Canvas& canvas);
  void drawMap(MapPen& pen) const;

 private:
  using Place = Vec2;
  BodyPtr anchor() const;
  Place placeOf(const Body& anchor, const Sites::Site& site, int nth) const;
  template <typename Visit>
  void each(const Visit& visit) const;  // site of the shown system, with its anchor and place
  void drawFrame(Canvas& canvas, const Sites::Site& site, Place at) const;
  void drawScaffold(Canvas& canvas, const Sites::Site& site, Place at) const;
  void drawSparks(Canvas& canvas, float x, float top, float height) const;
  void drawTether(Canvas& canvas, const Body& anchor, const Sites::Site& site, Place at) const;
  void label(Canvas& canvas, const Sites::Site& site, Place at) const;
  Argb statusColor(const Sites::Site& site) const;

  CivView& view;
};
