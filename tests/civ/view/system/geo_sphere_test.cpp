/*
 * Checks that the shared sphere's panels and struts are built in one fixed order, naming each
 * index once, and that their corners lie at distance 1 from the centre.
 */
#include "civ/view/system/geo_sphere.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

// Takes a copy, as sorting must not touch the shared sphere. Sorted, the list has to read 0, 1, 2
// and so on: {2, 0, 1} passes, while {0, 2, 2} fails at index 1 for the missing 1.
template <class Order>
void expectEachOnce(Order order) {
  std::sort(order.begin(), order.end());
  for (size_t i = 0; i < order.size(); ++i) ASSERT_EQ(order[i], int(i));
}

// Everyone sees the same panel arrive next, so the orders must come out alike on every machine.
TEST(GeoSphere, IsBuiltInTheSameOrderEverywhere) {
  const GeoSphere& sphere = GeoSphere::get();
  const auto& panels = sphere.panelOrder;
  const auto& struts = sphere.strutOrder;
  EXPECT_EQ(std::vector<int>(panels.begin(), panels.begin() + 5), (std::vector{319, 653, 573, 549, 648}));
  EXPECT_EQ(std::vector<int>(panels.end() - 3, panels.end()), (std::vector{452, 92, 93}));
  EXPECT_EQ(std::vector<int>(struts.begin(), struts.begin() + 5), (std::vector{253, 134, 118, 136, 140}));
  EXPECT_EQ(std::vector<int>(struts.end() - 3, struts.end()), (std::vector{33, 12, 164}));
  expectEachOnce(panels);
  expectEachOnce(struts);
}

TEST(GeoSphere, LiesOnTheUnitSphere) {
  const auto expectOnIt = [](GeoSphere::Point p) { ASSERT_NEAR(std::hypot(p.x, p.y, p.z), 1, 1e-6); };
  const GeoSphere& sphere = GeoSphere::get();
  for (const auto& panel : sphere.panels) std::for_each(panel.begin(), panel.end(), expectOnIt);
  for (const auto& strut : sphere.struts) std::for_each(strut.begin(), strut.end(), expectOnIt);
}

}  // namespace
