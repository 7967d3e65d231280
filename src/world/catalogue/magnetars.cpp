/*
 * Holds the fixed table of magnetar systems and three small rules for such a star: which kind a
 * world near it ends up as, a sentence about that world, and whether the star stumbles on a given
 * day. The functions keep no state and never read the table, so they can be called in any order
 * and answer the same for the same arguments. forced and worldNote belong together: the five kinds
 * that forced passes through unchanged are the five that have a sentence of their own.
 */
#include "world/catalogue/magnetars.h"

#include <cmath>

#include "world/kinds.h"

namespace Magnetars {

// Each row gives name, description, prize, spec and yield, in the order of Entry's fields.
// Position matters: HYBRID is the fixed number 20, the zero-based place of Storm Lighthouse, so
// adding or moving rows means checking HYBRID and the array length in the header too. Where a spec
// is split over two literals, the first ends in a space; the compiler joins them directly, and
// without that space two parts of the spec would run together.
const std::array<Entry, 21> CATALOGUE{{
    {"The Lodestone",
     "A planet of solid iron, magnetised through, every grain lined up with the star",
     "a whole world of magnetic iron",
     "S6:10000 P1.2:4.5:0:nLodestone:cFF6F7CA0:m1 P3.0:22:7:m2 Xbelt/1.7/2.2/50",
     {30, 0, 186, 12, 15, 9}},
    {"Aurora Choir",
     "Three giants wrapped in aurorae so bright they sing on every radio band",
     "auroral giants thick with fuel",
     "S6:9500 P2.2:26:7:m2:cFFB89CFF P3.4:18:8:m1:cFF8FE0D0 P5.0:30:7:m3:cFFE0A0FF",
     {24, 0, 18, 144, 24, 42}},
    {"The Glasshouse",
     "Gamma flashes from old starquakes glazed every world into smooth violet glass",
     "glassed worlds laced with exotic isotopes",
     "S6:10500 P1.1:2:0:nVitrine:cFFB9A6E8 P1.8:3.2:0:nPrism:cFF9C8CE0 P2.8:1.5:4:cFFD6CCFF Xdust/0.4/0.9/60",
     {24, 0, 42, 12, 90, 30}},
    {"Induction Forge",
     "The field drives currents through its inner world and keeps it molten to the core",
     "a world the star melts and stirs for you",
     "S6:11000 P0.9:4:5:nCrucible:cFFFF6A3C P2.4:14:7:m2 P4.0:8:8",
     {42, 0, 144, 30, 30, 12}},
    {"Fallback Gold",
     "Worlds reborn from the supernova's own ashes, heavy with gold and platinum",
     "worlds of supernova gold",
     "S6:10000 Xdust/0.5/1.2/80 P1.5:3:0:nAurum:cFFE8C060 P2.3:2:0:nPlatina:cFFD8D8E0 P3.6:5:8",
     {132, 0, 60, 6, 30, 12}},
    {"Starquake Scar",
     "Shards of the star's own crust, flung out by a starquake, circle as a glittering belt",
     "neutron-rich crust shards",
     "S6:11500 Xbelt/1.2/1.9/120 Xbelt/2.6/3.0/50 P4.2:12:8:m1:cFFA8B8FF",
     {30, 0, 72, 0, 126, 18}},
    {"The Compass Rose",
     "Four iron worlds, each turned so its magnetic north points at the star",
     "four aligned worlds of ore",
     "S6:10000 P1.0:2:0:nNorth:cFF7088C8:m1 P1.5:2:0:nEast:cFFC88870:m1 P2.2:2:0:nSouth:cFF70C8A0:m1 "
     "P3.2:2:0:nWest:cFFC8C070:m1",
     {30, 0, 108, 6, 18, 48}},
    {"Cinder Crown",
     "A crown of iron dust rings the star, with two lava worlds burning inside it",
     "an iron crown and its forges",
     "S6:10500 P0.9:1.1:5:cFFFF7A3C P1.3:0.8:5:cFFFF9A4A Xdust/1.7/2.4/110 P4.0:20:7:m2",
     {36, 0, 120, 18, 42, 12}},
    {"Frozen Lightning",
     "An ice giant whose storms flash with lightning the field drives from afar",
     "a giant of lightning-split fuel",
     "S6:9800 P2.6:16:8:m3:nLightning:cFF9CD8FF Xcomets/10/0.8/4",
     {24, 0, 24, 156, 30, 18}},
    {"Widow's Spindle",
     "A dying world spirals in, stretched long by tides, shedding metal as it goes",
     "a world being torn open",
     "S6:12000 P0.6:3.5:5:nSpindle:cFFFF8C5A P2.0:0.5:0 Xdust/0.3/0.7/60",
     {36, 0, 102, 0, 78, 24}},
    {"Lantern Swarm",
     "Its beam sweeps a cloud of comets that flare like lanterns as it passes",
     "comets cooked into rare ices",
     "S6:9000 P3.0:6:8:cFF88B8E8 Xcomets/14/0.8/3 Xbigcomet/0.5/6/Lantern",
     {18, 0, 18, 72, 42, 66}},
    {"Hollow Bells",
     "Far ice worlds ring like bells each time a starquake passes through them",
     "worlds that hold a starquake's record",
     "S6:9500 P3.5:3.5:4:nTenor:cFFCFE6FF:m1 P4.6:2.5:4:nAlto:cFFDCEAFF P6.0:1.6:4:nTreble:cFFE8F0FF "
     "Xoort/30/4/7",
     {18, 0, 30, 48, 24, 78}},
    {"Gold Rain",
     "Heavy elements rain through a ringed giant's clouds, sorted by the field into bands",
     "a giant raining metal",
     "S6:10000 P2.4:34:7:m2:r:cFFE6C46A P4.0:3:0",
     {120, 0, 42, 54, 18, 12}},
    {"Neutron Shoal",
     "A shoal of tiny worlds, dense as lead, skims just outside the worst of the field",
     "dense little worlds of exotic matter",
     "S6:11000 Xbelt/1.1/1.6/150 P1.9:0.3:0:cFF7A7A90 P2.3:0.25:0:cFF8C8098 P2.8:0.2:0:cFF9C90A8",
     {24, 0, 90, 6, 108, 18}},
    {"The Anvil Pair",
     "Two molten worlds side by side, hammered by the same beam turn by turn",
     "two worlds of liquid metal",
     "S6:10500 P1.2:3.2:5:nHammer:cFFFF7040 P1.8:3.2:5:nAnvil:cFFE85A30 P4.0:12:8",
     {72, 0, 138, 12, 24, 12}},
    {"Black Mirror",
     "A carbon world crushed to diamond and polished by the wind until it mirrors the beam",
     "a diamond the size of a world",
     "S6:10000 P1.4:4.5:0:nMirror:cFF2A2A38 P3.4:9:8:m1 Xdust/0.5/1.0/50",
     {108, 0, 30, 0, 84, 18}},
    {"Eye of the Storm",
     "A giant sits in the calm where the field's lines cancel out, its moons untouched",
     "the one calm giant in the field",
     "S6:10000 P3.0:40:7:m4:nEye:cFFC8B8FF Xdust/0.4/1.4/80",
     {30, 0, 90, 120, 24, 18}},
    {"Ghost Ring",
     "The rings of a giant the supernova destroyed, still circling where it used to be",
     "a ring of shattered giant",
     "S6:11000 Xbelt/2.4/3.2/160 Xcomets/8/0.8/3 P5.0:2:0",
     {30, 0, 78, 24, 114, 24}},
    {"Thunder Moons",
     "A ringed giant's moons glow red as the field drives currents through each one",
     "a giant and its glowing moons",
     "S6:10000 P2.8:28:7:m5:r:cFFC09070 P5.0:10:8:m2",
     {36, 0, 120, 90, 30, 12}},
    {"Last Light",
     "An ancient magnetar fading toward silence, its outer worlds still iced and whole",
     "a whole outer system, nearly intact",
     "S6:8500 P2.4:1.8:0 P3.4:2.4:4 P4.6:14:8:m2 P6.2:22:7:m3",
     {24, 0, 48, 90, 30, 54}},
    {"Storm Lighthouse",
     "A pulsar and a magnetar in one star, the only one in the galaxy: its beams sweep the system many times "
     "a second while its field tears at everything, and it quakes without warning",
     "the richest haul of any magnetar, if you can hold on to it",
     "S6:12500 P1.0:3:5:nBeacon:cFFFF7A50 P1.6:2:0:nFlint:cFF8C8CB0 Xbelt/2.4/3.0/90 P4.4:24:7:m3:cFFB8C8FF",
     {54, 0, 108, 84, 66, 42}},
}};

// Solid, molten and giant kinds come back as they went in. Only the three kinds in the middle look
// at orbit and zone, and those two must share a unit, since it is their ratio that decides.
int forced(int type, double orbit, double zone) {
  switch (type) {
    case World::ROCKY:
    case World::ICE:
    case World::LAVA:
    case World::GAS_GIANT:
    case World::ICE_GIANT: return type;
    case World::OCEAN:
    case World::TERRAN:
    // The cut lies at 1.3 times the zone, and a world exactly on it becomes ICE. With a zone of
    // 1.0, an orbit of 1.5 gives ICE and one of 1.2 gives ROCKY; with a zone of 2.0 the cut moves
    // out to 2.6, so the same orbit of 1.5 gives ROCKY.
    case World::BIO: return orbit >= 1.3 * zone ? World::ICE : World::ROCKY;
    // A kind without a case turns into 0 wherever it orbits, so a new kind that is to keep its
    // type needs a case above.
    default: return 0;
  }
}

// The sentences are string literals, so the returned view stays valid for as long as the program
// runs. Kinds without a case share the last sentence, and the result is never empty.
std::string_view worldNote(int planetType) {
  switch (planetType) {
    case World::ROCKY:
      return "The magnetar's wind stripped away its air long ago; its crust is magnetised iron.";
    case World::ICE:
      return "Frozen hard in the dark. The magnetar's starquakes have cracked its ice in long straight "
             "lines.";
    case World::LAVA: return "The magnetar's field drives currents through its core and keeps it molten.";
    case World::GAS_GIANT: return "Aurorae burn across all of it, driven by the magnetar's field.";
    case World::ICE_GIANT:
      return "Lightning flickers without end in its clouds, driven by the magnetar's field.";
    default: return "Nothing here keeps an atmosphere: the magnetar's wind strips it away.";
  }
}

bool glitch(int system, double day) {
  // Each system is shifted by 13 days against its neighbour in number, so that they do not all
  // stumble together. System 2 on day 69 gives 26 + 69 = 95, hence phase 5.
  const double phase = std::fmod(13 * system + day, 90.0);
  // fmod keeps the sign of its first argument, so a negative day can leave a negative phase;
  // adding 90 and reducing again brings it into 0 to 90. Day -87 of system 0 becomes 3 and counts
  // as a glitch. The bound is exclusive: phase 5 is inside, phase 6 is not.
  return std::fmod(phase + 90, 90.0) < 6;
}

}  // namespace Magnetars
