// The mesh of a sphere of panels around a star, and the order in which it is built: in ragged belts from the
// equator to the poles, the same for everyone.
#pragma once

#include <array>
#include <cstdint>

struct GeoSphere {
  static constexpr int PANELS = 720, STRUTS = 270;

  struct Point {
    float x, y, z;  // y is the axis
  };
  using Panel = std::array<Point, 3>;
  using Strut = std::array<Point, 2>;

  std::array<Panel, PANELS> panels;
  std::array<Strut, STRUTS> struts;
  std::array<int16_t, PANELS> panelOrder;
  std::array<int16_t, STRUTS> strutOrder;

  static const GeoSphere& get();

 private:
  GeoSphere();
};
