// The pulls of a scene, over packed arrays. Where the processor can, several are worked out at a time; each
// body still adds its terms in list order, so bodies move alike to the last bit on every processor.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

struct Particles;

// The bodies of a scene as the sweep over their pairs sees them, at the same places of the list.
struct PairSweep {
  // Small bodies leave each other alone, unless both are clustered. Idle ones take no part.
  enum Kind : uint8_t { LARGE, CLUSTERED, SMALL, IDLE, KINDS };
  static constexpr size_t LANES = 4;  // read and written beyond the last body

  size_t count = 0;
  std::vector<Kind> kind;
  std::vector<double> x, y, mass;
  // Bodies farther apart than the sum of their reaches can't touch, and don't shorten the next sub-step.
  std::vector<double> reach;
  // For each kind: 1 for the bodies that it pulls on and is pulled by, and the end of these.
  std::array<std::vector<double>, KINDS> partner;
  std::array<size_t, KINDS> partnersEnd{};

  // What the sweep finds.
  std::vector<double> ax, ay;
  std::vector<std::pair<uint32_t, uint32_t>> near;  // pairs within reach, in list order

  void clear(size_t bodies);
  void add(Kind bodyKind, double bodyX, double bodyY, double bodyMass, double bodyReach);
};

// What draws particles; a negative mass blows them away.
struct Pull {
  float x, y, mass, softening2;
  float radius2 = 0;  // softened distances below it are inside the body
};

struct GravityKernels {
  void (*pairs)(PairSweep&);
  void (*particles)(const Pull&, Particles&);  // adds to their ax and ay, and ends lives inside the body
};
extern const GravityKernels PLAIN_GRAVITY;
const GravityKernels* laneGravity();     // null where the processor lacks it
const GravityKernels& gravityKernels();  // the fastest here
