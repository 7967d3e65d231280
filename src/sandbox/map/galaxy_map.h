// The galaxy map: the whole galaxy from above, slowly turning, with the route from here to the selected star.
// A civilization adds its marks and a card of its own.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "sandbox/map/galaxy_art.h"
#include "sandbox/map/still_picture.h"
#include "sandbox/sim_view.h"
#include "ui/screen.h"

class GalaxyMap : public Screen {
 public:
  explicit GalaxyMap(SimView& sim) : Screen(sim), sim(sim) {}

  std::string_view name() const override { return "map"; }
  Cover cover() const override { return ALL; }
  Controls::Context context() const override { return Controls::MAP; }
  void layOut() override;
  void drawBehind(Canvas& canvas) const override;
  bool command(int id) override;
  bool act(Controls::Act act) override;
  bool back() override;
  bool touch(const MotionEvent& event) override;
  bool wheel(float x, float y, float steps) override;

 private:
  void updateRoute();
  void measureLanes();
  void addControls();
  void drawMapHeader();
  void drawSystemCard(Galaxy::StarSys& sys);
  std::string routeLine(const Galaxy::StarSys& sys) const;
  void surprise();
  void travel();

  void paintGround(Canvas& canvas, const GalaxyArt::Plane& plane) const;
  void drawHalos(Canvas& canvas, const GalaxyArt::Plane& plane) const;
  void drawLanes(Canvas& canvas, const GalaxyArt::Plane& plane) const;
  void drawRoute(Canvas& canvas, const GalaxyArt::Plane& plane) const;
  void drawMapStars(Canvas& canvas, GalaxyArt& art, const GalaxyArt::Plane& plane) const;
  void drawTravellers(Canvas& canvas, const GalaxyArt::Plane& plane) const;
  void drawMapMarks(Canvas& canvas, const GalaxyArt::Plane& plane) const;
  void drawYouAreHere(Canvas& canvas, const GalaxyArt::Plane& plane) const;

  SimView& sim;

  int lastPressed = -1;  // control under the last press; -1 none
  int64_t lastPressAt = INT64_MIN / 2;

  mutable StillPicture ground;  // sky, haze and dust

  // Lanes by length, for their widths; kept while their number stays.
  int measuredLanes = -1;
  double medianLane = 1;
  std::vector<bool> longLanes;
};
