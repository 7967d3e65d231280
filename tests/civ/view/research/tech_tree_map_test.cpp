/*
 * Tests the technology atlas on a bare UI kit, with no game view around it. The fixture lays the
 * map out on a 1280 by 720 screen, and the tests touch it at points taken from its targets and
 * buttons. What the map settles itself, such as panning, zooming and selection, is read from its
 * state; what it leaves to others arrives as command ids in a recording host. Buttons come from
 * the last layout, so a test draws again before pressing one that has just appeared or moved. The
 * layout and the card's list of requirements are also tested on their own.
 */
#include "civ/view/research/tech_tree_map.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "civ/view/commands.h"
#include "civ/view/research/tech_tree_map_card.h"
#include "ui/memory_store.h"

namespace {

// Any name asked for gets the same store in memory.
struct StoreContext : Context {
  MemoryStore store;
  SharedPreferences& getSharedPreferences(std::string_view) override { return store; }
};

// Fills in what UiKit leaves abstract; the tests need only its buttons and screen size.
struct Kit : UiKit {
  using UiKit::UiKit;
  void frame() override {}
  void draw(Canvas&) const override {}
  bool onTouchEvent(const MotionEvent&) override { return false; }
  void onSizeChanged(int, int) override {}
};

struct Host : AtlasHost {
  std::vector<int> commands;
  void command(int id) override { commands.push_back(id); }
  std::span<const std::string_view> tabs() const override {
    // Static, because the returned span only points at the array and must outlive the call.
    static constexpr std::array<std::string_view, 2> TABS{"Empire", "Fleet"};
    return TABS;
  }
};

class TechTreeMapTest : public testing::Test {
 protected:
  // At density 1 the coordinates in the tests are plain pixels. The species comes before the first
  // draw because it decides which technologies have a place.
  TechTreeMapTest() {
    kit.density = 1;
    kit.consoleSetSize(1280, 720);
    civ.species = TERRESTRIAL;
    draw();
  }
  void draw(int frames = 1) {
    for (int i = 0; i < frames; ++i) {
      // Each frame adds its buttons anew, so the count starts at zero and none from an earlier
      // frame can be found.
      kit.btnCount = 0;
      Sheet sheet;
      map.layOut(sheet, civ);
    }
  }
  void touch(int action, float x, float y) { map.touch(MotionEvent::pointer(action, x, y), civ); }
  void tap(float x, float y) {
    touch(MotionEvent::DOWN, x, y);
    touch(MotionEvent::UP, x, y);
  }
  // Goes through a real touch at the button's middle instead of sending its id, so a button that
  // lies off the screen or under something else fails here.
  void press(int id) {
    const Btn* button = kit.uiById(id);
    ASSERT_TRUE(button) << id;
    tap(button->rect.centerX(), button->rect.centerY());
  }
  // ASSERT macros do not work in a function that returns a value, so a missing target is recorded
  // as a failure and an empty one returned.
  TechTreeMap::Target target(int id) {
    for (const auto& t : map.targets()) {
      if (t.id == id) return t;
    }
    ADD_FAILURE() << "no target " << id;
    return {};
  }

