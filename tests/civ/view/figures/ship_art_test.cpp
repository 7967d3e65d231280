/*
 * Checks the size, tint and load that ships are drawn with, and that drawing leaves the shared
 * paint unchanged. The fixture starts a run, gives it a plain Civ and empties the scene, so that
 * just the bodies a test adds can affect the art. Most checks ask ShipArt for a value; the last
 * one really draws, inside a graphics frame.
 */
#include "civ/view/figures/ship_art.h"

#include <memory>

#include "civ/rules/civ.h"
#include "civ/view/figures/craft_art.h"
#include "sandbox/game_fixture.h"
#include "world/catalogue/materials.h"

namespace {

class ShipArtTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    run = std::make_unique<Run>(home);
    run->view.game.civ = std::make_shared<Civ>();
    run->view.game.civ->enter(run->view.game.galaxy);
    run->view.scene.bodies.clear();
  }

  // The scene holds pointers, so the reference stays good when more bodies are added.
  Body& add(double x, double mass, bool star = false) {
    auto body = std::make_shared<Body>("Body", 0xFFFFFFFF, star, x, 0, 0, 0, mass);
    run->view.scene.bodies.push_back(body);
    return *body;
  }

  std::unique_ptr<Run> run;
};

TEST_F(ShipArtTest, ShipsGrowWithTheWorldNextToThem) {
  SimView& view = run->view;
  ShipArt art(view);
  add(10, 1000, true);
  add(10, 5).craftKind = Civ::ORBITAL_STATION;
  // A star and a station right at the spot are no worlds to measure by, which leaves the plain
  // size.
  EXPECT_FLOAT_EQ(art.scaleAt(10, 0), 0.18f);

  Body& small = add(0, 1);
  Body& large = add(1000, 300);
  // Makes the small world's radius 20 on the screen before density, from which the expected 20 *
  // 0.32 / 30 = 0.213 follows.
  view.camera.zoom = 20 * view.density / small.radius;
  EXPECT_NEAR(art.scaleAt(1, 0), 20 * 0.32 / 30, 0.01);
  EXPECT_FLOAT_EQ(art.scaleAt(999, 0), 0.75f);
  // A dead world no longer counts, so even right beside it the small one, 999 away, sets the size.
  large.alive = false;
  EXPECT_NEAR(art.scaleAt(999, 0), 20 * 0.32 / 30, 0.01);
  EXPECT_FLOAT_EQ(art.hostileScale(0, 0), 0.3f);
}

TEST_F(ShipArtTest, FreightersShowTheLargestLoadOfTheirRoute) {
  const ShipArt art(run->view);
  Vessel freighter;
  freighter.home = 2;
  freighter.target = 7;
  const Argb none = art.cargoTint(freighter);

  const auto load = [&](int from, int to, int material, double amount) {
    Supply::Load l;
    l.from = from, l.to = to, l.material = material, l.amount = amount;
    run->view.game.civ->supplyLoads.push_back(l);
  };
  // The largest load of them all, but bound for system 3 and not for 7, so it must not tint this
  // freighter.
  load(2, 3, Materials::IRON, 90);
  EXPECT_EQ(art.cargoTint(freighter), none);
  load(2, 7, Materials::IRON, 10);
  load(7, 2, Materials::WATER, 30);
  // Both directions of the route count: 30 of water on the way back outweigh 10 of iron on the way
  // out.
  EXPECT_EQ(art.cargoTint(freighter), Materials::KEY_MAP_COLORS[Materials::WATER]);
}

TEST_F(ShipArtTest, VesselsAreLadenOnTheRightLeg) {
  const auto laden = [](int kind, int state, bool damaged = false) {
    Vessel v;
    v.kind = kind, v.state = state, v.damaged = damaged;
    return ShipArt::loaded(v);
  };
  EXPECT_TRUE(laden(Vessel::FREIGHTER, Vessel::OUTBOUND));
  // Tankers fly out empty, and miners come home full unless they were damaged.
  EXPECT_FALSE(laden(Vessel::TANKER, Vessel::OUTBOUND));
  EXPECT_TRUE(laden(Vessel::MINER, Vessel::HOMEBOUND));
  EXPECT_FALSE(laden(Vessel::MINER, Vessel::HOMEBOUND, true));
  EXPECT_FALSE(laden(Vessel::ESCORT, Vessel::HOMEBOUND));
}

// Other screens draw with the same paint right afterwards.
TEST_F(ShipArtTest, AllArtLeavesThePaintAsItWas) {
  SimView& view = run->view;
  CraftArt craft(view);
  ShipArt ships(view);
  const auto expectClean = [&] {
    EXPECT_EQ(view.fillPaint.style, Paint::FILL);
    EXPECT_FALSE(view.fillPaint.shader);
  };
  // Drawing needs an open frame, and the inner braces destroy the canvas before that frame ends.
  kx_gfx_begin_frame(view.width, view.height);
  {
    Canvas canvas;
    for (const float scale : {0.2f, 3.0f}) {
      for (int kind = -1; kind <= 18; ++kind) {
        craft.draw(canvas, kind, true, 100, 100, 1, 2.5, scale);
        expectClean();
      }
      // The 48 turns take each part through its whole range, -1 included where it has one, but not
      // through every combination.
      for (int i = 0; i < 6 * 8; ++i) {
        ShipLook look;
        look.role = i % 5, look.hull = i % 6 - 1, look.drive = i % 8 - 1, look.weapon = i % 7 - 1;
        look.load = 0.5f;
        ships.draw(canvas, look, {100, 100, 1, scale}, 2.5);
        expectClean();
      }
      for (const float opacity : {0.0f, 0.5f, 1.0f}) {
        ships.drawRaider(canvas, 0xFFFF5A5A, {100, 100, 1, scale}, opacity);
        ships.drawRival(canvas, 0xFF123456 + Argb(100 * opacity), {100, 100, 1, scale}, opacity);
        expectClean();
      }
    }
  }
  kx_gfx_end_frame();
}

}  // namespace
