/*
 * Holds the table of deadly star kinds and two small look-ups beside it. A system points to its
 * kind by row number, in hazardKind, so the order of the rows is part of the data, and row 0 has
 * to stay the magnetar that the header's MAGNETAR stands for. What a rig earns comes from that
 * row, unless the system has a magnetar number of its own: that one is asked first and leads to
 * the magnetar catalogue instead.
 */
#include "world/catalogue/hazard.h"

#include "world/catalogue/magnetars.h"

namespace Hazard {

// Values go to Kind's fields by position. The Flare Star's last list thus reads 4 credits, 0 food,
// 18 structurals, 2 volatiles, 0.6 exotics and 1 science a day. The weights are relative and add
// up to 103, so a new one needn't be balanced against the rest.
const std::array<Kind, 12> KINDS{{
    {"Magnetar",
     "magnetic field",
     5,
     7,
     600,
     "A neutron star whose magnetic field, a thousand trillion times Earth's, burns out every circuit nearby",
     {"S6:9000 P1.4:0.5:0 Xdust/0.3/1.1/70", "S6:10000 Xdust/0.35/1.4/90 Xbelt/2.2/2.8/40"},
     {}},  // a magnetar pays by its own catalogue
    {"Flare Star",
     "flares",
     2,
     16,
     60,
     "A restless red dwarf that throws out flares many times a day. Its scorched worlds are rich in metals",
     {"S0:2000 P0.6:1:5 P1.2:1.6:0 P2.6:9:7:m2", "S0:1800 P0.8:0.8:5 P1.5:2:1 Xbelt/2.2/2.8/50"},
     {4, 0, 18, 2, 0.6, 1}},
    {"Pulsar Graveyard",
     "radiation beams",
     3,
     10,
     140,
     "A spinning pulsar sweeps its beams over the cinders of the worlds that survived its supernova",
     {"S6:11000 P0.9:0.8:0 P1.7:1.3:0 Xbelt/2.4/3.0/70", "S6:12000 P1.2:1.8:0 Xstarswarm/2.0/30"},
     {6, 0, 16, 0, 3, 2}},
    {"Wolf-Rayet Star",
     "stellar wind",
     4,
     8,
     220,
     "A blazing star shedding its outer layers in a hurricane wind. Its giants are thick with fuel and "
     "exotic isotopes",
     {"S3:56000 P1.6:1.5:5 P3.2:16:7 Xdust/0.7/2.6/120", "S3:52000 P2.0:2.5:5:m1 Xdust/1.0/3.0/140"},
     {8, 0, 8, 18, 5, 3}},
    {"X-ray Binary",
     "X-ray glare",
     5,
     5,
     360,
     "A black hole tearing a companion star apart. The infall glows hot enough to strip any hull, but the "
     "debris is priceless",
     {"S7:75000 Xdust/0.25/0.6/90 P2.4:3:5", "S7:70000 Xdust/0.3/0.5/80 Xcomets/8/0.8/3"},
     {12, 0, 14, 4, 10, 5}},
    {"Luminous Blue Variable",
     "outbursts",
     4,
     6,
     240,
     "A giant star on the edge of tearing itself apart, wrapped in the shells of its past outbursts",
     {"S3:57000 Xdust/0.8/3.0/160 P2.4:22:7:m2", "S3:55000 Xdust/0.6/2.4/150 P1.8:2:5 P3.4:16:8"},
     {6, 0, 6, 22, 6, 3}},
    {"Cataclysmic Variable",
     "nova blasts",
     3,
     9,
     150,
     "A white dwarf steals gas from a neighbour until it flashes into a nova. Between blasts, its worlds are "
     "open for mining",
     {"S5:12000 Xdust/0.4/1.0/70 P1.6:2:0 P3.0:12:8:m1", "S5:10000 P1.2:1.2:5 Xbelt/2.0/2.6/60"},
     {6, 0, 15, 6, 3, 2}},
    {"Buried Protostar",
     "jets",
     2,
     12,
     80,
     "A newborn star still buried in its dusty cocoon, blasting out jets of gas. Its forming giants are full "
     "of fuel",
     {"S1:6000 Xdust/0.4/3.0/150 P1.6:3:5 P3.2:30:7", "S1:5000 Xdust/0.5/3.5/170 P2.2:12:8"},
     {3, 0, 6, 20, 1, 2}},
    {"Carbon Star",
     "soot storms",
     2,
     10,
     70,
     "A swollen red giant puffing out soot. Diamond rain falls on its worlds",
     {"S1:8000 P1.3:3:1 P2.6:18:7:r Xbelt/1.8/2.2/50", "S1:7500 P1.0:2:1:m1 P2.2:1.4:6 P3.6:22:7:m3"},
     {14, 0, 12, 8, 1.5, 1}},
    {"Shattered System",
     "drifting rubble",
     3,
     9,
     100,
     "Worlds smashed to rubble by a passing star. Rich in ore, but the rubble never stops moving",
     {"S0:2500 Xbelt/0.6/2.6/140 Xcomets/14/0.8/3 P3.0:6:8",
      "S1:5000 Xbelt/0.5/1.6/120 Xbelt/2.4/3.2/90 P4.0:14:7"},
     {4, 0, 26, 2, 1, 1}},
    {"Hypergiant",
     "radiation",
     5,
     4,
     320,
     "One of the largest stars in the galaxy, close to going supernova. Its radiation boils anything that "
     "lingers",
     {"S3:58000 Xdust/1.2/3.8/200 P3.0:30:7", "S3:58500 Xdust/1.0/3.2/180 Xcomets/10/0.8/4"},
     {10, 0, 8, 24, 8, 4}},
    {"Twin Furnace",
     "colliding winds",
     4,
     7,
     200,
     "Two hot giants locked in a close dance, their winds colliding in a shock front between them",
     {"B:30000:24000:99 P3.0:3:5 P4.5:20:7", "B:26000:20000:94 P3.2:2:6 Xdust/0.6/2.0/110"},
     {6, 0, 14, 14, 4, 3}},
}};

// The size is fixed at ten: a word too many won't compile, but one too few leaves an empty suffix
// at the end.
const std::array<std::string_view, 10> SUFFIX{"Maw",    "Furnace", "Abyss", "Scar",  "Pyre",
                                              "Shroud", "Rift",    "Howl",  "Ember", "Crucible"};

const Yield& yieldAt(const World::StarSys& sys) {
  // A negative magnetar number means none. Only then is hazardKind read, and it must be 0 to 11: a
  // negative one would become a huge index in the cast, and the array doesn't check.
  return sys.magnetar >= 0 ? Magnetars::CATALOGUE[size_t(sys.magnetar)].yield
                           : KINDS[size_t(sys.hazardKind)].yield;
}

// Level 3 gives ▲▲▲△△. A level of 0 or less gives five hollow triangles and one above 5 gives five
// full ones, so the text is five signs wide for any input.
std::string dangerText(int level) {
  std::string text;
  for (int n = 1; n <= 5; ++n) text += level >= n ? "▲" : "△";
  return text;
}

}  // namespace Hazard
