// The sandbox's vocabulary: speeds, tools, choices of the placement tools.
#include "sandbox/sim_view.h"

using enum ToolId::Id;

// Holds the fixed lists from which the sandbox's buttons, hints and placement tools pick by
// position, and finds the category of a tool. Positions are the contract: a tool's number is its
// place in TOOLS, speedIndex points into either list of speeds, and planetPick less one points
// into PLANET_MASS. Moving or inserting an entry changes what an index means, so whatever counts
// on the order has to change with it.
const std::array<double, 11> SimView::SPEEDS{0.01, 0.02, 0.05, 0.1, 0.25, 0.5, 1, 2, 4, 8, 16};
// speedIndex serves both lists, yet means different speeds: 6 is speed 1 in SPEEDS and 4 here.
const std::array<double, 7> SimView::CIV_SPEEDS{0.25, 0.5, 0.75, 1, 1.5, 2, 4};
// In the order of QUALITY_BUDGET, which options.quality indexes.
const std::array<std::string_view, 3> SimView::QUALITY_NAMES{"Fast", "Balanced", "Precise"};
const std::array<std::string_view, 5> SimView::PRESETS{"Solar System", "Binary Stars", "Protoplanetary Disk",
                                                       "Lone Star", "Unique System"};

const std::array<SimView::Tool, 13> SimView::TOOLS{{
    {"None", Icon::BARRED, "Just watch and inspect",
     "Just watch: drag to pan, pinch to zoom, tap a body for info"},
    {"Fling", Icon::FLING, "Slingshot any body",
     "Press a body, drag back like a slingshot, release to fling"},
    {"Planet", Icon::PLANET, "Place a planet in orbit",
     "Hold and slide to where it should orbit, then let go. Start on a body (or select one) to orbit it"},
    {"Moon", Icon::MOON, "Give a planet a moon",
     "Hold and slide out from a planet, then let go: the moon orbits at that distance"},
    {"Star", Icon::STAR, "Place a star or black hole",
     "Hold and slide to where it should orbit, then let go. Start on a star (or select one) to orbit it"},
    {"Comets", Icon::COMET, "Launch a comet swarm", "Drag back and release to launch a swarm of comets"},
    {"Grav Well", Icon::WELL, "Pull everything to your finger",
     "Hold and drag: everything is pulled toward your finger"},
    {"Shockwave", Icon::SHOCKWAVE, "Blast things outward", "Tap to blast everything nearby outward"},
    {"Detonate", Icon::BURST, "Blow a planet apart", "Tap a planet to blow it apart"},
    {"Stabilize", Icon::CIRCULAR_ORBIT, "Make an orbit perfectly circular",
     "Tap a body to put it on a perfect circular orbit"},
    {"Supernova", Icon::SUPERNOVA, "Make a star explode",
     "Tap a star: it explodes, blasts its neighbours and leaves a remnant"},
    {"Nova", Icon::NOVA, "A star flares and puffs off gas",
     "Tap a star: it flares up and throws off a shell of gas"},
    {"Solar Wind", Icon::WIND, "Hold to blow light things away",
     "Hold near a star: its wind blows dust, comets and small moons away"},
}};

// A tool left out of these lists would be counted under Observe, as categoryOf falls back to 0.
const std::array<SimView::Category, 5> SimView::CATEGORIES{{
    {"Observe", 0xFF9AA8C8, {WATCH}},
    {"Create", 0xFFFF9817, {PLANET, MOON, STAR, COMETS}},
    {"Move", 0xFF7CFFB0, {FLING, STABILIZE, WELL}},
    {"Destroy", 0xFFFF8A5A, {SHOCKWAVE, DETONATE}},
    {"Star Powers", 0xFFFFD060, {SUPERNOVA, NOVA, WIND}},
}};

// Name, starting mass, least and greatest mass, then the state. The ranges of the four ordinary
// stars join without overlap, as 3499 and 3500 do. The white dwarf and the neutron star overlap
// them, so mass alone can't tell these two and they carry a state.
const std::array<SimView::StarChoice, 7> SimView::STAR_CHOICES{{
    {"Red dwarf", 2500, 500, 3499},
    {"Orange dwarf", 7000, 3500, 8999},
    {"Sun-like star", 20000, 9000, 39999},
    {"Blue giant", 45000, 40000, 59999},
    {"White dwarf", 12000, 2000, 27999, Body::WHITE_DWARF},
    {"Neutron star", 25000, 5000, 59999, Body::NEUTRON_STAR},
    {"Black hole", 65000, 60000, 300000},
}};

const std::array<double, 10> SimView::PLANET_MASS{1, 2, 5, 6, 5, 1.5, 2, 5, 60, 12};

int SimView::categoryOf(int tool) {
  for (size_t i = 0; i < CATEGORIES.size(); ++i) {
    const auto& tools = CATEGORIES[i].tools;
    if (std::find(tools.begin(), tools.end(), tool) != tools.end()) return int(i);
  }
  return 0;
}
