// Territories and wild regions of the galaxy map, and the pictures that they are kept in.
#include "civ/view/map/territories.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "platform/graphics/renderer.h"

namespace {

using Sources = TerritorySources;

// An extent is the stretch on the x axis that a path covers. Tests compare these edges alone and
// leave the height of a shape out of account.
struct Extent {
  float left, right;
};
// The coordinates alternate x and y, so steps of two visit the x values only. The bounds start
// inverted, which lets the first point set both; a path without points comes back with left at 1e9
// and right at -1e9.
Extent across(const Path& path) {
  Extent e{1e9f, -1e9f};
  for (size_t i = 0; i < path.coords.size(); i += 2) {
    e = {std::min(e.left, path.coords[i]), std::max(e.right, path.coords[i])};
  }
  return e;
}

// A row of stars, 50 apart, with a small company on both sides to fill out the galaxy.
Sources row() {
  Sources s;
  s.extent = 1000;
  s.laneLength = 50;
  // The middle row has to come first, because the tests name their stars by index. Star i stands
  // at x = -400 + 50 * i there, so 6 is at -100, 8 at 0, 10 at 100 and 16 at 400.
  for (int y : {0, -50, 50}) {
    for (int x = -400; x <= 400; x += 50) s.stars.push_back({float(x), float(y), -1, -1, true, false});
  }
  return s;
}

TEST(TerritoriesTest, MeetHalfwayAndEndWithTheGalaxy) {
  Sources s = row();
  s.holders = {{0xFF00FF00, {{6, 110}}}, {0xFFFF0000, {{10, 110}}}};  // at -100 and 100
  const TerritoryOutlines found = TerritoryOutlines::of(s);
  ASSERT_EQ(found.territories.size(), 2u);
  const Extent a = across(found.territories[0].fill), b = across(found.territories[1].fill);
  EXPECT_LT(a.left, -140);
  // The two holders mirror each other around x = 0 and have the same reach, so their border has to
  // fall halfway between them.
  EXPECT_NEAR(a.right, -b.left, 2);
  EXPECT_LE(a.right, b.left + 1);
  EXPECT_EQ(found.territories[1].color, 0xFFFF0000u);

  s.holders = {{0xFF00FF00, {{16, 400}}}};  // at the end of the row, reaching far beyond it
  // The reach alone would carry the fill to 800. It has to stop within 75, one and a half lane
  // lengths, of the last stars.
  EXPECT_LT(across(TerritoryOutlines::of(s).territories[0].fill).right, 400 + 75);
}

TEST(TerritoriesTest, KeepClearOfMagnetars) {
  Sources s = row();
  s.holders = {{0xFF00FF00, {{8, 150}}}};
  const float before = across(TerritoryOutlines::of(s).territories[0].fill).right;
  // The fourth value is the kind of hazard. The star lies at 110, inside the holder's reach of
  // 150, so it pushes the edge back.
  s.stars.push_back({110, 0, -1, 0, true, false});
  const float beside = across(TerritoryOutlines::of(s).territories[0].fill).right;
  // The star stays in the list, but once absorbed it no longer counts, and the edge returns to
  // where it was.
  s.stars.back().absorbed = true;
  EXPECT_LT(beside, before);
  EXPECT_FLOAT_EQ(across(TerritoryOutlines::of(s).territories[0].fill).right, before);
}

TEST(TerritoriesTest, RegionsLeaveTerritoriesOutAndHideWhatIsUncharted) {
  const Galaxy galaxy("Test", 7, 0, 120, 30, Galaxy::lanesArg(1, 0));
  Sources s;
  s.scale = galaxy.scale;
  s.extent = galaxy.extent();
  s.laneLength = 60 * galaxy.scale;
  s.wilds = Wilds::of(galaxy);
  for (const auto& sys : galaxy.systems) {
    s.stars.push_back({sys.x, sys.y, s.wilds->regionAt(sys), sys.hazardKind, true, sys.absorbed});
  }
  const TerritoryOutlines known = TerritoryOutlines::of(s);
  EXPECT_EQ(known.regions.size(), s.wilds->regions.size());
  EXPECT_FALSE(known.uncharted);
  EXPECT_FALSE(known.names.empty());
  EXPECT_TRUE(std::ranges::is_sorted(known.names, std::greater(), &TerritoryOutlines::Name::stars));

  for (auto& star : s.stars) star.charted = false;
  const TerritoryOutlines unknown = TerritoryOutlines::of(s);
  EXPECT_TRUE(unknown.regions.empty());
  EXPECT_TRUE(unknown.names.empty());
  ASSERT_TRUE(unknown.uncharted);
  EXPECT_FALSE(unknown.uncharted->fill.isEmpty());
}

class MapLayerTest : public testing::Test {
 protected:
  // A frame; returns how many pieces it painted.
  int frame(int64_t version = 1) {
    // The counter is never reset, so a frame's share is the difference between its values before
    // and after.
    const int before = painted;
    kx_gfx_begin_frame(100, 100);
    {
      // The inner scope destroys the canvas before the frame ends.
      Canvas canvas;
      // A picture has three pieces here. The running count taken modulo 3 demands them in the
      // order 0, 1, 2, even where a picture is spread over several frames.
      layer.update(view, {version, 0, 0, 3,
                          [this](Canvas&, int piece, int, float) { EXPECT_EQ(piece, painted++ % 3); }});
      layer.draw(canvas, view);
    }
    kx_gfx_end_frame();
    return painted - before;
  }
  int settle() {
    int sum = 0;
    for (int i = 0; i < 30; ++i) sum += frame();
    return sum;
  }

  MapLayer layer{0.5f};
  MapLayer::View view{100, 100, {}};
  int painted = 0;
};

TEST_F(MapLayerTest, PaintsAnewOnlyWhenSomethingChanged) {
  // Two pictures of three pieces each make 6.
  EXPECT_EQ(settle(), 6);  // a coarse picture first, a fine one once the map rests
  EXPECT_EQ(settle(), 0);
  view.toScreen.postTranslate(3, 0);  // within the margin
  EXPECT_EQ(settle(), 0);
  // Together with the first shift the map is now 43 away from where it was painted, which the
  // margin no longer covers.
  view.toScreen.postTranslate(40, 0);
  EXPECT_GE(settle(), 3);
  view.toScreen.postScale(3, 3);
  EXPECT_GE(settle(), 3);
  EXPECT_EQ(settle(), 0);
  int again = 0;
  // The view has not moved, so a new version costs one picture of three pieces, without a coarse
  // one before it.
  for (int i = 0; i < 30; ++i) again += frame(2);
  EXPECT_EQ(again, 3);
}

}  // namespace
