// A player who does anything at any time. Each seed plays another game: --gtest_shuffle --gtest_repeat=500
#include <algorithm>
#include <cmath>

#include "game_fixture.h"
#include "world/random.h"

namespace {

// Draws each choice from one seeded generator, so a seed repeats its game as long as the view
// answers alike. Adding, removing or reordering a draw changes what every seed plays from there
// on.
class Player {
 public:
  Player(SimView& view, int64_t seed) : v(view), dice(seed) {}

  // One thing that a hand may do; step lets a frame pass.
  template <typename Step>
  void act(Step&& step) {
    const float x = place(v.width), y = place(v.height);
    // Of twelve equal chances taps and drags have two each. Only 11 reaches the default, which
    // sets the highest speed, and case 10 goes back just one time in four.
    switch (dice.nextInt(12)) {
      case 0:
      case 1: touch(MotionEvent::DOWN, x, y), step(), touch(MotionEvent::UP, x, y); break;
      case 2:
      case 3: drag(x, y, step); break;
      case 4: pinch(x, y, step); break;
      case 5: v.zoomAt(dice.nextBoolean() ? 1.25 : 0.8, x, y); break;
      case 6: pressControl(); break;
      case 7: v.command(dice.nextInt(1000)); break;
      case 8: v.command(Cmd::BODY_ACTION + dice.nextInt(13)); break;
      case 9: v.setMode(dice.nextInt(int(SimView::TOOLS.size()))); break;
      case 10:
        if (dice.nextInt(4) == 0) v.onBack();
        break;
      default: v.speedIndex = int(v.speeds().size()) - 1;
    }
  }

 private:
  float place(int size) { return dice.nextFloat() * float(size); }
  void touch(int action, float x, float y) { v.onTouchEvent(MotionEvent::pointer(action, x, y)); }

  template <typename Step>
  void drag(float x, float y, Step&& step) {
    const float dx = place(60) - 30, dy = place(60) - 30;
    touch(MotionEvent::DOWN, x, y);
    // The point moves on inside the call, so steps add up: 19 moves of -30 end 570 away, which may
    // be far outside the view. With a draw of 0 the drag is a plain press and release.
    for (int i = dice.nextInt(20); i > 0; --i) touch(MotionEvent::MOVE, x += dx, y += dy), step();
    if (dice.nextInt(8) == 0) v.onBack();  // a key in the middle of it
    touch(dice.nextInt(8) ? MotionEvent::UP : MotionEvent::CANCEL, x, y);
  }

  template <typename Step>
  void pinch(float x, float y, Step&& step) {
    float half = place(300);
    // One event carries both fingers, placed evenly about x. After many inward moves half can turn
    // negative, and the fingers have then crossed.
    const auto both = [&](int action) {
      MotionEvent event = MotionEvent::pointer(action, x - half, y);
      event.pointerCount = 2;
      event.xs[1] = x + half;
      event.ys[1] = y;
      v.onTouchEvent(event);
    };
    touch(MotionEvent::DOWN, x - half, y);
    both(MotionEvent::POINTER_DOWN);
    for (int i = dice.nextInt(10); i > 0; --i) half += place(80) - 40, both(MotionEvent::MOVE), step();
    both(MotionEvent::POINTER_UP);
    touch(MotionEvent::UP, x, y);
  }

  void pressControl() {
    if (!v.btnCount) return;
    // The rectangle is copied, so the release meets the same point even when the press changes the
    // buttons.
    const RectF r = v.btnPool[size_t(dice.nextInt(v.btnCount))].rect;
    touch(MotionEvent::DOWN, r.centerX(), r.centerY());
    touch(MotionEvent::UP, r.centerX(), r.centerY());
  }

  SimView& v;
  Random dice;
};

bool finite(std::initializer_list<double> values) {
  return std::ranges::all_of(values, [](double value) { return std::isfinite(value); });
}

// A failed ASSERT only leaves this function; the caller's loop has to ask HasFatalFailure to stop
// the game.
void expectSound(const SimView& v) {
  const Scene& s = v.scene;
  for (const auto& b : s.bodies) {
    ASSERT_TRUE(finite({b->x, b->y, b->vx, b->vy, b->mass, b->radius}) && b->mass > 0) << b->name;
  }
  const Particles& p = s.particles;
  for (size_t i = 0; i < size_t(p.count); ++i) ASSERT_TRUE(finite({p.x[i], p.y[i], p.vx[i], p.vy[i]}));
  for (const auto& ring : s.shocks) ASSERT_TRUE(finite({ring->x, ring->y, ring->radius}));
  for (const auto& blast : s.blasts) ASSERT_TRUE(finite({blast.x, blast.y, blast.radius}));
  for (const auto& cloud : s.remnants) ASSERT_TRUE(finite({cloud.x, cloud.y, cloud.radius}));
  ASSERT_TRUE(finite({v.camera.camX, v.camera.camY, v.map.panX, v.map.panY, v.game.galTime}));
  // A zoom that is not a number fails here too, since its comparisons are false.
  ASSERT_TRUE(v.camera.zoom >= 0.02 && v.camera.zoom <= 300 && v.map.zoom > 0);
  ASSERT_LE(s.bodies.size(), 1000u);
  ASSERT_LE(s.fx.size() + s.shocks.size() + s.storms.size() + s.blasts.size() + s.remnants.size(), 1000u);
  ASSERT_LE(v.game.travellers.size(), Traveller::MOST);
}

}  // namespace

TEST_F(GameTest, AnythingAtAnyTimeLeavesASoundWorld) {
  // GoogleTest reports seed 0 unless shuffling is on, so a plain run always plays seed 1. The
  // trace below prints the seed with a failure, to play it again.
  const int seed = testing::UnitTest::GetInstance()->random_seed() + 1;
  SCOPED_TRACE(seed);
  Run run(home);
  Player player(run.view, seed);
  run.newGalaxy();
  for (int i = 0; i < 100 && !HasFatalFailure(); ++i) {
    player.act([&] { run.steps(); });
    run.steps();
    expectSound(run.view);
  }
}