  // The order of these members matters: the kit is built from the context, and the map from the
  // kit and the host.
  StoreContext context;
  Kit kit{context};
  Host host;
  Civ civ;
  TechTreeMap map{kit, host};
};

// The map's selection holds the plain technology number, while buttons and targets carry it on top
// of ATLAS_TECH.
constexpr int FIRST = Tech::CHEMICAL_ROCKETS, ROCKETS = Cmd::ATLAS_TECH + FIRST;

TEST(TechTreeLayout, PlacesWhatTheSpeciesCanResearchWithRoomAroundIt) {
  for (const int species : {AQUATIC, TERRESTRIAL, ROBOTIC}) {
    const TechTreeLayout layout(species);
    for (const Tech& tech : Civ::TECHS) {
      const bool theirs = tech.species == EVERY_SPECIES || tech.species == species;
      EXPECT_EQ(layout.nodes[size_t(tech.id)].placed, theirs) << tech.name;
    }
    std::vector<TechTreeLayout::Node> placed;
    for (const auto& arm : layout.arms) {
      for (const int id : arm) placed.push_back(layout.nodes[size_t(id)]);
    }
    for (size_t i = 0; i < placed.size(); ++i) {
      for (size_t j = 0; j < i; ++j) {
        // Circles touch at two radii, so this leaves at least half a radius of free space between
        // any two.
        EXPECT_GT(std::hypot(placed[i].x - placed[j].x, placed[i].y - placed[j].y),
                  2.5f * TechTreeLayout::NODE_RADIUS);
      }
    }
  }
}

TEST_F(TechTreeMapTest, EveryTechnologyCanBeShownAndTapped) {
  const auto all = map.targets();
  EXPECT_GT(all.size(), 240u);
  for (const auto& each : all) {
    // Centring first gives each round the same start, so that show() has to bring the target into
    // view by itself.
    map.onUi(Cmd::ATLAS_CENTER, civ);
    map.show(each.id);
    draw();
    press(each.id);
    EXPECT_TRUE(map.cardOf(each.id));
  }
}

TEST_F(TechTreeMapTest, ZoomKeepsThePlaceUnderThePointer) {
  const auto before = target(ROCKETS);
  // The last two factors go far past the limits of the zoom; the place must hold still there too.
  for (const float factor : {1.5f, 0.4f, 1000.0f, 0.0001f}) {
    map.zoomAt(factor, before.x, before.y);
    EXPECT_NEAR(target(ROCKETS).x, before.x, 0.1f);
    EXPECT_NEAR(target(ROCKETS).y, before.y, 0.1f);
  }
  map.reset();
  // The point is the middle of the area below y = 97, at 408.5, and all targets must then fit in
  // that area.
  map.zoomAt(0, 640, (97 + 720) / 2.0f);  // as far as it goes: the whole atlas shows
  for (const auto& each : map.targets()) {
    EXPECT_GT(each.x, 0);
    EXPECT_LT(each.x, 1280);
    EXPECT_GT(each.y, 97);
    EXPECT_LT(each.y, 720);
  }
}

TEST_F(TechTreeMapTest, DragPansWithoutSelecting) {
  const auto before = target(ROCKETS);
  touch(MotionEvent::DOWN, before.x, before.y);
  touch(MotionEvent::MOVE, before.x + 5, before.y);  // a finger is never still
  EXPECT_EQ(target(ROCKETS).x, before.x);
  // One pixel at a time, because the first 8 or so are spent on telling a drag from a tap: of 40
  // pixels, about 32 move the map.
  for (int i = 6; i <= 40; ++i) touch(MotionEvent::MOVE, before.x + float(i), before.y);
  touch(MotionEvent::UP, before.x + 40, before.y);
  EXPECT_EQ(map.selected, -1);
  EXPECT_NEAR(target(ROCKETS).x, before.x + 32, 1.5f);
}

TEST_F(TechTreeMapTest, PinchZoomsAndTapsNothing) {
  const auto before = target(ROCKETS);
  MotionEvent pinch{MotionEvent::POINTER_DOWN, 2, {before.x, before.x + 100}, {before.y, before.y}, 0};
  touch(MotionEvent::DOWN, before.x, before.y);
  map.touch(pinch, civ);
  pinch.action = MotionEvent::MOVE;
  // The fingers go from 100 to 150 apart, which makes the zoom 1.5.
  pinch.xs[1] += 50;
  map.touch(pinch, civ);
  EXPECT_NEAR(target(ROCKETS).radius, 1.5f * before.radius, 0.01f);
  touch(MotionEvent::POINTER_UP, before.x, before.y);
  const float x = target(ROCKETS).x;
  // The finger left over from a pinch must not pan the map, nor select anything when it lifts.
  touch(MotionEvent::MOVE, before.x + 60, before.y);
  EXPECT_EQ(target(ROCKETS).x, x);
  touch(MotionEvent::UP, before.x, before.y);
  EXPECT_EQ(map.selected, -1);
}

TEST_F(TechTreeMapTest, OnlyEmptySpaceDropsTheSelection) {
  press(ROCKETS);
  // The taps below aim at fixed points, so the layout gets time to settle.
  draw(60);
  tap(640, 700);  // on the card, beside its buttons
  tap(400, 30);   // in the header
  EXPECT_EQ(map.selected, FIRST);
  tap(20, 150);
  EXPECT_EQ(map.selected, -1);
}

TEST_F(TechTreeMapTest, AsksItsHostForTheRest) {
  // Enough of everything, so that the research button has nothing to hold it back.
  civ.res.fill(1e6);
  press(ROCKETS);
  draw();
  press(Cmd::ATLAS_RESEARCH);
  press(Cmd::CIV_TAB + 1);
  press(Cmd::ATLAS_RECOMMENDED);
  press(Cmd::ATLAS_CLOSE);
  EXPECT_EQ(host.commands, (std::vector<int>{Cmd::RESEARCH_TECH + FIRST, Cmd::CIV_TAB + 1,
                                             Cmd::RESEARCH_RECOMMENDED, Cmd::PAGE_CLOSE}));
  host.commands.clear();
  civ.researched[FIRST] = true;
  // The known technology is still selected, yet starting it again must not reach the host.
  map.start(civ);
  EXPECT_TRUE(host.commands.empty());
}

TEST_F(TechTreeMapTest, HubStandsForTheNextAge) {
  press(Cmd::ATLAS_HUB);
  EXPECT_EQ(map.selected, Tech::ORBITAL_AGE);
  for (int age = 1; age < Tech::TIERS; ++age) civ.researched[size_t(Civ::AGE_TECH[size_t(age)])] = true;
  // Cleared so that a -1 after the press shows that the hub had no further age to select.
  map.selected = -1;
  draw();
  press(Cmd::ATLAS_HUB);
  EXPECT_EQ(map.selected, -1);
}

// Writes one line per requirement, with + for met and - for open, so a whole card compares as one
// string.
std::string listed(const Civ& civ, int tech) {
  std::string all;
  for (const auto& [met, text] : TechCard::requirements(civ, Civ::TECHS[size_t(tech)])) {
    all += (met ? "+" : "-") + text + "\n";
  }
  return all;
}

TEST(TechCard, ListsWhatIsStillNeeded) {
  Civ civ;
  civ.species = TERRESTRIAL;
  civ.res = {};
  civ.researched[Tech::ORBITAL_AGE] = true;
  EXPECT_EQ(listed(civ, Tech::JUMP_DRIVE),
            "-Reach Interplanetary Age\n-Research Ion Drives\n-Research Nuclear Thermal Rockets\n"
            "+Free research slot\n-Science: 0.0 / " +
                Civ::fmt(civ.techSci(Civ::TECHS[Tech::JUMP_DRIVE])) + "\n");
  // For a known technology the lines about slot and science drop out, while ages and prerequisites
  // stay.
  civ.researched[Tech::JUMP_DRIVE] = true;  // knowing it costs nothing more
  EXPECT_EQ(listed(civ, Tech::JUMP_DRIVE),
            "-Reach Interplanetary Age\n-Research Ion Drives\n-Research Nuclear Thermal Rockets\n");
  EXPECT_NE(listed(civ, Tech::INTERPLANETARY_AGE).find("-Orbital Age technologies: 0 / "), std::string::npos);
  EXPECT_NE(listed(civ, Tech::DEEP_HABITATS).find("-Not available to your species"), std::string::npos);

  // The second technology of the first family is its first upgrade, so the numeral runs one behind
  // the rank.
  const int second = Civ::FAM_RANKS[0][1];
  EXPECT_EQ(TechCard::name(civ, Civ::TECHS[size_t(second)]), std::string(Civ::FAM_NAME[0]) + " · Upgrade I");
}

}  // namespace
